import type { CEffectLst } from '../../format/effects/CEffectLst.ts';
import { CMatrix, global_MatrixTransformer } from '../../graphics/CMatrix.ts';
import { CDocumentRenderer } from '../../graphics/print/CDocumentRenderer.ts';
import { colorsOf, type LitSource, type Paint } from './EffectPictures.ts';

const latin1 = new TextDecoder('latin1');
/** What is left of a place on the page after the way there and back. */
const rounded = (value: number): number => Math.round(value * 1e6) / 1e6 + 0;

/** Records what is painted for the page as it lies in a frame. */
class FrameRecorder extends CDocumentRenderer {
  override transform(sx: number, shy: number, shx: number, sy: number, tx: number, ty: number): void {
    const toFrame = this.m_oBaseTransform;
    const matrix = new CMatrix();
    matrix.SetValues(sx, shy, shx, sy, tx, ty);
    if (toFrame) global_MatrixTransformer.MultiplyAppend(matrix, toFrame);
    const { sx: a, shy: b, shx: c, sy: d, tx: e, ty: f } = matrix;
    this.m_oBaseTransform = null;
    super.transform(rounded(a), rounded(b), rounded(c), rounded(d), rounded(e), rounded(f));
    this.m_oBaseTransform = toFrame;
  }
}

/** All that the pictures of effects hang on, wherever on whatever page the drawing stands. */
export function describeLook(source: LitSource, effects: CEffectLst, paint: Paint): string {
  const recorder = new FrameRecorder();
  recorder.BeginPage(1, 1);
  recorder.m_oBaseTransform = global_MatrixTransformer.Invert(source.transform);
  const { Memory } = recorder;
  for (const length of [source.extX, source.extY]) Memory.WriteDouble(rounded(length));
  effects.Write_ToBinary(Memory);
  for (const { R, G, B, A } of colorsOf(source, effects)) for (const channel of [R, G, B, A]) Memory.WriteByte(channel);
  paint(recorder);
  return latin1.decode(Memory.GetData());
}
