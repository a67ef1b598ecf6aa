import { Unzlib } from 'fflate';
import { joinBytes } from '../../common/base/joinBytes.ts';

/** As much of a packed stream as there is. */
export function unpack(bytes: Uint8Array): Uint8Array {
  const parts: Uint8Array[] = [];
  const stream = new Unzlib((part) => parts.push(part));
  try {
    stream.push(bytes);
  } catch {
    // What came before the damage is there.
  }
  return joinBytes(parts);
}
