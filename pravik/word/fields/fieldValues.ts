import { c_oSer_FldSimpleType } from '../../common/base/codes/binary/documentBinary.ts';
import * as types from '../../common/base/codes/fieldTypes.ts';
import { para_FootnoteReference, para_InstrText } from '../../common/base/codes/paraItems.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { isKeptOn, type Keeping } from '../../common/base/records/keptItems.ts';
import { translateManager } from '../../common/base/translateManager.ts';
import type { Bookmark } from '../annotations/CBookmarksManager.ts';
import { partsBetween } from '../annotations/textPlaces.ts';
import { isNumberedByPage } from '../notes/countNotes.ts';
import type { RunPart } from '../paragraph/paragraphEditing.ts';
import type { CRunFootnoteReference } from '../run/elements/noteReferences.ts';
import { CompareDocumentPositions } from '../sections/CompareDocumentPositions.ts';
import { isAutoNumber } from './AutoNumbers.ts';
import type { CComplexField } from './CComplexField.ts';
import { type ConditionNames, chosenText, isCondition, letterOfValue } from './conditions.ts';
import { dateText, englishUS, localTime, universalTime } from './dateText.ts';
import type { CodeLetter } from './drawnCodes/boxes.ts';
import { isDrawnCode } from './drawnCodes/drawCode.ts';
import { FieldSources } from './FieldSources.ts';
import { placeOfChar } from './fieldUpdate.ts';
import { CFieldInstructionFORMULA } from './instructions/CFieldInstructionFORMULA.ts';
import { CFieldInstructionSEQ } from './instructions/CFieldInstructionSEQ.ts';
import { CFieldInstructionSTYLEREF } from './instructions/CFieldInstructionSTYLEREF.ts';
import type { FieldInstructionBase } from './instructions/FieldInstructionBase.ts';
import {
  CFieldInstructionDATE,
  CFieldInstructionDOCPROPERTY,
  CFieldInstructionTIME,
} from './instructions/plainInstructions.ts';
import {
  CFieldInstructionNOTEREF,
  CFieldInstructionPAGEREF,
  FieldInstructionREF,
} from './instructions/referenceInstructions.ts';
import { valueAsAsked } from './mergeText.ts';
import { numberInContext } from './numberInContext.ts';
import type { ParaFieldChar } from './ParaFieldChar.ts';
import { propertyText } from './propertyText.ts';

const noBookmark = 'Error! Bookmark not defined.';
const noSource = 'Error! Reference source not found.';
const near = 0.001;
const translated = (text: string): string => translateManager.getValue(text);
/** In figures, unless the field says how. */
const countText = (count: number, instruction: FieldInstructionBase): string =>
  instruction.hasOwnNumbers() ? instruction.writeNumber(count) : String(count);

/** What a field says now. Asking changes nothing. */
export const fieldValues = methodsOf<CComplexField>()({
  /** Undefined for a field that has no value part; empty for one whose value nobody can find out. */
  CalculateValue(): string | undefined {
    const instruction = this.GetInstruction();
    if (!instruction || !this.HaveValuePart()) return undefined;
    if (instruction instanceof CFieldInstructionPAGEREF) return this.private_CalculatePAGEREF(instruction);
    if (instruction instanceof FieldInstructionREF) return this.private_CalculateREF(instruction) ?? '';
    if (instruction instanceof CFieldInstructionNOTEREF) return this.private_CalculateNOTEREF(instruction);
    if (instruction instanceof CFieldInstructionSEQ || instruction instanceof CFieldInstructionSTYLEREF)
      return instruction.GetText();
    if (instruction instanceof CFieldInstructionTIME || instruction instanceof CFieldInstructionDATE)
      return this.private_CalculateTIME();
    if (instruction instanceof CFieldInstructionFORMULA) {
      instruction.Calculate(this.LogicDocument);
      return instruction.ErrStr ?? instruction.GetResultString();
    }
    const information = this.LogicDocument?.information;
    if (information && instruction instanceof CFieldInstructionDOCPROPERTY)
      return propertyText(information, instruction, this.decimalSign(), this.language());
    return this.liveValue() ?? '';
  },

  /** Numbers of pages follow the layout by themselves: they need no update. Null for all other fields. */
  liveValue(): string | null {
    const known = this.choiceOfForm() ?? this.autoNumber();
    if (known !== null) return known;
    const instruction = this.GetInstruction();
    const paragraph = this.BeginChar?.GetParagraph();
    if (!instruction || !paragraph) return null;
    switch (instruction.GetType()) {
      case types.fieldtype_PAGE:
      case types.fieldtype_PAGENUM:
        return this.pageText(paragraph.GetAbsolutePage(this.pageOfBegin()), instruction);
      case types.fieldtype_NUMPAGES:
      case types.fieldtype_PAGECOUNT:
        return countText(paragraph.GetPageCountOfDocument(), instruction);
      case types.fieldtype_SECTIONPAGES: {
        const page = paragraph.GetAbsolutePage(this.pageOfBegin());
        return countText(paragraph.LogicDocument?.countPagesOfSection?.(paragraph, page) ?? 1, instruction);
      }
      case types.fieldtype_SECTION: {
        const page = paragraph.GetAbsolutePage(this.pageOfBegin());
        return countText(paragraph.LogicDocument?.getNumberOfSection?.(paragraph, page) ?? 1, instruction);
      }
      case types.fieldtype_TIME:
        return this.timeOfOpening();
      case types.fieldtype_PAGEREF:
        return this.lacksPage() ? this.private_CalculatePAGEREF(instruction as CFieldInstructionPAGEREF) : null;
      case types.fieldtype_NOTEREF:
        return this.hasNoteOfPage() ? this.private_CalculateNOTEREF(instruction as CFieldInstructionNOTEREF) : null;
      case types.fieldtype_STYLEREF:
        return this.isRunningTitle()
          ? paragraph.LogicDocument!.runningTitles!.textOnPage(
              instruction as CFieldInstructionSTYLEREF,
              paragraph.GetAbsolutePage(0),
            )
          : null;
      case types.fieldtype_FORMULA: {
        if (!this.isLive()) return null;
        const formula = instruction as CFieldInstructionFORMULA;
        formula.Calculate(this.LogicDocument);
        if (formula.ErrStr === null && formula.hasOwnNumbers()) return formula.GetResultString();
        return formula.ErrStr ?? String(Number.parseInt(formula.ResultStr ?? '', 10) || 0);
      }
      default:
        return null;
    }
  },

  /** Times are those of the opening, until somebody brings them up to date; null where nobody knows it, or it is locked. */
  timeOfOpening(): string | null {
    const openedAt = this.LogicDocument?.openedAt ?? null;
    if (openedAt === null || this.isUpdated || this.isLocked()) return null;
    return this.private_CalculateTIME(openedAt) || null;
  },

  /** What is chosen in a list of a form, which has no other result; null for all other fields. */
  choiceOfForm(): string | null {
    const choices = this.BeginChar?.ffData?.ddList;
    if (!choices || !/^\s*FORMDROPDOWN\b/i.test(this.InstructionLine)) return null;
    return choices.list[choices.result ?? choices.default ?? 0] ?? '';
  },

  /** The number that the field gives its paragraph; null for all other fields. */
  autoNumber(): string | null {
    const isNumber = this.BeginChar !== null && isAutoNumber(this.InstructionLine);
    return isNumber ? (this.LogicDocument?.getAutoNumber?.(this.BeginChar!) ?? null) : null;
  },

  /** Nothing but the code is stored: what it shows is drawn from that. */
  isDrawnCode(): boolean {
    if (!isDrawnCode(this.InstructionLine)) return false;
    return this.SeparateChar === null || this.GetFieldValueText() === '';
  },

  /** The letters of the code in their formatting; those of fields within it are their results. */
  lettersOfCode(): CodeLetter[] {
    const start = placeOfChar(this.BeginChar, true);
    const end = placeOfChar(this.SeparateChar ?? this.EndChar, false);
    if (!start || !end) return [];
    const letters: CodeLetter[] = [];
    const inner: boolean[] = [];
    for (const { run, from, to } of partsBetween(start, end).flatMap(({ parts }) => parts)) {
      const textPr = run.Get_CompiledPr(false);
      for (const element of run.Content.slice(from, to)) {
        if (element.IsFieldChar()) {
          const char = element as ParaFieldChar;
          if (char.IsBegin()) inner.push(true);
          else if (char.IsSeparate()) inner[inner.length - 1] = false;
          else inner.pop();
        } else if (
          (inner.length === 0 && element.Type === para_InstrText) ||
          (inner.at(-1) === false && element.IsText())
        )
          letters.push({ code: element.GetCodePoint(), textPr });
      }
    }
    return letters;
  },

  /** A box of a form, which draws itself. */
  isCheckBox(): boolean {
    return this.GetInstruction()?.GetType() === types.fieldtype_FORMCHECKBOX;
  },

  /** A press on it does something, rather than setting the cursor. */
  isPressed(): boolean {
    return this.isCheckBox() || this.choiceOfForm() !== null;
  },

  /** It keeps what it says. */
  isLocked(): boolean {
    return this.BeginChar !== null && isKeptOn(this.BeginChar as Keeping, c_oSer_FldSimpleType.Lock);
  },

  /** The field shows something that it finds out itself, in place of its stored value. */
  isLive(): boolean {
    const type = this.GetInstruction()?.GetType();
    return (
      type === types.fieldtype_PAGE ||
      type === types.fieldtype_PAGENUM ||
      type === types.fieldtype_NUMPAGES ||
      type === types.fieldtype_PAGECOUNT ||
      type === types.fieldtype_SECTIONPAGES ||
      type === types.fieldtype_SECTION ||
      type === types.fieldtype_FORMCHECKBOX ||
      this.choiceOfForm() !== null ||
      this.autoNumber() !== null ||
      this.isDrawnCode() ||
      (type === types.fieldtype_TIME && this.timeOfOpening() !== null) ||
      this.hasNoteOfPage() ||
      this.lacksPage() ||
      this.isRunningTitle() ||
      (type === types.fieldtype_FORMULA && this.InstructionCF.some((field) => field.isLive()))
    );
  },

  /** Nobody sees what is stored between its middle and its end. */
  hidesValue(): boolean {
    return this.IsShowFieldCode() || this.isLive() || this.isUnseen();
  },

  /** Headers and footers repeat a heading of each page. */
  isRunningTitle(): boolean {
    const instruction = this.GetInstruction();
    const paragraph = this.BeginChar?.GetParagraph();
    if (!(instruction instanceof CFieldInstructionSTYLEREF) || !paragraph?.Parent?.IsHdrFtr()) return false;
    return (paragraph.LogicDocument?.runningTitles?.get(instruction).length ?? 0) > 0;
  },

  /** The program that wrote the file has left the number of the page to whoever opens it. */
  lacksPage(): boolean {
    const instruction = this.GetInstruction();
    if (!(instruction instanceof CFieldInstructionPAGEREF) || !this.HaveValuePart()) return false;
    const isWaiting = isKeptOn(this.BeginChar as Keeping, c_oSer_FldSimpleType.Dirty) && !this.isLocked();
    return isWaiting && !this.GetFieldValueText().trim() && this.bookmarkOf(instruction.GetBookmarkName()) !== null;
  },

  /** It refers to a footnote whose number hangs on its page, and follows the layout as that does. */
  hasNoteOfPage(): boolean {
    const instruction = this.GetInstruction();
    if (!(instruction instanceof CFieldInstructionNOTEREF) || this.isLocked()) return false;
    const note = this.noteReferenceIn(this.bookmarkOf(instruction.GetBookmarkName()));
    if (note?.Type !== para_FootnoteReference || note.IsCustomMarkFollows()) return false;
    return isNumberedByPage(note.GetRun()?.Paragraph?.Get_SectPr());
  },
  /** People see the number that such a note has now, and what is stored is another one. */
  hasOldNumber(): boolean {
    return this.hasNoteOfPage() && this.liveValue() !== this.GetFieldValueText();
  },

  /** It shows another number when the document has other pages, or sections. */
  countsPages(): boolean {
    const type = this.GetInstruction()?.GetType();
    return (
      type === types.fieldtype_NUMPAGES ||
      type === types.fieldtype_PAGECOUNT ||
      type === types.fieldtype_SECTIONPAGES ||
      type === types.fieldtype_SECTION ||
      this.hasNoteOfPage() ||
      this.lacksPage() ||
      this.InstructionCF.some((field) => field.countsPages())
    );
  },

  /** The number of a page as its section writes it, unless the field says how. */
  pageText(absolutePage: number, instruction: FieldInstructionBase): string {
    const document = this.LogicDocument;
    if (instruction.hasOwnNumbers())
      return instruction.writeNumber(document?.Get_SectionPageNumInfo2?.(absolutePage).CurPage ?? absolutePage + 1);
    return instruction.inLetters(document?.GetPageNumberText?.(absolutePage) ?? String(absolutePage + 1));
  },

  /** The page of its paragraph on which the field begins. */
  pageOfBegin(): number {
    const run = this.BeginChar?.GetRun();
    const paragraph = run?.Paragraph;
    const path = run && paragraph?.Get_PosByElement(run);
    if (!path) return 0;
    path.Add(this.BeginChar!.GetInRunPos());
    return paragraph!.Get_ParaPosByContentPos(path).Page;
  },

  private_CalculatePAGEREF(instruction: CFieldInstructionPAGEREF): string {
    const name = instruction.GetBookmarkName();
    const [start] = (name && this.LogicDocument?.GetBookmarksManager?.()?.GetBookmarkByName(name)) || [];
    if (!start) return translated(noBookmark);
    const page = start.GetPage();
    if (!instruction.IsPositionRelative()) return this.pageText(page, instruction);
    const own = this.SeparateChar!.GetXY();
    if (page !== this.SeparateChar!.GetPage()) return `${translated('on page ')}${page + 1}`;
    const { X, Y } = start.GetXY();
    const isAbove = Math.abs(Y - own.Y) < near ? X < own.X : Y < own.Y;
    return instruction.inLetters(translated(isAbove ? 'above' : 'below'));
  },

  bookmarkOf(name: string | null): Bookmark | null {
    return name ? (this.LogicDocument?.GetBookmarksManager?.()?.GetBookmarkByName(name) ?? null) : null;
  },

  /** The text that the field's condition chooses; null for all other fields, and where more than text stands in it. */
  chosenText(): string | null {
    if (!isCondition(this.InstructionLine)) return null;
    const [start, end] = [placeOfChar(this.BeginChar, true), placeOfChar(this.EndChar, false)];
    const [first, ...others] = start && end ? partsBetween(start, end) : [];
    const isPlain = ({ run, from, to }: RunPart): boolean =>
      !run.IsMathRun() &&
      run.Content.slice(from, to).every(
        (one) => one.Type === para_InstrText || one.IsFieldChar() || one.IsText() || one.IsSpace(),
      );
    if (!first || others.length > 0 || !first.parts.every(isPlain)) return null;
    return this.readCondition(chosenText, (field) => field.shownText());
  },

  /** Reads its code as a condition: `shownBy` tells what the fields within say. */
  readCondition<Answer>(
    read: (line: string, values: readonly string[], names: ConditionNames) => Answer,
    shownBy: (field: CComplexField) => string,
  ): Answer {
    return read(
      this.codeWith((_, index) => letterOfValue(index)),
      this.InstructionCF.map(shownBy),
      {
        decimal: this.decimalSign(),
        textOf: (name) => {
          const bookmark = this.bookmarkOf(name);
          return bookmark && this.textOfBookmark(bookmark);
        },
      },
    );
  },

  /** Codes that nobody here understands are read like references, but their words may name a bookmark by chance. */
  isReference(): boolean {
    return /^\s*REF\b/i.test(this.InstructionLine);
  },

  /** It gives a bookmark its text, and shows nothing itself. */
  isUnseen(): boolean {
    return /^\s*(?:SET|ASK)\b/i.test(this.InstructionLine);
  },

  /** What a reference says whose text is gone: an empty one would drop a word unseen. */
  textOfNoSource(): string {
    return translated(noSource);
  },

  /** People read there that what it leads to is not in the document. */
  saysNoSource(): boolean {
    const isLeft = this.isInText() && !this.isMarkedRemoved();
    return isLeft && [noBookmark, noSource].map(translated).includes(this.GetFieldValueText());
  },

  /** Whether what a reference leads to is in the document. */
  hasSource(instruction: FieldInstructionREF): boolean {
    const name = instruction.GetBookmarkName();
    return this.bookmarkOf(name) !== null || !!this.LogicDocument?.GetBookmarksManager?.()?.isInEquation(name);
  },

  /** Null for a code that is no reference at all, but one that nobody here understands. */
  private_CalculateREF(instruction: FieldInstructionREF): string | null {
    if (!this.isReference()) return null;
    const name = instruction.GetBookmarkName();
    const bookmark = this.bookmarkOf(name);
    if (!bookmark) return this.hasSource(instruction) ? null : this.textOfNoSource();
    const position = instruction.GetIsPosition() ? this.private_GetREFPosValue(bookmark) : '';
    if (instruction.HaveNumberFlag()) {
      const target = bookmark[0].GetParagraph();
      const own = this.BeginChar?.GetParagraph() ?? null;
      const context = instruction.GetNumberContext();
      const isPlain = instruction.isWithoutWords;
      const number = (target && numberInContext(target, context, own, instruction.GetDelimiter(), isPlain)) || '0';
      return instruction.inLetters(position ? `${number} ${position}` : number);
    }
    if (position) return instruction.inLetters(position);
    return valueAsAsked(this.textOfBookmark(bookmark), instruction, this.decimalSign(), this.language());
  },

  decimalSign(): string {
    return this.LogicDocument?.GetDecimalSymbol?.() ?? '.';
  },

  textOfBookmark(bookmark: Bookmark): string {
    return this.LogicDocument?.GetBookmarksManager?.().GetBookmarkText(bookmark) ?? '';
  },

  /** It tells how something is numbered: in a list, or among others of its kind. */
  isNumber(): boolean {
    const instruction = this.GetInstruction();
    if (instruction instanceof CFieldInstructionSTYLEREF) return instruction.isNumber() && !this.isRunningTitle();
    if (instruction instanceof CFieldInstructionNOTEREF) return true;
    return instruction instanceof FieldInstructionREF
      ? instruction.HaveNumberFlag() && this.isReference()
      : instruction instanceof CFieldInstructionSEQ;
  },

  /**
   * The numbers in the text that a reference repeats; none where that has gone, or for one that is a number itself; null for all
   * other fields.
   */
  numbersRepeated(): readonly CComplexField[] | null {
    if (this.isNumber()) return [];
    const instruction = this.GetInstruction();
    if (!(instruction instanceof FieldInstructionREF) || !instruction.repeatsText() || !this.isReference()) return null;
    // The marks of a caption stay in its line when people delete all of its text.
    if (!this.elementsIn(this.bookmarkOf(instruction.GetBookmarkName())).length) return [];
    const isNumber = (field: CComplexField): boolean => field.isNumber() || field.CheckType(types.fieldtype_FORMULA);
    const numbers = [...this.fieldsInBookmark(instruction.GetBookmarkName())].filter(isNumber);
    return numbers.length && !this.isWithinSource(instruction) ? numbers : null;
  },

  /** What it says of a number; null where nothing has that any more. */
  numberTold(): string | null {
    const instruction = this.GetInstruction();
    if (instruction instanceof FieldInstructionREF) {
      const target = this.bookmarkOf(instruction.GetBookmarkName())?.[0].GetParagraph();
      if (!target || (instruction.HaveNumberFlag() && !this.LogicDocument?.getListValues?.(target))) return null;
    }
    if (instruction instanceof CFieldInstructionSTYLEREF && !instruction.hasNumber()) return null;
    if (
      instruction instanceof CFieldInstructionNOTEREF &&
      !this.noteReferenceIn(this.bookmarkOf(instruction.GetBookmarkName()))
    )
      return null;
    return this.CalculateValue() || null;
  },

  /** Whether a bookmark stands above or below; nothing where it belongs to another text. */
  private_GetREFPosValue([start]: Bookmark): string {
    const mark = start.GetDocumentPositionFromObject();
    const own = this.BeginChar?.GetRun()?.GetDocumentPositionFromObject() ?? [];
    if (!mark.length || !own.length || mark[0]!.Class !== own[0]!.Class) return '';
    return translated(CompareDocumentPositions(mark, own) <= 0 ? 'above' : 'below');
  },

  /** The reference to a note that a bookmark holds. */
  noteReferenceIn(bookmark: Bookmark | null): CRunFootnoteReference | undefined {
    return this.elementsIn(bookmark).find((element) => element.IsReference()) as CRunFootnoteReference | undefined;
  },

  /** What the text shows for a note. */
  textOfNote(reference: CRunFootnoteReference): string {
    if (reference.IsCustomMarkFollows())
      return String.fromCodePoint(...reference.getOwnMark().map((letter) => letter.GetCodePoint()));
    if (this.hasNoteOfPage()) return reference.private_GetString();
    const { notes } = this.LogicDocument?.fieldSources ?? new FieldSources(this.LogicDocument);
    const known = notes.get(reference);
    return known ? reference.textOfNumber(known) : reference.private_GetString();
  },

  private_CalculateNOTEREF(instruction: CFieldInstructionNOTEREF): string {
    const bookmark = this.bookmarkOf(instruction.GetBookmarkName());
    const reference = this.noteReferenceIn(bookmark);
    if (!bookmark || !reference) return translated(noBookmark);
    const number = this.textOfNote(reference);
    return instruction.IsPosition() ? `${number} ${this.private_GetREFPosValue(bookmark)}` : number;
  },

  /** A given moment is told in universal time, the present one as the clock on the wall shows it. */
  private_CalculateTIME(time?: number): string {
    const instruction = this.GetInstruction();
    const format =
      instruction instanceof CFieldInstructionTIME || instruction instanceof CFieldInstructionDATE
        ? instruction.GetFormat()
        : null;
    const clock = time === undefined ? localTime(new Date()) : universalTime(new Date(time));
    return format ? instruction!.inLetters(dateText(format, clock, this.language())) : '';
  },

  /** That of the value. */
  language(): number | null | undefined {
    const run = this.SeparateChar?.GetRun();
    return run ? run.Get_CompiledPr(false).Lang.Val : englishUS;
  },
});
