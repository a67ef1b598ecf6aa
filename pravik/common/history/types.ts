import type { CChangesBase } from './changes/CChangesBase.ts';
import type { NumberingReference } from './layout/RecalcData.ts';

// What the history asks of the document and of the editor that it serves.

/** A step on the way from the document down to the cursor. */
export interface DocumentPositionEntry {
  Class: object;
  Position: number;
}

export interface HistoryDocument {
  GetSelectionState(): unknown;
  SetSelectionState(state: unknown): void;
  RemoveSelection(isNoCheckDrawing?: boolean): void;
  /** The cursor and the selection, by places that follow what is changed around them until they are loaded. */
  SaveDocumentState?(isRemoveSelection?: boolean): object;
  LoadDocumentState?(state: object): void;
  /** Lays the document out by the changes that were just applied. */
  RecalculateByChanges(changes: readonly CChangesBase[]): void;
  GetAllParagraphs?(selector: { All: true }): readonly object[];
  GetAllParagraphsByNumbering?(numbering: NumberingReference): readonly object[];
  /** Drops what is known of list numbers. */
  ClearListsCache?(): void;
  IsDocumentEditor?(): boolean;
  IsFillingFormMode?(): boolean;
  Get_CursorLogicPosition?(): readonly DocumentPositionEntry[] | null;
}

/** The tools of the editor that end when the user does something else. */
export interface HistoryApi {
  /** One of them works at the moment: its own steps leave it in the hand. */
  readonly isToolUsed: boolean;
  isMarkerFormat?: boolean;
  sync_MarkerFormatCallback(isOn: boolean): void;
  sync_TableDrawModeCallback(isOn: boolean): void;
  sync_TableEraseModeCallback(isOn: boolean): void;
  isEyedropperStarted(): boolean;
  cancelEyedropper(): void;
  isInkDrawerOn(): boolean;
  stopInkDrawer(): void;
}
