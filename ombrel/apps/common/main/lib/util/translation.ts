import { texts } from './Locale.ts';

/** Texts that all editors share. */
export const translation = texts('Common.Translation', {
  warnFileLocked: "You can't edit this file. Document is in use by another application.",
  warnFileLockedBtnView: 'Open for viewing',
  warnFileLockedBtnEdit: 'Create a copy',
  textMoreButton: 'More',
  tipFileReadOnly: 'Document is read only. You can make changes and save its local copy later.',
  tipFileLocked: 'Document is locked for editing. You can make changes and save its local copy later.',
  itemCreateFromTemplate: 'Create from template',
});
