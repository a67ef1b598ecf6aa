import { decodeXml } from '#pravik/common/xml/entities.ts';
import { type PackageEntry, readContent, readEntries } from '../kvt/package-entries.ts';
import type { UserFont } from './local-fonts.ts';

const fontTable = /^word\/fontTable\d*\.xml$/i;
/** A font, and the files that follow for its styles. */
const fontTags = /<w:(?:font|embed(Regular|BoldItalic|Bold|Italic))\s[^>]*>/g;
/** So many bytes at the start of a font file are hidden behind its key. */
const hiddenLength = 32;

const decoder = new TextDecoder();

const attribute = (tag: string, name: string): string =>
  decodeXml(new RegExp(`\\s${name}\\s*=\\s*["']([^"']*)["']`).exec(tag)?.[1] ?? '');

/** Shows a font file whose first bytes were mixed with a key; files without one are plain. */
function reveal(bytes: Uint8Array, key: string): Uint8Array {
  const digits = key.replace(/[^0-9a-f]/gi, '').match(/../g) ?? [];
  if (digits.length !== 16) return bytes;
  const mask = digits.reverse().map((digit) => Number.parseInt(digit, 16));
  return bytes.map((byte, index) => (index < hiddenLength ? byte ^ mask[index % mask.length]! : byte));
}

/** The font files that a text document brings with it. They serve this document alone, as the fonts of the person do. */
export function readEmbeddedFonts(bytes: Uint8Array): UserFont[] {
  const entries = readEntries(bytes) ?? [];
  const table = entries.find(({ name }) => fontTable.test(name));
  if (!table || !entries.some(({ name }) => /^word\/fonts\//i.test(name))) return [];
  const byName = new Map(entries.map((entry) => [entry.name.toLowerCase(), entry]));
  const textOf = (entry: PackageEntry | undefined): string => (entry ? decoder.decode(readContent(bytes, entry)) : '');
  const links = new Map(
    Array.from(
      textOf(byName.get(`word/_rels/${table.name.slice(5)}.rels`.toLowerCase())).matchAll(/<Relationship\s[^>]*>/g),
      ([tag]) => [attribute(tag, 'Id'), attribute(tag, 'Target')],
    ),
  );
  const fonts: UserFont[] = [];
  let family = '';
  for (const [tag, style] of textOf(table).matchAll(fontTags)) {
    if (!style) {
      family = attribute(tag, 'w:name');
      continue;
    }
    const target = links.get(attribute(tag, 'r:id')) ?? '';
    const file = byName.get((target.startsWith('/') ? target.slice(1) : `word/${target}`).toLowerCase());
    if (file) fonts.push({ family, style, data: reveal(readContent(bytes, file), attribute(tag, 'w:fontKey')) });
  }
  return fonts;
}
