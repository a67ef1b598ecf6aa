import { CollaborativeEditing, g_oIdCounter } from '../../common/base/globals.ts';

/** The next number for something new. In a session it is one that nobody else gives at the same moment. */
export function freeNumber(taken: readonly number[]): number {
  if (!CollaborativeEditing) return Math.max(-1, ...taken) + 1;
  let number = 0;
  for (const letter of g_oIdCounter.Get_NewId()) number = (number * 31 + letter.charCodeAt(0)) % 0x3fff_ffff;
  while (taken.includes(number)) number++;
  return number;
}
