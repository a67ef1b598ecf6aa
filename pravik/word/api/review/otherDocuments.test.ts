/*
 * Checks that a comparison leaves tracked changes which lead to either version in full. Each test
 * writes two small documents as WordprocessingML: one is opened, the other is turned into the
 * binary form, read as a payload and marked into the first. Then all changes are accepted or
 * rejected, and what can be seen is held against the same version opened afresh, so few results
 * are spelled out by hand. After leadToOpen the direction is turned round: accepting gives the
 * open document, and rejecting gives the other one.
 */
import { beforeAll, expect, test } from 'vitest';
import { docxToBinary } from '#converter/docx/index.ts';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { openDocument, p, run, section, table, ten } from '../../../../tests/openedDocument.ts';
import { historydescription_Document_CompareDocuments } from '../../../common/base/codes/historyDescriptions.ts';
import { para_Hyperlink } from '../../../common/base/codes/paraItems.ts';
import { setHistory } from '../../../common/base/globals.ts';
import { ReviewInfo } from '../../../common/formatting/ReviewInfo.ts';
import { CHistory } from '../../../common/history/CHistory.ts';
import { readDocumentPayload } from '../../../exchange/clipboard/documentPayload.ts';
import type { CDocument } from '../../document/CDocument.ts';
import type { ParaHyperlink } from '../../fields/ParaHyperlink.ts';
import { allItems } from '../../paragraph/items/itemWalks.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import { leadToOpen, markDocument } from './otherDocuments.ts';

beforeAll(useFontPack);

/**
 * What may differ between two versions. The word goes into the text box, the footnote and the
 * header but not into the body paragraph, so a changed word shows whether those texts are compared
 * at all.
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
 * Gives the arguments of openDocument in their order: body, an empty string, last section and
 * further parts. An empty version loses its whole body, with the note's reference and the table,
 * while the footnotes part stays.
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
  // The bookmark "here" is counted by textsOf, which thus notices if a comparison drops it or
  // leaves two of them.
  const marked = `<w:bookmarkStart w:id="7" w:name="here"/>${run('text')}<w:bookmarkEnd w:id="7"/>`;
  const body = isEmpty ? '' : `<w:p>${marked}${note}${run(' and')}${box}</w:p>${table(p('cell'), format)}${p('')}`;
  // The replacement works only as long as section() writes exactly w:left="500". With any other
  // number there, the margin case would compare two equal sections and check nothing.
  const last = section(header ? '<w:headerReference w:type="default" r:id="header1"/>' : '').replace(
    'w:left="500"',
    `w:left="${margin}"`,
  );
  // The separator is the note with the id -1, the line above the footnotes. It can have a text of
  // its own, which is compared like others; the note with the id 2 is the one that the body refers
  // to.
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

// Each case names the open version first and the other one second. Headers and whole texts are
// tried in both directions, since something new and something lost take different ways: what is
// inserted must go when rejected, and what is deleted must come back.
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
  // makeDocx wants the last section within the body, while openDocument takes it by itself; so the
  // two are joined here for the binary form only.
  const [body, , last, parts = {}] = partsOf(other);
  const binary = docxToBinary(
    makeDocx({ body: body + last, parts }),
    { has: () => false, write: () => undefined },
    () => undefined,
  );
  // Opens a new document each time, because marking, accepting and rejecting all change it. The
  // payload is read anew as well, as it is read for one particular document.
  const change = (isOtherOlder = false): CDocument => {
    const document = openDocument(...partsOf(own));
    const payload = readDocumentPayload(binary, document, true)!;
    markDocument(document, payload, { isByWords: true, namePicture: (id) => id }, { author, isCombining: false });
    if (isOtherOlder) leadToOpen(document, author);
    return document;
  };
  // The first two lead from the open version to the other one, the last two the other way. So
  // accepting gives other, then own, and rejecting gives own, then other, which is the order of
  // the versions expected below.
  const [accepted, rejected, kept, older] = [change(), change(), change(true), change(true)];
  for (const document of [accepted, kept]) document.AcceptAllRevisionChanges(true);
  for (const document of [rejected, older]) document.RejectAllRevisionChanges(true);
  expect([accepted, rejected, kept, older].map(textsOf)).toEqual(
    [other, own, own, other].map((version) => textsOf(openDocument(...partsOf(version)))),
  );
});

// Items by the number of their list: 2 begins the first one anew, 3 has bullets, and 4 letters.
test.each([
  ['begins anew with a new item and goes on', '111', '1121', ['1.', '2.', '1.', '2.']],
  ['begins anew at an old item', '111', '121', ['1.', '1.', '2.']],
  ['has numbers in place of bullets', '33', '11', ['1.', '2.']],
  ['has letters in place of numbers', '11', '44', ['a.', 'b.']],
])('a list that %s in the other document has its numbers', (_what, own, other, numbers) => {
  const level = (format: string, text: string): string =>
    `<w:lvl w:ilvl="0"><w:start w:val="1"/><w:numFmt w:val="${format}"/><w:lvlText w:val="${text}"/></w:lvl>`;
  const list = (id: number, definition: number, more = ''): string =>
    `<w:num w:numId="${id}"><w:abstractNumId w:val="${definition}"/>${more}</w:num>`;
  // Makes a list begin at 1 again although it shares its definition with another one. Lists 1 and
  // 2 both use definition 0, so an item of list 1 after one of list 2 goes on counting from there:
  // 1121 gives 1., 2., 1., 2.
  const anew = '<w:lvlOverride w:ilvl="0"><w:startOverride w:val="1"/></w:lvlOverride>';
  const numbering = `<w:abstractNum w:abstractNumId="0">${level('decimal', '%1.')}</w:abstractNum><w:abstractNum w:abstractNumId="1">${level('bullet', '-')}</w:abstractNum><w:abstractNum w:abstractNumId="2">${level('lowerLetter', '%1.')}</w:abstractNum>${list(1, 0)}${list(2, 0, anew)}${list(3, 1)}${list(4, 2)}`;
  const words = ['apple pie', 'banana split', 'cherry tart', 'plum cake'];
  const item = (id: string, at: number): string =>
    p(words[at]!, `<w:numPr><w:ilvl w:val="0"/><w:numId w:val="${id}"/></w:numPr>`);
  // Each character of the string is the number of a list, and its place picks the words. For 121
  // these are "apple pie" in list 1, "banana split" in list 2 and "cherry tart" in list 1, so
  // equal places have equal words and only the lists differ.
  const bodyOf = (items: string): string => Array.from(items, item).join('');
  const store = { has: () => false, write: () => undefined };
  const binary = docxToBinary(makeDocx({ body: bodyOf(other), parts: { numbering } }), store, () => undefined);
  const numbersOf = (document: CDocument): string[] =>
    (document.GetAllParagraphs({ All: true }, []) as Paragraph[]).map((one) => one.GetNumberingText());
  const [accepted, rejected] = [true, false].map((isAccepted) => {
    const document = openDocument(bodyOf(own), '', section(), { numbering });
    const payload = readDocumentPayload(binary, document, true)!;
    markDocument(document, payload, { isByWords: true, namePicture: (id) => id }, { author, isCombining: false });
    if (isAccepted) document.AcceptAllRevisionChanges(true);
    else document.RejectAllRevisionChanges(true);
    return numbersOf(document);
  });
  expect(accepted).toEqual(numbers);
  // When all is rejected, the numbers must be those of the open document as it was, so the same
  // body is opened again to tell them.
  expect(rejected).toEqual(numbersOf(openDocument(bodyOf(own), '', section(), { numbering })));
});

// The style of the second level names its level in one case and leaves it out in the other.
// Without it, only the w:pStyle in the definition of the list ties the style to the level.
test.each(['', '<w:ilvl w:val="1"/>'])(
  'headings of a style with another name are numbered among the others %s',
  (level) => {
    // Both versions use the ids H1 and H2, but H2 is named "heading 2" in one and "Kapitel 2" in
    // the other. The same id is therefore no proof of the same name, and the heading "something
    // new" arrives with a style that the open document doesn't have by that name.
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
    const document = openDocument(...partsOf('heading 2', 'old'));
    const [body, , last, parts = {}] = partsOf('Kapitel 2', 'something new');
    const store = { has: () => false, write: () => undefined };
    const binary = docxToBinary(makeDocx({ body: body + last, parts }), store, () => undefined);
    const payload = readDocumentPayload(binary, document, true)!;
    markDocument(document, payload, { isByWords: true, namePicture: (id) => id }, { author, isCombining: false });
    document.AcceptAllRevisionChanges(true);
    document.RecalculateAllAtOnce(true);
    const numbers = document.GetAllParagraphs({ All: true }).map((one) => one.GetNumberingText(false));
    // The new heading must count in the same list as its neighbours: it is 2.1, and "last" after
    // it 2.2. In a list of its own it would leave 2.1 to "last".
    expect(numbers).toEqual(['1', '1.1', '2', '2.1', '2.2']);
  },
);

/** The open document with what makes the other one of it, as tracked changes. */
function compared(own: string, other: string, parts: Record<string, string> = {}, isOwnNewer = false): CDocument {
  const document = openDocument(own, '', section(), parts);
  const store = { has: () => false, write: () => undefined };
  const binary = docxToBinary(makeDocx({ body: other + section(), parts }), store, () => undefined);
  const payload = readDocumentPayload(binary, document, true)!;
  const rules = { isByWords: true, namePicture: (id: string) => id };
  // The edit below is recorded in this history. It is set for the whole program, so after several
  // calls it belongs to the document that was compared last.
  setHistory(new CHistory(document));
  document.edit(historydescription_Document_CompareDocuments, () => {
    markDocument(document, payload, rules, { author, isCombining: false, isOwnNewer });
    // Comes after the marking, since it turns round the changes which that has made.
    if (isOwnNewer) leadToOpen(document, author);
  });
  return document;
}

test('a section goes on with the footer of the one before where the other version has the same once more', () => {
  const char = (type: string): string => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
  const count = `${char('begin')}<w:r><w:instrText>NUMPAGES</w:instrText></w:r>${char('separate')}${run('9')}${char('end')}`;
  const footer = '<w:footerReference w:type="default" r:id="footer1"/>';
  // The second paragraph ends the first section, with the footer, and the third ends the second
  // section, with the footer again or with none. A section without a footer of its own shows that
  // of the section before, so both versions look the same.
  const bodyWith = (again: string): string =>
    ['one', 'two', 'three']
      .map((text, at) => `<w:p><w:pPr>${['', section(footer), section(again)][at]}</w:pPr>${run(text)}</w:p>`)
      .join('');
  const document = compared(bodyWith(''), bodyWith(footer), { footer1: `<w:p>${run('of ')}${count}</w:p>` });
  // Index 1 is the second section. It still has no footer of its own, which shows that the
  // repeated one was not brought in as a change.
  expect(document.SectionsInfo.GetSectPrByIndex(1)!.FooterDefault === null).toBe(true);
});

test('totals and references are no differences: they follow what people take of the other text', () => {
  // Writes a field as its five runs: begin, code, separate, value and end. The value is the result
  // stored in the file, which need not be what the code would give now.
  const field = (code: string, value: string): string =>
    ['begin', code, 'separate', value, 'end']
      .map((part) => {
        if (part === code) return `<w:r><w:instrText>${part}</w:instrText></w:r>`;
        return part === value ? run(part) : `<w:r><w:fldChar w:fldCharType="${part}"/></w:r>`;
      })
      .join('');
  const numbering =
    '<w:abstractNum w:abstractNumId="0"><w:lvl w:ilvl="0"><w:start w:val="1"/><w:numFmt w:val="decimal"/><w:lvlText w:val="%1."/></w:lvl></w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num>';
  const item = (text: string): string =>
    `<w:p><w:pPr><w:numPr><w:ilvl w:val="0"/><w:numId w:val="1"/></w:numPr></w:pPr>${text}</w:p>`;
  const lift = '<w:bookmarkStart w:id="1" w:name="lift"/><w:r><w:t>Lift</w:t></w:r><w:bookmarkEnd w:id="1"/>';
  // The reference gives the number of the "lift" item, and the cell added to the table gives twice
  // the price in A1. An item put before the other one raises the first from 1 to 2, and a price of
  // 7 in place of 5 raises the second from 10 to 14.
  const textWith = (more: string, price: string, number: string, total: string): string => {
    const cell = `<w:tc><w:tcPr/><w:p>${field('=2*A1', total)}</w:p></w:tc>`;
    const prices = table(p(price)).replace('</w:tr>', `${cell}</w:tr>`);
    return `${more}${item(lift)}<w:p>${run('See ')}${field('REF lift \\r', number)}</w:p>${prices}${p('')}`;
  };
  const [own, other] = [textWith('', '5', '1', '10'), textWith(item(run('Roof')), '7', '2', '14')];
  const told = (document: CDocument): string[] => document.getAllFields().map((one) => one.GetFieldValueText());
  const [accepted, rejected] = [0, 1].map(() => compared(own, other, { numbering }));
  // Nothing has been accepted yet at this point: the fields show 2 and 14 as soon as the documents
  // are compared. Only rejecting leads them back to 1 and 10.
  expect(told(accepted!)).toEqual(['2', '14']);
  rejected!.RejectAllRevisionChanges(true);
  expect(told(rejected!)).toEqual(['1', '10']);
  // What somebody has typed over a total is no total, and other programs wait until people ask for a new one.
  expect(told(compared(own, textWith('', '5', '1', '99'), { numbering }))).toEqual(['1', '', '99']);
  // Here the other text has the price 7 with the old total of 10 beside it. The 10 is not kept as
  // something typed: the field is worked out from the new price, 2 * 7 = 14.
  expect(told(compared(own, textWith('', '7', '1', '10'), { numbering }))).toEqual(['1', '14']);
});

/** Texts, controls, links and bookmarks: what a person notices later. */
function laterSeen(document: CDocument): unknown[] {
  const links: string[] = [];
  for (const paragraph of document.GetAllParagraphs({ All: true }))
    for (const item of allItems(paragraph.Content))
      if (item.Type === para_Hyperlink) links.push((item as ParaHyperlink).GetAnchor());
  const manager = document.GetBookmarksManager();
  // Has to come before the bookmarks are read below, as accepting or rejecting may have changed
  // the text around them.
  document.updateBookmarks();
  return [
    document.GetAllParagraphs({ All: true }).map((one) => one.GetText({ ParaSeparator: '' })),
    document
      .GetAllContentControls()
      .map((one) => [one.Pr.Tag, one.IsPlaceHolder(), one.GetInnerText(), one.IsCheckBoxChecked(), one.Pr.Temporary]),
    links,
    manager.getBookmarksByName('clause').map((marks) => manager.GetBookmarkText(marks)),
  ];
}
/**
 * The tag and the id are the same in all versions, so a filled control differs from an empty one
 * by its content and its properties, not by who it is.
 */
const control = (content: string, more = ''): string =>
  `<w:sdt><w:sdtPr><w:tag w:val="n"/><w:id w:val="5"/>${more}</w:sdtPr><w:sdtContent>${content}</w:sdtContent></w:sdt>`;
const prompt = control(run('Your text here'), '<w:showingPlcHdr/>');
/**
 * sdtLocked forbids removing the control, though not filling it in. It must still give way where
 * the other version has no such control.
 */
const locked = control(run('Your text here'), '<w:lock w:val="sdtLocked"/><w:showingPlcHdr/>');
const name = control(run('Smith'));
/**
 * A tick is written twice, as the sign in the text and as the state in the properties. laterSeen
 * asks for both, so a change to only one of them fails.
 */
const box = (isOn: boolean): string =>
  control(
    run(isOn ? '☒' : '☐'),
    `<w14:checkbox xmlns:w14="http://schemas.microsoft.com/office/word/2010/wordml"><w14:checked w14:val="${Number(isOn)}"/></w14:checkbox>`,
  );
/**
 * The words at both ends are the same in all lines, so what is between them is compared within a
 * paragraph that both versions have.
 */
const line = (...parts: string[]): string => `<w:p>${run('Name:')}${parts.join('')}${run(', end')}</w:p>`;
const link = (anchor: string): string => `<w:hyperlink w:anchor="${anchor}">${run('here and there')}</w:hyperlink>`;
const marked = (text: string): string =>
  `<w:bookmarkStart w:id="3" w:name="clause"/>${run(text)}<w:bookmarkEnd w:id="3"/>`;

test.each<[string, string, string]>([
  ['a control that was filled in', line(prompt), line(name)],
  ['a control that was filled in among other changes', line(run('old,'), locked), line(run('new,'), name, run(',Jr.'))],
  ['a locked control in a text that has gone', line(run('all,of,this,was,written,once,'), locked), p('something,else')],
  ['a control that was emptied', line(name), line(prompt)],
  ['a control that has gone', line(name), line(run('Smith'))],
  ['a control that has gone with its text', line(name), line()],
  ['an empty control that has gone', line(prompt), line(run('Smith'))],
  ['a new empty control', line(), line(prompt)],
  [
    'a control of whole paragraphs that was filled in',
    control(p('Your text here'), '<w:showingPlcHdr/>'),
    control(p('Smith')),
  ],
  ['a box that was ticked', line(box(false)), line(box(true))],
  ['a link that leads elsewhere', line(link('a')), line(link('b'))],
])('%s: accepted it is as in the other text, rejected as before', (_name, own, other) => {
  // Three copies, because each is settled in its own way. Both versions get the same empty
  // paragraph at their end, and so do the documents opened for the expected values.
  const [accepted, rejected, kept] = Array.from({ length: 3 }, () => compared(own + p(''), other + p('')));
  leadToOpen(kept!, author);
  for (const document of [accepted!, kept!]) document.AcceptAllRevisionChanges(true);
  rejected!.RejectAllRevisionChanges(true);
  expect([accepted!, rejected!, kept!].map(laterSeen)).toEqual(
    [other, own, own].map((version) => laterSeen(openDocument(version + p('')))),
  );
});

test.each<readonly [string, string]>([
  [p('one,two,three'), `<w:p>${run('one,')}${marked('two')}${run(',three')}</w:p>`],
  [p('one,two,three'), `<w:p>${run('one,new,')}${marked('two')}${run(',three')}</w:p>`],
  ...['', 'o'].map((part) => {
    // The bookmark begins inside a word, around nothing or around one letter, and the versions are
    // equal. Comparing by words must leave it at its letter and not push it to an edge of the
    // word.
    const text = `<w:p>${run('one,tw')}${marked(part)}${run('ofold')}</w:p>`;
    return [text, text] as const;
  }),
  [p('one,two!'), `<w:p>${run('one,two')}${marked('!')}</w:p>`],
  ...[
    [run('one,'), marked('two'), run(',new,three')],
    [run('one,'), marked('two,new'), run(',three')],
    [run('one,new,'), marked('two'), run(',three')],
    [run('one,'), marked('new,two'), run(',three')],
    [run('one,two,'), marked('three')],
  ].map(
    (parts) => [`<w:p>${run('one,')}${marked('two')}${run(',three')}</w:p>`, `<w:p>${parts.join('')}</w:p>`] as const,
  ),
  [p('one,two,three'), `<w:p>${run('one,')}${marked('very,new')}${run(',thing,two,three')}</w:p>`],
])('a bookmark stands around the words of the new version, for what refers to it', (own, other) => {
  // The open version has no bookmark in some cases and one around "two" in others; the other
  // version may keep it, widen it, move it or put it around new words. laterSeen compares the
  // bookmark's text along with that of the paragraphs.
  const document = compared(own, other);
  document.AcceptAllRevisionChanges(true);
  expect(laterSeen(document)).toEqual(laterSeen(openDocument(other)));
});

test.each([
  ['other words that both have', [marked('one'), run(',two,three')], [run('one,two,'), marked('three')]],
  ['new words', [marked('one'), run(',two,three')], [run('one,two,three,'), marked('four')]],
  ['words in place of others', [marked('one'), run(',two,three')], [run('zero,two,'), marked('three')]],
])('a bookmark that has come to stand around %s stands as before when all is rejected', (_, ...versions) => {
  const [own, other] = versions.map((parts) => `<w:p>${parts.join('')}</w:p>`) as [string, string];
  // The copies at 0 and 1 lead to the other version, those at 2 and 3 to the open one. For the
  // first case, accepting gives a bookmark around "three" in copy 0 and around "one" in copy 2;
  // rejecting gives the opposite in copies 1 and 3.
  const [accepted, rejected, kept, older] = Array.from({ length: 4 }, (_, index) =>
    compared(own, other, {}, index > 1),
  );
  for (const document of [accepted!, kept!]) document.AcceptAllRevisionChanges(true);
  for (const document of [rejected!, older!]) document.RejectAllRevisionChanges(true);
  expect([accepted!, rejected!, kept!, older!].map(laterSeen)).toEqual(
    [other, own, own, other].map((version) => laterSeen(openDocument(version))),
  );
});

const styled = (style: string): string => table(p('cell'), `<w:tblStyle w:val="${style}"/>`);
test.each([
  [
    'a table in a text box',
    `<w:p><w:r><w:pict><v:rect style="width:100pt;height:30pt"><v:textbox><w:txbxContent>${styled('Named')}${p('')}</w:txbxContent></v:textbox></v:rect></w:pict></w:r></w:p>`,
  ],
  ['a table whose style has no name', styled('Nameless')],
  [
    'words that a program has tagged',
    p('here'),
    `<w:p><w:pPr>${ten}</w:pPr><w:smartTag w:element="place">${run('here')}</w:smartTag></w:p>`,
  ],
])('%s is no difference', (_name, own, other = own) => {
  // Without a name the style has no w:name at all, which leaves only its id to find it by.
  const style = (id: string, name = ''): string =>
    `<w:style w:type="table" w:styleId="${id}">${name}<w:tblPr/></w:style>`;
  const styles = style('Named', '<w:name w:val="My grid"/>') + style('Nameless');
  // Where a case gives no second text, the document is compared with itself, and any tracked
  // change would be a false one.
  const document = compared(own + p(''), other + p(''), { styles });
  document.TrackRevisionsManager.CompleteTrackChanges();
  expect(document.TrackRevisionsManager.Have_Changes()).toBe(false);
});
