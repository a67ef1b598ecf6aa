/*
 * Turns the visible series of an extended chart into shapes, labels and legend entries. `draw`
 * reads the values of the first supported series and lets its layout choose the routine. Treemaps
 * and sunbursts fill the whole box they are given, while columns, waterfalls, funnels and boxes go
 * through `between`, which builds the axes, has the plot fitted into the room and then calls back
 * with places that can be used. Looks and label texts come from `extendedLook` and
 * `extendedLabel`, and the legend takes its looks from the former too. Results go straight to the
 * picture of the drawing tools.
 */
import { st_parentlabellayout } from '../../base/codes/binary/chartBinary.ts';
import { historyitem_type_Axis } from '../../base/codes/objectTypes.ts';
import { translateManager } from '../../base/translateManager.ts';
import type { CLn } from '../../format/lines/CLn.ts';
import { oNumFormatCache } from '../../numbers/formatCache.ts';
import {
  DATA_LABEL_POS_CTR,
  DATA_LABEL_POS_IN_BASE,
  DATA_LABEL_POS_IN_END,
  SERIES_LAYOUT_BOX_WHISKER,
  SERIES_LAYOUT_CLUSTERED_COLUMN,
  SERIES_LAYOUT_FUNNEL,
  SERIES_LAYOUT_PARETO_LINE,
  SERIES_LAYOUT_SUNBURST,
  SERIES_LAYOUT_TREEMAP,
  SERIES_LAYOUT_WATERFALL,
} from '../model/constants.ts';
import type { CAxis, CPlotAreaRegion, CSeries } from '../model/extendedSeries.ts';
import { spaced } from '../model/texts.ts';
import { NewerPointPart } from '../selection/ChartPart.ts';
import { AxisLabelMaker } from './axisLabels.ts';
import type { LegendBand } from './ChartLegend.ts';
import type { Box, Look } from './ChartPicture.ts';
import { ChartPlot } from './ChartPlot.ts';
import { ChartText, type ChartTextStyle, formattingOf } from './ChartText.ts';
import type { DrawingTools, Point } from './drawing.ts';
import { ExtendedAxis, ShareAxis } from './ExtendedAxis.ts';
import {
  _createBox,
  type BoxStatistics,
  type Column,
  calculateAggregation,
  calculateBinning,
  type ExtendedValues,
  runningTotals,
  type TreeNode,
  treeOf,
  valuesOf,
} from './extendedData.ts';
import { drawSunburst, drawTreemap, type Labelled } from './trees.ts';
import type { Range } from './valueScaling.ts';

const general = 'General';
const white = 255;
const thin = 9525;
const exclusive = 1;
const percent = 100;
/**
 * Half of this goes to the ellipse of a value, while the cross of a mean reaches this far to each
 * side of its centre. Clips are widened by the same amount, so that what is centred on an edge is
 * not cut.
 */
const pointSize = 0.9;

/** The fill of a point: its own, that of the series, or one of the theme's. */
export function extendedLook(
  { looks }: Pick<DrawingTools, 'looks'>,
  series: CSeries,
  index: number,
  color: number,
  count: number,
): Look {
  // Matched by `idx`, not by position in the list. Callers that want the look of the series as a
  // whole pass -1.
  const point = series.dataPt.find(({ idx }) => idx === index)?.spPr;
  // Without a line on the series or the point the pen is null, which lets a caller put its own in
  // place, as the treemap and the boxes do.
  const hasLine = series.spPr?.ln || point?.ln;
  return {
    brush: looks.fill(looks.styleFill(color, Math.max(1, count)), series.spPr?.Fill, point?.Fill),
    pen: hasLine ? looks.line(thin, null, series.spPr?.ln, point?.ln) : null,
    part: new NewerPointPart(series, index),
  };
}

/** The text of the label of a point, or nothing where there is none. */
export function extendedLabel(
  series: CSeries,
  index: number,
  name: string,
  value: number,
  format: string | null,
): string {
  // The label of a single point takes precedence over that of the series, setting by setting: an
  // own label without a separator still gets the one of the series.
  const { dataLabels } = series;
  if (!dataLabels || dataLabels.dataLabelHidden.some(({ idx }) => idx === index)) return '';
  const own = dataLabels.dataLabel.find(({ idx }) => idx === index);
  // The visibility is taken as a whole, though: an own one that leaves out `categoryName` hides
  // the name even where the series shows it.
  const visibility = own?.visibility ?? dataLabels.visibility;
  const numFmt = own?.numFmt ?? dataLabels.numFmt;
  // A format code of the label counts unless it is linked to the source. Then the format of the
  // data follows, and last the general one.
  const code = (numFmt && !numFmt.sourceLinked && numFmt.formatCode) || format || general;
  // The value is shown unless it is switched off, whereas the names need to be switched on.
  const parts = [
    visibility?.seriesName && series.getSeriesName(),
    visibility?.categoryName && name,
    (visibility?.value ?? true) && oNumFormatCache.get(code).formatToChart(value),
  ];
  return parts.filter(Boolean).join(spaced(own?.separator ?? dataLabels.separator ?? ','));
}

/** What a legend names: the parts of a whole, the ways of a waterfall, or the series. */
export function extendedBands(tools: Pick<DrawingTools, 'looks'>, all: readonly CSeries[]): LegendBand[] {
  // Hidden and unsupported series get no entry, and are left out of the number that the looks are
  // made for.
  const series = all.filter((one) => !one.hidden && one.isSupported());
  const [first] = series;
  if (!first) return [];
  if (first.layoutId === SERIES_LAYOUT_TREEMAP || first.layoutId === SERIES_LAYOUT_SUNBURST) {
    const parts = treeOf(valuesOf(first));
    // `branch` gives the colour, as it does in `look` for the nodes of the tree, so an entry and
    // its part match.
    return parts.map(({ branch, idx, name }) => ({
      name,
      look: extendedLook(tools, first, idx, branch, parts.length),
    }));
  }
  if (first.layoutId === SERIES_LAYOUT_WATERFALL) {
    // The third entry appears where subtotals are set. The looks are still made for three ways,
    // because `drawWaterfall` uses that number whether or not there are totals.
    const hasTotals = (first.layoutPr?.subtotals?.idx.length ?? 0) > 0;
    const ways = ['Increase', 'Decrease', ...(hasTotals ? ['Total'] : [])];
    return ways.map((way, index) => ({
      name: translateManager.getValue(way),
      look: extendedLook(tools, first, -1, index, 3),
    }));
  }
  return series.map((one, index) => ({
    name: one.getSeriesName(),
    look: extendedLook(tools, one, -1, index, series.length),
  }));
}

/**
 * Tells whether the mean has to fit into the range of the values. The marker is on by default, the
 * line is not.
 */
const showsMean = ({ layoutPr }: CSeries): boolean =>
  (layoutPr?.visibility?.meanMarker ?? true) || layoutPr?.visibility?.meanLine === true;

/** The values of a group that are seen beside its box: those at the ends of the whiskers need no point. */
function pointsOf({ fEnd, fStart, values }: BoxStatistics, { layoutPr }: CSeries): number[] {
  // With whiskers from 2 to 9 and nothing switched off, the values 1, 2, 5, 9 and 12 leave 1, 5
  // and 12: two outliers and one point within.
  const { nonoutliers, outliers } = layoutPr?.visibility ?? {};
  return values.filter((value) => {
    if (value < fStart || value > fEnd) return outliers ?? true;
    return value !== fStart && value !== fEnd && (nonoutliers ?? true);
  });
}

/** Steps that follow each other show the outermost level of their names. */
const outerName = ({ names }: ExtendedValues, index: number): string => names.at(-1)?.[index] ?? String(index + 1);

/**
 * What a drawing routine gets once the axes have their places. The box of these tools is that of
 * the plot, not the whole room, and `shares` is null where there is no third axis.
 */
interface Between {
  readonly categories: ExtendedAxis;
  readonly values: ExtendedAxis;
  readonly shares: ShareAxis | null;
  readonly tools: DrawingTools;
}

/** Draws the series of an extended chart in a room. */
export class ExtendedChart {
  private readonly tools: DrawingTools;
  private readonly series: readonly CSeries[];
  private readonly axes: readonly CAxis[];
  /**
   * Called with null for the style that data labels start from, and with an axis for the labels of
   * that axis.
   */
  private readonly styleOf: (axis: CAxis | null) => ChartTextStyle;
  /** Puts a plot into the room, with the titles of its axes. Answers how to draw these. */
  private readonly fit: (plot: ChartPlot, axes: readonly ExtendedAxis[]) => () => void;

  constructor(
    tools: DrawingTools,
    series: readonly CSeries[],
    axes: readonly object[],
    styleOf: (axis: CAxis | null) => ChartTextStyle,
    fit: (plot: ChartPlot, axes: readonly ExtendedAxis[]) => () => void,
  ) {
    this.tools = tools;
    // Hidden series are dropped once here, so row numbers and counts of series further down refer
    // to visible ones.
    this.series = series.filter(({ hidden }) => !hidden);
    this.axes = (axes as CAxis[]).filter((axis) => axis.getObjectType() === historyitem_type_Axis);
    this.styleOf = styleOf;
    this.fit = fit;
  }

  draw(): void {
    // The chosen series decides the layout for the whole chart. Of the others, a column chart
    // looks for a Pareto line, and a box chart draws them all.
    const first = this.series.find((one) => one.isSupported());
    if (!first) return;
    const data = valuesOf(first);
    switch (first.layoutId) {
      case SERIES_LAYOUT_CLUSTERED_COLUMN:
        this.drawColumns(first, data);
        break;
      case SERIES_LAYOUT_WATERFALL:
        this.drawWaterfall(first, data);
        break;
      case SERIES_LAYOUT_FUNNEL:
        this.drawFunnel(first, data);
        break;
      case SERIES_LAYOUT_BOX_WHISKER:
        this.drawBoxes(data);
        break;
      case SERIES_LAYOUT_TREEMAP:
        this.drawGround(this.tools.box);
        // A tile keeps a line of its own and gets a thin white one otherwise.
        drawTreemap(this.tools, this.labels(first, data), (...node) => {
          const look = this.look(first, ...node);
          return { ...look, pen: look.pen ?? this.border(thin) };
        });
        break;
      case SERIES_LAYOUT_SUNBURST:
        this.drawGround(this.tools.box);
        // Unlike the tiles of a treemap, the rings take just the width of their own line: its
        // colour gives way to white.
        drawSunburst(this.tools, this.labels(first, data), (...node) => {
          const look = this.look(first, ...node);
          return { ...look, pen: this.border(look.pen?.w ?? thin) };
        });
    }
  }

  private look(series: CSeries, { idx, branch }: TreeNode, count: number): Look {
    return extendedLook(this.tools, series, idx, branch, count);
  }

  /** What keeps parts of a whole apart. */
  private border(width: number): CLn {
    const { looks } = this.tools;
    return looks.line(width, looks.plainFill(white, white, white));
  }

  private labels(series: CSeries, data: ExtendedValues): Labelled {
    // Made without an index, so names of parents follow the series, while the text of a node can
    // have formatting of its own.
    const style = this.labelStyle(series);
    return {
      data,
      text: (node) => {
        const text = series.dataLabels ? extendedLabel(series, node.idx, node.name, node.value, data.format) : '';
        return text ? new ChartText(this.labelStyle(series, node.idx), text) : null;
      },
      parentText: ({ name }) => (name ? new ChartText(style, name) : null),
      layout: series.layoutPr?.parentLabelLayout ?? st_parentlabellayout.none,
    };
  }

  private labelStyle({ dataLabels }: CSeries, index = -1): ChartTextStyle {
    // The default index of -1 stands for no point, which leaves the formatting of the series.
    const own = dataLabels?.dataLabel.find(({ idx }) => idx === index);
    return this.styleOf(null).with(formattingOf(dataLabels?.txPr), formattingOf(own?.txPr));
  }

  /** What lies behind the series. */
  private drawGround({ x, y, w, h }: Box): void {
    const { looks, picture } = this.tools;
    // The background belongs to the region that holds the series, and nothing is drawn where it
    // has no properties of its own.
    const region = this.series[0]?.parent as CPlotAreaRegion | null;
    const own = region?.plotSurface?.spPr;
    if (own) picture.path(looks.own(own), (path) => path.rectangle(x, y, w, h));
  }

  /** Puts axes around the plot, and draws in it. */
  private between(names: readonly string[], range: Range, draw: (between: Between) => void, isLying = false): void {
    const { axes, tools } = this;
    // The scaling of an axis tells its role, and its position in the list decides where that is
    // missing. A lone axis serves as both, and without axes nothing is drawn.
    const categoryAxis = axes.find(({ catScaling }) => catScaling) ?? axes[0];
    const valueAxis = axes.find((axis) => axis !== categoryAxis && axis.valScaling) ?? axes[1] ?? categoryAxis;
    if (!categoryAxis || !valueAxis) return;
    const categories = new ExtendedAxis(categoryAxis, !isLying, names);
    const values = new ExtendedAxis(valueAxis, isLying, range);
    // An axis that is left over, such as the third of three, measures shares in percent.
    const third = axes.find((axis) => axis !== categoryAxis && axis !== valueAxis);
    const shares = third ? new ShareAxis(third) : null;
    // A lying plot shows its categories alone. The value axis still exists, but takes no room.
    const seen = isLying ? [categories] : [categories, values, ...(shares ? [shares] : [])];
    const plot = new ChartPlot(seen.map((axis) => [axis, new AxisLabelMaker(axis, this.styleOf(axis.axis as CAxis))]));
    // This has to come before the box is read, since fitting the plot is what settles its box.
    const drawTitles = this.fit(plot, seen);
    const { box } = plot;
    // Lying axes are laid by hand: categories run down the height of the box, values across its
    // width.
    if (isLying) {
      categories.lay(box.y, box.y + box.h);
      values.lay(box.x, box.x + box.w);
    }
    // The order is that of the layers: area, background and grid lie beneath the series, axes and
    // titles above it.
    tools.picture.path(tools.looks.plotArea(true), (path) => path.rectangle(box.x, box.y, box.w, box.h));
    this.drawGround(box);
    plot.drawGrid(tools.picture, tools.looks);
    draw({ categories, values, shares, tools: { ...tools, box } });
    plot.drawAxes(tools.picture, tools.looks);
    drawTitles();
  }

  /** A label stays within the height of the plot. */
  private label(series: CSeries, index: number, text: string, [x, from]: Point, to: number, { y, h }: Box): void {
    if (!text) return;
    const label = new ChartText(this.labelStyle(series, index), text);
    const own = series.dataLabels?.dataLabel.find(({ idx }) => idx === index);
    // The page counts downwards, so a column that rises has `to` above `from`, and growth is -1. A
    // column without height counts as rising.
    const growth = to <= from ? -1 : 1;
    const half = label.h / 2;
    // For a column from 100 up to 40 and a label 10 high, the centre lies at 70, inside the base
    // at 95 and inside the end at 45. Other positions, or none, find nothing here and put the
    // label beyond the end, at 35.
    const at = {
      [DATA_LABEL_POS_CTR]: (from + to) / 2,
      [DATA_LABEL_POS_IN_BASE]: from + growth * half,
      [DATA_LABEL_POS_IN_END]: to - growth * half,
    }[own?.pos ?? series.dataLabels?.pos ?? -1];
    // The upper limit is applied last, so a label higher than the plot starts at the top edge and
    // runs out below.
    this.tools.picture.text(label.centre(x, Math.max(y + half, Math.min(y + h - half, at ?? to + growth * half))));
  }

  private drawColumns(series: CSeries, data: ExtendedValues): void {
    const { picture, looks } = this.tools;
    const line = this.series.find(({ layoutId }) => layoutId === SERIES_LAYOUT_PARETO_LINE);
    // An aggregation rules out counting. Without one, values are counted in bins if binning is set
    // or there are no names to group by.
    const isCounted = !series.layoutPr?.aggregation && (series.layoutPr?.binning || !data.names.length);
    const found: Column[] = isCounted
      ? calculateBinning(data, series.layoutPr?.binning ?? null)
      : calculateAggregation(data);
    // With a Pareto line the columns go from the largest to the smallest, which makes the line
    // steep first and flat later.
    const columns = line ? found.toSorted((one, other) => other.value - one.value) : found;
    // The zero keeps the ground of the columns in the range, and gives `Math.min` and `Math.max`
    // something to work on if there are no columns.
    const all = [0, ...columns.map(({ value }) => value)];
    const range = { min: Math.min(...all), max: Math.max(...all) };
    this.between(
      columns.map(({ name }) => name),
      range,
      ({ categories, values, shares, tools }) => {
        const width = categories.columnWidth;
        const ground = values.placeWithin(0);
        for (const [index, { name, value }] of columns.entries()) {
          const [x, y] = [categories.place(index), values.placeWithin(value)];
          // Taking the smaller end and the absolute height lets the same call draw columns that
          // hang below the ground.
          picture.path(extendedLook(tools, series, index, 0, 1), (path) =>
            path.rectangle(x - width / 2, Math.min(y, ground), width, Math.abs(ground - y)),
          );
          const text = extendedLabel(series, index, name, value, data.format);
          this.label(series, index, text, [x, ground], y, tools.box);
        }
        if (!line) return;
        // The line shows which part of the whole the columns up to a place make up.
        const total = columns.reduce((sum, { value }) => sum + value, 0);
        let sum = 0;
        const { y, h } = tools.box;
        const pen = looks.line(28_575, looks.styleFill(1, 2), line.spPr?.ln);
        // Widened above and below, so the line keeps its thickness where it runs along the top at
        // the full share.
        picture.within({ ...tools.box, y: y - pointSize, h: h + 2 * pointSize }, () =>
          picture.path({ pen }, (path) => {
            for (const [index, { value }] of columns.entries()) {
              sum += value;
              // Columns of 5, 3 and 2 give shares of 0.5, 0.8 and 1, placed at 50, 80 and 100 on
              // the share axis, or at those parts of the height without one. A total of zero keeps
              // the line at the bottom instead of dividing by it.
              const share = total ? sum / total : 0;
              const at = shares ? shares.place(share * percent) : y + h * (1 - share);
              if (index === 0) path.move(categories.place(index), at);
              else path.line(categories.place(index), at);
            }
          }),
        );
      },
    );
  }

  private drawWaterfall(series: CSeries, data: ExtendedValues): void {
    const { picture, looks } = this.tools;
    const columns = runningTotals(series, data);
    // Both ends of the steps count, since a step may start higher than any step ends. Zero is
    // always part of the range.
    const all = [0, ...columns.flatMap(({ from, to }) => [from, to])];
    const subtotals = new Set(series.layoutPr?.subtotals?.idx ?? []);
    const names = columns.map((_column, index) => outerName(data, index));
    this.between(names, { min: Math.min(...all), max: Math.max(...all) }, ({ categories, values, tools }) => {
      const width = categories.columnWidth;
      for (const [index, { from, to }] of columns.entries()) {
        const x = categories.place(index);
        const [start, end] = [values.placeWithin(from), values.placeWithin(to)];
        // The numbers follow the order of the legend: 0 for a rise, 1 for a fall, 2 for a total. A
        // total is tested first, because it could otherwise pass for either; a step from 10 to 10
        // counts as a rise.
        const color = subtotals.has(index) ? 2 : to < from ? 1 : 0;
        picture.path(extendedLook(tools, series, index, color, 3), (path) =>
          path.rectangle(x - width / 2, Math.min(start, end), width, Math.abs(end - start)),
        );
        const isJoined = series.layoutPr?.visibility?.connectorLines !== false && index < columns.length - 1;
        // Runs level from the right edge of this column to the left edge of the next, at the
        // height where this step ends.
        if (isJoined)
          picture.line(looks.axisLine(null), x + width / 2, end, categories.place(index + 1) - width / 2, end);
        // The label tells the value of the step itself, not the running total, and 0 for a blank.
        const value = data.values[index] ?? 0;
        const text = extendedLabel(series, index, names[index]!, value, data.format);
        this.label(series, index, text, [x, start], end, tools.box);
      }
    });
  }

  private drawFunnel(series: CSeries, data: ExtendedValues): void {
    // A bar cannot have a negative width, so negative values and blanks become 0 and keep their
    // row.
    const values = data.values.map((value) => Math.max(0, value ?? 0));
    const names = values.map((_value, index) => outerName(data, index));
    // If no value is above zero, 1 takes its place, which avoids dividing by zero below.
    const largest = Math.max(0, ...values) || 1;
    const draw = ({ categories, tools }: Between): void => {
      const { x, w } = tools.box;
      // The categories run downwards here, so their column width is the height of a bar.
      const height = categories.columnWidth;
      for (const [index, value] of values.entries()) {
        const [middle, y] = [x + w / 2, categories.place(index)];
        // With a largest value of 50 and a plot 200 wide, a value of 20 gives a bar of 80, centred
        // on the middle.
        const width = (value / largest) * w;
        tools.picture.path(extendedLook(tools, series, index, 0, 1), (path) =>
          path.rectangle(middle - width / 2, y - height / 2, width, height),
        );
        const text = extendedLabel(series, index, names[index]!, value, data.format);
        if (text) tools.picture.text(new ChartText(this.labelStyle(series, index), text).centre(middle, y));
      }
    };
    this.between(names, { min: 0, max: largest }, draw, true);
  }

  private drawBoxes(first: ExtendedValues): void {
    const { picture, looks } = this.tools;
    // Equal names make one group wherever they stand. The names come from the first series, and
    // without names there is a single group for all values.
    const names = first.names[0] ? [...new Set(first.names[0])] : [''];
    // One row for a series, with one entry for a name in the same order. The drawing below relies
    // on both indexes.
    const rows = this.series.map((series) => {
      const data = valuesOf(series);
      const isExclusive = (series.layoutPr?.statistics?.quartileMethod ?? exclusive) === exclusive;
      return names.map((name) => {
        const group = data.values.filter((_value, index) => !data.names[0] || data.names[0][index] === name);
        return _createBox(
          group.filter((value) => value !== null),
          isExclusive,
        );
      });
    });
    // Gathers what will be seen, to set the range of the value axis. Points and means that are
    // switched off do not stretch it.
    const all = rows.flatMap((row, index) =>
      row.flatMap((box) => {
        if (!box) return [];
        const { fEnd, fFirstQuartile, fMean, fStart, fThirdQuartile } = box;
        const series = this.series[index]!;
        const edges = [fStart, fFirstQuartile, fThirdQuartile, fEnd, ...(showsMean(series) ? [fMean] : [])];
        return [...edges, ...pointsOf(box, series)];
      }),
    );
    // Without values not even the axes are drawn. Reducing an empty list without a starting value
    // would throw.
    if (!all.length) return;
    // Zero is not added here, so the range starts at the smallest value seen. Reducing also avoids
    // passing a long list as arguments.
    const range = { min: all.reduce((a, b) => Math.min(a, b)), max: all.reduce((a, b) => Math.max(a, b)) };
    const draw = ({ categories, values, tools }: Between): void => {
      const room = categories.columnWidth;
      const width = (room / this.series.length) * 0.85;
      for (const [row, series] of this.series.entries()) {
        const look = extendedLook(tools, series, -1, row, this.series.length);
        const pen = look.pen ?? looks.strongLine(null);
        const { meanLine, meanMarker } = series.layoutPr?.visibility ?? {};
        const means: Point[] = [];
        for (const [index, box] of rows[row]!.entries()) {
          if (!box) continue;
          // Series stand side by side within a category. With two of them and a room of 100, the
          // boxes are 42.5 wide and centred 25 to the left and 25 to the right of its place.
          const x = categories.place(index) - room / 2 + ((row + 0.5) * room) / this.series.length;
          const at = (value: number): number => values.place(value);
          const [top, bottom] = [at(box.fThirdQuartile), at(box.fFirstQuartile)];
          // A whisker runs from the edge of the box to its end, closed by a cap half as wide as
          // the box.
          for (const [end, start] of [
            [at(box.fEnd), top],
            [at(box.fStart), bottom],
          ] as const) {
            picture.line(pen, x, start, x, end);
            picture.line(pen, x - width / 4, end, x + width / 4, end);
          }
          picture.path({ brush: look.brush ?? null, pen }, (path) =>
            path.rectangle(x - width / 2, Math.min(top, bottom), width, Math.abs(bottom - top)),
          );
          // Drawn after the box, whose fill would cover it otherwise.
          picture.line(pen, x - width / 2, at(box.fMedian), x + width / 2, at(box.fMedian));
          for (const value of pointsOf(box, series))
            picture.path({ brush: look.brush ?? null, pen }, (path) => path.ellipse(x, at(value), pointSize / 2));
          means.push([x, at(box.fMean)]);
        }
        if (meanMarker ?? true)
          picture.path({ pen }, (path) => {
            for (const [x, y] of means) {
              // Two strokes make a cross: one falls from the left, the other rises.
              for (const side of [1, -1]) {
                path.move(x - pointSize, y - side * pointSize);
                path.line(x + pointSize, y + side * pointSize);
              }
            }
          });
        // A single mean gives no line. Groups without a box have no entry in `means`, so the line
        // passes straight over them.
        if (meanLine && means.length > 1)
          picture.path({ pen }, (path) => {
            path.move(...means[0]!);
            for (const mean of means.slice(1)) path.line(...mean);
          });
      }
    };
    this.between(names, range, (between) => {
      const { x, y, w, h } = between.tools.box;
      // The axis may leave out some of the values.
      picture.within({ x: x - pointSize, y: y - pointSize, w: w + 2 * pointSize, h: h + 2 * pointSize }, () =>
        draw(between),
      );
    });
  }
}
