/**
 * A point of the edit graph of two sequences: how many symbols of the first have been used, and the diagonal, which is that
 * number less the symbols of the second.
 */
export class KPoint {
  x: number;
  k: number;

  constructor(x: number, k: number) {
    this.x = x;
    this.k = k;
  }

  set(x: number, k: number): this {
    this.x = x;
    this.k = k;
    return this;
  }
  /** Moves a point of a part of the graph to where it is in the whole. */
  translate({ x, k }: KPoint): this {
    return this.set(this.x + x, this.k + k);
  }
  /** Leaves out a symbol of the first sequence. */
  moveright(): void {
    this.set(this.x + 1, this.k + 1);
  }
  /** Leaves out a symbol of the second one. */
  movedown(): void {
    this.k--;
  }
  equal({ x, k }: KPoint): boolean {
    return this.x === x && this.k === k;
  }
  copy(): KPoint {
    return new KPoint(this.x, this.k);
  }
}

/** A part of the edit graph between two corners. */
export class Limit {
  readonly left: KPoint;
  readonly right: KPoint;
  readonly N: number;
  readonly M: number;
  /** The diagonal of the right corner. */
  readonly delta: number;
  /** The greatest possible edit distance. */
  readonly dmax: number;

  constructor(left: KPoint, right: KPoint) {
    this.left = left.copy();
    this.right = right.copy();
    this.N = right.x - left.x;
    this.M = right.x - right.k - (left.x - left.k);
    this.delta = this.N - this.M;
    this.dmax = this.N + this.M;
  }
}

const none = -0x80000000;

/** The furthest place that was reached on each diagonal around a middle one. */
class Reached {
  readonly #places: Int32Array;
  readonly #shift: number;

  constructor(middle: number, steps: number) {
    this.#shift = steps + 1 - middle;
    this.#places = new Int32Array(2 * steps + 3).fill(none);
  }
  get(k: number): number | undefined {
    const x = this.#places[k + this.#shift];
    return x === none ? undefined : x;
  }
  set(k: number, x: number): void {
    this.#places[k + this.#shift] = x;
  }
}

/** Where two sequences differ more, the way goes on from the furthest place: the time would grow with the square. */
const mostDifferences = 1000;

function furthestOf(reached: Reached, steps: number, { N, M }: Limit): [x: number, k: number] {
  let best: [x: number, k: number] = [0, 0];
  for (let k = -steps; k <= steps; k++) {
    const x = reached.get(k) ?? -1;
    if (x >= 0 && x <= N && x - k <= M && 2 * x - k > 2 * best[0] - best[1]) best = [x, k];
  }
  return best;
}

export type SegmentCallback = (from: KPoint, to: KPoint) => void;

/**
 * The longest common subsequence of two sequences: a shortest way through their edit graph, found from both ends at once and
 * then, on either side of the middle, again. It takes room for the symbols and time for these times the differences.
 */
export class LCS<Symbol> {
  readonly first: readonly Symbol[];
  readonly second: readonly Symbol[];

  constructor(
    first: readonly Symbol[],
    second: readonly Symbol[],
    equals?: (first: Symbol, second: Symbol) => boolean,
  ) {
    this.first = first;
    this.second = second;
    if (equals) this.equals = equals;
  }

  equals(first: Symbol, second: Symbol): boolean {
    return first === second;
  }

  defaultLimit(): Limit {
    const { first, second } = this;
    return new Limit(new KPoint(0, 0), new KPoint(first.length, first.length - second.length));
  }

  /** Tells the segments of a shortest way in order. The points are used again: who keeps them copies them. */
  compute(callback: SegmentCallback, context: unknown = undefined, limit: Limit = this.defaultLimit()): number {
    const { left, right, N, M } = limit;
    const tell = (from: KPoint, to: KPoint): void => {
      if (!from.equal(to)) callback.call(context, from, to);
    };
    if (N <= 0 && M <= 0) return 0;
    if (N === 0 || M === 0) {
      const [from, to] = [left.copy(), left.copy()];
      for (let step = N + M; step > 0; step--) {
        if (M === 0) to.moveright();
        else to.movedown();
        callback.call(context, from, to);
        from.set(to.x, to.k);
      }
      return N + M;
    }
    const [from, to] = [new KPoint(0, 0), new KPoint(0, 0)];
    const distance = this.middleSnake(from, to, limit);
    if (distance === 0) tell(left, right);
    else if (distance === 1) {
      tell(left, from);
      tell(from, to);
      tell(to, right);
    } else {
      this.compute(callback, context, new Limit(left, from));
      tell(from, to);
      this.compute(callback, context, new Limit(to, right));
    }
    return distance;
  }

  /** One more edit on a diagonal and the common symbols behind it. Answers from which diagonal it came. */
  nextSnakeHeadForward(head: KPoint, k: number, kmin: number, kmax: number, limit: Limit, reached: Reached): number {
    const [above, before] = [reached.get(k + 1), reached.get(k - 1)];
    const isDown = k === kmin || (k !== kmax && before! < above!);
    const { left, N, M } = limit;
    const start = left.x - left.k;
    const end = Math.min(N, M + k);
    let x = isDown ? above! : before! + 1;
    while (x < end && this.equals(this.first[left.x + x]!, this.second[start + x - k]!)) x++;
    head.set(x, k).translate(left);
    reached.set(k, x);
    return isDown ? k + 1 : k - 1;
  }

  /** The same from the other end. */
  nextSnakeHeadBackward(head: KPoint, k: number, kmin: number, kmax: number, limit: Limit, reached: Reached): number {
    const [above, before] = [reached.get(k + 1), reached.get(k - 1)];
    const isUp = k === kmax || (k !== kmin && before! < above!);
    const { left } = limit;
    const start = left.x - left.k;
    const end = Math.max(0, k);
    let x = isUp ? before! : above! - 1;
    while (x > end && this.equals(this.first[left.x + x - 1]!, this.second[start + x - k - 1]!)) x--;
    head.set(x, k).translate(left);
    reached.set(k, x);
    return isUp ? k - 1 : k + 1;
  }

  /** Finds where the ways from both ends meet, and answers the length of the shortest one. */
  middleSnake(left: KPoint, right: KPoint, limit: Limit): number {
    const { N, delta, dmax } = limit;
    const last = Math.ceil(dmax / 2);
    const isOdd = delta % 2 !== 0;
    const forward = new Reached(0, last);
    const backward = new Reached(delta, last);
    forward.set(1, 0);
    backward.set(delta - 1, N);
    const isMet = (k: number): boolean => {
      const [ahead, behind] = [forward.get(k), backward.get(k)];
      return ahead !== undefined && behind !== undefined && ahead >= behind;
    };
    for (let d = 0; d <= last; d++) {
      if (d > mostDifferences) {
        right.set(left.set(...furthestOf(forward, d, limit)).translate(limit.left).x, left.k);
        return 2 * d;
      }
      for (let k = -d; k <= d; k += 2) {
        const came = this.nextSnakeHeadForward(right, k, -d, d, limit, forward);
        if (!isOdd || k < delta - d - 1 || k > delta + d - 1 || !isMet(k)) continue;
        left.set(forward.get(came)!, came).translate(limit.left);
        return 2 * d - 1;
      }
      for (let k = delta - d; k <= delta + d; k += 2) {
        const came = this.nextSnakeHeadBackward(left, k, delta - d, delta + d, limit, backward);
        if (isOdd || k < -d || k > d || !isMet(k)) continue;
        right.set(backward.get(came)!, came).translate(limit.left);
        return 2 * d;
      }
    }
    throw new Error('The ways through the edit graph do not meet.');
  }

  /** The places of each common symbol in both sequences, in order. */
  forEachCommonSymbol(callback: (first: number, second: number) => void, context: unknown = undefined): void {
    this.compute((from, to) => {
      const [x, y, right] = [from.x, from.x - from.k, to.x];
      const [width, height] = [right - x, to.x - to.k - y];
      const length = Math.min(width, height);
      // An edit stands before the common symbols or behind them.
      const isBefore = width === height || this.isCommon(right - length, to.x - to.k - length, length);
      const [firstStart, secondStart] = isBefore ? [right - length, to.x - to.k - length] : [x, y];
      for (let index = 0; index < length; index++) callback.call(context, firstStart + index, secondStart + index);
    });
  }

  private isCommon(first: number, second: number, length: number): boolean {
    for (let index = 0; index < length; index++)
      if (!this.equals(this.first[first + index]!, this.second[second + index]!)) return false;
    return true;
  }
}
