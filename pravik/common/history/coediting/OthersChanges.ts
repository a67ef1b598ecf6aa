import { historyitem_TableId_Add } from '../../base/codes/historyItems.ts';
import {
  historyitem_type_ParaRun,
  historyitem_type_PresentationField,
  historyitem_type_Table,
} from '../../base/codes/objectTypes.ts';
import { g_oTableId } from '../../base/globals.ts';
import { readKept } from '../../base/records/keptItems.ts';
import type { CHistory } from '../CHistory.ts';
import type { CChangesBase, ChangeColor } from '../changes/CChangesBase.ts';
import { CChangesBaseProperty } from '../changes/CChangesBaseProperty.ts';
import type { CChangesContentBase } from '../changes/CChangesContentBase.ts';
import { CCollaborativeChanges } from './CCollaborativeChanges.ts';
import { asCut, type Cut, contentOf } from './containers.ts';
import { areOfComments } from './onlyComments.ts';
import type { ForeignChanges } from './SessionPart.ts';
import type { SharedDocument } from './SharedDocument.ts';
import { isSoundChange, leaveWhole, loadPart, placesOf } from './soundChanges.ts';

/** New objects of which another number stands before their name. */
const typesWithKind: ReadonlySet<number> = new Set([
  historyitem_type_ParaRun,
  historyitem_type_PresentationField,
  historyitem_type_Table,
]);

/** Who has sent steps that nobody makes still counts them. */
const headsIn = (changes: readonly CChangesBase[]): CChangesBase[] =>
  changes.filter((change) => change.IsDescriptionChange());

/**
 * Reads what others have sent, and makes it here. What leaves the document broken, or does more than its sender may do, is
 * left out by everybody alike.
 */
export class OthersChanges {
  private readonly converter = new CCollaborativeChanges();

  constructor(
    private readonly history: CHistory,
    private readonly document: SharedDocument,
  ) {}

  makeEntry({ changes }: ForeignChanges, color: ChangeColor | undefined): CChangesBase[] {
    return this.makeAll(this.readEach(changes), (made) => !this.haveBroken(made), color);
  }

  /** Whether the document would be whole without these changes. */
  haveBroken(changes: readonly CChangesBase[]): boolean {
    const { Document } = this.history;
    if (leaveWhole(changes, Document)) return false;
    for (const change of changes.toReversed()) change.Undo();
    const wasWhole = leaveWhole(changes, Document);
    for (const change of changes) change.Redo();
    return wasWhole;
  }

  /** What is new is there before the changes that name it are read. */
  private *readEach(changes: readonly Uint8Array[]): Generator<CChangesBase> {
    for (const bytes of changes) {
      const change = this.read(bytes);
      if (change) yield change;
    }
  }

  /** The same for who may only comment. A step that does more than that is nobody's. */
  makeComments(message: ForeignChanges): CChangesBase[] {
    const steps: CChangesBase[][] = [[]];
    for (const change of this.readEach(message.changes))
      if (change.IsDescriptionChange()) steps.push([change]);
      else steps.at(-1)!.push(change);
    const allowed = steps.map((step) => (areOfComments(step, this.document.IsDocumentEditor()) ? step : headsIn(step)));
    const before = this.document.getWholeText();
    return allowed.flatMap((step) => this.makeAll(step, () => this.document.getWholeText() === before));
  }

  /** Makes changes of others, all or none. */
  private makeAll(
    changes: Iterable<CChangesBase>,
    isRight: (made: readonly CChangesBase[]) => boolean,
    color?: ChangeColor,
  ): CChangesBase[] {
    const made: CChangesBase[] = [];
    const places: (() => void)[] = [];
    for (const change of changes) {
      places.push(placesOf(change));
      if (this.make(change, color)) made.push(change);
    }
    if (isRight(made)) return made;
    console.error('Changes of somebody else were not right for the document');
    for (const change of made.toReversed()) change.Undo();
    for (const putBack of places.toReversed()) putBack();
    return headsIn(made);
  }

  /** What can't be read or made here can't be anywhere. */
  read(bytes: Uint8Array): CChangesBase | null {
    try {
      if (this.isKnownObject(bytes)) return null;
      const change = this.converter.ReadChange(this.converter.GetStream(bytes));
      return change && isSoundChange(change) ? change : null;
    } catch (error) {
      console.error('A change of somebody else could not be read', error);
      return null;
    }
  }
  /** A new object under the name of another one, which it must not replace. */
  private isKnownObject(bytes: Uint8Array): boolean {
    const reader = this.converter.GetStream(bytes);
    if (reader.GetString2() !== g_oTableId.Get_Id() || reader.GetLong() !== historyitem_TableId_Add) return false;
    readKept(reader);
    // Its type comes before its name, and that of some twice.
    if (typesWithKind.has(reader.GetLong())) reader.GetLong();
    return g_oTableId.Get_ById(reader.GetString2()) !== null;
  }
  /** What the change of somebody else carries from one text into another that is just being made. */
  private foreignCut: Cut | null = null;
  make(change: CChangesBase, color?: ChangeColor): boolean {
    try {
      const marker = asCut(change);
      if (marker) this.foreignCut = marker.getCut();
      else if (this.foreignCut && change.IsContentChange() && change.IsAdd()) {
        const content = change as unknown as CChangesContentBase<object, object>;
        const { container, position } = this.foreignCut.from;
        const start = content.GetMinPos();
        const carried: object[] = [];
        for (const { Item, Pos } of content.ConvertToSimpleActions()) carried.splice(Pos - start, 0, Item);
        // They stay the letters that they were.
        const former = contentOf(container);
        const known = new Map(carried.map((letter, at) => [letter, former[position + at] ?? letter]));
        content.Items = content.Items.map((letter) => known.get(letter)!);
      }
      // Taking it back brings back what was there, whatever the change says of that.
      if (change.IsContentChange() && !(change as unknown as CChangesContentBase<object, object>).adjust())
        return false;
      if (change instanceof CChangesBaseProperty) return loadPart(change, color);
      change.Load(color);
      return true;
    } catch (error) {
      console.error('A change of somebody else could not be made', error);
      return false;
    }
  }
}
