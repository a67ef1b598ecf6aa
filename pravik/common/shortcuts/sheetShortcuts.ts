/*
 * Lists the commands of the spreadsheet editor with their numbers and first key combinations, and
 * makes the table in which pressed keys are looked up. Commands that share a name with one of the
 * text editor have the same number there, such as Bold with 16, while most that belong to sheets
 * count from 201. The combinations are turned into key codes once, when the module loads.
 */
import { keysOf as keys } from './keysOf.ts';
import { type ShortcutAction, ShortcutTable } from './ShortcutTable.ts';

/** The actions of the spreadsheet editor. Settings keep their numbers: one once used never gets another meaning. */
const actions = {
  Save: { type: 2, keys: keys('Ctrl+S') },
  PrintPreviewAndPrint: { type: 3, keys: keys('Ctrl+P') },
  OpenFindDialog: { type: 4, keys: keys('Ctrl+F') },
  OpenFindAndReplaceMenu: { type: 5, keys: keys('Ctrl+H') },
  NextFindResult: { type: 6, keys: keys('F3') },
  EditUndo: { type: 7, keys: keys('Ctrl+Z'), isLocked: true },
  EditRedo: { type: 8, keys: keys('Ctrl+Y', 'Ctrl+Shift+Z'), isLocked: true },
  Cut: { type: 9, keys: keys('Ctrl+X', 'Shift+Delete'), isLocked: true },
  Copy: { type: 10, keys: keys('Ctrl+C', 'Ctrl+Insert'), isLocked: true },
  Paste: { type: 11, keys: keys('Ctrl+V', 'Shift+Insert'), isLocked: true },
  EditSelectAll: { type: 15, keys: keys('Ctrl+A'), isLocked: true },
  Bold: { type: 16, keys: keys('Ctrl+B') },
  Italic: { type: 17, keys: keys('Ctrl+I') },
  Underline: { type: 18, keys: keys('Ctrl+U') },
  Strikeout: { type: 19, keys: keys('Ctrl+5') },
  InsertHyperlink: { type: 38, keys: keys('Ctrl+K') },
  ZoomIn: { type: 45, keys: keys('Ctrl+NumPlus') },
  ZoomOut: { type: 46, keys: keys('Ctrl+NumMinus') },
  ZoomNormal: { type: 47, keys: keys('Ctrl+0') },
  EditCell: { type: 201, keys: keys('F2') },
  EditComment: { type: 202, keys: keys('Shift+F2') },
  ClearContent: { type: 203, keys: keys('Delete') },
  SelectColumn: { type: 204, keys: keys('Ctrl+Space') },
  SelectRow: { type: 205, keys: keys('Shift+Space') },
  PreviousSheet: { type: 206, keys: keys('Ctrl+PageUp') },
  NextSheet: { type: 207, keys: keys('Ctrl+PageDown') },
  FormatCells: { type: 208, keys: keys('Ctrl+1') },
  InsertDate: { type: 209, keys: keys('Ctrl+;') },
  InsertTime: { type: 210, keys: keys('Ctrl+Shift+;') },
  FillDown: { type: 211, keys: keys('Ctrl+D') },
  FillRight: { type: 212, keys: keys('Ctrl+R') },
  ToggleFilter: { type: 213, keys: keys('Ctrl+Shift+L') },
  InsertTable: { type: 214, keys: keys('Ctrl+T') },
  AutoSum: { type: 215, keys: keys('Alt+=') },
  InsertFunction: { type: 216, keys: keys('Shift+F3') },
  Calculate: { type: 217, keys: keys('F9') },
  CalculateSheet: { type: 218, keys: keys('Shift+F9') },
  FormatNumber: { type: 219, keys: keys('Ctrl+Shift+1') },
  FormatDate: { type: 220, keys: keys('Ctrl+Shift+3') },
  FormatCurrency: { type: 221, keys: keys('Ctrl+Shift+4') },
  FormatPercent: { type: 222, keys: keys('Ctrl+Shift+5') },
  InsertCells: { type: 223, keys: keys('Ctrl+Shift+=') },
  DeleteCells: { type: 224, keys: keys('Ctrl+-') },
  SelectDrawing: { type: 48, keys: keys('Ctrl+Alt+5') },
} satisfies Record<string, ShortcutAction>;

/**
 * Derived from the list, so a new entry there is a valid name here without a second edit, and a
 * removed one stops compiling where it is still used.
 */
export type SheetAction = keyof typeof actions;

/**
 * The same keys may mean something else than in texts, so the two editors need separate tables:
 * Ctrl+R is FillRight here and RightPara there, Ctrl+Space is SelectColumn here and ResetChar
 * there. Within this table keys must differ at least in one modifier, as F9 for Calculate and
 * Shift+F9 for CalculateSheet do.
 */
export const sheetShortcuts = new ShortcutTable<SheetAction>(actions);
