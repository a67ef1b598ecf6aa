/** One picture has no more pixels than this. */
const mostPixels = 2_000_000;
/** A page whose effects take fewer pixels shows them all as fine as they can be; then they become coarser and coarser. */
const pagePixels = 16_000_000;
/** No picture takes more than this part of what is left to its page. */
const share = 1 / 8;
/** Enough for a blurred spot. */
const coarsePixels = 10_000;

/**
 * How many pixels the next picture on a page may have, when its effects have taken some already. Once they have taken
 * twice what they should, the page goes without the rest: a file may ask for any number of them.
 */
export function pixelsFor(taken: number): number {
  if (taken > 2 * pagePixels) return 0;
  return Math.min(mostPixels, Math.max(coarsePixels, (pagePixels - taken) * share));
}

/** Milliseconds that the effects of one painting may take. */
const mostTime = 80;

/**
 * The time for effects in one painting of a page that is painted again where it is late: all is seen at once, and the
 * effects come bit by bit.
 */
export class EffectTime {
  /** Something was painted without its effects. */
  isLate = false;
  private spent = 0;

  /** Makes what an effect needs, the first in any case; null when the time is up. */
  take<Made>(make: () => Made): Made | null {
    if (this.spent > mostTime) {
      this.isLate = true;
      return null;
    }
    const start = performance.now();
    const made = make();
    this.spent += performance.now() - start;
    return made;
  }
}

/** Something that can be painted again and is kept as pixels until then. */
export interface KeptPixels {
  readonly pixels: number;
  free(): void;
}

/** Of all pages together; what one page takes always has room. */
const mostKept = 4 * pagePixels;
const kept = new Set<KeptPixels>();
let sum = 0;

export function forgetPixels(one: KeptPixels): void {
  if (!kept.delete(one)) return;
  sum -= one.pixels;
  one.free();
}

/** Keeps the newest pictures, and forgets the oldest where all of them together take too much memory. */
export function keepPixels(one: KeptPixels): void {
  kept.add(one);
  sum += one.pixels;
  for (const oldest of kept) {
    if (sum <= mostKept || oldest === one) return;
    forgetPixels(oldest);
  }
}
