import {
  historydescription_CommonDrawings_MoveShapes,
  historydescription_CommonDrawings_RotateShapes,
  historydescription_Spreadsheet_GraphicObjectLayer,
} from '../../base/codes/historyDescriptions.ts';
import { methodsOf } from '../../base/methods.ts';
import { getParaDrawing } from '../../format/shape/getParaDrawing.ts';
import { normalizeRotate } from '../../format/shape/rotation.ts';
import type { CGraphicObjectBase } from '../../shapes/objects/CGraphicObjectBase.ts';
import { getAbsoluteRectBoundsObject } from '../../shapes/objects/rectBounds.ts';
import type { DrawingObjectsController } from '../DrawingObjectsController.ts';
import { isInline } from '../handles.ts';
import { MoveShapeImageTrack } from '../tracks/frameTracks.ts';
import { changeFrames } from './applySettings.ts';
import { type DrawingKind, kindOfDrawing } from './drawingTraits.ts';
import { c_oKweLayer, putInOrder, reordered } from './stacking.ts';

/** A stretch along one axis of the page. */
interface Span {
  readonly start: number;
  readonly end: number;
}

/** What a turned frame takes of the page, along one axis. */
function spanOf(drawing: CGraphicObjectBase, isAcross: boolean): Span {
  const { minX, minY, maxX, maxY } = getAbsoluteRectBoundsObject(drawing);
  return isAcross ? { start: minX, end: maxX } : { start: minY, end: maxY };
}

/** Which part of the drawings comes into line: their beginnings, their middles or their ends. */
const Part = { start: 0, middle: 0.5, end: 1 } as const;

const turned: readonly DrawingKind[] = ['shape', 'image'];

/** How what a drawing lies in stands on the page: members of groups turn and mirror as they are seen there. */
function outerTurn({ group }: CGraphicObjectBase): { angle: number; sign: 1 | -1 } {
  if (!group) return { angle: 0, sign: 1 };
  const { sx, shx, shy, sy } = group.transform;
  return { angle: Math.atan2(-shx, sy), sign: sx * sy < shx * shy ? -1 : 1 };
}
const hasOwnPlace = (drawing: CGraphicObjectBase): boolean => Boolean(drawing.group) || !isInline(drawing);
const depthOf = (drawing: CGraphicObjectBase): number => getParaDrawing(drawing)?.getDrawingArrayType() ?? 0;

/** Brings the selected drawings into order, each time as one step to undo. */
export const arrangeCommands = methodsOf<DrawingObjectsController>()({
  /** Whether drawings are selected that have a place of their own. One in a line stands where the text leaves it. */
  canArrange(): boolean {
    return this.getSelectedArray().some(hasOwnPlace);
  },

  // In line

  alignLeft(isToSelection = false): boolean {
    return this.alignDrawings(true, Part.start, isToSelection);
  },
  alignCenter(isToSelection = false): boolean {
    return this.alignDrawings(true, Part.middle, isToSelection);
  },
  alignRight(isToSelection = false): boolean {
    return this.alignDrawings(true, Part.end, isToSelection);
  },
  alignTop(isToSelection = false): boolean {
    return this.alignDrawings(false, Part.start, isToSelection);
  },
  alignMiddle(isToSelection = false): boolean {
    return this.alignDrawings(false, Part.middle, isToSelection);
  },
  alignBottom(isToSelection = false): boolean {
    return this.alignDrawings(false, Part.end, isToSelection);
  },

  /** The page, or what surrounds several selected drawings, along one axis. */
  getArrangingSpan(isAcross: boolean, isToSelection: boolean): Span | null {
    this.layOutSelected();
    const size = this.drawingObjects.getSize?.();
    const spans = this.getSelectedArray().map((drawing) => spanOf(drawing, isAcross));
    if (size && !(isToSelection && spans.length > 1)) return { start: 0, end: isAcross ? size.width : size.height };
    if (spans.length < 2) return null;
    return { start: Math.min(...spans.map(({ start }) => start)), end: Math.max(...spans.map(({ end }) => end)) };
  },

  alignDrawings(isAcross: boolean, part: number, isToSelection: boolean): boolean {
    const span = this.getArrangingSpan(isAcross, isToSelection);
    if (!span) return false;
    const place = span.start + part * (span.end - span.start);
    return this.moveEach(isAcross, ({ start, end }) => place - start - part * (end - start));
  },

  /** Leaves the same room between all drawings. */
  distributeDrawings(isAcross: boolean, isToSelection = true): boolean {
    const span = this.getArrangingSpan(isAcross, isToSelection);
    const spans = this.getSelectedArray()
      .map((drawing) => spanOf(drawing, isAcross))
      .sort((first, second) => first.start + first.end - second.start - second.end);
    if (!span || spans.length < 2) return false;
    const taken = spans.reduce((sum, { start, end }) => sum + end - start, 0);
    const gap = (span.end - span.start - taken) / (spans.length - 1);
    const places: (readonly [Span, number])[] = [];
    let place = span.start;
    for (const own of spans) {
      places.push([own, place - own.start]);
      place += own.end - own.start + gap;
    }
    return this.moveEach(isAcross, ({ start, end }) => {
      const index = places.findIndex(([own]) => own.start === start && own.end === end);
      return places.splice(index, 1)[0]![1];
    });
  },

  /** Moves each drawing by a way of its own along one axis. */
  moveEach(isAcross: boolean, wayOf: (span: Span) => number): boolean {
    if (!this.drawingObjects.canEdit()) return false;
    this.checkSelectedObjectsForMove();
    this.swapTrackObjects();
    for (const track of this.arrTrackObjects) {
      if (!(track instanceof MoveShapeImageTrack)) continue;
      const { originalObject: drawing } = track;
      if (!hasOwnPlace(drawing)) continue;
      const way = wayOf(spanOf(drawing, isAcross));
      if (way) track.track(isAcross ? way : 0, isAcross ? 0 : way);
    }
    this.commitTracks(historydescription_CommonDrawings_MoveShapes);
    return true;
  },

  // Turned

  /** The selected drawings that can be turned and mirrored: charts and tables always stand upright. */
  getTurnedDrawings(): CGraphicObjectBase[] {
    return this.getSelectedArray().filter((drawing) => turned.includes(kindOfDrawing(drawing)));
  },

  /** Turns each drawing around its middle, by an angle in radians. */
  turnDrawings(angle: number): boolean {
    this.layOutSelected();
    const drawings = this.getTurnedDrawings().filter((drawing) => drawing.canRotate());
    if (!drawings.length) return false;
    return this.changeDrawings(historydescription_CommonDrawings_RotateShapes, () =>
      changeFrames(drawings, ({ rot }, drawing) => ({ rot: normalizeRotate(rot + outerTurn(drawing).sign * angle) })),
    );
  },

  /** Mirrors each drawing as it is seen, across or down. */
  flipDrawings(isAcross: boolean): boolean {
    this.layOutSelected();
    const drawings = this.getTurnedDrawings();
    if (!drawings.length) return false;
    return this.changeDrawings(historydescription_CommonDrawings_RotateShapes, () =>
      changeFrames(drawings, ({ rot, flipH, flipV }, drawing) => {
        const { angle, sign } = outerTurn(drawing);
        return {
          rot: normalizeRotate(-rot - 2 * sign * angle),
          flipH: flipH !== isAcross,
          flipV: flipV === isAcross,
        };
      }),
    );
  },

  // One above the other

  bringToFront(): boolean {
    return this.setGraphicObjectLayer(c_oKweLayer.BringToFront);
  },
  sendToBack(): boolean {
    return this.setGraphicObjectLayer(c_oKweLayer.SendToBack);
  },
  bringForward(): boolean {
    return this.setGraphicObjectLayer(c_oKweLayer.BringForward);
  },
  bringBackward(): boolean {
    return this.setGraphicObjectLayer(c_oKweLayer.SendBackward);
  },

  /** Members of a group change places within it. */
  setGraphicObjectLayer(layer: number): boolean {
    const selected = this.getSelectedArray();
    if (!selected.length) return false;
    return this.changeDrawings(historydescription_Spreadsheet_GraphicObjectLayer, () => {
      const groups = new Set(selected.flatMap(({ group }) => group ?? []));
      for (const group of groups)
        putInOrder(group.spTree, reordered(group.spTree, selected, layer), (from, to) =>
          group.addToSpTree(to, group.removeFromSpTreeByPos(from)!),
        );
      if (groups.size) return;
      const drawings = this.drawingObjects.getLayers?.() ?? this.drawingObjects.getDrawingObjects();
      // In texts, what lies behind the letters comes before nothing that lies above them.
      for (const depth of new Set(selected.map(depthOf))) {
        const alike = drawings.filter((drawing) => depthOf(drawing) === depth);
        this.drawingObjects.orderDrawings(reordered(alike, selected, layer));
      }
    });
  },
});
