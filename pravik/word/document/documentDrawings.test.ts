/*
 * Plays mouse and key input to whole documents and checks what becomes of the drawings in them:
 * where they lie, which paragraph they hang from, what is selected and what undo brings back. A
 * test builds its document, puts shapes into paragraphs, and lays the pages out before it reads a
 * position, because centres and page numbers come from the layout. Then it clicks, drags or types,
 * and compares ids, places and texts with the state before. Undo restores the content but not the
 * layout, so positions are read only after another layout, while checks of mere content go without
 * one.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { useHistory } from '../../../tests/editing.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { table } from '../../../tests/tables.ts';
import { doc, p } from '../../../tests/wordDocument.ts';
import { anchored, group, inline, put, shape } from '../../../tests/wordDrawings.ts';
import { c_oKweSdtLockType } from '../../common/base/codes/binary/documentControls.ts';
import {
  c_oKweRelativeFromH,
  c_oKweRelativeFromV,
  WRAPPING_TYPE_NONE,
  WRAPPING_TYPE_SQUARE,
  WRAPPING_TYPE_TIGHT,
} from '../../common/base/codes/binary/documentDrawings.ts';
import { hdrftr_Header } from '../../common/base/codes/binary/documentProperties.ts';
import { historydescription_Document_AddComment } from '../../common/base/codes/historyDescriptions.ts';
import {
  document_compatibility_mode_Word14,
  document_compatibility_mode_Word15,
} from '../../common/base/codes/textFormatting.ts';
import { History, setEditor } from '../../common/base/globals.ts';
import type { CNvPr } from '../../common/format/shape/nonVisual.ts';
import { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import { RendererType } from '../../common/graphics/constants.ts';
import type { CHistory } from '../../common/history/CHistory.ts';
import type { DrawingObjectsController } from '../../common/interaction/DrawingObjectsController.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { CMouseEventHandler } from '../../common/view/pointer/mouse.ts';
import { placeTogether } from '../../exchange/clipboard/drawingPlaces.ts';
import { CCommentData } from '../annotations/CCommentData.ts';
import type { ParaComment } from '../annotations/ParaComment.ts';
import { CInlineLevelSdt } from '../controls/CInlineLevelSdt.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { CTable } from '../table/CTable.ts';
import type { CDocument } from './CDocument.ts';
import { docpostype_Content, docpostype_DrawingObjects, docpostype_HdrFtr } from './elementTypes.ts';
import { DrawingMode } from './pointer/DrawingMode.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

/**
 * A press with the button held and a single click. The given keys are assigned last and so win: {
 * ClickCount: 2 } makes a double click of it. Hovering needs an event without this held button,
 * since dragDrawings looks for drawings under the pointer only while IsLocked is false.
 */
const mouse = (keys: Partial<CMouseEventHandler> = {}): CMouseEventHandler =>
  Object.assign(new CMouseEventHandler(), { ClickCount: 1, IsLocked: true }, keys);

/**
 * Press, move and release with the same keys, then a full layout so that positions can be read at
 * once. Without a target, `to` is the same array as `from`, and the move is left out: a plain
 * click. Two equal but separate arrays still send a move to the same point. The press is on page 0
 * whatever page is given; that one counts for the move and the release.
 */
function drag(document: CDocument, from: readonly number[], to = from, page = 0, keys = {}): void {
  document.OnMouseDown(mouse(keys), from[0]!, from[1]!, 0);
  if (to !== from) document.OnMouseMove(mouse(keys), to[0]!, to[1]!, page);
  document.OnMouseUp(mouse(keys), to[0]!, to[1]!, page);
  document.RecalculateAllAtOnce(true);
}
/**
 * Takes the middle of the shape's own box through its transform, so turning and the place in a
 * group are counted in. Rounding to tenths lets results be compared exactly: a 15 by 10 member at
 * the corner of a group at 50, 50 gives [57.5, 55].
 */
const centerOf = ({ transform, extX, extY }: CGraphicObjectBase): [number, number] => [
  Math.round(transform.TransformPointX(extX / 2, extY / 2) * 10) / 10,
  Math.round(transform.TransformPointY(extX / 2, extY / 2) * 10) / 10,
];
/**
 * Asks for the current page because getGraphicController gives null for any other one.
 */
const selectedIn = (document: CDocument): string[] =>
  document
    .getGraphicController(document.CurPage)!
    .getSelectedArray()
    .map(({ Id }) => Id);

test('a floating drawing goes to another page with its anchor; undo brings it back, still selected', () => {
  const box = shape('rect', 30, 20, { fill: [0, 0, 0] });
  const document = doc(
    [200, 100],
    p('first', (paragraph) => put(paragraph, anchored(box, 20, 30))),
    p('second', ({ Pr }) => {
      // Puts this paragraph on the second page, so that the drawing finds text there to hang from.
      Pr.PageBreakBefore = true;
    }),
  );
  (History as CHistory).Document = document;
  document.RecalculateAllAtOnce(true);
  // A click alone, so that the drawing is already selected before the move that is undone below.
  drag(document, centerOf(box));
  expect([selectedIn(document), document.GetDocPosType()]).toEqual([[box.Id], docpostype_DrawingObjects]);
  // One entry for each drawing in the document, so a copy left behind by the move would show as
  // well as a wrong page.
  const places = () =>
    document.GetAllDrawingObjects().map(({ PageNum, GraphicObj }) => [PageNum, centerOf(GraphicObj!)]);
  const before = places();
  // The box is gripped at its centre, so the point of release on page index 1 becomes its new
  // centre.
  drag(document, centerOf(box), [100, 50], 1);
  expect(places()).toEqual([[1, [100, 50]]]);
  document.Document_Undo();
  document.RecalculateAllAtOnce(true);
  expect([places(), selectedIn(document)]).toEqual([before, [box.Id]]);
  document.Document_Redo();
  document.RecalculateAllAtOnce(true);
  expect(places()).toEqual([[1, [100, 50]]]);
});

test('a floating drawing hangs from the text that it is dragged beside, and stays itself', () => {
  const boxes = [20, 60].map((x) => [shape('rect', 30, 20, { fill: [0, 0, 0] }), x] as const);
  const document = doc(
    [200, 200],
    p('first', (paragraph) => {
      for (const [box, x] of boxes) put(paragraph, anchored(box, x, 0));
    }),
    ...['second', 'third', 'fourth'].map((text) =>
      p(text, ({ Pr }) => {
        // The gaps spread the paragraphs down the page: a drop 60 lower then comes to lie beside
        // another paragraph than the first.
        Pr.Spacing.Before = 30;
      }),
    ),
  );
  (History as CHistory).Document = document;
  document.RecalculateAllAtOnce(true);
  // Pairs the id of each shape with the text of the paragraph that its holder hangs from.
  const texts = () =>
    document.GetAllDrawingObjects().map((holder) => [holder.GraphicObj!.Id, holder.Get_ParentParagraph()!.GetText()]);
  const [one, other] = boxes.map(([{ Id }]) => Id);
  const before = texts();
  const [x, y] = centerOf(boxes[0]![0]);
  drag(document, [x, y]);
  // Shift adds the second box to the selection, so the next drag takes both along.
  drag(document, centerOf(boxes[1]![0]), undefined, 0, { ShiftKey: true });
  drag(document, [x, y], [x, y + 60]);
  const after = texts();
  // The same ids as before: the shapes themselves have moved, and no copies took their place. They
  // are sorted because the order in the text may change with the anchors.
  expect(after.map(([id]) => id).sort()).toEqual([one, other].sort());
  // Neither box still hangs from the paragraph that held them both at first.
  expect(new Set(after.map(([, text]) => text)).has(before[0]![1]!)).toBe(false);
  expect([centerOf(boxes[0]![0]), selectedIn(document).sort()]).toEqual([[x, y + 60], [one, other].sort()]);
  // A single undo has to bring back both boxes, their anchors included: the drag of several
  // drawings is one step.
  document.Document_Undo();
  document.RecalculateAllAtOnce(true);
  expect([texts(), centerOf(boxes[0]![0])]).toEqual([before, [x, y]]);
});

test('a drawing that is dropped beside a table leaves its rows alone, and one beside the paper comes back', () => {
  const box = shape('rect', 30, 20, { fill: [0, 0, 0] });
  const document = doc(
    [200, 200],
    p('first', (paragraph) => put(paragraph, anchored(box, 20, 60))),
    table([30, 30], [['a', 'b']]),
    p('last'),
  );
  (History as CHistory).Document = document;
  document.RecalculateAllAtOnce(true);
  // The height of the row before the drop. An anchor inside a cell could stretch the row, and
  // these bounds would change.
  const { Top, Bottom } = document.Content[1]!.Get_PageBounds(0);
  const [holder] = document.GetAllDrawingObjects();
  // Text now runs around the drawing, which is the case where an anchor in a cell would do harm.
  holder!.Set_WrappingType(WRAPPING_TYPE_SQUARE);
  drag(document, centerOf(box));
  // With its centre at 135, 16 the box of 30 by 20 has its upper left corner at 120, 6, to the
  // right of the two columns of 30. That corner decides the anchor. Where the table lies at this
  // height, anchorBesideTable looks back for the nearest paragraph that ends on the page, here
  // 'first'.
  drag(document, centerOf(box), [135, 16]);
  expect([holder!.Get_ParentParagraph()!.GetText().trim(), centerOf(box)]).toEqual(['first', [135, 16]]);
  expect(document.Content[1]!.Get_PageBounds(0)).toMatchObject({ Top, Bottom });
  // The page is 200 wide and half the box is 15, so a drop at 260 is brought back to 185, where
  // the box just touches the edge of the paper.
  drag(document, centerOf(box), [260, 50]);
  expect(centerOf(box)).toEqual([185, 50]);
  // Undo leads back to the previous drop, not to the place where the drawing began.
  document.Document_Undo();
  document.RecalculateAllAtOnce(true);
  expect(centerOf(box)).toEqual([135, 16]);
});

test('a picture over a table that begins its page stays in the row when it is moved over the edge', () => {
  const box = shape('rect', 30, 20, { fill: [0, 0, 0] });
  const document = doc([200, 200], table([90, 90], [['a', 'b']]), p('last'));
  // With margins of 10, the two columns of 90 take the whole width between them, and the table
  // starts at the left margin.
  document.SectPr.SetPageMargins(10, 10, 10, 10);
  // The document opens with the table, so the first of all paragraphs is the one in cell 'a'.
  const [first] = document.GetAllParagraphs({ All: true });
  put(first!, anchored(box, 5, 0, WRAPPING_TYPE_NONE));
  (History as CHistory).Document = document;
  document.RecalculateAllAtOnce(true);
  const [holder] = document.GetAllDrawingObjects();
  const [x, y] = centerOf(box);
  drag(document, [x, y]);
  // The move takes the box over the left edge of the table. No paragraph stands before the table
  // to take it, and a drawing that no text runs around may not hang from the text below. So
  // anchorBesideTable gives null, and the search for the nearest place keeps it in the cell.
  drag(document, [x, y], [x - 10, y]);
  expect([centerOf(box), holder!.Get_ParentParagraph()?.GetText().trim()]).toEqual([[x - 10, y], 'a']);
});

test('steps from word to word know nothing of a floating drawing', () => {
  const document = doc(
    [200, 200],
    p('one two three', (paragraph) => {
      const run = paragraph.Content[0] as ParaRun;
      // Offset 5 is behind the 't' of 'two', so the drawing splits a word. A step that stopped at
      // it would give 'one t' instead of 'one two '.
      run.AddToContent(5, anchored(shape('rect', 30, 20, { fill: [0, 0, 0] }), 100, 0));
    }),
  );
  document.RecalculateAllAtOnce(true);
  const paragraph = document.Content[0] as Paragraph;
  document.MoveCursorToStartPos(false);
  // The steps build on each other: right to 'one ', right to 'one two ', then left to 'one '
  // again. Each place is read as the text from the start of the paragraph to the cursor.
  const places = [true, true, false].map((isRight) => {
    document.onTarget(isRight ? 'MoveCursorRight' : 'MoveCursorLeft', false, true);
    return paragraph.textBetween(paragraph.Get_StartPos(), paragraph.Get_ParaContentPos());
  });
  expect(places).toEqual(['one ', 'one two ', 'one ']);
});

test('a drawing in the text of a turned box lies there, and is taken there', () => {
  const box = shape('rect', 60, 40, { fill: [0, 0, 0], rot: 90 }, 'text');
  const inner = shape('rect', 10, 5, { fill: [0, 0, 0] });
  // The inner shape stands in a line of the box's own text, so its place on the page depends on
  // how the box is turned.
  put(box.getDocContent()!.GetFirstParagraph()!, inline(inner));
  const document = doc(
    [200, 200],
    p('above', (paragraph) => put(paragraph, anchored(box, 50, 50))),
  );
  document.RecalculateAllAtOnce(true);
  inner.putOnPage();
  // The box is 60 by 40 at 50, 50, so its centre is at 80, 70. Turned by 90 degrees about that, it
  // is 40 wide and 60 high, which gives the limits checked below.
  const [x, y] = centerOf(inner);
  // The box takes the room from 60 to 100 across and from 40 to 100 down; its text runs down.
  expect([x > 60 && x < 100, y > 40 && y < 100, inner.getFullRotate()]).toEqual([true, true, 0]);
  drag(document, [x, y]);
  expect(selectedIn(document)).toEqual([inner.Id]);
});

test('drawings in cells and in headers are taken where they stand, those in headers while these are edited', () => {
  const inCell = shape('rect', 10, 5, { fill: [0, 0, 0] });
  const inHeader = shape('rect', 20, 10, { fill: [0, 0, 0] });
  const document = doc([200, 200], p('text'), table([50, 50], [['a', 'b']]));
  // The body starts at 40, which leaves room above it for the header and the drawing at height 5.
  document.SectPr.SetPageMargins(0, 40, 0, 0);
  document.SectPr.SetPageMarginHeader(5);
  const cell = (document.Content[1] as CTable).Content[0]!.Content[1]!;
  put(cell.Content.GetFirstParagraph()!, inline(inCell));
  const header = document.Create_SectionHdrFtr(hdrftr_Header, 0);
  const paragraph = header.Content.GetFirstParagraph()!;
  paragraph.AddToContent(0, paragraph.createRun());
  put(paragraph, anchored(inHeader, 100, 5));
  document.RecalculateAllAtOnce(true);

  drag(document, centerOf(inCell));
  expect(selectedIn(document)).toEqual([inCell.Id]);
  // The header isn't being edited yet, so its drawings are not among those looked up on the page.
  // The click finds nothing, and the selection of the drawing in the cell goes as well.
  drag(document, centerOf(inHeader));
  expect(selectedIn(document)).toEqual([]);
  header.Set_CurrentElement(true, 0);
  drag(document, centerOf(inHeader));
  // The document itself only says that a header is being edited; it is the header's content that
  // says drawings are selected. followDrawingSelection marks the text in which the drawings stand.
  expect([selectedIn(document), document.GetDocPosType(), header.Content.GetDocPosType()]).toEqual([
    [inHeader.Id],
    docpostype_HdrFtr,
    docpostype_DrawingObjects,
  ]);
  const [x, y] = centerOf(inHeader);
  drag(document, [x, y], [x + 10, y + 5]);
  expect(centerOf(inHeader)).toEqual([x + 10, y + 5]);
  // Leaving the header has to drop the selection and set both texts back to plain content, or
  // later keys would still be meant for the drawing.
  document.EndHdrFtrEditing(true);
  expect([selectedIn(document), document.GetDocPosType(), header.Content.GetDocPosType()]).toEqual([
    [],
    docpostype_Content,
    docpostype_Content,
  ]);
});

test('a picture behind the text is taken while its header is edited, also where the text of the page runs over it', () => {
  const picture = shape('rect', 100, 60, { fill: [0, 0, 0] });
  // Enough words to run over the place of the picture, which lies from 50 to 150 across and from
  // 30 to 90 down.
  const document = doc([200, 200], p('text '.repeat(600)));
  document.Settings.CompatibilityMode = document_compatibility_mode_Word14;
  document.SectPr.SetPageMargins(0, 20, 0, 0);
  const header = document.Create_SectionHdrFtr(hdrftr_Header, 0);
  const holder = anchored(picture, 50, 30);
  // A drawing behind the text gives way to a paragraph that lies over it. While a header is
  // edited, isTextOver asks only the header's text, so the words of the page don't cover the
  // picture.
  holder.Set_BehindDoc(true);
  const paragraph = header.Content.GetFirstParagraph()!;
  paragraph.AddToContent(0, paragraph.createRun());
  put(paragraph, holder);
  document.RecalculateAllAtOnce(true);
  header.Set_CurrentElement(true, 0);
  drag(document, centerOf(picture));
  expect(selectedIn(document)).toEqual([picture.Id]);
});

test('the handles of a drawing are on its own page alone', () => {
  const box = shape('rect', 30, 20, { fill: [0, 0, 0] });
  const document = doc(
    [200, 100],
    p('first'),
    p('second', (paragraph) => {
      paragraph.Pr.PageBreakBefore = true;
      put(paragraph, anchored(box, 20, 30));
    }),
  );
  document.RecalculateAllAtOnce(true);
  // The same point is tried on both pages. The current page has to be set first, since only that
  // one has a controller. The selection belongs to page index 1, so the corner is a handle there
  // and nothing on page 0.
  const pages = [1, 0].map((page) => {
    document.CurPage = page;
    const controller = document.getGraphicController(page)!;
    controller.selectObject(box, 1);
    return controller.hitTest(box.transform.tx, box.transform.ty, page)?.place;
  });
  expect(pages).toEqual(['handle', undefined]);
});

test('a drawing that is not to stand in its cell stands on the page, but only in older documents', () => {
  const holder = anchored(shape('rect', 10, 5), 30, 20);
  // Both positions count from the page, so 30, 20 is the expected place as long as the cell has no
  // say in it.
  holder.Set_PositionH(c_oKweRelativeFromH.Page, false, 30);
  holder.Set_PositionV(c_oKweRelativeFromV.Page, false, 20);
  holder.Set_LayoutInCell(false);
  const document = doc([200, 200], p('text'), table([50, 50], [['a', 'b']]));
  put((document.Content[1] as CTable).Content[0]!.Content[1]!.Content.GetFirstParagraph()!, holder);
  // One document is laid out twice, with only the mode changed in between, so any difference in
  // place comes from the mode.
  const places = [document_compatibility_mode_Word14, document_compatibility_mode_Word15].map((mode) => {
    document.Settings.CompatibilityMode = mode;
    document.RecalculateAllAtOnce(true);
    return [holder.X, holder.Y];
  });
  expect(places[0]).toEqual([30, 20]);
  // In the newer mode the cell counts in spite of the setting: the second column starts at 50, and
  // 30 more makes 80. The 2 leaves some play for the borders and margins of the cell.
  expect(places[1]![0]).toBeGreaterThanOrEqual(80 - 2);
});

test('Escape leads from the text of a box to the box, typing back into it', () => {
  const box = shape('rect', 60, 40, { fill: [0, 0, 0] }, 'in');
  const document = doc(
    [200, 200],
    p('above', (paragraph) => put(paragraph, anchored(box, 50, 50))),
  );
  document.RecalculateAllAtOnce(true);
  // The double click takes the cursor into the text of the box.
  drag(document, centerOf(box), centerOf(box), 0, { ClickCount: 2 });
  expect(document.targetContent).toBe(box.getDocContent());
  document.OnKeyDown({ keyCode: 27 } as never);
  expect([document.targetContent, selectedIn(document)]).toEqual([null, [box.Id]]);
  // The box is selected but holds no cursor. What is typed goes to the end of its text all the
  // same: 'in' becomes 'inside', and the cursor is back in the box.
  document.EnterText('side');
  expect([box.getDocContent()!.GetText().trim(), document.targetContent === box.getDocContent()]).toEqual([
    'inside',
    true,
  ]);
  document.OnKeyDown({ keyCode: 27 } as never);
  // Composed input takes another way than typed text, so it is tried from a selected box too. Code
  // 33 is the exclamation mark.
  document.Begin_CompositeInput();
  document.Replace_CompositeText([33]);
  document.End_CompositeInput();
  expect(box.getDocContent()!.GetText().trim()).toBe('inside!');
  // The number of steps that typing makes doesn't matter here. The shape came with 'in', and that
  // is what must be left.
  while (History.Can_Undo!()) document.Document_Undo();
  expect(box.getDocContent()!.GetText().trim()).toBe('in');
});

test('Enter ends a line that is drawn point by point, and leaves the text alone', () => {
  const document = doc([200, 200], p('text'));
  document.RecalculateAllAtOnce(true);
  const take = (controller: DrawingObjectsController): void => controller.startTrackNewShape('polyline2');
  document.pointerMode = new DrawingMode(document, take, () => {});
  // Each drag without a target is a click and sets one point of the line, at 20 and at 60.
  for (const x of [20, 60]) drag(document, [x, 100]);
  // Backspace and Enter are both taken by the tool. If either got through to the text, 'text'
  // would lose a letter or a paragraph would be added. Enter also ends the drawing: one shape is
  // there, and the tool is put down.
  const used = [{ keyCode: 8 }, { keyCode: 13 }].map((key) => document.OnKeyDown(key as never));
  expect([used, document.GetAllDrawingObjects().length, document.GetText().trim(), document.pointerMode]).toEqual([
    [true, true],
    1,
    'text',
    null,
  ]);
});

test('a tool stays in the hand while keys move what is selected', () => {
  const box = shape('rect', 60, 40, { fill: [0, 0, 0] });
  const document = doc(
    [200, 200],
    p('above', (paragraph) => put(paragraph, anchored(box, 50, 50))),
  );
  document.RecalculateAllAtOnce(true);
  document.getGraphicController(0)!.selectAlone(box, 0);
  document.pointerMode = new DrawingMode(
    document,
    (controller) => controller.startTrackNewShape('rect'),
    () => {},
  );
  // The event is made directly rather than with mouse(), which would hold the button down and turn
  // the hover into a drag.
  const hover = (): void => document.OnMouseMove(new CMouseEventHandler(), 20, 20, 0);
  hover();
  // The right arrow key acts on the selected box while the tool is active. The hovers before and
  // after it check that the tool still answers to the pointer.
  document.OnKeyDown({ keyCode: 39 } as never);
  hover();
  drag(document, [20, 100], [40, 120]);
  // The box and the newly drawn shape: the last drag still drew, so the key did not take the tool
  // away.
  expect(document.GetAllDrawingObjects()).toHaveLength(2);
});

test('with a key held, a press on a box selects it with the one whose text has the cursor', () => {
  const boxes = [50, 120].map((x) => [shape('rect', 40, 40, { fill: [0, 0, 0] }, 'in'), x] as const);
  const document = doc(
    [200, 200],
    p('above', (paragraph) => boxes.forEach(([box, x]) => void put(paragraph, anchored(box, x, 50)))),
  );
  document.RecalculateAllAtOnce(true);
  const [first, second] = boxes.map(([box]) => box);
  drag(document, centerOf(first!), centerOf(first!), 0, { ClickCount: 2 });
  expect(document.targetContent).toBe(first!.getDocContent());
  // Shift keeps the first box although the cursor was in its text. The cursor leaves that text,
  // and the two boxes are selected as drawings, the earlier one first.
  drag(document, centerOf(second!), centerOf(second!), 0, { ShiftKey: true });
  expect([document.targetContent, selectedIn(document)]).toEqual([null, [first!.Id, second!.Id]]);
});

test('what is pasted into a header steps aside from what stands there, and lies above it', () => {
  const document = doc([200, 200], p('text'));
  const header = document.Create_SectionHdrFtr(hdrftr_Header, 0);
  const paragraph = header.Content.GetFirstParagraph()!;
  paragraph.AddToContent(0, paragraph.createRun());
  // Two shapes on the very same spot; the second plays the one that is pasted.
  for (let count = 0; count < 2; count++) put(paragraph, anchored(shape('rect', 20, 10), 100, 5));
  document.RecalculateAllAtOnce(true);
  header.Set_CurrentElement(true, 0);
  const [first, copy] = paragraph.GetAllDrawingObjects() as [ParaDrawing, ParaDrawing];
  // Moves the second shape off its spot, so that its final place can only come from placeTogether.
  copy.Set_PositionH(c_oKweRelativeFromH.Column, false, 0);
  copy.Set_PositionV(c_oKweRelativeFromV.Paragraph, false, 0);
  // Read before anything is placed, as the spot to paste at and as the measure for the shift.
  const { X, Y } = first;
  first.Set_RelativeHeight(9);
  placeTogether([copy], paragraph, { x: X, y: Y, page: 0 }, document);
  document.RecalculateAllAtOnce(true);
  // One above the 9 that was given to the shape already there.
  expect(copy.RelativeHeight).toBe(10);
  // The spot is taken, so the pasted shape goes 5 to the right and 5 down, which leaves both in
  // sight.
  expect([copy.X - X, copy.Y - Y].map(Math.round)).toEqual([5, 5]);
});

test('what is pasted at the cursor is seen there as it is turned, within its column', () => {
  const box = anchored(shape('rect', 40, 20), 0, 0);
  // After a quarter turn the shape of 40 by 20 is seen as 20 wide and 40 high. The place has to be
  // worked out from that frame, not from the unturned size.
  box.GraphicObj!.spPr!.xfrm!.setRot(Math.PI / 2);
  const document = doc(
    [100, 200],
    p('text', (one) => put(one, box)),
  );
  document.RecalculateAllAtOnce(true);
  const paragraph = document.GetCurrentParagraph(true)!;
  // The column is 100 wide. At 30 the turned frame fits and begins at the cursor; at 95 it would
  // reach 115, so it is moved back to 100 - 20 = 80.
  for (const [x, left] of [
    [30, 30],
    [95, 80],
  ] as const) {
    placeTogether([box], paragraph, { x, y: 50, page: 0, isAtCursor: true }, document);
    document.RecalculateAllAtOnce(true);
    const frame = box.seenFrame();
    expect([frame.x, frame.y, frame.w].map(Math.round)).toEqual([left, 50, 20]);
  }
});

test('a text box keeps the size with which it was drawn, and grows while its text needs more', () => {
  const box = shape('rect', 60, 20, { fill: [0, 0, 0] }, 'in');
  const document = doc(
    [200, 200],
    p('above', (paragraph) => put(paragraph, anchored(box, 50, 50))),
  );
  document.RecalculateAllAtOnce(true);
  // The size that the user drew is the lower limit: the box may grow beyond 20 for its text but
  // never shrinks below it.
  box.drawnSize = { extX: 60, extY: 20 };
  drag(document, centerOf(box), centerOf(box), 0, { ClickCount: 2 });
  // Also checks that the geometry has followed the height, so the outline and the text area don't
  // come apart.
  const height = (): number => {
    expect(box.getGeometry()!.rect.b).toBe(box.extY);
    return Math.round(box.extY);
  };
  // Takes the same step several times with a layout after each, because the height follows the
  // text only when that is laid out.
  const heights = (steps: number, step: () => void): number[] =>
    Array.from({ length: steps }, () => {
      step();
      document.RecalculateAllAtOnce(true);
      return height();
    });
  // One more paragraph still fits, so the first height is 20; after six the box has grown beyond
  // 25. Six Backspaces then bring it back to exactly 20.
  const grown = heights(6, () => document.AddNewParagraph());
  expect([grown[0], grown.at(-1)! > 25]).toEqual([20, true]);
  expect(heights(6, () => document.OnKeyDown({ keyCode: 8 } as never)).at(-1)).toBe(20);
});

test('who writes in a box sees what it will cut off; paper never shows that', () => {
  const box = shape('rect', 60, 10, { fill: [0, 0, 0] }, 'in');
  const document = doc(
    [200, 200],
    p('above', (paragraph) => put(paragraph, anchored(box, 50, 50))),
  );
  document.RecalculateAllAtOnce(true);
  // Cut off means here that drawText sets a clip rectangle. The document is reached through the
  // global editor, so one is set just for the drawing and taken away again, lest it reach into
  // other tests.
  const isCutOff = (type: RendererType): boolean => {
    const graphics = new CGraphicsBase(type);
    const clip = vi.spyOn(graphics, 'AddClipRect');
    setEditor({ WordControl: { m_oLogicDocument: document } } as never);
    box.drawText(graphics);
    setEditor(null);
    return clip.mock.calls.length > 0;
  };
  const seen = (): boolean[] => [RendererType.Drawer, RendererType.PDF].map(isCutOff);
  expect(seen()).toEqual([true, true]);
  // With the cursor in the box, the screen shows the overflowing text without a clip, while the
  // PDF keeps its clip.
  drag(document, centerOf(box), centerOf(box), 0, { ClickCount: 2 });
  expect(seen()).toEqual([false, true]);
});

test('what is added while the cursor is in the text of a diagram stands beside that', () => {
  const box = shape('rect', 60, 40, { fill: [0, 0, 0] }, 'text');
  const document = doc(
    [200, 200],
    p('above', (paragraph) => put(paragraph, inline(box))),
  );
  document.RecalculateAllAtOnce(true);
  const text = box.getDocContent()!.GetFirstParagraph()!;
  // This mark is what leaveChartText looks for: text of a chart or diagram, which holds no
  // drawings. The next line makes the paragraph the current one, as if the cursor stood in it.
  text.bFromDocument = false;
  text.Document_SetThisElementCurrent(false);
  // addDrawingsInText first takes the cursor out of the diagram to the place beside it, and only
  // then adds. So both drawings hang from the paragraph of the document.
  document.addDrawingsInText(() => void document.onTarget('AddNewDrawing', () => shape('rect', 10, 5), 10, 5));
  const holders = document.GetAllDrawingObjects().map((drawing) => drawing.Get_ParentParagraph());
  expect(holders).toEqual([document.Content[0], document.Content[0]]);
});

test('members of a group in a text move, go and are written into, while the others stay where they are', () => {
  const [first, second, third] = [0, 20, 40].map((x) => shape('rect', 15, 10, { x, fill: [0, 0, 0] }, 'in'));
  const whole = group([55, 10], 55, 10, first!, second!, third!);
  const document = doc(
    [200, 200],
    p('above', (paragraph) => put(paragraph, anchored(whole, 50, 50))),
  );
  (History as CHistory).Document = document;
  document.RecalculateAllAtOnce(true);
  const places = () => whole.spTree.map(centerOf);
  // A point off the letters in the middle but still on the member: 4 from the centre is within the
  // 7.5 by 5 that reach to its edges.
  const edge = ([x, y]: number[]): [number, number] => [x! - 4, y! - 4];
  const before = places();
  expect(before).toEqual([
    [57.5, 55],
    [77.5, 55],
    [97.5, 55],
  ]);
  // The first click selects the whole group, the second one the member under the pointer.
  drag(document, edge(before[0]!));
  drag(document, edge(before[0]!));
  expect(selectedIn(document)).toEqual([first!.Id]);
  // Only the member moves: 57.5 - 20 = 37.5 and 55 - 15 = 40, while the other two keep their
  // centres.
  drag(document, edge(before[0]!), edge([before[0]![0] - 20, before[0]![1] - 15]));
  expect(places()).toEqual([[37.5, 40], before[1], before[2]]);
  // Delete takes the member away and leaves the selection to the group, which stays with its two
  // others.
  document.OnKeyDown({ keyCode: 46 } as never);
  document.RecalculateAllAtOnce(true);
  expect([places(), selectedIn(document)]).toEqual([[before[1], before[2]], [whole.Id]]);
  // One undo for the removal and one for the move; the member is selected again as it was before
  // them.
  document.Document_Undo();
  document.Document_Undo();
  document.RecalculateAllAtOnce(true);
  expect([places(), selectedIn(document)]).toEqual([before, [first!.Id]]);

  drag(document, before[1]!, before[1]!, 0, { ClickCount: 2 });
  expect([document.targetContent === second!.getDocContent(), selectedIn(document)]).toEqual([true, [second!.Id]]);
  // Escape goes up one level at a time: from the text to its member, then from the member to the
  // group.
  document.OnKeyDown({ keyCode: 27 } as never);
  expect([document.targetContent, selectedIn(document)]).toEqual([null, [second!.Id]]);
  document.OnKeyDown({ keyCode: 27 } as never);
  expect(selectedIn(document)).toEqual([whole.Id]);
});

test('the cursor keys leave a drawing in a line at their side of it', () => {
  const box = shape('rect', 30, 20, { fill: [0, 0, 0] });
  const document = doc(
    [200, 100],
    p('', (paragraph) => put(paragraph, inline(box))),
    p('next'),
  );
  document.RecalculateAllAtOnce(true);
  // Both rounds use the same document, so the second starts with the 'x' that the first left
  // behind the drawing. Going left then puts another one before it.
  for (const [key, expected] of [
    ['MoveCursorRight', '\u25a0x'],
    ['MoveCursorLeft', 'x\u25a0x'],
  ] as const) {
    drag(document, centerOf(box));
    document[key]();
    document.EnterText('x');
    document.RecalculateAllAtOnce(true);
    const { Content } = document.Content[0] as Paragraph;
    const elements = Content.flatMap((item) => (item.IsRun() ? item.Content : []));
    // Shows the line as signs, a square for the drawing and an x for a letter, so that the side on
    // which the typing landed can be read.
    const text = elements.map((one) => (one.IsDrawing() ? '\u25a0' : one.IsText() ? 'x' : '')).join('');
    expect([text, document.Content[1]!.GetText({ ParaSeparator: '' })]).toEqual([expected, 'next']);
  }
});

test('drawings keep their names and descriptions in a group, and when they leave it', () => {
  const boxes = [20, 60].map((x) => ({ holder: anchored(shape('rect', 15, 10, { fill: [0, 0, 0] }), x, 50), x }));
  const document = doc(
    [200, 200],
    p('text', (paragraph) => {
      for (const [index, { holder }] of boxes.entries()) put(paragraph, holder, index);
    }),
  );
  (History as CHistory).Document = document;
  for (const { holder, x } of boxes) {
    // Set on the holders. In a group the members have no holder of their own, so the names must
    // pass to the shapes and return to new holders afterwards.
    holder.docPr.setName(`box ${x}`);
    holder.docPr.setDescr(`at ${x}`);
  }
  document.RecalculateAllAtOnce(true);
  const controller = document.getGraphicController(0)!;
  for (const { holder } of boxes) controller.selectObject(holder.GraphicObj!, 0);
  // A missing record gives 'undefined undefined' and fails the comparison instead of throwing.
  const namesOf = (records: readonly (CNvPr | null)[]) => records.map((record) => `${record?.name} ${record?.descr}`);
  const names = ['box 20 at 20', 'box 60 at 60'];
  const group = controller.createGroup()!;
  expect(namesOf(group.spTree.map((member) => member.getCNvProps()))).toEqual(names);
  controller.unGroup();
  expect(namesOf(document.GetAllDrawingObjects().map(({ docPr }) => docPr))).toEqual(names);
});

test('text makes room for a drawing that is turned, and takes it back', () => {
  const box = shape('rect', 60, 10, { fill: [0, 0, 0] });
  const document = doc(
    [200, 200],
    p('', (paragraph) => put(paragraph, inline(box))),
    p('below'),
  );
  (History as CHistory).Document = document;
  document.RecalculateAllAtOnce(true);
  const topOfText = () => Math.round(document.Content[1]!.Get_PageBounds(0).Top);
  const controller = document.getGraphicController(0)!;
  controller.selectObject(box, 0);
  const before = topOfText();
  controller.turnDrawings(Math.PI / 2);
  // The shape of 60 by 10 stands 60 high after a quarter turn, so the line needs 50 more. No
  // layout is asked for here, because a change of drawings brings its own.
  expect(topOfText()).toBe(before + 50);
  document.Document_Undo();
  document.RecalculateAllAtOnce();
  expect(topOfText()).toBe(before);
});

test('the control of a picture goes where the picture goes, and with it', () => {
  const picture = shape('rect', 10, 10, { fill: [0, 0, 0] });
  const control = new CInlineLevelSdt();
  control.Pr.Picture = true;
  const document = doc(
    [200, 100],
    p('', (paragraph) => {
      const run = paragraph.createRun();
      run.AddToContent(0, inline(picture));
      // The picture's run lies inside the control, and the control inside the paragraph, so moving
      // the bare drawing would leave an empty control behind.
      control.AddToContent(0, run);
      paragraph.AddToContent(0, control);
    }),
    p('to here'),
  );
  (History as CHistory).Document = document;
  document.RecalculateAllAtOnce(true);
  // For each paragraph, one entry per control in it: true if that is still a picture control
  // holding exactly one drawing.
  const controls = (): boolean[][] =>
    document.Content.map((element) =>
      (element as Paragraph).Content.flatMap((item) =>
        item instanceof CInlineLevelSdt ? [item.Pr.Picture && item.GetAllDrawingObjects().length === 1] : [],
      ),
    );
  // The drop point lies on the second paragraph, below the line that the picture of 10 by 10
  // takes. The picture wasn't selected before: press and drag in one go must do.
  drag(document, centerOf(picture), [18, 12]);
  expect(controls()).toEqual([[], [true]]);
  // Delete removes the control together with its picture; the second paragraph is left without
  // either.
  document.OnKeyDown({ keyCode: 46 } as never);
  expect(controls()).toEqual([[], []]);
  document.Document_Undo();
  document.Document_Undo();
  expect(controls()).toEqual([[true], []]);
});

test('a drawing with something in it that may not be deleted keeps the text around it', () => {
  const box = shape('rect', 30, 20, { fill: [0, 0, 0] }, 'in');
  const control = new CInlineLevelSdt();
  const inner = box.getDocContent()!.GetFirstParagraph()!;
  // The locked piece sits deep inside: a control in the text of a box that itself stands in a
  // line.
  control.AddToContent(0, inner.createRun());
  inner.AddToContent(0, control);
  const holder = inline(box);
  const document = doc(
    [200, 100],
    p('one', (paragraph) => put(paragraph, holder)),
    p('two'),
  );
  (History as CHistory).Document = document;
  document.RecalculateAllAtOnce(true);
  // The numbers of drawings and of elements in the document: enough to see whether a removal took
  // place.
  const texts = () => [document.GetAllDrawingObjects().length, document.Content.length];
  control.Pr.Lock = c_oKweSdtLockType.SdtLocked;
  document.SelectAll();
  // The lock holds for the whole selection. Neither Delete nor typing over it may take anything,
  // the text around the drawing included.
  document.OnKeyDown({ keyCode: 46 } as never);
  document.EnterText(65);
  expect(texts()).toEqual([1, 2]);
  document.Select_DrawingObject(holder.Id);
  document.OnKeyDown({ keyCode: 46 } as never);
  expect(texts()).toEqual([1, 2]);
  control.Pr.Lock = c_oKweSdtLockType.Unlocked;
  // The drawing is still selected from the attempt before; without this, selecting all would not
  // be meant for the text.
  document.leaveDrawings();
  document.SelectAll();
  document.OnKeyDown({ keyCode: 46 } as never);
  // Unlocked, everything goes, and one empty paragraph remains.
  expect(texts()).toEqual([0, 1]);
});

test('the outline that text follows is drawn by its points, one step to undo each', () => {
  const box = shape('rect', 40, 40, { fill: [0, 0, 0] });
  const holder = anchored(box, 50, 30, WRAPPING_TYPE_SQUARE);
  const document = doc(
    [200, 100],
    p('word '.repeat(200), (paragraph) => put(paragraph, holder)),
  );
  (History as CHistory).Document = document;
  document.RecalculateAllAtOnce(true);
  drag(document, centerOf(box));
  document.getGraphicController(0)!.startEditWrapPolygon();
  const corners = () => holder.wrappingPolygon.calculatedPoints.map(({ x, y }) => [x, y].map(Math.round).join());
  const before = corners();
  // The box covers 50 to 90 across and 30 to 70 down, so this takes its upper right corner to 70,
  // 40.
  drag(document, [90, 30], [70, 40]);
  // No corner lies at 50, 50: it is the middle of the left side. Pulling there adds a point, which
  // comes last in the list because that side closes the outline.
  drag(document, [50, 50], [40, 50]);
  expect([corners(), holder.wrappingType]).toEqual([
    ['50,30', '70,40', '90,70', '50,70', '40,50'],
    WRAPPING_TYPE_TIGHT,
  ]);
  // With Ctrl held, a press on a point removes it, and its neighbours are joined again.
  drag(document, [40, 50], [40, 50], 0, { CtrlKey: true });
  expect(corners()).toEqual(['50,30', '70,40', '90,70', '50,70']);
  // Three edits, three steps: a point moved, one added, one removed. After them the square
  // wrapping is back too, which the first edit had turned into a tight one.
  for (let step = 0; step < 3; step++) document.Document_Undo();
  document.RecalculateAllAtOnce(true);
  expect([corners(), holder.wrappingType]).toEqual([before, WRAPPING_TYPE_SQUARE]);
});

test('a press below a box meets the text there, not what the box has cut off', () => {
  const box = shape('rect', 60, 15, {}, 'long '.repeat(80));
  const document = doc(
    [200, 200],
    p('above', (paragraph) => put(paragraph, anchored(box, 50, 50))),
  );
  document.RecalculateAllAtOnce(true);
  const [x, y] = centerOf(box);
  const text = box.getDocContent();
  // The box ends at 65, with its centre at 57.5. The second point, at 77.5, is outside, and though
  // the long text would run on down there, it must not be found.
  expect([0, 20].map((below) => document.findDrawingText(x, y + below, 0))).toEqual([text, null]);
});

test('while a form is filled in, Delete empties its picture and leaves the place for another one', () => {
  const document = doc([150, 150], p('name'));
  document.RecalculateAllAtOnce(true);
  const form = document.addForm('picture')!;
  document.setFilling(true);
  // Gives the form a real picture, so that it is no longer a placeholder before Delete is pressed.
  document.setControlPicture(form, { name: 'me.png', size: { Width: 20, Height: 10 } });
  document.selectDrawings(document.GetAllDrawingObjects());
  const remove = { keyCode: 46 } as Parameters<CDocument['OnKeyDown']>[0];
  // keyOnDrawings tries emptyPictureForm before the controller sees the key. So the picture goes,
  // while the form stays in the document as a placeholder for the next one.
  expect([document.OnKeyDown(remove), form.IsPlaceHolder(), form.IsInDocument()]).toEqual([true, true, true]);
});

// Run once with the drawing in the line and once with it floating, since the comment has to
// enclose it in both cases.
test.each([inline, (box: CGraphicObjectBase) => anchored(box, 50, 50)])(
  'a comment on a selected drawing has the drawing alone',
  (place) => {
    const box = shape('rect', 20, 10, {});
    const document = doc(
      [200, 200],
      p('some text', (paragraph) => put(paragraph, place(box))),
    );
    document.RecalculateAllAtOnce(true);
    const [paragraph] = document.GetAllParagraphs({ All: true });
    // Writes the paragraph as signs: braces where the comment starts and ends, # for the drawing,
    // x for a letter.
    const shown = (): string =>
      paragraph!.Content.map((item) => {
        if (!item.IsRun()) return (item as ParaComment).IsCommentStart() ? '{' : '}';
        return item.Content.map((one) => (one.IsDrawing() ? '#' : one.IsText() ? 'x' : '')).join('');
      }).join('');
    const before = shown();
    document.selectDrawings(document.GetAllDrawingObjects());
    expect(document.CanAddComment()).toBe(true);
    document.edit(historydescription_Document_AddComment, () => void document.AddComment(new CCommentData()));
    // The marks stand directly around the drawing, with no letter between them, even though the
    // cursor is beside it in the text.
    expect(shown()).toBe(before.replace('#', '{#}'));
    document.Document_Undo();
    expect(shown()).toBe(before);
  },
);
