import { drawnFormulas } from '../belongings/chartFormulas.ts';
import { originOf, withOrigins } from '../belongings/listOrigins.ts';
import { readAnchor, recordIn } from '../binary/drawingItems.ts';
import { formulasOfChart, renameFormulas } from '../charts/refreshCharts.ts';
import type { DrawingBase } from './DrawingBase.ts';

// Rows that come or go above the cells of a chart change its formulas and nothing else: it stays the same drawing, which
// needs not be read and laid out anew.

type Names = ReadonlyMap<string, string>;

function formulasIn(list: Uint8Array): string[] {
  const { object } = readAnchor(recordIn(list));
  const formulas: string[] = [];
  if (object)
    drawnFormulas(object, (formula) => {
      formulas.push(formula);
      return formula;
    });
  return formulas;
}

/** What the formulas of a list are called in another one; null where two of them have become one, or the other way round. */
function namesBetween(from: Uint8Array, to: Uint8Array): Names | null {
  const [before, after] = [formulasIn(from), formulasIn(to)];
  const [names, back] = [new Map<string, string>(), new Map<string, string>()];
  if (before.length !== after.length) return null;
  for (const [place, formula] of before.entries()) {
    const next = after[place]!;
    if ((names.get(formula) ?? next) !== next || (back.get(next) ?? formula) !== formula) return null;
    names.set(formula, next);
    back.set(next, formula);
  }
  return names;
}

/** Whether a list has a drawing of which formulas alone have followed their cells, and all of them are those of its chart. */
export function isFollowing({ list, chart }: DrawingBase, to: Uint8Array): boolean {
  const origin = originOf(to);
  const names = chart && origin?.isFollowing && origin.list === list ? namesBetween(list, to) : null;
  const known = new Set(chart && names ? formulasOfChart(chart) : []);
  return names !== null && [...names].every(([name, next]) => name === next || known.has(name));
}

/** Lets a chart go on in another one of its lists: an undo may lead over several. */
export function followFormulas({ list, chart }: DrawingBase, to: Uint8Array): void {
  if (!list || !chart) return;
  const [up, down] = [withOrigins(list), withOrigins(to)];
  const known = new Set(down);
  const common = up.findIndex((one) => known.has(one));
  if (common < 0) return;
  const path = [...up.slice(0, common + 1), ...down.slice(0, down.indexOf(up[common]!)).reverse()];
  for (const [place, next] of path.slice(1).entries()) {
    const last = path[place]!;
    const origin = originOf(last)?.list === next ? originOf(last) : originOf(next);
    const names = origin?.isFollowing ? namesBetween(last, next) : null;
    if (names) renameFormulas(chart, names);
  }
}
