import { changeNames } from '../names/definedNames.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { filterCachesOf } from './slicersOf.ts';

/** A name that nothing else has, with a number behind the wanted one where that is taken. */
export function freeName(wanted: string, taken: ReadonlySet<string>, between: string): string {
  let name = wanted;
  for (let number = 1; taken.has(name.toLowerCase()); number++) name = wanted + between + number;
  return name;
}
export const inSmallLetters = (names: readonly string[]): Set<string> =>
  new Set(names.map((name) => name.toLowerCase()));

/** Caches are names of the workbook, too: these have no blanks and the like. */
export function nameOfCache(workbook: Workbook, prefix: string, source: string): string {
  const { defNames } = workbook.dependencyFormulas;
  const taken = inSmallLetters([
    ...defNames.map(({ Name }) => Name),
    ...filterCachesOf(workbook).map(({ name }) => name),
  ]);
  return freeName(`${prefix}_${source.replace(/[^\p{L}\p{M}\p{N}_.]/gu, '_')}`, taken, '');
}

/** In files, each cache of slicers or timelines has a name that leads nowhere. */
export function addCacheName(workbook: Workbook, name: string): void {
  const named = { Name: name, Ref: '#N/A', LocalSheetId: null, Hidden: null };
  changeNames(workbook, [...workbook.dependencyFormulas.defNames, named]);
}
