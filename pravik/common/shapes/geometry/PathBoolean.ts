import type { Contour, ContourPoint } from '../create/contours.ts';

// Outlines are joined and cut by a library of its own, which comes when the first ones are.

export const pathOperations = ['unite', 'intersect', 'subtract', 'exclude', 'divide'] as const;
export type PathOperation = (typeof pathOperations)[number];
/** All contours of one outline. Its inner ones are holes. */
export type Outline = readonly Contour[];

/** Less than this, in square millimetres, is what rounding leaves over. */
const leastArea = 1e-3;

type Core = typeof import('paper/dist/paper-core');
let core: Promise<Core> | null = null;

/** Loads the library. What did not come is asked for again. */
export function loadPathBoolean(): Promise<PathBoolean> {
  core ??= import('paper/dist/paper-core').then(({ default: library }) => {
    library.setup(new library.Size(1, 1));
    return library;
  });
  return core.then(
    (library) => new PathBoolean(library),
    (error: unknown) => {
      core = null;
      throw error;
    },
  );
}

/** Joins and cuts outlines; curves stay curves. */
export class PathBoolean {
  constructor(private readonly core: Core) {}

  /**
   * Takes the first outline with the second, the result with the third, and so on: one outline, or none. To divide them
   * gives each part into which they cut each other.
   */
  combine(outlines: readonly Outline[], operation: PathOperation): Outline[] {
    const [first, ...others] = outlines.map((outline) => this.itemOf(outline));
    if (!first) return [];
    const results =
      operation === 'divide'
        ? this.divide([first, ...others])
        : [others.reduce((result, other) => result[operation](other, { insert: false }), first)];
    return results.map((item) => this.contoursOf(item)).filter((outline) => outline.length > 0);
  }

  private itemOf(outline: Outline): paper.PathItem {
    const { Path, CompoundPath, Segment } = this.core;
    const children = outline.map(({ points }) => {
      const segments = points.map((point) => {
        const { x, y, before, after } = point;
        const way = (to: ContourPoint['before']): [number, number] => (to ? [to.x - x, to.y - y] : [0, 0]);
        return new Segment({ point: [x, y], handleIn: way(before), handleOut: way(after) });
      });
      return new Path({ segments, closed: true, insert: false });
    });
    const item = new CompoundPath({ children, insert: false, fillRule: 'nonzero' });
    // A line that crosses itself covers an area all the same.
    return item.unite(undefined as never, { insert: false });
  }

  private divide(items: readonly paper.PathItem[]): paper.PathItem[] {
    const options = { insert: false };
    let parts: paper.PathItem[] = [];
    let covered: paper.PathItem | null = null;
    for (const item of items) {
      parts = parts.flatMap((part) => [part.subtract(item, options), part.intersect(item, options)]);
      parts.push(covered ? item.subtract(covered, options) : item);
      covered = covered ? covered.unite(item, options) : item;
    }
    return parts.flatMap((part) => this.islandsOf(part));
  }

  private pathsOf(item: paper.PathItem): paper.Path[] {
    const { Path } = this.core;
    // Holes run the other way round, whatever rule fills them.
    const clean = item.reorient(true, true) as paper.PathItem;
    const paths = clean instanceof Path ? [clean] : clean.children;
    return paths
      .filter((path): path is paper.Path => path instanceof Path)
      .filter((path) => path.segments.length > 1 && Math.abs(path.area) > leastArea);
  }

  /** The parts of an outline that don't hang together, each with its holes. */
  private islandsOf(item: paper.PathItem): paper.PathItem[] {
    const { CompoundPath } = this.core;
    const paths = this.pathsOf(item);
    const holes = paths.filter((path) => !path.clockwise);
    return paths
      .filter((path) => path.clockwise)
      .map((outer) => {
        const own = holes.filter((hole) => outer.contains(hole.interiorPoint));
        const children = [outer, ...own].map((path) => path.clone({ insert: false }));
        return new CompoundPath({ children, insert: false });
      });
  }

  private contoursOf(item: paper.PathItem): Contour[] {
    return this.pathsOf(item).map(({ segments }) => ({
      isClosed: true,
      points: segments.map(({ point: { x, y }, handleIn, handleOut }) => {
        const handle = ({ x: dx, y: dy }: paper.Point): ContourPoint['before'] =>
          Math.hypot(dx, dy) > 1e-6 ? { x: x + dx, y: y + dy } : null;
        return { x, y, before: handle(handleIn), after: handle(handleOut) };
      }),
    }));
  }
}
