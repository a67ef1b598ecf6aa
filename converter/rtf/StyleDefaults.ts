import { type XmlElement, xml } from '../xml/XmlElement.ts';
import type { NamedStyle } from './parts.ts';
import { paragraphProperties, type Tables, textProperties } from './properties.ts';

// Text says all that is unusual about it, whatever its style says: what it does not say is as usual. Here a style would
// count in such a place, so that what is usual must be said.

const off = { 'w:val': 0 };
const onText = {
  ...Object.fromEntries(
    ['b', 'i', 'caps', 'smallCaps', 'strike', 'dstrike', 'outline', 'shadow', 'emboss', 'imprint', 'vanish'].map(
      (name) => [`w:${name}`, off],
    ),
  ),
  ...{ 'w:color': { 'w:val': 'auto' }, 'w:spacing': off, 'w:w': { 'w:val': 100 }, 'w:position': off },
  ...{ 'w:sz': { 'w:val': 24 }, 'w:szCs': { 'w:val': 24 }, 'w:highlight': { 'w:val': 'none' } },
  ...{ 'w:u': { 'w:val': 'none' }, 'w:shd': { 'w:val': 'clear', 'w:color': 'auto', 'w:fill': 'auto' } },
  'w:vertAlign': { 'w:val': 'baseline' },
};
const onParagraphs = {
  ...{ 'w:keepNext': off, 'w:keepLines': off, 'w:pageBreakBefore': off, 'w:suppressLineNumbers': off },
  ...{ 'w:shd': { 'w:val': 'clear', 'w:color': 'auto', 'w:fill': 'auto' }, 'w:bidi': off },
  ...{ 'w:contextualSpacing': off, 'w:jc': { 'w:val': 'left' } },
  'w:spacing': { 'w:before': 0, 'w:after': 0, 'w:line': 240, 'w:lineRule': 'auto' },
  'w:ind': { 'w:left': 0, 'w:right': 0, 'w:firstLine': 0 },
};
type Usual = Readonly<Record<string, Readonly<Record<string, string | number>>>>;

const orderOf = (names: string): ReadonlyMap<string, number> =>
  new Map(
    names
      .trim()
      .split(/\s+/)
      .map((name, at) => [`w:${name}`, at]),
  );
const textOrder = orderOf(`
  rStyle rFonts b bCs i iCs caps smallCaps strike dstrike outline shadow emboss imprint noProof vanish webHidden color
  spacing w kern position sz szCs highlight u effect bdr shd fitText vertAlign rtl em lang eastAsianLayout
`);
const paragraphOrder = orderOf(`
  pStyle keepNext keepLines pageBreakBefore framePr widowControl numPr suppressLineNumbers pBdr shd tabs suppressAutoHyphens
  wordWrap overflowPunct bidi snapToGrid spacing ind contextualSpacing mirrorIndents jc textAlignment outlineLvl rPr sectPr
`);

const isSet = (element: XmlElement, attribute: string): boolean =>
  element.get(attribute) !== undefined ||
  // The first line is moved in or out.
  (attribute === 'w:firstLine' && element.get('w:hanging') !== undefined);

/** Adds what is usual where the style says something else, and the text itself says nothing. */
function complete(
  own: XmlElement | undefined,
  style: XmlElement | undefined,
  usual: Usual,
  order: ReadonlyMap<string, number>,
): XmlElement | undefined {
  if (!style) return own;
  const result = own ?? xml(style.name);
  const count = result.children.length;
  for (const part of style.children) {
    // Paragraphs in lists stand where these say.
    const isOfList = part.name === 'w:ind' && result.child('w:numPr') !== undefined;
    const values = (isOfList ? undefined : usual[part.name]) ?? {};
    const known = result.child(part.name);
    // Most elements have one value, the others say several things.
    const missing = Object.entries(values).filter(([attribute]) =>
      'w:val' in values ? !known : isSet(part, attribute) && !(known && isSet(known, attribute)),
    );
    if (known) for (const [attribute, value] of missing) known.set(attribute, value);
    else if (missing.length > 0) result.add(xml(part.name, Object.fromEntries(missing)));
  }
  if (result.children.length === count) return own;
  const place = ({ name }: XmlElement): number => order.get(name) ?? order.size;
  result.children.sort((one, other) => place(one) - place(other));
  return result;
}

export class StyleDefaults {
  private known: ReadonlyMap<number, { paragraph: XmlElement | undefined; text: XmlElement | undefined }> | undefined;

  constructor(private readonly tables: Tables & { readonly styles: readonly NamedStyle[] }) {}

  private of(number: number): { paragraph?: XmlElement | undefined; text?: XmlElement | undefined } {
    const { tables } = this;
    this.known ??= new Map(
      tables.styles.flatMap(({ kind, number: own, state }) =>
        kind === 'paragraph'
          ? [[own, { paragraph: paragraphProperties(state, tables), text: textProperties(state.text, tables) }]]
          : [],
      ),
    );
    return this.known.get(number) ?? {};
  }

  /** @param style the number of the paragraph's style */
  text(own: XmlElement | undefined, style = 0): XmlElement | undefined {
    return complete(own, this.of(style).text, onText, textOrder);
  }

  paragraph(own: XmlElement | undefined, style = 0): XmlElement | undefined {
    return complete(own, this.of(style).paragraph, onParagraphs, paragraphOrder);
  }
}
