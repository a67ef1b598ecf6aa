import type { Book } from './Book.ts';
import type { Cursor } from './Cursor.ts';
import { hexColor } from './colors.ts';
import { formulaText } from './formulas.ts';
import { Kind } from './kinds.ts';

/** The records of a chart. What belongs to one stands behind it, between a beginning and an end. */
const Part = {
  sheetNumber: 3,
  sheetText: 4,
  chart: 0x1002,
  series: 0x1003,
  format: 0x1006,
  line: 0x1007,
  marker: 0x1009,
  area: 0x100a,
  labels: 0x100c,
  text: 0x100d,
  group: 0x1014,
  legend: 0x1015,
  bars: 0x1017,
  lines: 0x1018,
  pie: 0x1019,
  areas: 0x101a,
  scatter: 0x101b,
  highToLow: 0x101c,
  axis: 0x101d,
  ticks: 0x101e,
  range: 0x101f,
  places: 0x1020,
  axisLine: 0x1021,
  usualText: 0x1024,
  label: 0x1025,
  font: 0x1026,
  labelled: 0x1027,
  frame: 0x1032,
  begin: 0x1033,
  end: 0x1034,
  plot: 0x1035,
  depth: 0x103a,
  upAndDown: 0x103d,
  radar: 0x103e,
  surface: 0x103f,
  filledRadar: 0x1040,
  axes: 0x1041,
  groupOfSeries: 0x1045,
  parent: 0x104a,
  trend: 0x104b,
  numberFormat: 0x104e,
  source: 0x1051,
  smoothness: 0x105d,
  pieOfPie: 0x1061,
  cached: 0x1065,
} as const;

const wholeSeries = 0xffff;
/** In the palette. */
const [firstFillColor, firstLineColor, usualColors] = [24, 32, 8];

export type ChartKind = 'bar' | 'line' | 'area' | 'pie' | 'doughnut' | 'scatter' | 'bubble' | 'radar';

/** Where values come from, and what they were last. */
export interface Source {
  formula?: string | undefined;
  cache: Map<number, string | number>;
}
/** How something is painted; null for no fill, or no line. What is left out is left to the program. */
export interface Look {
  fill?: number | null;
  /** The colour that the program chose. */
  usualFill?: number;
  line?: number | null;
  /** Of four, from -1 on. */
  width?: number;
  /** The form of the points on a line, and their size in twentieths of a point. */
  marker?: number;
  markerSize?: number;
  isSmooth?: boolean;
  /** What stands beside the points, by bits. */
  labels?: number;
}
export interface Trend {
  kind: number;
  order: number;
  forward: number;
  backward: number;
}
export interface Series {
  name: Source;
  values: Source;
  categories: Source;
  sizes: Source;
  group: number;
  look: Look;
  points: Map<number, Look>;
  trends: Trend[];
  /** Where the series only says more of another one: its number, from 1 on. */
  parent?: number;
}
export interface Group {
  kind: ChartKind;
  isSecondary: boolean;
  isLying?: boolean;
  isStacked?: boolean;
  isWhole?: boolean;
  isFilled?: boolean;
  gap?: number;
  /** What holds for series that say nothing of it. */
  look: Look;
  hasHighToLow?: boolean;
  hasUpAndDown?: boolean;
}
export interface Axis {
  least?: number;
  most?: number;
  isLog?: boolean;
  isReversed?: boolean;
  hasGrid?: boolean;
  /** Where its labels stand, and the marks beside them. */
  labels?: number;
  marks?: number;
  format?: string | undefined;
  font?: number;
}

const source = (): Source => ({ cache: new Map() });

/** Which title a text is. */
export const Title = { chart: 1, values: 2, categories: 3 } as const;

export class ChartReader {
  readonly series: Series[] = [];
  readonly groups: Group[] = [];
  /** The two of the usual values, then those of a second scale. */
  readonly axes: [categories: Axis, values: Axis][] = [];
  readonly titles = new Map<number, string>();
  /** The numbers of their fonts, and of that of all other texts. */
  readonly titleFonts = new Map<number, number>();
  font: number | undefined;
  legend: number | undefined;
  isDeep = false;
  /** The ground of all, and that behind the values. */
  readonly ground: Look = {};
  readonly plot: Look = {};
  private readonly around: number[] = [];
  private last = 0;
  private named = 0;
  private words = '';
  private textFont = 0;
  /** Whether the next text says how others look. */
  private isUsual = false;
  /** What the next records of a look are about. */
  private look: Look | undefined;
  private axis: Axis | undefined;
  private cached: 'values' | 'categories' | 'sizes' | undefined;

  constructor(readonly book: Book) {}

  /** Those that show values. */
  get shown(): Series[] {
    return this.series.filter(({ parent }) => parent === undefined);
  }

  /** A chart that has lost its series shows nothing. */
  get isWhole(): boolean {
    return this.series.length > 0 && this.groups.length > 0;
  }

  /**
   * Charts of other documents bring their numbers along, in a small sheet of their own: a series stands in one of its rows,
   * or in a column.
   */
  private readonly sheet = new Map<string, string | number>();

  private readCell(kind: number, body: Cursor): void {
    const place = `${body.short()},${body.short()}`;
    body.skip(3);
    this.sheet.set(place, kind === Part.sheetNumber ? body.double() : body.text(1));
  }

  /** Gives the series what stands in the sheet. */
  finish(): void {
    const { sheet, series } = this;
    if (sheet.size === 0) return;
    const inRows = series.some(
      ({ name: { cache } }, index) => cache.has(0) && cache.get(0) === sheet.get(`${index + 1},0`),
    );
    const categories = new Map<number, string | number>();
    for (const [place, value] of sheet) {
      const [row = 0, column = 0] = place.split(',').map(Number);
      const [owner, point] = inRows ? [row, column - 1] : [column, row - 1];
      if (point < 0) continue;
      if (owner === 0) categories.set(point, value);
      else if (typeof value === 'number') series[owner - 1]?.values.cache.set(point, value);
    }
    if (categories.size > 0) for (const one of series) one.categories.cache = categories;
  }

  read(kind: number, body: Cursor): void {
    if (kind === Part.begin) this.around.push(this.last);
    else if (kind === Part.end) this.around.pop();
    else this.take(kind, body);
    this.last = kind;
  }

  /** The colour that the program gives to what has none, as the digits of a colour. */
  usualColor(index: number, isLine: boolean): string {
    return hexColor(this.book.colors.rgb((isLine ? firstLineColor : firstFillColor) + (index % usualColors)));
  }

  private addGroup(kind: ChartKind, more: Partial<Group> = {}): void {
    this.groups.push({ kind, isSecondary: this.axes.length > 1, look: {}, ...more });
  }

  private take(kind: number, body: Cursor): void {
    if (kind === Part.sheetNumber || kind === Part.sheetText) {
      this.readCell(kind, body);
      return;
    }
    const series = this.around.includes(Part.series) ? this.series.at(-1) : undefined;
    switch (kind) {
      case Part.series:
        this.series.push({
          ...{ name: source(), values: source(), categories: source(), sizes: source(), group: 0 },
          ...{ look: {}, points: new Map(), trends: [] },
        });
        return;
      case Part.source:
        this.readSource(body, series);
        return;
      case Part.text: {
        body.skip(2);
        this.words = body.text(1);
        if (series && this.named === 0) series.name.cache.set(0, this.words);
        return;
      }
      case Part.groupOfSeries:
        if (series) series.group = body.short();
        return;
      case Part.parent:
        if (series) series.parent = body.short();
        return;
      case Part.trend:
        if (series) this.readTrend(body, series);
        return;
      case Part.format:
        this.look = this.lookOf(body.short(), series);
        return;
      case Part.frame:
        this.look = this.groundOf();
        return;
      case Part.line:
      case Part.marker:
      case Part.area:
      case Part.labels:
      case Part.smoothness:
        if (this.look) readLook(this.look, kind, body);
        return;
      case Part.usualText:
        this.isUsual = true;
        return;
      case Part.label:
        this.isUsual &&= this.last === Part.usualText;
        this.words = '';
        return;
      case Part.font: {
        const owner = this.around.at(-1);
        if (owner === Part.label) this.textFont = body.short();
        else if (owner === Part.axis && this.axis) this.axis.font = body.short();
        if (owner === Part.label && this.isUsual) this.font ??= this.textFont;
        return;
      }
      case Part.labelled: {
        const which = body.short();
        if (this.words) {
          this.titles.set(which, this.words);
          this.titleFonts.set(which, this.textFont);
        }
        return;
      }
      case Part.legend:
        body.skip(16);
        this.legend = body.byte();
        return;
      case Part.axes:
        this.axes.push([{}, {}]);
        return;
      case Part.axis:
        this.axis = this.axes.at(-1)?.[body.short()];
        return;
      case Part.range:
        this.readRange(body);
        return;
      case Part.places:
        body.skip(6);
        if (this.axis) this.axis.isReversed = (body.short() & 4) !== 0;
        return;
      case Part.ticks:
        if (this.axis) [this.axis.marks, , this.axis.labels] = [body.byte(), body.byte(), body.byte()];
        return;
      case Part.numberFormat:
        if (this.axis && this.around.at(-1) === Part.axis)
          this.axis.format = this.book.styles.numberFormat(body.short());
        return;
      case Part.highToLow: {
        const group = this.groups.at(-1);
        if (group && body.short() === 1) group.hasHighToLow = true;
        this.look = undefined;
        return;
      }
      case Part.upAndDown: {
        const group = this.groups.at(-1);
        if (group) group.hasUpAndDown = true;
        this.look = undefined;
        return;
      }
      case Part.axisLine:
        this.look = undefined;
        if (this.axis && body.short() === 1) this.axis.hasGrid = true;
        return;
      case Part.depth:
        this.isDeep = true;
        return;
      case Part.cached:
        this.cached = ([undefined, 'values', 'categories', 'sizes'] as const)[body.short()];
        return;
      case Kind.Palette:
        this.book.colors.readPalette(body);
        return;
      case Kind.Number:
      case Kind.Label: {
        const [point, at] = [body.short(), body.short()];
        body.skip(2);
        const value = kind === Kind.Number ? body.double() : body.text();
        if (this.cached) this.series[at]?.[this.cached].cache.set(point, value);
        return;
      }
      default:
        this.readKind(kind, body);
    }
  }

  /** The look of a whole series, of one of its points, or of all series of a group. */
  private lookOf(point: number, series: Series | undefined): Look | undefined {
    if (!series) return this.around.includes(Part.group) ? this.groups.at(-1)?.look : undefined;
    if (point === wholeSeries) return series.look;
    const look = series.points.get(point) ?? {};
    series.points.set(point, look);
    return look;
  }

  private groundOf(): Look | undefined {
    if (this.last === Part.plot) return this.plot;
    return this.around.at(-1) === Part.chart ? this.ground : undefined;
  }

  private readTrend(body: Cursor, { parent }: Series): void {
    const [kind, order] = [body.byte(), body.byte()];
    body.skip(10);
    const [forward, backward] = [body.double(), body.double()];
    this.series[(parent ?? 0) - 1]?.trends.push({ kind, order, forward, backward });
  }

  private readKind(kind: number, body: Cursor): void {
    if (kind === Part.bars) {
      body.skip(2);
      const [gap, flags] = [body.short(), body.short()];
      this.addGroup('bar', { gap, isLying: !!(flags & 1), isStacked: !!(flags & 2), isWhole: !!(flags & 4) });
    } else if (kind === Part.lines || kind === Part.areas) {
      const flags = body.short();
      this.addGroup(kind === Part.lines ? 'line' : 'area', { isStacked: !!(flags & 1), isWhole: !!(flags & 2) });
    } else if (kind === Part.pie) {
      body.skip(2);
      this.addGroup(body.short() ? 'doughnut' : 'pie');
    } else if (kind === Part.pieOfPie) this.addGroup('pie');
    else if (kind === Part.scatter) {
      if (body.left >= 6) body.skip(4);
      this.addGroup(body.left >= 2 && body.short() & 1 ? 'bubble' : 'scatter');
    } else if (kind === Part.radar || kind === Part.filledRadar)
      this.addGroup('radar', { isFilled: kind === Part.filledRadar });
    // What a surface shows, areas show, too.
    else if (kind === Part.surface) this.addGroup('area');
  }

  /** Ranges of cells for a series. Titles can have one, too: what it said is there. */
  private readSource(body: Cursor, series: Series | undefined): void {
    const [part, kind] = [body.byte(), body.byte()];
    this.named = part;
    body.skip(4);
    const length = body.short();
    const read = series && [series.name, series.values, series.categories, series.sizes][part];
    if (!read || kind !== 2) return;
    read.formula = formulaText(body, length, this.book, { base: { row: 0, column: 0 } });
  }

  private readRange(body: Cursor): void {
    const { axis } = this;
    if (!axis) return;
    const [least, most] = [body.double(), body.double()];
    body.skip(24);
    const flags = body.short();
    if (!(flags & 1)) axis.least = least;
    if (!(flags & 2)) axis.most = most;
    axis.isLog = !!(flags & 0x20);
    axis.isReversed = !!(flags & 0x40);
  }
}

const noLine = 5;
const auto = 1;

function readLook(look: Look, kind: number, body: Cursor): void {
  if (kind === Part.labels) look.labels = body.short();
  else if (kind === Part.smoothness) look.isSmooth = (body.short() & 1) !== 0;
  else if (kind === Part.line) {
    const [color, style, width, flags] = [body.long(), body.short(), body.signedShort(), body.short()];
    if (style === noLine) look.line = null;
    else if (!(flags & auto)) Object.assign(look, { line: color, width });
  } else if (kind === Part.area) {
    const color = body.long();
    body.skip(4);
    const [pattern, flags] = [body.short(), body.short()];
    if (pattern === 0) look.fill = null;
    else if (flags & auto) look.usualFill = color;
    else look.fill = color;
  } else {
    body.skip(8);
    const [form, flags] = [body.short(), body.short()];
    if (flags & auto) return;
    look.marker = form;
    body.skip(4);
    if (body.left >= 4) look.markerSize = body.long();
  }
}
