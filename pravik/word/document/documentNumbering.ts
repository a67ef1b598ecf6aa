/*
 * Finds the formatting that a list level gives, the paragraphs of a list, and the label a
 * paragraph shows. Counters for all texts are worked out in one pass on the first request and kept
 * in `listValues` on the document, from which later requests read. A label joins those counters
 * with formatting merged from the paragraph and its level. Changed lists show new numbers only
 * once `listValues` has been emptied, as it is rebuilt only then.
 */
import { c_oKweNumberingSuff } from '../../common/base/codes/numberingFormats.ts';
import { align_Center, align_Right } from '../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { NumberingReference } from '../../common/history/layout/RecalcData.ts';
import { ListValues } from '../numbering/ListValues.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CParaPr } from '../properties/CParaPr.ts';
import type { NumPr } from '../properties/NumPr.ts';
import type { CDocument } from './CDocument.ts';
import type { ListLabel } from './documentServices.ts';

const suffixes = {
  [c_oKweNumberingSuff.Tab]: 'tab',
  [c_oKweNumberingSuff.Space]: 'space',
  [c_oKweNumberingSuff.None]: 'none',
} as const;

/**
 * Factors of the label's width; other alignments fall back to 0. A label 8 wide moves by −8 or −4.
 */
const placeOfLabel: Readonly<Record<number, number>> = { [align_Right]: -1, [align_Center]: -0.5 };

/** The lists of the document: which number a paragraph has, and what its label looks like. */
export const documentNumbering = methodsOf<CDocument>()({
  // A missing `Lvl` counts as level 0; null without a list or when the level isn't found.
  GetNumberingLevel(numPr: NumPr): CParaPr | null {
    return (
      (numPr.NumId &&
        this.Numbering.GetNum(numPr.NumId)
          ?.GetLvl(numPr.Lvl ?? 0)
          ?.GetParaPr()) ||
      null
    );
  },

  /** The paragraphs of a list or of some of its levels. */
  GetAllParagraphsByNumbering(numPr: NumberingReference | readonly NumberingReference[]): Paragraph[] {
    return this.GetAllParagraphs({ Numbering: true, NumPr: numPr });
  },

  /** Counts all lists at once. */
  getListValues(paragraph: Paragraph): number[] | null {
    if (!this.listValues) {
      const values = new Map<Paragraph, number[]>();
      // Notes count on from one to the next; each header and footer counts by itself.
      const headers = this.SectionsInfo.GetAllHdrFtrs().map(({ Content }) => Content);
      for (const text of [this, this.Footnotes, this.Endnotes, ...headers]) {
        // So does the text in shapes, which stands beside the other text.
        for (const Shapes of [false, true]) {
          const counter = new ListValues(this.Numbering);
          for (const one of text.GetAllParagraphs({ All: true, Shapes }, [])) {
            // The pass with shapes can meet paragraphs again: those with values are skipped, so
            // they neither advance the new counter nor lose their numbers.
            const numPr = values.has(one) ? undefined : one.GetNumPr();
            const counted = numPr && counter.next(numPr);
            if (counted) values.set(one, counted);
          }
        }
      }
      // Stored only when complete: an error midway leaves no half-filled map.
      this.listValues = values;
    }
    return this.listValues.get(paragraph) ?? null;
  },

  GetNumberingLabel(paragraph: Paragraph): ListLabel | null {
    const numPr = paragraph.GetNumPr();
    const level = numPr?.NumId ? this.Numbering.GetNum(numPr.NumId)?.GetLvl(numPr.Lvl ?? 0) : null;
    const counters = level && this.getListValues(paragraph);
    if (!numPr || !level || !counters) return null;
    const textPr = paragraph.Get_CompiledPr2(false).TextPr.Copy();
    const { Underline } = textPr;
    textPr.Merge(paragraph.TextPr.Value);
    // Underlining from the paragraph's own `TextPr` is undone here, before the level is merged, so
    // the level can still underline its label.
    textPr.Underline = Underline;
    textPr.Merge(level.GetTextPr());
    const shift = placeOfLabel[level.GetJc()] ?? 0;
    return {
      textPr,
      suffix: suffixes[level.GetSuff() as keyof typeof suffixes] ?? 'tab',
      jc: (width) => width * shift,
      list: { numbering: this.Numbering, counters, numPr },
    };
  },
});
