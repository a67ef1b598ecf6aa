import { historydescription_Collaborative_Reversal } from '../../base/codes/historyDescriptions.ts';
import { historyitem_ShapeSetGroup } from '../../base/codes/historyItems.ts';
import type { CChangesBase } from '../changes/CChangesBase.ts';
import { CChangesBaseProperty } from '../changes/CChangesBaseProperty.ts';
import { CChangesTableIdAdd } from '../changes/CChangesTableId.ts';
import type { ContentChange } from './CContentChanges.ts';
import type { SharedChange, SharedStep } from './CoHistory.ts';
import {
  areAlike,
  asCut,
  type Cut,
  carryRest,
  changeFor,
  contentOf,
  formerHoldersIn,
  holdersOf,
  isEmpty,
  isHeld,
  isLine,
  isOfText,
  isWithin,
  ownerOf,
} from './containers.ts';
import { madeIn } from './historySteps.ts';
import { lettersWrittenBy } from './MergedText.ts';
import type { ReadonlyChanges } from './SharedDocument.ts';
import { isOther } from './soundChanges.ts';
import { isReversal, isSomething, type Trace, Traces } from './Traces.ts';

// What a step has done is seen thing by thing, whatever changes it took: the step has removed some things, has carried others
// from one place to another, and has made new ones. Wherever they are by now,
//
// - what it has removed comes back to where it was;
// - what it has carried goes back there, with all that others have put beside it;
// - what it has made goes, unless it holds something that is not the person's own.
//
// Nothing goes to where nobody would see it, and what others' undo has brought back stays. Traces tell where things were.
//
// A property has the value that the last of those steps gives it that still stand; without any, it is what it was at first.

/** What the step has done with a thing. */
interface Way {
  /** Where it was before; null for a new one. */
  from: Trace | null;
  /** Where the step has put it last. */
  to: Trace | null;
  /** Where it has put a new one before that, as where it makes a part of a text a link. */
  first?: Trace;
  /** It has taken it away from there again, or has put it nowhere. */
  isRemoved: boolean;
}

/** Whether a step has done something, or has done it again, and has not taken it back. */
const isMaking = ({ of }: SharedStep): boolean => !of || !isMaking(of);

interface GivenValue {
  readonly value: unknown;
  /** They had given the property another one before. */
  readonly isLater: boolean;
  /** They have done more than take back what they had given it. */
  readonly isChosen: boolean;
}

/**
 * The slides, drawings and tables that a step has made, with their new parts. They go as they are, and look the same when they
 * come back: others may have written there at the same moment.
 */
export function wholeIn(changes: readonly CChangesBase[]): ReadonlySet<object> {
  const made = madeIn(changes);
  const isWhole = (thing: object): boolean =>
    made.has(thing) && ('cSld' in thing || 'spPr' in thing || 'TableGrid' in thing);
  return new Set([...made].filter((thing) => [...holdersOf(thing)].some(isWhole)));
}

/** Takes a step back although others have gone on since: what they have made of its place stays. */
export class Reversal {
  private readonly traces = new Traces();
  private readonly ways = new Map<object, Way>();
  /** All that the step has made, with the parts that nothing was ever put into. */
  private readonly fresh: ReadonlySet<object>;
  /** The ends of what the step has cut off, by the last change of each cut. */
  private readonly ends = new Map<CChangesBase, readonly Trace[]>();
  private stepIndex = 0;
  /** The newest values that others gave properties since. */
  private readonly values = new Map<object, Map<number, GivenValue>>();
  /** The texts that were cut off from others since, and look as these did. */
  private readonly parts = new Map<object, object>();
  /** What texts had been cut off from before that: they may come back there. */
  private readonly origins = new Map<object, object>();
  /** Texts that others were joined to since: a look that comes again was never meant for those. */
  private readonly grown = new Set<object>();
  /** How others have formatted each thing since. */
  readonly looks = new Map<object, CChangesBaseProperty<object, unknown>[]>();
  /** What had held the things that the step has put elsewhere: others may have left them there. */
  readonly formerHolders = new Set<object>();
  /** Lines that the step had kept though others had taken them away, and these have taken that back: they stay without it. */
  readonly staying = new Set<object>();
  /** What could not go back. */
  private readonly left = new Set<object>();
  private readonly madeInVain: ReadonlySet<object>;
  private readonly made: CChangesBase[] = [];

  /** The changes are all that have been made, from some time before the step on. */
  constructor(
    private readonly changes: readonly CChangesBase[],
    all: readonly SharedChange[],
    /** The step had taken back another one, which is made again. */
    private readonly isRedo = false,
    /** Other steps, of anybody, that don't stand, with what has taken them back. */
    stepsInVain: readonly SharedStep[] = [],
    /** What only made steps whole. */
    mending: ReadonlyChanges = new Set(),
  ) {
    const takenBack = new Set(stepsInVain.flatMap((step) => step.changes));
    const vain = stepsInVain.flatMap((step) => (isMaking(step) ? step.changes : []));
    this.madeInVain = new Set([...madeIn(vain), ...lettersWrittenBy(vain)]);
    const own = new Set(changes);
    this.fresh = madeIn(changes);
    /** What the step at hand has made. */
    const made = new Set<object>();
    const last = changes.at(-1);
    let former: SharedChange | undefined;
    let isSince = false;
    let isInCut = false;
    for (const one of all) {
      const { change, isOwn, member, step } = one;
      const isBack = isReversal(change) || step?.Description === historydescription_Collaborative_Reversal;
      if (change.IsDescriptionChange() || step !== former?.step || member !== former?.member) {
        this.traces.beginStep(isBack, member);
        made.clear();
      }
      former = one;
      const traces = this.traces.pass(change, mending.has(change));
      const cut = asCut(change)?.getCut();
      if (cut !== undefined) isInCut = cut !== null;
      if (own.has(change)) this.note(change, traces);
      else if (change instanceof CChangesTableIdAdd && change.Object) made.add(change.Object);
      // The look of a new thing is none that was given to it.
      else if (!isSince && change instanceof CChangesBaseProperty)
        this.noteFormer(change, takenBack.has(change) && !made.has(change.Class));
      // A text that was cut off from another one only begins with what that was.
      else if (isSince && !isOwn && !isInCut && change instanceof CChangesBaseProperty) this.noteValue(change);
      if (isSince && cut) this.noteCut(cut);
      else if (cut) this.origins.set(cut.to.container, cut.from.container);
      if (change === last) isSince = true;
    }
    this.keepLines(takenBack);
  }

  private keepLines(takenBack: ReadonlyChanges): void {
    for (const [item, { from, to }] of this.ways)
      if (isLine(item) && !from && !this.fresh.has(item) && to?.removal && takenBack.has(to.removal))
        this.staying.add(item);
    for (const [item, { from, to }] of this.ways)
      if (this.staying.has(item) || (from && to && this.staying.has(ownerOf(to.container)))) this.ways.delete(item);
  }

  private noteCut({ from, to }: Cut): void {
    const isBack = this.origins.get(from.container) === to.container;
    if (to.position === 0 && !isBack) this.parts.set(to.container, from.container);
    else if (from.position === 0 && this.parts.get(from.container) !== to.container) this.grown.add(to.container);
  }

  private note(change: CChangesBase, traces: readonly Trace[]): void {
    this.stepIndex = this.traces.step.index;
    if (asCut(change)) this.ends.set(change, traces);
    if (asCut(change) || !change.IsContentChange()) return;
    for (const [at, trace] of traces.entries()) {
      // A letter has no name: where it has come from is another one.
      const named = (change as unknown as ContentChange).Items[at]!;
      const item = 'Get_Id' in named ? named : trace;
      const way: Way = this.ways.get(item) ?? { from: null, to: null, isRemoved: false };
      if (change.IsAdd()) Object.assign(way, { from: way.from ?? trace.former, to: trace });
      else if (trace !== way.to) way.from ??= trace;
      else if (!way.from) way.first ??= trace;
      way.isRemoved = !way.to?.isThere;
      // What comes last is taken back first.
      this.ways.delete(item);
      if (way.from || way.first || !way.isRemoved) this.ways.set(item, way);
    }
  }

  /** What properties were before the step without what was taken back since. */
  private readonly former = new Map<object, Map<number, unknown>>();
  private noteFormer({ Class, Property, Old }: CChangesBaseProperty<object, unknown>, isTakenBack: boolean): void {
    const values = this.former.get(Class);
    if (!isTakenBack) values?.delete(Property);
    else if (!values) this.former.set(Class, new Map([[Property, Old]]));
    else if (!values.has(Property)) values.set(Property, Old);
  }

  private noteValue(change: CChangesBaseProperty<object, unknown>): void {
    const known = this.values.get(change.Class) ?? new Map<number, GivenValue>();
    const before = known.get(change.Property);
    const isChosen = before?.isChosen || !this.traces.step.isReversal;
    const given = { value: change.New, isLater: before !== undefined, isChosen };
    this.values.set(change.Class, known.set(change.Property, given));
    const looks = this.looks.get(change.Class) ?? [];
    // Who has taken back what he had made of a look before the step has done so for all letters.
    const same = looks.filter(({ Property }) => Property === change.Property);
    if (this.traces.step.isReversal && (!same.length || same[0]!.isFrom(same.at(-1)!.New))) return;
    looks.push(change);
    this.looks.set(change.Class, looks);
  }

  /** Takes the step back. Answers what it took. */
  make(): CChangesBase[] {
    this.traces.beginStep(true);
    const ways = [...this.ways].reverse();
    // What the step has taken from something new, it had made itself.
    const isGone = ({ item, origin, isThere }: Trace): boolean =>
      !isThere && !this.traces.find(item!) && !this.isNew(ownerOf(origin)) && !this.isInVain(item!);
    this.bringBack(ways.flatMap(([, { from, isRemoved }]) => (from && isRemoved && isGone(from) ? from : [])));
    this.bringParts(ways);
    this.reverseRest();
    const apart = this.findCutOff(ways);
    // Others may have taken away the end of a line. What has come in its place goes along with what is before it, if that goes.
    const isTaken = ([, { to, isRemoved }]: (typeof ways)[number]): boolean => !isRemoved && to?.isThere === false;
    const inOrder = [...ways.filter((one) => !isTaken(one)), ...ways.filter(isTaken)];
    for (const [item, { from, first, to, isRemoved }] of inOrder) {
      if (apart.has(item)) continue;
      const isHome =
        first && !isRemoved && !this.isNew(ownerOf(first.container)) && !this.isLoss(to!.container, first.container);
      const home = from ?? (isHome ? first : null);
      if (home && to) this.carryBack(item, home, to);
    }
    const made = ways.flatMap(([item, { from, to }]) => (from ? [] : (this.traces.find(item) ?? to!)));
    // A line that was begun in a step that doesn't stand goes along, once all that was joined to it has gone back.
    const sources = new Set(ways.flatMap(([, { to }]) => (to ? ownerOf(to.container) : [])));
    for (const line of sources) {
      const isEmptied = isLine(line) && this.madeInVain.has(line) && !isSomething(line);
      const trace = isEmptied && this.traces.find(line);
      if (trace) made.push(trace);
    }
    this.remove(made.filter(({ isThere }) => isThere));
    return this.made;
  }

  /** A run that the step had joined to another line and taken away there comes back with what others have cut off from it. */
  private bringParts(ways: readonly (readonly [item: object, way: Way])[]): void {
    for (const [item, { from, to, isRemoved }] of ways) {
      const home = this.traces.find(item);
      if (!from || !to || !isRemoved || to.container === from.container || home?.container !== from.container) continue;
      const texts = new Set([item]);
      for (const [part, whole] of this.parts) if (texts.has(whole)) texts.add(part);
      const along = [...texts]
        .flatMap((text) => this.traces.find(text) ?? [])
        .filter((trace) => trace.container === to.container);
      if (!along.length) continue;
      const places = this.traces.placesOf(to.container, along);
      this.put(to.container, along, places);
      const start = this.traces.placeOf(home) + 1;
      this.put(
        home.container,
        along,
        places.map(([part], at) => [part, start + at]),
      );
    }
  }

  /** What others have cut off from what the step has carried to another line: that stays there. */
  private findCutOff(ways: readonly (readonly [item: object, way: Way])[]): Set<object> {
    const carried = new Map<object, Map<Trace, Trace>>();
    for (const [item, { from, to }] of ways) {
      const now = to && isOfText(item) && this.traces.find(item);
      // What is back in its own line was not cut off.
      if (!now || now === from || !(from || this.isNew(ownerOf(to.container)))) continue;
      const known = carried.get(to.container) ?? new Map<Trace, Trace>();
      carried.set(to.container, known.set(to, now));
    }
    const apart = new Set<object>();
    for (const [container, places] of carried) {
      const first = places.get(this.traces.firstOf(container, places)!)!;
      for (const { item, container } of places.values()) if (container !== first.container) apart.add(item!);
    }
    return apart;
  }

  /** Whether it stays away: it was made in steps that don't stand, with all that is in it. */
  private isInVain(thing: object): boolean {
    return this.madeInVain.has(thing) && contentOf(thing).every((one) => !isSomething(one) || this.isInVain(one));
  }

  private isNew(thing: object): boolean {
    const way = this.ways.get(thing);
    return way ? !way.from : this.fresh.has(thing);
  }
  /** A new slide or drawing goes as a whole. Where it holds something of others, it stays as it is. */
  private isPart(thing: object): boolean {
    for (const one of holdersOf(thing)) {
      if (!this.fresh.has(one)) break;
      if (isOther(one)) return true;
    }
    return false;
  }

  private bringBack(traces: readonly Trace[]): void {
    for (const [container, places] of byContainer(traces)) {
      this.needContainer(container);
      const gone = places.filter(({ isThere }) => !isThere);
      if (gone.length) this.put(container, gone, this.traces.placesOf(container, gone));
    }
  }

  /** Others may have taken away a container since nothing was left in it. */
  private needContainer(container: object): void {
    for (const holder of holdersOf(ownerOf(container))) {
      const gone = this.traces.findGone(holder);
      if (!gone) continue;
      if (isEmpty(holder) || (isLine(holder) && !isSomething(holder))) this.bringBack([gone]);
      return;
    }
  }
  /** Whether things would be lost if they went from one container to another. */
  private isLoss(from: object, to: object): boolean {
    this.needContainer(to);
    const isGone = (container: object): boolean =>
      [...holdersOf(ownerOf(container))].some((one) => this.traces.findGone(one));
    return isGone(to) && !isGone(from);
  }

  /** A thing goes back to where it was, with what others have put around it. */
  private carryBack(item: object, home: Trace, to: Trace): void {
    const there = this.findIn(to.container, item, home) ?? this.findInPlaceOf(to, home);
    if (!there || home.isThere) return;
    const moved = there.container === home.container ? [there] : this.findAlong(there);
    const items = moved.map((trace) => trace.item!);
    if (isWithin(ownerOf(home.container), new Set(items)) || this.isLoss(there.container, home.container)) {
      this.left.add(item);
      return;
    }
    this.put(there.container, moved, this.traces.placesOf(there.container, moved));
    const start = this.traces.placeOf(home);
    this.put(
      home.container,
      [home],
      items.map((one, at) => [one, start + at]),
    );
  }

  /**
   * Where a thing is, or what stands around it by now in the container that it was put into. Others may have put it
   * elsewhere since; where their undo has brought it back, it stays, unless it has come from its first place.
   */
  private findIn(container: object, item: object, home: Trace): Trace | null {
    for (const one of holdersOf(item)) {
      const trace = this.traces.find(one);
      if (trace?.container === container) return trace;
    }
    const trace = this.traces.find(item);
    return trace?.step?.isReversal && home.isCarried ? null : trace;
  }

  /**
   * What others have joined to a line where they have taken away its end: that goes back in place of the end, unless it has
   * gone there along with what is before it.
   */
  private findInPlaceOf(gone: Trace, home: Trace): Trace | null {
    const { container, isThere } = gone;
    const next = isThere || !isLine(container) || container === home.container ? null : this.traces.nextOf(gone);
    return next?.item && (next.step?.index ?? 0) > this.stepIndex ? next : null;
  }

  /** A thing with all that has come behind it since, and before it where the container is new. */
  private findAlong(thing: Trace): Trace[] {
    const all = contentOf(thing.container);
    const place = all.indexOf(thing.item!);
    const goingAlong = (step: 1 | -1): Trace[] => {
      const along: Trace[] = [];
      for (let at = place + step; at in all; at += step) {
        const trace = this.traces.find(all[at]!);
        const isLater = (trace?.step?.index ?? 0) > this.stepIndex || this.isNew(all[at]!);
        const isCarried = this.ways.get(all[at]!)?.from;
        // It goes along with what is before it.
        if (isCarried && step < 0) return [];
        if (!trace || !isLater || isCarried) break;
        // Nobody would miss an empty one. What has gone from behind those of the step comes back to where they are.
        if (!isEmpty(all[at]!) || this.isNew(all[at]!)) along.push(trace);
      }
      return along;
    };
    const before = this.isNew(ownerOf(thing.container)) ? goingAlong(-1).reverse() : [];
    return [...before, thing, ...goingAlong(1)];
  }

  /** What was cut off goes back, and looks as before. */
  private reverseRest(): void {
    const whole = wholeIn(this.changes);
    for (let at = this.changes.length - 1; at >= 0; at--) {
      const change = this.changes[at]!;
      if (asCut(change)) {
        const end = at--;
        while (!asCut(this.changes[at]!)) at--;
        this.joinAgain(this.changes.slice(at, end + 1));
      } else if (!change.IsContentChange() && !this.isPart(change.Class) && !whole.has(change.Class)) {
        const texts = new Set([change.Class as object]);
        for (const [part, whole] of this.parts) if (texts.has(whole)) texts.add(part);
        for (const text of texts) {
          const back = this.reverseValue(change, text);
          if (back && !back.isDone()) this.redo(back);
        }
      }
    }
  }

  private joinAgain(cut: readonly CChangesBase[]): void {
    const [from, to] = this.ends.get(cut.at(-1)!) ?? [];
    // Others may have done so already, or have brought it back from there to where it was before.
    if (!from || !to || from.container === to.container || to.step?.isReversal) return;
    const place = (end: Trace) => ({ container: end.container, position: this.traces.placeOf(end) });
    // What others have given another look stays apart.
    const isApart = place(to).position === 0 && !areAlike(from.container, to.container);
    if (isApart || this.isLoss(to.container, from.container)) {
      this.left.add(to.container);
      return;
    }
    const back = cut.toReversed().flatMap((change) => (change.CreateReverseChange() as CChangesBase | null) ?? []);
    carryRest(back, { from: place(to), to: place(from) }, (change) => this.redo(change));
    // What was cut off behind that place belongs to it from now on.
    for (const part of this.traces.cutFrom(from.container))
      if (this.parts.has(part)) this.parts.set(part, from.container);
  }

  /** What is new goes, save what holds something of others. */
  private remove(made: readonly Trace[]): void {
    const held = new Set<object>();
    const own = new Set([...this.ways.values()].map(({ to }) => to));
    const foreign = this.traces.findForeign(this.stepIndex, (thing) => this.isNew(thing), own);
    for (const container of [...foreign, ...this.left])
      for (const one of holdersOf(ownerOf(container))) {
        if (held.has(one)) break;
        held.add(one);
        if (!isHeld(one)) break;
      }
    const going = made.filter(({ item }) => !held.has(item!));
    const gone = new Set(going.map(({ item }) => item!));
    // A text goes without its letters: who has written in it at the same moment finds only these again.
    const isGoing = (container: object): boolean => !isOfText(container) && isWithin(container, gone);
    for (const [container, traces] of byContainer(going))
      if (!isGoing(ownerOf(container)) && !this.isPart(ownerOf(container)))
        this.put(container, traces, this.traces.placesOf(container, traces));
  }

  private reverseValue(change: CChangesBase, thing: object): CChangesBase | null {
    if (this.isRedo && this.grown.has(thing)) return null;
    const back = change.CreateReverseChange() as CChangesBase | null;
    if (back) back.Class = thing;
    if (!(back instanceof CChangesBaseProperty)) return back;
    const { Property } = back;
    const former = this.former.get(change.Class);
    if (former?.has(Property)) back.New = former.get(Property);
    const values = this.values.get(thing);
    if (!values) return back;
    const given = values.get(Property);
    if (!given) return back;
    // What others have changed and taken back is as it was. The step may go on from there with the same property.
    const along = this.goAlong(back, given.value);
    if (along) {
      values.set(Property, { ...given, value: along.New });
      return along;
    }
    if (this.isRedo && !given.isChosen) {
      values.delete(Property);
      return back.onTopOf(given.value);
    }
    const isAsBefore = given.isLater && back.isFrom(given.value);
    if (isAsBefore) values.delete(Property);
    else values.set(Property, { ...given, isLater: false });
    return isAsBefore ? back : null;
  }

  /**
   * What the step has changed beside others goes back, and theirs stays. Places of drawings count in their group. Where the step
   * has put one into a group or taken it from there, it goes back by as much as the step has moved it: so it is seen where others
   * have put it.
   */
  private goAlong(
    back: CChangesBaseProperty<object, unknown>,
    value: unknown,
  ): CChangesBaseProperty<object, unknown> | null {
    const { Class, Old, New } = back;
    const both = back.joinWith(Old, value);
    if (both !== undefined) return Object.assign(back, { Old: value, New: both });
    if (typeof Old !== 'number' || typeof New !== 'number' || typeof value !== 'number') return null;
    const holders = new Set(holdersOf(Class));
    const isRegrouped = this.changes.some((one) => one.Type === historyitem_ShapeSetGroup && holders.has(one.Class));
    return isRegrouped ? Object.assign(back, { Old: value, New: New + value - Old }) : null;
  }

  /** Adds what has gone from a container, or removes what is there. */
  private put(container: object, [like]: readonly Trace[], places: readonly (readonly [object, number])[]): void {
    const Class = ownerOf(container);
    const change = changeFor(Class, like!.change!.CreateReverseChange() as unknown as ContentChange);
    Object.assign(change, {
      Class,
      Items: places.map(([item]) => item),
      PosArray: places.map(([, position]) => position),
      UseArray: true,
    });
    if (!change.adjust()) return;
    const made = change as unknown as CChangesBase;
    for (const holder of formerHoldersIn(made)) this.formerHolders.add(holder);
    this.redo(made);
  }
  private redo(change: CChangesBase): void {
    change.Redo();
    this.traces.pass(change);
    this.made.push(change);
  }
}

function byContainer(traces: readonly Trace[]): Map<object, Trace[]> {
  const groups = new Map<object, Trace[]>();
  for (const trace of traces) {
    const group = groups.get(trace.container);
    if (group) group.push(trace);
    else groups.set(trace.container, [trace]);
  }
  return groups;
}
