/*
 * Models the master that pages of notes refer to. The style of the notes and hf are recorded
 * fields that come from one table, while the theme is a plain field beside them. The constructor
 * leaves the recorded fields unset, and the setters reach the prototype only when the module has
 * loaded to its end, where the class is also registered under its type code.
 */
import {
  historyitem_NotesMaster_HF,
  historyitem_NotesMaster_NotesStyle,
} from '../../common/base/codes/historyItems.ts';
import { historyitem_type_NotesMaster } from '../../common/base/codes/objectTypes.ts';
import { TYPE_KIND } from '../../common/base/codes/placeholders.ts';
import { registerObjectClass } from '../../common/base/ids/objectClasses.ts';
import {
  ownedObject,
  RecordedFields,
  type RecordedMembers,
  recorded,
} from '../../common/format/base/recordedFields.ts';
import type { HF } from '../../common/format/masters/HF.ts';
import { textListStyle } from '../../common/format/text/TextListStyle.ts';
import type { CTheme } from '../../common/format/theme/CTheme.ts';
import type { ParentObjects } from '../../common/shapes/objects/types.ts';
import { SlideBase } from './SlideBase.ts';

const table = {
  notesStyle: recorded(historyitem_NotesMaster_NotesStyle, textListStyle),
  hf: recorded(historyitem_NotesMaster_HF, ownedObject<HF>()),
};
const fields = new RecordedFields(table);

export interface CNotesMaster extends RecordedMembers<typeof table> {}

/** What the pages of notes have in common. */
export class CNotesMaster extends SlideBase {
  readonly kind = TYPE_KIND.NOTES_MASTER;
  Theme: CTheme | null = null;
  /** The place of the theme among those of the file. */
  themePlace: number | null = null;

  constructor() {
    super();
    fields.unset(this);
  }

  /**
   * What this object is based on is its theme, whereas the same accessor in CNotes gives the
   * master.
   */
  protected get basis(): CTheme | null {
    return this.Theme;
  }
  protected set basis(theme: CTheme | null) {
    this.Theme = theme;
  }

  override getObjectType(): number {
    return historyitem_type_NotesMaster;
  }

  setTheme(theme: CTheme | null): void {
    this.Theme = theme;
  }

  getParentObjects(): ParentObjects {
    // It names itself as the master, so whoever asks gets the same shape as from a page of notes,
    // with no slide or layout.
    return { theme: this.Theme, slide: null, layout: null, master: this };
  }
}
fields.addSetters(CNotesMaster.prototype);
registerObjectClass(historyitem_type_NotesMaster, () => new CNotesMaster());
