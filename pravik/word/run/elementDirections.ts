import type { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import { getType } from '../../common/text/KweBidi.ts';
import { runDirections } from '../../common/text/runDirections.ts';

/** Whether each element of a paragraph, and each character that follows them, belongs to text from right to left. */
export const elementDirections = (
  elements: readonly CRunElementBase[],
  isRtl: boolean,
  next: readonly number[] = [],
): boolean[] =>
  runDirections(
    [...elements.map((element) => element.getBidiType()), ...next.map(getType)],
    [...elements.map((element) => (element.IsText() ? element.GetCodePoint() : 0)), ...next],
    isRtl,
  );
