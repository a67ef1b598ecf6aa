/*
 * Bonds, bills and depreciation become spreadsheet functions here, entered in the shared table as
 * soon as the module loads. An entry turns its arguments into whole day numbers and plain numbers,
 * checks their ranges, and then either works out a closed formula or hands over to a helper for
 * coupon schedules. Prices come straight from discounted payments, while the yields of bonds with
 * several coupons are found by trying prices until one fits. Input out of range ends in the num
 * error. Nothing is kept from one call to the next.
 */
import { addFunctions, type ScalarFunction, scalars } from '../functionTable.ts';
import { errors, fail, type Scalar, toNumber } from '../values.ts';
import { serial } from './dates.ts';
import { mostPeriods } from './money.ts';
import {
  type CouponPeriod,
  checkBasis,
  couponPeriod,
  daysBetween,
  daysOfPeriod,
  daysOfYear,
  isMonthEnd,
  monthsFrom,
  yearFraction,
} from './numerics/dayCount.ts';
import { rootBetween } from './numerics/solve.ts';

// Bonds, bills and what is written off

/** The first arguments are dates; the others numbers, undefined where they are left out. */
const dated = (dates: number, least: number, most: number, run: (...values: number[]) => Scalar): ScalarFunction =>
  scalars(least, most, (...given) =>
    run(...given.map((value, index) => (index < dates ? Math.floor(serial(value)) : toNumber(value)))),
  );
/**
 * Conditions are phrased as what must hold, because a comparison with NaN or undefined is false
 * and is then refused as well.
 */
const check = (isRight: boolean): void => {
  if (!isRight) fail('num');
};

/**
 * The COUP functions take the same arguments and differ only in the field they pick from one
 * computed period.
 */
const coupon = (of: (period: CouponPeriod) => number): ScalarFunction =>
  dated(2, 3, 4, (settlement, maturity, frequency, basis) =>
    of(couponPeriod(settlement!, maturity!, Math.trunc(frequency!), checkBasis(basis))),
  );

/** What a bond is worth for 100 of its value. */
function price(
  settlement: number,
  maturity: number,
  rate: number,
  yearly: number,
  redemption: number,
  frequency: number,
  basis: number,
): number {
  const { count, days, past, left } = couponPeriod(settlement, maturity, frequency, basis);
  // One coupon for 100 of face value: a rate of 0.08 paid twice a year gives 4.
  const paid = (100 * rate) / frequency;
  const growth = 1 + yearly / frequency;
  const part = left / days;
  // With a single coupon left, the discount is simple interest and not a power. The last term
  // takes off the interest that has built up since the previous coupon. For a coupon of 4,
  // redemption 100, a yield of 0.06 twice a year and 90 of 180 days gone, this is 104 / 1.015 - 2,
  // about 100.46.
  if (count === 1) return (paid + redemption) / (1 + (part * yearly) / frequency) - (paid * past) / days;
  // The redemption is paid together with the last coupon, so its exponent must equal that of the
  // last turn of the loop below.
  let sum = redemption / growth ** (count - 1 + part) - (paid * past) / days;
  // Index 0 is the next coupon, only a part of a period away. Three coupons with half a period
  // left are discounted over 0.5, 1.5 and 2.5 periods.
  for (let index = 0; index < count; index++) sum += paid / growth ** (index + part);
  return sum;
}
/** The yield for which something has a price: prices fall while yields rise. */
function yieldFor(priceAt: (yearly: number) => number, wanted: number): number {
  let [low, high] = [-0.5, 1];
  // The upper end grows fourfold until the price there is no longer above the wanted one. The
  // limit ends the search for prices that no yield reaches.
  while (priceAt(high) > wanted && high < 1e6) high *= 4;
  // Each step halves the distance to -1: -0.5, -0.75, -0.875. The end never gets to -1 itself,
  // where the growth of a yearly coupon would be 0 and the price would divide by it.
  while (priceAt(low) < wanted && low > -0.999_999) low = (low - 1) / 2;
  // Once both loops have found their side, the difference is not negative at the low end and not
  // positive at the high one, so the root lies between them.
  return rootBetween((yearly) => priceAt(yearly) - wanted, low, high);
}
function duration(
  settlement: number,
  maturity: number,
  rate: number,
  yearly: number,
  frequency: number,
  basis: number,
): number {
  check(rate >= 0 && yearly >= 0);
  const { count, days, left } = couponPeriod(settlement, maturity, frequency, basis);
  const growth = 1 + yearly / frequency;
  let [weighted, sum] = [0, 0];
  for (let index = 0; index < count; index++) {
    // Times are counted in coupon periods here and become years only in the result.
    const time = index + left / days;
    const value = ((100 * rate) / frequency + (index === count - 1 ? 100 : 0)) / growth ** time;
    weighted += time * value;
    sum += value;
  }
  // The mean time of the payments, weighted by their present values. Without coupons, a redemption
  // 1.5 periods away at two periods a year gives 1.5 / 2 = 0.75 years.
  return weighted / sum / frequency;
}

/** Between two dates, counted in periods from coupon to coupon, the last of which ends at `anchor` or after whole ones. */
function periodsBetween(first: number, last: number, anchor: number, frequency: number, basis: number): number {
  // This comes before the division, so that a step is 12, 6 or 3 whole months.
  check([1, 2, 4].includes(frequency));
  const step = 12 / frequency;
  // Period ends are counted from the anchor itself and not from their neighbours, so a short month
  // cannot shift the ones after it.
  const isAtEnd = isMonthEnd(anchor);
  let sum = 0;
  let index = 0;
  // These three lines find the earliest period end that is not before `last`, on either side of
  // the anchor. With the anchor on 15 June, steps of six months and `last` on 15 March, the index
  // goes from 0 to -1 and back to 0.
  while (monthsFrom(anchor, index * step, isAtEnd) < last) index++;
  while (monthsFrom(anchor, index * step, isAtEnd) > last) index--;
  if (monthsFrom(anchor, index * step, isAtEnd) < last) index++;
  // The walk goes back in time, and its only way out is a period that ends at or before `first`.
  for (; ; index--) {
    const end = monthsFrom(anchor, index * step, isAtEnd);
    const start = monthsFrom(anchor, (index - 1) * step, isAtEnd);
    if (end <= first) return sum;
    // Only the days of the period that lie within the range count, which cuts the first and the
    // last one short.
    const days = daysBetween(Math.max(first, start), Math.min(last, end), basis);
    // A stretch is measured against the length of its own period. 45 days out of 180 and one whole
    // period after them make 1.25.
    sum += days / daysOfPeriod(start, end, frequency, basis);
  }
}
function oddFirstPrice(
  settlement: number,
  maturity: number,
  issue: number,
  first: number,
  rate: number,
  yearly: number,
  redemption: number,
  frequency: number,
  basis: number,
): number {
  check(issue < settlement && settlement < first && first < maturity && rate >= 0);
  const paid = (100 * rate) / frequency;
  const growth = 1 + yearly / frequency;
  const { count, left, days } = couponPeriod(settlement, first, frequency, basis);
  // Periods from settlement to the first coupon, which may be more than one where the first period
  // is long. A count of 2 with 60 of 180 days left gives 1 + 60 / 180, about 1.33.
  const toFirst = count - 1 + left / days;
  // Regular coupons that follow the first one; the last of them falls on maturity, together with
  // the redemption.
  const after = couponPeriod(first, maturity, frequency, basis).count;
  let sum = redemption / growth ** (after + toFirst);
  // The first coupon pays for the whole odd stretch since the issue, so it is larger or smaller
  // than a regular one.
  sum += (paid * periodsBetween(issue, first, first, frequency, basis)) / growth ** toFirst;
  for (let index = 1; index <= after; index++) sum += paid / growth ** (index + toFirst);
  // Interest built up before settlement is counted in the same periods as the first coupon, and
  // taken off.
  return sum - paid * periodsBetween(issue, settlement, first, frequency, basis);
}

/** From the issue to the day that it changes hands, and to its end. All years count as many days. */
function yearsFromIssue(issue: number, settlement: number, maturity: number, basis: number) {
  check(issue <= settlement);
  // One length of year serves both fractions, so callers can subtract them from each other.
  const year = daysOfYear(issue, settlement, basis);
  return { past: daysBetween(issue, settlement, basis) / year, all: daysBetween(issue, maturity, basis) / year };
}

const billDays = (settlement: number, maturity: number): number => {
  const days = maturity - settlement;
  // The limit is twelve months and not 365 days, so a bill across a leap day may run for 366. The
  // result is above 0, and callers can divide by it.
  return days > 0 && maturity <= monthsFrom(settlement, 12, false) ? days : fail('num');
};

// The two numbers after the count of dates are the fewest and the most arguments. Those beyond the
// fewest may be undefined, which `checkBasis` receives as it is.
addFunctions({
  YEARFRAC: dated(2, 2, 3, (first, last, basis) => yearFraction(first!, last!, checkBasis(basis))),
  COUPDAYBS: coupon(({ past }) => past),
  COUPDAYS: coupon(({ days }) => days),
  COUPDAYSNC: coupon(({ left }) => left),
  COUPNCD: coupon(({ next }) => next),
  COUPNUM: coupon(({ count }) => count),
  COUPPCD: coupon(({ before }) => before),
  PRICE: dated(2, 6, 7, (settlement, maturity, rate, yearly, redemption, frequency, basis) => {
    // The yield is checked here and not in `price`, because the search for YIELD also tries
    // negative ones.
    check(rate! >= 0 && yearly! >= 0 && redemption! > 0);
    return price(settlement!, maturity!, rate!, yearly!, redemption!, Math.trunc(frequency!), checkBasis(basis));
  }),
  YIELD: dated(2, 6, 7, (settlement, maturity, rate, worth, redemption, frequency, basis) => {
    check(rate! >= 0 && worth! > 0 && redemption! > 0);
    const [often, by] = [Math.trunc(frequency!), checkBasis(basis)];
    return yieldFor((yearly) => price(settlement!, maturity!, rate!, yearly, redemption!, often, by), worth!);
  }),
  DURATION: dated(2, 5, 6, (settlement, maturity, rate, yearly, frequency, basis) =>
    duration(settlement!, maturity!, rate!, yearly!, Math.trunc(frequency!), checkBasis(basis)),
  ),
  MDURATION: dated(2, 5, 6, (settlement, maturity, rate, yearly, frequency, basis) => {
    const often = Math.trunc(frequency!);
    // Dividing by the growth of one period turns the duration into a sensitivity to the yield: 7
    // years at 0.06 twice a year become 7 / 1.03, about 6.80.
    return duration(settlement!, maturity!, rate!, yearly!, often, checkBasis(basis)) / (1 + yearly! / often);
  }),
  ACCRINT: dated(3, 6, 8, (issue, first, settlement, rate, par, frequency, basis, isFromIssue = 1) => {
    check(rate! > 0 && par! > 0 && issue! < settlement!);
    // Interest runs from the issue unless the last argument is 0 and settlement lies after the
    // first coupon; then it starts at that coupon.
    const from = !isFromIssue && settlement! > first! ? first! : issue!;
    const often = Math.trunc(frequency!);
    return ((par! * rate!) / often) * periodsBetween(from, settlement!, first!, often, checkBasis(basis));
  }),
  ACCRINTM: dated(2, 3, 5, (issue, settlement, rate, par = 1000, basis) => {
    check(rate! > 0 && par > 0 && issue! < settlement!);
    return par * rate! * yearFraction(issue!, settlement!, checkBasis(basis));
  }),
  DISC: dated(2, 4, 5, (settlement, maturity, worth, redemption, basis) => {
    check(settlement! < maturity! && worth! > 0 && redemption! > 0);
    // The gain is measured against the redemption: 98 for 100 over half a year is 0.02 / 0.5 =
    // 0.04.
    return (1 - worth! / redemption!) / yearFraction(settlement!, maturity!, checkBasis(basis));
  }),
  INTRATE: dated(2, 4, 5, (settlement, maturity, investment, redemption, basis) => {
    check(settlement! < maturity! && investment! > 0 && redemption! > 0);
    // Here the gain is measured against the money paid in, so 98 growing to 100 over half a year
    // gives about 0.0408.
    return (redemption! / investment! - 1) / yearFraction(settlement!, maturity!, checkBasis(basis));
  }),
  RECEIVED: dated(2, 4, 5, (settlement, maturity, investment, discount, basis) => {
    check(settlement! < maturity! && investment! > 0 && discount! > 0);
    const rest = 1 - discount! * yearFraction(settlement!, maturity!, checkBasis(basis));
    // A discount that eats up the whole amount leaves nothing to divide by.
    return rest > 0 ? investment! / rest : errors.num;
  }),
  PRICEDISC: dated(2, 4, 5, (settlement, maturity, discount, redemption, basis) => {
    check(settlement! < maturity! && discount! > 0 && redemption! > 0);
    return redemption! * (1 - discount! * yearFraction(settlement!, maturity!, checkBasis(basis)));
  }),
  YIELDDISC: dated(2, 4, 5, (settlement, maturity, worth, redemption, basis) => {
    check(settlement! < maturity! && worth! > 0 && redemption! > 0);
    return (redemption! / worth! - 1) / yearFraction(settlement!, maturity!, checkBasis(basis));
  }),
  PRICEMAT: dated(3, 5, 6, (settlement, maturity, issue, rate, yearly, basis) => {
    check(settlement! < maturity! && rate! >= 0 && yearly! >= 0);
    const { past, all } = yearsFromIssue(issue!, settlement!, maturity!, checkBasis(basis));
    // All interest is paid at maturity, and the discount is simple. With a rate of 0.08, a yield
    // of 0.06, `past` 0.25 and `all` 1, this is 100 * (1.08 / 1.045 - 0.02), about 101.35.
    return 100 * ((1 + rate! * all) / (1 + yearly! * (all - past)) - rate! * past);
  }),
  YIELDMAT: dated(3, 5, 6, (settlement, maturity, issue, rate, worth, basis) => {
    check(settlement! < maturity! && rate! >= 0 && worth! > 0);
    const { past, all } = yearsFromIssue(issue!, settlement!, maturity!, checkBasis(basis));
    // The formula of PRICEMAT solved for the yield, with the interest built up so far added back
    // to the price.
    return ((1 + rate! * all) / (worth! / 100 + rate! * past) - 1) / (all - past);
  }),
  ODDFPRICE: dated(4, 8, 9, (settlement, maturity, issue, first, rate, yearly, redemption, frequency, basis) => {
    // The order of the dates and the rate are checked in `oddFirstPrice`, for ODDFYIELD as well.
    check(yearly! >= 0 && redemption! > 0);
    const [often, by] = [Math.trunc(frequency!), checkBasis(basis)];
    return oddFirstPrice(settlement!, maturity!, issue!, first!, rate!, yearly!, redemption!, often, by);
  }),
  ODDFYIELD: dated(4, 8, 9, (settlement, maturity, issue, first, rate, worth, redemption, frequency, basis) => {
    check(worth! > 0 && redemption! > 0);
    const [often, by] = [Math.trunc(frequency!), checkBasis(basis)];
    return yieldFor(
      (yearly) => oddFirstPrice(settlement!, maturity!, issue!, first!, rate!, yearly, redemption!, often, by),
      worth!,
    );
  }),
  ODDLPRICE: dated(3, 7, 8, (settlement, maturity, last, rate, yearly, redemption, frequency, given) => {
    check(last! < settlement! && settlement! < maturity! && rate! >= 0 && yearly! >= 0 && redemption! > 0);
    const [often, basis] = [Math.trunc(frequency!), checkBasis(given)];
    const paid = (100 * rate!) / often;
    // Periods are laid out forward from the last regular coupon, since none falls on maturity for
    // certain.
    const part = (from: number, to: number): number => periodsBetween(from, to, last!, often, basis);
    const value = redemption! + paid * part(last!, maturity!);
    // Only one payment is left, so it is discounted with simple interest and no power is needed.
    return value / (1 + (yearly! / often) * part(settlement!, maturity!)) - paid * part(last!, settlement!);
  }),
  ODDLYIELD: dated(3, 7, 8, (settlement, maturity, last, rate, worth, redemption, frequency, given) => {
    check(last! < settlement! && settlement! < maturity! && rate! >= 0 && worth! > 0 && redemption! > 0);
    const [often, basis] = [Math.trunc(frequency!), checkBasis(given)];
    const paid = (100 * rate!) / often;
    const part = (from: number, to: number): number => periodsBetween(from, to, last!, often, basis);
    const cost = worth! + paid * part(last!, settlement!);
    // That single payment also lets the yield be solved directly, without a search.
    return (((redemption! + paid * part(last!, maturity!)) / cost - 1) * often) / part(settlement!, maturity!);
  }),
  TBILLPRICE: dated(2, 3, 3, (settlement, maturity, discount) => {
    // Bills count 360 days to a year: a discount of 0.05 over 90 days gives 98.75.
    const value = 100 * (1 - (discount! * billDays(settlement!, maturity!)) / 360);
    return discount! > 0 && value > 0 ? value : errors.num;
  }),
  TBILLYIELD: dated(2, 3, 3, (settlement, maturity, worth) =>
    worth! > 0 ? ((100 - worth!) / worth!) * (360 / billDays(settlement!, maturity!)) : errors.num,
  ),
  TBILLEQ: dated(2, 3, 3, (settlement, maturity, discount) => {
    const days = billDays(settlement!, maturity!);
    check(discount! > 0);
    // Up to half a year the yield is simple interest on the price, moved from 360 days to 365.
    if (days <= 182) return (365 * discount!) / (360 - discount! * days);
    // Interest is paid after half a year: the yield solves a square equation.
    const value = 1 - (discount! * days) / 360;
    // Only a full leap year is divided by 366, which makes the part exactly 1.
    const part = days / (days === 366 ? 366 : 365);
    // At least 183 days are left here, so 2 * part - 1 is above 0 and can be divided by.
    return (2 * (Math.sqrt(part ** 2 - (2 * part - 1) * (1 - 1 / value)) - part)) / (2 * part - 1);
  }),
  AMORLINC: scalars(6, 7, (...given) => {
    const [cost, bought, first, salvage, period, rate, basis] = datesAmong(given);
    const yearly = cost * rate;
    const start = yearFraction(bought, first, checkBasis(basis)) * yearly;
    // Whole years that fit after the first, partial one. For cost 2400, salvage 300, a yearly 360
    // and a start of 180, 1920 / 360 gives 5; period 6 then gets the remaining 120 and later ones
    // 0.
    const full = Math.trunc((cost - salvage - start) / yearly);
    const at = Math.trunc(period);
    if (at === 0) return start;
    if (at <= full) return yearly;
    return at === full + 1 ? cost - salvage - yearly * full - start : 0;
  }),
  AMORDEGRC: scalars(6, 7, (...given) => {
    const [cost, bought, first, salvage, period, rate, basis] = datesAmong(given);
    const life = 1 / rate;
    // The law has no such lives.
    check(life >= 3 && (life <= 4 || life >= 5));
    // Shorter lives are sped up less. A rate of 0.15 means a life of about 6.7 years, so it
    // becomes 0.375.
    const faster = rate * (life < 5 ? 1.5 : life <= 6 ? 2 : 2.5);
    let written = Math.round(yearFraction(bought, first, checkBasis(basis)) * faster * cost);
    let left = cost - written;
    // `left` is the value still on the books, `rest` what may be written off before the salvage
    // value is reached.
    let rest = left - salvage;
    for (let at = 0; at < Math.trunc(period); at++) {
      written = Math.round(faster * left);
      // `rest` drops before the test and `left` only after it. The year that would pass the
      // salvage value and the one after it therefore see the same `left` and get half of it each;
      // later years get 0.
      rest -= written;
      // The last two years share what is left.
      if (rest < 0) return Math.trunc(period) - at <= 2 ? Math.round(left * 0.5) : 0;
      left -= written;
    }
    // For period 0 the loop has not run, and this is the amount of the first, partial year.
    return written;
  }),
});

/** The cost comes before the dates. */
function datesAmong(given: readonly Scalar[]): [number, number, number, number, number, number, number] {
  const numbers = given.map((value, index) =>
    index === 1 || index === 2 ? Math.floor(serial(value)) : toNumber(value),
  );
  const [cost = 0, bought = 0, first = 0, salvage = 0, period = 0, rate = 0, basis = 0] = numbers;
  // A positive cost and rate let the callers divide by the rate and by the yearly amount.
  check(cost > 0 && rate > 0 && salvage >= 0 && salvage <= cost && bought <= first);
  // The upper limit also bounds the loop of AMORDEGRC, which takes a turn for each period.
  check(period >= 0 && period < mostPeriods);
  return [cost, bought, first, salvage, period, rate, basis];
}
