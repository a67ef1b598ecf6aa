import { cursorOf } from '../autocorrect/positions.ts';
import { isMathRun, type MathArgument } from '../model.ts';
import { CMathContentIterator } from '../text/contentText.ts';
import { ProceedTokens } from './ProceedTokens.ts';
import { isBehindNumber } from './typingDriver.ts';

/** Moves the cursor past the next character. */
function stepOver(content: MathArgument): void {
  for (let item = content.CurPos; item < content.Content.length; item++) {
    const run = content.Content[item];
    const at = item === content.CurPos && isMathRun(run) ? run.State.ContentPos : 0;
    if (!isMathRun(run) || at >= run.Content.length) continue;
    content.CurPos = item;
    run.State.ContentPos = at + 1;
    return;
  }
}

/** What a comma behind a number completes waits for the next character: that may be one more digit. */
function buildBeforeComma(content: MathArgument): boolean {
  const comma = cursorOf(content).moved(-2);
  const run = content.Content[content.CurPos];
  if (!isMathRun(run) || comma.GetText() !== ',' || !isBehindNumber(comma)) return false;
  run.State.ContentPos--;
  const isBuilt = new ProceedTokens(content).convertTyped(false, true);
  stepOver(content);
  return isBuilt;
}

/** Replaces words and builds elements after a character was typed into an argument. Letters and digits build nothing. */
export function StartAutoCorrectionMath(content: MathArgument): boolean {
  const iterator = new CMathContentIterator(content);
  const typed = iterator.Next(true);
  if (typed === false) return false;
  // The names of signs have no digits: "\times3".
  if (/^\d$/u.test(typed))
    return /^[A-Za-z]$/u.test(iterator.Next(true) || '') && new ProceedTokens(content).CorrectWord();
  const isBuilt = buildBeforeComma(content);
  return (!/^[\p{L}\p{N}]$/u.test(typed) && new ProceedTokens(content).Proceed()) || isBuilt;
}
