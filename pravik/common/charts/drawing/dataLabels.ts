import { c_oKweChartDataLabelsPos as Position } from '../../base/codes/charts.ts';
import { isRealNumber } from '../../format/base/comparison.ts';
import type { CTextBody } from '../../shapes/objects/text/CTextBody.ts';
import { fieldsOf } from '../../shapes/objects/text/drawingTexts.ts';
import type { CChartSpace } from '../model/CChartSpace.ts';
import { LAYOUT_MODE_EDGE } from '../model/constants.ts';
import { CDLbl, type CDLbls } from '../model/texts.ts';
import { LabelPart } from '../selection/ChartPart.ts';
import type { Box } from './ChartPicture.ts';
import { ChartText, type ChartTextStyle, formattingOf } from './ChartText.ts';
import type { DrawingTools, LabelSpot, Point } from './drawing.ts';
import { hasLines, keyGap, lineKey, lineKeyWidth, squareKey, squareKeyShare } from './legendKeys.ts';

const widestShare = 0.2;
/** Between labels in one line. */
const blank = 0.6;
/** A label that is nearer to its point needs no line to it. */
const leaderLength = 3;
/** Between a pie and a label that was moved along it. */
const distance = 2;
/** The share of its height from which on a side of a pie is full of labels: each needs its own line there. */
const fullFrom = 0.6;
const sides = [1, -1] as const;

/** What the series says about its labels, or the chart. */
const commonOf = ({ plotted, series }: LabelSpot): CDLbls | null => series.dLbls ?? plotted.chart.dLbls;

/** The label of a point with all that is said about it: by the chart or the series, and above that by the point. */
function compileLabel(spot: LabelSpot): CDLbl | null {
  const { series, index, usual } = spot;
  const common = commonOf(spot);
  if (!common) return null;
  const own = common.findDLblByIdx(index);
  if ((own?.bDelete ?? common.bDelete) === true) return null;
  const label = new CDLbl();
  label.initDefault(usual);
  label.merge(common);
  label.merge(own);
  return Object.assign(label, { series, pt: series.getValLit()?.getPtByIndex(index) ?? null });
}

const hasFields = ({ content }: CTextBody): boolean => fieldsOf(content).length > 0;

/** A label that has found its place. */
interface PlacedLabel {
  readonly spot: LabelSpot;
  readonly label: CDLbl;
  readonly style: ChartTextStyle;
  text: ChartText;
  /** From where its layout counts. */
  readonly home: Point;
  x: number;
  y: number;
  /** What the key of its series takes before the text. */
  readonly keyRoom: number;
  /** Somebody has put it to its place. */
  readonly isPut: boolean;
  /** It doesn't stand where its kind usually does. */
  isMoved: boolean;
}

const isOutside = ({ pie }: LabelSpot, x: number, y: number): boolean =>
  pie !== undefined && ((x - pie.x) / pie.rx) ** 2 + ((y - pie.y) / pie.ry) ** 2 > 1;

/** The labels on one side of their pie, from the top. */
const beside = (labels: readonly PlacedLabel[], side: 1 | -1): PlacedLabel[] =>
  labels
    .filter(({ isMoved, spot, x, y }) => {
      const middle = spot.pie?.x ?? 0;
      return isOutside(spot, x, y) && !isMoved && (side > 0 ? x >= middle : x < middle);
    })
    .sort((one, other) => one.y - other.y);

const heightOf = (labels: readonly PlacedLabel[]): number => labels.reduce((sum, { text }) => sum + text.h, 0);

/** Labels that have no room above each other get wider, and so lower. Their parts may have to share a line. */
function widen(row: readonly PlacedLabel[], width: number, room: number): void {
  const isFull = (): boolean => heightOf(row) > fullFrom * room;
  if (!isFull()) return;
  for (const { text } of row) text.fit(width);
  if (!isFull()) return;
  for (const one of row) {
    const shown = one.label.getText();
    if (typeof shown === 'string' && shown.includes('\n'))
      one.text = new ChartText(one.style, shown.replaceAll('\n', ' ')).fit(width);
  }
}

/** Where one side of a pie has too many labels, those at the top go over to the other: a line tells what they belong to. */
function shareSides(labels: readonly PlacedLabel[], side: 1 | -1, room: number): void {
  const [row, others] = [beside(labels, side), beside(labels, side > 0 ? -1 : 1)];
  let [height, free] = [heightOf(row), room - heightOf(others)];
  for (const [at, one] of row.entries()) {
    const { pie } = one.spot;
    const isNear = Math.abs(one.x - pie!.x) < pie!.rx + one.text.w / 2 && one.y < pie!.y;
    if (height <= room || one.text.h > free || !isNear || !commonOf(one.spot)?.showLeaderLines) return;
    height -= one.text.h;
    free -= one.text.h;
    one.x = 2 * pie!.x - one.x;
    // The lines of those that are farther away pass above the others.
    one.y = -at;
  }
}

/** Labels of neighbouring slices that would cover each other make room along the side of their pie. */
function spreadAround(labels: readonly PlacedLabel[], side: 1 | -1, top: number, bottom: number): void {
  const row = beside(labels, side);
  const before = row.map(({ y }) => y);
  const room = bottom - top;
  // Where there is no room for all even so, each covers a little of its neighbours.
  const height = heightOf(row);
  const tightness = Math.min(1, room / height);
  const isFull = height > fullFrom * room;
  const push = (way: 1 | -1): void => {
    const inOrder = way > 0 ? row : row.toReversed();
    for (const [at, one] of inOrder.entries()) {
      const half = one.text.h / 2;
      one.y = way > 0 ? Math.max(one.y, top + half) : Math.min(one.y, bottom - half);
      for (const other of inOrder.slice(0, at)) {
        if (!isFull && Math.abs(one.x - other.x) >= (one.text.w + other.text.w) / 2 + blank) continue;
        const free = other.y + way * tightness * (half + other.text.h / 2);
        one.y = way > 0 ? Math.max(one.y, free) : Math.min(one.y, free);
      }
    }
  };
  // Some make room downwards, others upwards: the middle of both ways keeps them near their slices.
  const [down, up] = sides.map((way) => {
    for (const [at, one] of row.entries()) one.y = before[at]!;
    push(way);
    push(way > 0 ? -1 : 1);
    return row.map(({ y }) => y);
  });
  for (const [at, one] of row.entries()) one.y = (down![at]! + up![at]!) / 2;
  for (const [at, one] of row.entries()) {
    if (Math.abs(one.y - before[at]!) < 0.1) continue;
    const { rx, ry, x, y } = one.spot.pie!;
    // A line to the other half of the pie goes around it.
    const isAcross = (one.y - y) * (before[at]! - y) < 0;
    // In front, the side of a deep pie goes down from its rim.
    const height = one.y > y ? Math.max(0, one.y - y - (one.spot.edge ?? 0)) : y - one.y;
    const away = isAcross ? 0 : Math.max(0, height - one.text.h / 2) / ry;
    const reach = (away < 1 ? rx * Math.sqrt(1 - away ** 2) : 0) + distance + one.text.w / 2;
    one.x = side > 0 ? Math.max(one.x, x + reach) : Math.min(one.x, x - reach);
    one.isMoved = true;
  }
}

/** Where both sides of a pie meet, labels go to their own. */
function partSides(labels: readonly PlacedLabel[]): void {
  const [right, left] = sides.map((side) =>
    labels.filter(({ isPut, spot: { pie }, x }) => pie && !isPut && (side > 0 ? x >= pie.x : x < pie.x)),
  );
  for (const one of right!)
    for (const other of left!) {
      const over = (one.text.w + other.text.w) / 2 + blank - (one.x - other.x);
      if (over <= 0 || Math.abs(one.y - other.y) >= (one.text.h + other.text.h) / 2) continue;
      one.x += over / 2;
      other.x -= over / 2;
    }
}

/** Draws the labels beside the points, within the chart. */
export function drawDataLabels(
  tools: DrawingTools,
  style: ChartTextStyle,
  space: CChartSpace,
  places: Map<object, Box>,
): void {
  const { extX: chartW, extY: chartH } = space;
  const { box: room, isPlaced, picture, looks, spots } = tools;
  const styles = new Map<object, ChartTextStyle>();
  const placed: PlacedLabel[] = [];
  for (const spot of spots) {
    const label = compileLabel(spot);
    const shown = label?.getText();
    if (!label || !shown) continue;
    const { dLbls } = spot.series;
    // What somebody wrote is drawn itself, unless it has numbers to fill in.
    const written = dLbls?.findDLblByIdx(spot.index)?.tx?.rich;
    const source = written && shown === label.tx?.rich && !hasFields(written) ? written : shown;
    const key = dLbls?.findDLblByIdx(spot.index)?.txPr ?? dLbls ?? spot.plotted.chart;
    let own = styles.get(key);
    if (!own) styles.set(key, (own = style.with(formattingOf(label.txPr))));
    const { layout } = label;
    const width = space.calculateSizeByLayout(0, chartW, layout?.w, layout?.wMode);
    const text = new ChartText(own, source).fit(width > 0 ? width : widestShare * chartW);
    const keyRoom = label.showLegendKey ? keyWidthOf(spot, text) + keyGap : 0;
    const wanted = label.dLblPos ?? spot.usual;
    const placeAt = (position: number): Point => spot.place(position, text.w + keyRoom, text.h);
    const isPut = isRealNumber(layout?.x) || isRealNumber(layout?.y);
    // Whoever moves the label of a slice counts from its place outside, wherever it has stood.
    const home = placeAt(wanted === Position.bestFit ? Position.outEnd : wanted);
    let [x, y] = isPut ? home : placeAt(wanted);
    if (!isPut && spot.edge && isOutside(spot, x, y)) y += spot.edge;
    if (isRealNumber(layout?.x)) x = layout.x * chartW + (layout.xMode === LAYOUT_MODE_EDGE ? text.w / 2 : x);
    // A label below the axis is moved the other way.
    if (isRealNumber(layout?.y))
      y =
        layout.yMode === LAYOUT_MODE_EDGE
          ? layout.y * chartH + text.h / 2
          : y + (spot.value < 0 ? -1 : 1) * layout.y * chartH;
    placed.push({
      spot,
      label,
      style: own,
      text,
      keyRoom,
      home,
      x,
      y,
      isPut,
      isMoved: isPut,
    });
  }
  // Around a pie, titles and legends keep their places. Where somebody has placed the pie itself, its labels have the chart.
  const least = isPlaced ? 1 / 4 : 1 / 2;
  const [left, top] = [Math.min(room.x, chartW * least), Math.min(room.y, chartH * least)];
  const [right, bottom] = [
    Math.max(room.x + room.w, chartW * (1 - least)),
    Math.max(room.y + room.h, chartH * (1 - least)),
  ];
  for (const side of sides) {
    const row = beside(placed, side);
    const { x = 0, rx = 0 } = row[0]?.spot.pie ?? {};
    widen(row, (side > 0 ? right - x : x - left) - rx - 2 * distance, bottom - top);
  }
  for (const side of sides) shareSides(placed, side, bottom - top);
  for (const side of sides) spreadAround(placed, side, top, bottom);
  partSides(placed);
  for (const { spot, label, text, home, keyRoom, isMoved, ...wanted } of placed) {
    const common = commonOf(spot);
    const x = Math.max(text.w / 2, Math.min(chartW - text.w / 2, wanted.x));
    const y = Math.max(text.h / 2, Math.min(chartH - text.h / 2, wanted.y));
    text.centre(x + keyRoom / 2, y);
    const { box } = text;
    places.set(label, box);
    if (isMoved && spot.rim && common?.showLeaderLines) {
      const [fromX, fromY] = spot.rim;
      const toX = Math.max(box.x, Math.min(box.x + box.w, fromX));
      const toY = Math.max(box.y, Math.min(box.y + box.h, fromY));
      if (Math.hypot(toX - fromX, toY - fromY) > leaderLength) {
        picture.path({ brush: null, pen: looks.strongLine(common.leaderLines) }, (path) => {
          path.move(fromX, fromY);
          path.line(toX, toY);
        });
      }
    }
    picture.of(new LabelPart(spot.series, spot.index, label, [home[0] + keyRoom / 2, home[1]]), () => {
      picture.path(looks.own(label.spPr), (path) => path.rectangle(box.x, box.y, box.w, box.h));
      picture.text(text);
      if (keyRoom) drawKeyBefore(tools, spot, text);
    });
  }
}

const keyWidthOf = ({ plotted }: LabelSpot, { lineHeight }: ChartText): number =>
  hasLines(plotted) ? lineKeyWidth : lineHeight * squareKeyShare;

/** What the label's series looks like stands before the text. */
function drawKeyBefore(tools: DrawingTools, spot: LabelSpot, text: ChartText): void {
  const { plotted, series, index } = spot;
  const { box } = text;
  const width = keyWidthOf(spot, text);
  const draw = hasLines(plotted) ? lineKey(tools, plotted, series) : squareKey(tools, tools.looks.area(series, index));
  draw(box.x - keyGap - width / 2, box.y + box.h / 2, width);
}
