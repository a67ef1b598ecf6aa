/*
 * Holds the English wording of the style dialog, for new and existing styles alike.
 */
import { texts } from '../../../../../common/main/lib/util/Locale.ts';

/**
 * The name field's validation gives txtNameTaken back as its message.
 */
export const styleTexts = texts('DE.Views.StyleDialog', {
  textNewTitle: 'New style',
  textTitle: 'Style',
  textName: 'Name',
  textBasedOn: 'Based on',
  textNext: 'Next paragraph',
  textNothing: 'Nothing',
  textSameStyle: 'The same style',
  textUpdate: 'Match selected text',
  textDelete: 'Delete',
  textRestore: 'Restore first look',
  txtNameTaken: 'There is a style with this name already.',
  mniNew: 'New style from selection…',
  mniChange: 'Change style…',
});
