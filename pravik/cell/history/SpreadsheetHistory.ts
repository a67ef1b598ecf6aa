import { History } from '../../common/base/globals.ts';
import { CMemory } from '../../common/base/memory/CMemory.ts';
import type { ChangeHistory } from '../../common/base/services.ts';
import type { CChangesBase } from '../../common/history/changes/CChangesBase.ts';
import type { Range } from '../base/Range.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import type { UndoRedoClass } from './UndoRedoClass.ts';
import { UndoRedoItemSerializable } from './UndoRedoItemSerializable.ts';

/** The selection of a sheet's view. */
export interface HistorySelection {
  clone(): HistorySelection;
}

export interface SpreadsheetHistoryItem {
  Class: UndoRedoClass | null;
  Type: number;
  SheetId: string | null;
  /** The cells to draw anew. */
  Range: Range | null;
  Data: object;
  /** Undone and redone here, and never sent to co-authors. */
  LocalChange: boolean;
  Binary: { Pos: number; Len: number };
}

interface HistoryPoint {
  Items: SpreadsheetHistoryItem[];
  Description: number;
  Time: number;
  SelectRange: HistorySelection | null;
  SelectRangeRedo: HistorySelection | null;
  UndoSheetId: string | null;
  RedoSheetId: string | null;
  IsTemporary: boolean;
}

/** The cells of each sheet that a step has changed; null for the whole sheet. */
export type ChangedCells = Map<string, Range[] | null>;

const isEngineChange = (item: SpreadsheetHistoryItem): item is SpreadsheetHistoryItem & { Data: CChangesBase } =>
  item.Class === null;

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
  private turnedOff = 0;
  private transactions = 0;
  private unsent: SpreadsheetHistoryItem[][] = [];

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

  /** Starts a step, unless one is under way. A step that recorded nothing gives its place to the next. */
  Create_NewPoint(description = 0): boolean {
    if (!this.Is_On() || this.transactions > 0) return false;
    this.dropTemporary();
    if (this.Index >= 0 && this.Points[this.Index]!.Items.length === 0) this.Index--;
    this.Points.length = this.Index + 1;
    this.Points.push({
      Items: [],
      Description: description,
      Time: Date.now(),
      SelectRange: null,
      SelectRangeRedo: null,
      UndoSheetId: null,
      RedoSheetId: null,
      IsTemporary: false,
    });
    this.Index++;
    this.unsent.push([]);
    return true;
  }

  StartTransaction(): void {
    this.transactions++;
  }

  EndTransaction(): void {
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
    if (this.Index < 0) this.Create_NewPoint();
    if (this.Points.length > this.Index + 1) this.Points.length = this.Index + 1;
    const isCellChange = data !== null;
    const item: SpreadsheetHistoryItem = {
      Class: isCellChange ? (what as UndoRedoClass) : null,
      Type: isCellChange ? type! : (what as CChangesBase).Type,
      SheetId: sheetId,
      Range: range,
      Data: data ?? what,
      LocalChange: isLocal || this.LocalChange,
      Binary: { Pos: 0, Len: 0 },
    };
    this.write(item);
    this.Points[this.Index]!.Items.push(item);
    if (item.LocalChange) return;
    if (this.unsent.length === 0) this.unsent.push([]);
    this.unsent[this.unsent.length - 1]!.push(item);
  }

  private write(item: SpreadsheetHistoryItem): void {
    if (item.LocalChange) return;
    const { BinaryWriter } = this;
    const Pos = BinaryWriter.GetCurPosition();
    if (isEngineChange(item)) {
      BinaryWriter.WriteLong(item.Type);
      item.Data.WriteToBinary(BinaryWriter);
    } else this.Item_ToSerializable(item).Serialize(BinaryWriter);
    item.Binary = { Pos, Len: BinaryWriter.GetCurPosition() - Pos };
  }

  Item_ToSerializable(item: SpreadsheetHistoryItem): UndoRedoItemSerializable {
    return new UndoRedoItemSerializable(item.Class, item.Type, item.SheetId, item.Data, item.LocalChange);
  }

  /** Writes an item anew whose data has changed. */
  Refresh_SpreadsheetChanges(item: object): void {
    this.write(item as SpreadsheetHistoryItem);
  }

  /** What was recorded since the last call, for co-authors. */
  GetSerializeArray(): UndoRedoItemSerializable[][] {
    const actions = this.unsent.filter(({ length }) => length > 0);
    this.unsent = [];
    return actions.map((items) => items.map((item) => this.Item_ToSerializable(item)));
  }

  private get point(): HistoryPoint | undefined {
    return this.Points[this.Index];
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

  Can_Undo(): boolean {
    return this.Points.slice(0, this.Index + 1).some(({ Items }) => Items.length > 0);
  }

  Can_Redo(): boolean {
    return this.Index < this.Points.length - 1;
  }

  /** Takes the last step back. Answers the changes of drawings among it. */
  Undo(): CChangesBase[] | null {
    while (this.point?.Items.length === 0) this.Index--;
    const { point } = this;
    if (!point) return null;
    this.Index--;
    return this.apply(point, true);
  }

  Redo(): CChangesBase[] | null {
    const point = this.Points[this.Index + 1];
    if (!point) return null;
    this.Index++;
    return this.apply(point, false);
  }

  private apply(point: HistoryPoint, isUndo: boolean): CChangesBase[] {
    const { workbook } = this;
    const changes: CChangesBase[] = [];
    const cells: ChangedCells = new Map();
    const flag = isUndo ? 'bUndoChanges' : 'bRedoChanges';
    this.TurnOff();
    this.UndoRedoInProgress = true;
    if (workbook) {
      workbook[flag] = true;
      workbook.dependencyFormulas.lockRecal();
    }
    try {
      for (const item of isUndo ? point.Items.toReversed() : point.Items) {
        if (isEngineChange(item)) {
          if (isUndo) item.Data.Undo();
          else item.Data.Redo();
          changes.push(item.Data);
        } else if (workbook) {
          item.Class![isUndo ? 'Undo' : 'Redo'](item.Type, item.Data, item.SheetId, workbook);
          collectCells(cells, item);
        }
      }
      const sheetId = isUndo ? point.UndoSheetId : point.RedoSheetId;
      const sheet = sheetId === null ? null : workbook?.getWorksheetById(sheetId);
      if (sheet) workbook!.setActive(sheet.getIndex());
    } finally {
      workbook?.dependencyFormulas.unlockRecal(true);
      if (workbook) workbook[flag] = false;
      this.UndoRedoInProgress = false;
      this.TurnOn();
    }
    const selection = isUndo ? point.SelectRange : point.SelectRangeRedo;
    workbook?.handlers?.trigger('updateAfterHistory', cells, selection);
    return changes;
  }

  Is_LastPointEmpty(): boolean {
    return !this.point || this.point.Items.length === 0;
  }

  /** Forgets steps without taking them back. */
  Remove_LastPoint(count = 1): void {
    this.Index = Math.max(-1, this.Index - count);
    this.Points.length = this.Index + 1;
  }

  ClearRedo(): void {
    this.Points.length = this.Index + 1;
  }

  Clear(): void {
    this.Points = [];
    this.Index = -1;
    this.unsent = [];
  }

  SetLastPointTemporary(): void {
    if (this.point) this.point.IsTemporary = true;
  }

  private dropTemporary(): void {
    if (!this.point?.IsTemporary) return;
    this.point.IsTemporary = false;
    this.Undo();
    this.ClearRedo();
  }

  // What texts record of their layout means nothing to cells.

  skipFormFillingLockCheck(): void {}
  OnNewObject(): void {}
  RewriteItem(): void {}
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

function collectCells(cells: ChangedCells, { SheetId, Range: range }: SpreadsheetHistoryItem): void {
  if (SheetId === null) return;
  const known = cells.get(SheetId);
  if (known === null) return;
  if (!range) cells.set(SheetId, null);
  else if (known) known.push(range);
  else cells.set(SheetId, [range]);
}

/** The history of a program that has none for cells. */
const noSpreadsheetHistory = new SpreadsheetHistory();
noSpreadsheetHistory.TurnOff();

/** The history of the open workbook: what `History` is while a spreadsheet is edited. */
export const sheetHistory = (): SpreadsheetHistory =>
  History instanceof SpreadsheetHistory ? History : noSpreadsheetHistory;
