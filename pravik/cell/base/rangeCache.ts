import { columnIndex } from '../../common/base/columnNames.ts';
import { CellAddress } from './CellBase.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from './limits.ts';
import { FixedBound, Range } from './Range.ts';
import { scanCell, scanned } from './scanCell.ts';

const bound = /(\$?)([A-Za-z]{1,3})?(\$?)(\d{1,7})?/.source;
const reference = new RegExp(`^${bound}(?::${bound})?$`);
const firstBounds = FixedBound.c1 | FixedBound.r1;

/** A cell or a block in the form in which formulas have most of them; null for all others. */
function plainRange(text: string): Range | null {
  const end = scanCell(text, 0);
  if (end === 0) return null;
  const { row, col, fixed } = scanned;
  if (row > gc_nMaxRow0 || col > gc_nMaxCol0) return null;
  const range = new Range(col, row, col, row);
  range.fixed = fixed;
  if (end === text.length) return range;
  if (text[end] !== ':' || scanCell(text, end + 1) !== text.length) return null;
  if (scanned.row > gc_nMaxRow0 || scanned.col > gc_nMaxCol0) return null;
  range.c2 = scanned.col;
  range.r2 = scanned.row;
  range.fixed = (fixed & firstBounds) | (scanned.fixed & ~firstBounds);
  return range.normalize(true);
}

function parseRange(text: string): Range | null {
  const parts = reference.exec(text);
  if (!parts) return null;
  const [, sign1 = '', letters1, middle1 = '', digits1, sign2 = '', letters2, middle2 = '', digits2] = parts;
  const isRange = text.includes(':');
  if (isRange ? !letters1 !== !letters2 || !digits1 !== !digits2 : !letters1 || !digits1) return null;
  if (!letters1 && !digits1) return null;
  // The one sign of a whole row stands where that of a column would.
  const isRowFixed = (sign: string, middle: string, letters: string | undefined): boolean =>
    letters ? middle !== '' : sign !== '' || middle !== '';
  const range = new Range(0, 0, gc_nMaxCol0, gc_nMaxRow0);
  if (letters1) {
    range.c1 = columnIndex(letters1);
    range.c2 = letters2 ? columnIndex(letters2) : range.c1;
  }
  if (digits1) {
    range.r1 = Number(digits1) - 1;
    range.r2 = digits2 ? Number(digits2) - 1 : range.r1;
  }
  const { c1, r1, c2, r2 } = range;
  if (Math.min(r1, r2) < 0 || Math.max(r1, r2) > gc_nMaxRow0 || Math.max(c1, c2) > gc_nMaxCol0) return null;
  const isC1 = letters1 !== undefined && sign1 !== '';
  const isR1 = digits1 !== undefined && isRowFixed(sign1, middle1, letters1);
  const isC2 = isRange ? letters2 !== undefined && sign2 !== '' : isC1;
  const isR2 = isRange ? digits2 !== undefined && isRowFixed(sign2, middle2, letters2) : isR1;
  if (isC1) range.fixed |= FixedBound.c1;
  if (isR1) range.fixed |= FixedBound.r1;
  if (isC2) range.fixed |= FixedBound.c2;
  if (isR2) range.fixed |= FixedBound.r2;
  return range.normalize(true);
}

const sizeLimit = 20_000;

/** References as ranges. Each answer is a range of its own, which the caller may change. */
class RangeCache {
  private readonly known = new Map<string, Range | null>();

  /** The cells of a reference in A1 form; null for other texts. */
  getKweRange(text: string): Range | null {
    const plain = plainRange(text);
    if (plain) return plain;
    let range = this.known.get(text);
    if (range === undefined) {
      range = parseRange(text);
      if (this.known.size >= sizeLimit) this.known.clear();
      this.known.set(text, range);
    }
    return range?.clone() ?? null;
  }

  /** The ranges of a list with blanks between them; some scripts write commas. */
  getRangesFromSqRef(text: string): Range[] {
    return text.split(/[\s,]+/).flatMap((part) => this.getKweRange(part) ?? []);
  }
}

export const g_oRangeCache = new RangeCache();

export const getSqRefString = (ranges: readonly Range[]): string => ranges.map((range) => range.getName()).join(' ');

export const g_oCellAddressUtils = {
  /** The address of a reference to one cell; null for other texts. */
  getCellAddress(text: string): CellAddress | null {
    const range = g_oRangeCache.getKweRange(text);
    return range && new CellAddress(range.r1, range.c1, 0);
  },
};
