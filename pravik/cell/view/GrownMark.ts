import { SpeechWorker } from '../../common/view/speech/CWorkerSpeech.ts';
import type { CycleCell } from '../api/formulasApi.ts';
import type { GrownFormula } from '../tables/tellGrown.ts';
import { accent, type GridMark } from './GridMark.ts';
import type { WorkbookView } from './WorkbookView.ts';

/** As long as the message that names the cells. Who adds another row within a quarter of an hour goes on with a series. */
const [shownMs, seriesMs] = [6000, 900_000];

/** Shows for a while which formulas have taken in new cells by themselves, or end right before them. */
export class GrownMark implements GridMark {
  private cells: readonly CycleCell[] = [];
  /** The columns of those that grow in this series: where rows are inserted, the formulas move down. */
  private readonly known = new Set<string>();
  /** The row of the last ones: who fills in a row hears of its first total alone. */
  private row = '';
  private last = 0;
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly view: WorkbookView) {}

  /**
   * Answers whether people must be told of them, too: some are out of sight or may have taken in something else, and there are others
   * than those that grew with the rows before, or beside them just now. Who listens to the sheet sees none.
   */
  show(cells: readonly GrownFormula[]): boolean {
    const now = performance.now();
    if (now - this.last > seriesMs) {
      this.known.clear();
      this.row = '';
    }
    this.last = now;
    const count = this.known.size;
    for (const { ws, range } of cells) this.known.add(`${ws.getId()} ${range.c1}`);
    const before = this.row;
    this.row = cells.map(({ ws, range }) => `${ws.getId()} ${range.r1}`).join();
    this.mark(cells);
    const { view } = this;
    const areSeen =
      !SpeechWorker.isEnabled &&
      cells.every(({ ws, range, isUnsure }) => !isUnsure && ws === view.sheet && view.isInView(range));
    return !areSeen && this.known.size > count && this.row !== before;
  }

  mark(cells: readonly CycleCell[]): void {
    this.cells = cells;
    clearTimeout(this.timer);
    this.timer = setTimeout(() => this.end(), shownMs);
    this.view.requestOverlay();
  }

  end(): void {
    this.cells = [];
    this.view.requestOverlay();
  }

  paint(context: CanvasRenderingContext2D): void {
    const { view } = this;
    const shown = this.cells.filter(({ ws }) => ws === view.sheet);
    if (shown.length === 0) return;
    context.fillStyle = accent;
    view.paintInPanes(context, (boxOf) => {
      for (const { range } of shown) {
        const { x, y, w, h } = boxOf(range);
        context.globalAlpha = 0.15;
        context.fillRect(x, y, w - 1, h - 1);
        context.globalAlpha = 1;
        context.fillRect(x, y + h - 3, w - 1, 2);
      }
    });
  }
}
