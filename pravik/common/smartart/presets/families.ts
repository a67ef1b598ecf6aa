/*
 * Builds the node trees of layouts from the short functions of describe.ts. A family takes
 * outlines, ratios and directions, and returns a root node whose algorithm places the children,
 * with iterations that make nodes for the items. Constraints find their nodes by name, so a name
 * such as "node", "gap" or "arrow" in a constraint text must match the name given to the child.
 * Looks are mostly spread over the defaults, so what a caller passes replaces a default entirely,
 * lists of constraints included.
 */
import type { LayoutNode, NestedElement } from '../model/LayoutDef.ts';
import { between, each, type NodeLook, node, space, textNode, when } from './describe.ts';

// Layouts come in families: what differs are outlines, directions and distances.

export interface Preset {
  /** How many items it begins with. */
  readonly items: number;
  /** The items below each of these. */
  readonly below?: number;
  /** Only the first one has items below it: the others say something about it. */
  readonly isOneTree?: boolean;
  /**
   * A function, so that the nodes are built when a definition is asked for and each call can give
   * a tree of its own.
   */
  readonly layout: () => LayoutNode;
}

/**
 * The double sign is read as the operator equ, a single one as none. The centre of radial uses the
 * single sign for its 65, so these two spellings aren't interchangeable.
 */
export const oneSize = 'node.primFontSz == 65';
/**
 * Shows what is below the item but not the item itself, whose text stands in the title beside it.
 * A shape in the look wins over "rect", which is how titled passes its text outline.
 */
export const child = (look: NodeLook = {}): LayoutNode =>
  textNode('childText', 'rect', {
    label: 'bgAccFollowNode1',
    shows: 'des',
    params: { stBulletLvl: 1, ...look.params },
    ...look,
  });

// Lines of items

/** Items in lines, which break where they are largest. */
export const blocks = (shape: string, ratio: number, gap: number, params = {}, look: NodeLook = {}): LayoutNode =>
  node('diagram', {
    alg: 'snake',
    params: { grDir: 'tL', flowDir: 'row', contDir: 'sameDir', off: 'ctr', ...params },
    constr: ['node.w = w', `node.h = node.w * ${ratio}`, `gap.w = node.w * ${gap}`, 'sp = gap.w', oneSize],
    children: [each('ch', [textNode('node', shape, look), space('gap')])],
  });

/**
 * The height follows from the width that the parent sets: in a ring with nodes 100 wide, an arrow
 * is 30 wide and 18 high. A caller that sets the height from outside, as line does, passes an
 * empty constr to drop this rule.
 */
export const arrow = (look: NodeLook = {}): LayoutNode =>
  node('arrow', { alg: 'conn', shape: 'conn', label: 'sibTrans2D1', shows: 'self', constr: ['h = w * 0.6'], ...look });

/** Items in a row or a column, with arrows or distances between them. */
export const line = (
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
export const titled = (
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

/**
 * For titled in a row: the names are those of its nodes. Boxes 200 wide stand 20 apart.
 */
export const rowOfBoxes = ['composite.w = w', 'composite.h = h', 'gap.w = composite.w * 0.1'];
/**
 * The same for a column, where the distance has to be a height: boxes 80 high stand 8 apart.
 */
export const columnOfBoxes = ['composite.w = w', 'composite.h = h', 'gap.h = composite.h * 0.1'];

// Circles

export const ring = (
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
export const radial = (
  gap: number,
  connector: NodeLook | null,
  look: NodeLook = {},
  { centre = 'ellipse', size = 1, label = 'node0' } = {},
): LayoutNode =>
  node('cycle', {
    alg: 'cycle',
    params: { stAng: 0, spanAng: 360, ctrShpMap: 'fNode' },
    constr: [
      'centre.w = w',
      `node.w = centre.w * ${size}`,
      `sp = centre.w * ${gap}`,
      'sibSp = centre.w * 0.1',
      'arrow.w = centre.w * 0.3',
      oneSize,
      'centre.primFontSz = 65',
    ],
    children: [
      each('ch:1', [
        textNode('centre', centre, { label, shows: 'self', constr: ['h = w'] }),
        each('ch', around(connector, look)),
      ]),
      // Those that stand beside the first in a plain list have nowhere else to go.
      each('ch:2+', around(connector, look)),
    ],
  });
/**
 * The connector belongs to the transition from the parent, hence "parTrans" from the item itself;
 * without a connector the item stands alone. A constr in the look replaces "h = w", and then the
 * outline needn't be a circle. As a const, this exists once the module has loaded, so radial may
 * not be called while it loads.
 */
const around = (connector: NodeLook | null, look: NodeLook): NestedElement[] => [
  ...(connector ? [each('self', [arrow(connector)], 'parTrans')] : []),
  textNode('node', 'ellipse', { constr: ['h = w'], ...look }),
];

// Trees

/** A line with corners from an item to one below it. */
export const elbow = (params: NodeLook['params']): LayoutNode =>
  arrow({
    label: 'parChTrans1D2',
    constr: [],
    params: { dim: '1D', endSty: 'noArr', connRout: 'bend', ...params },
  });

/** Lines that lead to boxes below each other begin in the middle of this part of the box above. */
const stemPart = 0.2;

/**
 * A tree with its root above or beside; each level is made like the first. The parameters are those of its lines. Where the
 * last ones hang, they stand below each other: so twenty people have room in letters that can be read.
 */
export function tree(
  isDown: boolean,
  shape: string,
  levels = 5,
  box: ((level: number) => LayoutNode) | null = null,
  params: NodeLook['params'] = {},
  isHanging = false,
): LayoutNode {
  // The caller's parameters come last here, so a layout can move the ends of the lines or change
  // the bend.
  const connector = elbow({
    bendPt: 'end',
    begPts: isDown ? 'bCtr' : 'midR',
    endPts: isDown ? 'tCtr' : 'midL',
    ...params,
  });
  // Here the fixed points come last, so the caller's can't replace them: the line must start at
  // the stem. For a box 100 wide the stem is 20 wide, and the line leaves it 10 from the stem's
  // left edge.
  const hanger = elbow({ ...params, srcNode: 'stem', begPts: 'bCtr', endPts: 'midL' });
  // A box from the caller comes first; if there is none, or it returns nothing, the default is
  // labelled node0 at the root and node2 below. The constraints of the tree and of the hanging
  // form size it by the name "node".
  const boxOf = (level: number): LayoutNode =>
    box?.(level) ?? textNode('node', shape, { shows: 'self', label: level ? 'node2' : 'node0' });
  // Calls itself until the levels are used up, as the whole tree of nodes is built beforehand,
  // whatever the data hold. With 5 levels, the spreading form makes boxes for levels 0 to 4, and
  // the last "below" stays empty.
  const branch = (level: number): NestedElement[] => {
    const spread = node('branch', {
      alg: 'hierRoot',
      params: { hierAlign: isDown ? 'tCtrCh' : 'lCtrCh' },
      children: [
        boxOf(level),
        node('below', {
          alg: 'hierChild',
          params: { linDir: isDown ? 'fromL' : 'fromT' },
          children: level + 1 < levels ? [each('ch', branch(level + 1))] : [],
        }),
      ],
    });
    // The children here are plain boxes without branches of their own, which is enough because
    // this form is chosen where nothing hangs below them. The box is wrapped with an invisible
    // stem of the same height, to give the lines their starting point.
    const hanging = (): LayoutNode =>
      node('branch', {
        alg: 'hierRoot',
        params: { hierAlign: 'tL' },
        children: [
          node('root', {
            alg: 'composite',
            constr: ['node.w = w', 'node.h = h', `stem.w = w * ${stemPart}`, 'stem.h = h'],
            children: [boxOf(level), node('stem')],
          }),
          node('below', {
            alg: 'hierChild',
            params: { linDir: 'fromT', chAlign: 'l' },
            children: [each('ch', [each('self', [hanger], 'parTrans'), boxOf(level + 1)])],
          }),
        ],
      });
    // Counts grandchildren. An item with three children that have nothing below hangs them under
    // each other; give one of these a child, the count becomes 1 and the item spreads its
    // children. The root, level 0, spreads in either case.
    const own = isHanging && level ? when('cnt', 'ch/ch', '=', 0, [hanging()], [spread]) : spread;
    // The order matters: the tree drops the first entry of the root level, since no line leads to
    // the root.
    return [each('self', [connector], 'parTrans'), own];
  };
  // Sizes reach down to nodes at any depth by "//". With boxes 100 wide, the height is 50; a tree
  // that goes down has 25 between levels and 15 between siblings, one that goes sideways 30 and
  // 12.5.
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
      '//name.primFontSz == 65',
      ...(isHanging ? ['//root.w = //node.w', '//root.h = //node.h', `//branch.alignOff = ${stemPart}`] : []),
      '//trunk.w = //node.w * 0.3',
      '//trunk.h = //node.h * 3.4',
    ],
    children: [each('ch', branch(0).slice(1))],
  });
}

// Shapes over each other

export const overlapping = (isRow: boolean): LayoutNode =>
  node('diagram', {
    alg: 'lin',
    params: { linDir: isRow ? 'fromL' : 'fromT' },
    constr: ['node.w = w', 'node.h = node.w', `gap.${isRow ? 'w' : 'h'} = node.w * -0.2`, oneSize],
    children: [each('ch', [textNode('node', 'ellipse', { label: 'vennNode1' }), space('gap')])],
  });

export const matrix = (shape: string, centre: string | null): LayoutNode => {
  // Offset and size belong together. At a width of 100, tiles with a centre cover 0 to 49 and 50
  // to 99; without one, 0 to 48 and 52 to 100. An offset below the size would make the tiles
  // overlap.
  const offset = centre ? 0.5 : 0.52;
  const size = centre ? 0.49 : 0.48;
  // Tiles are numbered by rows: odd ones stand left, 1 and 2 on top. The letters of tiles 2 to 4
  // refer to those of tile 1, which alone has the number 65.
  return node('matrix', {
    alg: 'composite',
    params: { ar: 1.4 },
    constr: [
      ...[1, 2, 3, 4].flatMap((number) => [
        `tile${number}.w = w * ${size}`,
        `tile${number}.h = h * ${size}`,
        `tile${number}.l = w * ${number % 2 ? 0 : offset}`,
        `tile${number}.t = h * ${number < 3 ? 0 : offset}`,
        `tile${number}.primFontSz == ${number > 1 ? 'tile1.primFontSz' : 65}`,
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
      ...[1, 2, 3, 4].map((number) => {
        // With a centre, tile 2 shows the second child of the first item if that has children,
        // otherwise the third item, since the first is in the middle. Without a centre, tile 2
        // shows the second item. Each tile takes what is below its item too; a fifth tile doesn't
        // exist, so further items have no place.
        const tile = (shows: string): LayoutNode => textNode(`tile${number}`, shape, { shows: `${shows}/desOrSelf` });
        // In a plain list, the others stand around the first.
        return centre
          ? when('cnt', 'ch:1/ch', '>', 0, [tile(`ch:1/ch:${number}`)], [tile(`ch:${number + 1}`)])
          : tile(`ch:${number}`);
      }),
      ...(centre ? [textNode('centre', centre, { label: 'fgShp', shows: 'ch:1' })] : []),
    ],
  });
};

/**
 * Direction and rotation change together: a trapezoid is narrow at the top, and 180 degrees turn
 * its wide side up. Switching just one of them would leave outlines that don't fit the pyramid.
 */
export const pyramid = (isUpsideDown: boolean): LayoutNode =>
  node('pyramid', {
    alg: 'pyra',
    params: { linDir: isUpsideDown ? 'fromT' : 'fromB' },
    constr: [oneSize],
    children: [
      each('ch', [textNode('node', 'trapezoid', { rot: isUpsideDown ? 180 : 0, params: { shpTxLTRAlignCh: 'ctr' } })]),
    ],
  });

// Pictures with texts

export const pictures = (shape: string, isTextBeside: boolean): LayoutNode =>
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

/**
 * Without a third argument, below stays undefined, which newData takes as 0. There is no argument
 * for isOneTree; a preset that needs it has to add it to the result.
 */
export const preset = (items: number, layout: () => LayoutNode, below?: number): Preset => ({
  items,
  layout,
  below,
});

/**
 * The sign depends on the position counted from the end: 2 gives the equals sign, others a plus,
 * so three items read A + B = C. Nothing follows the last item.
 */
export function equation(isRow: boolean): LayoutNode {
  const sign = (shape: string): NestedElement => node('sign', { shape, label: 'sibTrans2D1', shows: 'self' });
  // Nodes are as wide as high in both directions, so sign and gap can be measured by node.w in
  // either. For nodes of 100 the sign is 50 with a gap of 8 on both sides, which puts 66 between
  // two items.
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
