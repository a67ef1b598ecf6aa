import {
  historyitem_Xfrm_SetChExtX,
  historyitem_Xfrm_SetChExtY,
  historyitem_Xfrm_SetChOffX,
  historyitem_Xfrm_SetChOffY,
  historyitem_Xfrm_SetExtX,
  historyitem_Xfrm_SetExtY,
  historyitem_Xfrm_SetFlipH,
  historyitem_Xfrm_SetFlipV,
  historyitem_Xfrm_SetOffX,
  historyitem_Xfrm_SetOffY,
  historyitem_Xfrm_SetRot,
} from '../../base/codes/historyItems.ts';
import { historyitem_type_Xfrm } from '../../base/codes/objectTypes.ts';
import { editor } from '../../base/globals.ts';
import { registerObjectClass } from '../../base/ids/objectClasses.ts';
import { addMethods, type MethodsIn } from '../../base/methods.ts';
import { bool, double } from '../../base/records/kinds.ts';
import { g_dKoef_emu_to_mm } from '../../base/units.ts';
import { formatObject, recorded } from '../base/formatObject.ts';
import { updateNotices } from './updateNotices.ts';

const groups = [updateNotices] as const;

export interface CXfrm extends MethodsIn<typeof groups> {}

/**
 * Where a drawing stands and how it is turned, in millimetres and radians. A group also has the space in which its
 * members are placed. What is unset is inherited.
 */
export class CXfrm extends formatObject(historyitem_type_Xfrm, {
  offX: recorded(historyitem_Xfrm_SetOffX, double, 'handleUpdatePosition'),
  offY: recorded(historyitem_Xfrm_SetOffY, double, 'handleUpdatePosition'),
  extX: recorded(historyitem_Xfrm_SetExtX, double, 'handleUpdateExtents'),
  extY: recorded(historyitem_Xfrm_SetExtY, double, 'handleUpdateExtents'),
  chOffX: recorded(historyitem_Xfrm_SetChOffX, double, 'handleUpdateChildOffset'),
  chOffY: recorded(historyitem_Xfrm_SetChOffY, double, 'handleUpdateChildOffset'),
  chExtX: recorded(historyitem_Xfrm_SetChExtX, double, 'handleUpdateChildExtents'),
  chExtY: recorded(historyitem_Xfrm_SetChExtY, double, 'handleUpdateChildExtents'),
  flipH: recorded(historyitem_Xfrm_SetFlipH, bool, 'handleUpdateFlip'),
  flipV: recorded(historyitem_Xfrm_SetFlipV, bool, 'handleUpdateFlip'),
  rot: recorded(historyitem_Xfrm_SetRot, double, 'handleUpdateRot'),
}) {
  /** Lays the set fields of another frame over this one. */
  merge(other: this | null | undefined): void {
    other?.fillObject(this);
  }

  private get frame(): (number | null)[] {
    return [this.offX, this.offY, this.extX, this.extY];
  }

  private get childFrame(): (number | null)[] {
    return [this.chOffX, this.chOffY, this.chExtX, this.chExtY];
  }

  private get all(): readonly unknown[] {
    return [...this.frame, ...this.childFrame, this.flipH, this.flipV, this.rot];
  }
  /** Whether another frame says the same. */
  isLike(other: CXfrm): boolean {
    const { all } = other;
    return this.all.every((value, at) => value === all[at]);
  }

  /** Whether place and size are known. */
  isNotNull(): boolean {
    return !this.frame.includes(null);
  }

  /** Whether the space of the group's members is known too. */
  isNotNullForGroup(): boolean {
    return this.isNotNull() && !this.childFrame.includes(null);
  }

  /** Whether neither place nor size is given. */
  isNull(): boolean {
    return this.frame.every((value) => value === null);
  }

  isZero(): boolean {
    return this.frame.every((value) => value === 0);
  }

  /** The frame of a new diagram. On slides and sheets it stands away from the corner; a text places it itself. */
  fillStandardSmartArtXfrm(): void {
    const isText = !editor?.isPresentationEditor && !editor?.isSpreadsheetEditor;
    const extX = 8_128_000 * g_dKoef_emu_to_mm;
    const extY = 5_418_667 * g_dKoef_emu_to_mm;
    this.setOffX(isText ? 0 : 2_032_000 * g_dKoef_emu_to_mm);
    this.setOffY(isText ? 0 : 719_666 * g_dKoef_emu_to_mm);
    this.setExtX(extX);
    this.setExtY(extY);
    this.setChOffX(0);
    this.setChOffY(0);
    this.setChExtX(extX);
    this.setChExtY(extY);
  }
}
addMethods(CXfrm, groups);
registerObjectClass(historyitem_type_Xfrm, () => new CXfrm());
