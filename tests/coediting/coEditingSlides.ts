/*
 * Opens a presentation as one participant, with commands for its texts and comments and several
 * ways to compare or save the result. Editing goes through inText, say and answer, while comments
 * and slides give readable summaries for assertions. binary and fingerprint serve to compare
 * members, and file gives a pptx that can be opened again. The exports at the end let a test take
 * its helpers from the same import as the member.
 */
import { binaryToPptx, pptxToBinary } from '#converter/pptx/index.ts';
import '#pravik/common/index.ts';
import { textsOf } from '#pravik/common/shapes/objects/text/drawingTexts.ts';
import '#pravik/slide/index.ts';
import '#pravik/word/index.ts';
import { finish } from '#pravik/common/base/steps.ts';
import { PresentationReader } from '#pravik/slide/binary/PresentationReader.ts';
import { PresentationWriter } from '#pravik/slide/binary/PresentationWriter.ts';
import { fingerprintOfSlides } from '#pravik/slide/binary/presentationFingerprint.ts';
import { CPresentation } from '#pravik/slide/model/CPresentation.ts';
import type { Slide } from '#pravik/slide/model/Slide.ts';
import { CCommentData } from '#pravik/word/annotations/CCommentData.ts';
import { docpostype_DrawingObjects } from '#pravik/word/document/elementTypes.ts';
import { useFontPack } from '../fontPack.ts';
import { made, Person, store } from './coEditingPerson.ts';

/** What is saved, but for who has said what: each file counts that for itself. */
export function binaryOf(presentation: CPresentation): Uint8Array {
  // This changes the presentation it is given and restores nothing: the author list is emptied,
  // and the guids of comments and replies are blanked.
  presentation.CommentAuthors = [];
  for (const { comment } of presentation.placedComments())
    for (const data of [comment.Data, ...comment.Data.m_aReplies]) data.m_sGuid = '';
  return new PresentationWriter(presentation).write();
}

/** Somebody who has a presentation open. */
export class SlideMember extends Person<CPresentation> {
  constructor(name: string, file: Uint8Array) {
    const read = (presentation: CPresentation): void =>
      new PresentationReader(presentation).Read(pptxToBinary(file, store, () => undefined));
    super(name, made(CPresentation), read, true);
    // Runs after the base constructor, so the history and the session are already in place.
    this.document.Recalculate();
  }

  /** Runs a command with the cursor in one of the slide's texts, or with some letters selected. */
  readonly inText = (text: number, offset: number, length: number, run: () => void): void => {
    const { document } = this;
    const texts = [...textsOf(document.Slides[document.CurPage]!.cSld.spTree)];
    // A slide without texts leaves the selection alone and never calls run.
    if (!texts.length) return;
    document.RemoveSelection();
    document.enterContent(texts[text % texts.length]!, docpostype_DrawingObjects);
    document.onTarget('MoveCursorToStartPos', false);
    for (let left = offset; left > 0; left--) document.onTarget('MoveCursorRight', false, false);
    for (let left = length; left > 0; left--) document.onTarget('MoveCursorRight', true, false);
    run();
  };

  /**
   * The time is the name with a running count, so the first two remarks of a carry a1 and a2 and
   * can be told apart although their text is equal.
   */
  private saying(): CCommentData {
    const data = new CCommentData();
    this.said++;
    return Object.assign(data, { m_sText: this.name, m_sUserName: this.name, m_sTime: `${this.name}${this.said}` });
  }
  private said = 0;
  readonly say = (): void => void this.document.addSlideComment(this.saying());
  /**
   * The number wraps round the placed comments, and nothing happens when there are none. The reply
   * is added to what Copy returns and reaches the presentation through changeComment, under the id
   * of the existing comment.
   */
  readonly answer = (number: number): void => {
    const all = this.document.placedComments();
    if (!all.length) return;
    const { comment } = all[number % all.length]!;
    const data = comment.Data.Copy();
    data.Add_Reply(this.saying());
    this.document.changeComment(comment.Id, comment.withData(data));
  };

  /** What is said on all slides, with the answers. */
  get comments(): string[] {
    // A comment by a with answers from b and c reads a(b,c), since the template joins the array
    // with commas; without answers it is just a.
    return this.document.placedComments().map(({ comment: { Data } }) => {
      const answers = Data.m_aReplies.map((reply) => reply.GetText());
      return Data.GetText() + (answers.length ? `(${answers})` : '');
    });
  }
  /** The texts of the slides. */
  get slides(): string {
    // Texts are joined by commas and slides by slashes: a slide with x and y followed by one
    // without texts gives x,y/.
    const textOf = (slide: Slide): string => [...textsOf(slide.cSld.spTree)].map((text) => text.GetText()).join();
    return this.document.Slides.map(textOf).join('/');
  }

  /**
   * Reading this blanks the comment authors and guids in the open presentation through binaryOf,
   * so a file taken afterwards is written without them.
   */
  get binary(): string {
    return binaryOf(this.document).toString();
  }
  get fingerprint(): string {
    return finish(fingerprintOfSlides(this.document));
  }
  /**
   * Unlike binaryOf, this writes the presentation as it stands, with the authors and guids it has.
   */
  private get written(): Uint8Array {
    return new PresentationWriter(this.document).write();
  }
  get file(): Uint8Array {
    return binaryToPptx(
      this.written,
      () => undefined,
      () => undefined,
    );
  }
}

export { changeChart } from '#pravik/common/charts/commands/chartSettings.ts';
export { newChart } from '#pravik/common/charts/presets/newChart.ts';
export { kwe_CShapeProperty } from '#pravik/common/format/interface/shapeProperties.ts';
export { createDiagram } from '#pravik/common/smartart/presets/createDiagram.ts';
export { copyDrawings } from '#pravik/exchange/clipboard/slides/DrawingCopyObject.ts';
export { SlideDrawingsCopier } from '#pravik/exchange/clipboard/slides/SlideDrawingsCopier.ts';
export { addKnownTableStyles } from '#pravik/slide/binary/knownTableStyles.ts';
export { Member } from './coEditingMember.ts';
export { useFontPack };
