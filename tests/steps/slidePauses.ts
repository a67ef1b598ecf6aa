/*
 * Plays one list of steps twice on the same starting presentation and compares the paintings. The
 * first pass holds no load back and ends typing after each step, which gives the expected
 * paintings. The second makes loads arrive late, lets the page have turns between steps, and keeps
 * or prints in between. Then the result must paint alike in another engine, and undo must lead
 * back to the first bytes. The flag for late loads is shared by the whole module, so it is set
 * between the passes and cleared at the end.
 */
import { pptxToBinary } from '#converter/pptx/index.ts';
import { WaitingChanges } from '#pravik/common/api/WaitingChanges.ts';
import { History } from '#pravik/common/base/globals.ts';
import { CDocumentRenderer } from '#pravik/common/graphics/print/CDocumentRenderer.ts';
import type { CHistory } from '#pravik/common/history/CHistory.ts';
import { binaryOf } from '../coediting/coEditingSlides.ts';
import { nothing, store } from '../savedDocument.ts';
import { stopClock } from './clock.ts';
import { hurried, nextTurn } from './hurry.ts';
import { type SlideEditor, startEditor } from './slideEditor.ts';
import { otherSlide, paintingsOf, printedIn } from './slidePaintings.ts';
import { bringCopies, anyStep as slideStep, steps } from './slideSteps.ts';
import { difference, showBinary, startOf } from './slides.ts';
import { clipboard, type Step as TextStep } from './textSteps.ts';

// Somebody makes slides while these are painted anew, kept and printed, and what is pasted waits for its fonts. They are
// always what they would be if each step had waited for all of that.

export { copiesOfOther, paintAnew } from './slides.ts';

type Engine = typeof import('./slidePauses.ts');

/** What begins beside a step, and how often the page has its turn before the next one. */
type Step = readonly [...TextStep, work: '' | 'keep' | 'print', pauses: number];

/**
 * The work is drawn first, then the step, then the pauses. Of six draws, 0 keeps and 1 prints; a 0
 * from random(3) means no pause and asks random no further.
 */
export function anyStep(random: (count: number) => number): Step {
  const work = random(6);
  return [...slideStep(random), work === 0 ? 'keep' : work === 1 ? 'print' : '', random(3) ? random(4) : 0];
}

/** Fonts and pictures take a while. */
let areLate = false;
const { add } = WaitingChanges.prototype;
// Whether a load is late is decided when it is added, not when it arrives.
WaitingChanges.prototype.add = function (make, load, where): void {
  // Two timers, one inside the other, put even an immediate arrival behind the step that asked for
  // it.
  const later = (run: () => void): void => void setTimeout(() => setTimeout(run));
  add.call(this, make, areLate ? (onArrival) => load(() => later(onArrival)) : load, where);
};

function printNow(api: SlideEditor): Uint8Array {
  const renderer = new CDocumentRenderer();
  renderer.isPrintMode = true;
  // The pages are recorded only while somebody asks for the next one, so the empty loop does the
  // work.
  for (const _ of api['recordPages'](renderer, null));
  return renderer.Memory.GetDataUint8();
}

export async function run(
  given: readonly Step[],
  engineOf: (name: string) => Promise<Engine>,
): Promise<string | undefined> {
  const api = await startEditor();
  stopClock();
  const other = await engineOf('other');
  bringCopies(await other.copiesOfOther());
  // Clipboard and ids start afresh, so both passes meet the same state.
  const open = (): ReturnType<typeof showBinary> => {
    clipboard.clear();
    const presentation = showBinary(api, pptxToBinary(startOf(given), store, nothing));
    paintingsOf(presentation);
    return presentation;
  };
  const settled = open();
  const expected: string[][][] = [];
  for (const [name, a, b, c] of given) {
    await steps[name]!(api, a, b, c);
    api.kwe_finishTyping();
    expected.push(paintingsOf(settled));
  }
  areLate = true;
  let fault: string | undefined;
  const printPdf = ({ data }: { data: Uint8Array | null }): void => {
    const wrong = data ? otherSlide([printedIn(printNow(api))], [printedIn(data)]) : 'nothing comes';
    // A callback can't end the run, so the first fault is kept here until the loop looks.
    if (wrong) fault ??= `print: ${wrong}`;
  };
  Object.assign(globalThis.parent, { APP: { printPdf } });
  const end = new AbortController();
  try {
    return await hurried(async () => {
      const presentation = open();
      const before = binaryOf(presentation);
      for (const [at, [name, a, b, c, work, pauses]] of given.entries()) {
        // What is pasted comes before the next key or button does anything.
        api.waitingChanges.leavePlace();
        await steps[name]!(api, a, b, c);
        // That is on the screen.
        paintingsOf(presentation, presentation.Slides.slice(presentation.CurPage, presentation.CurPage + 1));
        if (work === 'print') api.kwe_Print(end.signal);
        // The last step is compared in any case, whatever its work says.
        if (work === 'keep' || at === given.length - 1) {
          api.kwe_finishTyping();
          const wrong = otherSlide(expected[at]!, paintingsOf(presentation));
          if (wrong) return `kept after ${name}: ${wrong}`;
        }
        for (let turn = 0; turn < pauses; turn++) await nextTurn();
        if (fault) return fault;
      }
      // Late arrivals and prints get time to come in before the final comparison.
      for (let turn = 0; turn < 20; turn++) await nextTurn();
      if (fault) return fault;
      const painted = paintingsOf(presentation);
      const late = otherSlide(expected.at(-1)!, painted);
      if (late) return `late: ${late}`;
      const stale = otherSlide(painted, await other.paintAnew(binaryOf(presentation)));
      if (stale) return `painted: ${stale}`;
      const history = History as CHistory;
      while (history.Can_Undo()) {
        presentation.Document_Undo();
        // Undo gets pauses too: from index 7 down by ones, they come at 6, 3 and 0.
        if (history.Index % 3 === 0) await nextTurn();
      }
      const undone = difference(before, binaryOf(presentation));
      return undone && `undo: ${undone}`;
    });
  } finally {
    // What is still being printed then is no matter of the next run.
    end.abort();
    areLate = false;
  }
}
