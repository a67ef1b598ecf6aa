import { encodeBase64 } from '../../common/base/codecs/Base64.ts';
import { SpreadsheetTable } from '../../common/base/codes/binary/spreadsheetBinary.ts';
import { c_oSerUserProtectedRangeType as Access } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { bDate1904, setDate1904 } from '../../common/base/globals.ts';
import { keptOf } from '../../common/base/records/keptItems.ts';
import { finish, type Steps } from '../../common/base/steps.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import { CellBase } from '../base/CellBase.ts';
import { countUpTo } from '../base/countUpTo.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { c_oKweSelectionType, Range } from '../base/Range.ts';
import { MovedCells, type PlaceChange } from '../belongings/cellChange.ts';
import { isRule, joinRules } from '../belongings/keptPlaces.ts';
import { carryRuleFormats } from '../belongings/ruleFormats.ts';
import { BinaryFileReader } from '../binary/BinaryFileReader.ts';
import { BinaryFileWriter } from '../binary/BinaryFileWriter.ts';
import { changeReferences } from '../calculation/rewriteFormula.ts';
import { commentsOf, removeComments } from '../comments/CellComment.ts';
import { linksIn } from '../external/linkTexts.ts';
import { withoutHistory } from '../history/withoutHistory.ts';
import { copiedValue } from '../metadata/copiedValue.ts';
import { copiedPivots, type PastePivots } from '../pivots/following/copiedPivots.ts';
import { keepGroups, levelsOf } from '../sheet/lines/outline.ts';
import { Row } from '../sheet/lines/Row.ts';
import { c_oRangeType, rangeTypeOf } from '../sheet/ranges/rangeType.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { CCellStyles } from '../styles/CCellStyles.ts';
import type { CellXfs } from '../styles/CellXfs.ts';
import { g_oColorManager } from '../styles/colors.ts';
import { g_oDefaultFormat } from '../styles/defaultFormat.ts';
import { g_StyleCache } from '../styles/StyleCache.ts';
import { tablesBeside } from '../tables/columnReferences.ts';
import { partsShown } from '../tables/filterRows.ts';
import { Workbook } from '../workbook/Workbook.ts';
import { writeWithPictures } from './blockPictures.ts';
import { countDaysFrom } from './countDaysFrom.ts';

/** The name under which the place of the cells travels. */
const placeName = '_copied';

interface HiddenLines {
  readonly rows: ReadonlySet<number>;
  readonly cols: ReadonlySet<number>;
}

/** Cells that were copied, with all that belongs to them: a small workbook of their own. */
export class CopiedBlock {
  constructor(
    readonly sheet: Worksheet,
    readonly range: Range,
    /**
     * Whole columns take along their widths and what they look like, whole rows their heights; both stay hidden and in groups.
     * They replace all that was there.
     */
    readonly isWholeColumns: boolean,
    readonly isWholeRows: boolean,
    /** Puts the pivot tables of the cells beside copies of these; null where there are none, or for another workbook. */
    readonly pastePivots: PastePivots | null = null,
    /** How the cells look where they come from, with what tables and rules add; null for those of another editor. */
    readonly lookAt: ((row: number, col: number) => CellXfs | null) | null = null,
    /** The lines that somebody has hidden. Other sheets get them, too; in a text or a mail, all could read them. */
    readonly hidden: HiddenLines = { rows: new Set(), cols: new Set() },
  ) {}

  /** Some of the rows, or of the columns. A pivot table comes whole or not at all. */
  part(first: number, count: number, isByColumn: boolean): CopiedBlock {
    const range = this.range.clone();
    if (isByColumn) [range.c1, range.c2] = [range.c1 + first, range.c1 + first + count - 1];
    else [range.r1, range.r2] = [range.r1 + first, range.r1 + first + count - 1];
    return new CopiedBlock(this.sheet, range, this.isWholeColumns && isByColumn, this.isWholeRows, null, this.lookAt);
  }

  /** Whether some of the cells are hidden, or commented on. */
  get hasUnseen(): boolean {
    return this.hidden.rows.size + this.hidden.cols.size + commentsOf(this.sheet).length > 0;
  }

  /** Whether more than cells comes along. */
  get hasBelongings(): boolean {
    const { mergeManager, hyperlinkManager, kept, TableParts, cellMetadata } = this.sheet;
    const hasMore = (kept?.length ?? 0) + TableParts.length + mergeManager.getCount() + hyperlinkManager.getCount() > 0;
    return hasMore || cellMetadata !== null || this.pastePivots !== null;
  }

  /** Whether tables come along: no two have the same name. */
  get hasTables(): boolean {
    return this.sheet.TableParts.length > 0 || this.pastePivots !== null;
  }

  /** As text, which any editor of workbooks reads. */
  write(): string {
    return finish(this.writing());
  }

  /** The same by and by. */
  *writing(): Steps<string> {
    const { sheet } = this;
    const writing = new BinaryFileWriter(sheet.workbook).steps();
    // Pictures are in what the first step writes.
    let step = writeWithPictures(sheet, () => writing.next());
    for (; !step.done; step = writing.next()) yield;
    const bytes = step.value;
    let text = '';
    for (let start = 0; start < bytes.length; start += bytesAStep) {
      text += encodeBase64(bytes, start, Math.min(bytesAStep, bytes.length - start), false);
      yield;
    }
    return text;
  }
}

/** Cells with the rest of their columns or rows, where these are meant as a whole. */
export const linesOf = ({ c1, r1, c2, r2 }: Range, isWholeColumns: boolean, isWholeRows: boolean): Range =>
  new Range(
    isWholeRows ? 0 : c1,
    isWholeColumns ? 0 : r1,
    isWholeRows ? gc_nMaxCol0 : c2,
    isWholeColumns ? gc_nMaxRow0 : r2,
  );

/** A multiple of three: these are four letters. */
const bytesAStep = 3 << 18;
const lettersAStep = 4 << 18;

/** Rows or columns that follow each other, and where the first one comes to. */
interface Run extends Lines {
  to: number;
}
interface Lines {
  readonly start: number;
  stop: number;
}

/** Rows or columns in their order, each once, without gaps up to the last one: what rules name before them stays on the sheet. */
function closeUp(lines: readonly Lines[]): Run[] {
  const runs: Run[] = [];
  for (const { start, stop } of lines.toSorted((a, b) => a.start - b.start)) {
    const run = runs.at(-1);
    if (run && start <= run.stop + 1) run.stop = Math.max(run.stop, stop);
    else runs.push({ start, stop, to: start });
  }
  let end = (runs.at(-1)?.stop ?? 0) + 1;
  for (const run of runs.toReversed()) {
    end -= run.stop - run.start + 1;
    run.to = end;
  }
  return runs;
}

/** The place where a line comes to, or from. */
function placeIn(runs: readonly Run[], line: number, isBack = false): number {
  const [from, to] = isBack ? (['to', 'start'] as const) : (['start', 'to'] as const);
  const run = runs[countUpTo(line, runs.length, (at) => runs[at]![from]) - 1];
  const isIn = run && line - run[from] <= run.stop - run.start;
  return isIn ? line - run[from] + run[to] : line;
}

/** Where cells are when some rows and columns follow each other without gaps. */
function closedUp(rows: readonly Run[], cols: readonly Run[]): PlaceChange {
  const linesOf = (runs: readonly Run[], first: number, last: number): [number, number] | null => {
    const parts = runs.flatMap(({ start, stop, to }) => {
      const [from, end] = [Math.max(start, first), Math.min(stop, last)];
      return from <= end ? [to + from - start, to + end - start] : [];
    });
    return parts.length > 0 ? [parts[0]!, parts.at(-1)!] : null;
  };
  const placesOf = ({ r1, c1, r2, c2 }: Range): Range[] => {
    const [down, across] = [linesOf(rows, r1, r2), linesOf(cols, c1, c2)];
    return down && across ? [new Range(across[0], down[0], across[1], down[1])] : [];
  };
  const move = (range: Range): boolean => {
    const [place] = placesOf(range);
    if (place) range.assign2(place);
    return place !== undefined;
  };
  return { move, placesOf, partsLeft: placesOf };
}

/** Whether a formula counts from its own cell to others that don't come along in the same way: it would name wrong ones. */
function isTorn(formula: string, sheet: string, part: Range, hasRowGaps: boolean, hasColGaps: boolean): boolean {
  let isTorn = hasRowGaps && tablesBeside(formula).length > 0;
  changeReferences(formula, sheet, sheet, (range) => {
    const { r1, c1, r2, c2 } = range;
    const type = range.getType();
    const areRowsFixed = (range.isAbsR1() && range.isAbsR2()) || type === c_oKweSelectionType.RangeCol;
    const areColsFixed = (range.isAbsC1() && range.isAbsC2()) || type === c_oKweSelectionType.RangeRow;
    isTorn ||= hasRowGaps && !areRowsFixed && !(part.containsRow(r1) && part.containsRow(r2));
    isTorn ||= hasColGaps && !areColsFixed && !(part.containsCol(c1) && part.containsCol(c2));
    return undefined;
  });
  return isTorn;
}

/**
 * The cells of a part whose formulas stay behind: they would count something else without what is left out beside it, or nobody
 * may see them.
 */
export function formulasStaying(sheet: Worksheet, part: Range, hasRowGaps: boolean, hasColGaps: boolean): CellBase[] {
  const cells: CellBase[] = [];
  const name = sheet.getName();
  const hasGaps = hasRowGaps || hasColGaps;
  if (!hasGaps && !sheet.getSheetProtection()) return cells;
  sheet.forFormulasIn(part, (formula, cell) => {
    const ref = hasGaps && formula.getArrayFormulaRef();
    const isHalf = ref && !part.containsRange(ref);
    if (cell.isFormulaHidden() || isHalf || (hasGaps && isTorn(cell.getFormula(), name, part, hasRowGaps, hasColGaps)))
      cells.push(new CellBase(cell.nRow, cell.nCol));
  });
  return cells;
}

/** The parts of ranges that are seen. Who copies hidden rows or columns alone wants just these. */
export function partsSeen(sheet: Worksheet, ranges: readonly Range[]): Range[] {
  const seen = (first: number, last: number, isHidden: (line: number) => boolean): Lines[] => {
    const runs: Lines[] = [];
    for (let line = first; line <= last; line++) {
      if (isHidden(line)) continue;
      const run = runs.at(-1);
      if (run?.stop === line - 1) run.stop = line;
      else runs.push({ start: line, stop: line });
    }
    return runs.length > 0 ? runs : [{ start: first, stop: last }];
  };
  return ranges.flatMap(({ r1, c1, r2, c2 }) => {
    const cols = seen(c1, c2, (col) => sheet.getColHidden(col));
    return seen(r1, r2, (row) => sheet.getRowHidden(row)).flatMap((rows) =>
      cols.map(({ start, stop }) => new Range(start, rows.start, stop, rows.stop)),
    );
  });
}

/** The cells that are seen, without what somebody has said of them. */
export function copySeen(sheet: Worksheet, ranges: readonly Range[], isColumns: boolean, isRows: boolean): CopiedBlock {
  const block = copyBlock(sheet, partsSeen(sheet, ranges), isColumns, isRows);
  ExecuteNoHistory(() => removeComments(block.sheet, block.range), null, []);
  return block;
}

/** What a row says of all its cells. */
export function lookOfRow(sheet: Worksheet, index: number): CellXfs | null {
  const row = new Row(sheet);
  return row.loadContent(index) ? row.xfs : null;
}

function hiddenCells(sheet: Worksheet, { r1, c1, r2, c2 }: Range): { nRow: number; nCol: number }[] {
  const cells: { nRow: number; nCol: number }[] = [];
  if (sheet.isUserProtectedRangesIntersection(new Range(c1, r1, c2, r2), null, false, Access.view))
    sheet.getRange3(r1, c1, r2, c2)._foreachNoEmpty((_cell, nRow, nCol) => {
      if (!sheet.isUserProtectedRangesCanView(nRow, nCol)) cells.push({ nRow, nCol });
    });
  return cells;
}

/**
 * Copies cells; rows that a filter hides stay out, and formulas that count with them come as their values. Several ranges have
 * the same rows or the same columns, and come side by side.
 */
export const copyBlock = (...what: Parameters<typeof copySteps>): CopiedBlock => finish(copySteps(...what));

/** The same by and by. The cells must stay as they are until the end. */
export const copySteps = (...what: Parameters<typeof copyCells>): Steps<CopiedBlock> =>
  withoutHistory(copyCells(...what));

function* copyCells(
  sheet: Worksheet,
  cells: Range | readonly Range[],
  isWholeColumns = false,
  isWholeRows = false,
): Steps<CopiedBlock> {
  const workbook = new Workbook();
  workbook.isPassing = true;
  workbook.copiedFrom = sheet.workbook;
  workbook.metadata = sheet.workbook.metadata;
  workbook.dependencyFormulas.lockRecal();
  workbook.workbookPr.Date1904 = sheet.workbook.workbookPr.Date1904;
  workbook.CellStyles.CustomStyles = sheet.workbook.CellStyles.CustomStyles;
  // Widths of columns count in the digits of the workbook's font.
  workbook.maxDigitWidth = sheet.workbook.maxDigitWidth;
  workbook.digitStretch = sheet.workbook.digitStretch;
  const people = sheet.workbook.keptTables.get(SpreadsheetTable.Persons);
  if (people) workbook.keptTables.set(SpreadsheetTable.Persons, people);
  const copy = workbook.createWorksheet(null, sheet.getName());
  copy.setRightToLeft(sheet.getSheetView().kwe_getRightToLeft(), false);
  const draft = workbook.createDraft(copy);
  const ranges = [cells].flat();
  const range = ranges.reduce((all, one) => all.union(one));
  const shown = ranges.flatMap((one) => partsShown(sheet, one));
  // Where a filter hides all of them, just these are meant: the cursor stays in its row.
  const rows = closeUp((shown.length > 0 ? shown : ranges).map(({ r1: start, r2: stop }) => ({ start, stop })));
  const cols = closeUp(ranges.map(({ c1, c2 }) => ({ start: c1, stop: c2 })));
  const isPart = rangeTypeOf(range) === c_oRangeType.Range;
  const hasGaps = rows.length > 1 || cols.length > 1;
  // Rules come once for all cells then.
  const hasOwnRules = hasGaps || isWholeColumns || isWholeRows;
  const others = keptOf(sheet).filter((one) => !isRule(one));
  for (const { start, stop, to: row } of rows) {
    const height = stop - start + 1;
    for (const { start: c1, stop: c2, to: col } of cols) {
      const from = new Range(c1, start, c2, stop);
      const place = new Range(col, row, col + c2 - c1, row + height - 1);
      yield* sheet.writeCells(new MovedCells(sheet, from, new CellBase(row - start, col - c1), copy, true), draft);
      const { kept } = sheet;
      try {
        if (hasOwnRules) sheet.kept = others;
        sheet._moveRange(from, place, true, copy, draft);
      } finally {
        sheet.kept = kept;
      }
      for (const cell of formulasStaying(sheet, from, rows.length > 1, cols.length > 1))
        copy._getCell(cell.row - start + row, cell.col - c1 + col, (one) => {
          one.setValueData(copiedValue(one, workbook));
        });
      // What a person may not see doesn't leave either.
      for (const { nRow, nCol } of hiddenCells(sheet, from)) {
        const [at, beside] = [nRow - start + row, nCol - c1 + col];
        copy.getRange3(at, beside, at, beside).cleanText();
      }
    }
    for (let at = 0; at < height; at++) {
      if (!isWholeRows) break;
      copy.takeRowHeight(sheet, start + at, row + at);
      keepGroups(copy, true, row + at, levelsOf(sheet, true)(start + at));
      const xfs = isPart ? lookOfRow(sheet, start + at) : null;
      if (xfs) copy._getRow(row + at, (record) => record.setStyle(xfs));
    }
    yield;
  }
  if (hasOwnRules) {
    const lines = linesOf(range, isWholeColumns, isWholeRows);
    const change = hasGaps
      ? closedUp(
          isWholeColumns && rows.length === 1 ? [{ start: 0, stop: gc_nMaxRow0, to: 0 }] : rows,
          isWholeRows && cols.length === 1 ? [{ start: 0, stop: gc_nMaxCol0, to: 0 }] : cols,
        )
      : new MovedCells(sheet, lines, new CellBase(0, 0), copy, true).going;
    copy.kept = joinRules(keptOf(copy), carryRuleFormats(keptOf(sheet), sheet.workbook, workbook), change);
  }
  const hidden = { rows: new Set<number>(), cols: new Set<number>() };
  for (const { start, stop, to } of rows)
    for (let from = start; from <= stop; from++) if (sheet.getRowHidden(from)) hidden.rows.add(to + from - start);
  if (isWholeRows) for (const row of hidden.rows) copy.setRowHidden(true, row, row);
  for (const { start, stop, to } of cols) {
    for (let from = start; from <= stop; from++) {
      const col = to + from - start;
      if (sheet.getColHidden(from)) hidden.cols.add(col);
      const width = sheet.getColWidth(from);
      if (width !== null) copy.setColWidth(width, col, col);
      if (isWholeColumns) keepGroups(copy, false, col, levelsOf(sheet, false)(from));
      if (isWholeColumns && hidden.cols.has(col)) copy.setColHidden(true, col, col);
      const xfs = isPart && isWholeColumns ? sheet._getColNoEmptyWithAll(from)?.xfs : null;
      if (xfs) copy._getCol(col).setStyle(xfs);
    }
  }
  // Links go by their places.
  const { externalReferences } = sheet.workbook;
  if (externalReferences.length > 0)
    copy.forEachFormula((_formula, cell) => {
      if (linksIn(cell.getFormula()).length > 0) workbook.externalReferences = externalReferences;
    });
  const place = new Range(cols[0]!.to, rows[0]?.to ?? range.r2, range.c2, rows.at(-1)?.stop ?? range.r2);
  const numbers = [place.r1, place.c1, place.r2, place.c2, Number(isWholeColumns) + 2 * Number(isWholeRows)];
  workbook.information.Core.setProps({ identifier: [placeName, ...numbers].join(' '), title: sheet.workbook.title });
  // Rows that a filter hides would be missing in a report.
  const pivots = place.isEqual(range) ? copiedPivots(sheet, range) : null;
  const lookAt = (at: number, col: number): CellXfs | null =>
    sheet.getCompiledStyle(placeIn(rows, at, true), placeIn(cols, col, true));
  return new CopiedBlock(copy, place, isWholeColumns, isWholeRows, pivots, lookAt, hidden);
}

/** A second workbook must not change how the open one looks, nor how it counts days. */
export function keepingOpenWorkbook<Result>(run: () => Result): Result {
  const { firstXf, firstFont, firstFill, secondFill, firstBorder, normalXf } = g_StyleCache;
  const look = { ...g_oDefaultFormat };
  const is1904 = bDate1904;
  const { theme } = g_oColorManager;
  try {
    return run();
  } finally {
    g_oColorManager.setTheme(theme);
    Object.assign(g_oDefaultFormat, look);
    Object.assign(g_StyleCache, { firstXf, firstFont, firstFill, secondFill, firstBorder, normalXf });
    setDate1904(is1904);
  }
}

function* decode(text: string): Steps<Uint8Array | null> {
  const bytes = new Uint8Array(Math.ceil((text.length * 3) / 4));
  let length = 0;
  for (let start = 0; start < text.length; start += lettersAStep) {
    let part: string;
    try {
      part = atob(text.slice(start, start + lettersAStep));
    } catch {
      return null;
    }
    for (let at = 0; at < part.length; at++) bytes[length++] = part.charCodeAt(at);
    yield;
  }
  return bytes.subarray(0, length);
}

/** Null for what is no such text. The cells get styles of the workbook that they come to. */
export const readBlock = (text: string, styles?: CCellStyles): CopiedBlock | null => finish(readSteps(text, styles));

/** The same by and by. */
export function* readSteps(text: string, styles?: CCellStyles): Steps<CopiedBlock | null> {
  const bytes = yield* decode(text);
  if (!bytes) return null;
  const is1904 = bDate1904;
  const cells: Steps[] = [];
  const workbook = keepingOpenWorkbook(() => {
    const read = new Workbook();
    read.isPassing = true;
    read.isFromElsewhere = true;
    read.stylesThere = styles ?? null;
    // Fonts of the theme are those of the open workbook, as the colours are.
    read.theme = g_oColorManager.theme;
    read.dependencyFormulas.lockRecal();
    return new BinaryFileReader(cells).Read(bytes, read) ? read : null;
  });
  if (!workbook) return null;
  for (const steps of cells) yield* withoutHistory(steps);
  workbook.noteLinkedCells();
  const [name, ...numbers] = (workbook.information.Core.identifier ?? '').split(' ');
  const [r1, c1, r2, c2, flags = 0] = numbers.map(Number);
  const sheet = workbook.getWorksheet(0);
  if (!sheet || name !== placeName || r1 === undefined || c1 === undefined || r2 === undefined || c2 === undefined)
    return null;
  const isPlace = [r1, c1, r2, c2].every(Number.isInteger) && r1 >= 0 && c1 >= 0 && r2 >= r1 && c2 >= c1;
  countDaysFrom(workbook, sheet, is1904);
  return isPlace ? new CopiedBlock(sheet, new Range(c1, r1, c2, r2), (flags & 1) !== 0, (flags & 2) !== 0) : null;
}
