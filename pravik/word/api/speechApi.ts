import { methodsOf } from '../../common/base/methods.ts';
import type { SpokenSelectionState } from '../../common/view/speech/descriptions.ts';
import { textStateOf } from '../../common/view/speech/textState.ts';
import type { kwe_docs_api } from './kwe_docs_api.ts';

/** What screen readers are told. */
export const speechApi = methodsOf<kwe_docs_api>()({
  /** The selected drawings, or the paragraph with the cursor. */
  getSelectionState(): SpokenSelectionState | null {
    const { logicDocument: document } = this;
    if (!document) return null;
    const drawings = document.targetContent ? [] : document.getGraphicController(document.CurPage)?.getSelectedArray();
    if (drawings?.length) return [{ selection: drawings.map((object) => ({ object })) }];
    if (!document.IsDocumentEditor() && !document.targetContent) return this.getPageState();
    const paragraph = document.GetCurrentParagraph(true);
    return paragraph && textStateOf(paragraph);
  },

  /** Where nothing is selected, a slide is told of as a whole. */
  getPageState(): SpokenSelectionState | null {
    const { logicDocument: document } = this;
    if (!document) return null;
    const text = document
      .getReadableTexts(document.CurPage)
      .map((one) => one.text)
      .join('\n');
    const at = { anchor: 0, cursor: 0, lineStart: 0, lineEnd: text.length };
    return { kind: 'text', paragraphId: `page ${document.CurPage}`, text, ...at };
  },
});
