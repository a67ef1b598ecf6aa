import {
  type ConnectionParams,
  canConnectTo,
  connectionAt,
  connectorEnds,
  frameOfDrawing,
  isConnector,
  jointOf,
} from '#pravik/common/shapes/connectors/connectionParams.ts';
import { endsOf, joinedSite } from '#pravik/common/shapes/connectors/followJoints.ts';
import type { CGraphicObjectBase } from '#pravik/common/shapes/objects/CGraphicObjectBase.ts';

/** Where connectors can begin and end at some drawings. */
export const sitesOf = (drawings: readonly CGraphicObjectBase[]): ConnectionParams[] =>
  drawings.filter(canConnectTo).flatMap((drawing) => {
    const frame = frameOfDrawing(drawing);
    return frame.geometry!.cnxLst.flatMap((_, site) => connectionAt(frame, site) ?? []);
  });

/** In millimetres: cells end at whole pixels, and sheets tie drawings to them. */
const near = 0.3;

/** An end of a connector that has come off what it is joined to, among the drawings of a page. */
export function looseEnd(drawings: readonly CGraphicObjectBase[]): string | undefined {
  const ids = new Set(drawings.map(({ Id }) => Id));
  for (const line of drawings.filter(isConnector))
    for (const [index, end] of connectorEnds.entries()) {
      // What it was joined to may be gone.
      const site = ids.has(jointOf(line, end)?.id ?? '') ? joinedSite(line, end) : null;
      const { x, y } = endsOf(line)[index]!;
      if (site && Math.hypot(x - site.x, y - site.y) > near)
        return `${end} of ${line.getFormatId()} at ${x.toFixed(1)}, ${y.toFixed(1)}, not ${site.x.toFixed(1)}, ${site.y.toFixed(1)}`;
    }
  return undefined;
}
