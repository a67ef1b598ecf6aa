/** A font as text asks for it: a family name, a style (1 for bold plus 2 for italic) and a size in points. */
export class CTextFontInfo {
  readonly Name: string;
  readonly Style: number;
  readonly Size: number;

  constructor(name?: string, style?: number, size?: number) {
    this.Name = name ?? 'Times New Roman';
    this.Style = style ?? 0;
    this.Size = size ?? 10;
  }
}

export const DEFAULT_TEXTFONTINFO = new CTextFontInfo();
