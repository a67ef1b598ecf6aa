import { groupBy } from '../../common/base/groupBy.ts';
import type { CChangesBase } from '../../common/history/changes/CChangesBase.ts';
import { CChangesContentBase } from '../../common/history/changes/CChangesContentBase.ts';
import { drawingOfText } from '../../common/shapes/objects/text/drawingTexts.ts';
import { CDocumentContentBase } from '../../word/content/CDocumentContentBase.ts';
import type { Slide } from '../model/Slide.ts';
import { type AnimEffect, EffectSequences } from './EffectSequences.ts';
import { setTree } from './slideEffects.ts';

// Files know the paragraphs that come one by one in a show by their places in the text. Effects go along with them.

type BlockChange = CChangesContentBase<CDocumentContentBase, object>;
const isOfBlocks = (change: CChangesBase): change is BlockChange =>
  change instanceof CChangesContentBase && change.Class instanceof CDocumentContentBase;

/** What a text held before some changes. */
function blocksBefore(content: CDocumentContentBase, changes: readonly BlockChange[]): object[] {
  const blocks: object[] = [...content.Content];
  const steps = changes.flatMap((change) => change.ConvertToSimpleActions());
  for (const { Item, Pos, Add } of steps.toReversed())
    if (Add) blocks.splice(Pos, 1);
    else blocks.splice(Pos, 0, Item);
  return blocks;
}

const range = /<p:pRg\b[^>]*\bst="(\d+)"[^>]*\bend="(\d+)"[^>]*>/g;
const rangeOf = (first: number, last = first): string => `<p:pRg st="${first}" end="${last}"/>`;

/** Several paragraphs that come together do so with one that is added behind them. */
const joinGroup = (effect: string, place: number): string =>
  effect.replace(range, (whole, first: string, last: string) =>
    Number(last) === place - 1 ? rangeOf(Number(first), place) : whole,
  );

/** Whether some effect is that of one of a drawing's paragraphs. */
function effectsFinder(slide: Slide, drawing: number): (place: number) => boolean {
  const { sequences } = new EffectSequences(slide.timing!.source);
  const own = sequences.flatMap(({ effects }) => effects.filter((effect) => effect.drawing === drawing));
  const ranges = own.flatMap(({ text }) => [...text.matchAll(range)]);
  return (place) => ranges.some(([, first, last]) => place >= Number(first) && place <= Number(last));
}

/**
 * Where paragraphs are now, or those that came in their place: the next song over the former one comes line by line as that
 * did, though its first line may come by itself. −1 for those that nothing has replaced.
 */
function placesNow(
  before: readonly object[],
  now: readonly object[],
  hasEffects: (place: number) => boolean,
): number[] {
  let next = 0;
  return before.map((block, place) => {
    const own = now.indexOf(block);
    if (own >= 0) next = own + 1;
    if (own >= 0 || !hasEffects(place) || next >= now.length || before.includes(now[next]!)) return own;
    return next++;
  });
}

/** The effects of a text whose paragraphs have other places now. One more comes as the one before it does. */
function moveEffects(slide: Slide, drawing: number, before: readonly object[], now: readonly object[]): void {
  const places = placesNow(before, now, effectsFinder(slide, drawing));
  const added = now.flatMap((block, place) => (before.includes(block) || places.includes(place) ? [] : place));
  const move = (effect: AnimEffect): AnimEffect | null => {
    let isLeft = true;
    const text = effect.text.replace(range, (_, first: string, last: string) => {
      const left = places.slice(Number(first), Number(last) + 1).filter((place) => place >= 0);
      isLeft &&= left.length > 0;
      return rangeOf(Math.min(...left), Math.max(...left));
    });
    return isLeft ? { ...effect, text } : null;
  };
  const count = new EffectSequences(slide.timing!.source).sequences.length;
  // The places of all sequences change with each that is written. Only the last one can be left out.
  for (let index = count - 1; index >= 0; index--) {
    const sequences = new EffectSequences(slide.timing?.source ?? '');
    const sequence = sequences.sequences[index];
    if (!sequence?.effects.some((effect) => effect.drawing === drawing && effect.text.search(range) >= 0)) continue;
    const effects = sequence.effects.flatMap((effect) => (effect.drawing === drawing ? (move(effect) ?? []) : effect));
    for (const place of added)
      for (const [at, effect] of [...effects.entries()].toReversed()) {
        if (effect.drawing !== drawing) continue;
        if (effect.text.includes(rangeOf(place - 1))) {
          const text = sequences.renumber(effect.text.replaceAll(rangeOf(place - 1), rangeOf(place)));
          effects.splice(at + 1, 0, { ...effect, text });
        } else effects[at] = { ...effect, text: joinGroup(effect.text, place) };
      }
    if (
      effects.length === sequence.effects.length &&
      effects.every(({ text }, at) => text === sequence.effects[at]!.text)
    )
      continue;
    sequence.effects.splice(0, sequence.effects.length, ...effects);
    setTree(slide, sequences.buildTree(sequence));
  }
}

/** Lets the effects of paragraphs follow what a command has done to their texts. */
export function followParagraphs(changes: readonly CChangesBase[]): void {
  const texts = groupBy(changes.filter(isOfBlocks), (change) => change.Class);
  for (const [content, own] of texts) {
    const drawing = drawingOfText(content);
    if (drawing?.getDocContent() !== content) continue;
    const slide = drawing.getParentObjects().slide as Slide | null;
    const number = drawing.getFormatId();
    if (!slide?.timing?.source.includes('<p:pRg ') || !number) continue;
    const now: readonly object[] = content.Content;
    const before = blocksBefore(content, own);
    const isSame = before.length === now.length && before.every((one, at) => one === now[at]);
    if (isSame || !slide.cSld.spTree.includes(drawing)) continue;
    // A text that came as a whole, as that of a copy does, fits to the effects as far as it has their paragraphs.
    moveEffects(slide, number, before.some((one) => now.includes(one)) ? before : now, now);
  }
}
