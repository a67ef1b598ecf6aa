/*
 * Holds the forms behind the commands for pivot tables: source, new table, values, groups, highest
 * and lowest items, conditions, and the filter menu. Most follow one path: read the present state
 * from the settings or the api, offer it as fields, and send one change when the form is
 * confirmed. Where a field has no rule or groups yet, the suggested answers are applied even if
 * nobody edits them; an existing rule is sent again only after a change. Places of values are
 * indexes in `values`, and fields are indexes in `fields`.
 */
import type { ShownAs } from '#pravik/cell/pivots/CT_pivotTableDefinition.ts';
import type { GroupedBy } from '#pravik/cell/pivots/fields/fieldGroup.ts';
import type { PivotSettings, PivotValue } from '#pravik/cell/pivots/layout/arrangePivot.ts';
import { PivotNeighbour } from '#pravik/common/base/codes/binary/spreadsheetPivots.ts';
import { c_oKweSortOptions as Order } from '#pravik/common/base/codes/sorting.ts';
import { NotificationCenter } from '../../../../../common/main/lib/core/NotificationCenter.ts';
import { strings } from '../../../../../common/main/lib/util/strings.ts';
import { FormDialog } from '../../../../../common/main/lib/view/FormDialog.ts';
import type { Api } from '../../engine.ts';
import { FilterDialog } from '../FilterDialog.ts';
import { conditions, dateGroups, numberFormats, shownAs, pivotTexts as t, ways } from './pivotTexts.ts';

/** Milliseconds. */
const afterSelection = 100;

/**
 * Either the source can be read and has a `sheet`, or there is a message. `nameless` makes that
 * message more exact by telling which column is meant.
 */
function checkSource(api: Api, text: string): true | string {
  const source = api.readPivotSource(text);
  if ('sheet' in source) return true;
  return source.nameless ? strings.format(t.errorColumn, source.nameless) : t.errorSource;
}

/** Asks for another source of the active pivot table. */
export function showSourceDialog(api: Api): void {
  if (!api.canEdit()) return;
  const check = (text: string): true | string => checkSource(api, text);
  new FormDialog<{ source: string }>(
    t.textPivot,
    { source: { label: t.textSource, value: api.kwe_getSourceOfPivot(), cells: { api }, check } },
    ({ source }, isChanged) => isChanged && api.kwe_setSourceOfPivot(source),
  ).show();
}

/** Asks what a new pivot table is made from, and where it stands. */
export function showNewPivotDialog(api: Api): void {
  if (!api.canEdit()) return;
  new FormDialog<{ source: string; isElsewhere: string; place: string }>(
    t.textNew,
    {
      source: {
        label: t.textSource,
        value: api.kwe_getPivotSource(),
        cells: { api },
        check: (text) => checkSource(api, text),
      },
      isElsewhere: {
        label: t.textPlace,
        value: 'sheet',
        options: [
          ['sheet', t.textNewSheet],
          ['cell', t.textOwnPlace],
        ],
      },
      place: {
        label: t.textCell,
        value: '',
        cells: { api },
        // The cell is asked for only when the table goes to a place of its own; with a new sheet,
        // the handler passes null in its stead.
        isShown: ({ isElsewhere }) => isElsewhere === 'cell',
        check: (text) => api.isPivotPlace(text) || t.errorCell,
      },
    },
    ({ source, isElsewhere, place }) => {
      // When no table comes of it, nothing is announced.
      if (!api.kwe_addPivotTable(source, isElsewhere === 'cell' ? place : null)) return;
      // The panel is offered once the selection has been seen.
      setTimeout(() => NotificationCenter.trigger('settings:selected'), afterSelection);
    },
  ).show();
}

/**
 * These need a field and one of its items, and so the list `base`. Those of `alongField` need only
 * the field, from the list `along`.
 */
const compared: readonly ShownAs[] = ['difference', 'percent', 'percentDiff'];
/** Ways that are about a field, but none of its items. */
const alongField: readonly ShownAs[] = [
  'runTotal',
  'percentOfRunningTotal',
  'percentOfParent',
  'rankAscending',
  'rankDescending',
];
/** More items make a list that nobody reads. */
const mostItems = 100;

/** What values can be compared with: the items of the fields in rows and columns. */
function basesOf(api: Api, { fields, rows, columns }: PivotSettings): (readonly [string, string])[] {
  // Drops the negative entry that stands for the values as a group, as it has no name or items to
  // offer.
  const axes = [...rows, ...columns].filter((field) => field >= 0);
  return axes.flatMap((field) => {
    const { name } = fields[field]!;
    const items = api.kwe_getPivotItems(field).slice(0, mostItems);
    // Each key holds the field and the item, parted by a space: item 5 of field 3 is `3 5`. The
    // handler of `showValueDialog` splits it again, so both must change together. The neighbours
    // before and after come first and use codes in place of an item.
    return [
      [`${field} ${PivotNeighbour.before}`, strings.format(t.textBefore, name)] as const,
      [`${field} ${PivotNeighbour.after}`, strings.format(t.textAfter, name)] as const,
      ...items.map(({ place, caption }) => [`${field} ${place}`, `${name}: ${caption}`] as const),
    ];
  });
}

/** Asks how a value is summed up, and what it is called. */
export function showValueDialog(api: Api, settings: PivotSettings, place: number): void {
  const { values, fields, rows, columns } = settings;
  const own = values[place]!;
  const axes = [...rows, ...columns].filter((field) => field >= 0);
  const bases = basesOf(api, settings);
  // Written like the keys of `basesOf` to find the present choice. A value without a base matches
  // none of them, and the first one is selected.
  const known = `${own.baseField} ${own.baseItem}`;
  // Without a field in rows or columns there is nothing to compare with or to run along, so those
  // ways aren't offered.
  const shownWays =
    axes.length > 0 ? shownAs() : shownAs().filter(([way]) => !alongField.includes(way) && !compared.includes(way));
  const formats = numberFormats();
  const format = own.format ?? '';
  new FormDialog<Pick<PivotValue, 'name' | 'way' | 'shownAs'> & { along: number; base: string; format: string }>(
    t.textValues,
    {
      name: { label: t.textName, value: own.name },
      way: { label: t.textWay, value: own.way, options: ways(), isShown: () => !fields[own.field]?.isCalculated },
      shownAs: { label: t.textShownAs, value: own.shownAs, options: shownWays },
      format: {
        label: t.textFormat,
        value: format,
        // One that somebody has made stays.
        options: formats.some(([code]) => code === format) ? formats : [...formats, [format, format] as const],
      },
      along: {
        label: t.textAlong,
        value: axes.includes(own.baseField ?? -1) ? own.baseField! : (axes[0] ?? 0),
        options: axes.map((field) => [field, fields[field]!.name] as const),
        isShown: (chosen) => alongField.includes(chosen.shownAs),
      },
      base: {
        label: t.textWith,
        value: bases.some(([base]) => base === known) ? known : (bases[0]?.[0] ?? ''),
        options: bases,
        isShown: (chosen) => compared.includes(chosen.shownAs),
      },
    },
    ({ along, base, format: code, ...chosen }, isChanged) => {
      if (!isChanged) return;
      // Both parts become numbers, but they are used only if the chosen way compares.
      const [field, item] = base.split(' ').map(Number);
      // Only what the chosen way needs is set. For the remaining ways the object is empty, and the
      // spread below leaves the old base of the value as it was.
      const comparison = compared.includes(chosen.shownAs)
        ? { baseField: field!, baseItem: item! }
        : alongField.includes(chosen.shownAs)
          ? { baseField: along }
          : {};
      // `with` makes a new list and leaves that of the settings untouched. The later spreads win
      // over `own`, and an empty format is stored as null.
      api.kwe_changePivotTable({
        values: values.with(place, { ...own, ...chosen, ...comparison, format: code || null }),
      });
    },
  ).show();
}

/** Asks for the parts of dates by which a field is grouped, or for the length of its groups of numbers. */
export function showGroupDialog(api: Api, { fields }: PivotSettings, field: number): void {
  const { name, kind } = fields[field]!;
  // An empty list means that the field isn't grouped yet. In that case confirming the unchanged
  // form still groups it.
  const known = api.kwe_getPivotGroups(field);
  const spans = api.kwe_getPivotSpans(field);
  const edge = (label: string, value: string) => ({
    label,
    value,
    // Both ends may stay blank, and `read` then passes null for them.
    check: (text: string) => !text.trim() || api.readPivotEdge(text) !== null || t.errorEdge,
  });
  const edges = { start: edge(t.textStart, spans.start), end: edge(t.textEnd, spans.end) };
  const read = (text: string): number | null => (text.trim() ? api.readPivotEdge(text) : null);
  // Text that can't be read counts as 0 and fails along with 0 and negative lengths, which is why
  // the handlers may take the result as not null.
  const isInterval = (text: string): true | string => (api.readPivotEdge(text) ?? 0) > 0 || t.errorNumber;
  const hint = t.hintEdges;
  // Numbers have a single way of grouping, by ranges of equal length, so this form has no boxes
  // and ends here. The length starts at 10 until there are groups.
  if (kind === 'numbers') {
    new FormDialog<{ interval: string; start: string; end: string }>(
      name,
      {
        interval: {
          label: t.textInterval,
          value: known.length > 0 ? spans.interval : '10',
          inputMode: 'decimal',
          check: isInterval,
        },
        ...edges,
      },
      ({ interval, start, end }, isChanged) =>
        (isChanged || known.length === 0) &&
        api.kwe_groupPivotField(field, {
          by: ['range'],
          interval: api.readPivotEdge(interval)!,
          start: read(start),
          end: read(end),
        }),
      hint,
    ).show();
    return;
  }
  // Months and years are ticked at first, and only for a field without groups.
  const chosen = known.length > 0 ? known : ['months', 'years'];
  // One box for each part of a date, with the part as its key, so that the handler can go through
  // `dateGroups` again and collect what is ticked.
  const boxes = Object.fromEntries(
    dateGroups().map(([by, label]) => [by, { label, value: chosen.includes(by) as boolean }]),
  ) as Record<GroupedBy, { label: string; value: boolean }>;
  type Chosen = Record<GroupedBy, boolean> & { interval: string; start: string; end: string };
  // Days alone can be put together by several.
  const isOfDays = (values: Chosen): boolean =>
    values.days && dateGroups().every(([by]) => by === 'days' || !values[by]);
  // The interval counts only with days alone; with months ticked too, 1 is sent whatever the
  // hidden field holds. A length of 2.6 is rounded to 3, and 0.4 gives 0, which becomes 1. If no
  // box is ticked, `by` is empty, which is how the panel's menu takes groups off.
  new FormDialog<Chosen>(
    name,
    {
      ...boxes,
      interval: {
        label: t.textDays,
        value: spans.interval,
        inputMode: 'decimal',
        isShown: isOfDays,
        check: isInterval,
      },
      ...edges,
    },
    (values, isChanged) =>
      (isChanged || known.length === 0) &&
      api.kwe_groupPivotField(field, {
        by: dateGroups().flatMap(([by]) => (values[by] ? by : [])),
        interval: isOfDays(values) ? Math.round(api.readPivotEdge(values.interval)!) || 1 : 1,
        start: read(values.start),
        end: read(values.end),
      }),
    hint,
  ).show();
}

/** Groups what is selected: several items by hand, or all values of their field. */
export function groupSelectedItems(api: Api): void {
  const [grouping, settings] = [api.kwe_getPivotGrouping(), api.kwe_getPivotTable()];
  if (!grouping || !settings) return;
  // Items picked by hand need no further answers, so they are grouped at once.
  if (grouping.isByHand) api.kwe_groupPivotItems(true);
  else showGroupDialog(api, settings, grouping.field);
}

/** Asks for the items with the highest or lowest sums. */
export function showTopDialog(api: Api, { fields, values }: PivotSettings, field: number): void {
  const rule = api.kwe_getPivotRule(field);
  // A rule of another type, such as a condition, isn't shown here. The form then starts afresh
  // with the highest 10, and confirming it sends the new limit.
  const known = rule?.type === 'count' ? rule.top : null;
  // The choice of all items sends null, which lifts the limit. It is sent whenever the form is new
  // or changed.
  new FormDialog<{ which: 'top' | 'bottom' | 'all'; count: string; value: number }>(
    fields[field]!.name,
    {
      which: {
        label: t.textWhich,
        value: known?.isTop === false ? 'bottom' : 'top',
        options: [
          ['top', t.textHighest],
          ['bottom', t.textLowest],
          ['all', t.textAll],
        ],
      },
      count: {
        label: t.textCount,
        value: String(known?.limit ?? 10),
        inputMode: 'decimal',
        isShown: ({ which }) => which !== 'all',
        // `Number` reads the text here and in the handler alike, so 10 passes, while 2.5, 0 and
        // words don't.
        check: (text) => (Number.isInteger(Number(text)) && Number(text) > 0) || t.errorCount,
      },
      value: {
        label: t.textBy,
        value: known ? rule!.measure : 0,
        options: values.map(({ name }, place) => [place, name] as const),
        isShown: ({ which }) => which !== 'all',
      },
    },
    ({ which, count, value }, isChanged) =>
      (isChanged || !known) &&
      api.kwe_limitPivotField(field, which === 'all' ? null : { count: Number(count), value, isTop: which === 'top' }),
  ).show();
}

/**
 * One shape for all conditions. `first` and `second` are texts even for sums, and `value` is the
 * place of the value that a sum belongs to.
 */
interface Limit {
  readonly type: string;
  readonly value: number;
  readonly first: string;
  readonly second: string;
}

/** Asks for a condition about the labels of a field, or the sums of its items. */
export function showPivotCondition(api: Api, { fields, values }: PivotSettings, field: number): void {
  // The start of the type's name tells sums from labels, so a new type has to follow this naming.
  const isOfSums = (type: string): boolean => type.startsWith('value');
  // Turns typed text into a plain number for storing, the way back from `shown`. What can't be
  // read is passed on trimmed.
  const number = (text: string): string => String(api.kwe_readNumber(text) ?? text.trim());
  // With no values in the table there are no sums, so only conditions about labels remain.
  const offered = conditions().filter(([type]) => values.length > 0 || !isOfSums(type));
  const rule = api.kwe_getPivotRule(field);
  // A rule whose type isn't offered counts as none: the form starts with its defaults and applies
  // them when confirmed, even unchanged.
  const known = offered.some(([type]) => type === rule?.type) ? rule : null;
  // Only sums are rewritten for display; labels and missing texts stay as they are, since a label
  // such as 007 would lose its zeros.
  const shown = (text = ''): string =>
    known && isOfSums(known.type) && text ? api.kwe_writeNumber(Number(text)) : text;
  // Looks up the type chosen right now, because the same text may be fine for a label and wrong
  // for a sum. It uses `dialog`, which is assigned below, so it must not run before the
  // constructor has returned.
  const check = (text: string): true | string =>
    !isOfSums(dialog.values.type) || api.kwe_readNumber(text) !== null || t.errorSum;
  const dialog: FormDialog<Limit> = new FormDialog<Limit>(
    fields[field]!.name,
    {
      type: {
        label: t.textShow,
        value: known?.type ?? 'captionContains',
        options: offered,
      },
      value: {
        label: t.textBy,
        value: known?.measure ?? 0,
        options: values.map(({ name }, place) => [place, name] as const),
        // With a single value there is nothing to choose, and the place set above is used.
        isShown: ({ type }) => isOfSums(type) && values.length > 1,
      },
      first: { label: t.textFirst, value: shown(known?.first), check, isShown: ({ type }) => type !== '' },
      second: {
        label: t.textSecond,
        value: shown(known?.second),
        check,
        isShown: ({ type }) => type.endsWith('Between'),
      },
    },
    ({ type, value, first, second }, isChanged) => {
      if (known && !isChanged) return;
      const texts = isOfSums(type) ? { first: number(first), second: number(second) } : { first, second };
      // An empty type lifts the rule by passing null, the same as the choice of all items in
      // `showTopDialog`.
      api.kwe_limitPivotField(field, type ? { type, value, ...texts } : null);
    },
  );
  dialog.show();
}

/** The menu of tables' filters for the items of a field. */
export function pivotFilter(api: Api, field: number): FilterDialog {
  // Dresses a pivot field up as a filtered column, so that `FilterDialog` can be used for it. The
  // object `filter` answers the calls that the dialog would make for a table, and ignores their
  // row and column. The dialog is returned without being shown, which is left to the caller.
  const settings = api.kwe_getPivotTable();
  const items = api.kwe_getPivotItems(field);
  // The position in this list links each entry to its item in `items`; both must keep the same
  // order. `place` is the item's own number and may differ from that position.
  const values = items.map(({ caption, day, isShown }) => ({ text: caption, day, isShown }));
  // Sends the places of the items that remain, not of those to hide. Returning an empty list from
  // `flatMap` leaves an item out.
  const show = (isShown: (place: number) => boolean): void =>
    api.kwe_filterPivotField(
      field,
      items.flatMap(({ place }, at) => (isShown(at) ? place : [])),
    );
  const isAnyHidden = items.some(({ isShown }) => !isShown);
  const filter = {
    kwe_getMonthNames: () => api.kwe_getMonthNames(),
    kwe_isFiltered: () => isAnyHidden || api.kwe_getPivotRule(field) !== null,
    // Hidden items and a rule are two separate limits, and each is lifted only if it is in force.
    applyColumnFilter: () => {
      if (isAnyHidden) show(() => true);
      if (api.kwe_getPivotRule(field)) api.kwe_limitPivotField(field, null);
    },
    kwe_sortFiltered: (_row: number, _col: number, order: number) =>
      api.kwe_sortPivotField(field, order === Order.Descending ? 'descending' : 'ascending'),
    kwe_filterByValues: (_row: number, _col: number, _all: unknown, shown: readonly unknown[]) =>
      show((at) => shown.includes(values[at])),
  };
  // Fields above the report have neither an order nor sums.
  const isOnAxis = settings !== null && !settings.filters.includes(field);
  const bySums = isOnAxis
    ? settings.values.map(
        ({ name }, place) =>
          [
            strings.format(t.textSortByMore, name),
            'btn-sort-down',
            () => api.kwe_sortPivotField(field, 'descending', place),
          ] as const,
      )
    : [];
  // Highest and lowest items need a sum to go by, so that command is missing while the table has
  // no values.
  const rules = isOnAxis
    ? ([
        [t.textCondition, 'btn-filter', () => showPivotCondition(api, settings, field)],
        ...(settings.values.length > 0
          ? [[t.textTop, 'btn-filter', () => showTopDialog(api, settings, field)] as const]
          : []),
      ] as const)
    : [];
  // Offers the filters of the other fields as commands. Each is built when it is chosen; building
  // them here would make two fields beside each other call this method without end.
  const others = api
    .kwe_getPivotFieldsBeside(field)
    .map((other) => [`${settings?.fields[other]?.name}…`, 'btn-pivot', () => pivotFilter(api, other).show()] as const);
  const content = { values, kind: 'text', fills: [], fonts: [] } as const;
  const title = settings?.fields[field]?.name ?? '';
  // Row and column are 0 as mere placeholders, since `filter` already knows its field.
  return new FilterDialog(filter, 0, 0, content, null, { title, commands: [...bySums, ...rules, ...others] });
}
