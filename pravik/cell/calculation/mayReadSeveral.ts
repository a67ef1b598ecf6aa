import type { Worksheet } from '../sheet/Worksheet.ts';
import { namesIn } from './rewriteFormula.ts';

/** Tells formulas of a sheet that use a name of cells or values. */
export function usesNames(ws: Worksheet): (formula: string) => boolean {
  const { dependencyFormulas: graph } = ws.workbook;
  const names = new Set([...graph.namesOf(null), ...graph.namesOf(ws)]);
  return (formula) => names.size > 0 && namesIn(formula).some((name) => names.has(name));
}

/** Tells those that may read several cells together. In long columns most name single ones: nobody has to read them all. */
export function mayReadSeveral(ws: Worksheet): (formula: string) => boolean {
  const isNamed = usesNames(ws);
  return (formula) => formula.includes(':') || isNamed(formula);
}
