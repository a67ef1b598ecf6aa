import { methodsOf } from '../../common/base/methods.ts';
import { g_dKoef_pt_to_mm } from '../../common/base/units.ts';
import { g_mouse_button_right } from '../../common/view/pointer/events.ts';
import type { CMouseEventHandler } from '../../common/view/pointer/mouse.ts';
import { CPresentation } from '../../slide/model/CPresentation.ts';
import type { SelectionBounds } from '../../word/paragraph/paragraphSelection.ts';
import type { PdfRect } from '../library/types.ts';
import type { PdfSource } from '../view/PdfPictures.ts';
import { type PageLetters, PdfSelection } from '../view/PdfSelection.ts';
import type { CPDFDoc } from './CPDFDoc.ts';
import { overlaps } from './pdfRedacts.ts';

const { prototype: base } = CPresentation;

/** So near to its letters a text is meant, in pixels. */
const mouseReach = 2;
const fingerReach = 12;

/** So many pages are kept ready. */
const mostPages = 50;

const toPoints = (length: number): number => length / g_dKoef_pt_to_mm;

/** People select what pages say, to copy it. */
export const pdfTexts = methodsOf<CPDFDoc>()({
  async getPageText({ file, index }: PdfSource): Promise<string> {
    const key = `${file}:${index}`;
    const known = this.texts.get(key);
    if (known !== undefined) return known;
    const text = (await this.library?.ask('text', [file, index]).catch(() => '')) ?? '';
    this.texts.set(key, text);
    return text;
  },

  /** The text of a page, if somebody has read it already. */
  knownText(source: PdfSource | null): string {
    return (source && this.texts.get(`${source.file}:${source.index}`)) ?? '';
  },

  /** Reads where the letters of a page stand, once: whoever presses on one can't wait for it. */
  loadLetters(source: PdfSource): void {
    const key = `${source.file}:${source.index}`;
    if (this.letters.has(key)) return;
    this.letters.set(key, null);
    // Those of selected pages are still needed.
    for (const oldest of this.letters.keys())
      if (this.letters.size > mostPages && this.selection.isEmpty) this.letters.delete(oldest);
    const places = this.library?.ask('letterPlaces', [source.file, source.index]);
    void Promise.all([this.getPageText(source), places]).then(
      ([text, found]) => {
        if (found) this.letters.set(key, { text, places: found });
        if (!this.selection.isEmpty) this.UpdateSelection();
      },
      () => undefined,
    );
  },
  lettersOf(page: number): PageLetters | null {
    const source = this.pdfPages[page]?.source;
    return (source && this.letters.get(`${source.file}:${source.index}`)) ?? null;
  },

  /** Whether a point lies on the text of a page. */
  isOnPageText(x: number, y: number, page: number, isFinger = false): boolean {
    const letters = this.lettersOf(page);
    const reach = this.DrawingDocument?.GetMMPerDot(isFinger ? fingerReach : mouseReach) ?? 0;
    return letters !== null && PdfSelection.isText(letters, toPoints(x), toPoints(y), toPoints(reach));
  },

  /** A press begins to select text, a double one selects a word; false where it means something else. */
  pressPageText({ ClickCount, isFinger, Button }: CMouseEventHandler, x: number, y: number, page: number): boolean {
    const letters = this.lettersOf(page);
    const isWord = ClickCount > 1;
    if (!letters || (isFinger && !isWord) || Button === g_mouse_button_right) return false;
    if (!this.isOnPageText(x, y, page, isFinger)) return false;
    this.turnToPage(page);
    this.leaveText();
    if (isWord) this.selection.selectWord(page, letters, toPoints(x), toPoints(y));
    else this.selection.start(page, toPoints(x), toPoints(y));
    this.UpdateSelection();
    this.UpdateInterface();
    return true;
  },

  /** The selection follows the pointer, also to other pages. */
  growSelection(x: number, y: number, page: number): void {
    this.selection.grow(page, toPoints(x), toPoints(y));
    const [first, last] = this.selection.pages ?? [0, -1];
    for (const { source } of this.pdfPages.slice(first, last + 1)) if (source) this.loadLetters(source);
    this.UpdateSelection();
  },

  // What the editor asks of a selection

  leaveText(): void {
    this.selection.clear();
    base.leaveText.call(this);
  },
  RemoveSelection(): void {
    this.selection.clear();
    base.RemoveSelection.call(this);
  },
  IsSelectionUse(): boolean {
    return !this.selection.isEmpty || base.IsSelectionUse.call(this);
  },
  IsSelectionEmpty(isCheckHidden?: boolean): boolean {
    return this.selection.isEmpty && base.IsSelectionEmpty.call(this, isCheckHidden);
  },
  GetSelectedText(...options: Parameters<CPresentation['GetSelectedText']>): string | null {
    if (this.selection.isEmpty) return base.GetSelectedText.apply(this, options);
    // What is blacked out is not there any more.
    const black = this.pdfPages.map((_page, index) => this.blackRectsOf(index));
    return this.selection.getText((page, place) => black[page]!.some((area) => overlaps(area, place)));
  },
  rectsOfSelection(): { X: number; Y: number; W: number; H: number; Page: number }[] {
    return this.selection.getRects().map(({ page: Page, rect }) => {
      const [X, Y, right, bottom] = rect.map((side) => side * g_dKoef_pt_to_mm) as unknown as PdfRect;
      return { X, Y, W: right - X, H: bottom - Y, Page };
    });
  },
  GetSelectionBounds(): SelectionBounds | null {
    const rects = this.rectsOfSelection();
    const [Start, End] = [rects[0], rects.at(-1)];
    return Start && End ? { Start, End, Direction: 1 } : base.GetSelectionBounds.call(this);
  },
  isTextSelectedAt(x: number, y: number, page: number): boolean {
    const isIn = this.rectsOfSelection().some(
      ({ X, Y, W, H, Page }) => page === Page && x >= X && x <= X + W && y >= Y && y <= Y + H,
    );
    return isIn || base.isTextSelectedAt.call(this, x, y, page);
  },
  startSelectionAt(x: number, y: number, page: number): void {
    if (!this.targetContent && this.lettersOf(page)) this.selection.start(page, toPoints(x), toPoints(y));
    else base.startSelectionAt.call(this, x, y, page);
  },
  DrawSelectionOnPage(page: number): void {
    base.DrawSelectionOnPage.call(this, page);
    for (const { X, Y, W, H, Page } of this.rectsOfSelection())
      if (Page === page) this.DrawingDocument?.AddPageSelection(page, X, Y, W, H);
  },
  /** All drawings of a page, or where there are none all of its text. */
  SelectAll(): void {
    const page = this.pdfPages[this.CurPage];
    const letters = this.lettersOf(this.CurPage);
    if (this.targetContent || !page || !letters || page.cSld.spTree.length) {
      base.SelectAll.call(this);
      return;
    }
    this.selection.selectAll(this.CurPage, letters);
    this.UpdateSelection();
    this.UpdateInterface();
  },
});
