/*
 * Changes one property of an item's format at a time and hands the item the shared format that
 * results. A setter reads the old value, builds a key from the property and the new value, and
 * lets apply either find the result of the same earlier change or derive it from a copy and share
 * it through g_StyleCache. Shared formats and their parts belong to many items at once, so they
 * are never edited here, only copied. init should run before the setters for a workbook, as it
 * sets the first format and the defaults that changes start from.
 */
import { Align } from './Align.ts';
import type { Border } from './Border.ts';
import type { CellXfs } from './CellXfs.ts';
import { g_oDefaultFormat } from './defaultFormat.ts';
import type { Fill } from './Fill.ts';
import { Font } from './Font.ts';
import type { Num } from './Num.ts';
import { g_StyleCache } from './StyleCache.ts';

/** A cell, row or column. */
export interface Formatted {
  /**
   * Null means that the item has no format of its own.
   */
  xfs: CellXfs | null;
  setStyleInternal(xfs: CellXfs | null): void;
}

/**
 * The value before and after a change. The setters give null as the old value where a format or
 * font doesn't say the property, but alignment gives the default that applies.
 */
export interface FormatChange<T = unknown> {
  oldVal: T;
  newVal: T;
}

type FontProperty = 'fn' | 'fs' | 'c' | 'b' | 'i' | 'u' | 's' | 'va';
type AlignProperty = 'ver' | 'hor' | 'readingOrder' | 'shrink' | 'wrap' | 'angle' | 'indent';
type XfProperty =
  'XfId' | 'num' | 'font' | 'fill' | 'border' | 'QuotePrefix' | 'PivotButton' | 'applyProtection' | 'locked' | 'hidden';

/**
 * The key must tell everything about a change, because apply returns a stored result on the key
 * alone. A size of 12 gives "font.fs 12"; a whole font gives "font" and its hash, so equal fonts
 * in different objects share one key.
 */
function keyOf(property: string, value: unknown): string {
  const hash = value !== null && typeof value === 'object' ? (value as { getHash(): string }).getHash() : String(value);
  return `${property} ${hash}`;
}

/** Changes formats. Each change of one format is worked out once, however many cells have it. */
export class StyleManager {
  init(
    firstXf: CellXfs,
    firstFont: Font | null,
    firstFill: Fill | null,
    secondFill: Fill | null,
    firstBorder: Border | null,
    normalXf: CellXfs,
  ): void {
    // The first format goes into the cache for items that have none. Below, only the parts that it
    // really has replace the defaults; for the others the earlier defaults stay in force.
    Object.assign(g_StyleCache, { firstXf, firstFont, firstFill, secondFill, firstBorder, normalXf });
    if (firstXf.font) g_oDefaultFormat.Font = firstXf.font;
    if (firstXf.fill) g_oDefaultFormat.Fill = firstXf.fill.clone();
    if (firstXf.border) g_oDefaultFormat.Border = firstXf.border.clone();
    if (firstXf.num) g_oDefaultFormat.Num = firstXf.num.clone();
    if (firstXf.align) g_oDefaultFormat.Align = firstXf.align.clone();
    if (firstXf.XfId !== null) g_oDefaultFormat.XfId = firstXf.XfId;
  }

  /** The format that a change starts from: without one of its own, an item looks like the workbook's first. */
  private _initXf(item: Formatted): CellXfs {
    return item.xfs ?? g_StyleCache.firstXf;
  }

  private apply(item: Formatted, key: string, derive: (xfs: CellXfs) => void): void {
    const start = this._initXf(item);
    // Results are stored on the format they start from, so the same change to a thousand cells of
    // one format is derived once and looked up afterwards.
    let result = start.getOperationCache(key);
    if (!result) {
      // The start may be in use by other cells, so the change is made to a copy.
      const copy = start.withSameParts();
      derive(copy);
      // If an equal format is known already, that one comes back and the copy is dropped. Making a
      // cell bold and then italic can thus end at the same object as the reverse order.
      result = g_StyleCache.addXf(copy);
      start.setOperationCache(key, result);
    }
    item.setStyleInternal(result);
  }

  private _setProperty<Name extends XfProperty>(
    item: Formatted,
    property: Name,
    value: CellXfs[Name],
  ): FormatChange<CellXfs[Name] | null> {
    // Must be read before apply, which replaces the item's format.
    const oldVal = item.xfs?.[property] ?? null;
    this.apply(item, keyOf(property, value), (xfs) => {
      // For locked and hidden, the line below turns an applyProtection of false into null, so that
      // the new setting isn't declared void; true stays true.
      xfs[property] = value;
      // Some files say of all formats that what they say of protection doesn't count.
      if (property === 'locked' || property === 'hidden') xfs.applyProtection ||= null;
    });
    return { oldVal, newVal: item.xfs?.[property] ?? null };
  }

  private _setFontProperty<Name extends FontProperty>(
    item: Formatted,
    property: Name,
    value: Font[Name],
  ): FormatChange<Font[Name] | null> {
    // Null for an item without a font of its own, even though the copy below starts from the
    // default font.
    const oldVal = item.xfs?.font?.[property] ?? null;
    this.apply(item, keyOf(`font.${property}`, value), (xfs) => {
      // Cloned because the font is shared with other formats. The default font, or an empty one,
      // stands in where the format has none.
      const font: Font = (xfs.font ?? g_oDefaultFormat.Font ?? new Font()).clone();
      font[property] = value;
      // With a scheme left in place, the new name would have no effect on equality, since
      // Font.isEqual ignores names under a scheme, and checkSchemeFont would put the theme's name
      // back.
      if (property === 'fn') {
        // A font that was chosen by its name follows the theme no longer, and the file spoke of another one.
        font.scheme = null;
        font.kept = undefined;
      }
      xfs.font = font;
    });
    return { oldVal, newVal: value };
  }

  private _setAlignProperty<Name extends AlignProperty>(
    item: Formatted,
    property: Name,
    value: Align[Name],
  ): FormatChange<Align[Name] | null> {
    const { Align: usual, AlignAbs } = g_oDefaultFormat;
    // An item without a format shows the default alignment, while a format without an alignment
    // falls back to AlignAbs, so the old value depends on which of the two is missing.
    const oldVal = item.xfs ? (item.xfs.align ?? AlignAbs)[property] : usual[property];
    this.apply(item, keyOf(`align.${property}`, value), (xfs) => {
      // Starts from AlignAbs rather than from nothing, so the other properties keep their values
      // when the first one is set.
      const align: Align = xfs.align?.clone() ?? new Align(AlignAbs);
      align[property] = value;
      xfs.align = align;
    });
    return { oldVal, newVal: value };
  }

  /**
   * The setters are arrow functions in fields, so they can be passed around as values and still
   * reach this manager.
   */
  setCellStyle = (item: Formatted, value: number | null) => this._setProperty(item, 'XfId', value);
  /**
   * The part is shared before it is set, so the item's format and the returned new value hold the
   * shared object. Null skips the cache and takes the part away. Font, fill and border work
   * likewise.
   */
  setNum = (item: Formatted, value: Num | null) => this._setProperty(item, 'num', value && g_StyleCache.addNum(value));
  setFont = (item: Formatted, value: Font | null) =>
    this._setProperty(item, 'font', value && g_StyleCache.addFont(value));
  setFill = (item: Formatted, value: Fill | null) =>
    this._setProperty(item, 'fill', value && g_StyleCache.addFill(value));
  setBorder = (item: Formatted, value: Border | null) =>
    this._setProperty(item, 'border', value && g_StyleCache.addBorder(value));
  setQuotePrefix = (item: Formatted, value: boolean | null) => this._setProperty(item, 'QuotePrefix', value);
  setPivotButton = (item: Formatted, value: boolean | null) => this._setProperty(item, 'PivotButton', value);
  setApplyProtection = (item: Formatted, value: boolean | null) => this._setProperty(item, 'applyProtection', value);
  setLocked = (item: Formatted, value: boolean | null) => this._setProperty(item, 'locked', value);
  /** A format that opens cells of a protected sheet, or not, as another one does. */
  openLike(xfs: CellXfs | null, before: CellXfs | null): CellXfs | null {
    // Only an explicit false counts as open; no format at all counts as locked.
    const isOpen = before?.getLocked() === false;
    // Both agree already, so the format comes back as it is, null included.
    if (isOpen === (xfs?.getLocked() === false)) return xfs;
    // A small item that only holds a format, so that the usual setter and its stored results can
    // be used without a cell.
    const item: Formatted = {
      xfs,
      setStyleInternal(next) {
        this.xfs = next;
      },
    };
    // Opening needs an explicit false, while null takes that word back instead of writing true.
    this.setLocked(item, isOpen ? false : null);
    return item.xfs;
  }
  setHiddenFormulas = (item: Formatted, value: boolean | null) => this._setProperty(item, 'hidden', value);

  /**
   * Null as a value makes the property unsaid in the font, which differs from false: merge then
   * lets another font decide.
   */
  setFontname = (item: Formatted, value: Font['fn']) => this._setFontProperty(item, 'fn', value);
  setFontsize = (item: Formatted, value: Font['fs']) => this._setFontProperty(item, 'fs', value);
  setFontcolor = (item: Formatted, value: Font['c']) => this._setFontProperty(item, 'c', value);
  setBold = (item: Formatted, value: Font['b']) => this._setFontProperty(item, 'b', value);
  setItalic = (item: Formatted, value: Font['i']) => this._setFontProperty(item, 'i', value);
  setUnderline = (item: Formatted, value: Font['u']) => this._setFontProperty(item, 'u', value);
  setStrikeout = (item: Formatted, value: Font['s']) => this._setFontProperty(item, 's', value);
  setFontAlign = (item: Formatted, value: Font['va']) => this._setFontProperty(item, 'va', value);

  setAlignVertical = (item: Formatted, value: Align['ver']) => this._setAlignProperty(item, 'ver', value);
  setAlignHorizontal = (item: Formatted, value: Align['hor']) => this._setAlignProperty(item, 'hor', value);
  setReadingOrder = (item: Formatted, value: Align['readingOrder']) =>
    this._setAlignProperty(item, 'readingOrder', value);
  setShrinkToFit = (item: Formatted, value: Align['shrink']) => this._setAlignProperty(item, 'shrink', value);
  setWrap = (item: Formatted, value: Align['wrap']) => this._setAlignProperty(item, 'wrap', value);
  setAngle = (item: Formatted, value: Align['angle']) => this._setAlignProperty(item, 'angle', value);
  setIndent = (item: Formatted, value: Align['indent']) => this._setAlignProperty(item, 'indent', value);
}
