import type { kwe_docs_api } from '../../word/api/kwe_docs_api.ts';
import { KweBrowser } from '../base/browser.ts';
import { methodsOf } from '../base/methods.ts';
import { CFirstLetterExceptions } from './CFirstLetterExceptions.ts';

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

const storageKey = 'kwe-typing-corrections';

/** The keyboards of phones begin sentences and end them by themselves. */
function defaults(): TypingCorrections {
  const hasHelp = KweBrowser.isAndroid || KweBrowser.isSafariMobile;
  return {
    quotes: true,
    dashes: true,
    doubleSpaces: !hasHelp,
    bulletedLists: true,
    numberedLists: true,
    links: true,
    sentences: !hasHelp,
    cells: !hasHelp,
    frenchSpaces: true,
  };
}

const known = Object.keys(defaults()) as (keyof TypingCorrections)[];

/** The switches that somebody has changed: others follow their defaults. */
function changesIn(given: unknown): Partial<TypingCorrections> {
  const values = (typeof given === 'object' && given !== null ? given : {}) as Record<string, unknown>;
  return Object.fromEntries(
    known.filter((name) => typeof values[name] === 'boolean').map((name) => [name, values[name]]),
  );
}

/** Some hosts give their frames no storage: then choices hold until the page is closed. */
function readStored(): Partial<TypingCorrections> {
  try {
    return changesIn(JSON.parse(localStorage.getItem(storageKey) ?? '{}'));
  } catch {
    return {};
  }
}

function store(changes: Partial<TypingCorrections>): void {
  try {
    localStorage.setItem(storageKey, JSON.stringify(changes));
  } catch {
    // As above.
  }
}

/** How this person wants typed text corrected, on this device. */
export class AutoCorrectSettings {
  readonly exceptions = new CFirstLetterExceptions();
  private changes = readStored();

  get switches(): TypingCorrections {
    return { ...defaults(), ...this.changes };
  }

  change(changes: Partial<TypingCorrections>): void {
    this.changes = { ...this.changes, ...changesIn(changes) };
    store(this.changes);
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
