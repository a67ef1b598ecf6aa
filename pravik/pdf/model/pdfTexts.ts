import { methodsOf } from '../../common/base/methods.ts';
import { g_dKoef_pt_to_mm } from '../../common/base/units.ts';
import { g_mouse_button_right } from '../../common/view/pointer/events.ts';
import type { CMouseEventHandler } from '../../common/view/pointer/mouse.ts';
import { CPresentation } from '../../slide/model/CPresentation.ts';
import type { SelectionBounds } from '../../word/paragraph/caret/paragraphSelection.ts';
import type { PdfPageNotes, PdfRect } from '../library/types.ts';
import type { PdfSource } from '../view/PdfPictures.ts';
import { type PageLetters, PdfSelection } from '../view/PdfSelection.ts';
import type { CPDFDoc } from './CPDFDoc.ts';
import type { CPDFPage } from './CPDFPage.ts';
import { overlaps } from './pdfRedacts.ts';

const { prototype: base } = CPresentation;

/** So near to its letters a text is meant, in pixels. */
const mouseReach = 2;
const fingerReach = 12;
/** A drag may begin further away. Where people have put drawings onto the page, it takes these from there on. */
const dragReach = 60;

/** So many pages are kept ready. */
const mostPages = 50;

const keyOf = ({ file, index }: PdfSource): string => `${file}:${index}`;

const toPoints = (length: number): number => length / g_dKoef_pt_to_mm;

/** People select what pages say, to copy it. */
export const pdfTexts = methodsOf<CPDFDoc>()({
  async getPageText(source: PdfSource): Promise<string> {
    const { file, index } = source;
    const key = keyOf(source);
    const known = this.texts.get(key);
    if (known !== undefined) return known;
    const text = (await this.library?.ask('text', [file, index]).catch(() => '')) ?? '';
    this.texts.set(key, text);
    return text;
  },

  /** The same of what it says beside that. */
  async getPageNotes(source: PdfSource): Promise<PdfPageNotes> {
    const key = keyOf(source);
    const known = this.pageNotes.get(key);
    if (known) return known;
    const nothing: PdfPageNotes = { said: [], hasPictures: false };
    const notes = (await this.library?.ask('pageNotes', [source.file, source.index]).catch(() => nothing)) ?? nothing;
    this.pageNotes.set(key, notes);
    return notes;
  },
  /** Something on a page looks different now. */
  showAnew(source: PdfSource): void {
    this.pageNotes.delete(keyOf(source));
    this.pictures?.invalidate(source);
    this.showSource(source);
  },

  /** The text of a page, if somebody has read it already. */
  knownText(source: PdfSource | null): string {
    return (source && this.texts.get(keyOf(source))) ?? '';
  },
  textOf(page: number): string | null {
    const source = this.pdfPages[page]?.source;
    return source ? (this.texts.get(keyOf(source)) ?? null) : '';
  },

  async readLetters(source: PdfSource): Promise<void> {
    const places = this.library?.ask('letterPlaces', [source.file, source.index]);
    const [text, found] = await Promise.all([this.getPageText(source), places]);
    if (found) this.letters.set(keyOf(source), { text, places: found });
  },
  /** Reads where the letters of a page stand, once: whoever presses on one can't wait for it. */
  loadLetters(source: PdfSource): void {
    const key = keyOf(source);
    if (this.letters.has(key)) return;
    this.letters.set(key, null);
    this.forgetLetters();
    void this.readLetters(source).then(
      () => {
        if (!this.selection.isEmpty) this.UpdateSelection();
      },
      () => undefined,
    );
  },
  /** Those of pages with something black on them are needed to copy what is left there. */
  forgetLetters(): void {
    const blackened = new Set(this.appliedRedactsData.map(({ pageId }) => pageId));
    const needed = new Set(
      this.pdfPages.flatMap((page) => (page.source && blackened.has(page.GetId()) ? keyOf(page.source) : [])),
    );
    for (const oldest of this.letters.keys()) {
      if (this.letters.size <= mostPages) return;
      if (!needed.has(oldest)) this.letters.delete(oldest);
    }
  },
  lettersOf(page: number): PageLetters | null {
    const source = this.pdfPages[page]?.source;
    return (source && this.letters.get(keyOf(source))) ?? null;
  },

  /** Whether a point lies on the text of a page, or as near to it as it takes. */
  isOnPageText(x: number, y: number, page: number, pixels = mouseReach): boolean {
    const letters = this.lettersOf(page);
    const reach = this.DrawingDocument?.GetMMPerDot(pixels) ?? 0;
    return letters !== null && PdfSelection.isText(letters, toPoints(x), toPoints(y), toPoints(reach));
  },

  /** A press begins to select text, a double one selects a word; false where it means something else. */
  pressPageText({ ClickCount, isFinger, Button }: CMouseEventHandler, x: number, y: number, page: number): boolean {
    const letters = this.lettersOf(page);
    const isWord = ClickCount > 1;
    if (!letters || (isFinger && !isWord) || Button === g_mouse_button_right) return false;
    const hasDrawings = this.pdfPages[page]!.cSld.spTree.length > 0;
    const reach = isFinger ? fingerReach : isWord ? mouseReach : hasDrawings ? dragReach : Number.MAX_SAFE_INTEGER;
    if (!this.isOnPageText(x, y, page, reach)) return false;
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
    this.UpdateSelection();
  },

  // What the editor asks of a selection

  leaveText(): void {
    this.selection.clear();
    base.leaveText.call(this);
  },
  /** Whoever scrolls on keeps what is selected. */
  GoToPage(page: number): number | undefined {
    if (this.selection.isEmpty || !this.pdfPages[page]) return base.GoToPage.call(this, page);
    this.CurPage = page;
    this.DrawingDocument?.SetCurrentPage(page);
    return page;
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
    return this.selection.isEmpty ? base.GetSelectedText.apply(this, options) : this.textOfSelection(this.selection);
  },
  textOfSelection(selection: PdfSelection<CPDFPage>): string {
    return selection.getText((page) => {
      // What is blacked out is not there any more.
      const black = this.blackRectsOf(page);
      return black.length ? (place) => black.some((area) => overlaps(area, place)) : null;
    });
  },
  /** The selected pages whose text nobody has read yet. */
  unreadPages(selection: PdfSelection<CPDFPage>): number[] {
    const [first, last] = selection.pages ?? [0, -1];
    return Array.from({ length: last - first + 1 }, (_, place) => first + place).filter(
      (page) => this.textOf(page) === null || (this.blackRectsOf(page).length > 0 && !this.lettersOf(page)),
    );
  },
  /** Reads what is selected, page by page: others are painted meanwhile. */
  async readSelection(selection: PdfSelection<CPDFPage>): Promise<string> {
    for (const page of this.unreadPages(selection)) {
      const source = this.pdfPages[page]?.source;
      if (!source) continue;
      await this.getPageText(source);
      if (this.blackRectsOf(page).length) await this.readLetters(source).catch(() => undefined);
    }
    return this.textOfSelection(selection);
  },
  /** Reads where all that is selected stands. */
  async readSelectedLetters(): Promise<void> {
    const [first, last] = this.selection.pages ?? [0, -1];
    for (const { source } of this.pdfPages.slice(first, last + 1))
      if (source && !this.letters.get(keyOf(source))) await this.readLetters(source).catch(() => undefined);
  },
  rectsOfSelection(page: number): { X: number; Y: number; W: number; H: number; Page: number }[] {
    return this.selection.getRects(page).map((rect) => {
      const [X, Y, right, bottom] = rect.map((side) => side * g_dKoef_pt_to_mm) as unknown as PdfRect;
      return { X, Y, W: right - X, H: bottom - Y, Page: page };
    });
  },
  /** Of the pages that were seen lately. */
  GetSelectionBounds(): SelectionBounds | null {
    const [first, last] = this.selection.pages ?? [0, -1];
    let [Start, End]: (SelectionBounds['Start'] | undefined)[] = [];
    for (let page = first; page <= last && !Start; page++) Start = this.rectsOfSelection(page)[0];
    for (let page = last; page >= first && !End; page--) End = this.rectsOfSelection(page).at(-1);
    return Start && End ? { Start, End, Direction: 1 } : base.GetSelectionBounds.call(this);
  },
  isTextSelectedAt(x: number, y: number, page: number): boolean {
    const isIn = this.rectsOfSelection(page).some(({ X, Y, W, H }) => x >= X && x <= X + W && y >= Y && y <= Y + H);
    return isIn || base.isTextSelectedAt.call(this, x, y, page);
  },
  startSelectionAt(x: number, y: number, page: number): void {
    if (!this.targetContent && this.lettersOf(page)) this.selection.start(page, toPoints(x), toPoints(y));
    else base.startSelectionAt.call(this, x, y, page);
  },
  DrawSelectionOnPage(page: number): void {
    base.DrawSelectionOnPage.call(this, page);
    for (const { X, Y, W, H } of this.rectsOfSelection(page)) this.DrawingDocument?.AddPageSelection(page, X, Y, W, H);
  },
  /** All text of the file. Where a drawing is selected, or the page has nothing else, all drawings of the page. */
  SelectAll(): void {
    const page = this.pdfPages[this.CurPage];
    const hasText = Boolean(this.textOf(this.CurPage)?.trim());
    const areDrawingsMeant = page?.graphicObjects.hasDrawings() || (page?.cSld.spTree.length && !hasText);
    if (this.targetContent || !page || areDrawingsMeant) {
      base.SelectAll.call(this);
      return;
    }
    const update = (): void => {
      this.UpdateSelection();
      this.UpdateInterface();
    };
    this.selection.selectAll();
    update();
    void this.readSelection(this.selection).then((text) => {
      // Pictures of pages have none.
      if (this.selection.isEmpty || text.trim()) return;
      this.selection.clear();
      update();
    });
  },
});
