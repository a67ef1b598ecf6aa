import type { CDocument } from '../document/CDocument.ts';
import { type Bookmark, longestName } from './CBookmarksManager.ts';

// Files have no tracked changes of bookmarks. Where a comparison finds one around other words, the one that counts later has
// a hidden name until all changes are settled.

/** A bookmark of the older version comes back when all is rejected, one of the newer when all is accepted. */
const prefixes = { rejected: '_Was_', accepted: '_Next_' } as const;

export const isWaiting = (name: string): boolean => Object.values(prefixes).some((prefix) => name.startsWith(prefix));

/** Gives a bookmark its hidden name; false where that is too long for other programs. */
export function letWait([start, end]: Bookmark, until: keyof typeof prefixes): boolean {
  const name = prefixes[until] + start.GetBookmarkName();
  if (name.length > longestName) return false;
  for (const mark of [start, end]) mark.ChangeBookmarkName(name);
  return true;
}

const remove = (marks: Bookmark): void => {
  for (const mark of marks) mark.Parent?.RemoveFromContent(mark.GetPosInParent(), 1);
};

/** All changes have been settled: the bookmarks that waited for that take their names, the others go. */
export function endWaiting(document: CDocument, isAccepted: boolean): void {
  const prefix = isAccepted ? prefixes.accepted : prefixes.rejected;
  const manager = document.GetBookmarksManager();
  manager.Update();
  const waiting = manager.Bookmarks.filter(([start]) => isWaiting(start.GetBookmarkName()));
  for (const marks of waiting) {
    const hidden = marks[0].GetBookmarkName();
    if (!hidden.startsWith(prefix)) {
      remove(marks);
      continue;
    }
    const name = hidden.slice(prefix.length);
    for (const one of manager.getBookmarksByName(name)) remove(one);
    for (const mark of marks) mark.ChangeBookmarkName(name);
  }
}
