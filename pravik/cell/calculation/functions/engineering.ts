/*
 * Adds the functions for number bases, bits, complex numbers, error integrals, Bessel values and
 * units to the function table. Small builders turn a plain calculation into a table entry: they
 * convert the arguments, check the range and pass the result on, while the harder mathematics is
 * left to the imported modules. A base conversion goes from text to number and back to text, and a
 * complex one from text to a pair with its letter and back. Input out of range ends either in a
 * call of fail or in an error that is returned as the value.
 */
import { addFunctions, many, type ScalarFunction, scalars, values } from '../functionTable.ts';
import { errors, fail, type Scalar, toNumber, toText } from '../values.ts';
import { besselI, besselJ, besselK, besselY } from './numerics/bessel.ts';
import * as c from './numerics/complex.ts';
import { errorShare } from './numerics/gamma.ts';
import { listOf, numeric } from './shared.ts';
import { convertUnits } from './units.ts';

// Numbers to other bases, bits, complex numbers, units

/** In these bases a number has at most ten digits; a negative one is what is missing to the next power. */
const digitsOfBase = 10;
/**
 * Ten digits from the upper half of the range stand for a negative number. FFFFFFFF5B in base 16
 * is 165 short of 16 ** 10, so it is read as -165.
 */
const read = (text: string, base: number): number => {
  const digits = text.trim();
  const letters = '0123456789ABCDEF'.slice(0, base);
  // Each letter is checked here because parseInt stops at the first one it doesn't know: 19 in
  // base 8 would quietly become 1.
  if (digits.length > digitsOfBase || [...digits.toUpperCase()].some((letter) => !letters.includes(letter)))
    return fail('num');
  // parseInt gives NaN for an empty text, which counts as 0 here.
  const number = digits === '' ? 0 : Number.parseInt(digits, base);
  return digits.length === digitsOfBase && number >= base ** digitsOfBase / 2 ? number - base ** digitsOfBase : number;
};
/**
 * The reverse of read. The limit is half of all ten-digit numbers, so base 2 reaches from -512 to
 * 511. Places matter only for numbers from 0 up.
 */
const write = (given: number, base: number, places?: Scalar): string => {
  const number = Math.trunc(given);
  const limit = base ** digitsOfBase / 2;
  if (number < -limit || number >= limit) return fail('num');
  // Adding the full range gives ten digits without padding: -54 in base 16 becomes FFFFFFFFCA.
  if (number < 0) return (number + 2 * limit).toString(base).toUpperCase();
  const text = number.toString(base).toUpperCase();
  if (places === undefined) return text;
  const width = Math.trunc(toNumber(places));
  // A width never cuts digits off: 10 in base 2 is 1010, and with 3 places that is an error.
  return width < text.length || width > digitsOfBase ? fail('num') : text.padStart(width, '0');
};
const bases = { BIN: 2, OCT: 8, HEX: 16 } as const;
/**
 * Each base gets one entry to decimal, one from decimal and one to each other base. The last kind
 * goes through the number, so the sign survives although both sides have ten digits.
 */
const conversions = Object.fromEntries(
  Object.entries(bases).flatMap(([name, base]): [string, ScalarFunction][] => [
    [`${name}2DEC`, scalars(1, 1, (text = null) => read(toText(text), base))],
    [`DEC2${name}`, scalars(1, 2, (number = null, places) => write(toNumber(number), base, places))],
    ...Object.entries(bases)
      .filter(([, other]) => other !== base)
      .map(([to, other]): [string, ScalarFunction] => [
        `${name}2${to}`,
        scalars(1, 2, (text = null, places) => write(read(toText(text), base), other, places)),
      ]),
  ]),
);

const mostBits = 2 ** 48;
/**
 * The operators of JavaScript cut plain numbers to 32 bits, hence the way through BigInt. Operands
 * below 2 ** 48 give results below it too, which a number holds exactly.
 */
const bits = (run: (a: bigint, b: bigint) => bigint): ScalarFunction =>
  numeric(2, 2, (first, second) => {
    const isRight = [first, second].every((one) => Number.isInteger(one) && one >= 0 && one < mostBits);
    return isRight ? Number(run(BigInt(first), BigInt(second))) : errors.num;
  });
const moveBits = (sign: number): ScalarFunction =>
  numeric(2, 2, (number, places) => {
    // Negative places turn the direction round: moving left by -1 is moving right by 1, so 5
    // becomes 2.
    const by = sign * Math.trunc(places);
    if (!Number.isInteger(number) || number < 0 || number >= mostBits || Math.abs(by) > 53) return errors.num;
    const moved = by >= 0 ? number * 2 ** by : Math.floor(number / 2 ** -by);
    return moved < mostBits ? moved : errors.num;
  });

/**
 * A plain number has no letter and so goes with i as well as j. An empty text is read as 0.
 */
const complexOf = (value: Scalar): ReturnType<typeof c.readComplex> =>
  typeof value === 'number'
    ? { ...c.complex(value), letter: null }
    : typeof value === 'boolean'
      ? fail('value')
      : c.readComplex(toText(value) || '0');
const one = (run: (value: c.Complex) => c.Complex): ScalarFunction =>
  scalars(1, 1, (given = null) => {
    const value = complexOf(given);
    // The result keeps the letter of the input, and a real number gets i.
    return c.writeComplex(run(value), value.letter ?? 'i');
  });
const partOf = (run: (value: c.Complex) => number): ScalarFunction =>
  scalars(1, 1, (given = null) => run(complexOf(given)));
/** Numbers that go together are all written with the same letter. */
const together = (numbers: readonly ReturnType<typeof complexOf>[], run: typeof c.add): Scalar => {
  // The empty list makes flatMap drop numbers without a letter, so 2 and 3+4j agree on j, while i
  // next to j is an error.
  const letters = new Set(numbers.flatMap(({ letter }) => letter ?? []));
  if (!numbers.length || letters.size > 1) return errors.value;
  return c.writeComplex(numbers.slice(1).reduce<c.Complex>(run, numbers[0]!), [...letters][0]);
};
/**
 * Empty values are dropped before complexOf could turn them into 0, which would make a whole
 * product 0.
 */
const all = (run: typeof c.add) =>
  values(1, many, (evaluator, ...given) =>
    together(
      given
        .flatMap((value) => listOf(evaluator, value))
        .filter((value) => value !== null)
        .map(complexOf),
      run,
    ),
  );
/**
 * Nothing is dropped here, as the place of an operand matters: an empty cell minus 2 is -2.
 */
const two = (run: typeof c.add) =>
  scalars(2, 2, (first = null, second = null) => together([first, second].map(complexOf), run));

/** Each order is found from those before it. */
const mostOrders = 100_000;
/**
 * The range is checked before the cut, so -0.5 fails while 2.9 becomes 2.
 */
const order = (given: number): number => (given >= 0 && given <= mostOrders ? Math.trunc(given) : fail('num'));
/**
 * With one bound the integral starts at 0, with two it is the difference between them.
 */
const errorFunction = numeric(1, 2, (from, to) =>
  to === undefined ? errorShare(from).erf : errorShare(to).erf - errorShare(from).erf,
);
/**
 * Computing 1 - erf instead would lose the digits for larger x: from about 6 on, erf rounds to 1.
 */
const complement = numeric(1, 1, (x) => errorShare(x).erfc);

addFunctions({
  ...conversions,
  BITAND: bits((a, b) => a & b),
  BITOR: bits((a, b) => a | b),
  BITXOR: bits((a, b) => a ^ b),
  BITLSHIFT: moveBits(1),
  BITRSHIFT: moveBits(-1),
  DELTA: numeric(1, 2, (a, b = 0) => (a === b ? 1 : 0)),
  GESTEP: numeric(1, 2, (a, step = 0) => (a >= step ? 1 : 0)),
  ERF: errorFunction,
  'ERF.PRECISE': numeric(1, 1, (x) => errorShare(x).erf),
  ERFC: complement,
  'ERFC.PRECISE': complement,
  BESSELI: numeric(2, 2, (x, n) => besselI(x, order(n))),
  BESSELJ: numeric(2, 2, (x, n) => besselJ(x, order(n))),
  BESSELK: numeric(2, 2, (x, n) => (x > 0 ? besselK(x, order(n)) : errors.num)),
  BESSELY: numeric(2, 2, (x, n) => (x > 0 ? besselY(x, order(n)) : errors.num)),
  CONVERT: scalars(3, 3, (number = null, from = null, to = null) =>
    convertUnits(toNumber(number), toText(from), toText(to)),
  ),
  COMPLEX: scalars(2, 3, (re = null, im = null, letter = 'i') => {
    // An empty letter means i. Other letters than i and j, capitals included, are an error.
    const sign = toText(letter) || 'i';
    return sign === 'i' || sign === 'j' ? c.writeComplex(c.complex(toNumber(re), toNumber(im)), sign) : errors.value;
  }),
  IMABS: partOf(c.sizeOf),
  IMAGINARY: partOf(({ im }) => im),
  IMREAL: partOf(({ re }) => re),
  IMARGUMENT: partOf(c.angleOf),
  IMCONJUGATE: one(({ re, im }) => c.complex(re, -im)),
  IMSIN: one(c.sin),
  IMCOS: one(c.cos),
  IMTAN: one((value) => c.divide(c.sin(value), c.cos(value))),
  IMCOT: one((value) => c.divide(c.cos(value), c.sin(value))),
  IMSEC: one((value) => c.inverse(c.cos(value))),
  IMCSC: one((value) => c.inverse(c.sin(value))),
  IMSINH: one(c.sinh),
  IMCOSH: one(c.cosh),
  IMSECH: one((value) => c.inverse(c.cosh(value))),
  IMCSCH: one((value) => c.inverse(c.sinh(value))),
  IMEXP: one(c.exp),
  IMLN: one(c.log),
  IMLOG10: one((value) => c.divide(c.log(value), c.complex(Math.LN10))),
  IMLOG2: one((value) => c.divide(c.log(value), c.complex(Math.LN2))),
  IMSQRT: one((value) => (value.re || value.im ? c.power(value, 0.5) : value)),
  IMPOWER: scalars(2, 2, (given = null, exponent = null) => {
    // The exponent is a second argument, so one can't build this entry; the letter is kept in the
    // same way.
    const value = complexOf(given);
    return c.writeComplex(c.power(value, toNumber(exponent)), value.letter ?? 'i');
  }),
  IMSUM: all(c.add),
  IMPRODUCT: all(c.multiply),
  IMSUB: two(c.subtract),
  IMDIV: two(c.divide),
});
