/*
 * Checks what a document reports about the place of its cursor or selection. One test compares the
 * short answer for a selection over several paragraphs with the one that looks into all of them.
 * The other asks about an inline control and then about a table cell.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { documentOf, paragraphs, useHistory } from '../../../tests/editing.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { c_oKweSdtLockType } from '../../common/base/codes/binary/documentControls.ts';
import { CInlineLevelSdt } from '../controls/CInlineLevelSdt.ts';
import { CSelectedElementsInfo } from '../document/CSelectedElementsInfo.ts';
import { CTable } from '../table/CTable.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

test('a selection over paragraphs says more when all of it is asked for', () => {
  const document = documentOf('a[b/c]d');
  document.TrackRevisions = true;
  document.Remove(1);
  document.SelectAll();
  // Two selected elements with a default info only set the mixed flag. Neither paragraph is looked
  // into, so no paragraph is reported.
  const part = document.GetSelectedElementsInfo();
  expect([part.IsMixedSelection(), part.GetParagraph()]).toEqual([true, null]);
  // With the flag both paragraphs report into the same info, and the later one, at index 1, is the
  // one that stays.
  const all = document.GetSelectedElementsInfo(new CSelectedElementsInfo({ CheckAllSelection: true }));
  expect(all.GetParagraph()).toBe(paragraphs(document)[1]);
  expect([all.HaveRemovedInReview(), all.HaveNotReviewedContent(), all.HaveAddedInReview()]).toEqual([
    true,
    true,
    false,
  ]);
});

test('the control and the table around the cursor', () => {
  const document = documentOf('go [there] now');
  const [paragraph] = paragraphs(document);
  const control = new CInlineLevelSdt();
  expect(paragraph!.wrapSelection(control)).toBe(true);
  control.SetContentControlLock(c_oKweSdtLockType.SdtContentLocked);
  const info = document.GetSelectedElementsInfo();
  expect([info.GetInlineLevelSdt(), info.CanEditInlineSdts(), info.CanEditBlockSdts()]).toEqual([control, false, true]);
  const table = new CTable(null, document, true, 1, 2, [50, 50]);
  document.AddToContent(0, table);
  // The table was put at index 0, so the start of the document is now inside its first cell.
  // Without a cell selection no single cell is reported, only the paragraph in it.
  document.RemoveSelection();
  document.MoveCursorToStartPos();
  const inTable = document.GetSelectedElementsInfo();
  expect([inTable.IsInTable(), inTable.GetParagraph()?.IsTableCellContent(), inTable.GetSingleCell()]).toEqual([
    true,
    true,
    null,
  ]);
});
