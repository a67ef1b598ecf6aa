import {
  historydescription_Document_AutoCorrectCommon,
  historydescription_Document_AutomaticListAsType,
  historydescription_Document_Cut,
  historydescription_Document_Paste,
  historydescription_Document_ReplaceCurrentWord,
  historydescription_Document_ReplaceSingle,
  historydescription_Document_SetList,
  historydescription_Document_SetStyle,
  historydescription_Presentation_SetParagraphNumbering,
} from '../../base/codes/historyDescriptions.ts';
import { editor } from '../../base/globals.ts';
import { KweCommon } from '../../base/namespaces.ts';
import type { EditorApi } from '../../base/services.ts';
import { SpeechWorker } from './CWorkerSpeech.ts';
import {
  getSpeechDescription,
  isLedElsewhere,
  type PressedKey,
  type SpeakerAction,
  SpeakerActionType,
  type SpeechDescription,
  SpeechWorkerCommands,
  type SpokenSelectionState,
  say,
} from './descriptions.ts';

/** Commands that change the text at the cursor or what it is, and are no letters that somebody types. */
const told: ReadonlySet<number> = new Set([
  historydescription_Document_Cut,
  historydescription_Document_Paste,
  historydescription_Document_ReplaceCurrentWord,
  historydescription_Document_ReplaceSingle,
  historydescription_Document_AutoCorrectCommon,
  historydescription_Document_AutomaticListAsType,
  historydescription_Document_SetList,
  historydescription_Document_SetStyle,
  historydescription_Presentation_SetParagraphNumbering,
]);

type Handler = (...values: unknown[]) => void;

/** Listens to what happens in the editor, and decides when there is something to announce. */
export class CEditorActionSpeaker {
  readonly speechWorker = SpeechWorker;
  editor: EditorApi | null = null;
  isLanched = false;

  onSelectionChange: Handler | null = null;
  onActionStart: Handler | null = null;
  onActionEnd: Handler | null = null;
  onBeforeKeyDown: Handler | null = null;
  onKeyDown: Handler | null = null;
  onBeforeApplyChanges: Handler | null = null;
  onApplyChanges: Handler | null = null;
  onBeforeUndoRedo: Handler | null = null;
  onUndoRedo: Handler | null = null;
  onCloseFile: Handler | null = null;
  onActiveSheetChanged: Handler | null = null;
  onTrackingChanged: Handler | null = null;

  /** The selection of which the user knows. */
  selectionState: SpokenSelectionState | null = null;
  /** The same before the present key or step back: what these change on their way is told at their end. */
  private stateBefore: SpokenSelectionState | null = null;
  isAction = false;
  isApplyChanges = false;
  isKeyDown = false;
  isUndoRedo = false;

  constructor() {
    this.runIfAsked();
  }

  /** Starts where the page has asked for it before there was an editor. */
  runIfAsked(): void {
    const { EditorActionSpeakerInitData: data } = KweCommon as {
      EditorActionSpeakerInitData?: { isEnabled?: boolean };
    };
    if (data?.isEnabled) this.run();
  }

  private events(): [string, Handler][] {
    const events: [string, Handler | null][] = [
      ['kwe_onSelectionEnd', this.onSelectionChange],
      ['kwe_onCursorMove', this.onSelectionChange],
      ['kwe_onUserActionStart', this.onActionStart],
      ['kwe_onUserActionEnd', this.onActionEnd],
      ['kwe_onBeforeKeyDown', this.onBeforeKeyDown],
      ['kwe_onKeyDown', this.onKeyDown],
      ['kwe_onBeforeApplyChanges', this.onBeforeApplyChanges],
      ['kwe_onApplyChanges', this.onApplyChanges],
      ['kwe_onBeforeUndoRedo', this.onBeforeUndoRedo],
      ['kwe_onUndoRedo', this.onUndoRedo],
      ['kwe_onCloseFile', this.onCloseFile],
      ['kwe_onActiveSheetChanged', this.onActiveSheetChanged],
      ['kwe_onOnTrackRevisionsChange', this.onTrackingChanged],
    ];
    return events.filter((event): event is [string, Handler] => event[1] !== null);
  }

  run(): void {
    if (!editor || this.isLanched) return;
    this.editor = editor;
    this.isLanched = true;
    this.initEvents();
    for (const [name, handler] of this.events()) editor.kwe_registerCallback(name, handler);
    this.updateState();
    this.clearFlags();
    this.speechWorker.setEnabled(true);
  }

  stop(): void {
    if (!this.isLanched) return;
    for (const [name, handler] of this.events()) this.editor?.kwe_unregisterCallback(name, handler);
    this.resetState();
    this.clearFlags();
    this.speechWorker.setEnabled(false);
    this.isLanched = false;
    this.editor = null;
  }

  private clearFlags(): void {
    this.isAction = this.isApplyChanges = this.isKeyDown = this.isUndoRedo = false;
  }

  initEvents(): void {
    this.onSelectionChange = () => {
      if (this.isAction || this.isKeyDown || this.isApplyChanges || this.isUndoRedo) return;
      this.handleSpeechDescription();
    };
    this.onActionStart = () => {
      this.isAction = true;
    };
    this.onActionEnd = (description) => {
      this.isAction = false;
      const before = this.selectionState;
      this.updateState();
      // A key and a step back tell themselves what they did.
      if (this.isKeyDown || this.isApplyChanges || this.isUndoRedo) return;
      // What the same command still does, as showing a slide that it has added, is told, too.
      if (isLedElsewhere(before, this.selectionState))
        this.tellLater(() => getSpeechDescription(before, this.selectionState));
      else if (told.has(Number(description))) {
        const isRemoval = description === historydescription_Document_Cut;
        const action = { type: SpeakerActionType.command, isRemoval };
        // The next letter may be typed by then, which is no part of it.
        const news = getSpeechDescription(before, this.selectionState, action);
        this.tellLater(() => news);
      }
    };
    this.onBeforeKeyDown = () => {
      this.isKeyDown = true;
      this.stateBefore = this.selectionState;
    };
    this.onKeyDown = (event) => {
      this.isKeyDown = false;
      this.selectionState = this.stateBefore;
      this.handleSpeechDescription({ type: SpeakerActionType.keyDown, event: event as PressedKey });
      // A key that began before this one ended has nothing else to tell.
      this.stateBefore = this.selectionState;
    };
    this.onBeforeApplyChanges = () => {
      this.isApplyChanges = true;
    };
    this.onApplyChanges = () => {
      this.isApplyChanges = false;
      this.updateState();
    };
    this.onBeforeUndoRedo = () => {
      this.isUndoRedo = true;
      this.stateBefore = this.selectionState;
    };
    this.onUndoRedo = () => {
      this.isUndoRedo = false;
      this.selectionState = this.stateBefore;
      this.handleSpeechDescription({ type: SpeakerActionType.undoRedo });
      this.updateState();
      // The key that did it has nothing more to tell.
      this.stateBefore = this.selectionState;
    };
    this.onCloseFile = () => this.resetState();
    this.onActiveSheetChanged = (index) => {
      this.handleSpeechDescription({ type: SpeakerActionType.sheetChange, index: Number(index) });
      // The cell alone, told by the key that did it, would cut off the name of the sheet.
      this.stateBefore = this.selectionState;
    };
    this.onTrackingChanged = (ofPerson, ofDocument) => {
      if (!this.editor?.isDocumentLoadComplete) return;
      const text = say((ofPerson ?? ofDocument) ? 'Changes are tracked' : 'Changes are not tracked');
      this.tellLater(() => ({ type: SpeechWorkerCommands.Text, obj: { text } }));
    };
  }

  /** The button that did it gives the focus back first, of which readers tell, too. */
  private tellLater(describe: () => SpeechDescription | null): void {
    setTimeout(() => this.tell(describe()));
  }

  private tell(description: SpeechDescription | null): void {
    if (description) this.speechWorker.speech(description.type, description.obj);
  }

  /** Announces what changed since the user last knew the selection. */
  handleSpeechDescription(action?: SpeakerAction): void {
    const before = this.selectionState;
    this.updateState();
    this.tell(getSpeechDescription(before, this.selectionState, action));
  }

  updateState(): void {
    this.selectionState = this.editor?.isDocumentLoadComplete ? (this.editor.getSelectionState?.() ?? null) : null;
  }

  resetState(): void {
    this.selectionState = null;
  }
}

export const EditorActionSpeaker = new CEditorActionSpeaker();
