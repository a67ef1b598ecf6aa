import type { CMathContent } from '../../../word/math/content/CMathContent.ts';
import { CTextPr } from '../../formatting/text/CTextPr.ts';

// Equations on their way between texts and drawings: they look like the words beside them.

/** What an equation takes from the formatting around it. */
export const lookAround = ({ FontSize, FontSizeCS, Color, Unifill }: CTextPr): CTextPr =>
  Object.assign(new CTextPr(), { FontSize, FontSizeCS, Color, Unifill });

/** A look of its own over one that came from around it. */
export function lookOver(around: CTextPr, own: CTextPr): CTextPr {
  const look = around.Copy();
  look.Merge(own);
  return look;
}

/** Rewrites the formatting of the letters, and that of the brackets and bars around them. */
export function rewriteLooks({ Content }: CMathContent, change: (own: CTextPr) => CTextPr): void {
  for (const item of Content) {
    if (item.IsRun()) item.Set_Pr(change(item.Pr));
    else {
      item.setCtrPrp(change(item.CtrPrp));
      for (const argument of item.Content) rewriteLooks(argument, change);
    }
  }
}
