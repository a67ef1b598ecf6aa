import { EDataValidationType } from '../../common/base/codes/binary/spreadsheetRules.ts';
import { translateManager } from '../../common/base/translateManager.ts';
import { type CDataValidation, validationAt } from '../validation/DataValidation.ts';
import { CellNote } from './CellNote.ts';
import { drawButton, type GridMark, buttonSize as size } from './GridMark.ts';
import type { WorkbookView } from './WorkbookView.ts';

/** What helps to fill the active cell: a button that opens its list (of values, or of totals in a table), and a note on what it wants. */
export class EntryHelp implements GridMark {
  private readonly note: CellNote;

  constructor(private readonly view: WorkbookView) {
    this.note = new CellNote(view, '#fffbe0');
  }

  private get validation(): CDataValidation | null {
    const { sheet, canEdit } = this.view;
    if (!sheet || !canEdit) return null;
    const { r1, c1 } = this.view.activeCell;
    return validationAt(sheet, r1, c1);
  }

  /** What there is to know before somebody types into the active cell. */
  get hints(): string[] {
    const { validation, hasList } = this;
    const prompt = validation?.showInputMessage ? [validation.promptTitle, validation.prompt] : [];
    return [hasList ? translateManager.getValue('has a list') : null, ...prompt].filter((hint) => !!hint) as string[];
  }

  private get hasList(): boolean {
    const { validation, view } = this;
    if (validation?.type === EDataValidationType.List) return !validation.showDropDown;
    const { r1, c1 } = view.activeCell;
    return view.canEdit && view.sheet?.getTableOfTotal(r1, c1) !== null;
  }

  /** It stands beside the cell, or at the edge of the view where a joined one reaches beyond that. */
  private get place(): { x: number; y: number } | null {
    const { view } = this;
    const { activeCell, cellArea } = view;
    if (!view.sheet || !this.hasList) return null;
    const box = view.panes().some(({ cells }) => cells.isIntersect(activeCell)) ? view.boxInView(activeCell) : null;
    const right = cellArea.x + cellArea.w - size;
    const bottom = cellArea.y + cellArea.h;
    return box && { x: Math.min(box.x + box.w + 1, right), y: Math.min(box.y + box.h, bottom) - size };
  }

  paint(context: CanvasRenderingContext2D): void {
    this.showNote();
    const { place } = this;
    if (!place) return;
    const { x, y } = place;
    drawButton(context, x, y);
    context.beginPath();
    context.moveTo(x + 5, y + 7);
    context.lineTo(x + 13, y + 7);
    context.lineTo(x + 9, y + 12);
    context.fill();
  }

  private showNote(): void {
    const { validation, note, view } = this;
    if (!validation?.showInputMessage || !(validation.prompt || validation.promptTitle)) note.hide();
    else note.show(view.activeCell, validation, () => [[validation.promptTitle ?? '', validation.prompt ?? '']]);
  }

  /** Opens the list of the active cell, if it has one. */
  open(): boolean {
    const { place } = this;
    const box = place && this.view.boxInView(this.view.activeCell);
    if (box) this.view.openList(box.x, box.y + box.h);
    return box !== null;
  }

  private isAt(x: number, y: number, reach: number): boolean {
    const { place } = this;
    return (
      place !== null &&
      x >= place.x - (reach && 2) &&
      x <= place.x + size + reach &&
      y >= place.y - reach &&
      y <= place.y + size + reach
    );
  }

  press(x: number, y: number, reach: number): boolean {
    return this.isAt(x, y, reach) && this.open();
  }

  /** Who presses the button means a value of the list: what was typed so far need not be one, and goes. */
  endTyping({ clientX, clientY }: MouseEvent, reach: number): void {
    const { editor, grid } = this.view;
    const { left, top } = grid.getBoundingClientRect();
    if (editor.place && !editor.canRefer() && this.isAt(clientX - left, clientY - top, reach)) editor.close(false);
  }
}
