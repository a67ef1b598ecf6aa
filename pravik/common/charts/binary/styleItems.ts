/*
 * Describes, as tables from item numbers to fields, how a chart's style and its colours are
 * written to the binary form and read back. One table serves both directions: take reads an item
 * into the object, give writes it from there. The forms of entries and markers are built first,
 * because that of the whole style uses them. Colours are the special case, since colours and their
 * variations share one ordered list.
 */
import { c_oserct, st_markerstyle } from '../../base/codes/binary/chartBinary.ts';
import { type CColorMod, CColorModifiers } from '../../format/colors/CColorModifiers.ts';
import { CUniColor } from '../../format/colors/CUniColor.ts';
import { bodyPr } from '../../shapes/binary/bodyRecords.ts';
import { colorMod, uniColor } from '../../shapes/binary/colorRecords.ts';
import { fontRef, styleRef } from '../../shapes/binary/shapeRecords.ts';
import { textPr } from '../../shapes/binary/textFormatRecords.ts';
import { CChartColors } from '../model/CChartColors.ts';
import { CChartStyle, CMarkerLayout, CStyleEntry } from '../model/CChartStyle.ts';
import { spPr } from './formatItems.ts';
import {
  bareByte,
  bareDouble,
  bareLong,
  bareOneOf,
  ChartList,
  each,
  field,
  type ItemField,
  letters,
  listOf,
  record,
  writeItem,
} from './ItemForm.ts';

// From what the looks of a chart were taken.

const T = c_oserct;

const reference = record(styleRef);
export const styleEntry = listOf(() => new CStyleEntry(), T.chartstyleentry, {
  TYPE: field('type', bareByte),
  lnRef: reference,
  fillRef: reference,
  effectRef: reference,
  fontRef: record(fontRef),
  defRPr: record(textPr),
  bodyPr: record(bodyPr),
  spPr,
  lineWidthScale: bareDouble,
});

const markerLayout = listOf(() => new CMarkerLayout(), T.markerlayout, {
  symbol: bareOneOf(st_markerstyle),
  size: bareLong,
});

/**
 * The list of entries can hold nulls, which are filtered out before writing.
 */
export const chartStyle = listOf(() => new CChartStyle(), T.chartstyle, {
  ID: field('id', bareLong),
  ENTRY: each(
    (style) => style.getStyleEntries().filter((entry) => entry !== null),
    styleEntry,
    (into, entry) => into.addEntry(entry),
  ),
  MARKERLAYOUT: field('markerLayout', markerLayout),
});

/** What changes a colour: each item is a record of drawings itself, which wants its length again. */
const lengthSize = 4;
const modifiers = new ChartList<CColorModifiers>(
  () => new CColorModifiers(),
  [
    [
      0,
      {
        // The length was read already as the item's own, and colorMod.read starts with it, so the
        // stream goes back four bytes; otherwise the body would be taken for a length.
        take({ reader }, _length, { Mods }) {
          reader.stream.Seek2(reader.stream.cur - lengthSize);
          Mods.push(colorMod.read(reader));
        },
        give(writer, item, { Mods }) {
          for (const mod of Mods) writer.WriteRecord1<CColorMod>(item, mod, () => colorMod.write(writer, mod));
        },
      },
    ],
  ],
);

/** Colours and variations keep their order: the first of their items writes both. */
const color = record(uniColor);
const sequence: ItemField<CChartColors> = {
  take(input, length, into) {
    const value = color.read(input, length);
    // A colour that reads as nothing is left out of the list.
    if (value) into.addItem(value);
  },
  // Chooses the item number by the class of each element, so a colour, a variation and a colour go
  // out in just that order.
  give(writer, _item, { items }) {
    for (const one of items)
      if (one instanceof CUniColor) writeItem(writer, T.chartcolors.COLOR, color, one);
      else writeItem(writer, T.chartcolors.VARIATION, modifiers, one);
  },
};
/**
 * VARIATION reads but gives nothing: the COLOR field has written the variations by then, and they
 * would be in the file twice.
 */
export const chartColors = listOf(() => new CChartColors(), T.chartcolors, {
  ID: field('id', bareLong),
  METH: field('meth', letters),
  COLOR: sequence,
  VARIATION: { take: (input, length, into) => into.addItem(modifiers.read(input, length)), give() {} },
});
