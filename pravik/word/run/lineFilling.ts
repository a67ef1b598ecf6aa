import { para_Kept } from '../../common/base/codes/paraItems.ts';
import type { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import { g_oDefaultCultureInfo } from '../../common/numbers/culture.ts';
import { g_aCultureInfos } from '../../common/numbers/cultureTable.ts';
import { type BreakRules, canBreakBetween, canBreakUnder, needsDictionary } from '../../common/text/lineBreaks.ts';
import { CParagraphRunElements } from '../paragraph/CParagraphRunElements.ts';
import type { CParagraphRecalculateStateWrap } from '../paragraph/layout/CParagraphRecalculateStateWrap.ts';

/** What fits but for the last digits of its sums fits. */
export const tolerance = 0.001;

/** Whether a line may end between two elements. A dictionary knows where words end that no space parts. */
export function canPart(before: CRunElementBase, element: CRunElementBase, rules: BreakRules | null): boolean {
  const first = before.GetCodePoint();
  const second = element.GetCodePoint();
  if (canBreakBetween(first, second)) return true;
  if (rules && !element.IsLigatureContinue() && canBreakUnder(rules, first, second)) return true;
  return needsDictionary(first) && needsDictionary(second) && before.IsSpaceAfter();
}

/** Lines may end beside letters, also beside those with their reading above them. */
export const isLetter = (element: CRunElementBase): boolean => element.IsText() || element.Type === para_Kept;

/** The word in hand has its place now, and so have the spaces before it. */
export function commitWord(state: CParagraphRecalculateStateWrap): void {
  if (!state.Word) return;
  state.X += state.SpaceLen + state.WordLen;
  state.SpaceLen = 0;
  state.WordLen = 0;
  state.SpacesCount = 0;
  state.Word = false;
  state.FirstItemOnLine = false;
  state.EmptyLine = false;
}

/** A word begins. A line never begins with the spaces before its first word, and may end before any other. */
export function noteWordStart(state: CParagraphRecalculateStateWrap, position: number): void {
  if (!state.FirstItemOnLine || state.SpaceLen > 0 || state.LineBreakFirst) state.Set_LineBreakPos(position);
}

/**
 * Adds a part of an equation to the word in hand; false when it has no room and the line ends before the word. What is too
 * wide for any line stands out of it.
 */
export function addWordPart(state: CParagraphRecalculateStateWrap, width: number): boolean {
  state.Word = true;
  state.TextOnLine = true;
  state.WordLen += width;
  const isFitting = state.X + state.SpaceLen + state.WordLen <= state.XEnd + tolerance;
  if (isFitting || (state.FirstItemOnLine && state.RangesCount === 0)) return true;
  state.NewRange = true;
  state.MoveToLBP = true;
  return false;
}

function hasRoomBelow({ Paragraph: paragraph, Line, Ranges, YLimit }: CParagraphRecalculateStateWrap): boolean {
  const height = paragraph.usualLineHeight(Line, paragraph.Get_CompiledPr2(false).ParaPr);
  return Ranges.some(({ Y1 }) => Y1 + height <= YLimit);
}

/** Page breaks and the ends of empty paragraphs need some of the line, too: behind an object they could not be seen. */
export function leavesCovered(state: CParagraphRecalculateStateWrap, isBreakingPage: boolean): boolean {
  if (!state.EmptyLine || state.RangesCount === 0 || state.XEnd - state.X >= tolerance) return false;
  // Where no line fits below the object, a page break would go to the next page, and leave that empty.
  if (isBreakingPage && !hasRoomBelow(state)) return false;
  state.NewRange = true;
  state.MoveToLBP = true;
  return true;
}

type TextBehindTab = Pick<CParagraphRecalculateStateWrap, 'LastTab' | 'X' | 'SpaceLen' | 'WordLen'>;

/**
 * At a decimal stop a number stands with its separator or, where it has none, with its end: what is around it, such as
 * brackets and units, hangs out.
 */
export function noteDecimalPoint(state: TextBehindTab, element: CRunElementBase, lang?: number): void {
  const { LastTab: tab } = state;
  if (tab.Point >= 0) return;
  const { NumberDecimalSeparator, NumberGroupSeparator } = g_aCultureInfos[lang ?? 0] ?? g_oDefaultCultureInfo;
  const place = state.X + state.SpaceLen + state.WordLen;
  const letter = String.fromCodePoint(element.GetCodePoint());
  if (element.IsNumber()) tab.NumberEnd = place + element.GetWidth();
  else if (letter === NumberDecimalSeparator) tab.Point = place;
  else if (tab.NumberEnd >= 0 && letter !== NumberGroupSeparator) tab.Point = tab.NumberEnd;
}

/** Only the paragraph mark stands behind an offset of the run in hand. */
export function isAtEnd(state: CParagraphRecalculateStateWrap, offset: number): boolean {
  const behind = new CParagraphRunElements(state.getCurPos(offset), 1, null);
  state.Paragraph.GetNextRunElements(behind);
  return behind.GetElements()[0]?.IsParaEnd() ?? true;
}
