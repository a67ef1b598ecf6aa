import { c_oKweFileType, type kwe_CDownloadOptions } from '../../common/api/downloadOptions.ts';
import { EditorApiBase, viewerPage } from '../../common/api/EditorApiBase.ts';
import { g_oTextMeasurer, resetIds, setCheckSymbols, setHistory } from '../../common/base/globals.ts';
import { kwe_CHandlersList } from '../../common/base/kwe_CHandlersList.ts';
import { CFont, FontPickerByCharacter } from '../../common/fonts/selection/FontPickerByCharacter.ts';
import { CDocumentRenderer } from '../../common/graphics/print/CDocumentRenderer.ts';
import { c_oEditorId } from '../../common/xml/XmlWriterContext.ts';
import { Range } from '../base/Range.ts';
import { BinaryFileReader } from '../binary/BinaryFileReader.ts';
import { BinaryFileWriter } from '../binary/BinaryFileWriter.ts';
import { SpreadsheetHistory, sheetHistory } from '../history/SpreadsheetHistory.ts';
import { printSheets } from '../view/printSheets.ts';
import { type WorkbookListener, WorkbookView } from '../view/WorkbookView.ts';
import { Workbook } from '../workbook/Workbook.ts';

const pixelsPerMm = 96 / 25.4;

/** The editor of spreadsheets, as its page, the viewer and plug-ins use it. */
export class kwe_spreadsheet_api extends EditorApiBase implements WorkbookListener {
  readonly editorId = c_oEditorId.Spreadsheet;
  readonly view: WorkbookView;
  workbook: Workbook | null = null;

  constructor(options: { 'id-view': string }) {
    super(options);
    const parent = document.getElementById(options['id-view']);
    if (!parent) throw new Error(`The page has no element for the document: ${options['id-view']}`);
    parent.style.position = 'relative';
    this.view = new WorkbookView(parent, this);
  }

  protected async openBinary(bytes: Uint8Array): Promise<void> {
    resetIds();
    const handlers = new kwe_CHandlersList();
    const workbook = new Workbook(handlers, this);
    setHistory(new SpreadsheetHistory(workbook));
    // What is read asks for the fonts of its characters.
    setCheckSymbols(true);
    try {
      if (!new BinaryFileReader().Read(bytes, workbook)) throw new Error('The binary holds no spreadsheet');
    } finally {
      setCheckSymbols(false);
    }
    FontPickerByCharacter.extendFonts(Object.keys(workbook._generateFontMap()).map((name) => new CFont(name)));
    await new Promise<void>((resolve) => FontPickerByCharacter.loadFonts(null, () => resolve()));
    this.measureDigits(workbook);
    handlers.add('updateAfterHistory', () => this.view.refresh());
    this.workbook = workbook;
    this.view.open(workbook);
  }

  /** The widths of columns count in the digits of the usual font. */
  private measureDigits(workbook: Workbook): void {
    g_oTextMeasurer.SetFontInternal(workbook.getDefaultFont(), workbook.getDefaultSize(), 0);
    const widest = Math.max(...Array.from('0123456789', (digit) => g_oTextMeasurer.Measure(digit).Width));
    workbook.maxDigitWidth = Math.max(1, Math.round(widest * pixelsPerMm));
  }

  // What the view asks

  canEdit(): boolean {
    return !this.isViewMode && this.workbook !== null;
  }
  showPictures(names: readonly string[], onArrival: () => void): void {
    void this.loadPictures(names, onArrival);
  }
  onSelection(): void {
    this.sendEvent('kwe_onSelectionChanged');
  }
  onZoom(percent: number): void {
    this.sendEvent('kwe_onZoomChange', percent, 0);
  }
  edit(action: () => void): void {
    const history = sheetHistory();
    history.Create_NewPoint();
    history.StartTransaction();
    try {
      action();
    } finally {
      history.EndTransaction();
    }
    this.onDocumentChanged();
    this.sendUndoState();
  }

  private sendUndoState(): void {
    const history = sheetHistory();
    this.sendEvent('kwe_onCanUndo', history.Can_Undo());
    this.sendEvent('kwe_onCanRedo', history.Can_Redo());
  }

  // Commands

  Undo(): void {
    if (!this.canEdit() || !sheetHistory().Can_Undo()) return;
    sheetHistory().Undo();
    this.onDocumentChanged();
    this.sendUndoState();
  }
  Redo(): void {
    if (!this.canEdit() || !sheetHistory().Can_Redo()) return;
    sheetHistory().Redo();
    this.onDocumentChanged();
    this.sendUndoState();
  }
  Resize(): void {
    this.view.resize();
  }
  override kwe_enableKeyEvents(isEnabled: boolean): void {
    super.kwe_enableKeyEvents(isEnabled);
    if (isEnabled) this.view.focus();
  }
  zoom(percent: number): void {
    this.view.setZoom(percent);
  }
  kwe_getWorksheetsCount(): number {
    return this.workbook?.aWorksheets.length ?? 0;
  }
  kwe_showWorksheet(index: number): void {
    this.view.showSheet(index);
  }

  /** Selects the next cell with a text, over all sheets; answers whether there is one. */
  kwe_findText({ Text, MatchCase }: { Text: string; MatchCase?: boolean }, isForward = true): boolean {
    const { workbook } = this;
    const sheet = this.view.sheet;
    if (!workbook || !sheet || !Text) return false;
    const fold = (text: string): string => (MatchCase ? text : text.toLowerCase());
    const wanted = fold(Text);
    const found: { index: number; row: number; col: number }[] = [];
    for (const [index, one] of workbook.aWorksheets.entries()) {
      const used = one.getHidden() ? null : one.getMinimalRange();
      if (!used) continue;
      one.getRange3(used.r1, used.c1, used.r2, used.c2)._foreachNoEmpty((cell, row, col) => {
        if (fold(cell.getValue()).includes(wanted)) found.push({ index, row, col });
      });
    }
    if (!found.length) return false;
    const { row, col } = sheet.selectionRange.activeCell;
    const isBehind = (one: (typeof found)[number]): number =>
      one.index - sheet.getIndex() || one.row - row || one.col - col;
    const next = isForward
      ? (found.find((one) => isBehind(one) > 0) ?? found[0]!)
      : (found.findLast((one) => isBehind(one) < 0) ?? found[found.length - 1]!);
    if (next.index !== sheet.getIndex()) this.view.showSheet(next.index);
    const range = new Range(next.col, next.row, next.col, next.row);
    this.view.select(range);
    this.view.reveal(range);
    return true;
  }
  kwe_endFindText(): void {}

  // Other forms of the document

  kwe_getEditorBinary(): Uint8Array {
    return this.workbook ? new BinaryFileWriter(this.workbook).Write() : new Uint8Array();
  }
  kwe_DownloadAs(options: kwe_CDownloadOptions): void {
    if (options.kwe_getFileType() === c_oKweFileType.PDF) this.kwe_Print();
  }
  kwe_Print(): void {
    const renderer = new CDocumentRenderer();
    if (this.workbook) printSheets(renderer, this.workbook);
    viewerPage()?.printPdf?.({ data: renderer.Memory.GetDataUint8() }, () => {});
  }
}
