import type { CChangesBase } from '../../history/changes/CChangesBase.ts';
import { CBaseFormatObject, type IdMap } from './CBaseObject.ts';
import { RecordedFields, type RecordedMembers, type RecordedTable } from './recordedFields.ts';

export { ownedObject, recorded } from './recordedFields.ts';

/** What the history asks of every object with recorded setters. */
interface RecordedObject {
  /** Passes on that a field changed: by a command, an undo, a redo or a co-author. */
  Refresh_RecalcData(change: Pick<CChangesBase, 'Type'>): void;
}

/**
 * The base class of an object with an id whose fields are changed one by one: each field has a setter that records the
 * change, and a copy is filled through the setters too. An unset field is null.
 * `class CXfrm extends formatObject(historyitem_type_Xfrm, { offX: recorded(historyitem_Xfrm_SetOffX, double), … }) {}`
 */
export function formatObject<Table extends RecordedTable>(
  objectType: number,
  table: Table,
): new () => CBaseFormatObject & RecordedObject & RecordedMembers<Table> {
  const fields = new RecordedFields(table);

  class Base extends CBaseFormatObject {
    constructor() {
      super();
      fields.unset(this);
    }

    override getObjectType(): number {
      return objectType;
    }

    override fillObject(copy: this, idMap?: IdMap): void {
      fields.copy(this, copy, idMap);
    }

    Refresh_RecalcData(change: Pick<CChangesBase, 'Type'>): void {
      fields.refresh(this, change);
    }
  }
  fields.addSetters(Base.prototype);
  return Base as unknown as new () => CBaseFormatObject & RecordedObject & RecordedMembers<Table>;
}
