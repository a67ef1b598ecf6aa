import { g_oTableId } from '../../base/globals.ts';
import { type CMatrix, global_MatrixTransformer } from '../../graphics/CMatrix.ts';
import { ExecuteNoHistory } from '../../history/ExecuteNoHistory.ts';
import type { Geometry } from '../geometry/Geometry.ts';
import type { CGraphicObjectBase } from '../objects/CGraphicObjectBase.ts';
import type { CShape } from '../objects/CShape.ts';
import { toFrame } from '../objects/objectBounds.ts';
import {
  type ConnectionParams,
  type ConnectorEnd,
  connectionAt,
  directionOf,
  fCalculateConnectionInfo,
  frameOfDrawing,
  jointOf,
  setJoint,
} from './connectionParams.ts';
import { outlineOf, routeConnector, wayOut } from './routeConnector.ts';

interface Place {
  readonly x: number;
  readonly y: number;
}

/** So near to its place, in millimetres, an end stands there. */
const near = 0.01;
export const isThere = (one: Place, other: Place): boolean => Math.hypot(one.x - other.x, one.y - other.y) < near;

/** An end as the group sees it that the connector stands in. */
export function inOuter(end: ConnectionParams, inverse: CMatrix | null): ConnectionParams {
  if (!inverse) return end;
  const { x, y, dir, bounds } = end;
  const [outX, outY] = wayOut(dir);
  const [[px, py], [qx, qy]] = [toFrame(inverse, x, y), toFrame(inverse, x + outX, y + outY)];
  const corners = [
    toFrame(inverse, bounds.left, bounds.top),
    toFrame(inverse, bounds.right, bounds.top),
    toFrame(inverse, bounds.right, bounds.bottom),
    toFrame(inverse, bounds.left, bounds.bottom),
  ];
  const [xs, ys] = [corners.map(([cx]) => cx), corners.map(([, cy]) => cy)];
  const box = { left: Math.min(...xs), top: Math.min(...ys), right: Math.max(...xs), bottom: Math.max(...ys) };
  return { x: px, y: py, dir: directionOf(qx - px, qy - py), bounds: box };
}

/** Whether an outline has the same name and the same values. */
export const isSameOutline = (one: Geometry | null | undefined, other: Geometry): boolean =>
  one?.preset === other.preset && Object.keys(other.avLst).every((name) => one.gdLst[name] === other.gdLst[name]);

/** Drawings are laid out when they are painted: who asks for their frames before that wants them as they will be. */
function layOut(drawing: CGraphicObjectBase): void {
  const top = drawing.group?.getMainGroup() ?? drawing;
  ExecuteNoHistory(top.recalculate, top, [], true);
}

type Find = (id: string) => CGraphicObjectBase | null | undefined;
const findInDocument: Find = (id) => g_oTableId.Get_ById<CGraphicObjectBase>(id);

/** The site that an end is joined to, where its drawing stands now. */
export function joinedSite(connector: CShape, end: ConnectorEnd, find = findInDocument): ConnectionParams | null {
  const joint = jointOf(connector, end);
  const drawing = joint && find(joint.id);
  if (!drawing) return null;
  layOut(drawing);
  return connectionAt(frameOfDrawing(drawing), joint.site);
}

/** What the numbers of the sites mean that an end can be joined to. */
export function sitesAround(connector: CShape, end: ConnectorEnd): string | null {
  const joint = jointOf(connector, end);
  const drawing = joint && (g_oTableId.Get_ById(joint.id) as CGraphicObjectBase | null);
  if (drawing) layOut(drawing);
  const geometry = drawing?.getTrackGeometry();
  return geometry ? `${geometry.preset} ${geometry.cnxLstInfo.length}` : null;
}

/** The drawing has another outline: the end goes to the site of that which lies nearest to where it was. */
export function joinNearest(connector: CShape, end: ConnectorEnd, { x, y }: Place): void {
  const { id } = jointOf(connector, end)!;
  const drawing = g_oTableId.Get_ById(id) as CGraphicObjectBase;
  layOut(drawing);
  const distances = (drawing.getTrackGeometry()?.cnxLst ?? []).map((place) => {
    const [siteX, siteY] = toFrame(drawing.transform, place.x, place.y);
    return Math.hypot(siteX - x, siteY - y);
  });
  setJoint(connector, end, distances.length ? { id, site: distances.indexOf(Math.min(...distances)) } : null);
}

/** Where the ends of a line are on the page. */
export function endsOf(line: CShape): readonly [start: Place, end: Place] {
  layOut(line);
  const { transform, extX, extY } = line;
  const [[startX, startY], [endX, endY]] = [toFrame(transform, 0, 0), toFrame(transform, extX, extY)];
  return [
    { x: startX, y: startY },
    { x: endX, y: endY },
  ];
}

/**
 * Leads a connector to what it joins. Where it does so already, nothing changes. The caller has opened the step to undo, and
 * says how to find drawings that are in no document yet.
 */
export function followJoints(connector: CShape, find?: Find): void {
  const [start, end] = [joinedSite(connector, 'stCnx', find), joinedSite(connector, 'endCnx', find)];
  if (!start && !end) return;
  const [startNow, endNow] = endsOf(connector);
  const { group } = connector;
  const [startTo, endTo] = [start ?? startNow, end ?? endNow];
  if (isThere(startTo, startNow) && isThere(endTo, endNow)) return;
  const from = start ?? fCalculateConnectionInfo(endTo, startTo.x, startTo.y);
  const to = end ?? fCalculateConnectionInfo(startTo, endTo.x, endTo.y);
  const inverse = group && global_MatrixTransformer.Invert(group.transform);
  const geometry = connector.getGeometry();
  const route = routeConnector(inOuter(from, inverse), inOuter(to, inverse), geometry?.preset ?? '');
  const { cx, cy } = group?.getResultScaleCoefficients() ?? { cx: 1, cy: 1 };
  const { frame } = route;
  const outer = group?.spPr?.xfrm;
  connector.frameForSize();
  connector.setTransformParams(
    frame.x / cx + (outer?.chOffX ?? 0),
    frame.y / cy + (outer?.chOffY ?? 0),
    frame.extX / cx,
    frame.extY / cy,
    frame.rot,
    frame.flipH,
    frame.flipV,
  );
  const outline = ExecuteNoHistory(() => outlineOf(route, geometry), null, []);
  if (!isSameOutline(connector.spPr?.geometry, outline)) connector.spPr?.setGeometry(outline.createDuplicate());
}
