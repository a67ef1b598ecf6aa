/*
 * Takes the selected drawings of a slide once, in the constructor, and gives them out in the forms
 * that a copy has: plain text, a payload for other editors, HTML, a PNG and a function that pastes
 * them again. These forms are made from one stored list, so the drawings have the same order in
 * text, payload and HTML. One picture of the whole selection is drawn on first need and kept,
 * since both the PNG and the HTML of drawings without tables ask for it. Text and HTML treat a
 * table by its cells, not as a picture.
 */
import { markers } from '../../../common/base/codes/clipboard.ts';
import { historydescription_Document_CutDrawings } from '../../../common/base/codes/historyDescriptions.ts';
import { pngBytes, pngOf } from '../../../common/images/pngBytes.ts';
import { type DrawnPicture, pictureOf } from '../../../common/interaction/commands/pictureCommands.ts';
import type { DrawingObjectsController } from '../../../common/interaction/DrawingObjectsController.ts';
import { CGraphicFrame } from '../../../common/shapes/objects/CGraphicFrame.ts';
import type { CGraphicObjectBase } from '../../../common/shapes/objects/CGraphicObjectBase.ts';
import type { CDocument } from '../../../word/document/CDocument.ts';
import type { Paragraph } from '../../../word/paragraph/Paragraph.ts';
import type { CTable } from '../../../word/table/CTable.ts';
import { CopyElement } from '../CopyElement.ts';
import { copiedTextOf } from '../copiedText.ts';
import { TextCopier } from '../copyText.ts';
import type { PasteProcessor } from '../PasteProcessor.ts';
import { pictureElement } from '../pictures/pictureElement.ts';
import type { Copier } from '../types.ts';
import { haveUnseenParts } from '../unseenParts.ts';
import { copyDrawings, copyDrawingsForOthers, type DrawingCopyObject } from './DrawingCopyObject.ts';
import { drawingSection, type PayloadSection, writeSlidePayload } from './slidePayload.ts';
import { slidesOf } from './slideTarget.ts';
import { usualTextsSection } from './usualTexts.ts';

const tableOf = (drawing: CGraphicObjectBase): CTable | null =>
  drawing instanceof CGraphicFrame ? drawing.graphicObject : null;

/**
 * Ends the chain of `??` in the getter, so that a failed drawing is remembered, too, and not tried
 * again by the next caller. Its empty `src` leads `getHtml` to a plain paragraph.
 */
const noPicture: DrawnPicture = { src: '', width: 0, height: 0 };

/** Makes the data of one copy of what is selected on a slide. */
export class SlideDrawingsCopier implements Copier {
  protected readonly drawings: readonly CGraphicObjectBase[];
  private drawn: DrawnPicture | undefined;

  constructor(
    private readonly document: CDocument,
    private readonly controller: DrawingObjectsController,
  ) {
    const selected = controller.getSelectedArray();
    // Filtering the slide's own list, not the selection, gives the order of the slide. If none of
    // the selected drawings is in that list, the selection is taken as it comes.
    const ordered = controller.drawingObjects.getDrawingObjects().filter((drawing) => selected.includes(drawing));
    this.drawings = ordered.length ? ordered : selected;
  }

  getText(): string {
    const linesOf = (drawing: CGraphicObjectBase): string[] => {
      const rows = tableOf(drawing)?.Content.map(({ Content }) =>
        Content.map((cell) =>
          (cell.Content.GetAllParagraphs({ All: true }) as Paragraph[])
            .map((paragraph) => copiedTextOf(paragraph).replace(/\s+/g, ' '))
            .join(' '),
        ),
      );
      // A row is one line with tabs between its cells. Blanks and breaks within a cell were made
      // single spaces before, since a tab or line break there would look like another cell or row.
      if (rows) return rows.map((cells) => cells.join('\t'));
      return (drawing.getDocContent()?.GetAllParagraphs({ All: true }) ?? []).map(copiedTextOf);
    };
    return this.drawings.flatMap(linesOf).join('\r\n');
  }

  /**
   * The order of contents is their meaning to the reader: plain copies, copies with their own
   * look, then own sections if there are any. Usual texts go with the first content only.
   */
  getInternal(): string {
    const contents = [false, true].map((isOwnLook) => [drawingSection(this.copyForOthers(isOwnLook))]);
    contents[0]!.push(usualTextsSection(slidesOf(this.document)));
    const own = this.getOwnSections();
    return markers.presentation + writeSlidePayload(this.document, own.length ? [...contents, own] : contents);
  }
  hasUnseen(): boolean {
    return haveUnseenParts(this.drawings);
  }
  protected copyForOthers(isOwnLook: boolean): DrawingCopyObject[] {
    return copyDrawingsForOthers(this.drawings, isOwnLook);
  }
  /** What only an editor of the same kind can make something of. */
  protected getOwnSections(): PayloadSection[] {
    return slidesOf(this.document)?.writeOwnParts?.(this.drawings) ?? [];
  }

  /** Several drawings are one picture. */
  private get picture(): DrawnPicture {
    const { drawings, controller } = this;
    const [first, ...others] = drawings;
    this.drawn ??= (others.length ? controller.drawTogether(drawings) : first && pictureOf(first)) ?? noPicture;
    return this.drawn;
  }

  getPicture(): Uint8Array<ArrayBuffer> | null {
    return pngBytes(this.picture.src) ?? pngOf(this.drawings[0]);
  }

  /** Drawings are one picture, but a table is a table everywhere. */
  getHtml(internal: string): string {
    const isTable = (drawing: CGraphicObjectBase): boolean => tableOf(drawing) !== null;
    if (!this.drawings.some(isTable)) {
      const { picture } = this;
      const element = picture.src
        ? pictureElement(picture, { class: internal })
        : new CopyElement('p', { class: internal });
      return element.getOuterHtml();
    }
    const all = new CopyElement('div', { class: internal });
    const texts = new TextCopier(this.document);
    for (const drawing of this.drawings) {
      const table = tableOf(drawing);
      if (table) texts.copyBlocks([table], all);
      else all.addChild(pictureElement(pictureOf(drawing)));
    }
    return all.getOuterHtml();
  }

  getAgain(): (processor: PasteProcessor) => void {
    // Both kinds are copied now, not at the paste, so what is done to the drawings in between does
    // not reach the copies.
    const [plain, own] = [copyDrawings(this.drawings), copyDrawings(this.drawings, true)];
    return (processor) => {
      processor.origin = 'here';
      processor.insertDrawings(plain, own);
    };
  }

  remove(): void {
    this.controller.remove(historydescription_Document_CutDrawings);
  }
}
