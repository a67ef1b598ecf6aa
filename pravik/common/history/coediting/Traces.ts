import { historydescription_Collaborative_Reversal } from '../../base/codes/historyDescriptions.ts';
import type { CChangesBase } from '../changes/CChangesBase.ts';
import { CChangesBaseProperty } from '../changes/CChangesBaseProperty.ts';
import { CChangesTableIdDescription } from '../changes/CChangesTableId.ts';
import type { ContentChange } from './CContentChanges.ts';
import { asCut, type Cut, containerOf, holdersOf, isLine, ownerOf } from './containers.ts';

// A step is taken back where it was made, though others have gone on since. Between which letters, runs or rows that is, the
// numbers of places don't tell any more: much of what stood there may be gone. So all that stands or has stood somewhere
// leaves a trace. What is gone keeps its place among the rest, and goes along with it where a text is parted or joined.

/** Whether a step begins here that takes another one back. */
export const isReversal = (change: CChangesBase): boolean =>
  change instanceof CChangesTableIdDescription && change.Description === historydescription_Collaborative_Reversal;

/** One of the steps that are looked at. */
export interface Step {
  readonly index: number;
  /** Who has made it, of the others. */
  readonly member: string | undefined;
  /** It took another step back. */
  readonly isReversal: boolean;
}

/** An item of a container, or several of which only the number is known. */
export class Trace {
  /** What has put it there or taken it away. */
  step: Step | null = null;
  change: ContentChange | null = null;
  /** Where it was until it was put here, if it was not taken away before. */
  former: Trace | null = null;
  /** What has taken it away last, or had done so before it was put here. */
  removal: CChangesBase | null = null;
  /** Whether the same step has taken it from another place. */
  isCarried = false;
  /** Whether the person himself has made it. */
  isOwn = false;
  /** Here a text was cut off, or begins what was cut off from another one: as long as that has not come back. */
  end: 'off' | 'on' | null = null;
  /** Where a text that was cut off here begins. */
  rest: Trace | null = null;

  /** Where it was first. */
  origin: object;

  constructor(
    public container: object,
    public item: object | null,
    public count = 1,
    public isThere = true,
  ) {
    this.origin = container;
  }

  /** Leaves so many items to it. Answers a trace of the others. */
  split(count: number): Trace {
    const rest = Object.assign(new Trace(this.container, null, this.count - count), { origin: this.origin });
    this.count = count;
    return rest;
  }
}

/** Stands for a line that nobody has put anywhere: it was there from the beginning. */
const untouched = {};

type Letter = Partial<Record<'Type' | 'Value', unknown>>;

/** Letters have no names: one that somebody else brings back is another object. */
export function isAlike(one: object | null, other: object): boolean {
  if (!one || 'Get_Id' in other) return false;
  const [{ Type, Value }, like] = [one as Letter, other as Letter];
  return Type === like.Type && Value === like.Value;
}

/** An empty paragraph, row or run is nothing that anybody would miss. */
export function isSomething(thing: object): boolean {
  const { Content, IsParaEnd } = thing as { Content?: unknown; IsParaEnd?(): boolean };
  if (!Content) return !IsParaEnd?.call(thing);
  return Array.isArray(Content) ? Content.some(isSomething) : isSomething(Content);
}

export class Traces {
  private readonly lists = new Map<object, Trace[]>();
  /** The last trace of each thing that has a name. */
  private readonly known = new Map<object, Trace>();
  private cut: (Cut & { count: number }) | null = null;
  /** The text from which the last one was cut off. */
  private source: { readonly of: object; readonly container: object } | null = null;
  /** For things into which something was put, from where that had just been taken: a new line has the end of the one it was parted from. */
  private readonly sources = new Map<object, object>();
  step: Step = { index: 0, member: undefined, isReversal: false };

  private listOf(container: object): Trace[] {
    let list = this.lists.get(container);
    if (!list) {
      list = [new Trace(container, null, Number.POSITIVE_INFINITY)];
      this.lists.set(container, list);
    }
    return list;
  }

  /** Where a trace is in what stands there now. */
  placeOf(trace: Trace): number {
    let position = 0;
    for (const one of this.listOf(trace.container)) {
      if (one === trace) break;
      if (one.isThere) position += one.count;
    }
    return position;
  }

  /** Some of the traces in a container, in their order, each with its place once those before it are removed, or back. */
  placesOf(container: object, traces: readonly Trace[]): [item: object, position: number][] {
    const places: [object, number][] = [];
    const chosen = new Set(traces);
    let position = 0;
    for (const trace of this.listOf(container)) {
      if (chosen.has(trace)) places.push([trace.item!, position]);
      if (chosen.has(trace) !== trace.isThere) position += trace.count;
    }
    return places;
  }

  /** The first of some traces, in their order. */
  firstOf(container: object, traces: { has(trace: Trace): boolean }): Trace | undefined {
    return this.listOf(container).find((trace) => traces.has(trace));
  }

  /** What stands behind a trace by now. */
  nextOf(trace: Trace): Trace | undefined {
    const list = this.listOf(trace.container);
    return list.slice(list.indexOf(trace) + 1).find(({ isThere }) => isThere);
  }

  /** What has the text that was cut off from another one. */
  cutFrom(text: object): object[] {
    return this.listOf(text).flatMap(({ end, rest }) => (end === 'off' && rest ? rest.container : []));
  }

  /** Where a thing was put last, if it is still there. */
  find(item: object): Trace | null {
    const trace = this.known.get(item);
    return trace?.isThere ? trace : null;
  }

  /** Where a thing was taken away, if it is nowhere else. */
  findGone(item: object): Trace | null {
    const trace = this.known.get(item);
    return trace && !trace.isThere ? trace : null;
  }

  /**
   * The containers in which something stands that others have put there after a step, which has put there some things: `own`
   * are the traces of these, which the person may have taken from there and brought back since.
   */
  findForeign(after: number, isPut: (thing: object) => boolean, own: ReadonlySet<Trace | null>): object[] {
    const isMade = (container: object): boolean => {
      for (const one of holdersOf(ownerOf(container)))
        if (isPut(one) || this.known.has(one)) return isPut(one) || this.known.get(one)!.isOwn;
      return false;
    };
    const isForeign = (trace: Trace): boolean => {
      const { item, count, isThere, isOwn, origin, step } = trace;
      if (own.has(trace) && step?.member === undefined) return false;
      if (!item) return isThere && count < Number.POSITIVE_INFINITY && !isMade(origin);
      // So is what he has written there himself since, where a step before that gives way.
      const isWritten = !('Get_Id' in item);
      return isThere && (!isOwn || isWritten) && (step?.index ?? 0) > after && isSomething(item);
    };
    return [...this.lists].flatMap(([container, list]) => (list.some(isForeign) ? container : []));
  }

  /** The index of what stands at a position. What has gone from there comes before it. */
  private seek(list: Trace[], position: number): number {
    let left = position;
    for (let index = 0; index < list.length; index++) {
      const trace = list[index]!;
      if (!trace.isThere) continue;
      if (left === 0) return index;
      if (left < trace.count) {
        list.splice(index + 1, 0, trace.split(left));
        return index + 1;
      }
      left -= trace.count;
    }
    return list.length;
  }

  beginStep(isReversal: boolean, member?: string): void {
    this.step = { index: this.step.index + 1, member, isReversal };
  }

  /** A change has been made. Answers the traces of what it has added or removed, or of the two ends of what it has cut. */
  pass(change: CChangesBase, isMending = false): Trace[] {
    const marker = asCut(change);
    if (marker) {
      const cut = marker.getCut();
      const made = !cut && this.cut ? this.carry(this.cut) : [];
      if (cut) this.source = { of: cut.to.container, container: cut.from.container };
      this.cut = cut && { ...cut, count: 0 };
      return made;
    }
    if (change instanceof CChangesBaseProperty && this.step.member !== undefined && !this.cut)
      this.restyle(change.Class);
    if (!change.IsContentChange()) return [];
    const content = change as unknown as ContentChange;
    if (this.cut) {
      if (!change.IsAdd()) this.cut.count = content.Items.length;
      return [];
    }
    const container = containerOf(content);
    const list = this.listOf(container);
    return content.ConvertToSimpleActions().map(({ Item, Pos, Add }) => {
      const at = this.seek(list, Pos);
      const former = this.find(Item);
      const gone = Add ? this.findGone(Item) : null;
      if (gone?.step === this.step) this.sources.set(container, gone.container);
      const trace = Add ? this.add(list, at, container, Item) : this.remove(list, at, Item);
      const isCarried = former !== null || (gone?.step === this.step && gone !== trace);
      Object.assign(trace, { step: this.step, change: content, removal: Add ? (gone?.removal ?? null) : change });
      if (Add) Object.assign(trace, { former, isCarried });
      if ('Get_Id' in Item) this.follow(Item, trace, isMending);
      return trace;
    });
  }

  private add(list: Trace[], at: number, container: object, item: object): Trace {
    const { isReversal, member } = this.step;
    const isBack = ({ step, item: former }: Trace): boolean =>
      isReversal && step !== this.step && step?.member === member && isAlike(former, item);
    let former: Trace | null = null;
    let place = at;
    let source = this.sourceBefore(list, at, item);
    for (let index = at - 1; index >= 0 && !list[index]!.isThere; index--) {
      const trace = list[index]!;
      // What one has put elsewhere may come from there to where another has put its neighbours.
      if (trace.item === item && (trace.origin === container || !this.find(item))) {
        former = trace;
        // Who takes a move back has just taken it from there.
        if (!isReversal || trace.step !== this.step) break;
        continue;
      }
      // Who takes back several steps begins with the last one.
      if (isBack(trace) && (!former || trace.step!.index >= former.step!.index)) former = trace;
      // Who leads back to an earlier moment may take away what others have brought back, and bring back what it was.
      else if (isReversal && trace.step === this.step && isAlike(trace.item, item)) former ??= trace;
      // What is put where a text was cut off stays with it, and what others have put elsewhere comes back behind it.
      const isElsewhere = trace.item !== null && this.find(trace.item) !== null;
      if (trace.end === 'off' || (isElsewhere && list.some(({ isThere }, i) => isThere && i < index))) place = index;
      // So does a line that was joined to another one, where that is parted again before it.
      else if (trace.item && this.homeOf(trace.item) === item) place = index;
      if (!source) continue;
      // What was joined to the text since has come from behind that.
      const begin = trace.item && this.beginOf(trace.item);
      const isInSource =
        begin?.container === source || (source === untouched && !!begin && !this.known.has(begin.container));
      if (!isInSource) place = index;
      if (isInSource || (begin?.container === item && !this.placeOf(begin))) source = null;
    }
    if (former) return Object.assign(former, { item, isThere: true });
    const trace = new Trace(container, item);
    trace.isOwn = this.known.get(item)?.isOwn ?? member === undefined;
    list.splice(place, 0, trace);
    return trace;
  }

  /** The text from which a new one was cut off, where that comes right behind it: before what has gone from there. */
  private sourceBefore(list: readonly Trace[], at: number, item: object): object | null {
    const isCutOff = this.source?.of === item;
    if (!(isCutOff || isLine(item)) || this.known.has(item)) return null;
    const before = list.slice(0, at).findLast(({ isThere }) => isThere);
    // An empty line has nothing of the one behind which somebody has begun it.
    const container = isCutOff ? this.source!.container : (this.sources.get(item) ?? before?.item ?? untouched);
    return before && (before.item ?? container) === container ? container : null;
  }

  /** The first thing that has stood in a container, where it is by now. */
  private beginOf(container: object): Trace | null | undefined {
    for (const { item, rest, isThere } of this.lists.get(container) ?? []) {
      // The letters of a run may have gone back to where they were cut off.
      const trace = rest ?? (item && this.find(item));
      if (trace || isThere) return trace;
    }
    return undefined;
  }
  private homeOf(container: object): object | undefined {
    return this.beginOf(container)?.container;
  }

  private remove(list: Trace[], at: number, item: object): Trace {
    const trace = list[at] ?? new Trace({}, item);
    if (trace.count > 1) list.splice(at + 1, 0, trace.split(1));
    // Letters that have left a run in which nothing is left go back to it where they are: behind what was put before them.
    const home = this.homeOf(item);
    const goal = home ? list.findIndex((one) => one.isThere && one.item === home) : -1;
    if (goal > at) list.splice(goal - 1, 0, ...list.splice(at, 1));
    return Object.assign(trace, { item, isThere: false });
  }

  /** What has gone from behind a thing follows it when somebody puts it elsewhere. */
  private follow(item: object, trace: Trace, isMending: boolean): void {
    const other = this.known.get(item);
    // It may be put elsewhere before it is taken away.
    if (other && !trace.isOwn) other.isOwn = false;
    // Who had put it elsewhere without knowing of others' place for it has left it there, too.
    const isLeft = !trace.isThere && trace.former?.isThere && trace.former.item === item;
    if (trace.isThere || !other?.isThere) this.known.set(item, isLeft ? trace.former! : trace);
    if (!other || other === trace || other.isThere === trace.isThere || other.step !== this.step) return;
    // Whoever carries a thing to another text takes that along; what makes steps whole only puts lines of one text in order.
    const isWithin = other.container === trace.container;
    if (isMending !== isWithin) return;
    const [from, to] = trace.isThere ? [other, trace] : [trace, other];
    const [source, goal] = [from, to].map(({ container }) => this.listOf(container)) as [Trace[], Trace[]];
    const isGone = ({ isThere, step, item }: Trace): boolean => !isThere && step !== this.step && item !== to.container;
    const start = source.indexOf(from) + 1;
    let end = start;
    while (source[end] && isGone(source[end]!)) end++;
    const taken = source.splice(start, end - start);
    for (const one of taken) one.container = to.container;
    const at = goal.indexOf(to);
    // A line that goes further down stays before what has gone from there.
    let first = at;
    while (isWithin && first > start && isGone(goal[first - 1]!)) first--;
    goal.splice(first, at - first + 1, to, ...taken, ...goal.slice(first, at));
  }

  /** Others have given a text another look: what has gone from its end belongs to what they have cut off there for that. */
  private restyle(text: object): void {
    const list = this.lists.get(text) ?? [];
    const end = list.findIndex((trace) => trace.end === 'off');
    const rest = list[end]?.rest;
    if (!rest) return;
    const start = list.slice(0, end).findLastIndex(({ isThere }) => isThere) + 1;
    const gone = list.splice(start, end - start);
    for (const trace of gone) trace.container = rest.container;
    const goal = this.listOf(rest.container);
    goal.splice(goal.indexOf(rest) + 1, 0, ...gone);
  }

  /** The ends of a cut have no width. */
  private carry({ from, to, count }: Cut & { count: number }): Trace[] {
    const source = this.listOf(from.container);
    // Who parts an emptied line carries nothing: what has gone from there stays.
    let start = from.position === 0 && count ? 0 : this.seek(source, from.position);
    const goal = this.listOf(to.container);
    const isNew = goal.length === 1 && goal[0]!.count === Number.POSITIVE_INFINITY;
    // What comes back to where it was cut off brings all that has gone from it.
    for (let index = start - 1; index >= 0 && !source[index]!.isThere; index--) if (!source[index]!.item) start = index;
    // What others have cut off from another text begins where it did, though all of it is cut off once more.
    if (isNew) for (let at = start; source[at]?.end; at++) if (source[at]!.end === 'on') start = at + 1;
    let left = count;
    let end = start;
    for (; end < source.length; end++) {
      const trace = source[end]!;
      if (!trace.isThere) continue;
      if (!left) break;
      if (trace.count > left) source.splice(end + 1, 0, trace.split(left));
      left -= trace.count;
    }
    const ends = [from.container, to.container].map((container) => new Trace(container, null, 0, false));
    ends[0]!.end = 'off';
    ends[1]!.end = 'on';
    ends[0]!.rest = ends[1]!;
    const carried = source.splice(start, end - start, ends[0]!);
    const first = carried.findIndex(({ isThere }) => isThere);
    for (const [index, trace] of carried.entries()) {
      trace.container = to.container;
      // What begins further behind only goes along.
      if (trace.end && (first < 0 || index < first)) trace.step = this.step;
    }
    const at = this.seek(goal, to.position);
    const [begin] = carried;
    const before = goal.slice(0, at).findLast((trace) => trace.isThere || trace.end === 'off');
    if (begin?.end === 'on' && before?.end === 'off') begin.end = before.end = null;
    goal.splice(at, 0, ends[1]!, ...carried);
    return ends;
  }
}
