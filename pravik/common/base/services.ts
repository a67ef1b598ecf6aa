import type { CChangesBase } from '../history/changes/CChangesBase.ts';

// What the models ask of services that an editor brings with it.

/** An object that the id table knows. */
export interface ObjectWithId {
  Get_Id(): string;
}

/** The undo and redo history, as the models see it. */
export interface ChangeHistory {
  /** Records a change that the caller makes itself. */
  Add(change: CChangesBase): void;
  /** Whether `Add` would record now: costly changes are built only then. */
  CanAddChanges(): boolean;
  Is_On(): boolean;
  TurnOff(): void;
  TurnOn(): void;
  Create_NewPoint(description: number, state?: unknown): boolean;
  readonly UndoRedoInProgress: boolean;
  AddChangedNumberingToRecalculateData(numId: string, level: number, num: object): boolean;
  GetAllParagraphsForRecalcData(selector?: object): readonly object[];
  Add_RecalcNumPr(numPr: object): void;
  Add_RecalcTableGrid(tableId: string): void;
  AddLineNumbersToRecalculateData(): void;
  RecalcData_Add(entry: object): void;
}

/** The co-editing manager; absent where nobody else edits the document. */
export interface CoEditing {
  Is_Fast(): boolean;
  Is_SingleUser(): boolean;
  IsTrackingPositions(): boolean;
  /** Reports an object of the running lock check as locked (true) or free. */
  Add_CheckLock(isLocked: boolean): void;
  Add_Unlock2(object: object): void;
  Add_NewImage(imageId: string): void;
  /** The address here of a picture that a co-author's changes brought. */
  getImageFromChanges?(imageId: string): string | null;
  Add_ChangedClass(object: object): void;
  Add_NewDC(container: object): void;
  AddPosExtChanges(item: object, change: object): void;
  Update_DocumentPositionsOnAdd(container: object, position: number): void;
  Update_DocumentPositionsOnRemove(container: object, position: number, count: number): void;
  OnStart_SplitRun(run: object, position: number): void;
  OnEnd_SplitRun(run: object): void;
  IsSplitConcatRun(): boolean;
}

/** The editor API object: what every caller of it shares. Each subsystem adds the members it calls by extending it. */
export interface EditorApi {
  kwe_registerCallback(name: string, handler: (...args: never[]) => void): void;
  kwe_unregisterCallback(name: string, handler: (...args: never[]) => void): void;
  sendEvent(name: string, ...args: unknown[]): void;
  /** Changes travel as bytes rather than as text. */
  readonly binaryChanges?: boolean;
  readonly isPresentationEditor?: boolean;
  isPdfEditor?(): boolean;
  readonly isViewMode?: boolean;
  /** Paragraph marks and other signs that do not print are shown. */
  readonly ShowParaMarks?: boolean;
  /** The zoom of a sheet, as a factor. */
  kwe_getZoom?(): number;
  /** The editor's view. */
  readonly WordControl?: { readonly m_nZoomValue?: number };
  /** Whether the handles of a selected drawing are shown. */
  isShowShapeAdjustments?(): boolean;
  /** The pictures of the document by their address; one that failed to load has no image. */
  readonly ImageLoader?: { readonly map_image_index: Readonly<Record<string, LoadedPicture | undefined>> };
}

/** What the image loader knows of a picture. */
export interface LoadedPicture {
  readonly src: string;
  readonly Image: unknown;
}

/** The history of a program that has none: it records nothing. */
export const noHistory: ChangeHistory = {
  Add() {},
  CanAddChanges: () => false,
  Is_On: () => false,
  TurnOff() {},
  TurnOn() {},
  Create_NewPoint: () => false,
  UndoRedoInProgress: false,
  AddChangedNumberingToRecalculateData: () => false,
  GetAllParagraphsForRecalcData: () => [],
  Add_RecalcNumPr() {},
  Add_RecalcTableGrid() {},
  AddLineNumbersToRecalculateData() {},
  RecalcData_Add() {},
};
