/*
 * Builds the colour map of a master and its a:theme as XML trees, from a list of eight colours and
 * two font names. The places table links the two numberings: for each theme slot it gives an index
 * into the colour list. No state is kept, and each call makes new elements.
 */
import { type XmlElement, xml } from '../xml/XmlElement.ts';

/** The places of the theme's colours in the eight of a presentation: ground, text, shadow, title, fill, three accents. */
const places = {
  dk1: 1,
  lt1: 0,
  dk2: 3,
  lt2: 2,
  accent1: 4,
  accent2: 5,
  accent3: 6,
  accent4: 7,
  accent5: 2,
  accent6: 3,
};

/**
 * Light slots serve as grounds and dark ones as text. So bg1 leads to lt1, which is filled from
 * colour 0, the ground.
 */
export const colorMap = (): XmlElement =>
  xml('p:clrMap', {
    bg1: 'lt1',
    tx1: 'dk1',
    bg2: 'lt2',
    tx2: 'dk2',
    ...Object.fromEntries([1, 2, 3, 4, 5, 6].map((number) => [`accent${number}`, `accent${number}`])),
    hlink: 'hlink',
    folHlink: 'folHlink',
  });

/** A theme with the colours and the fonts of a master. */
export function themeOf(
  colors: readonly string[],
  titleFont: string,
  bodyFont: string,
  name = 'Default Design',
): XmlElement {
  // A colour list that is too short gives black for the places it lacks.
  const color = (name: string, place: number): XmlElement =>
    xml(`a:${name}`, {}, xml('a:srgbClr', { val: colors[place] ?? '000000' }));
  const font = (name: string, typeface: string): XmlElement =>
    xml(name, {}, xml('a:latin', { typeface }), xml('a:ea', { typeface: '' }), xml('a:cs', { typeface: '' }));
  // The scheme colour phClr stands for the colour of whichever shape uses the style.
  const fill = (): XmlElement => xml('a:solidFill', {}, xml('a:schemeClr', { val: 'phClr' }));
  // The format gives each style list at least three entries. For the lines the widths are 9525,
  // 19050 and 28575.
  const three = (make: (index: number) => XmlElement): XmlElement[] => [0, 1, 2].map(make);
  // Twelve slots share eight colours: hlink takes place 6 like accent3, folHlink place 7 like
  // accent4. The key order of places becomes the order of the slots, which the schema fixes.
  return xml(
    'a:theme',
    { name },
    xml(
      'a:themeElements',
      {},
      xml(
        'a:clrScheme',
        { name },
        Object.entries({ ...places, hlink: 6, folHlink: 7 }).map(([name, place]) => color(name, place)),
      ),
      xml('a:fontScheme', { name }, font('a:majorFont', titleFont), font('a:minorFont', bodyFont)),
      xml(
        'a:fmtScheme',
        { name },
        xml('a:fillStyleLst', {}, three(fill)),
        xml(
          'a:lnStyleLst',
          {},
          three((index) => xml('a:ln', { w: 9525 * (index + 1) }, fill())),
        ),
        xml(
          'a:effectStyleLst',
          {},
          three(() => xml('a:effectStyle', {}, xml('a:effectLst'))),
        ),
        xml('a:bgFillStyleLst', {}, three(fill)),
      ),
    ),
  );
}
