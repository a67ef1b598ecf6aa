import { historydescription_Presentation_AddDrawing } from '../../../base/codes/historyDescriptions.ts';
import { methodsOf } from '../../../base/methods.ts';
import type { CBlipFill } from '../../../format/fills/CBlipFill.ts';
import { CreateBlipFillUniFillFromUrl } from '../../../format/fills/createFill.ts';
import { kwe_CImgProperty } from '../../../format/interface/drawingProperties.ts';
import { kwe_CShapeProperty, kwe_TextArtProperties } from '../../../format/interface/shapeProperties.ts';
import type { CLn } from '../../../format/lines/CLn.ts';
import { getParaDrawing } from '../../../format/shape/getParaDrawing.ts';
import { createTextArt, isTextBoxPreset } from '../../../shapes/create/createShape.ts';
import { fGetDefaultShapeExtents } from '../../../shapes/create/defaultExtents.ts';
import type { CGraphicObjectBase } from '../../../shapes/objects/CGraphicObjectBase.ts';
import type { CGroupShape } from '../../../shapes/objects/CGroupShape.ts';
import { CShape } from '../../../shapes/objects/CShape.ts';
import { coverFrame } from '../../../shapes/objects/objectCrop.ts';
import type { EditorKeyEvent } from '../../../view/input/types.ts';
import { getAltGr } from '../../../view/pointer/keyboard.ts';
import { applySettings } from '../../commands/applySettings.ts';
import { Key, removeMember } from '../../controller/controllerCommands.ts';
import type { DrawingObjectsController } from '../../DrawingObjectsController.ts';
import type { DrawingMarks } from '../../overlay/DrawingMarks.ts';
import { settleGroup } from '../../tracks/frameTracks.ts';
import { NewShapeTrack } from '../../tracks/newShape.ts';
import { CGeometryEditSelection } from './CGeometryEditSelection.ts';
import { CInkDrawState, CInkEraseState } from './inkStates.ts';
import {
  AddPolyLine2State,
  MotionPathState,
  PointsAddState,
  PolyLineAddState,
  SplineBezierState,
} from './lineStates.ts';
import { StartAddNewShape } from './StartAddNewShape.ts';

/** Lines that are not drawn out from corner to corner. */
const lineStates = new Map<string, new (controller: DrawingObjectsController) => AddingTool>([
  ['spline', SplineBezierState],
  ['polyline1', PolyLineAddState],
  ['polyline2', AddPolyLine2State],
  ['customAnimPath', MotionPathState],
]);

const textArtSize = [101.6, 25.4] as const;

/** What is in the hand while something new is drawn. */
export type AddingTool = StartAddNewShape | PolyLineAddState | AddPolyLine2State | SplineBezierState | InkTool;
type InkTool = CInkDrawState | CInkEraseState;

/** New drawings come from the pointer. */
export const addingCommands = methodsOf<DrawingObjectsController>()({
  /** The next press begins a shape, by the name of its outline. */
  startTrackNewShape(preset: string): void {
    const LineState = lineStates.get(preset);
    this.takeTool(LineState ? new LineState(this) : new StartAddNewShape(this, preset));
  },

  /** Takes a pen into the hand; without one, the eraser. */
  startInk(pen: CLn | null): void {
    this.takeTool(pen ? new CInkDrawState(this, pen) : new CInkEraseState(this));
  },

  takeTool(tool: AddingTool): void {
    if (this.isBusy) this.curState.cancel();
    this.endMarks();
    this.changeCurrentState(tool);
  },

  /** Ends a line that is being drawn point by point, as a double click does. */
  endTrackNewShape(): boolean {
    return this.curState instanceof PointsAddState && this.curState.complete();
  },

  /**
   * While something is being drawn, what is typed is not for the text or the cells below it; commands are. Enter ends a line.
   * Answers whether the key was used. Escape is for who has given the tool.
   */
  keyOnTool(event: EditorKeyEvent): boolean {
    const { keyCode, ctrlKey, metaKey } = event;
    const isCommand = (ctrlKey || metaKey) && !getAltGr(event);
    if (!this.getTool()?.isDrawing || isCommand || keyCode === Key.Escape) return false;
    if (keyCode === Key.Enter) this.endTrackNewShape();
    return true;
  },

  /** The drawing tool in the hand. */
  getTool(): AddingTool | null {
    const { curState } = this;
    return 'drop' in curState ? (curState as AddingTool) : null;
  },

  /** Where something new goes that nobody draws: at the cursor, or in the middle. */
  placeForNew(width: number, height: number): { x: number; y: number; width: number; height: number } {
    const { drawingObjects: surface } = this;
    const size = surface.getSize?.();
    const room = surface.getVisibleBox?.() ?? { x: 0, y: 0, w: size?.width ?? 0, h: size?.height ?? 0 };
    const x = Math.max(room.x, room.x + (room.w - width) / 2);
    const y = Math.max(room.y, surface.getCursorPlace?.()?.Y ?? room.y + (room.h - height) / 2);
    // What is larger than the seen part stays on the page. Sheets have no size, and may lie on the other side of their corner.
    const inside = (start: number, length: number, end?: number): number =>
      end === undefined ? start : Math.max(0, Math.min(start, end - length));
    return { x: inside(x, width, size?.width), y: inside(y, height, size?.height), width, height };
  },

  /** Puts in a shape of the usual size, by the name of its outline: people without a pointer draw none. */
  addUsualShape(preset: string): void {
    if (lineStates.has(preset)) {
      this.startTrackNewShape(preset);
      return;
    }
    const { x: width, y: height } = fGetDefaultShapeExtents(preset);
    const { drawingObjects: surface } = this;
    const { x, y } = surface.getPlaceOfShape?.(width) ?? this.placeForNew(width, height);
    const track = new NewShapeTrack(preset, x, y, surface);
    track.takeUsualSize();
    this.changeDrawings(historydescription_Presentation_AddDrawing, () => track.trackEnd());
    if (!track.added) return;
    this.selectAlone(track.added, track.added.GetAbsolutePage(0));
    surface.revealSelected?.();
    if (isTextBoxPreset(preset)) this.startEditTextCurrentShape();
    surface.sendGraphicObjectProps();
    this.updateSelectionState();
  },

  /** Puts letters with a look of their own onto the page, by the number of the look: at the cursor, or in the middle. */
  addTextArt(style: number, text: string): void {
    const { drawingObjects: surface } = this;
    const place = this.placeForNew(...textArtSize);
    const settings = new kwe_CImgProperty();
    settings.ShapeProperties = new kwe_CShapeProperty();
    settings.ShapeProperties.textArtProperties = Object.assign(new kwe_TextArtProperties(), { Style: style });
    const added: CShape[] = [];
    this.changeDrawings(historydescription_Presentation_AddDrawing, () => {
      const art = createTextArt(text, place, surface.hasWordShapes);
      surface.replaceDrawings([], [art]);
      if (!surface.hasDrawing(art)) return;
      added.push(art);
      applySettings(added, settings);
    });
    const [art] = added;
    if (!art) return;
    this.selectAlone(art, art.GetAbsolutePage(0));
    // Who types writes letters of their own.
    if (this.startEditTextCurrentShape()) this.getTargetDocContent()?.SelectAll();
    this.updateSelectionState();
  },

  /** Puts a picture into the selected shape of a diagram that waits for one. */
  fillPicturePlace(url: string): boolean {
    const [shape, ...others] = this.getSelectedArray();
    if (!shape || others.length || !shape.getKeeper()?.takesPicture(shape)) return false;
    const picture = CreateBlipFillUniFillFromUrl(url);
    coverFrame(picture.fill as CBlipFill, shape.extX, shape.extY);
    return this.changeDrawings(historydescription_Presentation_AddDrawing, () => shape.spPr!.setFill(picture));
  },

  /** Removes strokes of pens, also out of groups. The caller has opened the step to undo. */
  removeAllInks(inks: readonly CShape[]): void {
    this.resetSelection();
    const groups = new Set<CGroupShape>();
    for (const ink of inks) {
      const { group } = ink;
      if (!group) {
        this.drawingObjects.removeDrawing(ink);
        continue;
      }
      groups.add(group.getMainGroup());
      removeMember(group, ink.Id);
    }
    for (const group of groups)
      if (group.spTree.length) settleGroup(group);
      else this.drawingObjects.removeDrawing(group);
  },

  /** Whether selected drawings can be given a way that they take in a show. */
  canDrawMotionPath(): boolean {
    const { drawingObjects: surface } = this;
    return surface.addMotionPath !== undefined && surface.canEdit() && this.getSelectedArray().length > 0;
  },

  /** Whether the points of an outline can be moved: pictures and tables have none. */
  canEditGeometry(): boolean {
    return shapeWithPoints(this.getSelectedArray()) !== null;
  },

  /** Shows the points of the first selected shape, to be moved, added and removed. */
  startEditGeometry(): void {
    const shape = shapeWithPoints(this.getSelectedArray());
    if (!shape || !this.drawingObjects.canEdit()) return;
    if (this.selection.textSelection) this.leaveLevel();
    this.endMarks();
    this.selection.geometrySelection = shape;
    this.addMarks(new CGeometryEditSelection(this, shape));
    this.updateSelectionState();
  },

  /** Whether text flows around the one selected drawing, along an outline that can be changed. */
  canEditWrapPolygon(): boolean {
    return this.makeWrapMarks() !== null;
  },
  makeWrapMarks(): DrawingMarks | null {
    const [drawing, ...others] = this.getSelectedArray();
    const { drawingObjects: surface } = this;
    return drawing && !others.length && surface.canEdit() ? (surface.makeWrapMarks?.(drawing) ?? null) : null;
  },
  /** Shows the outline that text follows around the selected drawing, with its points. */
  startEditWrapPolygon(): void {
    const marks = this.makeWrapMarks();
    if (!marks) return;
    if (this.selection.textSelection) this.leaveLevel();
    this.endMarks();
    this.selection.wrapPolygonSelection = this.getSelectedArray()[0]!;
    this.addMarks(marks);
    this.updateSelectionState();
  },
});

const shapeWithPoints = ([drawing]: readonly CGraphicObjectBase[]): CShape | null =>
  drawing instanceof CShape &&
  drawing.getGeometry() &&
  !drawing.isLocked('noEditPoints') &&
  !getParaDrawing(drawing)?.IsForm()
    ? drawing
    : null;
