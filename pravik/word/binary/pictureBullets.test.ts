/*
 * Checks that a picture chosen for one list level is saved as a further picture bullet, that the
 * level refers to it, and that an undo takes both away.
 */
import { beforeAll, expect, test } from 'vitest';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { filesOf, open, textOf } from '../../../tests/savedDocument.ts';

beforeAll(useFontPack);

test('a picture that somebody chooses for a bullet goes into the file beside those that came with it', () => {
  const level = (index: number, more: string): string =>
    `<w:lvl w:ilvl="${index}"><w:numFmt w:val="bullet"/><w:lvlText w:val="x"/>${more}</w:lvl>`;
  const document = open(
    makeDocx({
      body: '<w:p><w:pPr><w:numPr><w:ilvl w:val="1"/><w:numId w:val="1"/></w:numPr></w:pPr><w:r><w:t>a</w:t></w:r></w:p>',
      parts: {
        numbering: `<w:numPicBullet w:numPicBulletId="3"><w:pict><v:shape xmlns:v="urn:schemas-microsoft-com:vml"/></w:pict></w:numPicBullet><w:abstractNum w:abstractNumId="0">${level(0, '<w:lvlPicBulletId w:val="3"/>')}${level(1, '')}</w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num>`,
      },
    }),
  );
  const settings = document.getListSettings(0);
  settings.levels[1]!.put_Image('new.png');
  // The set names level 1 alone, so level 0 has to keep the picture of the file.
  document.setListLevels(settings, new Set([1]));
  const numbers = (): string[][] => {
    const xml = textOf(filesOf(document), 'word/numbering.xml');
    return ['w:numPicBulletId', 'w:lvlPicBulletId w:val'].map((name) =>
      Array.from(xml.matchAll(new RegExp(`${name}="(\\d+)"`, 'g')), ([, id]) => id!),
    );
  };
  // The first row has the pictures that are defined, the second those that levels refer to. Number
  // 3 came with the file, 100 is the new one.
  expect(numbers()).toEqual([
    ['3', '100'],
    ['3', '100'],
  ]);
  // Saving again after the undo must leave no trace of 100, neither as a picture nor in a level.
  document.Document_Undo();
  expect(numbers()).toEqual([['3'], ['3']]);
});
