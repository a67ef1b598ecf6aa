import { type XmlElement, xml } from '../xml/XmlElement.ts';

export type Point = readonly [x: number, y: number];

/** How many points each command takes, and its name today. Some count from the point before. */
const commands: Readonly<Record<string, readonly [name: string, points: number, isRelative: boolean]>> = {
  m: ['a:moveTo', 1, false],
  t: ['a:moveTo', 1, true],
  l: ['a:lnTo', 1, false],
  r: ['a:lnTo', 1, true],
  c: ['a:cubicBezTo', 3, false],
  v: ['a:cubicBezTo', 3, true],
};

const largest = 2 ** 31 - 1;

/** Files may hold any number; those beyond the largest would keep other programs from opening what is saved. */
const whole = (value: number, least = -largest): number => Math.round(Math.min(Math.max(value, least), largest)) || 0;

const pointElement = ([x, y]: Point): XmlElement => xml('a:pt', { x: whole(x), y: whole(y) });

const freeForm = (size: Point, steps: readonly XmlElement[]): XmlElement =>
  xml(
    'a:custGeom',
    {},
    xml('a:avLst'),
    xml('a:gdLst'),
    xml('a:ahLst'),
    xml('a:cxnLst'),
    xml('a:rect', { l: 'l', t: 't', r: 'r', b: 'b' }),
    xml('a:pathLst', {}, xml('a:path', { w: whole(size[0], 0), h: whole(size[1], 0) }, steps)),
  );

/** A line from point to point. */
export const lineThrough = (points: readonly Point[], size: Point): XmlElement =>
  freeForm(
    size,
    points.map((point, index) => xml(index ? 'a:lnTo' : 'a:moveTo', {}, pointElement(point))),
  );

/** What somebody has drawn by hand; nothing for paths with arcs or formulas. */
export function drawnPath(path: string, [left, top]: Point, size: Point): XmlElement | undefined {
  const steps: XmlElement[] = [];
  let last: Point = [0, 0];
  for (const [, name = '', rest = ''] of path.toLowerCase().matchAll(/(n[fs]|[a-z])([^a-z]*)/g)) {
    if (name === 'x') steps.push(xml('a:close'));
    if (/^(x|e|nf|ns)$/.test(name)) continue;
    const command = commands[name];
    if (!command || rest.includes('@')) return undefined;
    const [element, count, isRelative] = command;
    // A number that is left out is zero.
    const numbers = rest
      .trim()
      .split(/\s*,\s*|\s+/)
      .map(Number);
    if (numbers.some(Number.isNaN) || numbers.length % (count * 2)) return undefined;
    for (let at = 0; at < numbers.length; at += count * 2) {
      const [x, y] = isRelative ? last : [-left, -top];
      const points = Array.from(
        { length: count },
        (_, index): Point => [x + numbers[at + index * 2]!, y + numbers[at + index * 2 + 1]!],
      );
      steps.push(xml(element, {}, points.map(pointElement)));
      last = points.at(-1)!;
    }
  }
  return steps.length > 1 ? freeForm(size, steps) : undefined;
}
