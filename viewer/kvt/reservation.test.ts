/*
 * Checks that the reservation read from a file accepts the right password and turns down another.
 * Each case builds a small file in memory: a package with a single XML part, an older binary file,
 * or a package converted from one of those. All hold the same password, so one test body serves
 * them all. The last test covers a workbook that merely recommends reading.
 */
import { strToU8, zipSync } from 'fflate';
import { expect, test } from 'vitest';
import { writeCompoundFile } from '#converter/compound/writeCompoundFile.ts';
import { Table } from '#converter/doc/FileInformation.ts';
import { docToPackage } from '#converter/doc/index.ts';
import { makeDoc, u16, wideText } from '#converter/doc/testing/makeDoc.ts';
import { pptToPackage } from '#converter/ppt/index.ts';
import { makePpt } from '#converter/ppt/testing/makePpt.ts';
import { makeXls, record, short } from '#converter/xls/testing/makeXls.ts';
import { HashAlgorithm } from '#pravik/common/base/codes/binary/spreadsheetWorkbook.ts';
import { olderPasswordKey } from '#pravik/common/protection/olderPasswordKey.ts';
import { calculateProtectHash, isPassword, shortHash } from '#pravik/common/protection/passwordHash.ts';
import { readReservation } from './reservation.ts';

const password = 'Größe 1';
/**
 * The salt and the count of 3 must equal those written into the XML below, or the right password
 * would no longer match.
 */
const hashOf = async (text: string): Promise<string | null> =>
  calculateProtectHash(text, 'c2FsdA==', 3, HashAlgorithm['SHA-512']);
const packed = (name: string, text: string): Uint8Array => zipSync({ [name]: strToU8(text) });
const olderText = (): Uint8Array => {
  // Only the last of the 18 strings, at index 17, carries the password. The 18 in the header below
  // must equal their number.
  const names = Array.from({ length: 18 }, (_, place) => wideText(place === 17 ? password : ''));
  return makeDoc({ text: ['a\r'], tables: { [Table.Belongings]: [...u16(0xffff, 18, 0), ...names.flat()] } });
};
const olderSlides = makePpt(undefined, 0, undefined, password);

test.each<[string, () => Promise<Uint8Array>]>([
  [
    'a text',
    async () =>
      packed(
        'word/settings.xml',
        `<w:settings><w:writeProtection w:cryptAlgorithmSid="14" w:cryptSpinCount="3" w:hash="${await hashOf(olderPasswordKey(password))}" w:salt="c2FsdA=="/></w:settings>`,
      ),
  ],
  [
    'a workbook',
    async () =>
      packed(
        'xl/workbook.xml',
        `<workbook><fileSharing userName="Ann" algorithmName="SHA-512" hashValue="${await hashOf(password)}" saltValue="c2FsdA==" spinCount="3"/></workbook>`,
      ),
  ],
  [
    'a presentation',
    async () =>
      packed(
        'ppt/presentation.xml',
        `<p:presentation><p:modifyVerifier cryptAlgorithmSid="14" spinCount="3" saltData="c2FsdA==" hashData="${await hashOf(password)}"/></p:presentation>`,
      ),
  ],
  [
    'an older workbook',
    async () => {
      // The record's header takes 4 bytes and the first short 2, so the hash lies at offset 6,
      // where the reader takes it.
      const sharing = record(0x5b, ...short(0, Number.parseInt(shortHash(password), 16), 0));
      return writeCompoundFile({ Workbook: makeXls([], sharing) });
    },
  ],
  ['an older text', async () => olderText()],
  ['a text made of it', async () => docToPackage(olderText(), () => undefined)],
  ['an older presentation', async () => olderSlides],
  ['a presentation made of it', async () => pptToPackage(olderSlides, () => undefined)],
])('%s tells who may change it', async (_kind, make) => {
  // A missing reservation fails here already, since null cannot be destructured. With `isOfKey`
  // set, the typed password must become its key first, because the hash was made from that.
  const { isOfKey, ...found } = readReservation(await make())!;
  const isRight = (typed: string): Promise<boolean> => isPassword(found, isOfKey ? olderPasswordKey(typed) : typed);
  expect([await isRight(password), await isRight('another')]).toEqual([true, false]);
});

test('a file that is only better read is no reserved one', () => {
  expect(
    readReservation(packed('xl/workbook.xml', '<workbook><fileSharing readOnlyRecommended="1"/></workbook>')),
  ).toBe(null);
});
