import { c_oKweRectAlignType } from '../../base/codes/drawing.ts';
import { emuPerMM } from '../../base/units.ts';
import type { CEffectLst } from '../../format/effects/CEffectLst.ts';
import type { COuterShdw } from '../../format/effects/effects.ts';
import { CMatrix, global_MatrixTransformer, MATRIX_ORDER_APPEND } from '../../graphics/CMatrix.ts';
import { alignPlaces } from '../painter/alignPlaces.ts';

const degree = Math.PI / 180 / 60_000;

/** How a shadow or a reflection is thrown: lengths in EMU, angles in 60000ths of a degree, scales in thousandths of a percent. */
export interface Thrown {
  readonly algn?: number | null;
  readonly dist?: number | null;
  readonly dir?: number | null;
  readonly kx?: number | null;
  readonly ky?: number | null;
  readonly sx?: number | null;
  readonly sy?: number | null;
  readonly rotWithShape?: boolean | null;
}

/** The frame of what has effects: a drawing, or letters. */
export interface LitFrame {
  readonly extX: number;
  readonly extY: number;
  /** From the frame to the page. */
  readonly transform: CMatrix;
  getFullRotate(): number;
}

/** From the frame of a drawing to where what it throws lies on the page. */
export function thrownTransform(thrown: Thrown, source: LitFrame): CMatrix {
  const { extX, extY, transform } = source;
  const matrix = new CMatrix();
  // This part of the frame stays where it is when the shadow is scaled.
  const [ax, ay] = alignPlaces[thrown.algn ?? c_oKweRectAlignType.b] ?? [0.5, 1];
  global_MatrixTransformer.TranslateAppend(matrix, -ax * extX, -ay * extY);
  const skew = new CMatrix();
  skew.shx = Math.tan((thrown.kx ?? 0) * degree);
  skew.shy = Math.tan((thrown.ky ?? 0) * degree);
  matrix.Multiply(skew, MATRIX_ORDER_APPEND);
  global_MatrixTransformer.ScaleAppend(matrix, (thrown.sx ?? 100_000) / 100_000, (thrown.sy ?? 100_000) / 100_000);
  global_MatrixTransformer.TranslateAppend(matrix, ax * extX, ay * extY);
  global_MatrixTransformer.MultiplyAppend(matrix, transform);
  const distance = (thrown.dist ?? 0) / emuPerMM;
  const turn = thrown.rotWithShape === false ? 0 : source.getFullRotate();
  const direction = (thrown.dir ?? 0) * degree + turn;
  global_MatrixTransformer.TranslateAppend(matrix, distance * Math.cos(direction), distance * Math.sin(direction));
  return matrix;
}

/** The shadow behind a drawing. Older files name one of twenty presets: they differ in little but place and colour. */
export const thrownShadow = ({
  outerShdw,
  prstShdw,
}: CEffectLst): (Thrown & Partial<Pick<COuterShdw, 'blurRad' | 'color'>>) | null => outerShdw ?? prstShdw ?? null;
