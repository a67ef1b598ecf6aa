/*
 * Sends small pieces of XML through the converters and compares what comes back. Most tests go
 * through thereAndBack, which encodes an element into fresh memory, decodes those bytes into a new
 * element and gives its text. The comparison is of whole texts, so order, names and values must
 * all match. Where reading or writing changes something on purpose, the test expects the changed
 * text. The last test instead unpacks the workbook that is made for a chart and looks into its
 * parts.
 */
import { expect, it } from 'vitest';
import { CMemory } from '#pravik/common/base/memory/CMemory.ts';
import { FT_Stream2 } from '#pravik/common/base/memory/FT_Stream2.ts';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import type { Body } from '../binary/state.ts';
import { declareNamespaces } from '../xml/namespaces.ts';
import { elementToText, XmlElement } from '../xml/XmlElement.ts';
import { readXml } from '../xml/XmlTreeReader.ts';
import { dataWorkbook } from './charts/dataWorkbook.ts';
import { shapeTree } from './shapeTree.ts';
import { textParagraphProperties, textRunProperties } from './text.ts';
import { theme } from './theme.ts';

/**
 * The declarations of the three prefixes as one string of attributes, ready to stand within an
 * opening tag.
 */
const declared = Object.entries(declareNamespaces('a', 'p', 'r'))
  .map(([name, uri]) => `${name}="${uri}"`)
  .join(' ');

/** An element after it was a record. Addresses and pictures keep the ids of their relationships as names. */
function thereAndBack(body: Body, text: string): string {
  // The pattern takes the bracket and name of the root, and the declarations go in right after
  // them: a:rPr with spc="12pt" gets them before its spc. The text must begin with its root
  // element, as nothing matches after leading blanks.
  const element = readXml(text.replace(/^<[\w:]+/, `$& ${declared}`))!;
  const memory = new CMemory();
  // Ids pass unchanged in both directions, so r1 in the source is r1 again in the result.
  const same = (id: string): string => id;
  // Stands for each lookup that finds nothing. No slide is found on either side, which the test of
  // a link to a lost slide needs.
  const nothing = (): undefined => undefined;
  body.encode(
    {
      memory,
      part: {
        open: nothing,
        isEmpty: true,
        // No relationships and nothing kept unread: a test has only the element that it gives.
        idsOf: () => [],
        target: same,
        slide: nothing,
        picture: same,
        keep: same,
        keepUnread: () => [],
        take: nothing,
      },
    },
    element,
  );
  // Only the name is taken over. Attributes and children must come out of the bytes, and the added
  // declarations are not in the expected texts.
  const result = new XmlElement(element.name);
  // The memory was new, so its position after encoding is also the length of the record, which
  // decode gets below.
  const stream = new FT_Stream2(memory.GetData());
  body.decode(
    {
      stream,
      part: {
        isOfWorkbook: true,
        add: () => '',
        link: same,
        slide: nothing,
        // An attribute as name and value, which the image field in fills.ts sets on the element as
        // it is.
        picture: (id) => ['r:embed', id],
        media: (link) => ({ link }),
        workbook: nothing,
        kept: same,
        readKept: nothing,
        offer: ({ name }) => name,
      },
    },
    memory.pos,
    result,
  );
  return elementToText(result);
}

/**
 * The part that drawings begin with. Its id and name are the same everywhere, as these tests
 * compare drawings by their content and order.
 */
const nonVisual = (name: string, locks: string): string =>
  `<p:nv${name}Pr><p:cNvPr id="2" name="x"/>${locks}<p:nvPr/></p:nv${name}Pr>`;
/**
 * The preset geometry is all that tells one of these shapes from another, so a changed order shows
 * in the text.
 */
const shape = (id: string): string =>
  `<p:sp>${nonVisual('Sp', '<p:cNvSpPr/>')}<p:spPr><a:prstGeom prst="${id}"/></p:spPr></p:sp>`;
/**
 * The stretch is given here already. Without it decoding would add one, and the text would not
 * come back the same.
 */
const picture = `<p:pic>${nonVisual('Pic', '<p:cNvPicPr><a:picLocks noChangeAspect="1"/></p:cNvPicPr>')}<p:blipFill><a:blip r:embed="r1"><a:alphaModFix amt="50000"/></a:blip><a:srcRect l="10000"/><a:stretch><a:fillRect/></a:stretch></p:blipFill><p:spPr/></p:pic>`;
/**
 * One paragraph that mixes runs, a break and a field, to see that different kinds of children keep
 * their order too.
 */
const text =
  '<p:txBody><a:bodyPr wrap="none"><a:normAutofit fontScale="90000"/></a:bodyPr><a:lstStyle><a:lvl1pPr algn="ctr"><a:defRPr sz="1800"/></a:lvl1pPr></a:lstStyle><a:p><a:pPr marL="342900" indent="-342900"><a:lnSpc><a:spcPct val="90000"/></a:lnSpc><a:buClr><a:srgbClr val="FF0000"/></a:buClr><a:buFont typeface="Arial"/><a:buAutoNum type="arabicPeriod" startAt="3"/></a:pPr><a:r><a:rPr lang="en-GB" b="1"><a:solidFill><a:schemeClr val="tx1"/></a:solidFill><a:latin typeface="+mn-lt"/><a:hlinkClick tooltip="t" r:id="r2"/></a:rPr><a:t>one</a:t></a:r><a:br/><a:fld id="{1}" type="slidenum"><a:t>2</a:t></a:fld><a:r><a:t>three</a:t></a:r><a:endParaRPr sz="1200"/></a:p></p:txBody>';

it.each([
  ['the order of different drawings', shape('rect') + picture + shape('ellipse')],
  [
    'text with bullets, fields and links',
    `<p:sp><p:nvSpPr><p:cNvPr id="1" name="t"/><p:cNvSpPr txBox="1"/><p:nvPr><p:ph type="body" idx="1"/></p:nvPr></p:nvSpPr><p:spPr/>${text}</p:sp>`,
  ],
  [
    'connectors with what they join',
    `<p:cxnSp>${nonVisual('CxnSp', '<p:cNvCxnSpPr><a:stCxn id="4" idx="0"/><a:endCxn id="5" idx="2"/></p:cNvCxnSpPr>')}<p:spPr><a:ln w="9525"/></p:spPr></p:cxnSp>`,
  ],
])('keeps %s', (_name, members) => {
  // The body under test is that of a group, so the members are put into one, with the headers that
  // a group has.
  const tree = `<p:grpSp>${nonVisual('GrpSp', '<p:cNvGrpSpPr/>')}<p:grpSpPr/>${members}</p:grpSp>`;
  expect(thereAndBack(shapeTree('p').group, tree)).toBe(tree);
});

// The one change expected is the added stretch: the crop itself must stay as it was.
it('a cropped picture says that it fills its frame', () => {
  const cropped = '<a:blipFill><a:blip r:embed="r1"/><a:srcRect l="10000"/></a:blipFill>';
  const spPr = (fill: string): string => `<p:sp>${nonVisual('Sp', '<p:cNvSpPr/>')}<p:spPr>${fill}</p:spPr></p:sp>`;
  const tree = (fill: string): string =>
    `<p:grpSp>${nonVisual('GrpSp', '<p:cNvGrpSpPr/>')}<p:grpSpPr/>${spPr(fill)}</p:grpSp>`;
  const told = cropped.replace('</a:blipFill>', '<a:stretch><a:fillRect/></a:stretch></a:blipFill>');
  expect(thereAndBack(shapeTree('p').group, tree(cropped))).toBe(tree(told));
});

// A bare number is in hundredths of a point already. With a unit it is converted: 12pt is 12 × 100
// = 1200, and 0.5in is 36 points, so 3600.
it.each([
  ['-150', '-150'],
  ['12pt', '1200'],
  ['0.5in', '3600'],
])('reads the letter spacing %s as %s hundredths of a point', (spacing, hundredths) => {
  expect(thereAndBack(textRunProperties, `<a:rPr spc="${spacing}"/>`)).toBe(`<a:rPr spc="${hundredths}"/>`);
});

it('a link to a slide that has gone leads nowhere', () => {
  const link = (id: string, action: string): string =>
    `<a:rPr><a:hlinkClick action="ppaction://${action}" r:id="${id}"/></a:rPr>`;
  // Both attributes change: the id is left empty and the action becomes noaction, but the link
  // element stays.
  expect(thereAndBack(textRunProperties, link('slide9.xml', 'hlinksldjump'))).toBe(link('', 'noaction'));
});

it('texts that stand out of their frame begin at its edge in files', () => {
  // Negative margins become 0, while a negative indent is kept.
  const made = thereAndBack(textParagraphProperties, '<a:pPr marL="-7" marR="-7" indent="-7"/>');
  expect(made).toBe('<a:pPr marL="0" marR="0" indent="-7"/>');
});

it('keeps a theme', () => {
  const fill = '<a:solidFill><a:schemeClr val="phClr"><a:tint val="50000"/></a:schemeClr></a:solidFill>';
  const fonts =
    '<a:latin typeface="Cambria"/><a:ea typeface=""/><a:cs typeface=""/><a:font script="Jpan" typeface="MS"/>';
  // Only two colours of the scheme are given, and both must come back without the others being
  // made up.
  const whole = `<a:theme name="Office"><a:themeElements><a:clrScheme name="c"><a:dk1><a:sysClr val="windowText" lastClr="000000"/></a:dk1><a:accent6><a:srgbClr val="F79646"/></a:accent6></a:clrScheme><a:fontScheme name="f"><a:majorFont>${fonts}</a:majorFont><a:minorFont>${fonts}</a:minorFont></a:fontScheme><a:fmtScheme name="s"><a:fillStyleLst>${fill}<a:noFill/></a:fillStyleLst><a:lnStyleLst><a:ln w="9525">${fill}</a:ln></a:lnStyleLst><a:effectStyleLst><a:effectStyle><a:effectLst/></a:effectStyle></a:effectStyleLst><a:bgFillStyleLst>${fill}</a:bgFillStyleLst></a:fmtScheme></a:themeElements><a:extraClrSchemeLst/></a:theme>`;
  expect(thereAndBack(theme, whole)).toBe(whole);
});

it('a chart brings the cells along that its formulas name, with the formats of their numbers', () => {
  // The idx counts from 0 within the range of the formula: in $A$2:$A$3, idx 1 is A3.
  const point = (idx: number, value: string): string => `<c:pt idx="${idx}"><c:v>${value}</c:v></c:pt>`;
  const reference = (kind: string, formula: string, points: string): string =>
    `<c:${kind}Ref><c:f>${formula}</c:f><c:${kind}Cache>${points}</c:${kind}Cache></c:${kind}Ref>`;
  // The numbers have a value for idx 1 only, so 5 belongs in B3. The quotes around the sheet name
  // are part of the formula, not of the name.
  const chart = readXml(
    `<c:chartSpace xmlns:c="http://schemas.openxmlformats.org/drawingml/2006/chart">${reference('str', "'My data'!$A$2:$A$3", point(0, 'a') + point(1, 'b long name'))}${reference('num', "'My data'!$B$2:$B$3", `<c:formatCode>0.0%</c:formatCode>${point(1, '5')}`)}</c:chartSpace>`,
  );
  const file = ZipArchive.open(dataWorkbook(chart!)!)!;
  const text = (name: string): string => new TextDecoder().decode(file.getFile(name)!);
  expect(text('xl/workbook.xml')).toContain('name="My data"');
  // Column A is to be 13 wide with a longest text of 11 characters. The s="1" points to the second
  // cell format, as these count from 0.
  expect(text('xl/worksheets/sheet1.xml')).toMatch(
    /<col [^>]*max="1"[^>]*width="13".*<c r="A2".*>a<.*<c r="A3".*>b long name<.*<c r="B3" s="1"><v>5</,
  );
  // Format ids from 164 on are those a workbook defines itself. The two cell formats are the plain
  // one and the one for percentages.
  expect(text('xl/styles.xml')).toMatch(/numFmtId="164" formatCode="0.0%".*<cellXfs count="2">.*numFmtId="164"/);
  // A chart without formulas has no cells to bring, so there is no workbook at all.
  expect(dataWorkbook(new XmlElement('c:chartSpace'))).toBeNull();
});
