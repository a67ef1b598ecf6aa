import type { kwe_docs_api } from '../../word/api/kwe_docs_api.ts';
import { KweBrowser } from '../base/browser.ts';
import { methodsOf } from '../base/methods.ts';
import { CFirstLetterExceptions } from './CFirstLetterExceptions.ts';
import { StoredSwitches } from './StoredSwitches.ts';

/** What is corrected while people type. */
export interface TypingCorrections {
  /** Straight quotes become those of the language. */
  quotes: boolean;
  /** Two hyphens become a dash. */
  dashes: boolean;
  /** Two spaces become a period and a space. */
  doubleSpaces: boolean;
  /** A sign or a number at the start of a paragraph begins a list. */
  bulletedLists: boolean;
  numberedLists: boolean;
  /** Addresses become links. */
  links: boolean;
  /** Sentences, and the texts of table cells, begin with a capital. */
  sentences: boolean;
  cells: boolean;
  /** French text has blanks that do not break before some signs, and inside its quotes. */
  frenchSpaces: boolean;
}

/** The keyboards of phones begin sentences and end them by themselves. */
function defaults(): TypingCorrections {
  const hasHelp = KweBrowser.isAndroid || KweBrowser.isSafariMobile;
  return {
    quotes: true,
    dashes: true,
    // On other computers people part words with spaces, and a second one slips in: a period would change what they write.
    doubleSpaces: KweBrowser.isMacOs && !hasHelp,
    bulletedLists: true,
    numberedLists: true,
    links: true,
    sentences: !hasHelp,
    cells: !hasHelp,
    frenchSpaces: true,
  };
}

/** How this person wants typed text corrected, on this device. */
export class AutoCorrectSettings extends StoredSwitches<TypingCorrections> {
  readonly exceptions = new CFirstLetterExceptions();

  constructor() {
    super('kwe-typing-corrections', defaults);
  }

  get_FirstLetterExceptionManager(): CFirstLetterExceptions {
    return this.exceptions;
  }
}

/** The corrections that are made while typing, as the interface and hosts choose them. */
export const typingCorrectionsApi = methodsOf<kwe_docs_api>()({
  kwe_getTypingCorrections(): TypingCorrections {
    return this.autoCorrection.switches;
  },
  /** Turns some of them on or off; the others stay. */
  kwe_setTypingCorrections(changes: Partial<TypingCorrections>): void {
    this.autoCorrection.change(changes);
  },

  kwe_GetAutoCorrectSettings(): AutoCorrectSettings {
    return this.autoCorrection;
  },
  kwe_SetAutoCorrectFirstLetterOfSentences(isOn: boolean): void {
    this.autoCorrection.change({ sentences: isOn });
  },
  kwe_SetAutoCorrectFirstLetterOfCells(isOn: boolean): void {
    this.autoCorrection.change({ cells: isOn });
  },
});
