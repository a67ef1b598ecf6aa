import { bench, describe } from 'vitest';
import { binaryToDocx, docxToBinary } from './index.ts';
import { makeDocx } from './testing/makeDocx.ts';

// A phone opens a document of a few hundred pages while a person waits: 1,000 paragraphs take some 30 ms on a desk.

const paragraph =
  '<w:p><w:pPr><w:pStyle w:val="Body"/><w:spacing w:after="120"/><w:jc w:val="both"/></w:pPr><w:r><w:rPr><w:rFonts w:ascii="Arial" w:hAnsi="Arial"/><w:sz w:val="22"/></w:rPr><w:t xml:space="preserve">The quick brown fox jumps over the lazy dog, </w:t></w:r><w:r><w:rPr><w:b/></w:rPr><w:t>again and again.</w:t></w:r></w:p>';
const file = makeDocx({ body: paragraph.repeat(1000) });
const store = { has: () => false, write: () => undefined };
const binary = docxToBinary(file, store, () => undefined);

describe('1,000 paragraphs', () => {
  bench('from a file', () => void docxToBinary(file, store, () => undefined));
  bench(
    'into a file',
    () =>
      void binaryToDocx(
        binary,
        () => undefined,
        () => undefined,
      ),
  );
});
