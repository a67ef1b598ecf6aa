/*
 * Starts the spreadsheet editor's page and connects the page around it, which speaks through
 * `Gateway`, with the engine's api and the tools. Launching builds the frame, sets up the
 * listeners and begins to load the engine before `appReady` is sent. Then `init` brings the
 * configuration, and `opendocument` waits for the engine, hands its api to the parts and loads the
 * workbook. Until the content is ready, critical errors go to the page around; afterwards they are
 * shown in a dialog.
 */
import { c_oKweError } from '#pravik/common/base/codes/editorNotices.ts';
import { afterPaint } from '#pravik/common/view/frames.ts';
import { isTextField } from '#pravik/common/view/input/keyboardElements.ts';
import { hideSkeleton } from '../../../common/main/lib/boot/skeleton.ts';
import type { Button } from '../../../common/main/lib/component/Button.ts';
import { Menu } from '../../../common/main/lib/component/Menu.ts';
import { error as showError } from '../../../common/main/lib/component/messageBoxes.ts';
import { ModalWindow } from '../../../common/main/lib/component/modalMask.ts';
import { LaunchController } from '../../../common/main/lib/controller/LaunchController.ts';
import { isLeavingRefused, requestClose, showSaving } from '../../../common/main/lib/controller/saving.ts';
import { Controller } from '../../../common/main/lib/core/Controller.ts';
import { type DocumentInfo, prepareEditorApi } from '../../../common/main/lib/core/engine.ts';
import { Gateway } from '../../../common/main/lib/core/Gateway.ts';
import { element, html } from '../../../common/main/lib/core/markup.ts';
import { NotificationCenter } from '../../../common/main/lib/core/NotificationCenter.ts';
import { texts } from '../../../common/main/lib/util/Locale.ts';
import { openLink } from '../../../common/main/lib/util/openLink.ts';
import type { Header } from '../../../common/main/lib/view/Header.ts';
import { phoneWidth } from '../../../documenteditor/main/app/view/Viewport.ts';
import { Files } from './controller/Files.ts';
import { Menus } from './controller/Menus.ts';
import { Search } from './controller/Search.ts';
import { ToolbarController } from './controller/Toolbar.ts';
import { type Api, loadEngine } from './engine.ts';
import { showCommentDialog } from './view/CommentDialog.ts';
import { showLinkDialog } from './view/linkDialog.ts';
import { showNewTableDialog } from './view/tableDialog.ts';

/**
 * `errorOpen` goes to the page around the editor; the others are shown in a dialog, with
 * `errorCommand` for codes that have no text of their own.
 */
const mainTexts = texts('SSE.Controllers.Main', {
  errorOpen: 'The document could not be opened.',
  errorCommand: 'That did not work. The workbook is as it was before.',
  errorArray: 'This cell belongs to a formula that fills several cells. Select them all to change them.',
  errorTable: 'This would tear a table apart. Select whole rows or columns of it.',
  errorTableHeader: 'A table keeps its header and at least one row. To remove it, select all of it.',
  errorSeries: 'There is no number to go on from, or no room to go on.',
  errorPlace: 'The cells that the link leads to are not there.',
  errorProtected: 'The cells are protected. To change them, end the protection of the sheet (Review tab).',
  errorWorkbook: 'The list of sheets is protected. To change it, end the protection of the workbook (Review tab).',
  errorFull: 'There is no room: cells at the end of the sheet would be lost.',
  errorMerged: 'The cells would cover a part of merged ones. Separate those first.',
  errorBrackets: 'The brackets of the formula don’t match.',
  errorOperand: 'A value is missing in the formula.',
  errorArguments: 'A function in the formula has too few or too many values.',
  errorFormula: "This is no formula. To write it as a text, put an apostrophe (') before it.",
});

const { PartOfArray, PartOfTable, TableHeader, SheetIsFull, PastInMergeAreaError } = c_oKweError.ID;
const { CannotFillRange, LinkPlaceMissing, ProtectedSheet, ProtectedWorkbook } = c_oKweError.ID;
const { FrmlParenthesesCorrectCount, FrmlOperandExpected, FrmlWrongCountArgument, ErrorInFormula } = c_oKweError.ID;

/** Why a command was refused. */
const refusals: Readonly<Record<number, keyof typeof mainTexts>> = {
  [PartOfArray]: 'errorArray',
  [PartOfTable]: 'errorTable',
  [TableHeader]: 'errorTableHeader',
  [SheetIsFull]: 'errorFull',
  [CannotFillRange]: 'errorSeries',
  [ProtectedSheet]: 'errorProtected',
  [ProtectedWorkbook]: 'errorWorkbook',
  [LinkPlaceMissing]: 'errorPlace',
  [PastInMergeAreaError]: 'errorMerged',
  [FrmlParenthesesCorrectCount]: 'errorBrackets',
  [FrmlOperandExpected]: 'errorOperand',
  [FrmlWrongCountArgument]: 'errorArguments',
  [ErrorInFormula]: 'errorFormula',
};

interface Configuration {
  /**
   * Used for numbers and dates when no `region` is given.
   */
  lang?: string;
  /** Where numbers and dates are written as the person does, where that isn't the language of the interface. */
  region?: string | number;
  /**
   * Only 'view' makes a difference: any other value, or none, means editing.
   */
  mode?: string;
  /** The page around the editor closes documents, and opens others. */
  canRequestClose?: boolean;
  /**
   * Missing parts are passed to the engine as empty strings.
   */
  user?: { id?: string; name?: string };
}

/** The spreadsheet editor's page: the title bar and the tools around the workbook. */
export class Main extends Controller {
  override views = ['Common.Views.Header'];
  /**
   * Null until a document is opened and the engine has loaded. Buttons and keys use `?.`, so that
   * before then they do nothing.
   */
  api: Api | null = null;
  header!: Header;
  private readonly search = new Search();
  private readonly menus = new Menus((isReplacing) =>
    isReplacing ? this.search.openDialog() : this.search.toggleBar(true),
  );
  private readonly tools = new ToolbarController((name) => this.menus.run(name));
  /**
   * The api is read when closing is asked for; at this point it is still null.
   */
  private readonly files = new Files(() => requestClose(this.api));
  private config: Configuration = {};
  /**
   * Set when the content is first ready and not taken back; `onError` decides by it who hears of
   * an error.
   */
  private isReady = false;
  /**
   * What the header and the page around were told last, so that a repeated state isn't sent again.
   */
  private isModified = false;
  /** Made while the embedder prepares the workbook. */
  #engine: Promise<Api> | null = null;

  override onLaunch(): void {
    const frame = element(html`<div class="editor-frame flow"></div>`);
    document.getElementById('viewport')!.append(frame);
    this.header = this.createView<Header>('Common.Views.Header').render(frame);
    const { toolbar } = this.tools;
    // Runs once before the toolbar is rendered, hence the check, and again whenever the window
    // crosses the width of a phone.
    const arrange = (): void => {
      frame.classList.toggle('phone', phoneWidth.matches);
      if (toolbar.rendered) toolbar.onResize();
    };
    arrange();
    toolbar.render(frame);
    // The id is the one that `prepareEditorApi` gets below, so the two must stay the same, and the
    // element is in the page before loading begins.
    frame.append(element(html`<div id="editor_sdk"></div>`));
    phoneWidth.addEventListener('change', arrange);
    Gateway.on('init', ({ config }: { config?: Configuration }) => this.setConfig(config ?? {}), this);
    // Nothing waits for the promise: `open` catches a failed loading and reports it by itself.
    Gateway.on('opendocument', ({ doc }: { doc?: Partial<DocumentInfo> }) => void this.open(doc ?? {}), this);
    Gateway.on('requestclose', () => requestClose(this.api));
    // Preventing this event makes the browser ask whether to leave the page.
    window.addEventListener('beforeunload', (event) => {
      if (isLeavingRefused(this.api)) event.preventDefault();
    });
    Gateway.on('documentservermessage', (message: unknown) => this.api?.kwe_onServerMessage(message));
    // The listeners of search and files are spread after the header's. They have to be for other
    // views, since the same key would replace the whole entry above.
    this.addListeners({
      'Common.Views.Header': {
        save: () => this.api?.kwe_Save(),
        print: () => this.api?.kwe_Print(),
        undo: () => this.api?.Undo(),
        redo: () => this.api?.Redo(),
        rename: Gateway.requestRename,
        'search:toggle': (_button: Button, isOn: boolean) => this.search.toggleBar(isOn),
      },
      ...this.search.listeners,
      ...this.files.listeners,
    });
    NotificationCenter.on('edit:complete', () => this.giveKeysBack());
    NotificationCenter.on('doc:mode-apply', (mode: string) => this.setMode(mode));
    document.addEventListener('keydown', (event) => this.onKey(event));
    // Loading starts now and the promise is kept, so the engine and the workbook can be prepared
    // at the same time. `open` awaits it and also deals with its failure.
    this.#engine = prepareEditorApi(loadEngine(), 'editor_sdk');
    // Comes last, because the page around may answer with `init` and `opendocument`, whose
    // listeners must be there by then.
    Gateway.appReady();
  }

  /**
   * The configuration is kept as well as applied: `open` takes the user, the mode and the locale
   * from it, and `onReady` passes it on with `app:ready`.
   */
  private setConfig(config: Configuration): void {
    this.config = config;
    const isEdit = config.mode !== 'view';
    this.header.setConfig({ isEdit, canPrint: true });
    this.files.setMode({ isEdit, canRequestClose: config.canRequestClose === true });
    this.header.setUserName(config.user?.name);
    this.search.button = this.header.btnSearch;
    const modes = this.header.btnDocMode?.menu;
    // Nobody can suggest changes of cells.
    if (modes instanceof Menu) modes.items.find(({ value }) => value === 'review')?.setVisible(false);
    this.tools.toolbar.$bar.hidden = config.mode === 'view';
  }

  /**
   * Switches an open workbook between viewing and editing. `config` is left alone, so it still
   * holds the mode that the page around asked for.
   */
  private setMode(mode: string): void {
    if (this.api) this.api.isViewMode = mode === 'view';
    this.tools.toolbar.$bar.hidden = mode === 'view';
    this.header.changeDocMode(mode);
    this.api?.view.sheetsChanged();
    this.giveKeysBack();
  }

  private async open(doc: Partial<DocumentInfo>): Promise<void> {
    this.header.setDocumentCaption(doc.title);
    try {
      const api = await this.#engine!;
      this.api = api;
      LaunchController.init(api);
      // The parts get the api, and the callbacks below are registered, before `kwe_LoadDocument`
      // is called, so that nothing reported during loading is missed.
      for (const part of [this.tools, this.menus, this.search, this.files]) part.setApi(api);
      api.kwe_registerCallback('kwe_onCanUndo', (can: boolean) => this.header.btnUndo?.setDisabled(!can));
      api.kwe_registerCallback('kwe_onCanRedo', (can: boolean) => this.header.btnRedo?.setDisabled(!can));
      api.kwe_registerCallback('kwe_onDocumentContentReady', () => this.onReady());
      api.kwe_registerCallback('kwe_onDocumentServerMessage', Gateway.sendDocumentServerMessage);
      api.kwe_registerCallback('kwe_onDocumentModifiedChanged', (isModified: boolean) => this.showModified(isModified));
      api.kwe_registerCallback('kwe_onError', (id: number, level: number) => this.onError(id, level));
      api.kwe_registerCallback('kwe_onHyperlinkClick', openLink);
      showSaving(api, this.header);
      const { id = '', name = '' } = this.config.user ?? {};
      const { url = '', title = '', key = '', fileType = '', permissions = {} } = doc;
      const mode = this.config.mode === 'view' ? 'view' : 'edit';
      // The region wins over the language: with `region` 'de' and `lang` 'en', numbers are written
      // the German way in an English interface.
      api.kwe_setLocale(this.config.region ?? this.config.lang ?? '');
      api.kwe_LoadDocument({ url, title, key, fileType, permissions, mode, user: { id, name } });
    } catch (error) {
      console.error(error);
      // Without a level the error counts as critical, so the page around hears of it while the
      // workbook isn't ready.
      this.onError(-1);
    }
  }

  private onReady(): void {
    this.isReady = true;
    hideSkeleton();
    Gateway.documentReady();
    // There is nothing to undo in a workbook just opened. The callbacks registered in `open`
    // enable the buttons later.
    for (const button of [this.header.btnUndo, this.header.btnRedo]) button?.setDisabled(true);
    this.giveKeysBack();
    // First the cells, then what can be done with them.
    afterPaint(() => {
      this.tools.onReady();
      NotificationCenter.trigger('app:ready', this.config);
    });
  }

  /** The keys are the sheet's again. On a phone that would bring up the keyboard, which nobody asked for. */
  private giveKeysBack(): void {
    // An open dialog keeps the keys. The second argument is false where the main pointer is a
    // finger, which is how a phone is recognised here.
    if (!ModalWindow.isVisible()) this.api?.kwe_enableKeyEvents(true, !matchMedia('(pointer: coarse)').matches);
  }

  private showModified(isModified: boolean): void {
    if (isModified === this.isModified) return;
    this.isModified = isModified;
    this.header.setDocumentChanged(isModified);
    Gateway.setDocumentModified(isModified);
  }

  /**
   * Before the content is ready, errors that aren't critical are dropped without a word.
   * Afterwards the level no longer matters, and a code without a text in `refusals` gets the
   * general one.
   */
  private onError(id: number, level: number = c_oKweError.Level.Critical): void {
    if (this.isReady) {
      const msg = mainTexts[refusals[id] ?? 'errorCommand'];
      // While another window is open no message is shown, so dialogs don't pile up.
      if (!ModalWindow.isVisible()) showError({ msg, callback: () => this.giveKeysBack() });
    } else if (level === c_oKweError.Level.Critical) Gateway.reportError(id, mainTexts.errorOpen);
  }

  /**
   * Handles the keys with Ctrl or Cmd, and Shift+F2 for comments. The order of the tests matters:
   * saving, printing and searching come before the check for text fields and work there too, while
   * the later ones would take undo or bold away from a field.
   */
  private onKey(event: KeyboardEvent): void {
    if (event.key === 'F2' && event.shiftKey && this.api && !ModalWindow.isVisible()) {
      event.preventDefault();
      showCommentDialog(this.api);
    }
    if (!event.ctrlKey && !event.metaKey) return;
    // With Shift the key arrives as a capital, so "Z" has to become "z" before it is compared.
    const key = event.key.toLowerCase();
    const { api } = this;
    // Bold, italic and underline are switched to the opposite of this look, so a bold cell gets
    // `false`.
    const look = api?.kwe_getCellLook();
    // Fields of the page have these keys for themselves.
    const isInField = event.target instanceof Element && isTextField(event.target);
    // Tested before the plain "z" below; otherwise Ctrl+Shift+Z would undo instead of redo.
    const isRedo = key === 'y' || (key === 'z' && event.shiftKey);
    if (key === 's') api?.kwe_Save();
    else if (key === 'p') api?.kwe_Print();
    else if (key === 'f') this.search.toggleBar(true);
    else if (key === 'h') this.search.openDialog();
    else if (isInField) return;
    else if (isRedo) api?.Redo();
    else if (key === 'z') api?.Undo();
    else if (key === 'b') api?.kwe_setBold(!look?.isBold);
    else if (key === 'i') api?.kwe_setItalic(!look?.isItalic);
    else if (key === 'u') api?.kwe_setUnderline(!look?.isUnderlined);
    else if (key === 'l' && event.shiftKey) api?.kwe_toggleFilter();
    else if (key === 't' && api) showNewTableDialog(api);
    else if (key === 'k' && api) showLinkDialog(api);
    else if (key === 'd') api?.kwe_fill('down');
    else if (key === 'r') api?.kwe_fill('right');
    else return;
    // Reached just for keys that were handled above. The others have returned, so the browser does
    // with them what it usually does.
    event.preventDefault();
  }
}
