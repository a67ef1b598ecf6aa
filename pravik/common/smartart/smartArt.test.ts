/*
 * Puts diagrams through edits and checks their shapes, their data and the bytes they are saved as.
 * Most tests start with diagramOf, which builds a diagram on the shared slide and writes into its
 * items; placeOf then leads from the id of an item to its paragraph and shape. Changes go through
 * edit, which takes the change and a reading and returns what is read afterwards. Shapes follow a
 * written text after Refresh_RecalcData2 and recalculate, and the data and the kept record follow
 * after store, so readings call these first. Copies stand in for diagrams that come from a file.
 */
import { beforeAll, expect, test } from 'vitest';
import { edit } from '../../../tests/editing.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { openSlide } from '../../../tests/openedSlide.ts';
import type { Slide } from '../../slide/model/Slide.ts';
import type { Paragraph } from '../../word/paragraph/Paragraph.ts';
import type { ParaRun } from '../../word/run/ParaRun.ts';
import {
  ConstraintFor,
  ConstraintType,
  FunctionType,
  PointType,
  SmartArtChild,
} from '../base/codes/binary/diagramBinary.ts';
import { VERTICAL_ANCHOR_TYPE_BOTTOM, VERTICAL_ANCHOR_TYPE_CENTER } from '../base/codes/binary/presentationBinary.ts';
import { c_oKweFill } from '../base/codes/drawing.ts';
import { smartArtTypes } from '../base/codes/smartArtTypes.ts';
import { align_Left, align_Right } from '../base/codes/textFormatting.ts';
import { History } from '../base/globals.ts';
import { keptOf } from '../base/records/keptItems.ts';
import type { CEffectLst } from '../format/effects/CEffectLst.ts';
import { kwe_CShadowProperty } from '../format/effects/kwe_CShadowProperty.ts';
import { CreateBlipFillUniFillFromUrl, CreateSolidFillRGB } from '../format/fills/createFill.ts';
import { CNoFill, type CSolidFill } from '../format/fills/fillKinds.ts';
import { kwe_CImgProperty } from '../format/interface/drawingProperties.ts';
import { kwe_CShapeFill } from '../format/interface/fills.ts';
import { kwe_CShapeProperty } from '../format/interface/shapeProperties.ts';
import type { CSpPr } from '../format/shape/CSpPr.ts';
import { hasLightText } from '../format/shape/defaultStyles.ts';
import type { CTextPr } from '../formatting/text/CTextPr.ts';
import type { CHistory } from '../history/CHistory.ts';
import { applySettings } from '../interaction/commands/applySettings.ts';
import { settleGroup } from '../interaction/tracks/frameTracks.ts';
import { CBinaryFileWriter } from '../shapes/binary/CBinaryFileWriter.ts';
import type { CShape } from '../shapes/objects/CShape.ts';
import { ClrLst } from './model/ColorsDef.ts';
import { BgFormat, Cxn } from './model/DataModel.ts';
import { DiagramItems, type ItemCommand } from './model/items.ts';
import { LayoutDef, type LayoutNode, PresOf } from './model/LayoutDef.ts';
import { Constr, Rule } from './model/layoutParts.ts';
import { mendConnections } from './model/mendConnections.ts';
import { readMembers, readParts, recordsOf } from './parts.ts';
import { createDiagram, layoutNamed } from './presets/createDiagram.ts';
import { between, each, node, space, textNode, when } from './presets/describe.ts';
import type { SmartArt } from './SmartArt.ts';

/**
 * It is set before the first test runs, so diagrams can be made inside tests but not while these
 * are being collected. A copy needs it, or the parent of its original, through setParent before it
 * is changed or laid out.
 */
let slide: Slide;
beforeAll(async () => {
  await useFontPack();
  slide = openSlide('').Slides[0]!;
});

/**
 * Many expected numbers come from this size: three equal boxes in a row are 50 wide, two equal
 * rows 45 high. Whoever changes it has to work those out again.
 */
const frame = { x: 20, y: 30, width: 150, height: 90 };

/** A new diagram on a slide, with a text in each of its items. */
function diagramOf(layout: string, ...texts: string[]): SmartArt {
  // The layout has to exist before the texts are written, because write looks for the paragraph in
  // a laid-out shape. Items without a text of their own get an empty run: Basic_Process starts
  // with three items, so two texts leave the last one empty. Texts beyond the number of items are
  // left out.
  const diagram = createDiagram(layout, frame)!;
  diagram.setParent(slide);
  diagram.recalculate();
  for (const [index, item] of itemsOf(diagram).entries()) write(diagram, item, texts[index] ?? '');
  return diagram;
}
function itemsOf(diagram: SmartArt): string[] {
  // Goes down depth first, so an item comes right before those below it; the hidden root is not in
  // the list. For an organization chart, the first id is therefore the topmost person. The ids are
  // a snapshot, and loops that remove items rely on that.
  const items = new DiagramItems(diagram.getParts().dataModel!);
  const below = (id: string): string[] => items.childrenOf(id).flatMap((child) => [child, ...below(child)]);
  return below(items.rootId);
}
function write(diagram: SmartArt, item: string, text: string): void {
  // The run goes to the start of the paragraph, so a second call puts its text before the first
  // one. The shape is only marked here; the new layout waits for the next recalculate.
  const { paragraph, shape } = diagram.placeOf(item)!;
  const run = paragraph.createRun();
  run.AddText(text);
  paragraph.AddToContent(0, run);
  shape.Refresh_RecalcData2();
}
const textOf = (paragraph: Paragraph): string => paragraph.GetText({ ParaSeparator: '' });
/**
 * Follows the order of the shapes in the tree, which need not be that of the items. Tests in which
 * this may differ sort both sides.
 */
const textsIn = (diagram: SmartArt): string[] =>
  (diagram.spTree as CShape[])
    .flatMap(({ txBody }) => (txBody?.content.Content ?? []).map((one) => textOf(one as Paragraph)))
    .filter(Boolean);
/** The texts in the data, each with the marks of its levels. */
function outline(diagram: SmartArt): string[] {
  // The texts are read from the points of the data and not from the shapes, so what was written in
  // the shapes has to be stored first.
  diagram.store();
  const { dataModel } = diagram.getParts();
  const items = new DiagramItems(dataModel!);
  const points = dataModel!.ptLst!.getPtMap();
  // Each level adds a dash: b below a gives a and -b. Several paragraphs of one item are joined by
  // a slash, and an item without a text still shows its dashes, so empty items can be counted too.
  const below = (id: string, level: string): string[] =>
    items
      .childrenOf(id)
      .flatMap((child) => [
        level + (points.get(child)?.t?.content.Content ?? []).map((one) => textOf(one as Paragraph)).join('/'),
        ...below(child, `${level}-`),
      ]);
  return below(items.rootId, '');
}

// The test also covers that each item has a place: write, called by diagramOf, takes the result of
// placeOf apart and would throw if there were none.
test.each(Object.keys(smartArtTypes))('%s has a place for each item, within its frame', (name) => {
  const diagram = diagramOf(name);
  const outside = (): unknown[] => {
    const { extX: width, extY: height } = diagram.spPr!.xfrm!;
    return diagram.spTree.flatMap(({ spPr }) => {
      const { offX, offY, extX, extY, rot } = spPr!.xfrm!;
      // A shape on its side takes up its height in width and the other way round, about the same
      // centre. One of 40 by 10 at 0, 0 then covers 15 to 25 across and -15 to 25 down. Other
      // angles are measured by the frame before turning.
      const isOnSide = Math.abs(Math.sin(rot ?? 0)) > 0.99;
      const [w, h] = isOnSide ? [extY!, extX!] : [extX!, extY!];
      const [left, top] = [offX! + (extX! - w) / 2, offY! + (extY! - h) / 2];
      const isOutside = left < -0.1 || top < -0.1 || left + w > width! + 0.1 || top + h > height! + 0.1;
      return isOutside ? [spPr!.xfrm] : [];
    });
  };
  expect(outside()).toEqual([]);
  // Makes the frame 75 by 144, so that layouts made for a wide frame have to cope with a high one.
  diagram.changeSize(0.5, 1.6);
  expect(outside(), 'upright').toEqual([]);
});

// The number is the position in itemsOf before the command, and the list is the outline after it.
// A bare dash is a new item below another one, without a text yet.
test.each<[ItemCommand, number, string[]]>([
  ['addAfter', 0, ['a', '', 'b', 'c']],
  ['addBelow', 1, ['a', 'b', '-', 'c']],
  ['remove', 1, ['a', 'c']],
  ['demote', 1, ['a', '-b', 'c']],
  ['later', 0, ['b', 'a', 'c']],
])('%s: the data and the shapes follow, and come back', (command, index, expected) => {
  const diagram = diagramOf('Basic_Process', 'a', 'b', 'c');
  const item = itemsOf(diagram)[index]!;
  expect(
    edit(
      () => diagram.changeItems(command, item),
      () => outline(diagram),
    ),
  ).toEqual(expected);
  // The shapes are compared without levels and order: the dash is cut off, empty texts are
  // dropped, and both lists are sorted. What counts is that no text got lost or stands there
  // twice.
  expect(textsIn(diagram).sort()).toEqual(
    expected
      .map((text) => text.replace('-', ''))
      .filter(Boolean)
      .sort(),
  );
});

test('who leaves an organization chart takes nobody along: the first below follows, with all others below', () => {
  const diagram = diagramOf('Organization_Chart', 'boss', 'a', 'b', 'c');
  const [boss, , second] = itemsOf(diagram);
  // The item that is added below b has no text, so the outline shows it as two bare dashes. They
  // are left out to keep the comparison to the people with names.
  const written = (): string[] => outline(diagram).filter((text) => text !== '--');
  diagram.changeItems('addBelow', second!);
  expect([written(), diagram.canChangeItems('remove', boss!)]).toEqual([['boss', '-a', '-b', '-c'], true]);
  // Removing boss moves a up into its place. Then b and c, which stood beside a, hang below it,
  // and what is below b stays with b.
  const leave = (): unknown => diagram.changeItems('remove', boss!);
  expect(edit(leave, written)).toEqual(['a', '-b', '-c']);
  expect(textsIn(diagram).filter(Boolean).sort()).toEqual(['a', 'b', 'c']);
});

test('a shape that is removed takes along what is written in it', () => {
  const diagram = diagramOf('Basic_Block_List', 'a', 'b', 'c');
  const [first, second] = itemsOf(diagram);
  // After this, b is a line in the shape of a. Removing a then removes both, unlike in an
  // organization chart, where those below have shapes of their own and move up.
  diagram.changeItems('demote', second!);
  diagram.changeItems('remove', first!);
  expect(outline(diagram).filter(Boolean)).toEqual(['c']);
});

test('only what would change something is offered for an item', () => {
  const diagram = diagramOf('Basic_Process', 'a', 'b', 'c');
  const offered = (): string[] =>
    itemsOf(diagram).map((item) =>
      (['earlier', 'later', 'promote', 'demote', 'remove'] as const)
        .filter((command) => diagram.canChangeItems(command, item))
        .join(' '),
    );
  // Nothing can be promoted, since the items are at the top level already. The first one cannot be
  // demoted, as nobody stands before it to take it in, and the ends of the row have no further
  // place to move to.
  expect(offered()).toEqual(['later remove', 'earlier later demote remove', 'earlier demote remove']);
  // The list is made before the loop starts, so the removals don't disturb it. The one item that
  // stays can't be removed either, and so nothing is offered for it.
  for (const item of itemsOf(diagram).slice(1)) diagram.changeItems('remove', item);
  expect(offered()).toEqual(['']);
});

test('texts that stood in one shape for a while belong to their own again when that is undone', () => {
  const diagram = diagramOf('Basic_Process', 'a', 'b', 'c');
  // A stray is a paragraph that a shape lists although its Parent points to another text. This can
  // happen when b has been moved to the shape of a and is then given back, so the links are
  // checked and not the texts.
  const strays = (): string[] =>
    (diagram.spTree as CShape[]).flatMap(({ txBody }) =>
      (txBody?.content.Content ?? []).flatMap((one) =>
        one.Parent === txBody!.content ? [] : textOf(one as Paragraph),
      ),
    );
  const demote = (): unknown => diagram.changeItems('demote', itemsOf(diagram)[1]!);
  expect(edit(demote, strays)).toEqual([]);
});

test('a paragraph that was taken out belongs to its item again when that and another layout are undone', () => {
  const diagram = diagramOf('Basic_Process', 'a', 'b', 'c');
  const [, second] = itemsOf(diagram);
  diagram.changeItems('demote', second!);
  const { shape } = diagram.placeOf(second!)!;
  const takeOut = (): void => {
    // Position 1 is the paragraph of b, which the demotion put after that of a. Taking it out
    // removes the text but not the item, which later gets a place again when it is promoted in the
    // other layout.
    shape.txBody!.content.Internal_Content_Remove(1, 1);
    diagram.changeLayout(layoutNamed('Basic_Cycle')!);
    diagram.changeItems('promote', second!);
  };
  const shown = (): string | null => {
    const place = diagram.placeOf(second!);
    return place && textOf(place.paragraph);
  };
  expect(edit(takeOut, shown)).toBe('');
});

test('a new line belongs to its item, also where nothing else was written before', () => {
  const diagram = createDiagram('Target_List', frame)!;
  diagram.setParent(slide);
  diagram.recalculate();
  // A shape with two paragraphs holds an item and one below it. The diagram is made without
  // diagramOf here, since nothing may have been written into it before the new line comes.
  const shape = (diagram.spTree as CShape[]).find(({ txBody }) => txBody?.content.Content.length === 2)!;
  const { content } = shape.txBody!;
  content.Internal_Content_Add(1, content.createParagraph());
  shape.Refresh_RecalcData2();
  diagram.changeItems('addAfter', itemsOf(diagram).at(-1)!);
  // A paragraph without a level counts as level 0. The new line has taken the level of the one
  // before it, so it belongs to the upper item, while the last paragraph is still that of the item
  // below.
  expect((content.Content as Paragraph[]).map(({ Pr }) => Pr.Lvl ?? 0)).toEqual([0, 0, 1]);
});

test('who writes in a shape goes on in its text when somebody else adds an item below', () => {
  const diagram = diagramOf('Grid_Matrix', 'a');
  const [first] = itemsOf(diagram);
  const textOfFirst = (): object => diagram.placeOf(first!)!.shape.txBody!.content;
  const before = textOfFirst();
  diagram.changeItems('addBelow', first!);
  // Compares the object and not its words: a new content with the same text would fail. Whoever is
  // writing holds on to this very object.
  expect(textOfFirst()).toBe(before);
});

test('a text that somebody puts at the bottom of its shape stays there in another layout', () => {
  const diagram = diagramOf('Basic_Process', 'a', 'b');
  // Comparing with false leaves out two kinds of shapes at once: those without a text body, where
  // the result is undefined, and those whose text is empty, such as the third item here.
  const anchors = (): unknown[] =>
    (diagram.spTree as CShape[]).flatMap((one) =>
      one.txBody?.content.IsEmpty() === false ? one.getBodyPr().anchor : [],
    );
  const { shape } = diagram.placeOf(itemsOf(diagram)[0]!)!;
  const moved = [VERTICAL_ANCHOR_TYPE_BOTTOM, VERTICAL_ANCHOR_TYPE_CENTER];
  expect(edit(() => shape.setVerticalAlign(VERTICAL_ANCHOR_TYPE_BOTTOM), anchors)).toEqual(moved);
  diagram.changeLayout(layoutNamed('Basic_Cycle')!);
  expect(anchors()).toEqual(moved);
});

test('an empty text is saved with the place that somebody gave it, and has it in another layout', () => {
  const diagram = createDiagram('Basic_Process', frame)!;
  diagram.setParent(slide);
  diagram.recalculate();
  // A record exists before the paddings change. The second store must notice that something is
  // different although no text was written, or the saved members would still have the old insets.
  diagram.store();
  for (const shape of diagram.spTree as CShape[]) shape.setPaddings({ Left: 5 });
  diagram.store();
  const insets = (members: readonly object[]): unknown[] => (members as CShape[]).map((one) => one.getBodyPr().lIns);
  // The record kept last is read back into shapes, and its insets are compared with those on the
  // slide, shape by shape in the order of the tree.
  expect(insets(readMembers(keptOf(diagram).at(-1)!.bytes))).toEqual(insets(diagram.spTree));
  diagram.changeLayout(layoutNamed('Basic_Block_List')!);
  expect(insets(diagram.spTree)).toEqual(diagram.spTree.map(() => 5));
});

test('a layout without a place for one more item gets none', () => {
  const diagram = diagramOf('Basic_Matrix', 'a', 'b', 'c', 'd');
  // Four items fill this layout. The command then returns null, and the outline shows that no item
  // without a place was left in the data.
  expect(diagram.changeItems('addAfter', itemsOf(diagram)[3]!)).toBe(null);
  expect(outline(diagram)).toEqual(['a', 'b', 'c', 'd']);
});

test('a copy has the texts that were written; another layout and another size keep them', () => {
  const diagram = diagramOf('Basic_Process', 'a', 'b', 'c');
  const copy = diagram.copy();
  expect(outline(copy)).toEqual(['a', 'b', 'c']);
  copy.setParent(diagram.parent);
  copy.changeLayout(layoutNamed('Basic_Cycle')!);
  copy.changeSize(2, 0.5);
  expect(textsIn(copy).sort()).toEqual(['a', 'b', 'c']);
  // Twice 150 and half of 90 make a frame of 300 by 45. The tolerance of 0.1 is for rounding in
  // the positions.
  const { width, height } = { width: frame.width * 2, height: frame.height / 2 };
  for (const { spPr } of copy.spTree) {
    expect(spPr!.xfrm!.offX! + spPr!.xfrm!.extX!).toBeLessThanOrEqual(width + 0.1);
    expect(spPr!.xfrm!.offY! + spPr!.xfrm!.extY!).toBeLessThanOrEqual(height + 0.1);
  }
});

/**
 * Shapes without a text body count as 0 and are not dropped, so the positions in the list are
 * those in the tree and lists from different moments can be compared.
 */
function sizes(of: SmartArt): number[] {
  of.recalculate();
  return (of.spTree as CShape[]).map((shape) => (shape.txBody ? (shape.getFirstFontSize() ?? 0) : 0));
}

test('letters are fitted to the frame as it becomes, not as it was', () => {
  const diagram = diagramOf('Basic_Process', 'Words that need smaller letters', 'b', 'c');
  diagram.changeSize(0.5, 0.5);
  const small = sizes(diagram);
  // The same size is given once more, which lays the diagram out again. Had the first change
  // fitted the letters to the old frame, this one would find the new frame in place and arrive at
  // other sizes.
  diagram.changeSize(1, 1);
  expect(sizes(diagram)).toEqual(small);
});

test('after a change, a diagram of a file is saved as it is shown', () => {
  const opened = diagramOf('Basic_Process', 'a', 'b', 'c').copy();
  opened.setParent(slide);
  const sideOf = (shapes: readonly unknown[]): unknown =>
    ((shapes[0] as CShape).txBody!.content.Content[0] as Paragraph).Pr.Jc;
  // Written to the property itself, without a setter, as if it had come with the file. After the
  // resize, the saved paragraph and the shown one have to agree on the alignment, whichever of
  // them it is.
  ((opened.spTree[0] as CShape).txBody!.content.Content[0] as Paragraph).Pr.Jc = align_Right;
  opened.changeSize(0.5, 0.5);
  opened.store();
  expect(sideOf(readMembers(keptOf(opened).at(-1)!.bytes))).toBe(sideOf(opened.spTree));
});

test.each([true, false])(
  'who takes all changes back saves the diagram as it came; its file has shapes: %s',
  (hasShapes) => {
    const savedOf = (diagram: SmartArt): Uint8Array => {
      diagram.recalculate();
      diagram.store();
      return keptOf(diagram).at(-1)!.bytes;
    };
    const source = diagramOf('Basic_Process', 'a', 'b', 'c').copy();
    source.setParent(slide);
    // Without the drawing record, the file has data and layout but no finished shapes. The diagram
    // must be able to make its shapes itself and still give back the record as it was.
    const parts = [...recordsOf(savedOf(source))].filter(({ type }) => hasShapes || type !== SmartArtChild.Drawing);
    const record = Uint8Array.from(parts.flatMap(({ bytes }) => [...bytes]));
    const opened = createDiagram('Basic_Process', frame)!;
    opened.show(record, readParts(record), hasShapes ? readMembers(record) : []);
    opened.setParent(slide);
    edit(
      () => void opened.changeItems('addAfter', itemsOf(opened)[0]!),
      () => savedOf(opened),
    );
    // The change is still in place after edit, so this takes the added item away. The comparison
    // is made byte by byte, so it also fails where a new record would mean the same but be written
    // differently.
    (History as CHistory).Undo();
    expect(savedOf(opened)).toEqual(record);
  },
);

test('a title that somebody writes in another size leaves nothing behind in the data when it is taken back', () => {
  const diagram = diagramOf('Name_and_Title_Organization_Chart', 'a');
  // Takes the last shape in the tree with an empty text. The paragraph is looked up again inside
  // type and is not kept from here, while the run is made once beforehand.
  const title = (diagram.spTree as CShape[]).findLast(({ txBody }) => txBody?.content.IsEmpty())!;
  const run = (title.txBody!.content.Content[0] as Paragraph).createRun();
  const type = (): void => {
    (title.txBody!.content.Content[0] as Paragraph).AddToContent(0, run);
    run.AddText('boss');
    run.SetFontSize(40);
  };
  // Reads the saved bytes and not the shapes, because a size that stays behind in the data would
  // not show in an empty title.
  edit(type, () => {
    title.Refresh_RecalcData2();
    diagram.recalculate();
    diagram.store();
    return keptOf(diagram).at(-1)!.bytes;
  });
});

test('a copy of a diagram that got another size is saved as before when it is taken back and brought back', () => {
  const source = diagramOf('Basic_Process', 'a', 'b', 'c');
  source.store();
  // The diagram is opened from data alone, with no shapes given to show. Its copy therefore has to
  // be laid out before it can be saved.
  const parts = [...recordsOf(keptOf(source).at(-1)!.bytes)].filter(({ type }) => type !== SmartArtChild.Drawing);
  const record = Uint8Array.from(parts.flatMap(({ bytes }) => [...bytes]));
  const opened = createDiagram('Basic_Process', frame)!;
  opened.show(record, readParts(record), []);
  const history = History as CHistory;
  // A point is opened by hand so that making the copy, placing it and changing its width are one
  // step, which is undone and redone below. The first saved state has to be read before that, as
  // it is what the redone copy is compared with.
  history.Create_NewPoint(0);
  const copy = opened.copy();
  copy.setParent(slide);
  copy.spPr!.xfrm!.setExtX(60);
  const saved = (): Uint8Array => {
    copy.recalculate();
    copy.store();
    return keptOf(copy).at(-1)!.bytes;
  };
  const before = saved();
  history.Undo();
  history.Redo();
  expect(saved()).toEqual(before);
});

test.each([
  ['Basic_Process', false],
  ['Vertical_Bullet_List', false],
  ['Vertical_Bullet_List', true],
])(
  '%s: who takes back what was written has the diagram of the file again; items added meanwhile: %s',
  (name, isLonger) => {
    const opened = diagramOf(name, 'a', 'b', 'c').copy();
    opened.setParent(slide);
    // Another program has put things elsewhere.
    for (const { spPr, txBody } of opened.spTree as CShape[]) {
      // The shift by 1, the inset of 3 and the size of 11 are traces by which the look of the file
      // can be told from one that the layout works out anew. They are written directly, so the
      // diagram is told about it afterwards through handleMemberDetails.
      spPr!.xfrm!.setOffY(spPr!.xfrm!.offY! + 1);
      if (txBody) txBody.bodyPr!.lIns = 3;
      txBody?.content.CheckRunContent(({ Pr }) => {
        Pr.FontSize = 11;
        return false;
      });
    }
    opened.handleMemberDetails(opened.spTree[0]!);
    const [first] = itemsOf(opened);
    const { paragraph, shape } = opened.placeOf(first!)!;
    const shown = (): unknown => {
      shape.Refresh_RecalcData2();
      opened.recalculate();
      opened.store();
      const looks = (opened.spTree as CShape[]).map((one) => [one.spPr!.xfrm!.offY, one.txBody?.bodyPr?.lIns]);
      return [looks, sizes(opened), keptOf(opened).at(-1)!.bytes];
    };
    const type = (): void => {
      // The text is made long enough to overflow at size 11, so the letters have to be fitted
      // again and the look of the file gives way to that of the layout.
      (paragraph.Content as ParaRun[])[0]!.AddText(' and much more than has room with letters of that size'.repeat(3));
      // Lays out and stores in the middle of the edit, so the long text has already had its effect
      // when the item is added. Taking back then has to pass through two states to reach that of
      // the file.
      shown();
      if (isLonger) opened.changeItems('addAfter', first!);
    };
    const before = shown();
    // Makes sure that the edit changes something that can be seen. If it didn't, finding the old
    // state again would prove nothing.
    expect(edit(type, shown)).not.toEqual(before);
  },
);

test('letters that a file gives to its shapes come back with their layout', () => {
  const source = diagramOf('Basic_Process', 'a', 'b').copy();
  // An empty paragraph has no letters to carry a size, so the size stands on the mark at its end.
  // The sizes of a file have to be looked for in both places.
  const markOf = ({ txBody }: CShape): CTextPr => (txBody!.content.Content[0] as Paragraph).TextPr.Value;
  for (const shape of source.spTree as CShape[]) {
    if (shape.txBody?.content.IsEmpty()) markOf(shape).FontSize = 11;
    shape.txBody?.content.CheckRunContent(({ Pr }) => {
      Pr.FontSize = 11;
      return false;
    });
  }
  const opened = source.copy();
  opened.setParent(slide);
  expect(
    edit(
      () => opened.changeSize(0.5, 0.5),
      () => sizes(opened),
    ),
  ).not.toContain(11);
  const empty = (opened.spTree as CShape[]).filter(({ txBody }) => txBody?.content.IsEmpty());
  // The third item is the one that is empty. Its mark has no size of its own after the resize, so
  // the size of the file has given way to that of the layout there too.
  expect(empty.map((shape) => markOf(shape).FontSize)).toEqual([undefined]);
});

test('in an opened diagram, a size that somebody gives to a word is his own, also where the layout gave it to others', () => {
  const source = diagramOf('Basic_Process', 'one', 'two', 'three').copy();
  const runsOf = (of: SmartArt): ParaRun[] => {
    const runs: ParaRun[] = [];
    for (const { txBody } of of.spTree as CShape[])
      txBody?.content.CheckRunContent((run: ParaRun) => !(run.GetText() && runs.push(run)) && false);
    return runs;
  };
  // Another program has written the sizes of its layout to the letters.
  for (const { Pr } of runsOf(source)) Pr.FontSize = 11;
  const opened = source.copy();
  opened.setParent(slide);
  const [one, two] = runsOf(opened) as [ParaRun, ParaRun];
  const shown = (): (number | undefined)[] => {
    for (const shape of opened.spTree as CShape[]) shape.Refresh_RecalcData2();
    opened.recalculate();
    opened.store();
    // Takes the size that results from all styles together, since a run can have its size from the
    // layout without holding a number itself.
    return runsOf(opened).map((run) => run.Get_CompiledPr(false).FontSize);
  };
  const long = ' and much more than has room with letters of that size'.repeat(4);
  // The first change comes before anybody has looked at the diagram.
  expect(edit(() => one.SetFontSize(8), shown)).toEqual([8, 11, 11]);
  const small = edit(() => two.AddText(long), shown);
  expect(small[1]).toBeLessThan(11);
  // The number is the same 11 that the file had written to this word. It still has to count as
  // chosen by a person, or the long text would go on making it smaller.
  expect(edit(() => two.SetFontSize(11), shown)[1]).toBe(11);
});

test('where the layout of a file put texts, another one puts them anew; what people gave them stays', () => {
  const opened = diagramOf('Basic_Process', 'a', 'b').copy();
  opened.setParent(slide);
  const paragraphs = (): Paragraph[] =>
    (opened.spTree as CShape[]).flatMap(({ txBody }) => (txBody?.content.Content ?? []) as Paragraph[]).filter(textOf);
  for (const paragraph of paragraphs()) paragraph.Pr.Jc = align_Right;
  for (const shape of opened.spTree) opened.canEditTextOf(shape);
  // Gathers the alignments from the points of the data, where what people gave to a text is kept.
  // The shapes are marked as changed first, so that store takes them up.
  const inData = (): (number | undefined)[] => {
    for (const shape of opened.spTree as CShape[]) shape.Refresh_RecalcData2();
    opened.store();
    const points = opened.getParts().dataModel!.ptLst!.list;
    return points.flatMap(({ t }) => (t?.content.Content ?? []) as Paragraph[]).map(({ Pr }) => Pr.Jc);
  };
  // What is taken back is not in the data any more.
  expect(edit(() => paragraphs()[0]!.Set_Align(align_Left), inData)).toContain(align_Left);
  opened.changeLayout(layoutNamed('Vertical_Process')!);
  // The first text keeps the left alignment that was set in the edit. The second had its right
  // alignment from the file, where it passes for the work of the old layout, and so it has none of
  // its own in the new one.
  expect(paragraphs().map(({ Pr }) => Pr.Jc)).toEqual([align_Left, undefined]);
});

test('an item waits for its text all over its shape until somebody writes it', () => {
  const shapes = diagramOf('Basic_Process', 'a', '', 'c').spTree as CShape[];
  // Arrows between the items take no text and would also have no prompt, so they are left out to
  // get one answer for each item.
  const items = shapes.filter((shape) => shape.canEditText());
  expect(items.map((shape) => shape.isEmptyPlaceholder())).toEqual([false, true, false]);
});

test('a copy has letters as large as those of its original', () => {
  const diagram = diagramOf('Organization_Chart', 'Ann', 'Bo', 'Cleo', 'Dimitri', 'Eve');
  const before = sizes(diagram);
  const copy = diagram.copy();
  copy.setParent(diagram.parent);
  // Marks the shapes so that their letters are fitted anew. Without that, the copy could show the
  // sizes it brought along, and the comparison would say nothing about the fitting.
  for (const shape of copy.spTree as CShape[]) shape.Refresh_RecalcData2();
  expect(sizes(copy)).toEqual(before);
});

test('letters of a file that are fitted again keep their colour', () => {
  const opened = diagramOf('Basic_Process', 'a', 'b', 'c').copy();
  opened.setParent(slide);
  // The fitted size is written to the same properties of the first level as this colour. A new fit
  // that replaced these as a whole would lose it.
  const color = (): unknown => (opened.spTree[0] as CShape).txBody!.lstStyle!.levels[0]!.DefaultRunPr!.Unifill;
  const before = color();
  write(opened, itemsOf(opened)[0]!, 'much more than has room with letters of that size');
  // Called for the layout it does, not for its result: the long text makes the letters smaller,
  // and the properties are written again.
  sizes(opened);
  expect(color()).toEqual(before);
});

test.each([true, false])('files have the letters as they are seen, whether somebody has looked: %s', (isSeen) => {
  const diagram = diagramOf('Basic_Process', 'a', 'b', 'c');
  sizes(diagram);
  write(diagram, itemsOf(diagram)[0]!, 'much more than has room with letters of that size');
  // Keeps a record right after the text was written and before the letters are fitted to it. Where
  // nobody looks in between, writeFor has to notice that this record is out of date.
  diagram.store();
  if (isSeen) sizes(diagram);
  diagram.writeFor(new CBinaryFileWriter(), () => undefined);
  const [shape] = readMembers(keptOf(diagram).at(-1)!.bytes) as CShape[];
  // The right side lays the diagram out and so gives the size that people see. The left side is
  // the size that the written shape carries in its list style.
  expect(shape!.txBody!.lstStyle!.levels[0]!.DefaultRunPr!.FontSize).toBe(sizes(diagram)[0]);
});

test.each([true, false])('a new diagram is saved with its shapes, whether somebody has seen it: %s', (isSeen) => {
  const diagram = createDiagram('Basic_Process', frame)!;
  diagram.setParent(slide);
  if (isSeen) diagram.recalculate();
  diagram.writeFor(new CBinaryFileWriter(), () => undefined);
  expect(readMembers(keptOf(diagram).at(-1)!.bytes)).toHaveLength(diagram.spTree.length);
  // Without this, a diagram with no shapes at all would pass, as both lengths would be 0.
  expect(diagram.spTree.length).toBeGreaterThan(0);
});

test('the shapes of a copy stand where those of its original do', () => {
  const diagram = diagramOf('Basic_Process', 'Words that need smaller letters', 'b', 'c');
  const copy = diagram.copy();
  copy.setParent(diagram.parent);
  // Its letters are fitted before it is laid out for the first time.
  for (const one of [diagram, copy]) write(one, itemsOf(one)[0]!, 'Many ');
  const cornersOf = (of: SmartArt): number[][] => {
    of.recalculate();
    // Takes the corners from the transform, with which the shape is drawn, and not from its frame.
    // Rounding keeps tiny differences out.
    return of.spTree.map(({ transform: { tx, ty } }) => [Math.round(tx), Math.round(ty)]);
  };
  expect(cornersOf(copy)).toEqual(cornersOf(diagram));
});

test('a colour that somebody gave to a shape stays with its item', () => {
  const diagram = diagramOf('Basic_Process', 'a', 'b', 'c');
  const [, second] = itemsOf(diagram);
  const spPr = (): CSpPr => diagram.placeOf(second!)!.shape.spPr!;
  const fillOf = (): unknown => (spPr().Fill?.fill as CSolidFill | undefined)?.color?.color;
  spPr().setFill(CreateSolidFillRGB(200, 10, 20));
  // As each edit does when it is done.
  spPr().handleUpdateFill();
  const given = fillOf();
  diagram.changeItems('addAfter', second!);
  expect(fillOf()).toEqual(given);
  // One shape has a fill of its own, so the new item, although it was added right after the red
  // one, has not taken the colour over.
  expect(diagram.spTree.filter(({ spPr }) => spPr!.Fill)).toHaveLength(1);
  diagram.changeLayout(layoutNamed('Basic_Cycle')!);
  expect(fillOf()).toEqual(given);
});

test('letters of a shape without a fill stay as dark as they became when items or another layout come', () => {
  const diagram = diagramOf('Basic_Process', 'a', 'b', 'c');
  const [first] = itemsOf(diagram);
  const areLight = (): boolean[] => itemsOf(diagram).map((item) => hasLightText(diagram.placeOf(item)!.shape.style));
  const fill = Object.assign(new kwe_CShapeFill(), { type: c_oKweFill.FILL_TYPE_NOFILL });
  const ShapeProperties = Object.assign(new kwe_CShapeProperty(), { fill });
  const settings = Object.assign(new kwe_CImgProperty(), { ShapeProperties });
  const { shape } = diagram.placeOf(first!)!;
  // Taking away the fill makes the letters of that shape dark, as light ones would be lost on the
  // slide. The other two keep their fill and stay light. The next two edits check that this stays
  // with the item and doesn't go to a shape at some position.
  expect(edit(() => applySettings([shape], settings), areLight)).toEqual([false, true, true]);
  expect(edit(() => void diagram.changeItems('remove', itemsOf(diagram)[2]!), areLight)).toEqual([false, true]);
  expect(edit(() => diagram.changeLayout(layoutNamed('Basic_Cycle')!), areLight)).toEqual([false, true]);
});

test('letters are as light as before when another layout is taken back that has dark ones', () => {
  const diagram = diagramOf('Continuous_Arrow_Process', 'a', 'b');
  // A set has one member if the items agree, so one comparison covers them whatever their number
  // is.
  const areLight = (): Set<boolean> =>
    new Set(itemsOf(diagram).map((item) => hasLightText(diagram.placeOf(item)!.shape.style)));
  expect(areLight()).toEqual(new Set([true]));
  expect(edit(() => diagram.changeLayout(layoutNamed('Vertical_Accent_List')!), areLight)).toEqual(new Set([false]));
});

test('what a shape is called is saved, and stays when items or another layout come and when that is undone', () => {
  const diagram = diagramOf('Basic_Process', 'a', 'b', 'c').copy();
  diagram.setParent(slide);
  const [first] = itemsOf(diagram);
  const savedNames = (): unknown[] => {
    diagram.store();
    // The names are read from the saved members, not from the shapes on the slide. Shapes without
    // a description add nothing to the list.
    return readMembers(keptOf(diagram).at(-1)!.bytes).flatMap((member) => member.getCNvProps()?.descr || []);
  };
  expect(savedNames()).toEqual([]);
  diagram.placeOf(first!)!.shape.getCNvProps()!.setDescr('The beginning');
  expect(savedNames()).toEqual(['The beginning']);
  expect(edit(() => void diagram.changeItems('addAfter', first!), savedNames)).toEqual(['The beginning']);
  const changeLayout = (name: string): unknown => edit(() => diagram.changeLayout(layoutNamed(name)!), savedNames);
  expect(changeLayout('Vertical_Picture_List')).toEqual(['The beginning']);
  const face = diagram.spTree.find((shape) => diagram.takesPicture(shape))!;
  face.getCNvProps()!.setDescr('A face');
  // The order of the two names depends on how the new layout stacks its shapes, so it is not
  // compared.
  expect(changeLayout('Horizontal_Picture_List')).toEqual(expect.arrayContaining(['The beginning', 'A face']));
  // Text and picture belong to the same item here, so it has to be told apart which of its shapes
  // was called what.
  expect(diagram.placeOf(first!)!.shape.getCNvProps()!.descr).toBe('The beginning');
});

test('connections that run in a circle change nothing, and an item below them can be removed', () => {
  const diagram = diagramOf('Basic_Process', 'a', 'b', 'c');
  const ids = itemsOf(diagram);
  diagram.change(({ dataModel }) => {
    const items = new DiagramItems(dataModel!);
    // Three links that lead nowhere good: from the first item up to the root, from it to itself,
    // and from the second to the first. They go to the front of the list and so come before the
    // proper ones.
    for (const [srcId, destId] of [
      [ids[0]!, items.rootId],
      [ids[0]!, ids[0]!],
      [ids[1]!, ids[0]!],
    ] as const) {
      const link = new Cxn();
      link.setSrcId(srcId);
      link.setDestId(destId);
      dataModel!.cxnLst!.addToLst(0, link);
    }
    return true;
  });
  // The helpers go down through childrenOf without watching for circles themselves, so they come
  // to an end because such links are not followed.
  expect(outline(diagram)).toEqual(['a', 'b', 'c']);
  diagram.changeItems('remove', ids[0]!);
  expect(outline(diagram)).toEqual(['b', 'c']);
});

test('a picture comes back when a layout has a place for it again', () => {
  const diagram = diagramOf('Vertical_Picture_List', 'a', 'b');
  const [place] = diagram.spTree.filter((shape) => diagram.takesPicture(shape));
  place!.spPr!.setFill(CreateBlipFillUniFillFromUrl('face.png'));
  place!.spPr!.handleUpdateFill();
  // Counts the shapes whose fill is a picture, and not the places for one, as an empty place has
  // another fill or none.
  const pictures = (): number =>
    diagram.spTree.filter(({ spPr }) => spPr!.Fill?.fill?.type === c_oKweFill.FILL_TYPE_BLIP).length;
  // The layout has no place for a picture, so none is shown. The diagram has to keep it all the
  // same, which the way to the third layout proves.
  expect(edit(() => diagram.changeLayout(layoutNamed('Basic_Process')!), pictures)).toBe(0);
  // A copy is what a file holds.
  const copy = diagram.copy();
  copy.setParent(slide);
  expect(edit(() => diagram.changeLayout(layoutNamed('Horizontal_Picture_List')!), pictures)).toBe(1);
  // Pictures are loaded when a document is opened, also those that aren't shown.
  const found: Record<string, boolean> = {};
  copy.notePictures(found);
  // The copy was made while no picture was shown. It still has to name the file, or the picture
  // would be missing when a layout with a place for it comes.
  expect(found).toEqual({ 'face.png': true });
  copy.changeLayout(layoutNamed('Horizontal_Picture_List')!);
  expect(copy.spTree.filter(({ spPr }) => spPr!.Fill?.fill?.type === c_oKweFill.FILL_TYPE_BLIP)).toHaveLength(1);
});

test('who removes a picture has its place for another one', () => {
  const diagram = diagramOf('Vertical_Picture_List', 'a', 'b');
  const places = (): number => diagram.spTree.filter((shape) => diagram.takesPicture(shape)).length;
  const before = places();
  const [place] = diagram.spTree.filter((shape) => diagram.takesPicture(shape));
  place!.spPr!.setFill(CreateBlipFillUniFillFromUrl('face.png'));
  place!.spPr!.handleUpdateFill();
  // A place with a picture in it doesn't count any more, so filling one lowers the number by 1,
  // and removing the picture has to bring the number back.
  expect(places()).toBe(before - 1);
  expect(edit(() => void diagram.removeMembers([place!]), places)).toBe(before);
  diagram.changeItems('addAfter', itemsOf(diagram)[0]!);
  // The added item makes the diagram lay itself out anew. A picture that had been kept somewhere
  // as belonging to its item would come back at this moment.
  expect(diagram.spTree.filter(({ spPr }) => spPr!.Fill?.fill?.type === c_oKweFill.FILL_TYPE_BLIP)).toEqual([]);
  expect(textsIn(diagram)).toEqual(['a', 'b']);
});

test('a diagram that is turned around runs from the right, and back', () => {
  const diagram = diagramOf('Basic_Process', 'a', 'b', 'c');
  // Gives the texts as they are read from left to right on the slide, whatever order items or
  // shapes have.
  const order = (): string[] =>
    itemsOf(diagram)
      .map((item) => diagram.placeOf(item)!)
      .sort((one, other) => one.shape.spPr!.xfrm!.offX! - other.shape.spPr!.xfrm!.offX!)
      .map(({ paragraph }) => textOf(paragraph));
  const [item] = itemsOf(diagram);
  expect(edit(() => diagram.changeItems('turn', item!), order)).toEqual(['c', 'b', 'a']);
  // The direction belongs to the diagram and not to the layout, so it has to outlast this change.
  // The item that is passed with turn doesn't limit what is turned.
  expect(edit(() => diagram.changeLayout(layoutNamed('Circle_Process')!), order)).toEqual(['c', 'b', 'a']);
  expect(edit(() => diagram.changeItems('turn', item!), order)).toEqual(['a', 'b', 'c']);
});

test('a new diagram runs from the right where its place does', () => {
  const diagram = createDiagram('Basic_Process', frame)!;
  // Called before the diagram has a parent or was laid out, so the first layout already starts
  // from the right.
  diagram.runFromRight();
  diagram.setParent(slide);
  diagram.recalculate();
  const places = itemsOf(diagram).map((item) => diagram.placeOf(item)!.shape.spPr!.xfrm!.offX!);
  expect(places).toHaveLength(3);
  // The copy that toSorted makes is needed: sort would rearrange places itself and then compare it
  // with itself. The first item has to have the largest offset.
  expect(places).toEqual(places.toSorted((one, other) => other - one));
});

test('in a diagram that is turned around, what stood at the left stands at the right, but pictures are not mirrored', () => {
  const diagram = diagramOf('Vertical_Picture_List', 'a', 'b');
  const places = (): [isPicture: boolean, x: number, isMirrored: boolean][] =>
    diagram.spTree.map((shape) => {
      // Takes the middle of the shape, since left edges would not mirror when widths differ. In a
      // frame of 150, what had its middle at 30 has it at 120 afterwards.
      const { offX, extX, flipH } = shape.spPr!.xfrm!;
      return [diagram.takesPicture(shape), Math.round(offX! + extX! / 2), flipH === true];
    });
  const before = places();
  expect(edit(() => diagram.changeItems('turn', itemsOf(diagram)[0]!), places)).toEqual(
    before.map(([isPicture, x]) => [isPicture, frame.width - x, false]),
  );
  const { paragraph } = diagram.placeOf(itemsOf(diagram)[0]!)!;
  // The text follows the new direction through its resolved alignment, while the shapes themselves
  // are moved but not flipped.
  expect(paragraph.Get_CompiledPr2(false).ParaPr.Jc).toBe(align_Right);
});

test('boxes whose heights follow each other fill the diagram, and letters their boxes', () => {
  // The first box asks for the whole height and the others for 1.5 times as much, which together
  // is four times the frame. All have to shrink by the same factor: 22.5, 33.75 and 33.75 make 90,
  // and the ratio stays 1.5.
  const layout = new LayoutDef();
  layout.setLayoutNode(
    node('diagram', {
      alg: 'lin',
      params: { linDir: 'fromT' },
      constr: ['first.h = h', 'node.h = first.h * 1.5', 'first.w = w', 'node.w = w'],
      children: [each('ch', [when('pos', 'self', '=', 1, [textNode('first', 'rect')], [textNode('node', 'rect')])])],
    }),
  );
  const diagram = diagramOf('Basic_Process', 'a', 'b', 'c');
  diagram.changeLayout(layout);
  const heights = diagram.spTree.map(({ spPr }) => spPr!.xfrm!.extY!);
  expect(heights.reduce((sum, height) => sum + height)).toBeCloseTo(frame.height);
  expect(heights[1]! / heights[0]!).toBeCloseTo(1.5);

  diagram.changeLayout(layoutNamed('Vertical_Bullet_List')!);
  const [shape] = diagram.spTree as CShape[];
  expect(shape!.txBody!.lstStyle!.levels[0]!.DefaultRunPr!.FontSize).toBeGreaterThan(30);
});

test('a text beside its shape goes where somebody moved that, and is stretched with it', () => {
  const diagram = diagramOf('Vertical_Picture_List', 'a', 'b');
  const place = (): number => {
    const { spPr, txXfrm } = diagram.placeOf(itemsOf(diagram)[0]!)!.shape;
    // The distance between text and shape is measured in widths of the shape. It is the same
    // number after the shape became half as wide and was moved, provided that the text was moved
    // and scaled along.
    return (txXfrm!.offX! - spPr!.xfrm!.offX!) / spPr!.xfrm!.extX!;
  };
  const before = place();
  diagram.change(({ dataModel }) => {
    const point = dataModel!.ptLst!.list.find(({ prSet }) => prSet?.presName === 'ground');
    point!.prSet!.setCustScaleX(0.5);
    point!.prSet!.setCustLinFactNeighborX(0.2);
    return true;
  });
  expect(place()).toBeCloseTo(before);
});

test('what goes with a shape on a circle becomes larger with it, and leaves the others as they are', () => {
  const layout = new LayoutDef();
  const beside = node('beside', { shape: 'rect' });
  // Ties the second shape to the box, so a change that somebody makes to the box also applies to
  // it.
  beside.setMoveWith('box');
  const constr = [
    'box.w = w * 0.4',
    'beside.l = box.w * 1.1',
    'beside.w = w * 0.6',
    'box.h = box.w',
    'beside.h = box.h',
  ];
  const pair = node('pair', { alg: 'composite', constr, children: [textNode('box', 'rect'), beside] });
  layout.setLayoutNode(node('ring', { alg: 'cycle', children: [each('ch', [pair])] }));
  const diagram = diagramOf('Basic_Process', 'a', 'b', 'c', 'd');
  diagram.changeLayout(layout);
  const ratios = (): number[] => {
    const widths = diagram.spTree.map(({ spPr }) => spPr!.xfrm!.extX!);
    // The tree begins with the first box, the shape beside it and the second box. So the first
    // ratio is 0.6 to 0.4, or 1.5, and the second compares two boxes.
    return [widths[1]! / widths[0]!, widths[0]! / widths[2]!];
  };
  expect(ratios()).toEqual([expect.closeTo(1.5), expect.closeTo(1)]);
  diagram.change(({ dataModel }) => {
    // The search ends at the first box, so one pair becomes twice as large. The ratio inside that
    // pair has to stay 1.5, while the one to the next box goes from 1 to 2.
    dataModel!.ptLst!.list.find(({ prSet }) => prSet?.presName === 'box')!.prSet!.setCustScaleX(2);
    return true;
  });
  expect(ratios()).toEqual([expect.closeTo(1.5), expect.closeTo(2)]);
});

test('in a hierarchy list, a line leads from below each item to the side of each one that belongs to it', () => {
  const { spTree } = diagramOf('Hierarchy_List');
  const framesOf = (isLine: boolean) =>
    (spTree as CShape[]).filter(({ txBody }) => !txBody === isLine).map(({ spPr }) => spPr!.xfrm!);
  const boxes = framesOf(false);
  const ends = framesOf(true).map(({ offX, offY, extX, extY }) => {
    // A line starts where its upper left corner touches the lower edge of a box that begins
    // further left. It ends at the box whose left edge it reaches at half the height. A line
    // without a start counts as -1.
    const from = boxes.find((box) => Math.abs(box.offY! + box.extY! - offY!) < 0.01 && box.offX! < offX!);
    const to = boxes.findIndex(
      (box) => Math.abs(box.offX! - offX! - extX!) < 0.01 && Math.abs(box.offY! + box.extY! / 2 - offY! - extY!) < 0.01,
    );
    return from ? to : -1;
  });
  // Boxes 0 and 3 are the heads of two columns, and lines lead to the two boxes below each. No
  // line ends at a head.
  expect(ends.sort()).toEqual([1, 2, 4, 5]);
});

test('twenty people have room in an organization chart: the last ones hang below those they belong to', () => {
  const diagram = diagramOf('Organization_Chart', 'Ann');
  const addTo = (item: string): string => diagram.changeItems('addBelow', item)!;
  const [root] = itemsOf(diagram);
  const managers = itemsOf(diagram).slice(1);
  // The three managers and a fourth one get four people each. With the root, this makes 1 + 4 + 16
  // = 21 boxes. The list of managers is complete before the loop begins to add.
  for (const manager of [...managers, addTo(root!)]) for (let count = 0; count < 4; count++) addTo(manager);
  diagram.recalculate();
  const frames = (diagram.spTree as CShape[]).filter(({ txBody }) => txBody).map(({ spPr }) => spPr!.xfrm!);
  expect(frames).toHaveLength(21);
  // Sixteen boxes side by side would have less than 9.4 of the width each. More than 150 / 7,
  // about 21.4, is possible because they hang below one another.
  expect(Math.min(...frames.map(({ extX }) => extX!))).toBeGreaterThan(frame.width / 7);
  const rows = new Set(frames.map(({ offY }) => Math.round(offY!)));
  // One row for the root, one for the managers and four for the people below them.
  expect(rows.size).toBe(6);
});

test('five texts below an arrow stand side by side', () => {
  const diagram = diagramOf('Upward_Arrow', 'a');
  while (itemsOf(diagram).length < 5) diagram.changeItems('addAfter', itemsOf(diagram)[0]!);
  const frames = (diagram.spTree as CShape[]).filter(({ txBody }) => txBody).map(({ spPr }) => spPr!.xfrm!);
  const ends = frames.map(({ offX, extX }) => offX! + extX!);
  // Cutting off the first frame shifts the index by one, so each beginning is compared with the
  // end of the frame before it.
  expect(frames.slice(1).every(({ offX }, index) => offX! >= ends[index]!)).toBe(true);
});

test('a shape that its layout names no label for has that of what it shows', () => {
  const layout = new LayoutDef();
  const box = node('box', { alg: 'tx', shape: 'rect', shows: 'self' });
  const arrow = node('arrow', { alg: 'conn', shape: 'conn' });
  layout.setLayoutNode(node('row', { alg: 'lin', children: [each('ch', [box, between([arrow])])] }));
  const diagram = diagramOf('Basic_Process', 'a', 'b');
  diagram.changeLayout(layout);
  // Points that stand for no labelled shape have no style label and drop out. The three items give
  // three boxes, with an arrow in each of the two gaps.
  const labels = diagram.getParts().dataModel!.ptLst!.list.flatMap(({ prSet }) => prSet?.presStyleLbl ?? []);
  expect(labels).toEqual(['node1', 'sibTrans2D1', 'node1', 'sibTrans2D1', 'node1']);
});

test('what people do to a shape stays when items are added, in a copy and when it is undone', () => {
  const diagram = diagramOf('Basic_Matrix', 'a', 'b', 'c');
  const [first] = itemsOf(diagram);
  const frameOf = (from: SmartArt): number[] => {
    const { offX, offY, extX, extY, rot } = from.placeOf(first!)!.shape.spPr!.xfrm!;
    return [offX!, offY!, extX!, extY!, rot ?? 0].map((value) => Math.round(value * 100) / 100);
  };
  const [x, y, width, height] = frameOf(diagram) as [number, number, number, number];
  // Moves the shape, makes it narrower and turns it by half a radian, but leaves the height alone,
  // so the expected list mixes new values with one old one.
  const drag = (): void => {
    const xfrm = diagram.placeOf(first!)!.shape.spPr!.xfrm!;
    xfrm.setOffX(x + 4);
    xfrm.setOffY(y + 2);
    xfrm.setExtX(width - 10);
    xfrm.setRot(0.5);
    // As each drag does when it is done.
    settleGroup(diagram);
  };
  const moved = [x + 4, y + 2, width - 10, height, 0.5];
  expect(edit(drag, () => frameOf(diagram))).toEqual(moved);
  diagram.changeItems('addAfter', itemsOf(diagram).at(-1)!);
  expect(frameOf(diagram)).toEqual(moved);
  const copy = diagram.copy();
  copy.setParent(slide);
  // Removing an item makes the copy lay itself out anew. What was done to the first shape must
  // have been copied as well, or it would jump back to its place in the layout.
  copy.changeItems('remove', itemsOf(copy).at(-1)!);
  expect(frameOf(copy)).toEqual(moved);
});

test('letters become smaller together where one text grows, and larger again', () => {
  const diagram = diagramOf('Basic_Process', 'a', 'b', 'c');
  const { paragraph, shape } = diagram.placeOf(itemsOf(diagram)[1]!)!;
  const sizes = (): number[] => {
    // As each edit and each step back does when it is done.
    shape.Refresh_RecalcData2();
    diagram.recalculate();
    // Shapes without a text and empty ones are left out, so the list has one size for each of the
    // three written items.
    const texts = (diagram.spTree as CShape[]).filter((shape) => !shape.txBody?.content.IsEmpty() && shape.txBody);
    return texts.map((shape) => shape.getFirstFontSize() ?? 0);
  };
  const [before] = sizes();
  const [run] = paragraph.Content as ParaRun[];
  const type = (): void => void run!.AddText(' and much more than has room with letters of that size');
  const [one, ...others] = edit(type, sizes);
  expect(one).toBeLessThan(before! / 2);
  // The two short texts would have room for larger letters. They take the size of the long one
  // because the letters of the items are kept alike.
  expect(others).toEqual([one, one]);
});

const sizesIn = (diagram: SmartArt): number[] => {
  // Unlike sizes, this marks the texts first, so that they are fitted even when nothing else told
  // the diagram of a change.
  for (const shape of diagram.spTree as CShape[]) if (shape.txBody) shape.Refresh_RecalcData2();
  diagram.recalculate();
  return (diagram.spTree as CShape[]).map((shape) => shape.getFirstFontSize() ?? 0);
};

test.each([
  ['a word', ['a ', 'word']],
  ['an item', ['word']],
])('%s with letters of its own size leaves all others as they are, also in an opened file', (_name, [...words]) => {
  const made = diagramOf('Basic_Process', '', 'b', 'c');
  // The sizes are kept under the text of each run, so the words in one shape can be told apart.
  // That asks for texts that differ from each other.
  const sizesOf = (of: SmartArt): Record<string, number | undefined> => {
    of.recalculate();
    const found: Record<string, number | undefined> = {};
    for (const { txBody } of of.spTree as CShape[])
      txBody?.content.CheckRunContent((run: ParaRun) => {
        if (run.GetText()) found[run.GetText()] = run.Get_CompiledPr(false).FontSize;
        return false;
      });
    return found;
  };
  const [first, second] = itemsOf(made);
  // Each call of write puts its run in front, so the words go in from the last to the first. The
  // order is reversed in the copy that the parameter list made, not in the table of the test.
  for (const word of words.reverse()) write(made, first!, word);
  const before = sizesOf(made);
  const { paragraph, shape } = made.placeOf(first!)!;
  (paragraph.Content as ParaRun[]).find((run) => run.GetText() === 'word')!.SetFontSize(14);
  shape.Refresh_RecalcData2();
  expect(sizesOf(made)).toEqual({ ...before, word: 14 });

  const opened = made.copy();
  opened.setParent(slide);
  write(opened, second!, 'x');
  // The x goes into the shape of b and takes its size. The 14 neither spreads to others nor is
  // lost when the opened copy fits its letters again.
  expect(sizesOf(opened)).toEqual({ ...before, x: before['b'], word: 14 });
});

test('letters that are never larger than others stay so when somebody writes in an opened diagram', () => {
  // The first box holds a long word that keeps its letters small. The others have room for larger
  // ones, and it is the limit by the first box that holds them down.
  const layout = new LayoutDef();
  layout.setLayoutNode(
    node('diagram', {
      alg: 'lin',
      constr: ['first.w = w', 'node.w = w', 'first.primFontSz = 65', 'node.primFontSz <= first.primFontSz'],
      children: [each('ch', [when('pos', 'self', '=', 1, [textNode('first', 'rect')], [textNode('node', 'rect')])])],
    }),
  );
  const made = diagramOf('Basic_Process', 'Internationalisation', 'b', '');
  made.changeLayout(layout);
  const sizesOf = (diagram: SmartArt): unknown[] => {
    diagram.recalculate();
    return itemsOf(diagram).map((item) => diagram.placeOf(item)!.shape.getFirstFontSize());
  };
  const before = sizesOf(made);
  const opened = made.copy();
  opened.setParent(slide);
  // Writes in a box that could have larger letters if it were looked at alone. The limit has to be
  // taken from the layout again, although the text of the first box has not changed.
  write(opened, itemsOf(opened)[1]!, 'x');
  expect(sizesOf(opened)).toEqual(before);
});

test('a layout says when it has no place for some of the texts', () => {
  const diagram = diagramOf('Basic_Process', 'a', 'b', 'c');
  expect(diagram.showsAllTexts).toBe(true);
  diagram.changeLayout(layoutNamed('Opposing_Arrows')!);
  // Two arrows stand against each other here, so the third text has no place. It remains in the
  // data, as the next layout shows it again.
  expect(diagram.showsAllTexts).toBe(false);
  diagram.changeLayout(layoutNamed('Basic_Cycle')!);
  expect(diagram.showsAllTexts).toBe(true);
});

test('letters become smaller with a shape whose new outline leaves them less room', () => {
  const diagram = diagramOf('Basic_Process', 'words', 'b');
  const shape = diagram.placeOf(itemsOf(diagram)[0]!)!.shape;
  const [before] = sizesIn(diagram);
  // The outline is changed through the settings, as from a panel, and not on the geometry
  // directly. A triangle has much less room for a line than a rectangle of the same size.
  const ShapeProperties = Object.assign(new kwe_CShapeProperty(), { type: 'triangle' });
  const settings = Object.assign(new kwe_CImgProperty(), { ShapeProperties });
  const [after] = edit(
    () => void applySettings([shape], settings),
    () => {
      // As each edit and each step back does when it is done.
      shape.handleUpdateGeometry();
      return sizesIn(diagram);
    },
  );
  expect(after).toBeLessThan(before! / 1.5);
});

test('where the first text of an item is taken back, others have the room for a prompt there again', () => {
  const diagram = diagramOf('Inverted_Pyramid', 'some words', 'b');
  const { paragraph } = diagram.placeOf(itemsOf(diagram)[2]!)!;
  const [run] = paragraph.Content as ParaRun[];
  const [before] = sizesIn(diagram);
  const [after] = edit(
    () => void run!.AddText('c'),
    () => sizesIn(diagram),
  );
  // An empty item keeps room for its prompt, which limits the letters of the others. A single
  // letter needs less than that, so the first text becomes larger as soon as it is written.
  expect(after).toBeGreaterThan(before!);
});

test('letters without room are as small as they may be, however often something is written', () => {
  const diagram = diagramOf('Basic_Radial', 'a', 'incomprehensibilities', 'c', 'd', 'e');
  // A frame of 30 by 18 is far too small for the long word, so the letters go down to their limit.
  // A second pass must find the same sizes and not shrink them further.
  diagram.changeSize(0.2, 0.2);
  const sizes = sizesIn(diagram);
  expect(sizesIn(diagram)).toEqual(sizes);
  // The zeros of shapes without letters are dropped first, or the smallest value would be one of
  // them.
  expect(Math.min(...sizes.filter(Boolean))).toBe(5);
});

test('a long word makes the letters smaller, not its box higher', () => {
  const diagram = diagramOf('Vertical_Bullet_List');
  // The frame becomes 60 by 153, narrow and high. There is height to spare, so a box could easily
  // grow if the word were broken into two lines.
  diagram.changeSize(0.4, 1.7);
  const { paragraph } = diagram.placeOf(itemsOf(diagram)[2]!)!;
  const [run] = paragraph.Content as ParaRun[];
  const heights = (): number[] => {
    sizesIn(diagram);
    return diagram.spTree.map(({ spPr }) => Math.round(spPr!.xfrm!.extY!));
  };
  const [first, , third] = edit(() => void run!.AddText('Donaudampfschiff'), heights);
  // The third shape has the long word and the first one does not. Equal heights show that the word
  // stayed on one line with smaller letters.
  expect(third).toBe(first);
});

test('items that nothing leads to any more stay in a new layout, at their places', () => {
  const diagram = diagramOf('Basic_Process', 'a', 'b', 'c');
  const [first, , third] = itemsOf(diagram);
  diagram.store();
  const { dataModel } = diagram.getParts();
  const tear = (id: string): void => {
    const { cxnLst } = dataModel!;
    // Runs from the end to the start, because removing an entry moves up those behind it and a
    // walk forwards would skip one.
    for (let at = cxnLst!.list.length - 1; at >= 0; at--)
      if (cxnLst!.list[at]!.destId === id || cxnLst!.list[at]!.srcId === id) cxnLst!.removeFromLst(at);
  };
  tear(first!);
  tear(third!);
  // Both outer items now hang in the air, with no connection to or from them. This has to give
  // them back a parent, and their old order around b too, before another item is added.
  mendConnections(dataModel!);
  diagram.changeItems('addAfter', third!);
  expect(outline(diagram)).toEqual(['a', 'b', 'c', '']);
  expect(textsIn(diagram).sort()).toEqual(['a', 'b', 'c']);
});

test('boxes that grow with their texts make room for a line more, and give it back', () => {
  const diagram = diagramOf('Vertical_Bullet_List', 'a', 'b', 'c', 'd');
  const { paragraph, shape } = diagram.placeOf(itemsOf(diagram)[1]!)!;
  const frames = (): string[] => {
    shape.Refresh_RecalcData2();
    diagram.recalculate();
    // Each frame becomes a text of its top and height with one decimal, so that states can be
    // compared without noise. The helper below takes the numbers out again.
    return diagram.spTree.map(({ spPr }) => `${spPr!.xfrm!.offY!.toFixed(1)} ${spPr!.xfrm!.extY!.toFixed(1)}`);
  };
  const [run] = paragraph.Content as ParaRun[];
  const words = ' some words that need more than a single line of a box as wide as that is';
  const before = frames();
  const after = edit(() => void run!.AddText(words), frames);
  const heightOf = (frame: string): number => Number(frame.split(' ')[1]);
  // The run belongs to the shape that was looked up at the start. If the layout had replaced that
  // shape, the edit would have gone into one that is not shown.
  expect(diagram.spTree.includes(shape)).toBe(true);
  expect(heightOf(after[1]!) / heightOf(after[3]!)).toBeGreaterThan(1.5);
  // The second and the fourth box are compared, as both hold one item. They are equally high at
  // first, and the long text makes the second at least half as high again.
  expect(heightOf(before[1]!)).toBeCloseTo(heightOf(before[3]!));
  // The lowest edge may be at 90, plus a little for the rounding of top and height. So the grown
  // box took its room from the others and not from beyond the frame.
  expect(Math.max(...after.map((frame) => Number(frame.split(' ')[0]) + heightOf(frame)))).toBeLessThan(90.2);
  // However much stands there already, with letters that are as small as that needs.
  for (let count = 0; count < 6; count++) edit(() => void run!.AddText(' one more word'), frames);
});

/** A diagram in a layout as files bring it. */
function laidOut(texts: readonly string[], root: LayoutNode): SmartArt {
  const layout = new LayoutDef();
  layout.setLayoutNode(root);
  const diagram = diagramOf('Basic_Process', ...texts);
  // Starts behind the items that the first layout brought. With four texts and three items, one is
  // added and gets the fourth text. The texts are written while the diagram still has
  // Basic_Process, and the layout of the test comes last.
  for (let count = itemsOf(diagram).length; count < texts.length; count++)
    write(diagram, diagram.changeItems('addAfter', itemsOf(diagram).at(-1)!)!, texts[count]!);
  diagram.changeLayout(layout);
  return diagram;
}
/**
 * Gives the numbers unrounded, in the order of the tree. Tests round them as far as they need.
 */
const boxesOf = (diagram: SmartArt): [x: number, y: number, width: number, height: number][] =>
  diagram.spTree.map(({ spPr }) => {
    const { offX, offY, extX, extY } = spPr!.xfrm!;
    return [offX!, offY!, extX!, extY!];
  });

test('the storeys of a pyramid share its height, as high as people made them', () => {
  const level = textNode('level', 'trapezoid');
  const diagram = laidOut(['a', 'b', 'c'], node('pyramid', { alg: 'pyra', children: [each('ch', [level])] }));
  diagram.change(({ dataModel }) => {
    const points = dataModel!.ptLst!.list.filter(({ prSet }) => prSet?.presName === 'level');
    // One storey counts double, so the height is shared in four parts: 22.5 for two of them and 45
    // for the third.
    points[2]!.prSet!.setCustScaleY(2);
    return true;
  });
  // Sorted from the tip to the base by their tops, since the order in the tree says nothing about
  // that.
  const boxes = boxesOf(diagram).sort((one, other) => one[1] - other[1]);
  expect(boxes.map(([, , , height]) => Math.round(height * 10) / 10)).toEqual([22.5, 22.5, 45]);
  // On its base, it becomes wider storey by storey.
  expect(boxes.map(([, , width]) => Math.round(width))).toEqual([38, 75, 150]);
});

test('what belongs to a storey stands beside the pyramid, behind its leaning side', () => {
  const accent = node('ground', { shape: 'nonIsoscelesTrapezoid', label: 'fgAcc1', shows: 'self' });
  const level = textNode('level', 'trapezoid');
  const params = { pyraLvlNode: 'level', pyraAcctBkgdNode: 'ground', pyraAcctPos: 'aft' };
  const storey = node('storey', { alg: 'composite', children: [accent, level] });
  const diagram = laidOut(['a', 'b', 'c'], node('pyramid', { alg: 'pyra', params, children: [each('ch', [storey])] }));
  // Each item gives two boxes, the one beside the pyramid at even places and its storey at odd
  // ones. The box beside begins where the upper right corner of the storey is, 51 for the first,
  // and ends at the edge of the frame, 150.
  const boxes = boxesOf(diagram).map((box) => box.map(Math.round));
  // The pyramid leaves a third of the width.
  expect(boxes.filter((_, index) => index % 2)).toEqual([
    [34, 0, 34, 30],
    [17, 30, 68, 30],
    [0, 60, 102, 30],
  ]);
  expect(boxes.filter((_, index) => index % 2 === 0)).toEqual([
    [51, 0, 99, 30],
    [68, 30, 82, 30],
    [85, 60, 65, 30],
  ]);
});

test('assistants stand between their root and the others', () => {
  const box = (name: string): LayoutNode => textNode(name, 'rect', { shows: 'self' });
  const block = (name: string, type: 'asst' | 'nonAsst'): LayoutNode =>
    node(name, { alg: 'hierChild', children: [each('ch', [box(type)], type)] });
  // The block for the others is named before that for the assistants. Where the assistants stand
  // therefore comes from their type and not from the order of the children.
  const tree = node('tree', {
    alg: 'hierRoot',
    constr: ['//root.h = h', '//asst.h = h', '//nonAsst.h = h', 'sp = h * 0.2'],
    children: [box('root'), block('others', 'nonAsst'), block('assistants', 'asst')],
  });
  const diagram = diagramOf('Organization_Chart', 'root', 'one', 'two', 'three');
  const [, , assistant] = itemsOf(diagram);
  const layout = new LayoutDef();
  layout.setLayoutNode(node('chart', { alg: 'hierChild', children: [each('ch', [tree])] }));
  diagram.change(({ dataModel }) => {
    // The third item, two, becomes an assistant in the data alone. It has to move up between root
    // and the row in which one and three stand side by side.
    dataModel!.ptLst!.getPtMap().get(assistant!)!.setType(PointType.asst);
    return true;
  });
  diagram.changeLayout(layout);
  const topOf = (item: string): number => diagram.placeOf(item)!.shape.spPr!.xfrm!.offY!;
  const [root, one, two, three] = itemsOf(diagram).map(topOf) as [number, number, number, number];
  expect(root).toBeLessThan(two);
  expect(two).toBeLessThan(one);
  expect(one).toBe(three);
});

test('a box that is to be as wide as the row below it spans that row, and both fill the height', () => {
  const row = node('row', { alg: 'lin', constr: ['leaf.w = w'], children: [each('ch', [textNode('leaf', 'rect')])] });
  // By its factor, the box would be 150 * 0.56 = 84 high, and the leaves as high as the box. That
  // is 168 for both rows, so each gets half of the 90. The widths stay: 150 for the box and 50 for
  // each of the three leaves.
  const pile = node('pile', {
    alg: 'lin',
    params: { linDir: 'fromT' },
    constr: ['row.w = w', 'box.w == row.w', 'box.h = box.w * 0.56', '//leaf.h = box.h'],
    children: [textNode('box', 'rect', { shows: 'self' }), row],
  });
  const layout = new LayoutDef();
  layout.setLayoutNode(node('table', { alg: 'lin', constr: ['pile.w = w'], children: [each('ch', [pile])] }));
  const diagram = diagramOf('Organization_Chart', 'root', 'one', 'two', 'three');
  diagram.changeLayout(layout);
  expect(boxesOf(diagram).map((box) => box.map(Math.round))).toEqual([
    [0, 0, 150, 45],
    [0, 45, 50, 45],
    [50, 45, 50, 45],
    [100, 45, 50, 45],
  ]);
});

test('shapes go down one after the other, and the last one lies lowest', () => {
  // The tree begins with what lies lowest. A z of -9 sends a box down past everything placed
  // before it, first a below the ground, then b below a, then c below b.
  const boxes = each('ch', [textNode('box', 'rect', { z: -9 })]);
  const ground = node('ground', { shape: 'rect', label: 'bgShp' });
  const diagram = laidOut(['a', 'b', 'c'], node('row', { alg: 'lin', children: [ground, boxes] }));
  expect((diagram.spTree as CShape[]).map(({ txBody }) => txBody?.content.GetText().trim())).toEqual([
    'c',
    'b',
    'a',
    undefined,
  ]);
});

test('shapes that go up lie over those of their own item, the last item too', () => {
  const box = (shape: string, z: number): LayoutNode => textNode(shape, shape, { z });
  // In each item, the shapes are named from the highest to the lowest, and z turns them round:
  // plus, rect, ellipse. Were z to count across items, the ellipse of a would lie over the plus of
  // b.
  const item = node('item', { alg: 'composite', children: [box('ellipse', 4), box('rect', 2), box('plus', 0)] });
  const diagram = laidOut(['a', 'b', 'c'], node('row', { alg: 'lin', children: [each('ch', [item])] }));
  const forms = diagram.spTree.map(({ spPr }) => spPr!.geometry?.preset);
  expect(forms).toEqual(Array(3).fill(['plus', 'rect', 'ellipse']).flat());
});

test('a shape that was brought forward stays there when items are added, also in a copy', () => {
  const diagram = diagramOf('Basic_Block_List', 'a', 'b', 'c');
  const order = (of: SmartArt): string =>
    (of.spTree as CShape[]).map(({ txBody }) => txBody?.content.GetText().trim()).join('');
  // Takes out the lowest shape, that of a, and puts it back without a position, which places it at
  // the end and so on top.
  const bring = (): void => diagram.addToSpTree(undefined, diagram.removeFromSpTreeByPos(0)!);
  // A later place in the tree means further to the front, so the comparison of the two places says
  // which of the letters lies over the other.
  const isFirstAbove = (of: SmartArt): boolean => order(of).indexOf('a') > order(of).indexOf('c');
  expect(edit(bring, () => isFirstAbove(diagram))).toBe(true);
  diagram.changeItems('addAfter', itemsOf(diagram)[2]!);
  expect(isFirstAbove(diagram)).toBe(true);
  const copy = diagram.copy();
  copy.setParent(slide);
  copy.changeItems('remove', itemsOf(copy)[1]!);
  expect([order(copy).includes('b'), isFirstAbove(copy)]).toEqual([false, true]);
});

test('an arrow leads from the end of a line to the next one', () => {
  const box = textNode('box', 'rect', { constr: ['h = w * 0.3'] });
  const arrow = node('arrow', { alg: 'conn', shape: 'conn', constr: ['h = w * 0.5'] });
  const diagram = laidOut(
    ['a', 'b', 'c', 'd'],
    node('snake', {
      alg: 'snake',
      params: { bkpt: 'fixed', bkPtFixedVal: 2, contDir: 'revDir' },
      constr: ['box.w = w * 0.3', 'arrow.w = w * 0.1', 'sp = w * 0.1'],
      children: [each('ch', [box, between([arrow])])],
    }),
  );
  const arrows = diagram.spTree.filter((shape) => !diagram.canEditTextOf(shape)).map(({ spPr }) => spPr!.xfrm!);
  const degrees = arrows.map(({ rot }) => Math.round(((rot ?? 0) * 180) / Math.PI));
  // Two boxes fit in a line and the next line runs back. So the arrows lead to the right from a to
  // b, down from b to c, and to the left from c to d.
  expect(degrees).toEqual([0, 90, 180]);
  // The height is measured before the turn, so it has to be the same for the arrow that points
  // down as for the two that lie flat.
  expect(new Set(arrows.map(({ extY }) => extY!.toFixed(3))).size).toBe(1);
});

test('a way along a circle leaves as much free at its ends as its layout says', () => {
  const widthWith = (free: number): number => {
    // The part to leave free is asked for at both ends. With 0.4 at each, 0.2 of the distance is
    // left for the way, which is the ratio expected below.
    const pads = ['begPad', 'endPad'].map((name) => `${name} = connDist * ${free}`);
    const way = node('way', { alg: 'conn', shape: 'conn', params: { dim: '1D', connRout: 'curve' }, constr: pads });
    const ring = node('ring', {
      alg: 'cycle',
      constr: ['box.w = w * 0.1', 'box.h = box.w'],
      children: [each('ch', [textNode('box', 'ellipse'), between([way], true)])],
    });
    const diagram = laidOut(['a', 'b', 'c', 'd'], ring);
    // Takes the widest of the ways as a measure for both cases, so the same one is compared with
    // and without the free ends.
    return Math.max(
      ...diagram.spTree.filter((one) => !diagram.canEditTextOf(one)).map(({ spPr }) => spPr!.xfrm!.extX!),
    );
  };
  expect(widthWith(0.4) / widthWith(0)).toBeCloseTo(0.2, 1);
});

const waysIn = (diagram: SmartArt): number[][] =>
  diagram.spTree.flatMap((shape) => {
    const { offX, offY, extX, extY } = shape.spPr!.xfrm!;
    // What takes no text is a way between items here. Its frame is rounded to tenths so that lists
    // can be compared for equality.
    return diagram.canEditTextOf(shape)
      ? []
      : [[offX!, offY!, extX!, extY!].map((value) => Math.round(value * 10) / 10)];
  });

test('ways along a circle have room in the frame, and keep to the circle when its first shape is moved', () => {
  const diagram = diagramOf('Nondirectional_Cycle');
  // Leaves three items. The ids are taken before the first removal, so the list doesn't change
  // under the loop.
  for (const item of itemsOf(diagram).slice(3)) diagram.changeItems('remove', item);
  // It runs below the two last items.
  const lowest = (): number[] => waysIn(diagram).sort((one, other) => other[1]! - one[1]!)[0]!;
  const before = lowest();
  // A curve has a height, which a straight line between two items on one level would not have. Its
  // lowest point has to end at the edge of the frame and not beyond.
  expect(before[3]).toBeGreaterThan(1);
  expect(before[1]! + before[3]!).toBeCloseTo(frame.height, 0);
  diagram.change(({ dataModel }) => {
    // Moves the first node by half. The lowest way connects the two others, so it may not react.
    dataModel!.ptLst!.list.find(({ prSet }) => prSet?.presName === 'node')!.prSet!.setCustLinFactX(0.5);
    return true;
  });
  expect(lowest()).toEqual(before);
});

test('between two items of a cycle, one arrow leads there and another one back beside it', () => {
  const diagram = diagramOf('Basic_Cycle');
  for (const item of itemsOf(diagram).slice(2)) diagram.changeItems('remove', item);
  const [there, back] = waysIn(diagram).sort(([one], [other]) => one! - other!);
  // The left way has to end before the right one begins. If both ran through the middle, they
  // would lie on each other and their frames would overlap.
  expect(there![0]! + there![2]!).toBeLessThan(back![0]!);
});

test('rules give other factors, and sides keep their limits by each other', () => {
  const root = node('row', {
    alg: 'lin',
    constr: ['first.w = w * 0.2', 'box.w == first.w * 2', 'box.h = h', 'box.h <= box.w', 'box.w <= w * 0.5'],
    children: [each('ch:1', [textNode('first', 'rect')]), each('ch:2+', [textNode('box', 'rect')])],
  });
  // The first box is 0.2 of 150, so 30 wide. The constraint asks for twice that for the others,
  // and the rule replaces the 2 by 1, which gives 30. The height of 90 is then cut to the width by
  // its own limit, so they become 30 by 30.
  const rule = Object.assign(new Rule(), { type: ConstraintType.w, for: ConstraintFor.ch, forName: 'box', fact: 1 });
  root.ruleLst!.list.push(rule);
  const [first, box] = boxesOf(laidOut(['a', 'b', 'c'], root));
  expect(box![2]).toBeCloseTo(first![2]);
  expect(box![3]).toBeCloseTo(box![2]);
});

/** A layout as other programs write it: with constraints without a value, and with rules. */
function layoutOf(root: LayoutNode, rules: readonly (Partial<Rule> & { readonly on?: LayoutNode })[] = []): LayoutDef {
  // A rule goes to the root unless it names another node. The nodes that are passed in are changed
  // by this, so a test has to build new ones for each layout.
  for (const { on = root, ...rule } of rules) on.ruleLst!.list.push(Object.assign(new Rule(), rule));
  const layout = new LayoutDef();
  layout.setLayoutNode(root);
  return layout;
}
const framesOf = (diagram: SmartArt): number[][] =>
  diagram.spTree.map(({ spPr }) => {
    const { offX, offY, extX, extY } = spPr!.xfrm!;
    return [offX!, offY!, extX!, extY!].map((length) => Math.round(length * 10) / 10);
  });
/**
 * Reads the size that the layout wrote to the style of the shape. Shapes without one are dropped,
 * so the first number belongs to the first shape that has letters, not to the first in the tree.
 */
const sizesOf = (diagram: SmartArt): unknown[] =>
  (diagram.spTree as CShape[]).flatMap(({ txBody }) => txBody?.lstStyle?.levels[0]?.DefaultRunPr?.FontSize ?? []);

test('a width without a value is none, and leaves its room to the others', () => {
  const root = node('list', { alg: 'lin', constr: ['text.w = w', 'text.h = h'] });
  root.list.push(node('space'), each('ch', [textNode('text', 'rect')]));
  // The constraint has a type and a name but no value. It goes to the front so that it is worked
  // out before the width of the text. Taken as the full width, the space would leave the texts too
  // little to fill the 150.
  root.constrLst!.list.unshift(
    Object.assign(new Constr(), { type: ConstraintType.w, for: ConstraintFor.ch, forName: 'space' }),
  );
  const diagram = diagramOf('Basic_Process', 'a');
  diagram.changeLayout(layoutOf(root));
  const frames = framesOf(diagram);
  expect(frames.reduce((sum, [, , width]) => sum + width!, 0)).toBeCloseTo(frame.width, 0);
});

test('spaces that have no length in their layout leave the line to the shapes', () => {
  const root = node('list', { alg: 'lin', constr: ['text.w = w', 'text.h = h'] });
  root.list.push(each('ch', [textNode('text', 'rect'), node('gap', { alg: 'sp' })]));
  const diagram = diagramOf('Basic_Process', 'a', 'b', 'c');
  diagram.changeLayout(layoutOf(root));
  // Nothing gives the gaps a width, and so they count as none: 150 shared by three is 50. If they
  // took a width by default, the boxes would be narrower.
  expect(framesOf(diagram).map(([, , width]) => width)).toEqual([50, 50, 50]);
});

test('a text that moves with its shape, beside which it stands in the layout, stays in that', () => {
  const text = textNode('text', '-rect');
  text.setMoveWith('wedge');
  const wedge = node('wedge', { shape: 'rect', label: 'node1', shows: 'self' });
  // The pie is 90 wide, 0.6 of 150. In it, the wedge begins at 36 and is 45 wide, and the text
  // begins at 45 and is 27 wide. So the text starts 9 into the wedge and covers 0.6 of its width.
  const pie = node('pie', {
    alg: 'composite',
    constr: ['wedge.l = w * 0.4', 'wedge.w = w * 0.5', 'text.l = w * 0.5', 'text.w = w * 0.3'],
    children: [wedge, text],
  });
  const diagram = diagramOf('Basic_Process', 'a');
  diagram.changeLayout(
    layoutOf(
      node('ring', {
        alg: 'composite',
        constr: ['pie.l = w * 0.1', 'pie.w = w * 0.6'],
        children: [each('ch:1', [pie])],
      }),
    ),
  );
  const { shape } = diagram.placeOf(itemsOf(diagram)[0]!)!;
  const { offX, extX } = shape.spPr!.xfrm!;
  expect([shape.txXfrm!.offX! - offX!, shape.txXfrm!.extX! / extX!]).toEqual([expect.closeTo(9), expect.closeTo(0.6)]);
});

test('a text shows its own item where its layout says nothing, and none where that says so', () => {
  const [own, none] = [textNode('own', 'rect'), textNode('none', 'rect')];
  // No statement at all and an empty one are different things. Without one, the text shows its
  // item; an empty one says that nothing is to be shown, and the shape gets no text body.
  own.presOf = undefined;
  none.presOf = new PresOf();
  const diagram = diagramOf('Basic_Process', 'a', 'b');
  diagram.changeLayout(layoutOf(node('list', { alg: 'lin', children: [each('ch', [own, none])] })));
  expect(
    (diagram.spTree as CShape[]).map(({ txBody }) => txBody && textOf(txBody.content.Content[0] as Paragraph)),
  ).toEqual(['a', null, 'b', null, '', null]);
});

test('a layout that asks how deep the whole diagram is has a place for the texts below', () => {
  const look = (shows: string) => ({ alg: 'tx', shape: 'rect', shows }) as const;
  const branch = when('cnt', 'root/des', '>', 1, [node('item', look('self')), node('below', look('des'))]);
  // The condition is made as a count, and its function is exchanged for the depth. With b below a,
  // the depth is 2 and the branch with a place for the texts below is taken.
  branch.if[0]!.setFunc(FunctionType.maxDepth);
  const diagram = diagramOf('Basic_Process', 'a', 'b');
  diagram.changeItems('demote', itemsOf(diagram)[1]!);
  diagram.changeLayout(layoutOf(node('list', { alg: 'lin', children: [each('ch', [branch])] })));
  expect(textsIn(diagram)).toContain('b');
});

test('where lines of boxes have too little room, these become narrower, then the letters smaller, before all shrink', () => {
  const label = textNode('label', 'rect', { grows: true });
  const box = node('box', {
    alg: 'composite',
    constr: ['icon.w = w * 0.5', 'icon.h = icon.w', 'icon.l = w * 0.25', 'label.t = icon.h * 1.1', 'label.w = w'],
    children: [node('icon', { shape: 'rect', label: 'node1' }), label],
  });
  const constr = [
    'box.w = 80',
    'box.h = h * 0.6',
    'gap.w = box.w * 0.1',
    'sp = box.w * 0.1',
    '//label.primFontSz == 40',
  ];
  const icons = node('icons', { alg: 'snake', constr, children: [each('ch', [box, space('gap')])] });
  const { ch, des } = ConstraintFor;
  const diagram = diagramOf('Basic_Process', 'Sales', 'Plans', 'Goals');
  // Three boxes of 80 need far more than 150, and two rules say what may give way: first the
  // width, down to 30, then the letters, down to 12.
  diagram.changeLayout(
    layoutOf(icons, [
      { type: ConstraintType.w, for: ch, forName: 'box', val: 30 },
      { type: ConstraintType.primFontSz, for: des, forName: 'label', val: 12 },
    ]),
  );
  const look = (): unknown[] => [framesOf(diagram)[1]![2], sizesOf(diagram)[0]];
  // With three items, narrower boxes are enough, and the letters keep their 40. The fourth item
  // takes more than that: the boxes go down to 40.5 and the letters to 34, both still above their
  // limits.
  expect(look()).toEqual([46.5, 40]);
  diagram.changeItems('addAfter', itemsOf(diagram)[0]!);
  expect(look()).toEqual([40.5, 34]);
});

test('boxes as high as their letters say have the largest letters with which all have room', () => {
  const name = textNode('name', 'rect');
  // Takes away the constraints that textNode brings along, so that the ones of the list alone
  // decide on the size.
  name.constrLst!.list.length = 0;
  const constr = [
    'name.w = w * 0.7',
    'name.h = name.primFontSz * 0.82',
    'room.h = name.primFontSz * 0.7',
    'room.h <= name.h * 0.1',
    'name.primFontSz = 65',
  ];
  const list = node('list', {
    alg: 'lin',
    params: { linDir: 'fromT' },
    constr,
    children: [each('ch', [name, node('room', { shape: 'rect' })])],
  });
  // With letters of 19, a name is 15.58 high and the room below it 13.3, and three such pairs need
  // 86.64 of the 90. With 20 they would need 91.2, so 19 is the largest whole size with which they
  // fit.
  const diagram = diagramOf('Basic_Process', 'Item 1', 'Item 2', 'Item 3');
  diagram.changeLayout(layoutOf(list, [{ type: ConstraintType.primFontSz, for: ConstraintFor.des, val: 5 }]));
  expect([
    sizesOf(diagram)[0],
    ...framesOf(diagram)
      .slice(0, 2)
      .map(([, , , height]) => height),
  ]).toEqual([19, 15.6, 13.3]);
  write(diagram, itemsOf(diagram)[0]!, 'A name that is much too long for a line of its own, and for two ');
  diagram.recalculate();
  // The long name needs more lines, so the letters become smaller. As the height of a box depends
  // on the letters, it goes down with them, although there is more text in it.
  expect(framesOf(diagram)[0]![3]).toBeLessThan(12);
});

test('boxes become higher, as far as rules say, before letters become too small', () => {
  const step = textNode('step', 'rect', { constr: ['h = w * 0.6'] });
  const { h, primFontSz } = ConstraintType;
  const layout = layoutOf(
    node('steps', { alg: 'lin', constr: ['step.w = w', 'step.h == h'], children: [each('ch', [step])] }),
    [
      { on: step, type: primFontSz, val: 18 },
      { on: step, type: h, fact: 1.5 },
    ],
  );
  step.ruleLst!.list.shift();
  const diagram = diagramOf('Basic_Process', '1', '2', '3');
  diagram.changeLayout(layout);
  // The frame becomes 45 by 22.5, so each of the three boxes is 15 wide, and its factor of 0.6
  // gives the height that the rule may then raise.
  diagram.changeSize(0.3, 0.25);
  // Without that, they would be 9 millimetres high.
  expect([framesOf(diagram)[0]![3], ...sizesOf(diagram)]).toEqual([10.7, 18, 18, 18]);
});

test('shapes whose list of colours is empty have no fill', () => {
  const diagram = diagramOf('Basic_Process');
  diagram.change(({ colorsDef }) => {
    // An empty list is set, which is not the same as having no list: it says that there is no
    // colour. The shape must not fall back to a fill from its style.
    colorsDef!.styleLbl.get('node1')!.fillClrLst = new ClrLst();
    return true;
  });
  expect(diagram.spTree[0]!.spPr!.Fill!.fill).toBeInstanceOf(CNoFill);
});

test('a style that somebody chose for an item keeps its colours', () => {
  const diagram = diagramOf('Basic_Process', 'a', 'b', 'c');
  const [, second] = itemsOf(diagram);
  const chosen = CreateSolidFillRGB(1, 2, 3).fill as CSolidFill;
  diagram.change(({ dataModel, styleDef }) => {
    // The style is copied before its colour is changed. It belongs to the definition for the label
    // node1, and changed in place it would colour the other items too.
    const style = styleDef!.styleLbl.get('node1')!.style!.createDuplicate();
    style.fillRef!.Color = chosen.color!;
    dataModel!.ptLst!.getPtMap().get(second!)!.prSet!.setStyle(style);
    return true;
  });
  const colors = (diagram.spTree as CShape[]).map(({ style }) => style!.fillRef!.Color!);
  expect(colors.filter((color) => color.IsIdentical(chosen.color!))).toHaveLength(1);
});

test('a shadow of the whole diagram stays when items are added, and so does that of a shape', () => {
  const diagram = diagramOf('Basic_Process', 'a', 'b', 'c');
  // No shadow counts as a blur of 0, so having one and having none can be compared as numbers.
  const shadowOf = (owner: { getEffects(): CEffectLst | null }): number => owner.getEffects()?.outerShdw?.blurRad ?? 0;
  const shadow = (blurRad: number): kwe_CShadowProperty => Object.assign(new kwe_CShadowProperty(), { blurRad });
  const look = (given: kwe_CShadowProperty | null): kwe_CImgProperty =>
    Object.assign(new kwe_CImgProperty(), {
      ShapeProperties: Object.assign(new kwe_CShapeProperty(), { shadow: given }),
    });
  const [first] = itemsOf(diagram);
  const shape = (): CShape => diagram.placeOf(first!)!.shape;
  const both = (): number[] => [diagram, shape()].map(shadowOf);
  // The shadow of the diagram lies on the whole and is not handed on to the shapes, so that of the
  // shape stays at 0.
  expect(edit(() => applySettings([diagram], look(shadow(7))), both)).toEqual([7, 0]);
  applySettings([shape()], look(shadow(5)));
  shape().handleUpdateGeometry();
  diagram.changeItems('addAfter', first!);
  expect(both()).toEqual([7, 5]);
  // No shadow is given to the diagram in place of the old one. That of the shape was given by
  // itself and stays.
  applySettings([diagram], look(null));
  expect(both()).toEqual([0, 5]);
});

test('a diagram has what lies behind it, and its shapes have none of that', () => {
  const diagram = diagramOf('Basic_Process', 'a');
  diagram.change(({ dataModel }) => {
    const ground = new BgFormat();
    // The fill goes into the data and not to the shape properties of the diagram. It has to come
    // out as the brush with which the diagram is drawn once that is calculated.
    ground.setFill(CreateSolidFillRGB(10, 20, 30));
    dataModel!.setBg(ground);
    return true;
  });
  diagram.recalculate();
  expect((diagram.brush!.fill as CSolidFill).color!.RGBA).toMatchObject({ R: 10, G: 20, B: 30 });
  const [shape] = diagram.spTree as CShape[];
  expect((shape!.brush!.fill as CSolidFill).color!.RGBA).not.toMatchObject({ R: 10, G: 20, B: 30 });
});
