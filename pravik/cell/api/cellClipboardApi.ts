import { methodsOf } from '../../common/base/methods.ts';
import { c_oKweClipboardDataFormat as formats } from '../../common/clipboard/codes.ts';
import { g_clipboardBase } from '../../common/clipboard/g_clipboardBase.ts';
import type { CopySink, PastedValue } from '../../common/clipboard/types.ts';
import { Range } from '../base/Range.ts';
import { shiftReferences } from '../base/shiftReferences.ts';
import { UndoRedoData_CellValueData } from '../history/UndoRedoData.ts';
import type { WorksheetRange } from '../sheet/WorksheetRange.ts';
import type { CellXfs } from '../styles/CellXfs.ts';
import type { CutCells } from '../view/MovedFrame.ts';
import type { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';

interface CopiedCell {
  readonly row: number;
  readonly col: number;
  readonly value: UndoRedoData_CellValueData;
  readonly xfs: CellXfs | null;
}

/** What was copied here last: other programs get it as text and as a table. */
export interface CopiedCells {
  readonly text: string;
  readonly range: Range;
  readonly cells: readonly CopiedCell[];
  readonly merged: readonly Range[];
}

const asField = (text: string): string => (/["\t\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text);
const escaped = (text: string): string =>
  text.replace(/[&<>"]/g, (sign) => `&#${sign.charCodeAt(0)};`).replace(/\r?\n/g, '<br>');
const hex = (rgb: number): string => `#${rgb.toString(16).padStart(6, '0')}`;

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

function styleOf(xfs: CellXfs | null): string {
  const { font, fill } = xfs ?? {};
  const background = fill?.bg();
  const rules = [
    font?.getBold() && 'font-weight:bold',
    font?.getItalic() && 'font-style:italic',
    font?.c && `color:${hex(font.c.rgb)}`,
    background && `background:${hex(background.rgb)}`,
  ];
  return rules.filter(Boolean).join(';');
}

function copyOf(source: WorksheetRange): { copied: CopiedCells; html: string } {
  const { worksheet, bbox } = source;
  const { r1, c1, r2, c2 } = bbox;
  const cells: CopiedCell[] = [];
  const texts: string[][] = Array.from({ length: r2 - r1 + 1 }, () => new Array<string>(c2 - c1 + 1).fill(''));
  const columns = texts.map((row) => row.map(() => '<td></td>'));
  source._foreachNoEmpty((cell, row, col) => {
    const text = cell.getValue();
    texts[row - r1]![col - c1] = asField(text);
    const xfs = worksheet.getCompiledStyle(row, col, cell);
    columns[row - r1]![col - c1] = `<td style="${styleOf(xfs)}">${escaped(text)}</td>`;
    cells.push({ row: row - r1, col: col - c1, value: cell.getValueData(), xfs: cell.xfs });
  });
  const text = texts.map((row) => row.join('\t')).join('\n');
  const html = `<table>${columns.map((row) => `<tr>${row.join('')}</tr>`).join('')}</table>`;
  const merged = worksheet.mergeManager.get(bbox).inner.map((element) => element.bbox.clone());
  return { copied: { text, range: bbox.clone(), cells, merged }, html };
}

const sameBreaks = (text: string): string => text.replace(/\r\n?/g, '\n').replace(/\n$/, '');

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

  // What the clipboard asks

  isCopyEnabled(): boolean {
    return this.document.permissions?.copy !== false;
  },
  isCopyOutEnabled(): boolean {
    return this.document.permissions?.copyOut !== false;
  },
  kwe_canPasteInternal(): boolean {
    return false;
  },

  kwe_CheckCopy(sink: CopySink, kinds: number): boolean {
    this.waitingChanges.run();
    const { sheet } = this.view;
    if (!sheet) return false;
    const { r1, c1, r2, c2 } = this.view.selectedRange;
    const source = sheet.getRange3(r1, c1, r2, c2).getMinimalCellsRange();
    if (!source) return false;
    const { copied, html } = copyOf(source);
    this.copied = copied;
    this.view.movedFrame.showCut(null);
    if (kinds & formats.Text) sink.pushData(formats.Text, copied.text);
    if (kinds & formats.Html) sink.pushData(formats.Html, html);
    return true;
  },
  kwe_SelectionCut(): void {
    const { copied, view } = this;
    if (this.canEdit() && copied && view.sheet) view.movedFrame.showCut({ sheet: view.sheet, range: copied.range });
  },

  kwe_PasteData(kind: number, data: PastedValue, _frame?: HTMLIFrameElement | null, plain?: string | null): void {
    if (!this.canEdit()) return;
    const text =
      kind === formats.Text
        ? String(data)
        : plain || (data instanceof Blob ? '' : ((data as HTMLElement).textContent ?? ''));
    if (!text) return;
    const { copied } = this;
    const isOwn = copied !== null && sameBreaks(copied.text) === sameBreaks(text);
    const { cut } = this.view.movedFrame;
    if (isOwn && cut) this.pasteCut(cut);
    else if (isOwn) this.pasteCells(copied);
    else this.withFontsFor(text, () => this.pasteTable(parseTable(text)));
  },

  /** Moves the cells that were cut to the selected place. */
  pasteCut(cut: CutCells): void {
    const { r1, c1 } = this.view.selectedRange;
    this.moveCells(cut, new Range(c1, r1, c1 + cut.range.getWidth() - 1, r1 + cut.range.getHeight() - 1), false);
  },

  /** Types a table of texts from the active cell on; one text alone goes into all selected cells. */
  pasteTable(rows: readonly (readonly string[])[]): void {
    const width = Math.max(...rows.map(({ length }) => length));
    this.changeSheet((sheet, { r1, c1, r2, c2 }) => {
      const isOneText = rows.length === 1 && width === 1;
      const range = isOneText ? new Range(c1, r1, c2, r2) : new Range(c1, r1, c1 + width - 1, r1 + rows.length - 1);
      if (!this.view.allows(sheet.checkContents([range]))) return;
      if (isOneText) {
        sheet.getRange3(r1, c1, r2, c2).setValue(rows[0]![0]!);
        return;
      }
      sheet.getRange3(r1, c1, r1, c1).fillData(rows);
      this.view.fitRows(range.r1, range.r2);
      this.view.select(range);
    });
  },

  /** Puts cells in that were copied here, as often as the selection has room for them. */
  pasteCells({ range: source, cells, merged }: CopiedCells): void {
    const [height, width] = [source.getHeight(), source.getWidth()];
    this.changeSheet((sheet, selected) => {
      const times = (room: number, size: number): number =>
        room % size === 0 && room / size < 10_000 ? room / size : 1;
      const [down, across] = [times(selected.getHeight(), height), times(selected.getWidth(), width)];
      const { r1, c1 } = selected;
      const target = new Range(c1, r1, c1 + width * across - 1, r1 + height * down - 1);
      if (!this.view.allows(sheet.checkContents([target]))) return;
      sheet.getRange3(target.r1, target.c1, target.r2, target.c2).cleanAll();
      for (let row = r1; row <= target.r2; row += height) {
        for (let col = c1; col <= target.c2; col += width) {
          const [rows, cols] = [row - source.r1, col - source.c1];
          for (const copy of cells) {
            const { formula, value } = copy.value;
            const moved = formula === null ? null : shiftReferences(formula, rows, cols);
            sheet._getCell(row + copy.row, col + copy.col, (cell) => {
              cell.setStyle(copy.xfs);
              cell.setValueData(new UndoRedoData_CellValueData(moved, value));
            });
          }
          for (const { r1: top, c1: left, r2: bottom, c2: right } of merged)
            sheet.getRange3(top + rows, left + cols, bottom + rows, right + cols).merge();
        }
      }
      this.view.fitRows(target.r1, target.r2);
      this.view.select(target);
    });
  },
});
