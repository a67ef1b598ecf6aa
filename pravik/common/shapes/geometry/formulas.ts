// The guide formulas of DrawingML. Angles are 60000ths of a degree: a full turn is 21,600,000.

export type GuideTable = Record<string, number | undefined>;

/** From 60000ths of a degree to radians. */
export const cToRad = Math.PI / 10_800_000;

export const FORMULA_TYPE_MULT_DIV = 0;
export const FORMULA_TYPE_PLUS_MINUS = 1;
export const FORMULA_TYPE_PLUS_DIV = 2;
export const FORMULA_TYPE_IF_ELSE = 3;
export const FORMULA_TYPE_ABS = 4;
export const FORMULA_TYPE_AT2 = 5;
export const FORMULA_TYPE_CAT2 = 6;
export const FORMULA_TYPE_COS = 7;
export const FORMULA_TYPE_MAX = 8;
export const FORMULA_TYPE_MOD = 9;
export const FORMULA_TYPE_PIN = 10;
export const FORMULA_TYPE_SAT2 = 11;
export const FORMULA_TYPE_SIN = 12;
export const FORMULA_TYPE_SQRT = 13;
export const FORMULA_TYPE_TAN = 14;
export const FORMULA_TYPE_VALUE = 15;
export const FORMULA_TYPE_MIN = 16;

export const MAP_FMLA_TO_TYPE: Record<string, number | undefined> = {
  '*/': FORMULA_TYPE_MULT_DIV,
  '+-': FORMULA_TYPE_PLUS_MINUS,
  '+/': FORMULA_TYPE_PLUS_DIV,
  '?:': FORMULA_TYPE_IF_ELSE,
  abs: FORMULA_TYPE_ABS,
  at2: FORMULA_TYPE_AT2,
  cat2: FORMULA_TYPE_CAT2,
  cos: FORMULA_TYPE_COS,
  max: FORMULA_TYPE_MAX,
  mod: FORMULA_TYPE_MOD,
  pin: FORMULA_TYPE_PIN,
  sat2: FORMULA_TYPE_SAT2,
  sin: FORMULA_TYPE_SIN,
  sqrt: FORMULA_TYPE_SQRT,
  tan: FORMULA_TYPE_TAN,
  val: FORMULA_TYPE_VALUE,
  min: FORMULA_TYPE_MIN,
};

export const MAP_TYPE_TO_FMLA: Record<number, string | undefined> = Object.fromEntries(
  Object.entries(MAP_FMLA_TO_TYPE).map(([name, type]) => [type, name]),
);

export const Cos = (angle: number): number => Math.cos(cToRad * angle);
export const Sin = (angle: number): number => Math.sin(cToRad * angle);
export const Tan = (angle: number): number => Math.tan(cToRad * angle);
export const ATan2 = (y: number, x: number): number => Math.atan2(y, x) / cToRad;
export const CAt2 = (x: number, y: number, z: number): number => x * Math.cos(Math.atan2(z, y));
export const SAt2 = (x: number, y: number, z: number): number => x * Math.sin(Math.atan2(z, y));

/** Fixed angles, which an adjust value may name. */
export const oGdLst: GuideTable = {
  cd2: 10_800_000,
  cd4: 5_400_000,
  cd8: 2_700_000,
  _3cd4: 16_200_000,
  _3cd8: 8_100_000,
  _5cd8: 13_500_000,
  _7cd8: 18_900_000,
};

/** Fills in the guides that every geometry has, for an object of that size. */
export function setBuiltInGuides(guides: GuideTable, w: number, h: number): void {
  const shorter = Math.min(w, h);
  Object.assign(guides, oGdLst, {
    l: 0,
    t: 0,
    r: w,
    b: h,
    w,
    h,
    hc: w / 2,
    vc: h / 2,
    ss: shorter,
    ls: Math.max(w, h),
  });
  for (const part of [2, 3, 4, 5, 6, 8, 10, 12, 16, 32]) {
    guides[`wd${part}`] = w / part;
    guides[`hd${part}`] = h / part;
    guides[`ssd${part}`] = shorter / part;
  }
}

const ownValue = (guides: GuideTable, name: string): number | undefined =>
  Object.hasOwn(guides, name) ? guides[name] : undefined;

/** An operand by the guide table first, else as a whole number; NaN when it is neither. */
export const guideOrNumber = (text: string | null | undefined, guides: GuideTable): number =>
  text === null || text === undefined ? Number.NaN : (ownValue(guides, text) ?? Number.parseInt(text, 10));

/** An operand as a whole number first, else by the guide table; 0 when it is neither. */
function numberOrGuide(text: string | null | undefined, guides: GuideTable): number {
  if (text === null || text === undefined) return 0;
  const number = Number.parseInt(text, 10);
  return Number.isNaN(number) ? ownValue(guides, text) || 0 : number;
}

/** Lengths that should be the same differ by less, once they were in a file: that decides nothing. */
const unseen = 1e-4;

function evaluate(formula: number, x: number, y: number, z: number): number | undefined {
  switch (formula) {
    case FORMULA_TYPE_MULT_DIV:
      return (x * y) / z;
    case FORMULA_TYPE_PLUS_MINUS:
      return x + y - z;
    case FORMULA_TYPE_PLUS_DIV:
      return (x + y) / z;
    case FORMULA_TYPE_IF_ELSE:
      return x > unseen ? y : z;
    case FORMULA_TYPE_ABS:
      return Math.abs(x);
    case FORMULA_TYPE_AT2:
      return ATan2(y, x);
    case FORMULA_TYPE_CAT2:
      return CAt2(x, y, z);
    case FORMULA_TYPE_COS:
      return x * Cos(y);
    case FORMULA_TYPE_MAX:
      return Math.max(x, y);
    case FORMULA_TYPE_MOD:
      return Math.sqrt(x * x + y * y + z * z);
    case FORMULA_TYPE_PIN:
      // Where the limits have changed sides, the upper one holds.
      return y < x ? x : Math.min(y, z);
    case FORMULA_TYPE_SAT2:
      return SAt2(x, y, z);
    case FORMULA_TYPE_SIN:
      return x * Sin(y);
    case FORMULA_TYPE_SQRT:
      return Math.sqrt(x);
    case FORMULA_TYPE_TAN:
      return x * Tan(y);
    case FORMULA_TYPE_VALUE:
      return x;
    case FORMULA_TYPE_MIN:
      return Math.min(x, y);
    default:
      return undefined;
  }
}

type Operand = string | null | undefined;

/** Evaluates one guide into the table. What cannot be computed counts as 0. */
export function CalculateGuideValue(
  name: string,
  formula: number,
  x: Operand,
  y: Operand,
  z: Operand,
  gdLst: GuideTable,
): void {
  const value = evaluate(formula, guideOrNumber(x, gdLst), guideOrNumber(y, gdLst), guideOrNumber(z, gdLst));
  if (value !== undefined) gdLst[name] = value;
  if (!ownValue(gdLst, name)) gdLst[name] = 0;
}

/** A connection site: where a connector may be glued, and the angle at which it leaves. */
export interface ConnectionSite<Value> {
  ang: Value;
  x: Value;
  y: Value;
}

/** A handle that moves guides along x and y. */
export interface XYHandle<Value> {
  gdRefX: Operand;
  minX: Value;
  maxX: Value;
  gdRefY: Operand;
  minY: Value;
  maxY: Value;
  posX: Value;
  posY: Value;
}

/** A handle that turns around the centre and changes a radius. */
export interface PolarHandle<Value> {
  gdRefAng: Operand;
  minAng: Value;
  maxAng: Value;
  gdRefR: Operand;
  minR: Value;
  maxR: Value;
  posX: Value;
  posY: Value;
}

/** Writes a result into its place in a list, so that whoever holds the entry sees the new values. */
function put<Item extends object>(list: Item[], index: number, item: Item): void {
  const known = list[index];
  if (known) Object.assign(known, item);
  else list[index] = item;
}

export function CalculateCnxLst(
  cnxLstInfo: readonly ConnectionSite<Operand>[],
  cnxLst: ConnectionSite<number>[],
  gdLst: GuideTable,
): void {
  cnxLstInfo.forEach(({ ang, x, y }, index) => {
    put(cnxLst, index, {
      ang: numberOrGuide(ang, gdLst),
      x: guideOrNumber(x, gdLst) || 0,
      y: guideOrNumber(y, gdLst) || 0,
    });
  });
}

export function CalculateAhXYList(
  ahXYLstInfo: readonly XYHandle<Operand>[],
  ahXYLst: XYHandle<number>[],
  gdLst: GuideTable,
): void {
  ahXYLstInfo.forEach(({ gdRefX, gdRefY, ...rest }, index) => {
    put(ahXYLst, index, { gdRefX, gdRefY, ...resolve(rest, gdLst) });
  });
}

export function CalculateAhPolarList(
  ahPolarLstInfo: readonly PolarHandle<Operand>[],
  ahPolarLst: PolarHandle<number>[],
  gdLst: GuideTable,
): void {
  ahPolarLstInfo.forEach(({ gdRefAng, gdRefR, ...rest }, index) => {
    put(ahPolarLst, index, { gdRefAng, gdRefR, ...resolve(rest, gdLst) });
  });
}

function resolve<Name extends string>(texts: Record<Name, Operand>, gdLst: GuideTable): Record<Name, number> {
  return Object.fromEntries(
    Object.entries<Operand>(texts).map(([name, text]) => [name, numberOrGuide(text, gdLst)]),
  ) as Record<Name, number>;
}
