import type { CMathContent } from '../../../word/math/content/CMathContent.ts';
import type { ParaMath } from '../../../word/math/ParaMath.ts';
import type { Paragraph } from '../../../word/paragraph/Paragraph.ts';
import { para_Math } from '../../base/codes/paraItems.ts';
import { linerule_Auto } from '../../base/codes/textFormatting.ts';
import type { ParaSpacing } from '../../formatting/paragraph/ParaSpacing.ts';
import { CTextPr } from '../../formatting/text/CTextPr.ts';

/**
 * Half points are the finest that people see in lists of sizes. Letters that grew more than their frame would break lines
 * otherwise.
 */
export const scaled = (size: number, factor: number): number => Math.max(1, Math.floor(size * factor * 2 + 0.01) / 2);

/** Shares of a line follow the letters; lengths do not. */
export function scaledSpacing({ Before, After, Line, LineRule }: ParaSpacing, factor: number): Partial<ParaSpacing> {
  const own: Partial<ParaSpacing> = {};
  if (Before) own.Before = Before * factor;
  if (After) own.After = After * factor;
  if (Line && LineRule !== undefined && LineRule !== linerule_Auto) own.Line = Line * factor;
  return own;
}

/** Brackets and bars of an equation have sizes of their own, or else that of the paragraph. */
function scaleSigns(content: CMathContent, usual: number | undefined, factor: number): void {
  for (const item of content.Content) {
    if (item.IsRun()) continue;
    const size = item.CtrPrp.FontSize ?? usual;
    if (size) item.formatOwnSigns(Object.assign(new CTextPr(), { FontSize: scaled(size, factor) }));
    for (const argument of item.Content) scaleSigns(argument, usual, factor);
  }
}

/** Letters whose size comes from elsewhere can go on taking it from there. */
export function scaleLetters(paragraph: Paragraph, factor: number, isInherited = false): void {
  const usual = isInherited ? undefined : paragraph.Get_CompiledPr2(false).TextPr.FontSize;
  paragraph.CheckRunContent((run) => {
    const { FontSize, FontSizeCS } = isInherited ? run.Pr : run.Get_CompiledPr(false);
    if (FontSize) run.SetFontSize(scaled(FontSize, factor));
    if (FontSizeCS) run.SetFontSizeCS(scaled(FontSizeCS, factor));
    return false;
  });
  for (const item of paragraph.Content) if (item.Type === para_Math) scaleSigns((item as ParaMath).Root, usual, factor);
  // An empty paragraph is as high as its mark.
  const mark = paragraph.GetParaEndRun()?.Pr;
  if (mark && mark.FontSize !== paragraph.TextPr.Value.FontSize) paragraph.setMarkTextPr(mark);
}
