import {
  c_oKweLineNumberRestartType,
  styletype_Character,
  styletype_Paragraph,
} from '../../../common/base/codes/binary/documentProperties.ts';
import { g_oTextMeasurer } from '../../../common/base/globals.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import type { CTextPr } from '../../../common/formatting/text/CTextPr.ts';
import { drawLabel, measureLabel } from '../../../common/formatting/text/labelText.ts';
import type { CGraphicsBase } from '../../../common/graphics/CGraphicsBase.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import type { CDocument } from '../CDocument.ts';
import type { DocumentPageSection } from './DocumentPage.ts';

const usualDistance = 6.35;

/** Numbers of the lines beside the text. They are counted with the layout, and take no room in it. */
export const lineNumbers = methodsOf<CDocument>()({
  /** Counts the lines anew, where no text has changed. */
  countLines(): void {
    for (const paragraph of this.GetAllParagraphs({ All: true, Shapes: false })) paragraph.UpdateLineNumbersInfo();
    this.DrawingDocument?.ClearCachePages();
  },

  lineNumberTextPr(): CTextPr {
    const Styles = this.GetStyles()!;
    const textPr = Styles.Get_Pr(Styles.GetDefaultParagraph(), styletype_Paragraph).TextPr;
    const own = Styles.GetStyleIdByName('line number');
    if (own) textPr.Merge(Styles.Get_Pr(own, styletype_Character).TextPr);
    return textPr;
  },

  drawLineNumbers(page: number, { SectPr, Columns }: DocumentPageSection, graphics: CGraphicsBase): void {
    const countBy = SectPr.GetLineNumbersCountBy();
    if (!SectPr.HaveLineNumbers() || countBy <= 0) return;
    const textPr = this.lineNumberTextPr();
    const theme = this.GetTheme();
    const distance = SectPr.GetLineNumbersDistance() || usualDistance;
    const first = SectPr.GetLineNumbersStart();
    Columns.forEach(({ X, Pos, EndPos }, column) => {
      const paragraphs: Paragraph[] = [];
      for (let index = Pos; index <= EndPos; index++)
        this.Content[index]!.GetAllParagraphs({ All: true, Shapes: false }, paragraphs);
      for (const paragraph of paragraphs)
        for (const [number, baseline] of linesOf(paragraph, page, column)) {
          if ((first + number) % countBy !== 0) continue;
          const parts = [{ text: String(first + number), isNumber: true }];
          const { Width } = measureLabel(g_oTextMeasurer, parts, textPr, theme);
          graphics.b_color1(0, 0, 0, 255);
          drawLabel(graphics, X - distance - Width, baseline, parts, textPr, theme);
        }
    });
  },
});

/** The lines of a paragraph in a column of a page: their numbers and baselines. */
function* linesOf(paragraph: Paragraph, page: number, column: number): Generator<[number: number, baseline: number]> {
  const { LineNumbersInfo: info, Pages, Lines } = paragraph;
  if (!info) return;
  const isByPage = paragraph.Get_SectPr()?.GetLineNumbersRestart() === c_oKweLineNumberRestartType.NewPage;
  let number = info.StartNum;
  for (const [own, { StartLine, EndLine, Y }] of Pages.entries()) {
    const absolute = paragraph.GetAbsolutePage(own);
    if (isByPage && own > 0 && absolute !== paragraph.GetAbsolutePage(own - 1)) number = 0;
    const isHere = absolute === page && paragraph.GetAbsoluteColumn(own) === column;
    for (let line = Math.max(0, StartLine); line <= EndLine; line++) {
      number++;
      if (isHere) yield [number, Y + Lines[line]!.Y];
    }
    if (absolute > page) return;
  }
}
