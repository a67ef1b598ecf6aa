import { historyitem_type_ImageShape } from '../../base/codes/objectTypes.ts';
import { makeObject } from '../../base/ids/objectClasses.ts';
import { CBlipFill, CBlipFillStretch } from '../../format/fills/CBlipFill.ts';
import { CSpPr } from '../../format/shape/CSpPr.ts';
import { CXfrm } from '../../format/shape/CXfrm.ts';
import { fUpdateLocksValue, LOCKS_MASKS } from '../../format/shape/locks.ts';
import { UniNvPr } from '../../format/shape/nonVisual.ts';
import { CreateGeometry } from '../geometry/presets.ts';
import { CImageShape } from './CImageShape.ts';

/** A picture in a plain frame that keeps its proportions, in millimetres. */
export function createImage(address: string, x: number, y: number, width: number, height: number): CImageShape {
  const picture = makeObject(historyitem_type_ImageShape, CImageShape);
  const spPr = new CSpPr();
  spPr.setXfrm(new CXfrm());
  picture.setBDeleted(false);
  // It can have a link and an alternative text.
  picture.setNvPicPr(new UniNvPr());
  picture.setSpPr(spPr);
  picture.setTransformParams(x, y, width, height, 0, false, false);
  spPr.setGeometry(CreateGeometry('rect'));
  const fill = new CBlipFill();
  fill.setRasterImageId(address);
  fill.setStretch(new CBlipFillStretch());
  picture.setBlipFill(fill);
  picture.setLocks(fUpdateLocksValue(0, LOCKS_MASKS.noChangeAspect, true));
  return picture;
}
