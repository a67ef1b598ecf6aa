/*
 * Walks a table of length-prefixed font records and builds the w:fonts element, along with a list
 * of names in which the index of a name is the number of its font.
 */
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import type { Bytes } from './Bytes.ts';
import { hexColor } from './values.ts';

const nameAt = 40;
const pitches = ['default', 'fixed', 'variable'];
const families = ['auto', 'roman', 'swiss', 'modern', 'script', 'decorative'];

/** The fonts of a document: by their numbers, and as the part that describes them. */
export function readFonts(table: Bytes): { names: string[]; element: XmlElement } {
  const element = xml('w:fonts');
  const names: string[] = [];
  const count = table.u16(0);
  let at = 4;
  while (names.length < count && at < table.length) {
    // The length byte does not count itself, hence the added one, which also moves every turn
    // forward. A byte of 71 gives a record of 72 bytes, and so (72 - 40) >> 1 = 16 letters.
    const size = table.u8(at) + 1;
    const record = table.part(at, size);
    const letters = record.letters(nameAt, (size - nameAt) >> 1);
    const [name = '', other] = letters.split('\0');
    names.push(name);
    at += size;
    // A record without a name has already taken its place in the names, so the numbers of later
    // fonts do not shift.
    if (!name) continue;
    // The pitch is in the two lowest bits and the family in bits 4 to 6: 0x22 gives variable and
    // swiss.
    const kind = record.u8(1);
    const panose = hexColor(...record.part(6, 10).data);
    element.children.push(
      xml(
        'w:font',
        { 'w:name': name },
        record.u8(5) && other ? xml('w:altName', { 'w:val': other }) : undefined,
        xml('w:panose1', { 'w:val': panose }),
        xml('w:charset', { 'w:val': hexColor(record.u8(4)) }),
        xml('w:family', { 'w:val': families[(kind >> 4) & 7] ?? 'auto' }),
        xml('w:pitch', { 'w:val': pitches[kind & 3] ?? 'default' }),
      ),
    );
  }
  return { names, element };
}
