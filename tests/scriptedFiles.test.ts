/*
 * Opens DOCX files that embed other files, DOCX or HTML, or leave out sizes, and checks that the
 * result is one ordinary document. Each test writes the XML by hand, packs it with its
 * relationships, opens it and compares the text, notes, sections or sizes. The ids in the outer
 * and the embedded file are often the same on purpose, so that content of one could be mistaken
 * for that of the other.
 */
import { beforeAll, expect, test } from 'vitest';
import { loadOtherKinds } from '#converter/docx/insertedFiles.ts';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import type { ParaComment } from '#pravik/word/annotations/ParaComment.ts';
import type { CTable } from '#pravik/word/table/CTable.ts';
import { useFontPack } from './fontPack.ts';
import { filesOf, open, textOf } from './savedDocument.ts';

// Scripts write the least that a file can hold, and less.

beforeAll(useFontPack);
// Opening is synchronous, so the support for other kinds of files must be loaded before the first
// test.
beforeAll(loadOtherKinds);

const bytes = (text: string): Uint8Array => new TextEncoder().encode(text);

test('files that a document takes in whole are part of its text, with lists and styles of their own', () => {
  const item = (text: string): string =>
    `<w:p><w:pPr><w:pStyle w:val="Own"/><w:numPr><w:ilvl w:val="0"/><w:numId w:val="1"/></w:numPr></w:pPr><w:r><w:t>${text}</w:t></w:r></w:p>`;
  const numbering = (format: string): string =>
    `<w:abstractNum w:abstractNumId="0"><w:lvl w:ilvl="0"><w:start w:val="1"/><w:numFmt w:val="${format}"/><w:lvlText w:val="%1."/></w:lvl></w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num>`;
  const styles = '<w:style w:type="paragraph" w:styleId="Own"><w:name w:val="Own"/><w:rPr><w:b/></w:rPr></w:style>';
  // The embedded file uses list 1 and the style Own just as the outer one does, but with Roman
  // numbers and a definition of the style that the outer file lacks.
  const other = makeDocx({ body: item('there'), parts: { numbering: numbering('upperRoman'), styles } });
  const document = open(
    makeDocx({
      body: `${item('here')}<w:altChunk r:id="page"/><w:altChunk r:id="file"/>${item('again')}`,
      parts: { numbering: numbering('decimal') },
      files: { 'word/page.html': bytes('<p>from a <b>page</b></p>'), 'word/other.docx': other },
      links: { page: ['aFChunk', 'page.html'], file: ['aFChunk', 'other.docx'] },
    }),
  );
  const lines = document.Content.map((one) => (one as typeof one & { GetText(): string }).GetText().trim());
  // The outer list goes on from 1 to 2 across the embedded content, while the embedded list counts
  // for itself and starts at I.
  expect(lines).toEqual(['1.\there', 'from a page', 'I.\tthere', '2.\tagain']);
  const saved = filesOf(document);
  expect(textOf(saved, 'word/styles.xml')).toContain('"Own"');
  // Once taken in, the content is part of the body, so the embedded files must not be saved along
  // with it.
  expect(saved.files.filter((name) => /page|other/.test(name))).toEqual([]);
});

test('cells and headers take in files, too, with their notes and comments', () => {
  const text = (words: string): string => `<w:r><w:t>${words}</w:t></w:r>`;
  // Both files number their note 1 and their comment 0, so the ids have to be told apart when the
  // files are joined.
  const note = '<w:r><w:footnoteReference w:id="1"/></w:r>';
  const footnotes = (words: string): string => `<w:footnote w:id="1"><w:p>${text(words)}</w:p></w:footnote>`;
  const commented = (words: string): string =>
    `<w:p><w:commentRangeStart w:id="0"/>${text(words)}<w:commentRangeEnd w:id="0"/><w:r><w:commentReference w:id="0"/></w:r>${note}</w:p>`;
  const comments = (words: string): string => `<w:comment w:id="0" w:author="A"><w:p>${text(words)}</w:p></w:comment>`;
  // The target is pasted in as it is. A caller can close the quote itself and add a further
  // attribute, as is done below to mark a link as external.
  const linksTo = (id: string, kind: string, target: string): Uint8Array =>
    bytes(
      `<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships"><Relationship Id="${id}" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/${kind}" Target="${target}"/></Relationships>`,
    );
  const link = `<w:hyperlink r:id="own">${text('its remark')}</w:hyperlink>`;
  const other = makeDocx({
    body: commented('there'),
    parts: { footnotes: footnotes('its note'), comments: comments('').replace(text(''), link) },
    files: { 'word/_rels/comments.xml.rels': linksTo('own', 'hyperlink', 'https://its.example" TargetMode="External') },
  });
  const chunk = '<w:altChunk r:id="chunk"/>';
  const cell = `<w:tbl><w:tblPr/><w:tblGrid><w:gridCol w:w="5000"/></w:tblGrid><w:tr><w:tc><w:tcPr/>${chunk}<w:p/></w:tc></w:tr></w:tbl>`;
  const document = open(
    makeDocx({
      body: `${commented('here')}${cell}<w:p/><w:sectPr><w:headerReference w:type="default" r:id="header1"/></w:sectPr>`,
      parts: { footnotes: footnotes('own note'), comments: comments('own remark'), header1: chunk },
      files: {
        'word/other.docx': other,
        'word/page.html': bytes('<p>on top</p>'),
        'word/_rels/header1.xml.rels': linksTo('chunk', 'aFChunk', 'page.html'),
      },
      links: { chunk: ['aFChunk', 'other.docx'] },
    }),
  );
  const [table] = document.GetAllTables();
  expect(table!.Content[0]!.Content[0]!.Content.GetText().trim()).toBe('there');
  expect(document.GetFootnotesList().map((one) => one.GetText().trim())).toEqual(['own note', 'its note']);
  const remarks = Object.entries(document.Comments.GetAllComments());
  expect(remarks.map(([, one]) => one.Data.GetText())).toEqual(['own remark', 'its remark']);
  const cellText = table!.Content[0]!.Content[0]!.Content.GetFirstParagraph()!;
  // Items without a comment id add nothing to the list. The two that remain, the start and the end
  // of the range, must both point to the second comment and not to the outer one with the same id
  // in its file.
  expect(
    cellText.Content.flatMap((item) => ('GetCommentId' in item ? (item as ParaComment).GetCommentId() : [])),
  ).toEqual([remarks[1]![0], remarks[1]![0]]);
  const saved = filesOf(document);
  expect(textOf(saved, 'word/header1.xml')).toContain('on top');
  expect(textOf(saved, 'word/_rels/comments.xml.rels')).toContain('https://its.example');
});

test('the sections of a file keep their pages, and the text before and behind it its own', () => {
  const text = (words: string, format = ''): string =>
    `<w:p><w:pPr>${format}</w:pPr><w:r><w:t>${words}</w:t></w:r></w:p>`;
  const pages = (width: number, more = ''): string =>
    `<w:sectPr>${more}<w:pgSz w:w="${width}" w:h="10000"/><w:pgMar w:top="500" w:bottom="500" w:left="500" w:right="500"/></w:sectPr>`;
  const header = '<w:headerReference w:type="default" r:id="header1"/>';
  // The embedded file has three sections: two end within paragraphs, and the last one is described
  // at the end of its body. The header belongs to the first.
  const other = makeDocx({
    body: text('wide', pages(20000, header)) + text('narrow', pages(5000)) + text('end') + pages(18000),
    parts: { header1: text('on top') },
  });
  const chunk = '<w:altChunk r:id="file"/>';
  const places = (body: string): unknown => {
    const files = { 'word/other.docx': other };
    const document = open(makeDocx({ body, files, links: { file: ['aFChunk', 'other.docx'] } }));
    const section = (one: (typeof document.Content)[number]) => document.SectionsInfo.GetSectPrByElement(one);
    expect(textOf(filesOf(document), 'word/header1.xml')).toContain('on top');
    return document.Content.map((one) => [
      (one as typeof one & { GetText(): string }).GetText().trim(),
      Math.round((section(one).GetPageWidth() * 1440) / 25.4),
    ]);
  };
  const file = [
    ['wide', 20000],
    ['narrow', 5000],
    ['end', 18000],
  ];
  // The text on either side keeps the width of 8000, although the document describes that section
  // just once, at its end. The text before the file therefore needs a section end of its own.
  expect(places(text('before') + chunk + text('behind') + pages(8000))).toEqual([
    ['before', 8000],
    ...file,
    ['behind', 8000],
  ]);
  // With nothing around the file, no empty paragraph may be left before or behind it.
  expect(places(chunk + pages(8000))).toEqual(file);
});

test('columns without any width share the room, and a drawing has the size that the text names', () => {
  const cell = '<w:tc><w:p/></w:tc>';
  // Neither the grid nor the cells give a width. The table is 5670 twentieths of a point wide,
  // about 100 millimetres, so each of the two columns gets 50.
  const table = `<w:tbl><w:tblPr><w:tblW w:w="5670" w:type="dxa"/><w:tblLayout w:type="fixed"/></w:tblPr><w:tblGrid/><w:tr>${cell.repeat(2)}</w:tr></w:tbl>`;
  // The picture has no size in its own properties, so the extent around it counts: at 36000 units
  // to a millimetre, 720000 by 360000 gives 20 by 10.
  const picture =
    '<w:p><w:r><w:drawing><wp:inline><wp:extent cx="720000" cy="360000"/><wp:docPr id="1" name="a"/><a:graphic><a:graphicData uri="p"><pic:pic><pic:nvPicPr><pic:cNvPr id="1" name="a"/><pic:cNvPicPr/></pic:nvPicPr><pic:blipFill><a:blip r:embed="a"/></pic:blipFill><pic:spPr/></pic:pic></a:graphicData></a:graphic></wp:inline></w:drawing></w:r></w:p>';
  const links = { a: ['image', './a.gif'] } as const;
  // The image consists of its signature alone, so no size could be read from it either.
  const document = open(makeDocx({ body: `${table}${picture}`, files: { 'word/a.gif': bytes('GIF89a') }, links }));
  expect((document.Content[0] as CTable).TableGridCalc.map(Math.round)).toEqual([50, 50]);
  const [drawing] = document.GetAllDrawingObjects();
  expect([drawing!.GraphicObj!.extX, drawing!.GraphicObj!.extY]).toEqual([20, 10]);
});
