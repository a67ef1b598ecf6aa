/*
 * Opens small documents from markup, compares them and checks the marks by what accepting or
 * rejecting leaves. The first table compares two versions without tracked changes, with either of
 * them as the older one; the later tables combine texts in which Bob or Eve have tracked changes.
 * Two readers turn a document into one line: textOf tells its text and some formatting, changesIn
 * tells who changed what. Accepting and rejecting use the marks up, so changes are read before
 * that, and where both outcomes are tested a fresh document is opened for each.
 */
import { beforeAll, expect, test } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { openDocument, p, run, table } from '../../../tests/openedDocument.ts';
import { ReviewInfo } from '../../common/formatting/ReviewInfo.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { Clash } from './clashes.ts';
import { DocumentComparison } from './DocumentComparison.ts';
import { turnAround } from './turnAround.ts';

beforeAll(useFontPack);

const author = new ReviewInfo();
// Differences without a tracked change of their own are marked under this name, so Ann in an
// expected list means that nobody had tracked it.
author.UserName = 'Ann';

/** Text with the formatting that matters here. */
function textOf(document: CDocument): string {
  // One entry for a paragraph, joined by slashes, and at the end the number of equations: two
  // cells and a paragraph read as |c/|d/xy/0.
  const lines: string[] = [];
  for (const paragraph of document.GetAllParagraphs({ All: true })) {
    let line = paragraph.IsTableCellContent() ? '|' : '';
    paragraph.CheckRunContent((one) => {
      for (const element of one.Content) {
        const code = element.GetCodePoint();
        // What is neither a blank nor has a code point shows its type in angle brackets, so losing
        // it makes the texts differ. The end of a paragraph shows nothing.
        const letter = element.IsSpace()
          ? ' '
          : code
            ? String.fromCodePoint(code)
            : element.IsParaEnd()
              ? ''
              : `<${element.Type}>`;
        // Bold shows as capitals. A capital in the text looks the same, as in cOlour, where the O
        // is Bob's letter and not bold.
        line += one.Pr.Bold ? letter.toUpperCase() : letter;
      }
      return false;
    });
    lines.push(`${line}${paragraph.Pr.Jc ?? ''}`);
  }
  return [...lines, document.GetAllParaMaths().length].join('/');
}

const bold = (text: string): string => run(text, '<w:b/>');
/**
 * The parts are put in as they are, so paragraph properties such as comeMark have to be the first
 * of them.
 */
const para = (...runs: string[]): string => `<w:p>${runs.join('')}</w:p>`;
/**
 * The grid has two columns, so a row needs two texts. Rows open with a bare tag and no properties,
 * which lets tests put in tracked changes of rows by replacing that tag.
 */
const rows = (...texts: string[][]): string =>
  `<w:tbl><w:tblPr/><w:tblGrid><w:gridCol w:w="2000"/><w:gridCol w:w="2000"/></w:tblGrid>${texts
    .map((cells) => `<w:tr>${cells.map((text) => `<w:tc><w:tcPr/>${p(text)}</w:tc>`).join('')}</w:tr>`)
    .join('')}</w:tbl>`;
const link = (text: string): string => `<w:hyperlink w:anchor="a">${run(text)}</w:hyperlink>`;

const letter = (text: string): string => `<m:r><m:t>${text}</m:t></m:r>`;
/**
 * A fraction, a over b. Its letters are runs of their own, so its removal is listed as two
 * changes, -a and -b.
 */
const equation = `<m:oMath><m:f><m:num>${letter('a')}</m:num><m:den>${letter('b')}</m:den></m:f></m:oMath>`;

const char = (type: string): string => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
/** A table of contents, over as many paragraphs as it has lines. */
const contents = (...texts: string[]): string =>
  texts
    .map((text, index) => {
      // The field begins in the first paragraph and ends in the last; those between hold nothing
      // but their text.
      const begin = `${char('begin')}<w:r><w:instrText>TOC</w:instrText></w:r>${char('separate')}`;
      return para(index === 0 ? begin : '', run(text), index === texts.length - 1 ? char('end') : '');
    })
    .join('');

/**
 * What is shown is stored beside the code, so PAGE can show 1 in one document and 7 in the other,
 * which must count as no difference.
 */
const field = (code: string, shown: string): string =>
  `${char('begin')}<w:r><w:instrText>${code}</w:instrText></w:r>${char('separate')}${run(shown)}${char('end')}`;

/**
 * The two texts are themselves the expected results, so a new case is just a pair. Their order
 * matters: 'a new table' and 'a lost table' hold the same two texts turned around, and so test
 * adding and removing.
 */
const cases: Record<string, [own: string, other: string]> = {
  'a word': [p('one two three'), p('one 2 three')],
  'words at both ends': [p('two three'), p('one two three four')],
  formatting: [para(run('one two three')), para(run('one '), bold('two'), run(' three'))],
  alignment: [p('one'), p('one', '<w:jc w:val="center"/>')],
  'a new paragraph': [p('one') + p('three'), p('one') + p('two, too') + p('three')],
  'a new paragraph at the end': [p('one'), p('one') + p('two', '<w:jc w:val="center"/>')],
  'a lost paragraph': [p('one') + p('two') + p('three'), p('one') + p('three')],
  'a lost paragraph at the end': [p('one', '<w:jc w:val="right"/>') + p('two'), p('one', '<w:jc w:val="right"/>')],
  'a lost paragraph at the end of a cell, behind one with another alignment': [
    table(p('one', '<w:jc w:val="right"/>') + p('two')) + p('x'),
    table(p('one')) + p('x'),
  ],
  'another text': [p('one') + p('two'), p('All of this') + p('is quite') + p('different')],
  'a new table': [p('one') + p('three'), p('one') + table(p('two')) + p('three')],
  'a lost table': [p('one') + table(p('two')) + p('three'), p('one') + p('three')],
  'rows and cells': [
    rows(['a', 'b'], ['name', 'red'], ['x', 'y']) + p(''),
    rows(['a', 'b'], ['name', 'blue'], ['new', 'row'], ['x', 'y']) + p(''),
  ],
  'a link': [para(run('see '), link('here and there')), para(run('look '), link('here or there'))],
  'a field over several paragraphs': [
    p('x') + contents('first one 1', 'second one 2', 'third one 3', 'last one 4') + p('y'),
    p('x') + contents('very first one 1', 'second one 2', 'a new one 3', 'last 4') + p('y'),
  ],
  'another field over several paragraphs': [
    contents('one', 'two', 'three') + p('y'),
    p('one') + contents('four', 'five') + p('y'),
  ],
  'a word between those of a link that has gone': [para(link('one three')), para(run('one two three'))],
  'a word written right before a field': [
    para(run('clause '), field('SEQ c', '4')),
    para(run('clause A'), field('SEQ c', '4'), run('b')),
  ],
  'a new equation': [para(run('see here')), para(run('see '), equation, run(' here')) + para(equation)],
  'a new link': [para(run('see here')), para(run('see '), link('over'), run(' here'))],
};

test.each(Object.entries(cases))('%s: accepted it is the other text, rejected the own one', (_name, [own, other]) => {
  const change = (isOtherOlder = false): CDocument => {
    const document = openDocument(own);
    const version = openDocument(other);
    const rules = { isByWords: true, namePicture: (id: string) => id };
    new DocumentComparison(document, version.Content, rules).markDifferences({ author, isCombining: false });
    // Now the other text counts as the older one: accepting has to give the own text, and
    // rejecting the other one.
    if (isOtherOlder) turnAround([document], author);
    return document;
  };
  const accepted = change();
  accepted.AcceptAllRevisionChanges(true);
  expect(textOf(accepted)).toBe(textOf(openDocument(other)));
  const rejected = change();
  rejected.RejectAllRevisionChanges(true);
  expect(textOf(rejected)).toBe(textOf(openDocument(own)));

  const [kept, older] = [change(true), change(true)];
  kept.AcceptAllRevisionChanges(true);
  older.RejectAllRevisionChanges(true);
  expect([kept, older].map(textOf)).toEqual([own, other].map((text) => textOf(openDocument(text))));
});

test('a formatting that the paragraph has anyway is no difference', () => {
  const document = openDocument(p('one', ''));
  const version = openDocument(p('one', '<w:jc w:val="left"/>'));
  const rules = { isByWords: true, namePicture: (id: string) => id };
  new DocumentComparison(document, version.Content, rules).markDifferences({ author, isCombining: false });
  // This asks the paragraph itself for a tracked change of its properties: it is aligned left
  // without saying so, and a version that says so must mark nothing.
  expect((document.Content[0] as Paragraph).HavePrChange()).toBe(false);
});

/**
 * All these changes carry the same id, and byEve leaves it as it is, so people are told apart by
 * the name alone.
 */
const bob = 'w:id="9" w:author="Bob"';
const gone = (text: string): string =>
  `<w:del ${bob}><w:r><w:delText xml:space="preserve">${text}</w:delText></w:r></w:del>`;
const come = (text: string): string => `<w:ins ${bob}>${run(text)}</w:ins>`;
/**
 * The change stands in the properties of the paragraph and concerns its mark, not its text. An
 * added mark means that the paragraph was parted there from what follows; a removed one, that both
 * are joined once it is accepted.
 */
const comeMark = `<w:pPr><w:rPr><w:ins ${bob}/></w:rPr></w:pPr>`;
const goneMark = `<w:pPr><w:rPr><w:del ${bob}/></w:rPr></w:pPr>`;

/** What Ann and Bob have done: texts removed and added, and formatting in braces. */
function changesIn(document: CDocument): string {
  const changes: string[] = [];
  document.CheckRunContent((one) => {
    // Unlike in textOf, the end of a paragraph is shown, because its mark can be added or removed
    // by itself.
    const letters = one.Content.map((element) =>
      element.IsParaEnd() ? '¶' : element.IsSpace() ? ' ' : String.fromCodePoint(element.GetCodePoint()),
    );
    // The review type is the index: 0 is unchanged and has no sign, 1 is removed, 2 is added.
    const sign = ['', '-', '+'][one.GetReviewType()];
    // One entry for a run, so a single insertion can fill several: Bob's £1,450 is listed as + £1,
    // and +45 and +0. The first of these ends with a comma itself, which is why two commas follow
    // each other in the expected list.
    if (sign && letters.length) changes.push(`${one.GetReviewInfo()!.UserName} ${sign}${letters.join('')}`);
    if (one.HavePrChange()) changes.push(`${one.Pr.ReviewInfo!.UserName} {${letters.join('')}}`);
    return false;
  });
  // Rows come last, whatever their place, and without a sign: a removed row and an added one both
  // read as 'Bob row'.
  for (const table of document.GetAllTables())
    for (const row of table.Content) if (row.GetReviewType()) changes.push(`${row.GetReviewInfo().UserName} row`);
  return changes.join(', ');
}

/**
 * Without this attribute, blanks at the ends of a text may be dropped, and texts such as ' and
 * fees' begin with one.
 */
const openSpaced = (text: string): CDocument => openDocument(text.replaceAll('<w:t>', '<w:t xml:space="preserve">'));

/** Takes in what somebody else has made of a text. Answers where both have replaced the same words. */
function takeIn(document: CDocument, other: string): Clash[] {
  const rules = { isByWords: true, namePicture: (id: string) => id };
  const comparison = new DocumentComparison(document, openSpaced(other).Content, rules);
  const clashes: Clash[] = [];
  // This has to come before the marking: it parts own paragraphs where the other document tells
  // that somebody did, so that their halves can be compared with the halves there.
  comparison.takeBreaks();
  comparison.markDifferences({ author, isCombining: true, onClashes: (found) => clashes.push(...found) });
  return clashes;
}

/** A text that holds what two have made of the same. */
function combine(own: string, other: string): CDocument {
  const document = openSpaced(own);
  takeIn(document, other);
  return document;
}

// The own text has no tracked changes here, so rejecting whatever was taken in must bring it back.
// Bob keeps what he has tracked, even a part of a number: -500.50 and +450.00. Without tracking,
// the number is replaced as a whole under Ann's name: £1,500.50 by £1,450.00.
test.each<[name: string, own: string, other: string, changes: string]>([
  ['a removed word', p('one,two,three'), para(run('one,'), gone('two'), run(',three')), 'Bob -two'],
  ['another word', p('one,two,three'), para(run('one,'), gone('two'), come('2'), run(',three')), 'Bob -two, Bob +2'],
  [
    'the end of one of two words, beside a change that is not tracked',
    p('twos, twos, dogs'),
    para(run('two'), gone('s'), run(', twos, cats')),
    'Bob -s, Ann -dogs, Ann +cats',
  ],
  ['an amount', p('Rent:£1,500.50.'), p('Rent:£1,450.00.'), 'Ann -£1,500.50, Ann +£1,450.00'],
  [
    'a sign, a range or a date',
    p('Fee:5%,pages:3-5,on:12.05.2026'),
    p('Fee:5‰,pages:3-7,on:12.06.2026'),
    'Ann -5%, Ann +5‰, Ann -5, Ann +7, Ann -12.05.2026, Ann +12.06.2026',
  ],
  [
    'a part of an amount',
    p('Rent:£1,500.50.'),
    para(run('Rent:£1,'), gone('500.50'), come('450.00'), run('.')),
    'Bob -500.50, Bob +450.00',
  ],
  ['paragraphs joined', p('one') + p('two'), para(goneMark, run('one')) + p('two'), 'Bob -¶'],
  ['a paragraph that neither has', p('one') + p('two'), p('one') + para(goneMark, gone('x')) + p('two'), ''],
  ['a text that neither has', p('one') + p('two'), p('one') + para(run('a'), gone('b')) + p('two'), 'Ann +a, Ann +¶'],
  [
    'a paragraph parted, with a change in its second half that is not tracked',
    p('The first half.And the second half'),
    para(comeMark, run('The first half.')) + para(run('And a second half')),
    'Bob +¶, Ann -the, Ann +a',
  ],
  [
    'a paragraph behind one like it',
    p('The cat sat here') + p('x'),
    para(comeMark, run('The cat sat here')) + para(come('The dog sat here')) + p('x'),
    'Bob +The dog sat here, Bob +¶',
  ],
  ['formatting', p('one'), para(run('one', `<w:b/><w:rPrChange ${bob}><w:rPr/></w:rPrChange>`)), 'Bob {one}'],
  ['an equation', para(equation, run('x')), para(`<w:del ${bob}>${equation}</w:del>`, run('x')), 'Bob -a, Bob -b'],
  ['a page number that was stored elsewhere', para(field('PAGE', '1')), para(field('PAGE', '7')), ''],
  [
    'a row',
    rows(['a', 'b'], ['c', 'd']) + p(''),
    rows(['a', 'b'], ['c', 'd']).replace('<w:tr>', `<w:tr><w:trPr><w:del ${bob}/></w:trPr>`) + p(''),
    'Bob row',
  ],
])('combined, %s stays the change of who has made it', (_name, own, other, changes) => {
  const document = combine(own, other);
  expect(changesIn(document)).toBe(changes);
  document.RejectAllRevisionChanges(true);
  expect(textOf(document)).toBe(textOf(openDocument(own)));
});

/** Eve has changed the first document, and Bob the second one. */
const byEve = (text: string): string => text.replaceAll('Bob', 'Eve');
/**
 * The run is bold now, and the change keeps its former, empty properties. Once accepted it stays
 * bold and reads as ONE.
 */
const eveBold = `<w:b/><w:rPrChange ${byEve(bob)}><w:rPr/></w:rPrChange>`;

// Digits that two have changed are not mixed: of £1,200 Eve makes £1,300 and Bob £1,450, so his
// number is put in whole behind hers, with a blank between. Where both have made 1,300 by other
// digits, nothing is added. What both have removed stays Eve's change, as her text is the one that
// takes in the other.
test.each<[name: string, own: string, other: string, changes: string, accepted: string]>([
  [
    'words',
    para(run('one,'), byEve(gone('two') + come('2')), run(',three,four')),
    para(run('one,two,'), gone('three') + come('3'), run(',four')),
    'Eve -two, Eve +2, Bob -three, Bob +3',
    'one,2,3,four/0',
  ],
  [
    'letters',
    para(run('colo'), byEve(come('u')), run('r')),
    para(run('c'), gone('o'), come('O'), run('lor')),
    'Bob -o, Bob +O, Eve +u',
    'cOlour/0',
  ],
  [
    'a word, and what stands behind it',
    para(run('dogs'), byEve(come(' and birds')), run(' sleep')),
    para(gone('dogs'), come('cats'), run(' sleep')),
    'Bob -dogs, Bob +cats, Eve + and birds',
    'cats and birds sleep/0',
  ],
  [
    'parts of words, and what stands beside them',
    para(byEve(come('un')), run('paid: 12'), byEve(come(' a day')), run(';')),
    para(come('still '), run('paid: 12'), come('0'), run(';')),
    'Bob +still , Eve +un, Bob +0, Eve + a day',
    'still unpaid: 120 a day;/0',
  ],
  [
    'digits of a number',
    para(run('Rent:£1,'), byEve(gone('2') + come('3')), run('00;')),
    para(run('Rent:£1,'), gone('20'), come('45'), run('0;')),
    'Eve -2, Eve +3, Bob + £1,, Bob +45, Bob +0',
    'Rent:£1,300 £1,450;/0',
  ],
  [
    'digits that each has removed',
    para(run('Rent:1,2'), byEve(gone('0')), run('0;')),
    para(run('Rent:1,'), gone('2'), run('00;')),
    'Eve -0, Bob + 1,, Bob +00',
    'Rent:1,20 1,00;/0',
  ],
  [
    'the same number by other digits',
    para(run('Rent:'), byEve(gone('1,200') + come('1,300')), run(';')),
    para(run('Rent:1,'), gone('2'), come('3'), run('00;')),
    'Eve -1,200, Eve +1,300',
    'Rent:1,300;/0',
  ],
  [
    'the same words',
    para(run('fee:'), byEve(gone('5%') + come('4%')), run(',for:'), byEve(come('dogs') + gone('cats'))),
    para(run('fee:'), gone('5%'), come('4.88%'), run(',for:'), come('cows'), gone('cats')),
    'Eve -5%, Eve +4%, Bob + 4.88%, Eve +dogs, Bob + cows, Eve -cats',
    'fee:4% 4.88%,for:dogs cows/0',
  ],
  [
    'the places before and behind a word',
    para(run('my;'), byEve(come('old;')), run('dog;here,alot')),
    para(run('my;dog;'), come('too;'), run('here,a'), come(','), run('lot')),
    'Eve +old;, Bob +too;, Bob +,',
    'my;old;dog;too;here,a,lot/0',
  ],
  [
    'the blanks around the same word',
    para(run('one'), byEve(gone(' two')), run(' three, four '), byEve(come('old ')), run('dogs')),
    para(run('one '), gone('two '), run('three, four'), gone(' '), run('dogs')),
    'Eve - two, Eve +old ',
    'one three, four old dogs/0',
  ],
  [
    'the signs around the same word',
    para(run('one, '), byEve(gone('two, ')), run('(three), a x '), byEve(gone('b x ')), run('c')),
    para(run('one'), gone(', two'), run(', (three), a '), gone('x b '), run('x c')),
    'Eve -two, , Eve -b x ',
    'one, (three), a x c/0',
  ],
  [
    'words in the same place, of a language without blanks',
    para(run('我喜欢'), byEve(come('大')), run('猫')),
    para(run('我喜欢'), come('黑'), run('猫')),
    'Eve +大, Bob +黑',
    '我喜欢大黑猫/0',
  ],
  [
    'a word and the blank before it',
    para(
      run('one'),
      byEve(gone(' two')),
      run(' three, a'),
      byEve(gone(' ')),
      run('lot, a'),
      byEve(gone(' ')),
      run('b'),
    ),
    para(run('one '), come('big '), run('two three, a lot, a'), come(' new'), run(' b')),
    'Eve - , Bob + big , Eve -two, Eve - , Bob + new , Eve - ',
    'one big  three, alot, a new b/0',
  ],
  [
    'the same words, and others before,',
    para(run('one,'), byEve(gone('two') + come('2') + come(',3')), run(',four')),
    para(run('one,'), gone('two'), come('II'), run(',four')),
    'Eve -two, Eve +2, Eve +,3, Bob + II',
    'one,2,3 II,four/0',
  ],
  [
    'paragraphs',
    para(byEve(goneMark), byEve(gone('one'))) +
      p('two') +
      para(byEve(comeMark), byEve(come('new by Eve'))) +
      p('three'),
    p('one') + para(comeMark, run('two')) + para(come('Bob was here')) + p('three'),
    'Eve -one, Eve -¶, Eve +new by Eve, Eve +¶, Bob +Bob was here, Bob +¶',
    'two/new by Eve/Bob was here/three/0',
  ],
  [
    'new paragraphs behind the same one',
    para(byEve(comeMark), run('one')) + para(byEve(come('cats'))) + p('x'),
    para(comeMark, run('one')) + para(come('dogs')) + p('x'),
    'Eve +¶, Eve +cats, Bob +dogs, Bob +¶',
    'one/cats/dogs/x/0',
  ],
  [
    'the halves of a paragraph',
    para(byEve(comeMark), run('The first half.')) + p('And:second:half'),
    para(run('The first half.And:'), gone('second'), come('2nd'), run(':half')),
    'Eve +¶, Bob -second, Bob +2nd',
    'The first half./And:2nd:half/0',
  ],
  [
    'words of which some are the same',
    para(run('one,'), byEve(come(' and fees')), run(';two')),
    para(run('one,'), come(' and fines'), run(';two')),
    'Eve + and fees, Bob + and fines',
    'one, and fees and fines;two/0',
  ],
  [
    'new paragraphs much like each other',
    p('one') + para(byEve(comeMark), byEve(come('The office may set fees by decree.'))) + p('x'),
    p('one') + para(comeMark, come('The office may set fines by order.')) + p('x'),
    'Eve +The office may set fees by decree., Eve +¶, Bob +The office may set fines by order., Bob +¶',
    'one/The office may set fees by decree./The office may set fines by order./x/0',
  ],
  [
    'words of which some are the same, one of them without tracking,',
    para(run('one,'), byEve(come(' and fees')), run(';two')),
    para(run('one, and fines;two')),
    'Eve + and fees, Ann + and fines',
    'one, and fees and fines;two/0',
  ],
  [
    'new paragraphs much like each other, one of them without tracking,',
    p('one') + para(byEve(comeMark), byEve(come('The office may set fees by decree.'))) + p('x'),
    p('one') + p('The office may set fines by order.') + p('x'),
    'Eve +The office may set fees by decree., Eve +¶, Ann +The office may set fines by order., Ann +¶',
    'one/The office may set fees by decree./The office may set fines by order./x/0',
  ],
  [
    'new rows much like each other',
    rows(['a', 'b'], ['fees', 'new']).replace('</w:tr><w:tr>', `$&<w:trPr><w:ins ${byEve(bob)}/></w:trPr>`) + p('x'),
    rows(['a', 'b'], ['fines', 'new']).replace('</w:tr><w:tr>', `$&<w:trPr><w:ins ${bob}/></w:trPr>`) + p('x'),
    'Bob +fines, Bob +¶, Bob +new, Bob +¶, Eve row, Bob row',
    '|a/|b/|fees/|new/|fines/|new/x/0',
  ],
  ['a removal by both', para(byEve(gone('one,')), run('two')), para(gone('one,'), run('two')), 'Eve -one,', 'two/0'],
  [
    'formatting',
    para(run('one', eveBold), run(',two')),
    para(run('one,'), gone('two')),
    'Eve {one}, Bob -two',
    'ONE,/0',
  ],
  [
    'rows',
    rows(['a', 'b'], ['c', 'd']).replace('<w:tr>', `<w:tr><w:trPr><w:del ${byEve(bob)}/></w:trPr>`) + p('x'),
    rows(['a', 'b'], ['c', 'd']) + para(run('x'), come('y')),
    'Bob +y, Eve row',
    '|c/|d/xy/0',
  ],
])('combined, %s that two have changed are changed by both', (_name, own, other, changes, accepted) => {
  const document = combine(own, other);
  expect(changesIn(document)).toBe(changes);
  document.AcceptAllRevisionChanges(true);
  // The own text can't be the measure here, since it holds Eve's changes from the start; so what
  // accepting everything gives is written out in the table.
  expect(textOf(document)).toBe(accepted);
});

// The marks in the document have to be enough to tell what it has taken in: the second time, cows
// and 1,450 are there already, so neither a clash nor a change may be added.
test('where two have replaced the same words, both versions are told of, and a copy that comes again brings nothing new', () => {
  const replaced = (before: string, text: string): string => gone(before) + come(text);
  // Eve makes cats of dogs and 1,300 of 1,200, and takes the 2 out of 123, which leaves 13.
  const own = [
    run('for '),
    byEve(replaced('dogs', 'cats')),
    run(', 1,'),
    byEve(replaced('2', '3')),
    run('00, 1'),
    byEve(gone('2')),
    run('3 or 456 and more'),
  ];
  // Bob makes 1,450 by two digits where Eve has changed one, and removes the 'or' behind 123. The
  // word 'less' stands here without tracking.
  const other = [
    run('for '),
    replaced('dogs', 'cows'),
    run(', 1,'),
    replaced('20', '45'),
    run('0, 123 '),
    gone('or '),
    run('456 and less'),
  ];
  const document = openSpaced(para(...own));
  // Numbers are told of as wholes, not as the digits 3 and 45. The 2 of 123, the 'or' and the last
  // word are no clashes, since just one of the two texts has changed them.
  expect(takeIn(document, para(...other))).toEqual([
    ['cats', 'cows'],
    ['1,300', '1,450'],
  ]);
  const changes = changesIn(document);
  // The elements are worked out from left to right: the copy is taken in again first, and the
  // changes are listed after that. The other way round, the list would say nothing about the
  // second time.
  expect([takeIn(document, para(...other)), changesIn(document)]).toEqual([[], changes]);
  document.RejectAllRevisionChanges(true);
  // Rejecting takes back the changes of all three people, so what is left is the text from before
  // Eve's and Bob's work, with 123 whole again.
  expect(textOf(document)).toBe('for dogs, 1,200, 123 or 456 and more/0');
});
