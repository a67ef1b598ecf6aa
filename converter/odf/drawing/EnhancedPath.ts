/*
 * Turns the formulas and path commands of a shape's geometry into outlines of lines, curves and
 * arcs. Numbers pass through value, which looks up modifiers, constants and literals at once and
 * hands formulas to evaluate, which calls value again for the words in them. Results are kept by
 * name, so a formula is worked out once however many commands use it. outlines reads the path from
 * left to right, gathers numbers until the next command letter, and only then lets draw add the
 * earlier command to the path.
 */
import { named } from '#pravik/common/base/named.ts';
import { Path } from '../../drawing/Path.ts';
import type { OdfElement } from '../base/OdfElement.ts';

/** One outline of a shape: some are only filled, some only drawn. */
export interface Outline {
  path: Path;
  /** The rectangle in whose units it is drawn, where that is not the one of the shape. */
  viewBox?: readonly number[] | undefined;
  isFilled: boolean;
  isDrawn: boolean;
}

const functions: Readonly<Record<string, (...values: number[]) => number>> = named({
  abs: Math.abs,
  sqrt: (value) => Math.sqrt(Math.max(value, 0)),
  sin: Math.sin,
  cos: Math.cos,
  tan: Math.tan,
  atan: Math.atan,
  atan2: Math.atan2,
  min: Math.min,
  max: Math.max,
  // Zero counts as no: if(0,5,7) gives 7. Both branches are worked out before the choice, and one
  // left out gives 0.
  if: (condition, yes, no) => (condition > 0 ? yes : no) ?? 0,
});

/**
 * An empty list gives [0] and not [], since splitting it leaves one empty word, of which Number
 * makes 0. That is neither a view box nor a pair of sizes, so the defaults apply.
 */
const numbersOf = (list: string): number[] =>
  list
    .trim()
    .split(/[\s,]+/)
    .map(Number);

/**
 * Here a minus is a word of its own, so that 5-3 becomes 5, - and 3; pathToken keeps it with the
 * number, because paths have values but no operators.
 */
const token = /\?[\w.-]+|\$\d+|[a-z_]\w*|\d*\.?\d+(?:e[+-]?\d+)?|[-+*/(),]/gi;
const pathToken = /\?[\w.-]+|\$\d+|[a-z]+|-?\d*\.?\d+(?:e[+-]?\d+)?/gi;
const radians = Math.PI / 180;
/** Formulas that refer deeper than this are no drawing. */
const deepest = 100;

/** Works out the outlines of a shape that is described by formulas. */
export class EnhancedPath {
  readonly viewBox: readonly number[];
  private readonly formulas = new Map<string, string>();
  private readonly values = new Map<string, number>();
  private readonly modifiers: readonly number[];
  /** Widths and heights in turn: outlines may have units of their own. */
  private readonly sizes: readonly number[];
  private readonly constants: Readonly<Record<string, number>>;
  private depth = 0;

  constructor(geometry: OdfElement, width: number, height: number) {
    // Logical sizes are hundredths of a millimetre.
    const logical = 2540 / 72;
    const box = numbersOf(geometry.get('svg:viewBox') ?? '');
    const isBox = box.length === 4 && box.every(Number.isFinite) && box[2]! >= 0 && box[3]! >= 0;
    const [left = 0, top = 0, viewWidth = 21_600, viewHeight = 21_600] = isBox ? box : [];
    // What names no size is drawn in the one that the shape has on its page.
    const w = viewWidth || width * logical || 1;
    const h = viewHeight || height * logical || 1;
    this.viewBox = [left, top, w, h];
    this.modifiers = numbersOf(geometry.get('draw:modifiers') ?? '');
    this.sizes = numbersOf(geometry.get('drawooo:sub-view-size') ?? '');
    this.constants = {
      pi: Math.PI,
      left,
      top,
      right: left + w,
      bottom: top + h,
      width: w,
      height: h,
      xstretch: 0,
      ystretch: 0,
      hasstroke: 1,
      hasfill: 1,
      logwidth: width * logical,
      logheight: height * logical,
    };
    for (const equation of geometry.all('draw:equation')) {
      this.formulas.set(equation.get('draw:name') ?? '', equation.get('draw:formula') ?? '0');
    }
  }

  value(word: string): number {
    if (word.startsWith('$')) return this.modifiers[Number(word.slice(1))] || 0;
    if (!word.startsWith('?')) return this.constants[word.toLowerCase()] ?? (Number(word) || 0);
    const name = word.slice(1);
    const known = this.values.get(name);
    if (known !== undefined) return known;
    // A formula that needs itself counts as nothing.
    this.values.set(name, 0);
    // With a = ?b+1 and b = ?a+1, asking for a finds 0 for it inside b, so b becomes 1 and a
    // becomes 2; both then stay.
    const formula = this.formulas.get(name);
    const value = formula === undefined ? 0 : this.evaluate(formula);
    this.values.set(name, value);
    return value;
  }

  private evaluate(formula: string): number {
    const words = formula.match(token) ?? [];
    // The next word to read, shared by the three functions below. sum calls product and product
    // calls factor, so that * and / bind closer than + and -.
    let at = 0;
    const factor = (): number => {
      const word = words[at++];
      if (word === undefined || ++this.depth > deepest) return 0;
      try {
        if (word === '-') return -factor();
        if (word === '+') return factor();
        if (word === '(') {
          const value = sum();
          at++;
          return value;
        }
        if (words[at] !== '(' || !Object.hasOwn(functions, word.toLowerCase())) return this.value(word);
        const values: number[] = [];
        do {
          at++;
          values.push(sum());
        } while (words[at] === ',');
        at++;
        return functions[word.toLowerCase()]!(...values);
      } finally {
        this.depth--;
      }
    };
    const product = (): number => {
      let value = factor();
      // Runs from left to right: 8/4/2 is 1. A divisor of 0 counts as 1, so 6/0 gives 6.
      while (words[at] === '*' || words[at] === '/') {
        if (words[at++] === '*') value *= factor();
        else value /= factor() || 1;
      }
      return value;
    };
    const sum = (): number => {
      let value = product();
      while (words[at] === '+' || words[at] === '-') value += words[at++] === '+' ? product() : -product();
      return value;
    };
    const value = sum();
    return Number.isFinite(value) ? value : 0;
  }

  outlines(data: string): Outline[] {
    const found: Outline[] = [];
    let part = 0;
    // Takes the next pair of sizes. Outlines that stay empty and are dropped count too, so that
    // later ones keep the pair of their place in the data.
    const begin = (): Outline => {
      const [w = 0, h = 0] = this.sizes.slice(part * 2);
      part++;
      return { path: new Path(), viewBox: w > 0 && h > 0 ? [0, 0, w, h] : undefined, isFilled: true, isDrawn: true };
    };
    let outline = begin();
    const finish = (): void => {
      if (!outline.path.isEmpty) found.push(outline);
      outline = begin();
    };
    let command = 'M';
    let numbers: number[] = [];
    const run = (): void => {
      this.draw(outline.path, command, numbers);
      numbers = [];
    };
    for (const word of data.match(pathToken) ?? []) {
      if (!/^[A-Z]$/.test(word)) {
        numbers.push(this.value(word));
        continue;
      }
      // The numbers read so far belong to the command before this one, so they are drawn before it
      // changes or the outline ends.
      run();
      command = word;
      if (word === 'N') finish();
      else if (word === 'F') outline.isFilled = false;
      else if (word === 'S') outline.isDrawn = false;
      else if (word === 'Z') outline.path.close();
    }
    run();
    finish();
    return found;
  }

  private draw(path: Path, command: string, n: readonly number[]): void {
    const last = (): [number, number] => {
      const { points } = path;
      return points.length > 1 ? [points[points.length - 2]!, points[points.length - 1]!] : [0, 0];
    };
    // Repeats a command for each full group of numbers; a rest is left out, so that L with five
    // numbers draws two lines.
    const each = (count: number, act: (values: readonly number[], index: number) => void): void => {
      for (let at = 0; at + count <= n.length; at += count) act(n.slice(at, at + count), at / count);
    };
    // A rounded corner from the last point. From 0,0 to 100,100 along x, the control points are
    // 55.23,0 and 100,44.77.
    const corner = ([x = 0, y = 0]: readonly number[], isAlongX: boolean): void => {
      const [x0, y0] = last();
      const k = 0.5523;
      if (isAlongX) path.curveTo(x0 + (x - x0) * k, y0, x, y - (y - y0) * k, x, y);
      else path.curveTo(x0, y0 + (y - y0) * k, x - (x - x0) * k, y, x, y);
    };
    switch (command) {
      case 'M':
        each(2, ([x, y], index) => (index === 0 ? path.moveTo(x!, y!) : path.lineTo(x!, y!)));
        break;
      case 'L':
        each(2, ([x, y]) => path.lineTo(x!, y!));
        break;
      case 'C':
        each(6, (v) => path.curveTo(v[0]!, v[1]!, v[2]!, v[3]!, v[4]!, v[5]!));
        break;
      case 'Q':
        each(4, (v) => path.quadTo(v[0]!, v[1]!, v[2]!, v[3]!));
        break;
      case 'X':
      case 'Y':
        // X sets out along x and Y along y, and each further pair changes over.
        each(2, (v, index) => corner(v, (command === 'X') === (index % 2 === 0)));
        break;
      case 'T':
      case 'U':
        each(6, (v) => {
          const sweep = (v[5]! - v[4]!) % 360 || 360;
          path.arc(v[0]!, v[1]!, v[2]!, v[3]!, v[4]! * radians, sweep * radians, command === 'T');
        });
        break;
      case 'A':
      case 'B':
      case 'W':
      case 'V':
        each(8, (v) => {
          const [x, y] = [(v[0]! + v[2]!) / 2, (v[1]! + v[3]!) / 2];
          const [rx, ry] = [Math.abs(v[2]! - v[0]!) / 2 || 1, Math.abs(v[3]! - v[1]!) / 2 || 1];
          const start = Math.atan2((v[5]! - y) / ry, (v[4]! - x) / rx);
          const end = Math.atan2((v[7]! - y) / ry, (v[6]! - x) / rx);
          const isForward = command === 'W' || command === 'V';
          // Brings the way between 0 and a full turn, as % keeps the sign: from 0 to 90 degrees is
          // 90 for W and V, but 270 backwards for A and B. No way at all becomes a full turn
          // below.
          const way = (((isForward ? end - start : start - end) % (2 * Math.PI)) + 2 * Math.PI) % (2 * Math.PI);
          path.arc(
            x,
            y,
            rx,
            ry,
            start,
            (isForward ? 1 : -1) * (way || 2 * Math.PI),
            command === 'A' || command === 'W',
          );
        });
        break;
      case 'G':
        each(4, (v) => {
          const [x, y] = last();
          // Makes the given angle one of the ellipse, then places the centre so that the last
          // point lies there. With radii of 50, an angle of 0 and the last point 100,50, the
          // centre is 50,50.
          const start = Math.atan2(v[0]! * Math.sin(v[2]! * radians), v[1]! * Math.cos(v[2]! * radians));
          const [cx, cy] = [x - v[0]! * Math.cos(start), y - v[1]! * Math.sin(start)];
          path.arc(cx, cy, v[0]!, v[1]!, start, v[3]! * radians, true);
        });
    }
  }
}
