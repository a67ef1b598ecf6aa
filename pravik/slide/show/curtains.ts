import { named } from '../../common/base/named.ts';
import type { CMatrix } from '../../common/graphics/CMatrix.ts';
import type { CGraphics } from '../../common/graphics/canvas/CGraphics.ts';
import type { Frame } from './showParts.ts';

// Drawings that come or go bit by bit where they stand: as a whole they fade, or some of their area is there before the rest.

type Place = readonly [x: number, y: number];
/** Areas in shares of a frame. What lies in two of them is in none. */
type Area = readonly (readonly Place[])[];

export interface Curtain {
  /** The name of the way, with its direction in brackets: "wipe(left)". */
  readonly filter: string;
  readonly isComing: boolean;
  /** How much of it stays to be seen in the end, of what only grows paler. */
  readonly rest: number | null;
}

/** Reads the step of an effect that lets something come or go in one of these ways. */
export function curtainOf(step: string): Curtain | null {
  const [, own] = /<p:animEffect\b([^>]*)>/.exec(step) ?? [];
  if (own === undefined) return null;
  const opacity = /\bopacity:\s*([\d.]+)/.exec(own)?.[1];
  const rest = opacity === undefined ? null : Number(opacity);
  const filter = /\bfilter="([^"]*)"/.exec(own)?.[1] ?? '';
  if (filter === 'image' && rest === null) return null;
  return { filter, isComing: rest === null && !own.includes('transition="out"'), rest };
}

const box = (left: number, top: number, right: number, bottom: number): Place[] => [
  [left, top],
  [right, top],
  [right, bottom],
  [left, bottom],
];
/** Shadows and lines lie around a frame. */
const whole = box(-1, -1, 2, 2);

/** A part of a disc around the middle that is larger than the frame, clockwise from its top, in turns. */
function sector(from: number, to: number): Place[] {
  const count = Math.max(1, Math.ceil((to - from) * 24));
  const points = Array.from({ length: count + 1 }, (_, at): Place => {
    const angle = 2 * Math.PI * (from + ((to - from) * at) / count);
    return [0.5 + 2 * Math.sin(angle), 0.5 - 2 * Math.cos(angle)];
  });
  return [[0.5, 0.5], ...points];
}

/** Figures that grow from the middle until they fill the frame. */
const figures: Readonly<Record<string, ((size: number, way: string) => Place[]) | undefined>> = named({
  box: (size) => box(0.5 - size / 2, 0.5 - size / 2, 0.5 + size / 2, 0.5 + size / 2),
  barn: (size, way) =>
    way.endsWith('Vertical') ? box(0.5 - size / 2, -1, 0.5 + size / 2, 2) : box(-1, 0.5 - size / 2, 2, 0.5 + size / 2),
  circle: (size) =>
    Array.from({ length: 48 }, (_, at): Place => {
      const angle = (at * Math.PI) / 24;
      return [0.5 + Math.SQRT1_2 * size * Math.cos(angle), 0.5 + Math.SQRT1_2 * size * Math.sin(angle)];
    }),
  diamond: (size) => [
    [0.5, 0.5 - size],
    [0.5 + size, 0.5],
    [0.5, 0.5 + size],
    [0.5 - size, 0.5],
  ],
  plus: (size) => {
    const [near, far] = [0.5 - size / 2, 0.5 + size / 2];
    const [top, right, bottom, left] = [
      box(near, -1, far, near),
      box(far, near, 2, far),
      box(near, far, far, 2),
      box(-1, near, near, far),
    ];
    return [
      top[0]!,
      top[1]!,
      top[2]!,
      right[1]!,
      right[2]!,
      right[3]!,
      bottom[2]!,
      bottom[3]!,
      bottom[0]!,
      left[3]!,
      left[0]!,
      left[1]!,
    ];
  },
});

/** Bars and squares that come in no order, but always in the same. */
const orderOf = (at: number): number => Math.abs((Math.sin((at + 1) * 12.9898) * 43_758.5453) % 1);

const turned = (area: Place[]): Place[] => area.map(([x, y]) => [y, x]);
const blinds = 6;
const squares = 8;
const bars = 40;
const dots = 24;
const mostSpokes = 32;
const corners: Readonly<Record<string, Place | undefined>> = named({
  downLeft: [1, 0],
  downRight: [0, 0],
  upLeft: [1, 1],
  upRight: [0, 1],
});

const covers: Readonly<Record<string, ((share: number, way: string) => Area) | undefined>> = named({
  wipe: (share, way) => [
    way === 'left'
      ? box(-1, -1, share, 2)
      : way === 'right'
        ? box(1 - share, -1, 2, 2)
        : way === 'up'
          ? box(-1, -1, 2, share)
          : box(-1, 1 - share, 2, 2),
  ],
  blinds: (share, way) =>
    Array.from({ length: blinds }, (_, at) => {
      const strip = box(-1, at / blinds, 2, (at + share) / blinds);
      return way === 'vertical' ? turned(strip) : strip;
    }),
  checkerboard: (share, way) =>
    Array.from({ length: squares * (squares + 1) }, (_, at) => {
      const row = Math.floor(at / (squares + 1));
      const start = (at % (squares + 1)) - (row % 2 ? 0.5 : 1);
      const square = box(start / squares, row / squares, (start + share) / squares, (row + 1) / squares);
      return way === 'down' ? turned(square) : square;
    }),
  randombar: (share, way) =>
    Array.from({ length: bars }, (_, at) => at).flatMap((at) => {
      if (orderOf(at) >= share) return [];
      const bar = box(-1, at / bars, 2, (at + 1) / bars);
      return [way === 'vertical' ? turned(bar) : bar];
    }),
  dissolve: (share) =>
    Array.from({ length: dots * dots }, (_, at) => at).flatMap((at) => {
      const [column, row] = [at % dots, Math.floor(at / dots)];
      const dot = box(column / dots, row / dots, (column + 1) / dots, (row + 1) / dots);
      return orderOf(at) < share ? [dot] : [];
    }),
  strips: (share, way) => {
    const [x, y] = corners[way] ?? [0, 0];
    const reach = 2 * share;
    return [
      [
        [x, y],
        [x ? 1 - reach : reach, y],
        [x, y ? 1 - reach : reach],
      ],
    ];
  },
  wedge: (share) => [sector(-share / 2, share / 2)],
  wheel: (share, way) => {
    const spokes = Math.min(Number(way) || 1, mostSpokes);
    return Array.from({ length: spokes }, (_, at) => sector(at / spokes, (at + share) / spokes));
  },
});

/** The area that has changed at a share of the way; null for what changes everywhere at once. */
export function areaAt(filter: string, share: number): Area | null {
  const [, name = '', way = ''] = /^(\w+)(?:\((\w*)\))?/.exec(filter) ?? [];
  // In the end, nothing may be left over at the edges.
  if (share >= 1) return covers[name] || figures[name] ? [whole] : null;
  const figure = figures[name];
  if (!figure) return covers[name]?.(share, way) ?? null;
  return way.startsWith('in') ? [whole, figure(1 - share, way)] : [figure(share, way)];
}

/** How much is to be seen at a share of the way, of what changes everywhere at once. */
const strengthAt = ({ isComing, rest }: Curtain, share: number): number =>
  isComing ? share : 1 - share * (1 - (rest ?? 0));

/** Paints what comes or goes. It keeps the copies of the canvas that it needs for that. */
export class CurtainPainter {
  private readonly spare: HTMLCanvasElement[] = [];

  /** Paints something, and puts back what stood there before: in some of its area, or everywhere by a share. */
  paint(
    graphics: CGraphics,
    frame: Frame,
    pose: CMatrix | null,
    curtain: Curtain,
    share: number,
    draw: () => void,
  ): void {
    const { canvas } = graphics.m_oContext;
    const before = this.spare.pop() ?? document.createElement('canvas');
    if (before.width !== canvas.width) before.width = canvas.width;
    if (before.height !== canvas.height) before.height = canvas.height;
    const copy = before.getContext('2d')!;
    copy.globalCompositeOperation = 'copy';
    copy.drawImage(canvas, 0, 0);
    draw();
    const { filter, isComing } = curtain;
    const area = areaAt(filter, share);
    const context = graphics.m_oContext;
    context.save();
    context.setTransform(1, 0, 0, 1, 0, 0);
    if (area) context.clip(pathOf(isComing ? [box(-9, -9, 10, 10), ...area] : area, graphics, frame, pose), 'evenodd');
    else context.globalAlpha = 1 - strengthAt(curtain, share);
    context.drawImage(before, 0, 0);
    context.restore();
    this.spare.push(before);
  }

  /** The same for a letter. There may be many of them, and nothing of one lies over another. */
  paintLetter(...given: Parameters<CurtainPainter['paint']>): void {
    const [graphics, , , curtain, share, draw] = given;
    if (areaAt(curtain.filter, share)) {
      this.paint(...given);
      return;
    }
    const { globalAlpha } = graphics;
    graphics.put_GlobalAlpha(true, globalAlpha * strengthAt(curtain, share));
    draw();
    graphics.put_GlobalAlpha(true, globalAlpha);
  }

  /** Nothing moves any more: the memory of the copies goes back at once. */
  free(): void {
    for (const canvas of this.spare.splice(0)) canvas.width = 0;
  }
}

/** An area of a frame on the canvas. */
function pathOf(area: Area, { m_oCoordTransform }: CGraphics, frame: Frame, pose: CMatrix | null): Path2D {
  const path = new Path2D();
  for (const points of area) {
    for (const [at, [x, y]] of points.entries()) {
      const place = [frame.x + x * frame.extX, frame.y + y * frame.extY] as const;
      const onSlide = pose ? ([pose.TransformPointX(...place), pose.TransformPointY(...place)] as const) : place;
      const dot = [
        m_oCoordTransform.TransformPointX(...onSlide),
        m_oCoordTransform.TransformPointY(...onSlide),
      ] as const;
      if (at) path.lineTo(...dot);
      else path.moveTo(...dot);
    }
    path.closePath();
  }
  return path;
}
