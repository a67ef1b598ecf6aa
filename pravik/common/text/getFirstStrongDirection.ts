import { DIRECTION_FLAG, FLAG, getType } from './KweBidi.ts';

/** The direction that a text's first letter with one has: a `DIRECTION_FLAG`, `None` for a text without such letters. */
export function getFirstStrongDirection(text: string): number {
  for (const character of text) {
    const type = getType(character.codePointAt(0)!);
    if (type & FLAG.STRONG) return type & FLAG.RTL ? DIRECTION_FLAG.RTL : DIRECTION_FLAG.LTR;
  }
  return DIRECTION_FLAG.None;
}
