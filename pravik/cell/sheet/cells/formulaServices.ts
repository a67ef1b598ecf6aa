import type { Keeping, KeptItems } from '../../../common/base/records/keptItems.ts';
import type { CellBase } from '../../base/CellBase.ts';
import type { Range } from '../../base/Range.ts';
import { shiftReferences } from '../../base/shiftReferences.ts';
import type { MovedParts, RemovedParts } from '../../belongings/cellChange.ts';
import type { HelpedFormulas, Helper } from '../../calculation/beside/Helper.ts';
import { namesIn, ownBook, withSheetOfNames } from '../../calculation/rewriteFormula.ts';
import type { Reading } from '../../dependencies/nodes.ts';
import type { Workbook } from '../../workbook/Workbook.ts';
import type { Worksheet } from '../Worksheet.ts';
import type { CCellWithFormula } from './CCellWithFormula.ts';
import type { Cell } from './Cell.ts';

// What the cells ask of formulas. The formula engine puts itself in place with `setFormulaEngine`; a program without it, such
// as a converter, keeps the texts of formulas and the values that were calculated before.

/** The block of cells that share one formula, and the cell for which its text is written. */
export interface SharedFormula {
  ref: Range;
  base: { nRow: number; nCol: number };
}

/** What a file says of a table of values that a formula is worked out for. */
export interface DataTable {
  r1: string | null;
  r2: string | null;
  dt2d: boolean;
  dtr: boolean;
  del1: boolean;
  del2: boolean;
  ref: string | null;
}

export interface CellFormula {
  /** The text without "=". */
  Formula: string;
  /** Calculated at every change, not only when a cell that it names changes. */
  ca: boolean;
  aca: boolean;
  /** It gives a name its value: older macros did that. */
  bx: boolean;
  /** The cells that the result of an array formula fills. */
  ref: Range | null;
  shared: SharedFormula | null;
  dataTable?: DataTable | null;
  /** Somebody has let it tell of cells that not all may see: `watchHidden`. */
  isTelling?: boolean;
  parent: CCellWithFormula | null;
  ws: Worksheet;
  getIndexNumber(): number | undefined;
  setIndexNumber(index: number): void;
  getFormula(): string;
  setFormulaString(text: string): void;
  getShared(): SharedFormula | null;
  getArrayFormulaRef(): Range | null;
  setArrayFormulaRef(ref: Range | null): void;
  checkFirstCellArray(cell: Cell): boolean;
  /** Places among the workbook's metadata, counted from 1 on. */
  getCm(): number | null;
  setCm(index: number | null): void;
  getVm(): number | null;
  setVm(index: number | null): void;
  changeOffset(offset: CellBase, canResize: boolean): void;
  buildDependencies(): void;
  removeDependencies(): void;
}

/** A formula that reads cells, and where it stands. */
export interface FormulaReader {
  readonly ws: Worksheet;
  readonly row: number;
  readonly col: number;
  readonly formula: CellFormula;
  readonly readings: readonly Reading[];
  /** It finds cells that it doesn't name. */
  readonly isWandering: boolean;
}

/** Rows of some columns that formulas read together. */
export interface ReadRange {
  readonly r1: number;
  readonly r2: number;
  readonly users: ReadonlySet<FormulaReader>;
}
/** Who reads a cell: by itself, or with others. Of the ranges with the same columns and first row, the shortest one tells. */
export interface CellReaders {
  readonly single: readonly FormulaReader[];
  readonly ranges: readonly ReadRange[];
}

/** The graph of what depends on what. */
export interface FormulaGraph {
  /** With `hasValue`, the cell can be seen as it is until its formula is worked out. */
  addToChangedCell(cell: { ws: Worksheet; nRow: number; nCol: number }, hasValue?: boolean): void;
  addToChangedShared(formula: CellFormula): void;
  /** The formula of the cell is new: it has to learn what it depends on. */
  addToBuildDependencyCell(cell: Cell): void;
  /** Works out a formula whose value is out of date. */
  checkDirty(cell: Cell): void;
  /** Works out what has changed. Where a person calculates by hand, the rest waits until somebody asks for it. */
  calcTree(isAsked?: boolean): void;
  /**
   * There is a page that is to answer while much is calculated: from here on, that goes on in turns. Until a workbook is
   * shown that has come with all its values, nothing is calculated unless somebody needs it.
   */
  shareTime(getHelper: (formulas: HelpedFormulas) => Helper, isShown?: Promise<void>): void;
  readonly isCalculating: boolean;
  /** Works out what is left, for somebody who needs the results now. */
  finishCalculation(): void;
  /** Runs something once nothing is left to be worked out. */
  whenCalculated(action: () => void): void;
  /** Leaves what is being worked out until the next change. */
  interrupt(): void;
  /** The formulas that read some cells now, those included that only find them. */
  readersOf(areas: readonly Reading[]): readonly FormulaReader[];
  /** Who names a cell, as it was known when all was worked out last. That takes no time, however many formulas there are. */
  readersAt(ws: Worksheet, row: number, col: number): CellReaders;
  /** The formula that has put its value into a cell beside its own. */
  spillAt(cell: Cell): CellFormula | null;
  /** A formula has come with its values, which stand beside it. */
  takeSpill(formula: CellFormula, ws: Worksheet): void;
  /** A formula takes the place of another one, and names the same cells. */
  followSpill(former: CellFormula, formula: CellFormula): void;
  /** A cell that was made for such a value stays. Answers whether it was. */
  adoptCell(cell: Cell): boolean;
  /** Gives cells that are there for values beside a formula the formats of their rows and columns. */
  followSpillFormats(): void;
  /** Takes such values back, before cells move: those on a sheet, or in some of its cells. They come again. */
  foldSpills(ws: Worksheet | null, bbox?: Range | null): void;
  /** Takes all of them back. The answer lets them come again at once, where nothing has happened to their cells. */
  foldAllSpills(): () => void;
  lockRecal(): void;
  unlockRecal(isCalculating?: boolean): void;
  /** A sheet gets another name, place, or goes: formulas that name it are to follow. */
  prepareChangeSheet(sheetId: string, change: object): unknown;
  changeSheet(prepared: unknown): void;
  removeSheet(prepared: unknown): void;
  addDefNameOpen(
    name: string,
    ref: string,
    sheetIndex: number | null,
    isHidden: boolean | null,
    kind: number,
    comment?: string | null,
    kept?: KeptItems,
  ): unknown;
  /**
   * Cells are inserted or removed there (a negative offset), by `move`: formulas follow those that they name, and keep their
   * results where these have only moved.
   */
  shift(ws: Worksheet, bbox: Range, offset: CellBase, move: () => void): void;
  /** Several parts of a sheet are removed one after the other, which formulas follow at once. */
  removeParts(parts: RemovedParts, remove: () => void): void;
  /** What comes now in formulas, names and tables only follows cells that have moved, until somebody says otherwise. */
  followMoves(isFollowing: boolean): void;
  readonly isFollowing: boolean;
  /** A block moves: formulas that name it are to follow. */
  move(sheetId: string, bbox: Range, offset: CellBase, sheetIdTo: string): void;
  /** Several blocks move, which formulas follow at once. */
  moveParts(parts: MovedParts, move: () => void): void;
  readonly defNames: readonly DefinedName[];
  /** Puts others in their place: the list stays the same, all that uses it shares it. */
  setNames(names: readonly DefinedName[]): void;
  /** What a defined name stands for: that of the sheet, if one is given, comes before that of the workbook. */
  readonly nameOf: (name: string, ws: Worksheet | null) => string | undefined;
  /** The names that a sheet has for itself, or without one the workbook, in small letters. */
  namesOf(ws: Worksheet | null): Set<string>;
  /** Names stand for something else now. */
  onNamesChanged(): void;
  /** Cells have changed places, and formulas name the places as before. */
  onCellsMoved(): void;
  /** Rows were hidden or shown: some totals leave hidden ones out. */
  onRowsShown(): void;
  /** What formulas give without the rows that views hide for whoever looks at them; null where that is what the cells have. */
  resultsForAll(): { within<Result>(run: () => Result): Result } | null;
  /** Changes the texts of all formulas and names. */
  rewriteFormulas(change: RewriteFormula): void;
  /** Columns of a table have other names: formulas that name them are to follow. The old names are in small letters. */
  renameColumns(table: string, names: ReadonlyMap<string, string>): void;
  /** The defined names for a file, in the form in which they were added. */
  saveDefName(): OpenDefName[];
}

/** Gives a formula another text. Names belong to no sheet. */
export type RewriteFormula = (text: string, sheet: string, row: number, col: number) => string;

/** A defined name. Places of sheets change, their ids don't. */
export interface DefinedName extends Omit<OpenDefName, 'LocalSheetId'> {
  Name: string;
  Ref: string;
  /** The id of the sheet that it belongs to; null for a name of the whole workbook. */
  LocalSheetId: string | null;
}

/** A defined name as files have it. */
export interface OpenDefName extends Keeping {
  Name: string | null;
  Ref: string | null;
  /** The place of the sheet that it belongs to; null for a name of the whole workbook. */
  LocalSheetId: number | null;
  Hidden: boolean | null;
  Comment?: string | null;
}

export interface FormulaEngine {
  /**
   * What somebody typed behind "=" as it is stored, maybe within a table; for what is no formula, the member of
   * `c_oKweError.ID` that says why.
   */
  read?(typed: string, table?: string | null): string | number;
  /** Whether it names a function, a sheet or anything else that there isn't: all that it says is an error. */
  isMeaningless?(formula: string, workbook: Workbook): boolean;
  /** The stored formula as somebody types it. With the workbook, links to others have their addresses. */
  show?(formula: string, workbook?: Workbook): string;
  /** Whether a formula works on all values of what it names, so that its result may fill several cells. */
  isDynamic?(text: string, ws: Worksheet): boolean;
  createFormula(text: string, parent: CCellWithFormula | null, ws: Worksheet): CellFormula;
  createGraph(workbook: Workbook): FormulaGraph;
  /** The code of the number format that suits a formula's result; null for the usual one. */
  formatHint?(text: string, ws: Worksheet): string | null;
  /** Whether a formula tells how many days or hours there are, which no date shows. */
  countsTime?(text: string, ws: Worksheet): boolean;
  /** Works out a formula that stands in no cell, as it applies to one. It may be written for the first of several. */
  evaluate?(text: string, ws: Worksheet, row: number, col: number, first?: CellBase): number | string | boolean | null;
  /** A formula in which names stand for numbers that are given each time. It answers a number, or the name of an error. */
  functionOf?(text: string, names: readonly string[], ws: Worksheet): (values: readonly number[]) => number | string;
  /** The address or, behind a "#", the place to which a formula leads; null where it makes no link. */
  linkOf?(text: string, ws: Worksheet, row: number, col: number): string | null;
  /** The blocks of cells that such a formula stands for; none where it comes to something else. */
  findCells?(text: string, ws: Worksheet, row: number, col: number): readonly Reading[];
  /** All cells that it reads: those that it names, and those that it finds. */
  readingsOf?(text: string, ws: Worksheet, row: number, col: number): readonly Reading[];
}

/** How many formulas have come to fill cells: who has listed them sees by it whether there are others. */
export let arraysMade = 0;

/** A formula with its text alone. */
export class StoredFormula implements CellFormula {
  Formula: string;
  ca = false;
  aca = false;
  bx = false;
  ref: Range | null = null;
  shared: SharedFormula | null = null;
  dataTable: DataTable | null = null;
  isTelling = false;
  parent: CCellWithFormula | null;
  ws: Worksheet;
  private index: number | undefined;
  private cm: number | null = null;
  private vm: number | null = null;

  constructor(text: string, parent: CCellWithFormula | null, ws: Worksheet) {
    this.Formula = text;
    this.parent = parent;
    this.ws = ws;
  }

  getIndexNumber(): number | undefined {
    return this.index;
  }

  setIndexNumber(index: number): void {
    this.index = index;
  }

  getFormula(): string {
    return this.Formula;
  }

  setFormulaString(text: string): void {
    this.Formula = text;
  }

  getShared(): SharedFormula | null {
    return this.shared;
  }

  getArrayFormulaRef(): Range | null {
    return this.ref;
  }

  setArrayFormulaRef(ref: Range | null): void {
    if (ref && !this.ref) arraysMade++;
    this.ref = ref;
  }

  checkFirstCellArray({ nRow, nCol }: Cell): boolean {
    return this.ref !== null && this.ref.r1 === nRow && this.ref.c1 === nCol;
  }

  getCm(): number | null {
    return this.cm;
  }

  setCm(index: number | null): void {
    this.cm = index;
  }

  getVm(): number | null {
    return this.vm;
  }

  setVm(index: number | null): void {
    this.vm = index;
  }

  changeOffset({ row, col }: CellBase): void {
    this.Formula = shiftReferences(this.Formula, row, col);
  }

  buildDependencies(): void {}
  removeDependencies(): void {}
}

/** Keeps the defined names; nothing depends on anything. */
export class StoredNames implements FormulaGraph {
  readonly defNames: DefinedName[] = [];
  private byName: Map<string, DefinedName[]> | null = null;
  isFollowing = false;

  constructor(protected readonly workbook: Workbook) {}

  addDefNameOpen(
    Name: string,
    Ref: string,
    sheetIndex: number | null,
    Hidden: boolean | null,
    _kind: number,
    Comment: string | null = null,
    kept?: KeptItems,
  ): void {
    const LocalSheetId = sheetIndex === null ? null : this.workbook.getSheetIdByIndex(sheetIndex);
    // A name of a sheet that there is not would make the file a damaged one.
    if (LocalSheetId === undefined) return;
    this.defNames.push({ Name, Ref, LocalSheetId, Hidden, Comment, kept });
    this.byName = null;
  }

  setNames(names: readonly DefinedName[]): void {
    this.defNames.splice(0, this.defNames.length, ...names);
    this.byName = null;
  }

  /** The names that are called so, of all sheets: thousands of formulas ask. */
  private namesCalled(name: string): readonly DefinedName[] {
    if (!this.byName) {
      this.byName = new Map();
      for (const one of this.defNames) {
        const key = one.Name.toLowerCase();
        const known = this.byName.get(key);
        if (known) known.push(one);
        else this.byName.set(key, [one]);
      }
    }
    return this.byName.get(name.toLowerCase()) ?? [];
  }

  readonly nameOf = (name: string, ws: Worksheet | null): string | undefined => {
    const found = this.namesCalled(name);
    const own = ws && found.find(({ LocalSheetId }) => LocalSheetId === ws.getId());
    if (own) return this.withOwners(own.Ref, ws);
    const common = found.find(({ LocalSheetId }) => LocalSheetId === null);
    return common && this.withOwners(common.Ref, null);
  };

  /** The names within a name are those of its sheet or of the workbook, though the sheet that uses it has others called so. */
  private withOwners(text: string, ws: Worksheet | null): string {
    const [own, common] = [new Set<string>(), new Set<string>()];
    for (const name of namesIn(text)) {
      const scopes = this.namesCalled(name).map(({ LocalSheetId }) => LocalSheetId);
      if (ws && scopes.includes(ws.getId())) own.add(name);
      else if (scopes.length > 1 && scopes.includes(null)) common.add(name);
    }
    const told = own.size > 0 ? withSheetOfNames(text, own, ws!.getName()) : text;
    return common.size > 0 ? withSheetOfNames(told, common, ownBook) : told;
  }

  namesOf(ws: Worksheet | null): Set<string> {
    const id = ws && ws.getId();
    const own = this.defNames.filter(({ LocalSheetId }) => LocalSheetId === id);
    return new Set(own.map(({ Name }) => Name.toLowerCase()));
  }

  /** The names of a removed sheet wait here for an undo. */
  saveDefName(): OpenDefName[] {
    return this.defNames.flatMap((name) => {
      if (name.LocalSheetId === null) return { ...name, LocalSheetId: null };
      const sheet = this.workbook.getWorksheetById(name.LocalSheetId);
      return sheet ? { ...name, LocalSheetId: sheet.getIndex() } : [];
    });
  }

  addToChangedCell(_cell: { ws: Worksheet; nRow: number; nCol: number }, _hasValue?: boolean): void {}
  addToChangedShared(): void {}
  addToBuildDependencyCell(_cell: Cell): void {}
  checkDirty(): void {}
  calcTree(_isAsked?: boolean): void {}
  shareTime(_getHelper: (formulas: HelpedFormulas) => Helper, _isShown?: Promise<void>): void {}
  get isCalculating(): boolean {
    return false;
  }
  finishCalculation(): void {}
  whenCalculated(action: () => void): void {
    action();
  }
  interrupt(): void {}
  readersOf(_areas: readonly Reading[]): readonly FormulaReader[] {
    return [];
  }
  readersAt(_ws: Worksheet, _row: number, _col: number): CellReaders {
    return { single: [], ranges: [] };
  }
  spillAt(_cell: Cell): CellFormula | null {
    return null;
  }
  takeSpill(_formula: CellFormula, _ws: Worksheet): void {}
  followSpill(_former: CellFormula, _formula: CellFormula): void {}
  followSpillFormats(): void {}
  adoptCell(_cell: Cell): boolean {
    return false;
  }
  foldSpills(_ws: Worksheet | null, _bbox?: Range | null): void {}
  foldAllSpills(): () => void {
    return () => {};
  }
  lockRecal(): void {}
  unlockRecal(_isCalculating?: boolean): void {}
  prepareChangeSheet(_sheetId: string, _change: object): unknown {
    return undefined;
  }
  changeSheet(_prepared: unknown): void {}
  removeSheet(_prepared: unknown): void {}
  shift(_ws: Worksheet, _bbox: Range, _offset: CellBase, move: () => void): void {
    move();
  }
  removeParts(_parts: RemovedParts, remove: () => void): void {
    remove();
  }
  followMoves(_isFollowing: boolean): void {}
  move(_sheetId: string, _bbox: Range, _offset: CellBase, _sheetIdTo: string): void {}
  moveParts(_parts: MovedParts, move: () => void): void {
    move();
  }
  onNamesChanged(): void {}
  onCellsMoved(): void {}
  onRowsShown(): void {}
  resultsForAll(): { within<Result>(run: () => Result): Result } | null {
    return null;
  }
  rewriteFormulas(_change: RewriteFormula): void {}
  renameColumns(_table: string, _names: ReadonlyMap<string, string>): void {}
}

const storedFormulas: FormulaEngine = {
  createFormula: (text, parent, ws) => new StoredFormula(text, parent, ws),
  createGraph: (workbook) => new StoredNames(workbook),
};

export let formulaEngine: FormulaEngine = storedFormulas;
export function setFormulaEngine(engine: FormulaEngine | null): void {
  formulaEngine = engine ?? storedFormulas;
}
