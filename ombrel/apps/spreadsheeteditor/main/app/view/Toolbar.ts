/*
 * Builds the ribbon of the spreadsheet editor and decides which of its controls can be used for
 * the current selection. The tabs are made first and give the base class their headers and panels;
 * the panels contain named slots, and the constructor then puts a button or field into each slot
 * by its name. Buttons are kept in maps by name, and those made from a command also lead back to
 * it, so that others can connect them to actions. At the end the controls are sorted into cells,
 * letters and paragraphs, and offer locks or frees each of these groups as a whole.
 */
import { c_oKweBorderStyles } from '#pravik/common/base/codes/cellFormatting.ts';
import { c_oKweNumFormatType as types } from '#pravik/common/numbers/constants.ts';
import { RibbonBar } from '../../../../common/main/app/view/RibbonBar.ts';
import {
  borderKinds,
  buttonOptions,
  ribbonButton,
  type ToolbarButtonName,
} from '../../../../common/main/app/view/toolbar/homeControls.ts';
import { group, line, panel } from '../../../../common/main/app/view/toolbar/panels.ts';
import { toolbarTexts } from '../../../../common/main/app/view/toolbar/texts.ts';
import { Button } from '../../../../common/main/lib/component/Button.ts';
import type { ButtonColored } from '../../../../common/main/lib/component/ButtonColored.ts';
import { ColorMenu } from '../../../../common/main/lib/component/colors/ColorMenu.ts';
import type { ComboBox } from '../../../../common/main/lib/component/fields/ComboBox.ts';
import type { ComboBoxFonts } from '../../../../common/main/lib/component/fields/ComboBoxFonts.ts';
import { addIcons } from '../../../../common/main/lib/component/icons/sprite.ts';
import { Menu } from '../../../../common/main/lib/component/menus/Menu.ts';
import type { MenuItemOptions } from '../../../../common/main/lib/component/menus/MenuItem.ts';
import { html } from '../../../../common/main/lib/core/markup.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import { type Lockable, lockControls } from '../../../../common/main/lib/util/lockControls.ts';
import { cellCommands } from './cellCommands.ts';
import { sheetIcons } from './icons.ts';
import { dataTab } from './tabs/dataTab.ts';
import { drawTab } from './tabs/drawTab.ts';
import { formulasTab } from './tabs/formulasTab.ts';
import { homeCommands } from './tabs/homeCommands.ts';
import { insertTab } from './tabs/insertTab.ts';
import { layoutTab } from './tabs/layoutTab.ts';
import { pivotTab } from './tabs/pivotTab.ts';
import { type Command, panelOf, type RibbonTab } from './tabs/RibbonTab.ts';
import { reviewTab } from './tabs/reviewTab.ts';
import { tableTab } from './tabs/tableTab.ts';
import { viewTab } from './tabs/viewTab.ts';

const t = texts('SSE.Views.Toolbar', {
  tipAlignTop: 'Align top',
  tipAlignMiddle: 'Align middle',
  tipAlignBottom: 'Align bottom',
  tipWrap: 'Wrap text',
  tipMerge: 'Merge and center',
  textMergeCenter: 'Merge and center',
  textMergeAcross: 'Merge across',
  textMergeCells: 'Merge cells',
  textUnmerge: 'Unmerge cells',
  textThickBox: 'Thick outside borders',
  tipNumFormat: 'Number format',
  textMoreFormats: 'More formats…',
  textGeneral: 'General',
  textNumber: 'Number',
  textCurrency: 'Currency',
  textAccounting: 'Accounting',
  textDate: 'Date',
  textTime: 'Time',
  textPercent: 'Percentage',
  textFraction: 'Fraction',
  textScientific: 'Scientific',
  textText: 'Text',
  textCustom: 'Custom',
  tipPercent: 'Show as a percentage',
  tipThousands: 'Separate the thousands',
  tipIncDecimal: 'More decimal places',
  tipDecDecimal: 'Fewer decimal places',
  capInsert: 'Insert',
  tipInsert: 'Insert cells, rows or columns',
  capDelete: 'Delete',
  tipDelete: 'Delete cells, rows or columns',
  tipClear: 'Clear',
  tipSortUp: 'Sort from A to Z',
  tipSortDown: 'Sort from Z to A',
  tipFilter: 'Filter',
});

/** The number formats to choose from: their code, or the number of one that follows the user's culture. */
export const numberFormats: readonly {
  /**
   * A function, so that the text is looked up when the menu is built and not when the module is
   * loaded.
   */
  caption: () => string;
  value: string | number;
  /**
   * The kind of number that the format belongs to, for finding the caption of a format whose code
   * is not in this list.
   */
  type: types;
}[] = [
  { caption: () => t.textGeneral, value: 'General', type: types.General },
  { caption: () => t.textNumber, value: '#,##0.00', type: types.Number },
  { caption: () => t.textCurrency, value: 7, type: types.Currency },
  { caption: () => t.textAccounting, value: 44, type: types.Accounting },
  { caption: () => t.textDate, value: 14, type: types.Date },
  { caption: () => t.textTime, value: 'h:mm:ss', type: types.Time },
  { caption: () => t.textPercent, value: '0.00%', type: types.Percent },
  { caption: () => t.textFraction, value: '# ?/?', type: types.Fraction },
  { caption: () => t.textScientific, value: '0.00E+00', type: types.Scientific },
  { caption: () => t.textText, value: '@', type: types.Text },
];
/**
 * No entry of numberFormats has this caption, so it is offered on its own, as a function for the
 * same reason as theirs.
 */
export const customFormatCaption = (): string => t.textCustom;
/** What the menu has in the place of a format for the dialog with all of them. */
export const moreFormats = 'more';

/**
 * The order here is the order of the tabs after the file and home tabs. They are functions,
 * because each toolbar makes tabs of its own.
 */
const tabMakers = [insertTab, drawTab, layoutTab, formulasTab, dataTab, reviewTab, viewTab, tableTab, pivotTab];

/**
 * Buttons whose icon, hint and behavior come from buttonOptions. Here only their names are needed,
 * and each name is also that of the slot it goes to.
 */
const sharedNames = [
  ...[
    'cut',
    'copy',
    'paste',
    'copystyle',
    'incfont',
    'decfont',
    'bold',
    'italic',
    'underline',
    'strikeout',
    'superscript',
    'subscript',
  ],
  ...['decoffset', 'incoffset', 'alignleft', 'aligncenter', 'alignright', 'find', 'replace', 'zoomin', 'zoomout'],
] as ToolbarButtonName[];

/** The buttons that the document editor has not: icon, hint, caption, and whether each stays pressed. */
const ownButtons = {
  aligntop: ['btn-align-top', 'tipAlignTop', '', true],
  alignmiddle: ['btn-align-middle', 'tipAlignMiddle', '', true],
  alignbottom: ['btn-align-bottom', 'tipAlignBottom', '', true],
  wrap: ['btn-cell-wrap', 'tipWrap', '', true],
  percent: ['btn-percent', 'tipPercent', '', false],
  thousands: ['btn-thousands', 'tipThousands', '', false],
  decdecimal: ['btn-decdecimal', 'tipDecDecimal', '', false],
  incdecimal: ['btn-incdecimal', 'tipIncDecimal', '', false],
  sortup: ['btn-sort-up', 'tipSortUp', '', false],
  sortdown: ['btn-sort-down', 'tipSortDown', '', false],
  filter: ['btn-filter', 'tipFilter', '', true],
} as const satisfies Record<string, readonly [string, keyof typeof t, keyof typeof t | '', boolean]>;
/**
 * The keys of the buttons map. Buttons made from commands are not among them and are found by a
 * plain string in commandNames.
 */
export type SheetButtonName = ToolbarButtonName | keyof typeof ownButtons;

/** What the controls of the first tab change, and which of them are for that alone. */
export type ChangedContent = 'cells' | 'letters' | 'paragraphs';
/**
 * Looked up in buttons when the groups are made. A name without a button there would give
 * undefined, and the constructor would fail when it reads its options.
 */
const cellButtons = [
  'wrap',
  'percent',
  'thousands',
  'decdecimal',
  'incdecimal',
  'sortup',
  'sortdown',
  'filter',
] as const;
/**
 * Unlike the names above, these belong to commands and are looked up in commandNames, so they must
 * match keys of homeCommands or of the commands of a tab.
 */
const cellCommandNames = ['fillcells', 'cellstyles', 'homesum', 'rules'] as const;
/**
 * Each name belongs to one group only, so a button is not locked by one group and freed by
 * another.
 */
const letterButtons = [
  ...(['incfont', 'decfont', 'bold', 'italic', 'underline', 'strikeout'] as const),
  ...(['superscript', 'subscript'] as const),
];
const paragraphButtons = [
  ...(['alignleft', 'aligncenter', 'alignright'] as const),
  ...(['aligntop', 'alignmiddle', 'alignbottom'] as const),
  ...(['decoffset', 'incoffset'] as const),
];

/** The ribbon of the spreadsheet editor. */
export class Toolbar extends RibbonBar {
  readonly buttons = new Map<SheetButtonName, Button>();
  /** The buttons of the tabs that say what each of theirs does. */
  readonly commands = new Map<Button, Command>();
  /**
   * Finds the button of a command by its name. If two tabs used the same name, the later button
   * would replace the earlier one here, while commands would keep both.
   */
  private readonly commandNames = new Map<string, Button>();
  /**
   * Only the tabs that showTab has hidden; a tab that is not in here counts as shown, as all do at
   * the start.
   */
  private readonly hiddenTabs = new Set<string>();
  readonly cmbFontName: ComboBoxFonts;
  readonly cmbFontSize: ComboBox;
  readonly btnFontColor: ButtonColored;
  readonly btnFill: ButtonColored;
  readonly btnBorders: Button;
  /**
   * Made together with the other fields, right after super returns, so it is there when the menu
   * of the borders takes it in.
   */
  readonly borderColors = new ColorMenu({ auto: '000000' });
  readonly btnMerge: Button;
  readonly btnNumFormat: Button;
  readonly btnInsert: Button;
  readonly btnDelete: Button;
  readonly btnClear: Button;
  readonly ribbonTabs: readonly RibbonTab[];
  /**
   * The lists by which offer works. They are filled once at the end of the constructor, so a
   * control that is added later belongs to no group.
   */
  private readonly controlsFor: Readonly<Record<ChangedContent, readonly (Button | ComboBox)[]>>;

  /**
   * The order matters: the base class needs the tabs, the buttons need the slots of the base
   * class, and the groups need all buttons and fields.
   */
  constructor() {
    addIcons(sheetIcons);
    // The texts that the editors share, beside t with those of this toolbar alone.
    const d = toolbarTexts;
    // Their texts come with the language of the page.
    const ribbonTabs = tabMakers.map((make) => make());
    // The tabs are in a local variable, since this can't be used before the call. Headers and
    // panels, and later the commands, come from the same objects, so they fit together. Each word
    // in a group is the name of a slot that has to be filled below.
    super({
      alias: 'Toolbar',
      cls: 'document-toolbar',
      tabs: [
        { action: 'file', caption: d.textTabFile, extcls: 'x-lone', layoutname: 'toolbar-file', dataHintTitle: 'F' },
        { action: 'home', caption: d.textTabHome, dataHintTitle: 'H' },
        ...ribbonTabs.map(({ action, caption, dataHintTitle }) => ({ action, caption, dataHintTitle })),
      ],
      panels: html`${[
        panel('home', [
          group('cut copy print', 'paste copystyle clear'),
          line,
          group(
            'fontname fontsize incfont decfont',
            'bold italic underline strikeout superscript subscript fill fontcolor borders changecase',
          ),
          line,
          group(
            'aligntop alignmiddle alignbottom wrap turntext',
            'alignleft aligncenter alignright decoffset incoffset merge',
          ),
          line,
          group('numformat', 'percent thousands decdecimal incdecimal'),
          line,
          group('insert delete'),
          group('fillcells cellstyles', 'homesum rules'),
          line,
          group('sortup sortdown filter', 'find replace'),
        ]),
        ...ribbonTabs.map(panelOf),
      ]}`,
    });
    this.ribbonTabs = ribbonTabs;
    this.$bar.id = 'toolbar';
    // The shared buttons need no texts from here, as buttonOptions brings them along.
    for (const name of sharedNames)
      this.buttons.set(name, new Button({ ...buttonOptions(name), parentEl: this.slot(name) }));
    // An empty caption stays empty, because it is tested before the lookup. So "filter" gets its
    // icon, the hint "Filter", no caption, and stays pressed.
    for (const [name, [icon, hint, caption, isToggle]] of Object.entries(ownButtons)) {
      const options = ribbonButton(icon, t[hint], caption && t[caption], isToggle);
      this.buttons.set(name as SheetButtonName, new Button({ ...options, parentEl: this.slot(name) }));
    }
    // The commands of the home tab go first, then those of the other tabs in their order. Both
    // maps are filled here, one to get from a button to its command and one to get from a name to
    // the button.
    for (const commands of [homeCommands(), ...ribbonTabs.map((tab) => tab.commands)])
      for (const [name, command] of Object.entries(commands)) {
        const button = this.commandButton(name, command);
        this.commands.set(button, command);
        this.commandNames.set(name, button);
      }
    this.cmbFontName = this.fontNameField();
    this.cmbFontSize = this.fontSizeField();
    this.btnFontColor = this.colorButton('fontcolor', 'btn-fontcolor', d.tipFontColor, 'FF0000', {
      menu: true,
      auto: true,
    });
    this.btnFill = this.colorButton('fill', 'btn-paracolor', d.tipShade, 'FFFF00', {
      menu: true,
      palette: { transparent: true },
    });
    // The captions in borderKinds are keys of the shared texts, so they are looked up here to make
    // items for the menu.
    const kinds = borderKinds.map(([value, iconCls, caption]) => ({ value, iconCls, caption: d[caption] }));
    // A split button, so it has an action of its own beside the menu. The thick box is added by
    // hand after the shared kinds, and the colors open as a menu within the menu; they are the
    // same object as borderColors.
    this.btnBorders = this.menuButton('borders', 'btn-border-all', d.tipBorders, {
      split: true,
      menu: new Menu({
        items: [
          ...kinds,
          { value: 'thick', iconCls: 'btn-border-out', caption: t.textThickBox },
          { caption: '--' },
          { caption: d.textBorderColor, menu: this.borderColors },
        ],
      }),
    });
    // Can stay pressed like a toggle, to show that the selected cells are merged, and has the
    // other ways to merge in its menu.
    this.btnMerge = this.menuButton('merge', 'btn-merge-cells', t.tipMerge, {
      split: true,
      enableToggle: true,
      menu: new Menu({
        items: [
          { caption: t.textMergeCenter, value: 'center' },
          { caption: t.textMergeAcross, value: 'across' },
          { caption: t.textMergeCells, value: 'merge' },
          { caption: t.textUnmerge, value: 'unmerge' },
        ],
      }),
    });
    // Has a caption in place of an icon and starts with the general format. The value of an item
    // is a code, a number or moreFormats, so whoever handles a choice must test for moreFormats
    // before using the value as a format.
    this.btnNumFormat = this.menuButton('numformat', '', t.tipNumFormat, {
      caption: t.textGeneral,
      iconCls: '',
      menu: new Menu({
        items: [
          ...numberFormats.map(({ caption, value }) => ({ caption: caption(), value })),
          { caption: '--' },
          { caption: t.textMoreFormats, value: moreFormats },
        ],
      }),
    });
    // Makes the tall buttons with the icon above the caption. They open a menu with each press,
    // since they are not split.
    const large = (name: string, icon: string, hint: string, caption: string, items: MenuItemOptions[]): Button =>
      this.menuButton(name, icon, hint, { cls: 'btn-toolbar x-huge icon-top', caption, menu: new Menu({ items }) });
    this.btnInsert = large('insert', 'btn-cells-insert', t.tipInsert, t.capInsert, cellCommands('insert'));
    this.btnDelete = large('delete', 'btn-cells-delete', t.tipDelete, t.capDelete, cellCommands('delete'));
    this.btnClear = this.menuButton('clear', 'btn-clearstyle', t.tipClear, {
      menu: new Menu({ items: cellCommands('clear') }),
    });
    const { btnBorders, btnMerge, btnNumFormat, btnInsert, btnDelete, btnClear } = this;
    // The assertion holds only because all buttons have been made above; moved further up, this
    // would put undefined into the lists.
    const buttonsOf = (names: readonly SheetButtonName[]): Button[] => names.map((name) => this.buttons.get(name)!);
    const commandsOf = (names: readonly string[]): Button[] => names.map((name) => this.commandNames.get(name)!);
    // What is in no list is left alone by offer, such as the fill color, the clipboard and the
    // search, which are of use for more than one kind of selection.
    this.controlsFor = {
      cells: [
        ...buttonsOf(cellButtons),
        ...commandsOf(cellCommandNames),
        ...[btnBorders, btnMerge, btnNumFormat, btnInsert, btnDelete, btnClear],
      ],
      letters: [...buttonsOf(letterButtons), this.cmbFontName, this.cmbFontSize, this.btnFontColor],
      paragraphs: [...buttonsOf(paragraphButtons), ...commandsOf(['changecase', 'turntext'])],
    };
    // A control has to name its group among its locks, so that lockControls in offer applies to
    // it. The locks it has already stay, and a new array is made so that one shared between
    // several controls doesn't grow: a bold button without locks gets just "letters".
    for (const [content, controls] of Object.entries(this.controlsFor))
      for (const { options } of controls) options.lock = [...(options.lock ?? []), content];
  }

  /** Locks the controls for what isn't selected: drawings have no cells, and some no text. */
  offer(selected: Readonly<Record<ChangedContent, boolean>>): void {
    // A group is locked when it is not selected. For a drawing with text, cells are locked while
    // letters and paragraphs are free.
    for (const [content, array] of Object.entries(this.controlsFor))
      lockControls(content, !selected[content as ChangedContent], { array });
  }

  /** Lets a tab come or go that isn't always there. */
  showTab(action: string, isShown: boolean): void {
    // Goes on only if something changes: a hidden tab that is to be shown, or a shown one that is
    // to be hidden. If a shown tab is to be shown, has gives false, which differs from true, and
    // nothing happens.
    if (this.hiddenTabs.has(action) !== isShown) return;
    if (isShown) this.hiddenTabs.delete(action);
    else this.hiddenTabs.add(action);
    // The home tab takes over before the active one disappears, or the ribbon would keep showing
    // the panel of a tab that is gone.
    if (!isShown && this.isTabActive(action)) this.setTab('home');
    this.setVisibleTab(action, isShown);
  }

  /**
   * Turns the description of a command into a button in the slot of the same name. It only builds;
   * what the button does is found through the commands map.
   */
  private commandButton(name: string, command: Command): Button {
    const { icon, hint, caption, isForComments, lock = [], menu, menuFor, isOn, isOffered } = command;
    // A command that can tell whether it is on gets a button that stays pressed. Only the presence
    // of isOn counts here, it is not called.
    const options = ribbonButton(icon, hint, caption, isOn !== undefined);
    // Commands for comments give up the usual locks for viewMode alone, so they can stay usable
    // where the others are locked. Locks of the command itself are added in both cases, and "idle"
    // if the command has isOffered.
    options.lock = [
      ...(isForComments ? (['viewMode'] as const) : (options.lock ?? [])),
      ...lock,
      ...(isOffered ? ['idle'] : []),
    ];
    // A fixed menu comes first. With menuFor the menu starts empty, to be filled when its items
    // are known, and with neither there is no menu at all. The value of an item is the whole
    // description, so a handler gets it without a search by caption.
    const items = (menu ?? (menuFor && []))?.map((item) => ({ caption: item.caption, value: item }));
    return this.slotButton(name, { ...options, ...(items && { menu: new Menu({ items }) }) });
  }

  /**
   * Pairs of name and button from all three sources. Buttons with menus made in the constructor
   * and the fields for fonts are not among them.
   */
  protected override get plainButtons(): Iterable<readonly [string, Button]> {
    return [...this.buttons, ...this.commandNames, ...this.added];
  }

  /**
   * All that can be locked, in one list. The buttons of commands are taken from the keys of
   * commands, which has each of them even if two shared a name.
   */
  override get controls(): Lockable[] {
    const { cmbFontName, cmbFontSize, btnFontColor, btnFill, btnBorders, btnMerge } = this;
    const { btnNumFormat, btnInsert, btnDelete, btnClear } = this;
    const menus = [btnFontColor, btnFill, btnBorders, btnMerge, btnNumFormat, btnInsert, btnDelete, btnClear];
    return [
      ...this.added.values(),
      ...this.buttons.values(),
      ...this.commands.keys(),
      cmbFontName,
      cmbFontSize,
      ...menus,
    ];
  }
}

export const thinLine = c_oKweBorderStyles.Thin;
/**
 * What is called thick here is the Medium style, one that differs from the thin line above.
 */
export const thickLine = c_oKweBorderStyles.Medium;
