/*
 * Opens small documents whose content controls are bound to a piece of custom XML or to the
 * document's title, and checks that text and data stay the same. A test puts controls together
 * with `bound`, opens them with `openCard`, changes one control or the properties, and then
 * compares `shown`, the texts in document order, with `dataOf`, the XML as it would be saved. The
 * XML is mostly compared as a whole, so a change beside the bound place fails, too. Undo, pasting,
 * tracked changes, unreadable data and signed files follow the same pattern.
 */
import { beforeAll, expect, test, vi } from 'vitest';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { decodeXml } from '#pravik/common/xml/entities.ts';
import type { ContentControl } from '#pravik/word/controls/ContentControl.ts';
import type { CDocument } from '#pravik/word/document/CDocument.ts';
import type { Paragraph } from '#pravik/word/paragraph/Paragraph.ts';
import { useFontPack } from './fontPack.ts';
import { filesOf, open, save, textOf } from './savedDocument.ts';

beforeAll(useFontPack);

/**
 * The id that `itemProps1.xml` gives to the data. A binding finds its XML by this id, not by the
 * name of the file.
 */
const item = '{11111111-2222-3333-4444-555555555555}';
/**
 * Bindings with this id lead to the document's own properties, such as `information.Core.title`.
 * No part in `files` carries it.
 */
const core = '{6C3C8BC8-F283-45AE-878A-BAB7291924A1}';
/**
 * Spelled unevenly on purpose: a comment, single quotes, an empty element, odd spaces within tags,
 * CDATA. Writing the XML anew from a parsed tree would lose some of that, and the comparisons with
 * `toBe(data)` would fail.
 */
const data = `<?xml version="1.0"?>
<!-- ours --><c:card xmlns:c="urn:card" c:kind='old'><c:name>Ann &amp; Co</c:name><c:name/><c:day>2024-05-17</c:day><c:paid>true</c:paid><c:plan>b2</c:plan><c:other  a = "1" ><![CDATA[<kept>]]></c:other ></c:card>
`;

const bytes = (text: string): Uint8Array => new TextEncoder().encode(text);
const files = {
  'customXml/item1.xml': bytes(data),
  'customXml/_rels/item1.xml.rels': bytes(
    '<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships"><Relationship Id="rId1" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/customXmlProps" Target="itemProps1.xml"/></Relationships>',
  ),
  'customXml/itemProps1.xml': bytes(
    `<ds:datastoreItem ds:itemID="${item}" xmlns:ds="http://schemas.openxmlformats.org/officeDocument/2006/customXml"><ds:schemaRefs><ds:schemaRef ds:uri="urn:card"/></ds:schemaRefs></ds:datastoreItem>`,
  ),
};

/** A control in a paragraph that shows a place of the data. */
const bound = (path: string, shown: string, kind = '<w:text/>', id = item, spaces = "xmlns:n='urn:card'"): string =>
  `<w:p><w:sdt><w:sdtPr><w:dataBinding w:prefixMappings="${spaces}" w:xpath="${path}" w:storeItemID="${id}"/>${kind}</w:sdtPr><w:sdtContent><w:r><w:t>${shown}</w:t></w:r></w:sdtContent></w:sdt></w:p>`;
/**
 * The namespaces are invented, and the title is found nevertheless.
 */
const title = bound('/p:coreProperties[1]/d:title[1]', 'old', '<w:text/>', core, "xmlns:p='urn:p' xmlns:d='urn:d'");

/**
 * The bodies are joined in the order given, and that is the order in which `controls` and `shown`
 * count them.
 */
const openCard = (...body: string[]): CDocument =>
  open(makeDocx({ body: body.join(''), files, links: { data: ['customXml', '../customXml/item1.xml'] } }));
const controls = (document: CDocument): ContentControl[] => document.GetAllContentControls();
const shown = (document: CDocument): string[] => controls(document).map((control) => control.GetInnerText());
const dataOf = (document: CDocument): string => textOf(filesOf(document), 'customXml/item1.xml');

/**
 * Shows `2024-05-17` as "17 May 2024" and stores a date without its time. The date set here, in
 * 2020, differs from the data, so a test can tell which of the two is shown.
 */
const date =
  '<w:date w:fullDate="2020-01-01T00:00:00Z"><w:dateFormat w:val="d MMMM yyyy"/><w:lid w:val="en-GB"/><w:storeMappedDataAs w:val="date"/></w:date>';
/**
 * The data holds the value, the control shows the text that belongs to it: `b2` gives "Large".
 */
const plans =
  '<w:dropDownList><w:listItem w:displayText="Small" w:value="a1"/><w:listItem w:displayText="Large" w:value="b2"/></w:dropDownList>';

test('a document shows the data that it carries', () => {
  const document = openCard(
    bound('/n:card[1]/n:name[1]', 'old'),
    bound('/n:card/n:name[2]', 'gone'),
    bound('/n:card/n:day', '1 January 2020', date),
    bound('/n:card/n:plan', 'Small', plans),
    bound('/n:card/@n:kind', 'x'),
    bound('/n:card/n:name[3]', 'nowhere'),
    bound("/n:card/n:name[text()='a']", 'too much'),
    bound('/n:card/n:name', 'no such data', '<w:text/>', '{0}'),
  );
  // The second name exists but is empty, which gives the prompt. The last three keep the text of
  // the file: there is no third name, the path tests a text, and no data has the id `{0}`.
  expect(shown(document)).toEqual([
    'Ann & Co',
    'Your text here',
    '17 May 2024',
    'Large',
    'old',
    'nowhere',
    'too much',
    'no such data',
  ]);
  // Filling the controls on opening writes nothing back.
  expect(dataOf(document)).toBe(data);
});

test('what is written into a control goes into the data, to the letter, and to its like', () => {
  const path = '/n:card[1]/n:name[1]';
  // The first and the third control share a place. The third comes with "old", but has the text of
  // the data once the document is open.
  const document = openCard(bound(path, 'Ann & Co'), bound('/n:card/n:day', '17 May 2024', date), bound(path, 'old'));
  const [name, day] = controls(document);
  document.runAction(0, () => name!.SetInnerText('Bea <b>'));
  expect(shown(document)[2]).toBe('Bea <b>');
  // Only `<` is escaped here, `>` stays as typed. The rest of the XML has to be the same to the
  // letter.
  expect(dataOf(document)).toBe(data.replace('Ann &amp; Co', 'Bea &lt;b>'));

  // The settings are changed in a copy and reach the control only through `ApplyDatePickerPr`,
  // within an action that can be undone.
  const chosen = day!.GetDatePickerPr()!.Copy();
  chosen.SetFullDate('2025-02-03T00:00:00Z');
  document.runAction(0, () => day!.ApplyDatePickerPr(chosen));
  expect(dataOf(document)).toContain('<c:day>2025-02-03</c:day>');

  // Two actions were run, so two steps lead back. The third control returns to "Ann & Co", not to
  // "old": what opening filled in is no step of its own.
  document.Document_Undo();
  document.Document_Undo();
  expect(shown(document)).toEqual(['Ann & Co', '17 May 2024', 'Ann & Co']);
  expect(dataOf(document)).toBe(data);

  // What goes together with the text beside the control is gone from the data as well.
  day!.MoveCursorToContentControl(true);
  // Steps 0 to 3 only move, past "17 M"; the nine that follow select. "ay 2024" takes seven of
  // them, so the selection ends outside the control.
  for (let step = 0; step < 13; step++) document.MoveCursorRight(step > 3);
  document.removeAtCursor(1, false);
  // What is left is no date any more and goes into the data as it stands.
  expect(dataOf(document)).toContain('<c:day>17 M</c:day>');
});

test('controls of one place follow each other, however their files spell it', () => {
  // The first two swap their prefixes but name the same namespaces, so they mean one place. In the
  // next two, a step without a number means the first match: `/m:card/m:name` is
  // `/n:card[1]/n:name[1]`.
  const document = openCard(
    title,
    bound('/d:coreProperties/p:title', 'old', '<w:text/>', core, "xmlns:d='urn:p' xmlns:p='urn:d'"),
    bound('/n:card[1]/n:name[1]', 'old'),
    bound('/m:card/m:name', 'old', '<w:text/>', item, "xmlns:m='urn:card'"),
    bound('//n:day', 'old'),
  );
  const fill = (index: number, text: string): void =>
    document.runAction(0, () => controls(document)[index]!.SetInnerText(text));
  fill(0, 'Letter');
  fill(2, 'Bea');
  fill(4, 'today');
  // Only controls 0, 2 and 4 were filled; 1 and 3 followed.
  expect(shown(document)).toEqual(['Letter', 'Letter', 'Bea', 'Bea', 'today']);
  expect(dataOf(document)).toContain('<c:day>today</c:day>');
});

test('the total of a form follows data that is filled in elsewhere', () => {
  const path = '/n:card/n:name[1]';
  const rows = [
    bound(path, 'old'),
    '<w:p><w:fldSimple w:instr="=SUM(ABOVE)"><w:r><w:t>0</w:t></w:r></w:fldSimple></w:p>',
  ];
  const table = rows.map((row) => `<w:tr><w:tc>${row}</w:tc></w:tr>`).join('');
  // The control outside the table comes first, so index 0 is not the one above the sum.
  const document = openCard(bound(path, 'old'), `<w:tbl><w:tblGrid><w:gridCol/></w:tblGrid>${table}</w:tbl><w:p/>`);
  document.setFilling(true);
  document.runAction(0, () => controls(document)[0]!.SetInnerText('12'));
  // The text goes from the outer control into the data, from there into the cell, and the field
  // then adds up the cells above it: 12 alone.
  expect([...shown(document), document.getAllFields()[0]!.GetFieldValueText()]).toEqual(['12', '12', '12']);
});

test('a control around a cell is bound like any other', () => {
  const path = '/n:card/n:name[1]';
  // Takes the paragraph from around the control and puts a cell with a paragraph inside it, so
  // that the control stands directly in the row.
  const cell = bound(path, 'old')
    .replace(/^<w:p>|<\/w:p>$/g, '')
    .replace(/(<w:sdtContent>)(.*)(<\/w:sdtContent>)/, '$1<w:tc><w:tcPr/><w:p>$2</w:p></w:tc>$3');
  const document = openCard(
    `<w:tbl><w:tblPr/><w:tblGrid><w:gridCol w:w="3000"/></w:tblGrid><w:tr>${cell}</w:tr></w:tbl>`,
    bound(path, 'old'),
  );
  document.runAction(0, () => controls(document)[0]!.SetInnerText('Cell'));
  expect([...shown(document), dataOf(document)]).toEqual(['Cell', 'Cell', data.replace('Ann &amp; Co', 'Cell')]);
});

test('the title page of another document shows the title of this one, and leaves it as it is', () => {
  // Gives a document whose title was set through its own control, so the property and the control
  // agree.
  const titled = (text: string): CDocument => {
    const document = open(makeDocx({ body: `${title}<w:p/>` }));
    document.runAction(0, () => controls(document)[0]!.SetInnerText(text));
    return document;
  };
  const other = titled('Theirs');
  other.SelectAll();
  const copied = other.GetSelectedContent();
  // A document with a title keeps it, and the pasted control shows it. One without a title takes
  // over "Theirs" with the control.
  for (const [own, expected] of [
    ['Ours', ['Ours', 'Ours']],
    ['', ['Theirs']],
  ] as const) {
    // An empty `own` stands for a document that has neither a title nor a control for it.
    const document = own ? titled(own) : open(makeDocx({ body: '<w:p/>' }));
    const target = document.Content.at(-1) as Paragraph;
    document.runAction(0, () => copied.Insert({ Paragraph: target, ContentPos: target.Get_StartPos() }));
    expect(shown(document)).toEqual(expected);
    expect(document.information.Core?.title).toBe(expected[0]);
  }
});

/**
 * The flag `g` is needed: the pattern matches the opening tag at the start and the closing one at
 * the end, each in its turn.
 */
const inCell = (control: string): string =>
  `<w:tbl><w:tblPr/><w:tblGrid><w:gridCol w:w="3000"/></w:tblGrid><w:tr>${control
    .replace(/^<w:p>|<\/w:p>$/g, '')
    .replace(/(<w:sdtContent>)(.*)(<\/w:sdtContent>)/, '$1<w:tc><w:tcPr/><w:p>$2</w:p></w:tc>$3')}</w:tr></w:tbl>`;
/**
 * Here the control holds a whole paragraph and stands where a paragraph would.
 */
const aroundBlock = (control: string): string =>
  control.replace(/^<w:p>|<\/w:p>$/g, '').replace(/(<w:sdtContent>)(.*)(<\/w:sdtContent>)/, '$1<w:p>$2</w:p>$3');

test.each([
  ['in a line', (control: string): string => control],
  ['around a cell', inCell],
  ['around a paragraph', aroundBlock],
])('what was typed under tracked changes into a control %s leaves the data when it is rejected', (_place, put) => {
  // `day` is the second, empty name in this test, not the date.
  const [name, day] = ['/n:card/n:name[1]', '/n:card/n:name[2]'];
  const prompt = bound(day, 'Your text here').replace('<w:sdtPr>', '<w:sdtPr><w:id w:val="5"/><w:showingPlcHdr/>');
  const document = openCard(put(bound(name, 'Ann &amp; Co')), put(prompt), put(bound(name, 'Ann &amp; Co')), '<w:p/>');
  const before = shown(document);
  document.TrackRevisions = true;
  // Goes from the second control to the first: index 0 types at the start of the prompt, index 1
  // moves three steps into "Ann & Co" and gives "AnnNEW & Co".
  for (const [index, steps] of [0, 3].entries()) {
    controls(document)[1 - index]!.MoveCursorToContentControl(true);
    for (let step = 0; step < steps; step++) document.MoveCursorRight();
    document.EnterText('NEW');
  }
  // The prompt gives way to the typed text as a whole, and the third control follows the first.
  expect(shown(document)).toEqual(['AnnNEW & Co', 'NEW', 'AnnNEW & Co']);
  const opened = open(save(document));
  expect(shown(opened)).toEqual(shown(document));
  opened.listRevisions();
  opened.RejectAllRevisionChanges();
  // The emptied element is written as `<c:name></c:name>`. That means the same as `<c:name/>`, so
  // it is respelled before the comparison.
  expect([shown(opened), dataOf(opened).replace('></c:name>', '/>')]).toEqual([before, data]);
  expect(shown(open(save(opened)))).toEqual(before);
  // Other programs leave the data as they were until the change is settled.
  const added = `<w:ins w:id="9" w:author="A" w:date="2024-05-01T10:00:00Z"><w:r><w:t>Bea</w:t></w:r></w:ins>`;
  // The insertion says "Bea" while the data still says "Ann & Co". Opening must not put the data
  // in its place, or the tracked change would be lost.
  const foreign = openCard(put(bound(name, 'X').replace('<w:r><w:t>X</w:t></w:r>', added)), '<w:p/>');
  expect(textOf(filesOf(foreign), 'word/document.xml')).toMatch(/<w:ins [^>]*><w:r><w:t>Bea/);
});

test.each([
  ['in a line', (control: string): string => control],
  ['around a cell', inCell],
  ['around a paragraph', aroundBlock],
])('a word that is replaced under tracked changes can be had back in a control %s', (_place, put) => {
  const path = '/n:card/n:name[1]';
  const [typed, other] = Array.from({ length: 2 }, () => bound(path, 'Ann &amp; Co'));
  const document = openCard(typed!, put(other!), '<w:p/>');
  document.TrackRevisions = true;
  // The second text replaces an insertion that is itself still tracked, so "S" must vanish and not
  // stay behind as removed text.
  for (const text of ['S', 'Smith']) document.runAction(0, () => controls(document)[0]!.SetInnerText(text));
  expect(shown(document)).toEqual(['Smith', 'Smith']);
  // Both controls hold the removed text directly followed by the new one: the control that only
  // follows is tracked, too.
  expect(document.GetText({ WithRemoved: true })).toMatch(/(Ann & CoSmith[\s\S]*){2}/);
  document.RejectAllRevisionChanges(true);
  expect([shown(document), dataOf(document)]).toEqual([['Ann & Co', 'Ann & Co'], data]);
  expect(document.GetText({ WithRemoved: true })).not.toContain('Smith');
});

test('controls show what the document says about itself, and change it', () => {
  const document = openCard(title, title);
  document.runAction(0, () => controls(document)[0]!.SetInnerText('Report'));
  expect(shown(document)).toEqual(['Report', 'Report']);
  expect(document.information.Core.title).toBe('Report');
  // This time the change comes from the properties, not from a control. The spread keeps the other
  // properties.
  document.runAction(0, () => document.information.Core.setProps({ ...document.information.Core.props, title: 'New' }));
  expect(shown(document)).toEqual(['New', 'New']);
  // One step takes back the title and the text of both controls together.
  document.Document_Undo();
  expect([...shown(document), document.information.Core.title]).toEqual(['Report', 'Report', 'Report']);
  expect(shown(open(save(document)))).toEqual(['Report', 'Report']);
});

// A row without a third value expects its data back unchanged, since `data` then defaults to
// `text`. Only the last row can be mended and takes the new text.
test.each([
  ['entities of its own', '<!DOCTYPE a [<!ENTITY e "x">]><a>&e;</a>'],
  ['no element', 'none'],
  ['a tag without end', '<a b="'],
  ['too many levels', '<a>'.repeat(100_000)],
  ['an open end, which is mended', '<a><b></a>', '<a><b>other</b></a>'],
])('data with %s holds no control up', (_what, text, data = text) => {
  const document = open(
    makeDocx({
      body: bound('/a/b', 'shown'),
      files: { ...files, 'customXml/item1.xml': bytes(text) },
      links: { data: ['customXml', '../customXml/item1.xml'] },
    }),
  );
  document.runAction(0, () => controls(document)[0]!.SetInnerText('other'));
  expect(shown(document)).toEqual(['other']);
  expect(dataOf(document)).toBe(data);
});

test('formatted text goes into the data as a document of its own', () => {
  const body = `<w:sdt><w:sdtPr><w15:dataBinding w:prefixMappings="xmlns:n='urn:card'" w:xpath="/n:card/n:other" w:storeItemID="${item}"/></w:sdtPr><w:sdtContent><w:p><w:r><w:rPr><w:b/></w:rPr><w:t>bold</w:t></w:r></w:p></w:sdtContent></w:sdt><w:p/>`;
  const document = openCard(body);
  // The data holds `<kept>` there, which is no document, so the control keeps its own text and the
  // data is left alone.
  expect([...shown(document), dataOf(document)]).toEqual(['bold', data]);
  document.runAction(0, () => controls(document)[0]!.SetInnerText('Bea & Co'));
  const saved = filesOf(document);
  const main = textOf(saved, 'word/document.xml');
  expect(main).toContain('<w15:dataBinding');
  const kept = textOf(saved, 'customXml/item1.xml');
  // The document is stored as escaped text within the element. One decoding gives its XML, in
  // which "Bea &amp; Co" is still escaped once.
  const small = decodeXml(/<c:other[^>]*>(.*)<\/c:other/s.exec(kept)![1]!);
  expect(small).toMatch(
    /^<\?xml[^>]*><pkg:package .*pkg:name="\/word\/document.xml".*<w:b\/>.*Bea &amp; Co.*<\/pkg:package>$/s,
  );
  // With the old content put back, the rest must match, even the odd spaces in the tags of
  // `c:other`.
  expect(kept.replace(/(<c:other[^>]*>).*(<\/c:other)/s, '$1<![CDATA[<kept>]]>$2')).toBe(data);
  expect(shown(open(save(document)))).toEqual(['Bea & Co']);
});

test('what a signed file says about itself changes nothing of its text', () => {
  const file = makeDocx({ body: title });
  // The file has no title, so the bound control shows the prompt instead of "old".
  expect(shown(open(file))).toEqual(['Your text here']);
  // The same bytes are opened again, now with a signature reported for them: the control then
  // keeps the text that was signed.
  vi.stubGlobal('window', { parent: { APP: { signaturesOfFile: () => [{ state: 'valid' }] } } });
  expect(shown(open(file))).toEqual(['old']);
  vi.unstubAllGlobals();
});

test('a control in a row that somebody has removed keeps its text until that is settled', () => {
  const settings = `<w:dataBinding w:prefixMappings="xmlns:n='urn:card'" w:xpath="/n:card[1]/n:name[1]" w:storeItemID="${item}"/><w:text/>`;
  const cell = `<w:sdt><w:sdtPr>${settings}</w:sdtPr><w:sdtContent><w:tc><w:tcPr/><w:p/></w:tc></w:sdtContent></w:sdt>`;
  // The mark in the row's properties makes the whole row a tracked removal.
  const row = `<w:tr><w:trPr><w:del w:id="1" w:author="A"/></w:trPr>${cell}</w:tr>`;
  const document = openCard(
    `<w:tbl><w:tblPr/><w:tblGrid><w:gridCol w:w="900"/></w:tblGrid>${row}</w:tbl>`,
    bound('/n:card/n:name[1]', 'old'),
  );
  // The control in the removed row stays empty, while the one below, bound to the same place, is
  // filled.
  expect(shown(document)).toEqual(['', 'Ann & Co']);
});
