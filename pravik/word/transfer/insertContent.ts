import { c_oKweSectionBreakType } from '../../common/base/codes/binary/documentProperties.ts';
import {
  para_Bookmark,
  para_Comment,
  para_Drawing,
  para_End,
  para_Math,
  para_RevisionMove,
} from '../../common/base/codes/paraItems.ts';
import {
  c_oKweRevisionsMove,
  reviewtype_Add,
  reviewtype_Common,
  reviewtype_Remove,
} from '../../common/base/codes/textFormatting.ts';
import { editor, g_oTableId } from '../../common/base/globals.ts';
import { sameLength } from '../../common/formatting/length.ts';
import { ReviewInfo } from '../../common/formatting/ReviewInfo.ts';
import { askAnew } from '../../common/shapes/objects/CSignatureLine.ts';
import { type CBookmarksManager, freeBookmarkName } from '../annotations/CBookmarksManager.ts';
import type { CComments } from '../annotations/CComments.ts';
import { CParagraphBookmark } from '../annotations/CParagraphBookmark.ts';
import type { ParaComment } from '../annotations/ParaComment.ts';
import { isFilled, isMarkedRemoved } from '../annotations/textPlaces.ts';
import type { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import { noteReferencesOf } from '../content/walk.ts';
import { copyControls } from '../controls/ControlAround.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { CDocumentContentElementBase } from '../document/CDocumentContentElementBase.ts';
import type { BlockElement } from '../document/documentServices.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import type { ParaMath } from '../math/ParaMath.ts';
import type { CFootEndnote } from '../notes/CFootEndnote.ts';
import type { NearPosition } from '../paragraph/caret/nearPosition.ts';
import type { CParagraphContentBase } from '../paragraph/items/CParagraphContentBase.ts';
import { allItems } from '../paragraph/items/itemWalks.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { isOwnNumber, noteOf, takeNotes } from '../run/elements/noteReferences.ts';
import type { DocumentPosition } from '../sections/CompareDocumentPositions.ts';
import { continuedNumbering } from '../sections/pageRecords.ts';
import { SectPr } from '../sections/SectPr.ts';
import type { CopiedComment, CSelectedContent } from './CSelectedContent.ts';
import type { FormerPlace } from './FormerPlace.ts';
import { takeLists } from './joinedLists.ts';
import { leadReferences } from './leadReferences.ts';
import { canGoOnIn, isSameLayout, keepHeaders, ownHeaders } from './pastedHeaders.ts';
import { registerBlock } from './registerBlocks.ts';
import { renewPermissions } from './wholeMarks.ts';

/** A place by its distance from the start of a paragraph, which holds while runs are parted and joined. */
interface Spot {
  paragraph: Paragraph;
  distance: number;
}

interface Block {
  element: BlockElement;
  /** The break behind the element came with it. */
  isWhole: boolean;
  /** The section that ends with it. */
  section: SectPr | null;
}

/** Puts content into the text at a place, and selects it or leaves the cursor behind it. */
export function insertContent(selected: CSelectedContent, { Paragraph: paragraph, ContentPos }: NearPosition): void {
  const content = paragraph.Parent as CDocumentContentBase | null;
  if (!content) return;
  const blocks = selected.Elements.map(({ Element, SelectedAll }) => ({
    element: withIds(Element, content, selected.IsNew),
    isWhole: SelectedAll || !Element.IsParagraph(),
    section: Element.IsParagraph() ? (Element as Paragraph).SectPr : null,
  }));
  copyControls(
    selected.Elements.map(({ Element }) => Element as CDocumentContentElementBase),
    blocks.map(({ element }) => element as CDocumentContentElementBase),
  );
  const isTracked = paragraph.bFromDocument && paragraph.LogicDocument?.IsTrackRevisions() === true;
  const note = paragraph.Parent?.IsFootnote?.() ? (content.GetTopDocumentContent() as object as CFootEndnote) : null;
  const takesNumber = note !== null && !note.CheckRunContent((run) => run.Content.some(isOwnNumber));
  for (const { element } of blocks) {
    markNew(element, isTracked, selected.IsMoveTrack());
    element.CheckRunContent(takeNotes);
    if (!takesNumber) dropOwnNumbers(element);
  }
  const elements = blocks.map(({ element }) => element);
  // The paragraph keeps the cursor in its place while marks before it go.
  paragraph.RemoveSelection();
  paragraph.Set_ParaContentPos(ContentPos, false, -1, -1, false);
  ownMarks(selected, elements, paragraph);
  const drawings = elements.flatMap((element) => element.GetAllDrawingObjects());
  const lone = selected.MoveDrawing ? null : loneDrawing(blocks);
  // One that was never laid out has none yet.
  const room = paragraph.getRoom() || Infinity;
  const closed = paragraph.GetClassesByPos(paragraph.Get_ParaContentPos()).find((item) => item.IsSolid());
  if (closed) paragraph.moveCursorBehind(closed);
  paragraph.leaveHiddenValue();
  const [only] = blocks;
  const isInline = blocks.length === 1 && !only!.isWhole;
  if (!isInline) selected.newLists = takeLists(paragraph, elements, selected.areCopies(), selected.FormerPlace);
  const [start, end] = isInline
    ? addItems(paragraph, only!.element as Paragraph)
    : addBlocks(content, paragraph, blocks, isTracked, selected);
  lone?.takeDocument(paragraph.LogicDocument);
  lone?.CheckFitToColumn(room);
  announceSignatures(drawings);
  for (const one of new Set([start.paragraph, end.paragraph])) one.Correct_Content();
  const last = placeOf(content, end, false);
  if (selected.Select && !selected.CursorInLastRun)
    content.SetSelectionByContentPositions(placeOf(content, start, true), last);
}

/** The number at the start of a note's text, with the blank behind it, says nothing anywhere else, and there only once. */
function dropOwnNumbers(block: BlockElement): void {
  let isBehind = false;
  block.CheckRunContent((run) => {
    for (let index = 0; index < run.Content.length; ) {
      const element = run.Content[index]!;
      const isNumber = isOwnNumber(element);
      if (isNumber || (isBehind && element.IsSpace())) run.RemoveFromContent(index, 1);
      else index++;
      isBehind = isNumber;
    }
    return false;
  });
}

/** What was taken without ids, to look at, gets them by being copied again; what is new gets them itself. */
function withIds(element: BlockElement, content: CDocumentContentBase, isNew: boolean): BlockElement {
  if (g_oTableId.Get_ById(element.Id) === element) return element;
  return isNew ? registerBlock(element, content) : element.Copy(content, { CopyReviewPr: true });
}

/** Under tracking all of it is new; the changes of the source stay behind. */
export function markNew(element: BlockElement, isTracked: boolean, isMoved: boolean): void {
  if (!isTracked) return;
  const infoOfNow = (): ReviewInfo => {
    const info = ReviewInfo.now();
    if (isMoved) info.SetMove(c_oKweRevisionsMove.MoveTo);
    return info;
  };
  element.CheckRunContent((run) => {
    run.SetReviewTypeWithInfo(reviewtype_Common);
    run.SetReviewTypeWithInfo(reviewtype_Add, infoOfNow(), false);
    return false;
  });
  // Fractions and the like are more than the runs in them.
  for (const equation of marksIn([element], para_Math))
    for (const item of (equation as ParaMath).Root.Content)
      if (!item.IsRun()) item.SetReviewTypeWithInfo(reviewtype_Add, infoOfNow());
}

/** Bookmarks, permissions and comments of copies are their own, or stay with the text that was copied. */
export function ownMarks(selected: CSelectedContent, blocks: readonly BlockElement[], target: Paragraph): void {
  if (!selected.MoveDrawing) dropKnownBookmarks(blocks, target, selected);
  if (selected.PermRangeMarks.length) renewPermissions(paragraphsIn(blocks));
  if (selected.CopyComments) copyComments(blocks, selected.CommentsMarks, target);
  if (!selected.IsMoveTrack()) leaveMoves(blocks);
}

/** What was moved while changes were tracked has one place that it left and one where it is: a copy is neither. */
function leaveMoves(blocks: readonly BlockElement[]): void {
  if (!marksIn(blocks, para_RevisionMove).length) return;
  for (const paragraph of paragraphsIn(blocks)) paragraph.removeAllMoveMarks();
  for (const block of blocks) {
    block.CheckRunContent((run) => {
      run.RemoveReviewMoveType();
      return false;
    });
  }
}

const paragraphsIn = (blocks: readonly BlockElement[]): Paragraph[] =>
  blocks.flatMap((block) => block.GetAllParagraphs({ All: true }) as Paragraph[]);

const marksIn = (blocks: readonly BlockElement[], type: number): CParagraphContentBase[] =>
  paragraphsIn(blocks).flatMap(({ Content }) => [...allItems(Content)].filter((item) => item.Type === type));

/**
 * A bookmark stays where it is: copies of its text have none. One whose text was cut comes with that; while its old text is
 * only marked as removed, both places have it, and it stays where the text will be. Text of other documents may have one
 * that a program happened to name alike: its references would lead to a place that has nothing to do with them.
 */
function dropKnownBookmarks(
  blocks: readonly BlockElement[],
  { LogicDocument: document }: Paragraph,
  selected: CSelectedContent,
): void {
  const marks = marksIn(blocks, para_Bookmark) as CParagraphBookmark[];
  if (marks.length === 0) return;
  document?.updateBookmarks?.();
  const manager = document?.GetBookmarksManager?.();
  if (!manager) return;
  const ends = new Map(marks.flatMap((mark) => (mark.IsStart() ? [] : [[mark.GetBookmarkId(), mark]])));
  const starts = marks.filter((mark) => mark.IsStart());
  const clashes = new Set(
    starts.filter((mark) => {
      const same = manager.getBookmarksByName(mark.GetBookmarkName());
      const isLeft = selected.IsMoveTrack() || same.every(isMarkedRemoved);
      return same.length > 0 && !(ends.has(mark.GetBookmarkId()) && isLeft);
    }),
  );
  const newNames = selected.IsForeign ? nameAnew(starts, clashes, manager, blocks) : null;
  for (const mark of starts) {
    const end = ends.get(mark.GetBookmarkId());
    const newName = newNames?.get(mark.GetBookmarkName());
    const old = clashes.has(mark) && !newName ? manager.GetBookmarkByName(mark.GetBookmarkName()) : null;
    if (old) {
      if (!(selected.IsMoved && end) && (isFilled(old) || isPlace(mark))) {
        for (const one of [mark, end]) one?.Parent?.RemoveFromContent(one.GetPosInParent(), 1);
        continue;
      }
      for (const one of old) one.Parent?.RemoveFromContent(one.GetPosInParent(), 1);
    }
    // Another bookmark may have the number: it would end with this one.
    const id = end && manager.GetNewBookmarkId();
    if (!id) continue;
    for (const one of [mark, end])
      one.replaceBy(new CParagraphBookmark(one.IsStart(), id, newName ?? one.GetBookmarkName()));
  }
}

/** New names for those bookmarks of another document that references come along for, and whose names are taken here. */
function nameAnew(
  starts: readonly CParagraphBookmark[],
  clashes: ReadonlySet<CParagraphBookmark>,
  manager: CBookmarksManager,
  blocks: readonly BlockElement[],
): Map<string, string> {
  const taken = new Set(starts.map((mark) => mark.GetBookmarkName().toLowerCase()));
  const names = new Map<string, string>();
  for (const mark of clashes) {
    const former = mark.GetBookmarkName();
    const name = manager.IsHiddenBookmark(former)
      ? manager.GetNewBookmarkNameRef()
      : freeBookmarkName(former, '_2', (one) => taken.has(one.toLowerCase()) || manager.HaveBookmark(one));
    names.set(former, name);
    taken.add(name.toLowerCase());
  }
  const notes = noteReferencesOf(blocks).flatMap((element) => noteOf(element)!.Content as BlockElement[]);
  const led = leadReferences(paragraphsIn([...blocks, ...notes]), names);
  return new Map([...names].filter(([former]) => led.has(former.toLowerCase())));
}

/** Whether a bookmark marks a place between letters: that was none of the text which was cut. */
function isPlace(start: CParagraphBookmark): boolean {
  const items = (start.Parent?.Content ?? []) as readonly CParagraphContentBase[];
  const next = items.slice(items.indexOf(start) + 1).find((item) => item.Type === para_Bookmark || !item.IsEmpty());
  if (next?.Type !== para_Bookmark) return false;
  const mark = next as CParagraphBookmark;
  return !mark.IsStart() && mark.GetBookmarkId() === start.GetBookmarkId();
}

/** A comment that was copied with its text is one of its own. */
function copyComments(blocks: readonly BlockElement[], copied: Record<string, CopiedComment>, target: Paragraph): void {
  const comments = target.LogicDocument?.GetCommentsManager?.() as CComments | null | undefined;
  if (!comments) return;
  const marks = marksIn(blocks, para_Comment) as ParaComment[];
  for (const [id, { Comment }] of Object.entries(copied)) {
    const copy = Comment.Copy();
    comments.Add(copy);
    editor?.sync_AddComment?.(copy.Id, copy.Data);
    for (const mark of marks) if (mark.GetCommentId() === id) mark.SetCommentId(copy.Id);
  }
}

/** The items of a paragraph go into the text around the cursor. */
function addItems(target: Paragraph, source: Paragraph): [start: Spot, end: Spot] {
  const spot = (): Spot => ({ paragraph: target, distance: target.distanceOf(target.Get_ParaContentPos()) });
  const start = spot();
  const items = source.Content.filter((item) => !(item.IsRun() && item.IsParaEndRun()));
  source.DeleteCommentOnRemove = false;
  source.RemoveFromContent(0, items.length);
  target.addItemsAtCursor(items);
  return [start, spot()];
}

/** The text around the cursor is parted; the first and the last paragraph join what is left of it on their side. */
function addBlocks(
  content: CDocumentContentBase,
  upper: Paragraph,
  blocks: readonly Block[],
  isTracked: boolean,
  { LastSection, FormerPlace, isForGap, IsCut }: CSelectedContent,
): [start: Spot, end: Spot] {
  const first = blocks[0]!.element;
  const isLineTaken = isForGap || (IsCut && !isTracked && FormerPlace?.isLeftLine(upper) === true);
  const place = upper.placeToPart();
  // Struck-out text before a table would keep a line of its own.
  const isStruck = !first.IsParagraph() && upper.isStruckUpTo(place);
  const lower = content.createParagraph();
  upper.Split(lower, isStruck ? upper.placeAtDistance(0) : place);
  content.Internal_Content_Add(upper.Index + 1, lower);
  if (isTracked) upper.GetParaEndRun()?.SetReviewTypeWithInfo(reviewtype_Add, ReviewInfo.now());
  const rest = [...blocks];
  let start: Spot | null = null;
  const sections = sectionsAround(upper, blocks, FormerPlace);
  const ending = sections?.isParted ? endOfTextBefore(upper) : null;
  if (first.IsParagraph() && ending !== upper) {
    rest.shift();
    if (upper.IsEmpty({ SkipAnchor: true, SkipComplexFields: true })) (first as Paragraph).CopyPr(upper);
    upper.Set_ParaContentPos(upper.Get_EndPos(false), false, -1, -1, false);
    [start] = addItems(upper, first as Paragraph);
  }
  const joined = rest.length && !rest.at(-1)!.isWhole ? (rest.pop()!.element as Paragraph) : null;
  for (const { element } of rest) content.Internal_Content_Add(lower.Index, element);
  lower.Set_ParaContentPos(lower.Get_StartPos(), false, -1, -1, false);
  const isRestEmpty = lower.IsEmpty();
  const behind = joined ? addItems(lower, joined)[1] : { paragraph: lower, distance: 0 };
  const text = endOfText(lower, start, isTracked) ?? behind;
  if (sections) keepSections(sections, { upper, ending, lower: isRestEmpty ? lower : null }, blocks, LastSection);
  const end = (isLineTaken && dropRest(lower)) || text;
  if (start) return [start, end];
  // A table takes the place of an empty paragraph, unless text that some people may edit begins there.
  if (upper.IsEmpty() && !upper.SectPr && upper.Content.every((item) => item.IsRun())) {
    content.RemoveFromContent(upper.Index, 1);
    if (isTracked) endLineAbove(content.Content[first.Index]!);
  }
  const firstText = content.Content[first.Index]!.FindParagraph(() => true);
  return [{ paragraph: firstText ?? lower, distance: 0 }, end];
}

/** The line that is left behind lines which came back to their place; two tables need one between them. */
function dropRest(lower: Paragraph): Spot | null {
  const { Next: next, Prev: above } = lower;
  const isNeeded = lower.SectPr !== null || (above?.IsTable() && next?.IsTable());
  const paragraph = next?.GetFirstParagraph();
  if (!paragraph || isNeeded || !lower.IsEmpty() || !lower.Content.every((item) => item.IsRun())) return null;
  (lower.Parent as CDocumentContentBase).RemoveFromContent(lower.Index, 1);
  // Pasted again, the lines follow each other.
  (paragraph.LogicDocument as CDocument).gap = next;
  return { paragraph, distance: 0 };
}

/**
 * The text of a shape, a cell or a control ends with what was put at its end, without the empty line that a page would have below it. An
 * empty line that was put there alone is meant, and lines that may be rejected need the old one behind them.
 */
function endOfText(lower: Paragraph, start: Spot | null, isTracked: boolean): Spot | null {
  const content = lower.Parent as CDocumentContentBase;
  const last = lower.Prev?.IsParagraph() ? (lower.Prev as Paragraph) : null;
  const isWithin = content.IsTableCellContent() || content.IsBlockLevelSdtContent();
  const isOnPage = lower.bFromDocument && (isTracked || !isWithin);
  if (isOnPage || lower.Next || !last || !lower.IsEmpty()) return null;
  const end = { paragraph: last, distance: last.distanceOf(last.Get_EndPos(false)) };
  if (last === start?.paragraph && end.distance === start.distance) return null;
  // Joined, not removed: bookmarks and comments may end there.
  content.ConcatParagraphs(last.Index);
  last.setMarkTextPr(last.TextPr.Value);
  return end;
}

/** The person was to join the line above to the one that a table now stands before: it ends there, also without the table. */
function endLineAbove({ Prev }: CDocumentContentElementBase): void {
  const above = Prev?.IsParagraph() ? (Prev as Paragraph) : null;
  const mark = above?.GetParaEndRun();
  const isOwn = mark?.GetReviewType() === reviewtype_Remove && mark.GetReviewInfo()?.IsCurrentUser() === true;
  if (isOwn && !above!.isStruckUpTo(above!.Get_EndPos(false))) mark.SetReviewType(reviewtype_Common);
}

/** The section that takes text with sections of its own. */
interface TakingSection {
  own: SectPr;
  /** The text before needs an end for its pages. */
  isParted: boolean;
  /** The text comes back to where it was. */
  former: FormerPlace | null;
}

function sectionsAround(upper: Paragraph, blocks: readonly Block[], taken: FormerPlace | null): TakingSection | null {
  const first = blocks.find(({ section }) => section)?.section;
  const document = upper.LogicDocument as CDocument | null;
  const sections = first && upper.isInDocumentFlow() ? document?.GetSections() : null;
  if (!first || !sections) return null;
  const own = sections.GetSectPrByElement(upper);
  if (blocks.some(({ section }) => section && !section.IsAllHdrFtrNull())) keepHeaders(own, document!);
  const former = taken?.isAt(upper, sections) ? taken : null;
  return { own, isParted: !former && !canGoOnIn(first, own), former };
}

/**
 * The paragraph that can end the pages before a place; null at the start of the document. A tracked change has one of its own,
 * with which it goes when it is rejected.
 */
function endOfTextBefore(upper: Paragraph): Paragraph | null {
  const before = upper.Prev as BlockElement | null;
  if (!upper.IsEmpty() || (before && !before.IsParagraph())) return upper;
  const paragraph = before as Paragraph | null;
  return paragraph && !paragraph.SectPr && paragraph.isEndKeptByRejecting() ? upper : paragraph;
}

/** The paragraphs in which text was put; the lower one only where nothing follows the text in it. */
interface Surroundings {
  upper: Paragraph;
  /** Ends the pages before the text. */
  ending: Paragraph | null;
  lower: Paragraph | null;
}

/** Sections that came with the text keep their pages and columns, and the text before and behind them its own. */
function keepSections(
  { own, former }: TakingSection,
  { upper, ending, lower }: Surroundings,
  blocks: readonly Block[],
  last: SectPr | null,
): void {
  const { Type: type } = own;
  const document = upper.LogicDocument as CDocument;
  const end = (block: BlockElement | null, section: SectPr | null): SectPr | null => {
    const paragraph = block?.IsParagraph() ? (block as Paragraph) : null;
    if (!section || !paragraph || paragraph.SectPr) return null;
    const copy = new SectPr(own.LogicDocument);
    copy.Copy(section);
    ownHeaders(copy, document);
    paragraph.Set_SectionPr(copy);
    return copy;
  };
  const isParted = end(ending, own) !== null;
  const ended = blocks.flatMap(
    ({ element, section }, index) =>
      end(index === 0 && element.IsParagraph() && ending !== upper ? upper : element, section) ?? [],
  );
  if (former) {
    former.letBeginAgain(own);
    return;
  }
  // Text before that was not parted begins as it did.
  if (!isParted) ended[0]?.Set_Type(type);
  keepPageNumbers(own, isParted, ended[0], document);
  if (!last) return;
  const rest = blocks.at(-1)!;
  const bottom = rest.isWhole ? rest.element : lower;
  if (isSameLayout(last, own) || !bottom?.IsParagraph()) {
    own.Set_Type(last.Type);
    return;
  }
  const content = upper.Parent as CDocumentContentBase;
  if (bottom === content.Content.at(-1)) {
    content.Internal_Content_Add(bottom.Index + 1, content.createParagraph());
    const mark = document.IsTrackRevisions() ? (bottom as Paragraph).GetParaEndRun() : null;
    mark?.SetReviewTypeWithInfo(reviewtype_Add, ReviewInfo.now());
  }
  end(bottom, last);
  if (Math.abs(last.PageSize.W - own.PageSize.W) < sameLength) own.Set_Type(c_oKweSectionBreakType.Continuous);
}

/**
 * Pages are counted anew where they were, and not once more in what comes between them or behind it. Numbers of another kind
 * have a beginning of their own.
 */
function keepPageNumbers(own: SectPr, isParted: boolean, first: SectPr | undefined, document: CDocument): void {
  const start = own.GetPageNumStart();
  const isSameKind = first?.GetPageNumFormat() === own.GetPageNumFormat();
  if (first && !isParted && start !== continuedNumbering) first.SetPageNumStart(start);
  else if (first && isSameKind && document.GetSections().Find(first) > 0) first.SetPageNumStart(continuedNumbering);
  if (isParted || first) own.SetPageNumStart(continuedNumbering);
}

/** The drawing in a line that is all that comes: it gets no larger than its column. */
function loneDrawing([block, ...others]: readonly Block[]): ParaDrawing | null {
  if (!block?.element.IsParagraph() || others.length) return null;
  const [drawing, ...further] = block.element.GetAllDrawingObjects();
  if (!drawing?.IsInline() || further.length) return null;
  const isWithMore = block.element.CheckRunContent((run) =>
    run.Content.some(({ Type }) => Type !== para_Drawing && Type !== para_End),
  );
  return isWithMore ? null : drawing;
}

function announceSignatures(drawings: readonly ParaDrawing[]): void {
  const shapes = drawings.flatMap((drawing) => drawing.signedShape() ?? []);
  for (const shape of shapes) askAnew(shape);
  const line = shapes.at(-1)?.signatureLine;
  if (line) editor?.sendEvent('kwe_onAddSignature', line.id);
}

/** The way to a place from the topmost content down. */
function placeOf(content: CDocumentContentBase, { paragraph, distance }: Spot, isStart: boolean): DocumentPosition {
  const path = paragraph.placeAtDistance(distance, isStart);
  paragraph.Set_ParaContentPos(path, false, -1, -1, false);
  paragraph.Document_SetThisElementCurrent(false);
  return content.GetContentPosition(false);
}
