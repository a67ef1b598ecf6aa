/*
 * Holds the English texts of the slide show under one key, for the presenter's page and the slide
 * panel alike. In textPlace, strings.format puts the slide's number for {0} and the count for {1}.
 */
import { texts } from '../../../../common/main/lib/util/Locale.ts';

export const showTexts = texts('PE.Views.SlideShow', {
  capFromStart: 'From Start',
  tipFromStart: 'Show the slides from the first one on',
  capFromCurrent: 'From This Slide',
  tipFromCurrent: 'Show the slides from this one on',
  capPresenter: 'Presenter View',
  tipPresenter: 'Show the slides, and in a second window notes and time',
  textNoWindow: 'The browser has not opened the second window. Allow this page to open windows and try again.',
  textNextSlide: 'Next',
  textNoNotes: 'This slide has no notes.',
  textFill: 'Fill the screen',
  textShow: 'Slide show',
  textPrevious: 'Previous slide',
  textNext: 'Next slide',
  textEnd: 'End the show',
  textIsOver: 'This was the last slide.',
  textPlace: '{0} of {1}',
});
