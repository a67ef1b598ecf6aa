/*
 * Lays out and draws radar charts. The constructor of RadarNet tries layouts until names and
 * numbers leave each other room, or no further one is left, and so settles the radius, the names,
 * the lift and the value axis, on which its other methods rely. The value axis is laid from the
 * middle straight upwards, so a distance along it is a radius, which is then turned to the angle
 * of a category. drawRadarChart asks the net for points and joins them to an area, or to a line
 * with markers.
 */
import { c_oKweChartDataLabelsPos as Position } from '../../base/codes/charts.ts';
import { RADAR_STYLE_FILLED } from '../model/constants.ts';
import type { CRadarChart } from '../model/typedCharts.ts';
import { AxisPart, GridPart } from '../selection/ChartPart.ts';
import type { ChartAxis } from './ChartAxis.ts';
import { areOverEachOther } from './ChartPicture.ts';
import { ChartText, type ChartTextStyle } from './ChartText.ts';
import { besidePoint, type DrawingTools, type Point } from './drawing.ts';
import { drawSeriesLine, unbroken } from './lines.ts';
import { drawMarkers } from './markers.ts';
import type { PlottedChart } from './PlottedChart.ts';

/**
 * Room between the rim and the names, and between the numbers and the upright spoke.
 */
const gap = 1.2;

/** The net of a radar chart: its values run from the middle outwards, its categories around it. */
export class RadarNet {
  readonly x: number;
  readonly y: number;
  radius = 1;
  /** None for categories whose names have no room. */
  private names: readonly (ChartText | null)[] = [];
  /** How much higher the first name stands, above the number of the outermost ring. */
  private lift = 0;
  private numbers: readonly ChartText[] = [];
  private readonly count: number;
  private readonly values: ChartAxis;

  constructor(
    { box }: Pick<DrawingTools, 'box'>,
    private readonly categories: ChartAxis,
    values: ChartAxis,
    style: ChartTextStyle,
    isInner: boolean,
    numberStyle: ChartTextStyle,
  ) {
    categories.lay(0, 1);
    this.values = values;
    this.count = categories.count;
    this.x = box.x + box.w / 2;
    this.y = box.y + box.h / 2;
    const all = categories.isLabelled ? categories.marks.map(({ text }) => new ChartText(style, text)) : [];
    const widest = box.w / 4;
    // May run several times. Names set the radius, the radius sets the value axis, and the marks
    // of that set the numbers, so the order of the steps counts.
    const layOut = (names: readonly (ChartText | null)[]): void => {
      this.names = names;
      const across = isInner ? 0 : Math.max(0, ...names.map((name) => name?.w ?? 0));
      const height = isInner ? 0 : Math.max(0, ...names.map((name) => name?.h ?? 0));
      // Names 20 wide and 4 high in a box of 120 by 80 leave min(60 - 21.2, 40 - 5.2) = 34.8. The
      // lower limit of 1 matters, as putName divides by the radius.
      this.radius = Math.max(1, Math.min(box.w / 2 - across - gap, box.h / 2 - height - gap - this.lift));
      // As many rings as an axis of the height of the plot has marks, but numbers beside them need room.
      values.lay(this.y, this.y - this.radius, values.isLabelled ? this.radius : box.h);
      this.numbers = (values.isLabelled ? values.marks : []).map(({ value, text }) => {
        const number = new ChartText(numberStyle, text);
        return number.centre(this.x - gap - number.w / 2, values.place(value));
      });
    };
    layOut(all.map((name) => name.fit(widest)));
    if (!this.areCrowded()) return;
    // A number at the top ring reaches half its height above the rim; what goes beyond the gap
    // lifts the first name. A number 4 high gives 2 - 1.2 = 0.8.
    if (!isInner) this.lift = Math.max(0, (this.numbers[0]?.h ?? 0) / 2 - gap);
    layOut(this.names);
    if (!this.areCrowded()) return;
    // Where names would cover each other, they have one line each, and some are left out.
    const short = all.map((name) => name.within(widest));
    // A skip of 2 keeps names 0, 2, 4 and so on. The last round keeps the first name alone, and
    // that layout stands whatever its room.
    for (let skip = 1; skip <= all.length; skip++) {
      layOut(short.map((name, index) => (index % skip ? null : name)));
      if (!this.areCrowded()) return;
    }
  }

  /** Whether names have no room beside each other. */
  private areCrowded(): boolean {
    const boxes = this.names.flatMap((name, index) => (name ? this.putName(name, index).box : []));
    // Names come first, so that each is compared with the later names and with the numbers, but
    // numbers are not compared among themselves.
    const all = [...boxes, ...this.numbers.map(({ box }) => box)];
    return boxes.some((one, at) => all.slice(at + 1).some((other) => areOverEachOther(one, other)));
  }

  private putName(name: ChartText, index: number): ChartText {
    const [x, y] = this.around(index, this.radius + gap);
    const [dx, dy] = [(x - this.x) / this.radius, (y - this.y) / this.radius];
    // Near the top and the bottom a name is centred; elsewhere it moves outwards by half its
    // width, so that it grows away from the net.
    const side = Math.abs(dx) < 0.1 ? 0 : Math.sign(dx);
    return name.centre(x + (side * name.w) / 2, y + (dy * name.h) / 2 - (index === 0 ? this.lift : 0));
  }

  point(index: number, value: number): Point {
    return this.around(index, this.y - this.values.placeWithin(value));
  }

  private around(index: number, radius: number): Point {
    // Category 0 stands at the top and the others follow clockwise: four of them lie at -90°, 0°,
    // 90° and 180°.
    const angle = (2 * Math.PI * index) / this.count - Math.PI / 2;
    return [this.x + radius * Math.cos(angle), this.y + radius * Math.sin(angle)];
  }

  drawGrid({ picture, looks }: DrawingTools): void {
    const { axis, marks } = this.values;
    const spokes = Array.from({ length: this.count }, (_, index) => index);
    if (axis.majorGridlines) {
      const pen = looks.axisLine(axis.majorGridlines);
      for (const { value } of marks)
        picture.path({ pen, part: new GridPart(axis, true) }, (path) =>
          path.polygon(spokes.map((index) => this.point(index, value))),
        );
    }
    // A deleted axis loses its spokes, but the rings above are drawn already.
    if (axis.bDelete) return;
    const pen = looks.axisLine(axis.spPr);
    picture.of(new AxisPart(axis), () => {
      for (const index of spokes) picture.line(pen, this.x, this.y, ...this.around(index, this.radius));
    });
  }

  drawTexts({ picture }: DrawingTools): void {
    picture.of(new AxisPart(this.values.axis), () => {
      for (const number of this.numbers) picture.text(number);
    });
    picture.of(new AxisPart(this.categories.axis), () => {
      for (const [index, name] of this.names.entries()) if (name) picture.text(this.putName(name, index));
    });
  }
}

export function drawRadarChart(tools: DrawingTools, plotted: PlottedChart, net: RadarNet): void {
  const isFilled = (plotted.chart as CRadarChart).radarStyle === RADAR_STYLE_FILLED;
  for (const [row, series] of plotted.series.entries()) {
    const points = Array.from({ length: plotted.ptCount }, (_, index): Point | null => {
      const value = plotted.value(row, index);
      return value === null ? null : net.point(index, value);
    });
    if (isFilled) {
      // An area has no gaps: a blank counts as nothing, or is passed over.
      const blank = (index: number): Point[] => (plotted.isSpanned ? [] : [net.point(index, 0)]);
      const outline = points.flatMap((point, index) => (point ? [point] : blank(index)));
      if (points.some(Boolean)) tools.picture.path(tools.looks.area(series, null), (path) => path.polygon(outline));
    } else {
      // Around a blank at the beginning, the line goes on to the first point there is.
      const start = plotted.isSpanned ? points.find(Boolean) : points[0];
      // Going back to the start closes the line. With two points that would draw the same piece
      // twice.
      const around = points.length > 2 ? [...points, start ?? null] : points;
      drawSeriesLine(tools, series, unbroken(around, plotted.isSpanned), false);
    }
    const shown = points.flatMap((point, index) => (point ? [{ index, point }] : []));
    if (!isFilled) drawMarkers(tools, plotted.chart, series, shown);
    for (const { index, point } of shown) {
      const value = plotted.value(row, index)!;
      tools.spots.push({ plotted, series, index, value, usual: Position.outEnd, place: besidePoint(...point) });
    }
  }
}
