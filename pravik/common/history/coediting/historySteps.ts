import type { CHistory } from '../CHistory.ts';
import type { CHistoryItem, CHistoryPoint } from '../CHistoryPoint.ts';
import type { CChangesBase, ChangedObject } from '../changes/CChangesBase.ts';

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
