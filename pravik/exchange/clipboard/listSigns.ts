import { withUsualLetters } from '../../common/fonts/selection/replacements.ts';

// The signs of lists as HTML has them: three by name, and all others as characters that any font shows.

const named: Readonly<Record<string, string>> = {
  '•': 'disc',
  '○': 'circle',
  '◦': 'circle',
  '▪': 'square',
  '■': 'square',
};

/** The style of a list whose items have a sign of a font. */
export function styleOfSign(sign: string, font = ''): string {
  if (!sign.trim()) return 'disc';
  const character = withUsualLetters(sign, font);
  if (character === 'o' && /^courier/i.test(font)) return 'circle';
  return named[character] ?? `'${character.replace(/['\\]/g, '\\$&')} '`;
}

/** The sign that a style of a list names as a character. */
export function signOfStyle(style: string): string | undefined {
  const [, , sign] = /^(["'])(.*)\1$/s.exec(style) ?? [];
  return sign?.replace(/\\(.)/g, '$1').trim() || undefined;
}
