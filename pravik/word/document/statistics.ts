import { methodsOf } from '../../common/base/methods.ts';
import { CDocumentFootnotesRangeEngine } from '../notes/CDocumentFootnotesRangeEngine.ts';
import type { StatisticsCounter } from '../paragraph/textRecords.ts';
import type { CDocument } from './CDocument.ts';
import type { CDocumentContentElementBase } from './CDocumentContentElementBase.ts';

/** Elements that are counted in one go: people type meanwhile. */
const elementsInOneGo = 22;

function selectedElements(document: CDocument, isWithNotes: boolean): CDocumentContentElementBase[] {
  const elements = document.GetSelectedContent().Elements.map(({ Element }) => Element);
  if (!isWithNotes) return elements;
  const notes = new CDocumentFootnotesRangeEngine();
  for (const element of elements)
    for (const paragraph of element.GetAllParagraphs({ All: true, Shapes: false })) paragraph.GetFootnotesList(notes);
  return [...elements, ...notes.GetRange().flatMap(({ Content }) => Content)];
}

/** Counts the pages, paragraphs, words and symbols of a document, or of what is selected in it. */
export class CDocumentStatistics implements StatisticsCounter {
  /** The next element to count. */
  StartPos = 0;
  isBehindDropCap = false;
  Pages = 0;
  Words = 0;
  Paragraphs = 0;
  SymbolsWOSpaces = 0;
  SymbolsWhSpaces = 0;
  /** Only what is selected is counted. */
  isOfSelection = false;
  /** Notes and the texts of drawings count, too. */
  isWithNotes = true;
  elements: readonly CDocumentContentElementBase[] = [];
  private timer: ReturnType<typeof setTimeout> | undefined;
  private finish: (isWhole: boolean) => void = () => {};

  constructor(private readonly document: CDocument) {}

  /** Counts what is selected, or all; the answer is false if somebody has begun again before it was done. */
  Start(isWithNotes: boolean, isWhole = false): Promise<boolean> {
    const { document } = this;
    this.stop(false);
    this.isWithNotes = isWithNotes;
    this.isOfSelection = !isWhole && document.IsSelectionUse() && !document.IsSelectionEmpty();
    this.elements = this.isOfSelection
      ? selectedElements(document, isWithNotes)
      : document.getCountedElements(isWithNotes);
    this.StartPos = 0;
    this.isBehindDropCap = false;
    this.Words = 0;
    this.Paragraphs = 0;
    this.SymbolsWOSpaces = 0;
    this.SymbolsWhSpaces = 0;
    const isDone = new Promise<boolean>((resolve) => {
      this.finish = resolve;
    });
    this.document.Statistics_GetParagraphsInfo();
    return isDone;
  }

  Add_Symbol(isSpace: boolean): void {
    this.SymbolsWhSpaces++;
    if (!isSpace) this.SymbolsWOSpaces++;
  }
  Add_Word(): void {
    this.Words++;
  }
  Add_Paragraph(): void {
    this.Paragraphs++;
  }
  Update_Pages(count: number): void {
    this.Pages = count;
  }

  /** The count goes on at an element once the page has had time for other things. */
  Next_ParagraphsInfo(position: number): void {
    this.StartPos = position;
    this.timer = setTimeout(() => this.document.Statistics_GetParagraphsInfo());
  }
  Stop_ParagraphsInfo(): void {
    this.Update_Pages(this.document.Pages.length);
    this.stop(true);
  }

  private stop(isWhole: boolean): void {
    clearTimeout(this.timer);
    this.elements = [];
    this.finish(isWhole);
  }
}

export const documentStatistics = methodsOf<CDocument>()({
  getCountedElements(isWithNotes: boolean): CDocumentContentElementBase[] {
    const notes = isWithNotes ? [...this.GetFootnotesList(), ...this.GetEndnotesList()] : [];
    return [...this.Content, ...notes.flatMap(({ Content }) => Content)];
  },

  /** Counts some elements. */
  Statistics_GetParagraphsInfo(): void {
    const { Statistics: statistics } = this;
    const { StartPos: start, elements, isWithNotes } = statistics;
    for (let position = start; position < elements.length; position++) {
      if (position - start === elementsInOneGo) {
        statistics.Next_ParagraphsInfo(position);
        return;
      }
      for (const paragraph of elements[position]!.GetAllParagraphs({ All: true, Shapes: isWithNotes }))
        paragraph.CollectDocumentStatistics(statistics);
    }
    // The last pages may still be on their way.
    if (this.FullRecalc.Continue) statistics.Next_ParagraphsInfo(elements.length);
    else statistics.Stop_ParagraphsInfo();
  },
});
