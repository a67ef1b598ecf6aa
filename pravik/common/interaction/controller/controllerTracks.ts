/*
 * Carries a drag of drawings from the press to the release. Tracks wait in arrPreTrackObjects
 * until swapTrackObjects makes them the running drag in arrTrackObjects, which drawOverlay then
 * paints in place of the selection. On release, commitTracks has them written inside one
 * changeDrawings call, by trackEnd or by dropCopies, and empties the list afterwards. The order of
 * that list matters throughout, since tracks are both painted and written from first to last.
 */
import { methodsOf } from '../../base/methods.ts';
import { getParaDrawing } from '../../format/shape/getParaDrawing.ts';
import type { CGraphicObjectBase } from '../../shapes/objects/CGraphicObjectBase.ts';
import type { CGroupShape } from '../../shapes/objects/CGroupShape.ts';
import { CShape } from '../../shapes/objects/CShape.ts';
import { canCopyDragged, dropCopies } from '../commands/dropCopies.ts';
import { addConnectorTracks, followConnectors, freeDragged } from '../connectors/connectedDrawings.ts';
import type { DrawingObjectsController } from '../DrawingObjectsController.ts';
import type { DropPlace } from '../DrawingSurface.ts';
import { canMoveDrawing } from '../handles.ts';
import type { CAutoshapeTrack } from '../overlay/CAutoshapeTrack.ts';
import { CheckCoordsNeedPage, NullState } from '../states/controllerStates.ts';
import type { DrawingTrack } from '../tracks/DrawingTrack.ts';
import { MoveShapeImageTrack, settleGroup } from '../tracks/frameTracks.ts';

/** Where the pointer let go. */
export interface DropPoint extends Pick<DropPlace, 'x' | 'y' | 'page'> {
  /** What was dragged stays where it was, and copies come here. */
  readonly isCopied?: boolean;
}

/** What is being dragged, from the press to the release. */
export const controllerTracks = methodsOf<DrawingObjectsController>()({
  /** The drag begins. */
  swapTrackObjects(): void {
    // The array itself is handed over and a new one takes its place, so preparing or clearing
    // tracks later leaves the running drag alone.
    this.arrTrackObjects = this.arrPreTrackObjects;
    this.arrPreTrackObjects = [];
    this.sortTracks();
    addConnectorTracks(this);
  },

  /** What lies above others does so while it is dragged, whatever was selected first. */
  sortTracks(): void {
    const [first, ...others] = this.arrTrackObjects;
    if (!first?.originalObject || !others.length) return;
    const { group } = first.originalObject;
    // The first track decides which list gives the order: that of its outermost group, or that of
    // the surface.
    const drawings = group ? group.getMainGroup().getArrGraphicObjects() : this.drawingObjects.getDrawingObjects();
    const places = new Map(drawings.map((drawing, index) => [drawing, index]));
    // A drawing that isn't in the list gets -1 and goes to the front, so it is painted beneath the
    // rest: places 4, 1 and none are sorted as none, 1, 4.
    const placeOf = ({ originalObject }: DrawingTrack): number => places.get(originalObject!) ?? -1;
    this.arrTrackObjects.sort((one, other) => placeOf(one) - placeOf(other));
  },

  clearPreTrackObjects(): void {
    this.arrPreTrackObjects = [];
  },

  clearTrackObjects(): void {
    this.arrTrackObjects = [];
  },

  /** Makes the selected drawings ready to be moved. */
  checkSelectedObjectsForMove(): void {
    // A selected drawing that canMoveDrawing turns down gets no track, so it stays selected but
    // doesn't follow the drag.
    this.arrPreTrackObjects = this.getSelectedArray()
      .filter(canMoveDrawing)
      .map((drawing) => new MoveShapeImageTrack(drawing));
  },

  /** Writes what was dragged. The caller has opened the step to undo. */
  trackEnd(drop?: DropPoint): void {
    const groups = new Set<CGroupShape>();
    // Pages are noted before anything is written, because the selection is built again from this
    // list at the end.
    const selected = this.getSelectedArray().map((drawing) => [drawing, drawing.selectStartPage] as const);
    const moved = new Map<CGraphicObjectBase, CGraphicObjectBase>();
    freeDragged(this);
    for (const track of this.arrTrackObjects) {
      const { originalObject: drawing } = track;
      // A member of a group has no holder here, so it is always written by its own track further
      // down.
      const holder = drawing && !drawing.group ? getParaDrawing(drawing) : null;
      // Without a drop point, a moving track can still go through the text, but other kinds, such
      // as a resize, are written in place.
      if (holder && track.bIsTracked && (drop || track instanceof MoveShapeImageTrack)) {
        const { posX, posY } = track.getBounds();
        const at = drop ?? { x: posX, y: posY, page: holder.PageNum };
        // The corner of the track is converted from the holder's page to the page of the drop,
        // while x and y of the place remain the pointer's own.
        const { x: left, y: top } = CheckCoordsNeedPage(posX, posY, holder.PageNum, at.page);
        const place = { ...at, left, top };
        // A drop puts a drawing elsewhere in the text if it is inline or comes from another page.
        // A floating one dropped on its own page passes on to the next test.
        const isElsewhere = drop !== undefined && (holder.Is_Inline() || holder.PageNum !== drop.page);
        const isFree = track instanceof MoveShapeImageTrack && !holder.Is_Inline();
        if (isElsewhere || (isFree && (holder.isApart() || this.drawingObjects.isBesideOtherText?.(drawing!, place)))) {
          const next = this.drawingObjects.moveInText?.(drawing!, place);
          // The text may hand back a different object for the drawing, and the map lets the
          // selection find it again. In either case the track's own trackEnd is skipped.
          if (next) moved.set(drawing!, next);
          continue;
        }
      }
      // A set, so that a group with several dragged members is settled once, after all of them
      // have been written.
      if (track.bIsTracked && drawing?.group) groups.add(drawing.group.getMainGroup());
      track.trackEnd();
    }
    for (const group of groups) settleGroup(group);
    // The selection is rebuilt only if something moved through the text and at least two drawings
    // were selected.
    if (!moved.size || selected.length < 2) return;
    this.resetSelection();
    for (const [drawing, page] of selected) {
      const next = moved.get(drawing);
      this.selectMember(next ?? drawing, next && drop ? drop.page : page);
    }
  },

  /** Whether a drag can leave copies. */
  canCopyDragged(): boolean {
    return canCopyDragged(this);
  },

  /** Ends a drag: what was dragged is one step to undo. */
  commitTracks(description: number, drop?: DropPoint): void {
    followConnectors(this);
    // Read before the state changes and the list is emptied. A press and release without movement
    // opens no step to undo.
    const isMoved = this.arrTrackObjects.some(({ bIsTracked }) => bIsTracked);
    this.changeCurrentState(new NullState(this));
    // A wish for copies that can't be met falls back to an ordinary move.
    const isCopied = drop?.isCopied === true && this.canCopyDragged();
    if (isMoved) this.changeDrawings(description, () => (isCopied ? dropCopies(this, drop!) : this.trackEnd(drop)));
    this.clearTrackObjects();
    this.updateOverlay();
  },

  /** Paints over a page what is selected there, or what is being dragged. */
  drawOverlay(painter: CAutoshapeTrack): void {
    followConnectors(this);
    if (this.arrTrackObjects.length) for (const track of this.arrTrackObjects) track.draw(painter);
    else this.drawSelection(painter);
    // Marks and the current state are painted last, above either the tracks or the selection.
    for (const marks of this.marks) marks.draw(painter, painter.PageIndex);
    this.curState.draw(painter);
  },

  drawSelection(painter: CAutoshapeTrack): void {
    const { groupSelection, textSelection } = this.selection;
    const selected = this.getFramedArray(painter.PageIndex);
    const isText = textSelection !== null;
    const canEdit = this.drawingObjects.canEdit();
    // The frame says where people type.
    if (isText && !canEdit) return;
    // A group with something selected inside it gets its own frame first, so the frames of its
    // members lie over it.
    if (groupSelection && !selected.includes(groupSelection)) {
      painter.DrawTrack(groupSelection, true);
      if (canEdit) groupSelection.marksFor(this)?.draw(painter, painter.PageIndex);
    }
    for (const drawing of selected) {
      if (this.selection.isMarked(drawing)) continue;
      painter.DrawTrack(drawing, isText, canEdit);
      if (canEdit) drawing.marksFor(this)?.draw(painter, painter.PageIndex);
      if (!(drawing instanceof CShape) || !canEdit) continue;
      for (const { geometry, matrix, isWarp } of drawing.getAdjustedOutlines())
        geometry.drawAdjustments(painter, matrix, isWarp);
    }
    const [first, ...others] = selected;
    // The anchor is shown for a single framed drawing that floats, and only on the page where its
    // paragraph begins. Comparing with false also rules out a drawing without a holder, for which
    // the call gives undefined.
    const holder = first && !others.length ? getParaDrawing(first) : null;
    const paragraph = holder?.Is_Inline() === false ? holder.Get_ParentParagraph() : null;
    const place = paragraph?.Pages[0];
    if (place && paragraph!.GetAbsolutePage(0) === painter.PageIndex) painter.drawFlowAnchor(place.X, place.Y);
  },
});
