/*
 * Makes small OpenDocument files for tests: odfPart puts markup into a root that declares the
 * usual prefixes, and makeOdf zips parts under their names.
 */
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';

/**
 * The first names serve as prefix and in the address alike; the pairs differ.
 */
const spaces = [
  ...['office', 'style', 'text', 'table', 'presentation', 'config', 'meta', 'chart'].map((name) => [name, name]),
  ...[
    ['draw', 'drawing'],
    ['fo', 'xsl-fo-compatible'],
    ['svg', 'svg-compatible'],
    ['number', 'datastyle'],
  ],
]
  .map(([prefix, name]) => `xmlns:${prefix}="urn:oasis:names:tc:opendocument:xmlns:${name}:1.0"`)
  .join(' ');

/** The text of a part. */
export const odfPart = (content: string): string =>
  `<office:document ${spaces} xmlns:xlink="http://www.w3.org/1999/xlink">${content}</office:document>`;

/** A file of some parts. */
export function makeOdf(parts: Readonly<Record<string, string | Uint8Array>>): Uint8Array {
  const archive = new ZipArchive();
  // Texts are stored as UTF-8, bytes as they are.
  for (const [name, text] of Object.entries(parts))
    archive.addFile(name, typeof text === 'string' ? new TextEncoder().encode(text) : text);
  return archive.save();
}
