/*
 * Converts small presentations with odpToPackage and checks the XML that comes out. Tests usually
 * hand the markup of pages and styles to open(), which wraps, zips and converts it and gives back
 * a reader for the parts under ppt/. Tests that need media in automatic styles, embedded objects
 * or settings build their archive with makeOdf directly. Expectations are patterns over the
 * written text, so the order of elements and attributes and the numbers of parts count as much as
 * the values.
 */
import { expect, it } from 'vitest';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { encodePng } from '../../pictures/png.ts';
import { makeOdf, odfPart } from '../testing/makeOdf.ts';
import { odpToPackage } from './index.ts';

/**
 * odfPart declares neither of these two prefixes, so markup that uses them has to bring the
 * declarations along on its own element.
 */
const spaces =
  'xmlns:anim="urn:oasis:names:tc:opendocument:xmlns:animation:1.0" xmlns:smil="urn:oasis:names:tc:opendocument:xmlns:smil-compatible:1.0"';

/**
 * Converts once and returns a reader, so a test can compare several parts of the same result, such
 * as a slide and its relationships. The extra files are spread last: one named content.xml or
 * styles.xml would replace the part made here.
 */
function open(pages: string, styles = '', files: Record<string, Uint8Array> = {}): (name: string) => string {
  const content = `<office:body><office:presentation>${pages}</office:presentation></office:body>`;
  const pack = ZipArchive.open(
    odpToPackage(makeOdf({ 'content.xml': odfPart(content), 'styles.xml': odfPart(styles), ...files }), () => {}),
  )!;
  return (name) => new TextDecoder().decode(pack.getFile(`ppt/${name}`)!);
}
/**
 * Sixteen bytes are 4 × 4 points with one channel each.
 */
const png = encodePng({ width: 4, height: 4, channels: 1, colors: new Uint8Array(16) });
/**
 * One inch is 914400 of the units in the output, so half of this frame is the 457200 that the
 * table test expects.
 */
const size = 'svg:width="1in" svg:height="1in"';
/**
 * The paragraph has an id of its own, "p" and the id of the shape: an effect can aim at the shape
 * "b" or at its paragraph "pb".
 */
const shape = (id: string, x: number, more = ''): string =>
  `<draw:rect draw:id="${id}" svg:x="${x}in" svg:y="0in" ${size}>${more}<text:p xml:id="p${id}">${id}</text:p></draw:rect>`;

it('keeps groups, and connections with what they hold on to', () => {
  // Rectangles count their connection points clockwise from the top in the file, and the other way
  // round in the output. The right side is 1 here and 3 there, the left side 3 here and 1 there.
  const way = (type: string): string =>
    `<draw:connector ${type} svg:x1="1in" svg:y1="0.5in" svg:x2="4in" svg:y2="0.5in" draw:start-shape="a" draw:start-glue-point="1" draw:end-shape="c" draw:end-glue-point="3"/>`;
  const slide = open(
    `<draw:page><draw:g>${shape('a', 0)}${shape('b', 2)}</draw:g>${way('draw:type="line"')}${shape('c', 4)}</draw:page>`,
  )('slides/slide1.xml');
  // The shapes of the group begin at 0 and 2 inches and are 1 inch wide, so together they span 3 ×
  // 914400 = 2743200.
  expect(slide).toMatch(/<p:grpSp>.*<a:chExt cx="2743200" cy="914400"\/>.*<p:sp>.*<p:sp>.*<\/p:grpSp><p:cxnSp>/);
  // The id of the last shape is read from the output. The inner lookahead lets no other p:cNvPr in
  // between, or the match would begin at the first shape and give its id for the letter c.
  const [, c] = /<p:cNvPr id="(\d+)"[^>]*>(?:(?!<p:cNvPr).)*<a:t>c</.exec(slide)!;
  expect(slide).toContain(`<a:stCxn id="3" idx="3"/><a:endCxn id="${c}" idx="1"/>`);
});

it('shows letters of an automatic colour, whatever stands beside it, and lets the ground through where a colour says so', () => {
  const look = (name: string, color: string, opacity: string): string =>
    `<style:style style:name="${name}" style:family="text"><style:text-properties ${color} loext:opacity="${opacity}"/></style:style>`;
  // An opacity of 0% beside an automatic colour must not make the letters vanish, while 40% beside
  // a colour of its own does count.
  const looks = look('Plain', 'style:use-window-font-color="true"', '0%') + look('Pale', 'fo:color="#ff0000"', '40%');
  const words = ['Plain', 'Pale'].map((name) => `<text:span text:style-name="${name}">${name}</text:span>`).join('');
  const slide = open(
    `<draw:page><draw:rect ${size}><text:p>${words}</text:p></draw:rect></draw:page>`,
    `<office:styles>${looks}</office:styles>`,
  )('slides/slide1.xml');
  // The first part can't run across an a:t, which keeps each colour with the letters of its own
  // run. The alpha is optional: it stays undefined where the colour has no child.
  const letters = [
    ...slide.matchAll(/<a:rPr(?:(?!<a:t>).)*?<a:srgbClr val="(\w+)"(?:><a:alpha val="(\d+)")?.*?<a:t>(\w+)/g),
  ];
  expect(letters.map(([, ...found]) => found)).toEqual([
    ['000000', undefined, 'Plain'],
    ['FF0000', '40000', 'Pale'],
  ]);
});

it('lets shapes and paragraphs come by clicks, and leads to other slides', () => {
  // Each effect sits in three nested anim:par elements, the outermost of which waits for the next
  // click. It makes its target visible and moves it at the same time.
  const effect = (target: string): string =>
    `<anim:par smil:begin="next"><anim:par smil:begin="0s"><anim:par presentation:node-type="on-click" presentation:preset-class="entrance" presentation:preset-id="ooo-entrance-split" presentation:preset-sub-type="vertical-in"><anim:set smil:targetElement="${target}" smil:attributeName="visibility" smil:to="visible"/><anim:animate smil:targetElement="${target}" smil:attributeName="x" smil:values="0-width/2;x" smil:keyTimes="0;1"/></anim:par></anim:par></anim:par>`;
  const timing = `<anim:par ${spaces} presentation:node-type="timing-root"><anim:seq presentation:node-type="main-sequence">${effect('a')}${effect('pb')}</anim:seq></anim:par>`;
  const jump =
    '<office:event-listeners><presentation:event-listener presentation:action="show" xlink:href="#two"/></office:event-listeners>';
  const part = open(
    `<draw:page draw:name="one">${shape('a', 0, jump)}${shape('b', 2)}${timing}</draw:page><draw:page draw:name="two"/>`,
  );
  const slide = part('slides/slide1.xml');
  // The split entrance has to come out as preset 16, and its vertical-in variant as subtype 21.
  expect(slide).toContain('presetID="16" presetClass="entr" presetSubtype="21"');
  // One effect names its target several times, so the Set leaves each target once. The paragraph
  // is addressed as its shape and a range of paragraphs, here from 0 to 0. The pattern takes ids
  // of one digit only.
  expect([...new Set(slide.match(/<p:spTgt spid="\d"(\/>|><p:txEl><p:pRg st="0" end="0"\/>)/g))]).toEqual([
    '<p:spTgt spid="2"/>',
    '<p:spTgt spid="3"><p:txEl><p:pRg st="0" end="0"/>',
  ]);
  // Names in the formulas are translated: "0-width/2" becomes "0-#ppt_w/2" and "x" becomes
  // "#ppt_x". The first key time, 0, is the tm of the first value.
  expect(slide).toMatch(/<p:tav tm="0"><p:val><p:strVal val="0-#ppt_w\/2"\/>.*<p:strVal val="#ppt_x"\/>/);
  // The slide holds just a relationship id. Where the click leads is seen in the .rels part, where
  // the same id has to name the second slide.
  const [, id] = /<a:hlinkClick r:id="(\w+)" action="ppaction:\/\/hlinksldjump"\/>/.exec(slide)!;
  expect(part('slides/_rels/slide1.xml.rels')).toMatch(new RegExp(`Id="${id}"[^>]*slide2\\.xml`));
});

it('words lead to the next slide', () => {
  // The address is an action rather than a place, so its jump has to arrive in the action
  // attribute.
  const words = '<text:p><text:a xlink:href="#action?jump=nextslide">on</text:a></text:p>';
  const part = open(`<draw:page><draw:frame ${size}><draw:text-box>${words}</draw:text-box></draw:frame></draw:page>`);
  expect(part('slides/slide1.xml')).toContain('action="ppaction://hlinkshowjump?jump=nextslide"');
});

it('lets titles follow their master, and keeps what is different about them', () => {
  // The additional attributes are used for the parent style, through which "own" inherits from
  // "M-title" and differs in its size alone.
  const look = (name: string, points: number, more = ''): string =>
    `<style:style style:name="${name}" style:family="presentation" ${more}><style:text-properties fo:font-size="${points}pt"/></style:style>`;
  const title = (text: string, style: string): string =>
    `<draw:frame presentation:style-name="${style}" presentation:class="title" ${size}><draw:text-box><text:p>${text}</text:p></draw:text-box></draw:frame>`;
  const page = (text: string, style: string): string =>
    `<draw:page draw:master-page-name="M">${title(text, style)}</draw:page>`;
  const part = open(
    page('as usual', 'M-title') + page('small', 'own'),
    `<office:styles>${look('M-title', 44)}${look('own', 20, 'style:parent-style-name="M-title"')}</office:styles><office:master-styles><style:master-page style:name="M">${title('', 'M-title')}</style:master-page></office:master-styles>`,
  );
  // The 44 points equal those of the master's title, so leaveToMaster takes the size away. The
  // a:rPr itself stays, without attributes.
  expect(part('slides/slide1.xml')).toContain('<a:r><a:rPr/><a:t>as usual<');
  // Sizes are written in hundredths of a point: 20pt differ from the 44pt of the master and stay
  // as 2000.
  expect(part('slides/slide2.xml')).toContain('<a:r><a:rPr sz="2000"/><a:t>small<');
});

it('gives the columns and rows of a table that says no widths the room of its frame', () => {
  const cell = '<table:table-cell table:number-columns-repeated="2"><text:p>c</text:p></table:table-cell>';
  const rows = `<table:table-row table:number-rows-repeated="2">${cell}</table:table-row>`;
  // The second round declares no columns at all, so their number has to come from the cells of the
  // rows.
  for (const columns of ['<table:table-column table:number-columns-repeated="2"/>', '']) {
    const slide = open(
      `<draw:page><draw:frame ${size}><table:table>${columns}${rows}</table:table></draw:frame></draw:page>`,
    )('slides/slide1.xml');
    // Two columns and two rows share a frame of one inch each way: 914400 / 2 = 457200.
    expect(slide.match(/<a:gridCol [^>]*>|<a:tr [^>]*>/g)).toEqual([
      ...Array(2).fill('<a:gridCol w="457200"/>'),
      ...Array(2).fill('<a:tr h="457200">'),
    ]);
  }
});

it('takes words that no table knows for what they are', () => {
  // Both words are names that every plain object inherits, so a careless lookup in a table would
  // find something that is no transition. The type has to count as unknown, for which transitionOf
  // writes a fade.
  const look = `<style:drawing-page-properties ${spaces} smil:type="__proto__" smil:subtype="constructor"/>`;
  const part = open(
    '<draw:page draw:style-name="a"/>',
    `<office:styles><style:style style:name="a" style:family="drawing-page">${look}</style:style></office:styles>`,
  );
  expect(part('slides/slide1.xml')).toContain('<p:fade/>');
});

it('shows formulas as large as their frames', () => {
  const item = (name: string, value: number): string =>
    `<config:config-item config:name="${name}">${value}</config:config-item>`;
  // The settings next to the object tell how large the formula was laid out, which its frame is
  // then compared with.
  const file = makeOdf({
    'content.xml': odfPart(
      `<office:body><office:presentation><draw:page><draw:frame ${size}><draw:object xlink:href="./Object 1"/></draw:frame></draw:page></office:presentation></office:body>`,
    ),
    'Object 1/content.xml': '<math><mfrac><mi>a</mi><mi>b</mi></mfrac></math>',
    'Object 1/settings.xml': odfPart(item('BaseFontHeight', 12) + item('ViewAreaHeight', 1270)),
  });
  const slide = new TextDecoder().decode(
    ZipArchive.open(odpToPackage(file, () => {}))!.getFile('ppt/slides/slide1.xml')!,
  );
  // A view of 1270 hundredths of a millimetre is half an inch high, and the frame is one inch. The
  // letters of 12 points double to 24, written as 2400.
  expect(slide).toMatch(/<a14:m>.*<m:num><m:r><a:rPr sz="2400">.*<m:t [^>]*>a</);
});

it('plays its films, without the outline that drawings usually have', () => {
  const frame = `<draw:frame ${size} draw:style-name="f"><draw:plugin xlink:href="Media/a.mp4"/></draw:frame>`;
  // The style asks for a solid stroke, and still the film has to end up with a:noFill in its a:ln.
  const content = odfPart(
    `<office:automatic-styles><style:style style:name="f" style:family="graphic"><style:graphic-properties draw:stroke="solid"/></style:style></office:automatic-styles><office:body><office:presentation><draw:page>${frame}</draw:page></office:presentation></office:body>`,
  );
  // Three bytes are enough, as the film is to be carried over unchanged and not decoded.
  const film = Uint8Array.of(1, 2, 3);
  const pack = ZipArchive.open(odpToPackage(makeOdf({ 'content.xml': content, 'Media/a.mp4': film }), () => {}))!;
  expect(pack.getFile('ppt/media/media1.mp4')).toEqual(film);
  // The film is named twice, by a link in a:videoFile and embedded in p14:media, and the picture
  // needs an image to show as well.
  expect(new TextDecoder().decode(pack.getFile('ppt/slides/slide1.xml')!)).toMatch(
    /<p:pic>.*<a:videoFile r:link="\w+"\/>.*<p14:media r:embed="\w+"\/>.*<a:blip r:embed=.*<a:ln><a:noFill\/>/,
  );
});

it('plays the sounds of clicks and of new slides', () => {
  const sound = '<presentation:sound xlink:href="Media/a.wav"/>';
  const click = `<office:event-listeners><presentation:event-listener presentation:action="sound">${sound}</presentation:event-listener></office:event-listeners>`;
  // The same sound belongs to the click on the shape and, through the style of the page, to the
  // coming of the slide.
  const content = odfPart(
    `<office:automatic-styles><style:style style:name="p" style:family="drawing-page"><style:drawing-page-properties>${sound}</style:drawing-page-properties></style:style></office:automatic-styles><office:body><office:presentation><draw:page draw:style-name="p">${shape('a', 0, click)}</draw:page></office:presentation></office:body>`,
  );
  const file = makeOdf({ 'content.xml': content, 'Media/a.wav': Uint8Array.of(1, 2, 3) });
  const pack = ZipArchive.open(odpToPackage(file, () => {}))!;
  const slide = new TextDecoder().decode(pack.getFile('ppt/slides/slide1.xml')!);
  const [, id] = /<a:hlinkClick [^>]*><a:snd r:embed="(\w+)" name="a.wav"\/>/.exec(slide)!;
  // The id found at the click is expected again in the transition: both uses share one
  // relationship and one media file.
  expect(slide).toContain(`<p:transition><p:sndAc><p:stSnd><p:snd r:embed="${id}" name="a.wav"/>`);
  expect(new TextDecoder().decode(pack.getFile('ppt/slides/_rels/slide1.xml.rels')!)).toMatch(
    new RegExp(`Id="${id}"[^>]*audio"[^>]*media1\\.wav`),
  );
});

it('offers the places of its master for new slides', () => {
  const frame = (kind: string): string =>
    `<draw:frame presentation:class="${kind}" svg:x="0in" svg:y="0in" ${size}><draw:text-box/></draw:frame>`;
  const title =
    '<style:style style:name="M-title" style:family="presentation"><style:text-properties fo:font-size="40pt"/></style:style>';
  const part = open(
    `<draw:page draw:master-page-name="M">${frame('title')}</draw:page>`,
    `<office:styles>${title}</office:styles><office:master-styles><style:master-page style:name="M">${frame('title')}${frame('outline')}</style:master-page></office:master-styles>`,
  );
  expect(part('slideMasters/slideMaster1.xml')).toMatch(/<p:titleStyle><a:lvl1pPr .*<a:defRPr sz="4000"/);
  // Collects the kinds of placeholders of each layout in the order in which they are written.
  const kinds = [1, 2, 3, 4].map((number) =>
    Array.from(part(`slideLayouts/slideLayout${number}.xml`).matchAll(/<p:ph type="(\w+)"/g), ([, type]) => type).join(
      ' ',
    ),
  );
  // The outline of the master comes out as "body", and the fourth layout has no placeholders,
  // which gives an empty text.
  expect(kinds).toEqual(['title subTitle', 'title body', 'title', '']);
  // The slide has a title and nothing else, which fits the third layout.
  expect(part('slides/_rels/slide1.xml.rels')).toContain('slideLayout3.xml');
});

it('tells what files say of shapes, text and effects', () => {
  // Among these, shrink-to-fit has to count although fit-to-size is false, and the double type of
  // the line through the text although its style is solid.
  const looks = `<office:automatic-styles><style:style style:name="G" style:family="graphic"><style:graphic-properties draw:textarea-vertical-align="top" draw:fit-to-size="false" style:shrink-to-fit="true" svg:stroke-linecap="round"/><style:paragraph-properties><style:tab-stops><style:tab-stop style:position="1in"/></style:tab-stops></style:paragraph-properties><style:text-properties fo:language="de" fo:country="CH" style:text-underline-style="wave" style:text-line-through-style="solid" style:text-line-through-type="double"/></style:style></office:automatic-styles>`;
  // The turn is by 90 degrees. In 60000ths of a degree that is 5400000, and two repetitions are
  // written in thousandths as 2000.
  const turn = `<anim:par ${spaces}><anim:seq presentation:node-type="main-sequence"><anim:par><anim:par><anim:par smil:repeatCount="2"><anim:animateTransform smil:targetElement="a" svg:type="rotate" smil:by="90"/></anim:par></anim:par></anim:par></anim:seq></anim:par>`;
  // A text as pattern replaces just its first occurrence, here the opening tag.
  const rect = shape('a', 0).replace('<draw:rect', '<draw:rect draw:style-name="G"');
  // The custom show lists its pages by their draw:name, so the page has to be called "one" for the
  // show to find it.
  const content = `${looks}<office:body><office:presentation><draw:page draw:name="one">${rect}${turn}</draw:page><presentation:settings presentation:endless="true"><presentation:show presentation:name="Short" presentation:pages="one"/></presentation:settings></office:presentation></office:body>`;
  const pack = ZipArchive.open(odpToPackage(makeOdf({ 'content.xml': odfPart(content) }), () => {}))!;
  const part = (name: string): string => new TextDecoder().decode(pack.getFile(`ppt/${name}.xml`)!);
  const slide = part('slides/slide1');
  expect(slide).toMatch(
    /<a:ln [^>]*cap="rnd".*<a:bodyPr [^>]*anchor="t".*<a:normAutofit\/>.*<a:tab pos="914400" algn="l"\/>/,
  );
  expect(slide).toMatch(/<a:rPr lang="de-CH" [^>]*u="wavy" strike="dblStrike"/);
  expect(slide).toMatch(/repeatCount="2000".*<p:animRot by="5400000">/);
  expect(part('presentation')).toMatch(/<p:custShow name="Short" id="0"><p:sldLst><p:sld r:id="\w+"\/>/);
  expect(part('presProps')).toContain('loop="1"');
});

it('keeps what somebody has written on a picture, in the picture', () => {
  // The first picture has no text and has to stay a p:pic. Only the second one holds a paragraph.
  const frame = (text: string): string =>
    `<draw:frame ${size}><draw:image xlink:href="a.png"/></draw:frame><draw:frame ${size}><draw:image xlink:href="a.png"><text:p>${text}</text:p></draw:image></draw:frame>`;
  const slide = open(`<draw:page>${frame('Here')}</draw:page>`, '', { 'a.png': png })('slides/slide1.xml');
  expect(slide).toMatch(/<p:pic>.*<\/p:pic><p:sp>.*<a:blipFill><a:blip r:embed=.*<a:t>Here<\/a:t>/);
  // An empty paragraph is no writing: both frames remain pictures then.
  expect(open(`<draw:page>${frame('')}</draw:page>`, '', { 'a.png': png })('slides/slide1.xml')).not.toContain(
    '<p:sp>',
  );
});

it('bends letters that are a shape, and gives them its fill', () => {
  const bent = '<draw:enhanced-geometry draw:text-path="true" draw:type="mso-spt157"/>';
  const slide = open(
    `<draw:page><draw:custom-shape ${size}><text:p>Hi</text:p>${bent}</draw:custom-shape></draw:page>`,
  );
  // The file names no fill, so 99CCFF is the one that shapes have without saying so. It has to
  // move to the letters, while the shape behind them loses both fill and outline.
  expect(slide('slides/slide1.xml')).toMatch(
    /<a:noFill\/><a:ln><a:noFill\/><\/a:ln>.*wrap="none".*<a:prstTxWarp prst="textWave2">.*<a:rPr [^>]*sz="5750"[^>]*><a:solidFill><a:srgbClr val="99CCFF"/,
  );
});

it('begins texts at the edges of their boxes, unless the file has room for it', () => {
  const box = (kind: string): string =>
    `<draw:frame ${kind} ${size}><draw:text-box><text:p>a</text:p></draw:text-box></draw:frame>`;
  const slide = open(`<draw:page>${box('presentation:class="subtitle"')}${box('')}</draw:page>`)('slides/slide1.xml');
  // The lookbehind picks the left inset of each box. Neither frame states a padding, so both have
  // to write 0 explicitly.
  expect(slide.match(/(?<=lIns=")\d+/g)).toEqual(['0', '0']);
});
