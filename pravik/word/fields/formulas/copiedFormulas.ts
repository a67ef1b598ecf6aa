import { groupBy } from '../../../common/base/groupBy.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import type { CTable } from '../../table/CTable.ts';
import type { CTableCell } from '../../table/cell/CTableCell.ts';
import type { CComplexField } from '../CComplexField.ts';
import { cellsInCode, codeOf, formulasIn, partsOf } from './keepCellNames.ts';
import { type CellName, endsNamed, TableNumbers, writtenName } from './tableNumbers.ts';

// A formula goes on counting the cells that come along with it. One that is copied without them counts its new row where it stays in
// its column, and its new column where it stays in its row. Whatever else it names are the same cells, wherever these have come to.

interface CellPlace extends CellName {
  readonly row: number;
  readonly column: number;
}

interface CopiedPlace extends CellPlace {
  /** In the copy. Rows may begin with cells that stayed behind. */
  readonly name: string;
}

/** Where a formula stood in its table, and where the cells that came along stand now, by their old names. */
export interface FormulaOrigin {
  readonly field: CComplexField;
  readonly place: CellPlace;
  readonly copied: ReadonlyMap<string, CopiedPlace>;
  /** What it said there. */
  readonly code: string;
  /** The cells that it named. */
  readonly named: ReadonlyMap<string, readonly CTableCell[]>;
}

/** What such a formula counts depends on its place alone. */
const countsBeside = /\b(?:ABOVE|BELOW|LEFT|RIGHT)\b/i;

const cellOf = (field: CComplexField): CTableCell | null => {
  const content = field.GetBeginChar()?.GetParagraph()?.Parent;
  return content?.IsTableCellContent() ? ((content.GetParent?.() as CTableCell | null) ?? null) : null;
};
const placeOf = ({ Row, Index: column }: CTableCell): CellPlace => ({ row: Row!.Index, column });

/** Copies cells, or text in one of them; the formulas among the copies know where they come from. */
export function withOrigins(cells: readonly CTableCell[], areWhole: boolean, copy: () => void): void {
  const copied = new Map<string, CopiedPlace>();
  const rows = areWhole ? [...groupBy(cells, ({ Row }) => Row).values()] : [];
  for (const [row, own] of rows.entries())
    for (const [at, cell] of own.entries())
      copied.set(writtenName(placeOf(cell)), { row, column: cell.Index, name: writtenName({ row, column: at }) });
  const known = new Set(cells);
  const lines = cells.flatMap(({ Content }) => Content.GetAllParagraphs({ All: true }));
  const begins = formulasIn(lines).flatMap((field) => {
    const cell = cellOf(field);
    if (!cell || !known.has(cell)) return [];
    const code = codeOf(field);
    const numbers = new TableNumbers(cell.Content, '.');
    const named = new Map(Array.from(code.matchAll(cellsInCode), ([names]) => [names, numbers.blockNamed(names)]));
    field.BeginChar!.origin = { field, place: placeOf(cell), copied, code, named };
    return field.BeginChar!;
  });
  copy();
  for (const begin of begins) begin.origin = null;
}

/** Where the cells came to that some names stand for; null unless all of them came along. */
function copiesOf(names: string, { copied }: FormulaOrigin): CopiedPlace[] | null {
  const places = endsNamed(names).map((end) => copied.get(writtenName(end)));
  return places.every((place) => place !== undefined) ? places : null;
}

/** Has the formulas of a copied table name its own cells: it may come to another document. */
export function nameOwnCells(copy: CTable): void {
  for (const field of formulasIn(copy.GetAllParagraphs({ All: true }))) {
    const { origin } = field.BeginChar!;
    // Fields within a code say what they say in the document alone.
    if (!origin || field.InstructionCF.length) continue;
    const [formula, look] = partsOf(origin.code);
    const own = formula.replace(
      cellsInCode,
      (names) =>
        copiesOf(names, origin)
          ?.map(({ name }) => name)
          .join(':') ?? names,
    );
    if (own !== formula) field.renameInCode(own + look);
  }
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

/** The names of cells that did not come along, where rows between them and a formula have come or gone. */
function nameNow(names: string, { named }: FormulaOrigin, field: CComplexField, cell: CTableCell): string {
  const numbers = new TableNumbers(cell.Content, '.');
  const cells = named.get(names) ?? [];
  const separator = field.LogicDocument?.GetListSeparator?.() ?? ',';
  return cells.some((one) => numbers.has(one)) ? numbers.nameOfBlock(cells, names, separator) : names;
}

/** Has the copies among some lines count what they are to count in their new places, perhaps among the cells of a table there. */
export function settleCopies(lines: readonly Paragraph[], isMoved: boolean, around: CTable | null = null): void {
  for (const field of formulasIn(lines)) {
    const begin = field.BeginChar!;
    const { origin } = begin;
    const cell = cellOf(field);
    begin.origin = null;
    if (!origin || !cell) continue;
    const { place, copied, code } = origin;
    const now = placeOf(cell);
    const [formula, look] = partsOf(code);
    let countsOthers = cell.GetTable() === around && countsBeside.test(formula);
    const settled = formula.replace(cellsInCode, (names) => {
      const ends = endsNamed(names);
      const copies = copiesOf(names, origin);
      if (copies) return nameAlike(copies, copied.get(writtenName(place))!, now);
      const isOfRow = place.column === now.column && ends.every(({ row }) => row === place.row);
      const isOfColumn = place.row === now.row && ends.every(({ column }) => column === place.column);
      const isElsewhere = place.row !== now.row || place.column !== now.column;
      countsOthers ||= !isMoved && (isOfRow || isOfColumn);
      const isAlike = !isMoved && isElsewhere && (isOfRow || isOfColumn);
      return isAlike ? nameAlike(ends, place, now) : nameNow(names, origin, field, cell);
    });
    if (settled + look !== codeOf(field)) field.renameInCode(settled + look);
    // The copies of its cells say the same as these.
    if (!countsOthers) continue;
    field.isRewritten = true;
    field.Update(false, false);
  }
}
