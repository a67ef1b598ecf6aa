import type { TextStyleSource } from '../model.ts';

/** What a piece of an equation's text stands for, so that it reads back as just that. */
export interface WrittenPiece {
  /** The element of which it is a sign. */
  readonly element?: TextStyleSource;
  /** Letters: whatever they look like, they build nothing. */
  readonly isLetters?: boolean;
  /** The text that a run was made for, and its form: a text that somebody has changed is read as it stands. */
  readonly text?: string;
  readonly isLaTeX?: boolean;
}

/** What a piece of an equation remembers of the text that it came from. */
export class MathMetaData {
  /** Stays with whoever wrote it: it is neither saved nor sent. */
  written: WrittenPiece | undefined;

  private isEscapedSlash = false;
  private isMathRm = false;
  private isText = false;
  private isLinearFraction = false;

  getIsEscapedSlash(): boolean {
    return this.isEscapedSlash;
  }

  setIsEscapedSlash(isEscaped: boolean): void {
    this.isEscapedSlash = isEscaped;
  }

  /** Whether a command for upright letters made it. */
  getIsMathRm(): boolean {
    return this.isMathRm;
  }

  setIsMathRm(isUpright: boolean): void {
    this.isMathRm = isUpright;
  }

  getIsText(): boolean {
    return this.isText;
  }

  setIsText(isText: boolean): void {
    this.isText = isText;
  }

  getIsLinearFraction(): boolean {
    return this.isLinearFraction;
  }

  setIsLinearFraction(isLinear: boolean): void {
    this.isLinearFraction = isLinear;
  }

  IsEqual(other: MathMetaData): boolean {
    return (
      this.written === other.written &&
      this.isEscapedSlash === other.isEscapedSlash &&
      this.isMathRm === other.isMathRm &&
      this.isText === other.isText &&
      this.isLinearFraction === other.isLinearFraction
    );
  }

  Copy(): MathMetaData {
    return Object.assign(new MathMetaData(), this);
  }
}
