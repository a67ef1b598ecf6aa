import { Base64 } from '../../base/codecs/Base64.ts';
import { FT_Stream2 } from '../../base/memory/FT_Stream2.ts';

/** A reader of what a part of a text holds in base64. */
export function CreateBinaryReader(text: string, offset = 0, length: number = text.length - offset): FT_Stream2 {
  return new FT_Stream2(Base64.decode(text.slice(offset, offset + length)));
}
