/*
 * Holds the words that the PDF editor shows for its title, its "Pages" tab, the blacking out and
 * the checks of field values. They go to texts() under one key, and other modules read them as
 * properties of pdfTexts. Where a text has {0} or {1}, the caller has to put the values in before
 * showing it.
 */
import { texts } from '../../../common/main/lib/util/Locale.ts';

/**
 * Only txtFieldBetween takes two values: 1 and 10 give "The value must be between 1 and 10." The
 * words on blacking out keep marking and applying apart, because by these texts what is merely
 * marked can still be read.
 */
export const pdfTexts = texts('DE.Views.PdfPages', {
  titleText: 'Quorvane PDF Editor',
  textTabPages: 'Pages',
  capEmptyPage: 'Empty Page',
  tipEmptyPage: 'Insert an empty page behind this one',
  capOtherFile: 'From a File',
  tipOtherFile: 'Insert the pages of another PDF file behind this one',
  capDeletePage: 'Delete',
  tipDeletePage: 'Delete this page',
  capMoveUp: 'Move Up',
  tipMoveUp: 'Put this page before the one above',
  capMoveDown: 'Move Down',
  tipMoveDown: 'Put this page behind the one below',
  capMark: 'Black Out',
  tipMark: 'Mark what is to be blacked out. Press a mark to take it away',
  capApply: 'Apply',
  tipApply: 'Black out what is marked',
  txtApply:
    'What is marked is going to be black: texts, pictures, fields and notes under it go for good. You can undo this until the file is saved. Do you want to go on?',
  txtMarked: 'Marked: {0}. "Apply" on the tab "Pages" blacks it out.',
  txtMarksLeft:
    'What is marked can still be read in the saved file. Choose "Apply" on the tab "Pages", then save again.',
  txtNothingMarked: 'Nothing is marked yet. Choose "Black Out", and draw a frame around what nobody shall read.',
  txtBadFile: 'These pages could not be inserted: the file is damaged, or protected by a password.',
  txtCopyReady: 'The text is ready. Copy it once more to take it to other programs.',
  txtFieldFormat: '"{0}" does not fit this field.',
  txtFieldLeast: 'The value must be at least {0}.',
  txtFieldGreatest: 'The value must be at most {0}.',
  txtFieldBetween: 'The value must be between {0} and {1}.',
});
