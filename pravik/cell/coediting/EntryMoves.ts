import type { ForeignChanges } from '../../common/history/coediting/SessionPart.ts';
import type { Change } from './changes.ts';
import { backOf, isMover, type Place, placeBefore, placeBehind } from './placeAfter.ts';
import { movesOf, type SharedStep } from './SharedStep.ts';
import { _DeserializeUndoRedoElems } from './serializeHistory.ts';
import { type ChangesHead, g_oStepHeads, type ReversalHead, StepHead } from './stepHeads.ts';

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
        if (change.nActionType !== StepHead.Changes && change.nActionType !== StepHead.Reversal) continue;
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
