import { beforeAll, expect, test } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { openDocument, section } from '../../../tests/openedDocument.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { CRunFootnoteReference } from './elements/noteReferences.ts';

beforeAll(useFontPack);

test.each([
  ['upperRoman', 'I II'],
  ['chicago', '* †'],
  ['decimalEnclosedCircle', '① ②'],
  ['none', '1 2'],
])('references to notes are written as the section says: %s', (format, expected) => {
  const ids = [2, 3];
  const references = ids.map((id) => `<w:r><w:footnoteReference w:id="${id}"/></w:r>`).join('');
  const footnotes = ids.map((id) => `<w:footnote w:id="${id}"><w:p/></w:footnote>`).join('');
  const last = section(`<w:footnotePr><w:numFmt w:val="${format}"/></w:footnotePr>`);
  const document = openDocument(`<w:p>${references}</w:p>`, '', last, { footnotes });
  const shown: string[] = [];
  (document.Content[0] as Paragraph).CheckRunContent(({ Content }) => {
    for (const element of Content)
      if (element instanceof CRunFootnoteReference) shown.push(element.private_GetString());
    return false;
  });
  expect(shown.join(' ')).toBe(expected);
});
