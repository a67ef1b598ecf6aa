import type { CUniFill } from '../../format/fills/CUniFill.ts';
import type { CLn } from '../../format/lines/CLn.ts';
import { CSpPr } from '../../format/shape/CSpPr.ts';
import type { CTextBody } from '../../shapes/objects/text/CTextBody.ts';
import type { Box } from '../drawing/ChartPicture.ts';
import type { CAxisBase } from '../model/axes.ts';
import type { CChart } from '../model/CChart.ts';
import type { CChartSpace } from '../model/CChartSpace.ts';
import type { CPlotArea } from '../model/CPlotArea.ts';
import { LAYOUT_MODE_EDGE, LAYOUT_MODE_FACTOR, LAYOUT_TARGET_INNER } from '../model/constants.ts';
import { CDataPoint, type CSeries } from '../model/extendedSeries.ts';
import { CChartWall, CDPt, CMarker, type CTrendLine } from '../model/formats.ts';
import type { CSeriesBase } from '../model/series.ts';
import { type FormattedElement, writeOwnText } from '../model/textFormatting.ts';
import { type CChartText, CDLbl, CDLbls, CLayout, CLegendEntry, type CTitle } from '../model/texts.ts';
import type { CBarChart, CChartBase, CStockChart } from '../model/typedCharts.ts';

/** The numbers by which the kinds are told apart. */
const joints = { hiLowLines: 0, dropLines: 1, serLines: 2, upBars: 3, downBars: 4 } as const;

interface WithLook {
  readonly spPr: CSpPr | null;
  setSpPr(spPr: CSpPr | null): void;
}

/** The record for fills and lines, made where there is none. */
function lookOf(record: WithLook): CSpPr {
  if (!record.spPr) record.setSpPr(new CSpPr());
  return record.spPr!;
}

interface WithText extends FormattedElement {
  readonly tx: CChartText | null;
  setTx(text: CChartText): void;
}

const writeOwn = (element: WithText, shown: string): CTextBody => element.tx?.rich ?? writeOwnText(element, shown);

interface WithLayout {
  readonly layout: CLayout | null;
  setLayout(layout: CLayout | null): void;
}

/** What stands at a place of the chart, whatever its own place would be. */
function putTo(record: WithLayout | null, { x, y }: Box, { extX, extY }: CChartSpace): CLayout | null {
  if (!record) return null;
  const layout = record.layout?.createDuplicate() ?? new CLayout();
  layout.setXMode(LAYOUT_MODE_EDGE);
  layout.setYMode(LAYOUT_MODE_EDGE);
  layout.setX(x / extX);
  layout.setY(y / extY);
  record.setLayout(layout);
  return layout;
}

/**
 * What people take hold of in a chart: each layout gives its paintings the parts that they show. A part names records of
 * the model, and is the same as another one that names them.
 */
export abstract class ChartPart<Owner extends object = object> {
  /** What a press selects before this, and Escape after it. */
  readonly above: ChartPart | null = null;
  /** It lies behind the others: whatever is near goes before it. */
  readonly isGround: boolean = false;
  /** It is seen at several places, each by itself. */
  readonly isScattered: boolean = false;
  readonly hasFill: boolean = true;
  readonly canMove: boolean = false;

  constructor(
    readonly owner: Owner,
    readonly index = -1,
  ) {}

  is(other: ChartPart | null | undefined): boolean {
    return other?.constructor === this.constructor && other.owner === this.owner && other.index === this.index;
  }

  /** Whether something that shows another part shows this one, too: a point is a part of its series. */
  holds(other: ChartPart | null): boolean {
    return other !== null && (this.is(other) || this.holds(other.above));
  }

  /** The record for its fill and line; null where it has none. */
  protected abstract getLook(): CSpPr | null;

  setFill(fill: CUniFill | null): void {
    this.getLook()?.setFill(fill);
  }
  setLine(line: CLn | null): void {
    this.getLook()?.setLn(line);
  }

  /** What says how its text looks. */
  getText(): FormattedElement | null {
    return null;
  }
  /** What somebody writes in. A text that the chart puts together becomes the part's own one by that. */
  needText(_shown: string): CTextBody | null {
    return null;
  }
  readonly canWrite: boolean = false;

  /** Gives it another box in the chart. */
  moveTo(_box: Box, _before: Box, _space: CChartSpace): void {}
  /** False where the chart would not be one without it. */
  remove(): boolean {
    return false;
  }
}

/** The title of the chart or of an axis. */
export class TitlePart extends ChartPart<CChart | CAxisBase> {
  override readonly canMove = true;

  get title(): CTitle | null {
    return this.owner.title;
  }
  protected override getLook(): CSpPr | null {
    return this.title && lookOf(this.title);
  }
  override getText(): CTitle | null {
    return this.title;
  }
  override readonly canWrite = true;
  override needText(shown: string): CTextBody | null {
    return this.title && writeOwn(this.title, shown);
  }
  override moveTo(box: Box, _before: Box, space: CChartSpace): void {
    putTo(this.title, box, space);
  }
  override remove(): boolean {
    const { owner } = this;
    owner.setTitle(null);
    if ('setAutoTitleDeleted' in owner) owner.setAutoTitleDeleted(true);
    return true;
  }
}

export class LegendPart extends ChartPart<CChart> {
  override readonly canMove = true;

  protected override getLook(): CSpPr | null {
    return this.owner.legend && lookOf(this.owner.legend);
  }
  override getText(): FormattedElement | null {
    return this.owner.legend;
  }
  override moveTo(box: Box, _before: Box, space: CChartSpace): void {
    putTo(this.owner.legend, box, space);
  }
  override remove(): boolean {
    this.owner.setLegend(null);
    return true;
  }
}

export class LegendEntryPart extends ChartPart<CChart> {
  override readonly above = new LegendPart(this.owner);
  override readonly hasFill = false;

  private getEntry(): CLegendEntry | null {
    const { legend } = this.owner;
    const known = legend?.legendEntryes.find(({ idx }) => idx === this.index);
    if (known || !legend) return known ?? null;
    const entry = new CLegendEntry();
    entry.setIdx(this.index);
    legend.addLegendEntry(entry);
    return entry;
  }
  protected override getLook(): null {
    return null;
  }
  override getText(): FormattedElement | null {
    return this.getEntry();
  }
  override remove(): boolean {
    this.getEntry()?.setDelete(true);
    return true;
  }
}

type Marked = CSeriesBase & { marker?: CMarker | null; setMarker?(marker: CMarker | null): void };

/** A series. Those that are lines have no fill themselves: their markers have one. */
export class SeriesPart extends ChartPart<CSeriesBase> {
  protected override getLook(): CSpPr {
    return lookOf(this.owner);
  }

  /** What its points had for themselves gives way. */
  override setFill(fill: CUniFill | null): void {
    const series: Marked = this.owner;
    if (series.setMarker) {
      if (!series.marker) series.setMarker(new CMarker());
      lookOf(series.marker!).setFill(fill);
      for (const { marker } of series.dPt) marker?.spPr?.setFill(null);
      return;
    }
    super.setFill(fill);
    for (const { spPr } of series.dPt) spPr?.setFill(null);
  }
  override setLine(line: CLn | null): void {
    super.setLine(line);
    for (const { spPr } of this.owner.dPt) spPr?.setLn(null);
  }

  /** A chart keeps its last series: without one it could not be told what it is. */
  override remove(): boolean {
    const { owner: series } = this;
    const area = (series.parent as CChartBase | null)?.getPlotArea();
    if (!area || area.getAllSeries().length < 2) return false;
    area.removeSeries(series);
    return true;
  }
}

export class PointPart extends ChartPart<CSeriesBase> {
  override readonly above = new SeriesPart(this.owner);

  private getPoint(): CDPt {
    const { owner: series, index } = this;
    const known = series.getDptByIdx(index);
    if (known) return known;
    const point = new CDPt();
    point.setIdx(index);
    series.addDPt(point);
    return point;
  }
  protected override getLook(): CSpPr {
    return lookOf(this.getPoint());
  }
  override setFill(fill: CUniFill | null): void {
    const series: Marked = this.owner;
    if (!series.setMarker) {
      super.setFill(fill);
      return;
    }
    const point = this.getPoint();
    if (!point.marker) point.setMarker(series.marker?.createDuplicate() ?? new CMarker());
    lookOf(point.marker!).setFill(fill);
  }
}

/** The labels at the points of a series. */
export class LabelsPart extends ChartPart<CSeriesBase> {
  private getLabels(): CDLbls {
    const { owner: series } = this;
    if (!series.dLbls) {
      const ofChart = (series.parent as CChartBase | null)?.dLbls;
      series.setDLbls(ofChart?.createDuplicate() ?? new CDLbls());
    }
    return series.dLbls!;
  }
  protected override getLook(): CSpPr {
    return lookOf(this.getLabels());
  }
  override getText(): FormattedElement {
    return this.getLabels();
  }
  override remove(): boolean {
    this.getLabels().setDeleteValue(true);
    return true;
  }
}

export class LabelPart extends ChartPart<CSeriesBase> {
  override readonly above = new LabelsPart(this.owner);
  override readonly canMove = true;

  constructor(
    series: CSeriesBase,
    index: number,
    /** The label as it was laid out. */
    private readonly label: CDLbl,
    /** Where its middle would stand if nobody had moved it. */
    private readonly home: readonly [x: number, y: number],
  ) {
    super(series, index);
  }

  protected override getLook(): CSpPr | null {
    const stored = this.label.checkDlbl();
    return stored && lookOf(stored);
  }
  override getText(): FormattedElement | null {
    return this.label.checkDlbl();
  }
  override readonly canWrite = true;
  override needText(shown: string): CTextBody | null {
    const stored = this.label.checkDlbl();
    stored?.setShowDlblsRange(false);
    return stored && writeOwn(stored, shown);
  }

  /** Labels go along with their points: they keep their distance from where they would stand. */
  override moveTo({ x, y, w, h }: Box, _before: Box, { extX, extY }: CChartSpace): void {
    const stored = this.label.checkDlbl();
    if (!stored) return;
    const layout = stored.layout?.createDuplicate() ?? new CLayout();
    const [homeX, homeY] = this.home;
    const isMirrored = (this.label.pt?.val ?? 0) < 0;
    layout.setX((layout.xMode === LAYOUT_MODE_EDGE ? x : x + w / 2 - homeX) / extX);
    layout.setY((layout.yMode === LAYOUT_MODE_EDGE ? y : (isMirrored ? -1 : 1) * (y + h / 2 - homeY)) / extY);
    stored.setLayout(layout);
  }
  override remove(): boolean {
    const stored = this.label.checkDlbl();
    stored?.setDelete(true);
    return stored !== null;
  }
}

/** An axis with what is written along it. */
export class AxisPart extends ChartPart<CAxisBase> {
  protected override getLook(): CSpPr {
    return lookOf(this.owner);
  }
  override getText(): FormattedElement {
    return this.owner;
  }
  override remove(): boolean {
    this.owner.setDelete(true);
    return true;
  }
}

export class GridPart extends ChartPart<CAxisBase> {
  constructor(
    axis: CAxisBase,
    private readonly isMajor: boolean,
  ) {
    super(axis, Number(isMajor));
  }
  protected override getLook(): CSpPr | null {
    return this.isMajor ? this.owner.majorGridlines : this.owner.minorGridlines;
  }
  override remove(): boolean {
    if (this.isMajor) this.owner.setMajorGridlines(null);
    else this.owner.setMinorGridlines(null);
    return true;
  }
}

type Joining = Pick<CStockChart, 'dropLines' | 'hiLowLines' | 'upDownBars'> &
  Pick<CStockChart, 'setDropLines' | 'setHiLowLines' | 'setUpDownBars'> &
  Pick<CBarChart, 'serLines' | 'setSerLines'>;

/** What joins the series of a chart at each point: lines from the highest to the lowest or to the axis, and bars. */
export class JointPart extends ChartPart<CChartBase> {
  override readonly isScattered = true;

  constructor(
    chart: CChartBase,
    private readonly kind: keyof typeof joints,
  ) {
    super(chart, joints[kind]);
  }

  private get chart(): Partial<Joining> {
    return this.owner as CChartBase & Partial<Joining>;
  }
  protected override getLook(): CSpPr | null {
    const { chart, kind } = this;
    if (kind !== 'upBars' && kind !== 'downBars') return chart[kind] ?? null;
    const { upDownBars: bars } = chart;
    if (bars && !bars[kind]) bars[kind === 'upBars' ? 'setUpBars' : 'setDownBars'](new CSpPr());
    return bars?.[kind] ?? null;
  }
  override remove(): boolean {
    const { chart, kind } = this;
    if (kind === 'hiLowLines') chart.setHiLowLines?.(null);
    else if (kind === 'dropLines') chart.setDropLines?.(null);
    else if (kind === 'serLines') chart.setSerLines?.(null);
    else chart.setUpDownBars?.(null);
    return true;
  }
}

export class TrendlinePart extends ChartPart<CTrendLine> {
  protected override getLook(): CSpPr {
    return lookOf(this.owner);
  }
  override remove(): boolean {
    const series = this.owner.parent as CSeriesBase | null;
    series?.removeTrendlines(series.trendlines.indexOf(this.owner), 1);
    return series !== null;
  }
}

/** What is written beside a trend line. */
export class TrendlineLabelPart extends ChartPart<CTrendLine> {
  override readonly canMove = true;
  override readonly canWrite = true;

  private getLabel(): CDLbl {
    if (!this.owner.trendlineLbl) this.owner.setTrendlineLbl(new CDLbl());
    return this.owner.trendlineLbl!;
  }
  protected override getLook(): CSpPr {
    return lookOf(this.getLabel());
  }
  override getText(): FormattedElement {
    return this.getLabel();
  }
  override needText(shown: string): CTextBody {
    return writeOwn(this.getLabel(), shown);
  }
  override moveTo(box: Box, _before: Box, space: CChartSpace): void {
    putTo(this.getLabel(), box, space);
  }
  override remove(): boolean {
    this.owner.setShowLabel(false);
    return true;
  }
}

/** The ground between the axes. */
export class PlotAreaPart extends ChartPart<CPlotArea> {
  override readonly isGround = true;
  override readonly canMove = true;

  protected override getLook(): CSpPr {
    return lookOf(this.owner);
  }
  override moveTo(box: Box, _before: Box, space: CChartSpace): void {
    const layout = putTo(this.owner, box, space)!;
    layout.setLayoutTarget(LAYOUT_TARGET_INNER);
    layout.setWMode(LAYOUT_MODE_FACTOR);
    layout.setHMode(LAYOUT_MODE_FACTOR);
    layout.setW(box.w / space.extX);
    layout.setH(box.h / space.extY);
  }
}

const walls = ['Floor', 'SideWall', 'BackWall'] as const;
const wallNames = ['floor', 'sideWall', 'backWall'] as const;

/** What stands around a chart with depth: the floor, the wall beside it and that behind. */
export class WallPart extends ChartPart<CChart> {
  override readonly isGround = true;

  protected override getLook(): CSpPr {
    const { owner: chart, index } = this;
    if (!chart[wallNames[index]!]) chart[`set${walls[index]!}`](new CChartWall());
    return lookOf(chart[wallNames[index]!]!);
  }
}

/** The series of the newer kinds of charts. */
export class NewerSeriesPart extends ChartPart<CSeries> {
  protected override getLook(): CSpPr {
    return lookOf(this.owner);
  }
  override setFill(fill: CUniFill | null): void {
    super.setFill(fill);
    for (const { spPr } of this.owner.dataPt) spPr?.setFill(null);
  }
}

export class NewerPointPart extends ChartPart<CSeries> {
  override readonly above = new NewerSeriesPart(this.owner);

  protected override getLook(): CSpPr {
    const { owner: series, index } = this;
    let point = series.dataPt.find(({ idx }) => idx === index);
    if (!point) {
      point = new CDataPoint();
      point.setIdx(index);
      series.addDataPt(point);
    }
    return lookOf(point);
  }
}
