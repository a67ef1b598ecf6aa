import { historyitem_type_GroupShape, historyitem_type_KeptFrame } from '../../base/codes/objectTypes.ts';
import { registerObjectClass } from '../../base/ids/objectClasses.ts';
import type { CMemory } from '../../base/memory/CMemory.ts';
import type { CGraphicsBase } from '../../graphics/CGraphicsBase.ts';
import { CGraphicObjectBase } from '../objects/CGraphicObjectBase.ts';
import { CGroupShape } from '../objects/CGroupShape.ts';
import type { CCopyObjectProperties } from '../objects/types.ts';

const outline = 191;
const outlineWidth = 250;

/**
 * A frame whose content this editor does not edit, such as a diagram: it shows the drawings that were saved with it, or
 * else where it stands. What it holds travels on as it is.
 */
export class CKeptFrame extends CGroupShape {
  override Write_ToBinary2(writer: CMemory): void {
    const type = this.getObjectType();
    writer.WriteLong(type === historyitem_type_GroupShape ? historyitem_type_KeptFrame : type);
    writer.WriteString2(this.Id);
  }

  override getTypeName(): string {
    return 'Graphic Frame';
  }

  /** What it shows is not what is saved: nobody may type into it or take a part of it. */
  override isSmartArtObject(): boolean {
    return true;
  }

  override canEditTextOf(_member: CGraphicObjectBase): boolean {
    return false;
  }

  override canArrange(_member: CGraphicObjectBase): boolean {
    return false;
  }

  /** Its frame is what the file says, whatever stands in it. */
  override settleMembers(): boolean {
    return true;
  }

  /** A press anywhere in it takes the whole. */
  override isFilled(): boolean {
    return true;
  }

  override copy(options?: CCopyObjectProperties): CKeptFrame {
    const copy = new CKeptFrame();
    this.copy2(copy, options);
    return copy;
  }

  /** The frame takes its room whatever it shows. */
  override recalculateBounds(): void {
    CGraphicObjectBase.prototype.recalculateBounds.call(this);
  }

  override draw(graphics: CGraphicsBase): void {
    if (this.spTree.length) {
      super.draw(graphics);
      return;
    }
    // On paper, a place without anything shows nothing.
    if (graphics.isPdf()) return;
    const { transform, extX, extY } = this;
    graphics.SaveGrState();
    graphics.transform3(transform);
    graphics.p_color(outline, outline, outline, 255);
    graphics.p_width(outlineWidth);
    graphics._s();
    graphics._m(0, 0);
    graphics._l(extX, 0);
    graphics._l(extX, extY);
    graphics._l(0, extY);
    graphics._z();
    graphics.ds();
    graphics._e();
    graphics.RestoreGrState();
  }
}
registerObjectClass(historyitem_type_KeptFrame, () => new CKeptFrame());
