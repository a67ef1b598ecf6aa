/*
 * Puts buttons for notes, tables of contents, bookmarks, cross-references, fields and dates on the
 * toolbar and passes their commands to the editor. Menus are written as lists of rows, which
 * menu() turns into items and searches again when an item is clicked. Items, plain buttons and the
 * two shortcuts all end in run(), which checks for an editor and for view mode. The api is read at
 * that moment, so onLaunch can build the controls before setApi has supplied it. Larger commands
 * load their dialog on demand and open it with the api they were handed.
 */
import { loadDialog } from '../../../../common/main/lib/component/loadPart.ts';
import { Menu } from '../../../../common/main/lib/component/menus/Menu.ts';
import type { MenuItem } from '../../../../common/main/lib/component/menus/MenuItem.ts';
import { confirm, info } from '../../../../common/main/lib/component/messageBoxes.ts';
import { Controller } from '../../../../common/main/lib/core/Controller.ts';
import type { TextEditorApi } from '../engine.ts';
import { referencesTexts as t } from '../view/references/texts.ts';
import type { Toolbar } from '../view/Toolbar.ts';
import { openField, openFormula } from './placeCommands.ts';

declare module '../../../../common/main/lib/core/Application.ts' {
  interface ApplicationControllers {
    References: References;
  }
}

type Command = (api: TextEditorApi) => unknown;
/**
 * Without isOffered a row is enabled as soon as there is an api. A command may return a promise;
 * run() does not wait for it.
 */
type MenuRow = readonly [caption: string, command: Command, isOffered?: (api: TextEditorApi) => boolean];
const separator = null;
const isInField = (api: TextEditorApi): boolean => api.kwe_GetFieldInstruction() !== null;
const hasTables = (api: TextEditorApi): boolean => api.kwe_hasTablesOfContents();
/**
 * Page numbers can be updated without a table of contents too, as long as the text refers to
 * pages.
 */
const hasPageNumbers = (api: TextEditorApi): boolean => hasTables(api) || api.kwe_hasPageReferences();

/** Notes, tables of contents, bookmarks, references and fields: the tab "References". */
export class References extends Controller {
  private api: TextEditorApi | null = null;
  private toolbar!: Toolbar;

  override onLaunch(): void {
    this.toolbar = this.getApplication().getController('Toolbar')!.toolbar;
    const notes = this.menu([
      [t.mniAddFootnote, (api) => api.kwe_AddFootnote()],
      [t.mniAddEndnote, (api) => api.kwe_AddEndnote()],
      separator,
      [t.mniNextFootnote, (api) => api.kwe_GotoFootnote(true)],
      [t.mniPrevFootnote, (api) => api.kwe_GotoFootnote(false)],
      [t.mniNextEndnote, (api) => api.kwe_GotoEndnote(true)],
      [t.mniPrevEndnote, (api) => api.kwe_GotoEndnote(false)],
      separator,
      [t.mniNoteSettings, (api) => this.openNotes(api)],
      [t.mniRemoveNotes, (api) => this.removeNotes(api)],
    ]);
    const contents = this.menu([
      [t.mniAddContents, (api) => this.openContents(api, false)],
      [t.mniAddFigures, (api) => this.openContents(api, true)],
      separator,
      [t.mniUpdateTables, (api) => api.kwe_UpdateTablesOfContents(false), hasTables],
      [t.mniUpdatePages, (api) => api.kwe_UpdateTablesOfContents(true), hasPageNumbers],
      separator,
      [t.mniRemoveContents, (api) => api.kwe_RemoveTableOfContents(), hasTables],
    ]);
    const fields = this.menu([
      [t.mniEditField, openField],
      [t.mniFormula, openFormula],
      separator,
      [t.mniUpdateField, (api) => api.kwe_UpdateFields(), isInField],
      [t.mniUpdateAllFields, (api) => api.kwe_UpdateFields(true)],
      separator,
      [t.mniFieldCodes, (api) => api.kwe_ToggleFieldCodes(), isInField],
      [t.mniFieldToText, (api) => api.kwe_RemoveField(), isInField],
    ]);
    this.button('contents', 'btn-contents', t.tipContents, t.capContents, contents);
    // A menu together with a click makes a split button: the button itself adds a footnote at
    // once, the menu holds the rest.
    this.button('notes', 'btn-notes', t.tipFootnote, t.capFootnote, notes, (api) => api.kwe_AddFootnote());
    this.button('bookmark', 'btn-bookmarks', t.tipBookmark, t.capBookmark, null, (api) => this.openBookmarks(api));
    this.button('crossreference', 'btn-cross-reference', t.tipCrossReference, t.capCrossReference, null, (api) =>
      this.openReference(api),
    );
    this.button('field', 'btn-field', t.tipField, t.capField, fields);
    this.button('datetime', 'btn-datetime', t.tipDateTime, t.capDateTime, null, (api) => this.openDateTime(api));
    const shortcuts = this.getApplication().getController('Common.Controllers.Shortcuts');
    // The shortcuts go through run() like the buttons, so they change nothing in view mode either.
    shortcuts?.onAction('InsertFootnoteNow', () => this.run((api) => api.kwe_AddFootnote()));
    shortcuts?.onAction('InsertEndnoteNow', () => this.run((api) => api.kwe_AddEndnote()));
  }

  setApi(api: TextEditorApi): this {
    this.api = api;
    return this;
  }

  private menu(rows: readonly (MenuRow | null)[]): Menu {
    const menu = new Menu({ items: rows.map((row) => ({ caption: row ? row[0] : '--' })) });
    menu.on('show:before', () => {
      const { api } = this;
      // Items and rows share their index, separators included. Only an explicit false disables: a
      // separator or a row without a test gives undefined and stays enabled. Without an api the
      // whole menu is disabled.
      for (const [index, item] of menu.items.entries()) item.setDisabled(!api || rows[index]?.[2]?.(api) === false);
    });
    menu.on('item:click', (_menu: Menu, { caption }: MenuItem) => {
      // The clicked item is matched by its caption, and the first match wins, so captions within
      // one menu must differ. Null rows are skipped.
      const command = rows.find((row) => row?.[0] === caption)?.[1];
      if (command) this.run(command);
    });
    return menu;
  }

  private button(name: string, icon: string, hint: string, caption: string, menu: Menu | null, click?: Command): void {
    // With a null menu the spread adds nothing, and the button stays a plain one.
    const look = { cls: 'btn-toolbar x-huge icon-top', caption, ...(menu && { menu, split: click !== undefined }) };
    const button = this.toolbar.addButton(name, icon, hint, look);
    if (click) button.on('click', () => this.run(click));
  }

  private run(command: Command): void {
    const { api } = this;
    // The toolbar is completed even if the command was refused. For a command that opens a dialog,
    // complete() runs while the dialog is still loading, because the promise is not awaited.
    if (api && !api.isViewMode) command(api);
    this.toolbar.complete();
  }

  private async openContents(api: TextEditorApi, isFigures: boolean): Promise<void> {
    // A table of figures is built from captions; without a single caption label the user gets a
    // message and no dialog is loaded.
    if (isFigures && api.kwe_getCaptionLabels().length === 0) {
      info({ msg: t.textNoCaptions });
      return;
    }
    const part = await loadDialog(() => import('../view/references/TableOfContentsDialog.ts'));
    // If the dialog could not be loaded, part is empty and the command ends here without opening
    // anything.
    if (part) new part.TableOfContentsDialog(api, isFigures).show();
  }

  private async openNotes(api: TextEditorApi): Promise<void> {
    const part = await loadDialog(() => import('../view/references/NotesSettingsDialog.ts'));
    if (part) new part.NotesSettingsDialog(api).show();
  }

  private removeNotes(api: TextEditorApi): void {
    confirm({
      msg: t.textRemoveNotes,
      buttons: ['ok', 'cancel'],
      // The notes go only after "ok". This callback calls the api directly, since run() made its
      // checks before the question was asked.
      callback: (result) => {
        if (result === 'ok') api.kwe_RemoveAllFootnotes();
      },
    });
  }

  private async openBookmarks(api: TextEditorApi): Promise<void> {
    const part = await loadDialog(() => import('../view/references/BookmarksDialog.ts'));
    if (part) new part.BookmarksDialog(api).show();
  }

  private async openReference(api: TextEditorApi): Promise<void> {
    const part = await loadDialog(() => import('../view/references/CrossReferenceDialog.ts'));
    if (part) new part.CrossReferenceDialog(api).show();
  }

  private async openDateTime(api: TextEditorApi): Promise<void> {
    const part = await loadDialog(() => import('../view/references/DateTimeDialog.ts'));
    if (part) new part.DateTimeDialog(api).show();
  }
}
