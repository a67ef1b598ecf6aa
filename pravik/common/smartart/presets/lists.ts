/*
 * Describes lists whose items consist of several parts, such as a name, a rule and a column of
 * details. Most entries give cells or staged a set of named parts placed by fractions of the
 * surrounding space; staged calls back with index and count, so positions can depend on how many
 * items there are. The hierarchy list is instead assembled from nodes directly, with its sizes set
 * at the diagram and reaching into the branches by node name.
 */
import type { LayoutNode } from '../model/LayoutDef.ts';
import { each, node, textNode } from './describe.ts';
import { elbow, type Preset, preset } from './families.ts';
import {
  all,
  bare,
  bareLeft,
  cells,
  column,
  details,
  free,
  image,
  outline,
  plain,
  row,
  rule,
  staged,
  title,
} from './parts.ts';

// Lists whose items have several parts.

/** An item with those below it in a column: lines lead from under its start to each of them. */
const listBelow = (): LayoutNode =>
  node('branch', {
    alg: 'hierRoot',
    params: { hierAlign: 'tL' },
    children: [
      node('root', {
        alg: 'composite',
        constr: ['name.w = w', 'name.h = h', 'stem.w = w * 0.2', 'stem.h = h'],
        children: [textNode('name', 'roundRect', { shows: 'self', adj: [0.1] }), node('stem')],
      }),
      node('below', {
        alg: 'hierChild',
        params: { linDir: 'fromT', chAlign: 'l' },
        children: [
          each('ch', [
            each('self', [elbow({ srcNode: 'stem', begPts: 'bCtr', endPts: 'midL' })], 'parTrans'),
            textNode('item', 'roundRect', { label: 'fgAcc1', adj: [0.1] }),
          ]),
        ],
      }),
    ],
  });

/**
 * Several numbers depend on each other. The dots of Vertical_Circle_List are 0.114 wide and 0.8
 * high because the cell is 7 times as wide as high, and 0.114 * 7 is about 0.8; another ratio
 * would turn them into ovals. In Target_List the centre moves down by half of what the ring loses
 * in size, so the rings touch at the bottom: of three, the second has its centre at 0.667 and size
 * 0.667, ending at 1. Hierarchy_List derives its sizes from the root's width: 100 gives roots 50
 * high, items of 80 by 50 and trees 25 apart.
 */
export const lists = {
  Alternating_Hexagons: preset(3, () =>
    cells(
      'column',
      4,
      -0.12,
      { box: title('hexagon', [0.36, 0, 0.28, 1]), text: details('rect', [0.66, 0.15, 0.34, 0.7], bareLeft) },
      { box: title('hexagon', [0.21, 0, 0.28, 1]), text: details('rect', [0, 0.15, 0.19, 0.7], bareLeft) },
    ),
  ),
  Grouped_List: preset(
    3,
    () =>
      cells('row', null, 0.08, {
        ground: plain('roundRect', [0, 0, 1, 1], { adj: [0.1] }),
        name: title('rect', [0, 0, 1, 0.28], bare),
        list: column('roundRect', [0.1, 0.3, 0.8, 0.64], { label: 'node1' }),
      }),
    2,
  ),
  Lined_List: preset(
    2,
    () =>
      cells('column', null, 0.03, {
        rule: rule([0, 0, 1, 0]),
        name: title('rect', [0, 0.03, 0.25, 0.97], bareLeft),
        list: column('rect', [0.28, 0.03, 0.72, 0.97], bareLeft),
      }),
    3,
  ),
  Square_Accent_List: preset(
    2,
    () =>
      cells('row', null, 0.12, {
        name: title('rect', [0, 0, 1, 0.2], bareLeft),
        rule: plain('rect', [0, 0.21, 1, 0.03], { label: 'node1' }),
        list: column('rect', [0.08, 0.3, 0.92, 0.7]),
      }),
    3,
  ),
  Tab_List: preset(
    3,
    () =>
      cells('column', null, 0.12, {
        tab: title('round2SameRect', [0, 0, 0.28, 0.36]),
        rule: rule([0, 0.37, 1, 0]),
        text: details('rect', [0, 0.4, 1, 0.6], bareLeft),
      }),
    2,
  ),
  Target_List: preset(
    3,
    () =>
      staged(7, 1.7, (index, count) => ({
        ring: plain('ellipse', [0.3, 0.5 + index / count / 2, 1 - index / count], { label: 'node1' }),
        box: all('rect', [0.3, (index + 0.06) / count, 0.7, 0.88 / count], { label: 'fgAcc1', z: 20 }),
      })),
    1,
  ),
  Vertical_Accent_List: preset(
    3,
    () =>
      cells('column', null, 0.12, {
        name: title('rect', [0, 0, 0.8, 0.36], bareLeft),
        text: details('homePlate', [0, 0.38, 1, 0.62], { label: 'fgAcc1' }),
      }),
    1,
  ),
  Vertical_Bracket_List: preset(
    3,
    () =>
      cells('column', null, 0.1, {
        name: title('rect', [0, 0, 0.27, 1], { label: 'revTx', params: { parTxLTRAlign: 'r' } }),
        brace: plain('leftBrace', [0.28, 0, 0.05, 1], { label: 'sibTrans1D1' }),
        text: details('rect', [0.35, 0, 0.65, 1], { label: 'node1' }),
      }),
    2,
  ),
  Vertical_Circle_List: preset(4, () =>
    cells('column', 7, 0.15, {
      dot: plain('ellipse', [0.01, 0.1, 0.114, 0.8], { label: 'node1' }),
      text: all('rect', [0.15, 0, 0.85, 1], bareLeft),
    }),
  ),
  Vertical_Curved_List: preset(3, () =>
    staged(
      7,
      1.6,
      (index, count) => {
        // The centre of the item's band: 0.167, 0.5 and 0.833 for three items. The box reaches
        // 0.32 / count to either side of it, which leaves 0.36 / count free between neighbours,
        // and the dot sits on the same height.
        const middle = (index + 0.5) / count;
        // Half a sine wave bends the list outwards in the middle: three items get x = 0.11, 0.2
        // and 0.11. The box starts at x + 0.04 and is 0.96 - x wide, so its right edge stays at 1
        // whatever x is. The dot is centred on the left edge of the box, above it through z 20,
        // and its size stops growing at 0.3, which takes effect with one or two items. The left
        // margin of the text grows with the box height to clear the dot.
        const x = 0.02 + 0.18 * Math.sin(Math.PI * middle);
        return {
          box: all('rect', [x + 0.04, middle - 0.32 / count, 0.96 - x, 0.64 / count], {
            params: { parTxLTRAlign: 'l' },
            constr: ['lMarg = h * 2.3'],
          }),
          dot: plain('ellipse', [x + 0.04, middle, Math.min(0.8 / count, 0.3)], { label: 'fgAcc1', z: 20 }),
        };
      },
      () => ({ arc: plain('rightBracket', [0, 0.02, 0.2, 0.96], { label: 'sibTrans1D1', adj: [2] }) }),
    ),
  ),
  Varying_Width_List: preset(4, () =>
    cells('column', null, 0.1, { box: all('rect', [0.1, 0, 0.8, 1]) }, { box: all('rect', [0.2, 0, 0.6, 1]) }),
  ),
  Hierarchy_List: preset(
    2,
    () =>
      node('diagram', {
        alg: 'hierChild',
        constr: [
          '//root.w = w',
          '//root.h = //root.w * 0.5',
          '//item.w = //root.w * 0.8',
          '//item.h = //root.h',
          '//branch.sp = //root.h * 0.25',
          '//branch.alignOff = 0.2',
          '//below.sibSp = //root.h * 0.25',
          'sibSp = //root.w * 0.25',
          '//name.primFontSz == 65',
          '//item.primFontSz == 65',
        ],
        params: { linDir: 'fromL' },
        children: [each('ch', [listBelow()])],
      }),
    2,
  ),
  Descending_Block_List: preset(
    3,
    () =>
      staged(12, null, (index, count) => {
        // Columns start lower from left to right, by half the height at most: 0, 0.125, 0.25 and
        // 0.375 for four items. Since index stays below count, the text keeps more than 0.34 of
        // the height.
        const top = (0.5 * index) / count;
        // The name takes 0.16 and the text the rest down to 1, so the columns share one bottom
        // edge. The third of four has its name at 0.25 to 0.41 and its text at 0.41 to 1. A change
        // of 0.16 must also be made in the text's top and in 0.84.
        return {
          text: details('rect', [index / count, top + 0.16, 0.94 / count, 0.84 - top], { label: 'node1' }),
          name: title('rect', [index / count, top, 0.94 / count, 0.16], { label: 'fgAcc1' }),
        };
      }),
    1,
  ),
  Reverse_List: preset(2, () =>
    staged(
      2,
      1.3,
      (index) => ({ box: all('roundRect', [0.14 + 0.38 * index, 0.24, 0.34, 0.52], { adj: [0.1] }) }),
      () => ({
        over: plain('curvedDownArrow', [0.22, 0, 0.56, 0.2], { label: 'sibTrans2D1' }),
        under: plain('curvedUpArrow', [0.22, 0.8, 0.56, 0.2], { label: 'sibTrans2D1', rot: 0 }),
      }),
    ),
  ),
  Continuous_Picture_List: preset(3, () =>
    staged(
      12,
      1.7,
      (index, count) => ({
        box: all('roundRect', [(index + 0.04) / count, 0, 0.92 / count, 0.82], {
          adj: [0.1],
          constr: free('t', 0.58),
        }),
        image: image('ellipse', [(index + 0.5) / count, 0.26, Math.min(0.4, 1.3 / count)], { z: 20 }),
      }),
      () => ({ arrow: plain('leftRightArrow', [0.04, 0.84, 0.92, 0.16], { label: 'sibTrans2D1' }) }),
    ),
  ),
  Process_List: preset(
    3,
    () =>
      cells('row', null, 0.08, {
        name: title('roundRect', [0, 0, 1, 0.24]),
        arrow: plain('downArrow', [0.4, 0.25, 0.2, 0.07], { label: 'sibTrans2D1' }),
        list: column('roundRect', [0, 0.34, 1, 0.66], { label: 'bgAccFollowNode1' }),
      }),
    2,
  ),
  Segmented_Process: preset(
    3,
    () =>
      cells('column', null, 0.04, {
        arrow: outline('downArrowCallout', [0, 0, 1, 1]),
        name: title('-rect', [0, 0, 1, 0.33]),
        list: row('rect', [0, 0.34, 1, 0.29]),
      }),
    2,
  ),
} satisfies Readonly<Record<string, Preset>>;
