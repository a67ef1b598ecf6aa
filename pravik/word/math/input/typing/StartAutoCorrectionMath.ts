import type { MathArgument } from '../model.ts';
import { CMathContentIterator } from '../text/contentText.ts';
import { ProceedTokens } from './ProceedTokens.ts';

/** Replaces words and builds elements after a character was typed into an argument. Letters and digits complete nothing. */
export function StartAutoCorrectionMath(content: MathArgument): boolean {
  const typed = new CMathContentIterator(content).Next(true);
  return typed !== false && !/^[\p{L}\p{N}]$/u.test(typed) && new ProceedTokens(content).Proceed();
}
