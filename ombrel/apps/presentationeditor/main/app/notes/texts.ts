/*
 * Holds the words of the notes button and pane under 'PE.Views.Notes'.
 */
import { texts } from '../../../../common/main/lib/util/Locale.ts';

export const notesTexts = texts('PE.Views.Notes', {
  capNotes: 'Notes',
  tipNotes: 'Show what the speaker notes beside the slide',
  textPrompt: 'Click to add notes',
});
