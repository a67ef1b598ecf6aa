/*
 * Turns the axes of charts into JSON and back by tables of keys, one for each of five kinds of
 * axis. The kinds share the rows in `common` and add their own. Writing picks the table by the
 * class of the axis, reading picks it by the word under "type". An axis names the one that it
 * crosses by number only, so axes that were read still have to be joined afterwards.
 */
import {
  st_axpos,
  st_builtinunit,
  st_crossbetween,
  st_crosses,
  st_lblalgn,
  st_orientation,
  st_ticklblpos,
  st_tickmark,
  st_timeunit,
} from '../../../common/base/codes/binary/chartBinary.ts';
import { c_oKweValAxUnits } from '../../../common/base/codes/charts.ts';
import {
  type CAxisBase,
  CCatAx,
  CDateAx,
  CDispUnits,
  CScaling,
  CSerAx,
  CValAx,
} from '../../../common/charts/model/axes.ts';
import { CAxis } from '../../../common/charts/model/extendedSeries.ts';
import { type Codec, flag, number, type Row, rowsOf, union, words } from '../base/node.ts';
import { shapeProperties } from '../drawings/shapeProperties.ts';
import { chartNode, textBody } from './chartNode.ts';
import { extendedAxisRows } from './extended.ts';
import { dataLabel, numberFormat, title } from './parts.ts';

const scale = rowsOf<CScaling>();
/**
 * A new scaling starts with minMax, and the rows are read over that. An orientation whose word
 * isn't in the table changes nothing, so minMax holds then too.
 */
const scaling = chartNode(() => {
  const made = new CScaling();
  made.setOrientation(st_orientation.minMax);
  return made;
}, [
  ...(['logBase', 'max', 'min'] as const).map((name) => scale(name, name, number)),
  scale('orientation', 'orientation', words(st_orientation)),
]);

const unit = rowsOf<CDispUnits>();
/**
 * The two words added to the table stand last. Should one share its number with an earlier word,
 * both would be read, but the later one would be written.
 */
const units = chartNode(
  () => new CDispUnits(),
  [
    unit(
      'builtInUnit',
      'builtInUnit',
      words({ ...st_builtinunit, custom: c_oKweValAxUnits.CUSTOM, none: c_oKweValAxUnits.none }),
    ),
    unit('custUnit', 'custUnit', number),
    unit('dispUnitsLbl', 'dispUnitsLbl', dataLabel),
  ],
);

/** The axis that it crosses, by its number: the plot area joins them. */
const crossing: Row<CAxisBase> = {
  key: 'crossAx',
  // Only the number is written: two axes that cross each other would otherwise contain one another
  // without end. No crossing axis, or one without a number, leaves the key out, while the number 0
  // is kept.
  write: ({ crossAx }) => crossAx?.axId ?? undefined,
  // Does nothing, because the other axis may not have been made yet when this one is read.
  read() {},
};
/**
 * Rows made with this read through setters where the object has them: `bDelete` goes to
 * `setBDelete`, and is assigned directly only if there is no such method.
 */
const axis = rowsOf<CAxisBase>();
const tickMarks = words(st_tickmark);
/**
 * Null and undefined leave their keys out, but false and 0 are values: a `bDelete` of false gives
 * "delete": false, and a `crossesAt` of 0 is written as 0.
 */
const common: readonly Row<CAxisBase>[] = [
  axis('axId', 'axId', number),
  axis('axPos', 'axPos', words(st_axpos)),
  crossing,
  axis('crosses', 'crosses', words(st_crosses)),
  axis('crossesAt', 'crossesAt', number),
  axis('delete', 'bDelete', flag),
  axis('majorGridlines', 'majorGridlines', shapeProperties),
  axis('majorTickMark', 'majorTickMark', tickMarks),
  axis('minorGridlines', 'minorGridlines', shapeProperties),
  axis('minorTickMark', 'minorTickMark', tickMarks),
  axis('numFmt', 'numFmt', numberFormat),
  axis('scaling', 'scaling', scaling),
  axis('spPr', 'spPr', shapeProperties),
  axis('tickLblPos', 'tickLblPos', words(st_ticklblpos)),
  axis('title', 'title', title),
  axis('txPr', 'txPr', textBody),
];

const valAx = rowsOf<CValAx>();
/**
 * Takes key and reading from the usual row. The `write` below must follow the spread, or the usual
 * one would replace it.
 */
const between: Row<CValAx> = {
  ...valAx('crossBetween', 'crossBetween', words(st_crossbetween)),
  // The key is there for each value axis: whatever isn't `between`, null included, is written as
  // "midCat".
  write: ({ crossBetween }) => (crossBetween === st_crossbetween.between ? 'between' : 'midCat'),
};
const catAx = rowsOf<CCatAx>();
const dateAx = rowsOf<CDateAx>();
const serAx = rowsOf<CSerAx>();
const timeUnits = words(st_timeunit);
/**
 * `as const` keeps the names as literals, which the rows of both classes that use them need for
 * their type check.
 */
const skips = ['tickLblSkip', 'tickMarkSkip'] as const;

/**
 * The words that the function at the end returns must be keys of this table. Its first matching
 * class decides, so a class derived from another would have to be asked for before that one. An
 * axis of no listed class gives undefined when written, as does an unknown "type" when read.
 */
export const axisNode: Codec<CAxisBase> = union<CAxisBase>(
  {
    valAx: chartNode(
      () => new CValAx(),
      [
        ...common,
        between,
        valAx('dispUnits', 'dispUnits', units),
        valAx('majorUnit', 'majorUnit', number),
        valAx('minorUnit', 'minorUnit', number),
      ],
    ),
    catAx: chartNode(
      () => new CCatAx(),
      [
        ...common,
        catAx('auto', 'auto', flag),
        catAx('lblAlgn', 'lblAlgn', words(st_lblalgn)),
        catAx('lblOffset', 'lblOffset', number),
        catAx('noMultiLvlLbl', 'noMultiLvlLbl', flag),
        ...skips.map((name) => catAx(name, name, number)),
      ],
    ),
    dateAx: chartNode(
      () => new CDateAx(),
      [
        ...common,
        dateAx('auto', 'auto', flag),
        ...(['baseTimeUnit', 'majorTimeUnit', 'minorTimeUnit'] as const).map((name) => dateAx(name, name, timeUnits)),
        ...(['lblOffset', 'majorUnit', 'minorUnit'] as const).map((name) => dateAx(name, name, number)),
      ],
    ),
    axis: chartNode(() => new CAxis(), [...common, ...extendedAxisRows]),
    serAx: chartNode(() => new CSerAx(), [...common, ...skips.map((name) => serAx(name, name, number))]),
  },
  (one) =>
    one instanceof CValAx
      ? 'valAx'
      : one instanceof CCatAx
        ? 'catAx'
        : one instanceof CDateAx
          ? 'dateAx'
          : one instanceof CSerAx
            ? 'serAx'
            : one instanceof CAxis
              ? 'axis'
              : undefined,
);
