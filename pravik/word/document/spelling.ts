import { editor } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { UserWords } from '../../common/language/userWords.ts';
import { whenFree } from '../../common/view/whenFree.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { SpellCheckManager, SpellCheckSettings } from '../paragraph/spelling/CParagraphSpellChecker.ts';
import type { CDocument } from './CDocument.ts';

/** Milliseconds that one slice of checking may take. */
const sliceTime = 5;

const settings: SpellCheckSettings = {
  isIgnoreWordsInUppercase: () => true,
  isIgnoreWordsWithNumbers: () => true,
};

/** The spelling of a document: which paragraphs are checked, and when. */
export class DocumentSpellChecker implements SpellCheckManager {
  /** Paragraphs with words to check. */
  private readonly asked = new Set<Paragraph>();
  /** Those among them that came, or went on, since somebody looked which ones are on the pages that people see. */
  private readonly fresh = new Set<Paragraph>();
  /** All of them, as far as nobody has looked so since people see other pages. */
  private unseen: IterableIterator<Paragraph> = this.asked.values();
  private seenPages = '';
  private readonly waiting = new Set<Paragraph>();
  /** They may have marks. */
  private readonly checked = new Set<Paragraph>();
  /** They hold a word that is being written. */
  private readonly current = new Set<Paragraph>();
  /** Paragraphs with words whose dictionary is not there, by language. */
  private readonly unread = new Map<number, Set<Paragraph>>();
  private readonly ignored = new Set<string>();
  private readonly userWords = new UserWords();
  private isRunning = false;
  private isOn = false;

  constructor(private readonly document: CDocument) {}

  /** Without marks there is nothing to check. */
  turn(isOn: boolean): void {
    if (isOn === this.isOn) return;
    this.isOn = isOn;
    if (isOn) this.run();
    else this.clear();
  }

  private clear(): void {
    for (const paragraph of this.checked) {
      paragraph.GetSpellChecker().Clear();
      this.ask(paragraph);
    }
    this.checked.clear();
  }

  /** The paragraph has been laid out anew. */
  request(paragraph: Paragraph): void {
    this.asked.add(paragraph);
    this.fresh.add(paragraph);
    this.run();
  }
  /** Its words must be looked at again. */
  private ask(paragraph: Paragraph): void {
    paragraph.RecalcInfo.isSpellCheckNeeded = true;
    this.request(paragraph);
  }

  private run(): void {
    if (!this.isOn || this.isRunning || this.asked.size === 0) return;
    this.isRunning = true;
    whenFree(() => {
      this.isRunning = false;
      if (this.isOn) this.checkSome();
      this.run();
    });
  }

  private checkSome(): void {
    const end = performance.now() + sliceTime;
    const isText = this.document.IsDocumentEditor();
    for (const paragraph of this.inOrder()) {
      // Texts of slides do not know whether they are used.
      if (paragraph && isText && !paragraph.IsUseInDocument()) this.asked.delete(paragraph);
      else if (paragraph?.ContinueSpellCheck()) {
        this.asked.delete(paragraph);
        this.checked.add(paragraph);
        // Somebody may have asked for the word with the cursor before it was read.
        if (this.current.has(paragraph)) editor?.sendEvent('kwe_onSpellCheckVariantsFound');
      } else if (paragraph) this.fresh.add(paragraph);
      if (performance.now() > end) return;
    }
  }

  /** What people see comes first. In a long document, looking for it takes several slices, too: null stands for what can wait. */
  private *inOrder(): Generator<Paragraph | null> {
    const view = this.document.DrawingDocument?.m_oWordControl;
    const visible = new Set(view?.map.visible(view.scrollTop, view.viewHeight));
    const pages = [...visible].join();
    if (pages !== this.seenPages) this.unseen = this.asked.values();
    this.seenPages = pages;
    const isSeen = (paragraph: Paragraph): boolean => {
      const count = paragraph.IsRecalculated() ? paragraph.GetPagesCount() : 0;
      for (let page = 0; page < count; page++) if (visible.has(paragraph.GetAbsolutePage(page))) return true;
      return false;
    };
    for (const paragraph of this.fresh) {
      this.fresh.delete(paragraph);
      yield isSeen(paragraph) ? paragraph : null;
    }
    for (const paragraph of this.unseen) yield isSeen(paragraph) ? paragraph : null;
    yield* this.asked;
  }

  // What paragraphs ask

  GetSettings(): SpellCheckSettings {
    return settings;
  }
  AddWaitingParagraph(paragraph: Paragraph): boolean {
    this.waiting.add(paragraph);
    return true;
  }
  RemoveWaitingParagraph(paragraph: Paragraph): void {
    this.waiting.delete(paragraph);
  }
  IsWaitingParagraph(paragraph: Paragraph): boolean {
    return this.waiting.has(paragraph);
  }
  IsIgnored(word: string): boolean {
    return this.ignored.has(word) || this.userWords.has(word);
  }
  AddCurrentParagraph(paragraph: Paragraph): void {
    this.current.add(paragraph);
  }
  AddUnreadParagraph(paragraph: Paragraph, language: number): void {
    const paragraphs = this.unread.get(language) ?? new Set();
    this.unread.set(language, paragraphs.add(paragraph));
  }

  // What happens

  /** Words count as written once the cursor has left them. */
  onCursorMoved(): void {
    if (this.current.size === 0) return;
    const paragraphs = [...this.current];
    this.current.clear();
    for (const paragraph of paragraphs)
      if (!paragraph.RecalcInfo.isSpellCheckNeeded) paragraph.GetSpellChecker().Check();
  }

  /** Somebody asks what is meant by the word with the cursor: nobody writes it any more. */
  checkCurrentWord(paragraph: Paragraph): void {
    if (this.isOn && !paragraph.RecalcInfo.isSpellCheckNeeded && this.current.delete(paragraph))
      paragraph.GetSpellChecker().Check(undefined, true);
  }

  onDictionary(language: number): void {
    const paragraphs = this.unread.get(language) ?? [];
    this.unread.delete(language);
    for (const paragraph of paragraphs) this.ask(paragraph);
  }

  /** A word is right everywhere in this document, or in all documents of this person. */
  accept(word: string, isForAll: boolean): void {
    if (isForAll) this.userWords.add(word);
    else this.ignored.add(word);
    for (const paragraph of this.checked) paragraph.GetSpellChecker().Accept(word);
  }
}

export const documentSpelling = methodsOf<CDocument>()({
  GetSpellCheckManager(): DocumentSpellChecker {
    return this.spellChecker;
  },
  RequestSpellCheck(paragraph: Paragraph): void {
    this.spellChecker.request(paragraph);
  },
});
