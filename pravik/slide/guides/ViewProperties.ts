import { historyitem_Presentation_Guides } from '../../common/base/codes/historyItems.ts';
import type { Keeping, KeptItems } from '../../common/base/records/keptItems.ts';
import type { FieldKind } from '../../common/base/records/record.ts';
import { propertyChange } from '../../common/history/changes/CChangesBaseProperty.ts';
import type { CPresentation } from '../model/CPresentation.ts';

/** Files count the places of guides in eighths of a point. */
const mmPerStep = 25.4 / 576;
export const GdPosToMm = (position: number): number => position * mmPerStep;
export const MmToGdPos = (place: number): number => Math.round(place / mmPerStep);

/** A line across all slides, at which drawings can be put in order. */
export class CSlideGuide {
  constructor(
    readonly pos: number,
    private readonly isAcross: boolean,
  ) {}

  isHorizontal(): boolean {
    return this.isAcross;
  }
}

/** What files say about the view of one slide. */
export class SlideView implements Keeping {
  snapToGrid: boolean | null = null;
  showGuides: boolean | null = null;
  /** Never changed in place. */
  guides: readonly CSlideGuide[] = [];
  kept: KeptItems | undefined;
}

/** A twelfth of an inch, in millimetres. */
const usualSpacing = 25.4 / 12;
/** Wider than two inches no grid can be. Older programs count 1,024 times finer: their files seem to say so. */
const widestSpacing = 25.4 * 2;
const olderScale = 1024;

/** How a presentation is shown to those who edit it. */
export class ViewProperties implements Keeping {
  /** What files say about the views of slides, which all look alike. */
  slides: { view: SlideView | null } & Keeping = { view: null };
  spacing: { cx: number; cy: number } | null = null;
  kept: KeptItems | undefined;

  /** The way from one line of the grid to the next. */
  get gridSpacing(): number {
    const { cx = 0 } = this.spacing ?? {};
    const spacing = cx > widestSpacing ? cx / olderScale : cx;
    return spacing > 0 && spacing <= widestSpacing ? spacing : usualSpacing;
  }

  obtainSlideView(): SlideView {
    // Nobody has asked for a grid: drags go on as they were.
    this.slides.view ??= Object.assign(new SlideView(), { snapToGrid: false });
    return this.slides.view;
  }
}

const guideList: FieldKind<readonly CSlideGuide[]> = {
  copy: (value) => value,
  isEqual: Object.is,
  write(writer, guides) {
    writer.WriteLong(guides.length);
    for (const guide of guides) {
      writer.WriteLong(guide.pos);
      writer.WriteBool(guide.isHorizontal());
    }
  },
  read: (reader) =>
    Array.from({ length: Math.max(0, reader.GetLong()) }, () => new CSlideGuide(reader.GetLong(), reader.GetBool())),
};

export const CChangesPresentationGuides = propertyChange(
  historyitem_Presentation_Guides,
  guideList,
  (presentation: CPresentation, guides) => {
    presentation.obtainView().obtainSlideView().guides = guides ?? [];
  },
  { noLayout: true },
);
