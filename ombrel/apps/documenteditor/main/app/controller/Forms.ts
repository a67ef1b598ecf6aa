/*
 * Builds the controls of the "Forms" tab and turns their clicks into engine calls. Buttons, menus
 * and the role box hand a command to `run`, which skips it without an api or in view mode and then
 * completes the toolbar in either case. The way back is `showSettings`: it reads highlight colours
 * and roles from the engine when the tab is opened, after undo or redo, and when the roles dialog
 * closes. `onLaunch` has to come before that, as it creates the colour buttons and the role box
 * that `showSettings` fills.
 */
import { CDocumentColor } from '#pravik/common/formatting/CDocumentColor.ts';
import type { FormKind } from '#pravik/word/forms/makeForm.ts';
import type { Button } from '../../../../common/main/lib/component/Button.ts';
import type { ButtonColored } from '../../../../common/main/lib/component/ButtonColored.ts';
import { loadDialog } from '../../../../common/main/lib/component/loadPart.ts';
import { Menu } from '../../../../common/main/lib/component/menus/Menu.ts';
import { MenuItem } from '../../../../common/main/lib/component/menus/MenuItem.ts';
import { confirm, info } from '../../../../common/main/lib/component/messageBoxes.ts';
import { Controller } from '../../../../common/main/lib/core/Controller.ts';
import { type PaletteColor, ThemeColor } from '../../../../common/main/lib/util/ThemeColor.ts';
import { makeControlMenu } from '../../../../common/main/lib/view/controls/controlMenu.ts';
import { openControlSettings } from '../../../../common/main/lib/view/controls/openControlSettings.ts';
import { controlTexts } from '../../../../common/main/lib/view/controls/texts.ts';
import { drawingActions } from '../../../../common/main/lib/view/drawing/drawingMenu.ts';
import { FormDialog } from '../../../../common/main/lib/view/FormDialog.ts';
import { themePalette } from '../../../../common/main/lib/view/settings/colors.ts';
import type { TextEditorApi } from '../engine.ts';
import { RoleBox } from '../view/forms/RoleBox.ts';
import { formsTexts as t } from '../view/forms/texts.ts';
import type { Toolbar } from '../view/Toolbar.ts';

/**
 * The result is dropped by `run`: a command that returns a promise, such as the one that opens the
 * roles, is not awaited, and the toolbar is completed while the dialog is still loading.
 */
type Command = (api: TextEditorApi) => unknown;

/** No settings say yet what these ask for: a list has no items. */
const unfinished: readonly FormKind[] = ['comboBox', 'dropDownList', 'comb'];
/** No role has this name. */
const everybody = ' ';

// Runs once when the module is loaded, not per controller. It adds an entry for the field's
// settings to the shared list of drawing actions, offered while the engine says that a form is
// selected.
drawingActions.add({
  caption: () => controlTexts.mniSettings,
  isOffered: (api) => (api as TextEditorApi).kwe_isFormSelected(),
  run: (api) => void openControlSettings(api as TextEditorApi),
});

/** Making forms: the tab "Forms". */
export class Forms extends Controller {
  private api: TextEditorApi | null = null;
  private toolbar!: Toolbar;
  /**
   * Both buttons are kept together because a change to one sends the colours of both.
   */
  private colors!: Record<'forms' | 'controls', ButtonColored>;
  private roles!: RoleBox;

  override onLaunch(): void {
    this.toolbar = this.getApplication().getController('Toolbar')!.toolbar;
    this.formButton('formtext', 'btn-text', t.tipText, t.capText, 'text');
    this.formButton('formcomb', 'btn-form-field', t.tipComb, t.capComb, 'comb');
    const lists = this.kindMenu([
      ['dropDownList', t.mniDropDownList],
      ['comboBox', t.mniComboBox],
    ]);
    this.button('formlist', 'btn-combo-box', t.tipList, t.capList, { menu: lists });
    this.formButton('formcheckbox', 'btn-checkbox', t.tipCheckBox, t.capCheckBox, 'checkBox');
    this.formButton('formradio', 'btn-radio-button', t.tipRadioButton, t.capRadioButton, 'radioButton');
    this.formButton('formdate', 'btn-calendar', t.tipDate, t.capDate, 'date');
    this.formButton('formpicture', 'btn-insertimage', t.tipPicture, t.capPicture, 'picture');
    this.formButton('formsignature', 'btn-signature', t.tipSignature, t.capSignature, 'signature');
    this.button('formmore', 'btn-more', t.tipMore, t.capMore, { menu: this.moreMenu() });

    this.command('formsettings', 'btn-settings', t.tipSettings, t.capSettings, (api) => {
      // Without settings from the engine there is no field to open them for, so a message appears
      // instead of the dialog.
      if (api.kwe_getFormSettings()) void openControlSettings(api);
      else info({ msg: t.textNoField });
    });
    this.colors = {
      forms: this.colorButton('formcolor', 'btn-highlight', t.tipFormColor, t.capForms),
      controls: this.colorButton('controlcolor', 'btn-controls', t.tipControlColor, t.capControls),
    };
    this.command('formroles', 'btn-users', t.tipRoles, t.capRoles, (api) => this.openRoles(api));
    // Filling in is switched on by another controller, which may be absent; then the click merely
    // completes the toolbar.
    this.command('formfill', 'btn-eye', t.tipFill, t.capFill, () =>
      this.getApplication().getController('Filling')?.turn(true),
    );
    this.roles = new RoleBox({ el: this.toolbar.slot('formrole'), ariaLabel: t.tipFillAs, hint: t.tipFillAs });
    // The entry for everybody has a single space as its value. Trimmed, it is empty and therefore
    // falsy, so the engine gets null, meaning no particular role; a role called "Clerk" arrives as
    // "Clerk".
    this.roles.on('selected', (_box: RoleBox, { value }: { value: string }) =>
      this.run((api) => api.kwe_setCurrentFormRole(value.trim() || null)),
    );
    this.command('formclear', 'btn-clearstyle', t.tipClear, t.capClear, (api) => {
      // Fields are counted first, so that people are told when there is nothing to clear.
      if (api.GetAllFormsData().length > 0) api.kwe_ClearAllSpecialForms();
      else info({ msg: t.textNoFields });
    });
    this.command('formplain', 'btn-paragraph', t.tipPlain, t.capPlain, (api) => this.makePlain(api));
  }

  setApi(api: TextEditorApi): this {
    this.api = api;
    // The colours and roles are fetched when the tab is opened, so what changed while another tab
    // was in front shows up then.
    this.addListeners({ Toolbar: { 'tab:active': (tab: string) => tab === 'forms' && this.showSettings() } });
    api.kwe_registerCallback('kwe_onUndoRedo', () => this.showSettings());
    return this;
  }

  private button(name: string, icon: string, hint: string, caption: string, options: { menu?: Menu } = {}): Button {
    return this.toolbar.addButton(name, icon, hint, { cls: 'btn-toolbar x-huge icon-top', caption, ...options });
  }

  /**
   * Made for buttons that act at once. Those with a menu use `button` directly and get their
   * commands from the menu's items.
   */
  private command(name: string, icon: string, hint: string, caption: string, command: Command): void {
    this.button(name, icon, hint, caption).on('click', () => this.run(command));
  }

  private formButton(name: string, icon: string, hint: string, caption: string, kind: FormKind): void {
    this.command(name, icon, hint, caption, (api) => this.addForm(api, kind));
  }

  private kindMenu(kinds: readonly (readonly [FormKind, string])[]): Menu {
    const menu = new Menu({ items: kinds.map(([value, caption]) => ({ value, caption })) });
    // `moreMenu` adds further entries to a menu made here: a line, a submenu and the old field.
    // They have no value, so this handler passes over them, and they act through handlers of their
    // own.
    menu.on('item:click', (_menu: Menu, { value }: MenuItem) => {
      if (value) this.run((api) => this.addForm(api, value as FormKind));
    });
    return menu;
  }

  private moreMenu(): Menu {
    const menu = this.kindMenu([
      ['email', t.mniEmail],
      ['telephone', t.mniTelephone],
      ['complex', t.mniComplex],
    ]);
    menu.addItem({ caption: '--' });
    // Gets functions instead of the api itself, since the menu is built in `onLaunch`, when `api`
    // may still be null.
    const plain = makeControlMenu(
      () => this.api,
      (command) => this.run(command),
    );
    plain.options.menuAlign = 'tl-tr';
    menu.addItem(new MenuItem({ caption: t.mniControls, menu: plain }));
    const old = new MenuItem({ caption: t.mniOldField });
    old.on('click', () => this.run((api) => this.addOldField(api)));
    menu.addItem(old);
    return menu;
  }

  private run(command: Command): void {
    const { api } = this;
    // View mode is checked at the time of the click, so buttons need no state of their own for it.
    // The toolbar is completed even when the command is skipped.
    if (api && !api.isViewMode) command(api);
    this.toolbar.complete();
  }

  private addForm(api: TextEditorApi, kind: FormKind): void {
    // The engine answers with the id of the new field or null. With an id, a combo box, drop-down
    // list or comb opens its settings at once; a check box, for example, is left as it is.
    const id = api.kwe_addForm(kind);
    if (id !== null && unfinished.includes(kind)) void openControlSettings(api, id);
  }

  private addOldField(api: TextEditorApi): void {
    // Showing the dialog ends the command; the field is added later, from the callback, with the
    // name and text typed in.
    new FormDialog<{ name: string; text: string }>(
      t.textOldField,
      { name: { label: t.textOldName, value: '' }, text: { label: t.textOldText, value: '' } },
      ({ name, text }) => api.kwe_AddFormTextField(name, text),
    ).show();
  }

  // Colours and roles

  private colorButton(name: string, icon: string, hint: string, caption: string): ButtonColored {
    const look = { cls: 'btn-toolbar x-huge icon-top', caption, menu: true, split: false } as const;
    const button = this.toolbar.addColorButton(name, icon, hint, 'transparent', {
      ...look,
      palette: { transparent: true },
    });
    // The engine takes both highlights in one call, so the colour that was not touched is read
    // from its button and sent along. `this.colors` is still unset while this button is being
    // made, but the handler reads it only after a choice.
    button.on('color:select', () =>
      this.run((api) =>
        api.kwe_setHighlights({ forms: this.chosen(this.colors.forms), controls: this.chosen(this.colors.controls) }),
      ),
    );
    return button;
  }

  private chosen({ color }: ButtonColored): CDocumentColor | null {
    // Null stands for no highlight. `showSettings` does the reverse and shows null as
    // "transparent", so a missing colour survives the way to the button and back.
    if (!color || color === 'transparent') return null;
    const { r, g, b } = ThemeColor.getRgbColor(color as PaletteColor);
    return new CDocumentColor(r, g, b);
  }

  /** What holds for the document: its colours, and who fills it in. */
  private showSettings(): void {
    const { api } = this;
    if (!api) return;
    const { forms, controls } = api.kwe_getHighlights();
    const palette = themePalette(api.kwe_getThemeColors());
    // Theme colours belong to the document, so the palettes are renewed together with the chosen
    // colours.
    for (const button of Object.values(this.colors)) button.updateColors(palette);
    this.colors.forms.setColor(forms?.ToHexColor() ?? 'transparent');
    this.colors.controls.setColor(controls?.ToHexColor() ?? 'transparent');
    const roles = api.kwe_getFormRoles();
    // The list goes in before the value, so that the value has an entry to match. Two roles give
    // three entries, with everybody first.
    this.roles.setData([
      { value: everybody, displayValue: t.textEverybody },
      ...roles.map(({ Name, Color }) => ({ value: Name, displayValue: Name, color: Color?.ToHexColor() })),
    ]);
    this.roles.setValue(api.kwe_getCurrentFormRole() ?? everybody);
    // Counts the engine's roles, not the entries: without a role the box would offer nobody but
    // everybody, so it is hidden.
    this.toolbar.slot('formrole').classList.toggle('hidden', roles.length === 0);
  }

  private async openRoles(api: TextEditorApi): Promise<void> {
    // The dialog's code is loaded when first asked for; if that yields nothing, the command ends
    // quietly.
    const part = await loadDialog(() => import('../view/forms/RolesDialog.ts'));
    if (!part) return;
    const dialog = new part.RolesDialog(api);
    // Roles may have been changed in the dialog, so the box is filled again from the engine.
    dialog.on('close', () => this.showSettings());
    dialog.show();
  }

  private makePlain(api: TextEditorApi): void {
    confirm({
      msg: t.textPlain,
      buttons: ['ok', 'cancel'],
      // Nothing is converted until "ok" comes back; with any other result the document stays as it
      // is.
      callback: (result) => {
        if (result === 'ok') api.kwe_DocxfToDocx();
      },
    });
  }
}
