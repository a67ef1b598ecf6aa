import { mergeLists } from '../../coediting/mergeLists.ts';
import type { PivotSettings, PivotValue } from './arrangePivot.ts';

const areas = ['rows', 'columns', 'filters'] as const;
const nameOf = ({ field, name }: PivotValue): string => `${field} ${name}`;

/** What somebody wanted of a pivot table, which others have arranged otherwise since he saw it. */
export function arrangedAgain(
  wanted: Partial<PivotSettings>,
  seen: PivotSettings,
  now: PivotSettings,
): Partial<PivotSettings> {
  const next = { ...wanted };
  if (wanted.values) next.values = mergeLists(seen.values, now.values, wanted.values, nameOf);
  if (!areas.some((area) => wanted[area])) return next;
  // A field stands in one place, and who puts it there last decides.
  const placed = new Set(areas.flatMap((area) => wanted[area]?.filter((field) => !seen[area].includes(field)) ?? []));
  for (const area of areas) {
    const own = wanted[area];
    const others = now[area].filter((field) => !placed.has(field));
    next[area] = own
      ? mergeLists(seen[area], [...others, ...own.filter((field) => placed.has(field))], own, String)
      : others;
  }
  return next;
}
