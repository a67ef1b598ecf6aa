/*
 * Puts prepared content into the document and sets up the choice of other paste forms. Content
 * from another document or built here runs through one shared step, which builds it, applies the
 * chosen paste option, removes the selection and inserts at the cursor. What was inserted then
 * decides which options the paste button offers. Tables and pictures for slides take shorter ways
 * of their own.
 */
import type { LoadedImage } from '../../word/content/contentDrawings.ts';
import type { CDocument } from '../../word/document/CDocument.ts';
import type { BlockElement } from '../../word/document/documentServices.ts';
import type { Paragraph } from '../../word/paragraph/Paragraph.ts';
import type { CTable } from '../../word/table/CTable.ts';
import { CSelectedContent } from '../../word/transfer/CSelectedContent.ts';
import { CSelectedElement } from '../../word/transfer/CSelectedElement.ts';
import { historydescription_Document_Paste } from '../base/codes/historyDescriptions.ts';
import { para_Drawing } from '../base/codes/paraItems.ts';
import { methodsOf } from '../base/methods.ts';
import { ExecuteNoHistory } from '../history/ExecuteNoHistory.ts';
import { adoptContent, copyNotes, type ForeignContent } from './adoptContent.ts';
import { g_specialPasteHelper } from './CSpecialPasteHelper.ts';
import { c_oSpecialPasteProps as options } from './codes.ts';
import type { PasteProcessor } from './PasteProcessor.ts';

/** The end of a paste: one step to undo. */
export const insertion = methodsOf<PasteProcessor>()({
  insertForeign(content: ForeignContent): void {
    const { specialPasteStart, specialPasteProps } = g_specialPasteHelper;
    // The source look is kept only while a special paste is running; a setting left over from an
    // earlier one has no effect.
    const keepsLook = specialPasteStart && specialPasteProps === options.sourceformatting;
    // Has to be set before the insertion, which reads it when it fills the options of the button.
    this.hasOwnStyles = content.styles.size > 0;
    this.insertAsOneStep(() => adoptContent(content, this.oLogicDocument, keepsLook));
  },

  /** Content that names nothing outside itself. */
  insertElements(elements: readonly CSelectedElement[]): void {
    this.insertAsOneStep(() => {
      const selected = new CSelectedContent();
      for (const element of elements) selected.Add(element);
      // EndCollect comes after the last element is added, and outside the history, since the
      // content is not in the document yet.
      ExecuteNoHistory(() => selected.EndCollect(this.oLogicDocument), null, []);
      return selected;
    });
  },

  // The content comes as a function, so that it is built inside the step and not before it. With a
  // callback the built content is handed over instead: nothing is inserted, no paste option is
  // applied and no undo step is opened.
  insertAsOneStep(take: () => CSelectedContent): void {
    const { oLogicDocument: document, callback } = this;
    if (callback) {
      callback(take());
      return;
    }
    g_specialPasteHelper.Paste_Process_Start();
    document.edit(historydescription_Document_Paste, () => {
      // Building comes before removing the selection: pasteText reads the paragraph at the cursor
      // while it builds, and so sees it as it was before the removal. The options are set only if
      // the insertion took place.
      const selected = this.applyPasteOption(take());
      if (document.IsSelectionUse()) document.onTarget('Remove', 1, true, false, true);
      if (this.InsertInPlace(selected)) this._specialPasteSetShowOptions(selected);
    });
    g_specialPasteHelper.Paste_Process_End(true);
  },

  /** Pasting again in another way gives what is pasted another form. */
  applyPasteOption(selected: CSelectedContent): CSelectedContent {
    const { specialPasteStart, specialPasteProps } = g_specialPasteHelper;
    // Other options need no change here; keeping the source look was already settled when the
    // content was adopted.
    if (!specialPasteStart || specialPasteProps !== options.keepTextOnly) return selected;
    const converted = new CSelectedContent();
    const last = selected.Elements.at(-1);
    const convert = (): void => {
      for (const { Element, SelectedAll } of selected.Elements)
        for (const block of this._specialPasteItemConvert(Element))
          converted.Add(new CSelectedElement(block, SelectedAll || Element !== last?.Element));
      converted.EndCollect(this.oLogicDocument);
    };
    ExecuteNoHistory(convert, null, []);
    return converted;
  },

  /** Text can lose its look; pictures have nothing else. */
  _specialPasteSetShowOptions({ Elements }: CSelectedContent): void {
    const kinds = Elements.map(({ Element }) => this._specialPasteGetElemType(Element));
    const hasText = kinds.some((kind) => kind !== para_Drawing);
    const looks = this.hasOwnStyles
      ? [options.destinationFormatting, options.sourceformatting]
      : [options.sourceformatting];
    // Text that brought its own styles offers three forms, other text two. A paste of drawings
    // alone, or of nothing, gets null and so no options.
    g_specialPasteHelper.buttonInfo.options = hasText ? [...looks, options.keepTextOnly] : null;
    g_specialPasteHelper.isPasteOptions = hasText;
    g_specialPasteHelper.showButtonIdParagraph = this.oLogicDocument.GetCurrentParagraph(true)?.Id ?? null;
  },

  /** Tables that come alone stand on the slide, not in one of its texts. */
  insertTables(blocks: readonly BlockElement[]): void {
    const tables = blocks.filter((block): block is CTable => block.IsTable());
    const presentation = this.oLogicDocument as CDocument & { AddTables?(tables: readonly CTable[]): void };
    const converted = ExecuteNoHistory(() => tables.map((table) => this._convertTableToPPTX(table)), null, []);
    // A document that has no AddTables takes nothing here.
    presentation.AddTables?.(converted);
  },

  insertPictures(images: readonly LoadedImage[]): void {
    const { oLogicDocument: document } = this;
    if (images.length === 0) return;
    // On a slide they stand beside the texts.
    if (!document.IsDocumentEditor()) document.AddImages(images);
    else document.edit(historydescription_Document_Paste, () => void document.onTarget('AddImages', images));
  },

  /** Puts the content at the cursor, which then stands behind it. */
  InsertInPlace(selected: CSelectedContent): boolean {
    const { oLogicDocument: document } = this;
    const paragraph = document.GetCurrentParagraph(true);
    if (!paragraph) return false;
    const place = { Paragraph: paragraph, ContentPos: paragraph.Get_ParaContentPos() };
    if (!selected.CanInsert(place)) return false;
    // Asked before the insertion, which changes the paragraph and moves the cursor.
    const isAtEnd = paragraph.IsCursorAtEnd();
    // Notes are copied only once the place is known to accept the content, and before it goes in.
    copyNotes(
      selected.Elements.map(({ Element }) => Element),
      document,
    );
    selected.Select = false;
    selected.Insert(place);
    const last = selected.Elements.at(-1);
    // Nothing but the last paragraph stands in its line now: it looks as it did where it came from.
    if (isAtEnd && selected.Elements.length > 1 && last?.Element.IsParagraph() && !last.SelectedAll) {
      // After pasting several elements the cursor should be in another paragraph, the one holding
      // the end of the paste. If it is still in the first one, the properties stay, as that
      // paragraph was there before.
      const joined = document.GetCurrentParagraph(true);
      if (joined && joined !== paragraph) joined.takePrOf(last.Element as Paragraph);
    }
    return true;
  },
});
