import { pptxToBinary } from '#converter/pptx/index.ts';
import '#pravik/common/index.ts';
import '#pravik/slide/index.ts';
import { PresentationReader } from '#pravik/slide/binary/PresentationReader.ts';
import { PresentationWriter } from '#pravik/slide/binary/PresentationWriter.ts';
import { CPresentation } from '#pravik/slide/model/CPresentation.ts';
import { made, Person, store } from './coEditingPerson.ts';
import { useFontPack } from './fontPack.ts';

/** Somebody who has a presentation open. */
export class SlideMember extends Person<CPresentation> {
  constructor(name: string, file: Uint8Array) {
    const read = (presentation: CPresentation): void =>
      new PresentationReader(presentation).Read(pptxToBinary(file, store, () => undefined));
    super(name, made(CPresentation), read, true);
  }

  get binary(): string {
    return new PresentationWriter(this.document).write().toString();
  }
}

export { useFontPack };
