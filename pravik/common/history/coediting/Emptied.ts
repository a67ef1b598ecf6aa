import type { CChangesBase } from '../changes/CChangesBase.ts';
import type { ContentChange } from './CContentChanges.ts';
import {
  changeAt,
  containerOf,
  contentOf,
  holderOf,
  holdersOf,
  isHeld,
  isLine,
  isOfText,
  linesIn,
  runsIn,
} from './containers.ts';
import { isReversal, isSomething } from './Traces.ts';

// An empty placeholder goes with another layout, and a run with its last letter. Who does that takes away no words: where
// somebody has written there at the same moment, it stays, or comes back. So does what an undo takes away again. A table that
// goes with the text around it stays for such words, too, and for no others.

interface Drawn {
  readonly cSld?: { readonly spTree: readonly object[] };
  readonly spTree?: unknown;
  getDocContent?(): object | null;
}

/** Whether a slide, a drawing or a part of a text has no words, and nothing that people see beside them. */
function isBlank(thing: object): boolean {
  const { cSld, spTree, getDocContent } = thing as Drawn;
  if (cSld) return cSld.spTree.every(isBlank);
  const text = spTree ? null : getDocContent ? getDocContent.call(thing) : thing;
  return text !== null && 'Content' in text && !isSomething(text);
}

/** Whether a thing was put elsewhere before it was taken from a container, as into a group. */
function isElsewhere(item: object, container: object): boolean {
  const holder = holderOf(item);
  return holder !== null && holder !== container && contentOf(holder).includes(item);
}

const lettersIn = (block: object): readonly object[] =>
  [...linesIn(block)].flatMap((line) => [...runsIn(line)].flatMap(([, letters]) => letters));

/** Changes that have only brought back what own letters were written in. */
const returns = new WeakSet<CChangesBase>();
/** Whether a thing is there without an own change: others, who had taken it away, have brought it back themselves. */
export const isBackWithout = (change: CChangesBase, item: object): boolean =>
  returns.has(change) && holderOf(item) !== null && [...holdersOf(item)].every(isHeld);
/** What has become of an own change does what that did. */
export function keepReturn(change: CChangesBase, now: CChangesBase): void {
  if (returns.has(change)) returns.add(now);
}

/** What was taken away without any words in it. */
export class Emptied {
  /** What own changes have taken away, with the letters that were in it; null for what was blank. */
  private readonly own = new Map<CChangesBase, ReadonlyMap<object, ReadonlySet<object> | null>>();
  /** What others have taken away, with what had stood before it. */
  private readonly foreign = new Map<object, { readonly change: ContentChange; readonly before: object | undefined }>();

  /** An own removal has just been taken back. It may have been of blocks of text `withWords`. */
  note(change: CChangesBase, items: readonly object[], withWords: boolean): void {
    const container = change.GetClass() as object;
    const areBlocks = withWords && 'linkAround' in container;
    const taken = new Map<object, ReadonlySet<object> | null>();
    for (const item of items) {
      if (isElsewhere(item, container)) continue;
      if (isBlank(item)) taken.set(item, null);
      else if (areBlocks && !isLine(item)) taken.set(item, new Set(lettersIn(item)));
    }
    this.own.set(change, taken);
  }
  /** Whether an own change was to take away something that others have written in. */
  isWritten(change: CChangesBase, item: object): boolean {
    const seen = this.own.get(change)?.get(item);
    return seen ? lettersIn(item).some((letter) => !seen.has(letter)) : seen === null && !isBlank(item);
  }

  private isUndo = false;
  /** Others have made a change: what it has taken away had stood behind something. */
  pass(made: CChangesBase, before: object | undefined): void {
    if (made.IsDescriptionChange()) this.isUndo = isReversal(made);
    if (!made.IsContentChange()) return;
    const change = made as unknown as ContentChange;
    for (const item of change.Items)
      if (made.IsAdd()) this.foreign.delete(item);
      else if ('Get_Id' in item && (isBlank(item) || (this.isUndo && !isOfText(item))))
        this.foreign.set(item, { change, before });
  }

  /** What has to be there again for an own change that adds letters. `placeOf` tells where, by what had stood before it. */
  *neededFor(
    made: CChangesBase,
    placeOf: (item: object, list: readonly object[], before: object | undefined) => number,
  ): Generator<CChangesBase> {
    if (!this.foreign.size || !made.IsContentChange() || !made.IsAdd()) return;
    const { Class, Items } = made as unknown as ContentChange;
    // The end of a line is no word.
    if ('Get_Id' in Items[0]! || !Items.some(isSomething)) return;
    for (const item of holdersOf(Class)) {
      const removal = this.foreign.get(item);
      if (!removal) continue;
      const { change, before } = removal;
      const list = contentOf(containerOf(change));
      if (list.includes(item) || isElsewhere(item, change.Class)) continue;
      const Pos = placeOf(item, list, before);
      const back = change.CreateReverseChange() as unknown as ContentChange;
      const needed = changeAt(change.Class, Pos, back, [item]) as unknown as CChangesBase;
      returns.add(needed);
      yield needed;
    }
  }
}
