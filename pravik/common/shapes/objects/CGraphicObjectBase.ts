import {
  historyitem_recalctype_Drawing,
  historyitem_ShapeSetBDeleted,
  historyitem_ShapeSetClientData,
  historyitem_ShapeSetFLocksText,
  historyitem_ShapeSetGroup,
  historyitem_ShapeSetLocks,
  historyitem_ShapeSetMacro,
  historyitem_ShapeSetModelId,
  historyitem_ShapeSetParent,
  historyitem_ShapeSetSpPr,
  historyitem_ShapeSetTextLink,
} from '../../base/codes/historyItems.ts';
import { editor, History } from '../../base/globals.ts';
import { addMethods, type MethodsIn } from '../../base/methods.ts';
import { bool, long, text } from '../../base/records/kinds.ts';
import type { ObjectWithId } from '../../base/services.ts';
import { CBaseObject, type IdMap } from '../../format/base/CBaseObject.ts';
import { ownedObject, RecordedFields, type RecordedMembers, recorded } from '../../format/base/recordedFields.ts';
import type { CEffectLst } from '../../format/effects/CEffectLst.ts';
import type { CUniFill } from '../../format/fills/CUniFill.ts';
import type { CLn } from '../../format/lines/CLn.ts';
import type { CSpPr } from '../../format/shape/CSpPr.ts';
import { getParaDrawing } from '../../format/shape/getParaDrawing.ts';
import { LOCKS_MASKS, type LockName } from '../../format/shape/locks.ts';
import type { CNvPr, UniNvPr } from '../../format/shape/nonVisual.ts';
import type { CGraphicsBase } from '../../graphics/CGraphicsBase.ts';
import { CMatrix } from '../../graphics/CMatrix.ts';
import type { CChangesBase } from '../../history/changes/CChangesBase.ts';
import { propertyChange } from '../../history/changes/CChangesBaseProperty.ts';
import { objectById } from '../../history/changes/objectKinds.ts';
import { CLock } from '../../history/coediting/CLock.ts';
import type { DrawingObjectsController } from '../../interaction/DrawingObjectsController.ts';
import type { DrawingMarks } from '../../interaction/overlay/DrawingMarks.ts';
import type { Lighting } from '../effects/EffectPictures.ts';
import type { Geometry } from '../geometry/Geometry.ts';
import { CGraphicBounds } from './CGraphicBounds.ts';
import type { CGroupShape } from './CGroupShape.ts';
import type { CShadowShape } from './CShadowShape.ts';
import { clientData } from './clientData.ts';
import type { DrawingParts } from './DrawingParts.ts';
import { objectBounds } from './objectBounds.ts';
import { objectCrop } from './objectCrop.ts';
import { objectFormatting } from './objectFormatting.ts';
import { objectFrame } from './objectFrame.ts';
import { objectPainting } from './objectPainting.ts';
import { objectQueries } from './objectQueries.ts';
import { objectSelection } from './objectSelection.ts';
import { objectTransfer } from './objectTransfer.ts';
import { CRecalcInfo } from './recalcInfo.ts';
import { type SheetAnchor, sheetAnchor } from './sheetAnchor.ts';
import type { CCopyObjectProperties, CopiedAnimation, DrawingContainer, DrawingView } from './types.ts';

const table = {
  /** The frame, the outline, the fill, the line and the effects that the drawing has itself. */
  spPr: recorded(historyitem_ShapeSetSpPr, ownedObject<CSpPr>(), 'recalcAll'),
  /** The drawing is not part of the document: it was removed, or has not been put there yet. */
  bDeleted: recorded(historyitem_ShapeSetBDeleted, bool),
  /** What the user may not do with it: the bits of `LOCKS_MASKS`. */
  locks: recorded(historyitem_ShapeSetLocks, long),
  /** The macro that a click runs. */
  macro: recorded(historyitem_ShapeSetMacro, text),
  textLink: recorded(historyitem_ShapeSetTextLink, text),
  clientData: recorded(historyitem_ShapeSetClientData, clientData),
  fLocksText: recorded(historyitem_ShapeSetFLocksText, bool),
  /** In a diagram, the point of its data that the drawing shows. */
  modelId: recorded(historyitem_ShapeSetModelId, text),
};
const fields = new RecordedFields(table);

const CChangesDrawingGroup = propertyChange(
  historyitem_ShapeSetGroup,
  objectById<CGroupShape>(),
  (drawing: CGraphicObjectBase, group) => {
    drawing.group = group ?? null;
  },
);
const CChangesDrawingParent = propertyChange(
  historyitem_ShapeSetParent,
  objectById<ObjectWithId>(),
  (drawing: CGraphicObjectBase, parent) => {
    drawing.parent = (parent as DrawingContainer | undefined) ?? null;
  },
);
const withId = (parent: object | null): ObjectWithId | null =>
  parent && 'Get_Id' in parent ? (parent as ObjectWithId) : null;

const locksOfControls: readonly LockName[] = ['noGrp', 'noRot', 'noEditPoints'];
const locksOfSheets: readonly LockName[] = ['noGrp', 'noRot', 'noMove', 'noResize'];

const groups = [
  objectFrame,
  objectBounds,
  objectFormatting,
  objectPainting,
  objectSelection,
  objectQueries,
  objectCrop,
  objectTransfer,
  sheetAnchor,
] as const;

export interface CGraphicObjectBase extends RecordedMembers<typeof table>, MethodsIn<typeof groups> {}

/**
 * What all drawings have in common: shapes, pictures, groups, charts and the like, in texts, on slides and on sheets.
 * Lengths are millimetres, angles radians clockwise on the page, widths of lines 36,000ths of a millimetre.
 */
export abstract class CGraphicObjectBase extends CBaseObject {
  /** The group that holds the drawing, and what a drawing outside of groups stands on. */
  group: CGroupShape | null = null;
  declare parent: DrawingContainer | null;
  /** Where a text or a chart puts the frame; the bounds count from there. */
  posX: number | null = null;
  posY: number | null = null;
  // The frame as it is in the end.
  x = 0;
  y = 0;
  extX = 0;
  extY = 0;
  rot = 0;
  flipH = false;
  flipV = false;
  bounds = new CGraphicBounds();
  /** From the frame to what holds the drawing, and to the page. */
  localTransform = new CMatrix();
  transform = new CMatrix();
  invertTransform: CMatrix | null = null;
  /** The line, the fill and the outline with all that styles, groups and placeholders add. */
  pen: CLn | null = null;
  brush: CUniFill | null = null;
  /** The line that the drawing has without its style. */
  compiledLine: CLn | null = null;
  calcGeometry: Geometry | null = null;
  snapArrayX: number[] = [];
  snapArrayY: number[] = [];
  animation: CopiedAnimation | null = null;
  selected = false;
  selectStartPage = 0;
  pageIndex = 0;
  /** What people select one by one within the drawing, where that isn't drawings itself. */
  readonly parts: DrawingParts | null = null;
  /** While a picture is cropped, the whole picture. */
  cropObject: CGraphicObjectBase | null = null;
  Lock = new CLock();
  recalcInfo = new CRecalcInfo();
  /** On a sheet: the cells that the drawing is tied to, and the sheet. */
  drawingBase: SheetAnchor | null = null;
  worksheet: (ObjectWithId & { getId?(): string }) | null = null;
  /** A copy is tied to its cells as this is. */
  tiedLike: SheetAnchor | null = null;
  /** Draws the shadow. */
  shdwSp: CShadowShape | null = null;
  reflectionSp: CShadowShape | null = null;
  /** The effects in force since the last layout. */
  effects: CEffectLst | null = null;
  /** What the effects add, and what it was made of. */
  effectPictures: Lighting | null = null;
  /** Counts the layouts of the text. */
  textVersion = 0;
  /** A copy looks like this until it has a place of its own: then it may have changed. */
  copiedFrom: CGraphicObjectBase | null = null;
  /** The size of its picture in pixels. */
  cachedPixW = 0;
  cachedPixH = 0;
  bEmptyTransform = false;

  constructor() {
    super();
    fields.unset(this);
    this.bDeleted = true;
    this.locks = 0;
  }

  /** Everything must be computed anew. */
  setRecalculateInfo(): void {
    this.recalcInfo = new CRecalcInfo();
  }

  override setParent(parent: object | null): void {
    if (History.CanAddChanges()) History.Add(new CChangesDrawingParent(this, withId(this.parent), withId(parent)));
    this.parent = parent;
  }

  setGroup(group: CGroupShape | null): void {
    if (History.CanAddChanges()) History.Add(new CChangesDrawingGroup(this, this.group, group));
    this.group = group;
    this.recalcAll();
  }

  /** Brings everything up to date that is drawn. */
  abstract recalculate(): void;
  abstract draw(graphics: CGraphicsBase): void;
  abstract copy(options?: CCopyObjectProperties): CGraphicObjectBase;
  /** The name, the description and the place among placeholders. */
  abstract getUniNvProps(): UniNvPr | null;
  /** What kind of thing it is, as screen readers say it. */
  abstract getTypeName(): string;

  /** Sets on a copy what all kinds of drawings have. */
  protected copyCommon(copy: CGraphicObjectBase, options?: CCopyObjectProperties, idMap?: IdMap): void {
    fields.copy(this, copy, idMap);
    copy.tiedLike = this.drawingBase ?? this.tiedLike;
    if (options?.cacheImage === false) return;
    copy.copiedFrom = this;
  }

  createDuplicate(): CGraphicObjectBase {
    return this.copy();
  }

  Refresh_RecalcData(change: Pick<CChangesBase, 'Type'>): void {
    fields.refresh(this, change);
  }

  getCNvProps(): CNvPr | null {
    return this.getUniNvProps()?.cNvPr ?? null;
  }

  /** Whether a lock is given and on. Controls have some whatever files say, and so do charts that are sheets. */
  isLocked(name: LockName): boolean {
    if (this.drawingBase?.isControl && locksOfControls.includes(name)) return true;
    if (this.drawingBase?.isWholeSheet && locksOfSheets.includes(name)) return true;
    const mask = LOCKS_MASKS[name];
    return ((this.locks ?? 0) & mask) !== 0 && ((this.locks ?? 0) & (mask << 1)) !== 0;
  }

  canRotate(): boolean {
    return !this.isLocked('noRot') && (this.getKeeper()?.canArrange(this) ?? true);
  }

  isGroup(): boolean {
    return false;
  }
  isGroupObject(): boolean {
    return this.isGroup();
  }
  isSmartArtObject(): boolean {
    return false;
  }
  /** Whether the drawing belongs to a diagram. */
  isObjectInSmartArt(): boolean {
    return this.group?.isSmartArtObject() === true || this.group?.isObjectInSmartArt() === true;
  }

  /** The group that knows its members: the diagram that the drawing stands in, or else the outermost group. */
  getKeeper(): CGroupShape | null {
    const { group } = this;
    return !group || group.isSmartArtObject() ? group : (group.getKeeper() ?? group);
  }

  getDrawingDocument(): DrawingView | null {
    return getParaDrawing(this)?.DrawingDocument ?? editor?.WordControl?.m_oDrawingDocument ?? null;
  }

  /** Whether something stands at a point that works by itself, such as a button of a slicer: a press there is for that. */
  hasButtonAt(_x: number, _y: number): boolean {
    return false;
  }

  /** What a drawing offers to take hold of while it is selected, beside its frame and its outline. */
  marksFor(_controller: DrawingObjectsController): DrawingMarks | null {
    return null;
  }

  /** The length that some pixels of the screen cover at the present zoom. */
  convertPixToMM(pixels: number): number {
    return this.getDrawingDocument()?.GetMMPerDot(pixels) ?? (pixels * 25.4) / 96;
  }

  /** How much larger the drawing is shown than its frame says. */
  getScaleCoefficient(): number {
    return getParaDrawing(this)?.GetScaleCoefficient() ?? 1;
  }

  /** The kinds that can be laid out apart from the document ask it to lay them out again. */
  addToRecalculate(): void {
    History.RecalcData_Add({ Type: historyitem_recalctype_Drawing, Object: this });
    if (this.group) this.group.recalcBounds();
  }
}
addMethods(CGraphicObjectBase, groups);
fields.addSetters(CGraphicObjectBase.prototype);
