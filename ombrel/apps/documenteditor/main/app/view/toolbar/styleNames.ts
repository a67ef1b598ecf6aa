/*
 * Gives styles their captions in the interface and sorts them for display. One table, keyed by
 * style names in lower case, serves both: its functions yield the captions, and the order of its
 * keys is the order of the styles. A style that the table lacks keeps its own name as caption and
 * goes to the end.
 */
import { texts } from '../../../../../common/main/lib/util/Locale.ts';
import { strings } from '../../../../../common/main/lib/util/strings.ts';

/**
 * The {0} in the texts for headings and contents is filled in by levels, with a number from 1 to
 * 9.
 */
const t = texts('DE.Styles', {
  textNormal: 'Normal',
  textNoSpacing: 'No Spacing',
  textHeading: 'Heading {0}',
  textTitle: 'Title',
  textSubtitle: 'Subtitle',
  textQuote: 'Quote',
  textIntenseQuote: 'Intense Quote',
  textListParagraph: 'List Paragraph',
  textCaption: 'Caption',
  textHeader: 'Header',
  textFooter: 'Footer',
  textFootnote: 'Footnote Text',
  textEndnote: 'Endnote Text',
  textStrong: 'Strong',
  textEmphasis: 'Emphasis',
  textSubtleEmphasis: 'Subtle Emphasis',
  textIntenseEmphasis: 'Intense Emphasis',
  textSubtleReference: 'Subtle Reference',
  textIntenseReference: 'Intense Reference',
  textBookTitle: 'Book Title',
  textContentsHeading: 'TOC Heading',
  textContents: 'TOC {0}',
  textBody: 'Body Text',
  textBullets: 'List Bullet',
  textNumbers: 'List Number',
  textHyperlink: 'Hyperlink',
  textDefaultFont: 'Default Paragraph Font',
});

/** The captions of styles for nine levels. */
const levels = (name: string, captionOf: () => string): Record<string, () => string> =>
  Object.fromEntries(
    Array.from({ length: 9 }, (_, index) => [`${name} ${index + 1}`, () => strings.format(captionOf(), index + 1)]),
  );

/** The styles that every document can have, in the order in which people look for them. Files know them by these names. */
const captions: Readonly<Record<string, (() => string) | undefined>> = {
  // Keys have to be in lower case, because both lookups lower the name first. Moving an entry also
  // moves its style in the sorted list.
  normal: () => t.textNormal,
  'no spacing': () => t.textNoSpacing,
  ...levels('heading', () => t.textHeading),
  title: () => t.textTitle,
  subtitle: () => t.textSubtitle,
  quote: () => t.textQuote,
  'intense quote': () => t.textIntenseQuote,
  'list paragraph': () => t.textListParagraph,
  caption: () => t.textCaption,
  header: () => t.textHeader,
  footer: () => t.textFooter,
  'footnote text': () => t.textFootnote,
  'endnote text': () => t.textEndnote,
  strong: () => t.textStrong,
  emphasis: () => t.textEmphasis,
  'subtle emphasis': () => t.textSubtleEmphasis,
  'intense emphasis': () => t.textIntenseEmphasis,
  'subtle reference': () => t.textSubtleReference,
  'intense reference': () => t.textIntenseReference,
  'book title': () => t.textBookTitle,
  'toc heading': () => t.textContentsHeading,
  ...levels('toc', () => t.textContents),
  'body text': () => t.textBody,
  'list bullet': () => t.textBullets,
  'list number': () => t.textNumbers,
  hyperlink: () => t.textHyperlink,
  'default paragraph font': () => t.textDefaultFont,
};
/**
 * Keys like these keep the order in which they were added, the nine from each levels call
 * included: 'normal' is 0, 'heading 1' is 2 and 'title' is 11.
 */
const order = Object.keys(captions);

/** How a style is called in the interface. */
export const styleCaption = (name: string): string => captions[name.toLowerCase()]?.() ?? name;

/**
 * Returns a sorted copy and leaves the given array as it was. The sort is stable, so unknown
 * styles keep their order among themselves: Zeta, Title, Alpha, Normal become Normal, Title, Zeta,
 * Alpha.
 */
export function sortStyles<Style extends { name: string }>(styles: readonly Style[]): Style[] {
  const placeOf = ({ name }: Style): number => {
    const place = order.indexOf(name.toLowerCase());
    // A missing name gives -1, which would put it before 'normal'; the length puts it after the
    // last known style.
    return place < 0 ? order.length : place;
  };
  return [...styles].sort((first, second) => placeOf(first) - placeOf(second));
}
