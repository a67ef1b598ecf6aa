/*
 * Builds small presentation packages in memory, reads them through the binary form into a
 * CPresentation, edits some of them there, and checks the XML that comes out when they are saved
 * again. Data runs from openSlides, which wraps the markup under test in a fixed package of three
 * slides, to saved, which writes the model back and gives out single parts as text. Expectations
 * are mostly strings or patterns on that text, so the order of elements and attributes often
 * matters. Opening a presentation also replaces the global history, so edits and undo belong to
 * the one opened last.
 */
import { beforeAll, expect, test } from 'vitest';
import { makePackage } from '#converter/package/testing/makePackage.ts';
import { binaryToPptx, pptxToBinary } from '#converter/pptx/index.ts';
import { BinaryFileWriter as SpreadsheetWriter } from '#pravik/cell/binary/BinaryFileWriter.ts';
import { Workbook } from '#pravik/cell/workbook/Workbook.ts';
import { text_fit_No } from '#pravik/common/base/codes/binary/presentationBinary.ts';
import { fontslot_EastAsia } from '#pravik/common/base/codes/fontSlots.ts';
import { setHistory } from '#pravik/common/base/globals.ts';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import type { CChartSpace } from '#pravik/common/charts/model/CChartSpace.ts';
import { CreateNoFillUniFill, CreateSolidFillRGB } from '#pravik/common/format/fills/createFill.ts';
import { GetFontSlotByTextPr } from '#pravik/common/formatting/text/GetFontSlotByTextPr.ts';
import { CHistory } from '#pravik/common/history/CHistory.ts';
import type { CGraphicFrame } from '#pravik/common/shapes/objects/CGraphicFrame.ts';
import type { CImageShape } from '#pravik/common/shapes/objects/CImageShape.ts';
import { CMediaData } from '#pravik/common/shapes/objects/CMediaData.ts';
import type { CShape } from '#pravik/common/shapes/objects/CShape.ts';
import { PresentationReader } from '#pravik/slide/binary/PresentationReader.ts';
import { PresentationWriter } from '#pravik/slide/binary/PresentationWriter.ts';
import { CPresentation } from '#pravik/slide/model/CPresentation.ts';
import { CCommentData } from '#pravik/word/annotations/CCommentData.ts';
import type { ParaRun } from '#pravik/word/run/ParaRun.ts';
import '#pravik/cell/index.ts';
import '#pravik/common/index.ts';
import '#pravik/slide/index.ts';
import { useFontPack } from './fontPack.ts';
import { nothing, store, textOf } from './savedDocument.ts';

beforeAll(useFontPack);

// What a slide says of other slides, of its drawings and of itself follows them, or stays as it is.

const tree = (content = ''): string =>
  `<p:cSld><p:spTree><p:nvGrpSpPr><p:cNvPr id="1" name=""/><p:cNvGrpSpPr/><p:nvPr/></p:nvGrpSpPr><p:grpSpPr/>${content}</p:spTree></p:cSld>`;
/**
 * The id is what spTgt and bldP name in an animation, so tests that use timing must pass the same
 * number to both. The attributes go straight behind the name and need a leading blank, as in '
 * hidden="1"'. A link belongs to the whole shape, while text holds finished runs and not bare
 * letters.
 */
const shape = (id: number, attributes = '', link = '', text = ''): string =>
  `<p:sp><p:nvSpPr><p:cNvPr id="${id}" name="s"${attributes}>${link}</p:cNvPr><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr/><p:txBody><a:bodyPr/><a:p>${text}</a:p></p:txBody></p:sp>`;

/** A presentation of three slides: the first one is given, and the last one is called "z". */
function openSlides(first: string, more: Readonly<Record<string, string>> = {}, files = {}): CPresentation {
  // The slides and the master reach the same layout part by the relationship id "a". The const
  // assertion keeps this a pair of kind and target instead of a plain array of strings.
  const layout = ['slideLayout', 'ppt/a.xml'] as const;
  // Keys of links are the relationship ids that markup in the tests may use, such as r:id="z" or
  // r:embed="film". Some targets, like the comments, the film and the workbook, exist only when a
  // test hands them over in more or files. Parts from more are spread last, so one with the same
  // path replaces the fixed one, links included.
  const file = makePackage(
    {
      'ppt/presentation.xml': {
        text: '<p:presentation><p:sldMasterIdLst><p:sldMasterId r:id="m"/></p:sldMasterIdLst><p:sldIdLst><p:sldId id="300" r:id="s"/><p:sldId id="301" r:id="y"/><p:sldId id="302" r:id="z"/></p:sldIdLst></p:presentation>',
        links: {
          m: ['slideMaster', 'ppt/m.xml'],
          s: ['slide', 'ppt/s.xml'],
          y: ['slide', 'ppt/y.xml'],
          z: ['slide', 'ppt/z.xml'],
          c: ['commentAuthors', 'ppt/authors.xml'],
        },
      },
      'ppt/m.xml': {
        text: `<p:sldMaster>${tree()}<p:sldLayoutIdLst><p:sldLayoutId r:id="a"/></p:sldLayoutIdLst></p:sldMaster>`,
        links: { a: layout },
      },
      'ppt/a.xml': { text: `<p:sldLayout>${tree()}</p:sldLayout>` },
      'ppt/s.xml': {
        text: `<p:sld>${first}</p:sld>`,
        links: {
          a: layout,
          z: ['slide', 'ppt/z.xml'],
          c: ['comments', 'ppt/comments.xml'],
          chart: ['chart', 'ppt/chart.xml'],
          film: ['video', 'ppt/media/film.mp4'],
          newer: ['chartEx', 'ppt/newer.xml'],
        },
      },
      'ppt/y.xml': { text: `<p:sld>${tree()}</p:sld>`, links: { a: layout } },
      'ppt/z.xml': { text: `<p:sld>${tree().replace('<p:cSld', '<p:cSld name="z"')}</p:sld>`, links: { a: layout } },
      'ppt/chart.xml': {
        text: '<c:chartSpace><c:chart><c:plotArea/></c:chart><c:externalData r:id="w"><c:autoUpdate val="1"/></c:externalData></c:chartSpace>',
        links: { w: ['oleObject', 'ppt/workbook.bin'] },
      },
      'ppt/newer.xml': {
        text: '<cx:chartSpace><cx:chart><cx:plotArea><cx:plotAreaRegion><cx:series layoutId="waterfall"><cx:tx><cx:txData><cx:v>Sum</cx:v></cx:txData></cx:tx></cx:series></cx:plotAreaRegion></cx:plotArea></cx:chart></cx:chartSpace>',
      },
      ...Object.fromEntries(Object.entries(more).map(([name, text]) => [name, { text }])),
    },
    files,
  );
  const presentation = new CPresentation();
  // The reader fills the object it was given, so the presentation must exist before the conversion
  // is read into it.
  new PresentationReader(presentation).Read(pptxToBinary(file, store, nothing));
  // Set only after reading, so the new history starts with the opened file and an undo takes back
  // edits of the test, not the loading.
  setHistory(new CHistory(presentation as never));
  return presentation;
}

/**
 * Writing happens when saved is called, and the function it returns looks into that one snapshot.
 * After a further edit saved must be called again, which is why many tests wrap both steps in a
 * helper such as slideNow. Names are relative to the ppt folder.
 */
const saved = (presentation: CPresentation): ((name: string) => string) => {
  const file = ZipArchive.open(binaryToPptx(new PresentationWriter(presentation).write(), nothing, nothing))!;
  return (name) => textOf(file, `ppt/${name}`);
};

test('links of drawings and texts follow the slide that they lead to', () => {
  const link = '<a:hlinkClick r:id="z" action="ppaction://hlinksldjump" tooltip="there"/>';
  const hover = link.replace('hlinkClick', 'hlinkMouseOver');
  const run = (more: string): string => `<a:r><a:rPr>${more}</a:rPr><a:t>x</a:t></a:r>`;
  const presentation = openSlides(tree(shape(2, '', link, run(link) + run(hover))));
  // Slide "z" goes from index 2 to index 1, so it is saved as slide2.xml, and a link that kept the
  // old position would lead to the wrong slide.
  presentation.moveSlide(2, 1);
  const part = saved(presentation);
  expect(part('slides/slide2.xml')).toContain('name="z"');
  // Relationship ids are given anew on saving, so the expected one is looked up by its target
  // instead of being assumed to be "z" still.
  const id = /Id="(\w+)" Type="[^"]*\/slide" Target="slide2.xml"/.exec(part('slides/_rels/slide1.xml.rels'));
  const found = part('slides/slide1.xml').match(/<a:hlink\w+ [^>]*>/g)!;
  // One link sits on the shape itself, and two sit in the runs, one for a click and one for the
  // mouse over.
  expect(found).toHaveLength(3);
  // The lookaheads all start at the beginning of the element, so its attributes may be written in
  // any order.
  for (const one of found)
    expect(one).toMatch(new RegExp(`^(?=.*r:id="${id![1]}")(?=.*hlinksldjump")(?=.*tooltip="there")`));
});

test('what files say beside a fill stays behind another one, and 3D of a text behind the way that it fits', () => {
  const ground = '<p:bg><p:bgPr><a:solidFill><a:srgbClr val="FF0000"/></a:solidFill><a:effectLst/></p:bgPr></p:bg>';
  const space = '<a:scene3d><a:camera prst="orthographicFront"/><a:lightRig rig="threePt" dir="t"/></a:scene3d>';
  const text = shape(2).replace('<a:bodyPr/>', `<a:bodyPr>${space}</a:bodyPr>`);
  // The background has to stand before the shape tree within p:cSld, hence the insertion in front
  // of its opening tag.
  const presentation = openSlides(tree(text).replace('<p:spTree>', `${ground}<p:spTree>`));
  const { Bg, spTree } = presentation.Slides[0]!.cSld;
  // The whole fill object is exchanged, so the effect list that the file had beside the old fill
  // must be kept outside of it. It has to come out behind the new fill, since the schema fixes
  // that order.
  Bg!.bgPr!.Fill = CreateNoFillUniFill();
  // The file names no fit, so a new element appears in a body that already has a 3D scene. It must
  // be written in front of that scene, because the schema wants the fit first.
  (spTree[0] as CShape).setTextFitType(text_fit_No);
  const slide = saved(presentation)('slides/slide1.xml');
  expect(slide).toContain('<a:noFill/><a:effectLst/></p:bgPr>');
  expect(slide).toContain(`<a:noAutofit/>${space}</a:bodyPr>`);
});

test('links that do something unknown, or nothing, stay and are none to the reader', () => {
  const show = '<a:hlinkClick action="ppaction://customshow?id=1" r:id=""/>';
  const presentation = openSlides(tree(shape(2, '', show, `<a:r><a:rPr>${show}</a:rPr><a:t>x</a:t></a:r>`)));
  // Both places count: the link on the shape and the one in the run's properties. The empty r:id
  // leads to no relationship, so the action is all that can be recognised.
  expect(saved(presentation)('slides/slide1.xml').match(/action="ppaction:\/\/customshow\?id=1"/g)).toHaveLength(2);
  const text = presentation.Slides[0]!.cSld.spTree[0]!.getDocContent()!;
  // The first item of the paragraph is the run itself, so no hyperlink was wrapped around it.
  expect(text.GetAllParagraphs({ All: true })[0]!.Content[0]!.IsRun()).toBe(true);
});

/**
 * Takes two time node ids, the given one and the next, so callers leave a gap: steps with 2, 4 and
 * 6 fill 2 to 7, while 1 belongs to the root in timing.
 */
const step = (id: number, spid: number): string =>
  `<p:par><p:cTn id="${id}" presetID="1"><p:childTnLst><p:set><p:cBhvr><p:cTn id="${id + 1}"/><p:tgtEl><p:spTgt spid="${spid}"/></p:tgtEl></p:cBhvr></p:set></p:childTnLst></p:cTn></p:par>`;
/**
 * Without builds the list is left out altogether, because an empty string makes the whole &&
 * expression empty.
 */
const timing = (builds: string, ...steps: readonly string[]): string =>
  `<p:timing><p:tnLst><p:par><p:cTn id="1" nodeType="tmRoot"><p:childTnLst>${steps.join('')}</p:childTnLst></p:cTn></p:par></p:tnLst>${builds && `<p:bldLst>${builds}</p:bldLst>`}</p:timing>`;
const build = (spid: number): string => `<p:bldP spid="${spid}" grpId="0"/>`;

test('animations end with the drawings that they move; copies of drawings get none of another', () => {
  // Shape 99 is not on the slide from the start, so its step shows what happens to a target that
  // was missing all along, as opposed to one that gets deleted.
  const all = timing(build(2) + build(3), step(2, 2), step(4, 3), step(6, 99));
  const presentation = openSlides(tree(shape(2) + shape(3, ' hidden="1"')) + all);
  const [slide] = presentation.Slides;
  const timingNow = (): string | undefined =>
    /<p:timing.*<\/p:timing>/s.exec(saved(presentation)('slides/slide1.xml'))?.[0];
  // Compares the whole string, so even the step for the missing shape 99 must come back unchanged
  // as long as nothing is edited.
  expect(timingNow()).toBe(all);
  const [first, unseen] = slide!.cSld.spTree;
  // The hidden shape is in spTree but not among the drawing objects, so the removal below needs
  // the reference taken from spTree.
  expect(slide!.getDrawingObjects()).toEqual([first]);
  // The callback removes one drawing and returns those to be added, so both changes happen within
  // a single action, and one undo is enough to bring the animations back.
  presentation.addToSlide(() => {
    slide!.removeDrawing(unseen!);
    return [first!.createDuplicate()];
  });
  // Of a drawing that the slide never had, nobody can tell that it is gone.
  expect(timingNow()).toBe(timing(build(2), step(2, 2), step(6, 99)));
  // The copy gets neither 2, which is taken, nor 3 or 99, although no drawing has these now. With
  // 99 it would inherit the step that still names that number, and with 3 it would clash once the
  // removal is undone.
  expect(slide!.cSld.spTree.map((drawing) => drawing.getFormatId())).toEqual([2, 100]);
  presentation.Document_Undo();
  // The steps of shape 3 are back after the undo, so leaving them out of an earlier save must not
  // have destroyed them in the model.
  expect(timingNow()).toBe(all);
});

test('ink stays ink until somebody turns its picture', () => {
  const place = '<a:xfrm><a:off x="0" y="0"/><a:ext cx="36000" cy="36000"/></a:xfrm>';
  const picture = `<p:pic><p:nvPicPr><p:cNvPr id="2" name="i"/><p:cNvPicPr/><p:nvPr/></p:nvPicPr><p:blipFill/><p:spPr>${place}</p:spPr></p:pic>`;
  // The content part is empty here and has no p14:xfrm of its own, unlike in the next test, where
  // a turn can be written to one.
  const ink = `<mc:AlternateContent><mc:Choice Requires="p14"><p:contentPart/></mc:Choice><mc:Fallback>${picture}</mc:Fallback></mc:AlternateContent>`;
  const presentation = openSlides(tree(ink));
  const slideNow = (): string => saved(presentation)('slides/slide1.xml');
  expect(slideNow()).toContain('<p:contentPart');
  const { xfrm } = presentation.Slides[0]!.cSld.spTree[0]!.spPr!;
  // Each pair changes one property and restores it, so the flip and the rotation are tested apart
  // and neither hides a failure of the other.
  for (const [turn, back] of [
    [() => xfrm!.setFlipH(true), () => xfrm!.setFlipH(false)],
    [() => xfrm!.setRot(Math.PI / 2), () => xfrm!.setRot(0)],
  ] as const) {
    turn();
    expect(slideNow()).not.toContain('<p:contentPart');
    back();
  }
  // Ink returns once the values are the old ones again, so what counts is the state of the picture
  // and not whether a setter was ever called.
  expect(slideNow()).toContain('<p:contentPart');
});

test('ink goes with the picture that stands for it, until that is more than moved', () => {
  const place = (name: string, x: number, size: number): string =>
    `<${name}><a:off x="${x}" y="${x}"/><a:ext cx="${size}" cy="${size}"/></${name}>`;
  const picture = `<p:pic><p:nvPicPr><p:cNvPr id="2" name="i"/><p:cNvPicPr/><p:nvPr/></p:nvPicPr><p:blipFill/><p:spPr>${place('a:xfrm', 36000, 72000)}</p:spPr></p:pic>`;
  // The ink lies within its picture: 9000 further in on each side, as 9000 + 54000 + 9000 makes
  // the 72000 of the picture. Both therefore share a centre.
  const own = `<p14:nvContentPartPr><p14:cNvPr id="2" name="i"/><p14:cNvContentPartPr/><p14:nvPr/></p14:nvContentPartPr>${place('p14:xfrm', 45000, 54000)}`;
  const ink = `<mc:AlternateContent><mc:Choice Requires="p14"><p:contentPart>${own}</p:contentPart></mc:Choice><mc:Fallback>${picture}</mc:Fallback></mc:AlternateContent>`;
  const presentation = openSlides(tree(ink));
  const [shown] = presentation.Slides[0]!.cSld.spTree;
  const { xfrm } = shown!.spPr!;
  // The model counts in millimetres, at 36000 file units each: the left edge goes from 1 to 10 and
  // the height from 2 to 4, which doubles it.
  xfrm!.setOffX(10);
  xfrm!.setExtY(4);
  xfrm!.setRot(Math.PI / 2);
  shown!.getCNvProps()!.setTitle('Note');
  const slideNow = (): string => saved(presentation)('slides/slide1.xml');
  expect(slideNow()).toMatch(/<p14:cNvPr id="2" name="i" title="Note"/);
  // Ink follows in proportion. Across, the scale is 1: 360000 + 9000 gives 369000, and the width
  // stays 54000. Down, it is 2: 36000 + 2 * 9000 gives 54000, and 2 * 54000 gives 108000. A
  // quarter turn is 5400000, in 60000ths of a degree, and moves nothing because the centres agree.
  expect(slideNow()).toContain(
    '<p14:xfrm rot="5400000"><a:off x="369000" y="54000"/><a:ext cx="54000" cy="108000"/></p14:xfrm>',
  );
  // The fallback picture must tell the same new place, or programs that don't know ink would show
  // it elsewhere.
  expect(slideNow()).toMatch(/<mc:Fallback><p:pic>.*<a:xfrm rot="5400000"><a:off x="360000" y="36000"/);
  // A fill is a change to the picture that goes beyond its place, turn or title, so from here only
  // the picture is saved.
  shown!.spPr!.setFill(CreateSolidFillRGB(1, 2, 3));
  expect(slideNow()).not.toContain('<p:contentPart');
});

test('older programs see the picture of a newer chart until that says something else', () => {
  const place = (name: string): string => `<${name}><a:off x="0" y="0"/><a:ext cx="36000" cy="36000"/></${name}>`;
  const chart = `<p:graphicFrame><p:nvGraphicFramePr><p:cNvPr id="2" name="c"/><p:cNvGraphicFramePr/><p:nvPr/></p:nvGraphicFramePr>${place('p:xfrm')}<a:graphic><a:graphicData uri="http://schemas.microsoft.com/office/drawing/2014/chartex"><cx:chart r:id="newer"/></a:graphicData></a:graphic></p:graphicFrame>`;
  const picture = `<p:pic><p:nvPicPr><p:cNvPr id="2" name="c"/><p:cNvPicPr/><p:nvPr/></p:nvPicPr><p:blipFill><a:blip r:embed="film"/></p:blipFill><p:spPr>${place('a:xfrm')}</p:spPr></p:pic>`;
  const both = `<mc:AlternateContent><mc:Choice Requires="cx1">${chart}</mc:Choice><mc:Fallback>${picture}</mc:Fallback></mc:AlternateContent>`;
  // The bytes under the "film" relationship serve as the picture of the fallback here; only that
  // they can be embedded matters, not what they show.
  const presentation = openSlides(tree(both), {}, { 'ppt/media/film.mp4': 'moving' });
  const space = presentation.Slides[0]!.cSld.spTree[0] as CChartSpace;
  const slideNow = (): string => saved(presentation)('slides/slide1.xml');
  space.spPr!.xfrm!.setOffX(10);
  // Moving the chart by 10 mm moves the fallback too, to 360000, and the picture's relationship id
  // may be a new one.
  expect(slideNow()).toMatch(
    /<cx:chart .*<mc:Fallback><p:pic>.*r:embed="rId\d+".*<a:off x="360000" y="0"\/>.*<\/mc:Fallback>/,
  );
  space.spPr!.setFill(CreateSolidFillRGB(1, 2, 3));
  // The chart itself stays, and the lookahead demands that no fallback with content follows it,
  // since the old picture would no longer show the new fill.
  expect(slideNow()).toMatch(/<cx:chart (?!.*<mc:Fallback>)/);
});

// Number 1 is also the one that the shape tree has in tree(), so the shape must win over it.
// 3000000000 is greater than 2147483647 and would turn negative as a signed 32-bit number.
test.each([1, 3_000_000_000])(
  'a drawing keeps its number, by which animations know it, as the only one: %s',
  (number) => {
    const presentation = openSlides(tree(shape(number)) + timing(build(number), step(2, number)));
    const [slide] = presentation.Slides;
    // Splitting at a text that occurs exactly once gives two pieces, so this rules out both a lost
    // number and a second use of it.
    expect(saved(presentation)('slides/slide1.xml').split(`<p:cNvPr id="${number}"`)).toHaveLength(2);
    presentation.addToSlide(() => {
      slide!.removeDrawing(slide!.cSld.spTree[0]!);
      return [];
    });
    // Neither the build list nor the step may name the removed shape any longer.
    expect(saved(presentation)('slides/slide1.xml')).not.toContain('spid');
  },
);

test('a film is played as its slide says, and is cut where it was', () => {
  const cut =
    '<p:extLst><p:ext uri="{DAA4B4D4-6D71-4841-9C94-3DE7FCFB9230}"><p14:media r:embed="film"><p14:trim st="1500" end="250.5"/></p14:media></p:ext></p:extLst>';
  const film = `<p:pic><p:nvPicPr><p:cNvPr id="2" name="f"/><p:cNvPicPr/><p:nvPr><a:videoFile r:link="film"/>${cut}</p:nvPr></p:nvPicPr><p:blipFill/><p:spPr/></p:pic>`;
  // The target spid="2" ties this node to the picture, which has the same id. The volume of 80000
  // is in thousandths of a percent and reads as 80 below.
  const played =
    '<p:video fullScrn="1"><p:cMediaNode vol="80000" mute="1" numSld="999"><p:cTn id="2" repeatCount="indefinite"/><p:tgtEl><p:spTgt spid="2"/></p:tgtEl></p:cMediaNode></p:video>';
  const presentation = openSlides(tree(film) + timing('', played), { 'ppt/media/film.mp4': 'moving' });
  const [slide] = presentation.Slides;
  const picture = slide!.cSld.spTree[0] as CImageShape;
  // Two sources meet here: the slide finds volume, mute, repetition and number of slides in its
  // timing, while the cuts stand with the picture.
  const data = new CMediaData(picture, slide!.getMediaSettings(picture));
  expect([data.isVideo(), data.isFullScreen(), data.isMute(), data.getVol()]).toEqual([true, true, true, 80]);
  // The half in 250.5 would be lost if the times were kept as whole numbers.
  expect([data.getStartTime(), data.getEndTime()]).toEqual([1500, 250.5]);
  expect([data.getSlideCount(), data.isRepeated()]).toEqual([999, true]);
  expect(saved(presentation)('slides/slide1.xml')).toContain('<p14:trim st="1500" end="250.5"/></p14:media>');
});

test('tables keep lines, covered cells and the names of styles that the file does not describe', () => {
  const line =
    '<a:lnL w="12700" cap="flat"><a:solidFill><a:srgbClr val="FF0000"/></a:solidFill><a:prstDash val="dash"/></a:lnL>';
  const cell = (attributes: string, letters: string, properties = ''): string =>
    `<a:tc${attributes}><a:txBody><a:bodyPr/><a:p><a:r><a:t>${letters}</a:t></a:r></a:p></a:txBody><a:tcPr horzOverflow="overflow">${properties}</a:tcPr></a:tc>`;
  // One row with two cells, the first of which spans both columns. The second is covered by it but
  // still has a text and a line of its own, which nobody sees in the table.
  const table = (style: string): string =>
    `<p:graphicFrame><p:nvGraphicFramePr><p:cNvPr id="2" name="t"/><p:cNvGraphicFramePr/><p:nvPr/></p:nvGraphicFramePr><p:xfrm/><a:graphic><a:graphicData><a:tbl><a:tblPr firstRow="1"><a:tableStyleId>${style}</a:tableStyleId></a:tblPr><a:tblGrid><a:gridCol w="36000"/><a:gridCol w="36000"/></a:tblGrid><a:tr h="36000">${cell(' gridSpan="2"', 'a', `${line}<a:lnTlToBr w="1"/>`)}${cell(' hMerge="1"', 'unseen', line)}</a:tr></a:tbl></a:graphicData></a:graphic></p:graphicFrame>`;
  const usual = '{5C22544A-7EE6-4342-B048-85BDC9FD1C3A}';
  for (const style of ['{00000000-1111-2222-3333-444444444444}', usual]) {
    const presentation = openSlides(tree(table(style)));
    const text = saved(presentation)('slides/slide1.xml');
    expect(text).toContain(`<a:tableStyleId>${style}</a:tableStyleId>`);
    // One dashed line is of the visible cell and one of the covered cell.
    expect(text.match(/<a:prstDash val="dash"\/>/g)).toHaveLength(2);
    expect(text).toMatch(/horzOverflow="overflow".*<a:lnTlToBr w="1".*unseen/s);
    // The usual style is known without a description.
    const { graphicObject } = presentation.Slides[0]!.cSld.spTree[0] as CGraphicFrame;
    // An unknown style gives null in the model, yet its id was still found in the saved text
    // above, so the name must be kept apart from the resolved style.
    expect(graphicObject!.TableStyle !== null).toBe(style === usual);
  }
});

// Author 0 is tested because a check for truth instead of presence would take that id for a
// missing one.
test.each([0, 1])('comments of author %i come with their answers, and new ones with their authors', (id) => {
  const comment = (idx: number, text: string, parent = ''): string =>
    `<p:cm authorId="${id}" dt="2020-01-02T03:04:05.006" idx="${idx}"><p:pos x="-11" y="20"/><p:text>${text}</p:text><p:extLst><p:ext uri="{C676402C-5697-4E1C-873F-D02D1690AC5C}"><p15:threadingInfo timeZoneBias="-60">${parent}</p15:threadingInfo></p:ext></p:extLst></p:cm>`;
  const presentation = openSlides(tree(), {
    'ppt/authors.xml': `<p:cmAuthorLst><p:cmAuthor id="${id}" name="Ann Bell" initials="AB" lastIdx="2" clrIdx="0"/></p:cmAuthorLst>`,
    'ppt/comments.xml': `<p:cmLst>${comment(1, 'first')}${comment(2, 'answer', `<p15:parentCm authorId="${id}" idx="1"/>`)}</p:cmLst>`,
  });
  const [slide] = presentation.Slides;
  const [first] = slide!.comments;
  // The file has two comments, but the second names the first as its parent and so becomes a reply
  // instead of a comment of the slide.
  expect(slide!.comments).toHaveLength(1);
  expect([first!.Data.m_sUserName, first!.Data.m_aReplies[0]!.GetText()]).toEqual(['Ann Bell', 'answer']);
  // The bias of -60 minutes is the distance between the two times: -60 * 60000 ms is -3600000 ms.
  expect(Number(first!.Data.m_sQVTime) - Number(first!.Data.m_sTime)).toBe(-3_600_000);
  const reply = new CCommentData();
  reply.SetText('new');
  // This author is not in the file's list, so saving has to add one.
  reply.SetUserName('Carl');
  first!.Data.Add_Reply(reply);
  const part = saved(presentation);
  const answers = `parentCm authorId="${id}" idx="1"`;
  // The new author gets the next free id, and idx starts at 1 again because each author's comments
  // are counted apart. The parent is therefore found by both author and idx, and the new reply
  // still points to idx 1 of the first author.
  expect(part('comments/comment1.xml')).toMatch(
    new RegExp(`first.*answer.*${answers}.*authorId="${id + 1}"[^>]*idx="1".*new.*${answers}`, 's'),
  );
  // The reply made here has no position of its own and is written with that of the comment it
  // answers.
  expect(part('comments/comment1.xml').match(/<p:pos x="-11" y="20"\/>/g)).toHaveLength(3);
  expect(part('commentAuthors.xml')).toMatch(new RegExp(`Ann Bell.*id="${id + 1}" name="Carl"`, 's'));
});

test.each([
  [
    '<p:transition spd="slow" advClick="0" advTm="7000"><p:push dir="u"/><p:sndAc><p:endSnd/></p:sndAc></p:transition>',
    'p:push',
    1000,
  ],
  ['<p:transition><p:cut/></p:transition>', 'p:cut', 500],
])('the transition %s is known, and changes with a new kind alone', (text, name, duration) => {
  const presentation = openSlides(`${tree()}${text}`);
  const [slide] = presentation.Slides;
  const { transition } = slide!;
  expect([transition!.fillXmlParams([], []), transition!.TransitionDuration]).toEqual([name, duration]);
  const slideNow = (): string => saved(presentation)('slides/slide1.xml');
  // The duration is known to the model, but the file gave none in this attribute, so an unchanged
  // transition must not gain it.
  expect(slideNow()).not.toContain('p14:dur');
  // Work goes on in a copy, so the slide's own transition stays as it was until applyTransition
  // replaces it.
  const other = transition!.createDuplicate();
  // Names and values of attributes come as parallel arrays. An unknown kind is refused with false,
  // and the same object can still take a known one afterwards.
  expect([other.parseXmlParameters('p:oddity', [], []), other.parseXmlParameters('p:wipe', ['dir'], ['d'])]).toEqual([
    false,
    true,
  ]);
  slide!.applyTransition(other);
  expect(slideNow()).toContain('<p:wipe dir="d"/>');
});

test('a chart keeps the workbook of an older program', () => {
  const frame =
    '<p:graphicFrame><p:nvGraphicFramePr><p:cNvPr id="2" name="c"/><p:cNvGraphicFramePr/><p:nvPr/></p:nvGraphicFramePr><p:xfrm/><a:graphic><a:graphicData><c:chart r:id="chart"/></a:graphicData></a:graphic></p:graphicFrame>';
  // These bytes are no ZIP archive, so they can only survive by being passed on untouched.
  const workbook = { 'ppt/workbook.bin': new TextEncoder().encode('an old workbook') };
  const part = saved(openSlides(tree(frame), {}, workbook));
  expect(part('workbook.bin')).toBe('an old workbook');
  expect(part('charts/chart1.xml')).toMatch(/<c:externalData r:id="rId\d"><c:autoUpdate val="1"\/>/);

  const presentation = openSlides(tree(frame));
  // The binary of a spreadsheet becomes a file.
  const chart = presentation.Slides[0]!.cSld.spTree[0] as CChartSpace;
  chart.setXLSX(new SpreadsheetWriter(new Workbook()).Write());
  // The archive is opened here directly, because the embedded workbook is needed as bytes and
  // saved gives only text.
  const file = ZipArchive.open(binaryToPptx(new PresentationWriter(presentation).write(), nothing, nothing))!;
  const [name] = file.files.filter((one) => one.startsWith('ppt/embeddings/'));
  // The embedded file must itself open as an archive with a workbook part, which the raw binary of
  // the spreadsheet writer would not.
  expect(ZipArchive.open(file.getFile(name!)!)!.files).toContain('xl/workbook.xml');
});

test('signs of a symbol font are set in it, and what is typed beside them is not', () => {
  const run = (letters: string): string =>
    `<a:r><a:rPr><a:ea typeface="Batang"/><a:sym typeface="Wingdings"/></a:rPr><a:t>${letters}</a:t></a:r>`;
  // U+F0E0 lies in the private use area, where symbol fonts have their signs. Reading splits the
  // one run in three: 'a ', the sign and ' b'.
  const presentation = openSlides(tree(shape(2, '', '', run('a \uf0e0 b'))));
  const [paragraph] = presentation.Slides[0]!.cSld.spTree[0]!.getDocContent()!.GetAllParagraphs({ All: true });
  const runs = paragraph!.Content.filter((item) => item.IsRun()) as ParaRun[];
  // Gives the East Asian font only if the letter would really be set in that slot, so the result
  // depends on the letter as well as on the run.
  const fontOf = (one: ParaRun, letter: string): string | undefined =>
    GetFontSlotByTextPr(letter.codePointAt(0)!, one.Pr) === fontslot_EastAsia ? one.Pr.RFonts.EastAsia?.Name : 'other';
  // In the run of the sign, Wingdings stands in the East Asian slot instead of Batang. A 'c' typed
  // into the same run falls into another slot and so does not turn into a symbol.
  expect([fontOf(runs[0]!, 'a'), fontOf(runs[1]!, '\uf0e0'), fontOf(runs[1]!, 'c')]).toEqual([
    'other',
    'Wingdings',
    'other',
  ]);
  // The file keeps the three runs, but each again names Batang and Wingdings as before, so the
  // exchange of fonts in the model does not leak into what is saved.
  expect(saved(presentation)('slides/slide1.xml')).toContain(run('a ') + run('\uf0e0') + run(' b'));
});
