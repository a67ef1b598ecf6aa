import { pointsPerMM } from '#pravik/common/base/units.ts';
import type { kwe_CTextBorder } from '#pravik/word/interface/paragraphRecords.ts';
import { html, type Markup } from '../../../../../common/main/lib/core/markup.ts';
import { tableTexts as t } from './texts.ts';

/** The sides by their letters: those around some cells, and the lines between them. */
export const borderSides = {
  l: 'Left',
  t: 'Top',
  r: 'Right',
  b: 'Bottom',
  c: 'InsideV',
  m: 'InsideH',
} as const;
export type BorderLetter = keyof typeof borderSides;
export const borderLetters = Object.keys(borderSides) as BorderLetter[];

/** Borders that differ are shown so. */
const IndeterminateSize = 2;
const IndeterminateColor = '#b8bdc7';

const pixelsPerPoint = 4 / 3;
/** Thin lines are seen as well. */
export const _BorderPt2Px = (points: number): number => Math.max(1, Math.round(points * pixelsPerPoint));

/** Something in the preview that has a border: a line, or a cell with space around it. */
export class PreviewCell {
  constructor(readonly el: HTMLElement) {}

  setBordersSize(pixels: number): void {
    // Where there is no border, a faint line tells where to press.
    this.el.classList.toggle('on', pixels > 0);
    this.el.style.setProperty('--line', pixels > 0 ? `${pixels}px` : '');
  }

  setBordersColor(color: string): void {
    this.el.style.color = color;
  }
}

/** Paints a border; one of which something is not known differs between the cells. */
export function _UpdateCellBorderSpacing_(BorderParam: kwe_CTextBorder | null | undefined, cell: PreviewCell): void {
  const value = BorderParam?.get_Value() ?? null;
  const size = BorderParam?.get_Size() ?? null;
  const color = BorderParam?.get_Color() ?? null;
  if (value === null || size === null || color === null) {
    cell.setBordersSize(IndeterminateSize);
    cell.setBordersColor(IndeterminateColor);
    return;
  }
  if (value !== 1) {
    cell.setBordersSize(0);
    return;
  }
  cell.setBordersSize(_BorderPt2Px(pointsPerMM * size));
  cell.setBordersColor(`rgb(${[color.r, color.g, color.b].join()})`);
}

export const previewMarkup =
  (): Markup => html`<div class="border-preview of-table" role="group" aria-label="${t.textBorders}">
  ${borderLetters.map((letter) => html`<button type="button" data-side="${letter}" aria-label="${t[`textSide_${letter}`]}"></button>`)}
  <button type="button" class="spaced-cells" aria-label="${t.textCellsBorders}">${[1, 2, 3, 4].map(() => html`<span></span>`)}</button>
</div>`;

/** Shows the borders of some cells. Each line is pressed by itself; cells with space around them are pressed together. */
export class BorderPreview {
  readonly #lines = new Map<BorderLetter, PreviewCell>();
  readonly #cells: PreviewCell[];

  constructor(
    private readonly el: HTMLElement,
    onLine: (letter: BorderLetter) => void,
    onCells: () => void,
  ) {
    for (const letter of borderLetters) {
      const line = el.querySelector<HTMLElement>(`[data-side="${letter}"]`)!;
      line.addEventListener('click', () => onLine(letter));
      this.#lines.set(letter, new PreviewCell(line));
    }
    const cells = el.querySelector<HTMLElement>('.spaced-cells')!;
    cells.addEventListener('click', onCells);
    this.#cells = [...cells.children].map((cell) => new PreviewCell(cell as HTMLElement));
  }

  /** With space between the cells, each has its own border, and the table has one around all of them. */
  show(borderOf: (letter: BorderLetter) => kwe_CTextBorder | undefined, cellBorder: kwe_CTextBorder | null): void {
    this.el.classList.toggle('spaced', cellBorder !== null);
    for (const [letter, line] of this.#lines) _UpdateCellBorderSpacing_(borderOf(letter), line);
    if (cellBorder) for (const cell of this.#cells) _UpdateCellBorderSpacing_(cellBorder, cell);
  }
}
