import type { CChangesBase } from '../changes/CChangesBase.ts';
import { CChangesBaseProperty } from '../changes/CChangesBaseProperty.ts';
import {
  CContentChanges,
  CContentChangesElement,
  type ContentChange,
  type ContentChangeType,
  contentchanges_Add,
  contentchanges_Remove,
  type Place,
} from './CContentChanges.ts';
import { asCut, type Cut, contentOf, holderOf, isEmpty } from './containers.ts';
import type { Neighbours } from './Neighbours.ts';

// Two rows of changes start from the same document. One has been made; the other is to be made on top of it, and has to
// find its places again: a letter typed at the tenth place goes to the eleventh once somebody has typed one before it.
//
// Each change that was made walks along the row to be moved. Where both touch the same container, the two are moved past
// each other, one item at a time: what was made has from then on the place that it has behind the other one, and the
// other one stands where it does in the new document. A cut, which carries what lies behind a place into another
// container, takes the places behind it along.

/** A cut of the row that is moved. What it carries, the changes up to the index `end`, is found anew when it is made. */
interface MovedCut {
  readonly index: number;
  readonly end: number;
  cut: Cut;
  /** It leaves nothing behind, as where two runs become one: what was typed at its place goes along. */
  readonly isWhole: boolean;
  /** The row has taken away what it comes from: two texts become one again. */
  readonly isJoin: boolean;
}
type MovedChange = CContentChangesElement | MovedCut;

function describe(changes: readonly CChangesBase[]): MovedChange[] {
  const described: MovedChange[] = [];
  const removed = new Set<object>();
  for (let index = 0; index < changes.length; index++) {
    const change = changes[index]!;
    const cut = asCut(change)?.getCut() ?? null;
    if (cut) {
      let end = index + 1;
      while (end < changes.length - 1 && !asCut(changes[end]!)) end++;
      const isWhole = cut.from.position === 0;
      described.push({ index, cut, end, isWhole, isJoin: isWhole && removed.has(cut.from.container) });
      index = end;
    } else if (change.IsContentChange()) {
      const content = change as unknown as ContentChange;
      described.push(new CContentChangesElement(index, content));
      if (!content.IsAdd()) for (const item of content.Items) removed.add(item);
    }
  }
  return described;
}

/** The changes that are moved, by the containers whose places they name. */
export class MovedRow {
  private readonly byContainer = new Map<object, CContentChanges<MovedChange>>();

  constructor(
    private readonly changes: readonly MovedChange[],
    /** Changes of steps that take back others of the row. */
    private readonly reversals: ReadonlySet<object> = new Set(),
  ) {
    for (const change of changes) this.note(change);
  }

  /** What each item that an own undo brings back is brought back by: the first one that comes next. */
  private returns: Map<object, CContentChangesElement[]> | null = null;
  private findReturn(item: object, from: number): CContentChangesElement | undefined {
    if (!this.returns) {
      this.returns = new Map();
      for (const change of this.changes) {
        if ('cut' in change || change.m_nType !== contentchanges_Add || !this.reversals.has(change.m_pData)) continue;
        for (const one of change.m_pData.Items) {
          const known = this.returns.get(one);
          if (known) known.push(change);
          else this.returns.set(one, [change]);
        }
      }
    }
    return this.returns.get(item)?.find(({ index }) => index > from);
  }

  private note(change: MovedChange): void {
    const places = 'cut' in change ? [change.cut.from, change.cut.to] : change.m_aPositions;
    for (const place of places) {
      if (!place) continue;
      const known = this.byContainer.get(place.container) ?? new CContentChanges();
      this.byContainer.set(place.container, known);
      known.Add(change);
    }
  }

  /** The first change behind an index that names a place of the container of one of these. */
  private next(index: number, one: Place, other: Place): MovedChange | undefined {
    const [first, second] = [one, other].map(({ container }) => this.byContainer.get(container)?.after(index));
    return first && second && second.index < first.index ? second : (first ?? second);
  }

  /** An item has been added or removed. Answers where that is behind this row; null where the row has done the same. */
  passItem(made: Place, type: ContentChangeType): Place | null {
    let place: Place | null = made;
    let from = -1;
    while (place) {
      const next: MovedChange | undefined = this.byContainer.get(place.container)?.after(from);
      if (!next) return place;
      from = next.index;
      if ('cut' in next) {
        place = passItemAndCut(next, place, type);
        continue;
      }
      place = next.Check_Changes(type, place);
      if (place || !this.reversals.size) continue;
      // Own steps have removed it and brought it back: it has gone all the same.
      const back = this.findReturn(next.removed!, from);
      place = back?.leaveOut(next.removed!) ?? null;
      from = back?.index ?? from;
    }
    return null;
  }

  /** All behind a place has gone to another one. Answers the cut as it is behind this row. */
  passCut({ from, to, end = from.position }: Cut): Cut {
    // The place of the cut, and where it leads, as they are when the turn of each change comes.
    let cut = { ...from };
    const goal = { ...to };
    let isWhole = from.position === 0;
    const carry = (place: Place, isBehind: boolean): Place => {
      if (place.container !== cut.container || !isBehind) return place;
      return { container: goal.container, position: goal.position + place.position - cut.position };
    };
    for (let change = this.next(-1, cut, goal); change; change = this.next(change.index, cut, goal)) {
      if ('cut' in change) {
        const { cut: own } = change;
        const isOwnBefore = own.from.container === cut.container && own.from.position < cut.position;
        // Where all that the own one would join is elsewhere by now, it stays there; what comes to an emptied text follows.
        const isFromBehind = own.from.position > cut.position || (own.from.position === cut.position && !change.isJoin);
        const isToBehind = own.to.position > cut.position || (own.to.position === cut.position && isWhole);
        const next = { from: carry(own.from, isFromBehind), to: carry(own.to, isToBehind) };
        // What both carry away goes where the own one takes it.
        if (isOwnBefore) {
          cut = { container: own.to.container, position: own.to.position + cut.position - own.from.position };
          end = cut.position;
          isWhole = false;
        }
        // What the others' cut has joined goes on with the text that it came to.
        if (own.from.container === goal.container && own.from.position <= goal.position)
          Object.assign(goal, { ...own.to, position: own.to.position + goal.position - own.from.position });
        change.cut = next;
      } else {
        const isAdd = change.m_nType === contentchanges_Add;
        const step = isAdd ? 1 : -1;
        change.m_aPositions = change.m_aPositions.map((place, item) => {
          if (place?.container === goal.container && place.container !== cut.container) {
            // What was typed behind all that stands there stays before what comes.
            if (isAdd ? place.position <= goal.position : place.position < goal.position) goal.position += step;
            return place;
          }
          if (place?.container !== cut.container) return place;
          // What was typed at the cut stays before it.
          const isBefore = isAdd && !isWhole ? place.position <= cut.position : place.position < cut.position;
          if (isBefore && place.position >= end && to.position === 0)
            change.behind[item] = { container: goal.container, distance: place.position - end };
          else if (isBefore) end += step;
          if (isBefore) cut.position += step;
          else change.isMoved = true;
          return carry(place, !isBefore);
        });
      }
      this.note(change);
    }
    return { from: cut, to: goal, end };
  }

  /** A text has got another look: what comes back at its end, where it was cut off for that, belongs to the text behind. */
  passLook(container: object): void {
    const changes = this.byContainer.get(container)?.all ?? [];
    if (changes.some((change) => 'cut' in change)) return;
    let next: object | undefined;
    /** Where the text ends without what comes back, and how much of that has gone on. */
    let end = 0;
    let count = 0;
    for (const change of changes as readonly CContentChangesElement[]) {
      const step = change.m_nType === contentchanges_Add ? 1 : -1;
      change.m_aPositions = change.m_aPositions.map((place, item) => {
        const behind = change.behind[item];
        if (!next && behind && place?.container === container) {
          next = behind.container;
          end = place.position - behind.distance;
        }
        if (!place || !next) return place;
        if (place.container === next) {
          change.isMoved ||= count > 0;
          return { container: next, position: place.position + count };
        }
        if (place.container !== container) return place;
        if (place.position < end) {
          end += step;
          return place;
        }
        count += step;
        change.isMoved = true;
        return { container: next, position: place.position - end };
      });
      this.note(change);
    }
  }
}

function passItemAndCut(own: MovedCut, made: Place, type: ContentChangeType): Place {
  const { from, to } = own.cut;
  const isAdd = type === contentchanges_Add;
  const step = isAdd ? 1 : -1;
  const isBefore = (place: Place, isGoingAlong = false): boolean =>
    made.container === place.container &&
    (isAdd && !isGoingAlong ? made.position <= place.position : made.position < place.position);
  if (isBefore(from, own.isWhole)) own.cut = { from: { ...from, position: from.position + step }, to };
  else if (made.container === from.container)
    return { container: to.container, position: to.position + made.position - from.position };
  else if (isBefore(to)) own.cut = { from, to: { ...to, position: to.position + step } };
  return made;
}

/** A row of changes that waits to be made on top of others. */
export class Rebase {
  private readonly described: MovedChange[];
  /** The last one is the row itself. Those before it are made first. */
  private readonly rows: MovedRow[];
  /** The newest value that others gave a property, and whether they had given it another one before. */
  private readonly values = new Map<object, Map<number, { readonly value: unknown; readonly isLater: boolean }>>();
  /** What others have put into things, and what of that nobody has taken away again. */
  private readonly filled = new Map<object, Set<object>>();
  /** What a cut carries away is no addition or removal. */
  private isInCut = false;
  /** Things that others have taken away: they don't come back where the row has put them. */
  private readonly gone = new Set<object>();
  /** How others have formatted each thing. */
  readonly looks = new Map<object, CChangesBaseProperty<object, unknown>[]>();
  /** What had held the things that the row has put elsewhere: others may have left them there. */
  readonly formerHolders = new Set<object>();

  /** A row that takes something back leaves alone what others have made of it since. */
  constructor(
    private readonly changes: readonly CChangesBase[],
    private readonly isReverse = false,
    /** Those of the row that take back others of it. */
    reversals: ReadonlySet<object> = new Set(),
    private readonly neighbours: Neighbours | null = null,
  ) {
    this.described = describe(changes);
    this.rows = [new MovedRow(this.described, reversals)];
  }

  /**
   * An own step is gone for a while, and will be brought back by these changes. Until `endDetour`, the places of the row
   * stay as they are with it: two letters that both stand where a third one is gone would not know which is the first.
   */
  beginDetour(back: readonly CChangesBase[]): MovedRow {
    const detour = new MovedRow(describe(back));
    this.rows.unshift(detour);
    return detour;
  }
  /** The step is back. Steps that went after it may still be gone: what brings them back is on top of this from now on. */
  endDetour(detour: MovedRow, back: readonly CChangesBase[]): void {
    const at = this.rows.indexOf(detour);
    const later = this.rows.slice(0, at);
    if (later.length) for (const change of back) this.passRows(change, later);
    this.rows.splice(at, 1);
  }

  private passRows(change: CChangesBase, rows: readonly MovedRow[]): void {
    const marker = asCut(change);
    if (marker) {
      let cut = marker.getCut();
      this.isInCut = cut !== null;
      for (const row of rows) cut &&= row.passCut(cut);
    } else if (change.IsContentChange() && !this.isInCut) {
      const content = change as unknown as ContentChange;
      for (const { Pos, Add } of content.ConvertToSimpleActions()) {
        let place: Place | null = { container: content.Class, position: Pos };
        for (const row of rows) place &&= row.passItem(place, Add ? contentchanges_Add : contentchanges_Remove);
      }
    }
  }

  /** One more change has been made. */
  pass(change: CChangesBase, isOwn = false): void {
    this.neighbours?.pass(change);
    this.passRows(change, this.rows);
    if (change.IsContentChange() && !this.isInCut) this.noteFilling(change as unknown as ContentChange, isOwn);
    if (change instanceof CChangesBaseProperty && !isOwn) {
      const known = this.values.get(change.Class) ?? new Map();
      const given = { value: change.New, isLater: known.has(change.Type) };
      this.values.set(change.Class, known.set(change.Type, given));
      if (!this.isReverse || this.isInCut) return;
      for (const row of this.rows) row.passLook(change.Class);
      const looks = this.looks.get(change.Class);
      if (looks) looks.push(change);
      else this.looks.set(change.Class, [change]);
    }
  }

  private noteFilling(change: ContentChange, isOwn: boolean): void {
    const { Class, Items } = change;
    const items = this.filled.get(Class) ?? new Set();
    for (const item of Items)
      if (!change.IsAdd()) items.delete(item);
      else if (!isOwn) items.add(item);
    if (items.size) this.filled.set(Class, items);
    else this.filled.delete(Class);
  }

  /** Makes the row on top of what has been made. Answers, for each of its changes, what it is now. */
  make(): CChangesBase[][] {
    for (const change of this.described)
      if (!('cut' in change)) for (const item of change.goneItems) this.gone.add(item);
    const moved = new Map(this.described.map((change) => [change.index, change]));
    let filled = this.isReverse ? this.getFilled() : null;
    const left: CChangesBase[] = [];
    const made: CChangesBase[][] = [];
    for (let index = 0; index < this.changes.length; index++) {
      const change = moved.get(index);
      if (change && 'cut' in change) {
        made.push(...this.makeCut(change));
        index = change.end;
        continue;
      }
      const own: CChangesBase[] = [];
      made.push(own);
      for (const one of this.refresh(this.changes[index]!, change)) {
        if (change && !(one as unknown as ContentChange).adjust()) continue;
        if (filled && !this.takesNothingAlong(one, filled)) {
          left.push(one);
          continue;
        }
        this.redo(one);
        own.push(one);
      }
    }
    // What others had put into it may have gone elsewhere by now.
    if (left.length) filled = this.getFilled();
    for (const one of left) {
      if (!this.takesNothingAlong(one, filled!) || !(one as unknown as ContentChange).findItems()) continue;
      this.redo(one);
      made.at(-1)!.push(one);
    }
    return made;
  }

  /** What a change is on top of what has been made. */
  private refresh(change: CChangesBase, moved: CContentChangesElement | undefined): CChangesBase[] {
    if (!moved) return this.withValue(change);
    const { neighbours } = this;
    moved.leaveOutItems(this.gone);
    const carried = neighbours?.carry(change);
    if (carried) return carried as unknown as CChangesBase[];
    const now = moved.Refresh_Change();
    if (now.length !== 1 || !neighbours) return now;
    return [neighbours.place(now[0] as unknown as ContentChange, change) as unknown as CChangesBase];
  }

  private redo(change: CChangesBase): void {
    if (change.IsContentChange() && change.IsAdd())
      for (const item of (change as unknown as ContentChange).Items) {
        const holder = holderOf(item);
        if (holder && holder !== change.Class) this.formerHolders.add(holder);
      }
    change.Redo();
  }

  private withValue(change: CChangesBase): CChangesBase[] {
    const values = this.values.get(change.Class);
    const given = values?.get(change.Type);
    if (!(change instanceof CChangesBaseProperty) || !values || !given) return [change];
    if (this.isReverse) {
      // What others have changed and taken back is as it was. The row may go on from there with the same property.
      const isAsBefore = given.isLater && change.isFrom(given.value);
      if (isAsBefore) values.delete(change.Type);
      else values.set(change.Type, { ...given, isLater: false });
      return isAsBefore ? [change] : [];
    }
    // Who takes it back later comes to the value that others have given.
    change.Old = given.value;
    values.delete(change.Type);
    return [change];
  }

  /** All that holds something of others. */
  private getFilled(): Set<object> {
    const filled = new Set<object>();
    for (const object of this.filled.keys())
      if (!isEmpty(object))
        for (let one: object | null = object; one && !filled.has(one); one = holderOf(one)) filled.add(one);
    return filled;
  }
  private takesNothingAlong(change: CChangesBase, filled: Set<object>): boolean {
    if (!change.IsContentChange() || change.IsAdd()) return true;
    const { Items } = change as unknown as ContentChange;
    return !Items.some((item) => filled.has(item) && !isEmpty(item));
  }

  /** A cut carries away what lies behind it now. */
  private makeCut({ index, end, cut: moved }: MovedCut): CChangesBase[][] {
    const within = ({ container, position }: Place): Place => ({
      container,
      position: Math.min(position, contentOf(container).length),
    });
    const cut = { from: within(moved.from), to: within(moved.to) };
    const { from, to } = cut;
    const carried = contentOf(from.container).slice(from.position);
    this.neighbours?.cut(this.changes[index]!.GetClass(), from.container, to.container);
    return this.changes.slice(index, end + 1).map((change) => {
      const marker = asCut(change);
      if (marker) marker.setCut(cut);
      else if (change.IsContentChange()) {
        const { container: Class, position: Pos } = change.IsAdd() ? to : from;
        Object.assign(change, { Class, Pos, Items: carried, UseArray: false, PosArray: [] });
      }
      change.Redo();
      return [change];
    });
  }
}
