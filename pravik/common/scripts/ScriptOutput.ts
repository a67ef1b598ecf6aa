/** The memory that scripts may use doesn't count what they tell. A line takes some, however short it is. */
const mostCharacters = 1_000_000;
const charactersOfLine = 16;

/** What a script tells its author. */
export class ScriptOutput {
  /** What it wrote to its console, and which calls did nothing, and why. */
  readonly output: string[] = [];
  /** Only the latter. */
  readonly refusals: string[] = [];
  private room = mostCharacters;

  readonly tell = (line: string, isRefusal: boolean): void => {
    if (this.room < 0) return;
    this.room -= line.length + charactersOfLine;
    const told = this.room < 0 ? 'The rest is left out: the script tells too much.' : line;
    this.output.push(told);
    if (isRefusal) this.refusals.push(told);
  };
}
