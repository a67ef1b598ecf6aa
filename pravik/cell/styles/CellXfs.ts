import { hashOfKept, isSameKept } from '../../common/base/records/keptItems.ts';
import { bool, long } from '../../common/base/records/kinds.ts';
import { Align } from './Align.ts';
import { Border, type BorderChoice, borderOfChoices } from './Border.ts';
import { g_oColorManager } from './colors.ts';
import { g_oDefaultFormat } from './defaultFormat.ts';
import { Fill } from './Fill.ts';
import { Font } from './Font.ts';
import { absent, type FormatPart, formatPart, part, propertiesOf } from './formatPart.ts';
import { Num } from './Num.ts';

const parts = ['border', 'fill', 'font', 'num', 'align'] as const;
const flags = ['QuotePrefix', 'PivotButton', 'XfId', 'applyProtection', 'locked', 'hidden', 'applied'] as const;

/** The parts of a format that a cell can have in place of its named style's. */
export const AppliedPart = { Align: 1, Border: 2, Fill: 4, Font: 8, Num: 16 } as const;

const indexOf = (value: FormatPart | null): string => (value ? String(value.getIndexNumber()) : '');

/**
 * The format of a cell, row or column, of a named style, or of a rule, where it says nothing of what it leaves out. Once it
 * is shared, neither it nor its parts change.
 */
export class CellXfs extends formatPart({
  border: absent(part<Border>(() => Border)),
  fill: absent(part<Fill>(() => Fill)),
  font: absent(part<Font>(() => Font)),
  num: absent(part<Num>(() => Num)),
  align: absent(part<Align>(() => Align)),
  /** The text was typed behind an apostrophe. */
  QuotePrefix: absent(bool),
  PivotButton: absent(bool),
  /** The place of the named style's format that this one comes from. */
  XfId: absent(long),
  applyProtection: absent(bool),
  /** Unset means locked. */
  locked: absent(bool),
  hidden: absent(bool),
  /** The parts that a file calls the cell's own, in place of its named style's: bits of `AppliedPart`. */
  applied: absent(long),
}) {
  static readonly Properties = propertiesOf(...parts, ...flags);
  private hash: string | undefined;
  private operations: Map<string, CellXfs> | undefined;

  /** Parts are told by their numbers: they have to be shared by then. */
  override getHash(): string {
    this.hash ??= [
      ...parts.map((name) => indexOf(this[name])),
      ...flags.map((name) => this[name] ?? ''),
      hashOfKept(this),
    ].join('|');
    return this.hash;
  }

  override clone(): this {
    const copy = new CellXfs();
    copy.border = this.border?.clone() ?? null;
    copy.fill = this.fill?.clone() ?? null;
    copy.font = this.font?.clone() ?? null;
    this.copyRest(copy);
    return copy as this;
  }

  /** A copy with the same parts. */
  withSameParts(): CellXfs {
    const copy = new CellXfs();
    copy.border = this.border;
    copy.fill = this.fill;
    copy.font = this.font;
    this.copyRest(copy);
    return copy;
  }

  private copyRest(copy: CellXfs): void {
    copy.num = this.num;
    copy.align = this.align;
    copy.QuotePrefix = this.QuotePrefix;
    copy.PivotButton = this.PivotButton;
    copy.XfId = this.XfId;
    copy.applyProtection = this.applyProtection;
    copy.locked = this.locked;
    copy.hidden = this.hidden;
    copy.applied = this.applied;
    copy.kept = this.kept;
  }

  /** Shared formats alone can be compared: equal parts are then the same objects. */
  override isEqual(other: CellXfs): boolean {
    return (
      parts.every((name) => this[name] === other[name]) &&
      flags.every((name) => this[name] === other[name]) &&
      isSameKept(this.kept, other.kept)
    );
  }

  /**
   * A format with what either of the two says. This one decides where both do; of a table's style, the other one does, which
   * is the cell's own.
   */
  merge(other: CellXfs, isTable = false): CellXfs {
    const strong = isTable ? other : this;
    const weak = isTable ? this : other;
    const xfs = new CellXfs();
    xfs.font = this.font && other.font ? this.mergeFonts(this.font, other.font, isTable) : (this.font ?? other.font);
    xfs.fill = strong.fill?.notEmpty() ? strong.fill : (weak.fill ?? strong.fill);
    xfs.border = strong.border && weak.border ? strong.border.merge(weak.border, true) : (strong.border ?? weak.border);
    xfs.num = strong.num ?? weak.num;
    xfs.align = strong.align && weak.align ? strong.align.merge(weak.align) : (strong.align ?? weak.align);
    xfs.QuotePrefix = strong.QuotePrefix ?? weak.QuotePrefix;
    xfs.PivotButton = strong.PivotButton ?? weak.PivotButton;
    xfs.XfId = strong.XfId ?? weak.XfId;
    xfs.applyProtection = strong.applyProtection ?? weak.applyProtection;
    xfs.locked = strong.locked ?? weak.locked;
    xfs.hidden = strong.hidden ?? weak.hidden;
    xfs.applied = strong.applied ?? weak.applied;
    xfs.kept = strong.kept ?? weak.kept;
    return xfs;
  }

  /** A cell's text has a table's colour unless it was given one that is not the workbook's usual one. */
  private mergeFonts(own: Font, other: Font, isTable: boolean): Font {
    const isTableColor = own.c === null || !g_oColorManager.isEqual(other.c, g_oDefaultFormat.Font?.c);
    return own.merge(other, isTable, isTableColor);
  }

  getLocked(): boolean | null {
    return this.locked;
  }

  setLocked(value: boolean | null): void {
    this.locked = value;
  }

  kwe_getLocked(): boolean | null {
    return this.locked;
  }

  getApplyProtection(): boolean | null {
    return this.applyProtection;
  }

  setApplyProtection(value: boolean | null): void {
    this.applyProtection = value;
  }

  getHidden(): boolean | null {
    return this.hidden;
  }

  kwe_setBorder(choices: readonly BorderChoice[]): void {
    this.border = borderOfChoices(choices);
  }

  /** The format that a change of this one led to before. */
  getOperationCache(key: string): CellXfs | undefined {
    return this.operations?.get(key);
  }

  setOperationCache(key: string, xfs: CellXfs): void {
    this.operations ??= new Map();
    this.operations.set(key, xfs);
  }
}
