import {
  historyitem_ShapeStyle_SetEffectRef,
  historyitem_ShapeStyle_SetFillRef,
  historyitem_ShapeStyle_SetFontRef,
  historyitem_ShapeStyle_SetLnRef,
} from '../../base/codes/historyItems.ts';
import { historyitem_type_ShapeStyle } from '../../base/codes/objectTypes.ts';
import { registerObjectClass } from '../../base/ids/objectClasses.ts';
import { formatObject, recorded } from '../base/formatObject.ts';
import { fontRef, styleRef } from '../theme/StyleRef.ts';

/** The styles of the theme that a drawing takes what it does not set itself from. */
export class CShapeStyle extends formatObject(historyitem_type_ShapeStyle, {
  lnRef: recorded(historyitem_ShapeStyle_SetLnRef, styleRef),
  fillRef: recorded(historyitem_ShapeStyle_SetFillRef, styleRef),
  effectRef: recorded(historyitem_ShapeStyle_SetEffectRef, styleRef),
  fontRef: recorded(historyitem_ShapeStyle_SetFontRef, fontRef),
}) {
  /** Takes every reference that the other style has, each as a whole. */
  merge(other: this | null | undefined): void {
    other?.fillObject(this);
  }
}
registerObjectClass(historyitem_type_ShapeStyle, () => new CShapeStyle());
