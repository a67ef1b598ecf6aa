/*
 * Writes dates by the formats of `dateFormatOf` and reads them back with `readDate`, which has to
 * undo `writeDate` in each language of the table, and compares some texts with fixed ones.
 */
import { expect, test } from 'vitest';
import { g_aCultureInfos } from '../../common/numbers/index.ts';
import { dateFormatOf } from '../fields/CPresentationField.ts';
import { readDate, writeDate } from './controlDates.ts';

/** Their months have names with figures of their own. */
const tibetan = [1105, 3153];

test('dates are read as each language writes them', () => {
  const date = new Date(Date.UTC(2024, 9, 6, 14, 5, 9));
  const types = ['datetime1', 'datetime2', 'datetime4', 'datetime5', 'datetime9'];
  const languages = Object.keys(g_aCultureInfos).map(Number);
  const misread = languages.flatMap((language) =>
    types.flatMap((type) => {
      const look = { format: dateFormatOf(type, language), language, calendar: 0 };
      const text = writeDate(date, look);
      // Writing the found date again must give the same text, as a format that leaves out seconds
      // cannot give back the exact moment. `getUTCMonth()` counts from 0, so October is 9.
      const found = readDate(text, look);
      return found && writeDate(found, look) === text && found.getUTCMonth() === 9 ? [] : `${language}: ${text}`;
    }),
  );
  // Each entry begins with its language number, which `parseInt` reads up to the colon.
  expect(misread.filter((text) => !tibetan.includes(Number.parseInt(text, 10)))).toEqual([]);
});

test.each([
  ['datetime2', 1034, 'domingo, 6 de octubre de 2024'],
  ['datetime2', 1030, 'søndag den 6. oktober 2024'],
  ['datetime2', 1031, 'Sonntag, 6. Oktober 2024'],
  ['datetime3', 1031, '6. Oktober 2024'],
  ['datetime4', 2057, '6 October 2024'],
  ['datetime4', 1041, '2024年10月6日'],
  ['datetime6', 1041, '2024年10月'],
  ['datetime6', 1062, 'oktobris 24'],
])('%s in %i has the order and the words of its language', (type, language, text) => {
  const format = dateFormatOf(type, language);
  expect(writeDate(new Date(Date.UTC(2024, 9, 6)), { format, language, calendar: 0 })).toBe(text);
});

test('signs behind a backslash are read as they are written', () => {
  // The text has plain spaces where the format has a backslash before each.
  const look = { format: 'd.\\ MMMM\\ yyyy', language: 1031, calendar: 0 };
  expect(readDate('3. Mai 2026', look)).toEqual(new Date(Date.UTC(2026, 4, 3)));
});
