import { texts } from './Locale.ts';

const names: Readonly<Record<string, string>> = texts('Common.SchemeNames', {
  Office: 'Office',
  'Office 2007 - 2010': 'Office 2007 - 2010',
  Grayscale: 'Grayscale',
  'Blue Warm': 'Blue Warm',
  Blue: 'Blue',
  'Blue II': 'Blue II',
  'Blue Green': 'Blue Green',
  Green: 'Green',
  'Green Yellow': 'Green Yellow',
  Yellow: 'Yellow',
  'Yellow Orange': 'Yellow Orange',
  Orange: 'Orange',
  'Orange Red': 'Orange Red',
  'Red Orange': 'Red Orange',
  Red: 'Red',
  'Red Violet': 'Red Violet',
  Violet: 'Violet',
  'Violet II': 'Violet II',
  Median: 'Median',
  Paper: 'Paper',
  Marquee: 'Marquee',
});

/** Files know the built-in colour schemes by their English names; others are called as their makers called them. */
export const schemeNameText = (name: string): string => (Object.hasOwn(names, name) ? names[name]! : name);
