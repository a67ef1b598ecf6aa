/** Takes down what people do, and tells it as a script in the end. */
export interface StepWriter {
  /** A command begins; the document is as it was before. */
  begin(description: number, data: unknown): void;
  /** It has ended. */
  end(): void;
  /** The cursor has gone elsewhere by an undo, or while nothing was taken down. */
  follow(isNewStart?: boolean): void;
  /** Something that is no command of its own. */
  tell(step: string, data: object): void;
  toScript(): string;
}

export interface RecordedEditor {
  readonly isDocumentLoadComplete: boolean;
  readonly logicDocument: { readonly Action: { readonly Depth: number } } | null;
  loadStepWriter(): Promise<StepWriter>;
  kwe_registerCallback(name: string, handler: () => void): void;
  sendEvent(name: string, ...args: unknown[]): void;
}

/**
 * Records macros. "kwe_onMacroRecording" (is it in progress, does it pause) tells of each change, and "kwe_onMacroRecorded"
 * (script) what has come of it.
 */
export class MacroRecorder {
  private writer: StepWriter | null = null;
  private isStarting = false;
  private isPaused = false;
  private isInAction = false;

  constructor(private readonly editor: RecordedEditor) {
    editor.kwe_registerCallback('kwe_onUserActionEnd', () => {
      if (this.isInAction) this.writer?.end();
      this.isInAction = false;
    });
    editor.kwe_registerCallback('kwe_onUndoRedo', () => {
      if (!this.isPaused) this.writer?.follow();
    });
    editor.kwe_registerCallback('kwe_onCloseFile', () => this.drop());
  }

  isInProgress(): boolean {
    return this.writer !== null;
  }
  isWaiting(): boolean {
    return this.isPaused;
  }

  async start(): Promise<void> {
    if (this.writer || this.isStarting || !this.editor.isDocumentLoadComplete) return;
    this.isStarting = true;
    try {
      this.writer = await this.editor.loadStepWriter();
    } finally {
      this.isStarting = false;
    }
    this.isPaused = false;
    this.tellState();
  }

  pause(): void {
    this.writer?.follow(true);
    this.setPaused(true);
  }
  resume(): void {
    this.setPaused(false);
    // What was done meanwhile is no part of the macro.
    this.writer?.follow(true);
  }

  stop(): void {
    const script = this.writer?.toScript();
    if (!this.drop() || !script) return;
    this.editor.sendEvent('kwe_onMacroRecorded', script);
  }

  /** Commands within a command are its own affair. */
  addStepData(description: number, data?: unknown): void {
    if (!this.writer || this.isPaused || this.editor.logicDocument?.Action.Depth) return;
    this.isInAction = true;
    this.writer.begin(description, data);
  }

  tell(step: string, data: object): void {
    if (!this.isPaused) this.writer?.tell(step, data);
  }

  private setPaused(isPaused: boolean): void {
    if (!this.writer || this.isPaused === isPaused) return;
    this.isPaused = isPaused;
    this.tellState();
  }

  private drop(): boolean {
    if (!this.writer) return false;
    this.writer = null;
    this.isPaused = false;
    this.tellState();
    return true;
  }

  private tellState(): void {
    this.editor.sendEvent('kwe_onMacroRecording', this.isInProgress(), this.isPaused);
  }
}
