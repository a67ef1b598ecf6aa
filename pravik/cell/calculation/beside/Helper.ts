import { SureWorker } from '../../../common/base/SureWorker.ts';
import { g_oDefaultCultureInfo } from '../../../common/numbers/culture.ts';
import type { Matrix } from '../values.ts';
import { type FormulaAnswer, type FormulaTask, type FormulaTasks, fromSent } from './messages.ts';

/** Milliseconds until somebody waits no longer for one formula. */
const longestFormula = 30_000;

export interface HelpedFormulas {
  /** Null: nobody can work it out. */
  onResult(task: FormulaTask, values: Matrix | null): void;
  onEndless(task: FormulaTask): void;
  /** There is no help any more, for what was begun and from here on. */
  onHelpEnded(tasks: readonly FormulaTask[]): void;
  writeWorkbook(): Uint8Array<ArrayBuffer>;
}

/** Works out formulas that take long, one after the other, while the page goes on. */
export class Helper {
  private readonly tasks = new Map<number, FormulaTask>();
  private worker: SureWorker<FormulaAnswer> | null = null;
  private timer: ReturnType<typeof setTimeout> | undefined;
  private last = 0;
  private hasNew = false;
  /** Some pages may not have one, such as those from a local file. */
  isThere = typeof Worker === 'function';

  constructor(private readonly listener: HelpedFormulas) {}

  get isAtWork(): boolean {
    return this.tasks.size > 0;
  }

  add(task: Omit<FormulaTask, 'id'>): void {
    const id = ++this.last;
    this.tasks.set(id, { ...task, id });
    this.hasNew = true;
  }

  /** Somebody works out anew what stands in a cell. */
  drop(sheet: number, row: number, col: number): void {
    for (const task of this.tasks.values())
      if (task.sheet === sheet && task.row === row && task.col === col) this.tasks.delete(task.id);
    if (!this.isAtWork) this.stop();
  }

  /** Ends all work, and gives it back. */
  giveBack(): FormulaTask[] {
    const tasks = [...this.tasks.values()];
    this.tasks.clear();
    this.stop();
    return tasks;
  }

  /** Begins with what was added. What was begun before has to begin again: cells may have changed. */
  begin(): void {
    if (!this.hasNew || !this.isAtWork) return;
    this.stop();
    this.start();
  }

  private start(): void {
    const workbook = this.listener.writeWorkbook();
    try {
      this.worker = new SureWorker<FormulaAnswer>(
        () => new Worker(new URL('./formulaWorker.ts', import.meta.url), { type: 'module' }),
        (answer) => this.take(answer),
        () => this.fail(),
      );
    } catch {
      this.fail();
      return;
    }
    const { LCID, NumberDecimalSeparator, NumberGroupSeparator, CurrencySymbol } = g_oDefaultCultureInfo;
    const message: FormulaTasks = {
      workbook,
      culture: [LCID, NumberDecimalSeparator, NumberGroupSeparator, CurrencySymbol],
      tasks: [...this.tasks.values()],
    };
    this.worker.postMessage(message, [workbook.buffer]);
    this.watch();
  }

  private take({ id, values }: FormulaAnswer): void {
    const task = this.tasks.get(id);
    this.tasks.delete(id);
    if (this.isAtWork) this.watch();
    else this.stop();
    if (task) this.listener.onResult(task, values && fromSent(values));
  }

  private watch(): void {
    clearTimeout(this.timer);
    this.timer = setTimeout(() => {
      const [task] = this.tasks.values();
      this.stop();
      if (!task) return;
      this.tasks.delete(task.id);
      if (this.isAtWork) this.start();
      this.listener.onEndless(task);
    }, longestFormula);
  }

  private stop(): void {
    clearTimeout(this.timer);
    this.hasNew = false;
    this.worker?.terminate();
    this.worker = null;
  }

  /** From here on, the page works out everything itself. */
  private fail(): void {
    this.isThere = false;
    this.listener.onHelpEnded(this.giveBack());
  }
}
