import type { ForeignChanges } from '../../common/history/coediting/SessionPart.ts';
import { CellBase } from '../base/CellBase.ts';
import { UndoRedoData_ShiftCells, UndoRedoData_SortCells } from '../history/UndoRedoData.ts';
import { type Change, changesOf, type MoveForm, withData } from './changes.ts';
import { isMover, isMoverItem, type Place, placeAfter } from './Moves.ts';
import type { SharedStep } from './SharedStep.ts';
import { _DeserializeUndoRedoElems } from './serializeHistory.ts';
import { type ChangesHead, g_oStepHeads, type ReversalHead, StepHead } from './stepHeads.ts';

/** The change that takes back where another one has put cells. */
function backOf(change: Change): Change {
  const { oData: data, nSheetId } = change;
  if (data instanceof UndoRedoData_ShiftCells)
    return withData(change, new UndoRedoData_ShiftCells(data.bbox, data.isHorizontal, !data.isInsert));
  if (data instanceof UndoRedoData_SortCells)
    return withData(change, new UndoRedoData_SortCells(data.bbox, data.to, data.from, data.isByRow));
  if (!('offset' in data!)) return change;
  const { from, offset, target, isCopy } = data as MoveForm;
  const to = from.clone();
  to.setOffset(offset);
  const back = new CellBase(-offset.row, -offset.col);
  return withData(change, { from: to, offset: back, target: nSheetId!, isCopy } satisfies MoveForm, target);
}

/** Where cells were before some changes; null for new ones. */
export const placeBefore = (place: Place | null, changes: readonly Change[]): Place | null =>
  changes.reduceRight((now, change) => now && placeAfter(now, backOf(change)), place);
export const placeBehind = (place: Place | null, changes: readonly Change[]): Place | null =>
  changes.reduce((now, change) => now && placeAfter(now, change), place);

export const movesOf = ({ point }: SharedStep): Change[] =>
  point.Items.filter(isMoverItem).flatMap((item) => changesOf(item).filter(isMover));

/** What has moved cells, by the entries of the session's list: people speak of the same cells at different times. */
export class EntryMoves {
  private readonly entries = new Map<number, () => readonly Change[]>();
  /** What steps move that the workbook doesn't have yet. */
  private readonly later = new Map<string, Change[]>();

  constructor(private readonly findStep: (id: string) => SharedStep | undefined) {}

  /** The workbook has an entry from now on. */
  set(index: number, steps: readonly SharedStep[]): void {
    const moves = steps.flatMap(movesOf);
    if (moves.length) this.entries.set(index, () => moves);
    else this.entries.delete(index);
    for (const { id } of steps) this.later.delete(id);
  }
  /** An entry has come. It is read when somebody asks what it moves. */
  announce({ index, member, changes }: ForeignChanges): void {
    let moves: readonly Change[] | null = null;
    this.entries.set(index, () => (moves ??= this.read(member, changes)));
  }
  private read(member: string, bytes: readonly Uint8Array[]): Change[] {
    const moves: Change[] = [];
    let own: Change[] = [];
    for (const change of _DeserializeUndoRedoElems(bytes)) {
      if (change.oClass === g_oStepHeads) {
        if (change.nActionType === StepHead.Lists) continue;
        const { id, of } = change.oData as ChangesHead & Partial<ReversalHead>;
        const step = of === undefined ? undefined : this.findStep(of);
        const taken = step ? movesOf(step) : (this.later.get(of ?? '') ?? []);
        own = taken.toReversed().map(backOf);
        this.later.set(`${member}:${id}`, own);
        moves.push(...own);
      } else if (isMover(change)) {
        own.push(change);
        moves.push(change);
      }
    }
    return moves;
  }

  /** Where the cells are after the entry `to` that had their place after `from`. */
  placeAt(place: Place, from: number, to: number): Place | null {
    const [first, last] = [Math.min(from, to), Math.max(from, to)];
    const changes = [...this.entries].flatMap(([index, read]) => (index > first && index <= last ? read() : []));
    return from < to ? placeBehind(place, changes) : placeBefore(place, changes);
  }
}
