/*
 * Checks the conversion of OpenDocument texts, spreadsheets and presentations by running small
 * files through it and looking at the XML that comes out. A case builds its content.xml, and where
 * needed its styles.xml, from strings, packs them with makeOdf, converts them and reads single
 * parts of the resulting archive. Expectations match fragments of those parts, so they depend on
 * the order of elements and attributes as written. A few cases skip the archive and call the
 * formula translator or the shape geometry directly. The cases share no state that changes, so
 * they can run in any order.
 */
import { describe, expect, it } from 'vitest';
import { headerPartsOf } from '#pravik/cell/pages/headerParts.ts';
import { readHeaderRuns } from '#pravik/cell/pages/headerRuns.ts';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { DamagedFileError, EncryptedFileError } from '../package/SourcePackage.ts';
import { OdfElement } from './base/OdfElement.ts';
import { EnhancedPath } from './drawing/EnhancedPath.ts';
import { odpToPackage, odsToPackage, odtToPackage } from './index.ts';
import { formulaToA1 } from './sheet/formulas.ts';
import { makeOdf, odfPart } from './testing/makeOdf.ts';

/**
 * Gives an empty string when the bytes are no archive or the part is not in it. A missing part
 * therefore shows up as a failed match in the expectation and not as an exception here.
 */
const read = (bytes: Uint8Array, name: string): string =>
  new TextDecoder().decode(ZipArchive.open(bytes)?.getFile(name) ?? new Uint8Array());

/**
 * Covers the common case of one content.xml without a styles.xml: styles go into the automatic
 * styles, the body into office:text, and the main document part comes back. Reports of losses are
 * dropped, so a case that cares about them has to call the converter itself.
 */
const text = (body: string, styles = ''): string => {
  const content = odfPart(
    `<office:automatic-styles>${styles}</office:automatic-styles><office:body><office:text>${body}</office:text></office:body>`,
  );
  return read(
    odtToPackage(makeOdf({ 'content.xml': content }), () => {}),
    'word/document.xml',
  );
};

describe('text documents', () => {
  // The line begins with two blanks, which vanish, and the blanks and the line break between a and
  // b shrink to one. The two blanks of text:s are meant to stay, so they arrive in a run of their
  // own.
  it('keeps blanks, direct formatting, links and notes of a line', () => {
    const xml = text(
      '<text:p>  a \n b<text:s text:c="2"/><text:span text:style-name="T1">c</text:span><text:a xlink:href="https://x.y/">d</text:a><text:note text:note-class="footnote"><text:note-body><text:p>n</text:p></text:note-body></text:note></text:p>',
      '<style:style style:name="T1" style:family="text"><style:text-properties fo:font-weight="bold" fo:color="#ff0000"/></style:style>',
    );
    // Without xml:space="preserve" a reader may drop blanks at the edges of w:t, and the run that
    // holds nothing but two blanks would be lost.
    expect(xml).toContain('<w:t xml:space="preserve">a b</w:t></w:r><w:r><w:t xml:space="preserve">  </w:t>');
    expect(xml).toContain('<w:rPr><w:b/><w:color w:val="FF0000"/></w:rPr><w:t xml:space="preserve">c</w:t>');
    expect(xml).toMatch(/<w:hyperlink r:id="rId\d">.*d<.*<w:footnoteReference w:id="1"\/>/);
  });

  // The mark has to be written twice: after the reference in the text, where customMarkFollows
  // stops Word from showing a number, and again at the start of the note itself, before its text.
  it('keeps the mark that a note has in place of a number', () => {
    const content = odfPart(
      '<office:body><office:text><text:p>a<text:note text:note-class="footnote"><text:note-citation text:label="*">*</text:note-citation><text:note-body><text:p>n</text:p></text:note-body></text:note></text:p></office:text></office:body>',
    );
    const file = odtToPackage(makeOdf({ 'content.xml': content }), () => {});
    expect(read(file, 'word/document.xml')).toMatch(/w:customMarkFollows="1" w:id="1"\/><w:t [^>]*>\*</);
    expect(read(file, 'word/footnotes.xml')).toMatch(/<w:t [^>]*>\*<.*>n</);
  });

  // Bold is a toggle in WordprocessingML: set in both the paragraph style and the character style,
  // it cancels itself out. The run under Title therefore needs a direct w:b to stay bold. The
  // paragraph style Other is not defined and brings no bold, so there the character style is
  // enough and nothing is added.
  it('leaves bold text of a style bold in a paragraph whose style is bold', () => {
    const style = (name: string, family: string): string =>
      `<style:style style:name="${name}" style:family="${family}"><style:text-properties fo:font-weight="bold"/></style:style>`;
    const styles = odfPart(`<office:styles>${style('Title', 'paragraph')}${style('Strong', 'text')}</office:styles>`);
    const line = (name: string): string =>
      `<text:p text:style-name="${name}"><text:span text:style-name="Strong">a</text:span></text:p>`;
    const body = odfPart(`<office:body><office:text>${line('Title')}${line('Other')}</office:text></office:body>`);
    const file = odtToPackage(makeOdf({ 'content.xml': body, 'styles.xml': styles }), () => {});
    // The optional group catches a w:b that directly follows the style. It is undefined where the
    // run has none, which is what the second line expects.
    const looks = [...read(file, 'word/document.xml').matchAll(/<w:rStyle w:val="Char.Strong"\/>(<w:b\/>)?/g)];
    expect(looks.map(([, bold]) => bold)).toEqual(['<w:b/>', undefined]);
  });

  // The grid is three columns by two rows, with a cell over the first two of both. In the first
  // row the covered cell disappears into gridSpan 2. In the second, the two covered cells become
  // one cell with the same gridSpan and a vMerge without a value, which means "goes on from
  // above". Each row thus has two w:tc elements.
  it('writes merged cells once, and what they cover below as their continuation', () => {
    const xml = text(
      '<table:table><table:table-column table:number-columns-repeated="3"/><table:table-row><table:table-cell table:number-columns-spanned="2" table:number-rows-spanned="2"><text:p>a</text:p></table:table-cell><table:covered-table-cell/><table:table-cell/></table:table-row><table:table-row><table:covered-table-cell table:number-columns-repeated="2"/><table:table-cell/></table:table-row></table:table>',
    );
    // Reduces each cell to its span and merge marks. A cell with neither gives undefined, which
    // stands for the plain third column in both rows.
    const cells = [...xml.matchAll(/<w:tc>.*?<\/w:tc>/g)].map(([cell]) =>
      cell.match(/gridSpan w:val="\d"|vMerge[^/]*/g)?.join(' '),
    );
    expect(cells).toEqual([
      'gridSpan w:val="2" vMerge w:val="restart"',
      undefined,
      'gridSpan w:val="2" vMerge',
      undefined,
    ]);
  });

  // All three lists use the style L1, so the style alone can't tell them apart. The second gets a
  // new numId and starts again at 1, while the third asks to continue and takes the numId of the
  // list just before it, hence 1, 2, 2.
  it('counts each list anew, and goes on where the file says so', () => {
    const list = (more = ''): string =>
      `<text:list text:style-name="L1"${more}><text:list-item><text:p>a</text:p></text:list-item></text:list>`;
    const xml = text(
      list() + list() + list(' text:continue-numbering="true"'),
      '<text:list-style style:name="L1"><text:list-level-style-number text:level="1" style:num-format="1" style:num-suffix="."/></text:list-style>',
    );
    expect([...xml.matchAll(/numId w:val="(\d)"/g)].map(([, id]) => id)).toEqual(['1', '2', '2']);
  });

  // The level carries style:num-suffix="." although it is a bullet. The suffix belongs to numbers,
  // so the level text has to be the bullet character alone and not "•.".
  it('shows bullets without the dot that their list names for numbers', () => {
    const content = odfPart(
      '<office:automatic-styles><text:list-style style:name="L"><text:list-level-style-bullet text:level="1" text:bullet-char="•" style:num-suffix="."/></text:list-style></office:automatic-styles>' +
        '<office:body><office:text><text:list text:style-name="L"><text:list-item><text:p>a</text:p></text:list-item></text:list></office:text></office:body>',
    );
    const file = odtToPackage(makeOdf({ 'content.xml': content }), () => {});
    expect(read(file, 'word/numbering.xml')).toContain('<w:lvlText w:val="•"/>');
  });

  // Replies and the settled state live in commentsExtended.xml, which points at comments through
  // the w14:paraId of their paragraphs. Both comments therefore need an id there. The second names
  // "one" as its parent, and that name has to be resolved to the id 00000001.
  it('keeps which comments are settled, and what they answer', () => {
    const loext = 'xmlns:loext="urn:org:documentfoundation:names:experimental:office:xmlns:loext:1.0"';
    const content = odfPart(
      `<office:body><office:text><text:p>a<office:annotation ${loext} office:name="one" loext:resolved="true"><text:p>b</text:p></office:annotation><office:annotation ${loext} loext:parent-name="one"><text:p>c</text:p></office:annotation></text:p></office:text></office:body>`,
    );
    const file = odtToPackage(makeOdf({ 'content.xml': content }), () => {});
    expect(read(file, 'word/comments.xml').match(/w14:paraId="\d+"/g)).toHaveLength(2);
    expect(read(file, 'word/commentsExtended.xml')).toContain(
      '<w15:commentEx w15:paraId="00000001" w15:done="1"/><w15:commentEx w15:paraId="00000002" w15:paraIdParent="00000001" w15:done="0"/>',
    );
  });

  // A Word section that lacks a reference to a header or footer takes over the one of the section
  // before. For Bare, four empty parts must therefore be written, or the bands of Standard would
  // run on. Standard has a left header but no left footer, so its even footer repeats the usual
  // one.
  it('ends headers where pages have none, and shows the usual ones where pages on the left have none of their own', () => {
    const master = (name: string, bands: string): string =>
      `<style:master-page style:name="${name}" style:page-layout-name="L">${bands}</style:master-page>`;
    const band = (name: string): string => `<style:${name}><text:p>${name}</text:p></style:${name}>`;
    const styles = odfPart(
      `<office:master-styles>${master('Standard', band('header') + band('header-left') + band('footer'))}${master('Bare', '')}</office:master-styles>`,
    );
    const content = odfPart(
      '<office:automatic-styles><style:style style:name="P" style:family="paragraph" style:master-page-name="Bare"/></office:automatic-styles><office:body><office:text><text:p>a</text:p><text:p text:style-name="P">b</text:p></office:text></office:body>',
    );
    const file = odtToPackage(makeOdf({ 'content.xml': content, 'styles.xml': styles }), () => {});
    // Maps relationship ids to their targets, since the sections name headers and footers only by
    // id.
    const targets = new Map(
      Array.from(read(file, 'word/_rels/document.xml.rels').matchAll(/<Relationship [^>]*>/g), ([link]) => [
        /Id="([^"]*)/.exec(link)![1]!,
        /Target="([^"]*)/.exec(link)![1]!,
      ]),
    );
    // Lists the references of one section as type and visible text. An empty part leaves just the
    // type and a blank, as in "default ". The targets may start with /word/, which is cut off
    // before the path is put together.
    const shown = (section: string): string[] =>
      Array.from(section.matchAll(/<w:(?:header|footer)Reference w:type="(\w+)" r:id="(\w+)"/g), ([, type, id]) => {
        const part = read(file, `word/${targets.get(id!)!.replace('/word/', '')}`);
        return `${type} ${part.replace(/<[^>]*>/g, '').trim()}`;
      });
    const sections = read(file, 'word/document.xml').match(/<w:sectPr>.*?<\/w:sectPr>/g)!;
    expect(sections.map(shown)).toEqual([
      ['default header', 'even header-left', 'default footer', 'even footer'],
      ['default ', 'even ', 'default ', 'even '],
    ]);
  });

  // A control in the text holds only an id; its kind and value stand in office:forms, apart from
  // the place where it is shown. The three ids cover an entered text, a ticked box and a list with
  // its second option selected. Text of the hidden section is kept but marked with w:vanish, so it
  // isn't lost.
  it('hides what hidden sections hold, and keeps controls of forms with what was entered', () => {
    const form = 'xmlns:form="urn:oasis:names:tc:opendocument:xmlns:form:1.0"';
    const controls = [
      '<form:text form:id="a" form:name="Name" form:current-value="Ann"/>',
      '<form:checkbox form:id="b" form:label="Yes" form:current-state="checked"/>',
      '<form:listbox form:id="c"><form:option form:label="one"/><form:option form:label="two" form:selected="true"/></form:listbox>',
    ].join('');
    const xml = text(
      `<office:forms ${form}><form:form>${controls}</form:form></office:forms><text:section text:display="none"><text:p>secret</text:p></text:section><text:p>${['a', 'b', 'c'].map((id) => `<draw:control draw:control="${id}"/>`).join('')}</text:p>`,
    );
    expect(xml).toMatch(/<w:rPr><w:vanish\/><\/w:rPr><w:t [^>]*>secret/);
    // Also takes a run that directly follows the control, because the label of the checkbox stands
    // behind the control and not inside it. That gives "☒ Yes" for b, while a and c are followed
    // by no such run and yield their value alone.
    const parts = xml.match(/<w:sdt>.*?<\/w:sdt>(<w:r>.*?<\/w:r>)?/g)!;
    expect(parts.map((part) => part.replace(/<[^>]*>/g, ''))).toEqual(['Ann', '☒ Yes', 'two']);
    expect(xml).toContain('<w14:checked w14:val="1"/>');
    expect(xml).toContain('<w:dropDownList><w:listItem w:displayText="one" w:value="one"/>');
  });

  // The bold of the base letters is expected twice: on the run that holds w:ruby and on the run
  // inside w:rubyBase. The alignment comes from the ruby style R, not from the text style T.
  it('puts the reading above letters, which keep their look', () => {
    const xml = text(
      '<text:p><text:ruby text:style-name="R"><text:ruby-base><text:span text:style-name="T">漢</text:span></text:ruby-base><text:ruby-text>kan</text:ruby-text></text:ruby></text:p>',
      '<style:style style:name="T" style:family="text"><style:text-properties fo:font-weight="bold"/></style:style><style:style style:name="R" style:family="ruby"><style:ruby-properties style:ruby-align="left"/></style:style>',
    );
    expect(xml).toMatch(
      /<w:r><w:rPr><w:b\/><\/w:rPr><w:ruby>.*<w:rubyAlign w:val="left"\/>.*kan.*<w:rubyBase><w:r><w:rPr><w:b\/><\/w:rPr><w:t [^>]*>漢</,
    );
  });

  it('takes formulas over as formulas', () => {
    // Wraps the formula in semantics together with an annotation "x". The expectations below
    // compare the whole result, so they would fail if the annotation were taken for part of the
    // formula.
    const math = (content: string): string =>
      `<text:p>a<draw:frame text:anchor-type="as-char" svg:width="1in" svg:height="1in"><draw:object><math xmlns="http://www.w3.org/1998/Math/MathML"><semantics><mrow>${content}</mrow><annotation>x</annotation></semantics></math></draw:object></draw:frame></text:p>`;
    // Strips the document down to the skeleton of the formula: what lies outside m:oMath, property
    // elements, tags of runs and texts, and the m: prefix. What remains is the nesting and the
    // characters, which is all these cases compare.
    const shapeOf = (content: string): string =>
      text(math(content))
        .replace(/^.*<m:oMath>|<\/m:oMath>.*$/gs, '')
        .replace(/<m:\w+Pr>.*?<\/m:\w+Pr>|<w:rPr>.*?<\/w:rPr>/g, '')
        .replace(/<\/?m:[rt]( [^>]*)?>/g, '')
        .replaceAll('m:', '');
    // A square root gets an empty deg, as m:rad has a place for the degree even when none is
    // shown.
    expect(shapeOf('<mi>x</mi><mo>=</mo><mfrac><mn>1</mn><msqrt><mi>y</mi></msqrt></mfrac>')).toBe(
      'x=<f><num>1</num><den><rad><deg/><e>y</e></rad></den></f>',
    );
    // MathML puts what is summed beside the sign, while m:nary holds it in its own e. The
    // converter has to pull the following i² inside and stop there: the plus sign is expected
    // outside, after the closing tag.
    expect(
      shapeOf('<munderover><mo>∑</mo><mi>i</mi><mi>n</mi></munderover><msup><mi>i</mi><mn>2</mn></msup><mo>+</mo>'),
    ).toBe('<nary><sub>i</sub><sup>n</sup><e><sSup><e>i</e><sup>2</sup></sSup></e></nary>+');
    // The parentheses are marked as fences, so they turn into the delimiter element d and no
    // longer occur as characters around a.
    expect(shapeOf('<mo fence="true">(</mo><mi>a</mi><mo fence="true">)</mo>')).toBe('<d><e>a</e></d>');
  });

  // The two items sit in one deletion that stands at a single point of a paragraph. A paragraph
  // must end between "one" and "two", otherwise the deleted items would run together into one
  // line.
  it('keeps deleted items of lists and cells apart', () => {
    const item = (text: string): string => `<text:list-item><text:p>${text}</text:p></text:list-item>`;
    const xml = text(
      `<text:tracked-changes><text:changed-region text:id="d"><text:deletion><office:change-info/><text:list>${item('one')}${item('two')}</text:list></text:deletion></text:changed-region></text:tracked-changes><text:p><text:change text:change-id="d"/>rest</text:p>`,
    );
    expect(xml).toMatch(/>one<.*<\/w:p><w:p>.*>two<.*>rest</);
  });

  // In a table that runs from right to left, w:jc counts from the side where rows begin, so
  // "right" means the left edge of the page. A right-to-left table at the right is thus at its
  // natural place and needs no w:jc, whereas at the left it gets "right". The width comes from the
  // single column: 50pt are 1000 twentieths of a point.
  it.each([
    ['rl-tb', 'right', '<w:bidiVisual/><w:tblW w:w="1000" w:type="dxa"/><w:tblLayout'],
    ['rl-tb', 'left', '<w:bidiVisual/><w:tblW w:w="1000" w:type="dxa"/><w:jc w:val="right"/>'],
    ['lr-tb', 'right', '<w:tblPr><w:tblW w:w="1000" w:type="dxa"/><w:jc w:val="right"/>'],
  ])('puts a table that runs %s to the %s of the page', (direction, side, expected) => {
    const style = `<style:style style:name="T" style:family="table"><style:table-properties style:writing-mode="${direction}" table:align="${side}"/></style:style><style:style style:name="C" style:family="table-column"><style:table-column-properties style:column-width="50pt"/></style:style>`;
    const xml = text(
      '<table:table table:style-name="T"><table:table-column table:style-name="C"/><table:table-row><table:table-cell><text:p>a</text:p></table:table-cell></table:table-row></table:table>',
      style,
    );
    expect(xml).toContain(expected);
  });

  // The writing mode "page" has no direction of its own and must be looked up in the page layout,
  // here rl-tb, so paragraph a gets w:bidi. Paragraph b names lr-tb itself, and this is written
  // out as w:bidi with the value 0 and not left away.
  it('lets paragraphs run as their pages do where they say so', () => {
    const style = (name: string, direction: string): string =>
      `<style:style style:name="${name}" style:family="paragraph"><style:paragraph-properties style:writing-mode="${direction}"/></style:style>`;
    const content = odfPart(
      `<office:automatic-styles>${style('P', 'page')}${style('L', 'lr-tb')}</office:automatic-styles><office:body><office:text><text:p text:style-name="P">a</text:p><text:p text:style-name="L">b</text:p></office:text></office:body>`,
    );
    // The text names no master page, so the layout has to be found through the one called
    // Standard.
    const styles = odfPart(
      '<office:automatic-styles><style:page-layout style:name="M"><style:page-layout-properties style:writing-mode="rl-tb"/></style:page-layout></office:automatic-styles><office:master-styles><style:master-page style:name="Standard" style:page-layout-name="M"/></office:master-styles>',
    );
    const file = odtToPackage(makeOdf({ 'content.xml': content, 'styles.xml': styles }), () => {});
    expect(read(file, 'word/document.xml')).toMatch(/<w:bidi\/>.*>a<.*<w:bidi w:val="0"\/>.*>b</);
  });

  // An insertion encloses its words between a start and an end mark in the text. A deletion is
  // only a point there, and its words lie in the list of tracked changes, from where they must be
  // fetched. Inside w:del they have to be w:delText and not w:t.
  it('shows insertions and deletions as changes to be reviewed', () => {
    const change = (id: string, kind: string): string =>
      `<text:changed-region text:id="${id}"><text:${kind}><office:change-info/>${kind === 'deletion' ? '<text:p>old</text:p>' : ''}</text:${kind}></text:changed-region>`;
    const xml = text(
      `<text:tracked-changes>${change('i', 'insertion')}${change('d', 'deletion')}</text:tracked-changes><text:p><text:change-start text:change-id="i"/>new<text:change-end text:change-id="i"/><text:change text:change-id="d"/></text:p>`,
    );
    expect(xml).toMatch(/<w:ins [^>]*><w:r><w:t [^>]*>new<.*<w:del [^>]*><w:r><w:delText [^>]*>old</);
  });

  // Runs of blanks shrink to one, but a deleted blank must not count for the text that stays. "old
  // " ends with a blank and " two" begins with one. If the first swallowed the second, accepting
  // the deletion would leave "onetwo".
  it('keeps the blanks between words that stay, whatever the deleted ones beside them end with', () => {
    const xml = text(
      '<text:tracked-changes><text:changed-region text:id="d"><text:deletion><office:change-info/><text:p><text:s/>old </text:p></text:deletion></text:changed-region></text:tracked-changes><text:p>one<text:change text:change-id="d"/> two</text:p>',
    );
    expect(xml).toMatch(/>one<.*> <.*>old <.*> two</);
  });
});

describe('spreadsheets', () => {
  // Arguments change from semicolons to commas, and in arrays ";" becomes "," while "|" becomes
  // ";". References inside quoted text stay as they are. CEILING with three arguments becomes
  // CEILING.MATH, while COM.MICROSOFT.CEILING becomes plain CEILING. BETADIST with six arguments
  // turns into BETA.DIST, whose cumulative flag moves from the last place to the fourth; with
  // three it keeps its old name. The name tax2010 would read as a cell in column TAX, so it gets
  // an underscore in front, also where it is quoted.
  it.each([
    ['of:=SUM([.A1:.B$2];[$Sheet2.C3])', 'SUM(A1:B$2,Sheet2!C3)'],
    ["of:=['My ''Sheet'.A1]&\";[.A1]\"", "'My ''Sheet'!A1&\";[.A1]\""],
    ['of:=SUM({1;2|3;4})', 'SUM({1,2;3,4})'],
    ['of:=COM.MICROSOFT.CONCAT([.A1]~[.B1])+LEGACY.CHIINV(1;1)', '_xlfn.CONCAT(A1,B1)+CHIINV(1,1)'],
    ['of:=CEILING([.A1];ABS(2;1);1)+FLOOR([.A1];2)', '_xlfn.CEILING.MATH(A1,ABS(2,1),1)+FLOOR(A1,2)'],
    ['of:=XOR(1;0)+COM.MICROSOFT.CEILING([.A1];2)+LEGACY.FDIST(1;1;1)', '_xlfn.XOR(1,0)+CEILING(A1,2)+FDIST(1,1,1)'],
    ['of:=BETADIST([.A1];2;3;0;1;FALSE())+BETADIST(0;2;3)', '_xlfn.BETA.DIST(A1,2,3,FALSE(),0,1)+BETADIST(0,2,3)'],
    ['of:=$$name+[.#REF!]', 'name+#REF!'],
    ["of:='My S'.$$name+$S.$$name", "'My S'!name+S!name"],
    ["of:='My S'.$$tax2010+'tax2010'", "'My S'!_tax2010+_tax2010"],
    ['of:=IF([.A1];#DIV/0!;#N/A)', 'IF(A1,#DIV/0!,#N/A)'],
  ])('%s', (formula, expected) => expect(formulaToA1(formula)).toBe(expected));

  // Covers one row with a cell of each kind, from A to J, followed by filler up to the limits of a
  // sheet. Writing the filler out would mean over a million rows of 16384 cells, so the converter
  // must recognise it as empty.
  it('writes values of each kind, and does not unfold the empty rest of a sheet', () => {
    const cell = (attributes: string, shown = ''): string =>
      `<table:table-cell ${attributes}><text:p>${shown}</text:p></table:table-cell>`;
    const rows = [
      cell('office:value-type="float" office:value="1.5" table:number-columns-repeated="2"', '1.5'),
      cell('office:value-type="date" office:date-value="2020-01-01T12:00:00"'),
      cell('office:value-type="time" office:time-value="PT06H00M00S"'),
      cell('office:value-type="boolean" office:boolean-value="true"'),
      cell('office:value-type="string" table:number-columns-spanned="2"', 'a&amp;b'),
      '<table:covered-table-cell/>',
      cell('table:formula="of:=1/0" office:value-type="float" office:value="0"', '#DIV/0!'),
      // An error in another language: the formula alone tells which.
      cell('table:formula="of:=NA()" office:value-type="float" office:value="0"', '#NV'),
      cell('office:value-type="float" office:value="0"', '#BEZUG!'),
    ].join('');
    // Makes a repeated row that is empty but has a style with a height of its own. The two uses
    // repeat 1048574 and 1 times, which with the row of values gives the full 1048576.
    const rest = (count: string): string =>
      `<table:table-row table:style-name="ro" table:number-rows-repeated="${count}"><table:table-cell table:number-columns-repeated="16384"/></table:table-row>`;
    const content = odfPart(
      `<office:automatic-styles><style:style style:name="ro" style:family="table-row"><style:table-row-properties style:row-height="0.5cm"/></style:style></office:automatic-styles>
<office:body><office:spreadsheet><table:table table:name="S"><table:table-column table:number-columns-repeated="16384"/><table:table-row>${rows}<table:table-cell table:number-columns-repeated="16000"/></table:table-row>${rest('1048574')}${rest('1')}</table:table></office:spreadsheet></office:body>`,
    );
    const xml = read(
      odsToPackage(makeOdf({ 'content.xml': content }), () => {}),
      'xl/worksheets/sheet1.xml',
    );
    // Matches cells with a value, either in v or as inline text, and skips over a formula before
    // it. I1 has a formula but no value and so is missing from the list; it is checked separately
    // below.
    const values = [...xml.matchAll(/<c r="(\w+)"[^>]*>(?:<f>[^<]*<\/f>)?(?:<v>|<is><t [^>]*>)([^<]*)/g)].map(
      ([, at, value]) => `${at} ${value}`,
    );
    // Dates become days: 2020-01-01 is 43831, and noon adds a half. Six hours are 6/24, or 0.25.
    // H1 holds the value 0 in the file, yet the shown text marks it as an error. J1 shows an error
    // name that isn't known and has no formula to tell which, so it becomes #VALUE!.
    expect(values).toEqual([
      'A1 1.5',
      'B1 1.5',
      'C1 43831.5',
      'D1 0.25',
      'E1 1',
      'F1 a&amp;b',
      'H1 #DIV/0!',
      'J1 #VALUE!',
    ]);
    // The formula is written without a stored result, so that no wrong value is left behind for an
    // error whose name could not be read.
    expect(xml).toContain('<c r="I1"><f>NA()</f></c>');
    expect(xml).toContain('<mergeCell ref="F1:G1"/>');
    // Of the 1048576 rows only the first is written, even though the others have a height.
    expect(xml.match(/<row /g)).toHaveLength(1);
  });

  // Rules are defined once and named by cells, while a worksheet lists each rule with the range
  // that it covers. A1 has the note and B1 the number rule; the second row is repeated 1048575
  // times, so its rules must reach down to row 1048576 as one range each.
  it('keeps notes, what may be entered, and protection', () => {
    const rule = (name: string, condition: string, messages = ''): string =>
      `<table:content-validation table:name="${name}" table:condition="of:${condition}" table:base-cell-address="S.B1">${messages}</table:content-validation>`;
    const rules = [
      rule('list', 'cell-content-is-in-list(&quot;a&quot;;&quot;b&quot;)'),
      rule('number', 'cell-content-is-whole-number() and cell-content-is-between(1;[.C1])'),
      rule(
        'length',
        'cell-content-text-length()&lt;=5',
        '<table:error-message table:message-type="warning" table:title="Long"><text:p>Too long</text:p></table:error-message>',
      ),
    ].join('');
    const note =
      '<office:annotation><dc:creator xmlns:dc="http://purl.org/dc/elements/1.1/">Ann</dc:creator><text:p>Why</text:p><text:p>so?</text:p></office:annotation>';
    const cell = (name: string): string => `<table:table-cell table:content-validation-name="${name}"/>`;
    const rows = `<table:table-row><table:table-cell>${note}</table:table-cell>${cell('number')}</table:table-row><table:table-row table:number-rows-repeated="1048575">${cell('list')}${cell('length')}</table:table-row>`;
    const content = odfPart(
      `<office:body><office:spreadsheet><table:content-validations>${rules}</table:content-validations><table:table table:name="S" table:protected="true">${rows}</table:table></office:spreadsheet></office:body>`,
    );
    const file = odsToPackage(makeOdf({ 'content.xml': content }), () => {});
    const sheet = read(file, 'xl/worksheets/sheet1.xml');
    // Takes type, range and content of each rule, and the replacement below turns each tag into a
    // bar. "|1||C1|" therefore means two formulas, 1 and C1, the limits of "between".
    const found = sheet.matchAll(/<dataValidation type="(\w+)".*?sqref="([^"]*)">(.*?)<\/dataValidation>/g);
    expect(
      Array.from(found, (parts) =>
        parts
          .slice(1)
          .join(' ')
          .replaceAll(/<[^>]*>/g, '|'),
      ),
    ).toEqual(['list A2:A1048576 |&quot;a,b&quot;|', 'whole B1 |1||C1|', 'textLength B2:B1048576 |5|']);
    // Only the length rule has a message, and its type "warning" must become the error style.
    expect(sheet).toMatch(/errorStyle="warning" operator="lessThanOrEqual" .*errorTitle="Long" error="Too long"/);
    expect(sheet).toContain('<sheetProtection sheet="1"');
    // The two paragraphs of the note are joined by a line break, which appears as &#10; in the
    // XML. The s flag lets the pattern run across lines between author and text.
    expect(read(file, 'xl/comments1.xml')).toMatch(/<author>Ann<.*ref="A1".*Why&#10;so\?/s);
  });

  // Puts many settings into one sheet, since several of them land in the same few elements. The
  // sheet has two title rows, a hidden group with one row, and a last row that starts a new page.
  it('prints what the file says, with titles, headers and page breaks, and keeps groups', () => {
    const row = (look = ''): string =>
      `<table:table-row ${look}><table:table-cell office:value-type="float" office:value="1"/></table:table-row>`;
    // The top margin of 1in is where the header begins, and the header takes another 0.5in, so
    // cells start at 1.5in. The bottom stays at 1in because the footer isn't displayed. Scaling to
    // one page in width alone gives fitToHeight 0, which leaves the number of pages downwards
    // open.
    const layout =
      '<style:page-layout style:name="L"><style:page-layout-properties fo:page-width="29.7cm" fo:page-height="21cm" fo:margin="1in" style:scale-to-X="1" style:print="grid"/><style:header-style><style:header-footer-properties fo:min-height="0.5in"/></style:header-style></style:page-layout>';
    // The ampersand of R&D must be doubled, as a single one starts a code in headers of
    // worksheets; escaped for XML it becomes &amp;&amp;. The left header and the footer are
    // switched off, and no element is written for either.
    const header =
      '<style:header><style:region-left><text:p>R&amp;D</text:p></style:region-left><style:region-right><text:p><text:page-number/>/<text:page-count/></text:p></style:region-right></style:header><style:header-left style:display="false"/><style:footer style:display="false"><text:p>no</text:p></style:footer>';
    const styles = odfPart(
      `<office:automatic-styles>${layout}</office:automatic-styles><office:master-styles><style:master-page style:name="M" style:page-layout-name="L">${header}</style:master-page></office:master-styles>`,
    );
    const looks =
      '<style:style style:name="ta" style:family="table" style:master-page-name="M"><style:table-properties style:writing-mode="rl-tb" table:tab-color="#ff0000"/></style:style><style:style style:name="ro" style:family="table-row"><style:table-row-properties fo:break-before="page"/></style:style>';
    // The apostrophe in the name has to be doubled inside quotes, both in the print ranges here
    // and in the names that come out. Ranges are separated by a blank in the file and by a comma
    // in the result.
    const table = `<table:table table:name="It's" table:style-name="ta" table:print-ranges="'It''s'.A1:'It''s'.B9 'It''s'.D1"><table:table-header-columns><table:table-column/></table:table-header-columns><table:table-header-rows>${row()}${row()}</table:table-header-rows><table:table-row-group table:display="false">${row('table:visibility="collapse"')}</table:table-row-group>${row('table:style-name="ro"')}</table:table>`;
    const content = odfPart(
      `<office:automatic-styles>${looks}</office:automatic-styles><office:body><office:spreadsheet>${table}</office:spreadsheet></office:body>`,
    );
    const file = odsToPackage(makeOdf({ 'content.xml': content, 'styles.xml': styles }), () => {});
    const names = read(file, 'xl/workbook.xml').matchAll(/<definedName name="_xlnm.(\w+)" localSheetId="0">([^<]*)/g);
    expect(Array.from(names, ([, name, text]) => `${name} ${text}`)).toEqual([
      "Print_Area 'It''s'!$A$1:$B$9,'It''s'!$D$1",
      "Print_Titles 'It''s'!$A:$A,'It''s'!$1:$2",
    ]);
    const sheet = read(file, 'xl/worksheets/sheet1.xml');
    expect(sheet).toContain('<sheetPr><tabColor rgb="FFFF0000"/><pageSetUpPr fitToPage="1"/></sheetPr>');
    expect(sheet).toMatch(/<sheetView [^>]*rightToLeft="1"/);
    // Leaves out the two title rows. Row 3 is hidden and one level deep, and the mark that its
    // group is folded stands on the row after it, row 4.
    expect(sheet.match(/<row [^>]*>/g)!.slice(2)).toEqual([
      '<row r="3" hidden="1" outlineLevel="1">',
      '<row r="4" collapsed="1">',
    ]);
    // A break before row 4 is stored as the id of the row above it, hence 3.
    expect(sheet).toMatch(
      /<printOptions gridLines="1"\/><pageMargins [^>]*top="1.5" bottom="1" header="1"[^>]*><pageSetup [^>]*fitToWidth="1" fitToHeight="0"[^>]*><headerFooter><oddHeader>&amp;LR&amp;&amp;D&amp;R&amp;P\/&amp;N<\/oddHeader><\/headerFooter><rowBreaks count="1" manualBreakCount="1"><brk id="3"/,
    );
  });

  // Text of each span begins with a digit. A font size in a header code is itself a bare number,
  // so "1S" right after the code for 14 points could be read as the size 141. Reading the header
  // back with the spreadsheet's own parser shows whether text and look stay apart.
  it('keeps the looks of words in headers of sheets', () => {
    const looks = [
      ['U', 'style:text-underline-style="solid" fo:font-weight="bold"'],
      ['S', 'style:text-line-through-style="solid" fo:font-size="14pt"'],
      ['X', 'style:text-position="super 58%"'],
    ].map(
      ([name, look]) =>
        `<style:style style:name="${name}" style:family="text"><style:text-properties ${look}/></style:style>`,
    );
    const words = ['U', 'S', 'X'].map((name) => `<text:span text:style-name="${name}">1${name}</text:span>`);
    const styles = odfPart(
      `<office:automatic-styles>${looks.join('')}</office:automatic-styles><office:master-styles><style:master-page style:name="Default"><style:header><text:p>${words.join('')} a</text:p></style:header></style:master-page></office:master-styles>`,
    );
    const content = odfPart(
      '<office:body><office:spreadsheet><table:table table:name="S"/></office:spreadsheet></office:body>',
    );
    const file = odsToPackage(makeOdf({ 'content.xml': content, 'styles.xml': styles }), () => {});
    const header = /<oddHeader>(.*?)<\/oddHeader>/.exec(read(file, 'xl/worksheets/sheet1.xml'))![1]!;
    // Undoes the XML escaping before the codes are parsed, as the parser expects plain ampersands
    // and quotes. The header has no regions, so its text is found in the centre part.
    const runs = readHeaderRuns(headerPartsOf(header.replaceAll('&amp;', '&').replaceAll('&quot;', '"')).C);
    // The looks must also end with their span: after the 14 points of S the size is back at 10,
    // and " a" is neither raised, bold nor struck.
    expect(
      runs.map(({ text, look }) => [text, look.isBold, look.underline, look.isStruck, look.size, look.shift]),
    ).toEqual([
      ['1U', true, 1, false, null, 0],
      ['1S', false, 0, true, 14, 0],
      ['1X', false, 0, false, 10, 1],
      [' a', false, 0, false, 10, 0],
    ]);
  });

  // The numbers are points beyond the margin. An empty header still takes a line, 11.5, where its
  // minimum is smaller, and 36 where the minimum is larger. Three lines need 34.5 and the gap adds
  // 10, which gives 44.5. A fixed svg:height wins over the content, so two lines still get only 9.
  it.each([
    ['empty, a line', 'fo:min-height="2pt"', '', 11.5],
    ['empty, more than a line', 'fo:min-height="36pt"', '', 36],
    ['three lines and a gap', 'fo:min-height="2pt" fo:margin-bottom="10pt"', '<text:p>a</text:p>'.repeat(3), 44.5],
    ['a fixed height', 'svg:height="9pt"', '<text:p>a</text:p><text:p>b</text:p>', 9],
  ])('gives headers of sheets the room that they take: %s', (_, size, words, room) => {
    const styles = odfPart(
      `<office:automatic-styles><style:page-layout style:name="L"><style:page-layout-properties fo:margin="1in"/><style:header-style><style:header-footer-properties ${size}/></style:header-style></style:page-layout></office:automatic-styles><office:master-styles><style:master-page style:name="Default" style:page-layout-name="L"><style:header>${words}</style:header></style:master-page></office:master-styles>`,
    );
    const content = odfPart(
      '<office:body><office:spreadsheet><table:table table:name="S"/></office:spreadsheet></office:body>',
    );
    const sheet = read(
      odsToPackage(makeOdf({ 'content.xml': content, 'styles.xml': styles }), () => {}),
      'xl/worksheets/sheet1.xml',
    );
    // The margin is stored in inches. Times 72 it is in points, and the 72 of the page margin are
    // taken off to leave the header. Zero digits of precision accept a difference below half a
    // point.
    expect(Number(/ top="([^"]*)"/.exec(sheet)![1]) * 72 - 72).toBeCloseTo(room, 0);
  });

  // The table has no style and so no master page. The one named Default then applies, with its
  // 1in. A master of another name isn't taken in its place, and 2cm are written as 0.788 inches.
  it.each([
    ['those called so', 'Default', '1'],
    ['margins of two centimetres', 'Other', '0.788'],
  ])('gives sheets that name no pages the usual ones: %s', (_, master, margin) => {
    const styles = odfPart(
      `<office:automatic-styles><style:page-layout style:name="L"><style:page-layout-properties fo:margin="1in"/></style:page-layout></office:automatic-styles><office:master-styles><style:master-page style:name="${master}" style:page-layout-name="L"/></office:master-styles>`,
    );
    const content = odfPart(
      '<office:body><office:spreadsheet><table:table table:name="A"/></office:spreadsheet></office:body>',
    );
    const file = odsToPackage(makeOdf({ 'content.xml': content, 'styles.xml': styles }), () => {});
    const [margins = ''] = /<pageMargins [^>]*>/.exec(read(file, 'xl/worksheets/sheet1.xml')) ?? [];
    // The set folds equal values together, so this holds only if all margins of the element agree.
    // If the element were missing, the set would be empty and the case would fail.
    expect(new Set(Array.from(margins.matchAll(/"(.*?)"/g), ([, value]) => value))).toEqual(new Set([margin]));
  });

  // Sizes with a known number get paperSize. The label of 100 by 62mm has none and is written in
  // millimetres, with the short side as the width and "landscape" for the turn. "continue" writes
  // no first page, a number is taken over, and a layout without the attribute, the case with the
  // empty string, starts at 1.
  it.each([
    ['10.5cm', '14.8cm', 'continue', 'paperSize="70" orientation="portrait"'],
    ['100mm', '62mm', 'continue', 'paperWidth="62mm" paperHeight="100mm" orientation="landscape"'],
    ['21cm', '29.7cm', '3', 'paperSize="9" firstPageNumber="3" orientation="portrait" useFirstPageNumber="1"'],
    ['21cm', '29.7cm', '', 'paperSize="9" firstPageNumber="1" orientation="portrait" useFirstPageNumber="1"'],
  ])('prints sheets on their own paper, %s by %s, from page "%s" on', (width, height, first, expected) => {
    // An empty string for the first page leaves the whole attribute out, which differs from
    // writing it empty.
    const styles = odfPart(
      `<office:automatic-styles><style:page-layout style:name="L"><style:page-layout-properties fo:page-width="${width}" fo:page-height="${height}"${first && ` style:first-page-number="${first}"`}/></style:page-layout></office:automatic-styles><office:master-styles><style:master-page style:name="Default" style:page-layout-name="L"/></office:master-styles>`,
    );
    const content = odfPart(
      '<office:body><office:spreadsheet><table:table table:name="A"/></office:spreadsheet></office:body>',
    );
    const file = odsToPackage(makeOdf({ 'content.xml': content, 'styles.xml': styles }), () => {});
    expect(read(file, 'xl/worksheets/sheet1.xml')).toContain(`<pageSetup ${expected}/>`);
  });

  // The tables use the masters A, A and B. The second sheet shares its master with the one before,
  // so it must not name a first page, or counting would start over. The third changes the master
  // and begins anew.
  it('counts pages on over sheets that are printed alike', () => {
    // Builds two strings side by side, the table styles and the master pages, so that each style
    // names the master of the same letter.
    const [looks, layouts] = ['A', 'B'].reduce(
      ([all, pages], name) => [
        `${all}<style:style style:name="${name}" style:family="table" style:master-page-name="${name}"/>`,
        `${pages}<style:master-page style:name="${name}"/>`,
      ],
      ['', ''],
    );
    const tables = [...'AAB'].map((name) => `<table:table table:style-name="${name}"/>`).join('');
    const content = odfPart(
      `<office:automatic-styles>${looks}</office:automatic-styles><office:body><office:spreadsheet>${tables}</office:spreadsheet></office:body>`,
    );
    const styles = odfPart(`<office:master-styles>${layouts}</office:master-styles>`);
    const file = odsToPackage(makeOdf({ 'content.xml': content, 'styles.xml': styles }), () => {});
    const begins = [1, 2, 3].map((sheet) => read(file, `xl/worksheets/sheet${sheet}.xml`).includes('firstPageNumber'));
    expect(begins).toEqual([true, false, true]);
  });

  // Excel allows 31 characters for the name of a sheet. Both names agree in their first 31 and
  // differ only in the last word, so cutting alone would make them equal. They have to be
  // shortened and still stay distinct.
  it('shortens names of sheets that other programs refuse, wherever they stand', () => {
    const names = ['first', 'second'].map((end) => `A name of more than thirty-one letters: ${end}`);
    const tables = names.map(
      (name) =>
        `<table:table table:name="${name}"><table:table-row><table:table-cell table:formula="of:=[$'${names[1]}'.A1]"/></table:table-row></table:table>`,
    );
    const content = odfPart(`<office:body><office:spreadsheet>${tables.join('')}</office:spreadsheet></office:body>`);
    const file = odsToPackage(makeOdf({ 'content.xml': content }), () => {});
    const [first, second] = Array.from(
      read(file, 'xl/workbook.xml').matchAll(/<sheet name="([^"]*)/g),
      ([, name]) => name!,
    );
    expect([first, second].map((name) => name!.length)).toEqual([31, 31]);
    expect(first).not.toBe(second);
    // The formula on the first sheet points at the second and must follow its new name; with the
    // old one the reference would lead nowhere.
    expect(read(file, 'xl/worksheets/sheet1.xml')).toContain(`<f>'${second}'!A1</f>`);
  });

  // A table named after a file and a sheet in it is a copy of foreign cells, not a sheet of this
  // workbook. It must leave the list of sheets and move to an external link, with its value 2 as
  // the stored content. Sheet Two has no copy here, but formulas use it, so its name is listed as
  // well.
  it('reads other workbooks by their numbers, with what they held last', () => {
    const cell = (attributes: string): string => `<table:table-row><table:table-cell ${attributes}/></table:table-row>`;
    const formula = `table:formula="of:=['file:///a/b.ods'#$'My sheet'.$A$1]+['file:///a/b.ods'#$Two.B2]"`;
    const content = odfPart(
      `<office:body><office:spreadsheet><table:table table:name="S">${cell(`${formula} office:value-type="float" office:value="3"`)}</table:table><table:table table:name="'file:///a/b.ods'#My sheet">${cell('office:value-type="float" office:value="2"')}</table:table></office:spreadsheet></office:body>`,
    );
    const file = odsToPackage(makeOdf({ 'content.xml': content }), () => {});
    // The file address turns into the number of the link, [1]. The quotes enclose number and name
    // together where the name has a blank, and the formula keeps its last result, 3.
    expect(read(file, 'xl/worksheets/sheet1.xml')).toContain("<f>'[1]My sheet'!$A$1+[1]Two!B2</f><v>3</v>");
    expect(read(file, 'xl/workbook.xml')).toMatch(/<sheets><sheet name="S"[^>]*><\/sheets><externalReferences>/);
    expect(read(file, 'xl/externalLinks/externalLink1.xml')).toContain(
      '<sheetNames><sheetName val="My sheet"/><sheetName val="Two"/></sheetNames><sheetDataSet><sheetData sheetId="0"><row r="1"><cell r="A1"><v>2</v></cell></row></sheetData></sheetDataSet>',
    );
    expect(read(file, 'xl/externalLinks/_rels/externalLink1.xml.rels')).toContain('Target="file:///a/b.ods"');
  });

  // Relative references in a name count from its base cell C3, while the output is to be read from
  // A1. B3 is one column to the left of C3; from A1 that step wraps round to the last column,
  // hence XFD1. In the second name, C3 is the base itself and becomes A1, and $A$1 stays.
  it('writes names for the first cell, whatever cell they were made in', () => {
    const names = [
      '<table:named-range table:name="left" table:base-cell-address="$S.$C$3" table:cell-range-address="$S.B3"/>',
      '<table:named-expression table:name="twice" table:base-cell-address="$S.$C$3" table:expression="of:=[.$A$1]*[.C3]"/>',
    ].join('');
    const content = odfPart(
      `<office:body><office:spreadsheet><table:table table:name="S"/><table:named-expressions>${names}</table:named-expressions></office:spreadsheet></office:body>`,
    );
    const file = odsToPackage(makeOdf({ 'content.xml': content }), () => {});
    const found = read(file, 'xl/workbook.xml').matchAll(/<definedName [^>]*>([^<]*)/g);
    expect(Array.from(found, ([, text]) => text)).toEqual(['S!XFD1', '$A$1*A1']);
  });
});

// The reversed left-to-right wipe must come out as dir="l", and coming from the top left means
// moving to the right and down, "rd". A page that goes on by itself stores its time in
// milliseconds: one minute and five seconds are 65000.
it.each([
  ['smil:type="barWipe" smil:subtype="leftToRight" smil:direction="reverse"', '<p:transition><p:wipe dir="l"/>'],
  ['smil:type="slideWipe" smil:subtype="fromTopLeft"', '<p:transition><p:cover dir="rd"/>'],
  [
    'smil:type="fade" smil:subtype="crossfade" presentation:transition-speed="medium"',
    '<p:transition spd="med"><p:fade/>',
  ],
  ['presentation:transition-type="automatic" presentation:duration="PT00H01M05S"', '<p:transition advTm="65000"/>'],
])('a slide that comes in with %s', (look, expected) => {
  const smil = 'xmlns:smil="urn:oasis:names:tc:opendocument:xmlns:smil-compatible:1.0"';
  const content = odfPart(
    `<office:automatic-styles><style:style style:name="dp" style:family="drawing-page"><style:drawing-page-properties ${smil} ${look}/></style:style></office:automatic-styles><office:body><office:presentation><draw:page draw:style-name="dp"/></office:presentation></office:body>`,
  );
  const file = odpToPackage(makeOdf({ 'content.xml': content }), () => {});
  expect(read(file, 'ppt/slides/slide1.xml')).toContain(expected);
});

// Comments are numbered per author, not per slide: Ann gets 1 and 2, Bo gets 1 in between. The
// author list must keep the last number used, 2 for Ann, and the initials are made from her name.
it('keeps the comments on slides, with their authors and places', () => {
  const comment = (author: string, body: string, name = 'office:annotation'): string =>
    `<${name} svg:x="1in" svg:y="0.5in"><dc:creator xmlns:dc="http://purl.org/dc/elements/1.1/">${author}</dc:creator><dc:date xmlns:dc="http://purl.org/dc/elements/1.1/">2024-05-06T07:08:09.100000000</dc:date>${body}</${name}>`;
  // Holds two blanks written as text:s and a list after the paragraph. The expected text keeps
  // both blanks and puts the list item on a new line.
  const first = comment(
    'Ann Lee',
    '<text:p>Why<text:s text:c="2"/>so?</text:p><text:list><text:list-item><text:p>b</text:p></text:list-item></text:list>',
  );
  const content = odfPart(
    `<office:body><office:presentation><draw:page/><draw:page>${first}${comment('Bo', '<text:p>c</text:p>', 'officeooo:annotation')}${comment('Ann Lee', '<text:p>d</text:p>')}</draw:page></office:presentation></office:body>`,
  );
  const file = odpToPackage(makeOdf({ 'content.xml': content }), () => {});
  const list = read(file, 'ppt/comments/comment1.xml');
  // Places count 576 to the inch, so 1in and 0.5in give 576 and 288. The fraction of the second is
  // cut from the date.
  expect(list).toContain(
    '<p:cm authorId="1" idx="1" dt="2024-05-06T07:08:09"><p:pos x="576" y="288"/><p:text>Why  so?&#10;b</p:text></p:cm>',
  );
  expect(list.match(/authorId="\d" idx="\d"/g)).toEqual([
    'authorId="1" idx="1"',
    'authorId="2" idx="1"',
    'authorId="1" idx="2"',
  ]);
  expect(read(file, 'ppt/_rels/presentation.xml.rels')).toContain('commentAuthors.xml');
  expect(read(file, 'ppt/commentAuthors.xml')).toContain('name="Ann Lee" initials="AL" lastIdx="2"');
  // The first slide has no comments, so the first comment part belongs to slide 2. Parts are
  // numbered by themselves and not after their slides.
  expect(read(file, 'ppt/slides/_rels/slide2.xml.rels')).toContain('comment1.xml');
});

// Lengths on slides are in EMU, 914400 to the inch, so a width of 2in becomes 1828800.
it('makes a slide of a page, with its shapes and their text', () => {
  const content = odfPart(
    '<office:body><office:presentation><draw:page draw:name="P"><draw:ellipse svg:x="1in" svg:y="1in" svg:width="2in" svg:height="1in"><text:p>hello</text:p></draw:ellipse></draw:page></office:presentation></office:body>',
  );
  const xml = read(
    odpToPackage(makeOdf({ 'content.xml': content }), () => {}),
    'ppt/slides/slide1.xml',
  );
  expect(xml).toMatch(/<a:off x="914400" y="914400"\/><a:ext cx="1828800" cy="914400"\/>.*prst="ellipse".*<a:t>hello</);
});

// The label takes 1cm, or 360000 EMU, and the bullet hangs that far to the left of the text. A
// paragraph with a zero margin must not remove this room, and one that already states 1cm and -1cm
// must not have it added a second time.
it.each([
  ['0cm', '0cm', 'marL="360000" indent="-360000"'],
  ['1cm', '-1cm', 'marL="360000" indent="-360000"'],
])('a list on a slide, in a paragraph with the margin %s and the indent %s', (margin, indent, expected) => {
  const styles = `<office:automatic-styles><text:list-style style:name="L"><text:list-level-style-bullet text:level="1" text:bullet-char="•"><style:list-level-properties text:min-label-width="1cm"/></text:list-level-style-bullet></text:list-style><style:style style:name="P" style:family="paragraph"><style:paragraph-properties fo:margin-left="${margin}" fo:text-indent="${indent}"/></style:style></office:automatic-styles>`;
  const content = odfPart(
    `${styles}<office:body><office:presentation><draw:page draw:name="P"><draw:frame svg:x="1in" svg:y="1in" svg:width="2in" svg:height="1in"><draw:text-box><text:list text:style-name="L"><text:list-item><text:p text:style-name="P">a</text:p></text:list-item></text:list></draw:text-box></draw:frame></draw:page></office:presentation></office:body>`,
  );
  const file = odpToPackage(makeOdf({ 'content.xml': content }), () => {});
  expect(read(file, 'ppt/slides/slide1.xml')).toContain(expected);
});

// With the modifier 25, f0 is 25*2 = 50. For f1 the condition is right-f0 = 100-50, which is above
// zero, so f0+1 = 51 is taken. f2 refers to itself; the inner reference counts as 0, which ends
// the recursion and gives 1.
it('works out the formulas of a shape, and survives those that need themselves', () => {
  const geometry = new OdfElement('draw:enhanced-geometry');
  // Attributes are one flat list in which names and values alternate, so they must be pushed in
  // pairs.
  geometry.attributes.push('svg:viewBox', '0 0 100 100', 'draw:modifiers', '25');
  for (const [name, formula] of [
    ['f0', '$0*2'],
    ['f1', 'if(right-?f0,?f0+1,0)'],
    ['f2', '?f2+1'],
  ]) {
    const equation = new OdfElement('draw:equation');
    equation.attributes.push('draw:name', name!, 'draw:formula', formula!);
    geometry.content.push(equation);
  }
  const [outline] = new EnhancedPath(geometry, 10, 10).outlines('M 0 0 L ?f0 ?f1 ?f2 100 Z N');
  // Points are a flat list of x and y as well: (0, 0), (50, 51) and (1, 100). They stay in the
  // units of the view box and are not scaled to the size 10 by 10.
  expect(outline?.path.points).toEqual([0, 0, 50, 51, 1, 100]);
});

// The first shape has two parts, ended by N, and a pair of sizes for each: 400 by 200 and 40 by
// 20. The second has an empty view box and no such sizes, so its units are its own size in
// hundredths of a millimetre: 1in by 0.5in is 2540 by 1270.
it('draws the parts of a shape in units of their own, or in the size that it has, and hides what is hidden', () => {
  const shapes = [
    ['svg:viewBox="0 0 0 0" drawooo:sub-view-size="400 200 40 20"', 'M 0 0 L 400 200 0 200 Z N M 0 0 L 40 20 Z N'],
    ['svg:viewBox="0 0 0 0"', 'M 0 0 L 2540 1270 Z N'],
  ].map(
    ([units, path], index) =>
      `<draw:custom-shape drawooo:display="${index ? 'none' : 'always'}" svg:x="1in" svg:y="1in" svg:width="1in" svg:height="0.5in"><draw:enhanced-geometry ${units} draw:type="ooxml-non-primitive" draw:enhanced-path="${path}"/></draw:custom-shape>`,
  );
  const body = `<office:body><office:presentation><draw:page draw:name="P">${shapes.join('')}</draw:page></office:presentation></office:body>`;
  const slide = read(
    odpToPackage(makeOdf({ 'content.xml': odfPart(body) }), () => {}),
    'ppt/slides/slide1.xml',
  );
  // The far corner of all three parts, whatever their units: 400 200, 40 20 and 2540 1270 must
  // each land on the full width and height of the path.
  const corner = '<a:lnTo><a:pt x="100000" y="50000"/></a:lnTo>';
  expect(slide.match(/<a:path [^>]*>/g)).toEqual(Array(3).fill('<a:path w="100000" h="50000">'));
  // Splitting at the corner gives one piece more than there are corners, so 4 pieces mean that 3
  // were found.
  expect(slide.split(corner)).toHaveLength(4);
  expect(slide.match(/<p:cNvPr [^>]*hidden="1"/g)).toHaveLength(1);
});

// The content of the encrypted file is "x", which is no XML either. The manifest must therefore be
// looked at before the content is parsed, or the user would hear of damage where a password is
// missing.
it('tells encrypted files from damaged ones', () => {
  const manifest = '<manifest><encryption-data/></manifest>';
  expect(() => odtToPackage(makeOdf({ 'META-INF/manifest.xml': manifest, 'content.xml': 'x' }), () => {})).toThrow(
    EncryptedFileError,
  );
  // Three kinds of damage: bytes that are no archive, an archive with a mimetype of "x", and a
  // proper file whose body holds no spreadsheet.
  for (const bytes of [
    new Uint8Array(9),
    makeOdf({ mimetype: 'x' }),
    makeOdf({ 'content.xml': odfPart('<office:body/>') }),
  ]) {
    expect(() => odsToPackage(bytes, () => {})).toThrow(DamagedFileError);
  }
});

describe('embedded documents', () => {
  const sheet = odfPart(
    '<office:body><office:spreadsheet><table:table><table:table-row><table:table-cell><text:p>in 👍</text:p></table:table-cell></table:table-row></table:table></office:spreadsheet></office:body>',
  );
  // The frame names both the object and a picture that stands for it. Its position and size matter
  // in the sheet case, where they decide in which column the object ends.
  const frame =
    '<draw:frame text:anchor-type="as-char" svg:x="1cm" svg:y="0cm" svg:width="5cm" svg:height="2cm"><draw:object xlink:href="./Object 1"/><draw:image xlink:href="./ObjectReplacements/Object 1"/></draw:frame>';
  // The replacement picture is four bytes that form no picture format. The converter therefore has
  // to draw one of its own from the content of the object.
  const file = (body: string): Uint8Array =>
    makeOdf({
      'content.xml': odfPart(`<office:body>${body}</office:body>`),
      'Object 1/content.xml': sheet,
      'ObjectReplacements/Object 1': Uint8Array.of(1, 2, 3, 4),
    });

  it.each([
    [
      'texts',
      odtToPackage,
      `<office:text><text:p>${frame}</text:p></office:text>`,
      'word/document.xml',
      /<w:object .*<o:OLEObject .*ProgID="Excel\.OpenDocumentSpreadsheet\.12"/,
    ],
    [
      'slides',
      odpToPackage,
      `<office:presentation><draw:page>${frame}</draw:page></office:presentation>`,
      'ppt/slides/slide1.xml',
      /<p:graphicFrame>.*<p:oleObj .*<p:embed\/><p:pic>/,
    ],
    [
      'sheets',
      odsToPackage,
      `<office:spreadsheet><table:table><table:table-column table:number-columns-repeated="9"/><table:table-row><table:table-cell>${frame}</table:table-cell></table:table-row></table:table></office:spreadsheet>`,
      'xl/worksheets/sheet1.xml',
      /<oleObject .*<to><xdr:col>2<\/xdr:col>/,
    ],
  ])('%s keep them behind a picture, even if nobody can read that', (_name, toPackage, body, part, expected) => {
    // Collects what the converter reports as lost. The list must stay empty, because both the
    // object and a readable picture end up in the result.
    const losses: string[] = [];
    const bytes = toPackage(file(body), (line) => losses.push(line));
    expect(losses).toEqual([]);
    expect(read(bytes, part)).toMatch(expected);
    const archive = ZipArchive.open(bytes)!;
    const inner = archive.getFile(archive.files.find((name) => name.endsWith('Object1.ods'))!)!;
    // Converting the embedded file again shows that it was packed as a complete spreadsheet and
    // not just as a loose content.xml.
    expect(odsToPackage(inner, () => {}).length).toBeGreaterThan(0);
    const picture = archive.getFile(archive.files.find((name) => /media\/.*\.emf$/.test(name))!)!;
    // Text in an EMF is stored as UTF-16, two bytes per unit. The emoji needs two units, so
    // finding it shows that the pair was not torn apart or replaced while the picture was drawn.
    expect(new TextDecoder('utf-16le').decode(picture)).toContain('in 👍');
  });
});
