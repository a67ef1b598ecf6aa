/*
 * Lets scripts read and change the animations of a slide. The wrappers hold no effects, only the
 * slide with a trigger or an effect id, and each call builds the sequences anew from the source of
 * the slide's timing. A change is made on those sequences and reaches the slide when the tree
 * built from them is given to `setTree`.
 */
import { oneOf, whole, wrapped } from '../../common/builder/arguments.ts';
import { addWrapperMethods, methodFor, Wrapper } from '../../common/builder/wrapper.ts';
import { ApiDrawing } from '../../word/builder/frame.ts';
import type { Slide } from '../model/Slide.ts';
import { type AnimEffect, type EffectSequence, EffectSequences } from '../timing/EffectSequences.ts';
import { EFFECT_TYPE_MAP, TRIGGER_TYPE_MAP } from '../timing/effects.ts';
import { setTree } from '../timing/slideEffects.ts';
import { GetApiDrawing } from './frame.ts';

/** The effects that follow each other: those of the slide itself, or those that a click on a drawing begins. */
export class ApiAnimationSequence extends Wrapper {
  constructor(
    readonly Slide: Slide,
    readonly TriggerObjectId: number | null = null,
  ) {
    super();
  }
}

export class ApiAnimationEffect extends Wrapper {
  constructor(
    readonly Slide: Slide,
    /** What the effect keeps, whatever becomes of the others. */
    readonly _apiId: string,
  ) {
    super();
  }
}

const sequencesOf = ({ timing }: Slide): EffectSequences => new EffectSequences(timing?.source ?? '');

const sequence = methodFor<ApiAnimationSequence>();
/**
 * A trigger that has no sequence yet gives an empty list, so the count is 0.
 */
const effectsOf = ({ Slide, TriggerObjectId }: ApiAnimationSequence): readonly AnimEffect[] =>
  sequencesOf(Slide).sequences.find(({ trigger }) => trigger === TriggerObjectId)?.effects ?? [];

addWrapperMethods('ApiAnimationSequence', ApiAnimationSequence, 'animationSequence', {
  GetEffectsCount: sequence([], (own) => effectsOf(own).length),
  GetEffect: sequence([whole()], (own, index) => {
    // An index past the end or below zero finds nothing and gives null.
    const effect = effectsOf(own)[index];
    return effect ? new ApiAnimationEffect(own.Slide, effect.id) : null;
  }),
  AddEffect: sequence(
    [wrapped([ApiDrawing]), oneOf(EFFECT_TYPE_MAP), oneOf(TRIGGER_TYPE_MAP, TRIGGER_TYPE_MAP.onClick)],
    ({ Slide, TriggerObjectId }, { Drawing }, type, nodeType) => {
      // Only drawings that stand directly on this slide can be animated; for one inside a group or
      // on another slide the result is null and nothing changes.
      const number = Slide.cSld.spTree.includes(Drawing) ? Drawing.getFormatId() : null;
      if (!number) return null;
      const sequences = sequencesOf(Slide);
      const own = sequences.sequenceOf(TriggerObjectId);
      const effect = sequences.createEffect(number, type, nodeType);
      setTree(Slide, sequences.append(own, effect));
      return new ApiAnimationEffect(Slide, effect.id);
    },
  ),
});

/** Takes an effect out of its sequence, and lets the sequence go on from there. */
function change(
  { Slide, _apiId }: ApiAnimationEffect,
  edit: (own: EffectSequence, effect: AnimEffect) => void,
): boolean {
  const sequences = sequencesOf(Slide);
  for (const own of sequences.sequences) {
    const index = own.effects.findIndex(({ id }) => id === _apiId);
    if (index < 0) continue;
    // The effect is out of the list before `edit` runs. An edit that does nothing therefore
    // deletes it, and one that puts it back moves it.
    const [effect] = own.effects.splice(index, 1);
    edit(own, effect!);
    setTree(Slide, sequences.buildTree(own));
    return true;
  }
  return false;
}

const effect = methodFor<ApiAnimationEffect>();
addWrapperMethods('ApiAnimationEffect', ApiAnimationEffect, 'animationEffect', {
  GetShape: effect([], ({ Slide, _apiId }) => {
    const found = sequencesOf(Slide)
      .sequences.flatMap(({ effects }) => effects)
      .find(({ id }) => id === _apiId);
    // The effect may be gone by now, or its drawing may not stand directly on the slide; both give
    // null.
    const drawing = found && Slide.cSld.spTree.find((one) => one.getFormatId() === found.drawing);
    return drawing ? GetApiDrawing(drawing) : null;
  }),
  Delete: effect([], (own) => change(own, () => {})),
  MoveTo: effect(
    [whole()],
    (own, index) => index >= 0 && change(own, ({ effects }, moved) => void effects.splice(index, 0, moved)),
    { refused: false },
  ),
});
