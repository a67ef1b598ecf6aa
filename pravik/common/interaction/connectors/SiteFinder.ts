import {
  type ConnectionParams,
  canConnectTo,
  connectionAt,
  frameOfDrawing,
  type Joint,
} from '../../shapes/connectors/connectionParams.ts';
import type { CGraphicObjectBase } from '../../shapes/objects/CGraphicObjectBase.ts';
import { CGroupShape } from '../../shapes/objects/CGroupShape.ts';
import { toFrame } from '../../shapes/objects/objectBounds.ts';
import type { DrawingSurface } from '../DrawingSurface.ts';
import type { CAutoshapeTrack } from '../overlay/CAutoshapeTrack.ts';

/** So near to a site, in pixels, an end jumps to it. */
const mouseReach = 12;
const fingerReach = 24;

/** A site that an end is joined to, and what that means for its way. */
export interface JoinedPlace {
  readonly joint: Joint;
  readonly place: ConnectionParams;
}

/** While the end of a line is dragged, the drawing around it shows where it can be joined. */
export class SiteFinder {
  private offered: CGraphicObjectBase | null = null;

  constructor(
    private readonly surface: DrawingSurface,
    /** The line itself takes no ends. */
    private readonly line: CGraphicObjectBase | null = null,
  ) {}

  find(x: number, y: number, isFinger: boolean): JoinedPlace | null {
    const { surface } = this;
    // Files have no place for what joins drawings that hang in text.
    const drawings = surface.hasWordShapes ? [] : surface.getDrawingObjects();
    const pixels = isFinger ? fingerReach : mouseReach;
    const offered = this.findAround(drawings, x, y, pixels);
    this.offered = offered;
    if (!offered) return null;
    let joint: Joint | null = null;
    let least = offered.convertPixToMM(pixels);
    for (const [site, place] of offered.getTrackGeometry()!.cnxLst.entries()) {
      const [siteX, siteY] = toFrame(offered.transform, place.x, place.y);
      const distance = Math.hypot(siteX - x, siteY - y);
      if (distance > least) continue;
      joint = { id: offered.Id, site };
      least = distance;
    }
    const place = joint && connectionAt(frameOfDrawing(offered), joint.site);
    return place && { joint: joint!, place };
  }

  /** The topmost drawing around the point that takes connectors; of a group, its member. */
  private findAround(
    drawings: readonly CGraphicObjectBase[],
    x: number,
    y: number,
    pixels: number,
  ): CGraphicObjectBase | null {
    for (const drawing of drawings.toReversed()) {
      if (drawing === this.line) continue;
      if (drawing instanceof CGroupShape) {
        const member = this.findAround(drawing.spTree, x, y, pixels);
        if (member) return member;
        continue;
      }
      const { invertTransform, extX, extY } = drawing;
      if (!invertTransform || !canConnectTo(drawing)) continue;
      const reach = drawing.convertPixToMM(pixels);
      const [px, py] = toFrame(invertTransform, x, y);
      if (px >= -reach && py >= -reach && px <= extX + reach && py <= extY + reach) return drawing;
    }
    return null;
  }

  draw(painter: CAutoshapeTrack): void {
    const { offered } = this;
    offered?.getTrackGeometry()?.drawConnectors(painter, offered.transform);
  }
}
