import { historydescription_Collaborative_Reversal } from '../../base/codes/historyDescriptions.ts';
import type { CHistoryPoint } from '../CHistoryPoint.ts';
import type { CChangesBase } from '../changes/CChangesBase.ts';
import { CChangesBaseProperty } from '../changes/CChangesBaseProperty.ts';
import { CChangesTableIdDescription } from '../changes/CChangesTableId.ts';
import type { ContentChange } from './CContentChanges.ts';
import type { SharedChange } from './CoHistory.ts';
import { asCut, carryRest, changeFor, holderOf, isEmpty, isHeld, isWithin } from './containers.ts';
import { type Trace, Traces } from './Traces.ts';

/** Takes a step back although others have gone on since: what they have made of its place stays. */
export class Reversal {
  private readonly traces = new Traces();
  /** What the changes of the step have touched. */
  private readonly touched = new Map<CChangesBase, readonly Trace[]>();
  private readonly staying = new Set<object>();
  /** What the step has taken away, be it to put it elsewhere. */
  private readonly removed: ReadonlySet<object>;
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
    all: readonly SharedChange[],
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
    const redo = (change: CChangesBase): void => {
      if (change.IsContentChange() && change.IsAdd())
        for (const item of (change as unknown as ContentChange).Items) {
          const holder = holderOf(item);
          if (holder && holder !== change.Class) this.formerHolders.add(holder);
        }
      change.Redo();
      this.traces.pass(change);
      made.push(change);
    };
    this.findStaying();
    let filled = this.getFilled();
    this.traces.beginStep(true);
    for (let index = this.changes.length - 1; index >= 0; index--) {
      const change = this.changes[index]!;
      if (asCut(change)) {
        let start = index - 1;
        while (start > 0 && !asCut(this.changes[start]!)) start--;
        this.joinAgain(this.changes.slice(start, index + 1), redo);
        index = start;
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
    return made;
  }

  /** What the step has put elsewhere stays there where the own steps have left nothing of the place that it came from. */
  private findStaying(): void {
    for (const [change, traces] of this.touched)
      if (!change.IsAdd())
        for (const { item, container } of traces)
          if (item && this.traces.find(item) && this.traces.isDropped(container) && !this.removed.has(container))
            this.staying.add(item);
  }

  private joinAgain(cut: readonly CChangesBase[], redo: (change: CChangesBase) => void): void {
    const [from, to] = this.touched.get(cut.at(-1)!) ?? [];
    // Others may have done so already, or what it came from is gone.
    if (!from || !to || from.container === to.container) return;
    if (!this.removed.has(from.container) && !isHeld(from.container)) return;
    const place = (end: Trace) => ({ container: end.container, position: this.traces.placeOf(end) });
    const back = cut.toReversed().flatMap((change) => (change.CreateReverseChange() as CChangesBase | null) ?? []);
    carryRest(back, { from: place(to), to: place(from) }, redo);
  }

  /** What brings back what a change has removed, or removes what it has added, wherever that is by now. */
  private reverse(change: ContentChange): ContentChange[] {
    const isBack = !change.IsAdd();
    const isInItself = ({ item, container }: Trace): boolean => isWithin(container, new Set([item!]));
    const traces = (this.touched.get(change as unknown as CChangesBase) ?? []).filter(
      (trace) => trace.isThere !== isBack && !this.staying.has(trace.item!) && !(isBack && isInItself(trace)),
    );
    return [...new Set(traces.map(({ container }) => container))].map((container) => {
      const places = this.traces.placesOf(container, new Set(traces));
      const back = changeFor(container, change.CreateReverseChange() as unknown as ContentChange);
      return Object.assign(back, {
        Class: container,
        Items: places.map(([item]) => item),
        PosArray: places.map(([, position]) => position),
        UseArray: true,
      });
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
    for (const object of [...this.filled.keys(), ...this.staying])
      if (!isEmpty(object))
        for (let one: object | null = object; one && !filled.has(one); one = holderOf(one)) filled.add(one);
    return filled;
  }
}

const isReversal = (change: CChangesBase): boolean =>
  change instanceof CChangesTableIdDescription && change.Description === historydescription_Collaborative_Reversal;
