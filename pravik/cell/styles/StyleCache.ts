import { oNumFormatCache } from '../../common/numbers/formatCache.ts';
import type { Align } from './Align.ts';
import type { Border } from './Border.ts';
import { CellXfs } from './CellXfs.ts';
import type { Fill } from './Fill.ts';
import type { Font } from './Font.ts';
import type { FormatPart } from './formatPart.ts';
import type { Num } from './Num.ts';

/** Records of one kind by their hash: equal ones are the same object. */
class SharedParts<T extends FormatPart> {
  count = 0;
  vals = new Map<string, T>();

  add(value: T, isForced = false): T {
    if (value.getIndexNumber() !== undefined) return value;
    const hash = value.getHash();
    const known = this.vals.get(hash);
    if (known && !isForced) return known;
    this.number(value);
    this.vals.set(hash, value);
    return value;
  }

  protected number(value: T): void {
    value.setIndexNumber(this.count++);
  }
}

class SharedFormats extends SharedParts<CellXfs> {
  readonly list: CellXfs[] = [];

  protected override number(value: CellXfs): void {
    this.list.push(value);
    value.setIndexNumber(this.list.length);
  }
}

/** The formats in use. Cells and rows name theirs by its number, counted from 1 on. */
export class StyleCache {
  fonts = new SharedParts<Font>();
  fills = new SharedParts<Fill>();
  borders = new SharedParts<Border>();
  nums = new SharedParts<Num>();
  aligns = new SharedParts<Align>();
  xfs = new SharedFormats();
  /** What the workbook that was read last has in the first places. */
  firstXf = new CellXfs();
  firstFont: Font | null = null;
  firstFill: Fill | null = null;
  secondFill: Fill | null = null;
  firstBorder: Border | null = null;
  normalXf = new CellXfs();

  Clear(): void {
    Object.assign(this, new StyleCache());
  }

  addFont(font: Font): Font {
    return this.fonts.add(font);
  }

  addFill(fill: Fill): Fill {
    return this.fills.add(fill);
  }

  addBorder(border: Border): Border {
    return this.borders.add(border);
  }

  /** What a format writes besides digits may need fonts of its own. */
  addNum(num: Num): Num {
    const { count } = this.nums;
    const shared = this.nums.add(num);
    if (this.nums.count > count) oNumFormatCache.get(shared.getFormat()).checkCultureInfoFontPicker();
    return shared;
  }

  addAlign(align: Align): Align {
    return this.aligns.add(align);
  }

  /** Shares a format and its parts. With the flag, it gets a number of its own even where an equal one is known. */
  addXf(xfs: CellXfs, isForced = false): CellXfs {
    if (xfs.getIndexNumber() !== undefined) return xfs;
    if (xfs.font) xfs.font = this.addFont(xfs.font);
    if (xfs.fill) xfs.fill = this.addFill(xfs.fill);
    if (xfs.border) xfs.border = this.addBorder(xfs.border);
    if (xfs.num) xfs.num = this.addNum(xfs.num);
    if (xfs.align) xfs.align = this.addAlign(xfs.align);
    return this.xfs.add(xfs, isForced);
  }

  getXf(index: number): CellXfs | undefined {
    return this.xfs.list[index - 1];
  }

  getXfCount(): number {
    return this.xfs.list.length;
  }
}

export const g_StyleCache = new StyleCache();
