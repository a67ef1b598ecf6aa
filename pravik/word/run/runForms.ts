import { CombFormWidthRule } from '../../common/base/codes/binary/documentControls.ts';
import { g_oTextMeasurer } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { g_dKoef_pt_to_mm, TwipsToMM } from '../../common/base/units.ts';
import { NO_GRAPHEME } from '../../common/fonts/graphemes.ts';
import type { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import { FLAG } from '../../common/text/KweBidi.ts';
import { signLengths } from '../../common/text/signs.ts';
import type { CSdtTextFormPr } from '../forms/formRecords.ts';
import type { CRunSpace } from './elements/CRunSpace.ts';
import type { CRunText } from './elements/CRunText.ts';
import { SetGapBackground } from './elements/combGaps.ts';
import type { ParaRun } from './ParaRun.ts';

/** What stands in cells. */
type Letter = CRunText | CRunSpace;

/** Cells without a width of their own have this share of the font size. */
const usualCell = 1.1;

/** Some forms give each sign of their text a cell of its own. */
export const runForms = methodsOf<ParaRun>()({
  /** The settings of such a form around the run. */
  getComb(): CSdtTextFormPr | null {
    if (!this.Parent || this.Parent === (this.Paragraph as object)) return null;
    const form = this.GetParentForm();
    const settings = form?.IsTextForm() ? form.GetTextFormPr() : undefined;
    return settings?.IsComb() && settings.GetMaxCharacters() > 0 ? settings : null;
  },

  /** The letters of each sign, in their order. */
  signs(): Letter[][] {
    const letters = this.Content.filter((element): element is Letter => element.IsText() || element.IsSpace());
    const text = letters.map((letter) => String.fromCodePoint(letter.GetCodePoint()));
    let at = 0;
    return signLengths(text.join('')).map((length) => {
      const sign: Letter[] = [];
      for (let left = length; left > 0 && at < letters.length; left -= text[at++]!.length) sign.push(letters[at]!);
      return sign;
    });
  },

  /** Spreads letters that have their glyphs over the cells; the empty ones belong to the last letter. */
  layCells(comb: CSdtTextFormPr): void {
    const count = comb.GetMaxCharacters();
    const signs = this.signs();
    // A prompt is no text: of a longer one the beginning is enough.
    if (this.GetParentForm()?.IsPlaceHolder()) for (const letter of signs.splice(count).flat()) hide(letter);
    const last = signs.at(-1)?.at(-1);
    if (!last) return;
    const widths = signs.map((sign) => sign.reduce((width, letter) => width + letter.GetWidth(), 0));
    const textPr = this.Get_CompiledPr(false);
    const cell = cellWidth(comb, Math.max(...widths), textPr.FontSize ?? 0);
    const isRtl = (last.getBidiType() & FLAG.RTL) !== 0;
    for (const [index, sign] of signs.entries()) {
      const side = (cell - widths[index]!) / 2;
      for (const letter of sign) letter.SetGaps(letter === sign[0] ? side : 0, letter === sign.at(-1) ? side : 0, cell);
    }
    const left = Math.max(0, count - signs.length);
    const empty = left * cell;
    last.SetGaps(last.LGap! + (isRtl ? empty : 0), last.RGap! + (isRtl ? 0 : empty), cell + empty);
    const theme = this.Paragraph?.Get_Theme() ?? null;
    g_oTextMeasurer.SetTextPr(textPr, theme);
    const { CombPlaceholderSymbol: sign = 0, CombPlaceholderFont: font } = comb;
    SetGapBackground(last, left, sign, cell, g_oTextMeasurer, font, textPr, theme, 0);
  },
});

/** The same for all texts, unless the letters may have more. */
function cellWidth({ Width, WidthRule }: CSdtTextFormPr, widest: number, fontSize: number): number {
  const width = Width > 0 ? TwipsToMM(Width) : usualCell * fontSize * g_dKoef_pt_to_mm;
  return WidthRule === CombFormWidthRule.AtLeast ? Math.max(width, widest) : width;
}

function hide(letter: CRunElementBase & Letter): void {
  letter.SetGrapheme(NO_GRAPHEME);
  letter.Width = 0;
}
