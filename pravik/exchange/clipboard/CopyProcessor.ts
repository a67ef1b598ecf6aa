/*
 * Turns one selection into the forms a copy can take: plain text, HTML, a picture, an internal
 * string, and a function that pastes it again. The constructor prepares the ground for the rest:
 * it gives the copied blocks the target content as their parent and swaps their notes for copies,
 * on which the check for unseen parts and the later paste rely. The internal string is made first,
 * since the HTML carries it as the class of its first element. Removing the selection marks it as
 * cut, and the paste function reads that mark only when it runs.
 */
import { markers } from '../../common/base/codes/clipboard.ts';
import {
  historydescription_Document_Cut,
  historydescription_Document_CutDrawings,
} from '../../common/base/codes/historyDescriptions.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import { pngOf } from '../../common/images/pngBytes.ts';
import type { ContentOwner } from '../../word/content/contentOwner.ts';
import type { CDocument } from '../../word/document/CDocument.ts';
import type { CFootEndnote } from '../../word/notes/CFootEndnote.ts';
import type { Paragraph } from '../../word/paragraph/Paragraph.ts';
import { type CRunFootnoteReference, noteOf } from '../../word/run/elements/noteReferences.ts';
import type { ParaRun } from '../../word/run/ParaRun.ts';
import type { CSelectedContent } from '../../word/transfer/CSelectedContent.ts';
import { CopyElement } from './CopyElement.ts';
import { copiedText, copiedTextOf } from './copiedText.ts';
import { TextCopier } from './copyText.ts';
import { writeDocumentPayload } from './documentPayload.ts';
import type { PasteProcessor } from './PasteProcessor.ts';
import { copiedCells } from './slides/copiedCells.ts';
import { copyDrawingsForOthers } from './slides/DrawingCopyObject.ts';
import { drawingSection, textSection, writeSlidePayload } from './slides/slidePayload.ts';
import type { Copier } from './types.ts';
import { haveUnseenParts, haveUnseenWords } from './unseenParts.ts';

/** Makes of what is selected the data of one copy. */
export class CopyProcessor implements Copier {
  readonly oDocument: CDocument;
  /**
   * Gathers the HTML and is never written out itself, only its children. It isn't emptied, so a
   * second getHtml on the same processor would add the blocks again.
   */
  readonly oRoot = new CopyElement('root');
  /** The notes as they are now: those of text that is cut lose what they say, and others may be changed. */
  private readonly notes = new Map<CRunFootnoteReference, CFootEndnote>();

  constructor(
    document: CDocument,
    readonly selected: CSelectedContent = document.getNumberedContent(),
    /** Not text, but drawings that are selected in it. */
    private readonly hasDrawingsOnly = false,
  ) {
    this.oDocument = document;
    // The copies take their look from where they were.
    const content = document.getTargetContent();
    ExecuteNoHistory(
      () => {
        for (const { Element } of this.selected.Elements) {
          Element.Set_Parent(content);
          Element.CheckRunContent((run) => this.takeNotes(run));
        }
      },
      null,
      [],
    );
  }

  get isEmpty(): boolean {
    return this.selected.Elements.length === 0;
  }

  getText(): string {
    if (this.hasDrawingsOnly) return this.textInDrawings();
    // The separator stands behind the spread so that it wins over one in copiedText. A null result
    // becomes an empty text.
    return this.oDocument.GetSelectedText(false, { ...copiedText, ParaSeparator: '\r\n' }) ?? '';
  }

  private textInDrawings(): string {
    const texts = this.selected.DrawingObjects.flatMap((drawing) => drawing.GetAllDocContents());
    // Paragraphs of all drawings form one flat list: two drawings with two and one paragraphs give
    // three lines, with no gap between the drawings.
    return texts.flatMap((text) => text.GetAllParagraphs({ All: true }).map(copiedTextOf)).join('\r\n');
  }

  /** The picture, where one drawing is all that was copied. */
  getPicture(): Uint8Array<ArrayBuffer> | null {
    const { DrawingObjects, Elements } = this.selected;
    const [drawing, ...others] = DrawingObjects;
    const block = Elements.length === 1 ? Elements[0]!.Element : null;
    // A paragraph counts as alone when nothing but the drawing is in it; a single word beside the
    // picture makes the result null.
    const isAlone = block?.IsParagraph() === true && (block as Paragraph).IsEmpty({ SkipDrawing: true });
    return drawing && others.length === 0 && isAlone ? pngOf(drawing.GraphicObj) : null;
  }

  getInternal(): string {
    const { oDocument: document, selected } = this;
    if (document.IsDocumentEditor()) return markers.word + writeDocumentPayload(selected, document);
    const frames = copiedCells(selected, document);
    // Copied cells are written twice, first with isOwnLook false and then true, as two contents of
    // one section each. Without cells there is one content, holding the text.
    const contents = frames.length
      ? [false, true].map((isOwnLook) => [drawingSection(copyDrawingsForOthers(frames, isOwnLook))])
      : [[textSection(selected.Elements)]];
    return markers.presentation + writeSlidePayload(document, contents);
  }

  hasUnseen(): boolean {
    const { Elements, DrawingObjects, CommentsMarks, PermRangeMarks } = this.selected;
    const notes = [...this.notes.values()];
    return (
      Object.keys(CommentsMarks).length > 0 ||
      PermRangeMarks.length > 0 ||
      haveUnseenWords([...Elements.map(({ Element }) => Element), ...notes]) ||
      haveUnseenParts(DrawingObjects.flatMap(({ GraphicObj }) => GraphicObj ?? []))
    );
  }

  getAgain(): (processor: PasteProcessor) => void {
    const { selected, notes } = this;
    return (processor) => {
      // Points each reference back to the copy taken at construction, so that a paste doesn't
      // depend on what the reference has come to hold since.
      for (const [reference, note] of notes) reference.Footnote = note;
      processor.keepLineBreaks(selected.Elements);
      // Read at paste time, so a cut made after this function was handed out still counts.
      processor.cut = selected.IsCut ? selected : null;
      processor.isOwnText = true;
      processor.insertAsOneStep(() => selected.again());
    };
  }

  private takeNotes({ Content }: ParaRun): false {
    for (const element of Content) {
      const note = noteOf(element);
      if (!note) continue;
      const reference = element as CRunFootnoteReference;
      // The reference and the map share this one copy, whose parent stays that of the original
      // note.
      reference.Footnote = note.Copy(note.GetParent() as ContentOwner | null, this.selected.getCopyOptions());
      this.notes.set(reference, reference.Footnote);
    }
    return false;
  }

  remove(): void {
    const { oDocument: document, selected } = this;
    selected.IsCut = true;
    // Selected drawings go through the controller of the current page; if there is none, nothing
    // is removed, though the selection is already marked as cut.
    if (this.hasDrawingsOnly)
      document.getGraphicController(document.CurPage)?.remove(historydescription_Document_CutDrawings);
    else document.edit(historydescription_Document_Cut, () => document.removeTaken());
  }

  getHtml(internal: string): string {
    const { Elements } = this.selected;
    // True only for a single block selected in part, such as some words of a paragraph; two
    // blocks, or one whole block, give false.
    const copier = new TextCopier(this.oDocument, Elements.length === 1 && !Elements[0]!.SelectedAll);
    ExecuteNoHistory(
      () => {
        copier.copyBlocks(
          Elements.map(({ Element }) => Element),
          this.oRoot,
        );
        copier.copyNotes(this.oRoot);
      },
      null,
      [],
    );
    // Texts directly under the root are passed over, as they can't hold attributes. With no
    // element, or an empty internal string, the HTML goes out without the class.
    const first = this.oRoot.aChildren.find((child) => child instanceof CopyElement);
    if (first && internal) first.oAttributes.class = internal;
    return this.oRoot.getInnerHtml();
  }
}
