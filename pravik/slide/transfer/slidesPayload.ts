import type { TextListStyle } from '../../common/format/text/TextListStyle.ts';
import type { CTheme } from '../../common/format/theme/CTheme.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import { BinaryPPTYLoader } from '../../common/shapes/binary/BinaryPPTYLoader.ts';
import type { CBuilderImages } from '../../common/shapes/binary/CBuilderImages.ts';
import {
  keepUsualLooks,
  keepUsualSizes,
  usualTexts as usualTextsOf,
} from '../../common/shapes/transfer/usualTextSizes.ts';
import { asShown } from '../../exchange/clipboard/slides/DrawingCopyObject.ts';
import { recordReader as reader, recordSection as sectionOf } from '../../exchange/clipboard/slides/recordSections.ts';
import { type PayloadSection, readSlidePayload } from '../../exchange/clipboard/slides/slidePayload.ts';
import { usualTextsReader, usualTextsSection } from '../../exchange/clipboard/slides/usualTexts.ts';
import { commentAuthors } from '../binary/commentRecords.ts';
import { type Place, place } from '../binary/slideEntries.ts';
import { notesPage, slide, slideLayout, slideMaster } from '../binary/slideRecords.ts';
import type { CommentAuthor } from '../comments/slideComments.ts';
import type { CNotes } from '../model/CNotes.ts';
import type { CPresentation } from '../model/CPresentation.ts';
import type { MasterSlide } from '../model/MasterSlide.ts';
import type { Slide } from '../model/Slide.ts';
import type { SlideBase } from '../model/SlideBase.ts';
import type { SlideLayout } from '../model/SlideLayout.ts';
import { fitToSize } from './fitToSize.ts';

// Slides on their way to another presentation, with what they are made after. Who belongs to whom stands in a section of
// its own: the place of each slide's layout and notes, of each layout's master, and of each master's theme.

const present = <T>(values: readonly (T | null)[]): T[] => [
  ...new Set(values.filter((value): value is T => value !== null)),
];

/** A copy for other files, which know nothing of the parts of this one. */
function forOthers<T extends SlideBase>(source: T): T {
  const copy = source.createDuplicate();
  copy.kept = undefined;
  copy.cSld.kept = undefined;
  copy.cSld.spTree = copy.cSld.spTree.map(asShown);
  return copy;
}

/** Slides with their layouts, or with all that their masters have. */
export const slideSections = (slides: readonly Slide[], hasAllLayouts = false): PayloadSection[] =>
  ExecuteNoHistory(
    () => {
      const used = present(slides.map(({ Layout }) => Layout));
      const masters = present(used.map(({ Master }) => Master));
      const layouts = hasAllLayouts ? masters.flatMap(({ sldLayoutLst }) => sldLayoutLst) : used;
      const themes = present(masters.map(({ Theme }) => Theme));
      const notes = present(slides.map((one) => one.writtenNotes));
      const copies = slides.map(forOthers);
      const authors: CommentAuthor[] = [];
      for (const copy of copies) copy.storeComments(authors);
      const places = [
        ...slides.flatMap((one) => [layouts.indexOf(one.Layout!), notes.indexOf(one.writtenNotes!)]),
        ...layouts.map(({ Master }) => masters.indexOf(Master!)),
        ...masters.map(({ Theme }) => themes.indexOf(Theme!)),
        ...slides.map(({ linkPlace }) => linkPlace ?? -1),
      ];
      return [
        sectionOf('SlideObjects', copies, slide),
        sectionOf('Authors', [{ members: authors, kept: undefined }], commentAuthors),
        sectionOf('Layouts', layouts, slideLayout),
        sectionOf('Masters', masters, slideMaster),
        sectionOf('Notes', notes.map(forOthers), notesPage),
        usualTextsSection(slides[0]?.presentation),
        { name: 'Themes', records: themes.map((theme) => (writer) => writer.WriteTheme(theme)) },
        sectionOf<Place>(
          'Places',
          places.map((one) => ({ place: one })),
          place,
        ),
      ];
    },
    null,
    [],
  );

/**
 * The slides of a payload with all that they are made after, in the format of the presentation, and the pictures that
 * came along; null without slides.
 */
export function readSlides(
  data: string,
  presentation: CPresentation,
): { slides: Slide[]; images: CBuilderImages[]; isOwn: boolean } | null {
  const loader = new BinaryPPTYLoader();
  presentation.prepareLoader(loader);
  const [slides, notes]: [Slide[], CNotes[]] = [[], []];
  const [layouts, masters]: [SlideLayout[], MasterSlide[]] = [[], []];
  const [themes, places]: [(CTheme | null)[], Place[]] = [[], []];
  const usualTexts: TextListStyle[] = [];
  const authors: { readonly members: CommentAuthor[] }[] = [];
  const payload = readSlidePayload(data, loader, () => ({
    SlideObjects: reader(slides, slide),
    Authors: reader(authors, commentAuthors),
    Layouts: reader(layouts, slideLayout),
    Masters: reader(masters, slideMaster),
    Notes: reader(notes, notesPage),
    Themes: () => void themes.push(loader.ReadTheme()),
    Places: reader(places, place),
    ...usualTextsReader(usualTexts),
  }));
  if (!payload || !slides.length) return null;
  let at = 0;
  const next = <T>(list: readonly (T | null)[]): T | null => list[places[at++]?.place ?? -1] ?? null;
  const join = (): void => {
    for (const one of slides) {
      one.Layout = next(layouts);
      one.notes = next(notes);
    }
    for (const layout of layouts) next(masters)?.addToSldLayoutLstToPos(Infinity, layout);
    for (const master of masters) master.setTheme(next(themes));
  };
  // The last step is over, and knows nothing of them.
  ExecuteNoHistory(join, null, []);
  for (const one of slides) {
    one.Load_Comments(authors.flatMap(({ members }) => members));
    // Links from one of them to another know it by this.
    const known = places[at++]?.place ?? -1;
    one.linkPlace = known < 0 ? null : known;
  }
  // Without its layout, a slide has neither places nor looks.
  if (!slides.every(({ Layout }) => Layout?.Master?.Theme)) return null;
  const settle = (): void => {
    for (const style of usualTexts) {
      const usualHere = presentation.defaultTextStyle ?? null;
      for (const { cSld } of [...slides, ...layouts, ...masters]) keepUsualSizes(cSld.spTree, style, usualHere);
      // Only slides that look as they did bring these.
      for (const { cSld } of [...layouts, ...masters]) keepUsualLooks(cSld.spTree, style, usualHere);
      for (const one of slides) usualTextsOf.set(one, style);
    }
    fitToSize(slides, layouts, masters, payload.size, presentation);
  };
  ExecuteNoHistory(settle, null, []);
  return { slides, images: payload.images, isOwn: payload.isOwn };
}
