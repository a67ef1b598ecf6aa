import { decodeXml } from '#pravik/common/xml/entities.ts';
import { type PackageEntry, readContent, readEntries, resolveTarget } from '../kvt/package-entries.ts';
import { unpackFont } from './compactFont.ts';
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

/** In presentations a font file stands in an envelope that tells how it is hidden. */
const packed = 0x4;
const masked = 0x1000_0000;
const mask = 0x50;

function openEnvelope(bytes: Uint8Array): Uint8Array {
  if (bytes.length < 16) return bytes;
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const [length, flags] = [view.getUint32(4, true), view.getUint32(12, true)];
  const inside = bytes.subarray(Math.max(0, bytes.length - length));
  const font = flags & masked ? inside.map((byte) => byte ^ mask) : inside;
  if (!(flags & packed)) return font;
  try {
    return unpackFont(font);
  } catch {
    // It stays what it is, and whoever checks the fonts says that it is none.
    return font;
  }
}

/** The parts of a package that name fonts, and link to their files. */
class Package {
  readonly entries: readonly PackageEntry[];
  private readonly byName: ReadonlyMap<string, PackageEntry>;

  constructor(private readonly bytes: Uint8Array) {
    this.entries = readEntries(bytes) ?? [];
    this.byName = new Map(this.entries.map((entry) => [entry.name.toLowerCase(), entry]));
  }

  text(name: string): string {
    const entry = this.byName.get(name.toLowerCase());
    return entry ? decoder.decode(readContent(this.bytes, entry)) : '';
  }

  /** Gives what a part in a folder links to, by the id of the link. */
  linked(folder: string, part: string): (id: string) => Uint8Array | null {
    const name = `${folder}/_rels/${part}.rels`;
    const links = new Map(
      Array.from(this.text(name).matchAll(/<(?:\w+:)?Relationship\s[^>]*>/g), ([tag]) => [
        attribute(tag, 'Id'),
        attribute(tag, 'Target'),
      ]),
    );
    return (id) => {
      const entry = this.byName.get(resolveTarget(name, links.get(id) ?? ''));
      return entry ? readContent(this.bytes, entry) : null;
    };
  }
}

function fontsOfText(file: Package, table: string): UserFont[] {
  const linked = file.linked('word', table.slice(5));
  const fonts: UserFont[] = [];
  let family = '';
  for (const [tag, style] of file.text(table).matchAll(fontTags)) {
    const data = style ? linked(attribute(tag, 'r:id')) : null;
    if (!style) family = attribute(tag, 'w:name');
    else if (data) fonts.push({ family, style, data: reveal(data, attribute(tag, 'w:fontKey')) });
  }
  return fonts;
}

const presentation = 'presentation.xml';
/** A font of a presentation, and the files that follow for its styles. */
const slideFontTags = /<p:(font|regular|boldItalic|bold|italic)\s[^>]*>/g;

function fontsOfSlides(file: Package): UserFont[] {
  const [list] = /<p:embeddedFontLst>.*?<\/p:embeddedFontLst>/s.exec(file.text(`ppt/${presentation}`)) ?? [''];
  const linked = file.linked('ppt', presentation);
  const fonts: UserFont[] = [];
  let family = '';
  for (const [tag, kind] of list.matchAll(slideFontTags)) {
    const data = kind === 'font' ? null : linked(attribute(tag, 'r:id'));
    if (kind === 'font') family = attribute(tag, 'typeface');
    else if (data) fonts.push({ family, style: kind!, data: openEnvelope(data) });
  }
  return fonts;
}

/** The font files that a document brings with it. They serve this document alone, as the fonts of the person do. */
export function readEmbeddedFonts(bytes: Uint8Array): UserFont[] {
  const file = new Package(bytes);
  const table = file.entries.find(({ name }) => fontTable.test(name));
  return table ? fontsOfText(file, table.name) : fontsOfSlides(file);
}
