import type { XmlElement } from '#converter/xml/XmlElement.ts';
import { linked, type Part } from './parts.ts';

// What a workbook says once its first sheet has one more row at the top: all that names cells of that sheet names those
// below.

const sheetName = String.raw`(?:'(?:[^']|'')+'|[A-Za-z_\u0080-\uffff][\w.\u0080-\uffff]*)!`;
const cell = String.raw`\$?[A-Z]{1,3}\$?\d+`;
const rows = String.raw`\$?\d+:\$?\d+`;
const place = new RegExp(String.raw`(?<![\w$.'\]![:])(${sheetName})?(${cell}(?::${cell})?|${rows})(?![\w(!.])`, 'g');

/** Such a row in a name counts from the cell that uses the name. */
const relative = /(?<![$\d])\d/;

const lastRow = 1_048_576;
/** Whole columns stay what they are, and a single cell needs no end. */
const moveRows = (range: string): string =>
  new RegExp(`^\\$?[A-Z]+\\$?1:\\$?[A-Z]+\\$?${lastRow}$`).test(range)
    ? range
    : range
        .replace(/\d+/g, (row) => String(Math.min(Number(row) + 1, lastRow)))
        .replace(/^([^:]*[A-Z][^:]*):\1$/, '$1');

/** Moves the cells in a formula or a list of ranges, those without a sheet's name only where they are of that sheet. */
const moveIn = (text: string, name: string, isOwn: boolean, isOfName = false): string =>
  text.replace(place, (whole, sheet: string | undefined, range: string) => {
    if (isOfName && relative.test(range)) return whole;
    const isMoved = sheet ? sheet.replace(/^'|'?!$/g, '').replaceAll("''", "'") === name : isOwn;
    return isMoved ? (sheet ?? '') + moveRows(range) : whole;
  });

const formulas = /^(f|formula\d?|definedName|calculatedColumnFormula|totalsRowFormula|oldFormula|xm:f|c:f)$/;
const ranges = /^(ref|sqref|r1|r2)$/;
const isCell = /^(c|singleXmlCell)$/;

/** `isOwn`: the part belongs to the sheet. */
function moveElement(element: XmlElement, name: string, isOwn: boolean): void {
  const { attributes, children } = element;
  // What a pivot table hides is no place of a sheet.
  if (element.get('editAs') === 'absolute' || element.name === 'filters') return;
  const source = element.get('sheet');
  const isHere = source === undefined ? isOwn : source === name;
  const row = element.name === 'row' && isOwn ? element.get('r') : undefined;
  if (row !== undefined) element.set('r', Number(row) + 1);
  if (isOwn && isCell.test(element.name) && element.get('r') !== undefined)
    element.set('r', moveIn(element.get('r')!, name, true));
  for (let i = 0; i < attributes.length; i += 2)
    if (
      (isHere && ranges.test(attributes[i]!)) ||
      attributes[i] === 'location' ||
      (element.name === 'cfvo' && attributes[i] === 'val')
    )
      attributes[i + 1] = moveIn(attributes[i + 1]!, name, isHere);
  if (formulas.test(element.name)) element.text = moveIn(element.text, name, isOwn, element.name === 'definedName');
  else if (isOwn && element.name === 'xm:sqref') element.text = moveIn(element.text, name, true);
  else if (isOwn && element.name === 'xdr:row') element.text = String(Number(element.text) + 1);
  else if (isOwn && element.name === 'x:Row') element.text = String(Number(element.text) + 1);
  else if (isOwn && element.name === 'x:Anchor')
    element.text = element.text
      .split(',')
      .map((text, index) => (index === 2 || index === 6 ? ` ${Number(text) + 1}` : text))
      .join();
  if (element.name === 'rowBreaks' && isOwn)
    for (const line of element.children) line.set('id', Number(line.get('id')) + 1);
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
    const links = Array.from(part.links, ([id, link]) => {
      const isPlace = link.address.startsWith('#');
      return [id, isPlace ? { ...link, address: moveIn(link.address, name, isOwn) } : link] as const;
    });
    Object.assign(part, { links: new Map(links) });
    for (const { part: other } of part.links.values()) if (other) move(other, isOwn);
  };
  // Parts of the sheet first: others may share them.
  seen.add(workbook);
  move(sheet, true);
  seen.delete(workbook);
  move(workbook, false);
  return true;
}
