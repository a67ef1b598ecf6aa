/*
 * Turns what is known of other workbooks into the parts that formulas refer to. readKnownCells
 * gathers cells by sheet row as their records arrive, and otherBooks later makes one link part per
 * book, in which bookElement puts the sheet names, defined names and gathered cells. References
 * keep the order of the given books, since formulas address a book by its number.
 */
import { columnName } from '#pravik/common/base/columnNames.ts';
import { Types } from '#pravik/common/xml/package/partTypes.ts';
import type { TargetLinks } from '../binary/state.ts';
import { relationOfPath } from '../xlsx/tables/externalBook.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import type { NamedBook } from './Book.ts';
import type { Cursor } from './Cursor.ts';
import { errorName } from './formulas.ts';

const Value = { empty: 0, number: 1, text: 2, truth: 4, error: 16 } as const;

/** The cells of one sheet of another workbook as they were last, by their rows. */
export type KnownCells = Map<number, XmlElement[]>;

/** Cells that stand side by side. */
export function readKnownCells(body: Cursor, into: KnownCells): void {
  // The bytes hold the last column before the first, so this order of reads must stay.
  const [last, first, row] = [body.byte(), body.byte(), body.short()];
  // A row may come in several records; later ones append to the same list.
  const cells = into.get(row) ?? [];
  into.set(row, cells);
  for (let column = first; column <= last; column++) {
    const kind = body.byte();
    const add = (t: string | undefined, value: string | number): void =>
      void cells.push(xml('cell', { r: columnName(column) + (row + 1), t }, xml('v', {}, String(value))));
    if (kind === Value.number) add(undefined, body.double());
    else if (kind === Value.text) add('str', body.text(body.form.isOld ? 1 : 2));
    else {
      // Every kind but number and text fills eight bytes like a double: one for the value and
      // seven skipped. An empty cell is read past and adds nothing.
      const value = body.byte();
      body.skip(7);
      if (kind === Value.truth) add('b', value);
      else if (kind === Value.error) add('e', errorName(value));
    }
  }
}

function bookElement({ address, pathKind, sheets, names, known }: NamedBook, own: TargetLinks): XmlElement {
  // Rows are sorted because the map keeps them as they arrived; row 0 is written as 1.
  const cells = Array.from(known, ([sheetId, rows]) =>
    xml(
      'sheetData',
      { sheetId },
      [...rows].sort(([one], [other]) => one - other).map(([row, found]) => xml('row', { r: row + 1 }, found)),
    ),
  );
  return xml(
    'externalBook',
    { 'r:id': own.kept(`${relationOfPath(pathKind)} ${address.replaceAll(' ', '%20') || 'unknown.xls'}`) },
    sheets.length
      ? xml(
          'sheetNames',
          {},
          sheets.map((val) => xml('sheetName', { val })),
        )
      : undefined,
    names.length
      ? xml(
          'definedNames',
          {},
          names.map((name) => xml('definedName', { name })),
        )
      : undefined,
    cells.length ? xml('sheetDataSet', {}, cells) : undefined,
  );
}

/** The workbooks from which formulas read, in the order of their numbers. */
export function otherBooks(files: readonly NamedBook[], links: TargetLinks): XmlElement | undefined {
  const references = files.map((book) =>
    xml('externalReference', {
      'r:id': links.add(Types.externalWorkbook, (own) => xml('externalLink', {}, bookElement(book, own))),
    }),
  );
  return references.length ? xml('externalReferences', {}, references) : undefined;
}
