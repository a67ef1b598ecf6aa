import { MATH_FRACTION } from '../../../../common/base/codes/equations.ts';
import { cursorOf, PositionIsCMathContent } from '../autocorrect/positions.ts';
import { MathLiterals } from '../literals/MathLiterals.ts';
import { isMathRun, type MathArgument, type MathRun } from '../model.ts';
import { MathText } from '../text/MathText.ts';
import { MathTextAndStyles } from '../text/MathTextAndStyles.ts';

export interface CutOptions {
  readonly oDelMark: PositionIsCMathContent;
  readonly oEndDelMark?: PositionIsCMathContent;
  /** The text stays in the argument. */
  readonly isCopy?: boolean;
  /** The space that was typed last only triggered the conversion. */
  readonly isDelLastSpace?: boolean;
  readonly isDelStartSpace?: boolean;
  /** What stands first is one operand, whatever its text. */
  readonly isWrapFirstContent?: boolean;
}

/** Where a cut from that position ends: at the cursor. */
export const GetEndCurPos = (content: MathArgument, _start: PositionIsCMathContent): PositionIsCMathContent =>
  cursorOf(content);

function textOfRun(run: MathRun, from: number, to: number): string {
  let text = '';
  for (let i = from; i < to; i++) text += String.fromCodePoint(run.Content[i]!.value ?? 0);
  return text;
}

/** Takes the text between two positions out of an argument, with its formatting. Elements in it give theirs. */
export function CutContentFromEnd(content: MathArgument, options: CutOptions): MathTextAndStyles {
  const { oDelMark: start, oEndDelMark: end = GetEndCurPos(content, start), isCopy = false } = options;
  const [firstItem, firstCharacter] = start.position;
  const [lastItem, lastCharacter] = end.position;
  const text = new MathTextAndStyles();
  const removals: (() => void)[] = [];
  for (let i = firstItem; i <= lastItem; i++) {
    const item = content.Content[i];
    if (!item) continue;
    if (!isMathRun(item)) {
      // "1/2 /3": the fraction before a sign is what that divides.
      const isDivided =
        item.kind === MATH_FRACTION &&
        PositionIsCMathContent.at(content, i + 1, 0).GetType() === MathLiterals.divide.id;
      if (isDivided || (i === firstItem && options.isWrapFirstContent)) text.AddOperand(item);
      else text.Add(item, false);
      removals.push(() => content.Remove_FromContent(i, 1));
      continue;
    }
    const from = i === firstItem ? Math.min(firstCharacter, item.Content.length) : 0;
    const to = i === lastItem ? Math.min(lastCharacter, item.Content.length) : item.Content.length;
    if (from >= to) continue;
    text.AddPart(textOfRun(item, from, to), item);
    removals.push(() => item.RemoveFromContent(from, to - from, true));
  }
  if (!isCopy) {
    for (const remove of removals.reverse()) remove();
    moveCursorTo(content, start);
  }
  if (options.isDelLastSpace) text.DelLastSpace();
  const [first] = text.arr;
  if (options.isDelStartSpace && first instanceof MathText) first.text = first.text.replace(/^ /u, '');
  return text;
}

/** Puts the cursor where the cut text began. */
function moveCursorTo(content: MathArgument, { position: [item, character] }: PositionIsCMathContent): void {
  const run = content.Content[item];
  if (isMathRun(run)) {
    content.CurPos = item;
    run.State.ContentPos = Math.min(character, run.Content.length);
    return;
  }
  content.CurPos = Math.max(0, Math.min(item - 1, content.Content.length - 1));
  const before = content.Content[content.CurPos];
  if (isMathRun(before)) before.MoveCursorToEndPos();
}

/** Adds formatted pieces as plain text at the cursor, which goes behind them. */
export function AddDataFromFlatMathTextAndStyles(content: MathArgument, pieces: readonly MathText[]): void {
  const behind = content.SplitContentByPos(content.CurPos, true);
  for (const piece of pieces) content.Add_Text(piece.text, content.Paragraph, undefined, piece.additionalMathData);
  content.MoveCursorToEndPos();
  content.ConcatToContent(content.Content.length, behind);
}

/** The first position of an argument. */
export const GetFirstPosition = (content: MathArgument): PositionIsCMathContent =>
  PositionIsCMathContent.at(content, 0, 0);
