import type { SpellRequest } from '../../word/paragraph/spelling/CParagraphSpellChecker.ts';
import type { AutoCorrectSettings } from '../api/typingCorrections.ts';
import type { CustomXmlManager } from '../customxml/CustomXmlManager.ts';
import type { CHistoryPoint } from '../history/CHistoryPoint.ts';
import type { CChangesBase } from '../history/changes/CChangesBase.ts';
import type { NumberingReference, ParagraphSelector, RecalcData, RecalcEntry } from '../history/layout/RecalcData.ts';
import type { TrackedPositions } from '../history/TrackedPositions.ts';
import type { CGraphicObjectBase } from '../shapes/objects/CGraphicObjectBase.ts';
import type { DrawingView } from '../shapes/objects/types.ts';
import type { SpokenSelectionState } from '../view/speech/descriptions.ts';
import { CMemory } from './memory/CMemory.ts';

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
  /** Places that follow what is edited around them. */
  readonly Positions?: TrackedPositions;
  /** The log of everything recorded. */
  readonly BinaryWriter: CMemory;
  /** Whether the character before a position in a run was typed just now. */
  checkAsYouTypeEnterText?(run: object, position: number, codePoint?: number): boolean;
  /** With which of the person's own steps something came into the text; -1 for what was there before or came from others. */
  stepOf?(element: object): number;
  /** Whether an element was among the last that were typed before the one that is being corrected. */
  CheckAsYouTypeAutoCorrect?(element: object, count: number, time?: number): boolean;
  /** The current undo point makes the text reach the place where the user clicked. */
  Set_Additional_ExtendDocumentToPos?(): void;
  Is_ExtendDocumentToPos?(): boolean;
  /** Whether the current undo point recorded nothing. */
  Is_LastPointEmpty(): boolean;
  /** What the last points have changed. */
  GetLastChanges?(count?: number): readonly CChangesBase[];
  /** Brackets work that is not to be recorded. */
  StartNoHistoryMode(): void;
  EndNoHistoryMode(): void;
  /** The current undo point is a step of a drag: the next point takes its place. */
  SetLastPointTemporary(): void;
  /** Brackets, with true and then false, changes that filling a form brings along: its locks do not stop them. */
  skipFormFillingLockCheck(isSkip: boolean): void;
  /** The last steps have filled a form; until somebody leaves it, that can be taken back at once. */
  SetAdditionalFormFilling?(form: object, pointsCount: number): void;
  UndoFormFilling?(form?: object | null): CChangesBase[];
  ClearFormFillingInfo?(): void;
  /** Hears of every new object in the id table. */
  OnNewObject(object: object): void;
  AddChangedNumberingToRecalculateData(numId: string, level: number, num: object): boolean;
  GetAllParagraphsForRecalcData(selector?: ParagraphSelector): readonly object[];
  Add_RecalcNumPr(numPr: NumberingReference): void;
  Add_RecalcTableGrid(tableId: string): void;
  AddLineNumbersToRecalculateData(): void;
  RecalcData_Add(entry: RecalcEntry): void;
  /** What the changes since the last layout ask for. */
  Get_RecalcData?(request?: RecalcData | null, changes?: readonly CChangesBase[] | null): RecalcData;
  /** A request to lay out the given elements alone. */
  getRecalcDataByElements?(elements: readonly object[]): RecalcData;
  /** The changes since the last layout themselves. */
  GetRecalculateChanges?(): readonly CChangesBase[];
  GetChangesSince?(step: CHistoryPoint | null, count: number): readonly CChangesBase[];
  Reset_RecalcIndex?(): void;
  /** The step that was done last. */
  readonly Index?: number;
  /** What was recorded last of all that can be taken back. */
  GetLastItem?(): object | null;
  GetStep?(): CHistoryPoint | null;
  /** Whether what a step has changed is again as it was before. */
  IsTakenBack?(step: CHistoryPoint | null): boolean;
  Can_Undo?(): boolean;
  Can_Redo?(): boolean;
  Undo?(options?: { All?: boolean; Count?: number }): CChangesBase[] | null;
  /** Takes back steps of which nobody else has heard, as if they had never been. */
  UndoUnshared?(count?: number): CChangesBase[];
  Redo?(): CChangesBase[] | null;
  ClearRedo?(): void;
  /** Brackets a time in which the document is another one: what can be redone is set aside. */
  SaveRedoPoints?(): void;
  PopRedoPoints?(): void;
  Remove_LastPoint?(count?: number): void;
  /** Joins letters that were typed one after the other into one step. */
  CheckUnionLastPoints?(): void;
  JoinSyllables?(): void;
  UndoCompositeInput?(state?: unknown): CChangesBase[] | null;
  /** Brackets steps that become one in the end, or are taken back. */
  startGroupPoints?(): void;
  cancelGroupPoints?(): CChangesBase[];
  endGroupPoints?(): void;
  /** Whether the document differs from what was saved last, or from what was opened. */
  Have_Changes?(): boolean;
  /** The number of characters in which the unsaved changes travel. */
  GetLocalChangesSize?(): number;
  /** Only what the user saved counts as saved. */
  UserSaveMode?: boolean;
  /** Brackets the making of a file that somebody is to keep; the answer tells whether it was kept. */
  StartHandingOver?(): object;
  EndHandingOver?(place: object, isKept: boolean): void;
  /** How many redos (or undos, where negative) lead to what was saved last; null where nothing leads there any more. */
  GetStepsToSaved?(): number | null;
}

/** The co-editing manager; absent where nobody else edits the document. */
export interface CoEditing {
  Is_Fast(): boolean;
  Is_SingleUser(): boolean;
  /** Adds to the running lock check: locked (true), free, or the id of an object for which the server is asked. */
  Add_CheckLock(answer: boolean | string): void;
  Add_Unlock2(object: object): void;
  Add_NewImage(imageId: string): void;
  /** The address here of a picture that a co-author's changes brought. */
  getImageFromChanges?(imageId: string): string | null;
  Add_ChangedClass(object: object): void;
  /** A number for a new drawing that no other person gives. */
  nextDrawingNumber?(): number;
  /** The person's place among those who are there, which is the same for all: who numbers by it takes nobody's numbers. */
  readonly ownTurn?: { readonly place: number; readonly count: number };
  /** Somebody else holds what the last steps have changed: they must not stand. */
  isStepRefused?(count: number): boolean;
  /** Makes a step where a member was first to change the same: his stays, unless the person chooses the own one. */
  giveWayTo?(member: string, make: () => boolean): boolean;
  /** The ids of what each of the others holds until he saves. */
  heldByOthers?(): ReadonlyMap<string, readonly string[]>;
  /** Undo and redo while others work, too. */
  readonly steps?: SharedSteps;
}

export interface SharedSteps {
  Can_Undo(): boolean;
  Can_Redo(): boolean;
  /** Takes back the last own step, or brings back the last that was taken back. Answers the changes; null without one. */
  reverse(isRedo: boolean): CChangesBase[] | null;
  /** The last step of the history that was sent. */
  readonly lastSentPoint: number;
  /** A step belongs to the one before it, which was sent already. */
  goOn?(step: object): void;
}

/** Formatting on the pointer, as drawings ask for it. */
export interface FormatPainter {
  /** The look of a drawing that was picked up for others. */
  getDrawingLook(): CGraphicObjectBase | null;
  onUsed(): void;
}

/** The editor API object: what every caller of it shares. Each subsystem adds the members it calls by extending it. */
export interface EditorApi {
  readonly brush?: FormatPainter;
  kwe_registerCallback(name: string, handler: (...args: never[]) => void): void;
  kwe_unregisterCallback(name: string, handler: (...args: never[]) => void): void;
  sendEvent(name: string, ...args: unknown[]): void;
  /** The person chooses something for the document as it is: what others do waits. */
  isAsking?(): boolean;
  /** Changes travel as bytes rather than as text. */
  readonly binaryChanges?: boolean;
  readonly isPresentationEditor?: boolean;
  readonly isSpreadsheetEditor?: boolean;
  /** What is known of the open file. */
  readonly document?: { readonly title?: string };
  isPdfEditor?(): boolean;
  readonly isViewMode?: boolean;
  /** The person writes no comments either. */
  readonly isReading?: boolean;
  /** The host lets the person change the document by suggestions alone. */
  readonly isReviewOnly?: boolean;
  /** The document may only be read, or only commented. */
  isRestrictionView?(): boolean;
  isRestrictionComments?(): boolean;
  /** Only forms can be filled in. */
  isRestrictionForms?(): boolean;
  /** What may be edited where the cursor is, in a closed document. */
  sync_RangePermPropCallback?(properties: object): void;
  /** Whether nothing is left that must be filled in before the document can be sent. */
  sync_OnAllRequiredFormsFilled?(isFilled: boolean): void;
  /** What protects the document is another. */
  kwe_OnProtectionUpdate?(): void;
  /** Paragraph marks and other signs that do not print are shown. */
  ShowParaMarks?: boolean;
  /** The view of the open workbook. */
  readonly wb?: { getWorksheet(): { getRightToLeft(): boolean } | null } | null;
  readonly isDocumentLoadComplete?: boolean;
  /** Takes back what somebody did last, also what is still on its way into the document. */
  Undo?(): void;
  Redo?(): void;
  /** The user has changed the document. */
  onDocumentChanged?(): void;
  /** What the interface hears of comments: one was added or removed, the one that is shown, their order. */
  sync_AddComment?(id: string, data: object): void;
  sync_RemoveComment?(id: string): void;
  /** Of slides: has the interface hear of all that is new in them. */
  tellComments?(): void;
  /** Comments are to be shown beside a place of the window, have moved there, or are to go from the screen. */
  sync_ShowComment?(ids: readonly string[], x: number, y: number): void;
  sync_UpdateCommentPosition?(id: string, x: number, y: number): void;
  /** The tracked changes at the cursor: between the two they come one by one. Then where they are shown. */
  sync_BeginCatchRevisionsChanges?(): void;
  sync_AddRevisionsChange?(change: object): void;
  sync_EndCatchRevisionsChanges?(isShown: boolean): void;
  sync_UpdateRevisionsChangesPosition?(x: number, y: number): void;
  /** Whether changes are tracked is another. */
  tellTrackRevisions?(): void;
  /** The document as it is now, in the binary that the editor opens. */
  kwe_getEditorBinary?(): Uint8Array;
  /** The document has moved in its view. */
  sync_DocumentPlaceChanged?(): void;
  sync_HideComment?(): void;
  sync_ChangeCommentLogicalPosition?(positions: Readonly<Record<string, number>>, count: number): void;
  /** The cursor is in a content control. */
  sync_ContentControlCallback?(properties: object): void;
  /** Runs a command once the fonts that it brings into the text have come. */
  runWithFonts?(names: readonly string[], run: () => void): void;
  /** Fonts have come that text had to do without. */
  onFontsArrived?(): void;
  /** The address of the name that somebody has written on a line of the document, or of the day. */
  pictureOfSignature?(line: string, isDay?: boolean): string | null;
  /** So many pixels of a photo the document needs; all where it says that pictures stay as they are. */
  getPicturePixels?(): number;
  /** Gives a new picture to all who have the document open. */
  sharePicture?(name: string, bytes: Uint8Array): void;
  /** The headings of the document have changed, or the one that the cursor is below. */
  sync_OnDocumentOutlineUpdate?(outline: object): void;
  sync_OnDocumentOutlineCurrentPosition?(index: number | null): void;
  /** What the interface calls the shapes, by the names of their outlines: new ones are called so. */
  readonly shapeNames?: Readonly<Record<string, string>>;
  /** A picture is being cropped: every other command ends that first. Without an end, nothing is cropped any more. */
  sync_CropState?(end: (() => void) | null): void;
  /** The data that the document carries beside its content. */
  getCustomXmlManager?(): CustomXmlManager | null;
  /** Takes down what the user does, as a script. */
  getMacroRecorder?(): { addStepData(description: number, data: unknown): void; stop(): void } | null;
  /** The selection as a listener is told of it. */
  getSelectionState?(): SpokenSelectionState | null;
  /** The spell-check service; its answers come later. */
  readonly SpellCheckApi?: { spellCheck(request: SpellRequest): void; checkDictionary?(language: number): boolean };
  /** The form in which equations are typed: 0 for Unicode text, 1 for LaTeX. */
  getMathInputType?(): number;
  /** How typed text is corrected. */
  readonly autoCorrection?: AutoCorrectSettings;
  /** The language of the keyboard; -1 where nobody knows it. */
  kwe_getKeyboardLanguage?(): number;
  /** The editor's view. */
  readonly WordControl?: {
    /** The main canvas. */
    readonly m_oEditor?: { readonly HtmlElement: HTMLElement | null };
    /** Draws all anew: fonts have come that text had to do without. */
    private_RefreshAll?(): void;
    /** What shows the pages. */
    readonly m_oDrawingDocument?: DrawingView | null;
    readonly m_oLogicDocument?: {
      Redraw?(firstPage: number, lastPage: number): void;
      /** Whether the pointer selects whole words, or whole paragraphs. */
      IsWordSelection?(): boolean;
      IsParagraphSelection?(): boolean;
      /** The text that has the cursor, where it is not the document's own. */
      readonly targetContent?: object | null;
    } | null;
  };
  /** The running editor, a `c_oEditorId`. */
  getEditorId?(): number;
  /** Whether the marks of one's own locks are shown. */
  readonly isCoMarksDraw?: boolean;
  /** A plug-in's command runs. */
  readonly evalCommand?: boolean;
  /** A script runs whose changes belong to no undo point of their own, or to one after all. */
  readonly noCreatePoint?: boolean;
  readonly exucuteHistory?: boolean;
  /** Notes a step of the macro that is being recorded. */
  addMacroStepData?(step: string, data: object): void;
  /** Opens the workbook in an embedded object. */
  kwe_editOleTableInFrameEditor?(object?: object | null): Promise<void>;
  /** Who edits. */
  readonly DocInfo?: { get_UserName(): string | null | undefined; get_UserId?(): string | null | undefined } | null;
}

/** What input code tells the plug-ins, which run in frames of their own. */
export interface PluginHost {
  /** The mouse is captured: the frames let it pass. */
  disablePointerEvents(): void;
  enablePointerEvents(): void;
  onExternalMouseUp(): void;
  /** Whether an element is the frame of a running plug-in. */
  checkRunnedFrameId(id: string): boolean;
  onPluginEvent(name: string, data?: unknown): void;
  openObject?(guid: string, data: unknown, object: Readonly<Record<string, unknown>>): boolean;
  /** Somebody has pressed a button that a plug-in has put above a control. */
  onControlButton?(guid: string, id: string, control: string): void;
}

/** The button that offers other ways to paste. */
export interface PasteOptions {
  readonly pasteStart: boolean;
  readonly specialPasteStart: boolean;
  /** The paragraph at whose end the button stands. */
  readonly showButtonIdParagraph?: string | null;
  SpecialPasteButtonById_Show?(): void;
  SpecialPasteButton_Hide(isAfterUndo?: boolean): void;
  SpecialPasteButton_Update_Position(): void;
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
  BinaryWriter: new CMemory(true),
  Is_LastPointEmpty: () => true,
  StartNoHistoryMode() {},
  EndNoHistoryMode() {},
  SetLastPointTemporary() {},
  skipFormFillingLockCheck() {},
  OnNewObject() {},
  AddChangedNumberingToRecalculateData: () => false,
  GetAllParagraphsForRecalcData: () => [],
  Add_RecalcNumPr() {},
  Add_RecalcTableGrid() {},
  AddLineNumbersToRecalculateData() {},
  RecalcData_Add() {},
};
