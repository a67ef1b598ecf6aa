import type { PlaceholderButton } from '../../base/codes/placeholderButtons.ts';
import type { CMatrix } from '../../graphics/CMatrix.ts';
import type { CGraphicObjectBase } from '../../shapes/objects/CGraphicObjectBase.ts';
import { toFrame } from '../../shapes/objects/objectBounds.ts';

/** In pixels of the view: the side of a button, what lies between two of them, and the side of its picture. */
const ButtonSize1x = 42;
const ButtonBetweenSize1x = 8;
const ButtonImageSize1x = 24;

type Point = readonly [x: number, y: number];

/** Buttons over the middle of a drawing that waits for its content. They keep their size at any zoom, as long as there is room. */
export class Placeholder {
  buttonSize = ButtonSize1x;
  buttonBetweenSize = ButtonBetweenSize1x;
  buttonImageSize = ButtonImageSize1x;

  constructor(
    readonly drawing: CGraphicObjectBase,
    readonly buttons: readonly PlaceholderButton[],
  ) {}

  /** Two rows, when there are three or more: the first has as many as the second, or one more. */
  private get rows(): readonly [number, number] {
    const { length } = this.buttons;
    const first = length < 3 ? length : (length + 1) >> 1;
    return [first, length - first];
  }
  private widthOf(count: number): number {
    return count * this.buttonSize + Math.max(0, count - 1) * this.buttonBetweenSize;
  }
  private get height(): number {
    return this.rows[1] ? 2 * this.buttonSize + this.buttonBetweenSize : this.buttonSize;
  }

  /** Makes the buttons fit into the drawing, by the pixels of a millimetre. */
  recalculateButtonsSize(scale: number): void {
    this.buttonSize = ButtonSize1x;
    this.buttonBetweenSize = ButtonBetweenSize1x;
    const { extX, extY } = this.drawing;
    const margins = 2 * ButtonBetweenSize1x;
    const factor = Math.min(
      (extX * scale) / (this.widthOf(this.rows[0]) + margins),
      (extY * scale) / (this.height + margins),
      1,
    );
    this.buttonSize = Math.trunc(ButtonSize1x * factor);
    this.buttonBetweenSize = Math.trunc(ButtonBetweenSize1x * factor);
    this.buttonImageSize = Math.trunc(ButtonImageSize1x * factor);
  }

  /** The middle, in millimetres of the page. */
  get center(): Point {
    const { extX, extY, transform }: { extX: number; extY: number; transform: CMatrix } = this.drawing;
    return toFrame(transform, extX / 2, extY / 2);
  }

  /** The upper left corners of the buttons, in pixels from the middle. */
  getButtonRects(): Point[] {
    const { buttonSize: size, buttonBetweenSize: gap, rows, buttons } = this;
    return buttons.map((_button, index) => {
      const row = index < rows[0] ? 0 : 1;
      const place = row ? index - rows[0] : index;
      return [-this.widthOf(rows[row]) / 2 + place * (size + gap), -this.height / 2 + row * (size + gap)];
    });
  }

  /** The button under a point of the page, by its place; -1 where there is none. */
  isInside(x: number, y: number, scale: number): number {
    this.recalculateButtonsSize(scale);
    const [left, top] = this.center;
    const [dx, dy] = [(x - left) * scale, (y - top) * scale];
    return this.getButtonRects().findIndex(
      ([atX, atY]) => dx >= atX && dx <= atX + this.buttonSize && dy >= atY && dy <= atY + this.buttonSize,
    );
  }
}
