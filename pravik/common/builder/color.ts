/*
 * Holds a script's colour as a kind and one number, and translates it to and from components,
 * fills, arguments and JSON. `componentsOf` is the centre: whatever needs red, green and blue goes
 * through it, and it alone knows how each kind packs its number. Theme colours keep only their
 * index and are looked up in the open document at each reading, so their components can change
 * with its theme.
 */
import { editor } from '../base/globals.ts';
import type { ClrMap } from '../format/colors/ClrMap.ts';
import { CRGBColor, CSchemeColor } from '../format/colors/colorKinds.ts';
import type { CUniFill } from '../format/fills/CUniFill.ts';
import { CreateSolidFillRGBA, CreateUnifillSolidFillSchemeColorByIndex } from '../format/fills/createFill.ts';
import type { CTheme } from '../format/theme/CTheme.ts';
import { anything, argument, called, flag, ifGiven, whole } from './arguments.ts';
import { addWrapperMethods, methodFor, Wrapper } from './wrapper.ts';

type ColorKind = 'auto' | 'rgb' | 'rgba' | 'hex' | 'theme';

/** A colour as scripts give and get it: automatic, in components, or one of the theme. */
export class ApiColor extends Wrapper {
  /**
   * What `value` means depends on `type`: 24 bits of red, green and blue for rgb and hex, 32 bits
   * with alpha lowest for rgba, an index for theme. For auto it is unused.
   */
  constructor(
    readonly type: ColorKind,
    readonly value = 0,
  ) {
    super();
  }
}

export interface Components {
  readonly r: number;
  readonly g: number;
  readonly b: number;
  readonly a: number;
}

interface ThemedDocument {
  Get_Theme(): CTheme | null;
  Get_ColorMap(): ClrMap | null;
}

/**
 * Keeps the low eight bits, so values wrap instead of being clamped: 256 becomes 0 and 300 becomes
 * 44.
 */
const byte = (value: number): number => value & 255;
/**
 * The last shift makes the result unsigned. Opaque red would otherwise be -16776961 instead of
 * 4278190335, as red reaches the sign bit.
 */
const packed = (r: number, g: number, b: number, a: number): number =>
  ((byte(r) << 24) | (byte(g) << 16) | (byte(b) << 8) | byte(a)) >>> 0;
const unpacked = (value: number): Components => ({
  r: byte(value >>> 24),
  g: byte(value >>> 16),
  b: byte(value >>> 8),
  a: byte(value),
});

/**
 * Alpha has no place here, so this number must not go to `unpacked` without the shift that
 * `componentsOf` makes.
 */
export const rgb = (r: number, g: number, b: number): ApiColor =>
  new ApiColor('rgb', (byte(r) << 16) | (byte(g) << 8) | byte(b));
export const autoColor = (): ApiColor => new ApiColor('auto');

/** What a colour of the theme comes to in the open document, in 32 bits. */
function private_resolveThemeColor({ type, value }: ApiColor): number | null {
  const document = (editor as unknown as { logicDocument?: ThemedDocument } | null)?.logicDocument;
  const colors = document?.Get_Theme()?.themeElements.clrScheme.colors;
  // Null means that there is nothing to look up: another kind of colour, or no document or theme.
  if (type !== 'theme' || !colors) return null;
  // The document's colour map may send an index to another slot. An index that it lacks stands for
  // itself, and a mapped slot without a colour falls back to the slot of the index.
  const color = colors[document?.Get_ColorMap()?.color_map[value] ?? value] ?? colors[value];
  // A slot that holds no colour comes out as opaque black.
  const { R = 0, G = 0, B = 0, A = 255 } = color?.color?.RGBA ?? {};
  return packed(R, G, B, A);
}

export function componentsOf(color: ApiColor): Components {
  const { type, value } = color;
  if (type === 'auto') return { r: 0, g: 0, b: 0, a: 255 };
  // An unresolved theme colour becomes 255, which unpacks to 0, 0, 0 with alpha 255: opaque black.
  if (type === 'theme') return unpacked(private_resolveThemeColor(color) ?? 255);
  if (type === 'rgba') return unpacked(value);
  // Shifting by eight bits moves 24-bit colours to where `unpacked` looks. For 0xFF8000 this gives
  // 255, 128, 0; the empty alpha byte is then replaced by 255.
  return { ...unpacked(value << 8), a: 255 };
}

/** The colour as a fill of drawings and of text. */
export function private_createUnifill(color: ApiColor): CUniFill {
  // A theme colour goes into the fill by its index and not by its present components, so the tie
  // to the theme is kept.
  if (color.type === 'theme') return CreateUnifillSolidFillSchemeColorByIndex(color.value);
  const { r, g, b, a } = componentsOf(color);
  return CreateSolidFillRGBA(r, g, b, a);
}

/** The colour of a solid fill; null where it is none that scripts know. */
export function colorOfFill(fill: CUniFill | null | undefined): ApiColor | null {
  // The outer `color` belongs to the fill, and the inner one is the object whose class tells the
  // kind.
  const color = (fill?.fill as { color?: { color?: object | null } | null } | null | undefined)?.color?.color;
  if (color instanceof CSchemeColor) return new ApiColor('theme', color.id ?? 0);
  return color instanceof CRGBColor ? rgb(color.RGBA.R, color.RGBA.G, color.RGBA.B) : null;
}

export interface PlainColor {
  readonly r: number;
  readonly g: number;
  readonly b: number;
  readonly Auto?: boolean | undefined;
}
/**
 * `Auto` wins over the components, which are then dropped.
 */
export const colorOfPlain = (color: PlainColor | null | undefined): ApiColor | null =>
  color ? (color.Auto ? autoColor() : rgb(color.r, color.g, color.b)) : null;

// As arguments

/** A colour that a method was given, as a whole or in parts. */
export interface GivenColor extends Components {
  readonly isAuto: boolean;
  /** The colour, where it is one of the theme. */
  readonly theme: ApiColor | null;
  /** What stood behind the components: no colour at all, or the automatic one. */
  readonly flag: boolean;
}

const isColor = (value: unknown): value is ApiColor => value instanceof ApiColor;

/** A colour, or its red, green and blue. */
const colorItself = [
  called(
    'colorOrRed',
    ifGiven(
      argument('ApiColor | number', (value) => (isColor(value) || typeof value === 'number' ? value : undefined), 0),
    ),
  ),
  called('green', ifGiven(whole(undefined, undefined, 0))),
  called('blue', ifGiven(whole(undefined, undefined, 0))),
] as const;
/**
 * The flag matters only behind components; `givenColor` ignores it when the first argument is a
 * whole colour.
 */
export const colorArguments = [...colorItself, called('isAutomatic', ifGiven(flag(false)))] as const;
/** The same where the flag takes the colour away. */
export const colorOrNone = [...colorItself, called('isNone', ifGiven(flag(false)))] as const;

export function givenColor(first: ApiColor | number, g: number, b: number, isFlagged: boolean): GivenColor {
  // Components aren't wrapped to bytes here, so `isInRange` can still notice a 300. Red is cut to
  // a whole number because its argument lets any number through.
  if (!isColor(first)) return { r: Math.trunc(first), g, b, a: 255, isAuto: false, theme: null, flag: isFlagged };
  const isAuto = first.type === 'auto';
  // `theme` keeps the original wrapper, since the components beside it no longer tell which index
  // they came from.
  return { ...componentsOf(first), isAuto, theme: first.type === 'theme' ? first : null, flag: false };
}

/** Where the flag behind the components asks for the automatic colour. */
export const givenOrAutomatic = (...given: Parameters<typeof givenColor>): GivenColor => {
  // A whole colour counts as automatic by its own type, and components by their flag.
  const color = givenColor(...given);
  return { ...color, isAuto: color.isAuto || color.flag };
};

export const isInRange = ({ r, g, b }: Components): boolean => [r, g, b].every((one) => one >= 0 && one <= 255);

// As text

const hexOf = (color: ApiColor): string => {
  const { r, g, b } = componentsOf(color);
  return [r, g, b].map((one) => one.toString(16).padStart(2, '0').toUpperCase()).join('');
};

function valueForJSON(color: ApiColor): unknown {
  const { r: red, g: green, b: blue, a: alpha } = componentsOf(color);
  const values: Record<ColorKind, unknown> = {
    auto: undefined,
    theme: color.value,
    hex: hexOf(color),
    rgb: { red, green, blue },
    rgba: { red, green, blue, alpha },
  };
  // For an automatic colour this is undefined, so `JSON.stringify` leaves out the `value` key.
  return values[color.type];
}

interface StoredColor {
  readonly type?: unknown;
  readonly color?: { readonly type?: unknown; readonly value?: unknown } | null;
}

/**
 * Takes an object that is already parsed. Whatever has a wrong shape gives null and never throws.
 */
export function colorFromJSON(stored: unknown): ApiColor | null {
  const { type, color } = (stored ?? {}) as StoredColor;
  if (type !== 'color' || !color) return null;
  const { type: kind, value } = color;
  const isNumber = (one: unknown): one is number => typeof one === 'number' && Number.isFinite(one);
  if (kind === 'auto') return autoColor();
  if (kind === 'theme') return isNumber(value) ? new ApiColor('theme', value) : null;
  if (kind === 'hex') {
    const digits = typeof value === 'string' ? /^#?([\da-f]{1,6})$/i.exec(value)?.[1] : undefined;
    // Hex may also come as a plain number. Text that didn't match the pattern stays text here, and
    // the next check turns it down.
    const number = digits === undefined ? value : Number.parseInt(digits, 16);
    return isNumber(number) ? new ApiColor('hex', number) : null;
  }
  if (kind !== 'rgb' && kind !== 'rgba') return null;
  const { red, green, blue, alpha } = (value ?? {}) as Record<string, unknown>;
  if (!isNumber(red) || !isNumber(green) || !isNumber(blue)) return null;
  if (kind === 'rgb') return rgb(red, green, blue);
  // Only rgba needs an alpha; without a finite one there is no colour.
  return isNumber(alpha) ? new ApiColor('rgba', packed(red, green, blue, alpha)) : null;
}

const color = methodFor<ApiColor>();
addWrapperMethods('ApiColor', ApiColor, 'color', {
  GetRGB: color([], (own) => {
    const { r, g, b } = componentsOf(own);
    return { r, g, b };
  }),
  GetRGBA: color([], componentsOf),
  GetHex: color([], hexOf),
  IsAutoColor: color([], ({ type }) => type === 'auto'),
  IsThemeColor: color([], ({ type }) => type === 'theme'),
  ToJSON: color([], (own) => JSON.stringify({ type: 'color', color: { type: own.type, value: valueForJSON(own) } })),
  FromJSON: color([anything()], (_own, stored) => colorFromJSON(stored)),
});
