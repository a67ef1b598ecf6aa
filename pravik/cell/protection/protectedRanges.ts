import {
  c_oSerProtectedRangeTypes as P,
  c_oSerWorksheetsTypes as SheetItem,
} from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { CMemory } from '../../common/base/memory/CMemory.ts';
import { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { closeItem, items, properties } from '../../common/base/memory/itemFraming.ts';
import { type KeptItems, keptOf } from '../../common/base/records/keptItems.ts';
import { hasPassword, isPassword, type PasswordRecord } from '../../common/protection/passwordHash.ts';
import { DocReadResult } from '../../word/binary/DocReadResult.ts';
import { DocSaveParams } from '../../word/binary/DocSaveParams.ts';
import { byte, ItemList, long, text } from '../../word/binary/ItemList.ts';
import { gc_nMaxCol, gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import { sqRef } from '../binary/sqRef.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';

/** Cells of a protected sheet that people may change, some of them with a password. */
export class CProtectedRange implements PasswordRecord {
  name: string | null = null;
  sqref: Range[] = [];
  algorithmName: number | null = null;
  hashValue: string | null = null;
  saltValue: string | null = null;
  spinCount: number | null = null;
  password: string | null = null;
  securityDescriptor: string | null = null;
}

const rangeItems = new ItemList<CProtectedRange>(properties, [
  byte(P.AlgorithmName, 'algorithmName'),
  long(P.SpinCount, 'spinCount'),
  text(P.HashValue, 'hashValue'),
  text(P.SaltValue, 'saltValue'),
  text(P.Password, 'password'),
  text(P.Name, 'name'),
  sqRef(P.SqRef, 'sqref'),
  text(P.SecurityDescriptor, 'securityDescriptor'),
]);

/** Sheets keep the record as files have it: it follows cells by itself. */
const known = new WeakMap<KeptItems, readonly CProtectedRange[]>();
/** Ranges whose password somebody has typed since the workbook was opened, by what is kept of it. */
const opened = new WeakMap<Worksheet, Set<string>>();
const keyOf = ({ name, hashValue, password }: CProtectedRange): string => `${name} ${hashValue ?? password}`;

export function protectedRangesOf(ws: Worksheet): readonly CProtectedRange[] {
  const kept = keptOf(ws);
  const list = known.get(kept);
  if (list) return list;
  const read: CProtectedRange[] = [];
  const record = kept.find(({ item }) => item === SheetItem.ProtectedRanges);
  if (record) {
    const stream = new FT_Stream2(record.bytes);
    const input = { stream, result: new DocReadResult() };
    items.read(stream, record.bytes.length, (item, length) => {
      if (item === SheetItem.ProtectedRange) read.push(rangeItems.read(input, length, new CProtectedRange()));
    });
  }
  known.set(kept, read);
  return read;
}

/** What a sheet keeps with other such ranges. */
export function withProtectedRanges(kept: KeptItems, list: readonly CProtectedRange[]): KeptItems {
  const others = kept.filter(({ item }) => item !== SheetItem.ProtectedRanges);
  if (list.length === 0) return others;
  const memory = new CMemory(true);
  memory.Init(256);
  for (const range of list) {
    const place = items.open(memory, SheetItem.ProtectedRange);
    rangeItems.write({ memory, params: new DocSaveParams() }, range);
    closeItem(memory, place);
  }
  return [...others, { item: SheetItem.ProtectedRanges, bytes: memory.GetDataUint8().slice() }];
}

const isOpen = (ws: Worksheet, range: CProtectedRange): boolean =>
  !hasPassword(range) || (opened.get(ws)?.has(keyOf(range)) ?? false);

const rangesAt = (ws: Worksheet, row: number, col: number): CProtectedRange[] =>
  protectedRangesOf(ws).filter(({ sqref }) => sqref.some((range) => range.contains(col, row)));

/** Whether people may change a cell of a protected sheet: by its format, or as one of such a range. */
export const isCellOpen = (ws: Worksheet, row: number, col: number, xfs = ws.getCellFormat(row, col)): boolean =>
  xfs?.getLocked() === false || rangesAt(ws, row, col).some((range) => isOpen(ws, range));

/** Where the next cell is that people may fill in, line by line and around; null where there is none. */
export function nextOpenCell(ws: Worksheet, from: Range, isBack: boolean): Range | null {
  /** Among rows, the first one behind a column of the first row; or the last one before a column of the last row. */
  const find = (r1: number, r2: number, column: number): Range | null => {
    let found: Range | null = null;
    ws.getRange3(r1, 0, r2, gc_nMaxCol0)._foreachNoEmpty((cell, row, col) => {
      if (isBack ? row === r2 && col >= column : row === r1 && col <= column) return undefined;
      if (ws.getRowHidden(row) || ws.getColHidden(col) || !isCellOpen(ws, row, col, cell.xfs)) return undefined;
      const merged = ws.mergeManager.getByCell(row, col)?.bbox;
      if (merged && (merged.r1 !== row || merged.c1 !== col)) return undefined;
      found = merged ?? new Range(col, row, col, row);
      return isBack ? undefined : true;
    });
    return found;
  };
  return isBack
    ? (find(0, from.r1, from.c1) ?? find(from.r1, gc_nMaxRow0, gc_nMaxCol))
    : (find(from.r1, gc_nMaxRow0, from.c1) ?? find(0, from.r1, -1));
}

/** Whether a password would open a cell. */
export const canOpenCell = (ws: Worksheet, row: number, col: number): boolean => rangesAt(ws, row, col).length > 0;

/** Opens the ranges with a cell that have this password. */
export async function openRanges(ws: Worksheet, row: number, col: number, typed: string): Promise<boolean> {
  for (const range of rangesAt(ws, row, col)) {
    if (!(await isPassword(range, typed))) continue;
    const keys = opened.get(ws) ?? new Set<string>();
    opened.set(ws, keys.add(keyOf(range)));
    return true;
  }
  return false;
}
