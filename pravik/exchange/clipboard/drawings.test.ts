/*
 * Copies drawings, slides, tables and text, pastes them into presentations and text documents, and
 * compares what then stands there. The usual path is a source built from markup or short text, a
 * copier that gives its data as a string, dataOf to strip the prefix, and a paste processor for
 * the target. Where a copy is pasted in its own presentation, the function from getAgain is often
 * used instead of the string. History and the special paste helper are shared by the tests, so a
 * test that undoes counts its own steps, and one that sets a paste option takes the start flag
 * back.
 */
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { documentOf, useHistory } from '../../../tests/editing.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { openDocument } from '../../../tests/openedDocument.ts';
import { box, openSlide, p, table } from '../../../tests/openedSlide.ts';
import { textsOf } from '../../../tests/tables.ts';
import { anchored, group, inline, picture, put, shape } from '../../../tests/wordDrawings.ts';
import { CreateSolidFillRGB } from '../../common/format/fills/createFill.ts';
import type { SlideComment } from '../../slide/comments/slideComments.ts';
import type { CPresentation } from '../../slide/model/CPresentation.ts';
import type { Slide } from '../../slide/model/Slide.ts';
import { slideAction } from '../../slide/show/slideLinks.ts';
import { EffectSequences } from '../../slide/timing/EffectSequences.ts';
import { addClickEffect } from '../../slide/timing/slideEffects.ts';
import { SlidesCopier } from '../../slide/transfer/SlidesCopier.ts';
import { readSlides } from '../../slide/transfer/slidesPayload.ts';
import '../../word/index.ts';
import { WaitingChanges } from '../../common/api/WaitingChanges.ts';
import { nVertTTvert } from '../../common/base/codes/binary/presentationBinary.ts';
import { BULLET_TYPE_BULLET_NONE } from '../../common/base/codes/bullets.ts';
import { c_oKweChartTypeSettings } from '../../common/base/codes/chartTypes.ts';
import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { c_oKweNumberingFormat, c_oKweNumberingLevel } from '../../common/base/codes/numberingFormats.ts';
import { para_Math } from '../../common/base/codes/paraItems.ts';
import { g_clr_accent1 } from '../../common/base/codes/schemeColors.ts';
import { align_Left, tab_Right } from '../../common/base/codes/textFormatting.ts';
import { History, setEditor } from '../../common/base/globals.ts';
import { type Keeping, keptOf } from '../../common/base/records/keptItems.ts';
import type { EditorApi } from '../../common/base/services.ts';
import { readChartData } from '../../common/charts/commands/chartData.ts';
import { setChartSeries } from '../../common/charts/commands/setChartSeries.ts';
import { CChartSpace } from '../../common/charts/model/CChartSpace.ts';
import type { SourceCells } from '../../common/charts/model/data.ts';
import { CChartExternalReference, CPivotSource } from '../../common/charts/model/spaceRecords.ts';
import { newChart } from '../../common/charts/presets/newChart.ts';
import { SeriesPart } from '../../common/charts/selection/ChartPart.ts';
import { CT_Hyperlink } from '../../common/format/CT_Hyperlink.ts';
import { CreateUniColorRGB } from '../../common/format/colors/CUniColor.ts';
import type { CBlipFill } from '../../common/format/fills/CBlipFill.ts';
import { CreateBlipFillUniFillFromUrl } from '../../common/format/fills/createFill.ts';
import type { CSpPr } from '../../common/format/shape/CSpPr.ts';
import { Ph } from '../../common/format/shape/nonVisual.ts';
import { TextListStyle } from '../../common/format/text/TextListStyle.ts';
import type { CDocumentColor } from '../../common/formatting/CDocumentColor.ts';
import { CParaPr } from '../../common/formatting/paragraph/CParaPr.ts';
import { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import type { CHistory } from '../../common/history/CHistory.ts';
import { BinaryPPTYLoader } from '../../common/shapes/binary/BinaryPPTYLoader.ts';
import { createShape } from '../../common/shapes/create/createShape.ts';
import type { CGraphicFrame } from '../../common/shapes/objects/CGraphicFrame.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import type { CGroupShape } from '../../common/shapes/objects/CGroupShape.ts';
import type { CShape } from '../../common/shapes/objects/CShape.ts';
import { toFrame } from '../../common/shapes/objects/objectBounds.ts';
import { ConvertParagraphToWord } from '../../common/shapes/transfer/toWord.ts';
import { createDiagram } from '../../common/smartart/presets/createDiagram.ts';
import { SmartArt } from '../../common/smartart/SmartArt.ts';
import { CCommentData } from '../../word/annotations/CCommentData.ts';
import type { LoadedImage } from '../../word/content/contentDrawings.ts';
import type { CDocument } from '../../word/document/CDocument.ts';
import { ParaMath } from '../../word/math/ParaMath.ts';
import type { Paragraph } from '../../word/paragraph/Paragraph.ts';
import type { ParaRun } from '../../word/run/ParaRun.ts';
import { CStyles } from '../../word/styles/CStyles.ts';
import { CTable } from '../../word/table/CTable.ts';
import { CopyProcessor } from './CopyProcessor.ts';
import { g_specialPasteHelper } from './CSpecialPasteHelper.ts';
import { chartOptions, withChosenData } from './chartOptions.ts';
import { workbookSection } from './chartWorkbook.ts';
import '../../common/charts/binary/chartFrame.ts';
import '../../common/charts/drawing/index.ts';
import { c_oSpecialPasteProps as options, type SpecialPasteOption } from '../../common/base/codes/clipboard.ts';
import { contentOfDrawings, heldInText, textOfDrawings } from './contentOfDrawings.ts';
import { readDocumentPayload, writeDocumentPayload } from './documentPayload.ts';
import { fontsOfPaste } from './fontsOfPaste.ts';
import { PasteProcessor } from './PasteProcessor.ts';
import { copyDrawings, DrawingCopyObject } from './slides/DrawingCopyObject.ts';
import { asSlideDrawings, partsForSlide, passingDocument } from './slides/documentOnSlide.ts';
import { SlideDrawingsCopier } from './slides/SlideDrawingsCopier.ts';
import { drawingReader, readSlidePayload } from './slides/slidePayload.ts';

// Sizes of text, and of shapes that grow with it, are compared below, and these need fonts to
// measure with.
beforeAll(useFontPack);

/**
 * As much of the editor as pasting asks for in these tests. Nothing is loaded and nobody is told
 * of anything.
 */
const apiOf = (logicDocument: CDocument) => ({
  logicDocument,
  waitingChanges: new WaitingChanges(() => undefined),
  tellPictures: <Pictures>(coming: Promise<Pictures>) => coming,
  tellPictureError: () => undefined,
  // Calls back at once instead of waiting for fonts and pictures, so a paste is done when its
  // method returns and a test can look at the result in the next line.
  pre_Paste: (_fonts: unknown, _images: unknown, callback: () => void): void => callback(),
});
/**
 * Makes a new processor for each paste, so nothing that one paste remembers reaches the next.
 */
const into = (target: CDocument): PasteProcessor => new PasteProcessor(apiOf(target), target);
/**
 * The list of the first slide itself, not a copy: after a paste or an undo it has to be asked for
 * again or read by index.
 */
const drawingsOf = (presentation: CPresentation): CGraphicObjectBase[] => presentation.Slides[0]!.cSld.spTree;

/** Every drawing with its place in points, its text, and how the first letters look. */
const shown = (drawings: readonly CGraphicObjectBase[]): string[] =>
  drawings.map((drawing) => {
    // Places and sizes are results of the layout, so they are brought up to date before they are
    // read.
    drawing.recalculate();
    // Just the first run of the first paragraph is looked at. A drawing without text has no look,
    // and its line then ends with "undefined".
    const run = drawing.getDocContent()?.GetFirstParagraph()?.Content[0];
    const look = run?.IsRun()
      ? (run as unknown as { Get_CompiledPr(): { FontSize: number; Bold: boolean } }).Get_CompiledPr()
      : null;
    // Lengths are in millimetres, and 25.4 of them are 72 points. A box placed at [10, 20, 100,
    // 50] thus begins with "10 20 100"; the height is not shown.
    const points = [drawing.x, drawing.y, drawing.extX].map((length) => Math.round((length * 72) / 25.4));
    return `${points.join(' ')} ${drawing.getContentText()} ${look?.FontSize}${look?.Bold ? 'b' : ''}`;
  });

function copierOf(presentation: CPresentation, ...indexes: number[]): SlideDrawingsCopier {
  const controller = presentation.getGraphicController(0)!;
  // What was selected before would be copied too, so the selection starts empty. The indexes count
  // drawings on the first slide, from back to front.
  controller.resetSelection();
  for (const index of indexes) controller.selectObject(drawingsOf(presentation)[index]!, 0);
  return new SlideDrawingsCopier(presentation, controller);
}
/**
 * Gives undefined for a drawing without fill as well as for one whose fill is no picture.
 */
const pictureOf = (properties: CSpPr | null | undefined): string | undefined =>
  (properties?.Fill?.fill as CBlipFill | null | undefined)?.RasterImageId;
/**
 * The data begin with a word that tells their kind, ending in "Data;". The paste methods called
 * here take what follows it.
 */
const dataOf = (copier: { getInternal(): string }): string => copier.getInternal().replace(/^[a-z]+Data;/i, '');

/**
 * A connector of 12700 by 12700 units, which is one point each way. Its start is tied to the
 * drawing with id 2, which is the id that box gives.
 */
const link =
  '<p:cxnSp><p:nvCxnSpPr><p:cNvPr id="9" name="c"/><p:cNvCxnSpPr><a:stCxn id="2" idx="1"/></p:cNvCxnSpPr><p:nvPr/></p:nvCxnSpPr><p:spPr><a:xfrm><a:off x="0" y="0"/><a:ext cx="12700" cy="12700"/></a:xfrm><a:prstGeom prst="line"><a:avLst/></a:prstGeom></p:spPr></p:cxnSp>';
/**
 * Sizes in the markup are hundredths of a point, so this text is shown as "14b": 14 points, bold.
 */
const bold = p('one', '', 'sz="1400" b="1"');

// Each paste adds the box and then its connector, so the list goes on as box, connector, box,
// connector. The step aside is 14 points in both directions, and the second paste steps aside from
// the first copy: 10, 24, 38 across and 20, 34, 48 down.
test('drawings of a slide are pasted where they were, a step aside, in one step each; connectors join the copies', () => {
  const presentation = openSlide(box(bold, { place: [10, 20, 100, 50] }) + link);
  const before = shown(drawingsOf(presentation));
  const again = copierOf(presentation, 0, 1).getAgain();
  again(into(presentation));
  again(into(presentation));
  const [, , first, joined] = drawingsOf(presentation);
  // Even places hold the boxes. The connectors are left out here, since what counts for them is
  // the drawing they hang on.
  expect(shown(drawingsOf(presentation)).filter((_, index) => index % 2 === 0)).toEqual([
    '10 20 100 one 14b',
    '24 34 100 one 14b',
    '38 48 100 one 14b',
  ]);
  // The copy of the connector has to name the copy of the box. With the id of the original, moving
  // the copied box would leave its line behind.
  expect(joined!.getUniNvProps()!.nvUniSpPr!.stCnxId).toBe(first!.Id);
  // Two pastes were two steps, so two undos must bring back exactly the first state.
  (History as CHistory).Undo();
  (History as CHistory).Undo();
  expect(shown(drawingsOf(presentation))).toEqual(before);
});

// The member is turned itself, stands in a turned group, and that one stands in a mirrored group.
// Its copy has no groups around it, so it must carry their joint effect in its own frame.
test('a member of turned and mirrored groups is copied as it is seen', () => {
  const member = shape('rect', 20, 10, { x: 10, y: 5, rot: 30 });
  const inner = group([40, 20], 40, 20, member);
  const outer = group([40, 20], 40, 20, inner);
  inner.spPr!.xfrm!.setRot(1);
  outer.spPr!.xfrm!.setFlipH(true);
  outer.recalculate();
  const copy = copyDrawings([member])[0]!.Drawing;
  copy.recalculate();
  // Compares where two opposite corners end up, to a hundredth of a millimetre. Turning and
  // mirroring can be written in more than one way, so the angles and flags themselves need not
  // agree.
  const cornersOf = ({ transform }: CGraphicObjectBase): number[] =>
    [toFrame(transform, 0, 0), toFrame(transform, 20, 10)].flat().map((place) => Math.round(place * 100));
  expect(cornersOf(copy)).toEqual(cornersOf(member));
});

// The table is found by its text alone, as its height and width follow from its cells. Data that
// were cut off in the middle must be turned down with false, not with an exception.
test('drawings travel to another presentation, and tables keep their texts', () => {
  const source = openSlide(box(bold, { place: [10, 20, 100, 50] }) + table('', [['a', 'b']]));
  const data = dataOf(copierOf(source, 0, 1));
  const target = openSlide('');
  expect(into(target).pasteSlideData(data)).toBe(true);
  expect(shown(drawingsOf(target))).toEqual(['10 20 100 one 14b', expect.stringContaining('a b')]);
  expect(into(target).pasteSlideData(data.slice(0, data.length / 2))).toBe(false);
});

// Effects refer to drawings by number, and copies have numbers of their own. The test therefore
// translates each number to a place in the list of drawings, which can be compared between
// presentations.
test('copies do in shows what their drawings do, in the same order, here and elsewhere', () => {
  const source = openSlide(box(p('a')));
  source.addToSlide(() => [newChart(c_oKweChartTypeSettings.barNormal, { x: 0, y: 0, width: 100, height: 60 })!]);
  const [slide] = source.Slides;
  const numberOf = (index: number): number => drawingsOf(source)[index]!.getFormatId()!;
  // The chart comes in, then the box, then the chart goes out: places 1, 0, 1.
  for (const [index, name] of [[1, 'fadeIn'] as const, [0, 'fadeIn'] as const, [1, 'fadeOut'] as const])
    addClickEffect(slide!, numberOf(index), name);
  const movedIn = (presentation: CPresentation): number[] => {
    const numbers = drawingsOf(presentation).map((drawing) => drawing.getFormatId());
    const { sequences } = new EffectSequences(presentation.Slides[0]!.timing?.source ?? '');
    // An effect whose drawing is not on the slide would give -1, so a number that was not carried
    // over shows up in the result.
    return sequences.flatMap(({ effects }) => effects.map(({ drawing }) => numbers.indexOf(drawing)));
  };
  const copier = copierOf(source, 0, 1);
  const data = dataOf(copier);
  copier.getAgain()(into(source));
  // The copies stand at 2 for the box and 3 for the chart, so their effects 3, 2, 3 follow behind
  // 1, 0, 1.
  expect(movedIn(source)).toEqual([1, 0, 1, 3, 2, 3]);
  source.Document_Undo();
  // One undo takes the effects away together with the drawings.
  expect(movedIn(source)).toEqual([1, 0, 1]);
  const target = openSlide('');
  into(target).pasteSlideData(data);
  expect(movedIn(target)).toEqual([1, 0, 1]);
});

// Media files are asked for and stored through the parent window, so a stand with both functions
// replaces it. Reading the data has to hand the bytes of the film to addPicture.
test('a film comes along to another presentation', async () => {
  const getMediaFile = (name: string): Uint8Array | undefined =>
    name === 'film.mp4' ? new Uint8Array([1, 2, 3]) : undefined;
  const addPicture = vi.fn();
  vi.stubGlobal('window', { parent: { APP: { getMediaFile, addPicture } } });
  const source = openSlide('');
  const picture = { Image: { width: 40, height: 20 }, src: 'moment.png' } as LoadedImage;
  source.AddMedia({ name: 'film.mp4', isVideo: true, picture: 'moment.png' }, picture);
  const data = dataOf(copierOf(source, 0));
  const drawings: DrawingCopyObject[] = [];
  const target = openSlide('');
  const loader = new BinaryPPTYLoader();
  target.prepareLoader(loader);
  // The reader is called for a part of the payload and says what to do with its drawings: here
  // they are collected in the array above.
  readSlidePayload(data, loader, () => ({ Drawings: drawingReader(drawings) }));
  const [name, film] = addPicture.mock.lastCall!;
  expect(new Uint8Array(await film.arrayBuffer())).toEqual(new Uint8Array([1, 2, 3]));
  // The film may be stored under another name than it had. What matters is that the drawing names
  // the one under which its bytes were handed over.
  expect(drawings[0]!.Drawing.getUniNvProps()!.nvPr!.unimedia!.media).toBe(name);
  vi.unstubAllGlobals();
});

// Goes the whole way round: from a slide into a text, and the shape from there onto another slide.
// The table is followed up to the text.
test('a shape and a table go from a slide into a text, and the shape back, with text and look', () => {
  const slide = openSlide(box(bold) + table('', [['a', 'b', 'c', 'd', 'e', 'f']]));
  const data = dataOf(copierOf(slide, 0, 1));
  // The history is set up after the data are taken, so the steps of the document do not mix with
  // those of the slide.
  useHistory();
  const document = documentOf('x^y');
  document.Styles = new CStyles();
  expect(into(document).pasteSlideData(data)).toBe(true);
  const pasted = document.Content.find((block) => block.IsTable()) as CTable;
  expect(pasted.GetText()).toContain('a');
  // The slide is wider than the page.
  const { W: column } = document.GetColumnSize()!;
  // A table that is too wide is brought to the width of the text column, and its six equal columns
  // stay equal: a sixth of the column each, rounded to millimetres.
  expect(pasted.TableGrid.map(Math.round)).toEqual(Array.from('abcdef', () => Math.round(column / 6)));
  const [holder] = document.GetAllDrawingObjects();
  expect(holder!.Is_Inline()).toBe(true);
  // The place depends on the line in the text, so just the width, the words and their look are
  // compared.
  expect(shown([holder!.GraphicObj!])).toEqual([expect.stringMatching(/100 one 14b$/)]);
  const copy = new CopyProcessor(document, contentOfDrawings([holder!.GraphicObj!], document), true);
  expect(copy.getText()).toBe('one');
  const back = dataOf(copy);
  const target = openSlide('');
  expect(into(target).pasteDocumentOnSlide(back)).toBe(true);
  expect(shown(drawingsOf(target))).toEqual([expect.stringMatching(/100 one 14b$/)]);
  // Shapes in texts hold their words differently from shapes on slides. The flag shows that the
  // shape was turned back and not just carried over.
  expect((drawingsOf(target)[0] as CShape).bWordShape).toBeFalsy();
});

// Builds two highlighted words, one with a fixed colour and one with a theme colour, and a line
// from right to left.
test('highlights and the side of lines from right to left come from a slide into a text, as its files know them', () => {
  const marked = (color: string): string =>
    `<a:p><a:r><a:rPr><a:highlight>${color}</a:highlight></a:rPr><a:t>word</a:t></a:r></a:p>`;
  const words = marked('<a:srgbClr val="FFFF00"/>') + marked('<a:schemeClr val="accent2"/>');
  // The second argument of p goes right into the start tag of the paragraph properties. Attributes
  // may come first, and ">" closes the tag, after which child elements can follow.
  const rtl = p('שלום', 'algn="r" rtl="1">');
  const data = dataOf(copierOf(openSlide(box(words + rtl)), 0));
  useHistory();
  const document = documentOf('x');
  document.Styles = new CStyles();
  into(document).pasteSlideData(data);
  const texts = document.GetAllDrawingObjects()[0]!.GraphicObj!.getDocContent()!.GetAllParagraphs();
  const looks = texts.slice(0, 2).map(({ Content }) => (Content[0] as ParaRun).Pr);
  // A text document gets plain colours here: the theme colour accent2 has become the value that it
  // has in the theme of the slide, 000020.
  expect(looks.map(({ HighLight }) => (HighLight as CDocumentColor).ToHexColor())).toEqual(['FFFF00', '000020']);
  // Slides keep a highlight in a property of their own. It must be gone, or the run would have
  // two.
  expect(looks.some(({ HighlightColor }) => HighlightColor)).toBe(false);
  // What is right on a slide is where lines begin in a text, which counts as left there.
  expect(texts[2]!.Pr.Jc).toBe(align_Left);
});

// One paragraph with a large run, a shaded run, a tab stop and a link whose words stand in a
// content control. On the slide the control is gone, and its words are a run like the others.
test('sizes, grounds, tab stops and words in links come from a text onto a slide', () => {
  useHistory();
  const run = (text: string, look = ''): string => `<w:r><w:rPr>${look}</w:rPr><w:t>${text}</w:t></w:r>`;
  const control = `<w:sdt><w:sdtContent>${run('here')}</w:sdtContent></w:sdt>`;
  // Sizes in text documents are half points, so 36 is 18 points. The shading behind the second run
  // becomes a highlight.
  const words =
    run('large', '<w:sz w:val="36"/>') + run('marked', '<w:shd w:val="clear" w:color="auto" w:fill="00FF00"/>');
  const document = openDocument(
    `<w:p><w:pPr><w:tabs><w:tab w:val="right" w:pos="1440"/></w:tabs></w:pPr>${words}<w:hyperlink w:anchor="a">${control}</w:hyperlink></w:p><w:p/>`,
  );
  document.SelectAll();
  const passing = passingDocument();
  const { texts } = partsForSlide(readDocumentPayload(dataOf(new CopyProcessor(document)), passing)!, passing);
  const [{ Pr, Content }] = texts as [Paragraph];
  const [large, marked, link] = Content as ParaRun[];
  expect(large!.Pr.FontSize).toBe(18);
  expect(marked!.Pr.HighlightColor?.RGBA).toMatchObject({ R: 0, G: 255, B: 0 });
  // Tab stops are written in twentieths of a point: 1440 are one inch, or 25.4 millimetres, which
  // rounds to 25.
  expect(Pr.Tabs?.Tabs.map(({ Value, Pos }) => [Value, Math.round(Pos!)])).toEqual([[tab_Right, 25]]);
  expect(link!.GetText()).toBe('here');
});

// The first paragraph has words that are seen, hidden and removed; in the second both the words
// and the mark are hidden. No word but "seen" may reach the slide.
test('words that are hidden or removed in a text stay behind on its way to a slide', () => {
  useHistory();
  const hidden = '<w:rPr><w:vanish/></w:rPr>';
  const runs = `<w:r><w:t>seen</w:t></w:r><w:r>${hidden}<w:t>hidden</w:t></w:r><w:del w:id="1" w:author="Ann"><w:r><w:delText>gone</w:delText></w:r></w:del>`;
  const document = openDocument(
    `<w:p>${runs}</w:p><w:p><w:pPr>${hidden}</w:pPr><w:r>${hidden}<w:t>all</w:t></w:r></w:p><w:p/>`,
  );
  document.SelectAll();
  const content = readDocumentPayload(dataOf(new CopyProcessor(document)), passingDocument())!;
  // The texts are trimmed, as GetText also gives the end of a paragraph.
  const { texts } = partsForSlide(content, passingDocument());
  // The last one holds the cursor.
  expect(texts.map((text) => text.GetText().trim())).toEqual(['seen', '', '']);
});

// Letters with a reading above them consist of a base and the reading. Slides get the base in the
// middle of its line, "a漢b", without the reading.
test('letters with their reading above them, and the first number of a list, go from a text to a slide', () => {
  useHistory();
  const part = (name: string, text: string): string => `<w:${name}><w:r><w:t>${text}</w:t></w:r></w:${name}>`;
  const document = openDocument(
    `<w:p><w:r><w:t>a</w:t><w:ruby>${part('rt', 'かん')}${part('rubyBase', '漢')}</w:ruby><w:t>b</w:t></w:r></w:p>`,
  );
  const num = document.Numbering.CreateNum();
  num.SetLvlByType(0, c_oKweNumberingLevel.DecimalDot_Right);
  // Starting at 5 shows that the number is carried over; a list that begins with 1 would look
  // right without it.
  num.SetLvlStart(0, 5);
  const [paragraph] = document.Content as Paragraph[];
  paragraph!.SetNumPr(num.Id, 0);
  document.SelectAll();
  const passing = passingDocument();
  const { texts } = partsForSlide(readDocumentPayload(dataOf(new CopyProcessor(document)), passing)!, passing);
  const [text] = texts;
  expect([text!.GetText({ ParaSeparator: '' }), text!.Pr.Bullet?.bulletType?.startAt]).toEqual(['a漢b', 5]);
});

// The copy begins in the middle of a list, so its numbers cannot be counted from what is copied.
// They have to come along with the paragraphs.
test('items have the labels on a slide that they had in their text, also where slides have none like these', () => {
  useHistory();
  // Makes seven paragraphs of one letter each; "$&" stands for the letter that was matched.
  const document = openDocument('abcdefg'.replace(/./g, '<w:p><w:r><w:t>$&</w:t></w:r></w:p>'));
  const num = document.Numbering.CreateNum();
  num.SetLvlByType(0, c_oKweNumberingLevel.DecimalDot_Right);
  // The second level shows both numbers, like 1.2. Slides have no such numbering, so this label
  // has to become part of the words.
  num.SetLvlByFormat(1, c_oKweNumberingFormat.Decimal, '%1.%2');
  const items = document.Content as Paragraph[];
  // The levels give the labels 1., 1.1, 1.2, 2. and 3. to the first five; "f" has none, and "g"
  // goes on with 4.
  for (const [index, level] of [0, 1, 1, 0, 0, null, 0].entries())
    if (level !== null) items[index]!.SetNumPr(num.Id, level);
  document.RecalculateAllAtOnce(true);
  // Takes the paragraphs from "c" to "g", which leaves the first two numbers of the list behind.
  document.SelectRange(2, 6);
  const passing = passingDocument();
  const { texts } = partsForSlide(readDocumentPayload(dataOf(new CopyProcessor(document)), passing)!, passing);
  const said = texts.map((text) => [text.GetText({ TabSymbol: '→' }).trim(), text.Pr.Bullet?.bulletType?.startAt]);
  // The second one goes on from the first.
  expect(said.slice(0, 5)).toEqual([
    ['1.2→c', undefined],
    ['d', 2],
    ['e', 2],
    ['f', undefined],
    ['g', 4],
  ]);
  // A label that is written out must not have a bullet beside it, so the bullet is turned off
  // expressly.
  expect(texts[0]!.Pr.Bullet?.bulletType?.type).toBe(BULLET_TYPE_BULLET_NONE);
});

// The box and its connector become one group in the text. That group, a copy of it and the group
// on the second slide each need a connector that names the box in the same group.
test('connectors join the copies of their drawings in a text, in a copy of that, and on a slide again', () => {
  const data = dataOf(copierOf(openSlide(box(bold, { place: [10, 20, 100, 50] }) + link), 0, 1));
  useHistory();
  const document = documentOf('x');
  document.Styles = new CStyles();
  into(document).pasteSlideData(data);
  const inText = document.GetAllDrawingObjects()[0]!.GraphicObj;
  // The data are taken from the text before the second copy is made there, so both start from the
  // same group.
  const back = dataOf(new CopyProcessor(document, contentOfDrawings([inText!], document), true));
  const copy = document.GetAllDrawingObjects()[0]!.Copy().GraphicObj;
  const target = openSlide('');
  into(target).pasteDocumentOnSlide(back);
  for (const group of [inText, copy, drawingsOf(target)[0]]) {
    const [first, joined] = (group as CGroupShape).spTree;
    expect(joined!.getUniNvProps()!.nvUniSpPr!.stCnxId).toBe(first!.Id);
  }
});

// The two drawings have the heights 7 and 8, and the lower one is copied. The copy gets 9, one
// more than the highest, instead of the 7 of its original.
test('a copy of a floating drawing lies above the others, like one that is new', () => {
  useHistory();
  const document = documentOf('x');
  document.Styles = new CStyles();
  const paragraph = document.Content[0] as Paragraph;
  for (const height of [7, 8]) {
    const drawing = anchored(shape('rect', 40, 20), 0, 0);
    drawing.Set_RelativeHeight(height);
    put(paragraph, drawing);
  }
  document.RecalculateAllAtOnce(true);
  const known = document.GetAllDrawingObjects();
  const copy = new CopyProcessor(document, contentOfDrawings([known[0]!.GraphicObj!], document), true);
  into(document).pasteDocumentData(dataOf(copy));
  // What was not there before the paste is the copy, wherever it stands in the text.
  const pasted = document.GetAllDrawingObjects().filter((drawing) => !known.includes(drawing));
  expect(pasted.map(({ RelativeHeight }) => RelativeHeight)).toEqual([9]);
});

// The connector bends at 150000 of 100000, which is one and a half times its width. Its line goes
// half a width beyond the right side of the frame, and nothing goes beyond the left side.
test('what reaches out of its frame is seen whole in a line of text, and letters shrink with their drawing', () => {
  const geometry =
    '<a:prstGeom prst="bentConnector3"><a:avLst><a:gd name="adj1" fmla="val 150000"/></a:avLst></a:prstGeom>';
  const bent = box(p('a'), { place: [0, 0, 1000, 200], geometry });
  const data = dataOf(copierOf(openSlide(bent), 0));
  useHistory();
  const document = documentOf('x');
  into(document).pasteSlideData(data);
  const { EffectExtent: beyond, Extent: frame, GraphicObj: shape } = document.GetAllDrawingObjects()[0]!;
  expect(beyond.L).toBeCloseTo(0);
  // The share of the frame is compared, as the drawing itself is made smaller to fit into the
  // column.
  expect(beyond.R / frame.W).toBeCloseTo(0.5);
  const letters = Number(/ a ([\d.]+)/.exec(shown([shape!])[0]!)![1]);
  // The frame was 1000 points wide and its letters ten points high. Both shrink by the same
  // factor, so their ratios to the first sizes agree.
  expect(letters / 10).toBeCloseTo((frame.W * 72) / 25.4 / 1000, 1);
});

// One box stands upright and the other is turned by a quarter, which is 5400000 in the markup. The
// group must be as large as the turned box is seen, not as large as its frame before turning.
test('the group that several drawings become in a text is as large as they are seen, turned ones too', () => {
  const upright = box(p('a'), { place: [0, 0, 20, 100] });
  // Turned about its middle, it lies from 0 to 100 and from 90 to 110.
  const turned = upright.replace('<a:xfrm', '<a:xfrm rot="5400000"').replace('x="0" y="0"', 'x="508000" y="635000"');
  const slide = openSlide(upright + turned);
  const data = dataOf(copierOf(slide, 0, 1));
  useHistory();
  const document = documentOf('x');
  into(document).pasteSlideData(data);
  const { W, H } = document.GetAllDrawingObjects()[0]!.Extent;
  const all = drawingsOf(slide).map(({ bounds }) => bounds);
  // Both drawings begin at the left edge and the first one at the top, so the largest right and
  // bottom sides are the width and height of the whole.
  const [width, height] = [Math.max(...all.map(({ r }) => r)), Math.max(...all.map(({ b }) => b))];
  // The proportions are compared and not the sizes, since the group may be made smaller for the
  // page.
  expect(W / H).toBeCloseTo(width / height, 1);
});

// The diagram must arrive as a diagram, whose items can still be edited, and not as a group of
// shapes.
test('a diagram stays one with its items on its way from a slide into a text, and back', () => {
  const slide = openSlide('');
  const diagram = createDiagram('Basic_Process', { x: 0, y: 0, width: 150, height: 90 })!;
  slide.addToSlide(() => [diagram]);
  // Adding an item makes the diagram differ from its preset. A copy that was built anew from the
  // preset would have another number of shapes.
  diagram.changeItems('addAfter', diagram.lastItem!);
  const count = diagram.spTree.length;
  const data = dataOf(copierOf(slide, 0));
  useHistory();
  const document = documentOf('x^y');
  document.Styles = new CStyles();
  into(document).pasteSlideData(data);
  const [holder] = document.GetAllDrawingObjects();
  const inText = holder!.GraphicObj!;
  const back = dataOf(new CopyProcessor(document, contentOfDrawings([inText], document), true));
  const target = openSlide('');
  into(target).pasteDocumentOnSlide(back);
  // The copy in the text and the one that went back to a slide have to pass the same checks.
  for (const copy of [inText, drawingsOf(target)[0]]) {
    expect(copy).toBeInstanceOf(SmartArt);
    copy!.recalculate();
    expect((copy as SmartArt).spTree).toHaveLength(count);
  }
});

// A shape, a chart and a diagram name colours of the theme. The same data are pasted twice into a
// document whose first accent is green: once they must stay blue, once they must turn green.
test('drawings that keep their look have the colours of their own theme in a text with another one', () => {
  useHistory();
  const frame = { x: 0, y: 0, width: 60, height: 40 };
  const drawings = [
    createShape('rect', frame, true),
    newChart(c_oKweChartTypeSettings.pie, frame)!,
    createDiagram('Basic_Process', frame)!,
  ];
  const withStyles = (text: string): CDocument => Object.assign(documentOf(text), { Styles: new CStyles() });
  const source = withStyles('x');
  const held = textOfDrawings(
    drawings.map((drawing) => heldInText(drawing, 60, 40)),
    source,
  );
  const data = writeDocumentPayload(held, source);
  // The blue is taken from the theme of the source, so the test does not depend on its value.
  const blue = source.theme.themeElements.clrScheme.colors[g_clr_accent1]!.RGBA;
  const green = CreateUniColorRGB(0, 200, 0);
  const pastedWith = (option: SpecialPasteOption): unknown[] => {
    const target = withStyles('^');
    target.theme.themeElements.clrScheme.addColor(g_clr_accent1, green);
    // The helper is shared, so the start flag stands just while the paste runs. Pastes in later
    // tests would otherwise follow this option too.
    g_specialPasteHelper.specialPasteStart = true;
    g_specialPasteHelper.specialPasteProps = option;
    into(target).pasteDocumentData(data);
    g_specialPasteHelper.specialPasteStart = false;
    return target.GetAllDrawingObjects().map(({ GraphicObj: drawing }) => {
      drawing!.recalculate();
      // A chart is asked for the theme that it draws with, while the other drawings are asked for
      // the colour they are filled with.
      if (drawing instanceof CChartSpace)
        return drawing.Get_Theme()!.themeElements.clrScheme.colors[g_clr_accent1]!.RGBA;
      // Some members of a diagram may have no visible fill, so the first one that has a fill
      // stands for it.
      const shape = drawing instanceof SmartArt ? drawing.spTree.find(({ brush }) => brush?.isVisible())! : drawing!;
      return shape.brush!.getRGBAColor();
    });
  };
  expect(pastedWith(options.sourceformatting)).toEqual([blue, blue, blue]);
  expect(pastedWith(options.destinationFormatting)).toEqual([green.RGBA, green.RGBA, green.RGBA]);
});

// In a text the description belongs to the place that holds the drawing, elsewhere to the drawing.
// Going to a slide moves it to the drawing, and heldInText moves it to a place again.
test('what a drawing shows is said in a text by its place, and on slides and sheets by the drawing itself', () => {
  const holder = anchored(shape('rect', 10, 10), 0, 0);
  holder.docPr.setDescr('A red box');
  const [{ Drawing }] = asSlideDrawings([holder]) as [DrawingCopyObject];
  expect([Drawing.getCNvProps()?.descr, heldInText(Drawing, 10, 10).docPr.descr]).toEqual(['A red box', 'A red box']);
});

// The picture stands in a line of text inside the shape, not in the document itself. It still has
// to be in the list of pictures, or nobody would load it in the target.
test('a picture in the text of a shape goes along to other documents', () => {
  const address = 'data:image/png;base64,AQID';
  const advertisement = shape('rect', 60, 40, {}, 'x');
  put(advertisement.textBoxContent!.GetFirstParagraph()!, inline(picture(address, 20, 10)));
  const [source, target] = ['x', '^'].map((text) => Object.assign(documentOf(text), { Styles: new CStyles() }));
  const data = writeDocumentPayload(textOfDrawings([anchored(advertisement, 0, 0)], source!), source!);
  expect(readDocumentPayload(data, target!)!.images.map(({ Url }) => Url)).toEqual([address]);
});

// A copy that keeps its look gets fixed colours. A fixed font size as well would stop the letters
// from being fitted to their shape, so the size has to stay open.
test('letters of a diagram that keeps its look elsewhere go on fitting into their shapes', () => {
  const diagram = createDiagram('Basic_Process', { x: 0, y: 0, width: 150, height: 90 })!;
  // On a slide the diagram has a theme and a layout, from which its look can be computed.
  openSlide('').addToSlide(() => [diagram]);
  diagram.recalculate();
  const [member] = (diagram.getCopyWithSourceFormatting() as SmartArt).spTree as CShape[];
  const { DefaultRunPr: given } = member!.getDocContent()!.GetFirstParagraph()!.Pr;
  expect([given?.FontSize, given?.Unifill]).toEqual([undefined, expect.anything()]);
});

// The layout has a place with the same index in the first case and with another one in the second.
// The text must be a placeholder again in both.
test.each(['<p:ph idx="1"/>', '<p:ph idx="2"/>'])(
  'text that is cut and pasted is the placeholder again that it was, whatever place the layout has: %s',
  (place) => {
    const presentation = openSlide(box(bold, { placeholder: '<p:ph type="body" idx="1"/>' }), {
      layout: box(p(''), { placeholder: place }),
    });
    const copier = copierOf(presentation, 0);
    // The function is made before the drawing is removed, while there is still something selected
    // to copy.
    const again = copier.getAgain();
    copier.remove();
    again(into(presentation));
    expect(drawingsOf(presentation).map((drawing) => drawing.isPlaceholder())).toEqual([true]);
  },
);

// The title stays where it is, so its copy becomes an ordinary shape. The lock against grouping
// made sense for the placeholder and has to go, while the lock of the proportions stays.
test('a copy that is no placeholder any more can be grouped with others', () => {
  const title = box(bold, { placeholder: '<p:ph type="title"/>' });
  const locked = title.replace('<p:cNvSpPr/>', '<p:cNvSpPr><a:spLocks noGrp="1" noChangeAspect="1"/></p:cNvSpPr>');
  const presentation = openSlide(locked + box(bold), { layout: box(p(''), { placeholder: '<p:ph type="title"/>' }) });
  copierOf(presentation, 0).getAgain()(into(presentation));
  // The title and the box stand at 0 and 1, and the copy comes behind them.
  const copy = drawingsOf(presentation)[2]!;
  expect(copy.isPlaceholder()).toBe(false);
  expect(copy.isLocked('noChangeAspect')).toBe(true);
  const controller = presentation.getGraphicController(0)!;
  // The paste leaves the copy selected. The box is added to it, so canGroup speaks about both.
  controller.selectObject(drawingsOf(presentation)[1]!, 0);
  expect(controller.canGroup()).toBe(true);
});

// The placeholder is set after the chart is on the slide. Its copy must have the same colour
// mapping as the original, though it may lose the placeholder.
test('a chart in a placeholder is copied with the colours of the theme', () => {
  const presentation = openSlide('');
  const chart = newChart(c_oKweChartTypeSettings.pie, { x: 0, y: 0, width: 100, height: 50 })!;
  presentation.addToSlide(() => [chart]);
  chart.getUniNvProps()!.nvPr!.setPh(new Ph());
  copierOf(presentation, 0).getAgain()(into(presentation));
  expect((drawingsOf(presentation)[1] as CChartSpace).clrMapOvr).toBe(chart.clrMapOvr);
});

// A member of a diagram can have a frame for its text and an id that ties it to an item. A shape
// on its own has neither, so both must be null in the copy.
test('a shape of a diagram is one of its own on a slide', () => {
  const diagram = createDiagram('Basic_Process', { x: 0, y: 0, width: 150, height: 90 })!;
  openSlide('').addToSlide(() => [diagram]);
  diagram.recalculate();
  const [member] = diagram.spTree as CShape[];
  // Turns the text by a quarter within its shape.
  member!.setTxXfrm(Object.assign(member!.spPr!.xfrm!.createDuplicate(), { rot: Math.PI / 2 }));
  const [copy] = copyDrawings([member!]).map(({ Drawing }) => Drawing as CShape);
  expect(copy).toMatchObject({ modelId: null, txXfrm: null });
  // The turn of the text is not lost with its frame: it goes into the direction of the text body.
  expect(copy!.txBody!.bodyPr!.vert).toBe(nVertTTvert);
});

// A diagram keeps its pictures twice: in the shapes that are drawn and in the data from which
// these can be built again. Both have to follow when a picture gets a new name.
test('the pictures of a diagram have the names that they get elsewhere, in its data too', () => {
  const slide = openSlide('');
  const diagram = createDiagram('Picture_Caption_List', { x: 0, y: 0, width: 150, height: 90 })!;
  slide.addToSlide(() => [diagram]);
  diagram.recalculate();
  // Looks for the first member that is made to hold a picture.
  const { spPr } = diagram.spTree.find((member) => diagram.takesPicture(member))!;
  spPr!.setFill(CreateBlipFillUniFillFromUrl('here.png'));
  spPr!.handleUpdateFill();
  const drawings: DrawingCopyObject[] = [];
  const read = readSlidePayload(dataOf(copierOf(slide, 0)), new BinaryPPTYLoader(), () => ({
    Drawings: drawingReader(drawings),
  }));
  const pictures = read!.images;
  expect(pictures.map(({ Url }) => Url)).toContain('here.png');
  // Gives each picture a new address, as it happens when pictures are stored in the target. The
  // copy is taken after this.
  for (const picture of pictures) picture.SetUrl('there.png');
  const copy = drawings[0]!.Drawing.copy() as SmartArt;
  // The new diagram gets nothing but the kept parts of the copy. What it reads from them is
  // therefore what is in the data, not what the drawn shapes say.
  const again = new SmartArt();
  (again as Keeping).kept = keptOf(copy);
  const named = again.getParts().dataModel!.ptLst!.list.flatMap(({ spPr: own }) => pictureOf(own) ?? []);
  expect(named).toEqual(['there.png']);
  expect(copy.spTree.flatMap(({ spPr: own }) => pictureOf(own) ?? [])).toEqual(['there.png']);
});

// The chart has both a workbook of its own and a reference to one elsewhere. The choice decides
// which one stays; without a choice the reference does.
test('a chart has the data that is chosen for it: of a workbook elsewhere, or of that which it brings', () => {
  const chosen = (option: SpecialPasteOption | null): [boolean, boolean] => {
    const chart = new CChartSpace();
    chart.setXLSX(Uint8Array.of(1));
    chart.setExternalReference(new CChartExternalReference());
    // Whoever pastes such a chart is offered three ways.
    expect(chartOptions([chart], false)).toHaveLength(3);
    const [{ Drawing }] = withChosenData([new DrawingCopyObject(chart, 0, 0, 1, 1)], option) as [DrawingCopyObject];
    // Choosing works on a copy: the chart that was read still has its workbook, so another choice
    // can be made from it later.
    expect(chart.XLSX).toHaveLength(1);
    const { XLSX, externalReference } = Drawing as CChartSpace;
    return [!!XLSX?.length, externalReference !== null];
  };
  expect(chosen(null)).toEqual([false, true]);
  expect(chosen(options.destinationFormattingLink)).toEqual([false, true]);
  expect(chosen(options.sourceFormattingEmbedding)).toEqual([true, false]);
});

// The payload holds the drawings twice: content 0 plain and content 1 with the look of the source.
// Each content is read into the list with its number.
test('a chart that keeps its look has the colours of its own theme in another presentation', () => {
  const source = openSlide('');
  const { clrScheme } = source.Get_Theme()!.themeElements;
  // A colour that no usual theme has shows whether the chart brought its own.
  clrScheme.colors[g_clr_accent1] = CreateUniColorRGB(1, 2, 3);
  source.addToSlide(() => [newChart(c_oKweChartTypeSettings.barNormal, { x: 0, y: 0, width: 100, height: 60 })!]);
  const copies: [plain: DrawingCopyObject[], own: DrawingCopyObject[]] = [[], []];
  readSlidePayload(dataOf(copierOf(source, 0)), new BinaryPPTYLoader(), (content) => ({
    Drawings: drawingReader(copies[content]!),
  }));
  const target = openSlide('');
  // Both charts stand on the same slide, so the theme around them is the same and a difference can
  // only come from the copies.
  target.addToSlide(() => copies.map(([copy]) => copy!.Drawing));
  const colors = drawingsOf(target).map((drawing) => {
    drawing.recalculate();
    const { chartObj, chart } = drawing as CChartSpace;
    const [series] = chart!.plotArea!.getAllSeries();
    // The first series stands for the chart; its brush is what it is really drawn with.
    return chartObj!.picture.lookOf(new SeriesPart(series!)).brush!.getRGBAColor();
  });
  expect(colors[1]).toMatchObject({ R: 1, G: 2, B: 3 });
  expect(colors[0]).not.toEqual(colors[1]);
});

// The workbook is sent along as an extra section beside the chart. In a sheet the chart must keep
// the data it has, so the section is left aside there.
test.each([
  ['a', 3],
  // Data of this length are packed.
  ['a large', 1_000_000],
])('%s workbook comes along with a chart, but not to another sheet', (_name, size) => {
  const slide = openSlide('');
  slide.addToSlide(() => [newChart(c_oKweChartTypeSettings.pie, { x: 0, y: 0, width: 100, height: 50 })!]);
  const workbook = new Uint8Array(size).fill(7);
  const sections = [workbookSection(workbook)];
  // The copier of slides has no such section of its own, so the method is replaced to make it act
  // like one that copies from a workbook.
  const data = dataOf(Object.assign(copierOf(slide, 0), { getOwnSections: () => sections }));
  // A million bytes would be more than 1.3 million letters in Base64. Staying under 200000 shows
  // that they were packed.
  expect(data.length).toBeLessThan(200_000);
  // Half of the data are no payload, whether packed or not.
  expect(into(openSlide('')).pasteSlideData(data.slice(0, data.length / 2))).toBe(false);
  const pasted = (isOfSheet: boolean): Uint8Array | null => {
    const target = openSlide('');
    Object.assign(into(target), { isOfSheet }).pasteSlideData(data);
    return (drawingsOf(target)[0] as CChartSpace).XLSX;
  };
  const own = (drawingsOf(slide)[0] as CChartSpace).XLSX;
  // Length and last byte are compared instead of whole arrays, which keeps a failure readable with
  // a million entries.
  const known = [pasted(false), pasted(true)].map((found) => [found?.length, found?.at(-1)]);
  expect(known).toEqual([workbook, own].map((meant) => [meant?.length, meant?.at(-1)]));
});

// A pivot table is not brought along, although a workbook is offered. The chart gets cells of its
// own with the values that it last showed.
test('the chart of a pivot table shows elsewhere what it did: its totals stay behind', () => {
  const slide = openSlide('');
  const chart = newChart(c_oKweChartTypeSettings.barNormal, { x: 0, y: 0, width: 100, height: 50 })!;
  chart.setPivotSource(new CPivotSource());
  // The formula covers the five rows from 5 to 9, but the cache has just the values that are
  // given. What is pasted follows the cache.
  const cells = (column: string, ...values: (string | number)[]): SourceCells => ({
    Formula: `Pivot!$${column}$5:$${column}$9`,
    NumCache: values.map((val) => ({ val })),
  });
  const name = { Formula: 'Pivot!$C$4', NumCache: [{ val: 'Sum' }] };
  setChartSeries(chart, [{ Val: cells('C', 5, 7), Cat: cells('A', 'May', 'June'), TxCache: name }]);
  slide.addToSlide(() => [chart]);
  const data = dataOf(
    Object.assign(copierOf(slide, 0), { getOwnSections: () => [workbookSection(new Uint8Array(3))] }),
  );
  const target = openSlide('');
  into(target).pasteSlideData(data);
  const pasted = readChartData(drawingsOf(target)[0] as CChartSpace)!;
  // No workbook came along. The new cells are laid out as usual: the name in B1, two categories in
  // A2 to A3 and their values in B2 to B3.
  expect([
    pasted.workbook,
    ...pasted.cells.map(({ formula, values }) => [formula, ...values.map(([, text]) => text)]),
  ]).toEqual([null, ['Sheet1!$B$1', 'Sum'], ['Sheet1!$A$2:$A$3', 'May', 'June'], ['Sheet1!$B$2:$B$3', '5', '7']]);
});

// The drawing is a bare object with the one method that is asked for fonts. The group has none, so
// the search has to go into its members.
test('what a drawing writes has its fonts before it is pasted, in a group as well', () => {
  const slide = openSlide(box(bold));
  const chart = { getAllFonts: (names: Record<string, unknown>) => Object.assign(names, { Georgia: true }) };
  const group = { spTree: [chart] } as unknown as CGraphicObjectBase;
  // The usual font of the target is among the expected ones too, found by its name in the theme.
  // Both lists are sorted because the order of fonts does not matter.
  const theme = slide.Get_Theme().themeElements.fontScheme.checkFont('+mn-lt');
  expect([...fontsOfPaste([], slide, { drawings: [group] })].sort()).toEqual([theme, 'Georgia'].sort());
});

// Two lines become two paragraphs of one box, which getContentText joins with a space. One undo
// removes the box as a whole.
test('text that comes to a slide without a cursor stands in a box in its middle', () => {
  const presentation = openSlide('');
  into(presentation).pasteText('one\ntwo');
  expect(drawingsOf(presentation).map((drawing) => drawing.getContentText())).toEqual(['one two']);
  (History as CHistory).Undo();
  expect(drawingsOf(presentation)).toEqual([]);
});

// The same slide is pasted in two ways. First it takes on the layout of the target and is seen at
// its place; then it brings its own master, which must be added once even if the slide is pasted
// twice. Layouts with a name and without one are tried.
test.each(['Title', null])('slides look as others here, or bring their master, once: %s', (name) => {
  const holder = (type: string, place: readonly [number, number, number, number]): string =>
    box(p(''), { place, placeholder: `<p:ph type="${type}"/>` });
  // The title has no place of its own, so the place at which it is seen tells which layout it
  // hangs on.
  const title = box(p('head', '', ''), { placeholder: '<p:ph type="title"/>' }).replace(/<a:xfrm>.*?<\/a:xfrm>/, '');
  const source = openSlide(title + link, { layout: holder('title', [1, 2, 30, 40]) });
  const [master] = source.slideMasters;
  const [layout] = master!.sldLayoutLst;
  layout!.cSld.name = name;
  // A second layout that no slide uses shows whether the master comes complete.
  master!.addToSldLayoutLstToPos(1, layout!.createDuplicate());
  const paint = (): void => {};
  const data = dataOf(new SlidesCopier(source, source.Slides, paint));
  const target = openSlide('', { layout: holder('title', [5, 6, 70, 80]), master: box(p('other')) });
  target.slideMasters[0]!.sldLayoutLst[0]!.cSld.name = name;
  // The data are read anew for each paste, as the slides of the last one are part of the
  // presentation afterwards.
  const read = (): Slide[] => readSlides(data, target)!.slides;
  target.pasteSlides(read(), false);
  // The place 5 6 70 is that of the target's layout. With the layout of the source it would be 1 2
  // 30.
  expect(shown(target.Slides[1]!.cSld.spTree.slice(0, 1))).toEqual([expect.stringMatching(/^5 6 70 head/)]);
  expect(target.slideMasters).toHaveLength(1);
  // Keeps the list of changes of the last step. Reading makes many objects, and none of them may
  // add to it.
  const { Items: step } = (History as CHistory).Points.at(-1)!;
  const count = step.length;
  read();
  expect(step, 'what is read belongs to no step').toHaveLength(count);
  (History as CHistory).Undo();
  // With a name of its own, the theme of the target is told apart from the one that the slides
  // bring.
  target.slideMasters[0]!.Theme!.name = 'own';
  target.pasteSlides(read(), true);
  target.pasteSlides(read(), true);
  expect(target.Slides.slice(1).flatMap(({ cSld }) => shown(cSld.spTree.slice(0, 1)))).toEqual(
    Array.from({ length: 2 }, () => expect.stringMatching(/^1 2 30 head/)),
  );
  // One master with one layout was there, and one with both of its layouts came. A third entry
  // would mean that the second paste did not find the first one's master.
  expect(
    target.slideMasters.map(({ sldLayoutLst }) => sldLayoutLst.length),
    'further slides can have the other layouts',
  ).toEqual([1, 2]);
  (History as CHistory).Undo();
  // The two undos must take the master away as well as the slides.
  (History as CHistory).Undo();
  expect([target.Slides.length, target.slideMasters.length]).toEqual([1, 1]);
});

// One comment with a reply is on the slide. The slide is duplicated in its presentation and pasted
// into another one, so the copy is the second slide in both.
test('comments go along with copies of their slide, here and elsewhere', () => {
  const source = openSlide('');
  const comment = Object.assign(new CCommentData(), { m_sUserName: 'Ann', m_sText: 'Why?' });
  comment.Add_Reply(Object.assign(new CCommentData(), { m_sUserName: 'Ben', m_sText: 'So' }));
  source.addSlideComment(comment);
  source.duplicateSlides([source.Slides[0]!]);
  const data = dataOf(new SlidesCopier(source, source.Slides.slice(0, 1), () => {}));
  const target = openSlide('');
  target.pasteSlides(readSlides(data, target)!.slides, false);
  for (const { Slides } of [source, target]) {
    const [{ Data }] = Slides[1]!.comments as [SlideComment];
    // The comment and its replies are put in one list, so their order is checked too.
    expect([Data, ...Data.m_aReplies].map((one) => `${one.m_sUserName}: ${one.m_sText}`)).toEqual([
      'Ann: Why?',
      'Ben: So',
    ]);
  }
});

// Each slide has a place for links and an id in its file. Pasting after a cut has to give both
// back, or links and sections that name the slide would lose it.
test('a slide that is moved by cut and paste stands for itself: links and sections find it where it was', () => {
  const presentation = openSlide('', { others: ['', '', ''] });
  const places = (): unknown[] => presentation.Slides.map(({ linkPlace, fileId }) => [linkPlace, fileId]);
  const before = places();
  presentation.showSlide(1);
  const copier = new SlidesCopier(presentation, presentation.Slides.slice(1, 3), () => {});
  // Made before the cut, and used twice afterwards. The first use brings the slides themselves
  // back, the second makes new ones.
  const paste = copier.getAgain();
  copier.remove();
  expect(places()).toEqual([before[0], before[3]]);
  paste(into(presentation));
  expect(places()).toEqual(before);
  // Second copies are other slides, and come behind all that were pasted.
  paste(into(presentation));
  // The second pair has no place and no id yet, and stands behind the first pair but in front of
  // the slide that followed the cut.
  expect(places()).toEqual([before[0], before[1], before[2], [null, null], [null, null], before[3]]);
  // Three steps were made: the cut and two pastes.
  for (let step = 0; step < 3; step++) (History as CHistory).Undo();
  expect(places()).toEqual(before);
});

// The two members have the ids 2 and 3 in a group with id 4. The effect belongs to the member with
// id 3, not to the group, so the numbers of members must be followed as well.
test('members of a group keep their effects, wherever the group is pasted', () => {
  const members = box(p('a')) + box(p('b')).replace('id="2"', 'id="3"');
  const presentation = openSlide(
    `<p:grpSp><p:nvGrpSpPr><p:cNvPr id="4" name="g"/><p:cNvGrpSpPr/><p:nvPr/></p:nvGrpSpPr><p:grpSpPr/>${members}</p:grpSp>`,
  );
  const [slide] = presentation.Slides;
  addClickEffect(slide!, 3, 'appear');
  const copier = copierOf(presentation, 0);
  const data = dataOf(copier);
  const other = openSlide('');
  into(other).pasteSlideData(data);
  // Lists the texts of those members that the timing of the slide knows by number.
  const animated = ({ Slides: [shown] }: CPresentation): unknown[] =>
    (shown!.cSld.spTree[0] as CGroupShape).spTree
      .filter((member) => shown!.timing?.drawings.has(member.getFormatId()!))
      .map((member) => member.getDocContent()!.GetText().trim());
  expect([animated(presentation), animated(other)]).toEqual([['b'], ['b']]);
});

// Three slides: on the first, "on" leads to the second and "away" to the third. The first two are
// copied, so elsewhere one link still has its goal and the other does not.
test('links to slides lead on to those that are pasted together, others go, and people hear of it', () => {
  const told: unknown[] = [];
  // Collects error notices and lets other events pass. The editor is shared, so it is taken away
  // again when the test ends.
  const sendEvent = (name: string, notice: unknown): void => void (name === 'kwe_onError' && told.push(notice));
  setEditor({ sendEvent } as unknown as EditorApi);
  onTestFinished(() => setEditor(null));
  const source = openSlide(box(p('on')) + box(p('away')));
  const [first] = source.Slides;
  for (const at of [1, 2]) source.insertSlide(at, source.createSlide(first!.Layout!));
  for (const [index, drawing] of drawingsOf(source).entries()) {
    const link = new CT_Hyperlink();
    // A link to a slide is an action with the place of that slide. The drawing at index n leads to
    // slide n + 1.
    link.id = slideAction + source.linkPlaceOf(source.Slides[index + 1]!);
    drawing.getCNvProps()!.setHlinkClick(link);
  }
  const data = dataOf(new SlidesCopier(source, source.Slides.slice(0, 2), () => {}));
  // Something else may have been copied since.
  const back = readSlides(data, source)!;
  // The third argument tells that the slides are at home in this presentation, where the goals of
  // their links still exist.
  source.pasteSlides(back.slides, false, back.isOwn);
  source.showSlide(1);
  // Adds a single drawing from the first slide to the pasted one, which is the slide that is
  // shown.
  into(source).pasteSlideData(dataOf(copierOf(source, 0)));
  const linksOf = ({ cSld }: Slide): (string | null)[] =>
    cSld.spTree.map((drawing) => drawing.getCNvProps()!.hlinkClick?.id ?? null);
  // At home nothing is lost: the pasted slide has both links, the added drawing has the first one
  // again, and no notice was sent.
  expect([linksOf(source.Slides[1]!), told]).toEqual([[...linksOf(first!), linksOf(first!)[0]], []]);
  const target = openSlide('');
  target.pasteSlides(readSlides(data, target)!.slides, false);
  // Elsewhere "on" has to lead to the second pasted slide by its place in the target. "away" has
  // lost its goal and its link.
  expect(linksOf(target.Slides[1]!)).toEqual([slideAction + target.linkPlaceOf(target.Slides[2]!), null]);
  expect(told).toEqual([c_oKweError.ID.SlideLinksGone]);
  // Another slide has the place here that a drawing led to.
  into(target).pasteSlideData(dataOf(copierOf(source, 0)));
  // The drawing was copied without the slide it led to. Its link must go although the target has a
  // slide at that place, and a second notice follows.
  const [pasted] = target.Slides[target.CurPage]!.cSld.spTree.slice(-1);
  expect([pasted!.getContentText(), pasted!.getCNvProps()!.hlinkClick ?? null]).toEqual(['on', null]);
  expect(told).toHaveLength(2);
});

// The source writes 24 points in white Georgia, the target 18 points in black Arial. Size is kept
// in both cases; font and colour are kept only if the slides bring their own look.
test.each([
  ['here', false, 'Arial', 0],
  ['elsewhere', true, 'Georgia', 255],
])('pasted text is as large as it was, and else looks as is usual %s', (_where, isOwnLook, font, white) => {
  // Builds the default style of a presentation with one level; the same number for red, green and
  // blue makes a gray, from 0 for black to 255 for white.
  const usual = (size: number, name: string, gray: number): TextListStyle => {
    const style = new TextListStyle();
    const [level] = (style.levels = [new CParaPr()]);
    level!.DefaultRunPr = Object.assign(new CTextPr(), { FontSize: size });
    level!.DefaultRunPr!.RFonts.SetAll(name);
    level!.DefaultRunPr!.Unifill = CreateSolidFillRGB(gray, gray, gray);
    return style;
  };
  const sign = { layout: box(p('sign', '', '')) };
  // The text gives no size itself, so it depends on the default style. Its box is as large as its
  // text, without wrapping.
  const source = openSlide(box(p('text', '', ''), { body: 'wrap="none"><a:spAutoFit/>' }), sign);
  source.pres.defaultTextStyle = usual(24, 'Georgia', 255);
  const data = dataOf(new SlidesCopier(source, source.Slides, () => {}));
  const target = openSlide('');
  target.pres.defaultTextStyle = usual(18, 'Arial', 0);
  target.pasteSlides(readSlides(data, target)!.slides, isOwnLook);
  const text = target.Slides[1]!.cSld.spTree[0] as CShape;
  const signs = target.Slides[1]!.Layout!.cSld.spTree as CShape[];
  const looks = [text, ...signs].map((shape) => {
    const { TextPr } = shape.getDocContent()!.GetFirstParagraph()!.Get_CompiledPr2(false);
    return [shape.getFirstFontSize(), TextPr.RFonts.Ascii?.Name, TextPr.Unifill!.getRGBAColor().R];
  });
  // With its own look the slide brings its layout, whose sign is a second shape to check.
  // Otherwise it uses the empty layout of the target, and one entry is left.
  expect(looks).toEqual(Array(isOwnLook ? 2 : 1).fill([24, font, white]));
  into(target).pasteSlideData(dataOf(copierOf(source, 0)));
  // A drawing that is pasted alone keeps its size as well.
  expect((target.Slides[target.CurPage]!.cSld.spTree.at(-1) as CShape).getFirstFontSize()).toBe(24);
  expect(text.getFrame().extX, 'a frame that is larger than its text').toBe(drawingsOf(source)[0]!.getFrame().extX);
});

// The cell says nothing about its text, which is 14 points in the source and would be 18 in the
// target.
test('text in a pasted table is as large as it was, and else looks as its style says', () => {
  const usual = (size: number, font = 'Arial') => ({
    defaultStyle: `<a:lvl1pPr><a:defRPr sz="${size}00"><a:latin typeface="${font}"/></a:defRPr></a:lvl1pPr>`,
  });
  const cell = `<a:tc><a:txBody><a:bodyPr/><a:lstStyle/>${p('x', '', '')}</a:txBody><a:tcPr/></a:tc>`;
  const source = openSlide(table('', [[cell]]), usual(14, 'Georgia'));
  const target = openSlide('', usual(18));
  target.pasteSlides(readSlides(dataOf(new SlidesCopier(source, source.Slides, () => {})), target)!.slides, true);
  into(target).pasteSlideData(dataOf(copierOf(source, 0)));
  // One table came with its slide and one by itself, so two entries are expected.
  const tables = target.Slides.flatMap(({ cSld }) => cSld.spTree as CGraphicFrame[]);
  const levels = tables.map(({ graphicObject }) => graphicObject!.allCells()[0]!.lstStyle!.levels[0]!.DefaultRunPr!);
  // The size is written into the list style of the cell. The font is left undefined there, so that
  // the style of the table can still decide it.
  expect(levels.map(({ FontSize, RFonts }) => [FontSize, RFonts.Ascii])).toEqual(Array(2).fill([14, undefined]));
});

// Three boxes with four lists: letters in brackets, interrupted by a plain line, then figures,
// then a sign. The plain line ends the first list, so "c" begins one of its own.
test('each list of a slide counts for itself in a text, with the numbers that it had', () => {
  const items = (type: string, ...texts: string[]): string =>
    box(texts.map((text) => p(text, text === '-' ? '' : `><a:buAutoNum type="${type}"/>`)).join(''));
  const sign = box(
    p('e', '><a:buClr><a:schemeClr val="accent2"/></a:buClr><a:buFont typeface="Wingdings"/><a:buChar char="n"/>'),
  );
  const shapes = items('alphaLcParenR', 'a', 'b', '-', 'c') + items('arabicPeriod', 'd') + sign;
  const data = dataOf(copierOf(openSlide(shapes), 0, 1, 2));
  useHistory();
  const document = documentOf('x^y');
  document.Styles = new CStyles();
  into(document).pasteSlideData(data);
  const texts = document.GetAllDrawingObjects().flatMap((holder) => holder.GetAllDocContents());
  const lines = texts.flatMap((text) => text.GetAllParagraphs({ All: true }) as Paragraph[]);
  // Lists are told by the order in which they first occur, since their ids are made while pasting.
  const lists = [...new Set(lines.flatMap(({ Pr }) => Pr.NumPr?.NumId ?? []))];
  const labels = lines.map(({ Pr: { NumPr: place } }) => {
    const list = place ? document.Numbering.GetNum(place.NumId!) : null;
    // The label is asked for with the count 1, whatever the place of the line is. It shows the
    // format of the list, which is why "a" and "b" both give "a)".
    return list ? `${lists.indexOf(list.Id)} ${list.GetText(place!.Lvl!, [1])}` : '';
  });
  expect(labels).toEqual(['0 a)', '0 a)', '', '1 a)', '2 1.', '3 n']);
  // The sign keeps its font, and its theme colour has become a fixed one: 32 is the hexadecimal 20
  // of accent2.
  const { RFonts, Unifill } = document.Numbering.GetNum(lists[3]!)!.GetLvl(0)!.TextPr;
  expect([RFonts.Ascii!.Name, Unifill!.getRGBAColor()]).toMatchObject(['Wingdings', { R: 0, G: 0, B: 32 }]);
});

// Moving the start of the selection to the second paragraph leaves out the number 1. The HTML list
// has to begin with 2 to show the same numbers.
test('a part of a list of a slide has its numbers in the HTML of a copy', () => {
  const lines = ['a', 'b', 'c'].map((text) => p(text, '><a:buAutoNum type="arabicPeriod"/>'));
  const presentation = openSlide(box(lines.join('')));
  const text = drawingsOf(presentation)[0]!.getDocContent()!;
  presentation.enterDrawingText(text);
  presentation.SelectAll();
  text.Selection.StartPos = 1;
  expect(new CopyProcessor(presentation).getHtml('')).toMatch(/^<ol style="[^"]*list-style-type:decimal" start="2">/);
});

// The first text is 40 points scaled by half, so it is 20 in the document, with no scaling left.
// The second one was larger than its shape and stays at 40, so the shape has to grow.
test.each([
  ['shrinks to fit', '><a:normAutofit fontScale="50000" lnSpcReduction="20000"/>', 20],
  ['goes beyond its shape', 'anchor="b">', 40],
])('text that %s on a slide is whole in a document', (_name, body, size) => {
  const long = p('A long title that needs more room', '', 'sz="4000"');
  // The second box makes both become a group, whose first member is the long title.
  const slide = openSlide(box(long, { place: [0, 0, 200, 60], body }) + box(p('b'), { place: [0, 100, 50, 50] }));
  const data = dataOf(copierOf(slide, 0, 1));
  useHistory();
  const document = documentOf('x');
  into(document).pasteSlideData(data);
  const group = document.GetAllDrawingObjects()[0]!.GraphicObj as CGroupShape;
  const shape = group.spTree[0] as CShape;
  expect(shown([group, shape])[1]).toMatch(new RegExp(` ${size}$`));
  // A hundredth of a millimetre is allowed for rounding.
  expect(shape.contentHeight).toBeLessThanOrEqual(shape.extY + 0.01);
});

// The connector hangs on the lower side of the box, 762000 units or 60 points down. The box grows
// when its text is put in a document, so the line has to move to the new edge.
test('a connector begins at the edge of a shape that grows with its text in a document', () => {
  const long = p('A long title that needs more room', '', 'sz="4000"');
  const below = link.replace(' idx="1"', ' idx="2"').replace('y="0"', 'y="762000"');
  const data = dataOf(copierOf(openSlide(box(long, { place: [0, 0, 200, 60] }) + below), 0, 1));
  useHistory();
  const document = documentOf('x');
  into(document).pasteSlideData(data);
  const group = document.GetAllDrawingObjects()[0]!.GraphicObj as CGroupShape;
  // Places of members are worked out with their group, so the layout runs before the two are
  // compared.
  group.recalculate();
  const [shape, line] = group.spTree as [CShape, CShape];
  expect(toFrame(line.transform, 0, 0)[1]).toBeCloseTo(toFrame(shape.transform, 0, shape.extY)[1]);
});

// The paragraph mark is 60 points in the markup, but the text is 15 by its list style. Neither the
// mark nor the link may keep a look of its own in the document, or lines would become too high.
test('a link has the look of its text in a document, as the mark behind it, and spaces are as large as they were', () => {
  const link = '<a:hlinkClick r:id="" action="ppaction://hlinkshowjump?jump=nextslide"/>';
  const text = `<a:p><a:pPr><a:spcBef><a:spcPct val="50000"/></a:spcBef></a:pPr><a:r><a:rPr>${link}</a:rPr><a:t>next</a:t></a:r><a:endParaRPr sz="6000"/></a:p>`;
  const list = '<a:lvl1pPr><a:defRPr sz="1500"/></a:lvl1pPr>';
  const data = dataOf(copierOf(openSlide(box(text + text, { list })), 0));
  useHistory();
  const document = documentOf('x');
  into(document).pasteSlideData(data);
  const [holder] = document.GetAllDrawingObjects();
  const sizes = new Set<unknown>();
  // Goes through the runs; returning false lets the walk go on to the next one.
  holder!.GraphicObj!.getDocContent()!.CheckRunContent((run) => {
    sizes.add(run.Get_CompiledPr().FontSize);
    return false;
  });
  expect([...sizes]).toEqual([15]);
  const spaces = holder!.GraphicObj!.getDocContent()!.GetAllParagraphs();
  // On slides, there is none above the first line.
  expect(spaces.map(({ Pr }) => Math.round((Pr.Spacing.Before! * 72) / 25.4))).toEqual([0, 9]);
});

// The reduction is taken off the spacing in percentage points: 100 less 20 gives 0.80, and 90 less
// 20 gives 0.70. Multiplying would give 0.72 for the second line.
test('lines that were brought together to fit into their shape are as close in a document', () => {
  const body = '><a:normAutofit fontScale="80000" lnSpcReduction="20000"/>';
  const data = dataOf(
    copierOf(openSlide(box(p('a') + p('b', '><a:lnSpc><a:spcPct val="90000"/></a:lnSpc>'), { body })), 0),
  );
  useHistory();
  const document = documentOf('x');
  into(document).pasteSlideData(data);
  const texts = document.GetAllDrawingObjects()[0]!.GraphicObj!.getDocContent()!.GetAllParagraphs();
  expect(texts.map(({ Pr }) => Pr.Spacing.Line!.toFixed(2))).toEqual(['0.80', '0.70']);
});

// Boxes that would shrink to nothing or lose their room keep their 100 by 50 points. Only the one
// that really is as large as its text goes on fitting itself to it.
test.each([
  ['an empty shape whose text would not wrap', '', 'wrap="none">', [100, 50]],
  ['an empty shape that would grow', '', '><a:spAutoFit/>', [100, 50]],
  ['a label in a large shape', 'a', 'wrap="none" anchor="ctr">', [100, 50]],
  ['a box that is as large as its text', 'Long enough for its box', 'wrap="none"><a:spAutoFit/>', null],
])('%s comes from a slide into a text with its size', (_name, text, body, size) => {
  const data = dataOf(copierOf(openSlide(box(p(text), { body })), 0));
  useHistory();
  const document = documentOf('x');
  into(document).pasteSlideData(data);
  const shape = document.GetAllDrawingObjects()[0]!.GraphicObj as CShape;
  shape.recalculate();
  // For the last case no size is given, as it depends on the letters; just its fitting is checked.
  if (size) expect([shape.extX, shape.extY].map((length) => Math.round((length * 72) / 25.4))).toEqual(size);
  expect(shape.checkAutofit()).toBe(!size);
});

// The distances that paragraphs and cells have come from the styles of their document. Slides know
// no such styles, so what they amount to has to be written into the text and the cells themselves.
test('text and tables come onto a slide as they stood in a document that begins with other distances', () => {
  useHistory();
  const source = documentOf('[one//two]');
  source.Styles = new CStyles(false);
  source.Styles.AddMissingStyles(true);
  // Puts a table with one cell between the paragraphs, so texts and tables are both in the
  // selection.
  source.AddToContent(1, new CTable(null, source, true, 1, 1, [50]));
  source.SelectAll();
  const passing = passingDocument();
  const { texts, tables } = partsForSlide(readDocumentPayload(dataOf(new CopyProcessor(source)), passing)!, passing);
  const { After, Line } = texts[0]!.Pr.Spacing;
  // Nothing written counts as the usual value: no space after the paragraph, and single lines.
  expect([After ?? 0, Line ?? 1]).toEqual([0, 1]);
  // An empty line is as high as its neighbours.
  expect(texts[1]!.TextPr.Value.FontSize).toBe(10);
  expect(tables[0]!.Content[0]!.Content[0]!.GetMargins().Left.W).toBeCloseTo(1.9);
});

// Each of three items has its own level with a sign and a font. The second half of the test turns
// a text box with an equation into one for slides.
test('signs of lists and equations in text boxes of a document come onto a slide', () => {
  useHistory();
  const source = documentOf('[tick/dash/star]');
  source.Styles = new CStyles();
  const num = source.Numbering.CreateNum();
  const signs = [
    ['\uf0fc', 'Wingdings'],
    ['–', 'Arial'],
    ['★', 'Symbola'],
  ] as const;
  for (const [index, [sign, font]] of signs.entries()) {
    const textPr = new CTextPr();
    textPr.RFonts.SetAll(font);
    num.SetLvlByType(index, c_oKweNumberingLevel.Bullet, sign, textPr);
    (source.Content[index] as Paragraph).SetNumPr(num.Id, index);
  }
  const passing = passingDocument();
  const { texts } = partsForSlide(readDocumentPayload(dataOf(new CopyProcessor(source)), passing)!, passing);
  const bullets = texts.map(({ Pr }) => [Pr.Bullet?.bulletType?.Char, Pr.Bullet?.bulletTypeface?.typeface]);
  // Symbol fonts number their signs from f000, so f0fc becomes the letter with the number fc, "ü",
  // in the same font. The other two signs are ordinary characters and stay.
  expect(bullets).toEqual([['ü', 'Wingdings'], signs[1], signs[2]]);
  const textBox = shape('rect', 50, 20, {}, 'x');
  textBox.textBoxContent!.GetFirstParagraph()!.AddToContent(0, new ParaMath());
  // The text box is put in a group, since the whole group is converted and its members have to
  // follow.
  const [member] = (group([1, 1], 1, 1, textBox).convertToPPTX() as CGroupShape).spTree;
  const { Content } = member!.getDocContent()!.GetFirstParagraph()!;
  expect(Content.some(({ Type }) => Type === para_Math)).toBe(true);
});

// A size of 31 comes from the defaults of the document and stands nowhere in the text. It has to
// be written into the runs of the equation, as slides do not have these defaults.
test('an equation from a text is as large on a slide as the words beside it', () => {
  useHistory();
  const source = documentOf('[words]');
  source.Styles = new CStyles();
  source.Styles.Default.TextPr.FontSize = 31;
  const equation = ParaMath.fromMathML('<math><mfrac><mi>a</mi><mi>b</mi></mfrac></math>');
  (source.Content[0] as Paragraph).AddToContent(0, equation);
  source.SelectAll();
  const passing = passingDocument();
  const { texts } = partsForSlide(readDocumentPayload(dataOf(new CopyProcessor(source)), passing)!, passing);
  const sizes = new Set<number | undefined>();
  texts[0]!.CheckRunContent((run) => {
    // The run at the end of the paragraph is no part of the words or the equation and is passed
    // over.
    if (!run.IsParaEndRun()) sizes.add(run.Pr.FontSize);
    return false;
  });
  expect([...sizes]).toEqual([31]);
  const title = openSlide(box(p('words')));
  const [words] = drawingsOf(title)[0]!.getDocContent()!.GetAllParagraphs();
  words!.AddToContent(0, ParaMath.fromMathML('<math><msqrt><mi>a</mi></msqrt></math>'));
  // The other way round: the slide gives 44 points as the default of the paragraph, and the
  // equation has to have this size when the paragraph is turned into one for texts.
  words!.Pr.DefaultRunPr = Object.assign(new CTextPr(), { FontSize: 44 });
  const equationInText = ConvertParagraphToWord(words!).Content.find(({ Type }) => Type === para_Math) as ParaMath;
  expect(equationInText.Root.compileTextPr(false, true)?.FontSize).toBe(44);
});

// Copies the cells a, b, d and e. Pasted from here they replace cells; from elsewhere they are
// added; without a cursor in the table they make a new one.
test('copied cells go over those at the cursor of a table on a slide, and stand beside it without one', () => {
  const presentation = openSlide(
    table('', [
      ['a', 'b', 'c'],
      ['d', 'e', 'f'],
    ]),
  );
  const [frame] = drawingsOf(presentation) as CGraphicFrame[];
  const cells = frame!.graphicObject!;
  // The cell is made the current one first, and then the text of the frame is entered, so that the
  // paste finds the cursor in this cell.
  const enter = (column: number): void => {
    cells.CurCell = cells.Content[0]!.Content[column]!;
    presentation.enterTextOfDrawing(frame!.content, 0);
  };
  enter(0);
  cells.SelectRange(0, 0, 1, 1);
  // The frame has a text of its own around the table. It must be marked as selected too, so that
  // the copier sees the selection of cells.
  Object.assign(frame!.content.Selection, { Use: true, StartPos: 0, EndPos: 0 });
  const copier = new CopyProcessor(presentation);
  // Both forms are taken while the cells are selected; the selection is removed before pasting.
  const [again, data] = [copier.getAgain(), dataOf(copier)];
  presentation.RemoveSelection();
  enter(1);
  // Those of another presentation take no words away.
  const fromElsewhere = (to: PasteProcessor): unknown => to.pasteSlideData(data);
  // From the second column on, the copied cells cover b, c, e and f, which leaves "aab" and "dde".
  // From elsewhere, the four come in before the letters of the table, which are all still there.
  // No second table appears in either case.
  for (const [paste, expected] of [[again, 'aabdde'] as const, [fromElsewhere, 'abdeabcdef'] as const]) {
    paste(into(presentation));
    expect([frame!.getContentText().split(/\s+/).join(''), drawingsOf(presentation).length]).toEqual([expected, 1]);
    (History as CHistory).Undo();
    // Undoing may leave the cursor elsewhere, so it is put back for the next round.
    enter(1);
  }
  // Leaves the text of the table. Now there are no cells to go over, and the same copy becomes a
  // drawing.
  presentation.enterDrawingText(null);
  again(into(presentation));
  expect(drawingsOf(presentation).length).toBe(2);
});

// Tabs part columns and line breaks part rows, and a break at the very end opens no further row.
// Two rows of two words fit the four selected cells exactly.
test('text alone has words for each selected cell of a table, which look as those before', () => {
  const presentation = openSlide(
    table('', [
      ['a', 'b'],
      ['c', 'd'],
    ]),
  );
  const [frame] = drawingsOf(presentation) as CGraphicFrame[];
  const cells = frame!.graphicObject!;
  const lines = cells.GetAllParagraphs({ All: true });
  // Sets a size on the lines themselves, so that it can be seen whether new words take it over.
  for (const line of lines) line.SetDirectTextPr(Object.assign(new CTextPr(), { FontSize: 14 }));
  const pasted = (text: string): string[] => {
    presentation.enterTextOfDrawing(frame!.content, 0);
    cells.SelectRange(0, 0, 1, 1);
    Object.assign(frame!.content.Selection, { Use: true, StartPos: 0, EndPos: 0 });
    into(presentation).pasteText(text);
    return textsOf(cells);
  };
  expect(pasted('1\t2\r\n3\t4\r\n')).toEqual(['1|2', '3|4']);
  expect(cells.GetAllParagraphs({ All: true }).map((line) => line.GetFirstRunPr().FontSize)).toEqual([14, 14, 14, 14]);
  // Lines of which there are too few are for one cell.
  expect(pasted('5\n6')).toEqual(['5/6|2', '3|4']);
});

// A copied row is added as a row of its own, unlike single cells. With the option to overwrite, it
// goes over the cells from the cursor on.
test('whole rows of a table on a slide come in above the one with the cursor, unless it is to be replaced', () => {
  const presentation = openSlide(
    table('', [
      ['a', 'b'],
      ['c', 'd'],
      ['e', ''],
    ]),
  );
  const [frame] = drawingsOf(presentation) as CGraphicFrame[];
  const cells = frame!.graphicObject!;
  const enter = (row: number, column: number): void => {
    cells.CurCell = cells.Content[row]!.Content[column]!;
    presentation.enterTextOfDrawing(frame!.content, 0);
  };
  enter(0, 0);
  cells.SelectRows(0, 0);
  Object.assign(frame!.content.Selection, { Use: true, StartPos: 0, EndPos: 0 });
  const copier = new CopyProcessor(presentation);
  const [again, data] = [copier.getAgain(), dataOf(copier)];
  // Without the selection, what is pasted depends on the cursor alone.
  presentation.RemoveSelection();
  const pasted = (paste: (to: PasteProcessor) => unknown, row: number): string[] => {
    enter(row, 1);
    paste(into(presentation));
    const shown = textsOf(cells);
    (History as CHistory).Undo();
    // Each paste is undone at once and the table checked, so the rounds do not build on one
    // another.
    expect(textsOf(cells)).toEqual(['a|b', 'c|d', 'e|']);
    return shown;
  };
  // Copies from here and those read from data have to act alike for whole rows.
  for (const paste of [again, (to: PasteProcessor) => to.pasteSlideData(data)]) {
    expect(pasted(paste, 1)).toEqual(['a|b', 'a|b', 'c|d', 'e|']);
    Object.assign(g_specialPasteHelper, { specialPasteStart: true, specialPasteProps: options.overwriteCells });
    // Writing starts in the second column, so the two cells reach one column beyond the table. The
    // row becomes "c", "a", "b", and the other rows get an empty cell at their end.
    expect(pasted(paste, 1)).toEqual(['a|b|', 'c|a|b', 'e||']);
    // Taken back before the second round, whose first paste is to go without an option again.
    g_specialPasteHelper.specialPasteStart = false;
  }
});
