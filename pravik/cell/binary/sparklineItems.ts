/*
 * Reads the sparkline groups of a sheet from bytes into objects and writes them back. The lists
 * are nested: allItems finds the groups, groupItems reads the settings and colours of one group,
 * and listItems collects its sparklines, each described by sparklineItems. A group and its inner
 * list fill the same sparklineGroup object, so the sparklines land right in arrSparklines.
 */
import { c_oSer_Sparkline as T } from '../../common/base/codes/binary/spreadsheetRules.ts';
import { items } from '../../common/base/memory/itemFraming.ts';
import { byte, converted, double, flag, ItemList, text, within } from '../../word/binary/ItemList.ts';
import type { Range } from '../base/Range.ts';
import { g_oRangeCache } from '../base/rangeCache.ts';
import { sparkline, sparklineGroup } from '../sparklines/sparklineGroup.ts';
import { eachOf } from './each.ts';
import { readRecord, writeRecord } from './recordBytes.ts';
import { color } from './styleItems.ts';

// The small charts in the cells of a sheet, which keeps them as they came.

const cell = converted<Range>({
  wire: 'text',
  // The range is looked up from its name, and a null result is passed on as undefined.
  read: (name: string) => g_oRangeCache.getKweRange(name) ?? undefined,
  write: (range) => range.getName(),
});

/**
 * The formula stays text, while the cell it is drawn in becomes a Range.
 */
const sparklineItems = new ItemList<sparkline>(items, [text(T.SparklineRef, 'f'), cell(T.SparklineSqRef, 'sqRef')]);
/**
 * Describes the content of the T.Sparklines item, but its record is the group itself, which is why
 * the option names the item it stands within.
 */
const listItems = new ItemList<sparklineGroup>(
  items,
  [
    eachOf(
      T.Sparkline,
      ({ arrSparklines }) => arrSparklines,
      sparklineItems,
      () => new sparkline(),
    ),
  ],
  { within: T.Sparklines },
);

const groupItems = new ItemList<sparklineGroup>(items, [
  double(T.ManualMax, 'manualMax'),
  double(T.ManualMin, 'manualMin'),
  double(T.LineWeight, 'lineWeight'),
  byte(T.Type, 'type'),
  flag(T.DateAxis, 'dateAxis'),
  byte(T.DisplayEmptyCellsAs, 'displayEmptyCellsAs'),
  flag(T.Markers, 'markers'),
  flag(T.High, 'high'),
  flag(T.Low, 'low'),
  flag(T.First, 'first'),
  flag(T.Last, 'last'),
  flag(T.Negative, 'negative'),
  flag(T.DisplayXAxis, 'displayXAxis'),
  flag(T.DisplayHidden, 'displayHidden'),
  byte(T.MinAxisType, 'minAxisType'),
  byte(T.MaxAxisType, 'maxAxisType'),
  flag(T.RightToLeft, 'rightToLeft'),
  color(T.ColorSeries, 'colorSeries'),
  color(T.ColorNegative, 'colorNegative'),
  color(T.ColorAxis, 'colorAxis'),
  color(T.ColorMarkers, 'colorMarkers'),
  color(T.ColorFirst, 'colorFirst'),
  color(T.ColorLast, 'colorLast'),
  color(T.ColorHigh, 'colorHigh'),
  color(T.ColorLow, 'colorLow'),
  text(T.Ref, 'f'),
  {
    items: [T.Sparklines],
    // Passes on the group that is being read instead of a new record; otherwise the sparklines
    // would not reach it.
    read(input, group, _item, length) {
      listItems.read(input, length, group);
    },
    // The inner list writes only the sparklines, so the item around them has to be framed here,
    // under the same code that read answers to.
    write(out, framing, group) {
      within(out, framing, T.Sparklines, () => listItems.write(out, group));
    },
  },
]);

/**
 * The record of the outermost list. Pass the object from readSparklines on to writeSparklines
 * rather than a new one around its groups.
 */
interface Groups {
  groups: sparklineGroup[];
}
const allItems = new ItemList<Groups>(items, [
  eachOf(
    T.SparklineGroup,
    ({ groups }) => groups,
    groupItems,
    () => new sparklineGroup(),
  ),
]);

/** The groups in such a list, and what else there is. */
export const readSparklines = (bytes: Uint8Array): Groups => readRecord(allItems, bytes, { groups: [] });
export const writeSparklines = (groups: Groups): Uint8Array => writeRecord(allItems, groups);
