import { SpeechWorker } from '../../../common/view/speech/CWorkerSpeech.ts';
import { SpeechWorkerCommands } from '../../../common/view/speech/descriptions.ts';
import { FixedBound, type Range } from '../../base/Range.ts';
import { g_oRangeCache } from '../../base/rangeCache.ts';
import { referenceName, toKeptReferences } from '../../base/referenceStyle.ts';
import { quoted } from '../../calculation/rewriteFormula.ts';
import { formulaEngine } from '../../sheet/cells/formulaServices.ts';
import { findPlace, type LinkPlace } from '../../sheet/links/linkPlace.ts';
import type { Worksheet } from '../../sheet/Worksheet.ts';
import { columnInBrackets } from '../../tables/columnReferences.ts';
import { arrowStep } from '../arrowStep.ts';
import { nextEnd } from '../dataEdges.ts';
import type { WorkbookView } from '../WorkbookView.ts';
import { FormulaColors } from './FormulaColors.ts';
import {
  argumentSeparator,
  callAt,
  columnAt,
  type FormulaPart,
  isReferencePlace,
  partsOf,
  wordAt,
} from './formulaParts.ts';
import { type FunctionHelps, loadFunctionHelp } from './functionHelp.ts';
import { ReferenceFrames, type TypedReference } from './ReferenceFrames.ts';
import { type Choice, TypingHelp } from './TypingHelp.ts';

const colors = ['#2a6fdb', '#c8372b', '#7a3fb8', '#2c8a3d', '#b8860b', '#0e8a94', '#b5307f'] as const;

const leadingKeys = ['Home', 'PageUp', 'PageDown'];

/** How F4 goes on: from cells that follow to fixed ones, then to a fixed row, then to a fixed column. */
const nextFixed: Readonly<Record<number, number | undefined>> = {
  0: FixedBound.all,
  [FixedBound.all]: FixedBound.r1 | FixedBound.r2,
  [FixedBound.r1 | FixedBound.r2]: FixedBound.c1 | FixedBound.c2,
  [FixedBound.c1 | FixedBound.c2]: 0,
};

const placeOf = ({ r1: row, c1: col }: Range): { row: number; col: number } => ({ row, col });

/** The cells between which those lie that were named last. */
export interface Pointed {
  readonly from: Range;
  readonly to: Range;
}

/** The typing that the help belongs to. */
interface Typing {
  /** The field in which a formula is typed; null where none is. */
  readonly formula: HTMLTextAreaElement | null;
  /** The cell that gets it. */
  readonly place: { readonly sheet: Worksheet; readonly cell: Range } | null;
  /** Arrows lead through the cells, and not through the text. */
  readonly arrowsLead: boolean;
  /** The text of a field has changed. */
  onInput(field: HTMLTextAreaElement): void;
}

/** What helps while a formula is typed: references in colours, frames on the sheet, functions to choose from. */
export class FormulaTyping {
  readonly frames: ReferenceFrames;
  private readonly help: TypingHelp;
  private readonly colors: readonly FormulaColors[];
  private helps: FunctionHelps | null = null;
  private parts: readonly FormulaPart[] = [];
  private references: readonly TypedReference[] = [];
  /** The reference that a click on cells put into the formula last. */
  private reference = { start: -1, end: -1 };
  /** Where cells are named on several sheets: the one that is shown, and the one at their other end. */
  private span: readonly [shown: Worksheet, end: Worksheet] | null = null;
  private pointed: Pointed | null = null;
  /** What the help was shown for last. */
  private shown = { value: '', start: 0, end: 0 };
  /** The part of the text that a choice takes the place of. */
  private chosenFor = { start: 0, end: 0 };
  /** The text for which somebody has closed the list. */
  private dismissed: string | null = null;

  constructor(
    private readonly view: WorkbookView,
    private readonly typing: Typing,
    root: HTMLElement,
    fields: readonly HTMLTextAreaElement[],
  ) {
    this.frames = new ReferenceFrames(view, (reference, range) => this.replace(reference, range));
    this.help = new TypingHelp(root, view.grid, { choose: (choice) => this.choose(choice), fix: () => this.fix() });
    this.colors = fields.map((field) => new FormulaColors(field));
    document.addEventListener('selectionchange', () => {
      const field = this.typing.formula;
      if (field && field === document.activeElement && !this.isShown(field)) this.update();
    });
  }

  private isShown({ value, selectionStart, selectionEnd }: HTMLTextAreaElement): boolean {
    const { shown } = this;
    return shown.value === value && shown.start === selectionStart && shown.end === selectionEnd;
  }

  /** The formula, or the place in it, may have changed. */
  update(): void {
    const { formula: field, place } = this.typing;
    this.shown = { value: field?.value ?? '', start: field?.selectionStart ?? 0, end: field?.selectionEnd ?? 0 };
    const isTyped = field !== null && place !== null;
    this.parts = isTyped ? partsOf(field.value) : [];
    this.references = isTyped ? this.readReferences(place.sheet, place.cell) : [];
    const colored = this.references.map(({ part, color }) => ({ start: part.start, end: part.end, color }));
    for (const one of this.colors) one.show(colored);
    this.frames.show(this.references, field?.selectionEnd ?? -1);
    if (isTyped) this.showHelp(field);
    else this.help.hide();
    this.view.placeTabs();
  }

  /** The field has moved. */
  follow(): void {
    for (const one of this.colors) one.follow();
  }

  private readReferences(sheet: Worksheet, cell: Range): TypedReference[] {
    const known = new Map<string, string>();
    return this.parts.flatMap((part) => {
      const isFixed = part.kind === 'name';
      if (!isFixed && part.kind !== 'reference') return [];
      const found = isFixed
        ? this.cellsOfName(part.text, sheet, cell)
        : findPlace(sheet, toKeptReferences(part.text, placeOf(cell)));
      if (!found) return [];
      const key = `${found.sheet.getId()} ${found.range.getName(3)}`;
      const color = known.get(key) ?? colors[known.size % colors.length]!;
      known.set(key, color);
      return { part, sheet: found.sheet, range: found.range, color, isFixed };
    });
  }

  /** What a name or a part of a table stands for. */
  private cellsOfName(text: string, sheet: Worksheet, cell: Range): LinkPlace | null {
    const table = sheet.getTableOfFormula(cell.r1, cell.c1)?.DisplayName ?? null;
    const stored = formulaEngine.read?.(toKeptReferences(text, placeOf(cell)), table);
    const [found] = (typeof stored === 'string' && formulaEngine.findCells?.(stored, sheet, cell.r1, cell.c1)) || [];
    return found ? { sheet: found.ws, range: found.range } : null;
  }

  // The list of words, and the arguments

  private showHelp(field: HTMLTextAreaElement): void {
    const { selectionStart: caret, selectionEnd, value } = field;
    if (!this.helps) {
      void loadFunctionHelp().then(
        (helps) => {
          this.helps = helps;
          this.update();
        },
        // Without connection, formulas are typed without it.
        () => undefined,
      );
      return;
    }
    const isWanted = caret === selectionEnd && value !== this.dismissed;
    const bracket = isWanted ? columnAt(value, caret) : null;
    const columns = bracket ? this.columnsFor(bracket) : [];
    // Without a table's name, it may as well be something else.
    const column = bracket?.table || columns.length > 0 ? bracket : null;
    const word = isWanted && !column ? wordAt(this.parts, caret) : null;
    const choices = word ? this.choicesFor(word.text) : columns;
    this.chosenFor = {
      start: column?.start ?? word?.start ?? caret,
      end: column && value[caret] === ']' ? caret + 1 : caret,
    };
    const call = callAt(this.parts, caret);
    const own = this.view.workbook?.customFunctions?.helps ?? [];
    const help = (call && (this.helps.get(call.name) ?? own.find(({ name }) => name === call.name))) ?? null;
    const canFix = this.view.isTouch && this.touched(caret, selectionEnd).length > 0;
    if (choices.length > 0) this.help.showChoices(field, choices);
    else if (help || canFix)
      this.help.showCall(field, help, call?.argument ?? 0, canFix, this.view.metrics?.isRightToLeft);
    else this.help.hide();
  }

  private choicesFor(typed: string): Choice[] {
    const { place } = this.typing;
    const start = typed.toUpperCase();
    const { dependencyFormulas, aWorksheets, customFunctions } = this.view.workbook!;
    const named = [
      ...dependencyFormulas.defNames.flatMap(({ Name, Hidden, LocalSheetId, Comment }) =>
        Hidden || Name.startsWith('_xl') || (LocalSheetId !== null && LocalSheetId !== place?.sheet.getId())
          ? []
          : { name: Name, text: Comment ?? '', inserted: Name },
      ),
      ...aWorksheets.flatMap(({ TableParts }) =>
        TableParts.flatMap(({ DisplayName: name }) => (name ? { name, text: '', inserted: name } : [])),
      ),
    ].filter(({ name }) => name.toUpperCase().startsWith(start));
    // A name that is there as a whole needs no list.
    if (named.some(({ name }) => name.toUpperCase() === start)) return [];
    const known = [...this.helps!.values(), ...(customFunctions?.helps ?? [])];
    const functions = known.flatMap(({ name, text, args }) =>
      name.startsWith(start) ? { name, text, inserted: args.length > 0 ? `${name}(` : `${name}()` } : [],
    );
    return [...named, ...functions].sort((first, second) => (first.name < second.name ? -1 : 1));
  }

  private columnsFor({ table, text }: { table: string; text: string }): Choice[] {
    const { place } = this.typing;
    const own = place?.sheet.getTableOfFormula(place.cell.r1, place.cell.c1);
    const columns = (table ? this.view.workbook!.getTableByName(table) : own)?.TableColumns ?? [];
    const start = text.toLowerCase();
    return columns.flatMap(({ Name: name }) =>
      name?.toLowerCase().startsWith(start) ? { name, text: '', inserted: `${columnInBrackets(name)}]` } : [],
    );
  }

  private choose({ inserted }: Choice): void {
    const { formula: field } = this.typing;
    if (field) this.type(field, inserted, this.chosenFor.start, this.chosenFor.end);
  }

  private type(field: HTMLTextAreaElement, text: string, start: number, end: number): void {
    field.setRangeText(text, start, end, 'end');
    this.typing.onInput(field);
  }

  // References

  canRefer(): boolean {
    const { formula: field } = this.typing;
    if (!field) return false;
    const { selectionStart: caret, value } = field;
    return this.reference.end === caret || isReferencePlace(partsOf(value), caret);
  }

  /** Puts a reference at the caret, in place of the one that was put there just before, or behind it. */
  refer(range: Range, isAdding = false, pointed: Pointed = { from: range, to: range }): boolean {
    const { formula: field, place } = this.typing;
    const { sheet } = this.view;
    if (!field || !place || !sheet || !this.canRefer()) return false;
    const { selectionStart: caret, selectionEnd } = field;
    const isGoingOn = this.reference.end === caret;
    const separator = isGoingOn && isAdding ? argumentSeparator() : '';
    const start = isGoingOn && !isAdding ? this.reference.start : caret;
    const name = this.sheetsBefore(sheet) + this.nameOf(range);
    const from = start + separator.length;
    this.reference = { start: from, end: from + name.length };
    // Arrows go on from there.
    this.pointed = pointed;
    this.type(field, separator + name, start, selectionEnd);
    return true;
  }

  get pointedFrom(): Range | null {
    return this.reference.end === this.typing.formula?.selectionStart ? (this.pointed?.from ?? null) : null;
  }

  /** Names the cells of all sheets from the one that is shown to another; also those that were named just before. */
  referUpTo(end: Worksheet): boolean {
    const { formula: field } = this.typing;
    const { sheet } = this.view;
    if (!field || !sheet || !this.canRefer()) return false;
    this.showSpan([sheet, end]);
    const { start } = this.reference;
    if (this.reference.end !== field.selectionStart) return true;
    const before = field.value.slice(start, this.reference.end);
    const name = this.sheetsBefore(sheet) + before.slice(before.lastIndexOf('!') + 1);
    this.reference = { start, end: start + name.length };
    this.type(field, name, start, start + before.length);
    return true;
  }

  private showSpan(span: FormulaTyping['span']): void {
    if (!span && !this.span) return;
    this.span = span;
    this.view.markSheetsTo(span?.[1] ?? null);
  }

  /** What stands before the name of cells of a sheet. */
  private sheetsBefore(sheet: Worksheet): string {
    const ends = this.span?.[0] === sheet ? this.span : [sheet];
    if (ends.length === 1 && sheet === this.typing.place?.sheet) return '';
    const names = ends.toSorted((one, other) => one.getIndex() - other.getIndex()).map((end) => end.getName());
    return `${quoted(names.join(':'))}!`;
  }

  /** What is typed next follows the reference; cells no longer take its place. */
  leaveReference(): void {
    this.showSpan(null);
    this.reference = { start: -1, end: -1 };
    this.pointed = null;
  }

  /** Lets the next cells that are clicked take the place of a reference. */
  propose(start: number, end: number): void {
    this.reference = { start, end };
  }

  /** Cells as the typed formula names them. */
  private nameOf(range: Range): string {
    const { place } = this.typing;
    return place ? referenceName(range, placeOf(place.cell)) : range.getName();
  }

  private replace({ part }: TypedReference, range: Range): void {
    const { formula: field } = this.typing;
    if (field)
      this.type(field, part.text.slice(0, part.text.lastIndexOf('!') + 1) + this.nameOf(range), part.start, part.end);
  }

  /** The references that a selection of the text touches. */
  private touched(start: number, end: number): readonly TypedReference[] {
    return this.references.filter(({ part, isFixed }) => !isFixed && part.start <= end && part.end >= start);
  }

  /** Lets the references at the caret keep their row, their column or both where the formula is copied to, in turn. */
  private fix(): void {
    const { formula: field, place } = this.typing;
    if (!field) return;
    const touched = this.touched(field.selectionStart, field.selectionEnd);
    for (const { part } of touched.toReversed()) {
      const name = part.text.slice(part.text.lastIndexOf('!') + 1);
      const range = g_oRangeCache.getKweRange(place ? toKeptReferences(name, placeOf(place.cell)) : name);
      if (!range) continue;
      range.fixed = nextFixed[range.fixed] ?? FixedBound.all;
      const start = part.end - name.length;
      const isLast = this.reference.end === part.end;
      this.type(field, this.nameOf(range), start, part.end);
      if (isLast) this.reference = { start: this.reference.start, end: field.selectionEnd };
    }
  }

  /** Names the cells to which a key leads. */
  private point(event: KeyboardEvent): void {
    const { sheet, metrics } = this.view;
    const { formula: field, place } = this.typing;
    if (!sheet || !metrics || !place || !field) return;
    const isGoingOn = this.reference.end === field.selectionStart && this.pointed !== null;
    const isExtending = event.shiftKey && isGoingOn;
    const own = sheet === place.sheet ? place.cell : this.view.activeCell;
    const from = isGoingOn ? this.pointed!.to : own;
    const start = isExtending ? this.pointed!.from : from;
    const { row, col } = this.leadFrom(sheet, start, from, event);
    const to = metrics.wholeCell(Math.max(0, row), Math.max(0, col));
    const pointed = { from: isExtending ? start : to, to };
    this.view.reveal(to);
    if (this.refer(pointed.from.union(to), false, pointed)) this.tellCells(field, sheet, to);
  }

  /** Readers of the screen read what people type, but not the cells that arrows put there. */
  private tellCells(field: HTMLTextAreaElement, sheet: Worksheet, { r1: row, c1: column }: Range): void {
    const range = field.value.slice(this.reference.start, this.reference.end);
    const text = sheet.isUserProtectedRangesCanView(row, column) ? sheet.getCell3(row, column).getValue() : '';
    const { CellSelected, CellRangeSelected } = SpeechWorkerCommands;
    SpeechWorker.speech(range.includes(':') ? CellRangeSelected : CellSelected, { range, text });
  }

  private leadFrom(sheet: Worksheet, start: Range, from: Range, event: KeyboardEvent): { row: number; col: number } {
    const { key } = event;
    const isFar = event.ctrlKey || event.metaKey;
    const { r1: row, c1: col } = from;
    if (key === 'Home') return { row: isFar ? 0 : row, col: 0 };
    if (key === 'PageUp' || key === 'PageDown')
      return { row: row + (key === 'PageUp' ? -1 : 1) * this.view.rowsInView, col };
    const [rows, columns] = arrowStep(key, this.view.metrics)!;
    if (isFar) return placeOf(nextEnd(sheet, start, from, rows, columns));
    return { row: rows > 0 ? from.r2 + 1 : row + rows, col: columns > 0 ? from.c2 + 1 : col + columns };
  }

  /** Whether a key is the help's own. */
  onKey(event: KeyboardEvent): boolean {
    const { formula: field } = this.typing;
    if (!field) return false;
    const { key, altKey, shiftKey } = event;
    const arrow = altKey ? undefined : arrowStep(key, this.view.metrics);
    const { chosen } = this.help;
    if (key === 'F4' && !altKey) {
      this.fix();
      return true;
    }
    if (chosen && !shiftKey) {
      if (arrow && arrow[0] !== 0) this.help.move(arrow[0]);
      else if (key === 'Tab' || (key === 'Enter' && this.help.hasMoved)) this.choose(chosen);
      else if (key === 'Escape') {
        this.dismissed = field.value;
        this.help.hide();
      } else return false;
      return true;
    }
    const isLeading = arrow || (!altKey && leadingKeys.includes(key));
    if (!isLeading || !this.typing.arrowsLead || !this.canRefer()) return false;
    this.point(event);
    return true;
  }
}
