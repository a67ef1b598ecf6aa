import type { ParaMath } from '../../../word/math/ParaMath.ts';
import { c_oKweOleObjectTypes, EOLEDrawAspect } from '../../base/codes/binary/presentationBinary.ts';
import {
  historyitem_ImageShapeSetApplicationId,
  historyitem_ImageShapeSetBinaryData,
  historyitem_ImageShapeSetData,
  historyitem_ImageShapeSetDrawAspect,
  historyitem_ImageShapeSetObjectFile,
  historyitem_ImageShapeSetOleType,
  historyitem_ImageShapeSetPixSizes,
} from '../../base/codes/historyItems.ts';
import { historyitem_type_OleObject } from '../../base/codes/objectTypes.ts';
import { editor, g_kwe_plugins, History } from '../../base/globals.ts';
import { registerObjectClass } from '../../base/ids/objectClasses.ts';
import { list, long, text } from '../../base/records/kinds.ts';
import type { FieldKind } from '../../base/records/record.ts';
import { type PropertyChangeClass, propertyChange } from '../../history/changes/CChangesBaseProperty.ts';
import { CImageShape } from './CImageShape.ts';
import type { CCopyObjectProperties } from './types.ts';

/** The program that spreadsheets in other documents belong to. */
export const SPREADSHEET_APPLICATION_ID = 'Excel.Sheet.12';

const noBytes = new Uint8Array(0);

/** The bytes of a file are never changed in place, so that copies share them. */
const bytes: FieldKind<Uint8Array> = {
  copy: (value) => value,
  isEqual: Object.is,
  write(writer, value) {
    writer.WriteLong(value.length);
    writer.WriteBuffer(value);
  },
  read: (reader) => reader.GetBuffer(reader.GetLong()),
};

type Change<Value> = PropertyChangeClass<COleObject, Value>;
const DataChange = propertyChange(historyitem_ImageShapeSetData, text, (object: COleObject, value) => {
  object.m_sData = value ?? null;
});
const ApplicationChange = propertyChange(historyitem_ImageShapeSetApplicationId, text, (object: COleObject, value) => {
  object.m_sApplicationId = value ?? null;
});
const PixSizesChange = propertyChange(historyitem_ImageShapeSetPixSizes, list(long), (object: COleObject, value) => {
  [object.m_nPixWidth = null, object.m_nPixHeight = null] = value ?? [];
});
const ObjectFileChange = propertyChange(historyitem_ImageShapeSetObjectFile, text, (object: COleObject, value) => {
  object.m_sObjectFile = value ?? null;
});
const OleTypeChange = propertyChange(historyitem_ImageShapeSetOleType, long, (object: COleObject, value) => {
  object.m_nOleType = value ?? null;
});
const BinaryDataChange = propertyChange(historyitem_ImageShapeSetBinaryData, bytes, (object: COleObject, value) => {
  object.m_aBinaryData = value ?? noBytes;
});
const DrawAspectChange = propertyChange(historyitem_ImageShapeSetDrawAspect, long, (object: COleObject, value) => {
  object.m_nDrawAspect = value ?? EOLEDrawAspect.oledrawaspectContent;
});

/** A file of another program, or of this one, within the document. It shows the picture that its program has left of it. */
export class COleObject extends CImageShape {
  /** What a plug-in keeps of the object that it made. */
  m_sData: string | null = null;
  /** The program that the object belongs to. */
  m_sApplicationId: string | null = null;
  m_nPixWidth: number | null = null;
  m_nPixHeight: number | null = null;
  /** The part of the document's file that the object was, or where a linked one lies. */
  m_sObjectFile: string | null = null;
  m_nOleType: number | null = null;
  m_aBinaryData: Uint8Array = noBytes;
  /** The equation that the object shows: it can stand in its place. */
  m_oMathObject: ParaMath | null = null;
  m_nDrawAspect: number = EOLEDrawAspect.oledrawaspectContent;

  /** The object shows the sign of its program, not what it holds. */
  get m_bShowAsIcon(): boolean {
    return this.m_nDrawAspect === EOLEDrawAspect.oledrawaspectIcon;
  }

  /** A linked object lies in a file of its own. */
  get m_sDataLink(): string | null {
    return this.m_aBinaryData.length || this.m_sObjectFile?.startsWith('/') ? null : this.m_sObjectFile;
  }

  override getObjectType(): number {
    return historyitem_type_OleObject;
  }

  override getTypeName(): string {
    return 'Object';
  }

  private record<Value>(Change: Change<Value>, old: Value | null, value: Value | null): void {
    if (History.CanAddChanges()) History.Add(new Change(this, old, value));
  }

  setData(data: string | null): void {
    this.record(DataChange, this.m_sData, data);
    this.m_sData = data;
  }
  setApplicationId(id: string | null): void {
    this.record(ApplicationChange, this.m_sApplicationId, id);
    this.m_sApplicationId = id;
    if (id === SPREADSHEET_APPLICATION_ID) this.setOleType(c_oKweOleObjectTypes.spreadsheet);
  }
  setPixSizes(width: number | null, height: number | null): void {
    const { m_nPixWidth, m_nPixHeight } = this;
    const sizes = (first: number | null, second: number | null): number[] | null =>
      first === null || second === null ? null : [first, second];
    this.record(PixSizesChange, sizes(m_nPixWidth, m_nPixHeight), sizes(width, height));
    this.m_nPixWidth = width;
    this.m_nPixHeight = height;
  }
  setObjectFile(name: string | null): void {
    this.record(ObjectFileChange, this.m_sObjectFile, name);
    this.m_sObjectFile = name;
  }
  setOleType(type: number | null): void {
    this.record(OleTypeChange, this.m_nOleType, type);
    this.m_nOleType = type;
  }
  setBinaryData(data: Uint8Array): void {
    this.record(BinaryDataChange, this.m_aBinaryData, data);
    this.m_aBinaryData = data;
  }
  setDrawAspect(aspect: number): void {
    this.record(DrawAspectChange, this.m_nDrawAspect, aspect);
    this.m_nDrawAspect = aspect;
  }
  /** It comes with the object, and is never changed while that stands there. */
  setMathObject(equation: ParaMath | null): void {
    this.m_oMathObject = equation;
  }

  /** Whether the object is a workbook that can be edited within its document. */
  canEditTableOleObject(): boolean {
    return this.m_sApplicationId === SPREADSHEET_APPLICATION_ID && this.m_aBinaryData.length > 0;
  }

  /** Opens the object in its plug-in; without one, offers what it holds to the person. */
  runPlugin(): void {
    const { extX: width = 0, extY: height = 0, m_nPixWidth: widthPix, m_nPixHeight: heightPix, Id: objectId } = this;
    const size = { width, height, widthPix, heightPix, objectId };
    const isOpened = g_kwe_plugins?.openObject?.(this.m_sApplicationId ?? '', this.m_sData ?? '', size);
    if (!isOpened) editor?.sendEvent('kwe_onOleObject', this);
  }

  override copy(options?: CCopyObjectProperties): COleObject {
    const copy = new COleObject();
    this.fillObject(copy, options);
    return copy;
  }

  override fillObject(copy: CImageShape, options?: CCopyObjectProperties): void {
    super.fillObject(copy, options);
    if (!(copy instanceof COleObject)) return;
    copy.setData(this.m_sData);
    copy.setApplicationId(this.m_sApplicationId);
    copy.setPixSizes(this.m_nPixWidth, this.m_nPixHeight);
    copy.setObjectFile(this.m_sObjectFile);
    copy.setOleType(this.m_nOleType);
    copy.setDrawAspect(this.m_nDrawAspect);
    if (this.m_aBinaryData.length) copy.setBinaryData(this.m_aBinaryData);
    copy.setMathObject((this.m_oMathObject?.Copy() as ParaMath | undefined) ?? null);
  }
}
registerObjectClass(historyitem_type_OleObject, () => new COleObject());
