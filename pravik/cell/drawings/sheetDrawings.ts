import { c_oSerWorksheetsTypes as SheetItem } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { historyitem_Worksheet_ChangeBelongings } from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { CollaborativeEditing } from '../../common/base/globals.ts';
import { type KeptItem, type KeptItems, keptOf } from '../../common/base/records/keptItems.ts';
import { lastOf, numberAdded, numbersOf } from '../../common/shapes/binary/drawingNumbers.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { numbersIn } from '../belongings/drawnNumbers.ts';
import { type Belongings, changeBelongings } from '../belongings/followers.ts';
import { noteOrigin, originOf } from '../belongings/listOrigins.ts';
import { followList, listed, readAnchor, recordIn } from '../binary/drawingItems.ts';
import type { SpreadsheetHistoryItem } from '../history/SpreadsheetHistory.ts';
import type { UndoRedoData_FromTo } from '../history/UndoRedoData.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { DrawingBase } from './DrawingBase.ts';
import { followFormulas, isFollowing } from './followedLists.ts';

// A sheet keeps its drawings in bytes, one record for each. Everything that happens to cells changes these records, and undo
// brings the old ones back; so does every change of a drawing. A record that was there before stands for the same drawing as
// then: what its own history takes back or does again fits it.

interface Known {
  readonly kept: KeptItems;
  readonly drawings: readonly DrawingBase[];
}
const shown = new WeakMap<Worksheet, Known>();
const byRecord = new WeakMap<Worksheet, WeakMap<Uint8Array, DrawingBase>>();

function recordsOf(ws: Worksheet): WeakMap<Uint8Array, DrawingBase> {
  const known = byRecord.get(ws);
  if (known) return known;
  const records = new WeakMap<Uint8Array, DrawingBase>();
  byRecord.set(ws, records);
  return records;
}

const isDrawing = ({ item }: KeptItem): boolean => item === SheetItem.Drawings;

function isSameObject(one: DrawingBase, record: Uint8Array): boolean {
  const [own, other] = [one.record && readAnchor(one.record).object, readAnchor(record).object];
  if (!own || own.length !== other?.length) return false;
  for (let at = 0; at < own.length; at++) if (own[at] !== other[at]) return false;
  return true;
}

/** The drawings of a sheet, the lowest first. */
export function drawingsOf(ws: Worksheet): readonly DrawingBase[] {
  const kept = keptOf(ws);
  const before = shown.get(ws);
  if (before?.kept === kept) return before.drawings;
  const own = kept.filter(isDrawing);
  const records = recordsOf(ws);
  const found = own.map(({ bytes }) => records.get(bytes) ?? null);
  const drawings = own.map(({ bytes }, place) => {
    const known = found[place];
    if (known) return known;
    const record = recordIn(bytes);
    // What its own history has put back into a group is no drawing of the sheet, though others have taken it out of there, too.
    const isFree = (one: DrawingBase): boolean => !found.includes(one) && !one.graphicObject?.group;
    // Its cells have moved: it is the same drawing at another place.
    const isMoved = (one: DrawingBase | undefined): one is DrawingBase =>
      one !== undefined && isFree(one) && isSameObject(one, record);
    const others = before?.drawings ?? [];
    const isSame = (one: DrawingBase): boolean => isMoved(one) || (isFree(one) && isFollowing(one, bytes));
    const drawing = isMoved(others[place]) ? others[place] : (others.find(isSame) ?? new DrawingBase(ws));
    found[place] = drawing;
    records.set(bytes, drawing);
    return drawing;
  });
  for (const [place, drawing] of drawings.entries()) {
    const isBack = drawing.hold();
    const bytes = own[place]!.bytes;
    if (drawing.list === bytes && !isBack) continue;
    followList(drawing.list, bytes);
    followFormulas(drawing, bytes);
    if (drawing.list) noteOrigin(bytes, drawing.list, false);
    drawing.list = bytes;
    drawing.load(recordIn(bytes));
  }
  shown.set(ws, { kept, drawings });
  return drawings;
}

/** The drawings that a sheet kept otherwise, or keeps no longer. */
function changedOf(ws: Worksheet, from: KeptItems, to: KeptItems): DrawingBase[] {
  if (from === to) return [];
  const after = new Set(to.map(({ bytes }) => bytes));
  const records = recordsOf(ws);
  return from.flatMap((one) => (isDrawing(one) && !after.has(one.bytes) && records.get(one.bytes)) || []);
}
/** Their numbers in the file. */
export const numbersOfChanged = (ws: Worksheet, from: KeptItems, to: KeptItems): number[] =>
  changedOf(ws, from, to).flatMap(({ graphicObject }) => graphicObject?.getFormatId() ?? []);
/**
 * Whether what was changed of their objects doesn't fit any more: some have been read anew since, or the cells have moved that the
 * changed charts name.
 */
export function areOutdated(ws: Worksheet, from: KeptItems, to: KeptItems): boolean {
  const records = recordsOf(ws);
  const before = new Set(from.map(({ bytes }) => bytes));
  const isMovedChart = ({ bytes }: KeptItem): boolean => {
    const origin = before.has(bytes) ? null : originOf(bytes);
    return origin?.isFollowing === true && Boolean(records.get(origin.list)?.chart);
  };
  return (
    changedOf(ws, from, to).some((drawing) => !drawingsOf(ws).includes(drawing)) ||
    to.some((one) => isDrawing(one) && isMovedChart(one))
  );
}

/** The numbers of the drawings that some steps have left otherwise. */
export function numbersOfItems(items: readonly SpreadsheetHistoryItem[]): Set<number> {
  const changed = items.flatMap(({ Type, Data, IsReversed }) => {
    if (Type !== historyitem_Worksheet_ChangeBelongings) return [];
    const { from, to } = Data as UndoRedoData_FromTo<Belongings>;
    const [before, after] = (IsReversed ? [to, from] : [from, to]).map(({ kept }) => kept?.filter(isDrawing) ?? []);
    const known = new Set(before!.map(({ bytes }) => bytes));
    return after!.filter(({ bytes }) => !known.has(bytes));
  });
  return numbersIn(changed);
}

/** Those that were there stay as they are, whatever their numbers: others may change or remove them at this moment. */
function numberNew(drawings: readonly DrawingBase[]): void {
  const objectsOf = (isNew: boolean): CGraphicObjectBase[] =>
    drawings.flatMap(({ list, graphicObject }) => (graphicObject && !list === isNew ? graphicObject : []));
  const known = objectsOf(false);
  let last = lastOf(numbersOf(known));
  for (const object of objectsOf(true)) {
    numberAdded(object, known, () => CollaborativeEditing?.nextDrawingNumber?.() ?? ++last);
    known.push(object);
  }
}

/**
 * Puts drawings on a sheet in place of those that it has, as a part of the step that is under way. Of those that have changed,
 * some have so in their anchor alone (false).
 */
export function setDrawings(
  ws: Worksheet,
  drawings: readonly DrawingBase[],
  changed: ReadonlyMap<DrawingBase, boolean> = new Map(),
): void {
  const records = recordsOf(ws);
  numberNew(drawings);
  const own = drawings.map((drawing): KeptItem => {
    if (drawing.list && !changed.has(drawing)) return { item: SheetItem.Drawings, bytes: drawing.list };
    drawing.record = drawing.written(changed.get(drawing) ?? true);
    const list = listed(drawing.record);
    if (drawing.list) noteOrigin(list, drawing.list, false);
    drawing.list = list;
    records.set(list, drawing);
    return { item: SheetItem.Drawings, bytes: list };
  });
  const kept = [...keptOf(ws).filter((one) => !isDrawing(one)), ...own];
  changeBelongings(ws, () => {
    ws.kept = kept;
  });
  shown.set(ws, { kept, drawings });
}
