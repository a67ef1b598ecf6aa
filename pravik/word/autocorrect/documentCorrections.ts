import type { TypingCorrections } from '../../common/api/typingCorrections.ts';
import { editor, g_inputContext } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { CDocument } from '../document/CDocument.ts';
import { CParagraphRunElements } from '../paragraph/CParagraphRunElements.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import {
  AUTOCORRECT_FLAGS_FIRST_LETTER_SENTENCE,
  AUTOCORRECT_FLAGS_FRENCH_PUNCTUATION,
  AUTOCORRECT_FLAGS_HYPERLINK,
} from '../run/elements/autocorrectFlags.ts';
import { CRunAutoCorrect } from './CRunAutoCorrect.ts';
import { placeOf } from './signs.ts';

/** What comes at once in larger pieces was not typed. */
const longestTyped = 500;

const endCorrections =
  AUTOCORRECT_FLAGS_HYPERLINK | AUTOCORRECT_FLAGS_FIRST_LETTER_SENTENCE | AUTOCORRECT_FLAGS_FRENCH_PUNCTUATION;

const isOn = (name: keyof TypingCorrections): boolean => editor?.autoCorrection?.switches[name] ?? false;

/** Corrections while typing: the switches, and what starts them. */
export const documentCorrections = methodsOf<CDocument>()({
  IsAutoCorrectDoubleSpaceWithPeriod(): boolean {
    return isOn('doubleSpaces');
  },
  IsAutoCorrectSmartQuotes(): boolean {
    return isOn('quotes');
  },
  IsAutoCorrectHyphensWithDash(): boolean {
    return isOn('dashes');
  },
  IsAutomaticBulletedLists(): boolean {
    return isOn('bulletedLists');
  },
  IsAutomaticNumberedLists(): boolean {
    return isOn('numberedLists');
  },
  IsAutoCorrectHyperlinks(): boolean {
    return isOn('links');
  },
  IsAutoCorrectFirstLetterOfSentences(): boolean {
    return isOn('sentences');
  },
  IsAutoCorrectFirstLetterOfCells(): boolean {
    return isOn('cells');
  },
  IsAutoCorrectFrenchSpaces(): boolean {
    return isOn('frenchSpaces');
  },

  /** Corrects what the last letters before the cursor ask for, one after the other. */
  correctTyped(count: number): void {
    if (!editor?.autoCorrection || count > longestTyped || this.IsSelectionUse()) return;
    const paragraph = this.GetCurrentParagraph(true);
    // Forms check what is entered as it is.
    const isTaken = paragraph?.itemsAroundSelection().some((item) => item.IsForm());
    if (!paragraph || isTaken || paragraph.getCurrentRun()?.IsMathRun()) return;
    const collector = new CParagraphRunElements(paragraph.Get_ParaContentPos(), count);
    paragraph.GetPrevRunElements(collector);
    let isCorrected = false;
    for (const element of collector.Elements.reverse()) {
      const place = element.GetAutoCorrectFlags() ? placeOf(paragraph, element) : null;
      if (place && new CRunAutoCorrect(place.Run, place.Pos, this).Process()) isCorrected = true;
    }
    if (isCorrected) tellKeyboard();
  },

  /** The end of a paragraph ends its last word, too. */
  correctParagraphEnd(paragraph: Paragraph | null, wanted = endCorrections): void {
    const mark = paragraph?.GetParaEndRun();
    if (editor?.autoCorrection && mark?.Content.length) new CRunAutoCorrect(mark, 0, this).Process(wanted);
  },
});

/** The keyboard's own text must follow once it is done with this input, or it brings the old signs back. */
function tellKeyboard(): void {
  queueMicrotask(() => g_inputContext?.checkText());
}
