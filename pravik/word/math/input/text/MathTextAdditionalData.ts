/*
 * Gathers what a run, an element, a content or a bare text formatting says about a piece of text:
 * text properties, review state, math properties and marks of how it was written. The constructor
 * fills these through the setters, and the comparing methods then decide part by part whether two
 * pieces may share one formatting. Text properties of a run are copied, but its math properties
 * are kept by reference, so a change to them here would reach the run.
 */
import {
  para_Math_Composition,
  para_Math_Content,
  para_Math_Run,
  para_Run,
} from '../../../../common/base/codes/paraItems.ts';
import type { ReviewInfo } from '../../../../common/formatting/ReviewInfo.ts';
import { CTextPr } from '../../../../common/formatting/text/CTextPr.ts';
import type { MathRunProperties, TextStyleSource } from '../model.ts';
import { MathMetaData } from './MathMetaData.ts';

export interface MathReviewData {
  reviewType: number | undefined;
  reviewInfo: ReviewInfo | undefined;
}

/**
 * A Pr that isn't text formatting counts as none.
 */
const propertiesOf = ({ Pr }: TextStyleSource): CTextPr | undefined => (Pr instanceof CTextPr ? Pr : undefined);

const isRun = (source: TextStyleSource): boolean => source.Type === para_Math_Run || source.Type === para_Run;

/** The formatting that a piece of an equation's text keeps, so that text turned back into an equation has it again. */
export class MathTextAdditionalData {
  style: CTextPr | undefined;
  reviewData: MathReviewData = { reviewType: undefined, reviewInfo: undefined };
  mathPrp: MathRunProperties | undefined;
  metaData = new MathMetaData();

  constructor(source?: TextStyleSource | CTextPr | null) {
    if (source instanceof CTextPr) this.style = source.Copy();
    else if (source) this.SetAdditionalDataFromContent(source);
  }

  Copy(): MathTextAdditionalData {
    const copy = new MathTextAdditionalData();
    copy.style = this.style?.Copy();
    // The spread is shallow: both copies refer to the same ReviewInfo object.
    copy.reviewData = { ...this.reviewData };
    copy.mathPrp = this.mathPrp?.Copy();
    copy.metaData = this.metaData.Copy();
    return copy;
  }

  SetAdditionalDataFromContent(source: TextStyleSource): void {
    this.SetAdditionalStyleData(styleOf(source));
    this.SetAdditionalReviewType(source.GetReviewType?.());
    this.SetAdditionalReviewInfo(source.GetReviewInfo?.());
    if (source.Type === para_Math_Composition) this.metaData.written = { element: source };
    // Math properties and autocorrection marks are read from runs alone; other sources leave
    // mathPrp undefined.
    if (!isRun(source)) return;
    this.SetMathPrp(source.MathPrp);
    // Replaces the whole metaData with a copy, so that a later becomeText here doesn't mark the
    // run itself.
    if (source.math_autocorrection) this.metaData = source.math_autocorrection.Copy();
  }

  GetAdditionalStyleData(): CTextPr | undefined {
    return this.style;
  }

  SetAdditionalStyleData(style: CTextPr | undefined): void {
    this.style = style;
  }

  IsAdditionalStyleData(): boolean {
    return this.style !== undefined;
  }

  SetAdditionalReviewType(type: number | undefined): void {
    this.reviewData.reviewType = type;
  }

  SetAdditionalReviewInfo(info: ReviewInfo | undefined): void {
    this.reviewData.reviewInfo = info;
  }

  SetMathPrp(properties: MathRunProperties | undefined): void {
    this.mathPrp = properties;
  }

  /** The piece is ordinary text. Letters of equations are slanted, those of text only where somebody wants it. */
  becomeText(): void {
    this.metaData.setIsText(true);
    // With nor set the style keeps its Italic. Otherwise both fields end as undefined, not false,
    // so the style says nothing about slant.
    if (this.style && !this.mathPrp?.nor) Object.assign(this.style, { Italic: undefined, ItalicCS: undefined });
  }

  GetMathMetaData(): MathMetaData {
    return this.metaData;
  }

  /** Whether text of this formatting goes on in the other, or in that run or element. */
  IsStyleEqual(other: MathTextAdditionalData | TextStyleSource | null | undefined): boolean {
    if (!other) return false;
    if (other instanceof MathTextAdditionalData) {
      // A missing style on either side matches at once, and review state, math properties and
      // flags are not looked at. So a piece whose data was made without a source can join a
      // neighbour of whatever formatting.
      if (!this.style || !other.style) return true;
      return (
        this.style.IsEqual(other.style) &&
        this.IsReviewDataEqual(other) &&
        this.IsMPrpEqual(other.mathPrp) &&
        this.IsMetaDataEqual(other.metaData)
      );
    }
    return (
      this.IsPrStyleEqual(isRun(other) ? propertiesOf(other) : other.CtrPrp) &&
      this.IsReviewDataEqual(other) &&
      this.IsMPrpEqual(other.MathPrp) &&
      this.IsMetaDataEqual(other.math_autocorrection)
    );
  }

  private IsPrStyleEqual(style: CTextPr | undefined): boolean {
    // Stricter than the comparison of two data objects: a style on one side only is a difference.
    return this.style && style ? this.style.IsEqual(style) : this.style === style;
  }

  private IsMPrpEqual(other: MathRunProperties | undefined): boolean {
    const own = this.mathPrp;
    if (own === other) return true;
    // No properties are the same as properties of which none is set.
    return (['aln', 'brk', 'lit', 'nor', 'scr', 'sty'] as const).every((name) => {
      const [one, two] = [own?.[name] ?? undefined, other?.[name] ?? undefined];
      // For brk only its presence counts: two different breaks are equal, but one against none is
      // not. The others must be identical, so a sty of 0 differs from an unset one, while null was
      // turned into unset above.
      return name === 'brk' ? one === two || (one !== undefined && two !== undefined) : one === two;
    });
  }

  IsReviewDataEqual(other: MathTextAdditionalData | TextStyleSource): boolean {
    const isData = other instanceof MathTextAdditionalData;
    const type = isData ? other.reviewData.reviewType : other.GetReviewType?.();
    const info = isData ? other.reviewData.reviewInfo : other.GetReviewInfo?.();
    if (type !== this.reviewData.reviewType) return false;
    const own = this.reviewData.reviewInfo;
    // Information on one side only is a difference, even where the review types agree.
    return own && info ? own.IsEqual(info, false) : !own && !info;
  }

  /** A linear fraction's mark is not compared: it tells of the sign alone. */
  IsMetaDataEqual(other: MathMetaData | null | undefined): boolean {
    const flags = (data: MathMetaData): boolean[] => [data.getIsEscapedSlash(), data.getIsMathRm(), data.getIsText()];
    // Missing metadata stands for three unset flags, so an unmarked piece equals it and one with
    // an escaped slash does not.
    const others = other ? flags(other) : [false, false, false];
    return flags(this.metaData).every((flag, i) => flag === others[i]);
  }
}

/**
 * A run gives a copy of its own formatting, an element its CtrPrp itself. A content gives its
 * CtrPrp unless that is empty, and then the formatting of its first item if that is a run. Without
 * items it falls back to its CtrPrp, empty or not; beginning with an element, it gives undefined.
 */
function styleOf(source: TextStyleSource): CTextPr | undefined {
  if (isRun(source)) return propertiesOf(source)?.Copy();
  if (source.Type !== para_Math_Content) return source.CtrPrp;
  if (source.CtrPrp && !source.CtrPrp.Is_Empty()) return source.GetCtrPrp?.() ?? source.CtrPrp;
  const first = source.Content?.[0];
  if (!first) return source.CtrPrp;
  return isRun(first) ? propertiesOf(first)?.Copy() : undefined;
}
