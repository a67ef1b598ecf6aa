/*
 * Describes processes, timelines, cycles and pies, each as a function that builds its layout when
 * called. Steps of equal form go through cells, and onGround puts such a row on an arrow. Where
 * places, sizes or angles follow from index and count, staged asks a function for the parts of
 * each step, often with middleOf or slice doing the sums. If such a function also changes shapes,
 * angles or the set of parts with the count, as in Funnel or Pie_Process, staged builds a separate
 * stage for each count instead of sharing one.
 */
import type { LayoutNode } from '../model/LayoutDef.ts';
import { between, each, type NodeLook, node, textNode } from './describe.ts';
import { arrow, oneSize, type Preset, preset, ring } from './families.ts';
import {
  all,
  bare,
  bareLeft,
  cells,
  column,
  details,
  free,
  onGround,
  outline,
  type Parts,
  plain,
  row,
  rule,
  staged,
  title,
} from './parts.ts';

// Processes whose steps have several parts, and those that lie on a shape.

const arrows = { hasArrows: true };
/**
 * The middle of a step when the whole is split evenly, from 0 to 1: step 1 of 4, counted from 0,
 * is at 0.375. The count has to be above 0.
 */
const middleOf = (index: number, count: number): number => (index + 0.5) / count;

/** Steps in lines that break, with arrows from one to the next. */
const bending = (shape: string, ratio: number, params: NodeLook['params']): LayoutNode =>
  node('diagram', {
    alg: 'snake',
    params: { grDir: 'tL', flowDir: 'row', contDir: 'revDir', off: 'off', ...params },
    constr: [
      'node.w = w',
      `node.h = node.w * ${ratio}`,
      'arrow.w = node.w * 0.35',
      'arrow.h = node.w * 0.25',
      'sp = arrow.w',
      oneSize,
    ],
    children: [each('ch', [textNode('node', shape), between([arrow({ constr: [] })])])],
  });

/**
 * Places are parts of the cell in cells, and of the whole diagram in staged. In Basic_Timeline the
 * steps share 0.88 of the width and stop short of the arrow's end: with four, the second text
 * starts at 0.22, is 0.22 wide, and has its dot at 0.33, its middle. In Sub-Step_Process the arrow
 * joins list to name, so both names in joined have to be keys of the parts.
 */
export const processes = {
  Accent_Process: preset(
    3,
    () =>
      cells(
        'row',
        0.8,
        0.25,
        {
          box: outline('roundRect', [0, 0, 0.85, 0.45], { adj: [0.1] }),
          name: title('-rect', [0, 0, 0.85, 0.28]),
          text: details('roundRect', [0.15, 0.28, 0.85, 0.72], { label: 'fgAcc1', adj: [0.1] }),
        },
        null,
        arrows,
      ),
    1,
  ),
  Alternating_Flow: preset(
    3,
    () =>
      cells(
        'row',
        0.8,
        0.2,
        {
          text: details('roundRect', [0, 0, 1, 0.72], { label: 'fgAcc1', adj: [0.1] }),
          name: title('roundRect', [0.15, 0.7, 0.85, 0.3]),
        },
        {
          text: details('roundRect', [0, 0.28, 1, 0.72], { label: 'fgAcc1', adj: [0.1] }),
          name: title('roundRect', [0.15, 0, 0.85, 0.3]),
        },
        arrows,
      ),
    1,
  ),
  Basic_Timeline: preset(3, () =>
    staged(
      12,
      null,
      (index, count) => ({
        dot: plain('ellipse', [0.88 * middleOf(index, count), 0.5, 0.1], { label: 'node1' }),
        text: all('rect', [(0.88 * index) / count, index % 2 ? 0.62 : 0, 0.88 / count, 0.38], bare),
      }),
      () => ({ arrow: plain('notchedRightArrow', [0, 0.3, 1, 0.4]) }),
    ),
  ),
  Chevron_Accent_Process: preset(3, () =>
    cells('row', 0.5, 0.02, {
      arrow: plain('chevron', [0, 0, 0.92, 0.7], { label: 'node1' }),
      box: all('roundRect', [0.24, 0.32, 0.76, 0.68], { label: 'fgAcc1' }),
    }),
  ),
  Chevron_List: preset(
    3,
    () =>
      cells('column', null, 0.12, {
        name: title('homePlate', [0, 0, 0.36, 1]),
        list: row('chevron', [0.34, 0.08, 0.66, 0.84], { label: 'bgAccFollowNode1' }),
      }),
    2,
  ),
  Circle_Accent_Timeline: preset(
    3,
    () =>
      staged(
        12,
        null,
        (index, count) => ({
          ring: plain('donut', [middleOf(index, count), 0.5, Math.min(0.26, 1.2 / count)], { label: 'node1' }),
          name: title('rect', [index / count, 0, 1 / count, 0.33], bare),
          text: details('rect', [index / count, 0.67, 1 / count, 0.33], bareLeft),
        }),
        () => ({ rule: rule([0, 0.5, 1, 0]) }),
      ),
    1,
  ),
  Circle_Arrow_Process: preset(3, () =>
    staged(9, 0.9, (index, count) => {
      // The rounds overlap and fill the height exactly: with three, each is 1.5 / 3.5 = 0.429 high
      // and the middles are at 0.214, 0.5 and 0.786, so the first begins at 0 and the last ends at
      // 1.
      const size = 1.5 / (count + 0.5);
      const y = (index + 0.75) / (count + 0.5);
      // Steps take turns at 0.6 and 0.4 of the width, and the start and end angles change with the
      // side. The text is a box around the same middle, so half its width and height are taken
      // off.
      return {
        arrow: plain('circularArrow', [index % 2 ? 0.4 : 0.6, y, size], {
          label: 'node1',
          adj: [0.11, 20, index % 2 ? 140 : 40, index % 2 ? 320 : 220, 0.125],
        }),
        text: all('rect', [(index % 2 ? 0.4 : 0.6) - size * 0.3, y - size * 0.14, size * 0.6, size * 0.28], {
          ...bare,
          z: 20,
        }),
      };
    }),
  ),
  Circular_Bending_Process: preset(6, () => bending('ellipse', 1, {})),
  Continuous_Arrow_Process: preset(3, () =>
    onGround(
      { arrow: plain('rightArrow', [0, 0, 1, 1], { label: 'node1' }) },
      [0.05, 0.28, 0.78, 0.44],
      cells('row', null, 0.08, { text: all('-rect', [0, 0, 1, 1]) }, null, { name: 'items' }),
    ),
  ),
  Converging_Text: preset(
    1,
    () =>
      cells('row', 0.6, 0.1, {
        list: column('rect', [0, 0, 0.42, 1], bareLeft),
        arrow: plain('rightArrow', [0.45, 0.38, 0.14, 0.24], { label: 'sibTrans2D1' }),
        name: title('ellipse', [0.62, 0.18, 0.38, 0.64]),
      }),
    3,
  ),
  Descending_Process: preset(4, () =>
    staged(
      9,
      1.5,
      (index, count) => ({
        dot: plain('ellipse', [0.16 + 0.6 * middleOf(index, count), 0.14 + 0.64 * middleOf(index, count), 0.06], {
          label: 'fgAcc1',
        }),
        text: all(
          'rect',
          [0.24 + 0.56 * middleOf(index, count), 0.58 * middleOf(index, count), 0.2, 0.56 / count],
          bareLeft,
        ),
      }),
      () => ({ arrow: plain('rightArrow', [0.02, 0.36, 0.86, 0.24], { label: 'node1', rot: 35 }) }),
    ),
  ),
  Detailed_Process: preset(
    3,
    () =>
      cells(
        'row',
        1.1,
        0.2,
        {
          name: title('rect', [0, 0, 1, 0.22], bare),
          list: column('rect', [0, 0.25, 1, 0.75], { label: 'node1' }),
        },
        null,
        arrows,
      ),
    2,
  ),
  Funnel: preset(4, () =>
    staged(
      4,
      1.2,
      (index, count): Parts => {
        // The last item is what comes out below, the others are balls in the funnel. A single item
        // is therefore the result, with no ball above it.
        if (index === count - 1) return { result: all('rect', [0.2, 0.84, 0.6, 0.16], bare) };
        // There are places for three balls, which is enough for the four items that staged is
        // given. A higher limit needs more places here, as taking x and y from a missing one would
        // throw.
        const [x, y] = [
          [0.5, 0.42],
          [0.38, 0.2],
          [0.6, 0.16],
        ][index]!;
        return { ball: all('ellipse', [x!, y!, 0.25]) };
      },
      () => ({
        funnel: plain('funnel', [0.22, 0.02, 0.56, 0.68]),
        arrow: plain('downArrow', [0.45, 0.72, 0.1, 0.1], { label: 'sibTrans2D1' }),
      }),
    ),
  ),
  Gear: preset(3, () =>
    staged(3, 1.2, (index) => {
      // One fixed gear for each index, whatever the count, so the limit of three in staged has to
      // match this table.
      const [shape, x, y, size] = (
        [
          ['gear9', 0.64, 0.69, 0.6],
          ['gear6', 0.3, 0.5, 0.44],
          ['gear6', 0.5, 0.21, 0.4],
        ] as const
      )[index as 0 | 1 | 2];
      return { gear: all(shape, [x, y, size]) };
    }),
  ),
  Increasing_Arrows_Process: preset(
    3,
    () =>
      staged(5, null, (index, count) => {
        // Each arrow starts further right and lower, and runs to the right side: with five steps,
        // the third starts at 0.4, 0.2 and is 0.6 wide.
        const [left, top] = [index / count, (0.5 * index) / count];
        // The text loses in height what top adds, so all texts end at 0.93.
        return {
          arrow: title('rightArrow', [left, top, 1 - left, 0.34], { params: { parTxLTRAlign: 'l' } }),
          text: details('rect', [left, top + 0.27, 0.92 / count, 0.66 - top], { label: 'fgAcc1' }),
        };
      }),
    1,
  ),
  Increasing_Circle_Process: preset(
    3,
    () =>
      staged(11, null, (index, count) => {
        const size = Math.min(0.24, 0.7 / count);
        const x = (index + 0.24) / count;
        // The part of the ring that is filled: for the second of four steps 0.5, which gives a
        // chord from 0 to 179.95 degrees, the lower half, as 90 points down. For the last step it
        // runs from -90 to 269.9. With 180 instead of 179.9 its two ends would be the same angle.
        const full = (index + 1) / count;
        return {
          ring: plain('ellipse', [x, 0.12, size], { label: 'bgAccFollowNode1' }),
          level: plain('chord', [x, 0.12, size * 0.86], { label: 'node1', adj: [90 - 180 * full, 90 + 179.9 * full] }),
          name: title('rect', [x + 0.22 / count, 0, 0.52 / count, 0.24], bareLeft),
          text: details('rect', [x + 0.22 / count, 0.28, 0.52 / count, 0.72], bareLeft),
        };
      }),
    1,
  ),
  Interconnected_Block_Process: preset(
    3,
    () =>
      staged(9, null, (index, count) => {
        // Rises evenly from 0.4 to 0: with three steps 0.4, 0.2 and 0. Math.max keeps a single
        // step from dividing 0 by 0, so it stays at 0.4. The text below the name takes the rest of
        // the height down to 1.
        const top = 0.4 - (0.4 * index) / Math.max(count - 1, 1);
        return {
          text: details('rect', [index / count, top + 0.14, 1 / count, 0.86 - top]),
          name: title('rect', [index / count, top, 1 / count, 0.14]),
        };
      }),
    1,
  ),
  Phased_Process: preset(
    3,
    () =>
      cells('row', null, 0.06, {
        ground: plain('roundRect', [0, 0, 1, 0.78], { adj: [0.08] }),
        list: column('ellipse', [0.12, 0.05, 0.76, 0.68], { label: 'node1' }),
        name: title('homePlate', [0, 0.82, 1, 0.18]),
      }),
    2,
  ),
  Pie_Process: preset(
    3,
    () =>
      staged(7, null, (index, count) => {
        // The size is a part of the height; as this diagram has no ratio, staged also limits
        // rounds by the width.
        const size = Math.min(0.3, 0.8 / count);
        const x = (index + 0.3) / count;
        // The slice starts at the top, 270 degrees, and grows clockwise with the steps: of four,
        // the first ends at 359.9 and the last at 629.9. The missing 0.1 keeps the last one from
        // ending at the angle where it began.
        return {
          ring: plain('ellipse', [x, 0.16, size]),
          slice: plain('pie', [x, 0.16, size * 0.8], {
            label: 'node1',
            adj: [270, 269.9 + (360 * (index + 1)) / count],
          }),
          name: title('rect', [(index + 0.1) / count, 0.36, 0.26 / count, 0.64], {
            label: 'revTx',
            rot: 270,
            params: { autoTxRot: 'none' },
          }),
          text: details('rect', [(index + 0.58) / count, 0, 0.4 / count, 1], bareLeft),
        };
      }),
    1,
  ),
  Random_to_Result_Process: preset(3, () =>
    staged(9, null, (index, count): Parts => {
      const [left, width] = [index / count, 1 / count];
      const last = index === count - 1;
      // Here x is a part of the column of this step, while y and size are parts of the height of
      // the diagram.
      const dot = (x: number, y: number, size: number): Parts[string] =>
        plain('ellipse', [left + width * x, y, size], { label: 'node1' });
      // This comes before any use of last, so a single item is shown as the scattered start and
      // not as the result.
      if (index === 0)
        return {
          one: dot(0.14, 0.24, 0.07),
          two: dot(0.36, 0.16, 0.1),
          three: dot(0.6, 0.24, 0.05),
          four: dot(0.72, 0.7, 0.08),
          five: dot(0.28, 0.78, 0.06),
          six: dot(0.5, 0.84, 0.05),
          box: all('rect', [left, 0.32, width * 0.8, 0.34], bare),
        };
      // The arrow stands before its own column, in the fifth of the previous one that its box
      // leaves free: from 0.16 to 0.02 of a column left of the border.
      return {
        arrow: plain('chevron', [left - width * 0.16, 0.34, width * 0.14, 0.32], { label: 'sibTrans2D1' }),
        // What the data keep of a shape belongs to its name: the last one looks different.
        ...(last
          ? { result: all('ellipse', [left + width * 0.5, 0.5, Math.min(0.9, 1.4 / count)]) }
          : { box: all('rect', [left, 0.2, width * 0.8, 0.6], bare) }),
      };
    }),
  ),
  Staggered_Process: preset(3, () =>
    staged(6, null, (index, count) => ({
      box: all('roundRect', [(0.2 * index) / Math.max(count - 1, 1), index / count, 0.8, 0.88 / count], {
        params: { parTxLTRAlign: 'l' },
      }),
      ...(index < count - 1 && {
        arrow: plain(
          'downArrow',
          [0.7 + (0.2 * index) / Math.max(count - 1, 1), (index + 0.64) / count, 0.08, 0.5 / count],
          { label: 'fgAcc1', z: 20 },
        ),
      }),
    })),
  ),
  'Sub-Step_Process': preset(
    2,
    () =>
      cells(
        'row',
        0.7,
        0.15,
        {
          name: title('ellipse', [0, 0.15, 0.49, 0.7]),
          list: column('rect', [0.55, 0, 0.45, 1], bareLeft),
        },
        null,
        { hasArrows: true, joined: ['list', 'name'] },
      ),
    3,
  ),
  Upward_Arrow: preset(3, () =>
    staged(
      5,
      1.6,
      (index, count) => {
        const way = middleOf(index, count);
        // The power makes the path climb fast at first and then flatten: with two items the dots
        // are at 0.28, 0.548 and at 0.64, 0.276.
        const [x, y] = [0.1 + 0.72 * way, 0.76 - 0.6 * way ** 0.75];
        // The dots grow along the way. The height of a text is what remains below its top, so all
        // texts end at 1. Their width stays 0.01 below the distance of two dots, 0.72 / count, so
        // that neighbours don't meet.
        return {
          dot: plain('ellipse', [x, y, 0.04 + 0.07 * way], { label: 'node1' }),
          text: all(
            'rect',
            [x + 0.02, y + 0.05 + 0.12 * way, Math.min(0.26, 0.72 / count - 0.01), 0.95 - 0.12 * way - y],
            {
              label: 'revTx',
              params: { parTxLTRAlign: 'l', txAnchorVert: 't' },
            },
          ),
        };
      },
      () => ({ arrow: plain('swooshArrow', [0, 0, 1, 1]) }),
    ),
  ),
  Vertical_Bending_Process: preset(6, () => bending('roundRect', 0.6, { flowDir: 'col' })),

  Continuous_Cycle: preset(5, () => ring('roundRect', 0.5, {}, { label: 'bgShp', params: { connRout: 'longCurve' } })),
  Multidirectional_Cycle: preset(3, () =>
    ring('roundRect', 0.5, {}, { label: 'sibTrans1D1', params: { dim: '1D', begSty: 'arr', endSty: 'arr' } }),
  ),
  Segmented_Cycle: preset(3, () => staged(7, 1, (index, count) => slice(index, count, 0.03))),
  Basic_Pie: preset(3, () => staged(7, 1, (index, count) => slice(index, count, 0))),
  Cycle_Matrix: preset(
    4,
    () =>
      staged(4, 1.5, (index) => {
        // The items go clockwise from the upper left: 1 and 2 are on the right, 2 and 3 below.
        const isRight = index === 1 || index === 2;
        const isLow = index > 1;
        // Angles count clockwise from the right, so the quarter from 180 to 270 is the upper left
        // one, that of item 0.
        const start = [180, 270, 0, 90][index]!;
        // A slice covers the inner corner of its text box, so free keeps room on the side that
        // faces the middle. The slices are moved by 0.008 of the width and 0.012 of the height,
        // which is the same distance at a ratio of 1.5 and makes the gaps equal.
        return {
          text: details('roundRect', [isRight ? 0.62 : 0, isLow ? 0.68 : 0, 0.38, 0.32], {
            label: 'fgAcc1',
            constr: free(isRight ? 'l' : 'r', 0.34),
          }),
          slice: outline('pie', [0.5 + (isRight ? 0.008 : -0.008), 0.5 + (isLow ? 0.012 : -0.012), 0.76], {
            adj: [start, start + 90],
            z: 20,
          }),
          name: title('-rect', [isRight ? 0.52 : 0.29, isLow ? 0.53 : 0.25, 0.19, 0.22]),
        };
      }),
    1,
  ),
} satisfies Readonly<Record<string, Preset>>;

/** A slice of a round, which may be drawn away from its middle. */
function slice(index: number, count: number, away: number): Parts {
  // The first slice starts at the top and the others follow clockwise: of four, the first goes
  // from 270 to 360 degrees and has its middle at 315, to the upper right. One distance serves for
  // x and y alike, which needs the ratio of 1 that both callers give to staged.
  const turn = 360 / count;
  const start = 270 + turn * index;
  const middle = ((start + turn / 2) * Math.PI) / 180;
  const [cos, sin] = [Math.cos(middle), Math.sin(middle)];
  // A slice that is moved outwards gets smaller by as much, so its outer edge still reaches 0.5
  // and stays in the room.
  const radius = 0.5 - away;
  // Texts stand around the middle of their slices.
  const reach = (radius * 2 * count * Math.sin(Math.PI / count)) / (3 * Math.PI);
  // Up to five slices the text is 0.34 wide; with seven it shrinks to 0.277. The distance reach is
  // that of the centre of gravity of a slice: 0.3 for a quarter of radius 0.5, and practically 0
  // for a full round, whose text stands in the middle.
  const [wide, high] = [Math.min(0.34, 1.1 / count + 0.12), 0.2];
  // The end stays 0.01 degrees short, as a single slice would otherwise end at the angle where it
  // starts. The text is moved back by half its size, because boxes are placed by their corner and
  // the slice by its middle.
  return {
    slice: outline('pie', [0.5 + cos * away, 0.5 + sin * away, 2 * radius], { adj: [start, start + turn - 0.01] }),
    text: all('-rect', [0.5 + cos * (away + reach) - wide / 2, 0.5 + sin * (away + reach) - high / 2, wide, high]),
  };
}
