/*
 * Gathers the bookmark marks of all parts of the document for the manager, and tells it when they
 * are out of date.
 */
import { methodsOf } from '../../common/base/methods.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { CBookmarksManager } from './CBookmarksManager.ts';

/** The bookmarks of the document. */
export const documentAnnotations = methodsOf<CDocument>()({
  GetBookmarksManager(): CBookmarksManager {
    return this.BookmarksManager;
  },

  /** Marks have come or gone. */
  updateBookmarks(): void {
    this.BookmarksManager.SetNeedUpdate(true);
  },

  UpdateBookmarks(manager: CBookmarksManager): void {
    // One bracket spans sections, main text and notes, so ids and names are matched across the
    // whole document.
    manager.BeginCollectingProcess();
    this.SectionsInfo.UpdateBookmarks(manager);
    this.mainText('UpdateBookmarks', manager);
    for (const notes of [this.Footnotes, this.Endnotes])
      for (const note of notes.getList()) note.UpdateBookmarks(manager);
    manager.EndCollectingProcess();
  },
});
