/*
 * Joins the key table for sheets with a readable name for each action. Names that the text editor
 * already has are taken from there, and only the rest are written here.
 */
import { type SheetAction, sheetShortcuts } from '#pravik/common/shortcuts/sheetShortcuts.ts';
import { documentActionNames } from '../../../common/main/app/shortcuts.ts';
import { texts } from '../../../common/main/lib/util/Locale.ts';

/**
 * Worked out from both lists, so an action that is added to SheetAction, or loses its name in
 * documentActionNames, has to be named below before this compiles.
 */
type OwnAction = Exclude<SheetAction, keyof typeof documentActionNames>;

/** How the actions are called that the text editor has not. */
const sheetActionNames: Readonly<Record<OwnAction, string>> = texts('SSE.Shortcuts', {
  EditCell: 'Edit the cell',
  EditComment: 'Edit the comment',
  ClearContent: 'Clear the content',
  SelectColumn: 'Select the column',
  SelectRow: 'Select the row',
  PreviousSheet: 'Previous sheet',
  NextSheet: 'Next sheet',
  GoToCell: 'Go to a cell',
  FormatCells: 'Choose a number format',
  InsertDate: 'Insert today’s date',
  InsertTime: 'Insert the time',
  FillDown: 'Fill down',
  FillRight: 'Fill to the right',
  ToggleFilter: 'Filter',
  InsertTable: 'Make a table',
  AutoSum: 'Add the numbers beside the cell',
  InsertFunction: 'Insert a function',
  Calculate: 'Calculate all formulas',
  CalculateSheet: 'Calculate the formulas of the sheet',
  FormatNumber: 'Show as numbers',
  FormatDate: 'Show as dates',
  FormatCurrency: 'Show as amounts of money',
  FormatPercent: 'Show as percentages',
  InsertCells: 'Insert cells, rows or columns',
  DeleteCells: 'Delete cells, rows or columns',
});

export const shortcuts = {
  table: sheetShortcuts,
  // Builds a new object on each call, so a caller that changes it leaves the shared names alone.
  names: (): Readonly<Record<string, string>> => ({ ...documentActionNames, ...sheetActionNames }),
};
