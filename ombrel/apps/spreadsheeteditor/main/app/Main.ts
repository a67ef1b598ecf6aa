import { c_oKweError } from '#pravik/common/base/codes/editorNotices.ts';
import { hideSkeleton } from '../../../common/main/lib/boot/skeleton.ts';
import type { Button } from '../../../common/main/lib/component/Button.ts';
import { Menu } from '../../../common/main/lib/component/Menu.ts';
import { Controller } from '../../../common/main/lib/core/Controller.ts';
import { createEditorApi, type DocumentInfo } from '../../../common/main/lib/core/engine.ts';
import { Gateway } from '../../../common/main/lib/core/Gateway.ts';
import { element, html } from '../../../common/main/lib/core/markup.ts';
import { NotificationCenter } from '../../../common/main/lib/core/NotificationCenter.ts';
import { texts } from '../../../common/main/lib/util/Locale.ts';
import type { Header } from '../../../common/main/lib/view/Header.ts';
import { phoneWidth } from '../../../documenteditor/main/app/view/Viewport.ts';
import { Menus } from './controller/Menus.ts';
import { Search } from './controller/Search.ts';
import { ToolbarController } from './controller/Toolbar.ts';
import { type Api, loadEngine } from './engine.ts';

const mainTexts = texts('SSE.Controllers.Main', { errorOpen: 'The document could not be opened.' });

interface Configuration {
  mode?: string;
  user?: { id?: string; name?: string };
}

/** The spreadsheet editor's page: the title bar and the tools around the workbook. */
export class Main extends Controller {
  override views = ['Common.Views.Header'];
  api: Api | null = null;
  header!: Header;
  private readonly search = new Search();
  private readonly menus = new Menus((isReplacing) =>
    isReplacing ? this.search.openDialog() : this.search.toggleBar(true),
  );
  private readonly tools = new ToolbarController((name) => this.menus.run(name));
  private config: Configuration = {};
  private isReady = false;
  readonly #engine = loadEngine();

  override onLaunch(): void {
    const frame = element(html`<div class="editor-frame flow"></div>`);
    document.getElementById('viewport')!.append(frame);
    this.header = this.createView<Header>('Common.Views.Header').render(frame);
    const { toolbar } = this.tools;
    const arrange = (): void => {
      frame.classList.toggle('phone', phoneWidth.matches);
      if (toolbar.rendered) toolbar.onResize();
    };
    arrange();
    toolbar.render(frame);
    frame.append(element(html`<div id="editor_sdk"></div>`));
    phoneWidth.addEventListener('change', arrange);
    Gateway.on('init', ({ config }: { config?: Configuration }) => this.setConfig(config ?? {}), this);
    Gateway.on('opendocument', ({ doc }: { doc?: Partial<DocumentInfo> }) => void this.open(doc ?? {}), this);
    Gateway.on('documentservermessage', (message: unknown) => this.api?.kwe_onServerMessage(message));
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
    });
    NotificationCenter.on('edit:complete', () => this.giveKeysBack());
    NotificationCenter.on('doc:mode-apply', (mode: string) => this.setMode(mode));
    document.addEventListener('keydown', (event) => this.onKey(event));
    Gateway.appReady();
  }

  private setConfig(config: Configuration): void {
    this.config = config;
    this.header.setConfig({ isEdit: config.mode !== 'view', canPrint: true });
    this.header.setUserName(config.user?.name);
    this.search.button = this.header.btnSearch;
    const modes = this.header.btnDocMode?.menu;
    // Nobody can suggest changes of cells.
    if (modes instanceof Menu) modes.items.find(({ value }) => value === 'review')?.setVisible(false);
    this.tools.toolbar.$bar.hidden = config.mode === 'view';
  }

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
      const api = createEditorApi(await this.#engine, 'editor_sdk');
      this.api = api;
      for (const part of [this.tools, this.menus, this.search]) part.setApi(api);
      api.kwe_registerCallback('kwe_onCanUndo', (can: boolean) => this.header.btnUndo?.setDisabled(!can));
      api.kwe_registerCallback('kwe_onCanRedo', (can: boolean) => this.header.btnRedo?.setDisabled(!can));
      api.kwe_registerCallback('kwe_onDocumentContentReady', () => this.onReady());
      api.kwe_registerCallback('kwe_onDocumentServerMessage', Gateway.sendDocumentServerMessage);
      api.kwe_registerCallback('kwe_onError', (id: number, level: number) => {
        if (level !== c_oKweError.Level.NoCritical) this.onError(id);
      });
      const { id = '', name = '' } = this.config.user ?? {};
      const { url = '', title = '', key = '', fileType = '', permissions = {} } = doc;
      const mode = this.config.mode === 'view' ? 'view' : 'edit';
      api.kwe_LoadDocument({ url, title, key, fileType, permissions, mode, user: { id, name } });
    } catch (error) {
      console.error(error);
      this.onError(-1);
    }
  }

  private onReady(): void {
    this.isReady = true;
    hideSkeleton();
    Gateway.documentReady();
    this.tools.onReady();
    for (const button of [this.header.btnUndo, this.header.btnRedo]) button?.setDisabled(true);
    this.giveKeysBack();
  }

  /** The keys are the sheet's again. On a phone that would bring up the keyboard, which nobody asked for. */
  private giveKeysBack(): void {
    if (!matchMedia('(pointer: coarse)').matches) this.api?.kwe_enableKeyEvents(true);
  }

  private onError(id: number): void {
    if (!this.isReady) Gateway.reportError(id, mainTexts.errorOpen);
  }

  private onKey(event: KeyboardEvent): void {
    if (!event.ctrlKey && !event.metaKey) return;
    const key = event.key.toLowerCase();
    const { api } = this;
    const look = api?.kwe_getCellLook();
    // Fields of the page have these keys for themselves.
    const isInField = event.target instanceof HTMLInputElement || event.target instanceof HTMLTextAreaElement;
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
    else return;
    event.preventDefault();
  }
}
