import { g_oTableId } from '../../base/globals.ts';
import type { CHistory } from '../CHistory.ts';
import type { CHistoryItem, CHistoryPoint } from '../CHistoryPoint.ts';
import type { CChangesBase, ChangedObject } from '../changes/CChangesBase.ts';
import { CChangesTableIdAdd } from '../changes/CChangesTableId.ts';
import type { ContentChange } from './CContentChanges.ts';

// Steps of the history as those who share a document make them out of changes.

export const stepWith = (Items: CHistoryItem[], State: unknown = null): CHistoryPoint => ({
  State,
  Items,
  Time: Date.now(),
  Additional: {},
  Temporary: false,
  Description: 0,
});

export const changesIn = ({ Items }: CHistoryPoint): CChangesBase[] => Items.flatMap(({ Data }) => Data ?? []);

/** What a step has made, whatever that was put into. */
export const madeIn = (changes: readonly CChangesBase[]): ReadonlySet<object> =>
  new Set(changes.flatMap((change) => (change instanceof CChangesTableIdAdd && change.Object) || []));

/** Whether what some changes touch has nothing to do with others. */
export function areApart(changes: readonly CChangesBase[], others: readonly CChangesBase[]): boolean {
  const touchedBy = (all: readonly CChangesBase[]): object[] =>
    all.flatMap((change) => {
      const { Items = [] } = change as Partial<ContentChange>;
      return change.GetClass() === g_oTableId ? [] : [change.GetClass() as object, ...Items];
    });
  const touched = new Set(touchedBy(changes));
  return !touchedBy(others).some((thing) => touched.has(thing));
}

export const itemOf = (
  history: CHistory,
  Data: CChangesBase,
  Binary = history.private_LogChange(Data),
): CHistoryItem => ({
  Class: Data.GetClass() as ChangedObject,
  Data,
  Binary,
  NeedRecalc: Data.IsNeedRecalculate(),
});
