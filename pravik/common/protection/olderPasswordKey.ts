// Older programs hash a key of 32 bits in the place of the password. Its upper half is a checksum of single bits, its lower
// half one of whole letters. Letters beyond the fifteenth don't count.

const mostLetters = 15;
/** What the upper half starts from, by the length of the password. */
const startOfUpper = [
  0xe1f0, 0x1d0f, 0xcc9c, 0x84c0, 0x110c, 0x0e10, 0xf1ce, 0x313e, 0x1872, 0xe139, 0xd40f, 0x84f9, 0x280c, 0xa96a,
  0x4ec3,
];
/** What the lowest bit of each letter adds, the last letter last; each further bit adds the next value. */
const bitsOfLetters = [
  0xaefc, 0x7b61, 0x4563, 0x0375, 0xd849, 0x6f45, 0xeb23, 0x47d3, 0xb861, 0x45a0, 0xaa51, 0x76b4, 0x3730, 0x3331,
  0x1021,
];

const next = (value: number): number => ((value << 1) & 0xffff) ^ (value & 0x8000 ? 0x1021 : 0);
const turned = (value: number): number => ((value >> 14) & 1) | ((value << 1) & 0x7fff);

export function olderPasswordKey(password: string): string {
  const letters = Array.from(password.slice(0, mostLetters), (letter) => {
    const code = letter.charCodeAt(0);
    return code & 0xff || code >> 8;
  });
  if (letters.length === 0) return '';
  let upper = startOfUpper[letters.length - 1]!;
  for (const [index, letter] of letters.entries()) {
    let value = bitsOfLetters[mostLetters - letters.length + index]!;
    for (let bit = 0; bit < 7; bit++, value = next(value)) if ((letter >> bit) & 1) upper ^= value;
  }
  let lower = 0;
  for (const letter of letters.toReversed()) lower = turned(lower) ^ letter;
  lower = turned(lower) ^ letters.length ^ 0xce4b;
  // The text of the key begins with its lowest byte.
  const bytes = [lower & 0xff, lower >> 8, upper & 0xff, upper >> 8];
  return bytes.map((byte) => byte.toString(16).toUpperCase().padStart(2, '0')).join('');
}
