import type { LogicDocument } from './documentServices.ts';

/** Makes a change as a command of the document, where it has any. */
export function runCommand(document: LogicDocument | null, description: number, change: () => void): void {
  if (document?.runAction) document.runAction(description, change);
  else change();
}
