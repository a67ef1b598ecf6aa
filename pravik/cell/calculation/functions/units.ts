/*
 * Converts a quantity between two units given by name. Each kind of measure holds sizes in a base
 * unit of its own, so a value is multiplied by the first size and divided by the second, and both
 * names must be found in the same kind. Names that aren't listed whole are tried as a prefix with
 * a metric unit. Temperatures are handled before all this and go through kelvins, since their
 * scales begin at different points.
 */
import { fail } from '../values.ts';

// Units by what they measure, in the first of each kind. Those of a kind with "*" take prefixes.

const inch = 0.0254;
const foot = 12 * inch;
const yard = 3 * foot;
const mile = 5280 * foot;
/**
 * Slightly longer than the foot above, about 0.3048006 m against 0.3048 m, so the two mustn't be
 * merged; survey_mi and us_acre build on this one.
 */
const surveyFoot = 1200 / 3937;
const surveyMile = 5280 * surveyFoot;
const nauticalMile = 1852;
const lightYear = 9_460_730_472_580_800;
const parsec = 30_856_775_812_815_500;
/**
 * This is a 72nd of an inch, for Pica and Picapt. The unit written pica in small letters is inch /
 * 6, twelve times as long.
 */
const pica = inch / 72;
/**
 * In grams, the base of masses. Forces and energies need kilograms and therefore divide it by
 * 1000.
 */
const pound = 453.592_37;
/**
 * In litres: cubic inches are cubic metres after the power, and times 1000 they give about 3.785.
 */
const gallon = 231 * inch ** 3 * 1000;
const imperialGallon = 4.546_09;
const teaspoon = gallon / 768;
const acceleration = 9.806_65;

type Units = Readonly<Record<string, number>>;
interface Kind {
  /** With prefixes for powers of ten. */
  readonly metric: Units;
  /**
   * These are found only by their exact names: "km" is built from a prefix, but "kin" is nothing.
   */
  readonly others: Units;
  /** How often a prefix counts: three times in cubic metres. */
  readonly power?: Units;
}

/**
 * One entry makes a name for each ending. A foot with the power 3 gives both ft3 and ft^3 at about
 * 0.0283 cubic metres, which the volumes then multiply by 1000 for litres.
 */
const powers = (units: Units, power: number, endings: readonly string[]): Units =>
  Object.fromEntries(
    Object.entries(units).flatMap(([name, size]) => endings.map((ending) => [name + ending, size ** power])),
  );
/**
 * Areas and volumes are made from this table too, so a length added here also gets its square and
 * cubic units.
 */
const lengths: Units = {
  in: inch,
  ft: foot,
  yd: yard,
  mi: mile,
  Nmi: nauticalMile,
  Pica: pica,
  Picapt: pica,
  ly: lightYear,
};

const kinds: readonly Kind[] = [
  {
    metric: { g: 1, u: 1.660_538_782e-24 },
    others: {
      sg: 14_593.902_937_206_4,
      lbm: pound,
      ozm: pound / 16,
      grain: pound / 7000,
      cwt: 100 * pound,
      shweight: 100 * pound,
      uk_cwt: 112 * pound,
      lcwt: 112 * pound,
      hweight: 112 * pound,
      stone: 14 * pound,
      ton: 2000 * pound,
      uk_ton: 2240 * pound,
      LTON: 2240 * pound,
      brton: 2240 * pound,
    },
  },
  {
    metric: { m: 1, ang: 1e-10, parsec, pc: parsec },
    others: { ...lengths, ell: 45 * inch, pica: inch / 6, survey_mi: surveyMile },
  },
  {
    metric: { s: 1, sec: 1 },
    others: { yr: 31_557_600, day: 86_400, d: 86_400, hr: 3600, mn: 60, min: 60 },
  },
  {
    metric: { Pa: 1, p: 1, atm: 101_325, at: 101_325, mmHg: 133.322 },
    others: { psi: 6894.757_293_168_36, Torr: 101_325 / 760 },
  },
  { metric: { N: 1, dyn: 1e-5, dy: 1e-5, pond: 0.009_806_65 }, others: { lbf: (pound / 1000) * acceleration } },
  {
    metric: { J: 1, e: 1e-7, c: 4.184, cal: 4.1868, eV: 1.602_176_487e-19, ev: 1.602_176_487e-19, Wh: 3600, wh: 3600 },
    others: {
      HPh: 2_684_519.537_696_17,
      hh: 2_684_519.537_696_17,
      flb: (pound / 1000) * acceleration * foot,
      BTU: 1055.055_852_62,
      btu: 1055.055_852_62,
    },
  },
  { metric: { W: 1, w: 1 }, others: { HP: 745.699_871_582_27, h: 745.699_871_582_27, PS: 75 * acceleration } },
  { metric: { T: 1, ga: 1e-4 }, others: {} },
  {
    metric: { l: 1, L: 1, lt: 1, m3: 1000, 'm^3': 1000, ang3: 1e-27, 'ang^3': 1e-27 },
    power: { m3: 3, 'm^3': 3, ang3: 3, 'ang^3': 3 },
    others: {
      tsp: teaspoon,
      tspm: 0.005,
      tbs: 3 * teaspoon,
      oz: gallon / 128,
      cup: gallon / 16,
      pt: gallon / 8,
      us_pt: gallon / 8,
      uk_pt: imperialGallon / 8,
      qt: gallon / 4,
      uk_qt: imperialGallon / 4,
      gal: gallon,
      uk_gal: imperialGallon,
      barrel: 42 * gallon,
      bushel: 2150.42 * inch ** 3 * 1000,
      GRT: 100 * foot ** 3 * 1000,
      regton: 100 * foot ** 3 * 1000,
      MTON: 40 * foot ** 3 * 1000,
      ...Object.fromEntries(Object.entries(powers(lengths, 3, ['3', '^3'])).map(([name, size]) => [name, size * 1000])),
    },
  },
  {
    metric: { m2: 1, 'm^2': 1, ang2: 1e-20, 'ang^2': 1e-20, ar: 100 },
    power: { m2: 2, 'm^2': 2, ang2: 2, 'ang^2': 2 },
    others: {
      uk_acre: 43_560 * foot ** 2,
      us_acre: 43_560 * surveyFoot ** 2,
      ha: 10_000,
      Morgen: 2500,
      ...powers(lengths, 2, ['2', '^2']),
    },
  },
  { metric: { bit: 1, byte: 8 }, others: {} },
  {
    metric: { 'm/s': 1, 'm/sec': 1, 'm/h': 1 / 3600, 'm/hr': 1 / 3600 },
    others: { mph: mile / 3600, kn: nauticalMile / 3600, admkn: (6080 * foot) / 3600 },
  },
];

/**
 * Capitals matter: M is a million and m a thousandth. Both da and e stand for ten.
 */
const prefixes: Units = {
  Y: 1e24,
  Z: 1e21,
  E: 1e18,
  P: 1e15,
  T: 1e12,
  G: 1e9,
  M: 1e6,
  k: 1e3,
  h: 1e2,
  da: 10,
  e: 10,
  d: 0.1,
  c: 0.01,
  m: 1e-3,
  u: 1e-6,
  n: 1e-9,
  p: 1e-12,
  f: 1e-15,
  a: 1e-18,
  z: 1e-21,
  y: 1e-24,
};
const binaryPrefixes: Units = {
  Yi: 2 ** 80,
  Zi: 2 ** 70,
  Ei: 2 ** 60,
  Pi: 2 ** 50,
  Ti: 2 ** 40,
  Gi: 2 ** 30,
  Mi: 2 ** 20,
  ki: 2 ** 10,
};

/**
 * Asking for own names keeps inherited ones such as "constructor" from passing as units.
 */
const find = (units: Units, name: string): number | undefined => (Object.hasOwn(units, name) ? units[name] : undefined);

/** The size of a unit in the first one of its kind. */
function sizeIn({ metric, others, power = {} }: Kind, name: string): number | undefined {
  // A unit listed whole wins over any reading as prefix and unit, within its kind.
  const plain = find(metric, name) ?? find(others, name);
  if (plain !== undefined) return plain;
  // Two letters are needed for da and the binary prefixes. In "dam" the split d + am finds no
  // unit, and da + m then gives 10 metres.
  for (const length of [1, 2]) {
    const [prefix, unit] = [name.slice(0, length), name.slice(length)];
    const size = find(metric, unit);
    const isData = unit === 'bit' || unit === 'byte';
    const factor = find(prefixes, prefix) ?? (isData ? find(binaryPrefixes, prefix) : undefined);
    // The prefix is raised to the power of the unit: km3 is 1000 * 1000 ** 3 = 1e12 litres, not a
    // thousand cubic metres.
    if (size !== undefined && factor !== undefined) return size * factor ** (power[unit] ?? 1);
  }
  return undefined;
}

/** Degrees to kelvins, as a factor and where the scale begins. */
const scales: Readonly<Record<string, readonly [factor: number, start: number]>> = {
  C: [1, 273.15],
  cel: [1, 273.15],
  F: [5 / 9, 459.67],
  fah: [5 / 9, 459.67],
  K: [1, 0],
  kel: [1, 0],
  Rank: [5 / 9, 0],
  Reau: [1.25, 273.15],
};
/**
 * The start of F and fah is in their own degrees and is added before scaling: (32 + 459.67) * 5 /
 * 9 = 273.15. The other starts are in kelvins and come after it, so 80 Reau is 80 * 1.25 + 273.15
 * = 373.15. The name must be one of the scales.
 */
const toKelvin = (value: number, name: string): number => {
  const [factor, start] = scales[name]!;
  return name === 'F' || name === 'fah' ? (value + start) * factor : value * factor + start;
};
/**
 * Undoes toKelvin with the steps in reverse order; a change to one has to be made in both.
 */
const fromKelvin = (value: number, name: string): number => {
  const [factor, start] = scales[name]!;
  return name === 'F' || name === 'fah' ? value / factor - start : (value - start) / factor;
};

/** A quantity in another unit. */
export function convertUnits(value: number, from: string, to: string): number {
  if (Object.hasOwn(scales, from) && Object.hasOwn(scales, to))
    return from === to ? value : Number(fromKelvin(toKelvin(value, from), to).toPrecision(15));
  for (const kind of kinds) {
    const [first, second] = [sizeIn(kind, from), sizeIn(kind, to)];
    // For 1 mi in km this is 1609.344 / 1000 = 1.609344. If both names fit more than one kind, the
    // first in the list decides.
    if (first !== undefined && second !== undefined) return (value * first) / second;
  }
  // Unknown names end here, and so do known units of different kinds, such as metres and seconds.
  return fail('na');
}
