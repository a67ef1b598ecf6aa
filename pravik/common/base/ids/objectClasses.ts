import type { CMemory } from '../memory/CMemory.ts';
import type { FT_Stream2 } from '../memory/FT_Stream2.ts';

/** An object that travels whole: its type number, its id, then its own fields. */
export interface WholeObject {
  Get_Id(): string;
  Write_ToBinary2(writer: CMemory): void;
  /** Reads what `Write_ToBinary2` wrote behind the type number. */
  Read_FromBinary2(reader: FT_Stream2): void;
}

const makers = new Map<number, () => WholeObject>();

/**
 * Says how an object of a type is made when it arrives from a co-author:
 * `registerObjectClass(historyitem_type_Paragraph, () => new Paragraph())`.
 */
export function registerObjectClass(type: number, make: () => WholeObject): void {
  if (makers.has(type)) throw new Error(`two classes for the object type ${type}`);
  makers.set(type, make);
}

/** An editor has a class of its own for a type: whoever makes such objects there gets one of that. */
export function replaceObjectClass(type: number, make: () => WholeObject): void {
  makers.set(type, make);
}

/** A new object of the class that the editor has in the place of the usual one. */
export const makeObject = <T>(type: number, Usual: new () => T): T => (createObject(type) as T | null) ?? new Usual();

/** An empty object of a type; null for a number that nobody knows. */
export const createObject = (type: number): WholeObject | null => makers.get(type)?.() ?? null;
