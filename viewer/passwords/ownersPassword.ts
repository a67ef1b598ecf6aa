/*
 * Tells people what a PDF's owner forbids, in a note whose button asks for the owner's password.
 * Once that is checked against the file's bytes, the document's own openAsOwner takes over.
 */
import { readFile } from '../bytes.ts';
import { loadPart } from '../errors.ts';
import { showNote } from '../notes.ts';
import { open } from '../state.ts';
import { askPassword } from './passwordDialog.ts';

const limits = {
  fill: 'The owner of this file lets others fill it in, and change nothing else.',
  view: 'The owner of this file lets others only read it.',
  password: 'Only the owner of this file can change its passwords.',
};

/** Says what the owner of a PDF file keeps from others, and lets him do it himself. */
export function showOwnersLimit(limit: keyof typeof limits): void {
  // Read before the note is shown: its button then acts on this document, even if `open` holds
  // another by that time.
  const { doc, work } = open;
  if (!doc?.openAsOwner) return;
  const { name, content, password, openAsOwner } = doc;
  showNote('owner', limits[limit], {
    action: 'I am the owner',
    async run() {
      const { isOwnersPassword } = await loadPart(() => import('../pdf-files.ts'));
      const owner = await askPassword({
        title: name,
        text: "With the owner's password, you can change this file.",
        action: 'Change',
        signal: work.signal,
        // A password that opens the file but leaves its rights limited counts as wrong here: only
        // null rights mean the owner.
        check: async (typed) =>
          (await isOwnersPassword(await readFile(content), typed)) ? null : 'The password is wrong.',
      });
      // Null means the dialog was cancelled, and nothing changes.
      if (owner !== null) await openAsOwner({ password, owner });
    },
  });
}
