import type { CChangesBase } from '../changes/CChangesBase.ts';
import type { CChangesContentBase } from '../changes/CChangesContentBase.ts';
import { containerOf, ownerOf } from './containers.ts';

// Two people have changed the same container. Each addition or removal that one of them has made is moved past those of the
// other, one item at a time: the one gets the place that it has behind the other's, and the other's the places that they
// have in the new content.

export const contentchanges_Add = 1;
export const contentchanges_Remove = 2;
export type ContentChangeType = typeof contentchanges_Add | typeof contentchanges_Remove;

export interface Place {
  container: object;
  position: number;
}

export type ContentChange = CChangesContentBase<object, object>;

/** An addition or removal that is to be made on top of what others have made. */
export class CContentChangesElement {
  readonly m_nType: ContentChangeType;
  /** Where each item is added or removed when its turn comes; null where it is gone already. */
  m_aPositions: (Place | null)[];
  isMoved = false;
  constructor(
    /** Its place in the row of changes. */
    readonly index: number,
    readonly m_pData: ContentChange,
  ) {
    const container = containerOf(m_pData);
    this.m_nType = m_pData.IsAdd() ? contentchanges_Add : contentchanges_Remove;
    this.m_aPositions = m_pData.ConvertToSimpleActions().map(({ Pos }) => ({ container, position: Pos }));
  }

  /**
   * Moves one made addition or removal, and this one from its item `first` on, past each other. Null where both removed the
   * same item: it is `removed`. What was taken from `behind` an addition comes back there.
   */
  Check_Changes(type: ContentChangeType, made: Place, first = 0, behind = new Set<object>()): Place | null {
    const isAdd = this.m_nType === contentchanges_Add;
    const step = type === contentchanges_Add ? 1 : -1;
    let { position } = made;
    for (let i = first; i < this.m_aPositions.length; i++) {
      const place = this.m_aPositions[i];
      if (!place || place.container !== made.container) continue;
      if (step < 0 && !isAdd && place.position === position) {
        this.m_aPositions[i] = null;
        this.isMoved = true;
        this.removed = this.m_pData.Items[i]!;
        return null;
      }
      const item = this.m_pData.Items[i]!;
      // What was made at the place of an addition goes behind it, and before the item that was removed there.
      const isMadeFirst = isAdd && !behind.has(item) ? position < place.position : position <= place.position;
      if (isMadeFirst) {
        if (!isAdd && step > 0) behind.add(item);
        this.m_aPositions[i] = { container: place.container, position: place.position + step };
        this.isMoved = true;
      } else position += isAdd ? 1 : -1;
    }
    return { container: made.container, position };
  }

  removed: object | null = null;

  /** Leaves out an item that comes back, for others have removed it. Answers where it would have been, behind this change. */
  leaveOut(item: object): Place | null {
    const at = this.m_pData.Items.findIndex((one, i) => one === item && this.m_aPositions[i]);
    const place = this.m_aPositions[at];
    if (!place) return null;
    this.m_aPositions[at] = null;
    this.isMoved = true;
    return this.Check_Changes(contentchanges_Remove, place, at + 1);
  }

  /** The things that it was to remove, and that others have removed. */
  get goneItems(): object[] {
    return this.allGone.filter((item) => 'Get_Id' in item);
  }
  get goneLetters(): object[] {
    return this.allGone.filter((item) => !('Get_Id' in item));
  }
  private get allGone(): object[] {
    const { m_pData: change } = this;
    return change.IsAdd() ? [] : change.Items.filter((item, i) => !this.m_aPositions[i] && !this.kept.has(item));
  }
  leaveOutItems(isGone: (item: object) => boolean): void {
    const { m_pData: change } = this;
    if (!change.IsAdd()) return;
    for (const item of change.Items) if (isGone(item)) this.leaveOut(item);
  }

  private readonly kept = new Set<object>();
  /** Leaves items where they are that it was to remove. */
  keepItems(isKept: (item: object) => boolean): void {
    const { m_pData: change } = this;
    if (change.IsAdd()) return;
    for (const [i, item] of change.Items.entries()) {
      if (!isKept(item)) continue;
      this.kept.add(item);
      this.m_aPositions[i] = null;
      this.isMoved = true;
    }
  }

  /** The change at its new places: several where they lie in more than one container, none where all is gone. */
  Refresh_Change(): CChangesBase[] {
    const { m_pData: change } = this;
    const made: ContentChange[] = this.isMoved ? [] : [change];
    for (const [i, place] of this.isMoved ? this.m_aPositions.entries() : []) {
      if (!place) continue;
      const Class = ownerOf(place.container);
      let last = made.at(-1);
      if (!last || last.Class !== Class) {
        last = change.Copy();
        Object.assign(last, { Class, Items: [], PosArray: [], UseArray: true, Pos: place.position });
        made.push(last);
      }
      last.Items.push(change.Items[i]!);
      last.PosArray.push(place.position);
    }
    return made as unknown as CChangesBase[];
  }
}

/** The changes that name places of one container, in their order. */
export class CContentChanges<Change extends { readonly index: number }> {
  private readonly changes: Change[] = [];

  Add(change: Change): void {
    if (this.changes.includes(change)) return;
    const at = this.changes.findIndex(({ index }) => index > change.index);
    this.changes.splice(at < 0 ? this.changes.length : at, 0, change);
  }

  after(index: number): Change | undefined {
    return this.changes.find((change) => change.index > index);
  }
}
