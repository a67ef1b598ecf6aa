import { type XmlElement, xml } from '../xml/XmlElement.ts';

// Some fields have no result: what is seen of them stands in their codes.

export const text = (words: string): XmlElement | undefined =>
  words ? xml('w:t', { 'xml:space': 'preserve' }, words) : undefined;

/** What somebody can click on, behind the name of what happens then. */
const button = /^\s*(?:MACROBUTTON|GOTOBUTTON)\s+\S+\s+(.*?)\s*$/s;
const symbol = /^\s*SYMBOL\s+(0x[\da-f]+|\d+)/i;
const symbolFont = /\\f\s+(?:"([^"]*)"|(\S+))/i;
const equation = /^\s*EQ\s+(.*)$/s;
/** How a result would be formatted. */
const formats = /\\\*\s*(?:"[^"]*"|\S+)\s*/g;

function symbolOf(code: string): XmlElement | undefined {
  const number = Number(symbol.exec(code)?.[1]);
  if (!(number > 0 && number < 0x10000)) return undefined;
  const [, quoted, plain] = symbolFont.exec(code) ?? [];
  const font = quoted ?? plain;
  if (!font) return text(String.fromCharCode(number));
  // The letters of such fonts have a place of their own.
  const letter = number < 256 ? 0xf000 + number : number;
  return xml('w:sym', { 'w:font': font, 'w:char': letter.toString(16).toUpperCase().padStart(4, '0') });
}

/** Reads what an equation of the older kind sets beside, above and into each other, as one line. */
class EquationReader {
  private at = 0;

  constructor(private readonly code: string) {}

  read(isInside = false, depth = 0): string {
    let line = '';
    while (this.at < this.code.length) {
      const letter = this.code[this.at]!;
      if (isInside && /[,;)]/.test(letter)) break;
      this.at++;
      if (letter !== '\\') line += letter;
      else if (/[a-z]/i.test(this.code[this.at] ?? '') && depth < 20) line += this.command(depth);
      else line += this.code[this.at++] ?? '';
    }
    return line;
  }

  private command(depth: number): string {
    // Settings of a command follow it in the same form.
    const [head] = /^[a-z]+(\s*\\[a-z]+\s*-?\d*)*\s*-?\d*\s*/i.exec(this.code.slice(this.at))!;
    this.at += head.length;
    const kind = head[0]!.toLowerCase();
    if (this.code[this.at] !== '(') return '';
    const parts: string[] = [];
    do {
      this.at++;
      parts.push(this.read(true, depth + 1).trim());
    } while (/[,;]/.test(this.code[this.at] ?? ''));
    this.at++;
    const [first = '', second] = parts;
    if (kind === 'f' && second !== undefined) return `${first}/${second}`;
    if (kind === 'r') return second ? `${first}√${second}` : `√${first}`;
    // Small letters over others tell how these are read.
    if (kind === 'o' && second) return /^o\s*\\a[dlr]/i.test(head) && first ? `${second}(${first})` : second;
    return parts.join(kind === 'a' || kind === 'l' ? ', ' : '');
  }
}

/** What is seen of a field that has no result. */
export function shownOfCode(code: string): XmlElement | undefined {
  const words = button.exec(code)?.[1];
  if (words !== undefined) return text(words);
  if (symbol.test(code)) return symbolOf(code);
  const formula = equation.exec(code)?.[1];
  return formula === undefined ? undefined : text(new EquationReader(formula.replace(formats, '')).read().trim());
}
