import { methodsOf } from '../../common/base/methods.ts';
import type { CellCorrections } from '../view/WorkbookListener.ts';
import type { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';

/** What happens by itself while somebody types into cells, as the interface and hosts choose it. */
export const cellCorrectionsApi = methodsOf<kwe_spreadsheet_api>()({
  kwe_getTypingCorrections(): CellCorrections {
    return this.corrections.switches;
  },
  /** Turns some of them on or off; the others stay. */
  kwe_setTypingCorrections(changes: Partial<CellCorrections>): void {
    this.corrections.change(changes);
  },
});
