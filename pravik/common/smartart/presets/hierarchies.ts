/*
 * Builds the layout trees of diagrams in which items stand over others. Some layouts hand tree a
 * builder for one item's box; the rest recurse over the levels and divide the space of a branch
 * between an item and its children with constraint strings. Those strings address nodes by name,
 * so renaming a node means changing the constraints of the nodes around it as well.
 */
import type { LayoutNode } from '../model/LayoutDef.ts';
import { between, each, node, space, textNode, when } from './describe.ts';
import { type Preset, preset, tree } from './families.ts';
import { bare, bareLeft, compose, free, image, onGround, plain, title } from './parts.ts';

// Trees whose boxes have several parts, and those that are drawn as tables.

/** Below the name stands what leads to the next item: a second text of the same item. */
const nameAndTitle = (level: number): LayoutNode =>
  compose('node', { name: title('rect', [0, 0, 1, 0.82], { label: level ? 'node2' : 'node0' }) }, [
    between(
      [
        textNode('role', 'rect', {
          label: 'fgAcc1',
          shows: 'self',
          shownType: 'sibTrans',
          constr: ['l = w * 0.2', 't = h * 0.68', 'w = w * 0.75', 'h = h * 0.32'],
        }),
      ],
      true,
    ),
  ]);

/**
 * Angles run clockwise from the right, so 200 to 340 passes over the top and 20 to 160 under the
 * bottom. This leaves 40 degrees open on either side, level with the name, which takes the band
 * from 0.22 to 0.78.
 */
const halfCircle = (): LayoutNode =>
  compose('node', {
    over: plain('blockArc', [0.5, 0.5, 1], { label: 'node1', adj: [200, 340, 0.08] }),
    under: plain('blockArc', [0.5, 0.5, 1], { label: 'node1', adj: [20, 160, 0.08] }),
    name: title('rect', [0, 0.22, 1, 0.56], bare),
  });

/**
 * Takes the flag first and returns the builder that tree expects. In the square form the name
 * covers the whole box, so the picture needs z 2 to lie above it; the picture ends at 0.35, within
 * the 0.4 given to free.
 */
const withPicture = (isRound: boolean) => (): LayoutNode =>
  isRound
    ? compose('node', {
        image: image('ellipse', [0.22, 0.5, 0.84]),
        name: title('rect', [0.46, 0.1, 0.54, 0.8], bareLeft),
      })
    : compose('node', {
        name: title('rect', [0, 0, 1, 1], { constr: free('l', 0.4) }),
        image: image('rect', [0.05, 0.12, 0.3, 0.76], { z: 2 }),
      });

/** An item above those below it, which share its width; or below them, or beside. */
function nested(side: 'top' | 'bottom' | 'left', level = 0): LayoutNode {
  const isBeside = side === 'left';
  // The box and its children share the space along one axis and the children stand side by side
  // across it: 'top' and 'bottom' split the height, 'left' the width.
  const [along, across] = isBeside ? ['w', 'h'] : ['h', 'w'];
  const box = textNode('box', 'roundRect', { shows: 'self', adj: [0.06], label: level ? 'node2' : 'node0' });
  // The recursion runs while the layout is being built, not per item of the data, so the level
  // limit is what ends it. Levels 0 to 4 get boxes.
  const below = node('below', {
    alg: 'lin',
    params: { linDir: isBeside ? 'fromT' : 'fromL' },
    constr: ['branch.w = w', 'branch.h = h', `gap.${across} = branch.${across} * 0.05`],
    children: level < 4 ? [each('ch', [nested(side, level + 1), space('gap')])] : [],
  });
  // The shares 0.38 and 0.58 leave 0.04 free between the two. In a height of 100, 'top' puts the
  // box at 0 to 38 and the children at 42 to 100; 'bottom' leaves the children at 0 to 58 and
  // starts the box at 62.
  const full = node('full', {
    alg: 'composite',
    constr: [
      `box.${along} = ${along} * 0.38`,
      `below.${along} = ${along} * 0.58`,
      side === 'bottom' ? 'box.t = h * 0.62' : `below.${isBeside ? 'l' : 't'} = ${along} * 0.42`,
    ],
    children: [box, below],
  });
  // Without children the box takes the whole branch. It keeps the name 'box' so that the font rule
  // in table reaches it too.
  const leaf = textNode('box', 'roundRect', { shows: 'self', adj: [0.06], label: level ? 'node2' : 'node0' });
  return node('branch', {
    alg: 'composite',
    constr: ['full.w = w', 'full.h = h', 'box.w = w', 'box.h = h'],
    children: [when('cnt', 'ch', '>', 0, [full], [leaf])],
  });
}

const table = (side: 'top' | 'bottom' | 'left'): LayoutNode =>
  node('diagram', {
    alg: 'lin',
    params: { linDir: side === 'left' ? 'fromT' : 'fromL' },
    constr: [
      'branch.w = w',
      'branch.h = h',
      side === 'left' ? 'gap.h = branch.h * 0.05' : 'gap.w = branch.w * 0.05',
      '//box.primFontSz == 65',
    ],
    children: [each('ch', [nested(side), space('gap')])],
  });

const levels = 3;

/** The first item is the tree; the later ones name its levels. */
function labeled(isDown: boolean): LayoutNode {
  const [along, across] = isDown ? ['h', 'w'] : ['w', 'h'];
  // Shares are taken of the space still left, so boxes come out equally high at each depth. With
  // three levels the first box gets 0.7 / 3 = 0.2333 of the height and leaves 0.6667 below; the
  // second gets 0.35 of that, again 0.2333. The last level has no children's row, so its box shows
  // the deeper items as text.
  const level = (depth: number): LayoutNode =>
    node('branch', {
      alg: 'composite',
      constr: [
        `box.${along} = ${along} * ${(0.7 / (levels - depth)).toFixed(4)}`,
        `box.${isDown ? 't' : 'l'} = ${along} * ${(0.15 / (levels - depth)).toFixed(4)}`,
        `below.${along} = ${along} * ${(1 - 1 / (levels - depth)).toFixed(4)}`,
        `below.${isDown ? 't' : 'l'} = ${along} * ${(1 / (levels - depth)).toFixed(4)}`,
      ],
      children: [
        textNode('box', 'roundRect', { shows: depth + 1 < levels ? 'self' : 'desOrSelf', label: 'node1' }),
        ...(depth + 1 < levels
          ? [
              node('below', {
                alg: 'lin',
                params: { linDir: isDown ? 'fromL' : 'fromT' },
                constr: ['branch.w = w', 'branch.h = h', `gap.${across} = branch.${across} * 0.08`],
                children: [each('ch', [level(depth + 1), space('gap')])],
              }),
            ]
          : []),
      ],
    });
  // A label and its gap add up to (0.92 + 0.08) / 3, exactly one level of the tree, which keeps
  // the bands behind their boxes. The tree starts at 0.25, so the labels' text has to stay in the
  // first 0.24.
  const items = node('items', {
    alg: 'composite',
    constr: [
      'labels.w = w',
      'labels.h = h',
      ...(isDown ? ['branch.l = w * 0.25', 'branch.w = w * 0.73'] : ['branch.t = h * 0.25', 'branch.h = h * 0.73']),
      '//label.primFontSz == 65',
      '//box.primFontSz == 65',
    ],
    children: [
      node('labels', {
        alg: 'lin',
        params: isDown ? { linDir: 'fromT', vertAlign: 't' } : { linDir: 'fromL', horzAlign: 'l' },
        constr: [
          'label.w = w',
          'label.h = h',
          `label.${along} = ${along} * ${(0.92 / levels).toFixed(4)}`,
          `gap.${along} = ${along} * ${(0.08 / levels).toFixed(4)}`,
        ],
        children: [
          each('ch:2+', [
            textNode('label', 'roundRect', {
              label: 'bgShp',
              adj: [0.1],
              params: isDown ? { parTxLTRAlign: 'l' } : {},
              constr: free(isDown ? 'r' : 'b', 0.76),
            }),
            space('gap'),
          ]),
        ],
      }),
      each('ch:1', [level(0)]),
    ],
  });
  return onGround({}, [0, 0, 1, 1], items);
}

export const hierarchies = {
  Name_and_Title_Organization_Chart: preset(1, () => tree(true, 'rect', 6, nameAndTitle, { srcNode: 'node' }, true), 3),
  Half_Circle_Organization_Chart: preset(1, () => tree(true, 'rect', 6, halfCircle, {}, true), 3),
  Picture_Organization_Chart: preset(1, () => tree(true, 'rect', 6, withPicture(false), {}, true), 3),
  Circle_Picture_Hierarchy: preset(1, () => tree(true, 'rect', 6, withPicture(true)), 3),
  'Horizontal_Multi-Level_Hierarchy': preset(
    1,
    () =>
      tree(false, 'rect', 6, (level) =>
        level
          ? textNode('node', 'rect', { shows: 'self', label: 'node2' })
          : textNode('trunk', 'rect', { shows: 'self', label: 'node0', rot: 270, params: { autoTxRot: 'none' } }),
      ),
    3,
  ),
  Table_Hierarchy: preset(1, () => table('top'), 3),
  Architecture_Layout: preset(1, () => table('bottom'), 3),
  Labeled_Hierarchy: { ...preset(4, () => labeled(true), 2), isOneTree: true },
  Horizontal_Labeled_Hierarchy: { ...preset(4, () => labeled(false), 2), isOneTree: true },
} satisfies Readonly<Record<string, Preset>>;
