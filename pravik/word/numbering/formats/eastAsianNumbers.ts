/** How numbers are read in East Asia: a digit before each ten, hundred and thousand, in groups of ten thousand. */
export interface CountingWords {
  /** From 0 to 9. */
  digits: string;
  /** Ten, a hundred, a thousand. */
  units: string;
  /** Ten thousand, a hundred million. */
  groups: string;
  /** The lowest unit before which a single one is read. */
  oneFrom: number;
  /** The Chinese way: zeros between digits are read, and ten has its one where something stands before it. */
  isChinese?: boolean;
}

const groupSize = 10_000;

/** Reads up to four digits. `isGap`: zeros stand before them. */
function readGroup(number: number, words: CountingWords, isInside: boolean, startsWithGap: boolean): string {
  const { digits, units, oneFrom, isChinese } = words;
  let text = '';
  let isGap = startsWithGap;
  for (let place = 3; place >= 0; place--) {
    const digit = Math.floor(number / 10 ** place) % 10;
    if (digit === 0) {
      isGap ||= text !== '';
      continue;
    }
    if (isGap && isChinese) text += digits[0];
    isGap = false;
    const isBareOne = digit === 1 && place > 0 && 10 ** place < oneFrom && !(isChinese && (isInside || text !== ''));
    text += (isBareOne ? '' : digits[digit]) + (units[place - 1] ?? '');
  }
  return text;
}

export function countInWords(number: number, words: CountingWords): string {
  if (!(number >= 0 && number < groupSize ** 3)) return String(number);
  if (number === 0) return words.digits[0]!;
  let text = '';
  let isGap = false;
  for (let group = 2; group >= 0; group--) {
    const size = groupSize ** group;
    const part = Math.floor(number / size) % groupSize;
    if (part === 0) {
      isGap = text !== '';
      continue;
    }
    const isBareOne = part === 1 && group > 0 && size < words.oneFrom;
    const startsWithGap = text !== '' && (isGap || part < 1000);
    text += (isBareOne ? '' : readGroup(part, words, text !== '', startsWithGap)) + (words.groups[group - 1] ?? '');
    isGap = false;
  }
  return text;
}

/** Digit by digit. */
export const withDigits = (number: number, digits: string): string => {
  const signs = [...digits];
  return String(number).replace(/\d/g, (digit) => signs[Number(digit)]!);
};

export const korean: CountingWords = { digits: '영일이삼사오육칠팔구', units: '십백천', groups: '만억', oneFrom: 1e8 };

const nativeOnes = ['', '하나', '둘', '셋', '넷', '다섯', '여섯', '일곱', '여덟', '아홉'];
const nativeTens = ['', '열', '스물', '서른', '마흔', '쉰', '예순', '일흔', '여든', '아흔'];

/** Koreans count things with words of their own up to 99, and with Chinese ones from the hundreds on. */
export function countKoreanThings(number: number): string {
  const hundreds = Math.floor(number / 100) * 100;
  if (!(number >= 1)) return countInWords(number, korean);
  const rest = number - hundreds;
  return (
    (hundreds > 0 ? countInWords(hundreds, korean) : '') + nativeTens[Math.floor(rest / 10)] + nativeOnes[rest % 10]
  );
}
