import { takeSteps } from '../../common/api/takeSteps.ts';
import { c_oKweAsyncAction, c_oKweAsyncActionType } from '../../common/base/codes/editorNotices.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { finish } from '../../common/base/steps.ts';
import { g_specialPasteHelper, type SpecialPasteShowOptions } from '../../common/clipboard/CSpecialPasteHelper.ts';
import type { SpecialPasteOption } from '../../common/clipboard/codes.ts';
import {
  c_oKweClipboardDataFormat as formats,
  markers,
  c_oSpecialPasteProps as options,
} from '../../common/clipboard/codes.ts';
import { g_clipboardBase } from '../../common/clipboard/g_clipboardBase.ts';
import { _getClassBinaryFromHtml } from '../../common/clipboard/internalData.ts';
import { pasteAsPicture } from '../../common/clipboard/pasteAsPicture.ts';
import { Check_LoadingDataBeforePrepaste, type ImageMap } from '../../common/clipboard/pastePreparation.ts';
import type { CopySink, PastedValue } from '../../common/clipboard/types.ts';
import { FontPickerByCharacter } from '../../common/fonts/selection/FontPickerByCharacter.ts';
import { getNaturalSize } from '../../common/images/getNaturalSize.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { createImage } from '../../common/shapes/objects/createImage.ts';
import { afterPaint } from '../../common/view/frames.ts';
import { Range } from '../base/Range.ts';
import { namePictures, picturesInside } from '../clipboard/blockPictures.ts';
import { type CopiedBlock, copyBlock, readBlock } from '../clipboard/CopiedBlock.ts';
import { writeCells } from '../clipboard/cellsHtml.ts';
import { type HtmlCell, readHtmlCells } from '../clipboard/htmlCells.ts';
import { type PastedParts, pasteBlock, pastedParts, placeOfPaste } from '../clipboard/pasteBlock.ts';
import { Hyperlink } from '../sheet/Hyperlink.ts';
import { c_oRangeType } from '../sheet/rangeType.ts';
import { g_oDefaultFormat } from '../styles/defaultFormat.ts';
import type { CutCells } from '../view/MovedFrame.ts';
import { mmPerPixel } from '../view/SheetMetrics.ts';
import type { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';

/** What was copied here last, and the text by which it is known when it comes back. */
export interface CopiedCells {
  readonly block: CopiedBlock;
  readonly range: Range;
  readonly payload: string;
}

/** Rows of texts with tabs between them. A text in quotes can have tabs and line breaks of its own. */
export function parseTable(text: string): string[][] {
  const rows: string[][] = [[]];
  const fields = /(?:"((?:[^"]|"")*)"|([^\t\r\n]*))(\t|\r\n|\r|\n|$)/y;
  while (fields.lastIndex < text.length) {
    const [, quoted, plain = '', end] = fields.exec(text)!;
    rows[rows.length - 1]!.push(quoted === undefined ? plain : quoted.replaceAll('""', '"'));
    if (end === '\t' && fields.lastIndex === text.length) rows[rows.length - 1]!.push('');
    else if (end !== '\t') rows.push([]);
  }
  if (rows[rows.length - 1]!.length === 0) rows.pop();
  return rows;
}

/** The ways to paste copied cells, by the numbers that the interface has for them. */
const partsOf: Partial<Record<SpecialPasteOption, PastedParts>> = {
  [options.sourceformatting]: pastedParts.everything,
  [options.cellValues]: pastedParts.values,
  [options.cellFormulas]: pastedParts.formulas,
  [options.cellFormats]: pastedParts.formats,
  [options.columnWidths]: pastedParts.widths,
  [options.transposed]: pastedParts.transposed,
};
const cellOptions = Object.keys(partsOf).map(Number) as SpecialPasteOption[];
/** Cells of other programs come with their look, with that of the cells here, or as text. */
const foreignOptions: readonly SpecialPasteOption[] = [options.sourceformatting, options.destinationFormatting];
const textOptions: readonly SpecialPasteOption[] = [options.keepTextOnly, options.useTextImport];
/** Text that could have columns. */
const severalWords = /\S[\s,;|]+\S/;

/** The fonts that pasted cells bring along. */
function fontsOfCells(cells: readonly HtmlCell[], block: CopiedBlock | null): Record<string, true> {
  const names = new Set(cells.map(({ xfs }) => xfs.font?.fn));
  if (block) {
    const { r1, c1, r2, c2 } = block.range;
    block.sheet.getRange3(r1, c1, r2, c2)._foreachNoEmpty((cell) => void names.add(cell.xfs?.font?.fn));
  }
  names.delete(g_oDefaultFormat.Font.fn);
  return Object.fromEntries(Array.from(names).flatMap((name) => (name ? [[name, true]] : [])));
}

/** More cells than these take a while. A payload has so many letters for a cell. */
const cellsAtOnce = 200_000;
const lettersOfCell = 20;

/** Longer tables of other programs are read in slices, between which the page goes on. */
const rowsAtOnce = 200;

/** Copying and pasting cells. */
export const cellClipboardApi = methodsOf<kwe_spreadsheet_api>()({
  Copy(): boolean {
    return g_clipboardBase.Button_Copy();
  },
  Cut(): boolean {
    return this.canEdit() && g_clipboardBase.Button_Cut();
  },
  Paste(): boolean {
    return g_clipboardBase.Button_Paste();
  },
  /** Pastes again what was pasted last, in another way. */
  kwe_SpecialPaste(option: SpecialPasteOption): void {
    const undo = (): void => this.Undo();
    if (option === options.picture)
      pasteAsPicture(this.view.objectRender.controller.getSelectedArray(), undo, () => this.pasteProcessor());
    else g_specialPasteHelper.Special_Paste_Start(option, undo);
  },

  // What the clipboard asks

  isCopyEnabled(): boolean {
    return this.document.permissions?.copy !== false;
  },
  isCopyOutEnabled(): boolean {
    return this.document.permissions?.copyOut !== false;
  },
  kwe_canPasteInternal(data: string): boolean {
    return _getClassBinaryFromHtml(null, data).base64FromExcel !== null;
  },

  /** The selected cells as they are copied. */
  getSelectedBlock(): { block: CopiedBlock; range: Range } | null {
    const { sheet } = this.view;
    if (!sheet) return null;
    const { r1, c1, r2, c2 } = this.view.selectedRange;
    const selected = sheet.getRange3(r1, c1, r2, c2);
    // Whole rows and columns end where the sheet's cells do.
    const type = selected._getRangeType();
    const used = type === c_oRangeType.Range ? selected.bbox : sheet.getMinimalRange();
    const range = used && selected.bbox.intersectionSimple(used);
    if (!range) return null;
    sheet.workbook.dependencyFormulas.finishCalculation();
    return { block: copyBlock(sheet, range, type === c_oRangeType.Col, type === c_oRangeType.Row), range };
  },
  getSelectedCellsText(): string {
    let selected = '';
    if (this.drawnTexts) this.copyDrawings({ pushData: (_kind, text) => (selected = String(text)) }, formats.Text);
    else {
      const found = this.getSelectedBlock();
      if (found) selected = writeCells(found.block, '').text;
    }
    return selected;
  },

  kwe_CheckCopy(sink: CopySink, kinds: number): boolean {
    this.waitingChanges.run();
    if (!this.view.sheet) return false;
    if (this.drawnTexts) return this.copyDrawings(sink, kinds);
    this.removeCopied = null;
    const found = this.getSelectedBlock();
    if (!found) return false;
    const { block, range } = found;
    const payload = block.write();
    this.copied = { block, range: range.clone(), payload };
    this.view.movedFrame.showCut(null);
    const { text, html } = writeCells(block, markers.excel + payload);
    if (kinds & formats.Text) sink.pushData(formats.Text, text);
    if (kinds & formats.Html) sink.pushData(formats.Html, html);
    if (kinds & formats.Internal) sink.pushData(formats.Internal, markers.excel + payload);
    return true;
  },
  kwe_SelectionCut(): void {
    const { copied, removeCopied, view } = this;
    this.removeCopied = null;
    if (removeCopied) removeCopied();
    else if (this.canEdit() && copied && view.sheet)
      view.movedFrame.showCut({ sheet: view.sheet, range: copied.range });
  },

  kwe_PasteData(kind: number, data: PastedValue, _frame?: HTMLIFrameElement | null, plain?: string | null): void {
    if (!this.canEdit() || this.pasteToDrawings(kind, data, plain) || data instanceof Blob) return;
    const helper = g_specialPasteHelper;
    const payload =
      kind === formats.Text
        ? null
        : kind === formats.HtmlElement
          ? _getClassBinaryFromHtml(data as HTMLElement).base64FromExcel
          : _getClassBinaryFromHtml(null, data as string | Uint8Array).base64FromExcel;
    const { copied } = this;
    const isOwn = payload !== null && payload === copied?.payload;
    const { cut } = this.view.movedFrame;
    if (isOwn && cut && !helper.specialPasteStart) {
      this.pasteCut(cut);
      return;
    }
    const place = isOwn && placeOfPaste(copied!.block, this.view.selectedRange, pastedParts.everything);
    const count = place ? place.getWidth() * place.getHeight() : (payload?.length ?? 0) / lettersOfCell;
    const read = (): void => this.pasteCopied(kind, data, payload, plain);
    if (count > cellsAtOnce && !helper.specialPasteStart) this.doWithSign(read);
    else read();
  },

  /** Does something long once people see that it goes on. */
  doWithSign(run: () => void): void {
    const action = [c_oKweAsyncActionType.BlockInteraction, c_oKweAsyncAction.Paste] as const;
    this.sync_StartAction(...action);
    const change = (): void => {
      try {
        run();
      } finally {
        this.sync_EndAction(...action);
      }
    };
    this.waitingChanges.add(change, (onArrival) => afterPaint(onArrival));
  },

  /** Pastes cells, those of a payload or of another program. */
  pasteCopied(kind: number, data: PastedValue, payload: string | null, plain?: string | null): void {
    const helper = g_specialPasteHelper;
    const { copied } = this;
    const isOwn = payload !== null && payload === copied?.payload;
    const block = isOwn ? copied!.block : payload === null ? null : readBlock(payload);
    const cells: HtmlCell[] = [];
    const page = !block && kind === formats.HtmlElement ? (data as HTMLElement) : null;
    const rows = page && readHtmlCells(page, cells);
    const isLong = page !== null && page.getElementsByTagName('tr').length > rowsAtOnce;
    if (rows && !isLong) finish(rows);
    const text = plain || (kind === formats.Text ? String(data) : '');
    const pictures: ImageMap = {};
    const paste = (): void => {
      const option = helper.specialPasteStart ? helper.specialPasteProps : null;
      helper.Paste_Process_Start();
      let isPasted = true;
      if (block)
        isPasted = this.pasteCells(block, partsOf[option ?? options.sourceformatting] ?? pastedParts.everything);
      else if (cells.length && (option === null || foreignOptions.includes(option)))
        isPasted = this.pasteHtmlCells(cells, option !== options.destinationFormatting, pictures);
      else if (text && option === options.useTextImport) this.pasteColumns(text);
      else if (text) isPasted = this.pasteTable(parseTable(text));
      this.pastedText = text;
      const isText = block === null && severalWords.test(text);
      helper.buttonInfo.options = block
        ? cellOptions
        : [...(cells.length > 0 ? foreignOptions : []), ...(isText ? textOptions : [])];
      // What was refused comes in no other way either.
      if (!isPasted) helper.buttonInfo.options = null;
      helper.isPasteOptions = (helper.buttonInfo.options?.length ?? 0) > 0;
      helper.Paste_Process_End();
    };
    if (!helper.specialPasteStart) helper.specialPasteData.repeat = paste;
    const start = (): void => {
      if (rows) finish(rows);
      for (const { address } of cells.flatMap((cell) => cell.pictures)) pictures[address] = address;
      const foreign = isOwn ? null : block;
      for (const address of foreign ? picturesInside(foreign.sheet) : []) pictures[address] = address;
      const fonts = isOwn ? {} : fontsOfCells(cells, block);
      const begin = (): void => {
        if (foreign) namePictures(foreign.sheet, pictures);
        paste();
      };
      if (Object.keys(pictures).length || Object.keys(fonts).length) {
        FontPickerByCharacter.getFontsByString(text);
        Check_LoadingDataBeforePrepaste(this, fonts, pictures, begin);
      } else if (text) this.withFontsFor(text, begin);
      else begin();
    };
    if (rows && isLong) this.waitingChanges.add(start, (onArrival) => void takeSteps(rows).then(onArrival));
    else start();
  },

  /** Moves the cells that were cut to the selected place. */
  pasteCut(cut: CutCells): void {
    const { r1, c1 } = this.view.selectedRange;
    this.moveCells(cut, new Range(c1, r1, c1 + cut.range.getWidth() - 1, r1 + cut.range.getHeight() - 1), false);
  },

  /** Types a table of texts from the active cell on; one text alone goes into all selected cells. */
  pasteTable(rows: readonly (readonly string[])[]): boolean {
    let isPasted = false;
    const width = Math.max(...rows.map(({ length }) => length));
    this.changeSheet((sheet, { r1, c1, r2, c2 }) => {
      const isOneText = rows.length === 1 && width === 1;
      const range = isOneText ? new Range(c1, r1, c2, r2) : new Range(c1, r1, c1 + width - 1, r1 + rows.length - 1);
      if (!this.view.allows(sheet.checkContents([range]))) return;
      isPasted = true;
      if (isOneText) {
        sheet.getRange3(r1, c1, r2, c2).setValue(rows[0]![0]!);
        return;
      }
      sheet.getRange3(r1, c1, r1, c1).fillData(rows);
      this.view.fitCells(range);
      this.view.select(range);
    });
    return isPasted;
  },

  /** Puts copied cells in, as often as the selection has room for them. */
  pasteCells(block: CopiedBlock, parts: PastedParts): boolean {
    let isPasted = false;
    this.changeSheet((sheet, selected) => {
      const place = placeOfPaste(block, selected, parts);
      if (!this.view.allows(sheet.checkContents([place]))) return;
      isPasted = true;
      const known = new Set(sheet.Drawings);
      const filled = sheet.getRange3(place.r1, place.c1, place.r2, place.c2);
      filled.changeAsOne(() => pasteBlock(block, sheet, place, parts));
      this.view.fitCells(place);
      this.view.objectRender.keepSizes(known);
      this.view.select(place);
    });
    return isPasted;
  },

  /** Puts cells of another program in, with their look or without it. */
  pasteHtmlCells(cells: readonly HtmlCell[], hasLook: boolean, pictures: Readonly<ImageMap>): boolean {
    let isPasted = false;
    this.changeSheet((sheet, { r1, c1 }) => {
      const place = new Range(c1, r1, c1, r1);
      for (const { row, col, rows, cols } of cells) {
        place.r2 = Math.max(place.r2, r1 + row + rows - 1);
        place.c2 = Math.max(place.c2, c1 + col + cols - 1);
      }
      if (!this.view.allows(sheet.checkContents([place]))) return;
      isPasted = true;
      const filled = sheet.getRange3(place.r1, place.c1, place.r2, place.c2);
      filled.changeAsOne(() => {
        if (hasLook) filled.cleanAll();
        for (const { row, col, rows, cols, text, number, xfs, link } of cells) {
          const [top, left] = [r1 + row, c1 + col];
          sheet._getCell(top, left, (cell) => {
            if (hasLook) cell.setStyle(xfs);
            if (number === null) cell.setValue(text);
            else cell.putValue(number);
          });
          const area = sheet.getRange3(top, left, top + rows - 1, left + cols - 1);
          if (hasLook && (rows > 1 || cols > 1)) area.merge();
          if (link) area.setHyperlink(Object.assign(new Hyperlink(), { Hyperlink: link }), hasLook);
        }
      });
      this.view.fitCells(place);
      this.view.objectRender.replaceDrawings([], this.picturesOfHtml(cells, r1, c1, pictures));
      this.view.select(place);
    });
    return isPasted;
  },

  /** The pictures of pasted cells, each at its cell and beside the one before. */
  picturesOfHtml(
    cells: readonly HtmlCell[],
    top: number,
    left: number,
    names: Readonly<ImageMap>,
  ): CGraphicObjectBase[] {
    const { metrics } = this.view;
    return cells.flatMap(({ row, col, pictures }) => {
      const [r1, c1] = [top + row, left + col];
      const place = pictures.length && metrics ? metrics.boxOf({ r1, c1, r2: r1, c2: c1 }) : null;
      if (!place) return [];
      let x = place.x * mmPerPixel;
      return pictures.flatMap(({ address, width, height }) => {
        const name = names[address] ?? address;
        const natural = getNaturalSize(name);
        if (!natural) return [];
        const ratio = natural.Width / natural.Height;
        const w = (width || (height ? height * ratio : 0)) * mmPerPixel || natural.Width;
        const h = height * mmPerPixel || w / ratio;
        const picture = createImage(name, x, place.y * mmPerPixel, w, h);
        x += w;
        return [picture];
      });
    });
  },

  // The button with other ways to paste: the interface shows it

  kwe_ShowSpecialPasteButton(info: SpecialPasteShowOptions): void {
    const { view, elementId } = this;
    info.origin ??= {
      sheet: view.sheet,
      range: view.objectRender.getSelectedDrawingsRange() ?? view.selectedRange.clone(),
    };
    const { sheet, range } = info.origin as CutCells;
    const box = sheet === view.sheet ? view.boxInView(range) : null;
    const grid = view.grid.getBoundingClientRect();
    const area = document.getElementById(elementId)!.getBoundingClientRect();
    const place = box && { X: grid.left - area.left + box.x + box.w, Y: grid.top - area.top + box.y + box.h };
    const isSame = place?.X === info.place?.X && place?.Y === info.place?.Y && info.isShown;
    info.place = place;
    info.isShown = true;
    if (!isSame) this.sendEvent('kwe_onShowSpecialPasteOptions', info);
  },
  kwe_specialPasteShowButton(): boolean {
    const { buttonInfo } = g_specialPasteHelper;
    if (buttonInfo.isClean()) return false;
    this.kwe_ShowSpecialPasteButton(buttonInfo);
    return true;
  },
  kwe_hideSpecialPasteButton(): void {
    this.sendEvent('kwe_onHideSpecialPasteOptions');
  },
});
