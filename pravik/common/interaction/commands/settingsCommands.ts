import { historydescription_Spreadsheet_SetGraphicObjectsProps } from '../../base/codes/historyDescriptions.ts';
import { methodsOf } from '../../base/methods.ts';
import {
  CImagePositionH,
  CImagePositionV,
  CPosition,
  kwe_CImgProperty,
} from '../../format/interface/drawingProperties.ts';
import { kwe_CShapeProperty } from '../../format/interface/shapeProperties.ts';
import { getParaDrawing } from '../../format/shape/getParaDrawing.ts';
import { normalizeRotate } from '../../format/shape/rotation.ts';
import { ExecuteNoHistory } from '../../history/ExecuteNoHistory.ts';
import { getNaturalSize } from '../../images/getNaturalSize.ts';
import type { CGraphicObjectBase } from '../../shapes/objects/CGraphicObjectBase.ts';
import type { DrawingObjectsController } from '../DrawingObjectsController.ts';
import { applySettings, hasSeenFrame, isCutToShape, isLikePicture, isPicturePlace } from './applySettings.ts';
import { type DrawingKind, hyperlinkCollectNonVisualProperties, kindOfDrawing, ofKind } from './drawingTraits.ts';
import { settingsOf } from './readSettings.ts';

/** What the interface sets of drawings: all of it, or their look alone. */
export type DrawingSettings = kwe_CImgProperty | kwe_CShapeProperty;

/** A frame that lay on its side begins where it was seen once it stands upright. */
function keepSeenCorner(drawing: CGraphicObjectBase, settings: kwe_CImgProperty): void {
  const reach = (drawing.extX - drawing.extY) / 2;
  const holder = drawing.group ? null : getParaDrawing(drawing);
  if (!holder) {
    settings.Position = Object.assign(new CPosition(), { X: drawing.x + reach, Y: drawing.y - reach });
    return;
  }
  const { PositionH: across, PositionV: down } = holder;
  if (holder.Is_Inline()) return;
  if (!across.Align && !across.Percent)
    settings.PositionH = Object.assign(new CImagePositionH(), { Value: across.Value + reach });
  if (!down.Align && !down.Percent)
    settings.PositionV = Object.assign(new CImagePositionV(), { Value: down.Value - reach });
}

/** What the selected drawings are like, and how that is changed. */
export const settingsCommands = methodsOf<DrawingObjectsController>()({
  /**
   * Drawings of slides and sheets are laid out when they are painted. Who asks for their frames before that wants them as
   * they will be.
   */
  layOutSelected(): void {
    for (const top of this.selectedObjects) if (!getParaDrawing(top)) ExecuteNoHistory(top.recalculate, top, [], true);
  },

  /** The kinds of drawings that are selected. */
  getSelectedKinds(): DrawingKind[] {
    return [...new Set(this.getSelectedArray().map(kindOfDrawing))];
  },

  /** What the selected drawings have in common, with the looks of one kind of them. */
  getDrawingProps(kind?: DrawingKind): kwe_CImgProperty {
    const selected = this.getSelectedArray();
    this.layOutSelected();
    const settings = settingsOf(selected, ofKind(selected, kind));
    settings.LookOf = kind ?? null;
    return settings;
  },

  /** Writes what is set in a record to the selected drawings. The caller has opened the step to undo. */
  applyDrawingProps(settings: DrawingSettings): void {
    const record =
      settings instanceof kwe_CShapeProperty
        ? Object.assign(new kwe_CImgProperty(), { ShapeProperties: settings })
        : settings;
    applySettings(this.getSelectedArray(), record);
    // Nobody sees how a text bends that stands flat while somebody writes in it.
    if (record.ShapeProperties?.textArtProperties?.Form && this.selection.textSelection) this.leaveLevel();
  },

  /** The same as one step to undo; false where nothing is selected or may be changed. */
  setGraphicObjectProps(settings: DrawingSettings): boolean {
    if (!this.getSelectedArray().length) return false;
    return this.changeDrawings(historydescription_Spreadsheet_SetGraphicObjectsProps, () =>
      this.applyDrawingProps(settings),
    );
  },

  /** Each drawing gets settings of its own, in one step to undo; false where nothing came of it. */
  setPropsOfEach(settingsFor: (drawing: CGraphicObjectBase) => kwe_CImgProperty | null): boolean {
    const changes = this.getSelectedArray().flatMap((drawing) => {
      const settings = settingsFor(drawing);
      return settings ? [{ drawing, settings }] : [];
    });
    if (!changes.length) return false;
    return this.changeDrawings(historydescription_Spreadsheet_SetGraphicObjectsProps, () => {
      for (const { drawing, settings } of changes) applySettings([drawing], settings);
    });
  },

  /** Makes each picture as large as it was made, and puts it upright. */
  restorePictureSizes(): boolean {
    return this.setPropsOfEach((drawing) => {
      const size = settingsOf([drawing]).kwe_getCropOriginSize();
      if (!size) return null;
      return Object.assign(new kwe_CImgProperty(), { Width: size.Width, Height: size.Height, Rot: 0 });
    });
  },

  /** What people who can't see hear of the selected drawings. */
  getAlternativeTexts(): string[] {
    const records = this.getSelectedArray().flatMap(hyperlinkCollectNonVisualProperties);
    return [...new Set(records.flatMap(({ title, descr }) => [title || [], descr || []].flat()))];
  },

  /**
   * Puts another picture in the place of each. One of the same size lies as the old one did. Others stand whole in the
   * frame of the old one, which stays as it is for the next; they cover a place that is meant for pictures, and the shape that
   * a picture was cut to. A frame that is seen closes round the new one, and its longer side stays.
   * Photos that lay on their side in their files had to be turned: the new one stands upright.
   */
  replacePictures(name: string): boolean {
    const size = getNaturalSize(name);
    return this.setPropsOfEach((drawing) => {
      // Who can't see would hear of the old picture.
      const settings = Object.assign(new kwe_CImgProperty(), { ImageUrl: name, Title: '', Description: '' });
      if (!size || kindOfDrawing(drawing) !== 'image' || isPicturePlace(drawing) || isLikePicture(drawing, name))
        return settings;
      const quarters = (normalizeRotate(drawing.rot) * 2) / Math.PI;
      const isUpended = Math.abs(quarters - Math.round(quarters)) < 0.01 && Math.round(quarters) % 4 !== 0;
      const isOnSide = isUpended && Math.round(quarters) % 2 === 1;
      const [width, height] = isOnSide ? [drawing.extY, drawing.extX] : [drawing.extX, drawing.extY];
      if (isUpended) settings.Rot = 0;
      if (isOnSide) keepSeenCorner(drawing, settings);
      if (isCutToShape(drawing) || !hasSeenFrame(drawing))
        return Object.assign(settings, { Width: width, Height: height });
      const scale = Math.max(width, height) / Math.max(size.Width, size.Height);
      return Object.assign(settings, { Width: size.Width * scale, Height: size.Height * scale });
    });
  },
});
