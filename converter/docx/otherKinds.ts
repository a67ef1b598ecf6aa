import { htmlToPackage } from '../html/index.ts';
import { RtfReader } from '../rtf/RtfReader.ts';
import { txtToPackage } from '../text/txtToPackage.ts';

/** A web page, a text in the rich format or a plain one as a package of the open standard. */
export function packageOf(bytes: Uint8Array, type: string, log: (line: string) => void): Uint8Array {
  const text = new TextDecoder().decode(bytes);
  if (text.trimStart().startsWith('{\\rtf')) return new RtfReader(log).read(bytes);
  return type === 'text/plain' ? txtToPackage(text, log) : htmlToPackage(bytes, log);
}
