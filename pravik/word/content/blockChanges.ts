/*
 * Records the adding and removing of block elements in a content and keeps the content consistent
 * whenever such a record is applied. The shared base class supplies the list and the follow-up
 * work: links, numbering, indexes, cursor, sections and the recalculated flag. The subclasses
 * settle only the direction, through the last constructor argument. At module load each exported
 * class is registered under its own history item type.
 */
import * as items from '../../common/base/codes/historyItems.ts';
import { type ChangeColor, registerChange } from '../../common/history/changes/CChangesBase.ts';
import { CChangesContentBase } from '../../common/history/changes/CChangesContentBase.ts';
import type { CDocumentContentElementBase } from '../document/CDocumentContentElementBase.ts';
import type { CDocumentContentBase } from './CDocumentContentBase.ts';

/** Block elements that were added to a content, or removed from it. */
abstract class BlockChange extends CChangesContentBase<CDocumentContentBase, CDocumentContentElementBase> {
  protected private_GetChangedArray(): CDocumentContentElementBase[] {
    return this.Class.Content;
  }

  protected override private_OnChange(element: CDocumentContentElementBase, position: number, isAdded: boolean): void {
    const content = this.Class;
    content.linkAround(position);
    content.private_RecalculateNumbering([element]);
    // Two people may have put it there: one of the places is left.
    const left = isAdded ? -1 : content.Content.indexOf(element);
    // Reindexing starts at the lower of the two places. An element removed at 5 that still stands
    // at 2 gives a start of 2; one that is gone gives -1 from indexOf, so the start is the removal
    // position.
    content.private_ReindexContent(left < 0 ? position : Math.min(left, position));
    content.OnContentChange();
    // Skipped while Load runs, since the cursor and selection would otherwise be shifted for the
    // same change a second time.
    if (!this.isLoading) {
      if (isAdded) content.private_UpdateSelectionPosOnAdd(position, 1);
      else content.private_UpdateSelectionPosOnRemove(position, 1);
    }
    if (isAdded) content.UpdateSectionsAfterAdd([element]);
    content.SetIsRecalculated(false);
  }

  /** A co-author's change moves the places of the document itself, which the co-editing manager keeps. */
  private isLoading = false;

  override Load(color?: ChangeColor): void {
    // Must be set before super.Load, because private_OnChange reads it.
    this.isLoading = true;
    super.Load(color);
    this.isLoading = false;
  }

  protected override removeAt(list: CDocumentContentElementBase[], position: number): void {
    const element = list[position];
    // The sections are told while the element is still in the list, so this has to come before
    // super.removeAt. A position past the end finds no element and skips the step.
    if (element) this.Class.UpdateSectionsBeforeRemove([element], false);
    super.removeAt(list, position);
  }
}

abstract class AddBlock extends BlockChange {
  constructor(content: CDocumentContentBase, position?: number, elements?: CDocumentContentElementBase[]) {
    super(content, position, elements, true);
  }
}

abstract class RemoveBlock extends BlockChange {
  constructor(content: CDocumentContentBase, position?: number, elements?: CDocumentContentElementBase[]) {
    super(content, position, elements, false);
  }
}

export class CChangesDocumentContentAddItem extends AddBlock {}
export class CChangesDocumentContentRemoveItem extends RemoveBlock {}
export class CChangesDocumentAddItem extends AddBlock {}
export class CChangesDocumentRemoveItem extends RemoveBlock {}

registerChange(items.historyitem_DocumentContent_AddItem, CChangesDocumentContentAddItem);
registerChange(items.historyitem_DocumentContent_RemoveItem, CChangesDocumentContentRemoveItem);
registerChange(items.historyitem_Document_AddItem, CChangesDocumentAddItem);
registerChange(items.historyitem_Document_RemoveItem, CChangesDocumentRemoveItem);

export type BlockChangeClass = new (
  content: CDocumentContentBase,
  position?: number,
  elements?: CDocumentContentElementBase[],
) => BlockChange;
