import {
  historyitem_SpPr_SetBwMode,
  historyitem_SpPr_SetEffectPr,
  historyitem_SpPr_SetFill,
  historyitem_SpPr_SetGeometry,
  historyitem_SpPr_SetLn,
  historyitem_SpPr_SetParent,
  historyitem_SpPr_SetXfrm,
} from '../../base/codes/historyItems.ts';
import { historyitem_type_SpPr } from '../../base/codes/objectTypes.ts';
import { History } from '../../base/globals.ts';
import { registerObjectClass } from '../../base/ids/objectClasses.ts';
import { addMethods, type MethodsIn } from '../../base/methods.ts';
import { long } from '../../base/records/kinds.ts';
import type { ObjectWithId } from '../../base/services.ts';
import { propertyChange } from '../../history/changes/CChangesBaseProperty.ts';
import { objectById } from '../../history/changes/objectKinds.ts';
import type { Geometry } from '../../shapes/geometry/Geometry.ts';
import { formatObject, ownedObject, recorded } from '../base/formatObject.ts';
import { CEffectLst } from '../effects/CEffectLst.ts';
import { CEffectProperties, effectProperties } from '../effects/CEffectProperties.ts';
import type { COuterShdw } from '../effects/effects.ts';
import { uniFill } from '../fills/CUniFill.ts';
import { CLn, ln } from '../lines/CLn.ts';
import { CXfrm } from './CXfrm.ts';
import { updateNotices } from './updateNotices.ts';

const CChangesSpPrParent = propertyChange(
  historyitem_SpPr_SetParent,
  objectById<ObjectWithId>(),
  (spPr: CSpPr, parent) => {
    spPr.parent = parent ?? null;
  },
);

/** A holder without an id is not known to co-authors: it brings its shape properties along itself. */
const withId = (parent: object | null): ObjectWithId | null =>
  parent && 'Get_Id' in parent ? (parent as ObjectWithId) : null;

const groups = [updateNotices] as const;

export interface CSpPr extends MethodsIn<typeof groups> {}

/** How a drawing looks: its frame, outline and effects. What is unset comes from its style or from a placeholder. */
export class CSpPr extends formatObject(historyitem_type_SpPr, {
  /** How the drawing is shown in black and white. */
  bwMode: recorded(historyitem_SpPr_SetBwMode, long),
  xfrm: recorded(historyitem_SpPr_SetXfrm, ownedObject<CXfrm>(), 'handleUpdateExtents'),
  geometry: recorded(historyitem_SpPr_SetGeometry, ownedObject<Geometry>(), 'handleUpdateGeometry'),
  Fill: recorded(historyitem_SpPr_SetFill, uniFill, 'handleUpdateFill'),
  ln: recorded(historyitem_SpPr_SetLn, ln, 'handleUpdateLn'),
  effectProps: recorded(historyitem_SpPr_SetEffectPr, effectProperties, 'handleUpdateGeometry'),
}) {
  override setParent(parent: object | null): void {
    if (History.CanAddChanges()) History.Add(new CChangesSpPrParent(this, withId(this.parent), withId(parent)));
    this.parent = parent;
  }

  setEffectPr(effects: CEffectProperties | null): void {
    this.setEffectProps(effects);
  }

  /** Lays everything that another record gives over this one. Outline, fill and geometry are not mixed but replaced. */
  fullMerge(other: CSpPr): void {
    if (other.xfrm) {
      if (!this.xfrm) this.setXfrm(new CXfrm());
      this.xfrm!.merge(other.xfrm);
    }
    if (other.geometry) this.setGeometry(other.geometry.createDuplicate());
    if (other.Fill?.fill) this.setFill(other.Fill.createDuplicate());
    if (other.ln) this.setLn(merged(this.ln ?? new CLn(), other.ln));
    if (other.effectProps) this.setEffectProps(merged(this.effectProps ?? new CEffectProperties(), other.effectProps));
  }

  /** Gives the drawing another outer shadow, or takes it away. Its other effects stay. */
  changeShadow(shadow: COuterShdw | null | undefined): void {
    if (!shadow && !this.effectProps?.EffectLst?.outerShdw) return;
    const effects = this.effectProps?.createDuplicate() ?? new CEffectProperties();
    effects.EffectLst ??= new CEffectLst();
    effects.EffectLst.outerShdw = shadow?.createDuplicate();
    this.setEffectProps(effects);
  }

  getOuterShdw(): COuterShdw | null {
    return this.effectProps?.EffectLst?.outerShdw ?? null;
  }

  hasNoFill(): boolean {
    return this.Fill?.isNoFill() ?? false;
  }

  hasNoFillLine(): boolean {
    return this.ln?.isNoFillLine() ?? false;
  }

  /** Adds the ids of the pictures in fill and outline to a list. */
  checkBlipFillRasterImage(images: string[]): void {
    for (const fill of [this.Fill, this.ln?.Fill]) {
      const id = fill?.checkRasterImageId();
      if (id) images.push(id);
    }
  }
}
addMethods(CSpPr, groups);
registerObjectClass(historyitem_type_SpPr, () => new CSpPr());

/** A record with another laid over it, as a new one: the old one stays as the history knows it. */
function merged<T extends { createDuplicate(): T; merge(other: T): void }>(own: T, other: T): T {
  const result = own.createDuplicate();
  result.merge(other);
  return result;
}
