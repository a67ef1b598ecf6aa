import { SharedLocks } from '../../common/history/coediting/SharedLocks.ts';
import type { EditorMessage, SessionMessage } from '../../common/history/coediting/sessionMessages.ts';
import { cellsNamed, type HeldCells } from './heldThings.ts';
import type { Place } from './placeAfter.ts';

type Answer = Extract<SessionMessage, { type: 'getLock' | 'releaseLock' }>;

/** Who holds which cells and things. Of two who ask for cells in common, the first in the list has his. */
export class CellLocks extends SharedLocks {
  constructor(
    tell: (message: EditorMessage) => void,
    /** Where held cells are in the workbook, but for what nobody else has. */
    private readonly placeNow: (cells: HeldCells) => Place | null,
  ) {
    super(tell);
  }

  private readonly places = new Map<string, Place | null>();
  placeOf(name: string): Place | null {
    let place = this.places.get(name);
    if (place === undefined) {
      const cells = cellsNamed(name);
      place = cells && this.placeNow(cells);
      this.places.set(name, place);
    }
    return place;
  }
  /** The workbook has another state of the list. */
  followMoves(): void {
    this.places.clear();
  }
  private meets(one: string, other: string): boolean {
    if (one === other) return true;
    const [first, second] = [this.placeOf(one), this.placeOf(other)];
    return (
      first !== null && second !== null && first.sheetId === second.sheetId && first.range.isIntersect(second.range)
    );
  }

  /** What others have changed and the workbook here doesn't have yet. */
  private readonly unseen = new Map<string, string>();

  override findOther(names: Iterable<string>): string | null {
    for (const name of names)
      for (const known of [this.holders, this.unseen])
        for (const [id, member] of known) if (member !== this.member && this.meets(name, id)) return member;
    return null;
  }

  override take(answer: Answer): void {
    if (answer.type === 'releaseLock') {
      super.take(answer);
      return;
    }
    const locks = { ...answer.locks };
    for (const [id, { member }] of Object.entries(locks)) {
      const before = [...this.holders].find(([other, holder]) => holder !== member && this.meets(id, other));
      const changed = member === this.member && [...this.unseen].find(([other]) => this.meets(id, other));
      const rival = before ?? changed;
      if (!rival) continue;
      if (before) delete locks[id];
      if (member !== this.member || !this.own.delete(id)) continue;
      this.refused.set(id, rival[1]);
      this.tell({ type: 'unLockDocument', releaseLocks: [id] });
    }
    super.take({ ...answer, locks });
  }

  /** Others have changed something, which may be what this person is at work on. */
  noteUnseen(names: readonly string[], member: string): void {
    for (const name of names) {
      this.unseen.set(name, member);
      for (const own of this.own)
        if (this.meets(own, name)) {
          this.refused.set(own, member);
          this.own.delete(own);
          this.tell({ type: 'unLockDocument', releaseLocks: [own] });
        }
    }
  }
  noteSeen(): void {
    this.unseen.clear();
  }

  isRefused(names: Iterable<string>): boolean {
    return [...names].some((name) => [...this.refused.keys()].some((id) => this.meets(name, id)));
  }
}
