import type { Range } from '../base/Range.ts';
import type { CellXfs } from '../styles/CellXfs.ts';
import type { Color } from '../styles/colors.ts';

/** A value that a scale, a bar or a set of icons begins at: a number, a share of the values, or a formula. */
export class CConditionalFormatValueObject {
  Gte: boolean | null = null;
  /** Of `ECfvoType`. */
  Type: number | null = null;
  Val: string | null = null;
}

export class CColorScale {
  aCFVOs: CConditionalFormatValueObject[] = [];
  aColors: Color[] = [];
}

export class CDataBar {
  MinLength: number | null = null;
  MaxLength: number | null = null;
  ShowValue: boolean | null = null;
  Gradient: boolean | null = null;
  Direction: number | null = null;
  NegativeBarColorSameAsPositive: boolean | null = null;
  AxisPosition: number | null = null;
  aCFVOs: CConditionalFormatValueObject[] = [];
  Color: Color | null = null;
  BorderColor: Color | null = null;
  NegativeColor: Color | null = null;
  AxisColor: Color | null = null;
}

export class CConditionalFormatIconSet {
  IconSet: number | null = null;
  IconId: number | null = null;
}

export class CIconSet {
  /** Of `EIconSetType`. */
  IconSet: number | null = null;
  Percent: boolean | null = null;
  Reverse: boolean | null = null;
  ShowValue: boolean | null = null;
  aCFVOs: CConditionalFormatValueObject[] = [];
  /** Icons of other sets, in the place of those of this one. */
  aIconSets: CConditionalFormatIconSet[] = [];
}

/** A rule that formats cells by what they hold. */
export class CConditionalFormattingRule {
  ranges: Range[] = [];
  /** Of `ECfType`. */
  type: number | null = null;
  priority = 0;
  stopIfTrue: boolean | null = null;
  aboveAverage: boolean | null = null;
  equalAverage: boolean | null = null;
  stdDev: number | null = null;
  bottom: boolean | null = null;
  percent: boolean | null = null;
  rank: number | null = null;
  /** Of `ECfOperator`. */
  operator: number | null = null;
  text: string | null = null;
  /** Of `ST_TimePeriod`. */
  timePeriod: number | null = null;
  formulas: string[] = [];
  /** The place of the format among those of the workbook, or the format itself. */
  dxfId: number | null = null;
  dxf: CellXfs | null = null;
  colorScale: CColorScale | null = null;
  dataBar: CDataBar | null = null;
  iconSet: CIconSet | null = null;
}
