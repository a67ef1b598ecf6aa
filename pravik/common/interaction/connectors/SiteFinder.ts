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
  /** The drawing that shows its sites. */
  offered: CGraphicObjectBase | null = null;

  constructor(
    private readonly surface: DrawingSurface,
    /** The line itself takes no ends. */
    private readonly line: CGraphicObjectBase | null = null,
  ) {}

  find(x: number, y: number, isFinger: boolean): JoinedPlace | null {
    const { surface } = this;
    this.offered = null;
    // Files have no place for what joins drawings that hang in text.
    if (surface.hasWordShapes) return null;
    const pixels = isFinger ? fingerReach : mouseReach;
    let joint: Joint | null = null;
    let least = Infinity;
    for (const drawing of this.drawingsAround(surface.getDrawingObjects(), x, y, pixels)) {
      // Without a site in reach, the uppermost one shows where they are.
      this.offered ??= drawing;
      const reach = drawing.convertPixToMM(pixels);
      for (const [site, place] of drawing.getTrackGeometry()!.cnxLst.entries()) {
        const [siteX, siteY] = toFrame(drawing.transform, place.x, place.y);
        const distance = Math.hypot(siteX - x, siteY - y);
        if (distance > reach || distance >= least) continue;
        joint = { id: drawing.Id, site };
        least = distance;
        this.offered = drawing;
      }
    }
    const place = joint && connectionAt(frameOfDrawing(this.offered!), joint.site);
    return place && { joint: joint!, place };
  }

  /** The drawings around the point that take connectors, from above; of groups, their members. */
  private *drawingsAround(
    drawings: readonly CGraphicObjectBase[],
    x: number,
    y: number,
    pixels: number,
  ): Generator<CGraphicObjectBase> {
    for (const drawing of drawings.toReversed()) {
      if (drawing === this.line) continue;
      if (drawing instanceof CGroupShape) {
        yield* this.drawingsAround(drawing.spTree, x, y, pixels);
        continue;
      }
      const { invertTransform, extX, extY } = drawing;
      if (!invertTransform || !canConnectTo(drawing)) continue;
      const reach = drawing.convertPixToMM(pixels);
      const [px, py] = toFrame(invertTransform, x, y);
      if (px >= -reach && py >= -reach && px <= extX + reach && py <= extY + reach) yield drawing;
    }
  }

  draw(painter: CAutoshapeTrack): void {
    const { offered } = this;
    offered?.getTrackGeometry()?.drawConnectors(painter, offered.transform);
  }
}
