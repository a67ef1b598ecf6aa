/*
 * Drives spreadsheets through both directions of the converter and checks what comes out. In the
 * usual path a small package is built from pieces of XML, read into the editor's binary, saved as
 * a package again, and its parts are compared with the pieces as text. Two tests look into the
 * binary itself, one flips its bytes, and one runs the whole converter for its exit codes. Reading
 * fills a shared map of media and saving takes files out of it, so a sheet with pictures has to be
 * read before it is saved.
 */
import { describe, expect, it } from 'vitest';
import { FORMAT } from '#pravik/common/base/codes/fileFormats.ts';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { createConverter, ExitCode } from '../index.ts';
import { DamagedFileError } from '../package/SourcePackage.ts';
import { writeParameters } from '../parameters.ts';
import { elementToText, type XmlElement } from '../xml/XmlElement.ts';
import { readXml } from '../xml/XmlTreeReader.ts';
import { binaryToXlsx, xlsxToBinary } from './index.ts';
import { dumpCells, dumpSpreadsheet } from './testing/dumpSpreadsheet.ts';
import { makeXlsx, type XlsxParts } from './testing/makeXlsx.ts';

/**
 * Pictures and other files, by name, that reading a package hands out and saving asks for again.
 * One map serves the whole run and is not emptied between tests, so a test can't count on finding
 * it empty.
 */
const media = new Map<string, Uint8Array>();
/**
 * What reading needs of a place for media: whether a name is there already, and a way to put bytes
 * under it. `void` drops the map that `set` returns, so `write` answers nothing.
 */
const store = {
  has: (name: string) => media.has(name),
  write: (name: string, bytes: Uint8Array) => void media.set(name, bytes),
};
/**
 * Stands in for callbacks whose answer doesn't matter here. Given to `binaryToXlsx` in place of
 * the lookup of media, it means that no file is found, which suits sheets without pictures.
 */
const nothing = (): undefined => undefined;
const convert = (file: Uint8Array): Uint8Array => xlsxToBinary(file, store, nothing);
/**
 * The result is opened at once, so what the tests look at has also gone through the packing of the
 * archive. Media come from the map that `convert` filled. The argument about macros is left out
 * here; the test of macro sheets passes it itself.
 */
const save = (binary: Uint8Array): ZipArchive =>
  ZipArchive.open(binaryToXlsx(binary, (name) => media.get(name), nothing))!;
/**
 * The names and numbers of parts, and the ids of links, may differ between what goes in and what
 * comes out, so tests look parts up under the names that saving gives them.
 */
const thereAndBack = (parts: XlsxParts): ZipArchive => save(convert(makeXlsx(parts)));

/**
 * A part that is absent reads as empty text, since decoding `undefined` gives ''. A `toContain`
 * then fails as it should, but a `not.toContain` also holds for a part that was not written at
 * all: pair it with a check that the part is there.
 */
const textOf = (file: ZipArchive, name: string): string => new TextDecoder().decode(file.getFile(name) ?? undefined);
/**
 * Answers the root element. The `!` only quiets the compiler: where there is no root, the test
 * ends at the first use of the result.
 */
const partOf = (file: ZipArchive, name: string): XmlElement => readXml(textOf(file, name))!;
/**
 * Joins the children of the root and leaves the root out, along with its attributes. Declarations
 * of namespaces and the like can thus differ without failing a comparison, but an attribute that
 * matters on a root has to be checked through `textOf` or `partOf`.
 */
const contentOf = (file: ZipArchive, name: string): string => partOf(file, name).children.map(elementToText).join('');

/** What stands in the sheet after both ways, but for its extent. */
const sheetOf = (file: ZipArchive): string =>
  contentOf(file, 'xl/worksheets/sheet1.xml').replace(/<dimension[^>]*>/, '');

/**
 * The least that a sheet needs to have a cell. Pieces are set before or after it in the order in
 * which saving writes them, because the comparisons are of whole texts.
 */
const rows = '<sheetData><row r="1"><c r="A1"><v>1</v></c></row></sheetData>';

/** Pieces of sheets that stay as they are, whichever way they go. */
const cases: [string, string][] = [
  [
    'columns, views and outlines',
    `<sheetPr codeName="S1"><tabColor theme="5" tint="0.4"/><outlinePr summaryBelow="0"/><pageSetUpPr fitToPage="1"/></sheetPr><sheetViews><sheetView showGridLines="0" rightToLeft="1" zoomScale="85" workbookViewId="0"><pane xSplit="1" ySplit="2" topLeftCell="B3" activePane="bottomRight" state="frozen"/><selection pane="bottomRight" activeCell="C4" sqref="C4 D5:E6"/></sheetView></sheetViews><sheetFormatPr defaultColWidth="9.5" defaultRowHeight="15" outlineLevelRow="1"/><cols><col min="1" max="3" width="12.5" hidden="1" customWidth="1" outlineLevel="2"/></cols>${rows}`,
  ],
  [
    'protection',
    `${rows}<sheetProtection algorithmName="SHA-512" hashValue="aGFzaA==" saltValue="c2FsdA==" spinCount="100000" sheet="1" objects="1" formatCells="0"/><protectedRanges><protectedRange password="CC1A" name="free" sqref="A1:B2"/></protectedRanges><extLst><ext uri="{6D0F2B4E-5C0B-4E0B-9C59-7A2F6C1D3E85}"><pv:userProtectedRanges><pv:range name="r" sqref="C1" text="Ask" type="1"><pv:user id="7" name="Ann" type="0"/></pv:range></pv:userProtectedRanges></ext></extLst>`,
  ],
  [
    'filters and merged cells',
    `${rows}<autoFilter ref="A1:D9"><filterColumn colId="0"><filters blank="1"><filter val="x"/><dateGroupItem year="2024" month="3" dateTimeGrouping="month"/></filters></filterColumn><filterColumn colId="1" hiddenButton="1"><customFilters and="1"><customFilter operator="greaterThan" val="5"/><customFilter val="7*"/></customFilters></filterColumn><filterColumn colId="2"><top10 percent="1" val="10" filterVal="3.5"/></filterColumn><filterColumn colId="3"><dynamicFilter type="Q3"/></filterColumn><sortState caseSensitive="1" ref="A2:D9"><sortCondition descending="1" sortBy="cellColor" ref="A2:A9" dxfId="4"/></sortState></autoFilter><mergeCells><mergeCell ref="A1:B1"/><mergeCell ref="C3:D9"/></mergeCells>`,
  ],
  [
    'rules and validations',
    `${rows}<conditionalFormatting sqref="A1:A9 C1"><cfRule type="cellIs" dxfId="0" priority="2" stopIfTrue="1" operator="between"><formula>1</formula><formula>$B$1</formula></cfRule><cfRule type="colorScale" priority="1"><colorScale><cfvo type="min"/><cfvo type="percentile" val="50"/><color rgb="FFFF0000"/><color theme="1"/></colorScale></cfRule></conditionalFormatting><conditionalFormatting pivot="1" sqref="D1"><cfRule type="iconSet" priority="3"><iconSet iconSet="5Quarters" showValue="0" reverse="1"><cfvo type="percent" val="0"/><cfvo type="num" val="3" gte="0"/></iconSet></cfRule></conditionalFormatting><dataValidations disablePrompts="1"><dataValidation type="list" errorStyle="warning" allowBlank="1" showErrorMessage="1" error="no_x000a_way" sqref="B1:B5"><formula1>&quot;a,b&quot;</formula1></dataValidation></dataValidations>`,
  ],
  [
    'print',
    `${rows}<printOptions horizontalCentered="1" gridLines="1"/><pageMargins left="0.7" right="0.7" top="0.75" bottom="1" header="0.3" footer="0.3"/><pageSetup paperSize="9" scale="80" fitToHeight="0" pageOrder="overThenDown" orientation="landscape" errors="dash"/><headerFooter differentFirst="1"><oddHeader>&amp;C&amp;&quot;Arial,Bold&quot;&amp;P</oddHeader><firstFooter>&amp;Lx</firstFooter></headerFooter><rowBreaks count="1" manualBreakCount="1"><brk id="5" max="16383" man="1"/></rowBreaks><cellWatches><cellWatch r="B2"/></cellWatches>`,
  ],
  [
    'what nobody here reads',
    `${rows}<ignoredErrors><ignoredError sqref="A1" numberStoredAsText="1"/></ignoredErrors><extLst><ext uri="{Z}"><zz:own zz:of="1" xmlns:zz="urn:zz"/></ext></extLst>`,
  ],
];

describe('a spreadsheet as the editor’s binary', () => {
  // Guards the layout that readers of the binary rely on: which item lies in which, and the number
  // that stands for each word. A round trip can't show this, as reading and saving could agree on
  // another number and still give back the same sheet.
  it('has every item where a reader looks for it', () => {
    // The hyperlink names its target by the id `web` alone, and `sheetLinks` gives the address for
    // it. The dump has the address itself, so links are resolved while reading. The cell format,
    // the two strings and the defined name each bring one item into a table of their own.
    const binary = convert(
      makeXlsx({
        sheet: `<sheetViews><sheetView workbookViewId="0"><pane ySplit="1" topLeftCell="A2" state="frozen"/></sheetView></sheetViews><cols><col min="1" max="2" width="20" style="1"/></cols>${rows}<mergeCells><mergeCell ref="A1:B1"/></mergeCells><hyperlinks><hyperlink ref="A1" r:id="web" location="top" tooltip="go"/></hyperlinks>`,
        sheetLinks: [['web', 'hyperlink', 'https://example.org/', true]],
        workbook:
          '<workbookPr date1904="1"/><bookViews><workbookView activeTab="0"/></bookViews><definedNames><definedName name="n" localSheetId="0">Data!$A$1</definedName></definedNames>',
        styles:
          '<numFmts><numFmt numFmtId="164" formatCode="0.0&quot;x&quot;"/></numFmts><fonts><font><b/><u/><sz val="11"/><color indexed="10"/><name val="Arial"/><scheme val="minor"/></font></fonts><fills><fill><patternFill patternType="solid"><fgColor theme="4" tint="-0.25"/><bgColor indexed="64"/></patternFill></fill></fills><borders><border diagonalUp="1"><left style="thin"><color auto="1"/></left><right/></border></borders><cellXfs><xf numFmtId="164" applyAlignment="1"><alignment horizontal="right" vertical="top" wrapText="1"/></xf></cellXfs>',
        strings: '<si><t>a</t></si><si><r><t>b</t></r><r><rPr><i/><rFont val="Arial"/></rPr><t>c</t></r></si>',
      }),
    );
    // Words become numbers here: `<u/>` without a value is 3, `right` is 7 and `top` is 4. The
    // font's indexed color 10 is looked up and kept as opaque red, FFFF0000, which as a signed
    // number of 32 bits is -65536. Index 64 is not looked up but becomes `Type 1`, like `auto`. A
    // border side that says nothing, such as `<right/>`, still has its empty `End`.
    expect(dumpSpreadsheet(binary)).toMatchInlineSnapshot(`
      "Styles
        NumFmts
          NumFmt
            NumFmtId 164
            FormatCode "0.0\\"x\\""
        Fonts
          Font
            Bold 1
            Underline 3
            Sz (8 bytes)
            Color
              Rgb -65536
            RFont "Arial"
            Scheme 1
        Fills
          Fill
            Pattern
              PatternType 1
              PatternFgColor
                Theme 4
                Tint (8 bytes)
              PatternBgColor
                Type 1
        Borders
          Border
            DiagonalUp 1
            Start
              Style 1
              Color
                Type 1
            End
        CellXfs
          Xfs
            NumFmtId 164
            ApplyAlignment 1
            Aligment
              Horizontal 7
              Vertical 4
              WrapText 1
      Workbook
        WorkbookPr
          Date1904 1
        WorkbookView
          ActiveTab 0
        DefinedNames
          DefinedName
            Name "n"
            LocalSheetId 0
            Ref "Data!$A$1"
      Worksheets
        Worksheet
          WorksheetProp
            Name "Data"
            SheetId 7
            State 2
          SheetViews
            SheetView
              WorkbookViewId 0
              Pane
                YSplit (8 bytes)
                TopLeftCell "A2"
                State "frozen"
          Cols
            Col
              Min 1
              Max 2
              Width (8 bytes)
              Style 1
          MergeCells
            MergeCell "A1:B1"
          Hyperlinks
            Hyperlink
              Ref "A1"
              Hyperlink "https://example.org/"
              Location "top"
              Tooltip "go"
          SheetData
            XlsbPos (47 bytes)
      SharedStrings
        Si
          Text "a"
        Si
          Run
            Text "b"
          Run
            RPr
              Italic 1
              RFont "Arial"
            Text "c""
    `);
  });

  // Cells don't go into the binary as nested items like the rest but as a run of records between a
  // begin and an end, so they have a dump of their own.
  it('writes cells as records', () => {
    // The cell after B2 has no `r`: it takes the next column, C, which the record shows as column
    // 2 counted from 0. The cell after it says E2 and so leaves a gap at D.
    const sheet =
      '<row r="2" ht="20.25" customHeight="1" s="3" customFormat="1" outlineLevel="1"><c r="B2" s="1"><v>1.5</v></c><c t="s"><v>1</v></c><c r="E2" t="b"><v>1</v></c><c r="F2" t="e"><v>#N/A</v></c><c r="G2" t="str"><f ca="1">A1&amp;"é"</f><v>é</v></c><c r="H2" cm="1"><f t="array" ref="H2:H3">X</f></c></row>';
    // Numbers have their lowest byte first, and rows and columns count from 0: row 2 is
    // `01000000`. Its height is kept in twentieths of a point, 20.25 × 20 = 405 = 0x195, hence
    // `9501`. Lengths of texts count bytes, two for each letter: the value `é` has 2, the formula
    // `A1&"é"` has 12 and the extent `H2:H3` has 10. H2 has no value, so its number is 0.
    expect(dumpCells(convert(makeXlsx({ sheet, strings: '<si/><si/>' })))).toMatchInlineSnapshot(`
      [
        "BEGIN_SHEET_DATA",
        "ROW_HDR 0100000003000000950100610000000000",
        "CELL_REAL 0100000001000000000000000000f83f",
        "CELL_ISST 020000000000000001000000",
        "CELL_BOOL 040000000000000001",
        "CELL_ERROR 05000000000000002a",
        "FMLA_STRING 060000000000000002000000e9000200000000000000000004000c0000004100310026002200e9002200",
        "FMLA_NUM 070000000000000000000000000000000000000000000000000005680200000058000a000000480032003a00480033000100000000000000",
        "END_SHEET_DATA",
      ]
    `);
  });

  // The comparison is of whole texts, so even the order of elements and attributes in `cases` must
  // be the one that saving uses. A new case written in another order fails although nothing is
  // lost. Only `<dimension>` is taken out before, since saving works it out for itself.
  it.each(cases)('saves what it has read: %s', (_name, sheet) => {
    expect(sheetOf(thereAndBack({ sheet }))).toBe(sheet);
  });

  it('saves cells of every kind', () => {
    // Edges in one sheet: XFD is the last of 16,384 columns, row 2 is skipped, and `_x0007_` is a
    // control character that XML can't hold as it is. A1 says `s="0"` because its row has format
    // 1, and C4 because its row has a format as well. C4 has only the number of the shared formula
    // that C3 spells out. `1e+21` is how JavaScript writes that number, so it comes back in the
    // same letters.
    const cells =
      '<row r="1" s="1" customFormat="1" ht="15.75" hidden="1" collapsed="1"><c r="A1" s="0"><v>-0.1</v></c><c r="XFD1" s="1"/></row><row r="3"><c r="A3" t="s"><v>0</v></c><c r="B3" t="str"><f>A3&amp;&quot;&lt;&quot;</f><v>&lt;_x0007_</v></c><c r="C3"><f t="shared" ref="C3:C4" si="0">A1+1</f><v>2</v></c><c r="D3" t="e"><v>#NUM!</v></c><c r="E3" t="b"><f>TRUE()</f><v>1</v></c><c r="F3"><f>G3</f></c><c r="G3" cm="2" vm="1"><f t="array" ref="G3:G5">SEQUENCE(3)</f><v>1</v></c><c r="H3"><f t="dataTable" ref="H3:H4" dt2D="1" dtr="1" r1="A1" r2="B1"/><v>1e+21</v></c></row><row r="4" s="0" customFormat="1"><c r="C4" s="0"><f t="shared" si="0"/><v>3</v></c></row>';
    // Two formats, so that both `s="0"` and `s="1"` in the cells point at something.
    const styles = '<cellXfs><xf/><xf/></cellXfs>';
    // The blanks round the letter are part of the text. Without `xml:space="preserve"` in the
    // saved file, programs may drop them.
    const strings = '<si><t xml:space="preserve"> a </t></si>';
    const file = thereAndBack({ sheet: cells, styles, strings });
    expect(sheetOf(file)).toBe(`<sheetData>${cells}</sheetData>`);
    expect(textOf(file, 'xl/sharedStrings.xml')).toContain(strings);
  });

  it('reads cells without places, texts in cells, dates in words, marked sections and formulas with their sign', () => {
    // Traps for a reader in a hurry: a comment with `>` inside, a marked section with `<&`, and a
    // `<v>` in an extension that comes before the cell's own. The third row has no number and
    // would be row 3, but its first cell says D9. That moves the row to 9, and the cell behind it
    // becomes E9.
    const sheet =
      '<row><c t="inlineStr"><is><t>i\r\nn</t></is></c><c t="inlineStr"><is><t>a</t><r><rPr><b/></rPr><t>b</t></r><r><t>c</t></r></is></c></row><!-- > --><row><c t="d"><v>2024-05-06T12:00:00</v></c><c t="str"><v>\r\n<![CDATA[<&]]></v></c><c><extLst><ext><v>9</v></ext></extLst><v>5</v></c></row><row><c r="D9"><v>x</v></c><c><f>=A1&amp;\r\n"="</f></c></row>';
    const file = thereAndBack({ sheet });
    // A plain text in a cell stays there as `t="str"`, while one with runs moves to the shared
    // strings, here as number 0. The line break `\r\n` becomes a single `&#10;`. Noon of 6 May
    // 2024 is day 45418 and a half. C2 has 5 and not the 9 of its extension. A value that is no
    // number, as `x` in a cell without a type, is taken for text. Only the sign at the start of a
    // formula goes; the one in quotes stays.
    expect(sheetOf(file)).toBe(
      '<sheetData><row r="1"><c r="A1" t="str"><v>i&#10;n</v></c><c r="B1" t="s"><v>0</v></c></row><row r="2"><c r="A2"><v>45418.5</v></c><c r="B2" t="str"><v>&#10;&lt;&amp;</v></c><c r="C2"><v>5</v></c></row><row r="9"><c r="D9" t="str"><v>x</v></c><c r="E9"><f>A1&amp;&#10;&quot;=&quot;</f></c></row></sheetData>',
    );
    // The loose `a` in front of the runs has become a run of its own, because an entry with runs
    // is written as runs throughout.
    expect(contentOf(file, 'xl/sharedStrings.xml')).toBe(
      '<si><r><t>a</t></r><r><rPr><b/></rPr><t>b</t></r><r><t>c</t></r></si>',
    );
  });

  it('reads words with a capital letter, colors as in web pages and the sign of formulas, as some scripts write them', () => {
    // Builds the same sheet in two spellings, so that the loose one and the tidy one differ in
    // these four places and nowhere else.
    const sheet = (no: string, yes: string, color: string, sign: string): string =>
      `<sheetPr><tabColor rgb="${color}"/></sheetPr><sheetViews><sheetView showGridLines="${no}" workbookViewId="0"/></sheetViews>` +
      `<sheetData><row r="1" ht="30" customHeight="${yes}"><c r="A1"><v>1</v></c></row></sheetData>` +
      `<conditionalFormatting sqref="A1"><cfRule type="expression" priority="1"><formula>${sign}A1&gt;0</formula></cfRule></conditionalFormatting>`;
    // What the loose spelling must turn into: `False` is 0, `True` is 1, and `#FF0000` gets FF in
    // front for a color that is fully opaque. The formula of the rule loses its leading sign as
    // formulas of cells do.
    const tidy = sheet('0', '1', 'FFFF0000', '');
    expect(sheetOf(thereAndBack({ sheet: sheet('False', 'True', '#FF0000', '=') }))).toBe(tidy);
  });

  // Each pair has what follows `<c r="A1"` as given and as saved. A value of blanks alone counts
  // as none, so the cell ends up empty, or keeps only its formula. A formula whose type is `str`
  // is the exception: an empty text is a result like any other and stays. Dates may have a blank
  // in place of the `T`.
  it.each([
    [' t="b"><v>TRUE</v>', ' t="b"><v>1</v>'],
    ['><v>\n </v>', '/>'],
    ['><f>B1</f><v>\n </v>', '><f>B1</f>'],
    ['><f>B1</f><v/>', '><f>B1</f>'],
    [' t="str"><f>B1</f><v/>', ' t="str"><f>B1</f><v/>'],
    [' t="d"><v>2024-05-06 12:00:00</v>', '><v>45418.5</v>'],
  ])('reads values as scripts write them: %j', (given, expected) => {
    const sheet = `<sheetData><row r="1"><c r="A1"${given}</c></row></sheetData>`;
    // An emptied cell is saved as `<c r="A1"/>`, without a closing tag, while the others have one.
    // Taking `</c>` away and asking only for the beginning lets one check serve both.
    expect(sheetOf(thereAndBack({ sheet })).replace('</c>', '')).toContain(`<c r="A1"${expected}`);
  });

  it('saves styles with what extensions add to them', () => {
    // Covers what is easily lost: a switch that is off (`<b val="0"/>`), a border with one side
    // only, and styles for tables and slicers. The list of formats in the extension holds `dxf`
    // without a prefix although the list itself has one. The counts must agree with the entries,
    // because the saved text has them too.
    const styles =
      '<fonts count="1"><font><b val="0"/><strike/><vertAlign val="superscript"/><sz val="10.5"/><color theme="1"/><name val="Arial"/></font></fonts><fills count="1"><fill><gradientFill type="path" left="0.5" right="0.5"><stop position="0"><color rgb="FF00FF00"/></stop></gradientFill></fill></fills><borders count="1"><border><left/></border></borders><cellStyleXfs count="1"><xf numFmtId="0"/></cellStyleXfs><cellXfs count="1"><xf numFmtId="0" fontId="0" xfId="0"><alignment horizontal="centerContinuous" textRotation="90" readingOrder="2"/><protection locked="0"/></xf></cellXfs><cellStyles count="1"><cellStyle name="Normal" xfId="0" builtinId="0"/></cellStyles><dxfs count="1"><dxf><font><i/></font><fill><patternFill><bgColor rgb="FFFFC7CE"/></patternFill></fill></dxf></dxfs><tableStyles defaultTableStyle="T" count="1"><tableStyle name="Mine" pivot="0"><tableStyleElement type="wholeTable" dxfId="0"/><tableStyleElement type="firstRowStripe" size="2" dxfId="0"/></tableStyle></tableStyles><colors><mruColors><color rgb="FF123456"/></mruColors></colors><extLst><ext uri="{46BE6895-7355-4a93-B00E-2C351335B9C9}"><x14:dxfs count="1"><dxf><font><b/></font></dxf></x14:dxfs></ext><ext uri="{EB79DEF2-80B8-43e5-95BD-54CBDDF9020C}"><x14:slicerStyles defaultSlicerStyle="S"><x14:slicerStyle name="S"><x14:slicerStyleElements><x14:slicerStyleElement type="selectedItemWithData" dxfId="0"/></x14:slicerStyleElements></x14:slicerStyle></x14:slicerStyles></ext></extLst>';
    expect(contentOf(thereAndBack({ sheet: rows, styles }), 'xl/styles.xml')).toBe(styles);
  });

  it('names the kind of a fill that says nothing', () => {
    // The bare fill stands both among the fills and in a differential format, as either place
    // could leave it empty on its own.
    const empty = thereAndBack({ sheet: rows, styles: '<fills><fill/></fills><dxfs><dxf><fill/></dxf></dxfs>' });
    // The expression finds only fills with something inside. Were one saved as `<fill/>`, the list
    // would come out shorter, or be null, and the comparison would fail.
    expect(contentOf(empty, 'xl/styles.xml').match(/<fill>.*?<\/fill>/g)).toEqual([
      '<fill><patternFill/></fill>',
      '<fill><patternFill/></fill>',
    ]);
  });

  it('fills a cell with the colour of the sheet, and says where one is plain in a column that is not', () => {
    // Color 65 is used here in front, where it has to give a visible color: it is saved as opaque
    // white, FFFFFFFF.
    const fill = '<fill><patternFill patternType="solid"><fgColor indexed="65"/></patternFill></fill>';
    const sheet = `<cols><col min="1" max="1" width="9" style="1"/></cols><sheetData><row r="1"><c r="A1"><v>1</v></c></row></sheetData>`;
    const saved = thereAndBack({ sheet, styles: `<fills>${fill}</fills><cellXfs><xf/><xf fillId="0"/></cellXfs>` });
    expect(textOf(saved, 'xl/styles.xml')).toContain('<fgColor rgb="FFFFFFFF"/>');
    // A1 was given without a format, which means 0, while its column has format 1. Saving writes
    // the 0 out; without it a program could take the cell to follow its column.
    expect(sheetOf(saved)).toContain('<c r="A1" s="0"><v>1</v></c>');
  });

  it('joins the rules of extensions with the others, and parts them again', () => {
    // The one thing that ties the two halves of the data bar together: the rule in the sheet names
    // it in its extension, and the fuller rule at the end of the sheet has it as its `id`.
    const id = '{00000000-0000-4000-8000-000000000001}';
    // Three kinds of partners: a data bar told in two places, an icon rule that only the extension
    // knows, and a list for C1 whose source lies on another sheet. The first must become one rule
    // and be split again, the second must go back to the extension, and the third ends up among
    // the plain validations.
    const sheet = `${rows}<conditionalFormatting sqref="A1:A9"><cfRule type="dataBar" priority="1"><dataBar><cfvo type="min"/><cfvo type="max"/><color rgb="FF638EC6"/></dataBar><extLst><ext uri="{B025F937-C7B1-47D3-B67F-A62EFF666E3E}"><x14:id>${id}</x14:id></ext></extLst></cfRule></conditionalFormatting><extLst><ext uri="{78C0D931-6437-407d-A8EE-F0AAD7539E65}"><x14:conditionalFormattings><x14:conditionalFormatting><x14:cfRule type="dataBar" id="${id}"><x14:dataBar minLength="0" maxLength="100" gradient="0"><x14:cfvo type="autoMin"/><x14:cfvo type="autoMax"/><x14:negativeFillColor rgb="FFFF0000"/></x14:dataBar></x14:cfRule><xm:sqref>A1:A9</xm:sqref></x14:conditionalFormatting><x14:conditionalFormatting><x14:cfRule type="iconSet" priority="2" id="{2}"><x14:iconSet iconSet="3Stars" custom="1"><x14:cfvo type="percent"><xm:f>0</xm:f></x14:cfvo><x14:cfIcon iconSet="NoIcons" iconId="0"/></x14:iconSet></x14:cfRule><xm:sqref>B1</xm:sqref></x14:conditionalFormatting></x14:conditionalFormattings></ext><ext uri="{CCE6A557-97BC-4b89-ADB6-D9C93CAAB3DF}"><x14:dataValidations><x14:dataValidation type="list"><x14:formula1><xm:f>Other!A1:A2</xm:f></x14:formula1><xm:sqref>C1</xm:sqref></x14:dataValidation></x14:dataValidations></ext></extLst>`;
    const saved = thereAndBack({ sheet });
    const root = partOf(saved, 'xl/worksheets/sheet1.xml');
    const text = (name: string): string => root.all(name).map(elementToText).join('');
    expect(text('conditionalFormatting')).toBe(/<conditionalFormatting.*?<\/conditionalFormatting>/.exec(sheet)![0]);
    // Cut from the list of extensions that belongs to the sheet: the search includes the start of
    // its first `uri`, because an earlier `extLst` belongs to the data bar's rule. The part with
    // validations is taken out, as these are expected elsewhere.
    expect(text('extLst')).toBe(
      sheet.slice(sheet.indexOf('<extLst><ext uri="{78')).replace(/<ext uri="\{CCE.*?<\/ext>/, ''),
    );
    // Every program reads a list that lies on another sheet among the others.
    expect(text('dataValidations')).toBe(
      '<dataValidations><dataValidation type="list" sqref="C1"><formula1>Other!A1:A2</formula1></dataValidation></dataValidations>',
    );
    // Goes round twice and expects the same sheet as after once. Had the halves of a rule been
    // joined badly, the second reading would double or drop it.
    expect(sheetOf(save(convert(binaryToXlsx(convert(makeXlsx({ sheet })), nothing, nothing))))).toBe(sheetOf(saved));
  });

  // Puts in parts numbered 9 and finds them under 1: saving gives parts new names and must keep
  // every link in step with them.
  it('keeps tables, drawings, links to workbooks and metadata in parts of their own', () => {
    const table =
      '<autoFilter ref="A1:B3"/><tableColumns><tableColumn id="1" name="a_x000a_b" totalsRowFunction="sum" dataDxfId="0"><calculatedColumnFormula>1+1</calculatedColumnFormula></tableColumn></tableColumns><tableStyleInfo name="T" showRowStripes="1"/><extLst><ext uri="{504A1905-F514-4f6f-8877-14C23A59335A}"><x14:table altText="alt"/></ext></extLst>';
    // Where a shape begins: column 1 and row 2, with an offset of 12,700 units, which is one
    // point.
    const anchor =
      '<xdr:from><xdr:col>1</xdr:col><xdr:colOff>12700</xdr:colOff><xdr:row>2</xdr:row><xdr:rowOff>0</xdr:rowOff></xdr:from>';
    const shape =
      '<xdr:sp macro="Run" textlink="$A$1"><xdr:nvSpPr><xdr:cNvPr id="2" name="Box"/><xdr:cNvSpPr/></xdr:nvSpPr><xdr:spPr><a:prstGeom prst="rect"/></xdr:spPr></xdr:sp>';
    const equation = '<a14:m><m:oMathPara><m:oMath><m:r><m:t>x</m:t></m:r></m:oMath></m:oMathPara></a14:m>';
    const text = `<xdr:txBody><a:bodyPr/><a:p>${equation}</a:p></xdr:txBody>`;
    // Two kinds of anchors round the same shape. `$&` puts the matched closing tag back, so the
    // text with the equation lands just inside the shape's end. The second anchor reuses the start
    // as its end, with `from` turned into `to`.
    const drawings = `<xdr:oneCellAnchor>${anchor}<xdr:ext cx="360000" cy="720000"/>${shape.replace('</xdr:sp>', `${text}$&`)}<xdr:clientData fPrintsWithSheet="0"/></xdr:oneCellAnchor><xdr:twoCellAnchor editAs="absolute">${anchor}${anchor.replaceAll('from', 'to')}${shape}<xdr:clientData/></xdr:twoCellAnchor>`;
    // Values that the workbook remembers of another one, so that formulas can show them while that
    // file is not at hand.
    const book =
      '<sheetNames><sheetName val="S"/></sheetNames><sheetDataSet><sheetData sheetId="0"><row r="2"><cell r="B2" t="str"><v>x</v></cell></row></sheetData></sheetDataSet>';
    // Cells point into this by number, as `cm` and `vm` do in the test of cells, and its own lists
    // point at one another the same way. Losing or reordering an entry would make the others mean
    // something else, so the text is compared whole.
    const metadata =
      '<metadataTypes><metadataType name="XLDAPR" minSupportedVersion="120000" copy="1" cellMeta="1"/></metadataTypes><metadataStrings><s v="Sales"/></metadataStrings><mdxMetadata><mdx n="0" f="v"><t c="1" fi="4" bc="FF00FFCC" fc="00000010" b="1"><n x="0"/></t></mdx></mdxMetadata><futureMetadata name="XLDAPR"><bk><extLst><ext uri="{bdbb8cdc-fa1e-496e-a857-3c3f30c029c3}"><xda:dynamicArrayProperties fDynamic="1" fCollapsed="0"/></ext></extLst></bk></futureMetadata><cellMetadata><bk><rc t="1" v="0"/></bk></cellMetadata>';
    const richValue = '<xlrd:rv s="1"><xlrd:fb>0.07</xlrd:fb><xlrd:v>29</xlrd:v></xlrd:rv>';
    // The drawing and the table are named by ids within the sheet. Metadata, connections and rich
    // values are named nowhere in the workbook's XML: only the kind of their link tells of them.
    // Some kinds are short words, others are written out in full.
    const file = thereAndBack({
      sheet: `${rows}<drawing r:id="d"/><tableParts><tablePart r:id="t"/></tableParts>`,
      sheetLinks: [
        ['d', 'drawing', '../drawings/drawing9.xml'],
        ['t', 'table', '../tables/table9.xml'],
      ],
      workbook: '<externalReferences><externalReference r:id="e"/></externalReferences>',
      workbookLinks: [
        ['e', 'externalLink', 'externalLinks/externalLink9.xml'],
        ['m', 'sheetMetadata', 'metadata.xml'],
        ['c', 'connections', 'connections.xml'],
        ['v', 'http://schemas.microsoft.com/office/2017/06/relationships/rdRichValue', 'richData/rdrichvalue.xml'],
      ],
      parts: {
        'xl/tables/table9.xml': `<table id="3" name="T" displayName="T" ref="A1:B3">${table}</table>`,
        'xl/drawings/drawing9.xml': `<xdr:wsDr>${drawings}</xdr:wsDr>`,
        'xl/externalLinks/externalLink9.xml': `<externalLink><externalBook r:id="b">${book}</externalBook></externalLink>`,
        'xl/metadata.xml': `<metadata>${metadata}</metadata>`,
        'xl/connections.xml': '<connections/>',
        'xl/richData/rdrichvalue.xml': `<xlrd:rvData>${richValue}</xlrd:rvData>`,
      },
      links: { 'xl/externalLinks/externalLink9.xml': [['b', 'externalLinkPath', 'other%20one.xlsx', true]] },
    });
    expect(contentOf(file, 'xl/tables/table1.xml')).toBe(table);
    expect(contentOf(file, 'xl/drawings/drawing1.xml')).toBe(drawings);
    // Programs that know no equations have the letters alone.
    expect(textOf(file, 'xl/drawings/drawing1.xml')).toMatch(/<mc:Choice Requires="a14">.*<mc:Fallback>.*<a:t>x</s);
    // The id `b` has become `rId1`, as ids are given anew on saving. The next check makes sure
    // that the address behind it is still the same, with its `%20` neither decoded nor encoded
    // again.
    expect(contentOf(file, 'xl/externalLinks/externalLink1.xml')).toBe(
      `<externalBook r:id="rId1">${book}</externalBook>`,
    );
    expect(textOf(file, 'xl/externalLinks/_rels/externalLink1.xml.rels')).toContain('Target="other%20one.xlsx"');
    expect(contentOf(file, 'xl/metadata.xml')).toBe(metadata);
    expect(contentOf(file, 'xl/richData/rdrichvalue.xml')).toBe(richValue);
    // The connections were given without content, so it is their link that shows they were kept.
    expect(textOf(file, 'xl/_rels/workbook.xml.rels')).toContain('Target="connections.xml"');
  });

  // These parts hold one another by numbers and names: the table knows its cache as 12, slicer and
  // timeline caches know theirs as 5, and slicers and timelines know their caches by name. Each
  // check follows one of these ties in the saved package.
  it('keeps pivot tables with their caches, slicers and timelines', () => {
    const excel = 'http://schemas.microsoft.com/office';
    const slicerCache =
      '<x14:pivotTables><x14:pivotTable tabId="7" name="P"/></x14:pivotTables><x14:data><x14:tabular pivotCacheId="5"><x14:items><x14:i x="0" s="1"/><x14:i x="1" nd="1"/></x14:items></x14:tabular></x14:data>';
    // Breaks off before the value of `r:id` on purpose. The given workbook goes on with `"r9"`,
    // but saving may choose another id, so the check can only ask for what comes before it.
    const ofTimeline = '<x15:timelineCachePivotCaches><pivotCache cacheId="13" r:id=';
    const timelineCache =
      '<x15:pivotTables><x15:pivotTable tabId="7" name="P"/></x15:pivotTables><x15:state singleRangeFilterState="1" pivotCacheId="5" filterType="dateBetween"><x15:selection startDate="2024-01-01T00:00:00" endDate="2024-03-31T00:00:00"/></x15:state>';
    // The id `r9` stands for two things: in the workbook it is the timeline's cache, in the first
    // cache it is the records. Ids hold only within the part that has them, and a reader that
    // looked one up in the wrong part would mix these up.
    const file = thereAndBack({
      sheet: `${rows}<extLst><ext uri="{A8765BA9-456A-4dab-B4F3-ACF838C121DE}"><x14:slicerList><x14:slicer r:id="s"/></x14:slicerList></ext></extLst>`,
      sheetLinks: [
        ['p', 'pivotTable', '../pivotTables/p.xml'],
        ['s', `${excel}/2007/relationships/slicer`, '../slicers/s.xml'],
        ['t', `${excel}/2011/relationships/timeline`, '../timelines/t.xml'],
      ],
      workbook: `<pivotCaches><pivotCache cacheId="12" r:id="c"/></pivotCaches><extLst><ext uri="{A2CB5862-8E78-49c6-8D9D-AF26E26ADB89}">${ofTimeline}"r9"/></x15:timelineCachePivotCaches></ext></extLst>`,
      workbookLinks: [
        ['c', 'pivotCacheDefinition', 'pivotCache/c.xml'],
        ['r9', 'pivotCacheDefinition', 'pivotCache/t.xml'],
        ['sc', `${excel}/2007/relationships/slicerCache`, 'slicerCaches/s.xml'],
        ['tc', `${excel}/2011/relationships/timelineCache`, 'timelineCaches/t.xml'],
      ],
      parts: {
        'xl/pivotTables/p.xml':
          '<pivotTableDefinition name="P" cacheId="12"><location ref="A1"/></pivotTableDefinition>',
        'xl/pivotCache/c.xml':
          '<pivotCacheDefinition r:id="r9" refreshedBy="Ann"><cacheFields/></pivotCacheDefinition>',
        'xl/pivotCache/t.xml':
          '<pivotCacheDefinition><cacheFields/><extLst><ext uri="{725AE2AE-9491-48be-B2B4-4EB974FC3084}"><x14:pivotCacheDefinition pivotCacheId="5"/></ext></extLst></pivotCacheDefinition>',
        'xl/pivotCache/r.xml': '<pivotCacheRecords><r><n v="1"/></r></pivotCacheRecords>',
        'xl/slicers/s.xml':
          '<x14:slicers><x14:slicer name="S" cache="SC" caption="S" rowHeight="241300"/></x14:slicers>',
        'xl/slicerCaches/s.xml': `<x14:slicerCacheDefinition name="SC" sourceName="f">${slicerCache}</x14:slicerCacheDefinition>`,
        'xl/timelines/t.xml': '<x15:timelines><x15:timeline name="T" cache="TC" level="2"/></x15:timelines>',
        'xl/timelineCaches/t.xml': `<x15:timelineCacheDefinition name="TC" sourceName="d">${timelineCache}</x15:timelineCacheDefinition>`,
      },
      links: {
        'xl/pivotTables/p.xml': [['x', 'pivotCacheDefinition', '../pivotCache/c.xml']],
        'xl/pivotCache/c.xml': [['r9', 'pivotCacheRecords', 'r.xml']],
      },
    });
    expect(contentOf(file, 'xl/workbook.xml')).toContain('<pivotCaches><pivotCache cacheId="12"');
    expect(contentOf(file, 'xl/workbook.xml')).toContain(ofTimeline);
    // The table was given in `p.xml` and is numbered on saving, but its name and the number of its
    // cache stay, since slicers and the workbook refer to them.
    expect(textOf(file, 'xl/pivotTables/pivotTable1.xml')).toContain('name="P" cacheId="12"');
    expect(textOf(file, 'xl/pivotTables/_rels/pivotTable1.xml.rels')).toContain(
      '"../pivotCache/pivotCacheDefinition1.xml"',
    );
    // The link to the records is written anew: `r9` went in, `rId1` comes out. The check after it
    // makes sure that the records are there under the name that saving gives them.
    expect(textOf(file, 'xl/pivotCache/pivotCacheDefinition1.xml')).toContain('refreshedBy="Ann" r:id="rId1"');
    expect(contentOf(file, 'xl/pivotCache/pivotCacheRecords1.xml')).toBe('<r><n v="1"/></r>');
    expect(contentOf(file, 'xl/slicerCaches/slicerCache1.xml')).toBe(slicerCache);
    expect(contentOf(file, 'xl/slicers/slicer1.xml')).toContain('rowHeight="241300"');
    expect(contentOf(file, 'xl/timelineCaches/timelineCache1.xml')).toBe(timelineCache);
    // The given sheet has only the list of slicers. Its timelines are known from a link alone, so
    // the reference to them must have been made while converting.
    expect(sheetOf(file)).toContain('<x15:timelineRef r:id=');
  });

  // With `filterPrivacy` on, no one's name may be left in the file. The same name is planted as
  // who reserved the file, who refreshed a cache, who wrote a note and who took part in a thread,
  // there with an address as well.
  it('names nobody where the file wants it so', () => {
    const file = thereAndBack({
      workbook:
        '<fileSharing readOnlyRecommended="1" userName="Ben"/><workbookPr filterPrivacy="1"/><pivotCaches><pivotCache cacheId="12" r:id="d"/></pivotCaches>',
      sheet: rows,
      sheetLinks: [
        ['f', 'pivotTable', '../pivotTables/p.xml'],
        ['c', 'comments', '../comments1.xml'],
        ['t', 'http://schemas.microsoft.com/office/2017/10/relationships/threadedComment', '../threads.xml'],
      ],
      workbookLinks: [
        ['d', 'pivotCacheDefinition', 'pivotCache/c.xml'],
        ['p', 'http://schemas.microsoft.com/office/2017/10/relationships/person', 'persons/p.xml'],
      ],
      parts: {
        'xl/pivotTables/p.xml':
          '<pivotTableDefinition name="P" cacheId="12"><location ref="A1"/></pivotTableDefinition>',
        'xl/pivotCache/c.xml': '<pivotCacheDefinition refreshedBy="Ben"><cacheFields/></pivotCacheDefinition>',
        'xl/comments1.xml':
          '<comments><authors><author>Ben</author></authors><commentList><comment ref="A1" authorId="0"><text><t>hi</t></text></comment></commentList></comments>',
        'xl/threads.xml':
          '<tc:ThreadedComments><tc:threadedComment ref="B2" personId="{P}" id="{1}"><tc:text>Why?</tc:text></tc:threadedComment></tc:ThreadedComments>',
        'xl/persons/p.xml':
          '<tc:personList><tc:person displayName="Ben" id="{P}" userId="ben@example.com" providerId="AD"/></tc:personList>',
      },
      links: { 'xl/pivotTables/p.xml': [['x', 'pivotCacheDefinition', '../pivotCache/c.xml']] },
    });
    // Without this the next check could pass for the wrong reason: a cache that was dropped has no
    // name in it either.
    expect(file.files).toContain('xl/pivotCache/pivotCacheDefinition1.xml');
    // Goes through each file of the package, links included, so a name that turns up in some
    // further part fails the test too. An empty list shows which file it was if it fails.
    expect(file.files.filter((name) => /Ben|ben@/.test(textOf(file, name)))).toEqual([]);
    expect(contentOf(file, 'xl/persons/person.xml')).toContain('displayName="Author"');
  });

  // The sheet's link `f` can be met twice: as the link to the pivot table itself, and through the
  // selection in the view that has the same id. Both must lead to one part.
  it('has a pivot table once, also one that was selected', () => {
    const file = thereAndBack({
      workbook: '<pivotCaches><pivotCache cacheId="12" r:id="d"/></pivotCaches>',
      sheet: `<sheetViews><sheetView workbookViewId="0"><pivotSelection r:id="f"><pivotArea/></pivotSelection></sheetView></sheetViews>${rows}`,
      sheetLinks: [['f', 'pivotTable', '../pivotTables/p.xml']],
      workbookLinks: [['d', 'pivotCacheDefinition', 'pivotCache/c.xml']],
      parts: {
        'xl/pivotTables/p.xml':
          '<pivotTableDefinition name="P" cacheId="12"><location ref="A1"/></pivotTableDefinition>',
        'xl/pivotCache/c.xml': '<pivotCacheDefinition><cacheFields/></pivotCacheDefinition>',
      },
      links: { 'xl/pivotTables/p.xml': [['x', 'pivotCacheDefinition', '../pivotCache/c.xml']] },
    });
    // `\w+` takes no slash, so the links in the `_rels` folder don't count, while a second
    // `pivotTable2.xml` would.
    expect(file.files.filter((name) => /^xl\/pivotTables\/\w+\.xml$/.test(name))).toEqual([
      'xl/pivotTables/pivotTable1.xml',
    ]);
  });

  it('joins notes with their threads, and parts them again', () => {
    // A question and its answer on B2: the second names the first as its parent. Together they
    // make one thread, and so one note for programs that know no threads.
    const threads =
      '<tc:threadedComment ref="B2" dT="2024-05-06T07:08:09.12" personId="{P}" id="{1}" done="1"><tc:text>Why?</tc:text></tc:threadedComment><tc:threadedComment ref="B2" personId="{P}" id="{2}" parentId="{1}"><tc:text>So.</tc:text></tc:threadedComment>';
    const people = '<tc:person displayName="Ann" id="{P}" userId="a" providerId="AD"/>';
    const file = thereAndBack({
      sheet: `${rows}<legacyDrawing r:id="v"/>`,
      sheetLinks: [
        ['c', 'comments', '../comments9.xml'],
        ['t', 'http://schemas.microsoft.com/office/2017/10/relationships/threadedComment', '../threads.xml'],
        ['v', 'vmlDrawing', '../drawings/v.vml'],
      ],
      workbookLinks: [['p', 'http://schemas.microsoft.com/office/2017/10/relationships/person', 'persons/p.xml']],
      parts: {
        'xl/comments9.xml':
          '<comments><authors><author>Bob</author><author>tc={1}</author></authors><commentList><comment ref="A1" authorId="0" guid="{7}"><text><r><rPr><b/></rPr><t>Bob:</t></r><r><t> hi</t></r></text></comment><comment ref="B2" authorId="1"><text><t>[…]</t></text></comment></commentList></comments>',
        'xl/threads.xml': `<tc:ThreadedComments>${threads}</tc:ThreadedComments>`,
        'xl/persons/p.xml': `<tc:personList>${people}</tc:personList>`,
        'xl/drawings/v.vml':
          '<xml><v:shape id="_x0000_s1030" fillcolor="red"><x:ClientData ObjectType="Note"><x:Row>0</x:Row><x:Column>0</x:Column></x:ClientData></v:shape></xml>',
      },
    });
    expect(contentOf(file, 'xl/threadedComments/threadedComment1.xml')).toBe(threads);
    expect(contentOf(file, 'xl/persons/person.xml')).toBe(people);
    const notes = partOf(file, 'xl/comments1.xml').child('commentList')!.children;
    // All the letters of a note in reading order, an element's own text before that of its
    // children, so the check doesn't depend on how the text is cut into runs.
    const lettersOf = ({ text, children }: XmlElement): string => text + children.map(lettersOf).join('');
    expect(notes.map((note) => note.get('guid'))).toEqual(['{7}', undefined]);
    // The note of A1 has its runs as before. The `[…]` given for B2 is gone: its text is written
    // anew from the thread, with the question first and the reply below.
    expect(notes.map(lettersOf)).toEqual(['Bob: hi', '[Threaded comment]\n\nComment:\n    Why?\nReply:\n    So.']);
    // The box that the file had stays; the other comment gets one.
    const boxes = partOf(file, 'xl/drawings/vmlDrawing1.vml').all('v:shape');
    // The new box gets the number after the highest one there, 1030 + 1, so that no two shapes
    // share an id.
    expect(boxes.map((box) => [box.get('id'), box.get('fillcolor')])).toEqual([
      ['_x0000_s1030', 'red'],
      ['_x0000_s1031', '#ffffe1'],
    ]);
  });

  it('shows controls of other programs that stand in a group of the older language', () => {
    // A picture of a control, with its place left to `style`. Within a group `left` and `top`
    // count in the group's own units, outside of it the margins are in points.
    const shape = (id: number, style: string, more = ''): string =>
      `<v:shape id="_x0000_s${id}" style="position:absolute;${style}"><v:imagedata o:relid="i"/><x:ClientData ObjectType="Pict">${more}</x:ClientData></v:shape>`;
    // A digit had eight pixels, and the row has 26 of them.
    const beside = shape(
      1025,
      'margin-left:63pt;width:9pt;height:9pt',
      '<x:Anchor>1, 4, 0, 0, 1, 16, 0, 12</x:Anchor>',
    );
    // The group lies 60 points from the left and 15 from the top, and its 40 × 20 units cover 60 ×
    // 30 points: 1.5 points each. Shape 1026 therefore begins at 60 + (110 − 100) × 1.5 = 75 and
    // 15 + (210 − 200) × 1.5 = 30 points, and is 15 wide and 7.5 high.
    const group = `<v:group id="_x0000_s1040" style="position:absolute;margin-left:60pt;margin-top:15pt;width:60pt;height:30pt" coordorigin="100,200" coordsize="40,20">${shape(1026, 'left:110;top:210;width:10;height:5')}${shape(1027, 'left:100;top:200;width:10;height:5')}</v:group>`;
    const saved = thereAndBack({
      sheet: `<cols><col min="1" max="1" width="10"/></cols><sheetData><row r="1" ht="20.1"/></sheetData><legacyDrawing r:id="v"/><controls><control shapeId="1026" r:id="c" name="Box"/></controls>`,
      sheetLinks: [
        ['v', 'vmlDrawing', '../drawings/v.vml'],
        ['c', 'control', '../activeX/a.xml'],
      ],
      parts: { 'xl/drawings/v.vml': `<xml>${beside}${group}</xml>`, 'xl/activeX/a.xml': '<ax:ocx/>' },
      links: { 'xl/drawings/v.vml': [['i', 'image', '../media/i.png']] },
      files: { 'xl/media/i.png': Uint8Array.of(1, 2, 3) },
    });
    const control = partOf(saved, 'xl/worksheets/sheet1.xml').find('controls', 'control')!;
    // Each end reads as column, offset, row, offset; offsets have 12,700 units to a point.
    const ends = control.find('controlPr', 'anchor')!.children.map((end) => end.children.map(({ text }) => text));
    // Column 0 has 10 digits of 8 pixels, which is 80 pixels or 60 points, so 75 points lie 15
    // into column 1: 190500. Row 0 has 26 pixels or 19.5 points, so 30 points lie 10.5 into row 1:
    // 133350. The lower end at 37.5 is 18 below row 0; the next row takes 15 of these, and 3 are
    // left in row 2: 38100.
    expect(ends).toEqual([
      ['1', '190500', '1', '133350'],
      ['1', '381000', '2', '38100'],
    ]);
  });

  it('leaves no second one behind of a grouped checkbox', () => {
    // Used twice below, in two groups and under two numbers, but only 1026 has an entry among the
    // sheet's controls.
    const shape = '<v:shape id="_x0000_s1026"><x:ClientData ObjectType="Checkbox"/></v:shape>';
    const saved = thereAndBack({
      sheet: `${rows}<legacyDrawing r:id="v"/><controls><control shapeId="1026" r:id="c" name="Box"/></controls>`,
      sheetLinks: [
        ['v', 'vmlDrawing', '../drawings/v.vml'],
        ['c', 'ctrlProp', '../ctrlProps/c.xml'],
      ],
      parts: {
        'xl/drawings/v.vml': `<xml><v:group id="g">${shape}</v:group><v:group id="h">${shape.replace('1026', '1027')}</v:group></xml>`,
        'xl/ctrlProps/c.xml': '<x14:formControlPr objectType="CheckBox"/>',
      },
    });
    const { children } = partOf(saved, 'xl/drawings/vmlDrawing1.vml');
    // Of the two groups one is left, next to a single shape with its type. The checkbox is written
    // as a shape by itself, so the group that held it must not bring it along a second time.
    expect(children.map(({ name }) => name)).toEqual(['v:group', 'v:shapetype', 'v:shape']);
  });

  it('tells older programs, too, that people can choose several entries of a list', () => {
    // `Disabled` has no text: that it is there at all is what counts. Such an element is easily
    // lost by a reader that takes empty for absent.
    const own = '<x:SelType>Multi</x:SelType><x:MultiSel>1, 3</x:MultiSel><x:Disabled></x:Disabled>';
    const shape = `<v:shape id="_x0000_s1025"><x:ClientData ObjectType="List"><x:Anchor>1, 0, 1, 0, 2, 0, 5, 0</x:Anchor>${own}</x:ClientData></v:shape>`;
    const saved = thereAndBack({
      sheet: `${rows}<legacyDrawing r:id="v"/>`,
      sheetLinks: [['v', 'vmlDrawing', '../drawings/v.vml']],
      parts: { 'xl/drawings/v.vml': `<xml>${shape}</xml>` },
    });
    const data = partOf(saved, 'xl/drawings/vmlDrawing1.vml').find('v:shape', 'x:ClientData')!;
    // A child that is missing gives undefined and one without text gives '', so the last entry
    // tells whether `Disabled` was written.
    const told = ['SelType', 'MultiSel', 'Disabled'].map((name) => data.child(`x:${name}`)?.text);
    expect(told).toEqual(['Multi', '1, 3', '']);
  });

  it('brings together what a file says of a control, an embedded object and a picture in a header', () => {
    // Uses one number for both column and row, which is enough here as only the way there and back
    // matters.
    const place = (name: string, end: string): string =>
      `<${name}><xdr:col>${end}</xdr:col><xdr:colOff>0</xdr:colOff><xdr:row>${end}</xdr:row><xdr:rowOff>0</xdr:rowOff></${name}>`;
    const anchor = `<anchor moveWithCells="1">${place('from', '1')}${place('to', '3')}</anchor>`;
    const picture = Uint8Array.of(1, 2, 3);
    // The checkbox is told in four places: the sheet's list, its properties, a hidden shape in the
    // drawing and a shape in the older language, joined by the number 1025. The object has number
    // 1026 and shares its picture file with the header, whose own drawing reaches it by a link of
    // the same id `i` in another part.
    const parts: XlsxParts = {
      sheet: `${rows}<drawing r:id="d"/><legacyDrawing r:id="v"/><legacyDrawingHF r:id="h"/><oleObjects><oleObject progId="Doc" shapeId="1026" r:id="o"><objectPr r:id="i">${anchor}</objectPr></oleObject></oleObjects><controls><control shapeId="1025" r:id="c" name="Check"><controlPr print="0">${anchor}</controlPr></control></controls>`,
      sheetLinks: [
        ['d', 'drawing', '../drawings/d.xml'],
        ['v', 'vmlDrawing', '../drawings/v.vml'],
        ['h', 'vmlDrawing', '../drawings/h.vml'],
        ['o', 'oleObject', '../embeddings/o.bin'],
        ['i', 'image', '../media/i.png'],
        ['c', 'ctrlProp', '../ctrlProps/c.xml'],
      ],
      parts: {
        'xl/ctrlProps/c.xml': '<x14:formControlPr objectType="CheckBox" checked="Checked" fmlaLink="$A$1"/>',
        'xl/drawings/d.xml': `<xdr:wsDr><mc:AlternateContent><mc:Choice Requires="a14"><xdr:twoCellAnchor>${place('xdr:from', '1')}${place('xdr:to', '3')}<xdr:sp><xdr:nvSpPr><xdr:cNvPr id="1025" name="Check" hidden="1"><a:extLst><a:ext><a14:compatExt spid="_x0000_s1025"/></a:ext></a:extLst></xdr:cNvPr><xdr:cNvSpPr/></xdr:nvSpPr><xdr:spPr/><xdr:txBody><a:bodyPr/><a:p><a:r><a:t>Yes</a:t></a:r></a:p></xdr:txBody></xdr:sp><xdr:clientData/></xdr:twoCellAnchor></mc:Choice></mc:AlternateContent></xdr:wsDr>`,
        'xl/drawings/v.vml':
          '<xml><v:shape id="_x0000_s1025"><x:ClientData ObjectType="Checkbox"><x:TextVAlign>Center</x:TextVAlign></x:ClientData></v:shape><v:shape id="_x0000_s1026"/></xml>',
        'xl/drawings/h.vml':
          '<xml><v:shape id="LH" style="width:72pt;height:36pt"><v:imagedata o:relid="i" o:title="logo" cropright="32768f" gain="19661f" blacklevel="22938f"/></v:shape></xml>',
      },
      links: { 'xl/drawings/h.vml': [['i', 'image', '../media/i.png']] },
      files: { 'xl/embeddings/o.bin': picture, 'xl/media/i.png': picture },
    };
    // Run on the package after one trip and again after a second, so it may rely only on names and
    // numbers that saving gives both times.
    const check = (file: ZipArchive): void => {
      const root = partOf(file, 'xl/worksheets/sheet1.xml');
      const control = root.find('controls', 'control')!;
      expect([control.get('name'), control.child('controlPr')!.get('print')]).toEqual(['Check', '0']);
      // A program that finds a form control a second time, as older ones have it, shows neither.
      expect(textOf(file, 'xl/worksheets/sheet1.xml')).not.toContain('<mc:Fallback><control ');
      expect(textOf(file, 'xl/ctrlProps/ctrlProp1.xml')).toContain('checked="Checked" fmlaLink="$A$1"');
      // The shape in the drawing that carries the checkbox's text. It is tied to the control by
      // `spid`, so this must have the same number as `shapeId`.
      const standIn = partOf(file, 'xl/drawings/drawing1.xml').find('xdr:twoCellAnchor', 'xdr:sp')!;
      // Others may know it by its number.
      const shape = '_x0000_s1025';
      expect(control.get('shapeId')).toBe('1025');
      expect(standIn.find('xdr:nvSpPr', 'xdr:cNvPr', 'a:extLst', 'a:ext', 'a14:compatExt')!.get('spid')).toBe(shape);
      expect(elementToText(standIn)).toContain('<a:t>Yes</a:t>');
      const object = root.find('oleObjects', 'oleObject')!;
      expect(elementToText(object.find('objectPr', 'anchor')!)).toBe(anchor);
      // The drawing for the header is written as number 1, the one for the sheet as number 2. In
      // it the object comes before the control, though the file had them the other way round.
      const shapes = partOf(file, 'xl/drawings/vmlDrawing2.vml').all('v:shape');
      expect(shapes.map((one) => one.get('id'))).toEqual(['_x0000_s1026', shape]);
      expect(shapes[1]!.find('x:ClientData', 'x:TextVAlign')?.text).toBe('Center');
      const header = partOf(file, 'xl/drawings/vmlDrawing1.vml').child('v:shape')!;
      // The cut and the shades below are fractions of 65,536, marked by the `f`: `32768f` takes
      // away half of the width from the right.
      const shown = header.child('v:imagedata')!;
      expect([header.get('id'), shown.get('o:title')]).toEqual(['LH', 'logo']);
      // A part of it, and that pale.
      expect(['cropright', 'gain', 'blacklevel'].map((name) => shown.get(name))).toEqual([
        '32768f',
        '19661f',
        '22938f',
      ]);
      expect(header.get('style')).toContain('width:72pt;height:36pt');
    };
    // Keeps the bytes rather than the opened archive, since they are needed twice: to be looked
    // at, and to be read again as a file would be.
    const saved = binaryToXlsx(convert(makeXlsx(parts)), (name) => media.get(name), nothing);
    check(ZipArchive.open(saved)!);
    // What was written is read like what came from elsewhere.
    check(save(convert(saved)));
  });

  it('finds controls, or their texts, that the older drawing language alone tells', () => {
    // A control of which the sheet itself says nothing: its kind, text, font and place stand here
    // alone. `about` holds the ids, and `more` what belongs to one kind only.
    const shape = (about: string, kind: string, text: string, more = ''): string =>
      `<v:shape ${about}><v:textbox><div style="text-align:center"><font face="Arial" size="160" color="#FF0000">${text}</font></div></v:textbox><x:ClientData ObjectType="${kind}"><x:SizeWithCells/><x:Anchor>1, 0, 1, 0, 3, 0, 2, 4</x:Anchor>${more}</x:ClientData></v:shape>`;
    // The button's `id` is its name, with the blank written as `_x0020_`, so its number has to
    // come from `o:spid`. The third shape is the box of a note, but the sheet has no comments, so
    // it must neither become a control nor be kept.
    const vml = [
      shape(
        'id="_x0000_s1025"',
        'Checkbox',
        'Send me\n   a copy',
        '<x:Checked>1</x:Checked><x:FmlaLink>$E$2</x:FmlaLink>',
      ),
      shape('id="Go_x0020_on" o:spid="_x0000_s1026"', 'Button', 'one<br>\n  two'),
      '<v:shape id="_x0000_s1027"><x:ClientData ObjectType="Note"><x:Row>0</x:Row><x:Column>0</x:Column></x:ClientData></v:shape>',
    ];
    const files = (shapes: readonly string[]): XlsxParts => ({
      sheet: `${rows}<legacyDrawing r:id="v"/>`,
      sheetLinks: [['v', 'vmlDrawing', '../drawings/v.vml']],
      parts: { 'xl/drawings/v.vml': `<xml>${shapes.join('')}</xml>` },
    });
    const check = (file: ZipArchive): void => {
      const [box, button] = partOf(file, 'xl/worksheets/sheet1.xml').find('controls')!.all('control');
      expect([box!.get('shapeId'), button!.get('shapeId'), button!.get('name')]).toEqual(['1025', '1026', 'Go on']);
      // Attributes are one flat list of names and values. `x:SizeWithCells` in the shape thus
      // leads to `moveWithCells` alone, with nothing said about the size.
      expect(box!.find('controlPr', 'anchor')!.attributes).toEqual(['moveWithCells', '1']);
      expect(textOf(file, 'xl/ctrlProps/ctrlProp1.xml')).toContain('checked="Checked" fmlaLink="$E$2"');
      const texts = partOf(file, 'xl/drawings/drawing1.xml').all('xdr:twoCellAnchor').map(elementToText);
      // A line break and the indent after it count as one blank, as in a web page. Only `<br>`
      // gives a new line, and the blanks behind it vanish, as the button shows. The properties of
      // its runs are cut out first, so that just the texts and the break are compared.
      expect(texts[0]).toContain('<a:t>Send me a copy</a:t>');
      expect(texts[1]!.replace(/<a:rPr.*?<\/a:rPr>/g, '')).toContain(
        '<a:r><a:t>one</a:t></a:r><a:br/><a:r><a:t>two</a:t></a:r>',
      );
      const older = textOf(file, 'xl/drawings/vmlDrawing1.vml');
      // The blank after `v:shape` keeps `v:shapetype` out of the count. Two are left of three, so
      // the box of the note is gone.
      expect(older.match(/<v:shape /g)).toHaveLength(2);
      const font = (text: string): string => `<font face="Arial" size="160" color="#FF0000">${text}</font>`;
      expect(older).toContain(`<div style="text-align:center">${font('one')}<font><br/></font>${font('two')}</div>`);
    };
    const saved = thereAndBack(files(vml));
    check(saved);
    // What was written is read like what came from elsewhere; so it is where drawings don't tell the texts.
    check(save(convert(saved.save())));
    // Replaces the drawing with an empty one, so that the texts can only come from the older
    // language. This changes `saved` itself, which is why it comes after the checks that need the
    // drawing.
    saved.addFile('xl/drawings/drawing1.xml', new TextEncoder().encode('<wsDr/>'));
    check(save(convert(saved.save())));
  });

  it('reads other prefixes and the strict edition, and sheets that the workbook has lost', () => {
    // A text in a cell next to one from the shared strings: it must join them as number 1,
    // whatever the spelling of the file.
    const inCell = '<c r="B1" t="inlineStr"><is><r><t>b</t></r></is></c>';
    const file = makeXlsx({
      sheet: `<row r="1"><c r="A1" t="s"><v>0</v></c>${inCell}</row>`,
      strings: '<si><t>a</t></si>',
    });
    // Opens the original anew for each change, so the changes don't add up. The names are copied
    // before the loop because files are put into the archive while it runs.
    const changed = (change: (text: string, name: string) => string): Uint8Array => {
      const archive = ZipArchive.open(file)!;
      for (const name of [...archive.files]) {
        archive.addFile(name, new TextEncoder().encode(change(textOf(archive, name), name)));
      }
      return archive.save();
    };
    const cells = '<sheetData><row r="1"><c r="A1" t="s"><v>0</v></c><c r="B1" t="s"><v>1</v></c></row></sheetData>';
    // Four spellings of one file: each element with a prefix, the strict edition with its own
    // namespace and an attribute that only it has, an older namespace, and a workbook cut off
    // after 40 letters. In the last the list of sheets is lost, and the sheet has to be found
    // without it.
    for (const odd of [
      changed((text) => text.replaceAll(/<(\/?)(?=[a-z])/gi, '<$1y:').replace('xmlns=', 'xmlns:y=')),
      changed((text) =>
        text
          .replaceAll('schemas.openxmlformats.org/spreadsheetml/2006', 'purl.oclc.org/ooxml/spreadsheetml')
          .replace('<sheets>', '<workbookPr dateCompatibility="0"/><sheets>'),
      ),
      changed((text) =>
        text.replaceAll(
          'schemas.openxmlformats.org/spreadsheetml/2006/main',
          'schemas.microsoft.com/office/excel/2006/2',
        ),
      ),
      changed((text, name) => (name === 'xl/workbook.xml' ? text.slice(0, 40) : text)),
    ]) {
      // All four must end in the same plain file. The attribute of the strict edition must be
      // gone, as the saved file is not of that edition.
      const saved = save(convert(odd));
      expect(sheetOf(saved)).toBe(cells);
      expect(contentOf(saved, 'xl/sharedStrings.xml')).toBe('<si><t>a</t></si><si><r><t>b</t></r></si>');
      expect(contentOf(saved, 'xl/workbook.xml')).not.toContain('dateCompatibility');
    }
  });

  it('finds what stands behind a sheet without rows', () => {
    const merged = '<mergeCells><mergeCell ref="A1:B2"/></mergeCells>';
    // `<sheetData />` has no closing tag to look for. A reader that went on searching for one
    // would run past the merged cells and lose them.
    expect(sheetOf(thereAndBack({ sheet: `<sheetData />${merged}` }))).toBe(`<sheetData/>${merged}`);
  });

  it('keeps sheets for dialogs and macros as what they are, where the file may have macros', () => {
    const view = '<sheetViews><sheetView showFormulas="1" workbookViewId="0"/></sheetViews>';
    const cells = '<sheetData><row r="1"><c r="A1" t="b"><f>HALT()</f><v>1</v></c></row></sheetData>';
    const macro = 'http://schemas.microsoft.com/office/2006/relationships/xlMacrosheet';
    // One binary serves all the checks below, so what differs between them comes from the way of
    // saving alone.
    const binary = convert(
      makeXlsx({
        workbookLinks: [
          ['d', 'dialogsheet', 'dialogsheets/a.xml'],
          ['m', macro, 'macrosheets/b.xml'],
        ],
        otherSheets: '<sheet name="D" sheetId="2" r:id="d"/><sheet name="M" sheetId="3" r:id="m"/>',
        parts: {
          'xl/dialogsheets/a.xml': `<dialogsheet>${view}<headerFooter alignWithMargins="0"/></dialogsheet>`,
          'xl/macrosheets/b.xml': `<xm:macrosheet>${view}${cells}</xm:macrosheet>`,
        },
      }),
    );
    const saved = (hasMacros: boolean) => ZipArchive.open(binaryToXlsx(binary, nothing, nothing, hasMacros))!;
    // A sheet for dialogs stays one even when the file may have no macros.
    expect(contentOf(saved(false), 'xl/dialogsheets/sheet1.xml')).toBe(`${view}<headerFooter alignWithMargins="0"/>`);
    // With macros allowed, the sheet keeps its folder and the prefix of its root. Without them, as
    // the last check has it, its cells go into an ordinary worksheet, the second after the one
    // that `makeXlsx` brings, and the formula is still there.
    const sheet = partOf(saved(true), 'xl/macrosheets/sheet1.xml');
    expect([sheet.name, elementToText(sheet.child('sheetData')!)]).toEqual(['xm:macrosheet', cells]);
    expect(contentOf(saved(false), 'xl/worksheets/sheet2.xml')).toContain('HALT()');
  });

  it('says why a file does not open', async () => {
    // Runs the converter as a program would, with files and parameters in its own file system,
    // because the exit code is made there and not in `xlsxToBinary`. Each call has a new
    // converter, so no file is left from the one before.
    const open = async (input: Uint8Array): Promise<number> => {
      const { FS, main1 } = await createConverter({ print: nothing });
      FS.makeFolder('/working');
      FS.write('/working/in.xlsx', input);
      const folders = { fonts: '/working/fonts', themes: '/working/themes', media: '/working/media' };
      const job = { input: '/working/in.xlsx', output: '/working/out.xlsy', formatTo: FORMAT.xlsy, ...folders };
      FS.write('/working/params.xml', new TextEncoder().encode(writeParameters(job)));
      return main1('/working/params.xml');
    };
    const empty = makeXlsx({});
    const archive = ZipArchive.open(empty)!;
    // An empty workbook alone is not enough: sheets that a workbook has lost are found again, as
    // another test shows. Only with the sheet removed as well is there nothing to open.
    archive.addFile('xl/workbook.xml', new TextEncoder().encode('<workbook/>'));
    archive.removeFile('xl/worksheets/sheet1.xml');
    expect(await open(empty)).toBe(ExitCode.success);
    expect(await open(archive.save())).toBe(ExitCode.damagedInput);
    // These bytes are no zip archive at all, yet the answer must be the code for encrypted files
    // and not the one for damage, so that people can be told the right thing.
    expect(await open(Uint8Array.of(0xd0, 0xcf, 0x11, 0xe0, 0, 0))).toBe(ExitCode.encryptedInput);
  });

  it('ends with any damage to the binary', () => {
    // The first piece has the cells already, so they are taken out of the second: a sheet has them
    // once.
    const sheet = `${cases[0]![1]}${cases[2]![1].replace(rows, '')}`;
    const binary = convert(makeXlsx({ sheet, strings: '<si><t>a</t></si>', styles: '<cellXfs><xf/></cellXfs>' }));
    // Flips all the bits of every third byte, one at a time in a fresh copy, so that each run has
    // a single damage. The first 24 bytes are left alone.
    for (let at = 24; at < binary.length; at += 3) {
      const damaged = binary.slice();
      damaged[at] = damaged[at]! ^ 0xff;
      // There is no `expect` because returning is the whole check: an error that gets out, or a
      // loop that a damaged length keeps going, fails the test.
      binaryToXlsx(damaged, nothing, nothing);
    }
    // A binary that lacks its last byte is another matter: it is refused as damaged and not read
    // as far as it goes.
    expect(() => binaryToXlsx(binary.subarray(0, -1), nothing, nothing)).toThrow(DamagedFileError);
  });
});

it('names the cells that a sheet is filtered by, for programs that find no filter without', () => {
  // Saves a sheet filtered over A1:D9 and answers the list of names in its workbook, whatever
  // names the workbook had before.
  const names = (workbook: string): string =>
    elementToText(
      partOf(thereAndBack({ sheet: `${rows}<autoFilter ref="A1:D9"/>`, workbook }), 'xl/workbook.xml').child(
        'definedNames',
      )!,
    );
  const own = '<definedName name="_xlnm._FilterDatabase" localSheetId="0" hidden="1">';
  // The name covers the filter's whole range, with the sheet's name in quotes and `$` before each
  // column and row.
  const expected = `<definedNames>${own}'Data'!$A$1:$D$9</definedName></definedNames>`;
  expect(names('')).toBe(expected);
  // A name left from an earlier filter, here over A1:B2, is brought up to date in its place. A
  // second one beside it would give the sheet two ranges.
  expect(names(`<definedNames>${own}Data!$A$1:$B$2</definedName></definedNames>`)).toBe(expected);
});
