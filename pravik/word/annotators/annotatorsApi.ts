/*
 * Holds the calls by which plug-ins start to listen, mark and unmark text, and select what they
 * have marked. The annotator is made when the first plug-in listens for paragraph text; before
 * that the other calls find none and leave the text alone. Requests to mark, unmark or select get
 * the guid of the current plug-in, which replaces one they may bring along.
 */
import { g_kwe_plugins } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { CPluginsManager } from '../../common/plugins/CPluginsManager.ts';
import type { kwe_docs_api } from '../api/kwe_docs_api.ts';
import type { TextAnnotatorEventManager } from './TextAnnotatorEventManager.ts';

type Given = Readonly<Record<string, unknown>>;

/** A plug-in speaks for itself alone. */
const signed = (given: Given): Given => ({ ...given, guid: (g_kwe_plugins as CPluginsManager).currentPluginEvent });

/** Plug-ins that read the text of a document, and mark parts of it. */
export const annotatorsApi = methodsOf<kwe_docs_api>()({
  getTextAnnotatorEventManager(): TextAnnotatorEventManager | null {
    return this.logicDocument?.textAnnotator?.eventManager ?? null;
  },

  /** A plug-in has begun to listen to some events. */
  async onPluginListens(guid: string, events: readonly string[]): Promise<void> {
    const document = this.logicDocument;
    if (!document || !events.includes('onParagraphText')) return;
    const { CustomTextAnnotator } = await import('./CustomTextAnnotator.ts');
    // Two plug-ins can be waiting for the import at once. The second has to keep the annotator of
    // the first, or the marks made through it would be lost.
    document.textAnnotator ??= new CustomTextAnnotator(document);
    document.textAnnotator.startPlugin(guid);
  },
  onPluginClose(guid: string): void {
    this.logicDocument?.textAnnotator?.stopPlugin(guid);
    this.logicDocument?.DrawingDocument?.contentControls.removePluginButtons(guid);
  },

  pluginMethod_MarkText(given: Given): void {
    this.getTextAnnotatorEventManager()?.onResponse({ type: 'highlightText', ...signed(given) });
  },
  pluginMethod_UnmarkText(given: Given): void {
    this.getTextAnnotatorEventManager()?.removeRange(signed(given));
  },
  async pluginMethod_SelectMarkedText(given: Given): Promise<void> {
    // Signed before the import is awaited, as another plug-in may be the current one afterwards.
    const own = signed(given);
    const { getHandlerId } = await import('./TextAnnotatorEventManager.ts');
    const marks = this.logicDocument?.textAnnotator?.getMarks();
    marks?.selectRange(String(given['paragraphId']), getHandlerId(own), String(given['rangeId']));
  },
});
