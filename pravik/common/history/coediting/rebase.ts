import { historyitem_Paragraph_Pr } from '../../base/codes/historyItems.ts';
import type { CChangesBase } from '../changes/CChangesBase.ts';
import { CChangesBaseProperty } from '../changes/CChangesBaseProperty.ts';
import { CChangesTableIdAdd } from '../changes/CChangesTableId.ts';
import {
  CContentChanges,
  CContentChangesElement,
  type ContentChange,
  type ContentChangeType,
  contentchanges_Add,
  contentchanges_Remove,
  type Place,
} from './CContentChanges.ts';
import {
  asCut,
  type Cut,
  carryRest,
  changeAt,
  containerOf,
  contentOf,
  formerHoldersIn,
  hasDrawings,
  holderOf,
  isHeld,
  isOfText,
  isWithin,
} from './containers.ts';
import { isBackWithout, keepReturn } from './Emptied.ts';
import { type LetterLooks, type LookedPart, lookOf } from './LetterLooks.ts';
import type { Neighbours } from './Neighbours.ts';
import { isRun, latestIn } from './returnedLetters.ts';
import type { ReadonlyChanges } from './SharedDocument.ts';
import { isOther } from './soundChanges.ts';
import { isAlike } from './Traces.ts';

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

/** An own step that has led back to the moment before an earlier one of the row: its changes are those up to `end`. */
export interface WayBack {
  readonly start: number;
  readonly first: number;
  readonly end: number;
}

/** What is passed along the row. Where that leads back to an earlier moment, it goes on as it was then. */
class Moments<State> {
  private readonly states = new Map<WayBack, State>();
  constructor(private readonly ways: readonly WayBack[]) {}

  /** Whether the row leads back to a moment that is known, behind a place in it. */
  isAhead(from: number): boolean {
    return this.ways.some((way) => way.first > from && this.states.has(way));
  }
  /** Answers the way that leads back between two places in the row, with what was passed there. */
  leadBack(from: number, next: number, state: State): { readonly end: number; readonly state: State } | null {
    const back = this.ways.find(({ first }) => first > from && first <= next);
    for (const way of this.ways)
      if (way.start > from && way.start <= (back?.first ?? next) && !this.states.has(way)) this.states.set(way, state);
    return back && this.states.has(back) ? { end: back.end - 1, state: this.states.get(back)! } : null;
  }
}

/** The changes that are moved, by the containers whose places they name. */
export class MovedRow {
  private readonly byContainer = new Map<object, CContentChanges<MovedChange>>();

  constructor(
    private readonly changes: readonly MovedChange[],
    /** Changes of steps that take back others of the row. */
    private readonly reversals: ReadonlySet<object> = new Set(),
    private readonly waysBack: readonly WayBack[] = [],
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

  /**
   * An item has been added or removed, before the change behind the index `from`. Answers where that is behind this row;
   * null where the row has done the same.
   */
  passItem(made: Place, type: ContentChangeType, from = -1): Place | null {
    let place: Place | null = made;
    const behind = new Set<object>();
    const moments = new Moments<Place | null>(this.waysBack);
    for (;;) {
      const next: MovedChange | undefined = place ? this.byContainer.get(place.container)?.after(from) : undefined;
      const way = moments.leadBack(from, next?.index ?? Number.POSITIVE_INFINITY, place);
      if (way) {
        place = way.state;
        from = way.end;
        continue;
      }
      if (!place || !next) return place;
      from = next.index;
      if ('cut' in next) {
        place = passItemAndCut(next, place, type);
        continue;
      }
      place = next.Check_Changes(type, place, 0, behind);
      if (place || !this.reversals.size || moments.isAhead(from)) continue;
      // Own steps have removed it and brought it back: it has gone all the same.
      const back = this.findReturn(next.removed!, from);
      place = back?.leaveOut(next.removed!) ?? null;
      from = back?.index ?? from;
    }
  }

  /** All behind a place has gone to another one, before the change behind the index `first`. Answers the cut behind this row. */
  passCut({ from, to }: Cut, first = -1): Cut {
    // The place of the cut, and where it leads, as they are when the turn of each change comes.
    let cut = { ...from };
    let goal = { ...to };
    let isWhole = from.position === 0;
    /** Where the row has put what lies behind the cut: it may come back from there. */
    const rests = new Set<object>();
    /** What the row has taken from behind the cut: it comes back there. */
    const behind = new Set<object>();
    const moments = new Moments<{ cut: Place; goal: Place; isWhole: boolean }>(this.waysBack);
    const carry = (place: Place, isBehind: boolean): Place => {
      if (place.container !== cut.container || !isBehind) return place;
      return { container: goal.container, position: goal.position + place.position - cut.position };
    };
    let index = first;
    for (;;) {
      const change = this.next(index, cut, goal);
      const state = { cut: { ...cut }, goal: { ...goal }, isWhole };
      const way = moments.leadBack(index, change?.index ?? Number.POSITIVE_INFINITY, state);
      if (way) {
        index = way.end;
        cut = { ...way.state.cut };
        goal = { ...way.state.goal };
        isWhole = way.state.isWhole;
        continue;
      }
      if (!change) break;
      index = change.index;
      if ('cut' in change) {
        const { cut: own } = change;
        const isOwnBefore = own.from.container === cut.container && own.from.position < cut.position;
        // Where all that the own one would join is elsewhere by now, it stays there; what comes to an emptied text follows.
        const isFromBehind = own.from.position > cut.position || (own.from.position === cut.position && !change.isJoin);
        const isRest = rests.has(own.from.container);
        const isToBehind = own.to.position > cut.position || (own.to.position === cut.position && (isWhole || isRest));
        if (isRest || (own.from.container === cut.container && isFromBehind)) rests.add(own.to.container);
        const next = { from: carry(own.from, isFromBehind), to: carry(own.to, isToBehind) };
        // What both carry away goes where the own one takes it.
        if (isOwnBefore) {
          cut = { container: own.to.container, position: own.to.position + cut.position - own.from.position };
          isWhole = false;
        }
        // What the others' cut has joined goes on with the text that it came to.
        if (own.from.container === goal.container && own.from.position <= goal.position)
          Object.assign(goal, { ...own.to, position: own.to.position + goal.position - own.from.position });
        change.cut = next;
      } else {
        const isAdd = change.m_nType === contentchanges_Add;
        const step = isAdd ? 1 : -1;
        change.m_aPositions = change.m_aPositions.map((place, at) => {
          if (place?.container === goal.container && place.container !== cut.container) {
            // What was typed behind all that stands there stays before what comes.
            if (isAdd ? place.position <= goal.position : place.position < goal.position) goal.position += step;
            return place;
          }
          if (place?.container !== cut.container) return place;
          const item = change.m_pData.Items[at]!;
          // What was typed at the cut stays before it.
          const isTyped = isAdd && !isWhole && !behind.has(item);
          const isBefore = isTyped ? place.position <= cut.position : place.position < cut.position;
          if (isBefore) cut.position += step;
          else {
            change.isMoved = true;
            if (!isAdd) behind.add(item);
          }
          return carry(place, !isBefore);
        });
      }
      this.note(change);
    }
    return { from: cut, to: goal };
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

/** The text that a shape may have. */
interface ShapeText {
  readonly Content: readonly object[];
  readonly AddChange: new (text: object, position: number, items: readonly object[]) => CChangesBase;
}
const isShapeText = (thing: object): thing is ShapeText => 'AddChange' in thing && 'Content' in thing;
/** On slides it stands in the body of the shape. */
function textOf(value: unknown): ShapeText | null {
  if (!(value instanceof Object)) return null;
  const { content } = value as { content?: object | null };
  return [value, content].find((one): one is ShapeText => one instanceof Object && isShapeText(one)) ?? null;
}

/** What has a name has one place. */
const isLook = (change: CChangesBase): boolean =>
  change instanceof CChangesBaseProperty && !(change.New instanceof Object && 'Get_Id' in change.New);

/** A letter that was taken away is never another one by now, though it may have come back as another object. */
const isMeant = (item: object, there: object): boolean =>
  item === there || 'Get_Id' in item || 'Get_Id' in there || isAlike(there, item);

/** Letters that have got a run of their own. */
export interface CutOut {
  readonly run: object;
  readonly changes: readonly CChangesBase[];
}

/** A row of changes that waits to be made on top of others. */
export class Rebase {
  private readonly described: MovedChange[];
  private readonly row: MovedRow;
  /** The newest value that others gave a property. */
  private readonly values = new Map<object, Map<number, unknown>>();
  /** What others have made of the look of each thing. */
  private readonly looks = new Map<object, CChangesBase[]>();
  /** What a cut carries away is no addition or removal. */
  private isInCut = false;
  private hasCuts = false;
  /** Things that others have taken away: they don't come back where the row has put them. */
  private readonly gone = new Set<object>();
  /** Drawings that others have put into a group, or have taken from one, with where they were before. */
  private readonly regrouped = new Map<object, object>();
  /** What had held the things that the row has put elsewhere: others may have left them there. */
  readonly formerHolders = new Set<object>();
  /** Changes that lead from another value now: others have to hear of that, for somebody may take them back. */
  readonly renewed = new Set<CChangesBase>();

  constructor(
    private readonly changes: readonly CChangesBase[],
    /** Those of the row that take back others of it. */
    reversals: ReadonlySet<object> = new Set(),
    private readonly neighbours: Neighbours | null = null,
    waysBack: readonly WayBack[] = [],
    /** Those that made others of the row whole. */
    private readonly mending: ReadonlyChanges = new Set(),
    private readonly letterLooks: LetterLooks | null = null,
    /** Gives some letters of a run one of their own. Answers that, with what it took. */
    private readonly cutOut: (part: LookedPart) => CutOut = ({ run }) => ({ run, changes: [] }),
  ) {
    this.described = describe(changes);
    this.row = new MovedRow(this.described, reversals, waysBack);
  }

  /** What others have made. */
  private readonly fresh = new Set<object>();
  private readonly passed: CChangesBase[] = [];
  /** Letters that others have taken away and brought back, with those that stand there now. */
  private returned: ReadonlyMap<object, object> = new Map();
  /** In which of these they may stand. */
  private runs: ReadonlySet<object> = new Set();

  /** One more change has been made. */
  pass(change: CChangesBase): void {
    this.neighbours?.pass(change);
    this.passed.push(change);
    if (change instanceof CChangesTableIdAdd && change.Object) this.fresh.add(change.Object);
    const cut = this.passPlaces(change);
    if (cut) {
      this.hasCuts = true;
      this.carryValues(cut);
    }
    if (!(change instanceof CChangesBaseProperty)) return;
    if (isLook(change)) {
      const looks = this.looks.get(change.Class) ?? [];
      looks.push(change);
      this.looks.set(change.Class, looks);
    }
    const known = this.values.get(change.Class) ?? new Map();
    this.values.set(change.Class, known.set(change.Property, change.New));
  }

  /**
   * Makes the row on top of what has been made. Answers, for each of its changes, what it is now. `remake` may make some of
   * them in its own way, and answers how many: the first one stands for these.
   */
  make(remake?: (index: number, made: CChangesBase[][]) => number): CChangesBase[][] {
    this.returned = latestIn(this.passed);
    if (this.returned.size) this.runs = this.findRuns();
    for (const change of this.described)
      if (!('cut' in change)) {
        const { Class } = change.m_pData;
        for (const item of change.goneItems)
          if (!isHeld(item)) this.gone.add(item);
          else if (hasDrawings(Class) && holderOf(item) !== Class) this.regrouped.set(item, Class);
      }
    const moved = new Map(this.described.map((change) => [change.index, change]));
    const made: CChangesBase[][] = [];
    for (let index = 0; index < this.changes.length; index++) {
      const remade = remake?.(index, made) ?? 0;
      if (remade) {
        for (const change of made[index]!) this.passRemade(change);
        index += remade - 1;
        continue;
      }
      const change = moved.get(index);
      if (change && 'cut' in change) {
        made.push(...this.makeCut(change));
        index = change.end;
        continue;
      }
      const own = this.lookAgain(index);
      if (own) {
        made.push(own);
        continue;
      }
      made.push(this.makeOne(index, change));
    }
    return made;
  }

  private makeOne(index: number, moved: CContentChangesElement | undefined): CChangesBase[] {
    const own: CChangesBase[] = [];
    for (const one of this.refresh(this.changes[index]!, moved)) {
      if (moved && !(one as unknown as ContentChange).adjust(isMeant)) continue;
      keepReturn(this.changes[index]!, one);
      for (const needed of this.neighbours?.neededFor(one) ?? []) {
        this.redo(needed);
        own.push(needed);
      }
      this.redo(one);
      own.push(one);
    }
    return own;
  }

  /** The runs that were touched, once others have parted or joined some. */
  private touched: Set<object> | null = null;
  /** Letters get the look that the row gives them, wherever others have brought them. Null where they are in their run. */
  private lookAgain(index: number): CChangesBase[] | null {
    const change = this.changes[index]!;
    if (!this.letterLooks || !this.hasCuts || !(change instanceof CChangesBaseProperty)) return null;
    this.touched ??= this.findRuns();
    const parts = this.letterLooks.partsOf(change, this.touched, this.passed, this.returned);
    return (
      parts?.toReversed().flatMap((part) => {
        const { run, changes } = this.cutOut(part);
        for (const one of changes) this.passNew(one, index);
        this.touched!.add(run);
        const look = lookOf(change, run);
        if (look) this.redo(look);
        return look ? [...changes, look] : changes;
      }) ?? null
    );
  }

  /** A change has been made that the row didn't have, before the one behind an index. */
  private passNew(change: CChangesBase, index: number): void {
    this.neighbours?.passOwn(change);
    this.passPlaces(change, index);
  }

  /** Moves the row, or what stands in it behind an index, past a change that was made. Answers the cut that it begins. */
  private passPlaces(change: CChangesBase, index?: number): Cut | null {
    const marker = asCut(change);
    if (marker) {
      const cut = marker.getCut();
      this.isInCut = cut !== null;
      if (cut) this.row.passCut(cut, index);
      return cut;
    }
    if (!change.IsContentChange() || this.isInCut) return null;
    const content = change as unknown as ContentChange;
    const container = containerOf(content);
    for (const { Pos, Add } of content.ConvertToSimpleActions()) {
      const place = { container, position: Pos };
      this.row.passItem(place, Add ? contentchanges_Add : contentchanges_Remove, index);
    }
    return null;
  }

  /** What a cut carries away looks as it did. */
  private carryValues({ from, to }: Cut): void {
    const values = this.values.get(from.container);
    if (values) this.values.set(to.container, new Map(values));
  }

  /** The runs that own changes and those of others have touched. */
  private findRuns(): Set<object> {
    return new Set([...this.passed, ...this.changes].map((change) => change.GetClass() as object).filter(isRun));
  }

  /** What a change is on top of what has been made. */
  private refresh(change: CChangesBase, moved: CContentChangesElement | undefined): CChangesBase[] {
    if (!moved) {
      if (change.isDone()) return [];
      const joined = this.joinText(change);
      if (joined) return [joined];
      const own = [change, ...this.onParts(change)].flatMap((one) => this.withValue(one));
      return [...own, ...this.ofOrigin(change)];
    }
    const { neighbours } = this;
    moved.leaveOutItems(
      (item) => this.gone.has(item) || this.regrouped.get(item) === change.GetClass() || isBackWithout(change, item),
    );
    const carried = neighbours?.carry(change);
    if (carried) return carried as unknown as CChangesBase[];
    if (neighbours) moved.keepItems((item) => neighbours.keeps(change, item));
    const now = [...this.removeMoved(moved), ...this.removeReturned(moved), ...moved.Refresh_Change()];
    if (now.length !== 1 || !neighbours) return now;
    const made = now[0] as unknown as ContentChange;
    return [(this.placeAround(made) ?? neighbours.place(made, change)) as unknown as CChangesBase];
  }

  /** What the row takes away goes from where others have put it meanwhile, or have brought it back. */
  private removeMoved({ index, m_pData: change, goneItems }: CContentChangesElement): CChangesBase[] {
    const made: ContentChange[] = [];
    for (const item of goneItems) {
      // A drawing that the row groups is in the new group by now, and still on its slide.
      const isDrawing = hasDrawings(change.Class);
      const container = isDrawing ? change.Class : (holderOf(item) ?? change.Class);
      const position = contentOf(container).indexOf(item);
      if (position < 0) continue;
      if (!isDrawing) this.formerPlaces.set(item, { container, position });
      this.row.passItem({ container, position }, contentchanges_Remove, index - 1);
      made.push(changeAt(container, position, change, [item]));
    }
    return made as unknown as CChangesBase[];
  }

  /** Letters that the row takes away go also where others have brought them back meanwhile. */
  private removeReturned({ index, m_pData: change, goneLetters }: CContentChangesElement): CChangesBase[] {
    const gone = new Set(goneLetters.flatMap((letter) => this.returned.get(letter) ?? []));
    return [...(gone.size ? this.runs : [])].flatMap((container) => {
      const Items: object[] = [];
      const PosArray: number[] = [];
      let position = 0;
      for (const letter of contentOf(container))
        if (gone.has(letter)) {
          Items.push(letter);
          PosArray.push(position);
        } else position++;
      for (const position of PosArray) this.row.passItem({ container, position }, contentchanges_Remove, index - 1);
      const made = Object.assign(changeAt(container, PosArray[0] ?? 0, change, Items), { PosArray, UseArray: true });
      return Items.length ? [made as unknown as CChangesBase] : [];
    });
  }

  /** From where the row has taken things that others had put elsewhere. */
  private readonly formerPlaces = new Map<object, Place>();
  /** What the row has put around such things, as a link, stands where they were. */
  private placeAround(made: ContentChange): ContentChange | null {
    if (!made.IsAdd() || !this.formerPlaces.size) return null;
    const added = new Set(made.Items);
    const isText = (container: object): boolean => 'linkAround' in container;
    for (const [item, { container, position }] of this.formerPlaces) {
      const isAlike = isText(container) === isText(made.Class) && isOfText(item) === isOfText(made.Items[0]);
      // A new table with a part of the rows has the texts that they were in, too.
      const isAround = isAlike && !added.has(item) && isWithin(item, added) && !isWithin(container, added);
      if (isAround) return changeAt(container, position, made);
    }
    return null;
  }

  private redo(change: CChangesBase): void {
    for (const holder of formerHoldersIn(change)) this.formerHolders.add(holder);
    change.Redo();
  }

  /** Two may have begun to write in the same empty shape: the text of the second one stands below that of the first. */
  private joinText(change: CChangesBase): CChangesBase | null {
    if (!(change instanceof CChangesBaseProperty) || change.Old) return null;
    const [own, other] = [change.New, this.values.get(change.Class)?.get(change.Property)].map(textOf);
    if (!own || !other || own === other) return null;
    return new other.AddChange(other, other.Content.length, [...own.Content]);
  }

  /**
   * Others may have parted a text: all of it gets the look, but for what they have joined to another one. Nothing may be left in
   * the first part, which is gone then.
   */
  private *onParts(change: CChangesBase): Generator<CChangesBase> {
    const { Class } = change as { readonly Class: object };
    const isEmptied = isRun(Class) && !contentOf(Class).length;
    if (!isLook(change) || !this.neighbours || !(isEmptied || isHeld(Class))) return;
    for (const part of this.neighbours.partsOf(change.Class))
      if (part.constructor === change.Class.constructor && this.fresh.has(part))
        yield Object.assign(change.Copy(), { Class: part });
  }

  /** A new paragraph looks like the one that it is cut off from: also as others have made that look meanwhile. */
  private *ofOrigin(change: CChangesBase): Generator<CChangesBase> {
    const origin = change.Type === historyitem_Paragraph_Pr && this.neighbours?.origins.get(change.Class);
    if (!origin) return;
    // What the person had given it himself before is there already.
    for (const look of this.looks.get(origin) ?? [])
      if (this.values.get(origin)?.has(look.Type)) yield Object.assign(look.Copy(), { Class: change.Class });
  }

  /** The values that steps have led back to which were made anew. */
  private readonly remade = new Map<object, Map<number, unknown>>();
  private passRemade(change: CChangesBase): void {
    this.neighbours?.passOwn(change);
    if (!(change instanceof CChangesBaseProperty)) return;
    const { Class, Property, New } = change;
    this.values.get(Class)?.delete(Property);
    this.remade.set(Class, (this.remade.get(Class) ?? new Map()).set(Property, New));
  }

  private withValue(change: CChangesBase): CChangesBase[] {
    if (!(change instanceof CChangesBaseProperty)) return [change];
    const { Class, Property } = change;
    const remade = this.remade.get(Class);
    if (remade?.has(Property) && !change.isFrom(remade.get(Property))) {
      change.Old = remade.get(Property);
      this.renewed.add(change);
    }
    remade?.delete(Property);
    const values = this.values.get(Class);
    // Nobody has wanted a drawing so: what others have made of it stays, and is made whole anew.
    if (values && this.mending.has(change) && isOther(Class)) return [];
    if (!values?.has(Property)) return [change];
    const value = values.get(Property);
    if (!change.isFrom(value)) this.renewed.add(change);
    const now = change.onTopOf(value);
    // What comes next in the row was made after the change as it was.
    if (now === change) values.delete(Property);
    else if (now) values.set(Property, now.New);
    return now ? [now] : [];
  }

  /** A cut carries away what lies behind it now. */
  private makeCut({ index, end, cut: moved }: MovedCut): CChangesBase[][] {
    const within = ({ container, position }: Place): Place => ({
      container,
      position: Math.min(position, contentOf(container).length),
    });
    const cut = { from: within(moved.from), to: within(moved.to) };
    // What others have taken away stays away.
    if (this.neighbours?.isGone(cut.from.container)) cut.from.position = contentOf(cut.from.container).length;
    this.neighbours?.cut(this.changes[index]!.GetClass(), cut.from.container, cut.to.container);
    this.carryValues(cut);
    const made: CChangesBase[][] = [];
    carryRest(this.changes.slice(index, end + 1), cut, (change) => {
      change.Redo();
      made.push([change]);
    });
    return made;
  }
}
