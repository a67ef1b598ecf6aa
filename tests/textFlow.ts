/*
 * Gives paragraphs the container they need for layout, without a whole document. `add` links
 * paragraphs into a chain, and `layOut` then walks that chain, passing page and height from one to
 * the next. During layout the paragraphs ask back through the container methods for frame, styles,
 * theme and obstacles, so `obstacles` has to be filled before `layOut` runs. Most other answers
 * say that there is no table, shape or header around.
 */
import type { CTheme } from '#pravik/common/format/theme/CTheme.ts';
import { GenerateDefaultTheme } from '#pravik/common/format/theme/defaultTheme.ts';
import { g_oDocumentDefaultParaPr, g_oDocumentDefaultTextPr } from '#pravik/common/formatting/defaults.ts';
import type {
  BlockContainer,
  BlockElement,
  LogicDocument,
  StyleSource,
} from '#pravik/word/document/documentServices.ts';
import type { WrapObstacle } from '#pravik/word/paragraph/layout/CParagraphRecalculateStateWrap.ts';
import {
  recalcresult_NextElement,
  recalcresult_NextPage,
  recalcresult_NextSection,
} from '#pravik/word/paragraph/layout/recalcResult.ts';
import { Paragraph } from '#pravik/word/paragraph/Paragraph.ts';

/**
 * Made at the first request and then shared by the flows of this module.
 */
let theme: CTheme | null = null;

/** Styles that say nothing: text has the default formatting. */
export const styles: StyleSource = {
  // Copies, so that a caller who changes what he gets leaves the shared defaults as they are.
  Get_Pr: () => ({ ParaPr: g_oDocumentDefaultParaPr.Copy(), TextPr: g_oDocumentDefaultTextPr.Copy() }),
  GetDefaultParagraph: () => null,
  GetDefaultHyperlink: () => null,
};

/** Paragraphs below each other on pages of one size, without a document around them. */
export class TextFlow implements BlockContainer {
  Content: Paragraph[] = [];
  obstacles: (WrapObstacle & { Y0: number })[] = [];

  constructor(
    readonly frame = { X: 0, Y: 0, XLimit: 100, YLimit: 1000 },
    private readonly document: LogicDocument | null = null,
  ) {}

  /** Adds a paragraph with a text in one run. */
  add(text: string, change?: (paragraph: Paragraph) => void): Paragraph {
    // The links and `Index` have to agree with the place in `Content`: `GetPrevElementEndInfo`
    // follows `Prev`, not the array.
    const paragraph = new Paragraph(this);
    paragraph.Prev = this.Content.at(-1) ?? null;
    if (paragraph.Prev) paragraph.Prev.Next = paragraph;
    paragraph.Index = this.Content.length;
    this.Content.push(paragraph);
    if (text) {
      const run = paragraph.createRun();
      run.AddText(text);
      paragraph.AddToContent(0, run);
    }
    // Comes last, so the change finds the paragraph linked and its text in place.
    change?.(paragraph);
    return paragraph;
  }

  /** Lays everything out and gives the number of pages. */
  layOut(): number {
    const { X, Y, XLimit, YLimit } = this.frame;
    let page = 0;
    let y = Y;
    for (const paragraph of this.Content) {
      paragraph.Reset(X, y, XLimit, YLimit, page);
      // `own` counts the pages of this paragraph, `page` those of the flow. A paragraph that
      // begins on page 2 and needs two pages is asked for 0 and 1, and the next one begins on page
      // 3.
      for (let own = 0; ; own++) {
        const result = paragraph.Recalculate_Page(own);
        // The results are bit flags, so they are tested with masks, not compared.
        if (result & (recalcresult_NextElement | recalcresult_NextSection)) break;
        // Any other result would repeat the loop without moving on to a new page, so it ends with
        // an error.
        if (!(result & recalcresult_NextPage)) throw new Error(`layout ends with ${result}`);
        page++;
      }
      // The next paragraph begins where this one ends on its last page.
      y = paragraph.Pages.at(-1)!.Bounds.Bottom;
    }
    // Pages count from 0; an empty flow has one page.
    return page + 1;
  }

  GetColumnContentFrame(): typeof this.frame {
    return this.frame;
  }
  CheckRange(x0: number, _y0: number, x1: number, _y1: number, top: number, bottom: number): WrapObstacle[] {
    // What merely touches is no obstacle: one that ends at 10 leaves a line free that begins at
    // 10. The heights come from `top` and `bottom`; the other two are not used.
    return this.obstacles.filter(({ X0, X1, Y0, Y1 }) => X0 < x1 && X1 > x0 && Y0 < bottom && Y1 > top);
  }
  GetAbsolutePage(page: number): number {
    return page;
  }
  GetAbsoluteColumn(): number {
    return 0;
  }
  GetTopDocumentContent(): null {
    return null;
  }
  GetLogicDocument(): LogicDocument | null {
    return this.document;
  }
  Get_Theme(): CTheme {
    theme ??= GenerateDefaultTheme();
    return theme;
  }
  Get_ColorMap(): null {
    return null;
  }
  Get_Styles(): { styles: StyleSource; lastId: null } {
    return { styles, lastId: null };
  }
  Get_TableStyleForPara(): null {
    return null;
  }
  Get_ShapeStyleForPara(): null {
    return null;
  }
  Get_TextBackGroundColor(): undefined {}
  IsTableCellContent(): boolean {
    return false;
  }
  IsLastTableCellInRow(): boolean {
    return false;
  }
  IsHdrFtr(): boolean {
    return false;
  }
  /**
   * True just where a document was given to the constructor.
   */
  IsDocument(): boolean {
    return this.document !== null;
  }
  IsDrawingShape(): boolean {
    return false;
  }
  GetPrevElementEndInfo(element: BlockElement): ReturnType<BlockContainer['GetPrevElementEndInfo']> {
    return (element.Prev as Paragraph | null)?.GetEndInfo() ?? null;
  }
  Refresh_RecalcData2(): void {}
}
