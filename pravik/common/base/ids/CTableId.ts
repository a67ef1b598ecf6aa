import type { CMemory } from '../memory/CMemory.ts';
import type { FT_Stream2 } from '../memory/FT_Stream2.ts';
import type { CIdCounter } from './CIdCounter.ts';
import { createObject, type WholeObject } from './objectClasses.ts';

/** Stands between the id of an object and the names of parts that everybody makes for himself, when he first needs them. */
export const partMark = '/';

interface PartMaker {
  makeNamedParts?(): void;
}

/** The registry by which change records and co-authors name model objects. */
export class CTableId {
  /** While true nothing is registered: temporary objects leave no trace. */
  m_bTurnOff = false;
  private readonly objects = new Map<string, object>();
  private readonly counter: CIdCounter;
  private readonly onNewObject: (object: object) => void;

  /** `onNewObject` hears of every object that the user's work adds to the document, for co-authors must get it too. */
  constructor(counter: CIdCounter, onNewObject: (object: object) => void) {
    this.counter = counter;
    this.onNewObject = onNewObject;
    this.objects.set(this.Get_Id(), this);
  }

  /**
   * Registers an object. A constructor calls this last: the object is written down for co-authors as it then is, and
   * everything after that travels as a change.
   */
  Add(object: object, id: string): void {
    if (this.m_bTurnOff) return;
    // Documents are read with hundreds of thousands of objects: none of them is looked for.
    const isNew = !this.counter.isReading && this.objects.get(id) !== object;
    this.objects.set(id, object);
    if (isNew) this.onNewObject(object);
  }

  Get_ById<T extends object = object>(id: string): T | null {
    const found = this.objects.get(id);
    if (found) return found as T;
    const end = id.lastIndexOf(partMark);
    if (end < 0) return null;
    (this.objects.get(id.slice(0, end)) as PartMaker | undefined)?.makeNamedParts?.();
    return (this.objects.get(id) as T | undefined) ?? null;
  }

  GetById<T extends object = object>(id: string): T | null {
    return this.Get_ById<T>(id);
  }

  Delete(id: string): void {
    this.objects.delete(id);
  }

  /** The id under which changes of the table itself are logged. */
  Get_Id(): string {
    return 'TableId';
  }

  GetId(): string {
    return this.Get_Id();
  }

  Write_Class_ToBinary(writer: CMemory, object: WholeObject): void {
    object.Write_ToBinary2(writer);
  }

  /** Makes the object that was written whole and registers it under its id; null where its type is unknown here. */
  Read_Class_FromBinary(reader: FT_Stream2): WholeObject | null {
    const { m_bTurnOff } = this;
    const { m_bRead } = this.counter;
    this.counter.m_bRead = true;
    try {
      // What a constructor makes for itself is replaced by what is read, so none of it is registered.
      this.m_bTurnOff = true;
      const object = createObject(reader.GetLong());
      this.m_bTurnOff = m_bTurnOff;
      if (!object) return null;
      object.Read_FromBinary2(reader);
      this.Add(object, object.Get_Id());
      return object;
    } finally {
      this.m_bTurnOff = m_bTurnOff;
      this.counter.m_bRead = m_bRead;
    }
  }
}
