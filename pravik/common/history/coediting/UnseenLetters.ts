import type { CChangesBase } from '../changes/CChangesBase.ts';
import type { ContentChange } from './CContentChanges.ts';
import { collectLetters, type LetterMove, LetterPlaces } from './LetterPlaces.ts';
import { withoutCuts } from './SharedLocks.ts';
import { isReversal } from './Traces.ts';

// Nobody takes away words that he has not seen, and what he has taken away does not come back because others have parted or
// joined the text around it. Own changes that are made on top of others' carry runs and lines, whatever is in them by then: so
// it is looked at letter by letter what had been there for whom.

interface TextPart {
  readonly Paragraph?: object | null;
  IsParagraph?(): boolean;
  IsRun?(): boolean;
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

const textsOf = (lines: Iterable<object>, isInDocument: (line: object) => boolean): Texts =>
  [...lines].filter(isInDocument).map((line) => collectLetters(line));

/**
 * A step is about to be taken back: what was written since stays between the letters around it. Answers, later, what doesn't.
 */
export function holdWritten(
  step: readonly CChangesBase[],
  since: readonly CChangesBase[],
  isInDocument: (line: object) => boolean,
): (made: readonly CChangesBase[]) => Iterable<LetterMove> {
  const lines = new Set(step.flatMap((change) => [...linesOf(change)]));
  const written = lettersWrittenBy(since);
  // The letters of the step itself go elsewhere.
  const own = new Set(
    [...withoutCuts(step)].flatMap((change) =>
      change.IsContentChange() ? (change as unknown as ContentChange).Items : [],
    ),
  );
  const texts = written.size ? textsOf(lines, isInDocument) : [];
  return function* (made): Generator<LetterMove> {
    if (!texts.length) return;
    for (const change of made) for (const line of linesOf(change)) lines.add(line);
    const places = new LetterPlaces(lines, isInDocument);
    for (const letters of texts)
      yield* places.putBetween(
        letters.filter((letter) => !own.has(letter)),
        written,
      );
  };
}

/** Letters that went with all around them before the person had seen them. */
const unseen = new WeakSet<object>();

export class UnseenLetters {
  private readonly lines = new Set<object>();
  private readonly seen: ReadonlySet<object>;
  /** The lines as they were for the person. */
  private readonly ownTexts: Texts;
  private removed: object[] = [];
  /** What was there before others had done anything. */
  private former: ReadonlySet<object> = new Set();
  private written = new Set<object>();
  private ownWritten: ReadonlySet<object> = new Set();
  /** The lines in which others have written, as they were before the own changes were made again. */
  private texts: Texts = [];

  /** All own changes are made. */
  constructor(
    private readonly own: readonly CChangesBase[],
    private readonly isInDocument: (line: object) => boolean,
  ) {
    this.note(own);
    this.ownTexts = this.textsThere();
    this.seen = new Set(this.ownTexts.flat());
  }
  private note(changes: readonly CChangesBase[]): void {
    for (const change of changes) for (const line of linesOf(change)) this.lines.add(line);
  }
  private textsThere(): Texts {
    return textsOf(this.lines, this.isInDocument);
  }

  /** They are taken back. */
  takeBack(): void {
    this.former = new Set(this.textsThere().flat());
    this.removed = [...this.former].filter((letter) => !this.seen.has(letter) && !unseen.has(letter));
    this.note(this.own);
  }

  /**
   * Others' changes are made in their place. What these have taken away, own steps must not carry along from there; but one that
   * takes another back may bring it back: its changes are `reversals`.
   */
  takeForeign(foreign: readonly CChangesBase[], reversals: ReadonlySet<CChangesBase>): void {
    this.written = lettersWrittenBy(foreign);
    this.ownWritten = lettersWrittenBy(this.own.filter((change) => !reversals.has(change)));
    this.note(foreign);
    this.texts = this.textsThere();
    const there = new Set(this.texts.flat());
    if (!reversals.size) for (const letter of this.former) if (!there.has(letter)) this.removed.push(letter);
    for (const letter of there) if (unseen.has(letter)) this.written.add(letter);
  }

  /** The own changes are made again on top of these: answers what is not as both have wanted it. */
  *findWrong(own: readonly CChangesBase[]): Generator<LetterMove> {
    this.note(own);
    const places = new LetterPlaces(this.lines, this.isInDocument);
    for (const letter of this.removed) yield* places.remove(letter);
    for (const letters of this.texts) {
      const missing = letters.filter((letter) => this.written.has(letter) && !places.has(letter));
      yield* places.putBetween(letters, this.written, missing);
      for (const letter of missing) if (!places.has(letter)) unseen.add(letter);
    }
    for (const letters of this.ownTexts) yield* places.putBetween(letters, this.ownWritten);
  }
}

type Texts = readonly (readonly object[])[];
