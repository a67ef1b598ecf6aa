import { withoutOfferedSpace } from '../view/input/keyboardElements.ts';

/** What is searched for. The interface fills it by the names with underscores. */
export class CSearchSettings {
  Text = '';
  MatchCase = false;
  WholeWords = false;
  /** Numbers at its ends are no parts of longer ones. */
  WholeNumbers = false;
  /** Of sheets: the cells have nothing else. */
  WholeCells = false;
  /** What is found is about to be replaced: in sheets, that is what people have typed, formulas included. */
  IsForReplace = false;
  /** Of sheets: only the one that is shown. */
  IsOneSheet = false;

  /**
   * The word before a space that the keyboard has put there is found in longer ones, too, but nobody means to replace it there.
   * Nor does anybody mean a part of a number with other words, for which there is no choice of whole words.
   */
  takeTyped(text: string): void {
    this.Text = withoutOfferedSpace(text);
    if (this.Text !== text && this.IsForReplace) this.WholeWords = true;
    this.WholeNumbers = this.IsForReplace && /[^\p{L}\p{M}\p{N}_]/u.test(this.Text);
  }

  GetText(): string {
    return this.Text;
  }
  SetText(text: string): void {
    this.Text = text;
  }
  IsMatchCase(): boolean {
    return this.MatchCase;
  }
  SetMatchCase(isMatching: boolean): void {
    this.MatchCase = isMatching;
  }
  IsWholeWords(): boolean {
    return this.WholeWords;
  }
  SetWholeWords(isWhole: boolean): void {
    this.WholeWords = isWhole;
  }

  get_Text(): string {
    return this.Text;
  }
  put_Text(text: string): void {
    this.Text = text;
  }
  get_MatchCase(): boolean {
    return this.MatchCase;
  }
  put_MatchCase(isMatching: boolean): void {
    this.MatchCase = isMatching;
  }
  get_WholeWords(): boolean {
    return this.WholeWords;
  }
  put_WholeWords(isWhole: boolean): void {
    this.WholeWords = isWhole;
  }
}
