import { STY_BI, STY_BOLD } from '../../../common/base/codes/equations.ts';
import { fontslot_Unknown } from '../../../common/base/codes/fontSlots.ts';
import type { CTextFontInfo } from '../../../common/fonts/CTextFontInfo.ts';
import { CTextShaper, isMark } from '../../../common/fonts/CTextShaper.ts';
import { NO_GRAPHEME } from '../../../common/fonts/graphemes.ts';
import { GetFontSlotByTextPr } from '../../../common/formatting/text/GetFontSlotByTextPr.ts';
import { styleOf } from '../../../common/graphics/slotFont.ts';
import { isLetterFromRight } from '../../../common/text/KweBidi.ts';
import type { CMathBaseText, MathRunLook } from './CMathText.ts';

// An equation runs from left to right, and so do its letters. Words of Arabic and Hebrew in it are words all the same: their
// letters join, and each begins at its right.

const space = 0x20;

class EquationWordShaper extends CTextShaper {
  private look: MathRunLook | null = null;

  shape(word: readonly CMathBaseText[], look: MathRunLook): void {
    this.look = look;
    for (const character of word) this.AppendToString(character);
    this.FlushWord();
  }

  GetFontSlot(codePoint: number): number {
    return isMark(codePoint) ? fontslot_Unknown : GetFontSlotByTextPr(codePoint, this.look!.textPr);
  }

  GetFontInfo(slot: number): CTextFontInfo {
    const { textPr, nor, sty } = this.look!;
    const Style = nor
      ? styleOf(textPr.Bold === true, textPr.Italic === true)
      : styleOf(sty === STY_BOLD || sty === STY_BI, false);
    return { ...textPr.GetFontInfo(slot), Style };
  }

  /** Letters that are one sign share its width, so that the cursor can stand between them. The last one draws it. */
  FlushGrapheme(grapheme: number, width: number, count: number): void {
    const first = this.IsRtlDirection() ? this.BufferIndex - count + 1 : this.BufferIndex;
    const cluster = this.Buffer.slice(first, first + count) as CMathBaseText[];
    const letters = cluster.filter((one, at) => at === 0 || !isMark(one.GetCodePoint()));
    for (const one of cluster) {
      const isLetter = letters.includes(one);
      one.setJoined(one === letters.at(-1) ? grapheme : NO_GRAPHEME, isLetter ? width / letters.length : 0);
    }
    this.BufferIndex += this.IsRtlDirection() ? -count : count;
  }
}
const shaper = new EquationWordShaper();

/** Joins the letters of words that run from right to left, once the characters of a run are measured. */
export function joinWordsFromRight(characters: readonly CMathBaseText[], look: MathRunLook): void {
  for (let start = 0; start < characters.length; start++) {
    if (!isLetterFromRight(characters[start]!.GetCodePoint())) continue;
    let end = start + 1;
    const codeAt = (at: number): number => characters[at]?.GetCodePoint() ?? 0;
    while (isLetterFromRight(codeAt(end)) || isMark(codeAt(end))) end++;
    shaper.shape(characters.slice(start, end), look);
    // Words beside each other are read from the right as well.
    if (codeAt(end) === space && isLetterFromRight(codeAt(end + 1))) characters[end]!.isFromRight = true;
    start = end;
  }
}
