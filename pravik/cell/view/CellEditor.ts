import { waitingField } from '../../common/view/input/keyboardElements.ts';
import { Range } from '../base/Range.ts';
import { g_oRangeCache } from '../base/rangeCache.ts';
import { make } from './make.ts';
import { onSheetKey } from './sheetKeys.ts';
import type { WorkbookView } from './WorkbookView.ts';

const inputStyle =
  'position:absolute;display:none;box-sizing:border-box;border:2px solid #2a6fdb;padding:0 2px;margin:0;resize:none;' +
  'overflow:hidden;outline:none;background:#fff;color:#000;font-family:Carlito,Calibri,Arial,sans-serif;white-space:pre';
const barStyle = 'display:flex;flex:none;height:28px;border-bottom:1px solid #c8c8c8;background:#fff';
const fieldStyle = 'border:0;outline:none;margin:0;background:#fff;color:#222';

/** Telephones enlarge the page for a field with smaller letters. */
const smallestForFingers = 16;
const isFinger = (): boolean => matchMedia('(pointer: coarse)').matches;

/** What a formula has before a place where a reference can stand. */
const beforeReference = /[=(,;:+\-*/^&<>]\s*$/;

/** What is typed into a cell, in the cell itself and in the line above the sheet. */
export class CellEditor {
  private readonly name: HTMLInputElement;
  private readonly line: HTMLTextAreaElement;
  private input!: HTMLTextAreaElement;
  private cell: Range | null = null;
  /** The typing replaces what the cell had: arrows end it. */
  private isReplacing = false;
  /** The reference that a click on cells put into the formula last. */
  private reference = { start: -1, end: -1 };
  /** What the cell could not take. It stays here to be put right. */
  private refused: string | null = null;

  constructor(
    parent: HTMLElement,
    private readonly view: WorkbookView,
  ) {
    const bar = make('div', barStyle, parent);
    const nameStyle =
      'width:80px;border-right:1px solid #c8c8c8;font:13px Arial,sans-serif;text-align:center;padding:0';
    this.name = make('input', `${fieldStyle};${nameStyle};flex:none`, bar);
    this.name.spellcheck = false;
    this.name.setAttribute('aria-label', 'Cell');
    this.name.addEventListener('focus', () => this.name.select());
    this.name.addEventListener('blur', () => this.showValue());
    this.name.addEventListener('keydown', (event) => this.onNameKey(event));
    const lineStyle =
      'flex:1;min-width:0;padding:6px 8px 0;font:13px/18px Arial,sans-serif;resize:none;overflow:hidden';
    this.line = make('textarea', `${fieldStyle};${lineStyle}`, bar);
    this.line.rows = 1;
    if (isFinger()) for (const field of [this.name, this.line]) field.style.fontSize = `${smallestForFingers}px`;
    this.line.spellcheck = false;
    this.line.setAttribute('aria-label', 'Cell value');
    this.line.addEventListener('focus', () => {
      if (!this.view.canEdit) this.line.blur();
      else this.cell ??= this.view.activeCell;
    });
    this.line.addEventListener('keydown', (event) => this.onInputKey(event, this.line));
    this.line.addEventListener('blur', () => this.onBlur());
    this.listenForLineBreaks(this.line);
  }

  /** The input within the sheet. */
  attach(grid: HTMLElement): void {
    this.input = make('textarea', inputStyle, grid);
    this.input.rows = 1;
    this.input.spellcheck = false;
    this.input.setAttribute('aria-label', 'Cell value');
    this.input.addEventListener('keydown', (event) => this.onInputKey(event, this.input));
    this.input.addEventListener('compositionstart', () => this.begin());
    this.input.addEventListener('input', () => {
      this.begin();
      this.onInput(this.input);
    });
    this.input.addEventListener('blur', () => this.onBlur());
    this.listenForLineBreaks(this.input);
  }

  /** Some keyboards of telephones type a line break where others press Enter. */
  private listenForLineBreaks(field: HTMLTextAreaElement): void {
    field.setAttribute('enterkeyhint', 'next');
    field.addEventListener('input', (event) => {
      const { inputType } = event as InputEvent;
      if (inputType !== 'insertLineBreak' && inputType !== 'insertParagraph') return;
      const caret = field.selectionStart;
      field.setRangeText('', caret - 1, caret, 'end');
      this.onInput(field);
      this.goOn(1, 0);
    });
  }

  /**
   * Ends typing and goes to the next cell. On a telephone the typing goes on there, or the keyboard would go and come for
   * each cell.
   */
  private goOn(rows: number, columns: number): void {
    const isOpenNext = isFinger();
    if (!this.close(true, isOpenNext)) return;
    this.view.step(rows, columns);
    if (!isOpenNext) {
      this.view.focus();
      return;
    }
    this.open();
    this.isReplacing = true;
    this.input.select();
  }

  private onBlur(): void {
    if (this.line.value !== this.refused) this.close(true);
  }

  /** Goes on with an open typing. Answers whether there is one. */
  focus(): boolean {
    if (this.cell) (this.input.style.display === 'none' ? this.line : this.input).focus({ preventScroll: true });
    return this.cell !== null;
  }

  private onInput(source: HTMLTextAreaElement): void {
    if (source !== this.input) return;
    this.line.value = source.value;
    this.place();
  }

  /** Whether an event is the typing's own. */
  owns(target: EventTarget | null): boolean {
    return target === this.input;
  }

  private onNameKey(event: KeyboardEvent): void {
    event.stopPropagation();
    if (event.key !== 'Enter' && event.key !== 'Escape') return;
    event.preventDefault();
    const range = event.key === 'Enter' ? g_oRangeCache.getKweRange(this.name.value.trim().toUpperCase()) : null;
    this.view.focus();
    if (!range) return;
    this.view.select(range);
    this.view.reveal(range);
  }

  /** Shows the name and the content of the active cell above the sheet. */
  showValue(): void {
    const { sheet } = this.view;
    if (!sheet) return;
    if (this.isWaiting) this.place();
    const { r1, c1 } = this.view.activeCell;
    if (document.activeElement !== this.name) this.name.value = new Range(c1, r1, c1, r1).getName();
    if (document.activeElement !== this.line && !this.cell) this.line.value = this.valueOf(r1, c1);
  }

  private valueOf(row: number, column: number): string {
    let value = '';
    this.view.sheet?._getCellNoEmpty(row, column, (cell) => {
      value = cell?.getValueForEdit() ?? '';
    });
    // Fields know one kind of line break.
    return value.replace(/\r\n?/g, '\n');
  }

  /**
   * Input methods, dictation and signs of two keys need a field before the first letter: one waits over the active cell,
   * unseen. On a telephone it would call the keyboard.
   */
  wait(): void {
    if (isFinger() || this.cell || !this.view.canEdit || !this.view.sheet) return;
    this.input.value = '';
    this.input.setAttribute(waitingField, '');
    Object.assign(this.input.style, { display: 'block', opacity: '0', pointerEvents: 'none' });
    this.place();
    this.input.focus({ preventScroll: true });
  }

  private get isWaiting(): boolean {
    return this.input.hasAttribute(waitingField);
  }

  private show(): void {
    this.input.removeAttribute(waitingField);
    Object.assign(this.input.style, { display: 'block', opacity: '', pointerEvents: '' });
  }

  /** The first letter has come into the field that waited. */
  private begin(): void {
    if (!this.isWaiting) return;
    if (!this.view.mayType()) {
      this.input.value = '';
      return;
    }
    this.cell = this.view.activeCell;
    this.refused = null;
    this.isReplacing = true;
    this.view.reveal(this.cell);
    this.show();
    this.onInput(this.input);
  }

  open(text?: string): void {
    if (!this.view.canEdit || !this.view.sheet || !this.view.mayType()) return;
    this.cell = this.view.activeCell;
    this.refused = null;
    this.isReplacing = text !== undefined;
    this.view.reveal(this.cell);
    this.input.value = text ?? this.valueOf(this.cell.r1, this.cell.c1);
    this.line.value = this.input.value;
    this.show();
    this.place();
    this.input.focus({ preventScroll: true });
    this.input.setSelectionRange(this.input.value.length, this.input.value.length);
  }

  /** The view has another size: a keyboard may have come up. The cell that is typed into stays in sight. */
  onResize(): void {
    if (!this.cell) return;
    this.view.reveal(this.cell);
    this.place();
  }

  /** Keeps the input over its cell. */
  place(): void {
    const cell = this.cell ?? (this.isWaiting ? this.view.activeCell : null);
    const box = cell && this.input.style.display !== 'none' ? this.view.boxInView(cell) : null;
    if (!box) return;
    const { style } = this.input;
    const size = Math.max(isFinger() ? smallestForFingers : 12, Math.round((this.view.zoomPercent / 100) * 14.7));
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

  /** Whether something is typed that the cell does not have yet. */
  get isChanged(): boolean {
    const { cell } = this;
    return cell !== null && this.line.value !== this.valueOf(cell.r1, cell.c1);
  }

  /** Puts what is typed so far into the cell, and leaves the typing open. A formula may not be finished. */
  give(): void {
    const { cell, view } = this;
    const { value } = this.line;
    if (!cell || !this.isChanged) return;
    const formula = view.sheet
      ?.getRange3(cell.r1, cell.c1, cell.r1, cell.c1)
      .ofFirstCell((one) => one.readFormula(value));
    if (typeof formula !== 'number') view.type(cell, value);
  }

  /** Ends typing, unless the cell can't take what was typed. Answers whether it has ended. */
  close(isKept: boolean, isGoingOn = false): boolean {
    const { cell, view } = this;
    if (!cell) return true;
    const { value } = this.line;
    const isChanged = isKept && value !== this.valueOf(cell.r1, cell.c1);
    this.cell = null;
    const hasEnded = !isChanged || view.type(cell, value);
    this.refused = hasEnded ? null : value;
    if (!hasEnded) {
      this.cell = cell;
      return false;
    }
    // A field that goes loses the keyboard.
    if (!isGoingOn) this.input.style.display = 'none';
    if (!isChanged) view.requestPaint();
    this.line.value = this.valueOf(cell.r1, cell.c1);
    return true;
  }

  // References: while a formula is typed, a click on cells names them in it

  private get formula(): HTMLTextAreaElement | null {
    const field = document.activeElement === this.line ? this.line : this.input;
    return this.cell && field.value.startsWith('=') ? field : null;
  }

  canRefer(): boolean {
    const field = this.formula;
    if (!field) return false;
    const { selectionStart: caret, value } = field;
    return this.reference.end === caret || beforeReference.test(value.slice(0, caret));
  }

  /** Puts a reference at the caret, in place of the one that was put there just before. */
  refer(range: Range): boolean {
    const field = this.formula;
    if (!field || !this.canRefer()) return false;
    const { selectionStart: caret, selectionEnd } = field;
    const start = this.reference.end === caret ? this.reference.start : caret;
    const name = range.getName();
    field.setRangeText(name, start, selectionEnd, 'end');
    this.reference = { start, end: start + name.length };
    this.onInput(field);
    return true;
  }

  private onInputKey(event: KeyboardEvent, source: HTMLTextAreaElement): void {
    if (source === this.input && this.isWaiting) {
      onSheetKey(this.view, event);
      return;
    }
    const { key } = event;
    const isCommand = event.ctrlKey || event.metaKey;
    // The page saves and prints, whatever has the focus.
    if (!isCommand || !['s', 'p'].includes(key.toLowerCase())) event.stopPropagation();
    if (event.isComposing) return;
    this.reference = key === 'Shift' ? this.reference : { start: -1, end: -1 };
    const isArrow = key.startsWith('Arrow') && this.isReplacing && source === this.input && !this.formula;
    if (key === 'Escape') this.close(false);
    else if (key === 'Enter' && (event.altKey || isCommand)) {
      source.setRangeText('\n', source.selectionStart, source.selectionEnd, 'end');
      this.onInput(source);
      event.preventDefault();
      return;
    } else if (key === 'Enter' || key === 'Tab') {
      event.preventDefault();
      const step = event.shiftKey ? -1 : 1;
      this.goOn(key === 'Enter' ? step : 0, key === 'Tab' ? step : 0);
      return;
    } else if (isArrow) {
      event.preventDefault();
      if (!this.close(true)) return;
      this.view.move(
        Number(key === 'ArrowDown') - Number(key === 'ArrowUp'),
        Number(key === 'ArrowRight') - Number(key === 'ArrowLeft'),
      );
    } else return;
    event.preventDefault();
    this.view.focus();
  }

  /** Takes the content of the selected cells away; their formats stay. */
  clear(): void {
    const { sheet, canEdit } = this.view;
    const ranges = sheet?.selectionRange.ranges ?? [];
    if (!sheet || !canEdit || !this.view.allows(sheet.checkContents(ranges))) return;
    this.view.edit(() => {
      for (const { r1, c1, r2, c2 } of ranges) sheet.getRange3(r1, c1, r2, c2).cleanText();
    });
  }
}
