/*
 * Gives the presentation editor its wordings under short names. `{0}` and `{1}` are places for
 * values such as the number of a slide, so a changed wording has to keep them.
 */
import { texts } from '../../../../common/main/lib/util/Locale.ts';

export const slideTexts = texts('PE.Views.Slides', {
  titleText: 'Quorvane Presentation Editor',
  slideIndexText: 'Slide {0} of {1}',
  textSlides: 'Slides',
  textSlide: 'Slide {0}',
  capNewSlide: 'New Slide',
  tipNewSlide: 'Add a slide',
  capFitSlide: 'Fit to Slide',
  textDuplicate: 'Duplicate slide',
  textDeleteSlide: 'Delete slide',
  textMoveUp: 'Move earlier',
  textMoveDown: 'Move later',
  promptTitle: 'Click to add title',
  promptSubtitle: 'Click to add subtitle',
  promptText: 'Click to add text',
  promptPicture: 'Picture',
  promptTable: 'Table',
  promptChart: 'Chart',
});
