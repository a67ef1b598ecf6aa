import type { CMatrix } from '../../graphics/CMatrix.ts';
import { type FindPerson, PersonMark } from './PersonMark.ts';

/** The view that carets stand in. */
export interface CaretView {
  /** Where a page begins in the view, in pixels; null for a page that isn't there. */
  cornerOf(page: number): { left: number; top: number } | null;
  /** Pixels for each millimetre. */
  scale(): number;
}

export interface CaretPlace {
  readonly x: number;
  readonly y: number;
  readonly size: number;
  readonly page: number;
}

const caretWidth = 2;

/** The caret of somebody else in a text. */
export class CDrawingCollaborativeTarget {
  readonly mark: PersonMark;
  /** On its page, in millimetres; turned texts are counted in. */
  place: CaretPlace = { x: 0, y: 0, size: 0, page: -1 };
  private turn = '';

  constructor(
    readonly Id: string,
    readonly ShortId: string,
    parent: HTMLElement,
    findPerson: FindPerson,
  ) {
    this.mark = new PersonMark(parent, () => findPerson(Id), false);
  }

  CheckPosition(x: number, y: number, size: number, page: number, transform?: CMatrix | null): void {
    this.place = {
      x: transform ? transform.TransformPointX(x, y) : x,
      y: transform ? transform.TransformPointY(x, y) : y,
      size,
      page,
    };
    this.turn = transform ? `matrix(${transform.sx},${transform.shy},${transform.shx},${transform.sy},0,0)` : '';
  }

  Update(view: CaretView): void {
    const { x, y, size, page } = this.place;
    const scale = view.scale();
    const corner = view.cornerOf(page);
    const box = corner && {
      left: corner.left + x * scale,
      top: corner.top + y * scale,
      width: caretWidth,
      height: size * scale,
    };
    this.mark.place(box, this.turn);
  }

  Remove(): void {
    this.mark.remove();
  }
}
