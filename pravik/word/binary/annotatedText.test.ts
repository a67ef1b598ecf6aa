/*
 * Sends small documents from docx through the binary form into a `CDocument` and back, then
 * compares the XML that comes out with what went in. The small builders at the top make the
 * markup, and `saved` runs the whole trip and returns a lookup for the parts of the result. The
 * tests cover marks, controls and fields, an inserted simple field, and comments on deleted text.
 */
import { beforeAll, expect, it } from 'vitest';
import { binaryToDocx, docxToBinary } from '#converter/docx/index.ts';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import '../index.ts';
import { ZipArchive } from '../../common/base/zip/ZipArchive.ts';
import { CDocument } from '../document/CDocument.ts';
import { BinaryFileReader } from './BinaryFileReader.ts';
import { BinaryFileWriter } from './BinaryFileWriter.ts';

// Has to run before the tests, since `saved` lays out each document.
beforeAll(useFontPack);

const store = { has: () => false, write: () => undefined };
const run = (text: string): string => `<w:r><w:t>${text}</w:t></w:r>`;
/**
 * Without data the element closes itself; with data, such as the settings of a form field, it
 * wraps them.
 */
const character = (type: string, data = ''): string =>
  `<w:r><w:fldChar w:fldCharType="${type}"${data ? `>${data}</w:fldChar>` : '/>'}</w:r>`;
const field = (code: string, value: string, data = ''): string =>
  `${character('begin', data)}<w:r><w:instrText xml:space="preserve"> ${code} </w:instrText></w:r>${character('separate')}${value}${character('end')}`;
const control = (settings: string, content: string): string =>
  `<w:sdt><w:sdtPr>${settings}</w:sdtPr><w:sdtContent>${content}</w:sdtContent></w:sdt>`;
/**
 * The paragraph id is the comment's id plus one, so comment 0 gets 00000001, the id that
 * `commentsExtended` refers to. The padding gives eight digits only for ids up to 8.
 */
const comment = (id: number, name: string, text: string): string =>
  `<w:comment w:id="${id}" w:author="${name}" w:date="2026-01-02T03:04:05Z" w:initials="${name[0]}"><w:p w14:paraId="0000000${id + 1}">${run(text)}</w:p></w:comment>`;

/** The parts of a document that was opened and saved, without what every writer decides for itself. */
function saved(file: Uint8Array): (name: string) => string {
  const document = new CDocument();
  new BinaryFileReader(document).Read(docxToBinary(file, store, () => undefined));
  document.RecalculateAllAtOnce(true);
  const result = binaryToDocx(
    new BinaryFileWriter(document).GetResult(),
    () => undefined,
    () => undefined,
  );
  const archive = ZipArchive.open(result)!;
  // Section properties and empty property elements go first. The last replacement then strips the
  // root element, with `\1` matching the closing tag to the opening one, so a part can be compared
  // with the bare markup that was put in.
  return (name) =>
    new TextDecoder()
      .decode(archive.getFile(`word/${name}.xml`)!)
      .replace(/<w:sectPr>.*<\/w:sectPr>|<w:pPr><w:rPr\/><\/w:pPr>|<w:rPr\/>/g, '')
      .replaceAll(`<w15:appearance w15:val="boundingBox"/>`, '')
      .replace(/^.*?<w(?:15)?:(body|comments|commentsEx)\b[^>]*>(.*)<\/w(?:15)?:\1>.*$/s, '$2');
}

it('marks, controls and fields are saved as they were opened', () => {
  const form =
    '<w:ffData><w:name w:val="Check1"/><w:enabled/><w:checkBox><w:size w:val="30"/><w:default w:val="0"/><w:checked/></w:checkBox></w:ffData>';
  const list =
    '<w:dropDownList><w:listItem w:value="Choose"/><w:listItem w:displayText="x" w:value="y"/></w:dropDownList>';
  // The two ranges start together but end apart, so each end and reference must find its own
  // comment.
  const commented = `<w:commentRangeStart w:id="0"/><w:commentRangeStart w:id="1"/>${run('one')}<w:commentRangeEnd w:id="0"/><w:r><w:commentReference w:id="0"/></w:r><w:commentRangeEnd w:id="1"/><w:r><w:commentReference w:id="1"/></w:r>`;
  // The second paragraph is spread over two entries: it opens before the check box and closes
  // after the REF field.
  const body = [
    `<w:p><w:bookmarkStart w:id="4" w:name="here"/>${commented}<w:bookmarkEnd w:id="4"/></w:p>`,
    `<w:p><w:permStart w:id="7" w:edGrp="everyone"/>${field('FORMCHECKBOX', '', form)}<w:permEnd w:id="7"/>`,
    `${field('FORMTEXT', run('two'), '<w:ffData><w:textInput/></w:ffData>')}${field('REF here', run('one'))}</w:p>`,
    control(
      '<w:alias w:val="A"/><w:tag w:val="b"/><w:id w:val="12"/><w:lock w:val="sdtLocked"/>',
      `<w:p>${run('block')}${control(`<w:id w:val="13"/>${list}`, run('x'))}</w:p>`,
    ),
    `<w:p>${run('end')}</w:p>`,
  ].join('');
  const comments = comment(0, 'Ann', 'why') + comment(1, 'Bob', 'because');
  // The second entry names the first as its parent, which makes it a reply.
  const commentsExtended =
    '<w15:commentEx w15:paraId="00000001" w15:done="1"/><w15:commentEx w15:paraId="00000002" w15:paraIdParent="00000001" w15:done="1"/>';
  const part = saved(makeDocx({ body, parts: { comments, commentsExtended } }));
  expect(part('document')).toBe(body);
  expect(part('comments')).toBe(comments);
  expect(part('commentsExtended')).toBe(commentsExtended);
});

it('a simple field that somebody has added counts as added from end to end', () => {
  const added = `<w:ins w:id="0" w:author="Ann"><w:fldSimple w:instr="PAGE">${run('1')}</w:fldSimple></w:ins>`;
  const text = saved(makeDocx({ body: `<w:p>${added}</w:p>` }))('document');
  expect(text).toMatch(/^<w:p><w:ins [^>]*><w:r><w:fldChar w:fldCharType="begin"\/>.*<\/w:ins><\/w:p>$/);
  // A single insertion must hold the whole field, not one for each of its runs.
  expect(text.match(/<w:ins /g)).toHaveLength(1);
});

it('the reference of a comment is removed with all of its text, but not with a part', () => {
  const commented = (text: string): string =>
    `<w:commentRangeStart w:id="0"/>${text}<w:commentRangeEnd w:id="0"/><w:r><w:commentReference w:id="0"/></w:r>`;
  // Replacing `w:t>` changes opening and closing tags alike, as both end in it.
  const removed = (content: string): string =>
    `<w:del w:id="0" w:author="Ann">${content.replaceAll('w:t>', 'w:delText>')}</w:del>`;
  const parts = { comments: comment(0, 'Ann', 'why') };
  const save = (text: string): string =>
    saved(makeDocx({ body: `<w:p>${commented(text)}</w:p>`, parts }))('document').replace(/<w:del [^>]*>/g, '<w:del>');
  // The reference was put in outside the deletion, yet must come out inside it, as nothing of the
  // commented text is left.
  expect(save(removed(run('all')))).toMatch(/<w:del>.*<w:commentReference w:id="0"\/><\/w:r><\/w:del><\/w:p>$/);
  // With `some` still standing, the range end and the reference stay behind the deletion.
  expect(save(run('some') + removed(run('more')))).toMatch(/<\/w:del><w:commentRangeEnd .*<\/w:r><\/w:p>$/);
});
