/*
 * Carries one drag of a connector's end from press to release. Each move turns the pointer into a
 * point on the connector's page, looks for a site there and hands the result to the track, which
 * the controller holds for the overlay. The release commits what the controller tracks as one
 * resize.
 */
import { historydescription_CommonDrawings_ResizeShapes } from '../../base/codes/historyDescriptions.ts';
import type { ConnectorEnd } from '../../shapes/connectors/connectionParams.ts';
import type { CShape } from '../../shapes/objects/CShape.ts';
import type { CMouseEventHandler } from '../../view/pointer/mouse.ts';
import type { DrawingObjectsController } from '../DrawingObjectsController.ts';
import { heldPlace } from '../handles.ts';
import type { CAutoshapeTrack } from '../overlay/CAutoshapeTrack.ts';
import { CDrawingControllerStateBase, CheckCoordsNeedPage } from '../states/controllerStates.ts';
import { ConnectorTrack } from './ConnectorTrack.ts';
import { findConnected } from './connectedDrawings.ts';
import { SiteFinder } from './SiteFinder.ts';

/** An end of a line follows the pointer, and joins the site that it is left on. */
export class ConnectorEndState extends CDrawingControllerStateBase {
  private readonly track: ConnectorTrack;
  private readonly end: ConnectorEnd;
  private readonly sites: SiteFinder;
  /** From the pointer to the end: a finger seldom comes down right on that. */
  private readonly offset: readonly [x: number, y: number];

  constructor(
    controller: DrawingObjectsController,
    private readonly connector: CShape,
    handle: number,
    startX: number,
    startY: number,
  ) {
    super(controller);
    this.track = new ConnectorTrack(connector, (id) => findConnected(controller, id));
    this.sites = new SiteFinder(controller.drawingObjects, connector);
    this.end = handle === 0 ? 'stCnx' : 'endCnx';
    const [x, y] = heldPlace(connector, handle);
    // Kept for the whole drag, so the end doesn't jump to the pointer on the first move. With the
    // end at (50, 20) and a press at (52, 21) this is (-2, -1), and a pointer at (60, 30) later
    // puts the end at (58, 29).
    this.offset = [x - startX, y - startY];
  }

  override onMouseMove(event: CMouseEventHandler, pageX: number, pageY: number, page: number): boolean {
    // A move without the button held means that the release went unnoticed, so the drag ends here
    // instead of following a free pointer.
    if (!event.IsLocked) return this.emulateMouseUp(event, pageX, pageY, page);
    const { drawingObjects: controller, connector, end, track, sites } = this;
    const point = CheckCoordsNeedPage(pageX, pageY, page, connector.selectStartPage);
    const [x, y] = [point.x + this.offset[0], point.y + this.offset[1]];
    controller.arrTrackObjects = [track];
    const joined = sites.find(x, y, event.isFinger);
    // A site that is found overrides the pointer's point. Without one the joint is passed as null,
    // so an end that is pulled off its site doesn't stay joined.
    track.moveEnd(end, joined?.place ?? { x, y }, joined?.joint ?? null);
    controller.updateOverlay();
    return true;
  }

  override onMouseUp(): boolean {
    this.drawingObjects.commitTracks(historydescription_CommonDrawings_ResizeShapes);
    return true;
  }

  override draw(painter: CAutoshapeTrack): void {
    this.sites.draw(painter);
  }
}
