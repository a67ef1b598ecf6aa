/** How long the page waits for an answer at most while steps are done. */
const budgetMs = 12;

/** Long work in small steps, between which the page answers. A new run ends the one before it. */
export abstract class CActionOnTimerBase<Question extends readonly unknown[]> {
  private timer: ReturnType<typeof setTimeout> | undefined;

  /** Prepares a run. */
  protected abstract OnBegin(...question: Question): void;
  protected abstract IsContinue(): boolean;
  /** Does one step. */
  protected abstract DoAction(): void;
  /** Some steps are done. */
  protected OnEndStep(): void {}
  protected OnEnd(): void {}

  Begin(...question: Question): void {
    this.Stop();
    this.OnBegin(...question);
    this.timer = setTimeout(() => this.run());
  }

  Stop(): void {
    clearTimeout(this.timer);
  }

  private run(): void {
    const end = performance.now() + budgetMs;
    do if (this.IsContinue()) this.DoAction();
    while (this.IsContinue() && performance.now() < end);
    this.OnEndStep();
    if (this.IsContinue()) this.timer = setTimeout(() => this.run());
    else this.OnEnd();
  }
}
