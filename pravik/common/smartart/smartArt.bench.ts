/*
 * Measures how long diagrams take to lay out all their shapes, and to follow a single typed
 * letter, with 20 and with 200 items. The diagrams are built on one slide opened beforehand and
 * kept in a map, which both groups share. A benchmark must therefore leave a diagram as it found
 * it.
 */
import { beforeAll, bench, describe } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { openSlide } from '../../../tests/openedSlide.ts';
import type { Slide } from '../../slide/model/Slide.ts';
import type { ParaRun } from '../../word/run/ParaRun.ts';
import type { CShape } from '../shapes/objects/CShape.ts';
import { DiagramItems } from './model/items.ts';
import { createDiagram } from './presets/createDiagram.ts';
import type { SmartArt } from './SmartArt.ts';

let slide: Slide;
beforeAll(async () => {
  await useFontPack();
  slide = openSlide('').Slides[0]!;
});

const words = ['Plan', 'Research and design', 'Build', 'Test with people', 'Ship'];

/** A diagram with so many items, each with some words. */
function diagramOf(layout: string, count: number): SmartArt {
  const diagram = createDiagram(layout, { x: 0, y: 0, width: 220, height: 140 })!;
  diagram.setParent(slide);
  diagram.recalculate();
  // Items are added at the top level until there are enough; a layout that starts with more than
  // count keeps them.
  diagram.change(({ dataModel }) => {
    const items = new DiagramItems(dataModel!);
    while (items.childrenOf(items.rootId).length < count) items.add(items.rootId, 0);
    return true;
  });
  // The index runs over shapes that take no text as well, so which word an item gets depends on
  // its place in the tree.
  for (const [index, shape] of (diagram.spTree as CShape[]).entries()) {
    const paragraph = shape.txBody?.content.GetFirstParagraph();
    if (!paragraph || !diagram.canEditTextOf(shape)) continue;
    const run: ParaRun = paragraph.createRun();
    run.AddText(words[index % words.length]!);
    paragraph.AddToContent(0, run);
    shape.Refresh_RecalcData2();
  }
  diagram.recalculate();
  return diagram;
}

const made = new Map<string, SmartArt>();
const known = (layout: string, count: number): SmartArt => {
  const key = `${layout} ${count}`;
  // The first call for a key builds the diagram and later ones find it, so the repeated passes
  // measure the layout alone.
  if (!made.has(key)) made.set(key, diagramOf(layout, count));
  return made.get(key)!;
};

// The time for each shape stays what it is, however many there are.
for (const layout of ['Basic_Block_List', 'Basic_Process', 'Vertical_Process'])
  describe(`${layout}: laying out`, () => {
    for (const count of [20, 200])
      bench(`${count} items`, () => {
        known(layout, count).generateDrawingPart();
      });
  });

// A letter costs the layout of its own text.
describe('a letter typed into one of the shapes', () => {
  for (const count of [20, 200])
    bench(`of ${count}`, () => {
      const diagram = known('Basic_Block_List', count);
      const shape = (diagram.spTree as CShape[]).find((one) => diagram.canEditTextOf(one))!;
      // The first run is the one that diagramOf put at position 0, with the words in it.
      const [run] = shape.txBody!.content.GetFirstParagraph()!.Content as ParaRun[];
      run!.AddText('a');
      shape.Refresh_RecalcData2();
      diagram.recalculate();
      // The letter is taken out again so that the text doesn't grow from pass to pass.
      run!.Remove_FromContent(run!.Content.length - 1, 1, true);
    });
});
