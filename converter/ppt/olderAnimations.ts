/*
 * Builds a timing tree from the animation atoms that shapes may carry. Shapes with an atom and a
 * drawing number become entries, sorted by their stored order; an entry then adds one effect, or
 * one for each group of paragraphs, to a single sequence. The XML of an effect is edited as text
 * to narrow its target and to add a sound, and the finished tree is parsed back into elements.
 */
import { EffectSequences } from '#pravik/slide/timing/EffectSequences.ts';
import { EFFECT_TYPE_MAP } from '#pravik/slide/timing/effects.ts';
import type { DrawnShape } from '../escher/index.ts';
import { elementToText, type XmlElement, xml } from '../xml/XmlElement.ts';
import { readXml } from '../xml/XmlTreeReader.ts';
import { Rec } from './codes.ts';
import type { TextBlock } from './textBlocks.ts';

// Programs before 2002 gave each shape one way to come in, and a place in the order.

const flySides = ['Left', 'Top', 'Right', 'Bottom'];
/**
 * With direction 0 a wipe comes from the right but a flight from the left, so the two lists can't
 * be merged.
 */
const wipeSides = ['Right', 'Bottom', 'Left', 'Top'];
const effects: Readonly<Record<number, string | undefined>> = {
  2: 'blindsIn',
  3: 'checkerboardIn',
  5: 'dissolveIn',
  6: 'fadeIn',
  8: 'randomBarsIn',
  9: 'stripsIn',
  11: 'boxIn',
  13: 'splitIn',
  17: 'diamondIn',
  18: 'plusIn',
  19: 'wedgeIn',
  26: 'wheelIn',
  27: 'circleIn',
};
/**
 * These four take their side from the direction, so the table above has no entry for them.
 */
const Effect = { cover: 4, pull: 7, wipe: 10, fly: 12 } as const;
const isAutomatic = 4;
const isHeard = 0x10;
const asMaster = 0xfe;

function effectName(effect: number, direction: number): string {
  if (effect === Effect.wipe) return `wipeFrom${wipeSides[direction & 3]}In`;
  const moves = effect === Effect.fly || effect === Effect.cover || effect === Effect.pull;
  return moves ? `fly${flySides[direction & 3]}In` : (effects[effect] ?? 'appear');
}

/** The paragraphs that come together: each of an upper level with those below it. */
function groupsOf({ text, paragraphs }: TextBlock, levels: number): [first: number, last: number][] {
  // With levels at 1, paragraphs of the levels 0, 1, 0 give [0, 1] and [2, 2]; with levels at 2,
  // each of them stands alone.
  const groups: [number, number][] = [];
  let at = 0;
  for (const [index, paragraph] of text.replace(/\r$/, '').split('\r').entries()) {
    const start = at;
    const { level = 0 } = paragraphs.find(({ end }) => end > start) ?? {};
    const last = groups.at(-1);
    if (!last || level < levels) groups.push([index, index]);
    else last[1] = index;
    // The 1 stands for the paragraph mark that the split took away.
    at += paragraph.length + 1;
  }
  return groups;
}

type Sound = Readonly<Record<string, string>>;

/** A sound that begins with an effect. */
function heardWith(effect: string, sound: Sound): string {
  const begin = xml('p:stCondLst', {}, xml('p:cond', { evt: 'begin', delay: 0 }, xml('p:tn', { val: effect })));
  const slide = xml('p:tgtEl', {}, xml('p:sldTgt'));
  const end = xml('p:endCondLst', {}, xml('p:cond', { evt: 'onStopAudio', delay: 0 }, slide));
  const time = xml('p:cTn', { display: 0, masterRel: 'sameClick' }, begin, end);
  const node = xml('p:cMediaNode', {}, time, xml('p:tgtEl', {}, xml('p:sndTgt', sound)));
  return elementToText(xml('p:subTnLst', {}, xml('p:audio', {}, node)));
}

/**
 * How the shapes of a page come in, one after the other.
 * @param soundOf how the page refers to a sound of the presentation
 */
export function readOlderAnimations(
  shapes: readonly DrawnShape[],
  numberOf: (shape: number) => number | undefined,
  textOf: (shape: DrawnShape) => TextBlock | undefined,
  soundOf: (id: number) => Sound | undefined,
): XmlElement | undefined {
  const found = shapes.flatMap((shape) => {
    const reader = shape.data?.child(Rec.animation)?.child(Rec.animationAtom)?.reader();
    const drawing = numberOf(shape.id);
    if (!reader || drawing === undefined) return [];
    // The reader moves on with each call, so these reads must keep their order, and so must the
    // two arguments of effectName: effect first, then direction.
    const flags = reader.skip(4).u32();
    const soundId = reader.u32();
    const sound = flags & isHeard ? soundOf(soundId) : undefined;
    const order = reader.skip(4).u16();
    const build = reader.skip(2).u8();
    const type = EFFECT_TYPE_MAP[effectName(reader.u8(), reader.u8())]!;
    if (build === 0 || build >= asMaster) return [];
    // A build of 1 brings in the shape as a whole; 2 starts a group at each paragraph of level 0,
    // 3 at those of levels 0 and 1.
    const block = build > 1 ? textOf(shape) : undefined;
    return [
      { drawing, order, type, sound, follows: (flags & isAutomatic) > 0, groups: block && groupsOf(block, build - 1) },
    ];
  });
  if (found.length === 0) return undefined;
  const sequences = new EffectSequences('');
  const own = sequences.sequenceOf(null);
  for (const { drawing, type, sound, follows, groups = [undefined] } of found.sort(
    (one, other) => one.order - other.order,
  ))
    for (const group of groups) {
      const effect = sequences.createEffect(drawing, type, follows ? 'afterEffect' : 'clickEffect');
      const whole = `spid="${drawing}"/>`;
      const part = group && `spid="${drawing}"><p:txEl><p:pRg st="${group[0]}" end="${group[1]}"/></p:txEl></p:spTgt>`;
      const heard = sound ? heardWith(effect.id, sound) : '';
      // The sound goes in before the last closing tags, as the final child of the effect's time
      // node. A function as the replacement keeps a $ in the name of a sound literal.
      const text = effect.text.replaceAll(whole, part ?? whole).replace(/<\/p:cTn><\/p:par>$/, (end) => heard + end);
      own.effects.push({ ...effect, text });
    }
  return readXml(sequences.buildTree(own));
}
