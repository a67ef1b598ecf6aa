// What stands in the frame around the document. A part that is added here appears in every editor that loads its module.
import type { Menu } from '../component/menus/Menu.ts';
import type { FrameApi } from '../core/engine.ts';
import { Registry } from '../core/Registry.ts';
import type { View } from '../core/View.ts';
import type { Licensee } from '../view/About.ts';

/** What the embedder lets the person do with files. */
export interface FileMode {
  canRequestSaveAs?: boolean;
  saveAsUrl?: string;
  /** The host speaks the protocol of online file stores; it may limit the length of names. */
  wopi?: { FileNameMaxLength?: number };
  canRequestCreateNew?: boolean;
  createUrl?: string;
  canCreateNew?: boolean;
  canDownload?: boolean;
  canPrint?: boolean;
  /** Nobody takes changes any more. Printing and copies end as well, unless they are still allowed. */
  isDisconnected?: boolean;
  enableDownload?: boolean;
  isDesktopApp?: boolean;
  isOffline?: boolean;
  isEdit?: boolean;
  /** The page around the editor closes documents, and opens others. */
  canRequestClose?: boolean;
  canRequestOpenFile?: boolean;
  /** It shows the versions of the document itself. */
  canRequestHistory?: boolean;
  /** The host renames documents. */
  canRename?: boolean;
  /** There is a folder that the document came from. */
  canGoBack?: boolean;
  /** The host keeps earlier versions of the document. */
  hasVersions?: boolean;
  /** The language of the interface. */
  lang?: string;
  customization?: { licensee?: Licensee };
}

/** What stands beside an action of the file menu. */
export interface FilePanel {
  show(options?: unknown): unknown;
  hide(): unknown;
  readonly el: HTMLElement;
  /** There are no pages of help on this device. */
  noHelpContents?: boolean;
  /** The engine is there. */
  setApi?(api: FrameApi): unknown;
  setMode?(mode: FileMode): unknown;
  updateInfo?(doc: object): unknown;
}

/** The actions of the file menu. Those without a panel or a command are not shown. */
export type FileAction =
  | 'back'
  | 'new'
  | 'open'
  | 'recent'
  | 'save'
  | 'saveas'
  | 'savecopy'
  | 'print'
  | 'rename'
  | 'info'
  | 'protect'
  | 'history'
  | 'settings'
  | 'help'
  | 'about'
  | 'folder'
  | 'close';

/** A page of the file menu. */
export interface FilePage {
  readonly action: FileAction;
  make(): FilePanel;
}
export const filePages = new Registry<FilePage>();

/** The settings of a kind of object, as a panel of the right menu. It fires "editcomplete", "updatescroller" and "panel:close". */
export interface ObjectPanel extends View {
  setApi(api: FrameApi): unknown;
  /** Shows what is selected; null where there is nothing of the kind. */
  ChangeSettings(props: object | null): void;
  /** It has shown the document as it is: only another selection needs another look. */
  readonly isUpToDate?: boolean;
  disableControls(isDisabled: boolean): void;
  updateMetricUnit?(): void;
}

export interface ObjectPane {
  /** The type by which menus ask for the panel. */
  readonly id: string;
  /** What it is for: a `c_oKweTypeSelectElement`, or things of the document, whatever is selected. */
  readonly kind: number | 'document';
  readonly icon: string;
  hint(): string;
  /** The panel, when it is first opened. */
  load(): Promise<ObjectPanel>;
  /** Some panels are for a part of a kind, or for some documents. */
  isFor?(api: FrameApi): boolean;
  /** It settles a part of what has a panel of its own, and comes forward only for those who ask for it. */
  readonly isPart?: boolean;
}
export const objectPanes = new Registry<ObjectPane>();

/** The context menu for kinds of selected things. */
export interface ObjectMenu {
  /** Numbers of `c_oKweTypeSelectElement`. */
  readonly kinds: readonly number[];
  /** The menu as it is to be shown; null where another one fits better. */
  menu(): Menu | null;
}
export const objectMenus = new Registry<ObjectMenu>();

/** A group of settings on the page of the file menu. It is filled anew each time that the page opens. */
export interface SettingGroup {
  readonly id: string;
  /** Its place among the groups: those without one stand in the middle, at 50. */
  readonly order?: number;
  caption(): string;
  /** `onApplied` is to be called after each change. */
  fill(place: HTMLElement, api: FrameApi, onApplied: () => void): void;
}
export const settingGroups = new Registry<SettingGroup>();
