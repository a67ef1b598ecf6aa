/*
 * Shows a font's characters in a scrolling grid that draws just the rows in view. A tall, empty
 * element gives the scroll bar its range, and a small page of cells moves along inside it. Font
 * and current symbol live in the shared `symbolState`; the grid reads them but leaves changes to
 * the `choose` callback. So whoever changes the symbol has to call `mark`, `reveal` or `setTable`
 * for it to be seen.
 */
import { consume, Keys } from '../../component/keys.ts';
import { html, type Markup } from '../../core/markup.ts';
import { charactersOf } from './ranges.ts';
import { symbolState } from './symbolState.ts';

/** In pixels. Fingers need larger cells. */
export const isFinger = matchMedia('(pointer: coarse)').matches;
export const CELL_WIDTH = isFinger ? 44 : 31;
export const CELL_HEIGHT = isFinger ? 44 : 33;

/** A character in a cell. Those of the row of recent symbols know their font. */
export function createCell(code?: number, font?: string): Markup {
  // An empty cell fills up the grid behind the last character.
  if (code === undefined) return html`<div class="cell noselect"></div>`;
  const place = symbolState.fonts.findIndex(({ displayValue }) => displayValue === font);
  // The two forms of id keep a recent symbol apart from the same character in the grid, which
  // `mark` finds by `c` and its code. A font that is not in the list gets place 0.
  const id = font === undefined ? `c${code}` : `r_${code}_${Math.max(0, place)}`;
  const look = font !== undefined && html` data-font="${font}" style="font-family: ${symbolState.familyOf(font)}"`;
  return html`<div class="cell noselect" dir="ltr" role="option" id="${id}" data-code="${code}"${look}>${String.fromCodePoint(code)}</div>`;
}

/**
 * How far each key goes, counted in characters. The infinite steps are cut to the first or last
 * character in `onKeyDown`.
 */
const moves: Readonly<Record<number, (columns: number, rows: number) => number>> = {
  [Keys.LEFT]: () => -1,
  [Keys.RIGHT]: () => 1,
  [Keys.UP]: (columns) => -columns,
  [Keys.DOWN]: (columns) => columns,
  [Keys.PAGEUP]: (columns, rows) => -columns * rows,
  [Keys.PAGEDOWN]: (columns, rows) => columns * rows,
  [Keys.HOME]: () => Number.NEGATIVE_INFINITY,
  [Keys.END]: () => Number.POSITIVE_INFINITY,
};

/** All characters of the current font. Only those in view exist as elements. */
export class SymbolGrid {
  private readonly space = document.createElement('div');
  private readonly page = document.createElement('div');
  /**
   * The row that the page was last drawn from; -1 means that it must be drawn anew.
   */
  private firstRow = -1;
  columns = 1;
  rows = 1;

  constructor(
    readonly el: HTMLElement,
    private readonly choose: (code: number) => void,
  ) {
    this.space.className = 'symbol-space';
    this.page.className = 'symbol-page';
    this.space.append(this.page);
    el.append(this.space);
    el.addEventListener('scroll', () => this.draw());
    el.addEventListener('keydown', (event) => this.onKeyDown(event));
  }

  private get characters() {
    const { font } = symbolState;
    return font ? charactersOf(font.face) : null;
  }

  /** Takes the room that there is: whole rows, and at least one. */
  resize(width: number, height: number): void {
    // With cells of 31 by 33, a room of 320 by 200 gives 10 columns and floor(198 / 33) = 6 rows,
    // and the height becomes 198.
    this.columns = Math.max(1, Math.floor(width / CELL_WIDTH));
    this.rows = Math.max(1, Math.floor((height - 2) / CELL_HEIGHT));
    this.el.style.height = `${this.rows * CELL_HEIGHT}px`;
    this.setTable();
  }

  /** Shows the font from a character on, or where it was. Answers how many rows lie above. */
  setTable(start = symbolState.nCurrentSymbol): number {
    const { characters, columns, rows } = this;
    const total = Math.ceil((characters?.count ?? 0) / columns);
    // A character that the font lacks has the index -1, and the table then starts at the top.
    const index = Math.max(0, characters?.getLinearIndexByCode(start) ?? 0);
    // Never scrolls past the last full view: with 100 characters in 10 columns and 4 rows in view,
    // index 95 lies in row 9, but only 10 - 4 = 6 rows are skipped.
    const skipped = Math.max(0, Math.min(total - rows, Math.floor(index / columns)));
    this.space.style.height = `${total * CELL_HEIGHT}px`;
    this.page.style.fontFamily = symbolState.familyOf(symbolState.font?.displayValue ?? '');
    this.el.scrollTop = skipped * CELL_HEIGHT;
    // The first row may be the same as before while font or columns differ; without this `draw`
    // would return early and leave the old cells.
    this.firstRow = -1;
    this.draw();
    return skipped;
  }

  private draw(): void {
    const { characters, columns } = this;
    const first = Math.max(0, Math.floor(this.el.scrollTop / CELL_HEIGHT));
    // Scrolling within one row needs no new cells, as the page already holds one row more than is
    // in view.
    if (!characters || first === this.firstRow) return;
    this.firstRow = first;
    // Between two rows a part of one more is seen.
    const codes = Array.from({ length: (this.rows + 1) * columns }, (_, place) =>
      characters.getCodeByLinearIndex(first * columns + place),
    );
    this.page.style.top = `${first * CELL_HEIGHT}px`;
    this.createTable(codes, columns);
    // The new cells carry no mark yet, so it has to be set again.
    this.mark();
  }

  private createTable(codes: readonly number[], columns: number): void {
    this.page.style.gridTemplateColumns = `repeat(${columns}, 1fr)`;
    this.page.innerHTML = html`${codes.map((code) => createCell(code < 0 ? undefined : code))}`.text;
  }

  /** Marks the current symbol, or nothing. */
  mark(isMarked = this.el.classList.contains('has-choice')): void {
    // The class on the outer element remembers the choice while cells come and go, and it is the
    // default for the next call.
    this.el.classList.toggle('has-choice', isMarked);
    this.page.querySelector('.cell-selected')?.classList.remove('cell-selected');
    if (isMarked) this.page.querySelector(`#c${symbolState.nCurrentSymbol}`)?.classList.add('cell-selected');
  }

  /** Scrolls as little as it takes to see the current symbol. */
  reveal(): void {
    const index = this.characters?.getLinearIndexByCode(symbolState.nCurrentSymbol) ?? -1;
    if (index < 0) return;
    const top = Math.floor(index / this.columns) * CELL_HEIGHT;
    const { el } = this;
    // The least scroll position at which the row is wholly in view: row 9 of 33 pixels with 6 rows
    // in view gives 297 + 33 - 198 = 132.
    const lowest = top + CELL_HEIGHT - this.rows * CELL_HEIGHT;
    if (el.scrollTop > top) el.scrollTop = top;
    else if (el.scrollTop < lowest) el.scrollTop = lowest;
    // Draws at once, so that the symbol's cell exists when this returns and not only after the
    // scroll event.
    this.draw();
  }

  private onKeyDown(event: KeyboardEvent): void {
    // Keys held together with Ctrl, Alt or Meta are left to others.
    const move = event.ctrlKey || event.altKey || event.metaKey ? undefined : moves[event.keyCode];
    const { characters } = this;
    if (!move || !characters) return;
    consume(event);
    const now = Math.max(0, characters.getLinearIndexByCode(symbolState.nCurrentSymbol));
    // Steps beyond either end stop there: from index 3 in 10 columns, up gives -7 and so 0.
    const next = Math.max(0, Math.min(now + move(this.columns, this.rows), characters.count - 1));
    this.choose(characters.getCodeByLinearIndex(next));
  }
}
