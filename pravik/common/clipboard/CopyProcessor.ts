import type { CDocument } from '../../word/document/CDocument.ts';
import type { CSelectedContent } from '../../word/transfer/CSelectedContent.ts';
import { ExecuteNoHistory } from '../history/ExecuteNoHistory.ts';
import { CopyElement } from './CopyElement.ts';
import { markers } from './codes.ts';
import { TextCopier } from './copyText.ts';
import { writeDocumentPayload } from './documentPayload.ts';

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

  /** The editors' own data. */
  getInternal(): string {
    return markers.word + writeDocumentPayload(this.selected, this.oDocument);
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
        copier.copyNotes(this.oRoot);
      },
      null,
      [],
    );
    const first = this.oRoot.aChildren.find((child) => child instanceof CopyElement);
    if (first && internal) first.oAttributes.class = internal;
    return this.oRoot.getInnerHtml();
  }
}
