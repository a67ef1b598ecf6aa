import type { ShortcutTable } from '#pravik/common/shortcuts/ShortcutTable.ts';
import type { RibbonTab } from '../lib/component/Mixtbar.ts';
import type { Application, EditorName } from '../lib/core/Application.ts';
import type { Controller, ControllerOptions } from '../lib/core/Controller.ts';
import type { FrameApi } from '../lib/core/engine.ts';
import type { Markup } from '../lib/core/markup.ts';
import type { RibbonBar } from './view/RibbonBar.ts';

/** A controller that is told of the engine. */
export interface EngineUser<Api extends FrameApi = FrameApi> extends Controller {
  setApi(api: Api): unknown;
}
type EngineUserClass<Api extends FrameApi> = new (options: ControllerOptions) => EngineUser<Api>;

/** Holds the ribbon, and fills it once the document is there. */
export interface RibbonController<Api extends FrameApi = FrameApi> extends EngineUser<Api> {
  readonly toolbar: RibbonBar;
  onDocumentReady(): void;
}

/** What an editor puts into the frame that all share. */
export interface EditorSetup<Api extends FrameApi = FrameApi> {
  /** The global name of its application. */
  application: EditorName;
  /** Tells its keys of shared settings from those of others. */
  store: string;
  /** What the names of its own settings begin with. */
  prefix: string;
  loadEngine(): Promise<new (options: { 'id-view': string }) => Api>;
  /** Its actions with their keys, and how people read them. */
  shortcuts: { table: ShortcutTable; names(): Readonly<Record<string, string>> };
  /** Where its texts lie, from its page. */
  localeFolders: readonly string[];
  toolbar: new (options: ControllerOptions) => RibbonController<Api>;
  /** Its other controllers: those that make parts of the frame, and those that need the frame. */
  parts: Readonly<Record<string, EngineUserClass<Api>>>;
  controllers: Readonly<Record<string, EngineUserClass<Api>>>;
  /** The format in which documents are saved. */
  savedFormat: 'docx' | 'pptx' | 'xlsx' | 'pdf';
  /** What the window calls the editor. */
  titleText(): string;
  /** The panel that always stands beside the document. */
  sidePanel?(application: Application): HTMLElement | null;
  /** Why the engine refused a command, by the number of the error. */
  refusalText?(error: number, detail?: string): string | undefined;
  /** People can suggest changes instead of making them. */
  canReview?: boolean;
  /** The title bar starts a show. */
  canStartOver?: boolean;
  /** Of an editor whose texts take the commands of documents: its tabs, what stands on them, and "Page {0} of {1}". */
  tabs?: readonly string[];
  /** Tabs that it has alone. */
  moreTabs?(): readonly RibbonTab[];
  toolbarPanels?(labels: Readonly<Record<string, string>>): Markup;
  /** Controls of documents that are meant to have no place there. */
  leftOut?: readonly string[];
  pageIndexText?(): string;
}

export let setup: EditorSetup;

/** To be called before the editor starts. */
export function useSetup<Api extends FrameApi>(own: EditorSetup<Api>): void {
  setup = own;
}
