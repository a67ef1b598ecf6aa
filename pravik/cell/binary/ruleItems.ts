import {
  c_oSer_ConditionalFormattingDataBar as Bar,
  c_oSer_ConditionalFormatting,
  c_oSer_ConditionalFormattingIcon as Icon,
  c_oSer_ConditionalFormattingIconSet as Icons,
  c_oSer_ConditionalFormattingRule as Rule,
  c_oSer_ConditionalFormattingRuleColorScale as Scale,
  c_oSer_ConditionalFormattingValueObject as Value,
} from '../../common/base/codes/spreadsheetRules.ts';
import { c_oSerWorksheetsTypes as SheetItem } from '../../common/base/codes/spreadsheetSheet.ts';
import { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { items } from '../../common/base/memory/itemFraming.ts';
import { keptOf } from '../../common/base/records/keptItems.ts';
import { DocReadResult } from '../../word/binary/DocReadResult.ts';
import { byte, flag, type ItemField, type ItemInput, ItemList, inner, long, text } from '../../word/binary/ItemList.ts';
import type { Range } from '../base/Range.ts';
import { g_oRangeCache } from '../base/rangeCache.ts';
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
import { readDxf } from './StyleTable.ts';
import { color } from './styleItems.ts';

// Rules that format cells by what they hold. A sheet keeps them as they came, and they go back into the file like that.

/** One of several items of a kind. */
const each = <T>(item: number, read: (input: ItemInput, length: number, into: T) => void): ItemField<T> => ({
  items: [item],
  read: (input, into, _item, length) => read(input, length, into),
  write: () => {},
});

const valueItems = new ItemList<CConditionalFormatValueObject>(items, [
  flag(Value.Gte, 'Gte'),
  byte(Value.Type, 'Type'),
  text(Value.Formula, 'Val'),
  text(Value.Val, 'Val'),
]);
const values = <T extends { aCFVOs: CConditionalFormatValueObject[] }>(item: number): ItemField<T> =>
  each(
    item,
    (input, length, { aCFVOs }) =>
      void aCFVOs.push(valueItems.read(input, length, new CConditionalFormatValueObject())),
  );

const oneColor = color<{ color: Color | null }>(Scale.Color, 'color');
const scaleItems = new ItemList<CColorScale>(items, [
  values(Scale.CFVO),
  each(Scale.Color, (input, length, { aColors }) => {
    const read: { color: Color | null } = { color: null };
    oneColor.read(input, read, Scale.Color, length);
    if (read.color) aColors.push(read.color);
  }),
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
  each(
    Icons.CFIcon,
    (input, length, { aIconSets }) =>
      void aIconSets.push(iconItems.read(input, length, new CConditionalFormatIconSet())),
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
  each(Rule.FormulaCF, ({ stream }, length, { formulas }) => void formulas.push(stream.GetString2LE(length))),
  each(Rule.Dxf, (input, length, rule) => {
    rule.dxf = readDxf(input, length);
  }),
  inner(Rule.ColorScale, 'colorScale', scaleItems, () => new CColorScale()),
  inner(Rule.DataBar, 'dataBar', barItems, () => new CDataBar()),
  inner(Rule.IconSet, 'iconSet', iconSetItems, () => new CIconSet()),
]);

/** The rules of a sheet, the strongest first. */
export function readConditionalFormats(ws: Worksheet): CConditionalFormattingRule[] {
  const rules: CConditionalFormattingRule[] = [];
  for (const { item, bytes } of keptOf(ws)) {
    if (item !== SheetItem.ConditionalFormatting) continue;
    const stream = new FT_Stream2(bytes);
    const input: ItemInput = { stream, result: new DocReadResult() };
    const own: CConditionalFormattingRule[] = [];
    let ranges: Range[] = [];
    items.read(stream, bytes.length, (part, length) => {
      if (part === c_oSer_ConditionalFormatting.SqRef)
        ranges = g_oRangeCache.getRangesFromSqRef(stream.GetString2LE(length));
      else if (part === c_oSer_ConditionalFormatting.ConditionalFormattingRule)
        own.push(ruleItems.read(input, length, new CConditionalFormattingRule()));
    });
    for (const rule of own) {
      rule.ranges = ranges;
      rule.dxf ??= ws.workbook.aDxfs[rule.dxfId ?? -1] ?? null;
    }
    rules.push(...own);
  }
  return rules.sort((first, second) => first.priority - second.priority);
}
