import type { CRunElementBase } from '../../../common/formatting/text/CRunElementBase.ts';
import { areWordsApart } from '../../../common/text/wholeWords.ts';
import type { CComplexField } from '../../fields/CComplexField.ts';
import { CComplexFieldStatePos } from '../../fields/CComplexFieldStatePos.ts';
import type { ParaFieldChar } from '../../fields/ParaFieldChar.ts';
import { CParagraphContentPos } from '../caret/CParagraphContentPos.ts';

export type Letters = ReadonlySet<CRunElementBase>;

/** Whether a word ends between two letters beside each other, as in scripts without spaces. `ends` are the last ideographs of words. */
export const endsWord = (before: CRunElementBase, after: CRunElementBase, ends: Letters): boolean =>
  ends.has(before) || areWordsApart(before.GetCodePoint(), after.GetCodePoint(), () => before.IsSpaceAfter());

/** The search for the next place of the cursor, for the bounds of a word or the ends of a line. */
export class CParagraphSearchPos {
  Pos = new CParagraphContentPos();
  Found = false;
  Line = -1;
  Range = -1;
  /** An item has written a place at its level: the levels above follow. */
  UpdatePos = false;
  /** A selection grows: the search stops before what the cursor does not pass in one step. */
  Shift = false;
  private isTrimmingSpaces = false;
  private isStoppingAtTabs = false;
  private isCheckingAnchors = false;
  private fields: CComplexFieldStatePos[] = [];
  /** The last field on the way that shows something itself. */
  private passed: CComplexField | null = null;
  /** The kind of characters of the word that is being passed, and whether its spaces were. */
  private word = 0;
  private hasSpaces = false;
  /** Where words end in text of ideographs. */
  wordEnds: Letters = new Set();
  /** The letter that was passed last. */
  private letter: CRunElementBase | null = null;

  Reset(): void {
    this.Pos = new CParagraphContentPos();
    this.Found = false;
    this.Line = -1;
    this.Range = -1;
    this.UpdatePos = false;
    this.word = 0;
    this.hasSpaces = false;
    this.letter = null;
  }

  SetTrimSpaces(isOn: boolean): void {
    this.isTrimmingSpaces = isOn;
  }
  SetStopAtTabs(isOn: boolean): void {
    this.isStoppingAtTabs = isOn;
  }
  SetCheckAnchors(isOn = true): void {
    this.isCheckingAnchors = isOn;
  }
  IsCheckAnchors(): boolean {
    return this.isCheckingAnchors;
  }
  IsFound(): boolean {
    return this.Found;
  }
  GetPos(): CParagraphContentPos {
    return this.Pos;
  }

  // Words

  /** Leftwards: spaces are passed before the word is. True when an element does not belong to it. */
  isWordDone(part: number, space: number): boolean {
    if (part === space) return this.word !== 0;
    if (this.word === 0) this.word = part;
    return part !== this.word;
  }

  /** Tabs take what follows to its place: a word that is chosen leaves the one behind it there. */
  isTabBehindWord(): boolean {
    return this.isStoppingAtTabs && this.word !== 0;
  }

  /** Rightwards: the spaces behind the word belong to it, unless they are left out. True at what comes after. */
  isNextWord(part: number, space: number): boolean {
    if (part === space) {
      if (this.isTrimmingSpaces && this.word !== 0) return true;
      this.hasSpaces = true;
      return false;
    }
    if (this.word === 0 && !this.hasSpaces) {
      this.word = part;
      return false;
    }
    return this.hasSpaces || part !== this.word;
  }

  /** Whether a letter belongs to another word than the one passed before it, though nothing stands between them. */
  isOtherWord(letter: CRunElementBase, direction: number): boolean {
    const passed = this.letter;
    this.letter = letter;
    return (
      passed !== null &&
      (direction > 0 ? endsWord(passed, letter, this.wordEnds) : endsWord(letter, passed, this.wordEnds))
    );
  }

  // Complex fields around the place

  InitComplexFields(fields: readonly CComplexFieldStatePos[]): void {
    this.fields = fields.map((field) => field.Copy());
  }

  /** True behind a field that shows something itself: the cursor stops there as it does behind a letter. */
  ProcessComplexFieldChar(direction: number, char: ParaFieldChar): boolean {
    if (!char.IsUse()) return false;
    const field = char.GetComplexField();
    if (char.IsVisual()) this.passed = field;
    const isEntering = direction > 0 ? char.IsBegin() : char.IsEnd();
    const isLeaving = direction > 0 ? char.IsEnd() : char.IsBegin();
    if (isEntering) this.fields.push(new CComplexFieldStatePos(field, direction > 0));
    const index = this.fields.findLastIndex(({ ComplexField }) => ComplexField === field);
    if (index < 0) return false;
    if (isLeaving) this.fields.splice(index);
    else if (char.IsSeparate()) this.fields[index]!.SetFieldCode(direction < 0);
    return isLeaving && this.passed === field && !this.isComplexFieldCode() && !this.isHiddenComplexField();
  }

  isComplexFieldCode(): boolean {
    return this.fields.some((field) => field.IsFieldCode() && !field.ComplexField?.IsShowFieldCode());
  }

  isComplexFieldValue(): boolean {
    return this.fields.some((field) => !field.IsFieldCode());
  }

  isHiddenComplexFieldPart(): boolean {
    return this.isComplexFieldCode();
  }

  isHiddenComplexField(): boolean {
    return this.fields.some((field) => !field.IsFieldCode() && field.ComplexField?.hidesValue());
  }
}
