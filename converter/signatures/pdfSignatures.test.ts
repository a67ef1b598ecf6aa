/*
 * Signs a made two-page PDF and checks what checkPdfSignature tells of it after several kinds of
 * change. The bytes go round: openWithTexts opens them, a test edits the document, save puts the
 * edits back into the bytes, and told reads the signatures out of the result. Additions must leave
 * the signed bytes in front untouched, while removals and blacked out areas must cost the
 * signature its validity. The tests share made, which is unsigned, and file, which is the same
 * signed.
 */
import { expect, test } from 'vitest';
import { appendObjects } from '#pravik/pdf/library/appendObjects.ts';
import { changePdf } from '#pravik/pdf/library/changePdf.ts';
import { Pdfium } from '#pravik/pdf/library/pdfium.ts';
import { pdfMethods } from '#pravik/pdf/library/pdfMethods.ts';
import { rebuildPdf } from '#pravik/pdf/library/rebuildPdf.ts';
import { readSignatures } from '#pravik/pdf/library/signedPart.ts';
import type { CPDFDoc } from '#pravik/pdf/model/CPDFDoc.ts';
import { madeDocument } from '#pravik/pdf/testing/madePdf.ts';
import { openPdf, readPdf } from '#pravik/pdf/testing/openedPdf.ts';
import { checkPdfSignature } from './checkPdfSignature.ts';
import { signatureToBe, signPdf } from './testing/signPdf.ts';

const field = '<< /Type /Annot /Subtype /Widget /FT /Tx /T (name) /Rect [72 600 272 620] /DA (/Helv 12 Tf 0 g) /F 4 >>';
const remark =
  '<< /Type /Annot /Subtype /Highlight /Rect [72 760 172 780] /QuadPoints [72 780 172 780 72 760 172 760] /T (Ann) /Contents (Signed too) /F 4 >>';
/**
 * The value points at object 4, so the signature must get that number; the encrypted test below
 * adds it under 4 again for this reason.
 */
const place = '<< /Type /Annot /Subtype /Widget /FT /Sig /T (signature) /Rect [72 500 272 550] /F 4 /V 4 0 R >>';
const made = madeDocument(
  [{ lines: ['First words'], annotations: [field, remark, place] }, { lines: ['Second'] }],
  [signatureToBe],
);
const file = signPdf(made, 'Ann Example');

/**
 * Reads the signatures out of the bytes and checks them against the same bytes, giving one result
 * per signature in the order in which they were read.
 */
const told = async (bytes: Uint8Array): Promise<unknown[]> =>
  Promise.all(readSignatures(await readPdf(bytes)).map((one) => checkPdfSignature(bytes, one)));
const valid = { signer: 'Ann Example', state: 'valid', isAddedTo: false };

test('a signed PDF file tells who has signed it, and whether it has changed since', async () => {
  expect(await told(file)).toEqual([valid]);
  const changed = file.slice();
  // The G turns "First words" into "Girst words": one byte differs and the length stays. Were the
  // text compressed, findIndex would give -1, nothing would be written and the state would stay
  // valid.
  changed[file.findIndex((_, at) => String.fromCharCode(...file.subarray(at, at + 5)) === 'First')] = 0x47;
  expect(await told(changed)).toEqual([{ ...valid, state: 'invalid' }]);
});

/**
 * Remarks arrive some time after loadLinks, which is not awaited, so this polls until the first
 * page has one. A file without a remark there would fail here.
 */
async function openWithTexts(bytes: Uint8Array): Promise<CPDFDoc> {
  const document = await openPdf(bytes);
  const page = { file: 0, index: 0 };
  document.loadLinks(page);
  await document.readLetters(page);
  await expect.poll(() => document.remarksOf(0).length).toBeGreaterThan(0);
  return document;
}
/**
 * The bytes must be those from which the document was opened, since its changes are applied to
 * them.
 */
const save = async (document: CPDFDoc, bytes: Uint8Array): Promise<Uint8Array> =>
  changePdf(await Pdfium.load(), bytes, document.Viewer.Save(), { keepsSigned: true });
const remarksIn = async (bytes: Uint8Array): Promise<string[]> =>
  (await readPdf(bytes)).getRemarks(0).map(({ text }) => text);

// The second file is rebuilt before it is signed: rebuilding afterwards would move the signed
// bytes.
test.each([
  ['a table', file],
  // The same objects with their places in the newer form.
  ['a stream', signPdf(rebuildPdf(made)!, 'Ann Example')],
])('what people add stands behind what was signed, and goes without a trace; places are in %s', async (_, signed) => {
  const document = await openWithTexts(signed);
  document.GetAllWidgets('name')[0]!.SetValue('Filled in');
  // With text selected and no remark pressed, changeRemark makes a new one. With a pressed remark
  // and null for its text, as further below, it removes that one.
  document.selection.selectAll();
  document.changeRemark('Added later', 'Bob');
  const saved = await save(document, signed);
  expect(Buffer.compare(saved.subarray(0, signed.length), signed)).toBe(0);
  expect(await told(saved)).toEqual([{ ...valid, isAddedTo: true }]);
  expect([await remarksIn(saved), (await readPdf(saved)).getNotes(0).fields[0]!.value]).toEqual([
    ['Signed too', 'Added later'],
    'Filled in',
  ]);

  // Opened from the saved bytes, the remark now comes from the file itself and not from what the
  // first document remembers.
  const again = await openWithTexts(saved);
  again.pressedRemark = again.remarksOf(0).at(-1)!;
  again.changeRemark(null, 'Bob');
  const without = await save(again, saved);
  expect(Buffer.from(without).toString('latin1')).not.toContain('Added later');
  expect([await told(without), await remarksIn(without)]).toEqual([[{ ...valid, isAddedTo: true }], ['Signed too']]);
});

test('what is taken away of a signed file is gone, and so is the signature', async () => {
  const document = await openWithTexts(file);
  // The first remark is the one that was signed. Removing it for good means that signed bytes
  // cannot stay as they were, hence the invalid state.
  [document.pressedRemark = null] = document.remarksOf(0);
  document.changeRemark(null, 'Bob');
  const saved = await save(document, file);
  expect(Buffer.from(saved).toString('latin1')).not.toContain('Signed too');
  expect(await told(saved)).toMatchObject([{ signer: 'Ann Example', state: 'invalid' }]);
  // The removal is undone first, so that the blacked out area alone must break the signature.
  document.Document_Undo();
  document.markAreas(0, [[60, 60, 100, 80]]);
  document.applyRedacts();
  expect(await told(await save(document, file))).toMatchObject([{ state: 'invalid' }]);
});

test('so it is in an encrypted file, which opens with the same passwords afterwards', async () => {
  const pdfium = await Pdfium.load();
  const plain = await readPdf(made);
  plain.pdfium.api.EPDF_SetEncryption(plain.document, 'reader', 'owner', -4);
  // The library writes numbers in its own way.
  const signature = new Map([[4, signatureToBe.replace(/\/M \(.*?\)/, '')]]);
  // Encryption is set before write, and signing comes last, because a signature covers the bytes
  // as they finally stand in the file.
  const signed = signPdf(appendObjects(plain.write(), signature)!, 'Ann Example');
  // Editing works on the unlocked bytes, but the signature belongs to the locked ones. That is why
  // changePdf gets both, with the password that fits.
  const { bytes, rights } = (await pdfMethods.unlock(signed, 'reader'))!;
  const document = await openWithTexts(bytes);
  document.GetAllWidgets('name')[0]!.SetValue('Filled in');
  const saved = await changePdf(pdfium, bytes, document.Viewer.Save(), {
    rights,
    keepsSigned: true,
    locked: { file: signed, password: 'reader' },
  });
  // The comparison is with the locked file, not with the unlocked bytes that were edited.
  expect(Buffer.compare(saved.subarray(0, signed.length), signed)).toBe(0);
  const [found] = await pdfMethods.signatures(saved, 'owner');
  expect(await checkPdfSignature(saved, found!)).toEqual({ ...valid, isAddedTo: true });
  const again = (await pdfMethods.unlock(saved, 'reader'))!;
  expect((await readPdf(again.bytes)).getNotes(0).fields[0]!.value).toBe('Filled in');

  // What is blacked out would still stand in what was signed.
  document.markAreas(0, [[60, 60, 200, 90]]);
  document.applyRedacts();
  const black = await changePdf(pdfium, bytes, document.Viewer.Save(), {
    rights,
    keepsSigned: true,
    locked: { file: signed, password: 'reader' },
  });
  // A file that merely continued the signed one would still hold its first 400 bytes.
  expect(Buffer.from(black).includes(Buffer.from(signed.subarray(0, 400)))).toBe(false);
  expect(await pdfMethods.unlock(black, '')).toBeNull();
  const left = (await pdfMethods.unlock(black, 'owner'))!;
  expect([left.rights, Buffer.from(left.bytes).toString('latin1')]).toEqual([
    null,
    expect.not.stringContaining('First'),
  ]);

  // Without its password it is written anew: nobody has signed that.
  const open = await openWithTexts(bytes);
  open.GetAllWidgets('name')[0]!.SetValue('Open');
  const anew = await changePdf(pdfium, bytes, open.Viewer.Save(), { keepsSigned: true });
  expect((await readPdf(anew)).getNotes(0).fields[0]!.value).toBe('Open');
});
