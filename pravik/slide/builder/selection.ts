import { addWrapperMethods, methodFor, Wrapper } from '../../common/builder/wrapper.ts';
import { giveSelectionBack } from '../../word/builder/personsSelection.ts';
import { GetApiDrawing, presentationOf } from './frame.ts';

/** What the person has selected. */
export class ApiSelection extends Wrapper {}

const selected = () => {
  const model = presentationOf();
  giveSelectionBack(model);
  return model.Slides[model.CurPage]?.graphicObjects.selectedObjects ?? [];
};

const selection = methodFor<ApiSelection>();
addWrapperMethods('ApiSelection', ApiSelection, 'selection', {
  GetType: selection([], () => {
    const model = presentationOf();
    if (model.isInNotes()) return 'none';
    if (model.targetContent) return 'text';
    return selected().length ? 'shapes' : 'none';
  }),
  GetShapes: selection([], () => selected().map(GetApiDrawing)),
});
