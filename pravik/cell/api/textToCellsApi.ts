import { c_oSpecialPasteProps } from '../../common/base/codes/clipboard.ts';
import { c_oKweError, c_oKweSelectionDialogType } from '../../common/base/codes/editorNotices.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { CellValueType } from '../../common/numbers/constants.ts';
import type { CultureInfo } from '../../common/numbers/cultureTable.ts';
import {
  type ColumnKind,
  columnKinds,
  cultureOfText,
  importedLogical,
  importedText,
  importedValue,
} from '../../common/textImport/importedValue.ts';
import { kwe_CTextOptions } from '../../common/textImport/kwe_CTextOptions.ts';
import { readRows } from '../../common/textImport/readRows.ts';
import { g_specialPasteHelper } from '../../exchange/clipboard/CSpecialPasteHelper.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import { CCellValue } from '../sheet/cells/CCellValue.ts';
import type { Cell } from '../sheet/cells/Cell.ts';
import { editTextOf } from '../sheet/cells/cellValues.ts';
import { findPlace } from '../sheet/links/linkPlace.ts';
import type { FilledItem } from '../sheet/ranges/rangeValues.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { partsShown, placesShown } from '../tables/filterRows.ts';
import type { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';

/** The sign that keeps typed digits a text: '0042. "'98" is a year. */
const markOfText = /^'(?!\d\d$)(?=[^\p{L}']*\d[^\p{L}']*$)/u;

/** A field as a cell has it: texts stay what they are, whatever they look like. */
function itemOf(field: string, culture: CultureInfo, kind?: ColumnKind): FilledItem {
  const number = importedValue(field, culture, kind);
  if (number) {
    const value = new CCellValue({ number: number.value });
    return number.format === 'General' ? { value } : { value, format: number.format };
  }
  const logical = importedLogical(field);
  if (logical !== null) return { value: new CCellValue({ number: Number(logical), type: CellValueType.Bool }) };
  return field
    ? { value: new CCellValue({ text: importedText(field.replace(markOfText, '')), type: CellValueType.String }) }
    : '';
}

/** The rows of cells that rows of fields become. */
function itemsOf(rows: readonly (readonly string[])[], options: kwe_CTextOptions): FilledItem[][] {
  const culture = cultureOfText(options);
  const kinds = columnKinds(rows, culture);
  return rows.map((fields) => fields.map((field, column) => itemOf(field, culture, kinds.get(column))));
}
function itemsOfText(text: string, options: kwe_CTextOptions): FilledItem[][] {
  const rows: string[][] = [];
  for (const fields of readRows(text, options)) {
    if (rows.length > gc_nMaxRow0) break;
    rows.push(fields.slice(0, gc_nMaxCol0 + 1));
  }
  return itemsOf(rows, options);
}

const isText = (cell: Cell): boolean => cell.getType() === CellValueType.String;
/** The text of a cell, without the mark that says it is one; of a formula, what it gives, as somebody would type it. */
function textOf(cell: Cell): string {
  if (isText(cell)) return cell.getValueWithoutFormat();
  if (!cell.isFormula()) return cell.getValueForEdit();
  const number = cell.getType() === CellValueType.Number ? cell.getNumberValue() : null;
  return number === null ? cell.getValue() : editTextOf(number, cell.getNumFormatStr());
}
/** The same in one line. */
const textToSplit = (cell: Cell): string => textOf(cell).replace(/[\r\n]+/g, ' ');

/**
 * People write "Books, Films": the blanks belong to the comma. With them, formulas would count "Films" and " Films" apart. Those at
 * the start of a cell set it in below others.
 */
const withoutPadding = (fields: string[]): string[] =>
  fields.length > 1 ? fields.map((field, at) => (at === 0 ? field.trimEnd() : field.trim())) : fields;

const widthOf = (rows: readonly (readonly FilledItem[])[]): number =>
  rows.reduce((widest, { length }) => Math.max(widest, length), 1);

/** Where texts come into cells: from files, from other programs, and from the cells themselves. */
export const textToCellsApi = methodsOf<kwe_spreadsheet_api>()({
  /** Whether a text names cells: an error of `c_oKweError`, or none. */
  kwe_checkDataRange(type: number, text: string): number {
    const { sheet } = this.view;
    const isPlace = type === c_oKweSelectionDialogType.Chart && sheet && findPlace(sheet, text.trim());
    return isPlace ? c_oKweError.ID.No : c_oKweError.ID.LinkPlaceMissing;
  },

  nameOfCell(row: number, column: number): string {
    return new Range(column, row, column, row).getName();
  },
  /** The selected cells as formulas name them. */
  kwe_getSelectedName(): string {
    return this.view.selectedRange.getName();
  },

  /**
   * Takes the selected texts to be split: those of one column, as far as there are any. They stay it when a place for the
   * columns is selected. Answers the first cell, or null where nothing can be split.
   */
  kwe_takeTextColumn(): string | null {
    this.kwe_finishTyping();
    const { sheet, selectedRange } = this.view;
    const used = sheet?.getMinimalRange();
    const range = used && selectedRange.intersectionSimple(used);
    const isColumn = sheet && range && selectedRange.c1 === selectedRange.c2;
    this.textColumn = isColumn ? { sheet, range: range.clone() } : null;
    return isColumn ? this.nameOfCell(range.r1, range.c1) : null;
  },
  /** Asks each cell of that column which a filter shows. */
  ofColumn<Answer>(ask: (cell: Cell) => Answer): Answer[] {
    const { sheet, range } = this.textColumn ?? {};
    if (!sheet || !range) return [];
    sheet.workbook.dependencyFormulas.finishCalculation();
    return partsShown(sheet, range).flatMap((part) =>
      Array.from({ length: part.getHeight() }, (_, row) => sheet.getCell3(part.r1 + row, part.c1).ofFirstCell(ask)),
    );
  },

  /** Hands over what is to be split into columns: what was pasted last, or the selected texts. The encoding is known. */
  kwe_TextImport(_codePage: number, callback: (text: string) => void, isPaste: boolean): void {
    callback(isPaste ? this.pastedText : this.ofColumn(textToSplit).join('\n'));
  },

  /** The cells that a table of this size would cover from a place on, past rows that a filter hides; null where there is no room. */
  placeForTable(text: string, rows: number, columns: number): { sheet: Worksheet; places: Range[] } | null {
    const place = this.view.sheet && findPlace(this.view.sheet, text.trim());
    if (!place) return null;
    const { sheet, range } = place;
    const { r1, c1 } = range;
    const height = Math.max(1, rows);
    const c2 = c1 + Math.max(1, columns) - 1;
    if (r1 + height - 1 > gc_nMaxRow0 || c2 > gc_nMaxCol0) return null;
    const places = placesShown(sheet, new Range(c1, r1, c2, r1 + height - 1));
    return places.reduce((sum, part) => sum + part.getHeight(), 0) < height ? null : { sheet, places };
  },

  /**
   * A text as rows of cells; without one, the selected texts, each split into columns. Where these begin in their own cells, numbers that
   * are worked out, such as a total below them, keep their formulas.
   */
  kwe_getColumns(text: string | null, options: kwe_CTextOptions, place = ''): FilledItem[][] {
    if (text !== null) return itemsOfText(text, options);
    const rows = this.ofColumn(textToSplit).map((own) => withoutPadding([...readRows(own, options)].flat()));
    const items = itemsOf(rows, options);
    const { sheet, range } = this.textColumn ?? {};
    const target = sheet && place ? findPlace(this.view.sheet ?? sheet, place) : null;
    if (target?.sheet !== sheet || target?.range.r1 !== range?.r1 || target?.range.c1 !== range?.c1) return items;
    const formers = this.ofColumn((cell) => (cell.isFormula() && !isText(cell) ? cell.getValueData() : null));
    return items.map((row, at) => (formers[at] && row.length === 1 ? [{ former: formers[at] }] : row));
  },
  /** Whether columns have room from a place on, and whether they would take the place of other cells there. */
  kwe_checkColumns(rows: readonly (readonly FilledItem[])[], place: string): 'free' | 'taken' | 'noRoom' {
    const target = this.placeForTable(place, rows.length, widthOf(rows));
    if (!target || rows.length === 0) return 'noRoom';
    const { sheet, places } = target;
    const source = this.textColumn;
    const isSource = (row: number, column: number): boolean =>
      sheet === source?.sheet && column === source.range.c1 && row >= source.range.r1 && row <= source.range.r2;
    let isTaken = false;
    for (const { r1, c1, r2, c2 } of places)
      sheet.getRange3(r1, c1, r2, c2)._foreachNoEmpty((cell, row, column) => {
        if (cell.hasContent() && !isSource(row, column)) isTaken = true;
      });
    return isTaken ? 'taken' : 'free';
  },
  /** Puts columns into cells. Where these can't take them, nothing changes, and the person is told why. */
  kwe_TextToColumns(rows: readonly (readonly FilledItem[])[], place: string): void {
    const target = this.placeForTable(place, rows.length, widthOf(rows));
    if (!target || !this.canEdit()) return;
    const { sheet, places } = target;
    // Only the first of merged cells is seen.
    const isMerged = places.some((place) => sheet.mergeManager.getAny(place) !== null);
    if (!this.view.allows(isMerged ? c_oKweError.ID.PastInMergeAreaError : sheet.checkContents(places))) return;
    this.view.edit(() => {
      let first = 0;
      for (const { r1, c1, r2, c2 } of places) {
        const next = first + r2 - r1 + 1;
        sheet.getRange3(r1, c1, r2, c2).cleanText();
        sheet.getRange3(r1, c1, r1, c1).fillData(rows.slice(first, next));
        first = next;
      }
      if (sheet !== this.view.sheet) return;
      const range = places[0]!.union(places.at(-1)!);
      this.view.fitCells(range);
      this.view.select(range);
    });
  },

  /** Pastes again what was pasted last, with other columns. */
  kwe_pasteTextAs(options: kwe_CTextOptions): void {
    this.pastedOptions = options;
    g_specialPasteHelper.Special_Paste_Start(c_oSpecialPasteProps.useTextImport, () => this.Undo());
  },
  pasteColumns(text: string): void {
    const { r1, c1 } = this.view.selectedRange;
    this.kwe_TextToColumns(itemsOfText(text, this.pastedOptions ?? new kwe_CTextOptions()), this.nameOfCell(r1, c1));
  },
});
