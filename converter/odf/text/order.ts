import { type XmlElement, xml } from '../../xml/XmlElement.ts';

/** The order in which the schema wants the properties of a paragraph. */
const paragraphOrder = [
  ...['pStyle', 'keepNext', 'keepLines', 'pageBreakBefore', 'framePr', 'widowControl', 'numPr', 'suppressLineNumbers'],
  ...['pBdr', 'shd', 'tabs', 'suppressAutoHyphens', 'kinsoku', 'overflowPunct', 'autoSpaceDE', 'autoSpaceDN', 'bidi'],
  ...['snapToGrid', 'spacing', 'ind', 'contextualSpacing', 'jc'],
  ...['textAlignment', 'outlineLvl', 'rPr', 'sectPr'],
].map((name) => `w:${name}`);

const textOrder = [
  ...[
    'rStyle',
    'rFonts',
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
  ],
  ...['imprint', 'vanish', 'color', 'spacing', 'w', 'kern', 'position', 'sz', 'szCs', 'u', 'effect', 'bdr', 'shd'],
  ...['vertAlign', 'rtl', 'cs', 'em', 'lang', 'eastAsianLayout'],
].map((name) => `w:${name}`);

/** The properties, each once: the later ones count. Nothing where there are none. */
function inOrder(name: string, order: readonly string[], properties: readonly XmlElement[]): XmlElement | undefined {
  if (properties.length === 0) return undefined;
  const last = new Map(properties.map((property) => [property.name, property]));
  const place = (property: XmlElement): number => order.indexOf(property.name);
  return xml(
    name,
    {},
    [...last.values()].sort((a, b) => place(a) - place(b)),
  );
}

export const paragraphElement = (properties: readonly XmlElement[]): XmlElement | undefined =>
  inOrder('w:pPr', paragraphOrder, properties);
export const textElement = (properties: readonly XmlElement[]): XmlElement | undefined =>
  inOrder('w:rPr', textOrder, properties);
