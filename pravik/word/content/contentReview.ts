import {
  c_oKweRevisionsChangeType as kinds,
  reviewtype_Add,
  reviewtype_Common,
  reviewtype_Remove,
} from '../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { dropEmptied, filledPairs, pointsWithin } from '../annotations/emptiedMarks.ts';
import type { CBlockLevelSdt } from '../controls/CBlockLevelSdt.ts';
import type { CDocumentContentElementBase } from '../document/CDocumentContentElementBase.ts';
import type { BlockElement, LogicDocument } from '../document/documentServices.ts';
import { settleWithFields } from '../fields/fieldsAcross.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { RevisionSearch, RevisionsManager } from '../review/reviewServices.ts';
import type { SectPr } from '../sections/SectPr.ts';
import type { CDocumentContentBase } from './CDocumentContentBase.ts';
import { isSectionMarkOnly } from './flowLayout.ts';

type Sections = ReturnType<NonNullable<LogicDocument['GetSections']>>;

/** Whether no text is left in the section that ends with a paragraph, and the marks before it go with that one. */
function isSectionStruck(end: Paragraph): boolean {
  if (!end.IsEmpty()) return false;
  let before = end.Prev as BlockElement | null;
  while (before?.IsParagraph() && before.GetAllSectPrParagraphs().length === 0) {
    const paragraph = before as Paragraph;
    if (!paragraph.IsEmpty() || paragraph.GetReviewType() !== reviewtype_Remove) return false;
    before = paragraph.Prev as BlockElement | null;
  }
  return !before || before.GetAllSectPrParagraphs().length > 0;
}

/** Tracked changes in the elements, and those that part paragraphs or join them. */
export const contentReview = methodsOf<CDocumentContentBase>()({
  AcceptRevisionChanges(type?: number, isAll = false): void {
    this.settleRevisions(true, type, isAll);
  },

  RejectRevisionChanges(type?: number, isAll = false): void {
    this.settleRevisions(false, type, isAll);
  },

  settleRevisions(isAccepted: boolean, type: number | undefined, isAll: boolean): void {
    const isWhole = isAll || this.ApplyToAll;
    if (!isWhole && !this.Selection.Use) return;
    const elements = isWhole ? [...this.Content] : this.getSelectedElements();
    settleWithFields(elements, () => this.settleElements(elements, isAccepted, type, isAll));
  },

  settleElements(
    elements: readonly CDocumentContentElementBase[],
    isAccepted: boolean,
    type: number | undefined,
    isAll: boolean,
  ): void {
    const isWhole = isAll || this.ApplyToAll;
    const sections = this.LogicDocument?.GetSections?.();
    // Files may say nothing of what a section was before the one that was added.
    const changed = isAccepted || sections?.hasChanges() ? sections : undefined;
    const pairs = filledPairs(elements);
    const findGonePoints = pointsWithin(elements, isAccepted ? reviewtype_Remove : reviewtype_Add);
    // Asked first: the text that goes may take the selection of the mark along.
    const marked = elements.filter((one) => one.IsParagraph() && (isWhole || one.Selection_CheckParaEnd()));
    for (const element of elements)
      if (isAccepted) element.AcceptRevisionChanges(type, isWhole);
      else element.RejectRevisionChanges(type, isWhole);
    for (const control of elements.filter((one): one is CBlockLevelSdt => one.IsBlockLevelSdt())) {
      if (control.Content.Content.length > 0) continue;
      if (isAccepted && !control.CanBeDeleted()) control.private_ReplaceContentWithPlaceHolder(false, true);
      else this.dropSettled(control.Index);
    }
    if (isAll && type === undefined) (this as { SectPr?: SectPr }).SectPr?.settleChange(isAccepted);
    const newEnds = marked.filter(
      (one) =>
        isAccepted && one.GetAllSectPrParagraphs().length > 0 && (one as Paragraph).GetReviewType() === reviewtype_Add,
    );
    const count = this.Content.length;
    // Paragraphs that are joined take along what is left of those before.
    for (const pair of [...pairs, ...findGonePoints()]) dropEmptied(pair);
    for (const element of marked.reverse()) {
      this.settleMark(element as Paragraph, isAccepted, type, changed);
      // A mark whose removal was rejected may have been added before.
      if (type === undefined) this.settleMark(element as Paragraph, isAccepted, type, changed);
    }
    for (const pair of pairs) dropEmptied(pair);
    for (const end of newEnds) this.endSectionBefore(end);
    if (this.Content.length === count) return;
    this.RemoveSelection();
    this.CurPos.ContentPos = Math.max(0, Math.min(elements[0]!.Index, this.Content.length - 1));
  },

  /** A tracked change needed a paragraph of its own to end a section: once it is accepted, the text before it does that. */
  endSectionBefore(end: CDocumentContentElementBase): void {
    const before = this.Content[end.Index - 1];
    const isAlone = this.Content[end.Index] === end && before?.IsParagraph() && isSectionMarkOnly(end, before);
    const isSettled = isAlone && [end, before].every((one) => (one as Paragraph).GetReviewType() === reviewtype_Common);
    if (isSettled) this.ConcatParagraphs(before.Index);
  },

  settleMark(paragraph: Paragraph, isAccepted: boolean, type: number | undefined, sections?: Sections): void {
    const mark = paragraph.GetParaEndRun();
    const review = paragraph.GetReviewType();
    // Selected with text that was added or removed as well, the mark belongs to that.
    const own: readonly number[] =
      review === reviewtype_Add ? [kinds.ParaAdd, kinds.TextAdd] : [kinds.ParaRem, kinds.TextRem];
    const isMeant = type === undefined || type === kinds.MoveMark || own.includes(type);
    if (!mark || review === reviewtype_Common || !isMeant) return;
    if (isAccepted !== (review === reviewtype_Add)) {
      mark.SetReviewTypeWithInfo(reviewtype_Common);
      const section = paragraph.Get_SectionPr();
      if (section && !isAccepted) sections?.beforeRejecting(section);
      else if (section && isSectionStruck(paragraph)) sections?.beforeTextGoes(section);
      this.RemoveParagraphForReview(paragraph.Index);
      return;
    }
    const added = isAccepted ? null : mark.GetReviewInfo()!.GetPrevAdded();
    if (added) mark.SetReviewTypeWithInfo(reviewtype_Add, added.Copy());
    else mark.SetReviewTypeWithInfo(reviewtype_Common);
  },

  CollectSelectedReviewChanges(manager: RevisionsManager): void {
    for (const element of this.getTargetElements()) element.CollectSelectedReviewChanges(manager);
  },

  GetRevisionsChangeElement(search: RevisionSearch): void {
    const start = search.GetStartPos(this);
    if (search.IsFound() || start === null) return;
    const step = search.GetDirection() > 0 ? 1 : -1;
    for (let index = start; this.Content[index] && !search.IsFound(); index += step)
      this.Content[index]!.GetRevisionsChangeElement(search);
  },
});
