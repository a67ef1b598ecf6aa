/*
 * Turns blocks of a document, and what stands in their lines, into plain JSON nodes. The calls run
 * downwards: blocks to paragraphs, tables and controls, paragraphs to their items, runs to their
 * elements, and back to blocks where a control holds them. One ContentMaps object goes along: it
 * says which fields, comments and bookmarks may be written, and its codes stack remembers which
 * field codes are open. That stack changes on the way, so content must be written in document
 * order. Items and elements of a kind not handled here are left out.
 */
import { CParagraphBookmark } from '../../../word/annotations/CParagraphBookmark.ts';
import { ParaComment } from '../../../word/annotations/ParaComment.ts';
import type { CDocumentContentBase } from '../../../word/content/CDocumentContentBase.ts';
import type { CBlockLevelSdt } from '../../../word/controls/CBlockLevelSdt.ts';
import { CInlineLevelSdt } from '../../../word/controls/CInlineLevelSdt.ts';
import type { CDocumentContentElementBase } from '../../../word/document/CDocumentContentElementBase.ts';
import type { ParaDrawing } from '../../../word/drawing/ParaDrawing.ts';
import type { CComplexField } from '../../../word/fields/CComplexField.ts';
import { type ParaFieldChar, ParaInstrText } from '../../../word/fields/ParaFieldChar.ts';
import { ParaHyperlink } from '../../../word/fields/ParaHyperlink.ts';
import { ParaMath } from '../../../word/math/ParaMath.ts';
import type { CParagraphContentBase } from '../../../word/paragraph/items/CParagraphContentBase.ts';
import type { Paragraph } from '../../../word/paragraph/Paragraph.ts';
import { CRunBreak } from '../../../word/run/elements/CRunBreak.ts';
import type { CRunElementBase } from '../../../word/run/elements/CRunElementBase.ts';
import { CRunPageNum, CRunPagesCount } from '../../../word/run/elements/CRunPageNum.ts';
import { CRunContinuationSeparator, CRunSeparator } from '../../../word/run/elements/CRunSeparator.ts';
import { CRunTab } from '../../../word/run/elements/CRunTab.ts';
import { CRunText } from '../../../word/run/elements/CRunText.ts';
import { CRunFootnoteReference } from '../../../word/run/elements/noteReferences.ts';
import type { ParaRun } from '../../../word/run/ParaRun.ts';
import type { CTable } from '../../../word/table/CTable.ts';
import { fldchartype_Begin, fldchartype_End, fldchartype_Separate } from '../../base/codes/documentBinary.ts';
import { break_Column, break_Line, break_Page, para_Drawing } from '../../base/codes/paraItems.ts';
import { methodsOf } from '../../base/methods.ts';
import type { JsonObject } from '../base/node.ts';
import type { WriterToJSON } from '../WriterToJSON.ts';
import type { ContentMaps, Marks } from './contentMaps.ts';
import { controlProperties } from './controlProperties.ts';
import { drawingParagraphProperties } from './paragraphProperties.ts';
import { reviewInfo, reviewTypes } from './reviews.ts';
import { drawingTextProperties, textProperties } from './textProperties.ts';

export const breakWords: Readonly<Record<string, number>> = {
  textWrapping: break_Line,
  page: break_Page,
  column: break_Column,
};
export const fieldWords: Readonly<Record<string, number>> = {
  begin: fldchartype_Begin,
  separate: fldchartype_Separate,
  end: fldchartype_End,
};
/**
 * Looks a number up backwards in a table of words. A number that no entry has gives undefined, and
 * JSON.stringify then leaves that key out.
 */
const wordOf = (table: Readonly<Record<string, number>>, value: number): string | undefined =>
  Object.keys(table).find((name) => table[name] === value);

const isFieldChar = (element: CRunElementBase): element is ParaFieldChar => element.IsFieldChar();
/** The fields that end in a run. */
const endedFields = (item: CParagraphContentBase): CComplexField[] =>
  item.IsRun()
    ? (item as ParaRun).Content.flatMap((element) =>
        isFieldChar(element) && element.IsEnd() ? (element.GetComplexField() ?? []) : [],
      )
    : [];

/** Blocks of text, and what stands in their lines. */
export const contentWriting = methodsOf<WriterToJSON>()({
  // Null and undefined both mean that a list is gathered from the elements. An empty list counts
  // as given, so with one for fields no field mark is written. hasAllFields matters only while the
  // fields are gathered.
  SerContent(
    elements: readonly CDocumentContentElementBase[],
    fields?: readonly CComplexField[] | null,
    comments?: Marks | null,
    bookmarks?: Marks | null,
    hasAllFields = false,
  ): JsonObject[] {
    const maps: ContentMaps = {
      fields: new Set(fields ?? this.GetComplexFieldsToSave(elements, null, null, hasAllFields)),
      comments: comments ?? this.GetMapCommentsInfo(elements, new Map()),
      bookmarks: bookmarks ?? this.GetMapBookmarksInfo(elements, new Map()),
      codes: [],
    };
    return this.writeBlocks(elements, maps);
  },

  writeBlocks(elements: readonly CDocumentContentElementBase[], maps: ContentMaps): JsonObject[] {
    // A block that is no paragraph, table or block control gives an empty array, which flatMap
    // swallows.
    return elements.flatMap<JsonObject>((element) => {
      if (element.IsParagraph()) return this.SerParagraph(element as Paragraph, maps);
      if (element.IsTable()) return this.writeTable(element as CTable, maps);
      return element.IsBlockLevelSdt() ? this.writeBlockControl(element as CBlockLevelSdt, maps) : [];
    });
  },

  /** The text of a cell, a control, a header, a shape. */
  SerDocContent(content: CDocumentContentBase, given?: ContentMaps): JsonObject {
    // With given maps, nested text shares the fields, marks and open codes of what surrounds it.
    // Without them SerContent gathers its own and begins with no open code.
    return {
      bPresentation: content.bPresentation === true,
      content: given ? this.writeBlocks(content.Content, given) : this.SerContent(content.Content),
      type: 'docContent',
    };
  },

  SerBlockLvlSdt(
    control: CBlockLevelSdt,
    fields?: readonly CComplexField[] | null,
    comments?: Marks | null,
    bookmarks?: Marks | null,
  ): JsonObject {
    // What is not given is gathered from the elements inside this control alone, not from the text
    // around it.
    const { Content: elements } = control.Content;
    return this.writeBlockControl(control, {
      fields: new Set(fields ?? this.GetComplexFieldsToSave(elements)),
      comments: comments ?? this.GetMapCommentsInfo(elements, new Map()),
      bookmarks: bookmarks ?? this.GetMapBookmarksInfo(elements, new Map()),
      codes: [],
    });
  },
  writeBlockControl(control: CBlockLevelSdt, maps: ContentMaps): JsonObject {
    return {
      sdtPr: controlProperties.write(control.Pr, this),
      sdtContent: this.SerDocContent(control.Content, maps),
      type: 'blockLvlSdt',
    };
  },

  SerParagraph(paragraph: Paragraph, maps: ContentMaps): JsonObject {
    // The two kinds of paragraph need different codecs, for the paragraph properties as well as
    // for those of the text. runFrame chooses by the same flag, so a paragraph and its runs agree.
    const isOfDocument = paragraph.bFromDocument;
    const mark = paragraph.TextPr.Value;
    const section = paragraph.Get_SectionPr?.();
    // The review state of the paragraph mark is read from its end run. The last item is cut from
    // the content below, so this state has to stand on the paragraph node itself.
    const end = paragraph.GetParaEndRun()!;
    const type = end.GetReviewType();
    return {
      bFromDocument: isOfDocument,
      pPr: isOfDocument ? this.SerParaPr(paragraph.Pr) : drawingParagraphProperties.write(paragraph.Pr, this),
      rPr: (isOfDocument ? textProperties : drawingTextProperties).write(mark, this),
      ...(section && { sectPr: this.SerSectionPr(section) }),
      ...(type !== 0 && {
        reviewType: reviewTypes.write(type, this),
        reviewInfo: reviewInfo.write(end.GetReviewInfo()!, this),
      }),
      // The mark of the paragraph is no text.
      content: paragraph.Content.slice(0, -1).flatMap((item) => this.writeItem(item, maps)),
      type: 'paragraph',
    };
  },

  writeItem(item: CParagraphContentBase, maps: ContentMaps): JsonObject[] {
    const node =
      item.IsRun?.() === true
        ? this.SerParaRun(item as unknown as ParaRun, maps)
        : item instanceof ParaHyperlink
          ? this.writeHyperlink(item, maps)
          : item instanceof CInlineLevelSdt
            ? this.writeInlineControl(item, maps)
            : item instanceof ParaComment
              ? this.SerParaComment(item, maps.comments)
              : item instanceof CParagraphBookmark
                ? this.SerParaBookmark(item, maps.bookmarks)
                : item instanceof ParaMath
                  ? this.SerParaMath(item)
                  : undefined;
    // Callers flatten these arrays, so an unknown item, or a mark that SerParaComment or
    // SerParaBookmark turns down, leaves no gap.
    return node ? [node] : [];
  },

  SerHyperlink(link: ParaHyperlink, fields?: readonly CComplexField[] | null): JsonObject {
    // Without a list, only fields whose end mark stands in a run directly inside the link are
    // written: endedFields does not look into nested controls.
    return this.writeHyperlink(link, this.mapsWith(fields ?? link.Content.flatMap(endedFields)));
  },
  writeHyperlink(link: ParaHyperlink, maps: ContentMaps): JsonObject {
    const { Anchor, ToolTip, Value, Content } = link;
    // Comment marks, bookmarks and formulas inside a link stop here, although writeItem would have
    // a node for them.
    const items = Content.filter((item) => item.IsRun() || item instanceof CInlineLevelSdt);
    return {
      ...(Anchor && { anchor: Anchor }),
      ...(ToolTip && { tooltip: ToolTip }),
      ...(Value && { value: Value }),
      content: items.flatMap((item) => this.writeItem(item, maps)),
      type: 'hyperlink',
    };
  },

  SerInlineLvlSdt(control: CInlineLevelSdt, fields: readonly CComplexField[]): JsonObject {
    return this.writeInlineControl(control, this.mapsWith(fields));
  },
  writeInlineControl(control: CInlineLevelSdt, maps: ContentMaps): JsonObject {
    // Links pass here as well as runs and controls, so links and controls can stand in each other
    // to any depth, all with the same maps.
    const items = control.Content.filter(
      (item) => item.IsRun() || item instanceof ParaHyperlink || item instanceof CInlineLevelSdt,
    );
    return {
      sdtPr: controlProperties.write(control.Pr, this),
      content: items.flatMap((item) => this.writeItem(item, maps)),
      type: 'inlineLvlSdt',
    };
  },
  mapsWith(fields: readonly CComplexField[]): ContentMaps {
    // The empty comment and bookmark maps turn nothing away: both callers pass on only runs, links
    // and controls, which never ask them.
    return { fields: new Set(fields), comments: new Map(), bookmarks: new Map(), codes: [] };
  },

  SerParaComment(mark: ParaComment, map: Marks): JsonObject | undefined {
    // Three things must hold: the mark sits in a paragraph, the map calls its comment whole, and
    // the comment itself is found. Start and end ask the same map by the same id.
    const comment = mark.GetParagraph() && map.get(mark.CommentId)?.isWhole() ? mark.GetComment() : null;
    if (!comment) return undefined;
    const { Data } = comment;
    // Author and text stand at both marks of a range, the full data only at its start.
    return {
      id: mark.CommentId,
      author: Data.m_sUserName,
      text: Data.GetText(),
      ...(mark.Start && { data: Data.ConvertToSimpleObject() }),
      type: mark.Start ? 'commentRangeStart' : 'commentRangeEnd',
    };
  },
  SerParaBookmark(mark: CParagraphBookmark, map: Marks): JsonObject | undefined {
    if (!mark.GetParagraph() || !map.get(mark.BookmarkId)?.isWhole()) return undefined;
    return { id: mark.BookmarkId, name: mark.BookmarkName, type: mark.Start ? 'bookmarkStart' : 'bookmarkEnd' };
  },

  // Runs

  /** What every run says beside its content. */
  runFrame(run: ParaRun): JsonObject {
    // A run without a paragraph gives undefined here, which is not false, so it is written with
    // the properties of a document.
    const isOfDocument = run.GetParagraph()?.bFromDocument !== false;
    const type = run.GetReviewType();
    return {
      rPr: (isOfDocument ? textProperties : drawingTextProperties).write(run.Pr, this),
      ...(type !== 0 && {
        reviewType: reviewTypes.write(type, this),
        reviewInfo: reviewInfo.write(run.GetReviewInfo()!, this),
      }),
    };
  },

  SerParaRun(run: ParaRun, maps: ContentMaps): JsonObject {
    // Letters gather in one string until something else comes: A, b, a tab and c give "Ab", the
    // tab node and "c".
    const content: unknown[] = [];
    let letters = '';
    const end = (): void => {
      if (letters) content.push(letters);
      letters = '';
    };
    for (const element of run.Content) {
      // Asked anew for each element, since a field mark earlier in this run may have opened or
      // closed a code. The stack lives in the maps because a code can run on through several runs.
      const code = maps.codes.at(-1);
      if (element instanceof CRunText) letters += String.fromCodePoint(element.Value);
      else if (element.IsSpace()) letters += ' ';
      else if (element instanceof ParaInstrText) {
        // Letters of a code whose field stays behind say nothing.
        if (!code || !maps.fields.has(code)) continue;
        end();
        // Each element holds one code point, and neighbours join: P, A, G, E after a begin mark
        // become one instrText node with the text PAGE. If the last entry is a plain string, it
        // has no type, and a new node starts.
        const last = content.at(-1) as { type?: string; text: string } | undefined;
        const letter = String.fromCodePoint(element.Value);
        if (last?.type === 'instrText') last.text += letter;
        else content.push({ text: letter, type: 'instrText' });
      } else {
        // Must come before the node is pushed, or text would land behind what it precedes. An
        // element that gives no node still splits the text into two strings.
        end();
        const node = this.writeElement(element, maps);
        if (node) content.push(node);
      }
    }
    // Text at the end of the run has nothing after it that would push it.
    end();
    return { ...this.runFrame(run), content, type: 'run' };
  },

  writeElement(element: CRunElementBase, maps: ContentMaps): unknown {
    if (element instanceof CRunTab) return { type: 'tab' };
    if (element instanceof CRunBreak) return { breakType: wordOf(breakWords, element.BreakType), type: 'break' };
    if (isFieldChar(element)) {
      const field = element.GetComplexField();
      // A mark that knows no field must not touch the stack, as nothing could take it off again.
      if (!field) return undefined;
      // A begin mark opens a code; the separate mark closes it, or the end mark where no separate
      // came. After a separate mark the field is no longer on top, so its end mark leaves an outer
      // code open. The stack also moves for fields that are not written, otherwise SerParaRun
      // would count their letters as those of the outer code.
      if (element.IsBegin()) maps.codes.push(field);
      else if (maps.codes.at(-1) === field) maps.codes.pop();
      return maps.fields.has(field)
        ? { fldCharType: wordOf(fieldWords, element.CharType), type: 'fldChar' }
        : undefined;
    }
    if (element instanceof CRunFootnoteReference) return this.SerParaFootEndNoteRef(element);
    if (element.Type === para_Drawing) return this.SerParaDrawing(element as unknown as ParaDrawing);
    if (element instanceof CRunPagesCount) return { type: 'numPages' };
    if (element instanceof CRunPageNum) return { type: 'pageNum' };
    if (element instanceof CRunSeparator) return { type: 'separator' };
    if (element instanceof CRunContinuationSeparator) return { type: 'continuationSeparator' };
    return undefined;
  },
});
