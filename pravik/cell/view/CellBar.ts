import { g_R1C1Mode } from '../../common/base/globals.ts';
import { translateManager } from '../../common/base/translateManager.ts';
import { isOfInputMethod } from '../../common/view/input/keyboardElements.ts';
import { FixedBound, Range } from '../base/Range.ts';
import { referenceName, toShownReferences } from '../base/referenceStyle.ts';
import { nameOfCells } from '../names/definedNames.ts';
import { formulaEngine } from '../sheet/cells/formulaServices.ts';
import { isFinger, smallestForFingers } from './fingers.ts';
import { make } from './make.ts';
import type { WorkbookView } from './WorkbookView.ts';

const barStyle =
  'position:relative;display:flex;flex:none;min-height:28px;border-bottom:1px solid #c8c8c8;background:#fff';
const fieldStyle = 'border:0;outline:none;margin:0;background:#fff;color:#222';

const lineStyle = {
  ...{ position: 'static', height: '1lh', margin: '5px 8px', padding: '0' },
  ...{ overflow: 'hidden', whiteSpace: 'pre', boxShadow: 'none' },
};
/** The line over the sheet, as high as a long text needs. */
const wholeLineStyle = {
  ...{ position: 'absolute', inset: '0 0 auto', margin: '0', padding: '5px 8px' },
  ...{ overflow: 'auto', whiteSpace: 'pre-wrap', boxShadow: '0 2px 6px rgba(0,0,0,.25)', zIndex: '2' },
};
/** So much of the page it may take. */
const mostOfPage = 0.4;

/** Text runs as its first letter does; a formula from left to right, whatever sheets it names. */
export function setDirection(field: HTMLTextAreaElement): void {
  field.dir = /^\{?=/.test(field.value) ? 'ltr' : 'auto';
}

/** The bar above the sheet: what the selected cells are called, and what the active one holds. */
export class CellBar {
  private readonly name: HTMLInputElement;
  readonly line: HTMLTextAreaElement;
  private functionButton!: HTMLButtonElement;
  private isLineWhole = false;

  constructor(
    private readonly root: HTMLElement,
    private readonly view: WorkbookView,
  ) {
    const bar = make('div', barStyle, root);
    const nameStyle =
      'width:max(80px,7ch);border-right:1px solid #c8c8c8;font:13px Arial,sans-serif;text-align:center;padding:0';
    this.name = make('input', `${fieldStyle};${nameStyle};flex:none`, bar);
    this.name.spellcheck = false;
    this.name.setAttribute('aria-label', translateManager.getValue('Cell'));
    this.name.addEventListener('focus', () => this.name.select());
    this.name.addEventListener('blur', () => this.showValue());
    this.name.addEventListener('keydown', (event) => this.onNameKey(event));
    this.addFunctionButton(bar);
    this.line = make('textarea', `${fieldStyle};flex:1;min-width:0;font:13px/18px Arial,sans-serif;resize:none`, bar);
    this.showWholeLine(false);
    // Who types sees all in the cell.
    this.line.addEventListener('click', () => this.line.readOnly && this.showWholeLine(!this.isLineWhole));
    this.line.rows = 1;
    if (isFinger()) for (const field of [this.name, this.line]) field.style.fontSize = `${smallestForFingers}px`;
    this.line.spellcheck = false;
    this.line.setAttribute('aria-label', translateManager.getValue('Cell value'));
  }

  private addFunctionButton(bar: HTMLElement): void {
    const style =
      'flex:none;min-width:34px;border:0;border-right:1px solid #c8c8c8;padding:0;background:#fff;color:#444';
    this.functionButton = make('button', `${style};font:italic 15px Georgia,serif`, bar);
    this.functionButton.type = 'button';
    this.functionButton.textContent = 'fx';
    this.functionButton.setAttribute('aria-label', translateManager.getValue('Insert function'));
    this.functionButton.addEventListener('mousedown', (event) => event.preventDefault());
    this.functionButton.addEventListener('click', () => this.view.openFunctions());
  }

  /** Asks for the cell to go to, by its place or its name. */
  enterName(): void {
    this.name.focus();
  }

  private onNameKey(event: KeyboardEvent): void {
    event.stopPropagation();
    if (isOfInputMethod(event) || (event.key !== 'Enter' && event.key !== 'Escape')) return;
    event.preventDefault();
    const text = event.key === 'Enter' ? this.name.value.trim() : '';
    this.view.focus();
    if (text) this.view.goToOrName(text);
  }

  /** What the selected cells are called, or where the active one stands. */
  private nameOfSelection(): string {
    const { activeCell, sheet, selectedRange } = this.view;
    const { r1: row, c1: col } = activeCell;
    const cell = new Range(col, row, col, row);
    if (g_R1C1Mode) cell.fixed = FixedBound.all;
    return (sheet && nameOfCells(sheet, selectedRange)) ?? referenceName(cell, { row, col });
  }

  /** Shows the name and the content of the active cell above the sheet. */
  showValue(): void {
    const { sheet } = this.view;
    if (!sheet) return;
    this.functionButton.style.display = this.view.canEdit ? '' : 'none';
    this.line.readOnly = !this.view.canEdit;
    const { activeCell } = this.view;
    if (document.activeElement !== this.name) this.name.value = this.nameOfSelection();
    if (!this.view.editor.place) this.showLine(activeCell);
  }

  /** Who only reads opens the line to see a text that is longer than the line and its cell. */
  private showWholeLine(isWhole: boolean): void {
    this.isLineWhole = isWhole;
    const { line } = this;
    Object.assign(line.style, isWhole ? wholeLineStyle : lineStyle);
    if (isWhole) line.style.left = `${this.name.offsetWidth}px`;
    if (isWhole) line.style.height = `${Math.min(line.scrollHeight, this.root.clientHeight * mostOfPage)}px`;
    else line.scrollTop = 0;
  }

  /** A formula that fills several cells stands in braces; where it only comes over from another cell, it is grey. */
  showLine(cell: Range): void {
    const { editor, sheet } = this.view;
    const spilled = this.spillOf(cell);
    const array = sheet?.getArrayFormulas().find(({ ref }) => ref.contains(cell.c1, cell.r1));
    const formula = array ? editor.valueOf(array.ref) : '';
    const value = formula.startsWith('=') ? `{${formula}}` : spilled || editor.valueOf(cell);
    if (this.isLineWhole && value !== this.line.value) this.showWholeLine(false);
    this.line.value = value;
    setDirection(this.line);
    this.line.style.color = spilled ? '#999' : '#222';
  }

  /** The formula of another cell that fills this one, too. */
  private spillOf({ r1, c1 }: Range): string {
    let formula: string | null | undefined;
    const { sheet } = this.view;
    sheet?._getCellNoEmpty(r1, c1, (cell) => {
      formula = cell && sheet.workbook.dependencyFormulas.spillAt(cell)?.getFormula();
    });
    if (!formula) return '';
    return toShownReferences(`=${formulaEngine.show?.(formula, sheet!.workbook) ?? formula}`, { row: r1, col: c1 });
  }
}
