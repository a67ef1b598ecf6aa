/**
 * Blanks and line breaks of the file count as one blank within a paragraph, and as none at its start. Workbooks keep the
 * blanks of their texts: only the line breaks are the file's own there.
 */
export class Blanks {
  private isBehindBlank = true;

  constructor(private readonly areKept = false) {}

  take(text: string): string {
    const single = text.replace(/[ \t\r\n]+/g, (found) => (this.areKept && !/[\t\r\n]/.test(found) ? found : ' '));
    const isOfFile = !this.areKept || /^ *[\t\r\n]/.test(text);
    const taken = this.isBehindBlank && isOfFile && single.startsWith(' ') ? single.slice(1) : single;
    if (taken) this.isBehindBlank = taken.endsWith(' ');
    return taken;
  }

  /** Something else stands between: what follows keeps its blank. */
  interrupt(): void {
    this.isBehindBlank = false;
  }
}
