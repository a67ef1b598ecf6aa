import { firstPageDecoder, type LetterDecoder } from '../base/codecs/firstPages.ts';

// The encodings of plain text, by the numbers under which office programs know them.

const labels: Readonly<Record<number, string | undefined>> = {
  65001: 'utf-8',
  1200: 'utf-16le',
  1201: 'utf-16be',
  1252: 'windows-1252',
  1250: 'windows-1250',
  1251: 'windows-1251',
  1253: 'windows-1253',
  1254: 'windows-1254',
  1255: 'windows-1255',
  1256: 'windows-1256',
  1257: 'windows-1257',
  1258: 'windows-1258',
  874: 'windows-874',
  932: 'shift_jis',
  936: 'gb18030',
  949: 'euc-kr',
  950: 'big5',
  51932: 'euc-jp',
  50220: 'iso-2022-jp',
  866: 'ibm866',
  20866: 'koi8-r',
  21866: 'koi8-u',
  28592: 'iso-8859-2',
  28595: 'iso-8859-5',
  28597: 'iso-8859-7',
  28605: 'iso-8859-15',
  10000: 'macintosh',
  10007: 'x-mac-cyrillic',
};

/** All encodings that can be read, the usual ones first. */
export const knownCodePages: readonly number[] = [
  ...[65001, 1200, 1201, 1252, 1250, 1251, 1253, 1254, 1255, 1256, 1257, 1258, 874, 932, 936, 949, 950],
  ...[51932, 50220, 866, 20866, 21866, 28592, 28595, 28597, 28605, 10000, 10007, 850, 852],
];
export const utf8 = 65001;
const utf16 = { little: 1200, big: 1201 } as const;
const western = 1252;
/** Letters without the eighth bit, which begin with a sign for it. */
const [japaneseMail, japaneseStart] = [50220, '\x1b$B'];

/** What people of a language had before there was one encoding for all. */
const usualOf: Readonly<Record<string, number | undefined>> = {
  ...{ ru: 1251, uk: 1251, be: 1251, bg: 1251, sr: 1251, mk: 1251, kk: 1251, pl: 1250, cs: 1250, sk: 1250, hu: 1250 },
  ...{ sl: 1250, hr: 1250, ro: 1250, el: 1253, tr: 1254, az: 1254, he: 1255, ar: 1256, fa: 1256, lt: 1257, lv: 1257 },
  ...{ et: 1257, vi: 1258, th: 874, ja: 932, zh: 936, ko: 949 },
};

/** The encoding that people of a language had; nothing for those of the West. */
export const codePageOf = (language: string): number | undefined => usualOf[language.slice(0, 2).toLowerCase()];

export const decoderOf = (codePage: number): LetterDecoder =>
  firstPageDecoder(codePage) ?? new TextDecoder(labels[codePage] ?? labels[utf8]);

/** The bytes as text. What is no sign of the encoding becomes U+FFFD. */
export const decodeText = (bytes: Uint8Array, codePage: number): string => decoderOf(codePage).decode(bytes);

/** The bytes as text, where all of them are signs of the encoding; they may end within one. */
function decodeWhole(bytes: Uint8Array, codePage: number): string | null {
  const first = firstPageDecoder(codePage);
  if (first) return first.decode(bytes);
  try {
    return new TextDecoder(labels[codePage], { fatal: true }).decode(bytes, { stream: true });
  } catch {
    return null;
  }
}

const letter = /\p{L}/u;
const capital = /\p{Lu}/u;
const scripts = [
  [/\p{Script=Latin}/u, 'Latin'],
  [/\p{Script=Cyrillic}/u, 'Cyrillic'],
  [/\p{Script=Greek}/u, 'Greek'],
  [/\p{Script=Hebrew}/u, 'Hebrew'],
  [/\p{Script=Arabic}/u, 'Arabic'],
  [/\p{Script=Thai}/u, 'Thai'],
] as const;
const scriptOf = (sign: string): string => scripts.find(([pattern]) => pattern.test(sign))?.[1] ?? 'other';

const usualSigns = '«»„“”‘’–—…•·№§°€£¥©®™²³½¼¾±×÷µ、。「」，：；？！（）　¡¿ªº';
/** Of these, such as stand within a word only where the encoding is another one: "Ma³gorzata", "®ák". */
const brokenWord = /(?:\p{L}[§°€£¥©²³½¼¾±÷ªº¡¿]|[®™])(?=\p{L})/gu;
/** So many letters outside ASCII tell enough. */
const enoughSigns = 2000;

/** How much a text looks like one that people write: letters of one script stand together, and capitals begin words. */
function likeness(text: string): number {
  let score = -3 * (text.match(brokenWord)?.length ?? 0);
  let count = 0;
  let before = ' ';
  for (const sign of text) {
    if (sign > '\u007f') {
      if (++count > enoughSigns) break;
      if (usualSigns.includes(sign)) score++;
      else if (letter.test(sign)) {
        const script = scriptOf(sign);
        const isInWord = letter.test(before);
        const isSame = isInWord && scriptOf(before) === script;
        // Few languages write several marked letters in a row with Latin ones.
        score += script === 'Latin' ? (isSame && before > '\u007f' ? -1 : 1) : isSame ? 2 : 1;
        if (isInWord && !isSame) score -= 4;
        if (isSame && capital.test(sign) && !capital.test(before)) score -= 3;
      } else if (/\p{Cc}|\p{Co}|\ufffd/u.test(sign)) score -= 20;
      else score -= letter.test(before) ? 3 : 1;
    } else if (/[a-z]/i.test(sign) && before > '\u007f' && !usualSigns.includes(before))
      // "°C" is no word that begins with a Thai letter.
      score -= letter.test(before) && scriptOf(before) !== 'Latin' ? 4 : 0;
    before = sign;
  }
  return count ? score / count : 0;
}

/** Whether bytes hold what no text has. Encodings of two bytes a sign have zeros, too. */
export function isBinary(bytes: Uint8Array, codePage: number): boolean {
  if (codePage === utf16.little || codePage === utf16.big) return false;
  let odd = 0;
  for (const byte of bytes) {
    if (byte === 0) return true;
    if (byte < 0x20 && ![0x09, 0x0a, 0x0c, 0x0d, 0x1a, 0x1b].includes(byte)) odd++;
  }
  return odd > bytes.length / 50;
}

/** No text has these: control signs, and numbers that stand for no sign. */
const noText = /[^\P{C}\p{Cf}\t\n\f\r]|\ufffd/u;

/** The encoding of two bytes a sign that a text without a mark is in. Its blanks and ends of lines tell which of them. */
function guessWide(bytes: Uint8Array): number | undefined {
  const plainSigns = (codePage: number): number => {
    const text = decodeWhole(bytes, codePage);
    return text === null || noText.test(text) ? 0 : (text.match(/[\n -~]/g)?.length ?? 0);
  };
  const [little, big] = [plainSigns(utf16.little), plainSigns(utf16.big)];
  if (little === big) return undefined;
  return little > big ? utf16.little : utf16.big;
}

/** Which of some encodings a text is most likely in; nothing where it is in none of them. */
export function likeliestCodePage(bytes: Uint8Array, codePages: Iterable<number>, usual?: number): number | undefined {
  const guesses = [...new Set(codePages)].flatMap((codePage) => {
    const text = decodeWhole(bytes, codePage);
    return text === null ? [] : { codePage, score: likeness(text) + Number(codePage === usual) };
  });
  // Among equals the first is the likeliest.
  return guesses.length > 0
    ? guesses.reduce((kept, guess) => (guess.score > kept.score + 0.05 ? guess : kept)).codePage
    : undefined;
}

export interface GuessedCodePage {
  codePage: number;
  /** Nothing else comes into question. */
  isSure: boolean;
}

/** The encoding that the beginning of a file is most likely in; the language is that of the person. */
export function guessCodePage(bytes: Uint8Array, language: string): GuessedCodePage {
  const [first, second, third] = bytes;
  const sure = (codePage: number): GuessedCodePage => ({ codePage, isSure: true });
  if (first === 0xef && second === 0xbb && third === 0xbf) return sure(utf8);
  if (first === 0xff && second === 0xfe) return sure(utf16.little);
  if (first === 0xfe && second === 0xff) return sure(utf16.big);
  const wide = bytes.includes(0) ? guessWide(bytes) : undefined;
  if (wide !== undefined) return sure(wide);
  const plain = decodeWhole(bytes, utf8);
  if (plain !== null) return sure(plain.includes(japaneseStart) ? japaneseMail : utf8);
  const usual = codePageOf(language);
  const own = usual ?? western;
  const codePage = likeliestCodePage(bytes, [own, western, ...knownCodePages.slice(4)], usual) ?? own;
  return { codePage, isSure: false };
}
