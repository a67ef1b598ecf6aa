import { historydescription_Collaborative_Reversal } from '../../base/codes/historyDescriptions.ts';
import type { CHistoryPoint } from '../CHistoryPoint.ts';
import type { CChangesBase } from '../changes/CChangesBase.ts';
import { CChangesBaseProperty } from '../changes/CChangesBaseProperty.ts';
import { CChangesTableIdDescription } from '../changes/CChangesTableId.ts';
import type { ContentChange } from './CContentChanges.ts';
import type { SharedChange } from './CoHistory.ts';
import {
  asCut,
  carryRest,
  changeFor,
  contentOf,
  holderOf,
  isEmpty,
  isHeld,
  isOfText,
  isWithin,
  ownerOf,
} from './containers.ts';
import { type Trace, Traces } from './Traces.ts';

/** Takes a step back although others have gone on since: what they have made of its place stays. */
export class Reversal {
  private readonly traces = new Traces();
  /** What the changes of the step have touched. */
  private readonly touched = new Map<CChangesBase, readonly Trace[]>();
  private readonly staying = new Set<object>();
  /** What the step has taken away, be it to put it elsewhere. */
  private readonly removed: Set<object>;
  /** The newest value that others gave a property since, and whether they had given it another one before. */
  private readonly values = new Map<object, Map<number, { readonly value: unknown; readonly isLater: boolean }>>();
  /** What others have put into things since, and what of that nobody has taken away again. */
  private readonly filled = new Map<object, Set<object>>();
  /** How others have formatted each thing since. */
  readonly looks = new Map<object, CChangesBaseProperty<object, unknown>[]>();
  /** What had held the things that the step has put elsewhere: others may have left them there. */
  readonly formerHolders = new Set<object>();

  /** The changes are all that have been made, from some time before the step on. */
  constructor(
    private readonly changes: readonly CChangesBase[],
    private readonly all: readonly SharedChange[],
  ) {
    const own = new Set(changes);
    const isRemoval = (change: CChangesBase): boolean => change.IsContentChange() && !change.IsAdd();
    this.removed = new Set(changes.filter(isRemoval).flatMap((change) => (change as unknown as ContentChange).Items));
    const last = changes.at(-1);
    let step: CHistoryPoint | undefined;
    let isSince = false;
    let isInCut = false;
    for (const { change, isOwn, member, step: ofStep } of all) {
      if (change.IsDescriptionChange() || ofStep !== step) this.traces.beginStep(isReversal(change));
      step = ofStep;
      const traces = this.traces.pass(change, member);
      if (own.has(change)) this.touched.set(change, traces);
      const marker = asCut(change);
      if (marker) isInCut = marker.getCut() !== null;
      if (isSince && !isInCut) this.note(change, isOwn);
      if (change === last) isSince = true;
    }
  }

  private note(change: CChangesBase, isOwn: boolean): void {
    if (change.IsContentChange()) {
      const { Class, Items } = change as unknown as ContentChange;
      const items = this.filled.get(Class) ?? new Set();
      for (const item of Items)
        if (!change.IsAdd()) items.delete(item);
        else if (!isOwn) items.add(item);
      if (items.size) this.filled.set(Class, items);
      else this.filled.delete(Class);
    } else if (change instanceof CChangesBaseProperty && !isOwn) {
      const known = this.values.get(change.Class) ?? new Map();
      const given = { value: change.New, isLater: known.has(change.Type) };
      this.values.set(change.Class, known.set(change.Type, given));
      const looks = this.looks.get(change.Class);
      if (looks) looks.push(change);
      else this.looks.set(change.Class, [change]);
    }
  }

  /** Takes the step back. Answers what it took. */
  make(): CChangesBase[] {
    const made: CChangesBase[] = [];
    const left: ContentChange[] = [];
    const refilled = new Set<object>();
    const redo = (change: CChangesBase): void => {
      if (change.IsContentChange() && change.IsAdd()) {
        if (isEmpty(change.Class)) refilled.add(change.Class);
        for (const item of (change as unknown as ContentChange).Items) {
          const holder = holderOf(item);
          if (holder && holder !== change.Class) this.formerHolders.add(holder);
        }
      }
      change.Redo();
      this.traces.pass(change);
      made.push(change);
    };
    this.findStaying();
    const carried = this.findCarried();
    let filled = this.getFilled();
    this.traces.beginStep(true);
    for (let index = this.changes.length - 1; index >= 0; index--) {
      const change = this.changes[index]!;
      if (asCut(change)) {
        let start = index - 1;
        while (start > 0 && !asCut(this.changes[start]!)) start--;
        this.joinAgain(this.changes.slice(start, index + 1), redo);
        index = start;
      } else if (carried.has(change)) {
        this.carryBack(carried.get(change)!, redo);
        for (const one of carried.get(change)!) carried.set(one, []);
      } else if (change.IsContentChange()) {
        for (const back of this.reverse(change as unknown as ContentChange)) {
          if (!back.adjust()) continue;
          if (this.takesNothingAlong(back, filled)) redo(back as unknown as CChangesBase);
          else left.push(back);
        }
      } else {
        const back = this.reverseValue(change);
        if (back) redo(back);
      }
    }
    // What others had put into it may have gone elsewhere by now.
    if (left.length) filled = this.getFilled();
    for (const one of left)
      if (this.takesNothingAlong(one, filled) && one.findItems()) redo(one as unknown as CChangesBase);
    // What others have taken away since nothing was left in it is needed again.
    for (const holder of refilled) {
      const back = isEmpty(holder) ? null : this.bringBack(holder);
      if (back?.adjust()) redo(back as unknown as CChangesBase);
    }
    return made;
  }

  private bringBack(thing: object): ContentChange | null {
    const trace = this.traces.findGone(thing);
    const removal = this.all.findLast(
      ({ change }) =>
        change.IsContentChange() && !change.IsAdd() && (change as unknown as ContentChange).Items.includes(thing),
    );
    return trace && removal
      ? this.reverseAt(removal.change as unknown as ContentChange, trace.container, [trace])
      : null;
  }

  /** What the step has put elsewhere stays there where the own steps have left nothing of the place that it came from. */
  private findStaying(): void {
    const isLost = (owner: object): boolean => this.traces.isDropped(owner) && !this.removed.has(owner);
    for (const [change, traces] of this.touched)
      if (!change.IsAdd())
        for (const { item, container } of traces)
          if (item && this.traces.find(item) && isLost(ownerOf(container))) this.staying.add(item);
  }

  /** What the step has carried from one text to another: the removal and the addition, by each of them. */
  private findCarried(): Map<CChangesBase, readonly CChangesBase[]> {
    const carried = new Map<CChangesBase, readonly CChangesBase[]>();
    const byLast = new Map<object, ContentChange>();
    let isInCut = false;
    for (const one of this.changes) {
      const marker = asCut(one);
      if (marker) isInCut = marker.getCut() !== null;
      if (isInCut || !one.IsContentChange()) continue;
      const change = one as unknown as ContentChange;
      const last = change.Items.at(-1);
      if (!isOfText(last)) continue;
      const other = byLast.get(last!);
      byLast.set(last!, change);
      if (!other || other.Class === change.Class || other.Items.length !== change.Items.length) continue;
      if (other.IsAdd() === change.IsAdd()) continue;
      const pair = (change.IsAdd() ? [other, change] : [change, other]) as unknown as CChangesBase[];
      for (const each of pair) carried.set(each, pair);
      byLast.delete(last!);
    }
    return carried;
  }

  /** It goes back with all that others have made of it, and put between. */
  private carryBack([removal, addition]: readonly CChangesBase[], redo: (change: CChangesBase) => void): void {
    const [home] = (removal && this.touched.get(removal)) ?? [];
    const there = ((addition && this.touched.get(addition)) ?? []).filter(({ isThere }) => isThere);
    const from = there[0]?.container;
    if (!home || !from) return;
    const list = contentOf(from);
    const isMadeHere = this.changes.some(
      (change) =>
        change.IsContentChange() && change.IsAdd() && (change as unknown as ContentChange).Items.includes(from),
    );
    const places = there.map(({ item }) => list.indexOf(item!)).filter((place) => place >= 0);
    const isToEnd = isMadeHere || there.some((trace) => this.traces.isLast(trace));
    const items = list.slice(isMadeHere ? 0 : Math.min(...places), isToEnd ? list.length : Math.max(...places) + 1);
    if (isWithin(home.container, new Set(items))) return;
    for (const item of items) this.removed.add(item);
    const move = (change: CChangesBase, Class: object, Pos: number): void => {
      const back = changeFor(Class, change.CreateReverseChange() as unknown as ContentChange);
      Object.assign(back, { Class, Pos, Items: [...items], UseArray: false, PosArray: [] });
      if (back.adjust()) redo(back as unknown as CChangesBase);
    };
    move(addition!, from, list.indexOf(items[0]!));
    move(removal!, home.container, this.traces.placeOf(home));
  }

  private joinAgain(cut: readonly CChangesBase[], redo: (change: CChangesBase) => void): void {
    const [from, to] = this.touched.get(cut.at(-1)!) ?? [];
    // Others may have done so already, or what it came from is gone.
    if (!from || !to || from.container === to.container) return;
    if (!this.removed.has(from.container) && !isHeld(from.container)) {
      const back = isEmpty(from.container) ? this.bringBack(from.container) : null;
      if (!back?.adjust()) return;
      redo(back as unknown as CChangesBase);
    }
    const place = (end: Trace) => ({ container: end.container, position: this.traces.placeOf(end) });
    const back = cut.toReversed().flatMap((change) => (change.CreateReverseChange() as CChangesBase | null) ?? []);
    carryRest(back, { from: place(to), to: place(from) }, redo);
  }

  /** What brings back what a change has removed, or removes what it has added, wherever that is by now. */
  private reverse(change: ContentChange): ContentChange[] {
    const isBack = !change.IsAdd();
    const isInItself = ({ item, container }: Trace): boolean => isWithin(container, new Set([item!]));
    // Others may have put what is new elsewhere in the same list.
    const nowOf = (trace: Trace): Trace => {
      const isNew = !isBack && !this.removed.has(trace.item!);
      const now = isNew ? this.traces.find(trace.item!) : null;
      return now?.container === trace.container ? now : trace;
    };
    const traces = (this.touched.get(change as unknown as CChangesBase) ?? [])
      .map(nowOf)
      .filter((trace) => trace.isThere !== isBack && !this.staying.has(trace.item!) && !(isBack && isInItself(trace)));
    return [...new Set(traces.map(({ container }) => container))].map((container) =>
      this.reverseAt(change, container, traces),
    );
  }

  /** What takes back a change in a container: for those of the traces that are there. */
  private reverseAt(change: ContentChange, container: object, traces: readonly Trace[]): ContentChange {
    const places = this.traces.placesOf(container, new Set(traces));
    const Class = ownerOf(container);
    const back = changeFor(Class, change.CreateReverseChange() as unknown as ContentChange);
    return Object.assign(back, {
      Class,
      Items: places.map(([item]) => item),
      PosArray: places.map(([, position]) => position),
      UseArray: true,
    });
  }

  private reverseValue(change: CChangesBase): CChangesBase | null {
    const back = change.CreateReverseChange() as CChangesBase | null;
    const values = this.values.get(change.Class);
    const given = values?.get(change.Type);
    if (!(back instanceof CChangesBaseProperty) || !values || !given) return back;
    // What others have changed and taken back is as it was. The step may go on from there with the same property.
    const isAsBefore = given.isLater && back.isFrom(given.value);
    if (isAsBefore) values.delete(change.Type);
    else values.set(change.Type, { ...given, isLater: false });
    return isAsBefore ? back : null;
  }

  /** What has only gone from one place to another goes back with all that it holds by now. */
  private takesNothingAlong(change: ContentChange, filled: Set<object>): boolean {
    return (
      change.IsAdd() || !change.Items.some((item) => filled.has(item) && !isEmpty(item) && !this.removed.has(item))
    );
  }

  /** All that holds something of others, or something that stays. */
  private getFilled(): Set<object> {
    const filled = new Set<object>();
    const holdsOthers = ([object, items]: [object, Set<object>]): boolean => {
      const list = contentOf(object);
      return list.length ? list.some((item) => items.has(item)) : !isEmpty(object);
    };
    const holding = [...this.filled].filter(holdsOthers).map(([object]) => object);
    for (const object of [...holding, ...this.staying])
      if (!isEmpty(object))
        for (let one: object | null = object; one && !filled.has(one); one = holderOf(one)) filled.add(one);
    return filled;
  }
}

const isReversal = (change: CChangesBase): boolean =>
  change instanceof CChangesTableIdDescription && change.Description === historydescription_Collaborative_Reversal;
