import { type DocumentAction, documentActions } from './documentShortcuts.ts';
import { keysOf as keys } from './keysOf.ts';
import { type ShortcutAction, ShortcutTable } from './ShortcutTable.ts';

/** What only documents with pages have. */
const pageActions: ReadonlySet<string> = new Set<DocumentAction>([
  'ApplyHeading1',
  'ApplyHeading2',
  'ApplyHeading3',
  'InsertPageBreak',
  'InsertColumnBreak',
  'InsertPageNumber',
  'UpdateFields',
  'InsertFootnoteNow',
  'InsertEndnoteNow',
  'ShowParagraphMarks',
  'SelectDrawing',
]);

/** The actions that slides have besides those of their texts. Settings keep their numbers. */
const slideActions = {
  NewSlide: { type: 101, keys: keys('Ctrl+M') },
  DuplicateSlide: { type: 102, keys: keys('Ctrl+D') },
  StartSlideShow: { type: 103, keys: keys('F5'), isLocked: true },
  StartSlideShowHere: { type: 104, keys: keys('Shift+F5'), isLocked: true },
  GroupDrawings: { type: 105, keys: keys('Ctrl+G') },
  UngroupDrawings: { type: 106, keys: keys('Ctrl+Shift+G') },
} satisfies Record<string, ShortcutAction>;

export type SlideAction = keyof typeof slideActions;

/** The tab key changes indents in texts on slides, as it does everywhere. */
const indents = { Indent: { type: 33, keys: keys('Alt+Shift+ArrowRight') } };

export const slideShortcuts = new ShortcutTable({
  ...Object.fromEntries(Object.entries(documentActions).filter(([name]) => !pageActions.has(name))),
  ...indents,
  ...slideActions,
});
