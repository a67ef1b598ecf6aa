/** How documents are compared. */
export class ComparisonOptions {
  private isByWords = true;

  /** By whole words, or by single characters. */
  getWords(): boolean {
    return this.isByWords;
  }
  putWords(isByWords: boolean): void {
    this.isByWords = isByWords;
  }
}
