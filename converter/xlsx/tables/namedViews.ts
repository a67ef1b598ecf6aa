/*
 * Maps the named views of a sheet between their XML part and binary items, from the views through
 * their filters down to single columns. The conditions of a column are those of ordinary
 * autofilters, taken from filterColumn, and its format is a differential format of the styles.
 */
import { c_oSer_NamedSheetView as V } from '#pravik/common/base/codes/binary/spreadsheetSheet.ts';
import { items } from '#pravik/common/base/memory/itemFraming.ts';
import { attribute, group, List } from '../../binary/List.ts';
import { text, unsigned } from '../../xml/scalars.ts';
import { escapedText } from '../strings.ts';
import { filterColumn } from './filters.ts';
import { differentialFormat } from './styles.ts';

// Views of a sheet that have filters of their own.

const column = new List(items, [
  attribute('colId', V.ColId, unsigned),
  attribute('id', V.Id, text),
  group('xnsv:dxf', V.Dxf, differentialFormat),
  group('xnsv:filter', V.ColumnFilter, filterColumn),
]);
/**
 * Columns repeat within a filter. The ids are plain text and pass through unchanged, so references
 * to them still match.
 */
const filter = new List(items, [
  attribute('filterId', V.FilterId, text),
  attribute('ref', V.Ref, text),
  attribute('tableId', V.TableId, unsigned),
  group('xnsv:columnFilter', V.Column, column),
]);
const view = new List(items, [
  attribute('name', V.Name, escapedText),
  attribute('id', V.Id, text),
  group('xnsv:nsvFilter', V.Filter, filter),
]);

/** The root of the part of a sheet with its named views. */
export const namedViews = new List(items, [
  group('xnsv:namedSheetViews', V.Views, new List(items, [group('xnsv:namedSheetView', V.View, view)], true)),
]);
