/*
 * Turns the table of offers at the head of the styles into a w:latentStyles element. The stored
 * entries carry no names: entry n belongs to the nth of builtInNames, so the order of that list is
 * part of the format and a name added or moved shifts all that follow. latentStyles writes the
 * usual offer once as defaults and lists as exceptions only the entries that differ from it.
 */
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import type { Bytes } from './Bytes.ts';

const numbered = (name: string, first: number, last: number): string[] =>
  Array.from({ length: last - first + 1 }, (_, index) => `${name} ${first + index}`);

/** Looks of tables that each come in black and in six colours of the theme. */
const tableLooks = [
  ...['Light Shading', 'Light List', 'Light Grid', 'Medium Shading 1', 'Medium Shading 2', 'Medium List 1'],
  ...['Medium List 2', 'Medium Grid 1', 'Medium Grid 2', 'Medium Grid 3', 'Dark List', 'Colorful Shading'],
  ...['Colorful List', 'Colorful Grid'],
];
/**
 * Gives names such as "Light List Accent 2". Colour 1 is split in two slices in the list below
 * because other names stand between its sixth and seventh look; colours 2 to 6 come whole.
 */
const inColor = (color: number, looks = tableLooks): string[] => looks.map((name) => `${name} Accent ${color}`);

/** The names of the built-in styles that programs look for, whatever the language of the one that wrote the file. */
export const builtInNames: readonly string[] = [
  ...['Normal', ...numbered('heading', 1, 9), ...numbered('index', 1, 9), ...numbered('toc', 1, 9), 'Normal Indent'],
  ...['footnote text', 'annotation text', 'header', 'footer', 'index heading', 'caption', 'table of figures'],
  ...['envelope address', 'envelope return', 'footnote reference', 'annotation reference', 'line number'],
  ...['page number', 'endnote reference', 'endnote text', 'table of authorities', 'macro', 'toa heading', 'List'],
  ...['List Bullet', 'List Number', ...numbered('List', 2, 5), ...numbered('List Bullet', 2, 5)],
  ...[...numbered('List Number', 2, 5), 'Title', 'Closing', 'Signature', 'Default Paragraph Font', 'Body Text'],
  ...['Body Text Indent', 'List Continue', ...numbered('List Continue', 2, 5), 'Message Header', 'Subtitle'],
  ...['Salutation', 'Date', 'Body Text First Indent', 'Body Text First Indent 2', 'Note Heading', 'Body Text 2'],
  ...['Body Text 3', 'Body Text Indent 2', 'Body Text Indent 3', 'Block Text', 'Hyperlink', 'FollowedHyperlink'],
  ...['Strong', 'Emphasis', 'Document Map', 'Plain Text', 'E-mail Signature', 'HTML Top of Form'],
  ...['HTML Bottom of Form', 'Normal (Web)', 'HTML Acronym', 'HTML Address', 'HTML Cite', 'HTML Code'],
  ...['HTML Definition', 'HTML Keyboard', 'HTML Preformatted', 'HTML Sample', 'HTML Typewriter', 'HTML Variable'],
  ...['Normal Table', 'annotation subject', 'No List'],
  ...[...numbered('Outline List', 1, 3), ...numbered('Table Simple', 1, 3), ...numbered('Table Classic', 1, 4)],
  ...[...numbered('Table Colorful', 1, 3), ...numbered('Table Columns', 1, 5), ...numbered('Table Grid', 1, 8)],
  ...[...numbered('Table List', 1, 8), ...numbered('Table 3D effects', 1, 3), 'Table Contemporary', 'Table Elegant'],
  ...['Table Professional', ...numbered('Table Subtle', 1, 2), ...numbered('Table Web', 1, 3), 'Balloon Text'],
  ...[
    'Table Grid',
    'Table Theme',
    'Placeholder Text',
    'No Spacing',
    ...tableLooks,
    ...inColor(1, tableLooks.slice(0, 6)),
  ],
  ...['Revision', 'List Paragraph', 'Quote', 'Intense Quote', ...inColor(1, tableLooks.slice(6))],
  ...[2, 3, 4, 5, 6].flatMap((color) => inColor(color)),
  ...['Subtle Emphasis', 'Intense Emphasis', 'Subtle Reference', 'Intense Reference', 'Book Title', 'Bibliography'],
  'TOC Heading',
];

/** Where the head of the styles says how each built-in one is offered that the document doesn't use. */
const [countAt, latentAt] = [6, 22];
/**
 * An offer keeps these four flags in its lowest bits and the priority above them, so the usual one
 * is 99 * 16 + 2 + 4 = 1590.
 */
const Offer = { isLocked: 1, isHidden: 2, isShownWhenUsed: 4, isQuick: 8 } as const;
/** How most are offered: below all others, and only once they are used. */
const usual = (99 << 4) | Offer.isHidden | Offer.isShownWhenUsed;

/** How programs offer the built-in styles; nothing where the document doesn't say. */
export function latentStyles(head: Bytes): XmlElement | undefined {
  // Takes the smallest of the stated count, the entries of four bytes that fit behind the head,
  // and the known names. A head shorter than 22 bytes makes this negative, which the next line
  // turns into an empty list.
  const count = Math.min(head.u16(countAt), Math.floor((head.length - latentAt) / 4), builtInNames.length);
  const offers = Array.from({ length: Math.max(count, 0) }, (_, index) => head.u16(latentAt + index * 4));
  // When all entries are zero, or there are none, nothing is written instead of an exception for
  // each name.
  if (!offers.some(Boolean)) return undefined;
  const exceptions = offers.flatMap((offer, index) => {
    // The exclusive or picks the bits that differ from the usual offer; the others stay undefined.
    // For 0x98 the priority is 9, w:qFormat becomes 1, w:semiHidden and w:unhideWhenUsed become 0,
    // and w:locked is left to the defaults.
    const flag = (bit: number): number | undefined => ((offer ^ usual) & bit ? Number((offer & bit) !== 0) : undefined);
    const changes = {
      'w:locked': flag(Offer.isLocked),
      'w:uiPriority': offer >> 4 === usual >> 4 ? undefined : offer >> 4,
      'w:semiHidden': flag(Offer.isHidden),
      'w:unhideWhenUsed': flag(Offer.isShownWhenUsed),
      'w:qFormat': flag(Offer.isQuick),
    };
    // The index is still that of the whole list here, since flatMap drops usual entries only from
    // the result; filtering beforehand would pair offers with wrong names.
    return offer === usual ? [] : xml('w:lsdException', { 'w:name': builtInNames[index], ...changes });
  });
  const defaults = {
    ...{ 'w:defLockedState': 0, 'w:defUIPriority': 99, 'w:defSemiHidden': 1, 'w:defUnhideWhenUsed': 1 },
    ...{ 'w:defQFormat': 0, 'w:count': count },
  };
  return xml('w:latentStyles', defaults, exceptions);
}
