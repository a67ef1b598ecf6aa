/*
 * Opens generated Word files and presentations that contain elements, attributes or parts the
 * program has no model for, edits them and compares the saved XML with what went in. Most tests
 * follow one path: a package is made, converted to the binary form, read into a document, changed,
 * written back and searched as text. Some content must come back letter for letter, some must
 * follow the edit, and some must disappear once the thing it stands for has changed. Since the
 * comparisons work on strings, helpers first strip what plays no part.
 */
import { beforeAll, expect, test } from 'vitest';
import { binaryToDocx, docxToBinary } from '#converter/docx/index.ts';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { makePackage } from '#converter/package/testing/makePackage.ts';
import { binaryToPptx, pptxToBinary } from '#converter/pptx/index.ts';
import { setHistory } from '#pravik/common/base/globals.ts';
import { g_dKoef_twips_to_mm } from '#pravik/common/base/units.ts';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { CreateSolidFillRGB } from '#pravik/common/format/fills/createFill.ts';
import { CHistory } from '#pravik/common/history/CHistory.ts';
import { PresentationReader } from '#pravik/slide/binary/PresentationReader.ts';
import { PresentationWriter } from '#pravik/slide/binary/PresentationWriter.ts';
import { CPresentation } from '#pravik/slide/model/CPresentation.ts';
import type { CDocument } from '#pravik/word/document/CDocument.ts';
import type { Paragraph } from '#pravik/word/paragraph/Paragraph.ts';
import '#pravik/slide/index.ts';
import { edit } from './editing.ts';
import { useFontPack } from './fontPack.ts';
import { filesOf, nothing, open, save, store, textOf } from './savedDocument.ts';

// What nobody here models stays where it was, through edits that copy what it stands on.

beforeAll(useFontPack);

/** The body without the last section and without empty lists. */
const bodyOf = (document: CDocument): string =>
  textOf(filesOf(document), 'word/document.xml')
    .replace(/^.*<w:body>|<w:sectPr>.*$/gs, '')
    // The formatting of the marks that end paragraphs plays no part here.
    .replace(/<w:rPr>(?:(?!<w:rPr>).)*<\/w:rPr>(?=<\/w:pPr>)|<w:rPr\/>/g, '')
    .replaceAll('<w:pPr></w:pPr>', '');

const text = (letters: string): string => `<w:t>${letters}</w:t>`;
/**
 * The letter 漢 with the reading "kan" above it. The tests below expect the program to treat it as
 * the letter itself and still to save the whole element.
 */
const ruby = `<w:ruby><w:rubyPr><w:rubyAlign w:val="center"/></w:rubyPr><w:rt><w:r>${text('kan')}</w:r></w:rt><w:rubyBase><w:r>${text('漢')}</w:r></w:rubyBase></w:ruby>`;

// Each row is a title and a body. The body is input and expected output at once, so it has to be
// written just as the program saves it, including the order of attributes and children.
test.each([
  [
    'attributes and children between others',
    '<w:p><w:pPr><w:keepNext/><w:odd w:val="1"/><w:jc w:val="center" w:far="x"/></w:pPr></w:p>',
  ],
  ['values that nobody knows', '<w:p><w:pPr><w:jc w:val="slanted"/></w:pPr></w:p>'],
  ['names of a foreign namespace', '<w:p q:mood="good" xmlns:q="urn:q"><w:pPr><q:note xmlns:q="urn:q"/></w:pPr></w:p>'],
  ['a text with its reading above it', `<w:p><w:r>${text('a')}${ruby}${text('b')}</w:r></w:p>`],
  ['an unknown element between runs', `<w:p><w:r>${text('a')}</w:r><w:odd w:id="1"/><w:r>${text('b')}</w:r></w:p>`],
  [
    'an unknown element between paragraphs',
    `<w:p><w:r>${text('a')}</w:r></w:p><w:odd/><w:p><w:r>${text('b')}</w:r></w:p>`,
  ],
])('%s come back', (_name, body) => {
  // Strict equality also catches unknown content that survives but moves to another place among
  // its siblings.
  expect(bodyOf(open(makeDocx({ body })))).toBe(body);
});

// The closing element has to follow the last w:num, so a list that is added later must be put in
// front of it.
test('what ends the lists of a file stands behind new ones, too', () => {
  const end = '<w:numIdMacAtCleanup w:val="1"/>';
  const numbering = `<w:abstractNum w:abstractNumId="0"/><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num>${end}`;
  const document = open(makeDocx({ body: '<w:p/>', parts: { numbering } }));
  document.SwitchList('number');
  // Two w:num elements are expected, the one from the file and the one of the new list, then the
  // end element directly before the closing tag. The space after w:num keeps w:numId and
  // w:numbering from being counted.
  expect(textOf(filesOf(document), 'word/numbering.xml')).toMatch(new RegExp(`(<w:num .*){2}${end}</w:numbering>`));
});

// The level has a start and a text pattern but no w:numFmt. In the pattern, %1 takes the count of
// the first level, so two items give "1." and "2.".
test('items of a list that does not say how it counts have plain numbers', () => {
  const numbering =
    '<w:abstractNum w:abstractNumId="0"><w:lvl w:ilvl="0"><w:start w:val="1"/><w:lvlText w:val="%1."/></w:lvl></w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num>';
  const body = '<w:p><w:pPr><w:numPr><w:ilvl w:val="0"/><w:numId w:val="1"/></w:numPr></w:pPr></w:p>'.repeat(2);
  const { Content } = open(makeDocx({ body, parts: { numbering } }));
  expect((Content as Paragraph[]).map((one) => one.GetNumberingText())).toEqual(['1.', '2.']);
});

// 4294967295 is the largest unsigned 32-bit number and would turn into -1 if it were stored as a
// signed one. The indent of -5 beside it does need a sign, so the two values can't be handled
// alike.
test('a list of an older program keeps its space, which may be the largest number that there is', () => {
  const legacy = '<w:legacy w:legacy="1" w:legacyIndent="-5" w:legacySpace="4294967295"/>';
  const numbering = `<w:abstractNum w:abstractNumId="0"><w:lvl w:ilvl="0">${legacy}</w:lvl></w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num>`;
  const document = open(makeDocx({ body: '<w:p/>', parts: { numbering } }));
  expect(textOf(filesOf(document), 'word/numbering.xml')).toContain(legacy);
});

test('formatting takes what it does not know along, and text that differs in it stays apart', () => {
  // Both looks are bold and differ in nothing but the unknown w:depth. If that were left out of
  // the comparison of formatting, the two runs could be joined and one depth lost.
  const look = (depth: number): string => `<w:rPr><w:b/><w:depth w:val="${depth}"/></w:rPr>`;
  const body = `<w:p><w:pPr><w:odd/></w:pPr><w:r>${look(1)}${text('one')}</w:r><w:r>${look(2)}${text('two')}</w:r></w:p>`;
  const document = open(makeDocx({ body }));
  document.MoveCursorToStartOfDocument();
  // One step to the right puts the cursor between "o" and "ne", so the new paragraph splits the
  // first run.
  document.MoveCursorRight(false, false);
  document.AddNewParagraph();
  // Both halves of the split run keep depth 1, and both paragraphs carry the unknown w:odd. The
  // second run moves along untouched.
  expect(bodyOf(document)).toBe(
    `<w:p><w:pPr><w:odd/></w:pPr><w:r>${look(1)}${text('o')}</w:r></w:p>` +
      `<w:p><w:pPr><w:odd/></w:pPr><w:r>${look(1)}${text('ne')}</w:r><w:r>${look(2)}${text('two')}</w:r></w:p>`,
  );
});

test('content in another format is shown as its letters, deleted like one and brought back', () => {
  const body = `<w:p><w:r>${text('a')}${ruby}${text('b')}</w:r></w:p>`;
  const document = open(makeDocx({ body }));
  // The base letter counts as text, while its reading "kan" does not appear.
  expect(document.Content[0]!.GetText().trim()).toBe('a漢b');
  // From the end one step to the left: the cursor now stands between the element and "b", so
  // removing backwards hits the element and no ordinary letter.
  document.MoveCursorToEndPos();
  document.MoveCursorLeft(false, false);
  // That undo brings back what stood there is part of it.
  expect(
    edit(
      () => void document.Remove(-1),
      () => bodyOf(document),
    ),
  ).toBe(`<w:p><w:r>${text('ab')}</w:r></w:p>`);
});

test('letters that get another look take their reading along', () => {
  // The two sizes are in half-points, and the reading has half the size of its base, 10 to 20. The
  // test relies on this ratio.
  const [small, letters] = [
    ruby.replace('</w:rubyPr>', '<w:hps w:val="10"/><w:hpsBaseText w:val="20"/></w:rubyPr>'),
    text('漢'),
  ];
  const body = `<w:p><w:r>${small}</w:r></w:p>`;
  const document = open(makeDocx({ body }));
  document.SelectAll();
  // 30 points are 60 half-points for the base, and the reading keeps its ratio: 60 × 10 / 20 = 30.
  document.FormatText({ FontSize: 30 });
  const saved = bodyOf(document);
  expect(saved).toContain('<w:hps w:val="30"/><w:hpsBaseText w:val="60"/>');
  // The new size must also stand in the run inside w:rubyBase. The size for complex scripts may
  // accompany it or not.
  expect(saved).toMatch(
    new RegExp(`<w:rubyBase><w:r><w:rPr><w:sz w:val="60"/>(<w:szCs w:val="60"/>)?</w:rPr>${letters}`),
  );
  document.Document_Undo();
  // Undo has to bring back the sizes 10 and 20 in the element and take the size out of the inner
  // run again.
  expect(bodyOf(document)).toBe(body);
});

test('parts stay for as long as something refers to them, under names that nothing new gets', () => {
  // The unknown element between the paragraphs refers to the part "other" by its id. This
  // reference is what keeps the part in the file.
  const body = `<w:p><w:r>${text('a')}</w:r></w:p><w:odd r:id="other"/><w:p><w:r>${text('b')}</w:r></w:p>`;
  // The part settings.xml deliberately has a name that the program wants for a part of its own.
  const files = {
    'word/other.html': new TextEncoder().encode('<p>text</p>'),
    'word/settings.xml': new TextEncoder().encode('<odd/>'),
    'word/twin.xml': new TextEncoder().encode('<odd/>'),
  };
  // Each id leads to a type and a target. Nothing in the body names "unread" or "twin"; they hang
  // on the document by their relationship alone.
  const links = {
    other: ['odd', 'other.html'],
    unread: ['oddity', 'settings.xml'],
    twin: ['stylesWithEffects', 'twin.xml'],
  } as const;
  const document = open(makeDocx({ body, files, links }));
  const saved = filesOf(document);
  expect(textOf(saved, 'word/other.html')).toBe('<p>text</p>');
  expect(textOf(saved, 'word/settings.xml')).toBe('<odd/>');
  // The foreign part keeps its name, and the program's own settings move to one with a digit
  // behind it. If both had the same name, one would overwrite the other.
  expect(textOf(saved, 'word/_rels/document.xml.rels')).toMatch(
    /oddity" Target="settings.xml".*settings" Target="settings\d/s,
  );
  // Being linked does not save every part: one of the type stylesWithEffects is dropped on saving,
  // while the unknown type "oddity" stays.
  expect(saved.files).not.toContain('word/twin.xml');
  // Between the two paragraphs the unknown element has position 1 in the content. With it goes the
  // last reference to other.html, and the part must go too.
  document.RemoveFromContent(1, 1);
  expect(filesOf(document).files).not.toContain('word/other.html');
});

/**
 * The least that a master, a layout or a slide needs to hold drawings. The optional content is put
 * behind the properties of the group.
 */
const tree = (content = ''): string =>
  `<p:cSld><p:spTree><p:nvGrpSpPr><p:cNvPr id="1" name=""/><p:cNvGrpSpPr/><p:nvPr/></p:nvGrpSpPr><p:grpSpPr/>${content}</p:spTree></p:cSld>`;
/**
 * The Choice refers to the ink part, and the Fallback is a picture for programs that can't show
 * ink. Its offset of 360000 is 10 mm, at 36000 units to the millimetre.
 */
const ink = `<mc:AlternateContent><mc:Choice Requires="p14"><p:contentPart r:id="ink"/></mc:Choice><mc:Fallback><p:pic><p:nvPicPr><p:cNvPr id="2" name="Ink"/><p:cNvPicPr/><p:nvPr/></p:nvPicPr><p:blipFill><a:blip/></p:blipFill><p:spPr><a:xfrm><a:off x="360000" y="0"/><a:ext cx="360000" cy="360000"/></a:xfrm></p:spPr></p:pic></mc:Fallback></mc:AlternateContent>`;

/** A presentation of one slide, with ink on it and a part that nobody here reads. */
function openSlides(drawing = ink): CPresentation {
  // Presentation, master, layout and slide are tied together by links from an id to a type and a
  // path. The slide also links to the ink and to odd.xml; no element names the latter.
  const file = makePackage(
    {
      'ppt/presentation.xml': {
        text: '<p:presentation><p:sldMasterIdLst><p:sldMasterId r:id="m"/></p:sldMasterIdLst><p:sldIdLst><p:sldId id="300" r:id="s"/></p:sldIdLst></p:presentation>',
        links: { m: ['slideMaster', 'ppt/m.xml'], s: ['slide', 'ppt/s.xml'] },
      },
      'ppt/m.xml': {
        text: `<p:sldMaster>${tree()}<p:sldLayoutIdLst><p:sldLayoutId r:id="a"/></p:sldLayoutIdLst></p:sldMaster>`,
        links: { a: ['slideLayout', 'ppt/a.xml'] },
      },
      'ppt/a.xml': { text: `<p:sldLayout>${tree()}</p:sldLayout>` },
      'ppt/s.xml': {
        text: `<p:sld>${tree(drawing)}</p:sld>`,
        links: { a: ['slideLayout', 'ppt/a.xml'], ink: ['customXml', 'ppt/ink.xml'], o: ['oddity', 'ppt/odd.xml'] },
      },
    },
    { 'ppt/ink.xml': new TextEncoder().encode('<ink/>'), 'ppt/odd.xml': new TextEncoder().encode('<odd/>') },
  );
  const presentation = new CPresentation();
  new PresentationReader(presentation).Read(pptxToBinary(file, store, nothing));
  // Set after reading, so this history contains nothing of the loading, and the edits of the tests
  // find one that belongs to their presentation.
  setHistory(new CHistory(presentation as never));
  return presentation;
}

/**
 * Writes the presentation as a file and opens that as an archive. Each call starts from the
 * current state, so a test can compare before and after an edit.
 */
const slidesOf = (presentation: CPresentation): ZipArchive =>
  ZipArchive.open(binaryToPptx(new PresentationWriter(presentation).write(), nothing, nothing))!;

test('a copied slide shares what its slide refers to, a removed one takes it along', () => {
  const presentation = openSlides();
  presentation.duplicateSlide(0);
  const saved = slidesOf(presentation);
  // Both slides must point to the same target, which shows that the copy did not bring a second
  // odd.xml with it.
  for (const slide of [1, 2])
    expect(textOf(saved, `ppt/slides/_rels/slide${slide}.xml.rels`)).toContain('"../odd.xml"');
  // The later slide goes first, so that index 0 still means the original. When both are gone
  // nothing refers to the part any more, and it must be missing from the file.
  presentation.removeSlide(1);
  presentation.removeSlide(0);
  expect(slidesOf(presentation).files).not.toContain('ppt/odd.xml');
});

test('what only others can show comes back for as long as nobody changes what stands for it', () => {
  const presentation = openSlides();
  const saved = (): string => textOf(slidesOf(presentation), 'ppt/slides/slide1.xml');
  // The id of the ink may be a new one, so the pattern accepts any single digit behind rId.
  expect(saved()).toMatch(/<mc:Choice Requires="p14"><p:contentPart r:id="rId\d"\/><\/mc:Choice>/);
  // Moves the picture that stands for the ink to 20 mm, which is 720000 in the file. From here on
  // the ink would no longer fit what the user sees.
  presentation.Slides[0]!.cSld.spTree[0]!.spPr!.xfrm!.setOffX(20);
  // Each character is checked not to begin "mc:Choice", so the pattern holds just if no Choice is
  // left anywhere and the moved picture stands there.
  expect(saved()).toMatch(/^((?!mc:Choice).)*<a:off x="720000" y="0"\/>((?!mc:Choice).)*$/s);
});

test('drawings that nobody here knows stay among the others, with their parts', () => {
  const shape = '<p:sp><p:nvSpPr><p:cNvPr id="3" name=""/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr/></p:sp>';
  // The unknown drawing stands between two shapes and has no Fallback. The replacement changes the
  // first 3 in the text, which is the id, so the shapes stay distinct.
  const presentation = openSlides(`${shape}<p:contentPart r:id="ink"/>${shape.replace('3', '4')}`);
  presentation.duplicateSlide(0);
  // Position 1 is the second shape, as the expected result shows: the unknown drawing between them
  // takes no position in the tree.
  presentation.Slides[0]!.removeFromSpTreeByPos(1);
  const saved = slidesOf(presentation);
  // Lists shapes and unknown drawings in file order. The word boundary keeps p:spTree and p:spPr
  // out.
  const kinds = [1, 2].map((slide) =>
    textOf(saved, `ppt/slides/slide${slide}.xml`).match(/<p:(?:sp\b|contentPart r:id="rId\d+")/g),
  );
  // The number of the relationship is not fixed, so the kind of the element is all that is
  // compared.
  const own = expect.stringContaining('contentPart');
  // The first slide lost its second shape and kept the drawing behind the first. The copy was made
  // earlier and still has all three in order.
  expect(kinds).toEqual([
    ['<p:sp', own],
    ['<p:sp', own, '<p:sp'],
  ]);
  expect(textOf(saved, 'ppt/ink.xml')).toBe('<ink/>');
});

// Other programs follow counted and automatic lengths before any other, also where only the style says them.
test('lengths that somebody chooses end those that the style counts in letters and lines, or leaves to the program', () => {
  const style = (id: string, pr: string): string =>
    `<w:style w:type="paragraph" w:styleId="${id}"><w:name w:val="${id}"/><w:pPr>${pr}</w:pPr></w:style>`;
  // Counted gives a length and a count for the same distance. Web leaves the distance before the
  // paragraph to the program.
  const styles = [
    style('Counted', '<w:spacing w:before="156" w:beforeLines="50"/><w:ind w:firstLine="420" w:firstLineChars="200"/>'),
    style('Web', '<w:spacing w:before="100" w:beforeAutospacing="1"/>'),
  ].join('');
  // The level of the list has its own indents, 420 with a hanging 420. They can take effect only
  // if the counted first line of the style is out of the way.
  const numbering = `<w:abstractNum w:abstractNumId="0"><w:lvl w:ilvl="0"><w:numFmt w:val="bullet"/><w:lvlText w:val="-"/><w:pPr><w:ind w:left="420" w:hanging="420"/></w:pPr></w:lvl></w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num>`;
  const paragraph = (id: string, pr = ''): string => `<w:p><w:pPr><w:pStyle w:val="${id}"/>${pr}</w:pPr></w:p>`;
  // The third paragraph has counts of its own over those of its style, so both sources are
  // covered.
  const own = '<w:spacing w:before="312" w:beforeLines="100"/><w:ind w:firstLine="840" w:firstLineChars="400"/>';
  const document = open(
    makeDocx({
      body: paragraph('Counted') + paragraph('Web') + paragraph('Counted', own) + paragraph('Counted'),
      parts: { styles, numbering },
    }),
  );
  const [first, web, counted, listed] = document.GetAllParagraphs({ All: true });
  // The spacing changes in three paragraphs, the first line just in the two whose style counts it.
  // The fourth paragraph is left to the list.
  const choose = (length: number): void => {
    for (const one of [first!, web!, counted!]) one.SetParagraphSpacing({ Before: length });
    for (const one of [first!, counted!]) one.SetParagraphIndent({ FirstLine: length });
  };
  const edited = edit(
    () => {
      // Zero comes first, as a length of 0 is a choice like any other. The second call then has to
      // replace it without leaving traces.
      choose(0);
      // The model takes millimetres. Twenty twips, converted, have to come back as exactly 20 in
      // the file.
      choose(g_dKoef_twips_to_mm * 20);
      listed!.ApplyNumPr(Object.keys(document.Numbering.Num)[0]!, 0);
    },
    () => bodyOf(document),
  );
  // The counts are written as 0 and not simply left out: without them the 50 and 200 of the style
  // would be inherited and win over the chosen 20.
  const chosen = '<w:spacing w:before="20" w:beforeLines="0"/><w:ind w:firstLine="20" w:firstLineChars="0"/>';
  // Joining the list ends the counted first line, but gives no length: that one comes from the
  // level. The spacing of the style was not touched and needs nothing here.
  const list = '<w:numPr><w:ilvl w:val="0"/><w:numId w:val="1"/></w:numPr><w:ind w:firstLineChars="0"/>';
  expect(edited).toBe(
    paragraph('Counted', chosen) +
      paragraph('Web', '<w:spacing w:before="20" w:beforeAutospacing="0"/>') +
      paragraph('Counted', chosen) +
      paragraph('Counted', list),
  );
});

test('equations keep the numbers that count themselves and the marks in them', () => {
  const run = (content: string): string => `<m:r>${content}</m:r>`;
  const char = (kind: string): string => `<w:fldChar w:fldCharType="${kind}"/>`;
  // A field takes five runs in a row: begin, code, separate, result, end. The wrapper decides
  // whether they are runs of an equation or of text, so the same helper builds the number and the
  // reference to it.
  const field = (code: string, result: string, runOf: (content: string) => string): string =>
    [char('begin'), code, char('separate'), result, char('end')].map(runOf).join('');
  const number = field('<m:t>SEQ Equation</m:t>', '<m:t>7</m:t>', run);
  // The bookmark encloses the number with its brackets. Start and end belong together by their id.
  const mark = (id: number): string =>
    `<w:bookmarkStart w:id="${id}" w:name="first"/><m:d><m:e>${number}</m:e></m:d><w:bookmarkEnd w:id="${id}"/>`;
  // The # in the text separates the equation from its number, which stands behind it in the same
  // row.
  const equation = (id: number): string =>
    `<m:oMath><m:eqArr><m:e>${run('<m:t>a=b#</m:t>')}${mark(id)}</m:e></m:eqArr></m:oMath>`;
  const reference = `<w:p>${field('<w:instrText>REF first</w:instrText>', text('7'), (content) => `<w:r>${content}</w:r>`)}</w:p>`;
  const document = open(makeDocx({ body: `<w:p><m:oMathPara>${equation(1)}</m:oMathPara></w:p>${reference}` }));
  // Updating must leave the 7 in the equation and the 7 in the text that refers to the bookmark.
  document.UpdateFields(false);
  expect(document.Content[0]!.GetText({ Math: true, ParaSeparator: '' })).toBe('█(a=b#(7))');
  // The bookmark comes back with 1000001 in place of 1, the same at its start and its end, so the
  // pair still holds.
  expect(bodyOf(document)).toBe(`<w:p><m:oMathPara>${equation(1_000_001)}</m:oMathPara></w:p>${reference}`);

  const copy = document.GetAllParagraphs({ All: true })[0]!.Copy();
  document.Internal_Content_Add(document.Content.length, copy, false);
  // Three pieces mean two occurrences: the copied paragraph carries a counting number of its own.
  expect(bodyOf(document).split('SEQ Equation')).toHaveLength(3);
  // The run with four letters is "a=b#". Inserting at 1 makes it "ac=b#", an edit right beside the
  // number.
  document.GetAllParagraphs({ All: true })[0]!.CheckRunContent((letters) => {
    if (letters.Content.length === 4) letters.AddText('c', 1);
    return false;
  });
  // Takes out formatting and space attributes, which the editing may have added, so that the
  // structure can be compared.
  const changed = (): string => bodyOf(document).replace(/ xml:space="preserve"|<(\w:\w*Pr)>.*?<\/\1>/g, '');
  const again = `<w:p><m:oMathPara>${equation(1_000_001).replace('a=b', 'ac=b')}</m:oMathPara></w:p>`;
  // The reference and the copy follow behind, so just the beginning is compared.
  expect(changed().slice(0, again.length)).toBe(again);
  // The run with a single letter is the result, the 7. Once that is deleted, the code that counts
  // must not stay behind without it.
  document.Content[0]!.CheckRunContent((letters) => {
    if (letters.Content.length === 1) letters.RemoveFromContent(0, 1);
    return false;
  });
  // From the start of the paragraph to the end of its bookmark no SEQ may occur, while both
  // bookmark ends remain. The copy further down still has its own.
  expect(changed()).toMatch(/^<w:p><m:oMathPara>((?!SEQ).)*<w:bookmarkStart((?!SEQ).)*<w:bookmarkEnd/);
});

test('comments, notes and pictures in equations belong to the text around them', () => {
  const run = (content: string): string => `<m:r>${content}</m:r>`;
  const [a, b, c] = ['a', 'b', 'c'].map((letter) => run(`<m:t>${letter}</m:t>`)) as [string, string, string];
  // Saved letters of an equation name their font, which the input leaves out. The expected text is
  // therefore built with it.
  const mathFont = `<w:rPr><w:rFonts ${['ascii', 'hAnsi', 'eastAsia', 'cs'].map((name) => `w:${name}="Cambria Math"`).join(' ')} w:hint="default"/></w:rPr>`;
  const start = '<w:commentRangeStart w:id="0"/>';
  const end = '<w:commentRangeEnd w:id="0"/>';
  const reference = '<w:commentReference w:id="0"/>';
  const picture = '<w:pict><v:rect style="width:20pt;height:20pt"/></w:pict>';
  const equation = (content: string): string => `<m:oMath>${content}</m:oMath>`;
  // The first equation has a comment range around "b" and the mark of the comment in a math run.
  // The second has a picture between its two letters.
  const document = open(
    makeDocx({
      body: `<w:p>${equation(a + start + b + end + run(reference) + c)}</w:p><w:p><m:oMathPara>${equation(a + run(picture) + b)}</m:oMathPara></w:p>`,
      parts: { comments: '<w:comment w:id="0" w:author="Ann"><w:p/></w:comment>' },
    }),
  );
  const letters = (part: string): string => equation(part).replace(/<m:r>/g, `<m:r>${mathFont}`);
  // The comment now spans the whole equation, since its ends moved outside, and its mark became a
  // run of text. The picture splits the other equation in two, and because these no longer stand
  // alone, m:oMathPara is gone.
  expect(bodyOf(document)).toBe(
    `<w:p>${start}${letters(a + b + c)}${end}<w:r>${reference}</w:r></w:p><w:p>${letters(a)}<w:r>${picture}</w:r>${letters(b)}</w:p>`,
  );
});

test('an equation that stands alone in its line stays a part of that', () => {
  const equation = '<m:oMath><m:r><w:rPr><w:b/></w:rPr><m:t>a</m:t></m:r></m:oMath>';
  const document = open(makeDocx({ body: `<w:p>${equation}</w:p><w:p><m:oMathPara>${equation}</m:oMathPara></w:p>` }));
  // The first equation is the single content of its paragraph, yet it must not gain the
  // m:oMathPara that would make it a displayed one. The second must keep its own.
  expect(bodyOf(document).match(/<w:p>(<m:oMathPara>)?<m:oMath>/g)).toEqual([
    '<w:p><m:oMath>',
    '<w:p><m:oMathPara><m:oMath>',
  ]);
});

test('drawings in texts keep what other programs show of them, and what those know better, until they are changed', () => {
  const drawing = (shown: string): string =>
    `<w:drawing><wp:inline><wp:extent cx="360000" cy="360000"/><wp:docPr id="1" name="a"/><a:graphic><a:graphicData uri="u">${shown}</a:graphicData></a:graphic></wp:inline></w:drawing>`;
  // The Choice is for programs that know the named prefix, the Fallback for the others.
  const either = (needed: string, choice: string, fallback: string): string =>
    `<w:r><mc:AlternateContent><mc:Choice Requires="${needed}">${choice}</mc:Choice><mc:Fallback>${fallback}</mc:Fallback></mc:AlternateContent></w:r>`;
  const pict = (content: string): string =>
    `<w:pict><v:rect style="width:20pt;height:20pt">${content}</v:rect></w:pict>`;
  const fill = '<v:fill/>';
  const picture = drawing(
    '<pic:pic><pic:blipFill><a:blip/></pic:blipFill><pic:spPr><a:prstGeom prst="rect"/></pic:spPr></pic:pic>',
  );
  const chart = either('cx1', drawing('<cx:chart r:id="chart"/>'), picture);
  // Puts the chart into a text box. Both the modern and the older form of the box use it, so the
  // chart occurs in each of them.
  const text = (tag: string): string => `<${tag}><w:txbxContent><w:p>${chart}</w:p></w:txbxContent></${tag}>`;
  const box = drawing(`<wps:wsp><wps:spPr/>${text('wps:txbx')}<wps:bodyPr/></wps:wsp>`);
  const ink = drawing('<w14:contentPart/>');
  // The picture is a Fallback four times: for the chart itself, for the chart in each of the two
  // forms of the box, and for the last ink. The ink occurs twice, and the shape with the fill
  // once.
  const runs = [
    chart,
    either('wps', box, pict(text('v:textbox'))),
    either('wpi', ink, pict(fill)),
    either('wpi', ink, picture),
  ];
  const space = `<cx:chartSpace xmlns:cx="http://schemas.microsoft.com/office/drawing/2014/chartex"><cx:chart/></cx:chartSpace>`;
  const document = open(
    makeDocx({
      body: `<w:p><w:r><w:t>a</w:t></w:r>${runs.join('')}</w:p>`,
      files: { 'word/chart.xml': new TextEncoder().encode(space) },
      links: { chart: ['chartEx', 'chart.xml'] },
    }),
  );
  // Ids of relationships and declarations of namespaces may change on saving and are removed
  // before counting.
  const saved = (): string => bodyOf(document).replace(/ (r:id|xmlns:\w+)="[^"]*"/g, '');
  const count = (part: string): number => saved().split(part).length - 1;
  document.MoveCursorToStartOfDocument();
  // A new paragraph at the very beginning pushes all the drawings into the next one. They must
  // arrive there with both their forms.
  document.AddNewParagraph();
  // The chart in the box stands in both forms of that.
  expect([count(`<mc:Fallback>${picture}</mc:Fallback>`), count(pict(fill)), count(ink)]).toEqual([4, 1, 2]);
  // The older form of the text box is looked for as a whole, with the chart inside.
  expect(saved()).toContain(`<mc:Fallback>${pict(text('v:textbox')).replace(/ r:id="\w+"/g, '')}</mc:Fallback>`);
  // All but the chart in the box.
  for (const one of document.GetAllDrawingObjects([])) one.setExtent(20, 20);
  // A new size makes the second forms outdated. The one Fallback that remains belongs to the chart
  // in the box, which was not resized itself, and no ink is left.
  expect([count('<mc:Fallback>'), count(ink), count('<pic:pic>')]).toEqual([1, 0, 2]);
});

test('ink and models in texts go with the picture that stands for them', () => {
  const place = (at: number, size: number, shown: string): string =>
    `<w:drawing><wp:anchor><wp:positionH relativeFrom="page"><wp:posOffset>${at}</wp:posOffset></wp:positionH><wp:positionV relativeFrom="page"><wp:posOffset>${at}</wp:posOffset></wp:positionV><wp:extent cx="${size}" cy="${size}"/><wp:wrapNone/><wp:docPr id="1" name="a"/><a:graphic><a:graphicData uri="u">${shown}</a:graphicData></a:graphic></wp:anchor></w:drawing>`;
  const frame = (name: string, size: number): string =>
    `<${name}><a:off x="0" y="0"/><a:ext cx="${size}" cy="${size}"/></${name}>`;
  const picture = `<pic:pic><pic:blipFill><a:blip/></pic:blipFill><pic:spPr>${frame('a:xfrm', 72000)}<a:prstGeom prst="rect"/></pic:spPr></pic:pic>`;
  // The two forms do not cover the same area. The Choice starts at 45000 and is 54000 wide, the
  // Fallback starts at 36000 and is 72000 wide, so the Choice lies centred in it with a margin of
  // 9000 on each side.
  const either = (needed: string, shown: string): string =>
    `<w:r><mc:AlternateContent><mc:Choice Requires="${needed}">${place(45000, 54000, shown)}</mc:Choice><mc:Fallback>${place(36000, 72000, picture)}</mc:Fallback></mc:AlternateContent></w:r>`;
  const ink = either('wpi', `<w14:contentPart r:id="own">${frame('w14:xfrm', 54000)}</w14:contentPart>`);
  const model = either(
    'am3d',
    `<am3d:model3d r:embed="own"><am3d:spPr>${frame('a:xfrm', 54000)}</am3d:spPr><am3d:objViewport viewportSz="60000"/></am3d:model3d>`,
  );
  const files = { 'word/own.xml': new TextEncoder().encode('<own/>') };
  const links = { own: ['customXml', 'own.xml'] } as const;
  let document = open(makeDocx({ body: `<w:p>${ink}${model}</w:p>`, files, links }));
  for (const drawing of document.GetAllDrawingObjects([])) {
    const { xfrm } = drawing.GraphicObj!.spPr!;
    // The picture grows from 2 mm to 4 mm in width and to 6 mm in height, so the factors are 2 and
    // 3. They differ on purpose, to tell stretching from plain scaling.
    xfrm!.setExtX(4);
    xfrm!.setExtY(6);
    drawing.CheckWH();
    // Moves the picture to 10 mm horizontally and leaves its vertical place at 36000.
    drawing.Set_PositionH(drawing.PositionH.RelativeFrom, false, 10);
  }
  const choices = (): string[] => bodyOf(document).match(/<mc:Choice.*?<\/mc:Choice>/g) ?? [];
  for (const _time of ['moved', 'opened again']) {
    // The strokes follow with both factors. Their margin of 9000 becomes 18000 and 27000, so they
    // start at 360000 + 18000 = 378000 and 36000 + 27000 = 63000, and 54000 becomes 108000 by
    // 162000. The model takes the smaller factor for both directions, 108000 by 108000, and its
    // viewport doubles from 60000 to 120000.
    const [strokes, shape] = choices();
    expect(strokes).toMatch(/<wp:posOffset>378000<.*<wp:posOffset>63000<.*<wp:extent cx="108000" cy="162000"/);
    expect(strokes).toMatch(
      /<w14:contentPart r:id="\w+"><w14:xfrm><a:off x="0" y="0"\/><a:ext cx="108000" cy="162000"/,
    );
    // Nobody can stretch a model.
    expect(shape).toMatch(/<wp:extent cx="108000" cy="108000".*<a:ext cx="108000" cy="108000".*viewportSz="120000"/);
    // Requires names a prefix, so this has to be declared. The pattern skips the first tag and
    // looks for the declaration in the second, the root element.
    expect(textOf(filesOf(document), 'word/document.xml')).toMatch(/^[^>]*>[^>]* xmlns:wpi="/);
    document = open(save(document));
  }
  // A fill changes how the picture looks, not just where it is or how large. The ink and the model
  // can't follow that, so their forms are dropped.
  for (const { GraphicObj } of document.GetAllDrawingObjects([]))
    GraphicObj!.spPr!.setFill(CreateSolidFillRGB(1, 2, 3));
  expect(choices()).toEqual([]);
});

test('a place that is a share of the page is given in lengths, too', () => {
  const position = (value: string): string => `<wp:positionH relativeFrom="page">${value}</wp:positionH>`;
  // 10000 stands for a tenth, as the result below shows: the unit is a thousandth of a percent.
  const share = position('<wp14:pctPosHOffset>10000</wp14:pctPosHOffset>');
  const both = `<mc:AlternateContent><mc:Choice Requires="wp14">${share}</mc:Choice><mc:Fallback>${position('<wp:posOffset>5</wp:posOffset>')}</mc:Fallback></mc:AlternateContent>`;
  const drawing = `<w:drawing><wp:anchor>${both}<wp:extent cx="36000" cy="36000"/><wp:wrapNone/><wp:docPr id="1" name="a"/><a:graphic><a:graphicData uri="u"><pic:pic><pic:blipFill><a:blip/></pic:blipFill><pic:spPr/></pic:pic></a:graphicData></a:graphic></wp:anchor></w:drawing>`;
  const size = '<w:sectPr><w:pgSz w:w="10000" w:h="10000"/></w:sectPr>';
  const file = makeDocx({ body: `<w:p><w:r>${drawing}</w:r></w:p>${size}` });
  // The page is 10000 twips wide, which is 6350000 units at 635 to the twip. A tenth of that is
  // 635000, and it replaces the 5 that the file gave for programs without shares.
  expect(bodyOf(open(file))).toContain(
    `${share}</mc:Choice><mc:Fallback>${position('<wp:posOffset>635000</wp:posOffset>')}`,
  );
  // Without layout the file's own value counts.
  const unseen = binaryToDocx(docxToBinary(file, store, nothing), nothing, nothing);
  expect(textOf(ZipArchive.open(unseen)!, 'word/document.xml')).toContain('<wp:posOffset>5<');
});

test('tracked changes in a text box may get other numbers', () => {
  // The same id, 9, is used for the change in the text and for those in both forms of the box.
  const added = (letters: string): string => `<w:ins w:id="9" w:author="a"><w:r><w:t>${letters}</w:t></w:r></w:ins>`;
  const content = `<w:txbxContent><w:p>${added('b')}</w:p></w:txbxContent>`;
  const fallback = `<mc:Fallback><w:pict><v:rect style="width:20pt;height:20pt"><v:textbox>${content}</v:textbox></v:rect></w:pict></mc:Fallback>`;
  const box = `<w:drawing><wp:inline><wp:extent cx="360000" cy="360000"/><wp:docPr id="1" name="a"/><a:graphic><a:graphicData uri="u"><wps:wsp><wps:spPr/><wps:txbx>${content}</wps:txbx><wps:bodyPr/></wps:wsp></a:graphicData></a:graphic></wp:inline></w:drawing>`;
  const run = `<w:r><mc:AlternateContent><mc:Choice Requires="wps">${box}</mc:Choice>${fallback}</mc:AlternateContent></w:r>`;
  const document = open(makeDocx({ body: `<w:p>${added('a')}${run}</w:p>` }));
  // Changes may be numbered anew on saving. If that counted as an edit of the box, its older form
  // would be dropped although nobody had touched it.
  expect(bodyOf(document)).toContain('<v:textbox>');
  document.listRevisions();
  document.AcceptAllRevisionChanges();
  // Accepting the changes alters the text in the box itself, so the older form, which still shows
  // them as tracked, must not be saved again.
  expect(bodyOf(document)).not.toContain('<v:textbox>');
});
