import {
  historyitem_Slide_Layout,
  historyitem_SlideAddToSpTree,
  historyitem_SpPr_SetXfrm,
} from '../../common/base/codes/historyItems.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { CSpPr } from '../../common/format/shape/CSpPr.ts';
import { CXfrm } from '../../common/format/shape/CXfrm.ts';
import type { CChangesBase } from '../../common/history/changes/CChangesBase.ts';
import type { CChangesContentBase } from '../../common/history/changes/CChangesContentBase.ts';
import { holdersOf } from '../../common/history/coediting/containers.ts';
import { madeIn } from '../../common/history/coediting/historySteps.ts';
import { followLoose, followMoved } from '../../common/interaction/connectors/connectedDrawings.ts';
import { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { CGroupShape } from '../../common/shapes/objects/CGroupShape.ts';
import { drawingOfText, refreshFields } from '../../common/shapes/objects/text/drawingTexts.ts';
import type { CDocumentContentBase } from '../../word/content/CDocumentContentBase.ts';
import { CDocument } from '../../word/document/CDocument.ts';
import type { DocumentState } from '../../word/document/documentState.ts';
import type { ParaRun } from '../../word/run/ParaRun.ts';
import type { CPresentation } from '../model/CPresentation.ts';
import type { MasterSlide } from '../model/MasterSlide.ts';
import type { Slide } from '../model/Slide.ts';
import { SlideBase } from '../model/SlideBase.ts';

/** Places of what stands in a list for a second time, the last first. */
const repeated = (list: readonly object[]): number[] =>
  list.flatMap((item, at) => (list.indexOf(item) === at ? [] : [at])).reverse();

/** Whether a drawing stands where it says itself: in its group, or else on the slide. */
const isInPlace = ({ cSld }: SlideBase, drawing: CGraphicObjectBase): boolean => {
  const { group } = drawing;
  return group
    ? group.spTree.includes(drawing) && cSld.spTree.includes(group.getMainGroup())
    : cSld.spTree.includes(drawing);
};

/**
 * Two people may have put the same drawings into groups, or one may have taken them out of his while another grouped them: they
 * are in the last place. A group that has lost all goes.
 */
function mendGroups(slide: SlideBase, holder: SlideBase | CGroupShape = slide): void {
  const drawings = holder instanceof SlideBase ? holder.cSld.spTree : holder.spTree;
  for (let at = drawings.length - 1; at >= 0; at--) {
    const drawing = drawings[at]!;
    if (!(drawing instanceof CGroupShape) || drawing.isSmartArtObject()) continue;
    const members = drawing.spTree;
    if (!members.length) continue;
    for (let place = members.length - 1; place >= 0; place--) {
      const member = members[place]!;
      if (member.group === drawing) continue;
      const isElsewhere = isInPlace(slide, member);
      // Its other group is gone.
      if (!isElsewhere && member.group) member.setGroup(drawing);
      else drawing.removeFromSpTreeByPos(place);
      if (!isElsewhere && !member.group) slide.addToSpTreeToPos(slide.cSld.spTree.length, member);
    }
    mendGroups(slide, drawing);
    if (!members.length) holder.removeFromSpTreeByPos(at);
  }
}

const { prototype: base } = CDocument;

/** What other people change in the open presentation at the same time. */
export const presentationCoEditing = methodsOf<CPresentation>()({
  /** The person goes on with his slide, and sees it where he saw it, whatever others have put before it. */
  takeChanges(run: () => readonly CChangesBase[]): void {
    const { DrawingDocument: view, CurPage: before } = this;
    const topOf = (index: number): number => view?.m_oWordControl.map.pages[index]?.top ?? 0;
    const top = topOf(before);
    base.takeChanges.call(this, () => {
      const changes = run();
      // A copy has the number of the slide that it comes from, or none.
      for (const change of changes)
        if (change.Type === historyitem_SlideAddToSpTree)
          refreshFields((change as unknown as CChangesContentBase<SlideBase, CGraphicObjectBase>).Items);
      return changes;
    });
    const { CurPage: page } = this;
    view?.SetCurrentPage(page);
    if (topOf(page) !== top) view?.m_oWordControl.scrollBy(0, topOf(page) - top);
  },

  SaveDocumentState(isRemoveSelection = true, isForLater = false): DocumentState {
    const shown = this.Slides[this.CurPage];
    return { ...base.SaveDocumentState.call(this, isRemoveSelection, isForLater), shown };
  },
  /** The text that has the cursor, or that which its place was carried to. */
  textWithPlace({ Target, Pos }: DocumentState): CDocumentContentBase {
    if (Target === (this as CDocument) || this.hasText(Target)) return Target;
    const run = Pos.at(-1)?.Class as Partial<ParaRun> | undefined;
    const text = run?.GetParagraph?.()?.GetParent() as CDocumentContentBase | null | undefined;
    return text && this.hasText(text) ? text : Target;
  },
  LoadDocumentState(state: DocumentState): void {
    const { shown, CurPage: before } = state;
    const Target = this.textWithPlace(state);
    const page = shown ? this.GetSlideIndex(shown) : before;
    const isThere = page >= 0 && (Target === (this as CDocument) || this.hasText(Target));
    const CurPage = page < 0 ? Math.min(before, this.Slides.length - 1) : page;
    if (isThere) {
      base.LoadDocumentState.call(this, { ...state, CurPage, Target });
      return;
    }
    // The cursor doesn't stay in a text that is gone.
    this.DropDocumentState(state);
    this.CurPage = Math.max(0, CurPage);
    this.leaveText();
    this.UpdateInterface();
  },

  hasPlace(state: DocumentState): boolean {
    const { shown } = state;
    const Target = this.textWithPlace(state);
    const CurPage = shown ? this.GetSlideIndex(shown) : state.CurPage;
    const isThere = CurPage >= 0 && (Target === (this as CDocument) || this.hasText(Target));
    return isThere && base.hasPlace.call(this, { ...state, CurPage, Target });
  },
  /** The slide that somebody sees stays before their eyes. */
  changeAt(held: DocumentState, make: () => void): boolean {
    const { DrawingDocument: view, CurPage: before } = this;
    const isChanged = base.changeAt.call(this, held, make);
    if (held.shown !== this.Slides[before]) view?.SetCurrentPage(this.CurPage);
    return isChanged;
  },

  holds(object: object): boolean {
    const drawing = [...holdersOf(object)].find((one) => one instanceof CGraphicObjectBase);
    // The parts of a diagram come and go by themselves.
    if (drawing === object || !('GetDocumentPositionFromObject' in object))
      return drawing !== undefined && !drawing.group && this.hasDrawing(drawing);
    const text = (object as Partial<ParaRun>).GetParagraph?.()?.GetParent() as CDocumentContentBase | null | undefined;
    return base.holds.call(this, object) && (!text || this.hasText(text));
  },
  /** Whether a text is on a slide, or in the notes of one. */
  hasText(text: CDocumentContentBase): boolean {
    const drawing = drawingOfText(text.GetTopDocumentContent() as typeof text);
    return drawing !== null && this.hasDrawing(drawing.group?.getMainGroup() ?? drawing);
  },
  hasDrawing(drawing: CGraphicObjectBase): boolean {
    return this.Slides.some((slide) => [slide, slide.notes].some((page) => page?.cSld.spTree.includes(drawing)));
  },

  /** One slide always stays, though each of two people may have deleted what the other one had left. */
  bringBackSlide(changes: readonly CChangesBase[]): void {
    const removals = changes.filter((change) => change.Class === this && change.IsContentChange() && !change.IsAdd());
    const [slide] = (removals.at(-1) as CChangesContentBase<CPresentation, Slide> | undefined)?.Items ?? [];
    if (slide) this.insertSlide(0, slide);
  },

  /** What slides are made after stays as long as one of them needs it, though who had brought it takes it back. */
  keepLayouts(): void {
    for (const { Layout } of this.Slides) {
      const master = Layout?.Master as MasterSlide | null | undefined;
      if (!master) continue;
      if (!this.slideMasters.includes(master)) this.addSlideMaster(master);
      const { sldLayoutLst: layouts } = master;
      if (!layouts.includes(Layout!)) master.addToSldLayoutLstToPos(layouts.length, Layout!);
    }
  },

  /** Two people may have brought back the same slide, theme or drawing. */
  mendStructure(changes: readonly CChangesBase[], formerHolders: ReadonlySet<object>, all = changes): void {
    base.mendStructure.call(this, changes, formerHolders, all);
    const touched = new Set(changes.flatMap((change) => (change.IsContentChange() ? [change.Class as object] : [])));
    if (touched.has(this)) {
      for (const at of repeated(this.Slides)) this.removeSlide(at);
      for (const at of repeated(this.slideMasters)) this.removeSlideMaster(at, 1);
    }
    if (!this.Slides.length) this.bringBackSlide(changes);
    this.keepLayouts();
    for (const slide of touched) {
      if (!(slide instanceof SlideBase)) continue;
      for (const at of repeated(slide.cSld.spTree)) slide.removeFromSpTreeByPos(at);
      mendGroups(slide);
    }
    // Where connectors end depends on the frame of a drawing, and on its outline. One without a frame has that of its layout.
    const frames = new Set(
      changes.flatMap(({ Class, Type }: { Class: object; Type: number }) => {
        if (Class instanceof CSpPr)
          return Class.xfrm ?? (Type === historyitem_SpPr_SetXfrm ? Class.parent : null) ?? [];
        return Class instanceof CXfrm ? Class : [];
      }),
    );
    // What is new may be joined to what others have moved, and another layout has other places.
    const added = new Set(
      changes.flatMap((change) =>
        change.IsContentChange() && change.IsAdd()
          ? (change as unknown as CChangesContentBase<object, object>).Items
          : [],
      ),
    );
    // So may all that stands on a slide which was away meanwhile.
    const made = madeIn(changes);
    const isBack = (slide: Slide): boolean => added.has(slide) && !made.has(slide);
    const relaid = new Set(changes.flatMap(({ Type, Class }) => (Type === historyitem_Slide_Layout ? Class : [])));
    if (!frames.size && !added.size && !relaid.size) return;
    const isMoved = (page: SlideBase | null | undefined): boolean =>
      page?.cSld.spTree.some(({ spPr }) => spPr?.xfrm && frames.has(spPr.xfrm)) === true;
    // Connectors lead to where everything is by now, not to where it was laid out before.
    for (const change of changes) change.RefreshRecalcData();
    for (const slide of this.Slides) {
      const { spTree } = slide.cSld;
      if (frames.size) followMoved(spTree, frames);
      const [isAllChanged, isRelaid] = [
        isBack(slide),
        relaid.has(slide) || isMoved(slide.Layout) || isMoved(slide.Layout?.Master),
      ];
      followLoose(spTree, (one) => isAllChanged || added.has(one) || (isRelaid && one.isPlaceholder()));
    }
  },
});
