import { editor, g_oTableId, g_specialPasteHelper } from '../base/globals.ts';
import type { WholeObject } from '../base/ids/objectClasses.ts';
import { CMemory } from '../base/memory/CMemory.ts';
import { addMethods, type MethodsIn } from '../base/methods.ts';
import type { ChangeHistory, CoEditing } from '../base/services.ts';
import type { CHistoryItem, CHistoryPoint } from './CHistoryPoint.ts';
import type { CChangesBase, ChangedObject } from './changes/CChangesBase.ts';
import { CChangesTableIdAdd } from './changes/CChangesTableId.ts';
import { historyCoEditing } from './historyCoEditing.ts';
import { historyForms } from './historyForms.ts';
import { historyGroups } from './historyGroups.ts';
import { type HandedPlace, historySaving } from './historySaving.ts';
import { historyTyping } from './historyTyping.ts';
import { historyLayout } from './layout/historyLayout.ts';
import { RecalcData } from './layout/RecalcData.ts';
import { TrackedPositions } from './TrackedPositions.ts';
import type { HistoryApi, HistoryDocument } from './types.ts';

const groups = [historyTyping, historyGroups, historyForms, historySaving, historyLayout, historyCoEditing] as const;

export interface CHistory extends MethodsIn<typeof groups> {}

/** The points that were set aside with the selection that the last of them ends in. */
interface StoredRedo {
  Points: CHistoryPoint[];
  LastState: unknown;
}

/**
 * The undo and redo history of the open document. Whoever changes the model also hands the change to `Add`. All changes
 * up to the next point make one undo, and each is written at once into the log, from which co-authors get it.
 */
export class CHistory implements ChangeHistory {
  /** The undo points, oldest first: those up to `Index` are applied, the others can be redone. */
  Points: CHistoryPoint[] = [];
  Index = -1;
  /** The last point that is laid out. */
  RecIndex = -1;
  /** The current point at the last save, and at the last one that the user asked for; null before the first. */
  SavedIndex: number | null = null;
  UserSavedIndex: number | null = null;
  /** Files that somebody is about to keep, in the order in which they were begun. */
  HandedPlaces: HandedPlace[] = [];
  UserSaveMode = false;
  /** There is something to save whatever the indexes say. */
  ForceSave = false;
  Document: HistoryDocument | null;
  Api: HistoryApi | null = null;
  CollaborativeEditing: CoEditing | null = null;
  /** Changes that were taken back outside of an undo and still have to be laid out. */
  GroupChanges: CChangesBase[] = [];
  /** No change is expected until the next point opens: one that comes all the same is a fault of its command. */
  CanNotAddChanges = false;
  /** Such changes are wanted for once, and join the last point. */
  CollectChanges = false;
  UndoRedoInProgress = false;
  readonly Positions = new TrackedPositions();
  RecalculateData = new RecalcData();
  TurnOffHistory = 0;
  /** While true, what is recorded needs no layout. */
  MinorChanges = false;
  BinaryWriter = new CMemory(true);
  /** With others in the document: objects that were made for the next point before it opened, and what was done to them. */
  private earlyItems: CHistoryItem[] = [];
  private readonly madeEarly = new Set<object>();
  /** The last new objects, which are not in the log yet. */
  private readonly newObjects: CHistoryItem[] = [];
  FileCheckSum = 0;
  FileSize = 0;
  /** Redo points that were set aside. */
  StoredData: StoredRedo[] = [];
  /** What could be redone before a point: if nothing comes of the point, it still can. */
  private redoBefore: { readonly point: CHistoryPoint; readonly points: readonly CHistoryPoint[] } | null = null;
  /** How far `UndoToPointIndex` takes back the current point. */
  PosInCurPoint: number | null = null;
  /** The selection when the first of a row of undos started. */
  LastState: unknown = null;
  /** The first point of the open group of points, and whether the next point is to be it. */
  GroupStart: CHistoryPoint | null = null;
  IsGroupStarting = false;

  constructor(document: HistoryDocument | null = null) {
    this.Document = document;
    this.BinaryWriter.Init(1_048_576);
  }

  TurnOff(): void {
    this.TurnOffHistory++;
  }

  TurnOn(): void {
    this.TurnOffHistory--;
  }

  Is_On(): boolean {
    return this.TurnOffHistory === 0;
  }

  StartNoHistoryMode(): void {
    this.TurnOff();
  }

  EndNoHistoryMode(): void {
    this.TurnOn();
  }

  /** What an undo or redo changes on the way is part of it, not a new change. */
  CanAddChanges(): boolean {
    const hasPoint = this.Index >= 0 || Boolean(this.CollaborativeEditing?.steps);
    return this.TurnOffHistory === 0 && hasPoint && !this.UndoRedoInProgress;
  }

  _CheckCanNotAddChanges(): void {
    if (this.CanNotAddChanges && !this.CollectChanges) console.error(new Error('A change outside of any action'));
  }

  Create_NewPoint(description: number, state?: unknown): boolean {
    if (this.TurnOffHistory !== 0) return false;
    this.RemoveLastTemporaryPoint();
    this.Document?.ClearListsCache?.();
    this.CanNotAddChanges = false;
    this.CollectChanges = false;
    this.private_CutSavedPlaces();
    this.ClearAdditional();
    this.CheckUnionLastPoints();
    const point: CHistoryPoint = {
      State: state ?? this.Document?.GetSelectionState() ?? null,
      Items: this.earlyItems,
      Time: Date.now(),
      Additional: {},
      Temporary: false,
      Description: description,
    };
    this.earlyItems = [];
    if (this.madeEarly.size) this.madeEarly.clear();
    const next = this.Index + 1;
    if (next < this.Points.length) this.redoBefore = { point, points: this.Points.slice(next) };
    else if (!this.Is_LastPointEmpty()) this.redoBefore = null;
    this.Points[++this.Index] = point;
    this.ClearRedo();
    if (this.IsGroupStarting) {
      this.GroupStart = point;
      this.IsGroupStarting = false;
    }
    this.hidePasteOptions();
    return true;
  }

  /**
   * Records a change that the caller makes itself. Without a change, `local` is one that only undo knows: it is not
   * written into the log.
   */
  Add(change?: CChangesBase | null, local: CChangesBase | null = null): void {
    if (change && this.Positions.isUsed) this.Positions.follow(change);
    if (!this.CanAddChanges()) return;
    this._CheckCanNotAddChanges();
    const isNewObject = change instanceof CChangesTableIdAdd;
    if (!isNewObject && this.newObjects.length) this.WriteNewObjects();
    const Class = change ? (change.GetClass() as ChangedObject) : null;
    const item: CHistoryItem = {
      Class,
      Data: change ?? local,
      Binary: change && !isNewObject ? this.private_LogChange(change) : { Pos: 0, Len: 0 },
      NeedRecalc:
        !this.MinorChanges && (!change || change.IsNeedRecalculate() || change.IsNeedRecalculateLineNumbers()),
    };
    const items = this.private_ItemsFor(change);
    if (items !== this.earlyItems && this.RecIndex >= this.Index) this.RecIndex = this.Index - 1;
    items.push(item);
    if (isNewObject) this.newObjects.push(item);
  }

  /** What belongs to the current point. One that others have already stays as it is. */
  private private_ItemsFor(change: CChangesBase | null | undefined): CHistoryItem[] {
    // Every change comes by here.
    const steps = this.CollaborativeEditing?.steps;
    if (steps && this.Index <= steps.lastSentPoint) {
      const made = change instanceof CChangesTableIdAdd ? change.Object : null;
      if (made) this.madeEarly.add(made);
      if (made || (change && this.madeEarly.has(change.GetClass()))) return this.earlyItems;
      this.Create_NewPoint(0);
    }
    return this.Points[this.Index]!.Items;
  }

  /**
   * New objects are written into the log as they are before the next change: what their maker has given them until then
   * needs no changes of its own.
   */
  WriteNewObjects(): void {
    for (const item of this.newObjects.splice(0)) item.Binary = this.private_LogChange(item.Data!);
  }

  OnNewObject(object: object): void {
    if (this.CanAddChanges() && 'Write_ToBinary2' in object) {
      this.Add(new CChangesTableIdAdd(g_oTableId, object as WholeObject));
    }
  }

  /** Writes a change at the end of the log; answers its span. */
  private_LogChange(change: CChangesBase): CHistoryItem['Binary'] {
    const Pos = this.BinaryWriter.pos;
    this.private_WriteChange(change);
    return { Pos, Len: this.BinaryWriter.pos - Pos };
  }

  /** The plain form of a change in the log: the changed object's id, the type, the body. */
  private_WriteChange(change: CChangesBase): void {
    const { BinaryWriter } = this;
    const owner = change.GetClass() as ChangedObject;
    BinaryWriter.WriteString2((owner.Get_Id ? owner.Get_Id() : owner.GetId?.()) ?? '');
    BinaryWriter.WriteLong(change.Type);
    change.WriteToBinary(BinaryWriter);
  }

  /** Writes a change at the end of the log, behind its length where changes travel as bytes; answers its span. */
  private_WriteFramedChange(change: CChangesBase): CHistoryItem['Binary'] {
    const Pos = this.BinaryWriter.pos;
    if (editor?.binaryChanges) this.BinaryWriter.WriteWithLen(this, () => this.private_WriteChange(change));
    else this.private_WriteChange(change);
    return { Pos, Len: this.BinaryWriter.pos - Pos };
  }

  Can_Undo(): boolean {
    return this.private_Sharing()?.Can_Undo() ?? this.Index >= 0;
  }

  Can_Redo(): boolean {
    return this.private_Sharing()?.Can_Redo() ?? this.Index < this.Points.length - 1;
  }

  /** Others may have gone on since a step: it is then taken back by a new one. Those of a drag nobody else has. */
  private_Sharing(): CoEditing['steps'] | undefined {
    return this.Points[this.Index]?.Temporary ? undefined : this.CollaborativeEditing?.steps;
  }
  private_ReverseSteps(steps: NonNullable<CoEditing['steps']>, isRedo: boolean, count = 1): CChangesBase[] {
    const changes: CChangesBase[] = [];
    for (let left = count; left > 0; left--) {
      const made = steps.reverse(isRedo);
      if (!made) break;
      changes.push(...made);
    }
    this.hidePasteOptions(!isRedo);
    return changes;
  }

  /** Takes back one point, `Count` or `All` of them. Answers the changes, by which the document is laid out. */
  Undo(options?: { All?: boolean; Count?: number }): CChangesBase[] | null {
    this.CheckUnionLastPoints();
    if (!this.Can_Undo()) return null;
    const count = options?.All ? this.Points.length : options?.Count;
    const shared = this.private_Sharing();
    return shared ? this.private_ReverseSteps(shared, false, count) : this.UndoUnshared(count);
  }

  /** Takes back the last points, whatever is in them. Nobody else may have heard of these. */
  UndoUnshared(count = 1): CChangesBase[] {
    return this.private_WhileUndoing(() => {
      this.private_LeaveSelection();
      const changes: CChangesBase[] = [];
      let state: unknown = null;
      for (let left = count; left > 0 && this.Index >= 0; left--) state = this.private_UndoCurrentPoint(changes);
      this.private_RestoreState(state);
      this.hidePasteOptions(true);
      return changes;
    });
  }

  Redo(): CChangesBase[] | null {
    if (!this.Can_Redo()) return null;
    const shared = this.private_Sharing();
    if (shared) return this.private_ReverseSteps(shared, true);
    return this.private_WhileUndoing(() => {
      this.Document?.RemoveSelection(true);
      const changes: CChangesBase[] = [];
      this.private_RedoPoint(this.Points[++this.Index]!, changes);
      this.private_RestoreState(this.Can_Redo() ? this.Points[this.Index + 1]!.State : this.LastState);
      this.hidePasteOptions();
      return changes;
    });
  }

  /** Takes back the changes of the current point from the item `bottom` on. The point stays. */
  UndoLastPoint(bottom?: number): CChangesBase[] {
    const point = this.Points[this.Index];
    if (!point) return [];
    const changes: CChangesBase[] = [];
    const first = typeof bottom === 'number' ? bottom : 0;
    for (let i = point.Items.length - 1; i >= first; i--) {
      const { Data } = point.Items[i]!;
      if (!Data) continue;
      Data.Undo();
      changes.push(Data);
    }
    this.Document?.RecalculateByChanges(changes);
    point.Items.length = Math.min(first, point.Items.length);
    this.private_RestoreState(point.State);
    return changes;
  }

  /** Takes back the current point as far as `PosInCurPoint` says, and asks for the layout of what that touches. */
  UndoToPointIndex(): void {
    const point = this.Points[this.Index];
    const first = this.PosInCurPoint;
    this.PosInCurPoint = null;
    if (!point || first === null) return;
    for (let i = point.Items.length - 1; i >= first; i--) {
      const item = point.Items[i]!;
      item.Data?.Undo();
      item.Data?.RefreshRecalcData();
    }
    point.Items.length = Math.min(first, point.Items.length);
  }

  /** The last step, for `IsTakenBack`: its place among the others changes while it is joined to them. */
  GetStep(): CHistoryPoint | null {
    return this.Points[this.Index] ?? null;
  }

  /** Whether what a step has changed is again as it was before. */
  IsTakenBack(step: CHistoryPoint | null): boolean {
    let point = step;
    while (point?.JoinedTo) point = point.JoinedTo;
    return point?.IsUndone === true;
  }

  private_UndoPoint(point: CHistoryPoint, changes: CChangesBase[]): void {
    const { Items } = point;
    point.IsUndone = true;
    for (let i = Items.length - 1; i >= 0; i--) {
      const item = Items[i]!;
      if (!item.Data) continue;
      item.Data.Undo();
      changes.push(item.Data);
    }
  }

  private_RedoPoint(point: CHistoryPoint, changes: CChangesBase[]): void {
    point.IsUndone = false;
    for (const item of point.Items) {
      if (!item.Data) continue;
      item.Data.Redo();
      changes.push(item.Data);
    }
  }

  /** Takes back the current point, which can then be redone. Answers the selection before it. */
  private_UndoCurrentPoint(changes: CChangesBase[]): unknown {
    const point = this.Points[this.Index--]!;
    this.private_UndoPoint(point, changes);
    return point.State;
  }

  /** Keeps the selection for a redo of everything, and clears it: what it selects may go away. */
  private_LeaveSelection(): void {
    if (!this.Document) return;
    if (!this.Can_Redo()) this.LastState = this.Document.GetSelectionState();
    this.Document.RemoveSelection(true);
  }

  private_RestoreState(state: unknown): void {
    if (state !== null && state !== undefined) this.Document?.SetSelectionState(state);
  }

  private_WhileUndoing<T>(work: () => T): T {
    this.UndoRedoInProgress = true;
    try {
      return work();
    } finally {
      this.UndoRedoInProgress = false;
    }
  }

  /** The button that offers other ways to paste goes away, unless it is the paste itself that comes here. */
  hidePasteOptions(isAfterUndo?: boolean): void {
    if (!g_specialPasteHelper) return;
    const { pasteStart, specialPasteStart } = g_specialPasteHelper;
    if (!(isAfterUndo ? specialPasteStart : pasteStart)) g_specialPasteHelper.SpecialPasteButton_Hide(isAfterUndo);
  }

  ClearRedo(): void {
    this.Points.length = this.Index + 1;
  }

  Clear_Redo(): void {
    this.ClearRedo();
  }

  /** Sets the redo points aside while the document is shown in another state. */
  SaveRedoPoints(): void {
    this.StoredData.push({ Points: this.Points.slice(this.Index + 1), LastState: this.LastState });
  }

  PopRedoPoints(): void {
    const stored = this.StoredData.pop();
    if (!stored) return;
    this.ClearRedo();
    this.Points.push(...stored.Points);
    this.LastState = stored.LastState;
  }

  Is_LastPointEmpty(): boolean {
    return !this.Points[this.Index]?.Items.length;
  }

  GetLastItem(): CHistoryItem | null {
    return this.Points.findLast(({ Items }, index) => index <= this.Index && Items.length > 0)?.Items.at(-1) ?? null;
  }

  /** What the last points have changed, in its order. */
  GetLastChanges(count = 1): CChangesBase[] {
    const points = count > 0 ? this.Points.slice(Math.max(this.Index - count + 1, 0), this.Index + 1) : [];
    return points.flatMap(({ Items }) => Items.flatMap(({ Data }) => Data ?? []));
  }

  /** Drops the last points, which hold nothing or whose changes were taken back. */
  Remove_LastPoint(count = 1): void {
    if (!this.CanRemoveLastPoint(count)) return;
    const removed = this.Points.splice(this.Points.length - count);
    for (const point of removed) point.IsUndone = true;
    this.Index = Math.min(this.Index, this.Points.length - 1);
    if (!this.redoBefore || !removed.includes(this.redoBefore.point) || removed.some(({ Items }) => Items.length))
      return;
    this.Points.push(...this.redoBefore.points);
    this.redoBefore = null;
  }

  SetLastPointTemporary(): void {
    const point = this.Points[this.Index];
    if (point) point.Temporary = true;
  }

  /** Takes back a step of a drag: the next step starts from where the drag did, and one undo takes all of it back. */
  RemoveLastTemporaryPoint(): void {
    if (!this.Points[this.Index]?.Temporary || this.Can_Redo() || !this.CanRemoveLastPoint()) return;
    this.private_WhileUndoing(() => this.private_UndoCurrentPoint(this.GroupChanges));
    this.ClearRedo();
  }

  /** Drops what the last point knew for its own time, and ends the tools that any other command ends. */
  ClearAdditional(): void {
    const point = this.Points[this.Index];
    if (point) {
      const { FormFilling, FormFillingLockCheck } = point.Additional;
      // What forms need is asked of later points, too.
      point.Additional = {
        ...(FormFilling && { FormFilling }),
        ...(FormFillingLockCheck && { FormFillingLockCheck }),
      };
    }
    const { Api } = this;
    if (!Api || Api.isToolUsed) return;
    if (Api.isMarkerFormat) Api.sync_MarkerFormatCallback(false);
    Api.sync_TableDrawModeCallback(false);
    Api.sync_TableEraseModeCallback(false);
    if (Api.isEyedropperStarted()) Api.cancelEyedropper();
    if (Api.isInkDrawerOn()) Api.stopInkDrawer();
  }
}

addMethods(CHistory, groups);
