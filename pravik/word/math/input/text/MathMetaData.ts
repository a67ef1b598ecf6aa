/** What a piece of an equation remembers of the text that it came from. */
export class MathMetaData {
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

  Copy(): MathMetaData {
    return Object.assign(new MathMetaData(), this);
  }
}
