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
