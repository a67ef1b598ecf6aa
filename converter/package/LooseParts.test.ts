import { expect, test } from 'vitest';
import { Types } from '#pravik/common/xml/package/partTypes.ts';
import { SourcePackage } from './SourcePackage.ts';
import { makePackage } from './testing/makePackage.ts';

test.each([
  ['are numbers, by these', ['rId10', 'rId9'], ['rId9', 'rId10']],
  ['are made up, by the names of their parts', ['R9f', 'R1c'], ['R9f', 'R1c']],
])('sheets whose list is lost are in order: those whose ids %s', (_what, [first, second], order) => {
  const links = { [first!]: ['worksheet', 'xl/sheet1.xml'], [second!]: ['worksheet', 'xl/sheet2.xml'] } as const;
  const sheet = { text: '<worksheet/>' };
  const bytes = makePackage({ 'xl/workbook.xml': { text: '', links }, 'xl/sheet1.xml': sheet, 'xl/sheet2.xml': sheet });
  let ids: readonly string[] = [];
  const media = { write: () => undefined, has: () => false };
  new SourcePackage(bytes, media, () => undefined).mainPart(Types.workbook, (idsOf) => {
    ids = idsOf('worksheet');
    return undefined;
  });
  expect(ids).toEqual(order);
});
