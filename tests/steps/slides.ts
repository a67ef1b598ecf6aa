/*
 * Plays steps on one presentation and checks it along the way and at the end. Around each step,
 * rules compare what was there before with what is there after it. Afterwards the presentation
 * must paint as a fresh copy does, undo must restore the first bytes and paintings, redo the last
 * ones, and the saved file must be valid and look the same when opened again. Opening a
 * presentation replaces the global history, which is why copies are painted by another engine
 * while this one still has its steps to undo.
 */
import { readFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { binaryToPptx, pptxToBinary } from '#converter/pptx/index.ts';
import { History, resetIds, setHistory } from '#pravik/common/base/globals.ts';
import { CHistory } from '#pravik/common/history/CHistory.ts';
import { connectorEnds, isConnector } from '#pravik/common/shapes/connectors/connectionParams.ts';
import { endsOf, isThere, joinedSite } from '#pravik/common/shapes/connectors/followJoints.ts';
import { textsOf } from '#pravik/common/shapes/objects/text/drawingTexts.ts';
import { PresentationReader } from '#pravik/slide/binary/PresentationReader.ts';
import { CPresentation } from '#pravik/slide/model/CPresentation.ts';
import { binaryOf } from '../coediting/coEditingSlides.ts';
import { nothing, store } from '../savedDocument.ts';
import { stopClock } from './clock.ts';
import { type SlideEditor, startEditor } from './slideEditor.ts';
import { otherSlide, paintingsOf } from './slidePaintings.ts';
import { areSame, bringCopies, copyForeign, cornersOf, drawingsOf, steps } from './slideSteps.ts';
import { smallDeck } from './smallDeck.ts';
import { clipboard, type Step } from './textSteps.ts';
import { newFault } from './validity.ts';

// One person makes a presentation. Undo leads back to the first byte, and what is painted after many steps is what a copy
// shows that was just opened.

export { anyStep } from './slideSteps.ts';

type Engine = typeof import('./slides.ts');

/**
 * The order matters. Ids begin anew so that the same bytes give the same ids, and the new history
 * is in place before the reader makes its first object. The editor gets the presentation only when
 * it has been read.
 */
export function showBinary(api: SlideEditor, binary: Uint8Array): CPresentation {
  resetIds();
  const presentation = new CPresentation();
  const history = new CHistory(presentation);
  setHistory(history);
  new PresentationReader(presentation).Read(binary);
  api.edit(presentation, history);
  return presentation;
}

/** With files given, a step may say with which of them all begins. */
const [, , , ...files] = process.argv;
/**
 * The first step called start decides, wherever it stands: with three files, a 7 takes the second.
 * Without such a step it's the first file, and without files the small deck. Paths count from the
 * folder in which npm was called, if it says so.
 */
export function startOf(given: readonly (readonly [string, number, ...unknown[]])[]): Uint8Array {
  const [, choice = 0] = given.find(([name]) => name === 'start') ?? [];
  return files.length
    ? new Uint8Array(readFileSync(resolve(process.env['INIT_CWD'] ?? '.', files[choice % files.length]!)))
    : smallDeck;
}

/** Copies from a presentation that looks otherwise. */
export async function copiesOfOther(): Promise<string[]> {
  // These always come from the small deck, also when files are given, so they don't depend on the
  // start.
  const api = await startEditor();
  showBinary(api, pptxToBinary(smallDeck, store, nothing));
  return copyForeign(api);
}

/** The paintings of a presentation that has just been opened. */
export const paintAnew = async (binary: Uint8Array): Promise<string[][]> =>
  paintingsOf(showBinary(await startEditor(), binary));

export function difference(one: Uint8Array, other: Uint8Array): string | undefined {
  if (Buffer.compare(one, other) === 0) return undefined;
  // If the first is longer but otherwise equal, this is the length of the second. It is -1 if only
  // the second goes on, and the excerpts then show the beginning.
  const at = one.findIndex((byte, index) => byte !== other[index]);
  const near = (bytes: Uint8Array): string =>
    JSON.stringify(
      Buffer.from(bytes.slice(Math.max(0, at - 40), at + 20))
        .toString('latin1')
        .replaceAll('\0', ''),
    );
  return `byte ${at} of ${one.length}, ${other.length}: ${near(one)} ${near(other)}`;
}

/** These leave everything where it is seen. */
const quiet = [
  'group',
  'ungroup',
  'layer',
  'fill',
  'name',
  'lock',
  'select',
  'member',
  'leave',
  'animate',
  'hide',
  'text copy',
];

/** These take no words away, whatever they do to what holds them. */
const keeping = [
  ...quiet,
  ...'ungroup move place size handle turn flip align distribute slideSize moveSlide layout theme colors fonts'.split(
    ' ',
  ),
  ...'lookOfOther outline fit columns anchor tableStyle addSlide copySlide duplicate shape draw'.split(' '),
  ...'connect ground transition copyLook comment'.split(' '),
  ...['text list', 'text indent', 'text row', 'text column', 'text merge', 'text splitCell'],
];

/** How often each letter is there, on slides and in their notes. The numbers of slides follow from their places. */
function lettersOf({ Slides }: CPresentation): Map<string, number> {
  const counts = new Map<string, number>();
  // Notes count too, so text that a step loses there is noticed as well.
  const drawings = Slides.flatMap(({ cSld, notes }) => [...cSld.spTree, ...(notes?.cSld.spTree ?? [])]);
  for (const text of textsOf(drawings))
    for (const letter of text.GetText().replace(/[\d\s]/g, '')) counts.set(letter, (counts.get(letter) ?? 0) + 1);
  return counts;
}

/** What holds for each step: the first part looks before it, the second behind it. */
const stepRules: Readonly<
  Record<string, (presentation: CPresentation, name: string) => (() => string | undefined) | null>
> = {
  places(presentation, name) {
    if (!quiet.includes(name)) return null;
    // Kept by the drawing itself, so what the step adds or takes away is not compared, only what
    // is there both times.
    const before = new Map(drawingsOf(presentation).map((one) => [one, cornersOf(one)]));
    return () => {
      const moved = drawingsOf(presentation).find(
        (one) => before.has(one) && !areSame(before.get(one)!, cornersOf(one)),
      );
      return moved && `${moved.getObjectName()} was at ${before.get(moved)}, now at ${cornersOf(moved)}`;
    };
  },
  words(presentation, name) {
    if (!keeping.includes(name)) return null;
    const before = lettersOf(presentation);
    return () => {
      const now = lettersOf(presentation);
      // More of a letter is no fault, as copies bring more; only a count that has fallen is. If
      // there were three of "a" and now there are two, "a" is named.
      const lost = [...before].flatMap(([letter, count]) => ((now.get(letter) ?? 0) < count ? letter : []));
      return lost.length ? `of ${lost} fewer are left` : undefined;
    };
  },
  joined(presentation, name) {
    // Files may have lines beside what they join: that comes back.
    if (/undo|redo/.test(name)) return null;
    // The rule looks at the shown slide alone, so it says nothing if the step leads to another
    // one.
    const { CurPage } = presentation;
    const joined = (): Map<string, boolean> =>
      new Map(
        drawingsOf(presentation)
          .filter(isConnector)
          .flatMap((one) =>
            connectorEnds.flatMap((end, at) => {
              // Ends that join nothing are left out. For the others the map says whether the end
              // really lies at its site.
              const site = joinedSite(one, end);
              return site ? [[`${end} of ${one.Id}`, isThere(site, endsOf(one)[at]!)] as const] : [];
            }),
          ),
      );
    const before = joined();
    return () => {
      // An end that was apart before the step may stay so, and one that was joined may not come
      // apart. An end that is new has to be in place only after connect.
      const lost =
        CurPage === presentation.CurPage &&
        [...joined()].find(([end, isJoined]) => !isJoined && (before.get(end) ?? name === 'connect'));
      return lost ? `${lost[0]} is elsewhere` : undefined;
    };
  },
};

/**
 * Returns the first fault with the name of the check that found it, or undefined if all holds.
 */
export async function run(
  given: readonly Step[],
  engineOf: (name: string) => Promise<Engine>,
): Promise<string | undefined> {
  const api = await startEditor();
  stopClock();
  clipboard.clear();
  const other = await engineOf('other');
  bringCopies(await other.copiesOfOther());
  const start = startOf(given);
  const presentation = showBinary(api, pptxToBinary(start, store, nothing));
  // Some files have layouts alone.
  if (!presentation.Slides.length) return undefined;
  const history = History as CHistory;
  // What is seen for the first time gets what it lacks.
  const first = paintingsOf(presentation);
  // Taken after the first painting, which may itself add to the presentation; undo can't lead back
  // behind that.
  const before = binaryOf(presentation);
  for (const [name, ...choices] of given) {
    // The rules take their notes before the step; those that don't apply to it give null and are
    // passed over below.
    const rules = Object.entries(stepRules).map(([rule, begin]) => [rule, begin(presentation, name)] as const);
    // Other programs may take the processors meanwhile.
    const began = process.cpuUsage();
    const fault = await steps[name]!(api, choices[0]!, choices[1]!, choices[2]!);
    // Processor time comes in microseconds, so this makes milliseconds of it.
    const time = process.cpuUsage(began).user / 1000;
    // Acts return all kinds of things from the api, and only a string is meant as a fault.
    if (typeof fault === 'string') return `${name}: ${fault}`;
    // The limit of one second holds for the small deck alone; given files may be of any size.
    if (time > 1000 && !files.length) return `slow: ${name} takes ${time} ms`;
    // That is on the screen.
    paintingsOf(presentation, presentation.Slides.slice(presentation.CurPage, presentation.CurPage + 1));
    for (const [rule, end] of rules) {
      const broken = end?.();
      if (broken) return `${rule}: ${name}: ${broken}`;
    }
  }
  const { paintAnew: paint } = other;
  const after = binaryOf(presentation);
  const painted = paintingsOf(presentation);
  const stale = otherSlide(painted, await paint(after));
  if (stale) return `painted: ${stale}`;
  let count = 0;
  // The undos are counted, so that exactly as many redos follow and the end state is reached
  // again.
  for (; history.Can_Undo(); count++) presentation.Document_Undo();
  const undone = difference(before, binaryOf(presentation));
  if (undone) return `undo: ${undone}`;
  // Equal bytes aren't enough: what is painted could still come from something remembered from
  // before the undo.
  const back = otherSlide(first, paintingsOf(presentation));
  if (back) return `painted after undo: ${back}`;
  for (; count > 0; count--) presentation.Document_Redo();
  const redone = difference(after, binaryOf(presentation));
  if (redone) return `redo: ${redone}`;
  const again = otherSlide(painted, paintingsOf(presentation));
  if (again) return `painted after redo: ${again}`;
  // The file is made from the bytes taken before undo and redo, so these have no part in what is
  // found here.
  const file = binaryToPptx(after, nothing, nothing);
  const invalid = newFault(start, file);
  if (invalid) return `invalid: ${invalid}`;
  // The way through the file may change bytes, so paintings are compared and not binaries.
  const saved = otherSlide(painted, await paint(pptxToBinary(file, store, nothing)));
  return saved && `saved: ${saved}`;
}
