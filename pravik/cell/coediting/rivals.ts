import { type HistoryPoint, isTold, type SpreadsheetHistoryItem } from '../history/SpreadsheetHistory.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { ChangedPlaces } from './ChangedPlaces.ts';
import { type Change, changesOf, isOfValue } from './changes.ts';
import { headingsIn } from './newHeaders.ts';
import type { SharedStep } from './SharedStep.ts';

/** What each of the others has changed. */
export type Rivals = ReadonlyMap<string, ChangedPlaces>;

export function rivalsIn(foreign: readonly SharedStep[], workbook: Workbook): Rivals {
  const changed = new Map(foreign.map(({ author }) => [author, new ChangedPlaces(workbook)]));
  for (const { author, point } of foreign) {
    const headings = headingsIn(point.Items);
    for (const item of point.Items)
      for (const [member, places] of changed) places.pass(item, member === author && !headings.has(item));
  }
  return changed;
}

/**
 * Who has given other values to the cells of a step, or has chosen something else for the same. Behind the step, the rivals'
 * changes are where it has put them. What follows from their changes is in nobody's way.
 */
export function rivalOf(
  { Items, again }: HistoryPoint,
  rivals: Rivals,
  following: { has(item: SpreadsheetHistoryItem): boolean },
): string | null {
  // What can be done once more loses nothing by that.
  const isOfValues = !again && Items.some((item) => isTold(item) && changesOf(item).some(isOfValue));
  const headings = headingsIn(Items);
  let rival: string | null = null;
  for (const item of Items) {
    const changes = isTold(item) && !headings.has(item) && !following.has(item) ? changesOf(item) : [];
    for (const [member, places] of rivals) {
      const isTaken = (one: Change): boolean => places.hasValueOf(one) || (!isOfValues && places.hasChoiceOf(one));
      if (rival === null && changes.some(isTaken)) rival = member;
      places.pass(item, false);
    }
  }
  return rival;
}
