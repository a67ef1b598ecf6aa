import { historydescription_Presentation_ChangeGuides } from '../../common/base/codes/historyDescriptions.ts';
import { History } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { CPresentation } from '../model/CPresentation.ts';
import { CChangesPresentationGuides, CSlideGuide, MmToGdPos, ViewProperties } from './ViewProperties.ts';

/** Guides and the grid, which help to put drawings in order on slides. */
export const presentationGuides = methodsOf<CPresentation>()({
  obtainView(): ViewProperties {
    this.viewProperties ??= new ViewProperties();
    return this.viewProperties;
  },

  getGuides(): readonly CSlideGuide[] {
    return this.viewProperties?.slides.view?.guides ?? [];
  },
  isShowingGuides(): boolean {
    return this.viewProperties?.slides.view?.showGuides === true;
  },
  /** Files that say nothing of it mean that drags stop at the grid. */
  isSnappingToGrid(): boolean {
    const { view } = this.viewProperties?.slides ?? {};
    return view ? view.snapToGrid !== false : false;
  },
  getGridSpacingMM(): number {
    return (this.viewProperties ?? new ViewProperties()).gridSpacing;
  },

  /** How slides are looked at is no step to undo. */
  setGuidesShown(isShown: boolean): void {
    this.obtainView().obtainSlideView().showGuides = isShown;
    this.DrawingDocument?.SelectShow();
  },
  setSnappingToGrid(isSnapping: boolean): void {
    this.obtainView().obtainSlideView().snapToGrid = isSnapping;
  },
  setGridShown(isShown: boolean): void {
    this.isGridShown = isShown;
    this.DrawingDocument?.SelectShow();
  },
  setGridSpacing(spacing: number): void {
    this.obtainView().spacing = { cx: spacing, cy: spacing };
    this.DrawingDocument?.SelectShow();
  },

  /** Gives the slides other guides, as one step to undo. */
  changeGuides(guides: readonly CSlideGuide[]): void {
    this.changeDrawings(historydescription_Presentation_ChangeGuides, () => {
      const view = this.obtainView().obtainSlideView();
      if (History.CanAddChanges()) History.Add(new CChangesPresentationGuides(this, view.guides, guides));
      view.guides = guides;
    });
    this.DrawingDocument?.SelectShow();
  },

  /** Adds a guide across or down the middle, or at a place in millimetres, and shows it. */
  addGuide(isHorizontal: boolean, place?: number): void {
    const middle = (isHorizontal ? this.Height : this.Width) / 2;
    this.setGuidesShown(true);
    const taken = (position: number): boolean =>
      this.getGuides().some((guide) => guide.isHorizontal() === isHorizontal && guide.pos === position);
    // Beside one that is there already, the new one can be seen.
    let position = MmToGdPos(place ?? middle);
    while (taken(position)) position += MmToGdPos(this.getGridSpacingMM() * 2);
    this.changeGuides([...this.getGuides(), new CSlideGuide(position, isHorizontal)]);
  },
});
