/*
 * Describes the View tab of the ribbon as data: groups of command names, and for the commands
 * their icons, texts and callbacks. No state is kept here. `isOn`, `isOffered` and `menuFor` read
 * the engine through the `api` they are given, and `run` writes to it, so a button shows what the
 * engine says and not what was clicked last. Switches pass the second argument of `run` on as the
 * new state. Only the renaming of a view takes a detour, through a dialog that is loaded on
 * demand.
 */
import { SheetViewKind } from '#pravik/common/base/codes/binary/spreadsheetSheet.ts';
import { toolbarTexts } from '../../../../../common/main/app/view/toolbar/texts.ts';
import { loadDialog } from '../../../../../common/main/lib/component/loadPart.ts';
import { NotificationCenter } from '../../../../../common/main/lib/core/NotificationCenter.ts';
import { texts } from '../../../../../common/main/lib/util/Locale.ts';
import type { Api } from '../../engine.ts';
import { hasCells, type RibbonTab } from './RibbonTab.ts';

const t = texts('SSE.Views.ViewTab', {
  capFreeze: 'Freeze panes',
  tipFreeze: 'Keep rows and columns in sight while the others scroll',
  textFreezeCell: 'At the active cell',
  textFreezeRow: 'Top row',
  textFreezeColumn: 'First column',
  textUnfreeze: 'Unfreeze',
  capGridlines: 'Gridlines',
  capHeadings: 'Headings',
  capZeros: 'Zeros',
  tipZeros: 'Show zeros',
  capFormulas: 'Formulas',
  tipFormulas: 'Show formulas in place of their results',
  capViews: 'Views',
  tipViews: 'Filter the sheet for yourself, in views with names',
  textNewView: 'New view',
  textCopyView: 'Duplicate the view',
  textRenameView: 'Rename the view…',
  textDeleteView: 'Delete the view',
  textViewName: 'Name of the view',
  errorViewName: 'A view needs a name of its own',
  textLeaveView: 'As everybody sees it',
  capScrollBars: 'Scroll bars',
  tipScrollBars: 'Show bars beside and below the sheets',
  textVerticalBar: 'Vertical',
  textHorizontalBar: 'Horizontal',
  capPages: 'Page breaks',
  tipPages: 'Show where pages end, and drag these lines',
  capRightToLeft: 'Right to left',
  tipRightToLeft: 'Begin with the first column on the right',
});

/**
 * Gives undefined while there is no sheet. Hence the `?.` and the defaults below: true for
 * gridlines, headings and zeros, false for formulas and right to left.
 */
const viewOf = (api: Api) => api.view.sheet?.getSheetView();

/**
 * Lets somebody rename the view called `name`. The promise ends once the dialog is on the screen;
 * the renaming itself comes later, from the handler.
 */
async function askViewName(api: Api, name: string): Promise<void> {
  const module = await loadDialog(() => import('../../../../../common/main/lib/view/TextInputDialog.ts'));
  // Without the module there is no dialog, and the view keeps its name.
  if (!module) return;
  // Takes a text that is trimmed and in lower case already, so names that differ only in case
  // count as the same. The view's own name is free: "Sales" may become "SALES", but not "costs"
  // while another view is called "Costs".
  const isFree = (text: string): boolean =>
    text === name.toLowerCase() || !api.kwe_getNamedSheetViews().some((view) => view.name.toLowerCase() === text);
  const dialog = new module.TextInputDialog({
    title: t.textViewName,
    value: name,
    inputConfig: {
      allowBlank: false,
      // Gives true or the message: a blank or taken name makes the left side false, and `||` then
      // yields the text. Three spaces are trimmed to nothing and fail as well.
      validation: (text) => (text.trim() !== '' && isFree(text.trim().toLowerCase())) || t.errorViewName,
    },
    handler: (result, text) => {
      // Trimmed as in the validation, so that the name that is set is the one that was checked.
      if (result === 'ok') api.kwe_renameNamedSheetView(name, text.trim());
    },
  });
  // Bound to `close` and not to the `ok` branch, so it doesn't depend on a renaming.
  dialog.on('close', () => NotificationCenter.trigger('edit:complete', dialog));
  dialog.show();
}

/**
 * A function, so the captions are read when the tab is asked for and not when the module loads.
 */
export const viewTab = (): RibbonTab => ({
  action: 'view',
  caption: toolbarTexts.textTabView,
  dataHintTitle: 'W',
  groups: [
    ['zoomin zoomout'],
    ['freeze'],
    ['showpages righttoleft namedviews'],
    ['gridlines headings zeros showformulas scrollbars'],
    ['uitheme viewoptions'],
    ['macros'],
  ],
  commands: {
    freeze: {
      icon: 'btn-freezepanes',
      hint: t.tipFreeze,
      caption: t.capFreeze,
      isOffered: hasCells,
      // This command has no `run`: the button shows whether panes are frozen, and the changes are
      // in its menu.
      isOn: (api) => api.kwe_isFrozen(),
      menu: [
        {
          caption: t.textFreezeCell,
          // Rows and columns count from 0, so the sum is 0 at A1 alone, where nothing lies above
          // or to the left to be frozen. B1 gives 0 + 1 and is offered.
          isOffered: ({ view: { activeCell } }) => activeCell.r1 + activeCell.c1 > 0,
          // The entries after this one give numbers of rows and columns, in this order: (1, 0) is
          // the top row, (0, 1) the first column, and (0, 0) takes the freezing away.
          run: (api) => api.kwe_freezeAtCell(),
        },
        { caption: t.textFreezeRow, run: (api) => api.kwe_freezePanes(1, 0) },
        { caption: t.textFreezeColumn, run: (api) => api.kwe_freezePanes(0, 1) },
        { caption: t.textUnfreeze, isOffered: (api) => api.kwe_isFrozen(), run: (api) => api.kwe_freezePanes(0, 0) },
      ],
    },
    showpages: {
      icon: 'btn-page-breaks',
      hint: t.tipPages,
      caption: t.capPages,
      isOffered: hasCells,
      run: (api, hasPages) => api.kwe_setSheetView({ hasPages }),
      // Needs no default: without a sheet, undefined differs from the kind and the button is off.
      isOn: (api) => viewOf(api)?.view === SheetViewKind.pageBreakPreview,
    },
    righttoleft: {
      icon: 'btn-right-to-left',
      hint: t.tipRightToLeft,
      caption: t.capRightToLeft,
      isOffered: hasCells,
      run: (api, isRightToLeft) => api.kwe_setSheetView({ isRightToLeft }),
      isOn: (api) => viewOf(api)?.kwe_getRightToLeft() ?? false,
    },
    namedviews: {
      icon: 'btn-named-views',
      hint: t.tipViews,
      caption: t.capViews,
      isOffered: hasCells,
      isForComments: true,
      isOn: (api) => api.kwe_getNamedSheetViews().some(({ isActive }) => isActive),
      // Made from the views of the moment, as their names and number change. With two views, one
      // of them active, an editor gets 1 + 2 + 1 + 2 = 6 entries; who can't edit gets the first 3
      // and can still switch.
      menuFor(api) {
        const views = api.kwe_getNamedSheetViews();
        // Undefined when no view is active. Then the first entry has the check mark, and renaming
        // and deleting are left out, for they need a name.
        const active = views.find(({ isActive }) => isActive);
        return [
          { caption: t.textLeaveView, isChecked: !active, run: () => api.kwe_setActiveNamedSheetView(null) },
          ...views.map(({ name, isActive }) => ({
            caption: name,
            isChecked: isActive,
            run: () => api.kwe_setActiveNamedSheetView(name),
          })),
          ...(api.canEdit()
            ? [{ caption: active ? t.textCopyView : t.textNewView, run: () => api.kwe_addNamedSheetView() }]
            : []),
          ...(active && api.canEdit()
            ? [
                { caption: t.textRenameView, run: () => void askViewName(api, active.name) },
                { caption: t.textDeleteView, run: () => api.kwe_deleteNamedSheetView(active.name) },
              ]
            : []),
        ];
      },
    },
    gridlines: {
      icon: 'btn-border-all',
      hint: t.capGridlines,
      caption: t.capGridlines,
      isOffered: hasCells,
      run: (api, isOn) => api.kwe_setGridlines(isOn),
      isOn: (api) => viewOf(api)?.kwe_getShowGridLines() ?? true,
    },
    headings: {
      icon: 'btn-select-range',
      hint: t.capHeadings,
      caption: t.capHeadings,
      isOffered: hasCells,
      run: (api, isOn) => api.kwe_setHeadings(isOn),
      isOn: (api) => viewOf(api)?.kwe_getShowRowColHeaders() ?? true,
    },
    zeros: {
      icon: 'btn-zeros',
      hint: t.tipZeros,
      caption: t.capZeros,
      isOffered: hasCells,
      run: (api, isOn) => api.kwe_setZeros(isOn),
      isOn: (api) => viewOf(api)?.kwe_getShowZeros() ?? true,
    },
    showformulas: {
      icon: 'btn-formulas',
      hint: t.tipFormulas,
      caption: t.capFormulas,
      isOffered: hasCells,
      run: (api, isOn) => api.kwe_setShowFormulas(isOn),
      isOn: (api) => viewOf(api)?.kwe_getShowFormulas() ?? false,
    },
    scrollbars: {
      icon: 'btn-scroll-bars',
      hint: t.tipScrollBars,
      caption: t.capScrollBars,
      // Two bars with a state each need a menu with check marks; a single `isOn` couldn't tell
      // them apart.
      menuFor(api) {
        const { isVertical, isHorizontal } = api.kwe_getScrollBars();
        return [
          {
            caption: t.textVerticalBar,
            isChecked: isVertical,
            // Turns round the state read when the menu was made. Running the same entry twice sets
            // the same value twice, so a menu must be made anew after a change.
            run: () => api.kwe_setShowVerticalScroll(!isVertical),
          },
          {
            caption: t.textHorizontalBar,
            isChecked: isHorizontal,
            run: () => api.kwe_setShowHorizontalScroll(!isHorizontal),
          },
        ];
      },
    },
  },
});
