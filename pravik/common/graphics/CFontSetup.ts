/** The font that a text asks for, and the one that was set up last: an unchanged request loads nothing. */
export class CFontSetup {
  Name = '';
  Size = 10;
  Bold = false;
  Italic = false;
  SetUpName = '';
  SetUpSize = -1;
  SetUpStyle = -1;
  SetUpDpi = -1;

  Clear(): void {
    Object.assign(this, new CFontSetup());
  }

  isSetUp(name: string, size: number, style: number): boolean {
    return this.SetUpName === name && this.SetUpSize === size && this.SetUpStyle === style;
  }

  noteSetUp(name: string, size: number, style: number): void {
    this.SetUpName = name;
    this.SetUpSize = size;
    this.SetUpStyle = style;
  }
}
