import {
  align_Left,
  document_compatibility_mode_Word12,
  tbllayout_AutoFit,
  tbllayout_Fixed,
  tblwidth_Auto,
  tblwidth_Mm,
} from '../../base/codes/textFormatting.ts';
import { bool, byte, double, given, long, text } from '../../base/records/kinds.ts';
import { recordCode } from '../../base/records/record.ts';
import { wordRecord } from '../../base/records/wordRecord.ts';
import { g_dKoef_pt_to_mm } from '../../base/units.ts';
import type { CTheme } from '../../format/theme/CTheme.ts';
import { CDocumentBorder, documentBorder } from '../CDocumentBorder.ts';
import { CDocumentShd, documentShd } from '../CDocumentShd.ts';
import { groupOf } from '../groupOf.ts';
import { TrackedRecord } from '../TrackedRecord.ts';
import { CTableMargins } from './CTableMargins.ts';
import { CTableMeasurement, tableMeasurement } from './CTableMeasurement.ts';
import { tableOwnPr } from './CTableOwnPr.ts';
import { cellSpacing } from './cellSpacing.ts';

const sideNames = ['Bottom', 'Left', 'Right', 'Top', 'InsideH', 'InsideV'] as const;

/** The borders of a table: around it, and between its cells. */
export class CTableBorders extends wordRecord({
  Bottom: documentBorder,
  Left: documentBorder,
  Right: documentBorder,
  Top: documentBorder,
  InsideH: documentBorder,
  InsideV: documentBorder,
}) {}

const layout = {
  /** How many columns and rows one band of the style has. */
  TableStyleColBandSize: long,
  TableStyleRowBandSize: long,
  Jc: byte,
  TableBorders: given(
    groupOf<CTableBorders>(() => CTableBorders),
    () => new CTableBorders(),
  ),
  TableCellMar: given(
    groupOf<CTableMargins>(() => CTableMargins),
    () => new CTableMargins(),
  ),
  TableCellSpacing: cellSpacing,
  TableInd: double,
  TableW: tableMeasurement,
  TableLayout: byte,
};
const layoutCode = recordCode(layout);

const narrowMargin = g_dKoef_pt_to_mm / 2;
const wideMargin = 1.9;
const slideMargins = { Left: 2.54, Right: 2.54, Top: 1.27, Bottom: 1.27 } as const;

/** The formatting of a table. */
export class CTablePr extends wordRecord(
  {
    ...layout,
    Shd: documentShd,
    TableDescription: text,
    TableCaption: text,
    /** The columns run from right to left. What is called left is at the right then. */
    BidiVisual: bool,
    /** Only formatting as it was before a tracked change has it. */
    Own: tableOwnPr,
  },
  TrackedRecord,
) {
  InitDefault(compatibilityMode: number = document_compatibility_mode_Word12): void {
    const margin = compatibilityMode <= document_compatibility_mode_Word12 ? narrowMargin : wideMargin;
    this.RemovePrChange();
    this.TableStyleColBandSize = 1;
    this.TableStyleRowBandSize = 1;
    this.Jc = align_Left;
    this.Shd = new CDocumentShd();
    for (const side of sideNames) this.TableBorders[side] = new CDocumentBorder();
    this.TableCellMar.Bottom = new CTableMeasurement(tblwidth_Mm, 0);
    this.TableCellMar.Left = new CTableMeasurement(tblwidth_Mm, margin);
    this.TableCellMar.Right = new CTableMeasurement(tblwidth_Mm, margin);
    this.TableCellMar.Top = new CTableMeasurement(tblwidth_Mm, 0);
    this.TableCellSpacing = null;
    this.TableInd = 0;
    this.TableW = new CTableMeasurement(tblwidth_Auto, 0);
    this.TableLayout = tbllayout_AutoFit;
    this.TableDescription = '';
    this.TableCaption = '';
  }

  /** What tables on slides have where those of text documents have other margins. */
  static forSlides(): CTablePr {
    const pr = new CTablePr();
    for (const side of ['Left', 'Right', 'Top', 'Bottom'] as const)
      pr.TableCellMar[side] = new CTableMeasurement(tblwidth_Mm, slideMargins[side]);
    pr.TableLayout = tbllayout_Fixed;
    return pr;
  }

  /** Whether both lay a table out alike. Shading and descriptions play no part. */
  override Is_Equal(other: this | null | undefined): boolean {
    return other ? layoutCode.isEqual(this, other) : false;
  }

  /** In a table of a slide: takes what shading and borders refer to from the theme. */
  Check_PresentationPr(theme: CTheme): void {
    this.Shd?.Check_PresentationPr(theme);
    for (const side of sideNames) this.TableBorders[side]?.Check_PresentationPr(theme);
  }
}
