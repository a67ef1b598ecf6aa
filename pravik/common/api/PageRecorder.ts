import { type PageTaker, viewerPage } from '../base/viewerPage.ts';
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

/** One print: it hands the pages of a long document over while it records the next. */
class PrintJob {
  private taker: PageTaker | null = null;

  constructor(
    private readonly signal: AbortSignal | null,
    private readonly giveToServer: (stream: Uint8Array) => void,
  ) {}

  readonly isWanted = (): boolean => this.signal?.aborted !== true && this.taker?.isWanted !== false;

  startAnew(): void {
    this.taker?.startAnew();
  }

  /** Takes what the renderer has written; it goes on with nothing. A document that is recorded at once goes as a whole. */
  async handOver({ Memory, Fonts }: CDocumentRenderer): Promise<void> {
    if (Memory.pos === 0) return;
    this.taker ??= viewerPage()?.printPages?.(this.signal) ?? null;
    if (!this.taker) return;
    const begun = this.taker.add(Memory.GetData(), Fonts.getFiles());
    Memory.Seek(0);
    await begun;
  }

  /** Ends with what the renderer still has, or without a print where there is none. */
  finish(renderer: CDocumentRenderer | null): void {
    const { taker, signal } = this;
    if (taker) {
      if (renderer) void this.handOver(renderer);
      taker.end(renderer !== null);
      return;
    }
    const data = renderer?.Memory.GetData() ?? null;
    const page = viewerPage();
    if (page?.printPdf) page.printPdf({ data, fonts: renderer?.Fonts.getFiles() ?? null, signal }, () => {});
    else if (data) this.giveToServer(data);
  }
}

function createRenderer(): CDocumentRenderer {
  const renderer = new CDocumentRenderer();
  renderer.isPrintMode = true;
  return renderer;
}

/** Records pages that nobody wants, and gives them to the viewer page: with that, what makes PDFs is compiled. */
export function rehearsePrint(record: RecordedPages['record']): void {
  const page = viewerPage();
  if (!page?.rehearsePdf || page.isInHurry?.()) return;
  const renderer = createRenderer();
  for (const _ of record(renderer));
  page.rehearsePdf(renderer.Memory.GetData(), renderer.Fonts.getFiles());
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
    const job = new PrintJob(signal, this.giveToServer);
    let renderer: CDocumentRenderer | null = null;
    try {
      renderer = await this.record(pages, job);
    } catch (error) {
      console.error(error);
    }
    if (job.isWanted()) job.finish(renderer);
  }

  private async record(pages: RecordedPages, job: PrintJob): Promise<CDocumentRenderer | null> {
    const { isWanted } = job;
    for (let start = 1; ; start++) {
      await pages.prepare((steps) => takeSteps(steps, isWanted));
      if (!isWanted()) return null;
      const renderer = createRenderer();
      const steps = pages.record(renderer);
      if (start > mostStarts) {
        for (const _ of steps);
        return renderer;
      }
      const { changes } = this;
      const isAsBefore = (): boolean => isWanted() && changes === this.changes;
      if ((await takeSteps(steps, isAsBefore, () => job.handOver(renderer))) && isAsBefore()) return renderer;
      if (!isWanted()) return null;
      job.startAnew();
    }
  }
}
