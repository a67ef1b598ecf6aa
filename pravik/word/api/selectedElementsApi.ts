/*
 * Lists what the cursor of a text stands in: the paragraph, then a table, a link and a misspelled
 * word where there are any. Each entry carries a function that gives its properties; those of
 * paragraph and table are worked out only when it is called.
 */
import { SelectedElement } from '../../common/api/selectedElementsApi.ts';
import { c_oKweTypeSelectElement as kinds } from '../../common/base/codes/editorNotices.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { kwe_docs_api } from './kwe_docs_api.ts';

/** What of a text the interface shows panels and menus for. */
export const selectedElementsApi = methodsOf<kwe_docs_api>()({
  getTextElements(isWithSpelling: boolean): SelectedElement[] {
    const document = this.logicDocument;
    if (!document) return [];
    const elements = [new SelectedElement(kinds.Paragraph, () => document.getFormatting().get_ParaPr())];
    if (this.getTargetTable()) elements.push(new SelectedElement(kinds.Table, () => this.kwe_getTableProps()!));
    const link = document.GetCurrentParagraph(true)?.getLinkSettings();
    if (link) elements.push(new SelectedElement(kinds.Hyperlink, () => link));
    // Looking for the word also checks it and its variants, so this is done only on request.
    const word = isWithSpelling ? this.getMisspelledWord() : null;
    if (word) elements.push(new SelectedElement(kinds.SpellCheck, () => word));
    return elements;
  },
});
