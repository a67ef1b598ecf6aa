import {
  type ConnectedFrame,
  connectorEnds,
  frameOfDrawing,
  isConnector,
  jointOf,
  setJoint,
} from '../../shapes/connectors/connectionParams.ts';
import {
  endsOf,
  followJoints,
  isThere,
  joinedSite,
  joinNearest,
  sitesAround,
} from '../../shapes/connectors/followJoints.ts';
import type { CGraphicObjectBase } from '../../shapes/objects/CGraphicObjectBase.ts';
import { type CGroupShape, withMembers } from '../../shapes/objects/CGroupShape.ts';
import type { CShape } from '../../shapes/objects/CShape.ts';
import type { DrawingObjectsController } from '../DrawingObjectsController.ts';
import { FrameTrack, settleGroup } from '../tracks/frameTracks.ts';
import { ConnectorTrack } from './ConnectorTrack.ts';

const idsOf = (drawings: readonly CGraphicObjectBase[]): Set<string> =>
  new Set(drawings.flatMap(withMembers).map(({ Id }) => Id));

/** The connectors of the page with an end at one of some drawings. */
function connectorsAt(controller: DrawingObjectsController, ids: ReadonlySet<string>): CShape[] {
  return controller.drawingObjects
    .getDrawingObjects()
    .flatMap(withMembers)
    .filter(isConnector)
    .filter((connector) => connectorEnds.some((end) => ids.has(jointOf(connector, end)?.id ?? '')));
}

/** A drawing as it stands, or as the drag puts it. */
export function findConnected(controller: DrawingObjectsController, id: string): ConnectedFrame | null {
  for (const track of controller.arrTrackObjects) {
    const dragged = track instanceof FrameTrack && !(track instanceof ConnectorTrack) ? track.find(id) : null;
    if (dragged) return dragged;
  }
  const drawing = controller.drawingObjects
    .getDrawingObjects()
    .flatMap(withMembers)
    .find(({ Id }) => Id === id);
  return drawing ? frameOfDrawing(drawing) : null;
}

/** A drag begins: the connectors at what is dragged go along. */
export function addConnectorTracks(controller: DrawingObjectsController): void {
  const dragged = controller.arrTrackObjects.flatMap((track) =>
    track instanceof FrameTrack ? [track.originalObject] : [],
  );
  if (dragged.length === 0) return;
  const ids = idsOf(dragged);
  const found = new Map<string, ConnectedFrame | null>();
  // What stays where it is is looked for once.
  const find = (id: string): ConnectedFrame | null => {
    if (ids.has(id)) return findConnected(controller, id);
    if (!found.has(id)) found.set(id, findConnected(controller, id));
    return found.get(id)!;
  };
  for (const connector of connectorsAt(controller, ids))
    if (!ids.has(connector.Id)) controller.arrTrackObjects.push(new ConnectorTrack(connector, find));
}

export function followConnectors(controller: DrawingObjectsController): void {
  for (const track of controller.arrTrackObjects) if (track instanceof ConnectorTrack) track.follow();
}

/** Connectors that were dragged away from what they were joined to let go of it. */
export function freeDragged(controller: DrawingObjectsController): void {
  const dragged = controller.arrTrackObjects.flatMap((track) =>
    track instanceof FrameTrack && !(track instanceof ConnectorTrack) && track.bIsTracked ? [track.originalObject] : [],
  );
  const ids = idsOf(dragged);
  for (const connector of dragged.filter(isConnector))
    for (const end of connectorEnds) {
      const joint = jointOf(connector, end);
      if (joint && !ids.has(joint.id)) setJoint(connector, end, null);
    }
}

/** Drawings go: connectors that were joined to them hang free. */
export function resetShapes(controller: DrawingObjectsController, drawings: readonly CGraphicObjectBase[]): void {
  const ids = idsOf(drawings);
  for (const connector of connectorsAt(controller, ids))
    for (const end of connectorEnds) if (ids.has(jointOf(connector, end)?.id ?? '')) setJoint(connector, end, null);
}

/**
 * Makes a change of drawings, which are the selected ones if no others are given. Connectors go on to lead to the sites that
 * it moves. One that itself is moved away from its site lets go of that.
 */
export function changeConnected(
  controller: DrawingObjectsController,
  change: () => void,
  drawings: readonly CGraphicObjectBase[] = controller.getSelectedArray(),
): void {
  const ids = idsOf(drawings);
  const sitesOf = (connector: CShape) => connectorEnds.map((end) => joinedSite(connector, end));
  const outlinesOf = (connector: CShape) => connectorEnds.map((end) => sitesAround(connector, end));
  const joined = ids.size ? connectorsAt(controller, ids) : [];
  const before = joined.map((one) => [one, sitesOf(one), outlinesOf(one), endsOf(one)] as const);
  const own = drawings
    .flatMap(withMembers)
    .filter(isConnector)
    .map((one) => [one, endsOf(one), one.nvSpPr?.nvUniSpPr] as const);
  change();
  if (!before.length && !own.length) return;
  const present = new Set(controller.drawingObjects.getDrawingObjects().flatMap(withMembers));
  const groups = new Set<CGroupShape>();
  const followed = new Set<CShape>();
  for (const [connector, sites, outlines, places] of before) {
    if (!present.has(connector)) continue;
    for (const [index, end] of connectorEnds.entries()) {
      const now = sitesAround(connector, end);
      if (sites[index] && now !== null && now !== outlines[index]) joinNearest(connector, end, sites[index]);
    }
    const isMoved = sitesOf(connector).some((site, index) => site && !(sites[index] && isThere(site, sites[index])));
    // A drag took it to where its shape was to be, which has another size by its text.
    const isTaken = !ids.has(connector.Id) && endsOf(connector).some((end, index) => !isThere(end, places[index]!));
    if (!isMoved && !isTaken) continue;
    followJoints(connector);
    followed.add(connector);
    if (connector.group) groups.add(connector.group.getMainGroup());
  }
  for (const [connector, places, joints] of own) {
    // What the change itself has joined stays so.
    const isJoinedAnew = connector.nvSpPr?.nvUniSpPr !== joints;
    if (!present.has(connector) || followed.has(connector) || isJoinedAnew) continue;
    const now = endsOf(connector);
    for (const [index, end] of connectorEnds.entries())
      if (jointOf(connector, end) && !isThere(now[index]!, places[index]!)) setJoint(connector, end, null);
  }
  // A group that was itself given a size keeps it, or else the former size wouldn't bring back what stood there.
  for (const group of groups) if (!ids.has(group.Id)) settleGroup(group);
}

/** Leads connectors to what they join; groups reach around what stands in them then. */
function leadAgain(connectors: readonly CShape[]): void {
  for (const connector of connectors) followJoints(connector);
  for (const group of new Set(connectors.flatMap(({ group }) => group?.getMainGroup() ?? []))) settleGroup(group);
}

/** The connectors of a page that have moved, or what they join. */
function connectorsMoved(
  drawings: readonly CGraphicObjectBase[],
  hasMoved: (drawing: CGraphicObjectBase) => boolean,
): CShape[] {
  const isMoved = (drawing: CGraphicObjectBase | null | undefined): boolean =>
    !!drawing && (hasMoved(drawing) || isMoved(drawing.group));
  const present = drawings.flatMap(withMembers);
  return present.filter(isConnector).filter((connector) => {
    const joined = connectorEnds.map((end) => jointOf(connector, end)?.id);
    return isMoved(connector) || present.some((one) => joined.includes(one.Id) && isMoved(one));
  });
}

/**
 * Two may have moved at the same moment what a connector is joined to: it leads there again. Takes the drawings of a page,
 * and the frames that have changed.
 */
export const followMoved = (drawings: readonly CGraphicObjectBase[], frames: ReadonlySet<object>): void =>
  leadAgain(connectorsMoved(drawings, (one) => frames.has(one.spPr?.xfrm ?? one)));

/** How far the ends of a connector are from the sites that they are joined to. */
const gapsOf = (connector: CShape): { x: number; y: number }[] =>
  endsOf(connector).map(({ x, y }, index) => {
    const site = joinedSite(connector, connectorEnds[index]!);
    return site ? { x: x - site.x, y: y - site.y } : { x: 0, y: 0 };
  });

/** The same for some drawings that have changed, where a connector has come off its sites. */
export function followLoose(
  drawings: readonly CGraphicObjectBase[],
  isChanged: (drawing: CGraphicObjectBase) => boolean,
): void {
  const isLoose = (connector: CShape): boolean => gapsOf(connector).some((gap) => !isThere(gap, { x: 0, y: 0 }));
  leadAgain(connectorsMoved(drawings, isChanged).filter(isLoose));
}

/**
 * Rows and columns take each drawing of a sheet along by itself, and stretch it: a connector that doesn't end at its sites as
 * it did leads there again. Takes the drawings, and what puts them where they belong now.
 */
export function followPlaced(drawings: readonly CGraphicObjectBase[], place: () => void): void {
  const before = drawings
    .flatMap(withMembers)
    .filter(isConnector)
    .filter((connector) => connectorEnds.some((end) => jointOf(connector, end)))
    .map((connector) => ({ connector, gaps: gapsOf(connector) }));
  place();
  const isApart = ({ connector, gaps }: (typeof before)[number]): boolean =>
    gapsOf(connector).some((gap, index) => !isThere(gap, gaps[index]!));
  leadAgain(before.filter(isApart).map(({ connector }) => connector));
}
