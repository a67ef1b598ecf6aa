import { c_oMainTables } from '../base/codes/binary/mainTables.ts';
import type { VariantType } from '../base/codes/binary/variantTypes.ts';
import { historyitem_CustomProperties_Content } from '../base/codes/historyItems.ts';
import { historyitem_type_CustomProperties } from '../base/codes/objectTypes.ts';
import { registerObjectClass } from '../base/ids/objectClasses.ts';
import type { KeptItems } from '../base/records/keptItems.ts';
import { list, long, nested, text } from '../base/records/kinds.ts';
import { CBaseFormatObject } from '../format/base/CBaseObject.ts';
import { formatRecord } from '../format/base/formatRecord.ts';
import type { PptyReader } from '../format/base/ppty.ts';
import { AddAndExecuteChange } from '../history/AddAndExecuteChange.ts';
import { propertyChange } from '../history/changes/CChangesBaseProperty.ts';
import { CLock } from '../history/coediting/CLock.ts';
import { CVariant, type VariantValue } from './CVariant.ts';
import { StreamFormatRecord } from './StreamFormatRecord.ts';
import {
  readTable,
  type StreamTable,
  type StreamWriter,
  streamInt,
  streamText,
  writeMainTable,
} from './streamTable.ts';

/** The format id that office documents give to every property of a user. */
const userPropertyFormat = '{D5CDD505-2E9C-101B-9397-08002B2CF9AE}';
/** Ids below are taken by the format itself. */
const firstPropertyId = 2;

const propertyTable: StreamTable = {
  attributes: {
    0: ['fmtid', streamText],
    1: ['pid', streamInt],
    2: ['name', streamText],
    3: ['linkTarget', streamText],
  },
  records: { 0: ['content', () => CVariant] },
};

/** A property that a user has added to the document. */
export class CCustomProperty extends formatRecord(
  {
    fmtid: text,
    pid: long,
    name: text,
    linkTarget: text,
    content: nested<CVariant>(() => CVariant),
  },
  StreamFormatRecord,
) {
  protected get streamTable(): StreamTable {
    return propertyTable;
  }

  kwe_getName(): string | undefined {
    return this.name;
  }

  kwe_getType(): number | undefined {
    return this.content?.type;
  }

  kwe_getValue(): VariantValue | null | undefined {
    return this.content?.getValue();
  }
}

const CChangesCustomProperties = propertyChange(
  historyitem_CustomProperties_Content,
  list(nested<CCustomProperty>(() => CCustomProperty)),
  (owner: CCustomProperties, properties) => {
    owner.properties = properties ?? [];
  },
  { noLayout: true },
);

const propertiesTable: StreamTable = { lists: { 0: ['properties', () => CCustomProperty] } };

/** The properties that users have added to the document. */
export class CCustomProperties extends CBaseFormatObject {
  /** Changed as a whole: recorded changes hold the lists before and after. */
  properties: readonly CCustomProperty[] = [];
  Lock = new CLock();
  /** What came with the properties that nobody here knows. */
  kept: KeptItems | undefined;

  override getObjectType(): number {
    return historyitem_type_CustomProperties;
  }

  private setProperties(properties: CCustomProperty[]): void {
    AddAndExecuteChange(new CChangesCustomProperties(this, [...this.properties], properties));
  }

  override fillObject(copy: this): void {
    copy.setProperties(this.properties.map((property) => property.createDuplicate()));
    copy.kept = this.kept;
  }

  AddProperty(name: string, type: VariantType, value: VariantValue | null | undefined): void {
    const property = new CCustomProperty();
    property.fmtid = userPropertyFormat;
    property.pid = Math.max(firstPropertyId - 1, ...this.properties.map(({ pid }) => pid ?? 0)) + 1;
    property.name = name;
    property.content = CVariant.of(type, value);
    this.setProperties([...this.properties, property]);
  }

  /** Gives the property at an index another name and value. With its own value it keeps all that this says. */
  ModifyProperty(index: number, name: string, type: VariantType, value: VariantValue | null | undefined): void {
    const property = this.properties[index]?.createDuplicate();
    if (!property) return;
    property.name = name;
    const isSame = type === property.kwe_getType() && value?.valueOf() === property.kwe_getValue()?.valueOf();
    if (!isSame) {
      property.content = CVariant.of(type, value);
      // Other programs would put the text of its bookmark in the place of the new value.
      property.linkTarget = undefined;
    }
    this.setProperties(this.properties.with(index, property));
  }

  RemoveProperty(index: number): void {
    if (index in this.properties) this.setProperties(this.properties.toSpliced(index, 1));
  }

  /** Reads the properties from the type of their record on. */
  fromStream({ stream }: PptyReader): void {
    stream.Skip2(1);
    readTable(this, propertiesTable, stream);
  }

  toStream(writer: StreamWriter): void {
    writeMainTable(this, propertiesTable, writer, c_oMainTables.CustomProperties);
  }
}
registerObjectClass(historyitem_type_CustomProperties, () => new CCustomProperties());
