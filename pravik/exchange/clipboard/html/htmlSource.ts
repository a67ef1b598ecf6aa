/*
 * Takes the body of pasted HTML through reading, loading and inserting. Reading turns it into
 * blocks at once, but the rows of tables in the document itself may be left in openRows and are
 * filled in before insertion. Then fonts and pictures are loaded, and in the callback the pictures
 * get their sizes and the blocks go in, by one of two ways on a slide or by a third in a text
 * document. While reading, the processor itself holds the open paragraph, run and link, so a text
 * within the text has to swap them out and back.
 */
import { takeSteps } from '../../../common/api/takeSteps.ts';
import { c_oKweError } from '../../../common/base/codes/editorNotices.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { finish, type Steps } from '../../../common/base/steps.ts';
import { FontPickerByCharacter } from '../../../common/fonts/selection/FontPickerByCharacter.ts';
import { ExecuteNoHistory } from '../../../common/history/ExecuteNoHistory.ts';
import type { CDocumentContentBase } from '../../../word/content/CDocumentContentBase.ts';
import type { BlockElement } from '../../../word/document/documentServices.ts';
import type { Paragraph } from '../../../word/paragraph/Paragraph.ts';
import { CSelectedElement } from '../../../word/transfer/CSelectedElement.ts';
import { fontsOfPaste } from '../fontsOfPaste.ts';
import type { PasteProcessor } from '../PasteProcessor.ts';
import { Check_LoadingDataBeforePrepaste, type ImageMap } from '../pastePreparation.ts';
import { MsoStylesParser } from './msoStyles.ts';
import { takeWebEquations } from './webEquations.ts';

/** Longer tables are read in slices, between which the page goes on. */
const rowsAtOnce = 200;

/** HTML of other programs: it is read at once, and inserted when its fonts and pictures have come. */
export const htmlSource = methodsOf<PasteProcessor>()({
  /** Answers whether the HTML had anything to paste. */
  pasteHtml(body: HTMLElement): boolean {
    const blocks = ExecuteNoHistory(() => this.readHtml(body), null, []);
    if (this.hasLostPictures) this.apiEditor.tellPictureError(c_oKweError.ID.PictureStaysBehind);
    // On a slide pictures are not put among the blocks, so an empty list can still mean something
    // to paste.
    const hasPicturesOnly = this.isPresentation && this.pictures.length > 0;
    if (blocks.length === 0 && !hasPicturesOnly) return false;
    // Both uses below share this one generator: rows that were read in steps are not read again
    // when the insertion finishes the rest.
    const rows = this.readRowsInSteps();
    if (this.openRows.length <= rowsAtOnce) {
      finish(rows);
      this.insertHtml(body, blocks);
      return true;
    }
    const insert = (): void => {
      finish(rows);
      this.insertHtml(body, blocks);
    };
    this.apiEditor.waitingChanges.add(insert, (onArrival) => void takeSteps(rows).then(onArrival));
    return true;
  },

  *readRowsInSteps(): Steps {
    // Rows go in the order in which the tables queued them, since each is added to its table at
    // its own index.
    for (const read of this.openRows) {
      ExecuteNoHistory(read, null, []);
      yield;
    }
  },

  insertHtml(body: HTMLElement, blocks: readonly BlockElement[]): void {
    const fonts: Record<string, boolean> = {};
    // This has to wait until the rows are read: until then the text of the cells and its fonts are
    // not in the blocks.
    for (const name of fontsOfPaste(blocks, this.oLogicDocument, this)) fonts[name] = true;
    FontPickerByCharacter.getFontsByString(body.textContent ?? '');
    const images: ImageMap = {};
    for (const { address } of this.pictures) images[address] = address;
    const last = blocks.at(-1);
    // One alone may be a few words: some programs write those as a paragraph, too.
    this.endsLine = blocks.length > 1 && this.closedBlocks.has(last!);
    // The flag is false for a paragraph at the very end alone: two paragraphs give true and false,
    // a paragraph and a table give true twice.
    const Elements = blocks.map((block) => new CSelectedElement(block, block !== last || !block.IsParagraph()));
    Check_LoadingDataBeforePrepaste(this.apiEditor, fonts, images, () => {
      // Sizes come before insertion, as a picture without a size in the HTML takes that of the
      // loaded image.
      ExecuteNoHistory(() => this.completePictures(images), null, []);
      if (this.isPresentation && this.isTableAlone) {
        this.insertTables(blocks);
        return;
      }
      if (this.isPresentation) {
        this.insertWithPictures(blocks);
        return;
      }
      const { numbering, comments } = this;
      const lastSection = ExecuteNoHistory(() => this.getLastSectionPr(), null, []) ?? undefined;
      this.insertForeign(
        { Elements, styles: new Map(), numbering, comments, ...(lastSection && { lastSection }) },
        true,
      );
    });
  },

  readHtml(body: HTMLElement): BlockElement[] {
    const sheets = Array.from(body.ownerDocument.querySelectorAll('style'), (style) => style.textContent ?? '');
    this.hasStyleSheets = sheets.some((text) => text.trim() !== '');
    this.aMsoHeadStylesStr = sheets;
    this.msoStyles = new MsoStylesParser(body);
    takeWebEquations(body);
    // This and isTableAlone must be set before the nodes are read: the first decides whether looks
    // are applied, the second how wide a table may be on a slide.
    this.bIsPlainText = this.isOnlyText(body);
    const table = body.querySelector('table');
    this.isTableAlone = table !== null && table.textContent?.trim() === body.textContent?.trim();
    for (const element of body.querySelectorAll('[style*="mso-element:comment"]'))
      this._parseMsoElementComment(element);
    const text = body.textContent ?? '';
    // Before a block, a blank says nothing: it indents the HTML.
    const isOutOfLine = (): boolean => !Array.from(body.querySelectorAll('*')).some((one) => this._IsBlockElem(one));
    return this.readInto(this.owner, () => {
      // Words out of a line come with the blanks at their ends.
      if (/^[\r\n]* \S/.test(text) && isOutOfLine()) this.isBehindBlank = false;
      // With isBehindBlank false, readText keeps the blank that " word" begins with; otherwise it
      // would drop it as one at the start of a paragraph.
      this.readChildren(body, { css: {} });
      // The same for "word ": endParagraph, which readInto calls next, removes a last blank only
      // while isBehindBlank is true.
      if (/\S [\r\n]*$/.test(text)) this.isBehindBlank = false;
    });
  },

  /** Reads nodes as a text of its own, such as that of a cell. */
  readInto(owner: CDocumentContentBase, read: () => void): BlockElement[] {
    const outer = {
      owner: this.owner,
      aContent: this.aContent,
      oCurPar: this.oCurPar,
      oCurRun: this.oCurRun,
      openLink: this.openLink,
      curLink: this.curLink,
      curControl: this.curControl,
      isBehindBlank: this.isBehindBlank,
    };
    // The open paragraph is set aside before endParagraph runs, which would otherwise trim and
    // close the one of the outer text. That call then clears run, link and control for the inner
    // text.
    Object.assign(this, { owner, aContent: [], oCurPar: null, openLink: null });
    this.endParagraph();
    read();
    this.endParagraph();
    // Taken before the outer state is put back, after which this.aContent is the outer list again.
    const { aContent } = this;
    for (const block of aContent) if (block.IsParagraph()) (block as Paragraph).makeRoomForText();
    Object.assign(this, outer);
    return aContent;
  },

  /** The room for a picture or a table where the cursor is. */
  columnSize(): { W: number; H: number } {
    const [page] = this.oLogicDocument.Pages;
    // On a slide a table keeps away from the edges.
    if (this.isPresentation && this.takesTables && page)
      return { W: page.Width * (this.isTableAlone ? 0.8 : 0.45), H: page.Height };
    const paragraph = this.oLogicDocument.GetCurrentParagraph(true);
    const { PageSize, PageMargins } = paragraph?.Get_SectPr() ?? this.oLogicDocument.SectPr;
    // The width is never below 10. Margins count by their amount, so a negative one takes room
    // from the height as well.
    return {
      W: Math.max(10, paragraph?.getRoom() ?? 0),
      H: PageSize.H - Math.abs(PageMargins.Top) - Math.abs(PageMargins.Bottom),
    };
  },
});
