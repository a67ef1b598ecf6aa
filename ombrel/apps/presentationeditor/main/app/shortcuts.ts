import { type SlideAction, slideShortcuts } from '#pravik/common/shortcuts/slideShortcuts.ts';
import { documentActionNames } from '../../../common/main/app/shortcuts.ts';
import { texts } from '../../../common/main/lib/util/Locale.ts';

/** How the actions of slides are called; those of their texts have the names that they have in documents. */
const slideActionNames: Readonly<Record<SlideAction, string>> = texts('PE.Shortcuts', {
  NewSlide: 'Add a slide',
  DuplicateSlide: 'Duplicate the selected drawings or the slide',
  StartSlideShow: 'Start the slide show',
  StartSlideShowHere: 'Start the slide show from this slide',
  GroupDrawings: 'Group the selected drawings',
  UngroupDrawings: 'Ungroup the selected drawings',
});

export const shortcuts = {
  table: slideShortcuts,
  names: (): Readonly<Record<string, string>> => ({ ...documentActionNames, ...slideActionNames }),
};
