import { align_Left } from '../../base/codes/textFormatting.ts';
import { bool, long, nested } from '../../base/records/kinds.ts';
import { wordRecord } from '../../base/records/wordRecord.ts';
import { TrackedRecord } from '../TrackedRecord.ts';
import { CTableMeasurement, tableMeasurement } from './CTableMeasurement.ts';
import { CTablePr } from './CTablePr.ts';
import { CTableRowHeight, tableRowHeight } from './CTableRowHeight.ts';
import { cellSpacing } from './cellSpacing.ts';

/** The formatting of a table row. */
export class CTableRowPr extends wordRecord(
  {
    CantSplit: bool,
    /** Columns of the grid that have no cell behind the last one and before the first one, and the width there. */
    GridAfter: long,
    GridBefore: long,
    Jc: long,
    TableCellSpacing: cellSpacing,
    Height: tableRowHeight,
    WAfter: tableMeasurement,
    WBefore: tableMeasurement,
    /** Whether the row is repeated at the top of each page. */
    TableHeader: bool,
    /** What holds for the row in the place of the table's own formatting. */
    TableException: nested(() => CTablePr),
  },
  TrackedRecord,
) {
  InitDefault(_compatibilityMode?: number): void {
    this.RemovePrChange();
    this.CantSplit = false;
    this.GridAfter = 0;
    this.GridBefore = 0;
    this.Jc = align_Left;
    this.TableCellSpacing = null;
    this.Height = new CTableRowHeight();
    this.WAfter = new CTableMeasurement();
    this.WBefore = new CTableMeasurement();
    this.TableHeader = false;
  }
}
