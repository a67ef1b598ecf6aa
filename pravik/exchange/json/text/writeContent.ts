/*
 * Turns blocks, paragraphs, the items of a line and runs into plain JSON nodes, as methods that
 * work on a WriterToJSON. The entries that may be called for a piece by itself first build its
 * maps with mapsOf. The inner methods hand those same maps down, so a nested cell or control is
 * judged by the fields and marks of the whole piece. Elements must be written in document order,
 * because maps.codes is a stack of the fields whose code is being read: writeElement changes it
 * and SerParaRun looks at its top. What has no node here yields undefined or an empty list and
 * drops out of the result.
 */
import {
  fldchartype_Begin,
  fldchartype_End,
  fldchartype_Separate,
} from '../../../common/base/codes/binary/documentBinary.ts';
import {
  break_Clear_None,
  break_Column,
  break_Line,
  break_Page,
  para_Drawing,
} from '../../../common/base/codes/paraItems.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import type { CRunElementBase } from '../../../common/formatting/text/CRunElementBase.ts';
import { CParagraphBookmark } from '../../../word/annotations/CParagraphBookmark.ts';
import { ParaComment } from '../../../word/annotations/ParaComment.ts';
import type { CDocumentContentBase } from '../../../word/content/CDocumentContentBase.ts';
import type { CBlockLevelSdt } from '../../../word/controls/CBlockLevelSdt.ts';
import { CInlineLevelSdt } from '../../../word/controls/CInlineLevelSdt.ts';
import type { CDocumentContentElementBase } from '../../../word/document/CDocumentContentElementBase.ts';
import type { ParaDrawing } from '../../../word/drawing/ParaDrawing.ts';
import type { CComplexField } from '../../../word/fields/CComplexField.ts';
import { CPresentationField } from '../../../word/fields/CPresentationField.ts';
import { type ParaFieldChar, ParaInstrText } from '../../../word/fields/ParaFieldChar.ts';
import { ParaHyperlink } from '../../../word/fields/ParaHyperlink.ts';
import { ParaMath } from '../../../word/math/ParaMath.ts';
import type { CParagraphContentBase } from '../../../word/paragraph/items/CParagraphContentBase.ts';
import type { Paragraph } from '../../../word/paragraph/Paragraph.ts';
import { CRunBreak } from '../../../word/run/elements/CRunBreak.ts';
import { CRunKept } from '../../../word/run/elements/CRunKept.ts';
import { CRunPageNum, CRunPagesCount } from '../../../word/run/elements/CRunPageNum.ts';
import { CRunContinuationSeparator, CRunSeparator } from '../../../word/run/elements/CRunSeparator.ts';
import { CRunTab } from '../../../word/run/elements/CRunTab.ts';
import { CRunText } from '../../../word/run/elements/CRunText.ts';
import { CRunFootnoteReference } from '../../../word/run/elements/noteReferences.ts';
import type { ParaRun } from '../../../word/run/ParaRun.ts';
import type { CTable } from '../../../word/table/CTable.ts';
import { type JsonObject, keptWith } from '../base/node.ts';
import type { WriterToJSON } from '../WriterToJSON.ts';
import { writeComment } from './comments.ts';
import type { ContentMaps, Marks } from './contentMaps.ts';
import { controlProperties } from './controlProperties.ts';
import { formField } from './formFields.ts';
import { isMoveMark, isRangeMark, writeRangeMark } from './marks.ts';
import { drawingParagraphProperties } from './paragraphProperties.ts';
import { reviewInfo, reviewTypes } from './reviews.ts';
import { writeAround } from './surroundings.ts';
import { drawingTextProperties, textProperties } from './textProperties.ts';

/**
 * The keys are the words of the JSON and the values the numbers of the model. wordOf searches the
 * table backwards, so each number should stand under one word: with two, the first would be
 * written.
 */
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
 * Gives undefined for a number that the table lacks. JSON.stringify then leaves the key out, so an
 * unknown break is still written, but without its breakType.
 */
const wordOf = (table: Readonly<Record<string, number>>, value: number): string | undefined =>
  Object.keys(table).find((name) => table[name] === value);

/**
 * Asks the element itself and narrows its type for the compiler, so ParaFieldChar is needed here
 * as a type and not as a class at run time.
 */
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
  SerContent(
    elements: readonly CDocumentContentElementBase[],
    fields?: readonly CComplexField[] | null,
    comments?: Marks | null,
    bookmarks?: Marks | null,
    hasAllFields = false,
  ): JsonObject[] {
    // The maps are made from the whole list before the first block is written, since a mark at the
    // start can only be judged when it is known whether its other end is there too.
    const maps = this.mapsOf(elements, fields, comments, bookmarks, hasAllFields);
    return this.writeBlocks(elements, maps);
  },

  writeBlocks(elements: readonly CDocumentContentElementBase[], maps: ContentMaps): JsonObject[] {
    // flatMap lets one element give one node or none: an empty list removes a block of a kind that
    // is not handled, so the result may be shorter than the input.
    return elements.flatMap<JsonObject>((element) => {
      const node = element.IsParagraph()
        ? this.SerParagraph(element as Paragraph, maps)
        : element.IsTable()
          ? this.writeTable(element as CTable, maps)
          : element.IsBlockLevelSdt()
            ? this.writeBlockControl(element as CBlockLevelSdt, maps)
            : undefined;
      // The keys from writeAround are spread last and would replace keys of the same name in the
      // node.
      return node ? { ...node, ...writeAround(element, maps.controls, this) } : [];
    });
  },

  /** The text of a cell, a control, a header, a shape. */
  SerDocContent(content: CDocumentContentBase, given?: ContentMaps): JsonObject {
    // With given maps the content is written as part of something larger. Without them SerContent
    // makes maps from this content alone, which suits a text that stands by itself, such as a cell
    // of a drawing table.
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
    // The maps come from the blocks inside the control, not from the control as a block of a
    // larger text.
    return this.writeBlockControl(control, this.mapsOf(control.Content.Content, fields, comments, bookmarks));
  },
  writeBlockControl(control: CBlockLevelSdt, maps: ContentMaps): JsonObject {
    return {
      sdtPr: controlProperties.write(control.Pr, this),
      sdtContent: this.SerDocContent(control.Content, maps),
      type: 'blockLvlSdt',
    };
  },

  SerParagraph(paragraph: Paragraph, maps: ContentMaps): JsonObject {
    const isOfDocument = paragraph.bFromDocument;
    const section = paragraph.Get_SectionPr?.();
    // Each paragraph given here must have its end run; its properties, review state and move marks
    // are read below without a check for null.
    const end = paragraph.GetParaEndRun()!;
    // A tracked change of its look stands at the mark itself.
    const { PrChange, ReviewInfo } = end.Pr;
    // The copy keeps SetPrChange from altering the paragraph that is being written. Without a
    // tracked change nothing is set, so the live value can be written as it is.
    const mark = PrChange ? paragraph.TextPr.Value.Copy() : paragraph.TextPr.Value;
    if (PrChange) mark.SetPrChange(PrChange, ReviewInfo);
    const type = end.GetReviewType();
    // The end run is cut from the content below, so move marks inside it would be lost. They are
    // collected here and travel under behindMark; a mark for which writeRangeMark gives nothing is
    // skipped.
    const behind = end.Content.flatMap((one) =>
      isMoveMark(one) ? (writeRangeMark(one, maps.ranges, this) ?? []) : [],
    );
    // Paragraphs of a document and of a drawing use different writers for pPr and rPr, chosen by
    // bFromDocument. Optional keys are left out rather than set to null: a review type of 0 gives
    // neither reviewType nor reviewInfo.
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
      content: this.writeItems(paragraph.Content.slice(0, -1), maps),
      ...(behind.length > 0 && { behindMark: behind }),
      type: 'paragraph',
    };
  },

  writeItems(items: readonly CParagraphContentBase[], maps: ContentMaps): JsonObject[] {
    return items.flatMap((item) => this.writeItem(item, maps));
  },
  // Gives a list of one node or an empty list, so that writeItems can flatten it. IsRun is called
  // with ?. because an item may lack it, and only a plain true leads to SerParaRun; the other
  // kinds are told apart by class.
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
                  : isRangeMark(item)
                    ? writeRangeMark(item, maps.ranges, this)
                    : undefined;
    return node ? [node] : [];
  },

  SerHyperlink(link: ParaHyperlink, fields?: readonly CComplexField[] | null): JsonObject {
    // Without given fields, those that end in a run directly inside the link are taken. A field
    // that begins in the link but ends after it is not among them, nor is one that ends in a
    // nested item.
    return this.writeHyperlink(link, this.mapsWith(fields ?? link.Content.flatMap(endedFields)));
  },
  writeHyperlink(link: ParaHyperlink, maps: ContentMaps): JsonObject {
    const { Anchor, ToolTip, Value, Content, History } = link;
    // Empty values leave no key. For history only the false case is written, so a link with a true
    // History shows no history key.
    return {
      ...(Anchor && { anchor: Anchor }),
      ...(ToolTip && { tooltip: ToolTip }),
      ...(Value && { value: Value }),
      ...(!History && { history: false }),
      ...keptWith(link, this),
      content: this.writeItems(Content, maps),
      type: 'hyperlink',
    };
  },

  SerInlineLvlSdt(control: CInlineLevelSdt, fields: readonly CComplexField[]): JsonObject {
    return this.writeInlineControl(control, this.mapsWith(fields));
  },
  writeInlineControl(control: CInlineLevelSdt, maps: ContentMaps): JsonObject {
    return {
      sdtPr: controlProperties.write(control.Pr, this),
      content: this.writeItems(control.Content, maps),
      type: 'inlineLvlSdt',
    };
  },
  // For a piece written by itself, whose fields the caller already knows: the list of elements
  // stays empty and the fields are passed as they are.
  mapsWith(fields: readonly CComplexField[]): ContentMaps {
    return this.mapsOf([], fields);
  },

  SerParaComment(mark: ParaComment, map: Marks): JsonObject | undefined {
    // A mark is written only if it stands in a paragraph, the map calls its comment whole, and the
    // comment is found. Marks with one id ask the same map entry, so a start is not kept while its
    // end is dropped for being incomplete.
    const comment = mark.GetParagraph() && map.get(mark.CommentId)?.isWhole() ? mark.GetComment() : null;
    if (!comment) return undefined;
    const { Data } = comment;
    // Author and text go with both ends, but the full data only with the start, so it is not
    // stored twice.
    return {
      id: mark.CommentId,
      author: Data.m_sUserName,
      text: Data.GetText(),
      ...(mark.ReferencePr && { rPr: textProperties.write(mark.ReferencePr, this) }),
      ...(mark.Start && { data: writeComment(Data, this) }),
      type: mark.Start ? 'commentRangeStart' : 'commentRangeEnd',
    };
  },
  SerParaBookmark(mark: CParagraphBookmark, map: Marks): JsonObject | undefined {
    // The same rule as for comments: a bookmark without an entry in the map, or with one that is
    // not whole, leaves no mark.
    if (!mark.GetParagraph() || !map.get(mark.BookmarkId)?.isWhole()) return undefined;
    return {
      id: mark.BookmarkId,
      name: mark.BookmarkName,
      ...keptWith(mark, this),
      type: mark.Start ? 'bookmarkStart' : 'bookmarkEnd',
    };
  },

  // Runs

  /** What every run says beside its content. */
  runFrame(run: ParaRun): JsonObject {
    // A run that has no paragraph counts as part of a document, as undefined is not false. Only an
    // explicit false chooses the properties of drawings.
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

  // Gathers neighbouring letters and spaces into strings and puts nodes between them: the letters
  // a and b, a tab and the letter c become "ab", a tab node and "c".
  SerParaRun(run: ParaRun, maps: ContentMaps): JsonObject {
    const content: unknown[] = [];
    let letters = '';
    // Closes the string gathered so far. With no letters it does nothing, so no empty strings get
    // into the content.
    const end = (): void => {
      if (letters) content.push(letters);
      letters = '';
    };
    for (const element of run.Content) {
      // Read anew for each element, as a field character earlier in this same run may have opened
      // or closed a code.
      const code = maps.codes.at(-1);
      // Works on whole code points, so a character above U+FFFF becomes a proper surrogate pair.
      if (element instanceof CRunText) letters += String.fromCodePoint(element.Value);
      else if (element.IsSpace()) letters += String.fromCodePoint(element.GetCodePoint());
      else if (element instanceof ParaInstrText) {
        // Letters of a code whose field stays behind say nothing.
        if (!code || !maps.fields.has(code)) continue;
        // Reached only for letters that are kept. Dropped ones are passed over before this, so the
        // text on both sides of them stays one string.
        end();
        // The last entry may be a plain string despite the cast. Its type is then undefined, and a
        // new instrText node is begun instead of adding to it.
        const last = content.at(-1) as { type?: string; text: string } | undefined;
        const letter = String.fromCodePoint(element.Value);
        if (last?.type === 'instrText') last.text += letter;
        else content.push({ text: letter, type: 'instrText' });
      } else {
        // The text is closed even if the element turns out to have no node, so "ab" and "c" around
        // such an element remain two strings.
        end();
        const node = this.writeElement(element, maps);
        if (node) content.push(node);
      }
    }
    // Letters at the end of the run have no element after them that would close them.
    end();
    return { ...this.runFrame(run), content, ...(run instanceof CPresentationField && this.fieldOf(run)), type: 'run' };
  },

  /** Text of a slide that shows its number, or the date. */
  fieldOf(field: CPresentationField): JsonObject {
    const { FieldType, PPr } = field;
    return {
      fld: {
        type: FieldType,
        text: field.private_GetString(),
        ...(PPr && { pPr: drawingParagraphProperties.write(PPr, this) }),
      },
    };
  },

  // Gives undefined for an element that has no form in the JSON; SerParaRun then adds nothing.
  writeElement(element: CRunElementBase, maps: ContentMaps): unknown {
    if (element instanceof CRunTab) return { ...keptWith(element, this), type: 'tab' };
    if (element instanceof CRunBreak)
      return {
        breakType: wordOf(breakWords, element.BreakType),
        ...(element.Clear !== break_Clear_None && { clear: element.Clear }),
        type: 'break',
      };
    if (element instanceof CRunKept) return { source: element.Source, place: element.Place, type: 'kept' };
    if (isFieldChar(element)) {
      const field = element.GetComplexField();
      if (!field) return undefined;
      // A begin puts its field on the stack, and the next separate or end of that field takes it
      // off. With B inside the code of A the stack goes [A], [A, B], and back to [A] at the
      // separate of B. The end of B then finds A on top and changes nothing, so the letters that
      // follow belong to A again.
      if (element.IsBegin()) maps.codes.push(field);
      else if (maps.codes.at(-1) === field) maps.codes.pop();
      // Asked only after the stack has moved. A field that stays behind must still be on it, or
      // its letters would be taken for the code of the field around it.
      return maps.fields.has(field)
        ? {
            fldCharType: wordOf(fieldWords, element.CharType),
            ...(element.fldData !== null && { fldData: element.fldData }),
            ...(element.ffData && { ffData: formField.write(element.ffData, this) }),
            ...keptWith(element, this),
            type: 'fldChar',
          }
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
