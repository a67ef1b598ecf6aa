/** Blanks and line breaks of the file count as one blank within a paragraph, and as none at its start. */
export class Blanks {
  private isBehindBlank = true;

  take(text: string): string {
    const single = text.replace(/[ \t\r\n]+/g, ' ');
    const taken = this.isBehindBlank && single.startsWith(' ') ? single.slice(1) : single;
    if (taken) this.isBehindBlank = taken.endsWith(' ');
    return taken;
  }

  /** Something else stands between: what follows keeps its blank. */
  interrupt(): void {
    this.isBehindBlank = false;
  }
}
