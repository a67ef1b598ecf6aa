import { para_Bookmark, para_Comment, para_Math } from '../../common/base/codes/paraItems.ts';
import { highlight_None, reviewtype_Remove, vertalign_SuperScript } from '../../common/base/codes/textFormatting.ts';
import { History } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import type { CParagraphBookmark } from '../annotations/CParagraphBookmark.ts';
import type { ParaComment } from '../annotations/ParaComment.ts';
import { surround } from '../controls/ControlAround.ts';
import type { BlockContainer } from '../document/documentServices.ts';
import { ParaHyperlink } from '../fields/ParaHyperlink.ts';
import type { ParaMath } from '../math/ParaMath.ts';
import { CParaRevisionMove } from '../review/moveMarks.ts';
import type { CopyOptions } from '../run/copyOptions.ts';
import type { CSelectedContent } from '../transfer/CSelectedContent.ts';
import { CSelectedElement } from '../transfer/CSelectedElement.ts';
import type { CParagraphContentPos } from './caret/CParagraphContentPos.ts';
import type { CParagraphContentBase } from './items/CParagraphContentBase.ts';
import { copiesOf } from './items/itemCopies.ts';
import { selectedItems } from './items/selectionWalks.ts';
import type { Paragraph } from './Paragraph.ts';
import { CChangesParagraphPr } from './paragraphChanges.ts';
import type { RunPart } from './paragraphEditing.ts';

type TextMark = ParaComment | CParagraphBookmark;
const isTextMark = (item: CParagraphContentBase): item is TextMark =>
  item.Type === para_Bookmark || item.Type === para_Comment;

const idOf = (mark: TextMark): string => (mark.Type === para_Bookmark ? mark.BookmarkId : mark.GetCommentId());

/** Copies of paragraphs, and paragraphs that are split and joined. */
export const paragraphStructure = methodsOf<Paragraph>()({
  Copy(parent?: BlockContainer | null, options: CopyOptions = {}): Paragraph {
    return this.copyInto(this.createLike(parent), options);
  },

  /** Fills a paragraph that has just been made. */
  copyInto(copy: Paragraph, options: CopyOptions = {}): Paragraph {
    const pr = this.Pr.Copy(options.CopyReviewPr === true);
    History.Add(new CChangesParagraphPr(copy, copy.Pr, pr));
    copy.Pr = pr;
    if (options.WithNumbers) copy.savedCounters = this.getNumberingCounters();
    copy.setMarkTextPr(this.TextPr.Value);
    const end = copy.Content[0]!;
    const own = this.GetParaEndRun();
    if (end.IsRun() && own) {
      end.Set_Pr(own.Pr.Copy());
      if (options.CopyReviewPr && own.ReviewInfo)
        end.SetReviewTypeWithInfo(own.GetReviewType(), own.ReviewInfo.Copy(), false);
    }
    const items = this.Content.flatMap((item) => {
      if (item === own && own.Content.length === 1) return [];
      return copiesOf(item, false, { ...options, Paragraph: copy });
    });
    for (const [index, item] of items.entries()) copy.AddToContent(index, item);
    return copy;
  },

  Copy2(parent: BlockContainer | null): Paragraph {
    return this.Copy(parent);
  },

  /** The copy has the paragraph's own formatting, even of a few letters: it shows where they begin a paragraph. */
  GetSelectedContent(selected: CSelectedContent): void {
    this.selectWholeFields('copied');
    const copy = this.createLike(null);
    copy.Pr = this.Pr.Copy(!selected.IsTrackRevisions());
    copy.setMarkTextPr(this.TextPr.Value);
    if (selected.SaveNumberingValues) copy.savedCounters = this.getNumberingCounters();
    const isWithMark = this.Selection_CheckParaEnd();
    const chosen = selectedItems(this.Content, this.Selection);
    const moves = chosen.filter((item) => item instanceof CParaRevisionMove);
    // One mark of a move alone would have that reach as far as here.
    const isWholeMove = (mark: CParaRevisionMove): boolean =>
      !selected.IsTrackRevisions() &&
      moves.some((one) => one !== mark && one.GetMarkId() === mark.GetMarkId() && one.IsFrom() === mark.IsFrom());
    const items = chosen.filter((item) => !(item instanceof CParaRevisionMove) || isWholeMove(item));
    const [before, after] = this.marksAround(items, isWithMark);
    for (const item of [...before, ...items, ...after]) {
      const part = item.IsRun() && item.IsParaEndRun() ? null : item.GetSelectedContent(selected);
      if (part) copy.AddToContent(copy.Content.length - 1, part);
    }
    if (isWithMark) copy.SectPr = this.SectPr?.snapshot() ?? null;
    const isEndToGo = isWithMark && this.GetReviewType() === reviewtype_Remove;
    if (isEndToGo && selected.IsTrackRevisions()) selected.struckEnds.add(copy);
    else if (isEndToGo)
      copy.GetParaEndRun()?.SetReviewTypeWithInfo(reviewtype_Remove, this.GetParaEndRun()!.ReviewInfo?.Copy(), false);
    selected.Add(new CSelectedElement(copy, isWithMark));
  },

  /**
   * The marks of bookmarks and comments that begin or end where the selected text does: nobody sees on which side of them
   * it was selected.
   */
  marksAround(items: readonly CParagraphContentBase[], isWithMark: boolean): [before: TextMark[], after: TextMark[]] {
    const [first, last] = [items[0], items.at(-1)];
    if (!first || !last) return [[], []];
    const [start, end] = this.getSelectedRange();
    const left = this.partsBetween(this.Get_StartPos(), start).at(-1);
    const [right] = isWithMark ? [] : this.partsBetween(end, this.Get_EndPos(false));
    const indexOf = ({ run }: RunPart): number => this.Get_PosByElement(run)!.Get(0);
    const marks = (from: number, to: number): TextMark[] => this.Content.slice(from, to).filter(isTextMark);
    const before = marks(left ? indexOf(left) + 1 : 0, this.Content.indexOf(first));
    const after = marks(this.Content.indexOf(last) + 1, right ? indexOf(right) : this.Content.length);
    // Of a whole paragraph there is no text before that an empty bookmark could belong to.
    return [before.filter((mark) => mark.Start || (isWithMark && !left)), after.filter((mark) => !mark.Start)];
  },

  /** Gives another paragraph this one's formatting, its list and its style. */
  CopyPr(other: Paragraph): void {
    this.CopyPr_Open(other);
  },

  CopyPr_Open(other: Paragraph): void {
    other.X = this.X;
    other.XLimit = this.XLimit;
    const old = other.Pr;
    const next = this.Pr.Copy(true);
    History.Add(new CChangesParagraphPr(other, old, next));
    other.Pr = next;
    other.Recalc_CompiledPr();
    other.Recalc_RunsCompiledPr();
    other.private_UpdateTrackRevisionOnChangeParaPr(false);
    other.refreshChangedNumbering(old.NumPr, next.NumPr);
    other.setMarkTextPr(this.TextPr.Value);
  },

  /** Gets the formatting of another paragraph. That is a change of its own where changes are tracked. */
  takePrOf(other: Paragraph): void {
    this.private_AddPrChange();
    const mark = this.GetParaEndRun();
    if (mark?.isTracked()) mark.AddPrChange();
    const [pr, markPr] = [this.Pr, mark?.Pr];
    other.CopyPr(this);
    if (pr.PrChange) this.SetPrChange(pr.PrChange, pr.ReviewInfo);
    if (markPr?.PrChange) mark!.SetPrChange(markPr.PrChange, markPr.ReviewInfo);
  },

  /** A mark that ends a new paragraph now has the tracked change of its formatting there. */
  keepMarkChange(markPr: CTextPr | undefined): void {
    if (markPr?.PrChange) this.GetParaEndRun()?.Set_Pr(markPr.Copy(true));
  },

  /** A new mark is formatted as the text before it, in the languages of the mark that stood there. */
  setNewMarkTextPr(textPr: CTextPr): void {
    const { Lang, RFonts } = this.TextPr.Value;
    const markPr = textPr.Copy();
    markPr.Lang = Lang.Copy();
    markPr.Lang.Merge(textPr.Lang);
    markPr.RFonts.Hint ??= RFonts.Hint;
    // Behind hidden text, a hidden mark would join the paragraphs that somebody has just parted.
    markPr.Vanish = undefined;
    this.setMarkTextPr(markPr);
  },

  /** The formatting of the mark, and of the run that holds it. */
  setMarkTextPr(textPr: CTextPr): void {
    this.TextPr.Set_Value(textPr.Copy());
    const run = this.GetParaEndRun();
    if (run?.Content.length === 1) run.Set_Pr(textPr.Copy());
  },

  /** Moves what stands behind a place into another paragraph. */
  SplitContent(given?: Paragraph | null, _isKeepingEnd = true, contentPos?: CParagraphContentPos): Paragraph {
    const next = given ?? this.createLike();
    const position = contentPos ?? this.Get_ParaContentPos();
    const index = position.Get(0);
    const item = this.Content[index]!;
    const marks = this.marksOfTextBehind(index, position);
    // A link, a control or a field that begins here is not parted, but goes along as a whole.
    const isWhole = (!item.IsRun() || item.IsSolid()) && this.isEmptyUpTo(item, position);
    const right = isWhole ? null : item.Split(position, 1);
    const moved = this.Content.slice(isWhole ? index : index + 1);
    this.DeleteCommentOnRemove = false;
    this.RemoveFromContent(this.Content.length - moved.length, moved.length);
    for (const mark of marks) this.RemoveFromContent(this.Content.indexOf(mark), 1);
    this.DeleteCommentOnRemove = true;
    next.RemoveFromContent(0, next.Content.length);
    for (const [at, one] of [...marks, ...(right ? [right] : []), ...moved].entries()) next.AddToContent(at, one);
    this.CheckParaEnd();
    next.CheckParaEnd();
    return next;
  },

  /**
   * The marks that go along when the paragraph is parted: all of them with all the text, so that what refers to it still finds
   * it. What somebody has written in front since then is another text, such as a new clause.
   */
  marksOfTextBehind(index: number, position: CParagraphContentPos): TextMark[] {
    const marks = this.Content.slice(0, index).filter(isTextMark);
    if (!this.partsBetween(this.Get_StartPos(), position).length) return marks;
    const stepOf = (element: object): number => History.stepOf?.(element) ?? -1;
    const elements = (parts: readonly RunPart[]): object[] =>
      parts.flatMap(({ run, from, to }) => run.Content.slice(from, to));
    return marks.filter((mark) => {
      const isEnded = marks.some((other) => !other.Start && idOf(other) === idOf(mark));
      if (!mark.Start || isEnded) return false;
      const step = stepOf(mark);
      const isNewer = (element: object): boolean => stepOf(element) > step;
      const before = elements(this.partsBetween(this.Get_PosByElement(mark)!, position));
      return before.every(isNewer) && !elements(this.partsBetween(position, this.Get_EndPos(false))).every(isNewer);
    });
  },

  /** Whether an item that holds others has something in it, and nothing before a place in it. */
  isEmptyUpTo(item: CParagraphContentBase, position: CParagraphContentPos): boolean {
    return (
      !item.IsEmpty() &&
      !this.partsBetween(this.Get_StartPos(), position).some(
        ({ run }) => run === (item as object) || this.holdersOf(run).includes(item),
      )
    );
  },

  /** The second half is the new paragraph: a section that ends here ends there. */
  Split(given?: Paragraph | null, contentPos?: CParagraphContentPos): Paragraph {
    const position = contentPos ?? this.Get_ParaContentPos();
    const textPr = this.textPrBehind(position);
    const markPr = this.GetParaEndRun()?.Pr;
    const next = this.SplitContent(given, true, position);
    this.CopyPr(next);
    next.keepMarkChange(markPr);
    surround(next, this.controls);
    this.setNewMarkTextPr(textPr);
    this.passSectionPr(next);
    this.Set_ParaContentPos(this.Get_EndPos(false));
    next.Set_ParaContentPos(next.Get_StartPos());
    return next;
  },

  /** The section that ended here ends with another paragraph. */
  passSectionPr(other: Paragraph): void {
    const { SectPr: sectPr } = this;
    if (!sectPr) return;
    this.Set_SectionPr(null, false);
    // It stays: its headers need not pass to the next section.
    this.UpdateSectionInfo(sectPr, false);
    other.Set_SectionPr(sectPr);
  },

  /** The direct formatting in which a text goes on. The raised numbers of notes do not go on behind them. */
  textPrBehind(position: CParagraphContentPos): CTextPr {
    const textPr = this.Get_TextPr(position);
    const styles = this.bFromDocument ? this.Get_Styles() : null;
    const noteStyles = [styles?.GetDefaultFootnoteReference?.(), styles?.GetDefaultEndnoteReference?.()];
    if (textPr.RStyle && noteStyles.includes(textPr.RStyle)) textPr.RStyle = undefined;
    const isRaised = textPr.VertAlign === vertalign_SuperScript;
    if (isRaised && this.GetPrevRunElement(position)?.IsReference()) textPr.VertAlign = undefined;
    return textPr;
  },

  /** The direct formatting of the text at a place. */
  Get_TextPr(position?: CParagraphContentPos): CTextPr {
    const run = this.GetClassesByPos(position ?? this.Get_ParaContentPos()).findLast((item) => item.IsRun());
    // The letters of an equation have a font of their own, in which no text goes on.
    if (!run?.IsRun() || run.IsMathRun()) return this.TextPr.Value.Copy();
    const textPr = run.Pr.Copy();
    if (run.holdsFormFrame()) textPr.Position = undefined;
    return textPr;
  },

  /** Takes in the text of the next paragraph, which is left empty. */
  Concat(other: Paragraph, isUseConcatedStyle = false): void {
    this.DeleteCommentOnRemove = false;
    other.DeleteCommentOnRemove = false;
    const count = this.Content.length;
    for (const held of other.NearPosArray) {
      held.NearPos.ContentPos.Data[0]! += count;
      held.Classes[0] = this;
      this.NearPosArray.push(held);
    }
    // Moved, not copied: controls and pictures stay those that they were.
    const items = other.Content;
    other.ClearContent();
    this.appendContent(items);
    this.joinParted(items);
    this.Set_SectionPr(null);
    other.passSectionPr(this);
    this.DeleteCommentOnRemove = true;
    other.DeleteCommentOnRemove = true;
    if (isUseConcatedStyle) other.CopyPr(this);
  },

  /** Equations between which nothing stands any more are one, and so are links to one target: somebody may have parted them. */
  joinParted(items: readonly CParagraphContentBase[]): void {
    const second = items.find((item) => !item.IsRun() || !item.IsEmpty());
    if (!second) return;
    const index = this.Content.indexOf(second);
    const first = this.Content.slice(0, index).findLast((item) => !item.IsRun() || !item.IsEmpty());
    if (first instanceof ParaHyperlink && second instanceof ParaHyperlink && first.isLike(second)) {
      first.AddToContent(first.Content.length, second);
      this.RemoveFromContent(index, 1);
      return;
    }
    if (first?.Type !== para_Math || second.Type !== para_Math) return;
    const { Root: text } = first as ParaMath;
    text.Concat_ToEnd((second as ParaMath).Root.takeItems());
    text.Correct_Content(true);
    this.RemoveFromContent(index, 1);
  },

  /** Prepares a paragraph that goes on where this one ends. A section that ended here ends there. */
  Continue(next: Paragraph): void {
    // A cursor at the end stands in the last text, not in the run of the mark.
    const end = this.IsCursorAtEnd() ? this.Get_ParaContentPos() : this.Get_EndPos(false);
    const textPr = this.textPrBehind(end);
    if (textPr.HighLight !== undefined && !this.IsEmpty()) textPr.HighLight = highlight_None;
    const markPr = this.GetParaEndRun()?.Pr;
    this.CopyPr(next);
    if (!this.HaveNumbering() && !this.Lock.Is_Locked()) this.setNewMarkTextPr(textPr);
    this.passSectionPr(next);
    next.AddToContent(0, next.createRun());
    next.CheckRunContent((run) => {
      run.Set_Pr(textPr.Copy());
      return false;
    });
    // An empty line is as high as what is typed there, and the one behind it goes on in the same way.
    if (!next.HaveNumbering()) next.setNewMarkTextPr(textPr);
    next.keepMarkChange(markPr);
    next.Set_ParaContentPos(next.Get_StartPos());
  },
});
