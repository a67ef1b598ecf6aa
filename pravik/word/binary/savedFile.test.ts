/*
 * Checks what survives the way from a docx through the binary form into a document and back. The
 * tests build a small file from pieces of markup with makeDocx and open it, often edit it, and
 * then look at the saved XML or at the document opened from it again. Each test has documents of
 * its own, so their order does not matter; the one that sets the global editor puts it back. Fonts
 * are loaded once before all of them, since layout needs them.
 */
import { beforeAll, expect, test } from 'vitest';
import '#pravik/common/index.ts';
import { docxToBinary } from '#converter/docx/index.ts';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { filesOf, nothing, open, save, store, textOf } from '../../../tests/savedDocument.ts';
import {
  c_oKweSectionApplyType,
  section_borders_OffsetFromPage,
  styletype_Paragraph,
} from '../../common/base/codes/binary/documentProperties.ts';
import { border_None, border_Single } from '../../common/base/codes/borders.ts';
import { c_oKweVAnchor, reviewtype_Add } from '../../common/base/codes/textFormatting.ts';
import { setEditor } from '../../common/base/globals.ts';
import { g_dKoef_pt_to_mm } from '../../common/base/units.ts';
import { ZipArchive } from '../../common/base/zip/ZipArchive.ts';
import { CreateSolidFillRGB } from '../../common/format/fills/createFill.ts';
import { CGradFill } from '../../common/format/fills/fillKinds.ts';
import { CKweWatermarkProperties, c_oKweWatermarkType } from '../../common/format/interface/CKweWatermarkProperties.ts';
import { CreateKweColorByIndex, CreateKweColorCustom } from '../../common/format/interface/kwe_CColor.ts';
import { getColorSchemeByIdx } from '../../common/format/theme/userColorSchemes.ts';
import { CDocumentBorder } from '../../common/formatting/CDocumentBorder.ts';
import { ReviewInfo } from '../../common/formatting/ReviewInfo.ts';
import { createShape, createTextArt } from '../../common/shapes/create/createShape.ts';
import type { CShape } from '../../common/shapes/objects/CShape.ts';
import type { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import { CDocument } from '../document/CDocument.ts';
import { textColor } from '../document/commands/documentFormatting.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import { CStyle } from '../styles/CStyle.ts';
import type { CTable } from '../table/CTable.ts';
import { BinaryFileReader, UnknownBinaryError } from './BinaryFileReader.ts';

beforeAll(useFontPack);

/**
 * Makes a paragraph with one run. An empty look gives no w:pPr at all, and the letters go in as
 * they are, so they must be valid XML.
 */
const text = (letters: string, look = ''): string =>
  `<w:p>${look && `<w:pPr>${look}</w:pPr>`}<w:r><w:t>${letters}</w:t></w:r></w:p>`;

test('a damaged binary is refused, and never opens as an empty document', () => {
  const whole = docxToBinary(makeDocx({ body: text('one') + text('two') }), store, nothing);
  const header = 'DOCY;v2;'.length;
  // Each case works on a copy, so that one byte at a time is wrong and the whole file stays intact
  // for the next.
  const altered = (at: number, value: number): Uint8Array => {
    const bytes = whole.slice();
    bytes[at] = value;
    return bytes;
  };
  // The header is followed by a length in decimal digits that ends with a semicolon. The position
  // of that semicolon is the number of digits, and the data starts one byte behind it.
  const length = new TextDecoder().decode(whole.subarray(header, header + 12)).indexOf(';');
  // The main table's length, its first item, and the length of that.
  const start = header + length + 1;
  // The cases are a file cut short by three bytes, a letter where the digits of the length begin,
  // and a large byte inside each of two lengths in the data.
  for (const bytes of [
    whole.slice(0, whole.length - 3),
    altered(header, 'x'.charCodeAt(0)),
    altered(start + 2, 0x7f),
    altered(start + 7, 0x7f),
  ])
    expect(() => new BinaryFileReader(new CDocument()).Read(bytes)).toThrow(UnknownBinaryError);
});

test('what is read while another document tracks changes is none', () => {
  const first = open(makeDocx({ body: '<w:p><w:r><w:t>one</w:t></w:r></w:p>' }));
  first.TrackRevisions = true;
  // The global editor now points to the first document, which tracks changes, while the second one
  // is read.
  setEditor({ WordControl: { m_oLogicDocument: first } } as never);
  try {
    const second = open(save(first));
    // If reading counted as editing, the text of the second document would be marked as inserted.
    expect(textOf(filesOf(second), 'word/document.xml')).not.toContain('<w:ins');
    // Reading may not switch off tracking in the first document either.
    expect(first.IsTrackRevisions()).toBe(true);
  } finally {
    // The editor is global, so it is reset even when an expectation fails; otherwise later tests
    // would run with this document.
    setEditor(null);
  }
});

test('a file keeps its styles, lists and settings, and gets those that came into use', () => {
  const level = (index: number, more: string): string => `<w:lvl w:ilvl="${index}">${more}</w:lvl>`;
  const document = open(
    makeDocx({
      body:
        text('one', '<w:pStyle w:val="Own"/><w:numPr><w:ilvl w:val="0"/><w:numId w:val="7"/></w:numPr>') + text('two'),
      parts: {
        styles:
          '<w:latentStyles w:defQFormat="0"/><w:style w:type="paragraph" w:styleId="Own"><w:name w:val="Own"/></w:style>',
        numbering: `<w:abstractNum w:abstractNumId="3"><w:name w:val="Mine"/>${level(0, '<w:numFmt w:val="custom" w:format="001, 002, 003, ..."/><w:lvlText w:val="%1"/>')}${level(1, `<w:numFmt w:val="custom" w:format="x, y"/>${'<w:lvlText w:val="%2"/>'.repeat(2)}`)}</w:abstractNum><w:num w:numId="7"><w:abstractNumId w:val="3"/></w:num>`,
        settings:
          '<w:defaultTabStop w:val="500"/><w:footnotePr><w:numFmt w:val="lowerRoman"/></w:footnotePr><w:compat><w:growAutofit/></w:compat><w:decimalSymbol w:val=","/>',
      },
    }),
  );
  // The format comes from the settings of the file, and the section, which has none of its own,
  // has to give the same.
  expect(document.Footnotes.FootnotePr.NumFormat).toBe(document.SectPr.GetFootnoteNumFormat());
  // The file has no such style; it is one that the document brings along, and it comes into use
  // here.
  const heading = document.Styles!.GetStyleIdByName('heading 1')!;
  (document.Content[1] as Paragraph).Style_Add(heading);
  // The unit is millimetres: 25.4 mm are one inch, or 1440 twips, in place of the 500 of the file.
  document.Settings.DefaultTab = 25.4;
  const saved = filesOf(document);
  const names = (part: string, element: string): string[] =>
    Array.from(
      textOf(saved, `word/${part}.xml`).matchAll(new RegExp(`<w:${element}\\b[^>]*w:(?:val|format)="([^"]*)"`, 'g')),
      ([, name]) => name!,
    );
  // The file's own style stays first. Behind it come the heading and the styles saved along with
  // it, but not the others that the document knows.
  expect(names('styles', 'name')).toEqual(['Own', 'Normal', 'heading 1', 'Heading 1 Char', 'Default Paragraph Font']);
  expect(textOf(saved, 'word/styles.xml')).toContain('<w:latentStyles w:defQFormat="0"/>');
  expect(names('numbering', 'name')).toEqual(['Mine']);
  // Level 1 came with its text twice and is saved with it once.
  expect(names('numbering', 'lvlText')).toEqual(['%1', '%2']);
  expect(textOf(saved, 'word/numbering.xml').match(/w:format="[^"]*"/g)).toEqual([
    'w:format="001, 002, 003, ..."',
    'w:format="x, y"',
  ]);
  // The list had two levels and still has two; it is not filled up to nine.
  expect(textOf(saved, 'word/numbering.xml').match(/<w:lvl /g)).toHaveLength(2);
  const settings = textOf(saved, 'word/settings.xml');
  expect(settings).toContain('<w:defaultTabStop w:val="1440"/>');
  expect(settings).toContain('<w:footnotePr><w:numFmt w:val="lowerRoman"/>');
  expect(settings).toMatch(/<w:compat>.*<w:growAutofit\/>.*<w:decimalSymbol w:val=","\/>/s);
});

test('a new style does not take the name that the file has for another one', () => {
  const styles = '<w:style w:type="paragraph" w:styleId="Titre"><w:name w:val="Title"/></w:style>';
  const document = open(makeDocx({ body: text('one', '<w:pStyle w:val="Titre"/>') + text('two'), parts: { styles } }));
  // The new style has as its name what the file uses as the id of another one. If it were saved
  // under that id, both paragraphs would point to the same style.
  const own = document.Styles!.Add(new CStyle('Titre', null, null, styletype_Paragraph));
  (document.Content[1] as Paragraph).Style_Add(own);
  const saved = open(save(document));
  const names = saved.Content.map((element) => saved.Styles!.GetName((element as Paragraph).Style_Get()!));
  expect(names).toEqual(['Title', 'Titre']);
});

test('a list with more levels than there are is saved with those that there are', () => {
  // Levels run from 0 to 8, so 9, 12 and the largest 32-bit number do not exist. The override
  // below names level 9 as well.
  const levels = [0, 8, 9, 12, 2_147_483_647].map((level) => `<w:lvl w:ilvl="${level}"><w:start w:val="2"/></w:lvl>`);
  const numbering = `<w:abstractNum w:abstractNumId="0">${levels.join('')}</w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/><w:lvlOverride w:ilvl="9">${levels[2]}</w:lvlOverride></w:num>`;
  const body = text('one', '<w:numPr><w:ilvl w:val="12"/><w:numId w:val="1"/></w:numPr>');
  const saved = filesOf(open(makeDocx({ body, parts: { numbering } })));
  const found = [...textOf(saved, 'word/numbering.xml').matchAll(/w:ilvl="([^"]*)"/g)].map(([, level]) => level);
  // Levels 1 to 7 were not in the file and are filled in, while those above 8 are gone.
  expect(found).toEqual(['0', '1', '2', '3', '4', '5', '6', '7', '8']);
  // The paragraph asked for level 12 and is held to the last one, 8.
  expect(textOf(saved, 'word/document.xml')).toContain('<w:ilvl w:val="8"/>');
});

test('a list that was taken back is not in the file, those that the file had are', () => {
  const level = '<w:lvl w:ilvl="0"><w:start w:val="1"/><w:numFmt w:val="decimal"/><w:lvlText w:val="%1."/></w:lvl>';
  const numbering = `<w:abstractNum w:abstractNumId="0">${level}</w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num>`;
  const document = open(makeDocx({ body: text('one'), parts: { numbering } }));
  // Saves anew at each call and counts the opening tags. The blank at the end of a tag matters:
  // without it, w:num would also match w:numFmt, and w:abstractNum would match w:abstractNumId.
  const lists = (): number[] =>
    ['<w:abstractNum ', '<w:num '].map((tag) => textOf(filesOf(document), 'word/numbering.xml').split(tag).length - 1);
  document.SwitchList('bullet');
  // The bullet adds a definition and a list that refers to it; undo must remove both from the
  // file, and redo bring both back.
  expect(lists()).toEqual([2, 2]);
  document.Document_Undo();
  expect(lists()).toEqual([1, 1]);
  document.Document_Redo();
  expect(lists()).toEqual([2, 2]);
});

// Without w:start the first number is 0, not 1, so the paragraph shows "0.".
test('a level that does not say where it begins counts from 0', () => {
  const level = '<w:lvl w:ilvl="0"><w:numFmt w:val="decimal"/><w:lvlText w:val="%1."/></w:lvl>';
  const numbering = `<w:abstractNum w:abstractNumId="0">${level}</w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num>`;
  const body = text('one', '<w:numPr><w:ilvl w:val="0"/><w:numId w:val="1"/></w:numPr>');
  const [paragraph] = open(makeDocx({ body, parts: { numbering } })).Content as Paragraph[];
  expect(paragraph!.GetNumberingText(false)).toBe('0.');
});

// An anchor that is named counts as it is. Without one, a given height is measured from the
// margin, while a table with neither goes with the text.
test.each([
  ['w:vertAnchor="text" w:tblpY="300"', c_oKweVAnchor.Text],
  ['w:tblpY="300"', c_oKweVAnchor.Margin],
  ['', c_oKweVAnchor.Text],
])('a table that floats with %j counts its height from there', (place, anchor) => {
  const cell = '<w:tc><w:p/></w:tc>';
  const body = `<w:tbl><w:tblPr><w:tblpPr w:horzAnchor="margin" ${place}/></w:tblPr><w:tblGrid/><w:tr>${cell}</w:tr></w:tbl><w:p/>`;
  expect((open(makeDocx({ body })).Content[0] as CTable).PositionV.RelativeFrom).toBe(anchor);
});

// List 5 is not defined, while the style puts its paragraphs into list 1. The first paragraph
// therefore has a list and the second has none.
test('a paragraph that names a list which is not there is in none, not in that of its style', () => {
  const numbering =
    '<w:abstractNum w:abstractNumId="0"><w:lvl w:ilvl="0"/></w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num>';
  const styles =
    '<w:style w:type="paragraph" w:styleId="Own"><w:name w:val="Own"/><w:pPr><w:numPr><w:numId w:val="1"/></w:numPr></w:pPr></w:style>';
  const own = '<w:pStyle w:val="Own"/>';
  const body = text('one', own) + text('two', `${own}<w:numPr><w:numId w:val="5"/></w:numPr>`);
  const isListed = (document: CDocument): boolean[] =>
    (document.Content as Paragraph[]).map((paragraph) => Boolean(paragraph.GetNumPr()));
  const document = open(makeDocx({ body, parts: { numbering, styles } }));
  expect(isListed(document)).toEqual([true, false]);
  // The saved file has to say that the second paragraph is in no list. If its number were just
  // left out, it would take list 1 from its style when opened again.
  expect(isListed(open(save(document)))).toEqual([true, false]);
});

// The section refers to both headers, but neither w:titlePg nor the setting for even pages is
// there, so at first nothing shows them. They have to be read all the same.
test('headers that are not shown are there once somebody wants them', () => {
  const references = ['first', 'even'].map(
    (kind, index) => `<w:headerReference w:type="${kind}" r:id="header${index + 1}"/>`,
  );
  const document = open(
    makeDocx({
      body: `${text('one')}<w:sectPr>${references.join('')}</w:sectPr>`,
      parts: { header1: text('on the first page'), header2: text('on even pages') },
    }),
  );
  document.SectPr.Set_TitlePage(true);
  // Pages get their headers during layout, so it has to run after the title page is switched on.
  document.RecalculateAllAtOnce(true);
  expect(document.HdrFtr.Pages[0]?.Header?.Content.GetText().trim()).toBe('on the first page');
  // There is just one page and even headers are still off, so this one is asked of the section
  // instead of a page.
  const even = document.SectPr.GetHdrFtr(true, false, true)?.Content as CDocumentContentBase;
  expect(even.GetText().trim()).toBe('on even pages');
});

test('a footer of several sections is there once, with what was changed and moved in it', () => {
  const section = '<w:sectPr><w:footerReference w:type="default" r:id="footer1"/></w:sectPr>';
  const change = (id: number, more = ''): string => `w:id="${id}" w:author="Ann" w:date="2024-05-06T07:08:00Z"${more}`;
  const moved = `<w:moveToRangeStart ${change(5, ' w:name="m"')}/><w:moveTo ${change(6)}><w:r><w:t>old</w:t></w:r></w:moveTo><w:moveToRangeEnd w:id="5"/>`;
  const footer1 = `<w:p><w:ins ${change(4)}><w:r><w:t>new</w:t></w:r></w:ins>${moved}<w:del ${change(7)}><w:r><w:delText>x</w:delText></w:r></w:del></w:p>`;
  // Three sections refer to the same footer: two that end with a paragraph and the last one of the
  // document.
  const body = `<w:p><w:pPr>${section}</w:pPr></w:p>`.repeat(2) + text('end') + section;
  const document = open(makeDocx({ body, parts: { footer1 } }));
  const names = ZipArchive.open(save(document))!.files;
  // The pattern would also find a second copy or a file of relations for the footer, and neither
  // may be there.
  expect(names.filter((name) => /footer/.test(name))).toEqual(['word/footer1.xml']);
});

test('a drawing of an older program stays as it is until somebody changes it', () => {
  const shape =
    '<v:shape type="#_x0000_t202" style="width:100pt;height:50pt"><v:textbox><w:txbxContent><w:p><w:r><w:t>in it</w:t></w:r></w:p></w:txbxContent></v:textbox></v:shape>';
  const document = open(makeDocx({ body: `<w:p><w:r><w:pict>${shape}</w:pict></w:r></w:p>` }));
  // As long as nothing was edited, the old markup comes back letter by letter.
  expect(textOf(filesOf(document), 'word/document.xml')).toContain(`<w:pict>${shape}</w:pict>`);
  const [drawing] = document.GetAllDrawingObjects();
  const content = drawing!.GraphicObj!.getDocContent!() as CDocumentContentBase;
  // Changing the text inside makes the kept markup out of date, so the shape is now written in the
  // newer form and w:pict is gone.
  (content.Content[0] as Paragraph).MakeSingleRunParagraph().AddText('new');
  const saved = textOf(filesOf(document), 'word/document.xml');
  expect(saved).not.toContain('<w:pict>');
  expect(saved).toMatch(/<wps:txbx>.*<w:t>new<\/w:t>/);
});

test('a new drawing gets a number and a name in the file, and its letters keep the look that was chosen', () => {
  const document = open(makeDocx({ body: text('one') }));
  const place = { x: 50, y: 50, width: 80, height: 20 };
  document.runAction(0, () => {
    document.addFloatingDrawings([createTextArt('Art', place, true), createShape('ellipse', place, true)]);
    const [run] = document.GetAllDrawingObjects().at(-1)!.GetAllDocContents()[0]!.GetFirstParagraph()!.Content;
    const fill = CreateSolidFillRGB(18, 52, 86);
    // The colour 18, 52, 86 is 123456 in hexadecimal. 204 of 255 is 80 percent opaque, while the
    // file counts what shows through: 20 percent, written as 20000.
    fill.setTransparent(204);
    (run as ParaRun).Set_TextFill(fill);
  });
  const saved = textOf(filesOf(document), 'word/document.xml');
  const numbers = Array.from(saved.matchAll(/<wp:docPr id="(\d+)" name="[^"]+"/g), ([, id]) => id);
  // Both drawings have a number of their own, and neither is 0; the pattern asks for a name that
  // is not empty as well.
  expect([new Set(numbers).size, numbers.includes('0')]).toEqual([2, false]);
  expect(saved).toMatch(/<w14:srgbClr w14:val="123456"><w14:alpha w14:val="20000"/);
  // For programs that know no such letters.
  expect(saved).toContain('<w:color w:val="123456"/>');
});

test('a box that was drawn by hand still grows with its text when its file is opened again', () => {
  const document = open(makeDocx({ body: text('one') }));
  const box = createShape('rect', { x: 50, y: 50, width: 80, height: 20 }, true);
  // The size drawn by hand is set on the shape before it is saved, and has to come back with the
  // same numbers.
  box.drawnSize = { extX: 80, extY: 20 };
  document.runAction(0, () => document.addFloatingDrawings([box]));
  const [drawing] = open(save(document)).GetAllDrawingObjects();
  expect((drawing!.GraphicObj as unknown as CShape).drawnSize).toEqual({ extX: 80, extY: 20 });
});

test('the colour of the paper, lines around the pages and a watermark are in the file, and come back', () => {
  const document = open(makeDocx({ body: text('one') }));
  const record = new CKweWatermarkProperties();
  record.put_Type(c_oKweWatermarkType.Text);
  record.put_Text('DRAFT');
  document.RecalculateAllAtOnce(true);
  document.setWatermark(record);
  document.setPageColor(CreateKweColorCustom(255, 238, 221));
  // The distance is given as 24 points but held in millimetres, about 8.47.
  const Top = Object.assign(new CDocumentBorder(), { Value: border_Single, Space: 24 * g_dKoef_pt_to_mm });
  document.SetPageBorders(c_oKweSectionApplyType.All, { Top, OffsetFrom: section_borders_OffsetFromPage });
  const file = save(document);
  const files = ZipArchive.open(file)!;
  // 255, 238, 221 is FFEEDD in hexadecimal.
  expect(textOf(files, 'word/document.xml')).toMatch(/<w:background w:color="FFEEDD"\/>.*<w:pgBorders[^>]*><w:top /);
  // Word shows the colour of the paper only if this setting is there, so the colour alone would
  // not be enough.
  expect(textOf(files, 'word/settings.xml')).toContain('<w:displayBackgroundShape');
  const again = open(file);
  again.RecalculateAllAtOnce(true);
  expect(again.getPageColor()).toMatchObject({ r: 255, g: 238, b: 221 });
  expect(again.getWatermarkProps().Text).toBe('DRAFT');
  // Only the upper line was set; the one below comes back as a border of kind none.
  expect(again.SectPr.Borders).toMatchObject({ Top: { Value: border_Single }, Bottom: { Value: border_None } });
});

test('colours that are none of the theme are in the file, for text and for lines', () => {
  const document = open(makeDocx({ body: text('one') }));
  document.SelectAll();
  document.FormatText(textColor(CreateKweColorCustom(255, 0, 0)));
  // What textColor gives for a run is spread into a border here, since both hold their colour in
  // the same fields.
  const look = { Value: border_Single, ...textColor(CreateKweColorCustom(0, 0, 255)) };
  document.SetPageBorders(c_oKweSectionApplyType.All, { Top: Object.assign(new CDocumentBorder(), look) });
  expect(textOf(filesOf(document), 'word/document.xml')).toMatch(
    /<w:r><w:rPr><w:color w:val="FF0000"\/>.*<w:pgBorders[^>]*><w:top w:color="0000FF"/,
  );
});

test('a colour of the theme has a plain one beside it, for programs without the theme', () => {
  const document = open(makeDocx({ body: text('one') }));
  document.SelectAll();
  // This index stands for the second accent without tint or shade, so w:val is the plain colour
  // that the theme has for it.
  document.FormatText(textColor(CreateKweColorByIndex(30)));
  expect(textOf(filesOf(document), 'word/document.xml')).toContain(
    '<w:r><w:rPr><w:color w:val="C0504D" w:themeColor="accent2"/>',
  );
});

test('after the theme was changed, the plain colours and fonts beside its own are the new ones', () => {
  const look =
    '<w:rFonts w:ascii="Cambria" w:hAnsi="Cambria" w:asciiTheme="minorHAnsi" w:hAnsiTheme="minorHAnsi"/><w:color w:val="2F5496" w:themeColor="accent1" w:themeShade="BF"/>';
  const fill = '<w:shd w:val="clear" w:color="auto" w:fill="D9E2F3" w:themeFill="accent1" w:themeFillTint="33"/>';
  const body = `<w:p><w:pPr>${fill}</w:pPr><w:r><w:rPr>${look}</w:rPr><w:t>a</w:t></w:r></w:p>`;
  const document = open(makeDocx({ body }));
  // Collects values in the order of the file: fill, font, colour of the letters. Six hexadecimal
  // digits or a capitalised word match, so "clear", "auto" and the names of theme colours are
  // passed over.
  const plain = (): string[] => {
    const text = textOf(filesOf(document), 'word/document.xml');
    return Array.from(text.matchAll(/w:(?:fill|val|ascii)="([0-9A-F]{6}|[A-Z][a-z]+)"/g), ([, one]) => one!);
  };
  // Before any change of the theme, the values of the file are written as they were.
  expect(plain()).toEqual(['D9E2F3', 'Cambria', '2F5496']);
  document.changeTheme((theme) => {
    theme.changeColorScheme(getColorSchemeByIdx(3)!);
    // The fonts are changed in a copy which is then set, so the scheme that the theme had until
    // now stays untouched.
    const fonts = theme.themeElements.fontScheme.createDuplicate();
    fonts.minorFont.setLatin('Georgia');
    theme.setFontScheme(fonts);
  });
  // All three follow the new theme: the fill and the letters with their tint and shade worked out
  // from its first accent, and the font from its minor one.
  expect(plain()).toEqual(['DAE0EF', 'Georgia', '374C80']);
  document.Document_Undo();
  expect(plain()).toEqual(['D9E2F3', 'Cambria', '2F5496']);
});

test('a gradient behind the pages is painted, and stays in the file until another colour is chosen', () => {
  const behind =
    '<v:background fillcolor="#ff0000"><v:fill type="gradient" color2="#0000ff" angle="0" focus="50%"/></v:background>';
  const background = `<w:background w:color="FF0000">${behind}</w:background>`;
  const parts = { settings: '<w:displayBackgroundShape/>' };
  const document = open(makeDocx({ body: text('one'), background, parts }));
  expect(document.Background?.getFill(document)?.fill).toBeInstanceOf(CGradFill);
  // Only the painting uses a gradient made from the old markup; the file gets that markup back
  // unchanged.
  expect(textOf(filesOf(document), 'word/document.xml')).toContain(background);
  document.setPageColor(CreateKweColorCustom(255, 238, 221));
  // The chosen colour replaces the whole background: the element is closed at once, with no
  // v:background left inside.
  expect(textOf(filesOf(document), 'word/document.xml')).toContain('<w:background w:color="FFEEDD"/>');
  document.Document_Undo();
  expect(textOf(filesOf(document), 'word/document.xml')).toContain(background);
});

test('an edit that tracked nothing in the end is no change in the file', () => {
  const document = open(makeDocx({ body: text('one') }));
  const paragraph = document.Content[0] as Paragraph;
  // The run is marked as added but holds no text. Without anything in it there is no insertion to
  // tell of, so no w:ins may appear.
  const empty = paragraph.createRun();
  empty.SetReviewTypeWithInfo(reviewtype_Add, ReviewInfo.now());
  paragraph.AddToContent(0, empty);
  expect(textOf(filesOf(document), 'word/document.xml')).not.toContain('<w:ins');
});

test('a symbol stands in its font, and the text beside it in its own', () => {
  const run = '<w:r><w:rPr><w:b/></w:rPr><w:t>a</w:t><w:sym w:font="Wingdings" w:char="F0FC"/><w:t>b</w:t></w:r>';
  const [paragraph] = open(makeDocx({ body: `<w:p>${run}</w:p>` })).Content as Paragraph[];
  // The one run of the file becomes three, because the symbol needs another font than the letters
  // around it. The run that ends the paragraph is left out here.
  const runs = (paragraph!.Content as ParaRun[]).filter((run) => !run.IsParaEndRun());
  // All three stay bold, and the font of the symbol does not pass to the text behind it.
  expect(runs.map(({ Pr }) => [Pr.RFonts.Ascii?.Name, Pr.Bold])).toEqual([
    [undefined, true],
    ['Wingdings', true],
    [undefined, true],
  ]);
});

test('signs of a symbol font are saved as such, also among other letters of their run', () => {
  const fonts = '<w:rPr><w:rFonts w:ascii="Wingdings" w:hAnsi="Wingdings"/></w:rPr>';
  // The same kind of sign in deleted text, which is written by w:delText and has to stay inside
  // its w:del.
  const struck = `<w:del w:id="1" w:author="Ann"><w:r>${fonts}<w:delText>\uf029</w:delText></w:r></w:del>`;
  const body = `<w:p><w:r>${fonts}<w:t xml:space="preserve">\uf028 \uf02aa</w:t></w:r>${struck}</w:p>`;
  const saved = textOf(filesOf(open(makeDocx({ body }))), 'word/document.xml');
  const sign = (code: string): string => `<w:sym w:font="Wingdings" w:char="${code}"/>`;
  const blank = '<w:t xml:space="preserve"> </w:t>';
  // The signs become w:sym elements with their codes, while the blank and the "a" between and
  // behind them stay text. The blank needs xml:space, or it would be lost.
  expect(saved).toContain(`${sign('F028')}${blank}${sign('F02A')}<w:t xml:space="preserve">a</w:t>`);
  expect(saved).toContain(`${sign('F029')}</w:r></w:del>`);
  // The saved paragraph, put into a new file, must give the same text as the first one, although
  // its signs are now written in another way.
  expect((open(makeDocx({ body: saved.match(/<w:p>.*<\/w:p>/s)![0] })).Content[0] as Paragraph).GetText()).toBe(
    (open(makeDocx({ body })).Content[0] as Paragraph).GetText(),
  );
});

test('a text box behind a symbol in one run stands in that, and its text in the box', () => {
  const box = `<wps:wsp><wps:cNvSpPr txBox="1"/><wps:spPr/><wps:txbx><w:txbxContent>${text('in')}</w:txbxContent></wps:txbx><wps:bodyPr/></wps:wsp>`;
  const drawing = `<w:drawing><wp:inline><wp:extent cx="360000" cy="360000"/><wp:docPr id="1" name="b"/><a:graphic><a:graphicData uri="http://schemas.microsoft.com/office/word/2010/wordprocessingShape">${box}</a:graphicData></a:graphic></wp:inline></w:drawing>`;
  const run = `<w:r><w:sym w:font="Wingdings" w:char="F0FC"/>${drawing}<w:t>behind</w:t></w:r>`;
  const saved = textOf(filesOf(open(makeDocx({ body: `<w:p>${run}</w:p>` }))), 'word/document.xml');
  // The pattern lists the tags, the symbol and the texts in the order of the file. The box has to
  // open and close between the symbol and "behind", with just "in" inside it.
  expect(saved.match(/<\/?w:(txbxContent|drawing)>|F0FC|[^>]+(?=<\/w:t>)/g)).toEqual([
    ...['F0FC', '<w:drawing>', '<w:txbxContent>', 'in', '</w:txbxContent>', '</w:drawing>', 'behind'],
  ]);
});

test('a box is saved as large as its text needs, and as the file had it once the text is so again', () => {
  const look = '<a:xfrm><a:off x="0" y="0"/><a:ext cx="720000" cy="720000"/></a:xfrm><a:prstGeom prst="rect"/>';
  // The box has a fixed size of 720000 units, which is 2 cm, but a:spAutoFit says that it follows
  // its text.
  const box = `<wps:wsp><wps:cNvSpPr txBox="1"/><wps:spPr>${look}</wps:spPr><wps:txbx><w:txbxContent>${text('in')}</w:txbxContent></wps:txbx><wps:bodyPr><a:spAutoFit/></wps:bodyPr></wps:wsp>`;
  const drawing = `<w:drawing><wp:inline><wp:extent cx="720000" cy="720000"/><wp:docPr id="1" name="b"/><a:graphic><a:graphicData uri="http://schemas.microsoft.com/office/word/2010/wordprocessingShape">${box}</a:graphicData></a:graphic></wp:inline></w:drawing>`;
  const document = open(makeDocx({ body: `<w:p><w:r>${drawing}</w:r></w:p>` }));
  // Reads the height from the saved file, inside withGrownBoxes. The width stays 720000, which is
  // how the pattern finds the right size.
  const height = (): number =>
    document.withGrownBoxes(() =>
      Number(/<a:ext cx="720000" cy="(\d+)"/.exec(textOf(filesOf(document), 'word/document.xml'))![1]),
    );
  // Each call is one step for undo and puts the letters in place of those that were there.
  const type = (letters: string): boolean =>
    document.edit(0, () => {
      const [content] = document.GetAllDrawingObjects()[0]!.GetAllDocContents();
      (content!.Content[0] as Paragraph).MakeSingleRunParagraph().AddText(letters);
    });
  // Nobody has touched the text, so the height is that of the file, although one line needs less,
  // as the single letter below shows.
  expect(height()).toBe(720_000);
  type('many words '.repeat(20));
  expect(height()).toBeGreaterThan(2_000_000);
  type('i');
  expect(height()).toBeLessThan(720_000);
  // Two steps lead back to the text of the file, and with it to the height of the file instead of
  // a measured one.
  document.Document_Undo();
  document.Document_Undo();
  expect(height()).toBe(720_000);
  document.Document_Redo();
  expect(height()).toBeGreaterThan(2_000_000);
  document.Document_Undo();
  // Edits that do not concern the box must not make it take a measured height either.
  for (const color of [1, 2]) document.setPageColor(CreateKweColorCustom(color, 0, 0));
  expect(height()).toBe(720_000);
  type('many words '.repeat(20));
  // After the other edits, undo and redo still have to switch between the two heights.
  document.Document_Undo();
  document.Document_Redo();
  expect(height()).toBeGreaterThan(2_000_000);
});

test('text behind an equation that is wider than the page begins the next line', () => {
  // The size counts in half points, so 9016 is 4508 points, many times the width of a page.
  const wide = '<m:r><w:rPr><w:sz w:val="9016"/></w:rPr></m:r>';
  const equation = `<m:oMath><m:sSubSup><m:sub>${wide}</m:sub></m:sSubSup></m:oMath>`;
  const body = `<w:p><w:hyperlink>${equation}<w:dir/></w:hyperlink></w:p>`;
  const [paragraph] = open(makeDocx({ body })).Content as Paragraph[];
  // The equation cannot be broken and fills the first line alone; what follows it needs a second
  // one.
  expect(paragraph!.Lines).toHaveLength(2);
});

test('rules of older programs that nobody here follows stay when others change', () => {
  const settings =
    '<w:compat><w:noLeading/><w:ulTrailSpace/><w:compatSetting w:name="own" w:uri="urn:x" w:val="3"/></w:compat>';
  const document = open(makeDocx({ body: text('one'), parts: { settings } }));
  // Turning off the one rule that the document knows changes the settings, so they cannot simply
  // be copied from the file.
  document.Settings.UlTrailSpace = false;
  const saved = textOf(filesOf(document), 'word/settings.xml');
  // The two other entries have to be there still, in their order; further ones may stand between
  // them.
  expect(saved).toMatch(/<w:compat><w:noLeading\/>.*<w:compatSetting w:name="own" w:uri="urn:x" w:val="3"\/>/);
  expect(saved).not.toContain('ulTrailSpace');
});

test('a bookmark that has moved with its text is saved under its name once, and both places have it again', () => {
  const who = 'w:id="1" w:author="B"';
  const marked = (id: number): string =>
    `<w:bookmarkStart w:id="${id}" w:name="here"/><w:r><w:t>x</w:t></w:r><w:bookmarkEnd w:id="${id}"/>`;
  // Moved text is in the file twice, deleted in one place and inserted in the other, so the
  // bookmark "here" is there twice too.
  const body = `<w:p><w:del ${who}>${marked(5)}</w:del></w:p><w:p><w:ins ${who}>${marked(6)}</w:ins></w:p>`;
  const saved = save(open(makeDocx({ body })));
  const names = textOf(ZipArchive.open(saved)!, 'word/document.xml').match(/w:name="[^"]*"/g);
  // A name may stand for one place only. The inserted text keeps it, and the deleted one gets a
  // prefix.
  expect(names).toEqual(['w:name="_Left_here"', 'w:name="here"']);
  const document = open(saved);
  // Rejecting brings back the deleted text and drops the inserted one. The bookmark must then be
  // found at the old place under its plain name, without the prefix.
  document.RejectAllRevisionChanges(true);
  const manager = document.GetBookmarksManager();
  expect(manager.GetBookmarkText(manager.GetBookmarkByName('here')!)).toBe('x');
});
