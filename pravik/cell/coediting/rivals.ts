import { historyitem_Worksheet_ChangeMerge } from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { type HistoryPoint, isTold, type SpreadsheetHistoryItem } from '../history/SpreadsheetHistory.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { ChangedPlaces, countTexts } from './ChangedPlaces.ts';
import { type Change, changesOf, isOfValue } from './changes.ts';
import { isSame } from './looks.ts';
import { headingsIn } from './newHeaders.ts';
import { isMoverItem } from './placeAfter.ts';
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
 * Where joined cells have to come apart again, the text that all had is in its own one. What the person has written there since
 * wasn't meant to replace it.
 */
export function noteParted(places: ChangedPlaces | undefined, items: readonly SpreadsheetHistoryItem[]): void {
  const isParting = items.some((item) => item.Type === historyitem_Worksheet_ChangeMerge && isTold(item));
  if (!isParting || items.some(isMoverItem)) return;
  for (const item of items) places?.pass(item, isTold(item) && countTexts(changesOf(item)) > 0);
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
  // Two who write the same are in nobody's way.
  const isChosen = (item: SpreadsheetHistoryItem): boolean => isTold(item) && !item.IsAsBefore && !isSame(item);
  // What can be done once more loses nothing by that.
  const isOfValues = !again && Items.some((item) => isChosen(item) && changesOf(item).some(isOfValue));
  const headings = headingsIn(Items);
  let rival: string | null = null;
  for (const item of Items) {
    const changes = isChosen(item) && !headings.has(item) && !following.has(item) ? changesOf(item) : [];
    for (const [member, places] of rivals) {
      const isTaken = (one: Change): boolean => places.hasValueOf(one) || (!isOfValues && places.hasChoiceOf(one));
      if (rival === null && changes.some(isTaken)) rival = member;
      places.pass(item, false);
    }
  }
  return rival;
}
