import { align_Left } from '../../../common/base/codes/textFormatting.ts';
import { CTextPr } from '../../../common/formatting/text/CTextPr.ts';
import { ExecuteNoHistory } from '../../../common/history/ExecuteNoHistory.ts';
import { pause } from '../../../common/view/frames.ts';
import { CDocumentContent } from '../../content/CDocumentContent.ts';
import { equationOf } from '../../document/commands/documentEquations.ts';
import { withMathFonts } from '../../math/equationEditing.ts';
import { paintPage } from '../../view/PagePictures.ts';

/** Pixels of the screen for a millimetre, and of a picture for one of the screen. */
const scale = 96 / 25.4;
const density = 2;
const fontSize = 11;
/** Wider than any template, in millimetres. */
const room = 200;
/** Accents and strokes stand out from the letters. */
const margin = 0.8;

/** The picture of an equation, and its size on the screen. */
export interface EquationPicture {
  readonly imageUrl: string;
  readonly width: number;
  readonly height: number;
}

/** Draws templates one after the other, while the person goes on. */
export async function drawEquations(
  types: readonly number[],
  show: (type: number, picture: EquationPicture) => void,
): Promise<void> {
  for (const type of types) {
    show(type, drawEquation(type));
    await pause();
  }
}

/** Draws a template of an equation as it stands in a line of its own. */
function drawEquation(type: number): EquationPicture {
  const canvas = document.createElement('canvas');
  const size = ExecuteNoHistory(
    () => {
      const { equation } = equationOf(type);
      const textPr = new CTextPr();
      textPr.FontSize = fontSize;
      equation.Apply_TextPr(withMathFonts(textPr), undefined, true);
      equation.Jc = align_Left;
      const content = new CDocumentContent(null, 0, 0, room, room);
      const [paragraph] = content.GetAllParagraphs({ All: true });
      paragraph!.AddToContent(0, equation);
      content.Reset(margin, margin, room, room);
      content.Recalculate_Page(0, true);
      const { Bottom } = paragraph!.Pages[0]!.Bounds;
      const Width = Math.max(...equation.lines.map(({ indent, width }) => indent + width)) + 2 * margin;
      const Height = Bottom + margin;
      canvas.width = Math.ceil(Width * scale * density);
      canvas.height = Math.ceil(Height * scale * density);
      paintPage(canvas, { Width, Height }, (graphics) => content.Draw(0, graphics));
      return { width: Width * scale, height: Height * scale };
    },
    null,
    [],
  );
  return { imageUrl: canvas.toDataURL(), ...size };
}
