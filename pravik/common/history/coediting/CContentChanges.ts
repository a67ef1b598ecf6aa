import { History } from '../../base/globals.ts';
import type { CHistoryItem } from '../CHistoryPoint.ts';
import type { CChangesContentBase } from '../changes/CChangesContentBase.ts';

// Co-authors change the same container at the same time. The server puts all changes into one order, and a change that
// arrives was made without the local ones that are not sent yet. So the two sides are moved past each other: the
// arriving change by what the local ones have added and removed before its place, and each local change by the arriving
// one. The arriving change then fits the local content, and the local ones, when they are sent at last, fit the content
// of everybody else.

export const contentchanges_Add = 1;
export const contentchanges_Remove = 2;
export type ContentChangeType = typeof contentchanges_Add | typeof contentchanges_Remove;

/** A removal whose item a co-author has removed already. */
const gone = -1;

/** One local addition or removal that co-authors have not seen yet. */
export class CContentChangesElement {
  m_nType: ContentChangeType;
  m_nPosition: number;
  m_nCount: number;
  /** The item of the history that holds the change. */
  m_pData: CHistoryItem;
  /** The position of each item when its turn comes, moved by what co-authors did since. */
  m_aPositions: number[];
  private isMoved = false;

  constructor(type: ContentChangeType, position: number, count: number, item: CHistoryItem) {
    this.m_nType = type;
    this.m_nPosition = position;
    this.m_nCount = count;
    this.m_pData = item;
    const change = item.Data as CChangesContentBase<object, object> | null;
    this.m_aPositions = change?.UseArray
      ? [...change.PosArray]
      : // Items that are removed from one position on follow each other into it.
        Array.from({ length: count }, (_, i) => (type === contentchanges_Add ? position + i : position));
  }

  /**
   * Moves one arriving addition or removal and this change past each other. Answers the arriving position, or false
   * where both removed the same item.
   */
  Check_Changes(type: ContentChangeType, arriving: number): number | false {
    const { m_aPositions, m_nType } = this;
    let position = arriving;
    for (let i = 0; i < m_aPositions.length; i++) {
      const own = m_aPositions[i]!;
      if (own === gone) continue;
      if (type === contentchanges_Remove && m_nType === contentchanges_Remove && own === position) {
        m_aPositions[i] = gone;
        this.isMoved = true;
        return false;
      }
      // What arrives at the place of a local addition goes behind it, and before the item that was removed there.
      const isArrivingFirst = m_nType === contentchanges_Add ? position < own : position <= own;
      if (isArrivingFirst) {
        m_aPositions[i] = type === contentchanges_Add ? own + 1 : own - 1;
        this.isMoved = true;
      } else {
        position += m_nType === contentchanges_Add ? 1 : -1;
      }
    }
    return position;
  }

  /** Brings the recorded change to its moved positions; answers whether there were any. */
  Refresh_Change(): boolean {
    const change = this.m_pData.Data as CChangesContentBase<object, object> | null;
    if (!this.isMoved || !change) return false;
    this.isMoved = false;
    change.Items = change.Items.filter((_, i) => this.m_aPositions[i] !== gone);
    this.m_aPositions = this.m_aPositions.filter((position) => position !== gone);
    change.PosArray = this.m_aPositions;
    change.UseArray = true;
    return true;
  }

  /** Writes the moved positions into the change, and the change into the log again: so it will be sent. */
  Refresh_BinaryData(): void {
    const { m_pData } = this;
    const isMoved = this.Refresh_Change();
    m_pData.UseArray = true;
    m_pData.PosArray = this.m_aPositions;
    if (this.m_aPositions.length > 0) m_pData.Pos = this.m_aPositions[0];
    if (!isMoved) return;
    if (m_pData.Item) History.Refresh_SpreadsheetChanges?.(m_pData);
    else History.RewriteItem(m_pData);
  }
}

/** A container's own additions and removals that co-authors have not seen yet, in their order. */
export class CContentChanges {
  private changes: CContentChangesElement[] = [];

  Add(change: CContentChangesElement): void {
    this.changes.push(change);
  }

  /** Forgets the change of an item that is undone; answers it. */
  RemoveByHistoryItem(item: CHistoryItem): CContentChangesElement | null {
    const index = this.changes.findLastIndex((change) => change.m_pData === item);
    return index < 0 ? null : this.changes.splice(index, 1)[0]!;
  }

  /** The changes are sent: co-authors know them from now on. */
  Clear(): void {
    this.changes.length = 0;
  }

  /**
   * The place here of an addition or removal that arrives, one item at a time and in order; false where the item to
   * remove is gone already.
   */
  Check(type: typeof contentchanges_Add, position: number): number;
  Check(type: ContentChangeType, position: number): number | false;
  Check(type: ContentChangeType, position: number): number | false {
    let place: number | false = position;
    for (const change of this.changes) {
      place = change.Check_Changes(type, place);
      if (place === false) return false;
    }
    return place;
  }

  /** Brings every change to its final positions before it is sent. */
  Refresh(): void {
    for (const change of this.changes) change.Refresh_BinaryData();
  }
}
