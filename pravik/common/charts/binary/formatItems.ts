/*
 * Describes how the things around and on the plot are read from the binary format and written
 * back: titles, legends, labels, points, markers, trend lines and error bars. Nearly all are built
 * by listOf from a maker of the model object, a table of item numbers and a map from member names
 * to forms, so that one declaration serves both directions. Small forms such as spPr, chartText
 * and place are reused inside the larger ones. Where model and format differ, a form is wrapped by
 * hand with its own take, give, read or write.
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
} from '../../base/codes/binary/chartBinary.ts';
import { c_oKweChartLegendShowSettings as LegendPlace } from '../../base/codes/charts.ts';
import { keptOf } from '../../base/records/keptItems.ts';
import { CSpPr } from '../../format/shape/CSpPr.ts';
import { partSpPr } from '../../shapes/binary/shapeRecords.ts';
import { textBody } from '../../shapes/binary/textRecords.ts';
import { TRENDLINE_TYPE_MOVING_AVG } from '../model/constants.ts';
import type { CMinusPlus } from '../model/data.ts';
import { CDPt, CErrBars, CMarker, CPictureOptions, CTrendLine } from '../model/formats.ts';
import { CChartText, CDLbl, CDLbls, CDTable, CLayout, CLegend, CLegendEntry, CNumFmt, CTitle } from '../model/texts.ts';
import { plusMinus, strRef } from './dataItems.ts';
import {
  bareByte,
  bareFlag,
  count,
  each,
  field,
  flag,
  flagOrOn,
  type ItemField,
  type ItemForm,
  letters,
  listOf,
  oneOf,
  real,
  record,
  whole,
  writeItem,
} from './ItemForm.ts';

// What stands around the plot and on it: titles, legends, labels, points, trend lines.

const T = c_oserct;

export const spPr = record(partSpPr);
export const txPr = record(textBody);

/** Whether shape properties say nothing of the looks. */
export const isPlain = (looks: CSpPr): boolean => {
  // Kept items count too, so looks whose known members are all empty are still not plain while
  // they carry some. The frame, xfrm, is not asked about.
  const { bwMode, geometry, Fill, ln, effectProps } = looks;
  return bwMode === null && !geometry && !Fill && !ln && !effectProps && !keptOf(looks).length;
};

/** Lines, and the bars between two lines, are told by how they look alone. */
const lineLooks = listOf<{ spPr: CSpPr | null; setSpPr(looks: CSpPr): void }, 'spPr'>(
  () => ({
    spPr: null,
    setSpPr(looks) {
      this.spPr = looks;
    },
  }),
  T.chartlines,
  { spPr },
);
/**
 * Reading gives shape properties even when the list had none, so lines that are there without
 * looks differ from no lines at all. Writing goes the other way and hands on null for plain looks.
 */
export const lines: ItemForm<CSpPr> = {
  read: (input, length) => lineLooks.read(input, length).spPr ?? new CSpPr(),
  write: (writer, looks) => lineLooks.write(writer, { spPr: isPlain(looks) ? null : looks, setSpPr() {} }),
};

// Places

const mode = oneOf(st_layoutmode);
const manualLayout = listOf(() => new CLayout(), T.manuallayout, {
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

interface Placed {
  readonly layout: CLayout | null;
  setLayout(layout: CLayout | null): void;
}

/** The place that the user gave something. What is read goes over a place that is there already. */
function layoutField(isAlways: boolean, within: number): ItemField<Placed> {
  const manual: ItemField<Placed> = {
    take: (input, length, into) => into.setLayout(manualLayout.readInto(input, length, into.layout ?? new CLayout())),
    give(writer, item, { layout: own }) {
      if (own) writeItem(writer, item, manualLayout, own);
    },
  };
  // The list has no object of its own: readInto gets the part that owns the place. The maker is
  // there for the type alone and throws if a plain read is ever tried.
  const list = listOf<Placed, 'manualLayout'>(
    () => {
      throw new Error('a place is that of a part of the chart');
    },
    T.layout,
    { manualLayout: manual },
    within,
  );
  return {
    take: (input, length, into) => void list.readInto(input, length, into),
    give(writer, item, from) {
      // With isAlways an item is written even for a null layout. Without it, the item needs a
      // layout or kept items.
      if (isAlways || from.layout || list.hasKept(from)) writeItem(writer, item, list, from);
    },
  };
}
const withinLayout = 7;
/** That of a part whose place is told even where it is none. */
export const place = layoutField(true, withinLayout);
export const ownPlace = layoutField(false, withinLayout);
/** The second one of a label, among its extensions. */
const extendedPlace = layoutField(false, withinLayout + 1);

// Texts

export const numFmt = listOf(() => new CNumFmt(), T.numfmt, { formatCode: letters, sourceLinked: bareFlag });

const textOfChart = listOf(() => new CChartText(), T.tx, { rich: txPr, strRef });
export const chartText: ItemForm<CChartText> = {
  read(input, length) {
    const text = textOfChart.read(input, length);
    // The text needs to know its chart, which the list form cannot give it, so it is set here once
    // the content has been read.
    text.setChart(input.chart);
    return text;
  },
  write: (writer, text) => textOfChart.write(writer, text),
};

export const title = listOf(() => new CTitle(), T.title, {
  tx: chartText,
  layout: place,
  overlay: flag,
  spPr,
  txPr,
  align: bareByte,
});

/**
 * The item named delete goes to the member bDelete of the model.
 */
const legendEntry = listOf(() => new CLegendEntry(), T.legendentry, {
  idx: count,
  delete: field('bDelete', flagOrOn),
  txPr,
});

/** The interface knows legends over the plot as places of their own. */
const legendSides: readonly (readonly [place: number, side: number])[] = [
  [LegendPlace.bottom, st_legendpos.b],
  [LegendPlace.topRight, st_legendpos.tr],
  [LegendPlace.left, st_legendpos.l],
  [LegendPlace.right, st_legendpos.r],
  [LegendPlace.top, st_legendpos.t],
  [LegendPlace.leftOverlay, st_legendpos.l],
  [LegendPlace.rightOverlay, st_legendpos.r],
];
const side = oneOf(st_legendpos);
/**
 * Two places can share a side, so the order of legendSides counts: reading takes the first match.
 * A legend at leftOverlay is written as st_legendpos.l and comes back as left; its overlay flag is
 * an item of its own.
 */
export const legendPos: ItemForm<number> = {
  read(input, length) {
    const known = side.read(input, length);
    // A side without a row in the table gives null.
    return legendSides.find(([, one]) => one === known)?.[0] ?? null;
  },
  write(writer, value) {
    const found = legendSides.find(([one]) => one === value);
    if (found) side.write(writer, found[1]);
  },
};

export const legend = listOf(() => new CLegend(), T.legend, {
  legendPos,
  legendEntry: each(
    ({ legendEntryes }) => legendEntryes,
    legendEntry,
    (into, entry) => into.addLegendEntry(entry),
  ),
  layout: place,
  overlay: flag,
  spPr,
  txPr,
  align: bareByte,
});

export const dTable = listOf(() => new CDTable(), T.dtable, {
  showHorzBorder: flag,
  showVertBorder: flag,
  showOutline: flag,
  showKeys: flag,
  spPr,
  txPr,
});

// Points

export const pictureOptions = listOf(() => new CPictureOptions(), T.pictureoptions, {
  applyToFront: flag,
  applyToSides: flag,
  applyToEnd: flag,
  pictureFormat: oneOf(st_pictureformat),
  pictureStackUnit: real,
});

/** A marker that finds its symbol itself has none here. */
const { auto: _auto, ...symbols } = st_markerstyle;
export const marker = listOf(() => new CMarker(), T.marker, { symbol: oneOf(symbols), size: whole, spPr });

export const dPt = listOf(() => new CDPt(), T.dpt, {
  idx: count,
  invertIfNegative: flag,
  marker,
  bubble3D: flag,
  explosion: count,
  spPr,
  pictureOptions,
});

// Labels

const labelItems = {
  delete: field<CDLbl | CDLbls, 'bDelete'>('bDelete', flag),
  numFmt,
  spPr,
  txPr,
  dLblPos: oneOf(st_dlblpos),
  showLegendKey: flag,
  showVal: flag,
  showCatName: flag,
  showSerName: flag,
  showPercent: flag,
  showBubbleSize: flag,
  separator: letters,
};

/**
 * Either measure is enough, and 0 counts as one, since only null means that nothing is said.
 */
const hasSize = ({ layout }: Placed): boolean => layout !== null && (layout.w !== null || layout.h !== null);
/**
 * These are property descriptors for Object.create, hence the value wrapper. They hide the
 * position that a layout would otherwise inherit, and leave w, h and their modes visible.
 */
const withoutPlace = Object.fromEntries(
  ['layoutTarget', 'x', 'y', 'xMode', 'yMode'].map((name) => [name, { value: null }]),
);
/** Other programs look for the size of a label among its extensions alone. */
const sizeOfLabel: ItemField<Placed> = {
  take: extendedPlace.take,
  // The label is not changed: layout and label are both wrapped in objects that inherit from them.
  // A layout with x 0.1, y 0.2 and w 0.3 is seen here with x and y null and w 0.3; one without a
  // size is seen as null.
  give(writer, item, from) {
    const layout = hasSize(from) ? Object.create(from.layout, withoutPlace) : null;
    extendedPlace.give(writer, item, Object.create(from, { layout: { value: layout } }));
  },
};

/**
 * The extension is read into the label itself, so a size found here goes into the layout that the
 * label may have from its own layout item.
 */
const labelExtension = listOf(
  () => new CDLbl(),
  T.dlblext,
  { showDataLabelsRange: field('showDlblsRange', flag), layout: sizeOfLabel },
  1,
);
const plainLabel = listOf(() => new CDLbl(), T.dlbl, {
  idx: count,
  layout: ownPlace,
  tx: chartText,
  ...labelItems,
  ext: {
    take: (input, length, into) => void labelExtension.readInto(input, length, into),
    give(writer, item, label) {
      // The extension is written only if it has something to hold. A showDlblsRange of false is
      // enough, as only null counts as unsaid.
      if (label.showDlblsRange !== null || hasSize(label) || labelExtension.hasKept(label))
        writeItem(writer, item, labelExtension, label);
    },
  },
});

/**
 * Lets a label correct its values once all its items are read; doing it earlier would miss the
 * items still to come. Writing passes the label on as it is.
 */
const corrected = <Label extends CDLbl | CDLbls>(form: ItemForm<Label>): ItemForm<Label> => ({
  read(input, length) {
    const label = form.read(input, length);
    label?.correctValues();
    return label;
  },
  write: (writer, label) => form.write(writer, label),
});
export const dLbl = corrected(plainLabel);

/**
 * Each single label is corrected as it is read, before the set around it is corrected by dLbls.
 */
export const plainLabels = listOf(() => new CDLbls(), T.dlbls, {
  dLbl: each(
    ({ dLbl: labels }) => labels,
    dLbl,
    (into, label) => into.addDLbl(label),
  ),
  ...labelItems,
  showLeaderLines: flag,
  leaderLines: lines,
});
export const dLbls = corrected(plainLabels);

// Trend lines and error bars

export const trendlineLbl = listOf(() => new CDLbl(), T.trendlinelbl, {
  layout: place,
  tx: chartText,
  numFmt,
  spPr,
  txPr,
});
const usualPeriod = 2;
export const trendline = listOf(() => new CTrendLine(), T.trendline, {
  name: letters,
  spPr,
  trendlineType: oneOf(st_trendlinetype),
  order: whole,
  period: {
    take: field<CTrendLine, 'period'>('period', count).take,
    give(writer, item, line) {
      // The usual period goes into the trend line itself, so the model has it after writing too. A
      // moving average with null gets 2; one with 5 keeps 5, and other types are left alone.
      if (line.trendlineType === TRENDLINE_TYPE_MOVING_AVG) line.period ??= usualPeriod;
      field<CTrendLine, 'period'>('period', count).give(writer, item, line);
    },
  },
  forward: real,
  backward: real,
  intercept: real,
  dispRSqr: flag,
  dispEq: flag,
  trendlineLbl,
});

/** A source without anything is not written. */
export const valid = <T extends object, Name extends keyof T & string>(
  name: Name,
  form: ItemForm<NonNullable<T[Name]>>,
): ItemField<T> => {
  // Only writing is filtered; whatever is read is taken. The cast below means that name must be a
  // member whose value has isValid, as the compiler does not check it.
  const plain = field<T, Name>(name, form);
  return {
    take: plain.take,
    give(writer, item, from) {
      if ((from[name] as CMinusPlus | null)?.isValid()) plain.give(writer, item, from);
    },
  };
};

export const errBars = listOf(() => new CErrBars(), T.errbars, {
  errDir: oneOf(st_errdir),
  errBarType: oneOf(st_errbartype),
  errValType: oneOf(st_errvaltype),
  noEndCap: flag,
  plus: valid('plus', plusMinus),
  minus: valid('minus', plusMinus),
  val: real,
  spPr,
});
