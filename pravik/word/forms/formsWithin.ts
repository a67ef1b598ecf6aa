import type { CInlineLevelSdt } from '../controls/CInlineLevelSdt.ts';
import type { CParagraphContentBase } from '../paragraph/items/CParagraphContentBase.ts';

/** The forms among what an item holds, each before those inside it. */
export function formsWithin(item: object, into: CInlineLevelSdt[] = []): CInlineLevelSdt[] {
  for (const one of (item as { Content?: readonly CParagraphContentBase[] }).Content ?? []) {
    if (one.IsRun()) continue;
    if (one.IsForm()) into.push(one as CInlineLevelSdt);
    formsWithin(one, into);
  }
  return into;
}
