/*
 * Wires the file menu and the search panel to the rest of the editor, and carries out what is
 * chosen in them. onLaunch builds the views and listens to toolbar, header, shortcuts and
 * page-wide events; most of these end in openSearch, onShowHideSearch or onFileAction. The options
 * in mode arrive piece by piece through setMode, and the engine later through setApi, so code here
 * has to work while api is still null. A copy of the document goes from saveCopy through
 * onDownloadUrl to the host or to a folder dialog, with isFromFileDownloadAs as the flag between
 * the two.
 */
import { viewerPage } from '#pravik/common/base/viewerPage.ts';
import { loadPart } from '../../lib/component/loadPart.ts';
import { MenuManager } from '../../lib/component/menus/MenuManager.ts';
import { alert } from '../../lib/component/messageBoxes.ts';
import { Desktop } from '../../lib/controller/Desktop.ts';
import { type FileMode, filePages } from '../../lib/controller/frameParts.ts';
import { LayoutManager } from '../../lib/controller/LayoutManager.ts';
import { Controller } from '../../lib/core/Controller.ts';
import { Gateway } from '../../lib/core/Gateway.ts';
import { NotificationCenter } from '../../lib/core/NotificationCenter.ts';
import { texts } from '../../lib/util/Locale.ts';
import { cutExtension, extensionOf } from '../../lib/view/header/docCaption.ts';
import type { SaveAsDlg } from '../../lib/view/SaveAsDlg.ts';
import { SearchDialog } from '../../lib/view/SearchDialog.ts';
import { SearchPanel } from '../../lib/view/SearchPanel.ts';
import { setup } from '../setup.ts';
import { FileMenu } from '../view/FileMenu.ts';
import { SaveAsPanel } from '../view/filePanels.ts';
import { LeftMenu as LeftMenuView } from '../view/LeftMenu.ts';
import { SettingsPanel } from '../view/SettingsPanel.ts';
import '../view/file/pages.ts';
import '../view/settings/commonSettings.ts';
import { downloadCopy, runFileAction } from './fileCommands.ts';
import type { SearchedApi } from './Search.ts';

/**
 * Lets getController('LeftMenu') be typed as this class; it adds nothing at run time.
 */
declare module '../../lib/core/Application.ts' {
  interface ApplicationControllers {
    LeftMenu: LeftMenu;
  }
}

const t = texts('DE.Controllers.LeftMenu', {
  txtUntitled: 'Untitled',
  textSelectPath: 'Name of the copy',
  notcriticalErrorTitle: 'Warning',
});

/** The menu at the left edge, and the file menu. */
export class LeftMenu extends Controller {
  /**
   * The three views exist from onLaunch on; setApi, setMode and the search methods fail if they
   * are called earlier.
   */
  leftMenu!: LeftMenuView;
  fileMenu!: FileMenu;
  searchPanel!: SearchPanel;
  api: SearchedApi | null = null;
  mode: FileMode = {};
  /** A copy is on its way: true, or the extension that its name gets. */
  isFromFileDownloadAs: boolean | string = false;
  /**
   * Set only while the dialog that chooses a folder is open.
   */
  _saveCopyDlg: SaveAsDlg | null = null;
  private isReading = false;
  #searchDialog: SearchDialog | null = null;

  override onLaunch(): void {
    this.leftMenu = new LeftMenuView();
    this.searchPanel = new SearchPanel().render(this.leftMenu.panelBox);
    this.leftMenu.setOptionsPanel('advancedsearch', this.searchPanel);
    this.fileMenu = new FileMenu();
    this.leftMenu.fileMenu = this.fileMenu;
    this.fileMenu.addPanel('saveas', new SaveAsPanel(setup.savedFormat));
    this.fileMenu.addPanel(
      'settings',
      new SettingsPanel(() => this.fileMenu.fireEvent('settings:apply', [this.fileMenu])),
    );
    // The file menu must exist by now: each page reported here is made and put into it under its
    // action.
    filePages.follow(({ action, make }) => this.fileMenu.addPanel(action, make()));
    const application = this.getApplication();
    application.getController('Search')!.setPanel(this.searchPanel);
    const search = (mode: string, text?: string): void => this.openSearch(mode, text);
    this.addListeners({
      LeftMenu: {
        'search:aftershow': (text?: string) => this.onSearchShown(text),
        // The marks of a search stay as long as its panel.
        'panel:hide': (name: string) => name === 'advancedsearch' && this.api?.kwe_endFindText(),
      },
      SearchBar: { 'search:panel': search },
      SearchPanel: { 'search:hide': () => this.onShowHideSearch(false) },
      Toolbar: {
        'panel:find': () => search('no-replace'),
        'panel:replace': () => search('replace'),
        'file:open': () => this.fileMenu.show(),
        'file:leave': () => this.fileMenu.hide(),
      },
      'Common.Views.Header': { 'file:open': () => this.fileMenu.show() },
      FileSaveAs: {
        'saveas:format': (format: number, sheets?: number) => {
          // The menu closes first, since Main keeps the keys from the document as long as the file
          // menu is open.
          this.fileMenu.hide();
          downloadCopy(format, this.api, sheets);
        },
      },
      FileMenu: {
        'item:click': (_menu: FileMenu, action: string, hasPanel: boolean) => this.onFileAction(action, hasPanel),
      },
    });
    NotificationCenter.on({
      'file:print': () => this.fileMenu.show('print'),
      'doc:mode-changed': (mode: string) => {
        // Kept apart from mode, because the person can switch between reading and editing while
        // the rights in mode stay the same.
        this.isReading = mode === 'view';
        this.offerReplacing();
      },
      'protect:update': () => this.offerReplacing(),
      // What somebody has written is still theirs to take along.
      'api:disconnect': () => this.setMode({ isDisconnected: true, enableDownload: true }),
    });
    const shortcuts = application.getController('Common.Controllers.Shortcuts');
    shortcuts?.onAction('OpenFindDialog', () => search('no-replace'));
    shortcuts?.onAction('OpenFindAndReplaceMenu', () => search('replace'));
    // Goes on with a search that has a text; without one the key does nothing.
    shortcuts?.onAction('NextFindResult', () => {
      const controller = application.getController('Search')!;
      if (controller.getSearchText()) controller.onQuerySearch('next', true);
    });
  }

  /**
   * Main calls this for every other controller that has a setApi, just before the document is
   * loaded.
   */
  setApi(api: SearchedApi): this {
    this.api = api;
    this.fileMenu.setApi(api);
    return this;
  }

  /**
   * Merges into what is known, so a caller passes only what changes: Main sends the whole
   * configuration first and later just canDownload. An option stays until a later call names it
   * again.
   */
  setMode(mode: FileMode): this {
    this.mode = { ...this.mode, ...mode };
    this.fileMenu.setMode(this.mode);
    this.offerReplacing();
    return this;
  }

  /** Who only reads the document, or comments on it, finds texts and changes none. */
  private offerReplacing(): void {
    // Asked of the engine at each call and not remembered, so this has to run again when
    // protection changes; before there is an engine it counts as not commenting.
    const isReading = this.isReading || this.api?.isCommenting === true;
    // Replacing needs all of this at once: isEdit exactly true, a live connection and no reading
    // mode. Before the first setMode it is therefore off.
    const isEdited = this.mode.isEdit === true && !this.mode.isDisconnected && !isReading;
    this.searchPanel.isEdited = isEdited;
    this.searchPanel.setSearchMode(isEdited ? this.searchMode : 'no-replace');
  }

  // Search

  /** What is done with texts that are found: those of a PDF file can't be written anew. */
  private get searchMode(): string {
    return setup.savedFormat === 'pdf' ? 'redact' : 'replace';
  }

  /** Opens the panel to find, or to replace. */
  openSearch(mode: string, text = ''): void {
    // The configuration can take the left menu away, and the panel with it.
    if (!LayoutManager.isElementVisible('leftMenu')) {
      this.openSearchDialog(mode);
      return;
    }
    // Rights outweigh the wish. With 'replace', a reader gets 'no-replace', an editor 'replace',
    // and an editor of a PDF file 'redact'.
    const isFind = !this.searchPanel.isEdited || mode === 'no-replace';
    this.searchPanel.setSearchMode(isFind ? 'no-replace' : this.searchMode);
    this.onShowHideSearch(true, text);
  }

  isSearchPanelVisible(): boolean {
    return this.leftMenu.isPanelVisible('advancedsearch');
  }

  tryToShowLeftMenu(): void {
    if (this.leftMenu.hidden) this.leftMenu.show();
  }

  /**
   * Showing ends in the event that onSearchShown answers; hiding goes through the button, as if it
   * had been pressed again.
   */
  onShowHideSearch(state: boolean, findText?: string): void {
    const { leftMenu } = this;
    if (state) {
      MenuManager.hideAll();
      // On a phone, the bar would lie over the panel.
      this.getApplication().getController('Viewport')?.searchBar?.hide();
      this.tryToShowLeftMenu();
      leftMenu.showMenu('advancedsearch', undefined, true);
      // Comes after showMenu, because the listener puts the focus into the panel, and a hidden
      // field can't take it.
      leftMenu.fireEvent('search:aftershow', findText);
      return;
    }
    leftMenu.btnSearchBar.toggle(false, true);
    leftMenu.onBtnMenuClick(leftMenu.btnSearchBar);
  }

  /** An editor without a left menu finds and replaces in a window. */
  private openSearchDialog(mode: string): void {
    const search = this.getApplication().getController('Search')!;
    // The window is made once and used again. Its listeners are added only here, so that reopening
    // doesn't add them twice; the two match options are likewise read from the search controller
    // just this once.
    if (!this.#searchDialog) {
      const { matchCase: matchcase, matchWord: matchword } = search;
      const dialog = new SearchDialog({ matchcase, matchword });
      this.#searchDialog = dialog;
      NotificationCenter.on('search:updateresults', (current?: number, total?: number | null) =>
        dialog.updateResultsNumber(current, total),
      );
      // Main answers 'edit:complete' by giving the keys back to the document, unless a modal
      // window or the file menu is open.
      dialog.on('hide', () => {
        search.onSelectSearchingResults(false);
        NotificationCenter.trigger('edit:complete', this.leftMenu);
      });
    }
    const text = search.getFirstText();
    // In a PDF file this window only finds, whereas the panel can also redact.
    const canReplace = this.searchPanel.isEdited && setup.savedFormat !== 'pdf';
    this.#searchDialog.openWith(canReplace ? mode : 'no-replace', text);
  }

  /** The panel begins with the given text, with what is selected, or with what was sought last. */
  private onSearchShown(findText?: string): void {
    const search = this.getApplication().getController('Search')!;
    // An empty string counts as no text here, and openSearch passes one by default.
    const text = findText || search.getFirstText();
    this.searchPanel.setFindText(text);
    this.searchPanel.focus();
    if (text) search.startSearch(text);
  }

  // Files

  private onFileAction(action: string, hasPanel: boolean): void {
    // An entry with a panel of its own needs nothing more from here.
    if (hasPanel) return;
    this.fileMenu.hide();
    const main = this.getApplication().getController('Main');
    // For the history, a host that shows versions itself comes before the editor's own. An action
    // that has no branch here goes on to runFileAction.
    if (action === 'folder') main?.goBack();
    else if (action === 'new') this.onCreateNew(null, 'blank');
    else if (action === 'history' && this.mode.canRequestHistory) Gateway.requestHistory();
    else if (action === 'history') NotificationCenter.trigger('file:history');
    else if (action === 'savecopy') void this.saveCopy();
    else if (action === 'rename') this.getApplication().getController('Viewport')?.header.startRenaming();
    else runFileAction(action, this.api, () => main?.onRequestClose());
  }

  /** Hands a copy of the document, as it is now, to who keeps files for the person. */
  private async saveCopy(): Promise<void> {
    // The page around the editor may be absent or unable to make copies; then nothing happens.
    const copy = await viewerPage()?.makeCopy?.();
    if (!copy) return;
    const extension = `.${copy.fileType}`;
    // The flag is raised right before onDownloadUrl, which drops any address that nobody awaits.
    // Raised before the name is asked for, it would stay up after a cancelled question.
    const save = (name?: string): void => {
      this.isFromFileDownloadAs = extension;
      this.onDownloadUrl(copy.url, copy.fileType, name);
    };
    if (this.mode.wopi) await this.saveAsInWopi(extension, save);
    else save();
  }

  /** An online file store takes a copy by its name: the person gives it one. */
  private async saveAsInWopi(extension: string, save: (name: string) => void): Promise<void> {
    const part = await loadPart(() => import('../../lib/view/TextInputDialog.ts'));
    // Without a limit, or with one of 0, maxLength is left out altogether.
    const { FileNameMaxLength: maxLength } = this.mode.wopi ?? {};
    if (!part) return;
    new part.TextInputDialog({
      label: t.textSelectPath,
      value: cutExtension(this.fileName),
      inputFixedConfig: { fixedValue: extension, fixedWidth: 40 },
      inputConfig: { allowBlank: false, ...(maxLength && { maxLength }) },
      // The extension stands fixed beside the field and is added here: 'Report' with '.docx' is
      // saved as 'Report.docx'. Any other answer than 'ok' drops the copy.
      handler: (result, name) => {
        if (result === 'ok') save(name + extension);
      },
    }).show();
  }

  /**
   * An empty caption falls back to the untitled name, too.
   */
  private get fileName(): string {
    return this.getApplication().getController('Viewport')?.header.getDocumentCaption() || t.txtUntitled;
  }

  onDownloadUrl(url: string, fileType: string, chosenName?: string): void {
    const isAwaited = this.isFromFileDownloadAs;
    // Lowered before anything else, so one request lets just one address through.
    this.isFromFileDownloadAs = false;
    if (isAwaited === false) return;
    const { fileName } = this;
    // With '.docx' awaited, 'Plan.odt' becomes 'Plan.docx', while 'Plan' without an extension
    // stays as it is. If the flag is merely true, the caption is kept whole. A chosen name
    // outweighs all this and is taken unchanged.
    const hasExtension = typeof isAwaited === 'string' && extensionOf(fileName) !== '';
    const name = chosenName ?? (hasExtension ? cutExtension(fileName) + isAwaited : fileName);
    // The host comes first, then its page for choosing a folder; with neither, the address is
    // dropped.
    if (this.mode.canRequestSaveAs) Gateway.requestSaveAs(url, name, fileType);
    else if (this.mode.saveAsUrl) void this.openSaveCopyDialog(url, name, this.mode.saveAsUrl);
  }

  /**
   * Ends quietly if the dialog can't be loaded.
   */
  private async openSaveCopyDialog(saveFileUrl: string, defFileName: string, saveFolderUrl: string): Promise<void> {
    const part = await loadPart(() => import('../../lib/view/SaveAsDlg.ts'));
    if (!part) return;
    const dialog = new part.SaveAsDlg({ saveFolderUrl, saveFileUrl, defFileName });
    this._saveCopyDlg = dialog;
    dialog.on({
      saveaserror: (_dialog: unknown, error: string) =>
        void alert({
          closable: false,
          title: t.notcriticalErrorTitle,
          msg: error,
          iconCls: 'warn',
          buttons: ['ok'],
          callback: () => NotificationCenter.trigger('edit:complete', this),
        }),
      close: () => {
        this._saveCopyDlg = null;
      },
    });
    dialog.show();
  }

  /**
   * The type is 'blank' or itself the address to open. The menu is null where the caller has
   * already closed it, as onFileAction does.
   */
  onCreateNew(menu: { hide(): unknown } | null, type: string): void {
    // The desktop application is asked first; only if it doesn't take the request does the host or
    // a new browser tab get it. A blocked tab gives null, hence the optional focus call.
    if (!Desktop.process('create:new')) {
      if (type === 'blank' && this.mode.canRequestCreateNew) Gateway.requestCreateNew();
      else window.open(type === 'blank' ? this.mode.createUrl : type, '_blank')?.focus();
    }
    menu?.hide();
  }
}
