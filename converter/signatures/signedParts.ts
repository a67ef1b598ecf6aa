import type { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { OpenXmlPackage, TargetMode } from '#pravik/common/xml/package/OpenXmlPackage.ts';
import { plainPartName, Types } from '#pravik/common/xml/package/partTypes.ts';
import { attributeOf, canonicalXml, childrenOf, elementsIn, readSigned } from './canonicalXml.ts';

// What a signature of a package speaks of: its parts, with the relationships between them.

export const names = {
  signature: 'http://www.w3.org/2000/09/xmldsig#',
  canonical: 'http://www.w3.org/TR/2001/REC-xml-c14n-20010315',
  relations: 'http://schemas.openxmlformats.org/package/2006/RelationshipTransform',
  package: 'http://schemas.openxmlformats.org/package/2006/digital-signature',
  details: 'http://schemas.microsoft.com/office/2006/digsig',
} as const;

export const signaturesFolder = '_xmlsignatures/';
export const relationsOf = /^(.*\/)?_rels\/([^/]*)\.rels$/i;

/** What a file says about itself, and how it looks small or on a printer, may change without its content. */
const besides = new Set([
  ...['core-properties', 'extended-properties', 'custom-properties', 'extendedProperties', 'customProperties'],
  ...['thumbnail', 'origin', 'printerSettings', 'classificationlabels'],
]);
/** Readers know a relationship by the end of its type. */
const kindOf = (type: string): string => type.slice(type.lastIndexOf('/') + 1);
export const isOfContent = (type: string): boolean => !besides.has(kindOf(type));

const newer = 'http://schemas.microsoft.com/office/';
const standardKinds = new Set(
  Object.values(Types).flatMap(({ relationType }) => (relationType.startsWith(newer) ? [] : kindOf(relationType))),
);
/** What programs have added to the standard. Some don't sign it. */
export const isAddition = (type: string): boolean => type.startsWith(newer) && !standardKinds.has(kindOf(type));

export interface Relation {
  readonly id: string;
  readonly type: string;
  /** The part that it leads to, as the archive names it; nothing for one outside the file, or one that is missing. */
  readonly part: string | undefined;
}

export class SignedPackage {
  private readonly pack: OpenXmlPackage;

  constructor(readonly archive: ZipArchive) {
    // Nobody could say which of the two is read.
    if (archive.hasDoubles || new Set(archive.files.map(plainPartName)).size < archive.files.length)
      throw new Error('two parts have one name');
    this.pack = new OpenXmlPackage(archive);
  }

  typeOf(entry: string): string {
    return relationsOf.test(entry)
      ? 'application/vnd.openxmlformats-package.relationships+xml'
      : (this.pack.getContentType(`/${entry}`) ?? '');
  }

  private read(entry: string): Uint8Array {
    const bytes = this.archive.getFile(entry);
    if (!bytes) throw new Error(`${entry} is missing`);
    return bytes;
  }

  /** The relationships of a part that whoever opens the file follows. */
  relations(entry: string): Relation[] {
    const [, folder = '', name = ''] = relationsOf.exec(entry) ?? [];
    const owner = folder || name ? this.pack.getPart(`/${folder}${name}`) : this.pack.getRootPart();
    return (owner?.getRels().rels ?? []).map(({ relationshipId, relationshipType, targetMode, targetFullName }) => ({
      id: relationshipId,
      type: relationshipType,
      part: targetMode === TargetMode.external ? undefined : this.pack.getPart(targetFullName)?.path,
    }));
  }

  /** What is signed of a part: all of it, or some of its relationships in the order of their names. */
  content(entry: string, isMeant?: (id: string, type: string) => boolean): Uint8Array<ArrayBuffer> {
    const bytes = this.read(entry);
    if (!isMeant) return new Uint8Array(bytes);
    const root = readSigned(new TextDecoder().decode(bytes));
    const all = childrenOf(root, 'Relationship');
    // Readers find those within other elements, too.
    if ([...elementsIn(root)].length > all.length + 1) throw new Error(`${entry} holds more than relationships`);
    const chosen = all
      .filter((one) => isMeant(attributeOf(one, 'Id'), attributeOf(one, 'Type')))
      .sort((one, other) => (attributeOf(one, 'Id') < attributeOf(other, 'Id') ? -1 : 1))
      .map((one) => {
        const hasMode = attributeOf(one, 'TargetMode') !== '';
        const mode = ['TargetMode', 'Internal'] as const;
        return { ...one, children: [], attributes: hasMode ? one.attributes : [...one.attributes, mode] };
      });
    return new TextEncoder().encode(canonicalXml({ ...root, children: chosen }));
  }
}

export const digestOf = async (algorithm: string, bytes: Uint8Array<ArrayBuffer>): Promise<Uint8Array<ArrayBuffer>> =>
  new Uint8Array(await crypto.subtle.digest(algorithm, bytes));
