/*
 * Opens a presentation made from the markup of shapes: the file is converted to the editor's
 * binary form, read into a new model and recalculated, first as a whole and then slide by slide.
 */
import { pptxToBinary } from '#converter/pptx/index.ts';
import { setHistory } from '#pravik/common/base/globals.ts';
import { CHistory } from '#pravik/common/history/CHistory.ts';
import '#pravik/slide/index.ts';
import { PresentationReader } from '#pravik/slide/binary/PresentationReader.ts';
import { CPresentation } from '#pravik/slide/model/CPresentation.ts';
import { type DeckLook, slideFile } from './slideFile.ts';

export * from './slideFile.ts';

const store = { has: () => false, write: () => undefined };

/** A presentation of one slide. */
export function openSlide(shapes: string, look?: DeckLook): CPresentation {
  const presentation = new CPresentation();
  // The global history is replaced by one for this presentation before reading begins.
  setHistory(new CHistory(presentation as never));
  new PresentationReader(presentation).Read(pptxToBinary(slideFile(shapes, look), store, () => undefined));
  presentation.Recalculate();
  for (const slide of presentation.Slides) slide.recalculate();
  return presentation;
}
