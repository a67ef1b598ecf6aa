import type { Book } from './Book.ts';
import type { Cursor } from './Cursor.ts';
import { formulaText } from './formulas.ts';
import { Kind } from './kinds.ts';

/** The records of a chart. What belongs to one stands behind it, between a beginning and an end. */
const Part = {
  series: 0x1003,
  format: 0x1006,
  line: 0x1007,
  area: 0x100a,
  text: 0x100d,
  legend: 0x1015,
  bars: 0x1017,
  lines: 0x1018,
  pie: 0x1019,
  areas: 0x101a,
  scatter: 0x101b,
  axis: 0x101d,
  range: 0x101f,
  axisLine: 0x1021,
  label: 0x1025,
  labelled: 0x1027,
  begin: 0x1033,
  end: 0x1034,
  depth: 0x103a,
  radar: 0x103e,
  surface: 0x103f,
  filledRadar: 0x1040,
  axes: 0x1041,
  groupOfSeries: 0x1045,
  source: 0x1051,
  cached: 0x1065,
} as const;

const wholeSeries = 0xffff;

export type ChartKind = 'bar' | 'line' | 'area' | 'pie' | 'doughnut' | 'scatter' | 'bubble' | 'radar';

/** Where values come from, and what they were last. */
export interface Source {
  formula?: string | undefined;
  cache: Map<number, string | number>;
}
export interface Series {
  name: Source;
  values: Source;
  categories: Source;
  sizes: Source;
  group: number;
  fill?: number;
  line?: number;
}
export interface Group {
  kind: ChartKind;
  isSecondary: boolean;
  isLying?: boolean;
  isStacked?: boolean;
  isWhole?: boolean;
  isFilled?: boolean;
  gap?: number;
}
export interface Axis {
  least?: number;
  most?: number;
  isLog?: boolean;
  isReversed?: boolean;
  hasGrid?: boolean;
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
  legend: number | undefined;
  isDeep = false;
  private readonly around: number[] = [];
  private last = 0;
  private named = 0;
  private words = '';
  /** The look of one point, not of its series. */
  private isOfPoint = false;
  private axis: Axis | undefined;
  private cached: 'values' | 'categories' | 'sizes' | undefined;

  constructor(private readonly book: Book) {}

  /** A chart that has lost its series shows nothing. */
  get isWhole(): boolean {
    return this.series.length > 0 && this.groups.length > 0;
  }

  read(kind: number, body: Cursor): void {
    if (kind === Part.begin) this.around.push(this.last);
    else if (kind === Part.end) this.around.pop();
    else this.take(kind, body);
    this.last = kind;
  }

  private addGroup(kind: ChartKind, more: Partial<Group> = {}): void {
    this.groups.push({ kind, isSecondary: this.axes.length > 1, ...more });
  }

  private take(kind: number, body: Cursor): void {
    const series = this.around.includes(Part.series) ? this.series.at(-1) : undefined;
    switch (kind) {
      case Part.series:
        this.series.push({ name: source(), values: source(), categories: source(), sizes: source(), group: 0 });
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
      case Part.format:
        this.isOfPoint = body.short() !== wholeSeries;
        return;
      case Part.line:
        if (series && !this.isOfPoint) {
          const color = body.long();
          body.skip(4);
          if (!(body.short() & 1)) series.line = color;
        }
        return;
      case Part.area:
        if (series && !this.isOfPoint) {
          const color = body.long();
          body.skip(6);
          if (!(body.short() & 1)) series.fill = color;
        }
        return;
      case Part.label:
        this.words = '';
        return;
      case Part.labelled:
        if (this.words) this.titles.set(body.short(), this.words);
        return;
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
      case Part.axisLine:
        if (this.axis && body.short() === 1) this.axis.hasGrid = true;
        return;
      case Part.depth:
        this.isDeep = true;
        return;
      case Part.cached:
        this.cached = ([undefined, 'values', 'categories', 'sizes'] as const)[body.short()];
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
    } else if (kind === Part.scatter) {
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
