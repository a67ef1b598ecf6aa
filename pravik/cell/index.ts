// Loading this module fills the namespaces of spreadsheets.

import * as historyItems from '../common/base/codes/spreadsheetHistoryItems.ts';
import { fillNamespace, Kwe, KweCH, KweCommonExcel } from '../common/base/namespaces.ts';
import * as rangeClasses from './base/Range.ts';
import * as cell from './exports.ts';

type Model = Omit<typeof cell, 'Range'> & { Range: typeof cell.Range };
type HistoryItems = typeof historyItems;
type RangeClasses = typeof rangeClasses;

/**
 * Merging these interfaces only tells the type checker which members exist; the fillNamespace
 * calls below supply them at run time, so each interface must extend the type of the same module
 * that its namespace is filled from.
 */
declare module '../common/base/namespaces.ts' {
  interface KweCommonExcel extends Model {}
  interface KweCH extends HistoryItems {}
  interface Kwe extends RangeClasses {}
}

fillNamespace(KweCommonExcel, cell);
fillNamespace(KweCH, historyItems);
fillNamespace(Kwe, rangeClasses);
