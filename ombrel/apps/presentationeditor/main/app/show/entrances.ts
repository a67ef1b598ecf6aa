import type { Entrance } from '#pravik/slide/show/SlideShow.ts';

// How a slide comes in over the one before it. Ways that browsers cannot draw become a fade.

/** What the new slide and the old one do, from their first to their last picture. */
export interface Moves {
  readonly entering?: readonly [Keyframe, Keyframe];
  readonly leaving?: readonly [Keyframe, Keyframe];
}

type Way = readonly [x: number, y: number];
/** Where a slide comes from that goes in a direction. */
const ways: Readonly<Record<string, Way>> = {
  l: [1, 0],
  r: [-1, 0],
  u: [0, 1],
  d: [0, -1],
  lu: [1, 1],
  ru: [-1, 1],
  ld: [1, -1],
  rd: [-1, -1],
};
const still: Keyframe = { transform: 'none' };
const moved = ([x, y]: Way, share: number): Keyframe => ({ transform: `translate(${x * share}%, ${y * share}%)` });
const all: Keyframe = { clipPath: 'inset(0%)' };
const cut = (...sides: number[]): Keyframe => ({ clipPath: `inset(${sides.map((side) => `${side}%`).join(' ')})` });

const movesOf: Readonly<Record<string, ((way: Way) => Moves) | undefined>> = {
  'p:cut': () => ({}),
  'p:push': (way) => ({ entering: [moved(way, 100), still], leaving: [still, moved(way, -100)] }),
  'p:cover': (way) => ({ entering: [moved(way, 100), still] }),
  'p:pull': (way) => ({ leaving: [still, moved(way, -100)] }),
  'p:wipe': ([x, y]) => ({
    entering: [cut(...[y, -x, -y, x].map((side) => Math.max(0, side) * 100)), all],
  }),
  'p:split': () => ({ entering: [cut(0, 50, 0, 50), all] }),
  'p:circle': () => ({ entering: [{ clipPath: 'circle(0%)' }, { clipPath: 'circle(75%)' }] }),
  'p:zoom': () => ({ entering: [{ transform: 'scale(0)' }, still] }),
};

export const fade: Moves = { entering: [{ opacity: 0 }, { opacity: 1 }] };

export const movesFor = ({ element, direction }: Entrance): Moves =>
  movesOf[element]?.(ways[direction] ?? ways['l']!) ?? fade;
