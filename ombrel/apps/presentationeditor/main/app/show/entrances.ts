import { named } from '#pravik/common/base/named.ts';
import { areaAt } from '#pravik/slide/show/curtains.ts';
import type { Entrance } from '#pravik/slide/show/SlideShow.ts';

// How a slide comes in over the one before it. Ways that browsers cannot draw become one that is near, or a fade.

/** What the new slide and the old one do, from their first to their last picture. */
export interface Moves {
  readonly entering?: readonly Keyframe[];
  readonly leaving?: readonly Keyframe[];
}

type Way = readonly [x: number, y: number];
/** Where a slide comes from that goes in a direction. */
const ways: Readonly<Record<string, Way>> = named({
  l: [1, 0],
  r: [-1, 0],
  u: [0, 1],
  d: [0, -1],
  lu: [1, 1],
  ru: [-1, 1],
  ld: [1, -1],
  rd: [-1, -1],
});
const still: Keyframe = { transform: 'none' };
const moved = ([x, y]: Way, share: number): Keyframe => ({ transform: `translate(${x * share}%, ${y * share}%)` });
const all: Keyframe = { clipPath: 'inset(0%)' };
const cut = (...sides: number[]): Keyframe => ({ clipPath: `inset(${sides.map((side) => `${side}%`).join(' ')})` });

/** So many pictures make a slide that comes in by pieces; of many small ones, fewer do. */
const [pictures, fewPictures] = [30, 10];

/** Shows the new slide piece by piece, as drawings come. The pieces are one line, which goes back to its beginning behind each. */
function pieces(filter: string, count = pictures): Moves {
  const entering = Array.from({ length: count + 1 }, (_, at): Keyframe => {
    const area = areaAt(filter, at / count) ?? [];
    const start = area[0]?.[0] ?? [0, 0];
    const line = area.flatMap((piece) => [...piece, piece[0]!, start]);
    const places = [start, ...line].map(([x, y]) => `${(x * 100).toFixed(1)}% ${(y * 100).toFixed(1)}%`);
    return { clipPath: `polygon(evenodd, ${places.join(', ')})` };
  });
  return { entering };
}

const isUpright = ({ dir = '' }: Entrance['options']): boolean => dir === 'vert';
const upright = (options: Entrance['options']): string => (isUpright(options) ? 'vertical' : 'horizontal');
const corners = named({ ru: 'upRight', ld: 'downLeft', rd: 'downRight' });

const push = (way: Way): Moves => ({ entering: [moved(way, 100), still], leaving: [still, moved(way, -100)] });
const grow = (): Moves => ({ entering: [{ transform: 'scale(0)' }, still] });
/** The old slide turns until it is a line, and from there on it is the new one. */
function flip([x]: Way): Moves {
  const turned = (angle: number): Keyframe => ({ transform: `perspective(200vw) rotateY(${angle}deg)` });
  const [away, back] = [turned(-90 * (x || 1)), turned(90 * (x || 1))];
  return {
    entering: [back, { ...back, offset: 0.5 }, turned(0)],
    leaving: [turned(0), { ...away, offset: 0.5 }, away],
  };
}

const movesOf: Readonly<Record<string, ((way: Way, options: Entrance['options']) => Moves) | undefined>> = {
  'p:cut': () => ({}),
  'p:push': push,
  'p:cover': (way) => ({ entering: [moved(way, 100), still] }),
  'p:pull': (way) => ({ leaving: [still, moved(way, -100)] }),
  'p:wipe': ([x, y]) => ({
    entering: [cut(...[y, -x, -y, x].map((side) => Math.max(0, side) * 100)), all],
  }),
  'p:split': (_way, { orient, dir = 'out' }) => pieces(`barn(${dir}${orient === 'vert' ? 'Vertical' : 'Horizontal'})`),
  'p:circle': () => ({ entering: [{ clipPath: 'circle(0%)' }, { clipPath: 'circle(75%)' }] }),
  'p:zoom': grow,
  'p:blinds': (_way, options) => pieces(`blinds(${upright(options)})`),
  'p:checker': (_way, options) => pieces(`checkerboard(${isUpright(options) ? 'down' : 'across'})`),
  'p:randomBar': (_way, options) => pieces(`randombar(${upright(options)})`),
  'p:comb': (_way, options) => pieces(`blinds(${upright(options)})`),
  'p:dissolve': () => pieces('dissolve', fewPictures),
  'p:diamond': () => pieces('diamond(out)'),
  'p:plus': () => pieces('plus(out)'),
  'p:strips': (_way, { dir = '' }) => pieces(`strips(${corners[dir] ?? 'upLeft'})`),
  'p:wedge': () => pieces('wedge'),
  'p:wheel': (_way, { spokes = '4' }) => pieces(`wheel(${spokes})`),
  'p:newsflash': () => ({
    entering: [{ transform: 'scale(0) rotate(720deg)' }, { transform: 'scale(1) rotate(0deg)' }],
  }),
  'p14:pan': push,
  'p14:conveyor': push,
  'p14:gallery': push,
  'p14:ferris': push,
  'p14:flip': flip,
  'p14:switch': flip,
  'p14:prism': flip,
  'p14:flythrough': grow,
  'p14:warp': grow,
  'p14:flash': () => ({ entering: [{ filter: 'brightness(9)' }, { filter: 'none' }] }),
  'p14:doors': (_way, options) => pieces(`barn(out${isUpright(options) ? 'Vertical' : 'Horizontal'})`),
  'p14:wheelReverse': (_way, { spokes = '1' }) => pieces(`wheel(${spokes})`),
  'p14:glitter': () => pieces('dissolve', fewPictures),
};

export const fade: Moves = { entering: [{ opacity: 0 }, { opacity: 1 }] };

export function movesFor({ element, options }: Entrance): Moves {
  // By chance, another one each time.
  const known = Object.values(movesOf);
  const make = element === 'p:random' ? known[Math.floor(Math.random() * known.length)] : movesOf[element];
  return make?.(ways[options['dir'] ?? ''] ?? ways['l']!, options) ?? fade;
}
