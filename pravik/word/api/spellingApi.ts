import { historydescription_Document_ReplaceCurrentWord } from '../../common/base/codes/historyDescriptions.ts';
import { g_oTableId } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { SpellCheckApi } from '../../common/language/SpellCheckApi.ts';
import { afterPaint } from '../../common/view/frames.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CParagraphSpellChecker, SpellRequest } from '../paragraph/spelling/CParagraphSpellChecker.ts';
import type { CParagraphSpellCheckerElement } from '../paragraph/spelling/CParagraphSpellCheckerElement.ts';
import type { kwe_docs_api } from './kwe_docs_api.ts';

/** The word at the cursor, as far as its spelling is known. */
export class SpellCheckProperty {
  constructor(
    readonly paragraph: Paragraph,
    readonly element: CParagraphSpellCheckerElement,
  ) {}

  /** False for a misspelled word. */
  get_Checked(): boolean {
    return !this.element.IsWrong();
  }
  get_Word(): string {
    return this.element.Word;
  }
  get_Variants(): readonly string[] | null {
    return this.element.GetVariants();
  }
}

/** The spell checker of the paragraph that asked; null when it is gone. */
function askerOf({ ParagraphId }: SpellRequest): CParagraphSpellChecker | null {
  return (g_oTableId.Get_ById(ParagraphId) as Paragraph | null)?.SpellChecker ?? null;
}

/** The way from the paragraphs of an editor's document to the dictionaries, and back. */
export function startSpelling(api: kwe_docs_api): SpellCheckApi {
  api.kwe_registerCallback('kwe_onDocumentContentReady', () => afterPaint(() => api.updateSpelling()));
  return new SpellCheckApi({
    onDictionary: (language) => api.logicDocument?.spellChecker.onDictionary(language),
    onDictionaryFailed: () => api.sendEvent('kwe_onDictionaryFailed'),
    onSpelled: (request, answers) => askerOf(request)?.SpellCheckResponse(request.RecalcId, answers),
    onSuggested: (request, variants) =>
      askerOf(request)?.SuggestResponse(request.RecalcId, request.ElementId, variants),
  });
}

export const spellingApi = methodsOf<kwe_docs_api>()({
  /** Whether misspelled words are marked. */
  kwe_setSpellCheck(isOn: boolean): void {
    this.isSpellingOn = isOn;
    this.updateSpelling();
  },
  /** Nothing is marked for who only reads, and nothing is fetched before the document is there. */
  updateSpelling(): void {
    const { isSpellingOn, isDocumentLoadComplete, isViewMode } = this;
    this.logicDocument?.spellChecker.turn(isSpellingOn && isDocumentLoadComplete && !isViewMode);
  },

  getMisspelledWord(): SpellCheckProperty | null {
    const paragraph = this.logicDocument?.GetCurrentParagraph(true);
    if (paragraph) this.logicDocument!.spellChecker.checkCurrentWord(paragraph);
    const position = paragraph?.Get_ParaContentPos();
    const element = position && paragraph?.SpellChecker?.GetElementByRange(position, position);
    if (!paragraph || !element) return null;
    paragraph.GetSpellChecker().CheckVariants(element);
    return new SpellCheckProperty(paragraph, element);
  },

  kwe_replaceMisspelledWord(word: string, property: object | null): void {
    const { logicDocument: document } = this;
    if (!(property instanceof SpellCheckProperty)) return;
    document?.edit(historydescription_Document_ReplaceCurrentWord, () => {
      property.paragraph.ReplaceMisspelledWord(word, property.element);
      // A finger that rests on a word selects it: the next letter would take away what follows.
      document.RemoveSelection();
    });
  },
  /** The word is right in this paragraph, or in the whole document. */
  kwe_ignoreMisspelledWord(property: object | null, isAll: boolean): void {
    if (!(property instanceof SpellCheckProperty)) return;
    if (isAll) this.logicDocument?.spellChecker.accept(property.get_Word(), false);
    else property.paragraph.GetSpellChecker().Accept(property.get_Word());
  },
  /** The word is right in all documents of this person, on this device. */
  kwe_addToDictionary(property: object | null): void {
    if (property instanceof SpellCheckProperty) this.logicDocument?.spellChecker.accept(property.get_Word(), true);
  },
});
