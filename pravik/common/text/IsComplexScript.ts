/** Scripts whose text has formatting of its own: those that run right to left, and those of South and Southeast Asia. */
const complexScripts = [
  ...['Arabic', 'Hebrew', 'Syriac', 'Thaana', 'Nko', 'Samaritan', 'Mandaic'],
  ...['Devanagari', 'Bengali', 'Gurmukhi', 'Gujarati', 'Oriya', 'Tamil', 'Telugu', 'Kannada', 'Malayalam', 'Sinhala'],
  ...['Thai', 'Lao', 'Tibetan', 'Myanmar', 'Khmer', 'Mongolian'],
];
const complexLetters = new RegExp(`^[${complexScripts.map((script) => `\\p{Script=${script}}`).join('')}]$`, 'u');

export const IsComplexScript = (codePoint: number): boolean =>
  codePoint > 0x590 && complexLetters.test(String.fromCodePoint(codePoint));
