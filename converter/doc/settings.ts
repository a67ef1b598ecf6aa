import { sha1 } from '@noble/hashes/legacy.js';
import { hashPassword } from '../encryption/passwordHash.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import type { Bytes } from './Bytes.ts';
import { hexColor, numberFormat } from './values.ts';

const restarts = [undefined, 'eachSect', 'eachPage'];
const footnotePlaces = ['sectEnd', undefined, 'beneathText'];
/** Records of this length and more tell whether a document that takes comments alone takes none. */
const withReadOnly = 616;
/** Where longer records tell whether space between paragraphs is added up. Older documents always do so. */
const spacing = 512;

/** How notes are numbered where no section says otherwise, and the notes that part them from the text. */
function noteSettings(kind: string, place: string | undefined, numbers: number, format: number): XmlElement {
  const value = (name: string, said: string | number | undefined): XmlElement | undefined =>
    said === undefined ? undefined : xml(name, { 'w:val': said });
  const first = numbers >> 2;
  return xml(
    `w:${kind}Pr`,
    {},
    value('w:pos', place),
    value('w:numFmt', numberFormat(format)),
    value('w:numStart', first > 1 ? first : undefined),
    value('w:numRestart', restarts[numbers & 3]),
    [-1, 0].map((id) => xml(`w:${kind}`, { 'w:id': id })),
  );
}

/** What nobody may do without the password, of which the file keeps a key of four bytes. */
function protection(record: Bytes): XmlElement | undefined {
  const isReadOnly = record.length >= withReadOnly && (record.u8(594) & 1) !== 0;
  const edit =
    record.u8(7) & 2
      ? 'forms'
      : record.u8(6) & 0x10
        ? isReadOnly
          ? 'readOnly'
          : 'comments'
        : record.u8(7) & 0x40
          ? 'trackedChanges'
          : undefined;
  if (!edit) return undefined;
  const about = { 'w:edit': edit, 'w:enforcement': 1 };
  if (record.u32(78) === 0) return xml('w:documentProtection', about);
  const hash = hashPassword(sha1, hexColor(...record.part(78, 4).data), new Uint8Array(0), 0);
  return xml('w:documentProtection', {
    ...about,
    'w:cryptProviderType': 'rsaFull',
    'w:cryptAlgorithmClass': 'hash',
    'w:cryptAlgorithmType': 'typeAny',
    'w:cryptAlgorithmSid': 4,
    'w:cryptSpinCount': 0,
    'w:hash': btoa(String.fromCharCode(...hash)),
    'w:salt': '',
  });
}

/** The settings of a whole document, from the record of its own that they have. */
export function readSettings(record: Bytes, hasGround: boolean): XmlElement {
  const flag = (name: string, at: number, bit: number): XmlElement | undefined =>
    record.u8(at) & bit ? xml(name) : undefined;
  const hasRecord = record.length > 54;
  const hyphenates = (record.u8(5) & 0x10) !== 0;
  const endnoteFormat = record.length > 494 ? record.u16(494) : 2;
  return xml(
    'w:settings',
    {},
    hasGround ? xml('w:displayBackgroundShape') : undefined,
    flag('w:mirrorMargins', 6, 0x20),
    flag('w:trackRevisions', 5, 0x80),
    protection(record),
    xml('w:defaultTabStop', { 'w:val': record.u16(10) || 720 }),
    flag('w:autoHyphenation', 5, 0x10),
    hyphenates && record.u16(16) ? xml('w:consecutiveHyphenLimit', { 'w:val': record.u16(16) }) : undefined,
    hyphenates && record.u16(14) ? xml('w:hyphenationZone', { 'w:val': record.u16(14) }) : undefined,
    hyphenates && !(record.u8(5) & 8) ? xml('w:doNotHyphenateCaps') : undefined,
    flag('w:evenAndOddHeaders', 0, 1),
    noteSettings(
      'footnote',
      hasRecord ? footnotePlaces[(record.u8(0) >> 5) & 3] : undefined,
      record.u16(2),
      record.u16(492) || 0,
    ),
    noteSettings(
      'endnote',
      hasRecord && (record.u16(54) & 3) === 0 ? 'sectEnd' : undefined,
      record.u16(52),
      endnoteFormat,
    ),
    hasRecord && (record.length <= spacing || record.u8(spacing) & 4)
      ? xml('w:compat', {}, xml('w:doNotUseHTMLParagraphAutoSpacing'))
      : undefined,
  );
}
