/*
 * Puts objects and other new drawings into the middle of a slide and exchanges old equations for
 * ones that can be edited. Insertions hand over a function that makes the drawings, so they are
 * created inside the step that adds them. Conversion first gathers all equations and then replaces
 * them one by one within a single change.
 */
import {
  historydescription_Document_AddEquation,
  historydescription_Presentation_AddDrawing,
} from '../../common/base/codes/historyDescriptions.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { createOleObject, type NewOleObject } from '../../common/shapes/create/createOleObject.ts';
import { equationBox, oldEquations, replaceInGroup } from '../../common/shapes/create/equationBox.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import type { COleObject } from '../../common/shapes/objects/COleObject.ts';
import type { ParaDrawing } from '../../word/drawing/ParaDrawing.ts';
import type { CPresentation } from './CPresentation.ts';
import type { Slide } from './Slide.ts';

/** The objects of other programs on slides. */
export const slideObjects = methodsOf<CPresentation>()({
  AddOleObject(object: NewOleObject): ParaDrawing | null {
    const { x, y } = this.startInMiddle(object.width, object.height);
    this.addToSlide(() => [createOleObject(object, x, y)], historydescription_Presentation_AddDrawing);
    // The object stands on the slide itself, so there is no drawing in a paragraph to give back.
    return null;
  },

  /** Puts a new drawing into the middle of the slide. */
  AddNewDrawing(make: () => CGraphicObjectBase | null, width: number, height: number): ParaDrawing | null {
    this.insertOnSlide(() => {
      const drawing = make();
      const { x, y } = this.startInMiddle(width, height);
      drawing?.spPr?.xfrm?.setOffX(x);
      drawing?.spPr?.xfrm?.setOffY(y);
      // If nothing could be made, the empty list leaves nothing to insert.
      return drawing ? [drawing] : [];
    });
    return null;
  },

  /** Puts equations that can be edited in the place of an old one, or of all, as one step to undo. */
  ConvertOldEquations(only: COleObject | null): void {
    // All matches are gathered before the first replacement, so the trees don't change while they
    // are searched.
    const found = this.Slides.flatMap((slide) =>
      oldEquations(slide.cSld.spTree).flatMap((object) => (!only || object === only ? [{ slide, object }] : [])),
    );
    // Without a match, the cursor stays in its text and no step to undo is made.
    if (!found.length) return;
    this.leaveText();
    this.changeDrawings(historydescription_Document_AddEquation, () => {
      for (const { slide, object } of found) this.replaceInPlace(slide, object, equationBox(object));
    });
    this.UpdateInterface();
  },

  replaceInPlace(slide: Slide, old: CGraphicObjectBase, added: CGraphicObjectBase): void {
    if (old.group) {
      replaceInGroup(old, added);
      return;
    }
    // The index is read before the removal, so the new drawing gets the same position in the tree
    // and with it the same layer among its neighbours.
    const place = slide.cSld.spTree.indexOf(old);
    slide.removeFromSpTreeByPos(place);
    slide.addToSpTreeToPos(place, added);
  },
});
