import { LineJoinType } from '../../base/codes/drawing.ts';
import { g_clr_accent1, g_clr_bg1, g_clr_dk1, g_clr_lt1, g_clr_tx1 } from '../../base/codes/schemeColors.ts';
import { CColorMod } from '../../format/colors/CColorModifiers.ts';
import type { ColorContext } from '../../format/colors/colorKinds.ts';
import { FormatRGBAColor } from '../../format/colors/FormatRGBAColor.ts';
import { CUniFill } from '../../format/fills/CUniFill.ts';
import { CreateNoFillUniFill, CreateSolidFillRGB } from '../../format/fills/createFill.ts';
import { CSolidFill } from '../../format/fills/fillKinds.ts';
import { CLn } from '../../format/lines/CLn.ts';
import { LineJoin } from '../../format/lines/lineParts.ts';
import type { CSpPr } from '../../format/shape/CSpPr.ts';
import type { CChartSpace } from '../model/CChartSpace.ts';
import type { CDPt } from '../model/formats.ts';
import type { CBarSeries, CBubbleSeries, CSeriesBase } from '../model/series.ts';
import {
  CreateColorMapByIndex,
  CreateUnifillSolidFillSchemeColor,
  getArrayFillsFromBase,
} from '../model/seriesFills.ts';
import { PlotAreaPart, PointPart, SeriesPart } from '../selection/ChartPart.ts';
import type { Look } from './ChartPicture.ts';

const thin = 9525;
const pointWidth = 12_700;
const styleGroup = 8;
/** The widths of the lines of series, in EMU, for each group of styles. */
const seriesWidths = [28_575, 47_625, 47_625, 66_675, 47_625, 47_625];

/** A colour of the theme for each group of styles, darker or lighter by an amount. */
type StyleColors = readonly (readonly [last: number, slot: number, amount: number])[];

const chartArea: StyleColors = [
  [32, g_clr_bg1, 0],
  [40, g_clr_lt1, 0],
  [Infinity, g_clr_dk1, 0],
];
const chartOutline: StyleColors = [
  [32, g_clr_tx1, 0.75],
  [40, g_clr_dk1, 0.75],
  [Infinity, g_clr_lt1, 0],
];
const lines: StyleColors = [
  [32, g_clr_tx1, 0.75],
  [40, g_clr_dk1, 0.75],
  [Infinity, g_clr_lt1, 0.9],
];
const strongLines: StyleColors = [
  [32, g_clr_tx1, 0],
  [34, g_clr_dk1, 0],
  [40, g_clr_dk1, -0.25],
  [Infinity, g_clr_lt1, 0],
];
const accentStyles = 35;
const strongestFill = 3;

/** Nobody tells more of them apart. */
const mostFills = 1000;

/** The fills and the lines of a chart: those of its style, and above them what its parts have for themselves. */
export class ChartLooks {
  private readonly space: CChartSpace;
  private readonly context: ColorContext;
  /** The thinnest line of the theme: those of charts are as wide, where nothing else is said. */
  private readonly themeLine: CLn | null;
  private readonly thinWidth: number;
  private readonly styleFills = new Map<number, CUniFill[]>();

  constructor(space: CChartSpace) {
    this.space = space;
    const { theme, slide, layout, master, colorMap } = space.getParentObjects();
    this.context = [theme, slide, layout, master, new FormatRGBAColor(), space.clrMapOvr ?? colorMap ?? null];
    this.themeLine = theme?.getLnStyle(1) ?? null;
    this.thinWidth = this.themeLine?.w ?? thin;
  }

  private get style(): number {
    return this.space.style ?? 2;
  }

  private ofStyle(colors: StyleColors): CUniFill {
    const [, slot, amount] = colors.find(([last]) => this.style <= last)!;
    return CreateUnifillSolidFillSchemeColor(slot, amount);
  }

  /** Letters are dark, but on the dark ground of the last styles. */
  get textFill(): CUniFill {
    return CreateUnifillSolidFillSchemeColor(this.style > 40 ? g_clr_lt1 : g_clr_tx1, 0);
  }

  /** Fills over each other: the last that says something is seen. */
  fill(...layers: (CUniFill | null | undefined)[]): CUniFill {
    const fill = new CUniFill();
    fill.merge(layers.findLast((layer) => layer?.fill)?.createDuplicate());
    fill.calculate(...this.context);
    return fill;
  }

  plainFill(r: number, g: number, b: number): CUniFill {
    return this.fill(CreateSolidFillRGB(r, g, b));
  }

  line(width: number, color: CUniFill | null, ...layers: (CLn | null | undefined)[]): CLn {
    const line = new CLn();
    line.w = width;
    if (color) line.Fill = color.createDuplicate();
    for (const layer of layers) if (layer) line.merge(layer.createDuplicate());
    line.calculate(...this.context);
    return line;
  }

  /** What a part has for itself alone. */
  own(part: CSpPr | null | undefined): Look {
    return { brush: part?.Fill ? this.fill(part.Fill) : null, pen: part?.ln ? this.line(thin, null, part.ln) : null };
  }

  /** The look of a box around something: it is taken hold of even where it isn't seen. */
  box(part: CSpPr | null | undefined): Look {
    const { brush, pen = null } = this.own(part);
    return { brush: brush ?? CreateNoFillUniFill(), pen };
  }

  /** The newer kinds of charts take the look of their ground from their style. */
  private ofChartStyle(name: 'chartArea' | 'plotArea'): CSpPr | null {
    const { chart, chartColors, chartStyle } = this.space;
    const entry = chartStyle?.[name];
    if (!entry || !chart || !chartColors || !this.space.isChartEx()) return null;
    return chart.getSpPrFormStyleEntry(entry, chartColors.generateColors(1), 0);
  }

  /** On slides a chart that says nothing lets what lies behind it show through. */
  private get isOnSlide(): boolean {
    return Boolean(this.context[1] ?? this.context[2] ?? this.context[3]);
  }

  /** The room of the whole chart. */
  chartArea(): Look {
    const { spPr } = this.space;
    if (this.isOnSlide) return this.own(spPr);
    const styled = this.ofChartStyle('chartArea');
    return {
      brush: this.fill(this.ofStyle(chartArea), styled?.Fill, spPr?.Fill),
      pen: this.line(this.thinWidth, this.ofStyle(chartOutline), styled?.ln, spPr?.ln),
    };
  }

  plotArea(isPlain: boolean): Look {
    const { style } = this;
    const area = this.space.chart?.plotArea;
    const own = area?.spPr;
    const isOfAccent = style >= accentStyles && style <= 40;
    const isOfPage = style <= 32;
    const color = isOfAccent
      ? CreateUnifillSolidFillSchemeColor(g_clr_accent1 + style - accentStyles, 0.2)
      : CreateUnifillSolidFillSchemeColor(isOfPage ? g_clr_bg1 : g_clr_dk1, style <= 34 ? 0.2 : 0.95);
    const usual = isPlain || (isOfPage && this.isOnSlide) ? CreateNoFillUniFill() : color;
    return {
      brush: this.fill(usual, this.ofChartStyle('plotArea')?.Fill, own?.Fill),
      pen: own?.ln ? this.line(thin, null, own.ln) : null,
      part: area ? new PlotAreaPart(area) : null,
    };
  }

  /** Lines of axes and grids: darker or lighter than the style says, as the lines of the theme are. */
  axisLine(own: CSpPr | null | undefined): CLn {
    const color = this.ofStyle(lines);
    const ofTheme = this.themeLine?.Fill?.fill;
    if (ofTheme instanceof CSolidFill) for (const mod of ofTheme.color?.Mods?.Mods ?? []) color.addColorMod(mod);
    return this.line(this.thinWidth, color, own?.ln);
  }

  /** Lines that connect what belongs together: of error bars, from high to low, from points to the axis. */
  strongLine(own: CSpPr | null | undefined): CLn {
    return this.line(this.thinWidth, this.ofStyle(strongLines), own?.ln);
  }

  /** A plain black line, unless the bars say otherwise. */
  errorLine(own: CSpPr | null | undefined): CLn {
    return this.line(pointWidth, CreateSolidFillRGB(0, 0, 0), own?.ln);
  }
  upDownBar(own: CSpPr | null | undefined, isUp: boolean): Look {
    const color = CreateUnifillSolidFillSchemeColor(isUp ? g_clr_lt1 : g_clr_dk1, 0);
    return { brush: this.fill(color, own?.Fill), pen: this.line(this.thinWidth, this.ofStyle(strongLines), own?.ln) };
  }

  /** The fill that the style has for one of so many series or points. Files number them as they like. */
  styleFill(index: number, given: number): CUniFill {
    const count = Math.min(given, mostFills);
    let fills = this.styleFills.get(count);
    if (!fills) {
      const group = (this.style - 1) % styleGroup;
      fills = getArrayFillsFromBase(CreateColorMapByIndex(group + 1), count);
      this.styleFills.set(count, fills);
    }
    return fills[Math.abs(index) % count]!;
  }

  private base(series: CSeriesBase, index: number | null): CUniFill {
    if (index !== null && series.isVaryColors()) return this.styleFill(index, Math.max(1, series.getValuesCount()));
    const last = Math.max(0, ...this.space.getAllSeries().map(({ idx }) => idx ?? 0));
    return this.styleFill(series.idx ?? 0, last + 1);
  }

  /** Strong styles paint areas as the strongest fill of the theme does. */
  private strong(color: CUniFill): CUniFill {
    const { style } = this;
    const isStrong = (style > 16 && style <= 32) || style > 40;
    const [theme] = this.context;
    const base = color.fill instanceof CSolidFill ? color.fill.color : null;
    return isStrong && theme && base ? theme.getFillStyle(strongestFill, base) : color;
  }

  private point(series: CSeriesBase, index: number | null): CDPt | null {
    return index === null ? null : series.getDptByIdx(index);
  }

  part(series: CSeriesBase, index: number | null): SeriesPart | PointPart {
    return index === null || index < 0 ? new SeriesPart(series) : new PointPart(series, index);
  }

  /** What is filled: a bar, a slice, an area; of one point, or of the series. */
  area(series: CSeriesBase, index: number | null): Look {
    const own = this.point(series, index)?.spPr;
    const line = series.spPr?.ln || own?.ln;
    return {
      brush: this.fill(this.strong(this.base(series, index)), series.spPr?.Fill, own?.Fill),
      pen: line ? this.line(thin, null, series.spPr?.ln, own?.ln) : null,
      part: this.part(series, index),
    };
  }

  /** The same for a point that may be below zero: series can have such points empty. */
  signedArea(series: CBarSeries | CBubbleSeries, index: number, value: number): Look {
    const look = this.area(series, index);
    if (value >= 0 || !series.invertIfNegative) return look;
    const pen = look.pen ?? this.line(thin, look.brush ?? null);
    return { ...look, pen, brush: this.fill(CreateUnifillSolidFillSchemeColor(g_clr_bg1, 0)) };
  }

  /** The line through the points of a series, or the part of it that ends at one. */
  seriesLine(series: CSeriesBase, index: number | null = null): CLn {
    const width = seriesWidths[Math.floor((this.style - 1) / styleGroup)] ?? seriesWidths[0]!;
    const own = this.point(series, index)?.spPr;
    const line = this.line(width, this.base(series, index), series.spPr?.ln, own?.ln);
    line.Join ??= new LineJoin(LineJoinType.Round);
    return line;
  }

  marker(series: CSeriesBase, index: number, ...own: (CSpPr | null | undefined)[]): Look {
    const color = this.base(series, index);
    return {
      brush: this.fill(color, ...own.map((one) => one?.Fill)),
      pen: this.line(thin, color, ...own.map((one) => one?.ln)),
      part: this.part(series, index),
    };
  }

  /** The same colour darker, as sides that turn away from the light have it. */
  shade({ brush, part = null }: Look, amount: number): Look {
    if (!brush?.isVisible()) return { brush: null, pen: null, part };
    const shaded = brush.createDuplicate();
    shaded.addColorMod(new CColorMod('shade', amount));
    shaded.calculate(...this.context);
    return { brush: shaded, pen: null, part };
  }
}
