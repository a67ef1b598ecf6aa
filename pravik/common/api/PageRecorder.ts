import { viewerPage } from '../base/viewerPage.ts';
import { CDocumentRenderer } from '../graphics/print/CDocumentRenderer.ts';
import { takeSteps } from './takeSteps.ts';

/** How often a document that changes meanwhile is recorded anew, before it is recorded without a pause. */
const mostStarts = 3;

/** What a document does for its print. Each step is a page or less. */
export interface RecordedPages {
  /** Brings what must be there before the first page: the layout, fonts and pictures. */
  prepare(takeSteps: (steps: Iterable<unknown>) => Promise<boolean>): Promise<unknown>;
  record(renderer: CDocumentRenderer): Iterable<unknown>;
}

/** Records the pages of a document for the viewer page, which makes the PDF. */
export class PageRecorder {
  /** Grows with each change of the document, whoever has made it. */
  changes = 0;

  /** Without a page of ours around the editor, the document server makes something of the pages. */
  constructor(private readonly giveToServer: (stream: Uint8Array) => void = () => undefined) {}

  /** What was recorded before a change doesn't fit what comes after it. */
  onChange(): void {
    this.changes++;
  }

  /** Without a print stream, the viewer page hears that nothing could be recorded; after the signal it hears nothing. */
  async print(pages: RecordedPages, signal: AbortSignal | null): Promise<void> {
    const isWanted = (): boolean => signal?.aborted !== true;
    let renderer: CDocumentRenderer | null = null;
    try {
      renderer = await this.record(pages, isWanted);
    } catch (error) {
      console.error(error);
    }
    if (!isWanted()) return;
    const data = renderer?.Memory.GetData() ?? null;
    const page = viewerPage();
    if (page?.printPdf) page.printPdf({ data, fonts: renderer?.Fonts.getFiles() ?? null }, () => {});
    else if (data) this.giveToServer(data);
  }

  private async record(pages: RecordedPages, isWanted: () => boolean): Promise<CDocumentRenderer | null> {
    for (let start = 1; ; start++) {
      await pages.prepare((steps) => takeSteps(steps, isWanted));
      if (!isWanted()) return null;
      const renderer = new CDocumentRenderer();
      renderer.isPrintMode = true;
      const steps = pages.record(renderer);
      if (start > mostStarts) {
        for (const _ of steps);
        return renderer;
      }
      const { changes } = this;
      const isAsBefore = (): boolean => isWanted() && changes === this.changes;
      if ((await takeSteps(steps, isAsBefore)) && isAsBefore()) return renderer;
      if (!isWanted()) return null;
    }
  }
}
