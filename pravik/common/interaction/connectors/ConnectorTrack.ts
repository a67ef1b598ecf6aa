import { ExecuteNoHistory } from '../../history/ExecuteNoHistory.ts';
import type { Geometry } from '../../shapes/geometry/Geometry.ts';
import type { CShape } from '../../shapes/objects/CShape.ts';
import { toFrame } from '../../shapes/objects/objectBounds.ts';
import type { CAutoshapeTrack } from '../overlay/CAutoshapeTrack.ts';
import { FrameTrack } from '../tracks/frameTracks.ts';
import { OverlayObject } from '../tracks/OverlayObject.ts';
import {
  type ConnectedFrame,
  type ConnectionParams,
  type ConnectorEnd,
  connectionAt,
  fCalculateConnectionInfo,
  type Joint,
  jointOf,
  setJoint,
} from './connectionParams.ts';
import { type ConnectorRoute, outlineOf, routeConnector } from './routeConnector.ts';

/** Finds a drawing by its id, as it stands or as the drag puts it. */
export type FindConnected = (id: string) => ConnectedFrame | null;

const near = 0.01;

/** A connector finds its way anew while what it is joined to moves. */
export class ConnectorTrack extends FrameTrack {
  private route: ConnectorRoute | null = null;
  private geometry: Geometry | null = null;
  /** An end that the pointer holds. */
  private held: { end: ConnectorEnd; place: { x: number; y: number }; joint: Joint | null } | null = null;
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
    const joint = held?.end === end ? held.joint : jointOf(this.originalObject, end);
    const frame = joint && this.findJoined(joint.id);
    return frame ? connectionAt(frame, joint.site) : null;
  }

  private placeOf(end: ConnectorEnd, joined: ConnectionParams | null): readonly [x: number, y: number] {
    const { held, ends } = this;
    const place = joined ?? (held?.end === end ? held.place : null);
    return place ? [place.x, place.y] : ends[end];
  }

  /** Takes the ends where they are now. */
  follow(): void {
    const [start, end] = [this.joined('stCnx'), this.joined('endCnx')];
    const [startX, startY] = this.placeOf('stCnx', start);
    const [endX, endY] = this.placeOf('endCnx', end);
    const from = start ?? fCalculateConnectionInfo({ x: endX, y: endY }, startX, startY);
    const to = end ?? fCalculateConnectionInfo({ x: startX, y: startY }, endX, endY);
    const isHere = (one: ConnectionParams, [x, y]: readonly [number, number]): boolean =>
      Math.hypot(one.x - x, one.y - y) < near;
    if (!this.bIsTracked && !this.held && isHere(from, this.ends.stCnx) && isHere(to, this.ends.endCnx)) return;
    const geometry = this.originalObject.getGeometry();
    this.route = routeConnector(this.inOuter(from), this.inOuter(to), geometry?.preset ?? '');
    this.geometry = ExecuteNoHistory(() => outlineOf(this.route!, geometry), null, []);
    this.setFrame(this.route.frame);
  }

  /** In a group, frames count in that. */
  private inOuter({ x, y, dir, bounds }: ConnectionParams): ConnectionParams {
    const [ox, oy] = this.toOuter(x, y);
    const [left, top] = this.toOuter(bounds.left, bounds.top);
    const [right, bottom] = this.toOuter(bounds.right, bounds.bottom);
    const box = {
      left: Math.min(left, right),
      top: Math.min(top, bottom),
      right: Math.max(left, right),
      bottom: Math.max(top, bottom),
    };
    return { x: ox, y: oy, dir, bounds: box };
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
    if (held) {
      setJoint(originalObject, held.end, held.joint);
    }
    const before = originalObject.spPr?.geometry;
    const isSame =
      before?.preset === geometry.preset &&
      Object.keys(geometry.avLst).every((name) => before.gdLst[name] === geometry.gdLst[name]);
    if (!isSame) originalObject.spPr?.setGeometry(geometry.createDuplicate());
  }
}
