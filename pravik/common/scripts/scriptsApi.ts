import type { HeldPlace } from '../api/WaitingChanges.ts';
import { historydescription_Builder_Script } from '../base/codes/historyDescriptions.ts';
import { History } from '../base/globals.ts';
import { methodsOf } from '../base/methods.ts';
import { whenNamedCame, whenReadyFor } from '../builder/run.ts';
import type { Wrapper } from '../builder/wrapper.ts';
import type { CChangesBase } from '../history/changes/CChangesBase.ts';
import { MacroRecorder, type RecordedEditor } from '../macros/MacroRecorder.ts';
import type { ScriptLimits } from './Interpreter.ts';
import { ScriptOutput } from './ScriptOutput.ts';

/** The document as far as a script's bracket needs it. */
interface ScriptedDocument {
  readonly Action: { Start: boolean; CancelAction: boolean; readonly PointsCount: number };
  readonly isComposing: boolean;
  StartAction(description: number): void;
  FinalizeAction(isCheckEmpty?: boolean): void;
  CanEdit(): boolean;
  /** Of texts: in a closed document, whether changes that were made are open to this person all the same. */
  areChangesOpen?(changes: readonly CChangesBase[]): boolean;
  Recalculate(): void;
  UpdateInterface(): void;
  UpdateSelection(): void;
  UpdateUndoRedo(): void;
}

interface ScriptedEditor {
  readonly logicDocument: ScriptedDocument | null;
  readonly isDocumentLoadComplete: boolean;
  readonly isViewMode: boolean;
  evalCommand: boolean;
  builderEndActions: (() => void)[];
  builderUndoActions: (() => void)[];
  /** The global object `Api` of scripts, which comes with the first of them. */
  loadBuilder(): Promise<() => Wrapper>;
  holdPlace(): HeldPlace;
  isLongAction(): boolean;
  canRunBuilderScript(): boolean;
  runAsStep(output: readonly string[], run: () => ScriptResult): ScriptResult;
  _beforeEvalCommand(): void;
  _afterEvalCommand(next: () => void): void;
  onEndBuilderScript(done?: (isKept: boolean) => void): void;
  End_CompositeInput(): void;
}

export interface ScriptResult {
  readonly value?: unknown;
  /** What went wrong; then nothing has changed. */
  readonly error?: string;
  readonly line?: number | null;
  /** What the script wrote to its console, and which calls did nothing. */
  readonly output: readonly string[];
  /** Of these lines, those on calls that did nothing. */
  readonly refusals?: readonly string[];
}

interface RecordingEditor {
  macroRecorder: MacroRecorder | null;
}

/** Scripts change a document as a person would: everything that one of them does is one step to undo. */
export const scriptsApi = methodsOf<ScriptedEditor & RecordingEditor & RecordedEditor>()({
  /** Takes down what people do. */
  getMacroRecorder(): MacroRecorder {
    this.macroRecorder ??= new MacroRecorder(this);
    return this.macroRecorder;
  },
  addMacroStepData(step: string, data: object): void {
    this.macroRecorder?.tell(step, data);
  },

  isLongAction(): boolean {
    return !this.isDocumentLoadComplete;
  },
  canRunBuilderScript(): boolean {
    return this.logicDocument !== null && !this.isLongAction() && !this.evalCommand && !this.logicDocument.Action.Start;
  },

  _beforeEvalCommand(): void {
    this.End_CompositeInput();
    this.evalCommand = true;
    this.logicDocument!.StartAction(historydescription_Builder_Script);
  },
  /** Lays out what has changed, and shows it. */
  _afterEvalCommand(next: () => void): void {
    const { logicDocument: document } = this;
    document?.Recalculate();
    document?.UpdateSelection();
    document?.UpdateInterface();
    document?.UpdateUndoRedo();
    next();
  },
  /** Ends the step. Whoever may only read gets back what the script has changed. */
  onEndBuilderScript(done?: (isKept: boolean) => void): void {
    const { logicDocument: document, builderEndActions: actions, builderUndoActions: undoActions } = this;
    if (!document) return;
    this.builderEndActions = [];
    this.builderUndoActions = [];
    for (const action of actions)
      try {
        action();
      } catch {
        document.Action.CancelAction = true;
      }
    const isChanged = document.Action.PointsCount > 0 && !History.Is_LastPointEmpty();
    const isOpen = (): boolean =>
      document.CanEdit() ||
      document.areChangesOpen?.(History.GetLastChanges?.(document.Action.PointsCount) ?? []) === true;
    const isRefused = isChanged && (this.isViewMode || !isOpen());
    if (isRefused) document.Action.CancelAction = true;
    const isKept = !document.Action.CancelAction;
    this.evalCommand = false;
    document.FinalizeAction();
    if (!isKept) for (const undo of undoActions.toReversed()) undo();
    done?.(isKept);
  },
  /** Something that waits for the end of the script. */
  addBuilderEndAction(action: () => void): void {
    if (!this.builderEndActions.includes(action)) this.builderEndActions.push(action);
  },
  /** Takes back what the document's history doesn't know, when a script has failed. */
  addBuilderUndoAction(action: () => void): void {
    this.builderUndoActions.push(action);
  },

  /**
   * Runs a script where the person was who asked for it; gives the value of its last expression, as far as that is a plain
   * value.
   */
  async runScript(source: string, limits: ScriptLimits = {}): Promise<ScriptResult> {
    const { output, refusals, tell } = new ScriptOutput();
    const place = this.holdPlace();
    try {
      const [{ interpret, loadInterpreter, ScriptError }, makeApi] = await Promise.all([
        import('./Interpreter.ts'),
        this.loadBuilder(),
        whenReadyFor(source),
      ]);
      const module = await loadInterpreter();
      if (!this.canRunBuilderScript()) return { error: 'The document is busy.', output };
      let result: ScriptResult = { error: 'What was selected is no longer there.', output };
      place.change(() => {
        result = this.runAsStep(output, () => {
          try {
            return { value: interpret(module, source, makeApi(), limits, tell), output };
          } catch (error) {
            this.logicDocument!.Action.CancelAction = true;
            const line = error instanceof ScriptError ? error.line : null;
            return { error: error instanceof Error ? error.message : String(error), line, output };
          }
        });
      });
      // Nobody stays in a text that the script has removed.
      this.holdPlace().drop();
      // Whoever asked may print the pages next.
      await whenNamedCame();
      return { ...result, refusals };
    } finally {
      place.drop();
    }
  },

  runAsStep(output: readonly string[], run: () => ScriptResult): ScriptResult {
    this._beforeEvalCommand();
    let result = run();
    const finish = (): void =>
      this.onEndBuilderScript((isKept) => {
        if (!isKept)
          result = { ...result, value: undefined, error: result.error ?? 'The document may not be changed.' };
      });
    try {
      this._afterEvalCommand(finish);
    } catch (error) {
      result = { error: error instanceof Error ? error.message : String(error), line: null, output };
      // What a script leaves behind never keeps the next one, or the person, from going on.
      if (this.evalCommand) {
        this.logicDocument!.Action.CancelAction = true;
        finish();
      }
    }
    return result;
  },
});
