import { Range } from '../base/Range.ts';
import { make } from './make.ts';
import type { WorkbookView } from './WorkbookView.ts';

const inputStyle =
  'position:absolute;display:none;box-sizing:border-box;border:2px solid #2a6fdb;padding:0 2px;margin:0;resize:none;' +
  'overflow:hidden;outline:none;background:#fff;color:#000;font-family:Carlito,Calibri,Arial,sans-serif;white-space:pre';

/** What is typed into a cell, in the cell itself and in the line above the sheet. */
export class CellEditor {
  private readonly name: HTMLElement;
  private readonly line: HTMLInputElement;
  private input!: HTMLTextAreaElement;
  private cell: Range | null = null;

  constructor(
    parent: HTMLElement,
    private readonly view: WorkbookView,
  ) {
    const bar = make(
      'div',
      'display:flex;flex:none;height:28px;border-bottom:1px solid #c8c8c8;background:#fff',
      parent,
    );
    const cellStyle = 'width:72px;border-right:1px solid #c8c8c8;font:13px/28px Arial,sans-serif;text-align:center';
    this.name = make('div', `${cellStyle};color:#444`, bar);
    this.line = make('input', 'flex:1;border:0;outline:none;padding:0 8px;font:13px Arial,sans-serif;min-width:0', bar);
    this.line.spellcheck = false;
    this.line.setAttribute('aria-label', 'Cell value');
    this.line.addEventListener('focus', () => {
      if (this.view.canEdit) this.cell = this.view.activeCell;
      else this.line.blur();
    });
    this.line.addEventListener('keydown', (event) => this.onInputKey(event, this.line));
    this.line.addEventListener('blur', () => this.close(true));
  }

  /** The input within the sheet. */
  attach(grid: HTMLElement): void {
    this.input = make('textarea', inputStyle, grid);
    this.input.rows = 1;
    this.input.spellcheck = false;
    this.input.addEventListener('keydown', (event) => this.onInputKey(event, this.input));
    this.input.addEventListener('input', () => {
      this.line.value = this.input.value;
      this.place();
    });
    this.input.addEventListener('blur', () => this.close(true));
  }

  /** Shows the name and the content of the active cell above the sheet. */
  showValue(): void {
    const { sheet } = this.view;
    if (!sheet) return;
    const { r1, c1 } = this.view.activeCell;
    this.name.textContent = new Range(c1, r1, c1, r1).getName();
    if (document.activeElement !== this.line) this.line.value = this.valueOf(r1, c1);
  }

  private valueOf(row: number, column: number): string {
    let value = '';
    this.view.sheet?._getCellNoEmpty(row, column, (cell) => {
      value = cell?.getValueForEdit() ?? '';
    });
    return value;
  }

  open(text?: string): void {
    if (!this.view.canEdit || !this.view.sheet) return;
    this.cell = this.view.activeCell;
    this.input.value = text ?? this.valueOf(this.cell.r1, this.cell.c1);
    this.line.value = this.input.value;
    this.input.style.display = 'block';
    this.place();
    this.input.focus({ preventScroll: true });
    this.input.setSelectionRange(this.input.value.length, this.input.value.length);
  }

  /** Keeps the input over its cell. */
  place(): void {
    const box = this.cell && this.input.style.display !== 'none' ? this.view.boxInView(this.cell) : null;
    if (!box) return;
    const { style } = this.input;
    const size = Math.max(12, Math.round((this.view.zoomPercent / 100) * 14.7));
    Object.assign(style, {
      left: `${box.x - 1}px`,
      top: `${box.y - 1}px`,
      fontSize: `${size}px`,
      width: '0',
      height: '0',
    });
    style.width = `${Math.max(box.w + 1, this.input.scrollWidth + 8)}px`;
    style.height = `${Math.max(box.h + 1, this.input.scrollHeight + 4)}px`;
  }

  /** Ends typing; answers whether something was typed. */
  close(isKept: boolean): boolean {
    const { cell, view } = this;
    if (!cell) return false;
    this.cell = null;
    const value = this.line.value;
    this.input.style.display = 'none';
    const isChanged = isKept && value !== this.valueOf(cell.r1, cell.c1);
    if (isChanged) view.edit(() => view.sheet?._getCell(cell.r1, cell.c1, (record) => record.setValue(value)));
    else view.requestPaint();
    this.showValue();
    return isChanged;
  }

  private onInputKey(event: KeyboardEvent, source: HTMLInputElement | HTMLTextAreaElement): void {
    event.stopPropagation();
    if (event.isComposing) return;
    if (source === this.line) this.input.value = this.line.value;
    const isBreak = event.key === 'Enter' && event.altKey;
    if (event.key === 'Escape') this.close(false);
    else if (event.key === 'Enter' && !isBreak) {
      this.close(true);
      this.view.move(event.shiftKey ? -1 : 1, 0);
    } else if (event.key === 'Tab') {
      this.close(true);
      this.view.move(0, event.shiftKey ? -1 : 1);
    } else return;
    event.preventDefault();
    this.view.focus();
  }

  /** Keys that are pressed while the sheet has the focus. */
  onGridKey(event: KeyboardEvent): void {
    const { view } = this;
    const { key, shiftKey } = event;
    const isCommand = event.ctrlKey || event.metaKey;
    const moves: Readonly<Record<string, readonly [number, number]>> = {
      ArrowUp: [-1, 0],
      ArrowDown: [1, 0],
      ArrowLeft: [0, -1],
      ArrowRight: [0, 1],
      PageUp: [-25, 0],
      PageDown: [25, 0],
      Tab: [0, shiftKey ? -1 : 1],
      Enter: [shiftKey ? -1 : 1, 0],
    };
    const move = moves[key];
    if (move) view.move(...move, shiftKey && key !== 'Tab' && key !== 'Enter');
    else if (key === 'F2') this.open();
    else if (key === 'Home') {
      const row = isCommand ? 0 : view.activeCell.r1;
      const target = new Range(0, row, 0, row);
      view.select(target, shiftKey);
      view.reveal(target);
    } else if (key === 'Delete' || key === 'Backspace') this.clear();
    else if (key.length === 1 && !isCommand && !event.altKey) this.open(key);
    else return;
    event.preventDefault();
  }

  /** Takes the content of the selected cells away; their formats stay. */
  clear(): void {
    const { sheet, canEdit } = this.view;
    if (!sheet || !canEdit) return;
    this.view.edit(() => {
      for (const { r1, c1, r2, c2 } of sheet.selectionRange.ranges)
        sheet.getRange3(r1, c1, r2, c2)._foreachNoEmpty((cell) => {
          cell.setValue('');
        });
    });
  }
}
