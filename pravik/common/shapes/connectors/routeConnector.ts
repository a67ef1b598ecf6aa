import type { Geometry } from '../geometry/Geometry.ts';
import { CreateGeometry } from '../geometry/presets.ts';
import type { DrawingFrame } from '../objects/objectFrame.ts';
import {
  type Box,
  CARD_DIRECTION_E,
  CARD_DIRECTION_W,
  type CardDirection,
  type ConnectionParams,
} from './connectionParams.ts';

/** A frame with the outline that leads from its one corner to the other. */
export interface ConnectorRoute {
  readonly frame: DrawingFrame;
  readonly preset: string;
  /** The values of its outline: parts of the width and the height, in 100,000ths. */
  readonly adjustments: readonly number[];
  /** The middle piece lies halfway between two ends that face each other: it may lie elsewhere. */
  readonly isFree: boolean;
}

const bent = /^(bent|curved)Connector\d$/;
/** How far a line goes on before it bends around a drawing, in millimetres. */
const margin = 6;
/** Parts of nothing lead nowhere. */
const leastSide = 0.01;
const whole = 100_000;

interface Bends {
  count: number;
  /** Where the pieces lie that run across, along, and across again. */
  places: readonly number[];
  isFree?: boolean;
}

/**
 * The fewest bends that leave both ends in their directions and go around both boxes. The line begins at 0, 0 and runs
 * along x, forward or back; it ends at `w`, `h`, neither of which is negative.
 */
function findBends(start: 1 | -1, endX: number, endY: number, w: number, from: Box, to: Box): Bends {
  const left = Math.min(from.left, to.left) - margin;
  const right = Math.max(from.right, to.right) + margin;
  const bottom = Math.max(from.bottom, to.bottom) + margin;
  const between = from.right < to.left ? (from.right + to.left) / 2 : null;
  const below = from.bottom < to.top ? (from.bottom + to.top) / 2 : null;
  if (endX !== 0) {
    if (start === 1 && endX === -1) return { count: 3, places: [w / 2], isFree: true };
    if (start === endX) return { count: 3, places: [start === 1 ? right : left] };
    return { count: 5, places: [from.left - margin, below ?? bottom, to.right + margin] };
  }
  if (endY === -1) {
    if (start === 1) return { count: 2, places: [] };
    return { count: 4, places: [from.left - margin, below ?? Math.min(from.top, to.top) - margin] };
  }
  if (start === -1) return { count: 4, places: [left, bottom] };
  return { count: 4, places: between === null ? [right, bottom] : [between, to.bottom + margin] };
}

const vectors: Readonly<Record<CardDirection, readonly [x: number, y: number]>> = {
  0: [0, -1],
  2: [1, 0],
  4: [0, 1],
  6: [-1, 0],
};

/** One step away from a drawing. */
export const wayOut = (dir: CardDirection): readonly [x: number, y: number] => vectors[dir];

/** The way of a connector between its ends. */
export function routeConnector(start: ConnectionParams, end: ConnectionParams, preset: string): ConnectorRoute {
  const [dx, dy] = [end.x - start.x, end.y - start.y];
  const frameAround = (extX: number, extY: number): DrawingFrame => ({
    x: start.x + dx / 2 - extX / 2,
    y: start.y + dy / 2 - extY / 2,
    extX,
    extY,
    rot: 0,
    flipH: dx < 0,
    flipV: dy < 0,
  });
  const [, family] = bent.exec(preset) ?? [];
  if (!family) return { frame: frameAround(Math.abs(dx), Math.abs(dy)), preset, adjustments: [], isFree: false };
  // Outlines begin along their width: where the line leaves up or down, the frame lies on its side.
  const isAlong = start.dir === CARD_DIRECTION_E || start.dir === CARD_DIRECTION_W;
  const turned = (x: number, y: number): [number, number] => (isAlong ? [x, y] : [y, -x]);
  const [u, v] = turned(dx, dy);
  const [signU, signV] = [u < 0 ? -1 : 1, v < 0 ? -1 : 1];
  const inFrame = (x: number, y: number): [number, number] => {
    const [a, b] = turned(x, y);
    return [a * signU + 0, b * signV + 0];
  };
  const boxInFrame = ({ left, top, right, bottom }: Box): Box => {
    const [x0, y0] = inFrame(left - start.x, top - start.y);
    const [x1, y1] = inFrame(right - start.x, bottom - start.y);
    return { left: Math.min(x0, x1), top: Math.min(y0, y1), right: Math.max(x0, x1), bottom: Math.max(y0, y1) };
  };
  const [forward] = inFrame(...vectors[start.dir]);
  const [endX, endY] = inFrame(...vectors[end.dir]);
  const [w, h] = [Math.max(Math.abs(u), leastSide), Math.max(Math.abs(v), leastSide)];
  const boxes = [boxInFrame(start.bounds), boxInFrame(end.bounds)] as const;
  const { count, places, isFree = false } = findBends(forward > 0 ? 1 : -1, endX, endY, w, ...boxes);
  const frame = { ...frameAround(w, h), flipH: u < 0, flipV: v < 0, rot: isAlong ? 0 : Math.PI / 2 };
  const adjustments = places.map((place, index) => Math.round((place / (index % 2 ? h : w)) * whole));
  return { frame, preset: `${family}Connector${count}`, adjustments, isFree };
}

/** The outline of a route. Where somebody has moved the middle piece, it keeps its share as long as there is one. */
export function outlineOf({ preset, adjustments, isFree }: ConnectorRoute, before: Geometry | null = null): Geometry {
  const geometry = CreateGeometry(preset);
  const keptShare = isFree && before?.preset === preset ? before.gdLst['adj1'] : undefined;
  const isKept = keptShare !== undefined && keptShare > 0 && keptShare < whole;
  for (const [index, value] of adjustments.entries())
    geometry.setAdjValue(`adj${index + 1}`, String(isKept ? keptShare : value));
  return geometry;
}
