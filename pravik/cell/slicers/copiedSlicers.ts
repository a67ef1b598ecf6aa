import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { CGroupShape } from '../../common/shapes/objects/CGroupShape.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { FilterFrame } from './FilterFrame.ts';
import { takenAway } from './followSlicers.ts';
import { addView } from './newSlicers.ts';

function* framesIn(drawings: readonly CGraphicObjectBase[]): Generator<FilterFrame> {
  for (const drawing of drawings) {
    if (drawing instanceof FilterFrame) yield drawing;
    else if (drawing instanceof CGroupShape) yield* framesIn(drawing.spTree);
  }
}

/**
 * Gives copies of slicers and timelines that come onto a sheet records of their own, which filter the same. One that was cut
 * comes back as it was.
 */
export function checkSlicerCopies(ws: Worksheet, copies: readonly CGraphicObjectBase[]): void {
  const shown = new Set<string>();
  for (const sheet of ws.workbook.aWorksheets)
    for (const { graphicObject } of sheet.Drawings)
      if (graphicObject) for (const frame of framesIn([graphicObject])) shown.add(frame.name);
  for (const frame of framesIn(copies)) {
    const known = ws.workbook.getSlicerByName(frame.name);
    const isNew = known !== null && !shown.has(frame.name);
    const source = known ?? takenAway(ws.workbook, frame.name);
    if (source && !isNew)
      frame.setName(addView(ws, source.cache, source.view.with({ uid: null }) as typeof source.view));
    shown.add(frame.name);
  }
}
