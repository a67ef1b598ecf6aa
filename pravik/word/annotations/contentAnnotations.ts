import { methodsOf } from '../../common/base/methods.ts';
import type { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import type { CParagraphContentBase } from '../paragraph/items/CParagraphContentBase.ts';
import type { CBookmarksManager } from './CBookmarksManager.ts';

/** Marks in the text of a content. */
export const contentAnnotations = methodsOf<CDocumentContentBase>()({
  /** Hands the bookmark marks to the manager, in the order of the text. */
  UpdateBookmarks(manager: CBookmarksManager): void {
    const visit = (items: readonly CParagraphContentBase[]): void => {
      for (const item of items) {
        if (item.IsRun()) continue;
        if ('Content' in item && Array.isArray(item.Content)) visit(item.Content as CParagraphContentBase[]);
        else manager.ProcessBookmarkChar(item);
      }
    };
    for (const paragraph of this.GetAllParagraphs({ All: true })) visit(paragraph.Content);
  },
});
