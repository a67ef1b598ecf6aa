import { methodsOf } from '../base/methods.ts';
import type { kwe_CImageSize, kwe_CImgProperty } from '../format/interface/drawingProperties.ts';
import type { kwe_CShapeProperty } from '../format/interface/shapeProperties.ts';
import type { DrawingSettings } from '../interaction/commands/settingsCommands.ts';
import { loadPathBoolean } from '../shapes/geometry/PathBoolean.ts';
import type { EditorApiBase } from './EditorApiBase.ts';

const alignments = {
  left: 'alignLeft',
  center: 'alignCenter',
  right: 'alignRight',
  top: 'alignTop',
  middle: 'alignMiddle',
  bottom: 'alignBottom',
} as const;
export type DrawingSide = keyof typeof alignments;

/** Commands on the selected drawings, the same for texts, slides and sheets. */
export const drawingApi = methodsOf<EditorApiBase>()({
  // What is set in a record is written to all of them; what is null stays as it is.

  ImgApply(settings: kwe_CImgProperty): void {
    this.kwe_setGraphicObjectProps(settings);
  },
  ShapeApply(settings: kwe_CShapeProperty): void {
    this.kwe_setGraphicObjectProps(settings);
  },
  kwe_setGraphicObjectProps(settings: DrawingSettings): void {
    this.preview.apply(() => this.getGraphicController()?.setGraphicObjectProps(settings));
  },

  /** Between the two, each value takes the place of the one before it: in the end, there is one step to undo. */
  setStartPointHistory(): void {
    this.preview.start();
  },
  setEndPointHistory(): void {
    this.preview.end();
  },

  // Arranging

  /** A `c_oKweLayer`. */
  kwe_setDrawingLayer(layer: number): void {
    this.getGraphicController()?.setGraphicObjectLayer(layer);
  },
  /** Whether the selected drawings can be aligned, and lie above or below others. */
  kwe_canArrange(): boolean {
    return this.getGraphicController()?.canArrange() ?? false;
  },
  /** To the page, or with `isToSelection` to each other. */
  kwe_alignDrawings(side: DrawingSide, isToSelection: boolean): void {
    this.getGraphicController()?.[alignments[side]](isToSelection);
  },
  kwe_distributeDrawings(isAcross: boolean, isToSelection: boolean): void {
    this.getGraphicController()?.distributeDrawings(isAcross, isToSelection);
  },
  kwe_canTurnDrawings(): boolean {
    return (this.getGraphicController()?.getTurnedDrawings().length ?? 0) > 0;
  },
  /** Clockwise, in degrees. */
  kwe_turnDrawings(degrees: number): void {
    this.getGraphicController()?.turnDrawings((degrees * Math.PI) / 180);
  },
  kwe_flipDrawings(isAcross: boolean): void {
    this.getGraphicController()?.flipDrawings(isAcross);
  },

  kwe_canGroup(): boolean {
    return this.getGraphicController()?.canGroup() ?? false;
  },
  kwe_groupDrawings(): void {
    this.getGraphicController()?.createGroup();
  },
  kwe_canUngroup(): boolean {
    return this.getGraphicController()?.canUnGroup() === true;
  },
  kwe_ungroupDrawings(): void {
    this.getGraphicController()?.unGroup();
  },

  kwe_canEditWrapOutline(): boolean {
    return this.getGraphicController()?.canEditWrapPolygon() ?? false;
  },
  /** Shows the points of the outline that text follows around the selected drawing. */
  kwe_startEditWrapOutline(): void {
    this.getGraphicController()?.startEditWrapPolygon();
  },

  kwe_canMergeShapes(): boolean {
    return this.getGraphicController()?.canMergeSelectedShapes() ?? false;
  },
  /** Whether words of the selected shapes would go with merging them. */
  kwe_losesTextWhenMerged(): boolean {
    return this.getGraphicController()?.losesTextWhenMerged() ?? false;
  },
  /** One of "unite", "intersect", "subtract", "exclude" and "divide"; false where nothing came of it. */
  async kwe_mergeSelectedShapes(operation: string): Promise<boolean> {
    if (!this.kwe_canMergeShapes()) return false;
    let isDone = false;
    await this.waitingChanges.after(loadPathBoolean(), (paths) => {
      isDone = this.getGraphicController()?.mergeWith(paths, operation) ?? false;
    });
    return isDone;
  },

  /** The size of the selected picture as it was made: of the part that is seen. */
  kwe_getCropOriginalImageSize(): kwe_CImageSize | null {
    return this.getGraphicController()?.getDrawingProps('image').kwe_getCropOriginSize(this) ?? null;
  },
  /** Each selected picture gets its own. */
  kwe_restorePictureSizes(): void {
    this.getGraphicController()?.restorePictureSizes();
  },
});
