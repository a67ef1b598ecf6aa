/*
 * Models a slide master: it owns an ordered list of layouts and a theme, and takes its drawing
 * methods from a shared group. Changes to the list and to the theme go into the history when that
 * accepts them, and are then made on the fields; the change classes make the same edits when they
 * are applied. Adding a layout also points it back to this master, so the list and the layouts'
 * Master agree. The simpler properties come from the table of recorded fields.
 */
import {
  historyitem_SlideMaster_AddLayout,
  historyitem_SlideMaster_HF,
  historyitem_SlideMaster_Preserve,
  historyitem_SlideMaster_RemoveLayout,
  historyitem_SlideMaster_Theme,
  historyitem_SlideMaster_TxStyles,
} from '../../common/base/codes/historyItems.ts';
import { historyitem_type_SlideMaster } from '../../common/base/codes/objectTypes.ts';
import { TYPE_KIND } from '../../common/base/codes/placeholders.ts';
import { History } from '../../common/base/globals.ts';
import { registerObjectClass } from '../../common/base/ids/objectClasses.ts';
import { addMethods, type MethodsIn } from '../../common/base/methods.ts';
import { bool, nested } from '../../common/base/records/kinds.ts';
import {
  ownedObject,
  RecordedFields,
  type RecordedMembers,
  recorded,
} from '../../common/format/base/recordedFields.ts';
import { CTextStyles } from '../../common/format/masters/CTextStyles.ts';
import type { HF } from '../../common/format/masters/HF.ts';
import { masterDrawings } from '../../common/format/masters/masterDrawings.ts';
import type { CTheme } from '../../common/format/theme/CTheme.ts';
import { registerChange } from '../../common/history/changes/CChangesBase.ts';
import { propertyChange } from '../../common/history/changes/CChangesBaseProperty.ts';
import { CChangesContentBase } from '../../common/history/changes/CChangesContentBase.ts';
import { refreshFields } from '../../common/shapes/objects/text/drawingTexts.ts';
import type { ParentObjects } from '../../common/shapes/objects/types.ts';
import { SlideBase } from './SlideBase.ts';
import type { SlideLayout } from './SlideLayout.ts';

const table = {
  preserve: recorded(historyitem_SlideMaster_Preserve, bool),
  /** How the texts of titles, of bodies and all others look. */
  txStyles: recorded(
    historyitem_SlideMaster_TxStyles,
    nested<CTextStyles>(() => CTextStyles),
  ),
  hf: recorded(historyitem_SlideMaster_HF, ownedObject<HF>()),
};
const fields = new RecordedFields(table);

class CChangesMasterAddLayout extends CChangesContentBase<MasterSlide, SlideLayout> {
  protected private_GetChangedArray(): SlideLayout[] {
    return this.Class.sldLayoutLst;
  }
  /**
   * Runs for each layout when a change is applied. One that comes back must refer to this master
   * again, as after addToSldLayoutLstToPos; one that goes keeps its reference.
   */
  protected override private_OnChange(layout: SlideLayout, _position: number, isAdded: boolean): void {
    if (isAdded) layout.Master = this.Class;
  }
}
/**
 * Needs no code of its own: the array is the same, and the last argument of the constructor, false
 * here and true for adding, tells the direction.
 */
class CChangesMasterRemoveLayout extends CChangesMasterAddLayout {}
const CChangesMasterTheme = propertyChange(
  historyitem_SlideMaster_Theme,
  ownedObject<CTheme>(),
  (master: MasterSlide, theme) => {
    master.Theme = theme ?? null;
    // A theme that a change puts in place belongs to the same presentation as the master. With
    // null there is nothing to tie.
    if (theme) theme.presentation = master.presentation;
  },
);
registerChange(historyitem_SlideMaster_AddLayout, CChangesMasterAddLayout);
registerChange(historyitem_SlideMaster_RemoveLayout, CChangesMasterRemoveLayout);

const groups = [masterDrawings] as const;

export interface MasterSlide extends RecordedMembers<typeof table>, MethodsIn<typeof groups> {}

/** What the layouts of a theme have in common. */
export class MasterSlide extends SlideBase {
  readonly kind = TYPE_KIND.MASTER;
  Theme: CTheme | null = null;
  sldLayoutLst: SlideLayout[] = [];
  lastRecalcSlideIndex = -1;

  constructor() {
    super();
    fields.unset(this);
  }

  protected get basis(): CTheme | null {
    return this.Theme;
  }
  protected set basis(theme: CTheme | null) {
    this.Theme = theme;
  }

  override getObjectType(): number {
    return historyitem_type_SlideMaster;
  }

  setTheme(theme: CTheme | null): void {
    // Recorded first, while the field still holds the old theme that the change has to keep.
    if (History.CanAddChanges()) History.Add(new CChangesMasterTheme(this, this.Theme, theme));
    this.Theme = theme;
  }

  addToSldLayoutLstToPos(position: number, layout: SlideLayout): void {
    if (History.CanAddChanges()) History.Add(new CChangesMasterAddLayout(this, position, [layout], true));
    this.sldLayoutLst.splice(position, 0, layout);
    layout.Master = this;
  }

  /** Puts layouts behind each other at a place among those that stay. */
  moveLayouts(from: readonly number[], to: number): void {
    // Takes the layouts themselves before anything is removed, because places shift with each
    // removal. Numbers without a layout are dropped.
    const moved = from.flatMap((index) => this.sldLayoutLst[index] ?? []);
    for (const layout of moved) {
      // Looked up anew, as earlier rounds may have moved it: of A, B, C, D with from 0 and 2, C
      // stands at 1 once A is gone.
      const index = this.sldLayoutLst.indexOf(layout);
      if (History.CanAddChanges()) History.Add(new CChangesMasterRemoveLayout(this, index, [layout], false));
      this.sldLayoutLst.splice(index, 1);
    }
    // The place counts among those that stay: with B and D left and to 1, A goes to 1 and C to 2,
    // which gives B, A, C, D. A move is thus recorded as removals followed by additions.
    for (const [offset, layout] of moved.entries()) this.addToSldLayoutLstToPos(to + offset, layout);
  }

  getParentObjects(): ParentObjects {
    return { theme: this.Theme, slide: null, layout: null, master: this, colorMap: this.shownColors };
  }

  refreshAllContentsFields(_isForced: boolean): void {
    // Set before the refresh, so that fields which read num find the index kept last, or -1 when
    // none has been set.
    this.num = this.lastRecalcSlideIndex;
    refreshFields(this.ownDrawings);
  }
}
// The interface above only promises these members; here the methods of the groups and the setters
// of the table really reach the prototype.
addMethods(MasterSlide, groups);
fields.addSetters(MasterSlide.prototype);
registerObjectClass(historyitem_type_SlideMaster, () => new MasterSlide());
