/*
 * Describes the page layout menus as tables of rows and connects them to the editor. A row holds
 * its caption, its command and optional tests for being ticked or offered; the tables are plain
 * constants that receive the api as an argument and keep no state. In onLaunch the controller
 * makes new buttons for some tables and appends others to menus the toolbar already has. fill()
 * does both, runs the commands on a click and evaluates the tests each time a menu is about to
 * show.
 */
import {
  c_oKweLineNumberRestartType,
  c_oKweSectionApplyType,
  c_oKweSectionBreakType,
} from '#pravik/common/base/codes/binary/documentProperties.ts';
import { CDocumentColumnsProps } from '#pravik/word/sections/CDocumentColumnsProps.ts';
import type { Button } from '../../../../common/main/lib/component/Button.ts';
import { loadDialog } from '../../../../common/main/lib/component/loadPart.ts';
import { Menu } from '../../../../common/main/lib/component/menus/Menu.ts';
import type { MenuItem } from '../../../../common/main/lib/component/menus/MenuItem.ts';
import { Controller } from '../../../../common/main/lib/core/Controller.ts';
import type { TextEditorApi } from '../engine.ts';
import { pageTexts as t } from '../view/pages/texts.ts';
import type { Toolbar } from '../view/Toolbar.ts';

declare module '../../../../common/main/lib/core/Application.ts' {
  interface ApplicationControllers {
    Sections: Sections;
  }
}

/** A row of a menu: what it does, whether that holds now, and whether it can be done here. */
interface Row {
  /** The key of its text: the translations come after this. */
  caption: keyof typeof t | '--';
  /**
   * A separator has no run, and fill() uses that to ignore it.
   */
  run?(api: TextEditorApi): unknown;
  /**
   * The mere presence of isOn makes the item checkable, so leave it out for plain commands.
   */
  isOn?(api: TextEditorApi): boolean;
  isOffered?(api: TextEditorApi): boolean;
}
const line: Row = { caption: '--' };

const { NextPage, Continuous, EvenPage, OddPage } = c_oKweSectionBreakType;
/** Columns that differ by less are the same, in millimetres. */
const sameWidth = 1;
const large = 'btn-toolbar x-huge icon-top';

const sectionThat = (caption: Row['caption'], type: number): Row => ({
  caption,
  run: (api) => api.kwe_AddSectionBreak(type),
  // Section breaks ask canAddBreak with true, page and column breaks without an argument: the
  // answers may differ at the same cursor.
  isOffered: (api) => api.kwe_canAddBreak(true),
});

const breaks: readonly Row[] = [
  { caption: 'mniPageBreak', run: (api) => api.put_AddPageBreak(), isOffered: (api) => api.kwe_canAddBreak() },
  { caption: 'mniColumnBreak', run: (api) => api.put_AddColumnBreak(), isOffered: (api) => api.kwe_canAddBreak() },
  line,
  sectionThat('mniSectionNext', NextPage),
  sectionThat('mniSectionHere', Continuous),
  sectionThat('mniSectionEven', EvenPage),
  sectionThat('mniSectionOdd', OddPage),
];

const numbersThat = (caption: Row['caption'], restart: number): Row => ({
  caption,
  run: (api) => api.kwe_SetLineNumbers(c_oKweSectionApplyType.Current, { Restart: restart }),
  // With numbering off there is no Restart to compare, so none of these rows is ticked and
  // 'textNone' is.
  isOn: (api) => api.kwe_GetLineNumbers()?.Restart === restart,
});

const lineNumbers: readonly Row[] = [
  {
    caption: 'textNone',
    run: (api) => api.kwe_SetLineNumbers(c_oKweSectionApplyType.Current, null),
    isOn: (api) => !api.kwe_GetLineNumbers(),
  },
  numbersThat('textContinuous', c_oKweLineNumberRestartType.Continuous),
  numbersThat('textEachPage', c_oKweLineNumberRestartType.NewPage),
  numbersThat('textEachSection', c_oKweLineNumberRestartType.NewSection),
  line,
  {
    caption: 'mniNoNumbers',
    // This row is a switch: it reads the present state and sets the opposite.
    run: (api) => api.kwe_setWithoutLineNumbers(!api.kwe_isWithoutLineNumbers()),
    isOn: (api) => api.kwe_isWithoutLineNumbers(),
  },
  line,
  {
    caption: 'mniLineNumbers',
    async run(api) {
      const part = await loadDialog(() => import('../view/pages/LineNumbersDialog.ts'));
      if (part) new part.LineNumbersDialog(api).show();
    },
  },
];

/**
 * Missing settings count as no hyphenation, which ticks 'textNone'.
 */
const isDivided = (api: TextEditorApi): boolean => api.kwe_getAutoHyphenationSettings()?.isAutoHyphenation() === true;

const hyphenation: readonly Row[] = [
  { caption: 'textNone', run: (api) => api.kwe_setAutoHyphenation(false), isOn: (api) => !isDivided(api) },
  { caption: 'textAutomatic', run: (api) => api.kwe_setAutoHyphenation(true), isOn: isDivided },
  line,
  {
    caption: 'mniHyphenation',
    async run(api) {
      const part = await loadDialog(() => import('../view/pages/HyphenationDialog.ts'));
      if (part) new part.HyphenationDialog(api).show();
    },
  },
];

/**
 * Starts with a separator because these rows are appended below the margins and the page sizes.
 */
const pageSettings: readonly Row[] = [
  line,
  {
    caption: 'mniPageSettings',
    async run(api) {
      const part = await loadDialog(() => import('../view/pages/PageSettingsDialog.ts'));
      if (part) new part.PageSettingsDialog(api).show();
    },
  },
];

const background: readonly Row[] = [
  {
    caption: 'mniWatermark',
    async run(api) {
      const part = await loadDialog(() => import('../view/pages/WatermarkDialog.ts'));
      if (part) new part.WatermarkDialog(api).show();
    },
  },
  {
    caption: 'mniBackground',
    async run(api) {
      const part = await loadDialog(() => import('../view/pages/PageBackgroundDialog.ts'));
      if (part) new part.PageBackgroundDialog(api).show();
    },
  },
];

/** Two columns, one of them as broad as two thirds of the text. */
function unequalColumns(caption: Row['caption'], isNarrowFirst: boolean): Row {
  const widthsOf = (columns: CDocumentColumnsProps): [number, number] => {
    // The gap is taken off before dividing. With a total of 171 and a gap of 12, 159 / 3 gives 53,
    // so the columns are 53 and 106 wide.
    const narrow = (columns.get_TotalWidth() - columns.get_Space()) / 3;
    return isNarrowFirst ? [narrow, 2 * narrow] : [2 * narrow, narrow];
  };
  return {
    caption,
    isOn(api) {
      const columns = api.kwe_GetColumnsProps();
      // The count must be tested before the widths are compared, since get_Col(index)! relies on
      // both columns being there.
      if (!columns || columns.get_EqualWidth() || columns.get_ColsCount() !== 2) return false;
      // For a wanted width of 53, a column of 53.4 still matches, while one of 54 is off by
      // exactly 1 and does not.
      return widthsOf(columns).every((width, index) => Math.abs(width - columns.get_Col(index)!.get_W()) < sameWidth);
    },
    run(api) {
      const columns = api.kwe_GetColumnsProps();
      if (!columns) return;
      const space = columns.get_Space();
      const widths = widthsOf(columns);
      // A fresh object is filled instead of the one that was read; the gap and the separator
      // setting are carried over so that only the widths change.
      const wanted = new CDocumentColumnsProps();
      wanted.put_EqualWidth(false);
      wanted.put_Sep(columns.get_Sep());
      wanted.put_ColByValue(widths[0], space);
      // The second number is the space after the column, and nothing follows the last one.
      wanted.put_ColByValue(widths[1], 0);
      api.kwe_SetColumnsProps(wanted);
    },
  };
}

const columns: readonly Row[] = [
  unequalColumns('textColumnLeft', true),
  unequalColumns('textColumnRight', false),
  line,
  {
    caption: 'mniColumns',
    async run(api) {
      const part = await loadDialog(() => import('../view/pages/ColumnsDialog.ts'));
      if (part) new part.ColumnsDialog(api).show();
    },
  },
];

/** Sections of a text: how they begin, their line numbers and columns, and the division of words. */
export class Sections extends Controller {
  private api: TextEditorApi | null = null;
  private toolbar!: Toolbar;

  override onLaunch(): void {
    const toolbar = this.getApplication().getController('Toolbar')!.toolbar;
    this.toolbar = toolbar;
    const button = (name: string, icon: string, hint: string, caption: string, rows: readonly Row[]): Button =>
      toolbar.addButton(name, icon, hint, { cls: large, caption, menu: this.fill(new Menu({ items: [] }), rows) });
    button('breaks', 'btn-pagebreak', t.tipBreaks, t.capBreaks, breaks);
    button('linenumbers', 'btn-line-numbers', t.tipLineNumbers, t.capLineNumbers, lineNumbers);
    button('hyphenation', 'btn-hyphenation', t.tipHyphenation, t.capHyphenation, hyphenation);
    button('background', 'btn-watermark', t.tipBackground, t.capBackground, background);
    // These menus belong to the toolbar and have their own items, so fill() adds to them instead
    // of replacing anything.
    for (const { menu } of [toolbar.btnPageMargins, toolbar.btnPageSize]) this.fill(menu as Menu, pageSettings);
    this.fill(toolbar.btnColumns.menu as Menu, columns);
  }

  setApi(api: TextEditorApi): this {
    this.api = api;
    return this;
  }

  /** Adds rows to a menu. */
  private fill(menu: Menu, rows: readonly Row[]): Menu {
    // Remembers where the new rows begin. If a menu already has 5 items, the two rows of
    // pageSettings become items 5 and 6, and the slice below maps them back to rows 0 and 1.
    const first = menu.items.length;
    for (const { caption, isOn } of rows)
      menu.addItem({
        caption: caption === '--' ? caption : t[caption],
        checkable: isOn !== undefined,
        allowDepress: false,
      });
    const items = menu.items.slice(first);
    menu.on('item:click', (_menu: Menu, item: MenuItem) => {
      // For an item that was there before, indexOf gives -1 and rows[-1] is undefined, so its
      // click is left to the toolbar's own handler.
      const command = rows[items.indexOf(item)]?.run;
      if (command && this.api && !this.api.isViewMode) command(this.api);
      // Completes the toolbar even if view mode held the command back, but not for separators or
      // items of others. Commands that load a dialog are not awaited, so this comes before the
      // dialog opens.
      if (command) this.toolbar.complete();
    });
    menu.on('show:before', () => {
      const { api } = this;
      if (!api) return;
      for (const [index, { isOn, isOffered }] of rows.entries()) {
        // Ticks and locks are computed from the document on each opening, so nothing has to be
        // kept in step while the menu is closed. Rows without a test keep the state they have.
        if (isOn) items[index]!.setChecked(isOn(api), true);
        if (isOffered) items[index]!.setDisabled(!isOffered(api));
      }
    });
    return menu;
  }
}
