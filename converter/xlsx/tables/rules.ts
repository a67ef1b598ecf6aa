/*
 * Maps three worksheet features between the XML of a spreadsheet and numbered binary items:
 * conditional formatting, data validation and sparklines. Each list is a table of fields that
 * pairs an attribute or child element with its item number and a converter for the value, and the
 * same table serves both directions. Small lists are nested into larger ones, so an inner constant
 * has to stand above the list that takes it, as the tables are built while the module loads.
 * Callers enter through the three exported lists; the rest are their parts.
 */
import { st_dispblanksas } from '#pravik/common/base/codes/binary/chartBinary.ts';
import {
  c_oSer_ConditionalFormattingDataBar as Bar,
  c_oKweSparklineAxisMinMax,
  c_oKweSparklineType,
  c_oSer_ConditionalFormatting,
  c_oSer_ConditionalFormattingIcon,
  c_oSer_ConditionalFormattingIconSet,
  c_oSer_ConditionalFormattingRuleColorScale,
  c_oSer_ConditionalFormattingValueObject,
  DataBarAxisPosition,
  DataBarDirection,
  ECfOperator,
  ECfType,
  ECfvoType,
  EDataValidationErrorStyle,
  EDataValidationImeMode,
  EDataValidationOperator,
  EDataValidationType,
  c_oSer_ConditionalFormattingRule as Rule,
  c_oSer_Sparkline as Spark,
  ST_TimePeriod,
  c_oSer_DataValidation as Validation,
} from '#pravik/common/base/codes/binary/spreadsheetRules.ts';
import { items, properties } from '#pravik/common/base/memory/itemFraming.ts';
import { attribute, group, List } from '../../binary/List.ts';
import { letters, type Member } from '../../drawingml/charts/members.ts';
import { choice, double, long, onOff, text, unsigned } from '../../xml/scalars.ts';
import { escapedText, readFormula } from '../strings.ts';
import { color } from './colors.ts';
import { attributesOf, gathered } from './fields.ts';
import { iconSets } from './iconSets.ts';
import { differentialFormat } from './styles.ts';

// Rules that format cells by what they hold, rules for what may be put into them, and the small charts within them.

const formula: Member = (name, item) => ({
  ...letters(name, item),
  // This stands after the spread so that it replaces the encode of letters, while everything else
  // of that member stays. The text of the element goes through readFormula before it is written,
  // which plain letters would not do.
  encode: (out, framing, from) => framing.text(out.memory, item, readFormula(from.text)),
});

/** The members of an enumeration by the words of files, where those are the names without a beginning or its capital. */
const words = (members: Readonly<Record<string, number>>, skip = 0): Record<string, number> =>
  Object.fromEntries(
    Object.entries(members).map(([name, number]) => [name[skip]!.toLowerCase() + name.slice(skip + 1), number]),
  );

/**
 * A threshold, shared by colour scales, data bars and icon sets, so a change here reaches all
 * three. The val attribute goes to the item called Formula whatever the type is: a percent of 50
 * and a formula travel the same way, as text.
 */
const valueObject = new List(items, [
  attribute(
    'type',
    c_oSer_ConditionalFormattingValueObject.Type,
    choice({
      num: ECfvoType.Number,
      percent: ECfvoType.Percent,
      max: ECfvoType.Maximum,
      min: ECfvoType.Minimum,
      formula: ECfvoType.Formula,
      percentile: ECfvoType.Percentile,
      autoMin: ECfvoType.AutoMin,
      autoMax: ECfvoType.AutoMax,
    }),
  ),
  attribute('val', c_oSer_ConditionalFormattingValueObject.Formula, escapedText),
  attribute('gte', c_oSer_ConditionalFormattingValueObject.Gte, onOff),
]);

const colorScale = new List(items, [
  group('cfvo', c_oSer_ConditionalFormattingRuleColorScale.CFVO, valueObject),
  color('color', c_oSer_ConditionalFormattingRuleColorScale.Color),
]);

/**
 * The cfvo thresholds and the colours are child elements, while the lengths and switches are
 * attributes. The codes of both come from the one Bar table, so a number may be used only once in
 * this list.
 */
const dataBar = new List(items, [
  ...attributesOf(Bar, {
    MinLength: unsigned,
    MaxLength: unsigned,
    ShowValue: onOff,
    Border: onOff,
    Gradient: onOff,
    Direction: choice(DataBarDirection),
    NegativeBarColorSameAsPositive: onOff,
    NegativeBarBorderColorSameAsPositive: onOff,
    AxisPosition: choice(DataBarAxisPosition),
  }),
  group('cfvo', Bar.CFVO, valueObject),
  color('color', Bar.Color),
  color('borderColor', Bar.BorderColor),
  color('negativeFillColor', Bar.NegativeFillColor),
  color('negativeBorderColor', Bar.NegativeBorderColor),
  color('axisColor', Bar.AxisColor),
]);

const icon = new List(items, [
  attribute('iconSet', c_oSer_ConditionalFormattingIcon.IconSet, iconSets),
  attribute('iconId', c_oSer_ConditionalFormattingIcon.IconId, unsigned),
]);
/**
 * The set is named by the same iconSets words as in a single icon. An icon adds iconId, since it
 * picks one picture out of a set, possibly another set than the one named here.
 */
const iconSet = new List(items, [
  attribute('iconSet', c_oSer_ConditionalFormattingIconSet.IconSet, iconSets),
  ...attributesOf(c_oSer_ConditionalFormattingIconSet, { ShowValue: onOff, Percent: onOff, Reverse: onOff }),
  group('cfvo', c_oSer_ConditionalFormattingIconSet.CFVO, valueObject),
  group('cfIcon', c_oSer_ConditionalFormattingIconSet.CFIcon, icon),
]);

/**
 * Operator names lose their first nine characters, the length of "Operator_", and then the
 * capital: a member called Operator_Equal would be the word equal. A name no longer than that
 * prefix would throw while the module loads. The format of a rule can come as a number in DxfId or
 * whole in a dxf child, so both fields are needed.
 */
const rule = new List(items, [
  ...attributesOf(Rule, {
    Type: choice(ECfType),
    DxfId: unsigned,
    Priority: long,
    StopIfTrue: onOff,
    AboveAverage: onOff,
    Percent: onOff,
    Bottom: onOff,
    Operator: choice(words(ECfOperator, 'Operator_'.length)),
    Text: escapedText,
    TimePeriod: choice(ST_TimePeriod),
    Rank: unsigned,
    StdDev: long,
    EqualAverage: onOff,
    Id: text,
    IsExt: onOff,
  }),
  formula('formula', Rule.FormulaCF),
  group('colorScale', Rule.ColorScale, colorScale),
  group('dataBar', Rule.DataBar, dataBar),
  group('iconSet', Rule.IconSet, iconSet),
  group('dxf', Rule.Dxf, differentialFormat),
]);

/** Rules with the cells that they are for, whichever program first knew their kind. */
export const conditionalFormatting = new List(items, [
  attribute('pivot', c_oSer_ConditionalFormatting.Pivot, onOff),
  attribute('sqref', c_oSer_ConditionalFormatting.SqRef, text),
  group('cfRule', c_oSer_ConditionalFormatting.ConditionalFormattingRule, rule),
]);

/**
 * Here words skips nothing and only lowers the first letter, so a member called Whole would be
 * whole. The attributes prompt and sqref are named by hand because their codes are spelled Promt
 * and SqRef, from which the file's names would not follow.
 */
const validation = new List(properties, [
  ...attributesOf(Validation, {
    Type: choice(words(EDataValidationType)),
    ErrorStyle: choice(words(EDataValidationErrorStyle)),
    ImeMode: choice(words(EDataValidationImeMode)),
    Operator: choice(words(EDataValidationOperator)),
    AllowBlank: onOff,
    ShowDropDown: onOff,
    ShowInputMessage: onOff,
    ShowErrorMessage: onOff,
    ErrorTitle: escapedText,
    Error: escapedText,
    PromptTitle: escapedText,
  }),
  attribute('prompt', Validation.Promt, escapedText),
  attribute('sqref', Validation.SqRef, text),
  formula('formula1', Validation.Formula1),
  formula('formula2', Validation.Formula2),
]);
/**
 * In the XML the dataValidation elements are direct children of this root, but the stream has an
 * item around them. That is why gathered gets a number and no element name. The codes of both
 * levels come from the Validation table.
 */
export const dataValidations = new List(items, [
  attribute('disablePrompts', Validation.DisablePrompts, onOff),
  attribute('xWindow', Validation.XWindow, long),
  attribute('yWindow', Validation.YWindow, long),
  ...gathered(
    Validation.DataValidations,
    new List(items, [group('dataValidation', Validation.DataValidation, validation)], true),
  ),
]);

/**
 * The range goes through letters and not through formula, so its text is not passed to
 * readFormula.
 */
const sparkline = new List(items, [letters('xm:f', Spark.SparklineRef), letters('xm:sqref', Spark.SparklineSqRef)]);
/**
 * One converter for both ends of the axis, so the lowest and the highest value understand the same
 * words.
 */
const axisEnds = choice(words(c_oKweSparklineAxisMinMax));
/**
 * The element xm:f occurs at two levels with different numbers: here it is Spark.Ref, the
 * reference of the whole group, and within a sparkline it is SparklineRef. Swapping them would
 * give one the range of the other. The words for empty cells are those of charts.
 */
const sparklineGroup = new List(items, [
  ...attributesOf(Spark, {
    ManualMax: double,
    ManualMin: double,
    LineWeight: double,
    Type: choice(words(c_oKweSparklineType)),
    DateAxis: onOff,
    DisplayEmptyCellsAs: choice(st_dispblanksas),
    Markers: onOff,
    High: onOff,
    Low: onOff,
    First: onOff,
    Last: onOff,
    Negative: onOff,
    DisplayXAxis: onOff,
    DisplayHidden: onOff,
    MinAxisType: axisEnds,
    MaxAxisType: axisEnds,
    RightToLeft: onOff,
  }),
  color('x14:colorSeries', Spark.ColorSeries),
  color('x14:colorNegative', Spark.ColorNegative),
  color('x14:colorAxis', Spark.ColorAxis),
  color('x14:colorMarkers', Spark.ColorMarkers),
  color('x14:colorFirst', Spark.ColorFirst),
  color('x14:colorLast', Spark.ColorLast),
  color('x14:colorHigh', Spark.ColorHigh),
  color('x14:colorLow', Spark.ColorLow),
  letters('xm:f', Spark.Ref),
  group(
    'x14:sparklines',
    Spark.Sparklines,
    new List(items, [group('x14:sparkline', Spark.Sparkline, sparkline)], true),
  ),
]);
export const sparklineGroups = new List(
  items,
  [group('x14:sparklineGroup', Spark.SparklineGroup, sparklineGroup)],
  true,
);
