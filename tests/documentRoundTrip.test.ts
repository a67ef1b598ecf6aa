/*
 * Takes documents through the converter and the editor and back, and checks that what they hold
 * survives. Each test makes a .docx, turns it into the binary form, reads that into a CDocument,
 * and then edits, saves or opens it again. Some checks look at the model, others at the XML in the
 * saved package, where the way of writing matters. The fonts have to be there before the first
 * document opens, since opening also lays it out.
 */
import { beforeAll, expect, it } from 'vitest';
import { binaryToDocx, docxToBinary } from '#converter/docx/index.ts';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { c_oKwePageOrientation } from '#pravik/common/base/codes/binary/documentProperties.ts';
import { setHistory } from '#pravik/common/base/globals.ts';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { CHistory } from '#pravik/common/history/CHistory.ts';
import { BinaryFileReader } from '#pravik/word/binary/BinaryFileReader.ts';
import { BinaryFileWriter } from '#pravik/word/binary/BinaryFileWriter.ts';
import { CDocument } from '#pravik/word/document/CDocument.ts';
import '#pravik/word/index.ts';
import { CDocumentColor } from '#pravik/common/formatting/CDocumentColor.ts';
import type { Paragraph } from '#pravik/word/paragraph/Paragraph.ts';
import type { ParaRun } from '#pravik/word/run/ParaRun.ts';
import { useFontPack } from './fontPack.ts';

beforeAll(useFontPack);

/**
 * Says that it has nothing and drops what it is given, which will do here because these documents
 * hold no pictures.
 */
const store = { has: () => false, write: () => undefined };

function open(file: Uint8Array): CDocument {
  const document = new CDocument();
  new BinaryFileReader(document).Read(docxToBinary(file, store, () => undefined));
  // Lays the document out at once, so that tests can go on to move the cursor to the end of a
  // line.
  document.RecalculateAllAtOnce(true);
  return document;
}

const save = (document: CDocument): Uint8Array =>
  binaryToDocx(
    new BinaryFileWriter(document).GetResult(),
    () => undefined,
    () => undefined,
  );

/** What a reader sees of the document, piece by piece. */
function describeDocument(document: CDocument): string[] {
  // Needs at least one paragraph in each, and describes the first alone.
  const headers = document.SectPr.GetAllHdrFtrs().map(
    (one) => `header ${one.Content.GetAllParagraphs(undefined, [])[0]!.GetText().trim()}`,
  );
  const paragraphs = document.GetAllParagraphs({ All: true }).map((paragraph) => {
    // The alignment comes from the compiled properties, whereas bold and size below come from what
    // a run itself sets.
    const { Jc } = paragraph.Get_CompiledPr2(false).ParaPr;
    // Leaves out the run for the end of the paragraph. A run that sets nothing still gives an
    // empty piece, so the division into runs is compared too: two plain runs show as "/".
    const runs = paragraph.Content.filter((item) => !item.IsRun() || !item.IsParaEndRun()).map((item) => {
      const { Bold = false, FontSize } = (item as { Pr?: { Bold?: boolean; FontSize?: number } }).Pr ?? {};
      return `${Bold ? 'bold ' : ''}${FontSize ?? ''}`;
    });
    // For the heading below this gives "Report 2026 [2] bold 18": centred is 2, and the file
    // counts sizes in half points, so 36 there is 18 here.
    return `${paragraph.GetText().trim()} [${Jc}] ${runs.join('/')}`;
  });
  return [...headers, ...paragraphs, ...document.Footnotes.getList().map((note) => `note ${note.GetText().trim()}`)];
}

/**
 * The two numbers differ on purpose: a paragraph names list 7, which leads to definition 3.
 * Starting at 4 in Roman capitals, its first label is "IV)".
 */
const list = `<w:abstractNum w:abstractNumId="3"><w:lvl w:ilvl="0"><w:start w:val="4"/><w:numFmt w:val="upperRoman"/><w:lvlText w:val="%1)"/></w:lvl></w:abstractNum>
  <w:num w:numId="7"><w:abstractNumId w:val="3"/></w:num>`;
/**
 * The id has to be the one that a footnoteReference in the body names, 5 in this test.
 */
const note = (id: number, text: string): string =>
  `<w:footnote w:id="${id}"><w:p><w:r><w:footnoteRef/></w:r><w:r><w:t>${text}</w:t></w:r></w:p></w:footnote>`;
const cell = (text: string): string =>
  `<w:tc><w:tcPr><w:tcW w:w="2400" w:type="dxa"/></w:tcPr><w:p><w:r><w:t>${text}</w:t></w:r></w:p></w:tc>`;
/**
 * The name header1 must match the key of that part in the test below. Lengths are in twentieths of
 * a point, so the two cells of 2400 fill the table's 4800.
 */
const body = `
  <w:p><w:pPr><w:jc w:val="center"/></w:pPr><w:r><w:rPr><w:b/><w:sz w:val="36"/></w:rPr><w:t>Report</w:t></w:r></w:p>
  <w:p><w:pPr><w:numPr><w:ilvl w:val="0"/><w:numId w:val="7"/></w:numPr></w:pPr><w:r><w:t xml:space="preserve">First point</w:t></w:r>
    <w:r><w:footnoteReference w:id="5"/></w:r></w:p>
  <w:tbl><w:tblPr><w:tblW w:w="4800" w:type="dxa"/></w:tblPr><w:tblGrid><w:gridCol w:w="2400"/><w:gridCol w:w="2400"/></w:tblGrid>
    <w:tr>${cell('left')}${cell('right')}</w:tr></w:tbl>
  <w:p><w:r><w:t>End</w:t></w:r></w:p>
  <w:sectPr><w:headerReference w:type="default" r:id="header1"/><w:pgSz w:w="8000" w:h="9000"/><w:pgMar w:left="700" w:right="700" w:top="900" w:bottom="900"/></w:sectPr>`;

it('an edited document keeps all that it had when it is saved and opened again', () => {
  const parts = { numbering: list, footnotes: note(5, 'See below'), header1: '<w:p><w:r><w:t>Top</w:t></w:r></w:p>' };
  const document = open(makeDocx({ body, parts }));
  // The history begins only after opening, so that undoing goes back to the document as it was
  // read and no further.
  setHistory(new CHistory(document));
  document.MoveCursorToStartOfDocument();
  document.MoveCursorToEndOfLine();
  document.EnterText(' 2026');
  // Splitting at the end of the heading hands its centring, bold and size on to the new paragraph,
  // as the third expected line shows.
  document.AddNewParagraph();
  document.EnterText('by Ann');
  const edited = describeDocument(document);
  // The list has to match in length as well, so a paragraph lost or added anywhere fails here,
  // even where only part of a text is given.
  expect(edited).toEqual([
    'header Top',
    'Report 2026 [2] bold 18',
    'by Ann [2] bold 18',
    expect.stringContaining('First point'),
    expect.stringContaining('left'),
    expect.stringContaining('right'),
    expect.stringContaining('End'),
    expect.stringContaining('note'),
  ]);
  const saved = open(save(document));
  expect(describeDocument(saved)).toEqual(edited);
  // The page is 8000 twips wide: 8000 / 1440 * 25.4 = 141.11 mm.
  expect(saved.SectPr.GetPageWidth()).toBeCloseTo(141.1, 1);

  // Three edits were made, so three steps back must leave the heading without the year.
  document.Document_Undo();
  document.Document_Undo();
  document.Document_Undo();
  expect(document.Content[0]!.GetText().trim()).toBe('Report');
});

it('a marker keeps its colour, also one that files do not know', () => {
  const grey = '<w:shd w:val="clear" w:color="auto" w:fill="CCCCCC"/>';
  const run = (look = ''): string => `<w:r><w:rPr>${look}</w:rPr><w:t>text</w:t></w:r>`;
  let document = open(makeDocx({ body: `<w:p>${run('<w:b/>')}${run('<w:i/>')}${run(grey)}</w:p>` }));
  // Gives "marker,shading" for each of the three runs, with nothing in place of a missing colour.
  // It reads the variable anew at each call, so it follows the document when that is opened again.
  const colors = (): string[] => {
    const [paragraph] = document.GetAllParagraphs({ All: true });
    return (paragraph!.Content.slice(0, 3) as ParaRun[]).map(({ Pr: { HighLight, Shd } }) =>
      [HighLight, Shd?.Fill].map((color) => (color ? (color as CDocumentColor).ToHexColor() : '')).join(),
    );
  };
  const marked = (document.Content[0] as Paragraph).Content as ParaRun[];
  // Three cases: orange has no name among the highlights of the format, so it is written as
  // shading; cyan has one; the third is nearly red, on a run whose shading is already taken by
  // grey, so the name of the nearest colour must do.
  marked[0]!.Set_HighLight(new CDocumentColor(255, 128, 0));
  marked[1]!.Set_HighLight(new CDocumentColor(0, 255, 255));
  marked[2]!.Set_HighLight(new CDocumentColor(250, 5, 5));
  const text = new TextDecoder().decode(ZipArchive.open(save(document))!.getFile('word/document.xml')!);
  // The s flag lets the dots run over line breaks, and the order of the pieces ties each to its
  // run.
  expect(text).toMatch(
    /<w:b\/><w:shd [^>]*w:fill="FF8000"[^>]*\/>.*<w:highlight w:val="cyan"\/>.*<w:highlight w:val="red"\/>/s,
  );
  document = open(save(document));
  // Orange comes back as a marker and not as shading. The third has become pure red, FA0505 to
  // FF0000, and its grey is untouched.
  expect(colors()).toEqual(['FF8000,', '00FFFF,', 'FF0000,CCCCCC']);
  // A second round must change nothing more, not even the colour that was rounded in the first.
  document = open(save(document));
  expect(colors()).toEqual(['FF8000,', '00FFFF,', 'FF0000,CCCCCC']);
});

it('the comment on a document keeps its lines, whose ends are written in letters', () => {
  const bytes = (text: string): Uint8Array => new TextEncoder().encode(text);
  const kinds = 'http://schemas.openxmlformats.org';
  // The package's relations are given whole, since the core properties are found through them.
  const files = {
    '_rels/.rels': bytes(
      `<Relationships xmlns="${kinds}/package/2006/relationships"><Relationship Id="rId1" Type="${kinds}/officeDocument/2006/relationships/officeDocument" Target="word/document.xml"/><Relationship Id="rId2" Type="${kinds}/package/2006/relationships/metadata/core-properties" Target="docProps/core.xml"/></Relationships>`,
    ),
    'docProps/core.xml': bytes(
      `<cp:coreProperties xmlns:cp="${kinds}/package/2006/metadata/core-properties" xmlns:dc="http://purl.org/dc/elements/1.1/"><dc:description>one_x000d_\r\ntwo</dc:description></cp:coreProperties>`,
    ),
  };
  const document = open(makeDocx({ body: '<w:p/>', files }));
  // An XML parser reads the plain CR LF as LF alone, so the CR in the result can come only from
  // the one written in letters.
  expect(document.information.Core?.description).toBe('one\r\ntwo');
  const saved = ZipArchive.open(save(document))!.getFile('docProps/core.xml')!;
  // The line feed is written as a character reference and the carriage return in letters again, so
  // neither depends on how a parser treats line ends.
  expect(new TextDecoder().decode(saved)).toContain('>one_x000d_&#10;two<');
});

it('paper of another size no longer has the number by which printers know the old one', () => {
  const document = open(makeDocx({ body: '<w:p/><w:sectPr><w:pgSz w:w="11906" w:h="16838" w:code="9"/></w:sectPr>' }));
  const { SectPr: section } = document;
  // Saves the document afresh at each call, so it shows the section as it is at that moment.
  const written = (): string =>
    /<w:pgSz[^>]*>/.exec(new TextDecoder().decode(ZipArchive.open(save(document))!.getFile('word/document.xml')!))![0];
  // Turning the page leaves the paper the same, 210 by 297 mm, so its number stays. The size set
  // next, 8.5 by 11 inches, is other paper.
  section.SetOrientation(c_oKwePageOrientation.PageLandscape, true);
  expect(written()).toContain('w:code="9"');
  section.SetPageSize(215.9, 279.4);
  expect(written()).not.toContain('w:code');
});
