/*
 * Reroutes one connector during a drag and writes the result to it on release. The `follow()`
 * method takes each end from its site, from the pointer or from where it stood, routes between the
 * two, and keeps outline and frame in the track. Then `draw()` shows that outline, and
 * `trackEnd()` stores it, together with the joint of a held end. Until `follow()` has made an
 * outline, both of them do nothing.
 */
import { ExecuteNoHistory } from '../../history/ExecuteNoHistory.ts';
import {
  type ConnectedFrame,
  type ConnectionParams,
  type ConnectorEnd,
  connectionAt,
  fCalculateConnectionInfo,
  type Joint,
  jointOf,
  setJoint,
} from '../../shapes/connectors/connectionParams.ts';
import { inOuter, isSameOutline, isThere } from '../../shapes/connectors/followJoints.ts';
import { type ConnectorRoute, outlineOf, routeConnector } from '../../shapes/connectors/routeConnector.ts';
import type { Geometry } from '../../shapes/geometry/Geometry.ts';
import type { CShape } from '../../shapes/objects/CShape.ts';
import { toFrame } from '../../shapes/objects/objectBounds.ts';
import type { CAutoshapeTrack } from '../overlay/CAutoshapeTrack.ts';
import { FrameTrack } from '../tracks/frameTracks.ts';
import { OverlayObject } from '../tracks/OverlayObject.ts';

/** Finds a drawing by its id, as it stands or as the drag puts it. */
export type FindConnected = (id: string) => ConnectedFrame | null;

/** A connector finds its way anew while what it is joined to moves. */
export class ConnectorTrack extends FrameTrack {
  private route: ConnectorRoute | null = null;
  private geometry: Geometry | null = null;
  /** An end that the pointer holds. */
  private held: { end: ConnectorEnd; place: { x: number; y: number }; joint: Joint | null } | null = null;
  /**
   * Where both ends stood when the track was made. An end that is neither joined nor held stays
   * there.
   */
  private readonly ends: Readonly<Record<ConnectorEnd, readonly [x: number, y: number]>>;

  constructor(
    override readonly originalObject: CShape,
    private readonly findJoined: FindConnected,
  ) {
    super(originalObject);
    const { transform, extX, extY } = originalObject;
    this.ends = { stCnx: toFrame(transform, 0, 0), endCnx: toFrame(transform, extX, extY) };
  }

  /** Puts an end to another place, which may be a site that it joins. */
  moveEnd(end: ConnectorEnd, place: { x: number; y: number }, joint: Joint | null): void {
    this.held = { end, place, joint };
    this.follow();
  }

  private joined(end: ConnectorEnd): ConnectionParams | null {
    const { held } = this;
    // For a held end the joint under the pointer counts, even if it is null: otherwise the end
    // would cling to its stored site while it is dragged away.
    const joint = held?.end === end ? held.joint : jointOf(this.originalObject, end);
    const frame = joint && this.findJoined(joint.id);
    return frame ? connectionAt(frame, joint.site) : null;
  }

  private placeOf(end: ConnectorEnd, joined: ConnectionParams | null): readonly [x: number, y: number] {
    const { held, ends } = this;
    // A site wins over the pointer, so an end near it sits exactly on it.
    const place = joined ?? (held?.end === end ? held.place : null);
    return place ? [place.x, place.y] : ends[end];
  }

  /** Takes the ends where they are now. */
  follow(): void {
    const [start, end] = [this.joined('stCnx'), this.joined('endCnx')];
    const [startX, startY] = this.placeOf('stCnx', start);
    const [endX, endY] = this.placeOf('endCnx', end);
    // A free end has no site to tell its direction, so its parameters are computed from the places
    // of both ends.
    const from = start ?? fCalculateConnectionInfo({ x: endX, y: endY }, startX, startY);
    const to = end ?? fCalculateConnectionInfo({ x: startX, y: startY }, endX, endY);
    const isHere = (one: ConnectionParams, [x, y]: readonly [number, number]): boolean => isThere(one, { x, y });
    // While nothing has moved, the stored way stays untouched. Once the track runs, this no longer
    // holds it back, so that dragging back to the start also leads the line back.
    if (!this.bIsTracked && !this.held && isHere(from, this.ends.stCnx) && isHere(to, this.ends.endCnx)) return;
    const geometry = this.originalObject.getGeometry();
    const { inverse } = this;
    this.route = routeConnector(inOuter(from, inverse), inOuter(to, inverse), geometry?.preset ?? '');
    // An outline is built anew with each move of the pointer; none of these may become a step to
    // undo.
    this.geometry = ExecuteNoHistory(() => outlineOf(this.route!, geometry), null, []);
    this.setFrame(this.route.frame);
  }

  override draw(painter: CAutoshapeTrack): void {
    const { geometry, frame, originalObject } = this;
    if (!this.bIsTracked || !geometry) return;
    const { extX, extY } = frame;
    new OverlayObject(geometry, extX, extY, null, originalObject.pen, this.transform).draw(painter.Graphics);
  }

  override trackEnd(): void {
    if (!this.bIsTracked || !this.geometry) return;
    super.trackEnd();
    const { geometry, originalObject, held } = this;
    // A null joint is written too: an end dropped away from the sites lets go of its former one.
    if (held) setJoint(originalObject, held.end, held.joint);
    // An unchanged outline is left alone, so a mere move records no new geometry.
    if (!isSameOutline(originalObject.spPr?.geometry, geometry))
      originalObject.spPr?.setGeometry(geometry.createDuplicate());
  }
}
