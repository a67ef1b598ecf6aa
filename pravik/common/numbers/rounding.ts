/** No number has so many places. */
const isBeyond = (number: number, factor: number): boolean => factor === 0 || !Number.isFinite(number * factor);

/** Rounds to some places, by what a step makes of a number above 0. */
export function towards(step: (value: number) => number): (number: number, places: number) => number {
  return (number, places) => {
    const whole = Math.trunc(places);
    const factor = 10 ** Math.abs(whole);
    if (isBeyond(number, 10 ** whole)) return whole > 0 ? number : 0;
    // Tens are whole, tenths are not: a division by those would leave noise.
    const [scaled, back] =
      whole < 0
        ? [Math.abs(number) / factor, (value: number) => value * factor]
        : [Math.abs(number) * factor, (value: number) => value / factor];
    return Math.sign(number) * back(step(Number(scaled.toPrecision(15))));
  };
}

const toNearest = towards(Math.round);
/** Rounds half away from zero, as people do; a trace below the half counts as the half. */
export const round = (number: number, places = 0): number => toNearest(number, places);
