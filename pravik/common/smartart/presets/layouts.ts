import type { SmartArtName } from '../../base/codes/smartArtTypes.ts';
import type { LayoutNode } from '../model/LayoutDef.ts';
import { between, each, node, space, textNode, when } from './describe.ts';
import {
  arrow,
  blocks,
  child,
  columnOfBoxes,
  equation,
  line,
  matrix,
  oneSize,
  overlapping,
  type Preset,
  pictures,
  preset,
  pyramid,
  radial,
  ring,
  rowOfBoxes,
  titled,
  tree,
} from './families.ts';
import { hierarchies } from './hierarchies.ts';
import { lists } from './lists.ts';
import { all, bareLeft, plain, staged } from './parts.ts';
import { pictureLayouts } from './pictureLayouts.ts';
import { processes } from './processes.ts';
import { relations } from './relations.ts';

export type { Preset } from './families.ts';

/** Each item stands one step further down, or up. */
const steps = (isUp: boolean): LayoutNode =>
  staged(12, null, (index, count) => ({
    step: all('rect', [index / count, (isUp ? count - 1 - index : index) / count, 1 / count, 1 / count]),
  }));

// The layouts that people choose from.

export const presets = {
  Basic_Block_List: preset(5, () => blocks('rect', 0.6, 0.1)),
  Vertical_Box_List: preset(3, () => line('roundRect', false, 4, 0.2, false)),
  Vertical_Bullet_List: preset(
    2,
    () =>
      node('diagram', {
        alg: 'lin',
        params: { linDir: 'fromT', vertAlign: 'mid' },
        constr: [
          'parentText.w = w',
          'childText.w = w',
          'parentText.primFontSz == 65',
          'childText.primFontSz == parentText.primFontSz',
          'gap.h = parentText.primFontSz * 0.08',
        ],
        children: [
          each('ch', [
            textNode('parentText', 'roundRect', { shows: 'self', params: { parTxLTRAlign: 'l' }, grows: true }),
            when('cnt', 'ch', '>', 0, [child({ shape: 'rect', label: 'revTx', grows: true })], [space('gap')]),
          ]),
        ],
      }),
    1,
  ),
  Horizontal_Bullet_List: preset(
    3,
    () =>
      titled('rect', 'rect', { linDir: 'fromL' }, rowOfBoxes, [
        'parentText.w = w',
        'parentText.h = h * 0.2',
        'childText.w = w',
        'childText.t = h * 0.2',
        'childText.h = h * 0.8',
      ]),
    2,
  ),
  Vertical_Block_List: preset(
    3,
    () =>
      titled('roundRect', 'rect', { linDir: 'fromT' }, columnOfBoxes, [
        'parentText.w = w * 0.35',
        'parentText.h = h',
        'childText.l = w * 0.36',
        'childText.w = w * 0.64',
        'childText.h = h',
      ]),
    2,
  ),
  Vertical_Chevron_List: preset(
    3,
    () =>
      titled('homePlate', 'rect', { linDir: 'fromT' }, columnOfBoxes, [
        'parentText.w = w * 0.35',
        'parentText.h = h',
        'childText.l = w * 0.36',
        'childText.w = w * 0.64',
        'childText.h = h',
      ]),
    2,
  ),
  Vertical_Arrow_List: preset(
    2,
    () =>
      titled('roundRect', 'rightArrow', { linDir: 'fromT' }, columnOfBoxes, [
        'parentText.w = w * 0.4',
        'parentText.h = h',
        'childText.l = w * 0.4',
        'childText.w = w * 0.6',
        'childText.h = h',
      ]),
    2,
  ),
  Stacked_List: preset(
    2,
    () =>
      titled('ellipse', 'rect', { linDir: 'fromL' }, rowOfBoxes, [
        'parentText.w = w * 0.4',
        'parentText.h = w * 0.4',
        'childText.l = w * 0.2',
        'childText.w = w * 0.8',
        'childText.t = w * 0.2',
        'childText.h = h * 0.7',
        'childText.lMarg = w * 0.6',
      ]),
    2,
  ),
  Trapezoid_List: preset(3, () => line('trapezoid', true, 1.6, 0.05, false, { rot: 0 })),
  Table_List: preset(
    1,
    () =>
      node('diagram', {
        alg: 'composite',
        constr: [
          'title.w = w',
          'title.h = h * 0.28',
          'row.t = h * 0.3',
          'row.w = w',
          'row.h = h * 0.7',
          'title.primFontSz = 65',
          '//node.primFontSz == 65',
        ],
        children: [
          textNode('title', 'rect', { shows: 'ch:1', label: 'dkBgShp' }),
          node('row', {
            alg: 'lin',
            constr: ['node.w = w', 'node.h = h'],
            children: [each('ch:1/ch', [textNode('node', 'rect')]), each('ch:2+', [textNode('node', 'rect')])],
          }),
        ],
      }),
    3,
  ),

  Basic_Process: preset(3, () => line('roundRect', true, 0.6, 0.4, true)),
  Vertical_Process: preset(3, () => line('roundRect', false, 2.5, 0.5, true)),
  Basic_Chevron_Process: preset(3, () => line('chevron', true, 0.4, -0.1, false)),
  Closed_Chevron_Process: preset(3, () =>
    node('diagram', {
      alg: 'lin',
      constr: [
        'first.w = w',
        'first.h = first.w * 0.4',
        'node.w = first.w',
        'node.h = first.h',
        'gap.w = first.w * -0.2',
        'first.primFontSz == 65',
        'node.primFontSz == first.primFontSz',
      ],
      children: [
        each('ch', [
          when('pos', 'self', '=', 1, [textNode('first', 'homePlate')], [textNode('node', 'chevron')]),
          space('gap'),
        ]),
      ],
    }),
  ),
  Process_Arrows: preset(
    3,
    () =>
      titled(
        'ellipse',
        'rightArrow',
        { linDir: 'fromL' },
        rowOfBoxes,
        [
          'childText.w = w',
          'childText.h = w * 0.8',
          'childText.lMarg = w * 1.2',
          'parentText.w = w * 0.4',
          'parentText.h = w * 0.4',
          'parentText.ctrY = w * 0.4',
        ],
        [],
        { z: -1 },
      ),
    1,
  ),
  Continuous_Block_Process: preset(3, () =>
    node('diagram', {
      alg: 'composite',
      constr: [
        'ground.w = w',
        'ground.h = h',
        'row.l = w * 0.05',
        'row.w = w * 0.8',
        'row.ctrY = h * 0.5',
        'row.h = h * 0.4',
        '//node.primFontSz == 65',
      ],
      children: [
        node('ground', { shape: 'rightArrow', label: 'bgShp' }),
        node('row', {
          alg: 'lin',
          constr: ['node.w = w', 'node.h = h', 'gap.w = node.w * 0.1'],
          children: [each('ch', [textNode('node', 'roundRect'), space('gap')])],
        }),
      ],
    }),
  ),
  Basic_Bending_Process: preset(5, () =>
    node('diagram', {
      alg: 'snake',
      params: { grDir: 'tL', flowDir: 'row', contDir: 'revDir', off: 'off' },
      constr: [
        'node.w = w',
        'node.h = node.w * 0.6',
        'arrow.w = node.w * 0.4',
        'arrow.h = node.w * 0.25',
        'sp = arrow.w',
        oneSize,
      ],
      children: [each('ch', [textNode('node', 'roundRect'), between([arrow({ constr: [] })])])],
    }),
  ),
  Repeating_Bending_Process: preset(5, () =>
    node('diagram', {
      alg: 'snake',
      params: { grDir: 'tL', flowDir: 'row', contDir: 'sameDir', off: 'off' },
      constr: ['node.w = w', 'node.h = node.w * 0.6', 'arrow.w = node.w * 0.25', 'sp = arrow.w', oneSize],
      children: [
        each('ch', [
          textNode('node', 'rect'),
          between([
            arrow({
              constr: [],
              label: 'sibTrans1D1',
              params: { dim: '1D', connRout: 'bend', begPts: 'midR bCtr', endPts: 'midL tCtr' },
            }),
          ]),
        ]),
      ],
    }),
  ),
  Circle_Process: preset(3, () => line('ellipse', true, 1, 0.3, true)),
  Equation: preset(3, () => equation(true)),
  Vertical_Equation: preset(3, () => equation(false)),
  Step_Down_Process: preset(3, () => steps(false)),
  Step_Up_Process: preset(3, () => steps(true)),

  Basic_Cycle: preset(5, () => ring('ellipse', 1, {}, { params: { begPts: 'radial', endPts: 'radial' } })),
  Block_Cycle: preset(5, () =>
    ring('roundRect', 0.65, {}, { label: 'sibTrans1D1', params: { dim: '1D', connRout: 'curve' } }),
  ),
  Text_Cycle: preset(5, () => ring('rect', 0.65, {}, { params: { connRout: 'curve' } }, { label: 'revTx' })),
  Nondirectional_Cycle: preset(5, () =>
    ring('roundRect', 0.65, {}, { label: 'sibTrans1D1', params: { dim: '1D', connRout: 'curve', endSty: 'noArr' } }),
  ),
  Radial_Cycle: preset(
    1,
    () => radial(0.3, { label: 'sibTrans1D1', params: { dim: '1D', endSty: 'noArr' }, constr: [] }),
    4,
  ),

  Organization_Chart: preset(1, () => tree(true, 'rect', 6, null, {}, true), 3),
  Hierarchy: preset(1, () => tree(true, 'roundRect', 6), 3),
  Horizontal_Hierarchy: preset(1, () => tree(false, 'roundRect', 6), 3),
  Horizontal_Organization_Chart: preset(1, () => tree(false, 'rect', 6), 3),

  Basic_Venn: preset(3, () =>
    node('cycle', {
      alg: 'cycle',
      constr: ['node.w = w', 'node.h = node.w', 'sibSp = node.w * -0.25', oneSize],
      // The text keeps out of where the circles meet.
      children: [
        each('ch', [
          textNode('node', 'ellipse', { label: 'vennNode1', constr: ['lMarg = w * 0.45', 'rMarg = w * 0.45'] }),
        ]),
      ],
    }),
  ),
  Linear_Venn: preset(4, () => overlapping(true)),
  Basic_Radial: preset(
    1,
    () => radial(0.3, { label: 'parChTrans1D2', params: { dim: '1D', endSty: 'noArr' }, constr: [] }),
    4,
  ),
  Diverging_Radial_: preset(1, () => radial(0.5, { constr: [] }), 4),
  Basic_Target: preset(3, () =>
    staged(7, 1.5, (index, count) => ({
      ring: plain('ellipse', [1 / 3, 0.5, 1 - index / count], { label: 'node1' }),
      text: all('rect', [0.7, (count - 1 - index) / count, 0.3, 0.94 / count], bareLeft),
    })),
  ),

  Basic_Matrix: preset(4, () => matrix('roundRect', null)),
  Titled_Matrix: preset(1, () => matrix('rect', 'roundRect'), 4),

  Basic_Pyramid: preset(3, () => pyramid(false)),
  Inverted_Pyramid: preset(3, () => pyramid(true)),
  Pyramid_List: preset(3, () =>
    node('diagram', {
      alg: 'composite',
      params: { ar: 1.15 },
      constr: [
        'ground.w = h',
        'ground.h = h',
        'list.l = h * 0.5',
        'list.w = h * 0.65',
        'list.ctrY = h * 0.5',
        'list.h = h * 0.8',
        '//node.primFontSz == 65',
      ],
      children: [
        node('ground', { shape: 'triangle', label: 'node1' }),
        node('list', {
          alg: 'lin',
          params: { linDir: 'fromT' },
          constr: ['node.w = w', 'node.h = h', 'gap.h = node.h * 0.12'],
          children: [each('ch', [textNode('node', 'roundRect', { label: 'fgAcc1' }), space('gap')])],
        }),
      ],
    }),
  ),

  Picture_Caption_List: preset(4, () => pictures('rect', false)),
  Picture_Accent_List: preset(4, () => pictures('ellipse', true)),
  Horizontal_Picture_List: preset(3, () => pictures('roundRect', false)),

  ...lists,
  ...processes,
  ...hierarchies,
  ...relations,
  ...pictureLayouts,
} satisfies Readonly<Record<SmartArtName, Preset>>;
