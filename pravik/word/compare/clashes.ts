import type { TextStep } from './compareTexts.ts';
import { type Witness, witnessesOf } from './markText.ts';
import { isText } from './textSymbols.ts';

/** What each of two documents has in the same place instead of what was there. */
export type Clash = readonly [own: string, other: string];

const saidBy = (witnesses: readonly Witness[]): string =>
  witnesses
    .map(({ symbol }) => (isText(symbol) ? symbol.key : ' '))
    .join('')
    .trim();

/** Where both documents have replaced the same words, and not by the same ones: both stay, and somebody has to choose. */
export function clashesIn(steps: readonly TextStep[]): Clash[] {
  const clashes: Clash[] = [];
  let changed: Witness[] = [];
  const close = (): void => {
    const left = changed.filter(({ isLeft }) => isLeft);
    const [own, other] = [left.filter(({ isInOwn }) => isInOwn), left.filter(({ isInOther }) => isInOther)].map(saidBy);
    const isReplaced = changed.some(
      ({ step, isInOwn, isInOther }) => step.kind === 'leave' || (step.kind !== 'insert' && !isInOwn && !isInOther),
    );
    const areWords = [own!, other!].every((text) => /[\p{L}\p{N}]/u.test(text));
    if (isReplaced && areWords && own !== other) clashes.push([own!, other!]);
    changed = [];
  };
  for (const witness of steps.flatMap(witnessesOf))
    if (witness.isInOwn && witness.isInOther) close();
    else changed.push(witness);
  close();
  return clashes;
}
