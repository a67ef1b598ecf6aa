import type { Book } from './Book.ts';
import { type BoxText, drawingBehind, readBoxText } from './boxTexts.ts';
import type { Cursor } from './Cursor.ts';
import { type Axis, type ChartText, readDates, readPlaces, readRange, readTicks } from './chartAxes.ts';
import { type Look, lookRecords } from './chartLooks.ts';
import type { Depth, Group, LabelText, Series, Source } from './chartModel.ts';
import { plotRecords } from './chartPlots.ts';
import { Part } from './chartRecords.ts';
import { hexColor } from './colors.ts';
import { formulaText } from './formulas.ts';
import { Kind } from './kinds.ts';

const wholeSeries = 0xffff;
/** What a series says of its categories where they are numbers or dates. */
const numbers = 1;
/** In the palette. */
const [firstFillColor, firstLineColor, usualColors] = [24, 32, 8];

const source = (): Source => ({ cache: new Map() });
const newSeries = (count: number): Series => ({
  ...{ name: source(), values: source(), categories: source(), sizes: source(), group: 0, count },
  ...{ look: {}, points: new Map(), labels: new Map(), trends: [], errors: [] },
});

type RecordReader = (body: Cursor) => void;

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

  /** One without series still has its heading and its looks; one without a kind has been lost. */
  get isWhole(): boolean {
    return this.groups.length > 0;
  }

  /**
   * Charts of other documents bring their numbers along, in a small sheet of their own: a series stands in one of its rows,
   * or in a column.
   */
  private readonly sheet = new Map<string, string | number>();

  private readCell(body: Cursor, read: () => string | number): void {
    const place = `${body.short()},${body.short()}`;
    body.skip(3);
    this.sheet.set(place, read());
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

  private take(kind: number, body: Cursor): void {
    const readLook = lookRecords[kind];
    const readPlot = plotRecords[kind];
    if (readLook) {
      if (this.look) readLook(this.look, body);
    } else if (readPlot) {
      const { isVaried } = this;
      this.groups.push({ isSecondary: this.axes.length > 1, look: {}, lines: new Map(), isVaried, ...readPlot(body) });
    } else this.records[kind]?.(body);
  }

  /** The series within which the present record stands. */
  private get openSeries(): Series | undefined {
    return this.around.includes(Part.series) ? this.series.at(-1) : undefined;
  }

  private get openGroup(): Group | undefined {
    return this.around.includes(Part.group) ? this.groups.at(-1) : undefined;
  }

  private readonly ofSeries =
    (read: (series: Series, body: Cursor) => void): RecordReader =>
    (body) => {
      const series = this.openSeries;
      if (series) read(series, body);
    };

  private readonly ofAxis =
    (read: (axis: Axis, body: Cursor) => void): RecordReader =>
    (body) => {
      if (this.axis) read(this.axis, body);
    };

  /** What is read from each record, but for those of looks and of plots. */
  private readonly records: Readonly<Record<number, RecordReader>> = {
    [Part.sheetNumber]: (body) => this.readCell(body, () => body.double()),
    [Part.sheetText]: (body) => this.readCell(body, () => body.text(1)),
    [Part.series]: (body) => {
      const areNumbers = body.short() === numbers;
      body.skip(4);
      const series = newSeries(body.short());
      series.categories.areNumbers = areNumbers;
      this.series.push(series);
    },
    [Part.source]: (body) => this.readSource(body),
    [Part.text]: (body) => this.readWords(body),
    [Part.groupOfSeries]: this.ofSeries((series, body) => {
      series.group = body.short();
    }),
    [Part.parent]: this.ofSeries((series, body) => {
      series.parent = body.short();
    }),
    [Part.trend]: this.ofSeries((series, body) => this.readTrend(series, body)),
    [Part.errors]: this.ofSeries((series, body) => this.readErrors(series, body)),

    [Part.format]: (body) => {
      this.look = this.lookOf(body.short());
    },
    [Part.frame]: () => {
      this.look = this.groundOf();
    },
    [Part.furtherLine]: (body) => {
      this.look = {};
      this.openGroup?.lines.set(body.short(), this.look);
    },
    [Part.upAndDown]: (body) => {
      this.look = {};
      const group = this.openGroup;
      if (group) (group.upAndDown ??= { gap: body.short(), looks: [] }).looks.push(this.look);
    },
    [Part.axisLine]: (body) => {
      this.look = this.axis && lineOfAxis(this.axis, body.short());
    },

    [Part.usualText]: () => {
      this.isUsual = true;
    },
    [Part.label]: (body) => {
      this.isUsual &&= this.last === Part.usualText;
      this.text = readText(body);
    },
    [Part.labelContents]: (body) => {
      if (this.text && this.owner === Part.label) this.text.shown = readContents(body);
    },
    [Part.font]: (body) => this.takeFont(body.short()),
    [Part.labelled]: (body) => this.takeText(body),
    [Part.legend]: (body) => {
      body.skip(16);
      this.legend = { place: body.byte(), look: {} };
    },
    [Part.legendEntry]: (body) => {
      const entry = body.short();
      const isPoint = entry !== wholeSeries && this.shown.length < 2;
      if (body.short() & 1) this.hiddenEntries.add(isPoint ? entry : this.shown.length - 1);
    },

    [Part.axes]: () => void this.axes.push([{}, {}, {}]),
    [Part.axis]: (body) => {
      this.axis = this.axes.at(-1)?.[body.short()];
      if (this.axis) this.axis.isThere = true;
    },
    [Part.range]: this.ofAxis(readRange),
    [Part.places]: this.ofAxis(readPlaces),
    [Part.dates]: this.ofAxis(readDates),
    [Part.ticks]: this.ofAxis(readTicks),
    [Part.numberFormat]: this.ofAxis((axis, body) => {
      if (this.owner === Part.axis) axis.format = this.book.styles.numberFormat(body.short());
    }),

    [Part.settings]: (body) => {
      this.showsHidden = (body.short() & 2) === 0;
      this.blanks = body.byte();
    },
    [Part.table]: (body) => {
      this.table = body.short();
    },
    [Part.depth]: (body) => {
      this.depth = readDepth(body);
    },
    [Part.group]: (body) => {
      body.skip(16);
      this.isVaried = body.left >= 2 && (body.short() & 1) !== 0;
    },

    [Part.cached]: (body) => {
      this.cached = ([undefined, 'values', 'categories', 'sizes'] as const)[body.short()];
    },
    [Kind.Number]: (body) => this.readCached(body, () => body.double()),
    [Kind.Label]: (body) => this.readCached(body, () => body.text()),

    [Kind.Palette]: (body) => this.book.colors.readPalette(body),
    [Kind.Drawing]: (body) => void this.drawing.push(body.bytes),
    [Kind.Object]: (body) => {
      body.skip(4);
      if (body.form.isOld) return;
      this.objects.push({ kind: body.short(), id: body.short() });
      this.drawing.push(...drawingBehind(body));
    },
    [Kind.TextObject]: (body) => {
      const object = this.objects.at(-1);
      if (!object) return;
      this.drawing.push(...drawingBehind(body, true));
      const words = readBoxText(body, this.book);
      if (words) this.texts.set(object.id, words);
    },
  };

  /** The value that a series had last at one of its points. */
  private readCached(body: Cursor, read: () => string | number): void {
    const [point, at] = [body.short(), body.short()];
    body.skip(2);
    const value = read();
    if (this.cached) this.series[at]?.[this.cached].cache.set(point, value);
  }

  /** The letters of a title or of a label, or the name of a series. */
  private readWords(body: Cursor): void {
    body.skip(2);
    const words = body.text(1);
    if (this.text && this.owner === Part.label) this.text.words = words;
    else if (this.named === 0) this.openSeries?.name.cache.set(0, words);
  }

  private takeFont(font: number): void {
    if (this.owner === Part.axis && this.axis) this.axis.font = font;
    if (this.owner !== Part.label || !this.text) return;
    this.text.font = font;
    if (this.isUsual) this.font ??= font;
    else if (this.legend && this.around.includes(Part.legend)) this.legend.font = font;
  }

  /** Puts a text where it belongs, once that is said. */
  private takeText(body: Cursor): void {
    const { text } = this;
    const [which, at, point] = [body.short(), body.short(), body.short()];
    if (!text) return;
    if (which === Title.points) {
      if (text.isAutomatic) text.words = '';
      const group = this.openGroup;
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
  private lookOf(point: number): Look | undefined {
    const series = this.openSeries;
    if (!series) return this.openGroup?.look;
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

  private readTrend({ parent, name, look }: Series, body: Cursor): void {
    const [kind, order, crossing] = [body.byte(), body.byte(), body.double()];
    const [hasFormula, hasFit] = [body.byte() > 0, body.byte() > 0];
    const [forward, backward] = [body.double(), body.double()];
    this.series[(parent ?? 0) - 1]?.trends.push({
      ...{ kind, order, forward, backward, hasFormula, hasFit, look },
      crossing: Number.isFinite(crossing) && Math.abs(crossing) < 1e300 ? crossing : undefined,
      name: String(name.cache.get(0) ?? ''),
    });
  }

  private readErrors({ parent, values, look }: Series, body: Cursor): void {
    const [side, kind, hasEnds] = [body.byte(), body.byte(), body.byte() > 0];
    body.skip(1);
    const amount = body.double();
    const isDown = side % 2 === 0;
    this.series[(parent ?? 0) - 1]?.errors.push({ isAcross: side < 3, isDown, kind, hasEnds, amount, values, look });
  }

  /** Ranges of cells for a series, or the cell of a title. */
  private readSource(body: Cursor): void {
    const [part, kind, flags, format] = [body.byte(), body.byte(), body.short(), body.short()];
    this.named = part;
    const length = body.short();
    const formula = kind === 2 ? formulaText(body, length, this.book, { base: { row: 0, column: 0 } }) : undefined;
    if (this.text && this.owner === Part.label) {
      this.text.formula = formula;
      return;
    }
    const series = this.openSeries;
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
