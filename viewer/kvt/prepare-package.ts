import { gunzipSync } from 'fflate';
import { canUnpackTo, UnpackBudget } from '#pravik/common/base/zip/unpackEntry.ts';
import { decodeXml, encodeXml } from '#pravik/common/xml/entities.ts';
import {
  type NewEntry,
  type PackageEntry,
  readContent,
  readEntries,
  replaceEntries,
  resolveTarget,
} from './package-entries.ts';
import { fixTcvnText, SHY, SHY_ALIAS, vnStyles } from './tcvn-text.ts';

export interface DocumentScan {
  /** The names of the fonts that the document uses, in the order in which they were found. */
  fonts: string[];
  /** Whether it holds letters that only Vietnamese uses. */
  vietnamese: boolean;
}

export interface PreparedPackage {
  bytes: Uint8Array;
  /** Whether text in the package was moved to private characters, which must not leave the system. */
  hasAliases: boolean;
}

const decoder = new TextDecoder();
const encoder = new TextEncoder();

const contentTypesName = '[content_types].xml';
/** Bytes that the unpacked pictures of a package may take together: all are held at once. */
const mostInPictures = 2 ** 27;
const packedPicture = /\.(em|wm)z$/i;
const flowingText =
  /^(?:word\/(?!styles|settings|fontTable|webSettings|numbering|theme)[^/]+|ppt\/(?!theme\/|diagrams\/(?:layout|quickStyle|colors))[^/]+\/[^/]+)\.xml$/;

// Where fonts are named: in the fonts of text runs, of drawn text and of cells.
const partsWithFonts = /^(?:(?:word|ppt|xl)\/(?:[^/]+\/)?[^/]+)\.xml$/;
const fontNames =
  /<w:rFonts\b[^>]*>|<a:(?:latin|ea|cs|sym)\s[^>]*?typeface\s*=\s*"([^"]*)"|<(?:\w+:)?(?:name|rFont)\s[^>]*?val\s*=\s*"([^"]*)"/g;
const runFontNames = /\sw:(?:ascii|hAnsi|cs|eastAsia)\s*=\s*"([^"]*)"/g;
const vietnameseOnly = /[\u01a0\u01a1\u01af\u01b0\u1ea0-\u1ebb\u1ebe-\u1ef1\u1ef4-\u1ef7]/;

function indexOfBytes(bytes: Uint8Array, wanted: Uint8Array): number {
  for (let at = bytes.indexOf(wanted[0]!); at >= 0; at = bytes.indexOf(wanted[0]!, at + 1)) {
    if (wanted.every((byte, index) => bytes[at + index] === byte)) return at;
  }
  return -1;
}

/** The plain picture in a compressed one; files that were never packed are taken as they are. */
function unpackPicture(bytes: Uint8Array, budget: UnpackBudget): Uint8Array | undefined {
  if (bytes[0] !== 0x1f || bytes[1] !== 0x8b) return bytes;
  if (bytes.length < 18) return undefined;
  const promised = new DataView(bytes.buffer, bytes.byteOffset + bytes.length - 4).getUint32(0, true);
  if (!canUnpackTo(promised, bytes) || !budget.take(promised)) return undefined;
  try {
    return gunzipSync(bytes);
  } catch {
    // A damaged picture stays as it is: the document opens without it.
    return undefined;
  }
}

const attributeValue = (tag: string, name: string): string | undefined =>
  new RegExp(`\\s${name}\\s*=\\s*(?:"([^"]*)"|'([^']*)')`)
    .exec(tag)
    ?.slice(1)
    .find((value) => value !== undefined);

/** A tag with one attribute set to another value. */
const withAttribute = (tag: string, name: string, value: string): string =>
  tag.replace(
    new RegExp(`(\\s${name}\\s*=\\s*)(?:"[^"]*"|'[^']*')`),
    (_, start: string) => `${start}"${encodeXml(value)}"`,
  );

const fileName = (path: string): string => path.slice(path.lastIndexOf('/') + 1);

/** `renamed` gives the new name of an entry by its old one in lower case. */
function fixRelationships(text: string, partName: string, renamed: ReadonlyMap<string, string>): string {
  return text.replace(/<(?:\w+:)?Relationship\s[^>]*>/g, (tag) => {
    const target = decodeXml(attributeValue(tag, 'Target') ?? '');
    const name =
      attributeValue(tag, 'TargetMode') === 'External' ? undefined : renamed.get(resolveTarget(partName, target));
    return name
      ? withAttribute(tag, 'Target', target.slice(0, -fileName(target).length) + encodeURIComponent(fileName(name)))
      : tag;
  });
}

function fixContentTypes(text: string, renamed: ReadonlyMap<string, string>): string {
  let fixed = text.replace(/<(?:\w+:)?Override\s[^>]*>/g, (tag) => {
    const name = renamed.get((attributeValue(tag, 'PartName') ?? '').slice(1).toLowerCase());
    return name
      ? withAttribute(withAttribute(tag, 'PartName', `/${name}`), 'ContentType', `image/x-${name.slice(-3)}`)
      : tag;
  });
  for (const extension of new Set([...renamed.values()].map((name) => name.slice(-3)))) {
    if (new RegExp(`<(?:\\w+:)?Default\\s[^>]*Extension\\s*=\\s*["']${extension}["']`, 'i').test(fixed)) continue;
    fixed = fixed.replace(
      /<((?:\w+:)?)Types\b[^>]*>/,
      (tag, prefix: string) => `${tag}<${prefix}Default Extension="${extension}" ContentType="image/x-${extension}"/>`,
    );
  }
  return fixed;
}

function unpackPictures(
  bytes: Uint8Array,
  entries: readonly PackageEntry[],
  changes: Map<PackageEntry, NewEntry>,
): void {
  const taken = new Set(entries.map((entry) => entry.name.toLowerCase()));
  const renamed = new Map<string, string>();
  const budget = new UnpackBudget(mostInPictures);
  for (const entry of entries) {
    if (!packedPicture.test(entry.name)) continue;
    const content = unpackPicture(readContent(bytes, entry), budget);
    if (!content) continue;
    const stem = entry.name.slice(0, -4);
    const extension = `${entry.name.slice(-3, -1).toLowerCase()}f`;
    let name = `${stem}.${extension}`;
    for (let n = 1; taken.has(name.toLowerCase()); n++) name = `${stem}-${n}.${extension}`;
    taken.add(name.toLowerCase());
    renamed.set(entry.name.toLowerCase(), name);
    changes.set(entry, { name, content });
  }
  if (renamed.size === 0) return;
  for (const entry of entries) {
    const { name } = entry;
    const isTypes = name.toLowerCase() === contentTypesName;
    if (!isTypes && !name.endsWith('.rels')) continue;
    const text = decoder.decode(readContent(bytes, entry));
    const fixed = isTypes ? fixContentTypes(text, renamed) : fixRelationships(text, name, renamed);
    if (fixed !== text) changes.set(entry, { name, content: encoder.encode(fixed) });
  }
}

/** Rewrites a character in all text that is set in a legacy font. Returns whether there was any. */
function rewriteText(
  bytes: Uint8Array,
  entries: readonly PackageEntry[],
  changes: Map<PackageEntry, NewEntry>,
  from: string,
  to: string,
): boolean {
  const wanted = encoder.encode(from);
  let styles: ReturnType<typeof vnStyles> | undefined;
  let isRewritten = false;
  for (const entry of entries) {
    if (!flowingText.test(entry.name)) continue;
    const content = readContent(bytes, entry);
    if (indexOfBytes(content, wanted) < 0) continue;
    if (!styles) {
      const part = entries.find(({ name }) => name === 'word/styles.xml');
      styles = vnStyles(part ? decoder.decode(readContent(bytes, part)) : '');
    }
    const fixed = fixTcvnText(decoder.decode(content), entry.name, styles, from, to);
    if (fixed === undefined) continue;
    changes.set(entry, { name: entry.name, content: encoder.encode(fixed) });
    isRewritten = true;
  }
  return isRewritten;
}

/** Mends what the converter or the editor would get wrong in an office package, and tells what was done to its text. */
export function repairPackage(bytes: Uint8Array): PreparedPackage {
  const entries = readEntries(bytes);
  if (!entries?.some(({ name }) => name.toLowerCase() === contentTypesName)) return { bytes, hasAliases: false };
  try {
    const changes = new Map<PackageEntry, NewEntry>();
    unpackPictures(bytes, entries, changes);
    const hasAliases = rewriteText(bytes, entries, changes, SHY, SHY_ALIAS);
    return { bytes: changes.size > 0 ? replaceEntries(bytes, entries, changes) : bytes, hasAliases };
  } catch {
    // What a damaged package still holds is for the converter to find out.
    return { bytes, hasAliases: false };
  }
}

/** The package with its repairs: the same bytes when there was nothing to mend, or when it cannot be read. */
export const preparePackage = (bytes: Uint8Array): Uint8Array => repairPackage(bytes).bytes;

/** Gives the text of a package that leaves the system its own characters back. */
export function restorePackage(bytes: Uint8Array): Uint8Array {
  const entries = readEntries(bytes);
  if (!entries) return bytes;
  const changes = new Map<PackageEntry, NewEntry>();
  return rewriteText(bytes, entries, changes, SHY_ALIAS, SHY) ? replaceEntries(bytes, entries, changes) : bytes;
}

/** What fonts a package asks for, and whether its text is Vietnamese. */
export function scanDocument(bytes: Uint8Array): DocumentScan {
  const fonts = new Set<string>();
  let vietnamese = false;
  const addFont = (name: string | undefined): void => {
    const font = decodeXml(name ?? '').trim();
    if (font !== '' && !font.startsWith('+') && font.length < 80) fonts.add(font);
  };
  try {
    for (const entry of readEntries(bytes) ?? []) {
      if (!partsWithFonts.test(entry.name)) continue;
      const text = decoder.decode(readContent(bytes, entry));
      vietnamese ||= vietnameseOnly.test(text);
      for (const [tag, drawn, cell] of text.matchAll(fontNames)) {
        addFont(drawn ?? cell);
        if (tag.startsWith('<w:')) for (const [, name] of tag.matchAll(runFontNames)) addFont(name);
      }
    }
  } catch {
    // A damaged part ends the scan: what was found before it counts.
  }
  return { fonts: [...fonts], vietnamese };
}
