import type { ParaFieldChar } from './ParaFieldChar.ts';

/** Follows the fields of a text that is read, and knows what people don't see of them. */
export class SeenFields {
  /** How many fields are open, from one on whose code stands here, or a stored value in whose place it shows something else. */
  private depth = 0;

  hidesText(): boolean {
    return this.depth > 0;
  }

  /** Moves past a character; the answer is what it shows itself, if anything. */
  pass(char: ParaFieldChar): string | null {
    if (!char.IsUse()) return null;
    if (char.IsBegin()) this.depth++;
    else if (this.depth > 1) this.depth -= Number(char.IsEnd());
    else {
      const text = char.getShownText();
      this.depth = Number(char.IsSeparate() && text !== null);
      return text;
    }
    return null;
  }
}
