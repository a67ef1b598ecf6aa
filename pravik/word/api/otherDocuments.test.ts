import { beforeAll, expect, test } from 'vitest';
import { docxToBinary } from '#converter/docx/index.ts';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { openDocument, p, run, section, table } from '../../../tests/openedDocument.ts';
import { readDocumentPayload } from '../../common/clipboard/documentPayload.ts';
import type { CDocument } from '../document/CDocument.ts';
import { ReviewInfo } from '../properties/ReviewInfo.ts';
import { markDocument } from './otherDocuments.ts';

beforeAll(useFontPack);

interface Version {
  word: string;
  table?: string;
  margin?: number;
  header?: boolean;
  isEmpty?: boolean;
  separator?: string;
}
const author = new ReviewInfo();
author.UserName = 'Ann';

function partsOf({
  word,
  table: format = '',
  margin = 500,
  header = true,
  isEmpty,
  separator,
}: Version): Parameters<typeof openDocument> {
  const box = `<w:r><w:pict><v:rect style="width:100pt;height:30pt"><v:textbox><w:txbxContent>${p(`in ${word} box`)}</w:txbxContent></v:textbox></v:rect></w:pict></w:r>`;
  const note = '<w:r><w:footnoteReference w:id="2"/></w:r>';
  const marked = `<w:bookmarkStart w:id="7" w:name="here"/>${run('text')}<w:bookmarkEnd w:id="7"/>`;
  const body = isEmpty ? '' : `<w:p>${marked}${note}${run(' and')}${box}</w:p>${table(p('cell'), format)}${p('')}`;
  const last = section(header ? '<w:headerReference w:type="default" r:id="header1"/>' : '').replace(
    'w:left="500"',
    `w:left="${margin}"`,
  );
  const line = `<w:footnote w:type="separator" w:id="-1"><w:p><w:r><w:separator/></w:r>${separator ? run(separator) : ''}</w:p></w:footnote>`;
  const footnotes = `${line}<w:footnote w:id="2"><w:p><w:r><w:footnoteRef/></w:r>${run(`a ${word} note`)}</w:p></w:footnote>`;
  return [body, '', last, { footnotes, ...(header && { header1: p(`the ${word} header`) }) }];
}

/** Without empty paragraphs: a header that has come or gone leaves one. */
const textsOf = (document: CDocument): unknown[] => [
  document
    .getAllTexts()
    .flatMap((text) => text.GetAllParagraphs({ All: true }, []))
    .flatMap((paragraph) => paragraph.GetText({ ParaSeparator: '' }) || []),
  document.GetBookmarksManager().getBookmarksByName('here').length,
  document.Footnotes.Separator?.GetText(),
  document.GetFootnotesList().map((note) => note.GetRef()?.GetRun()?.Paragraph?.IsUseInDocument()),
  document.GetAllTables({ All: true }, []).map(({ Pr }) => [Pr.Jc, Pr.PrChange]),
  document.GetFinalSectPr().GetPageMarginLeft().toFixed(1),
];

test.each<[string, Version, Version]>([
  ['a word in all texts', { word: 'old' }, { word: 'new' }],
  ['the look of a table', { word: 'old' }, { word: 'old', table: '<w:jc w:val="right"/>' }],
  ['a margin', { word: 'old' }, { word: 'old', margin: 900 }],
  ['a new header', { word: 'old', header: false }, { word: 'old' }],
  ['an empty document', { word: 'old' }, { word: 'old', isEmpty: true }],
  ['a new text with a note', { word: 'old', isEmpty: true }, { word: 'old' }],
  ['a text above the notes', { word: 'old', separator: 'Notes' }, { word: 'old', separator: 'All notes' }],
  ['a lost header', { word: 'old' }, { word: 'old', header: false }],
])('%s: notes, boxes, headers, tables and sections are compared, too', (_name, own, other) => {
  const [body, , last, parts = {}] = partsOf(other);
  const binary = docxToBinary(
    makeDocx({ body: body + last, parts }),
    { has: () => false, write: () => undefined },
    () => undefined,
  );
  const change = (): CDocument => {
    const document = openDocument(...partsOf(own));
    const payload = readDocumentPayload(binary, document, true)!;
    markDocument(document, payload, { isByWords: true, namePicture: (id) => id }, { author, isCombining: false });
    return document;
  };
  const [accepted, rejected] = [change(), change()];
  accepted.AcceptAllRevisionChanges(true);
  rejected.RejectAllRevisionChanges(true);
  expect([accepted, rejected].map(textsOf)).toEqual(
    [other, own].map((version) => textsOf(openDocument(...partsOf(version)))),
  );
});
