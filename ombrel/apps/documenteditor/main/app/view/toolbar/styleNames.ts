import { texts } from '../../../../../common/main/lib/util/Locale.ts';
import { strings } from '../../../../../common/main/lib/util/strings.ts';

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
});

/** The styles that every document can have, in the order in which people look for them. Files know them by these names. */
const captions: Readonly<Record<string, (() => string) | undefined>> = {
  normal: () => t.textNormal,
  'no spacing': () => t.textNoSpacing,
  ...Object.fromEntries(
    Array.from({ length: 9 }, (_, index) => [`heading ${index + 1}`, () => strings.format(t.textHeading, index + 1)]),
  ),
  title: () => t.textTitle,
  subtitle: () => t.textSubtitle,
  quote: () => t.textQuote,
  'intense quote': () => t.textIntenseQuote,
  'list paragraph': () => t.textListParagraph,
  caption: () => t.textCaption,
  header: () => t.textHeader,
  footer: () => t.textFooter,
  'footnote text': () => t.textFootnote,
};
const order = Object.keys(captions);

/** How a style is called in the interface. */
export const styleCaption = (name: string): string => captions[name.toLowerCase()]?.() ?? name;

export function sortStyles<Style extends { name: string }>(styles: readonly Style[]): Style[] {
  const placeOf = ({ name }: Style): number => {
    const place = order.indexOf(name.toLowerCase());
    return place < 0 ? order.length : place;
  };
  return [...styles].sort((first, second) => placeOf(first) - placeOf(second));
}
