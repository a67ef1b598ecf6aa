/*
 * Opens a pptx in the slide editor's model as one participant, and lets a test run commands inside
 * the texts of the current slide. The constructor passes the base class an empty presentation and
 * a function that fills it from the converted file; binary writes the model back out.
 */
import { pptxToBinary } from '#converter/pptx/index.ts';
import '#pravik/common/index.ts';
import { textsOf } from '#pravik/common/shapes/objects/drawingTexts.ts';
import '#pravik/slide/index.ts';
import { PresentationReader } from '#pravik/slide/binary/PresentationReader.ts';
import { PresentationWriter } from '#pravik/slide/binary/PresentationWriter.ts';
import { CPresentation } from '#pravik/slide/model/CPresentation.ts';
import { docpostype_DrawingObjects } from '#pravik/word/document/elementTypes.ts';
import { made, Person, store } from './coEditingPerson.ts';
import { useFontPack } from './fontPack.ts';

/** Somebody who has a presentation open. */
export class SlideMember extends Person<CPresentation> {
  constructor(name: string, file: Uint8Array) {
    const read = (presentation: CPresentation): void =>
      new PresentationReader(presentation).Read(pptxToBinary(file, store, () => undefined));
    super(name, made(CPresentation), read, true);
  }

  /** Runs a command with the cursor in one of the slide's texts, or with some letters selected. */
  readonly inText = (text: number, offset: number, length: number, run: () => void): void => {
    const { document } = this;
    const texts = [...textsOf(document.Slides[document.CurPage]!.cSld.spTree)];
    // Without texts the command is not run at all; the modulo below would otherwise give NaN as
    // the index.
    if (!texts.length) return;
    document.RemoveSelection();
    document.enterContent(texts[text % texts.length]!, docpostype_DrawingObjects);
    // The offset counts from the start of the text. With offset 2 and length 3 the cursor moves
    // twice, then three more moves extend a selection from there.
    document.onTarget('MoveCursorToStartPos', false);
    for (let left = offset; left > 0; left--) document.onTarget('MoveCursorRight', false, false);
    for (let left = length; left > 0; left--) document.onTarget('MoveCursorRight', true, false);
    run();
  };

  get binary(): string {
    return new PresentationWriter(this.document).write().toString();
  }
}

export { useFontPack };
