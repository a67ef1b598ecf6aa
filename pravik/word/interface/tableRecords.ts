import { interfaceRecord } from '../../common/base/records/interfaceRecord.ts';
import type {
  AnchorPlace,
  CImagePositionH,
  CImagePositionV,
  kwe_CPaddings,
} from '../../common/format/interface/drawingProperties.ts';
import type { kwe_CColor } from '../../common/format/interface/kwe_CColor.ts';
import type { CBorders } from './paragraphRecords.ts';

// Settings of tables for the interface. Lengths are millimetres; what is undefined is left alone.

type Maybe<T> = T | undefined;
/** Null says that there is none. */
type MaybeNone<T> = Maybe<T | null>;

/** Which parts of a table its style formats apart. */
export class CTablePropLook extends interfaceRecord({
  FirstRow: undefined as Maybe<boolean>,
  LastRow: undefined as Maybe<boolean>,
  BandHor: undefined as Maybe<boolean>,
  FirstCol: undefined as Maybe<boolean>,
  LastCol: undefined as Maybe<boolean>,
  BandVer: undefined as Maybe<boolean>,
}) {}

export class CBackground extends interfaceRecord({
  /** 0 for a colour, 1 for no fill. */
  Value: undefined as Maybe<number>,
  Color: undefined as Maybe<kwe_CColor>,
}) {}

/** A width that a table or a cell would have: millimetres, or per cent of the room that there is. */
export interface TableWidth {
  readonly Value: number;
  readonly IsPercent: boolean;
}

/** What the margins of cells are: those of the table, different ones, or their own. */
export const cellMarginFlags = { ofTable: 0, different: 1, own: 2 } as const;

/** Margins of cells. Null is not set, or differs between them. */
export class CMargins extends interfaceRecord({
  Left: null as number | null,
  Top: null as number | null,
  Right: null as number | null,
  Bottom: null as number | null,
  /** One of `cellMarginFlags`. */
  Flag: cellMarginFlags.ofTable as number,
}) {}

export class CTableProp extends interfaceRecord({
  TableLook: undefined as Maybe<CTablePropLook>,
  TableStyle: undefined as Maybe<string | null>,
  CellsBackground: undefined as Maybe<CBackground>,
  CellBorders: undefined as Maybe<CBorders>,
  /** Background and borders are those of the selected cells; else of all. */
  CellSelect: undefined as Maybe<boolean>,
  /** Of the selected columns and rows. */
  ColumnWidth: undefined as Maybe<number>,
  RowHeight: undefined as Maybe<number>,
  /** On slides, the frame of the table, and whether its sides keep their proportion. */
  FrameWidth: undefined as Maybe<number>,
  FrameHeight: undefined as Maybe<number>,
  FrameX: undefined as Maybe<number>,
  FrameY: undefined as Maybe<number>,
  FrameLockAspect: undefined as Maybe<boolean>,

  /** What follows is told only to those who ask for everything: `kwe_getTableSettings`. */
  TableWidth: undefined as MaybeNone<TableWidth>,
  /** The columns follow their text. */
  AutoFit: undefined as Maybe<boolean>,
  /** What cells without margins of their own have. */
  TableMargins: undefined as Maybe<CMargins>,
  /** The space between the cells. */
  CellSpacing: undefined as MaybeNone<number>,
  /** The frame of a table with space between its cells. */
  TableBorders: undefined as Maybe<CBorders>,

  /** Of the selected cells. */
  CellsWidth: undefined as MaybeNone<TableWidth>,
  CellMargins: undefined as Maybe<CMargins>,
  /** A `vertalignjc_` number. */
  CellsVAlign: undefined as Maybe<number>,
  /** A `textdirection_` number. */
  CellsTextDirection: undefined as Maybe<number>,
  CellsNoWrap: undefined as Maybe<boolean>,
  /** Of the rows with a selected cell: whether each page begins with them, and whether pages may part them. */
  RowsHeader: undefined as Maybe<boolean>,
  RowsCanBreak: undefined as Maybe<boolean>,

  /** Text flows around the table. */
  Floating: undefined as Maybe<boolean>,
  /** An `align_` number, and the indent, of a table that stands in the text. */
  TableAlign: undefined as Maybe<number>,
  TableIndent: undefined as Maybe<number>,
  /** How far text keeps from a floating table, and where that stands. Areas are `c_oKweHAnchor` and `c_oKweVAnchor` numbers. */
  TablePaddings: undefined as Maybe<kwe_CPaddings>,
  PositionH: undefined as Maybe<CImagePositionH>,
  PositionV: undefined as Maybe<CImagePositionV>,

  Title: undefined as Maybe<string>,
  Description: undefined as Maybe<string>,
}) {
  /** Tells the offsets from other areas that leave the table where it is. */
  anchor: AnchorPlace | null = null;
  /** The columns run from right to left, and the table begins at the right: `align_Left` stands for that side. */
  isFromRight = false;
}
