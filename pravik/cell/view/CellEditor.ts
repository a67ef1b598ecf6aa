import { translateManager } from '../../common/base/translateManager.ts';
import { type SheetAction, sheetShortcuts } from '../../common/shortcuts/sheetShortcuts.ts';
import {
  isOfInputMethod,
  isRealKey,
  waitingField,
  withoutOfferedSpace,
} from '../../common/view/input/keyboardElements.ts';
import type { Range } from '../base/Range.ts';
import { toShownReferences } from '../base/referenceStyle.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { partsShown } from '../tables/filterRows.ts';
import { arrowStep } from './arrowStep.ts';
import { setDirection } from './CellBar.ts';
import { completeEntry } from './completeEntry.ts';
import { isFinger } from './fingers.ts';
import { enterArray } from './formulaHelp/enterArray.ts';
import { FormulaTyping, type Pointed } from './formulaHelp/FormulaTyping.ts';
import { isReferencePlace, partsOf, placeOfFunction, type WrittenCall } from './formulaHelp/formulaParts.ts';
import { meantEntry, signed, wideEquals } from './formulaHelp/meantEntry.ts';
import type { ReferenceFrames } from './formulaHelp/ReferenceFrames.ts';
import { LetterLooks, type Letters } from './LetterLooks.ts';
import { make } from './make.ts';
import { placeInput } from './placeInput.ts';
import { onSheetKey, typedSign } from './sheetKeys.ts';
import type { WorkbookView } from './WorkbookView.ts';

const inputStyle =
  'position:absolute;display:none;box-sizing:border-box;border:2px solid #2a6fdb;padding:0 2px;margin:0;resize:none;' +
  'overflow:hidden;outline:none;background:#fff;color:#000;white-space:pre';
/** The second tap of a double one follows that soon. */
const doubleTap = 500;

/** The place in a formula at which a function is to come in, and the one that is there already. */
export interface FunctionPlace {
  readonly sheet: Worksheet;
  readonly cell: Range;
  readonly before: string;
  readonly after: string;
  readonly call: WrittenCall | null;
  /** The formula is being typed. */
  readonly isOpen: boolean;
}

/** What is typed so far, the same with the rest of an entry beside the cell, and that entry. */
export interface Completed {
  readonly typed: string;
  readonly shown: string;
  readonly entry: string;
}

const looks: readonly (SheetAction | undefined)[] = ['Bold', 'Italic', 'Underline', 'Strikeout'];

const isLetter = (event: Event): boolean => {
  const { inputType, isComposing } = event as InputEvent;
  return inputType === 'insertText' && !isComposing;
};

/** What is typed into a cell, in the cell itself and in the line above the sheet. */
export class CellEditor {
  private readonly line: HTMLTextAreaElement;
  private input!: HTMLTextAreaElement;
  private cell: Range | null = null;
  /** The sheet of the cell. Another one may be shown while a formula names cells there. */
  private sheet: Worksheet | null = null;
  /** Arrows lead to other cells, as they do while a new entry is typed, and not through the text. */
  arrowsLead = false;
  private typing!: FormulaTyping;
  private openedAt = Number.NEGATIVE_INFINITY;
  readonly letterLooks: LetterLooks;
  /** What the cell could not take. It stays here to be put right. */
  private refused: string | null = null;
  /** A proposed formula whose cells are still to be chosen: nobody misses it. */
  private begun: string | null = null;
  /** Somebody has asked for a function, in place of typing its name. */
  private isAsked = false;
  /** What the cell had when typing began. */
  private former = '';
  /** What it has now, and who has put that there while the person was typing. */
  private current = '';
  private rival: string | null = null;
  /** What was typed when the cell took that, which may write it otherwise. */
  private given: string | null = null;
  completed: Completed | null = null;

  constructor(
    private readonly root: HTMLElement,
    private readonly view: WorkbookView,
  ) {
    this.letterLooks = new LetterLooks(view, this);
    this.line = view.cellBar.line;
    this.line.addEventListener('focus', () => {
      if (!this.view.canEdit) this.line.blur();
      else if (!this.cell) {
        this.begins();
        this.arrowsLead = false;
        this.input.value = this.line.value = this.valueOf(this.view.activeCell);
        this.line.style.color = '#222';
        this.show();
        this.onInput(this.line);
      }
    });
    this.line.addEventListener('input', (event) => {
      this.complete(this.line, isLetter(event));
      this.onInput(this.line);
    });
    this.line.addEventListener('keydown', (event) => this.onInputKey(event, this.line));
    this.line.addEventListener('blur', (event) => this.onBlur(event));
    this.listenForLineBreaks(this.line);
  }

  /** The input within the sheet. */
  attach(grid: HTMLElement): void {
    this.input = make('textarea', inputStyle, grid);
    this.input.rows = 1;
    this.input.spellcheck = false;
    this.input.setAttribute('aria-label', translateManager.getValue('Cell value'));
    this.input.addEventListener('keydown', (event) => this.onInputKey(event, this.input));
    this.input.addEventListener('compositionstart', () => this.begin());
    // The first tap of two on the active cell opens it. The second would choose a word, which the next letter replaced.
    this.input.addEventListener('mousedown', (event) => {
      if (isFinger() && event.timeStamp - this.openedAt < doubleTap) event.preventDefault();
    });
    this.input.addEventListener('input', (event) => {
      this.begin();
      this.complete(this.input, isLetter(event));
      this.onInput(this.input);
    });
    this.input.addEventListener('blur', (event) => this.onBlur(event));
    // Buttons show how the letters look that they are about to change.
    for (const field of [this.input, this.line])
      field.addEventListener('select', () => this.view.listener.onSelection());
    this.listenForLineBreaks(this.input);
    grid.addEventListener('pointerdown', () => this.letterLooks.forgetLetters());
    this.typing = new FormulaTyping(this.view, this, this.root, [this.input, this.line]);
    // Tabs of sheets and the like don't end a formula that may name cells there.
    this.root.addEventListener('mousedown', (event) => {
      if (event.target !== this.input && event.target !== this.line && this.canRefer()) event.preventDefault();
    });
  }

  /** The frames around the cells that a formula names. */
  get frames(): ReferenceFrames {
    return this.typing.frames;
  }

  /** The cell that is typed into. */
  get place(): { sheet: Worksheet; cell: Range } | null {
    const { sheet, cell } = this;
    return sheet && cell && { sheet, cell };
  }

  get field(): HTMLTextAreaElement {
    return document.activeElement === this.line ? this.line : this.input;
  }

  /** Puts what is typed into the cell, so that a command can change the letters that are selected. */
  leaveLetters(): void {
    if (this.cell) this.leave(this.field);
  }

  private begins(): void {
    const { view } = this;
    // Of whole columns and other blocks people mean what they see, though a hidden row may be the first.
    if (view.hasSeveralCells) view.isHiddenMeant = false;
    if (view.leaveHidden()) view.showSelection();
    this.letterLooks.forget();
    this.cell = view.activeCell;
    this.isHiddenMeant = view.isHiddenMeant;
    this.sheet = view.sheet;
    this.refused = null;
    this.begun = null;
    this.isAsked = false;
    this.completed = null;
    this.former = this.current = this.valueOf(this.cell);
    this.rival = null;
    this.given = null;
    this.typing.leaveReference();
    // What is there to change the selection goes.
    view.requestPaint();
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
   * Ends typing and goes to the next cell. With a keyboard on the screen the typing goes on there, or that would go and come
   * for each cell.
   */
  private goOn(rows: number, columns: number, isOpenNext = isFinger()): void {
    if (!this.closeAndMove(() => this.view.step(rows, columns), isOpenNext)) return;
    if (!isOpenNext) {
      this.view.focus();
      return;
    }
    this.open();
    this.arrowsLead = true;
    this.input.select();
  }

  /** Ends typing and moves on from there, though others may have hidden the cell meanwhile. Answers whether it has ended. */
  private closeAndMove(move: () => void, isGoingOn = false): boolean {
    const { view } = this;
    const { isHiddenMeant } = view;
    view.isHiddenMeant = true;
    const hasEnded = this.close(true, isGoingOn);
    if (hasEnded) move();
    view.isHiddenMeant &&= isHiddenMeant;
    if (view.leaveHidden()) view.showSelection();
    return hasEnded;
  }

  private onBlur({ relatedTarget, target }: FocusEvent): void {
    const isOwn = relatedTarget === this.input || relatedTarget === this.line;
    if (!isOwn && this.line.value !== this.refused) this.leave(target as HTMLTextAreaElement);
  }

  /** Ends the typing for what may be a command for the selected letters. */
  private leave(field: HTMLTextAreaElement): void {
    const letters = this.letterLooks.selected(field);
    if (this.close(true) && letters) this.letterLooks.keep(letters);
  }

  /** Goes on with an open typing. Answers whether there is one. */
  focus(): boolean {
    if (this.cell) (this.input.style.display === 'none' ? this.line : this.input).focus({ preventScroll: true });
    return this.cell !== null;
  }

  /** Adds the rest of an entry that the cells beside have, selected: the next letter takes its place. */
  private complete(field: HTMLTextAreaElement, isLetterTyped: boolean): void {
    this.completed = null;
    const { cell, sheet } = this;
    const { value: typed, selectionStart: caret } = field;
    // Keyboards on the screen have words of their own.
    if (!cell || !sheet || isFinger() || !isLetterTyped || caret < typed.length) return;
    const entry = completeEntry(sheet, cell, typed);
    if (entry === null) return;
    field.value = typed + entry.slice(typed.length);
    field.setSelectionRange(typed.length, field.value.length);
    this.completed = { typed, shown: field.value, entry };
  }

  onInput(source: HTMLTextAreaElement): void {
    if (source === this.input) this.line.value = source.value;
    else this.input.value = source.value;
    this.follow();
    this.typing.update();
  }

  /** Whether an event is the typing's own. */
  owns(target: EventTarget | null): boolean {
    return target === this.input;
  }

  valueOf({ r1: row, c1: column }: Range): string {
    let value = '';
    (this.sheet ?? this.view.sheet)?._getCellNoEmpty(row, column, (cell) => {
      // What another cell's formula has put there is nobody's to edit.
      const isSpilled = cell && cell.ws.workbook.dependencyFormulas.spillAt(cell) !== null;
      value = isSpilled ? '' : (cell?.getValueForEdit() ?? '');
    });
    // Fields know one kind of line break.
    const text = value.replace(/\r\n?/g, '\n');
    return text.startsWith('=') ? toShownReferences(text, { row, col: column }) : text;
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
    this.follow();
    this.input.focus({ preventScroll: true });
  }

  get isWaiting(): boolean {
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
    this.begins();
    this.arrowsLead = true;
    this.view.reveal(this.view.activeCell);
    this.show();
    this.onInput(this.input);
  }

  open(text?: string): void {
    if (!this.view.mayEdit() || !this.view.sheet || !this.view.mayType()) return;
    this.begins();
    this.openedAt = performance.now();
    this.arrowsLead = text !== undefined;
    this.view.reveal(this.view.activeCell);
    this.input.value = text ?? this.valueOf(this.view.activeCell);
    this.line.value = this.input.value;
    this.line.style.color = '#222';
    this.show();
    this.follow();
    this.input.focus({ preventScroll: true });
    this.input.setSelectionRange(this.input.value.length, this.input.value.length);
    this.complete(this.input, text !== undefined);
    this.line.value = this.input.value;
    if (this.completed) this.follow();
    this.typing.update();
  }

  /** Opens a text as it was typed before a command ended that. Answers whether it is open. */
  openAgain({ text, start, completed }: Letters): boolean {
    const { arrowsLead } = this;
    this.open();
    if (!this.cell) return false;
    this.arrowsLead = arrowsLead;
    this.completed = completed;
    this.input.value = this.begun = this.given = completed?.shown ?? text;
    this.input.setSelectionRange(start, completed?.shown.length ?? start);
    this.onInput(this.input);
    return true;
  }

  /** Begins a formula that has a reference already: cells that are clicked take its place. */
  propose(before: string, cells: string | null, after: string): void {
    const reference = cells ?? '';
    this.open(before + reference + after);
    const end = before.length + reference.length;
    if (!this.cell) return;
    this.isAsked = true;
    if (cells === null) this.begun = before + after;
    this.input.setSelectionRange(end, end);
    this.typing.propose(before.length, end);
    this.typing.update();
  }

  /** Ends the typing for a dialog that goes on with it, and says where it stood. */
  takeOut(): FunctionPlace | null {
    const { sheet, activeCell } = this.view;
    if (!sheet || !this.view.canEdit) return null;
    const { place: open, formula: field } = this;
    const value = field?.value ?? (open ? '' : this.valueOf(activeCell));
    const place = placeOfFunction(value, field?.selectionStart ?? value.length, field?.selectionEnd ?? value.length);
    this.close(false);
    return { ...(open ?? { sheet, cell: activeCell }), ...place, isOpen: open !== null };
  }

  /** Puts text at the caret; without one behind what the active cell has. */
  insert(text: string): void {
    if (!this.cell) this.open();
    if (!this.cell) return;
    const field = document.activeElement === this.line ? this.line : this.input;
    field.setRangeText(text, field.selectionStart, field.selectionEnd, 'end');
    this.onInput(field);
  }

  /** The view has another size: a keyboard may have come up. The cell that is typed into stays in sight. */
  onResize(): void {
    if (!this.cell) return;
    if (this.view.sheet === this.sheet) this.view.reveal(this.cell);
    this.follow();
    this.typing.update();
  }

  /** Another sheet is shown, so that a formula can name its cells: there it is typed in the line. */
  onSheet(): void {
    if (!this.cell) return;
    const isOwn = this.view.sheet === this.sheet;
    const [from, to] = isOwn ? [this.line, this.input] : [this.input, this.line];
    const { selectionStart, selectionEnd } = document.activeElement === to ? to : from;
    if (isOwn) this.show();
    // Its loss of the keyboard ends nothing.
    to.focus({ preventScroll: true });
    if (!isOwn) this.input.style.display = 'none';
    to.setSelectionRange(selectionStart, selectionEnd);
    this.follow();
    this.typing.update();
  }

  /**
   * Others have changed the sheets: what is typed goes on where its cell is now, and means the same cells. Who has typed nothing
   * yet sees what the cell has now. Where that is gone, so is the typing, for another cell may stand in its place: then this
   * answers what was typed, and otherwise null.
   */
  followChanges(
    placeOf: (sheet: Worksheet, cell: Range) => Range | null,
    textOf: (text: string) => string,
    member?: string,
  ): string | null {
    const { cell, sheet, formula } = this;
    if (!cell || !sheet) return null;
    const place = placeOf(sheet, cell);
    const field = formula ?? (document.activeElement === this.line ? this.line : this.input);
    if (!place) {
      const typed = field.value === this.former ? '' : field.value;
      this.close(false);
      return typed;
    }
    this.cell = place;
    const { value, selectionStart, selectionEnd } = field;
    const isUntouched = value === this.former;
    const current = this.valueOf(place);
    // Formulas are written otherwise where the cells that they name have moved.
    const isMoved = current.startsWith('=') && this.current.startsWith('=');
    if (isUntouched) this.rival = null;
    else if (member !== undefined && current !== this.current && !isMoved) this.rival = member;
    if (current !== this.current) this.given = null;
    this.current = current;
    const text = isUntouched ? current : formula ? textOf(value) : value;
    if (isUntouched) this.former = text;
    if (text === value) return null;
    const isWhole = selectionStart === 0 && selectionEnd === value.length;
    const caret = Math.max(0, text.length - value.length + selectionEnd);
    field.value = text;
    field.setSelectionRange(isWhole ? 0 : caret, isWhole ? text.length : caret);
    this.onInput(field);
    return null;
  }

  /** Keeps the input over its cell. */
  follow(): void {
    for (const field of [this.line, this.input]) setDirection(field);
    const cell = this.cell ?? (this.isWaiting ? this.view.activeCell : null);
    if (cell) placeInput(this.input, this.view, cell);
    this.typing.follow();
  }

  /** Whether something is typed that the cell does not have yet. */
  get isChanged(): boolean {
    const { cell } = this;
    const { value } = this.line;
    return cell !== null && value !== this.given && value !== this.valueOf(cell);
  }

  /** What is typed so far, if the cell does not have it yet. */
  get typedText(): string {
    return this.isChanged ? this.line.value : '';
  }

  /** What is typed, as the cell takes it. */
  private kept(typed: string, { r1, c1 }: Range): string {
    if (typed === this.completed?.shown) return this.completed.entry;
    const text = withoutOfferedSpace(typed);
    // 10³ is another number than 103.
    const isText = this.letterLooks.areRaised(typed);
    if (isText && this.sheet?.getCell3(r1, c1).ofFirstCell((cell) => cell.readTyped(text))) return `'${text}`;
    return this.sheet ? meantEntry(this.sheet, text, r1, c1) : text;
  }

  /** Puts what is typed so far into the cell, and leaves the typing open. */
  give(): void {
    this.giveText();
    this.letterLooks.give(this.line.value);
  }

  /** A formula may not be finished. */
  private giveText(): void {
    const { cell, view } = this;
    if (!cell || !this.isChanged || this.rival !== null) return;
    if (view.sheet !== this.sheet) return;
    const value = this.kept(this.line.value, cell);
    const formula = view.sheet
      ?.getRange3(cell.r1, cell.c1, cell.r1, cell.c1)
      .ofFirstCell((one) => one.readFormula(value, this.isAsked));
    if (typeof formula !== 'number' && view.type(cell, value, this.isAsked)) {
      this.given = this.line.value;
      this.begun = null;
    }
    this.current = this.valueOf(cell);
  }

  /** The cell was hidden already when the typing began. */
  private isHiddenMeant = false;
  private isEnding = false;
  /** Others' changes wait while somebody names cells as they were. */
  get isInFormula(): boolean {
    return !this.isEnding && this.formula !== null && this.isChanged;
  }
  /** When the formula ends, they count: its cells may be elsewhere, or closed to this person. */
  private takeNews(): void {
    if (!this.isInFormula) return;
    this.isEnding = true;
    try {
      this.view.listener.takeNews();
    } finally {
      this.isEnding = false;
    }
  }

  /** Ends typing, unless the cell can't take what was typed. Answers whether it has ended. */
  close(isKept: boolean, isGoingOn = false): boolean {
    if (isKept) this.takeNews();
    const { cell } = this;
    const { value } = this.line;
    const isChanged = isKept && cell !== null && value !== this.valueOf(cell) && value !== this.begun;
    const { rival, view } = this;
    const type = (value: string): boolean => cell !== null && view.type(cell, this.kept(value, cell), this.isAsked);
    const put = rival === null ? type : (value: string) => view.listener.typeAfter(rival, () => type(value));
    const typed = this.letterLooks.typed(value);
    const hasEnded = this.end(isChanged ? put : null, isGoingOn);
    if (hasEnded && isKept && typed) this.letterLooks.dress(typed);
    return hasEnded;
  }

  /** Ends typing with a formula for all selected cells. */
  private closeAsArray(): boolean {
    this.takeNews();
    const { cell, view } = this;
    return this.end(cell && ((value) => enterArray(view, cell, view.selectedRange.clone(), this.kept(value, cell))));
  }

  /** Ends typing with the same for all selected cells. */
  private closeForAll(): boolean {
    this.takeNews();
    const { cell, view } = this;
    return this.end(cell && ((value) => view.typeIntoAll(cell, this.kept(value, cell), this.isAsked)));
  }

  private end(put: ((value: string) => boolean) | null, isGoingOn = false): boolean {
    const { cell, sheet, view } = this;
    if (!cell || !sheet) return true;
    const { value } = this.line;
    const isElsewhere = view.sheet !== sheet;
    // Somebody may have removed the sheet meanwhile.
    const isGone = !view.workbook?.aWorksheets.includes(sheet);
    this.cell = null;
    if (isElsewhere && !isGone) view.showSheet(sheet.getIndex(), true);
    const hasEnded = !put || isGone || put(value);
    this.refused = hasEnded ? null : value;
    if (!hasEnded) {
      this.cell = cell;
      this.line.value = value;
      if (isElsewhere) this.onSheet();
      return false;
    }
    if (isElsewhere) view.isHiddenMeant &&= this.isHiddenMeant;
    this.sheet = null;
    this.letterLooks.forget();
    // A field that goes loses the keyboard.
    if (!isGoingOn) this.input.style.display = 'none';
    // Others may have hidden the cell meanwhile.
    if (!put && view.leaveHidden()) view.showSelection();
    if (!put) view.requestPaint();
    view.cellBar.showLine(view.activeCell);
    this.typing.update();
    return true;
  }

  // References: while a formula is typed, a click on cells names them in it

  get formula(): HTMLTextAreaElement | null {
    const field = document.activeElement === this.line || this.input.style.display === 'none' ? this.line : this.input;
    return this.cell && field.value.startsWith('=') ? field : null;
  }

  canRefer(): boolean {
    return this.typing.canRefer() || this.signedField !== null;
  }

  refer(range: Range, isAdding = false, pointed?: Pointed): boolean {
    this.beginFormula();
    return this.typing.refer(range, isAdding, pointed);
  }

  /** Where the cells that were named last begin, for who goes on to name cells up to another one. */
  get referredFrom(): Range | null {
    return this.typing.pointedFrom;
  }

  /** The field with a text that begins with a sign, and in which cells can be named next. */
  private get signedField(): HTMLTextAreaElement | null {
    const field = document.activeElement === this.line ? this.line : this.input;
    const { selectionStart: caret, value } = field;
    const { cell, sheet } = this;
    const isWide = value.startsWith(wideEquals);
    if (!cell || !sheet || caret === 0 || !(isWide || signed.test(value))) return null;
    if (sheet.getCell3(cell.r1, cell.c1).ofFirstCell((one) => one.isTextFormat())) return null;
    const isPlace = isWide
      ? isReferencePlace(partsOf(value), caret)
      : isReferencePlace(partsOf(`=${value}`), caret + 1);
    return isPlace ? field : null;
  }

  /** "+" and a cell begin a formula, as "=" does. */
  private beginFormula(): void {
    const field = this.signedField;
    if (!field) return;
    const { selectionStart: caret, value } = field;
    const replaced = value.startsWith(wideEquals) ? 1 : 0;
    field.setRangeText('=', 0, replaced);
    field.setSelectionRange(caret + 1 - replaced, caret + 1 - replaced);
    this.onInput(field);
  }

  referUpTo(sheet: Worksheet): boolean {
    return this.typing.referUpTo(sheet);
  }

  private onInputKey(event: KeyboardEvent, source: HTMLTextAreaElement): void {
    const { key } = event;
    const isForLooks = looks.includes(sheetShortcuts.getAction(event));
    if (source === this.input && this.isWaiting) {
      if (!isForLooks && !['Shift', 'Control', 'Alt', 'Meta'].includes(key)) this.letterLooks.forgetLetters();
      onSheetKey(this.view, event);
      return;
    }
    const letters = isForLooks ? this.letterLooks.selected(source) : null;
    if (letters) {
      event.preventDefault();
      const areSelected = letters.start < letters.end;
      if (areSelected) {
        this.leave(source);
        this.view.focus();
      }
      // The page answers the key as one for the sheet. Where none are selected the typing goes on, and can still be given up.
      (areSelected ? this.input : this.root).dispatchEvent(new KeyboardEvent(event.type, event));
      return;
    }
    const isCommand = event.ctrlKey || event.metaKey;
    // The page saves and prints, whatever has the focus.
    if (!isCommand || !['s', 'p'].includes(key.toLowerCase())) event.stopPropagation();
    if (event.isComposing) return;
    if (isOfInputMethod(event)) {
      this.typing.leaveReference();
      return;
    }
    const action = sheetShortcuts.getAction(event);
    // A browser would load the page anew, or search in it.
    if (action === 'GoToCell') event.preventDefault();
    const isForFunctions = action === 'InsertFunction';
    if (isForFunctions) this.view.openFunctions();
    // The cells of other sheets can be named, too.
    const isForSheets = (action === 'PreviousSheet' || action === 'NextSheet') && this.typing.canRefer();
    if (isForSheets) this.view.showNextSheet(action === 'NextSheet' ? 1 : -1);
    // The key that begins to edit a cell changes what arrows do while it is edited.
    if (action === 'EditCell') {
      event.preventDefault();
      this.arrowsLead = !this.arrowsLead;
      this.typing.leaveReference();
      return;
    }
    // A dash alone says that there is nothing.
    if (key.startsWith('Arrow') && !event.altKey && this.arrowsLead && source.value !== '-') this.beginFormula();
    if (isForFunctions || isForSheets || this.typing.onKey(event)) {
      event.preventDefault();
      return;
    }
    if (!['Shift', 'Control', 'Alt', 'Meta'].includes(key)) this.typing.leaveReference();
    const sign = typedSign(event);
    if (sign !== key && !isCommand) {
      event.preventDefault();
      this.insert(sign);
      return;
    }
    const arrow = this.arrowsLead && source === this.input && !this.formula && arrowStep(key, this.view.metrics);
    if (key === 'Escape') this.close(false);
    else if (key === 'Enter' && isCommand && event.shiftKey && this.formula) {
      event.preventDefault();
      if (!this.closeAsArray()) return;
    } else if (key === 'Enter' && isCommand && !event.altKey) {
      event.preventDefault();
      if (!(this.view.hasSeveralCells ? this.closeForAll() : this.close(true))) return;
    } else if (key === 'Enter' && event.altKey) {
      source.setRangeText('\n', source.selectionStart, source.selectionEnd, 'end');
      this.onInput(source);
      event.preventDefault();
      return;
    } else if (key === 'Enter' || key === 'Tab') {
      event.preventDefault();
      const step = event.shiftKey ? -1 : 1;
      this.goOn(key === 'Enter' ? step : 0, key === 'Tab' ? step : 0, isFinger() && !isRealKey(event));
      return;
    } else if (arrow) {
      event.preventDefault();
      if (!this.closeAndMove(() => this.view.move(...arrow))) return;
    } else return;
    event.preventDefault();
    this.view.focus();
  }

  /** Takes the content of the selected cells away; their formats stay. */
  clear(): void {
    const { sheet } = this.view;
    if (!sheet || !this.view.mayEdit()) return;
    const parts = sheet.selectionRange.ranges.flatMap((range) => partsShown(sheet, range));
    if (!this.view.allows(sheet.checkContents(parts, true))) return;
    this.view.edit(() => {
      for (const { r1, c1, r2, c2 } of parts) sheet.getRange3(r1, c1, r2, c2).cleanText();
    });
  }
}
