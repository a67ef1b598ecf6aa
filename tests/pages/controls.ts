/*
 * Builds a page of interface controls section by section, as the module loads. The section helper
 * makes a titled row, and the button and slot helpers put controls into such rows. Listeners push
 * short lines onto one shared log, which is put on the window together with a set of the controls,
 * so that code outside the module can read what happened and call them directly. The theme and the
 * direction come from the address of the page and are set before any control exists. The mark on
 * the body is set last, after the rest has been built.
 */
import '#ombrel/apps/common/main/resources/styles/app.css';
import { HBoxLayout, type Splitter } from '#ombrel/apps/common/main/lib/component/BoxLayout.ts';
import { Button, type ButtonOptions } from '#ombrel/apps/common/main/lib/component/Button.ts';
import { ButtonColored } from '#ombrel/apps/common/main/lib/component/ButtonColored.ts';
import { hexToRgb, type Rgb, rgbToHex } from '#ombrel/apps/common/main/lib/component/colors/colors.ts';
import { ThemeColorPalette } from '#ombrel/apps/common/main/lib/component/colors/ThemeColorPalette.ts';
import { DimensionPicker } from '#ombrel/apps/common/main/lib/component/DimensionPicker.ts';
import { onDropDownKeyDown } from '#ombrel/apps/common/main/lib/component/dropdownKeys.ts';
import { Calendar } from '#ombrel/apps/common/main/lib/component/fields/Calendar.ts';
import { CheckBox } from '#ombrel/apps/common/main/lib/component/fields/CheckBox.ts';
import { ComboBox } from '#ombrel/apps/common/main/lib/component/fields/ComboBox.ts';
import { ComboBoxFonts } from '#ombrel/apps/common/main/lib/component/fields/ComboBoxFonts.ts';
import { InputField } from '#ombrel/apps/common/main/lib/component/fields/InputField.ts';
import {
  InputFieldBtn,
  InputFieldBtnPassword,
  InputFieldFixed,
} from '#ombrel/apps/common/main/lib/component/fields/InputFieldBtn.ts';
import { InputFieldBtnCalendar } from '#ombrel/apps/common/main/lib/component/fields/InputFieldBtnCalendar.ts';
import { MetricSpinner } from '#ombrel/apps/common/main/lib/component/fields/MetricSpinner.ts';
import { MultiSlider } from '#ombrel/apps/common/main/lib/component/fields/MultiSlider.ts';
import { MultiSliderGradient } from '#ombrel/apps/common/main/lib/component/fields/MultiSliderGradient.ts';
import { RadioBox } from '#ombrel/apps/common/main/lib/component/fields/RadioBox.ts';
import { ComboDataView } from '#ombrel/apps/common/main/lib/component/lists/ComboDataView.ts';
import { DataViewControl } from '#ombrel/apps/common/main/lib/component/lists/DataView.ts';
import { DataViewShape, type ShapeGroupRecord } from '#ombrel/apps/common/main/lib/component/lists/DataViewShape.ts';
import { ListView } from '#ombrel/apps/common/main/lib/component/lists/ListView.ts';
import { TreeView } from '#ombrel/apps/common/main/lib/component/lists/TreeView.ts';
import { Mixtbar } from '#ombrel/apps/common/main/lib/component/Mixtbar.ts';
import { Menu } from '#ombrel/apps/common/main/lib/component/menus/Menu.ts';
import type { MenuItem } from '#ombrel/apps/common/main/lib/component/menus/MenuItem.ts';
import { MenuSimple, type SimpleItem } from '#ombrel/apps/common/main/lib/component/menus/MenuSimple.ts';
import { warning } from '#ombrel/apps/common/main/lib/component/messageBoxes.ts';
import { SynchronizeTip } from '#ombrel/apps/common/main/lib/component/SynchronizeTip.ts';
import { DataViewModel, DataViewStore, type ItemRecord } from '#ombrel/apps/common/main/lib/component/stores.ts';
import { Window } from '#ombrel/apps/common/main/lib/component/Window.ts';
import { html } from '#ombrel/apps/common/main/lib/core/markup.ts';
import { NotificationCenter } from '#ombrel/apps/common/main/lib/core/NotificationCenter.ts';

// Every control of the interface on one page: what a person looks at, and what the browser tests press.

const parameters = new URLSearchParams(location.search);
/**
 * With `?theme=dark&dir=rtl` the body gets the classes theme-dark and theme-type-dark and the page
 * runs from right to left; without parameters it is light and runs from left to right.
 */
const theme = parameters.get('theme') ?? 'light';
document.body.className = `theme-${theme} theme-type-${theme}`;
document.documentElement.dir = parameters.get('dir') ?? 'ltr';
/**
 * The page has to hold an element with the id "board" already, since the sections are appended to
 * it without a check.
 */
const board = document.getElementById('board')!;

/** What the controls reported, newest last. */
const log: string[] = [];

/** A shade of a theme colour: the palettes' owner gets them from the engine. */
function mix(color: string, shade: number): string {
  // A positive target is the part of the way to white, a negative one the part of the way to
  // black. Shade 0 leaves the colour as it is, and shades beyond 5 have no entry.
  const target = shade === 0 ? 0 : [0, 0.8, 0.6, 0.4, -0.25, -0.5][shade]!;
  // For 4472C4 the red channel is 68: shade 1 gives 68 + 187 × 0.8, rounded to 218, and shade 5
  // gives 68 − 68 × 0.5 = 34.
  const channels = hexToRgb(color).map((channel) =>
    Math.round(channel + (target > 0 ? 255 - channel : channel) * target),
  );
  return rgbToHex(channels as unknown as Rgb).toUpperCase();
}

/**
 * Returns the row inside the new section and not the section itself, so what callers append lands
 * below the heading. The title goes in as markup, so a character such as & or < would have to be
 * escaped.
 */
function section(title: string): HTMLElement {
  const box = document.createElement('section');
  box.innerHTML = `<h2>${title}</h2><div class="row"></div>`;
  board.append(box);
  return box.lastElementChild as HTMLElement;
}

const toolbar = section('Buttons');
/**
 * The options are spread last, so a caller can replace the default class or parent: the OK button
 * passes "dlg-btn primary" and loses "btn-toolbar" altogether. Clicks are logged under the id of
 * the button.
 */
const button = (options: ButtonOptions): Button => {
  const made = new Button({ cls: 'btn-toolbar', parentEl: toolbar, ...options });
  made.on('click', () => log.push(`click ${made.id}`));
  return made;
};
button({ id: 'bold', iconCls: 'toolbar__icon btn-bold', hint: 'Bold', enableToggle: true, pressed: true });
button({ id: 'italic', iconCls: 'toolbar__icon btn-italic', hint: 'Italic', enableToggle: true });
button({ id: 'disabled', iconCls: 'toolbar__icon btn-underline', hint: 'Underline', disabled: true });
const fontColor = new ButtonColored({
  id: 'color',
  cls: 'btn-toolbar',
  parentEl: toolbar,
  iconCls: 'btn-fontcolor',
  split: true,
  color: 'D6333A',
  menu: true,
  auto: true,
});
// A chosen colour and the automatic one arrive as separate events, and the automatic one is logged
// without a value.
fontColor.on({
  'color:select': (_button: unknown, color: string) => log.push(`font colour ${color}`),
  'auto:select': () => log.push('font colour auto'),
});
new ButtonColored({
  id: 'highlight',
  cls: 'btn-toolbar',
  parentEl: toolbar,
  iconCls: 'btn-highlight',
  split: true,
  color: 'FFE14D',
  menu: new Menu({ items: [{ caption: 'Yellow' }] }),
});
// The four entries share one toggle group and only "Bold" starts checked, which gives the menu a
// choice of one among several. The captions are also what its search has to work on.
button({
  id: 'align',
  iconCls: 'btn-align-left',
  menu: new Menu({
    search: true,
    items: ['Align', 'Bold', 'Border', 'Box'].map((caption) => ({
      caption,
      checkable: true,
      toggleGroup: 'align',
      checked: caption === 'Bold',
    })),
  }),
});
button({
  id: 'paste',
  cls: 'btn-toolbar x-huge icon-top',
  iconCls: 'btn-paste',
  caption: 'Paste',
  split: true,
  menu: new Menu({
    items: [
      { caption: 'Keep text only', iconCls: 'btn-text' },
      { caption: 'Paste', iconCls: 'btn-paste' },
    ],
  }),
});
button({
  id: 'table',
  cls: 'btn-toolbar x-huge icon-top',
  iconCls: 'btn-inserttable',
  caption: 'Table',
  menu: new Menu({ items: [{ caption: 'Insert table' }] }),
});
button({ id: 'comment', cls: 'btn-toolbar x-huge icon-top', iconCls: 'btn-add-comment', caption: 'Add Comment' });
/**
 * Kept in a variable of its own because it is used twice: as the submenu of "Page number" below,
 * and in the loop that adds the listeners.
 */
const positions = new Menu({ items: [{ caption: 'Top of page' }, { caption: 'Bottom of page' }] });
const headerMenu = new Menu({
  items: [
    { id: 'edit-header', caption: 'Edit header', iconCls: 'btn-editheader' },
    { caption: 'Page number', iconCls: 'btn-pagenum', menu: positions },
    { caption: '--' },
    { caption: 'Remove', disabled: true },
    { caption: 'Different first page', checkable: true, checked: true },
  ],
});
// The submenu gets a listener of its own beside that of its parent, and both write the same kind
// of line, so the log doesn't tell which of the two menus was used.
for (const menu of [headerMenu, positions]) {
  menu.on('item:click', (_menu: Menu, item: MenuItem) => log.push(`menu ${item.caption}`));
}
button({
  id: 'headers',
  cls: 'btn-toolbar x-huge icon-top',
  iconCls: 'btn-editheader',
  caption: 'Header & Footer',
  menu: headerMenu,
});
button({ id: 'ok', cls: 'dlg-btn primary', caption: 'OK', canFocused: true });
button({ id: 'cancel', cls: 'dlg-btn', caption: 'Cancel', canFocused: true });

const fields = section('Fields');
/**
 * Makes a holder of a fixed width in pixels and appends it at once, so a control is built in an
 * element that is already on the page. Without a second argument the holder goes to the "Fields"
 * row.
 */
const slot = (width: number, parent = fields): HTMLElement => {
  const made = document.createElement('div');
  made.style.width = `${width}px`;
  parent.append(made);
  return made;
};
const name = new InputField({
  el: slot(150),
  id: 'name',
  placeHolder: 'Name',
  validateOnBlur: true,
  hideErrorOnInput: true,
});
name.on('changed:after', (_field: unknown, text: string) => log.push(`name ${text}`));
// The validation answers with a message whatever the text is, and it is run right away, so the
// field stands in its error state without anyone typing.
new InputField({ el: slot(150), id: 'wrong', value: 'wrong', validation: () => 'Not a range' }).checkValidate();
new InputFieldBtn({ el: slot(150), id: 'range', value: 'Sheet1!$A$1:$C$9' });
new InputFieldBtnPassword({ el: slot(150), id: 'password', value: 'secret' });
new InputFieldFixed({ el: slot(150), id: 'file', value: 'Report', fixedValue: '.docx' });
const size = new ComboBox({
  el: slot(70),
  id: 'size',
  data: [8, 9, 10, 11, 12, 14, 18, 24].map((value) => ({ value, displayValue: String(value) })),
  search: true,
});
// The value is set before the listeners are added below, so this first choice can't leave a line
// in the log.
size.setValue(11);
// Typing a size and picking one from the list are logged with different words, so a reader of the
// log can tell which event brought the value.
size.on({
  'changed:after': (_combo: unknown, record: { value: unknown }) => log.push(`size typed ${record.value}`),
  selected: (_combo: unknown, record: { value: unknown }) => log.push(`size selected ${record.value}`),
});
/**
 * A thousand entries with the choice in the middle: a list this long has to scroll to show "Entry
 * 500" when it opens.
 */
const long = new ComboBox({
  el: slot(150),
  id: 'long',
  editable: false,
  search: true,
  data: Array.from({ length: 1000 }, (_, value) => ({ value, displayValue: `Entry ${value}` })),
});
long.setValue(500);
const widthSlot = slot(90);
// The spinner gets no id among its options, so the holder carries one by which it can be found.
widthSlot.id = 'width';
const width = new MetricSpinner({ el: widthSlot, defaultUnit: 'cm', value: '2.54 cm', step: 0.1, maxValue: 55 });
width.on('change', (_spinner: unknown, value: string) => log.push(`width ${value}`));
new MetricSpinner({ el: slot(90), defaultUnit: 'pt', value: 12, disabled: true });
new CheckBox({ el: slot(110), labelText: 'Whole words', value: true });
new CheckBox({ el: slot(110), labelText: 'Some', value: 'indeterminate' });
new RadioBox({ el: slot(80), labelText: 'Portrait', name: 'orient', checked: true });
new RadioBox({ el: slot(90), labelText: 'Landscape', name: 'orient' });

const dialogs = section('Dialogs');
/**
 * Adds a button to the "Dialogs" row that runs the given function on every click. The dialogs are
 * made inside those functions, so a press starts with a new one and nothing typed earlier is
 * carried over.
 */
const opener = (id: string, caption: string, open: () => void): void => {
  new Button({ id, cls: 'dlg-btn', caption, parentEl: dialogs, canFocused: true }).on('click', open);
};
opener('open-window', 'Window', () => {
  const dialog = new Window({
    id: 'page-setup',
    title: 'Page setup',
    width: 320,
    minwidth: 260,
    minheight: 160,
    buttons: ['ok', 'cancel'],
    resizable: true,
    tpl: html`<div style="display:grid;gap:8px;padding:4px 16px"><div class="a"></div><div class="b"></div></div>`,
    // push returns the new length of the log, which is at least 1, so the comparison is false
    // every time: the handler writes its line and still answers false.
    handler: (result) => log.push(`window ${result}`) < 0,
  });
  // Rendering comes first because the two controls below are built in elements of the template,
  // which getChild has to find.
  dialog.render();
  const field = new InputField({ el: dialog.getChild('.a'), id: 'title', value: 'Title' });
  field.on('changed:after', (_field: unknown, text: string) => log.push(`title ${text}`));
  const combo = new ComboBox({
    el: dialog.getChild('.b'),
    editable: false,
    data: [
      { value: 1, displayValue: 'A4' },
      { value: 2, displayValue: 'Letter' },
    ],
  });
  combo.setValue(1);
  // Replaces the method on this one dialog, before it is shown: the title comes first, then the
  // paper size, then the footer buttons.
  dialog.getFocusedComponents = () => [field, combo, ...dialog.getFooterButtons()];
  dialog.show();
});
opener('open-warning', 'Warning', () => {
  warning({
    msg: 'The font "Aptos" is not available on this device.\nThe text will be shown with a similar one. Do you want to go on?',
    buttons: ['yes', 'no'],
    primary: 'yes',
    dontshow: true,
    // The second value tells about the "don't show again" box, so a line reads like "warning yes
    // true".
    callback: (result, dontShow) => log.push(`warning ${result} ${dontShow}`),
  });
});

const galleries = section('Galleries, lists and trees');
/**
 * Names of icons, used by the gallery, the combo view and the shape picker alike. The picker
 * splits the list after the seventh, so a change in the order moves icons between its two groups.
 */
const shapes = [
  'btn-insertshape',
  'btn-smart-art',
  'btn-text',
  'btn-textart',
  'btn-insertchart',
  'btn-inserttable',
  'btn-insertimage',
  'btn-symbol',
  'btn-notes',
  'btn-field',
];
/**
 * Draws an icon by reference: the name has to be the id of a symbol in this same page, and a name
 * without one leaves the drawing empty. The colour comes from a variable of the theme.
 */
const drawing = (name: unknown) =>
  html`<svg width="28" height="28" style="color: var(--icon-normal)"><use href="#${name}"/></svg>`;
const gallery = new DataViewControl({
  el: slot(120, galleries),
  store: new DataViewStore(shapes.map((value) => ({ value, tip: value }))),
  itemTemplate: ({ value }) => drawing(value),
  ariaLabel: 'Shapes',
});
gallery.on('item:click', (_view: unknown, _item: unknown, record: ItemRecord) =>
  log.push(`gallery ${record.get('value')}`),
);
gallery.selectByIndex(1, true);
/**
 * Thirty rows in a box 120 pixels high, with the third, "Row 2", selected from the start; more can
 * be selected beside it.
 */
const list = new ListView({
  el: slot(170, galleries),
  multiSelect: true,
  style: 'height: 120px',
  headers: [
    { name: 'Name', width: 100, sortType: 'name' },
    { name: 'Size', width: 50 },
  ],
  store: new DataViewStore(Array.from({ length: 30 }, (_, index) => ({ name: `Row ${index}`, selected: index === 2 }))),
  itemTemplate: ({ name: text }) => html`${text}`,
});
const tree = new TreeView({ el: slot(180, galleries), style: 'height: 150px' });
// The tree is a flat list in which order and level make the nesting. "Deep" lies under "Section
// 2", which is collapsed, so it is marked as not visible; the two flags have to agree when rows
// are changed.
tree.store.reset([
  { name: 'Chapter 1', level: 0, hasSubItems: true, isExpanded: true },
  { name: 'A section with a name that is longer than its row', level: 1, getTipFromName: true },
  { name: 'Section 2', level: 1, hasSubItems: true, isExpanded: false },
  { name: 'Deep', level: 2, isVisible: false },
  { name: 'Chapter 2', level: 0 },
]);
const styles = new ComboDataView({
  el: slot(280, galleries),
  itemWidth: 40,
  itemHeight: 28,
  style: 'height: 44px',
  itemTemplate: ({ value }) => drawing(value),
});
// The store is filled before the next line, which takes its first record; on an empty store there
// would be none to take.
styles.menuPicker.store.reset(shapes.map((value) => ({ value })));
styles.fillComboView(styles.menuPicker.store.at(0), false, true);

const colors = section('Colours, sliders and dates');
const palette = new ThemeColorPalette({ el: slot(230, colors), transparent: true, storageSuffix: '-test' });
const columns = ['FFFFFF', '000000', 'E7E6E6', '44546A', '4472C4', 'ED7D31', 'A5A5A5', 'FFC000', '5B9BD5', '70AD47'];
// Ten colours of six shades each make 60 entries, listed colour by colour. The effect ids count
// through them without gaps: shade 1 of the fifth colour, 4472C4, is 4 × 6 + 1 = 25.
palette.updateColors(
  columns.flatMap((color, column) =>
    Array.from({ length: 6 }, (_, shade) => ({ color: mix(color, shade), effectId: column * 6 + shade })),
  ),
);
// The event passes one array, whose second element is the colour: a plain string, or an object
// that carries the string in its own `color`. Both are logged in the same form.
palette.on('select', ([, color]: [unknown, string | { color: string }]) =>
  log.push(`color ${typeof color === 'string' ? color : color.color}`),
);
palette.select('FF0000', true);
new Button({ id: 'more-colors', cls: 'dlg-btn', caption: 'More colours', parentEl: colors }).on('click', () =>
  palette.addNewColor(),
);
/**
 * Values and colours go together by position, so the middle stop at 50 is FFC000. A new stop needs
 * an entry in both lists.
 */
const gradient = new MultiSliderGradient({
  el: slot(200, colors),
  width: 190,
  values: [0, 50, 100],
  colorValues: ['#2D5CC4', '#FFC000', '#C00000'],
});
new MultiSlider({ el: slot(120, colors), width: 110, values: [30] });
// Months count from 0, so this is the 31st of January, a day that the next month doesn't have.
// Only the day of the month is logged.
new Calendar({ el: slot(240, colors), date: new Date(2024, 0, 31), firstday: 1, enableKeyEvents: true }).on(
  'date:click',
  (_calendar: unknown, date: Date) => log.push(`date ${date.getDate()}`),
);
// Columns come before rows, so "table 3 2" means three columns and two rows.
new DimensionPicker({ el: slot(220, colors) }).on(
  'select',
  (_picker: unknown, columnsChosen: number, rowsChosen: number) => log.push(`table ${columnsChosen} ${rowsChosen}`),
);

const menus = section('Fields and menus with lists of their own');
const fonts = new ComboBoxFonts({ el: slot(170, menus), id: 'fonts', recent: 3 });
// A font that the event marks as new gets " (new)" after its name, so the log tells it from one
// that was in the list.
fonts.on('selected', (_combo: unknown, { name: font, isNewFont }: { name: string; isNewFont?: boolean }) =>
  log.push(`font ${font}${isNewFont ? ' (new)' : ''}`),
);
const fontNames = [
  'Arial',
  'Arial Black',
  'Calibri',
  'Cambria',
  'Courier New',
  'Georgia',
  'Times New Roman',
  'Verdana',
];
// The combo takes records with their data under `attributes`, so the plain names are wrapped
// first. The list is filled before Calibri, one of its entries, is set as the current font.
fonts.fillFonts(fontNames.map((font) => ({ attributes: { name: font } })));
fonts.onApiChangeFontInternal('Calibri');
/**
 * The codes are the values and the names the captions, and the search covers both: "de" and
 * "Deutsch" lead to the same entry. The list of recent choices goes by the code.
 */
const languages = new MenuSimple({
  search: true,
  searchFields: ['caption', 'value'],
  recent: { key: 'test-recent-langs', count: 2, offset: 0, valueField: 'value' },
  items: Object.entries({ de: 'Deutsch', en: 'English', es: 'Español', fr: 'Français', it: 'Italiano' }).map(
    ([value, caption]) => ({ value, caption, checkable: true, checked: value === 'en' }),
  ),
});
languages.on('item:click', (_menu: unknown, item: SimpleItem) => log.push(`language ${item['value']}`));
new Button({
  id: 'language',
  cls: 'btn-toolbar',
  iconCls: 'btn-ic-doclang',
  hint: 'Language',
  parentEl: menus,
  menu: languages,
});

/**
 * The first entry is an empty holder instead of a caption; the shape picker is put into it later.
 */
const shapeMenu = new Menu({
  items: [{ template: () => html`<div id="shape-picker" style="width: 260px"></div>` }, { caption: 'Edit points' }],
});
new Button({
  id: 'shapes',
  cls: 'btn-toolbar',
  iconCls: 'btn-insertshape',
  hint: 'Shape',
  parentEl: menus,
  menu: shapeMenu,
});
/**
 * Wraps the names in the nested form a grouped picker reads: a model with a title and a store of
 * its own. The cast is needed because a plain DataViewModel isn't typed as a group.
 */
const shapeGroup = (groupName: string, names: readonly string[]): ShapeGroupRecord =>
  new DataViewModel({
    groupName,
    groupStore: new DataViewStore(names.map((shapeType) => ({ tip: shapeType, data: { shapeType } }))),
  }) as unknown as ShapeGroupRecord;
// The holder comes from a template of the menu, so the picker waits until the menu is about to
// show. `once` keeps later openings from building a second picker in the same holder.
shapeMenu.once('show:before', () => {
  const picker = new DataViewShape({
    el: '#shape-picker',
    groups: [shapeGroup('Basic', shapes.slice(0, 7)), shapeGroup('Other', shapes.slice(7))],
    itemTemplate: ({ data }) => drawing((data as { shapeType: string }).shapeType),
    parentMenu: shapeMenu,
    outerMenu: { menu: shapeMenu, index: 0 },
  });
  // Index 0 is the place of the holder among the menu's entries, here and in `outerMenu` above; if
  // an entry is put before it, both have to change.
  shapeMenu.setInnerMenu([{ menu: picker, index: 0 }]);
  picker.on('item:click', (_view: unknown, _item: unknown, record: ItemRecord) =>
    log.push(`shape ${record.get('tip')}`),
  );
});
const day = new InputFieldBtnCalendar({ el: slot(130, menus), id: 'day', placeHolder: 'Date' });
// A clicked date is written back into the field and not logged. The fixed locale gives
// day/month/year whatever the language of the browser.
day.on('date:click', (_field: unknown, date: Date) => day.setValue(date.toLocaleDateString('en-GB')));

const formula = slot(120, menus);
formula.classList.add('no-stop-propagate');
// The input is written before the menu is rendered into the same element, as setting the markup
// afterwards would wipe the menu out.
formula.innerHTML = '<input id="formula" class="form-control" placeholder="Formula">';
const suggestions = new Menu({ items: ['SUM', 'SUMIF', 'SUMSQ'].map((caption) => ({ caption })) }).render(formula);
suggestions.on('item:click', (_menu: Menu, item: MenuItem) => log.push(`function ${item.caption}`));
const formulaInput = formula.querySelector('input')!;
// Any change of the text opens the whole list: the three names aren't narrowed down to what was
// typed.
formulaInput.addEventListener('input', () => suggestions.show());
// The focus stays in the input while the list is open, so the keys pressed there are handed on to
// the drop-down code.
formulaInput.addEventListener('keydown', (event) => onDropDownKeyDown(event, formulaInput));

const box = slot(420, menus);
box.id = 'boxes';
box.innerHTML = '<div>left</div><div>middle</div><div>right</div>';
/**
 * The cast promises exactly three children, which holds only as long as the markup above has
 * three.
 */
const [left, middle, right] = [...box.children] as [HTMLElement, HTMLElement, HTMLElement];
/**
 * The outer two have widths of their own and the middle one stretches: of 420 pixels, 100 and 80
 * are taken, which leaves it 240 at most.
 */
const layout = new HBoxLayout({
  box,
  items: [
    { el: left, alias: 'left', width: 100, resize: { min: 60, max: -200, multiply: { koeff: 20 } } },
    { el: middle, stretch: true },
    { el: right, alias: 'right', width: 80, resize: { min: -150, max: -50 } },
  ],
});
layout.on('layout:resizedrag', ({ index }: Splitter) => log.push(`splitter ${index}`));

/**
 * Makes only empty places that carry the name of an icon; the buttons are put in after the ribbon
 * has been rendered.
 */
const group = (...icons: string[]) =>
  html`<div class="group"><div class="elset">${icons.map((icon) => html`<span class="btn-slot" data-icon="${icon}"></span>`)}</div></div><div class="separator long"></div>`;
/**
 * Five tabs, but panels only for "home" and "ins". The `data-tab` of a panel repeats the `action`
 * of its tab, which ties the two together.
 */
const ribbon = new Mixtbar({
  tabs: [
    { action: 'file', caption: 'File', extcls: 'x-lone' },
    { action: 'home', caption: 'Home' },
    { action: 'ins', caption: 'Insert' },
    { action: 'layout', caption: 'Layout' },
    { action: 'review', caption: 'Review' },
  ],
  panels: html`<section class="panel" data-tab="home">${group('btn-cut', 'btn-copy', 'btn-paste')}${group('btn-bold', 'btn-italic', 'btn-underline', 'btn-strikeout')}${group('btn-align-left', 'btn-align-center', 'btn-align-right')}${group('btn-setmarkers', 'btn-numbering', 'btn-multilevels')}${group('btn-menu-search', 'btn-replace')}</section><section class="panel" data-tab="ins">${group('btn-inserttable')}</section>`,
});
const bar = document.createElement('div');
// Put at the front, so the ribbon stands above the sections although it is built after nearly all
// of them.
board.prepend(bar);
ribbon.render(bar);
// Runs after the rendering, when the places exist, and fills those of both panels: 15 in "home"
// and one in "ins".
for (const place of ribbon.$bar.querySelectorAll<HTMLElement>('[data-icon]'))
  new Button({ parentEl: place, cls: 'btn-toolbar', iconCls: place.dataset['icon']! });
ribbon.setTab('home');
const notices = section('Notices');
new SynchronizeTip({
  target: notices,
  text: 'The connection is lost. Your changes are kept here.',
  placement: 'bottom',
  showLink: false,
}).show();

// The log is handed over as the same array that the listeners push to, so lines added later are
// seen as well. It must not be replaced by a new array.
Object.assign(window, {
  log,
  controls: {
    name,
    size,
    long,
    width,
    gallery,
    list,
    tree,
    styles,
    palette,
    gradient,
    ribbon,
    hub: NotificationCenter,
  },
});
// Tells whoever waits that the page is built. An error thrown further up stops the module before
// this line, and the mark stays away.
document.body.dataset['done'] = 'true';
