/*
 * Plays random edits on a diagram in a slide and returns a text for the first check that fails, or
 * undefined. Steps are drawn by weight from one table, and `run` looks each one up there by name.
 * The slide is painted after every step, so the final painting grows out of many partial updates.
 * It must equal a painting made anew from the saved binary, and undoing back to the start must
 * restore both the first painting and the first binary.
 */
import { readFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { pptxToBinary } from '#converter/pptx/index.ts';
import { History } from '#pravik/common/base/globals.ts';
import type { CHistory } from '#pravik/common/history/CHistory.ts';
import { textsOf } from '#pravik/common/shapes/objects/text/drawingTexts.ts';
import { createDiagram, layoutNamed } from '#pravik/common/smartart/presets/createDiagram.ts';
import { presets } from '#pravik/common/smartart/presets/layouts.ts';
import { SmartArt } from '#pravik/common/smartart/SmartArt.ts';
import type { CPresentation } from '#pravik/slide/model/CPresentation.ts';
import { docpostype_DrawingObjects } from '#pravik/word/document/elementTypes.ts';
import { binaryOf } from '../coediting/coEditingSlides.ts';
import { nothing, store } from '../savedDocument.ts';
import { stopClock } from './clock.ts';
import { startEditor } from './slideEditor.ts';
import { otherSlide, paintingsOf } from './slidePaintings.ts';
import { difference, showBinary } from './slides.ts';
import { smallDeck } from './smallDeck.ts';
import type { Step } from './textSteps.ts';

// Somebody writes in a diagram. Its letters and boxes are as large as if all had been written at once, and as before when all
// is taken back.

const pick = <T>(list: readonly T[], choice: number): T => list[choice % list.length]!;
const words = ['a', ' b', 'word ', 'Donaudampfschiff', ' some words that need more than a single line', 'W', ' '];
/**
 * Undefined when the current slide holds no diagram, as can happen with a given file, so each act
 * below has to cope with that.
 */
const diagramIn = ({ Slides, CurPage }: CPresentation): SmartArt | undefined =>
  Slides[CurPage]!.cSld.spTree.find((one) => one instanceof SmartArt);

/**
 * `a` and `b` are raw numbers from 0 to 999, and each act cuts them down by remainder to the range
 * it needs.
 */
const acts: Readonly<
  Record<string, readonly [weight: number, (presentation: CPresentation, a: number, b: number) => unknown]>
> = {
  cursor: [
    20,
    (presentation, a, b) => {
      const diagram = diagramIn(presentation);
      const texts = diagram ? [...textsOf([diagram])] : [];
      if (!texts.length) return;
      presentation.enterContent(pick(texts, a), docpostype_DrawingObjects);
      presentation.onTarget(b % 2 ? 'MoveCursorToStartPos' : 'MoveCursorToEndPos', false);
      // With b = 10 the cursor goes to the end and then three places left; with b = 9 it goes to
      // the start first.
      for (let left = b % 7; left > 0; left--) presentation.onTarget('MoveCursorLeft', false, false);
    },
  ],
  type: [30, (presentation, a) => presentation.EnterText(pick(words, a))],
  size: [
    5,
    (presentation, a, b) => {
      for (let left = b % 5; left > 0; left--) presentation.onTarget('MoveCursorLeft', true, false);
      presentation.FormatText({ FontSize: pick([8, 14, 40], a) });
      presentation.onTarget('MoveCursorToEndPos', false);
    },
  ],
  enter: [4, (presentation) => presentation.AddNewParagraph()],
  backspace: [
    15,
    (presentation, a, b) => {
      // One to three removals as a rule, up to thirty when b is a multiple of 3: a = 29 gives 3
      // removals with b = 4 and 30 with b = 3.
      for (let left = a % (b % 3 ? 3 : 30); left >= 0; left--) presentation.removeAtCursor(-1, false);
    },
  ],
  item: [
    2,
    (presentation, a, b) => {
      const diagram = diagramIn(presentation);
      const item = a % 2 ? diagram?.firstItem : diagram?.lastItem;
      const change = pick(
        ['addAfter', 'addBelow', 'demote', 'remove', 'promote', 'earlier', 'later', 'turn'] as const,
        b,
      );
      // Carries the result out of the callback. It is read right after `edit`, which therefore has
      // to run the callback before it returns.
      let next: string | null = null;
      if (item) presentation.edit(0, () => void (next = diagram!.changeItems(change, item)));
      const text = next && diagram!.placeOf(next)?.shape.getDocContent();
      if (text) presentation.enterContent(text, docpostype_DrawingObjects);
    },
  ],
  layout: [
    2,
    (presentation, a) => {
      const diagram = diagramIn(presentation);
      presentation.edit(0, () => void diagram?.changeLayout(layoutNamed(pick(Object.keys(presets), a))!));
      const text = diagram?.placeOf(diagram.firstItem ?? '')?.shape.getDocContent();
      if (text) presentation.enterContent(text, docpostype_DrawingObjects);
    },
  ],
  bold: [2, (presentation, a) => presentation.FormatText({ Bold: a % 2 === 0 })],
  undo: [8, (presentation) => presentation.Document_Undo()],
  redo: [4, (presentation) => presentation.Document_Redo()],
};
/**
 * Each name stands here as often as its weight says, so an even pick is a weighted one: 30 of the
 * 92 entries are `type`.
 */
const chances = Object.entries(acts).flatMap(([name, [weight]]) => Array<string>(weight).fill(name));

/**
 * The acts use the first two numbers. The third matters only in the first step, where `run` takes
 * its choice of beginning from it.
 */
export const anyStep = (random: (count: number) => number): Step => [
  pick(chances, random(chances.length)),
  random(1000),
  random(1000),
  random(1000),
];

/** With files given, one of them is the beginning. */
const [, , , ...files] = process.argv;

export async function run(
  given: readonly Step[],
  engineOf: (name: string) => Promise<typeof import('./diagrams.ts')>,
): Promise<string | undefined> {
  const api = await startEditor();
  // Both binaries must be written at the same time of day, or a stored time could make them
  // differ.
  stopClock();
  const choice = given[0]?.[3] ?? 0;
  const file = files.length
    ? new Uint8Array(readFileSync(resolve(process.env['INIT_CWD'] ?? '.', pick(files, choice))))
    : smallDeck;
  const presentation = showBinary(api, pptxToBinary(file, store, nothing));
  const name = pick(files.length ? files : Object.keys(presets), choice);
  if (!files.length)
    presentation.AddNewDrawing(() => createDiagram(name, { x: 0, y: 0, width: 150, height: 100 }), 150, 100);
  const history = History as CHistory;
  const first = paintingsOf(presentation);
  const before = binaryOf(presentation);
  const { paintAnew } = await engineOf('other');
  // Taken after the diagram is inserted, so undoing stops short of removing it.
  const from = history.Index;
  for (const [step, a, b] of given) {
    const began = process.cpuUsage();
    if (step !== 'undo' || history.Index > from) acts[step]![1](presentation, a, b);
    // The result is dropped; painting now makes each step update the layout by itself and counts
    // towards its time.
    paintingsOf(presentation);
    // Processor time comes in microseconds, so 1,500,000 becomes 1500 ms and is reported as slow.
    const time = process.cpuUsage(began).user / 1000;
    if (time > 1000) return `slow: ${step} takes ${time} ms (${name})`;
  }
  // The painting and the binary must be taken before the undoing below, which changes the
  // presentation.
  const painted = paintingsOf(presentation);
  const after = binaryOf(presentation);
  const anew = otherSlide(painted, await paintAnew(after));
  if (anew) return `painted: ${name} ${anew}`;
  while (history.Index > from) presentation.Document_Undo();
  const undone = otherSlide(first, paintingsOf(presentation));
  if (undone) return `undone: ${name} ${undone}`;
  const other = difference(before, binaryOf(presentation));
  return other && `undo: ${name} ${other}`;
}

export { paintAnew } from './slides.ts';
