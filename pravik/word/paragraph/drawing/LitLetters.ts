import type { CEffectLst } from '../../../common/format/effects/CEffectLst.ts';
import type { CTextPr } from '../../../common/formatting/text/CTextPr.ts';
import type { CGraphicsBase } from '../../../common/graphics/CGraphicsBase.ts';
import { type CMatrix, global_MatrixTransformer } from '../../../common/graphics/CMatrix.ts';
import {
  EffectPictures,
  type Lighting,
  type LitSource,
  lightingFor,
} from '../../../common/shapes/effects/EffectPictures.ts';
import type { CRunText } from '../../run/elements/CRunText.ts';

interface Letter {
  readonly element: CRunText;
  readonly x: number;
  readonly grapheme: number | undefined;
}

/** The frame of letters above and below their baseline, in parts of the size: a reflection begins at its foot. */
const [above, below] = [1.2, 0.22];
/** No letter reaches farther down. */
const lowest = 0.5;

/** The pictures of letters by the first of them, until one of them or their look changes. */
const known = new WeakMap<CRunText, Lighting>();

/** How letters are painted where they are more than plain ones: as shapes, in the frame that they fill together. */
export type PaintArt = (
  graphics: CGraphicsBase,
  frame: { readonly extX: number; readonly extY: number; readonly transform: CMatrix },
  draw: (graphics: CGraphicsBase) => void,
) => void;

/**
 * Letters of a run on a line that are painted together: those that throw shadows, glow or are mirrored, as what lies behind
 * them comes before them all, and those that share a line or a fill of several colours.
 */
export class LitLetters {
  private readonly letters: Letter[] = [];
  private right = 0;

  constructor(
    private readonly effects: CEffectLst | null,
    private readonly paintArt: PaintArt | null,
    private readonly textPr: CTextPr,
    /** The baseline, and the size of the letters, in millimetres. */
    private readonly y: number,
    private readonly size: number,
    private readonly context: ReturnType<LitSource['getColorContext']>,
    /** Paints a letter; before the first one the look of the run comes into force. */
    private readonly setLook: (graphics: CGraphicsBase) => void,
    private readonly drawLetter: (graphics: CGraphicsBase, letter: Letter, y: number) => void,
  ) {}

  add(element: CRunText, x: number, grapheme: number | undefined): void {
    this.letters.push({ element, x, grapheme });
    this.right = x + element.GetWidthVisible();
  }

  paint(graphics: CGraphicsBase): void {
    const { letters, y, size, right, context, effects, paintArt } = this;
    const first = letters[0];
    if (!first) return;
    const transform = graphics.m_oTransform.CreateDublicate();
    const extX = right - first.x;
    const extY = (above + below) * size;
    const frame = frameAt(first.x, y - above * size, transform);
    const inFrame = (on: CGraphicsBase): void => {
      for (const letter of letters) this.drawLetter(on, { ...letter, x: letter.x - first.x }, above * size);
    };
    const text = (on: CGraphicsBase): void => {
      on.transform3(transform);
      this.setLook(on);
      if (paintArt) paintArt(on, { extX, extY, transform: frame }, inFrame);
      else for (const letter of letters) this.drawLetter(on, letter, y);
    };
    if (!effects) {
      text(graphics);
      graphics.transform3(transform);
      return;
    }
    const source: LitSource = {
      extX,
      extY,
      transform: frame,
      getFullRotate: () => Math.atan2(transform.shy, transform.sx),
      getGeometryBounds: () => ({ l: 0, t: 0, r: extX, b: (above + lowest) * size }),
      getColorContext: () => context,
    };
    const look = [effects, this.textPr, extX, ...letters.map(({ element }) => element)];
    const lighting = lightingFor(
      graphics,
      known.get(first.element),
      look,
      () => new EffectPictures(graphics, source, effects, { body: text }, text),
    );
    if (lighting) {
      known.set(first.element, lighting);
      lighting.pictures.draw(graphics, source, { body: text });
    } else {
      known.delete(first.element);
      text(graphics);
    }
    graphics.transform3(transform);
  }
}

function frameAt(x: number, y: number, transform: CMatrix): CMatrix {
  const frame = transform.CreateDublicate();
  frame.Reset();
  global_MatrixTransformer.TranslateAppend(frame, x, y);
  global_MatrixTransformer.MultiplyAppend(frame, transform);
  return frame;
}
