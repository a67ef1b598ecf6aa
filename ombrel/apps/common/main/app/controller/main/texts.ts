/*
 * Registers the English wording of the main controller's messages under the key
 * 'DE.Controllers.Main' and exports what `texts` gives back. The galleries, the leaving code and
 * the notices import it as `t` and read single entries as properties, at the moment when they need
 * them. Some entries are whole messages, others are titles or captions of buttons that are
 * combined in one message box. Nothing is filled in here: entries with a placeholder need their
 * value from the code that shows them.
 */
import { texts } from '../../../lib/util/Locale.ts';

/**
 * The property names are what other code relies on, so renaming one means changing its readers
 * too. `{0}` has to survive any rewording: the galleries put a number into `textShape`, so the
 * third shape of a group, if its name is unknown, reads "Shape 3". `confirmMaxChangesSize` quotes
 * the captions `textUndo` and `textContinue`, so these three have to change together.
 * `warnProcessRightsChange` serves twice: as the tip when the host sends no message of its own,
 * and as the quiet notice when others allow only reading. `\n` starts a new line within a
 * question.
 */
export const mainTexts = texts('DE.Controllers.Main', {
  textLoadingDocument: 'Loading document',
  textPreparingPages: 'The pages are being prepared',
  textPictureComes: 'The picture is being prepared',
  textPasting: 'Pasting',
  errorOpen: 'The document could not be opened.',
  defaultTitleText: 'Quorvane Document Editor',
  errorCommand: 'That did not work. The document is as it was before.',
  errorProtected: 'This part of the document is protected: others have left only some places open.',
  errorOnlyReading: 'This document is protected: you can read it, but not change it.',
  errorOnlyFields: 'Only the fields of this document are there to be filled in.',
  errorOnlyComments: 'You can comment on this document, but not change it.',
  errorLocked: 'A locked control keeps this as it is. Its settings can unlock it.',
  errorFormFormat: 'The text does not have the format that this field asks for.',
  errorFormUnchecked:
    'The form was not sent: a part of the editor that checks its answers could not be loaded. Please check the connection and send it again.',
  errorPictureFormat: 'Pictures of this format cannot be shown.',
  errorPictureAddress: 'The picture could not be loaded from its address.',
  errorMediaFile: 'This film or sound cannot be added: the file is damaged, or of another format than shows play.',
  errorMediaSize: 'Several people have this presentation open: a film or a sound can have 60 MB at most.',
  errorPlaceGone: 'That came too late: its place is no longer in the document.',
  errorOtherAddress: 'The document could not be loaded from this address.',
  errorOtherFile: 'The other document could not be read: it is damaged, or no text document.',
  textShape: 'Shape {0}',
  notcriticalErrorTitle: 'Warning',
  leavePageText: 'There are changes that are not saved yet. If you leave the page now, they are lost.',
  warnFormTextCut: 'Only a part of the pasted text fits into this field.',
  warnSlidesLeft:
    'Only the first of the copied slides is here, as a picture. To have the others, copy them one by one.',
  warnNotTracked: 'This change is not tracked: it stays when changes are rejected.',
  warnNumberGone: 'References elsewhere lead to what was removed. They keep its number.',
  warnNumberElsewhere:
    'References in the new text lead to places that are not in this document. They keep the numbers that they had.',
  warnTypedNumberOld:
    'The list is numbered anew. References follow that, but numbers that were typed do not: check "{0}".',
  warnFieldsShared:
    'The copied fields have the keys of others, and are filled in together with them. For answers of their own, give them other keys in their settings.',
  warnFieldsLeft: 'Some fields could not be brought up to date. They keep the results that they had.',
  warnContentsOld:
    'The table of contents or references name other pages than these. To correct them, choose Table of Contents and "Update page numbers" under References.',
  warnReferencesOld:
    'The table of contents or references say something else than the text does now. To correct them, choose Field and "Update all fields" under References.',
  warnNoRecipients: 'There are no letters: the template leaves out all recipients of the list (SKIPIF).',
  warnAnimationsLeft: 'The selected drawings have lost their animation in the show. Choose a new one under Design.',
  warnSlideLinksGone:
    'Some links led to slides that are not in this presentation. They are gone: choose Link under Insert for new ones.',
  warnReferencesLost:
    'Some references say "Error!", as what they lead to is not in this document. Delete them, or insert others.',
  warnOtherPaper:
    'A section break has gone: the pages before it have the paper size and orientation of those behind it now. Undo brings it back.',
  warnAlternativeTextGone:
    'The alternative text "{0}" was about the old picture and is gone. Give the new one its own: press it long or with the right button, and choose "Alternative text".',
  warnShapesLeft:
    'Text boxes and notes hold no shapes and no grouped pictures: only the text of these came along. To have them whole, paste them into the text of a page.',
  warnProcessRightsChange: 'You may not edit the document any more. You can go on reading it.',
  errorUpdateVersion: 'The file has a newer version. The page will be loaded again.',
  titleUpdateVersion: 'New version',
  confirmMaxChangesSize:
    'The action changes more than the server can take at once.\nClick "Undo" to take it back, or "Continue" to keep the changes on this device. Then download the file or copy its text, so that nothing is lost.',
  confirmEditSigned: 'This document is signed. Once it is changed, its signatures are gone.\nEdit all the same?',
  textUndo: 'Undo',
  textContinue: 'Continue',
});
