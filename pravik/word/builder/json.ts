import { reviewtype_Common } from '../../common/base/codes/textFormatting.ts';
import { editor } from '../../common/base/globals.ts';
import { pictureOf } from '../../common/builder/pictures.ts';
import { LoadFont } from '../../common/builder/run.ts';
import type { Wrapper } from '../../common/builder/wrapper.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import { copyNotes } from '../../exchange/clipboard/adoptContent.ts';
import { fontsOfPaste } from '../../exchange/clipboard/fontsOfPaste.ts';
import { isObject, type JsonObject, listOf, objectOf } from '../../exchange/json/base/node.ts';
import { ReaderFromJSON, WriterToJSON } from '../../exchange/json/index.ts';
import { paragraphsOf } from '../content/walk.ts';
import { CBlockLevelSdt } from '../controls/CBlockLevelSdt.ts';
import { copyControls } from '../controls/ControlAround.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { CDocumentContentElementBase } from '../document/CDocumentContentElementBase.ts';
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
  if (document.IsSelectionEmpty()) return '';
  const elements = document.GetSelectedContent().Elements.map(({ Element }) => Element as CDocumentContentElementBase);
  const writer = new WriterToJSON();
  const content = writer.SerContent(elements);
  return JSON.stringify({ type: 'document', content, ...companions(writer, hasNumbering, hasStyles) });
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
  // Paragraphs without a style look like this one.
  if (hasStyles && Default.Paragraph) writer.AddWordStyleForWrite(Default.Paragraph);
  const theme = document.Get_Theme();
  const section = document.SectPr;
  return JSON.stringify({
    type: 'document',
    ...(hasTextPr && { textPr: writer.SerTextPr(Default.TextPr) }),
    ...(hasParaPr && { paraPr: writer.SerParaPr(Default.ParaPr) }),
    ...(hasTheme && theme && { theme: writer.SerTheme(theme) }),
    ...(hasSection && section && { sectPr: writer.SerSectionPr(section) }),
    content: writer.SerContent(document.Content, null, null, null, true),
    ...companions(writer, hasNumbering, hasStyles),
  });
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}

const wrapBlock = (block: CDocumentContentElementBase): Wrapper[] => {
  if (block instanceof Paragraph) return [new ApiParagraph(block)];
  if (block instanceof CTable) return [new ApiTable(block)];
  return block instanceof CBlockLevelSdt ? [new ApiBlockLvlSdt(block)] : [];
};

const isUntouched = ({ Content }: CDocument): boolean =>
  Content.length === 1 && Content[0] instanceof Paragraph && Content[0].IsEmpty();

/** A document without any text yet starts from what the text started from. */
function startLike(reader: ReaderFromJSON, { textPr, paraPr }: JsonObject): void {
  const { Styles: styles } = reader.document;
  if (textPr) styles?.Set_DefaultTextPr(reader.TextPrFromJSON(textPr));
  if (paraPr) styles?.Set_DefaultParaPr(reader.ParaPrFromJSON(paraPr));
}

type Blocks = ReturnType<ReaderFromJSON['ContentFromJSON']>;

/** What others shall have whole is read without a trace, and copied: copies tell of all that they hold. */
function readForAll({ document }: ReaderFromJSON, read: () => Blocks): Blocks {
  const drafts = ExecuteNoHistory(read, null, []);
  copyNotes(drafts as never, document);
  const blocks = drafts.map((draft) => draft.Copy(document, { CopyReviewPr: true })) as Blocks;
  copyControls(drafts, blocks);
  for (const block of blocks) block.CheckRunContent(takeNotes);
  const paragraphs = paragraphsOf(blocks as never);
  for (const [index, draft] of paragraphsOf(drafts as never).entries()) {
    const paragraph = paragraphs[index]!;
    const mark = draft.GetParaEndRun()!;
    if (mark.GetReviewType() !== reviewtype_Common)
      paragraph.GetParaEndRun()!.SetReviewTypeWithInfo(mark.GetReviewType(), mark.GetReviewInfo()?.Copy());
    if (!draft.SectPr) continue;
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
  reader.isStart = type === 'document' && isUntouched(reader.document);
  if (reader.isStart) startLike(reader, given);
  reader.StylesFromJSON(given['styles']);
  // It has the pages of that text as well, whose headers have styles and lists.
  if (reader.isStart && isObject(given['sectPr']))
    reader.document.SectPr.Copy(reader.SectionPrFromJSON(given['sectPr'], new SectPr(reader.document)));
  if (type === 'textPr') return new ApiTextPr(reader.readTextPr(given));
  if (type === 'paraPr') return new ApiParaPr(reader.ParaPrFromJSON(given));
  const read = (): Blocks => {
    const blocks = reader.ContentFromJSON(type === 'document' ? listOf(given['content']) : [given]);
    reader.joinConnectors();
    return blocks;
  };
  const blocks = (editor as { sharing?: object } | null)?.sharing ? readForAll(reader, read) : read();
  const fonts = fontsOfPaste(blocks as never, reader.document, { styles: reader.RestoredStylesMap });
  for (const font of fonts) LoadFont(font);
  const wrapped = blocks.flatMap(wrapBlock);
  if (type === 'document') return wrapped;
  return wrapped[0] ?? null;
}
