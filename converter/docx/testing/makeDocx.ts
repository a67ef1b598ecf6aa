import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { Types } from '#pravik/common/xml/package/partTypes.ts';
import { declareNamespaces, namespaces } from '../../xml/namespaces.ts';

const relations = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
const packageRelations = 'http://schemas.openxmlformats.org/package/2006';
const declared = Object.entries(declareNamespaces(...Object.keys(namespaces).filter((prefix) => prefix !== 'xml')))
  .map(([name, uri]) => `${name}="${uri}"`)
  .join(' ');

export interface DocxParts {
  /** What stands in the body. */
  body: string;
  /** What lies behind the pages. */
  background?: string;
  /** Further parts of the document by their names in its folder, each with what its root holds. */
  parts?: Readonly<Record<string, string>>;
  files?: Readonly<Record<string, Uint8Array>>;
  /** Relationships of the document besides those to its parts: ids with the kind and the target. */
  links?: Readonly<Record<string, readonly [kind: string, target: string, isExternal?: boolean]>>;
}

const roots: Readonly<Record<string, string>> = {
  header: 'w:hdr',
  footer: 'w:ftr',
  commentsExtended: 'w15:commentsEx',
  commentsIds: 'w16cid:commentsIds',
  commentsExtensible: 'w16cex:commentsExtensible',
  people: 'w15:people',
  theme: 'a:theme',
};

const relationOf = (kind: string): string =>
  Object.values(Types).find(({ relationType }) => relationType.endsWith(`/${kind}`))?.relationType ??
  `${relations}/${kind}`;

/** A text document with as few parts as it needs. A part "header1" has the relationship "header1". */
export function makeDocx({ body, background = '', parts = {}, files = {}, links = {} }: DocxParts): Uint8Array {
  const archive = new ZipArchive();
  const add = (name: string, text: string): void => archive.addFile(name, new TextEncoder().encode(text));
  const relationship = (id: string, kind: string, target: string, isExternal = false): string =>
    `<Relationship Id="${id}" Type="${relationOf(kind)}" Target="${target}"${isExternal ? ' TargetMode="External"' : ''}/>`;
  const wrap = (list: string): string =>
    `<Relationships xmlns="${packageRelations}/relationships">${list}</Relationships>`;
  add(
    '[Content_Types].xml',
    `<Types xmlns="${packageRelations}/content-types"><Default Extension="xml" ContentType="application/xml"/><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/></Types>`,
  );
  add('_rels/.rels', wrap(relationship('rId1', 'officeDocument', 'word/document.xml')));
  add('word/document.xml', `<w:document ${declared}>${background}<w:body>${body}</w:body></w:document>`);
  let own = '';
  for (const [name, content] of Object.entries(parts)) {
    const kind = name.replace(/\d+$/, '');
    const root = roots[kind] ?? `w:${kind}`;
    add(`word/${name}.xml`, `<${root} ${declared}>${content}</${root}>`);
    own += relationship(name, kind, `${name}.xml`);
  }
  for (const [id, [kind, target, isExternal]] of Object.entries(links))
    own += relationship(id, kind, target, isExternal);
  add('word/_rels/document.xml.rels', wrap(own));
  for (const [name, bytes] of Object.entries(files)) archive.addFile(name, bytes);
  return archive.save();
}
