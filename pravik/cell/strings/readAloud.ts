import { decodeXml } from '../../common/xml/entities.ts';

/** A Japanese text as it is read aloud: `reading` has the elements that tell it in the file. What they leave out is read as it stands. */
export function readAloud(text: string, reading: string): string {
  let result = '';
  let end = 0;
  for (const [, from, to, letters = ''] of reading.matchAll(/<rPh sb="(\d+)" eb="(\d+)"[^>]*>\s*<t\b[^>]*>([^<]*)</g)) {
    const start = Number(from);
    if (start < end) continue;
    result += text.slice(end, start) + decodeXml(letters);
    end = Number(to);
  }
  return result + text.slice(end);
}
