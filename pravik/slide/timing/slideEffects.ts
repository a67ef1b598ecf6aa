import { CTiming } from '../model/CTiming.ts';
import type { Slide } from '../model/Slide.ts';
import { type AnimEffect, EffectSequences } from './EffectSequences.ts';
import { EFFECT_TYPE_MAP } from './effects.ts';

/** A sequence in which nothing happens: files may not have it. */
const emptySequence =
  /<p:seq\b(?:(?!<\/p:seq>)[\s\S])*?<p:childTnLst><\/p:childTnLst>(?:(?!<\/p:seq>)[\s\S])*?<\/p:seq>/g;

/** Gives a slide another tree of effects; one without any takes its timing away. */
export function setTree(slide: Slide, tree: string): void {
  const text = tree.replace(emptySequence, '');
  const isEmpty = text.includes('<p:childTnLst></p:childTnLst>');
  slide.setTiming(isEmpty ? null : (slide.timing ?? new CTiming()).withSource(text));
}

const sequencesOf = ({ timing }: Slide): EffectSequences => new EffectSequences(timing?.source ?? '');

/** Lets a drawing, or one paragraph of it, come or go with the next click. */
export function addClickEffect(slide: Slide, drawing: number, name: string, paragraph: number | null = null): void {
  const sequences = sequencesOf(slide);
  const main = sequences.sequenceOf(null);
  const effect = sequences.createEffect(drawing, EFFECT_TYPE_MAP[name]!, 'clickEffect');
  const target = `<p:spTgt spid="${drawing}"`;
  const range = `${target}><p:txEl><p:pRg st="${paragraph}" end="${paragraph}"/></p:txEl></p:spTgt>`;
  const text = paragraph === null ? effect.text : effect.text.replaceAll(`${target}/>`, range);
  setTree(slide, sequences.append(main, { ...effect, text }));
}

/** What a drawing does in a show: it comes at once or by its paragraphs, and it goes. */
export type Animation = 'come' | 'comeByParagraph' | 'go';

function animationOf({ text }: AnimEffect): Animation | null {
  if (text.includes('presetClass="exit"')) return 'go';
  if (!text.includes('presetClass="entr"')) return null;
  return text.includes('<p:pRg ') ? 'comeByParagraph' : 'come';
}

export function getAnimations(slide: Slide, drawing: number): Set<Animation> {
  const effects = sequencesOf(slide).sequences.flatMap((one) => one.effects);
  return new Set(effects.flatMap((effect) => (effect.drawing === drawing && animationOf(effect)) || []));
}

/** Takes away what a drawing does by itself or with a click: all of it, or one thing. */
export function removeEffects(slide: Slide, drawing: number, animation?: Animation): void {
  const isOwn = (effect: AnimEffect): boolean =>
    effect.drawing === drawing && (!animation || animationOf(effect) === animation);
  for (;;) {
    const sequences = sequencesOf(slide);
    const found = sequences.sequences.find(({ effects }) => effects.some(isOwn));
    if (!found) return;
    found.effects.splice(0, found.effects.length, ...found.effects.filter((effect) => !isOwn(effect)));
    setTree(slide, sequences.buildTree(found));
  }
}
