/*
 * Moves conditional formatting rules between CConditionalFormattingRule objects and the byte
 * records that a sheet keeps. The item lists build on each other: thresholds and colors go into
 * scales, bars and icon sets, and these go into ruleItems, which serves both directions.
 * recordOfRule wraps one rule with its ranges into a new record. readConditionalFormats goes
 * through the kept records of a sheet, gives each rule its ranges and format, and puts the rules
 * in order of priority. Each call parses the records anew and makes fresh rule objects.
 */
import {
  c_oSer_ConditionalFormattingDataBar as Bar,
  c_oSer_ConditionalFormatting,
  c_oSer_ConditionalFormattingIcon as Icon,
  c_oSer_ConditionalFormattingIconSet as Icons,
  c_oSer_ConditionalFormattingRule as Rule,
  c_oSer_ConditionalFormattingRuleColorScale as Scale,
  c_oSer_ConditionalFormattingValueObject as Value,
} from '../../common/base/codes/binary/spreadsheetRules.ts';
import { c_oSerWorksheetsTypes as SheetItem } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { CMemory } from '../../common/base/memory/CMemory.ts';
import { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { items } from '../../common/base/memory/itemFraming.ts';
import { keptOf } from '../../common/base/records/keptItems.ts';
import { DocReadResult } from '../../word/binary/DocReadResult.ts';
import { byte, flag, type ItemField, type ItemInput, ItemList, inner, long, text } from '../../word/binary/ItemList.ts';
import type { Range } from '../base/Range.ts';
import { g_oRangeCache, getSqRefString } from '../base/rangeCache.ts';
import {
  CColorScale,
  CConditionalFormatIconSet,
  CConditionalFormattingRule,
  CConditionalFormatValueObject,
  CDataBar,
  CIconSet,
} from '../rules/CConditionalFormattingRule.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { Color } from '../styles/colors.ts';
import { each, eachOf } from './each.ts';
import { writeRecord } from './recordBytes.ts';
import { readDxf } from './StyleTable.ts';
import { color } from './styleItems.ts';

// Rules that format cells by what they hold. A sheet keeps them as they came, and they go back into the file like that.

const valueItems = new ItemList<CConditionalFormatValueObject>(items, [
  flag(Value.Gte, 'Gte'),
  byte(Value.Type, 'Type'),
  text(Value.Formula, 'Val'),
  text(Value.Val, 'Val'),
]);
/**
 * Scales, bars and icon sets all hold their thresholds in aCFVOs, so one helper makes the field
 * for the three of them, and only the item number differs.
 */
const values = <T extends { aCFVOs: CConditionalFormatValueObject[] }>(item: number): ItemField<T> =>
  eachOf(
    item,
    ({ aCFVOs }) => aCFVOs,
    valueItems,
    () => new CConditionalFormatValueObject(),
  );

/**
 * The color field works on a named property, while a scale keeps bare colors in a list. A small
 * holder object with a color property bridges the two.
 */
const oneColor = color<{ color: Color | null }>(Scale.Color, 'color');
const scaleItems = new ItemList<CColorScale>(items, [
  values(Scale.CFVO),
  each(
    Scale.Color,
    ({ aColors }) => aColors,
    (input, length) => {
      const read: { color: Color | null } = { color: null };
      oneColor.read(input, read, Scale.Color, length);
      return read.color;
    },
    (out, framing, own) => oneColor.write(out, framing, { color: own }),
  ),
]);

const barItems = new ItemList<CDataBar>(items, [
  long(Bar.MinLength, 'MinLength'),
  long(Bar.MaxLength, 'MaxLength'),
  flag(Bar.ShowValue, 'ShowValue'),
  flag(Bar.Gradient, 'Gradient'),
  byte(Bar.Direction, 'Direction'),
  flag(Bar.NegativeBarColorSameAsPositive, 'NegativeBarColorSameAsPositive'),
  byte(Bar.AxisPosition, 'AxisPosition'),
  values(Bar.CFVO),
  color(Bar.Color, 'Color'),
  color(Bar.BorderColor, 'BorderColor'),
  color(Bar.NegativeFillColor, 'NegativeColor'),
  color(Bar.AxisColor, 'AxisColor'),
]);

const iconItems = new ItemList<CConditionalFormatIconSet>(items, [
  byte(Icon.IconSet, 'IconSet'),
  long(Icon.IconId, 'IconId'),
]);
const iconSetItems = new ItemList<CIconSet>(items, [
  byte(Icons.IconSet, 'IconSet'),
  flag(Icons.Percent, 'Percent'),
  flag(Icons.Reverse, 'Reverse'),
  flag(Icons.ShowValue, 'ShowValue'),
  values(Icons.CFVO),
  eachOf(
    Icons.CFIcon,
    ({ aIconSets }) => aIconSets,
    iconItems,
    () => new CConditionalFormatIconSet(),
  ),
]);

const ruleItems = new ItemList<CConditionalFormattingRule>(items, [
  byte(Rule.Type, 'type'),
  long(Rule.Priority, 'priority'),
  flag(Rule.StopIfTrue, 'stopIfTrue'),
  flag(Rule.AboveAverage, 'aboveAverage'),
  flag(Rule.EqualAverage, 'equalAverage'),
  long(Rule.StdDev, 'stdDev'),
  flag(Rule.Bottom, 'bottom'),
  flag(Rule.Percent, 'percent'),
  long(Rule.Rank, 'rank'),
  byte(Rule.Operator, 'operator'),
  text(Rule.Text, 'text'),
  byte(Rule.TimePeriod, 'timePeriod'),
  long(Rule.DxfId, 'dxfId'),
  each(
    Rule.FormulaCF,
    ({ formulas }) => formulas,
    ({ stream }, length) => stream.GetString2LE(length),
    ({ memory }, framing, formula) => framing.text(memory, Rule.FormulaCF, formula),
  ),
  {
    // Rules that are made here have their format among those of the workbook.
    items: [Rule.Dxf],
    // A format that comes inside the rule is set here, and readConditionalFormats then leaves it
    // alone and does not look at dxfId.
    read(input, rule, _item, length) {
      rule.dxf = readDxf(input, length);
    },
    // The format itself gets no bytes, only its place through the DxfId field. A new rule
    // therefore needs dxfId set before bytesOfRule runs, or reading it back gives a null dxf.
    write() {},
  },
  inner(Rule.ColorScale, 'colorScale', scaleItems, () => new CColorScale()),
  inner(Rule.DataBar, 'dataBar', barItems, () => new CDataBar()),
  inner(Rule.IconSet, 'iconSet', iconSetItems, () => new CIconSet()),
]);

/** A rule alone, as the record of its cells has it. */
export const bytesOfRule = (rule: CConditionalFormattingRule): Uint8Array => writeRecord(ruleItems, rule);

/** The record of a new rule, as sheets keep it. Files mark those for parts of pivot tables. */
export function recordOfRule(rule: CConditionalFormattingRule, isOfPivot = false): Uint8Array {
  const memory = new CMemory(true);
  memory.Init(256);
  if (isOfPivot) items.byte(memory, c_oSer_ConditionalFormatting.Pivot, 1);
  items.text(memory, c_oSer_ConditionalFormatting.SqRef, getSqRefString(rule.ranges));
  items.bytes(memory, c_oSer_ConditionalFormatting.ConditionalFormattingRule, bytesOfRule(rule));
  return memory.GetDataUint8().slice();
}

/** The rules of a sheet, the strongest first. */
export function readConditionalFormats(ws: Worksheet): CConditionalFormattingRule[] {
  const rules: CConditionalFormattingRule[] = [];
  for (const { item, bytes } of keptOf(ws)) {
    if (item !== SheetItem.ConditionalFormatting) continue;
    const stream = new FT_Stream2(bytes);
    const input: ItemInput = { stream, result: new DocReadResult() };
    const own: CConditionalFormattingRule[] = [];
    // One record can hold several rules for the same ranges. Both are gathered first and joined
    // after the read, so SqRef may come before or after the rules.
    let ranges: Range[] = [];
    items.read(stream, bytes.length, (part, length) => {
      if (part === c_oSer_ConditionalFormatting.SqRef)
        ranges = g_oRangeCache.getRangesFromSqRef(stream.GetString2LE(length));
      else if (part === c_oSer_ConditionalFormatting.ConditionalFormattingRule)
        own.push(ruleItems.read(input, length, new CConditionalFormattingRule()));
    });
    for (const rule of own) {
      // All rules of a record share this one array, so changing it in place for one rule changes
      // it for the others.
      rule.ranges = ranges;
      // An own format wins. Otherwise dxfId picks one from the workbook: 2 gives aDxfs[2], while a
      // null dxfId asks for place -1, which holds nothing, and so ends as null, as does a place
      // beyond the list.
      rule.dxf ??= ws.workbook.aDxfs[rule.dxfId ?? -1] ?? null;
    }
    rules.push(...own);
  }
  // Lower numbers come first: priorities 3, 1, 2 end as 1, 2, 3. The sort is stable, so rules with
  // equal priority keep the order of their records.
  return rules.sort((first, second) => first.priority - second.priority);
}
