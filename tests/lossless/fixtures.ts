/*
 * Builds three small office files in memory, a text document, a workbook and a presentation, and
 * gives each as the bytes of a zip package. An exported function puts strings of markup together,
 * hands them with their relationships to one of the package makers, and sends the result through a
 * last step that adds document properties. The small helpers return plain strings that nest in one
 * another and escape nothing, so whatever goes in must already be valid XML. Most ties between
 * parts are bare ids, styles, notes, links or positions in a list, so a change at one end needs
 * the same change at the other.
 */
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { makePackage } from '#converter/package/testing/makePackage.ts';
import { makeXlsx } from '#converter/xlsx/testing/makeXlsx.ts';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';

/**
 * The common beginning of namespaces and relationship types. It is a name to be compared letter by
 * letter, not a place to load from. The core properties below write theirs in full, because theirs
 * belongs to the package standard and begins differently.
 */
const office = 'http://schemas.openxmlformats.org/officeDocument/2006';
/**
 * Both the app and the custom properties hold vt elements and need this declaration on their root;
 * the core properties have none and go without it.
 */
const typeNames = `xmlns:vt="${office}/docPropsVTypes"`;
/**
 * The name serves twice: 'core' becomes the file docProps/core.xml and the relationship id "core".
 * The custom values take their pid from their position plus 2, as 0 and 1 are reserved there: the
 * first is pid 2 with the name p0, the eighth is pid 9 with the name p7. The numbers test ranges:
 * 4294967295 is the largest that an unsigned 32-bit type holds, and 99999999999 needs 64 bits.
 */
const information: readonly (readonly [name: string, kind: string, text: string])[] = [
  [
    'core',
    'http://schemas.openxmlformats.org/package/2006/relationships/metadata/core-properties',
    '<cp:coreProperties xmlns:cp="http://schemas.openxmlformats.org/package/2006/metadata/core-properties" xmlns:dc="http://purl.org/dc/elements/1.1/" xmlns:dcterms="http://purl.org/dc/terms/" xmlns:xsi="http://www.w3.org/2001/XMLSchema-instance"><dc:title>Plan</dc:title><dc:creator>Ann</dc:creator><cp:keywords xml:lang="en">a, b</cp:keywords><cp:lastPrinted>2024-05-06T07:08:09Z</cp:lastPrinted><dcterms:created xsi:type="dcterms:W3CDTF">2024-05-06T07:08:09Z</dcterms:created><cp:contentType>x</cp:contentType></cp:coreProperties>',
  ],
  [
    'app',
    `${office}/relationships/extended-properties`,
    `<Properties xmlns="${office}/extended-properties" ${typeNames}><Company>Co</Company><Words>12</Words><ScaleCrop>false</ScaleCrop><TitlesOfParts><vt:vector size="1" baseType="lpstr"><vt:lpstr>One</vt:lpstr></vt:vector></TitlesOfParts><DigSig/></Properties>`,
  ],
  [
    'custom',
    `${office}/relationships/custom-properties`,
    `<Properties xmlns="${office}/custom-properties" ${typeNames}>${[
      '<vt:lpwstr>text</vt:lpwstr>',
      '<vt:i4>-5</vt:i4>',
      '<vt:ui4>4294967295</vt:ui4>',
      '<vt:i8>99999999999</vt:i8>',
      '<vt:r8>0.25</vt:r8>',
      '<vt:bool>false</vt:bool>',
      '<vt:filetime>2024-05-06T07:08:09Z</vt:filetime>',
      '<vt:vector size="1" baseType="i4"><vt:i4>1</vt:i4></vt:vector>',
    ]
      .map(
        (value, index) =>
          `<property fmtid="{D5CDD505-2E9C-101B-9397-08002B2CF9AE}" pid="${index + 2}" name="p${index}">${value}</property>`,
      )
      .join('')}</Properties>`,
  ],
];

/** Adds what files say about themselves. */
function inform(file: Uint8Array): Uint8Array {
  // The exclamation mark is a promise to the type checker and checks nothing at run time: the
  // bytes must be a package that opens. The same holds for the list of relationships that is read
  // from it.
  const archive = ZipArchive.open(file)!;
  // Properties describe the package as a whole, so their relationships belong in the list of the
  // root and not in that of the main part.
  const links = '_rels/.rels';
  // The list is read once, grows as a string in the loop and is written back once at the end, so
  // each turn builds on the one before.
  let list = new TextDecoder().decode(archive.getFile(links)!);
  for (const [name, kind, text] of information) {
    // The same string is the name of the entry and the target of the relationship. That works
    // without a leading slash because targets in the root list are resolved from the root of the
    // package.
    const path = `docProps/${name}.xml`;
    // These texts have no XML declaration, so a reader takes them as UTF-8, which is what
    // TextEncoder writes.
    archive.addFile(path, new TextEncoder().encode(text));
    // With a string as its pattern, replace changes the first match only. That match is the end
    // tag of the whole list as long as every relationship in it closes itself with "/>"; one with
    // an end tag of its own would get the new element inside it. The replacement ends with "</" to
    // give back what it took, so the next turn finds the same end tag and the order stays core,
    // app, custom. The ids must not be taken in the list already.
    list = list.replace('</', `<Relationship Id="${name}" Type="${kind}" Target="${path}"/></`);
  }
  // The old list goes before the new one is added under the same path, so the package does not
  // depend on what adding does with a name that is taken.
  archive.removeFile(links);
  archive.addFile(links, new TextEncoder().encode(list));
  return archive.save();
}

// One small file of each kind with what authors use and editors like to forget.

const run = (text: string, properties = ''): string =>
  `<w:r>${properties && `<w:rPr>${properties}</w:rPr>`}<w:t xml:space="preserve">${text}</w:t></w:r>`;
/**
 * Without properties there is no w:pPr at all, rather than an empty one: an empty call gives just
 * <w:p></w:p>. Where there are some, they stand before the content, as the schema demands. The
 * content is markup already, such as the result of run, while run itself takes the bare text.
 */
const paragraph = (content: string, properties = ''): string =>
  `<w:p>${properties && `<w:pPr>${properties}</w:pPr>`}${content}</w:p>`;
/**
 * The attributes that insertions, deletions and changes of formatting have in common. The caller
 * picks the id: changes use 1, 2, 3, 5, 6 and 11, the comment has 4 and the bookmark 7, so none of
 * these marks share one. The fixed date keeps the markup the same on every run.
 */
const change = (id: number): string => `w:id="${id}" w:author="Ann" w:date="2024-05-06T07:08:00Z"`;
/**
 * The wrapper is the same at each level, but the content must suit the place: runs inside a
 * paragraph, a whole cell inside a row, a whole row inside a table. The id also ends the path of
 * the binding, so control 8 points to b8, and the custom XML item of the document holds the same
 * words there as the control shows. A change of that text belongs in both places.
 */
const control = (content: string, id: number): string =>
  `<w:sdt><w:sdtPr><w:alias w:val="Field ${id}"/><w:tag w:val="t${id}"/><w:id w:val="${id}"/><w:dataBinding w:xpath="/a[1]/b${id}[1]" w:storeItemID="{1F}"/></w:sdtPr><w:sdtContent>${content}</w:sdtContent></w:sdt>`;
/**
 * The width of 2400 is that of each grid column, and two of them make the 4800 of the table.
 * Further properties follow the width because the schema fixes their order. A cell must hold a
 * paragraph, so empty content still gives an empty one.
 */
const cell = (content: string, properties = ''): string =>
  `<w:tc><w:tcPr><w:tcW w:w="2400" w:type="dxa"/>${properties}</w:tcPr>${paragraph(content)}</w:tc>`;

/**
 * The ids in the body lead to the parts below: the styles Title and Strong, w:numId 9 and through
 * it the abstract list 3, comment 4, footnote 2, header1, footer1 and the link "web". The texts
 * matter to edits.ts as well. By the rules of findText the last paragraph wins, with three run
 * properties against one for "Plain cells below"; the heading is out because its run has w:b. The
 * edit "row" takes the third row, since the first contains a control and the second an insertion.
 * Section properties must stay last in the body.
 */
export const documentFile = (): Uint8Array =>
  inform(
    makeDocx({
      body: [
        paragraph(
          run(
            'A heading that glows',
            '<w:b/><w:color w:val="1F3864" w:themeColor="accent1" w:themeShade="80"/><w:sz w:val="32"/><w:u w:val="wave" w:color="FF0000"/><w:lang w:val="zh-Hans"/><w14:glow w14:rad="63500"><w14:srgbClr w14:val="00FF00"/></w14:glow>',
          ),
          '<w:pStyle w:val="Title"/><w:keepNext/><w:pBdr><w:bottom w:val="thinThickSmallGap" w:sz="24" w:space="1" w:color="auto"/></w:pBdr><w:spacing w:before="120" w:after="240"/>',
        ),
        paragraph(
          [
            run('Kept, '),
            `<w:ins ${change(1)}>${run('inserted, ')}</w:ins>`,
            `<w:del ${change(2)}><w:r><w:delText>deleted, </w:delText></w:r></w:del>`,
            `<w:r><w:rPr><w:i/><w:rPrChange ${change(3)}><w:rPr><w:b/></w:rPr></w:rPrChange></w:rPr><w:t>slanted since</w:t></w:r>`,
            '<w:commentRangeStart w:id="4"/>',
            run(' noted'),
            '<w:commentRangeEnd w:id="4"/><w:r><w:commentReference w:id="4"/></w:r><w:r><w:footnoteReference w:id="2"/></w:r>',
          ].join(''),
          `<w:jc w:val="center"/><w:rPr><w:ins ${change(5)}/></w:rPr><w:pPrChange ${change(6)}><w:pPr><w:jc w:val="right"/></w:pPr></w:pPrChange>`,
        ),
        paragraph(
          [
            '<w:bookmarkStart w:id="7" w:name="place"/>',
            `<w:hyperlink r:id="web" w:history="1" w:tooltip="There">${run('a link')}</w:hyperlink>`,
            '<w:bookmarkEnd w:id="7"/>',
            '<w:r><w:ruby><w:rubyPr><w:rubyAlign w:val="center"/><w:hps w:val="10"/></w:rubyPr><w:rt><w:r><w:t>kan</w:t></w:r></w:rt><w:rubyBase><w:r><w:t>漢</w:t></w:r></w:rubyBase></w:ruby></w:r>',
            '<w:r><w:ptab w:relativeTo="margin" w:alignment="right" w:leader="dot"/></w:r><w:r><w:br w:type="textWrapping" w:clear="all"/></w:r>',
            `<w:fldSimple w:instr=" AUTHOR " w:fldLock="1">${run('Ann')}</w:fldSimple>`,
            control(run('bound text'), 8),
          ].join(''),
          '<w:numPr><w:ilvl w:val="1"/><w:numId w:val="9"/></w:numPr>',
        ),
        `<w:tbl><w:tblPr><w:tblW w:w="4800" w:type="dxa"/><w:tblCaption w:val="Numbers"/></w:tblPr><w:tblGrid><w:gridCol w:w="2400"/><w:gridCol w:w="2400"/></w:tblGrid>
        <w:tr>${control(cell(run('one cell')), 10)}${cell(run('two'), '<w:tcBorders><w:tl2br w:val="single" w:sz="4"/></w:tcBorders>')}</w:tr>
        ${control(`<w:tr><w:trPr><w:ins ${change(11)}/></w:trPr>${cell(run('a new row'))}${cell('')}</w:tr>`, 12)}
        <w:tr><w:trPr><w:cantSplit/></w:trPr>${cell(run('Plain cells below', '<w:sz w:val="18"/>'), '<w:textDirection w:val="btLr"/>')}${cell('')}</w:tr></w:tbl>`,
        paragraph(
          run(
            'Several words at the end',
            '<w:rStyle w:val="Strong"/><w:em w:val="dot"/><w14:ligatures w14:val="standard"/>',
          ),
        ),
        '<w:sectPr><w:headerReference w:type="first" r:id="header1"/><w:footerReference w:type="default" r:id="footer1"/><w:pgSz w:w="11906" w:h="16838"/><w:pgMar w:left="1417" w:right="1417" w:top="1417" w:bottom="1134" w:header="708" w:footer="708" w:gutter="0"/><w:lnNumType w:countBy="5"/></w:sectPr>',
      ].join(''),
      parts: {
        styles: `<w:docDefaults><w:rPrDefault><w:rPr><w:sz w:val="22"/></w:rPr></w:rPrDefault></w:docDefaults><w:latentStyles w:defUIPriority="99"><w:lsdException w:name="heading 1" w:uiPriority="9"/></w:latentStyles>
        <w:style w:type="paragraph" w:default="1" w:styleId="Normal"><w:name w:val="Normal"/><w:qFormat/></w:style>
        <w:style w:type="paragraph" w:styleId="Title"><w:name w:val="Title"/><w:basedOn w:val="Normal"/><w:next w:val="Normal"/><w:uiPriority w:val="10"/><w:pPr><w:contextualSpacing/></w:pPr><w:rPr><w:spacing w:val="-10"/><w:kern w:val="28"/></w:rPr></w:style>
        <w:style w:type="character" w:styleId="Strong"><w:name w:val="Strong"/><w:rPr><w:b/></w:rPr></w:style>`,
        numbering: `<w:abstractNum w:abstractNumId="3"><w:nsid w:val="11223344"/><w:multiLevelType w:val="multilevel"/><w:tmpl w:val="55667788"/>
        <w:lvl w:ilvl="0" w:tplc="04070001"><w:start w:val="1"/><w:numFmt w:val="upperRoman"/><w:lvlText w:val="%1."/><w:lvlJc w:val="left"/></w:lvl>
        <w:lvl w:ilvl="1"><w:start w:val="3"/><w:numFmt w:val="decimalZero"/><w:lvlText w:val="%1.%2"/><w:lvlJc w:val="right"/><w:rPr><w:color w:val="C00000"/></w:rPr></w:lvl></w:abstractNum><w:num w:numId="9"><w:abstractNumId w:val="3"/></w:num>`,
        settings:
          '<w:zoom w:percent="120"/><w:mirrorMargins/><w:defaultTabStop w:val="708"/><w:autoHyphenation/><w:characterSpacingControl w:val="doNotCompress"/><w:docVars><w:docVar w:name="a" w:val="b"/></w:docVars>',
        footnotes: `<w:footnote w:id="2">${paragraph(`<w:r><w:footnoteRef/></w:r>${run('In a note', '<w:smallCaps/>')}`)}</w:footnote>`,
        comments: `<w:comment w:id="4" w:author="Ben" w:date="2024-05-06T07:08:00Z" w:initials="B">${paragraph(run('Really?'))}</w:comment>`,
        header1: paragraph(run('On the first page, once somebody wants it')),
        footer1: paragraph(
          '<w:r><w:fldChar w:fldCharType="begin"/></w:r><w:r><w:instrText> PAGE </w:instrText></w:r><w:r><w:fldChar w:fldCharType="separate"/></w:r><w:r><w:t>1</w:t></w:r><w:r><w:fldChar w:fldCharType="end"/></w:r>',
        ),
      },
      files: { 'customXml/item1.xml': new TextEncoder().encode('<a><b8>bound text</b8></a>') },
      links: { web: ['hyperlink', 'https://example.org/', true], data: ['customXml', '../customXml/item1.xml'] },
    }),
  );

/**
 * Styles and strings are found by position from 0, so a new entry goes at the end or all later
 * numbers shift. A2 has s="2", the third xf, whose format 164 shows 0.1 as 10.0%. B1 means string
 * 1, the one with two fonts. The stored result 3.1 in B2 is the sum of 0.1 and 3; a hidden row
 * still counts. D2 and E2 lead to fonts 2 and 3, which differ only in their family, so joining
 * similar fonts would show. D2 also keeps a value although the merged C1:D2 covers it.
 */
export const workbookFile = (): Uint8Array =>
  inform(
    makeXlsx({
      sheet: `<sheetPr codeName="S1"><tabColor theme="5" tint="0.4"/></sheetPr>
      <sheetViews><sheetView showGridLines="0" zoomScale="85" workbookViewId="0"><pane ySplit="1" topLeftCell="A2" activePane="bottomLeft" state="frozen"/><selection pane="bottomLeft" activeCell="A2" sqref="A2"/></sheetView></sheetViews>
      <sheetFormatPr defaultRowHeight="15"/><cols><col min="1" max="1" width="12.5" style="1" customWidth="1"/></cols>
      <sheetData><row r="1" ht="30" customHeight="1" thickBot="1"><c r="A1" t="s" s="1"><v>0</v></c><c r="B1" t="s"><v>1</v></c></row>
      <row r="2"><c r="A2" s="2"><v>0.1</v></c><c r="B2"><f>SUM(A2:A3)</f><v>3.1</v></c><c r="D2" s="3"><v>4</v></c><c r="E2" s="4"><v>5</v></c></row><row r="3" hidden="1"><c r="A3"><v>3</v></c></row></sheetData>
      <sheetProtection sheet="1" objects="1"/><protectedRanges><protectedRange sqref="B1" name="free"/></protectedRanges>
      <mergeCells><mergeCell ref="C1:D2"/></mergeCells>
      <conditionalFormatting sqref="A2:A3"><cfRule type="cellIs" dxfId="0" priority="1" operator="greaterThan"><formula>1</formula></cfRule></conditionalFormatting>
      <dataValidations><dataValidation type="list" allowBlank="1" showErrorMessage="1" errorTitle="No" sqref="B3"><formula1>"a,b"</formula1></dataValidation></dataValidations>
      <hyperlinks><hyperlink ref="B1" r:id="web" display="there" tooltip="There"/></hyperlinks>
      <printOptions horizontalCentered="1"/><pageMargins left="0.7" right="0.7" top="0.75" bottom="0.75" header="0.3" footer="0.3"/><pageSetup paperSize="9" orientation="landscape" r:id="printer"/>
      <headerFooter differentFirst="1"><oddHeader>&amp;C&amp;"Arial,Bold"Title</oddHeader><firstFooter>&amp;P</firstFooter></headerFooter>
      <ignoredErrors><ignoredError sqref="A1" numberStoredAsText="1"/></ignoredErrors>`,
      sheetLinks: [
        ['web', 'hyperlink', 'https://example.org/', true],
        ['printer', 'printerSettings', '../printerSettings/printerSettings1.bin'],
        ['notes', 'comments', '../comments1.xml'],
      ],
      parts: {
        'xl/comments1.xml':
          '<comments><authors><author>Ann</author></authors><commentList><comment ref="A1" authorId="0"><text><r><rPr><b/><sz val="9"/><rFont val="Tahoma"/><charset val="1"/></rPr><t>Ann:</t></r><r><rPr><sz val="9"/><rFont val="Tahoma"/></rPr><t xml:space="preserve"> why?</t></r></text></comment></commentList></comments>',
      },
      workbook:
        '<definedNames><definedName name="rate" comment="of tax">Data!$A$2</definedName><definedName name="_xlnm.Print_Area" localSheetId="0">Data!$A$1:$B$3</definedName></definedNames><calcPr calcId="191029" iterate="1"/>',
      styles: `<numFmts><numFmt numFmtId="164" formatCode="0.0%"/></numFmts>
      <fonts><font><sz val="11"/><color theme="1"/><name val="Calibri"/><family val="2"/><scheme val="minor"/></font><font><b/><u val="singleAccounting"/><sz val="12"/><color indexed="10"/><name val="Arial"/><family val="2"/><charset val="238"/></font><font><sz val="10"/><name val="Arial"/></font><font><sz val="10"/><name val="Arial"/><family val="2"/></font></fonts>
      <fills><fill><patternFill patternType="none"/></fill><fill><patternFill patternType="gray125"/></fill><fill><gradientFill degree="90"><stop position="0"><color rgb="FFFFFFFF"/></stop><stop position="1"><color theme="4"/></stop></gradientFill></fill></fills>
      <borders><border/><border diagonalUp="1"><left style="hair"><color auto="1"/></left><diagonal style="thin"><color indexed="64"/></diagonal></border></borders>
      <cellStyleXfs><xf numFmtId="0" fontId="0" fillId="0" borderId="0"/></cellStyleXfs>
      <cellXfs><xf numFmtId="0" fontId="0" fillId="0" borderId="0" xfId="0"/><xf numFmtId="0" fontId="1" fillId="2" borderId="1" xfId="0" applyFont="1" applyFill="1" applyBorder="1" applyAlignment="1"><alignment horizontal="distributed" textRotation="90" readingOrder="2"/></xf><xf numFmtId="164" fontId="0" fillId="0" borderId="0" xfId="0" applyNumberFormat="1" applyProtection="1"><protection locked="0"/></xf><xf numFmtId="0" fontId="2" fillId="0" borderId="0" xfId="0" applyFont="1" applyFill="1"/><xf numFmtId="0" fontId="3" fillId="0" borderId="0" xfId="0" applyNumberFormat="1"/></cellXfs>
      <cellStyles><cellStyle name="Normal" xfId="0" builtinId="0"/></cellStyles><dxfs><dxf><font><strike/></font><fill><patternFill><bgColor rgb="FFFFC7CE"/></patternFill></fill></dxf></dxfs>`,
      strings:
        '<si><t>Name</t><phoneticPr fontId="0"/></si><si><r><t xml:space="preserve">two </t></r><r><rPr><b/><sz val="11"/><rFont val="Arial"/><family val="2"/></rPr><t>fonts</t></r></si>',
      files: { 'xl/printerSettings/printerSettings1.bin': new Uint8Array([1, 2, 3]) },
    }),
  );

/**
 * The frame that slides, layouts, masters and notes share; with empty content it is a valid tree
 * without shapes. The group at its root has id 1, so shapes inside must start from 2.
 */
const tree = (content: string): string =>
  `<p:cSld><p:spTree><p:nvGrpSpPr><p:cNvPr id="1" name=""/><p:cNvGrpSpPr/><p:nvPr/></p:nvGrpSpPr><p:grpSpPr/>${content}</p:spTree><p:extLst><p:ext uri="{BB962C8B-B14F-4D97-AF65-F5344CB8AC3E}"><p14:creationId val="77"/></p:ext></p:extLst></p:cSld>`;
/**
 * Lengths are in EMU, 914400 to the inch: one inch from the left and the top, two inches wide and
 * one high. Every shape uses it, so the two on the slide lie on top of each other.
 */
const place = '<a:xfrm><a:off x="914400" y="914400"/><a:ext cx="1828800" cy="914400"/></a:xfrm>';
/**
 * The attributes are set directly behind the closing quote of the name, so they must be empty or
 * begin with a space, as ' hidden="1"' does. The properties come after the geometry, where the
 * schema wants the fill, then the scene and the 3-D shape. The text must have at least one a:p,
 * since a text body cannot be without a paragraph.
 */
const shape = (id: number, name: string, attributes: string, properties: string, text: string): string =>
  `<p:sp><p:nvSpPr><p:cNvPr id="${id}" name="${name}"${attributes}><a:extLst><a:ext uri="{FF2B5EF4-FFF2-40B4-BE49-F238E27FC236}"><a16:creationId id="{${id}}"/></a:ext></a:extLst></p:cNvPr><p:cNvSpPr txBox="1"><a:spLocks noChangeAspect="1"/></p:cNvSpPr><p:nvPr/></p:nvSpPr><p:spPr>${place}<a:prstGeom prst="rect"><a:avLst/></a:prstGeom>${properties}</p:spPr><p:txBody><a:bodyPr wrap="square" numCol="2"><a:normAutofit fontScale="92500"/></a:bodyPr><a:lstStyle/>${text}</p:txBody></p:sp>`;
/**
 * The link on the run means a relationship "next" of the part that holds the text, so each part
 * that uses these words has to declare one; the slide and its notes both do. The indent of -342900
 * cancels the left margin of 342900: the bullet starts at 0 and the text 0.375 inch further in.
 * Sizes are in hundredths of a point, so 2800 is 28 pt, and 115000 is 115%.
 */
const words = `<a:p><a:pPr marL="342900" indent="-342900" eaLnBrk="1" hangingPunct="1"><a:lnSpc><a:spcPct val="115000"/></a:lnSpc><a:buFont typeface="Wingdings" pitchFamily="2" charset="2"/><a:buChar char="§"/></a:pPr>
  <a:r><a:rPr lang="en-GB" sz="2800" u="wavy" kern="1200" spc="50"><a:ln w="9525"><a:solidFill><a:srgbClr val="FF0000"/></a:solidFill></a:ln><a:solidFill><a:schemeClr val="accent1"><a:alpha val="29000"/></a:schemeClr></a:solidFill><a:effectLst><a:glow rad="63500"><a:schemeClr val="accent2"/></a:glow></a:effectLst><a:latin typeface="Arial" panose="020B0604020202020204" pitchFamily="34" charset="0"/><a:sym typeface="Wingdings"/><a:hlinkMouseOver r:id="next" action="ppaction://hlinksldjump"/></a:rPr><a:t>Several words</a:t></a:r><a:endParaRPr lang="en-GB" dirty="0"/></a:p>`;
/**
 * The target 5 is the id of the shape "Unseen" on the first slide, and must change with it. The
 * ids 1 and 2 number the time nodes and have nothing to do with shapes.
 */
const timing =
  '<p:timing><p:tnLst><p:par><p:cTn id="1" dur="indefinite" restart="never" nodeType="tmRoot"><p:childTnLst><p:set><p:cBhvr><p:cTn id="2" dur="1"/><p:tgtEl><p:spTgt spid="5"/></p:tgtEl></p:cBhvr><p:to><p:strVal val="visible"/></p:to></p:set></p:childTnLst></p:cTn></p:par></p:tnLst></p:timing>';
/**
 * Translates the colour names used on slides into those of the theme, so tx1 means dk1. A master
 * must have all twelve, even where a name maps to itself; the slide master and the notes master
 * both use this one.
 */
const colorMap =
  '<p:clrMap bg1="lt1" tx1="dk1" bg2="lt2" tx2="dk2" accent1="accent1" accent2="accent2" accent3="accent3" accent4="accent4" accent5="accent5" accent6="accent6" hlink="hlink" folHlink="folHlink"/>';
/**
 * Layouts, slides and notes say with this that they keep the colour map of their master.
 */
const masterMap = '<p:clrMapOvr><a:masterClrMapping/></p:clrMapOvr>';

/**
 * The keys under links are relationship ids and count only within their own part: "t" leads to
 * ppt/t.xml from the slide master but to ppt/u.xml from the notes master. The presentation
 * properties have no id in the text and are found by their kind alone. Master and layout point to
 * each other, as do the slide and its notes, so code that follows links must remember where it has
 * been. In the links of the presentation "s" stands before "z", which makes it the first slide for
 * the edit "slide" in edits.ts, and it is the one with notes.
 */
export const presentationFile = (): Uint8Array =>
  inform(
    makePackage({
      'ppt/presentation.xml': {
        text: '<p:presentation saveSubsetFonts="1"><p:sldMasterIdLst><p:sldMasterId id="2147483648" r:id="m"/></p:sldMasterIdLst><p:notesMasterIdLst><p:notesMasterId r:id="nm"/></p:notesMasterIdLst><p:sldIdLst><p:sldId id="256" r:id="s"/><p:sldId id="257" r:id="z"/></p:sldIdLst><p:sldSz cx="12192000" cy="6858000"/><p:notesSz cx="6858000" cy="9144000"/></p:presentation>',
        links: {
          m: ['slideMaster', 'ppt/m.xml'],
          s: ['slide', 'ppt/s.xml'],
          z: ['slide', 'ppt/z.xml'],
          nm: ['notesMaster', 'ppt/nm.xml'],
          pr: ['presProps', 'ppt/presProps.xml'],
        },
      },
      'ppt/presProps.xml': {
        text: '<p:presentationPr><p:showPr loop="1" showNarration="1"><p:present/></p:showPr></p:presentationPr>',
      },
      'ppt/m.xml': {
        text: `<p:sldMaster>${tree('')}${colorMap}<p:sldLayoutIdLst><p:sldLayoutId id="2147483649" r:id="l"/></p:sldLayoutIdLst><p:txStyles><p:titleStyle><a:lvl1pPr algn="l" eaLnBrk="1"><a:defRPr sz="4400" kern="1200"/></a:lvl1pPr></p:titleStyle></p:txStyles></p:sldMaster>`,
        links: { l: ['slideLayout', 'ppt/l.xml'], t: ['theme', 'ppt/t.xml'] },
      },
      'ppt/l.xml': {
        text: `<p:sldLayout type="blank" preserve="1">${tree('')}${masterMap}</p:sldLayout>`,
        links: { m: ['slideMaster', 'ppt/m.xml'] },
      },
      'ppt/t.xml': { text: '<a:theme name="plain"/>' },
      'ppt/s.xml': {
        text: `<p:sld>${tree(shape(4, 'Text', ' descr="A text"', '<a:gradFill rotWithShape="1"><a:gsLst><a:gs pos="0"><a:srgbClr val="FFFFFF"/></a:gs><a:gs pos="100000"><a:schemeClr val="accent1"/></a:gs></a:gsLst><a:lin ang="5400000" scaled="0"/></a:gradFill><a:scene3d><a:camera prst="perspectiveFront"/><a:lightRig rig="threePt" dir="t"/></a:scene3d><a:sp3d prstMaterial="metal"><a:bevelT w="38100" h="38100"/></a:sp3d>', words) + shape(5, 'Unseen', ' hidden="1"', '<a:noFill/>', words))}${masterMap}<p:transition spd="slow" advTm="500"><p:push dir="u"/></p:transition>${timing}</p:sld>`,
        links: { l: ['slideLayout', 'ppt/l.xml'], next: ['slide', 'ppt/z.xml'], n: ['notesSlide', 'ppt/n.xml'] },
      },
      'ppt/nm.xml': {
        text: `<p:notesMaster>${tree('')}${colorMap}</p:notesMaster>`,
        links: { t: ['theme', 'ppt/u.xml'] },
      },
      'ppt/u.xml': { text: '<a:theme name="notes"/>' },
      'ppt/n.xml': {
        text: `<p:notes>${tree(shape(2, 'Notes', '', '', words))}${masterMap}</p:notes>`,
        links: { nm: ['notesMaster', 'ppt/nm.xml'], s: ['slide', 'ppt/s.xml'], next: ['slide', 'ppt/z.xml'] },
      },
      'ppt/z.xml': {
        text: `<p:sld show="0">${tree('')}${masterMap}</p:sld>`,
        links: { l: ['slideLayout', 'ppt/l.xml'] },
      },
    }),
  );
