import { CellValueType } from '../../../common/numbers/constants.ts';
import { oNumFormatCache } from '../../../common/numbers/formatCache.ts';
import { Range } from '../../base/Range.ts';
import type { Cell } from '../../sheet/cells/Cell.ts';
import { findPlace, type LinkPlace } from '../../sheet/links/linkPlace.ts';
import type { Worksheet } from '../../sheet/Worksheet.ts';
import type { CellXfs } from '../../styles/CellXfs.ts';
import type { Workbook } from '../../workbook/Workbook.ts';
import { CT_Error } from '../itemRecords.ts';
import type { CacheSource } from './CT_PivotCacheDefinition.ts';
import { CacheDate, type CacheValue, dayInCache } from './cacheValues.ts';

/** Cells that a pivot table can be made from: names of columns, and rows with values. */
export interface SourceCells {
  readonly sheet: Worksheet;
  /** With the row of names. */
  readonly range: Range;
}

/** Where the source of a cache is now; null where it isn't in the workbook any more. */
export function findSource(
  workbook: Workbook,
  { type, sheet, ref, name, isElsewhere }: CacheSource,
): SourceCells | null {
  const text = name ?? ref;
  const { aWorksheets, dependencyFormulas } = workbook;
  // A sheet may have a name of its own that is called as one of the workbook.
  const isOwn = (one: Worksheet): boolean => name !== null && dependencyFormulas.namesOf(one).has(name.toLowerCase());
  const sheets =
    sheet === null ? [aWorksheets.find((one) => !isOwn(one)), aWorksheets[0]] : [workbook.getWorksheetByName(sheet)];
  if (type !== 'worksheet' || isElsewhere || !text) return null;
  const place = sheets.reduce<LinkPlace | null>((found, ws) => found ?? (ws ? findPlace(ws, text) : null), null);
  return place && sourceOf(place.sheet, place.range);
}

/** The part of some cells that a table's rows fill: its totals are no data. Rows below the last used one aren't any, either. */
export function sourceOf(sheet: Worksheet, range: Range): SourceCells | null {
  const { r1, c1, c2 } = range;
  const table = sheet.TableParts.find(({ Ref }) => Ref?.isEqual(range));
  const last = table?.getRangeWithoutHeaderFooter()?.r2 ?? range.r2;
  const r2 = Math.min(last, sheet.getRowsCount() - 1);
  return r2 > r1 ? { sheet, range: new Range(c1, r1, c2, r2) } : null;
}

type NumberKind = 'number' | 'date' | 'raceTime';

class CellReader {
  private readonly kinds = new Map<CellXfs | null, NumberKind>();

  /** Files write dates and times without parts of a second, which races are won by: such times are numbers. */
  private kindOf(cell: Cell): NumberKind {
    let kind = this.kinds.get(cell.xfs);
    if (kind === undefined) {
      const format = oNumFormatCache.get(cell.getNumFormatStr());
      const isRaceTime = format.hasPartsOfSeconds() && !format.isDateFormat();
      kind = isRaceTime ? 'raceTime' : format.isDateTimeFormat() ? 'date' : 'number';
      this.kinds.set(cell.xfs, kind);
    }
    return kind;
  }

  /** Whether a cell has a format that the labels of its field take over. */
  isTimed(cell: Cell): boolean {
    return cell.number !== null && cell.number >= 0 && this.kindOf(cell) !== 'number';
  }

  read(cell: Cell): CacheValue {
    cell._checkDirty();
    const { type, number } = cell;
    if (type === CellValueType.Error) return new CT_Error(cell.getValueWithoutFormat());
    if (number === null) return cell.isNullText() ? null : cell.getValueWithoutFormat();
    if (type === CellValueType.Bool) return number === 1;
    return number >= 0 && this.kindOf(cell) === 'date' ? new CacheDate(dayInCache(number)) : number;
  }
}

/** The names of the columns. An empty one, which no pivot table takes, is null. */
export function readHeaders({ sheet, range }: SourceCells): (string | null)[] {
  sheet.workbook.dependencyFormulas.finishCalculation();
  return Array.from({ length: range.getWidth() }, (_, at) => {
    // Formats of amounts put spaces around a text, which is the name of its column without them.
    const text = sheet
      .getCell3(range.r1, range.c1 + at)
      .ofFirstCell((cell) => (cell.type === CellValueType.String ? cell.getValueWithoutFormat() : cell.getValue()));
    return text?.trim() ? text : null;
  });
}

/** Tells the format of the first date or time in a column, as the number by which a cache can name it. */
export function dateFormatsOf({ sheet, range: { r1, c1, r2 } }: SourceCells): (place: number) => number | null {
  const reader = new CellReader();
  const formatOf = (cell: Cell): number | undefined =>
    reader.isTimed(cell)
      ? (cell.xfs?.num?.id ?? sheet.workbook.fileStyles.numberOf(cell.getNumFormatStr()))
      : undefined;
  return (place) => sheet.getRange3(r1 + 1, c1 + place, r2, c1 + place)._foreachNoEmpty(formatOf) ?? null;
}

/** The values of each column. */
export function readColumns({ sheet, range }: SourceCells): CacheValue[][] {
  sheet.workbook.dependencyFormulas.finishCalculation();
  const { r1, c1, r2, c2 } = range;
  const columns: CacheValue[][] = Array.from({ length: c2 - c1 + 1 }, () => new Array(r2 - r1).fill(null));
  const reader = new CellReader();
  sheet.getRange3(r1 + 1, c1, r2, c2)._foreachNoEmpty((cell, row, col) => {
    columns[col - c1]![row - r1 - 1] = reader.read(cell);
  });
  return columns;
}
