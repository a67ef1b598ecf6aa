/*
 * Writes the selection or the whole document as JSON, and turns such JSON back into wrapped blocks
 * or text and paragraph settings. On the way out one writer is shared by all parts of a text,
 * since it gathers the styles and lists that `companions` adds at the end. On the way in
 * `fromJson` prepares lists, defaults, styles and pages before it reads any content. A document
 * that is still empty also takes over the defaults, theme and pages of the text. While the editor
 * is shared, blocks are read as drafts without history and then copied.
 */
import { reviewtype_Common } from '../../common/base/codes/textFormatting.ts';
import { EvenAndOddHeaders, editor } from '../../common/base/globals.ts';
import { pictureOf } from '../../common/builder/pictures.ts';
import { LoadFont } from '../../common/builder/run.ts';
import type { Wrapper } from '../../common/builder/wrapper.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import { copyNotes } from '../../exchange/clipboard/adoptContent.ts';
import { fontsOfPaste } from '../../exchange/clipboard/fontsOfPaste.ts';
import { emu, isObject, type JsonObject, listOf, node, objectOf, rowsOf } from '../../exchange/json/base/node.ts';
import { fillNode } from '../../exchange/json/drawings/fills.ts';
import { ReaderFromJSON, WriterToJSON } from '../../exchange/json/index.ts';
import { documentColor } from '../../exchange/json/text/looks.ts';
import { paragraphsOf } from '../content/walk.ts';
import { CBlockLevelSdt } from '../controls/CBlockLevelSdt.ts';
import { copyControls } from '../controls/ControlAround.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { CDocumentContentElementBase } from '../document/CDocumentContentElementBase.ts';
import { DocumentBackground } from '../document/DocumentBackground.ts';
import { Paragraph } from '../paragraph/Paragraph.ts';
import { takeNotes } from '../run/elements/noteReferences.ts';
import { SectPr } from '../sections/SectPr.ts';
import { CTable } from '../table/CTable.ts';
import { ownHeaders } from '../transfer/pastedHeaders.ts';
import { ApiBlockLvlSdt, ApiParagraph, ApiTable, private_GetLogicDocument } from './frame.ts';
import { withStyles } from './jsonRecords.ts';
import { ApiParaPr } from './paraPr.ts';
import { ApiTextPr } from './textPr.ts';

// Pieces of a document as text that other scripts, and other documents, take in.

/** The lists and the styles of what was written. Styles come first to the writer, since they name lists of their own. */
function companions(writer: WriterToJSON, hasNumbering: boolean, hasStyles: boolean): JsonObject {
  const styles = withStyles(writer, hasStyles);
  return { ...(hasNumbering && { numbering: writer.jsonWordNumberings }), ...styles };
}

/** What is selected; an empty text for nothing. */
export function selectionToJson(hasNumbering: boolean, hasStyles: boolean): string {
  const document = private_GetLogicDocument();
  // Scripts get an empty text here, not JSON with empty content.
  if (document.IsSelectionEmpty()) return '';
  const elements = document.GetSelectedContent().Elements.map(({ Element }) => Element as CDocumentContentElementBase);
  const writer = new WriterToJSON();
  // Must run before `companions`, which can only tell of the styles and lists that the writer has
  // met by then.
  const content = writer.SerContent(elements);
  return JSON.stringify({ type: 'document', content, ...companions(writer, hasNumbering, hasStyles) });
}

const paper = rowsOf<DocumentBackground>();
/**
 * One description serves both directions: `pagesToJson` writes with it and `readPages` reads with
 * it, so the names in the JSON stay in step.
 */
const paperNode = node(
  () => new DocumentBackground(),
  [paper('color', 'Color', documentColor), paper('themeColor', 'Unifill', fillNode)],
);

/** What all sections have in common stands beside the last one's own settings. */
const pagesToJson = ({ Settings, Background }: CDocument, writer: WriterToJSON): JsonObject => ({
  evenAndOddHeaders: EvenAndOddHeaders,
  mirrorMargins: Settings.MirrorMargins,
  gutterAtTop: Settings.GutterAtTop,
  ...(Settings.DisplayBackground && Background && { background: paperNode.write(Background, writer) }),
});
/**
 * The counterpart of `pagesToJson`. A setting that is absent or of the wrong type leaves the
 * document's own as it is, so a text without these keys changes nothing.
 */
function readPages(reader: ReaderFromJSON, given: JsonObject): void {
  const { document } = reader;
  const { evenAndOddHeaders, mirrorMargins, gutterAtTop, background } = given;
  if (typeof evenAndOddHeaders === 'boolean') document.Set_DocumentEvenAndOddHeaders(evenAndOddHeaders);
  if (typeof mirrorMargins === 'boolean') document.SetMirrorMargins(mirrorMargins);
  if (typeof gutterAtTop === 'boolean') document.SetGutterAtTop(gutterAtTop);
  if (isObject(background)) document.takeBackground(paperNode.read(background, reader) ?? null);
}

/** The whole document, and what else is asked for. */
export function documentToJson(
  hasTextPr: boolean,
  hasParaPr: boolean,
  hasTheme: boolean,
  hasSection: boolean,
  hasNumbering: boolean,
  hasStyles: boolean,
): string {
  const document = private_GetLogicDocument();
  const writer = new WriterToJSON();
  const { Default } = document.Styles!;
  // Paragraphs and tables without a style look like these.
  if (hasStyles) for (const id of [Default.Paragraph, Default.Table]) if (id) writer.AddWordStyleForWrite(id);
  const theme = document.Get_Theme();
  const section = document.SectPr;
  // The properties are worked out from top to bottom, so `companions` has to stay last: by then
  // the defaults, the section and the content have all passed through the writer. A part that was
  // not asked for spreads false, which adds no key at all.
  return JSON.stringify({
    type: 'document',
    ...(hasTextPr && { textPr: writer.SerTextPr(Default.TextPr) }),
    // The distance of the usual tab stops is one for the whole document.
    ...(hasParaPr && {
      paraPr: { ...writer.SerParaPr(Default.ParaPr), defTabSz: emu.write(document.GetDefaultTab(), writer) },
    }),
    ...(hasTheme && theme && { theme: writer.SerTheme(theme) }),
    ...(hasSection && section && { sectPr: { ...writer.SerSectionPr(section), ...pagesToJson(document, writer) } }),
    content: writer.SerContent(document.Content, null, null, null, true),
    ...companions(writer, hasNumbering, hasStyles),
  });
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    // A text that is no JSON is treated as one that says null, instead of throwing an error into
    // the script.
    return null;
  }
}

/**
 * A list instead of a wrapper or null, so that `flatMap` in `fromJson` drops the blocks that
 * scripts have no class for.
 */
const wrapBlock = (block: CDocumentContentElementBase): Wrapper[] => {
  if (block instanceof Paragraph) return [new ApiParagraph(block)];
  if (block instanceof CTable) return [new ApiTable(block)];
  return block instanceof CBlockLevelSdt ? [new ApiBlockLvlSdt(block)] : [];
};

/**
 * One empty paragraph is all that such a document holds. A single table, or a second empty
 * paragraph, already makes it count as touched.
 */
const isUntouched = ({ Content }: CDocument): boolean =>
  Content.length === 1 && Content[0] instanceof Paragraph && Content[0].IsEmpty();

/** A document without any text yet starts from what the text started from. */
function startLike(reader: ReaderFromJSON, { textPr, paraPr, theme }: JsonObject): void {
  const { document } = reader;
  const { Styles: styles } = document;
  if (isObject(theme)) {
    const own = document.Get_Theme();
    own.presentation = document;
    reader.ThemeFromJSON(theme, own);
  }
  if (textPr) styles?.Set_DefaultTextPr(reader.TextPrFromJSON(textPr));
  if (!isObject(paraPr)) return;
  // `documentToJson` puts the tab distance among the paragraph settings, but it belongs to the
  // document. It is taken out here and set apart from the others.
  const { defTabSz, ...others } = paraPr;
  styles?.Set_DefaultParaPr(reader.ParaPrFromJSON(others));
  // Without a readable distance in the text the document gets 0, not the one it had.
  document.SetDefaultTab(emu.read(defTabSz, reader) ?? 0);
}

type Blocks = ReturnType<ReaderFromJSON['ContentFromJSON']>;

/** What others shall have whole is read without a trace, and copied: copies tell of all that they hold. */
function readForAll({ document }: ReaderFromJSON, read: () => Blocks): Blocks {
  // Only the reading runs without history. The copies below are made outside of it, so the changes
  // they make can be recorded.
  const drafts = ExecuteNoHistory(read, null, []);
  copyNotes(drafts as never, document);
  const blocks = drafts.map((draft) => draft.Copy(document, { CopyReviewPr: true })) as Blocks;
  // Drafts and copies are matched by their place, so both lists must keep the same order and
  // length.
  copyControls(drafts, blocks);
  for (const block of blocks) block.CheckRunContent(takeNotes);
  const paragraphs = paragraphsOf(blocks as never);
  // The same holds for paragraphs: the one at each index in the copies belongs to the draft at
  // that index.
  for (const [index, draft] of paragraphsOf(drafts as never).entries()) {
    const paragraph = paragraphs[index]!;
    const mark = draft.GetParaEndRun()!;
    // The mark at the end of a paragraph has its review state carried over by hand, with a copy of
    // the info, so that draft and copy do not share one object.
    if (mark.GetReviewType() !== reviewtype_Common)
      paragraph.GetParaEndRun()!.SetReviewTypeWithInfo(mark.GetReviewType(), mark.GetReviewInfo()?.Copy());
    if (!draft.SectPr) continue;
    // A section that ends at this paragraph is built anew for the document and filled from the
    // draft. It gets its headers before the paragraph receives it.
    const section = new SectPr(document);
    section.Copy(draft.SectPr);
    ownHeaders(section, document);
    paragraph.Set_SectionPr(section);
  }
  return blocks;
}

/** New pieces that are in no document yet; null for a text that tells of none. */
export function fromJson(text: string): Wrapper | Wrapper[] | null {
  const given = objectOf(parse(text));
  const { type } = given;
  const reader = new ReaderFromJSON(pictureOf);
  // Styles have lists of their own.
  reader.parsedNumbering = given['numbering'];
  // Settled before anything is read, and kept on the reader, because the steps below change the
  // document and ask for it again.
  reader.isStart = type === 'document' && isUntouched(reader.document);
  if (reader.isStart) startLike(reader, given);
  reader.StylesFromJSON(given['styles']);
  // It has the pages of that text as well, whose headers have styles and lists.
  if (reader.isStart && isObject(given['sectPr'])) {
    // Copied into the section that the document already has, so whatever holds that section stays
    // valid.
    reader.document.SectPr.Copy(reader.SectionPrFromJSON(given['sectPr'], new SectPr(reader.document)));
    readPages(reader, given['sectPr']);
  }
  // Settings return here, before any content is read. The styles that came with them have been
  // taken in by then.
  if (type === 'textPr') return new ApiTextPr(reader.readTextPr(given));
  if (type === 'paraPr') return new ApiParaPr(reader.ParaPrFromJSON(given));
  const read = (): Blocks => {
    // A single block is read as a list of one, so a lone paragraph takes the same path as a whole
    // document.
    const blocks = reader.ContentFromJSON(type === 'document' ? listOf(given['content']) : [given]);
    // Waits until all the content is read, since a connector can only be joined to shapes that
    // exist.
    reader.joinConnectors();
    return blocks;
  };
  // Both ways give the same kind of list, so the steps below need not know which was taken.
  const blocks = (editor as { sharing?: object } | null)?.sharing ? readForAll(reader, read) : read();
  // Looks through the restored styles as well as the blocks, as a font may be named only in a
  // style.
  const fonts = fontsOfPaste(blocks as never, reader.document, { styles: reader.RestoredStylesMap });
  for (const font of fonts) LoadFont(font);
  const wrapped = blocks.flatMap(wrapBlock);
  // A document gives a list, even for one block or none. Other types give their first block, or
  // null if nothing could be wrapped.
  if (type === 'document') return wrapped;
  return wrapped[0] ?? null;
}
