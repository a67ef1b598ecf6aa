import type { SpecialPasteOption } from '../../common/base/codes/clipboard.ts';
import {
  c_oKweClipboardDataFormat as formats,
  markers,
  c_oSpecialPasteProps as options,
} from '../../common/base/codes/clipboard.ts';
import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { keptOf } from '../../common/base/records/keptItems.ts';
import { finish, type Steps } from '../../common/base/steps.ts';
import { FontPickerByCharacter } from '../../common/fonts/selection/FontPickerByCharacter.ts';
import { getNaturalSize } from '../../common/images/getNaturalSize.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { createImage } from '../../common/shapes/objects/createImage.ts';
import { parseTable } from '../../common/text/copiedTable.ts';
import { onPainted } from '../../common/view/frames.ts';
import { g_specialPasteHelper, type SpecialPasteShowOptions } from '../../exchange/clipboard/CSpecialPasteHelper.ts';
import { withLetters } from '../../exchange/clipboard/copiedLetters.ts';
import { g_clipboardBase } from '../../exchange/clipboard/g_clipboardBase.ts';
import { _getClassBinaryFromHtml } from '../../exchange/clipboard/internalData.ts';
import { Check_LoadingDataBeforePrepaste, type ImageMap } from '../../exchange/clipboard/pastePreparation.ts';
import { pasteAsPicture } from '../../exchange/clipboard/pictures/pasteAsPicture.ts';
import { arePictures, type CopySink, type LateCopy, type PastedValue } from '../../exchange/clipboard/types.ts';
import { CellBase } from '../base/CellBase.ts';
import { cellsAtOnce, gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import { placesOfKept } from '../belongings/keptPlaces.ts';
import { namePictures, picturesInside } from '../clipboard/blockPictures.ts';
import { type CopiedBlock, copyBlock, copySeen, copySteps, readBlock, readSteps } from '../clipboard/CopiedBlock.ts';
import { writeCells } from '../clipboard/cellsHtml.ts';
import { coveredUnseen, isReplaced } from '../clipboard/coveredCells.ts';
import { amongRows, fitJoined, putHtmlCells, type TypedCell, typeTexts, writingOf } from '../clipboard/fillCells.ts';
import { type HtmlCell, readHtmlCells } from '../clipboard/htmlCells.ts';
import {
  areRulesLeft,
  formulasLeft,
  otherResults,
  pasteBlocks,
  placeBlocks,
  showJoined,
  valuesLeft,
} from '../clipboard/pasteAmongRows.ts';
import {
  draftBlock,
  isLookOfLines,
  isReplacing,
  linesOfPaste,
  type PastedParts,
  pastedParts,
} from '../clipboard/pasteBlock.ts';
import { withoutHistory } from '../history/withoutHistory.ts';
import { isCellOpen } from '../protection/protectedRanges.ts';
import { ruleNewEntries } from '../rules/rulesOfNewLines.ts';
import type { DraftSheet } from '../sheet/DraftSheet.ts';
import { c_oRangeType, rangeTypeOf } from '../sheet/ranges/rangeType.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { cellsAStep } from '../sheet/worksheetMove.ts';
import type { CMultiTextElem } from '../strings/CMultiTextElem.ts';
import { g_oDefaultFormat } from '../styles/defaultFormat.ts';
import { partsShown, placesShown } from '../tables/filterRows.ts';
import { entryFor } from '../validation/checkEntry.ts';
import { freeEnd } from '../view/dataEdges.ts';
import { isThousandLost, losesZeros } from '../view/lostEntries.ts';
import type { CutCells } from '../view/MovedFrame.ts';
import { mmPerPixel } from '../view/SheetMetrics.ts';
import type { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';

/** Whether a pasted text has not come as it was. */
type IsLost = (row: number, col: number, text: string) => boolean;

/** What was copied here last, and the texts by which it is known when it comes back. */
export interface CopiedCells {
  /** Null while it is being made. */
  block: CopiedBlock | null;
  readonly sheet: Worksheet;
  readonly ranges: readonly Range[];
  /** What a cut takes away: columns and rows as a whole, for formulas may name them so. Several ranges are only copied. */
  readonly taken: Range | null;
  readonly payloads: string[];
  /** What other programs get of it. Who pastes text alone brings back nothing else. */
  text: string;
  /** The workbook has changed since. */
  isOld: boolean;
}

/** The selected cells, of whole columns and rows those in use. */
interface CopiedArea {
  readonly sheet: Worksheet;
  readonly ranges: readonly Range[];
  readonly type: c_oRangeType;
  readonly areWhole: readonly [columns: boolean, rows: boolean];
}

/** A paste into a place of a sheet. What takes long is made beside the sheet first. */
interface CellPaste {
  readonly cells: number;
  /** Makes the cells; their sheet doesn't know of them yet. */
  prepare(): Steps;
  /** Puts them in as one edit, with all that was not prepared. Answers whether there is something to undo. */
  put(): boolean;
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
  const addPieces = (pieces: readonly CMultiTextElem[] | null): void => {
    for (const { format } of pieces ?? []) names.add(format?.fn);
  };
  for (const { pieces } of cells) addPieces(pieces);
  if (block) {
    const { r1, c1, r2, c2 } = block.range;
    block.sheet.getRange3(r1, c1, r2, c2)._foreachNoEmpty((cell) => {
      names.add(cell.xfs?.font?.fn);
      addPieces(cell.multiText);
    });
  }
  names.delete(g_oDefaultFormat.Font.fn);
  return Object.fromEntries(Array.from(names).flatMap((name) => (name ? [[name, true]] : [])));
}

/** Each character of a text once: fonts are asked for these. */
function lettersOf(text: string): string {
  const letters = new Set<number>();
  for (let at = 0; at < text.length; at++) {
    const letter = text.codePointAt(at)!;
    letters.add(letter);
    if (letter > 0xffff) at++;
  }
  return Array.from(letters, (letter) => String.fromCodePoint(letter)).join('');
}

/** A payload has so many letters for a cell. */
const lettersOfCell = 20;

/** Some systems end the lines of a copied text in another way. */
const withLineFeeds = (text: string): string => text.replaceAll('\r\n', '\n');

/** The height of the button with other ways to paste, with some air around it. */
const roomForButton = 48;

/** Longer tables of other programs are read in turns, too. */
const rowsAtOnce = 200;

/**
 * The last row and column with cells, or with what belongs to cells. Rules for whole rows and columns have no end, even if some
 * of these were removed since: they reach far beyond all else.
 */
function endOfContent(sheet: Worksheet): CellBase {
  const { mergeManager, hyperlinkManager } = sheet;
  const used = sheet.getMinimalRange();
  const end = new CellBase(used?.r2 ?? 0, used?.c2 ?? 0);
  const belongings = [...mergeManager.getAll(), ...hyperlinkManager.getAll()].map(({ bbox }) => bbox);
  for (const { r1, c1, r2, c2 } of [...belongings, ...placesOfKept(keptOf(sheet))]) {
    end.row = Math.max(end.row, r2 > Math.max(r1, gc_nMaxRow0 / 2) ? r1 : r2);
    end.col = Math.max(end.col, c2 > Math.max(c1, gc_nMaxCol0 / 2) ? c1 : c2);
  }
  return end;
}

export const cellsIn = (ranges: readonly Range[]): number =>
  ranges.reduce((sum, range) => sum + range.getWidth() * range.getHeight(), 0);

/** Distinguishes copies that are still being made. */
let copies = 0;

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

  /**
   * The selected cells as far as the sheet has any: whole rows and columns begin with their first cell, and end where its cells
   * do. Several ranges can be copied together when they have the same rows or the same columns.
   */
  getCopiedArea(): CopiedArea | null {
    const { sheet } = this.view;
    if (!sheet) return null;
    const selected = sheet.selectionRange.ranges;
    const [first] = selected;
    const isJoined =
      selected.every(({ r1, r2 }) => r1 === first!.r1 && r2 === first!.r2) ||
      selected.every(({ c1, c2 }) => c1 === first!.c1 && c2 === first!.c2);
    if (!isJoined) return null;
    const type = rangeTypeOf(first!);
    const end = type === c_oRangeType.Range ? null : endOfContent(sheet);
    const ranges = selected.map(({ r1, c1, r2, c2 }) =>
      end
        ? new Range(c1, r1, Math.min(c2, Math.max(c1, end.col)), Math.min(r2, Math.max(r1, end.row)))
        : new Range(c1, r1, c2, r2),
    );
    const { All, Col, Row } = c_oRangeType;
    return { sheet, ranges, type, areWhole: [type === Col || type === All, type === Row || type === All] };
  },
  getSelectedCellsText(): string {
    let selected = '';
    if (this.drawnTexts) this.copyDrawings({ pushData: (_kind, text) => (selected = String(text)) }, formats.Text);
    else {
      const area = this.getCopiedArea();
      area?.sheet.workbook.dependencyFormulas.finishCalculation();
      if (area) selected = finish(writeCells(copyBlock(area.sheet, area.ranges))).text;
    }
    return selected;
  },

  kwe_CheckCopy(sink: CopySink, kinds: number): boolean {
    this.waitingChanges.run();
    if (!this.view.sheet) return false;
    if (this.drawnTexts) return this.copyDrawings(sink, kinds);
    this.removeCopied = null;
    this.copying.stop();
    this.view.movedFrame.showCut(null);
    this.copied = null;
    const area = this.getCopiedArea();
    if (!area) return this.view.allows(c_oKweError.ID.SeveralRanges);
    const { sheet, ranges, type, areWhole } = area;
    const taken =
      ranges.length > 1 ? null : type === c_oRangeType.All ? ranges[0]!.clone() : this.view.selectedRange.clone();
    const copied: CopiedCells = { block: null, sheet, ranges, taken, payloads: [], text: '', isOld: false };
    this.copied = copied;
    const push = (text: string, html: string, internal: string): void => {
      if (kinds & formats.Text) sink.pushData(formats.Text, text);
      if (kinds & formats.Html) sink.pushData(formats.Html, html);
      if (kinds & formats.Internal) sink.pushData(formats.Internal, internal);
    };
    if (cellsIn(ranges) > cellsAtOnce && sink.pushLater) {
      // Until all is there, this name stands for the cells.
      const name = `copy${++copies}`;
      copied.payloads.push(name);
      push('', '', markers.excel + name);
      sink.pushLater(this.copyInTurns(copied, () => copySteps(sheet, ranges, ...areWhole), sheet));
      return true;
    }
    sheet.workbook.dependencyFormulas.finishCalculation();
    copied.block = copyBlock(sheet, ranges, ...areWhole);
    const payload = copied.block.write();
    copied.payloads.push(payload);
    const { text, getHtml } = finish(writeCells(copied.block));
    copied.text = text;
    let seen = payload;
    if (copied.block.hasUnseen) {
      // The HTML may end in a mail: what is hidden must not be in it, not even where nobody reads it at once.
      seen = copySeen(sheet, ranges, ...areWhole).write();
      copied.payloads.push(seen);
    }
    push(text, withLetters(getHtml(markers.excel + seen)), markers.excel + payload);
    return true;
  },

  kwe_isCopied(): boolean {
    const { copied } = this;
    const area = this.drawnTexts ? null : this.getCopiedArea();
    if (!area || !copied || copied.isOld || area.sheet !== copied.sheet) return false;
    return (
      String(area.ranges.map((range) => range.getName())) === String(copied.ranges.map((range) => range.getName()))
    );
  },

  /** Copies many cells by and by. Who edits before they have been taken up waits for that; the rest goes on beside them. */
  copyInTurns(copied: CopiedCells, copy: () => Steps<CopiedBlock>, sheet: Worksheet): Promise<LateCopy | null> {
    const { copying, waitingChanges } = this;
    const { dependencyFormulas: formulas } = sheet.workbook;
    let made: LateCopy | null = null;
    let onTaken = (): void => {};
    function* work(): Steps {
      copied.block = yield* copy();
      onTaken();
      const payload = yield* copied.block.writing();
      const { text, getHtml } = yield* writeCells(copied.block, true);
      copied.payloads.push(payload);
      copied.text = text;
      made = { text, internal: markers.excel + payload, getHtml: copied.block.hasUnseen ? () => getHtml('') : getHtml };
    }
    const take = (): void => {
      formulas.finishCalculation();
      copying.finish(() => copied.block !== null);
    };
    // Cells are taken up, written for editors and written for other programs.
    const steps = (3 * cellsIn(copied.ranges)) / cellsAStep;
    return new Promise((resolve) => {
      const onStop = (): void => {
        waitingChanges.drop(take);
        resolve(null);
      };
      const start = (onArrival: () => void): void => {
        onTaken = onArrival;
        void copying.start(work(), steps, { onEnd: () => resolve(made), onStop }, () => !formulas.isCalculating);
      };
      waitingChanges.add(take, start, 'none');
    });
  },
  kwe_SelectionCut(): void {
    const { copied, removeCopied, view } = this;
    this.removeCopied = null;
    if (removeCopied) removeCopied();
    else if (this.canEdit() && copied && view.sheet) {
      if (copied.taken) view.movedFrame.showCut({ sheet: view.sheet, range: copied.taken });
      else view.allows(c_oKweError.ID.SeveralRanges);
    }
  },

  /** Copying and pasting that goes on ends, and leaves nothing behind. Answers whether there was any. */
  kwe_stopCopying(): boolean {
    const isPasting = this.pasting.stop();
    return this.copying.stop() || isPasting;
  },

  /** Whether the active cell takes what is pasted: a protected one doesn't. */
  canPaste(): boolean {
    const { sheet, activeCell } = this.view;
    if (!sheet || this.drawnTexts) return sheet !== null;
    if (sheet.isIntersectionOtherUserProtectedRanges(activeCell)) return false;
    return !sheet.getSheetProtection() || isCellOpen(sheet, activeCell.r1, activeCell.c1);
  },

  kwe_PasteData(kind: number, data: PastedValue, _frame?: HTMLIFrameElement | null, plain?: string | null): void {
    if (!this.takeTyped() || !this.mayChange() || this.pasteToDrawings(kind, data, plain) || arePictures(data)) return;
    const payload =
      kind === formats.Text
        ? null
        : kind === formats.HtmlElement
          ? _getClassBinaryFromHtml(data as HTMLElement).base64FromExcel
          : _getClassBinaryFromHtml(null, data as string | Uint8Array).base64FromExcel;
    const { copied } = this;
    const own = payload !== null && copied?.payloads.includes(payload) ? copied.block : null;
    const isOwnText =
      kind === formats.Text && copied?.block && withLineFeeds(String(data)) === withLineFeeds(copied.text);
    // What was cut is no longer on the clipboard.
    if (!own && !isOwnText) this.view.movedFrame.showCut(null);
    const cut = own && this.view.movedFrame.takeCut();
    if (cut) this.pasteCut(cut);
    else if (own) this.pasteCopied(own, true, null, plain ?? '');
    else if (isOwnText)
      // As text alone, numbers would lose the digits that nobody sees, and codes become numbers.
      this.pasteCopied(copied.block, true, null, copied.text, pastedParts.values);
    else if (payload !== null) {
      let block: CopiedBlock | null = null;
      const cells = payload.length / lettersOfCell;
      const styles = this.workbook?.CellStyles;
      const take = (): void => this.pasteCopied(block, false, null, plain ?? '');
      if (cells > cellsAtOnce) {
        const read = function* (): Steps {
          block = yield* readSteps(payload, styles);
        };
        this.pasteInTurns(read(), cells, take);
      } else {
        block = readBlock(payload, styles);
        take();
      }
    } else {
      const page = kind === formats.HtmlElement ? (data as HTMLElement) : null;
      this.pasteCopied(null, false, page, plain || (kind === formats.Text ? String(data) : ''));
    }
  },

  /**
   * Prepares a change by and by, from when `isReady` says so. Who edits, saves or takes something back before it is there has it
   * at once.
   */
  pasteInTurns(steps: Steps, cells: number, put: () => void, isReady?: () => boolean): void {
    const { pasting, waitingChanges } = this;
    // What somebody has asked for before comes first: it would be dropped for this.
    waitingChanges.run();
    const change = (): void => {
      pasting.finish();
      put();
    };
    const onStop = (): void => {
      waitingChanges.drop(change);
      g_specialPasteHelper.Paste_Process_Stop();
    };
    waitingChanges.add(
      change,
      (onEnd) => void pasting.start(steps, cells / cellsAStep, { onEnd, onStop }, isReady),
      'fixed',
    );
  },

  /**
   * Makes a change. A long one begins when a sign for it is on the screen, and the page answers between what prepares it and the
   * change itself.
   */
  changeAfterSign(isLong: boolean, change: () => void, prepare: () => void = () => {}): void {
    if (!isLong) {
      prepare();
      change();
      return;
    }
    let isSignShown = false;
    onPainted(() => {
      isSignShown = true;
    });
    const steps = function* (): Steps {
      prepare();
      yield;
    };
    this.pasteInTurns(steps(), 2 * cellsAStep, change, () => isSignShown);
  },

  /** Pastes cells of an editor, the tables of another program, or a text. */
  pasteCopied(
    block: CopiedBlock | null,
    isOwn: boolean,
    page: HTMLElement | null,
    text: string,
    usual: PastedParts = pastedParts.everything,
  ): void {
    const helper = g_specialPasteHelper;
    const cells: HtmlCell[] = [];
    const pictures: ImageMap = {};
    const paste = (): void => {
      const option = helper.specialPasteStart ? helper.specialPasteProps : null;
      const isForeign = cells.length > 0 && (option === null || foreignOptions.includes(option));
      const isColumns = !block && !isForeign && text !== '' && option === options.useTextImport;
      const one = block
        ? this.pasteOfBlock(block, (option !== null && partsOf[option]) || usual)
        : isForeign
          ? this.pasteOfHtml(cells, option !== options.destinationFormatting, pictures)
          : text && !isColumns
            ? this.pasteOfText(text)
            : null;
      const put = (): void => {
        helper.Paste_Process_Start();
        if (isColumns) this.pasteColumns(text);
        one?.put();
        this.pastedText = text;
        const isText = block === null && severalWords.test(text);
        helper.buttonInfo.options = block
          ? cellOptions
          : [...(cells.length > 0 ? foreignOptions : []), ...(isText ? textOptions : [])];
        helper.isPasteOptions = (helper.buttonInfo.options?.length ?? 0) > 0;
        helper.Paste_Process_End();
      };
      // Protected sheets look at each cell that is changed.
      if (one && one.cells > cellsAtOnce && !this.view.sheet?.getSheetProtection())
        this.pasteInTurns(one.prepare(), one.cells, put);
      else put();
    };
    if (!helper.specialPasteStart) helper.specialPasteData.repeat = paste;
    const start = (): void => {
      for (const { address } of cells.flatMap((cell) => cell.pictures)) pictures[address] = address;
      const foreign = isOwn ? null : block;
      for (const address of foreign ? picturesInside(foreign.sheet) : []) pictures[address] = address;
      const fonts = isOwn ? {} : fontsOfCells(cells, block);
      const begin = (): void => {
        if (foreign) namePictures(foreign.sheet, pictures);
        paste();
      };
      const letters = isOwn ? '' : lettersOf(text);
      if (Object.keys(pictures).length || Object.keys(fonts).length) {
        FontPickerByCharacter.getFontsByString(letters);
        Check_LoadingDataBeforePrepaste(this, fonts, pictures, begin);
      } else if (letters) this.withFontsFor(letters, begin);
      else begin();
    };
    const rows = page?.getElementsByTagName('tr').length ?? 0;
    const reading = page && readHtmlCells(page, cells);
    if (reading && rows > rowsAtOnce) {
      // Nobody sees the page: it needs no layout.
      page.style.contentVisibility = 'hidden';
      this.pasteInTurns(reading, rows * cellsAStep, start);
    } else {
      if (reading) finish(reading);
      start();
    }
  },

  /** Moves the cells that were cut to the selected place. */
  pasteCut(cut: CutCells): void {
    const [width, height] = [cut.range.getWidth(), cut.range.getHeight()];
    const c1 = width > gc_nMaxCol0 ? 0 : this.view.selectedRange.c1;
    const r1 = height > gc_nMaxRow0 ? 0 : this.view.selectedRange.r1;
    this.moveCells(cut, new Range(c1, r1, c1 + width - 1, r1 + height - 1), false);
  },

  /** A paste into places, unless these can't be changed. Several have rows between them that a filter hides. */
  pasteInto(
    sheet: Worksheet,
    places: readonly Range[],
    prepare: (take: (draft: DraftSheet) => void) => Steps,
    put: (draft: DraftSheet | null) => void,
    addPictures: () => void = () => {},
    lines: readonly Range[] = [],
  ): CellPaste | null {
    const [first, ...others] = places;
    if (!first || !this.view.allows(sheet.checkContents(places))) return null;
    const place = others.reduce((all, one) => all.union(one), first);
    let made: DraftSheet | null = null;
    return {
      // Cells in several places are put in at once.
      cells: others.length > 0 ? 0 : cellsIn([place]),
      prepare: () =>
        prepare((draft) => {
          made = draft;
        }),
      put: () => {
        if (!this.canEdit()) return false;
        const covered = sheet === this.view.sheet ? coveredUnseen(sheet, places, this.view) : [];
        const isChanged = this.view.edit(() => {
          const known = new Set(sheet.Drawings);
          this.changeEntries(sheet, places, () =>
            sheet.getRange3(place.r1, place.c1, place.r2, place.c2).changeAsOne(() => put(made)),
          );
          // Somebody may look at another sheet by now.
          if (sheet !== this.view.sheet) return;
          this.view.fitCells(place, lines.length > 0);
          this.view.objectRender.keepSizes(known);
          addPictures();
          this.view.select(lines.reduce((all, one) => all.union(one), place));
        });
        const gone = isChanged ? covered.filter(isReplaced) : [];
        if (gone.length > 0) this.warnOfFormulas(c_oKweError.ID.CoveredUnseen, gone);
        return isChanged;
      },
    };
  },

  /** The same for cells that are filled one by one, in the sheet itself or in a draft. */
  pasteFilled(
    sheet: Worksheet,
    places: readonly Range[],
    isReplacing: boolean,
    fill: (into: Worksheet, later: TypedCell[] | null) => Steps,
    addPictures?: () => void,
  ): CellPaste | null {
    const later: TypedCell[] = [];
    const place = places[0]!;
    function* prepare(take: (draft: DraftSheet) => void): Steps {
      const draft = isReplacing ? sheet.workbook.createDraft(sheet) : sheet.beginDraft(place);
      yield* withoutHistory(fill(draft, later));
      take(draft);
    }
    if (isReplacing && this.cutsMerged(sheet, places)) return null;
    const put = (draft: DraftSheet | null): void => {
      const free = isReplacing || sheet.getSheetProtection() ? null : freeEnd(sheet, place);
      if (draft) sheet.takeDraft(draft, place, isReplacing);
      else {
        if (isReplacing) for (const { r1, c1, r2, c2 } of places) sheet.getRange3(r1, c1, r2, c2).cleanAll();
        finish(fill(sheet, null));
      }
      for (const { row, col, text } of later) sheet._getCell(row, col, (cell) => cell.setValue(text));
      if (!isReplacing) for (const one of places) showJoined(sheet, sheet.mergeManager.get(one).all);
      if (free) ruleNewEntries(sheet, free);
    };
    return this.pasteInto(sheet, places, prepare, put, addPictures);
  },

  /**
   * Whether cells that come with their look would take a part of merged ones away; says so to the person. Selected ones give
   * way to them.
   */
  cutsMerged(sheet: Worksheet, places: readonly Range[]): boolean {
    const whole = places.reduce((all, one) => all.union(one));
    const isCut = sheet.mergeManager
      .get(whole)
      .outer.some(({ bbox }) => !bbox.isEqual(this.view.selectedRange) && places.some((one) => one.isIntersect(bbox)));
    return isCut && !this.view.allows(c_oKweError.ID.PastInMergeAreaError);
  },

  /**
   * Says so to the person where codes have lost zeros, where formulas are texts for the points in their thousands, and where thousands may
   * have become less.
   */
  tellingLost(sheet: Worksheet, paste: CellPaste | null, isAny: (isLost: IsLost) => boolean): CellPaste | null {
    const hasPoints: IsLost = (row, col, text) =>
      text.startsWith('=') &&
      sheet.getCell3(row, col).ofFirstCell((cell) => cell.readFormula(text)) === c_oKweError.ID.FrmlThousands;
    const put = (): boolean => {
      const isChanged = paste!.put();
      if (isChanged && isAny((row, col, text) => losesZeros(sheet, row, col, text)))
        this.onRefusal(c_oKweError.ID.ZerosGone);
      if (isChanged && isAny(hasPoints)) this.onRefusal(c_oKweError.ID.FrmlThousands);
      let thousand = '';
      const isLessNow: IsLost = (row, col, text) => {
        thousand = text;
        return isThousandLost(sheet, row, col, text);
      };
      if (isChanged && isAny(isLessNow)) this.onRefusal(c_oKweError.ID.ThousandGone, thousand);
      return isChanged;
    };
    return paste && { ...paste, put };
  },

  /** Types a table of texts from the active cell on; one text alone goes into all selected cells. */
  pasteOfText(text: string): CellPaste | null {
    const { sheet, selectedRange } = this.view;
    if (!sheet) return null;
    const rows = parseTable(text);
    const width = rows.reduce((widest, { length }) => Math.max(widest, length), 0);
    const { r1, c1 } = selectedRange;
    const isTable = rows.length !== 1 || width !== 1;
    const places = isTable
      ? placesShown(sheet, new Range(c1, r1, Math.min(gc_nMaxCol0, c1 + width - 1), r1 + rows.length - 1))
      : partsShown(sheet, selectedRange);
    // One alone goes on with its column as if typed.
    const row = isTable ? [] : new Array<string>(selectedRange.getWidth()).fill(entryFor(sheet, r1, c1, rows[0]![0]!));
    const joined = isTable ? [] : sheet.mergeManager.get(selectedRange).inner;
    function* fill(into: Worksheet, later: TypedCell[] | null): Steps {
      let done = 0;
      // Rows that a filter parts are of one text.
      const writing = isTable ? writingOf(rows) : undefined;
      for (const place of places) {
        const height = place.getHeight();
        const texts = isTable ? rows.slice(done, done + height) : new Array<string[]>(height).fill(row);
        yield* typeTexts(into, texts, place, later, writing);
        done += height;
      }
      // Joined cells have one text.
      for (const { bbox } of joined)
        into.getRange3(bbox.r1, bbox.c1, bbox.r2, bbox.c2)._foreachNoEmpty((cell, at, col) => {
          if (at !== bbox.r1 || col !== bbox.c1) cell.setValue('');
        });
    }
    return this.tellingLost(sheet, this.pasteFilled(sheet, places, false, fill), (isLost) =>
      rows.some((texts, row) => texts.some((text, col) => isLost(r1 + row, c1 + col, text))),
    );
  },

  /** Puts copied cells in, as often as the selection has room for them. */
  pasteOfBlock(block: CopiedBlock, parts: PastedParts, selected?: Range): CellPaste | null {
    const { sheet, selectedRange } = this.view;
    if (!sheet) return null;
    const paste = placeBlocks(block, sheet, selected ?? selectedRange, parts);
    const { placed } = paste;
    const places = placed.map(({ place }) => place);
    // Tables that lie on each other would damage the file.
    const isTabled =
      parts.hasBelongings && placed.some(({ block: part, place }) => sheet.isTableCutBy(part.sheet, part.range, place));
    if (isTabled && !this.view.allows(c_oKweError.ID.PartOfTable)) return null;
    const lines = placed.flatMap(({ block: part, place }) => linesOfPaste(part, place, parts) ?? []);
    if (!this.view.allows(sheet.checkContents(lines))) return null;
    // One cell goes into each merged one as into one.
    const isCutting = isReplacing(parts) && !block.range.isOneCell();
    if (isCutting && this.cutsMerged(sheet, [...places, ...lines])) return null;
    function* prepare(take: (draft: DraftSheet) => void): Steps {
      take(yield* draftBlock(block, sheet!, places[0]!, parts));
    }
    const put = (draft: DraftSheet | null): void => {
      pasteBlocks(paste, sheet, parts, draft);
      const left = formulasLeft(paste, sheet, parts);
      if (left.length > 0) this.warnOfFormulas(c_oKweError.ID.FrmlLeft, left);
      const missing = valuesLeft(paste, sheet, parts);
      if (missing.length > 0) this.warnOfFormulas(c_oKweError.ID.ValuesLeft, missing);
      if (areRulesLeft(paste, sheet, parts)) this.onRefusal(c_oKweError.ID.RulesLeft);
    };
    // Whole rows and columns are replaced, beyond the cells that they had, too.
    const made = this.pasteInto(sheet, places, prepare, put, undefined, lines);
    if (!made) return null;
    const isAtOnce = placed.every(({ block: part, place }) => isLookOfLines(part, place, parts));
    const tell = (): void => {
      const others = otherResults(paste, sheet, parts);
      if (others.length > 0) this.warnOfFormulas(c_oKweError.ID.FrmlElsewhere, others);
    };
    const putAndTell = (): boolean => {
      const isChanged = made.put();
      if (isChanged) sheet.workbook.dependencyFormulas.whenCalculated(tell);
      return isChanged;
    };
    return { ...made, put: putAndTell, ...(isAtOnce && { cells: 0 }) };
  },

  /** Puts cells of another program in, with their look or without it. */
  pasteOfHtml(copied: readonly HtmlCell[], hasLook: boolean, pictures: Readonly<ImageMap>): CellPaste | null {
    const { sheet, selectedRange } = this.view;
    if (!sheet) return null;
    const { r1, c1 } = selectedRange;
    const cells = fitJoined(copied, sheet, selectedRange);
    const place = new Range(c1, r1, c1, r1);
    for (const { row, col, rows, cols } of cells) {
      place.r2 = Math.max(place.r2, r1 + row + rows - 1);
      place.c2 = Math.max(place.c2, c1 + col + cols - 1);
    }
    const places = placesShown(sheet, place);
    const placed = places.length > 1 ? amongRows(cells, places, r1) : cells;
    const fill = (into: Worksheet, later: TypedCell[] | null): Steps =>
      putHtmlCells(into, placed, place, hasLook, later);
    const paste = this.pasteFilled(sheet, places, hasLook, fill, () =>
      this.view.objectRender.replaceDrawings([], this.picturesOfHtml(placed, r1, c1, pictures)),
    );
    return this.tellingLost(sheet, paste, (isLost) =>
      placed.some(({ row, col, text }) => isLost(r1 + row, c1 + col, text)),
    );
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
    // Cells that go on below have the button at the lower end of what is seen of them.
    const end = (one: { y: number; h: number }): number =>
      one.y < grid.height ? Math.min(one.y + one.h, grid.height - roomForButton) : one.y + one.h;
    const place = box && { X: grid.left - area.left + box.x + box.w, Y: grid.top - area.top + end(box) };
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
