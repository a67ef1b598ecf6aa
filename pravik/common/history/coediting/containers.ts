import type { CChangesBase } from '../changes/CChangesBase.ts';
import type { ContentChange, Place } from './CContentChanges.ts';

/** Everything behind one place goes to another one. */
export interface Cut {
  from: Place;
  to: Place;
}

/** A pair of such records stands around the changes that carry something from one container into another. */
export interface CutChange extends CChangesBase<object> {
  /** What the pair carries; null on the second one. */
  getCut(): Cut | null;
  setCut(cut: Cut): void;
  /** The same change of a look, which others may have changed since: a new text gets that of the one that it is cut off from. */
  renewLook(change: CChangesBase): CChangesBase;
}

export const asCut = (change: CChangesBase): CutChange | null =>
  'getCut' in change ? (change as unknown as CutChange) : null;

interface Held extends Partial<Record<'group' | 'Parent' | 'parent' | 'Row' | 'Table' | 'Paragraph', Held | null>> {
  readonly Content?: unknown;
}

/** The object that holds another one. What stands in a group knows its slide, too. */
export const holderOf = ({ group, Parent, parent, Row, Table, Paragraph }: Held): Held | null =>
  group ?? Parent ?? parent ?? Row ?? Table ?? Paragraph ?? null;

/** What has held the things that a change is about to put elsewhere: it may still have them then. */
export function* formerHoldersIn(change: CChangesBase): Generator<object> {
  if (!change.IsContentChange() || !change.IsAdd()) return;
  const { Class, Items } = change as unknown as ContentChange;
  for (const item of Items) {
    const holder = holderOf(item);
    if (holder && holder !== Class) yield holder;
  }
}

/** Deeper than anybody puts things into each other. */
export const deepest = 500;

export function isWithin(thing: object, outer: ReadonlySet<object>): boolean {
  let depth = 0;
  for (let one: object | null = thing; one; one = holderOf(one)) if (outer.has(one) || ++depth > deepest) return true;
  return false;
}

/** A thing and all that it stands in, from within. */
export function* holdersOf(thing: object): Generator<object> {
  let depth = 0;
  for (let one: object | null = thing; one && depth < deepest; one = holderOf(one), depth++) yield one;
}

/** What stands in a text, a table, a slide or a group; null for what has no list. */
function listOf(container: object): object[] | null {
  const { Content, cSld, spTree } = container as Record<'Content' | 'spTree', unknown> & {
    cSld?: { spTree: object[] };
  };
  const list = Content ?? cSld?.spTree ?? spTree;
  return Array.isArray(list) ? list : null;
}
export const contentOf = (container: object): object[] => listOf(container) ?? [];
/** A slide or a group has drawings, of which the last one is in front. */
export const hasDrawings = (container: object): boolean =>
  'spTree' in ((container as { cSld?: object }).cSld ?? container);
export const isEmpty = (container: object): boolean => listOf(container)?.length === 0;

/** A list that isn't what stands in its object: a presentation has its slides, its masters and those of its notes. */
class SideList {
  constructor(
    readonly parent: object,
    readonly Content: object[],
  ) {}
}
const sideLists = new WeakMap<object[], SideList>();

/** Where the places of a change are counted: what is put into one list of an object moves nothing in its others. */
export function containerOf({ Class, List: list }: ContentChange): object {
  if (!list || list === listOf(Class)) return Class;
  const known = sideLists.get(list) ?? new SideList(Class, list);
  sideLists.set(list, known);
  return known;
}
/** The object that a change at a place is one of. */
export const ownerOf = (container: object): object => (container instanceof SideList ? container.parent : container);

/** What people see as one text, though it may stand in several runs or paragraphs. */
export const isOfText = (item: object | undefined): boolean => item !== undefined && 'SetParagraph' in item;

export const isLine = (thing: object): boolean => (thing as { IsParagraph?(): boolean }).IsParagraph?.() === true;
/** A line, or those of a table or a control. */
export function* linesIn(thing: object): Generator<object> {
  const { Content = [] } = thing as { Content?: object };
  if (isLine(thing)) yield thing;
  else for (const one of Array.isArray(Content) ? Content : [Content]) yield* linesIn(one);
}

/** The runs in a thing, with their letters: all but the ends of lines, and what stands in tables. */
export function* runsIn(thing: object): Generator<readonly [run: object, letters: readonly object[]]> {
  const { Content, IsRun } = thing as { Content?: unknown; IsRun?(): boolean };
  if (IsRun?.call(thing)) yield [thing, contentOf(thing).filter((item) => !(item as Letter).IsParaEnd?.())];
  else if ('CellsInfo' in thing) return;
  else if (Array.isArray(Content)) for (const one of Content) yield* runsIn(one);
  else if (Content) yield* runsIn(Content);
}
interface Letter {
  IsParaEnd?(): boolean;
}

/** The letters that changes take away, or add, also with their lines. */
export const lettersIn = (changes: Iterable<CChangesBase>, areAdded = false): object[] =>
  [...changes].flatMap((change) => {
    if (!change.IsContentChange() || change.IsAdd() !== areAdded) return [];
    const { Class, Items } = change as unknown as ContentChange;
    return 'IsRun' in Class ? Items : Items.flatMap((item) => [...runsIn(item)].flatMap(([, letters]) => letters));
  });

interface Look {
  readonly Pr?: { Is_Equal?(Pr: unknown): boolean };
  GetReviewType?(): number;
}
/** Whether the letters of two runs look the same, and are both struck out or both not, where changes are tracked. */
export function areAlike(one: Look, other: Look): boolean {
  return one.Pr?.Is_Equal?.(other.Pr) !== false && one.GetReviewType?.() === other.GetReviewType?.();
}

/** Whether a thing is where it was put last, as far as what holds it can tell. A drawing that was removed knows no holder. */
export function isHeld(thing: object): boolean {
  const holder = holderOf(thing);
  return holder ? listOf(holder)?.includes(thing) !== false : !('spPr' in thing);
}

type ChangeKind = new (container: object, position: number, items: object[], isAdd: boolean) => ContentChange;

/** A change of what a container holds, as those of its kind are: what was in a paragraph may be in a link by now. */
export function changeFor(container: object, change: ContentChange): ContentChange {
  if (container.constructor === change.Class.constructor) return change.Copy();
  const { contentChange, createContentChange } = container as {
    contentChange?(isAdd: boolean): ChangeKind | null;
    createContentChange?(isAdd: boolean): ContentChange;
  };
  const isAdd = change.IsAdd();
  const Kind = contentChange?.call(container, isAdd);
  return Kind ? new Kind(container, 0, [], isAdd) : (createContentChange?.call(container, isAdd) ?? change.Copy());
}

/** The same at another place, or with other items. */
export const changeAt = (
  container: object,
  Pos: number,
  change: ContentChange,
  Items: readonly object[] = change.Items,
): ContentChange =>
  Object.assign(changeFor(container, change), {
    Class: container,
    Pos,
    Items: [...Items],
    UseArray: false,
    PosArray: [],
  });

/** Makes the changes of a cut, which carry what lies behind a place by now to another one. */
export function carryRest(
  changes: readonly CChangesBase[],
  { from, to }: Cut,
  redo: (change: CChangesBase) => void,
): void {
  const carried = contentOf(from.container).slice(from.position);
  const [start] = changes;
  for (const change of changes) {
    const marker = asCut(change);
    if (marker) marker.setCut({ from, to });
    else if (change.IsContentChange()) {
      const { container: Class, position: Pos } = change.IsAdd() ? to : from;
      Object.assign(change, { Class, Pos, Items: carried, UseArray: false, PosArray: [] });
    }
    redo(asCut(start!)!.renewLook(change));
  }
}
