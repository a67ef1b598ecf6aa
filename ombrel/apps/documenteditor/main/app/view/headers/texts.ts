/*
 * Holds the words for editing headers and footers under one locale key. HeaderBar picks its title
 * from here by page kind and may append textAsBefore in brackets, as in "First page header (same
 * as before)", which is why that text begins in lower case.
 */
import { texts } from '../../../../../common/main/lib/util/Locale.ts';

export const headerTexts = texts('DE.Views.Headers', {
  capHeaders: 'Header & Footer',
  tipHeaders: 'Edit what stands above and below the text of every page',
  mniEditHeader: 'Edit header',
  mniEditFooter: 'Edit footer',
  mniRemoveHeader: 'Remove header',
  mniRemoveFooter: 'Remove footer',

  textHeader: 'Header',
  textFooter: 'Footer',
  textFirstHeader: 'First page header',
  textFirstFooter: 'First page footer',
  textEvenHeader: 'Even page header',
  textEvenFooter: 'Even page footer',
  textOddHeader: 'Odd page header',
  textOddFooter: 'Odd page footer',
  textAsBefore: 'same as before',
  mniFirstPage: 'Different first page',
  mniEvenOdd: 'Different odd and even pages',
  mniLinked: 'Same as in the section before',
  mniPageNumber: 'Insert page number',
  mniSettings: 'Distance and page numbers…',
  mniRemove: 'Remove',
  tipPrevious: 'Previous',
  tipNext: 'Next',
  textClose: 'Close',
});
