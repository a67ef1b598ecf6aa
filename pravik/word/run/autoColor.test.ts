/*
 * Opens a one-cell table with a dark fill and checks which automatic colour its first run reports,
 * as the shading of the paragraph or of the letters varies.
 */
import { beforeAll, expect, test } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { openDocument, p, table } from '../../../tests/openedDocument.ts';
import type { ParaRun } from './ParaRun.ts';

beforeAll(useFontPack);

const shade = (fill: string): string => `<w:shd w:val="clear" w:color="auto" w:fill="${fill}"/>`;
const auto = shade('auto');

test.each([
  ['a paragraph without a ground of its own', auto, '', 'white'],
  ['letters without one', '', auto, 'white'],
  ['a light paragraph', shade('FFFFFF'), auto, 'black'],
  ['light letters', auto, shade('FFFF00'), 'black'],
])('text can be read in a dark cell: %s', (_name, paragraph, letters, color) => {
  const cell = `<w:p><w:pPr>${paragraph}</w:pPr><w:r><w:rPr>${letters}</w:rPr><w:t>x</w:t></w:r></w:p>`;
  // The dark fill only gets in if the helper's markup holds this exact empty element.
  const dark = table(cell).replace('<w:tcPr/>', `<w:tcPr>${shade('1F3864')}</w:tcPr>`);
  const [text] = openDocument(dark + p('')).GetAllParagraphs({ All: true });
  // Red alone decides: 255 for white, 0 for black.
  expect((text!.Content[0] as ParaRun).getAutoColor().r).toBe(color === 'white' ? 255 : 0);
});
