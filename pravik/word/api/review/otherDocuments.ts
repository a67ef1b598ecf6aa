import { sha512 } from '@noble/hashes/sha2.js';
import { c_oSerTableTypes as Table } from '../../../common/base/codes/binary/documentBinary.ts';
import {
  historydescription_Document_CompareDocuments,
  historydescription_Document_MergeDocuments,
} from '../../../common/base/codes/historyDescriptions.ts';
import { para_Bookmark, para_Comment, para_RevisionMove } from '../../../common/base/codes/paraItems.ts';
import { g_image_loader, g_oDocumentUrls } from '../../../common/base/globals.ts';
import { unpack } from '../../../common/base/memory/binaryEnvelope.ts';
import { items } from '../../../common/base/memory/itemFraming.ts';
import type { OtherDocument } from '../../../common/base/viewerPage.ts';
import { CFont, FontPickerByCharacter } from '../../../common/fonts/selection/FontPickerByCharacter.ts';
import { ReviewInfo } from '../../../common/formatting/ReviewInfo.ts';
import type { CRunElementBase } from '../../../common/formatting/text/CRunElementBase.ts';
import { ExecuteNoHistory } from '../../../common/history/ExecuteNoHistory.ts';
import { asStored } from '../../../common/images/photoOrientation.ts';
import { sendImgUrls, type UploadedImage } from '../../../common/images/uploadImages.ts';
import { DocumentInformation } from '../../../common/properties/DocumentInformation.ts';
import { adoptNames } from '../../../exchange/clipboard/adoptContent.ts';
import { type DocumentPayload, readDocumentPayload } from '../../../exchange/clipboard/documentPayload.ts';
import { fontsOfPaste } from '../../../exchange/clipboard/fontsOfPaste.ts';
import { PasteProcessor } from '../../../exchange/clipboard/PasteProcessor.ts';
import {
  acceptAll,
  allBlocksOf,
  blocksIn,
  blocksOf,
  isMarked,
  sectionsOf,
  withHeaders,
} from '../../../exchange/clipboard/payloadTexts.ts';
import type { Bookmark } from '../../annotations/CBookmarksManager.ts';
import type { CComment } from '../../annotations/CComment.ts';
import type { CParagraphBookmark } from '../../annotations/CParagraphBookmark.ts';
import { sayingOf, withOtherAnswers } from '../../annotations/mergeCommentData.ts';
import type { ParaComment } from '../../annotations/ParaComment.ts';
import { isMarkedAdded, isMarkedRemoved } from '../../annotations/textPlaces.ts';
import { isWaiting, letWait } from '../../annotations/waitingBookmarks.ts';
import { documentSignature } from '../../binary/BinaryFileReader.ts';
import { takePlaceholders } from '../../binary/glossary.ts';
import type { ComparisonOptions } from '../../compare/ComparisonOptions.ts';
import type { Clash } from '../../compare/clashes.ts';
import { DocumentComparison } from '../../compare/DocumentComparison.ts';
import type { ReadingRules } from '../../compare/documentTree.ts';
import { HeadersComparison } from '../../compare/HeadersComparison.ts';
import type { Marking } from '../../compare/markText.ts';
import { pictureOf } from '../../compare/textSymbols.ts';
import { turnAround } from '../../compare/turnAround.ts';
import type { CDocumentContent } from '../../content/CDocumentContent.ts';
import { drawingsOf, noteReferencesOf, paragraphsOf, runsOf, tablesOf } from '../../content/walk.ts';
import type { CDocument } from '../../document/CDocument.ts';
import type { BlockElement } from '../../document/documentServices.ts';
import type { ParaDrawing } from '../../drawing/ParaDrawing.ts';
import type { CFootEndnote } from '../../notes/CFootEndnote.ts';
import { copyNotesOf } from '../../notes/copyNotes.ts';
import { allItems } from '../../paragraph/items/itemWalks.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import type { CParaRevisionMove } from '../../review/moveMarks.ts';
import { noteOf } from '../../run/elements/noteReferences.ts';
import type { SectPr } from '../../sections/SectPr.ts';
import type { CStyle } from '../../styles/CStyle.ts';
import { CSelectedElement } from '../../transfer/CSelectedElement.ts';
import type { kwe_docs_api } from '../kwe_docs_api.ts';

// Another document beside the open one: to compare with it, or to take its text.

type LastChange = Pick<DocumentInformation['Core'], 'lastModifiedBy' | 'modified'>;

/** Who changed the other document last, and when. */
function lastChangeOf(binary: Uint8Array): LastChange {
  const information = new DocumentInformation();
  const stream = unpack(documentSignature, binary);
  const read = (): void => {
    if (stream) items.read(stream, stream.GetLong(), (table) => void information.read(Table, table, stream));
  };
  ExecuteNoHistory(read, null, []);
  return information.Core;
}

/** The author of a document's last change; else the person at work. */
function authorOf({ lastModifiedBy, modified }: LastChange): ReviewInfo {
  const info = ReviewInfo.now();
  if (!lastModifiedBy) return info;
  info.UserId = '';
  info.UserName = lastModifiedBy;
  if (modified) info.DateTime = modified.getTime();
  return info;
}

/** Leaves the styles and lists that the text uses. */
function dropUnused(payload: DocumentPayload): void {
  const blocks = allBlocksOf(payload);
  const used = new Set<string>();
  const { styles, numbering } = payload;
  const useStyle = (id: string | null | undefined): void => {
    if (!id || used.has(id)) return;
    used.add(id);
    const style = styles.get(id);
    for (const next of [style?.BasedOn, style?.Link, style?.Next]) useStyle(next);
  };
  for (const { Pr } of paragraphsOf(blocks)) useStyle(Pr.PStyle);
  for (const { Pr } of runsOf(blocks)) useStyle(Pr.RStyle);
  for (const { TableStyle } of tablesOf(blocks)) useStyle(TableStyle);
  payload.styles = new Map([...styles].filter(([id]) => used.has(id)));
  const lists = new Set(paragraphsOf(blocks).map(({ Pr }) => Pr.NumPr?.NumId));
  for (const { ParaPr } of payload.styles.values()) lists.add(ParaPr.NumPr?.NumId);
  for (const id of Object.keys(numbering.Num)) if (!lists.has(id)) delete numbering.Num[id];
}

/** What somebody has moved counts as removed here and added there: of both places, the open document may know only one. */
function endMoves(payload: DocumentPayload): void {
  const blocks = allBlocksOf(payload);
  for (const { Content } of paragraphsOf(blocks))
    for (const item of [...allItems(Content)])
      if (item.Type === para_RevisionMove) (item as CParaRevisionMove).RemoveThisMarkFromDocument();
  for (const run of runsOf(blocks)) {
    run.RemoveReviewMoveType();
    for (const element of [...run.Content])
      if (element.Type === para_RevisionMove) run.RemoveFromContent(run.Content.indexOf(element), 1, true);
  }
}

/** Pictures are known by what they show, under whatever names. */
async function nameByContent(ids: Iterable<string>): Promise<Map<string, string>> {
  const names = new Map<string, string>();
  const name = async (id: string): Promise<void> => {
    try {
      const response = await fetch(g_image_loader.getFullImageSrc2(id));
      names.set(id, String(sha512(new Uint8Array(await response.arrayBuffer()))));
    } catch {
      // A linked picture is known by its address.
    }
  };
  await Promise.all(Array.from(new Set(ids), name));
  return names;
}

const picturesOf = (drawings: readonly ParaDrawing[]): string[] =>
  drawings.flatMap((drawing) => pictureOf(drawing) ?? []);

const pictureType = (name: string): string => {
  const ending = name.slice(name.lastIndexOf('.') + 1).toLowerCase();
  return `image/${{ jpg: 'jpeg', svg: 'svg+xml' }[ending] ?? ending}`;
};

/** Takes the pictures of the other document into the open one, but for those that it has: `known` names them by content. */
async function takePictures(
  api: kwe_docs_api,
  { images }: DocumentPayload,
  { pictures }: OtherDocument,
  known: ReadonlyMap<string, string> = new Map(),
): Promise<void> {
  const ids = new Map<string, string>();
  const missing: string[] = [];
  for (const name of new Set(images.map(({ Url }) => Url))) {
    const bytes = pictures.get(name);
    if (!bytes) continue;
    const own = known.get(String(sha512(bytes)));
    if (own) ids.set(name, own);
    else missing.push(name);
  }
  const addresses = missing.map((name) =>
    URL.createObjectURL(asStored(new Blob([pictures.get(name)!], { type: pictureType(name) }), pictures.get(name)!)),
  );
  const taken = await new Promise<UploadedImage[]>((done) => sendImgUrls(api, addresses, done));
  for (const [index, { url, path }] of taken.entries()) {
    URL.revokeObjectURL(addresses[index]!);
    if (url) ids.set(missing[index]!, g_oDocumentUrls.imagePath2Local(path));
  }
  for (const image of images) {
    const id = ids.get(image.Url);
    if (id) image.SetUrl(id);
  }
}

/** Gives what puts the text of the other document at the cursor; null where it could not be read. */
export async function prepareOther(api: kwe_docs_api, other: OtherDocument): Promise<(() => void) | null> {
  const { logicDocument: document } = api;
  const payload = document && readDocumentPayload(other.binary, document);
  if (!payload) return null;
  await takePictures(api, payload, other);
  return () => new PasteProcessor(api, document).pasteDocumentContent(payload);
}

/** References that came along have notes of their own; `known` are those that were here. */
function adoptNotes(document: CDocument, known: readonly CFootEndnote[]): void {
  const isForeign = (element: CRunElementBase): boolean => {
    const note = noteOf(element);
    return note !== null && !known.includes(note);
  };
  copyNotesOf(noteReferencesOf(document.Content).filter(isForeign), document);
}

/**
 * Comments that came along become this document's; of those that both have, the answers do, unless they are older: somebody may have
 * removed them since. Half a comment is none.
 */
function adoptComments(
  api: kwe_docs_api,
  document: CDocument,
  { comments }: DocumentPayload,
  { isOwnNewer }: Marking,
): void {
  // People may say the same of several places.
  const known = new Map<string, CComment[]>();
  for (const comment of Object.values(document.Comments.GetAllComments())) {
    const saying = sayingOf(comment.Data);
    known.set(saying, [...(known.get(saying) ?? []), comment]);
  }
  const marks = paragraphsOf(document.Content).flatMap(({ Content }) =>
    [...allItems(Content)].filter((item): item is ParaComment => item.Type === para_Comment),
  );
  for (const [id, comment] of Object.entries(comments.GetAllComments())) {
    const own = marks.filter((mark) => mark.GetCommentId() === id);
    const isWhole = own.some((mark) => mark.IsCommentStart()) && own.some((mark) => !mark.IsCommentStart());
    const same = known.get(sayingOf(comment.Data))?.shift();
    const answered = same && !isOwnNewer && withOtherAnswers(same.Data, comment.Data);
    if (answered) document.EditComment(same.Id, answered);
    if (isWhole && !same) {
      const copy = comment.Copy();
      document.Comments.Add(copy);
      for (const mark of own) mark.SetCommentId(copy.Id);
      api.sync_AddComment(copy.Id);
    } else for (const mark of own) mark.Parent?.RemoveFromContent(mark.GetPosInParent(), 1);
  }
}

/** Asks whether the tracked changes count as accepted. */
const askToAccept = (api: kwe_docs_api): Promise<boolean> =>
  new Promise((answer) => {
    api.sendEvent('kwe_onAcceptChangesBeforeCompare', answer);
  });

/** Which of two documents is the newer version; null where the person doesn't go on. */
export type NewerVersion = 'open' | 'other' | null;

/**
 * Where the other document is the older one, the person says which version the changes are to lead to. What was changed just
 * now is newer than any file, also than one that doesn't say when it was written.
 */
async function askForNewer(api: kwe_docs_api, own: LastChange, { modified }: LastChange): Promise<NewerVersion> {
  const isOlder = api.isDocumentModified() || (modified && own.modified && modified < own.modified);
  if (!isOlder) return 'other';
  return new Promise((answer) => {
    api.sendEvent('kwe_onCompareWithOlder', modified ?? null, answer);
  });
}

/** What people have written between the text and its notes. Lines alone are the same in all documents. */
function compareSeparators(
  document: CDocument,
  { separators = [] }: DocumentPayload,
  rules: ReadingRules,
): DocumentComparison[] {
  const all = { WithRemoved: true };
  return separators.flatMap(({ isOfFootnotes, name, note }) => {
    const own = (isOfFootnotes ? document.Footnotes : document.Endnotes)[name];
    if (!own || own.GetText(all) === note.GetText(all)) return [];
    return new DocumentComparison(own, note.Content as BlockElement[], rules);
  });
}

const bookmarksIn = (blocks: readonly BlockElement[]): CParagraphBookmark[] =>
  paragraphsOf(blocks).flatMap(({ Content }) =>
    [...allItems(Content)].filter((item): item is CParagraphBookmark => item.Type === para_Bookmark),
  );

const endsOf = (marks: readonly CParagraphBookmark[]): Map<string, CParagraphBookmark> =>
  new Map(marks.flatMap((mark) => (mark.IsStart() ? [] : [[mark.BookmarkId, mark]])));

/**
 * Gives the bookmarks of the other text ids that the document does not know: they come along with new text. `all` tells what
 * each of them stands around, `unknown` which names are new.
 */
function renewBookmarks(
  document: CDocument,
  payload: DocumentPayload,
): { all: ReadonlyMap<string, string>; unknown: ReadonlySet<string> } {
  document.updateBookmarks();
  const manager = document.GetBookmarksManager();
  const ids = new Map<string, string>();
  const unknown = new Set<string>();
  const marks = bookmarksIn(allBlocksOf(payload));
  for (const mark of marks) {
    const id = ids.get(mark.BookmarkId) ?? String(manager.GetNewBookmarkId());
    ids.set(mark.BookmarkId, id);
    mark.BookmarkId = id;
    if (mark.IsStart() && !manager.getBookmarksByName(mark.GetBookmarkName()).length) unknown.add(id);
  }
  const ends = endsOf(marks);
  const textOf = (start: CParagraphBookmark): string => {
    const end = ends.get(start.BookmarkId);
    return end ? manager.GetBookmarkText([start, end]) : '';
  };
  return { all: new Map(marks.flatMap((mark) => (mark.IsStart() ? [[mark.BookmarkId, textOf(mark)]] : []))), unknown };
}

/**
 * Of a bookmark that has come, both ends stay or none. Where the document has one of that name in its text, the one of the
 * newer version counts; one in new words alone would leave nothing to refer to when these are rejected. The other one waits
 * until all is settled.
 */
function settleBookmarks(
  document: CDocument,
  texts: ReadonlyMap<string, string>,
  { isCombining, isOwnNewer = false }: Marking,
): void {
  const marks = bookmarksIn(blocksIn(document.getAllTexts() as CDocumentContent[]));
  const added = marks.filter((mark) => texts.has(mark.BookmarkId));
  if (!added.length) return;
  document.updateBookmarks();
  const manager = document.GetBookmarksManager();
  const ends = endsOf(added);
  const gone = new Set<CParagraphBookmark>(added);
  const waiting: [Bookmark, until: 'accepted' | 'rejected'][] = [];
  for (const start of added) {
    const end = ends.get(start.BookmarkId);
    if (!start.IsStart() || !end || isWaiting(start.GetBookmarkName())) continue;
    const others = manager
      .getBookmarksByName(start.GetBookmarkName())
      .filter((one) => !texts.has(one[0].BookmarkId) && !isMarkedRemoved(one));
    // One that begins or ends within a word has come around all of it.
    const same = [texts.get(start.BookmarkId), manager.GetBookmarkText([start, end])];
    const isSame = (one: (typeof others)[number]): boolean =>
      one[0].GetParagraph() === start.GetParagraph() && same.includes(manager.GetBookmarkText(one));
    if (others.length && (isCombining || others.some(isSame))) continue;
    const isLater = others.length > 0 && (isOwnNewer || isMarkedAdded([start, end]));
    if (isLater) waiting.push([[start, end], isOwnNewer ? 'rejected' : 'accepted']);
    else for (const one of others) waiting.push([one, 'rejected']);
    if (!isLater) for (const mark of [start, end]) gone.delete(mark);
  }
  for (const [marks, until] of waiting) {
    const isLeft = letWait(marks, until);
    for (const mark of marks)
      if (isLeft) gone.delete(mark);
      else gone.add(mark);
  }
  for (const mark of gone) mark.Parent?.RemoveFromContent(mark.GetPosInParent(), 1);
}

/** The list of which a paragraph is an item, by itself or by its style. */
function listOf(
  { Pr }: Paragraph,
  styleOf: (id: string | null | undefined) => CStyle | null | undefined,
): string | null {
  const known = new Set<CStyle>();
  let { NumPr: list } = Pr;
  for (let style = styleOf(Pr.PStyle); !list && style && !known.has(style); style = styleOf(style.BasedOn)) {
    known.add(style);
    list = style.ParaPr.NumPr;
  }
  return list?.NumId || null;
}

/** Text, headers, footers, separators of notes and sections. */
export function markDocument(
  document: CDocument,
  payload: DocumentPayload,
  rules: ReadingRules,
  marking: Marking,
): void {
  if (marking.isCombining) ExecuteNoHistory(endMoves, null, [payload]);
  const bookmarks = renewBookmarks(document, payload);
  const text = new DocumentComparison(document, blocksOf(payload), rules);
  if (marking.isCombining) {
    text.takeBreaks();
    payload.Elements = text.others.map((block) => new CSelectedElement(block, true));
  }
  const sections: [SectPr, SectPr][] = [[document.GetFinalSectPr(), payload.section]];
  text.forEachPair((own, other) => {
    const [section, version] = [own.Get_SectionPr(), other.Get_SectionPr()];
    if (section && version) sections.push([section, version]);
  });
  const comparisons = [
    text,
    new HeadersComparison(document, sections, sectionsOf(payload), rules),
    ...compareSeparators(document, payload, rules),
  ];
  const lists = new Map<string, string>();
  const taken = new Set<string>();
  for (const comparison of comparisons)
    comparison.forEachPair((paragraph, partner) => {
      const own = listOf(paragraph, (id) => document.Styles?.Get(id));
      const version = listOf(partner, (id) => payload.styles.get(id ?? ''));
      if (!own || !version || lists.has(version)) return;
      const other = payload.numbering.GetNum(version);
      const [level, otherLevel] = [document.Numbering.GetNum(own)?.GetLvl(0), other?.GetLvl(0)];
      // Other labels make another list, and so does one that begins anew among the items of the same.
      const isBegun = taken.has(own) && other?.BeginsAnew();
      if (isBegun || !level || !otherLevel?.IsSameKind(level)) return;
      lists.set(version, own);
      taken.add(own);
    });
  const Elements = withHeaders(payload).map((block) => new CSelectedElement(block, true));
  adoptNames({ ...payload, Elements }, document, false, lists);
  const { placeholders } = payload;
  if (placeholders) ExecuteNoHistory(() => takePlaceholders(document, placeholders), null, []);
  const notes = [...document.GetFootnotesList(), ...document.GetEndnotesList()];
  const newBookmarks = marking.isCombining ? bookmarks.unknown : new Set(bookmarks.all.keys());
  const marked = { ...marking, newBookmarks };
  for (const comparison of comparisons) comparison.markDifferences(marked);
  adoptNotes(document, notes);
  settleBookmarks(document, bookmarks.all, marking);
  for (const [own, other] of sections) own.takeTracked(other, marking.author.Copy());
}

/** The open document is the newer one: its own words have come, and those of the other one have gone. */
export function leadToOpen(document: CDocument, author: ReviewInfo): void {
  const separators = [document.Footnotes, document.Endnotes].flatMap((notes) => notes.getSeparators());
  turnAround([...(document.getAllTexts() as CDocumentContent[]), ...separators], author);
  const ends = document.GetAllSectPrParagraphs().map((paragraph) => paragraph.Get_SectionPr()!);
  for (const section of [...ends, document.GetFinalSectPr()]) section.turnChange(author.Copy());
}

/** Marks in the open document what makes the other one of it. Answers whether the other one could be read. */
export async function compareWith(
  api: kwe_docs_api,
  other: OtherDocument,
  options: ComparisonOptions,
  isCombining: boolean,
): Promise<boolean> {
  const { logicDocument: document } = api;
  // What is read is nothing that somebody adds now.
  const payload = document?.withoutTracking(() => readDocumentPayload(other.binary, document, true));
  if (!document || !payload) return false;
  const { TrackRevisionsManager: manager } = document;
  manager.CompleteTrackChanges();
  const isOtherMarked = !isCombining && isMarked(payload);
  const isSettled = !isCombining && (manager.Have_Changes() || isOtherMarked);
  if (isSettled && !(await askToAccept(api))) return true;
  const [ownChange, otherChange] = [document.information.Core, lastChangeOf(other.binary)];
  const newer = isCombining ? 'other' : await askForNewer(api, ownChange, otherChange);
  if (!newer) return true;
  if (isOtherMarked) acceptAll(payload);
  dropUnused(payload);
  const own = document.getAllTexts().flatMap((text) => text.GetAllDrawingObjects([]));
  const names = await nameByContent(picturesOf(own));
  await takePictures(api, payload, other, new Map(Array.from(names, ([id, content]) => [content, id])));
  const versions = allBlocksOf(payload);
  const pictures = picturesOf(drawingsOf(versions));
  const rules = { isByWords: options.getWords(), namePicture: (id: string) => names.get(id) ?? id };
  for (const paragraph of paragraphsOf(versions))
    FontPickerByCharacter.getFontsByString(paragraph.GetText({ Numbering: false, WithRemoved: true }));
  const fonts = Array.from(fontsOfPaste(versions, document, payload), (name) => new CFont(name));
  const clashes: Clash[] = [];
  const marking = {
    author: authorOf(otherChange),
    isCombining,
    isOwnNewer: newer === 'open',
    // The differences are marked from the end on.
    ...(isCombining && { onClashes: (found: readonly Clash[]) => void clashes.unshift(...found) }),
  };
  const mark = (): void => {
    if (isSettled) document.AcceptAllRevisionChanges(true);
    document.RemoveSelection();
    markDocument(document, payload, rules, marking);
    adoptComments(api, document, payload, marking);
    if (newer === 'open') leadToOpen(document, api.isDocumentModified() ? ReviewInfo.now() : authorOf(ownChange));
  };
  const description = isCombining
    ? historydescription_Document_MergeDocuments
    : historydescription_Document_CompareDocuments;
  const toLoad = Object.fromEntries(pictures.map((id) => [id, id]));
  const compare = (): void => {
    document.edit(description, () => document.withoutTracking(mark));
    // What was at the cursor is settled; the new changes are listed in pauses.
    manager.InitSelectedChanges();
    // Of tables whose rows were settled, the list tells what was tracked before.
    for (const [element] of manager.changedElements()) manager.CheckElement(element);
    manager.CompleteTrackChanges();
    if (!manager.Have_Changes()) api.sendEvent('kwe_onDocumentsAreSame');
    if (clashes.length) api.sendEvent('kwe_onDocumentsClash', clashes);
  };
  api.pre_Paste(fonts, toLoad, () => api.onAllPages(compare));
  return true;
}
