/*
 * Lets a new text for a part, and the removal of a part, be undone and redone. A text travels as a
 * start, its pieces and an end, which must run in that order or exactly backwards: whichever end
 * comes first opens a list for the part, each piece adds to it, and the other end joins the list
 * and sets the text. Until then the part keeps its old text. Removal takes a single change, which
 * works on the manager's list.
 */
import {
  historyitem_CustomXml_ContentEnd,
  historyitem_CustomXml_ContentPart,
  historyitem_CustomXml_ContentStart,
  historyitem_CustomXmlManager_Remove,
} from '../base/codes/historyItems.ts';
import { g_oTableId } from '../base/globals.ts';
import type { CMemory } from '../base/memory/CMemory.ts';
import type { FT_Stream2 } from '../base/memory/FT_Stream2.ts';
import { text } from '../base/records/kinds.ts';
import { CChangesBase, registerChange } from '../history/changes/CChangesBase.ts';
import { CChangesBaseProperty } from '../history/changes/CChangesBaseProperty.ts';
import type { CustomXml } from './CustomXml.ts';
import type { CustomXmlManager } from './CustomXmlManager.ts';

/** The pieces of a new text that have come so far, from whichever end they come. */
const arriving = new WeakMap<CustomXml, string[]>();

/** Either end of the pieces of a text: the one behind the last piece puts them together. */
abstract class TextEnd extends CChangesBase<CustomXml> {
  protected begin(): void {
    arriving.set(this.Class, []);
  }
  /**
   * Undo meets the last piece first. A text of 2,500,000 characters makes three pieces of at most
   * 1,048,576; undoing collects them as 3, 2, 1, and reversing gives 1, 2, 3 again.
   */
  protected end(isBackwards: boolean): void {
    const pieces = arriving.get(this.Class);
    // Without a begin before it there is no list, and the text stays as it is instead of becoming
    // empty.
    if (!pieces) return;
    arriving.delete(this.Class);
    this.Class.isEdited = true;
    this.Class.addContentByXMLString((isBackwards ? pieces.reverse() : pieces).join(''));
  }
  WriteToBinary(_writer: CMemory): void {}
  ReadFromBinary(_reader: FT_Stream2): void {}
  override IsNeedRecalculate(): boolean {
    return false;
  }
}

export class CChangesCustomXmlContentStart extends TextEnd {
  Undo(): void {
    this.end(true);
  }
  Redo(): void {
    this.begin();
  }
  CreateReverseChange(): CChangesBase<CustomXml> {
    return new CChangesCustomXmlContentEnd(this.Class);
  }
  Copy(): this {
    return new CChangesCustomXmlContentStart(this.Class) as this;
  }
}

export class CChangesCustomXmlContentEnd extends TextEnd {
  Undo(): void {
    this.begin();
  }
  Redo(): void {
    this.end(false);
  }
  CreateReverseChange(): CChangesBase<CustomXml> {
    return new CChangesCustomXmlContentStart(this.Class);
  }
  Copy(): this {
    return new CChangesCustomXmlContentEnd(this.Class) as this;
  }
}

export class CChangesCustomXmlContentPart extends CChangesBaseProperty<CustomXml, string> {
  protected readonly kind = text;
  protected private_SetValue(piece: string | null | undefined): void {
    // Where the old or new text is the shorter one, its surplus pieces are empty and add nothing
    // to the joined text.
    arriving.get(this.Class)?.push(piece ?? '');
  }
  /** Each piece stands for itself. */
  override Merge(): boolean {
    return true;
  }
  override IsNeedRecalculate(): boolean {
    return false;
  }
}

/** A part is no longer one of the document. */
export class CChangesCustomXmlManagerRemove extends CChangesBase<CustomXmlManager> {
  constructor(
    manager: CustomXmlManager,
    private id = '',
    private part: CustomXml | null = null,
    private readonly isRemoval = true,
  ) {
    super(manager);
  }
  private apply(isRemoval: boolean): void {
    // The getter hands out the manager's own array, so changing it here changes what the manager
    // holds.
    const { xml } = this.Class;
    // A change read from binary carries just the id, so the part is looked up by it.
    const part = this.part ?? (g_oTableId.Get_ById(this.id) as CustomXml | null);
    const index = part ? xml.indexOf(part) : -1;
    // Removing a part that is already gone, or returning one that is already listed, does nothing.
    if (isRemoval && index >= 0) xml.splice(index, 1);
    else if (!isRemoval && part && index < 0) xml.push(part);
  }
  Undo(): void {
    this.apply(!this.isRemoval);
  }
  Redo(): void {
    this.apply(this.isRemoval);
  }
  WriteToBinary(writer: CMemory): void {
    writer.WriteString2(this.id);
  }
  ReadFromBinary(reader: FT_Stream2): void {
    this.id = reader.GetString2();
  }
  CreateReverseChange(): CChangesBase<CustomXmlManager> {
    return new CChangesCustomXmlManagerRemove(this.Class, this.id, this.part, !this.isRemoval);
  }
  Copy(): this {
    return new CChangesCustomXmlManagerRemove(this.Class, this.id, this.part, this.isRemoval) as this;
  }
  override IsNeedRecalculate(): boolean {
    return false;
  }
}

registerChange(historyitem_CustomXml_ContentStart, CChangesCustomXmlContentStart);
registerChange(historyitem_CustomXml_ContentPart, CChangesCustomXmlContentPart);
registerChange(historyitem_CustomXml_ContentEnd, CChangesCustomXmlContentEnd);
registerChange(historyitem_CustomXmlManager_Remove, CChangesCustomXmlManagerRemove);
