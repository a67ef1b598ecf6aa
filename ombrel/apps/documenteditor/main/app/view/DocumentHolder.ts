/*
 * Builds the context menus over the document and reports what is chosen in them as events.
 * createMenus has to run before the methods for spelling and for ticking a language, as these
 * reach into its items; only setLanguages can come earlier and then keeps its list. Most items
 * carry a command name as their value, which onCommand passes on in "command". Suggestions and
 * languages go their own ways: a suggestion calls the engine directly, a language fires
 * "language". For spelling, showSpelling sets the word and addWordVariants then fills in its
 * suggestions.
 */
import { addEquationMenu } from '../../../../common/main/app/view/equationElementMenu.ts';
import { BaseView } from '../../../../common/main/lib/component/BaseView.ts';
import { Menu } from '../../../../common/main/lib/component/menus/Menu.ts';
import { MenuItem, type MenuItemOptions } from '../../../../common/main/lib/component/menus/MenuItem.ts';
import type { MenuSimple, SimpleItem } from '../../../../common/main/lib/component/menus/MenuSimple.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import { advancedTexts } from '../../../../common/main/lib/view/advanced/texts.ts';
import type { TextEditorApi } from '../engine.ts';
import { languageMenu } from './languageMenu.ts';
import { PlaceItems } from './placeItems.ts';

const t = texts('DE.Views.DocumentHolder', {
  textCut: 'Cut',
  textCopy: 'Copy',
  textPaste: 'Paste',
  textSelectAll: 'Select all',
  textOpenLink: 'Open',
  textMore: 'More commands',
  langText: 'Language',
  noSpellVariantsText: 'No suggestions',
  moreText: 'More suggestions',
  spellcheckText: 'Spelling',
  ignoreSpellText: 'Ignore',
  ignoreAllSpellText: 'Ignore all',
  addToDictionaryText: 'Add to dictionary',
  wordCountText: 'Word count',
  advancedParagraphText: 'Paragraph settings…',
  advancedListText: 'List settings…',
  insertText: 'Insert',
  insertRowAboveText: 'Row above',
  insertRowBelowText: 'Row below',
  insertColumnLeftText: 'Column left',
  insertColumnRightText: 'Column right',
  deleteText: 'Delete',
  deleteRowText: 'Row',
  deleteColumnText: 'Column',
  deleteTableText: 'Table',
  selectText: 'Select',
  cellText: 'Cell',
  mergeCellsText: 'Merge cells',
  splitCellsText: 'Split cell…',
  splitTableText: 'Split table',
  advancedTableText: 'Table settings…',
  formulaText: 'Formula…',
  hyperlinkText: 'Link…',
  openHyperlinkText: 'Open link',
  removeHyperlinkText: 'Remove link',
  addCommentText: 'Add comment',
});

export { t as menuTexts };

/** What the engine knows of the misspelled word at the cursor. */
export interface SpellObject {
  get_Checked(): boolean;
  /**
   * Null counts as an empty list when the suggestions are shown.
   */
  get_Variants(): readonly string[] | null;
}

export interface TextLanguage {
  value: string;
  displayValue: string;
  displayValueEn: string;
  code: number;
  spellcheck?: boolean;
}

/**
 * Of five suggestions, those at 0, 1 and 2 stand in the menu and those at 3 and 4 behind "more".
 */
const firstVariants = 3;

/**
 * The value is the name that "command" later carries. Without an icon the key is left out
 * altogether, not set to undefined.
 */
const command = (caption: string, value: string, iconCls?: string): MenuItemOptions => ({
  caption,
  value,
  ...(iconCls && { iconCls }),
});
const divider: MenuItemOptions = { caption: '--' };

/** The menus over the document: one for text, one for tables. "command" (name) tells what was chosen. */
export class DocumentHolder extends BaseView {
  api: TextEditorApi | null = null;
  /**
   * Null until createMenus has run, which takes this field as the sign that the menus exist.
   */
  textMenu: Menu | null = null;
  tableMenu: Menu | null = null;
  /**
   * Like the other items declared with "!", undefined until createMenus has run, whatever the type
   * says.
   */
  menuSpellPara!: MenuItem;
  menuSpellMorePara!: MenuItem;
  menuSpellTable!: MenuItem;
  menuSpellMoreTable!: MenuItem;
  menuSpellCheckTable!: MenuItem;
  /** What else can be done about a misspelled word, in the menu of texts and in that of tables. */
  spellCommandsPara: MenuItem[] = [];
  spellCommandsTable: MenuItem[] = [];
  /** On a phone, where the status bar has no room. */
  menuWordCount!: MenuItem;
  menuHyperlinkRemove!: MenuItem;
  /** In the menu of texts and in that of tables. */
  menuAddComment: MenuItem[] = [];
  menuSplitTable!: MenuItem;
  menuFormula!: MenuItem;
  /** What concerns the list and the field at the cursor, in the menu of texts and in that of tables. */
  placeItems: PlaceItems[] = [];
  langParaMenu!: MenuItem;
  langTableMenu!: MenuItem;
  /**
   * Kept after the menu is filled, because the engine gets it back together with the chosen
   * suggestion.
   */
  _currentSpellObj: SpellObject | null = null;
  /**
   * Greys out the suggestions and "more"; it is read when addWordVariants makes them, so a later
   * change does not reach items already there.
   */
  _currentParaObjDisabled = false;
  /**
   * Holds languages only while they wait for the menus; undefined once they are in.
   */
  _langs: readonly TextLanguage[] | undefined;

  constructor(el: HTMLElement) {
    super({ alias: 'DocumentHolder', el } as object);
  }

  get cmpEl(): HTMLElement {
    return this.el;
  }

  #readingMenu: Menu | null = null;
  /** For who changes no more than comments, if that. */
  readingMenu(canComment: boolean): Menu {
    // Made on first use and kept, apart from createMenus, so a reader's page need not build the
    // menus for editing.
    this.#readingMenu ??= this.makeMenu([
      command(t.openHyperlinkText, 'open'),
      command(t.textCopy, 'copy', 'btn-copy'),
      command(t.textSelectAll, 'selectall', 'btn-select-all'),
      command(t.addCommentText, 'comment', 'btn-add-comment'),
    ]);
    // Set at each call, since the kept menu may have been asked for with another right before.
    this.#readingMenu.items.find(({ value }) => value === 'comment')?.setVisible(canComment);
    return this.#readingMenu;
  }

  /** The menus are made when the first one opens. */
  createMenus(): void {
    if (this.textMenu) return;
    const clipboard = [
      command(t.textCut, 'cut', 'btn-cut'),
      command(t.textCopy, 'copy', 'btn-copy'),
      command(t.textPaste, 'paste', 'btn-paste'),
    ];
    // These are functions because the menus for texts and for tables need items of their own,
    // which are shown and hidden separately.
    const noVariants = (): MenuItem => new MenuItem({ caption: t.noSpellVariantsText, disabled: true, visible: false });
    const more = (): MenuItem => new MenuItem({ caption: t.moreText, menu: new Menu(), visible: false });
    const language = (): MenuItem => {
      const menu = languageMenu('tl-tr', 300);
      // The whole item is passed on and not only its value, so a listener can also read the code
      // and the captions that setLanguages put there.
      menu.on('item:click', (_menu: MenuSimple, item: SimpleItem) => this.fireEvent('language', [item]));
      return new MenuItem({ caption: t.langText, iconCls: 'btn-ic-doclang', menu });
    };
    // The divider is hidden and shown with the commands, so no line is left at the top when no
    // word is misspelled.
    const spellCommands = (): MenuItem[] =>
      [
        command(t.ignoreSpellText, 'spell:ignore'),
        command(t.ignoreAllSpellText, 'spell:ignoreall'),
        command(t.addToDictionaryText, 'spell:add'),
        divider,
      ].map((options) => new MenuItem({ ...options, visible: false }));
    this.menuSpellPara = noVariants();
    this.menuSpellMorePara = more();
    this.spellCommandsPara = spellCommands();
    this.menuWordCount = new MenuItem({ ...command(t.wordCountText, 'words', 'btn-word-count'), visible: false });
    this.langParaMenu = language();
    const paragraph = [
      command(t.advancedParagraphText, 'paragraph', 'btn-paragraph'),
      command(t.advancedListText, 'list', 'btn-setmarkers'),
    ];
    this.menuHyperlinkRemove = new MenuItem({ ...command(t.removeHyperlinkText, 'remove_Hyperlink'), visible: false });
    // Item 0 goes into the menu of texts and item 1 into that of tables; placeItems below is split
    // the same way.
    this.menuAddComment = [0, 1].map(
      () => new MenuItem({ ...command(t.addCommentText, 'comment', 'btn-add-comment'), visible: false }),
    );
    const all = command(t.textSelectAll, 'selectall', 'btn-select-all');
    this.placeItems = [0, 1].map(() => new PlaceItems((item) => this.onCommand(item)));
    this.textMenu = this.makeMenu([
      this.menuSpellPara,
      this.menuSpellMorePara,
      ...this.spellCommandsPara,
      ...clipboard,
      all,
      divider,
      ...this.placeItems[0]!.items,
      command(t.openHyperlinkText, 'open'),
      command(t.hyperlinkText, 'link', 'btn-inserthyperlink'),
      this.menuHyperlinkRemove,
      this.menuAddComment[0]!,
      ...paragraph,
      this.langParaMenu,
      this.menuWordCount,
    ]);

    this.menuSpellTable = noVariants();
    this.menuSpellMoreTable = more();
    // Nothing follows them there.
    this.spellCommandsTable = spellCommands().slice(0, -1);
    this.langTableMenu = language();
    // In tables the spelling items stand in a submenu of this one item, so showing or hiding it
    // covers them together.
    this.menuSpellCheckTable = new MenuItem({
      caption: t.spellcheckText,
      iconCls: 'btn-ic-docspell',
      visible: false,
      menu: this.subMenu([this.menuSpellTable, this.menuSpellMoreTable, ...this.spellCommandsTable]),
    });
    this.menuSplitTable = new MenuItem(command(t.splitTableText, 'SplitTable', 'btn-border-in'));
    this.menuFormula = new MenuItem({ ...command(t.formulaText, 'formula', 'btn-field'), visible: false });
    this.tableMenu = this.makeMenu([
      ...clipboard,
      divider,
      ...this.placeItems[1]!.items,
      {
        caption: t.insertText,
        menu: this.subMenu([
          command(t.insertRowAboveText, 'addRowAbove'),
          command(t.insertRowBelowText, 'addRowBelow'),
          command(t.insertColumnLeftText, 'addColumnLeft'),
          command(t.insertColumnRightText, 'addColumnRight'),
        ]),
      },
      {
        caption: t.deleteText,
        menu: this.subMenu([
          command(t.deleteRowText, 'remRow'),
          command(t.deleteColumnText, 'remColumn'),
          command(t.deleteTableText, 'remTable'),
        ]),
      },
      {
        caption: t.selectText,
        menu: this.subMenu([
          command(t.deleteRowText, 'selectRow'),
          command(t.deleteColumnText, 'selectColumn'),
          command(t.cellText, 'selectCell'),
          command(t.deleteTableText, 'selectTable'),
        ]),
      },
      command(t.mergeCellsText, 'MergeCells', 'btn-merge-cells'),
      command(t.splitCellsText, 'split', 'btn-split-cells'),
      this.menuSplitTable,
      command(t.advancedTableText, 'tablesettings', 'btn-inserttable'),
      command(advancedTexts.textAdvanced, 'tableadvanced'),
      this.menuFormula,
      command(t.openHyperlinkText, 'open'),
      this.menuAddComment[1]!,
      divider,
      this.menuSpellCheckTable,
      ...paragraph,
      this.langTableMenu,
    ]);
    // Languages that came before the menus are put in now. This has to follow the making of both
    // language items, or setLanguages would only store the list again.
    if (this._langs) this.setLanguages();
  }

  /**
   * A submenu gets a listener of its own, which leads to the same onCommand as that of the menu
   * around it.
   */
  private subMenu(items: readonly (MenuItem | MenuItemOptions)[]): Menu {
    const menu = new Menu({ menuAlign: 'tl-tr', items });
    menu.on('item:click', (_menu: Menu, item: MenuItem) => this.onCommand(item));
    return menu;
  }

  private makeMenu(items: readonly (MenuItem | MenuItemOptions)[]): Menu {
    const menu = new Menu({ cls: 'shifted-right', items });
    menu.on('item:click', (_menu: Menu, item: MenuItem) => this.onCommand(item));
    return menu;
  }

  /**
   * Items without a text as value, such as those that only open a submenu, fire nothing.
   * Suggestions have no value either; their own click handler does the work.
   */
  private onCommand({ value }: MenuItem): void {
    if (typeof value === 'string') this.fireEvent('command', [value]);
  }

  // Spelling

  /** Offers what can be done about the word at the cursor, or nothing where that is right. */
  showSpelling(found: SpellObject | null): void {
    // Null means that there is nothing to correct. The suggestions of the last word are then
    // cleared from both menus in either case, so none of them can be applied to another word.
    this._currentSpellObj = found;
    for (const isParagraph of [true, false]) this.clearWordVariants(isParagraph);
    // These stay hidden even for a misspelled word until addWordVariants knows whether there are
    // suggestions.
    for (const item of [this.menuSpellPara, this.menuSpellTable, this.menuSpellMorePara, this.menuSpellMoreTable])
      item.setVisible(false);
    for (const item of [...this.spellCommandsPara, ...this.spellCommandsTable, this.menuSpellCheckTable])
      item.setVisible(found !== null);
  }

  /** The first suggestions stand in the menu itself, the others behind "more". */
  addWordVariants(isParagraph = this.textMenu?.isVisible()): void {
    // Suggestions are only put in while one of the menus is open. Without an argument, the open
    // menu decides which of the two is filled.
    const { textMenu, tableMenu } = this;
    if (!textMenu || !(textMenu.isVisible() || tableMenu?.isVisible())) return;
    // Clearing first lets this be called again for the same word without showing suggestions
    // twice.
    this.clearWordVariants(isParagraph);
    const more = isParagraph ? this.menuSpellMorePara : this.menuSpellMoreTable;
    const none = isParagraph ? this.menuSpellPara : this.menuSpellTable;
    // For texts the suggestions go into the menu itself, for tables into the submenu for spelling.
    const target = isParagraph ? textMenu : (this.menuSpellCheckTable.menu as Menu);
    const variants = this._currentSpellObj?.get_Variants() ?? [];
    const disabled = this._currentParaObjDisabled;
    // With no suggestions a disabled item says so, and "more" disappears.
    if (!variants.length) {
      more.setVisible(false);
      none.setCaption(t.noSpellVariantsText);
      none.setVisible(true);
      return;
    }
    more.setVisible(variants.length > firstVariants);
    more.setDisabled(disabled);
    for (const [index, word] of variants.entries()) {
      const item = new MenuItem({ caption: word, spellword: true, disabled });
      item.on('click', () => {
        // The spelling object is read at the click, not when the item was made, so it is the one
        // showSpelling stored last.
        this.api?.kwe_replaceMisspelledWord(word, this._currentSpellObj);
        this.fireEvent('editcomplete', this);
      });
      // Inserting at the index puts the first three at the very top in the engine's order, above
      // the items that were there; the fourth and later ones are appended to the submenu.
      if (index < firstVariants) target.insertItem(index, item);
      else (more.menu as Menu).addItem(item);
    }
    none.setVisible(false);
  }

  /**
   * Needs the menus to exist. An argument left out means the menu of tables.
   */
  clearWordVariants(isParagraph?: boolean): void {
    const menu = isParagraph ? this.textMenu : (this.menuSpellCheckTable.menu as Menu);
    // Suggestions are known by their `spellword` option, so the fixed items stay. The filter gives
    // a new array, so removing items does not disturb the loop.
    for (const item of (menu?.items ?? []).filter(({ options }) => options['spellword'])) menu?.removeItem(item);
    const more = isParagraph ? this.menuSpellMorePara : this.menuSpellMoreTable;
    (more.menu as Menu).removeAll();
  }

  // Equations

  /** Puts what can be changed of the equation's element at the cursor into a menu, and answers how many items that are. */
  addEquationMenu(equationMenu: Menu, insertIdx: number): number {
    // Without an engine nothing is inserted, and 0 tells the caller that its places have not
    // moved.
    if (!this.api) return 0;
    // The chosen change runs first and "editcomplete" follows, so listeners hear of it after the
    // engine was called.
    return addEquationMenu(equationMenu, insertIdx, this.api, (command) => {
      command();
      this.fireEvent('editcomplete');
    });
  }

  // Languages

  setLanguages(langs: readonly TextLanguage[] | undefined = this._langs): void {
    // An empty list is ignored and leaves the languages shown so far in place.
    if (!langs?.length) return;
    // Before createMenus there is nothing to fill, so the list waits in `_langs`; a later list
    // replaces the waiting one.
    if (!this.langParaMenu || !this.langTableMenu) {
      this._langs = langs;
      return;
    }
    this._langs = undefined;
    // The items are made anew for each menu, so a tick in one is not shared with the other.
    for (const { menu } of [this.langParaMenu, this.langTableMenu]) {
      const items = langs.map(({ displayValue, displayValueEn, value, code, spellcheck }) => ({
        caption: displayValue,
        captionEn: displayValueEn,
        value,
        code,
        spellcheck,
        checkable: true,
      }));
      (menu as unknown as MenuSimple).resetItems(items);
    }
  }

  /** Ticks the language of the text; none where the text has several. */
  showLanguage(shown: number | undefined): void {
    for (const { menu } of [this.langParaMenu, this.langTableMenu]) {
      const languages = menu as unknown as MenuSimple;
      // The language is found by its code, not by its place. Where no code matches, findIndex
      // gives -1, and setChecked gets a place that no item has.
      const place = languages.items.findIndex(({ code }) => code === shown);
      languages.setChecked(place, true, true);
    }
  }
}
