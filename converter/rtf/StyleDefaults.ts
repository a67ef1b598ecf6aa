import { paragraphOrder, textOrder } from '../docx/propertyOrder.ts';
import { isSameElement, type XmlElement, xml } from '../xml/XmlElement.ts';
import type { NamedStyle } from './parts.ts';
import { paragraphProperties, some, type Tables, textProperties } from './properties.ts';

// Text says all that is unusual about it, whatever its style says: what it does not say is as usual. Here a style would
// count in such a place, so that what is usual must be said.

const off = { 'w:val': 0 };
const onText = {
  ...Object.fromEntries(
    [
      'b',
      'bCs',
      'i',
      'iCs',
      'caps',
      'smallCaps',
      'strike',
      'dstrike',
      'outline',
      'shadow',
      'emboss',
      'imprint',
      'vanish',
    ].map((name) => [`w:${name}`, off]),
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

const isSet = (element: XmlElement, attribute: string): boolean =>
  element.get(attribute) !== undefined ||
  // The first line is moved in or out.
  (attribute === 'w:firstLine' && element.get('w:hanging') !== undefined);

const has = (element: XmlElement | undefined, name: string): boolean =>
  element?.children.some((child) => child.name === name) ?? false;

/**
 * What somebody says who says all about himself, as it is said upon a style: what is usual stands there where the style says
 * something else, and what the style says too is left out, so that it changes with the style.
 */
function upon(
  own: XmlElement | undefined,
  style: XmlElement | undefined,
  usual: Usual,
  order: readonly string[],
): XmlElement | undefined {
  if (!style) return own;
  const result = xml(style.name, {}, own?.children);
  // Paragraphs in lists stand where these say, and a style of letters counts before that of the paragraph.
  const [isInList, isNamed] = [has(own, 'w:numPr'), has(own, 'w:rStyle')];
  for (const part of style.children) {
    const at = result.children.findIndex(({ name }) => name === part.name);
    const known = result.children[at];
    const isOfList = part.name === 'w:ind' && isInList;
    const values = (isOfList ? undefined : usual[part.name]) ?? {};
    // Most elements have one value, the others say several things.
    const missing = Object.entries(values).filter(([attribute, value]) => {
      if (part.get(attribute) === String(value)) return false;
      return 'w:val' in values ? !known : isSet(part, attribute) && !(known && isSet(known, attribute));
    });
    if (missing.length > 0) {
      // What has a kind is nothing without it.
      const whole = xml(part.name, 'w:val' in values ? values : Object.fromEntries(missing));
      whole.attributes.unshift(...(known?.attributes ?? []));
      result.children.splice(known ? at : result.children.length, 1, whole);
    } else if (known && !isOfList && !isNamed && isSameElement(known, part)) result.children.splice(at, 1);
  }
  // Where the style is silent, too, what is usual needs no word: it would stay under every other style.
  const isIdle = (part: XmlElement): boolean => {
    const values = usual[part.name] ?? {};
    const isUsual = 'w:val' in values && isSameElement(part, xml(part.name, values));
    return !isNamed && isUsual && !has(style, part.name);
  };
  result.children = result.children.filter((part) => !isIdle(part));
  const place = ({ name }: XmlElement): number => order.indexOf(name);
  result.children.sort((one, other) => place(one) - place(other));
  return some(result);
}

interface Look {
  readonly paragraph?: XmlElement | undefined;
  readonly text?: XmlElement | undefined;
}

/** What no style can take back in a word. */
const lasting = ['w:framePr', 'w:numPr', 'w:pBdr', 'w:tabs'];

/** What a style says that is based on another; nothing where it cannot be based on that. */
export function styleUpon(own: Look, base: Look): Look | undefined {
  if (lasting.some((name) => has(base.paragraph, name) && !has(own.paragraph, name))) return undefined;
  return {
    paragraph: upon(own.paragraph, base.paragraph, onParagraphs, paragraphOrder),
    text: upon(own.text, base.text, onText, textOrder),
  };
}

/** What text says upon the style of its paragraph. */
export class StyleDefaults {
  private known: ReadonlyMap<number, Look> | undefined;

  constructor(private readonly tables: Tables & { readonly styles: readonly NamedStyle[]; usualText(): XmlElement }) {}

  private of(number: number): Look {
    this.known ??= this.read();
    return this.known.get(number) ?? this.known.get(0)!;
  }

  private read(): ReadonlyMap<number, Look> {
    const { tables } = this;
    const usual = tables.usualText();
    const looks = new Map<number, Look>([[0, { text: usual }]]);
    // Of several with one number, the first counts.
    for (const { kind, number, state } of tables.styles.toReversed()) {
      if (kind !== 'paragraph') continue;
      const text = textProperties(state.text, tables);
      const inherited = usual.children.filter(({ name }) => !has(text, name));
      looks.set(number, {
        paragraph: paragraphProperties(state, tables),
        text: xml('w:rPr', {}, text?.children, inherited),
      });
    }
    return looks;
  }

  /** @param style the number of the paragraph's style */
  text(own: XmlElement | undefined, style = 0): XmlElement | undefined {
    return upon(own, this.of(style).text, onText, textOrder);
  }

  paragraph(own: XmlElement | undefined, style = 0): XmlElement | undefined {
    return upon(own, this.of(style).paragraph, onParagraphs, paragraphOrder);
  }
}
