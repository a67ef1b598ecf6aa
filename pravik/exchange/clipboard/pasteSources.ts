/*
 * Turns clipboard data that is not HTML (plain text, the binary data of text documents or slides,
 * picture files) into content that can be inserted. The methods work as members of the paste
 * processor and share its fields, such as the target document and the plain text flag. Data with
 * pictures or fonts goes a fixed way: it is read, its pictures are taken into the document and
 * renamed, pre_Paste loads the fonts, and the insertion runs in the callback. That can be after
 * the method has returned, so a true answer means that the data was accepted, not that it is
 * already in the document.
 */
import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { para_Math } from '../../common/base/codes/paraItems.ts';
import { g_image_loader, g_oDocumentUrls } from '../../common/base/globals.ts';
import { groupBy } from '../../common/base/groupBy.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { leavePivotTable } from '../../common/charts/commands/chartData.ts';
import { CFont, FontPickerByCharacter } from '../../common/fonts/selection/FontPickerByCharacter.ts';
import type { TextListStyle } from '../../common/format/text/TextListStyle.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import { UploadImageFiles } from '../../common/images/uploadImages.ts';
import { BinaryPPTYLoader } from '../../common/shapes/binary/BinaryPPTYLoader.ts';
import type { CBuilderImages } from '../../common/shapes/binary/CBuilderImages.ts';
import { joinConnectors } from '../../common/shapes/binary/drawingNumbers.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { createImage } from '../../common/shapes/objects/createImage.ts';
import { textsOf } from '../../common/shapes/objects/text/drawingTexts.ts';
import { keepUsualSizes } from '../../common/shapes/transfer/usualTextSizes.ts';
import type { LoadedImage } from '../../word/content/contentDrawings.ts';
import { paragraphsOf } from '../../word/content/walk.ts';
import type { BlockElement } from '../../word/document/documentServices.ts';
import { allItems } from '../../word/paragraph/items/itemWalks.ts';
import type { Paragraph } from '../../word/paragraph/Paragraph.ts';
import { CTable } from '../../word/table/CTable.ts';
import { CSelectedContent } from '../../word/transfer/CSelectedContent.ts';
import { CSelectedElement } from '../../word/transfer/CSelectedElement.ts';
import { chartsAmong, workbookName, workbookReader } from './chartWorkbook.ts';
import { type DocumentPayload, readDocumentPayload } from './documentPayload.ts';
import { fontsOfPaste } from './fontsOfPaste.ts';
import type { PasteProcessor } from './PasteProcessor.ts';
import { GetObjectsForImageDownload, type ImageMap, ResetNewUrls, takeAddresses } from './pastePreparation.ts';
import { acceptAll, blocksOf, isMarked } from './payloadTexts.ts';
import { DrawingCopyObject } from './slides/DrawingCopyObject.ts';
import { type PartsForSlide, partsForSlide, passingDocument } from './slides/documentOnSlide.ts';
import { drawingReader, readSlidePayload, skipRecord, textReader } from './slides/slidePayload.ts';
import { slidesOf } from './slides/slideTarget.ts';
import { usualTextsReader } from './slides/usualTexts.ts';
import { addTextIntoRun } from './textIntoRun.ts';

/** The forms in which a paste can come, other than HTML. */
export const pasteSources = methodsOf<PasteProcessor>()({
  pasteText(text: string): void {
    if (!text) return;
    FontPickerByCharacter.getFontsByString(text);
    // The content is made inside the step and not before it: linesOf clears the selection while it
    // works, and that belongs to the same step as the insertion.
    this.apiEditor.pre_Paste([], {}, () => this.insertAsOneStep(() => this.contentOf(text)));
  },

  contentOf(text: string): CSelectedContent {
    // The order matters: cellsOf changes nothing before it answers null, so linesOf can still
    // start afresh. linesOf takes any text.
    return this.cellsOf(text) ?? this.linesOf(text);
  },

  /** Text with as many lines and tabs as cells are selected has words for each of them; null for other text. */
  cellsOf(text: string): CSelectedContent | null {
    const { oLogicDocument: document } = this;
    const selected = document.onTarget('getCurrentTable');
    // Without a selection of cells there are no places and so no rows. The text has at least one
    // line, so the counts differ below and the answer is null.
    const places = selected?.IsCellSelection() ? selected.GetSelectionArray() : [];
    const rows = [...groupBy(places, ({ Row }) => Row).values()];
    // One line break at the end does not count as a further row: "a\tb\nc\td\n" gives two lines of
    // two words. linesOf keeps that break and makes an empty paragraph of it.
    const words = text
      .replace(/\r\n?/g, '\n')
      .replace(/\n$/, '')
      .split('\n')
      .map((line) => line.split('\t'));
    const { length: columns } = words[0]!;
    // The first line sets the number of columns, and the other lines and the selected rows must
    // agree with it. Two rows of two cells take "a\tb\nc\td", but not "a\tb\nc", where the second
    // line has one word.
    const isFitting = words.length === rows.length && [...rows, ...words].every(({ length }) => length === columns);
    // A single selected cell would fit a single word too; such text goes in as ordinary lines
    // instead.
    if (!isFitting || places.length < 2) return null;
    this.isPlainText = true;
    const content = new CSelectedContent();
    const build = (): void => {
      const widths = words[0]!.map(() => 1);
      const table = new CTable(document.DrawingDocument, this.oDocument, true, rows.length, columns, widths);
      for (const [at, { Content: cells }] of table.Content.entries())
        for (const [index, cell] of cells.entries()) {
          const paragraph = cell.Content.GetFirstParagraph()!;
          const run = paragraph.createRun();
          addTextIntoRun(run, words[at]![index]!);
          paragraph.AddToContent(0, run);
        }
      content.Add(new CSelectedElement(table, true));
    };
    ExecuteNoHistory(build, null, []);
    return content;
  },

  /** Text in lines: each is a paragraph, in the formatting at the cursor. */
  linesOf(text: string): CSelectedContent {
    const { oLogicDocument: document, oDocument: target } = this;
    this.isPlainText = true;
    // What is selected goes: the text comes to where that begins.
    const current = this.paragraphAround();
    // Read only after paragraphAround has run, so it is the formatting at the place where the text
    // will stand.
    const textPr = current?.GetDirectTextPr();
    const lines = text.replace(/\r\n?/g, '\n').split('\n');
    const selected = new CSelectedContent();
    const isFree = current?.isRtlForText(current.IsSelectedAll());
    const build = (): void => {
      for (const [index, line] of lines.entries()) {
        const paragraph: Paragraph = target.createParagraph();
        const run = paragraph.createRun();
        // Each run has its own copy; with a shared one, a later change to one line would show in
        // the others.
        if (textPr) run.Pr = textPr.Copy();
        addTextIntoRun(run, line);
        paragraph.AddToContent(0, run);
        // This replaces the paragraph's properties as a whole, so what depends on the line's own
        // text, such as its direction, is settled after it and after the run is in place.
        if (current) paragraph.Pr = current.Pr.Copy();
        paragraph.runAsItsText(isFree);
        paragraph.markDirections();
        // Three lines get the flags true, true, false, and a single line gets false: the last one
        // is the exception.
        selected.Add(new CSelectedElement(paragraph, index < lines.length - 1));
      }
      selected.EndCollect(document);
    };
    ExecuteNoHistory(build, null, []);
    return selected;
  },

  /** Data of an editor of text documents; answers whether it could be read. */
  pasteDocumentData(data: string | Uint8Array): boolean {
    // Null means unreadable data. Then nothing has been pasted and no picture or font has been
    // asked for.
    const content = readDocumentPayload(data, this.oLogicDocument);
    if (content) this.pasteDocumentContent(content);
    return content !== null;
  },

  pasteDocumentContent(content: DocumentPayload): void {
    const { oLogicDocument: document } = this;
    // Under tracking all of it is new: what was removed there would be among it.
    if (document.IsTrackRevisions() && isMarked(content)) acceptAll(content);
    // Gathered after acceptAll, which gives the payload a new list of elements. Taken earlier, the
    // blocks would include those that accepting has removed.
    const blocks = blocksOf(content);
    const fonts = fontsOfPaste(blocks, document, content);
    // Removed text is asked for as well: unless changes are tracked here, it has not been settled
    // above and comes along with its marks.
    for (const paragraph of paragraphsOf(blocks))
      FontPickerByCharacter.getFontsByString(paragraph.GetText({ WithRemoved: true }));
    this.takePictures(content.images, (images) =>
      this.apiEditor.pre_Paste(
        Array.from(fonts, (name) => new CFont(name)),
        images,
        () => this.insertForeign(content),
      ),
    );
  },

  /**
   * What a text document gave, on a slide: HTML tells its text as well, but not its drawings and equations. Sheets take
   * text into their cells, and here drawings alone.
   */
  pasteDocumentOnSlide(data: string, isOnlyForDrawings = false): boolean {
    const slides = slidesOf(this.oLogicDocument);
    const document = passingDocument();
    // If the target has no slides the data is not even read, and the tests below work on empty
    // lists.
    const content = slides && readDocumentPayload(data, document);
    const hasDrawings = content?.Elements.some(({ Element }) => Element.GetAllDrawingObjects().length > 0);
    const blocks = content?.Elements.map(({ Element }) => Element) ?? [];
    const hasEquations = [...paragraphsOf(blocks)].some((one) =>
      [...allItems(one.Content)].some(({ Type }) => Type === para_Math),
    );
    // An equation without drawings is enough for a slide, but not when drawings alone are wanted.
    // Text with neither is refused in both cases.
    if (!slides || !content || !(hasDrawings || (hasEquations && !isOnlyForDrawings))) return false;
    // A paragraph that holds nothing but a drawing counts as empty here, whereas a table counts as
    // text whatever is in its cells.
    const hasText = content.Elements.some(
      ({ Element }) => !Element.IsParagraph() || !(Element as Paragraph).IsEmpty({ SkipDrawing: true }),
    );
    if (isOnlyForDrawings && hasText) return false;
    this.prepareAll(
      content.images,
      () => partsForSlide(content, document),
      (parts) => {
        const { texts, tables, drawings } = parts;
        // Tables and drawings can't go into a line of text, so one of them is enough to send all
        // parts the other way. Bare texts are inserted at the cursor, the last one flagged false
        // as in linesOf.
        if (tables.length || drawings.length) this.pasteBeside(slides, parts);
        else this.insertElements(texts.map((text) => new CSelectedElement(text, text !== texts.at(-1))));
      },
    );
    return true;
  },

  /** Text and drawings of slides; answers whether there were any. */
  pasteSlideData(data: string): boolean {
    const { oLogicDocument: document } = this;
    const loader = new BinaryPPTYLoader();
    const slides = slidesOf(document);
    slides?.prepareLoader(loader);
    const elements: CSelectedElement[] = [];
    // The number of a content picks the list: 0 fills the plain one, 1 the own one. Any other
    // number finds no list, and its drawings get no reader.
    const drawings: [plain: DrawingCopyObject[], own: DrawingCopyObject[]] = [[], []];
    const usualTexts: TextListStyle[] = [];
    let workbook: Uint8Array | undefined;
    let slideCount = 0;
    // Readers are put together for each content by its number. A condition that fails spreads
    // nothing, so that kind of record has no reader: paragraphs, for instance, are read from
    // content 0 and only when the target has slides.
    const read = readSlidePayload(data, loader, (content) => ({
      ...(slides && content === 0 && { DocContent: textReader(elements, () => this.owner.createParagraph()) }),
      ...(drawings[content] && { Drawings: drawingReader(drawings[content]) }),
      SlideObjects: (from) => {
        // Whole slides are counted and passed over. The count serves the message below, which
        // comes from the second slide on.
        slideCount++;
        skipRecord(from);
      },
      ...usualTextsReader(usualTexts),
      ...slides?.readOwnParts?.(drawings),
      ...(!this.isOfSheet && { [workbookName]: workbookReader((bytes) => (workbook = bytes)) }),
    }));
    if (slideCount > 1) this.apiEditor.tellPictureError(c_oKweError.ID.SlidesLeft);
    // The two lists are joined apart, so that a connector is matched with shapes of its own list.
    for (const copied of drawings) joinConnectors(copied.map(({ Drawing }) => Drawing));
    const [plain, own] = drawings;
    // Both lists get the workbook, because insertDrawings is handed both.
    if (workbook) this.giveWorkbook([...plain, ...own], workbook);
    if (workbook) this.origin = 'sheet';
    // insertDrawings takes the two lists as pairs, so three plain drawings beside two own ones are
    // refused. Data with neither texts nor drawings is refused too.
    if (!read || plain.length !== own.length || !(elements.length || plain.length)) return false;
    const texts = elements.map(({ Element }) => Element as Paragraph);
    if (slides) {
      const copies = [...plain, ...own].map(({ Drawing }) => Drawing);
      // This has to be done before prepareAll, which collects fonts from these same drawings and
      // may insert them at once.
      const prepare = (): void => {
        for (const style of usualTexts) keepUsualSizes(copies, style, slides.defaultTextStyle ?? null);
        if (!read.isOwn) slides.leaveSlideLinks?.(copies, texts);
      };
      ExecuteNoHistory(prepare, null, []);
    }
    this.prepareAll(
      read.images,
      () => ({ texts, tables: [], drawings: [...plain, ...own] }),
      () => {
        // Drawings come first: texts are inserted only if there are none.
        if (plain.length) this.insertDrawings(plain, own);
        else this.insertElements(elements);
      },
    );
    return true;
  },

  /** The charts of a sheet have their data from now on in the workbook that came with them. */
  giveWorkbook(copied: readonly DrawingCopyObject[], workbook: Uint8Array): void {
    ExecuteNoHistory(
      () => {
        // A chart with a workbook that is not empty keeps it. leavePivotTable is asked about the
        // others alone, and where it agrees the chart gets no workbook either.
        for (const chart of chartsAmong(copied.map(({ Drawing }) => Drawing)))
          if (!chart.XLSX?.length && !leavePivotTable(chart)) chart.setXLSX(workbook);
      },
      null,
      [],
    );
  },

  /**
   * Goes on when the fonts of texts and drawings are there, and the pictures belong to the document. The parts are made
   * when these have their names: copies would not get them later.
   */
  prepareAll(
    images: readonly CBuilderImages[],
    makeParts: () => PartsForSlide,
    insert: (parts: PartsForSlide) => void,
  ): void {
    this.takePictures(images, (names) => {
      const parts = makeParts();
      const { texts, tables, drawings } = parts;
      const shown = drawings.map(({ Drawing }) => Drawing);
      // Texts inside drawings need their fonts as much as those beside them.
      const inDrawings = [...textsOf(shown)].flatMap(({ Content }) => Content);
      const blocks = [...texts, ...tables, ...inDrawings] as BlockElement[];
      const fonts = fontsOfPaste(blocks, this.oLogicDocument, { drawings: shown });
      for (const paragraph of paragraphsOf(blocks))
        FontPickerByCharacter.getFontsByString(paragraph.GetText({ WithRemoved: true }));
      const list = Array.from(fonts, (name) => new CFont(name));
      this.apiEditor.pre_Paste(list, names, () => insert(parts));
    });
  },

  /** Pictures that came along become those of the document. */
  takePictures(images: readonly CBuilderImages[], then: (names: ImageMap) => void): void {
    // The pictures' own addresses come first and their additional ones after them. With two
    // pictures and one additional address three are taken in, but ResetNewUrls names pictures by
    // the first two results; the order must therefore stay.
    const { aUrls, aBuilderImagesByUrl } = GetObjectsForImageDownload(images);
    if (aUrls.length === 0) {
      // Without pictures this goes on at once, before takePictures returns; otherwise it goes on
      // later. Callers must be ready for both.
      then({});
      return;
    }
    void this.apiEditor.waitingChanges.afterReading(takeAddresses(this.apiEditor, aUrls), (results) => {
      const names: ImageMap = {};
      // The pictures are renamed before going on, since what follows may copy them.
      ResetNewUrls(results, aUrls, aBuilderImagesByUrl, names);
      then(names);
    });
  },

  pastePictures(pictures: readonly Blob[]): void {
    const coming = this.apiEditor.tellPictures(uploadPictures(pictures).then(drawable));
    void this.apiEditor.waitingChanges.afterReading(coming, (images) => this.insertPictures(images));
  },

  /** Pastes what a drawing shows, in its size. */
  pasteAsPicture({ x, y, extX, extY }: CGraphicObjectBase, file: Blob): void {
    // Place and size were read from the drawing when the call began, so they hold even if it is
    // gone by the time the picture has loaded.
    const coming = this.apiEditor.tellPictures(uploadPictures([file]).then(drawable));
    void this.apiEditor.waitingChanges.afterReading(coming, ([image]) => {
      // A picture that can't be drawn is left out by drawable, so the list may be empty.
      if (!image) return;
      const picture = ExecuteNoHistory(() => createImage(image.src, x, y, extX, extY), null, []);
      // There is one form of this picture, and the same list serves as plain and own: so their
      // lengths agree.
      const copied = [new DrawingCopyObject(picture, x, y, extX, extY)];
      this.insertDrawings(copied, copied);
    });
  },

  /** Puts pictures that come to belong to the document at the cursor, once they can be drawn. */
  insertPicturesLater(coming: Promise<readonly string[]>): void {
    const images = this.apiEditor.tellPictures(coming.then(drawable));
    void this.apiEditor.waitingChanges.after(images, (drawn) => this.insertPictures(drawn));
  },
});

/** Takes pictures into the document; gives the addresses of those that it can have. */
const uploadPictures = (pictures: readonly Blob[]): Promise<readonly string[]> => {
  const unknown = [null, null, null, null, null, null] as const;
  return new Promise((resolve) => UploadImageFiles(pictures, ...unknown, (_error, urls) => resolve(urls)));
};

/** Gives the pictures with these addresses when they can be drawn. */
const drawable = (urls: readonly string[]): Promise<LoadedImage[]> =>
  new Promise((resolve) =>
    g_image_loader.LoadImagesWithCallback([...urls], () =>
      resolve(
        urls.flatMap((url) => {
          // An address without a ready image drops out, so the result can be shorter than the list
          // of addresses, and positions in the two need not match.
          const Image = g_image_loader.map_image_index[url]?.ready;
          return Image ? [{ Image, src: g_oDocumentUrls.getImageLocal(url) ?? url }] : [];
        }),
      ),
    ),
  );
