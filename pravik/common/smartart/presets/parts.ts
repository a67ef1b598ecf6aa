import { pointsPerMM } from '../../base/units.ts';
import type { LayoutNode, NestedElement } from '../model/LayoutDef.ts';
import { byCount, each, type NodeLook, node, space, textNode, type Way, when } from './describe.ts';

// Items that are made of several parts, each at a place in the room of its item, or in that of the whole diagram.

/**
 * Left, top, width and height as parts of the room. What is round has the place of its middle, and its diameter as a part
 * of the height.
 */
type Place =
  readonly [left: number, top: number, width: number, height: number] | readonly [x: number, y: number, size: number];
type Look = Omit<NodeLook, 'alg' | 'children' | 'shows' | 'shape' | 'shownType'>;
type Kind = 'title' | 'details' | 'all' | 'image' | 'plain' | 'outline' | 'row' | 'column';

interface Part extends Look {
  readonly is: Kind;
  readonly at: Place;
  readonly shape: string;
}
export type Parts = Readonly<Record<string, Part>>;

const part =
  (is: Kind) =>
  (shape: string, at: Place, look: Look = {}): Part => ({ ...look, is, at, shape });
/** The text of the item, that of the items below, or both. */
export const title = part('title');
export const details = part('details');
export const all = part('all');
/** A place for a picture, and a shape that only looks nice. */
export const image = part('image');
export const plain = part('plain');
/** A line across or down: one of its sides is 0. */
export const rule = (at: Place, look: Look = {}): Part => plain('line', at, { label: 'parChTrans1D2', ...look });
/** The shape of an item whose text has a room of its own, with a shape whose name begins with "-". */
export const outline = part('outline');
/** The items below, side by side or one below the other. */
export const row = part('row');
export const column = part('column');

const share = (value: number): string => value.toFixed(4);

/** Room at a side of a text, as a part of the width or the height of its shape: something covers that. */
export const free = (side: 'l' | 't' | 'r' | 'b', part: number): readonly string[] => [
  `${side}Marg = ${side === 'l' || side === 'r' ? 'w' : 'h'} * ${share(part * pointsPerMM)}`,
];

/** Text without a shape. */
export const bare: Look = { label: 'revTx' };
export const bareLeft: Look = { label: 'revTx', params: { parTxLTRAlign: 'l' } };

const isRound = ([, , , height]: Place): boolean => height === undefined;

/** What is round keeps its form: where it may be only so wide, for each part of the height that it has, it is smaller. */
function placeOf(name: string, [x, y, width, height]: Place, widest = 0): string[] {
  const size = share(width);
  if (height === undefined)
    return [
      `${name}.w = h * ${size}`,
      ...(widest ? [`${name}.w <= w * ${share(width * widest)}`] : []),
      `${name}.h = ${name}.w`,
      `${name}.ctrX = w * ${share(x)}`,
      `${name}.ctrY = h * ${share(y)}`,
    ];
  return [
    `${name}.l = w * ${share(x)}`,
    `${name}.t = h * ${share(y)}`,
    `${name}.w = w * ${size}`,
    `${name}.h = h * ${share(height)}`,
  ];
}

function listOf(name: string, isRow: boolean, shape: string, way: Way, look: Look): LayoutNode {
  return node(name, {
    alg: 'lin',
    params: { linDir: isRow ? 'fromL' : 'fromT' },
    constr: ['item.w = w', 'item.h = h', isRow ? 'gap.w = item.w * 0.08' : 'gap.h = item.h * 0.15'],
    children: [each(way, [textNode('item', shape, { label: 'fgAcc1', ...look }), space('gap')])],
  });
}

/** A part, made for an item that a way leads to; without one, for the item in hand. */
function make(name: string, { is, at: _, shape, ...look }: Part, item: Way): LayoutNode {
  const way = (own: Way): Way => (item ? `${item}/${own}` : own);
  switch (is) {
    case 'title':
      return textNode(name, shape, { ...look, shows: item || 'self' });
    case 'all':
      return textNode(name, shape, { ...look, shows: way('desOrSelf') });
    case 'details':
      return textNode(name, shape, {
        label: 'bgAccFollowNode1',
        ...look,
        params: { stBulletLvl: 1, ...look.params },
        shows: way('des'),
      });
    case 'image':
      return node(name, { label: 'fgImgPlace1', isPicture: true, ...look, shape, shows: item || 'self' });
    case 'outline':
      return node(name, { label: 'node1', ...look, shape, shows: way('desOrSelf') });
    case 'plain':
      return node(name, { label: 'bgShp', ...look, shape });
    default:
      return listOf(name, is === 'row', shape, way('ch'), look);
  }
}

const isText = ({ is }: Part): boolean => is === 'title' || is === 'all' || is === 'details';

/** The parts of one item as a node. */
export const compose = (name: string, parts: Parts, more: readonly NestedElement[] = []): LayoutNode =>
  node(name, {
    alg: 'composite',
    constr: Object.entries(parts).flatMap(([one, { at }]) => placeOf(one, at)),
    children: [...Object.entries(parts).map(([one, own]) => make(one, own, '')), ...more],
  });

interface CellsLook {
  /** Arrows lead from item to item; of each, the named parts are joined. */
  readonly hasArrows?: boolean;
  readonly joined?: readonly [from: string, to: string];
  readonly name?: string;
}

/**
 * Items in a row, in a column or in rows that break. The ratio is that of the other side of an item to the one along the
 * line; without one, the items fill the room. Every second item may be made in another way.
 */
export function cells(
  how: 'row' | 'column' | 'rows',
  ratio: number | null,
  gap: number,
  odd: Parts,
  even: Parts | null = null,
  { hasArrows = false, joined, name = 'diagram' }: CellsLook = {},
): LayoutNode {
  const [along, across] = how === 'column' ? ['h', 'w'] : ['w', 'h'];
  const texts = Object.entries({ ...odd, ...even }).filter(([, own]) => isText(own));
  const made = compose('cell', odd);
  const between = hasArrows
    ? node('gap', {
        alg: 'conn',
        shape: 'conn',
        label: 'sibTrans2D1',
        shows: 'self',
        params: joined && { srcNode: joined[0], dstNode: joined[1] },
      })
    : node('gap');
  const leading = space('gap');
  leading.list.splice(0, 1, between);
  return node(name, {
    alg: how === 'rows' ? 'snake' : 'lin',
    params:
      how === 'rows'
        ? { grDir: 'tL', flowDir: 'row', contDir: 'sameDir', off: 'ctr' }
        : { linDir: how === 'row' ? 'fromL' : 'fromT' },
    constr: [
      `cell.${along} = ${along}`,
      ratio === null ? `cell.${across} = ${across}` : `cell.${across} = cell.${along} * ${share(ratio)}`,
      `gap.${along} = cell.${along} * ${share(gap)}`,
      ...(hasArrows ? [`gap.${across} = ${ratio === null ? across : `cell.${along}`} * ${share(gap * 0.8)}`] : []),
      ...(how === 'rows' ? ['sp = gap.w'] : []),
      ...[...texts.map(([one]) => one), 'item'].map((one) => `//${one}.primFontSz == 65`),
    ],
    children: [each('ch', [even ? when('posOdd', 'self', '=', 1, [made], [compose('cell', even)]) : made, leading])],
  });
}

const numbers = (count: number): number[] => Array.from({ length: count }, (_, index) => index);

type PartsOf = (index: number, count: number) => Parts;

interface PlacedPart {
  readonly kind: string;
  readonly name: string;
  readonly one: Part;
  readonly item: Way;
}
const partsIn = (partsOf: PartsOf, count: number): PlacedPart[] =>
  numbers(count).flatMap((index) =>
    Object.entries(partsOf(index, count)).map(([kind, one]) => ({
      kind,
      name: `${kind}${index + 1}`,
      one,
      item: `ch:${index + 1}`,
    })),
  );

/** The texts of a kind share their size. */
function sizesOf(own: readonly PlacedPart[]): string[] {
  const leads = new Map<string, string>();
  const sizes = own.flatMap(({ kind, name, one }) => {
    if (!isText(one)) return [];
    const lead = leads.get(kind);
    if (!lead) leads.set(kind, name);
    return [`${name}.primFontSz == ${lead ? `${lead}.primFontSz` : 65}`];
  });
  return [...sizes, '//item.primFontSz == 65'];
}

const lookOf = (parts: Parts): string =>
  JSON.stringify(Object.entries(parts).map(([name, one]) => [name, { ...one, at: null }]));
/** Whether parts look alike however many there are, so that only their places have to be said for each number. */
const isAlike = (most: number, partsOf: PartsOf, ground: (count: number) => Parts): boolean =>
  numbers(most).every((last) => {
    const count = last + 1;
    const isSame = (index: number): boolean => lookOf(partsOf(index, count)) === lookOf(partsOf(index, most));
    return lookOf(ground(count)) === lookOf(ground(most)) && numbers(count).every(isSame);
  });

/** Items at places that depend on how many there are, up to a number of them; the others wait in the data. */
export function staged(
  most: number,
  ratio: number | null,
  partsOf: PartsOf,
  ground: (count: number) => Parts = () => ({}),
): LayoutNode {
  const places = (count: number): string[] => {
    const parts = partsIn(partsOf, count);
    // In a narrow diagram, no round reaches out of its sides; all become smaller alike.
    const widest = Math.min(
      ...parts.filter(({ one }) => isRound(one.at)).map(({ one: { at } }) => (2 * Math.min(at[0], 1 - at[0])) / at[2]),
    );
    return [
      ...Object.entries(ground(count)).flatMap(([name, { at }]) => placeOf(name, at)),
      ...parts.flatMap(({ name, one }) => placeOf(name, one.at, ratio ? 0 : widest)),
    ];
  };
  const behind = (count: number): LayoutNode[] =>
    Object.entries(ground(count)).map(([name, one]) => make(name, one, ''));
  const stage = (count: number): LayoutNode => {
    const own = partsIn(partsOf, count);
    return node('stage', {
      alg: 'composite',
      constr: [...places(count), ...sizesOf(own)],
      children: [...behind(count), ...own.map(({ name, one, item }) => make(name, one, item))],
    });
  };
  const choices = (count: number): NestedElement[] =>
    count === most ? [stage(most)] : [when('cnt', 'ch', '=', count, [stage(count)], choices(count + 1))];
  const sharedStage = (): LayoutNode =>
    node('stage', {
      alg: 'composite',
      constr: sizesOf(partsIn(partsOf, most)),
      children: [
        ...behind(most),
        ...numbers(most).map((index) =>
          when(
            'cnt',
            'ch',
            '>',
            index,
            Object.entries(partsOf(index, most)).map(([kind, one]) =>
              make(`${kind}${index + 1}`, one, `ch:${index + 1}`),
            ),
          ),
        ),
        byCount(numbers(most).map((last) => places(last + 1))),
      ],
    });
  return node('diagram', {
    alg: 'composite',
    params: ratio ? { ar: ratio } : {},
    constr: ['stage.w = w', 'stage.h = h'],
    children: isAlike(most, partsOf, ground) ? [sharedStage()] : choices(1),
  });
}

/** A shape behind the items, and the room in which these stand. */
export const onGround = (ground: Parts, room: Place, items: LayoutNode): LayoutNode =>
  node('diagram', {
    alg: 'composite',
    constr: [...Object.entries(ground).flatMap(([name, { at }]) => placeOf(name, at)), ...placeOf(items.name!, room)],
    children: [...Object.entries(ground).map(([name, one]) => make(name, one, '')), items],
  });
