import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import type { BinaryFileReader } from '../binary/BinaryFileReader.ts';
import type { CDocument } from '../document/CDocument.ts';
import { CDocumentRecalculateState } from '../document/CDocumentRecalculateState.ts';

/** Pages that are shown before the rest of a long text is read. Only the layout of the next one shows that they are full. */
const pagesAhead = 2;
/** Blocks that are read before each try to fill those pages. */
const blocksOfTries = [50, 200];
/** Bytes. Shorter texts are read in less time than it takes to show their start. */
const longText = 400_000;

/** Takes steps until enough is done. What is left of them can still be taken. */
function* stepsUntil(steps: Iterator<unknown>, isEnough: () => boolean): Generator<void> {
  while (!isEnough() && !steps.next().done) yield;
}

/** Takes the steps to the first pages of a long text, until `show` has had enough of it to show them. */
export async function readFirstPages(
  reader: BinaryFileReader,
  steps: Iterator<unknown>,
  size: number,
  take: (steps: Iterable<unknown>) => Promise<unknown>,
  show: () => Promise<boolean>,
): Promise<void> {
  if (size < longText) return;
  for (const wanted of blocksOfTries) {
    await take(stepsUntil(steps, () => reader.blocks.length >= wanted));
    if (reader.blocks.length < wanted || (await show())) return;
  }
}

/**
 * Lays out the first pages with the blocks that are there, and paints them. The document has nothing of that afterwards.
 * False when the blocks do not fill the pages.
 */
export function layFirstPages(document: CDocument, paint: () => void): boolean {
  const run = (): boolean => {
    document.SectionsInfo.SetNeedUpdate();
    document.RecalculateAllAtOnce(true, pagesAhead);
    const isFull = document.FullRecalc.Continue;
    document.FullRecalc.Continue = false;
    document.Pages.length = Math.min(document.Pages.length, pagesAhead);
    if (isFull) paint();
    document.Pages = [];
    Object.assign(document.FullRecalc, new CDocumentRecalculateState());
    // What comes behind them may change how they look.
    for (const paragraph of document.GetAllParagraphs({ All: true })) {
      paragraph.Recalc_CompiledPr();
      paragraph.Recalc_RunsCompiledPr();
    }
    return isFull;
  };
  return ExecuteNoHistory(run, null, [], true);
}
