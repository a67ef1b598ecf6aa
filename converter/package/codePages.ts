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
