import { c_oKweError } from '../../../../../pravik/common/base/codes/editorNotices.ts';
import { hideSkeleton } from '../../../common/main/lib/boot/skeleton.ts';
import { Controller } from '../../../common/main/lib/core/Controller.ts';
import { createEditorApi, type DocumentInfo } from '../../../common/main/lib/core/engine.ts';
import { Gateway } from '../../../common/main/lib/core/Gateway.ts';
import { element, html } from '../../../common/main/lib/core/markup.ts';
import { texts } from '../../../common/main/lib/util/Locale.ts';
import type { Header } from '../../../common/main/lib/view/Header.ts';
import { loadEngine } from './engine.ts';

type Api = InstanceType<Awaited<ReturnType<typeof loadEngine>>>;

const mainTexts = texts('SSE.Controllers.Main', { errorOpen: 'The document could not be opened.' });

interface Configuration {
  mode?: string;
  user?: { id?: string; name?: string };
}

/** The spreadsheet editor's page: the title bar above the workbook. */
export class Main extends Controller {
  override views = ['Common.Views.Header'];
  api: Api | null = null;
  header!: Header;
  private config: Configuration = {};
  private isReady = false;
  readonly #engine = loadEngine();

  override onLaunch(): void {
    const frame = element(html`<div style="display:flex;flex-direction:column;width:100%;height:100%"></div>`);
    document.getElementById('viewport')!.append(frame);
    this.header = this.createView<Header>('Common.Views.Header').render(frame);
    frame.append(element(html`<div id="editor_sdk" style="flex:1;min-height:0;position:relative"></div>`));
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
      },
    });
    document.addEventListener('keydown', (event) => this.onKey(event));
    Gateway.appReady();
  }

  private setConfig(config: Configuration): void {
    this.config = config;
    this.header.setConfig({ isEdit: config.mode !== 'view', canPrint: true });
    this.header.setUserName(config.user?.name);
  }

  private async open(doc: Partial<DocumentInfo>): Promise<void> {
    this.header.setDocumentCaption(doc.title);
    try {
      const api = createEditorApi(await this.#engine, 'editor_sdk');
      this.api = api;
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
    if (!matchMedia('(pointer: coarse)').matches) this.api?.kwe_enableKeyEvents(true);
  }

  private onError(id: number): void {
    if (!this.isReady) Gateway.reportError(id, mainTexts.errorOpen);
  }

  private onKey(event: KeyboardEvent): void {
    if (!event.ctrlKey && !event.metaKey) return;
    const key = event.key.toLowerCase();
    const isRedo = key === 'y' || (key === 'z' && event.shiftKey);
    if (isRedo) this.api?.Redo();
    else if (key === 'z') this.api?.Undo();
    else if (key === 's') this.api?.kwe_Save();
    else if (key === 'p') this.api?.kwe_Print();
    else return;
    event.preventDefault();
  }
}
