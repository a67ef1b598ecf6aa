/** Formatting by the names of control words; what a file does not say has no entry. */
export type Formatting = Readonly<Record<string, number>>;

/** What a group inherits from the one around it, and loses at its end. */
export interface State {
  /** What the letters of the group are for. */
  destination: string;
  text: Formatting;
  paragraph: Formatting;
  tabs: readonly { place: number; kind: string; leader: string }[];
  borders: Readonly<Record<string, Formatting>>;
  /** How many letters stand for a Unicode one in older programs. */
  skipped: number;
}

export const startState = (): State => ({
  destination: 'body',
  text: {},
  paragraph: {},
  tabs: [],
  borders: {},
  skipped: 1,
});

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
const labels: Readonly<Record<number, string>> = {
  874: 'windows-874',
  932: 'shift_jis',
  936: 'gbk',
  949: 'euc-kr',
  950: 'big5',
  10000: 'macintosh',
  65001: 'utf-8',
};

export function decoderFor(codePage: number): TextDecoder {
  try {
    return new TextDecoder(labels[codePage] ?? `windows-${codePage}`);
  } catch {
    return new TextDecoder('windows-1252');
  }
}
export const codePageOf = (charset: number, usual: number): number =>
  charset === 1 ? usual : (pagesOfCharsets[charset] ?? usual);
