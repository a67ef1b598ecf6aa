/*
 * Tests that documents, tables, styles, lists, diagrams and single controls survive the way into
 * JSON and back. Small Word files are made from XML strings, opened, written as JSON and read into
 * another document; the result is then compared as JSON, as model values or as the saved XML. The
 * function use makes a document the current one for the editor, and it has to be called before
 * documentToJson or fromJson, neither of which is told which document to work on. The travel
 * helper packs this whole trip into one call.
 */
import { beforeAll, expect, test } from 'vitest';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { filesOf, open, textOf } from '../../../tests/savedDocument.ts';
import { documentToJson, fromJson } from '../../word/builder/json.ts';
import '../../word/builder/index.ts';
import { c_oKweCalendarType } from '../../common/base/codes/binary/documentControls.ts';
import { align_Right } from '../../common/base/codes/textFormatting.ts';
import { setEditor } from '../../common/base/globals.ts';
import type { CDocument } from '../../word/document/CDocument.ts';
import { DocumentBackground } from '../../word/document/DocumentBackground.ts';
import { ParaDrawing } from '../../word/drawing/ParaDrawing.ts';
import type { Paragraph } from '../../word/paragraph/Paragraph.ts';
import type { ParaRun } from '../../word/run/ParaRun.ts';
import type { CTable } from '../../word/table/CTable.ts';
import '../../common/index.ts';
import { getColorSchemeByName } from '../../common/format/theme/userColorSchemes.ts';
import { CDocumentColor } from '../../common/formatting/CDocumentColor.ts';
import type { CShape } from '../../common/shapes/objects/CShape.ts';
import { createDiagram } from '../../common/smartart/presets/createDiagram.ts';
import type { SmartArt } from '../../common/smartart/SmartArt.ts';
import { isObject } from './base/node.ts';
import { ReaderFromJSON, WriterToJSON } from './index.ts';

beforeAll(() => useFontPack());

/**
 * Text and look go into the XML unescaped, so both must be valid XML as they stand.
 */
const run = (text: string, look = ''): string => `<w:r><w:rPr>${look}</w:rPr><w:t>${text}</w:t></w:r>`;
/**
 * Makes six blocks in this order: a styled list paragraph, equations, a table, a date control, a
 * paragraph with a tracked change of its list, and an empty paragraph. The first test picks blocks
 * by index, so a block that is added anywhere but at the end shifts what it looks at.
 */
const body = `
  <w:p><w:pPr><w:pStyle w:val="Quote"/><w:numPr><w:ilvl w:val="0"/><w:numId w:val="3"/></w:numPr><w:spacing w:before="240" w:line="360" w:lineRule="auto"/><w:tabs><w:tab w:val="right" w:pos="9000" w:leader="dot"/></w:tabs></w:pPr>
    ${run('item', '<w:b/><w:color w:val="C00000"/><w:sz w:val="28"/><w:u w:val="double"/>')}
    <w:ins w:id="1" w:author="Ada" w:date="2024-05-06T07:08:09Z">${run('added')}</w:ins>
    <w:hyperlink r:id="site" w:anchor="part">${run('link')}</w:hyperlink>
    <w:r><w:footnoteReference w:id="2"/></w:r></w:p>
  <w:p><m:oMath><m:nary><m:naryPr><m:chr m:val="∑"/><m:limLoc m:val="undOvr"/></m:naryPr><m:sub><m:r><m:t>i=1</m:t></m:r></m:sub><m:sup><m:r><m:t>n</m:t></m:r></m:sup><m:e><m:sSup><m:e><m:r><m:t>x</m:t></m:r></m:e><m:sup><m:r><m:t>2</m:t></m:r></m:sup></m:sSup></m:e></m:nary>
    <m:m><m:mPr><m:mcs><m:mc><m:mcPr><m:count m:val="2"/><m:mcJc m:val="left"/></m:mcPr></m:mc></m:mcs></m:mPr><m:mr><m:e><m:r><m:t>a</m:t></m:r></m:e><m:e><m:r><m:t>b</m:t></m:r></m:e></m:mr></m:m></m:oMath></w:p>
  <w:tbl><w:tblPr><w:tblW w:w="5000" w:type="pct"/></w:tblPr><w:tblGrid><w:gridCol w:w="2000"/><w:gridCol w:w="3000"/></w:tblGrid>
    <w:tr><w:trPr><w:tblHeader/></w:trPr><w:tc><w:tcPr><w:gridSpan w:val="2"/><w:shd w:val="clear" w:fill="FFEE00"/></w:tcPr><w:p>${run('\u3000cell')}</w:p></w:tc></w:tr></w:tbl>
  <w:sdt><w:sdtPr><w:alias w:val="Date"/><w:date w:fullDate="2024-01-02T00:00:00Z"><w:dateFormat w:val="d/M/yy"/></w:date></w:sdtPr><w:sdtContent><w:p>${run('held')}</w:p></w:sdtContent></w:sdt>
  <w:p><w:pPr><w:pPrChange w:id="5" w:author="Ada" w:date="2024-05-06T07:08:09Z"><w:pPr><w:numPr><w:ilvl w:val="1"/><w:numId w:val="4"/></w:numPr></w:pPr></w:pPrChange></w:pPr></w:p>
  <w:p/>`;
/**
 * Both lists share one definition that starts at 4 in upper Roman numerals, so the first item
 * reads "IV)". List 4 is used only in the tracked change of the fifth block, which shows whether
 * lists are also collected from there.
 */
const numbering = `<w:abstractNum w:abstractNumId="1"><w:lvl w:ilvl="0"><w:start w:val="4"/><w:numFmt w:val="upperRoman"/><w:lvlText w:val="%1)"/><w:pPr><w:numPr><w:numId w:val="3"/></w:numPr></w:pPr></w:lvl></w:abstractNum><w:num w:numId="3"><w:abstractNumId w:val="1"/></w:num><w:num w:numId="4"><w:abstractNumId w:val="1"/></w:num>`;
/**
 * The italics stand in the style alone and in no run of the body, so italic text in the copy
 * proves that the style came along.
 */
const styles = `<w:style w:type="paragraph" w:styleId="Quote" w:customStyle="1"><w:name w:val="Own quote"/><w:rPr><w:i/></w:rPr></w:style>`;
const footnotes = `<w:footnote w:id="2"><w:p>${run('a note')}</w:p></w:footnote>`;

function use(document: CDocument): CDocument {
  // A stub with just the members set here takes the place of the editor; the cast to never hides
  // from the type checker that it isn't a whole one.
  setEditor({ logicDocument: document, WordControl: { m_oLogicDocument: document }, sendEvent() {} } as never);
  return document;
}
/**
 * The name site under links is the relationship id that the hyperlink in the body refers to.
 */
const source = (): CDocument =>
  use(
    open(
      makeDocx({
        body,
        parts: { numbering, styles, footnotes },
        links: { site: ['hyperlink', 'https://example.org/', true] },
      }),
    ),
  );

/** What is new in every document. */
const ownIds = new Set(['id', 'numId', 'abstractNumId', 'footnote', 'pStyle', 'Id']);
/**
 * Removes the keys of ownIds at each depth, together with whatever they hold: {id: '7', a: [{Id:
 * '8', b: 1}]} becomes {a: [{b: 1}]}. Arrays keep their length and order, so moved or lost blocks
 * still show in a comparison.
 */
const withoutIds = (json: unknown): unknown => {
  if (Array.isArray(json)) return json.map(withoutIds);
  if (!isObject(json)) return json;
  return Object.fromEntries(
    Object.entries(json).flatMap(([key, value]) => (ownIds.has(key) ? [] : [[key, withoutIds(value)]])),
  );
};
const written = (document: CDocument): { content: unknown; numbering: unknown; styles: unknown } => {
  const writer = new WriterToJSON();
  // The content has to be written before the numberings and styles are asked for, because they are
  // taken from what this same writer has gathered by then.
  const content = writer.SerContent(document.Content, null, null, null, true);
  // Going through a string drops keys that are undefined and leaves plain data, just as a stored
  // text would.
  return JSON.parse(
    JSON.stringify({ content, numbering: writer.jsonWordNumberings, styles: writer.SerStylesForWrite() }),
  ) as never;
};

test('a document that is taken into another one comes as it was, with its lists, styles and notes', () => {
  const json = written(source());
  // The ideographic space at the start of the cell must not be trimmed as if it were ordinary
  // white space.
  expect(JSON.stringify(json)).toContain('"\u3000cell"');
  const other = use(open(makeDocx({ body: '<w:p/>' })));
  const blocks = fromJson(JSON.stringify({ type: 'document', ...json })) as { GetClassType(): string }[];
  expect(blocks.map((block) => block.GetClassType())).toEqual([
    'paragraph',
    'paragraph',
    'table',
    'blockLvlSdt',
    'paragraph',
    'paragraph',
  ]);

  // Styles and numbering are given to the reader before the content, because paragraphs refer to
  // both by ids that must be known when they are read.
  const reader = new ReaderFromJSON(() => null);
  reader.StylesFromJSON(json.styles);
  reader.parsedNumbering = json.numbering;
  // The target has a paragraph of its own. It goes first, so that the indexes below are those of
  // the blocks that were read.
  other.Internal_Content_RemoveAll();
  for (const block of reader.ContentFromJSON(json.content))
    other.Internal_Content_Add(other.Content.length, block, false);
  // Writes the copy once more and compares the two texts, which covers everything the writer tells
  // of the content apart from the ids.
  expect(withoutIds(written(other).content)).toEqual(withoutIds(json.content));
  const [first] = other.Content as unknown as {
    GetNumberingText(isWithoutLevel?: boolean): string;
    Get_CompiledPr2(all: boolean): { TextPr: { Italic: boolean } };
  }[];
  // The list starts at 4, which is IV in upper Roman, and the level text "%1)" adds the bracket.
  expect(first!.GetNumberingText()).toBe('IV)');
  // The list that a tracked change has taken a paragraph out of.
  const former = (other.Content[4] as Paragraph).Pr.PrChange!.NumPr!;
  // The id of the list is new in this document, so the test asks only whether it leads to a list.
  // The level is the 1 from the XML.
  expect([other.Numbering.GetNum(former.NumId!) !== null, former.Lvl]).toEqual([true, 1]);
  expect(first!.Get_CompiledPr2(false).TextPr.Italic).toBe(true);
});

/** Takes all blocks of one document into a new one, by way of its text. */
function travel(document: CDocument, hasStyles = true): CDocument {
  // This document must be the current one while the JSON is made, and the new one from the next
  // `use` on, since fromJson creates its blocks for the current document.
  use(document);
  const json = documentToJson(true, true, true, true, true, hasStyles);
  const other = use(open(makeDocx({ body: '<w:p/>' })));
  const blocks = fromJson(json) as { Paragraph?: Paragraph; Table?: CTable }[];
  // Removes the target's own empty paragraph, so that it holds nothing but the blocks that have
  // travelled.
  other.Internal_Content_RemoveAll();
  // What fromJson returns are wrappers around either a paragraph or a table; the document needs
  // the object inside.
  for (const { Paragraph, Table } of blocks)
    other.Internal_Content_Add(other.Content.length, (Paragraph ?? Table)!, false);
  return other;
}

test('what stands around texts goes along: permissions, moves, controls around cells, settings of old fields', () => {
  // The control encloses a whole cell and so stands directly in the row, where a row otherwise has
  // its cells.
  const control = `<w:sdt><w:sdtPr><w:tag w:val="cell"/></w:sdtPr><w:sdtContent><w:tc><w:p>${run('cell')}</w:p></w:tc></w:sdtContent></w:sdt>`;
  // An old form field: its settings sit in ffData of the first field character, apart from the
  // instruction and the result, and could easily be lost with it.
  const field = `<w:r><w:fldChar w:fldCharType="begin"><w:ffData><w:name w:val="own"/><w:textInput><w:maxLength w:val="5"/></w:textInput></w:ffData></w:fldChar></w:r><w:r><w:instrText>FORMTEXT</w:instrText></w:r><w:r><w:fldChar w:fldCharType="separate"/></w:r>${run('old')}<w:r><w:fldChar w:fldCharType="end"/></w:r>`;
  // With From or To as the kind, this makes the start of a range, the moved run and the end of the
  // range. Both halves have the name move1, which joins them.
  const moved = (kind: string): string =>
    `<w:move${kind}RangeStart w:id="5" w:name="move1" w:author="A"/><w:move${kind} w:id="6" w:author="A">${run('moved')}</w:move${kind}><w:move${kind}RangeEnd w:id="5"/>`;
  const body = `<w:p><w:permStart w:id="1" w:edGrp="everyone"/>${run('open')}<w:permEnd w:id="1"/>${field}</w:p><w:p>${moved('From')}</w:p><w:p>${moved('To')}</w:p><w:tbl><w:tblGrid><w:gridCol w:w="2000"/></w:tblGrid><w:tr>${control}</w:tr></w:tbl><w:p/>`;
  // Matches opening tags only, as a closing one has a slash before the prefix. The word boundary
  // keeps tc from matching tcPr.
  const tags = /<w:(?:perm\w+|move\w+|tag|tc|name|maxLength|edGrp)\b[^>]*>/g;
  // Ids are taken out because the copy may number its marks anew; names, authors and other
  // attributes stay and must agree.
  const told = (document: CDocument): string[] =>
    (textOf(filesOf(document), 'word/document.xml').match(tags) ?? []).map((tag) => tag.replace(/ w:id="\d+"/, ''));
  const source = open(makeDocx({ body }));
  const before = told(source);
  // Two tags of the permission, three for each half of the move, the tag and the cell of the
  // control, and the name and length of the field make twelve. The count guards against comparing
  // two empty lists.
  expect(before).toHaveLength(12);
  // Both sides come from saved files, so habits of the saving cancel out and only the trip through
  // JSON can make a difference.
  expect(told(travel(source))).toEqual(before);
});

test('diagonals of cells, bars beside paragraphs, and what drawings say of text and links go along', () => {
  const line = 'w:val="single" w:sz="8" w:space="0" w:color="FF0000"';
  const cell = `<w:tc><w:tcPr><w:tcBorders><w:tl2br ${line}/></w:tcBorders></w:tcPr><w:p/></w:tc>`;
  // The position belongs to the former properties of the table, inside a tracked change, so 77 in
  // the saved file shows that those travel too.
  const before = '<w:tblPr><w:tblpPr w:tblpX="77" w:tblpY="88"/></w:tblPr>';
  const table = `<w:tbl><w:tblPr><w:tblPrChange w:id="9" w:author="A">${before}</w:tblPrChange></w:tblPr><w:tblGrid><w:gridCol w:w="2000"/></w:tblGrid><w:tr>${cell}</w:tr></w:tbl>`;
  const shape =
    '<wps:wsp><wps:cNvSpPr/><wps:spPr><a:prstGeom prst="rect"><a:avLst/></a:prstGeom></wps:spPr><wps:bodyPr/></wps:wsp>';
  // The drawing is anchored, locked and wrapped on the left only, and its link with a tooltip sits
  // on docPr, not on the shape.
  const drawing = `<w:drawing><wp:anchor relativeHeight="1" behindDoc="0" locked="1" layoutInCell="1" allowOverlap="1"><wp:positionH relativeFrom="page"><wp:posOffset>0</wp:posOffset></wp:positionH><wp:positionV relativeFrom="page"><wp:posOffset>0</wp:posOffset></wp:positionV><wp:extent cx="900000" cy="900000"/><wp:wrapSquare wrapText="left"/><wp:docPr id="5" name="Box"><a:hlinkClick r:id="site" tooltip="there"/></wp:docPr><a:graphic><a:graphicData uri="http://schemas.microsoft.com/office/word/2010/wordprocessingShape">${shape}</a:graphicData></a:graphic></wp:anchor></w:drawing>`;
  const body = `<w:p><w:pPr><w:pBdr><w:bar ${line}/></w:pBdr></w:pPr><w:r>${drawing}</w:r></w:p>${table}<w:p/>`;
  const links = { site: ['hyperlink', 'https://example.org/', true] as const };
  const told = /<w:(?:tl2br|bar) |wrapText="left"|locked="1"|tooltip="there"|tblpX="77"/g;
  const saved = textOf(filesOf(travel(open(makeDocx({ body, links })))), 'word/document.xml');
  // Sorting both lists leaves the order in the file out of the question. As the pattern is global,
  // a part that is written twice fails the test just as a missing one does.
  expect(saved.match(told)?.sort()).toEqual(
    ['<w:bar ', '<w:tl2br ', 'locked="1"', 'tblpX="77"', 'tooltip="there"', 'wrapText="left"'].sort(),
  );
});

test('tables keep what their styles inherit, whatever the styles of the same names are like elsewhere', () => {
  const style = (id: string, more: string): string =>
    `<w:style w:type="table" w:customStyle="1" w:styleId="${id}">${more}</w:style>`;
  const file = (color: string): Uint8Array => {
    const line = `<w:tblPr><w:tblBorders><w:top w:val="single" w:sz="8" w:color="${color}"/></w:tblBorders></w:tblPr>`;
    // Own sets no border itself and is merely based on Base, so the colour of a table's top border
    // shows which Base it has ended up with.
    const styles = style('Base', `<w:name w:val="Base"/>${line}`) + style('Own', '<w:basedOn w:val="Base"/>');
    const table =
      '<w:tbl><w:tblPr><w:tblStyle w:val="Own"/></w:tblPr><w:tblGrid><w:gridCol w:w="2000"/></w:tblGrid><w:tr><w:tc><w:p/></w:tc></w:tr></w:tbl>';
    return makeDocx({ body: `${table}<w:p>${run('text')}</w:p>`, parts: { styles } });
  };
  use(open(file('FF0000')));
  const json = documentToJson(true, true, true, true, true, true);
  // One target knows neither style; the other has both under the same ids, but with a green border
  // in Base.
  for (const target of [makeDocx({ body: '<w:p/>' }), file('00FF00')]) {
    const { Styles: styles } = use(open(target));
    const [{ Table }] = fromJson(json) as unknown as [{ Table: CTable }];
    // FF0000 gives r 255 and g 0. Had the table taken the green Base of the second target, 00FF00,
    // it would be r 0 and g 255.
    expect(Table.Get_CompiledPr(false).TablePr.TableBorders.Top?.Color).toMatchObject({ r: 255, g: 0 });
    // The same text brings no more of them when it comes again.
    const known = Object.keys(styles!.Style);
    fromJson(json);
    expect(Object.keys(styles!.Style)).toEqual(known);
  }
});

test('styles come once, with their lists and with the look of those below them', () => {
  const style = (name: string, more: string): string =>
    `<w:style w:type="paragraph" w:styleId="${name}"><w:name w:val="${name}"/>${more}</w:style>`;
  const paragraph = (name: string): string => `<w:p><w:pPr><w:pStyle w:val="${name}"/></w:pPr>${run(name)}</w:p>`;
  // The argument is the style that Own is based on. Two files can thus have an Own with the same
  // properties that still looks different, as Large sets a size of 60 half-points.
  const file = (base: string): Uint8Array => {
    const styles =
      '<w:style w:type="paragraph" w:default="1" w:styleId="Normal"><w:name w:val="Normal"/></w:style>' +
      style('Large', '<w:basedOn w:val="Normal"/><w:rPr><w:sz w:val="60"/></w:rPr>') +
      style('Own', `<w:basedOn w:val="${base}"/><w:rPr><w:i/></w:rPr>`) +
      style('Item', '<w:basedOn w:val="Normal"/><w:pPr><w:numPr><w:numId w:val="3"/></w:numPr></w:pPr>');
    return makeDocx({ body: paragraph('Own') + paragraph('Item'), parts: { numbering, styles } });
  };
  // Gives the names of the styles that the target gains. The JSON is read twice on purpose: a
  // style that came in again the second time would add a further name to the result.
  const added = (from: string, target: Uint8Array): string[] => {
    use(open(file(from)));
    const json = documentToJson(true, true, true, true, true, true);
    const { Styles: styles } = use(open(target));
    const known = new Set(Object.keys(styles!.Style));
    fromJson(json);
    fromJson(json);
    return Object.values(styles!.Style).flatMap(({ Id, Name }) => (known.has(Id) || !Name ? [] : Name));
  };
  // The target has the same styles with the same look, so its own ones are used and none is added.
  expect(added('Normal', file('Normal'))).toEqual([]);
  // Own is itself alike in both files, but in the target it inherits the size of Large. It
  // therefore comes in under a new name, while Item, whose look agrees, does not.
  expect(added('Normal', file('Large'))).toEqual(['Own 1']);
  // No paragraph uses Large, yet it comes along because Own is based on it. Normal isn't in the
  // list, so it was not added.
  expect(added('Large', makeDocx({ body: paragraph('Normal') })).sort()).toEqual(['Item', 'Large', 'Own']);
});

test('a document that begins with the text of another one has its colours, its tab stops and its kinds of pages', () => {
  // These three stand in the settings part of the file and not in its content, so they have to
  // travel separately from the blocks.
  const settings = '<w:mirrorMargins/><w:evenAndOddHeaders/><w:defaultTabStop w:val="1304"/>';
  const source = use(open(makeDocx({ body: `<w:p>${run('text')}</w:p>`, parts: { settings } })));
  source.Get_Theme().setColorScheme(getColorSchemeByName('Paper')!);
  source.takeBackground(Object.assign(new DocumentBackground(), { Color: new CDocumentColor(1, 2, 3) }));
  const other = travel(source);
  expect(other.Get_Theme().themeElements.clrScheme.name).toBe('Paper');
  expect(other.getPageColor()).toMatchObject({ r: 1, g: 2, b: 3 });
  const saved = textOf(filesOf(other), 'word/settings.xml');
  // An on/off element means the same with a value of 1 as without a value, so either spelling is
  // accepted.
  expect(saved).toMatch(/<w:mirrorMargins( w:val="1")?\/>/);
  expect(saved).toMatch(/<w:evenAndOddHeaders( w:val="1")?\/>/);
  expect(saved).toContain('<w:defaultTabStop w:val="1304"/>');
});

test('letters in a diagram look in another text as they did', () => {
  // Gives the diagram a current document to be made in.
  use(open(makeDocx({ body: '<w:p/>' })));
  const diagram = createDiagram('Basic_Process', { x: 0, y: 0, width: 150, height: 90 })!;
  diagram.recalculate();
  // Collects the alignment, line spacing and size of the first run for each paragraph of each
  // shape. Shapes without a text body add nothing to the list.
  const looks = ({ spTree }: SmartArt): unknown[] =>
    (spTree as CShape[]).flatMap(({ txBody }) =>
      (txBody?.content.Content ?? []).map((one) => {
        const { Pr, Content } = one as Paragraph;
        return [Pr.Jc, Pr.Spacing.Line, (Content[0] as ParaRun).Pr.FontSize];
      }),
    );
  const [shape] = diagram.spTree as CShape[];
  // Gives one paragraph an alignment of its own, so that the test also covers a value that was set
  // after the diagram was made.
  Object.assign((shape!.txBody!.content.Content[0] as Paragraph).Pr, { Jc: align_Right });
  const json = JSON.stringify(new WriterToJSON().SerGraphicObject(diagram));
  const anchor = new ParaDrawing(150, 90);
  // Reads the diagram directly with a reader, with no document trip; the anchor is the drawing
  // that is to hold it.
  const copy = new ReaderFromJSON(() => null).GraphicObjFromJSON(JSON.parse(json), anchor) as SmartArt;
  expect(looks(copy)).toEqual(looks(diagram));
  // The paragraph changed above is the first one of the first shape, so its look is entry 0.
  expect(looks(copy)[0]).toContain(align_Right);
});

test.each([true, false])(
  'a list whose levels a style has is counted as before, with its styles or without',
  (hasStyles) => {
    const levels =
      '<w:lvl w:ilvl="0"><w:start w:val="4"/><w:numFmt w:val="upperRoman"/><w:lvlText w:val="Art. %1"/></w:lvl>';
    // The paragraph uses list 4, whose definition has no levels and points to the style Own. That
    // style points to list 3, and its definition holds the levels: start 4, upper Roman, "Art.
    // %1". Following this chain gives "Art. IV".
    const numbering = `<w:abstractNum w:abstractNumId="1"><w:styleLink w:val="Own"/>${levels}</w:abstractNum><w:abstractNum w:abstractNumId="2"><w:numStyleLink w:val="Own"/></w:abstractNum><w:num w:numId="3"><w:abstractNumId w:val="1"/></w:num><w:num w:numId="4"><w:abstractNumId w:val="2"/></w:num>`;
    const styles =
      '<w:style w:type="numbering" w:customStyle="1" w:styleId="Own"><w:name w:val="Own list"/><w:pPr><w:numPr><w:numId w:val="3"/></w:numPr></w:pPr></w:style>';
    const body = '<w:p><w:pPr><w:numPr><w:ilvl w:val="0"/><w:numId w:val="4"/></w:numPr></w:pPr></w:p><w:p/>';
    // When hasStyles is false, the JSON is made without the styles, so the link in the middle of
    // the chain can't be relied on and the levels must reach the list in another way.
    const other = travel(open(makeDocx({ body, parts: { numbering, styles } })), hasStyles);
    // Numbers are asked for only after the whole document has been calculated.
    other.RecalculateAllAtOnce(true);
    expect((other.Content[0] as Paragraph).GetNumberingText()).toBe('Art. IV');
  },
);

test('comments know who wrote them, and equations how their parts look', () => {
  const initials = 'w:initials="AB"';
  const comments = `<w:comment w:id="1" w:author="A B" ${initials}><w:p>${run('said')}</w:p></w:comment>`;
  // The colour stands only in the control properties of the equation's base, which has no text.
  // Finding it in the saved document therefore proves that these properties travelled.
  const look = '<m:ctrlPr><w:rPr><w:i/><w:color w:val="C00000"/></w:rPr></m:ctrlPr>';
  const commented = `<w:commentRangeStart w:id="1"/>${run('text')}<w:commentRangeEnd w:id="1"/><w:r><w:commentReference w:id="1"/></w:r>`;
  const equation = `<m:oMath><m:sSup><m:e>${look}</m:e><m:sup/></m:sSup></m:oMath>`;
  const other = travel(open(makeDocx({ body: `<w:p>${commented}${equation}</w:p><w:p/>`, parts: { comments } })));
  const files = filesOf(other);
  // Initials are an attribute apart from the author, so they are looked for in the saved comments
  // themselves.
  expect(textOf(files, 'word/comments.xml')).toContain(initials);
  expect(textOf(files, 'word/document.xml')).toContain('w:val="C00000"');
});

test('an empty control says in another document what it says here, and dates keep their calendar', () => {
  const dated = '<w:date><w:dateFormat w:val="d/M/yy"/><w:calendar w:val="hijri"/></w:date>';
  const source = use(
    open(makeDocx({ body: `<w:sdt><w:sdtPr>${dated}</w:sdtPr><w:sdtContent><w:p/></w:sdtContent></w:sdt><w:p/>` })),
  );
  // Sets the placeholder through the control, not in the XML, so the text has to be picked up from
  // wherever the document keeps it.
  source.GetAllContentControls()[0]!.SetPlaceholderText('Say when');
  const json = new WriterToJSON().SerContent(source.Content);
  // In JSON the calendar is a word; after reading, the last line expects the numeric or other code
  // that the model uses for it.
  expect(json[0]).toMatchObject({ sdtPr: { Date: { Calendar: 'hijri' } } });
  const other = use(open(makeDocx({ body: '<w:p/>' })));
  const [block] = new ReaderFromJSON(() => null).ContentFromJSON(JSON.parse(JSON.stringify(json)));
  // The block goes in front of the target's own paragraph, which stays where it is.
  other.Internal_Content_Add(0, block!, false);
  const [control] = other.GetAllContentControls();
  expect([control!.GetPlaceholderText(), control!.Pr.Date!.Calendar]).toEqual(['Say when', c_oKweCalendarType.hijri]);
});

test('a text that tells of nothing gives nothing, and one that tells nonsense does no harm', () => {
  use(open(makeDocx({ body: '<w:p/>' })));
  // In turn an empty text, broken JSON, a bare null, a list, and a chart node with nothing but its
  // type; each must give null and must not throw.
  for (const text of ['', '{', 'null', '[]', '{"type":"chart"}']) expect(fromJson(text)).toBeNull();
  // Each part has something of the wrong kind: a number for the alignment, words for size and
  // bold, ids that lead nowhere, an unknown type, and a matrix that claims 1e9 columns. Building
  // that many columns would use up time and memory long before the last line is reached.
  const paragraph = fromJson(
    JSON.stringify({
      type: 'paragraph',
      pPr: { jc: 7, spacing: null, numPr: { numId: 'gone' } },
      content: [
        { type: 'run', rPr: { sz: 'big', b: 'yes' }, content: ['kept', { type: 'unknown' }, 5] },
        { type: 'hyperlink', value: 'javascript:alert(1)', content: [{ type: 'run', content: [' link'] }] },
        { type: 'paraMath', content: [{ type: 'matrix', mPr: { mcs: [{ count: 1e9 }] }, mr: [[[]]] }] },
        { type: 'footnoteRef', footnote: 'gone' },
      ],
    }),
  ) as unknown as { GetText(): string };
  // "kept" comes from the run and " link" from the hyperlink. They join without a gap, so the
  // unknown items between them add no text and don't stop the reading of what follows.
  expect(paragraph.GetText()).toContain('kept link');
});
