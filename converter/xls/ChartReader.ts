import type { Book } from './Book.ts';
import { type BoxText, drawingBehind, readBoxText } from './boxTexts.ts';
import type { Cursor } from './Cursor.ts';
import { type Axis, type ChartText, readDates, readPlaces, readRange, readTicks } from './chartAxes.ts';
import { type Look, lookRecords } from './chartLooks.ts';
import { hexColor } from './colors.ts';
import { formulaText } from './formulas.ts';
import { Kind } from './kinds.ts';

/** The records of a chart. What belongs to one stands behind it, between a beginning and an end. */
const Part = {
  sheetNumber: 3,
  sheetText: 4,
  labelContents: 0x86b,
  chart: 0x1002,
  series: 0x1003,
  format: 0x1006,
  text: 0x100d,
  group: 0x1014,
  legend: 0x1015,
  bars: 0x1017,
  lines: 0x1018,
  pie: 0x1019,
  areas: 0x101a,
  scatter: 0x101b,
  furtherLine: 0x101c,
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
  legendEntry: 0x1043,
  settings: 0x1044,
  groupOfSeries: 0x1045,
  parent: 0x104a,
  trend: 0x104b,
  numberFormat: 0x104e,
  source: 0x1051,
  errors: 0x105b,
  pieOfPie: 0x1061,
  dates: 0x1062,
  table: 0x1063,
  cached: 0x1065,
} as const;

const wholeSeries = 0xffff;
/** In the palette. */
const [firstFillColor, firstLineColor, usualColors] = [24, 32, 8];

export type ChartKind =
  'bar' | 'line' | 'area' | 'pie' | 'ofPie' | 'doughnut' | 'scatter' | 'bubble' | 'radar' | 'surface';

/** Where values come from, and what they were last. */
export interface Source {
  formula?: string | undefined;
  format?: string | undefined;
  /** The format is that of the chart, and not that of the cells. */
  hasOwnFormat?: boolean;
  cache: Map<number, string | number>;
}
export interface Trend {
  kind: number;
  order: number;
  forward: number;
  backward: number;
  /** Where the line meets the scale of the values, if somebody chose that. */
  crossing: number | undefined;
  hasFormula: boolean;
  hasFit: boolean;
  name: string;
  look: Look;
}
export interface ErrorBars {
  isAcross: boolean;
  isDown: boolean;
  kind: number;
  hasEnds: boolean;
  amount: number;
  values: Source;
  look: Look;
}
/** What stands beside a point, or beside all of a series. */
export interface LabelText extends ChartText {
  place: number;
  shown: number;
  hasKey: boolean;
  /** The program made the words. */
  isAutomatic: boolean;
  isDeleted: boolean;
}
export interface Series {
  name: Source;
  values: Source;
  categories: Source;
  sizes: Source;
  /** How many values it has. */
  count: number;
  group: number;
  look: Look;
  points: Map<number, Look>;
  /** By their points; -1 for those of the whole series. */
  labels: Map<number, LabelText>;
  trends: Trend[];
  errors: ErrorBars[];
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
  isVaried?: boolean;
  gap?: number;
  overlap?: number;
  /** Where the first piece begins, and how large the hole is. */
  start?: number;
  hole?: number;
  /** How a smaller plot is split off. */
  split?: { isBars: boolean; kind: number | undefined; place: number; size: number; gap: number };
  bubbles?: { scale: number; isByWidth: boolean; hasNegative: boolean };
  /** What holds for series that say nothing of it. */
  look: Look;
  /** Lines from points to the scale, between the highest and the lowest, and between bars. */
  lines: Map<number, Look>;
  upAndDown?: { gap: number; looks: Look[] };
}
/** From where a chart with depth is seen. */
export interface Depth {
  turn: number;
  rise: number;
  perspective: number | undefined;
  height: number | undefined;
  depth: number;
  gap: number;
  standsInRows: boolean;
}

const source = (): Source => ({ cache: new Map() });

/** What a text belongs to. */
const Title = { chart: 1, values: 2, categories: 3, points: 4, series: 7 } as const;
const axisOf: Readonly<Record<number, number | undefined>> = {
  [Title.values]: 1,
  [Title.categories]: 0,
  [Title.series]: 2,
};
const TextFlag = { hasKey: 2, isAutomatic: 0x10, isDeleted: 0x40 } as const;
/** What texts show, by their bits, as other records say it. */
const shownByText = [
  [4, 1],
  [0x800, 4],
  [0x1000, 2],
  [0x2000, 0x20],
  [0x4000, 0x10],
] as const;
const shownByContents = [0x40, 0x10, 1, 2, 0x20];

export class ChartReader {
  readonly series: Series[] = [];
  readonly groups: Group[] = [];
  /** The two of the usual values and what deep charts have besides, then those of a second scale. */
  readonly axes: [categories: Axis, values: Axis, series: Axis][] = [];
  title: ChartText | undefined;
  /** The number of the font of all texts that say nothing else. */
  font: number | undefined;
  legend: { readonly place: number; font?: number; readonly look: Look } | undefined;
  /** What the legend leaves out: series, or points where there is one series. */
  readonly hiddenEntries = new Set<number>();
  depth: Depth | undefined;
  /** What it shows where values are missing, and whether hidden cells count. */
  blanks = 0;
  showsHidden = false;
  /** The lines of the table under it. */
  table: number | undefined;
  /** The ground of all, and that behind the values. */
  readonly ground: Look = {};
  readonly plot: Look = {};
  /** What people drew on it. */
  readonly drawing: Uint8Array[] = [];
  readonly objects: { readonly kind: number; readonly id: number }[] = [];
  readonly texts = new Map<number, BoxText>();
  private readonly around: number[] = [];
  private last = 0;
  private named = 0;
  private text: LabelText | undefined;
  /** Whether the next text says how others look. */
  private isUsual = false;
  /** What the next records of a look are about. */
  private look: Look | undefined;
  private axis: Axis | undefined;
  private cached: 'values' | 'categories' | 'sizes' | undefined;
  /** Whether the points of the next group have colours of their own. */
  private isVaried = false;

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

  private get owner(): number | undefined {
    return this.around.at(-1);
  }

  private addGroup(kind: ChartKind, more: Partial<Group> = {}): void {
    const { isVaried } = this;
    this.groups.push({ kind, isSecondary: this.axes.length > 1, look: {}, lines: new Map(), isVaried, ...more });
  }

  private take(kind: number, body: Cursor): void {
    if (kind === Part.sheetNumber || kind === Part.sheetText) {
      this.readCell(kind, body);
      return;
    }
    const series = this.around.includes(Part.series) ? this.series.at(-1) : undefined;
    const group = this.around.includes(Part.group) ? this.groups.at(-1) : undefined;
    const readLook = lookRecords[kind];
    if (readLook) {
      if (this.look) readLook(this.look, body);
      return;
    }
    switch (kind) {
      case Part.series: {
        body.skip(6);
        this.series.push({
          ...{ name: source(), values: source(), categories: source(), sizes: source(), group: 0, count: body.short() },
          ...{ look: {}, points: new Map(), labels: new Map(), trends: [], errors: [] },
        });
        return;
      }
      case Part.source:
        this.readSource(body, series);
        return;
      case Part.text: {
        body.skip(2);
        const words = body.text(1);
        if (this.text && this.owner === Part.label) this.text.words = words;
        else if (series && this.named === 0) series.name.cache.set(0, words);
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
      case Part.errors:
        if (series) this.readErrors(body, series);
        return;
      case Part.format:
        this.look = this.lookOf(body.short(), series);
        return;
      case Part.frame:
        this.look = this.groundOf();
        return;
      case Part.usualText:
        this.isUsual = true;
        return;
      case Part.label:
        this.isUsual &&= this.last === Part.usualText;
        this.text = readText(body);
        return;
      case Part.labelContents:
        if (this.text && this.owner === Part.label) this.text.shown = readContents(body);
        return;
      case Part.font:
        this.takeFont(body.short());
        return;
      case Part.labelled:
        this.takeText(body, group);
        return;
      case Part.legend:
        body.skip(16);
        this.legend = { place: body.byte(), look: {} };
        return;
      case Part.legendEntry: {
        const entry = body.short();
        const isPoint = entry !== wholeSeries && this.shown.length < 2;
        if (body.short() & 1) this.hiddenEntries.add(isPoint ? entry : this.shown.length - 1);
        return;
      }
      case Part.settings:
        this.showsHidden = (body.short() & 2) === 0;
        this.blanks = body.byte();
        return;
      case Part.table:
        this.table = body.short();
        return;
      case Part.axes:
        this.axes.push([{}, {}, {}]);
        return;
      case Part.axis:
        this.axis = this.axes.at(-1)?.[body.short()];
        if (this.axis) this.axis.isThere = true;
        return;
      case Part.range:
        if (this.axis) readRange(this.axis, body);
        return;
      case Part.places:
        if (this.axis) readPlaces(this.axis, body);
        return;
      case Part.dates:
        if (this.axis) readDates(this.axis, body);
        return;
      case Part.ticks:
        if (this.axis) readTicks(this.axis, body);
        return;
      case Part.numberFormat:
        if (this.axis && this.owner === Part.axis) this.axis.format = this.book.styles.numberFormat(body.short());
        return;
      case Part.furtherLine:
        this.look = {};
        group?.lines.set(body.short(), this.look);
        return;
      case Part.upAndDown:
        this.look = {};
        if (group) (group.upAndDown ??= { gap: body.short(), looks: [] }).looks.push(this.look);
        return;
      case Part.axisLine:
        this.look = this.axis && lineOfAxis(this.axis, body.short());
        return;
      case Part.depth:
        this.depth = readDepth(body);
        return;
      case Part.group:
        body.skip(16);
        this.isVaried = body.left >= 2 && (body.short() & 1) !== 0;
        return;
      case Part.cached:
        this.cached = ([undefined, 'values', 'categories', 'sizes'] as const)[body.short()];
        return;
      case Kind.Drawing:
        this.drawing.push(body.bytes);
        return;
      case Kind.Object:
        body.skip(4);
        if (body.form.isOld) return;
        this.objects.push({ kind: body.short(), id: body.short() });
        this.drawing.push(...drawingBehind(body));
        return;
      case Kind.TextObject: {
        const object = this.objects.at(-1);
        if (!object) return;
        this.drawing.push(...drawingBehind(body, true));
        const words = readBoxText(body, this.book);
        if (words) this.texts.set(object.id, words);
        return;
      }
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

  private takeFont(font: number): void {
    if (this.owner === Part.axis && this.axis) this.axis.font = font;
    if (this.owner !== Part.label || !this.text) return;
    this.text.font = font;
    if (this.isUsual) this.font ??= font;
    else if (this.legend && this.around.includes(Part.legend)) this.legend.font = font;
  }

  /** Puts a text where it belongs, once that is said. */
  private takeText(body: Cursor, group: Group | undefined): void {
    const { text } = this;
    const [which, at, point] = [body.short(), body.short(), body.short()];
    if (!text) return;
    if (which === Title.points) {
      if (text.isAutomatic) text.words = '';
      if (this.isUsual && group) group.look.labels ??= text.shown;
      else if (!this.isUsual) this.series[at]?.labels.set(point === wholeSeries ? -1 : point, text);
      return;
    }
    if (!text.words || text.isDeleted) return;
    const axis = axisOf[which];
    if (which === Title.chart) this.title = text;
    else if (axis !== undefined) {
      if (this.axes.length === 0) this.axes.push([{ isThere: true }, { isThere: true }, {}]);
      this.axes.at(-1)![axis]!.title = text;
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
    if (this.owner === Part.chart) return this.ground;
    if (this.owner === Part.legend) return this.legend?.look;
    return this.owner === Part.label ? this.text?.look : undefined;
  }

  private readTrend(body: Cursor, { parent, name, look }: Series): void {
    const [kind, order, crossing] = [body.byte(), body.byte(), body.double()];
    const [hasFormula, hasFit] = [body.byte() > 0, body.byte() > 0];
    const [forward, backward] = [body.double(), body.double()];
    this.series[(parent ?? 0) - 1]?.trends.push({
      ...{ kind, order, forward, backward, hasFormula, hasFit, look },
      crossing: Number.isFinite(crossing) && Math.abs(crossing) < 1e300 ? crossing : undefined,
      name: String(name.cache.get(0) ?? ''),
    });
  }

  private readErrors(body: Cursor, { parent, values, look }: Series): void {
    const [side, kind, hasEnds] = [body.byte(), body.byte(), body.byte() > 0];
    body.skip(1);
    const amount = body.double();
    const isDown = side % 2 === 0;
    this.series[(parent ?? 0) - 1]?.errors.push({ isAcross: side < 3, isDown, kind, hasEnds, amount, values, look });
  }

  private readKind(kind: number, body: Cursor): void {
    if (kind === Part.bars) {
      const [space, gap, flags] = [body.signedShort(), body.short(), body.short()];
      const look = { isLying: !!(flags & 1), isStacked: !!(flags & 2), isWhole: !!(flags & 4) };
      this.addGroup('bar', { gap, overlap: -space, ...look });
    } else if (kind === Part.lines || kind === Part.areas) {
      const flags = body.short();
      this.addGroup(kind === Part.lines ? 'line' : 'area', { isStacked: !!(flags & 1), isWhole: !!(flags & 2) });
    } else if (kind === Part.pie) {
      const [start, hole] = [body.short(), body.short()];
      this.addGroup(hole ? 'doughnut' : 'pie', { start, hole });
    } else if (kind === Part.pieOfPie) {
      const [isBars, isFree, way, count, least, size, gap] = [
        ...[body.byte() === 2, body.byte() > 0, body.short(), body.short(), body.short(), body.short(), body.short()],
      ] as [boolean, boolean, number, number, number, number, number];
      const amount = body.left >= 8 ? body.double() : 0;
      const place = [count, amount, least][way] ?? 0;
      this.addGroup('ofPie', { split: { isBars, kind: isFree ? undefined : way, place, size, gap } });
    } else if (kind === Part.scatter) {
      const [scale, way] = body.left >= 6 ? [body.short(), body.short()] : [100, 1];
      const flags = body.left >= 2 ? body.short() : 0;
      const bubbles = { scale, isByWidth: way === 2, hasNegative: (flags & 2) !== 0 };
      this.addGroup(flags & 1 ? 'bubble' : 'scatter', { bubbles });
    } else if (kind === Part.radar || kind === Part.filledRadar)
      this.addGroup('radar', { isFilled: kind === Part.filledRadar });
    else if (kind === Part.surface) this.addGroup('surface', { isFilled: !!(body.short() & 1) });
  }

  /** Ranges of cells for a series, or the cell of a title. */
  private readSource(body: Cursor, series: Series | undefined): void {
    const [part, kind, flags, format] = [body.byte(), body.byte(), body.short(), body.short()];
    this.named = part;
    const length = body.short();
    const formula = kind === 2 ? formulaText(body, length, this.book, { base: { row: 0, column: 0 } }) : undefined;
    if (this.text && this.owner === Part.label) {
      this.text.formula = formula;
      return;
    }
    const read = series && [series.name, series.values, series.categories, series.sizes][part];
    if (!read) return;
    read.formula = formula;
    read.format = format ? this.book.styles.numberFormat(format) : undefined;
    read.hasOwnFormat = (flags & 1) !== 0;
  }
}

function readText(body: Cursor): LabelText {
  body.skip(24);
  const flags = body.short();
  body.skip(2);
  const place = body.left >= 2 ? body.short() & 15 : 0;
  return {
    ...{ words: '', font: 0, look: {}, place, turn: body.left >= 2 ? body.short() : 0 },
    hasKey: (flags & TextFlag.hasKey) !== 0,
    isAutomatic: (flags & TextFlag.isAutomatic) !== 0,
    isDeleted: (flags & TextFlag.isDeleted) !== 0,
    shown: shownByText.reduce((sum, [bit, shown]) => (flags & bit ? sum | shown : sum), 0),
  };
}

/** What later programs say that a label shows. */
function readContents(body: Cursor): number {
  body.skip(12);
  const flags = body.short();
  return shownByContents.reduce((sum, shown, bit) => ((flags >> bit) & 1 ? sum | shown : sum), 0);
}

function lineOfAxis(axis: Axis, which: number): Look | undefined {
  const look: Look = {};
  const part = (['line', 'grid', 'smallGrid'] as const)[which];
  if (part) axis[part] = look;
  return part && look;
}

const Deep = { hasPerspective: 1, standsSideBySide: 2, hasUsualHeight: 4 } as const;

function readDepth(body: Cursor): Depth {
  const [turn, rise, perspective, height, depth, gap, flags] = [
    ...[body.short(), body.signedShort(), body.short(), body.short(), body.short(), body.short(), body.short()],
  ] as [number, number, number, number, number, number, number];
  return {
    ...{ turn, rise, depth, gap },
    perspective: flags & Deep.hasPerspective ? perspective : undefined,
    height: flags & Deep.hasUsualHeight ? undefined : height,
    standsInRows: (flags & Deep.standsSideBySide) === 0,
  };
}
