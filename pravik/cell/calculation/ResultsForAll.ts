import { finish } from '../../common/base/steps.ts';
import type { FormulaNode } from '../dependencies/nodes.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { Trials, type TriedFormulas } from './Trials.ts';

/**
 * What formulas give for everybody. Totals leave out hidden rows, and somebody who looks at a sheet in a view of it has others
 * hidden than the rest.
 */
export class ResultsForAll extends Trials {
  constructor({ graph, nameOf }: TriedFormulas, totals: readonly FormulaNode[], sheets: readonly Worksheet[]) {
    // Nobody else may change the sheets meanwhile.
    super({ graph, nameOf, isDue: false });
    const shown = sheets.map(({ activeNamedSheetView, viewFilter }) => ({ activeNamedSheetView, viewFilter }));
    for (const ws of sheets) Object.assign(ws, { activeNamedSheetView: null, viewFilter: null });
    this.cells.begin();
    try {
      finish(this.follow(totals));
    } finally {
      this.cells.exchange();
      for (const [place, ws] of sheets.entries()) Object.assign(ws, shown[place]);
      graph.takeLeft();
    }
  }

  /** Does something while the cells have these results. */
  within<Result>(run: () => Result): Result {
    this.cells.exchange();
    try {
      return run();
    } finally {
      this.cells.exchange();
    }
  }
}
