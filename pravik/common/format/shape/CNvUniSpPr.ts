import type { CMemory } from '../../base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../base/memory/FT_Stream2.ts';
import { local, long, text } from '../../base/records/kinds.ts';
import { isRealNumber } from '../base/comparison.ts';
import { formatRecord } from '../base/formatRecord.ts';

/** A drawing that a connector may be joined to. */
interface ConnectedDrawing {
  Get_Id(): string;
  /** The drawing's number in the file. */
  getFormatId(): number | null;
}

/** One end of a connector: the site of a shape that it is joined to. */
type End = 'stCnx' | 'endCnx';

/** The locks of a connector, and the shapes that its ends are joined to. */
export class CNvUniSpPr extends formatRecord({
  locks: long,
  stCnxIdx: long,
  stCnxId: text,
  endCnxIdx: long,
  endCnxId: text,
  // While a document is read, a shape is known by its number in the file only.
  stCnxIdFormat: local(long),
  endCnxIdFormat: local(long),
}) {
  copy(): this {
    return this.createDuplicate();
  }

  /** An end is written only where both its shape and its site are known. */
  override Write_ToBinary(writer: CMemory): void {
    const hasLocks = isRealNumber(this.locks);
    writer.WriteBool(hasLocks);
    if (hasLocks) writer.WriteLong(this.locks!);
    this.writeEnd(writer, 'stCnx');
    this.writeEnd(writer, 'endCnx');
  }

  private writeEnd(writer: CMemory, end: End): void {
    const site = this[`${end}Idx`];
    const shape = this[`${end}Id`];
    const isJoined = isRealNumber(site) && !!shape;
    writer.WriteBool(isJoined);
    if (!isJoined) return;
    writer.WriteLong(site);
    writer.WriteString2(shape);
  }

  override Read_FromBinary(reader: FT_Stream2): void {
    this.locks = reader.GetBool() ? reader.GetLong() : undefined;
    this.readEnd(reader, 'stCnx');
    this.readEnd(reader, 'endCnx');
  }

  private readEnd(reader: FT_Stream2, end: End): void {
    const [site, shape] = reader.GetBool() ? [reader.GetLong(), reader.GetString2()] : [];
    this[`${end}Idx`] = shape ? site : undefined;
    this[`${end}Id`] = shape || undefined;
  }

  /** Finds the shapes by their numbers in the file, once all drawings are read. */
  assignConnectors(drawings: readonly ConnectedDrawing[]): void {
    for (const end of ['stCnx', 'endCnx'] as const) {
      const wanted = this[`${end}IdFormat`];
      if (!isRealNumber(wanted)) continue;
      const shape = drawings.find((drawing) => drawing.getFormatId() === wanted);
      if (!shape) continue;
      this[`${end}Id`] = shape.Get_Id();
      this[`${end}IdFormat`] = undefined;
    }
  }
}
