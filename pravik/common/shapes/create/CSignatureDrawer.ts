import { mmPerPoint } from '../../base/units.ts';
import { pageFamilyOf } from '../../fonts/selection/pageFonts.ts';

/** The room for a name on the line of a signature, in millimetres, and the dots in each. */
export const nameRoom = { width: 54, height: 15 };
const density = 12;

/** Draws the name of who signs, as it will stand on the line, into an element of the page. */
export class CSignatureDrawer {
  readonly canvas = document.createElement('canvas');
  private turn = 0;

  constructor(elementId = '', _api?: object, width = nameRoom.width * density, height = nameRoom.height * density) {
    Object.assign(this.canvas, { width, height });
    document.getElementById(elementId)?.replaceChildren(this.canvas);
  }

  /** The size is in points. The letters come once their font has. */
  async setText(text: string, fontName: string, size: number, isItalic: boolean, isBold: boolean): Promise<void> {
    const turn = ++this.turn;
    const { canvas } = this;
    const context = canvas.getContext('2d')!;
    const dots = (size * mmPerPoint * canvas.width) / nameRoom.width;
    const font = `${isItalic ? 'italic ' : ''}${isBold ? 'bold ' : ''}${dots}px ${pageFamilyOf(fontName)}, sans-serif`;
    // A font that can't be had leaves the next one of the list.
    await document.fonts.load(font, text).catch(() => undefined);
    if (turn !== this.turn) return;
    context.clearRect(0, 0, canvas.width, canvas.height);
    context.font = font;
    context.textBaseline = 'bottom';
    context.fillText(text, 0, canvas.height, canvas.width);
  }

  /** A picture that somebody has put in place of his name, as large as there is room. */
  setPicture(image: ImageBitmap): void {
    const { width, height } = this.canvas;
    const scale = Math.min(width / image.width, height / image.height);
    const [w, h] = [image.width * scale, image.height * scale];
    this.canvas.getContext('2d')!.drawImage(image, 0, height - h, w, h);
  }

  toPicture(): Promise<Blob> {
    return new Promise((resolve, reject) =>
      this.canvas.toBlob((blob) => (blob ? resolve(blob) : reject(new Error('no picture')))),
    );
  }

  destroy(): void {
    this.turn++;
    this.canvas.remove();
  }
}
