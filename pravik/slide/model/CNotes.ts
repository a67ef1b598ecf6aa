/*
 * Models a page of notes whose look hangs on a notes master. Its two flags are described once in a
 * table, from which their unset state, their copying and their setters come; the master is a plain
 * field with a change class of its own, through which setMaster records the old and the new value.
 * At load, the last two lines put the setters on the prototype and register how an empty page is
 * made for its type code.
 */
import {
  historyitem_Notes_Master,
  historyitem_Notes_ShowMasterPhAnim,
  historyitem_Notes_ShowMasterSp,
} from '../../common/base/codes/historyItems.ts';
import { historyitem_type_Notes } from '../../common/base/codes/objectTypes.ts';
import { TYPE_KIND } from '../../common/base/codes/placeholders.ts';
import { History } from '../../common/base/globals.ts';
import { registerObjectClass } from '../../common/base/ids/objectClasses.ts';
import { bool } from '../../common/base/records/kinds.ts';
import { RecordedFields, type RecordedMembers, recorded } from '../../common/format/base/recordedFields.ts';
import { propertyChange } from '../../common/history/changes/CChangesBaseProperty.ts';
import { objectById } from '../../common/history/changes/objectKinds.ts';
import type { ParentObjects } from '../../common/shapes/objects/types.ts';
import type { CNotesMaster } from './CNotesMaster.ts';
import { SlideBase } from './SlideBase.ts';

const table = {
  showMasterPhAnim: recorded(historyitem_Notes_ShowMasterPhAnim, bool),
  showMasterSp: recorded(historyitem_Notes_ShowMasterSp, bool),
};
const fields = new RecordedFields(table);

const CChangesNotesMaster = propertyChange(
  historyitem_Notes_Master,
  objectById<CNotesMaster>(),
  (notes: CNotes, master) => {
    // Sets the field directly, since setMaster would record a further change while this one is
    // being applied. A missing value becomes null.
    notes.Master = master ?? null;
  },
);

export interface CNotes extends RecordedMembers<typeof table> {}

/** The page with what the speaker notes beside a slide. */
export class CNotes extends SlideBase {
  readonly kind = TYPE_KIND.NOTES;
  Master: CNotesMaster | null = null;

  constructor() {
    super();
    fields.unset(this);
  }

  protected get basis(): CNotesMaster | null {
    return this.Master;
  }
  protected set basis(master: CNotesMaster | null) {
    this.Master = master;
  }

  override getObjectType(): number {
    return historyitem_type_Notes;
  }

  setMaster(master: CNotesMaster): void {
    // The change has to be made before the assignment, while the field still holds the old master.
    History.Add(new CChangesNotesMaster(this, this.Master, master));
    this.Master = master;
  }

  override fillObject(copy: this): void {
    // The copy refers to the same master, not to a duplicate, and no master change is recorded for
    // it.
    copy.Master = this.Master;
    super.fillObject(copy);
    fields.copy(this, copy);
  }

  get textWidth(): number | null {
    return this.presentation?.notesWidth ?? null;
  }

  getParentObjects(): ParentObjects {
    return { theme: this.Master?.Theme ?? null, slide: this, layout: null, master: this.Master };
  }
}
fields.addSetters(CNotes.prototype);
registerObjectClass(historyitem_type_Notes, () => new CNotes());
