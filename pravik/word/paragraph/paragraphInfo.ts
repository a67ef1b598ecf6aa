/*
 * Fills a caller's info object with what surrounds the cursor or the selection in one paragraph.
 * Complex fields are worked out from positions, while links, equations and content controls are
 * found by climbing from runs to their parents. Page numbers are looked for among single elements,
 * and review types, move marks and note references are registered only when the info asks for a
 * check of the whole selection.
 */
import {
  para_EndnoteReference,
  para_FootnoteReference,
  para_Hyperlink,
  para_InlineLevelSdt,
  para_Math,
  para_PageCount,
  para_PageNum,
  para_RevisionMove,
} from '../../common/base/codes/paraItems.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { ContentControl } from '../controls/ContentControl.ts';
import type { CSelectedElementsInfo } from '../document/CSelectedElementsInfo.ts';
import type { ParaHyperlink } from '../fields/ParaHyperlink.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { CParagraphContentBase } from './items/CParagraphContentBase.ts';
import type { Paragraph } from './Paragraph.ts';

/** The items that hold a run, the outermost first. */
function holdersOf(run: ParaRun): CParagraphContentBase[] {
  const holders: CParagraphContentBase[] = [];
  // Climbs until a parent has no GetPosInParent; adding each at the front puts the outermost
  // first.
  let one: object | null = run.GetParent();
  while (one && 'GetPosInParent' in one) {
    holders.unshift(one as CParagraphContentBase);
    one = (one as CParagraphContentBase).GetParent();
  }
  return holders;
}

export const paragraphInfo = methodsOf<Paragraph>()({
  /** Tells what the cursor, or all of the selection, is in. */
  GetSelectedElementsInfo(info: CSelectedElementsInfo): void {
    const parts = this.Selection.Use || this.ApplyToAll ? this.getSelectedParts() : [];
    // With no selected parts, the cursor's run stands in, so the steps below work on a list of
    // one.
    const runs = parts.length ? parts.map(({ run }) => run) : [this.getCurrentRun()].filter((run) => run !== null);
    info.SetParagraph(this);
    const fields = this.Selection.Use
      ? this.getSelectedRange().map((place) => this.GetComplexFieldsByPos(place))
      : [this.GetCurrentComplexFields()];
    const open = fields.map((list) => list.flatMap(({ ComplexField }) => ComplexField ?? []));
    // Keeps only fields open at both ends: if the start lies in A and B and the end in A, just A
    // is left.
    info.SetComplexFields(open[0]!.filter((field) => open.every((list) => list.includes(field))));
    const [first, last] = [runs[0], runs.at(-1)];
    if (!first || !last) return;
    const others = holdersOf(last);
    // A full check takes the holders of every run, even one around a single word; otherwise a
    // holder must contain both the first and the last run.
    const shared = info.IsCheckAllSelection()
      ? [...new Set(runs.flatMap(holdersOf))]
      : holdersOf(first).filter((holder) => others.includes(holder));
    for (const item of shared) {
      if (item.Type === para_Hyperlink) info.SetHyperlink(item as ParaHyperlink);
      else if (item.Type === para_Math) info.SetMath(item);
      else if (item.Type === para_InlineLevelSdt) info.SetInlineLevelSdt(item as unknown as ContentControl);
    }
    this.tellOfNumbers(info);
    // At a bare cursor parts is empty, so no run is registered.
    if (info.IsCheckAllSelection()) for (const { run } of parts) this.tellOfRun(info, run);
  },

  /** A page number that is selected, or beside the cursor. */
  tellOfNumbers(info: CSelectedElementsInfo): void {
    const parts = this.Selection.Use ? this.getSelectedParts() : [];
    const selected = parts.flatMap(({ run, from, to }) => run.Content.slice(from, to));
    const place = this.Get_ParaContentPos();
    // The element behind the cursor comes first, so between two numbers that one is found.
    const near = this.Selection.Use ? selected : [this.GetNextRunElement(place), this.GetPrevRunElement(place)];
    // A number selected together with anything else doesn't count.
    if (this.Selection.Use && selected.length !== 1) return;
    const number = near.find((element) => element?.Type === para_PageNum || element?.Type === para_PageCount);
    if (number?.Type === para_PageNum) info.SetPageNum(number);
    else if (number) info.SetPagesCount(number);
  },

  tellOfRun(info: CSelectedElementsInfo, run: ParaRun): void {
    info.RegisterReviewType(run.GetReviewType());
    for (const element of run.Content)
      if (element.Type === para_RevisionMove) info.RegisterTrackMoveMark(element);
      else if (element.Type === para_FootnoteReference || element.Type === para_EndnoteReference)
        info.RegisterFootEndNoteRef(element);
  },
});
