/*
 * Describes how autofilters, their columns and their sort order map between spreadsheet XML and
 * binary items. Nothing is converted step by step here: lists of fields are built once on loading,
 * each field joining an attribute or child to an item code and a way to convert it. Lists framed
 * by properties hold records of plain attributes, and those framed by items can nest further
 * lists. The outermost is autoFilter, which takes in filterColumn and sortState. Inner lists must
 * be declared above the outer ones that use them, as they are passed on while the module loads.
 */
import {
  c_oSer_CustomFilters as Custom,
  c_oKweCustomAutoFilter,
  c_oSer_AutoFilter,
  c_oSer_ColorFilter,
  c_oSer_DateGroupItem,
  c_oSer_DynamicFilter,
  c_oSer_Filter,
  c_oSer_SortState,
  c_oSer_Top10,
  DynamicFilterType,
  EDateTimeGroup,
  ESortBy,
  c_oSer_FilterColumn as F,
  SortMethod,
} from '#pravik/common/base/codes/binary/spreadsheetFilters.ts';
import { items, properties } from '#pravik/common/base/memory/itemFraming.ts';
import { attribute, group, List } from '../../binary/List.ts';
import { keptElements } from '../../package/source.ts';
import { choice, double, onOff, type Scalar, text, unsigned } from '../../xml/scalars.ts';
import { escapedText } from '../strings.ts';
import { attributesOf, gathered } from './fields.ts';
import { iconSets } from './iconSets.ts';

// Which rows a filter shows, and in which order sorting has put them.

const filter = new List(properties, attributesOf(c_oSer_Filter, { Val: escapedText }));
/**
 * The keys become attribute names by lowering their first letter, so DateTimeGrouping stands for
 * dateTimeGrouping. A key must therefore match both the item code and the name in files.
 */
const dateGroup = new List(
  properties,
  attributesOf(c_oSer_DateGroupItem, {
    Year: unsigned,
    Month: unsigned,
    Day: unsigned,
    Hour: unsigned,
    Minute: unsigned,
    Second: unsigned,
    DateTimeGrouping: choice({
      year: EDateTimeGroup.datetimegroupYear,
      month: EDateTimeGroup.datetimegroupMonth,
      day: EDateTimeGroup.datetimegroupDay,
      hour: EDateTimeGroup.datetimegroupHour,
      minute: EDateTimeGroup.datetimegroupMinute,
      second: EDateTimeGroup.datetimegroupSecond,
    }),
  }),
);
/**
 * One blank flag and two kinds of children share this list: single values, and dates given by
 * their parts.
 */
const shownValues = new List(items, [
  attribute('blank', F.FiltersBlank, onOff),
  group('filter', F.Filter, filter),
  group('dateGroupItem', F.DateGroupItem, dateGroup),
]);

/**
 * The absent entry makes a condition without an operator count as equal. It stands after the
 * spread so that nothing from choice can replace it.
 */
const operators: Scalar = {
  ...choice({
    equal: c_oKweCustomAutoFilter.equals,
    lessThan: c_oKweCustomAutoFilter.isLessThan,
    lessThanOrEqual: c_oKweCustomAutoFilter.isLessThanOrEqualTo,
    notEqual: c_oKweCustomAutoFilter.doesNotEqual,
    greaterThanOrEqual: c_oKweCustomAutoFilter.isGreaterThanOrEqualTo,
    greaterThan: c_oKweCustomAutoFilter.isGreaterThan,
  }),
  absent: c_oKweCustomAutoFilter.equals,
};
const condition = new List(properties, attributesOf(Custom, { Operator: operators, Val: escapedText }));
/**
 * In files the customFilter elements stand directly in customFilters, beside its attribute; in the
 * binary they have an item of their own around them, which gathered adds and leaves out when there
 * are no conditions.
 */
const conditions = new List(items, [
  attribute('and', Custom.And, onOff),
  ...gathered(Custom.CustomFilters, new List(items, [group('customFilter', Custom.CustomFilter, condition)], true)),
]);

/**
 * Named views use this list as well, so a change here reaches their filters too. Icon filters and
 * extensions are not taken apart into fields: both go through keptElements under the one Source
 * item.
 */
export const filterColumn = new List(items, [
  attribute('colId', F.ColId, unsigned),
  attribute('hiddenButton', F.HiddenButton, onOff),
  attribute('showButton', F.ShowButton, onOff),
  group('filters', F.Filters, shownValues),
  group(
    'top10',
    F.Top10,
    new List(properties, attributesOf(c_oSer_Top10, { Top: onOff, Percent: onOff, Val: double, FilterVal: double })),
  ),
  group('customFilters', F.CustomFilters, conditions),
  group(
    'dynamicFilter',
    F.DynamicFilter,
    new List(
      properties,
      attributesOf(c_oSer_DynamicFilter, { Type: choice(DynamicFilterType), Val: double, MaxVal: double }),
    ),
  ),
  group(
    'colorFilter',
    F.ColorFilter,
    new List(properties, attributesOf(c_oSer_ColorFilter, { DxfId: unsigned, CellColor: onOff })),
  ),
  keptElements(F.Source, 'iconFilter', 'extLst'),
]);

/**
 * The codes for conditions come from the same table as those of the sort state, told apart by
 * their Condition prefix, so the names are written out instead of derived by attributesOf.
 */
const sortCondition = new List(properties, [
  attribute('descending', c_oSer_SortState.ConditionDescending, onOff),
  attribute(
    'sortBy',
    c_oSer_SortState.ConditionSortBy,
    choice({
      value: ESortBy.sortbyValue,
      cellColor: ESortBy.sortbyCellColor,
      fontColor: ESortBy.sortbyFontColor,
      icon: ESortBy.sortbyIcon,
    }),
  ),
  attribute('ref', c_oSer_SortState.ConditionRef, text),
  attribute('customList', c_oSer_SortState.ConditionCustomList, escapedText),
  attribute('dxfId', c_oSer_SortState.ConditionDxfId, unsigned),
  attribute('iconSet', c_oSer_SortState.ConditionIconSet, iconSets),
  attribute('iconId', c_oSer_SortState.ConditionIconId, unsigned),
]);
/**
 * Attributes come straight from the table, while the conditions are gathered into one item. A sort
 * state without conditions writes no SortConditions item.
 */
export const sortState = new List(items, [
  ...attributesOf(c_oSer_SortState, {
    ColumnSort: onOff,
    CaseSensitive: onOff,
    SortMethod: choice(SortMethod),
    Ref: text,
  }),
  ...gathered(
    c_oSer_SortState.SortConditions,
    new List(items, [group('sortCondition', c_oSer_SortState.SortCondition, sortCondition)], true),
  ),
]);

export const autoFilter = new List(items, [
  attribute('ref', c_oSer_AutoFilter.Ref, text),
  // Named views know the filter by it.
  attribute('xr:uid', c_oSer_AutoFilter.Uid, text),
  ...gathered(
    c_oSer_AutoFilter.FilterColumns,
    new List(items, [group('filterColumn', c_oSer_AutoFilter.FilterColumn, filterColumn)], true),
  ),
  group('sortState', c_oSer_AutoFilter.SortState, sortState),
]);
