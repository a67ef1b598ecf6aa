/*
 * Gathers what is to be read out about the current selection. Selected drawings come first; then,
 * outside a document editor and with no cursor in a text, the whole page; otherwise the paragraph
 * with the cursor, to which its form, its places and a longer selection are added. Without a
 * document or a current paragraph there is nothing to tell, and the result is null.
 */
import { editor } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { translateManager } from '../../common/base/translateManager.ts';
import { drawingsStateOf, type SpokenSelectionState } from '../../common/view/speech/descriptions.ts';
import { textStateOf } from '../../common/view/speech/textState.ts';
import { spokenFormAt } from '../document/forms/spokenForm.ts';
import type { kwe_docs_api } from './kwe_docs_api.ts';

/** What screen readers are told. */
export const speechApi = methodsOf<kwe_docs_api>()({
  /** The selected drawings, or the paragraph with the cursor. */
  getSelectionState(): SpokenSelectionState | null {
    const { logicDocument: document } = this;
    if (!document) return null;
    // Once a text has the cursor, selected drawings are passed over, so that the paragraph is told
    // and not the shape around it.
    const drawings = document.targetContent ? [] : document.getGraphicController(document.CurPage)?.getSelectedArray();
    if (drawings?.length) return drawingsStateOf(drawings, document.IsDocumentEditor() ? '' : this.getPagePlace());
    if (!document.IsDocumentEditor() && !document.targetContent) return this.getPageState();
    const paragraph = document.GetCurrentParagraph(true);
    if (!paragraph) return null;
    const state = textStateOf(paragraph);
    state.form = spokenFormAt(document);
    if (!document.IsDocumentEditor()) {
      const holder = document.getGraphicController(document.CurPage)?.getSelectedArray()[0];
      // From the outside in: the page, what the document tells of the surroundings, then the
      // paragraph's own places. Empty ones are dropped.
      const places = [this.getPagePlace(), document.getPlaceBeside(), ...(state.places ?? [])];
      state.places = places.filter(Boolean);
      // An empty text tells what it is there for.
      if (!state.text) state.paragraphKind ||= holder?.parent?.promptOf?.(holder) ?? '';
    }
    // The state describes a single paragraph, so a selection across two or more is added as text,
    // one paragraph to a line.
    const isLong = document.IsTextSelectionUse() && document.getSelectedParagraphs().length > 1;
    if (isLong) state.selected = document.GetSelectedText(false, { ParaSeparator: '\n' })?.trim() ?? '';
    return state;
  },

  getPagePlace(): string {
    // The numbers go in after translation, so a language may put them in its own order. CurPage
    // counts from 0: 2 out of 10 slides reads "Slide 3 of 10".
    return translateManager
      .getValue(editor?.isPdfEditor?.() ? 'Page %1 of %2' : 'Slide %1 of %2')
      .replace('%1', String((this.logicDocument?.CurPage ?? 0) + 1))
      .replace('%2', String(this.logicDocument?.getPageCount() ?? 0));
  },

  /** Where nothing is selected, a slide is told of as a whole: its place, its title, and the rest. */
  getPageState(): SpokenSelectionState | null {
    const { logicDocument: document } = this;
    if (!document) return null;
    const texts = document.getReadableTexts(document.CurPage);
    const place = this.getPagePlace();
    const isTitle = ({ level }: (typeof texts)[number]): boolean => level === 1;
    // Titles move to the front and the rest keep their order: levels 2, 1, 3 are read as 1, 2, 3.
    const sorted = [...texts.filter(isTitle), ...texts.filter((one) => !isTitle(one))];
    const text = [place, ...sorted.map((one) => one.text)].join('\n');
    // The whole text counts as one line with the cursor at its start, although it contains line
    // breaks.
    const at = { anchor: 0, cursor: 0, lineStart: 0, lineEnd: text.length };
    return { kind: 'text', paragraphId: place, text, ...at, isWhole: true, places: [place] };
  },
});
