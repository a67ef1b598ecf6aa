/*
 * Reads a second document from its binary and either puts its content at the cursor or marks in
 * the open document how the two differ. Both ways begin with readDocumentPayload, lend the
 * pictures temporary addresses and run takePictures; inserting then hands the payload to
 * PasteProcessor. Comparing first accepts tracked changes where needed, drops unused styles and
 * lists, names pictures by content and gathers fonts. The marking itself happens in the callback
 * of pre_Paste, where names, differences, notes and comments are settled in that order. The
 * payload is changed in place along the way, so the order of the steps matters.
 */
import type { OtherDocument } from '../../common/api/viewerPage.ts';
import { c_oSerTableTypes as Table } from '../../common/base/codes/documentBinary.ts';
import {
  historydescription_Document_CompareDocuments,
  historydescription_Document_MergeDocuments,
} from '../../common/base/codes/historyDescriptions.ts';
import { para_Comment, para_EndnoteReference, para_FootnoteReference } from '../../common/base/codes/paraItems.ts';
import { reviewtype_Common } from '../../common/base/codes/textFormatting.ts';
import { g_image_loader } from '../../common/base/globals.ts';
import { unpack } from '../../common/base/memory/binaryEnvelope.ts';
import { items } from '../../common/base/memory/itemFraming.ts';
import { adoptNames, copyNotesOf } from '../../common/clipboard/adoptContent.ts';
import { passingDocument } from '../../common/clipboard/documentOnSlide.ts';
import { type DocumentPayload, readDocumentPayload } from '../../common/clipboard/documentPayload.ts';
import { fontsOfPaste } from '../../common/clipboard/fontsOfPaste.ts';
import { PasteProcessor } from '../../common/clipboard/PasteProcessor.ts';
import { GetObjectsForImageDownload, ResetNewUrls } from '../../common/clipboard/pastePreparation.ts';
import { paragraphsOf, runElementsOf, runsOf, tablesOf } from '../../common/clipboard/walk.ts';
import { CFont, FontPickerByCharacter } from '../../common/fonts/selection/FontPickerByCharacter.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import { sendImgUrls, type UploadedImage } from '../../common/images/uploadImages.ts';
import { DocumentInformation } from '../../common/properties/DocumentInformation.ts';
import type { CBuilderImages } from '../../common/shapes/binary/CBuilderImages.ts';
import type { CComment } from '../annotations/CComment.ts';
import type { ParaComment } from '../annotations/ParaComment.ts';
import { documentSignature } from '../binary/BinaryFileReader.ts';
import type { ComparisonOptions } from '../compare/ComparisonOptions.ts';
import { DocumentComparison } from '../compare/DocumentComparison.ts';
import type { NamePicture } from '../compare/textSymbols.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { BlockElement } from '../document/documentServices.ts';
import { ReviewInfo } from '../properties/ReviewInfo.ts';
import type { CRunFootnoteReference } from '../run/elements/noteReferences.ts';
import type { kwe_docs_api } from './kwe_docs_api.ts';

// Another document beside the open one: to compare with it, or to take its text.

const blocksOf = ({ Elements }: DocumentPayload): BlockElement[] => Elements.map(({ Element }) => Element);

/** Who changed the other document last, and when; else the person at work. */
function lastAuthor(binary: Uint8Array): ReviewInfo {
  // The fallback is made first and then written over, so a binary that cannot be unpacked, or one
  // that names nobody, gives it back untouched. A name without a date keeps the time that is
  // already in it.
  const info = ReviewInfo.now();
  const stream = unpack(documentSignature, binary);
  if (!stream) return info;
  const information = new DocumentInformation();
  const read = (): void => {
    // The length of the items stands before them in the stream and is read as an argument, so
    // before items.read starts. The void hides what information.read answers from the reader of
    // items.
    items.read(stream, stream.GetLong(), (table) => void information.read(Table, table, stream));
  };
  ExecuteNoHistory(read, null, []);
  const { lastModifiedBy, modified } = information.Core;
  if (!lastModifiedBy) return info;
  // The id at hand belongs to the person at work; kept, it would be paired with somebody else's
  // name.
  info.UserId = '';
  info.UserName = lastModifiedBy;
  if (modified) info.DateTime = modified.getTime();
  return info;
}

/** Leaves the styles and lists that the text uses. */
function dropUnused(payload: DocumentPayload): void {
  // Collects ids from the blocks as they are now, then puts a smaller map in payload.styles and
  // deletes entries of payload.numbering in place. It has to run when the blocks are final.
  const blocks = blocksOf(payload);
  const used = new Set<string>();
  const { styles, numbering } = payload;
  const useStyle = (id: string | null | undefined): void => {
    // The set also ends the recursion, as styles may name each other or themselves. If Title is
    // based on Normal and Normal has itself as Next, both are added and the second call for Normal
    // returns at once.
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
  // Goes over the styles that are left, so a list that only a dropped style names is dropped too.
  // Text without a list adds undefined to the set, which equals no key.
  for (const { ParaPr } of payload.styles.values()) lists.add(ParaPr.NumPr?.NumId);
  for (const id of Object.keys(numbering.Num)) if (!lists.has(id)) delete numbering.Num[id];
}

const isMarked = (blocks: readonly BlockElement[]): boolean =>
  runsOf(blocks).some((run) => run.GetReviewType() !== reviewtype_Common || run.HavePrChange()) ||
  paragraphsOf(blocks).some((paragraph) => paragraph.HavePrChange()) ||
  tablesOf(blocks).some(({ Content }) => Content.some((row) => row.GetReviewType() !== reviewtype_Common));

/** What the other text is with all of its changes accepted. */
function acceptAll(payload: DocumentPayload): void {
  const accept = (): void => {
    const document = passingDocument();
    document.TakeContent(blocksOf(payload));
    document.settleRevisions(true, undefined, true);
    // Accepting can take whole blocks away. Entries whose block is no longer in the passing
    // document must go, or deleted text would be compared as if it were there.
    payload.Elements = payload.Elements.filter(({ Element }) => document.Content.includes(Element as never));
  };
  ExecuteNoHistory(accept, null, []);
}

/** Pictures are known by what they show, under whatever names. */
async function nameByContent(addresses: Iterable<string>): Promise<Map<string, string>> {
  const names = new Map<string, string>();
  const name = async (address: string): Promise<void> => {
    try {
      const response = await fetch(g_image_loader.getFullImageSrc2(address));
      const hash = await crypto.subtle.digest('SHA-256', await response.arrayBuffer());
      // Bytes 1, 171, 5 become the text "1,171,5", so pictures with equal bytes get equal names
      // though their addresses differ.
      names.set(address, String(new Uint8Array(hash)));
    } catch {
      // A linked picture is known by its address.
    }
  };
  // The Set has an address fetched once however many drawings show it. A failure is caught inside
  // name, so it does not end the wait for the others; its address is just missing from the map.
  await Promise.all(Array.from(new Set(addresses), name));
  return names;
}

const picturesOf = (blocks: readonly BlockElement[]): string[] =>
  blocks.flatMap((block) =>
    block.GetAllDrawingObjects().flatMap(({ GraphicObj }) => GraphicObj?.getBlipFill?.()?.RasterImageId ?? []),
  );

const pictureType = (name: string): string => {
  // "Photo.JPG" gives "jpg" and then "image/jpeg"; "a.png" is not in the table and gives
  // "image/png". Without a dot lastIndexOf is -1, the slice starts at 0 and the whole name is
  // taken.
  const ending = name.slice(name.lastIndexOf('.') + 1).toLowerCase();
  return `image/${{ jpg: 'jpeg', svg: 'svg+xml' }[ending] ?? ending}`;
};

/** Gives the pictures of the other document addresses for as long as `take` needs them. */
async function withPictures(
  { images }: DocumentPayload,
  { pictures }: OtherDocument,
  take: () => Promise<void>,
): Promise<void> {
  // One address for each name: images that share a picture share its Blob, and the end knows what
  // to revoke.
  const addresses = new Map<string, string>();
  for (const image of images) {
    const name = image.Url;
    const bytes = pictures.get(name);
    // A picture without bytes keeps the address it came with.
    if (!bytes) continue;
    const address = addresses.get(name) ?? URL.createObjectURL(new Blob([bytes], { type: pictureType(name) }));
    addresses.set(name, address);
    image.SetUrl(address);
  }
  // The addresses must stay valid while this runs, since revoking one makes later loads of it
  // fail.
  await take();
  for (const address of addresses.values()) URL.revokeObjectURL(address);
}

/** Takes the pictures into the open document. */
async function takePictures(api: kwe_docs_api, images: readonly CBuilderImages[]): Promise<void> {
  const { aUrls, aBuilderImagesByUrl } = GetObjectsForImageDownload(images);
  if (aUrls.length === 0) return;
  const results = await new Promise<UploadedImage[]>((done) => sendImgUrls(api, aUrls, done));
  ResetNewUrls(results, aUrls, aBuilderImagesByUrl, {});
}

/** Puts the text of the other document at the cursor. Answers whether it could be read. */
export async function insertOther(api: kwe_docs_api, other: OtherDocument): Promise<boolean> {
  const { logicDocument: document } = api;
  const payload = document && readDocumentPayload(other.binary, document);
  if (!payload) return false;
  // The pictures are taken in before the paste, because the temporary addresses no longer load
  // once this is over.
  await withPictures(payload, other, () => takePictures(api, payload.images));
  new PasteProcessor(api, document).pasteDocumentContent(payload);
  return true;
}

/** Copies of references have notes of their own. */
function adoptNotes(document: CDocument): void {
  // Runs after the differences are marked. A copied reference still points at a note that is in
  // neither list of this document, which is how isForeign tells it from the document's own.
  const known = new Set([...document.GetFootnotesList(null, null), ...document.GetEndnotesList(null, null)]);
  const isForeign = (element: object): boolean => {
    const { Type, Footnote } = element as CRunFootnoteReference;
    const isReference = Type === para_FootnoteReference || Type === para_EndnoteReference;
    return isReference && Footnote !== null && !known.has(Footnote);
  };
  copyNotesOf(runElementsOf(document.Content).filter(isForeign), document);
}

/**
 * Ids play no part: comments with the same author, time and text count as the same one.
 */
const signatureOf = ({ Data }: CComment): string => [Data.m_sUserName, Data.m_sTime, Data.GetText()].join('\n');

/** Comments that came along become this document's, but for those that both have; half a comment is none. */
function adoptComments(api: kwe_docs_api, document: CDocument, { comments }: DocumentPayload): void {
  const known = new Set(Object.values(document.Comments.GetAllComments()).map(signatureOf));
  const marks = paragraphsOf(document.Content).flatMap(({ Content }) =>
    Content.filter((item): item is ParaComment => item.Type === para_Comment),
  );
  for (const [id, comment] of Object.entries(comments.GetAllComments())) {
    const own = marks.filter((mark) => mark.GetCommentId() === id);
    // One start and one end must both be in the text after the marking. Where either is missing,
    // or the document has the comment already, the marks that came along are removed below.
    const isWhole = own.some((mark) => mark.IsCommentStart()) && own.some((mark) => !mark.IsCommentStart());
    if (isWhole && !known.has(signatureOf(comment))) {
      const copy = comment.Copy();
      document.Comments.Add(copy);
      // The copy is registered under its own Id, so marks that kept the old one would point at a
      // comment this document does not hold.
      for (const mark of own) mark.SetCommentId(copy.Id);
      api.sync_AddComment(copy.Id);
    } else for (const mark of own) mark.Parent?.RemoveFromContent(mark.GetPosInParent(), 1);
  }
}

/** Asks whether the tracked changes count as accepted. */
const askToAccept = (api: kwe_docs_api): Promise<boolean> =>
  new Promise((answer) => {
    // The handler gets the resolver itself, so the comparison waits until it is called with the
    // answer.
    api.sendEvent('kwe_onAcceptChangesBeforeCompare', answer);
  });

/** Marks in the open document what makes the other one of it. Answers whether the other one could be read. */
export async function compareWith(
  api: kwe_docs_api,
  other: OtherDocument,
  options: ComparisonOptions,
  isCombining: boolean,
): Promise<boolean> {
  const { logicDocument: document } = api;
  const payload = document && readDocumentPayload(other.binary, document);
  if (!document || !payload) return false;
  const { TrackRevisionsManager: manager } = document;
  manager.CompleteTrackChanges();
  // Combining keeps the changes tracked in the other document, so they are no reason to ask then.
  // Changes in the open document are a reason both ways.
  const isOtherMarked = !isCombining && isMarked(blocksOf(payload));
  // A refusal still answers true: the result tells only whether the other document could be read.
  if ((manager.Have_Changes() || isOtherMarked) && !(await askToAccept(api))) return true;
  if (isOtherMarked) acceptAll(payload);
  // Follows acceptAll, so that styles used by deleted text alone go as well, and precedes the
  // gathering of fonts, which is given the trimmed payload.
  dropUnused(payload);
  await withPictures(payload, other, () => takePictures(api, payload.images));
  // Asked for after takePictures, when the pictures of the payload no longer depend on the
  // temporary addresses. Where no content could be hashed, namePicture falls back to the address.
  const names = await nameByContent([...picturesOf(document.Content), ...picturesOf(blocksOf(payload))]);
  const namePicture: NamePicture = (id) => names.get(id) ?? id;
  for (const paragraph of paragraphsOf(blocksOf(payload)))
    FontPickerByCharacter.getFontsByString(paragraph.GetText({ Numbering: false }));
  const fonts = Array.from(fontsOfPaste(blocksOf(payload), document, payload), (name) => new CFont(name));
  const author = lastAuthor(other.binary);
  const mark = (): void => {
    // Has to come before the comparison is built, so that it sees the text with the changes
    // accepted.
    if (manager.Have_Changes()) document.AcceptAllRevisionChanges(true);
    document.RemoveSelection();
    const comparison = new DocumentComparison(document, blocksOf(payload), {
      isByWords: options.getWords(),
      namePicture,
    });
    // Tells which list of this document stands for a list of the other. If a paragraph in list 2
    // is paired with one in list 5, then 5 leads to 2; a later pair of 3 and 5 changes nothing, as
    // the first one wins.
    const lists = new Map<string, string>();
    comparison.forEachPair(({ Pr: { NumPr: own } }, { Pr: { NumPr: version } }) => {
      if (own?.NumId && version?.NumId && !lists.has(version.NumId)) lists.set(version.NumId, own.NumId);
    });
    // Needs the pairs for its lists, so it follows the building of the comparison, yet it comes
    // before the marking that brings blocks of the other document in.
    adoptNames(payload, document, false, lists);
    comparison.markDifferences({ author, isCombining });
    adoptNotes(document);
    if (isCombining) adoptComments(api, document, payload);
  };
  const description = isCombining
    ? historydescription_Document_MergeDocuments
    : historydescription_Document_CompareDocuments;
  const pictures = Object.fromEntries(picturesOf(blocksOf(payload)).map((id) => [id, id]));
  // The edit is handed over as a callback together with the fonts and pictures it needs. The true
  // below does not say that the marking is finished.
  api.pre_Paste(fonts, pictures, () => document.edit(description, () => document.withoutTracking(mark)));
  return true;
}
