/*
 * Adds the drop cap button with its menu and answers the toolbar's request to turn text into a
 * table. Both go through run, which hands the engine to a command unless there is none or it is in
 * view mode, and then completes the toolbar action either way. The menu reads the frame at the
 * cursor each time it is about to show, and setDropCap reads it again when a kind is picked.
 */
import { c_oKweDropCap } from '#pravik/common/base/codes/textFormatting.ts';
import { loadDialog } from '../../../../common/main/lib/component/loadPart.ts';
import { Menu } from '../../../../common/main/lib/component/menus/Menu.ts';
import type { MenuItem } from '../../../../common/main/lib/component/menus/MenuItem.ts';
import { info } from '../../../../common/main/lib/component/messageBoxes.ts';
import { Controller } from '../../../../common/main/lib/core/Controller.ts';
import type { TextEditorApi } from '../engine.ts';
import { applyDigits } from '../view/settings/digitSettings.ts';
import type { Toolbar } from '../view/Toolbar.ts';
import { textToolTexts as t } from '../view/text/texts.ts';
import { openFrame } from './placeCommands.ts';

declare module '../../../../common/main/lib/core/Application.ts' {
  interface ApplicationControllers {
    TextTools: TextTools;
  }
}

// By the keys of their texts: the translations come after this.
const dropCaps = [
  [c_oKweDropCap.None, 'textNone'],
  [c_oKweDropCap.Drop, 'textInText'],
  [c_oKweDropCap.Margin, 'textInMargin'],
] as const;
/**
 * The value of the settings item, a string so that it cannot equal one of the numeric kinds.
 */
const settings = 'settings';

/** Drop caps, and text that becomes a table. */
export class TextTools extends Controller {
  private api: TextEditorApi | null = null;
  private toolbar!: Toolbar;

  override onLaunch(): void {
    this.toolbar = this.getApplication().getController('Toolbar')!.toolbar;
    const look = { cls: 'btn-toolbar x-huge icon-top', caption: t.capDropCap, menu: this.dropCapMenu() };
    this.toolbar.addButton('dropcap', 'btn-dropcap', t.tipDropCap, look);
    this.addListeners({ Toolbar: { 'table:text': () => this.run((api) => this.openTextToTable(api)) } });
  }

  setApi(api: TextEditorApi): this {
    this.api = api;
    applyDigits(api);
    return this;
  }

  private run(command: (api: TextEditorApi) => unknown): void {
    const { api } = this;
    if (api && !api.isViewMode) command(api);
    // The command is not awaited, so for the table dialog this runs while the dialog part may
    // still be loading.
    this.toolbar.complete();
  }

  /** Shows which kind stands at the cursor. */
  private dropCapMenu(): Menu {
    const kinds = dropCaps.map(([value, key]) => ({
      value,
      caption: t[key],
      checkable: true,
      toggleGroup: 'drop-cap',
    }));
    const menu = new Menu({ items: [...kinds, { caption: '--' }, { caption: t.mniDropCapSettings, value: settings }] });
    menu.on('show:before', () => {
      // Text without a frame counts as None, so that item is the one ticked.
      const now = this.api?.kwe_GetFrameProps()?.DropCap ?? c_oKweDropCap.None;
      for (const item of menu.items) {
        if (item.value === settings) item.setDisabled(!now);
        else if (item.caption !== '--') item.setChecked(item.value === now, true);
      }
    });
    menu.on('item:click', (_menu: Menu, { value }: MenuItem) =>
      this.run((api) => (value === settings ? openFrame(api) : this.setDropCap(api, Number(value)))),
    );
    return menu;
  }

  private setDropCap(api: TextEditorApi, kind: number): void {
    // An existing drop cap is removed for None, or gets the new kind with its other frame values
    // kept; otherwise one is added if the engine allows it. None on text without a drop cap does
    // nothing.
    const now = api.kwe_GetFrameProps();
    if (now?.DropCap && kind === c_oKweDropCap.None) api.kwe_RemoveFrame();
    else if (now?.DropCap) api.kwe_SetFrameProps({ ...now, DropCap: kind });
    else if (kind !== c_oKweDropCap.None && api.kwe_CanAddDropCap()) api.kwe_AddDropCap(kind);
    else if (kind !== c_oKweDropCap.None) info({ msg: t.textNoDropCap });
  }

  private async openTextToTable(api: TextEditorApi): Promise<void> {
    const properties = api.kwe_GetTextToTableProps();
    if (!properties) {
      info({ msg: t.textNoTextForTable });
      return;
    }
    // The properties were read before the loading began, and the dialog gets that same record.
    const part = await loadDialog(() => import('../view/text/TextToTableDialog.ts'));
    if (part) new part.TextToTableDialog(api, properties).show();
  }
}
