/** What a script tells its author. */
export class ScriptOutput {
  /** What it wrote to its console, and which calls did nothing, and why. */
  readonly output: string[] = [];
  /** Only the latter. */
  readonly refusals: string[] = [];

  readonly tell = (line: string, isRefusal: boolean): void => {
    this.output.push(line);
    if (isRefusal) this.refusals.push(line);
  };
}
