import { numbered } from './numbered.ts';

// Conditional formats, data validations and sparklines in a spreadsheet's binary. Items and properties are told apart as in
// `spreadsheetStyles.ts`. Formulas are texts without an equals sign.

export const c_oSer_ConditionalFormatting = numbered('Pivot', 'SqRef', 'ConditionalFormattingRule');

/**
 * A rule. `DxfId` is a place among the differential formats of the styles; a rule that newer programs alone know has
 * its format with it in `Dxf`, a list of `c_oSer_Dxf`. `IsExt` marks such a rule.
 */
export const c_oSer_ConditionalFormattingRule = numbered(
  'AboveAverage',
  'Bottom',
  'DxfId',
  'EqualAverage',
  'Operator',
  'Percent',
  'Priority',
  'Rank',
  'StdDev',
  'StopIfTrue',
  'Text',
  'TimePeriod',
  'Type',
  'ColorScale',
  'DataBar',
  // One for each formula.
  'FormulaCF',
  'IconSet',
  'Dxf',
  'IsExt',
  'Id',
);
export const c_oSer_ConditionalFormattingRuleColorScale = numbered('CFVO', 'Color');
export const c_oSer_ConditionalFormattingDataBar = numbered(
  'MaxLength',
  'MinLength',
  'ShowValue',
  'CFVO',
  'Color',
  'Border',
  'Gradient',
  // Bytes: `DataBarDirection` and `DataBarAxisPosition`.
  'Direction',
  'NegativeBarColorSameAsPositive',
  'NegativeBarBorderColorSameAsPositive',
  'AxisPosition',
  'BorderColor',
  'NegativeFillColor',
  'NegativeBorderColor',
  'AxisColor',
);
export const DataBarDirection = numbered('context', 'leftToRight', 'rightToLeft');
export const DataBarAxisPosition = numbered('automatic', 'middle', 'none');
export const c_oSer_ConditionalFormattingIconSet = numbered(
  'IconSet',
  'Percent',
  'Reverse',
  'ShowValue',
  'CFVO',
  'CFIcon',
);
export const c_oSer_ConditionalFormattingIcon = numbered('IconSet', 'IconId');
export const c_oSer_ConditionalFormattingValueObject = numbered('Gte', 'Type', 'Val', 'Formula');

export const ECfType = numbered(
  'aboveAverage',
  'beginsWith',
  'cellIs',
  'colorScale',
  'containsBlanks',
  'containsErrors',
  'containsText',
  'dataBar',
  'duplicateValues',
  'expression',
  'notContainsBlanks',
  'notContainsErrors',
  'notContainsText',
  'timePeriod',
  'top10',
  'uniqueValues',
  'endsWith',
  'iconSet',
);
export const ECfOperator = numbered(
  'Operator_beginsWith',
  'Operator_between',
  'Operator_containsText',
  'Operator_endsWith',
  'Operator_equal',
  'Operator_greaterThan',
  'Operator_greaterThanOrEqual',
  'Operator_lessThan',
  'Operator_lessThanOrEqual',
  'Operator_notBetween',
  'Operator_notContains',
  'Operator_notEqual',
);
export const ST_TimePeriod = numbered(
  'last7Days',
  'lastMonth',
  'lastWeek',
  'nextMonth',
  'nextWeek',
  'thisMonth',
  'thisWeek',
  'today',
  'tomorrow',
  'yesterday',
);
export const ECfvoType = numbered(
  'Formula',
  'Maximum',
  'Minimum',
  'Number',
  'Percent',
  'Percentile',
  'AutoMin',
  'AutoMax',
);
export const EIconSetType = numbered(
  'Arrows3',
  'Arrows3Gray',
  'Flags3',
  'Signs3',
  'Symbols3',
  'Symbols3_2',
  'Traffic3Lights1',
  'Traffic3Lights2',
  'Arrows4',
  'Arrows4Gray',
  'Rating4',
  'RedToBlack4',
  'Traffic4Lights',
  'Arrows5',
  'Arrows5Gray',
  'Quarters5',
  'Rating5',
  'Triangles3',
  'Stars3',
  'Boxes5',
  'NoIcons',
);
/** What files call them. */
export const iconSetNames = {
  '3Arrows': EIconSetType.Arrows3,
  '3ArrowsGray': EIconSetType.Arrows3Gray,
  '3Flags': EIconSetType.Flags3,
  '3TrafficLights1': EIconSetType.Traffic3Lights1,
  '3TrafficLights2': EIconSetType.Traffic3Lights2,
  '3Signs': EIconSetType.Signs3,
  '3Symbols': EIconSetType.Symbols3,
  '3Symbols2': EIconSetType.Symbols3_2,
  '4Arrows': EIconSetType.Arrows4,
  '4ArrowsGray': EIconSetType.Arrows4Gray,
  '4TrafficLights': EIconSetType.Traffic4Lights,
  '5Arrows': EIconSetType.Arrows5,
  '5ArrowsGray': EIconSetType.Arrows5Gray,
  '5Rating': EIconSetType.Rating5,
  '5Quarters': EIconSetType.Quarters5,
  '4RedToBlack': EIconSetType.RedToBlack4,
  '4Rating': EIconSetType.Rating4,
  '3Stars': EIconSetType.Stars3,
  '3Triangles': EIconSetType.Triangles3,
  '5Boxes': EIconSetType.Boxes5,
  NoIcons: EIconSetType.NoIcons,
} as const;

/** The first three are of the whole list; the rest are properties of one validation. */
export const c_oSer_DataValidation = numbered(
  'DisablePrompts',
  'XWindow',
  'YWindow',
  'DataValidations',
  'DataValidation',
  'AllowBlank',
  'Type',
  'Error',
  'ErrorTitle',
  'ErrorStyle',
  'ImeMode',
  'Operator',
  'Promt',
  'PromptTitle',
  // Set where no arrow is shown.
  'ShowDropDown',
  'ShowErrorMessage',
  'ShowInputMessage',
  'SqRef',
  'Formula1',
  'Formula2',
);
export const EDataValidationType = numbered('None', 'Custom', 'Date', 'Decimal', 'List', 'TextLength', 'Time', 'Whole');
export const EDataValidationOperator = numbered(
  'Between',
  'NotBetween',
  'Equal',
  'NotEqual',
  'LessThan',
  'LessThanOrEqual',
  'GreaterThan',
  'GreaterThanOrEqual',
);
export const EDataValidationErrorStyle = numbered('Stop', 'Warning', 'Information');
export const EDataValidationImeMode = numbered(
  'NoControl',
  'Off',
  'On',
  'Disabled',
  'Hiragana',
  'FullKatakana',
  'HalfKatakana',
  'FullAlpha',
  'HalfAlpha',
  'FullHangul',
  'HalfHangul',
);

/** A group of sparklines, and one of them: the list `Sparklines` of a group holds `Sparkline` items. */
export const c_oSer_Sparkline = numbered(
  'SparklineGroup',
  'ManualMax',
  'ManualMin',
  'LineWeight',
  // Bytes: `c_oKweSparklineType`, `st_dispblanksas` and `c_oKweSparklineAxisMinMax`.
  'Type',
  'DateAxis',
  'DisplayEmptyCellsAs',
  'Markers',
  'High',
  'Low',
  'First',
  'Last',
  'Negative',
  'DisplayXAxis',
  'DisplayHidden',
  'MinAxisType',
  'MaxAxisType',
  'RightToLeft',
  'ColorSeries',
  'ColorNegative',
  'ColorAxis',
  'ColorMarkers',
  'ColorFirst',
  'ColorLast',
  'ColorHigh',
  'ColorLow',
  // The dates of the axis.
  'Ref',
  'Sparklines',
  'Sparkline',
  'SparklineRef',
  'SparklineSqRef',
);
export const c_oKweSparklineType = numbered('Line', 'Column', 'Stacked');
export const c_oKweSparklineAxisMinMax = numbered('Individual', 'Group', 'Custom');
