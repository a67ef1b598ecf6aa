import { type XmlElement, xml } from '../xml/XmlElement.ts';

/** How letters stand: upright, bold, slanted or both. */
const styles = ['p', 'b', 'i', 'bi'];
const scripts = ['roman', 'script', 'fraktur', 'double-struck', 'sans-serif', 'monospace'];

/** Builds a formula: its groups have the names that the open standard has for the same parts. */
export class Formula {
  readonly root = xml('m:oMath');
  private readonly open: XmlElement[] = [this.root];

  private get last(): XmlElement {
    return this.open.at(-1)!;
  }

  /** Whether a word begins a part, which ends with its group. */
  begin(word: string, value: number | null): boolean {
    const name = word.slice(1);
    if (!/^m[a-zA-Z]/.test(word) || name === 'oMath' || name === 'math') return false;
    if (this.last.name === 'm:r') {
      const look = this.last.child('m:rPr') ?? xml('m:rPr');
      if (look.children.length === 0) this.last.children.unshift(look);
      if (name === 'nor') look.add(xml('m:nor'));
      else if (name === 'sty') look.add(xml('m:sty', { 'm:val': styles[value ?? 2] ?? 'i' }));
      else if (name === 'scr') look.add(xml('m:scr', { 'm:val': scripts[value ?? 0] ?? 'roman' }));
      return false;
    }
    const part = xml(`m:${name}`);
    this.last.add(part);
    this.open.push(part);
    return true;
  }

  end(): void {
    if (this.open.length < 2) return;
    const part = this.open.pop()!;
    // Settings have their value as a text.
    if (part.name === 'm:r' || part.text === '') return;
    part.set('m:val', part.text.trim() || part.text);
    part.text = '';
  }

  addLetters(letters: string): void {
    const { last } = this;
    if (last.name === 'm:r') {
      const known = last.child('m:t');
      if (known) known.text += letters;
      else last.add(xml('m:t', { 'xml:space': 'preserve' }, letters));
    } else if (last.name !== 'm:oMath' && (letters.trim() || last.text)) last.text += letters;
  }
}
