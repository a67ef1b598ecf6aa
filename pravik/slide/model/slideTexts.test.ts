/*
 * Checks how text in slide shapes is laid out, fitted, edited, searched, undone and saved. A test
 * builds shape markup with `box` and `p`, lets `openSlide` turn it into a presentation, acts on
 * that through the calls an editor would make, and compares the model, the line positions or the
 * saved XML. The helpers `shapeOf`, `write` and `linesOf` carry most of this, and `savedSlide`
 * serves where the written file matters. Lengths in the model are millimetres and those in the
 * markup EMU, 12700 to a point, while expectations are mostly in whole points. Several tests count
 * undo steps exactly, so what belongs to one step is part of what they fix.
 */
import { beforeAll, expect, test, vi } from 'vitest';
import { fontLines } from '#converter/drawingml/bodyProperties.ts';
import { binaryToPptx } from '#converter/pptx/index.ts';
import { elementToText } from '#converter/xml/XmlElement.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { box, type DeckLook, openSlide, p } from '../../../tests/openedSlide.ts';
import '../../word/index.ts';
import '../../word/math/index.ts';
import { EThemeColor } from '../../common/base/codes/binary/documentProperties.ts';
import { text_fit_No, text_fit_NormAuto } from '../../common/base/codes/binary/presentationBinary.ts';
import { historydescription_Document_DragText } from '../../common/base/codes/historyDescriptions.ts';
import { highlight_None } from '../../common/base/codes/textFormatting.ts';
import { History } from '../../common/base/globals.ts';
import { ZipArchive } from '../../common/base/zip/ZipArchive.ts';
import type { CSolidFill } from '../../common/format/fills/fillKinds.ts';
import { kwe_CShapeProperty } from '../../common/format/interface/shapeProperties.ts';
import { CDocumentColor } from '../../common/formatting/CDocumentColor.ts';
import { drawnLinkColor, isDrawnLink } from '../../common/formatting/themeColors.ts';
import { CDocumentRenderer } from '../../common/graphics/print/CDocumentRenderer.ts';
import type { CHistory } from '../../common/history/CHistory.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import { CHyperlinkProperty } from '../../common/interaction/CHyperlinkProperty.ts';
import { CSearchSettings } from '../../common/search/CSearchSettings.ts';
import type { CGroupShape } from '../../common/shapes/objects/CGroupShape.ts';
import type { CShape } from '../../common/shapes/objects/CShape.ts';
import { textsOf } from '../../common/shapes/objects/text/drawingTexts.ts';
import { createDiagram } from '../../common/smartart/presets/createDiagram.ts';
import { CCommentData } from '../../word/annotations/CCommentData.ts';
import { FormatBrush } from '../../word/api/formatting/FormatBrush.ts';
import { docpostype_DrawingObjects } from '../../word/document/elementTypes.ts';
import { ParaMath } from '../../word/math/ParaMath.ts';
import type { ListDescription } from '../../word/numbering/listDescriptions.ts';
import type { ParaRun } from '../../word/run/ParaRun.ts';
import { findBesideText } from '../../word/search/besideText.ts';
import { CreateThemeUnifill } from '../../word/styles/CreateThemeUnifill.ts';
import { PresentationReader } from '../binary/PresentationReader.ts';
import { PresentationWriter } from '../binary/PresentationWriter.ts';
import { SlideComment } from '../comments/slideComments.ts';
import { CPresentation } from './CPresentation.ts';

// Line breaks, widths and shrink factors below come from measured letters, so the fonts have to be
// in place before the first text is laid out.
beforeAll(useFontPack);

/**
 * Millimetres become points, 25.4 to 72, and are rounded, so that an expectation holds in spite of
 * differences below half a point.
 */
const points = (length: number): number => Math.round((length * 72) / 25.4);
/**
 * The tree is read anew at each call, so an index means the place that a drawing has now: a box
 * that an edit adds behind the first one is found at 1. The cast is not checked; the caller must
 * know that a shape stands there.
 */
const shapeOf = (presentation: CPresentation, index = 0): CShape =>
  presentation.Slides[0]!.cSld.spTree[index] as CShape;

/**
 * Each line costs two undo steps, one for the paragraph and one for its text, and the tests that
 * count steps rely on that. Without lines the call only puts the cursor at the end of the text.
 */
function write(presentation: CPresentation, shape: CShape, ...lines: string[]): void {
  // The content has to be entered first, since the cursor calls after it act on whatever content
  // the presentation has as its target.
  presentation.enterContent(shape.getDocContent()!, docpostype_DrawingObjects);
  presentation.MoveCursorToEndPos();
  for (const line of lines) {
    presentation.AddNewParagraph();
    presentation.EnterText(line);
  }
}

/** Where each line of a text begins on the slide: its left end and its base, and the size of its first letters, in points. */
function linesOf({ transformText: matrix, txBody }: CShape): string {
  // One entry per laid-out line, not per paragraph, so a paragraph that wraps gives several
  // entries with the same size.
  const lines: string[] = [];
  for (const paragraph of txBody!.content.GetAllParagraphs({ All: true })) {
    let size = 0;
    paragraph.CheckRunContent((run) => {
      // The first size that is not zero wins; later runs cannot change it, though the callback
      // still sees them.
      size ||= run.Get_CompiledPr(false).FontSize ?? 0;
      return false;
    });
    for (const { Y, Ranges } of paragraph.Lines) {
      // Both values are in the coordinates of the text itself: the visible start of the first
      // range, and the line's base below the top of the paragraph's page. The matrix then brings
      // them onto the slide, so anchoring and turned text show in the result.
      const [x, y] = [Ranges[0]!.XVisible, paragraph.Pages[0]!.Y + Y];
      lines.push(`${points(matrix.TransformPointX(x, y))},${points(matrix.TransformPointY(x, y))}x${size}`);
    }
  }
  return lines.join(' ');
}

/**
 * `sz` counts hundredths of a point, so a size of 20 is written as 2000.
 */
const levels = (size: number, jc = 'l'): string => `<a:lvl1pPr algn="${jc}"><a:defRPr sz="${size * 100}"/></a:lvl1pPr>`;
/**
 * The string starts with `>` because `p` puts it inside a tag that is still open: attributes may
 * come first, then the bracket that closes the tag, then child elements. The `body` strings for
 * `box` work in the same way.
 */
const spaced = (kind: string, value: string): string => `><a:${kind}>${value}</a:${kind}>`;
/**
 * The empty last argument leaves the run without a size of its own. Only so can the sizes of the
 * list and title styles, such as 20 and 30 in the first case below, reach the letters.
 */
const plain = p('a', '', '');
/**
 * The text rectangle starts 317500 EMU from the left, which is 25 points, and the case that uses
 * it expects its line to begin there.
 */
const freeForm =
  '<a:custGeom><a:avLst/><a:gdLst/><a:rect l="317500" t="0" r="r" b="b"/><a:pathLst><a:path w="100" h="50"><a:moveTo><a:pt x="0" y="0"/></a:moveTo><a:lnTo><a:pt x="100" y="50"/></a:lnTo></a:path></a:pathLst></a:custGeom>';

// Boxes are 100 by 50 points unless a case says otherwise. A single 12-point line in the middle
// starts at 19 and has its base 10 lower, at 29. Where the outer spacing counts, 10 + 12 + 12 + 10
// makes 44 of the 50, so at the lower edge the text starts at 6 and the bases are at 26 and 38.
// Doubled spacing puts its extra 12 above the line, which moves the base from 10 to 22.
test.each<[string, string, DeckLook, string]>([
  [
    'a text box looks as the presentation says, a placeholder as the master does',
    box(plain) + box(plain, { placeholder: '<p:ph type="title"/>' }),
    {
      defaultStyle: levels(20),
      txStyles: `<p:titleStyle>${levels(30)}</p:titleStyle><p:otherStyle>${levels(40, 'r')}</p:otherStyle>`,
    },
    '0,20x20 0,30x30',
  ],
  ['lines are 1.2 times as high as their letters', box(p('a') + p('b')), {}, '0,10x10 0,22x10'],
  [
    'or as high as their font, where the text comes from a program with such lines',
    box(p('a') + p('b'), { body: `>${elementToText(fontLines())}` }),
    {},
    '0,9x10 0,21x10',
  ],
  [
    'wide spacing opens above a line',
    box(p('a', spaced('lnSpc', '<a:spcPct val="200000"/>')) + p('b')),
    {},
    '0,22x10 0,34x10',
  ],
  [
    'the space behind the last paragraph does not raise a text in the middle',
    box(p('a', spaced('spcAft', '<a:spcPts val="2000"/>')), { body: 'anchor="ctr">' }),
    {},
    '0,29x10',
  ],
  [
    'but counts where the shape asks for it, as that above the first does',
    box(p('a', spaced('spcBef', '<a:spcPts val="1000"/>')) + p('b', spaced('spcAft', '<a:spcPts val="1000"/>')), {
      body: 'anchor="b" spcFirstLastPara="1">',
    }),
    {},
    '0,26x10 0,38x10',
  ],
  [
    'the space at the end of a line leaves the edge to text that runs to the left',
    box(p('אא ', 'algn="r" rtl="1">')),
    {},
    '75,10x10',
  ],
  ['free forms say where their text stands', box(p('a'), { geometry: freeForm }), {}, '25,10x10'],
])('%s', (_name, shapes, look, expected) => {
  // The entries of several shapes are joined in tree order, so one string covers both the text box
  // and the placeholder of the first case.
  const presentation = openSlide(shapes, look);
  expect(presentation.Slides[0]!.cSld.spTree.map((shape) => linesOf(shape as CShape)).join(' ')).toBe(expected);
});

// The number is the tree index where the equation must end up: 0 for the shape that has the
// cursor, 1 for a box that the insertion itself has to add behind the existing one.
test.each([
  ['the cursor in a shape', 0],
  ['a new box where there is no cursor', 1],
])('an equation comes to %s, and so does what is typed next', (_name, index) => {
  const presentation = openSlide(box(p('a')));
  if (index === 0) {
    presentation.enterContent(shapeOf(presentation).getDocContent()!, docpostype_DrawingObjects);
    presentation.MoveCursorToEndPos();
  }
  // The edit wraps box and equation into one step, which is why two undos further down are enough:
  // one for the typed letter, one for the rest.
  presentation.edit(0, () => presentation.AddParaMath());
  presentation.EnterText('x');
  const shape = shapeOf(presentation, index);
  const [paragraph] = shape.getDocContent()!.GetAllParagraphs({ All: true });
  const equation = paragraph!.Content.find((item) => item instanceof ParaMath);
  // The typed letter must be in a run of the equation's root. A run beside the equation in the
  // paragraph would look similar on the slide but fail here.
  expect(equation?.Root.Content.some((item) => item.IsRun() && item.Content.length === 1)).toBe(true);
  expect(presentation.GetCurrentMath()).toBe(equation);
  presentation.Document_Undo();
  presentation.Document_Undo();
  // In both cases one shape is left: the first never had another, and in the second the added box
  // has to go together with its equation.
  expect(presentation.Slides[0]!.cSld.spTree).toHaveLength(1);
});

// The paragraph has no text run before the equation, so typing has to make one. Its size can only
// come from the paragraph end, 3000 in the markup and 30 in the model.
test('text is typed before an equation that begins a line, and looks as the end of the line says', () => {
  const presentation = openSlide(
    box('<a:p><a14:m><m:oMath><m:r><m:t>x</m:t></m:r></m:oMath></a14:m><a:endParaRPr sz="3000"/></a:p>'),
  );
  presentation.enterContent(shapeOf(presentation).getDocContent()!, docpostype_DrawingObjects);
  presentation.MoveCursorToStartPos();
  presentation.EnterText('If');
  const { Content } = shapeOf(presentation).getDocContent()!.GetFirstParagraph()!;
  expect([Content[0]!.IsRun() && Content[0].Pr.FontSize, Content[1]]).toEqual([30, expect.any(ParaMath)]);
});

// Box and symbol form a single step. The first undo takes the `x`, the second takes the symbol and
// its box, and the tree is back to one shape.
test('a symbol without a cursor gets a box, which goes with it', () => {
  const presentation = openSlide(box(p('a')));
  expect(presentation.AddSymbol('→', 'Caladea')).toBe(true);
  presentation.EnterText('x');
  expect(shapeOf(presentation, 1).getDocContent()!.GetText().trim()).toBe('→x');
  presentation.Document_Undo();
  presentation.Document_Undo();
  expect(presentation.Slides[0]!.cSld.spTree).toHaveLength(1);
});

// Three lines of 12 points need 36 of the 50, so the factor of the file is dropped as soon as `c`
// is written. Seven lines would need 84, hence 70 percent.
test('letters shrink while a text is too long for its shape, and take the size of the file when all is undone', () => {
  const presentation = openSlide(box(p('a') + p('b'), { body: '><a:normAutofit fontScale="90000"/>' }));
  const shape = shapeOf(presentation);
  const scale = (): number | undefined => shape.getBodyPr().textFit?.fontScale;
  const steps = [scale()];
  write(presentation, shape, 'c');
  steps.push(scale());
  write(presentation, shape, ...'defg');
  steps.push(scale());
  expect(shape.contentHeight).toBeLessThan(shape.extY);
  // Eight steps take back the four lines `d` to `g`, which leaves three lines at full size. The
  // two steps after that take back `c`, and then the factor must be the 90 percent of the file,
  // not one worked out anew: two lines would fit without any.
  for (let step = 0; step < 8; step++) presentation.Document_Undo();
  steps.push(scale());
  presentation.Document_Undo();
  presentation.Document_Undo();
  expect([...steps, scale()]).toEqual([90_000, undefined, 70_000, undefined, 90_000]);
});

// The first shape inherits its line distance and the second states 100 percent in each paragraph.
// The reduction has to reach both alike, so their heights must agree.
test('lines are closer in a text that shrinks, whoever says their distance, and a copy has that of the whole text', () => {
  const body = '><a:normAutofit fontScale="70000" lnSpcReduction="20000"/>';
  const single = '><a:lnSpc><a:spcPct val="100000"/></a:lnSpc>';
  const presentation = openSlide(box(p('a').repeat(3), { body }) + box(p('a', single).repeat(3), { body }));
  const shapes = [shapeOf(presentation), shapeOf(presentation, 1)];
  const [height, ownHeight] = shapes.map((shape) => shape.contentHeight);
  expect(ownHeight).toBeCloseTo(height!, 5);
  // What people read in the settings, or pick up for another text, is that of the whole text, too.
  const shown = shapes.map((shape) => shape.getDocContent()!.GetFirstParagraph()!.GetCalculatedParaPr()!.Spacing.Line);
  // The value is 1 and not 0.8: the reduction of 20 percent belongs to the fitting and must not
  // leak into the settings.
  expect(shown).toEqual([1, 1]);
  // A copy with source formatting writes the look into the paragraphs themselves. If the reduced
  // distance or the reduction went along, text pasted elsewhere would stay too close.
  const copies = shapes.map((shape) => shape.getCopyWithSourceFormatting());
  const spacings = copies.map((copy) => copy.getDocContent()!.GetFirstParagraph()!.Pr);
  expect(spacings.map(({ Spacing, LnSpcReduction }) => [Spacing.Line, LnSpcReduction])).toEqual([
    [1, undefined],
    [1, undefined],
  ]);
});

/**
 * Sizes are given as in the markup, in hundredths of a point, so `line(1000)` has letters of 10
 * points and a line height of 12.
 */
const line = (size: number): string => p('a', '', `sz="${size}"`);
/**
 * Empty paragraphs still take up height, here 12 points each by the size of their end mark. Three
 * of them add 36 points under a text.
 */
const emptyLines = '<a:p><a:endParaRPr sz="1000"/></a:p>'.repeat(3);

// What files of others hold.
test.each([
  ['with empty lines at its end', line(1000).repeat(4) + emptyLines, '><a:normAutofit/>', ''],
  ['with closer lines', line(1500).repeat(3), '><a:normAutofit lnSpcReduction="10000"/>', ''],
  [
    'with smaller letters and empty lines',
    line(1200).repeat(4) + emptyLines,
    '><a:normAutofit fontScale="92500" lnSpcReduction="10000"/>',
    '',
  ],
  ['of a title with two lines', line(2800).repeat(2), '><a:normAutofit fontScale="90000"/>', '<p:ph type="title"/>'],
  [
    'of a title with more lines than its frame',
    line(2800).repeat(4),
    '><a:normAutofit fontScale="90000"/>',
    '<p:ph type="title"/>',
  ],
  ['that has more room here', line(1000).repeat(4), '><a:normAutofit fontScale="80000" lnSpcReduction="10000"/>', ''],
])('a text %s stays as large as its file says when somebody corrects a letter', (_what, text, body, placeholder) => {
  // By the layout here some of these texts do not fit: in the first case four lines take 48 points
  // and the empty ones bring that to 84 of 50. The last case is the opposite, with 48 points that
  // would fit at full size though its file says 80 percent. A small correction must refit neither.
  const presentation = openSlide(box(text, { body, placeholder }));
  const shape = shapeOf(presentation);
  const scale = (): unknown[] => [shape.getBodyPr().textFit?.fontScale, shape.getBodyPr().textFit?.lnSpcReduction];
  // The values are taken before the cursor enters the text, so a refit on entering would be
  // noticed as well as one on typing.
  const given = scale();
  presentation.enterContent(shape.getDocContent()!, docpostype_DrawingObjects);
  presentation.MoveCursorToStartPos();
  presentation.EnterText('b');
  expect(scale()).toEqual(given);
});

// The text is that of the first case above, but anchored at the lower edge. There the empty lines
// keep their place at the bottom and push the letters out at the top, so here the overflow does
// count.
test('letters shrink where empty lines below them push them out of their shape', () => {
  const presentation = openSlide(box(line(1000).repeat(4) + emptyLines, { body: 'anchor="b"><a:normAutofit/>' }));
  const shape = shapeOf(presentation);
  presentation.enterContent(shape.getDocContent()!, docpostype_DrawingObjects);
  presentation.MoveCursorToStartPos();
  presentation.EnterText('b');
  // The height is read straight from the shape, so it has to be worked out after the edit. The
  // comparison lets the text be up to two percent higher than its shape.
  shape.recalculate();
  expect(shape.contentHeight).toBeLessThan(shape.extY * 1.02);
});

// After the two undos, writing into the other shape discards the steps that could have been
// redone. The size that the file gave must outlive that, since the first shape needs it again at
// the very end.
test('letters take the size of the file where a step before was taken back for good', () => {
  const presentation = openSlide(box(p('a'), { body: '><a:normAutofit fontScale="90000"/>' }) + box(p('b')));
  const shape = shapeOf(presentation);
  write(presentation, shape, 'c');
  presentation.Document_Undo();
  presentation.Document_Undo();
  write(presentation, shapeOf(presentation, 1), 'd', 'e');
  write(presentation, shape, ...'fghijk');
  const history = History as CHistory;
  // Undo runs until nothing is left, so the test does not depend on how many steps the lines in
  // both shapes made.
  while (history.Can_Undo()) presentation.Document_Undo();
  expect(shape.getBodyPr().textFit?.fontScale).toBe(90_000);
});

// Eight lines need 96 points in a shape of 50, and the file gives no factor. The one that
// `fitLoadedText` finds then plays the part of the file's value: it is what a full undo must bring
// back.
test('a text that shrinks, though its file does not say by how much, fits its shape at once and after all is undone', () => {
  const presentation = openSlide(box(p('a').repeat(8), { body: '><a:normAutofit/>' }));
  const shape = shapeOf(presentation);
  const scale = (): number | undefined => shape.getBodyPr().textFit?.fontScale;
  // The call comes before any edit, so the factor it finds is not something that undo could take
  // away.
  shape.fitLoadedText();
  const scales = [scale()];
  expect(shape.contentHeight).toBeLessThan(shape.extY);
  write(presentation, shape, ...'bcdefg');
  scales.push(scale());
  const history = History as CHistory;
  while (history.Can_Undo()) presentation.Document_Undo();
  scales.push(scale());
  expect(scales[0]).toBeLessThan(100_000);
  expect(scales[1]).toBeLessThan(scales[0]!);
  expect(scales[2]).toBe(scales[0]);
});

// Redo replays the steps one after another and must end at the very factor that typing led to.
// Another route to a fitting size could stop at a different one.
test('letters that are typed one by one are as small again when they come back', () => {
  const presentation = openSlide(box(p('a'), { body: '><a:normAutofit/>' }));
  const shape = shapeOf(presentation);
  const scale = (): number | undefined => shape.getBodyPr().textFit?.fontScale;
  // No lines are given, so this only places the cursor behind the `a`.
  write(presentation, shape);
  // Typing stops at the first letter that makes the text shrink. The limit of 99 ends the loop if
  // that does not happen, and the check after it then fails on the missing factor.
  for (let count = 0; count < 99 && !scale(); count++) presentation.EnterText('w');
  const small = scale();
  expect(small).toBeLessThan(100_000);
  const history = History as CHistory;
  while (history.Can_Undo()) presentation.Document_Undo();
  expect(scale()).toBeUndefined();
  while (history.Can_Redo()) presentation.Document_Redo();
  expect(scale()).toBe(small);
});

// The outline decides how much room text has: a triangle leaves less than the rectangle did, so
// five lines drop to 47.5 percent. Undo has to restore the stored 90 percent along with the
// outline, and redo the smaller value.
test('letters have the size of the file again when another outline around them is taken back', () => {
  const presentation = openSlide(box(p('a').repeat(5), { body: '><a:normAutofit fontScale="90000"/>' }));
  const shape = shapeOf(presentation);
  const controller = presentation.getGraphicController(0)!;
  controller.selectObject(shape, 0);
  controller.setGraphicObjectProps(Object.assign(new kwe_CShapeProperty(), { type: 'triangle' }));
  const scales = [shape.getBodyPr().textFit?.fontScale];
  for (const step of ['Document_Undo', 'Document_Redo'] as const) {
    presentation[step]();
    scales.push(shape.getBodyPr().textFit?.fontScale);
  }
  expect(scales).toEqual([47_500, 90_000, 47_500]);
});

// The last entry of a case is how the text got its first fit, by an edit or on opening. Both must
// leave the shape ready for a new fit later.
test.each([
  ['written', p('a'), (presentation: CPresentation, shape: CShape) => write(presentation, shape, 'b')],
  ['opened', p('a') + p('b'), (_: CPresentation, shape: CShape) => shape.fitLoadedText()],
])('letters get another size when a font comes that their text had to do without when it was %s', (_how, text, fit) => {
  const presentation = openSlide(box(text, { body: '><a:normAutofit/>' }));
  const shape = shapeOf(presentation);
  const scale = (): number | undefined => shape.getBodyPr().textFit?.fontScale;
  fit(presentation, shape);
  // The runs get another size to imitate a font with other measures. At 24 points two lines need
  // 57.6 of 50 points, so a factor appears; at 10 they need 24, and it has to go again.
  const come = (size: number): void => {
    const resize = (run: ParaRun): boolean => {
      run.SetFontSize(size);
      return false;
    };
    for (const paragraph of shape.getDocContent()!.GetAllParagraphs({ All: true }))
      ExecuteNoHistory(() => paragraph.CheckRunContent(resize), shape, []);
    // The old layout has to be discarded first, or the new fit would measure the text with its
    // former letters.
    shape.recalcText();
    shape.fitTextAnew();
  };
  const before = scale();
  come(24);
  const large = scale();
  come(10);
  expect([before, large, scale()]).toEqual([undefined, 92_500, undefined]);
});

// The shape takes exactly the height of its text, so three lines turn 50 points into 36. The
// anchor says which edge stays: around the middle the top moves by 7, from the lower edge by 14.
// Two columns need only two rows, 24 points. With vertical text the width becomes 36 and the right
// edge stays at 100. Unwrapped text keeps its centre, and an indent of 127000 EMU adds 10 points
// to the width.
test.each([
  ['from its upper edge', '><a:spAutoFit/>', '', '0 0 100 36'],
  ['around its middle', 'anchor="ctr"><a:spAutoFit/>', '', '0 7 100 36'],
  ['from its lower edge', 'anchor="b"><a:spAutoFit/>', '', '0 14 100 36'],
  ['as far as columns need it', 'numCol="2"><a:spAutoFit/>', '', '0 0 100 24'],
  ['to the left where its lines go down', 'vert="vert"><a:spAutoFit/>', '', '64 0 36 50'],
  ['as wide as its longest line', 'wrap="none"><a:spAutoFit/>', 'algn="ctr">', '47 0 6 36'],
  ['as wide as its bullet and its line', 'wrap="none"><a:spAutoFit/>', 'algn="ctr"><a:buChar char="•"/>', '45 0 9 36'],
  ['as wide as its first line begins', 'wrap="none"><a:spAutoFit/>', 'algn="ctr" indent="127000">', '42 0 16 36'],
])('a shape grows with its text %s', (_name, body, look, expected) => {
  const presentation = openSlide(box(p('a', look), { body }));
  write(presentation, shapeOf(presentation), 'b', 'c');
  const { offX, offY, extX, extY } = shapeOf(presentation).spPr!.xfrm!;
  expect([offX, offY, extX, extY].map((length) => points(length!)).join(' ')).toBe(expected);
  // Two lines make four steps. The frame has to follow each of them back, as no step of its own is
  // counted for it.
  for (let step = 0; step < 4; step++) presentation.Document_Undo();
  expect(points(shapeOf(presentation).spPr!.xfrm!.extY!)).toBe(50);
});

// The second paragraph has no end properties and reads as 40, like the large text around it. The
// last one has them, but empty, and stays without a size. Writing and reading again must keep the
// two cases apart.
test('an empty line without a look of its own has none after saving, either', () => {
  const large = '<a:p><a:r><a:rPr sz="4000"/><a:t>large</a:t></a:r></a:p>';
  const presentation = openSlide(box(`${large}<a:p/>${large}<a:p><a:endParaRPr/></a:p>`));
  // This reads what is set on the end mark itself, not the compiled look, so `undefined` means
  // that nothing is stored there.
  const sizes = ({ Slides: [slide] }: CPresentation): (number | undefined)[] =>
    (slide!.cSld.spTree[0] as CShape)
      .txBody!.content.GetAllParagraphs({ All: true })
      .map((paragraph) => paragraph.GetParaEndRun()!.Pr.FontSize);
  expect(sizes(presentation)).toEqual([undefined, 40, undefined, undefined]);
  const opened = new CPresentation();
  new PresentationReader(opened).Read(new PresentationWriter(presentation).write());
  expect(sizes(opened)).toEqual([undefined, 40, undefined, undefined]);
});

// The replacement cuts the frame out of the markup, so the numbers expected here cannot come from
// the shape itself.
test('a title that stands nowhere is written across the top of the slide', () => {
  const title = box(plain, { placeholder: '<p:ph type="title"/>' }).replace(/<a:xfrm>.*<\/a:xfrm>/, '');
  const { x, y, extX, extY } = shapeOf(openSlide(title));
  expect([x, y, extX, extY].map(points)).toEqual([50, 27, 619, 97]);
});

// The group is drawn at twice the size of its inner coordinates: 200 by 24 points for 100 by 12.
// Letters are not scaled with it, so four lines need 48 points on the slide and the group grows to
// 48, not to 96. Its corner stays at 10, 10.
test('a group grows with a text box in it', () => {
  const inner = box(p('a'), { place: [0, 0, 100, 12], body: '><a:spAutoFit/>' });
  const group = `<p:grpSp><p:nvGrpSpPr><p:cNvPr id="9" name="g"/><p:cNvGrpSpPr/><p:nvPr/></p:nvGrpSpPr><p:grpSpPr><a:xfrm><a:off x="127000" y="127000"/><a:ext cx="2540000" cy="304800"/><a:chOff x="0" y="0"/><a:chExt cx="1270000" cy="152400"/></a:xfrm></p:grpSpPr>${inner}</p:grpSp>`;
  const presentation = openSlide(group);
  const shape = presentation.Slides[0]!.cSld.spTree[0] as unknown as CGroupShape;
  write(presentation, shape.spTree[0] as CShape, 'b', 'c', 'd');
  const { offX, offY, extX, extY } = shape.spPr!.xfrm!;
  expect([offX, offY, extX, extY].map((length) => points(length!))).toEqual([10, 10, 200, 48]);
});

test('an equation keeps its lines where the shape grows with it', () => {
  const presentation = openSlide(box(p('words'), { body: '><a:spAutoFit/>' }));
  const content = shapeOf(presentation).getDocContent()!;
  write(presentation, shapeOf(presentation));
  presentation.edit(0, () => presentation.AddParaMath());
  presentation.EnterText('a+b=c+d+e+f+g+h+i+j+k');
  // Fitting the frame works on the layout of the text, so it could leave the equation broken
  // differently from its paragraph. The equal line counts below rule that out.
  shapeOf(presentation).fitFrameToText();
  const paragraph = content.GetFirstParagraph()!;
  const equation = paragraph.Content.find((item) => item instanceof ParaMath)!;
  expect(paragraph.Lines.length).toBeGreaterThan(1);
  expect(equation.Root.protected_GetLinesCount()).toBe(paragraph.Lines.length);
});

// The shapes are selected as drawings and no text has the cursor. The switch must look at the
// three paragraphs together: first it turns bold on in both shapes, then off in both.
test('without a cursor, formatting holds for all that the selected drawings say', () => {
  const presentation = openSlide(box(p('a') + p('b')) + box(p('c')));
  const shapes = [0, 1].map((index) => shapeOf(presentation, index));
  const bold = (): string =>
    shapes
      .flatMap((shape) => shape.getDocContent()!.GetAllParagraphs({ All: true }))
      .map((paragraph) => (paragraph.Content[0] as ParaRun).Get_CompiledPr(false).Bold)
      .join();
  for (const shape of shapes) presentation.getGraphicController(0)!.selectObject(shape, 0);
  presentation.SwitchText('Bold');
  expect([bold(), presentation.getFormatting().get_TextPr().get_Bold()]).toEqual(['true,true,true', true]);
  presentation.SwitchText('Bold');
  // The target stays null, so formatting the drawings must not leave a cursor in one of them.
  expect([bold(), presentation.targetContent]).toEqual(['false,false,false', null]);
  // A single step covers both shapes.
  presentation.Document_Undo();
  expect(bold()).toBe('true,true,true');
});

// The search is run again after the cursor has left the text, so replacing is tried without a text
// target. The second argument of `ReplaceSearchElement` asks for all finds; `cats` becomes `dogs`
// because parts of words count too.
test('what is found on slides is gone to and replaced, wherever the cursor is', () => {
  const presentation = openSlide(box(p('a cat')) + box(p('one cat, two cats')));
  const settings = Object.assign(new CSearchSettings(), { Text: 'cat' });
  presentation.Search(settings);
  presentation.SelectSearchElement(presentation.GetSearchElementId(true)!);
  expect(presentation.targetContent === shapeOf(presentation).getDocContent()).toBe(true);
  expect(presentation.GetSelectedText()).toBe('cat');
  presentation.leaveText();
  presentation.Search(settings);
  presentation.ReplaceSearchElement('dog', true);
  expect([0, 1].map((index) => shapeOf(presentation, index).getContentText().trim())).toEqual([
    'a dog',
    'one dog, two dogs',
  ]);
});

// The copied slide brings its own `a cat`, and the notes of that copy add the third find.
// Identifiers count from 0 in slide order, a slide before its notes, so `2` is the find in the
// notes and leads to page 1.
test('notes are found and replaced like the texts on slides, and lead to their slide', () => {
  const presentation = openSlide(box(p('a cat')));
  presentation.duplicateSlide(0);
  const [first, second] = presentation.Slides;
  presentation.enterContent(presentation.getNotesShape(second!)!.getDocContent()!, docpostype_DrawingObjects);
  // `EnterText` also takes a list of code points, not only a string.
  presentation.EnterText([...'my cat'].map((letter) => letter.codePointAt(0)!));
  presentation.GoToPage(0);
  const settings = Object.assign(new CSearchSettings(), { Text: 'cat' });
  expect(presentation.Search(settings).Count).toBe(3);
  presentation.SelectSearchElement('2');
  expect([presentation.isInNotes(), presentation.GetSelectedText(), presentation.CurPage]).toEqual([true, 'cat', 1]);
  presentation.ReplaceSearchElement('dog', true);
  expect([first, second].map((slide) => presentation.getNotesText(slide!))).toEqual(['', 'my dog']);
  // Replacing in slides and notes is one step.
  presentation.Document_Undo();
  expect(presentation.getNotesText(second!)).toBe('my cat');
});

// The copied table lies in the tree of the notes, beside the text that can be edited. The count is
// 3, for the box, the table on the slide and the notes, and leaves that copy out. Replacing all
// must still change it, and one undo must restore it.
test('what stands beside the notes of a slide is replaced with all others, though nobody can go to it', () => {
  const presentation = openSlide(box(p('a cat')));
  presentation.AddTable(1, 1);
  presentation.EnterText('cat');
  const [slide] = presentation.Slides;
  const [, table] = slide!.cSld.spTree;
  presentation.enterContent(presentation.getNotesShape(slide!)!.getDocContent()!, docpostype_DrawingObjects);
  presentation.EnterText('cat');
  slide!.notes!.addToSpTreeToPos(0, table!.copy());
  const texts = (): string[] => [...textsOf(slide!.notes!.cSld.spTree)].map((text) => text.GetText().trim());
  const before = texts();
  // The two are the typed notes and the table copied next to them; the check makes sure that both
  // really are there before the replacement.
  expect(before.filter((text) => text === 'cat')).toHaveLength(2);
  presentation.Search(Object.assign(new CSearchSettings(), { Text: 'cat' }));
  expect(presentation.SearchEngine.Count).toBe(3);
  presentation.ReplaceSearchElement('dog', true);
  expect(texts()).toEqual(before.map((text) => text.replace('cat', 'dog')));
  presentation.Document_Undo();
  expect(texts()).toEqual(before);
});

// Only the first diagram is worked out, which gives it shapes to write in. The second gets the
// same items through `fill` and is not recalculated here, so counting and searching have to
// provide for its texts themselves.
test('the items of a diagram are counted, found and replaced before anybody has seen it', () => {
  const presentation = openSlide('');
  const [seen, unseen] = [1, 2].map(() => createDiagram('Basic_Process', { x: 20, y: 30, width: 150, height: 90 })!);
  presentation.Slides[0]!.addToSpTreeToPos(0, seen!);
  seen!.recalculate();
  write(presentation, seen!.spTree.find((shape) => seen!.canEditTextOf(shape)) as CShape, 'cat');
  expect(seen!.getItemTexts().join()).toContain('cat');
  presentation.Slides[0]!.addToSpTreeToPos(1, unseen!);
  const search = (Text: string): number => presentation.Search(Object.assign(new CSearchSettings(), { Text })).Count;
  unseen!.fill(seen!.getParts());
  expect(presentation.getCountedElements(false).filter((one) => one.GetText().includes('cat'))).toHaveLength(2);
  // The items are filled in again so that the search, too, starts from a diagram that was just
  // changed and not from what the counting before it may have left.
  unseen!.fill(seen!.getParts());
  expect(search('cat')).toBe(2);
  presentation.ReplaceSearchElement('dog', true);
  expect([search('cat'), search('dog')]).toEqual([0, 2]);
});

// Only the text on the slide counts as a find, hence 1. Replacing all goes on to the footer of the
// layout and the box of the master, but not to the title prompt in the layout, which slides do not
// show as text.
test('all that slides show of a name is replaced, also by what their layout and master write', () => {
  const placeholder = (type: string, text: string): string => box(p(text), { placeholder: `<p:ph type="${type}"/>` });
  const presentation = openSlide(box(p('For Meyer')), {
    layout: placeholder('ftr', 'Meyer, page') + placeholder('title', 'Name, as Meyer'),
    master: box(p('Secret of Meyer')),
  });
  const { Layout: layout } = presentation.Slides[0]!;
  // Slide, layout and master are read in this order, which is also the order of the expected
  // lists.
  const texts = (): string[] =>
    [...textsOf([presentation.Slides[0]!, layout!, layout!.Master!].flatMap(({ cSld }) => cSld.spTree))].map((text) =>
      text.GetText().trim(),
    );
  const settings = Object.assign(new CSearchSettings(), { Text: 'Meyer' });
  expect(presentation.Search(settings).Count).toBe(1);
  presentation.ReplaceSearchElement('Novak', true);
  expect(texts()).toEqual(['For Novak', 'Novak, page', 'Name, as Meyer', 'Secret of Novak']);
  presentation.Document_Undo();
  expect(texts()).toEqual(['For Meyer', 'Meyer, page', 'Name, as Meyer', 'Secret of Meyer']);
  // What nobody searches on slides says where it still stands.
  shapeOf(presentation).getCNvProps()!.setDescr('Portrait of Meyer');
  const comment = Object.assign(new CCommentData(), { m_sText: 'why?', m_sUserName: 'Meyer' });
  presentation.Slides[0]!.comments = [new SlideComment(comment, 0, 0)];
  // The name is left in the description of a shape and as the author of a comment. The comment's
  // own text has no match, so only these two kinds are reported.
  expect(findBesideText(presentation, settings)).toEqual(['descriptions', 'authors']);
});

// The second slide is a copy that has not been drawn. Going to the find must lay out its text
// first; without that the cursor would have no position, and no height to show.
test('a text on a slide that nobody has seen yet is gone to as any other', () => {
  const presentation = openSlide(box(p('a cat')));
  presentation.duplicateSlide(0);
  presentation.GoToPage(0);
  presentation.Search(Object.assign(new CSearchSettings(), { Text: 'cat' }));
  presentation.SelectSearchElement('1');
  const { PageNum, Height } = presentation.RecalculateCurPos()!;
  expect([PageNum, Height > 0]).toEqual([1, true]);
});

// Layout and master each hold the field twice, in a plain box and in a placeholder. Slides draw
// the plain boxes, which therefore read `1`. Placeholders are not drawn from there, so their text
// must still be the sign from the file.
test('the number of a slide shows in what its layout and its master draw on it, and nothing else there is worked out', () => {
  const field = '<a:p><a:fld id="{1}" type="slidenum"><a:rPr/><a:t>‹#›</a:t></a:fld></a:p>';
  const drawings = box(field) + box(field, { placeholder: '<p:ph type="sldNum"/>' });
  const presentation = openSlide('', { layout: drawings, master: drawings });
  const [slide] = presentation.Slides;
  slide!.draw(new CDocumentRenderer(), 100, 100);
  const { Layout: layout } = slide!;
  const texts = [layout!, layout!.Master!].map(({ cSld }) =>
    cSld.spTree.map((drawing) => (drawing as CShape).getContentText().trim()),
  );
  expect(texts).toEqual([
    ['1', '‹#›'],
    ['1', '‹#›'],
  ]);
});

// The content is fetched before the copy is made, and its paragraph must still be laid out
// afterwards. Copying may not reset the layout of the source.
test('a slide whose copy is made shows its number as before', () => {
  const number = box('<a:p><a:fld id="{1}" type="slidenum"><a:rPr/><a:t>‹#›</a:t></a:fld></a:p>');
  const [slide] = openSlide(number).Slides;
  slide!.draw(new CDocumentRenderer(), 100, 100);
  const { content } = (slide!.cSld.spTree[0] as CShape).txBody!;
  slide!.createDuplicate();
  expect(content.Content[0]!.IsRecalculated()).toBe(true);
});

test('a drawing of a copied slide is no picture of the first one', () => {
  const [slide] = openSlide(box('<a:p><a:r><a:t>Text</a:t></a:r></a:p>')).Slides;
  // The stub sits on the first drawing alone. If the copy took over that drawing's picture, its
  // text would turn up in the copy's answer.
  vi.spyOn(slide!.cSld.spTree[0]!, 'getBase64Img').mockReturnValue('the first one');
  expect(slide!.createDuplicate().cSld.spTree[0]!.getBase64Img()).not.toBe('the first one');
});

// Seven lines need 84 of 50 points. Choosing shrinking afresh works out 70 percent in place of the
// file's 90, and choosing none drops the factor. Undo has to restore the kind of fitting and the
// factor together, as the kind alone would lead to a new calculation.
test.each([
  ['other', text_fit_NormAuto, 70_000],
  ['no', text_fit_No, undefined],
])(
  'a step back from %s shrinking brings the size of the letters with the rule that it follows',
  (_, type, expected) => {
    const presentation = openSlide(
      box([...'abcdefg'].map((letter) => p(letter)).join(''), { body: '><a:normAutofit fontScale="90000"/>' }),
    );
    const shape = shapeOf(presentation);
    const scale = (): number | undefined => shape.getBodyPr().textFit?.fontScale;
    presentation.edit(0, () => shape.setTextFitType(type));
    expect(scale()).toBe(expected);
    presentation.Document_Undo();
    expect(scale()).toBe(90_000);
  },
);

// The levels begin at 10 and 20 points. A tab at the start of a line moves only that line, one
// over a selection moves the lines in it, and the texts stay `a` and `b`, so no tab character gets
// in.
test('the tab key leads through the levels of a list', () => {
  const level = (number: number, left: number): string =>
    `<a:lvl${number}pPr marL="${left}" indent="-127000"><a:buChar char="•"/></a:lvl${number}pPr>`;
  const presentation = openSlide(box(p('a') + p('b'), { list: level(1, 127_000) + level(2, 254_000) }));
  const content = shapeOf(presentation).getDocContent()!;
  const paragraphs = content.GetAllParagraphs({ All: true });
  const lefts = (): (number | undefined)[] =>
    paragraphs.map((paragraph) => points(paragraph.Get_CompiledPr2(false).ParaPr.Ind.Left ?? 0));
  presentation.enterContent(content, docpostype_DrawingObjects);
  presentation.MoveCursorToStartPos();
  presentation.onTabKey(false);
  expect(lefts()).toEqual([20, 10]);
  presentation.onTabKey(true);
  presentation.SelectAll();
  presentation.onTabKey(false);
  expect(lefts()).toEqual([20, 20]);
  expect(paragraphs.map((paragraph) => paragraph.GetText().trim())).toEqual(['a', 'b']);
  // Numbers are wider than bullets, and lead through the levels, too.
  presentation.SetList({ Type: 'number' } as ListDescription);
  expect(lefts()).toEqual([37, 37]);
  presentation.onTabKey(true);
  expect(lefts()).toEqual([27, 27]);
  expect(paragraphs.map(({ Pr }) => Pr.Lvl)).toEqual([0, 0]);
});

// Moving down with selection ends at the start of the second line. The selection thus touches that
// paragraph without holding any of its text, and it must not become part of the list.
test('the list of a selected line leaves the next one alone', () => {
  const presentation = openSlide(box(p('a') + p('b')));
  const content = shapeOf(presentation).getDocContent()!;
  const paragraphs = content.GetAllParagraphs({ All: true });
  presentation.enterContent(content, docpostype_DrawingObjects);
  presentation.MoveCursorToStartPos();
  presentation.MoveCursorDown(true);
  presentation.SetList({ Type: 'number' } as ListDescription);
  expect(paragraphs.map((paragraph) => presentation.isInList(paragraph))).toEqual([true, false]);
});

// Margin and hanging indent are both 27 points, so the bullet stands right at the edge. One step
// in and one step out end where they began; the further step out has no level left and must not
// pull the bullet over the edge.
test('where no level has indents of its own, a bullet stays in the box when its text steps back', () => {
  const presentation = openSlide(box(p('a', 'marL="342900" indent="-342900"><a:buChar char="•"/>')));
  const shape = shapeOf(presentation);
  presentation.enterContent(shape.getDocContent()!, docpostype_DrawingObjects);
  const before = linesOf(shape);
  for (const isIncrease of [true, false, false]) presentation.StepIndent(isIncrease);
  shape.recalculate();
  expect(linesOf(shape)).toBe(before);
});

// A case gives the source lines, the selection, the text already in the target and the result,
// with `/` between paragraphs. A whole line brings no empty paragraph behind it, whereas an empty
// line pasted after `x` does open one.
test.each([
  ['a whole text', ['a', 'b'], (deck: CPresentation) => deck.SelectAll(), '', 'a/b'],
  ['a whole line', ['a', 'b'], (deck: CPresentation) => deck.MoveCursorDown(true), '', 'a'],
  ['behind other words', ['a'], (deck: CPresentation) => deck.SelectAll(), 'x', 'xa'],
  ['an empty line', ['', 'b'], (deck: CPresentation) => deck.MoveCursorDown(true), 'x', 'x/'],
])('a text ends with what was pasted at its end: %s', (_name, lines, select, before, expected) => {
  const presentation = openSlide(box(lines.map((line) => p(line)).join('')) + box(p(before)));
  const [source, target] = [0, 1].map((index) => shapeOf(presentation, index).getDocContent()!);
  const text = (): string =>
    target!
      .GetAllParagraphs({ All: true })
      .map((paragraph) => paragraph.GetText().trim())
      .join('/');
  presentation.enterContent(source!, docpostype_DrawingObjects);
  presentation.MoveCursorToStartPos();
  select(presentation);
  // The content is copied out of the selection before the edit begins, since the insertion goes
  // into the other shape and must not depend on where the selection is by then.
  const copied = presentation.GetSelectedContent();
  const Paragraph = target!.GetLastParagraph()!;
  // The insertion runs as one edit, so the single undo below has to bring back the former text
  // completely.
  presentation.edit(historydescription_Document_DragText, () =>
    copied.Insert({ Paragraph, ContentPos: Paragraph.Get_EndPos(false) }),
  );
  expect(text()).toBe(expected);
  presentation.Document_Undo();
  expect(text()).toBe(before);
});

// The run has no size of its own, so its level decides: 20 points on the first, 10 on the second.
// Undo must discard the compiled look and the line positions too, not only the level number.
test('undo gives a line the letters of its former level', () => {
  const level = (number: number, size: number): string =>
    `<a:lvl${number}pPr><a:buChar char="•"/><a:defRPr sz="${size}"/></a:lvl${number}pPr>`;
  const presentation = openSlide(box(p('a', '', ''), { list: level(1, 2000) + level(2, 1000) }));
  const shape = shapeOf(presentation);
  const before = linesOf(shape);
  presentation.enterContent(shape.getDocContent()!, docpostype_DrawingObjects);
  presentation.MoveCursorToStartPos();
  presentation.onTabKey(false);
  expect(linesOf(shape)).not.toBe(before);
  presentation.Document_Undo();
  expect(linesOf(shape)).toBe(before);
});

test('a step back at the beginning of a line takes its bullet, the next one the line', () => {
  const list = '<a:lvl1pPr marL="127000" indent="-127000"><a:buChar char="•"/></a:lvl1pPr>';
  const presentation = openSlide(box(p('a') + p('b'), { list }));
  const content = shapeOf(presentation).getDocContent()!;
  // For each paragraph: its text, whether its list mark is switched off, the left indent and that
  // of the first line. The last two show if the indents go with the bullet.
  const shown = (): unknown =>
    content.GetAllParagraphs({ All: true }).map((paragraph) => {
      const { Left, FirstLine } = paragraph.Get_CompiledPr2(false).ParaPr.Ind;
      const isBare = paragraph.Get_PresentationNumbering()?.IsNone();
      return [paragraph.GetText().trim(), isBare, points(Left!), points(FirstLine!)];
    });
  presentation.enterContent(content, docpostype_DrawingObjects);
  presentation.MoveCursorToEndPos();
  // One step left from the end of `b` puts the cursor at the beginning of the second line, where
  // removing backwards finds no letter.
  presentation.MoveCursorLeft();
  presentation.removeAtCursor(-1, false);
  const first = ['a', false, 10, -10];
  expect(shown()).toEqual([first, ['b', true, 0, 0]]);
  // The bullet is already gone, so this joins the two lines. The result keeps the list and the
  // indents of the first one, 10 and -10.
  presentation.removeAtCursor(-1, false);
  expect(shown()).toEqual([['ab', ...first.slice(1)]]);
});

// The size may be given by the end mark or by a run that holds no letters. Either must reach the
// first typed letter.
test.each([
  '<a:p><a:r><a:t></a:t></a:r><a:endParaRPr sz="3000"/></a:p>',
  '<a:p><a:r><a:rPr sz="3000"/><a:t></a:t></a:r></a:p>',
])('a text without letters has the size that is meant for them: %s', (paragraph) => {
  const presentation = openSlide(box(paragraph));
  const shape = shapeOf(presentation);
  presentation.enterContent(shape.getDocContent()!, docpostype_DrawingObjects);
  presentation.EnterText('a');
  expect(shape.getFirstFontSize()).toBe(30);
});

/**
 * This extension says that the link takes the colour of its text rather than that of the theme.
 */
const ownLinkColor =
  '<a:extLst><a:ext uri="{A12FA001-AC4F-418D-AE19-62706E023703}"><ahyp:hlinkClr xmlns:ahyp="http://schemas.microsoft.com/office/drawing/2018/hyperlinkcolor" val="tx"/></a:ext></a:extLst>';
test('a link has the colour of the theme, or that of its text where the file says so', () => {
  const link = (more: string): string =>
    `<a:r><a:rPr><a:hlinkClick r:id="" action="ppaction://hlinkshowjump?jump=nextslide">${more}</a:hlinkClick></a:rPr><a:t>x</a:t></a:r>`;
  const [paragraph] = shapeOf(openSlide(box(`<a:p>${link('')}${link(ownLinkColor)}</a:p>`)))
    .getDocContent()!
    .GetAllParagraphs({
      All: true,
    });
  const runs: ParaRun[] = [];
  paragraph!.CheckRunContent((run) => {
    // The end mark and empty runs come through the same walk and are skipped, so that two entries
    // are left, one for each link.
    if (run.Content.length && !run.IsParaEndRun()) runs.push(run);
    return false;
  });
  // Both count as drawn links, but the second yields no link colour, which leaves its letters with
  // their own.
  expect(runs.map((run) => [isDrawnLink(run), Boolean(drawnLinkColor(run))])).toEqual([
    [true, true],
    [true, false],
  ]);
});

/**
 * The text takes the whole way of saving: binary form, conversion to PPTX, then the first slide's
 * part from the archive. What gets lost at any of these stages is therefore noticed.
 */
function savedSlide(presentation: CPresentation): string {
  const file = binaryToPptx(
    new PresentationWriter(presentation).write(),
    () => undefined,
    () => undefined,
  );
  return new TextDecoder().decode(ZipArchive.open(file)!.getFile('ppt/slides/slide1.xml')!);
}

test('a link that leads elsewhere keeps what else its file says of it', () => {
  const said = `<a:hlinkClick r:id="" action="ppaction://hlinkshowjump?jump=nextslide" tooltip="t" highlightClick="1">${ownLinkColor}</a:hlinkClick>`;
  const presentation = openSlide(box(`<a:p><a:r><a:rPr>${said}</a:rPr><a:t>xy</a:t></a:r></a:p>`));
  presentation.enterContent(shapeOf(presentation).getDocContent()!, docpostype_DrawingObjects);
  presentation.MoveCursorToStartPos();
  // One step right puts the cursor between `x` and `y`, inside the link, as the change acts on the
  // link at the cursor.
  presentation.MoveCursorRight();
  const settings = new CHyperlinkProperty({ Value: 'https://a.b/', ToolTip: 'u' });
  presentation.onTarget('ModifyHyperlink', settings);
  expect(/<a:hlinkClick .*<\/a:hlinkClick>/.exec(savedSlide(presentation))?.[0]).toMatch(
    /^<a:hlinkClick tooltip="u" highlightClick="1" r:id="\w+"><a:extLst>.*hlinkClr.* val="tx"/,
  );
});

// The values are set straight on the body properties, past any setter, so the writer must pick up
// `flatTx` and `numCol` from the object as it is.
test('all that a script says of the box of a text is in the file', () => {
  const presentation = openSlide(box(p('a')));
  Object.assign(shapeOf(presentation).txBody!.bodyPr!, { flatTx: 5, numCol: 2 });
  expect(savedSlide(presentation)).toMatch(/<a:bodyPr [^>]*numCol="2".*<a:flatTx z="5"\/><\/a:bodyPr>/);
});

// After the only letter is gone no run with text holds the size. It must then be saved with the
// paragraph, or the empty line would come back at another height.
test('a text that somebody has emptied is as high in the file as it was', () => {
  const presentation = openSlide(box(p('a')));
  write(presentation, shapeOf(presentation));
  presentation.removeAtCursor(-1, false);
  const read = new CPresentation();
  new PresentationReader(read).Read(new PresentationWriter(presentation).write());
  expect(shapeOf(read).getDocContent()!.GetAllParagraphs({ All: true })[0]!.TextPr.Value.FontSize).toBe(10);
});

test('colours that somebody gives letters are saved as those of drawings, and go again', () => {
  const presentation = openSlide(box(p('a')));
  presentation.enterContent(shapeOf(presentation).getDocContent()!, docpostype_DrawingObjects);
  presentation.SelectAll();
  const look = (): unknown[] => {
    const [paragraph] = shapeOf(presentation).getDocContent()!.GetAllParagraphs({ All: true });
    // These are the run's direct settings. Theme colours and the marker must arrive as the fill
    // and highlight of drawings, so the two fields `Color` and `HighLight` stay undefined.
    const { Color, Unifill, HighLight, HighlightColor } = (paragraph!.Content[0] as ParaRun).Pr;
    const names = (Unifill?.fill as CSolidFill | undefined)?.color?.Mods?.Mods.map(({ name }) => name);
    return [Color, names, HighLight, Boolean(HighlightColor)];
  };
  presentation.FormatText({ Unifill: CreateThemeUnifill(EThemeColor.themecolorAccent2, 153)! });
  presentation.FormatText({ HighLight: new CDocumentColor(255, 255, 0) });
  expect(look()).toEqual([undefined, ['lumMod', 'lumOff'], undefined, true]);
  // The last argument marks the colour as automatic. It must remove the fill that was given
  // before, not add black letters.
  presentation.FormatText({ Color: new CDocumentColor(0, 0, 0, true) });
  presentation.FormatText({ HighLight: highlight_None });
  expect(look()).toEqual([undefined, undefined, undefined, false]);
});

test('the marker goes over the whole text of selected drawings, and waits where none has any', () => {
  const presentation = openSlide(box(p('a')) + box(p('b')));
  // The brush gets only the parts of the editor that it needs here: the presentation and two
  // functions that do nothing.
  const brush = new FormatBrush({ logicDocument: presentation, sendEvent: () => {}, kwe_registerCallback: () => {} });
  const marked = (): boolean[] =>
    [0, 1].map((index) => {
      const [paragraph] = shapeOf(presentation, index).getDocContent()!.GetAllParagraphs({ All: true });
      return Boolean((paragraph!.Content[0] as ParaRun).Pr.HighlightColor);
    });
  const yellow = new CDocumentColor(255, 255, 0);
  // Nothing is selected, so no letters change and the marker stays armed for the next selection.
  brush.setMarker(yellow);
  expect([marked(), brush.isMarking]).toEqual([[false, false], true]);
  presentation.getGraphicController(0)!.selectObject(shapeOf(presentation, 1), 0);
  // With a drawing selected the colour goes over its text at once, and the marker is put away.
  brush.setMarker(yellow);
  expect([marked(), brush.isMarking]).toEqual([[false, true], false]);
});

test('settings of a list know its colour: one of the theme, or that of the text', () => {
  const look = (color: string): string => `<a:solidFill><a:schemeClr val="${color}"/></a:solidFill>`;
  const item = (color: string): string =>
    `<a:p><a:pPr>${color}<a:buChar char="•"/></a:pPr><a:r><a:rPr>${look('accent2')}</a:rPr><a:t>x</a:t></a:r></a:p>`;
  // The bullet colour is given directly, taken from the text, or not mentioned. The text itself
  // has the second accent colour, so the three answers must be the same.
  const colors = ['<a:buClr><a:schemeClr val="accent2"/></a:buClr>', '<a:buClrTx/>', ''].map((color) => {
    const presentation = openSlide(box(item(color)));
    const paragraphs = shapeOf(presentation).getDocContent()!.GetAllParagraphs({ All: true });
    const { r, g, b } = presentation.getBullet(paragraphs)!.kwe_getColor();
    return [r, g, b].join();
  });
  expect(new Set(colors).size).toBe(1);
  // Equal answers alone would also come from a common fallback to black, which this excludes.
  expect(colors[0]).not.toBe('0,0,0');
});

// The step starts from the stored 32 points, not from the 16 that are seen at 50 percent. The next
// size after 32 is 36, so the equation must carry that.
test('an equation in a text that shrinks becomes larger when larger letters are asked for', () => {
  const equation = '<a14:m><m:oMath><m:r><a:rPr sz="3200"/><m:t>x</m:t></m:r></m:oMath></a14:m>';
  const presentation = openSlide(box(`<a:p>${equation}</a:p>`, { body: '><a:normAutofit fontScale="50000"/>' }));
  const [shape] = presentation.Slides[0]!.cSld.spTree as CShape[];
  presentation.getGraphicController(0)!.selectAll();
  presentation.StepFontSize(true);
  const sizes: unknown[] = [];
  shape!.getDocContent()!.CheckRunContent((run) => {
    // Only runs of the equation that hold something count; others would add entries that say
    // nothing about its size.
    if (run.IsMathRun() && run.Content.length) sizes.push(run.Pr.FontSize);
    return false;
  });
  expect(sizes).toEqual([36]);
});
