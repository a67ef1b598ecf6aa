/*
 * Declares the lists for what surrounds and decorates a plot, for use by the plot's series, charts
 * and axes. Most are `Member` functions, which receive their element name and item type only when
 * a list takes them in, so one declaration can serve under several names. The order of keys in
 * each object becomes the order of the fields. Labels alone need a step after decoding: `settled`
 * removes what contradicts their `c:delete`.
 */
import {
  c_oserct,
  st_dlblpos,
  st_errbartype,
  st_errdir,
  st_errvaltype,
  st_layoutmode,
  st_layouttarget,
  st_legendpos,
  st_markerstyle,
  st_pictureformat,
  st_trendlinetype,
} from '#pravik/common/base/codes/binary/chartBinary.ts';
import { items } from '#pravik/common/base/memory/itemFraming.ts';
import { attribute, List } from '../../binary/List.ts';
import type { Body } from '../../binary/state.ts';
import { onOff, text } from '../../xml/scalars.ts';
import { chartText, values } from './data.ts';
import { count, extension, flag, letters, list, listOf, looks, oneOf, real, whole, words } from './members.ts';

// What stands around the plot and on it: titles, legends, labels, points, trend lines.

const T = c_oserct;

/**
 * One kind for four members: a mode element without `val` is written as "factor", found by its
 * name in the table of `members.ts`.
 */
const mode = oneOf(st_layoutmode);
const manualLayout = listOf(T.manuallayout, {
  layoutTarget: oneOf(st_layouttarget),
  xMode: mode,
  yMode: mode,
  wMode: mode,
  hMode: mode,
  x: real,
  y: real,
  w: real,
  h: real,
});
export const layout = list(listOf(T.layout, { manualLayout: list(manualLayout) }));

export const title = list(listOf(T.title, { tx: chartText, layout, overlay: flag, spPr: looks, txPr: words }));

/**
 * An entry with `delete` hides one line of the legend by its index. A `delete` without a value
 * counts as 1, as with each `flag`.
 */
export const legend = list(
  listOf(T.legend, {
    legendPos: oneOf(st_legendpos),
    legendEntry: list(listOf(T.legendentry, { idx: count, delete: flag, txPr: words })),
    layout,
    overlay: flag,
    spPr: looks,
    txPr: words,
  }),
);

export const dataTable = list(
  listOf(T.dtable, {
    showHorzBorder: flag,
    showVertBorder: flag,
    showOutline: flag,
    showKeys: flag,
    spPr: looks,
    txPr: words,
  }),
);

/**
 * Both values are attributes of the element itself, as in `<c:numFmt formatCode="0.00"
 * sourceLinked="0"/>`. `listOf` would look for child elements with a `val`.
 */
export const numberFormat = list(
  new List(items, [
    attribute('formatCode', T.numfmt.formatCode, text),
    attribute('sourceLinked', T.numfmt.sourceLinked, onOff),
  ]),
);

/** Lines, and bars between two lines, are told by how they look. */
export const lines = list(listOf(T.chartlines, { spPr: looks }));

export const pictureOptions = list(
  listOf(T.pictureoptions, {
    applyToFront: flag,
    applyToSides: flag,
    applyToEnd: flag,
    pictureFormat: oneOf(st_pictureformat),
    pictureStackUnit: real,
  }),
);

/**
 * A `size` without a value is written as 5.
 */
export const marker = list(listOf(T.marker, { symbol: oneOf(st_markerstyle), size: whole, spPr: looks }));

export const point = list(
  listOf(T.dpt, {
    idx: count,
    invertIfNegative: flag,
    marker,
    bubble3D: flag,
    explosion: count,
    spPr: looks,
    pictureOptions,
  }),
);

/**
 * Spread into the lists of one label and of all labels of a series, between the members that
 * differ, so that the order of elements holds in both.
 */
const labelMembers = {
  numFmt: numberFormat,
  spPr: looks,
  txPr: words,
  dLblPos: oneOf(st_dlblpos),
  showLegendKey: flag,
  showVal: flag,
  showCatName: flag,
  showSerName: flag,
  showPercent: flag,
  showBubbleSize: flag,
  separator: letters,
};
/** Labels that are gone say nothing more, and others don't say that they are there. */
const besideGone: readonly string[] = ['c:idx', 'c:dLbl', 'c:delete', 'c:extLst'];
/**
 * Wraps a label list so that what is read from the binary keeps either the deletion or the
 * content, not both.
 */
const settled = (labelList: List): Body => ({
  framing: labelList.framing,
  // Files are written to the binary unchanged; the settling concerns reading alone.
  encode: (out, from) => labelList.encode(out, from),
  // With `c:delete` at 1, `c:idx` and `c:showVal`, the last one goes and the first two stay. With
  // `c:delete` at 0 and the same others, just the `c:delete` goes. If nothing but the names in
  // `besideGone` is there, the children stay as they are, even a `c:delete` of 0.
  decode(input, length, into) {
    labelList.decode(input, length, into);
    const gone = into.peek('c:delete');
    if (!gone || into.children.every(({ name }) => besideGone.includes(name))) return;
    const isGone = gone.get('val') !== '0';
    into.children = into.children.filter((one) => (isGone ? besideGone.includes(one.name) : one !== gone));
  },
});

/**
 * The key `ext` serves to find the item type. `extension` ignores the name made from it and puts
 * the members, prefixed `c15`, under `c:extLst`.
 */
export const label = list(
  settled(
    listOf(T.dlbl, {
      idx: count,
      delete: flag,
      layout,
      tx: chartText,
      ...labelMembers,
      ext: extension(
        '{CE6537A1-D6FC-4f65-9D91-7224C49458BB}',
        listOf(T.dlblext, { showDataLabelsRange: flag, layout }, 'c15'),
      ),
    }),
  ),
);
/**
 * Single labels come first and outlast the deletion of the rest, because `besideGone` names
 * `c:dLbl`: a series can hide its labels and still show one of them.
 */
export const labels = list(
  settled(
    listOf(T.dlbls, {
      dLbl: label,
      delete: flag,
      ...labelMembers,
      showLeaderLines: flag,
      leaderLines: lines,
    }),
  ),
);

/**
 * `order` belongs to polynomial lines and `period` to moving averages. Both pass through whatever
 * the type is, and each is written as 2 if its element has no value.
 */
export const trendLine = list(
  listOf(T.trendline, {
    name: letters,
    spPr: looks,
    trendlineType: oneOf(st_trendlinetype),
    order: whole,
    period: count,
    forward: real,
    backward: real,
    intercept: real,
    dispRSqr: flag,
    dispEq: flag,
    trendlineLbl: list(
      listOf(T.trendlinelbl, { layout, tx: chartText, numFmt: numberFormat, spPr: looks, txPr: words }),
    ),
  }),
);

/**
 * `plus` and `minus` hold custom amounts, the same kind of data as a series' values, while `val`
 * is a single number. `errValType` tells which of them counts; nothing here enforces it.
 */
export const errorBars = list(
  listOf(T.errbars, {
    errDir: oneOf(st_errdir),
    errBarType: oneOf(st_errbartype),
    errValType: oneOf(st_errvaltype),
    noEndCap: flag,
    plus: values,
    minus: values,
    val: real,
    spPr: looks,
  }),
);
