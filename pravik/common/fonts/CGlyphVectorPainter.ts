import { type LoadedGlyph, OutlineStep } from '#fontengine/index.ts';

/** What takes an outline: any renderer. */
export interface PathReceiver {
  _s(): void;
  _e(): void;
  _m(x: number, y: number): void;
  _l(x: number, y: number): void;
  _c(x1: number, y1: number, x2: number, y2: number, x3: number, y3: number): void;
  _z(): void;
  df(): void;
}

/** Turns a font's outline, in 1/64 pixel and y upwards, into the path of a renderer. */
export class CGlyphVectorPainter {
  /** The origin of the glyph in output units. */
  X = 0;
  Y = 0;
  /** Output units per pixel. */
  KoefX = 1;
  KoefY = 1;
  CurX = 0;
  CurY = 0;
  /** A segment was drawn since the last move: the figure is open. */
  NeedClosed = false;

  private x(u: number): number {
    return this.X + (this.KoefX * u) / 64;
  }

  private y(v: number): number {
    return this.Y - (this.KoefY * v) / 64;
  }

  _move_to(u: number, v: number, receiver: PathReceiver): number {
    if (this.NeedClosed) receiver._z();
    this.NeedClosed = false;
    this.CurX = this.x(u);
    this.CurY = this.y(v);
    receiver._m(this.CurX, this.CurY);
    return 0;
  }

  _line_to(u: number, v: number, receiver: PathReceiver): number {
    this.CurX = this.x(u);
    this.CurY = this.y(v);
    receiver._l(this.CurX, this.CurY);
    this.NeedClosed = true;
    return 0;
  }

  _conic_to(controlU: number, controlV: number, u: number, v: number, receiver: PathReceiver): number {
    const cx = this.x(controlU);
    const cy = this.y(controlV);
    const x = this.x(u);
    const y = this.y(v);
    receiver._c((this.CurX + 2 * cx) / 3, (this.CurY + 2 * cy) / 3, (2 * cx + x) / 3, (2 * cy + y) / 3, x, y);
    this.CurX = x;
    this.CurY = y;
    this.NeedClosed = true;
    return 0;
  }

  _cubic_to(u1: number, v1: number, u2: number, v2: number, u: number, v: number, receiver: PathReceiver): number {
    this.CurX = this.x(u);
    this.CurY = this.y(v);
    receiver._c(this.x(u1), this.y(v1), this.x(u2), this.y(v2), this.CurX, this.CurY);
    this.NeedClosed = true;
    return 0;
  }

  /** Draws the whole outline of a glyph. */
  draw({ stepCount, steps, points }: LoadedGlyph, receiver: PathReceiver): void {
    let at = 0;
    const next = (): number => points[at++]!;
    for (let i = 0; i < stepCount; i++) {
      switch (steps[i]) {
        case OutlineStep.Move:
          this._move_to(next(), next(), receiver);
          break;
        case OutlineStep.Line:
          this._line_to(next(), next(), receiver);
          break;
        case OutlineStep.Conic:
          this._conic_to(next(), next(), next(), next(), receiver);
          break;
        case OutlineStep.Cubic:
          this._cubic_to(next(), next(), next(), next(), next(), next(), receiver);
          break;
      }
    }
    if (this.NeedClosed) receiver._z();
    this.NeedClosed = false;
  }
}
