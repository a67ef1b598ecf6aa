import {
  para_Bookmark,
  para_FieldChar,
  para_InstrText,
  para_PermEnd,
  para_PermStart,
} from '../../common/base/codes/paraItems.ts';
import type { CParagraphBookmark } from '../annotations/CParagraphBookmark.ts';
import type { ParagraphPermBase } from '../annotations/permissionMarks.ts';
import { fldchartype_Begin, fldchartype_Separate, type ParaFieldChar } from '../fields/ParaFieldChar.ts';
import type { CParagraphContentBase } from '../paragraph/items/CParagraphContentBase.ts';
import { allItems } from '../paragraph/items/itemWalks.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { ParaRun } from '../run/ParaRun.ts';

// What begins at one place of the text and ends at another may be cut through by a selection. A half of it would reach to
// the end of whatever text it comes into.

const isBookmark = (item: CParagraphContentBase): item is CParagraphBookmark => item.Type === para_Bookmark;

type Element = ParaRun['Content'][number];

/** Of fields that were cut apart only the text that they showed is left. */
export function dropHalfFields(paragraphs: readonly Paragraph[]): void {
  const halves = new Set<Element>();
  /** The marks and the codes of the fields that have begun. */
  const open: Element[][] = [];
  const runs: ParaRun[] = [];
  for (const paragraph of paragraphs)
    paragraph.CheckRunContent((run) => {
      let isOfField = false;
      for (const element of run.Content) {
        const field = open.at(-1);
        if (element.Type === para_InstrText) {
          if (field) field.push(element);
          else halves.add(element);
        } else if (element.Type === para_FieldChar) {
          const { CharType } = element as ParaFieldChar;
          if (CharType === fldchartype_Begin) open.push([element]);
          else if (!field) halves.add(element);
          else if (CharType === fldchartype_Separate) field.push(element);
          else open.pop();
        } else continue;
        isOfField = true;
      }
      if (isOfField) runs.push(run);
      return false;
    });
  for (const part of open.flat()) halves.add(part);
  if (!halves.size) return;
  for (const run of runs)
    for (let index = run.Content.length - 1; index >= 0; index--)
      if (halves.has(run.Content[index]!)) run.RemoveFromContent(index, 1);
}

export const isPermissionMark = (item: CParagraphContentBase): item is ParagraphPermBase =>
  item.Type === para_PermStart || item.Type === para_PermEnd;

const permissionsIn = (paragraphs: readonly Paragraph[]): ParagraphPermBase[] =>
  paragraphs.flatMap(({ Content }) => [...allItems(Content)].filter(isPermissionMark));

/** A bookmark of which only a part was copied stays where it is. */
export function dropHalfBookmarks(paragraphs: readonly Paragraph[]): void {
  const marks = paragraphs.flatMap(({ Content }) => [...allItems(Content)].filter(isBookmark));
  const idsOf = (isStart: boolean): Set<string> =>
    new Set(marks.flatMap((mark) => (mark.IsStart() === isStart ? mark.GetBookmarkId() : [])));
  const [starts, ends] = [idsOf(true), idsOf(false)];
  for (const mark of marks) {
    const id = mark.GetBookmarkId();
    if (!starts.has(id) || !ends.has(id)) mark.Parent?.RemoveFromContent(mark.GetPosInParent(), 1);
  }
}

/** Text may be edited by the same people as where it was copied, if all of their range came along. */
export function dropHalfPermissions(paragraphs: readonly Paragraph[]): void {
  const marks = permissionsIn(paragraphs);
  const idsOf = (type: number): Set<string | undefined> =>
    new Set(marks.flatMap((mark) => (mark.Type === type ? mark.getRangeId() : [])));
  const [starts, ends] = [idsOf(para_PermStart), idsOf(para_PermEnd)];
  for (const mark of marks) {
    const id = mark.getRangeId();
    if (starts.has(id) && ends.has(id)) continue;
    mark.Parent?.RemoveFromContent(mark.GetPosInParent(), 1);
  }
}

const mostIds = 2 ** 31;

/** A copy is a range of its own. */
export function renewPermissions(paragraphs: readonly Paragraph[]): void {
  const ids = new Map<string | undefined, string>();
  for (const mark of permissionsIn(paragraphs)) {
    const id = mark.getRangeId();
    if (!ids.has(id)) ids.set(id, String(Math.floor(Math.random() * mostIds)));
    const own = mark.Copy();
    own.rangeId = ids.get(id);
    mark.replaceBy(own);
  }
}
