/** How many of some numbers are not above a limit. Each of them is at least as high as the one before. */
export function countUpTo(limit: number, count: number, numberAt: (place: number) => number): number {
  let [first, end] = [0, count];
  while (first < end) {
    const middle = (first + end) >> 1;
    if (numberAt(middle) <= limit) first = middle + 1;
    else end = middle;
  }
  return first;
}
