/*
 * Drives formatting, links and handle drags on drawings through presentations and documents, and
 * reads the outcome back from the drawings' text and geometry. Each test builds its own slide or
 * document, selects drawings in it, runs commands and compares what is answered then. The history
 * is set up anew before each test, and three of the tests undo their steps and expect the earlier
 * state again.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { runsOf, useHistory } from '../../../../tests/editing.ts';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { box, openSlide, p as slideText } from '../../../../tests/openedSlide.ts';
import { doc, p } from '../../../../tests/wordDocument.ts';
import { anchored, inline, put, shape } from '../../../../tests/wordDrawings.ts';
import {
  historydescription_Document_FormatParagraph,
  historydescription_Document_SetHyperlink,
} from '../../base/codes/historyDescriptions.ts';
import { align_Center } from '../../base/codes/textFormatting.ts';
import { History } from '../../base/globals.ts';
import type { CHistory } from '../../history/CHistory.ts';
import type { CGraphicObjectBase } from '../../shapes/objects/CGraphicObjectBase.ts';
import type { CShape } from '../../shapes/objects/CShape.ts';
import type { CMouseEventHandler } from '../../view/pointer/mouse.ts';
import { CHyperlinkProperty } from '../CHyperlinkProperty.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

/**
 * Reads only the first paragraph of each drawing. An entry such as b10:One gives bold and size
 * before the letters; a run without either is the bare text.
 */
const runs = (drawings: readonly CGraphicObjectBase[]): string[] =>
  drawings.map((drawing) => runsOf(drawing.getDocContent()!.GetFirstParagraph()!));

test('text commands are for all that the selected boxes say, and answers tell what these share', () => {
  const presentation = openSlide(box(slideText('One', '', 'sz="1000"')) + box(slideText('Two', '', 'sz="2000"')));
  const { spTree } = presentation.Slides[0]!.cSld;
  presentation.getGraphicController(0)!.selectAll();
  const shown = () => {
    const textPr = presentation.getFormatting().get_TextPr();
    return [textPr.get_FontSize(), textPr.get_Bold()];
  };
  // The sizes differ, 10 and 20 points, so the shared answer has none. Neither box is bold, so
  // that is answered with false rather than undefined.
  expect(shown()).toEqual([undefined, false]);
  presentation.SwitchText('Bold');
  presentation.AlignParagraphs(align_Center);
  expect([runs(spTree), shown()]).toEqual([
    ['b10:One', 'b20:Two'],
    [undefined, true],
  ]);
  expect(presentation.getFormatting().get_ParaPr().Jc).toBe(align_Center);
  // Each box steps from its own size: 10 becomes 11 and 20 becomes 22.
  presentation.StepFontSize(true);
  presentation.SetList({ Type: 'bullet' });
  expect([runs(spTree), presentation.getFormatting().get_ParaPr().ListKind]).toEqual([
    ['b11:One', 'b22:Two'],
    'bullet',
  ]);
  // Bold, alignment, font size and list were four commands, and each has to be one step to undo,
  // though it changed two boxes.
  for (let step = 0; step < 4; step++) presentation.Document_Undo();
  expect([runs(spTree), shown()]).toEqual([
    ['10:One', '20:Two'],
    [undefined, false],
  ]);
});

test('in a document, boxes stay selected while their text is formatted; a picture moves the paragraph around it', () => {
  const boxes = [shape('rect', 40, 20, {}, 'One'), shape('rect', 40, 20, {}, 'Two')];
  const picture = shape('rect', 10, 10);
  const document = doc(
    [200, 200],
    p('around', (paragraph) => {
      for (const [at, one] of boxes.entries()) put(paragraph, anchored(one, 20 + 60 * at, 50));
    }),
    p('beside ', (paragraph) => put(paragraph, inline(picture))),
  );
  (History as CHistory).Document = document;
  document.RecalculateAllAtOnce(true);
  const holders = document.GetAllDrawingObjects();
  document.SelectDrawings(holders.slice(0, 2));
  document.FormatText({ Bold: true });
  const { selectedObjects } = document.getGraphicController(0)!;
  // The paragraph that the boxes are anchored in gets no bold mark: the command goes to the text
  // inside the boxes alone.
  expect([runs(boxes), runsOf(document.GetFirstParagraph()!)]).toEqual([['b:One', 'b:Two'], 'around']);
  expect(selectedObjects.length).toBe(2);
  document.SelectDrawings(holders.slice(2));
  document.AlignParagraphs(align_Center);
  // The picture was made without text, so centring goes to the paragraph that it stands in, the
  // second one; the first stays unset.
  expect(document.GetAllParagraphs({ All: true, Shapes: false }).map(({ Pr }) => Pr.Jc)).toEqual([
    undefined,
    align_Center,
  ]);
  expect((History as CHistory).Points.at(-1)?.Description).toBe(historydescription_Document_FormatParagraph);
});

test('a link of a drawing is added, changed and removed as that of a text', () => {
  const presentation = openSlide(box(slideText('One')));
  presentation.getGraphicController(0)!.selectAll();
  const change = (name: 'AddHyperlink' | 'ModifyHyperlink', Value: string, Anchor = ''): void => {
    presentation.edit(historydescription_Document_SetHyperlink, () => {
      presentation.onTarget(name, new CHyperlinkProperty({ Value, Anchor, ToolTip: 'tip' }));
    });
  };
  const shown = () => {
    const link = presentation.onTarget('IsCursorInHyperlink')?.GetHyperlinkPr();
    return link && [link.get_Value(), link.get_Bookmark(), link.get_ToolTip()];
  };
  expect([presentation.onTarget('CanAddHyperlink', true), shown()]).toEqual([true, undefined]);
  change('AddHyperlink', 'https://example.org/');
  // Once linked, the drawing takes no second link. An empty anchor is read back as null, whereas
  // the empty address further down stays an empty string.
  expect([presentation.onTarget('CanAddHyperlink', true), shown()]).toEqual([
    false,
    ['https://example.org/', null, 'tip'],
  ]);
  change('ModifyHyperlink', '', 'place');
  expect(shown()).toEqual(['', 'place', 'tip']);
  presentation.edit(historydescription_Document_SetHyperlink, () => presentation.onTarget('RemoveHyperlink'));
  expect(shown()).toBe(undefined);
  presentation.Document_Undo();
  expect(shown()).toEqual(['', 'place', 'tip']);
});

// Rounder corners leave the text less room, while the tip of the callout moves without touching
// it, so only the first shape is expected to be fitted.
test.each([
  ['roundRect', 'adj', true],
  ['wedgeRectCallout', 'adj1', false],
])(
  'a handle of %s that leaves the text another room brings the shape to the size of its text',
  (preset, name, isFitted) => {
    const geometry = `<a:prstGeom prst="${preset}"><a:avLst><a:gd name="${name}" fmla="val 0"/></a:avLst></a:prstGeom>`;
    const presentation = openSlide(box(slideText('One'), { geometry, body: '><a:spAutoFit/>' }));
    const controller = presentation.getGraphicController(0)!;
    const drawing = presentation.Slides[0]!.cSld.spTree[0] as CShape;
    // The first answer tells whether the adjustment is still 0, the second whether the height has
    // fallen below 17.
    const read = () => [drawing.spPr!.geometry!.gdLst[name] === 0, drawing.spPr!.xfrm!.extY! < 17];
    controller.selectObject(drawing, 0);
    const { posX, posY } = drawing.getGeometry()!.ahXYLst[0]!;
    const event = { IsLocked: true, ClickCount: 1 } as CMouseEventHandler;
    controller.onMouseDown(event, posX, posY, 0);
    controller.onMouseMove(event, posX + 5, posY, 0);
    controller.onMouseUp(event, posX + 5, posY, 0);
    expect(read()).toEqual([false, isFitted]);
    // One undo has to bring back both the adjustment and the height, so the fitting must belong to
    // the same step as the drag.
    presentation.Document_Undo();
    expect(read()).toEqual([true, false]);
  },
);
