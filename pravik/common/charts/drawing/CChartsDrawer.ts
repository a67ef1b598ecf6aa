/*
 * Lays out a whole chart, records it as a picture and paints that picture on request. chartDrawer
 * makes a new CChartsDrawer when a step is due or the culture has changed; otherwise draw replays
 * the recorded picture. During layout, title and legend cut their share off the common room before
 * the plot is fitted into what is left, so their order matters. The plot then goes one of several
 * ways: round charts, radar, a single chart with depth, charts between axes, or the newer extended
 * kinds. Positions of titles and legend are kept in places, where recalculatePositionText finds
 * them.
 */
import { nVertTThorz, nVertTTvert } from '../../base/codes/binary/presentationBinary.ts';
import { c_oKweValAxUnits, c_oKweChartLegendShowSettings as Place } from '../../base/codes/charts.ts';
import {
  historyitem_type_AreaChart,
  historyitem_type_BarChart,
  historyitem_type_BubbleChart,
  historyitem_type_DoughnutChart,
  historyitem_type_LineChart,
  historyitem_type_OfPieChart,
  historyitem_type_PieChart,
  historyitem_type_RadarChart,
  historyitem_type_ScatterChart,
  historyitem_type_SerAx,
  historyitem_type_StockChart,
  historyitem_type_SurfaceChart,
  historyitem_type_ValAx,
} from '../../base/codes/objectTypes.ts';
import { align_Center, align_Left, align_Right } from '../../base/codes/textFormatting.ts';
import { bDate1904, setDate1904 } from '../../base/globals.ts';
import { translateManager } from '../../base/translateManager.ts';
import { isRealNumber } from '../../format/base/comparison.ts';
import { CXfrm } from '../../format/shape/CXfrm.ts';
import type { CBodyPr } from '../../format/text/CBodyPr.ts';
import { CTextPr } from '../../formatting/text/CTextPr.ts';
import type { CGraphicsBase } from '../../graphics/CGraphicsBase.ts';
import { ExecuteNoHistory } from '../../history/ExecuteNoHistory.ts';
import { currentCulture } from '../../numbers/culture.ts';
import { CRelSizeAnchor } from '../../shapes/objects/userShapeAnchors.ts';
import type { CAxisBase, CCatAx } from '../model/axes.ts';
import type { CChart } from '../model/CChart.ts';
import type { CChartSpace } from '../model/CChartSpace.ts';
import { LAYOUT_MODE_EDGE, LAYOUT_TARGET_INNER, LBL_ALG_L, LBL_ALG_R } from '../model/constants.ts';
import type { CLayout, CTitle } from '../model/texts.ts';
import type { CChartBase, CSurfaceChart } from '../model/typedCharts.ts';
import { TitlePart } from '../selection/ChartPart.ts';
import { AxisLabelMaker } from './axisLabels.ts';
import { ChartAxis, unitsOf } from './ChartAxis.ts';
import { ChartLegend, type LegendBand } from './ChartLegend.ts';
import { ChartLooks } from './ChartLooks.ts';
import { type Box, ChartPicture } from './ChartPicture.ts';
import { ChartPlot } from './ChartPlot.ts';
import { ChartText, ChartTextStyle, formattingOf } from './ChartText.ts';
import { DeepPlot } from './DeepPlot.ts';
import { drawDataLabels } from './dataLabels.ts';
import { drawBarChart } from './drawBarChart.ts';
import { ExtendedChart, extendedBands } from './drawExtendedChart.ts';
import type { DrawingTools } from './drawing.ts';
import { drawAreaChart, drawLineChart } from './drawLineChart.ts';
import { drawOfPieChart } from './drawOfPieChart.ts';
import { drawDoughnutChart, drawPieChart, type PieDepth } from './drawPieChart.ts';
import { drawRadarChart, RadarNet } from './drawRadarChart.ts';
import { drawBubbleChart, drawScatterChart } from './drawScatterChart.ts';
import { drawOverlays } from './overlays.ts';
import { PlottedChart } from './PlottedChart.ts';
import { bandLook, surfaceScale } from './surface.ts';

/**
 * The font size of texts for which neither the chart nor the element names one.
 */
const textSize = 10;
const quarter = Math.PI / 2;
/**
 * The largest turn that counts, in the units of rot; it stands for a quarter of a circle, so a rot
 * of -2,700,000 comes out as -π/4.
 */
const mostTurned = 5_400_000;
/** How the title of an axis is turned: by itself, by the direction of its lines, or along the axis. */
function titleAngle(axis: CAxisBase, body: CBodyPr | null): number {
  // A rot beyond a quarter turn either way counts as none.
  const { rot, vert = nVertTThorz } = body ?? {};
  const isTurned = isRealNumber(rot) && Math.abs(rot) <= mostTurned;
  // A direction of lines gives way to a real turn but not to a rot of 0: a vertical direction with
  // rot 0 still yields a quarter turn.
  if (vert !== nVertTThorz && !(isTurned && rot)) return vert === nVertTTvert ? quarter : -quarter;
  // An explicit 0 is kept here, so the title of an upright axis can lie flat; only without a
  // usable rot does the axis decide.
  if (isTurned) return (rot / mostTurned) * quarter;
  return axis.isHorizontal() ? 0 : -quarter;
}

/** By how much the title of a chart is larger than its other texts. */
export const titleGrowth = 1.2;
/**
 * The font size of a chart title when the chart's own text properties give no size to enlarge.
 */
const titleSize = 18;
/**
 * The widest a chart title or the title of a lying axis may get, as a share of the chart's width;
 * for turned axis titles it is a share of the height of the room.
 */
const widestTitle = 0.8;
/**
 * The same share for an unturned title beside an upright axis, kept small because its width is
 * lost to the plot.
 */
const widestBeside = 0.2;
/** The distance that everything keeps from the edge of the chart, and from each other. */
const margin = 2.5;
/**
 * Millimetres between title, legend and plot; the texts beside axes keep half of it.
 */
const gap = 1.5;
/** The share of the width, or of the height, that a legend leaves to the plot. */
const leastPlot = 0.25;
/** The radius of rounded corners. */
const roundness = 3;

/** Degrees from which a pie is seen whose view names none. */
const usualTilt = 15;
/**
 * The least height of a tilted pie in parts of its width, so that a view from nearly the side does
 * not shrink it to a line.
 */
const flattest = 0.1;
/** The height of a pie, in parts of its radius. */
const pieHeight = 0.24;

/** The charts of a plot area lie over each other in this order, whatever their order in the file. */
const order = [
  historyitem_type_DoughnutChart,
  historyitem_type_PieChart,
  historyitem_type_AreaChart,
  historyitem_type_BarChart,
  historyitem_type_StockChart,
  historyitem_type_LineChart,
  historyitem_type_ScatterChart,
  historyitem_type_RadarChart,
];
/**
 * Kinds that the list doesn't name get the rank after its last one, so they are drawn on top.
 * Charts of equal rank keep their order in the file, as the sort is stable.
 */
const rankForDrawing = (chart: CChartBase): number => {
  const rank = order.indexOf(chart.getObjectType());
  return rank < 0 ? order.length : rank;
};

/**
 * These kinds need no axes. A plot area is drawn as round only if all its charts are among them.
 */
const withoutAxes = [historyitem_type_PieChart, historyitem_type_DoughnutChart, historyitem_type_OfPieChart];

/**
 * Keys for the translation. A unit that is not listed here is written as a factor instead, such as
 * "× 500".
 */
const unitNames: Readonly<Record<number, string>> = {
  [c_oKweValAxUnits.HUNDREDS]: 'Hundreds',
  [c_oKweValAxUnits.THOUSANDS]: 'Thousands',
  [c_oKweValAxUnits.MILLIONS]: 'Millions',
  [c_oKweValAxUnits.BILLIONS]: 'Billions',
  [c_oKweValAxUnits.TRILLIONS]: 'Trillions',
};

/** The title of an axis, or without one what its numbers are counted in. */
interface BesideAxis {
  readonly axis: CAxisBase;
  /**
   * Null marks the text as units of the axis: it is then drawn at its place directly, without a
   * layout of its own or an entry in places.
   */
  readonly title: CTitle | null;
  /**
   * Already fitted and turned, so its box gives the space that it really takes.
   */
  readonly text: ChartText;
}

/** Lays a chart out, and keeps the picture of it until something changes. */
export class CChartsDrawer {
  private readonly space: CChartSpace;
  readonly picture = new ChartPicture();
  private readonly looks: ChartLooks;
  private readonly style: ChartTextStyle;
  private readonly charts: readonly PlottedChart[];
  /** Where the texts, the legend and the plot stand, in millimetres of the chart. */
  readonly places = new Map<object, Box>();
  /** What is left for the plot while titles and legend take their places. */
  private room: { left: number; top: number; right: number; bottom: number };

  /** The culture in which its numbers are written. */
  readonly culture = currentCulture();

  /**
   * Starts with the whole chart less its margin as room: a chart of 100 by 60 gives 2.5 to 97.5
   * across and 2.5 to 57.5 down. A drawer serves for one layout, since the room only shrinks from
   * here on and is not reset.
   */
  constructor(space: CChartSpace) {
    this.space = space;
    this.looks = new ChartLooks(space);
    const { extX, extY, chart } = space;
    const usual = new CTextPr();
    usual.RFonts.SetFontStyle(2);
    usual.FontSize = textSize;
    usual.Unifill = this.looks.textFill;
    this.style = new ChartTextStyle(space, usual, formattingOf(space.txPr));
    this.charts = (chart?.plotArea?.charts ?? []).map((one) => new PlottedChart(one, chart?.dispBlanksAs));
    this.room = { left: margin, top: margin, right: extX - margin, bottom: extY - margin };
  }

  /** Lays everything out anew. */
  recalculate(): void {
    // Title and legend are measured and take their room first, but are painted after the plot, so
    // that one which overlays the plot is not hidden by it.
    const { picture, looks, space } = this;
    const { extX, extY } = space;
    const area = looks.chartArea();
    // What people are shown of the chart, as of other drawings.
    Object.assign(space, area);
    // Half of a side is the limit, as larger corners would run into each other: a chart 4 mm high
    // gets a radius of 2.
    const radius = space.roundedCorners ? Math.min(roundness, extX / 2, extY / 2) : 0;
    picture.path(area, (path) => (radius ? path.rounded(0, 0, extX, extY, radius) : path.rectangle(0, 0, extX, extY)));
    // Remembers where the content begins, so that the frame painted before it is left out of the
    // clipping at the end.
    const start = picture.length;
    const title = this.putTitle();
    const legend = this.putLegend();
    if (this.charts.length) this.drawPlot();
    else this.drawExtended();
    // A title exists only where the space has a chart, hence the assertion.
    if (title) this.drawTitle(space.chart!, ...title);
    legend?.draw();
    this.putUserShapes();
    // Texts of a small chart reach out of it: they are seen as far as its frame.
    if (picture.hasTextOutside(extX, extY)) picture.clip({ x: 0, y: 0, w: extX, h: extY }, start);
  }

  /**
   * Replays the picture under the transform of the chart, then the drawings on top of it. Those
   * paint themselves, so they are told the chart's present offset before each drawing.
   */
  draw(graphics: CGraphicsBase): void {
    const { transform, userShapes } = this.space;
    this.picture.draw(graphics, transform);
    for (const { object } of userShapes) {
      object?.updatePosition(transform.tx, transform.ty);
      object?.draw(graphics);
    }
  }

  /** Gives the drawings on the chart their places in it. */
  private putUserShapes(): void {
    const { space } = this;
    const { extX, extY } = space;
    for (const shape of space.userShapes) {
      const { object, fromX, fromY, toX, toY } = shape;
      // A drawing without properties, or without a starting corner, can't be placed and keeps what
      // it had.
      if (!object?.spPr || !isRealNumber(fromX) || !isRealNumber(fromY)) continue;
      object.parent = space;
      // A relative anchor gives the far corner in parts of the chart, the other kind gives the
      // size itself. With fromX 0.25 and toX 0.75 on a chart 100 wide, the relative one starts at
      // 25 and is 50 wide.
      const isRelative = shape instanceof CRelSizeAnchor;
      const xfrm = object.spPr.xfrm ?? new CXfrm();
      if (!object.spPr.xfrm) object.spPr.setXfrm(xfrm);
      xfrm.setOffX(fromX * extX);
      xfrm.setOffY(fromY * extY);
      // A missing far corner counts as 1, so the drawing reaches to the edge of the chart.
      xfrm.setExtX(isRelative ? ((toX ?? 1) - fromX) * extX : toX);
      xfrm.setExtY(isRelative ? ((toY ?? 1) - fromY) * extY : toY);
      // Must follow the new offsets and extents, which the drawing works from.
      object.recalculate();
    }
  }

  /** Where the left upper corner of a text or of the legend stands. */
  recalculatePositionText(element: object): { x: number | null; y: number | null } {
    // Both are null for an element that got no place, such as a legend left out for want of space.
    const { x = null, y = null } = this.places.get(element) ?? {};
    return { x, y };
  }

  /** The box between the axes. */
  calculateSizePlotArea(): { w: number; h: number; startX: number; startY: number } {
    // Reads what drawBetweenAxes stored in the plot area; without a plot area all four are 0.
    const { extX, extY, x, y } = this.space.chart?.plotArea ?? { extX: 0, extY: 0, x: 0, y: 0 };
    return { w: extX, h: extY, startX: x, startY: y };
  }

  // Titles

  private titleText(title: CTitle, growth: number): ChartText {
    // Builds the look of a title from the chart's style, a bold base and the title's own
    // formatting. A growth above 1 also sets a size: a chart with texts of 10 gets a title of 12,
    // one without a size gets titleSize. Axis titles pass 1 and keep the size of the style.
    const own = new CTextPr();
    own.Bold = true;
    const size = formattingOf(this.space.txPr)?.FontSize;
    if (growth > 1) own.FontSize = size ? size * growth : titleSize;
    return new ChartText(
      this.style.with(own, formattingOf(title.txPr)),
      title.tx?.rich ?? title.getDefaultTextForTxBody(),
    );
  }

  /**
   * Measures the title and puts it in place without painting it. The pair is handed back so that
   * recalculate can draw it once the plot is there.
   */
  private putTitle(): [CTitle, ChartText] | null {
    const { chart, extX, extY } = this.space;
    const title = chart?.title;
    if (!title) return null;
    const text = this.titleText(title, titleGrowth).fit(widestTitle * extX);
    const { layout } = title;
    // The centred position is the usual one, which calculatePosByLayout gets together with the
    // place set by hand.
    const x = this.space.calculatePosByLayout((extX - text.w) / 2, layout?.xMode, layout?.x, text.w, extX);
    const y = this.space.calculatePosByLayout(this.room.top, layout?.yMode, layout?.y, text.h, extY);
    text.centre(x + text.w / 2, y + text.h / 2);
    // The room moves down by the height at the usual place, even if the title was moved by hand.
    // It stops at half the chart: on one 60 high, a title of 5 moves the top from 2.5 to 9, while
    // one of 40 moves it to 30, not 44.
    if (!title.overlay) this.room.top = Math.max(this.room.top, Math.min(extY / 2, this.room.top + text.h + gap));
    return [title, text];
  }

  private drawTitle(owner: CChart | CAxisBase, title: CTitle, text: ChartText): void {
    const { x, y, w, h } = text.box;
    // Kept for titles of charts and of axes alike, with the title itself as the key.
    this.places.set(title, text.box);
    this.picture.of(new TitlePart(owner), () => {
      this.picture.path(this.looks.box(title.spPr), (path) => path.rectangle(x, y, w, h));
      this.picture.text(text);
    });
  }

  // Legend

  /** The ranges of values that a surface shows by their colours. */
  private surfaceBands(): LegendBand[] {
    // Lays out a separate axis of values only to learn its marks; the axis that the plot uses is
    // not touched.
    const plotted = this.charts.find(({ chart }) => chart.getObjectType() === historyitem_type_SurfaceChart);
    const axis = plotted?.chart.axId.find((one) => one.getObjectType() === historyitem_type_ValAx);
    // An empty list when there is no surface or no axis of values to read the bands from.
    if (!plotted || !axis) return [];
    const values = new ChartAxis(axis, [plotted]);
    values.lay(0, surfaceScale);
    const { marks } = values;
    // Each band lies between two neighbouring marks, so there is one less than marks: 0, 20 and 40
    // give "0-20" and "20-40". As the first mark is cut off, the index band points at the lower
    // mark in the full list.
    return marks.slice(1).map(({ text }, band) => ({
      name: `${marks[band]!.text}-${text}`,
      look: bandLook(this.looks, plotted.chart as CSurfaceChart, band, marks.length - 1),
    }));
  }

  /**
   * Arranges the legend, finds its usual place by its position and takes that side from the room.
   * Runs after putTitle, whose height is then already gone from the room.
   */
  private putLegend(): ChartLegend | null {
    const { room, space } = this;
    const { chart, extX, extY } = space;
    if (!chart?.legend) return null;
    const { layout, legendPos, overlay, txPr } = chart.legend;
    const style = this.style.with(formattingOf(txPr)).aligned(align_Left);
    const tools = { picture: this.picture, looks: this.looks };
    const newer = chart.plotArea?.plotAreaRegion?.series;
    const bands = newer ? extendedBands(tools, newer) : this.surfaceBands();
    const legend = new ChartLegend(space, chart.legend, this.charts, style, tools, bands);
    const [left, top] = [room.left, room.top];
    const [width, height] = [room.right - left, room.bottom - top];
    // A width alone is enough for a size set by hand; a missing height then counts as the full
    // height of the chart.
    const own = isRealNumber(layout?.w) ? { w: layout.w * extX, h: (layout.h ?? 1) * extY } : null;
    if (own) legend.arrange(own, own.h > own.w || legend.isBeside, extY - 2 * margin, own.w);
    else legend.arrange({ w: width, h: height });
    const { w, h } = legend.box;
    // Of a chart as small as a stamp people want to see the plot, not the first letters of names.
    const isCrowded = legend.isBeside ? width - w < leastPlot * extX : height - h < leastPlot * extY;
    // Leaves before the room is changed, so the plot gets all of it. On a chart 100 wide, a legend
    // beside the plot must leave 25. One with its own size, or one that overlays the plot, stays
    // regardless.
    if (isCrowded && !own && !overlay) return null;
    // Starts in the middle of the room both ways; the cases below then move one coordinate to an
    // edge, or both for the corner.
    let [x, y] = [left + (width - w) / 2, top + (height - h) / 2];
    switch (legendPos) {
      case Place.left:
      case Place.leftOverlay:
        x = left;
        break;
      case Place.top:
        y = top;
        break;
      case Place.bottom:
        y = room.bottom - h;
        break;
      case Place.topRight:
        [x, y] = [room.right - w, top];
        break;
      default:
        x = room.right - w;
    }
    // The room shrinks by the usual place, since a place set by hand is applied only afterwards. A
    // legend 20 wide at the right edge of 97.5 starts at 77.5 and leaves the plot a right edge of
    // 76.
    if (!overlay) {
      if (legendPos === Place.left) room.left = x + w + gap;
      else if (legendPos === Place.top) room.top = y + h + gap;
      else if (legendPos === Place.bottom) room.bottom = y - gap;
      else room.right = x - gap;
    }
    legend.put(
      this.space.calculatePosByLayout(x, layout?.xMode, layout?.x, w, extX),
      this.space.calculatePosByLayout(y, layout?.yMode, layout?.y, h, extY),
    );
    // Read after put, so that the box has its final position.
    this.places.set(chart.legend, legend.box);
    return legend;
  }

  // Plot

  /** Where the plot was put by hand, and whether that is the box between the axes alone. */
  private ownPlace(layout: CLayout | null | undefined): { box: Box; isInner: boolean } | null {
    const { extX, extY } = this.space;
    // All four numbers are needed; a place given in part is ignored and the plot is laid out by
    // itself.
    if (!layout || ![layout.x, layout.y, layout.w, layout.h].every(isRealNumber)) return null;
    const [x, y] = [layout.x! * extX, layout.y! * extY];
    // In edge mode the number names the far edge, not the size. On a chart 100 wide, x 0.1 and w
    // 0.9 give a width of 80 in edge mode and of 90 otherwise.
    const w = layout.wMode === LAYOUT_MODE_EDGE ? layout.w! * extX - x : layout.w! * extX;
    const h = layout.hMode === LAYOUT_MODE_EDGE ? layout.h! * extY - y : layout.h! * extY;
    // A box without width or height, as when the far edge lies before the near one, counts as no
    // place at all.
    return w > 0 && h > 0 ? { box: { x, y, w, h }, isInner: layout.layoutTarget === LAYOUT_TARGET_INNER } : null;
  }

  private drawPlot(): void {
    const { charts, looks, picture, space } = this;
    const { left, top, right, bottom } = this.room;
    const own = this.ownPlace(space.chart?.plotArea?.layout);
    // At least 1 mm each way, as titles and legend may have used up the room of a small chart.
    const place = own?.box ?? { x: left, y: top, w: Math.max(1, right - left), h: Math.max(1, bottom - top) };
    const isRound = charts.every(({ chart }) => withoutAxes.includes(chart.getObjectType()));
    // Starts with no spots; the drawing of the charts fills the list, and the data labels are
    // drawn from it at the end.
    const tools: DrawingTools = { picture, looks, box: place, isPlaced: own !== null, spots: [] };
    const sorted = charts.toSorted((one, other) => rankForDrawing(one.chart) - rankForDrawing(other.chart));
    // The order of these tests matters: drawDeep comes after the round and radar kinds, and
    // answers false for charts that then go between flat axes.
    if (isRound) this.drawRound(tools, sorted);
    else if (sorted.some(({ chart }) => chart.getObjectType() === historyitem_type_RadarChart))
      this.drawRadar(tools, sorted, own?.isInner ?? false);
    else if (!this.drawDeep(tools, sorted)) this.drawBetweenAxes(tools, sorted, own?.isInner ?? false);
    // Comes last, so that the labels lie over all charts and not just over their own.
    drawDataLabels(tools, this.style, space, this.places);
  }

  private drawExtended(): void {
    const { looks, picture, space } = this;
    const area = space.chart?.plotArea;
    // A chart with neither the usual kinds nor a region of the newer ones has no plot; its title
    // and legend are still drawn.
    if (!area?.plotAreaRegion) return;
    const { left, top, right, bottom } = this.room;
    const box = { x: left, y: top, w: Math.max(1, right - left), h: Math.max(1, bottom - top) };
    // Passed on as a function because the newer charts pick their axes themselves; for none they
    // get the style of the chart.
    const styleOf = (axis: CAxisBase | null): ChartTextStyle => (axis ? this.axisStyle(axis) : this.style);
    new ExtendedChart(
      { picture, looks, box, isPlaced: false, spots: [] },
      area.plotAreaRegion.series,
      area.axId,
      styleOf,
      (plot, axes) => this.fitPlot(plot, axes, box, false),
    ).draw();
  }

  private drawRound(tools: DrawingTools, charts: readonly PlottedChart[]): void {
    const { picture, looks } = tools;
    const { x, y, w, h } = tools.box;
    picture.path(looks.plotArea(true), (path) => path.rectangle(x, y, w, h));
    for (const plotted of charts) {
      if (plotted.chart.getObjectType() === historyitem_type_DoughnutChart) drawDoughnutChart(tools, plotted);
      else if (plotted.chart.getObjectType() === historyitem_type_OfPieChart) drawOfPieChart(tools, plotted);
      else drawPieChart(tools, plotted, this.pieDepth());
    }
  }

  /** A pie with depth is seen at an angle from above. */
  private pieDepth(): PieDepth | undefined {
    const { chart } = this.space;
    if (!chart?.plotArea?.is3dChart()) return undefined;
    const { rotX, rotY } = chart.getView3d()!;
    // A tilt of 0 also counts as not named, so it becomes 15 degrees.
    const angle = ((rotX || usualTilt) / 180) * Math.PI;
    // At 15 degrees the tilt is about 0.26 and the edge about 0.23 of the radius. At 5 degrees the
    // sine of 0.087 is raised to 0.1; at 90 the pie is a full circle and its edge vanishes.
    return { tilt: Math.max(flattest, Math.sin(angle)), edge: pieHeight * Math.cos(angle), turn: rotY ?? 0 };
  }

  private axisStyle(axis: CAxisBase): ChartTextStyle {
    // Read from axes of all kinds; where there is no such setting the value matches neither side
    // and the labels are centred.
    const { lblAlgn } = axis as CCatAx;
    const align = lblAlgn === LBL_ALG_L ? align_Left : lblAlgn === LBL_ALG_R ? align_Right : align_Center;
    return this.style.with(formattingOf(axis.txPr)).aligned(align);
  }

  /**
   * Maps axes of the model to the ones laid out. Several keys may share one ChartAxis, so callers
   * that go through the values put them in a Set first. Axes of series are left out, as drawDeep
   * looks them up itself.
   */
  private axesOf(charts: readonly PlottedChart[]): Map<CAxisBase, ChartAxis> {
    const all = this.space.chart!.plotArea!.axId.filter((axis) => axis.getObjectType() !== historyitem_type_SerAx);
    // The charts of a deleted axis of values stand at another one that runs like it.
    const _searchChangedAxis = (axis: CAxisBase): CAxisBase => {
      if (!axis.bDelete || axis.getObjectType() !== historyitem_type_ValAx) return axis;
      const isLike = (other: CAxisBase): boolean =>
        other !== axis &&
        other.getObjectType() === historyitem_type_ValAx &&
        other.isHorizontal() === axis.isHorizontal();
      return all.find(isLike) ?? axis;
    };
    const axes = new Map<CAxisBase, ChartAxis>();
    // First the axes that stand for themselves, each with all charts that end up there. If a line
    // chart uses a deleted axis whose place another one takes, that other axis is laid out for the
    // line as well as for its own charts.
    for (const axis of all) {
      const target = _searchChangedAxis(axis);
      if (target !== axis) continue;
      const own = charts.filter(({ chart }) => chart.axId.some((one) => _searchChangedAxis(one) === axis));
      // An axis that no chart uses gets no entry and is not drawn.
      if (own.length) axes.set(axis, new ChartAxis(axis, own));
    }
    // Only now can the replaced axes point to their substitutes, which the first round had to
    // make. Without this drawChart would find no axis for their charts.
    for (const axis of all) {
      const stand = axes.get(_searchChangedAxis(axis));
      if (stand && !axes.has(axis)) axes.set(axis, stand);
    }
    return axes;
  }

  /** Draws a chart with depth; false when it has none, or no axes to stand between. */
  private drawDeep(tools: DrawingTools, [plotted, ...others]: readonly PlottedChart[]): boolean {
    const chart = this.space.chart!;
    // Depth is drawn for a single chart only; several in one plot area go between flat axes.
    if (!plotted || others.length || !chart.plotArea!.is3dChart()) return false;
    const axes = [...new Set(this.axesOf([plotted]).values())];
    const labelled = (isHorizontal: boolean): [ChartAxis, AxisLabelMaker] | null => {
      const axis = axes.find((one) => one.isHorizontal === isHorizontal);
      return axis ? [axis, new AxisLabelMaker(axis, this.axisStyle(axis.axis))] : null;
    };
    const [across, upright] = [labelled(true), labelled(false)];
    // Nothing has been painted up to here, so the caller can still draw the chart the flat way.
    if (!across || !upright) return false;
    const seriesAxis = plotted.chart.axId.find((axis) => axis.getObjectType() === historyitem_type_SerAx) ?? null;
    const style = seriesAxis ? this.axisStyle(seriesAxis) : this.style;
    const plotIn = (box: Box): DeepPlot =>
      new DeepPlot({ ...tools, box }, chart, plotted, across, upright, seriesAxis, style);
    // This first plot in the full box is needed to learn on which side the upright axis stands; it
    // is replaced below once the texts have taken their space.
    let plot = plotIn(tools.box);
    // What stands beside the upright axis takes its width first: the others lie under the rest.
    const texts = this.textsBeside([upright[0], across[0]]);
    const { y } = tools.box;
    let { x, w, h } = tools.box;
    const isLeft = plot.outwards < 0;
    // From the edge inwards: below the box, and at the side of the upright axis.
    for (const { axis, title, text } of texts) {
      const { box } = text;
      const isLying = axis.isHorizontal();
      if (isLying) text.moveTo(x + (w - box.w) / 2, y + h - box.h);
      else text.moveTo(isLeft ? x : x + w - box.w, y + (h - box.h) / 2);
      // An overlaid title gets its position but takes nothing from the box.
      if (title?.overlay) continue;
      // Takes the text and half a gap off the box. An upright title 5 wide at the left turns x 0
      // and width 100 into 5.75 and 94.25, so texts that follow are centred on what remains.
      if (isLying) h -= box.h + gap / 2;
      else {
        w -= box.w + gap / 2;
        if (isLeft) x += box.w + gap / 2;
      }
    }
    if (texts.length) plot = plotIn({ x, y, w, h });
    // Walls first, then the data, then the axes, each over the one before.
    plot.drawWalls();
    plot.draw();
    plot.drawAxes();
    for (const { axis, title, text } of texts)
      if (title) this.drawTitleAt(axis, title, text, text.box.x, text.box.y);
      else tools.picture.text(text);
    return true;
  }

  /** What stands beside the labels of axes: their titles, and what their numbers are counted in. */
  private textsBeside(axes: readonly ChartAxis[]): BesideAxis[] {
    return axes.flatMap(({ axis }): BesideAxis[] => {
      if (axis.bDelete) return [];
      const units = this.unitsText(axis);
      // Units come before the title: fitPlot relies on this, as it draws them next to the labels
      // and moves the title out by their size.
      return [
        ...(units ? [{ axis, title: null, text: units }] : []),
        ...(axis.title ? [{ axis, title: axis.title, text: this.axisTitle(axis, axis.title) }] : []),
      ];
    });
  }

  private drawBetweenAxes(tools: DrawingTools, charts: readonly PlottedChart[], isInner: boolean): void {
    const { picture, looks } = tools;
    const axes = this.axesOf(charts);
    const seen = [...new Set(axes.values())];
    const plot = new ChartPlot(seen.map((axis) => [axis, new AxisLabelMaker(axis, this.axisStyle(axis.axis))]));
    // Settles the box of the plot, so it must run before that box is read; the function it gives
    // back is called only when all else is drawn.
    const drawTexts = this.fitPlot(plot, seen, tools.box, isInner);
    const { box } = plot;
    // Stores the final box in the model, where calculateSizePlotArea and others can read it.
    Object.assign(this.space.chart!.plotArea!, { x: box.x, y: box.y, extX: box.w, extY: box.h });
    // Only the box is new. The list of spots stays the same one, so drawPlot can label the points
    // that are found here.
    const inner: DrawingTools = { ...tools, box };
    picture.path(looks.plotArea(false), (path) => path.rectangle(box.x, box.y, box.w, box.h));
    // The grid goes under the charts and the axes over them, so that bars don't cover the axis
    // line.
    plot.drawGrid(picture, looks);
    for (const plotted of charts) this.drawChart(inner, plotted, axes);
    plot.drawAxes(picture, looks);
    plot.keepPoints();
    drawTexts();
  }

  /** Lets a plot and what stands beside its axes share a room. Answers how to draw the latter. */
  private fitPlot(plot: ChartPlot, axes: readonly ChartAxis[], room: Box, isInner: boolean): () => void {
    const texts = this.textsBeside(axes);
    // The first fit takes the whole room. If there are texts, a second one follows with their
    // space removed, unless the box between the axes was set by hand: that one must stay exactly
    // as given.
    plot.fit(room, isInner);
    if (texts.length && !isInner) {
      const { x, y, w, h } = room;
      const taken = { left: 0, top: 0, right: 0, bottom: 0 };
      for (const { axis, title, text } of texts) {
        if (title?.overlay) continue;
        const side = plot.sideOf(axis);
        // A positive side means below for a lying axis and to the right for an upright one.
        const edge = axis.isHorizontal() ? (side > 0 ? 'bottom' : 'top') : side > 0 ? 'right' : 'left';
        // Adds up what stands at the same edge: units 4 high and a title 5 high below the plot
        // take 4.75 + 5.75 = 10.5.
        taken[edge] += (axis.isHorizontal() ? text.box.h : text.box.w) + gap / 2;
      }
      const { left, top, right, bottom } = taken;
      plot.fit({ x: x + left, y: y + top, w: w - left - right, h: h - top - bottom }, false);
    }
    return () => {
      // How far the units of an axis already reach out, so that its title is put beyond them.
      const taken = new Map<CAxisBase, number>();
      for (const { axis, title, text } of texts) {
        const before = taken.get(axis) ?? 0;
        if (title) this.drawAxisTitle(plot, axis, title, text, before);
        else {
          // Measured from the outer end of the labels, not from the axis line.
          const away = plot.reach(axis.isHorizontal(), plot.sideOf(axis)) + gap / 2;
          this.picture.text(text.moveTo(...this.besideAxis(plot, axis, text, away, true)));
          taken.set(axis, (axis.isHorizontal() ? text.box.h : text.box.w) + gap / 2);
        }
      }
    };
  }

  /** What the numbers of an axis are counted in, where it says that. */
  private unitsText(axis: CAxisBase): ChartText | null {
    const { unit, size, label } = unitsOf(axis);
    // Nothing to say when the numbers are shown unscaled or the axis has no label for its units.
    if (!label || size === 1) return null;
    const name = unitNames[unit];
    const usual = name ? translateManager.getValue(name) : `× ${size}`;
    const own = new CTextPr();
    own.Bold = true;
    const text = new ChartText(
      this.axisStyle(axis).with(own, formattingOf(label.txPr)),
      label.tx?.rich ?? (label.tx?.txData?.v || usual),
    );
    return text.centre(0, 0, axis.isHorizontal() ? 0 : -Math.PI / 2);
  }

  /** Where a text beside an axis begins: at the middle of the axis, or at its end. */
  private besideAxis(
    plot: ChartPlot,
    axis: CAxisBase,
    { box: size }: ChartText,
    away: number,
    isAtEnd = false,
  ): [x: number, y: number] {
    // Gives the left upper corner for a text that is already turned, at the distance away from the
    // plot.
    const { x, y, w, h } = plot.box;
    const side = plot.sideOf(axis);
    // Dividing by 1 puts the text at the right end, by 2 in the middle: for a plot from 20 that is
    // 100 wide, a text of 30 starts at 90 or at 55.
    if (axis.isHorizontal()) return [x + (w - size.w) / (isAtEnd ? 1 : 2), side > 0 ? y + h + away : y - away - size.h];
    // A title that is longer than its axis would lie over slanted names, which reach out of the plot.
    const left = size.h > h ? this.room.left : x - away - size.w;
    // The end of an upright axis is its top, so there the text begins level with the plot.
    return [side > 0 ? x + w + away : left, isAtEnd ? y : y + (h - size.h) / 2];
  }

  private axisTitle(axis: CAxisBase, title: CTitle): ChartText {
    const { extX } = this.space;
    // The body of the title's own text decides before the general text properties do.
    const angle = titleAngle(axis, title.tx?.rich?.bodyPr ?? title.txPr?.bodyPr ?? null);
    const text = this.titleText(title, 1);
    const { bottom, top } = this.room;
    // What lies beside an upright axis takes its width from the plot.
    const across = (axis.isHorizontal() ? widestTitle : widestBeside) * extX;
    // On a chart 100 wide, a flat title may take 80 under a lying axis but 20 beside an upright
    // one. A turned title is limited by the height of the room, so title and legend must have
    // taken theirs before.
    return text.fit(angle === 0 ? across : widestTitle * (bottom - top)).centre(0, 0, angle);
  }

  private drawAxisTitle(plot: ChartPlot, axis: CAxisBase, title: CTitle, text: ChartText, before: number): void {
    const away = plot.reach(axis.isHorizontal(), plot.sideOf(axis)) + gap / 2 + before;
    this.drawTitleAt(axis, title, text, ...this.besideAxis(plot, axis, text, away));
  }

  /** A title stands at its own place, or where people have put it. */
  private drawTitleAt(axis: CAxisBase, title: CTitle, text: ChartText, left: number, top: number): void {
    const { extX, extY } = this.space;
    const { layout } = title;
    const { w, h } = text.box;
    const { room } = this;
    // If the text is larger than its range, the lower bound wins, so its beginning stays in view.
    const within = (from: number, least: number, most: number): number => Math.max(least, Math.min(from, most));
    const ownX = within(left, 0, extX - w);
    // Beside an upright axis the title keeps to the room, clear of the chart title and of a legend
    // below; under a lying axis the edge of the chart is the limit.
    const ownY = axis.isHorizontal() ? within(top, 0, extY - h) : within(top, room.top, room.bottom - h);
    const px = this.space.calculatePosByLayout(ownX, layout?.xMode, layout?.x, w, extX);
    const py = this.space.calculatePosByLayout(ownY, layout?.yMode, layout?.y, h, extY);
    this.drawTitle(axis, title, text.moveTo(px, py));
  }

  private drawChart(tools: DrawingTools, plotted: PlottedChart, axes: ReadonlyMap<CAxisBase, ChartAxis>): void {
    const { chart } = plotted;
    // Axes without a ChartAxis, such as those of series, simply drop out.
    const own = chart.axId.flatMap((axis) => axes.get(axis) ?? []);
    const across = own.find(({ isHorizontal }) => isHorizontal);
    const upright = own.find(({ isHorizontal }) => !isHorizontal);
    // A chart that lacks one of the two directions can't be placed and is skipped, while the
    // others are still drawn.
    if (!across || !upright) return;
    // Lying bars have their values across and their categories upright. If both axes hold values,
    // the one across counts as the categories.
    const [categories, values] = across.isValues && !upright.isValues ? [upright, across] : [across, upright];
    // The spots of earlier charts are in the same list; from this count on they are this chart's
    // own, which is what its overlays need.
    const before = tools.spots.length;
    switch (chart.getObjectType()) {
      case historyitem_type_BarChart:
        // Bars are clipped to the plot, as one may reach beyond the limits of its axis.
        tools.picture.within(tools.box, () => drawBarChart(tools, plotted, categories, values));
        break;
      case historyitem_type_AreaChart:
        drawAreaChart(tools, plotted, categories, values);
        break;
      // Both axes may hold values here, so they are passed by direction and not by role.
      case historyitem_type_ScatterChart:
        drawScatterChart(tools, plotted, across, upright);
        break;
      case historyitem_type_BubbleChart:
        drawBubbleChart(tools, plotted, across, upright);
        break;
      default:
        drawLineChart(tools, plotted, categories, values);
    }
    drawOverlays(tools, tools.spots.slice(before), { across, upright }, this.style);
  }

  private drawRadar(tools: DrawingTools, charts: readonly PlottedChart[], isInner: boolean): void {
    const axes = [...new Set(this.axesOf(charts).values())];
    const categories = axes.find(({ isValues }) => !isValues);
    const values = axes.find(({ isValues }) => isValues);
    // A net needs both names and numbers; without either nothing is drawn.
    if (!categories || !values) return;
    const [names, numbers] = [this.axisStyle(categories.axis), this.axisStyle(values.axis)];
    const net = new RadarNet(tools, categories, values, names, isInner, numbers);
    // One net serves all charts, so that they share a centre and a scale; its texts come last and
    // are not covered.
    net.drawGrid(tools);
    for (const plotted of charts) drawRadarChart(tools, plotted, net);
    net.drawTexts(tools);
  }
}

/** Draws all charts: each keeps its own layout until a step of it is due, or its numbers are written otherwise. */
export const chartDrawer = {
  recalculate(space: CChartSpace): void {
    const { recalcInfo } = space;
    // The culture matters as well as the due steps, because the written numbers are part of the
    // recorded picture.
    if (space.chartObj?.culture === currentCulture() && !recalcInfo.isDue) return;
    // On sheets days are counted as in the workbook; elsewhere each chart says how.
    const is1904 = bDate1904;
    // The setting is global, so it is changed only for this layout and put back in finally, even
    // if the layout throws. Otherwise other dates would be counted from the wrong start.
    if (!space.isWorkbookChart()) setDate1904(space.date1904 === true);
    try {
      ExecuteNoHistory(
        () => {
          // A new drawer each time: a second layout in the old one would start with a room that is
          // already reduced and add to a picture that is already filled.
          space.chartObj = new CChartsDrawer(space);
          space.chartObj.recalculate();
        },
        undefined,
        [],
      );
    } finally {
      setDate1904(is1904);
    }
    // Reached only when the layout succeeded; after an error the steps stay due.
    recalcInfo.done();
  },
  draw(space: CChartSpace, graphics: CGraphicsBase): void {
    // Brings the layout up to date first, which costs little when nothing is due, so callers need
    // not do so themselves.
    chartDrawer.recalculate(space);
    space.chartObj?.draw(graphics);
  },
};
