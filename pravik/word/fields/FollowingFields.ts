import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { fieldtype_FORMULA } from '../../common/base/codes/fieldTypes.ts';
import { historydescription_Document_Cut } from '../../common/base/codes/historyDescriptions.ts';
import { para_Bookmark } from '../../common/base/codes/paraItems.ts';
import { reviewtype_Remove } from '../../common/base/codes/textFormatting.ts';
import { editor, g_oTableId } from '../../common/base/globals.ts';
import type { CChangesBase } from '../../common/history/changes/CChangesBase.ts';
import type { CDocument } from '../document/CDocument.ts';
import { areLocalChanges, findTypedParagraph } from '../document/localChanges.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { CChangesRunContentReviewInfo } from '../run/runChanges.ts';
import type { CTable } from '../table/CTable.ts';
import type { CTableRow } from '../table/CTableRow.ts';
import type { CTableCell } from '../table/cell/CTableCell.ts';
import type { CComplexField } from './CComplexField.ts';
import { FieldSources } from './FieldSources.ts';
import type { CFieldInstructionFORMULA } from './instructions/CFieldInstructionFORMULA.ts';

/** What fields read: cells with their texts, tables with their cells, other fields, and the lists that number paragraphs. */
type Places = Set<object>;

interface KnownField {
  /** What it says, if that is right: then it follows what it reads. */
  readonly value: string | null;
  readonly sources: ReadonlySet<object>;
  /** It finds numbers by the names of texts, which may stand anywhere. */
  readonly hasNames?: boolean;
  /** The cell and the table of a formula: with them, it may count something else. */
  readonly holders: readonly object[];
  /** What it tells the number of has gone, or has none. */
  readonly isLost?: boolean;
}

const followingCode = /^\s*(?:=|(?:SEQ|REF|STYLEREF)\b)/i;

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

/** Lines that are joined may give a bookmark the number of another one. */
const movesMarks = (change: CChangesBase): boolean =>
  (change as { readonly Items?: readonly { readonly Type?: number }[] }).Items?.some(
    ({ Type }) => Type === para_Bookmark,
  ) === true;

/** What was struck out, and isn't any more, tells the numbers of then. */
const bringsBack = (change: CChangesBase): boolean =>
  change instanceof CChangesRunContentReviewInfo &&
  change.Old?.Type === reviewtype_Remove &&
  change.New?.Type !== reviewtype_Remove;

const withoutDigits = (text: string): string => text.replace(/\d+/g, '0');

/** Whether a field reads one of these. */
function reads({ sources, hasNames }: KnownField, places: Places): boolean {
  if (hasNames) return true;
  for (const place of places) if (sources.has(place)) return true;
  return false;
}

/** Whether people may have changed what a formula says, or which cells it counts. */
const isWithin = ({ holders }: KnownField, places: ReadonlySet<object>): boolean =>
  holders.some((one) => places.has(one));

function readFormula(field: CComplexField): KnownField {
  const result = field.CalculateValue();
  const shown = field.GetFieldValueText();
  const instruction = field.GetInstruction() as CFieldInstructionFORMULA;
  const owner = field.GetBeginChar()?.GetParagraph()?.Parent;
  const cell = owner?.IsTableCellContent() ? (owner.GetParent?.() as CTableCell) : null;
  const { cells: sources, hasNames } = instruction.sources;
  const isRight = result !== undefined && instruction.isShownAs(shown);
  return { value: isRight ? shown : null, sources, hasNames, holders: cell ? [cell, cell.GetTable()!] : [] };
}

/**
 * Fields that follow what people change, if they were right before: formulas, and what tells the number of a paragraph or of a
 * caption. What another program has found out in its own way, or somebody has typed over, stays until people ask for it.
 */
export class FollowingFields {
  /** Nothing is known of those that nobody has looked at since they came, or since others have changed them. */
  private readonly fields = new Map<CComplexField, KnownField | null>();
  private isGathered = false;
  /** What fields said when that was right: if their number goes, they follow the next one. */
  private readonly lastRight = new WeakMap<CComplexField, string>();
  /** Those whose number has gone, which people have not heard of yet. */
  private readonly untold = new Set<CComplexField>();
  /** The numbers of list paragraphs as they were last, where fields tell numbers. */
  private lists: ReadonlyMap<Paragraph, number[]> | null = null;

  constructor(private readonly document: CDocument) {}

  /** Layout has come to a field. */
  note(field: CComplexField): void {
    if (followingCode.test(field.InstructionLine) && !this.fields.has(field)) this.fields.set(field, null);
  }

  get isEmpty(): boolean {
    return this.fields.size === 0;
  }

  /** Looks at some of them again. */
  readAgain(fields: readonly CComplexField[]): void {
    const own = fields.filter((field) => this.fields.has(field));
    if (!own.length) return;
    for (const field of own) this.fields.set(field, null);
    this.document.forgetLists(null);
    this.readNew();
    // All numbers may be others after this.
    this.lists &&= new Map();
  }

  /** Whether a field was right when somebody looked last. */
  wasUpToDate(field: CComplexField): boolean {
    return typeof this.fields.get(field)?.value === 'string';
  }

  /** Looks which ones are right. Once something has changed, nobody can tell any more. */
  readNew(): void {
    // People begin to write before the layout of a long document has come to its end.
    if (!this.isGathered && this.document.FullRecalc.Continue) this.gather();
    this.isGathered = true;
    this.withSources(() => {
      for (const [field, known] of this.fields) if (!known) this.read(field);
    });
  }

  /** Finds those to which layout has not come yet. */
  private gather(): void {
    for (const paragraph of this.document.getParagraphsOfAllTexts({ All: true })) paragraph.readNewFields();
  }

  /** What was pasted was right where it comes from, unless more than digits would change: that somebody has written. */
  private takeNew(): void {
    this.gather();
    for (const [field, known] of this.fields) {
      if (known || !field.numbersRepeated()) continue;
      const shown = field.GetFieldValueText();
      const isRight = withoutDigits(field.numberTold() ?? '') === withoutDigits(shown);
      this.fields.set(field, {
        value: isRight ? shown : null,
        sources: new Set([this.document.Numbering]),
        holders: [],
      });
    }
  }

  private withSources(run: () => void): void {
    this.document.fieldSources = new FieldSources(this.document);
    try {
      run();
    } finally {
      this.document.fieldSources = null;
    }
  }

  private placesOf(changes: readonly CChangesBase[]): Places {
    const places: Places = new Set();
    for (const changed of new Set(changes.map(({ Class }) => Class as object))) {
      const table = tableChangedBy(changed);
      if (table) places.add(table);
      addCellsAround(table ?? changed, places);
    }
    if (this.mayNumberAnew(changes)) places.add(this.document.Numbering);
    return places;
  }

  /** Whether paragraphs or captions may have got other numbers. Letters change none, and many a new line doesn't, either. */
  private mayNumberAnew(changes: readonly CChangesBase[]): boolean {
    const before = this.lists;
    const isBack = changes.some(bringsBack);
    if (!before || !changes.length || (!isBack && findTypedParagraph(changes))) return false;
    this.document.forgetLists(changes);
    this.lists = this.document.countedLists().final;
    return (
      isBack ||
      before.size !== this.lists.size ||
      [...this.lists].some(([paragraph, numbers]) => before.get(paragraph)?.join() !== numbers.join()) ||
      // In another list, a paragraph may be the third one again.
      changes.some((change) => !change.IsContentChange() && before.has(change.Class as Paragraph)) ||
      changes.some(movesMarks) ||
      !areLocalChanges(changes.filter((change) => change.Class !== g_oTableId))
    );
  }

  private read(field: CComplexField): KnownField | null {
    if (!field.isInText()) {
      this.fields.delete(field);
      return null;
    }
    const known = field.CheckType(fieldtype_FORMULA) ? readFormula(field) : this.readNumber(field);
    this.fields.set(field, known);
    return known;
  }

  private readNumber(field: CComplexField): KnownField {
    const numbers = field.numbersRepeated();
    const shown = field.GetFieldValueText();
    // Words wait for an update.
    if (!numbers) return { value: shown, sources: new Set(), holders: [] };
    this.lists ??= this.document.countedLists().final;
    const number = field.numberTold();
    const sources = new Set<object>([this.document.Numbering, ...numbers]);
    const isLost = number === null;
    const right = isLost ? this.lastRight.get(field) : number;
    return { value: right === shown ? shown : null, sources, holders: [], isLost };
  }

  /** Undo, or somebody else, has changed fields along with what they read. */
  forget(changes: readonly CChangesBase[]): void {
    if (this.isEmpty) return;
    const places = this.placesOf(changes);
    for (const [field, known] of this.fields)
      if (known && !field.isMarkedRemoved() && (isWithin(known, places) || reads(known, places)))
        this.fields.set(field, null);
  }

  /**
   * Updates fields that read what was changed, or each other, where they may follow that.
   * @param isAnew some say numbers that may be wrong, though these are the same as before
   */
  follow(
    changes: readonly CChangesBase[],
    mayFollow: (field: CComplexField, wasUpToDate: boolean) => boolean,
    isAnew = false,
  ): void {
    if (this.isEmpty) return;
    const changed = this.placesOf(changes);
    if (isAnew) changed.add(this.document.Numbering);
    this.withSources(() => {
      if (changed.has(this.document.Numbering)) this.takeNew();
      let places = changed;
      // Each round brings at least one to its end, unless they go round in circles.
      for (let left = this.fields.size; places.size && left > 0; left--) {
        const next: Places = new Set();
        for (const [field, known] of this.fields) {
          // What is struck out is asked once it comes back.
          if (!known || field.isMarkedRemoved()) continue;
          const isOwn = places === changed && isWithin(known, places);
          if (!isOwn && !reads(known, places) && !reads(known, next)) continue;
          const shown = field.GetFieldValueText();
          const wasUpToDate = known.value === shown;
          if (wasUpToDate) this.lastRight.set(field, shown);
          const now = this.read(field);
          if (!now || !this.document.holds(field.GetBeginChar()!.GetRun()!)) continue;
          if (now.isLost && wasUpToDate && !known.isLost) this.untold.add(field);
          // One that counts itself would grow each time.
          if (now.isLost || now.value !== null || isWithin(now, now.sources)) continue;
          if (!mayFollow(field, wasUpToDate) || !field.sayAgain()) continue;
          this.fields.set(field, { ...now, value: field.GetFieldValueText() });
          next.add(field);
          addCellsAround(field.GetBeginChar()!.GetParagraph()!, next);
        }
        places = next;
      }
    });
    this.tellLost();
  }

  /** Whoever cuts something out may paste it with the next step. */
  private tellLost(): void {
    if (!this.untold.size || this.document.Action.Description === historydescription_Document_Cut) return;
    const isLost = [...this.untold].some((field) => this.fields.get(field)?.isLost);
    this.untold.clear();
    if (isLost) editor?.sendEvent('kwe_onError', c_oKweError.ID.NumberGone, c_oKweError.Level.NoCritical);
  }
}
