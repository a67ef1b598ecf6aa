import { CTiming } from '../model/CTiming.ts';
import type { Slide } from '../model/Slide.ts';
import { type AnimEffect, EffectSequences } from './EffectSequences.ts';
import { EFFECT_TYPE_MAP } from './effects.ts';

/** A sequence in which nothing happens: files may not have it. */
const emptySequence =
  /<p:seq\b(?:(?!<\/p:seq>)[\s\S])*?<p:childTnLst><\/p:childTnLst>(?:(?!<\/p:seq>)[\s\S])*?<\/p:seq>/g;

const buildList = /<p:bldLst>([\s\S]*?)<\/p:bldLst>/;
const build = /<p:(bld\w+)\b[^>]*?(?:\/>|>[\s\S]*?<\/p:\1>)/g;
/** The tag of an effect, the drawing that it moves, and whether it is one of its paragraphs. */
const movedPart = /(<p:cTn\b[^>]*\bpresetClass=[^>]*>)[\s\S]*?\bspid="(\d+)"(><p:txEl><p:pRg )?/g;
/** Effects of one drawing that belong together. Those of drawings that come as one may have no group. */
const groupOf = (tag: string, drawing = /\bspid="(\d+)"/.exec(tag)?.[1]): string =>
  `spid="${drawing}" grpId="${/\bgrpId="(\d+)"/.exec(tag)?.[1] ?? 0}"`;

/**
 * Beside the effects, files say which drawings come in parts. Other programs need that for paragraphs that come one by one, and
 * nothing may stand there for a drawing that does nothing.
 */
function withBuilds(tree: string): string {
  const effects = tree.replace(buildList, '');
  const moved = Array.from(effects.matchAll(movedPart), ([, tag, drawing, isText]) => ({
    group: isText || tag!.includes(' grpId=') ? groupOf(tag!, drawing) : '',
    isText,
  }));
  const all = Array.from(buildList.exec(tree)?.[1]?.matchAll(build) ?? [], ([text]) => text);
  const left = all.filter((text) => moved.some(({ group }) => group === groupOf(text)));
  const known = new Set(left.map((text) => groupOf(text)));
  const missing = new Set(moved.flatMap(({ group, isText }) => (isText && !known.has(group) ? group : [])));
  const list = left.join('') + Array.from(missing, (group) => `<p:bldP ${group} build="p"/>`).join('');
  return list ? effects.replace('</p:tnLst>', () => `</p:tnLst><p:bldLst>${list}</p:bldLst>`) : effects;
}

/** Gives a slide another tree of effects; one without any takes its timing away. */
export function setTree(slide: Slide, tree: string): void {
  const text = withBuilds(tree.replace(emptySequence, ''));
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
  const text =
    paragraph === null
      ? effect.text
      : effect.text.replaceAll(`${target}/>`, range).replace(' nodeType=', ' grpId="0" nodeType=');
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
