/*
 * Gives scripts small objects to hold in place of the model: a wrapper keeps a reference to its
 * model object and adds no state of its own beyond that, at most with the theme or master it came
 * from. Slides, layouts and masters share a base class with a common `model`, so one method body
 * can serve all three. The script methods are put on these classes elsewhere, by
 * addWrapperMethods. The functions at the end go from model objects to fitting wrappers and
 * convert lengths between millimetres and EMU.
 */
import { g_dKoef_emu_to_mm } from '../../common/base/units.ts';
import { Wrapper } from '../../common/builder/wrapper.ts';
import type { Ph } from '../../common/format/shape/nonVisual.ts';
import type { ClrScheme } from '../../common/format/theme/ClrScheme.ts';
import type { CTheme } from '../../common/format/theme/CTheme.ts';
import type { FmtScheme } from '../../common/format/theme/FmtScheme.ts';
import type { FontScheme } from '../../common/format/theme/FontScheme.ts';
import type { CGraphicFrame } from '../../common/shapes/objects/CGraphicFrame.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { GetApiDrawing as apiDrawingOf } from '../../word/builder/drawingClasses.ts';
import { ApiDrawing, private_GetLogicDocument } from '../../word/builder/frame.ts';
import type { CTable } from '../../word/table/CTable.ts';
import type { CPresentation } from '../model/CPresentation.ts';
import type { MasterSlide } from '../model/MasterSlide.ts';
import { Slide } from '../model/Slide.ts';
import type { SlideBase } from '../model/SlideBase.ts';
import { SlideLayout } from '../model/SlideLayout.ts';

// The classes that scripts know a presentation by. Its texts have those of documents.

export const presentationOf = (): CPresentation => private_GetLogicDocument() as unknown as CPresentation;

export class ApiPresentation extends Wrapper {
  constructor(readonly Presentation: CPresentation) {
    super();
  }
}

/** A slide, or what slides are made after. */
export abstract class ApiSlideBase extends Wrapper {
  /**
   * Subclasses answer with the object they hold under their own name, so shared methods need not
   * know which kind they got.
   */
  abstract readonly model: SlideBase;
}

export class ApiSlide extends ApiSlideBase {
  constructor(readonly Slide: Slide) {
    super();
  }
  get model(): Slide {
    return this.Slide;
  }
}

/** What the speaker has beside a slide. */
export class ApiNotesPage extends Wrapper {
  /**
   * The slide is held, not its notes, so the notes are looked up afresh at each question.
   */
  constructor(readonly Slide: Slide) {
    super();
  }
}

export class ApiLayout extends ApiSlideBase {
  constructor(readonly Layout: SlideLayout) {
    super();
  }
  get model(): SlideLayout {
    return this.Layout;
  }
}

export class ApiMaster extends ApiSlideBase {
  constructor(readonly Master: MasterSlide) {
    super();
  }
  get model(): MasterSlide {
    return this.Master;
  }
}

export class ApiTheme extends Wrapper {
  constructor(
    readonly Theme: CTheme,
    readonly Master: MasterSlide | null = null,
  ) {
    super();
  }
}

export class ApiThemeColorScheme extends Wrapper {
  /**
   * Unlike the theme beside it, the scheme is not readonly: another one can be put in its place in
   * the same wrapper.
   */
  constructor(
    public ColorScheme: ClrScheme,
    readonly Theme: CTheme | null = null,
  ) {
    super();
  }
}

export class ApiThemeFormatScheme extends Wrapper {
  constructor(
    public FormatScheme: FmtScheme,
    readonly Theme: CTheme | null = null,
  ) {
    super();
  }
}

export class ApiThemeFontScheme extends Wrapper {
  constructor(
    public FontScheme: FontScheme,
    readonly Theme: CTheme | null = null,
  ) {
    super();
  }
}

export class ApiPlaceholder extends Wrapper {
  constructor(readonly Placeholder: Ph) {
    super();
  }
}

/** A table with the frame that it stands in. */
export class ApiTable extends ApiDrawing {
  /**
   * Narrows the type and emits no field, so the value that the parent class has set is not
   * overwritten with undefined.
   */
  declare readonly Drawing: CGraphicFrame;
  /**
   * The assertion rests on GetApiDrawing, which makes this wrapper just for frames whose
   * graphicObject is set.
   */
  get Table(): CTable {
    return this.Drawing.graphicObject!;
  }
}

export const GetApiDrawing = (drawing: CGraphicObjectBase): ApiDrawing =>
  'graphicObject' in drawing && drawing.graphicObject ? new ApiTable(drawing) : apiDrawingOf(drawing);

export function slideWrapper(owner: unknown): ApiSlideBase | null {
  if (owner instanceof Slide) return new ApiSlide(owner);
  if (owner instanceof SlideLayout) return new ApiLayout(owner);
  // Masters are found by identity among those of the open presentation, so one that is not in it
  // yet gives null, while slides and layouts are known by their class alone.
  const master = presentationOf().slideMasters.find((one) => one === owner);
  return master ? new ApiMaster(master) : null;
}

/** What stands on slides, without members of groups. */
export const drawingsOfSlides = (): CGraphicObjectBase[] => presentationOf().Slides.flatMap(({ cSld }) => cSld.spTree);

export const inMM = (emus: number): number => emus * g_dKoef_emu_to_mm;
/**
 * Rounds, as EMUs are whole numbers: at 36000 to the millimetre, 25.4 becomes 914400. The way back
 * is not rounded.
 */
export const inEMU = (millimetres: number): number => Math.round(millimetres / g_dKoef_emu_to_mm);
