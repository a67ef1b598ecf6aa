/*
 * Lists the commands of the text editor with their numbers and first key combinations, and puts
 * them into a table that finds a command by the keys pressed. The combinations are read while the
 * module loads, so whether Ctrl means Control or the command key is settled then. The list itself
 * is exported too: the slide editor takes its entries over by name, except for those it filters
 * out, so an action added here turns up on slides as well unless it is named there.
 */
import { keysOf as keys } from './keysOf.ts';
import { type ShortcutAction, ShortcutTable } from './ShortcutTable.ts';

/** The actions of the text editor. Settings keep their numbers: one once used never gets another meaning (1, 39 and 40). */
export const documentActions = {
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
  PasteTextWithoutFormat: { type: 12, keys: keys('Ctrl+Shift+V') },
  CopyFormat: { type: 13, keys: keys('Ctrl+Alt+C') },
  PasteFormat: { type: 14, keys: keys('Ctrl+Alt+V') },
  EditSelectAll: { type: 15, keys: keys('Ctrl+A'), isLocked: true },
  Bold: { type: 16, keys: keys('Ctrl+B') },
  Italic: { type: 17, keys: keys('Ctrl+I') },
  Underline: { type: 18, keys: keys('Ctrl+U') },
  Strikeout: { type: 19, keys: keys('Ctrl+5') },
  Superscript: { type: 20, keys: keys('Ctrl+Shift+=') },
  Subscript: { type: 21, keys: keys('Ctrl+=') },
  IncreaseFontSize: { type: 22, keys: keys('Ctrl+]') },
  DecreaseFontSize: { type: 23, keys: keys('Ctrl+[') },
  ResetChar: { type: 24, keys: keys('Ctrl+Space') },
  ApplyHeading1: { type: 25, keys: keys('Ctrl+Alt+1') },
  ApplyHeading2: { type: 26, keys: keys('Ctrl+Alt+2') },
  ApplyHeading3: { type: 27, keys: keys('Ctrl+Alt+3') },
  LeftPara: { type: 28, keys: keys('Ctrl+L') },
  CenterPara: { type: 29, keys: keys('Ctrl+E') },
  RightPara: { type: 30, keys: keys('Ctrl+R') },
  JustifyPara: { type: 31, keys: keys('Ctrl+J') },
  BulletList: { type: 32, keys: keys('Ctrl+Shift+L') },
  Indent: { type: 33, keys: keys('Ctrl+M') },
  UnIndent: { type: 34, keys: keys('Ctrl+Shift+M') },
  InsertPageBreak: { type: 35, keys: keys('Ctrl+Enter') },
  InsertColumnBreak: { type: 36, keys: keys('Ctrl+Shift+Enter') },
  InsertLineBreak: { type: 37, keys: keys('Shift+Enter'), isLocked: true },
  InsertHyperlink: { type: 38, keys: keys('Ctrl+K') },
  InsertEquation: { type: 41, keys: keys('Alt+=') },
  InsertPageNumber: { type: 42, keys: keys('Alt+Shift+P') },
  UpdateFields: { type: 43, keys: keys('F9') },
  ShowParagraphMarks: { type: 44, keys: keys('Ctrl+Shift+8') },
  ZoomIn: { type: 45, keys: keys('Ctrl+NumPlus', 'Ctrl+Shift+.') },
  ZoomOut: { type: 46, keys: keys('Ctrl+NumMinus', 'Ctrl+Shift+,') },
  ZoomNormal: { type: 47, keys: keys('Ctrl+0') },
} satisfies Record<string, ShortcutAction>;

/**
 * Names stay exact because the list is checked with "satisfies": annotated as a Record of strings,
 * it would make this type plain string, and a misspelt action would compile.
 */
export type DocumentAction = keyof typeof documentActions;

/**
 * Ctrl+Alt+V, for example, is key code 86 with Control and Alt, and is found as PasteFormat,
 * number 14. On a Mac, Alt+= becomes Control with 187 while Ctrl+= becomes the command key with
 * 187, so InsertEquation and Subscript stay apart.
 */
export const documentShortcuts = new ShortcutTable<DocumentAction>(documentActions);
