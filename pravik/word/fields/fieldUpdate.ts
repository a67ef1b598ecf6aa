import { fieldtype_SEQ, fieldtype_TOC } from '../../common/base/codes/fieldTypes.ts';
import { historydescription_Document_UpdateFields } from '../../common/base/codes/historyDescriptions.ts';
import { break_Line, para_EndnoteReference, para_InstrText, para_Math } from '../../common/base/codes/paraItems.ts';
import { reviewtype_Add, reviewtype_Remove } from '../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { gapOfWords } from '../../common/text/letterCase.ts';
import type { Bookmark } from '../annotations/CBookmarksManager.ts';
import {
  equationAround,
  isMarkedRemoved,
  partsBetween,
  placeOfItem,
  removeParts,
  type TextPlace,
} from '../annotations/textPlaces.ts';
import type { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import { runCommand } from '../document/runCommand.ts';
import type { ParaMath } from '../math/ParaMath.ts';
import type { CParagraphContentBase } from '../paragraph/items/CParagraphContentBase.ts';
import type { RunPart } from '../paragraph/paragraphEditing.ts';
import type { CopyOptions } from '../run/copyOptions.ts';
import { CRunBreak } from '../run/elements/CRunBreak.ts';
import { CRunText } from '../run/elements/CRunText.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { CComplexField } from './CComplexField.ts';
import { CFieldInstructionFORMULA } from './instructions/CFieldInstructionFORMULA.ts';
import { CFieldInstructionSTYLEREF } from './instructions/CFieldInstructionSTYLEREF.ts';
import { CFieldInstructionDATE, CFieldInstructionTIME } from './instructions/plainInstructions.ts';
import { CFieldInstructionNOTEREF, FieldInstructionREF } from './instructions/referenceInstructions.ts';
import { asksRecipient } from './mergeCodes.ts';
import type { ParaFieldChar } from './ParaFieldChar.ts';

const paragraphContentLock = 1;

/** The text of a bookmark goes into a reference without what is bound to its own place. */
const referenceCopy: CopyOptions = {
  SkipPageBreak: true,
  SkipColumnBreak: true,
  SkipAnchors: true,
  SkipFootnoteReference: true,
  SkipComplexFields: true,
  SkipComments: true,
  SkipBookmarks: true,
  SkipFldSimple: true,
};

/** What other programs gather from the text, its file and other files. */
const gathered =
  /^\s*(?:INDEX|TOA|BIBLIOGRAPHY|NUMWORDS|NUMCHARS|FILENAME|FILESIZE|SAVEDATE|INCLUDETEXT|LINK|DATABASE)\b/i;

/** The names that references give to what they lead to; people choose others. */
const madeForReference = /^_Ref/i;
const labelAndNumber = /^[^\p{N}!?]{0,20}\p{N}[\p{N}.:\-–]*\)?$/u;

/** Replaces the stored value of a field by what it says now. */
export const fieldUpdate = methodsOf<CComplexField>()({
  /** False when there is nothing to replace, or nobody may. */
  Update(isCreateHistoryPoint = false, isNeedRecalculate = true): boolean {
    if (this.isMarkedRemoved()) return false;
    const isTable = this.isTable();
    const value = isTable ? [] : this.asValue(() => this.newValue());
    if (!value) return false;
    const document = this.LogicDocument;
    const update = (): void => {
      if (isTable) document?.fillTables?.([this]);
      else this.asValue(() => this.replaceValue(value));
      if (isNeedRecalculate) document?.Recalculate?.();
    };
    if (!isCreateHistoryPoint) {
      update();
      return true;
    }
    this.SelectFieldValue();
    if (document?.Document_Is_SelectionLocked?.(paragraphContentLock)) return false;
    runCommand(document, historydescription_Document_UpdateFields, update);
    return true;
  },

  /** Says what is right now, though nobody has asked for that: a number changes its digits alone, and no look. */
  sayAgain(): boolean {
    if (!this.numbersRepeated()) return this.Update(false, false);
    const number = this.numberTold();
    if (number === null || this.isMarkedRemoved()) return false;
    const letters = this.valueParts().flatMap(({ parts }) =>
      parts.flatMap(({ run, from, to }) =>
        run.Content.slice(from, to).flatMap((_, index) => {
          const at = from + index;
          const text = run.textOfPart(at, at + 1);
          return text ? { run, at, text } : [];
        }),
      ),
    );
    if (!letters.length) return this.Update(false, false);
    let rest = number;
    while (letters.length > 1 && rest.startsWith(letters[0]!.text)) rest = rest.slice(letters.shift()!.text.length);
    while (letters.length > 1 && rest.endsWith(letters.at(-1)!.text)) rest = rest.slice(0, -letters.pop()!.text.length);
    this.asValue(() => {
      for (const { run, at } of letters.toReversed()) run.Remove_FromContent(at, 1, true);
      letters[0]!.run.AddText(rest, letters[0]!.at);
    });
    return true;
  },

  /** Its value are the entries of a table of contents or figures, which can be made anew. */
  isTable(): boolean {
    return this.CheckType(fieldtype_TOC) && this.HaveValuePart() && !this.isMarkedRemoved();
  },

  /**
   * A new value is no change that somebody has made: whoever rejects changes keeps it. In a field that was added while
   * changes are tracked, it belongs to that.
   */
  asValue<Result>(run: () => Result): Result {
    const document = this.LogicDocument;
    const isAdded = this.SeparateChar?.GetRun()?.GetReviewType() === reviewtype_Add;
    return isAdded || !document?.withoutTracking ? run() : document.withoutTracking(run);
  },

  /** Shows another moment. */
  UpdateTIME(time?: number): void {
    const instruction = this.GetInstruction();
    const isMoment = instruction instanceof CFieldInstructionTIME || instruction instanceof CFieldInstructionDATE;
    if (isMoment && this.HaveValuePart()) this.replaceValue([this.valueRun(this.private_CalculateTIME(time))]);
  },

  /** The runs and equations that the value consists of from now on; null where it stays as it is. */
  newValue(): CParagraphContentBase[] | null {
    const instruction = this.GetInstruction();
    if (!instruction || !this.HaveValuePart()) return null;
    const chosen = this.chosenText();
    if (chosen !== null) return chosen === this.GetFieldValueText() ? null : [this.valueRun(chosen)];
    const source = 'GetBookmarkName' in instruction ? (instruction as FieldInstructionREF).GetBookmarkName() : null;
    if (source && this.LogicDocument?.GetBookmarksManager?.()?.IsBookmarkWithoutEnd(source)) return null;
    // Each page has its own. And programs name styles in their own language: such a field keeps what it showed.
    if (instruction instanceof CFieldInstructionSTYLEREF && (this.isRunningTitle() || !instruction.canAnswer()))
      return null;
    if (instruction instanceof FieldInstructionREF) {
      const bookmark = this.bookmarkOf(instruction.GetBookmarkName());
      const isText = bookmark !== null && instruction.repeatsText() && this.isReference();
      if (isText && (this.isWithinSource(instruction) || this.keepsResult())) return null;
      const value = this.private_CalculateREF(instruction);
      // Dates and numbers that the reference writes in another way are no copies of the text.
      const isCopy = isText && value === instruction.inLetters(this.textOfBookmark(bookmark));
      if (isCopy && !this.isPartOfCode()) return this.private_GetBookmarkContent(instruction);
      return value === null ? null : [this.valueRun(value)];
    }
    const value = this.CalculateValue();
    if (value === undefined || (value === '' && !this.hasValueOfItsOwn()) || this.keepsResult()) return null;
    const run = this.valueRun(value);
    if (instruction instanceof CFieldInstructionFORMULA) {
      if (instruction.ErrStr !== null) run.SetBold(true);
      // Once there is a result again, it looks like before.
      else if (this.GetFieldValueText().startsWith('!')) run.SetBold(this.SeparateChar!.GetRun()!.Pr.Bold);
    }
    if (instruction instanceof CFieldInstructionNOTEREF && instruction.IsFormatting()) {
      const note = this.noteReferenceIn(this.bookmarkOf(instruction.GetBookmarkName()));
      const styles = this.LogicDocument?.GetStyles();
      const style =
        note?.Type === para_EndnoteReference
          ? styles?.GetDefaultEndnoteReference?.()
          : styles?.GetDefaultFootnoteReference?.();
      if (note && style) run.SetRStyle(style);
    }
    return [run];
  },

  /**
   * Another program has found it out, in a way or by a formula that nobody here knows. Or it tells the number of a caption that
   * somebody has typed over.
   */
  keepsResult(): boolean {
    if (gathered.test(this.InstructionLine)) return this.HaveValuePart();
    const instruction = this.GetInstruction();
    if (instruction instanceof FieldInstructionREF) return this.toldCaption(instruction);
    if (!(instruction instanceof CFieldInstructionFORMULA) || instruction.Error?.kind !== 'syntax') return false;
    return !this.isRewritten && /^[^!]/.test(this.GetFieldValueText());
  },

  /** It says "Figure 3", where a line without any number has other words now: nobody wants those in its place. */
  toldCaption(instruction: FieldInstructionREF): boolean {
    const name = instruction.GetBookmarkName();
    if (!instruction.repeatsText() || !madeForReference.test(name ?? '')) return false;
    if (!labelAndNumber.test(this.GetFieldValueText())) return false;
    const bookmark = this.bookmarkOf(name);
    const line = bookmark?.[0].GetParagraph();
    if (!bookmark || !line || line.GetOutlineLvl() !== undefined || line.HaveNumbering()) return false;
    if (line.GetAllFields().some((field) => field.CheckType(fieldtype_SEQ))) return false;
    const text = this.textOfBookmark(bookmark).trim();
    return text !== '' && !labelAndNumber.test(text);
  },

  /** Somebody here could tell what it says when it got its code, or will when letters are made. */
  isUnderstood(): boolean {
    return this.CheckType(fieldtype_TOC) || this.isLive() || this.isUpdated || asksRecipient(this.InstructionLine);
  },

  /** The text that a reference repeats holds the reference, or one that leads back to it: it would grow forever. */
  isWithinSource(instruction: FieldInstructionREF, known: Set<CComplexField> = new Set()): boolean {
    const fields = this.fieldsInBookmark(instruction.GetBookmarkName());
    if (fields.has(this)) return true;
    return [...fields].some((field) => {
      const inner = field.GetInstruction();
      if (known.has(field) || !(inner instanceof FieldInstructionREF) || !inner.repeatsText()) return false;
      known.add(field);
      return this.isWithinSource(inner, known);
    });
  },

  fieldsInBookmark(name: string | null): Set<CComplexField> {
    const elements = this.elementsIn(this.bookmarkOf(name));
    return new Set(elements.flatMap((one) => (one.IsFieldChar() && (one as ParaFieldChar).GetComplexField()) || []));
  },

  elementsIn(bookmark: Bookmark | null): CRunElementBase[] {
    const [start, end] = (bookmark ?? []).map(placeOfItem);
    const parts = start && end ? partsBetween(start, end).flatMap((one) => one.parts) : [];
    return parts.flatMap(({ run, from, to }) => run.Content.slice(from, to));
  },

  /** It is there only because changes are tracked. */
  isMarkedRemoved(): boolean {
    return this.BeginChar?.GetRun()?.GetReviewType() === reviewtype_Remove;
  },

  /** An update of a field around this one may have taken it away. */
  isInText(): boolean {
    const run = this.BeginChar?.GetRun();
    return run?.Content.includes(this.BeginChar!) === true && placeOfItem(run) !== null;
  },

  /** Of other fields nobody knows what they say: what they show is kept. */
  hasValueOfItsOwn(): boolean {
    const instruction = this.GetInstruction();
    return instruction !== null && 'GetText' in instruction;
  },

  /** A run of the value. It looks like the value did before, if the field asks for that, or like the field's code. */
  valueRun(text: string): ParaRun {
    const run = this.SeparateChar!.GetParagraph()!.createRun();
    run.Set_Pr((this.codeTextPr() ?? this.GetFieldValueTextPr()).Copy());
    if (this.isPartOfCode()) run.AddInstrText(text);
    else run.AddText(text);
    return run;
  },

  private_GetBookmarkContent(instruction: FieldInstructionREF): CParagraphContentBase[] {
    const [start, end] = this.bookmarkOf(instruction.GetBookmarkName())!.map(placeOfItem) as [TextPlace, TextPlace];
    const marked = partsBetween(start, end);
    const isEmpty = marked.every(({ parts }) => parts.every(({ from, to }) => from === to));
    if (isEmpty) return [this.valueRun(this.textOfNoSource())];
    const textPr = this.codeTextPr() ?? (instruction.isMergeFormat() ? this.GetFieldValueTextPr() : null);
    // Of a text that is marked as removed as a whole, the reference still tells.
    const isGone = isMarkedRemoved(this.bookmarkOf(instruction.GetBookmarkName())!);
    const options = { ...referenceCopy, WithRemoved: isGone };
    const isShown = ({ run }: RunPart): boolean => isGone || run.GetReviewType() !== reviewtype_Remove;
    const paragraphs = marked.map((found) => {
      const parts = found.parts.filter(isShown);
      return parts.flatMap((part, index): CParagraphContentBase[] => {
        const equation = equationAround(part);
        if (equation)
          return index > 0 && equation === equationAround(parts[index - 1]!)
            ? []
            : [equation.Copy(false, options) ?? []].flat();
        const copy = part.run.copyPart(part.from, part.to, options);
        if (textPr) copy.Set_Pr(textPr.Copy());
        // Whatever it looks like, nobody is to see it, be it hidden by a style.
        if (part.run.Get_CompiledPr(false).Vanish) copy.SetVanish(true);
        return copy.Content.length ? [copy] : [];
      });
    });
    while (paragraphs.at(-1)?.length === 0) paragraphs.pop();
    // The value stays in its paragraph: there, several become lines.
    const items = paragraphs.flatMap((copies, index) => (index > 0 ? [this.breakRun(), ...copies] : copies));
    const runs = items.filter((item): item is ParaRun => item.IsRun());
    const codes = runs.flatMap(({ Content }) => Content.map((one) => (one.IsText() ? one.GetCodePoint() : gapOfWords)));
    const letters = instruction.lettersOf(codes);
    let index = 0;
    for (const run of runs)
      for (let at = 0; at < run.Content.length; at++, index++)
        if (letters[index] !== codes[index]) run.replaceElements(at, [new CRunText(letters[index]!)]);
    return items;
  },

  breakRun(): ParaRun {
    const run = this.SeparateChar!.GetParagraph()!.createRun();
    run.AddToContent(0, new CRunBreak(break_Line));
    return run;
  },

  /** The direct formatting of the first letter of the code, where the field wants its value to look like that. */
  codeTextPr(): CTextPr | null {
    if (!this.GetInstruction()?.isCharFormat()) return null;
    const [start, end] = [placeOfChar(this.BeginChar, true), placeOfChar(this.SeparateChar, false)];
    const parts = start && end ? partsBetween(start, end).flatMap((one) => one.parts) : [];
    const first = parts.find(({ run, from, to }) =>
      run.Content.slice(from, to).some((one) => one.Type === para_InstrText && one.GetCodePoint() !== gapOfWords),
    );
    return first?.run.Pr ?? null;
  },

  /** The direct formatting of the first character that people see of the value; equations have one of their own. */
  GetFieldValueTextPr(): CTextPr {
    const parts = this.valueParts().flatMap((one) => one.parts.filter(({ run }) => !run.IsMathRun()));
    const first = parts.find(({ run, from, to }) => to > from && !run.Pr.Vanish) ?? parts[0];
    return (first?.run ?? (this.SeparateChar ?? this.EndChar)!.GetRun()!).Pr;
  },

  /** Within the code of another field, the value is a part of that. */
  isPartOfCode(): boolean {
    const [first] = this.valueParts().flatMap(({ parts }) => parts);
    return first?.run.Content[first.from]?.Type === para_InstrText;
  },

  /** The value in the code of another field is written like that code. */
  GetFieldValueText(): string {
    /** The fields open within the value, each with whether its code stands here. */
    const inner: boolean[] = [];
    const textOf = (run: ParaRun, at: number): string => {
      const element = run.Content[at]!;
      if (element.Type === para_InstrText) return inner.at(-1) ? '' : String.fromCodePoint(element.GetCodePoint());
      if (element.IsFieldChar()) {
        const char = element as ParaFieldChar;
        if (!char.IsBegin()) inner.pop();
        if (!char.IsEnd()) inner.push(char.IsBegin());
      }
      return run.textOfPart(at, at + 1);
    };
    const textsOf = ({ run, from, to }: RunPart): string[] =>
      Array.from({ length: to - from }, (_, index) => textOf(run, from + index));
    return this.valueParts()
      .map(({ parts }) => parts.flatMap(textsOf).join(''))
      .join('\n');
  },

  valueParts(): ReturnType<typeof partsBetween> {
    const start = placeOfChar(this.SeparateChar, true);
    const end = placeOfChar(this.EndChar, false);
    return start && end ? partsBetween(start, end) : [];
  },

  /** Puts text and equations between the middle and the end. A value of several paragraphs becomes one of one. */
  replaceValue(items: readonly CParagraphContentBase[]): void {
    this.isUpdated = true;
    this.isRewritten = false;
    const old = this.valueParts();
    removeParts(old);
    const first = old[0]?.paragraph;
    const container = first?.Parent as CDocumentContentBase | null | undefined;
    const inner = old.slice(1).filter(({ paragraph }) => paragraph.Parent === first?.Parent);
    if (container && inner.length) {
      if (inner.length > 1) container.RemoveFromContent(inner[0]!.paragraph.Index, inner.length - 1, false);
      container.ConcatParagraphs(first!.Index);
    }
    const run = this.SeparateChar!.GetRun()!;
    const parent = run.Parent!;
    const behind = this.SeparateChar!.GetInRunPos() + 1;
    if (behind < run.Content.length) run.Split2(behind, parent);
    const index = run.GetPosInParent();
    // Who takes back what was added takes back all of it, whoever has changed what the field tells.
    const added = run.GetReviewType() === reviewtype_Add ? run.GetReviewInfo() : null;
    for (const [offset, one] of items.entries()) {
      parent.AddToContent(index + 1 + offset, one, true);
      if (!added) continue;
      const whole = one.Type === para_Math ? (one as ParaMath).Root : (one as ParaRun);
      whole.SetReviewTypeWithInfo(reviewtype_Add, added.Copy());
    }
    first?.Correct_Content();
  },
});

/** The place before or behind a character of a field. */
export function placeOfChar(char: ParaFieldChar | null, isBehind: boolean): TextPlace | null {
  const run = char?.GetRun();
  const place = placeOfItem(run);
  const index = char?.GetInRunPos() ?? -1;
  if (!place || index < 0) return null;
  place.path.Add(isBehind ? index + 1 : index);
  return place;
}
