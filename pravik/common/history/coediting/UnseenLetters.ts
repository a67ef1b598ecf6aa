import type { CChangesBase } from '../changes/CChangesBase.ts';
import type { ContentChange } from './CContentChanges.ts';
import { contentOf } from './containers.ts';
import { withoutCuts } from './SharedLocks.ts';
import { isReversal } from './Traces.ts';

// Nobody takes away words that he has not seen, and what he has taken away does not come back because others have parted or
// joined the text around it. Own changes that are made on top of others' carry runs and lines, whatever is in them by then: so
// it is looked at letter by letter what had been there for whom.

interface TextPart {
  readonly Paragraph?: object | null;
  IsParagraph?(): boolean;
  IsRun?(): boolean;
  IsParaEnd?(): boolean;
}

/** The paragraphs whose letters a change adds or removes. */
function* linesOf(change: CChangesBase): Generator<object> {
  if (!change.IsContentChange()) return;
  const part = change.Class as TextPart;
  const line = part.IsParagraph?.() ? part : part.Paragraph;
  if (line) yield line;
  else
    for (const item of (change as unknown as ContentChange).Items) if ((item as TextPart).IsParagraph?.()) yield item;
}

function collectLetters(part: object, letters: object[] = []): object[] {
  const isRun = (part as TextPart).IsRun?.() === true;
  for (const item of contentOf(part))
    if (!isRun) collectLetters(item, letters);
    else if (!(item as TextPart).IsParaEnd?.()) letters.push(item);
  return letters;
}

/** What changes put into runs, beside what only goes from one to another or comes back. */
export function lettersWrittenBy(changes: readonly CChangesBase[]): Set<object> {
  const letters = new Set<object>();
  const removed = new Set<object>();
  let isBack = false;
  for (const change of withoutCuts(changes)) {
    if (change.IsDescriptionChange()) isBack = isReversal(change);
    if (isBack || !change.IsContentChange() || !(change.Class as TextPart).IsRun?.()) continue;
    for (const letter of (change as unknown as ContentChange).Items)
      if (!change.IsAdd()) removed.add(letter);
      else if (!removed.has(letter)) letters.add(letter);
  }
  return letters;
}

/** A letter that has to go, or to come back next to another one. */
export interface LetterMove {
  readonly letter: object;
  /** The paragraph that it is in, or is to be in. */
  readonly line: object;
  /** Null for one that has to go. */
  readonly goal: { readonly neighbour: object; readonly isBehind: boolean } | null;
}

/** Letters that went with all around them before the person had seen them. */
const unseen = new WeakSet<object>();

export class UnseenLetters {
  private readonly lines = new Set<object>();
  private readonly seen: ReadonlySet<object>;
  private removed: object[] = [];
  /** What was there before others had done anything. */
  private former: ReadonlySet<object> = new Set();
  private written = new Set<object>();
  /** The lines in which others have written, as they were before the own changes were made again. */
  private texts: readonly (readonly object[])[] = [];

  /** All own changes are made. */
  constructor(
    own: readonly CChangesBase[],
    private readonly isInDocument: (line: object) => boolean,
  ) {
    this.note(own);
    this.seen = this.there();
  }
  private note(changes: readonly CChangesBase[]): void {
    for (const change of changes) for (const line of linesOf(change)) this.lines.add(line);
  }
  private there(): Set<object> {
    return new Set([...this.lines].flatMap((line) => (this.isInDocument(line) ? collectLetters(line) : [])));
  }

  /** They are taken back. */
  takeBack(own: readonly CChangesBase[]): void {
    this.former = this.there();
    this.removed = [...this.former].filter((letter) => !this.seen.has(letter) && !unseen.has(letter));
    this.note(own);
  }

  /**
   * Others' changes are made in their place. What these have taken away, own steps must not carry along from there; but one that
   * takes another back may bring it back.
   */
  takeForeign(foreign: readonly CChangesBase[], isReversing: boolean): void {
    this.written = lettersWrittenBy(foreign);
    this.note(foreign);
    const there = this.there();
    if (!isReversing) for (const letter of this.former) if (!there.has(letter)) this.removed.push(letter);
    for (const letter of there) if (unseen.has(letter)) this.written.add(letter);
    this.texts = [...this.lines]
      .filter(this.isInDocument)
      .map((line) => collectLetters(line))
      .filter((letters) => letters.some((letter) => this.written.has(letter)));
  }

  /** The own changes are made again on top of these: answers what is not as both have wanted it. */
  *findWrong(own: readonly CChangesBase[]): Generator<LetterMove> {
    this.note(own);
    const homes = new Map<object, object>();
    for (const line of this.lines)
      if (this.isInDocument(line)) for (const letter of collectLetters(line)) homes.set(letter, line);
    for (const letter of this.removed) {
      const line = homes.get(letter);
      if (line) yield { letter, line, goal: null };
      homes.delete(letter);
    }
    for (const letters of this.texts)
      for (const [at, letter] of letters.entries()) {
        if (!this.written.has(letter) || homes.has(letter)) continue;
        const before = letters.findLast((one, index) => index < at && homes.has(one));
        const neighbour = before ?? letters.find((one, index) => index > at && homes.has(one));
        const line = neighbour && homes.get(neighbour);
        if (!line) {
          unseen.add(letter);
          continue;
        }
        yield { letter, line, goal: { neighbour, isBehind: neighbour === before } };
        homes.set(letter, line);
      }
  }
}
