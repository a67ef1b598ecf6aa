import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CNum } from './CNum.ts';
import type { CNumbering } from './CNumbering.ts';

/** The same list, beginning anew at a level. A list that has a first number of its own begins with that again. */
function restarted(num: CNum, level: number): CNum | null {
  const own = num.LvlOverride.findIndex((_, index) => num.GetStartOverride(index) >= 0);
  const start = own < 0 ? (num.GetLvl(level)?.GetStart() ?? 1) : num.GetStartOverride(own);
  return num.CreateRestarted(own < 0 ? level : own, start);
}

/** Numbers paragraphs as if they were the first ones of the document that they stand in. */
export function restartLists(paragraphs: readonly Paragraph[], numbering: CNumbering): void {
  const lists = new Map<CNum, CNum>();
  /** Lists by one definition go on with each other's numbers. */
  const begun = new Set<string | null>();
  for (const paragraph of paragraphs) {
    const { NumId: id, Lvl: level = 0 } = paragraph.GetNumPr() ?? {};
    const num = id ? numbering.GetNum(id) : null;
    if (!num || num.GetLvl(0)?.IsBulleted()) continue;
    if (!lists.has(num)) {
      const goesOn = begun.has(num.AbstractNumId) && !num.BeginsAnew();
      lists.set(num, (goesOn ? null : restarted(num, level)) ?? num);
      begun.add(num.AbstractNumId);
    }
    const next = lists.get(num)!;
    if (next === num) continue;
    const { Left, FirstLine } = paragraph.Get_CompiledPr2(false).ParaPr.Ind;
    const isOfStyle = !paragraph.Pr.NumPr;
    paragraph.SetNumPr(next.Id, level);
    // The indents of a style count for more than those of its list.
    if (isOfStyle) paragraph.Set_Ind({ Left, FirstLine });
  }
}
