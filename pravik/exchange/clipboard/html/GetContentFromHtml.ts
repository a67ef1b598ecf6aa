/*
 * Has the shared clipboard object load HTML and lets a new processor read the body that comes
 * back; the content reaches the caller through the callback.
 */
import type { CSelectedContent } from '../../../word/transfer/CSelectedContent.ts';
import { g_clipboardBase } from '../g_clipboardBase.ts';
import { type PasteApi, PasteProcessor } from '../PasteProcessor.ts';

/** HTML as content that can be inserted anywhere; null for none. */
export function GetContentFromHtml(
  api: PasteApi,
  html: string | null | undefined,
  callback: (content: CSelectedContent | null) => void,
): void {
  const document = api.logicDocument;
  // Without HTML or a document the answer comes at once, and nothing is loaded.
  if (!html || !document) {
    callback(null);
    return;
  }
  g_clipboardBase.CommonIframe_PasteStart(html, '', (body) => {
    if (body) new PasteProcessor(api, document, callback).pasteHtml(body);
  });
}
