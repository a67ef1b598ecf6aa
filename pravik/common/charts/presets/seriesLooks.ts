import { c_oKweChartTypeSettings as Kind } from '../../base/codes/chartTypes.ts';
import type { CUniFill } from '../../format/fills/CUniFill.ts';
import { CSolidFill } from '../../format/fills/fillKinds.ts';
import { CLn, CreateNoFillLine } from '../../format/lines/CLn.ts';
import { CSpPr } from '../../format/shape/CSpPr.ts';
import type { CBaseChartObject } from '../model/CBaseChartObject.ts';
import type { CChartSpace } from '../model/CChartSpace.ts';
import { fillLooks } from '../model/chartStyling.ts';
import { getIsLineByType, getIsMarkerByType } from '../model/chartTypeTests.ts';
import { RADAR_STYLE_FILLED, SYMBOL_NONE } from '../model/constants.ts';
import { CMarker, type CTrendLine } from '../model/formats.ts';
import {
  CBarSeries,
  CBubbleSeries,
  CLineSeries,
  CPieSeries,
  CRadarSeries,
  CScatterSeries,
  type CSeriesBase,
  CSurfaceSeries,
} from '../model/series.ts';
import { CDLbl, type CDLbls } from '../model/texts.ts';
import { type CChartBase, CRadarChart } from '../model/typedCharts.ts';

// What a series keeps of its looks when it is shown in another way.

type Lined = CSeriesBase & { marker: CMarker | null; setMarker(marker: CMarker | null): void };

const isFilledNet = ({ parent }: CSeriesBase): boolean =>
  parent instanceof CRadarChart && parent.radarStyle === RADAR_STYLE_FILLED;
/** With depth, lines are ribbons: they are filled, as some nets are. */
export const isLined = (series: CSeriesBase): series is Lined =>
  (series instanceof CLineSeries || series instanceof CScatterSeries || series instanceof CRadarSeries) &&
  (series.parent as CChartBase | null)?.b3D !== true &&
  !isFilledNet(series);
/** Surfaces have the colours of their heights, and pies those of their points. */
export const hasColour = (series: CSeriesBase): boolean =>
  !(series instanceof CSurfaceSeries || series instanceof CPieSeries) && !series.isVaryColors();

const plain = (fill: CUniFill | null | undefined): CUniFill | null => (fill?.fill instanceof CSolidFill ? fill : null);

function colourOf(series: CSeriesBase): CUniFill | null {
  if (!hasColour(series)) return null;
  const { Fill, ln } = series.spPr ?? {};
  return isLined(series) ? (plain(ln?.Fill) ?? plain(series.marker?.spPr?.Fill) ?? plain(Fill)) : plain(Fill);
}

function giveColour(series: CSeriesBase, colour: CUniFill): void {
  if (!hasColour(series)) return;
  const look = series.spPr?.createDuplicate() ?? new CSpPr();
  if (!isLined(series)) look.setFill(colour.createDuplicate());
  else if (!look.ln?.isNoFillLine()) {
    const line = look.ln?.createDuplicate() ?? new CLn();
    line.setFill(colour.createDuplicate());
    look.setLn(line);
  }
  series.setSpPr(look);
  if (!isLined(series)) return;
  const marker = series.marker?.createDuplicate() ?? new CMarker();
  const symbol = marker.spPr?.createDuplicate() ?? new CSpPr();
  symbol.setFill(colour.createDuplicate());
  marker.setSpPr(symbol);
  series.setMarker(marker);
}

/** Styles have no more than a line for the series of a net: a filled one has the colour of its line. */
export function fillNet(series: CSeriesBase): void {
  const { Fill, ln } = series.spPr ?? {};
  if (!isFilledNet(series) || Fill?.isVisible() || !ln?.Fill) return;
  const look = series.spPr!.createDuplicate();
  look.setFill(ln.Fill.createDuplicate());
  series.setSpPr(look);
}

/** Changes the looks of a chart, but neither shows the lines and the markers that its kind hides, nor empties its nets. */
export function keepKind({ chart }: CChartSpace, change: () => void): void {
  const isHidden = (part: Pick<Lined, 'spPr'>): boolean => part.spPr?.ln?.isNoFillLine() === true;
  const all = chart?.plotArea?.getAllSeries() ?? [];
  const hidden = all.filter(isLined).flatMap((series) => {
    const parts = [series, ...series.dPt];
    return parts.map((part) => ({
      part,
      hasNoLine: isHidden(series) || isHidden(part),
      hasNoMarker: part.marker?.symbol === SYMBOL_NONE,
    }));
  });
  change();
  for (const { part, hasNoLine, hasNoMarker } of hidden) {
    if (hasNoLine && !isHidden(part)) hideLine(part);
    if (hasNoMarker) part.marker?.setSymbol(SYMBOL_NONE);
  }
  for (const series of all) fillNet(series);
}

export function hideLine(part: Pick<Lined, 'spPr' | 'setSpPr'>): void {
  const look = part.spPr?.createDuplicate() ?? new CSpPr();
  look.setLn(CreateNoFillLine());
  part.setSpPr(look);
}

/** Lets the markers and the line of a series be seen again where a kind of chart shows them. */
export function revealSeries({ chartStyle, chartColors }: CChartSpace, series: CSeriesBase, type: number): void {
  if (!isLined(series)) return;
  if (series instanceof CScatterSeries)
    series.setSmooth(type === Kind.scatterSmooth || type === Kind.scatterSmoothMarker);
  const colour = colourOf(series);
  const isMarkerHidden = series.marker?.symbol === SYMBOL_NONE && getIsMarkerByType(type);
  const isLineHidden = series.spPr?.ln?.isNoFillLine() === true && getIsLineByType(type);
  if (isMarkerHidden) {
    const symbol = chartStyle?.markerLayout?.symbol ?? null;
    series.marker!.setSymbol(symbol);
    for (const { marker } of series.dPt) if (marker?.symbol === SYMBOL_NONE) marker.setSymbol(symbol);
  }
  if (isLineHidden) {
    series.spPr!.setLn(null);
    if (chartStyle && chartColors) fillLooks(series, chartStyle, chartColors);
  }
  if (colour && (isMarkerHidden || isLineHidden)) giveColour(series, colour);
}

/** Each kind of chart has places of its own for labels. */
export function fitLabels(labels: CDLbls | null | undefined, chart: CChartBase | null): void {
  if (!labels) return;
  const places = chart?.getPossibleDLblsPosition() ?? [];
  for (const one of [labels, ...labels.dLbl])
    if (one.dLblPos !== null && !places.includes(one.dLblPos)) one.setDLblPos(null);
}

export function fitAllLabels(chart: CChartBase): void {
  for (const { dLbls } of [chart, ...chart.series, ...chart.filteredSeries]) fitLabels(dLbls, chart);
}

/** Labels on slices are large and tell shares. Beside bars and points there is neither the room for that nor a whole. */
function leaveSlices(labels: CDLbls): void {
  for (const one of [labels, ...labels.dLbl]) {
    if (one.showPercent) one.setShowVal(true);
    one.setShowPercent(false);
    one.setTxPr(null);
    one.setSpPr(null);
  }
}

/** Something new looks as the style of the chart says. */
export function styleNew({ chartStyle, chartColors }: CChartSpace, part: CBaseChartObject): void {
  if (chartStyle && chartColors) part.applyChartStyle(chartStyle, chartColors);
}

/** What curve a trend line is stands there as the style of the chart says. */
export function labelTrendline(space: CChartSpace, line: CTrendLine): void {
  if (!line.isLabelled || line.trendlineLbl) return;
  const label = new CDLbl();
  line.setTrendlineLbl(label);
  styleNew(space, label);
}

/** What is below zero may be left empty. */
const canInvert = (series: CSeriesBase): series is CBarSeries | CBubbleSeries =>
  series instanceof CBarSeries || series instanceof CBubbleSeries;

/** Gives a series that stands in its chart what another one had for itself, as far as its kind can have it. */
export function takeLooks(series: CSeriesBase, old: CSeriesBase): void {
  const colour = colourOf(old);
  if (colour) giveColour(series, colour);
  const isSameKind = series.constructor === old.constructor;
  if (isSameKind || (!isLined(series) && !isLined(old) && hasColour(series) && hasColour(old)))
    for (const point of old.dPt) series.addDPt(point.createDuplicate());
  if (canInvert(series) && canInvert(old)) series.setInvertIfNegative(old.invertIfNegative);
  const chart = series.parent as CChartBase | null;
  const labels = (old.dLbls ?? (old.parent as CChartBase | null)?.dLbls)?.createDuplicate();
  if (labels) {
    fitLabels(labels, chart);
    // Where somebody has put a label beside its slice, there may be a bar now.
    if (!isSameKind) for (const label of labels.dLbl) label.setLayout(null);
    const isFromPie = old instanceof CPieSeries && !isSameKind;
    if (isFromPie) leaveSlices(labels);
    series.setDLbls(labels);
    const space = isFromPie ? series.getChartSpace() : null;
    if (space) styleNew(space, labels);
  }
  if (old.datalabelsRange) series.setDatalabelsRange(old.datalabelsRange.createDuplicate());
  if (!series.supportsErrorBars()) return;
  for (const bars of old.errBars) series.addErrBars(bars.createDuplicate());
  for (const line of old.trendlines) series.addTrendline(line.createDuplicate());
}
