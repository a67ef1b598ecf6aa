import { texts } from '../../../../common/main/lib/util/Locale.ts';

export const showTexts = texts('PE.Views.SlideShow', {
  capFromStart: 'From Start',
  tipFromStart: 'Show the slides from the first one on',
  capFromCurrent: 'From This Slide',
  tipFromCurrent: 'Show the slides from this one on',
  textShow: 'Slide show',
  textPrevious: 'Previous slide',
  textNext: 'Next slide',
  textEnd: 'End the show',
  textIsOver: 'This was the last slide.',
  textPlace: '{0} of {1}',
});
