import type { LogicDocument } from '../../../word/document/documentServices.ts';
import { methodsOf } from '../../base/methods.ts';
import type { CGraphicObjectBase } from './CGraphicObjectBase.ts';
import { CCopyObjectProperties } from './types.ts';

/** Without the picture of the drawing, which would be painted for each copy. */
export function plainCopy(): CCopyObjectProperties {
  const options = new CCopyObjectProperties();
  options.cacheImage = false;
  return options;
}

/** Copies of a drawing for other places. They are made while no history runs, and get their ids where they are put. */
export const objectTransfer = methodsOf<CGraphicObjectBase>()({
  /** As text documents have it. */
  convertToWord(_document: LogicDocument | null): CGraphicObjectBase {
    const copy = this.copy(plainCopy());
    copy.removePlaceholder();
    copy.setBDeleted(false);
    return copy;
  },

  /** As slides and sheets have it. */
  convertToPPTX(worksheet: CGraphicObjectBase['worksheet'] = null): CGraphicObjectBase {
    const copy = this.copy(plainCopy());
    copy.worksheet = worksheet;
    copy.setBDeleted(false);
    return copy;
  },

  /** With all that it takes from a theme, a master and a placeholder as its own. */
  getCopyWithSourceFormatting(): CGraphicObjectBase {
    const copy = this.copy(plainCopy());
    this.giveOwnLook(copy);
    return copy;
  },

  giveOwnLook(copy: CGraphicObjectBase): void {
    const { brush, pen } = this;
    if (brush?.fill) copy.spPr?.setFill(brush.saveSourceFormatting());
    if (pen) copy.spPr?.setLn(pen.createDuplicate(true));
    if (copy.spPr?.xfrm?.isNotNull() || this.group) return;
    const { x, y, extX, extY, rot, flipH, flipV } = this;
    copy.setTransformParams(x, y, extX, extY, rot, flipH, flipV);
  },
});
