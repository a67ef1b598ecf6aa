/*
 * Lays out SVG text in two passes. The first walks the element and its spans and gathers runs of
 * one style into lines, where a new line begins at each given x or y; the second draws each line.
 * Drawing has to wait because the anchor shifts a line by its whole width, which is known only
 * after all its runs are measured. The list of lines and the note whether the last text ended with
 * a space are shared by the whole walk, so spaces collapse across element borders too.
 */
import { Path } from '../../drawing/Path.ts';
import type { Paint, Surface, TextFont } from '../../drawing/Surface.ts';
import type { SvgNode } from './SvgNode.ts';
import { readLength, type Style } from './svgStyle.ts';

interface TextTools {
  surface: Surface;
  styleOf(node: SvgNode, outer: Style): Style;
  paintOf(style: Style): Paint | undefined;
  viewWidth: number;
  viewHeight: number;
}

/**
 * A piece of text in one style. Its dx and dy move it away from where the run before it ended.
 */
interface Run {
  text: string;
  style: Style;
  font: TextFont;
  width: number;
  dx: number;
  dy: number;
}

/** Text from one given place on: it is aligned as a whole. */
interface Line {
  x: number;
  y: number;
  runs: Run[];
}

const generic: Readonly<Record<string, string>> = {
  'sans-serif': 'Arial',
  'system-ui': 'Arial',
  serif: 'Times New Roman',
  monospace: 'Courier New',
};

/**
 * A missing attribute gives an empty list, so a missing index tells "no place given" apart from 0.
 * With a whole of 200, "5, 10%" gives 5 and 20.
 */
const lengths = (text: string | undefined, whole: number): number[] =>
  (text?.trim().split(/[\s,]+/) ?? []).map((item) => readLength(item, whole) ?? 0);

function fontOf(style: Style): TextFont {
  // Only the first family counts, without its quotes: "'Open Sans', serif" gives Open Sans.
  const family = (style['font-family'] ?? 'serif')
    .split(',')[0]!
    .trim()
    .replace(/^['"]|['"]$/g, '');
  const weight = style['font-weight'] ?? '';
  return {
    name: generic[family.toLowerCase()] ?? family,
    size: readLength(style['font-size'], 16) ?? 16,
    bold: weight === 'bold' || weight === 'bolder' || Number(weight) >= 600,
    italic: /italic|oblique/.test(style['font-style'] ?? ''),
  };
}

/** Sets the text of an element and of all below it, line by line. */
export function drawSvgText(node: SvgNode, style: Style, tools: TextTools): void {
  const lines: Line[] = [];
  // Starts as true so that white space before the first letter is dropped.
  let endsWithSpace = true;

  const add = (text: string, own: Style, dx: number, dy: number): void => {
    let shown = text;
    if (own['xml:space'] !== 'preserve') {
      shown = text.replace(/\s+/g, ' ');
      // "a " followed by " b" in the next span becomes "a b", with one space.
      if (endsWithSpace) shown = shown.trimStart();
    }
    if (!shown) return;
    endsWithSpace = shown.endsWith(' ');
    const font = fontOf(own);
    const width = tools.surface.measureText(shown, font);
    // Relies on startLine having run before, so that there is a last line.
    lines.at(-1)!.runs.push({ text: shown, style: own, font, width, dx, dy });
  };

  const walk = (element: SvgNode, own: Style): void => {
    const { attributes } = element;
    const [xs, ys] = [lengths(attributes['x'], tools.viewWidth), lengths(attributes['y'], tools.viewHeight)];
    const [dxs, dys] = [lengths(attributes['dx'], tools.viewWidth), lengths(attributes['dy'], tools.viewHeight)];
    const startLine = (index: number): void => {
      const last = lines.at(-1);
      // Without a place of its own, an element goes on in the current line; only the very first
      // call makes a line regardless.
      if (last && xs[index] === undefined && ys[index] === undefined) return;
      endsWithSpace = true;
      // Where the text so far ends before any alignment: x 10 with runs 30 and 20 wide, the second
      // shifted by 5, gives 65. It serves as x when only y is given.
      const end = last ? last.x + last.runs.reduce((sum, { width, dx }) => sum + width + dx, 0) : 0;
      lines.push({ x: xs[index] ?? end, y: ys[index] ?? last?.y ?? 0, runs: [] });
    };
    startLine(0);
    let isFirst = true;
    for (const child of element.children) {
      if (typeof child !== 'string') {
        if (child.name === 'tspan' || child.name === 'a' || child.name === 'textPath')
          walk(child, tools.styleOf(child, own));
        continue;
      }
      const isByLetter = xs.length > 1 || ys.length > 1 || dxs.length > 1;
      // With several places, each letter becomes a part of its own. Array.from splits by code
      // points, so a surrogate pair stays whole.
      const parts = isByLetter ? Array.from(child.trim()) : [child];
      parts.forEach((part, index) => {
        if (index > 0) startLine(index);
        const isShifted = isFirst || index > 0;
        add(part, own, (isShifted && dxs[index]) || 0, (isShifted && dys[index]) || 0);
        // The element's first shift remains available until a part with something visible has been
        // added.
        isFirst &&= part.trim() === '';
      });
    }
  };
  walk(node, style);
  for (const line of lines) drawLine(line, tools);
}

function drawLine({ x, y, runs }: Line, { surface, paintOf }: TextTools): void {
  const width = runs.reduce((sum, run) => sum + run.width + run.dx, 0);
  const anchor = runs[0]?.style['text-anchor'];
  // The anchor of the first run holds for the whole line: x 100 and a width of 40 start at 80 for
  // "middle" and at 60 for "end".
  let at = x - (anchor === 'middle' ? width / 2 : anchor === 'end' ? width : 0);
  let base = y;
  for (const run of runs) {
    at += run.dx;
    // A vertical shift adds up and stays in force for the runs after it.
    base += run.dy;
    const paint = paintOf(run.style);
    if (paint) {
      const { size } = run.font;
      const baseline = run.style['dominant-baseline'] ?? '';
      // drawText gets a baseline, so other alignments push the text down: "middle" at size 20
      // moves it by 7.
      const drop = /middle|central/.test(baseline)
        ? size * 0.35
        : /hanging|text-before/.test(baseline)
          ? size * 0.8
          : 0;
      surface.drawText(run.text, at, base + drop, run.font, paint);
      const decoration = run.style['text-decoration'] ?? '';
      const rule = (offset: number): void =>
        surface.fill(new Path().rectangle(at, base + drop + offset * size, run.width, size * 0.06), paint);
      if (decoration.includes('underline')) rule(0.1);
      if (decoration.includes('line-through')) rule(-0.3);
    }
    // Advances even without paint, so that unpainted text still takes up its room.
    at += run.width;
  }
}
