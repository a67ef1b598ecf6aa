import { giveToPerson } from './delivery.ts';
import { closeNote, showNote } from './notes.ts';
import { inOwnWords } from './ownWords.ts';
import { open } from './state.ts';

/** So many losses are named; who has more of them needs another copy of the file. */
const named = 3;

export const listLosses = (losses: readonly string[]): string =>
  losses
    .slice(0, named)
    .map((loss) => inOwnWords(loss))
    .join('; ') + (losses.length > named ? inOwnWords(`; and ${losses.length - named} more`) : '');

/**
 * Says what a damaged file has lost. Who saves the document loses that for good, so that its file as it came can be had
 * until the person has read this after saving.
 */
export function showDamage(isSaved = false): void {
  const { doc } = open;
  if (!doc?.original) return;
  const { name, losses, original } = doc;
  const list = listLosses(losses);
  // What has no place in today's formats is no damage.
  const isWhole = losses.every((loss) => /^(?!.*damaged).* left out$/.test(loss));
  const [saved, opened] = isWhole
    ? ['The saved file lacks parts of the original', 'This file is not shown in full']
    : ['The saved file lacks what was damaged', 'Parts of this file are damaged and missing'];
  const start = isSaved ? saved : opened;
  showNote('damage', `${start}: ${list}.`, {
    action: 'Keep the original file',
    async run() {
      await giveToPerson(doc.original ?? original, name);
      closeNote('damage');
    },
    onClose() {
      if (isSaved) delete doc.original;
    },
  });
}
