export const MATRIX_ORDER_PREPEND = 0;
export const MATRIX_ORDER_APPEND = 1;

const tolerance = 1e-5;
const isNear = (value: number, expected: number): boolean => Math.abs(value - expected) < tolerance;

/** The direction of a vector in degrees, clockwise on the page, snapped to the axes. */
function directionOf(dx: number, dy: number): number {
  if (Math.abs(dy) < 0.001) return dx > 0 ? 0 : 180;
  if (Math.abs(dx) < 0.001) return dy > 0 ? 90 : 270;
  const degrees = (Math.atan2(dy, dx) * 180) / Math.PI;
  return degrees < 0 ? degrees + 360 : degrees;
}

/** A 2-D affine transform: X = sx·x + shx·y + tx, Y = shy·x + sy·y + ty. */
export class CMatrix {
  sx = 1;
  shy = 0;
  shx = 0;
  sy = 1;
  tx = 0;
  ty = 0;

  Reset(): void {
    this.SetValues(1, 0, 0, 1, 0, 0);
  }

  SetValues(sx: number, shy: number, shx: number, sy: number, tx: number, ty: number): void {
    this.sx = sx;
    this.shy = shy;
    this.shx = shx;
    this.sy = sy;
    this.tx = tx;
    this.ty = ty;
  }

  TransformPointX(x: number, y: number): number {
    return x * this.sx + y * this.shx + this.tx;
  }

  TransformPointY(x: number, y: number): number {
    return x * this.shy + y * this.sy + this.ty;
  }

  /** Appended, the other matrix maps after this one; prepended, before it. */
  Multiply(other: CMatrix, order = MATRIX_ORDER_PREPEND): this {
    if (order === MATRIX_ORDER_APPEND) {
      const { sx, shy, shx, sy, tx, ty } = this;
      this.sx = sx * other.sx + shy * other.shx;
      this.shx = shx * other.sx + sy * other.shx;
      this.tx = tx * other.sx + ty * other.shx + other.tx;
      this.shy = sx * other.shy + shy * other.sy;
      this.sy = shx * other.shy + sy * other.sy;
      this.ty = tx * other.shy + ty * other.sy + other.ty;
    } else {
      this.CopyFrom(other.CreateDublicate().Multiply(this, MATRIX_ORDER_APPEND));
    }
    return this;
  }

  Translate(x: number, y: number, order = MATRIX_ORDER_PREPEND): void {
    const move = new CMatrix();
    move.tx = x;
    move.ty = y;
    this.Multiply(move, order);
  }

  Scale(x: number, y: number, order = MATRIX_ORDER_PREPEND): void {
    const scale = new CMatrix();
    scale.sx = x;
    scale.sy = y;
    this.Multiply(scale, order);
  }

  /** Turns counter-clockwise on the page for a positive angle. */
  Rotate(degrees: number, order = MATRIX_ORDER_PREPEND): void {
    this.Multiply(rotation((degrees * Math.PI) / 180), order);
  }

  RotateAt(degrees: number, x: number, y: number, order = MATRIX_ORDER_PREPEND): void {
    const turn = new CMatrix();
    turn.Translate(-x, -y, MATRIX_ORDER_APPEND);
    turn.Rotate(degrees, MATRIX_ORDER_APPEND);
    turn.Translate(x, y, MATRIX_ORDER_APPEND);
    this.Multiply(turn, order);
  }

  /** The clockwise angle of the mapped x axis in degrees, from 0 to below 360. */
  GetRotation(): number {
    return directionOf(this.sx, this.shy);
  }

  /** Inverts in place. A matrix without an inverse stays as it is. */
  Invert(): this {
    const { sx, shy, shx, sy, tx, ty } = this;
    const determinant = sx * sy - shy * shx;
    if (determinant === 0) return this;
    this.sx = sy / determinant;
    this.shy = -shy / determinant;
    this.shx = -shx / determinant;
    this.sy = sx / determinant;
    this.tx = (shx * ty - sy * tx) / determinant;
    this.ty = (shy * tx - sx * ty) / determinant;
    return this;
  }

  CopyTo(other: CMatrix): void {
    other.CopyFrom(this);
  }

  CopyFrom(other: CMatrix): void {
    this.SetValues(other.sx, other.shy, other.shx, other.sy, other.tx, other.ty);
  }

  CreateDublicate(): CMatrix {
    const copy = new CMatrix();
    copy.CopyFrom(this);
    return copy;
  }

  IsIdentity(): boolean {
    return this.IsIdentity2() && isNear(this.tx, 0) && isNear(this.ty, 0);
  }

  /** Whether the linear part is the identity's, whatever the translation. */
  IsIdentity2(): boolean {
    return isNear(this.sx, 1) && isNear(this.shy, 0) && isNear(this.shx, 0) && isNear(this.sy, 1);
  }
}

function rotation(radians: number): CMatrix {
  const turn = new CMatrix();
  turn.sx = Math.cos(radians);
  turn.sy = turn.sx;
  turn.shx = Math.sin(radians);
  turn.shy = -turn.shx;
  return turn;
}

/** Arithmetic on matrices; the first one is changed unless a result is returned. */
export const global_MatrixTransformer = {
  TranslateAppend(matrix: CMatrix, x: number, y: number): void {
    matrix.tx += x;
    matrix.ty += y;
  },

  ScaleAppend(matrix: CMatrix, x: number, y: number): void {
    matrix.Scale(x, y, MATRIX_ORDER_APPEND);
  },

  /** Turns counter-clockwise on the page: a drawing's clockwise rotation enters negated. */
  RotateRadAppend(matrix: CMatrix, radians: number): void {
    matrix.Multiply(rotation(radians), MATRIX_ORDER_APPEND);
  },

  /** The first matrix becomes the product that maps by itself first and by the second after. */
  MultiplyAppend(first: CMatrix, second: CMatrix): void {
    first.Multiply(second, MATRIX_ORDER_APPEND);
  },

  MultiplyAppendInvert(first: CMatrix, second: CMatrix): void {
    first.Multiply(second.CreateDublicate().Invert(), MATRIX_ORDER_APPEND);
  },

  Invert: (matrix: CMatrix): CMatrix => matrix.CreateDublicate().Invert(),

  IsIdentity: (matrix: CMatrix): boolean => matrix.IsIdentity(),

  IsIdentity2: (matrix: CMatrix): boolean => matrix.IsIdentity2(),
};

/** A gradient's angle, in 60000ths of a degree clockwise, as it is seen without the rotation of its shape. */
export function GradientGetAngleNoRotate(angle: number, transform: CMatrix): number {
  const radians = (angle / 60_000 / 180) * Math.PI;
  const inverse = global_MatrixTransformer.Invert(transform);
  const x = Math.cos(radians);
  const y = Math.sin(radians);
  return directionOf(x * inverse.sx + y * inverse.shx, x * inverse.shy + y * inverse.sy) * 60_000;
}
