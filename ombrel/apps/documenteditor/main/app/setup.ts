import type { Application } from '../../../common/main/lib/core/Application.ts';
import type { Controller, ControllerOptions } from '../../../common/main/lib/core/Controller.ts';
import type { Markup } from '../../../common/main/lib/core/markup.ts';
import type { TextEditorApi } from './engine.ts';
import { toolbarPanels } from './view/toolbar/panels.ts';

/** A controller that is told of the engine. */
export interface EngineUser {
  setApi(api: TextEditorApi): unknown;
}

/** What an editor of other documents, whose texts take the same commands, does its own way. */
export interface EditorSetup {
  /** Where its texts lie, from its page. */
  localeFolders: readonly string[];
  /** The tabs of the toolbar. */
  tabs: readonly string[];
  /** What stands on them; controls without a place there are not shown. */
  toolbarPanels(labels: Readonly<Record<string, string>>): Markup;
  /** Its own controllers. */
  controllers: Readonly<Record<string, new (options: ControllerOptions) => Controller & EngineUser>>;
  /** The panel that always stands beside the document. */
  sidePanel(application: Application): HTMLElement | null;
  /** The format in which documents are saved. */
  savedFormat: 'docx' | 'pptx';
  /** The title bar starts a show. */
  canStartOver?: boolean;
  /** "Page {0} of {1}", and what the window calls the editor, in its own words. */
  pageIndexText?: () => string;
  titleText?: () => string;
}

export const setup: EditorSetup = {
  localeFolders: ['./locale/'],
  tabs: ['file', 'home', 'ins', 'layout', 'view'],
  toolbarPanels,
  controllers: {},
  sidePanel: () => null,
  savedFormat: 'docx',
};

/** To be called before the editor starts. */
export function useSetup(own: Partial<EditorSetup>): void {
  Object.assign(setup, own);
}
