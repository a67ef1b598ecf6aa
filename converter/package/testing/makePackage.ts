/*
 * Builds a small office package in memory from XML texts and raw files. Content types and the root
 * relationship come first, then each part with its relationships beside it, and the raw files
 * last.
 */
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { declareNamespaces, namespaces } from '../../xml/namespaces.ts';

const relations = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
const packageRelations = 'http://schemas.openxmlformats.org/package/2006';
/**
 * The prefix xml is bound by the XML standard itself and needs no declaration.
 */
const declared = Object.entries(declareNamespaces(...Object.keys(namespaces).filter((prefix) => prefix !== 'xml')))
  .map(([name, uri]) => ` ${name}="${uri}"`)
  .join('');

/** A part: its text, whose root gets the declarations of all namespaces, and its relationships by their ids, web addresses included. */
export interface MadePart {
  readonly text: string;
  readonly links?: Readonly<Record<string, readonly [kind: string, target: string]>>;
}

/** A file of a few parts, the first of which is the main one. */
export function makePackage(
  parts: Readonly<Record<string, MadePart>>,
  files: Readonly<Record<string, Uint8Array>> = {},
): Uint8Array {
  const archive = new ZipArchive();
  const add = (name: string, text: string): void => archive.addFile(name, new TextEncoder().encode(text));
  const addLinks = (name: string, links: NonNullable<MadePart['links']>): void => {
    const list = Object.entries(links).map(([id, [kind, target]]) => {
      // The open quote after External is closed by the template below. A target with a leading
      // slash counts as external too, so parts are named without one.
      const address = /^(?:https?:|\/)/.test(target) ? `${target}" TargetMode="External` : `/${target}`;
      return `<Relationship Id="${id}" Type="${relations}/${kind}" Target="${address}"/>`;
    });
    add(name, `<Relationships xmlns="${packageRelations}/relationships">${list.join('')}</Relationships>`);
  };
  add(
    '[Content_Types].xml',
    `<Types xmlns="${packageRelations}/content-types"><Default Extension="xml" ContentType="application/xml"/></Types>`,
  );
  addLinks('_rels/.rels', { rId1: ['officeDocument', Object.keys(parts)[0]!] });
  for (const [name, { text, links }] of Object.entries(parts)) {
    // The text has to begin with its root element: after an XML declaration the pattern finds
    // nothing, and no namespaces are added.
    add(name, text.replace(/^<[\w:]+/, `$&${declared}`));
    // For word/document.xml this gives word/_rels/document.xml.rels.
    if (links) addLinks(name.replace(/([^/]*)$/, '_rels/$1.rels'), links);
  }
  for (const [name, bytes] of Object.entries(files)) archive.addFile(name, bytes);
  return archive.save();
}
