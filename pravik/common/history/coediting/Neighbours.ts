import type { CChangesBase } from '../changes/CChangesBase.ts';
import { CChangesTableIdAdd } from '../changes/CChangesTableId.ts';
import type { ContentChange } from './CContentChanges.ts';
import {
  asCut,
  changeAt,
  containerOf,
  contentOf,
  hasDrawings,
  holderOf,
  holdersOf,
  isEmpty,
  isHeld,
  isOfText,
  isWithin,
} from './containers.ts';
import { Emptied } from './Emptied.ts';
import { isSomething } from './Traces.ts';

// A letter has its place in a run. A run, a paragraph or a row stands behind another one, and is put behind that again when
// it is made on top of others' changes. Where these have parted a text, its end is in what they have cut off.

/** What a change cuts off from a text, to put it into another one: all behind some item. */
interface Tail {
  readonly origin: object;
  /** What stands before it where it is put, or that text itself. */
  readonly goal: object;
  /** What has the rest of the text by now, and what that is. */
  from: object;
  items: readonly object[];
  isPlaced: boolean;
  /** The person has taken away what stood before it: what others write there stays, and doesn't go along. */
  readonly isBehindEmptied: boolean;
}

const isEnd = (item: object | undefined): boolean =>
  (item as { IsParaEnd?(): boolean } | undefined)?.IsParaEnd?.() === true;
/** Whether a change takes the end of a paragraph out of its run. */
const takesEnd = (change: CChangesBase): boolean =>
  change.IsContentChange() && !change.IsAdd() && isEnd((change as unknown as ContentChange).Items.at(-1));

/** What stands in a text like this one: others may have put a link around an item of a paragraph. */
function itemOfSuch(text: object, item: object): object {
  for (let one = item, holder = holderOf(one); holder; one = holder, holder = holderOf(one))
    if (holder.constructor === text.constructor) return one;
  return item;
}

/** What a link or a control has held may go on in the paragraph around it, but nothing in a text stands behind that. */
const areOfOneKind = (text: object, rest: object): boolean => isOfText(text) === isOfText(rest);

/** What stood before the items of each removal when that was made. All of these changes have been made since. */
function formerNeighbours(changes: readonly CChangesBase[]): Map<CChangesBase, object | undefined> {
  const before = new Map<CChangesBase, object | undefined>();
  const lists = new Map<object, object[]>();
  for (const change of changes.toReversed()) {
    if (!change.IsContentChange()) continue;
    const content = change as unknown as ContentChange;
    const container = containerOf(content);
    const list = lists.get(container) ?? [...contentOf(container)];
    lists.set(container, list);
    if (!change.IsAdd()) before.set(change, list[content.GetMinPos() - 1]);
    for (const { Item, Pos, Add } of content.ConvertToSimpleActions().toReversed())
      if (Add) list.splice(Pos, 1);
      else list.splice(Pos, 0, Item);
  }
  return before;
}

/** The items next to which own changes have put others, or from which they have taken these away. */
export class Neighbours {
  private readonly before = new Map<CChangesBase, object | undefined>();
  /** What was put at the beginning of a text stands before this. */
  private readonly behind = new Map<CChangesBase, object>();
  private readonly tails = new Map<CChangesBase, Tail>();
  /** While changes are taken back: the next one that adds an item. */
  private readonly additions = new Map<object, CChangesBase>();

  /** Changes of steps that give way as a whole where others have written in what they take away. */
  constructor(private readonly ofWholeSteps: ReadonlySet<CChangesBase> = new Set()) {}

  /** The runs that own changes have cut. */
  private readonly parted = new Set<object>();
  /** An own change has just been taken back. */
  note(change: CChangesBase): void {
    const cut = asCut(change)?.getCut();
    if (cut) this.parted.add(cut.from.container);
    if (!change.IsContentChange()) return;
    const { Class, Items } = change as unknown as ContentChange;
    if (!Items[0] || !('Get_Id' in Items[0])) return;
    const list = contentOf(containerOf(change as unknown as ContentChange));
    const position = (change as unknown as ContentChange).GetMinPos();
    this.before.set(change, list[position - 1]);
    if (change.IsAdd()) {
      if (position === 0 && isOfText(list[0])) this.behind.set(change, list[0]!);
      for (const item of Items) this.additions.set(item, change);
      return;
    }
    const last = this.additions.get(Items.at(-1)!);
    const isOfWords = isOfText(Items[0]) || 'linkAround' in Class;
    if (last && last.Class !== Class && isOfWords && list.at(-1) === Items.at(-1)) {
      const [first = last] = Items.flatMap((item) => this.additions.get(item) ?? []);
      const tail: Tail = {
        origin: Class,
        goal: this.before.get(first) ?? first.Class,
        from: Class,
        items: [],
        isPlaced: false,
        isBehindEmptied: position > 0 && isEmpty(list[position - 1]!),
      };
      this.tails.set(change, tail);
      this.origins.set(last.Class, Class);
      for (const item of Items) if (this.additions.has(item)) this.tails.set(this.additions.get(item)!, tail);
    }
    this.emptied.note(
      change,
      Items.filter((item) => !this.additions.has(item)),
      !this.ofWholeSteps.has(change),
    );
    for (const item of Items) this.additions.delete(item);
  }

  /** What was taken away without words in it. */
  private readonly emptied = new Emptied();
  /** What has to be there again for an own change. */
  neededFor(made: CChangesBase): Iterable<CChangesBase> {
    this.unseen.delete(made.GetClass() as object);
    return this.emptied.neededFor(made, (item, list, before) => {
      // What others have cut off from a run stands behind it.
      const rest = isOfText(item) && [...this.partsOf(item)].find((part) => list.includes(part));
      if (rest) return list.indexOf(rest);
      const last = before && [before, ...this.partsOf(before)].findLast((part) => list.includes(part));
      return last ? list.indexOf(last) + 1 : 0;
    });
  }

  /** What own changes have cut each text off from. */
  readonly origins = new Map<object, object>();

  /** Where a text goes on that was cut. */
  private readonly rests = new Map<object, object>();
  private endOf(text: object): object {
    let end = text;
    for (let next = this.rests.get(end); next; next = this.rests.get(end)) end = next;
    return end;
  }
  /** What it ends with by now, or what had stood before that where others have taken it away. */
  private lastOf(text: object, coming: readonly object[] = []): object {
    const parts = [text, ...this.partsOf(text)];
    const end = parts.findIndex((part) => coming.includes(part));
    for (const part of parts.slice(0, end < 0 ? undefined : end).reverse())
      for (let one: object | undefined = part; one; one = this.former.get(one)) if (isHeld(one)) return one;
    return text;
  }
  private goOn(text: object, next: object | undefined): void {
    const end = this.endOf(text);
    if (next && areOfOneKind(text, next) && ![next, ...this.partsOf(next)].includes(end)) this.rests.set(end, next);
  }

  /** What others have cut off from a text, one behind the other. */
  *partsOf(text: object): Generator<object> {
    for (let next = this.rests.get(text); next; next = this.rests.get(next)) yield next;
  }

  /** What others have made, and no own change is about. */
  private readonly unseen = new Set<object>();
  /** What others have taken away. */
  private readonly gone = new Set<object>();
  isGone(thing: object): boolean {
    return [...holdersOf(thing)].some((one) => this.gone.has(one));
  }

  /**
   * What stays where it is: texts whose words own changes have put into one that others have taken away, and those in which
   * these have written.
   */
  private readonly kept = new Set<object>();
  /** Whether a thing stays that an own change is about to take away. */
  keeps(change: CChangesBase, item: object): boolean {
    if (this.emptied.isWritten(change, item)) this.kept.add(item);
    return this.kept.has(item);
  }

  /** Where the ends of paragraphs were that others have taken away. */
  private readonly ends = new Map<object, object>();
  /** The runs that had such an end until others took it out of them. */
  private readonly formerEnds = new Set<object>();
  private endsParagraph(item: object): boolean {
    return isEnd(contentOf(item).at(-1)) || this.formerEnds.has(item);
  }
  /** Others have made these changes, of which the `standing` ones are passed then, one by one. */
  expect(standing: readonly CChangesBase[], all: readonly CChangesBase[]): void {
    for (const change of standing) if (takesEnd(change)) this.formerEnds.add(change.Class);
    this.beforeRemoved = formerNeighbours(all);
  }
  private beforeRemoved: ReadonlyMap<CChangesBase, object | undefined> = new Map();
  /** Others have made a change. */
  pass(change: CChangesBase): void {
    const cut = asCut(change)?.getCut();
    if (cut) this.partedByOthers(cut.from.container, cut.to.container);
    this.emptied.pass(change, this.beforeRemoved.get(change));
    if (takesEnd(change)) this.formerEnds.delete(change.Class);
    if (change instanceof CChangesTableIdAdd && change.Object) this.unseen.add(change.Object);
    if (!change.IsContentChange()) return;
    const { Items } = change as unknown as ContentChange;
    const last = Items.at(-1);
    if (last && 'Get_Id' in last)
      for (const item of Items) {
        // A drawing comes into a group, or out of one, before it is taken from where it was.
        const isThere = change.IsAdd() || ('spPr' in item && isHeld(item));
        this.gone[isThere ? 'delete' : 'add'](item);
      }
    if (isOfText(last))
      for (const item of Items)
        if (change.IsAdd()) this.former.delete(item);
        else this.former.set(item, this.beforeRemoved.get(change));
    if (!isOfText(last) || !this.endsParagraph(last!)) return;
    const origin = this.ends.get(last!);
    if (!change.IsAdd()) this.ends.set(last!, change.Class);
    else if (origin) this.partedByOthers(origin, change.Class);
  }

  /** Where others have taken away parts of a text, and what had stood before them there. */
  private readonly former = new Map<object, object | undefined>();
  private partedByOthers(text: object, rest: object): void {
    if (text === rest || !areOfOneKind(text, rest)) return;
    // It may come back to where it was cut off.
    if ([...this.partsOf(rest)].includes(text)) this.rests.delete(rest);
    const next = this.rests.get(text);
    this.rests.set(text, rest);
    // What was cut off further behind comes after it.
    this.goOn(rest, next);
  }

  /** An own change cuts a text, the end of which others may have cut off before: `now` is what it really cuts. */
  cut(text: object, now: object, rest: object): void {
    const next = this.rests.get(now);
    this.rests.delete(now);
    if (now !== text && ![...this.partsOf(text)].includes(now)) this.goOn(text, now);
    if (next !== rest) this.goOn(rest, next);
  }

  /** An own change was made anew. */
  passOwn(change: CChangesBase): void {
    const cut = asCut(change)?.getCut();
    if (cut) this.cut(cut.from.container, cut.from.container, cut.to.container);
  }

  /** What a change is by now that carries the rest of a text elsewhere; null for any other. */
  carry(change: CChangesBase): ContentChange[] | null {
    const tail = this.tails.get(change);
    if (!tail) return null;
    if (change.IsAdd()) {
      if (tail.isPlaced) return [];
      tail.isPlaced = true;
      this.cut(tail.origin, tail.from, change.Class);
      const position = (change as unknown as ContentChange).GetMinPos();
      // Others may have joined the text that it goes to with another one.
      return this.like(change, change.Class, position, tail.items).map((made) => this.place(made, change));
    }
    // Others may have parted it, and have taken away its beginning.
    const { Items } = change as unknown as ContentChange;
    const first = Items.flatMap((item) => [item, ...this.partsOf(item)]).find(isHeld) ?? Items[0];
    // What others have taken away as a whole is not brought back by who has parted it, or has joined it to another text.
    const isGone = this.isGone(tail.origin) && contentOf(tail.origin).includes(first!);
    if (isGone || this.isGone(this.lastOf(tail.goal))) {
      tail.isPlaced = true;
      if (!isGone && isSomething(tail.origin)) this.kept.add(tail.origin);
      return [];
    }
    const before = this.before.get(change);
    const last = before && this.lastOf(before);
    const start = last && itemOfSuch(tail.origin, last);
    // What others have put a link around goes along without it.
    const inner = last ? this.takeBehind(change, last, start!) : [];
    // Others may have joined all of it to another text.
    const joined = before || contentOf(tail.origin).length ? null : holderOf(first!);
    // There it may have been parted again: then it is where it belongs.
    const goals = [tail.goal, holderOf(tail.goal)].flatMap((goal) => (goal ? [goal, ...this.partsOf(goal)] : []));
    const isJoined = joined && !goals.includes(joined) && contentOf(joined).includes(first!);
    tail.from = (start && holderOf(start)) ?? (isJoined ? joined : tail.origin);
    const list = contentOf(tail.from);
    const next = start ? list.indexOf(start) + 1 : 0;
    const isApart = isJoined || (tail.isBehindEmptied && !this.parted.has(before!));
    const at = Math.max(next, isApart ? list.indexOf(first!) : 0);
    const behind = list.slice(at);
    // Where others have written something and taken it away with the text around it, nobody brings that back.
    const isDropped = this.isGone(tail.from) && behind.every((item) => this.unseen.has(item));
    const rest = isDropped ? [] : behind;
    tail.items = [...inner.flatMap((taken) => taken.Items), ...rest];
    return [...inner, ...this.like(change, tail.from, at, rest)];
  }
  /** Takes away what stands behind a thing within another one. */
  private takeBehind(change: CChangesBase, thing: object, outer: object): ContentChange[] {
    const taken: ContentChange[] = [];
    for (let one = thing, holder = holderOf(one); one !== outer && holder; one = holder, holder = holderOf(one)) {
      const list = contentOf(holder);
      const at = list.indexOf(one) + 1;
      taken.push(...this.like(change, holder, at, list.slice(at)));
    }
    return taken;
  }
  private like(change: CChangesBase, Class: object, Pos: number, Items: readonly object[]): ContentChange[] {
    if (!Items.length) return [];
    return [changeAt(Class, Pos, change as unknown as ContentChange, Items)];
  }

  /** What own changes have added elsewhere than they were to, with where that was. */
  private readonly added = new Map<object, object>();
  /** What adds something behind what it has stood behind; the change itself where that is gone. A removal takes it from there. */
  place(made: ContentChange, change: CChangesBase): ContentChange {
    if (made.IsAdd()) {
      const placed = this.placeBehind(made, change);
      if (placed.Class !== made.Class) for (const item of made.Items) this.added.set(item, made.Class);
      return placed;
    }
    const [item] = made.Items;
    const holder = this.added.get(item!) === made.Class ? holderOf(item!) : null;
    return holder ? changeAt(holder, contentOf(holder).indexOf(item!), made) : made;
  }
  private placeBehind(made: ContentChange, change: CChangesBase): ContentChange {
    const next = this.behind.get(change);
    const joined = next && this.isGone(made.Class) ? holderOf(next) : null;
    // Others have joined the text to another one.
    if (joined && joined !== made.Class && contentOf(joined).includes(next!))
      return changeAt(joined, contentOf(joined).indexOf(next!), made);
    const before = this.before.get(change);
    const end = before ? this.lastOf(before, made.Items) : undefined;
    // Others may have put it into a group.
    const neighbour = end && hasDrawings(made.Class) ? itemOfSuch(made.Class, end) : end;
    const holder = neighbour ? holderOf(neighbour) : null;
    const list = holder ? contentOf(holder) : [];
    let at = list.indexOf(neighbour!);
    // What stays, for others have written in it, is before it as well.
    while (at >= 0 && list[at + 1] && this.kept.has(list[at + 1]!)) at++;
    if (!holder || at < 0 || isWithin(holder, new Set(made.Items))) return made;
    return changeAt(holder, at + 1, made);
  }
}
