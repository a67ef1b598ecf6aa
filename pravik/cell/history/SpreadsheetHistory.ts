import { g_specialPasteHelper, History } from '../../common/base/globals.ts';
import { CMemory } from '../../common/base/memory/CMemory.ts';
import type { ChangeHistory, CoEditing, SharedSteps } from '../../common/base/services.ts';
import type { CChangesBase } from '../../common/history/changes/CChangesBase.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import type { SheetAnchor } from '../../common/shapes/objects/sheetAnchor.ts';
import { Range } from '../base/Range.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import type { UndoRedoClass } from './UndoRedoClass.ts';
import { UndoRedoData_CellSimpleData, UndoRedoData_ShiftCells } from './UndoRedoData.ts';
import { UndoRedoItemSerializable } from './UndoRedoItemSerializable.ts';

/** The selection of a sheet's view. */
export interface HistorySelection {
  clone(): HistorySelection;
}

export interface SpreadsheetHistoryItem {
  Class: UndoRedoClass | null;
  Type: number;
  SheetId: string | null;
  /** The changed cells; null for a whole sheet, and where the data name a cell: `cellsOf`. */
  Range: Range | null;
  Data: object;
  /** Undone and redone here, and never sent to co-authors. */
  LocalChange: boolean;
  /** It follows from another change of the step, and does so again wherever that one is made. */
  Follows: Follows;
  /** Undo makes the change, and redo takes it back. */
  IsReversed: boolean;
  /** Nobody has entered it: it goes on with what was there. */
  IsByItself?: boolean;
  /** It was taken back and made again on the way to an earlier moment, or the other way round: behind that, all is as before. */
  IsAsBefore?: boolean;
}

/** Whether an item was recorded before or after the one that it follows from. */
export const Follows = { Nothing: 0, Next: 1, Previous: 2 } as const;
export type Follows = (typeof Follows)[keyof typeof Follows];

/** The cells that a change concerns, or null for a whole sheet. */
export const cellsOf = ({ Range: range, Data }: SpreadsheetHistoryItem): Range | null =>
  Data instanceof UndoRedoData_CellSimpleData ? new Range(Data.nCol, Data.nRow, Data.nCol, Data.nRow) : range;

export interface HistoryPoint {
  Items: SpreadsheetHistoryItem[];
  Description: number;
  Time: number;
  SelectRange: HistorySelection | null;
  SelectRangeRedo: HistorySelection | null;
  UndoSheetId: string | null;
  RedoSheetId: string | null;
  IsTemporary: boolean;
  /**
   * Does the same once more: what others have changed at that moment decides over its results, not whether it is done. Answers
   * whether it can still be done.
   */
  again?: () => boolean;
  /** It only leads connectors to what others have moved: it goes with the step before it. */
  isFollowing?: boolean;
}

/** A state of the workbook, by the last step that led to it and the changes in that; without one, as it was opened. */
interface Place {
  point: HistoryPoint | null;
  count: number;
}

/** Whether others have to be told: the rest follows from that, or stays here. */
export const isTold = ({ Class, LocalChange, Follows: follows }: SpreadsheetHistoryItem): boolean =>
  Class !== null && !LocalChange && follows === Follows.Nothing;

/** What follows from cells that were inserted or removed. */
function followersOfShifts(items: readonly SpreadsheetHistoryItem[]): ReadonlySet<SpreadsheetHistoryItem> {
  const found = new Set<SpreadsheetHistoryItem>();
  let before: SpreadsheetHistoryItem[] = [];
  let isBehindShift = false;
  for (const item of items) {
    const { Follows: follows, IsReversed, Data } = item;
    if (follows === Follows.Nothing) {
      isBehindShift = Data instanceof UndoRedoData_ShiftCells;
      if (isBehindShift) for (const one of before) found.add(one);
      before = [];
    } else if ((follows === Follows.Next) !== IsReversed) before.push(item);
    else if (isBehindShift) found.add(item);
  }
  return found;
}

const isEngineChange = (item: SpreadsheetHistoryItem): item is SpreadsheetHistoryItem & { Data: CChangesBase } =>
  item.Class === null;

/** What ties changed drawings to their cells. */
const anchorsOf = (changes: readonly CChangesBase[]): Set<SheetAnchor> =>
  new Set(changes.flatMap(({ Class }) => (Class as Partial<CGraphicObjectBase>).drawingBase ?? []));

/** What can be undone in a workbook. Drawings record the changes that all editors know; cells have items of their own. */
export class SpreadsheetHistory implements ChangeHistory {
  workbook: Workbook | null;
  Points: HistoryPoint[] = [];
  /** The current point. Those behind it can be redone. */
  Index = -1;
  /** While true, every item is marked as local. */
  LocalChange = false;
  UndoRedoInProgress = false;
  readonly BinaryWriter = new CMemory(true);
  /** A step that has recorded nothing yet. It gets its place, and those that can be redone go, with its first item. */
  private begun: HistoryPoint | null = null;
  /** What could be redone before the last step. */
  private undone: HistoryPoint[] = [];
  private turnedOff = 0;
  private isByItself = false;
  private transactions = 0;
  /** Others edit the workbook, too: undo and redo are theirs to see. */
  CollaborativeEditing: CoEditing | null = null;
  /** What is recorded belongs to no step of this history. */
  private apart: HistoryPoint | null = null;
  /** The kind of change from which all others follow that are recorded now, and whether it has been. */
  private main: { readonly type: number; isRecorded: boolean } | null = null;
  private saved: Place = { point: null, count: 0 };
  /** What the files hold that somebody is about to keep, in the order in which they were begun. */
  private handed: Place[] = [];

  constructor(workbook: Workbook | null = null) {
    this.workbook = workbook;
    this.BinaryWriter.Init(65_536);
  }

  TurnOff(): void {
    this.turnedOff++;
  }

  TurnOn(): void {
    this.turnedOff--;
  }

  StartNoHistoryMode(): void {
    this.TurnOff();
  }

  EndNoHistoryMode(): void {
    this.TurnOn();
  }

  Is_On(): boolean {
    return this.turnedOff === 0;
  }

  CanAddChanges(): boolean {
    return this.Is_On() && !this.UndoRedoInProgress;
  }

  /** Others make the same changes: a new cell is one, even while nothing is in it. */
  get isCellRecorded(): boolean {
    return this.CollaborativeEditing !== null && this.isFormatRecorded;
  }
  /** The format that a new cell has from its row or column would stay when that gets another one. */
  get isFormatRecorded(): boolean {
    return this.transactions > 0 && this.CanAddChanges();
  }

  /** What is done next belongs to the step that was made last. */
  JoinNextPoint(): void {
    this.isJoining = true;
  }
  private isJoining = false;

  /** Starts a step, unless one is under way. */
  Create_NewPoint(description = 0): boolean {
    if (!this.Is_On() || this.transactions > 0) return false;
    const { isJoining } = this;
    this.isJoining = false;
    if (isJoining && this.point && !this.isLastSent) return false;
    this.dropTemporary();
    this.hidePasteOptions();
    this.begin(description);
    return true;
  }

  private hidePasteOptions(isAfterUndo = false): void {
    const { pasteStart, specialPasteStart } = g_specialPasteHelper ?? {};
    if (!(isAfterUndo ? specialPasteStart : pasteStart)) g_specialPasteHelper?.SpecialPasteButton_Hide(isAfterUndo);
  }

  private begin(description = 0): HistoryPoint {
    this.undone = [];
    this.begun = createPoint(description);
    return this.begun;
  }

  /** Others have the last step already: what comes now is another one. */
  private get isLastSent(): boolean {
    return !this.begun && (this.CollaborativeEditing?.steps?.lastSentPoint ?? -1) >= this.Index;
  }

  /** Records what `run` changes, though not as a step of this history. */
  RecordApart(run: () => void): SpreadsheetHistoryItem[] {
    const { apart } = this;
    const point = createPoint();
    this.apart = point;
    this.transactions++;
    try {
      run();
    } finally {
      this.transactions--;
      this.apart = apart;
    }
    return point.Items;
  }

  /** Of what `run` records, all else follows from the change of one kind. */
  RecordAsOne<T>(type: number, run: () => T): T {
    const { main } = this;
    this.main ??= { type, isRecorded: false };
    try {
      return run();
    } finally {
      this.main = main;
    }
  }

  /** A step that takes another one back, or brings it back: behind a certain one, or at the end. */
  AddReversal(of: HistoryPoint, Items: SpreadsheetHistoryItem[], before?: HistoryPoint): HistoryPoint {
    const point: HistoryPoint = {
      ...createPoint(),
      Items,
      SelectRange: of.SelectRangeRedo,
      SelectRangeRedo: of.SelectRange,
      UndoSheetId: of.RedoSheetId,
      RedoSheetId: of.UndoSheetId,
    };
    this.begun = null;
    this.Points.length = this.Index + 1;
    this.InsertSteps(before ? this.Points.indexOf(before) + 1 : this.Points.length, [point]);
    return point;
  }

  /** Steps that were made before those from a place on. */
  InsertSteps(place: number, steps: readonly HistoryPoint[]): void {
    this.Points.splice(place, 0, ...steps);
    this.Index += steps.length;
  }

  RemoveSteps(steps: ReadonlySet<HistoryPoint>): void {
    this.Points = this.Points.filter((point) => !steps.has(point));
    this.Index -= steps.size;
  }

  private followsNow(type: number, isCellChange: boolean): Follows {
    const { main } = this;
    if (!main) return Follows.Nothing;
    if (!isCellChange || type !== main.type || main.isRecorded)
      return main.isRecorded ? Follows.Previous : Follows.Next;
    main.isRecorded = true;
    return Follows.Nothing;
  }

  /** Formulas follow what they name, and tables go on with theirs, in the same step as what somebody enters. */
  ByItself(run: () => void): void {
    const before = this.isByItself;
    this.isByItself = true;
    try {
      run();
    } finally {
      this.isByItself = before;
    }
  }

  StartTransaction(): void {
    this.transactions++;
  }

  /** What has changed in the texts of formulas since the last calculation counts with the step. */
  EndTransaction(): void {
    if (this.transactions === 1) this.workbook?.sortDependency();
    this.transactions = Math.max(0, this.transactions - 1);
  }

  Add(change: CChangesBase): void;
  Add(
    undoRedoClass: UndoRedoClass,
    type: number,
    sheetId: string | null,
    range: Range | null,
    data: object,
    isLocal?: boolean,
  ): void;
  Add(
    what: CChangesBase | UndoRedoClass,
    type?: number,
    sheetId: string | null = null,
    range: Range | null = null,
    data: object | null = null,
    isLocal = false,
  ): void {
    if (!this.CanAddChanges()) return;
    const { apart } = this;
    const known = this.isLastSent ? null : this.point;
    const point = apart ?? known ?? this.begin();
    if (!apart) {
      if (point === this.begun) this.undone = this.Points.slice(this.Index + 1);
      this.Points.length = this.Index + 1;
      if (point === this.begun) {
        this.Index = this.Points.push(point) - 1;
        this.begun = null;
      }
    }
    const isCellChange = data !== null;
    const item: SpreadsheetHistoryItem = {
      Class: isCellChange ? (what as UndoRedoClass) : null,
      Type: isCellChange ? type! : (what as CChangesBase).Type,
      SheetId: sheetId,
      Range: range,
      Data: data ?? what,
      LocalChange: isLocal || this.LocalChange,
      Follows: Follows.Nothing,
      IsReversed: false,
      IsByItself: this.isByItself,
    };
    item.Follows = this.followsNow(item.Type, isCellChange);
    point.Items.push(item);
  }

  Item_ToSerializable(item: SpreadsheetHistoryItem): UndoRedoItemSerializable {
    return new UndoRedoItemSerializable(item.Class, item.Type, item.SheetId, item.Data, item.LocalChange);
  }

  /** What others have to be told of the steps from one on. */
  GetSerializeArray(first = 0): SpreadsheetHistoryItem[][] {
    return this.Points.slice(first, this.Index + 1).map(({ Items }) => Items.filter(isTold));
  }

  private get point(): HistoryPoint | undefined {
    return this.apart ?? this.begun ?? this.Points[this.Index];
  }

  GetSelection(): HistorySelection | null {
    return this.point?.SelectRange ?? null;
  }

  SetSelection(selection: HistorySelection | null): void {
    if (this.point) this.point.SelectRange = selection;
  }

  GetSelectionRedo(): HistorySelection | null {
    return this.point?.SelectRangeRedo ?? null;
  }

  SetSelectionRedo(selection: HistorySelection | null): void {
    if (this.point) this.point.SelectRangeRedo = selection;
  }

  SetSheetUndo(sheetId: string): void {
    if (this.point) this.point.UndoSheetId = sheetId;
  }

  SetSheetRedo(sheetId: string): void {
    if (this.point) this.point.RedoSheetId = sheetId;
  }

  /** Those of a drag nobody else has. */
  private get steps(): SharedSteps | undefined {
    return this.point?.IsTemporary ? undefined : this.CollaborativeEditing?.steps;
  }

  Can_Undo(): boolean {
    return this.steps?.Can_Undo() ?? this.Points.slice(0, this.Index + 1).some(({ Items }) => Items.length > 0);
  }

  Can_Redo(): boolean {
    return this.steps?.Can_Redo() ?? this.Index < this.Points.length - 1;
  }

  /** Takes the last step back. Answers the changes of drawings among it. */
  Undo(): CChangesBase[] | null {
    this.hidePasteOptions(true);
    return this.steps ? this.steps.reverse(false) : this.CancelStep();
  }

  /** Takes back the last step, which nobody else has yet. */
  CancelStep(): CChangesBase[] | null {
    this.begun = null;
    const { point } = this;
    if (!point) return null;
    this.Index--;
    return this.apply(point, true);
  }

  /** Takes back a step that comes to nothing. What could be redone before it still can. */
  DropStep(): void {
    const { undone } = this;
    this.undone = [];
    this.CancelStep();
    this.ClearRedo();
    if (!this.steps) this.Points.push(...undone);
  }

  Redo(): CChangesBase[] | null {
    this.hidePasteOptions();
    this.begun = null;
    if (this.steps) return this.steps.reverse(true);
    const point = this.Points[this.Index + 1];
    if (!point) return null;
    this.Index++;
    return this.apply(point, false);
  }

  // While a slider is dragged, each value is a step. In the end they become one, or are taken back

  private groupStart: number | null = null;
  /** Somebody is in the middle of a step. */
  get isInStep(): boolean {
    return this.groupStart !== null || this.transactions > 0 || this.point?.IsTemporary === true;
  }
  startGroupPoints(): void {
    this.groupStart = this.Index + 1;
  }
  cancelGroupPoints(): CChangesBase[] {
    const start = this.groupStart ?? Number.POSITIVE_INFINITY;
    this.groupStart = null;
    if (this.UndoRedoInProgress || this.Index < start) return [];
    this.begun = null;
    const changes: CChangesBase[] = [];
    while (this.Index >= start) changes.push(...this.apply(this.Points[this.Index--]!, true, false));
    this.ClearRedo();
    return changes;
  }
  endGroupPoints(): void {
    const start = this.groupStart ?? Number.POSITIVE_INFINITY;
    this.groupStart = null;
    const [first, ...others] = this.Points.slice(start, this.Index + 1);
    if (!first || !others.length) return;
    for (const { Items, SelectRangeRedo } of others) {
      first.Items.push(...Items);
      first.SelectRangeRedo = SelectRangeRedo;
    }
    this.Points.length = start + 1;
    this.Index = start;
  }

  /** Takes a step back, or makes it again. What is only a part of something else isn't shown. */
  private apply(point: HistoryPoint, isUndo: boolean, isShown = true): CChangesBase[] {
    const { workbook } = this;
    const changes = this.Replay(point.Items, isUndo, () => {
      const sheetId = isUndo ? point.UndoSheetId : point.RedoSheetId;
      const sheet = sheetId === null ? null : workbook?.getWorksheetById(sheetId);
      if (sheet) workbook!.setActive(sheet.getIndex());
    });
    const selection = isUndo ? point.SelectRange : point.SelectRangeRedo;
    if (isShown) workbook?.handlers?.trigger('updateAfterHistory', selection);
    return changes;
  }

  /** Takes changes back, or makes them again, just as they were recorded. Answers those of drawings. */
  Replay(items: readonly SpreadsheetHistoryItem[], isUndo: boolean, onEnd?: () => void): CChangesBase[] {
    const { workbook } = this;
    const changes: CChangesBase[] = [];
    const flag = isUndo ? 'bUndoChanges' : 'bRedoChanges';
    this.TurnOff();
    this.UndoRedoInProgress = true;
    if (workbook) workbook[flag] = true;
    workbook?.dependencyFormulas.lockRecal();
    const unfold = workbook?.dependencyFormulas.foldAllSpills();
    const following = followersOfShifts(items);
    try {
      for (const item of isUndo ? items.toReversed() : items) {
        workbook?.dependencyFormulas.followMoves(following.has(item));
        const isBack = isUndo !== item.IsReversed;
        if (isEngineChange(item)) {
          if (isBack) item.Data.Undo();
          else item.Data.Redo();
          changes.push(item.Data);
        } else if (workbook) item.Class![isBack ? 'Undo' : 'Redo'](item.Type, item.Data, item.SheetId, workbook);
      }
      onEnd?.();
    } finally {
      workbook?.dependencyFormulas.followMoves(false);
      for (const sheet of workbook?.aWorksheets ?? []) sheet.countUsed();
      // Filters hide and show rows without a word.
      workbook?.dependencyFormulas.onRowsShown();
      unfold?.();
      workbook?.dependencyFormulas.unlockRecal();
      workbook?.sortDependency();
      if (workbook) workbook[flag] = false;
      this.UndoRedoInProgress = false;
      this.TurnOn();
    }
    // Drawings learn what they have to lay out.
    for (const change of changes) change.RefreshRecalcData();
    // With others, steps are made anew on cells that have moved since.
    if (this.CollaborativeEditing) for (const anchor of anchorsOf(changes)) anchor.readCells?.();
    return changes;
  }

  // Saving. A step that was dropped never comes again, so that nothing leads back to what was saved after it.

  private get place(): Place {
    const point = this.Points.findLast(({ Items }, index) => index <= this.Index && Items.length > 0) ?? null;
    return { point, count: point?.Items.length ?? 0 };
  }

  Have_Changes(): boolean {
    const { point, count } = this.place;
    return point !== this.saved.point || count !== this.saved.count;
  }

  /** Something has changed that nobody can take back. */
  NoteOtherChange(): void {
    this.saved = { point: null, count: -1 };
  }

  StartHandingOver(): object {
    const { place } = this;
    this.handed.push(place);
    return place;
  }

  EndHandingOver(place: object, isKept: boolean): void {
    const at = this.handed.indexOf(place as Place);
    if (at < 0) return;
    if (isKept) this.saved = this.handed[at]!;
    this.handed.splice(isKept ? 0 : at, isKept ? at + 1 : 1);
  }

  GetStepsToSaved(): number | null {
    const { point } = this.saved;
    const index = point ? this.Points.indexOf(point) : -1;
    if (point && (index < 0 || point.Items.length !== this.saved.count)) return null;
    const [first, last] = [Math.min(index, this.Index), Math.max(index, this.Index)];
    const steps = this.Points.slice(first + 1, last + 1).filter(({ Items }) => Items.length > 0).length;
    return index < this.Index ? -steps : steps;
  }

  /** What the step under way has changed. */
  get LastItems(): readonly SpreadsheetHistoryItem[] {
    return this.point?.Items ?? [];
  }

  Is_LastPointEmpty(): boolean {
    return !this.point || this.point.Items.length === 0;
  }

  GetLastItem(): SpreadsheetHistoryItem | null {
    return this.Points.findLast(({ Items }, index) => index <= this.Index && Items.length > 0)?.Items.at(-1) ?? null;
  }

  /** Forgets steps without taking them back. */
  Remove_LastPoint(count = 1): void {
    this.Index = Math.max(-1, this.Index - (this.begun ? count - 1 : count));
    this.begun = null;
    this.Points.length = this.Index + 1;
  }

  ClearRedo(): void {
    this.Points.length = this.Index + 1;
  }
  private readonly redoAside: HistoryPoint[][] = [];
  SaveRedoPoints(): void {
    this.redoAside.push(this.Points.slice(this.Index + 1));
  }
  PopRedoPoints(): void {
    this.ClearRedo();
    this.Points.push(...(this.redoAside.pop() ?? []));
  }

  Clear(): void {
    this.Points = [];
    this.begun = null;
    this.Index = -1;
  }

  SetLastPointTemporary(): void {
    if (this.point) this.point.IsTemporary = true;
  }

  private dropTemporary(): void {
    const { point } = this;
    if (!point?.IsTemporary) return;
    point.IsTemporary = false;
    if (point === this.begun) return;
    this.CancelStep();
    this.ClearRedo();
  }

  // What texts record of their layout means nothing to cells.

  skipFormFillingLockCheck(): void {}
  OnNewObject(): void {}
  AddChangedNumberingToRecalculateData(): boolean {
    return false;
  }
  GetAllParagraphsForRecalcData(): readonly object[] {
    return [];
  }
  Add_RecalcNumPr(): void {}
  Add_RecalcTableGrid(): void {}
  AddLineNumbersToRecalculateData(): void {}
  RecalcData_Add(): void {}
}

export const createPoint = (description = 0, Items: SpreadsheetHistoryItem[] = []): HistoryPoint => ({
  Items,
  Description: description,
  Time: Date.now(),
  SelectRange: null,
  SelectRangeRedo: null,
  UndoSheetId: null,
  RedoSheetId: null,
  IsTemporary: false,
});

/** The history of a program that has none for cells. */
const noSpreadsheetHistory = new SpreadsheetHistory();
noSpreadsheetHistory.TurnOff();

/** The history of the open workbook: what `History` is while a spreadsheet is edited. */
export const sheetHistory = (): SpreadsheetHistory =>
  History instanceof SpreadsheetHistory ? History : noSpreadsheetHistory;
