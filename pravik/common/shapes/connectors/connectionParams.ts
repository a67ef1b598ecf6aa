import { CNvUniSpPr } from '../../format/shape/CNvUniSpPr.ts';
import type { CMatrix } from '../../graphics/CMatrix.ts';
import type { Geometry } from '../geometry/Geometry.ts';
import type { CGraphicObjectBase } from '../objects/CGraphicObjectBase.ts';
import { CShape } from '../objects/CShape.ts';
import { toFrame } from '../objects/objectBounds.ts';

// Directions count clockwise, in eighths of a turn.
export const CARD_DIRECTION_N = 0;
export const CARD_DIRECTION_E = 2;
export const CARD_DIRECTION_S = 4;
export const CARD_DIRECTION_W = 6;
export type CardDirection = 0 | 2 | 4 | 6;

export interface Box {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

/** One end of a connector: its place, where it leaves to, and the room of what it is joined to. */
export interface ConnectionParams {
  readonly x: number;
  readonly y: number;
  readonly dir: CardDirection;
  readonly bounds: Box;
}

/** A drawing as it stands, or as a drag is about to put it. */
export interface ConnectedFrame {
  readonly geometry: Geometry | null;
  readonly extX: number;
  readonly extY: number;
  /** From its frame to the page. */
  readonly matrix: CMatrix;
}

const anglesPerRadian = (60_000 * 180) / Math.PI;

/** The nearest of the four directions. */
export function directionOf(dx: number, dy: number): CardDirection {
  if (Math.abs(dx) > Math.abs(dy)) return dx > 0 ? CARD_DIRECTION_E : CARD_DIRECTION_W;
  return dy > 0 ? CARD_DIRECTION_S : CARD_DIRECTION_N;
}

export const frameOfDrawing = (drawing: CGraphicObjectBase): ConnectedFrame => ({
  geometry: drawing.getTrackGeometry(),
  extX: drawing.extX,
  extY: drawing.extY,
  matrix: drawing.transform,
});

/** The end of a connector at a site of a drawing; null without such a site. Turned and mirrored drawings turn the way out. */
export function connectionAt({ geometry, extX, extY, matrix }: ConnectedFrame, site: number): ConnectionParams | null {
  const place = geometry?.cnxLst[site];
  if (!place || !Number.isFinite(place.x + place.y)) return null;
  const [x, y] = toFrame(matrix, place.x, place.y);
  const angle = place.ang / anglesPerRadian;
  const [outX, outY] = toFrame(matrix, place.x + Math.cos(angle), place.y + Math.sin(angle));
  const corners = [
    [0, 0],
    [extX, 0],
    [extX, extY],
    [0, extY],
  ].map(([cx, cy]) => toFrame(matrix, cx!, cy!));
  const [xs, ys] = [corners.map(([cx]) => cx), corners.map(([, cy]) => cy)];
  const bounds = { left: Math.min(...xs), top: Math.min(...ys), right: Math.max(...xs), bottom: Math.max(...ys) };
  return { x, y, dir: directionOf(outX - x, outY - y), bounds };
}

/** An end that hangs free faces the other one. */
export function fCalculateConnectionInfo(
  { x: otherX, y: otherY }: { x: number; y: number },
  x: number,
  y: number,
): ConnectionParams {
  const [dx, dy] = [otherX - x, otherY - y];
  return { x, y, dir: directionOf(dx, dy), bounds: { left: x, top: y, right: x, bottom: y } };
}

/** The sites of a drawing that connectors can be joined to. */
export const canConnectTo = (drawing: CGraphicObjectBase): boolean =>
  !isConnector(drawing) && (drawing.getTrackGeometry()?.cnxLst.length ?? 0) > 0;

/** Whether a drawing joins others. */
export const isConnector = (drawing: CGraphicObjectBase): drawing is CShape =>
  drawing instanceof CShape && !!drawing.nvSpPr?.nvUniSpPr;

export type ConnectorEnd = 'stCnx' | 'endCnx';
export const connectorEnds: readonly ConnectorEnd[] = ['stCnx', 'endCnx'];

/** What an end is joined to: a drawing, and the number of its site. */
export interface Joint {
  readonly id: string;
  readonly site: number;
}

export function jointOf(connector: CShape, end: ConnectorEnd): Joint | null {
  const joints = connector.nvSpPr?.nvUniSpPr;
  const [id, site] = [joints?.[`${end}Id`], joints?.[`${end}Idx`]];
  return id && site !== undefined ? { id, site } : null;
}

/** Whether a drawing is a connector that ends where another drawing stands. */
export const isJoined = (drawing: CGraphicObjectBase): boolean =>
  isConnector(drawing) && connectorEnds.some((end) => jointOf(drawing, end));

/** Joins an end of a line to a site, or frees it. A line that joins something is a connector. */
export function setJoint(connector: CShape, end: ConnectorEnd, joint: Joint | null): void {
  const before = connector.nvSpPr?.nvUniSpPr;
  if (!connector.nvSpPr || !(before || joint)) return;
  const joints = before?.copy() ?? new CNvUniSpPr();
  joints[`${end}Id`] = joint?.id;
  joints[`${end}Idx`] = joint?.site;
  joints[`${end}IdFormat`] = undefined;
  connector.nvSpPr.setUniSpPr(joints);
}
