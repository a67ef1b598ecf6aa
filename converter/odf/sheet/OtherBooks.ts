/*
 * Gathers the workbooks that formulas refer to and writes each as an external link with the values
 * last known of its sheets. `numberOf` hands out the numbers while formulas are converted;
 * `element` then writes what has been gathered by that time, so a book named later is missing from
 * its list. Both follow the insertion order of one map, which ties the number in a formula to the
 * place in the list.
 */
import { Types } from '#pravik/common/xml/package/partTypes.ts';
import type { TargetLinks } from '../../binary/state.ts';
import { type XmlElement, xml } from '../../xml/XmlElement.ts';
import type { OdfElement } from '../base/OdfElement.ts';
import { columnName } from './formulas.ts';
import { linesOf } from './lines.ts';

const pathRelation = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships/externalLinkPath';

/** More cells than these are not kept of another sheet. */
const mostCells = 100_000;

/** What a sheet of another workbook held last. */
function knownCells(table: OdfElement): XmlElement[] {
  // Shared by all rows of the table, not counted anew for each.
  let left = mostCells;
  let number = 1;
  return linesOf(table, 'row').flatMap(({ node }) => {
    // Repeated rows and cells are written once, at their first place: a cell repeated three times
    // from column 2 stands at B, and the next one at E.
    const r = number;
    number += node.count('table:number-rows-repeated', 1, 1_048_576);
    let column = 1;
    const cells = node.all('table:table-cell').flatMap((cell) => {
      const place = `${columnName(column)}${r}`;
      column += cell.count('table:number-columns-repeated', 1, 16_384);
      const value = cell.get('office:value');
      const text = cell.get('office:string-value') ?? cell.child('text:p')?.text;
      // Cells without a value return before the countdown and use up nothing.
      if ((value ?? text) === undefined || left-- <= 0) return [];
      return xml('cell', { r: place, t: value === undefined ? 'str' : undefined }, xml('v', {}, value ?? text));
    });
    return cells.length > 0 ? xml('row', { r }, cells) : [];
  });
}

/**
 * The constructor drops the `$` before sheet names, so that `'a.ods'#$Sheet1` is found by this
 * form.
 */
const nameOf = (address: string, sheet: string): string => `'${address}'#${sheet}`;

/** The workbooks that formulas read from: they are named by numbers. */
export class OtherBooks {
  private readonly books = new Map<string, Set<string>>();
  private readonly names = new Map<string, Set<string>>();
  private readonly tables: ReadonlyMap<string, OdfElement>;

  /** @param tables what their sheets held last */
  constructor(tables: readonly OdfElement[]) {
    this.tables = new Map(tables.map((table) => [(table.get('table:name') ?? '').replace("'#$", "'#"), table]));
  }

  /** The number of a workbook, of which a sheet or a name is read. */
  numberOf = (address: string, sheet: string | undefined, name?: string): number => {
    const sheets = this.books.get(address) ?? new Set();
    // Setting a key again keeps its place in the map, so a number once given stays valid.
    this.books.set(address, sheet === undefined ? sheets : sheets.add(sheet));
    if (name !== undefined) this.names.set(address, (this.names.get(address) ?? new Set()).add(name));
    return [...this.books.keys()].indexOf(address) + 1;
  };

  /** Their list in the workbook. */
  element(links: TargetLinks): XmlElement | undefined {
    const references = Array.from(this.books, ([address, sheets]) => {
      const id = links.add(Types.externalWorkbook, (own) => {
        const names = Array.from(sheets, (val) => xml('sheetName', { val }));
        // `sheetId` is the index in the same set that `sheetName` elements are made from; both
        // must keep one order.
        const known = [...sheets].flatMap((sheet, sheetId) => {
          const table = this.tables.get(nameOf(address, sheet));
          return table ? xml('sheetData', { sheetId }, knownCells(table)) : [];
        });
        const defined = Array.from(this.names.get(address) ?? [], (name) => xml('definedName', { name }));
        const book = xml(
          'externalBook',
          { 'r:id': own.kept(`${pathRelation} ${address.replaceAll(' ', '%20')}`) },
          names.length > 0 ? xml('sheetNames', {}, names) : undefined,
          defined.length > 0 ? xml('definedNames', {}, defined) : undefined,
          known.length > 0 ? xml('sheetDataSet', {}, known) : undefined,
        );
        return xml('externalLink', {}, book);
      });
      return xml('externalReference', { 'r:id': id });
    });
    return references.length > 0 ? xml('externalReferences', {}, references) : undefined;
  }
}
