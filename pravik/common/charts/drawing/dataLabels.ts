import { CPresentationField } from '../../../word/fields/CPresentationField.ts';
import { isRealNumber } from '../../format/base/comparison.ts';
import type { CTextBody } from '../../shapes/objects/CTextBody.ts';
import { LAYOUT_MODE_EDGE } from '../model/constants.ts';
import { CDLbl, type CDLbls } from '../model/texts.ts';
import { LabelPart } from '../selection/ChartPart.ts';
import type { Box } from './ChartPicture.ts';
import { ChartText, type ChartTextStyle, formattingOf } from './ChartText.ts';
import type { DrawingTools, LabelSpot } from './drawing.ts';

const widestShare = 0.2;
/** A label that is nearer to its point needs no line to it. */
const leaderLength = 3;

/** The label of a point with all that is said about it: by the chart or the series, and above that by the point. */
function compileLabel({ plotted, series, index, usual }: LabelSpot): CDLbl | null {
  const common: CDLbls | null = series.dLbls ?? plotted.chart.dLbls;
  if (!common) return null;
  const own = common.findDLblByIdx(index);
  if ((own?.bDelete ?? common.bDelete) === true) return null;
  const label = new CDLbl();
  label.initDefault(usual);
  label.merge(common);
  label.merge(own);
  return Object.assign(label, { series, pt: series.getValLit()?.getPtByIndex(index) ?? null });
}

const hasFields = ({ content }: CTextBody): boolean =>
  content
    .GetAllParagraphs({ All: true })
    .some(({ Content }) => Content.some((one) => one instanceof CPresentationField));

/** Draws the labels beside the points, within the chart. */
export function drawDataLabels(
  { picture, looks, spots }: DrawingTools,
  style: ChartTextStyle,
  chartW: number,
  chartH: number,
  places: Map<object, Box>,
): void {
  const styles = new Map<object, ChartTextStyle>();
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
    const text = new ChartText(own, source).fit(widestShare * chartW);
    let [x, y] = spot.place(label.dLblPos ?? spot.usual, text.w, text.h);
    const { layout, spPr } = label;
    if (isRealNumber(layout?.x)) x = layout.x * chartW + (layout.xMode === LAYOUT_MODE_EDGE ? text.w / 2 : x);
    // A label below the axis is moved the other way.
    if (isRealNumber(layout?.y))
      y =
        layout.yMode === LAYOUT_MODE_EDGE
          ? layout.y * chartH + text.h / 2
          : y + (spot.value < 0 ? -1 : 1) * layout.y * chartH;
    x = Math.max(text.w / 2, Math.min(chartW - text.w / 2, x));
    y = Math.max(text.h / 2, Math.min(chartH - text.h / 2, y));
    text.centre(x, y);
    const { box } = text;
    places.set(label, box);
    if (layout && spot.rim && dLbls?.showLeaderLines) {
      const [fromX, fromY] = spot.rim;
      const toX = Math.max(box.x, Math.min(box.x + box.w, fromX));
      const toY = Math.max(box.y, Math.min(box.y + box.h, fromY));
      if (Math.hypot(toX - fromX, toY - fromY) > leaderLength) {
        picture.path({ brush: null, pen: looks.strongLine(dLbls.leaderLines) }, (path) => {
          path.move(fromX, fromY);
          path.line(toX, toY);
        });
      }
    }
    picture.of(new LabelPart(spot.series, spot.index, label), () => {
      picture.path(looks.own(spPr), (path) => path.rectangle(box.x, box.y, box.w, box.h));
      picture.text(text);
    });
  }
}
