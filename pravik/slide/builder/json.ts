import { editor } from '../../common/base/globals.ts';
import { pictureOf } from '../../common/builder/pictures.ts';
import { LoadFont } from '../../common/builder/run.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import { BinaryPPTYLoader } from '../../common/shapes/binary/BinaryPPTYLoader.ts';
import { lastOf, numbersOf } from '../../common/shapes/binary/drawingNumbers.ts';
import { writeSlidePayload } from '../../exchange/clipboard/slides/slidePayload.ts';
import { isObject, type JsonObject, listOf, objectOf } from '../../exchange/json/base/node.ts';
import { ReaderFromJSON, WriterToJSON } from '../../exchange/json/index.ts';
import { leadSlideLinks, placesFor } from '../model/pastedLinks.ts';
import type { Slide } from '../model/Slide.ts';
import { fitToSize } from '../transfer/fitToSize.ts';
import { readSlides, slideSections } from '../transfer/slidesPayload.ts';
import { ApiSlide, presentationOf } from './frame.ts';
import { readNotes, slideNode, writeNotes } from './slideNodes.ts';

// Slides as text that other scripts, and other presentations, take in: what stands on them can be read and changed there.
// What they stand on travels whole beside it.

/** A slide without its drawings, which are written for themselves. */
function bare(slide: Slide): Slide {
  const copy = slide.createDuplicate();
  copy.cSld.spTree = [];
  copy.timing = null;
  return copy;
}

const writeSlide = (slide: Slide, writer: WriterToJSON): JsonObject => ({
  type: 'slide',
  cSld: {
    name: slide.cSld.name ?? '',
    spTree: slide.cSld.spTree.flatMap((drawing) => writer.SerGraphicObject(drawing) ?? []),
  },
  layout: slide.Layout?.cSld.name ?? '',
  ...(slide.linkPlace !== null && { linkPlace: slide.linkPlace }),
  ...writeNotes(slide, writer),
  ...(slideNode.write(slide, writer) as JsonObject),
});

interface SlidesOptions {
  /** What the slides are made after. */
  readonly hasDesign: boolean;
  /** All layouts of their masters, not only those of the slides. */
  readonly hasAllLayouts: boolean;
  readonly hasTableStyles: boolean;
}

/** Slides, and what else is asked for. */
export function slidesToJson(slides: readonly Slide[], options: SlidesOptions): string {
  const { hasDesign, hasAllLayouts, hasTableStyles } = options;
  const writer = new WriterToJSON();
  const { Width: width, Height: height } = presentationOf();
  const design = (): string => writeSlidePayload(presentationOf(), [slideSections(slides.map(bare), hasAllLayouts)]);
  return JSON.stringify({
    type: 'slides',
    size: { width, height },
    slides: slides.map((slide) => writeSlide(slide, writer)),
    ...(hasTableStyles && { tblStyleLst: writer.SerTableStylesForWrite() }),
    ...(hasDesign && { design: ExecuteNoHistory(design, null, []) }),
  });
}

/** The slides that a design was made of, still without drawings. */
function readDesign(design: unknown): Slide[] {
  const model = presentationOf();
  const read = typeof design === 'string' ? readSlides(design, model) : null;
  if (!read) return [];
  for (const image of read.images) {
    const id = pictureOf(image.Url);
    if (id) image.SetUrl(id);
  }
  return read.slides;
}

/** Files know the styles of tables by names of their own. One that the presentation lacks comes from the text. */
function findTableStyles(json: unknown, reader: ReaderFromJSON): void {
  const model = presentationOf();
  const loader = new BinaryPPTYLoader();
  model.prepareLoader(loader);
  reader.knownTableStyle = (name) => loader.findTableStyle(name) ?? null;
  for (const [name, one] of Object.entries(objectOf(json))) {
    const style = reader.knownTableStyle(name) ? null : reader.TableStyleFromJSON(one);
    if (!style) continue;
    const id = model.globalTableStyles.Add(style);
    model.tableStyleGuids[id] = name;
    loader.map_table_styles[name] = id;
  }
}

function slideLike(name: unknown): Slide {
  const model = presentationOf();
  const layout = model.getLayouts().find(({ cSld }) => cSld.name !== null && cSld.name === name);
  return model.createSlide(layout ?? model.getNextLayout());
}

function copyOf(slide: Slide): Slide {
  const copy = slide.createDuplicate();
  copy.setLinkPlace(slide.linkPlace);
  return copy;
}

/** New slides that are in no presentation yet; null for a text that tells of none. */
export function slidesFromJson(text: string): ApiSlide[] | null {
  let given: JsonObject;
  try {
    given = objectOf(JSON.parse(text));
  } catch {
    return null;
  }
  const all = given['type'] === 'slides' ? listOf(given['slides']) : given['type'] === 'slide' ? [given] : [];
  if (!all.length || !all.every(isObject)) return null;
  const bases = readDesign(given['design']);
  const reader = new ReaderFromJSON(pictureOf);
  findTableStyles(given['tblStyleLst'], reader);
  const places = placesFor(all, presentationOf());
  const read = (json: JsonObject, index: number): Slide => {
    const slide = bases[index] ?? slideLike(json['layout']);
    reader.drawingsMap.clear();
    reader.map_shapes_by_id.clear();
    const { name, spTree } = objectOf(json['cSld']);
    if (typeof name === 'string' && name) slide.cSld.name = name;
    for (let left = slide.cSld.spTree.length; left > 0; left--) slide.removeFromSpTreeByPos(0);
    for (const one of listOf(spTree)) {
      const drawing = reader.GraphicObjFromJSON(one);
      if (drawing) slide.addToSpTreeToPos(slide.cSld.spTree.length, drawing);
    }
    reader.joinConnectors();
    slide.lastNumber = Math.max(slide.lastNumber, lastOf(numbersOf(slide.cSld.spTree)));
    slideNode.fill(json, slide, reader);
    readNotes(json['notesBody'], slide, reader);
    if (bases[index]) {
      slide.linkPlace = places.get(json['linkPlace']) ?? null;
      leadSlideLinks(slide.cSld.spTree, [], places);
    }
    return slide;
  };
  const model = presentationOf();
  const drafts = (): Slide[] => {
    const made = all.map(read);
    const { width: Width, height: Height } = objectOf(given['size']);
    if (typeof Width === 'number' && typeof Height === 'number')
      ExecuteNoHistory(() => fitToSize(made, [], [], { Width, Height }, model), null, []);
    return made;
  };
  // What others shall have whole is read without a trace, and copied: copies tell of all that they hold.
  const isShared = (editor as { sharing?: object } | null)?.sharing;
  const slides = isShared ? ExecuteNoHistory(drafts, null, []).map(copyOf) : drafts();
  const masters = new Set(slides.flatMap(({ Layout }) => Layout?.Master ?? []));
  for (const { name } of model.getFontsOf(slides, [...masters])) LoadFont(name);
  return slides.map((slide) => new ApiSlide(slide));
}
