import { methodsOf } from '../../base/methods.ts';
import { ExecuteNoHistory } from '../../history/ExecuteNoHistory.ts';
import type { CGraphicObjectBase } from '../../shapes/objects/CGraphicObjectBase.ts';
import { plainCopy } from '../../shapes/objects/objectTransfer.ts';
import { copyTogether } from '../../shapes/transfer/copyTogether.ts';
import type { DrawingObjectsController } from '../DrawingObjectsController.ts';

/** A picture as a data address, with its size in pixels. */
export interface DrawnPicture {
  readonly src: string;
  readonly width: number;
  readonly height: number;
}

const usualSize = 50;

export function pictureOf(
  drawing: CGraphicObjectBase,
  isAlwaysDrawn?: boolean,
  format?: string,
  isWhole?: boolean,
): DrawnPicture {
  const src = drawing.getBase64Img(isAlwaysDrawn, format, isWhole);
  return { src, width: drawing.cachedPixW || usualSize, height: drawing.cachedPixH || usualSize };
}

/** What is selected, as pictures. */
export const pictureCommands = methodsOf<DrawingObjectsController>()({
  /** The first selected drawing. A shape of a diagram stands for all of that. */
  getImageDataFromSelection(isAlwaysDrawn?: boolean, format?: string, isWhole?: boolean): DrawnPicture | null {
    const [first] = this.getSelectedArray();
    if (!first) return null;
    return pictureOf(
      (first.isObjectInSmartArt() && first.group?.getMainGroup()) || first,
      isAlwaysDrawn,
      format,
      isWhole,
    );
  },

  /** All selected drawings together, as fine as the files of their pictures. */
  getImageDataForSaving(isAlwaysDrawn?: boolean, format?: string): DrawnPicture | null {
    const selected = this.getSelectedArray();
    if (selected.length < 2) return this.getImageDataFromSelection(isAlwaysDrawn, format, true);
    const ordered = this.drawingObjects.getDrawingObjects().filter((drawing) => selected.includes(drawing));
    return this.drawTogether(ordered.length ? ordered : selected, format, true);
  },

  /** Several drawings as one picture, each in its place. */
  drawTogether(drawings: readonly CGraphicObjectBase[], format?: string, isWhole?: boolean): DrawnPicture | null {
    return ExecuteNoHistory(
      () => {
        const copies = copyTogether(drawings, (drawing) => drawing.copy(plainCopy()));
        for (const [index, copy] of copies.entries()) {
          const { posX, posY } = drawings[index]!;
          copy.group = null;
          copy.setParent(drawings[0]!.parent);
          copy.recalculate();
          // Where it stands in a text is not its own.
          if (posX || posY) copy.updatePosition(posX ?? 0, posY ?? 0);
        }
        const group = this.getGroup(copies);
        group?.setParent(drawings[0]!.parent);
        group?.recalculate();
        return group && pictureOf(group, false, format, isWhole);
      },
      null,
      [],
    );
  },
});
