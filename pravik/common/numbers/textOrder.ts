import { g_oDefaultCultureInfo } from './culture.ts';
import { browserTag } from './cultureTable.ts';

// How texts follow each other for people of the current culture, whatever language the browser has.

function inOrder(options: Intl.CollatorOptions): (one: string, other: string) => number {
  let culture: string | null = null;
  let collator: Intl.Collator;
  return (one, other) => {
    const { Name } = g_oDefaultCultureInfo;
    if (Name !== culture) {
      culture = Name;
      collator = new Intl.Collator([browserTag(Name), 'en'], options);
    }
    return collator.compare(one, other);
  };
}

/** Letters count without their case. */
export const compareTexts = inOrder({ sensitivity: 'accent' });
export const compareTextsExactly = inOrder({ sensitivity: 'variant' });
/** Numbers within texts count as such. */
export const compareNumberedTexts = inOrder({ numeric: true });
