import type { CFont } from '../../common/fonts/selection/FontPickerByCharacter.ts';
import type { CycleCell } from '../api/formulasApi.ts';
import type { Range } from '../base/Range.ts';
import type { Refreshing } from '../pivots/refreshPivots.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { SlicerActions } from '../slicers/SlicerPointer.ts';
import type { CDataValidation } from '../validation/DataValidation.ts';
import type { FillStep } from './FillHandle.ts';
import type { CutCells } from './MovedFrame.ts';

/** What typing into cells does beside filling them. */
export interface CellCorrections {
  /** Addresses become links. */
  links: boolean;
  /** Tables take in what is typed right below or beside them. */
  newRows: boolean;
}

/** What the view tells its editor. */
export interface WorkbookListener extends SlicerActions {
  readonly corrections: { readonly switches: CellCorrections };
  onSelection(): void;
  /** The pointer has selected cells. Answers whether they were painted with the formats of others. */
  paintCells(): boolean;
  /** The cells have been painted: they may stand elsewhere. */
  onPaint(): void;
  onZoom(percent: number): void;
  canEdit(): boolean;
  /** The same for who is about to change something: he may hear why he can't. */
  mayChange(): boolean;
  /** Comments may be all that the person changes. */
  canComment(): boolean;
  /** Loads pictures; `onArrival` runs as they come. */
  showPictures(names: readonly string[], onArrival: () => void): void;
  /** Loads fonts; `onArrival` runs when all have come or can't. */
  showFonts(fonts: CFont[], onArrival: () => void): void;
  /** Runs an edit as one step to undo. Answers whether there is one: it may be refused, or change nothing. */
  edit(action: () => void): boolean;
  /** Makes what is still on its way: somebody goes to the end of it. */
  makeWaitingChanges(): void;
  /** Takes what others have changed meanwhile. */
  takeNews(): void;
  /** Types into a cell that somebody else has changed meanwhile: his entry stays, unless the person chooses the own one. */
  typeAfter(member: string, type: () => boolean): boolean;
  /** Runs an action once the fonts are there that a text needs. */
  withFontsFor(text: string, action: () => void): void;
  /** Something can't be done: why, as a member of `c_oKweError.ID`, and what its message names. */
  onRefusal(error: number, detail?: string): void;
  /** Formulas don't count a new number beside the cells that they read. */
  onShortFormulas(cells: readonly CycleCell[]): void;
  /** A new total doesn't count some of its cells, whose amounts are texts. */
  onTextsInTotal(cells: readonly CycleCell[]): void;
  /** Goes where the link of a cell leads. */
  followLink(cell: Range): void;
  /** Somebody begins to type into a cell that takes a password. */
  onProtectedCell(): void;
  /** An entry is not what the cell allows. It can be kept all the same where there is a callback. */
  onInvalidEntry(validation: CDataValidation, proceed: (() => void) | null): void;
  /** The button of a cell with a list was pressed. */
  onListMenu(x: number, y: number): void;
  onMenu(x: number, y: number): void;
  onTabMenu(index: number, x: number, y: number): void;
  onTabRename(index: number): void;
  /** The button of a filter was pressed: what it opens stands below the cell. */
  onFilter(row: number, col: number, below: { x: number; y: number } | null): void;
  /** Goes on with the cells of a range. */
  fillCells(range: Range, step: FillStep, isSwapped: boolean): void;
  /** Puts a text that was typed into a cell into others, too, or a function that was asked for. */
  typeIntoCells(sheet: Worksheet, parts: readonly Range[], from: Range, text: string, isAsked: boolean): void;
  /** Begins a new row behind the last cell of a table. Answers whether the active cell is one. */
  goOnInTable(): boolean;
  /** Fills down as far as the column beside goes. */
  fillAlong(range: Range): void;
  /** The button beside filled cells was pressed. */
  onFillMenu(x: number, y: number): void;
  /** Moves cells to a place of the sheet that is shown, or copies them, once nothing stands against it. */
  moveCells(source: CutCells, to: Range, isCopy: boolean): void;
  /** Changes pivot tables, once nothing stands against it. */
  changePivots(step: Refreshing): void;
  addSheet(): void;
  /** Somebody looks for a function. */
  onInsertFunction(): void;
}
