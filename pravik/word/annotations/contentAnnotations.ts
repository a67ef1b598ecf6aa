import { methodsOf } from '../../common/base/methods.ts';
import type { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import { allItems } from '../paragraph/items/itemWalks.ts';
import type { CBookmarksManager } from './CBookmarksManager.ts';

/** Marks in the text of a content. */
export const contentAnnotations = methodsOf<CDocumentContentBase>()({
  /** Hands the bookmark marks to the manager, in the order of the text. */
  UpdateBookmarks(manager: CBookmarksManager): void {
    for (const paragraph of this.GetAllParagraphs({ All: true }))
      for (const item of allItems(paragraph.Content)) manager.ProcessBookmarkChar(item);
  },
});
