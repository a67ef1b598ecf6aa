import type { XmlElement } from '#converter/xml/XmlElement.ts';
import { linked, type Part } from './parts.ts';

// What a workbook says once its first sheet has one more row at the top: all that names cells of that sheet names those
// below.

const sheetName = String.raw`(?:'(?:[^']|'')+'|[A-Za-z_][\w.]*)!`;
const cell = String.raw`\$?[A-Z]{1,3}\$?\d+`;
const rows = String.raw`\$?\d+:\$?\d+`;
const place = new RegExp(String.raw`(?<![\w$.'\]!:])(${sheetName})?(${cell}(?::${cell})?|${rows})(?![\w(!.])`, 'g');

/** Such a place in a name counts from the cell that uses the name. */
const relative = /(?<![$A-Z\d])[A-Z\d]|[A-Z]\d/;

/** Moves the cells in a formula or a list of ranges, those without a sheet's name only where they are of that sheet. */
const moveIn = (text: string, name: string, isOwn: boolean, isOfName = false): string =>
  text.replace(place, (whole, sheet: string | undefined, range: string) => {
    if (isOfName && relative.test(range)) return whole;
    const isMoved = sheet ? sheet.replace(/^'|'?!$/g, '').replaceAll("''", "'") === name : isOwn;
    return isMoved ? (sheet ?? '') + range.replace(/\d+/g, (row) => String(Number(row) + 1)) : whole;
  });

const formulas = /^(f|formula\d?|definedName|calculatedColumnFormula|totalsRowFormula|oldFormula|xm:f|c:f)$/;
const ranges = /^(ref|sqref|r1|r2)$/;

/** `isOwn`: the part belongs to the sheet. */
function moveElement(element: XmlElement, name: string, isOwn: boolean): void {
  const { attributes, children } = element;
  if (element.get('editAs') === 'absolute') return;
  const source = element.get('sheet');
  const isHere = source === undefined ? isOwn : source === name;
  if (element.name === 'row' && isOwn) element.set('r', Number(element.get('r')) + 1);
  if (element.name === 'c' && isOwn) element.set('r', moveIn(element.get('r') ?? '', name, true));
  for (let i = 0; i < attributes.length; i += 2)
    if (
      (isHere && ranges.test(attributes[i]!)) ||
      attributes[i] === 'location' ||
      (element.name === 'cfvo' && attributes[i] === 'val')
    )
      attributes[i + 1] = moveIn(attributes[i + 1]!, name, isOwn);
  if (formulas.test(element.name)) element.text = moveIn(element.text, name, isOwn, element.name === 'definedName');
  else if (isOwn && element.name === 'xm:sqref') element.text = moveIn(element.text, name, true);
  else if (isOwn && element.name === 'xdr:row') element.text = String(Number(element.text) + 1);
  else if (isOwn && element.name === 'x:Row') element.text = String(Number(element.text) + 1);
  else if (isOwn && element.name === 'x:Anchor')
    element.text = element.text
      .split(',')
      .map((text, index) => (index === 2 || index === 6 ? ` ${Number(text) + 1}` : text))
      .join();
  // What the view shows stays where it is.
  element.children = children.filter((child) => child.name !== 'sheetViews');
  for (const child of element.children) moveElement(child, name, isOwn);
}

/** Answers whether the workbook begins with a sheet of cells. */
export function moveCells(file: Part): boolean {
  const workbook = linked(file, 'officeDocument');
  const first = workbook?.root?.child('sheets')?.children[0];
  const sheet = workbook?.links.get(first?.get('r:id') ?? '')?.part;
  if (!workbook?.root || !first || !sheet?.root?.child('sheetData')) return false;
  const name = first.get('name') ?? '';
  const seen = new Set<Part>();
  const move = (part: Part, isOwn: boolean): void => {
    if (seen.has(part)) return;
    seen.add(part);
    if (part.root) moveElement(part.root, name, isOwn);
    for (const { part: other } of part.links.values()) if (other) move(other, isOwn);
  };
  // Parts of the sheet first: others may share them.
  seen.add(workbook);
  move(sheet, true);
  seen.delete(workbook);
  move(workbook, false);
  return true;
}
