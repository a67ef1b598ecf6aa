/*
 * Ties a record of added or removed items to the list of the container that it belongs to. For one
 * item at a time it sets the links of an added one, moves the cursor and selection by one place
 * and tells the paragraph, without writing a new record to the history.
 */
import { CChangesContentBase } from '../../../common/history/changes/CChangesContentBase.ts';
import type { CParagraphContentBase } from './CParagraphContentBase.ts';
import type { CParagraphContentWithParagraphLikeContent } from './CParagraphContentWithParagraphLikeContent.ts';

/** Items that were added to an item, or removed from it. Each kind of item registers classes of its own. */
export abstract class ContainerContentChange extends CChangesContentBase<
  CParagraphContentWithParagraphLikeContent,
  CParagraphContentBase
> {
  protected private_GetChangedArray(): CParagraphContentBase[] {
    return this.Class.Content;
  }

  /**
   * Parent and paragraph are set before the runs are told to renew their formatting; a removed
   * item keeps its links here.
   */
  protected override private_OnChange(item: CParagraphContentBase, position: number, isAdded: boolean): void {
    const container = this.Class;
    if (isAdded) {
      item.SetParent(container);
      item.SetParagraph(container.Paragraph);
      item.Recalc_RunsCompiledPr();
      container.private_UpdateSelectionPosOnAdd(position, 1);
    } else container.private_UpdateSelectionPosOnRemove(position, 1);
    container.afterListChange([item]);
  }
}

export type ContainerChangeClass = new (
  container: CParagraphContentWithParagraphLikeContent,
  position?: number,
  items?: CParagraphContentBase[],
  isAdd?: boolean,
) => ContainerContentChange;
