import { methodsOf } from '../../../common/base/methods.ts';
import type { ParaRun } from '../../run/ParaRun.ts';
import type { CParagraphContentPos } from '../caret/CParagraphContentPos.ts';
import type { Paragraph } from '../Paragraph.ts';
import { CParagraphSearchElement, CParagraphSearchMark } from './CParagraphSearchElement.ts';

/** So many letters on each side of a result are shown with it. */
const textAround = 30;

/** The found places of a text that is searched for. The document's search finds them. */
export const paragraphSearch = methodsOf<Paragraph>()({
  AddSearchResult(
    id: string,
    start: CParagraphContentPos | null | undefined,
    end: CParagraphContentPos | null | undefined,
    type: number,
  ): void {
    if (!start || !end) return;
    const result = new CParagraphSearchElement(start, end, type, id);
    this.SearchResults[id] = result;
    for (const [isStart, place] of [
      [true, start],
      [false, end],
    ] as const) {
      const classes = this.GetClassesByPos(place);
      for (const holder of [this, ...classes]) result.RegisterClass(isStart, holder);
      const run = classes.at(-1);
      if (run?.IsRun()) run.SearchMarks.push(new CParagraphSearchMark(result, isStart, place.GetDepth()));
    }
  },

  ClearSearchResults(): void {
    const all = Object.values(this.SearchResults);
    const results = new Set<object>(all);
    const holders = new Set(all.flatMap(({ ClassesS, ClassesE }) => [...ClassesS, ...ClassesE]));
    for (const holder of holders)
      if ('SearchMarks' in holder) {
        const run = holder as ParaRun;
        run.SearchMarks = run.SearchMarks.filter(({ SearchResult }) => !results.has(SearchResult));
      }
    this.SearchResults = {};
  },

  RemoveSearchResult(id: string): void {
    const result = this.SearchResults[id];
    if (!result) return;
    for (const holder of [...result.ClassesS, ...result.ClassesE]) {
      const marks = 'SearchMarks' in holder ? (holder as ParaRun).SearchMarks : [];
      const at = marks.findIndex(({ SearchResult }) => SearchResult === result);
      if (at >= 0) marks.splice(at, 1);
    }
    delete this.SearchResults[id];
  },

  /** A result with the text on both sides of it. */
  GetTextAroundSearchResult(id: string): [before: string, found: string, after: string] | null {
    const result = this.SearchResults[id];
    if (!result) return null;
    const { StartPos: start, EndPos: end } = result;
    // Pictures and the like beside the text are no reason to show none.
    const textOf = (paragraph: Paragraph, from: CParagraphContentPos, to: CParagraphContentPos): string =>
      paragraph.textOfRange(from, to, false, { MathLetters: true });
    // The first letters may stand large in a paragraph of their own, and some of them belong to the result.
    const dropCap = this.getDropCap();
    const large = dropCap?.SearchResults[id];
    const first = dropCap ? textOf(dropCap, dropCap.Get_StartPos(), large?.StartPos ?? dropCap.Get_EndPos(false)) : '';
    const found = (large ? textOf(dropCap!, large.StartPos, large.EndPos) : '') + textOf(this, start, end);
    const before = first + textOf(this, this.Get_StartPos(), start);
    const after = textOf(this, end, this.Get_EndPos(false));
    return [
      before.length > textAround ? before.slice(-textAround).replace(/^\S*\s+/, '… ') : before,
      found || this.textOfRange(start, end, false, { WithRemoved: true }),
      after.length > textAround ? after.slice(0, textAround).replace(/\s+\S*$/, ' …') : after,
    ];
  },

  /** The next found place in a direction, from the cursor or from the paragraph's edge. What is selected may count. */
  GetSearchElementId(isNext: boolean, isFromCurrent: boolean, isWithSelection = false): string | null {
    let from = isNext ? this.Get_StartPos() : this.Get_EndPos(true);
    const end = isNext && !isWithSelection ? 1 : 0;
    if (isFromCurrent) from = this.Selection.Use ? this.getSelectedRange()[end] : this.Get_ParaContentPos();
    let found: CParagraphSearchElement | null = null;
    for (const result of Object.values(this.SearchResults)) {
      const isAhead = isNext ? result.StartPos.Compare(from) >= 0 : result.EndPos.Compare(from) <= 0;
      const isNearer = !found || result.StartPos.Compare(found.StartPos) * (isNext ? 1 : -1) < 0;
      if (isAhead && isNearer) found = result;
    }
    return found?.Id ?? null;
  },
});
