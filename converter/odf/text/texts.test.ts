/*
 * Checks the conversion of OpenDocument texts into word-processing packages by looking at the XML
 * that comes out. Except for the test of flat files, the tests write a little ODF markup and hand
 * it to one helper, which packs it, converts it, opens the result and returns a single XML part as
 * a string to be matched. Each call converts afresh and shares no state with others. Expected
 * numbers are in the units of the target format: twips (20 to a point, 1440 to an inch), half
 * points for letters, eighths of a point for borders, and EMU (914400 to an inch, 12700 to a
 * point) for drawings.
 */
import { expect, it } from 'vitest';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { encodePng } from '../../pictures/png.ts';
import { makeOdf, odfPart } from '../testing/makeOdf.ts';
import { odtToPackage } from './index.ts';

/**
 * The first three hold raw markup for the inside of their elements, and files holds whole entries
 * of the package by name. A slot that is left out becomes an empty string, so its element is still
 * there but has no content.
 */
interface Parts {
  automatic?: string;
  common?: string;
  masters?: string;
  files?: Readonly<Record<string, Uint8Array>>;
}

/** A part of the package that a text becomes. */
function part(name: string, body: string, { automatic = '', common = '', masters = '', files }: Parts = {}): string {
  // The automatic styles go into the content and, in the next statement, into the styles as well.
  // That lets one option carry both the looks of paragraphs in the body and the page layouts that
  // master pages refer to by name.
  const content = `<office:automatic-styles>${automatic}</office:automatic-styles><office:body><office:text>${body}</office:text></office:body>`;
  const styles = `<office:styles>${common}</office:styles><office:automatic-styles>${automatic}</office:automatic-styles><office:master-styles>${masters}</office:master-styles>`;
  // The files are spread last, so an entry named content.xml or styles.xml would replace the
  // generated one. Pictures, films and settings.xml reach the package this way.
  const file = makeOdf({ 'content.xml': odfPart(content), 'styles.xml': odfPart(styles), ...files });
  // The second argument is a callback that does nothing, so whatever the converter passes to it
  // has no effect on a test.
  const pack = ZipArchive.open(odtToPackage(file, () => {}))!;
  return new TextDecoder().decode(pack.getFile(`word/${name}.xml`)!);
}
/**
 * Puts strings together without escaping. The last argument is a run of attributes inside the
 * opening tag, such as a parent style, while the properties become child elements, so swapping the
 * two gives broken XML.
 */
const style = (name: string, family: string, properties: string, more = ''): string =>
  `<style:style style:name="${name}" style:family="${family}" ${more}>${properties}</style:style>`;

it('gives large first letters a paragraph of their own', () => {
  // The large part is two letters long, though the span in the text below ends after the first
  // one. The converter has to take the O from the span and the n from the plain text behind it.
  // The distance of 0.1in is 144 twips, which is the w:hSpace expected.
  const automatic = style(
    'D',
    'paragraph',
    '<style:paragraph-properties><style:drop-cap style:lines="3" style:length="2" style:distance="0.1in"/></style:paragraph-properties>',
  );
  const body = part('document', '<text:p text:style-name="D"><text:span>O</text:span>nce upon</text:p>', { automatic });
  // The lazy pattern ends at the first closing tag and takes paragraphs whose opening tag has no
  // attributes. The large letters must be the first such paragraph and the remaining text the
  // second.
  const [cap, rest] = body.match(/<w:p>.*?<\/w:p>/g)!;
  expect(cap).toMatch(/<w:framePr w:dropCap="drop" w:lines="3" w:hSpace="144" [^>]*>.*>O<.*>n</);
  // With the tags removed, the second paragraph must lack exactly the two letters that moved, so
  // nothing is doubled or lost.
  expect(rest!.replace(/<[^>]*>/g, '')).toBe('ce upon');
});

// Each case has a name, the inside of one paragraph and a pattern for the runs made from it. A
// bookmark name that begins with a digit gets an underscore in front and one for each space, so "1
// a b" becomes _1_a_b in both the bookmark and its reference. Quotes may come out as an entity or
// as a plain sign, so patterns accept either; in the index case \1 demands that the closing quote
// has the same form as the opening one. There the backslash and the colons of the key are escaped,
// since a bare colon parts an entry from its subentry.
it.each([
  [
    'a bookmark whose name other programs refuse',
    '<text:bookmark text:name="1 a b"/><text:bookmark-ref text:ref-name="1 a b" text:reference-format="page">9</text:bookmark-ref>',
    /w:name="_1_a_b".* PAGEREF _1_a_b \\h </,
  ],
  [
    'a page that other programs are to find out',
    '<text:bookmark-ref text:ref-name="x" text:reference-format="page"/>',
    /w:fldCharType="begin" w:dirty="1".* PAGEREF x \\h </,
  ],
  ['numbers whose name has vowel signs', '<text:sequence text:name="चित्र">1</text:sequence>', / SEQ चित्र /],
  [
    'the number of a heading',
    '<text:bookmark-ref text:ref-name="x" text:reference-format="number">1</text:bookmark-ref>',
    / REF x \\r \\h </,
  ],
  [
    'a caption with its label',
    'Figure <text:sequence text:ref-name="f0" text:name="Figure">1</text:sequence>: <text:sequence-ref text:ref-name="f0" text:reference-format="category-and-value">Figure 1</text:sequence-ref>',
    /^<w:bookmarkStart w:id="\d" w:name="label_f0"\/>.*Figure.* SEQ Figure .*<w:bookmarkEnd.* REF label_f0 \\h </,
  ],
  [
    'a date that goes on',
    '<text:date style:data-style-name="N">5 March</text:date>',
    / DATE \\@ (&quot;|")d MMMM yyyy(&quot;|") <.*5 March/,
  ],
  [
    'a number in letters of its own',
    '<text:page-number style:num-format="i">ii</text:page-number>',
    / PAGE \\\* roman </,
  ],
  [
    'a place that asks for text',
    '<text:placeholder text:description="Who">&lt;Name&gt;</text:placeholder>',
    /<w:sdt><w:sdtPr><w:alias w:val="Who"\/><w:showingPlcHdr\/><w:text\/>.*&lt;Name&gt;/,
  ],
  [
    'a list to choose from that older programs have written',
    '<loext:content-control><loext:list-item loext:display-text="Passed" loext:value="p"/>Passed</loext:content-control>',
    /<w:dropDownList><w:listItem w:displayText="Passed" w:value="p"\/><\/w:dropDownList>/,
  ],
  [
    'the language of a date to choose',
    '<loext:content-control loext:date="true" loext:date-format="D MMMM YYYY" loext:date-rfc-language-tag="de-DE">3. Mai</loext:content-control>',
    /<w:dateFormat w:val="d MMMM yyyy"\/><w:lid w:val="de-DE"\/>/,
  ],
  [
    'the number of the next page',
    '<text:page-number text:select-page="next">2</text:page-number>',
    / = <.* PAGE <.* \+ 1 </,
  ],
  ['a place for the index', '<text:alphabetical-index-mark text:string-value="b" text:key1="a"/>', / XE (&quot;|")a:b/],
  [
    'signs that part the words of a place for the index',
    '<text:alphabetical-index-mark text:string-value=" " text:key1="C:\\a 1:2"/>',
    / XE (&quot;|")C\\:\\\\a 1\\:2\1/,
  ],
  [
    'text that is not to be seen',
    'a<text:hidden-text text:is-hidden="true" text:string-value="no"/>',
    /<w:rPr><w:vanish\/><\/w:rPr><w:t [^>]*>no</,
  ],
  [
    'a comment that has a name and no end',
    'a<office:annotation office:name="c"><text:p>why</text:p></office:annotation>b',
    /<w:commentReference w:id="0"\/>.*>b</,
  ],
  [
    'a box to tick that came from another program',
    'a<field:fieldmark field:type="vnd.oasis.opendocument.field.FORMCHECKBOX"><field:param field:name="Checkbox_Checked" field:value="true"/></field:fieldmark>',
    /<w:checked w:val="1"\/>.* FORMCHECKBOX </,
  ],
  [
    'a field that came from another program',
    '<field:fieldmark-start field:type="x.UNHANDLED"><field:param field:name="vnd.oasis.opendocument.field.code" field:value="ADDIN X"/></field:fieldmark-start>ADDIN X<field:fieldmark-separator/>shown<field:fieldmark-end/>',
    / ADDIN X <\/w:instrText><\/w:r><w:r><w:fldChar w:fldCharType="separate"\/><\/w:r><w:r><w:t [^>]*>shown<.*"end"/,
  ],
])('keeps %s', (_name, line, expected) => {
  // The date case refers to this style by its name N. Day, space, long month in words, space and
  // long year make up the picture d MMMM yyyy that its field code must have; the other cases leave
  // the style unused.
  const automatic =
    '<number:date-style style:name="N"><number:day/><number:text> </number:text><number:month number:textual="true" number:style="long"/><number:text> </number:text><number:year number:style="long"/></number:date-style>';
  // Takes the inside of the first paragraph, which lets the caption case anchor its pattern at the
  // very start: the bookmark has to open before the word Figure, or a reference to label and
  // number would lose the label.
  const [, runs] = /<w:p>(.*?)<\/w:p>/.exec(part('document', `<text:p>${line}</text:p>`, { automatic }))!;
  expect(runs).toMatch(expected);
});

it('keeps what is calculated and what depends on conditions as fields', () => {
  // German as the language of the document decides the signs in the expected codes: a dot between
  // thousands, a comma before decimals, and a semicolon between the arguments of a function.
  const common =
    '<style:default-style style:family="paragraph"><style:text-properties fo:language="de" fo:country="DE"/></style:default-style>';
  // Two decimals, at least one digit before them, grouping and a trailing euro sign give the
  // picture #.##0,00 €. The cell style C does no more than point at this number style, so the
  // converter must go from cell to style to format.
  const automatic = `<number:number-style style:name="N"><number:number number:decimal-places="2" number:min-integer-digits="1" number:grouping="true"/><number:text> €</number:text></number:number-style>${style('C', 'table-cell', '', 'style:data-style-name="N"')}`;
  const cell = (formula: string, text: string): string =>
    `<table:table-cell table:style-name="C" table:formula="${formula}"><text:p>${text}</text:p></table:table-cell>`;
  // Turns each paragraph into a short notation: { begins a field, | parts its code from its
  // result, } ends it, and [name: ] encloses a bookmark. Bookmarks and field marks must be
  // rewritten before the tags are stripped, because they are tags themselves. Entities are decoded
  // last; if < and > came back earlier, the <> of a condition would be stripped as a tag. The
  // string pattern for bookmark ends replaces the first one in a paragraph, and $& puts the
  // matched text back so that the rest of the tag is still removed.
  const codes = (body: string): string[] => {
    const text = part('document', body, { automatic, common });
    return text
      .split('<w:p>')
      .slice(1)
      .map((line) =>
        line
          .replace(/<w:bookmarkStart [^>]*w:name="(\w+)"\/>/g, '[$1:')
          .replace('<w:bookmarkEnd', ']$&')
          .replace(/<w:fldChar w:fldCharType="(\w)\w*"\/>/g, (_, kind) => ({ b: '{', s: '|', e: '}' })[kind as 'b']!)
          .replace(/<[^>]*>/g, '')
          .replaceAll('&quot;', '"')
          .replaceAll('&lt;', '<')
          .replaceAll('&gt;', '>'),
      );
  };
  // The four formulas try a range, a product with a decimal number, a function with two arguments
  // and a cell of another table. 0.19 is expected as 19/100, a form that needs no decimal sign and
  // so reads the same in any language. The reference to the table Other has no counterpart as a
  // field, so only its shown text 3 stays.
  const rows = [
    cell('ooow:sum &lt;A1:A3&gt;', '6,00 €'),
    cell('ooow:&lt;T.A1&gt;*0.19', '1'),
    cell('ooow:mean(&lt;A1&gt;|&lt;B2&gt;)', '2'),
    cell('ooow:&lt;Other.A1&gt;', '3'),
  ];
  const table = `<table:table table:name="T"><table:table-column table:number-columns-repeated="4"/><table:table-row>${rows.join('')}</table:table-row></table:table>`;
  // The table makes one paragraph for each of its four cells. The slice leaves out whatever
  // paragraphs follow the table.
  expect(codes(table).slice(0, 4)).toEqual([
    `{ = SUM(A1:A3) \\# "#.##0,00 €" |6,00 €}`,
    `{ = A1 * (19/100) \\# "#.##0,00 €" |1}`,
    `{ = AVERAGE(A1;B2) \\# "#.##0,00 €" |2}`,
    '3',
  ]);
  // So come those that another program had read from its own kind of file.
  const imported = '<text:table-formula text:formula="ooow:((&lt;D7&gt;*0,2) ROUND (2))">643,50</text:table-formula>';
  // Here the decimal sign is a comma, so 0,2 becomes 2/10, and ROUND stands between its operands
  // instead of in front of them. It must turn into a function with two arguments. No cell style
  // gives a format in this place, hence no picture after the code.
  expect(codes(`<text:p>${imported}</text:p>`)).toEqual(['{ = (ROUND((D7 * (2/10));(2))) |643,50}']);
  // A declared field has no place in the text where it is set. Its value of 1 has to be written
  // out by the converter before something refers to it.
  const declared =
    '<text:user-field-decls><text:user-field-decl text:name="vip" office:value-type="float" office:value="1"/></text:user-field-decls>';
  // The order of these paragraphs matters, because n is set twice and read afterwards. The second
  // setting uses the value of the first, and both the plain reading and the condition must see the
  // second.
  const lines = [
    '<text:variable-set text:name="n" text:formula="ooow:2">2</text:variable-set>',
    '<text:variable-set text:name="n" text:formula="ooow:n+1">3</text:variable-set>',
    '<text:variable-get text:name="n">3</text:variable-get>',
    '<text:conditional-text text:condition="ooow:n == 3" text:string-value-if-true="a &quot;b&quot;" text:string-value-if-false="c">a "b"</text:conditional-text>',
    '<text:hidden-text text:condition="ooow:NOT(vip)" text:string-value="secret" text:is-hidden="false">secret</text:hidden-text>',
    '<text:conditional-text text:condition="ooow:D.T.Sex EQ &quot;m&quot;" text:string-value-if-true="Mr" text:string-value-if-false="Ms">Ms</text:conditional-text>',
  ];
  // Each setting of n gets a bookmark of its own, value_n and then value_n_1, so the sum refers to
  // the old value while later paragraphs refer to the new one. A constant needs no field, only the
  // bookmark around its text. The declared vip is set by a SET field right before its first use.
  // The condition of hidden text says when to hide, so NOT(vip) is turned round into vip <> 0 with
  // the text as the first choice. Of D.T.Sex only the column name is left as the merge field.
  expect(codes(declared + lines.map((line) => `<text:p>${line}</text:p>`).join(''))).toEqual([
    '[value_n:2]',
    '[value_n_1:{ = value_n + 1 |3}]',
    '{ REF value_n_1 |3}',
    String.raw`{ IF value_n_1 = 3 "a \"b\"" "c" |a "b"}`,
    '{ SET value_vip "1" |[value_vip:1]}{ IF value_vip <> 0 "secret" "" |secret}',
    '{ IF { MERGEFIELD "Sex" |«Sex»} = "m" "Mr" "Ms" |Ms}',
  ]);
});

it('keeps what programs that add sources know of them', () => {
  // The JSON sits inside an attribute, so its quotes are written as entities. The kind in front of
  // it, ITEM or LIST, is what the expected field codes begin with after ADDIN.
  const name = (kind: string): string =>
    `${kind} {&quot;id&quot;:1,&quot;title&quot;:&quot;A book with a long title&quot;}`;
  // A citation is a pair of reference marks around a run of text, while the list of sources is a
  // section around whole paragraphs. Both have to become fields whose code carries the full name
  // and whose result is the enclosed text.
  const cited = `<text:reference-mark-start text:name="${name('ITEM')}"/>(A, 1)<text:reference-mark-end text:name="${name('ITEM')}"/>`;
  const list = `<text:section text:name="${name('LIST')}"><text:p>A: book</text:p><text:p>B: book</text:p></text:section>`;
  const body = part('document', `<text:p>${cited}</text:p>${list}`);
  // For the list, the pattern wants one separator before the first book and the end after the
  // second one. The field therefore spans two paragraphs instead of being closed and opened again
  // at each.
  expect(body).toMatch(/ADDIN ITEM {.*"separate".*\(A, 1\).*"end".*ADDIN LIST {.*"separate".*A: book.*B: book.*"end"/);
});

it('numbers captions by the chapters they are in', () => {
  // Level 2 means that the number of the nearest heading down to that level precedes the caption's
  // own, with a hyphen between them. The declaration applies to each sequence named Figure.
  const numbered = 'text:display-outline-level="2" text:separation-character="-" text:name="Figure"';
  // The first caption shows its chapter and the second shows just a number. The converter has to
  // go by the shown text to see whether there is a chapter part to split off.
  const captions = ['1.2-3', '4'].map(
    (shown) => `<text:p><text:sequence text:name="Figure">${shown}</text:sequence></text:p>`,
  );
  const body = part(
    'document',
    `<text:sequence-decls><text:sequence-decl ${numbered}/></text:sequence-decls>${captions.join('')}`,
  );
  // Tags become bars and neighbouring bars are merged, so a bar marks where one piece of text ends
  // and the next begins, however many elements lie between them.
  const texts = body.match(/<w:p>.*?<\/w:p>/g)!.map((one) => one.replace(/<[^>]*>/g, '|').replace(/\|+/g, '|'));
  // 1.2-3 is split into a STYLEREF field showing 1.2, the hyphen as plain text and a SEQ field
  // showing 3. The \s 2 makes the count begin again at headings of level 2; it is also there for
  // the second caption, which has no chapter in front, as both belong to the same sequence.
  expect(texts).toEqual([
    '| STYLEREF 2 \\s |1.2|-| SEQ Figure \\* ARABIC \\s 2 |3|',
    '| SEQ Figure \\* ARABIC \\s 2 |4|',
  ]);
});

it('refers to captions without the pictures beside them', () => {
  const picture =
    '<draw:frame text:anchor-type="as-char" svg:width="1cm" svg:height="1cm"><draw:text-box><text:p/></draw:text-box></draw:frame>';
  // The same picture stands before the label, among the words and behind them. The places decide
  // the outcome: those at the two edges must stay outside the bookmarks, and the one in the middle
  // must stay inside.
  const caption = `<text:p>${picture}Figure <text:sequence text:ref-name="f" text:name="Figure">1</text:sequence>: A${picture} dam${picture}</text:p>`;
  const shown = ['category-and-value', 'text'].map(
    (format) => `<text:sequence-ref text:reference-format="${format}" text:ref-name="f">x</text:sequence-ref>`,
  );
  const body = part('document', `${caption}<text:p>${shown.join('')}</text:p>`);
  // Returns the XML between the start and the end of the named bookmark. The end is looked up by
  // the id of the start, because two bookmarks overlap on this caption and the nearest end could
  // belong to the other one.
  const marked = (name: string): string | undefined => {
    const [, id, rest] = new RegExp(`<w:bookmarkStart w:id="(\\d+)" w:name="${name}"/>(.*)`, 's').exec(body)!;
    return rest!.split(`<w:bookmarkEnd w:id="${id}"/>`)[0];
  };
  // Field codes are removed together with their content, and other tags without theirs. Otherwise
  // the SEQ code would count as part of the text, and the label would not read as plain Figure 1.
  const texts = ['label_f', 'caption_f'].map((name) =>
    marked(name)!.replace(/<w:instrText.*?<\/w:instrText>|<[^>]*>/g, ''),
  );
  expect(texts).toEqual(['Figure 1', 'Figure 1: A dam']);
  // One that stands among its words is one of them.
  expect([marked('label_f'), marked('caption_f'), body].map((part) => part!.split('<w:drawing>').length - 1)).toEqual([
    0, 1, 3,
  ]);
  // The two references come out in the order of their formats: category and value points at the
  // short bookmark, and text at the one around the whole caption.
  expect(body).toMatch(/ REF label_f \\h .* REF caption_f \\h /);
});

it('keeps links to tables, captions, sections and pictures', () => {
  const table =
    '<table:table table:name="T 1"><table:table-column/><table:table-row><table:table-cell><text:p>a</text:p></table:table-cell></table:table-row></table:table>';
  const caption = '<text:p><text:sequence text:ref-name="refFigure0" text:name="Figure">1</text:sequence></text:p>';
  const section = '<text:section text:name="S"><text:p>b</text:p></text:section>';
  // The word behind the bar tells the kind of the target. The caption is addressed as Figure!0,
  // while its own reference name is refFigure0, so the converter has to bring the two forms
  // together.
  const links = ['T 1|table', 'Figure!0|sequence', 'S|region'].map((to) => `<text:a xlink:href="#${to}">x</text:a>`);
  const body = part('document', `<text:p>${links.join('')}</text:p>${table}${caption}${section}`);
  const names = (pattern: RegExp): (string | undefined)[] => Array.from(body.matchAll(pattern), ([, name]) => name);
  // Compares the anchors with the bookmarks and not with fixed names, so how names are built may
  // change as long as both sides agree. The links are listed in the order in which table, caption
  // and section follow, since the comparison also checks the order.
  expect(names(/w:anchor="(\w+)"/g)).toEqual(names(/<w:bookmarkStart [^>]*w:name="(\w+)"/g));
});

it('leaves protected sections closed', () => {
  const section = (text: string): string => `<text:section text:protected="true" text:name="S">${text}</text:section>`;
  // The second section is protected but has nothing in it. Only one locked control is expected,
  // the one around a, so the empty section must not leave a control behind.
  const body = part('document', `${section('<text:p>a</text:p>')}${section('')}<text:p>b</text:p>`);
  expect(body.match(/<w:lock w:val="contentLocked"\/>.*?<\/w:sdt>/g)).toEqual([expect.stringContaining('>a<')]);
});

it('begins one level of a list anew, and leaves those around it alone', () => {
  const level = (number: number): string =>
    `<text:list-level-style-number text:level="${number}" style:num-format="1"/>`;
  const automatic = `<text:list-style style:name="L">${level(1)}${level(2)}</text:list-style>`;
  // The start value stands on an item of the inner list, which is level 2 of the style L that the
  // outer list names.
  const inner = '<text:list><text:list-item text:start-value="5"><text:p>b</text:p></text:list-item></text:list>';
  const list = `<text:list text:style-name="L"><text:list-item><text:p>a</text:p>${inner}</text:list-item></text:list>`;
  const numbers = part('numbering', list, { automatic });
  // Levels count from 0 in the result, so level 2 is w:ilvl 1. Exactly one override may appear:
  // another for level 0 would also begin the outer list anew.
  expect(numbers.match(/<w:lvlOverride.*?<\/w:lvlOverride>/g)).toEqual([
    '<w:lvlOverride w:ilvl="1"><w:startOverride w:val="5"/></w:lvlOverride>',
  ]);
});

it('goes on with a list that others have followed', () => {
  const automatic =
    '<text:list-style style:name="L"><text:list-level-style-number text:level="1" style:num-format="1"/></text:list-style>';
  const list = (about: string, count: number): string =>
    `<text:list text:style-name="L" ${about}>${'<text:list-item><text:p>a</text:p></text:list-item>'.repeat(count)}</text:list>`;
  // The lists have 2, 3, 1, 1 and 1 items. The third goes on with the first after another list
  // came between; the fourth follows the third directly; the fifth returns to the second.
  const lists = [
    list('xml:id="one"', 2),
    list('xml:id="two"', 3),
    list('xml:id="three" text:continue-list="one"', 1),
    list('text:continue-list="three"', 1),
    list('text:continue-list="two"', 1),
  ].join('');
  // The first list simply counts from its definition. The second shares that definition and so
  // must be told to begin at 1. The third goes on after the 2 items of the first and starts at 3,
  // and the fifth goes on after the 3 items of the second and starts at 4. The fourth needs no
  // entry, since nothing has interrupted the third.
  expect(part('numbering', lists, { automatic }).match(/<w:num w:numId="\d+">.*?<\/w:num>/g)).toEqual([
    expect.not.stringContaining('startOverride'),
    expect.stringContaining('<w:startOverride w:val="1"/>'),
    expect.stringContaining('<w:startOverride w:val="3"/>'),
    expect.stringContaining('<w:startOverride w:val="4"/>'),
  ]);
  // The last character of each match is the quote, so the one before it is the digit; this reads
  // ids of one digit. 11222334 gives the id for each item in turn: two of the first list, three of
  // the second, 3 for both the third and the fourth list, and 4 for the fifth.
  const numbers = part('document', lists, { automatic }).match(/<w:numId w:val="\d"/g)!;
  expect(numbers.map((one) => one.at(-2)).join('')).toBe('11222334');
});

it('counts an item that looks otherwise with the others of its list', () => {
  const look = (name: string, format: string): string =>
    `<text:list-style style:name="${name}"><text:list-level-style-number text:level="1" style:num-format="${format}"/></text:list-style>`;
  const item = (more = ''): string => `<text:list-item ${more}><text:p>x</text:p></text:list-item>`;
  // Two items in the middle take their look from M while they stay in a list of L. The count has
  // to run through all four: 1, B, C, 4.
  const list = `<text:list text:style-name="L">${item()}${item('text:style-override="M"').repeat(2)}${item()}</text:list>`;
  const automatic = look('L', '1') + look('M', 'A');
  // An id is tied to one look, so each change of look needs a new one. The last item cannot return
  // to id 1, because that would go on with 2 instead of 4.
  expect(part('document', list, { automatic }).match(/(?<=<w:numId w:val=")\d/g)).toEqual(['1', '2', '2', '3']);
  const numbers = part('numbering', list, { automatic });
  // Id 2 has the letters of M and starts at 2, the place of its first item. Id 3 is back at the
  // definition of L and starts at 4, after three items have been counted.
  expect(numbers).toMatch(/w:numId="2"><w:abstractNumId w:val="1"\/>.*?<w:startOverride w:val="2"\/>/);
  expect(numbers).toMatch(/w:numId="3"><w:abstractNumId w:val="0"\/>.*?<w:startOverride w:val="4"\/>/);
});

it('numbers headings from where the file says', () => {
  const common =
    '<text:outline-style style:name="Outline"><text:outline-level-style text:level="1" style:num-format="1"/></text:outline-style>';
  const heading = (more = ''): string => `<text:h text:outline-level="1" ${more}>a</text:h>`;
  // The middle heading restarts at 5, and the last one carries no attributes. It must share the id
  // of the middle one in order to become 6, which is why 1, 2, 2 is expected below.
  const body = [heading(), heading('text:restart-numbering="true" text:start-value="5"'), heading()].join('');
  expect(part('document', body, { common }).match(/<w:numId [^>]*>/g)).toEqual(
    [1, 2, 2].map((number) => `<w:numId w:val="${number}"/>`),
  );
  expect(part('numbering', body, { common })).toContain('<w:startOverride w:val="5"/>');
});

it('numbers paragraphs that get the style of numbered headings or items, and no others of these styles', () => {
  // Hides the helper of the same name for this test. The styles here need attributes but no
  // properties, so the element can be empty.
  const style = (name: string, more: string): string =>
    `<style:style style:name="${name}" style:family="paragraph" ${more}/>`;
  const common = `<text:outline-style style:name="Outline"><text:outline-level-style text:level="2" style:num-format="1"/><text:outline-level-style text:level="3" style:num-format="1"/></text:outline-style>
    <text:list-style style:name="L"><text:list-level-style-number text:level="1" style:num-format="a"/></text:list-style>
    ${style('H', 'style:default-outline-level="2"')}${style('I', 'style:list-style-name="L"')}${style('J', 'style:parent-style-name="I" style:list-style-name=""')}`;
  const body =
    '<text:h text:outline-level="2" text:style-name="H">a</text:h><text:p text:style-name="I">b</text:p><text:p text:style-name="J">c</text:p>';
  const ids = (text: string): string[] => Array.from(text.matchAll(/<w:numId w:val="(\d)"/g), ([, id]) => id!);
  // An id of 0 means no numbering. The styles carry 1 for the outline, 2 for the list and 0 for
  // the one that takes it back, while the text adds numbering of its own in just two places and
  // leaves the rest to the styles.
  expect(ids(part('document', body, { common }))).toEqual(['1', '0']);
  expect(ids(part('styles', body, { common }))).toEqual(['1', '2', '0']);
  // The indents of the list go with its numbers.
  const plain = '<w:numId w:val="0"/></w:numPr><w:ind w:left="0" w:right="0" w:firstLine="0"/>';
  expect(
    [part('document', body, { common }), part('styles', body, { common })].every((xml) => xml.includes(plain)),
  ).toBe(true);
  // The inner group refuses to run past the start of another level. The style H must therefore be
  // named within w:ilvl 1, which is level 2 of the outline, and not merely somewhere behind it.
  expect(part('numbering', body, { common })).toMatch(/w:ilvl="1">(?:(?!<w:lvl ).)*<w:pStyle w:val="H"\/>/);
});

it.each([
  ['text:min-label-width="1cm"', false],
  ['text:min-label-distance="0.4cm"', true],
])('begins the text of an item where its label ends unless that has room of its own: %s', (room, isClose) => {
  // The room is the one attribute that varies. A label with a minimum width keeps the usual gap,
  // while one with just a minimum distance is followed by a single space.
  const automatic = `<text:list-style style:name="L"><text:list-level-style-number text:level="1" style:num-format="1"><style:list-level-properties ${room}/></text:list-level-style-number></text:list-style>`;
  const list = '<text:list text:style-name="L"><text:list-item><text:p>a</text:p></text:list-item></text:list>';
  expect(part('numbering', list, { automatic }).includes('<w:suff w:val="space"/>')).toBe(isClose);
});

// A format can be a sample of a series instead of a single sign. The Chinese and Hebrew samples
// have a counterpart; the Greek one falls back to decimal numbers, so the list stays numbered. An
// empty format means that no number is shown.
it.each([
  ['一, 二, 三, ...', 'chineseCounting'],
  ['א, ב, ג, ...', 'hebrew1'],
  ['Ω, …', 'decimal'],
  ['', 'none'],
])('numbers a list with "%s"', (format, expected) => {
  const level = `<text:list-level-style-number text:level="1" style:num-format="${format}"/>`;
  const list = '<text:list text:style-name="L"><text:list-item><text:p>a</text:p></text:list-item></text:list>';
  const automatic = `<text:list-style style:name="L">${level}</text:list-style>`;
  expect(part('numbering', list, { automatic })).toContain(`<w:numFmt w:val="${expected}"/>`);
});

it('lets other programs make a table of contents anew', () => {
  // The link names its target as 1.Start|outline. The number of the chapter and the word behind
  // the bar have to be dropped to arrive at the bookmark heading_Start.
  const entry = '<text:p><text:a xlink:href="#1.Start|outline">Start 1</text:a></text:p>';
  const contents = `<text:table-of-content><text:table-of-content-source text:outline-level="2"/><text:index-body>${entry}${entry}</text:index-body></text:table-of-content>`;
  const body = part('document', `${contents}<text:h text:outline-level="1">Start</text:h>`);
  // The source takes headings down to level 2, which gives the range 1-2. Both entries must lie
  // between the separator and the end of a single field, so that making the table anew replaces
  // the two together.
  expect(body).toMatch(/"begin".* TOC \\o (&quot;|")1-2(&quot;|") .*"separate".*Start 1.*Start 1.*"end"/);
  expect(body).toMatch(/w:anchor="heading_Start".*<w:bookmarkStart w:id="\d" w:name="heading_Start"\/>/);
});

it('lets tables of contents list what has certain styles alone, and not their own heading', () => {
  // The source style stands under level 2 and is named T, but a program that rebuilds the table
  // looks for names as they are displayed. The expected switch is therefore My titles,2.
  const styles =
    '<text:index-source-styles text:outline-level="2"><text:index-source-style text:style-name="T"/></text:index-source-styles>';
  // Headings are switched off as a source and certain styles are switched on, so the code must
  // have \t and no \o range.
  const contents = `<text:table-of-content><text:table-of-content-source text:use-outline-level="false" text:use-index-source-styles="true">${styles}</text:table-of-content-source><text:index-body><text:p/></text:index-body></text:table-of-content>`;
  const common =
    style('T', 'paragraph', '', 'style:display-name="My titles"') +
    style('C', 'paragraph', '', 'style:default-outline-level=""');
  expect(part('document', contents, { common })).toMatch(/ TOC \\h \\z \\t (&quot;|")My titles,2(&quot;|") /);
  // An empty outline level means none at all. It is written as 9, which stands for body text, and
  // keeps a style such as that of the table's own heading from being listed.
  expect(part('styles', '', { common })).toMatch(/w:styleId="C".*<w:outlineLvl w:val="9"\/>/);
});

it('keeps paragraphs out of the outline that are no headings, though their style is based on one of these', () => {
  // C says nothing of an outline level and so inherits level 1 from H. In the source format a
  // plain paragraph is still no heading, whereas in the result the level of a style applies to
  // whatever uses it.
  const common =
    style('H', 'paragraph', '', 'style:default-outline-level="1"') +
    style('C', 'paragraph', '', 'style:parent-style-name="H"');
  const body =
    '<text:p text:style-name="C">Contents</text:p><text:h text:style-name="C" text:outline-level="1">a</text:h>';
  const levels = part('document', body, { common }).matchAll(/<w:outlineLvl w:val="(\d)"/g);
  // The plain paragraph gets 9 to cancel the inherited level. The true heading in the same style
  // gets its level 1 written as 0, as levels count from 0 there.
  expect(Array.from(levels, ([, level]) => level)).toEqual(['9', '0']);
});

it('numbers lines, breaks words and has columns of different widths', () => {
  // Breaking words is off by default here and turned on by the style H, so the paragraph has to
  // contradict the default explicitly.
  const common =
    '<text:linenumbering-configuration text:number-lines="true" text:increment="5"/><style:default-style style:family="paragraph"><style:text-properties fo:hyphenate="false"/></style:default-style>';
  const column = (width: number): string => `<style:column style:rel-width="${width}*"/>`;
  // H turns the breaking of words on again, and S divides a section into two columns with shares
  // of 1000 and 3000.
  const automatic =
    style('H', 'paragraph', '<style:text-properties fo:hyphenate="true"/>') +
    style(
      'S',
      'section',
      `<style:section-properties><style:columns fo:column-count="2">${column(1000)}${column(3000)}</style:columns></style:section-properties>`,
    );
  const text = '<text:section text:style-name="S"><text:p text:style-name="H">a</text:p></text:section>';
  const body = part('document', text, { automatic, common });
  // A value of 0 takes back the ban on breaking words for this paragraph. It has an effect only if
  // the settings switch hyphenation on for the document, which the last check of this test covers.
  expect(body).toContain('<w:suppressAutoHyphens w:val="0"/>');
  expect(body).toMatch(/<w:lnNumType w:countBy="5" [^>]*>/);
  const widths = Array.from(body.matchAll(/<w:col w:w="(\d+)"/g), ([, width]) => Number(width));
  // The shares give a ratio of 3. Widths are whole twips, so a deviation below 0.05 is allowed for
  // rounding.
  expect(widths[1]! / widths[0]!).toBeCloseTo(3, 1);
  expect(part('settings', text, { automatic, common })).toContain('<w:autoHyphenation/>');
});

it('gives pages on both sides their headers where two masters take turns', () => {
  const layout = (name: string, use: string): string =>
    `<style:page-layout style:name="${name}" style:page-usage="${use}"><style:page-layout-properties/></style:page-layout>`;
  const master = (name: string, next: string): string =>
    `<style:master-page style:name="${name}" style:page-layout-name="${name}" style:next-style-name="${next}"><style:header><text:p>${name}</text:p></style:header></style:master-page>`;
  // Each master names the other as the next one, so their pages alternate without end. That is
  // expressed by a default and an even header within one section.
  const body = part('document', '<text:p>a</text:p>', {
    automatic: layout('Left', 'left') + layout('Right', 'right'),
    masters: master('Left', 'Right') + master('Right', 'Left'),
  });
  expect(body.match(/headerReference w:type="\w+"/g)).toEqual([
    'headerReference w:type="default"',
    'headerReference w:type="even"',
  ]);
  // A title page would set the first page apart, but the first page here is simply one of the two
  // that take turns.
  expect(body).not.toContain('titlePg');
});

// 1cm is 567 twips and 2cm is 1134. With different margins the cover and the pages after it need a
// section each; with equal margins one section is enough, and the break stays a plain page break.
it.each([
  ['2cm', ['567', '1134']],
  ['1cm', ['567']],
])('gives the pages behind a cover their own margins from the first break on: %s', (margin, expected) => {
  const layout = (name: string, size: string): string =>
    `<style:page-layout style:name="${name}"><style:page-layout-properties fo:margin="${size}"/></style:page-layout>`;
  // The master of the cover names Rest as the next one, without saying where its page ends. The
  // paragraph with a page break is the first place where this is known, so the section has to
  // change there; the last paragraph must not cause another change.
  const body = part('document', '<text:p>cover</text:p><text:p text:style-name="P">a</text:p><text:p>b</text:p>', {
    automatic:
      layout('C', '1cm') +
      layout('R', margin) +
      style('P', 'paragraph', '<style:paragraph-properties fo:break-before="page"/>'),
    masters:
      '<style:master-page style:name="Cover" style:page-layout-name="C" style:next-style-name="Rest"/>' +
      '<style:master-page style:name="Rest" style:page-layout-name="R"/>',
  });
  expect(Array.from(body.matchAll(/<w:pgMar w:top="(\d+)"/g), ([, top]) => top)).toEqual(expected);
});

it('puts the footer behind a first page of another kind where its own pages have it', () => {
  const layout = (name: string, size: string): string =>
    `<style:page-layout style:name="${name}"><style:page-layout-properties fo:margin="${size}"/></style:page-layout>`;
  const footer = '<style:footer><text:p>b</text:p></style:footer>';
  // The cover has margins of 2cm and no footer, and the pages behind it have 1cm and a footer. The
  // text is a single paragraph, so one section has to serve both kinds of page.
  const body = part('document', '<text:p>a</text:p>', {
    automatic: layout('C', '2cm') + layout('R', '1cm'),
    masters:
      '<style:master-page style:name="Cover" style:page-layout-name="C" style:next-style-name="Rest"/>' +
      `<style:master-page style:name="Rest" style:page-layout-name="R">${footer}</style:master-page>`,
  });
  // The bottom margin is that of the cover, 2cm or 1134 twips. The distance of the footer is the
  // 1cm of its own layout, 567 twips, so it is not moved up to the cover's margin.
  expect(body).toMatch(/<w:pgMar [^>]*w:bottom="1134" [^>]*w:footer="567"/);
});

it('keeps the room inside the margins of a page that has no border', () => {
  // Margin and padding add up to 10mm + 15mm = 25mm, which is 1417 twips. The padding counts even
  // without a border to stand inside of.
  const page = '<style:page-layout-properties fo:margin="1cm" fo:padding="15mm" fo:border="none"/>';
  const body = part('document', '<text:p>a</text:p>', {
    automatic: `<style:page-layout style:name="L">${page}</style:page-layout>`,
    masters: '<style:master-page style:name="Standard" style:page-layout-name="L"/>',
  });
  expect(body).toMatch(/<w:pgMar w:top="1417" w:right="1417" w:bottom="1417" w:left="1417"/);
});

it('cuts a picture by its own size, and keeps groups', () => {
  // The picture is 96 pixels wide and high, which the expected clip takes as one inch each way.
  const files = {
    'a.png': encodePng({ width: 96, height: 96, channels: 1, colors: new Uint8Array(96 * 96) }),
  };
  // The four values of a clip are top, right, bottom and left, so half an inch is cut from the
  // left side.
  const automatic = style('G', 'graphic', '<style:graphic-properties fo:clip="rect(0in, 0in, 0in, 0.5in)"/>');
  const frame =
    '<draw:frame draw:style-name="G" svg:x="1in" svg:y="0in" svg:width="2in" svg:height="2in"><draw:image xlink:href="a.png"/></draw:frame>';
  // The frame covers 1in to 3in across and 0in to 2in down, and the rectangle 4in to 5in across
  // and 1in to 3in down. Together they span 4in by 3in, as the group states no size of its own.
  const group = `<draw:g text:anchor-type="as-char">${frame}<draw:rect svg:x="4in" svg:y="1in" svg:width="1in" svg:height="2in"/></draw:g>`;
  const body = part('document', `<text:p>${group}</text:p>`, { automatic, files });
  // Half an inch of a picture one inch wide is 50 percent, written as 50000. Measured against the
  // frame of 2in it would be 25000 and too little would be cut.
  expect(body).toContain('<a:srcRect l="50000" t="0" r="0" b="0"/>');
  // 4in times 914400 is 3657600, and 3in gives 2743200. Picture and rectangle must both stay
  // within one group instead of becoming separate drawings.
  expect(body).toMatch(/<wp:inline.*<wp:extent cx="3657600" cy="2743200"\/>.*<wpg:wgp>.*<pic:pic>.*<wps:wsp>/);
});

// Addresses on the net or on a disk stay links to the outside. A relative address whose file is
// not in the package cannot be linked usefully, so a picture is embedded in its place.
it.each([
  ['from the net', 'https://a.b/c.png', 'link'],
  ['from the disk of its writer', 'file:///home/a/c.png', 'link'],
  ['that did not come along, as a frame with its name', '../c.png', 'embed'],
])('shows a picture %s, whatever stands in its frame for programs that cannot', (_, address, kind) => {
  // The empty text box is the second form of the same frame, meant for programs that cannot show
  // the first. If the converter chose it, there would be no picture element to match.
  const frame = `<draw:frame svg:width="2cm" svg:height="1cm"><draw:image xlink:href="${address}"/><draw:text-box/></draw:frame>`;
  expect(part('document', `<text:p>${frame}</text:p>`)).toMatch(new RegExp(`<pic:pic>.*<a:blip r:${kind}="`));
});

it('keeps tables within the margins that pages have where they say nothing of them', () => {
  const automatic = style('T', 'table', '<style:table-properties style:rel-width="100%"/>');
  const cell = '<table:table-cell><text:p>a</text:p></table:table-cell>';
  const table = `<table:table table:style-name="T"><table:table-column/><table:table-row>${cell}</table:table-row></table:table>`;
  // Without a page layout the page is 11906 twips wide with margins of 2cm, or 1134, on either
  // side. A table of 100 percent gets what is left: 11906 - 2 * 1134 = 9638.
  expect(part('document', table, { automatic })).toMatch(
    /<w:gridCol w:w="9638"\/>.*<w:pgSz w:w="11906" .*w:right="1134" .*w:left="1134"/,
  );
});

it('keeps columns as wide as their shares of the table, whatever stands in them', () => {
  // The star marks a share and not a length. 32766 to 16383 is 2 to 1, and the sum of the shares
  // need not match the width of the table.
  const column = (name: string, share: number): string =>
    style(name, 'table-column', `<style:table-column-properties style:rel-column-width="${share}*"/>`);
  const automatic =
    style('T', 'table', '<style:table-properties style:width="6in"/>') + column('A', 32766) + column('B', 16383);
  const cell = '<table:table-cell><text:p>a</text:p></table:table-cell>';
  const table = `<table:table table:style-name="T"><table:table-column table:style-name="A"/><table:table-column table:style-name="B"/><table:table-row>${cell}${cell}</table:table-row></table:table>`;
  // 6in is 8640 twips, divided 2 to 1 into 5760 and 2880. The fixed layout keeps a program from
  // changing these widths to suit the text in the cells.
  expect(part('document', table, { automatic })).toMatch(
    /<w:tblLayout w:type="fixed"\/>.*<w:gridCol w:w="5760"\/><w:gridCol w:w="2880"\/>/,
  );
});

it('keeps tables as wide as they say when columns were taken out', () => {
  // Two columns of 2in make 4in, but the table says 6in. The width of the table wins and the
  // columns grow in proportion to 3in each, or 4320 twips.
  const automatic =
    style('T', 'table', '<style:table-properties style:width="6in"/>') +
    style('A', 'table-column', '<style:table-column-properties style:column-width="2in"/>');
  const table = `<table:table table:style-name="T"><table:table-column table:style-name="A" table:number-columns-repeated="2"/><table:table-row><table:table-cell/></table:table-row></table:table>`;
  expect(part('document', table, { automatic })).toMatch(/<w:gridCol w:w="4320"\/><w:gridCol w:w="4320"\/>/);
});

it('has one usual style, whichever name the file has for it', () => {
  // The file brings a style that already has the name of the usual one in the result. Writing both
  // would give two styles with one name and one id, so they must be merged into one.
  const common = style('Normal', 'paragraph', '<style:text-properties fo:font-size="9pt"/>');
  const styles = part('styles', '<text:p>a</text:p>', { common });
  expect(styles.match(/<w:name w:val="Normal"\/>/g)).toHaveLength(1);
  expect(styles).toContain('w:default="1" w:styleId="Normal"');
});

it('reads a document that is one text and no package', () => {
  // This input is plain XML from its first byte and not an archive. It cannot go through the
  // helper above, which always packs its markup into a file.
  const flat = odfPart('<office:body><office:text><text:p>flat</text:p></office:text></office:body>');
  const pack = ZipArchive.open(odtToPackage(new TextEncoder().encode(`<?xml version="1.0"?>${flat}`), () => {}))!;
  expect(new TextDecoder().decode(pack.getFile('word/document.xml')!)).toContain('>flat<');
});

/**
 * The background names a.png, so whoever uses it must also put a file of that name into the
 * package. It serves both a paragraph here and a page layout further below.
 */
const ground = '<style:background-image xlink:href="a.png" style:repeat="stretch"/>';
/**
 * The smallest picture possible, for tests in which the size of a picture's content plays no part.
 */
const one = encodePng({ width: 1, height: 1, channels: 1, colors: new Uint8Array(1) });

// Cases have a look for the paragraph, its text and a pattern. The size of 150% refers to the
// parent's 10pt, so 15pt or 30 half points. The indent is the margin plus padding plus border, 20
// + 9 + 1 = 30pt or 600 twips, because the border is drawn outside the indent of the text. Of two
// drawings with equal order, the later one gets the higher number, 4098 after 4097.
it.each([
  [
    'a size in percent of its style',
    '<style:text-properties fo:font-size="150%"/>',
    'a',
    /<w:sz w:val="30"\/><\/w:rPr><w:t/,
  ],
  [
    'a shadow around a frame',
    '<style:paragraph-properties fo:border="1pt solid #000000" style:shadow="#808080 1pt 1pt"/>',
    'a',
    /<w:top [^>]*w:shadow="1"/,
  ],
  [
    'a border within the margins',
    '<style:paragraph-properties fo:margin-left="20pt" fo:padding="9pt" fo:border-left="1pt solid #000000"/>',
    'a',
    /<w:ind w:left="600"\/>/,
  ],
  [
    'a picture behind its text',
    `<style:paragraph-properties>${ground}</style:paragraph-properties>`,
    'a',
    /behindDoc="1".*<a:blipFill.*>a</,
  ],
  [
    'a line of hyphens to cut along',
    '<style:paragraph-properties><style:tab-stops><style:tab-stop style:position="9pt" style:leader-style="solid" style:leader-text="-"/></style:tab-stops></style:paragraph-properties>',
    'a',
    /<w:tab [^>]*w:leader="hyphen"/,
  ],
  [
    'drawings of the same order, of which the later one lies on top',
    '',
    '<draw:frame draw:z-index="2"><draw:text-box/></draw:frame>'.repeat(2),
    /relativeHeight="4097".*relativeHeight="4098"/,
  ],
  [
    'a field of a serial letter',
    '',
    '<text:database-display text:column-name="City">x</text:database-display>',
    /MERGEFIELD (&quot;|")City/,
  ],
  [
    'a film',
    '',
    '<draw:frame svg:width="9pt" svg:height="9pt" text:anchor-type="as-char"><draw:plugin xlink:href="a.mp4"/></draw:frame>',
    /ProgID="Package"/,
  ],
  ['a place where a word may break', '', 'soft\u00adly', />soft<.*<w:softHyphen\/>.*>ly</],
  [
    'a tip of a link',
    '',
    '<text:a xlink:href="http://a.b/" office:title="tip">x</text:a>',
    /<w:hyperlink [^>]*w:tooltip="tip"/,
  ],
])('keeps %s', (_what, look, text, expected) => {
  // The parent exists to give the percentage something to refer to. Cases with an empty look still
  // use the style P and thus inherit its 10pt.
  const common = style('A', 'paragraph', '<style:text-properties fo:font-size="10pt"/>');
  const automatic = style('P', 'paragraph', look, 'style:parent-style-name="A"');
  // Both files go into every package, so cases can name them without bringing files of their own;
  // those that do not use them are not affected.
  const files = { 'a.png': one, 'a.mp4': Uint8Array.of(1) };
  expect(part('document', `<text:p text:style-name="P">${text}</text:p>`, { automatic, common, files })).toMatch(
    expected,
  );
});

it.each([
  ['true', true],
  ['false', false],
  ['', true],
])('adds up the space between paragraphs unless a file says "%s"', (value, isAdded) => {
  // An empty value leaves the item out entirely, because the empty string is returned as it is.
  // That case tests a file without the setting, which must behave as if it said true.
  const item = value && `<config:config-item config:name="AddParaTableSpacing">${value}</config:config-item>`;
  const files = { 'settings.xml': new TextEncoder().encode(odfPart(`<office:settings>${item}</office:settings>`)) };
  const settings = part('settings', '<text:p>a</text:p>', { files });
  // The element switches off the way of HTML, in which the larger of two neighbouring spaces wins.
  // With it in place the space below one paragraph and above the next add up.
  expect(settings.includes('<w:doNotUseHTMLParagraphAutoSpacing/>')).toBe(isAdded);
});

it('lets a style take back what the one that it is based on says', () => {
  const based = (name: string, parent: string, ofParagraph: string, ofText: string): string =>
    `<style:style style:name="${name}" style:family="paragraph" ${parent}><style:paragraph-properties ${ofParagraph}/><style:text-properties ${ofText}/></style:style>`;
  // Each pair has the properties of A first and those with which B takes them back second. B does
  // not mention the left margin, so that one has to survive.
  const ofParagraph = [
    'fo:break-before="page" fo:background-color="#ff0000" fo:margin-left="20pt" fo:border="1pt solid #000000"',
    'fo:break-before="auto" fo:background-color="transparent" fo:border="none"',
  ];
  const ofText = [
    'style:text-line-through-type="double" fo:border="1pt solid #000000"',
    'style:text-line-through-type="none" fo:border="none"',
  ];
  const styles =
    based('A', '', ofParagraph[0]!, ofText[0]!) +
    based('B', 'style:parent-style-name="A"', ofParagraph[1]!, ofText[1]!);
  const body = '<text:p>a</text:p><text:p text:style-name="B">b</text:p>';
  // Splits the styles at their opening tags and keeps the pieces for A and B. The first is
  // skipped, so this relies on A being written before B, in the order of the file.
  const [, own] = part('styles', body, { common: styles })
    .split('<w:style ')
    .filter((text) => /w:styleId="[AB]"/.test(text));
  // Leaving a property out would let the value of A shine through, so B must write out the value
  // that means nothing. The indent is given again because a border takes part in it: without one,
  // it is the plain margin of 20pt, or 400 twips.
  for (const property of [
    'pageBreakBefore w:val="0"',
    'dstrike w:val="0"',
    'bdr w:val="nil"',
    'shd w:val="clear" w:color="auto" w:fill="auto"',
    'ind w:left="400" w:right="0"',
  ])
    expect(own).toContain(`<w:${property}/>`);
});

it('says nothing of double lines beside a single one, which other programs would take away', () => {
  const automatic = style('T', 'text', '<style:text-properties style:text-line-through-style="solid"/>');
  const struck = part('document', '<text:p><text:span text:style-name="T">a</text:span></text:p>', { automatic });
  // The pattern finds both kinds of line, and the list must hold the single one alone. An added
  // double line with the value 0 would count as a second match and fail the test.
  expect(struck.match(/<w:d?strike[^>]*>/g)).toEqual(['<w:strike/>']);
});

it('goes on to another page or column where a paragraph or a table ends one', () => {
  // The break belongs to the end of the paragraph, while the result can express a page break only
  // as a property of what comes next.
  const after = (what: string): string =>
    style('P', 'paragraph', `<style:paragraph-properties fo:break-after="${what}"/>`);
  const table =
    '<table:table><table:table-column/><table:table-row><table:table-cell><text:p>b</text:p></table:table-cell></table:table-row></table:table>';
  const page = part('document', `<text:p text:style-name="P">a</text:p>${table}<text:p>c</text:p>`, {
    automatic: after('page'),
  });
  // What comes next is a table, which has no such property. The break therefore moves into the
  // first paragraph of its first cell, after a and before b, and must not show up again at c.
  expect(page.match(/pageBreakBefore|>[abc]</g)).toEqual(['>a<', 'pageBreakBefore', '>b<', '>c<']);
  const column = part('document', '<text:p text:style-name="P">a</text:p><text:p>b</text:p>', {
    automatic: after('column'),
  });
  // For a column there is a break element within the text, so it has to stand between the two
  // paragraphs' words.
  expect(column).toMatch(/>a<.*w:type="column".*>b</);
});

it('gives letters of each script the size and weight that they have', () => {
  // Sizes are 12pt for Western letters and 20pt for Asian ones, or 24 and 40 half points. Weight
  // is set for Asian and complex scripts but not for Western ones.
  const letters =
    '<style:text-properties fo:font-size="12pt" style:font-size-asian="20pt" style:font-weight-asian="bold" style:font-weight-complex="bold"/>';
  const body = part('document', '<text:p text:style-name="P">ab 漢字、字 cd مرحبا، بك 字体</text:p>', {
    automatic: style('P', 'paragraph', letters),
  });
  // Gives the text of each run followed by the marks found in its properties. The pattern takes
  // w:b by its whole name, so the separate mark for bold complex letters, w:bCs, would not be
  // listed.
  const runs = [...body.matchAll(/<w:r>(?:<w:rPr>(.*?)<\/w:rPr>)?<w:t [^>]*>(.*?)</g)].map(([, look = '', text]) => [
    text,
    ...(look.match(/<w:(b|rtl|sz w:val="\d+")\/>/g) ?? []),
  ]);
  // Signs follow the script around them: the Chinese comma stays in the Asian run and the Arabic
  // one in the run from right to left. The space between the Arabic and the last Chinese word
  // belongs to neither and gets a run with the Western size.
  expect(runs).toEqual([
    ['ab ', '<w:sz w:val="24"/>'],
    ['漢字、字', '<w:b/>', '<w:sz w:val="40"/>'],
    [' cd ', '<w:sz w:val="24"/>'],
    ['مرحبا، بك', '<w:sz w:val="24"/>', '<w:rtl/>'],
    [' ', '<w:sz w:val="24"/>'],
    ['字体', '<w:b/>', '<w:sz w:val="40"/>'],
  ]);
});

it('lets a text go on in the frame that the first one names', () => {
  const frame = (name: string, text: string): string =>
    `<draw:frame draw:name="${name}" svg:width="1in" svg:height="1in">${text}</draw:frame>`;
  // The first box names b as the place where its text goes on. The third is in no chain and shows
  // that boxes do not get an id without need.
  const frames =
    frame('a', '<draw:text-box draw:chain-next-name="b"><text:p>a</text:p></draw:text-box>') +
    frame('b', '<draw:text-box/>') +
    frame('c', '<draw:text-box><text:p>c</text:p></draw:text-box>');
  const links = part('document', `<text:p>${frames}</text:p>`).match(/<wps:(?:txbx|linkedTxbx)[^>]*>/g);
  // The second frame repeats the id of the first and has 1 as its place in the chain, counted from
  // 0 for the frame that holds the text. A different id would cut the connection and leave it
  // empty.
  expect(links).toEqual(['<wps:txbx id="16384">', '<wps:linkedTxbx id="16384" seq="1"/>', '<wps:txbx>']);
});

// The default for all frames is a solid blue. A background colour replaces it, a transparent one
// removes it, and a fill colour alone changes the colour while the solid kind of fill is still
// inherited.
it.each([
  ['fo:background-color="#ffffff"', '<a:solidFill><a:srgbClr val="FFFFFF"/></a:solidFill>'],
  ['fo:background-color="transparent"', '<a:noFill/>'],
  ['draw:fill-color="#00ff00"', '<a:solidFill><a:srgbClr val="00FF00"/></a:solidFill>'],
])('the colour of a frame hides the fill that all of them have: %s', (own, expected) => {
  const look = (properties: string): string => `<style:graphic-properties ${properties}/>`;
  const frame =
    '<draw:frame draw:style-name="G" svg:width="1in" svg:height="1in"><draw:text-box><text:p>a</text:p></draw:text-box></draw:frame>';
  const common = `<style:default-style style:family="graphic">${look('draw:fill="solid" draw:fill-color="#0000ff"')}</style:default-style>`;
  const body = part('document', `<text:p>${frame}</text:p>`, { common, automatic: style('G', 'graphic', look(own)) });
  // The fill has to follow the geometry directly, so the inherited blue cannot stand before it as
  // a second fill.
  expect(body).toContain(`</a:prstGeom>${expected}`);
});

// For letters in an arch the fill of the shape moves to the letters, and the shape itself gets
// neither fill nor line; a height of 50pt gives letters of 40pt, or 80 half points. A shape
// without any fill in its style gets the colour 99CCFF. A path that is not closed stays without a
// fill though its style has one.
it.each([
  [
    'letters in an arch, with the colour of their shape',
    'draw:fill-color="#ff0000"',
    '<draw:custom-shape draw:style-name="G" svg:width="99pt" svg:height="50pt"><text:p>Hi</text:p><draw:enhanced-geometry draw:text-path="true" draw:type="fontwork-arch-up-curve"/></draw:custom-shape>',
    /<a:noFill\/><a:ln><a:noFill\/><\/a:ln>.*<w:color w:val="FF0000"\/><w:sz w:val="80"\/>.*<a:prstTxWarp prst="textArchUp"/,
  ],
  [
    'a shape that nobody has coloured',
    'draw:stroke="none"',
    '<draw:rect draw:style-name="G" svg:width="1in" svg:height="1in"/>',
    /<a:solidFill><a:srgbClr val="99CCFF"/,
  ],
  [
    'a line by hand that has no inside',
    'draw:fill="solid" draw:fill-color="#ff0000"',
    '<draw:path draw:style-name="G" svg:width="1in" svg:height="1in" svg:viewBox="0 0 9 9" svg:d="M0 0L9 9L0 9"/>',
    /<\/a:custGeom><a:noFill\/>/,
  ],
  [
    'the line around a box in a group',
    'draw:stroke="solid" svg:stroke-color="#ff0000"',
    '<draw:g><draw:frame draw:style-name="G" svg:width="1in" svg:height="1in"><draw:text-box/></draw:frame></draw:g>',
    /<a:ln [^>]*><a:solidFill><a:srgbClr val="FF0000"/,
  ],
  [
    'a frame to cut out',
    'fo:border="1pt dashed #000000"',
    '<draw:frame draw:style-name="G"><draw:text-box/></draw:frame>',
    /<a:prstDash val="dash"/,
  ],
])('draws %s', (_what, look, drawing, expected) => {
  const automatic = style('G', 'graphic', `<style:graphic-properties ${look}/>`);
  expect(part('document', `<text:p>${drawing}</text:p>`, { automatic })).toMatch(expected);
});

// Cases have the wrapping, the width in inches if one is checked, the least width and the text.
// Text that fits on a line is not wrapped and the box fits itself to it. Long text is wrapped at
// 6.5in, and a least width that suffices becomes the fixed width. A least width that is too small
// for the text must not narrow it.
it.each([
  ['a short text', 'none', undefined, '', 'Short'],
  ['a text as wide as a page', 'square', 6.5, '', 'Long text. '.repeat(20)],
  ['a text that has room in the least width', 'square', 2, 'fo:min-width="2in"', 'Short'],
  ['a text wider than that', 'none', undefined, 'fo:min-width="0.1in"', 'Short'],
  ['the number of a page', 'none', 0.5, 'fo:min-width="0.0161in"', '<text:page-number>0</text:page-number>'],
])('a frame without a width is as wide as %s', (_, wrap, inches, least, text) => {
  const frame = `<draw:frame text:anchor-type="as-char"><draw:text-box ${least}><text:p>${text}</text:p></draw:text-box></draw:frame>`;
  const body = part('document', `<text:p>${frame}</text:p>`);
  // The two settings belong together: a box that does not wrap adapts to its text, and one that
  // wraps keeps the size it was given.
  expect(body).toMatch(new RegExp(`wrap="${wrap}"[^>]*><a:${wrap === 'none' ? 'spAutoFit' : 'noAutofit'}/>`));
  // Cases without a number depend on measuring the text, so only the kind of wrapping is checked
  // for them. Elsewhere 2in must give 2 * 914400 = 1828800.
  if (inches) expect(body).toContain(`<wp:extent cx="${inches * 914_400}"`);
});

it('leaves no empty line behind the text of a shape', () => {
  const shape =
    '<draw:custom-shape svg:width="1in" svg:height="1in"><text:p>a</text:p><draw:enhanced-geometry draw:type="ellipse"/></draw:custom-shape>';
  // The geometry follows the paragraph inside the shape. Treated as content, it would open a
  // second, empty paragraph and push the text out of place.
  const [, inside] = /<w:txbxContent>(.*)<\/w:txbxContent>/.exec(part('document', `<text:p>${shape}</text:p>`))!;
  expect(inside!.match(/<w:p>/g)).toHaveLength(1);
});

it('puts the picture of pages into a header that takes no room', () => {
  // The page is 200pt by 300pt with margins of 20pt, and the picture belongs to the page itself,
  // not to a paragraph.
  const automatic = `<style:page-layout style:name="L"><style:page-layout-properties fo:page-width="200pt" fo:page-height="300pt" fo:margin="20pt">${ground}</style:page-layout-properties></style:page-layout>`;
  const masters = '<style:master-page style:name="Standard" style:page-layout-name="L"/>';
  const parts = { automatic, masters, files: { 'a.png': one } };
  // The picture fills the area within the margins: 160pt * 12700 = 2032000 and 260pt * 12700 =
  // 3302000. The paragraph that holds it has an exact height of 20 twips, a single point.
  expect(part('header1', '<text:p>a</text:p>', parts)).toMatch(
    /w:line="20" w:lineRule="exact".*<wp:extent cx="2032000" cy="3302000"/,
  );
  // The top margin stays at 20pt, or 400 twips. Putting the header at 0 keeps this added paragraph
  // from pushing the text down.
  expect(part('document', '<text:p>a</text:p>', parts)).toMatch(/<w:pgMar w:top="400" [^>]*w:header="0"/);
});

it('draws the lines between headers, footers and the text at their paragraphs, below what the header holds', () => {
  const look = (name: string, side: string): string =>
    `<style:${name}-style><style:header-footer-properties fo:min-height="50pt" fo:margin-bottom="20pt" fo:border-${side}="1pt solid #c00000" fo:padding="2pt"/></style:${name}-style>`;
  const automatic = `<style:page-layout style:name="L">${look('header', 'bottom')}${look('footer', 'top')}</style:page-layout>`;
  // Two paragraphs in each band make it visible at which of them the line is drawn.
  const band = (name: string): string => `<style:${name}><text:p>a</text:p><text:p>b</text:p></style:${name}>`;
  const masters = `<style:master-page style:name="Standard" style:page-layout-name="L">${band('header')}${band('footer')}</style:master-page>`;
  // The width of 1pt is 8 eighths, and the padding of 2pt is written in whole points as the space
  // between line and text.
  const line = (side: string, room: number): string =>
    `<w:pBdr><w:${side} w:val="single" w:sz="8" w:space="${room}" w:color="C00000"/></w:pBdr>`;
  const [header, footer] = ['header1', 'footer1'].map((name) => part(name, '<text:p/>', { automatic, masters }));
  // In the header the line belongs to the last paragraph, b, and in the footer to the first one,
  // a. Those are the edges that face the text of the page.
  expect(header).toMatch(new RegExp(`>a</w:t>.*${line('bottom', 2)}.*>b</w:t>`));
  expect(footer).toMatch(new RegExp(`${line('top', 2)}.*>a</w:t>`));
});

// A section has one top margin, so it takes the smaller of the two, and the pages with the larger
// one make up the difference in their header. For 100pt on the first page against 50pt, the margin
// is 50pt or 1000 twips, and the first header adds 50pt. For 20pt, the margin is 400 twips, and
// the default header of the later pages adds 30pt, or 600.
it.each([
  ['100pt', 'w:top="1000"', 'first', 1000],
  ['20pt', 'w:top="400"', 'default', 600],
])('gives the pages behind the first one of a letter their own margins where that has %s', (top, own, kind, room) => {
  const layout = (name: string, margin: string): string =>
    `<style:page-layout style:name="${name}"><style:page-layout-properties fo:margin="30pt" fo:margin-top="${margin}"/></style:page-layout>`;
  const automatic = `${layout('F', top)}${layout('N', '50pt')}<style:style style:name="P" style:family="paragraph" style:master-page-name="First"/>`;
  const masters =
    '<style:master-page style:name="Standard" style:page-layout-name="N"/><style:master-page style:name="First" style:page-layout-name="F" style:next-style-name="Standard"/>';
  const parts = { automatic, masters };
  const text = '<text:p text:style-name="P">a</text:p>';
  const body = part('document', text, parts);
  expect(body).toContain(`<w:pgMar ${own} `);
  // There must be exactly one header, on the pages that need the extra room. Neither master has a
  // header of its own, so this one exists for the spacer alone.
  expect(body.match(/<w:headerReference w:type="\w+"/g)).toEqual([`<w:headerReference w:type="${kind}"`]);
  expect(part('header1', text, parts)).toContain(`w:line="${room}" w:lineRule="exact"`);
});

// With dynamic spacing the header's text may use up the 30pt below it, so the text of the page
// begins at 600 twips. Without it those 30pt stay free beneath the header's paragraph, which adds
// 276 twips: 600 + 276 = 876.
it.each([
  ['true', 600],
  ['false', 876],
])('lets a header grow into the room below it where that is dynamic: %s', (isDynamic, top) => {
  const look = `<style:header-style><style:header-footer-properties fo:min-height="30pt" fo:margin-bottom="30pt" style:dynamic-spacing="${isDynamic}"/></style:header-style>`;
  const automatic = `<style:page-layout style:name="L"><style:page-layout-properties fo:margin="0pt"/>${look}</style:page-layout>`;
  const masters =
    '<style:master-page style:name="Standard" style:page-layout-name="L"><style:header><text:p>a</text:p></style:header></style:master-page>';
  expect(part('document', '<text:p>a</text:p>', { automatic, masters })).toContain(`<w:pgMar w:top="${top}" `);
});

// 5pt above and 10pt below are 100 and 200 twips. Without a known setting both remain. One setting
// removes the space above the first paragraph, the other the space below in cells, and each must
// leave the other side as it is.
it.each([
  ['', '', 'w:before="100" w:after="200"'],
  ['AddParaTableSpacingAtStart', 'false', 'w:before="0" w:after="200"'],
  ['AddParaSpacingToTableCells', 'true', 'w:before="100" w:after="200"'],
  ['AddParaSpacingToTableCells', 'false', 'w:before="100" w:after="0"'],
])('gives cells the space around their paragraphs unless a file says otherwise: %s %s', (name, value, expected) => {
  const item = `<config:config-item config:name="${name}">${value}</config:config-item>`;
  const files = { 'settings.xml': new TextEncoder().encode(odfPart(`<office:settings>${item}</office:settings>`)) };
  const look = '<style:paragraph-properties fo:margin-top="5pt" fo:margin-bottom="10pt"/>';
  const table =
    '<table:table><table:table-column/><table:table-row><table:table-cell><text:p text:style-name="P">a</text:p></table:table-cell></table:table-row></table:table>';
  const text = part('document', table, { automatic: style('P', 'paragraph', look), files });
  expect(text).toContain(`<w:spacing ${expected}/>`);
});

// Word joins two tables that touch into one, so a paragraph has to stand between them. It has no
// space around it and a height of exactly 20 twips, or 1pt, so that it is hardly seen. The second
// case starts the table on another kind of page and needs the same paragraph.
it.each(['', 'table:style-name="T"'])('lets a table follow another one without a line between them: %s', (look) => {
  const table = (more: string): string =>
    `<table:table ${more}><table:table-column/><table:table-row><table:table-cell><text:p>a</text:p></table:table-cell></table:table-row></table:table>`;
  const automatic = style('T', 'table', '', 'style:master-page-name="M"');
  const masters = '<style:master-page style:name="M"/>';
  const body = part('document', `${table('')}${table(look)}<text:p/>`, { automatic, masters });
  expect(body).toMatch(/<\/w:tbl><w:p><w:pPr><w:spacing w:before="0" w:after="0" w:line="20" w:lineRule="exact"\/>/);
});

it('begins no page within a table', () => {
  const automatic = style('P', 'paragraph', '<style:paragraph-properties fo:break-before="page"/>');
  const line = '<text:p text:style-name="P">a</text:p>';
  // The same paragraph stands once before the table and once in a cell, both with a style that
  // asks for a page break.
  const text = part(
    'document',
    `${line}<table:table><table:table-column/><table:table-row><table:table-cell>${line}</table:table-cell></table:table-row></table:table>`,
    { automatic },
  );
  // Outside the table the break stays. In the cell a value of 0 takes it back explicitly, since
  // dropping the element would not cancel one that comes from a style.
  expect(text.match(/<w:pageBreakBefore[^>]*>/g)).toEqual(['<w:pageBreakBefore/>', '<w:pageBreakBefore w:val="0"/>']);
});

it('begins the text of a first page where its header ends, also below a line', () => {
  const layout = (name: string, band: string): string =>
    `<style:page-layout style:name="${name}"><style:page-layout-properties fo:margin="30pt"/>${band}</style:page-layout>`;
  const look =
    '<style:header-style><style:header-footer-properties fo:min-height="100pt" fo:border-bottom="1pt solid #c00000"/></style:header-style>';
  // Both layouts have margins of 30pt, so the difference between the first page and the others
  // comes from the header band of F alone.
  const automatic = `${layout('F', look)}${layout('N', '')}<style:style style:name="P" style:family="paragraph" style:master-page-name="First"/>`;
  const masters =
    '<style:master-page style:name="Standard" style:page-layout-name="N"/><style:master-page style:name="First" style:page-layout-name="F" style:next-style-name="Standard"><style:header><text:p>a</text:p></style:header></style:master-page>';
  const header = part('header1', '<text:p text:style-name="P">a</text:p>', { automatic, masters });
  // The first element of the match is the whole text and becomes NaN, which the destructuring
  // skips. What is left is the space at the line, in points, and the height of the spacer, in
  // twips.
  const [, room, rest] = /w:space="(\d+)".*w:line="(\d+)" w:lineRule="exact"/.exec(header)!.map(Number);
  // The header must be 100pt high, which is 2000 twips. The space is multiplied by 20 to become
  // twips, the spacer is already in them, and 12 * 23 = 276 is what the header's paragraph takes
  // up. The space beneath the text has to be taken off the spacer, or the page would begin too
  // low.
  expect(room! * 20 + rest! + 12 * 23).toBe(2000);
});

it('lets text flow along the outline of a picture', () => {
  // The outline has its own coordinates, 100 wide and 50 high, which do not depend on the size of
  // the frame.
  const contour =
    '<draw:contour-polygon svg:viewBox="0 0 100 50" draw:points="0,0 100,0 50,50" draw:recreate-on-edit="false"/>';
  const frame = `<draw:frame draw:style-name="G" text:anchor-type="paragraph" svg:width="2cm" svg:height="1cm"><draw:image xlink:href="a.png"/>${contour}</draw:frame>`;
  const look = '<style:graphic-properties style:wrap="parallel" style:wrap-contour="true"/>';
  const files = { 'a.png': one };
  const body = part('document', `<text:p>${frame}</text:p>`, { automatic: style('G', 'graphic', look), files });
  // Points are scaled to a square of 21600 each way. The point 50,50 lies half across and fully
  // down, so it becomes 10800 and 21600.
  expect(body).toMatch(
    /<wp:wrapTight [^>]*><wp:wrapPolygon [^>]*><wp:start x="0" y="0"\/><wp:lineTo x="21600" y="0"\/><wp:lineTo x="10800" y="21600"\/>/,
  );
});

// The first line is 2pt thick, or 16 eighths; half as wide as the text and set to the right, it is
// drawn as a border with an indent on the left and none on the right. A width of 0 leaves an empty
// paragraph without a line. The thin black line of a quarter width is near enough to the usual one
// to be written as the plain separator.
it.each([
  [
    'style:width="2pt" style:rel-width="50%" style:color="#ff0000" style:adjustment="right"',
    /<w:top w:val="single" w:sz="16" [^>]*w:color="FF0000"\/>.*<w:ind w:left="[1-9]\d+" w:right="0"\/>/,
  ],
  ['style:width="0cm"', /<w:footnote w:type="separator" [^>]*><w:p><w:pPr><w:spacing [^>]*\/><\/w:pPr><\/w:p>/],
  ['style:width="0.018cm" style:rel-width="25%" style:color="#000000"', /<w:separator\/>/],
])('has the line above footnotes that the pages say: %s', (line, expected) => {
  const automatic = `<style:page-layout style:name="L"><style:page-layout-properties><style:footnote-sep ${line}/></style:page-layout-properties></style:page-layout>`;
  const masters = '<style:master-page style:name="Standard" style:page-layout-name="L"/>';
  // The note is needed for the text to have footnotes at all, as the line above them is looked up
  // in their part.
  const note = '<text:note text:note-class="footnote"><text:note-body><text:p>n</text:p></text:note-body></text:note>';
  expect(part('footnotes', `<text:p>a${note}</text:p>`, { automatic, masters })).toMatch(expected);
});

it('a comment on text that somebody has added is no added text itself', () => {
  const added =
    '<text:tracked-changes><text:changed-region text:id="i"><text:insertion><office:change-info/></text:insertion></text:changed-region></text:tracked-changes>';
  const comment = '<office:annotation><text:p>why</text:p></office:annotation>';
  // The comment stands in the middle of the added text, so the range of the change covers it as
  // well.
  const body = `${added}<text:p><text:change-start text:change-id="i"/>a${comment}b<text:change-end text:change-id="i"/></text:p>`;
  // The insertion is written on either side of the comment, once around a and once around b. The
  // comment's own words are kept in another part, where they must carry no mark of having been
  // inserted.
  expect(part('document', body)).toMatch(/<w:ins .*>a<.*<w:ins .*>b</);
  expect(part('comments', body)).toMatch(/>why</);
  expect(part('comments', body)).not.toContain('<w:ins ');
});
