import {
  para_EndnoteRef,
  para_EndnoteReference,
  para_FootnoteRef,
  para_FootnoteReference,
  para_Math,
  para_Run,
} from '../../common/base/codes/paraItems.ts';
import {
  fonthint_EastAsia,
  highlight_None,
  reviewtype_Add,
  reviewtype_Common,
  vertalign_Baseline,
} from '../../common/base/codes/textFormatting.ts';
import { editor } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { isIconFont, isPrivateCode, isSymbolFont } from '../../common/fonts/selection/replacements.ts';
import type { CRFonts } from '../../common/formatting/text/CRFonts.ts';
import type { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { IsComplexScript } from '../../common/text/IsComplexScript.ts';
import { FLAG, getType, isClosingBracket } from '../../common/text/KweBidi.ts';
import { elementDirections } from './elementDirections.ts';
import { isTextHidden } from './hiddenText.ts';
import type { ParaRun } from './ParaRun.ts';

const footnoteMarks: readonly number[] = [para_FootnoteRef, para_FootnoteReference];
const endnoteMarks: readonly number[] = [para_EndnoteRef, para_EndnoteReference];

/** Characters that every script uses, and marks that take the script of their letter. */
const sharedByScripts = /^[\p{Script=Common}\p{Script=Inherited}]$/u;
const isShared = (element: CRunElementBase): boolean =>
  sharedByScripts.test(String.fromCodePoint(element.GetCodePoint()));

const sentenceEnds = '.!?:…';
const letterOrNumber = FLAG.LETTER | FLAG.NUMBER;

const isSign = (element?: CRunElementBase | null): boolean =>
  element?.IsText() === true && isPrivateCode(element.GetCodePoint());

type Maybe = ParaRun | null;

/**
 * Before something is typed, these decide whether it needs a run of its own, because it must not take the formatting
 * around it. Each gets the run that an earlier one has made.
 */
export const runTyping = methodsOf<ParaRun>()({
  /** The run for what is typed at the cursor; null when it goes into this one. */
  CheckRunBeforeAdd(element?: CRunElementBase | null): ParaRun | null {
    // All text of a form has one look.
    if (this.IsMathRun() || (this.Parent !== (this.Paragraph as object | null) && this.GetParentForm())) {
      const next = this.private_CheckTrackRevisionsBeforeAdd(null);
      next?.SetThisElementCurrentInParagraph();
      return next;
    }
    if (this.isCursorBehindLink()) {
      const beside = this.Paragraph!.enterRunBehind(this);
      return beside.CheckRunBeforeAdd(element) ?? beside;
    }
    let run: Maybe = this.private_CheckParaEndRunBeforeAdd(null);
    run = this.private_CheckLanguageBeforeAdd(run);
    run = this.private_CheckFootnoteReferencesBeforeAdd(run, element);
    run = this.checkSignsBeforeAdd(run, element);
    run = this.checkFrameBeforeAdd(run);
    run = this.checkHiddenBeforeAdd(run);
    run = this.private_CheckHighlightBeforeAdd(run);
    run = this.private_CheckHighlightColorBeforeAdd(run);
    run = this.private_CheckTextScriptBeforeAdd(run, element);
    run?.MoveCursorToEndPos();
    run = this.private_CheckTrackRevisionsBeforeAdd(run);
    run?.SetThisElementCurrentInParagraph();
    return run;
  },

  /** Places at the cursor what somebody types. In an equation it becomes a sign of it. */
  addTyped(element: CRunElementBase): void {
    if (this.IsMathRun()) this.typeInEquation(element);
    else this.Add_ToContent(this.State.ContentPos, element, true);
  },

  /** The run of the paragraph mark holds nothing else. */
  private_CheckParaEndRunBeforeAdd(run: Maybe): Maybe {
    if (run || !this.IsParaEndRun()) return run;
    const next = this.private_SplitRunInCurPos();
    const text = this.textBeforeEquation();
    if (next && text) next.SetPr(text.Pr.Copy());
    else if (next) this.Paragraph?.dressBehindLink(next);
    return next;
  },

  /** Behind an equation that ends a paragraph, the text before it goes on. */
  textBeforeEquation(): ParaRun | undefined {
    const before = this.Paragraph?.Content.slice(0, this.GetPosInParent()) ?? [];
    const last = before.findLast((item) => !item.IsEmpty());
    return last?.Type === para_Math
      ? (before.findLast((item) => item.IsRun() && !item.IsEmpty()) as ParaRun | undefined)
      : undefined;
  },

  private_CheckLanguageBeforeAdd(run: Maybe): Maybe {
    if (!this.Paragraph?.LogicDocument?.CheckLanguageOnTextAdd) return run;
    const language = editor?.kwe_getKeyboardLanguage?.() ?? -1;
    if (language === -1 || this.Get_CompiledPr(false).Lang.Val === language) return run;
    const target = run ?? (this.Content.length === 0 ? this : this.private_SplitRunInCurPos());
    target?.Set_Lang({ Val: language });
    return target === this ? run : target;
  },

  private_CheckFootnoteReferencesBeforeAdd(run: Maybe, element?: CRunElementBase | null): Maybe {
    const styles = this.Paragraph?.bFromDocument ? this.Paragraph.Get_Styles() : null;
    if (!styles) return run;
    const isFootnote = footnoteMarks.includes(element?.Type ?? -1);
    if (isFootnote || endnoteMarks.includes(element?.Type ?? -1)) {
      const target = run ?? (this.Content.length === 0 ? this : this.private_SplitRunInCurPos());
      target?.SetVertAlign(undefined);
      target?.SetRStyle(isFootnote ? styles.GetDefaultFootnoteReference?.() : styles.GetDefaultEndnoteReference?.());
      return target === this ? run : target;
    }
    if (!this.IsCurPosNearFootEndnoteReference()) return run;
    const next = run ?? this.private_SplitRunInCurPos();
    next?.SetVertAlign(vertalign_Baseline);
    // The style may also say a size or a color.
    next?.SetRStyle(undefined);
    return next;
  },

  /** Letters beside signs of a symbol font have the font of the other text: in that of the signs, "F" would be "Φ". */
  checkSignsBeforeAdd(run: Maybe, element?: CRunElementBase | null): Maybe {
    if (isSign(element) || this.Content.length === 0 || !this.holdsSigns()) return run;
    const next = run ?? this.private_SplitRunInCurPos();
    next?.Set_RFonts(this.fontsAround());
    return next;
  },
  /** Whether it has signs alone. Letters that people write in such a font are meant to be in it. */
  holdsSigns(): boolean {
    return this.Content.length > 0 && this.hasFontOfSigns() && this.Content.every(isSign);
  },
  /** Codes without a meaning are signs of its font, but for those that files mark: rare letters of Chinese names. */
  hasFontOfSigns(): boolean {
    const { Ascii, Hint } = this.Pr.RFonts;
    return isSymbolFont(Ascii?.Name) || (!!Ascii?.Name && Hint !== fonthint_EastAsia);
  },
  /** Signs are others in the font of a text, a telephone a bracket: only another font of signs takes the place of theirs. */
  needsItsFont(chosen?: Partial<CRFonts>): boolean {
    if (!this.hasFontOfSigns() || isIconFont(chosen?.Ascii?.Name)) return false;
    return this.Content.some(isSign) && this.Content.every((element) => isSign(element) || !element.IsText());
  },
  /** The fonts of the text before it, or else behind it. */
  fontsAround(): CRFonts | undefined {
    const runs = (this.Parent?.Content ?? []).filter((item) => item.IsRun()) as ParaRun[];
    const at = runs.indexOf(this);
    const isText = (run: ParaRun): boolean => run.Content.some((element) => element.IsText()) && !run.holdsSigns();
    return (runs.slice(0, at).findLast(isText) ?? runs.slice(at + 1).find(isText))?.Pr.RFonts.Copy();
  },

  checkFrameBeforeAdd(run: Maybe): Maybe {
    if (!this.Pr.Position || !this.holdsFormFrame()) return run;
    const next = run ?? this.private_SplitRunInCurPos();
    next?.Set_Position(undefined);
    return next;
  },

  /** What somebody types is to be seen, also among hidden text. */
  checkHiddenBeforeAdd(run: Maybe): Maybe {
    if (!isTextHidden(this.Get_CompiledPr(false))) return run;
    const next = run ?? this.private_SplitRunInCurPos();
    next?.SetVanish(false);
    return next;
  },

  private_CheckHighlightBeforeAdd(run: Maybe): Maybe {
    const isLit = ({ HighLight }: CTextPr): boolean => HighLight !== undefined && HighLight !== highlight_None;
    if (!this.isAtEdgeOf(isLit)) return run;
    const next = run ?? this.private_SplitRunInCurPos();
    next?.Set_HighLight(highlight_None);
    return next;
  },

  private_CheckHighlightColorBeforeAdd(run: Maybe): Maybe {
    if (!this.isAtEdgeOf(({ HighlightColor }) => Boolean(HighlightColor))) return run;
    const next = run ?? this.private_SplitRunInCurPos();
    next?.SetHighlightColor(undefined);
    return next;
  },

  /** The cursor is where a stretch of marked text begins or ends: what is typed there is not marked. */
  isAtEdgeOf(isMarked: (textPr: CTextPr) => boolean): boolean {
    const index = this.GetPosInParent();
    const { ContentPos } = this.State;
    const isStart = ContentPos === 0;
    const isEnd = ContentPos === this.Content.length;
    if ((!isStart && !isEnd) || index < 0 || !isMarked(this.Get_CompiledPr(false))) return false;
    const items = this.Parent!.Content;
    const isOther = (at: number): boolean => {
      const item = items[at];
      return item?.Type !== para_Run || !isMarked((item as ParaRun).Get_CompiledPr(false));
    };
    const isLastText = (this.Parent as object) === this.Paragraph && index === items.length - 2;
    return (isStart && isOther(index - 1)) || (isEnd && isOther(index + 1)) || isLastText;
  },

  private_CheckTextScriptBeforeAdd(run: Maybe, element?: CRunElementBase | null): Maybe {
    // Texts of drawings tell scripts by their letters alone.
    if (!element?.IsText() || this.Paragraph?.bFromDocument === false) return run;
    if (isShared(element)) return run ?? this.checkSignBeforeAdd(element.GetCodePoint());
    const isComplex = IsComplexScript(element.GetCodePoint());
    const isRtl = (element.getBidiType() & FLAG.RTL) !== 0;
    const { CS, RTL } = (run ?? this).Pr;
    if (isComplex === (CS === true) && isRtl === (RTL === true)) return run;
    const target = run ?? (this.IsOnlyCommonTextScript() ? this : this.splitBeforeSigns(element.GetCodePoint()));
    target?.ApplyComplexScript(isComplex, isRtl);
    return target === this ? null : target;
  },

  /** Whether each character before the cursor, and others that follow them, belongs to text from right to left. */
  directionsAtCursor(...next: readonly number[]): boolean[] {
    const elements: CRunElementBase[] = [];
    this.Paragraph?.CheckRunContent((run) => {
      const end = run === this ? this.State.ContentPos : run.Content.length;
      for (let index = 0; index < end; index++) elements.push(run.Content[index]!);
      return run === this;
    });
    return elementDirections(elements, this.Paragraph?.isRtlDirection() === true, next);
  },

  /**
   * Where the text comes back to the direction of its paragraph, signs and blanks before the cursor do so already: the new
   * run begins with them.
   */
  splitBeforeSigns(codePoint: number): Maybe {
    const { State, Parent } = this;
    const isRtl = this.Paragraph?.isRtlDirection() === true;
    if (((getType(codePoint) & FLAG.RTL) !== 0) !== isRtl || isRtl === (this.Pr.RTL === true))
      return this.private_SplitRunInCurPos();
    const directions = this.directionsAtCursor(codePoint);
    const isSign = (element: CRunElementBase | undefined): boolean =>
      element !== undefined && (element.IsSpace() || element.IsText()) && !(element.getBidiType() & letterOrNumber);
    let count = 0;
    while (isSign(this.Content[State.ContentPos - 1 - count]) && directions.at(-2 - count) === isRtl) count++;
    if (count === 0) return this.private_SplitRunInCurPos();
    if (State.ContentPos < this.Content.length) this.Split2(State.ContentPos, Parent);
    const start = State.ContentPos - count;
    const signs = start > 0 ? this.Split2(start, Parent) : this;
    signs.MoveCursorToEndPos();
    return signs;
  },

  /**
   * A bracket that closes what the text around has opened belongs to that text, and not to the words in it. So does a sign
   * that ends a paragraph, unless a number shows that it doesn't.
   */
  checkSignBeforeAdd(codePoint: number): Maybe {
    const isRtl = this.Paragraph?.isRtlDirection() === true;
    if (isRtl === (this.Pr.RTL === true)) {
      const isNumber = (getType(codePoint) & FLAG.NUMBER) !== 0 && this.IsOnlyCommonTextScript();
      if (isNumber && this.directionsAtCursor(codePoint).at(-1) !== isRtl) this.ApplyComplexScript(!isRtl, !isRtl);
      return null;
    }
    const isEnd = sentenceEnds.includes(String.fromCodePoint(codePoint)) && this.Paragraph?.IsCursorAtEnd() === true;
    if (!isEnd && !isClosingBracket(codePoint)) return null;
    // Even if more such words follow a bracket.
    const next = isEnd ? [] : [(isRtl ? 'a' : 'א').codePointAt(0)!];
    if (this.directionsAtCursor(codePoint, ...next).at(-1 - next.length) !== isRtl) return null;
    const run = this.private_SplitRunInCurPos();
    run?.ApplyComplexScript(isRtl, isRtl);
    return run;
  },

  /** Text that any script can go on with. */
  IsOnlyCommonTextScript(): boolean {
    const letters = this.Content.filter((element) => element.IsText());
    return letters.length > 0 && letters.every(isShared);
  },

  /** What is typed while changes are tracked is an addition of this user; otherwise it is ordinary text. */
  private_CheckTrackRevisionsBeforeAdd(run: Maybe): Maybe {
    const target = run ?? this;
    const isTracked = this.isTracked();
    const type = target.GetReviewType();
    const isRight = isTracked
      ? type === reviewtype_Add && target.ReviewInfo?.IsCurrentUser() === true
      : type === reviewtype_Common;
    if (isRight) return run;
    const next = target.Content.length === 0 ? target : target.private_SplitRunInCurPos();
    next?.SetReviewType(isTracked ? reviewtype_Add : reviewtype_Common);
    // Letters that come only now never looked otherwise.
    if (isTracked) next?.RemovePrChange();
    if (next !== target) next?.MoveCursorToStartPos();
    return next === this ? run : next;
  },
});
