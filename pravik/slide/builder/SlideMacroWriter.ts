/*
 * Turns what is done on slides into lines of a macro. A table leads from the number of a history
 * step to a function that builds its lines from the document after the step, and for some steps
 * also from a value taken before it. `SlideMacroWriter` gives this table to the general writer and
 * adds moves between slides, for which it remembers the slide that the script has reached.
 */
import * as steps from '../../common/base/codes/historyDescriptions.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { keyOfDrawing } from '../../word/builder/drawingKeys.ts';
import { MacroWriter } from '../../word/builder/MacroWriter.ts';
import { call, type RecordedStep, row, type StepLine, textSteps } from '../../word/builder/recordedSteps.ts';
import type { CursorPlace } from '../../word/builder/textPlaces.ts';
import type { CDocument } from '../../word/document/CDocument.ts';
import type { CPresentation } from '../model/CPresentation.ts';
import type { Slide } from '../model/Slide.ts';
import type { SlideLayout } from '../model/SlideLayout.ts';
import { drawingsOfCurrentSlide } from './cursor.ts';
import { inEMU } from './frame.ts';

const slidesOf = (document: CDocument) => (document as unknown as CPresentation).Slides;

/** Where the selected drawings have come to. */
const placeDrawings = row(({ document }) =>
  (document.getGraphicController(document.CurPage)?.selectedObjects ?? []).map((drawing) => {
    const { x, y, extX, extY } = drawing.getFrame();
    const key = keyOfDrawing(drawing, drawingsOfCurrentSlide(document as unknown as CPresentation));
    return call('PlaceDrawing', key, ...[x, y, extX, extY].map(inEMU));
  }),
);

/** Themes may have layouts of the same name: where another one was chosen, it is named. */
function changeTheme(...[from, to]: (Pick<Slide, 'Layout'> | undefined)[]): string[] {
  const master = to?.Layout?.Master;
  const name = master?.Theme?.name;
  return name && from?.Layout && from.Layout.Master !== master ? [call('ChangeTheme', name, false)] : [];
}

/**
 * The steps for text come first, so an entry below would replace one of the same number.
 */
const slideSteps: ReadonlyMap<number, StepLine> = new Map([
  ...textSteps,
  [
    steps.historydescription_Presentation_AddSlide,
    row(({ document }) => {
      // It is shown once the command has ended.
      const [shown, added] = slidesOf(document).slice(document.CurPage);
      const name = added?.Layout?.cSld.name;
      return [name ? call('AddSlide', name) : call('AddSlide'), ...changeTheme(shown, added)];
    }),
  ],
  [
    steps.historydescription_Presentation_DuplicateSlide,
    row(
      ({ document, before }: RecordedStep<number>) =>
        slidesOf(document).length === before + 1 ? [call('DuplicateSlide')] : [],
      (document): number => slidesOf(document).length,
    ),
  ],
  [
    steps.historydescription_Presentation_RemoveSlide,
    row(
      ({ document, before }: RecordedStep<number>) =>
        slidesOf(document).length === before - 1 ? [call('DeleteSlide')] : [],
      (document): number => slidesOf(document).length,
    ),
  ],
  [
    steps.historydescription_Presentation_ChangeLayout,
    row(
      ({ document, before }: RecordedStep<SlideLayout | null>) => {
        const slide = slidesOf(document)[document.CurPage];
        const name = slide?.Layout?.cSld.name;
        // The theme goes first, so that the name of the layout is then looked up in the right one.
        return name ? [...changeTheme({ Layout: before }, slide), call('ChangeLayout', name)] : [];
      },
      (document) => slidesOf(document)[document.CurPage]?.Layout ?? null,
    ),
  ],
  [
    steps.historydescription_Presentation_ApplyTheme,
    row(({ document }) => {
      const slides = slidesOf(document);
      const master = slides[document.CurPage]?.Layout?.Master;
      const name = master?.Theme?.name;
      return name
        ? [
            call(
              'ChangeTheme',
              name,
              slides.every(({ Layout }) => Layout?.Master === master),
            ),
          ]
        : [];
    }),
  ],
  [steps.historydescription_CommonDrawings_MoveShapes, placeDrawings],
  [steps.historydescription_CommonDrawings_ResizeShapes, placeDrawings],
]);

/** The same for presentations, where people go from slide to slide. */
export class SlideMacroWriter extends MacroWriter {
  private slide: number;

  constructor(presentation: CPresentation) {
    super(presentation, slideSteps);
    this.slide = presentation.CurPage;
  }

  protected override allDrawings(): readonly CGraphicObjectBase[] {
    return drawingsOfCurrentSlide(this.document as unknown as CPresentation);
  }

  /**
   * If the command shows slide 1 while the script is at 0, 1 is noted here, and the next move does
   * not add a needless `MoveToSlide`.
   */
  override begin(description: number, data: unknown): void {
    super.begin(description, data);
    // Some commands show another slide when they have ended.
    const { shown } = (data ?? {}) as { readonly shown?: unknown };
    if (typeof shown === 'number') this.slide = shown;
  }

  protected override linesOfMove(now: CursorPlace | null): readonly string[] {
    const { CurPage } = this.document;
    // The step is relative: from slide 3 to slide 1 it is -2, and 0 gives no line. The new slide
    // is stored at once, so that the same move is not recorded twice.
    const step = CurPage - this.slide;
    this.slide = CurPage;
    return [
      ...(step ? [call('MoveToSlide', step)] : []),
      ...super.linesOfMove(this.document.targetContent ? now : null),
    ];
  }
}
