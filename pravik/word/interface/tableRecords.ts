import { interfaceRecord } from '../../common/base/records/interfaceRecord.ts';
import type { kwe_CColor } from '../../common/format/interface/kwe_CColor.ts';
import type { CBorders } from './paragraphRecords.ts';

// Settings of tables for the interface. Lengths are millimetres; what is undefined is left alone.

type Maybe<T> = T | undefined;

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
}) {}
