/*
 * Lets scripts go from slide to slide, add, copy and delete slides, change their look, and place
 * or select drawings where the cursor is. The methods keep no state of their own: they fetch the
 * presentation through `presentationAtCursor` and work on the slide that `CurPage` names at that
 * moment, so a move changes what later calls act on. Drawings are found by key among those of the
 * current slide and selected through its graphic controller.
 */
import { historydescription_Presentation_AddDrawing } from '../../common/base/codes/historyDescriptions.ts';
import { flag, list, text, whole, wrapped } from '../../common/builder/arguments.ts';
import { addWrapperMethods, methodFor } from '../../common/builder/wrapper.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { ApiCursor, documentAtCursor } from '../../word/builder/cursor.ts';
import { drawingKey, drawingsByKeys } from '../../word/builder/drawingKeys.ts';
import { emus, size } from '../../word/builder/drawingMethods.ts';
import { ApiDrawing } from '../../word/builder/frame.ts';
import type { CPresentation } from '../model/CPresentation.ts';
import { placeDrawing } from './drawings.ts';
import { GetApiDrawing } from './frame.ts';
import { isPlaced } from './slides.ts';

/** The cursor, with the slide that it is on. */
export class ApiSlideCursor extends ApiCursor {}

/**
 * The shared cursor knows its document as a text document. The cast goes through `unknown`, so the
 * compiler checks nothing: it holds as long as the open document is a presentation.
 */
const presentationAtCursor = (): CPresentation => documentAtCursor() as unknown as CPresentation;

/**
 * Hands out the slide's own list, not a copy, so a caller that removes drawings while going
 * through it has to copy it first. With no current slide the list is empty.
 */
export const drawingsOfCurrentSlide = (presentation: CPresentation): readonly CGraphicObjectBase[] =>
  presentation.Slides[presentation.CurPage]?.cSld.spTree ?? [];

const cursor = methodFor<ApiSlideCursor>();
const refused = { refused: false };

addWrapperMethods('ApiSlideCursor', ApiSlideCursor, 'cursor', {
  /** Goes so many slides on, or back. */
  MoveToSlide: cursor(
    [whole()],
    (_own, step) => {
      const presentation = presentationAtCursor();
      const index = presentation.CurPage + step;
      // From slide 0 a step of -1 gives the index -1, where no slide is. The check comes before
      // anything else, so a refused move leaves text editing and the view as they were.
      if (!presentation.Slides[index]) return false;
      // Text editing is ended while its slide is still the current one; only then is the other
      // slide shown.
      presentation.leaveText();
      presentation.showSlide(index);
      return true;
    },
    refused,
  ),
  /** Adds a slide behind the current one, after the layout of that name or after that which comes next. */
  AddSlide: cursor([text('')], (_own, name) => {
    const presentation = presentationAtCursor();
    // The test for `name` keeps the empty default from matching a layout whose name is empty. An
    // unknown name passes null as well, so a slide is added in that case too, unlike
    // `ChangeLayout`, which refuses.
    presentation.addSlide(presentation.getLayouts().find(({ cSld }) => name && cSld.name === name) ?? null);
    return true;
  }),
  DuplicateSlide: cursor([], () => {
    const presentation = presentationAtCursor();
    presentation.duplicateSlide(presentation.CurPage);
    return true;
  }),
  DeleteSlide: cursor([], () => {
    const presentation = presentationAtCursor();
    // The number is taken before the deletion, since the model's list may shrink in place.
    // Comparing it afterwards tells the script whether a slide really went.
    const { length } = presentation.Slides;
    presentation.deleteSlide(presentation.CurPage);
    return presentation.Slides.length < length;
  }),

  /** Makes the current slide after the layout of that name. */
  ChangeLayout: cursor(
    [text()],
    (_own, name) => {
      const presentation = presentationAtCursor();
      const layout = presentation.getLayouts().find(({ cSld }) => cSld.name === name);
      if (layout) presentation.changeLayout(layout);
      return layout !== undefined;
    },
    refused,
  ),
  /** Gives the current slide, or all of them, the theme of that name, which the presentation has already. */
  ChangeTheme: cursor(
    [text(), flag(true)],
    (_own, name, isForAll) => {
      const presentation = presentationAtCursor();
      const master = presentation.slideMasters.find(({ Theme }) => Theme?.name === name);
      const { Slides, CurPage } = presentation;
      // The slice gives a list with the current slide, or an empty one if there is none, so both
      // branches pass the same kind of value.
      if (master) presentation.applyMaster(master, isForAll ? Slides : Slides.slice(CurPage, CurPage + 1));
      return master !== undefined;
    },
    refused,
  ),
  /** Puts a drawing that stands nowhere yet onto the current slide. It is selected then. */
  AddDrawing: cursor(
    [wrapped([ApiDrawing]), emus, emus],
    (_own, { Drawing }, x, y) => {
      // A drawing in a group or already on a slide is refused, as adding it again would put one
      // object in two places.
      if (Drawing.group || isPlaced(Drawing)) return false;
      const { extX, extY, rot, flipH, flipV } = Drawing.getFrame();
      // Size, rotation and flips are passed on unchanged; the position alone is new.
      Drawing.setTransformParams(x, y, extX, extY, rot, flipH, flipV);
      presentationAtCursor().addToSlide(() => [Drawing], historydescription_Presentation_AddDrawing);
      return true;
    },
    refused,
  ),

  SelectDrawings: cursor([list([])], (_own, names) => {
    const presentation = presentationAtCursor();
    const found = drawingsByKeys(names, drawingsOfCurrentSlide(presentation));
    presentation.leaveText();
    const controller = presentation.getGraphicController(presentation.CurPage);
    // The old selection goes even if no key matches, so an answer of false can still leave the
    // script with nothing selected.
    controller?.resetSelection();
    for (const one of found) controller?.selectObject(one, presentation.CurPage);
    return found.length > 0;
  }),
  GetDrawings: cursor([], () => {
    const presentation = presentationAtCursor();
    return (presentation.getGraphicController(presentation.CurPage)?.selectedObjects ?? []).map(GetApiDrawing);
  }),
  PlaceDrawing: cursor(
    [drawingKey, emus, emus, size, size],
    (_own, name, x, y, extX, extY) => {
      // The key may match nothing, in which case the first element is undefined and the call is
      // refused without a change.
      const [drawing] = drawingsByKeys([name], drawingsOfCurrentSlide(presentationAtCursor()));
      if (!drawing) return false;
      placeDrawing(drawing, { x, y, extX, extY });
      return true;
    },
    refused,
  ),
});
