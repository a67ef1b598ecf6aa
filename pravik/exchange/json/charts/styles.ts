/*
 * Carries a chart's palette, style, print settings, protection, pivot records and external
 * reference to JSON and back. Most codecs here are tables: a row joins a JSON key, a model field
 * and the codec of the value, and chartNode puts the rows together with a factory for the empty
 * record. The smaller codecs stand before those that nest them, because rows take them as plain
 * values while the module loads. The palette and the list of style entries are written by hand,
 * since neither is a matter of one key for one field.
 */
import {
  chartStyleEntries,
  st_markerstyle,
  st_pagesetuporientation,
} from '../../../common/base/codes/binary/chartBinary.ts';
import { CChartColors } from '../../../common/charts/model/CChartColors.ts';
import { CChartStyle, CMarkerLayout, CStyleEntry } from '../../../common/charts/model/CChartStyle.ts';
import {
  CChartExternalReference,
  CHeaderFooterChart,
  CPageMarginsChart,
  CPageSetup,
  CPivotFmt,
  CPivotSource,
  CPrintSettings,
  CProtection,
} from '../../../common/charts/model/spaceRecords.ts';
import { CUniColor } from '../../../common/format/colors/CUniColor.ts';
import { type Codec, flag, isObject, listOf, number, objectOf, type Row, rowsOf, text, words } from '../base/node.ts';
import { colorNode, modifiers } from '../drawings/colors.ts';
import { bodyProperties, fontRef, shapeProperties, styleRef } from '../drawings/shapeProperties.ts';
import { drawingTextProperties } from '../text/textProperties.ts';
import { chartNode, textBody } from './chartNode.ts';
import { dataLabel, marker } from './parts.ts';

// What a chart's looks and colours come from, and what it carries along.

export const chartColors: Codec<CChartColors> = {
  // The list mixes two kinds of items. A full colour goes through colorNode, which tags it with
  // the type "uniColor"; bare modifiers have no tag of their own and are wrapped as { mods },
  // which is how reading tells them apart.
  write: ({ id, items, meth }, writer) => ({
    id,
    items: items.map((item) =>
      item instanceof CUniColor ? colorNode.write(item, writer) : { mods: modifiers.write(item, writer) },
    ),
    meth,
  }),
  read(json, reader) {
    // Without an object there is no palette at all, while an empty object gives a palette without
    // items.
    if (!isObject(json)) return undefined;
    const colors = new CChartColors();
    for (const item of listOf(json['items'])) {
      const { type, mods } = objectOf(item);
      // modifiers.read gives a result even when mods is missing, so an item without the tag
      // becomes an empty set of modifiers and the items after it keep their positions.
      const read = type === 'uniColor' ? colorNode.read(item, reader) : modifiers.read(mods, reader);
      if (read) colors.addItem(read);
    }
    // An absent or unreadable id is set as null, not left undefined; meth is treated the same way.
    colors.setId(number.read(json['id'], reader) ?? null);
    colors.setMeth(text.read(json['meth'], reader) ?? null);
    return colors;
  },
};

/**
 * Binding the record type first lets the compiler check the field names in the rows below. The
 * first argument is the JSON key, the second the field.
 */
const entry = rowsOf<CStyleEntry>();
const styleEntry = chartNode(
  () => new CStyleEntry(),
  [
    entry('type', 'type', words(chartStyleEntries)),
    entry('lineWidthScale', 'lineWidthScale', number),
    entry('lnRef', 'lnRef', styleRef),
    entry('fillRef', 'fillRef', styleRef),
    entry('effectRef', 'effectRef', styleRef),
    entry('fontRef', 'fontRef', fontRef),
    entry('defRPr', 'defRPr', drawingTextProperties),
    entry('bodyPr', 'bodyPr', bodyProperties),
    entry('spPr', 'spPr', shapeProperties),
  ],
);
const markers = rowsOf<CMarkerLayout>();
const markerLayout = chartNode(
  () => new CMarkerLayout(),
  [markers('symbol', 'symbol', words(st_markerstyle)), markers('size', 'size', number)],
);
const style = rowsOf<CChartStyle>();
/**
 * A row of its own, since the entries are reached through getStyleEntries and addEntry instead of
 * a field.
 */
const entries: Row<CChartStyle> = {
  key: 'entries',
  // Empty slots are dropped: a list of entry, null, entry becomes two items. A position in the
  // JSON therefore says nothing about the slot; the type word within an entry has to tell what it
  // is for.
  write: (from, writer) => from.getStyleEntries().flatMap((one) => (one ? [styleEntry.write(one, writer)] : [])),
  read(json, into, reader) {
    for (const one of listOf(json)) into.addEntry(styleEntry.read(one, reader));
  },
};
export const chartStyle = chartNode(
  () => new CChartStyle(),
  [entries, style('id', 'id', number), style('markerLayout', 'markerLayout', markerLayout)],
);

const header = rowsOf<CHeaderFooterChart>();
/**
 * Each name serves as key and field alike. The "as const" keeps the names as literals, without
 * which they would widen to string and not pass as fields. Texts and flags are in separate groups
 * because a group shares one codec.
 */
const headerFooter = chartNode(
  () => new CHeaderFooterChart(),
  [
    ...(['evenFooter', 'evenHeader', 'firstFooter', 'firstHeader', 'oddFooter', 'oddHeader'] as const).map((name) =>
      header(name, name, text),
    ),
    ...(['alignWithMargins', 'differentFirst', 'differentOddEven'] as const).map((name) => header(name, name, flag)),
  ],
);
const margin = rowsOf<CPageMarginsChart>();
const pageMargins = chartNode(
  () => new CPageMarginsChart(),
  (['b', 'footer', 'header', 'l', 'r', 't'] as const).map((name) => margin(name, name, number)),
);
const page = rowsOf<CPageSetup>();
/**
 * firstPageNumber is a number and useFirstPageNumb a flag, so the two belong to different groups
 * although they concern the same page.
 */
const pageSetup = chartNode(
  () => new CPageSetup(),
  [
    ...(['blackAndWhite', 'draft', 'useFirstPageNumb'] as const).map((name) => page(name, name, flag)),
    ...(
      ['copies', 'firstPageNumber', 'horizontalDpi', 'paperHeight', 'paperSize', 'paperWidth', 'verticalDpi'] as const
    ).map((name) => page(name, name, number)),
    page('orientation', 'orientation', words(st_pagesetuporientation)),
  ],
);
const print = rowsOf<CPrintSettings>();
export const printSettings = chartNode(
  () => new CPrintSettings(),
  [
    print('headerFooter', 'headerFooter', headerFooter),
    print('pageMargins', 'pageMargins', pageMargins),
    print('pageSetup', 'pageSetup', pageSetup),
  ],
);
const guard = rowsOf<CProtection>();
export const protection = chartNode(
  () => new CProtection(),
  (['chartObject', 'data', 'formatting', 'selection', 'userInterface'] as const).map((name) => guard(name, name, flag)),
);

const pivot = rowsOf<CPivotSource>();
export const pivotSource = chartNode(
  () => new CPivotSource(),
  [pivot('fmtId', 'fmtId', number), pivot('name', 'name', text)],
);
const pivotLook = rowsOf<CPivotFmt>();
/**
 * The looks reuse the codecs of ordinary labels, markers and shapes, so a change to one of those
 * changes the JSON of pivot formats too.
 */
export const pivotFormat = chartNode(
  () => new CPivotFmt(),
  [
    pivotLook('dLbl', 'dLbl', dataLabel),
    pivotLook('idx', 'idx', number),
    pivotLook('marker', 'marker', marker),
    pivotLook('spPr', 'spPr', shapeProperties),
    pivotLook('txPr', 'txPr', textBody),
  ],
);
const linked = rowsOf<CChartExternalReference>();
export const externalReference = chartNode(
  () => new CChartExternalReference(),
  (['fileKey', 'instanceId', 'path'] as const).map((name) => linked(name, name, text)),
);
