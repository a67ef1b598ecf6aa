/*
 * Lists the drawings of a slide as entries to be read aloud, with a text, a box and an enter
 * function that puts the cursor there. The entries are built by readableDrawing on request, and
 * the presentation changes only when enter is called. A page without a slide gives an empty list.
 */
import { phType_ctrTitle, phType_title } from '../../common/base/codes/placeholders.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { say } from '../../common/view/speech/descriptions.ts';
import type { ReadableText } from '../../word/document/documentReading.ts';
import { docpostype_DrawingObjects } from '../../word/document/elementTypes.ts';
import type { CPresentation } from './CPresentation.ts';

/** What can be read on a slide by those who don't see it: its drawings in their order. */
export const presentationReading = methodsOf<CPresentation>()({
  getReadableTexts(page: number): ReadableText[] {
    const drawings = this.Slides[page]?.cSld.spTree ?? [];
    return drawings.map((drawing) => this.readableDrawing(drawing, page));
  },

  getPlaceBeside(): string {
    return this.isInNotes() ? say('Notes') : '';
  },

  // A text of nothing but blanks counts as none, and the entry then carries the speech description
  // of the drawing.
  readableDrawing(drawing: CGraphicObjectBase, page: number): ReadableText {
    const content = drawing.getDocContent();
    const { x, y, extX: w, extY: h } = drawing;
    const type = drawing.getPlaceholderType();
    const isTitle = type === phType_title || type === phType_ctrTitle;
    return {
      id: drawing.Id,
      text: content?.GetText({ ParaSeparator: '\n' })?.trim() || drawing.getSpeechDescription(),
      level: isTitle ? 1 : null,
      box: { x, y, w, h },
      enter: () => {
        if (!content) return;
        // Comes before enterContent, because going to a slide takes the cursor out of all texts.
        this.showSlide(page);
        this.enterContent(content, docpostype_DrawingObjects);
        this.getGraphicController(page)?.selectText(content, page);
        content.MoveCursorToStartPos(false);
        this.UpdateInterface();
        this.UpdateSelection();
      },
    };
  },
});
