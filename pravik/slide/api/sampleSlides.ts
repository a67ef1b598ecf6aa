/*
 * Builds a one-slide presentation in memory and serialises it. A master and its layout get the
 * same title and body holders, the slide is created from that layout, and three shapes follow. The
 * presentation passed in is changed, not copied.
 */
import { phType_body, phType_title } from '../../common/base/codes/placeholders.ts';
import { createShape } from '../../common/shapes/create/createShape.ts';
import type { CShape } from '../../common/shapes/objects/CShape.ts';
import { PresentationWriter } from '../binary/PresentationWriter.ts';
import type { CPresentation } from '../model/CPresentation.ts';
import { MasterSlide } from '../model/MasterSlide.ts';
import { createHolder } from '../model/presentationNotes.ts';
import { SlideLayout } from '../model/SlideLayout.ts';

const words = 'What most slides have: words, numbers like 1,234.56 (and brackets), and more than one line of them. ';

/** Fills an empty presentation with some of what most have, and gives its binary. */
export function writeSample(presentation: CPresentation): Uint8Array {
  const [master, layout] = [new MasterSlide(), new SlideLayout()];
  master.setTheme(presentation.theme.createDuplicate());
  master.addToSldLayoutLstToPos(0, layout);
  presentation.addSlideMaster(master);
  for (const page of [master, layout]) {
    page.addToSpTreeToPos(0, createHolder(phType_title, '0', 'Title', { x: 20, y: 10, width: 210, height: 30 }));
    page.addToSpTreeToPos(1, createHolder(phType_body, '1', 'Text', { x: 20, y: 50, width: 210, height: 70 }));
  }
  const slide = presentation.createSlide(layout);
  // The shapes go in at 2, 3 and 4, behind the two holders. Their x is 20, 90 and 160, which
  // leaves gaps of 10 between widths of 60.
  for (const [index, preset] of ['rect', 'roundRect', 'rightArrow'].entries())
    slide.addToSpTreeToPos(2 + index, createShape(preset, { x: 20 + 70 * index, y: 130, width: 60, height: 40 }));
  // Every drawing here must have a text with a paragraph: one without would throw.
  for (const drawing of slide.cSld.spTree) {
    const paragraph = (drawing as CShape).getDocContent()!.GetFirstParagraph()!;
    const run = paragraph.createRun();
    run.AddText(words);
    paragraph.AddToContent(0, run);
  }
  presentation.insertSlide(0, slide);
  return new PresentationWriter(presentation).write();
}
