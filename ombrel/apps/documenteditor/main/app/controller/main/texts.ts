/*
 * Holds the wording of Main's messages, titles and button captions under one scope, for the files
 * that make up that controller.
 */
import { texts } from '../../../../../common/main/lib/util/Locale.ts';

/**
 * The keys are what the code reads, as leaving.ts does with `t.leavePageText`, so a renamed key
 * has to be renamed there too, while the wording can change freely. Marks such as {0} in textShape
 * are places for a value and have to stay in the text. confirmMaxChangesSize quotes the words of
 * textUndo and textContinue, so these three have to change together; its \n begins a new line.
 */
export const mainTexts = texts('DE.Controllers.Main', {
  textLoadingDocument: 'Loading document',
  textPreparingPages: 'The pages are being prepared',
  errorOpen: 'The document could not be opened.',
  defaultTitleText: 'Quorvane Document Editor',
  errorCommand: 'That did not work. The document is as it was before.',
  errorProtected: 'This part of the document is protected: others have left only some places open.',
  errorOnlyComments: 'You can comment on this document, but not change it.',
  errorFormFormat: 'The text does not have the format that this field asks for.',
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
  warnProcessRightsChange: 'You may not edit the document any more. You can go on reading it.',
  errorUpdateVersion: 'The file has a newer version. The page will be loaded again.',
  titleUpdateVersion: 'New version',
  confirmMaxChangesSize:
    'The action changes more than the server can take at once.\nClick "Undo" to take it back, or "Continue" to keep the changes on this device. Then download the file or copy its text, so that nothing is lost.',
  textUndo: 'Undo',
  textContinue: 'Continue',
});
