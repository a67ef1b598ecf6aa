/** A rectangle in the frame that a drawing has on the page, before it is turned. */
export interface Sides {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

export const widthOf = ({ left, right }: Sides): number => right - left;
export const heightOf = ({ top, bottom }: Sides): number => bottom - top;

/** The places of the handles, clockwise from the upper left corner. */
export function handlePlaces({ left, top, right, bottom }: Sides): (readonly [x: number, y: number])[] {
  const [x, y] = [(left + right) / 2, (top + bottom) / 2];
  return [
    [left, top],
    [x, top],
    [right, top],
    [right, y],
    [right, bottom],
    [x, bottom],
    [left, bottom],
    [left, y],
  ];
}

const atLeft: readonly number[] = [0, 6, 7];
const atRight: readonly number[] = [2, 3, 4];
const atTop: readonly number[] = [0, 1, 2];
const atBottom: readonly number[] = [4, 5, 6];

export const moveSides = ({ left, top, right, bottom }: Sides, dx: number, dy: number): Sides => ({
  left: left + dx,
  top: top + dy,
  right: right + dx,
  bottom: bottom + dy,
});

/** Nothing becomes smaller than this. */
const least = 1;

/** What a drag of a handle makes of a rectangle. The side or the corner across from it stays. */
export function dragSides(from: Sides, handle: number, dx: number, dy: number, isProportional = false): Sides {
  const { left, top, right, bottom } = from;
  const [isLeft, isTop] = [atLeft.includes(handle), atTop.includes(handle)];
  const [width, height] = [widthOf(from), heightOf(from)];
  let w = isLeft ? width - dx : atRight.includes(handle) ? width + dx : width;
  let h = isTop ? height - dy : atBottom.includes(handle) ? height + dy : height;
  if (isProportional && handle % 2 === 0) {
    const factor = Math.max(w / width, h / height, least / width, least / height);
    [w, h] = [width * factor, height * factor];
  }
  w = Math.max(least, w);
  h = Math.max(least, h);
  return {
    left: isLeft ? right - w : left,
    right: isLeft ? right : left + w,
    top: isTop ? bottom - h : top,
    bottom: isTop ? bottom : top + h,
  };
}

/** Within a reach, the sides that were dragged stop at those of another rectangle. */
export function stopSides(sides: Sides, before: Sides, { left, top, right, bottom }: Sides, reach: number): Sides {
  const stop = (side: keyof Sides, ...edges: number[]): number => {
    const place = sides[side];
    if (place === before[side]) return place;
    return edges.find((edge) => Math.abs(edge - place) < reach) ?? place;
  };
  const stopped = {
    left: stop('left', left),
    top: stop('top', top),
    right: stop('right', right),
    bottom: stop('bottom', bottom),
  };
  return widthOf(stopped) >= least && heightOf(stopped) >= least ? stopped : sides;
}

/** The largest rectangle of a shape that another one holds, in its middle. `aspect` is the height for a width of 1. */
export function sidesOfAspect(within: Sides, aspect: number): Sides {
  const [width, height] = [widthOf(within), heightOf(within)];
  const [w, h] = aspect * width <= height ? [width, aspect * width] : [height / aspect, height];
  const [left, top] = [(within.left + within.right - w) / 2, (within.top + within.bottom - h) / 2];
  return { left, top, right: left + w, bottom: top + h };
}
