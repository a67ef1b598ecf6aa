import { styletype_Paragraph } from '../../common/base/codes/binary/documentProperties.ts';
import { para_FieldChar, para_InstrText } from '../../common/base/codes/paraItems.ts';
import { c_oKweTabLeader, reviewtype_Remove, tab_Clear } from '../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { CorrectMMToTwips } from '../../common/base/units.ts';
import type { CDocumentBorder } from '../../common/formatting/CDocumentBorder.ts';
import { CDocumentShd, type PlainShd } from '../../common/formatting/CDocumentShd.ts';
import { sameLength } from '../../common/formatting/length.ts';
import { CFramePr } from '../../common/formatting/paragraph/CFramePr.ts';
import type { CParaInd } from '../../common/formatting/paragraph/CParaInd.ts';
import type { CParaPr } from '../../common/formatting/paragraph/CParaPr.ts';
import { CParaTab, CParaTabs } from '../../common/formatting/paragraph/CParaTabs.ts';
import { endOtherSpaces, withoutLetters } from '../../common/formatting/paragraph/countedLengths.ts';
import type { DrawingBullet } from '../../common/formatting/paragraph/drawingBullet.ts';
import { mirroredAlignment } from '../../common/formatting/paragraph/mirroredAlignment.ts';
import { ParaSpacing } from '../../common/formatting/paragraph/ParaSpacing.ts';
import type { ReviewInfo } from '../../common/formatting/ReviewInfo.ts';
import type { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import { AddAndExecuteChange } from '../../common/history/AddAndExecuteChange.ts';
import type { Maybe, PropertyChangeClass } from '../../common/history/changes/CChangesBaseProperty.ts';
import { FLAG, getType, isLetterFromRight } from '../../common/text/KweBidi.ts';
import type { kwe_CParagraphTabs } from '../interface/paragraphRecords.ts';
import { elementDirections } from '../run/elementDirections.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import { hasColumnsFromRight } from '../sections/textPlace.ts';
import { allItems } from './items/itemWalks.ts';
import type { Paragraph } from './Paragraph.ts';
import * as changes from './paragraphChanges.ts';

/** Indents move on a grid of this width, in millimetres. */
const indentStep = 12.5;
/** The indents of text that stands upright in a cell. */
const verticalIndent = 2;
const deepestLevel = 8;

/** What is so close to a line of the grid stands on it, in millimetres. */
const nearGrid = 0.05;

/** The indent one step further in or out: on the next line of the grid, and never left of the margin. */
export function steppedIndent(indent: number, isIncrease: boolean): number {
  if (indent < 0) return 0;
  return isIncrease
    ? (Math.floor((indent + nearGrid) / indentStep) + 1) * indentStep
    : Math.max(0, Math.ceil((indent - nearGrid) / indentStep) - 1) * indentStep;
}

/** Where a usual stop lies just behind an indent, the text begins there: nobody would see a tab between the two. */
function indentAtStop(indent: number, distance: number): number {
  const stop = Math.ceil(indent / distance) * distance;
  return stop - indent < nearGrid ? stop : indent;
}

const isLetter = (codePoint: number): boolean => (getType(codePoint) & FLAG.LETTER) !== 0;

const isSameStop = (first: CParaTab, second: CParaTab): boolean =>
  first.Value === second.Value &&
  (first.Leader ?? c_oKweTabLeader.None) === (second.Leader ?? c_oKweTabLeader.None) &&
  Math.abs(first.Pos! - second.Pos!) < sameLength;

const borderChanges = {
  Between: changes.CChangesParagraphBordersBetween,
  Bottom: changes.CChangesParagraphBordersBottom,
  Left: changes.CChangesParagraphBordersLeft,
  Right: changes.CChangesParagraphBordersRight,
  Top: changes.CChangesParagraphBordersTop,
} as const;
export type BorderSide = keyof typeof borderChanges;
const sides = Object.keys(borderChanges) as BorderSide[];

/** Some of the fields of a record; null stands for an unset one. */
export type Fields<T> = { readonly [Name in keyof T]?: T[Name] | null };
export type Indents = Fields<Pick<CParaInd, 'FirstLine' | 'Left' | 'Right'>> & {
  /** `Left` is where the line begins that stands furthest out; without it, where that does now. */
  IsStart?: boolean | undefined;
};

/** An equation of its own line stands where the paragraph's text does. */
interface DisplayEquation {
  Is_Inline(): boolean;
  Set_Align(alignment: number | undefined): void;
}

/**
 * The paragraph's own formatting. Each setter records its change. While changes are tracked, the first one keeps what the
 * formatting was before.
 */
export const paragraphFormatting = methodsOf<Paragraph>()({
  private_AddPrChange(): void {
    if (!this.bFromDocument || !this.LogicDocument?.IsTrackRevisions() || this.HavePrChange()) return;
    const { Pr } = this;
    const old = { PrChange: Pr.PrChange, ReviewInfo: Pr.ReviewInfo };
    Pr.AddPrChange();
    AddAndExecuteChange(
      new changes.CChangesParagraphPrChange(this, old, { PrChange: Pr.PrChange, ReviewInfo: Pr.ReviewInfo }),
    );
  },

  HavePrChange(): boolean {
    return this.Pr.HavePrChange();
  },

  changePr<Value>(Change: PropertyChangeClass<Paragraph, Value>, old: Maybe<Value>, value: Maybe<Value>): void {
    this.private_AddPrChange();
    AddAndExecuteChange(new Change(this, old, value ?? undefined));
    this.private_UpdateTrackRevisionOnChangeParaPr(true);
  },

  /** The same, when there is something to change. */
  setPrField<Value>(Change: PropertyChangeClass<Paragraph, Value>, old: Maybe<Value>, value: Maybe<Value>): void {
    if ((value ?? undefined) !== old) this.changePr(Change, old, value);
  },

  /** Sets the indents that are given; with `isDeleting` those that are not become unset. */
  Set_Ind(indents: Indents, isDeleting = false): void {
    const { Ind } = this.Pr;
    const { Ind: shown } = this.Get_CompiledPr2(false).ParaPr;
    const parts = [
      ['FirstLine', changes.CChangesParagraphIndFirst],
      ['Left', changes.CChangesParagraphIndLeft],
      ['Right', changes.CChangesParagraphIndRight],
    ] as const;
    for (const [side, Change] of parts) {
      const value = indents[side] ?? undefined;
      if ((value === undefined && !isDeleting) || value === Ind[side]) continue;
      this.private_AddPrChange();
      AddAndExecuteChange(new Change(this, Ind[side], value));
    }
    const list = isDeleting ? this.getNumberingLevel(this.GetNumPr())?.GetParaPr().Ind : undefined;
    const uncounted = withoutLetters(this.Pr.Ind, [indents, list], shown, isDeleting);
    if (uncounted) {
      const pr = this.Pr.Copy(true);
      pr.Ind = uncounted;
      this.SetDirectParaPr(pr);
    }
    this.private_UpdateTrackRevisionOnChangeParaPr(true);
  },

  Set_Spacing(spacing: Fields<ParaSpacing>, isDeleting = false): void {
    const old = this.Pr.Spacing;
    const next = isDeleting ? new ParaSpacing() : old.Copy();
    const given = Object.entries(spacing).filter(([, value]) => value !== undefined && value !== null);
    next.Merge(Object.assign(new ParaSpacing(), Object.fromEntries(given)));
    endOtherSpaces(next, spacing, old, this.Get_CompiledPr2(false).ParaPr.Spacing);
    if (!next.Is_Equal(old)) this.changePr(changes.CChangesParagraphSpacing, old.Copy(), next);
  },

  Set_Align(alignment?: number | null): void {
    const next = alignment ?? undefined;
    if (next === this.Pr.Jc) return;
    this.changePr(changes.CChangesParagraphAlign, this.Pr.Jc, next);
    for (const item of allItems(this.Content)) {
      if (!('Is_Inline' in item && 'Set_Align' in item)) continue;
      const equation = item as unknown as DisplayEquation;
      if (!equation.Is_Inline()) equation.Set_Align(next);
    }
  },

  /** Takes all stops that the paragraph is to show, and keeps those that its styles do not give, or give otherwise. */
  Set_Tabs(tabs?: CParaTabs | null): void {
    const old = this.Pr.Tabs;
    if (tabs === old) return;
    let next: CParaTabs | undefined;
    if (tabs) {
      const inherited = this.Get_CompiledPr2(false).ParaPr.StyleTabs ?? new CParaTabs();
      next = new CParaTabs();
      for (const tab of tabs.Tabs) if (!inherited.Tabs.some((one) => isSameStop(one, tab))) next.Add(tab.Copy());
      for (const { Value, Pos } of inherited.Tabs)
        if (Value !== tab_Clear && tabs.Get_Value(Pos!) === -1) next.Add(new CParaTab(tab_Clear, Pos));
    }
    this.changePr(changes.CChangesParagraphTabs, old, next);
  },

  /** Takes the stops that the dialog of paragraphs has changed. */
  ChangeTabs({ Tabs, IsAdded }: kwe_CParagraphTabs): void {
    const changed = new CParaTabs();
    changed.Set_FromObject(Tabs);
    if (IsAdded) this.AddTabs(changed);
    else this.Set_Tabs(changed);
  },
  /** Takes further stops; one that clears takes the one at its place away. */
  AddTabs(added: CParaTabs): void {
    const tabs = this.Get_CompiledPr2(false).ParaPr.Tabs?.Copy() ?? new CParaTabs();
    tabs.Merge(added);
    this.Set_Tabs(tabs);
  },

  Set_Border(border: CDocumentBorder | null | undefined, side: BorderSide): void {
    this.changePr(borderChanges[side], this.Pr.Brd[side], border);
  },

  Set_Borders(borders?: Partial<Record<BorderSide, CDocumentBorder | null | undefined>> | null): void {
    for (const side of sides) this.Set_Border(borders?.[side]?.Copy(), side);
  },

  Set_Shd(shd?: PlainShd | CDocumentShd | null, isDeleting = false): void {
    const old = this.Pr.Shd;
    if (!shd) {
      if (old && isDeleting) this.changePr<CDocumentShd>(changes.CChangesParagraphShd, old, undefined);
      return;
    }
    // A shading is there as a whole: the old one's colour of the theme would go before a new plain one.
    const next = new CDocumentShd();
    next.Set_FromObject(shd);
    this.changePr<CDocumentShd>(changes.CChangesParagraphShd, old, next);
  },

  Set_ContextualSpacing(isOn?: boolean | null): void {
    this.setPrField(changes.CChangesParagraphContextualSpacing, this.Pr.ContextualSpacing, isOn);
  },
  Set_KeepLines(isOn?: boolean | null): void {
    this.setPrField(changes.CChangesParagraphKeepLines, this.Pr.KeepLines, isOn);
  },
  Set_KeepNext(isOn?: boolean | null): void {
    this.setPrField(changes.CChangesParagraphKeepNext, this.Pr.KeepNext, isOn);
  },
  Set_PageBreakBefore(isOn?: boolean | null): void {
    this.setPrField(changes.CChangesParagraphPageBreakBefore, this.Pr.PageBreakBefore, isOn);
  },
  Set_WidowControl(isOn?: boolean | null): void {
    this.setPrField(changes.CChangesParagraphWidowControl, this.Pr.WidowControl, isOn);
  },
  Set_DefaultTabSize(size?: number | null): void {
    this.setPrField(changes.CChangesParagraphDefaultTabSize, this.Pr.DefaultTab, size);
  },
  SetOutlineLvl(level?: number | null): void {
    this.setPrField(changes.CChangesParagraphOutlineLvl, this.Pr.OutlineLvl, level);
    this.UpdateDocumentOutline();
  },
  SetSuppressLineNumbers(isOn?: boolean | null): void {
    this.changePr(changes.CChangesParagraphSuppressLineNumbers, this.Pr.SuppressLineNumbers, isOn);
  },

  SetParagraphBidi(isRtl: boolean): void {
    this.hasLostTextFromRight = false;
    if (this.Pr.Bidi === isRtl) return;
    const { Jc, Bidi = false } = this.Get_CompiledPr2(false).ParaPr;
    this.changePr(changes.CChangesParagraphBidi, this.Pr.Bidi, isRtl);
    if (Bidi === isRtl || this.isAlignmentMirrored(true)) return;
    const mirrored = mirroredAlignment(Jc);
    if (mirrored !== Jc) this.Set_Align(mirrored);
  },

  /** As many letters from the start as are wanted, where there are so many. Those that tracked changes have removed are none. */
  firstLetters(count: number): number[] {
    const letters: number[] = [];
    const isLast = (element: CRunElementBase): boolean =>
      element.IsText() && isLetter(element.GetCodePoint()) && letters.push(element.GetCodePoint()) === count;
    this.CheckRunContent((run) => run.GetReviewType() !== reviewtype_Remove && run.Content.some(isLast));
    return letters;
  },
  /** The first letter that is written in a paragraph lets it run as its script does. */
  runAsWritten(codePoint: number): void {
    const isRtl = isLetterFromRight(codePoint);
    if (!isLetter(codePoint) || isRtl === this.isRtlDirection()) return;
    if ((isRtl || this.isRtlForText()) && this.firstLetters(2).length === 1) this.SetParagraphBidi(isRtl);
  },
  hasTextFromRight(): boolean {
    return this.isRtlDirection() && this.firstLetters(1).some(isLetterFromRight);
  },
  /**
   * It runs from right to left only for a text that it has no more, or because it was begun behind a paragraph that does:
   * its list, its style and its pages don't.
   */
  isRtlForText(isReplaced = false): boolean {
    const previous = this.Get_DocumentPrev();
    const sectPr = this.Get_SectPr();
    const isBehindOther = previous?.IsParagraph() === true && (previous as Paragraph).isRtlDirection();
    const isTextGone = this.hasLostTextFromRight || (isReplaced && this.hasTextFromRight());
    if (!this.Pr.Bidi || !(isTextGone || isBehindOther)) return false;
    if (this.HaveNumbering() || (sectPr && hasColumnsFromRight(sectPr))) return false;
    const styles = this.Get_Styles();
    const style = this.Pr.PStyle ?? styles?.GetDefaultParagraph();
    return !styles?.Get_Pr(style, styletype_Paragraph, null).ParaPr.Bidi;
  },
  /** Lets a text that has come as a whole run from right to left if it begins so, and if `isFree`, from left to right as well. */
  runAsItsText(isFree = false): void {
    const [isRtl] = this.firstLetters(1).map(isLetterFromRight);
    if ((isRtl || (isRtl === false && isFree)) && isRtl !== this.isRtlDirection()) this.SetParagraphBidi(isRtl);
  },

  /** Says of all new text whether it runs from right to left: signs, blanks and numbers, too. */
  markDirections(): void {
    const runs: ParaRun[] = [];
    this.CheckRunContent((run) => {
      const isField = run.Content.some(({ Type }) => Type === para_FieldChar || Type === para_InstrText);
      if (!isField && !run.IsParaEndRun() && !run.IsMathRun()) runs.push(run);
      return false;
    });
    const elements = runs.flatMap(({ Content }) => Content);
    const isRtl = this.isRtlDirection();
    const isMarked = runs.some(({ Pr }) => Pr.RTL);
    if (!isRtl && !isMarked && !elements.some((element) => element.getBidiType() & FLAG.RTL)) return;
    const directions = elementDirections(elements, isRtl);
    const mark = (run: ParaRun, isTurned: boolean): void => {
      if ((run.Pr.RTL === true) !== isTurned) run.ApplyComplexScript(isTurned, isTurned);
    };
    let end = elements.length;
    for (const run of runs.toReversed()) {
      const start = end - run.Content.length;
      for (let at = end - 1; at > start; at--)
        if (directions[at] !== directions[at - 1]) mark(run.Split2(at - start, run.Parent), directions[at]!);
      if (end > start) mark(run, directions[start]!);
      end = start;
    }
  },

  Set_FramePr(frame?: Fields<CFramePr> | CFramePr | null, isDeleting = false): void {
    const old = this.Pr.FramePr;
    if (isDeleting) {
      if (old) this.changePr(changes.CChangesParagraphFramePr, old, undefined);
      return;
    }
    const next = old?.Copy() ?? new CFramePr();
    for (const [name, value] of Object.entries(frame ?? {}))
      if (name in next && value !== undefined && value !== null) Object.assign(next, { [name]: value });
    if (!old?.Is_Equal(next)) this.changePr(changes.CChangesParagraphFramePr, old, next);
  },

  Set_Bullet(bullet?: DrawingBullet | null): void {
    if (bullet || this.Pr.Bullet) this.changePr(changes.CChangesParagraphBullet, this.Pr.Bullet, bullet);
  },

  Set_PresentationLevel(level: number): void {
    if (this.Pr.Lvl === level || this.bFromDocument) return;
    this.changePr(changes.CChangesParagraphPresentationPrLevel, this.Pr.Lvl, level);
  },

  GetDirectParaPr(isCopy = true): CParaPr {
    return isCopy ? this.Pr.Copy() : this.Pr;
  },

  SetPrChange(previous?: CParaPr | null, info?: ReviewInfo | null): void {
    const { PrChange, ReviewInfo: oldInfo } = this.Pr;
    AddAndExecuteChange(
      new changes.CChangesParagraphPrChange(
        this,
        { PrChange, ReviewInfo: oldInfo?.Copy() },
        { PrChange: previous ?? undefined, ReviewInfo: info?.Copy() },
      ),
    );
  },

  RemovePrChange(): void {
    if (this.HavePrChange()) this.SetPrChange(undefined, undefined);
  },

  // Steps

  /** Text that stands upright in a cell keeps away from the cell's edges. */
  Set_ParaPropsForVerticalTextInCell(isVertical: boolean): void {
    const { Left, Right, FirstLine } = this.Pr.Ind;
    if (isVertical) {
      const widened = (indent?: number): number => (indent === undefined || indent < 0.001 ? verticalIndent : indent);
      this.Set_Ind({ Left: widened(Left), Right: widened(Right) });
      return;
    }
    const own = (indent?: number): number | undefined =>
      indent !== undefined && Math.abs(indent - verticalIndent) < 0.01 ? undefined : indent;
    this.Set_Ind({ FirstLine, Left: own(Left), Right: own(Right) }, true);
  },

  IncDec_FontSize(isIncrease: boolean): boolean {
    this.Apply_TextPr(null, isIncrease);
    return true;
  },

  IncreaseDecreaseFontSize(isIncrease: boolean): void {
    this.IncDec_FontSize(isIncrease);
  },

  IncreaseDecreaseIndent(isIncrease: boolean): void {
    if (this.GetNumPr()) this.Shift_NumberingLvl(!isIncrease);
    else {
      const left = this.Get_CompiledPr2(false).ParaPr.Ind.Left ?? 0;
      const next = steppedIndent(left, isIncrease);
      const distance = this.LogicDocument?.GetDefaultTab?.();
      this.Set_Ind({ Left: distance && this.bFromDocument ? indentAtStop(next, distance) : next });
      if (left < 0) return;
    }
    const level = this.PresentationPr.Level + (isIncrease ? 1 : -1);
    this.Set_PresentationLevel(Math.max(0, Math.min(level, deepestLevel)));
  },

  /** Whether two neighbours stand in one box. */
  private_CompareBorderSettings(first: CParaPr, second: CParaPr): boolean {
    const edges = ({ Ind, Bidi }: CParaPr): [number, number] => {
      const start = Math.min(Ind.Left ?? 0, (Ind.Left ?? 0) + (Ind.FirstLine ?? 0));
      return Bidi ? [Ind.Right ?? 0, start] : [start, Ind.Right ?? 0];
    };
    const [left, right] = edges(first);
    const [otherLeft, otherRight] = edges(second);
    const isSameBorder = (side: BorderSide): boolean => {
      const [own, other] = [first.Brd[side], second.Brd[side]];
      return own === other || own?.Compare(other) === true;
    };
    return (
      Math.abs(left - otherLeft) < sameLength &&
      Math.abs(right - otherRight) < sameLength &&
      sides.every((side) => side === 'Between' || isSameBorder(side))
    );
  },

  // As the interface calls them

  /** People choose the side that they see. */
  SetParagraphAlign(alignment?: number | null): void {
    const isMirrored = this.isAlignmentMirrored(this.isRtlDirection());
    this.Set_Align(isMirrored ? mirroredAlignment(alignment) : alignment);
  },
  SetParagraphIndent(indents: Indents): void {
    if (!indents.IsStart) {
      this.Set_Ind(indents);
      return;
    }
    const own = this.Get_CompiledPr2(false).ParaPr.Ind;
    const hangingOut = (firstLine?: number | null): number => Math.min(firstLine ?? 0, 0);
    const start = indents.Left ?? (own.Left ?? 0) + hangingOut(own.FirstLine);
    const out = hangingOut(indents.FirstLine ?? own.FirstLine);
    // Files hold whole twips: the start is where it was put only when each of both is brought there.
    const Left = this.bFromDocument ? CorrectMMToTwips(start) - CorrectMMToTwips(out) : start - out;
    this.Set_Ind({ ...indents, Left });
  },
  SetParagraphSpacing(spacing: Fields<ParaSpacing>): void {
    this.Set_Spacing(spacing);
  },
  SetParagraphTabs(tabs?: CParaTabs | null): void {
    this.Set_Tabs(tabs);
  },
  SetParagraphShd(shd?: PlainShd | CDocumentShd | null): void {
    this.Set_Shd(shd);
  },
  SetParagraphContextualSpacing(isOn?: boolean | null): void {
    this.Set_ContextualSpacing(isOn);
  },
  SetParagraphPageBreakBefore(isOn?: boolean | null): void {
    this.Set_PageBreakBefore(isOn);
  },
  SetParagraphKeepLines(isOn?: boolean | null): void {
    this.Set_KeepLines(isOn);
  },
  SetParagraphKeepNext(isOn?: boolean | null): void {
    this.Set_KeepNext(isOn);
  },
  SetParagraphWidowControl(isOn?: boolean | null): void {
    this.Set_WidowControl(isOn);
  },
  SetParagraphDefaultTabSize(size?: number | null): void {
    this.Set_DefaultTabSize(size);
  },
  SetParagraphPr(paraPr?: CParaPr | null): void {
    this.SetDirectParaPr(paraPr);
  },
  SetParagraphBorders(borders?: Partial<Record<BorderSide, CDocumentBorder | null | undefined>> | null): void {
    for (const side of sides) {
      const border = borders?.[side];
      if (border !== undefined) this.Set_Border(border?.Copy(), side);
    }
  },
});
