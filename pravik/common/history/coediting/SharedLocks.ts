import { historyitem_ParaRun_ReviewType, historyitem_Slide_Comments } from '../../base/codes/historyItems.ts';
import { reviewtype_Remove } from '../../base/codes/textFormatting.ts';
import { g_oTableId } from '../../base/globals.ts';
import type { CChangesBase } from '../changes/CChangesBase.ts';
import { CChangesBaseProperty } from '../changes/CChangesBaseProperty.ts';
import type { CChangesContentBase } from '../changes/CChangesContentBase.ts';
import { CChangesTableIdAdd } from '../changes/CChangesTableId.ts';
import { type CLock, c_oKweLockTypes } from './CLock.ts';
import { asCut, hasDrawings, isWithin } from './containers.ts';
import { areOfComments } from './onlyComments.ts';
import type { EditorMessage, SessionMessage } from './sessionMessages.ts';

// Who keeps his changes back until he saves holds what he has changed: others leave it alone until they have seen it. What
// a step needs follows from its changes. It is asked for while the person goes on.
//
// Who shares at once asks by sending his changes: the list has one of them first, who names what they concern. Others who
// have changed the form of the same things meanwhile take that back. So nobody waits, and nobody who has vanished holds
// anything. Words give way to nobody.

/** What is known of anything that changes, by which the thing is found that is held for it. */
interface Changed {
  IsParaEnd?(): boolean;
  Get_Id?(): string;
  GetId?(): string;
  IsRun?(): boolean;
  IsParagraph?(): boolean;
  IsTable?(): boolean;
  GetTable?(): Changed | null;
  GetAllParagraphs?(selector: { All: true }): readonly Changed[];
  readonly Paragraph?: Changed | null;
  readonly Parent?: Changed | null;
  /** Parts of drawings have it, up to the slide or the text. */
  readonly parent?: Changed | null;
  readonly cSld?: object;
  /** What a connector is joined to. */
  getStCxnId?(): string | null;
  getEndCxnId?(): string | null;
  readonly Content?: readonly { IsParaEnd?(): boolean }[];
}

const itemsOf = (change: CChangesBase): readonly Changed[] =>
  (change as unknown as CChangesContentBase<object, Changed>).Items;

const isMark = (item: { IsParaEnd?(): boolean }): boolean => item.IsParaEnd?.() === true;

const idOf = (object: Changed): string => object.Get_Id?.() ?? object.GetId?.() ?? '';

/** A paragraph, a table, a whole drawing, a slide, or what has changed itself. */
function heldFor(object: Changed): Changed {
  if (object.IsParagraph?.()) return object;
  const paragraph = object.Paragraph ?? (object.Parent?.IsParagraph?.() ? object.Parent : null);
  if (paragraph) return paragraph;
  const table = object.GetTable?.();
  if (table) return table;
  let whole = object;
  while (whole.parent && !whole.parent.cSld && !whole.parent.IsParagraph?.()) whole = whole.parent;
  return whole;
}

/** Letters come or go, and runs that have none any more. */
const isOfLetters = (change: CChangesBase, isOfRun: boolean): boolean =>
  change.IsContentChange() &&
  (isOfRun || (!change.IsAdd() && itemsOf(change).every((item) => item.IsRun?.() && !item.Content?.length)));

/** The drawings of which only the order has changed: that is in nobody's way. */
function reorderedBy(changes: readonly CChangesBase[]): Set<Changed> {
  const removed = new Map<Changed, object>();
  const reordered = new Set<Changed>();
  for (const change of changes) {
    const owner = change.GetClass();
    if (!change.IsContentChange() || !hasDrawings(owner)) continue;
    for (const item of itemsOf(change))
      if (!change.IsAdd()) removed.set(item, owner);
      else if (removed.get(item) === owner) reordered.add(item);
  }
  return reordered;
}

/** Whether a connector has gone along with what it is joined to. Wherever others put that, it can lead there. */
function isFollowing(id: string, held: ReadonlySet<string>): boolean {
  const connector = g_oTableId.Get_ById<Changed>(id);
  return held.has(connector?.getStCxnId?.() ?? '') || held.has(connector?.getEndCxnId?.() ?? '');
}

/** The ids of all that others must not hold while these changes are made. Letters alone hold nothing, where that is said. */
export function heldByChanges(changes: readonly CChangesBase[], areLettersFree: boolean): Set<string> {
  const held = new Set<string>();
  const made = new Set<string>();
  const reordered = areLettersFree ? reorderedBy(changes) : null;
  for (const change of changes) {
    if (change instanceof CChangesTableIdAdd) {
      if (change.Object) made.add(change.Object.Get_Id());
      continue;
    }
    // Comments of one slide are in nobody's way.
    if (change.Type === historyitem_Slide_Comments) continue;
    const owner = change.GetClass() as Changed;
    if (reordered?.has(owner) && change instanceof CChangesBaseProperty && change.New === change.Old) continue;
    const isOfRun = owner.IsRun?.() === true;
    // In texts, new letters hold what has come into a group, or out of one: it is known by itself.
    if ('spTree' in owner && change.IsContentChange())
      for (const item of itemsOf(change)) if (!reordered?.has(item)) held.add(idOf(item));
    if (!change.IsContentChange() || isOfRun || owner.IsParagraph?.()) {
      if (!areLettersFree || !isOfLetters(change, isOfRun)) held.add(idOf(heldFor(owner)));
    } else if (!change.IsAdd()) {
      // What is put somewhere is in nobody's way.
      for (const item of itemsOf(change)) {
        if (reordered?.has(item)) continue;
        held.add(idOf(heldFor(item)));
        for (const paragraph of item.GetAllParagraphs?.({ All: true }) ?? []) held.add(idOf(paragraph));
      }
      // The rows of a table that has become one with another are held there.
      if (owner.IsTable?.() && !owner.Content?.length) held.add(idOf(owner));
    }
  }
  for (const id of made) held.delete(id);
  held.delete('');
  if (areLettersFree) for (const id of [...held]) if (isFollowing(id, held)) held.delete(id);
  return held;
}

/** The changes but for those that only carry something from one run into another. */
export function* withoutCuts(changes: readonly CChangesBase[]): Generator<CChangesBase> {
  let isInCut = false;
  for (const change of changes) {
    const cut = asCut(change);
    if (cut) isInCut = cut.getCut() !== null;
    else if (!isInCut) yield change;
  }
}

type PropertyChange = CChangesBaseProperty<object, unknown>;

/** Whether somebody strikes out text, as who takes it away does while changes are tracked. */
export const isStriking = (change: CChangesBase): boolean =>
  change.Type === historyitem_ParaRun_ReviewType &&
  (change as CChangesBase & { readonly New?: { readonly Type?: number } }).New?.Type === reviewtype_Remove;

/** Whether somebody has written, pasted or inserted something. */
export const isOfWords = (changes: readonly CChangesBase[]): boolean =>
  areOfComments(changes) ||
  [...withoutCuts(changes)].some((change) => {
    if (!change.IsContentChange() || !change.IsAdd()) return false;
    const owner = change.GetClass() as Changed;
    return owner.IsRun?.() ? itemsOf(change).some((item) => !isMark(item)) : 'linkAround' in owner;
  });

/** Whether something that was made has words by now, which would be gone with it. What the person has done `later` may be in it. */
export function haveWords(changes: readonly CChangesBase[], later: readonly CChangesBase[]): boolean {
  const halves = new Set(changes.map((change) => asCut(change)?.getCut()?.to.container));
  const made = changes.flatMap((change) => (change instanceof CChangesTableIdAdd && (change.Object as Changed)) || []);
  if (made.some((one) => one.IsRun?.() && !halves.has(one) && one.Content?.some((item) => !isMark(item)))) return true;
  // The second half of a line goes back to the first one with all its words.
  const wholes = new Set<object>(made.filter((one) => !one.IsRun?.() && !one.IsParagraph?.()));
  return later.some((change) => {
    const owner = change.GetClass() as Changed;
    const isLetters = owner.IsRun?.() && change.IsContentChange() && change.IsAdd();
    return isLetters && !itemsOf(change).every(isMark) && isWithin(owner, wholes);
  });
}

/**
 * Tells of a step whether it only adds things, and gives looks that others have not given otherwise at the same moment. What they
 * have given and put back has been as it was all the time; what stands in a part that they have replaced, nobody would see.
 */
export function roomBeside(others: readonly CChangesBase[]): (changes: readonly CChangesBase[]) => boolean {
  const given = new Map<object, Map<number, { readonly first: PropertyChange; readonly now: unknown }>>();
  // A text that was cut off from another one only looks as that did.
  for (const change of withoutCuts(others)) {
    if (!(change instanceof CChangesBaseProperty)) continue;
    const values = given.get(change.Class) ?? new Map();
    const first = values.get(change.Property)?.first ?? change;
    given.set(change.Class, values.set(change.Property, { first, now: change.New }));
  }
  const replaced = new Set<unknown>();
  for (const [owner, values] of given)
    for (const { first, now } of values.values()) {
      const { Old: part } = first;
      if (part !== now && part instanceof Object && (part as Changed).parent === owner) replaced.add(part);
    }
  const isSeen = (thing: Changed): boolean => {
    for (let one: Changed | null | undefined = thing; one; one = one.parent) if (replaced.has(one)) return false;
    return true;
  };
  const isFree = (change: PropertyChange): boolean => {
    const value = given.get(change.Class)?.get(change.Property);
    if (!isSeen(change.Class)) return false;
    if (!value) return true;
    const { first, now } = value;
    return first.isFrom(now) || change.isTo(now) || change.joinWith(first.Old, now) !== undefined;
  };
  return (changes) => {
    const made = new Set<object>();
    for (const change of changes) if (change instanceof CChangesTableIdAdd && change.Object) made.add(change.Object);
    return [...withoutCuts(changes)].every((change) => {
      if (change instanceof CChangesTableIdAdd || made.has(change.GetClass())) return true;
      if (change.IsContentChange()) return change.IsAdd() && itemsOf(change).every((item) => made.has(item));
      return change instanceof CChangesBaseProperty && isFree(change);
    });
  };
}

type Answer = Extract<SessionMessage, { type: 'getLock' | 'releaseLock' }>;

export class SharedLocks {
  member = '';
  protected readonly holders = new Map<string, string>();
  /** What this person has asked for, or has. */
  protected readonly own = new Set<string>();
  /** What he was not given, with who was faster; null where that one is done with it, and his changes are not here yet. */
  readonly refused = new Map<string, string | null>();

  constructor(protected readonly tell: (message: EditorMessage) => void) {}

  /** Nobody holds anything. */
  get isEmpty(): boolean {
    return this.holders.size === 0;
  }

  heldByOthers(): Map<string, string[]> {
    const held = new Map<string, string[]>();
    for (const [id, member] of this.holders) {
      if (member === this.member) continue;
      const ids = held.get(member);
      if (ids) ids.push(id);
      else held.set(member, [id]);
    }
    return held;
  }

  /** Who else holds one of these things. */
  findOther(ids: Iterable<string>): string | null {
    for (const id of ids) {
      const holder = this.holders.get(id);
      if (holder !== undefined && holder !== this.member) return holder;
    }
    return null;
  }

  claim(ids: Iterable<string>, base: number): void {
    const wanted = [...ids].filter((id) => !this.own.has(id));
    for (const id of wanted) this.own.add(id);
    if (wanted.length) this.tell({ type: 'getLock', base, block: wanted.map((guid) => ({ guid })) });
  }

  take(answer: Answer): void {
    if (answer.type === 'getLock')
      for (const [id, { member }] of Object.entries(answer.locks)) {
        this.hold(id, member);
        if (member !== this.member && this.own.delete(id)) this.refused.set(id, member);
      }
    else
      for (const id of answer.locks) {
        const holder = this.holders.get(id);
        const wasWanted = (holder === undefined || holder === this.member) && this.own.delete(id);
        if (wasWanted && holder === undefined) this.refused.set(id, null);
        this.hold(id, null);
      }
  }

  private hold(id: string, member: string | null): void {
    if (member === null) this.holders.delete(id);
    else this.holders.set(id, member);
    const lock = g_oTableId.Get_ById<{ Lock?: CLock }>(id)?.Lock;
    if (!lock?.Set_Type) return;
    const { kLockTypeMine, kLockTypeNone, kLockTypeOther } = c_oKweLockTypes;
    lock.Set_UserId(member);
    lock.Set_Type(member === null ? kLockTypeNone : member === this.member ? kLockTypeMine : kLockTypeOther);
  }

  /** All that the person holds: it is free once others have his changes. */
  get held(): string[] {
    return [...this.own];
  }
}
