/*
 * Shows the commands for the pivot table at the active cell and hides the tab when there is none.
 * Nearly all changes go through one engine call that takes just the settings to change, whether
 * from a toggle, the menu of forms or the menu of styles. Buttons and ticks read the same settings
 * back from the engine, so the tab keeps no copy.
 */
import type { PivotForm, PivotSettings } from '#pravik/cell/pivots/layout/arrangePivot.ts';
import { NotificationCenter } from '../../../../../common/main/lib/core/NotificationCenter.ts';
import { showSourceDialog } from '../pivots/pivotDialogs.ts';
import { pivotTexts as t } from '../pivots/pivotTexts.ts';
import { slicerCommand, timelineCommand } from '../slicers/slicerCommands.ts';
import { makeTableStyleMenu } from '../tableStyleMenu.ts';
import type { Command, RibbonTab } from './RibbonTab.ts';

/**
 * Maps each setting to its own name if it is a boolean and to never otherwise; the lookup at the
 * end drops the nevers. Naming a setting such as form in flag thus fails to compile.
 */
type Flag = { [Key in keyof PivotSettings]: PivotSettings[Key] extends boolean ? Key : never }[keyof PivotSettings];
/**
 * One name serves for both writing and reading, so a button can't show one setting and change
 * another.
 */
const flag = (name: Flag, icon: string, caption: string): Command => ({
  icon,
  hint: caption,
  caption,
  run: (api, isOn) => api.kwe_changePivotTable({ [name]: isOn }),
  // Without a pivot table the button counts as off.
  isOn: (api) => api.kwe_getPivotTable()?.[name] ?? false,
});
const forms = (): readonly (readonly [PivotForm, string])[] => [
  ['compact', t.formCompact],
  ['outline', t.formOutline],
  ['tabular', t.formTabular],
];

/** Stands there while a pivot table has the active cell. */
export const pivotTab = (): RibbonTab => ({
  action: 'pivot',
  caption: t.textPivot,
  dataHintTitle: 'J',
  // Tests for null exactly, as the engine's answer for no pivot table.
  isShown: (api) => api.activePivot() !== null,
  groups: [
    ['pivotfields pivotrefresh pivotsource'],
    ['pivotform pivotstyle'],
    ['pivotsubtotals pivotrowtotals pivotcolumntotals'],
    ['pivotbands pivotblanks pivotrepeated'],
    ['pivotslicer pivottimeline'],
    ['pivotclear pivotdelete'],
  ],
  commands: {
    pivotfields: {
      icon: 'btn-pivot',
      hint: t.textFields,
      caption: t.textFields,
      // Leaves the engine alone and tells the rest of the app to act, through an event.
      run: () => NotificationCenter.trigger('settings:selected'),
    },
    pivotrefresh: {
      icon: 'btn-refresh-pivots',
      hint: t.textRefresh,
      caption: t.textRefresh,
      run: (api) => api.kwe_refreshPivotTables(),
    },
    pivotsource: {
      icon: 'btn-table-name',
      hint: t.textSource,
      caption: t.capSource,
      run: showSourceDialog,
    },
    pivotform: {
      icon: 'btn-table-header',
      hint: t.textForm,
      caption: t.textForm,
      // The form is read as the menu is made. Without a pivot table it is undefined and no entry
      // is ticked. The entries name their argument engine because api is taken by the outer
      // function.
      menuFor: (api) => {
        const own = api.kwe_getPivotTable()?.form;
        return forms().map(([form, caption]) => ({
          caption,
          isChecked: form === own,
          run: (engine) => engine.kwe_changePivotTable({ form }),
        }));
      },
    },
    pivotstyle: {
      icon: 'btn-table-style',
      hint: t.textStyle,
      caption: t.textStyle,
      // The last argument, true, sets this call apart from the one for plain tables, which leaves
      // it out.
      makeMenu: (getApi, run) =>
        makeTableStyleMenu(getApi, (style) => run((api) => api.kwe_changePivotTable({ style })), true),
    },
    pivotsubtotals: flag('hasSubtotals', 'btn-table-totals', t.textSubtotals),
    pivotrowtotals: flag('hasRowTotals', 'btn-table-last', t.textRowTotals),
    pivotcolumntotals: flag('hasColumnTotals', 'btn-table-totals', t.textColumnTotals),
    pivotbands: flag('hasBands', 'btn-table-rows', t.textBands),
    pivotblanks: flag('hasBlankLines', 'btn-table-rows', t.textBlankLines),
    pivotrepeated: flag('hasRepeatedLabels', 'btn-table-first', t.textRepeated),
    pivotslicer: slicerCommand(),
    pivottimeline: timelineCommand(),
    pivotclear: {
      icon: 'btn-clearstyle',
      hint: t.textClear,
      caption: t.textClear,
      // Empties all four lists in one change and names no other setting, so the pivot table itself
      // stays. Removing it is left to pivotdelete.
      run: (api) => api.kwe_changePivotTable({ rows: [], columns: [], filters: [], values: [] }),
    },
    pivotdelete: {
      icon: 'btn-delete',
      hint: t.textDelete,
      caption: t.textDelete,
      run: (api) => api.kwe_removePivotTable(),
    },
  },
});
