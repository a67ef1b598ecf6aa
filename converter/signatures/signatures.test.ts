/*
 * Checks signing and reading back from end to end: a certificate file made in memory is opened,
 * used to sign a small Word file, and the result is read again as signer, text and state. The main
 * test rewrites a signed package with one change at a time and compares the state that the reader
 * then reports with the expected one. The signer is made once, before the tests, and shared by
 * those that sign. The first test stands apart and pins down the canonical form of XML.
 */
import { readFile } from 'node:fs/promises';
import { beforeAll, expect, test } from 'vitest';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { prepareInput } from '../../viewer/kvt/prepareInput.ts';
import { type FileSignature, readSignatures } from '../../viewer/kvt/signatures.ts';
import { makeDocx } from '../docx/testing/makeDocx.ts';
import { canonicalXml, elementsIn, readSigned } from './canonicalXml.ts';
import { openCertificate } from './openCertificate.ts';
import { type Signer, signPackage } from './signPackage.ts';
import { makeCertificate } from './testing/makeCertificate.ts';

test('XML has one canonical form', () => {
  // The source packs many cases into one text: a comment that is dropped, attributes in single
  // quotes and out of order, a line feed given as a character reference, which stays one, a plain
  // tab, which becomes a space, a line end of two characters, which becomes one, and CDATA, which
  // becomes escaped text.
  const root = readSigned(
    `<?xml version="1.0"?><a xmlns="urn:a" xmlns:z="urn:z" xml:lang="en"><!-- no --><b  z:two='2' one="a&#10;b	c" xmlns:y="urn:y"/>\r\n<c xmlns="">&lt;<![CDATA[&>]]></c></a>`,
  );
  expect(canonicalXml(root)).toBe(
    '<a xmlns="urn:a" xmlns:z="urn:z" xml:lang="en"><b xmlns:y="urn:y" one="a&#xA;b c" z:two="2"></b>\n<c xmlns="">&lt;&amp;&gt;</c></a>',
  );
  // Taken alone, an inner element carries what it inherits: b gains the namespaces and the
  // xml:lang that the source has only on its parent.
  const [, part] = elementsIn(root);
  expect(canonicalXml(part!)).toBe(
    '<b xmlns="urn:a" xmlns:y="urn:y" xmlns:z="urn:z" one="a&#xA;b c" xml:lang="en" z:two="2"></b>',
  );
});

let signer: Signer;
beforeAll(async () => {
  const file = makeCertificate('Zoë Ray', 'secret');
  // A wrong password is answered with null and not with an error.
  expect(await openCertificate(file, 'wrong')).toBeNull();
  signer = (await openCertificate(file, 'secret'))!;
});

const words = { line: '{A}', text: 'Zoë', image: '', purpose: 'Agreed & read' };
const docx = makeDocx({ body: '<w:p><w:r><w:t>I owe you 10</w:t></w:r></w:p>' });
const read = (file: Uint8Array): Promise<FileSignature[]> => readSignatures(file, () => undefined);
const states = async (file: Uint8Array): Promise<unknown> =>
  (await read(file)).map(({ signer: name, text, state }) => [name, text, state]);

const opening = '<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships">';
const office = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
/**
 * The extra attributes stand in front, so that one case can give the element two Type attributes.
 */
const leading = (type: string, about = ''): string =>
  `<Relationship ${about} Id="x" Type="${type}" Target="/other.xml"/>`;
const other = '<w:document/>';

test('a signature holds until something of the file changes', async () => {
  const once = await signPackage(docx, signer, words);
  const valid = ['Zoë Ray', 'Zoë', 'valid'];
  expect(await states(await signPackage(once, signer, words))).toEqual([valid, valid]);
  // Copies the signed package with the added entries first and then the old ones in their order,
  // replacing the first occurrence of `from` in one of them. The check for `from` keeps a case
  // from passing merely because nothing was replaced. Entries go through text, so this suits only
  // packages whose parts are UTF-8.
  const rewritten = (entry: string, from: string, to: string, added: Record<string, string> = {}): Uint8Array => {
    const source = ZipArchive.open(once)!;
    const archive = new ZipArchive();
    const add = (name: string, text: string): void => archive.addPlain(name, new TextEncoder().encode(text));
    for (const [name, text] of Object.entries(added)) add(name, text);
    for (const name of source.files) {
      const text = new TextDecoder().decode(source.getFile(name)!);
      if (name === entry) expect(text).toContain(from);
      add(name, name === entry ? text.replace(from, to) : text);
    }
    return archive.save();
  };
  const part = { 'other.xml': other };
  const [rels, signature] = ['_rels/.rels', '_xmlsignatures/sig1.xml'];
  // Each case is the expected state, then the arguments of `rewritten`. Where `from` equals `to`,
  // the added part is the only change, or there is none, as in the first case: writing the archive
  // anew does no harm.
  const cases: readonly (readonly [state: string, ...change: Parameters<typeof rewritten>])[] = [
    ['valid', rels, opening, opening],
    ['invalid', 'word/document.xml', '10', '99'],
    ['invalid', rels, 'word/document.xml', 'other.xml', part],
    // Readers find the document by each of these.
    ['invalid', rels, opening, opening + leading(`${office}/officeDocument`), part],
    ['invalid', rels, opening, opening + leading('urn:x/officeDocument'), part],
    ['invalid', rels, opening, `${opening}<a>${leading(`${office}/officeDocument`)}</a>`, part],
    ['invalid', rels, opening, opening + leading(`${office}/officeDocument`, 'Type="thumbnail"'), part],
    ['invalid', rels, opening, opening, { 'word/docu%6Dent.xml': other }],
    ['invalid', rels, opening, opening, { 'word/header1.xml': other }],
    [
      'unknown',
      rels,
      opening,
      opening + leading('http://schemas.microsoft.com/office/2011/relationships/people'),
      part,
    ],
    ['invalid', '[Content_Types].xml', 'application/xml', 'text/xml'],
    ['invalid', signature, 'Agreed', 'Refused'],
    ['invalid', signature, 'xmlenc#sha256', 'xmlenc#sha1'],
    // Anybody can add to a signature what it doesn't sign.
    ['valid', signature, '<SignedInfo>', '<Object><SignatureText>Bob</SignatureText></Object><SignedInfo>'],
  ];
  // The change stands on both sides of the comparison, so that a failure shows which case it
  // belongs to.
  for (const [state, ...change] of cases)
    expect([change, await states(rewritten(...change))]).toEqual([change, [['Zoë Ray', 'Zoë', state]]]);
});

test('a signature says nothing of another file that holds the signed one', async () => {
  const signed = await signPackage(docx, signer, words);
  const countIn = async (name: string): Promise<number> => {
    const prepared = await prepareInput(signed, name, { fonts: false, hasUserFonts: false }, () => undefined);
    return prepared.signatures.length;
  };
  // The bytes are the same both times; only the name differs, and with it the number of signatures
  // reported.
  expect([await countIn('input.docx'), await countIn('input.rtf')]).toEqual([1, 0]);
});

test('certificates open with any letters in their password, and with keys that take many steps', async () => {
  const file = new Uint8Array(await readFile(new URL('testing/umlauts.p12', import.meta.url)));
  // A spelling without umlauts must not pass for the right one. In the right password, ü and ß lie
  // within Latin-1 and the euro sign outside it.
  expect(await openCertificate(file, 'Gruesse')).toBeNull();
  const own = (await openCertificate(file, 'Grüße€'))!;
  const signed = await signPackage(docx, own, words, new Date('2030-01-01'));
  expect((await read(signed))[0]).toMatchObject({ signer: 'Jörg Müller', state: 'valid' });
});
