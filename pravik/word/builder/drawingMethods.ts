/*
 * Builds the tables of script methods for drawings in general, for shapes and for charts, along
 * with the argument readers they share. An entry pairs its readers with a callback, which gets the
 * values already converted, so lengths arrive in millimetres. The callbacks change the wrapped
 * model object directly or hand it to the chart builder functions, and mostly answer whether there
 * was something to change. Nothing is attached to a class here: the tables are exported, and the
 * common one is a function because it needs to be told how to list all the drawings.
 */
import { g_dKoef_emu_to_mm } from '../../common/base/units.ts';
import {
  argument,
  called,
  flag,
  length,
  list,
  oneOf,
  text,
  whole,
  wrapped,
  written,
} from '../../common/builder/arguments.ts';
import { ApiFill, ApiStroke } from '../../common/builder/fills.ts';
import { type Argument, methodFor } from '../../common/builder/wrapper.ts';
import '../../common/charts/commands/chartCommands.ts';
import { styleText } from '../../common/charts/commands/styleText.ts';
import { titleGrowth } from '../../common/charts/drawing/CChartsDrawer.ts';
import type { CChartSpace } from '../../common/charts/model/CChartSpace.ts';
import { AX_POS_B, AX_POS_L, AX_POS_R, AX_POS_T } from '../../common/charts/model/constants.ts';
import { CheckObjectTextPr } from '../../common/charts/model/textFormatting.ts';
import type { CTitle } from '../../common/charts/model/texts.ts';
import {
  builder_CreateTitle,
  builder_GetTickMark,
  builder_SetChartAxisLabelsPos,
  builder_SetChartHorAxisOrientation,
  builder_SetChartLegendPos,
  builder_SetChartVertAxisOrientation,
  builder_SetChartVertAxisTitle,
  builder_SetObjectFontSize,
  builder_SetShowDataLabels,
  builder_SetShowPointDataLabel,
} from '../../common/format/builder/charts.ts';
import { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { CShape } from '../../common/shapes/objects/CShape.ts';
import type { ApiChart, ApiShape } from './drawingClasses.ts';
import { ApiDocumentContent, type ApiDrawing } from './frame.ts';

// What scripts do with drawings wherever these stand.

const refused = { refused: false };

/**
 * Scripts count in EMUs and the model in millimetres: 360000 becomes 10.
 */
export const emus = length('Emus', (value) => value * g_dKoef_emu_to_mm);
/** A length that something can have. */
export const size = argument('Emus', (value) =>
  typeof value === 'number' && Number.isFinite(value) && value > 0 ? value * g_dKoef_emu_to_mm : undefined,
);
/**
 * Undefined stands for a value that is not accepted, which here covers zero, negative numbers, NaN
 * and the infinities. Scale factors and font sizes both read through this.
 */
const positive = (value: unknown): number | undefined =>
  typeof value === 'number' && Number.isFinite(value) && value > 0 ? value : undefined;
export const factor = argument('number', positive);

const fill = wrapped([ApiFill]);
const stroke = wrapped([ApiStroke]);

const drawing = methodFor<ApiDrawing>();

/** A name belongs to one drawing among all that there are: whoever had it before loses it. */
export const commonDrawing = (all: () => readonly CGraphicObjectBase[]) => ({
  GetInternalId: drawing([], ({ Drawing }) => Drawing.Id),
  GetName: drawing([], ({ Drawing }) => Drawing.getOwnName() ?? ''),
  SetName: drawing(
    [text()],
    ({ Drawing }, name) => {
      // An empty name is turned down before the loop below, so a drawing cannot be made nameless
      // this way.
      if (!name) return false;
      // Runs before the name is given, so that two drawings do not end up sharing it. If A is
      // called Logo and B asks for Logo, A is left with an empty name. The drawing itself is
      // skipped, so setting its present name again is harmless.
      for (const other of all()) if (other !== Drawing && other.getOwnName() === name) other.getCNvProps()?.setName('');
      Drawing.getCNvProps()?.setName(name);
      return true;
    },
    refused,
  ),
  SetTitle: drawing(
    [text()],
    ({ Drawing }, title) => {
      Drawing.getCNvProps()?.setTitle(title);
      return true;
    },
    refused,
  ),
  Fill: drawing(
    [fill],
    ({ Drawing }, { UniFill }) => {
      // A copy goes into the drawing, so one ApiFill can be given to many drawings without them
      // sharing a single fill object. The methods for lines and for chart parts copy for the same
      // reason.
      Drawing.spPr?.setFill(UniFill.createDuplicate());
      return true;
    },
    refused,
  ),
  Stroke: drawing(
    [stroke],
    ({ Drawing }, { Ln }) => {
      Drawing.spPr?.setLn(Ln.createDuplicate());
      return true;
    },
    refused,
  ),
});

const shape = methodFor<ApiShape>();
/**
 * Unlike size, this lets zero and negative numbers through, and an omitted value stays undefined
 * instead of turning into 0.
 */
const padding = argument(
  'Emus',
  (value) => (typeof value === 'number' && Number.isFinite(value) ? value * g_dKoef_emu_to_mm : undefined),
  undefined as number | undefined,
);
export const shapeMethods = {
  /** The text in a shape, which gets one with the first question for it. */
  GetDocContent: shape([], ({ Drawing }) => {
    // Only a CShape without content is given some, so this question can change the document. Other
    // kinds are merely asked, and the answer is null when they hold no text.
    if (Drawing instanceof CShape && !Drawing.getDocContent()) Drawing.needText();
    const content = Drawing.getDocContent?.();
    return content ? new ApiDocumentContent(content) : null;
  }),
  SetPaddings: shape([padding, padding, padding, padding], ({ Drawing }, lIns, tIns, rIns, bIns) => {
    if (!(Drawing instanceof CShape)) return false;
    // A side that was not given goes on as null, while a given 0 stays 0, because ?? replaces only
    // null and undefined.
    Drawing.setPaddings({ Left: lIns ?? null, Top: tIns ?? null, Right: rIns ?? null, Bottom: bIns ?? null });
    return true;
  }),
};

const chart = methodFor<ApiChart>();
const series = called('series', whole(0));
const point = called('point', whole(0));
const inAll = called('inAll', flag(false));
const numberFormat = called('format', text());
const fontSize = called('fontSize', factor);
/** The text of a title, and how its letters look; without a size they look as the chart says. */
const titleText = [
  text(),
  called('fontSize', argument('number', positive, undefined as number | undefined)),
  called('isBold', flag(false)),
] as const;
const shown = (name: string): Argument<boolean> => called(name, flag(false));
const inLabels = [shown('seriesName'), shown('categoryName'), shown('value'), shown('percent')] as const;
/**
 * The script's word becomes the name of the plot area method that finds the axis: "horizontal"
 * turns into getHorizontalAxis, which axisOf then calls. The methods below compare against these
 * names too, so both must change together.
 */
const axis = called('axis', oneOf({ horizontal: 'getHorizontalAxis', vertical: 'getVerticalAxis' } as const));
const places = called('place', oneOf({ high: 'high', low: 'low', nextTo: 'nextTo', none: 'none' }));
/**
 * Turns the word for a tick mark into the model's code; anything but a string is not accepted.
 */
const readMark = (name: unknown): number | undefined =>
  typeof name === 'string' ? builder_GetTickMark(name) : undefined;
const marks = '"cross" | "in" | "none" | "out"';
const majorMark = called('mark', argument(marks, readMark));
/**
 * May be left out, and undefined then tells SetAxisTickMarks to leave the minor marks alone.
 */
const minorMark = called('minorMark', argument(marks, readMark, undefined as number | undefined));
/**
 * Gives a title the text style of the chart, scaled by growth, and then bold if asked. Bold comes
 * last so that the general style cannot override it. A missing title is passed over, which lets
 * callers hand in the title of an axis that the chart may not have.
 */
function styleTitle(space: CChartSpace, title: CTitle | null | undefined, isBold: boolean, growth = 1): void {
  if (!title) return;
  styleText(space, title, growth);
  if (isBold) CheckObjectTextPr(title, Object.assign(new CTextPr(), { Bold: true }));
}
/** The axis that is meant; null where the chart has none, as pies. */
const axisOf = ({ Drawing }: ApiChart, which: 'getHorizontalAxis' | 'getVerticalAxis') =>
  Drawing.chart?.plotArea?.[which]() ?? null;

/** Series and points are told by their numbers, from 0 on. */
export const chartMethods = {
  SetValuesToDataPoints: chart(
    [list(), series],
    ({ Drawing }, values, at) => Drawing.SetValuesToDataPoints(values, at),
    refused,
  ),
  SetXValuesToDataPoints: chart([list()], ({ Drawing }, values) => Drawing.SetXValuesToDataPoints(values), refused),
  SetSeriaName: chart([written(), series], ({ Drawing }, name, at) => Drawing.SetSeriaName(name, at), refused),
  SetCatName: chart([written(), point], ({ Drawing }, name, at) => Drawing.SetCatName(name, at), refused),
  SetSeriesFill: chart(
    [fill, series, inAll],
    ({ Drawing }, { UniFill }, at, isAll) => Drawing.SetSeriesFill(UniFill.createDuplicate(), at, isAll),
    refused,
  ),
  SetSeriesOutLine: chart(
    [stroke, series, inAll],
    ({ Drawing }, { Ln }, at, isAll) => Drawing.SetSeriesOutLine(Ln.createDuplicate(), at, isAll),
    refused,
  ),
  SetDataPointFill: chart(
    [fill, series, point, inAll],
    ({ Drawing }, { UniFill }, at, index, isAll) =>
      Drawing.SetDataPointFill(UniFill.createDuplicate(), at, index, isAll),
    refused,
  ),
  SetDataPointOutLine: chart(
    [stroke, series, point, inAll],
    ({ Drawing }, { Ln }, at, index, isAll) => Drawing.SetDataPointOutLine(Ln.createDuplicate(), at, index, isAll),
    refused,
  ),
  SetMarkerFill: chart(
    [fill, series, point, inAll],
    ({ Drawing }, { UniFill }, at, index, isAll) => Drawing.SetMarkerFill(UniFill.createDuplicate(), at, index, isAll),
    refused,
  ),
  SetMarkerOutLine: chart(
    [stroke, series, point, inAll],
    ({ Drawing }, { Ln }, at, index, isAll) => Drawing.SetMarkerOutLine(Ln.createDuplicate(), at, index, isAll),
    refused,
  ),
  SetSeriaNumFormat: chart(
    [numberFormat, series],
    ({ Drawing }, format, at) => Drawing.SetSeriaNumFormat(format, at),
    refused,
  ),
  SetDataPointNumFormat: chart(
    [numberFormat, series, point, inAll],
    ({ Drawing }, format, at, index, isAll) => Drawing.SetDataPointNumFormat(format, at, index, isAll),
    refused,
  ),
  SetLegendPos: chart(
    [
      argument('string', (place) =>
        ['left', 'top', 'right', 'bottom', 'none'].includes(place as string) ? (place as string) : undefined,
      ),
    ],
    ({ Drawing }, place) => {
      // Remembered before the builder runs, to tell a new legend from one that was there. Only a
      // new one is given the chart's text style below, so moving a legend from left to top does
      // not restyle it.
      const before = Drawing.chart?.legend;
      builder_SetChartLegendPos(Drawing as never, place);
      const { legend } = Drawing.chart ?? {};
      if (!before && legend) styleText(Drawing, legend);
      return true;
    },
    refused,
  ),
  /** The title over the chart; an empty text takes it away. */
  SetChartTitle: chart(
    titleText,
    ({ Drawing }, text, size, isBold) => {
      const { chart: own } = Drawing;
      if (!own) return false;
      own.setTitle(builder_CreateTitle(text, size, isBold, Drawing as never) as never);
      // With an empty text this flag is set, which keeps an automatic title from appearing in
      // place of the removed one. Any other text clears it.
      own.setAutoTitleDeleted(!text);
      // Must follow setTitle, since it reads the title just stored. It is skipped when the script
      // named a size, because the title was already built with that size and weight. Chart titles
      // grow by titleGrowth here, while axis titles keep the default growth of 1.
      if (size === undefined) styleTitle(Drawing, own.title, isBold, titleGrowth);
      return true;
    },
    refused,
  ),
  SetAxisTitle: chart(
    [axis, ...titleText],
    (own, which, text, size, isBold) => {
      const found = axisOf(own, which);
      // The builder for the vertical axis takes the whole chart and finds the axis itself; the
      // horizontal title is built here and set on the axis found above.
      if (which === 'getVerticalAxis') builder_SetChartVertAxisTitle(own.Drawing as never, text, size, isBold);
      else found?.setTitle(builder_CreateTitle(text, size, isBold, own.Drawing as never) as never);
      if (size === undefined) styleTitle(own.Drawing, found?.title, isBold);
      // False tells the script that the chart has no such axis, as with a pie.
      return found !== null;
    },
    refused,
  ),
  /** Whether the values of an axis rise along it, or fall. */
  SetAxisOrientation: chart(
    [axis, called('isMinMax', flag())],
    (own, which, isMinMax) => {
      // Both setters take the chart and not the axis, so whether the axis exists is looked up
      // separately for the answer.
      const set =
        which === 'getVerticalAxis' ? builder_SetChartVertAxisOrientation : builder_SetChartHorAxisOrientation;
      set(own.Drawing as never, isMinMax);
      return axisOf(own, which) !== null;
    },
    refused,
  ),
  SetAxisLabelsPos: chart(
    [axis, places],
    (own, which, place) => {
      builder_SetChartAxisLabelsPos(axisOf(own, which) as never, place);
      return axisOf(own, which) !== null;
    },
    refused,
  ),
  /** The marks where numbers stand, and those between them. */
  SetAxisTickMarks: chart(
    [axis, majorMark, minorMark],
    (own, which, major, minor) => {
      const found = axisOf(own, which);
      found?.setMajorTickMark(major);
      // The minor marks change only when the script named a kind for them. The major marks are set
      // on each call.
      if (minor !== undefined) found?.setMinorTickMark(minor);
      return found !== null;
    },
    refused,
  ),
  SetAxisFontSize: chart(
    [axis, fontSize],
    (own, which, size) => {
      const found = axisOf(own, which);
      builder_SetObjectFontSize(found as never, size, own.Drawing.getDrawingDocument() as never);
      return found !== null;
    },
    refused,
  ),
  SetLegendFontSize: chart(
    [fontSize],
    ({ Drawing }, size) => {
      const legend = Drawing.chart?.legend ?? null;
      builder_SetObjectFontSize(legend as never, size, Drawing.getDrawingDocument() as never);
      return legend !== null;
    },
    refused,
  ),
  /** What the labels at all points say. Shares of the whole are for pies. */
  SetShowDataLabels: chart(
    inLabels,
    ({ Drawing }, ...parts) => {
      // Without any chart in the plot area there is nothing to label, and the builder is not
      // called.
      if (!Drawing.chart?.plotArea?.charts.length) return false;
      builder_SetShowDataLabels(Drawing as never, ...parts);
      return true;
    },
    refused,
  ),
  SetShowPointDataLabel: chart(
    [series, point, ...inLabels],
    ({ Drawing }, at, index, ...parts) => {
      // Series are numbered straight through all the charts in the plot area. If a bar chart with
      // two series comes before a line chart with one, number 2 is the line series, and number 3
      // finds nothing and is refused.
      const one = Drawing.chart?.plotArea?.charts.flatMap((kind) => kind.series)[at];
      // Points count from 0, so a series with 4 values accepts 0 to 3. The check comes before the
      // builder, which gets the same two numbers.
      if (!one || index < 0 || index >= one.getValuesCount()) return false;
      builder_SetShowPointDataLabel(Drawing as never, at, index, ...parts);
      return true;
    },
    refused,
  ),
  SetAxieNumFormat: chart(
    [text(), oneOf<number>({ bottom: AX_POS_B, left: AX_POS_L, right: AX_POS_R, top: AX_POS_T })],
    ({ Drawing }, format, place) => Drawing.SetAxieNumFormat(format, place),
    refused,
  ),
};
