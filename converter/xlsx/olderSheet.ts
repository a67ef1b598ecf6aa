import { type PartType, Types } from '#pravik/common/xml/package/partTypes.ts';
import { XmlElement } from '../xml/XmlElement.ts';

/** What sheets of dialogs and of macros say as those of cells do. */
const common = [
  ...['sheetPr', 'sheetViews', 'sheetFormatPr', 'sheetProtection', 'customSheetViews', 'printOptions', 'pageMargins'],
  ...['pageSetup', 'headerFooter', 'drawing', 'legacyDrawing', 'legacyDrawingHF', 'drawingHF', 'oleObjects', 'extLst'],
];
const ofDialogs = new Set([...common, 'controls']);
const ofMacros = new Set([
  ...[...common, 'dimension', 'cols', 'autoFilter', 'sortState', 'dataConsolidate', 'phoneticPr', 'picture'],
  ...['conditionalFormatting', 'rowBreaks', 'colBreaks', 'customProperties'],
]);

/** The root of a sheet that was made for a dialog or for macros, from what a sheet of cells would say. */
export function olderSheet(root: XmlElement, type: PartType): XmlElement {
  if (type === Types.worksheet) return root;
  const isDialog = type === Types.dialogsheet;
  const sheet = new XmlElement(isDialog ? 'dialogsheet' : 'xm:macrosheet');
  sheet.children = root.children.filter(({ name }) => (isDialog ? ofDialogs : ofMacros).has(name));
  return sheet;
}
