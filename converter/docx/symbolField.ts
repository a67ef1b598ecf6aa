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
  return signOf(font, letter);
}

const signOf = (font: string, code: number): XmlElement =>
  xml('w:sym', { 'w:font': font, 'w:char': code.toString(16).toUpperCase().padStart(4, '0') });

const symbols = /([\uf000-\uf0ff])/;
const anyIcon = /([\ue000-\uf8ff])/;
const icons = /^[\ue000-\uf8ff]+$/;
const isText = (name: string): boolean => /^w:(t|delText)$/.test(name);

/** Has a run say which letters are signs of its font: programs without the font know others for these, but not for letters. */
export function nameSigns(run: XmlElement): void {
  const fonts = run.peek('w:rPr', 'w:rFonts');
  const font = fonts?.get('w:ascii');
  if (!font) return;
  // Icons of other fonts come as signs, too, and have theirs for all scripts. Text fonts may have letters of their own there,
  // such as rare ones of Chinese names, which files mark.
  const isOfIcons =
    fonts!.get('w:hint') !== 'eastAsia' &&
    ['w:hAnsi', 'w:eastAsia', 'w:cs'].every((script) => fonts!.get(script) === font);
  if (!isSymbolFont(font) && !(isOfIcons && run.children.every(({ name, text }) => !isText(name) || icons.test(text))))
    return;
  const signs = isSymbolFont(font) ? symbols : anyIcon;
  run.children = run.children.flatMap((child) => {
    const { name, text } = child;
    if (!isText(name) || !signs.test(text)) return [child];
    const parts = text.split(signs).filter((part) => part !== '');
    return parts.map((part) =>
      signs.test(part) ? signOf(font, part.charCodeAt(0)) : xml(name, { 'xml:space': 'preserve' }, part),
    );
  });
}
