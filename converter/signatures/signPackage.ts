/*
 * Signs an Office package by adding an XML signature to it. The digests form a chain: manifestOf
 * lists the parts with theirs, SignedInfo holds those of the two objects around the manifest and
 * the details, and the key signs SignedInfo alone. Digests of XML are taken from its canonical
 * form after it was written and read again, so that they fit what a reader finds. The origin must
 * exist before the manifest is made, and the new signature part is added after it.
 */
import { toBase64 } from '#pravik/common/base/codecs/plainBase64.ts';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { OpenXmlPackage, type OpenXmlPart } from '#pravik/common/xml/package/OpenXmlPackage.ts';
import { encodePartName } from '#pravik/common/xml/package/partTypes.ts';
import { elementToText, type XmlElement, xml, xmlDeclaration } from '../xml/XmlElement.ts';
import { attributeOf, canonicalXml, elementsIn, readSigned } from './canonicalXml.ts';
import { digestOf, isOfContent, names, relationsOf, SignedPackage, signaturesFolder } from './signedParts.ts';

/** Who signs: a certificate, and the key that nobody else has. */
export interface Signer {
  readonly certificate: Uint8Array;
  /**
   * It must allow signing. An RSA key carries the hash it was imported with, which has to be
   * SHA-256, because the signature names rsa-sha256.
   */
  readonly key: CryptoKey;
}

export interface SignatureWords {
  /** The line in the document on which somebody signs; empty without one. */
  readonly line: string;
  /** The name that stands there. */
  readonly text: string;
  /** The same as a picture, in base64. */
  readonly image: string;
  /** Why somebody signs. */
  readonly purpose: string;
}

/**
 * The algorithm names in DigestMethod and SignatureMethod spell out the same hash; they must
 * change together with this.
 */
const hash = 'SHA-256';
const digestMethod = (): XmlElement => xml('DigestMethod', { Algorithm: 'http://www.w3.org/2001/04/xmlenc#sha256' });
/**
 * Transforms are only written down here, not carried out: the bytes must already be what they lead
 * to.
 */
const reference = async (
  about: Readonly<Record<string, string>>,
  bytes: Uint8Array<ArrayBuffer>,
  transforms?: XmlElement,
): Promise<XmlElement> =>
  xml('Reference', about, [transforms, digestMethod(), xml('DigestValue', {}, toBase64(await digestOf(hash, bytes)))]);

const canonical = (): XmlElement => xml('Transform', { Algorithm: names.canonical });

async function manifestOf(pack: SignedPackage): Promise<XmlElement> {
  const references: XmlElement[] = [];
  for (const entry of pack.archive.files) {
    // These may change later without breaking the signature. Leaving out the signatures' own
    // folder lets a second signature be added while the first stays valid. Names that end in a
    // slash are folders.
    if (/^(\[Content_Types\]\.xml$|docProps\/)|\/$/i.test(entry) || entry.startsWith(signaturesFolder)) continue;
    // For word/document.xml this gives "/word/document.xml?ContentType=" and its type. checkParts
    // splits it at the question mark and compares both halves, so a change of type is noticed too.
    const about = { URI: `/${encodePartName(entry)}?ContentType=${pack.typeOf(entry)}` };
    if (!relationsOf.test(entry)) {
      references.push(await reference(about, pack.content(entry)));
      continue;
    }
    // Where the first group of relationsOf matched something, all relationships are meant;
    // otherwise only those that isOfContent accepts.
    const meant = pack.relations(entry).filter(({ type }) => relationsOf.exec(entry)?.[1] || isOfContent(type));
    const ids = new Set(meant.map(({ id }) => id));
    const chosen = Array.from(ids, (SourceId) =>
      xml('mdssi:RelationshipReference', { 'xmlns:mdssi': names.package, SourceId }),
    );
    // The choice of relationships comes before the canonical form. checkSignature knows only these
    // two transforms and takes others as unknown.
    const transforms = xml('Transforms', {}, xml('Transform', { Algorithm: names.relations }, chosen), canonical());
    // A relationships part in which nothing is meant gets no reference at all.
    if (ids.size > 0)
      references.push(
        await reference(
          about,
          pack.content(entry, (id) => ids.has(id)),
          transforms,
        ),
      );
  }
  return xml('Manifest', {}, references);
}

/** What programs tell of a signature besides who made it. */
function detailsOf({ line, text, image, purpose }: SignatureWords): XmlElement {
  // Entries become elements in the order written here. The line picks the type: "2" with one, "1"
  // where it is empty.
  const said = {
    ...{
      SetupID: line,
      SignatureText: text,
      SignatureImage: image,
      SignatureComments: purpose,
      WindowsVersion: '10.0',
    },
    ...{ OfficeVersion: '16.0', ApplicationVersion: '16.0', Monitors: '1', HorizontalResolution: '1024' },
    ...{ VerticalResolution: '768', ColorDepth: '32' },
    SignatureProviderId: '{00000000-0000-0000-0000-000000000000}',
    ...{ SignatureProviderUrl: '', SignatureProviderDetails: '9', SignatureType: line ? '2' : '1' },
  };
  return xml(
    'SignatureInfoV1',
    { xmlns: names.details },
    Object.entries(said).map(([name, value]) => xml(name, {}, value)),
  );
}

/**
 * The target has to match the Id that signatureWith gives to the root.
 */
const property = (Id: string, content: XmlElement): XmlElement =>
  xml('SignatureProperties', {}, xml('SignatureProperty', { Id, Target: '#idPackageSignature' }, content));

/**
 * Even unfinished pieces are wrapped in the root, because the canonical form of a child includes
 * the namespace that it inherits. Without the root, their digests would not fit the finished
 * signature.
 */
const signatureWith = (content: readonly XmlElement[]): string =>
  elementToText(xml('Signature', { xmlns: names.signature, Id: 'idPackageSignature' }, content));

const relationType = 'http://schemas.openxmlformats.org/package/2006/relationships/digital-signature';
const contentType = 'application/vnd.openxmlformats-package.digital-signature';

/** The part that leads to all signatures. */
function originOf(pack: OpenXmlPackage): OpenXmlPart {
  // An origin that is already there is used again, so that new signatures hang beside older ones.
  const root = pack.getRootPart();
  const [known] = root.getRelationshipsByType(`${relationType}/origin`);
  const found = known && pack.getPart(known.targetFullName);
  if (found) return found;
  const origin = pack.addPartWithoutRels(`/${signaturesFolder}origin.sigs`, `${contentType}-origin`);
  origin.setData(new Uint8Array());
  root.addRelationship(`${relationType}/origin`, `${signaturesFolder}origin.sigs`);
  return origin;
}

/** The file with a signature of all that it holds; those that it has stay. */
export async function signPackage(
  file: Uint8Array,
  { certificate, key }: Signer,
  words: SignatureWords,
  time = new Date(),
): Promise<Uint8Array> {
  const archive = ZipArchive.open(file);
  if (!archive) throw new Error('this file cannot be signed');
  // The package changes this same archive, which the manifest reads next and which is saved at the
  // end.
  const pack = new OpenXmlPackage(archive);
  // What leads to the signature stands among what is signed.
  const origin = originOf(pack);
  // Milliseconds are cut to fit the format named beside the value: 10:20:30.123Z becomes
  // 10:20:30Z.
  const timeElement = xml(
    'mdssi:SignatureTime',
    { 'xmlns:mdssi': names.package },
    xml('mdssi:Format', {}, 'YYYY-MM-DDThh:mm:ssTZD'),
    xml('mdssi:Value', {}, time.toISOString().replace(/\.\d+/, '')),
  );
  const objects = [
    xml(
      'Object',
      { Id: 'idPackageObject' },
      await manifestOf(new SignedPackage(archive)),
      property('idSignatureTime', timeElement),
    ),
    xml('Object', { Id: 'idOfficeObject' }, property('idOfficeV1Details', detailsOf(words))),
  ];
  const signed = readSigned(signatureWith(objects));
  const references = await Promise.all(
    objects.map((object) => {
      const Id = object.get('Id')!;
      const element = [...elementsIn(signed)].find((one) => attributeOf(one, 'Id') === Id)!;
      const about = { Type: `${names.signature}Object`, URI: `#${Id}` };
      // No transform is named for these: the canonical form is what a reference to an element of
      // the same document means by default, and what checkSignature computes.
      return reference(about, new TextEncoder().encode(canonicalXml(element)));
    }),
  );
  const isRsa = key.algorithm.name !== 'ECDSA';
  const info = xml(
    'SignedInfo',
    {},
    xml('CanonicalizationMethod', { Algorithm: names.canonical }),
    xml('SignatureMethod', {
      Algorithm: `http://www.w3.org/2001/04/xmldsig-more#${isRsa ? 'rsa' : 'ecdsa'}-sha256`,
    }),
    references,
  );
  const [toSign] = readSigned(signatureWith([info])).children;
  const letters = new TextEncoder().encode(canonicalXml(toSign as Exclude<typeof toSign, string | undefined>));
  // The hash given here counts for ECDSA, whose value comes out as its two numbers joined, the
  // form that XML signatures use.
  const value = await crypto.subtle.sign({ name: key.algorithm.name, hash }, key, letters);
  // The same info and objects as above go in unchanged; any difference now would break the digests
  // or the value.
  const text = signatureWith([
    info,
    xml('SignatureValue', {}, toBase64(new Uint8Array(value))),
    xml('KeyInfo', {}, xml('X509Data', {}, xml('X509Certificate', {}, toBase64(certificate)))),
    ...objects,
  ]);
  // Takes the lowest free number: beside sig1.xml and sig2.xml it is 3, beside sig2.xml alone it
  // is 1.
  let number = 1;
  while (archive.has(`${signaturesFolder}sig${number}.xml`)) number++;
  const name = `sig${number}.xml`;
  pack
    .addPartWithoutRels(`/${signaturesFolder}${name}`, `${contentType}-xmlsignature+xml`)
    .setData(new TextEncoder().encode(xmlDeclaration + text));
  // This comes after the digests were taken, yet harms none: the relationships of an origin made
  // here lie in the folder that the manifest skips.
  origin.addRelationship(`${relationType}/signature`, `/${signaturesFolder}${name}`);
  return archive.save();
}
