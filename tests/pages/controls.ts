import '../../ombrel/apps/common/main/resources/css/app.css';
import '../../ombrel/apps/common/main/resources/styles/controls/index.css';
import { Button, type ButtonOptions } from '../../ombrel/apps/common/main/lib/component/Button.ts';
import { ButtonColored } from '../../ombrel/apps/common/main/lib/component/ButtonColored.ts';
import { CheckBox } from '../../ombrel/apps/common/main/lib/component/CheckBox.ts';
import { ComboBox } from '../../ombrel/apps/common/main/lib/component/ComboBox.ts';
import { InputField } from '../../ombrel/apps/common/main/lib/component/InputField.ts';
import {
  InputFieldBtn,
  InputFieldBtnPassword,
  InputFieldFixed,
} from '../../ombrel/apps/common/main/lib/component/InputFieldBtn.ts';
import { Menu } from '../../ombrel/apps/common/main/lib/component/Menu.ts';
import { MetricSpinner } from '../../ombrel/apps/common/main/lib/component/MetricSpinner.ts';
import { warning } from '../../ombrel/apps/common/main/lib/component/messageBoxes.ts';
import { RadioBox } from '../../ombrel/apps/common/main/lib/component/RadioBox.ts';
import { Window } from '../../ombrel/apps/common/main/lib/component/Window.ts';
import { html } from '../../ombrel/apps/common/main/lib/core/markup.ts';

// Every control of the interface on one page: what a person looks at, and what the browser tests press.

const parameters = new URLSearchParams(location.search);
const theme = parameters.get('theme') ?? 'light';
document.body.className = `theme-${theme} theme-type-${theme}`;
document.documentElement.dir = parameters.get('dir') ?? 'ltr';
const board = document.getElementById('board')!;

/** What the controls reported, newest last. */
const log: string[] = [];

function section(title: string): HTMLElement {
  const box = document.createElement('section');
  box.innerHTML = `<h2>${title}</h2><div class="row"></div>`;
  board.append(box);
  return box.lastElementChild as HTMLElement;
}

const toolbar = section('Buttons');
const button = (options: ButtonOptions): Button => {
  const made = new Button({ cls: 'btn-toolbar', parentEl: toolbar, ...options });
  made.on('click', () => log.push(`click ${made.id}`));
  return made;
};
button({ id: 'bold', iconCls: 'toolbar__icon btn-bold', hint: 'Bold', enableToggle: true, pressed: true });
button({ id: 'italic', iconCls: 'toolbar__icon btn-italic', hint: 'Italic', enableToggle: true });
button({ id: 'disabled', iconCls: 'toolbar__icon btn-underline', hint: 'Underline', disabled: true });
new ButtonColored({
  id: 'color',
  cls: 'btn-toolbar',
  parentEl: toolbar,
  iconCls: 'btn-fontcolor',
  split: true,
  color: 'D6333A',
  menu: new Menu({ items: [{ caption: 'Red' }] }),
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
button({
  id: 'headers',
  cls: 'btn-toolbar x-huge icon-top',
  iconCls: 'btn-editheader',
  caption: 'Header & Footer',
  menu: new Menu({
    items: [
      { id: 'edit-header', caption: 'Edit header', iconCls: 'btn-editheader' },
      {
        caption: 'Page number',
        iconCls: 'btn-pagenum',
        menu: { items: [{ caption: 'Top of page' }, { caption: 'Bottom of page' }] },
      },
      { caption: '--' },
      { caption: 'Remove', disabled: true },
      { caption: 'Different first page', checkable: true, checked: true },
    ],
  }),
});
button({ id: 'ok', cls: 'dlg-btn primary', caption: 'OK', canFocused: true });
button({ id: 'cancel', cls: 'dlg-btn', caption: 'Cancel', canFocused: true });

const fields = section('Fields');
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
size.setValue(11);
size.on({
  'changed:after': (_combo: unknown, record: { value: unknown }) => log.push(`size typed ${record.value}`),
  selected: (_combo: unknown, record: { value: unknown }) => log.push(`size selected ${record.value}`),
});
const long = new ComboBox({
  el: slot(150),
  id: 'long',
  editable: false,
  search: true,
  data: Array.from({ length: 1000 }, (_, value) => ({ value, displayValue: `Entry ${value}` })),
});
long.setValue(500);
const width = new MetricSpinner({ el: slot(90), defaultUnit: 'cm', value: '2.54 cm', step: 0.1, maxValue: 55 });
width.on('change', (_spinner: unknown, value: string) => log.push(`width ${value}`));
new MetricSpinner({ el: slot(90), defaultUnit: 'pt', value: 12, disabled: true });
new CheckBox({ el: slot(110), labelText: 'Whole words', value: true });
new CheckBox({ el: slot(110), labelText: 'Some', value: 'indeterminate' });
new RadioBox({ el: slot(80), labelText: 'Portrait', name: 'orient', checked: true });
new RadioBox({ el: slot(90), labelText: 'Landscape', name: 'orient' });

const dialogs = section('Dialogs');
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
    handler: (result) => log.push(`window ${result}`) < 0,
  });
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
  dialog.getFocusedComponents = () => [field, combo, ...dialog.getFooterButtons()];
  dialog.show();
});
opener('open-warning', 'Warning', () => {
  warning({
    msg: 'The font "Aptos" is not available on this device.\nThe text will be shown with a similar one. Do you want to go on?',
    buttons: ['yes', 'no'],
    primary: 'yes',
    dontshow: true,
    callback: (result, dontShow) => log.push(`warning ${result} ${dontShow}`),
  });
});
Object.assign(window, { log, controls: { name, size, long, width } });
document.body.dataset['done'] = 'true';
