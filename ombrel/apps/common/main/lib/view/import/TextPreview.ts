import { html } from '../../core/markup.ts';

/** In pixels. */
const rowHeight = 17;
const shownHeight = 108;
const shownRows = 6;
/** In letters. */
const widestColumn = 40;
const mostColumns = 200;

/** Ideographs and their like take the room of two letters. */
const wideLetters = /[\u1100-\u115f\u2e80-\ud7ff\uf900-\uffe6]/g;
const roomOf = (text = ''): number => text.length + (text.slice(0, widestColumn).match(wideLetters)?.length ?? 0);

/** The first rows of a text in their columns. Only those in view exist as elements. */
export class TextPreview {
  private readonly inner = document.createElement('div');
  private readonly block = document.createElement('div');
  private data: readonly (readonly string[])[] = [];
  private widths: readonly number[] = [];

  constructor(private readonly el: HTMLElement) {
    this.inner.className = 'preview-inner';
    this.block.className = 'preview-block';
    this.block.style.height = `${shownHeight}px`;
    this.inner.append(this.block);
    el.append(this.inner);
    el.addEventListener('scroll', () => this.draw());
  }

  /** Shows other rows, from the first one on. Without any, what was there stays. */
  previewCallback(rows: readonly (readonly string[])[]): void {
    if (rows.length === 0) return;
    this.data = rows;
    this.widths = Array.from(
      { length: Math.min(mostColumns, Math.max(...rows.map(({ length }) => length))) },
      (_, at) => Math.min(widestColumn, Math.max(1, ...rows.map((row) => roomOf(row[at])))),
    );
    this.inner.style.height = `${rows.length * rowHeight}px`;
    this.el.scrollTop = 0;
    this.draw();
  }

  private draw(): void {
    const { length } = this.data;
    const offset = this.el.scrollTop;
    let start = Math.round(offset / rowHeight);
    let top = offset;
    if (start + shownRows > length) {
      start = Math.max(0, length - shownRows);
      top = start * rowHeight;
    }
    this.block.style.top = `${top}px`;
    this.previewDataBlock(this.data.slice(start, start + shownRows));
  }

  private previewDataBlock(rows: readonly (readonly string[])[]): void {
    this.block.style.gridTemplateColumns = this.widths.map((width) => `calc(${width}ch + 13px)`).join(' ');
    this.block.innerHTML =
      html`${rows.map((row) => this.widths.map((_, at) => html`<span>${row[at]?.slice(0, 100)}</span>`))}`.text;
  }
}
