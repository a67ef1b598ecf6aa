/*
 * Records changes to texts that a field keeps by kind, so that they can be undone, redone, copied,
 * reversed and carried in binary form. The shared base class holds the old and new text and does
 * all of this, while its subclasses only say how a text is put into the field. Each subclass is
 * registered under its own history item type.
 */
import {
  historyitem_PdfField_Actions,
  historyitem_PdfField_PushbuttonImage,
} from '../../common/base/codes/historyItems.ts';
import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { CChangesBase, registerChange } from '../../common/history/changes/CChangesBase.ts';
import type { CBaseField } from './CBaseField.ts';

/**
 * Marks what is absent, so that a missing text stays different from an empty one. Kind 3 with a
 * new text, no old one and no Color gives 1 + 8 = 9, followed by the kind and the new text.
 */
const flag = { color: 1, noKind: 2, noNew: 4, noOld: 8 } as const;

/** The change of a text that a field has several of, by kinds. */
abstract class TextOfKindChange extends CChangesBase<CBaseField> {
  /**
   * Only declared, so that no field initialiser runs after super() and resets a value set there.
   */
  declare Color?: boolean;

  constructor(
    Class: CBaseField,
    public Old?: string | undefined,
    public New?: string | undefined,
    protected kind?: number | undefined,
    Color?: boolean,
  ) {
    super(Class);
    if (Color !== undefined) this.Color = Color;
  }

  protected abstract setText(text: string | undefined): void;

  Undo(): void {
    this.setText(this.Old);
  }
  Redo(): void {
    this.setText(this.New);
  }

  WriteToBinary(writer: CMemory): void {
    const { kind, New, Old } = this;
    writer.WriteLong(
      (this.Color === false ? 0 : flag.color) |
        (kind === undefined ? flag.noKind : 0) |
        (New === undefined ? flag.noNew : 0) |
        (Old === undefined ? flag.noOld : 0),
    );
    if (kind !== undefined) writer.WriteLong(kind);
    if (New !== undefined) writer.WriteString2(New);
    if (Old !== undefined) writer.WriteString2(Old);
  }

  /**
   * Has to take the parts in the order in which WriteToBinary puts them: flags, kind, new text,
   * old text. Reading a part that its flag calls absent would shift all that follows.
   */
  ReadFromBinary(reader: FT_Stream2): void {
    this.FromLoad = true;
    const flags = reader.GetLong();
    this.Color = (flags & flag.color) !== 0;
    this.kind = flags & flag.noKind ? undefined : reader.GetLong();
    this.New = flags & flag.noNew ? undefined : reader.GetString2();
    this.Old = flags & flag.noOld ? undefined : reader.GetString2();
  }

  private like(old: string | undefined, now: string | undefined): this {
    // Builds the subclass at hand, so subclasses have to keep the constructor's parameters as they
    // are.
    const Like = this.constructor as new (...values: ConstructorParameters<typeof TextOfKindChange>) => this;
    return new Like(this.Class, old, now, this.kind, this.Color);
  }
  CreateReverseChange(): this {
    return this.like(this.New, this.Old);
  }
  Copy(): this {
    return this.like(this.Old, this.New);
  }
  override IsNeedRecalculate(): boolean {
    return false;
  }
}

/** The actions of one trigger. */
export class CChangesPDFAnnotActions extends TextOfKindChange {
  get TriggerType(): number | undefined {
    return this.kind;
  }
  protected setText(text: string | undefined): void {
    if (this.kind !== undefined) this.Class.takeActions(this.kind, text);
  }
}
registerChange(historyitem_PdfField_Actions, CChangesPDFAnnotActions);

/** One of the pictures of a button. */
export class CChangesPDFPushbuttonImage extends TextOfKindChange {
  get APType(): number | undefined {
    return this.kind;
  }
  protected setText(text: string | undefined): void {
    if (this.kind !== undefined) this.Class.takeImage(this.kind, text);
  }
}
registerChange(historyitem_PdfField_PushbuttonImage, CChangesPDFPushbuttonImage);
