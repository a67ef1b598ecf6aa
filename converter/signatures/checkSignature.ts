import { fromBase64 } from '#pravik/common/base/codecs/plainBase64.ts';
import type { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { plainPartName } from '#pravik/common/xml/package/partTypes.ts';
import {
  attributeOf,
  canonicalXml,
  childOf,
  childrenOf,
  elementsIn,
  type SignedElement,
  textIn,
} from './canonicalXml.ts';
import { type Certificate, keyKindOf } from './certificate.ts';
import {
  digestOf,
  isAddition,
  isOfContent,
  names,
  relationsOf,
  SignedPackage,
  signaturesFolder,
} from './signedParts.ts';

/** Whether a file is still what somebody has signed; unknown where the way in which that was signed is not. */
export type SignatureState = 'valid' | 'invalid' | 'unknown';

/** Older sums can be made for two contents: they prove nothing. */
const digests = new Map([
  ['http://www.w3.org/2001/04/xmlenc#sha256', 'SHA-256'],
  ['http://www.w3.org/2001/04/xmldsig-more#sha384', 'SHA-384'],
  ['http://www.w3.org/2001/04/xmlenc#sha512', 'SHA-512'],
]);
const method = /^http:\/\/www\.w3\.org\/2001\/04\/xmldsig-more#(?:rsa|ecdsa)-sha(256|384|512)$/;

/** Shorter keys can be guessed. */
const fewestBits = 1024;
/** Printers' settings lie among the parts. */
const partOfContent = /^(word|xl|ppt)\/(?!printerSettings\/).*[^/]$/i;

/** It was signed in a way that nobody here can check. */
class Unknown extends Error {}

const transformsOf = (reference: SignedElement): SignedElement[] =>
  childrenOf(childOf(reference, 'Transforms'), 'Transform');
const algorithmOf = (element: SignedElement | undefined): string => attributeOf(element, 'Algorithm');

async function checkDigest(reference: SignedElement, bytes: Uint8Array<ArrayBuffer>): Promise<void> {
  const algorithm = digests.get(algorithmOf(childOf(reference, 'DigestMethod')));
  if (!algorithm) throw new Unknown();
  const wanted = fromBase64(textIn(childOf(reference, 'DigestValue')).replace(/\s/g, ''));
  const found = await digestOf(algorithm, bytes);
  if (wanted?.length !== found.length || found.some((byte, at) => byte !== wanted[at]))
    throw new Error(`${attributeOf(reference, 'URI')} has changed`);
}

/** The elements of a signature that it signs itself, with what it says of each. All others anybody may have put there. */
export function ownElements(root: SignedElement): (readonly [reference: SignedElement, element: SignedElement])[] {
  const all = [...elementsIn(root)];
  return childrenOf(childOf(root, 'SignedInfo'), 'Reference').map((reference) => {
    const id = attributeOf(reference, 'URI').replace(/^#/, '');
    const [found, ...others] = all.filter((one) => id !== '' && attributeOf(one, 'Id') === id);
    if (!found || others.length > 0) throw new Error(`${id} is not clear`);
    return [reference, found] as const;
  });
}

type Choice = (id: string, type: string) => boolean;
/** Which relationships of a part are meant; nothing where all of it is. */
function chosenRelations(reference: SignedElement): Choice | undefined {
  const transforms = transformsOf(reference);
  const [chosen] = transforms.filter((one) => algorithmOf(one) === names.relations);
  const isPlain = transforms.every((one) => one === chosen || algorithmOf(one) === names.canonical);
  if (!isPlain || (!chosen && transforms.length > 0)) throw new Unknown();
  if (!chosen) return undefined;
  const ids = new Set(childrenOf(chosen, 'RelationshipReference').map((one) => attributeOf(one, 'SourceId')));
  const types = new Set(childrenOf(chosen, 'RelationshipsGroupReference').map((one) => attributeOf(one, 'SourceType')));
  return (id, type) => ids.has(id) || types.has(type);
}

/** The parts that were signed, with the relationships that are meant in them. Throws where one is another now. */
async function checkParts(pack: SignedPackage, manifests: readonly SignedElement[]): Promise<Map<string, Choice>> {
  const entries = new Map(pack.archive.files.map((entry) => [plainPartName(`/${entry}`), entry]));
  const signed = new Map<string, Choice>();
  for (const reference of manifests.flatMap((manifest) => childrenOf(manifest, 'Reference'))) {
    const [, uri = '', type = ''] = /^([^?]*)\?ContentType=(.*)$/.exec(attributeOf(reference, 'URI')) ?? [];
    const entry = entries.get(plainPartName(uri));
    if (!entry || pack.typeOf(entry).toLowerCase() !== type.toLowerCase()) throw new Error(`${uri} is missing`);
    const isMeant = chosenRelations(reference);
    if (isMeant && !relationsOf.test(entry)) throw new Unknown();
    await checkDigest(reference, pack.content(entry, isMeant));
    signed.set(entry, isMeant ?? (() => true));
  }
  if (signed.size === 0) throw new Error('nothing of the file was signed');
  return signed;
}

/** Whether nothing was put beside what was signed: readers follow relationships, and take parts by their usual names. */
function checkRest(pack: SignedPackage, signed: ReadonlyMap<string, Choice>): void {
  const additions = new Set<string | undefined>();
  const { files } = pack.archive;
  for (const entry of files) {
    if (!relationsOf.test(entry) || entry.startsWith(signaturesFolder)) continue;
    for (const { id, type, part } of pack.relations(entry)) {
      if (!isOfContent(type)) continue;
      if (signed.get(entry)?.(id, type) && (part === undefined || signed.has(part))) continue;
      if (!isAddition(type)) throw new Error(`${entry} leads to what was not signed`);
      additions.add(part);
    }
  }
  for (const entry of files)
    if (partOfContent.test(entry) && !relationsOf.test(entry) && !signed.has(entry) && !additions.has(entry))
      throw new Error(`${entry} was not signed`);
  if (additions.size > 0) throw new Unknown();
}

async function checkValue(root: SignedElement, info: SignedElement, { publicKey }: Certificate): Promise<void> {
  const kind = keyKindOf(publicKey);
  const [, bits] = method.exec(algorithmOf(childOf(info, 'SignatureMethod'))) ?? [];
  const isPlain = algorithmOf(childOf(info, 'CanonicalizationMethod')) === names.canonical;
  if (!kind || !bits || !isPlain) throw new Unknown();
  const hash = `SHA-${bits}`;
  const key = await crypto.subtle.importKey('spki', publicKey, { ...kind, hash }, false, ['verify']);
  if ((key.algorithm as Partial<RsaKeyAlgorithm>).modulusLength! < fewestBits) throw new Unknown();
  const value = fromBase64(textIn(childOf(root, 'SignatureValue')).replace(/\s/g, ''));
  const letters = new TextEncoder().encode(canonicalXml(info));
  if (!value || !(await crypto.subtle.verify({ name: kind.name, hash }, key, value, letters)))
    throw new Error('the signature is of another key');
}

/**
 * Checks a signature of a package, made at a time, against what that holds now. Whether its certificate can be trusted,
 * nobody here knows.
 */
export async function checkSignature(
  archive: ZipArchive,
  root: SignedElement,
  certificate: Certificate,
  time: Date,
): Promise<SignatureState> {
  // Browsers check nothing on pages that came without encryption.
  if (!globalThis.crypto?.subtle) return 'unknown';
  try {
    const info = childOf(root, 'SignedInfo');
    if (!info) throw new Error('it signs nothing');
    await checkValue(root, info, certificate);
    const own = ownElements(root);
    for (const [reference, element] of own) {
      if (transformsOf(reference).some((one) => algorithmOf(one) !== names.canonical)) throw new Unknown();
      await checkDigest(reference, new TextEncoder().encode(canonicalXml(element)));
    }
    const pack = new SignedPackage(archive);
    const manifests = own.flatMap(([, element]) => childrenOf(element, 'Manifest'));
    checkRest(pack, await checkParts(pack, manifests));
    if (time < certificate.from || time > certificate.to) throw new Error('its certificate did not hold at that time');
    return Number.isNaN(time.getTime()) ? 'unknown' : 'valid';
  } catch (error) {
    if (error instanceof Unknown) return 'unknown';
    throw error;
  }
}
