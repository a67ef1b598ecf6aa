import { textdirection_LRTB, vertalignjc_Top, vmerge_Restart } from '../../base/codes/textFormatting.ts';
import { bool, byte, given, long, nested, nullable } from '../../base/records/kinds.ts';
import { wordRecord } from '../../base/records/wordRecord.ts';
import type { CTheme } from '../../format/theme/CTheme.ts';
import { documentBorder } from '../CDocumentBorder.ts';
import { CDocumentShd, documentShd } from '../CDocumentShd.ts';
import { groupOf } from '../groupOf.ts';
import { TrackedRecord } from '../TrackedRecord.ts';
import { CTableMargins } from './CTableMargins.ts';
import { CTableMeasurement, tableMeasurement } from './CTableMeasurement.ts';

const sideNames = ['Bottom', 'Left', 'Right', 'Top', 'FallingDiagonal', 'RisingDiagonal'] as const;

/** The borders of a cell. */
export class CTableCellBorders extends wordRecord({
  Bottom: documentBorder,
  Left: documentBorder,
  Right: documentBorder,
  Top: documentBorder,
  /** Across the cell, from its upper left and from its lower left corner. */
  FallingDiagonal: documentBorder,
  RisingDiagonal: documentBorder,
}) {}

/** The formatting of a table cell. */
export class CTableCellPr extends wordRecord(
  {
    GridSpan: long,
    Shd: documentShd,
    /** Null says that the cell has no margins of its own: it takes those of the table. */
    TableCellMar: nullable(nested<CTableMargins>(() => CTableMargins)),
    TableCellBorders: given(
      groupOf<CTableCellBorders>(() => CTableCellBorders),
      () => new CTableCellBorders(),
    ),
    TableCellW: tableMeasurement,
    VAlign: byte,
    VMerge: byte,
    TextDirection: byte,
    NoWrap: bool,
    HMerge: byte,
  },
  TrackedRecord,
) {
  InitDefault(_compatibilityMode?: number): void {
    this.RemovePrChange();
    this.GridSpan = 1;
    this.Shd = new CDocumentShd();
    this.TableCellMar = null;
    this.TableCellBorders = new CTableCellBorders();
    this.TableCellW = new CTableMeasurement();
    this.VAlign = vertalignjc_Top;
    this.VMerge = vmerge_Restart;
    this.TextDirection = textdirection_LRTB;
    this.NoWrap = false;
    this.HMerge = vmerge_Restart;
  }

  /** In a table of a slide: takes what shading and borders refer to from the theme. */
  Check_PresentationPr(theme: CTheme): void {
    this.Shd?.Check_PresentationPr(theme);
    for (const side of sideNames) this.TableCellBorders[side]?.Check_PresentationPr(theme);
  }
}
