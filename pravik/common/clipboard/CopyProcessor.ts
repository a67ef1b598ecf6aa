/*
 * Turns the selection of a document into the forms a copy offers: plain text, a PNG picture, the
 * editors' own data and HTML. The constructor takes the selected content once, and the picture,
 * the own data and the HTML are made from it, while the text is asked from the document. The own
 * data has to be made before the HTML, which carries it. The HTML is gathered in the one root
 * element of the object, so an object serves a single copy.
 */
import type { CDocument } from '../../word/document/CDocument.ts';
import type { Paragraph } from '../../word/paragraph/Paragraph.ts';
import type { CSelectedContent } from '../../word/transfer/CSelectedContent.ts';
import { ExecuteNoHistory } from '../history/ExecuteNoHistory.ts';
import { CopyElement } from './CopyElement.ts';
import { markers } from './codes.ts';
import { TextCopier } from './copyText.ts';
import { writeDocumentPayload } from './documentPayload.ts';
import { writeSlidePayload } from './slidePayload.ts';

/** Makes of what is selected the data of one copy. */
export class CopyProcessor {
  readonly oDocument: CDocument;
  readonly selected: CSelectedContent;
  readonly oRoot = new CopyElement('root');

  constructor(document: CDocument) {
    this.oDocument = document;
    this.selected = document.GetSelectedContent();
    // The copies take their look from where they were.
    const content = document.getTargetContent();
    // Setting parents is preparation, not an edit, so it stays out of the undo history.
    ExecuteNoHistory(
      () => {
        for (const { Element } of this.selected.Elements) Element.Set_Parent(content);
      },
      null,
      [],
    );
  }

  get isEmpty(): boolean {
    return this.selected.Elements.length === 0;
  }

  getText(): string {
    return this.oDocument.GetSelectedText(false, { ParaSeparator: '\r\n', NewLineSeparator: '\r\n' }) ?? '';
  }

  /** The picture, where one drawing is all that was copied. */
  getPicture(): Uint8Array<ArrayBuffer> | null {
    const { DrawingObjects, Elements } = this.selected;
    const [drawing, ...others] = DrawingObjects;
    const block = Elements.length === 1 ? Elements[0]!.Element : null;
    // A paragraph counts as alone when it is empty apart from drawings; with a word beside the
    // picture, or a second block, the answer is null.
    const isAlone = block?.IsParagraph() === true && (block as Paragraph).IsEmpty({ SkipDrawing: true });
    const address = drawing && others.length === 0 && isAlone ? drawing.GraphicObj?.getBase64Img() : null;
    const data = /^data:image\/png;base64,(.+)$/.exec(address ?? '')?.[1];
    return data ? Uint8Array.from(atob(data), (letter) => letter.charCodeAt(0)) : null;
  }

  /** The editors' own data. */
  getInternal(): string {
    const { oDocument: document, selected } = this;
    if (document.IsDocumentEditor()) return markers.word + writeDocumentPayload(selected, document);
    return markers.presentation + writeSlidePayload(selected, document);
  }

  /** The HTML for other applications; its first element carries the editors' own data. */
  getHtml(internal: string): string {
    const copier = new TextCopier(this.oDocument);
    ExecuteNoHistory(
      () => {
        copier.copyBlocks(
          this.selected.Elements.map(({ Element }) => Element),
          this.oRoot,
        );
        // Notes go in after the blocks, so they end up behind the text in the HTML.
        copier.copyNotes(this.oRoot);
      },
      null,
      [],
    );
    // Text directly under the root has no attributes, so the first real element is looked for. If
    // there is none, the HTML goes without the own data.
    const first = this.oRoot.aChildren.find((child) => child instanceof CopyElement);
    if (first && internal) first.oAttributes.class = internal;
    return this.oRoot.getInnerHtml();
  }
}
