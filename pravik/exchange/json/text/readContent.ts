/*
 * Builds document content from JSON, as methods of the reader. Control runs from readBlocks
 * through blockFromJSON, ParagraphFromJSON and itemFromJSON down to ParaRunFromJSON and
 * elementFromJSON, which choose by `type` and drop what they don't know. One ContentContext
 * travels down this path and joins what lies apart, such as the two marks of a comment or the
 * characters of a field. The JSON has to be read in its own order, since an end is accepted only
 * after its start. Content read with a fresh context can't pair with marks outside it.
 */
import { newGuid } from '../../../common/base/ids/newGuid.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import type { CParaPr } from '../../../common/formatting/paragraph/CParaPr.ts';
import { CParaPr as ParagraphRecord } from '../../../common/formatting/paragraph/CParaPr.ts';
import type { CRunElementBase } from '../../../common/formatting/text/CRunElementBase.ts';
import { CTextPr } from '../../../common/formatting/text/CTextPr.ts';
import { ExecuteWithHistory } from '../../../common/history/ExecuteNoHistory.ts';
import { CDrawingDocContent } from '../../../common/shapes/objects/text/CDrawingDocContent.ts';
import { CComment } from '../../../word/annotations/CComment.ts';
import { CCommentData } from '../../../word/annotations/CCommentData.ts';
import { CParagraphBookmark } from '../../../word/annotations/CParagraphBookmark.ts';
import { ParaComment } from '../../../word/annotations/ParaComment.ts';
import { CDocumentContent } from '../../../word/content/CDocumentContent.ts';
import type { CDocumentContentBase } from '../../../word/content/CDocumentContentBase.ts';
import type { ContentOwner } from '../../../word/content/contentOwner.ts';
import { CBlockLevelSdt } from '../../../word/controls/CBlockLevelSdt.ts';
import { CInlineLevelSdt } from '../../../word/controls/CInlineLevelSdt.ts';
import type { CSdtPr } from '../../../word/controls/CSdtPr.ts';
import type { CDocumentContentElementBase } from '../../../word/document/CDocumentContentElementBase.ts';
import type { CComplexField } from '../../../word/fields/CComplexField.ts';
import { CPresentationField } from '../../../word/fields/CPresentationField.ts';
import { fldchartype_Begin, fldchartype_End, ParaFieldChar } from '../../../word/fields/ParaFieldChar.ts';
import { ParaHyperlink } from '../../../word/fields/ParaHyperlink.ts';
import type { CParagraphContentBase } from '../../../word/paragraph/items/CParagraphContentBase.ts';
import { Paragraph } from '../../../word/paragraph/Paragraph.ts';
import { CRunRevisionMove } from '../../../word/review/moveMarks.ts';
import { CRunBreak } from '../../../word/run/elements/CRunBreak.ts';
import { CRunKept } from '../../../word/run/elements/CRunKept.ts';
import { CRunPageNum, CRunPagesCount } from '../../../word/run/elements/CRunPageNum.ts';
import { CRunContinuationSeparator, CRunSeparator } from '../../../word/run/elements/CRunSeparator.ts';
import { CRunTab } from '../../../word/run/elements/CRunTab.ts';
import type { ParaRun } from '../../../word/run/ParaRun.ts';
import { SectPr } from '../../../word/sections/SectPr.ts';
import { isObject, type JsonObject, keptRow, listOf, number, objectOf, text } from '../base/node.ts';
import type { ReaderFromJSON } from '../ReaderFromJSON.ts';
import { readComment } from './comments.ts';
import { controlProperties } from './controlProperties.ts';
import { formField } from './formFields.ts';
import { readRangeMark } from './marks.ts';
import { drawingParagraphProperties, paragraphProperties } from './paragraphProperties.ts';
import { reviewInfo, reviewTypes } from './reviews.ts';
import { type MadeControls, readAround } from './surroundings.ts';
import { drawingTextProperties, textProperties } from './textProperties.ts';
import { breakWords, fieldWords } from './writeContent.ts';

/** What hangs together across the paragraphs of one piece of content. */
export interface ContentContext {
  /** Fields whose end has not come. */
  readonly fields: CComplexField[];
  /** The new ids of comments and bookmarks, by those in the text. */
  readonly comments: Map<string, string>;
  readonly bookmarks: Map<string, string>;
  /** The new names of what people may edit, and of what was moved. */
  readonly ranges: Map<string, string>;
  /**
   * Handed to readAround with each block that readBlocks makes.
   */
  readonly controls: MadeControls;
}
/**
 * A new set of maps for each piece of content. Sharing one between two pieces would let equal ids
 * in them be taken for the same comment or bookmark.
 */
export const newContext = (): ContentContext => ({
  fields: [],
  comments: new Map(),
  bookmarks: new Map(),
  ranges: new Map(),
  controls: new Map(),
});

/**
 * Elements that need nothing but their type. They are functions because each place in the text
 * must get an object of its own.
 */
const simple: Readonly<Record<string, () => CRunElementBase>> = {
  tab: () => new CRunTab(),
  pageNum: () => new CRunPageNum(),
  numPages: () => new CRunPagesCount(),
  separator: () => new CRunSeparator(),
  continuationSeparator: () => new CRunContinuationSeparator(),
};

export const contentReading = methodsOf<ReaderFromJSON>()({
  // Makes the blocks with the document as their parent but doesn't insert them; the result is a
  // plain array.
  ContentFromJSON(json: unknown, context = newContext()): CDocumentContentElementBase[] {
    return this.readBlocks(json, this.document, context);
  },

  readBlocks(json: unknown, parent: CDocumentContentBase, context: ContentContext): CDocumentContentElementBase[] {
    // An unknown block gives an empty array, which flatMap makes vanish, so the others close up.
    // What surrounds a block is read after it, because readAround needs the finished block.
    return listOf(json).flatMap((one) => {
      const block = this.blockFromJSON(one, parent, context);
      if (block) readAround(one, block, context.controls, this);
      return block ?? [];
    });
  },

  // The parent is passed on to the block's constructor, so it must be the container the block will
  // end up in.
  blockFromJSON(
    json: unknown,
    parent: CDocumentContentBase,
    context: ContentContext,
  ): CDocumentContentElementBase | null {
    const { type } = objectOf(json);
    if (type === 'paragraph') return this.ParagraphFromJSON(json, parent, context);
    if (type === 'table') return this.TableFromJSON(json, parent, context);
    return type === 'blockLvlSdt' ? this.BlockLvlSdtFromJSON(json, parent, context) : null;
  },

  /** Puts blocks into a container in the place of its one empty paragraph, unless there are none. */
  fillContainer(content: CDocumentContentBase, json: unknown, context = newContext()): void {
    const blocks = this.readBlocks(json, content, context);
    // The length is taken anew for each block, so the blocks line up behind the first paragraph in
    // their order.
    for (const block of blocks) content.Internal_Content_Add(content.Content.length, block, false);
    // Two blocks make three elements with the paragraph the container began with, and removing the
    // first leaves the two. With no blocks the length is still 1 and that paragraph stays, so the
    // container doesn't end up empty. The container must hold exactly one paragraph on entry.
    if (content.Content.length > 1) content.Internal_Content_Remove(0, 1);
  },

  DocContentFromJSON(json: unknown, parent: ContentOwner | null, context = newContext()): CDocumentContent {
    const { bPresentation, content } = objectOf(json);
    const made = new CDocumentContent(parent, 0, 0, 0, 0, true, false, bPresentation === true);
    this.fillContainer(made, content, context);
    return made;
  },
  // The parameter takes any object, so the cast borrows the type that the constructor itself asks
  // for.
  DrawingDocContentFromJSON(json: unknown, parent: object | null, context = newContext()): CDrawingDocContent {
    const made = new CDrawingDocContent(parent as ConstructorParameters<typeof CDrawingDocContent>[0]);
    this.fillContainer(made, objectOf(json)['content'], context);
    return made;
  },

  BlockLvlSdtFromJSON(json: unknown, parent: CDocumentContentBase, context = newContext()): CBlockLevelSdt {
    const { sdtPr, sdtContent } = objectOf(json);
    const control = new CBlockLevelSdt(this.document, parent);
    control.Pr = this.ControlPrFromJSON(sdtPr, control.Pr);
    // The content is built in a container of its own and then moved into the one the control
    // already has. That one is cleared first, or its own paragraph would remain. When the JSON has
    // no blocks, the empty paragraph of the temporary container moves over, so the control still
    // has content.
    const content = this.DocContentFromJSON(sdtContent, control, context);
    control.Content.Internal_Content_RemoveAll();
    for (const [index, element] of content.Content.entries())
      control.Content.Internal_Content_Add(index, element, false);
    return control;
  },

  /** A control has an id of its own, wherever its settings come from. */
  ControlPrFromJSON(json: unknown, own: CSdtPr): CSdtPr {
    // `own` holds the settings the new control was made with. They serve as a whole when none can
    // be read, and lend their id otherwise.
    const settings = controlProperties.read(json, this) ?? own;
    // The ids of the text are free in a document that has nothing yet.
    if (!this.isStart || settings.Id === undefined) settings.Id = own.Id;
    return settings;
  },

  /** The text of an empty control, which the document may have already. */
  takePlaceholder(name: string, json: JsonObject): void {
    const { GlossaryDocument: glossary } = this.document;
    // A part that the document has under this name is left as it is, and the one from the text is
    // ignored.
    if (!glossary.GetDocPartByName(name)) this.fillContainer(glossary.CreateDocPart(name), json['content']);
  },

  // Paragraphs

  ParaPrFromJSON(json: unknown, isOfDocument = true): CParaPr {
    const codec = isOfDocument ? paragraphProperties : drawingParagraphProperties;
    // ParagraphRecord is CParaPr under a second name: the first import brings just the type, which
    // can't be used with `new`.
    return codec.read(json, this) ?? new ParagraphRecord();
  },
  TextPrFromJSON(json: unknown): CTextPr {
    return textProperties.read(json, this) ?? new CTextPr();
  },
  TextPrDrawingFromJSON(json: unknown): CTextPr {
    return drawingTextProperties.read(json, this) ?? new CTextPr();
  },
  readTextPr(json: unknown): CTextPr {
    // Text settings count as those of a document only with an explicit true; a missing sign means
    // those of a drawing.
    return objectOf(json)['bFromDocument'] === true ? this.TextPrFromJSON(json) : this.TextPrDrawingFromJSON(json);
  },

  ParagraphFromJSON(json: unknown, parent: CDocumentContentBase, context = newContext()): Paragraph {
    const given = objectOf(json);
    // The other way round from readTextPr: a paragraph without the sign belongs to a document.
    const isOfDocument = given['bFromDocument'] !== false;
    const paragraph = new Paragraph(parent, !isOfDocument);
    paragraph.Pr = this.ParaPrFromJSON(given['pPr'], isOfDocument);
    const mark = this.readTextPr(given['rPr']);
    paragraph.TextPr.Value = mark;
    // The formatting of the paragraph mark is kept in two places, in TextPr and in the run that
    // ends the paragraph. The run gets a copy, so that a later change to one doesn't reach the
    // other.
    paragraph.GetParaEndRun()?.SetPr(mark.Copy());
    for (const one of listOf(given['content'])) {
      const item = this.itemFromJSON(one, paragraph, context);
      // The last item of a paragraph is the run with its mark, so items go in just before it. The
      // first lands at index 0, the second at 1, and the mark stays at the end.
      if (item) paragraph.AddToContent(paragraph.Content.length - 1, item);
    }
    const end = paragraph.GetParaEndRun();
    // Review data given for the paragraph itself is that of its mark, hence of the end run.
    if (end) this.readReview(given, end);
    for (const one of listOf(given['behindMark'])) {
      // The last argument asks for marks that can stand in a run. The check below lets moves
      // through and leaves out permission marks, which have no such form.
      const mark = readRangeMark(one, context.ranges, this, true);
      if (mark instanceof CRunRevisionMove) end?.AddToContent(end.Content.length, mark);
    }
    // A section can end at a paragraph of a document, not at one of a drawing, where `sectPr` is
    // ignored.
    if (isObject(given['sectPr']) && isOfDocument)
      paragraph.Set_SectionPr(this.SectionPrFromJSON(given['sectPr'], new SectPr(this.document)));
    return paragraph;
  },
  readReview(json: unknown, run: ParaRun): void {
    const given = objectOf(json);
    const type = reviewTypes.read(given['reviewType'], this);
    // Without a readable type the run stays as it is. With a type but no details, it keeps the
    // details it already has.
    if (type !== undefined)
      run.SetReviewTypeWithInfo(type, reviewInfo.read(given['reviewInfo'], this) ?? run.ReviewInfo, false);
  },

  itemFromJSON(json: unknown, paragraph: Paragraph, context: ContentContext): CParagraphContentBase | null {
    switch (objectOf(json)['type']) {
      case 'run':
      // A run of a formula takes the same path as any other.
      case 'mathRun':
        return this.ParaRunFromJSON(json, paragraph, context);
      case 'hyperlink':
        return this.HyperlinkFromJSON(json, paragraph, context);
      case 'inlineLvlSdt':
        return this.InlineLvlSdtFromJSON(json, paragraph, context);
      case 'commentRangeStart':
      case 'commentRangeEnd':
        return this.ParaCommentFromJSON(json, context);
      case 'bookmarkStart':
      case 'bookmarkEnd':
        return this.ParaBookmarkFromJSON(json, context);
      case 'paraMath':
        return this.ParaMathFromJSON(json);
      default:
        // Range marks come last because readRangeMark answers null for types it doesn't know,
        // which makes it the default as well. The cast holds since `isInRun` is left out, and so
        // no mark for the inside of a run can come back.
        return readRangeMark(json, context.ranges, this) as CParagraphContentBase | null;
    }
  },

  HyperlinkFromJSON(json: unknown, paragraph: Paragraph, context = newContext()): ParaHyperlink {
    const { anchor, value, tooltip, content, history } = objectOf(json);
    const link = new ParaHyperlink();
    const address = text.read(value, this) ?? '';
    // An address with one of these three schemes is emptied, whatever its case and the blanks
    // before it: ' JavaScript:x' becomes ''. The link itself stays, with its text, anchor and
    // tooltip.
    link.Value = /^\s*(javascript|data|vbscript):/i.test(address) ? '' : address;
    link.Anchor = text.read(anchor, this) ?? '';
    link.ToolTip = text.read(tooltip, this) ?? '';
    // True unless the text says false outright.
    link.History = history !== false;
    keptRow.read(objectOf(json)['kept'], link, this);
    this.fillItem(link, content, paragraph, context);
    return link;
  },
  /** Links and controls hold what paragraphs do, but for a link in a link. */
  fillItem(into: ParaHyperlink | CInlineLevelSdt, json: unknown, paragraph: Paragraph, context: ContentContext): void {
    for (const one of listOf(json)) {
      // A link directly inside a link is skipped together with its content.
      if (into instanceof ParaHyperlink && objectOf(one)['type'] === 'hyperlink') continue;
      const item = this.itemFromJSON(one, paragraph, context);
      // There is no closing run to keep last here, unlike in a paragraph, so items go to the very
      // end.
      if (item) into.AddToContent(into.Content.length, item);
    }
  },

  InlineLvlSdtFromJSON(json: unknown, paragraph: Paragraph, context = newContext()): CInlineLevelSdt {
    const { sdtPr, content } = objectOf(json);
    const control = new CInlineLevelSdt();
    // The settings are read before the content, with those of the new control as the fallback.
    control.Pr = this.ControlPrFromJSON(sdtPr, control.Pr);
    this.fillItem(control, content, paragraph, context);
    return control;
  },

  /** Both marks of a comment, or of a bookmark, get one new comment, or one new id. */
  ParaCommentFromJSON(json: unknown, { comments }: ContentContext): ParaComment | null {
    // `text` is renamed to `said`, as the codec of that name is needed below.
    const { id, type, author, text: said, data: given, rPr } = objectOf(json);
    const isStart = type === 'commentRangeStart';
    const known = comments.get(String(id));
    if (!isStart) {
      // An end whose start hasn't been read gives null and is left out. The formatting in `rPr`
      // belongs to the reference and is taken with the end mark.
      const mark = known ? new ParaComment(false, known) : null;
      if (mark && isObject(rPr)) mark.ReferencePr = this.TextPrFromJSON(rPr);
      return mark;
    }
    // A second start with the same id would make a second comment, so it is dropped.
    if (known) return null;
    const data = new CCommentData();
    data.SetText(text.read(said, this) ?? '');
    data.SetUserName(text.read(author, this) ?? '');
    // The plain text and author are set first, and the fuller `data` is read over them where there
    // is one.
    if (isObject(given)) readComment(given, data, this);
    const comment = ExecuteWithHistory(() => {
      const made = new CComment(this.document.Comments, data);
      this.document.Comments.Add(made);
      return made;
    });
    // From here on the end mark finds the comment. Ids become strings on the way in and out, so 3
    // and '3' are the same key.
    comments.set(String(id), comment.Id);
    return new ParaComment(true, comment.Id);
  },
  ParaBookmarkFromJSON(json: unknown, { bookmarks }: ContentContext): CParagraphBookmark | null {
    const { id, name, type } = objectOf(json);
    const isStart = type === 'bookmarkStart';
    const known = bookmarks.get(String(id));
    // A start is refused when its id is known already, an end when it isn't. Of start 1, start 1,
    // end 1 the second is dropped, and an end 2 with no start is dropped too.
    if (isStart ? known : !known) return null;
    // In effect a new id is made for a start alone, since an end gets this far only with a known
    // one.
    const own = known ?? String(this.document.BookmarksManager.GetNewBookmarkId());
    bookmarks.set(String(id), own);
    const mark = new CParagraphBookmark(isStart, own, text.read(name, this) ?? '');
    keptRow.read(objectOf(json)['kept'], mark, this);
    return mark;
  },

  // Runs

  ParaRunFromJSON(json: unknown, paragraph: Paragraph, context = newContext()): ParaRun {
    const given = objectOf(json);
    // A run with `fld` becomes a field of a presentation. Its text comes from `fld`, and the
    // `content` of the run isn't read.
    if (isObject(given['fld'])) return this.fieldFromJSON(given, given['fld'], paragraph);
    const run = paragraph.createRun();
    run.Pr = this.readTextPr(given['rPr']);
    for (const one of listOf(given['content'])) {
      // Plain text stands in the list as bare strings, mixed with objects for everything else.
      // Each piece is added at the current end, which keeps their order.
      if (typeof one === 'string') run.AddText(one, run.Content.length);
      else if (objectOf(one)['type'] === 'instrText') run.AddInstrText(String(objectOf(one)['text']));
      else {
        const element = this.elementFromJSON(one, paragraph, context);
        if (element) run.AddToContent(run.Content.length, element);
      }
    }
    this.readReview(given, run);
    return run;
  },

  fieldFromJSON({ rPr }: JsonObject, json: JsonObject, paragraph: Paragraph): CPresentationField {
    const field = new CPresentationField(paragraph);
    // The field gets an identifier of its own and doesn't take one from the text, so pasting the
    // same field twice gives two distinct ones.
    field.SetGuid(newGuid());
    field.SetFieldType(text.read(json['type'], this) ?? '');
    field.SetPPr(drawingParagraphProperties.read(json['pPr'], this) ?? null);
    field.stored = text.read(json['text'], this) ?? '';
    field.Set_Pr(this.readTextPr(rPr));
    // Comes last, when the type, the stored text and the formatting are all in place for it.
    field.private_CalculateContent();
    return field;
  },

  elementFromJSON(json: unknown, paragraph: Paragraph, context: ContentContext): CRunElementBase | null {
    const given = objectOf(json);
    const { type, breakType, fldCharType } = given;
    const name = String(type);
    // With hasOwn, a type such as 'constructor' isn't found among the inherited members of the
    // table.
    if (Object.hasOwn(simple, name)) {
      const element = simple[name]!();
      keptRow.read(given['kept'], element, this);
      return element;
    }
    if (name === 'break') return new CRunBreak(breakWords[String(breakType)], number.read(given['clear'], this));
    if (name === 'kept') return new CRunKept(text.read(given['source'], this), number.read(given['place'], this));
    if (name === 'fldChar') {
      const char = this.fieldCharFromJSON(fieldWords[String(fldCharType)], context);
      // A character that fits no open field is dropped together with its data.
      if (!char) return null;
      char.fldData = text.read(given['fldData'], this) ?? null;
      char.ffData = formField.read(given['ffData'], this) ?? null;
      keptRow.read(given['kept'], char, this);
      return char;
    }
    if (name === 'paraDrawing') return this.ParaDrawingFromJSON(json, paragraph);
    // What is left can only be a mark of a note; for any other type this gives null, and
    // ParaRunFromJSON leaves the element out.
    return this.ParaFootEndNoteRefFromJSON(json);
  },
  /** The characters of a field find each other by their order. */
  fieldCharFromJSON(type: number | undefined, { fields }: ContentContext): ParaFieldChar | null {
    if (type === fldchartype_Begin) {
      const begin = new ParaFieldChar(type);
      // The open fields form a stack that lives in the context, so a field may begin in one
      // paragraph and end in another.
      fields.push(begin.GetComplexField()!);
      return begin;
    }
    // An end closes the field opened last and takes it off the stack; a separator belongs to that
    // field but leaves it open. With A begun and then B inside it, the first end goes to B and the
    // next one to A.
    const field = type === fldchartype_End ? fields.pop() : fields.at(-1);
    // An unknown type has taken nothing off the stack by now, so the fields around it still pair
    // up. A separator or an end with no open field is left out.
    if (type === undefined || !field) return null;
    const char = new ParaFieldChar(type, field);
    // The field learns of its characters here, while the character got the field through its
    // constructor, so both sides know each other.
    if (type === fldchartype_End) field.SetEndChar(char);
    else field.SetSeparateChar(char);
    return char;
  },
});
