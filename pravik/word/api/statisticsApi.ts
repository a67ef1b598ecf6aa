import { methodsOf } from '../../common/base/methods.ts';
import type { kwe_docs_api } from './kwe_docs_api.ts';

/** How much there is of a document, or of what is selected in it. */
export interface StatisticsRecord {
  readonly isOfSelection: boolean;
  readonly Pages: number;
  readonly Words: number;
  readonly Paragraphs: number;
  readonly SymbolsWOSpaces: number;
  readonly SymbolsWhSpaces: number;
}

export const statisticsApi = methodsOf<kwe_docs_api>()({
  /**
   * Counts words and more of what is selected, or of the whole document, with or without notes and text boxes; null if
   * another count has begun meanwhile.
   */
  async kwe_getStatistics(isWithNotes = true, isWhole = false): Promise<StatisticsRecord | null> {
    const statistics = this.logicDocument?.Statistics;
    if (!statistics || !(await statistics.Start(isWithNotes, isWhole))) return null;
    const { isOfSelection, Pages, Words, Paragraphs, SymbolsWOSpaces, SymbolsWhSpaces } = statistics;
    return { isOfSelection, Pages, Words, Paragraphs, SymbolsWOSpaces, SymbolsWhSpaces };
  },
});
