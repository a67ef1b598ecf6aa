import type { Value } from '../calculation/values.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { Workbook } from '../workbook/Workbook.ts';

/** A cell whose formula waits for an answer. */
export interface WaitingCell {
  readonly ws: Worksheet;
  readonly nRow: number;
  readonly nCol: number;
}

const mostKept = 100_000;

/** Answers that come after their formulas were worked out. These are worked out once more then, and find them here. */
export class AsyncFormulasManager {
  private readonly results = new Map<string, Value>();
  private readonly promises = new Map<string, WaitingCell[]>();
  private replaced: WaitingCell[] = [];

  constructor(
    private readonly wb: Workbook,
    /** Shows what has changed. */
    private readonly drawWS: () => void,
  ) {}

  /** The answer to a question, once it is there. */
  getResult(question: string): Value | undefined {
    return this.results.get(question);
  }

  /** Lets a cell wait for an answer. Cells with the same question wait for the same one. */
  addPromise(question: string, cell: WaitingCell, ask: () => Promise<Value>): void {
    const waiting = this.promises.get(question);
    if (waiting) {
      waiting.push(cell);
      return;
    }
    this.promises.set(question, [cell]);
    void ask().then((value) => this.take(question, value));
  }

  private take(question: string, value: Value): void {
    if (this.results.size >= mostKept) this.results.clear();
    this.results.set(question, value);
    // Answers that come together are worked in together.
    if (this.replaced.length === 0) setTimeout(() => this.calculateReplacedFormulas());
    this.replaced.push(...(this.promises.get(question) ?? []));
    this.promises.delete(question);
  }

  /** Works out the formulas whose answers have come. */
  calculateReplacedFormulas(): void {
    const { replaced, wb } = this;
    if (replaced.length === 0) return;
    this.replaced = [];
    this.calculate(replaced.filter(({ ws }) => wb.aWorksheets.includes(ws)));
  }

  /** Asks everything again for some cells. */
  renew(cells: readonly WaitingCell[]): void {
    this.results.clear();
    this.calculate(cells);
  }

  private calculate(cells: readonly WaitingCell[]): void {
    const { dependencyFormulas } = this.wb;
    for (const cell of cells) dependencyFormulas.addToChangedCell(cell);
    dependencyFormulas.calcTree(true);
    this.drawWS();
  }
}
