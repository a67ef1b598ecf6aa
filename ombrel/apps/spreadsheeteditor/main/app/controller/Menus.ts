/*
 * Shows the menus of cells, sheet tabs, lists and fill types, and runs commands by their names.
 * The engine asks for a menu through callbacks registered in `setApi`; the method behind each one
 * prepares the menu, and `show` fits it into the window and returns the keys when it closes. The
 * menu of cells is built once and adapted at each showing, while those of sheets and lists are
 * built anew. Entries carry either a name for `run`, a function, or a number that their own
 * listener understands.
 */
import type { CellsKind } from '#pravik/cell/api/sheetsApi.ts';
import { EDataValidationErrorStyle } from '#pravik/common/base/codes/binary/spreadsheetRules.ts';
import { c_oKweFillType } from '#pravik/common/base/codes/cellFilling.ts';
import { c_oKweConfirm } from '#pravik/common/base/codes/editorNotices.ts';
import { toolbarTexts } from '../../../../common/main/app/view/toolbar/texts.ts';
import { ColorMenu } from '../../../../common/main/lib/component/colors/ColorMenu.ts';
import { Menu } from '../../../../common/main/lib/component/menus/Menu.ts';
import type { MenuItem, MenuItemOptions } from '../../../../common/main/lib/component/menus/MenuItem.ts';
import { error, info, warning } from '../../../../common/main/lib/component/messageBoxes.ts';
import { Controller } from '../../../../common/main/lib/core/Controller.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import { type PaletteColor, ThemeColor } from '../../../../common/main/lib/util/ThemeColor.ts';
import { type Api, themeColorsOf } from '../engine.ts';
import { showCalculations } from '../view/calculationSign.ts';
import { cellCommands, fitCellCommands } from '../view/cellCommands.ts';
import { FilterDialog } from '../view/FilterDialog.ts';
import { openFunctions } from '../view/functions.ts';
import { showLinkDialog } from '../view/linkDialog.ts';
import { showMoveSheetDialog } from '../view/moveSheetDialog.ts';
import { openFormatDialog } from '../view/openFormatDialog.ts';
import { groupSelectedItems, pivotFilter } from '../view/pivots/pivotDialogs.ts';
import { askForPassword, toggleSheetProtection } from '../view/protectionDialogs.ts';
import { RenameSheetDialog } from '../view/RenameSheetDialog.ts';
import { fillSparklineMenu } from '../view/sparklineMenu.ts';
import { tableTotals } from '../view/tabs/tableTab.ts';
import { showTrackSizeDialog } from '../view/trackSizeDialog.ts';

/**
 * Lets `getController('Menus')` return this class to the type checker; nothing of it exists when
 * the program runs.
 */
declare module '../../../../common/main/lib/core/Application.ts' {
  interface ApplicationControllers {
    Menus: Menus;
  }
}

/**
 * The keys from `copyCells` to `growthTrend` have to be the names used in `c_oKweFillType`,
 * because `showFillTypes` finds the captions by them.
 */
const t = texts('SSE.Controllers.Menus', {
  textInsert: 'Insert',
  textDelete: 'Delete',
  textClear: 'Clear',
  textSortUp: 'Sort from A to Z',
  textSortDown: 'Sort from Z to A',
  textHeight: 'Row height…',
  textWidth: 'Column width…',
  textHideRows: 'Hide rows',
  textShowRows: 'Show hidden rows',
  textHideColumns: 'Hide columns',
  textShowColumns: 'Show hidden columns',
  textRename: 'Rename…',
  textCopy: 'Copy',
  textColor: 'Color',
  textMove: 'Move or copy…',
  textProtect: 'Protect…',
  textMoveLeft: 'Move to the left',
  textMoveRight: 'Move to the right',
  textHide: 'Hide',
  textShow: 'Show',
  errorSort: 'Cells that are merged can’t be sorted.',
  copyCells: 'Copy cells',
  series: 'Fill series',
  formattingOnly: 'Fill formatting only',
  withoutFormatting: 'Fill without formatting',
  fillDays: 'Fill days',
  fillWeekdays: 'Fill weekdays',
  fillMonths: 'Fill months',
  fillYears: 'Fill years',
  linearTrend: 'Linear trend',
  growthTrend: 'Growth trend',
  errorEntry: 'The cell does not allow this value.',
  textKeepEntry: 'Do you want to keep it?',
  textFormat: 'Number format…',
  textComment: 'Comment…',
  textLink: 'Link…',
  textOpenLink: 'Open link',
  textRemoveLink: 'Remove link',
  textSparkline: 'Sparkline',
  textRefresh: 'Refresh',
  textFold: 'Hide details',
  textUnfold: 'Show details',
  textGroup: 'Group…',
  textUngroup: 'Ungroup',
  textMoveUp: 'Move up',
  textMoveDown: 'Move down',
  warnReplace: 'There is content already. Do you want to replace it?',
  warnSortOthers: 'Should the columns beside the selected ones go along, so that rows stay together?',
  textNoCopy: 'Nothing could be copied: the document or the page around it does not allow that.',
  textNoPaste: 'The browser lets nobody paste from a menu. Please press Ctrl+V, or use Paste of the keyboard.',
});

/** A longer list is no menu. */
const mostValues = 500;

/** After a menu that was closed without a choice, keys are for the sheet and its drawings again. */
function giveKeysBack({ menuRoot }: Menu): void {
  // If the focus is on the page itself or still in the menu, nobody else has claimed the keys. If
  // it is elsewhere, for example in the field of a dialog that the choice opened, it must stay
  // there.
  const { activeElement } = document;
  if (activeElement === document.body || menuRoot.contains(activeElement)) NotificationCenter.trigger('edit:complete');
}

/** What people hear of a wrong entry. */
interface EntryMessage {
  /**
   * A value of `EDataValidationErrorStyle`; it decides between an error, an information and a
   * question.
   */
  readonly errorStyle: number;
  /**
   * When empty, it is left out, and the message box is given no title.
   */
  readonly title: string;
  /**
   * When empty, a general sentence takes its place.
   */
  readonly text: string;
}

const divider: MenuItemOptions = { caption: '--' };

/** What the menu of cells has for who only reads them, and for who may comment, too. */
const forReaders: readonly unknown[] = ['copy', 'openlink'];
/**
 * The lists hold `unknown` because they are asked about values of entries, which can be of any
 * type, even undefined.
 */
const forComments: readonly unknown[] = [...forReaders, 'comment'];

/** The menus of cells and of sheets, and the commands that they share with the toolbar. */
export class Menus extends Controller {
  private api: Api | null = null;
  /**
   * Made at the first showing and then reused, so nothing that depends on the selected cells may
   * be fixed in it.
   */
  private cells: Menu | null = null;
  /**
   * Belongs to the sheet whose tab was clicked last, and is discarded before the next one is made.
   */
  private sheets: Menu | null = null;

  /**
   * Stores the api and answers the engine's requests for menus, questions and messages. It has to
   * run before a document is loaded, so that no request goes unanswered.
   */
  setApi(api: Api): void {
    this.api = api;
    api.kwe_registerCallback('kwe_onPasteUnavailable', () => info({ msg: t.textNoPaste }));
    api.kwe_registerCallback('kwe_onCopyDisabled', () => info({ msg: t.textNoCopy }));
    api.kwe_registerCallback('kwe_onShowPopMenu', (x: number, y: number) => this.showCells(x, y));
    api.kwe_registerCallback('kwe_onShowTabMenu', (index: number, x: number, y: number) =>
      this.showSheets(index, x, y),
    );
    api.kwe_registerCallback(
      'kwe_onShowFilter',
      (row: number, col: number, below?: { x: number; y: number } | null) => {
        // A number, which may be 0, stands for a field of a pivot table, and null for ordinary
        // cells; hence the comparison with null instead of a test for truth.
        const field = api.pivotFieldAt(row, col);
        const filter =
          field === null
            ? new FilterDialog(api, row, col, api.kwe_getFilterOptions(row, col), api)
            : pivotFilter(api, field);
        // A phone has no room beside the dialog.
        if (below && matchMedia('(width >= 600px)').matches) filter.show(below.x, below.y);
        else filter.show();
      },
    );
    api.kwe_registerCallback('kwe_onProtectedCell', () => askForPassword((password) => api.kwe_openCell(password)));
    api.kwe_registerCallback('kwe_onShowList', (x: number, y: number) => this.showList(x, y));
    // The parameters take their types from `showEntries`, so a change there is noticed here by the
    // type checker.
    api.kwe_registerCallback('kwe_onShowControlList', (...list: Parameters<Menus['showEntries']>) =>
      this.showEntries(...list),
    );
    api.kwe_registerCallback('kwe_onInvalidEntry', (message: EntryMessage, proceed: (() => void) | null) =>
      this.showInvalidEntry(message, proceed),
    );
    api.kwe_registerCallback('kwe_onShowFillMenu', (x: number, y: number) => this.showFillTypes(x, y));
    api.kwe_registerCallback('kwe_onConfirmAction', (id: number, callback: (isWanted: boolean) => void) =>
      this.confirm(id, callback),
    );
    api.kwe_registerCallback('kwe_onInsertFunction', () => void openFunctions(api));
    showCalculations(api);
    api.kwe_registerCallback('kwe_onRenameSheet', (index: number) => this.rename(index));
  }

  /**
   * Asks the question that belongs to `id` and passes the answer on. An id without a branch
   * returns without calling `callback`, so a new kind of question needs its own branch here.
   */
  private confirm(id: number, callback: (isWanted: boolean) => void): void {
    if (id === c_oKweConfirm.ConfirmSortOthers) {
      warning({
        msg: t.warnSortOthers,
        buttons: ['yes', 'no', 'cancel'],
        primary: 'yes',
        // There are three outcomes: yes takes the neighbouring columns along, no sorts the
        // selection alone, and with cancel `callback` isn't called, so the sorting doesn't go on.
        callback: (result) => {
          // A dialog may come next, which takes the keys.
          NotificationCenter.trigger('edit:complete');
          if (result === 'yes' || result === 'no') callback(result === 'yes');
        },
      });
      return;
    }
    if (id !== c_oKweConfirm.ConfirmReplaceRange) return;
    warning({
      msg: t.warnReplace,
      buttons: ['yes', 'no'],
      primary: 'yes',
      // Here `callback` is always called, and any result except yes counts as no. The keys go back
      // after it, unlike above.
      callback: (result) => {
        callback(result === 'yes');
        NotificationCenter.trigger('edit:complete');
      },
    });
  }

  /**
   * Shows a menu at a point of the window and moves it up if it would reach below the lower edge.
   */
  private show(menu: Menu, x: number, y: number): void {
    menu.showAt(x, y);
    // Can be measured only now that the menu is shown. `scrollHeight` counts what is scrolled away
    // too, so it is limited to the height that the menu may have.
    const height = Math.min(menu.menuRoot.scrollHeight, menu.options.maxHeight ?? innerHeight);
    // Keeps 8 pixels free at the edge. In a window 800 high, a menu of 300 may start at 492 at
    // most, so a click at 700 moves it there and one at 200 leaves it alone. A menu higher than
    // the window starts at 8.
    const top = Math.max(8, innerHeight - height - 8);
    if (y > top) menu.showAt(x, top);
    // `once` matters because the menu of cells is shown again and again: with `on`, one more
    // listener would be left behind each time.
    menu.once('hide:after', () => giveKeysBack(menu));
  }

  /**
   * Chooses between the menu of drawings and that of cells, and adapts the latter to the selection
   * and to what the person may do.
   */
  private showCells(x: number, y: number): void {
    const { api } = this;
    if (!api) return;
    // Who can't edit gets the menu of cells even on a drawing. The controller may be absent or
    // have no menu to give, and then the cells' menu is used as well.
    const ofDrawings = api.canEdit() ? this.getApplication().getController('SheetDrawings')?.getMenu() : null;
    if (ofDrawings) {
      // Sent before the menu is shown, so that entries changed by listeners count when its height
      // is measured.
      NotificationCenter.trigger('contextmenu:open', ofDrawings, api);
      this.show(ofDrawings, x, y);
      return;
    }
    this.cells ??= this.makeCellsMenu();
    const [grouping, moves] = [api.kwe_getPivotGrouping(), api.kwe_getPivotMoves()];
    // Conditions by the value of the entry. An entry that isn't listed here is shown to whoever
    // may use it.
    const offered: Readonly<Record<string, (menu: Menu) => boolean>> = {
      openlink: () => api.kwe_hasHyperlink(),
      removelink: () => api.kwe_hasHyperlink(),
      refreshpivot: () => api.activePivot() !== null,
      // Compared with `false` and `true` exactly, because the answer can also be neither, and then
      // both folding and unfolding are hidden.
      foldpivot: () => api.kwe_isPivotItemFolded() === false,
      unfoldpivot: () => api.kwe_isPivotItemFolded() === true,
      grouppivot: () => grouping?.canGroup === true,
      ungrouppivot: () => grouping?.canUngroup === true,
      pivotup: () => moves.isUp,
      pivotdown: () => moves.isDown,
      // Does two things: it fills the submenu and says whether the entry is to be seen.
      sparkline: (menu) => fillSparklineMenu(menu, api),
    };
    const allowed = api.canComment() ? forComments : forReaders;
    for (const item of this.cells.items) {
      // Dividers and the entries for inserting, deleting and clearing have no value, so they are
      // hidden from people who can't edit.
      const isAllowed = api.canEdit() || allowed.includes(item.value);
      // The condition is evaluated only where the entry is allowed, so the submenu of sparklines
      // isn't filled for readers. An entry without a value is looked up as "undefined", isn't
      // found, and counts as offered.
      item.setVisible(isAllowed && (offered[String(item.value)]?.(item.menu as Menu) ?? true));
      // Disabled instead of hidden, so the entry keeps its place when no rows are hidden.
      if (item.value === 'show:rows') item.setDisabled(!api.kwe_has('hiddenRows'));
      if (item.value === 'show:columns') item.setDisabled(!api.kwe_has('hiddenColumns'));
    }
    NotificationCenter.trigger('contextmenu:open', this.cells, api);
    this.show(this.cells, x, y);
  }

  /**
   * Builds the menu with everything that cells can ever need; `showCells` decides which entries
   * are seen.
   */
  private makeCellsMenu(): Menu {
    // Prepares the main menu and each submenu alike. The api is passed as a function, since the
    // menu is kept and should use the current one.
    const run = (menu: Menu): Menu => {
      fitCellCommands(menu, () => this.api);
      menu.on('item:click', (_menu: Menu, { value }: MenuItem) => {
        // Entries that merely open a submenu have no value, and a click on them runs nothing.
        if (typeof value === 'string') this.run(value);
      });
      return menu;
    };
    // Makes an entry whose submenu has listeners of its own, so its commands reach `run` directly.
    const more = (caption: string, action: Parameters<typeof cellCommands>[0]): MenuItemOptions => ({
      caption,
      menu: run(new Menu({ menuAlign: 'tl-tr', items: cellCommands(action) })),
    });
    const { tipCut, tipCopy, tipPaste } = toolbarTexts;
    const items: MenuItemOptions[] = [
      { caption: tipCut, value: 'cut', iconCls: 'btn-cut' },
      { caption: tipCopy, value: 'copy', iconCls: 'btn-copy' },
      { caption: tipPaste, value: 'paste', iconCls: 'btn-paste' },
      divider,
      more(t.textInsert, 'insert'),
      more(t.textDelete, 'delete'),
      more(t.textClear, 'clear'),
      divider,
      { caption: t.textSortUp, value: 'sortup', iconCls: 'btn-sort-up' },
      { caption: t.textSortDown, value: 'sortdown', iconCls: 'btn-sort-down' },
      divider,
      { caption: t.textFormat, value: 'format' },
      { caption: t.textComment, value: 'comment' },
      { caption: t.textLink, value: 'link' },
      { caption: t.textOpenLink, value: 'openlink' },
      { caption: t.textRemoveLink, value: 'removelink' },
      { caption: t.textRefresh, value: 'refreshpivot', iconCls: 'btn-refresh-pivots' },
      { caption: t.textFold, value: 'foldpivot' },
      { caption: t.textUnfold, value: 'unfoldpivot' },
      { caption: t.textGroup, value: 'grouppivot' },
      { caption: t.textUngroup, value: 'ungrouppivot' },
      { caption: t.textMoveUp, value: 'pivotup' },
      { caption: t.textMoveDown, value: 'pivotdown' },
      { caption: t.textSparkline, value: 'sparkline', menu: new Menu({ menuAlign: 'tl-tr', items: [] }) },
      divider,
      { caption: t.textHeight, value: 'size:rows' },
      { caption: t.textWidth, value: 'size:columns' },
      { caption: t.textHideRows, value: 'hide:rows' },
      { caption: t.textShowRows, value: 'show:rows' },
      { caption: t.textHideColumns, value: 'hide:columns' },
      { caption: t.textShowColumns, value: 'show:columns' },
    ];
    return run(new Menu({ cls: 'shifted-right', items }));
  }

  /** Runs a command by its name: "cut", "insert:rows". */
  run(name: string): void {
    const { api } = this;
    if (!api) return;
    // "insert:rows" gives the action "insert" and the kind "rows"; "cut" has no second part, and
    // its kind is an empty string.
    const [action, kind = ''] = name.split(':');
    // Returns before `edit:complete` is triggered at the end, which would take the keys away from
    // the search just opened.
    if (action === 'find' || action === 'replace') {
      this.getApplication()
        .getController('LeftMenu')
        ?.openSearch(action === 'replace' ? 'replace' : 'no-replace');
      return;
    }
    // Cutting, copying and pasting go straight to the engine. Any later command first has
    // `takeTyped` accept what is being typed in a cell; if that is refused, the method returns,
    // and the keys stay with the entry. A new command that changes cells therefore belongs after
    // that test.
    if (action === 'cut') api.Cut();
    else if (action === 'copy') api.Copy();
    else if (action === 'paste') api.Paste();
    else if (!api.takeTyped()) return;
    else if (action === 'format') void openFormatDialog(api);
    else if (action === 'link') showLinkDialog(api);
    else if (action === 'comment') NotificationCenter.trigger('comment:new');
    else if (action === 'refreshpivot') api.kwe_refreshPivotTables();
    else if (action === 'foldpivot' || action === 'unfoldpivot') api.kwe_foldPivotItem();
    else if (action === 'grouppivot') groupSelectedItems(api);
    else if (action === 'ungrouppivot') api.kwe_groupPivotItems(false);
    else if (action === 'pivotup' || action === 'pivotdown') api.kwe_movePivotItem(action === 'pivotup' ? -1 : 1);
    else if (action === 'openlink') api.kwe_followHyperlink();
    else if (action === 'removelink') api.kwe_removeHyperlink();
    else if (action === 'insert') api.kwe_insertCells(kind as CellsKind);
    else if (action === 'delete') api.kwe_deleteCells(kind as CellsKind);
    else if (action === 'clear') api.kwe_clearCells(kind as 'all' | 'text' | 'format');
    else if (action === 'size') showTrackSizeDialog(api, kind === 'rows');
    else if (action === 'hide') api.kwe_hideTracks(kind === 'rows');
    else if (action === 'show') api.kwe_showTracks(kind === 'rows');
    else if (action?.startsWith('sort')) api.kwe_sort(action === 'sortdown', () => info({ msg: t.errorSort }));
    // `Main` ignores this while a modal window is visible, so a dialog that is already open keeps
    // the keys.
    NotificationCenter.trigger('edit:complete');
  }

  // Sheets

  private showSheets(index: number, x: number, y: number): void {
    const { api } = this;
    // Each entry of this menu changes the workbook, so readers get no menu at all.
    if (!api?.canEdit()) return;
    // The entries are bound to one sheet and to the sheets hidden at this moment, so the former
    // menu can't be reused.
    this.sheets?.discard();
    const hidden = api.kwe_getHiddenWorksheets();
    // Governs deleting as well as hiding, since both take a visible sheet away.
    const canHide = api.kwe_canHideWorksheet();
    // The function to run is stored in the options of the entry, where `choose` finds it again.
    const item = (caption: string, run: () => void, disabled = false): MenuItemOptions => ({ caption, run, disabled });
    // Needed for the main menu and for the submenu of hidden sheets, as each has its own listener.
    // Entries without `run`, such as the colours, are passed over.
    const choose = (menu: Menu): Menu => {
      menu.on('item:click', (_menu: Menu, { options }: MenuItem) => (options['run'] as (() => void) | undefined)?.());
      return menu;
    };
    // Who moves a sheet goes past one that is seen: hidden ones between them would make it look as if nothing happened.
    const isHidden = (place: number): boolean => hidden.some((one) => one.index === place);
    // The places of visible sheets among all sheets, in their order.
    const shown = Array.from({ length: api.kwe_getWorksheetsCount() }, (_, place) => place).filter(
      (place) => !isHidden(place),
    );
    const move = (caption: string, step: number): MenuItemOptions => {
      // With four sheets of which the one at place 1 is hidden, `shown` is 0, 2, 3. Moving the
      // sheet at 2 to the left leads to 0, past the hidden one. Moving the one at 3 to the right
      // finds nothing, and the entry is disabled.
      const target = shown[shown.indexOf(index) + step];
      return item(caption, () => api.kwe_moveWorksheet(index, target ?? index), target === undefined);
    };
    // `index` is the place among all sheets, hidden ones included, and not the place in this list.
    const others = hidden.map((one) => item(one.name, () => api.kwe_setWorksheetHidden(one.index, false)));
    const items: MenuItemOptions[] = [
      item(t.textInsert, () => api.kwe_addWorksheet(index)),
      item(t.textRename, () => this.rename(index)),
      item(t.textCopy, () => api.kwe_copyWorksheet(index)),
      item(t.textDelete, () => api.kwe_deleteWorksheet(index), !canHide),
      { caption: t.textColor, menu: this.makeColors(api, index) },
      divider,
      item(t.textMove, () => showMoveSheetDialog(api, index)),
      move(t.textMoveLeft, -1),
      move(t.textMoveRight, 1),
      divider,
      {
        ...item(t.textProtect, () => toggleSheetProtection(api)),
        checkable: true,
        checked: api.kwe_isSheetProtected(),
      },
      item(t.textHide, () => api.kwe_setWorksheetHidden(index, true), !canHide),
      ...(others.length
        ? [{ caption: t.textShow, menu: choose(new Menu({ menuAlign: 'tl-tr', items: others })) }]
        : []),
    ];
    this.sheets = choose(new Menu({ items }));
    this.show(this.sheets, x, y);
  }

  /** The entries of a control from which one is chosen. */
  private showEntries(
    x: number,
    y: number,
    entries: readonly string[],
    chosen: readonly number[],
    choose: (row: number) => void,
    /** Further entries are scrolled to. */
    lines?: number,
  ): void {
    // An empty menu is never shown.
    if (!entries.length) return;
    // Cut from the end, so the value of an entry is still its row in the full list; `chosen` and
    // `choose` count the same way. An entry without text gets a space as its caption.
    const items = entries.slice(0, mostValues).map((caption, value) => {
      const checked = chosen.includes(value);
      return { caption: caption || ' ', value, checkable: true, checked };
    });
    const menu = new Menu({ search: true, items });
    menu.on('item:click', (_menu: Menu, { value }: MenuItem) => {
      choose(Number(value));
      NotificationCenter.trigger('edit:complete');
    });
    // Shows the menu once to measure it, because the height of an entry isn't known before. With
    // entries of 20 pixels, 4 above the first and 8 lines, the limit is 8 * 20 + 2 * 4 = 168.
    // `show` then places it again and takes the limit into account.
    if (lines) {
      menu.showAt(x, y);
      const { offsetHeight, offsetTop } = menu.menuRoot.querySelector('li')!;
      menu.options.maxHeight = lines * offsetHeight + 2 * offsetTop;
    }
    this.show(menu, x, y);
    // In a long list the chosen one is seen, and keys go on from there.
    menu.items[chosen[0] ?? -1]?.link?.focus();
  }

  /** The values that a cell can be chosen from. */
  private showList(x: number, y: number): void {
    const { api } = this;
    if (!api) return;
    // Values past the limit are left out without a message.
    const values = api.kwe_getList().slice(0, mostValues);
    const choices = values.map((value) => ({ caption: value, run: () => api.kwe_chooseFromList(value) }));
    // Only when there is nothing to choose from does a cell in the row of totals offer the kinds
    // of totals instead.
    if (choices.length === 0 && api.kwe_isTotalCell())
      choices.push(...tableTotals().map(({ caption, run }) => ({ caption, run: () => run(api) })));
    // Nothing is shown where there is neither a list nor a total.
    if (choices.length === 0) return;
    // The value of an entry is the function itself, so values and totals are run by the same
    // listener.
    const menu = new Menu({ search: true, items: choices.map(({ caption, run }) => ({ caption, value: run })) });
    menu.on('item:click', (_menu: Menu, { value }: MenuItem) => {
      (value as () => void)();
      NotificationCenter.trigger('edit:complete');
    });
    this.show(menu, x, y);
  }

  /** Says why an entry is wrong. Where it may stay all the same, people decide. */
  private showInvalidEntry({ errorStyle, title, text }: EntryMessage, proceed: (() => void) | null): void {
    const msg = text || t.errorEntry;
    // `proceed` is run after a yes and nothing else; it is null where the entry can't stay. The
    // keys go back to the sheet either way.
    const callback = (result: string): void => {
      if (result === 'yes') proceed?.();
      NotificationCenter.trigger('edit:complete');
    };
    // Spreading an empty string adds nothing, so without a title the key is missing altogether.
    const options = { msg, callback, ...(title && { title }) };
    // Any style besides these two asks whether to keep the entry, with no as the primary button,
    // so that a hasty answer doesn't keep a wrong value.
    if (errorStyle === EDataValidationErrorStyle.Stop) error(options);
    else if (errorStyle === EDataValidationErrorStyle.Information) info(options);
    else warning({ ...options, msg: `${msg}\n${t.textKeepEntry}`, buttons: ['yes', 'no'], primary: 'no' });
  }

  /** Other ways to fill the cells that were just filled. */
  private showFillTypes(x: number, y: number): void {
    const { api } = this;
    if (!api) return;
    // Relies on the number of a fill type being its place among these keys: type 0 takes the first
    // name, and the caption is the text of that name.
    const names = Object.keys(c_oKweFillType) as (keyof typeof c_oKweFillType)[];
    const items = api.kwe_getFillTypes().map((type) => ({ caption: t[names[type]!], value: type }));
    const menu = new Menu({ items });
    menu.on('item:click', (_menu: Menu, { value }: MenuItem) => {
      api.kwe_fillOtherwise(value as c_oKweFillType);
      NotificationCenter.trigger('edit:complete');
    });
    this.show(menu, x, y);
  }

  /** The colours of a sheet's tab. */
  private makeColors(api: Api, index: number): ColorMenu {
    // `transparent` adds the choice of having no colour, which is handed on as null below.
    const colors = new ColorMenu({ menuAlign: 'tl-tr', palette: { transparent: true } });
    // The palette is filled with the theme colours at each making, and as the menu of sheets is
    // always new, they are those of the present workbook.
    colors.updateColors(themeColorsOf(api));
    colors.on('color:select', (_menu: ColorMenu, color: PaletteColor) =>
      api.kwe_setTabColor(index, color === 'transparent' ? null : ThemeColor.getRgbColor(color)),
    );
    return colors;
  }

  private rename(index: number): void {
    const { api } = this;
    if (!api) return;
    // The dialog gets the present name, a test whether a name may be used, and the renaming
    // itself; both functions are bound to the sheet's place when the dialog opens.
    new RenameSheetDialog(
      api.kwe_getWorksheetName(index),
      (name) => api.kwe_canNameWorksheet(index, name),
      (name) => api.kwe_renameWorksheet(index, name),
    ).show();
  }
}
