/*
 * Shows the commands for the table at the active cell and hides the tab when there is none.
 * Toggles and styles change the table through one engine call that names only the settings
 * concerned. Inserting and deleting use menus made on opening, which drop what the engine says is
 * impossible at that place. The list of totals is built by an exported function, so that other
 * menus can offer the same ones.
 */
import type { TableSettings } from '#pravik/cell/tables/tableCommands.ts';
import { texts } from '../../../../../common/main/lib/util/Locale.ts';
import type { Api } from '../../engine.ts';
import { slicerCommand } from '../slicers/slicerCommands.ts';
import { showTableDialog } from '../tableDialog.ts';
import { makeTableStyleMenu } from '../tableStyleMenu.ts';
import type { Command, MenuCommand, RibbonTab } from './RibbonTab.ts';

const t = texts('SSE.Views.TableTab', {
  textTab: 'Table',
  capName: 'Name and size',
  capStyle: 'Style',
  capHeader: 'Header',
  capTotals: 'Totals',
  capFilter: 'Filter buttons',
  capRows: 'Banded rows',
  capColumns: 'Banded columns',
  capFirst: 'First column',
  capLast: 'Last column',
  capTotal: 'Total of the column',
  totalrowfunctionNone: 'None',
  totalrowfunctionSum: 'Sum',
  totalrowfunctionAverage: 'Average',
  totalrowfunctionCount: 'Count',
  totalrowfunctionCountNums: 'Count of numbers',
  totalrowfunctionMax: 'Maximum',
  totalrowfunctionMin: 'Minimum',
  totalrowfunctionStdDev: 'Standard deviation',
  totalrowfunctionVar: 'Variance',
  capPlain: 'To plain cells',
  capInsert: 'Insert',
  capDelete: 'Delete',
  textRowAbove: 'Row above',
  textRowBelow: 'Row below',
  textColumnLeft: 'Column to the left',
  textColumnRight: 'Column to the right',
  textRow: 'Row',
  textColumn: 'Column',
  textTable: 'Table with its cells',
});

/**
 * Keeps the names of the boolean settings alone: the others become never and vanish in the lookup.
 * A text setting such as the style can't be passed to flag by mistake.
 */
type Flag = { [Key in keyof TableSettings]: TableSettings[Key] extends boolean ? Key : never }[keyof TableSettings];
/**
 * Makes a toggle for one setting. The computed key sends that setting by itself, for example
 * hasHeader with false, and leaves the others unmentioned.
 */
const flag = (name: Flag, icon: string, caption: string): Command => ({
  icon,
  hint: caption,
  caption,
  run: (api, isOn) => api.kwe_changeTable({ [name]: isOn }),
  // Without a table the button counts as off.
  isOn: (api) => api.kwe_getTable()?.[name] ?? false,
});
/**
 * The order here is the order in the menu. Each name is both the key of a text and the value given
 * to the engine, so renaming a key of the texts would change what the engine gets. The const
 * assertions keep the names as literal types, without which the lookup in the texts wouldn't
 * compile.
 */
const totals = [
  ...(['totalrowfunctionNone', 'totalrowfunctionSum', 'totalrowfunctionAverage', 'totalrowfunctionCount'] as const),
  'totalrowfunctionCountNums' as const,
  ...(['totalrowfunctionMax', 'totalrowfunctionMin', 'totalrowfunctionStdDev', 'totalrowfunctionVar'] as const),
];

/**
 * These are names of fields in the table information of the cell, and edits looks them up there.
 * They have to be spelled as the engine spells them.
 */
type Edit = 'isInsertRowAbove' | 'isInsertRowBelow' | 'isInsertColumnLeft' | 'isInsertColumnRight';
type Removal = 'isDeleteRow' | 'isDeleteColumn' | 'isDeleteTable';
/** Commands for the cells of a table, of which those are offered that are possible where somebody is. */
const edits =
  (commands: (api: Api) => readonly (readonly [Edit | Removal, MenuCommand])[]) =>
  (api: Api): MenuCommand[] => {
    // Read when the menu is made. Outside a table, or without cell information, it is undefined,
    // and the menu comes out empty.
    const info = api.kwe_getCellInfo()?.formatTableInfo;
    // An entry stays if its field is true, and an empty list makes flatMap leave it out. If
    // isDeleteRow is true and the other two are false, the menu for deleting holds only "Row".
    return commands(api).flatMap(([name, command]) => (info?.[name] ? command : []));
  };
/**
 * In the calls, the first argument is true for rows and false for columns, the second true for the
 * place after the active cell. So true and false insert a row above, false and true a column
 * behind.
 */
const insertions = edits(({ view }) => {
  const sides = [t.textColumnLeft, t.textColumnRight];
  // On a sheet that runs from right to left, the column before the active one lies to its right.
  // Only the captions trade places: the entry for isInsertColumnLeft then reads "Column to the
  // right" and still calls with false and false. Swapping the calls as well would undo the
  // correction. A missing metrics counts as left to right.
  const [before, behind] = (view.metrics?.isRightToLeft ? sides.toReversed() : sides) as [string, string];
  return [
    ['isInsertRowAbove', { caption: t.textRowAbove, run: (api) => api.kwe_insertTableTracks(true, false) }],
    ['isInsertRowBelow', { caption: t.textRowBelow, run: (api) => api.kwe_insertTableTracks(true, true) }],
    ['isInsertColumnLeft', { caption: before, run: (api) => api.kwe_insertTableTracks(false, false) }],
    ['isInsertColumnRight', { caption: behind, run: (api) => api.kwe_insertTableTracks(false, true) }],
  ];
});
/**
 * Needs no engine to make its entries, but still goes through edits so that impossible removals
 * are left out.
 */
const removals = edits(() => [
  ['isDeleteRow', { caption: t.textRow, run: (api) => api.kwe_deleteTableTracks('rows') }],
  ['isDeleteColumn', { caption: t.textColumn, run: (api) => api.kwe_deleteTableTracks('columns') }],
  ['isDeleteTable', { caption: t.textTable, run: (api) => api.kwe_deleteTableTracks('table') }],
]);

/** The ways to sum a column of a table up. */
export const tableTotals = () =>
  totals.map((name) => ({ caption: t[name], run: (api: Api) => api.kwe_setTableTotal(name) }));

/** Stands there while a table has the active cell. */
export const tableTab = (): RibbonTab => ({
  action: 'table',
  caption: t.textTab,
  dataHintTitle: 'T',
  // Asks on each check, so the tab comes and goes as the active cell moves in and out of a table.
  isShown: (api) => api.activeTable() !== null,
  groups: [
    ['tablename tablestyle'],
    ['tableheader tabletotals tablefilter'],
    ['tablerows tablecolumns tablefirst tablelast'],
    ['tableinsert tabledelete'],
    ['tabletotal tableslicer tableplain'],
  ],
  commands: {
    tablename: { icon: 'btn-table-name', hint: t.capName, caption: t.capName, run: showTableDialog },
    tablestyle: {
      icon: 'btn-table-style',
      hint: t.capStyle,
      caption: t.capStyle,
      // The style chosen in the menu is wrapped in a command and handed to run, which supplies the
      // engine. Only the style is changed; bands and marked columns belong to the toggles.
      makeMenu: (getApi: () => Api | null, run: (command: (api: Api) => void) => void) =>
        makeTableStyleMenu(getApi, (style) => run((api) => api.kwe_changeTable({ style }))),
    },
    tableheader: flag('hasHeader', 'btn-table-header', t.capHeader),
    tabletotals: flag('hasTotals', 'btn-table-totals', t.capTotals),
    tablefilter: flag('hasFilter', 'btn-filter', t.capFilter),
    tablerows: flag('hasRowStripes', 'btn-table-rows', t.capRows),
    tablecolumns: flag('hasColumnStripes', 'btn-table-columns', t.capColumns),
    tablefirst: flag('isFirstColumnMarked', 'btn-table-first', t.capFirst),
    tablelast: flag('isLastColumnMarked', 'btn-table-last', t.capLast),
    tableinsert: { icon: 'btn-cells-insert', hint: t.capInsert, caption: t.capInsert, menuFor: insertions },
    tabledelete: { icon: 'btn-cells-delete', hint: t.capDelete, caption: t.capDelete, menuFor: removals },
    tabletotal: {
      icon: 'btn-formulas',
      hint: t.capTotal,
      caption: t.capTotal,
      menu: tableTotals(),
    },
    tableslicer: slicerCommand(),
    tableplain: {
      icon: 'btn-clearstyle',
      hint: t.capPlain,
      caption: t.capPlain,
      // Ends the table but is meant to leave its cells, unlike the last entry of tabledelete,
      // which takes the cells along.
      run: (api) => api.kwe_removeTable(),
    },
  },
});
