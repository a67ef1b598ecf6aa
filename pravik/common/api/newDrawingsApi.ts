import { g_inputContext } from '../base/globals.ts';
import { methodsOf } from '../base/methods.ts';
import { emuPerMM } from '../base/units.ts';
import { CreateSolidFillRGBA } from '../format/fills/createFill.ts';
import { CLn } from '../format/lines/CLn.ts';
import type { DrawingObjectsController } from '../interaction/DrawingObjectsController.ts';
import type { EditorApiBase } from './EditorApiBase.ts';

/** A pen as people choose it. */
export interface InkPen {
  /** Six hexadecimal digits. */
  readonly color: string;
  /** In millimetres. */
  readonly width: number;
  /** In per cent: a marker lets the text be read. */
  readonly opacity?: number;
}

/** What draws on the pages at the moment: the name of a new shape, a pen, or the eraser. */
export type DrawingTool = { readonly shape: string } | { readonly pen: InkPen } | { readonly isEraser: true };

function lineOf({ color, width, opacity = 100 }: InkPen): CLn {
  const line = new CLn();
  const rgb = Number.parseInt(color, 16);
  line.setFill(CreateSolidFillRGBA(rgb >> 16, (rgb >> 8) & 0xff, rgb & 0xff, 255));
  line.Fill!.transparent = Math.round((opacity * 255) / 100);
  line.setW(Math.round(width * emuPerMM));
  return line;
}

/** New drawings come onto the pages. "kwe_onDrawingTool" (tool, or null) tells what is in the hand. */
export const newDrawingsApi = methodsOf<EditorApiBase>()({
  /** Takes something to draw with into the hand; with null, puts it away. */
  kwe_setDrawingTool(tool: DrawingTool | null): void {
    this.getGraphicController()?.endTrackNewShape();
    this.putToolAway?.();
    if (!tool || this.isViewMode) return;
    const take = (controller: DrawingObjectsController): void => {
      if ('shape' in tool) controller.startTrackNewShape(tool.shape);
      else controller.startInk('pen' in tool ? lineOf(tool.pen) : null);
    };
    const onEnd = (): void => {
      this.putToolAway = null;
      this.onDrawingTool(null);
      // A finger has drawn a text box: the keyboard comes up for it.
      if (this.getGraphicController()?.getTargetDocContent()) this.kwe_enableKeyEvents(true);
    };
    this.putToolAway = this.startDrawing(take, onEnd);
    if (!this.putToolAway) return;
    // A phone's keyboard would take half of the room to draw in.
    if (g_inputContext && this.isMobileVersion) g_inputContext.getFocusElement()?.blur();
    this.onDrawingTool(tool);
  },
  onDrawingTool(tool: DrawingTool | null): void {
    this.drawingTool = tool;
    this.sendEvent('kwe_onDrawingTool', tool);
  },

  /** The next press draws a shape, by the name of its outline; 'textRect' and 'textRectVertical' are text boxes. */
  StartAddShape(preset: string, isOn = true): void {
    this.kwe_setDrawingTool(isOn ? { shape: preset } : null);
  },
  /** Puts in a shape of the usual size at once: keys can't draw one. */
  AddUsualShape(preset: string): void {
    this.kwe_setDrawingTool(null);
    this.getGraphicController()?.addUsualShape(preset);
  },
  /** Selects a drawing for people without a pointer; Tab goes on from it to the others. */
  kwe_selectDrawing(): void {
    if (this.getGraphicController()?.selectNext(false, true)) this.kwe_enableKeyEvents(true);
  },
  stopInkDrawer(): void {
    if (this.isInkDrawerOn()) this.kwe_setDrawingTool(null);
  },
  isInkDrawerOn(): boolean {
    return this.drawingTool !== null && !('shape' in this.drawingTool);
  },

  /** What new shapes are called, by the names of their outlines. */
  kwe_setShapeNames(names: Readonly<Record<string, string>>): void {
    this.shapeNames = names;
  },

  /** Puts letters with a look onto the page, by the number of that among `kwe_getTextArtPreviews`. */
  AddTextArt(style: number, text: string): void {
    this.kwe_setDrawingTool(null);
    this.getGraphicController()?.addTextArt(style, text);
  },

  /** Whether `StartAddShape` can draw a way for the selected drawings: the preset 'customAnimPath'. */
  kwe_canDrawMotionPath(): boolean {
    return this.getGraphicController()?.canDrawMotionPath() ?? false;
  },
  kwe_canEditGeometry(): boolean {
    return this.getGraphicController()?.canEditGeometry() ?? false;
  },
  /** Shows the points of the selected shape. */
  startEditGeometry(): void {
    this.getGraphicController()?.startEditGeometry();
  },
});
