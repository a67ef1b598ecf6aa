import { c_oKweNumberingSuff } from '../../../common/base/codes/numberingFormats.ts';
import {
  align_Center,
  align_Right,
  reviewtype_Add,
  reviewtype_Common,
  reviewtype_Remove,
} from '../../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import type { CParaPr } from '../../../common/formatting/paragraph/CParaPr.ts';
import { NumPr } from '../../../common/formatting/paragraph/NumPr.ts';
import type { NumberingReference } from '../../../common/history/layout/RecalcData.ts';
import type { CNumberingLvl } from '../../numbering/CNumberingLvl.ts';
import { ListValues } from '../../numbering/ListValues.ts';
import { REVIEW_COLOR } from '../../paragraph/drawing/ParagraphLineDrawState.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import type { CDocument } from '../CDocument.ts';
import type { ListLabel } from '../documentServices.ts';

const suffixes = {
  [c_oKweNumberingSuff.Tab]: 'tab',
  [c_oKweNumberingSuff.Space]: 'space',
  [c_oKweNumberingSuff.None]: 'none',
} as const;

const placeOfLabel: Readonly<Record<number, number>> = { [align_Right]: -1, [align_Center]: -0.5 };

/** The lists of the document: which number a paragraph has, and what its label looks like. */
export const documentNumbering = methodsOf<CDocument>()({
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
    return this.countedLists().final.get(paragraph) ?? null;
  },

  /**
   * Whether a paragraph in which somebody has typed came to count in its list, or left it: a hidden one does not count. The
   * labels behind it are laid out anew then.
   */
  hasChangedList(paragraph: Paragraph): boolean {
    if (!this.listValues) return false;
    const { NumId, Lvl = 0 } = finalNumPr(paragraph) ?? {};
    const isCounted = Boolean(NumId && this.Numbering.GetNum(NumId)?.GetLvl(Lvl));
    if (this.listValues.final.has(paragraph) === isCounted) return false;
    this.listValues = null;
    const hasChanged = (this.getListValues(paragraph) !== null) === isCounted;
    if (hasChanged) this.RecalcInfo.Set_NeedRecalculateFromStart(true);
    return hasChanged;
  },

  /**
   * The texts that count their lists by themselves: notes count on from one to the next, each header and footer is alone,
   * and what stands in shapes is beside the text around them.
   */
  getListTexts(): Paragraph[][] {
    const headers = this.SectionsInfo.GetAllHdrFtrs().map(({ Content }) => Content);
    return [this, this.Footnotes, this.Endnotes, ...headers].flatMap((text) => {
      const own = text.GetAllParagraphs({ All: true, Shapes: false }, []);
      const all = text.GetAllParagraphs({ All: true }, []);
      if (all.length === own.length) return [own];
      const known = new Set(own);
      return [own, all.filter((one) => !known.has(one))];
    });
  },

  /** The numbers of all paragraphs as the document reads with its tracked changes, and as it read before them. */
  countedLists(): { final: ReadonlyMap<Paragraph, number[]>; source: ReadonlyMap<Paragraph, number[]> } {
    if (this.listValues) return this.listValues;
    const texts = this.getListTexts();
    const count = (numPrOf: (one: Paragraph) => NumPr | null | undefined): Map<Paragraph, number[]> => {
      const values = new Map<Paragraph, number[]>();
      for (const paragraphs of texts) {
        const counter = new ListValues(this.Numbering);
        for (const one of paragraphs) {
          const numPr = numPrOf(one);
          const counted = numPr && counter.next(numPr);
          if (counted) values.set(one, counted);
        }
      }
      return values;
    };
    const isChanged = (one: Paragraph): boolean =>
      Boolean(one.Pr.PrChange) || one.GetReviewType() !== reviewtype_Common;
    const isTracked = texts.some((paragraphs) => paragraphs.some(isChanged));
    const source = isTracked ? count(sourceNumPr) : new Map<Paragraph, number[]>();
    this.listValues = { final: count(finalNumPr), source };
    this.hasLists = this.listValues.final.size > 0;
    return this.listValues;
  },

  /** Reads something with the numbers that the lists had before the tracked changes; null where nothing of them has changed. */
  withFormerLists<Value>(read: () => Value): Value | null {
    const lists = this.countedLists();
    if (!lists.source.size) return null;
    this.listValues = { final: lists.source, source: lists.source };
    try {
      return read();
    } finally {
      this.listValues = lists;
    }
  },

  GetNumberingLabel(paragraph: Paragraph): ListLabel | null {
    const levelOf = (one: NumPr | null | undefined): CNumberingLvl | null =>
      (one?.IsValid() && this.Numbering.GetNum(one.NumId!)?.GetLvl(one.Lvl ?? 0)) || null;
    const numPr = paragraph.GetNumPr();
    const counters = this.getListValues(paragraph);
    const level = counters && levelOf(numPr);
    const before = this.countedLists().source.get(paragraph);
    const replacedNumPr = before ? sourceNumPr(paragraph) : null;
    const isSame = replacedNumPr?.NumId === numPr?.NumId && (replacedNumPr?.Lvl ?? 0) === (numPr?.Lvl ?? 0);
    // A paragraph that is to go has the number that it had.
    const replacedCounters = counters && isSame ? null : before;
    const replaced = replacedCounters ? levelOf(replacedNumPr) : null;
    const shown = level ?? replaced;
    if (!shown) return null;
    const shift = placeOfLabel[shown.GetJc()] ?? 0;
    const replacedTextPr = replaced && paragraph.GetNumberingTextPr(replaced);
    if (replacedTextPr) replacedTextPr.Color = paragraph.Pr.ReviewInfo?.GetColor() ?? REVIEW_COLOR;
    const list = { numbering: this.Numbering, counters: level ? counters! : [], numPr: numPr ?? new NumPr() };
    return {
      textPr: paragraph.GetNumberingTextPr(shown),
      suffix: suffixes[shown.GetSuff() as keyof typeof suffixes] ?? 'tab',
      jc: (width) => width * shift,
      list: replaced ? { ...list, replacedCounters, replacedNumPr, replacedTextPr } : list,
    };
  },
});

/**
 * The list that a paragraph is in once its tracked changes hold: one that is to be joined to the next is in none then. What
 * nobody sees is not counted.
 */
function finalNumPr(paragraph: Paragraph): NumPr | null | undefined {
  const numPr = paragraph.GetReviewType() === reviewtype_Remove ? null : paragraph.GetNumPr();
  return numPr && !paragraph.isHidden() ? numPr : null;
}

/** The list that a paragraph was in before its tracked changes. */
function sourceNumPr(paragraph: Paragraph): NumPr | null | undefined {
  if (paragraph.GetReviewType() === reviewtype_Add) return null;
  return paragraph.Pr.PrChange ? paragraph.GetPrChangeNumPr() : paragraph.GetNumPr();
}
