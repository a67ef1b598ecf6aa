import forge from 'node-forge/lib/forge.js';
import 'node-forge/lib/pkcs12.js';
import { bytesOfLetters } from '#pravik/common/base/codecs/plainBase64.ts';
import { keyKindOf, readCertificate } from './certificate.ts';
import type { Signer } from './signPackage.ts';

const { asn1, pkcs12, pki } = forge;
/** How the library makes a key of a password; the second checks the password alone. */
const makers = forge as unknown as {
  pkcs5: {
    pbkdf2(password: string, salt: string, count: number, length: number, digest: { algorithm: string }): string;
  };
  pkcs12: { generateKey(...about: unknown[]): { copy(): unknown } };
};

const nothingInIt = 'The file holds no certificate with its key.';
const probe = new Uint8Array(32);
const hash = 'SHA-256';

const lettersOf = (bytes: Uint8Array): string => Array.from(bytes, (byte) => String.fromCharCode(byte)).join('');
const bytesOf = (value: forge.asn1.Asn1): Uint8Array<ArrayBuffer> => bytesOfLetters(asn1.toDer(value).getBytes());

/**
 * Reads such a file. Some programs make keys of passwords in 600,000 steps: the library would hold up a phone for minutes,
 * and take letters beyond English for others. Browsers are quick, but answer later: then the file is read once more.
 */
async function readStore(letters: string, password: string): Promise<forge.pkcs12.Pkcs12Pfx> {
  const { pkcs5, pkcs12: checks } = makers;
  const [{ pbkdf2 }, { generateKey }] = [pkcs5, checks];
  const keys = new Map<string, string>();
  let check: ReturnType<typeof generateKey> | undefined;
  for (;;) {
    let missing: (() => Promise<void>) | undefined;
    pkcs5.pbkdf2 = (_password, salt, iterations, length, { algorithm }) => {
      const id = JSON.stringify([salt, iterations, length, algorithm]);
      const known = keys.get(id);
      if (known !== undefined) return known;
      missing = async () => {
        const from = await crypto.subtle.importKey('raw', new TextEncoder().encode(password), 'PBKDF2', false, [
          'deriveBits',
        ]);
        const way = { name: 'PBKDF2', salt: bytesOfLetters(salt), iterations, hash: algorithm.replace('sha', 'SHA-') };
        keys.set(id, lettersOf(new Uint8Array(await crypto.subtle.deriveBits(way, from, 8 * length))));
      };
      throw new Error('this key is not there yet');
    };
    checks.generateKey = (...about) => {
      check ??= generateKey(...about);
      return check.copy() as typeof check;
    };
    try {
      return pkcs12.pkcs12FromAsn1(asn1.fromDer(letters), password);
    } catch (error) {
      if (!missing) throw error;
    } finally {
      Object.assign(pkcs5, { pbkdf2 });
      Object.assign(checks, { generateKey });
    }
    await missing();
  }
}

/**
 * Opens a file with a certificate and its key, as people get it from who issues them. Null where the password is wrong;
 * throws for a file that holds none.
 */
export async function openCertificate(file: Uint8Array, password: string): Promise<Signer | null> {
  let store: forge.pkcs12.Pkcs12Pfx;
  try {
    store = await readStore(lettersOf(file), password);
  } catch (error) {
    if (error instanceof Error && /password/i.test(error.message)) return null;
    throw new Error(nothingInIt, { cause: error });
  }
  const bagsOf = (type: string | undefined): forge.pkcs12.Bag[] => store.getBags({ bagType: type! })[type!] ?? [];
  const { certBag, keyBag, pkcs8ShroudedKeyBag } = pki.oids;
  const certificates = bagsOf(certBag).map(({ cert, asn1: raw }) => bytesOf(cert ? pki.certificateToAsn1(cert) : raw));
  const keys = [...bagsOf(pkcs8ShroudedKeyBag), ...bagsOf(keyBag)].map(({ key, asn1: raw }) =>
    bytesOf(key ? pki.wrapRsaPrivateKey(pki.privateKeyToAsn1(key)) : raw),
  );
  // Certificates of who issued it come along: the one is meant that fits the key.
  for (const certificate of certificates) {
    const { publicKey } = readCertificate(certificate);
    const kind = keyKindOf(publicKey);
    if (!kind) continue;
    const seen = await crypto.subtle.importKey('spki', publicKey, { ...kind, hash }, false, ['verify']);
    for (const secret of keys) {
      if (JSON.stringify(keyKindOf(secret)) !== JSON.stringify(kind)) continue;
      const key = await crypto.subtle.importKey('pkcs8', secret, { ...kind, hash }, false, ['sign']);
      const way = { name: kind.name, hash };
      if (await crypto.subtle.verify(way, seen, await crypto.subtle.sign(way, key, probe), probe))
        return { certificate, key };
    }
  }
  throw new Error(nothingInIt);
}
