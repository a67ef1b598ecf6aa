/*
 * Reads the records of a chart's scales into mutable Axis objects, then writes each finished Axis
 * as chart XML. The readers take their fields from the cursor strictly in file order, and what the
 * file leaves to the program stays undefined, so the writers can leave it out or use a default.
 * Some fields are shared: range, category and date records can all touch limits, steps, direction
 * or crossing, so a later reader overwrites an earlier one. Writing needs both scales of a pair,
 * because each holds facts that belong in the other's element.
 */
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import type { Book } from './Book.ts';
import { textProperties } from './boxTexts.ts';
import type { Cursor } from './Cursor.ts';
import { groundOf, type Look, lineLook } from './chartLooks.ts';

/** A text that stands in a chart. */
export interface ChartText {
  words: string;
  /** The cell from which it comes. */
  formula?: string | undefined;
  font: number;
  turn: number;
  look: Look;
}

/** One scale of a chart, with what stands along it. */
export interface Axis {
  /** Charts say nothing of a scale that was taken away. */
  isThere?: boolean;
  /**
   * Undefined means that the program picks the limit; on a logarithmic scale this is the value
   * itself, not its exponent.
   */
  least?: number;
  most?: number;
  /** How far marks lie from each other. */
  step?: number;
  smallStep?: number;
  isLog?: boolean;
  isReversed?: boolean;
  /** Where the other scale stands; `most` stands for the end of this one. */
  crossing?: number | 'most';
  /** Whether points stand between the marks. */
  isBetween?: boolean;
  labelSkip?: number;
  markSkip?: number;
  /**
   * Its presence turns a category scale into a date scale. The three units are indexes into
   * `units`.
   */
  dates?: { readonly isChosen: boolean; readonly base: number; readonly unit?: number; readonly smallUnit?: number };
  grid?: Look;
  smallGrid?: Look;
  line?: Look;
  /** Where its labels stand, and the marks beside them. */
  labels?: number;
  marks?: number;
  smallMarks?: number;
  /**
   * 1 to 90 turns upwards, 91 to 180 downwards, and 255 stacks upright letters.
   */
  turn?: number;
  format?: string | undefined;
  font?: number;
  title?: ChartText;
}

/**
 * A set bit means that the program chooses this value, so the number stored for it is ignored.
 * Dates use the first four bits in the same way.
 */
const Automatic = { least: 1, most: 2, step: 4, smallStep: 8, crossing: 0x10 } as const;
const Range = { isLog: 0x20, isReversed: 0x40, crossesAtEnd: 0x80 } as const;

/** The numbers of a scale. */
export function readRange(axis: Axis, body: Cursor): void {
  // All five numbers must be read, even those that are ignored, because the flags come after them.
  const values = [body.double(), body.double(), body.double(), body.double(), body.double()] as const;
  const flags = body.short();
  axis.isLog = (flags & Range.isLog) !== 0;
  axis.isReversed = (flags & Range.isReversed) !== 0;
  // Those of a scale that grows by powers are powers of ten.
  const [least, most, step, smallStep, crossing] = values.map((one) => (axis.isLog ? 10 ** one : one));
  const given = { least, most, step, smallStep, crossing };
  // Infinity and NaN are dropped too: an exponent of 400 overflows to Infinity, and that value
  // stays automatic. An exponent of 3 gives 1000.
  for (const name of ['least', 'most', 'step', 'smallStep', 'crossing'] as const)
    if (!(flags & Automatic[name]) && Number.isFinite(given[name])) axis[name] = given[name]!;
  // This comes after the loop so that the end wins over a crossing number that was also given.
  if (flags & Range.crossesAtEnd) axis.crossing = 'most';
}

/** How categories stand along a scale. */
export function readPlaces(axis: Axis, body: Cursor): void {
  const [crossing, labelSkip, markSkip, flags] = [body.short(), body.short(), body.short(), body.short()];
  // `isBetween` is stored even when false, since `axisElement` treats only an explicit false as
  // points on the marks.
  Object.assign(axis, { labelSkip, markSkip, isBetween: (flags & 1) !== 0, isReversed: (flags & 4) !== 0 });
  // The flag wins over the number. A crossing of 0 or 1 is not stored, which `crossingOf` later
  // writes as `autoZero`.
  if (flags & 2) axis.crossing = 'most';
  else if (crossing > 1) axis.crossing = crossing;
}

/**
 * Here 0x10 says that the categories are dates, though the same bit in `Automatic` concerns the
 * crossing; only the lower four bits mean the same in both.
 */
const Dates = { areThere: 0x10, areFound: 0x80 } as const;

/** Categories that are dates stand as far from each other as these do. */
export function readDates(axis: Axis, body: Cursor): void {
  const [least, most, step, unit, smallStep, smallUnit, base] = [
    ...[body.short(), body.short(), body.short(), body.short(), body.short(), body.short(), body.short()],
  ] as [number, number, number, number, number, number, number];
  body.skip(2);
  const flags = body.short();
  // Without this bit nothing is stored, so the scale stays one of plain categories.
  if (!(flags & Dates.areThere)) return;
  if (!(flags & Automatic.least)) axis.least = least;
  if (!(flags & Automatic.most)) axis.most = most;
  const hasStep = !(flags & Automatic.step);
  const hasSmallStep = !(flags & Automatic.smallStep);
  if (hasStep) axis.step = step;
  if (hasSmallStep) axis.smallStep = smallStep;
  const isChosen = !(flags & Dates.areFound);
  // A unit means nothing without its step, so it is kept only beside one; spreading false adds no
  // key.
  axis.dates = { isChosen, base, ...(hasStep && { unit }), ...(hasSmallStep && { smallUnit }) };
}

/** Marks and labels. */
export function readTicks(axis: Axis, body: Cursor): void {
  [axis.marks, axis.smallMarks, axis.labels] = [body.byte(), body.byte(), body.byte()];
  body.skip(21);
  // Two bytes of flags, two skipped and two for the turn are needed; a shorter record leaves the
  // turn unset.
  if (body.left < 6) return;
  const isTurnFree = (body.short() & 0x20) !== 0;
  body.skip(2);
  if (!isTurnFree) axis.turn = body.short();
}

const upright = 255;
/** How far texts turn: upwards up to 90, then downwards. */
function bodyOf(turn = 0): XmlElement {
  if (turn === upright) return xml('a:bodyPr', { rot: 0, vert: 'wordArtVert' });
  // Drawings count clockwise in 60,000ths of a degree, so 45 becomes -2,700,000 and 135 becomes
  // 2,700,000.
  const degrees = turn <= 90 ? -turn : turn - 90;
  return turn ? xml('a:bodyPr', { rot: degrees * 60_000, vert: 'horz' }) : xml('a:bodyPr');
}

export function titleElement(title: ChartText | undefined, book: Book): XmlElement | undefined {
  if (!title) return undefined;
  const { words, formula, font, turn, look } = title;
  const ground = groundOf(look);
  // A title taken from a cell keeps its words only as a cached value. That has no runs to carry a
  // font, so font and turn go into `textsOf` instead.
  if (formula !== undefined) {
    const cache = xml('c:strCache', {}, xml('c:ptCount', { val: 1 }), xml('c:pt', { idx: 0 }, xml('c:v', {}, words)));
    const source = xml('c:strRef', {}, xml('c:f', {}, formula), cache);
    return xml('c:title', {}, xml('c:tx', {}, source), xml('c:overlay', { val: 0 }), ground, textsOf(font, book, turn));
  }
  // Typed words carry the font on each run, with one paragraph for each line.
  const paragraphs = words
    .split('\n')
    .map((line) => xml('a:p', {}, xml('a:r', {}, textProperties(font, book), xml('a:t', {}, line))));
  const text = xml('c:tx', {}, xml('c:rich', {}, bodyOf(turn), paragraphs));
  return xml('c:title', {}, text, xml('c:overlay', { val: 0 }), ground);
}

/** The look of texts that stand nowhere in the chart itself. */
export function textsOf(font: number | undefined, book: Book, turn?: number): XmlElement | undefined {
  const look = font === undefined ? undefined : textProperties(font, book, 'a:defRPr');
  // A turn of 0 counts as none. A turn without a known font still gets a paragraph, with empty
  // properties.
  if (!look && !turn) return undefined;
  return xml('c:txPr', {}, bodyOf(turn), xml('a:p', {}, xml('a:pPr', {}, look ?? xml('a:defRPr'))));
}

/**
 * Zero is written; only undefined leaves the element out.
 */
const value = (name: string, val: string | number | undefined): XmlElement | undefined =>
  val === undefined ? undefined : xml(`c:${name}`, { val });

/** Where this scale meets the other one, which says so. */
function crossingOf({ crossing }: Axis, isOfValues: boolean): XmlElement | undefined {
  if (crossing === 'most') return value('crosses', 'max');
  // Zero on a scale of values is where the program would cross anyway; on other scales it is
  // written as a number.
  return crossing === undefined || (isOfValues && crossing === 0)
    ? value('crosses', 'autoZero')
    : value('crossesAt', crossing);
}

const marks = ['none', 'in', 'out', 'cross'];
const units = ['days', 'months', 'years'];
export type AxisKind = 'cat' | 'val' | 'ser';

export interface AxisPlace {
  readonly kind: AxisKind;
  readonly id: number;
  /**
   * The `id` of the scale that this one meets.
   */
  readonly crossed: number;
  readonly side: string;
  /** Whether points stand at the marks, and never between them. */
  readonly isOfPlane: boolean;
}

/** @param other the scale that this one meets */
export function axisElement(
  axis: Axis,
  other: Axis,
  { kind, id, crossed, side, isOfPlane }: AxisPlace,
  book: Book,
): XmlElement {
  // 3 lies past the three named places below, so labels without a record stand next to the scale.
  const { labels = 3, dates, format } = axis;
  const isOfDates = kind === 'cat' && dates !== undefined;
  const name = isOfDates ? 'dateAx' : `${kind}Ax`;
  // A skip of 1 leaves nothing out, so it is not written.
  const skips = (one: number | undefined): number | undefined => (one !== undefined && one > 1 ? one : undefined);
  const unit = (one: number | undefined): string | undefined => (one === undefined ? undefined : units[one]);
  // The format fixes the order of these elements, so new ones must go in their proper place.
  // `crossBetween` belongs to the value scale, but its answer is read from the other one, where
  // `readPlaces` put it.
  const own = isOfDates
    ? [
        ...[value('auto', dates.isChosen ? 0 : 1), value('lblOffset', 100), value('baseTimeUnit', unit(dates.base))],
        ...[value('majorUnit', axis.step), value('majorTimeUnit', unit(dates.unit))],
        ...[value('minorUnit', axis.smallStep), value('minorTimeUnit', unit(dates.smallUnit))],
      ]
    : kind === 'val'
      ? [
          value('crossBetween', isOfPlane || other.isBetween === false ? 'midCat' : 'between'),
          ...[value('majorUnit', axis.step), value('minorUnit', axis.smallStep)],
        ]
      : [
          kind === 'cat' ? value('auto', 1) : undefined,
          ...[value('tickLblSkip', skips(axis.labelSkip)), value('tickMarkSkip', skips(axis.markSkip))],
        ];
  // A grid whose look has no colour is still written, without properties of its own.
  const grid = (part: string, look: Look | undefined): XmlElement | undefined => look && xml(part, {}, lineLook(look));
  return xml(
    `c:${name}`,
    {},
    value('axId', id),
    xml(
      'c:scaling',
      {},
      axis.isLog ? value('logBase', 10) : undefined,
      value('orientation', axis.isReversed ? 'maxMin' : 'minMax'),
      value('max', axis.most),
      value('min', axis.least),
    ),
    value('delete', axis.isThere ? 0 : 1),
    value('axPos', side),
    grid('c:majorGridlines', axis.grid),
    grid('c:minorGridlines', axis.smallGrid),
    titleElement(axis.title, book),
    format && format !== 'General' ? xml('c:numFmt', { formatCode: format, sourceLinked: 0 }) : undefined,
    value('majorTickMark', marks[axis.marks ?? 2] ?? 'out'),
    value('minorTickMark', marks[axis.smallMarks ?? 0] ?? 'none'),
    value('tickLblPos', ['none', 'low', 'high'][labels] ?? 'nextTo'),
    axis.line && lineLook(axis.line),
    textsOf(axis.font, book, axis.turn),
    value('crossAx', crossed),
    crossingOf(other, kind !== 'val'),
    own,
  );
}
