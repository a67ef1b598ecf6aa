/*
 * Turns the tree that treeOf builds from a chart's data into nested rectangles or concentric ring
 * segments, painted parent before child. Both drawings walk that tree recursively and ask the
 * caller for looks and texts, passing the number of roots at each depth. Treemap children are
 * dealt out afresh over the room of their parent, so they fill it whatever their sum. Sunburst
 * children keep angles measured against the total of the roots, so a smaller sum leaves a gap.
 */
import { st_parentlabellayout } from '../../base/codes/binary/chartBinary.ts';
import type { Box, Look } from './ChartPicture.ts';
import type { ChartText } from './ChartText.ts';
import type { DrawingTools } from './drawing.ts';
import { type ExtendedValues, type TreeNode, treeOf } from './extendedData.ts';

// Parts of a whole that have parts themselves: as tiles, or as rings.

export interface Labelled {
  readonly data: ExtendedValues;
  text(node: TreeNode): ChartText | null;
  /** The name of a part that has parts itself, and where it stands: one of `st_parentlabellayout`. */
  parentText(node: TreeNode): ChartText | null;
  /**
   * Read by the treemap alone; the sunburst labels parents and leaves alike through text.
   */
  readonly layout: number;
}
type LookOf = (node: TreeNode, count: number) => Look;

const padding = 0.8;

/**
 * Deals a box out to nodes in proportion to their values, in strips along its shorter side. A strip takes tiles as long as
 * that makes them more like squares.
 */
export function tilesOf(nodes: readonly TreeNode[], box: Box): [TreeNode, Box][] {
  const total = nodes.reduce((sum, { value }) => sum + value, 0);
  // Written this way round, the test also turns away a NaN total, not just zero or less.
  if (!(total > 0)) return [];
  const unit = (box.w * box.h) / total;
  const tiles: [TreeNode, Box][] = [];
  let { x, y, w, h } = box;
  let at = 0;
  while (at < nodes.length) {
    const length = Math.min(w, h);
    // The others are too small to be seen.
    if (!(length > 0)) break;
    // The largest ratio of long to short side if the strip took this many tiles; 1 is a square.
    const worst = (count: number): number => {
      const areas = nodes.slice(at, at + count).map(({ value }) => value * unit);
      const thickness = areas.reduce((sum, area) => sum + area, 0) / length;
      return Math.max(...areas.map((area) => Math.max(thickness ** 2 / area, area / thickness ** 2)));
    };
    let count = 1;
    // Nodes are taken in the order given, and a tie still lengthens the strip. Values 4, 2, 2 in a
    // box of 8 by 4 have areas 16, 8, 8: the first stands alone, as a second would worsen 1 to
    // 4.5. In the 4 by 4 left over, the last two share a strip, since both counts give 2.
    while (at + count < nodes.length && worst(count + 1) <= worst(count)) count++;
    const strip = nodes.slice(at, at + count);
    const thickness = (strip.reduce((sum, { value }) => sum + value, 0) * unit) / length;
    let start = 0;
    for (const node of strip) {
      const size = (node.value * unit) / thickness;
      tiles.push([
        node,
        w > h ? { x, y: y + start, w: thickness, h: size } : { x: x + start, y, w: size, h: thickness },
      ]);
      start += size;
    }
    if (w > h) [x, w] = [x + thickness, w - thickness];
    else [y, h] = [y + thickness, h - thickness];
    at += count;
  }
  return tiles;
}

export function drawTreemap({ picture, box }: DrawingTools, labelled: Labelled, lookOf: LookOf): void {
  const roots = treeOf(labelled.data);
  const put = (text: ChartText | null, tile: Box): ChartText | null => {
    // Fitting comes first because it may change the size that the next line tests.
    text?.fit(tile.w - 2 * padding);
    if (!text || text.w > tile.w || text.h > tile.h) return null;
    return text.centre(tile.x + padding + text.w / 2, tile.y + padding + text.h / 2);
  };
  const draw = (nodes: readonly TreeNode[], room: Box, isTop: boolean): void => {
    for (const [node, tile] of tilesOf(nodes, room)) {
      if (!node.children.length) {
        picture.path(lookOf(node, roots.length), (path) => path.rectangle(tile.x, tile.y, tile.w, tile.h));
        const text = put(labelled.text(node), tile);
        if (text) picture.text(text);
        continue;
      }
      // The topmost parts are named: in a band above theirs, or over them.
      const name = isTop && labelled.layout !== st_parentlabellayout.none ? put(labelled.parentText(node), tile) : null;
      const isBanner = name !== null && labelled.layout === st_parentlabellayout.banner;
      // At least half of the tile stays for the children: a name 4 high in a tile 10 high gets 5,
      // not 5.6.
      const height = isBanner ? Math.min(tile.h / 2, name.h + 2 * padding) : 0;
      if (isBanner) picture.path(lookOf(node, roots.length), (path) => path.rectangle(tile.x, tile.y, tile.w, height));
      draw(node.children, { ...tile, y: tile.y + height, h: tile.h - height }, false);
      // Painted after the children, whose tiles would otherwise cover an overlapping name.
      if (name) picture.text(name);
    }
  };
  draw(roots, box, true);
}

const depthOf = (nodes: readonly TreeNode[]): number =>
  nodes.length ? 1 + Math.max(...nodes.map(({ children }) => depthOf(children))) : 0;

export function drawSunburst({ picture, box }: DrawingTools, labelled: Labelled, lookOf: LookOf): void {
  const roots = treeOf(labelled.data);
  const total = roots.reduce((sum, { value }) => sum + value, 0);
  // The extra ring is the hole in the middle, as levels start at 1: a radius of 60 with two levels
  // gives rings from 20 to 40 and 40 to 60.
  const ring = Math.min(box.w, box.h) / 2 / (depthOf(roots) + 1);
  const [x, y] = [box.x + box.w / 2, box.y + box.h / 2];
  const draw = (nodes: readonly TreeNode[], level: number, first: number): void => {
    let start = first;
    for (const node of nodes) {
      const sweep = (node.value / total) * 2 * Math.PI;
      const [inner, outer, end] = [ring * level, ring * (level + 1), start + sweep];
      const from = start;
      picture.path(lookOf(node, roots.length), (path) => {
        path.move(x + inner * Math.cos(from), y + inner * Math.sin(from));
        path.line(x + outer * Math.cos(from), y + outer * Math.sin(from));
        path.arc(x, y, outer, outer, from, sweep);
        path.line(x + inner * Math.cos(end), y + inner * Math.sin(end));
        // Runs backwards, so that the outline returns to where it began.
        path.arc(x, y, inner, inner, end, -sweep);
        path.close();
      });
      draw(node.children, level + 1, start);
      const text = labelled.text(node)?.fit(ring - padding);
      const angle = start + sweep / 2;
      const middle = (inner + outer) / 2;
      // The arc at mid-ring limits the height, with padding as tolerance only while the text is no
      // higher than the ring.
      if (text && text.h <= Math.max(ring, sweep * middle) && text.h <= sweep * middle + padding)
        picture.text(text.centre(x + middle * Math.cos(angle), y + middle * Math.sin(angle)));
      start = end;
    }
  };
  if (total > 0) draw(roots, 1, -Math.PI / 2);
}
