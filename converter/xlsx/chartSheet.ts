import { XmlElement } from '../xml/XmlElement.ts';

// The attributes that only sheets of cells have.
const viewOfCells =
  /^(?:windowProtection|show(?:Formulas|GridLines|RowColHeaders|Zeros|Ruler|OutlineSymbols|WhiteSpace)|rightToLeft|defaultGridColor|view|topLeftCell|colorId|zoomScale\w+)$/;
const propertiesOfCells = /^(?:sync\w+|transition\w+|filterMode|enableFormatConditionsCalculation)$/;
const setupOfCells = /^(?:scale|fitTo\w+|pageOrder|cellComments|errors)$/;
const protectionOfCells = /^(?:sheet|scenarios|format\w+|insert\w+|delete\w+|select\w+|sort|autoFilter|pivotTables)$/;

/** What both kinds of sheets say alike. */
const common = new Set([
  ...['customSheetViews', 'pageMargins', 'headerFooter', 'drawing', 'legacyDrawing', 'legacyDrawingHF', 'drawingHF'],
  ...['picture', 'webPublishItems', 'extLst'],
]);

/** An element with those of its children, and without the attributes that only sheets of cells have. */
function without(element: XmlElement, ofCells: RegExp, children: readonly string[] = []): XmlElement {
  const copy = new XmlElement(element.name);
  for (let place = 0; place < element.attributes.length; place += 2) {
    const [name, value] = element.attributes.slice(place, place + 2);
    if (!ofCells.test(name!)) copy.attributes.push(name!, value!);
  }
  copy.children = element.children.filter(({ name }) => children.includes(name));
  return copy;
}

/** The root of a sheet that is one chart, from what a sheet of cells would say. */
export function chartSheet(root: XmlElement): XmlElement {
  const sheet = new XmlElement('chartsheet');
  for (const child of root.children) {
    if (common.has(child.name)) sheet.add(child);
    else if (child.name === 'sheetPr') sheet.add(without(child, propertiesOfCells, ['tabColor']));
    else if (child.name === 'pageSetup') sheet.add(without(child, setupOfCells));
    else if (child.name === 'sheetProtection') sheet.add(without(child, protectionOfCells));
    else if (child.name === 'sheetViews') {
      const views = new XmlElement(child.name);
      for (const view of child.all('sheetView')) views.add(without(view, viewOfCells, ['extLst']));
      sheet.add(views);
    }
  }
  return sheet;
}
