const digits = '0123456789abcdef';

const digitValue = (letter: string): number => Math.max(digits.indexOf(letter.toLowerCase()), 0);

export const Hex = {
  encode(bytes: ArrayLike<number>, isUpperCase = false): string {
    const text = Array.from(bytes, (byte) => digits[byte >> 4]! + digits[byte & 15]!).join('');
    return isUpperCase ? text.toUpperCase() : text;
  },

  /** An odd last digit is dropped, and a character that is no digit counts as 0. */
  decode(text: string): Uint8Array {
    const bytes = new Uint8Array(text.length >> 1);
    for (let i = 0; i < bytes.length; i++) bytes[i] = digitValue(text[2 * i]!) * 16 + digitValue(text[2 * i + 1]!);
    return bytes;
  },
};
