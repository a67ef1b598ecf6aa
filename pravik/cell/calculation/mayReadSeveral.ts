import type { Worksheet } from '../sheet/Worksheet.ts';
import { namesIn } from './rewriteFormula.ts';

/** Tells formulas of a sheet that may read several cells together. In long columns most name single ones: nobody has to read them all. */
export function mayReadSeveral(ws: Worksheet): (formula: string) => boolean {
  const { dependencyFormulas: graph } = ws.workbook;
  const names = new Set([...graph.namesOf(null), ...graph.namesOf(ws)]);
  return (formula) => formula.includes(':') || (names.size > 0 && namesIn(formula).some((name) => names.has(name)));
}
