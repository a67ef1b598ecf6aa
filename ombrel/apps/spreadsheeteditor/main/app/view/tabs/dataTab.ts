/*
 * Describes the "Data" tab of the ribbon as plain data: which buttons it has, how they are
 * grouped, and what each one does. Most commands either call the engine or open a dialog that gets
 * the engine as its argument. Whether a button is offered or pressed is asked of the engine
 * through functions, so no state is kept here. The tab is shown only for sheets that have cells.
 */
import { NotificationCenter } from '../../../../../common/main/lib/core/NotificationCenter.ts';
import { texts } from '../../../../../common/main/lib/util/Locale.ts';
import { showDuplicatesDialog } from '../duplicatesDialog.ts';
import { showGoalSeekDialog } from '../goalSeekDialog.ts';
import { showSortDialog } from '../SortDialog.ts';
import { showTextFile, showTextToColumns } from '../textDialogs.ts';
import { showValidationDialog } from '../validationDialog.ts';
import { has, hasCells, type RibbonTab } from './RibbonTab.ts';

const t = texts('SSE.Views.DataTab', {
  textTab: 'Data',
  capSort: 'Sort',
  tipSort: 'Sort by several columns, by values or colors',
  capFilter: 'Filter',
  tipFilter: 'Choose the rows that are shown (Ctrl+Shift+L)',
  tipClearFilter: 'Show all rows',
  tipFilterAgain: 'Filter the rows as they are now',
  capFromText: 'From text',
  tipFromText: 'Put a file of text into the sheet',
  capColumns: 'Text to columns',
  tipColumns: 'Split the selected texts into columns',
  capDuplicates: 'Remove duplicates',
  capValidation: 'Validation',
  tipValidation: 'Say what may be typed into cells',
  capGroup: 'Group',
  tipGroup: 'Group rows or columns, to fold them (Alt+Shift+Right)',
  capUngroup: 'Ungroup',
  tipUngroup: 'Take rows or columns out of their group (Alt+Shift+Left)',
  textRows: 'Rows',
  textColumns: 'Columns',
  tipHideDetail: 'Fold the group',
  tipShowDetail: 'Unfold the group',
  capRefresh: 'Refresh',
  tipRefresh: 'Work out all pivot tables again',
  capLinks: 'Links',
  tipLinks: 'Update, change and remove links to other workbooks',
  capGoalSeek: 'Goal seek',
  tipGoalSeek: 'Find the value with which a formula gives what you want',
});

/**
 * Each name in `groups` has to be a key of `commands`, and the order of the buttons comes from
 * `groups` alone: goalseek is the last command, yet stands before links. Each inner list is one
 * group and each string one row of it, so "group ungroup" puts two buttons side by side, while
 * "showdetail" and "hidedetail" stand in rows of their own. In the menus, the first argument of
 * kwe_groupTracks chooses rows (true) or columns (false), and the second one takes them out of
 * their group instead of grouping them.
 */
export const dataTab = (): RibbonTab => ({
  action: 'data',
  caption: t.textTab,
  dataHintTitle: 'D',
  isShown: hasCells,
  groups: [
    ['sortby'],
    ['datafilter'],
    ['clearfilter', 'filteragain'],
    ['textcolumns fromtext'],
    ['duplicates validation'],
    ['group ungroup'],
    ['showdetail', 'hidedetail'],
    ['goalseek'],
    ['links'],
    ['refreshpivots'],
  ],
  commands: {
    sortby: { icon: 'btn-sort-up', hint: t.tipSort, caption: t.capSort, run: showSortDialog },
    datafilter: {
      icon: 'btn-filter',
      hint: t.tipFilter,
      caption: t.capFilter,
      // Switches the filter on or off by what the sheet has now; whether the button is pressed
      // isn't used.
      run: (api) => api.kwe_toggleFilter(),
      // Asked of the engine, so the button is also right when the filter was switched in another
      // way, such as by keys.
      isOn: (api) => api.kwe_hasFilter(),
    },
    clearfilter: {
      icon: 'btn-filter-clear',
      hint: t.tipClearFilter,
      isOffered: has('filtered'),
      // Offered on the same condition as filtering again: both need something that is filtered.
      run: (api) => api.kwe_clearFilters(),
    },
    filteragain: {
      icon: 'btn-filter-again',
      hint: t.tipFilterAgain,
      isOffered: has('filtered'),
      run: (api) => api.kwe_reapplyFilters(),
    },
    textcolumns: { icon: 'btn-to-columns', hint: t.tipColumns, caption: t.capColumns, run: showTextToColumns },
    fromtext: { icon: 'btn-data-from-file', hint: t.tipFromText, caption: t.capFromText, run: showTextFile },
    duplicates: {
      icon: 'btn-duplicates',
      hint: t.capDuplicates,
      caption: t.capDuplicates,
      run: showDuplicatesDialog,
    },
    validation: { icon: 'btn-validation', hint: t.tipValidation, caption: t.capValidation, run: showValidationDialog },
    group: {
      icon: 'btn-group-cells',
      hint: t.tipGroup,
      caption: t.capGroup,
      menu: [
        { caption: t.textRows, run: (api) => api.kwe_groupTracks(true, false) },
        { caption: t.textColumns, run: (api) => api.kwe_groupTracks(false, false) },
      ],
    },
    ungroup: {
      icon: 'btn-ungroup-cells',
      hint: t.tipUngroup,
      caption: t.capUngroup,
      menu: [
        { caption: t.textRows, isOffered: has('groupedRows'), run: (api) => api.kwe_groupTracks(true, true) },
        { caption: t.textColumns, isOffered: has('groupedColumns'), run: (api) => api.kwe_groupTracks(false, true) },
      ],
    },
    showdetail: {
      icon: 'btn-show-detail',
      hint: t.tipShowDetail,
      isOffered: has('group'),
      // The argument says whether to fold, so false unfolds. Both buttons need a group, but
      // neither looks at whether it is folded already.
      run: (api) => api.kwe_foldGroups(false),
    },
    hidedetail: {
      icon: 'btn-hide-detail',
      hint: t.tipHideDetail,
      isOffered: has('group'),
      run: (api) => api.kwe_foldGroups(true),
    },
    refreshpivots: {
      icon: 'btn-refresh-pivots',
      hint: t.tipRefresh,
      caption: t.capRefresh,
      run: (api) => api.kwe_refreshPivotTables(true),
    },
    links: {
      icon: 'btn-book-links',
      hint: t.tipLinks,
      caption: t.capLinks,
      // The one command here that neither calls the engine nor opens a dialog by itself: it
      // triggers an event, and whoever listens for it does the rest.
      run: () => NotificationCenter.trigger('data:externallinks'),
    },
    goalseek: { icon: 'btn-goal-seek', hint: t.tipGoalSeek, caption: t.capGoalSeek, run: showGoalSeekDialog },
  },
});
