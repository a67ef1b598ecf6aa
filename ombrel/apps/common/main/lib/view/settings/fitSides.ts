/** Gives a length to one side and, with constant proportions, to the other: neither gets longer than it may. */
export function fitSides(
  length: number,
  ratio: number,
  longest: { own: number; other: number },
): { own: number; other: number } {
  const other = length * ratio;
  return other <= longest.other ? { own: length, other } : { own: longest.other / ratio, other: longest.other };
}
