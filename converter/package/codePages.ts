import { firstPageDecoder, type LetterDecoder } from '#pravik/common/base/codecs/firstPages.ts';

// The letters of files from before there was one encoding for all, by the numbers of their code pages.

const labels: Readonly<Record<number, string | undefined>> = {
  866: 'ibm866',
  874: 'windows-874',
  932: 'shift_jis',
  936: 'gbk',
  949: 'euc-kr',
  950: 'big5',
  10000: 'macintosh',
  10007: 'x-mac-cyrillic',
  65001: 'utf-8',
};

function newDecoder(codePage: number): LetterDecoder {
  const first = firstPageDecoder(codePage);
  if (first) return first;
  try {
    return new TextDecoder(labels[codePage] ?? `windows-${codePage}`);
  } catch {
    return new TextDecoder('windows-1252');
  }
}

const decoders = new Map<number, LetterDecoder>();

export function decoderFor(codePage: number): LetterDecoder {
  let decoder = decoders.get(codePage);
  if (!decoder) decoders.set(codePage, (decoder = newDecoder(codePage)));
  return decoder;
}

/** Code pages by the numbers that fonts have for their letters. */
const pagesOfCharsets: Readonly<Record<number, number>> = {
  0: 1252,
  2: 1252,
  77: 10000,
  128: 932,
  129: 949,
  134: 936,
  136: 950,
  161: 1253,
  162: 1254,
  163: 1258,
  177: 1255,
  178: 1256,
  186: 1257,
  204: 1251,
  222: 874,
  238: 1250,
};
/** Older systems had a font of its own for each script, whose name alone may tell its letters. */
const pagesOfNames: Readonly<Record<string, number | undefined>> = {
  ce: 1250,
  cyr: 1251,
  greek: 1253,
  tur: 1254,
  hebrew: 1255,
  arabic: 1256,
  baltic: 1257,
};

export const pageOfName = (font: string): number | undefined =>
  pagesOfNames[/ \(?(\w+)\)?$/.exec(font)?.[1]?.toLowerCase() ?? ''];

/** The page of a font that says which letters it has; the usual one where it leaves that open. */
export const pageOfCharset = (charset: number, usual: number): number =>
  charset === 1 ? usual : (pagesOfCharsets[charset] ?? usual);
