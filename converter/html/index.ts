/*
 * Makes a word-processing package from the bytes of a web page. readPage splits them into text and
 * packed files, readHtml builds the tree, and BlockReader turns that into the blocks of the body,
 * which TargetPackage saves.
 */
import { Types } from '#pravik/common/xml/package/partTypes.ts';
import { TargetPackage } from '../package/TargetPackage.ts';
import { xml } from '../xml/XmlElement.ts';
import { BlockReader } from './BlockReader.ts';
import { readHtml } from './readHtml.ts';
import { readPage } from './webArchive.ts';

const main = Types.mainDocument;

/** A web page, alone or with its pictures in one file, as a package of the open standard. */
export function htmlToPackage(bytes: Uint8Array, log: (line: string) => void): Uint8Array {
  const page = readPage(bytes);
  // The reader and the package share this one map: the package looks up pictures in it by name.
  const pictures = new Map<string, Uint8Array>();
  const target = new TargetPackage('/word', (name) => pictures.get(name), log);
  target.linksOf('/').relate(main.relationType, main.filename);
  const links = target.linksOf(main.filename);
  const reader = new BlockReader(readHtml(page.text), page.files, pictures, links, log);
  const body = xml('w:body', {}, reader.blocks);
  if (reader.lists.length > 0) links.add(Types.numbering, () => reader.numbering());
  target.addXml(main.filename, main.contentType, xml('w:document', {}, body));
  return target.save();
}
