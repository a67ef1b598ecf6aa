import type { ParaRun } from '../../run/ParaRun.ts';
import type { SpellingMark } from '../../run/runRecords.ts';
import type { CParagraphContentPos } from '../caret/CParagraphContentPos.ts';
import { SpellMarkEnd, SpellMarkStart } from './SpellMark.ts';

/** The suggestions for a misspelled word; null until somebody has asked. */
export type Variants = readonly string[] | null;

/** Takes the marks of words out of the text: of all at once, since a run may hold thousands. */
export function clearMarks(words: readonly CParagraphSpellCheckerElement[]): void {
  const ends = words.flatMap(({ StartMark, EndMark }) => [StartMark, EndMark]);
  const marks = new Set<SpellingMark>(ends);
  for (const run of new Set(ends.map((mark) => mark.run)))
    run.SpellingMarks = run.SpellingMarks.filter((mark) => !marks.has(mark));
}

/** A word of a paragraph that was checked, or waits for it. */
export class CParagraphSpellCheckerElement {
  readonly Word: string;
  readonly Lang: number;
  /** A sign that stands right before or behind the word, and may belong to it. */
  readonly Prefix: string;
  readonly Ending: string;
  readonly Apostrophe: boolean;
  /** Whether the word is right; null while nobody knows. */
  Checked: boolean | null = null;
  /** The cursor is in the word: it is not marked while it is written. */
  CurPos = false;
  private variants: Variants = null;
  readonly StartMark: SpellMarkStart;
  readonly EndMark: SpellMarkEnd;

  constructor(
    startRun: ParaRun,
    startPosition: number,
    endRun: ParaRun,
    endPosition: number,
    word: string,
    lang: number,
    prefix = '',
    ending = '',
    hasApostrophe = false,
  ) {
    this.Word = word;
    this.Lang = lang;
    this.Prefix = prefix;
    this.Ending = ending;
    this.Apostrophe = hasApostrophe;
    this.StartMark = new SpellMarkStart(this, startRun, startPosition);
    this.EndMark = new SpellMarkEnd(this, endRun, endPosition);
    startRun.SpellingMarks.push(this.StartMark);
    endRun.SpellingMarks.push(this.EndMark);
  }

  IsUndefined(): boolean {
    return this.Checked === null;
  }
  IsCorrect(): boolean {
    return this.Checked === true;
  }
  IsWrong(): boolean {
    return this.Checked === false;
  }
  SetUndefined(): void {
    this.Checked = null;
  }
  SetCorrect(): void {
    this.Checked = true;
  }
  SetWrong(variants: Variants = null): void {
    this.Checked = false;
    this.variants = variants;
  }

  SetCurrent(): void {
    this.CurPos = true;
  }
  ResetCurrent(): void {
    this.CurPos = false;
  }
  IsCurrent(): boolean {
    return this.CurPos;
  }

  GetVariants(): Variants {
    return this.variants;
  }
  SetVariants(variants: Variants): void {
    this.variants = variants;
  }

  GetStartRun(): ParaRun {
    return this.StartMark.run;
  }
  GetStartInRunPos(): number {
    return this.StartMark.getPos();
  }
  GetEndRun(): ParaRun {
    return this.EndMark.run;
  }

  GetStartPos(): CParagraphContentPos | null {
    return this.placeOf(this.StartMark);
  }
  GetEndPos(): CParagraphContentPos | null {
    return this.placeOf(this.EndMark);
  }

  private placeOf(mark: SpellMarkStart | SpellMarkEnd): CParagraphContentPos | null {
    const path = mark.run.GetParagraph()?.Get_PosByElement(mark.run) ?? null;
    path?.Add(mark.getPos());
    return path;
  }

  CheckPositionInside(position: CParagraphContentPos): boolean {
    return this.CheckIntersection(position, position);
  }

  CheckIntersection(start: CParagraphContentPos, end: CParagraphContentPos): boolean {
    const [ownStart, ownEnd] = [this.GetStartPos(), this.GetEndPos()];
    return ownStart !== null && ownEnd !== null && start.Compare(ownEnd) <= 0 && end.Compare(ownStart) >= 0;
  }

  /** The word as it is sent: alone and with each sign that may belong to it. */
  forms(): string[] {
    const { Word, Prefix, Ending } = this;
    const forms = [Word];
    if (Prefix) forms.push(Prefix + Word);
    if (Ending) forms.push(Word + Ending);
    if (Prefix && Ending) forms.push(Prefix + Word + Ending);
    return forms;
  }
}
