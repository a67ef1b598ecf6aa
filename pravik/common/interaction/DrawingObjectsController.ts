import { addMethods, type MethodsIn } from '../base/methods.ts';
import type { CGraphicObjectBase } from '../shapes/objects/CGraphicObjectBase.ts';
import type { DrawingSelector } from '../shapes/objects/types.ts';
import type { CMouseEventHandler } from '../view/pointer/mouse.ts';
import { mergeCommands } from './arrange/mergeCommands.ts';
import { snapCommands } from './arrange/snapCommands.ts';
import { arrangeCommands } from './commands/arrangeCommands.ts';
import { groupCommands } from './commands/groupCommands.ts';
import { linkCommands } from './commands/linkCommands.ts';
import { lookCommands } from './commands/lookCommands.ts';
import { macroCommands } from './commands/macroCommands.ts';
import { pictureCommands } from './commands/pictureCommands.ts';
import { settingsCommands } from './commands/settingsCommands.ts';
import { textCommands } from './commands/textCommands.ts';
import { controllerCommands } from './controller/controllerCommands.ts';
import { controllerPointer } from './controller/controllerPointer.ts';
import { controllerQueries } from './controller/controllerQueries.ts';
import { controllerSelection } from './controller/controllerSelection.ts';
import { controllerTexts } from './controller/controllerTexts.ts';
import { controllerTracks } from './controller/controllerTracks.ts';
import { SelectedParts } from './controller/SelectedParts.ts';
import { cropCommands } from './crop/cropCommands.ts';
import type { DrawingSurface } from './DrawingSurface.ts';
import type { DrawingMarks } from './overlay/DrawingMarks.ts';
import { addingCommands } from './states/adding/addingCommands.ts';
import { type CDrawingControllerStateBase, NullState } from './states/controllerStates.ts';
import type { DrawingTrack } from './tracks/DrawingTrack.ts';

const groups = [
  controllerSelection,
  controllerTexts,
  controllerPointer,
  controllerTracks,
  controllerQueries,
  controllerCommands,
  settingsCommands,
  linkCommands,
  macroCommands,
  lookCommands,
  arrangeCommands,
  snapCommands,
  mergeCommands,
  groupCommands,
  textCommands,
  pictureCommands,
  addingCommands,
  cropCommands,
] as const;

export interface DrawingObjectsController extends MethodsIn<typeof groups> {}

/** Selects the drawings of one surface, and changes them under the pointer. */
export class DrawingObjectsController implements DrawingSelector {
  /** What the pointer means at the moment. */
  curState: CDrawingControllerStateBase = new NullState(this);
  /** The selected drawings outside of groups, in the order of selection. */
  selectedObjects: CGraphicObjectBase[] = [];
  /** What within the selection is worked on. */
  readonly selection = new SelectedParts(this);
  /** The drawing that was taken out of the selection last, when nothing else was selected. */
  lastSelectedObject: CGraphicObjectBase | null = null;
  /** What waits for the pointer to travel, and what is being dragged. */
  arrPreTrackObjects: DrawingTrack[] = [];
  arrTrackObjects: DrawingTrack[] = [];
  /** What lies over the drawings, the last on top. */
  readonly marks = new Set<DrawingMarks>();

  constructor(readonly drawingObjects: DrawingSurface) {}

  changeCurrentState(state: CDrawingControllerStateBase): void {
    this.curState = state;
  }

  /** Whether the pointer is in the middle of something. */
  get isBusy(): boolean {
    return !(this.curState instanceof NullState);
  }
  /** Whether something is being dragged or drawn. A tool may only lie in the hand. */
  get isDragging(): boolean {
    return this.getTool()?.isDrawing ?? this.isBusy;
  }

  updateOverlay(): void {
    this.drawingObjects.updateOverlay();
  }

  /** Puts something over the drawings; the answer takes it away. */
  addMarks(marks: DrawingMarks): () => void {
    this.marks.add(marks);
    this.updateOverlay();
    return () => {
      if (this.marks.delete(marks)) this.updateOverlay();
    };
  }

  onMouseDown(event: CMouseEventHandler, x: number, y: number, page: number): boolean {
    return this.curState.onMouseDown(event, x, y, page);
  }
  onMouseMove(event: CMouseEventHandler, x: number, y: number, page: number): boolean {
    return this.curState.onMouseMove(event, x, y, page);
  }
  onMouseUp(event: CMouseEventHandler, x: number, y: number, page: number): boolean {
    return this.curState.onMouseUp(event, x, y, page);
  }
}
addMethods(DrawingObjectsController, groups);
