/*
 * Plots a chart in a box with depth, by turning places in the box (width, height, depth) into
 * points of the picture. The constructor derives the relative depth from the chart's settings,
 * makes the names of the series and then fits the box, the axes and their labels to each other.
 * The drawing methods rely on that state: they ask the axes for places, and the shared view
 * projects them. Nothing tests what hides what, so within each method the order of painting
 * decides what stays visible. Bars and points also leave an entry in the shared list of spots,
 * with a function that tells where a label goes.
 */
import { c_oKweTickLabelsPos, c_oKweChartDataLabelsPos as Position } from '../../base/codes/charts.ts';
import {
  historyitem_type_AreaChart,
  historyitem_type_BarChart,
  historyitem_type_LineChart,
  historyitem_type_SurfaceChart,
} from '../../base/codes/objectTypes.ts';
import type { CAxisBase, CSerAx } from '../model/axes.ts';
import type { CChart } from '../model/CChart.ts';
import { BAR_GROUPING_STANDARD, BAR_SHAPE_CONETOMAX, BAR_SHAPE_PYRAMIDTOMAX } from '../model/constants.ts';
import type { CBarSeries } from '../model/series.ts';
import type { CBarChart, CSurfaceChart } from '../model/typedCharts.ts';
import { AxisPart, GridPart, WallPart } from '../selection/ChartPart.ts';
import type { AxisLabelMaker } from './axisLabels.ts';
import type { ChartAxis } from './ChartAxis.ts';
import type { Box } from './ChartPicture.ts';
import { ChartText, type ChartTextStyle } from './ChartText.ts';
import { ChartView, type Place } from './ChartView.ts';
import { drawDataTable, tableSide } from './dataTable.ts';
import { type Bar, barsOf } from './drawBarChart.ts';
import { besidePoint, type DrawingTools, type Point } from './drawing.ts';
import { unbroken } from './lines.ts';
import type { PlottedChart } from './PlottedChart.ts';
import { drawSolid, pointed, type Solid } from './solids.ts';
import { drawSurface, surfaceScale } from './surface.ts';
import { eachMark, longMark, reachOfMark } from './tickMarks.ts';

/** How far labels keep from their axis, whose marks may reach out. */
const gap = 1.2 + longMark / 2;
const usualGap = 150;
const percent = 100;
/**
 * The whole on the scale of the two lights below: a tenth of it makes the end of a slab darker
 * than its top, 70,000 - 10,000 = 60,000.
 */
const full = 100_000;
/**
 * The upper limit of the relative depth given to the view, so that many series over few categories
 * don't make an endless tunnel.
 */
const deepest = 2;
/**
 * Labels depend on the size of the box and the box on the room of the labels, so they are settled
 * in a fixed number of rounds, which ends even if the sizes keep changing.
 */
const fittings = 3;
/** From this angle on, in radians, names stand upright. */
const steepest = -1.5;
const ribbonLight = 65_000;
const sideLight = 70_000;
/** The share of their height by which names below each other must be apart. */
const leastLine = 0.85;
/** The share of the chart's width that the names of the series may take. */
const widestName = 0.2;

/** How many texts need the room of one where they are so far apart. */
const linesIn = (text: ChartText | undefined, distance: number): number =>
  text ? (leastLine * text.h) / Math.abs(distance) : 1;

/**
 * The maker must belong to the axis beside it, as its labels are made from that axis' marks as
 * last laid.
 */
type LabelledAxis = readonly [ChartAxis, AxisLabelMaker];

/** A chart whose box has depth: the walls and the floor with the grid, and in it columns, ribbons and slabs. */
export class DeepPlot {
  private readonly tools: DrawingTools;
  private readonly plotted: PlottedChart;
  private readonly chart: CChart;
  private readonly view: ChartView;
  /**
   * Runs along the width of the box and holds the values instead of the categories when bars lie;
   * draw() sorts out which is which.
   */
  private readonly across: LabelledAxis;
  private readonly upright: LabelledAxis;
  private readonly names: readonly ChartText[];
  /** The series stand one behind the other. */
  private readonly isLayered: boolean;
  /** Its series lie from edge to edge of the box; others have a layer each. */
  private readonly isSurface: boolean;
  /**
   * A part of a layer's thickness, not a percentage: 150 becomes 1.5.
   */
  private readonly gapDepth: number;

  constructor(
    tools: DrawingTools,
    chart: CChart,
    plotted: PlottedChart,
    across: LabelledAxis,
    upright: LabelledAxis,
    private readonly seriesAxis: CAxisBase | null,
    style: ChartTextStyle,
  ) {
    this.tools = tools;
    this.chart = chart;
    this.plotted = plotted;
    this.across = across;
    this.upright = upright;
    const { gapDepth, gapWidth, grouping } = plotted.chart as CBarChart;
    const isBar = plotted.isBar;
    this.isSurface = plotted.chart.getObjectType() === historyitem_type_SurfaceChart;
    this.isLayered = isBar ? grouping === BAR_GROUPING_STANDARD : plotted.subType === 'normal';
    this.gapDepth = (gapDepth ?? usualGap) / percent;
    // The chart must have a 3D view, as nothing here deals with a missing one.
    const view = chart.getView3d()!;
    // In perspective, the height of lying bars is told as that of standing ones.
    if (isBar && across[0].isValues && view.rAngAx === false && view.hPercent)
      view.hPercent = (percent * percent) / view.hPercent;
    // The number of layers that share the depth. Series that are clustered or stacked are all in a
    // single one.
    const rows = this.isLayered ? plotted.series.length : 1;
    const beside = this.isLayered || plotted.subType !== 'normal' ? 1 : plotted.series.length;
    // A bar is as deep as it is wide; ribbons and slabs have the room of a category.
    const thickness = isBar ? 1 / (beside + (gapWidth ?? usualGap) / percent) : 1 / (1 + this.gapDepth);
    // Depth in relation to width. Three clustered bar series with both gaps at 150 and four
    // categories have a thickness of 1 / (3 + 1.5) = 0.222, so the share is 0.222 * 2.5 / 4 =
    // 0.139. For ribbons and slabs the gap cancels out, which leaves rows / ptCount. The maximum
    // keeps an empty chart from dividing by zero.
    const share = (rows * thickness * (1 + this.gapDepth)) / Math.max(1, plotted.ptCount);
    this.view = new ChartView(view, Math.min(deepest, (share * (view.depthPercent ?? percent)) / percent));
    const isWithoutNames = seriesAxis?.tickLblPos === c_oKweTickLabelsPos.TICK_LABEL_POSITION_NONE;
    // If this is false, the list of names stays empty, so fit() reserves no room for them and
    // drawNames() draws none.
    const isNamed = seriesAxis !== null && !seriesAxis.bDelete && !isWithoutNames && this.isLayered;
    this.names = isNamed
      ? plotted.series.map((series) => new ChartText(style, series.getSeriesName()).within(widestName * tools.box.w))
      : [];
    this.fit(tools.box);
  }

  /**
   * Each round lays the axes, makes labels for the current size of the box, takes their room from
   * the chart's and fits the view into the rest. The drawing methods count on the axes being laid
   * for the final size.
   */
  private fit(room: Box): void {
    const { isSurface, names, view } = this;
    const [across] = this.across;
    const [upright] = this.upright;
    // The zero covers an empty list, for which Math.max alone would give -Infinity.
    const behind = Math.max(0, ...names.map(({ w }) => w));
    let inner = room;
    let cut = 0;
    // Before the first round no fitted size exists, so the labels are first made as if the box had
    // the whole room.
    [view.w, view.h] = [room.w, room.h];
    // The labels need other room when the box has become smaller.
    for (let round = 0; round < fittings; round++) {
      across.lay(0, view.w, inner.w);
      upright.lay(0, view.h, isSurface ? surfaceScale : inner.h);
      const { across: below, angle, groups, texts } = this.across[1].make(view.w, room.h);
      const rowNames = groups.map((level) => tableSide(across.axis.getPlotArea()?.dTable, level));
      // The labels of the upright axis and the names of a data table's rows stand on the same
      // side, so the wider of them counts.
      const beside = Math.max(this.upright[1].make(view.h, room.w).across, ...rowNames);
      // The names of the series stand opposite the side wall, and the labels of the upright axis
      // next to it.
      const [left, right] = view.isSideLeft ? [beside, behind] : [behind, beside];
      // However much the labels ask for, at least a third of the width and of the height stays for
      // the box.
      inner = {
        x: room.x + left + gap + cut,
        y: room.y,
        w: Math.max(room.w / 3, room.w - left - right - 2 * gap - cut),
        h: Math.max(room.h / 3, room.h - below - gap),
      };
      view.fit(inner);
      // Names that rise to their marks begin far before them.
      if (angle >= 0 || angle <= steepest) continue;
      across.lay(0, view.w, inner.w);
      // The left ends of the slanted names: the projected mark less the width of the turned text,
      // just as drawAcross() places them. Without texts the minimum is Infinity, and nothing is
      // cut.
      const starts = texts.map(
        ({ value, text }) => view.project([across.place(value), 0, view.frontZ])[0] - text.extent(angle).w,
      );
      // The cut adds up over the rounds. If the room begins at 0 and a name at -12, the next round
      // starts the box 12 further to the right.
      cut += Math.max(0, room.x - Math.min(...starts));
    }
    // The last fitting may have changed the size again; without laying the axes once more, their
    // places would belong to an earlier box.
    across.lay(0, view.w, inner.w);
    upright.lay(0, view.h, isSurface ? surfaceScale : inner.h);
  }

  // The walls

  private face(...places: readonly Place[]): Point[] {
    // Keeps the order of the corners, which matters: drawRibbon() tells the upper side of a strip
    // from the lower one by it.
    return places.map((place) => this.view.project(place));
  }

  drawWalls(): void {
    const { chart, view } = this;
    const { picture, looks } = this.tools;
    const { backZ, d, h, sideX, w } = view;
    // The index of an entry is also the number of its wall part, and index 0 is taken for the
    // floor below, so the order can't change freely.
    const walls = [
      [chart.floor, this.face([0, 0, 0], [w, 0, 0], [w, 0, d], [0, 0, d])],
      [chart.sideWall, this.face([sideX, 0, 0], [sideX, h, 0], [sideX, h, d], [sideX, 0, d])],
      [chart.backWall, this.face([0, 0, backZ], [w, 0, backZ], [w, h, backZ], [0, h, backZ])],
    ] as const;
    // From below, the floor would hide what stands on it.
    for (const [index, [wall, outline]] of walls.entries())
      if (index > 0 || view.isFromAbove)
        picture.path({ ...looks.box(wall?.spPr), part: new WallPart(chart, index) }, (path) => path.polygon(outline));
    for (const [axis] of [this.across, this.upright]) {
      // Minor lines come first, so that major ones are painted over them.
      for (const isMajor of [false, true]) {
        const own = isMajor ? axis.axis.majorGridlines : axis.axis.minorGridlines;
        if (!own) continue;
        const pen = looks.axisLine(own);
        for (const value of isMajor ? axis.borders : axis.minorMarks) {
          const at = axis.place(value);
          // A grid line bends at the back: it runs along the floor, or the side wall, from the
          // front and then over the back wall. The side wall is at one edge of the width, so w -
          // sideX is the opposite edge.
          const line: Place[] = axis.isHorizontal
            ? [
                [at, 0, view.frontZ],
                [at, 0, backZ],
                [at, h, backZ],
              ]
            : [
                [sideX, at, view.frontZ],
                [sideX, at, backZ],
                [w - sideX, at, backZ],
              ];
          // Seen from below, the floor isn't drawn, so lines lose their part on it and keep the
          // one on the back wall.
          const points = this.face(...(axis.isHorizontal && !view.isFromAbove ? line.slice(1) : line));
          picture.path({ pen, part: new GridPart(axis.axis, isMajor) }, (path) => {
            path.move(...points[0]!);
            for (const point of points.slice(1)) path.line(...point);
          });
        }
      }
    }
  }

  drawAxes(): void {
    const { picture } = this.tools;
    picture.of(new AxisPart(this.across[0].axis), () => this.drawAcross());
    picture.of(new AxisPart(this.upright[0].axis), () => this.drawUpright());
    const { seriesAxis } = this;
    if (!seriesAxis) return;
    picture.of(new AxisPart(seriesAxis), () => {
      if (this.isLayered && !seriesAxis.bDelete) this.drawDepth(seriesAxis);
      this.drawNames();
    });
  }

  /** The line along which the series stand, with marks between them, or at those of a surface. */
  private drawDepth(axis: CAxisBase): void {
    const { outwards, plotted, view } = this;
    const { picture, looks } = this.tools;
    const pen = looks.axisLine(axis.spPr);
    // Takes a share of the depth from 0 to 1, on the bottom edge opposite the side wall.
    const at = (depth: number): Point => view.project([view.w - view.sideX, 0, depth * view.d]);
    picture.line(pen, ...at(0), ...at(1));
    // This line is on the other side of the box than the upright axis, so its marks point the
    // other way.
    const reach = reachOfMark(axis.majorTickMark, longMark, outwards === 1 ? -1 : 1);
    // Four ribbons have four layers and five marks around them, while four series of a surface
    // span three strips and have a mark each. At least one layer is assumed, as the loop divides
    // by the number.
    const layers = Math.max(1, plotted.series.length - Number(this.isSurface));
    for (let index = 0; reach && index <= layers; index++) {
      const [x, y] = at(index / layers);
      picture.line(pen, x + reach[0], y, x + reach[1], y);
    }
  }

  private drawAcross(): void {
    const { view } = this;
    const { picture, looks } = this.tools;
    const { frontZ, w } = view;
    const [across, below] = this.across;
    const [from, to] = this.face([0, 0, frontZ], [w, 0, frontZ]);
    if (!across.axis.bDelete) {
      const pen = looks.axisLine(across.axis.spPr);
      picture.line(pen, ...from!, ...to!);
      eachMark(across, 1, (place, start, end) => {
        const [x, y] = view.project([place, 0, frontZ]);
        picture.line(pen, x, y + start, x, y + end);
      });
    }
    // An axis that isn't labelled gets no texts and no groups here, so a deleted one needs no
    // check of its own.
    const row = below.make(w, this.tools.box.h);
    for (const { value, text } of row.texts) {
      const [x, y] = view.project([across.place(value), 0, frontZ]);
      const size = text.extent(row.angle);
      // Names at -0.785 (an eighth of a turn) are slanted and shifted by half their width, so that
      // they end at their mark. Those at -1.571 are past the limit of 1.5 and are centred under
      // it.
      const isSlanted = row.angle !== 0 && Math.abs(row.angle) < -steepest;
      picture.text(
        text.centre(isSlanted ? x + (Math.sign(row.angle) * size.w) / 2 : x, y + gap + size.h / 2, row.angle),
      );
    }
    const table = across.axis.getPlotArea()?.dTable;
    if (table && row.groups.some(({ name }) => name)) {
      const [x, y] = from!;
      // Categories have their place in the middle of a column, so the edge before category 3 is at
      // 2.5.
      const edge = (category: number): number => view.project([across.place(category - 0.5), 0, frontZ])[0];
      const height = row.groups.reduce((sum, one) => sum + one.across, 0);
      // The reach of the row includes its groups. With 50 in all and groups of 12 and 14, the
      // names take 24, and the first row of the table starts that far below the gap.
      const firstRow = y + gap + row.across - height;
      drawDataTable(picture, looks, table, row.groups, { x, w: to![0] - x, top: y, firstRow, edge });
      return;
    }
    // Begins below the names: the whole reach less that of the groups. Each level then moves it
    // down by its own height.
    let under = row.across - row.groups.reduce((sum, one) => sum + one.across, 0) + gap;
    for (const level of row.groups) {
      for (const { first, last, label } of level.texts) {
        const [x, y] = view.project([across.place((first + last) / 2), 0, frontZ]);
        picture.text(label.centre(x, y + under + level.across / 2));
      }
      under += level.across;
    }
  }

  private drawUpright(): void {
    const { outwards, view } = this;
    const { picture, looks } = this.tools;
    const { frontZ, h, sideX } = view;
    const [upright, beside] = this.upright;
    const [bottom, top] = this.face([sideX, 0, frontZ], [sideX, h, frontZ]);
    if (!upright.axis.bDelete) {
      const pen = looks.axisLine(upright.axis.spPr);
      picture.line(pen, ...bottom!, ...top!);
      eachMark(upright, outwards, (place, inner, outer) => {
        const [x, y] = view.project([sideX, place, frontZ]);
        picture.line(pen, x + inner, y, x + outer, y);
      });
    }
    // Seen from straight above there is nothing of it.
    const length = Math.abs(top![1] - bottom![1]);
    // With no more than one unit of length for each mark, the labels would lie on top of each
    // other, so none are made.
    const isSeen = length > upright.marks.length;
    const { texts } = isSeen ? beside.make(h, this.tools.box.w) : { texts: [] };
    // Lying flat, the axis is shorter than it was laid out for.
    const skip = Math.max(1, Math.ceil(linesIn(texts[0]?.text, length / Math.max(1, texts.length - 1))));
    // Only every skip-th label is drawn. If 11 texts of height 10 share a projected length of 40,
    // they are 4 apart, 0.85 * 10 / 4 = 2.1 is rounded up, and every third one stays.
    for (const [index, { value, text }] of texts.entries()) {
      if (index % skip) continue;
      const [x, y] = view.project([sideX, upright.place(value), frontZ]);
      picture.text(text.centre(x + outwards * (gap + text.w / 2), y));
    }
  }

  private drawNames(): void {
    const { names, outwards, view } = this;
    const depthOf = (row: number): number => {
      // Series of a surface lie on the lines between its strips, the first at the front edge and
      // the last at the full depth: four of them in a depth of 90 are at 0, 30, 60 and 90.
      if (this.isSurface) return (row * view.d) / Math.max(1, names.length - 1);
      const [from, to] = this.layer(row);
      return (from + to) / 2;
    };
    const places = names.map((_name, index) => view.project([view.w - view.sideX, 0, depthOf(index)]));
    // Rows that are close behind each other don't all have room for a name. Those far behind are the closest.
    const byHeight = places.toSorted((one, other) => other[1] - one[1]);
    // The sort puts the lowest on the picture first, so the last two are the highest ones. With
    // fewer than two names zeros fill in, and the result doesn't matter, since the name at index 0
    // is drawn whatever the skip.
    const [[firstX, firstY], [secondX, secondY]] = [byHeight.at(-1) ?? [0, 0], byHeight.at(-2) ?? [0, 0]];
    const w = Math.max(0, ...names.map((name) => name.w));
    // Being apart in one direction is enough, so the smaller need counts. Names 10 high and 30
    // wide, 4 apart in height and 20 sideways, need 2.1 and 1.5, so every second one is drawn.
    const needed = Math.min(linesIn(names[0], secondY - firstY), w / Math.abs(secondX - firstX));
    // A skip set on the axis goes first; one of 0 counts as not set, because the loop takes the
    // remainder by it.
    const skip = (this.seriesAxis as CSerAx | null)?.tickLblSkip || Math.max(1, Math.ceil(needed));
    for (const [index, text] of names.entries()) {
      if (index % skip) continue;
      const [x, y] = places[index]!;
      // The first one of a surface has that of the last category below it.
      const below = this.isSurface ? 0 : text.h / 4;
      // The minus sign puts the names on the side away from the labels of the upright axis.
      this.tools.picture.text(text.centre(x - outwards * (gap + text.w / 2), y + below));
    }
  }

  /** The side on which the labels of the upright axis stand. */
  get outwards(): 1 | -1 {
    return this.view.isSideLeft ? -1 : 1;
  }

  /** From where to where a series reaches into the depth. */
  private layer(row: number): readonly [number, number] {
    const { d } = this.view;
    // Series that aren't layered all get the same slot, the whole depth.
    const slot = this.isLayered ? d / this.plotted.series.length : d;
    const thickness = slot / (1 + this.gapDepth);
    // Half of the gap is before the series and half behind it. With a depth of 100, four layers
    // and a gap of 1.5, a slot is 25 and a series 10 thick, so row 2 reaches from 50 + 7.5 = 57.5
    // to 67.5.
    const from = (this.isLayered ? row * slot : 0) + (slot - thickness) / 2;
    return [from, from + thickness];
  }

  // What stands in the box

  draw(): void {
    const { plotted, tools, view } = this;
    const [across] = this.across;
    const [upright] = this.upright;
    // When bars lie, the values run along the width, so the two axes change their roles. The
    // methods below expect categories first.
    const [categories, values] = across.isValues ? [upright, across] : [across, upright];
    switch (plotted.chart.getObjectType()) {
      case historyitem_type_BarChart:
        this.drawBars(categories, values);
        break;
      case historyitem_type_LineChart:
      case historyitem_type_AreaChart:
        this.drawLayers(categories, values);
        break;
      case historyitem_type_SurfaceChart:
        drawSurface(tools, view, plotted.chart as CSurfaceChart, plotted, categories, values);
    }
  }

  private drawBars(categories: ChartAxis, values: ChartAxis): void {
    const { isLayered, plotted, tools, view } = this;
    const isStanding = !values.isHorizontal;
    const { shape } = plotted.chart as CBarChart;
    const bars = [...barsOf(plotted, categories, values, isLayered)];
    const growth = ({ from, to }: Bar): number => Math.sign(to - from);
    // A pointed bar is cut where others stand on it, and may end where the highest one does.
    const tipOf = (bar: Bar, form: number | null): number => {
      const isToMax = form === BAR_SHAPE_CONETOMAX || form === BAR_SHAPE_PYRAMIDTOMAX;
      // Only bars that grow in the same direction count: those of the same category, or of all
      // categories for the shapes that end at the maximum.
      const same = bars.filter((one) => growth(one) === growth(bar) && (isToMax || one.index === bar.index));
      const isAlone = plotted.subType === 'normal' && !isToMax;
      // Multiplying by the sign twice finds the end farthest from the axis on either side: of -3
      // and -8 it compares 3 and 8 and gives back -8.
      return isAlone ? bar.to : growth(bar) * Math.max(...same.map(({ to }) => growth(bar) * to));
    };
    const solids = bars.map((bar) => {
      const half = bar.width / 2;
      const form = (bar.series as CBarSeries).shape ?? shape;
      const isPointed = pointed.includes(form ?? -1);
      const [tip, ground] = [isPointed ? tipOf(bar, form) : bar.to, values.base];
      // The width that is left at a place, from 1 at the base to 0 at the tip. In a stack from 0
      // to 10 and from 10 to 30, the lower bar narrows from 1 to 0.67 and the upper one goes on
      // from there to 0. A tip on the base would divide by zero, so it keeps the full width.
      const widthAt = (place: number): number => (tip === ground ? 1 : (tip - place) / (tip - ground));
      const solid: Solid = {
        isStanding,
        from: bar.from,
        to: bar.to,
        across: [bar.middle - half, bar.middle + half],
        away: this.layer(bar.row),
        shape: form,
        ...(isPointed ? { widths: [widthAt(bar.from), widthAt(bar.to)] } : {}),
      };
      const along = Math.min(bar.from, bar.to);
      // Places are given as width, height, depth, so the middle and the lower end of a bar change
      // places when it lies.
      const key: Place = isStanding ? [bar.middle, along, solid.away[0]] : [along, bar.middle, solid.away[0]];
      return { bar, solid, key };
    });
    // Later solids are painted over earlier ones, so the bars are sorted by their place in the
    // view and not drawn series by series.
    for (const { bar, solid } of solids.sort((one, other) => view.order(one.key, other.key, !isStanding))) {
      const { index, series, value } = bar;
      // A bar without length has no solid but still gets its spot, so its value can be labelled.
      if (bar.from !== bar.to) drawSolid(tools, view, solid, tools.looks.area(series, index));
      const tip: Place = isStanding ? [bar.middle, bar.to, solid.away[0]] : [bar.to, bar.middle, solid.away[0]];
      const base: Place = isStanding ? [bar.middle, bar.from, solid.away[0]] : [bar.from, bar.middle, solid.away[0]];
      const [[tx, ty], [bx, by]] = [view.project(tip), view.project(base)];
      const isStacked = plotted.subType !== 'normal';
      const place = (position: number, w: number, h: number): Point => {
        // Stacked bars touch at their ends, so their labels stay in the middle whatever position
        // is asked for. For others, each position but the centre leads to the outer end.
        if (position === Position.ctr || isStacked) return [(tx + bx) / 2, (ty + by) / 2];
        return besidePoint(tx, ty)(isStanding ? Position.t : Position.r, w, h);
      };
      tools.spots.push({ plotted, series, index, value, usual: isStacked ? Position.ctr : Position.outEnd, place });
    }
  }

  /** Lines are ribbons, and areas slabs, each series in its own layer unless they stand on each other. */
  private drawLayers(categories: ChartAxis, values: ChartAxis): void {
    const { isLayered, plotted, view } = this;
    // The points of each series in the box, all found before drawing, as a stacked slab needs
    // those of the row below it. Blanks, and categories without a place on the axis, are null.
    const rows = plotted.series.map((_series, row) =>
      Array.from({ length: plotted.ptCount }, (_, index): Point | null => {
        const span = plotted.span(row, index);
        return span && categories.hasPlaceFor(index)
          ? [categories.place(categories.category(index)), values.placeWithin(span.to)]
          : null;
      }),
    );
    const order = rows.map((_row, index) => index);
    // With the back at the far end of the depth, the last series is the farthest and must be
    // painted first. Stacked series keep their order.
    if (isLayered && view.backZ > 0) order.reverse();
    const isArea = plotted.chart.getObjectType() === historyitem_type_AreaChart;
    const along = categories.inOrder(plotted.ptCount);
    for (const row of order) {
      const below = isLayered ? null : (rows[row - 1] ?? null);
      for (const { places, points } of unbroken(rows[row]!, plotted.isSpanned, along)) {
        // The lower edge of a slab is the line of the row below at the same category. The first
        // row, layered series and places where the row below has a blank stand on the base of the
        // values instead.
        const floor = points.map(([x], at): Point => [x, below?.[places[at]!]?.[1] ?? values.base]);
        if (isArea) this.drawSlab(row, points, floor);
        else this.drawRibbon(row, points, places);
      }
      for (const [index, point] of rows[row]!.entries()) {
        if (!point) continue;
        const place = besidePoint(...view.project([...point, this.layer(row)[0]]));
        const series = plotted.series[row]!;
        this.tools.spots.push({
          plotted,
          series,
          index,
          value: plotted.value(row, index) ?? 0,
          usual: Position.t,
          place,
        });
      }
    }
  }

  /** The strips between neighbouring points, those behind first. */
  private strips(points: readonly Point[], [near, far]: readonly [number, number]): Point[][] {
    const strips = points.slice(1).map(([x, y], index) => {
      const [fromX, fromY] = points[index]!;
      return this.face([fromX, fromY, near], [x, y, near], [x, y, far], [fromX, fromY, far]);
    });
    // The side wall is on the far side of the box, so with it at 0 the strips farther away are
    // those at the left, which already come first.
    return this.view.sideX === 0 ? strips : strips.reverse();
  }

  /** The part of a ribbon that ends at a point looks as that says. */
  private drawRibbon(row: number, points: readonly Point[], places: readonly number[]): void {
    const { picture, looks } = this.tools;
    const series = this.plotted.series[row]!;
    const strips = this.strips(points, this.layer(row));
    for (const [at, strip] of strips.entries()) {
      // A strip belongs to the point at its right end, also when the strips are reversed: of four
      // points, the first strip is then the one between the last two, and 3 - 0 finds the last
      // point.
      const index = places[this.view.sideX === 0 ? at + 1 : strips.length - at]!;
      // Only a point with settings of its own is asked for by its index; the others take the look
      // of the series.
      const look = looks.area(series, series.getDptByIdx(index) ? index : null);
      const above = { ...look, pen: null };
      const under = looks.shade(look, ribbonLight);
      // From the left to the right in front, then back: clockwise means that the strip is seen from below.
      picture.path(ChartView.isFront(strip) ? under : above, (path) => path.polygon(strip));
    }
  }

  private drawSlab(row: number, points: readonly Point[], floor: readonly Point[]): void {
    const { picture, looks } = this.tools;
    const { backZ, sideX } = this.view;
    const look = looks.area(this.plotted.series[row]!, null);
    const side = looks.shade(look, sideLight);
    const layer = this.layer(row);
    // The top goes first, then the end and at last the front, so that each covers the edges of
    // what lies behind it.
    for (const strip of this.strips(points, layer)) picture.path(side, (path) => path.polygon(strip));
    // Only the end away from the side wall is drawn, as the other one faces that wall.
    const end = sideX === 0 ? points.length - 1 : 0;
    const [[x, top], [, bottom]] = [points[end]!, floor[end]!];
    const [near, far] = layer;
    picture.path(looks.shade(look, sideLight - full / 10), (path) =>
      path.polygon(this.face([x, bottom, near], [x, top, near], [x, top, far], [x, bottom, far])),
    );
    const front = backZ > 0 ? near : far;
    // Along the top and back along the floor, so that the outline closes without crossing itself.
    const outline = [...points, ...floor.toReversed()].map(([px, py]): Place => [px, py, front]);
    picture.path(look, (path) => path.polygon(this.face(...outline)));
  }
}
