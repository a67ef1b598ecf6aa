import { named } from '#pravik/common/base/named.ts';
import { nameOfLevel } from '../../docx/nameOfLevel.ts';
import { type XmlElement, xml } from '../../xml/XmlElement.ts';
import { twips } from '../base/measures.ts';
import type { OdfElement } from '../base/OdfElement.ts';
import type { Properties, StyleSheet } from '../base/StyleSheet.ts';
import { type Numbering, numberFormat } from './Numbering.ts';
import { paragraphElement } from './order.ts';
import { type Habits, hyphenation, indent, paragraphProperties, textEdge } from './paragraphProperties.ts';
import { runProperties } from './runProperties.ts';

export const defaultStyle = 'Standard';

/** The style of paragraphs that name none: programs have two names for it. */
export const usualStyle = (styles: StyleSheet): string =>
  [defaultStyle, 'Normal'].find((name) => styles.style('paragraph', name)?.isAutomatic === false) ?? defaultStyle;

/** Styles of text and of paragraphs can have the same name in one format, and not in the other. */
export const styleId = (family: string, name: string): string => (family === 'text' ? `Char.${name}` : name);

const names: Readonly<Record<string, string>> = named({
  Standard: 'Normal',
  'Text body': 'Body Text',
  Footnote: 'footnote text',
  Endnote: 'endnote text',
  Header: 'header',
  Footer: 'footer',
  Caption: 'caption',
  'Internet link': 'Hyperlink',
  'Visited Internet Link': 'FollowedHyperlink',
});

const ownName = (node: OdfElement): string => {
  const internal = node.get('style:name') ?? '';
  const decoded = internal.replace(/_([\da-f]{1,4})_/gi, (_, code) => String.fromCharCode(Number.parseInt(code, 16)));
  return node.get('style:display-name') ?? decoded;
};

/** The name under which other programs know a style, unless the file has another style of that name. */
export function styleName(node: OdfElement, styles: StyleSheet): string {
  const name = ownName(node);
  const numbered = nameOfLevel(name);
  if (numbered) return numbered;
  const usual = names[name];
  const isTaken = styles.common.some(
    (other) => other !== node && ownName(other).toLowerCase() === usual?.toLowerCase(),
  );
  return usual && !isTaken ? usual : name;
}

/** An empty level takes a style out of the outline, though it is based on one for headings. */
export const outlineLevel = (level: string | undefined): XmlElement | undefined => {
  if (level === '') return xml('w:outlineLvl', { 'w:val': 9 });
  const number = Number.parseInt(level ?? '', 10);
  return number >= 1 && number <= 9 ? xml('w:outlineLvl', { 'w:val': number - 1 }) : undefined;
};

/** The list by which headings are numbered. */
export const outlineOf = (styles: StyleSheet): OdfElement | undefined =>
  styles.find('text:outline-style', 'Outline') ?? styles.find('text:outline-style', '');

/** Takes away the number that a paragraph has from its style, and the indents that come with it. */
export const unnumbered = (whole: Properties): XmlElement[] => [
  xml('w:numPr', {}, xml('w:numId', { 'w:val': 0 })),
  indent(textEdge(whole, 'left'), textEdge(whole, 'right'), twips(whole.get('fo:text-indent')) ?? 0)!,
];

interface StyleNumber {
  readonly list: OdfElement;
  readonly depth: number;
}

/**
 * The list that numbers the paragraphs which get a style, and their level in it. Null where the style takes away the numbers of the one
 * that it is based on.
 */
function numberOfStyle(node: OdfElement, styles: StyleSheet, numbering: Numbering): StyleNumber | null | undefined {
  // Empty cells and the like name no style.
  if (node.get('style:name') === usualStyle(styles)) return undefined;
  const name = node.get('style:list-style-name');
  if (name === '') return null;
  const own = name === undefined ? undefined : styles.find('text:list-style', name);
  if (own) return { list: own, depth: node.count('style:list-level', 1, 9) - 1 };
  const depth = node.count('style:default-outline-level', 0, 9, 0) - 1;
  const outline = depth < 0 ? undefined : outlineOf(styles);
  const format = outline && numbering.level(outline, depth)?.get('style:num-format');
  return numberFormat(format) ? { list: outline!, depth } : undefined;
}

/** Whether paragraphs with a style are numbered by it. */
export function isNumbered(name: string, styles: StyleSheet, numbering: Numbering): boolean {
  for (const { node } of styles.chain('paragraph', name)) {
    const number = numberOfStyle(node, styles, numbering);
    if (number !== undefined) return number !== null;
  }
  return false;
}

/** New paragraphs of a style are numbered like the others. */
function numberElements(node: OdfElement, styles: StyleSheet, numbering: Numbering): XmlElement[] {
  const number = numberOfStyle(node, styles, numbering);
  const name = node.get('style:name') ?? '';
  if (number === null) {
    const isTakenBack = isNumbered(node.get('style:parent-style-name') ?? '', styles, numbering);
    return isTakenBack ? unnumbered(styles.properties('paragraph', name, 'paragraph')) : [];
  }
  if (!number) return [];
  const { list, depth } = number;
  const id = numbering.ofParagraphStyle(list, styles, depth, styleId('paragraph', name));
  return [xml('w:numPr', {}, xml('w:ilvl', { 'w:val': depth }), xml('w:numId', { 'w:val': id }))];
}

function styleElement(node: OdfElement, styles: StyleSheet, habits: Habits, numbering: Numbering): XmlElement {
  const family = node.get('style:family') ?? '';
  const name = node.get('style:name') ?? '';
  const parent = node.get('style:parent-style-name');
  const isParagraph = family === 'paragraph';
  const own = styles.chain(family, name).slice(0, 1);
  const next = node.get('style:next-style-name');
  const outline = outlineLevel(node.get('style:default-outline-level'));
  const letters = styles.gather(own, 'text');
  // A size in percent refers to the style behind, which this format cannot say.
  const whole = letters.get('fo:font-size')?.endsWith('%')
    ? styles.properties(family, name, 'text').fontSize()
    : undefined;
  const run = runProperties(letters, styles).map((property) =>
    whole && property.name === 'w:sz' ? xml('w:sz', { 'w:val': Math.round(whole * 2) }) : property,
  );
  const paragraph = isParagraph
    ? [
        ...paragraphProperties(styles.gather(own, 'paragraph'), styles.properties(family, name, 'paragraph'), habits),
        ...hyphenation(letters, styles),
      ]
    : [];
  const number = isParagraph ? numberElements(node, styles, numbering) : [];
  return xml(
    'w:style',
    {
      'w:type': isParagraph ? 'paragraph' : 'character',
      'w:default': isParagraph && name === usualStyle(styles) ? 1 : undefined,
      'w:styleId': styleId(family, name),
    },
    xml('w:name', { 'w:val': styleName(node, styles) }),
    parent && styles.style(family, parent) ? xml('w:basedOn', { 'w:val': styleId(family, parent) }) : undefined,
    isParagraph && next && styles.style(family, next) ? xml('w:next', { 'w:val': next }) : undefined,
    xml('w:qFormat'),
    paragraphElement([...paragraph, ...(outline ? [outline] : []), ...number]),
    run.length > 0 ? xml('w:rPr', {}, run) : undefined,
  );
}

/** The styles that users see, and what counts where no style says anything. */
export function stylesRoot(styles: StyleSheet, habits: Habits, numbering: Numbering): XmlElement {
  const letters = styles.properties('paragraph', undefined, 'text');
  const lines = styles.properties('paragraph', undefined, 'paragraph');
  const run = runProperties(letters, styles);
  if (!run.some(({ name }) => name === 'w:sz')) run.push(xml('w:sz', { 'w:val': 24 }));
  const paragraph = [...paragraphProperties(lines, lines, habits), ...hyphenation(letters, styles)];
  if (!paragraph.some(({ name }) => name === 'w:widowControl')) paragraph.push(xml('w:widowControl', { 'w:val': '0' }));
  const used = styles.common.filter(
    (node) => node.name === 'style:style' && ['paragraph', 'text'].includes(node.get('style:family') ?? ''),
  );
  const hasDefault = styles.style('paragraph', usualStyle(styles)) !== undefined;
  return xml(
    'w:styles',
    {},
    xml(
      'w:docDefaults',
      {},
      xml('w:rPrDefault', {}, xml('w:rPr', {}, run)),
      xml('w:pPrDefault', {}, paragraphElement(paragraph)),
    ),
    hasDefault
      ? undefined
      : xml(
          'w:style',
          { 'w:type': 'paragraph', 'w:default': 1, 'w:styleId': defaultStyle },
          xml('w:name', { 'w:val': 'Normal' }),
        ),
    used.map((node) => styleElement(node, styles, habits, numbering)),
  );
}

/** How far apart tabs stand where a paragraph sets none. */
export const tabDistance = (styles: StyleSheet): number =>
  twips(styles.properties('paragraph', undefined, 'paragraph').get('style:tab-stop-distance')) || 709;
