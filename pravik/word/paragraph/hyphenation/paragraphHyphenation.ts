/*
 * Marks the letters of a paragraph behind which a line may end inside a word. HyphenateText cuts
 * the runs into words of one language and hands each to hyphenateWord, which asks hyphenator for
 * offsets and sets or clears the mark on each letter. While patterns are loading a word gets no
 * marks, and the document's callback is called afterwards.
 */
import { methodsOf } from '../../../common/base/methods.ts';
import type { CRunText } from '../../run/elements/CRunText.ts';
import type { CParagraphContentPos } from '../caret/CParagraphContentPos.ts';
import type { Paragraph } from '../Paragraph.ts';
import { hyphenator } from './Hyphenator.ts';

const letter = /^\p{L}|\p{M}$/u;

/** Where words may be divided at the ends of lines. */
export const paragraphHyphenation = methodsOf<Paragraph>()({
  /** Finds them in the whole text, or in a part of a long one. */
  HyphenateText(start: CParagraphContentPos | null = null, end: CParagraphContentPos | null = null): void {
    const settings = this.getDocumentSettings();
    const isOn =
      this.bFromDocument &&
      settings?.isAutoHyphenation() === true &&
      this.Get_CompiledPr2(false).ParaPr.SuppressAutoHyphens !== true;
    // When switched off, the text is still walked if isHyphenated is set, so that earlier marks
    // are cleared.
    if (!isOn && !this.isHyphenated) return;
    if (isOn || !this.glyphParts) this.isHyphenated = isOn;
    let word: CRunText[] = [];
    let language = 0;
    const flush = (): void => {
      if (word.length) this.hyphenateWord(word, language, isOn);
      word = [];
    };
    this.CheckRunContent(
      (run, from, to) => {
        const own = run.Get_CompiledPr(false).Lang.Val ?? 0;
        // A word may run on from one run into the next; a new language ends it, and it must be
        // flushed before language changes.
        if (own !== language) flush();
        language = own;
        for (let at = from; at < to; at++) {
          const element = run.Content[at]!;
          if (element.IsText() && letter.test(String.fromCodePoint(element.GetCodePoint())))
            word.push(element as CRunText);
          else flush();
        }
        return false;
      },
      start,
      end,
    );
    flush();
  },

  hyphenateWord(letters: readonly CRunText[], language: number, isOn: boolean): void {
    const text = String.fromCodePoint(...letters.map(({ Value }) => Value));
    const isCapital = this.getDocumentSettings()?.DoNotHyphenateCaps === true && text === text.toUpperCase();
    const document = this.LogicDocument;
    const divisions =
      isOn && !isCapital ? hyphenator.getDivisions(text, language, document?.onHyphenationKnown ?? (() => {})) : [];
    let offset = 0;
    for (const element of letters) {
      // Offsets count UTF-16 units, so a letter above 0xffff counts as two. With 2, 4 and 7 for
      // "demokracie", its first e, its o and its a are marked.
      offset += element.Value > 0xffff ? 2 : 1;
      element.SetHyphenAfter(divisions.includes(offset));
    }
  },
});
