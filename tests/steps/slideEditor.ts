/*
 * Keeps one slide editor for all callers, made at the first request once the font pack and the
 * page are ready, and puts one presentation after another into it.
 */
import type { CHistory } from '#pravik/common/history/CHistory.ts';
import { kwe_slides_api } from '#pravik/slide/api/kwe_slides_api.ts';
import type { CPresentation } from '#pravik/slide/model/CPresentation.ts';
import '#pravik/common/index.ts';
import '#pravik/slide/index.ts';
import '#pravik/word/index.ts';
import { useFontPack } from '../fontPack.ts';
import { startPage } from './page.ts';

/** The editor of slides as one person has it, without a browser. */
export class SlideEditor extends kwe_slides_api {
  /** What the interface is told of. */
  heard: (name: string, ...given: unknown[]) => void = () => {};
  override sendEvent(name: string, ...given: unknown[]): void {
    super.sendEvent(name, ...given);
    // Fields get their values only after the base constructor returns, so an event sent during
    // construction would find no listener here yet.
    this.heard?.(name, ...given);
  }

  edit(presentation: CPresentation, history: CHistory): void {
    // Before the first presentation there may be none to stop.
    this.presentation?.stopRedraw();
    history.Api = this;
    presentation.DrawingDocument = this.WordControl.m_oDrawingDocument;
    this.WordControl.m_oLogicDocument = presentation;
    presentation.RecalculateFromStart();
    presentation.MoveCursorToStartOfDocument();
  }
}

let editor: SlideEditor | undefined;
export async function startEditor(): Promise<SlideEditor> {
  // If the fonts fail to load, nothing is kept and the next call tries again.
  if (!editor) {
    await useFontPack();
    startPage();
    editor = new SlideEditor({ 'id-view': 'slides' });
  }
  return editor;
}
