import { reviewtype_Remove } from '../../common/base/codes/textFormatting.ts';
import { TrackedRecord } from '../../common/formatting/TrackedRecord.ts';
import type { CTable } from '../table/CTable.ts';
import type { CTableRow } from '../table/CTableRow.ts';
import { formattedBy, isOwnFormatting, type Marking } from './markText.ts';

/** All of a record counts: tables compare but what their layout needs. */
const isSame = (own: TrackedRecord, other: TrackedRecord): boolean => TrackedRecord.prototype.Is_Equal.call(own, other);

/** The formatting that a part shall have, with that which it has as the one before. */
function tracked<Pr extends TrackedRecord>(own: Pr, next: Pr, marking: Marking): Pr {
  if (isOwnFormatting(marking, own, next)) return own;
  const pr = next.Copy();
  pr.SetPrChange(own.Copy(), formattedBy(next, marking));
  return pr;
}

/** Files round widths. */
const nearWidth = 0.02;
const isSameGrid = (own: readonly number[], other: readonly number[]): boolean =>
  own.length === other.length && own.every((width, index) => Math.abs(width - other[index]!) < nearWidth);

/**
 * Writes how the other table, its rows and its cells are formatted into the first one, as tracked changes. Where some rows
 * have no partners, columns can only become wider or narrower: rows that go need those that were.
 */
export function markTable(
  table: CTable,
  other: CTable,
  rows: readonly (readonly [CTableRow, CTableRow])[],
  marking: Marking,
): void {
  const own = other.getOwnPr();
  if (!isSame(table.Pr, other.Pr) || !table.getOwnPr().Is_Equal(own)) {
    const pr = tracked(table.Pr, other.Pr, marking);
    if (pr.PrChange) pr.PrChange.Own ??= table.getOwnPr();
    table.SetPr(pr);
    table.setOwnPr(own);
  }
  const isWhole = rows.length === table.Content.length && rows.length === other.Content.length;
  const canChangeColumns = isWhole || table.TableGrid.length === other.TableGrid.length;
  for (const [row, version] of rows) {
    if (!isSame(row.Pr, version.Pr)) row.SetPr(tracked(row.Pr, version.Pr, marking));
    if (marking.isCombining && version.GetReviewType() === reviewtype_Remove)
      row.SetReviewTypeWithInfo(reviewtype_Remove, version.GetReviewInfo().Copy());
    for (const [index, cell] of row.Content.entries()) {
      const next = version.Content[index]!.Pr.Copy();
      if (!canChangeColumns) Object.assign(next, { GridSpan: cell.Pr.GridSpan, TableCellW: cell.Pr.TableCellW });
      if (!isSame(cell.Pr, next)) cell.Set_Pr(tracked(cell.Pr, next, marking));
    }
  }
  if (canChangeColumns && !isSameGrid(table.TableGrid, other.TableGrid)) {
    table.SetTableGridChange([...table.TableGrid]);
    table.SetTableGrid(other.TableGrid);
  }
  table.updateTrackRevisions();
}
