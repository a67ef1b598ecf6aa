import { c_oKweTypeSelectElement as kinds } from '../../common/base/codes/editorNotices.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { kwe_docs_api } from './kwe_docs_api.ts';

/** Something that the selection, or the cursor, is in, with what the interface may ask of it. */
export class SelectedElement {
  constructor(
    private readonly type: number,
    private readonly value: object,
  ) {}

  get_ObjectType(): number {
    return this.type;
  }
  get_ObjectValue(): object {
    return this.value;
  }
}

/** What the interface shows panels and menus for. */
export const selectedElementsApi = methodsOf<kwe_docs_api>()({
  getSelectedElements(isWithSpelling = false): SelectedElement[] {
    const document = this.logicDocument;
    if (!document) return [];
    const elements = [new SelectedElement(kinds.Paragraph, document.getFormatting().get_ParaPr())];
    const link = document.GetCurrentParagraph(true)?.IsCursorInHyperlink();
    if (link) elements.push(new SelectedElement(kinds.Hyperlink, link.GetHyperlinkPr()));
    const word = isWithSpelling ? this.getMisspelledWord() : null;
    if (word) elements.push(new SelectedElement(kinds.SpellCheck, word));
    return elements;
  },
});
