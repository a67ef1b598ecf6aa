/*
 * Holds a cell's border as line objects per side plus two flags for the diagonals, and combines
 * borders with one another. Sides come in either from a file's elements, where the border creates
 * a side and the side then takes its own colour, or from the interface's choices by way of
 * `borderOfChoices`. Two operations build on this: `merge` returns a new border with copied sides,
 * while `intersect` and `mergeInner` change the border they are called on. A side can be missing
 * (null) or present with style None; neither draws, but comparison tells them apart.
 */
import { c_oKweBorderStyles } from '../../common/base/codes/cellFormatting.ts';
import { hashOfKept } from '../../common/base/records/keptItems.ts';
import { bool, byte, given } from '../../common/base/records/kinds.ts';
import type { AttributeGetter } from '../../common/xml/EasySAXParser.ts';
import { type Color, color, g_oColorManager } from './colors.ts';
import { FromXml_ST_BorderStyle } from './enumerations.ts';
import { absent, formatPart, part, propertiesOf } from './formatPart.ts';
import { attributesOf, getBoolFromXml, getColorFromXml } from './xmlValues.ts';

const styles = c_oKweBorderStyles;

/** How wide a line is, in pixels of a screen that is not scaled. */
export const c_oKweBorderWidth = { None: 0, Thin: 1, Medium: 2, Thick: 3 } as const;

/** The sides as the interface lists them. */
export const c_oKweBorderOptions = {
  Top: 0,
  Right: 1,
  Bottom: 2,
  Left: 3,
  DiagD: 4,
  DiagU: 5,
  InnerV: 6,
  InnerH: 7,
} as const;

/**
 * A style that is not listed here gets width 0 in `setStyle`, so a new style needs an entry to
 * have a width. Double counts as 3, like Thick.
 */
const widths: Readonly<Record<number, number>> = {
  ...Object.fromEntries(
    [styles.Thin, styles.DashDot, styles.DashDotDot, styles.Dashed, styles.Dotted, styles.Hair].map((style) => [
      style,
      c_oKweBorderWidth.Thin,
    ]),
  ),
  ...Object.fromEntries(
    [styles.Medium, styles.MediumDashDot, styles.MediumDashDotDot, styles.MediumDashed, styles.SlantDashDot].map(
      (style) => [style, c_oKweBorderWidth.Medium],
    ),
  ),
  [styles.Thick]: c_oKweBorderWidth.Thick,
  [styles.Double]: c_oKweBorderWidth.Thick,
};

/**
 * Thin, Medium, Thick and Double have no entry, for which `getDashSegments` gives an empty list.
 * The medium styles share the lists of their thin counterparts, except MediumDashed with 9, 3
 * against 3, 1.
 */
const dashes: Readonly<Record<number, readonly number[]>> = {
  [styles.Hair]: [1, 1],
  [styles.Dotted]: [2, 2],
  [styles.DashDotDot]: [3, 3, 3, 3, 9, 3],
  [styles.MediumDashDotDot]: [3, 3, 3, 3, 9, 3],
  [styles.DashDot]: [3, 3, 9, 3],
  [styles.MediumDashDot]: [3, 3, 9, 3],
  [styles.SlantDashDot]: [3, 3, 9, 3],
  [styles.Dashed]: [3, 1],
  [styles.MediumDashed]: [9, 3],
};

/** One side of a border. */
export class BorderProp extends formatPart({
  s: given(byte, () => styles.None as number),
  w: given(byte, () => c_oKweBorderWidth.None as number),
  c: absent(color),
}) {
  /**
   * Style and width have to change together, as `w` is derived from `s` and nothing recomputes it
   * later. Double, for example, sets `w` to 3.
   */
  setStyle(style: number): void {
    this.s = style;
    this.w = widths[style] ?? c_oKweBorderWidth.None;
  }

  readAttributes(attributes: AttributeGetter): void {
    const style = FromXml_ST_BorderStyle(attributesOf(attributes)['style'] ?? '');
    // A style that isn't recognised comes back negative and leaves the side as it was.
    if (style >= 0) this.setStyle(style);
  }

  onStartNode(name: string, attributes: AttributeGetter): null {
    if (name === 'color') this.c = getColorFromXml(attributes);
    return null;
  }

  /**
   * Gives a fresh array each time, so a caller that changes it can't alter the shared table.
   */
  getDashSegments(): number[] {
    return [...(dashes[this.s] ?? [])];
  }

  getRgbOrNull(): number | null {
    return this.c?.rgb ?? null;
  }

  /**
   * Goes by the style alone: a side with a colour but style None is still empty.
   */
  isEmpty(): boolean {
    return this.s === styles.None;
  }

  /** Lays another side over this one, where that draws anything. */
  merge(other: BorderProp | null): void {
    if (!other || other.isEmpty()) return;
    this.s = other.s;
    this.w = other.w;
    // A side without a colour leaves the present one: a Thick side without one, laid over a Thin
    // red side, gives a Thick red side.
    if (other.c) this.c = other.c;
  }

  /**
   * A missing side equals another missing one, but not a present side with style None. Widths are
   * left out, since they follow from the style. With `byRgb`, two colours are equal when their RGB
   * values are, and no colour equals one whose RGB is null.
   */
  static isEqual2(first: BorderProp | null, second: BorderProp | null, byRgb = false): boolean {
    if (!first || !second) return !first && !second;
    if (first.s !== second.s) return false;
    return byRgb ? first.getRgbOrNull() === second.getRgbOrNull() : g_oColorManager.isEqual(first.c, second.c);
  }
}

const side = absent(part<BorderProp>(() => BorderProp));
/**
 * Hashing, comparing and merging all walk this list, so a side left out of it would be ignored by
 * them. Its order is also the order within the hash.
 */
const sides = ['l', 't', 'r', 'b', 'd', 'ih', 'iv'] as const;
type Side = (typeof sides)[number];

/** The sides by the names of their elements in files. */
const sideElements: Readonly<Record<string, Side | undefined>> = {
  start: 'l',
  left: 'l',
  end: 'r',
  right: 'r',
  top: 't',
  bottom: 'b',
  diagonal: 'd',
  vertical: 'iv',
  horizontal: 'ih',
};

export class Border extends formatPart({
  l: side,
  t: side,
  r: side,
  b: side,
  /** The line of both diagonals; `dd` and `du` say which of them are drawn. */
  d: side,
  /** The lines between the cells of a range. */
  ih: side,
  iv: side,
  dd: given(bool, () => false),
  du: given(bool, () => false),
}) {
  static readonly Properties = propertiesOf('l', 't', 'r', 'b', 'd', 'ih', 'iv', 'dd', 'du');
  /**
   * Computed once and not reset by any method here, so the border has to be complete before
   * `getHash` is first called.
   */
  private hash: string | undefined;

  readAttributes(attributes: AttributeGetter): void {
    const { diagonalDown, diagonalUp } = attributesOf(attributes);
    if (diagonalDown !== undefined) this.dd = getBoolFromXml(diagonalDown);
    if (diagonalUp !== undefined) this.du = getBoolFromXml(diagonalUp);
  }

  onStartNode(name: string, attributes: AttributeGetter): BorderProp | null {
    // Both `start` and `left` fill `l`, and both `end` and `right` fill `r`; if a file has both,
    // the later element replaces the earlier one.
    const slot = sideElements[name];
    if (!slot) return null;
    const value = new BorderProp();
    value.readAttributes(attributes);
    this[slot] = value;
    return value;
  }

  /** All sides, none of which draws anything. */
  initDefault(): this {
    for (const name of ['l', 't', 'r', 'b', 'd'] as const) this[name] ??= new BorderProp();
    return this;
  }

  override getHash(): string {
    // The bar after each side keeps its place even when it is missing, so a line at the left can't
    // hash like the same line at the top. Without any side or flag the text begins with seven bars
    // and then false|false.
    this.hash ??= `${sides.map((name) => `${this[name]?.getHash() ?? ''}|`).join('')}${this.dd}|${this.du}${hashOfKept(this)}`;
    return this.hash;
  }

  notEmpty(): boolean {
    // The flags `dd` and `du` play no part: a diagonal line with a style counts even while neither
    // diagonal is switched on.
    return sides.some((name) => this[name] !== null && !this[name].isEmpty());
  }

  /**
   * Without `isTable`, the other border contributes just its diagonal, and the remaining sides are
   * copies of this one's. With it, every side falls back to the other's where this one draws
   * nothing. The diagonal flags of both are joined.
   */
  merge(other: Border, isTable = false): Border {
    const border = new Border();
    for (const name of sides)
      border[name] = isTable || name === 'd' ? overlaid(this[name], other[name]) : (this[name]?.clone() ?? null);
    border.dd = this.dd || other.dd;
    border.du = this.du || other.du;
    return border;
  }

  /** Keeps the sides that both have. */
  intersect(other: Border, byRgb = false): void {
    const isSame = (name: Side): boolean => BorderProp.isEqual2(this[name], other[name], byRgb);
    // Outer sides that differ become present but empty, whereas the inner lines below become null.
    for (const name of ['l', 't', 'r', 'b'] as const) if (!isSame(name)) this[name] = new BorderProp();
    if (!isSame('d')) {
      // Once the diagonal lines differ there is no common line left for the flags to refer to, so
      // both go as well.
      this.d = new BorderProp();
      this.dd = false;
      this.du = false;
    }
    for (const name of ['ih', 'iv'] as const) if (!isSame(name)) this[name] = null;
    if (this.dd !== other.dd) this.dd = false;
    if (this.du !== other.du) this.du = false;
  }

  override isEqual(other: Border): boolean {
    return (
      sides.every((name) => BorderProp.isEqual2(this[name], other[name])) &&
      this.dd === other.dd &&
      this.du === other.du
    );
  }

  /** Lays the sides of a range's border over those of a cell in it. */
  mergeInner(other: Border | null): void {
    if (!other) return;
    for (const name of sides) {
      const value = other[name];
      if (!value) continue;
      // The cell's side is changed in place here, so it must not be an object that another border
      // still uses. In the other branch the copy keeps later changes to this cell from reaching
      // the range's border.
      if (this[name]) this[name].merge(value);
      else this[name] = value.clone();
    }
    this.dd ||= other.dd;
    this.du ||= other.du;
  }
}

/** The first side, where it draws anything; else the other. */
function overlaid(first: BorderProp | null, second: BorderProp | null): BorderProp | null {
  // If the first draws nothing, the second is taken even when it is empty too; an empty first one
  // is used when there is no second. The copy lets the result change without touching either
  // input.
  return ((first && !first.isEmpty() ? first : (second ?? first))?.clone() as BorderProp | undefined) ?? null;
}

/** What the interface says of a side: nothing, false for no line, or a line. */
export type BorderChoice = { style?: number; color?: Color | null } | false | null | undefined;

/** A cell's border as the interface sets it: one choice for each of `c_oKweBorderOptions`. */
export function borderOfChoices(choices: readonly BorderChoice[]): Border | null {
  if (choices.length === 0) return null;
  const sideOf = (choice: BorderChoice): BorderProp => {
    const value = new BorderProp();
    // Nothing and false both end as a side with style None, so neither leaves a null side in the
    // border.
    if (!choice) return value;
    if (choice.style !== undefined) value.setStyle(choice.style);
    value.c = choice.color ?? null;
    return value;
  };
  const options = c_oKweBorderOptions;
  const down = choices[options.DiagD];
  const up = choices[options.DiagU];
  const border = new Border().initDefault();
  // There is one line for both diagonals, so the downward choice decides the look when both are
  // given. With false for down and a Thin line for up, `d` is Thin, `dd` false and `du` true.
  border.d = sideOf(down || up);
  border.dd = Boolean(down);
  border.du = Boolean(up);
  border.l = sideOf(choices[options.Left]);
  border.iv = sideOf(choices[options.InnerV]);
  border.r = sideOf(choices[options.Right]);
  border.t = sideOf(choices[options.Top]);
  border.ih = sideOf(choices[options.InnerH]);
  border.b = sideOf(choices[options.Bottom]);
  return border;
}
