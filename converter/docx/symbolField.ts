import { type XmlElement, xml } from '../xml/XmlElement.ts';

const symbol = /^\s*SYMBOL\s+(0x[\da-f]+|\d+)/i;
const symbolFont = /\\f\s+(?:"([^"]*)"|(\S+))/i;

/** The letters of such fonts are signs. */
export const isSymbolFont = (name: string): boolean => /symbol|dingbats|webdings|wingdings/i.test(name);

/** The sign that a field asks for, of which many files store the number alone. */
export function symbolOfCode(code: string): XmlElement | undefined {
  const number = Number(symbol.exec(code)?.[1]);
  if (!(number > 0 && number < 0x10000)) return undefined;
  const [, quoted, plain] = symbolFont.exec(code) ?? [];
  const font = quoted ?? plain;
  if (!font) return xml('w:t', { 'xml:space': 'preserve' }, String.fromCharCode(number));
  // Signs have a place of their own in their fonts.
  const letter = number < 256 && isSymbolFont(font) ? 0xf000 + number : number;
  return xml('w:sym', { 'w:font': font, 'w:char': letter.toString(16).toUpperCase().padStart(4, '0') });
}
