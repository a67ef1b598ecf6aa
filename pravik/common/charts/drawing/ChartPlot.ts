/*
 * Finds the box in which a chart's data is drawn, places the axes and their labels around it, and
 * then paints grid lines, axis lines, marks, labels and group names. `fit` has to come first: it
 * lays everything out repeatedly, measuring how far the labels stick out and shrinking the box by
 * that much. Each round rewrites the shared `box` and the mutable fields of the `laid` entries.
 * The drawing methods, `reach`, `sideOf` and `keepPoints` only read that state, so they reflect
 * the last layout.
 */
import { c_oKweTickLabelsPos } from '../../base/codes/charts.ts';
import type { CAxisBase, CCatAx } from '../model/axes.ts';
import { AX_POS_R, AX_POS_T, CROSSES_MAX } from '../model/constants.ts';
import { AxisPart, GridPart } from '../selection/ChartPart.ts';
import type { AxisLabelMaker, AxisLabels } from './axisLabels.ts';
import type { ChartAxis } from './ChartAxis.ts';
import type { ChartLooks } from './ChartLooks.ts';
import type { Box, ChartPicture } from './ChartPicture.ts';
import type { ChartText } from './ChartText.ts';
import { drawDataTable, tableSide } from './dataTable.ts';
import { eachMark, longMark } from './tickMarks.ts';

/**
 * The gap at an offset of 100 percent. An offset of 50 gives 0.6, one of 250 gives 3, and an axis
 * without `lblOffset` counts as 100.
 */
const labelGap = 1.2;
const percent = 100;
/** How far the labels of an axis keep from it. */
const gapOf = ({ axis }: ChartAxis): number => (labelGap * ((axis as CCatAx).lblOffset ?? percent)) / percent;
/** How often the labels are laid out, at most, and from when on the plot only becomes smaller for them. */
const fittings = 6;
const settledFrom = 2;

/**
 * One axis with what the current layout found for it. The readonly fields are set once in the
 * constructor; the others are overwritten in every round of `fit`.
 */
interface LaidAxis {
  readonly axis: ChartAxis;
  readonly cross: ChartAxis | null;
  readonly maker: AxisLabelMaker;
  labels: AxisLabels;
  /** Where the line of the axis lies, and where its labels begin. */
  line: number;
  labelStart: number;
  /** The side on which the labels stand: towards the right or the bottom, or away from it. */
  side: 1 | -1;
  /** The side to which marks reach that lie outside: labels may stand on the other one. */
  outwards: 1 | -1;
}

/**
 * Shared by all axes until the first layout. That is harmless because labels are replaced as a
 * whole and not changed in place.
 */
const nothing: AxisLabels = { texts: [], angle: 0, across: 0, groups: [] };

/** The box between the axes, and the axes around it. */
export class ChartPlot {
  box: Box = { x: 0, y: 0, w: 1, h: 1 };
  private readonly laid: LaidAxis[];

  constructor(axes: readonly (readonly [ChartAxis, AxisLabelMaker])[]) {
    // Compares model axes by identity. An axis whose `crossAx` is null or not among the given axes
    // gets no cross axis, and `putLine` then goes by its `axPos`.
    const find = (wanted: CAxisBase | null): ChartAxis | null =>
      axes.find(([{ axis }]) => axis === wanted)?.[0] ?? null;
    this.laid = axes.map(([axis, maker]) => ({
      axis,
      maker,
      cross: find(axis.crossAx),
      labels: nothing,
      line: 0,
      labelStart: 0,
      side: 1,
      outwards: 1,
    }));
  }

  /** Puts the box into a place so that the labels stand within it, or takes the place for the box itself. */
  fit(place: Box, isInner: boolean): void {
    // The first layout takes the whole place as the box, so that there are labels to measure. With
    // `isInner` this is also the final one, and labels may then reach outside the place.
    this.lay(place, place);
    if (isInner) return;
    let [left, top, right, bottom] = [0, 0, 0, 0];
    for (let round = 0; round < fittings; round++) {
      const now = this.overhang();
      const hasRoom = now.left <= left && now.top <= top && now.right <= right && now.bottom <= bottom;
      // Names that were turned for want of room may find some then, and none again when they lie.
      const isSettling = round >= settledFrom;
      if (isSettling && hasRoom) return;
      // The first two rounds take the measured margins as they are, so these may shrink again.
      // From the third on they can only grow; otherwise labels that flip between turned and lying
      // could make the box swing to and fro until the rounds run out.
      left = isSettling ? Math.max(left, now.left) : now.left;
      top = isSettling ? Math.max(top, now.top) : now.top;
      right = isSettling ? Math.max(right, now.right) : now.right;
      bottom = isSettling ? Math.max(bottom, now.bottom) : now.bottom;
      // Labels never squeeze the box below a fifth of the place. With a width of 100 and margins
      // of 12 and 3 the box is 85 wide; with 90 and 30 it stays 20 wide, and its left edge is held
      // at 80 so that it does not leave the place on the right.
      const w = Math.max(place.w / 5, place.w - left - right);
      const h = Math.max(place.h / 5, place.h - top - bottom);
      this.lay({ x: Math.min(place.x + left, place.x + place.w - w), y: place.y + top, w, h }, place);
    }
  }

  private lay(box: Box, place: Box): void {
    this.box = box;
    const { x, y, w, h } = box;
    // All axes get their new extent before any line is placed, because `putLine` asks the cross
    // axis for positions. Vertical axes run from the bottom edge up, as y grows downwards on the
    // page.
    for (const { axis } of this.laid) {
      if (axis.isHorizontal) axis.lay(x, x + w);
      else axis.lay(y + h, y);
    }
    for (const laid of this.laid) {
      const { axis, maker } = laid;
      // The labels get the length of their axis in the box, but the size of the whole place for
      // the direction across it.
      laid.labels = axis.isHorizontal ? maker.make(w, place.h) : maker.make(h, place.w);
      this.putLine(laid);
    }
  }

  private putLine(laid: LaidAxis): void {
    const { axis, cross } = laid;
    const { x, y, w, h } = this.box;
    const { axPos, crosses, crossesAt, tickLblPos } = axis.axis;
    const [low, high] = axis.isHorizontal ? [y + h, y] : [x, x + w];
    // Without a cross axis the line lies on the edge that `axPos` names, and both labels and outer
    // marks point away from the box: 1 at the right and the bottom, -1 at the left and the top.
    if (!cross) {
      const isFar = axPos === AX_POS_R || axPos === AX_POS_T;
      laid.line = isFar ? high : low;
      laid.side = axPos === AX_POS_R || !(axis.isHorizontal ? isFar : true) ? 1 : -1;
      laid.outwards = laid.side;
      laid.labelStart = laid.line;
      return;
    }
    laid.line = cross.placeWithin(cross.crossing(axis.axis));
    // The direction on the page that leads to the start of the cross axis. If that runs from 300
    // at the bottom to 100 at the top, the result is 1, which is downwards.
    const towardsLow = cross.from > cross.to ? 1 : -1;
    const isAtEnd = crossesAt === null && crosses === CROSSES_MAX;
    const isHigh = tickLblPos === c_oKweTickLabelsPos.TICK_LABEL_POSITION_HIGH;
    // High labels stand at the far end of the cross axis and low ones at its start, wherever the
    // line itself is; all others begin at the line.
    laid.labelStart = isHigh ? cross.to : axis.isLabelledLow ? cross.from : laid.line;
    laid.side = (isHigh || (isAtEnd && !axis.isLabelledLow) ? -towardsLow : towardsLow) as 1 | -1;
    // Ignores where the labels stand, so marks can point to one side of the line while the labels
    // are on the other. An explicit `crossesAt` outranks `CROSSES_MAX` here.
    laid.outwards = (isAtEnd ? -towardsLow : towardsLow) as 1 | -1;
  }

  /** A slanted text ends at its mark, or begins there. */
  private slant({ isHorizontal }: ChartAxis, { angle }: AxisLabels, text: ChartText, side: number): number {
    // The sine of the doubled angle is near zero for lying and for upright text alike, so both
    // stay centred on their mark. The limit of 0.1 is reached at about 3 degrees off either.
    const isSlanted = isHorizontal && Math.abs(Math.sin(2 * angle)) > 0.1;
    // For a text 20 wide at -45 degrees below the axis this gives about -7.1: the middle moves
    // left until the end of the text is under the mark.
    return isSlanted ? (Math.sign(angle) * side * text.w * Math.cos(angle)) / 2 : 0;
  }

  /** How far the labels reach out of the box. */
  private overhang(): { left: number; top: number; right: number; bottom: number } {
    const { x, y, w, h } = this.box;
    let [left, top, right, bottom] = [0, 0, 0, 0];
    for (const { axis, labels, labelStart, side } of this.laid) {
      if (!labels.texts.length) continue;
      // The outer edge of the labels. The gap and half a long mark must be counted just as in
      // `drawLabels`, or the room kept free would not match what is painted.
      const end = labelStart + side * (labels.across + gapOf(axis) + longMark / 2);
      const ends = labels.texts.map(({ value, text }) => {
        const size = text.extent(labels.angle);
        const half = (axis.isHorizontal ? size.w : size.h) / 2;
        const at = axis.place(value) + this.slant(axis, labels, text, side);
        return [at - half, at + half] as const;
      });
      // Takes the extremes of all labels, since the outermost one need not be the first or last: a
      // long name further in can reach beyond it.
      const [first, last] = [Math.min(...ends.map(([from]) => from)), Math.max(...ends.map(([, to]) => to))];
      const [across, along] = axis.isHorizontal ? [y, x] : [x, y];
      const [size, length] = axis.isHorizontal ? [h, w] : [w, h];
      // With a box from 10 to 110 and labels that end at 118, `before` is 0 and `behind` is 8.
      // Labels inside the box need no margin.
      const before = Math.max(0, across - end);
      const behind = Math.max(0, end - across - size);
      const atStart = Math.max(0, along - first);
      const atEnd = Math.max(0, last - along - length);
      const names = labels.groups.map((row) => tableSide(axis.axis.getPlotArea()?.dTable, row));
      // Axes on the same side do not add up; the largest need decides. On the left, a horizontal
      // axis also asks for the room that `tableSide` wants for its group rows.
      left = Math.max(left, axis.isHorizontal ? Math.max(atStart, ...names) : before);
      right = Math.max(right, axis.isHorizontal ? atEnd : behind);
      top = Math.max(top, axis.isHorizontal ? before : atStart);
      bottom = Math.max(bottom, axis.isHorizontal ? behind : atEnd);
    }
    return { left, top, right, bottom };
  }

  /** How far the labels of the axes on a side reach, from the edge of the box on. */
  reach(isHorizontal: boolean, side: number): number {
    const { x, y, w, h } = this.box;
    const edge = isHorizontal ? (side > 0 ? y + h : y) : side > 0 ? x + w : x;
    // Labels that begin inside the box count only with the part beyond its edge. Without any
    // labels on that side the result is 0.
    const ends = this.laid
      .filter(
        ({ axis, labels, side: own }) => axis.isHorizontal === isHorizontal && own === side && labels.texts.length,
      )
      .map(({ axis, labels, labelStart }) => (labelStart - edge) * side + labels.across + gapOf(axis) + longMark / 2);
    return Math.max(0, ...ends);
  }

  sideOf(axis: CAxisBase): 1 | -1 {
    return this.laid.find((one) => one.axis.axis === axis)?.side ?? 1;
  }

  // Painting

  private across(axis: ChartAxis, at: number): readonly [number, number, number, number] {
    const { x, y, w, h } = this.box;
    return axis.isHorizontal ? [at, y, at, y + h] : [x, at, x + w, at];
  }

  drawGrid(picture: ChartPicture, looks: ChartLooks): void {
    // Minor lines are painted first, so that major ones lie over them where they meet.
    for (const isMajor of [false, true]) {
      for (const { axis } of this.laid) {
        const own = isMajor ? axis.axis.majorGridlines : axis.axis.minorGridlines;
        if (!own) continue;
        const pen = looks.axisLine(own);
        const at = isMajor ? axis.borders : axis.minorMarks;
        picture.of(new GridPart(axis.axis, isMajor), () => {
          for (const value of at) picture.line(pen, ...this.across(axis, axis.place(value)));
        });
      }
    }
  }

  drawAxes(picture: ChartPicture, looks: ChartLooks): void {
    for (const laid of this.laid) {
      const { axis } = laid.axis;
      // A deleted axis is not painted, but it stays in `laid`: other axes can still cross it and
      // its grid lines are still drawn.
      if (!axis.bDelete) picture.of(new AxisPart(axis), () => this.drawAxis(picture, looks, laid));
    }
  }

  private drawAxis(picture: ChartPicture, looks: ChartLooks, laid: LaidAxis): void {
    const { x, y, w, h } = this.box;
    const { axis, line, outwards } = laid;
    const pen = looks.axisLine(axis.axis.spPr);
    if (axis.isHorizontal) picture.line(pen, x, line, x + w, line);
    else picture.line(pen, line, y, line, y + h);
    eachMark(axis, outwards, (at, from, to) => {
      if (axis.isHorizontal) picture.line(pen, at, line + from, at, line + to);
      else picture.line(pen, line + from, at, line + to, at);
    });
    this.drawLabels(picture, laid);
    this.drawGroups(picture, looks, laid);
  }

  private drawLabels(picture: ChartPicture, { axis, labels, labelStart, side }: LaidAxis): void {
    const { angle, texts } = labels;
    const start = labelStart + side * (gapOf(axis) + longMark / 2);
    for (const { value, text } of texts) {
      const { w, h } = text.extent(angle);
      const at = axis.place(value);
      if (axis.isHorizontal) {
        // `centre` wants the middle, so the text moves half its turned size away from `start`:
        // with a start of 110, a height of 6 and side -1 the middle is at 107.
        text.centre(at + this.slant(axis, labels, text, side), start + (side * h) / 2, angle);
      } else text.centre(start + (side * w) / 2, at, angle);
      picture.text(text);
    }
  }

  /** The names of groups stand under those of their categories, between lines. */
  private drawGroups(picture: ChartPicture, looks: ChartLooks, { axis, labels, labelStart, side }: LaidAxis): void {
    const table = axis.axis.getPlotArea()?.dTable;
    // With a data table and at least one named group row, the table takes the place of the group
    // names and their lines.
    if (table && labels.groups.some(({ name }) => name)) {
      const { x, w } = this.box;
      const top = labelStart + side * (gapOf(axis) + longMark / 2);
      const height = labels.groups.reduce((sum, { across }) => sum + across, 0);
      // Categories sit at whole numbers, so their borders lie halfway: the left border of category
      // 3 is at 2.5.
      const edge = (category: number): number => axis.place(category - 0.5);
      drawDataTable(picture, looks, table, labels.groups, { x, w, top, firstRow: top + labels.across - height, edge });
      return;
    }
    const pen = looks.axisLine(axis.axis.spPr);
    const total = labels.groups.reduce((sum, { across }) => sum + across, 0);
    // `across` covers the category labels and the group rows together. With 14 in all and rows of
    // 4 and 3, the first row starts 7 beyond the beginning of the labels.
    let start = labelStart + side * (labels.across - total + gapOf(axis) + longMark / 2);
    for (const { across, texts } of labels.groups) {
      const end = start + side * across;
      for (const { first, last, label } of texts) {
        const [from, to] = [axis.place(first - 0.5), axis.place(last + 0.5)];
        const middle = (from + to) / 2;
        if (axis.isHorizontal) label.centre(middle, (start + end) / 2);
        else label.centre((start + end) / 2, middle);
        picture.text(label);
        // The lines begin at `labelStart` and not at the row, so those of outer rows also run past
        // the inner ones and the labels.
        for (const edge of [from, to]) {
          if (axis.isHorizontal) picture.line(pen, edge, labelStart, edge, end);
          else picture.line(pen, labelStart, edge, end, edge);
        }
      }
      start = end;
    }
  }

  /** Keeps the places of the labels with the axes of the model, where others look for them. */
  keepPoints(): void {
    // Has to run after `fit`, as the positions come from the current layout. Categories are kept
    // counted from 1, values as they are, and the list for the other direction is cleared.
    for (const { axis } of this.laid) {
      const points = axis.marks.map(({ value }) => ({
        val: axis.isValues ? value : value + 1,
        pos: axis.place(value),
      }));
      axis.axis.xPoints = axis.isHorizontal ? points : null;
      axis.axis.yPoints = axis.isHorizontal ? null : points;
    }
  }
}
