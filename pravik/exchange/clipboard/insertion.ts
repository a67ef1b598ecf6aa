import { styletype_Paragraph } from '../../common/base/codes/binary/documentProperties.ts';
import { c_oSpecialPasteProps as options } from '../../common/base/codes/clipboard.ts';
import { historydescription_Document_Paste } from '../../common/base/codes/historyDescriptions.ts';
import { para_Drawing } from '../../common/base/codes/paraItems.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { isEqualFieldByField } from '../../common/formatting/isEqualFieldByField.ts';
import { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import { CGraphicFrame } from '../../common/shapes/objects/CGraphicFrame.ts';
import type { LoadedImage } from '../../word/content/contentDrawings.ts';
import type { CDocumentContentElementBase } from '../../word/document/CDocumentContentElementBase.ts';
import type { BlockElement } from '../../word/document/documentServices.ts';
import type { ParaDrawing } from '../../word/drawing/ParaDrawing.ts';
import type { Paragraph } from '../../word/paragraph/Paragraph.ts';
import type { ParaRun } from '../../word/run/ParaRun.ts';
import type { CTable } from '../../word/table/CTable.ts';
import type { CTableCell } from '../../word/table/cell/CTableCell.ts';
import { CSelectedContent } from '../../word/transfer/CSelectedContent.ts';
import { CSelectedElement } from '../../word/transfer/CSelectedElement.ts';
import { fillNewRows } from '../../word/transfer/insertRows.ts';
import { overwriteCells, type WriteText } from '../../word/transfer/overwriteCells.ts';
import { replaceWords } from '../../word/transfer/plainText.ts';
import { cellAround, controlAround } from '../../word/transfer/specialPlaces.ts';
import { adoptContent, copyNotes, type ForeignContent } from './adoptContent.ts';
import { g_specialPasteHelper } from './CSpecialPasteHelper.ts';
import { applyToChart, chartOptions, keepsOwnLook, withChosenData } from './chartOptions.ts';
import { plainBlocks } from './conversions.ts';
import { withLineBreaks } from './copiedText.ts';
import { placeForDrawings, placeTogether } from './drawingPlaces.ts';
import { drawingsForText } from './drawingsForText.ts';
import type { PasteProcessor } from './PasteProcessor.ts';
import type { DrawingCopyObject } from './slides/DrawingCopyObject.ts';
import { asSlideDrawings, type PartsForSlide } from './slides/documentOnSlide.ts';
import { type SlideTarget, slidesOf } from './slides/slideTarget.ts';
import { giveWordsRoom, keepOnPage } from './wordsOfTables.ts';

/** Somebody wants what was pasted without its look. */
const isTextAlone = (): boolean =>
  g_specialPasteHelper.specialPasteStart && g_specialPasteHelper.specialPasteProps === options.keepTextOnly;

/** Somebody wants the cells at the cursor replaced. */
const isOverwriting = (): boolean =>
  g_specialPasteHelper.specialPasteStart && g_specialPasteHelper.specialPasteProps === options.overwriteCells;

/** The end of a paste: one step to undo. */
export const insertion = methodsOf<PasteProcessor>()({
  insertForeign(content: ForeignContent, isNew = false): void {
    const { specialPasteStart, specialPasteProps } = g_specialPasteHelper;
    const keepsLook = specialPasteStart && specialPasteProps === options.sourceformatting;
    this.hasOwnStyles = content.styles.size > 0;
    this.keepLineBreaks(content.Elements);
    this.insertAsOneStep(() => {
      const selected = Object.assign(adoptContent(content, this.oLogicDocument, keepsLook), { IsNew: isNew });
      if (!slidesOf(this.oLogicDocument)) this.giveWordsRoom(selected);
      return selected;
    });
  },

  /** As lines, text alone has those within paragraphs. What fills cells is no lines. */
  keepLineBreaks(elements: readonly CSelectedElement[]): void {
    if (!this.plainText || !isTextAlone()) return;
    const blocks = elements.map(({ Element }) => Element as CDocumentContentElementBase);
    this.plainText = this.fillsCells(elements) ? '' : withLineBreaks(this.plainText, blocks);
  },

  /** Tables may come from wider pages. */
  giveWordsRoom({ Elements }: CSelectedContent): void {
    const { oLogicDocument: document } = this;
    if (this.oDocument !== document || this.isInCell()) return;
    const paragraph = document.GetCurrentParagraph(true);
    const section = document.SectionsInfo.GetSectPrByElement(paragraph);
    const fit = (table: CTable): void => {
      keepOnPage(table, section, paragraph?.getRoom() ?? 0);
      giveWordsRoom(table, section);
    };
    for (const { Element } of Elements) if (Element.IsTable()) ExecuteNoHistory(() => fit(Element as CTable), null, []);
  },

  /** Content that names nothing outside itself. */
  insertElements(elements: readonly CSelectedElement[]): void {
    this.insertAsOneStep(() => {
      const selected = new CSelectedContent();
      for (const element of elements) selected.Add(element);
      ExecuteNoHistory(() => selected.EndCollect(this.oLogicDocument), null, []);
      return selected;
    });
  },

  insertAsOneStep(given: () => CSelectedContent): void {
    const { oLogicDocument: document, callback, plainText } = this;
    if (callback) {
      callback(given());
      return;
    }
    const take = isTextAlone() && plainText ? () => this.contentOf(plainText) : given;
    g_specialPasteHelper.Paste_Process_Start();
    const slides = slidesOf(document);
    if (slides) this.insertOnSlide(slides, take());
    else this.insertInText(take);
    g_specialPasteHelper.Paste_Process_End(true);
  },

  insertInText(take: () => CSelectedContent): void {
    const { oLogicDocument: document } = this;
    const place = placeForDrawings(document);
    let drawings: ParaDrawing[] = [];
    document.edit(historydescription_Document_Paste, () => {
      const selected = this.applyPasteOption(take());
      this.makeRoomFor(selected);
      const isDrawing = selected.DrawingObjects.length > 0 && this.hasDrawingsOnly(selected);
      // Shapes stand in no other shape, but beside it.
      if (isDrawing && selected.HaveShape() && document.targetContent?.IsDrawingShape())
        document.enterDrawingText(null);
      const known = isDrawing ? new Set(document.GetCurrentParagraph(true)?.GetAllDrawingObjects()) : null;
      const fields = document.FormsManager.getFormsInDocument();
      if (!this.InsertInPlace(selected)) return;
      document.FormsManager.tellShared(fields);
      this._specialPasteSetShowOptions(selected);
      const paragraph = document.GetCurrentParagraph(true);
      if (!known || !paragraph) return;
      drawings = paragraph.GetAllDrawingObjects().filter((drawing) => !known.has(drawing));
      this.offerChartOptions(drawings);
      if (place) placeTogether(drawings, paragraph, place, document);
    });
    // Only now it is known on which page they are.
    if (!drawings.length) return;
    document.SelectDrawings(drawings);
    document.showAddedDrawings();
  },

  /** What is selected goes. Where these are cells, those of a table fill them. */
  makeRoomFor(selected: CSelectedContent): void {
    const { oLogicDocument: document } = this;
    const table = document.onTarget('getCurrentTable');
    if (table?.IsCellSelection()) selected.SelectedCells = table.GetSelectionArray();
    if (!document.IsSelectionUse()) return;
    // Keys that lead to a cell select its words: these are not meant by rows.
    const paragraph = document.GetCurrentParagraph(true);
    if (paragraph && selected.comesBetweenRows(paragraph)) {
      document.RemoveSelection();
      return;
    }
    document.gap = null;
    const last = selected.Elements.at(-1);
    const isEndedLine =
      selected.Elements.length > 1 && last?.Element.IsParagraph() && (last.Element as Paragraph).IsEmpty();
    const areLines = last?.SelectedAll || isEndedLine;
    // They come above the line whose label was clicked: it keeps that.
    if (areLines && document.onTarget('IsNumberingSelection')) {
      document.RemoveSelection();
      document.GetCurrentParagraph(true)?.MoveCursorToStartPos();
      return;
    }
    // Words that bring no space behind them leave the one that is there.
    if (!areLines && !/\s$/.test(selected.GetText({ ParaSeparator: '' })))
      document.GetCurrentParagraph()?.leaveSpacesBehindWords();
    // Whole lines take the place of whole lines.
    const isForLines = areLines && document.GetCurrentParagraph(true)?.Parent?.isOverWholeLines?.();
    document.onTarget('Remove', 1, true, false, !isForLines);
  },

  /** A chart in a text has its data from where it was chosen. */
  offerChartOptions(holders: readonly ParaDrawing[]): void {
    const { specialPasteProps, buttonInfo } = g_specialPasteHelper;
    const drawings = holders.map(({ GraphicObj }) => GraphicObj);
    const offered = chartOptions(drawings, this.hasOwnLook);
    for (const drawing of drawings) applyToChart(drawing, specialPasteProps);
    if (!offered) return;
    buttonInfo.options = offered;
    g_specialPasteHelper.isPasteOptions = true;
  },

  hasDrawingsOnly({ Elements }: CSelectedContent): boolean {
    const [only, ...others] = Elements;
    return (
      only?.Element.IsParagraph() === true &&
      others.length === 0 &&
      this._isParagraphContainsOnlyDrawing(only.Element as Paragraph)
    );
  },

  /** Text goes to the cursor. Without one, it stands in a box of its own, with tables and drawings beside it. */
  insertOnSlide(slides: SlideTarget, given: CSelectedContent): void {
    const { oLogicDocument: document } = this;
    const selected = this.applyPasteOption(given);
    this.rows = selected.rows;
    const tables = selected.Elements.flatMap(({ Element }) => (Element.IsTable() ? [Element as CTable] : []));
    if (!tables.length && document.targetContent) {
      this.insertAtCursor(selected);
      return;
    }
    const texts = selected.Elements.flatMap(({ Element }) => (Element.IsParagraph() ? [Element as Paragraph] : []));
    this.putBeside(slides, texts, this.tablesForSlide(tables));
  },

  insertAtCursor(selected: CSelectedContent): void {
    const { oLogicDocument: document } = this;
    document.edit(historydescription_Document_Paste, () => {
      this.makeRoomFor(selected);
      if (this.InsertInPlace(selected)) this._specialPasteSetShowOptions(selected);
    });
  },

  /**
   * Cells that were chosen on a slide go over those at the cursor. Whole rows, and tables from elsewhere, come in above it rather than
   * take words away.
   */
  putCells(table: CTable): void {
    const { oLogicDocument: document, rows } = this;
    const selected = Object.assign(new CSelectedContent(), {
      rows,
      IsForeign: !rows.length,
      mayAddRows: !isOverwriting(),
    });
    selected.Add(new CSelectedElement(table, true));
    document.edit(historydescription_Document_Paste, () => {
      this.makeRoomFor(selected);
      const paragraph = document.GetCurrentParagraph(true)!;
      const cell = cellAround(paragraph)!;
      const areRows = selected.areRowsFor(cell, table);
      const areChosen = this.isOwnText && !rows.length && !areRows;
      const first = selected.mayAddRows && areRows ? cell.Row!.Content[0]! : cell;
      const put = (from: CTableCell): void =>
        overwriteCells(from, table, selected.SelectedCells, () => undefined, this.wordsWriter());
      if (!areChosen && selected.comesBetweenRows(paragraph)) fillNewRows(first, table, put);
      else put(first);
      this._specialPasteSetShowOptions(selected);
    });
  },

  /** Text in a box of its own, tables and drawings stand beside each other on the slide. Cells go over those at the cursor. */
  putBeside(
    slides: SlideTarget,
    texts: readonly Paragraph[],
    tables: readonly CTable[],
    drawings: readonly DrawingCopyObject[] = [],
  ): void {
    const { specialPasteProps, buttonInfo } = g_specialPasteHelper;
    const areCells = tables.length === 1 && texts.every((paragraph) => paragraph.IsEmpty()) && !drawings.length;
    if (areCells && this.isInCell()) {
      this.putCells(tables[0]!);
      return;
    }
    const isPlain = isTextAlone();
    const plain = (): Paragraph[] =>
      [...texts, ...tables].flatMap((block) => this._specialPasteItemConvert(block) as Paragraph[]);
    const lines = isPlain ? ExecuteNoHistory(plain, null, []) : texts;
    const hasText = lines.some((paragraph) => !paragraph.IsEmpty());
    slides.addTogether(
      hasText ? lines : [],
      isPlain ? [] : tables,
      isPlain ? [] : withChosenData(drawings, specialPasteProps),
    );
    const hasWords = hasText || tables.length > 0;
    const shown = drawings.map(({ Drawing }) => Drawing);
    buttonInfo.options = hasWords ? [options.sourceformatting, options.keepTextOnly] : chartOptions(shown, false);
    const isOffered = buttonInfo.options !== null;
    g_specialPasteHelper.isPasteOptions = isOffered;
  },

  /** The same as a paste of its own. */
  pasteBeside(slides: SlideTarget, { texts, tables, drawings }: PartsForSlide): void {
    if (isTextAlone()) {
      const blocks = [...texts, ...tables];
      this.insertElements(blocks.map((block) => new CSelectedElement(block, block !== blocks.at(-1))));
      return;
    }
    g_specialPasteHelper.Paste_Process_Start();
    this.putBeside(slides, texts, this.tablesForSlide(tables), drawings);
    g_specialPasteHelper.Paste_Process_End(true);
  },

  picturesForSlide(): DrawingCopyObject[] {
    return ExecuteNoHistory(() => asSlideDrawings(this.pictures.map(({ drawing }) => drawing)), null, []);
  },

  /** Text of a web page on a slide, with its pictures beside it. */
  insertWithPictures(blocks: readonly BlockElement[]): void {
    const drawings = this.picturesForSlide();
    const last = blocks.at(-1);
    const elements = blocks.map((block) => new CSelectedElement(block, block !== last || !block.IsParagraph()));
    const slides = slidesOf(this.oLogicDocument);
    if (!slides || !drawings.length) {
      this.insertElements(elements);
      return;
    }
    const texts = blocks.flatMap((block) =>
      block.IsParagraph() && !(block as Paragraph).IsEmpty() ? [block as Paragraph] : [],
    );
    this.pasteBeside(slides, { texts, tables: blocks.filter((block): block is CTable => block.IsTable()), drawings });
  },

  /** Drawings of slides: they stand on the slide, and in a text document in the text. */
  insertDrawings(plain: readonly DrawingCopyObject[], own: readonly DrawingCopyObject[]): void {
    const { oLogicDocument: document } = this;
    const slides = slidesOf(document);
    const { specialPasteStart, specialPasteProps, buttonInfo } = g_specialPasteHelper;
    const offered = chartOptions(
      plain.map(({ Drawing }) => Drawing),
      true,
    );
    if (!slides) {
      this.hasOwnLook = true;
      const isOwnLook = !offered || !specialPasteStart || keepsOwnLook(specialPasteProps);
      this.insertForeign(drawingsForText(isOwnLook ? own : plain, document));
      return;
    }
    const [only, ...others] = plain;
    const cells = only?.Drawing instanceof CGraphicFrame && !others.length ? only.Drawing.graphicObject : null;
    g_specialPasteHelper.Paste_Process_Start();
    if (cells && this.isInCell()) {
      this.putCells(cells);
      g_specialPasteHelper.Paste_Process_End(true);
      return;
    }
    slides.addCopies(
      withChosenData(plain, specialPasteProps),
      withChosenData(own, specialPasteProps),
      specialPasteStart && keepsOwnLook(specialPasteProps),
      this.origin,
    );
    buttonInfo.options = offered ?? [options.destinationFormatting, options.sourceformatting];
    g_specialPasteHelper.isPasteOptions = true;
    g_specialPasteHelper.Paste_Process_End(true);
  },

  /** Pasting again in another way gives what is pasted another form. */
  applyPasteOption(selected: CSelectedContent): CSelectedContent {
    const { specialPasteStart, specialPasteProps } = g_specialPasteHelper;
    if (specialPasteStart && specialPasteProps === options.nestTable) selected.InsertOptions.Table = options.nestTable;
    if (isOverwriting()) selected.mayAddRows = false;
    if (specialPasteStart && specialPasteProps === options.sourceformatting) this.keepStyleLook(selected);
    if (this.fillsCells(selected.Elements)) selected.writeWords = this.wordsWriter();
    if (!isTextAlone() || selected.writeWords) return selected;
    const converted = new CSelectedContent();
    const convert = (): void => {
      const elements = selected.Elements.flatMap(({ Element, SelectedAll }) =>
        plainBlocks([Element as BlockElement]).map((block) => ({ Element: block, SelectedAll })),
      );
      const last = elements.at(-1);
      for (const { Element, SelectedAll } of elements)
        for (const block of this._specialPasteItemConvert(Element))
          converted.Add(new CSelectedElement(block, SelectedAll || Element !== last?.Element));
      converted.EndCollect(this.oLogicDocument);
    };
    ExecuteNoHistory(convert, null, []);
    return converted.takeOriginOf(this.cut ?? selected);
  },

  /** Text that joins a paragraph has the style of that: what its own style gave to it goes into its runs. */
  keepStyleLook({ Elements: [only, ...others] }: CSelectedContent): void {
    const { Styles: styles } = this.oLogicDocument;
    const around = this.oLogicDocument.GetCurrentParagraph(true);
    if (!styles || !around || others.length || !only?.Element.IsParagraph() || only.SelectedAll) return;
    const lookOf = ({ Pr }: Paragraph): CTextPr => styles.Get_Pr(Pr.PStyle, styletype_Paragraph).TextPr;
    const paragraph = only.Element as Paragraph;
    const given = new Map(Object.entries(lookOf(around)));
    const isOwn = ([name, value]: [string, unknown]): boolean => {
      const other = given.get(name);
      return value !== other && !(typeof value === 'object' && isEqualFieldByField(value, other as object));
    };
    const own = Object.assign(new CTextPr(), Object.fromEntries(Object.entries(lookOf(paragraph)).filter(isOwn)));
    const dress = (run: ParaRun): boolean => {
      const look = own.Copy();
      look.Merge(run.Pr);
      run.Set_Pr(look);
      return false;
    };
    ExecuteNoHistory(() => paragraph.CheckRunContent(dress), null, []);
  },

  /** Where text alone takes its look: nowhere when it comes back as lines before a table, in which the cursor stands. */
  paragraphAround(): Paragraph | null {
    const paragraph = this.oLogicDocument.GetCurrentParagraph(false, null, { FirstInSelection: true });
    const isApart =
      paragraph && this.cut?.returnsBefore({ Paragraph: paragraph, ContentPos: paragraph.Get_ParaContentPos() });
    return isApart ? null : paragraph;
  },

  /** Where text alone is wanted: what puts that of copied cells into others. */
  wordsWriter(): WriteText | null {
    if (!this.isPlainText && !isTextAlone()) return null;
    return (text, blocks) => {
      const convert = (): BlockElement[] =>
        plainBlocks(blocks).flatMap((block) => this._specialPasteItemConvert(block));
      replaceWords(text, ExecuteNoHistory(convert, null, []));
    };
  },

  /** Whether a table comes to selected cells. Each of them gets words of its own, also where text alone is wanted. */
  fillsCells([only, ...others]: readonly CSelectedElement[]): boolean {
    const isTableAlone = only?.Element.IsTable() === true && others.length === 0;
    return isTableAlone && this.oLogicDocument.onTarget('getCurrentTable')?.IsCellSelection() === true;
  },

  isInCell(): boolean {
    const { oLogicDocument: document } = this;
    if (!document.IsDocumentEditor() && !document.targetContent) return false;
    return document.GetCurrentParagraph(true)?.IsTableCellContent() === true;
  },

  /** Text can lose its look; pictures have nothing else. */
  _specialPasteSetShowOptions({ Elements }: CSelectedContent): void {
    const kinds = Elements.map(({ Element }) => this._specialPasteGetElemType(Element));
    const hasText = kinds.some((kind) => kind !== para_Drawing);
    const looks = this.hasOwnStyles
      ? [options.destinationFormatting, options.sourceformatting]
      : [options.sourceformatting];
    const isTableInCell = Elements.length === 1 && Elements[0]!.Element.IsTable() && this.isInCell();
    const nested = this.oLogicDocument.IsDocumentEditor() ? [options.nestTable] : [];
    const ways = isTableInCell ? [options.overwriteCells, ...nested] : looks;
    g_specialPasteHelper.buttonInfo.options = hasText ? [...ways, options.keepTextOnly] : null;
    g_specialPasteHelper.isPasteOptions = hasText;
    g_specialPasteHelper.showButtonIdParagraph = this.oLogicDocument.GetCurrentParagraph(true)?.Id ?? null;
  },

  tablesForSlide(tables: readonly CTable[]): CTable[] {
    return ExecuteNoHistory(() => tables.map((table) => this._convertTableToPPTX(table)), null, []);
  },

  /** Tables that come alone stand on the slide, not in one of its texts. */
  insertTables(blocks: readonly BlockElement[]): void {
    const slides = slidesOf(this.oLogicDocument);
    const tables = blocks.filter((block): block is CTable => block.IsTable());
    if (slides) this.pasteBeside(slides, { texts: [], tables, drawings: this.picturesForSlide() });
  },

  insertPictures(images: readonly LoadedImage[]): void {
    const { oLogicDocument: document } = this;
    const [picture, ...others] = images.flatMap(({ Image, src }) => (Image ? [src] : []));
    if (!picture) return;
    if (!others.length && this.apiEditor.getGraphicController?.()?.fillPicturePlace(picture)) return;
    // On a slide they stand beside the texts.
    if (!document.IsDocumentEditor()) document.AddImages(images);
    else document.addDrawingsInText(() => void document.onTarget('AddImages', images));
  },

  /** Puts the content at the cursor, which then stands behind it. */
  InsertInPlace(selected: CSelectedContent): boolean {
    const { oLogicDocument: document } = this;
    const paragraph = document.GetCurrentParagraph(true);
    if (!paragraph) return false;
    // Where tracked text was cut, the cursor may stand on a mark.
    const cursor = paragraph.Get_ParaContentPos();
    const isInRun = paragraph.GetClassByPos(cursor)?.IsRun() === true;
    const ContentPos = isInRun ? cursor : paragraph.placeAtDistance(paragraph.distanceOf(cursor));
    const place = { Paragraph: paragraph, ContentPos };
    if (!selected.fitInto(place)) return false;
    // What a control asks for is no text behind the cursor: it goes.
    const isAtEnd = paragraph.IsCursorAtEnd() || controlAround(paragraph)?.IsPlaceHolder() === true;
    copyNotes(
      selected.Elements.map(({ Element }) => Element),
      document,
    );
    selected.Select = false;
    const isApart = selected.returnsBefore(place);
    const isFirstText = this.isPlainText && !isApart && paragraph.firstLetters(1).length === 0;
    const last = selected.Elements.at(-1);
    const text = selected.Elements.length > 1 && last!.Element.IsParagraph() ? (last!.Element as Paragraph) : null;
    if (this.endsLine && !isAtEnd) last!.SelectedAll = true;
    const isOwnLine = isAtEnd && !last!.SelectedAll && text?.IsEmpty() === false;
    selected.Insert(place, selected.hasMovedFormulas());
    if (isFirstText) paragraph.runAsItsText(paragraph.isRtlForText());
    // Nothing but the last text stands in its line now: it looks as it did where it came from.
    if (isOwnLine) {
      const joined = document.GetCurrentParagraph(true);
      if (joined && joined !== paragraph) {
        joined.takePrOf(text);
        const { NumId, Lvl } = text.Pr.NumPr ?? {};
        const list = selected.newLists.get(NumId ?? '');
        if (list) joined.SetNumPr(list, Lvl);
      }
    }
    return true;
  },
});
