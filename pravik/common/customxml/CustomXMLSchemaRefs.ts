/*
 * Holds a list of addresses that callers get only as copies, and stores it in binary as a count
 * followed by that many strings.
 */
import type { CMemory } from '../base/memory/CMemory.ts';
import type { FT_Stream2 } from '../base/memory/FT_Stream2.ts';

/** The schemas that a part of data follows, by their addresses. */
export class CustomXMLSchemaRefs {
  private readonly refs: string[];

  constructor(refs: readonly string[] = []) {
    this.refs = [...refs];
  }

  getAll(): string[] {
    return [...this.refs];
  }

  add(uri: string): boolean {
    if (!uri.trim() || this.refs.includes(uri)) return false;
    this.refs.push(uri);
    return true;
  }

  Write_ToBinary2(writer: CMemory): void {
    writer.WriteLong(this.refs.length);
    for (const uri of this.refs) writer.WriteString2(uri);
  }

  Read_FromBinary2(reader: FT_Stream2): void {
    // Appends to what is there without the checks that add makes; a count of 0 reads nothing.
    for (let left = reader.GetLong(); left > 0; left--) this.refs.push(reader.GetString2());
  }
}
