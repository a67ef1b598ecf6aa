/*
 * Collects what the cursor or selection touches while a walk goes down through the document, and
 * answers questions about it afterwards. Setters for a single thing overwrite, so the last call
 * wins, while controls, move marks, note references and kinds of tracked change pile up. Most
 * answers are worked out from these records only when asked, so they hold only once the walk is
 * over. The two options are set at the start and change what counts and whether the fields of
 * earlier paragraphs stay.
 */
import {
  fieldtype_HYPERLINK,
  fieldtype_NOTEREF,
  fieldtype_REF,
  fieldtype_TOC,
} from '../../common/base/codes/fieldTypes.ts';
import { reviewtype_Add, reviewtype_Common, reviewtype_Remove } from '../../common/base/codes/textFormatting.ts';
import type { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import type { ContentControl } from '../controls/ContentControl.ts';
import type { CComplexField } from '../fields/CComplexField.ts';
import type { FieldInstructionBase } from '../fields/instructions/FieldInstructionBase.ts';
import type { ParaHyperlink } from '../fields/ParaHyperlink.ts';
import type { CParagraphContentBase } from '../paragraph/items/CParagraphContentBase.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CTableCell } from '../table/cell/CTableCell.ts';

export interface SelectedElementsOptions {
  /** The selection counts as a whole, not only when it lies in one element. */
  CheckAllSelection?: boolean;
  /** The fields of every paragraph, not only those of the last one. */
  AddAllComplexFields?: boolean;
}

/** Both kinds of fields that lead somewhere: the first always, the others when they say so. */
const isLink = (instruction: FieldInstructionBase | null): boolean => {
  // A field without an instruction gives undefined here, which equals none of the types below, so
  // it is no link.
  const type = instruction?.GetType();
  const isReference = type === fieldtype_REF || type === fieldtype_NOTEREF;
  // A hyperlink field counts at once. A reference counts only if its instruction has GetHyperlink
  // and that returns exactly true; an instruction without the method gives undefined and is no
  // link.
  return (
    type === fieldtype_HYPERLINK ||
    (isReference && (instruction as { GetHyperlink?(): boolean }).GetHyperlink?.() === true)
  );
};

/** What the cursor or the selection is in. Made for one question, filled on the way down to the text, read and dropped. */
export class CSelectedElementsInfo {
  readonly m_bCheckAllSelection: boolean;
  readonly m_bAddAllComplexFields: boolean;
  m_bTable = false;
  m_bMixedSelection = false;
  m_pParagraph: Paragraph | null = null;
  m_oMath: CParagraphContentBase | null = null;
  m_oHyperlink: ParaHyperlink | null = null;
  m_oCell: CTableCell | null = null;
  m_oBlockLevelSdt: ContentControl | null = null;
  m_oInlineLevelSdt: ContentControl | null = null;
  /**
   * Block and inline controls share this list in the order in which they were set. It keeps the
   * outer ones, too, which the two single fields above lose as soon as a later control is set; the
   * checks for locks go through this list.
   */
  m_arrSdts: ContentControl[] = [];
  /**
   * A new array is put here with each call of SetComplexFields, so a list that was read earlier
   * does not grow.
   */
  m_arrComplexFields: CComplexField[] = [];
  m_oPageNum: CRunElementBase | null = null;
  m_oPagesCount: CRunElementBase | null = null;
  m_arrMoveMarks: CRunElementBase[] = [];
  m_arrFootEndNoteRefs: CRunElementBase[] = [];
  /**
   * A set, because a selection can hold added, removed and unchanged text at the same time: each
   * kind is noted once, and several of the questions below may be answered with yes together.
   */
  private readonly reviewTypes = new Set<number>();

  constructor(options: SelectedElementsOptions = {}) {
    // Only a true switches an option on; an option that is left out counts as false.
    this.m_bCheckAllSelection = options.CheckAllSelection === true;
    this.m_bAddAllComplexFields = options.AddAllComplexFields === true;
  }

  IsCheckAllSelection(): boolean {
    return this.m_bCheckAllSelection;
  }
  SetMixedSelection(): void {
    this.m_bMixedSelection = true;
  }
  IsMixedSelection(): boolean {
    return this.m_bMixedSelection;
  }

  // What the way leads through

  SetTable(): void {
    this.m_bTable = true;
  }
  IsInTable(): boolean {
    return this.m_bTable;
  }
  SetSingleCell(cell: CTableCell): void {
    this.m_oCell = cell;
  }
  GetSingleCell(): CTableCell | null {
    return this.m_oCell;
  }
  SetParagraph(paragraph: Paragraph): void {
    this.m_pParagraph = paragraph;
  }
  GetParagraph(): Paragraph | null {
    return this.m_pParagraph;
  }
  SetMath(equation: CParagraphContentBase): void {
    this.m_oMath = equation;
  }
  GetMath(): CParagraphContentBase | null {
    return this.m_oMath;
  }
  SetHyperlink(link: ParaHyperlink): void {
    this.m_oHyperlink = link;
  }
  SetPageNum(element: CRunElementBase): void {
    this.m_oPageNum = element;
  }
  GetPageNum(): CRunElementBase | null {
    return this.m_oPageNum;
  }
  SetPagesCount(element: CRunElementBase): void {
    this.m_oPagesCount = element;
  }
  GetPagesCount(): CRunElementBase | null {
    return this.m_oPagesCount;
  }

  // Fields and links

  SetComplexFields(fields: readonly CComplexField[]): void {
    // Paragraph one has the fields A and B, paragraph two B and C: with the option A, B, C remain,
    // without it only B and C.
    const known = this.m_bAddAllComplexFields ? this.m_arrComplexFields : [];
    // The set drops duplicates and keeps the place of the first one, so the order of nesting in
    // which the fields come is kept for GetTableOfContents and GetHyperlink.
    this.m_arrComplexFields = [...new Set([...known, ...fields])];
  }
  GetComplexFields(): readonly CComplexField[] {
    return this.m_arrComplexFields;
  }

  /**
   * Tables of contents and tables of figures have the same field type, and only the instruction
   * tells them apart. Its method may be called only after CheckType has said that it is such a
   * field; a field without an instruction is left out of both lists.
   */
  private tablesOf(isContents: boolean): CComplexField[] {
    return this.m_arrComplexFields.filter((field) => {
      const instruction = field.CheckType(fieldtype_TOC) ? field.GetInstruction() : null;
      return (
        instruction && (instruction as unknown as { IsTableOfContents(): boolean }).IsTableOfContents() === isContents
      );
    });
  }
  GetAllTablesOfFigures(): CComplexField[] {
    return this.tablesOf(false);
  }
  /** The innermost one, or the control that stands for one. */
  GetTableOfContents(): CComplexField | ContentControl | null {
    const control = this.m_oBlockLevelSdt;
    // A field goes before a control. Without such a field `at(-1)` gives undefined, and the block
    // control set last is asked; without that, too, the result is null.
    return this.tablesOf(true).at(-1) ?? (control?.IsBuiltInTableOfContents() ? control : null);
  }

  /** A link in the text, or the instruction of a field that is one. */
  GetHyperlink(): ParaHyperlink | FieldInstructionBase | null {
    // A link set by SetHyperlink wins over any field. Otherwise the first field in the list that
    // is a link decides, and null instructions pass through `map` because isLink turns them down.
    if (this.m_oHyperlink) return this.m_oHyperlink;
    return this.m_arrComplexFields.map((field) => field.GetInstruction()).find(isLink) ?? null;
  }

  // Content controls

  SetBlockLevelSdt(control: ContentControl): void {
    this.m_oBlockLevelSdt = control;
    this.m_arrSdts.push(control);
  }
  GetBlockLevelSdt(): ContentControl | null {
    return this.m_oBlockLevelSdt;
  }
  SetInlineLevelSdt(control: ContentControl): void {
    this.m_oInlineLevelSdt = control;
    this.m_arrSdts.push(control);
  }
  GetInlineLevelSdt(): ContentControl | null {
    return this.m_oInlineLevelSdt;
  }
  /**
   * Null stands both for no inline control and for one of another kind. Only the inline control
   * set last is asked, not those around it.
   */
  GetCheckBox(): ContentControl | null {
    return this.m_oInlineLevelSdt?.IsCheckBox() ? this.m_oInlineLevelSdt : null;
  }
  GetForm(): ContentControl | null {
    return this.m_oInlineLevelSdt?.IsForm() ? this.m_oInlineLevelSdt : null;
  }

  /** Only locks count here: what kind a control is of keeps nobody from changing it as a whole. */
  private allControls(isBlock: boolean, check: (control: ContentControl) => boolean): boolean {
    // With no control of the asked level the answer is true, as nothing stands in the way. The
    // first control that refuses ends the search.
    return this.m_arrSdts.every((control) => {
      // A control of the other level counts as passed, so a locked inline control does not change
      // the answer for block ones.
      if (control.IsBlockLevel() !== isBlock) return true;
      // The switch is kept in the control itself, which outlives this object, so it has to be
      // turned off again after the check; otherwise later questions to the same control would pass
      // over its special lock as well.
      control.SkipSpecialContentControlLock(true);
      const isAllowed = check(control);
      control.SkipSpecialContentControlLock(false);
      return isAllowed;
    });
  }
  CanEditBlockSdts(): boolean {
    return this.allControls(true, (control) => control.CanBeEdited());
  }
  CanEditInlineSdts(): boolean {
    return this.allControls(false, (control) => control.CanBeEdited());
  }
  CanDeleteBlockSdts(): boolean {
    return this.allControls(true, (control) => control.CanBeDeleted());
  }
  CanDeleteInlineSdts(): boolean {
    return this.allControls(false, (control) => control.CanBeDeleted());
  }

  // Tracked changes

  RegisterReviewType(type: number): void {
    this.reviewTypes.add(type);
  }
  HaveAddedInReview(): boolean {
    return this.reviewTypes.has(reviewtype_Add);
  }
  HaveRemovedInReview(): boolean {
    return this.reviewTypes.has(reviewtype_Remove);
  }
  HaveNotReviewedContent(): boolean {
    return this.reviewTypes.has(reviewtype_Common);
  }
  RegisterTrackMoveMark(mark: CRunElementBase): void {
    this.m_arrMoveMarks.push(mark);
  }
  GetTrackMoveMarks(): readonly CRunElementBase[] {
    return this.m_arrMoveMarks;
  }
  RegisterFootEndNoteRef(reference: CRunElementBase): void {
    this.m_arrFootEndNoteRefs.push(reference);
  }
}
