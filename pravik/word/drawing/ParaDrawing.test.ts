/*
 * Checks how a drawing keeps its settings, finds its place, takes room from text and is painted,
 * by laying out small documents and comparing the numbers that come out. A test builds a drawing,
 * puts it into a paragraph, lays the document out and then reads places, line parts or the calls
 * that reached a graphics object. Setters only change what the next layout works from, so a test
 * that alters a position or a size lays out again before it looks at the page. Pages mostly have
 * no margins and small round sizes, so that the expected places can be worked out by hand.
 */
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { table } from '../../../tests/tables.ts';
import { doc, layoutOf, p } from '../../../tests/wordDocument.ts';
import { anchored, group, inline, picture, put, shape } from '../../../tests/wordDrawings.ts';
import {
  c_oKweRelativeFromH,
  c_oKweRelativeFromV,
  c_oKweSizeRelFromH,
  DRAWING_ARRAY_TYPE_BEFORE,
  DRAWING_ARRAY_TYPE_BEHIND,
  DRAWING_ARRAY_TYPE_INLINE,
  drawing_Anchor,
  drawing_Inline,
  WRAPPING_TYPE_NONE,
  WRAPPING_TYPE_SQUARE,
} from '../../common/base/codes/binary/documentDrawings.ts';
import {
  c_oKweHAnchor,
  c_oKweXAlign,
  c_oKweYAlign,
  document_compatibility_mode_Word14,
  linerule_AtLeast,
  reviewtype_Remove,
  textdirection_BTLR,
} from '../../common/base/codes/textFormatting.ts';
import { setHistory } from '../../common/base/globals.ts';
import { createObject } from '../../common/base/ids/objectClasses.ts';
import { CMemory } from '../../common/base/memory/CMemory.ts';
import { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { CEffectLst } from '../../common/format/effects/CEffectLst.ts';
import { CEffectProperties } from '../../common/format/effects/CEffectProperties.ts';
import { CReflection } from '../../common/format/effects/effects.ts';
import { CreateNoFillUniFill } from '../../common/format/fills/createFill.ts';
import { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import { createChange } from '../../common/history/changes/CChangesBase.ts';
import { openDocument } from '../../common/history/testing/boxes.ts';
import type { CShape } from '../../common/shapes/objects/CShape.ts';
import { placeTogether } from '../../exchange/clipboard/drawingPlaces.ts';
import { CDocumentContent } from '../content/CDocumentContent.ts';
import type { CDocument } from '../document/CDocument.ts';
import { CHeaderFooter } from '../headers-footers/CHeaderFooter.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { ReadRunElementFromBinary } from '../run/elements/readElement.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { CTable } from '../table/CTable.ts';
import type { CGraphicObjects } from './CGraphicObjects.ts';
import { ParaDrawing } from './ParaDrawing.ts';

// Lines break where the widths of letters say, so the fonts must be there before the first layout.
beforeAll(useFontPack);
// The history is shared by the whole module graph; one that a test opened would otherwise still be
// there in the next test.
afterEach(() => setHistory(null));

/**
 * Rounds to tenths, which hides the noise of unit conversions. Adding 0 turns -0 into 0: -0.04
 * would otherwise become -0, which toEqual tells apart from 0.
 */
const round = (value: number): number => Math.round(value * 10) / 10 + 0;
/**
 * Without the last space the length of the string is also the place right behind the last word,
 * where some tests put their drawing.
 */
const words = (count: number): string => 'word '.repeat(count).trim();
const placeOf = ({ PageNum, X, Y }: ParaDrawing): number[] => [PageNum, X, Y].map(round);

/** The widths of the parts into which the lines of a paragraph are divided. */
const partsOf = (document: CDocument, index: number): string[] =>
  (document.Content[index] as Paragraph).Lines.map(({ Ranges }) =>
    Ranges.map(({ X, XEnd }) => `${round(X)}-${round(XEnd)}`).join(' '),
  );

/**
 * Lays out everything before it returns, so places may be read at once. The result is the keeper
 * of the floating drawings, which only the tests about layers use.
 */
function layOut(document: CDocument): CGraphicObjects {
  document.RecalculateAllAtOnce(true);
  return document.DrawingObjects as CGraphicObjects;
}

test('setters record what they change, keep what they are not told, and travel', () => {
  const { history } = openDocument();
  const drawing = inline(shape('rect', 10, 10));
  drawing.Set_Distance(1, 2, 3, 4);
  drawing.Set_PositionH(c_oKweRelativeFromH.Page, false, 0, true);
  // A value of 0 is kept with Percent false, although the last argument above was true; further
  // down the same argument comes with the value 5.
  expect(drawing.PositionH).toMatchObject({ Value: 0, Percent: false });
  // Kept as text, because the setters may change these objects in place and a kept reference would
  // then change along with them.
  const before = JSON.stringify([drawing.Distance, drawing.PositionH, drawing.PositionV, drawing.Extent]);
  // Only what follows lies in the point that Undo takes back, so the distances 1, 2, 3, 4 are the
  // state to return to.
  history.Create_NewPoint(0);
  // NaN and null stand for sides that are not told: the left side keeps its 1 and the right side
  // its 3, while top and bottom become 9 and 8.
  drawing.Set_Distance(Number.NaN, 9, null, 8);
  drawing.Set_PositionH(c_oKweRelativeFromH.Page, false, 5, true);
  drawing.Set_PositionV(c_oKweRelativeFromV.Page, true, c_oKweYAlign.Center);
  drawing.Set_DrawingType(drawing_Anchor);
  drawing.setExtent(20, 30);
  drawing.SetSizeRelH({ RelativeFrom: c_oKweSizeRelFromH.sizerelfromhPage, Percent: 0.5 });
  const changed = JSON.stringify([drawing.Distance, drawing.PositionH, drawing.PositionV, drawing.Extent]);
  expect(drawing.Distance).toEqual({ L: 1, T: 9, R: 3, B: 8 });

  // The changes are written before Undo, in the order in which they were made. The type goes along
  // because the bytes alone don't say which change must read them.
  const written = history.Points[0]!.Items.map(({ Data }) => {
    const memory = new CMemory();
    Data!.WriteToBinary(memory);
    return [Data!.Type, memory.GetData()] as const;
  });
  history.Undo();
  expect(JSON.stringify([drawing.Distance, drawing.PositionH, drawing.PositionV, drawing.Extent])).toBe(before);
  // These two are not part of the compared text, so they are looked at separately.
  expect([drawing.DrawingType, drawing.SizeRelH]).toEqual([drawing_Inline, null]);
  // Each change is made anew from its type and filled from bytes only. Redo therefore can't lean
  // on values that the first change objects still hold.
  for (const [type, data] of written) {
    const change = createChange(type, drawing)!;
    change.ReadFromBinary(new FT_Stream2(data));
    change.Redo();
  }
  expect(JSON.stringify([drawing.Distance, drawing.PositionH, drawing.PositionV, drawing.Extent])).toBe(changed);
  expect([drawing.DrawingType, drawing.SizeRelH?.Percent]).toEqual([drawing_Anchor, 0.5]);
});

test('a drawing travels whole, and stands in its run by its id', () => {
  const drawing = inline(shape('rect', 10, 12));
  const memory = new CMemory();
  drawing.Write_ToBinary2(memory);
  const reader = new FT_Stream2(memory.GetData());
  // The number of the class comes first in the bytes and chooses what is created; the new object
  // reads the rest itself, beginning after that number.
  const arrived = createObject(reader.GetLong()) as ParaDrawing;
  arrived.Read_FromBinary2(reader);
  // The outline must belong to the drawing that arrived. If it still pointed to the first one, a
  // change of the outline would refresh the wrong drawing.
  expect([arrived.Id, arrived.Extent, arrived.GraphicObj, arrived.wrappingPolygon.wordGraphicObject]).toEqual([
    drawing.Id,
    { W: 10, H: 12 },
    drawing.GraphicObj,
    arrived,
  ]);
  const element = new CMemory();
  arrived.Write_ToBinary(element);
  // The run carries only a reference. The arrived drawing has taken over the id of the first one,
  // so looking the id up now leads to the arrived one, and toBe asks for that very object.
  expect(ReadRunElementFromBinary(new FT_Stream2(element.GetData()))).toBe(arrived);
});

test('a copy is another drawing with another object, at the same place', () => {
  const drawing = anchored(shape('rect', 10, 10, {}, 'Text'), 5, 6);
  // A single point is enough to see that the copy takes over the outline, since a new polygon has
  // none.
  drawing.wrappingPolygon.setArrRelPoints([{ x: 0, y: 0 }]);
  drawing.docPr.setName('Box');
  const firstRun = ({ GraphicObj }: ParaDrawing): ParaRun =>
    (GraphicObj as CShape).textBoxContent!.GetFirstParagraph()!.Content[0] as ParaRun;
  // Marked before copying: the text in the shape must keep its review marks in the copy.
  firstRun(drawing).SetReviewType(reviewtype_Remove);
  const copy = drawing.Copy();
  expect(firstRun(copy).GetReviewType()).toBe(reviewtype_Remove);
  expect(copy).toMatchObject({
    DrawingType: drawing_Anchor,
    wrappingType: WRAPPING_TYPE_SQUARE,
    PositionH: { Value: 5 },
  });
  expect([copy.docPr.name, copy.wrappingPolygon.relativeArrPoints.length]).toEqual(['Box', 1]);
  expect([copy.GraphicObj!.getContentText(), copy.GraphicObj!.parent === copy]).toEqual(['Text', true]);
  // Equal ids would make two drawings one in the table of ids, and a shared object would let an
  // edit of the copy change the source.
  expect([copy.Id === drawing.Id, copy.GraphicObj === drawing.GraphicObj]).toEqual([false, false]);
});

test('a copy shows its source until it stands in a text; then it may have changed', () => {
  const drawing = inline(shape('rect', 10, 10));
  // The spy both counts the paintings of the source and gives an answer that nothing else would
  // give, so the copy's picture can be traced to it.
  const paint = vi.spyOn(drawing.GraphicObj!, 'getBase64Img').mockReturnValue('the source');
  const copy = drawing.Copy();
  // A report holds dozens of photos: none is painted before somebody wants to see it.
  expect(paint).not.toHaveBeenCalled();
  expect(copy.GraphicObj!.getBase64Img()).toBe('the source');
  layOut(
    doc(
      [100, 200],
      p('', (one) => put(one, copy)),
    ),
  );
  // Once laid out in a document the copy answers for itself; what its own picture looks like
  // doesn't matter here.
  expect(copy.GraphicObj!.getBase64Img()).not.toBe('the source');
});

test('turned by a quarter, a drawing takes the room of its other side', () => {
  const drawing = inline(shape('rect', 40, 20, { rot: 90 }));
  Object.assign(drawing, { X: 10, Y: 10 });
  // The turn is around the middle, which is at 10 + 20 = 30 across and 10 + 10 = 20 down. Turned,
  // the shape is 20 wide and 40 high, so it reaches from 20 to 40 across and from 0 to 40 down.
  expect(Object.values(drawing.Get_Bounds()).map(round)).toEqual([20, 0, 40, 40]);
  drawing.setEffectExtent(1, 2, 3, 4);
  drawing.Measure();
  // The room for effects is added after the turn and isn't turned itself: 20 + 1 + 3 = 24 wide and
  // 40 + 2 + 4 = 46 high.
  expect([drawing.Width, drawing.Height]).toEqual([24, 46]);
  drawing.GraphicObj!.spPr!.xfrm!.setRot(null);
  drawing.Measure();
  // Upright again, the same additions give 40 + 4 = 44 and 20 + 6 = 26.
  expect([drawing.Width, drawing.Height]).toEqual([44, 26]);
  // Without an object there is nothing to show, so the extent of 5 by 5 takes no room in the line.
  const empty = new ParaDrawing(5, 5);
  empty.Measure();
  expect([empty.Width, empty.Height]).toEqual([0, 0]);
});

test('an inline drawing stands on the line, which is as high as it is', () => {
  const drawing = inline(picture('a.png', 20, 30));
  const document = doc(
    [100, 200],
    p('ab', (one) => put(one, drawing, 1)),
    p('next'),
  );
  layOut(document);
  const [line] = (document.Content[0] as Paragraph).Lines;
  // The lower edge stands on the baseline. The paragraph begins at the top of the page, so the
  // line's own Y can be compared with a place on the page.
  expect([round(drawing.Y + 30), round(drawing.LineTop!)]).toEqual([round(line!.Y), 0]);
  expect(round((document.Content[1] as Paragraph).Pages[0]!.Y)).toBe(round(line!.Bottom));
  expect(drawing.X).toBeGreaterThan(1);
});

test('text flows around a floating drawing, also text above its anchor', () => {
  const below = anchored(shape('rect', 30, 8), 0, 0);
  const document = doc(
    [100, 200],
    p(words(60)),
    p(words(40), (one) => put(one, below)),
  );
  // The drawing is met only with its anchor in the second paragraph, but now lies between 6 and 14
  // on the page, beside lines of the first. Those lines have to be divided after they were already
  // laid out.
  below.Set_PositionV(c_oKweRelativeFromV.Page, false, 6);
  layOut(document);
  expect(placeOf(below)).toEqual([0, 0, 6]);
  const parts = partsOf(document, 0);
  // The first line ends above the drawing and keeps its full width.
  expect(parts[0]).toBe('0-100');
  // The drawing stands at the left edge, so nothing is left before it. Text goes on after its 30
  // and about 3.2 of distance.
  expect(parts[1]).toBe('0-0 33.2-100');
  expect(parts.at(-1)).toBe('0-100');
  // A second layout comes to the same.
  document.RecalculateAllAtOnce(true);
  expect(partsOf(document, 0)).toEqual(parts);
});

test('a drawing that pushes its own line to the next page goes there with it, and leaves no room behind', () => {
  const drawing = anchored(shape('rect', 60, 20), 0, 0);
  const text = words(140);
  const document = doc(
    [100, 60],
    p(text, (one) => put(one, drawing, text.length)),
  );
  layOut(document);
  const { Pages } = document.Content[0] as Paragraph;
  // The anchor is behind the last word. The room that the drawing takes on the first page pushes
  // that word to the second, and the drawing has to follow.
  expect([Pages.length, drawing.PageNum]).toEqual([2, 1]);
  // EndLine is the last line of the page, hence the + 1. A part other than 0-100 would be a gap
  // left for a drawing that is no longer there.
  expect(new Set(partsOf(document, 0).slice(0, Pages[0]!.EndLine + 1))).toEqual(new Set(['0-100']));
});

test('a drawing that pushes its own anchor down comes to rest', () => {
  // As wide as the page, it leaves no room beside it, so its anchor line has to go below. As it
  // hangs on that paragraph, it moves along, and the layout must still come to an end.
  const drawing = anchored(shape('rect', 100, 20), 0, -5);
  const document = doc(
    [100, 60],
    p(words(30)),
    p(words(20), (one) => put(one, drawing)),
  );
  layOut(document);
  expect(layoutOf(document).join()).toContain('1:0-');
  const { Top, Bottom } = drawing.Get_Bounds();
  // Lines count from the top of their paragraph, so that is added to compare them with the page.
  // The 0.1 lets a line touch the drawing without counting as covered.
  const covered = (document.Content as Paragraph[]).flatMap(({ Pages, Lines }) =>
    Lines.filter(
      ({ Top: top, Bottom: bottom }) => Pages[0]!.Y + bottom > Top + 0.1 && Pages[0]!.Y + top < Bottom - 0.1,
    ),
  );
  expect(covered).toEqual([]);
});

test('what hangs on the text stays on its page; what hangs on the page does not move with it', () => {
  const hanging = anchored(shape('rect', 10, 20), 0, 2, WRAPPING_TYPE_NONE);
  const document = doc(
    [100, 30],
    p(words(60)),
    p('x', (one) => put(one, hanging)),
  );
  layOut(document);
  // Two below its paragraph, the drawing would reach over the bottom of the page. It is moved up
  // until its lower edge is at 30 instead of going to the next page.
  expect([hanging.PageNum, round(hanging.Y + 20)]).toEqual([0, 30]);
  expect([hanging.IsMoveWithTextVertically(), hanging.IsMoveWithTextHorizontally()]).toEqual([true, true]);
  hanging.Set_PositionV(c_oKweRelativeFromV.Paragraph, false, -60);
  layOut(document);
  // The upper edge holds in the same way: 60 above the paragraph would be off the page, so it
  // stops at 0.
  expect(round(hanging.Y)).toBe(0);
  hanging.Set_PositionV(c_oKweRelativeFromV.Page, true, c_oKweYAlign.Center);
  document.RecalculateAllAtOnce(true);
  // Centred on the page, it has (30 - 20) / 2 = 5 above it, wherever the paragraph is.
  expect([round(hanging.Y), hanging.IsMoveWithTextVertically()]).toEqual([5, false]);
});

test('a drawing counts from the column of its anchor, not from the one where the paragraph begins', () => {
  const drawing = anchored(shape('rect', 10, 10), 5, 0, WRAPPING_TYPE_NONE);
  const text = words(90);
  const document = doc(
    [130, 40],
    p(text, (one) => put(one, drawing, text.length)),
  );
  document.SectPr.Set_Columns_Num(2);
  document.SectPr.Set_Columns_Space(10);
  document.SectPr.Set_Columns_EqualWidth(true);
  layOut(document);
  // Each column is (130 - 10) / 2 = 60 wide, so the second begins at 70. The anchor at the end of
  // the text stands there, and 70 + 5 = 75.
  expect(placeOf(drawing)).toEqual([0, 75, 0]);
  const [paragraph] = document.GetAllParagraphs({ All: true });
  placeTogether([drawing], paragraph!, { x: 80, y: 12, page: 0 }, document);
  expect([drawing.PositionH.Value, drawing.PositionV.Value].map(round)).toEqual([15, 12]);
});

test('inside and outside follow the numbers that the pages show', () => {
  const drawing = anchored(shape('rect', 10, 10), 0, 0, WRAPPING_TYPE_NONE);
  drawing.Set_PositionH(c_oKweRelativeFromH.Margin, true, c_oKweXAlign.Outside);
  const framePr = { W: 20, HAnchor: c_oKweHAnchor.Margin, XAlign: c_oKweXAlign.Outside };
  const document = doc(
    [130, 40],
    p('number', (one) => one.Set_FramePr(framePr)),
    p('x', (one) => put(one, drawing)),
  );
  document.SectPr.SetPageMargins(30, 0, 10, 0);
  document.SetMirrorMargins(true);
  const places = (): unknown[] => {
    layOut(document);
    return [document.Pages[0]!.X, placeOf(drawing), document.GetFirstParagraph()!.CalculatedFrame?.L];
  };
  // Page 1 is odd, so outside is right. Text reaches from 30 to 130 - 10 = 120: the drawing, 10
  // wide, begins at 110 and the frame, 20 wide, at 100.
  expect(places()).toEqual([30, [0, 110, 0], 100]);
  document.SectPr.SetPageNumStart(12);
  // Numbered 12, the same page counts as even: the margins change sides and outside is left. Text,
  // drawing and frame all begin at 10.
  expect(places()).toEqual([10, [0, 10, 0], 10]);
});

test('a share of the page is the size of a drawing', () => {
  const object = shape('rect', 10, 10);
  const drawing = anchored(object, 0, 0);
  const document = doc(
    [120, 200],
    p('x', (one) => put(one, drawing)),
  );
  drawing.SetSizeRelH({ RelativeFrom: c_oKweSizeRelFromH.sizerelfromhPage, Percent: 0.25 });
  layOut(document);
  // A quarter of 120 is 30. Only the width has a share, so the height stays 10.
  expect([round(object.extX), round(object.extY), round(drawing.Width)]).toEqual([30, 10, 30]);
  document.SectPr.SetPageSize(200, 200);
  layOut(document);
  // The share is worked out anew with each layout: a quarter of 200 is 50.
  expect([round(object.extX), round(drawing.Width)]).toEqual([50, 50]);
});

test('layers: behind the text, in it, before it', () => {
  const drawing = anchored(shape('rect', 10, 10, { fill: [1, 1, 1] }), 0, 0);
  const document = doc(
    [100, 100],
    p('x', (one) => put(one, drawing)),
  );
  const layer = layOut(document);
  drawing.Set_BehindDoc(true);
  // The flag alone doesn't decide the layer. The compatibility mode of the document has its say
  // too, and is asked again at each call.
  expect(drawing.getDrawingArrayType()).toBe(DRAWING_ARRAY_TYPE_BEFORE);
  document.Settings.CompatibilityMode = document_compatibility_mode_Word14;
  expect(drawing.getDrawingArrayType()).toBe(DRAWING_ARRAY_TYPE_BEHIND);
  // The first point is inside the drawing, the second beside it; -1 means that nothing was hit.
  expect([layer.IsInDrawingObject(5, 5, 0), layer.IsInDrawingObject(50, 5, 0)]).toEqual([
    DRAWING_ARRAY_TYPE_BEHIND,
    -1,
  ]);
  drawing.Set_DrawingType(drawing_Inline);
  expect(drawing.getDrawingArrayType()).toBe(DRAWING_ARRAY_TYPE_INLINE);

  const painted: string[] = [];
  const graphics = new CGraphicsBase();
  graphics.df = () => void painted.push('fill');
  drawing.Set_DrawingType(drawing_Anchor);
  layer.drawBeforeObjects(0, graphics);
  // The layer before the text must leave alone what belongs behind it, or it would be painted
  // twice.
  expect(painted).toEqual([]);
  layer.drawBehindDoc(0, graphics);
  expect(painted).toEqual(['fill']);
  drawing.GraphicObj!.spPr!.setFill(CreateNoFillUniFill());
  layer.drawBehindDoc(0, graphics);
  // The list still holds only the fill from before: a shape without fill adds none.
  expect(painted).toEqual(['fill']);
});

test('a drawing is put to a point of the page, and taken out', () => {
  const drawing = anchored(shape('rect', 10, 10), 0, 0);
  const document = doc(
    [100, 200],
    p(words(30)),
    p(words(30), (one) => put(one, drawing)),
  );
  layOut(document);
  const paragraph = document.Content[1] as Paragraph;
  drawing.Set_XY(40, 50, paragraph, 0);
  document.RecalculateAllAtOnce(true);
  expect(placeOf(drawing)).toEqual([0, 40, 50]);
  drawing.Set_PositionV(c_oKweRelativeFromV.Page, true, c_oKweYAlign.Top);
  drawing.Set_XY(30, 60, paragraph, 0);
  // An aligned drawing keeps its alignment when it is given a point; only the last argument of
  // true, as below, puts the point in its place.
  expect(drawing.PositionV.Align).toBe(true);
  drawing.Set_XY(30, 60, paragraph, 0, true);
  document.RecalculateAllAtOnce(true);
  expect(placeOf(drawing)).toEqual([0, 30, 60]);

  expect(drawing.Remove_FromDocument(false)).not.toBeNull();
  // Both sides must agree: the document no longer finds the drawing, and the drawing no longer
  // finds itself in the document.
  expect([document.GetAllDrawingObjects(), drawing.IsUseInDocument()]).toEqual([[], false]);
});

test('a drawing that hangs on a letter stays where it is put, also in a line from right to left', () => {
  const drawing = anchored(shape('rect', 10, 10), 0, 0, WRAPPING_TYPE_NONE);
  const bidi = p('אבג דהו', (one) => {
    one.Pr.Bidi = true;
    put(one, drawing, 4);
  });
  const document = doc([100, 200], bidi);
  layOut(document);
  drawing.Set_PositionH(c_oKweRelativeFromH.Character, false, 0);
  // The point is on the page, but the position counts from the letter at the anchor. Set_XY has to
  // take off that letter's place, which the next layout adds again; both must find the same place
  // in a line that runs from the right.
  drawing.Set_XY(40, 50, document.Content[0] as Paragraph, 0);
  layOut(document);
  expect(placeOf(drawing)).toEqual([0, 40, 50]);
});

test('drawings in a line from right to left stand where its text leaves room for them', () => {
  const [first, second] = [inline(shape('rect', 10, 10)), inline(shape('rect', 20, 10))];
  const bidi = p('אבג', (one) => {
    one.Pr.Bidi = true;
    put(one, first, 0);
    put(one, second, 4);
  });
  layOut(doc([100, 200], bidi));
  // Three letters and the second drawing are left of the first.
  expect(first.X).toBeCloseTo(90);
  // The second drawing is 20 wide, so X + 20 is its right edge; the letters keep it apart from the
  // first.
  expect([second.X > 50, second.X + 20 < first.X]).toEqual([true, true]);
});

test('a shape in a drawing is laid out for the text in it, and an inline drawing there belongs to the shape', () => {
  const inner = inline(shape('rect', 5, 5));
  const box = shape('rect', 50, 30, {}, 'inside');
  const outer = anchored(box, 10, 10);
  const document = doc(
    [100, 200],
    p('x', (one) => put(one, outer)),
  );
  put(box.textBoxContent!.GetFirstParagraph()!, inner);
  layOut(document);
  // Asked with true, the method gives the shape itself instead of a yes or no.
  expect([inner.isShapeChild(), inner.isShapeChild(true) === box, outer.isShapeChild()]).toEqual([true, true, false]);
  // The way up leads out of the shape, through the outer drawing, to the paragraph in the document
  // that holds its anchor.
  expect(inner.checkShapeChildAndGetTopParagraph()).toBe(document.Content[0]);
  expect(document.GetAllParagraphs({ All: true }).length).toBe(2);
  expect(inner.PageNum).toBe(0);
});

test('a picture in a turned cell lies in the cell, and is turned with its text', () => {
  const document = doc([60, 100], p('before'), table([30, 30], [['left', 'right']]));
  const cell = (document.Content[1] as CTable).Content[0]!.Content[1]!;
  // Text runs upwards in this cell, so the height of the row is the length of its lines, and 20 of
  // picture need room in it.
  cell.Row!.Set_Height(40, linerule_AtLeast);
  cell.Set_TextDirection(textdirection_BTLR);
  const drawing = inline(picture('a.png', 20, 10));
  put(cell.Content.GetFirstParagraph()!, drawing);
  layOut(document);
  document.DrawPage(0, new CGraphicsBase());
  const { transform } = drawing.GraphicObj!;
  // The middle of the picture's right side, taken from its own frame of 20 by 10 to the page.
  const [x, y] = [transform.TransformPointX(20, 5), transform.TransformPointY(20, 5)];
  const { Left, Top, Right, Bottom } = cell.GetPageBounds(0);
  // The right side of the picture is above.
  expect([x > Left + 5, x < Right - 5, y > Top, round(Bottom - y)]).toEqual([true, true, true, 20]);
});

test('a drawing in a line is seen within that, but what it throws may fall on others', () => {
  const document = doc([100, 100], p(''));
  const drawing = inline(picture('a.png', 20, 10));
  put(document.Content[0] as Paragraph, drawing);
  // Lays out and paints with new graphics each time, so the counts of two calls can be compared.
  const countClips = (): number => {
    layOut(document);
    const graphics = new CGraphicsBase();
    const clip = vi.spyOn(graphics, 'AddClipRect');
    document.DrawPage(0, graphics);
    return clip.mock.calls.length;
  };
  const all = countClips();
  const properties = new CEffectProperties();
  properties.EffectLst = Object.assign(new CEffectLst(), { reflection: new CReflection() });
  drawing.GraphicObj!.spPr!.setEffectProps(properties);
  // Only the clip of the drawing itself is gone, since it would cut the reflection off; the other
  // clips of the page stay.
  expect(countClips()).toBe(all - 1);
});

test('a group in a line is seen up to the right edge of its members, wherever they begin', () => {
  const document = doc([100, 100], p(''));
  const member = shape('rect', 20, 10, { x: 30 });
  const drawing = inline(group([60, 20], 60, 20, member));
  put(document.Content[0] as Paragraph, drawing);
  layOut(document);
  const graphics = new CGraphicsBase();
  const clip = vi.spyOn(graphics, 'AddClipRect');
  // Drawn directly at 1, so that the first clip is that of the group and its place is known.
  drawing.draw(graphics, { X: 1, Page: 0 });
  const [x, , width] = clip.mock.calls[0]!;
  // The member begins at 30 and is 20 wide, so it ends at 50 in the group. A clip only as wide as
  // the member would cut it off.
  expect(x + width).toBeGreaterThanOrEqual(1 + 50);
});

test('a drawing that is marked as removed is crossed out', () => {
  const document = doc([100, 100], p('a'));
  const drawing = inline(picture('a.png', 20, 10));
  put(document.Content[0] as Paragraph, drawing);
  const linesDrawn = (): number[][] => {
    layOut(document);
    const graphics = new CGraphicsBase();
    const line = vi.spyOn(graphics, '_l');
    document.DrawPage(0, graphics);
    // The picture reaches from 0 to 20, so only line ends on its right edge are kept.
    return line.mock.calls.filter(([x]) => x === 20);
  };
  const { length } = linesDrawn();
  drawing.GetRun()!.SetReviewType(reviewtype_Remove);
  // As many lines as there were without the mark are skipped. What remains are the two diagonals,
  // which end in the lower and the upper right corner.
  expect(linesDrawn().slice(length)).toEqual([
    [20, 10],
    [20, 0],
  ]);
});

test('a floating shape of a header is a watermark when it is called one', () => {
  // Stands in for a header: the content asks its owner for the page and whether it is one.
  const owner = { GetAbsolutePage: (page: number) => page, IsHdrFtr: () => true };
  const header = new CDocumentContent(owner, 0, 0, 100, 20);
  const drawing = anchored(shape('rect', 10, 10), 0, 0);
  const paragraph = header.GetFirstParagraph()!;
  put(paragraph, drawing);
  const said = [drawing.IsWatermark()];
  drawing.docPr.setName('PowerPlusWaterMarkObject1');
  said.push(drawing.IsWatermark());
  drawing.Set_DrawingType(drawing_Inline);
  said.push(drawing.IsWatermark());
  // The name makes the difference for a floating shape, but an inline one isn't a watermark even
  // with that name.
  expect(said).toEqual([false, true, false]);
});

test('a header has its drawings on every page, and the text there flows around them', () => {
  const document = doc([100, 40], p(words(90)));
  document.SectPr.SetPageMargins(0, 10, 0, 0);
  const drawing = anchored(shape('rect', 30, 10, { fill: [1, 1, 1] }), 0, 15);
  const header = new CHeaderFooter(document.HdrFtr, document);
  document.SectPr.Set_Header_Default(header);
  put(header.Content.GetFirstParagraph()!, drawing);
  const layer = layOut(document);
  expect(document.Pages.length).toBeGreaterThan(1);
  const painted = [0, 1].map((page) => {
    let count = 0;
    const graphics = new CGraphicsBase();
    graphics.df = () => void count++;
    layer.drawBeforeObjectsHdrFtr(page, graphics);
    return count;
  });
  // There is one drawing object for all pages, and each page paints it once.
  expect(painted).toEqual([1, 1]);
  // The paragraph runs over several pages and its lines are counted together, so lines of later
  // pages that give way to the drawing are among them.
  expect(partsOf(document, 0).filter((parts) => parts.startsWith('0-0 33.2')).length).toBeGreaterThan(3);
  // What reaches over the edge of the page stays there.
  drawing.Set_PositionV(c_oKweRelativeFromV.Paragraph, false, 35);
  layOut(document);
  // In the body a drawing 10 high would be moved up to 40 - 10 = 30 to stay on the page; in a
  // header it isn't held back.
  expect(drawing.Y).toBeGreaterThan(30);
});
