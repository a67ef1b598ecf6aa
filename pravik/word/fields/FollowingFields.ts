import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import {
  fieldtype_DOCPROPERTY,
  fieldtype_FORMULA,
  fieldtype_NOTEREF,
  fieldtype_SEQ,
} from '../../common/base/codes/fieldTypes.ts';
import {
  historydescription_Document_Cut,
  historydescription_Document_RejectAllRevisionChanges,
  historydescription_Document_RejectRevisionChange,
  historydescription_Document_RejectRevisionChangesBySelection,
} from '../../common/base/codes/historyDescriptions.ts';
import { para_Bookmark } from '../../common/base/codes/paraItems.ts';
import { reviewtype_Remove } from '../../common/base/codes/textFormatting.ts';
import { editor, g_oTableId } from '../../common/base/globals.ts';
import type { CChangesBase } from '../../common/history/changes/CChangesBase.ts';
import type { CDocument } from '../document/CDocument.ts';
import { areLocalChanges, findTypedParagraph } from '../document/localChanges.ts';
import { paragraphsOf } from '../document/permissions.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import { CChangesRunContentReviewInfo } from '../run/runChanges.ts';
import type { CTable } from '../table/CTable.ts';
import type { CTableRow } from '../table/CTableRow.ts';
import type { CTableCell } from '../table/cell/CTableCell.ts';
import type { CComplexField } from './CComplexField.ts';
import { isFieldKept } from './documentFields.ts';
import { codedIn } from './formulas/keepCellNames.ts';
import type { CFieldInstructionFORMULA } from './instructions/CFieldInstructionFORMULA.ts';
import { FieldInstructionREF } from './instructions/referenceInstructions.ts';
import { findTypedNumber, type Numbers, renumbered } from './typedNumbers.ts';

/** What a field would say if somebody brought it up to date now. */
interface Answer {
  /** Null for one that follows nothing. Where its source has gone, what it said before that. */
  readonly text: string | null;
  readonly isLost?: boolean;
  /**
   * What it has read: cells, tables, numbered lines, other fields, and what the document says about itself. The numbering stands
   * for the numbers of any list, the bookmarks for where marks and captions are, the document for any text.
   */
  readonly sources: ReadonlySet<object>;
}
type Places = Set<object>;

const rejections = [
  historydescription_Document_RejectAllRevisionChanges,
  historydescription_Document_RejectRevisionChange,
  historydescription_Document_RejectRevisionChangesBySelection,
] as readonly (number | undefined)[];

const followingCode = /^\s*(?:=|(?:SEQ|REF|NOTEREF|STYLEREF|DOCPROPERTY|TITLE|SUBJECT|AUTHOR|KEYWORDS|COMMENTS)\b)/i;

/** The number of a figure, a table or an equation. */
const isCaption = (source: object): boolean =>
  'InstructionCF' in source && (source as CComplexField).CheckType(fieldtype_SEQ);

/** Whether a field reads one of these places, or its own line is one. Either may be many. */
function reads(field: CComplexField, { sources }: Answer, places: ReadonlySet<object>): boolean {
  const [few, many] = places.size < sources.size ? [places, sources] : [sources, places];
  for (const one of few) if (many.has(one)) return true;
  return places.has(field.GetBeginChar()!.GetParagraph()!);
}

/** A table within a cell is a part of its text. */
function addCellsAround(changed: object, places: Places): void {
  if (!('GetDocumentPositionFromObject' in changed)) return;
  const around = (changed as Paragraph).GetDocumentPositionFromObject().map(({ Class }) => Class as object);
  for (const one of [...around, changed]) {
    const { Parent: owner } = one as { readonly Parent?: Partial<CTableCell> | null };
    if (owner?.IsCell?.()) places.add(owner);
  }
}

/** The table that has got other cells, or other places for them. */
function tableChangedBy(changed: object): CTable | null {
  if ('TableGrid' in changed) return changed as CTable;
  if ('CellsInfo' in changed) return (changed as CTableRow).Table;
  return 'IsCell' in changed ? (changed as CTableCell).GetTable() : null;
}

/** A caption that is struck out counts for nothing, and whatever is back tells the numbers of then. */
function isStrikingField(change: CChangesBase): boolean {
  if (!(change instanceof CChangesRunContentReviewInfo)) return false;
  const { Old, New } = change;
  const run = change.Class as ParaRun;
  return Old?.Type === reviewtype_Remove
    ? New?.Type !== reviewtype_Remove
    : New?.Type === reviewtype_Remove && run.elementsBesideText().some((element) => element.IsFieldChar());
}

/** What has come, or is struck out no more: fields in it know their codes by the next layout only. */
function comingWith(change: CChangesBase): readonly object[] {
  if (change instanceof CChangesRunContentReviewInfo) return [change.Class];
  const { Items } = change as { readonly Items?: readonly object[] };
  return (change.IsContentChange() && change.IsAdd() && Items) || [];
}

/** What has come, with its fields known from now on. */
function readComing(changes: readonly CChangesBase[]): Set<object> {
  const coming = new Set(changes.flatMap(comingWith));
  for (const paragraph of new Set([...coming].flatMap(paragraphsOf))) paragraph.readNewFields();
  return coming;
}

/** Lines that are joined may give a bookmark the number of another one, and captions count anew behind a heading. */
const movesNumbers = (change: CChangesBase): boolean =>
  (change as { readonly Items?: readonly { readonly Type?: number }[] }).Items?.some(
    (item) => item.Type === para_Bookmark || paragraphsOf(item).some((line) => line.GetOutlineLvl() !== undefined),
  ) === true;

const withoutDigits = (text: string): string => text.replace(/\d+/g, '0');
/** Notes have Roman numbers, letters and signs, too. */
const withoutNoteNumber = (text: string): string =>
  text.replace(/^(?:[ivxlcdm]+|([a-z])\1*|[^\p{L}\s]+)(?=\s|$)/iu, '0');
/** Whether a field says what it should, but for the numbers. */
function isAlike(field: CComplexField, shown: string): boolean {
  const alike = field.CheckType(fieldtype_NOTEREF) ? withoutNoteNumber : withoutDigits;
  return alike(field.numberTold() ?? '') === alike(shown);
}
/** Whether it tells a number of something that is not in the document. */
function leadsNowhere(field: CComplexField): boolean {
  const instruction = field.GetInstruction();
  if (!(instruction instanceof FieldInstructionREF) || !field.isReference() || field.isMarkedRemoved()) return false;
  return /\p{N}/u.test(field.GetFieldValueText()) && !field.hasSource(instruction);
}
const codeAndText = (field: CComplexField): string => `${field.InstructionLine}\n${field.GetFieldValueText()}`;

/**
 * Totals in tables, the numbers of captions, references to these and to clauses, and the document's properties in its text follow
 * what people change, in the same step.
 *
 * Of each such field we know what it would say if somebody brought it up to date, and what it reads for that. After a step, those
 * that read something that has changed are asked again. One whose text says what it would have said before was right, and gets
 * the new answer. So does one that says what was right before the tracked changes. All others stay as they are until people ask
 * for an update: another program has found them out in its own way, or somebody has typed over them.
 */
export class FollowingFields {
  private readonly answers = new Map<CComplexField, Answer>();
  /** Those that have come, or may say something else, since somebody asked last. */
  private readonly unasked = new Set<CComplexField>();
  private isGathered = false;
  /** Those whose source has gone, which people have not heard of yet. */
  private readonly untold = new Set<CComplexField>();
  /** People have heard that numbers they typed follow nothing. */
  private isTypedTold = false;
  /** The numbers that lists had before a line came which is still empty. */
  private meant?: Numbers | undefined;
  /** What was selected last, and may have gone elsewhere, where it was not right. */
  private taken: readonly string[] = [];

  constructor(private readonly document: CDocument) {}

  /** Layout has come to a field. */
  note(field: CComplexField): void {
    if (!this.answers.has(field) && followingCode.test(field.InstructionLine)) this.unasked.add(field);
  }

  isRight(field: CComplexField): boolean {
    return this.answers.get(field)?.text === field.GetFieldValueText();
  }

  /**
   * Whether a field tells what the text around it comes to, and follows that. Another version of the text, which nobody has asked
   * here, may have other numbers.
   */
  repeatsText(field: CComplexField): boolean {
    const isOwn = this.answers.has(field);
    if (!isOwn) for (const one of field.GetBeginChar()!.GetParagraph()!.GetAllFields()) this.unasked.delete(one);
    // What versions say of themselves, such as their number, is a difference.
    if (isFieldKept(field) || field.CheckType(fieldtype_DOCPROPERTY)) return false;
    if (isOwn) return this.isRight(field);
    const shown = field.GetFieldValueText();
    if (field.numbersRepeated()) return isAlike(field, shown);
    if (!field.CheckType(fieldtype_FORMULA)) return false;
    field.CalculateValue();
    return (field.GetInstruction() as CFieldInstructionFORMULA).isShownAs(shown);
  }

  /** What these say now takes the place of something right: they are asked with the next step, whatever that changes. */
  trust(fields: Iterable<CComplexField>): void {
    for (const field of fields) {
      const { isLost = false } = this.answers.get(field) ?? {};
      this.answers.set(field, { text: field.GetFieldValueText(), isLost, sources: new Set([this.document]) });
    }
  }

  /** Somebody has brought fields up to date: words in them may be new. */
  forget(): void {
    for (const field of this.answers.keys()) this.unasked.add(field);
  }

  /** Asks before something changes. What undo or others have changed has had its fields with it. */
  ask(changes: readonly CChangesBase[] = []): void {
    // People begin to write before the layout of a long document has come to its end.
    if (!this.isGathered && this.document.FullRecalc.Continue)
      for (const paragraph of this.document.getParagraphsOfAllTexts({ All: true })) paragraph.readNewFields();
    this.isGathered = true;
    if (changes.length) {
      for (const line of new Set(codedIn(changes))) line.readFields();
      const places = this.placesIn(changes);
      // What is struck out is asked once it comes back.
      const isConcerned = (field: CComplexField, answer: Answer): boolean =>
        !places.has(field) && reads(field, answer, places) && !field.isMarkedRemoved();
      for (let known = -1; places.size > known; ) {
        known = places.size;
        for (const [field, answer] of this.answers) if (isConcerned(field, answer)) places.add(field);
      }
      for (const field of this.answers.keys()) if (places.has(field)) this.unasked.add(field);
    }
    if (this.unasked.size)
      this.document.withFieldSources(() => {
        for (const field of this.unasked) this.askBefore(field);
      });
    this.unasked.clear();
    if (this.answers.size && this.document.IsSelectionUse())
      this.taken = this.writtenIn(this.document.getSelectedParagraphs().flatMap((line) => line.GetAllFields(true)));
  }

  /** Brings those up to date that read what has changed, or each other, where they may follow that. */
  follow(changes: readonly CChangesBase[], mayFollow: (field: CComplexField, wasRight: boolean) => boolean): void {
    const { document, answers } = this;
    // The first such fields may come with this very step.
    if (!answers.size) readComing(changes);
    if (!answers.size && !this.unasked.size) return;
    const before = document.listValues?.final;
    let places = this.placesIn(changes);
    document.withFieldSources(() => {
      this.takeNew();
      // Each round brings at least one to its end, unless they go round in circles.
      for (let left = answers.size; places.size && left > 0; left--) {
        const next: Places = new Set();
        for (const [field, former] of answers) {
          if (!reads(field, former, places) && !reads(field, former, next)) continue;
          if (field.isMarkedRemoved() || !field.isInText() || !document.holds(field.GetBeginChar()!.GetRun()!))
            continue;
          const shown = field.GetFieldValueText();
          const wasRight = former.text === shown;
          const { text, isLost } = this.askOne(field);
          if (isLost && wasRight && !former.isLost) this.untold.add(field);
          if (isLost || text === null || text === shown || !mayFollow(field, wasRight)) continue;
          // One that fills several paragraphs now will be in one.
          document.areListsNew &&= field.valueParts().length < 2;
          if (!field.sayAgain()) continue;
          next.add(field).add(document);
          addCellsAround(field.GetBeginChar()!.GetParagraph()!, next);
        }
        places = next;
      }
    });
    this.tellLost();
    if (before) this.tellTyped(before);
  }

  /** What fields may read of that which has changed. */
  private placesIn(changes: readonly CChangesBase[]): Places {
    const places: Places = new Set([this.document]);
    const { Core, CustomProperties } = this.document.information;
    for (const changed of new Set(changes.map(({ Class }) => Class as object))) {
      if (changed === Core || changed === CustomProperties) places.add(changed);
      const table = tableChangedBy(changed);
      if (table) places.add(table);
      addCellsAround(table ?? changed, places);
    }
    const before = this.document.listValues?.final;
    const isStriking = changes.some(isStrikingField);
    const typed = findTypedParagraph(changes);
    // Letters change no numbers, unless nobody has seen their paragraph before.
    if (typed && !isStriking && !this.document.hasChangedList(typed)) return places;
    const coming = readComing(changes);
    const { BookmarksManager: marks, Numbering: lists } = this.document;
    this.document.renewLists(changes);
    const lines = renumbered(before ?? new Map(), this.document.countedLists().final);
    for (const line of lines) places.add(line).add(lists);
    // In another list, a paragraph may be the third one again. What a new line looks like says nothing of others.
    const isOther = (change: CChangesBase): boolean =>
      movesNumbers(change) || (!change.IsContentChange() && 'IsParagraph' in change.Class && !coming.has(change.Class));
    if (
      !before ||
      isStriking ||
      changes.some(isOther) ||
      !areLocalChanges(changes.filter((change) => change.Class !== g_oTableId))
    )
      places.add(marks).add(lists);
    return places;
  }

  /**
   * What was pasted was right where it comes from, unless that is known to say something else, or more than digits would change:
   * that somebody has written.
   */
  private takeNew(): void {
    // Who moves a text about here knows of those in it.
    if ([...this.unasked].some((field) => leadsNowhere(field) && !this.taken.includes(codeAndText(field))))
      editor?.sendEvent('kwe_onError', c_oKweError.ID.NumberElsewhere, c_oKweError.Level.NoCritical);
    const numbers = [...this.unasked].filter((field) => field.numbersRepeated());
    if (!numbers.length) return;
    const written = new Set([...this.writtenIn(this.answers.keys()), ...this.taken]);
    for (const field of numbers) {
      const shown = field.GetFieldValueText();
      const isRight = !written.has(codeAndText(field)) && isAlike(field, shown);
      this.answers.set(field, { text: isRight ? shown : null, sources: new Set([this.document.BookmarksManager]) });
      this.unasked.delete(field);
    }
  }
  private writtenIn(fields: Iterable<CComplexField>): string[] {
    return [...fields].filter((field) => !this.isRight(field)).map(codeAndText);
  }

  /**
   * Other programs leave references alone while they track changes: what was right before these is to follow, too. One that leads
   * to something struck out keeps the number of that moment, whatever has changed before or since.
   */
  private askBefore(field: CComplexField): void {
    const answer = this.askOne(field);
    const shown = field.GetFieldValueText();
    if (answer.text === shown || !field.numbersRepeated()) return;
    const wasRight = (): boolean => (answer.isLost ? isAlike(field, shown) : field.numberTold() === shown);
    if (this.document.withFormerLists(wasRight)) this.answers.set(field, { text: shown, sources: answer.sources });
  }

  private askOne(field: CComplexField): Answer {
    const answer = this.findAnswer(field);
    this.answers.set(field, answer);
    return answer;
  }

  private findAnswer(field: CComplexField): Answer {
    if (field.CheckType(fieldtype_FORMULA)) return this.askFormula(field);
    if (!field.CheckType(fieldtype_DOCPROPERTY)) return this.askNumber(field);
    const { Core, CustomProperties } = this.document.information;
    // One that is emptied leaves its last value in the text, which follows the next one.
    const text = field.CalculateValue() || (this.answers.get(field)?.text ?? '');
    return { text, sources: new Set([Core, CustomProperties]) };
  }

  private askFormula(field: CComplexField): Answer {
    const result = field.CalculateValue() ?? null;
    const shown = field.GetFieldValueText();
    const instruction = field.GetInstruction() as CFieldInstructionFORMULA;
    const { cells, hasNames } = instruction.sources;
    const sources = new Set<object>(cells);
    if (hasNames) sources.add(this.document);
    const owner = field.GetBeginChar()?.GetParagraph()?.Parent;
    const cell = owner?.IsTableCellContent() ? (owner.GetParent?.() as CTableCell) : null;
    // Its code may be another one, or count other cells.
    if (cell) sources.add(cell).add(cell.GetTable()!);
    // One that counts itself would grow each time.
    if (cell && cells.has(cell)) return { text: null, sources };
    return { text: instruction.isShownAs(shown) ? shown : result, sources };
  }

  private askNumber(field: CComplexField): Answer {
    const { BookmarksManager: marks, Numbering: lists } = this.document;
    const numbers = field.numbersRepeated();
    const { text: former = null, sources: known = [] } = this.answers.get(field) ?? {};
    const captions = field.isNumber() ? [] : [...known].filter(isCaption);
    // Words wait for an update. A number that somebody has typed over is gone, whatever words are in its place.
    if (!numbers || (captions.length && !numbers.some(isCaption)))
      return { text: former, isLost: former !== null, sources: new Set([marks, ...captions]) };
    const instruction = field.GetInstruction();
    const target = instruction instanceof FieldInstructionREF ? field.bookmarkOf(instruction.GetBookmarkName()) : null;
    const sources = new Set([marks, ...numbers, target?.[0].GetParagraph() ?? lists]);
    const text = field.numberTold();
    return text === null ? { text: former, isLost: true, sources } : { text, sources };
  }

  /** Whoever rejects changes has the numbers back that were meant, as has who gives a new line another level. */
  private tellTyped(before: Numbers): void {
    const { document, meant = before } = this;
    const now = document.countedLists().final;
    this.meant = document.GetCurrentParagraph()?.IsEmpty() ? meant : undefined;
    if (this.isTypedTold || this.meant || now === meant || rejections.includes(document.Action.Description)) return;
    const typed = findTypedNumber(meant, now);
    if (!typed) return;
    this.isTypedTold = true;
    editor?.sendEvent('kwe_onError', c_oKweError.ID.TypedNumberOld, c_oKweError.Level.NoCritical, typed);
  }

  /** Whoever cuts something out may paste it with the next step. */
  private tellLost(): void {
    if (!this.untold.size || this.document.Action.Description === historydescription_Document_Cut) return;
    const isLost = [...this.untold].some((field) => this.answers.get(field)?.isLost);
    this.untold.clear();
    if (isLost) editor?.sendEvent('kwe_onError', c_oKweError.ID.NumberGone, c_oKweError.Level.NoCritical);
  }
}
