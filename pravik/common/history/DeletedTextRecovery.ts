import { historydescription_Collaborative_DeletedTextRecovery } from '../base/codes/historyDescriptions.ts';
import { reviewtype_Remove } from '../base/codes/textFormatting.ts';
import { History } from '../base/globals.ts';
import type { CChangesBase } from './changes/CChangesBase.ts';
import type { CChangesContentBase } from './changes/CChangesContentBase.ts';
import type { SharedChange } from './coediting/CoHistory.ts';
import { Rebase } from './coediting/rebase.ts';

// An earlier version of a text is looked at: what was deleted on the way to it comes back, struck out, and goes again with
// one undo. A removal is taken back on top of all that was changed since.

type ContentChange = CChangesContentBase<object, object>;

/** Somebody who has deleted something, and when. */
export interface Deleter {
  readonly userId: string;
  readonly userName: string;
  /** Milliseconds since 1970. */
  readonly userTime: number;
}

/** What a version says of itself. */
export interface VersionRecord {
  readonly userId: string;
  readonly userName: string;
  /** A date text, or milliseconds. */
  readonly dateOfRevision: string;
}

interface ReviewRecord {
  UserId: string;
  UserName: string;
  DateTime: number;
  Copy(): ReviewRecord;
}

/** A part of a text, as far as its marks need it. */
interface TextPart {
  readonly Content?: readonly object[];
  readonly Root?: TextPart;
  IsRun?(): boolean;
  GetReviewType?(): number;
  GetReviewInfo?(): ReviewRecord | undefined;
  SetReviewTypeWithInfo?(type: number, info: ReviewRecord, isChecked?: boolean): void;
  /** Of a run: the one that holds these elements alone. */
  cutOut?(start: number, end: number): TextPart;
  /** Of a paragraph: it has its mark. */
  CheckParaEnd?(): void;
  /** Of an element: it ends its paragraph. */
  IsParaEnd?(): boolean;
}

export interface RecoveredDocument {
  runAction(description: number, change: () => void): void;
  /** A review record of nobody. */
  makeReviewInfo(): ReviewRecord;
}

/** A removal that has no part in moving things elsewhere, with those of its items that the document had at first. */
interface Removal {
  readonly index: number;
  readonly change: ContentChange;
}

/** Positions in a row as stretches of neighbours, whichever way they run. */
export function CollapsePositions<Key extends string>(
  positions: Readonly<Record<Key, readonly number[]>>,
): Record<Key, { nStart: number; nEnd: number }[]> {
  const stretchesOf = (row: readonly number[]): { nStart: number; nEnd: number }[] => {
    const stretches: { nStart: number; nEnd: number }[] = [];
    for (const position of row) {
      const last = stretches.at(-1);
      if (last && position === last.nEnd + 1) last.nEnd = position;
      else if (last && position === last.nStart - 1) last.nStart = position;
      else stretches.push({ nStart: position, nEnd: position });
    }
    return stretches;
  };
  const keys = Object.keys(positions) as Key[];
  return Object.fromEntries(keys.map((key) => [key, stretchesOf(positions[key])])) as ReturnType<
    typeof CollapsePositions<Key>
  >;
}

const isStartOfCut = (change: CChangesBase): boolean =>
  'getCut' in change && (change as unknown as { getCut(): object | null }).getCut() !== null;
const isCut = (change: CChangesBase): boolean => 'getCut' in change;

export class DeletedTextRecovery {
  private author: Deleter = { userId: '', userName: '', userTime: 0 };

  constructor(
    private readonly document: RecoveredDocument,
    /** All that has been changed since the document was opened. */
    private readonly changes: () => readonly SharedChange[],
    private readonly getVersionHistory: () => VersionRecord | null,
    /** Who a member of the session is, where that is known. */
    private readonly findAuthor: (member: string) => Pick<Deleter, 'userId' | 'userName'> | null = () => null,
  ) {}

  /** Shows what was deleted, in one step to undo. False where there is nothing to show. */
  ShowDelText(): boolean {
    const version = this.getVersionHistory();
    const changes = this.changes();
    const removals = version ? this.findRemovals(changes) : [];
    if (!version || !removals.length) return false;
    // A date that can't be read is none.
    const { dateOfRevision: date } = version;
    const userTime = Number(date) || Date.parse(date) || 0;
    const ofVersion = { userId: version.userId, userName: version.userName, userTime };
    let isShown = false;
    this.document.runAction(historydescription_Collaborative_DeletedTextRecovery, () => {
      const made: { change: CChangesBase; author: Deleter }[] = [];
      for (const { index, change } of removals.toReversed()) {
        const reverse = change.CreateReverseChange();
        if (!reverse) continue;
        const rebase = new Rebase([reverse]);
        for (const later of changes.slice(index + 1)) rebase.pass(later.change);
        for (const restored of made) rebase.pass(restored.change);
        const member = changes[index]!.member ?? '';
        const author = { ...ofVersion, ...this.findAuthor(member) };
        for (const one of rebase.make().flat()) {
          History.Add(one);
          made.push({ change: one, author });
        }
      }
      isShown = made.length > 0;
      this.mark(made);
    });
    return isShown;
  }

  private findRemovals(changes: readonly SharedChange[]): Removal[] {
    const removals: Removal[] = [];
    for (let index = 0; index < changes.length; index++) {
      const { change } = changes[index]!;
      if (isStartOfCut(change)) {
        // What goes into another run is not gone.
        while (index < changes.length - 1 && !(isCut(changes[index]!.change) && !isStartOfCut(changes[index]!.change)))
          index++;
        continue;
      }
      if (!change.IsContentChange() || change.IsAdd()) continue;
      const content = change as unknown as ContentChange;
      const old = content.ConvertToSimpleActions().filter(({ Item, Pos }, at) => {
        const { IsParaEnd } = Item as TextPart;
        return !IsParaEnd?.call(Item) && !this.isInUse(Item) && !wasAdded(changes, index, content, at, Pos);
      });
      if (!old.length) continue;
      const kept = content.Copy();
      Object.assign(kept, { Items: old.map(({ Item }) => Item), PosArray: old.map(({ Pos }) => Pos), UseArray: true });
      removals.push({ index, change: kept });
    }
    return removals;
  }

  /** Runs and paragraphs that have only gone elsewhere are still there. */
  private isInUse(item: object): boolean {
    const { Parent, Paragraph } = item as { Parent?: TextPart | null; Paragraph?: TextPart | null };
    return (Parent ?? Paragraph)?.Content?.includes(item) ?? false;
  }

  private mark(made: readonly { change: CChangesBase; author: Deleter }[]): void {
    for (const { change, author } of made) {
      this.author = author;
      const { Class: container, Items } = change as unknown as ContentChange & { Class: TextPart };
      if (!container.IsRun?.()) {
        for (const item of Items as TextPart[]) {
          item.CheckParaEnd?.();
          this.SetReviewInfo(item);
        }
        continue;
      }
      const positions = Items.map((item) => container.Content!.indexOf(item)).filter((at) => at >= 0);
      const { run } = CollapsePositions({ run: positions.sort((one, other) => one - other) });
      for (const { nStart, nEnd } of run.toReversed()) this.SetReviewInfo(container.cutOut?.(nStart, nEnd + 1));
    }
  }

  /** Marks a part of the text as removed, by who has removed it. */
  SetReviewInfo(part: TextPart | null | undefined): void {
    if (!part) return;
    if (!part.GetReviewInfo || !part.SetReviewTypeWithInfo) {
      for (const inner of (part.Root ?? part).Content ?? []) this.SetReviewInfo(inner as TextPart);
      return;
    }
    if (part.GetReviewType?.() === reviewtype_Remove) return;
    const { userId, userName, userTime } = this.author;
    const info = part.GetReviewInfo()?.Copy() ?? this.document.makeReviewInfo();
    Object.assign(info, { UserId: userId, UserName: userName, DateTime: userTime });
    part.SetReviewTypeWithInfo(reviewtype_Remove, info, false);
  }
}

/** Whether an item that a removal has taken came in by an earlier change: nobody misses what was typed and deleted again. */
function wasAdded(
  changes: readonly SharedChange[],
  index: number,
  removal: ContentChange,
  at: number,
  position: number,
): boolean {
  // Back to the place before the removal, and from there to where the item was before each earlier change.
  let place = position;
  for (const { Pos } of removal.ConvertToSimpleActions().slice(0, at).reverse()) if (Pos <= place) place++;
  let container: object = removal.Class;
  for (let before = index - 1; before >= 0; before--) {
    const { change } = changes[before]!;
    if (isCut(change)) {
      // Only the end is met first: its start says what was moved.
      let start = before;
      while (start > 0 && !isStartOfCut(changes[start]!.change)) start--;
      const cut = (
        changes[start]!.change as unknown as {
          getCut(): {
            from: { container: object; position: number };
            to: { container: object; position: number };
          } | null;
        }
      ).getCut();
      if (cut && cut.to.container === container && place >= cut.to.position) {
        place += cut.from.position - cut.to.position;
        container = cut.from.container;
      }
      before = start;
      continue;
    }
    if (!change.IsContentChange()) continue;
    const content = change as unknown as ContentChange;
    if (content.Class !== container) continue;
    for (const { Pos, Add } of content.ConvertToSimpleActions().reverse()) {
      if (Add && Pos === place) return true;
      if (Add && Pos < place) place--;
      else if (!Add && Pos <= place) place++;
    }
  }
  return false;
}
