import { beforeAll, expect, it } from 'vitest';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import type { Paragraph } from '#pravik/word/paragraph/Paragraph.ts';
import { useFontPack } from '../../tests/fontPack.ts';
import { throughDocument } from '../../tests/lossless/roads.ts';
import { makeDocx } from './testing/makeDocx.ts';

beforeAll(useFontPack);

const r = (text: string): string => `<w:r><w:t xml:space="preserve">${text}</w:t></w:r>`;
const p = (text: string): string => `<w:p>${text}</w:p>`;
const tag = (name: string, held: string): string =>
  `<w:smartTag w:uri="urn:x" w:element="${name}"><w:smartTagPr><w:attr w:name="id" w:val="1"/></w:smartTagPr>${held}</w:smartTag>`;
const data = (name: string, held: string): string =>
  `<w:customXml w:uri="urn:x" w:element="${name}">${held}</w:customXml>`;
const mark = '<w:bookmarkStart w:id="1" w:name="a"/><w:bookmarkEnd w:id="1"/>';

function saved(body: string, edit: (paragraph: Paragraph) => void = () => undefined): string {
  const file = throughDocument(makeDocx({ body }), ({ Content }) => edit(Content[0] as Paragraph));
  const text = new TextDecoder().decode(ZipArchive.open(file)!.getFile('word/document.xml')!);
  return text
    .replace(/^.*<w:body>|<w:sectPr.*$/gs, '')
    .replace(/(<w:t)>/g, '$1 xml:space="preserve">')
    .replace(/ w14:\w+="\w+"|<w:(tblPr|tblGrid|tcPr)>.*?<\/w:\1>|<w:(tblPr|tcPr|tblGrid)\/>/g, '');
}

it.each([
  ['text', p(r('in ') + tag('place', tag('city', r('New') + mark + r(' York')) + r(', NY')) + tag('place', r('Rome')))],
  ['text in links', p(`<w:hyperlink w:anchor="a">${tag('place', r('Rome'))}</w:hyperlink>`)],
  ['blocks', data('a', p(r('1')) + p(r('2'))) + data('a', p(r('3'))) + p(r('4'))],
  [
    'rows and cells',
    `<w:tbl>${data('a', `<w:tr>${data('b', `<w:tc>${p(r('1'))}</w:tc>`)}<w:tc>${p(r('2'))}</w:tc></w:tr>`)}</w:tbl>${p(r('3'))}`,
  ],
])('smart tags and custom XML stand around %s again', (_, body) => {
  expect(saved(body)).toBe(body);
});

it('stay with a text that is parted', () => {
  const body = p(tag('place', r('Rome')));
  const parted = saved(body, (paragraph) =>
    paragraph.CheckRunContent((run) => {
      if (run.Content.length < 2) return false;
      run.cutOut(1, 2).SetBold(true);
      return true;
    }),
  );
  expect(parted).toBe(
    p(tag('place', `${r('R')}<w:r><w:rPr><w:b/></w:rPr><w:t xml:space="preserve">o</w:t></w:r>${r('me')}`)),
  );
});
