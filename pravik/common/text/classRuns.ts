/** The class of every code point, from runs of equal ones; the first planes' worth of text answers from a flat table. */
export class ClassRuns {
  private readonly flat: Uint8Array;
  private readonly starts: number[] = [];
  private readonly classes: number[] = [];

  constructor(runs: string, flatLength = 0x10000) {
    this.flat = new Uint8Array(flatLength);
    let at = 0;
    for (const [, length, letter] of runs.matchAll(/([0-9a-z]+)([A-Z])/g)) {
      const end = at + Number.parseInt(length!, 36);
      const kind = letter!.charCodeAt(0) - 65;
      if (at < flatLength) this.flat.fill(kind, at, Math.min(end, flatLength));
      if (end > flatLength) {
        this.starts.push(at);
        this.classes.push(kind);
      }
      at = end;
    }
  }

  get(codePoint: number): number {
    if (codePoint < this.flat.length) return this.flat[codePoint]!;
    let low = 0;
    let high = this.starts.length - 1;
    while (low < high) {
      const middle = (low + high + 1) >> 1;
      if (this.starts[middle]! <= codePoint) low = middle;
      else high = middle - 1;
    }
    return this.classes[low] ?? 0;
  }
}

/** Reads pairs of code points in base 36. */
export function readPairs(text: string): Map<number, number> {
  const numbers = text.split(' ').map((part) => Number.parseInt(part, 36));
  const pairs = new Map<number, number>();
  for (let i = 0; i < numbers.length; i += 2) pairs.set(numbers[i]!, numbers[i + 1]!);
  return pairs;
}
