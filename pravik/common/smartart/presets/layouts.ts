import type { LayoutNode, NestedElement } from '../model/LayoutDef.ts';
import { between, each, type NodeLook, node, space, textNode, when } from './describe.ts';

// The layouts that people choose from. Families share a function; what differs are outlines, directions and distances.

export type Section = 'list' | 'process' | 'cycle' | 'hierarchy' | 'relationship' | 'matrix' | 'pyramid' | 'picture';

export interface Preset {
  readonly section: Section;
  /** How many items it begins with. */
  readonly items: number;
  /** The items below each of these. */
  readonly below?: number;
  readonly layout: () => LayoutNode;
}

const oneSize = 'node.primFontSz == 65';
const child = (look: NodeLook = {}): LayoutNode =>
  textNode('childText', 'rect', {
    label: 'bgAccFollowNode1',
    shows: 'des',
    params: { stBulletLvl: 1, ...look.params },
    ...look,
  });

// Lines of items

/** Items in lines, which break where they are largest. */
const blocks = (shape: string, ratio: number, gap: number, params = {}, look: NodeLook = {}): LayoutNode =>
  node('diagram', {
    alg: 'snake',
    params: { grDir: 'tL', flowDir: 'row', contDir: 'sameDir', off: 'ctr', ...params },
    constr: ['node.w = w', `node.h = node.w * ${ratio}`, `gap.w = node.w * ${gap}`, 'sp = gap.w', oneSize],
    children: [each('ch', [textNode('node', shape, look), space('gap')])],
  });

const arrow = (look: NodeLook = {}): LayoutNode =>
  node('arrow', { alg: 'conn', shape: 'conn', label: 'sibTrans2D1', shows: 'self', constr: ['h = w * 0.6'], ...look });

/** Items in a row or a column, with arrows or distances between them. */
const line = (
  shape: string,
  isRow: boolean,
  ratio: number,
  gap: number,
  isWithArrows: boolean,
  look: NodeLook = {},
): LayoutNode =>
  node('diagram', {
    alg: 'lin',
    params: { linDir: isRow ? 'fromL' : 'fromT' },
    constr: isRow
      ? [
          'node.w = w',
          `node.h = node.w * ${ratio}`,
          `arrow.w = node.w * ${gap}`,
          `arrow.h = node.w * ${gap * 0.8}`,
          oneSize,
        ]
      : [
          'node.h = h',
          `node.w = node.h * ${ratio}`,
          `arrow.h = node.h * ${gap}`,
          `arrow.w = node.h * ${gap * 0.8}`,
          oneSize,
        ],
    children: [
      each('ch', [textNode('node', shape, look), between([isWithArrows ? arrow({ constr: [] }) : node('arrow')])]),
    ],
  });

/** A title with what stands below it, for each item. */
const titled = (
  titleShape: string,
  textShape: string,
  params: NodeLook['params'],
  constr: readonly string[],
  inner: readonly string[],
  more: readonly NestedElement[] = [],
  text: NodeLook = {},
): LayoutNode =>
  node('diagram', {
    alg: 'lin',
    params,
    constr: [...constr, '//parentText.primFontSz == 65', '//childText.primFontSz == 65'],
    children: [
      each('ch', [
        node('composite', {
          alg: 'composite',
          constr: inner,
          children: [
            textNode('parentText', titleShape, { shows: 'self', z: 1 }),
            child({ shape: textShape, ...text }),
            ...more,
          ],
        }),
        space('gap'),
      ]),
    ],
  });

const rowOfBoxes = ['composite.w = w', 'composite.h = h', 'gap.w = composite.w * 0.1'];
const columnOfBoxes = ['composite.w = w', 'composite.h = h', 'gap.h = composite.h * 0.1'];

// Circles

const ring = (
  shape: string,
  size: number,
  params: NodeLook['params'],
  connector: NodeLook | null,
  look: NodeLook = {},
): LayoutNode =>
  node('cycle', {
    alg: 'cycle',
    params: { stAng: 0, spanAng: 360, ...params },
    constr: ['node.w = w', `node.h = node.w * ${size}`, 'sibSp = node.w * 0.35', 'arrow.w = node.w * 0.3', oneSize],
    children: [each('ch', [textNode('node', shape, look), ...(connector ? [between([arrow(connector)], true)] : [])])],
  });

/** The first item in the middle, those below it around. */
const radial = (gap: number, connector: NodeLook | null, look: NodeLook = {}): LayoutNode =>
  node('cycle', {
    alg: 'cycle',
    params: { stAng: 0, spanAng: 360, ctrShpMap: 'fNode' },
    constr: [
      'centre.w = w',
      'node.w = centre.w',
      `sp = centre.w * ${gap}`,
      'sibSp = centre.w * 0.1',
      'arrow.w = centre.w * 0.3',
      oneSize,
      'centre.primFontSz = 65',
    ],
    children: [
      each('ch:1', [
        textNode('centre', 'ellipse', { label: 'node0', shows: 'self', constr: ['h = w'] }),
        each('ch', [
          ...(connector ? [each('self', [arrow(connector)], 'parTrans')] : []),
          textNode('node', 'ellipse', { constr: ['h = w'], ...look }),
        ]),
      ]),
    ],
  });

// Trees

/** A tree with its root above or beside; each level is made like the first. */
function tree(isDown: boolean, shape: string, levels = 5, isHanging = false): LayoutNode {
  const connector = arrow({
    label: 'parChTrans1D2',
    constr: [],
    params: {
      dim: '1D',
      endSty: 'noArr',
      connRout: 'bend',
      bendPt: 'end',
      begPts: isDown ? 'bCtr' : 'midR',
      endPts: isDown ? 'tCtr' : 'midL',
    },
  });
  const branch = (level: number): NestedElement[] => [
    each('self', [connector], 'parTrans'),
    node('branch', {
      alg: 'hierRoot',
      params: { hierAlign: isDown ? 'tCtrCh' : 'lCtrCh' },
      children: [
        textNode('node', shape, { shows: 'self', label: level ? 'node2' : 'node0' }),
        node('below', {
          alg: 'hierChild',
          params: { linDir: isDown ? 'fromL' : 'fromT', ...(isHanging && level === 1 && { secLinDir: 'fromT' }) },
          children: level + 1 < levels ? [each('ch', branch(level + 1))] : [],
        }),
      ],
    }),
  ];
  return node('tree', {
    alg: 'hierChild',
    params: { linDir: isDown ? 'fromL' : 'fromT' },
    constr: [
      '//node.w = w',
      '//node.h = //node.w * 0.5',
      `//branch.sp = //node.${isDown ? 'h * 0.5' : 'w * 0.3'}`,
      `//below.sibSp = //node.${isDown ? 'w * 0.15' : 'h * 0.25'}`,
      `sibSp = //node.${isDown ? 'w * 0.15' : 'h * 0.25'}`,
      '//node.primFontSz == 65',
    ],
    children: [each('ch', branch(0).slice(1))],
  });
}

// Shapes over each other

const overlapping = (isRow: boolean): LayoutNode =>
  node('diagram', {
    alg: 'lin',
    params: { linDir: isRow ? 'fromL' : 'fromT' },
    constr: ['node.w = w', 'node.h = node.w', `gap.${isRow ? 'w' : 'h'} = node.w * -0.2`, oneSize],
    children: [each('ch', [textNode('node', 'ellipse', { label: 'vennNode1' }), space('gap')])],
  });

/** Circles around each other, with the names beside them. */
const target = (): LayoutNode =>
  node('diagram', {
    alg: 'composite',
    params: { ar: 1.5 },
    constr: [1, 2, 3, 4].flatMap((number) => [
      `circle${number}.w = h * ${1.25 - number * 0.25}`,
      `circle${number}.h = h * ${1.25 - number * 0.25}`,
      `circle${number}.ctrX = h * 0.5`,
      `circle${number}.ctrY = h * 0.5`,
      `text${number}.l = w * 0.7`,
      `text${number}.w = w * 0.3`,
      `text${number}.h = h * 0.2`,
      `text${number}.t = h * ${0.85 - number * 0.2}`,
      `text${number}.primFontSz == 65`,
    ]),
    children: [1, 2, 3, 4].map((number) =>
      when('cnt', 'ch', '>', number - 1, [
        node(`circle${number}`, { shape: 'ellipse', label: 'node1', shows: `ch:${number}` }),
        textNode(`text${number}`, 'rect', {
          label: 'revTx',
          shows: `ch:${number}/desOrSelf`,
          params: { parTxLTRAlign: 'l' },
        }),
      ]),
    ),
  });

const matrix = (shape: string, centre: string | null): LayoutNode => {
  const offset = centre ? 0.5 : 0.52;
  const size = centre ? 0.49 : 0.48;
  return node('matrix', {
    alg: 'composite',
    params: { ar: 1.4 },
    constr: [
      ...[1, 2, 3, 4].flatMap((number) => [
        `tile${number}.w = w * ${size}`,
        `tile${number}.h = h * ${size}`,
        `tile${number}.l = w * ${number % 2 ? 0 : offset}`,
        `tile${number}.t = h * ${number < 3 ? 0 : offset}`,
        `tile${number}.primFontSz == 65`,
      ]),
      ...(centre
        ? [
            'centre.w = w * 0.3',
            'centre.h = h * 0.24',
            'centre.ctrX = w * 0.5',
            'centre.ctrY = h * 0.5',
            'centre.primFontSz = 65',
          ]
        : []),
    ],
    children: [
      ...[1, 2, 3, 4].map((number) =>
        textNode(`tile${number}`, shape, { shows: centre ? `ch:1/ch:${number}/desOrSelf` : `ch:${number}/desOrSelf` }),
      ),
      ...(centre ? [textNode('centre', centre, { label: 'fgShp', shows: 'ch:1' })] : []),
    ],
  });
};

const pyramid = (isUpsideDown: boolean): LayoutNode =>
  node('pyramid', {
    alg: 'pyra',
    params: { linDir: isUpsideDown ? 'fromB' : 'fromT' },
    constr: [oneSize],
    children: [each('ch', [textNode('node', 'trapezoid', { rot: isUpsideDown ? 180 : 0 })])],
  });

// Pictures with texts

const pictures = (shape: string, isTextBeside: boolean): LayoutNode =>
  node('diagram', {
    alg: 'snake',
    params: { grDir: 'tL', flowDir: 'row', contDir: 'sameDir', off: 'ctr' },
    constr: [
      'composite.w = w',
      `composite.h = composite.w * ${isTextBeside ? 0.35 : 1}`,
      'gap.w = composite.w * 0.1',
      'sp = gap.w',
      '//text.primFontSz == 65',
    ],
    children: [
      each('ch', [
        node('composite', {
          alg: 'composite',
          constr: isTextBeside
            ? ['image.w = h', 'image.h = h', 'text.l = h * 1.1', 'text.w = w * 0.6', 'text.h = h']
            : ['image.w = w', 'image.h = h * 0.7', 'text.t = h * 0.72', 'text.w = w', 'text.h = h * 0.28'],
          children: [
            node('image', { shape, label: 'fgImgPlace1', isPicture: true, shows: 'self' }),
            textNode('text', 'rect', { label: isTextBeside ? 'revTx' : 'node1' }),
          ],
        }),
        space('gap'),
      ]),
    ],
  });

const preset = (section: Section, items: number, layout: () => LayoutNode, below?: number): Preset => ({
  section,
  items,
  layout,
  below,
});

export const presets = {
  Basic_Block_List: preset('list', 5, () => blocks('rect', 0.6, 0.1)),
  Vertical_Box_List: preset('list', 3, () => line('roundRect', false, 4, 0.2, false)),
  Vertical_Bullet_List: preset(
    'list',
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
    'list',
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
    'list',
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
    'list',
    3,
    () =>
      titled('homePlate', 'rect', { linDir: 'fromT' }, columnOfBoxes, [
        'parentText.w = w * 0.35',
        'parentText.h = h',
        'childText.l = w * 0.33',
        'childText.w = w * 0.67',
        'childText.h = h',
      ]),
    2,
  ),
  Vertical_Arrow_List: preset(
    'list',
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
    'list',
    2,
    () =>
      titled('ellipse', 'rect', { linDir: 'fromL' }, rowOfBoxes, [
        'parentText.w = w * 0.4',
        'parentText.h = w * 0.4',
        'childText.l = w * 0.2',
        'childText.w = w * 0.8',
        'childText.t = w * 0.2',
        'childText.h = h * 0.7',
      ]),
    2,
  ),
  Trapezoid_List: preset('list', 3, () => line('trapezoid', true, 1.6, 0.05, false, { rot: 0 })),
  Table_List: preset(
    'list',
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
            children: [each('ch:1/ch', [textNode('node', 'rect')])],
          }),
        ],
      }),
    3,
  ),

  Basic_Process: preset('process', 3, () => line('roundRect', true, 0.6, 0.4, true)),
  Vertical_Process: preset('process', 3, () => line('roundRect', false, 2.5, 0.5, true)),
  Basic_Chevron_Process: preset('process', 3, () => line('chevron', true, 0.4, -0.1, false)),
  Closed_Chevron_Process: preset('process', 3, () =>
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
    'process',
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
          'parentText.w = w * 0.4',
          'parentText.h = w * 0.4',
          'parentText.ctrY = w * 0.4',
        ],
        [],
        { z: -1 },
      ),
    1,
  ),
  Continuous_Block_Process: preset('process', 3, () =>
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
  Basic_Bending_Process: preset('process', 5, () =>
    node('diagram', {
      alg: 'snake',
      params: { grDir: 'tL', flowDir: 'row', contDir: 'sameDir', off: 'ctr' },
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
  Repeating_Bending_Process: preset('process', 5, () =>
    node('diagram', {
      alg: 'snake',
      params: { grDir: 'tL', flowDir: 'row', contDir: 'revDir', off: 'ctr' },
      constr: ['node.w = w', 'node.h = node.w * 0.6', 'arrow.w = node.w * 0.25', 'sp = arrow.w', oneSize],
      children: [
        each('ch', [
          textNode('node', 'rect'),
          between([arrow({ constr: [], label: 'sibTrans1D1', params: { dim: '1D' } })]),
        ]),
      ],
    }),
  ),
  Circle_Process: preset('process', 3, () => line('ellipse', true, 1, 0.3, true)),
  Equation: preset('process', 3, () => equation(true)),
  Vertical_Equation: preset('process', 3, () => equation(false)),
  Step_Down_Process: preset('process', 3, () => steps(1)),
  Step_Up_Process: preset('process', 3, () => steps(-1)),

  Basic_Cycle: preset('cycle', 5, () => ring('ellipse', 1, {}, {})),
  Block_Cycle: preset('cycle', 5, () =>
    ring('roundRect', 0.65, {}, { label: 'sibTrans1D1', params: { dim: '1D', connRout: 'curve' } }),
  ),
  Text_Cycle: preset('cycle', 5, () => ring('rect', 0.65, {}, { params: { connRout: 'curve' } }, { label: 'revTx' })),
  Nondirectional_Cycle: preset('cycle', 5, () =>
    ring('roundRect', 0.65, {}, { label: 'sibTrans1D1', params: { dim: '1D', connRout: 'curve', endSty: 'noArr' } }),
  ),
  Radial_Cycle: preset(
    'cycle',
    1,
    () => radial(0.3, { label: 'sibTrans1D1', params: { dim: '1D', endSty: 'noArr' }, constr: [] }),
    4,
  ),

  Organization_Chart: preset('hierarchy', 1, () => tree(true, 'rect', 6), 3),
  Hierarchy: preset('hierarchy', 1, () => tree(true, 'roundRect', 6), 3),
  Horizontal_Hierarchy: preset('hierarchy', 1, () => tree(false, 'roundRect', 6), 3),
  Horizontal_Organization_Chart: preset('hierarchy', 1, () => tree(false, 'rect', 6), 3),

  Basic_Venn: preset('relationship', 3, () =>
    node('cycle', {
      alg: 'cycle',
      constr: ['node.w = w', 'node.h = node.w', 'sibSp = node.w * -0.35', oneSize],
      children: [each('ch', [textNode('node', 'ellipse', { label: 'vennNode1' })])],
    }),
  ),
  Linear_Venn: preset('relationship', 4, () => overlapping(true)),
  Basic_Radial: preset(
    'relationship',
    1,
    () => radial(0.3, { label: 'parChTrans1D2', params: { dim: '1D', endSty: 'noArr' }, constr: [] }),
    4,
  ),
  Diverging_Radial_: preset('relationship', 1, () => radial(0.5, { constr: [] }), 4),
  Basic_Target: preset('relationship', 3, target),

  Basic_Matrix: preset('matrix', 4, () => matrix('roundRect', null)),
  Titled_Matrix: preset('matrix', 1, () => matrix('rect', 'roundRect'), 4),

  Basic_Pyramid: preset('pyramid', 3, () => pyramid(false)),
  Inverted_Pyramid: preset('pyramid', 3, () => pyramid(true)),
  Pyramid_List: preset('pyramid', 3, () =>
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

  Picture_Caption_List: preset('picture', 4, () => pictures('rect', false)),
  Picture_Accent_List: preset('picture', 4, () => pictures('ellipse', true)),
  Horizontal_Picture_List: preset('picture', 3, () => pictures('roundRect', false)),
} satisfies Readonly<Record<string, Preset>>;

export type PresetName = keyof typeof presets;

function equation(isRow: boolean): LayoutNode {
  const sign = (shape: string): NestedElement => node('sign', { shape, label: 'sibTrans2D1', shows: 'self' });
  return node('diagram', {
    alg: 'lin',
    params: { linDir: isRow ? 'fromL' : 'fromT' },
    constr: [
      ...(isRow ? ['node.w = w', 'node.h = node.w'] : ['node.h = h', 'node.w = node.h']),
      'sign.w = node.w * 0.5',
      'sign.h = node.w * 0.5',
      `gap.${isRow ? 'w' : 'h'} = node.w * 0.08`,
      oneSize,
    ],
    children: [
      each('ch', [
        textNode('node', 'ellipse'),
        between([node('gap'), when('revPos', 'self', '=', 2, [sign('mathEqual')], [sign('mathPlus')]), node('gap')]),
      ]),
    ],
  });
}

/** Each item stands one step further down, or up. */
function steps(direction: 1 | -1): LayoutNode {
  const most = 6;
  const numbers = Array.from({ length: most }, (_, index) => index + 1);
  const places = (count: number): string[] =>
    numbers.slice(0, count).flatMap((number) => {
      const level = direction === 1 ? number - 1 : count - number;
      return [
        `step${number}.w = w * ${(1 / count).toFixed(4)}`,
        `step${number}.h = h * ${(1 / count).toFixed(4)}`,
        `step${number}.l = w * ${((number - 1) / count).toFixed(4)}`,
        `step${number}.t = h * ${(level / count).toFixed(4)}`,
        `step${number}.primFontSz == 65`,
      ];
    });
  const stair = (count: number): NestedElement =>
    node('stair', {
      alg: 'composite',
      constr: places(count),
      children: numbers
        .slice(0, count)
        .map((number) => textNode(`step${number}`, 'rect', { shows: `ch:${number}/desOrSelf` })),
    });
  const choices = (count: number): NestedElement[] =>
    count === most ? [stair(most)] : [when('cnt', 'ch', '=', count, [stair(count)], choices(count + 1))];
  return node('diagram', { alg: 'composite', constr: ['stair.w = w', 'stair.h = h'], children: choices(1) });
}
