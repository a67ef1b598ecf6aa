import type { CParagraphContentBase } from '../../../word/paragraph/items/CParagraphContentBase.ts';
import type { Paragraph } from '../../../word/paragraph/Paragraph.ts';
import type { ParaRun } from '../../../word/run/ParaRun.ts';
import { para_Math } from '../../base/codes/paraItems.ts';
import type { ClrMap } from '../../format/colors/ClrMap.ts';
import type { CUniFill } from '../../format/fills/CUniFill.ts';
import type { CTheme } from '../../format/theme/CTheme.ts';
import type { CParaPr } from '../../formatting/paragraph/CParaPr.ts';
import type { CTextPr } from '../../formatting/text/CTextPr.ts';

// What a text looks like comes from its theme, its master and its placeholder. A copy that leaves them says it itself.

type Theme = CTheme | null;
type ColorMap = ClrMap | null;

function ownFill(fill: CUniFill, theme: Theme, colorMap: ColorMap): CUniFill {
  fill.check(theme, colorMap);
  return fill.saveSourceFormatting();
}

/** Puts fonts and colours in the place of what refers to the theme. */
export function SaveSourceFormattingTextPr(oTextPr: CTextPr, oTheme: Theme, oColorMap: ColorMap): CTextPr {
  oTextPr.ReplaceThemeFonts(oTheme?.themeElements.fontScheme);
  if (oTextPr.Unifill) oTextPr.Unifill = ownFill(oTextPr.Unifill, oTheme, oColorMap);
  const { TextOutline, HighlightColor } = oTextPr;
  if (TextOutline?.Fill) TextOutline.Fill = ownFill(TextOutline.Fill, oTheme, oColorMap);
  if (HighlightColor) {
    HighlightColor.check(oTheme, oColorMap);
    oTextPr.HighlightColor = HighlightColor.saveSourceFormatting();
  }
  return oTextPr;
}

interface Holder {
  readonly Content: readonly CParagraphContentBase[];
}
const innerOf = (item: CParagraphContentBase): readonly CParagraphContentBase[] | null => {
  if (item.Type === para_Math) return (item as CParagraphContentBase & { readonly Root: Holder }).Root.Content;
  return 'Content' in item ? (item as CParagraphContentBase & Holder).Content : null;
};

/** Rewrites the items of a copied paragraph. Where source and copy are the same, what the paragraph gives comes below. */
export function SaveRunsFormatting(
  aSourceContent: readonly CParagraphContentBase[],
  aCopyContent: readonly CParagraphContentBase[],
  oTheme: Theme,
  oColorMap: ColorMap,
  oPr: CParaPr,
): void {
  if (aSourceContent.length !== aCopyContent.length) return;
  const isInPlace = aSourceContent === aCopyContent;
  for (const [index, copy] of aCopyContent.entries()) {
    if (copy.IsRun()) {
      const run = copy as ParaRun;
      const own = SaveSourceFormattingTextPr(run.Pr.Copy(), oTheme, oColorMap);
      const given = isInPlace ? oPr.DefaultRunPr?.Copy() : null;
      given?.Merge(own);
      run.Set_Pr(given ?? own);
      continue;
    }
    const [source, inner] = [innerOf(aSourceContent[index]!), innerOf(copy)];
    if (source && inner) SaveRunsFormatting(source, inner, oTheme, oColorMap, oPr);
  }
}

/** Gives the copies of paragraphs as their own what the originals take from elsewhere. */
export function SaveContentSourceFormatting(
  aSourceContent: readonly Paragraph[],
  aCopyContent: readonly Paragraph[],
  oTheme: Theme,
  oColorMap: ColorMap,
): void {
  if (aSourceContent.length !== aCopyContent.length) return;
  for (const [index, source] of aSourceContent.entries()) {
    const copy = aCopyContent[index]!;
    const { ParaPr, TextPr } = source.Get_CompiledPr2(false);
    const paraPr = ParaPr.Copy();
    paraPr.DefaultRunPr = SaveSourceFormattingTextPr(TextPr.Copy(), oTheme, oColorMap);
    // How much a text shrinks to fit its shape follows from both, and changes with them.
    paraPr.DefaultRunPr.FontScale = undefined;
    paraPr.LnSpcReduction = undefined;
    const sign = paraPr.Bullet?.bulletColor;
    if (sign?.UniColor) {
      sign.UniColor.check(oTheme, oColorMap);
      sign.UniColor = sign.UniColor.saveSourceFormatting();
    }
    copy.SetDirectParaPr(paraPr);
    SaveRunsFormatting(source.Content, copy.Content, oTheme, oColorMap, paraPr);
  }
}

/** Takes away again what the paragraphs would have anyway, where they stand now. */
export function dropGivenFormatting(paragraphs: readonly Paragraph[]): void {
  for (const paragraph of paragraphs) {
    const { Pr } = paragraph;
    if (paragraph.bFromDocument) {
      const { TextPr: given } = paragraph.Get_CompiledPr2(false);
      paragraph.CheckRunContent((run) => {
        run.Pr.DropGiven(given);
        run.Recalc_CompiledPr(true);
        return false;
      });
      continue;
    }
    const given = paragraph.Internal_CompiledParaPrPresentation(undefined, true);
    Pr.DropGiven(given.ParaPr);
    Pr.Ind.DropGiven(given.ParaPr.Ind);
    Pr.Spacing.DropGiven(given.ParaPr.Spacing);
    Pr.DefaultRunPr?.DropGiven(given.TextPr);
    paragraph.Recalc_CompiledPr();
    paragraph.Recalc_RunsCompiledPr();
  }
}
