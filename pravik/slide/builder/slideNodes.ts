/*
 * Translates what a slide holds beside its drawings to JSON and back. Tables of rows pair a JSON
 * key with a property and the kind of its value, and slideNode joins them for a whole slide. Its
 * own rows read through the slide's setters instead of assigning fields. Notes are handled by
 * separate functions, because they live in an object of their own that must be attached before it
 * can be filled.
 */
import { CBg, CBgPr } from '../../common/format/masters/CBg.ts';
import { flag, isObject, list, node, number, rowsOf, text } from '../../exchange/json/base/node.ts';
import { fillNode } from '../../exchange/json/drawings/fills.ts';
import { styleRef } from '../../exchange/json/drawings/shapeProperties.ts';
import { colorMap } from '../../exchange/json/drawings/themes.ts';
import type { ReaderFromJSON, WriterToJSON } from '../../exchange/json/index.ts';
import { CKweSlideTransition } from '../model/CKweSlideTransition.ts';
import { CTiming } from '../model/CTiming.ts';
import type { Slide } from '../model/Slide.ts';
import { presentationOf } from './frame.ts';

// What a slide says of itself beside its drawings.

const ground = rowsOf<CBgPr>();
const background = rowsOf<CBg>();
const backgroundNode = node(
  () => new CBg(),
  [
    background('bwMode', 'bwMode', number),
    background(
      'bgPr',
      'bgPr',
      node(() => new CBgPr(), [ground('fill', 'Fill', fillNode), ground('shadeToTitle', 'shadeToTitle', flag)]),
    ),
    background('bgRef', 'bgRef', styleRef),
  ],
);

const transition = rowsOf<CKweSlideTransition>();
const transitionNode = node(
  () => new CKweSlideTransition(),
  [
    transition('advClick', 'SlideAdvanceOnMouseClick', flag),
    transition('advAfter', 'SlideAdvanceAfter', flag),
    transition('advTm', 'SlideAdvanceDuration', number),
    transition('dur', 'TransitionDuration', number),
    transition('kind', 'TransitionType', number),
    transition('names', 'OptionNames', list(text)),
    transition('values', 'OptionValues', list(text)),
  ],
);

const shown = rowsOf<Slide>();
/**
 * The factory makes a slide after the next layout; slidesFromJson does not need it, as it fills a
 * slide that it already has.
 */
export const slideNode = node<Slide>(
  () => presentationOf().createSlide(presentationOf().getNextLayout()),
  [
    ...(['show', 'showMasterPhAnim', 'showMasterSp'] as const).map((name) => shown(name, name, flag)),
    {
      key: 'bg',
      write: ({ cSld: { Bg } }, writer) => Bg && backgroundNode.write(Bg, writer),
      // What cannot be read becomes null, which clears the slide's own background; the override of
      // the colour map and the transition below do the same.
      read: (json, slide, reader) => slide.changeBackground(backgroundNode.read(json, reader) ?? null),
    },
    {
      key: 'clrMapOvr',
      write: ({ clrMap }, writer) => clrMap && colorMap.write(clrMap, writer),
      read: (json, slide, reader) => slide.setClMapOverride(colorMap.read(json, reader) ?? null),
    },
    {
      key: 'transition',
      write: ({ transition: own }, writer) => own && transitionNode.write(own, writer),
      read: (json, slide, reader) => slide.applyTransition(transitionNode.read(json, reader) ?? null),
    },
    {
      key: 'timing',
      // Timing travels as its source text, not as a tree of nodes.
      write: ({ timing }) => timing?.source,
      read(json, slide) {
        // Anything but a string leaves the timing as it is, unlike the rows above, which set null.
        if (typeof json === 'string') slide.setTiming(new CTiming(json));
      },
    },
  ],
);

/** The slide has notes from now on. */
export function keepNotes(slide: Slide): void {
  const model = presentationOf();
  // Notes that exist are kept, so calling this again does no harm to their text.
  if (slide.notes) return;
  model.attachNotes(slide, model.createNotes(null));
}

export function writeNotes(slide: Slide, writer: WriterToJSON): object {
  // A slide without notes gives no body, and `notesBody` is then left out, while `notes` with the
  // plain text is written in either case. Reading goes by `notesBody` alone.
  const body = slide.notes && presentationOf().getNotesShape(slide)?.txBody;
  return { notes: presentationOf().getNotesText(slide), ...(body && { notesBody: writer.SerTxPr(body) }) };
}
export function readNotes(json: unknown, slide: Slide, reader: ReaderFromJSON): void {
  // Leaves before keepNotes, so a slide whose text has no body for notes does not get empty ones.
  if (!isObject(json)) return;
  keepNotes(slide);
  // Looked up after keepNotes, since a slide without notes has no such shape to fill.
  const shape = presentationOf().getNotesShape(slide);
  shape?.setTxBody(reader.TxPrFromJSON(json, shape));
}
