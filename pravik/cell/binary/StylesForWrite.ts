import { c_oKwePatternType } from '../../common/base/codes/cellFormatting.ts';
import type { Border } from '../styles/Border.ts';
import { AppliedPart, type CellXfs } from '../styles/CellXfs.ts';
import { g_oDefaultFormat } from '../styles/defaultFormat.ts';
import { Fill, PatternFill } from '../styles/Fill.ts';
import type { Font } from '../styles/Font.ts';
import type { FormatPart } from '../styles/formatPart.ts';
import type { Num } from '../styles/Num.ts';
import { g_StyleCache } from '../styles/StyleCache.ts';
import { aStandartNumFormatsId } from '../styles/standardNumFormats.ts';
import { type OpenNum, OpenXf } from './styleItems.ts';

/** Shared records in the order in which they are first named. */
class PartList<T extends FormatPart> {
  readonly list: T[] = [];
  private readonly places = new Map<T, number>();

  add(part: T | null): number {
    if (!part) return 0;
    let place = this.places.get(part);
    if (place === undefined) {
      place = this.list.push(part) - 1;
      this.places.set(part, place);
    }
    return place;
  }
}

/** The numbers below belong to formats that every program knows. */
const firstOwnNumFormat = 164;

const patternFill = (type: number): Fill => {
  const fill = new Fill();
  fill.patternFill = new PatternFill();
  fill.patternFill.patternType = type;
  return g_StyleCache.addFill(fill);
};

/** Gives every format that is written its place, and every part of one. In the first places is what cells usually have. */
export class StylesForWrite {
  readonly fonts = new PartList<Font>();
  readonly fills = new PartList<Fill>();
  readonly borders = new PartList<Border>();
  readonly nums: OpenNum[] = [];
  readonly xfs: OpenXf[] = [];
  private readonly numIds = new Map<string, number>();
  private readonly formerIds = new Map<string, number>();
  private readonly takenIds = new Set<number>();
  private nextNumber = firstOwnNumFormat;
  private readonly places = new Map<CellXfs, number>();

  /**
   * Number formats have the numbers that they had in the file, and new ones none of these: differential formats have numbers of
   * their own, and programs may take two with one number for the same. Pivot tables name theirs by the number.
   */
  constructor(codes: ReadonlyMap<number, string>, ofDifferentials: readonly number[], ofPivots: Iterable<number>) {
    for (const [id, code] of codes)
      if (id >= firstOwnNumFormat && !this.formerIds.has(code)) this.formerIds.set(code, id);
    for (const id of [...codes.keys(), ...ofDifferentials]) this.takenIds.add(id);
    for (const id of ofPivots) {
      const code = codes.get(id);
      if (id < firstOwnNumFormat || code === undefined) continue;
      this.nums.push({ f: code, id });
      this.numIds.set(code, id);
    }
    const { firstXf, firstFont, firstFill, secondFill, firstBorder } = g_StyleCache;
    this.fonts.add(firstFont ?? g_StyleCache.addFont(g_oDefaultFormat.Font));
    // Files have these two fills in the first places, whatever they say there.
    this.fills.add(firstFill ?? patternFill(c_oKwePatternType.None));
    this.fills.add(secondFill ?? patternFill(c_oKwePatternType.Gray125));
    if (this.fills.list.length === 1) this.fills.list.push(this.fills.list[0]!);
    this.borders.add(firstBorder ?? g_StyleCache.addBorder(g_oDefaultFormat.Border));
    this.add(g_StyleCache.addXf(firstXf));
  }

  /** The place of a cell's format. */
  add(xfs: CellXfs): number {
    let place = this.places.get(xfs);
    if (place === undefined) {
      place = this.xfs.push(this.toOpen(xfs, null)) - 1;
      this.places.set(xfs, place);
    }
    return place;
  }

  /** The number of a number format: its own, that of the same code, or a new one. */
  getNumIdByFormat(num: Num): number {
    if (num.id !== null) return num.id;
    const code = num.getFormat();
    const standard = aStandartNumFormatsId[code];
    if (standard !== undefined) return standard;
    let id = this.numIds.get(code);
    if (id === undefined) {
      while (this.takenIds.has(this.nextNumber)) this.nextNumber++;
      id = this.formerIds.get(code) ?? this.nextNumber++;
      this.numIds.set(code, id);
      this.nums.push({ f: code, id });
    }
    return id;
  }

  /** What formats of tables and rules left in cells may say nothing of a name or size: other programs need both. */
  private whole(font: Font | null): Font | null {
    if (!font || (font.fn && font.fs)) return font;
    const usual = this.fonts.list[0]!;
    const whole = font.clone();
    whole.fs ||= usual.fs;
    if (!font.fn) Object.assign(whole, { fn: usual.fn, scheme: usual.scheme });
    return g_StyleCache.addFont(whole);
  }

  /** The format with the places of its parts. That of a named style keeps what the file said of its use. */
  toOpen(xfs: CellXfs, style: OpenXf | null): OpenXf {
    const open = new OpenXf();
    open.fontid = this.fonts.add(this.whole(xfs.font));
    // A fill that says nothing is the first one, too.
    open.fillid = this.fills.add(xfs.fill?.patternFill || xfs.fill?.gradientFill ? xfs.fill : null);
    open.borderid = this.borders.add(xfs.border);
    open.numid = xfs.num ? this.getNumIdByFormat(xfs.num) : 0;
    open.align = xfs.align?.getDif(g_oDefaultFormat.AlignAbs) ?? null;
    const isOwn = (part: number, isSpecial: boolean): true | null =>
      isSpecial || ((xfs.applied ?? 0) & part) > 0 ? true : null;
    open.ApplyAlignment = style ? style.ApplyAlignment : isOwn(AppliedPart.Align, open.align !== null);
    open.ApplyBorder = style ? style.ApplyBorder : isOwn(AppliedPart.Border, open.borderid > 0);
    open.ApplyFill = style ? style.ApplyFill : isOwn(AppliedPart.Fill, open.fillid > 0);
    open.ApplyFont = style ? style.ApplyFont : isOwn(AppliedPart.Font, open.fontid > 0);
    open.ApplyNumberFormat = style ? style.ApplyNumberFormat : isOwn(AppliedPart.Num, open.numid > 0);
    open.XfId = style ? style.XfId : xfs.XfId;
    open.QuotePrefix = xfs.QuotePrefix;
    open.PivotButton = xfs.PivotButton;
    const isOpen = xfs.locked === false || xfs.hidden === true;
    open.applyProtection = xfs.applyProtection ?? (isOpen && !style ? true : null);
    open.locked = xfs.locked;
    open.hidden = xfs.hidden;
    open.kept = xfs.kept;
    return open;
  }
}
