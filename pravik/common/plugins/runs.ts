import type { ScriptResult } from '../scripts/scriptsApi.ts';
import type { CPlugin } from './CPlugin.ts';
import type { CPluginData } from './CPluginData.ts';

/** The editor as plug-ins are let near it. */
export interface PluginEditor {
  readonly isMobileVersion?: boolean;
  readonly isEmbedVersion?: boolean;
  readonly isViewMode: boolean;
  readonly documentId?: string;
  readonly documentTitle?: string;
  readonly documentCallbackUrl?: string;
  readonly restrictions?: number;
  readonly User?: { readonly id: string; readonly userName: string } | null;
  readonly CoAuthoringApi?: { get_jwt(): string | undefined } | null;
  readonly pluginsExternalData?: unknown;
  /** "word", "cell" or "slide". */
  _editorNameById(): string;
  isPdfEditor?(): boolean;
  sendEvent(name: string, ...values: unknown[]): void;
  kwe_registerCallback(name: string, handler: (...values: never[]) => void): void;
  onPluginClose?(guid: string): void;
  /** A plug-in that is ready hears these events. */
  onPluginListens?(guid: string, events: readonly string[]): unknown;
  pluginMethod_GetSelectedText?(): string;
  runScript?(source: string, limits?: object): Promise<Partial<ScriptResult>>;
  getUsedBackgroundPlugins(isAlways?: boolean): string[];
  setUsedBackgroundPlugins(guids: readonly string[]): void;
  getStoppedBackgroundPlugins(): string[];
  setStoppedBackgroundPlugins(guids: readonly string[]): void;
}

/** A plug-in that runs. */
export interface PluginRun {
  readonly plugin: CPlugin;
  /** The element that holds its page; empty for a connector. */
  readonly frameId: string;
  /** What it was started with; later messages say the same again. Null once it is being closed. */
  startData: CPluginData | null;
  readonly currentVariation: number;
  readonly isConnector: boolean;
  readonly isSystem: boolean;
  /** It has said that it is there, and has heard of everything that happened until then. */
  isInitReceive: boolean;
  currentInit: boolean;
  waitEvents: { n: string; d: unknown }[];
  closeAttackTimer: ReturnType<typeof setTimeout> | -1;
  methodReturnAsync: boolean;
}

export interface StartRequest {
  readonly guid: string;
  readonly variation: number;
  readonly data: unknown;
  /** What it is told of the object that it opens. */
  readonly object: object;
}
