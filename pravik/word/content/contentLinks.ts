/*
 * Answers questions and carries out commands about links, comments, content controls, forms,
 * headings and note references in a content. Link commands first settle on a single paragraph and
 * do nothing if there is none or more than one. The searches walk the paragraphs in order, or
 * reversed to go backwards, and stop at the first that succeeds. Collecting methods fill a list or
 * set that the caller may pass in, so nested contents add to the same one.
 */
import { methodsOf } from '../../common/base/methods.ts';
import type { CBlockLevelSdt } from '../controls/CBlockLevelSdt.ts';
import type { ContentControl } from '../controls/ContentControl.ts';
import { controlsOf } from '../controls/ControlAround.ts';
import type { HyperlinkSettings } from '../fields/hyperlinkSettings.ts';
import type { ParaHyperlink } from '../fields/ParaHyperlink.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CommentSet } from '../paragraph/paragraphAnnotations.ts';
import type { OutlineEntry, OutlineOptions } from '../paragraph/paragraphFields.ts';
import type { CTable } from '../table/CTable.ts';
import type { CDocumentContentBase } from './CDocumentContentBase.ts';

/**
 * Makes texts comparable whatever their breaks and runs of spaces: "two \n words" becomes "two
 * words".
 */
const onOneLine = (text: string): string => text.replaceAll(/\s+/g, ' ').trim();

/** Links, comments, headings and notes: what belongs to the text of one paragraph or goes from one to the next. */
export const contentLinks = methodsOf<CDocumentContentBase>()({
  /** The paragraph with the cursor, or with all of the selection. */
  getSingleParagraph(): Paragraph | null {
    // Selected labels are no place in a text, so the methods for links find no paragraph then.
    if (this.IsNumberingSelection()) return null;
    const paragraphs: Paragraph[] = [];
    this.GetCurrentParagraph(false, paragraphs);
    return paragraphs.length === 1 ? paragraphs[0]! : null;
  },

  // Links

  CanAddHyperlink(isCheckingInside = false): boolean {
    return this.getSingleParagraph()?.CanAddHyperlink(isCheckingInside) ?? false;
  },

  IsCursorInHyperlink(isCheckingEnd = false): ParaHyperlink | null {
    return this.getSingleParagraph()?.IsCursorInHyperlink(isCheckingEnd) ?? null;
  },

  AddHyperlink(settings: HyperlinkSettings): ParaHyperlink | null {
    const paragraph = this.getSingleParagraph();
    const text = settings.get_Text();
    if (!paragraph) return null;
    // A selection that holds nothing is dropped first, so that the link is added at a plain cursor
    // and nothing is replaced.
    if (paragraph.IsSelectionEmpty()) this.RemoveSelection();
    paragraph.leaveSpacesBehindWords();
    // Without a new text, or with nothing selected, there is nothing to replace and the paragraph
    // does all the work.
    if (!text || !paragraph.Selection.Use) return paragraph.AddHyperlink(settings);
    const selected = paragraph.GetSelectedText(true, { Numbering: false });
    // If the text differs from the selected one only in white space, the selection is kept and
    // becomes the link, with the looks of its parts.
    if (selected === null || onOneLine(selected) === onOneLine(text)) return paragraph.AddHyperlink(settings);
    // Another text takes the place of the selected one, and its look.
    const look = paragraph.getSelectedParts()[0]?.run.Pr.Copy();
    // The look is copied before this step, because the first selected part is gone from the
    // selection afterwards.
    this.Remove(1, true, false, true);
    return paragraph.AddHyperlink(settings, look);
  },

  ModifyHyperlink(settings: HyperlinkSettings): void {
    this.getSingleParagraph()?.ModifyHyperlink(settings);
  },

  RemoveHyperlink(): void {
    this.getSingleParagraph()?.RemoveHyperlink();
  },

  // Comments

  CanAddComment(): boolean {
    // When the whole content is meant, more than one element is enough. With a single element the
    // checks below decide.
    if (this.ApplyToAll ? this.Content.length > 1 : this.isInDrawing()) return true;
    if (this.IsNumberingSelection()) return false;
    const paragraphs: Paragraph[] = [];
    this.GetCurrentParagraph(false, paragraphs);
    // A selection over several paragraphs can take a comment without asking them; a single one is
    // asked, and none at all gives false.
    return paragraphs.length > 1 || paragraphs[0]?.CanAddComment() === true;
  },

  GetCurrentComments(into: CommentSet = {}): CommentSet {
    const paragraphs: Paragraph[] = [];
    this.GetCurrentParagraph(false, paragraphs);
    for (const paragraph of paragraphs) paragraph.GetCurrentComments(into);
    return into;
  },

  // Content controls

  GetAllContentControls(into: ContentControl[] = []): ContentControl[] {
    // Controls around the previous element. A control that spans neighbouring elements is met at
    // each of them but must be listed once: if it is around elements 1 and 2, it is added at 1 and
    // passed over at 2.
    let before: readonly ContentControl[] = [];
    for (const element of this.Content) {
      const around = controlsOf(element);
      for (const control of around) if (!before.includes(control)) into.push(control);
      before = around;
      if (element.IsParagraph()) (element as Paragraph).GetAllContentControls(into);
      else if (element.IsBlockLevelSdt()) {
        // A control comes before those inside it, so the list goes from outer to inner in the
        // order of the text.
        into.push(element as CBlockLevelSdt);
        (element as CBlockLevelSdt).Content.GetAllContentControls(into);
      } else (element as CTable).addControlsTo(into);
    }
    return into;
  },

  /** The cursor stands in a form, not beside it. */
  IsCursorInSpecialForm(): boolean {
    return (
      this.GetCurrentParagraph(true)
        ?.itemsAroundSelection()
        .some((item) => item.IsForm()) === true
    );
  },

  /** Only locks count: the kind of a control keeps nobody from changing it as a whole. */
  CanEditAllContentControls(): boolean {
    return this.GetAllContentControls().every((control) => {
      // The special lock is left out of account for this one question and counts again right after
      // it. A content without controls gives true.
      control.SkipSpecialContentControlLock(true);
      const isAllowed = control.CanBeEdited();
      control.SkipSpecialContentControlLock(false);
      return isAllowed;
    });
  },

  /** The next form to fill, from the cursor on if asked and then from the other end up to it. */
  FindNextFillingForm(isNext: boolean, isFromCurrent = false, isOnward = true): object | null {
    const paragraphs = this.GetAllParagraphs({ All: true, Shapes: false });
    if (!isNext) paragraphs.reverse();
    // Stays -1 if the search is not from the cursor or its paragraph is not in the list. Then all
    // paragraphs are searched and none is treated as the current one.
    const current = isFromCurrent ? paragraphs.indexOf(this.GetCurrentParagraph(true)!) : -1;
    // For paragraphs A, B, C, D with the cursor in C, a backward search has D, C, B, A and current
    // 1. Onward it takes C, B, A; otherwise D, C, the part from the far end up to the cursor. The
    // cursor's paragraph is in both parts, as it may have forms on either side.
    const searched = current < 0 ? paragraphs : isOnward ? paragraphs.slice(current) : paragraphs.slice(0, current + 1);
    for (const paragraph of searched) {
      const form = paragraph.FindNextFillingForm(isNext, paragraph === paragraphs[current], isOnward);
      if (form) return form;
    }
    return null;
  },

  // Headings and notes

  GetOutlineParagraphs(into: OutlineEntry[], options?: OutlineOptions | null): void {
    for (const element of this.Content) {
      // Leaves out tables that stand directly in this content; the options go on to each paragraph
      // as well.
      if (element.IsTable() && options?.SkipTables) continue;
      for (const paragraph of element.GetAllParagraphs({ All: true, Shapes: false }))
        paragraph.GetOutlineParagraphs(into, options);
    }
  },

  /** Takes the cursor to the next or previous reference to a note. */
  GotoFootnoteRef(isNext: boolean, isFromCurrent: boolean, isFootnotes: boolean, isEndnotes: boolean): boolean {
    const paragraphs = this.GetAllParagraphs({ All: true, Shapes: false });
    if (!isNext) paragraphs.reverse();
    const current = isFromCurrent ? this.GetCurrentParagraph(true) : null;
    // If the current paragraph is not in the list, the search begins with the first one.
    const start = current ? Math.max(0, paragraphs.indexOf(current)) : 0;
    // The call moves the cursor as it succeeds, so the walk has to end at the first paragraph that
    // returns true. Only the first one searched starts from the cursor; the others are searched
    // whole.
    return paragraphs
      .slice(start)
      .some((one, index) => one.GotoFootnoteRef(isNext, isFromCurrent && index === 0, isFootnotes, isEndnotes));
  },
});
