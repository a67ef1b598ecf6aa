import type { Steps } from '../../common/base/steps.ts';
import { CellValueType } from '../../common/numbers/constants.ts';
import { g_oDefaultCultureInfo } from '../../common/numbers/culture.ts';
import type { CultureInfo } from '../../common/numbers/cultureTable.ts';
import { oNumFormatCache } from '../../common/numbers/formatCache.ts';
import { guessSeparators } from '../../common/textImport/guessSeparators.ts';
import { type ColumnKind, columnKinds, cultureOfText, importedValue } from '../../common/textImport/importedValue.ts';
import { kwe_CTextOptions } from '../../common/textImport/kwe_CTextOptions.ts';
import type { Range } from '../base/Range.ts';
import type { Cell } from '../sheet/cells/Cell.ts';
import { Hyperlink } from '../sheet/links/Hyperlink.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { cellsAStep } from '../sheet/worksheetMove.ts';
import { getStringFromMultiText } from '../strings/CMultiTextElem.ts';
import type { HtmlCell } from './htmlCells.ts';

// What other programs give is typed into cells: into those of a sheet, or into a draft for it.

/** A text that is typed into its cell at the end: formulas are read where they stand. */
export interface TypedCell {
  readonly row: number;
  readonly col: number;
  readonly text: string;
}

type Place = Pick<Range, 'r1' | 'c1'>;

/**
 * Amounts and dates are read as in a file of text, whatever country they are of, and in cells with a format, too. In one without,
 * codes would lose digits. Scores such as 3-4 become days only in cells for these.
 */
export function typeText(cell: Cell, text: string, culture: CultureInfo, kind: ColumnKind = {}): void {
  const number = cell.isTextFormat() ? null : importedValue(cell.asFormatted(text), culture, kind, cell.shownKind());
  if (number) {
    cell.putValue(number.value);
    if (cell.takesTypedFormat(number)) cell.setUsualFormat(number.format);
    return;
  }
  const format = oNumFormatCache.get(cell.getNumFormatStr());
  const typed = cell.readTyped(text);
  const isText = format.isGeneralFormat() ? typed !== null : typed?.bDateTime && !format.isDateTimeFormat();
  if (isText) cell.putValue(text);
  else cell.setValue(text);
}

/** The culture by which texts write their numbers: the person's, unless it is clear that this is another. */
function cultureOf(rows: readonly (readonly string[])[]): CultureInfo {
  const found = guessSeparators(rows);
  if (!found) return g_oDefaultCultureInfo;
  const { NumberDecimalSeparator, NumberGroupSeparator } = g_oDefaultCultureInfo;
  const isForeign =
    found.decimal !== NumberDecimalSeparator || (!'.,'.includes(found.group) && found.group !== NumberGroupSeparator);
  return isForeign ? cultureOfText(new kwe_CTextOptions(found)) : g_oDefaultCultureInfo;
}

/** The texts of cells as rows, for what those of a column tell of each other. */
function rowsOf(cells: readonly HtmlCell[]): string[][] {
  const rows = new Map<number, string[]>();
  for (const { row, col, text } of cells) {
    const fields = rows.get(row) ?? [];
    while (fields.length < col) fields.push('');
    fields[col] = text;
    rows.set(row, fields);
  }
  return [...rows.values()];
}

/** How texts write their numbers and days, by what those of a column tell of each other. */
export interface Writing {
  readonly kinds: ReadonlyMap<number, ColumnKind>;
  readonly culture: CultureInfo;
}
export const writingOf = (rows: readonly (readonly string[])[]): Writing => ({
  kinds: columnKinds(rows),
  culture: cultureOf(rows),
});

/** Types rows of texts from a cell on. A list takes the formulas, which are left for later. */
export function* typeTexts(
  into: Worksheet,
  rows: readonly (readonly string[])[],
  { r1, c1 }: Place,
  later: TypedCell[] | null = null,
  { kinds, culture }: Writing = writingOf(rows),
): Steps {
  let row = r1;
  let count = 0;
  for (const texts of rows) {
    for (const [at, text] of texts.entries()) {
      const col = c1 + at;
      if (later && text.startsWith('=')) later.push({ row, col, text });
      else
        into._getCell(row, col, (cell) => {
          typeText(cell, text, culture, kinds.get(at));
          if (text.includes('\n')) cell.setWrap(true);
        });
      if (++count % cellsAStep === 0) yield;
    }
    row++;
  }
}

/** One cell goes into joined ones as into one. */
export function fitJoined(
  cells: readonly HtmlCell[],
  { mergeManager }: Worksheet,
  selected: Range,
): readonly HtmlCell[] {
  const [cell, ...others] = cells;
  const isOneCell = cell?.rows === 1 && cell.cols === 1 && others.length === 0;
  const isJoined = mergeManager.getByCell(selected.r1, selected.c1)?.bbox.isEqual(selected);
  return isOneCell && isJoined ? [{ ...cell, rows: selected.getHeight(), cols: selected.getWidth() }] : cells;
}

/** The cells with rows between them that stay as they are. What was joined over several rows is so only where these stay together. */
export function amongRows(cells: readonly HtmlCell[], places: readonly Range[], top: number): HtmlCell[] {
  const shown = places.flatMap(({ r1, r2 }) => Array.from({ length: r2 - r1 + 1 }, (_, at) => r1 + at));
  return cells.flatMap((cell) => {
    const [first, last] = [shown[cell.row], shown[cell.row + cell.rows - 1]];
    if (first === undefined) return [];
    const isTogether = last === first + cell.rows - 1;
    return { ...cell, row: first - top, rows: isTogether ? cell.rows : 1 };
  });
}

/** Puts cells of another program in, with their look or without it. */
export function* putHtmlCells(
  into: Worksheet,
  cells: readonly HtmlCell[],
  { r1, c1 }: Place,
  hasLook: boolean,
  later: TypedCell[] | null = null,
): Steps {
  const { kinds, culture } = writingOf(rowsOf(cells));
  for (const [index, { row, col, rows, cols, text, value, xfs, pieces, link }] of cells.entries()) {
    const [top, left] = [r1 + row, c1 + col];
    const isLater = later !== null && value === null && text.startsWith('=');
    if (isLater) later.push({ row: top, col: left, text });
    into._getCell(top, left, (cell) => {
      if (hasLook) cell.setStyle(xfs);
      if (value !== null) cell.putValue(value);
      else if (!isLater) typeText(cell, text, culture, kinds.get(col));
      if (!hasLook || isLater || cell.type !== CellValueType.String) return;
      // An address has become a link by itself, and looks so.
      if (xfs.font && !cell.xfs?.font?.isEqual(xfs.font)) cell.setFont(xfs.font, false);
      if (pieces && cell.text === getStringFromMultiText(pieces)) cell.setValue2(pieces);
    });
    if (link || (hasLook && (rows > 1 || cols > 1))) {
      const area = into.getRange3(top, left, top + rows - 1, left + cols - 1);
      if (hasLook) area.merge();
      if (link) area.setHyperlink(Object.assign(new Hyperlink(), { Hyperlink: link }), hasLook);
    }
    if (index % cellsAStep === cellsAStep - 1) yield;
  }
}
