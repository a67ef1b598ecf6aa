import { reviewtype_Add, reviewtype_Remove } from '../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { FontSize_IncreaseDecreaseValue } from '../../common/formatting/text/fontSizeSteps.ts';
import { CParagraphRunElements } from '../paragraph/CParagraphRunElements.ts';
import { keptLooksOf } from './keptLooks.ts';
import type { ParaRun } from './ParaRun.ts';
import type { CRunWithPosition } from './runRecords.ts';

/** In milliseconds: what is deleted later beside a deletion is a change of its own. */
const togetherFor = 60_000;

const isRun = (item: { IsRun(): boolean } | undefined): item is ParaRun => item?.IsRun() === true;

export const runEditing = methodsOf<ParaRun>()({
  // Formatting

  /** Sets formatting for the whole run or, without any, moves its font size one step. */
  Apply_TextPr(textPr?: CTextPr | null, isIncrease?: boolean): void {
    if (this.isTracked()) this.AddPrChange();
    if (this.IsMathRun()) {
      this.ApplyMathTextPr(textPr ?? undefined, isIncrease);
      return;
    }
    if (textPr) {
      if (textPr.kept) this.setKeptLooks(keptLooksOf(textPr));
      const RFonts = this.needsItsFont(textPr.RFonts) ? undefined : textPr.RFonts;
      this.Apply_Pr({ ...textPr, RFonts, ...this.leftAsTheyAre(textPr) });
      return;
    }
    if (isIncrease === undefined) return;
    // Text that was made smaller to fit its shape steps from the size that it has by itself.
    const { FontSize, FontSizeCS, FontSizeOrig, FontSizeCSOrig } = this.Get_CompiledPr(false);
    this.SetFontSize(FontSize_IncreaseDecreaseValue(isIncrease, FontSizeOrig ?? FontSize!));
    this.SetFontSizeCS(FontSize_IncreaseDecreaseValue(isIncrease, FontSizeCSOrig ?? FontSizeCS!));
  },

  /** The sign of a note stays raised and a placeholder pale where formatting is only taken away. */
  leftAsTheyAre({ RStyle, VertAlign }: CTextPr): Partial<CTextPr> {
    if (RStyle !== null && VertAlign !== null) return {};
    const isOwn =
      this.Content.some((element) => element.IsReference()) ||
      this.GetParentContentControls().at(-1)?.IsPlaceHolder() === true;
    return isOwn ? { RStyle: RStyle ?? undefined, VertAlign: VertAlign ?? undefined } : {};
  },

  /** The run that holds just these elements: this one, or what is split off it. */
  cutOut(start: number, end: number): ParaRun {
    const parent = this.Parent;
    if (!parent) return this;
    if (end < this.Content.length) this.Split2(end, parent);
    return start > 0 ? this.Split2(start, parent) : this;
  },

  // Removal

  /** What the user has added just now may go without a trace. */
  CanDeleteInReviewMode(): boolean {
    return this.GetReviewType() === reviewtype_Add && this.ReviewInfo?.IsCurrentUser() === true;
  },

  /** Removes elements, or marks them as removed while changes are tracked; gives the place behind them. */
  removeElements(position: number, count: number): CRunWithPosition {
    if (!this.isTracked() || this.CanDeleteInReviewMode()) {
      const hadNumber = this.Content.slice(position, position + count).some((element) => element.IsReference());
      const hadSigns = this.holdsSigns();
      this.Remove_FromContent(position, count, true);
      if (hadNumber && this.Content.length === 0) this.leaveNumberLook();
      if (hadSigns && this.Content.length === 0) this.Set_RFonts(this.fontsAround());
      return { Run: this, Pos: position };
    }
    if (this.GetReviewType() === reviewtype_Remove) return { Run: this, Pos: position + count };
    return this.RemoveItemInReview(position, count);
  },

  /** What is written in the place of a note's number is text like that before it. */
  leaveNumberLook(): void {
    const before = this.Parent?.Content[this.GetPosInParent() - 1];
    if (before?.IsRun() && !before.Content.some((element) => element.IsReference())) this.SetPr(before.Pr.Copy());
    else {
      this.SetRStyle(undefined);
      this.SetVertAlign(undefined);
    }
  },

  RemoveItemInReview(position: number, count: number): CRunWithPosition {
    const removed = this.cutOut(position, position + count);
    removed.SetReviewType(reviewtype_Remove, true);
    removed.joinRemoval();
    return { Run: removed, Pos: removed.Content.length };
  },

  /** Letters that somebody deletes one after the other are one change, also for programs that tell changes by their time. */
  joinRemoval(): void {
    const { ReviewInfo: info, Parent: parent } = this;
    if (!info || !parent) return;
    const place = this.GetPosInParent();
    const beside = [parent.Content[place - 1], parent.Content[place + 1]].filter(isRun);
    const other = beside.find(({ ReviewInfo }) => ReviewInfo?.IsEqual(info, false))?.ReviewInfo;
    const since = other ? info.DateTime - other.DateTime : 0;
    if (since > 0 && since <= togetherFor) this.SetReviewTypeWithInfo(reviewtype_Remove, other!.Copy());
  },

  /** Removes a letter with the marks over and under it, wherever they are. */
  RemoveTextCluster(position: number): CRunWithPosition {
    const element = this.Content[position];
    if (!this.Paragraph || !element || !(element.IsText() || element.IsMathText())) return { Run: this, Pos: position };
    const { Run, Pos } = this.removeElements(position, 1);
    const next = Run.GetNextRunElementEx(Pos);
    if (!next?.Element.IsCombiningMark()) return { Run, Pos };
    const { Pos: path } = next;
    const at = path.Get(path.GetDepth());
    path.DecreaseDepth(1);
    const item = this.Paragraph.GetClassByPos(path);
    return item?.IsRun() ? item.RemoveTextCluster(at) : { Run, Pos };
  },

  // Neighbours

  GetPrevRunElement(position: number): CRunElementBase | null {
    if (position > 0) return this.Content[position - 1] ?? null;
    const collector = this.neighbourCollector(0);
    if (collector) this.Paragraph!.GetPrevRunElements(collector);
    return collector?.Elements[0] ?? null;
  },

  GetNextRunElement(position: number): CRunElementBase | null {
    return this.Content[position] ?? this.GetNextRunElementEx(position)?.Element ?? null;
  },

  /** The next element with its place; it may stand in another run. */
  GetNextRunElementEx(position: number): { Element: CRunElementBase; Pos: CParagraphRunElements['ContentPos'] } | null {
    const collector = this.neighbourCollector(position);
    if (!collector) return null;
    collector.SetSkipMath(false);
    collector.SetSaveContentPositions(true);
    this.Paragraph!.GetNextRunElements(collector);
    const [Element] = collector.Elements;
    const [Pos] = collector.ContentPositions;
    return Element && Pos ? { Element, Pos } : null;
  },

  neighbourCollector(position: number): CParagraphRunElements | null {
    const path = this.Paragraph?.Get_PosByElement(this);
    path?.Add(position);
    return path ? new CParagraphRunElements(path, 1) : null;
  },
});
