/*
 * Checks that a workbook opened from xlsx parts lists the usual font, the font of a cell's format
 * and the font of a run inside a text.
 */
import { expect, test } from 'vitest';
import { g_StyleCache } from '../styles/StyleCache.ts';
import { openXlsx } from '../testing/files.ts';

test('a workbook opens with the faces that its cells show, and no others', () => {
  // The cache is shared, and getSeenFaces goes through all its formats, so earlier ones would add
  // faces.
  g_StyleCache.Clear();
  const font = (name: string, marks = ''): string => `<font>${marks}<sz val="11"/><name val="${name}"/></font>`;
  const styles = `<fonts>${font('Calibri')}${font('Georgia', '<b/><i/>')}</fonts><fills><fill/></fills><borders><border/></borders><cellXfs><xf/><xf fontId="1" applyFont="1"/></cellXfs>`;
  const pieces = '<is><r><t>plain, </t></r><r><rPr><b/><rFont val="Verdana"/></rPr><t>bold</t></r></is>';
  const sheet = `<sheetData><row r="1"><c r="A1" s="1"><v>1</v></c><c r="B1" t="inlineStr">${pieces}</c></row></sheetData>`;
  const faces = openXlsx({ styles, sheet }).getSeenFaces();
  expect(faces.map(({ name, style }) => `${name} ${style}`).sort()).toEqual(['Calibri 0', 'Georgia 3', 'Verdana 1']);
});
