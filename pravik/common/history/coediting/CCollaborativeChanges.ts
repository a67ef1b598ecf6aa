import { Base64, encodeBase64 } from '../../base/codecs/Base64.ts';
import { g_oTableId, History } from '../../base/globals.ts';
import { FT_Stream2 } from '../../base/memory/FT_Stream2.ts';
import { type CChangesBase, type ChangeColor, createChange } from '../changes/CChangesBase.ts';
import { ExecuteNoHistory } from '../ExecuteNoHistory.ts';

const lengthField = 4;

/**
 * The forms in which a change travels between co-authors: a text of its byte count, ";" and base64, or, where the editor
 * sends bytes, those bytes behind their 32-bit length.
 */
export class CCollaborativeChanges {
  /** A span of the log as text. */
  ToBase64(position: number, length: number): string {
    return encodeBase64(History.BinaryWriter.data, position, length, true);
  }

  /** A span of the log as bytes. Some changes stand there behind their length already. */
  ToBinary(position: number, length: number): Uint8Array {
    const bytes = History.BinaryWriter.GetDataUint8(position, length);
    // A change without its own length starts with that of the object's id, which ends long before the change does.
    if (new FT_Stream2(bytes).GetLong() === length - lengthField) return bytes;
    const framed = new Uint8Array(lengthField + length);
    new DataView(framed.buffer).setUint32(0, length, true);
    framed.set(bytes, lengthField);
    return framed;
  }

  /** A reader of what arrived. */
  GetStream(data: string | Uint8Array): FT_Stream2 {
    if (typeof data === 'string') return new FT_Stream2(Base64.decode(data, true));
    const reader = new FT_Stream2(data);
    reader.Skip2(lengthField);
    return reader;
  }

  /** The change that stands in the stream; null for an object or a kind of change that is unknown here. */
  ReadChange(reader: FT_Stream2): CChangesBase | null {
    const owner = g_oTableId.Get_ById(reader.GetString2());
    const change = owner && createChange(reader.GetLong(), owner);
    if (!change) return null;
    change.FromLoad = true;
    change.ReadFromBinary(reader);
    return change;
  }

  /** Makes a co-author's change here. Answers it, for the layout; null where it says nothing to this document. */
  Apply_Data(data: string | Uint8Array, color?: ChangeColor): CChangesBase | null {
    const apply = (): CChangesBase | null => {
      const change = this.ReadChange(this.GetStream(data));
      change?.Load(color);
      return change;
    };
    return ExecuteNoHistory(apply, this, [], true);
  }
}
