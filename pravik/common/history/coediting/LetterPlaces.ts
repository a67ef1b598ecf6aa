import { contentOf } from './containers.ts';

// What somebody has written stands between the letters between which he has written it, wherever these are by now. The runs
// that hold them tell that only as long as nobody else parts or joins them.

interface TextPart {
  IsRun?(): boolean;
  IsParaEnd?(): boolean;
}

/** The letters of a line, in their order. */
export function collectLetters(part: object, letters: object[] = []): object[] {
  const isRun = (part as TextPart).IsRun?.() === true;
  for (const item of contentOf(part))
    if (!isRun) collectLetters(item, letters);
    else if (!(item as TextPart).IsParaEnd?.()) letters.push(item);
  return letters;
}

/** A letter that has to go, or to stand next to another one. */
export interface LetterMove {
  readonly letter: object;
  /** The paragraph that it is in, though that may be gone. */
  readonly from: object | undefined;
  readonly goal: { readonly line: object; readonly neighbour: object; readonly isBehind: boolean } | null;
}

/** Where letters are while some of them are moved. */
export class LetterPlaces {
  private readonly places = new Map<object, { readonly line: object; readonly at: number }>();
  /** Those that have gone with their line. */
  private readonly gone = new Map<object, object>();

  constructor(lines: Iterable<object>, isInDocument: (line: object) => boolean) {
    for (const line of lines) {
      const isThere = isInDocument(line);
      for (const [at, letter] of collectLetters(line).entries())
        if (isThere) this.places.set(letter, { line, at });
        else this.gone.set(letter, line);
    }
  }

  has(letter: object): boolean {
    return this.places.has(letter);
  }
  *remove(letter: object): Generator<LetterMove> {
    const place = this.places.get(letter);
    if (place) yield { letter, from: place.line, goal: null };
    this.places.delete(letter);
  }
  private move(letter: object, neighbour: object, isBehind: boolean): LetterMove {
    const from = this.places.get(letter)?.line ?? this.gone.get(letter);
    const place = this.places.get(neighbour)!;
    this.places.set(letter, place);
    return { letter, from, goal: { line: place.line, neighbour, isBehind } };
  }

  /** Whether two letters stand in one line in the wrong order. */
  private areTurned(one: object | undefined, other: object | undefined): boolean {
    const [first, second] = [one && this.places.get(one), other && this.places.get(other)];
    return first !== undefined && first.line === second?.line && first.at > second.at;
  }

  /** Puts what was written in a line between the letters that were around it there, with those of it that are missing. */
  *putBetween(
    letters: readonly object[],
    written: ReadonlySet<object>,
    missing: readonly object[] = [],
  ): Generator<LetterMove> {
    if (!letters.some((letter) => written.has(letter))) return;
    const known = letters.filter((letter) => !written.has(letter) && this.has(letter));
    const coming = new Set(missing);
    const first = letters.find((letter) => this.has(letter));
    let next = 0;
    let last: object | undefined;
    for (const letter of letters) {
      if (letter === known[next]) next++;
      else if (!written.has(letter)) continue;
      else {
        const [before, after] = [known[next - 1], known[next]];
        const isMisplaced =
          !this.areTurned(before, after) && (this.areTurned(last, letter) || this.areTurned(letter, after));
        if (isMisplaced || coming.has(letter)) {
          const neighbour = last ?? (isMisplaced ? after : first);
          if (neighbour) yield this.move(letter, neighbour, neighbour === last);
        }
      }
      if (this.has(letter)) last = letter;
    }
  }
}
