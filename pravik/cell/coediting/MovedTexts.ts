import * as items from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { CellBase } from '../base/CellBase.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import {
  UndoRedoData_CellSimpleData,
  type UndoRedoData_FromTo,
  UndoRedoData_SheetRemove,
  UndoRedoData_ShiftCells,
} from '../history/UndoRedoData.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { type BlockForm, type Change, isOfValue, type MoveForm, partOfCell } from './changes.ts';
import {
  backOf,
  isBlockMove,
  isOfWholeLines,
  movedBy,
  type Place,
  placeAfter,
  placeBefore,
  placeBehind,
} from './placeAfter.ts';

const offsetBetween = (from: Range, to: Range): CellBase => new CellBase(to.r1 - from.r1, to.c1 - from.c1);
const moved = (range: Range, by: CellBase): Range => {
  const next = range.clone();
  next.setOffset(by);
  return next;
};

/** The cells whose texts a change replaces or hides. */
function takenBy(change: Change): Place | null {
  const { nActionType, nSheetId, oData } = change;
  const sheetId = nSheetId ?? '';
  if (oData instanceof UndoRedoData_CellSimpleData) {
    if (nActionType === items.historyitem_Worksheet_MakeCell || partOfCell(change) === 'format') return null;
    const { nRow, nCol } = oData;
    return { sheetId, range: new Range(nCol, nRow, nCol, nRow) };
  }
  if (oData instanceof UndoRedoData_ShiftCells) return oData.isInsert ? null : { sheetId, range: oData.bbox };
  if (oData instanceof UndoRedoData_SheetRemove)
    return { sheetId: oData.sheetId, range: new Range(0, 0, gc_nMaxCol0, gc_nMaxRow0) };
  if (nActionType === items.historyitem_Worksheet_ChangeMerge) {
    const range = (oData as UndoRedoData_FromTo<Range | null>).to;
    return range && { sheetId, range };
  }
  if (nActionType !== items.historyitem_Worksheet_MoveCells) return null;
  if ('bbox' in oData!) return { sheetId, range: (oData as BlockForm).bbox };
  const { from, offset, target } = oData as MoveForm;
  return { sheetId: target, range: moved(from, offset) };
}

/** The cells that a change takes along, and those that it takes away. */
function regionsOf(change: Change): Place[] {
  const { nSheetId, oData } = change;
  const on = (range: Range): Place => ({ sheetId: nSheetId ?? '', range });
  if (isBlockMove(change)) return [on((oData as MoveForm).from)];
  if (!(oData instanceof UndoRedoData_ShiftCells)) return [];
  return oData.isInsert ? [on(movedBy(oData))] : [on(movedBy(oData)), on(oData.bbox)];
}
/** The cells that a change puts elsewhere than others of their lines. */
function regionOf(change: Change): Place | null {
  const { oData } = change;
  return oData instanceof UndoRedoData_ShiftCells && isOfWholeLines(oData) ? null : (regionsOf(change)[0] ?? null);
}
const copyOf = (text: Range, { offset, target }: MoveForm): Place => ({ sheetId: target, range: moved(text, offset) });

/** The texts in a range, as few rectangles. */
function textsIn(ws: Worksheet, { r1, c1, r2, c2 }: Range): Range[] {
  const texts: Range[] = [];
  ws.getRange3(r1, c1, r2, c2)._foreachNoEmpty((cell) => {
    if (!cell.isFormula() && cell.isNullTextString()) return;
    const { nRow, nCol } = cell;
    const last = texts.at(-1);
    if (last?.r1 === nRow && last.c2 === nCol - 1) last.c2 = nCol;
    else texts.push(new Range(nCol, nRow, nCol, nRow));
  });
  const above = new Map<string, Range>();
  return texts.filter((text) => {
    const key = `${text.c1} ${text.c2}`;
    const known = above.get(key);
    const isBelow = known?.r2 === text.r1 - 1;
    if (isBelow) known.r2 = text.r2;
    else above.set(key, text);
    return !isBelow;
  });
}

/** Texts that somebody has moved or copied, which others don't know of yet. */
interface MovedText {
  readonly now: Place;
  /** Where these others have them; null for copies. */
  readonly own: Place | null;
}

/** What of a text lies in some cells, and the rest of it. */
function partsOf(text: MovedText, side: 'own' | 'now', { sheetId, range }: Place): MovedText[] {
  const place = text[side];
  const within = place?.sheetId === sheetId ? place.range.intersectionSimple(range) : null;
  if (!place || !within || within.isEqual(place.range)) return [text];
  return [within, ...range.difference(place.range)].map((part) => {
    const partOf = (whole: Place): Place => ({ ...whole, range: moved(part, offsetBetween(place.range, whole.range)) });
    return { own: text.own && partOf(text.own), now: partOf(text.now) };
  });
}

/** Finds out who covers what somebody else has just moved. */
export class MovedTexts {
  private texts: readonly MovedText[] = [];
  /** The same as if the last own change weren't made. */
  private without: readonly MovedText[] = [];

  private hasParted = false;

  constructor(private readonly workbook: Workbook) {}

  copy(): MovedTexts {
    return Object.assign(new MovedTexts(this.workbook), this);
  }

  /** Somebody else makes a change, or has made it, behind some others of his. */
  note(change: Change, passed: readonly { readonly change: Change }[], isMade: boolean): void {
    this.follow([], [change]);
    const back = backOf(change);
    const region = regionOf(isMade ? back : change);
    const ws = region && this.workbook.getWorksheetById(region.sheetId);
    if (!ws) return;
    this.hasParted = true;
    const before = passed.map((one) => one.change);
    const isCopy = isBlockMove(change) && (change.oData as MoveForm).isCopy;
    const texts = textsIn(ws, region.range).flatMap((range): MovedText[] => {
      const here = { sheetId: region.sheetId, range };
      if (isCopy) return [{ own: null, now: isMade ? here : copyOf(range, change.oData as MoveForm) }];
      const there = placeAfter(here, isMade ? back : change);
      if (!there) return [];
      const [from, now] = isMade ? [there, here] : [here, there];
      return [{ own: placeBefore(from, before), now }];
    });
    this.texts = [...this.texts, ...texts];
  }

  /** An own change isn't made: what it had moved is where it was. */
  noteLeft(change: Change, passed: readonly { readonly change: Change }[]): void {
    const region = regionOf(change);
    const all = passed.map((one) => one.change);
    const now = placeBehind(region, all);
    const ws = now && this.workbook.getWorksheetById(now.sheetId);
    if (!region || !ws) return;
    this.hasParted = true;
    const offset = offsetBetween(now.range, region.range);
    const texts = textsIn(ws, now.range).map((range): MovedText => {
      const before = { sheetId: region.sheetId, range: moved(range, offset) };
      return { own: placeAfter(before, change), now: { sheetId: now.sheetId, range } };
    });
    this.texts = [...this.texts, ...texts];
  }

  /** Whether an own change, as it is made now, covers texts that it wasn't meant for. */
  isCovered(own: Change, now: readonly Change[]): boolean {
    const taken = this.hasParted ? takenBy(own) : null;
    if (!taken) return false;
    const isCovered = now.some((one) => this.isCoveredBy(taken, takenBy(one)));
    if (isOfValue(own) && now.length === 1) this.addOwn(taken, takenBy(now[0]!)!);
    return isCovered;
  }
  /** Own texts go apart from their lines, too, where others have moved some of these. */
  private addOwn(own: Place, now: Place): void {
    const last = this.texts.at(-1);
    const isBelow = ({ sheetId, range }: Place, next: Place): boolean =>
      sheetId === next.sheetId && range.isOneCol() && range.c1 === next.range.c1 && range.r2 === next.range.r1 - 1;
    const join = (place: Place, next: Place): Place => ({ ...place, range: place.range.union(next.range) });
    this.texts =
      last?.own && isBelow(last.own, own) && isBelow(last.now, now)
        ? this.texts.with(-1, { own: join(last.own, own), now: join(last.now, now) })
        : [...this.texts, { own, now }];
  }
  private isCoveredBy(wanted: Place, taken: Place | null): boolean {
    return this.texts.some(({ own, now }) => {
      const common = taken?.sheetId === now.sheetId ? taken.range.intersectionSimple(now.range) : null;
      if (!common || own?.sheetId !== wanted.sheetId) return common !== null;
      return !wanted.range.containsRange(moved(common, offsetBetween(now.range, own.range)));
    });
  }

  /** An own change is made, in another way than others had seen it. */
  follow(own: readonly Change[], now: readonly Change[]): void {
    if (!this.texts.length) return;
    const pass = (side: 'own' | 'now', change: Change): void => {
      for (const region of regionsOf(change)) this.texts = this.texts.flatMap((text) => partsOf(text, side, region));
      this.texts = this.texts.flatMap((text) => {
        const place = text[side] && placeAfter(text[side], change);
        return place || side === 'own' ? { ...text, [side]: place } : [];
      });
    };
    for (const change of own) pass('own', change);
    this.without = this.texts;
    for (const change of now) pass('now', change);
  }
  leaveOut(): void {
    this.texts = this.without;
  }
}
