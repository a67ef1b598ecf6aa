import { RgbaHexToRGBA } from '../base/hexColor.ts';
import { bool, byte, given, nested } from '../base/records/kinds.ts';
import type { FieldKind } from '../base/records/record.ts';
import { wordRecord } from '../base/records/wordRecord.ts';
import { mapPrstColor } from '../format/colors/presetColors.ts';
import { ValueRecord } from './ValueRecord.ts';

const highlightNames: Readonly<Record<number, string>> = {
  0: 'black',
  255: 'blue',
  65535: 'cyan',
  139: 'darkBlue',
  35723: 'darkCyan',
  11119017: 'darkGray',
  25600: 'darkGreen',
  8388736: 'darkMagenta',
  9109504: 'darkRed',
  8421376: 'darkYellow',
  65280: 'green',
  13882323: 'lightGray',
  16711935: 'magenta',
  16711680: 'red',
  16777215: 'white',
  16776960: 'yellow',
};

/** Three digits, or six and more. */
const hexColor = /^(?:[\da-f]{3}|[\da-f]{6,})$/i;

/** On a colour that is darker, automatic text is white. */
const darkestForBlack = 255 * 0.25;

/** A colour of a text document. An automatic one is chosen when it is drawn, by what lies behind. */
export class CDocumentColor extends wordRecord(
  {
    r: given(byte, () => 0),
    g: given(byte, () => 0),
    b: given(byte, () => 0),
    Auto: given(bool, () => false),
  },
  ValueRecord,
) {
  constructor(r = 0, g = 0, b = 0, Auto = false) {
    super();
    this.Set(r, g, b, Auto);
  }

  /** Automatic colours look alike, whatever else they hold. */
  override Is_Equal(other: this | null | undefined): boolean {
    return this.Auto && other?.Auto ? true : super.Is_Equal(other);
  }

  Set(r: number, g: number, b: number, Auto = false): void {
    this.r = r;
    this.g = g;
    this.b = b;
    this.Auto = Auto;
  }

  IsAuto(): boolean {
    return this.Auto;
  }

  private get packed(): number {
    return (this.r << 16) | (this.g << 8) | this.b;
  }

  /** The colour as six hexadecimal digits. */
  ToHexColor(): string {
    return this.packed.toString(16).toUpperCase().padStart(6, '0');
  }

  /** Takes the colour of a text: the name of a preset colour or hexadecimal digits. Every other text is automatic. */
  SetFromHexColor(text: string): void {
    const preset = Object.hasOwn(mapPrstColor, text) ? mapPrstColor[text] : undefined;
    if (preset !== undefined) this.Set(preset >> 16, (preset >> 8) & 0xff, preset & 0xff);
    else if (hexColor.test(text)) {
      const { R, G, B } = RgbaHexToRGBA(text);
      this.Set(R, G, B);
    } else this.Auto = true;
  }

  /** The name of a highlight of this colour; empty where highlights have no such colour. */
  ToHighlightColor(): string {
    return highlightNames[this.packed] ?? '';
  }

  /** Whether automatic text is black on this colour; else it is white. */
  Check_BlackAutoColor(): boolean {
    return 0.299 * this.r + 0.587 * this.g + 0.114 * this.b > darkestForBlack;
  }

  isBlackAutoColor(): boolean {
    return this.Check_BlackAutoColor();
  }
}

export const documentColor: FieldKind<CDocumentColor> = nested(() => CDocumentColor);

export const WHITE_COLOR = new CDocumentColor(255, 255, 255);
export const BLACK_COLOR = new CDocumentColor(0, 0, 0);

interface PlainColor {
  r: number;
  g: number;
  b: number;
  a?: number;
}

/** A colour with an alpha of 0 to 255: of what shows where a content control is. */
export class CDocumentColorA extends wordRecord(
  { r: given(byte, () => 0), g: given(byte, () => 0), b: given(byte, () => 0), a: given(byte, () => 255) },
  ValueRecord,
) {
  constructor(r = 0, g = 0, b = 0, a = 255) {
    super();
    this.r = r;
    this.g = g;
    this.b = b;
    this.a = a;
  }

  static fromObjectRgb({ r, g, b }: PlainColor): CDocumentColorA {
    return new CDocumentColorA(r, g, b);
  }

  static fromObjectRgba({ r, g, b, a }: PlainColor): CDocumentColorA {
    return new CDocumentColorA(r, g, b, a);
  }
}
