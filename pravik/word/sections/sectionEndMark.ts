/*
 * Builds and draws the label at the end of a section. The text and a colon are measured once per
 * break type and the result is kept in the document's `SectionEndMark` map; drawing then relies on
 * those stored widths, so both steps must use the same font and size.
 */
import { c_oKweSectionBreakType } from '../../common/base/codes/binary/documentProperties.ts';
import { g_oTextMeasurer } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { translateManager } from '../../common/base/translateManager.ts';
import type { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import type { CDocument } from '../document/CDocument.ts';
import { fontOfMarks } from '../run/elements/drawMarkLine.ts';
import type { SectPr } from './SectPr.ts';

const size = 8;
const colon = 58;

const texts = new Map<number, string>([
  [c_oKweSectionBreakType.Column, 'End of Section'],
  [c_oKweSectionBreakType.Continuous, 'Section Break (Continuous)'],
  [c_oKweSectionBreakType.EvenPage, 'Section Break (Even Page)'],
  [c_oKweSectionBreakType.NextPage, 'Section Break (Next Page)'],
  [c_oKweSectionBreakType.OddPage, 'Section Break (Odd Page)'],
]);

/** The sign of a section's end: a text in the middle of a row of colons. */
export interface SectionEndMark {
  readonly String: string;
  readonly Widths: readonly number[];
  readonly StringWidth: number;
  readonly ColonSymbol: number;
  readonly ColonWidth: number;
}

export const sectionEndMarks = methodsOf<CDocument>()({
  /** A section's end says how the next one begins. */
  getEndMarkOf(section: SectPr): SectionEndMark {
    // When no section follows, the mark falls back to that of a next page break.
    const next = this.SectionsInfo.GetSectPrByIndex(this.SectionsInfo.Find(section) + 1);
    return this.GetSectionEndMarkPr(next?.Get_Type() ?? c_oKweSectionBreakType.NextPage);
  },

  GetSectionEndMarkPr(type: number): SectionEndMark {
    const known = this.SectionEndMark.get(type);
    if (known) return known;
    const name = texts.get(type);
    const text = name ? ` ${translateManager.getValue(name)} ` : '';
    const { SetUpName, SetUpSize, SetUpStyle } = g_oTextMeasurer.m_oLastFont;
    g_oTextMeasurer.SetFontInternal(fontOfMarks, size, 0);
    const Widths = Array.from(text, (letter) => g_oTextMeasurer.Measure(letter).Width);
    const StringWidth = Widths.reduce((sum, width) => sum + width, 0);
    // Colons step by two thirds of their measured width, so they stand closer than in plain text:
    // a width of 3 gives a step of 2.
    const ColonWidth = (g_oTextMeasurer.MeasureCode(colon).Width * 2) / 3;
    // Whoever measures just now goes on with the font in hand.
    if (SetUpName) g_oTextMeasurer.SetFontInternal(SetUpName, SetUpSize, SetUpStyle);
    const mark = { String: text, Widths, StringWidth, ColonSymbol: colon, ColonWidth };
    this.SectionEndMark.set(type, mark);
    return mark;
  },
});

/** Fills the rest of a line. Where there is no room for the text, only colons do. */
export function drawSectionEnd(
  graphics: CGraphicsBase,
  x: number,
  y: number,
  width: number,
  mark: SectionEndMark,
): void {
  const { String: text, Widths, StringWidth, ColonSymbol, ColonWidth } = mark;
  // A width of 0 would make the count of colons below infinite and the loop endless.
  if (ColonWidth <= 0) return;
  graphics.SetFontInternal(fontOfMarks, size, 0);
  graphics.b_color1(0, 0, 0, 255);
  const isText = width >= StringWidth;
  const side = isText ? (width - StringWidth) / 2 : width;
  // For a width of 100, a text of 40 and colons of 4, each side is 30 and holds 7 colons. Both
  // rows start at the outer edges, so the spare 2 lies next to the text, which begins at x + 30.
  const colons = Math.floor(side / ColonWidth);
  for (let index = 0; index < colons; index++) {
    graphics.FillTextCode(x + index * ColonWidth, y, ColonSymbol);
    if (isText) graphics.FillTextCode(x + width - (index + 1) * ColonWidth, y, ColonSymbol);
  }
  if (!isText) return;
  let place = x + side;
  // Spreading splits the text by code points, as `Array.from` did for `Widths`, so the indexes
  // match.
  for (const [index, letter] of [...text].entries()) {
    graphics.FillText(place, y, letter);
    place += Widths[index]!;
  }
}
