import { soughtLetters } from './dottedLetters.ts';

/** Signs of Hebrew and Arabic that most texts leave out, and the line that draws Arabic words out. */
const vowelSigns =
  '\\u0591-\\u05bd\\u05bf\\u05c1\\u05c2\\u05c4\\u05c5\\u05c7\\u0610-\\u061a\\u0640\\u064b-\\u065f\\u0670\\u06d6-\\u06dc\\u06df-\\u06e4\\u06e7\\u06e8\\u06ea-\\u06ed';
const lettersWithVowels = /[\u05d0-\u05ea\u0620-\u06d3]/;
/** Where a word may be parted, and which way a text runs. */
const unseenSigns = '\\u00ad\\u200b\\u200e\\u200f\\u2060\\ufeff';
const apostrophes = '‘’‚‛ʼ\u05f3';
const quotes = '“”„‟\u05f4';
/** What keyboards have, and what texts have in its place. */
const typedSigns: readonly (readonly [typed: string, shown: string])[] = [
  [' ', '\u00a0\u2007\u2009\u202f\u3000'],
  ["'", apostrophes],
  ['"', quotes],
  ['-', '\u2010\u2011\u05be'],
  ['\u00b5', '\u03bc'],
  // Old prints have a long one within words.
  ['s', 'ſ'],
];
/** A blank behind a digit, and the thousands or the unit that it holds there. */
const amountGap = /(?<=\d)([ \u00a0\u2007\u2009\u202f])(\d{3}(?!\d)|[%‰\p{Sc}]|\p{L}+)/gu;
/** An amount with more thousands than the one in whose place it comes is held together as that was. */
function withGapsOf(found: string, text: string): string {
  const kindOf = (held: string): string => (/\d/.test(held) ? 'thousands' : /\p{L}/u.test(held) ? held : 'sign');
  const shown = new Map(Array.from(found.matchAll(amountGap), ([, gap, held]) => [kindOf(held!), gap!]));
  const [any] = shown.values();
  return text.replace(amountGap, (typed, gap: string, held: string) => {
    // A number may stand before any word.
    const sign = shown.get(kindOf(held)) ?? (/\p{L}/u.test(held) ? undefined : any);
    return gap === ' ' && sign ? sign + held : typed;
  });
}
const [anyApostrophe, anyQuote] = [new RegExp(`[${apostrophes}]`, 'g'), new RegExp(`[${quotes}]`, 'g')];
const accents = /[\u0300-\u036f]/;
/** Letters, figures and signs as wide as those of East Asia, whose keyboards type both. */
const wideLetters = /[\u3000！-］＿-～]/g;
const widening = 0xfee0;
const narrow = (sign: string): string => (sign === '\u3000' ? ' ' : String.fromCharCode(sign.charCodeAt(0) - widening));
const narrowed = (text: string): string => text.replace(wideLetters, narrow);
const widened = (sign: string): string => String.fromCharCode(sign.charCodeAt(0) + widening);
const wideWords = /[０-９Ａ-Ｚａ-ｚ]+(?:[．，][０-９]+)*％?/g;
/**
 * Where somebody has typed a text in the other width than the place has it, figures, letters and signs that come there are as wide as
 * those of the place. What stands behind a "^" has a meaning of its own.
 */
function withWidthOf(found: string, sought: string, text: string): string {
  const [isFoundWide, isSoughtWide] = [found, sought].map((one) => narrowed(one) !== one);
  if (isFoundWide === isSoughtWide) return text;
  if (!isFoundWide)
    return text
      .replace(wideWords, narrowed)
      .replace(wideLetters, (sign) => (found.includes(narrow(sign)) ? narrow(sign) : sign));
  const isWide = (sign: string): boolean =>
    /\d/.test(sign)
      ? /[０-９]/.test(found)
      : /[a-z]/i.test(sign)
        ? /[Ａ-Ｚａ-ｚ]/.test(found)
        : found.includes(widened(sign));
  return text.replace(/\^.|[!-~]/gsu, (sign) => (sign.length === 1 && isWide(sign) ? widened(sign) : sign));
}

const wordLetter = /(?![\ufe00-\ufe0f])[\p{L}\p{Mn}\p{Mc}\p{N}_]/u;
/** Whether it is a character of a word: vowel signs are some as well, but not what makes a sign an emoji. */
export const isWordLetter = (letter: string | undefined): boolean => letter !== undefined && wordLetter.test(letter);

/** A letter with an accent that stands behind it as a character of its own; null where there is no such letter. */
export function withAccent(letter: number, accent: number): number | null {
  if (letter < 0 || accent < 0x300 || accent > 0x36f) return null;
  const [composed, ...rest] = String.fromCodePoint(letter, accent).normalize('NFC');
  return rest.length ? null : composed!.codePointAt(0)!;
}

/** All ways to write a letter with its accents as one or as several characters. */
function formsOf(letter: string): string[] {
  const [base = '', ...marks] = letter.normalize('NFD');
  const others = marks.map((mark, at) => (base + mark).normalize('NFC') + marks.toSpliced(at, 1).join(''));
  return marks.length ? [...new Set([letter, base + marks.join(''), ...others])] : [letter];
}

/** Finds what somebody searches for; where capitals don't matter, with or without the dots and accents that they have or lack. */
export class SoughtPattern extends RegExp {
  private readonly letters: (text: string) => string;
  /** The text that was searched last, and how it counts: a search for all places asks for one after the other. */
  private last = '';
  private counted = '';

  constructor(pattern: string | RegExp, flags = '') {
    const source = typeof pattern === 'string' ? pattern : pattern.source;
    const counted = flags.includes('i') ? soughtLetters(source) : (text: string) => text;
    super(counted(source), flags);
    this.letters = counted;
  }

  override exec(text: string): RegExpExecArray | null {
    if (text !== this.last) {
      this.last = text;
      this.counted = this.letters(text);
    }
    const match = super.exec(this.counted);
    if (match) match[0] = text.slice(match.index, match.index + match[0].length);
    return match;
  }
}

/**
 * A text that somebody searches for. It is found however documents write it: with vowel signs or without, with blanks and
 * hyphens that hold words together, with places where a word may be parted, with curved quotation marks, with accents as
 * characters of their own, with figures and Latin letters as wide as Japanese ones. Whoever asks for one of these gets that alone,
 * but for wide letters, and for quotation marks and apostrophes among letters.
 */
export class SoughtText {
  readonly text: string;
  /** As it was typed. */
  private readonly written: string;
  private readonly isSigns: boolean;
  private readonly passed: RegExp | null;
  private readonly allPassed: RegExp | null;
  private readonly passedPattern: string;
  private readonly signs: ReadonlyMap<string, string>;
  private readonly shownSigns: RegExp | null;
  private readonly letters: (text: string) => string;

  constructor(text: string) {
    const isSigns = !/[\p{L}\p{N}]/u.test(text.replace(anyApostrophe, ''));
    this.isSigns = isSigns;
    this.written = this.text = text.normalize('NFC');
    if (!isSigns) this.text = narrowed(this.text);
    // Phones curve what is typed, and the Ukrainian apostrophe is a letter on some keyboards.
    if (!isSigns) this.text = this.text.replace(anyApostrophe, "'").replace(anyQuote, '"');
    this.letters = soughtLetters(this.text);
    const passed = [lettersWithVowels.test(text) ? vowelSigns : '', unseenSigns].filter(
      (signs) => signs && !isSigns && !new RegExp(`[${signs}]`).test(text),
    );
    this.passedPattern = passed.length ? `[${passed.join('')}]*` : '';
    this.passed = passed.length ? new RegExp(`[${passed.join('')}]`) : null;
    this.allPassed = passed.length ? new RegExp(`[${passed.join('')}]+`, 'g') : null;
    const typed = typedSigns.filter(
      ([sign, shown]) =>
        !isSigns && this.text.includes(sign) && !Array.from(shown).some((one) => this.text.includes(one)),
    );
    this.signs = new Map(typed.flatMap(([sign, shown]) => Array.from(shown, (one) => [one, sign] as const)));
    this.shownSigns = typed.length ? new RegExp(`[${[...this.signs.keys()].join('')}]`, 'g') : null;
  }

  /** Whether a character of a text counts for nothing. */
  isPassed(code: number): boolean {
    return code >= 0xad && this.passed !== null && this.passed.test(String.fromCodePoint(code));
  }
  /** What a character of a text counts as. */
  typed(code: number): number {
    if (code < 0xa0) return code;
    const letter = String.fromCodePoint(code);
    const isWide = code > widening && !this.isSigns;
    return (this.signs.get(letter) ?? (isWide ? narrowed(letter) : letter)).codePointAt(0)!;
  }

  /** A text as it counts. */
  plain(text: string): string {
    const letters = this.isSigns ? text : narrowed(text);
    const composed = accents.test(letters) ? letters.normalize('NFC') : letters;
    const seen = this.allPassed ? composed.replace(this.allPassed, '') : composed;
    return this.shownSigns ? seen.replace(this.shownSigns, (sign) => this.signs.get(sign)!) : seen;
  }

  /**
   * Gives a text that replaces this one the signs of the place where it was found: with "writer's" for "author's", "author’s"
   * becomes "writer’s". That goes for each kind of sign that both have as often, for the blanks of amounts, and for wide letters.
   * Who only writes the same text anew means its signs.
   */
  withSignsOf(found: string, text: string): string {
    if (this.plain(text) === this.text) return text;
    const isTyped = (sign: string, typed: string): boolean =>
      this.written.includes(sign) && (this.signs.get(sign) ?? sign) === typed;
    let written = this.isSigns ? text : withWidthOf(found, this.written, text);
    for (const typed of new Set(this.signs.values())) {
      const shown = Array.from(found).filter((sign) => sign === typed || this.signs.get(sign) === typed);
      // What stands behind a "^" is no sign.
      const places = Array.from(written.matchAll(/\^.|[^^]/gsu)).filter(([sign]) => isTyped(sign!, typed));
      if (places.length !== shown.length || places.length !== this.text.split(typed).length - 1) {
        if (typed === ' ') written = withGapsOf(found, written);
        continue;
      }
      for (const [at, { index }] of places.entries())
        written = written.slice(0, index) + shown[at] + written.slice(index + 1);
    }
    return written;
  }

  /** The quotes of a text that replaces this one for which the place where it was found has no example: they are as if typed. */
  newQuotes(found: string, text: string): string[] {
    if (this.isSigns || this.plain(text) === this.text) return [];
    return ["'", '"'].filter((sign) => text.includes(sign) && !found.includes(sign));
  }

  /** A text as it counts where capitals are small letters. */
  caseless(text: string): string {
    // At the end of a word, a small sigma is another sign.
    return this.letters(this.plain(text)).toLowerCase().replaceAll('ς', 'σ');
  }
  /** Whether a text has it, in capitals or not. */
  isIn(text: string): boolean {
    return this.caseless(text).includes(this.caseless(this.text));
  }

  /** A regular expression for one of its letters, with what counts for nothing behind it. */
  patternOf(letter: string): string {
    const shown = Array.from(this.signs).flatMap(([sign, typed]) => (typed === letter ? sign : []));
    const wide = /[!-~]/.test(letter) && !this.isSigns ? [widened(letter)] : [];
    const forms = [...formsOf(letter), ...shown, ...wide].map((form) => form.replace(/[.*+?^${}()|[\]\\/]/g, '\\$&'));
    return `${forms.length > 1 ? `(?:${forms.join('|')})` : forms[0]}${this.passedPattern}`;
  }
  /** A regular expression for all of it. */
  get pattern(): string {
    return Array.from(this.text, (letter) => this.patternOf(letter)).join('');
  }
}
