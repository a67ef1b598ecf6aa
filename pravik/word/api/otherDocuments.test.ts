/*
 * Compares two small documents built from markup: one is opened, the other is turned to binary,
 * read as a payload and marked into the first as revisions. The first test then accepts all
 * changes in one copy and rejects them in another, and expects the texts and properties of the
 * other document and of the own one. The second test accepts the changes only and looks at the
 * numbers of headings whose style has another name in the other document.
 */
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

/**
 * What may differ between the two sides of a case; a property left out takes its default in
 * partsOf, so a case names just its difference.
 */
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

/**
 * Gives the arguments of openDocument, which the test either spreads into it or takes apart to
 * build a docx from the same parts.
 */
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
  // An empty version drops the bookmark, note reference, box and table together, while the
  // footnotes part still holds note 2.
  const body = isEmpty ? '' : `<w:p>${marked}${note}${run(' and')}${box}</w:p>${table(p('cell'), format)}${p('')}`;
  // The margin is swapped by exact text, so section() has to write w:left="500"; otherwise each
  // version would silently keep the same margin.
  const last = section(header ? '<w:headerReference w:type="default" r:id="header1"/>' : '').replace(
    'w:left="500"',
    `w:left="${margin}"`,
  );
  const line = `<w:footnote w:type="separator" w:id="-1"><w:p><w:r><w:separator/></w:r>${separator ? run(separator) : ''}</w:p></w:footnote>`;
  const footnotes = `${line}<w:footnote w:id="2"><w:p><w:r><w:footnoteRef/></w:r>${run(`a ${word} note`)}</w:p></w:footnote>`;
  // The header part goes in only together with its reference in the section, so neither stands
  // without the other.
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
  // The section markup goes behind the body when the docx is made, as the last thing in it.
  const [body, , last, parts = {}] = partsOf(other);
  const binary = docxToBinary(
    makeDocx({ body: body + last, parts }),
    { has: () => false, write: () => undefined },
    () => undefined,
  );
  // Marking changes the document in place, so accepting and rejecting each need a freshly opened
  // one.
  const change = (): CDocument => {
    const document = openDocument(...partsOf(own));
    const payload = readDocumentPayload(binary, document, true)!;
    markDocument(document, payload, { isByWords: true, namePicture: (id) => id }, { author, isCombining: false });
    return document;
  };
  const [accepted, rejected] = [change(), change()];
  accepted.AcceptAllRevisionChanges(true);
  rejected.RejectAllRevisionChanges(true);
  // The order matters: accepting must equal the other version, rejecting the own one.
  expect([accepted, rejected].map(textsOf)).toEqual(
    [other, own].map((version) => textsOf(openDocument(...partsOf(version)))),
  );
});

// Without a level in the style, only the w:pStyle of the numbering level ties H2 to the second
// level; the other case states it in the style as well.
test.each(['', '<w:ilvl w:val="1"/>'])(
  'headings of a style with another name are numbered among the others %s',
  (level) => {
    const partsOf = (name: string, second: string): Parameters<typeof openDocument> => {
      const style = (id: string, title: string, more: string): string =>
        `<w:style w:type="paragraph" w:styleId="${id}"><w:name w:val="${title}"/><w:pPr><w:numPr>${more}<w:numId w:val="1"/></w:numPr></w:pPr></w:style>`;
      const levelOf = (index: number, id: string, text: string): string =>
        `<w:lvl w:ilvl="${index}"><w:start w:val="1"/><w:numFmt w:val="decimal"/><w:pStyle w:val="${id}"/><w:lvlText w:val="${text}"/></w:lvl>`;
      const numbering = `<w:abstractNum w:abstractNumId="0"><w:multiLevelType w:val="multilevel"/>${levelOf(0, 'H1', '%1')}${levelOf(1, 'H2', '%1.%2')}</w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num>`;
      const item = (text: string, id: string): string => p(text, `<w:pStyle w:val="${id}"/>`);
      const body = item('One', 'H1') + item('more', 'H2') + item('Two', 'H1') + item(second, 'H2') + item('last', 'H2');
      return [body, '', section(), { styles: style('H1', 'heading 1', '') + style('H2', name, level), numbering }];
    };
    // Both documents use the id H2, but its name differs, so the styles match by id and not by
    // name.
    const document = openDocument(...partsOf('heading 2', 'old'));
    const [body, , last, parts = {}] = partsOf('Kapitel 2', 'something new');
    const store = { has: () => false, write: () => undefined };
    const binary = docxToBinary(makeDocx({ body: body + last, parts }), store, () => undefined);
    const payload = readDocumentPayload(binary, document, true)!;
    markDocument(document, payload, { isByWords: true, namePicture: (id) => id }, { author, isCombining: false });
    document.AcceptAllRevisionChanges(true);
    document.RecalculateAllAtOnce(true);
    const numbers = document.GetAllParagraphs({ All: true }).map((one) => one.GetNumberingText(false));
    // One is 1 and more is 1.1; Two is 2 and starts the lower level again, so the replaced heading
    // is 2.1 and last is 2.2. Were the replaced one counted in a list of its own, last would get
    // 2.1.
    expect(numbers).toEqual(['1', '1.1', '2', '2.1', '2.2']);
  },
);
