import { type XmlElement, xml } from '../../xml/XmlElement.ts';

/** The order in which the schema wants the properties of a paragraph. */
const paragraphOrder = [
  ...['pStyle', 'keepNext', 'keepLines', 'pageBreakBefore', 'framePr', 'widowControl', 'numPr', 'suppressLineNumbers'],
  ...['pBdr', 'shd', 'tabs', 'suppressAutoHyphens', 'kinsoku', 'overflowPunct', 'autoSpaceDE', 'autoSpaceDN', 'bidi'],
  ...['snapToGrid', 'spacing', 'ind', 'contextualSpacing', 'jc'],
  ...['textAlignment', 'outlineLvl', 'rPr', 'sectPr'],
].map((name) => `w:${name}`);

const place = ({ name }: XmlElement): number => paragraphOrder.indexOf(name);

/** The properties of a paragraph, each once: the later ones count. Nothing where there are none. */
export function paragraphElement(properties: readonly XmlElement[]): XmlElement | undefined {
  if (properties.length === 0) return undefined;
  const last = new Map(properties.map((property) => [property.name, property]));
  return xml(
    'w:pPr',
    {},
    [...last.values()].sort((a, b) => place(a) - place(b)),
  );
}
