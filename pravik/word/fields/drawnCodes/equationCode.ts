/*
 * Turns the letters of an equation's code into one nested box, in a single pass from left to
 * right. The reading methods share one cursor and move it past what they take. Text is read by
 * `readUntil`, which hands a backslash with a letter to `readCommand`; that takes the options,
 * then the parts in brackets, which `readUntil` reads in turn. The codes of the letters are
 * gathered on the way, so `shown` is complete only after `read`.
 */
import type { CTextMeasurer } from '../../../common/fonts/CTextMeasurer.ts';
import {
  type Box,
  beside,
  bracket,
  type CodeLetter,
  empty,
  fraction,
  framed,
  gap,
  letterBox,
  points,
  raise,
  root,
  type Side,
  table,
  upon,
  withLimits,
} from './boxes.ts';

// Older documents, and those of East Asia, set fractions, roots, letters in circles and readings above letters by a field:
// `EQ \f(1,2)`. Nothing but the code is stored. Commands have options before their brackets, and commands within them.

interface Option {
  readonly name: string;
  /** What stands behind the two letters of its name: a number of points, or the sign of a bracket. */
  readonly value: CodeLetter[];
}

const half = 0.5;
/** The signs of sums and integrals, in sizes of the text. */
const largeSign = 1.5;
const sideOptions: Readonly<Record<string, Side>> = { to: 'top', bo: 'bottom', le: 'left', ri: 'right' };
const places: Readonly<Record<string, number>> = { al: 0, ac: half, ar: 1 };
const usualShift = 2;
/** Commands within commands that nobody would set. */
const deepest = 20;

const signOf = ({ code }: CodeLetter): string => String.fromCodePoint(code);
const numberOf = (value: readonly CodeLetter[]): number => Number.parseFloat(value.map(signOf).join('')) || 0;

export class EquationCode {
  /**
   * Index of the next letter. It runs past the end when a bracket is never closed, which `peek`
   * and `takeLetter` allow for.
   */
  private at = 0;
  /**
   * Open brackets around the cursor, those of commands and of text alike; it bounds the recursion.
   */
  private depth = 0;
  /** The letters that it shows, as a text is read; undefined between the parts of a command. */
  readonly shown: (number | undefined)[] = [];

  constructor(
    private readonly letters: readonly CodeLetter[],
    private readonly measurer: CTextMeasurer,
  ) {}

  /**
   * One reader serves for one reading, as neither the cursor nor the gathered letters are reset.
   */
  read(): Box {
    return this.readUntil('');
  }

  private peek(ahead = 0): string {
    const letter = this.letters[this.at + ahead];
    return letter ? signOf(letter) : '';
  }

  /** Reads up to one of the signs, which stays. */
  private readUntil(ends: string): Box {
    const boxes: Box[] = [];
    while (this.at < this.letters.length && !ends.includes(this.peek())) {
      if (this.peek() === '\\' && /[a-z]/i.test(this.peek(1))) boxes.push(this.readCommand());
      else if (ends && this.peek() === '(' && this.depth <= deepest) {
        // Brackets in pairs belong to the text.
        this.takeLetter(boxes);
        this.depth++;
        // Only the closing bracket ends this, so `\f((1,2),3)` has the parts `(1,2)` and `3`.
        boxes.push(this.readUntil(')'));
        this.depth--;
        this.takeLetter(boxes);
      } else {
        // Before anything but a letter, the backslash is dropped and the next sign is text: `\,`
        // gives a comma that parts nothing.
        if (this.peek() === '\\') this.at++;
        this.takeLetter(boxes);
      }
    }
    return beside(boxes);
  }

  private takeLetter(into: Box[]): void {
    const letter = this.letters[this.at++];
    if (!letter) return;
    into.push(letterBox(letter, this.measurer));
    this.shown.push(letter.code);
  }

  private skipBlanks(): void {
    while (this.peek() === ' ') this.at++;
  }

  private readOptions(): Option[] {
    const options: Option[] = [];
    for (;;) {
      this.skipBlanks();
      if (this.peek() !== '\\' || !/^[a-z]{2}$/i.test(this.peek(1) + this.peek(2))) return options;
      const name = (this.peek(1) + this.peek(2)).toLowerCase();
      this.at += 3;
      this.skipBlanks();
      const value: CodeLetter[] = [];
      // The sign in `\bc\(` must be taken here, or its bracket would be read as the start of the
      // parts.
      if (/^[lrb]c$/.test(name) && this.peek() === '\\') {
        value.push(...this.letters.slice(this.at + 1, this.at + 2));
        this.at += 2;
      } else while (/[-\d.]/.test(this.peek())) value.push(this.letters[this.at++]!);
      options.push({ name, value });
    }
  }

  /** What the brackets of a command hold, parted by commas, or by semicolons where the country writes those. */
  private readParts(): Box[] {
    this.skipBlanks();
    if (this.peek() !== '(') return [];
    // Has to run while the cursor is still on the opening bracket, from which the depth is
    // counted.
    const parting = this.findParting();
    const parts: Box[] = [];
    do {
      this.at++;
      // Keeps the parts separate for a search: `\f(1,2)` gives 1, undefined, 2 and not 12.
      if (parts.length) this.shown.push(undefined);
      parts.push(this.depth > deepest ? empty : this.readUntil(`${parting})`));
    } while (this.peek() === parting);
    this.at++;
    return parts;
  }

  private findParting(): string {
    let open = 0;
    // Looks ahead without moving the cursor. A semicolon directly within the outer brackets
    // decides: `\f(1,5;2)` has the parts `1,5` and `2`.
    for (let at = this.at; at < this.letters.length; at++) {
      const sign = signOf(this.letters[at]!);
      if (sign === '\\') at++;
      else if (sign === '(') open++;
      else if (sign === ')' && --open === 0) break;
      else if (sign === ';' && open === 1) return ';';
    }
    return ',';
  }

  private readCommand(): Box {
    const first = this.letters[this.at + 1]!;
    const command = signOf(first).toLowerCase();
    const { textPr } = first;
    const size = points(textPr.FontSize ?? 0);
    this.at += 2;
    const options = this.readOptions();
    this.depth++;
    const parts = this.readParts();
    this.depth--;
    const [one = empty, two = empty, three = empty] = parts;
    const option = (name: string): Option | undefined => options.find((given) => given.name === name);
    const length = (name: string): number => points(numberOf(option(name)?.value ?? []));
    // Compared with undefined because `al` is 0, a valid choice.
    const place = options.map(({ name }) => places[name]).find((value) => value !== undefined);
    const make = (sign: string, scale = 1): Box => {
      // Changing the size on a copy leaves the field's own letter as it is.
      const look = textPr.Copy();
      look.FontSize = (textPr.FontSize ?? 0) * scale;
      return letterBox({ code: sign.codePointAt(0)!, textPr: look }, this.measurer);
    };
    switch (command) {
      case 'f':
        return fraction(one, two, size);
      case 'r':
        return parts.length > 1 ? root(one, two, size) : root(empty, one, size);
      case 'o':
        return upon(parts, place);
      case 's': {
        const shift = option('up') ? length('up') || points(usualShift) : -(length('do') || points(usualShift));
        const isShifted = option('up') !== undefined || option('do') !== undefined;
        return parts.length > 1 ? table(parts, 1, 0, [0, 0], size) : isShifted ? raise(one, shift) : one;
      }
      case 'x': {
        const sides = options.map(({ name }) => sideOptions[name]).filter((side) => side !== undefined);
        return framed(one, sides.length ? sides : ['top', 'bottom', 'left', 'right'], size);
      }
      case 'b': {
        const both = option('bc')?.value[0];
        const pairs: Readonly<Record<string, string>> = { '(': ')', '[': ']', '{': '}', '<': '>' };
        const opening = both ? signOf(both) : option('lc')?.value.map(signOf)[0];
        // A sign without a partner, such as `|`, stands on both sides. With `\lc` alone the right
        // side stays empty.
        const closing = both ? (pairs[signOf(both)] ?? signOf(both)) : option('rc')?.value.map(signOf)[0];
        const isPlain = opening === undefined && closing === undefined;
        const sign = (letter = ''): Box => (letter ? bracket(make(letter), letter, one, size) : empty);
        return beside([sign(isPlain ? '(' : opening), one, sign(isPlain ? ')' : closing)]);
      }
      case 'a': {
        const asked = Math.round(numberOf(option('co')?.value ?? []));
        // `\co5` with three parts gives 3 columns; without `\co`, or without parts, there is 1.
        const count = Math.max(1, Math.min(asked, parts.length));
        return table(parts, count, place ?? 0, [length('hs') || size / 2, length('vs')], size);
      }
      case 'i': {
        const sign = option('su') ? '∑' : option('pr') ? '∏' : '∫';
        return beside([withLimits(make(sign, largeSign), one, two, option('in') !== undefined || sign === '∫'), three]);
      }
      case 'l':
        // These commas are drawn but not gathered, since undefined already stands between the
        // parts in `shown`.
        return beside(parts.flatMap((part, index) => (index ? [make(','), part] : [part])));
      case 'd':
        // The gap is negative when `\ba` exceeds `\fo`.
        return beside([gap(length('fo') - length('ba')), one]);
      default:
        // An unknown command still shows its parts, side by side.
        return beside(parts);
    }
  }
}
