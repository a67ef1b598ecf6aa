/*
 * Checks the conversion of presentations by sending small packages to the binary and back and
 * looking at the parts that come out. presentationWith builds a package around the XML of one
 * slide, thereAndBack converts it both ways and returns a reader of parts by name, and the tests
 * compare the text or the relationships of those parts. The constants are fragments shared by
 * several tests, so a change to one reaches all that build on it.
 */
import { expect, it } from 'vitest';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { type MadePart, makePackage } from '../package/testing/makePackage.ts';
import { elementToText } from '../xml/XmlElement.ts';
import { readXml } from '../xml/XmlTreeReader.ts';
import { binaryToPptx, pptxToBinary } from './index.ts';

const tree = (content = ''): string =>
  `<p:spTree><p:nvGrpSpPr><p:cNvPr id="1" name=""/><p:cNvGrpSpPr/><p:nvPr/></p:nvGrpSpPr><p:grpSpPr/>${content}</p:spTree>`;
const common = (content = ''): string => `<p:cSld>${tree(content)}</p:cSld>`;
const masterMap = '<p:clrMapOvr><a:masterClrMapping/></p:clrMapOvr>';
/**
 * A value for more has to end with a space, as in 'id="300" ', or it runs into r:id.
 */
const link = (list: string, entry: string, id: string, more = ''): string =>
  `<p:${list}><p:${entry} ${more}r:id="${id}"/></p:${list}>`;

/** A presentation with one slide, a layout that is not the first, a master and notes. */
function presentationWith(
  slide: string,
  more: Readonly<Record<string, MadePart>> = {},
  files = {},
  links: NonNullable<MadePart['links']> = {},
): Uint8Array {
  // Links each extra part from the slide, with its path as the relationship id and its bare file
  // name as the type: ppt/comments1.xml gives comments, ppt/drawings/vmlDrawing1.vml gives
  // vmlDrawing. A slide can therefore point to such a part by writing its path as r:id.
  const slideLinks = Object.keys(more).map((name) => [name, [name.replace(/.*\/|\d*\..*/g, ''), name]] as const);
  // Parts in more are spread last and replace those of the same name here, even the presentation
  // itself.
  return makePackage(
    {
      'ppt/presentation.xml': {
        text: `<p:presentation firstSlideNum="3">${link('sldMasterIdLst', 'sldMasterId', 'm', 'id="2147483648" ')}${link('notesMasterIdLst', 'notesMasterId', 'n')}${link('sldIdLst', 'sldId', 's', 'id="300" ')}<p:sldSz cx="9144000" cy="6858000" type="screen4x3"/><p:notesSz cx="1" cy="2"/><p:extLst><p:ext uri="{1}"><p14:sectionLst><p14:sldId id="300"/><p14:sldId id="999"/></p14:sectionLst></p:ext></p:extLst></p:presentation>`,
        links: {
          m: ['slideMaster', 'ppt/m.xml'],
          n: ['notesMaster', 'ppt/n.xml'],
          s: ['slide', 'ppt/s.xml'],
        },
      },
      'ppt/m.xml': {
        text: `<p:sldMaster>${common()}<p:clrMap bg1="lt1" tx1="dk1"/><p:sldLayoutIdLst><p:sldLayoutId id="2147483649" r:id="a"/><p:sldLayoutId id="2147483650" r:id="b"/></p:sldLayoutIdLst></p:sldMaster>`,
        links: { a: ['slideLayout', 'ppt/a.xml'], b: ['slideLayout', 'ppt/b.xml'], t: ['theme', 'ppt/t.xml'] },
      },
      'ppt/a.xml': { text: `<p:sldLayout type="title">${common()}${masterMap}</p:sldLayout>` },
      'ppt/b.xml': { text: `<p:sldLayout type="blank">${common()}${masterMap}</p:sldLayout>` },
      'ppt/t.xml': { text: '<a:theme name="one"/>' },
      'ppt/u.xml': { text: '<a:theme name="two"/>' },
      'ppt/n.xml': {
        text: `<p:notesMaster>${common()}<p:clrMap bg1="lt1"/></p:notesMaster>`,
        links: { t: ['theme', 'ppt/u.xml'] },
      },
      'ppt/p.xml': { text: `<p:notes>${common()}${masterMap}</p:notes>` },
      'ppt/s.xml': {
        text: `<p:sld>${slide}</p:sld>`,
        links: {
          l: ['slideLayout', 'ppt/b.xml'],
          p: ['notesSlide', 'ppt/p.xml'],
          ...Object.fromEntries(slideLinks),
          ...links,
        },
      },
      ...more,
    },
    files,
  );
}

/**
 * The map carries media between the two conversions: the first writes into it and the second
 * fetches from it, so both must share one. A missing part reads as empty text, so that an
 * expectation about its text fails instead of the decoder.
 */
function thereAndBack(file: Uint8Array): (name: string) => string {
  const media = new Map<string, Uint8Array>();
  const log = (): void => undefined;
  const store = {
    has: (name: string) => media.has(name),
    write: (name: string, bytes: Uint8Array) => void media.set(name, bytes),
  };
  const result = ZipArchive.open(binaryToPptx(pptxToBinary(file, store, log), (name) => media.get(name), log))!;
  return (name) => new TextDecoder().decode(result.getFile(name) ?? new Uint8Array());
}

/**
 * Leaves the root tag out, so attributes on it, such as namespace declarations, do not count in a
 * comparison; only the children must agree.
 */
const rootText = (text: string): string => readXml(text)!.children.map(elementToText).join('');

const cell = (text: string, attributes = '', properties = '<a:tcPr/>'): string =>
  `<a:tc${attributes}><a:txBody><a:bodyPr/><a:lstStyle/><a:p><a:r><a:t>${text}</a:t></a:r></a:p></a:txBody>${properties}</a:tc>`;
/**
 * The first cell spans both columns and the second is the one it covers. The empty a:t is put in
 * its short form because the result is compared as exact text.
 */
const table = `<p:graphicFrame><p:nvGraphicFramePr><p:cNvPr id="4" name="t"/><p:cNvGraphicFramePr/><p:nvPr/></p:nvGraphicFramePr><p:xfrm><a:off x="1" y="2"/><a:ext cx="3" cy="4"/></p:xfrm><a:graphic><a:graphicData uri="http://schemas.openxmlformats.org/drawingml/2006/table"><a:tbl><a:tblPr firstRow="1" bandRow="1"><a:tableStyleId>{S}</a:tableStyleId></a:tblPr><a:tblGrid><a:gridCol w="914400"/><a:gridCol w="5"/></a:tblGrid><a:tr h="370840">${cell('a', ' gridSpan="2"', '<a:tcPr marL="7" anchor="ctr"><a:lnL w="12700"><a:noFill/></a:lnL><a:solidFill><a:srgbClr val="FF0000"/></a:solidFill></a:tcPr>')}${cell('', ' hMerge="1"').replace('<a:t></a:t>', '<a:t/>')}</a:tr></a:tbl></a:graphicData></a:graphic></p:graphicFrame>`;
/**
 * The lookarounds keep the a:graphic tags and replace only what is between them, so name, place
 * and size stay those of the table.
 */
const frameWith = (content: string, uri: string): string =>
  table.replace(/(?<=<a:graphic>).*(?=<\/a:graphic>)/, `<a:graphicData uri="${uri}">${content}</a:graphicData>`);
const background = '<p:bg><p:bgPr><a:solidFill><a:schemeClr val="bg2"/></a:solidFill></p:bgPr></p:bg>';
const fade = '<p:transition spd="slow" advTm="500"><p:push dir="u"/></p:transition>';
const timing = '<p:timing><p:tnLst><p:par><p:cTn id="1"/></p:par></p:tnLst></p:timing>';

// Each row gives the title, what stands before the colour map, what stands after it and, if it is
// not the master's, the map.
it.each([
  [
    'tables, a background, a transition and animations',
    common(table).replace('<p:cSld>', `<p:cSld>${background}`),
    fade + timing,
  ],
  ['a frame with what nobody here shows', common(frameWith('<own:ref at="1" xmlns:own="urn:own"/>', 'urn:x')), ''],
  ['a colour map of its own', common(), '', '<p:clrMapOvr><a:overrideClrMapping bg1="dk1" tx1="lt1"/></p:clrMapOvr>'],
])('a slide keeps %s', (_name, data, rest, map = masterMap) => {
  // The order is that of a slide: p:cSld, colour map, transition, timing. toBe compares the whole
  // text, so a child out of order fails as much as a lost one.
  const slide = data + map + rest;
  expect(rootText(thereAndBack(presentationWith(slide))('ppt/slides/slide1.xml'))).toBe(slide);
});

it('tells programs that know no newer charts to pass them over', () => {
  const name = 'ppt/chartEx1.xml';
  // The frame goes in without alternatives; those expected below come from the conversion.
  const chart = frameWith(`<cx:chart r:id="${name}"/>`, 'http://schemas.microsoft.com/office/drawing/2014/chartex');
  const slide = common(chart) + masterMap;
  const part = thereAndBack(
    presentationWith(slide, { [name]: { text: '<cx:chartSpace><cx:chart/></cx:chartSpace>' } }),
  );
  expect(part('ppt/slides/slide1.xml')).toMatch(
    /<mc:AlternateContent><mc:Choice [^>]*Requires="cx1"><p:graphicFrame>.*<cx:chart r:id/,
  );
});

// A share, a path from the root and a web address must all come out unchanged and marked as
// external.
it.each(['//host/share/a.docx', '/files/a.docx', 'https://a.b/c'])('a link to %s leads there', (address) => {
  const linked = cell('a').replace('<a:r>', '<a:r><a:rPr><a:hlinkClick r:id="x"/></a:rPr>');
  // The pattern starts at the first cell with attributes, because of the space behind a:tc, and
  // greedily runs to the last closing tag: one linked cell replaces both.
  const slide = common(table.replace(/<a:tc .*<\/a:tc>/, linked)) + masterMap;
  const part = thereAndBack(presentationWith(slide, {}, {}, { x: ['hyperlink', address] }));
  expect(part('ppt/slides/_rels/slide1.xml.rels')).toContain(`/hyperlink" Target="${address}" TargetMode="External"`);
});

it('offers the letters of equations in tables to programs that know none', () => {
  const equation = '<a14:m><m:oMath><m:r><m:t>x</m:t></m:r></m:oMath></a14:m>';
  const slide = common(table.replace(/<a:r>.*?<\/a:r>/, equation)) + masterMap;
  // The letter x must be there twice, as m:t in the choice for a14 and as a:t in the fallback.
  expect(thereAndBack(presentationWith(slide))('ppt/slides/slide1.xml')).toMatch(
    /<mc:Choice Requires="a14"><p:graphicFrame>.*<m:t>x<.*<mc:Fallback><p:graphicFrame>.*<a:t>x<.*<\/mc:AlternateContent>/s,
  );
});

it.each([
  ['<a:r><a:t>text</a:t></a:r>', 'm:oMath'],
  ['', 'm:oMathPara'],
])('an equation behind "%s" is a %s', (before, name) => {
  // The input is a bare m:oMath in both cases, so the m:oMathPara around an equation that stands
  // alone comes from the conversion.
  const equation = '<a14:m><m:oMath><m:r><m:t>x</m:t></m:r></m:oMath></a14:m>';
  const slide = common(table.replace(/<a:r>.*?<\/a:r>/, before + equation)) + masterMap;
  expect(thereAndBack(presentationWith(slide))('ppt/slides/slide1.xml')).toContain(`<a14:m><${name}>`);
});

it('joins slides, layouts, masters, themes and notes as they were', () => {
  const part = thereAndBack(presentationWith(common() + masterMap));
  // Gives the bare file names of the targets in the order of the relationships, so toEqual also
  // fixes their number and order.
  const links = (name: string): string[] =>
    [...part(name).matchAll(/Target="([^"]*)"/g)].map(([, target]) => target!.replace(/.*\//, ''));
  // The slide links ppt/b.xml, the second layout in the master's list, hence slideLayout2. The
  // type "blank" checked next shows that it is the same layout and not merely the same number.
  expect(links('ppt/slides/_rels/slide1.xml.rels')).toEqual(['slideLayout2.xml', 'notesSlide1.xml']);
  expect(part('ppt/slideLayouts/slideLayout2.xml')).toContain('type="blank"');
  expect(links('ppt/slideMasters/_rels/slideMaster1.xml.rels')).toEqual([
    'slideLayout1.xml',
    'slideLayout2.xml',
    'theme1.xml',
  ]);
  expect(links('ppt/notesMasters/_rels/notesMaster1.xml.rels')).toEqual(['theme2.xml']);
  expect(part('ppt/theme/theme2.xml')).toContain('name="two"');
  const main = part('ppt/presentation.xml');
  expect(main).toContain('firstSlideNum="3"');
  expect(main).toContain('<p:sldId id="300"');
  // A section names slides by their numbers: one that leads nowhere goes.
  expect(main.match(/<p14:sldId [^>]*>/g)).toEqual(['<p14:sldId id="300"/>']);
});

it('keeps comments with their threads, and the films that pictures play', () => {
  // Written just as decoding puts it together: authorId, dt and idx, then position, text and
  // extensions, the thread ahead of the kept data. The parent is author 0, which must not pass for
  // no parent.
  const comment =
    '<p:cm authorId="1" dt="2020-01-02T03:04:05" idx="2"><p:pos x="226" y="10"/><p:text>Why?</p:text><p:extLst><p:ext uri="{C676402C-5697-4E1C-873F-D02D1690AC5C}"><p15:threadingInfo timeZoneBias="-60"><p15:parentCm authorId="0" idx="1"/></p15:threadingInfo></p:ext><p:ext uri="{6B1F2A57-0C1D-4E38-9C5E-2B7A54D0A1C9}"><pv:data>done</pv:data></p:ext></p:extLst></p:cm>';
  const cut = '<p14:trim st="1500" end="250.5"/><p14:fade in="300"/>';
  // r:embed is the path of the film, as presentationWith uses paths for ids; a:videoFile reaches
  // the same part through the id older.
  const embedded = `<p:extLst><p:ext uri="{DAA4B4D4-6D71-4841-9C94-3DE7FCFB9230}"><p14:media r:embed="ppt/media/film.mp4">${cut}</p14:media></p:ext></p:extLst>`;
  const film = `<p:pic><p:nvPicPr><p:cNvPr id="9" name="f"/><p:cNvPicPr/><p:nvPr><a:videoFile r:link="older"/>${embedded}</p:nvPr></p:nvPicPr><p:blipFill/><p:spPr/></p:pic>`;
  const file = presentationWith(
    common(film) + masterMap,
    { 'ppt/comments1.xml': { text: `<p:cmLst>${comment}</p:cmLst>` }, 'ppt/media/film.mp4': { text: 'moving' } },
    {},
    { older: ['video', 'ppt/media/film.mp4'] },
  );
  const part = thereAndBack(file);
  expect(rootText(part('ppt/comments/comment1.xml'))).toBe(comment);
  expect(part('ppt/media/film.mp4')).toBe('moving');
  // Films are large: each is there once.
  expect(part('ppt/slides/_rels/slide1.xml.rels').match(/[^/]*\.mp4/g)).toEqual(['film.mp4', 'film.mp4']);
  expect(part('ppt/slides/slide1.xml')).toMatch(
    /<p:nvPr><a:videoFile r:link="[^"]+"\/><p:extLst><p:ext [^>]+><p14:media [^>]*r:embed="[^"]+"[^>]*><p14:trim st="1500" end="250.5"\/><p14:fade in="300"\/><\/p14:media><\/p:ext><\/p:extLst><\/p:nvPr>/,
  );
});

it('names nobody where the file wants it so', () => {
  // This replaces ppt/presentation.xml, so the presentation lists no slides and leads only to the
  // authors.
  const part = thereAndBack(
    presentationWith(common() + masterMap, {
      'ppt/presentation.xml': {
        text: '<p:presentation removePersonalInfoOnSave="1"/>',
        links: { a: ['commentAuthors', 'ppt/authors.xml'] },
      },
      'ppt/authors.xml': { text: '<p:cmAuthorLst><p:cmAuthor id="0" name="Ben" initials="B"/></p:cmAuthorLst>' },
    }),
  );
  // Name and initials change, but the id stays, since comments refer to their author by it.
  expect(rootText(part('ppt/commentAuthors.xml'))).toBe('<p:cmAuthor id="0" name="Author" initials="A"/>');
});

it('saves the picture of ink once, for those who draw the ink and those who show the picture', () => {
  const picture =
    '<p:pic><p:nvPicPr><p:cNvPr id="4" name="i"/><p:cNvPicPr/><p:nvPr/></p:nvPicPr><p:blipFill><a:blip r:embed="look"/></p:blipFill><p:spPr/></p:pic>';
  const ink = `<mc:AlternateContent><mc:Choice Requires="p14"><p:contentPart r:id="ink"/></mc:Choice><mc:Fallback>${picture}</mc:Fallback></mc:AlternateContent>`;
  const part = thereAndBack(
    presentationWith(
      common(ink) + masterMap,
      {},
      { 'ppt/media/look.png': new Uint8Array([1]), 'ppt/ink/ink1.xml': new TextEncoder().encode('<ink/>') },
      { look: ['image', 'ppt/media/look.png'], ink: ['customXml', 'ppt/ink/ink1.xml'] },
    ),
  );
  expect(part('ppt/slides/slide1.xml')).toContain('<p:contentPart ');
  // One entry means one relationship: a picture saved for the choice and again for the fallback
  // would be listed twice.
  expect(part('ppt/slides/_rels/slide1.xml.rels').match(/[^/]*\.png/g)).toEqual(['look.png']);
});

it('shows an embedded object by the picture that stands among the older drawings of the slide', () => {
  // The object has no p:pic, only a spid that names the second shape of the drawing. At 12700
  // units to the point, 127000 by 254000 is 10 by 20 points, the size of that shape.
  const object = `<p:graphicFrame><p:nvGraphicFramePr><p:cNvPr id="4" name="o"/><p:cNvGraphicFramePr/><p:nvPr/></p:nvGraphicFramePr><p:xfrm><a:off x="1" y="2"/><a:ext cx="127000" cy="254000"/></p:xfrm><a:graphic><a:graphicData uri="http://schemas.openxmlformats.org/presentationml/2006/ole"><p:oleObj spid="_x0000_s2" progId="Chart"><p:embed/></p:oleObj></a:graphicData></a:graphic></p:graphicFrame>`;
  const shape = (id: number): string =>
    `<v:shape id="_x0000_s${id}" style="position:absolute;width:10pt;height:20pt"><v:imagedata o:relid="picture${id}"/></v:shape>`;
  const picture = (id: number) => ['image', `ppt/media/${id}.png`] as const;
  const file = presentationWith(
    common(object) + masterMap,
    {
      'ppt/drawings/vmlDrawing1.vml': {
        text: `<xml>${shape(1)}${shape(2)}</xml>`,
        links: { picture1: picture(1), picture2: picture(2) },
      },
    },
    { 'ppt/media/1.png': new Uint8Array([1]), 'ppt/media/2.png': new Uint8Array([2]) },
  );
  const part = thereAndBack(file);
  // The frame's p:xfrm stands ahead of p:pic, so the a:ext matched here belongs to the picture,
  // which got its place from the frame.
  const embedded = /<p:pic>.*r:embed="(\w+)".*<a:ext cx="127000" cy="254000"\/>/.exec(
    part('ppt/slides/slide1.xml'),
  )?.[1];
  // The target must be picture 2, not the first in the drawing. Had the pattern above found
  // nothing, the id would read "undefined" and match no relationship.
  expect(part('ppt/slides/_rels/slide1.xml.rels')).toMatch(new RegExp(`Id="${embedded}"[^>]*Target="[^"]*2\\.png"`));
});
