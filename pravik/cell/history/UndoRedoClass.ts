import type { Workbook } from '../workbook/Workbook.ts';

/** Takes a change of some kind back, or makes it again. */
export interface UndoRedoClass {
  /** The number that names the class in items that travel. */
  getClassType(): number;
  Undo(type: number, data: object, sheetId: string | null, workbook: Workbook): void;
  Redo(type: number, data: object, sheetId: string | null, workbook: Workbook): void;
}

const classes = new Map<number, UndoRedoClass>();

/** Makes a class one that items can name. */
export function registerUndoRedoClass<T extends UndoRedoClass>(undoRedoClass: T): T {
  const type = undoRedoClass.getClassType();
  const known = classes.get(type);
  if (known && known !== undoRedoClass) throw new Error(`Two classes of changes have the number ${type}`);
  classes.set(type, undoRedoClass);
  return undoRedoClass;
}

export const getUndoRedoClass = (type: number): UndoRedoClass | undefined => classes.get(type);
