interface Placed {
  X: number;
  Y: number;
  XLimit: number;
  YLimit: number;
  readonly Bounds: CDocumentBounds;
}

/** Moves the room of a text on a page, with what the text takes of it. */
export function shiftRoom(room: Placed, dx: number, dy: number): void {
  room.X += dx;
  room.XLimit += dx;
  room.Y += dy;
  room.YLimit += dy;
  room.Bounds.Shift(dx, dy);
}

/** The box that content takes on a page, in millimetres. */
export class CDocumentBounds {
  Left: number;
  Top: number;
  Right: number;
  Bottom: number;

  constructor(left: number, top: number, right: number, bottom: number) {
    this.Left = left;
    this.Top = top;
    this.Right = right;
    this.Bottom = bottom;
  }

  Copy(): CDocumentBounds {
    return new CDocumentBounds(this.Left, this.Top, this.Right, this.Bottom);
  }

  Shift(dx: number, dy: number): void {
    this.Left += dx;
    this.Right += dx;
    this.Top += dy;
    this.Bottom += dy;
  }

  /** Grows to hold another box as well. */
  Add(other: CDocumentBounds): void {
    this.Left = Math.min(this.Left, other.Left);
    this.Top = Math.min(this.Top, other.Top);
    this.Right = Math.max(this.Right, other.Right);
    this.Bottom = Math.max(this.Bottom, other.Bottom);
  }
}
