/*
 * Puts a mail merge button with a menu on the toolbar and carries its commands to the engine. The
 * menu is brought up to date from the engine's merge data just before it opens, and a chosen row
 * goes through `run`, which lets a command pass only with an engine that is not in view mode. The
 * engine in turn reports which letter is being previewed, and that report drives the preview bar,
 * the canvas size and the notice that disables editing. Until `setApi` has been called the
 * commands do nothing.
 */
import { loadDialog } from '../../../../common/main/lib/component/loadPart.ts';
import { Menu } from '../../../../common/main/lib/component/menus/Menu.ts';
import { MenuItem } from '../../../../common/main/lib/component/menus/MenuItem.ts';
import { info } from '../../../../common/main/lib/component/messageBoxes.ts';
import { Controller } from '../../../../common/main/lib/core/Controller.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import type { TextEditorApi } from '../engine.ts';
import { mailMergeTexts as t } from '../view/references/mailMergeTexts.ts';
import { PreviewBar } from '../view/references/PreviewBar.ts';
import type { Toolbar } from '../view/Toolbar.ts';

declare module '../../../../common/main/lib/core/Application.ts' {
  interface ApplicationControllers {
    MailMerge: MailMerge;
  }
}

/** One letter for many recipients: who they are, the fields, a look at each letter, and all of them in a file. */
export class MailMerge extends Controller {
  private api: TextEditorApi | null = null;
  private toolbar!: Toolbar;
  private bar: PreviewBar | null = null;
  private readonly fields = new Menu({ menuAlign: 'tl-tr', items: [] });

  override onLaunch(): void {
    this.toolbar = this.getApplication().getController('Toolbar')!.toolbar;
    this.fields.on('item:click', (_menu: Menu, { caption }: MenuItem) =>
      this.run((api) => api.kwe_AddMailMergeField(String(caption))),
    );
    const commands: Record<string, (api: TextEditorApi) => unknown> = {
      recipients: (api) => this.openRecipients(api),
      preview: (api) => api.kwe_PreviewMailMergeResult(0),
      merge: (api) => this.merge(api),
    };
    const field = new MenuItem({ caption: t.mniField, menu: this.fields });
    const letters = [
      new MenuItem({ caption: t.mniPreview, value: 'preview' }),
      new MenuItem({ caption: t.mniMerge, value: 'merge' }),
    ];
    const menu = new Menu({
      items: [{ caption: t.mniRecipients, value: 'recipients' }, field, { caption: '--' }, ...letters],
    });
    menu.on('show:before', () => {
      // The first row of the data holds the field names, the rows after it one recipient each.
      // Three rows thus mean two recipients; without data both lists are empty, and the fields and
      // the letters are disabled.
      const [names = [], ...recipients] = this.api?.kwe_GetMailMergeData() ?? [];
      this.fields.removeAll();
      for (const caption of names) this.fields.addItem({ caption });
      field.setDisabled(names.length === 0);
      for (const item of letters) item.setDisabled(recipients.length === 0);
    });
    menu.on('item:click', (_menu: Menu, { value }: MenuItem) => {
      // A row made without a value, like the one that opens the fields, matches no command and is
      // passed over.
      const command = commands[String(value)];
      if (command) this.run(command);
    });
    const look = { cls: 'btn-toolbar x-huge icon-top', caption: t.capMailMerge, menu };
    this.toolbar.addButton('mailmerge', 'btn-users', t.tipMailMerge, look);
  }

  setApi(api: TextEditorApi): this {
    this.api = api;
    const { boxSdk } = this.getApplication().getController('Viewport')!;
    // Made once and kept when `setApi` is called again. Its handlers read `this.api` when they
    // run, so they reach the engine set last.
    this.bar ??= new PreviewBar(
      boxSdk,
      (index) => this.api?.kwe_PreviewMailMergeResult(index),
      () => this.api?.kwe_EndPreviewMailMergeResult(),
    );
    api.kwe_registerCallback('kwe_onPreviewMailMergeResult', (index: number, isMaking?: boolean) => {
      this.bar?.show(index, api.kwe_GetMailMergeData().length - 1, isMaking);
      // The end of the letter can be scrolled above the bar.
      api.Resize();
      // Index 0 is already a letter, so only a negative index ends the preview and takes the
      // disabling back.
      NotificationCenter.trigger('editing:disable', index >= 0, {}, 'mailmerge');
    });
    return this;
  }

  private run(command: (api: TextEditorApi) => unknown): void {
    const { api } = this;
    if (api && !api.isViewMode) command(api);
    // Runs even if the command was refused, and does not wait for the commands that are
    // asynchronous.
    this.toolbar.complete();
  }

  private async openRecipients(api: TextEditorApi): Promise<void> {
    const part = await loadDialog(() => import('../view/references/RecipientsDialog.ts'));
    if (part) new part.RecipientsDialog(api).show();
  }

  private async merge(api: TextEditorApi): Promise<void> {
    // A failure is logged and turned into `false`, so both ways of not getting a file end in the
    // same message, and `run`, which drops the promise, leaves no rejection unhandled.
    const isMade = await api.kwe_MailMerge(`${t.capMailMerge}.docx`).catch((error: unknown) => {
      console.error(error);
      return false;
    });
    if (!isMade) info({ msg: t.textNotMade });
  }
}
