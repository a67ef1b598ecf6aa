/*
 * Runs a table command, chosen by its name, through onTarget inside a single edit, and tells
 * whether it succeeded.
 */
import { historydescription_Document_EditTable } from '../../../common/base/codes/historyDescriptions.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import type { contentTables } from '../../content/contentTables.ts';
import type { CDocument } from '../CDocument.ts';

type TableCommands = Omit<
  typeof contentTables,
  'getCurrentTable' | 'tableCommand' | 'moveCells' | 'removeInTable' | 'removeCells'
>;

export const documentTables = methodsOf<CDocument>()({
  /** Runs a command on the table at the cursor, as one step to undo: `EditTable('AddTableRow', false, 2)`. */
  EditTable<Name extends keyof TableCommands>(name: Name, ...values: Parameters<TableCommands[Name]>): boolean {
    // The result of the command is caught here because edit returns one of its own; both must be
    // true, and this stays false if the command does not run.
    let isDone = false;
    const command = (): void => {
      isDone = this.onTarget(name, ...values) as boolean;
    };
    return this.edit(historydescription_Document_EditTable, command, [name, ...values]) && isDone;
  },
});
