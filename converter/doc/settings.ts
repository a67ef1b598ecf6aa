import { type XmlElement, xml } from '../xml/XmlElement.ts';
import type { Bytes } from './Bytes.ts';

/** The settings of a whole document, from the record of its own that they have. */
export function readSettings(record: Bytes): XmlElement {
  const flag = (name: string, at: number, bit: number): XmlElement | undefined =>
    record.u8(at) & bit ? xml(name) : undefined;
  const separators = (name: string): XmlElement[] => [-1, 0].map((id) => xml(name, { 'w:id': id }));
  return xml(
    'w:settings',
    {},
    flag('w:mirrorMargins', 6, 0x20),
    flag('w:trackRevisions', 5, 0x80),
    xml('w:defaultTabStop', { 'w:val': record.u16(10) || 720 }),
    flag('w:autoHyphenation', 5, 0x10),
    flag('w:evenAndOddHeaders', 0, 1),
    xml('w:footnotePr', {}, separators('w:footnote')),
    xml('w:endnotePr', {}, separators('w:endnote')),
  );
}
