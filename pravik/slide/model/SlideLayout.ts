/*
 * Stands between a master and the slides made after it, handing down background, colours and
 * drawings. `draw` paints the layout itself, placeholders included, while
 * `drawNoPlaceholdersShapesOnly` paints what lies under the drawings of a slide. For the latter
 * the slide goes through `paintWithColors`, which sets `shownColors` just while it paints, and
 * `getParentObjects` hands them to whoever asks for colours.
 */
import {
  historyitem_SlideLayout_HF,
  historyitem_SlideLayout_MatchingName,
  historyitem_SlideLayout_Preserve,
  historyitem_SlideLayout_ShowMasterPhAnim,
  historyitem_SlideLayout_ShowMasterSp,
  historyitem_SlideLayout_Type,
  historyitem_SlideLayout_UserDrawn,
} from '../../common/base/codes/historyItems.ts';
import { historyitem_type_SlideLayout } from '../../common/base/codes/objectTypes.ts';
import { TYPE_KIND } from '../../common/base/codes/placeholders.ts';
import { registerObjectClass } from '../../common/base/ids/objectClasses.ts';
import { bool, byte, text } from '../../common/base/records/kinds.ts';
import {
  ownedObject,
  RecordedFields,
  type RecordedMembers,
  recorded,
} from '../../common/format/base/recordedFields.ts';
import type { CUniFill } from '../../common/format/fills/CUniFill.ts';
import type { HF } from '../../common/format/masters/HF.ts';
import type { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import { refreshFields } from '../../common/shapes/objects/text/drawingTexts.ts';
import type { ParentObjects } from '../../common/shapes/objects/types.ts';
import type { MasterSlide } from './MasterSlide.ts';
import { SlideBase } from './SlideBase.ts';

const table = {
  matchingName: recorded(historyitem_SlideLayout_MatchingName, text),
  preserve: recorded(historyitem_SlideLayout_Preserve, bool),
  showMasterPhAnim: recorded(historyitem_SlideLayout_ShowMasterPhAnim, bool),
  /** Whether the slides show the drawings of the master. */
  showMasterSp: recorded(historyitem_SlideLayout_ShowMasterSp, bool),
  userDrawn: recorded(historyitem_SlideLayout_UserDrawn, bool),
  /** A number of `SlideLayoutType`. */
  type: recorded(historyitem_SlideLayout_Type, byte),
  hf: recorded(historyitem_SlideLayout_HF, ownedObject<HF>()),
};
const fields = new RecordedFields(table);

export interface SlideLayout extends RecordedMembers<typeof table> {}

/** Where slides of a kind have their titles, texts and pictures. */
export class SlideLayout extends SlideBase {
  readonly kind = TYPE_KIND.LAYOUT;
  Master: MasterSlide | null = null;

  constructor() {
    super();
    fields.unset(this);
  }

  /**
   * Lets the base class write and read the master. Setting it records nothing.
   */
  protected get basis(): MasterSlide | null {
    return this.Master;
  }
  protected set basis(master: MasterSlide | null) {
    this.Master = master;
  }

  override getObjectType(): number {
    return historyitem_type_SlideLayout;
  }

  /**
   * There is no slide to name, since many can share the layout. `colorMap` is null except while
   * painting for a slide with other colours.
   */
  getParentObjects(): ParentObjects {
    return {
      theme: this.Master?.Theme ?? null,
      slide: null,
      layout: this,
      master: this.Master,
      colorMap: this.shownColors,
    };
  }

  /**
   * Ends at the master, which has the last word: with no background there, the result is null.
   */
  override get inheritedBackground(): CUniFill | null {
    return this.Master?.ownBackground ?? null;
  }

  /** Paints the layout itself, with its placeholders. */
  draw(graphics: CGraphicsBase, width: number, height: number): void {
    this.drawBackground(graphics, width, height);
    const { Master, clrMap, showMasterSp } = this;
    if (showMasterSp !== false) Master?.paintWithColors(clrMap, () => Master.drawNoPlaceholdersShapesOnly(graphics));
    // Null stands for the layout's usual colours. If it was last painted in those of a slide,
    // `paintWithColors` has brushes and pens computed anew.
    this.paintWithColors(null, () => this.drawDrawings(graphics, true));
  }

  /** Paints what all slides of the layout show. */
  drawNoPlaceholdersShapesOnly(graphics: CGraphicsBase, slide: SlideBase): void {
    // The layout is shared, so its fields still show the slide painted last. Going from slide 3 to
    // 4 refreshes them, painting 4 again does not. Placeholders are left out, as they are not
    // painted here.
    if (slide.num !== this.num) {
      this.num = slide.num;
      refreshFields(this.ownDrawings);
    }
    this.drawDrawings(graphics, false);
  }
}
// Needs the finished class, so it stands below it.
fields.addSetters(SlideLayout.prototype);
registerObjectClass(historyitem_type_SlideLayout, () => new SlideLayout());
