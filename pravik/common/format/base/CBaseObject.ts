import { g_oIdCounter, g_oTableId } from '../../base/globals.ts';
import type { CMemory } from '../../base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../base/memory/FT_Stream2.ts';
import { addMethods, type MethodsIn, methodsOf } from '../../base/methods.ts';
import { compareTypes } from './comparison.ts';
import {
  fromPPTY,
  g_nodeAttributeEnd,
  g_nodeAttributeStart,
  type PptyReader,
  type PptyRecordReader,
  type PptyRecordWriter,
  type PptyWriter,
  writeRecord2,
} from './ppty.ts';

// Four bases of the records that describe drawings, themes, charts and diagrams. A record without an id travels only
// inside its owner; one with an id is registered, and change records and co-authors name it by the id.

/** A record inside others: no id. */
export abstract class CBaseNoIdObject {
  /** The owner, where a record must reach it. */
  parent: object | null = null;

  /** What kind of object this is, a `historyitem_type_` number. */
  getObjectType(): number {
    return 0;
  }

  setParent(parent: object | null): void {
    this.parent = parent;
  }
}

/** An object with an id. */
export abstract class CBaseObject extends CBaseNoIdObject {
  Id: string;

  constructor() {
    super();
    this.Id = g_oIdCounter.Get_NewId();
    g_oTableId.Add(this, this.Id);
  }

  Get_Id(): string {
    return this.Id;
  }

  GetId(): string {
    return this.Id;
  }

  /** Stops an attached debugger where the other record of this class differs in structure. */
  compareTypes(other: this): void {
    compareTypes(this, other);
  }

  /** The whole object: its type number, its id, then what its class adds. */
  Write_ToBinary2(writer: CMemory): void {
    writer.WriteLong(this.getObjectType());
    writer.WriteString2(this.Id);
  }

  /** Reads what `Write_ToBinary2` wrote; the type number was taken by the caller, who made the object by it. */
  Read_FromBinary2(reader: FT_Stream2): void {
    this.Id = reader.GetString2();
  }
}

/** The copies made of objects with ids: old id to new id. */
export type IdMap = Record<string, string>;

/** How a record reads and writes itself as a presentation record; each class fills the hooks that it needs. */
const presentationRecord = methodsOf<PptyRecordReader & PptyRecordWriter>()({
  fromPPTY(reader: PptyReader): void {
    fromPPTY(this, reader);
  },

  readAttribute(_index: number, _reader: PptyReader): void {},

  readChild(_type: number, _reader: PptyReader): boolean {
    return false;
  },

  toPPTY(writer: PptyWriter): void {
    writer.WriteUChar(g_nodeAttributeStart);
    this.privateWriteAttributes(writer);
    writer.WriteUChar(g_nodeAttributeEnd);
    this.writeChildren(writer);
  },

  privateWriteAttributes(_writer: PptyWriter): void {},

  writeChildren(_writer: PptyWriter): void {},

  writeRecord2(writer: PptyWriter, type: number, child: Pick<PptyRecordWriter, 'toPPTY'> | null | undefined): void {
    writeRecord2(writer, type, child);
  },
});

const groups = [presentationRecord] as const;

export interface CBaseFormatObject extends MethodsIn<typeof groups> {}

/** A record with an id that copies itself through its setters and travels as a presentation record. */
export abstract class CBaseFormatObject extends CBaseObject {
  createDuplicate(idMap?: IdMap): this {
    const copy = new (this.constructor as new () => this)();
    this.fillObject(copy, idMap);
    return copy;
  }

  /** Sets every field on the copy by the copy's own setters, so that the copy's changes are recorded like any other. */
  fillObject(_copy: this, _idMap?: IdMap): void {}
}

addMethods(CBaseFormatObject, groups);

export interface CBaseFormatNoIdObject extends MethodsIn<typeof groups> {}

/** The same hooks for a record without an id. */
export abstract class CBaseFormatNoIdObject extends CBaseNoIdObject {}

addMethods(CBaseFormatNoIdObject, groups);
