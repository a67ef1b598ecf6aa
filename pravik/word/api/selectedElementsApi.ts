import { c_oKweTypeSelectElement as kinds } from '../../common/base/codes/editorNotices.ts';
import { historydescription_Document_ReplaceCurrentWord } from '../../common/base/codes/historyDescriptions.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CParagraphSpellCheckerElement } from '../paragraph/spelling/CParagraphSpellCheckerElement.ts';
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

/** The word at the cursor, as far as its spelling is known. */
export class SpellCheckProperty {
  constructor(
    private readonly paragraph: Paragraph,
    private readonly element: CParagraphSpellCheckerElement,
  ) {}

  /** False for a misspelled word. */
  get_Checked(): boolean {
    return !this.element.IsWrong();
  }
  get_Variants(): readonly string[] | null {
    return this.element.GetVariants();
  }
  replace(word: string): void {
    this.paragraph.ReplaceMisspelledWord(word, this.element);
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

  getMisspelledWord(): SpellCheckProperty | null {
    const paragraph = this.logicDocument?.GetCurrentParagraph(true);
    const position = paragraph?.Get_ParaContentPos();
    const element = position && paragraph?.SpellChecker?.GetElementByRange(position, position);
    if (!paragraph || !element) return null;
    paragraph.GetSpellChecker().CheckVariants(element);
    return new SpellCheckProperty(paragraph, element);
  },

  kwe_replaceMisspelledWord(word: string, property: object | null): void {
    if (property instanceof SpellCheckProperty)
      this.logicDocument?.edit(historydescription_Document_ReplaceCurrentWord, () => property.replace(word));
  },
});
