import { c_oKweChartDataLabelsPos } from '../../base/codes/charts.ts';
import type { CChartSpace } from '../model/CChartSpace.ts';
import { SERIES_LAYOUT_PARETO_LINE } from '../model/constants.ts';
import { CDataLabels, CDataLabelVisibilities, type CSeries } from '../model/extendedSeries.ts';
import { CDLbls } from '../model/texts.ts';
import { styleText } from './styleText.ts';

// What stands at the points of a chart. The newer kinds of charts have labels of another kind.

/** Labels stand where their kind of chart usually has them. */
export const automaticPosition = -1;
const { none } = c_oKweChartDataLabelsPos;

export interface LabelDetails {
  /** One of `c_oKweChartDataLabelsPos`, or `automaticPosition`. */
  position: number;
  showSerName: boolean;
  showCatName: boolean;
  showVal: boolean;
  showPercent: boolean;
  separator: string;
}
const textParts = ['showSerName', 'showCatName', 'showVal', 'showPercent'] as const;

const newerSeries = ({ chart }: CChartSpace): readonly CSeries[] =>
  chart?.plotArea?.plotAreaRegion?.series.filter(({ layoutId }) => layoutId !== SERIES_LAYOUT_PARETO_LINE) ?? [];

function readNewer({ dataLabels: labels }: CSeries): LabelDetails {
  const { seriesName, categoryName, value } = labels?.visibility ?? {};
  return {
    position: labels ? automaticPosition : none,
    showSerName: seriesName === true,
    showCatName: categoryName === true,
    showVal: labels !== null && value !== false,
    showPercent: false,
    separator: labels?.separator ?? ',',
  };
}

function applyNewer(series: CSeries, { position, separator, showSerName, showCatName, showVal }: LabelDetails): void {
  if (position === none) {
    series.setDataLabels(null);
    return;
  }
  const labels = series.dataLabels?.createDuplicate() ?? new CDataLabels();
  for (const one of [labels, ...labels.dataLabel]) {
    const shown = new CDataLabelVisibilities();
    shown.setSeriesName(showSerName);
    shown.setCategoryName(showCatName);
    shown.setValue(showVal);
    one.setVisibility(shown);
    one.setSeparator(separator);
  }
  series.setDataLabels(labels);
}

/** Whether the labels say something at all points. */
const isSeen = (labels: CDLbls | null): labels is CDLbls =>
  labels !== null && !labels.bDelete && textParts.some((part) => labels[part]);

export function readLabels(space: CChartSpace): LabelDetails {
  const [newer] = newerSeries(space);
  if (newer) return readNewer(newer);
  const [chart] = space.chart?.plotArea?.charts ?? [];
  const labels = chart?.series[0]?.dLbls ?? chart?.dLbls ?? null;
  const isThere = labels !== null && !labels.bDelete;
  const shown = {
    showSerName: isThere && labels.showSerName === true,
    showCatName: isThere && labels.showCatName === true,
    showVal: isThere && labels.showVal === true,
    showPercent: isThere && labels.showPercent === true,
  };
  return {
    ...shown,
    position: isSeen(labels) ? (labels.dLblPos ?? automaticPosition) : none,
    separator: labels?.separator ?? ',',
  };
}

export function applyLabels(space: CChartSpace, wanted: LabelDetails): void {
  const { position, separator, showSerName, showCatName, showVal, showPercent } = wanted;
  const now = readLabels(space);
  const isNew = now.position === none;
  const isOtherText = textParts.some((part) => wanted[part] !== now[part]);
  for (const series of newerSeries(space)) applyNewer(series, wanted);
  for (const chart of space.chart?.plotArea?.charts ?? []) {
    const allowed = chart.getPossibleDLblsPosition();
    for (const series of chart.series) {
      const before = series.dLbls ?? chart.dLbls;
      // Labels that look otherwise come to no series that has none.
      if (!isNew && position !== none && !isSeen(before)) continue;
      const labels = before?.createDuplicate() ?? new CDLbls();
      // Of labels that are seen, some may have been taken away by hand.
      if (position === none || isNew || labels.bDelete) labels.setDeleteValue(position === none);
      for (const one of position === none ? [] : [labels, ...labels.dLbl]) {
        if (one.bDelete) continue;
        // Each kind of chart has places of its own: files with another one are damaged.
        one.setDLblPos(allowed.includes(position) ? position : null);
        // Without one, each kind of chart has its own.
        if (isNew || separator !== now.separator) one.setSeparator(separator);
        one.setShowSerName(showSerName);
        one.setShowCatName(showCatName);
        one.setShowVal(showVal);
        one.setShowPercent(showPercent);
        // Nobody could take these away again.
        if (isOtherText) one.setShowLegendKey(false);
        if (isOtherText) one.setShowBubbleSize(false);
        one.correctValues();
      }
      series.setDLbls(labels);
      if (!before) styleText(space, labels);
    }
  }
}

/** Whether the values of all series stand at their points. What a series doesn't say itself its chart says. */
export function showsValues(space: CChartSpace): boolean {
  const newer = newerSeries(space);
  if (newer.length) return newer.every((series) => readNewer(series).showVal);
  const labels = space.chart?.plotArea?.charts.flatMap(({ dLbls, series }) => series.map((one) => one.dLbls ?? dLbls));
  return Boolean(labels?.length && labels.every((one) => one?.showVal === true && !one.bDelete));
}

export function showValues(space: CChartSpace, isShown: boolean): void {
  for (const series of newerSeries(space)) {
    const now = readNewer(series);
    applyNewer(series, { ...now, showVal: true, position: isShown ? automaticPosition : none });
  }
  for (const chart of space.chart?.plotArea?.charts ?? []) {
    for (const series of chart.series) {
      if (!isShown) {
        series.setDLbls(null);
        continue;
      }
      const before = series.dLbls ?? chart.dLbls;
      const labels = before?.createDuplicate() ?? new CDLbls();
      labels.setDeleteValue(false);
      for (const one of [labels, ...labels.dLbl]) {
        one.setShowVal(true);
        one.correctValues();
      }
      series.setDLbls(labels);
      if (!before) styleText(space, labels);
    }
    if (!isShown) chart.setDLbls(null);
  }
}
