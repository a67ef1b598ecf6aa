/*
 * Tells a script what is selected, as a kind and as wrapped drawings, reading the state of the
 * open presentation anew at each call.
 */
import { editor } from '../../common/base/globals.ts';
import { addWrapperMethods, methodFor, Wrapper } from '../../common/builder/wrapper.ts';
import { giveSelectionBack } from '../../word/builder/personsSelection.ts';
import type { kwe_slides_api } from '../api/kwe_slides_api.ts';
import { GetApiDrawing, presentationOf } from './frame.ts';

/** What the person has selected. */
export class ApiSelection extends Wrapper {}

const selected = () => {
  const model = presentationOf();
  giveSelectionBack(model);
  // Without a current slide, as in an empty presentation, the list is empty.
  return model.Slides[model.CurPage]?.graphicObjects.selectedObjects ?? [];
};

const selection = methodFor<ApiSelection>();
addWrapperMethods('ApiSelection', ApiSelection, 'selection', {
  GetType: selection([], () => {
    // The first match wins, so text being edited answers 'text' even while its shape is selected.
    if ((editor as unknown as kwe_slides_api | null)?.areSlidesMeant) return 'slides';
    const model = presentationOf();
    if (model.isInNotes()) return 'none';
    if (model.targetContent) return 'text';
    return selected().length ? 'shapes' : 'none';
  }),
  GetShapes: selection([], () => selected().map(GetApiDrawing)),
});
