import type { Paragraph } from '../../paragraph/Paragraph.ts';
import type { CTableCell } from '../../table/cell/CTableCell.ts';
import type { CComplexField } from '../CComplexField.ts';
import { cellsInCode, codeOf, formulasIn, partsOf } from './keepCellNames.ts';
import { type CellName, endsNamed, writtenName } from './tableNumbers.ts';

// A formula goes on counting the cells that come along with it. One that is copied without them counts its new row where it stays in
// its column, and its new column where it stays in its row. Whatever else it names stays as it was written.

interface CellPlace extends CellName {
  readonly row: number;
  readonly column: number;
}

/** Where a formula stood in its table, and where the cells that came along stand in the copy, by their old names. */
export interface FormulaOrigin {
  readonly place: CellPlace;
  readonly copied: ReadonlyMap<string, CellPlace>;
}

const cellOf = (field: CComplexField): CTableCell | null => {
  const content = field.GetBeginChar()?.GetParagraph()?.Parent;
  return content?.IsTableCellContent() ? ((content.GetParent?.() as CTableCell | null) ?? null) : null;
};
const placeOf = ({ Row, Index: column }: CTableCell): CellPlace => ({ row: Row!.Index, column });

/** Copies cells, or text in one of them; the formulas among the copies know where they come from. */
export function withOrigins(cells: readonly CTableCell[], areWhole: boolean, copy: () => void): void {
  const rows = [...new Set(cells.map(({ Row }) => Row))];
  const copied = new Map(
    areWhole
      ? cells.map((cell) => [writtenName(placeOf(cell)), { row: rows.indexOf(cell.Row), column: cell.Index }])
      : [],
  );
  const known = new Set(cells);
  const lines = cells.flatMap(({ Content }) => Content.GetAllParagraphs({ All: true }));
  const begins = formulasIn(lines).flatMap((field) => {
    const cell = cellOf(field);
    if (!cell || !known.has(cell)) return [];
    field.BeginChar!.origin = { place: placeOf(cell), copied };
    return field.BeginChar!;
  });
  copy();
  for (const begin of begins) begin.origin = null;
}

/** The name of a block that lies to one cell as some ends do to another. */
const nameAlike = (ends: readonly CellName[], from: CellPlace, to: CellPlace): string =>
  ends
    .map(({ row, column }) =>
      writtenName({
        row: row === null ? null : row - from.row + to.row,
        column: column === null ? null : column - from.column + to.column,
      }),
    )
    .join(':');

/** Has the copies among some lines count what they are to count in their new places. */
export function settleCopies(lines: readonly Paragraph[], isMoved: boolean): void {
  for (const field of formulasIn(lines)) {
    const begin = field.BeginChar!;
    const { origin } = begin;
    const cell = cellOf(field);
    begin.origin = null;
    if (!origin || !cell) continue;
    const { place, copied } = origin;
    const now = placeOf(cell);
    const [formula, look] = partsOf(codeOf(field));
    let countsOthers = false;
    const settled = formula.replace(cellsInCode, (names) => {
      const ends = endsNamed(names);
      const copies = ends.flatMap((end) => copied.get(writtenName(end)) ?? []);
      if (copies.length === ends.length) return nameAlike(copies, copied.get(writtenName(place))!, now);
      const isOfRow = place.column === now.column && ends.every(({ row }) => row === place.row);
      const isOfColumn = place.row === now.row && ends.every(({ column }) => column === place.column);
      if (isMoved || !(isOfRow || isOfColumn)) return names;
      countsOthers = true;
      return nameAlike(ends, place, now);
    });
    if (settled === formula) continue;
    field.asValue(() => field.ChangeInstruction(settled + look));
    // The copies of its cells say the same as these.
    if (countsOthers) field.Update(false, false);
  }
}
