import { XmlElement, xml } from '../xml/XmlElement.ts';

/** Lists that files may leave out, but not leave empty. */
const neverEmpty = new Set([
  ...['cols', 'sheetViews', 'mergeCells', 'hyperlinks', 'dataValidations', 'protectedRanges', 'cellWatches'],
  ...['tableParts', 'oleObjects', 'controls', 'conditionalFormatting', 'x14:sparklineGroups'],
  ...['externalReferences', 'definedNames', 'pivotCaches', 'numFmts', 'dxfs', 'x14:dxfs', 'x15:dxfs'],
]);

export function dropEmptyLists(root: XmlElement): XmlElement {
  root.children = root.children.filter(({ name, children }) => children.length > 0 || !neverEmpty.has(name));
  return root;
}

const pattern = (patternType: string): XmlElement => xml('fill', {}, new XmlElement('patternFill', { patternType }));
const plainFormat = { numFmtId: 0, fontId: 0, fillId: 0, borderId: 0 };

/** What a file needs where nobody gave cells a format: the first of each list is that of cells without one. */
const defaults: Readonly<Record<string, () => XmlElement[]>> = {
  fonts: () => [xml('font', {}, new XmlElement('sz', { val: 11 }), new XmlElement('name', { val: 'Calibri' }))],
  fills: () => [pattern('none'), pattern('gray125')],
  borders: () => [new XmlElement('border')],
  cellStyleXfs: () => [new XmlElement('xf', plainFormat)],
  cellXfs: () => [new XmlElement('xf', { ...plainFormat, xfId: 0 })],
  cellStyles: () => [new XmlElement('cellStyle', { name: 'Normal', xfId: 0, builtinId: 0 })],
};

const counted = new Set([...Object.keys(defaults), 'numFmts', 'dxfs', 'tableStyles', 'x14:dxfs', 'x15:dxfs']);

/** Gives the styles what a file cannot do without, and tells how long their lists are. */
export function completeStyles(styles: XmlElement): XmlElement {
  dropEmptyLists(styles);
  for (const [name, make] of Object.entries(defaults)) {
    const list = styles.obtain(name);
    if (list.children.length === 0) list.children = make();
  }
  for (const list of styles.children) if (counted.has(list.name)) list.set('count', list.children.length);
  return styles;
}
