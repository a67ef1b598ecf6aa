/*
 * Translates between the effect names that scripts use and the transition of a slide. A table
 * built once at loading gives for each name the XML element and its attributes. Setting looks a
 * name up there and has the transition parse the entry, while reading has the transition write its
 * parameters and searches the table for an equal entry.
 */
import { c_oKweSlideTransitionTypes } from '../../common/base/codes/slides.ts';
import { oneOf } from '../../common/builder/arguments.ts';
import { addWrapperMethods, methodFor, Wrapper } from '../../common/builder/wrapper.ts';
import { CKweSlideTransition } from '../model/CKweSlideTransition.ts';
import type { Slide } from '../model/Slide.ts';

/**
 * The two lists belong together by index: attrValues[0] is the value of attrNames[0].
 */
interface EntryEffect {
  readonly tag: string;
  readonly attrNames?: readonly string[];
  readonly attrValues?: readonly string[];
}

const noEffect = 'effectNone';
const none: EntryEffect = { tag: '' };
const sides = { Left: 'l', Up: 'u', Right: 'r', Down: 'd' };
const corners = { LeftUp: 'lu', RightUp: 'ru', LeftDown: 'ld', RightDown: 'rd' };
const ways = { Horizontal: 'horz', Vertical: 'vert' };
/**
 * An element that isn't listed here gets its plain name alone in the map.
 */
const directions: Readonly<Record<string, Readonly<Record<string, string>>>> = {
  'p:blinds': ways,
  'p:checker': ways,
  'p:comb': ways,
  'p:randomBar': ways,
  'p:cover': { ...sides, ...corners },
  'p:pull': { ...sides, ...corners },
  'p:push': sides,
  'p:wipe': sides,
  'p:strips': corners,
  'p:zoom': { In: 'in', Out: 'out' },
};

const upper = (word: string): string => word[0]!.toUpperCase() + word.slice(1);

/** Every kind by its element; those with a direction for each of theirs, too. */
export const ENTRY_EFFECT_MAP: Readonly<Record<string, EntryEffect>> = Object.fromEntries(
  Object.keys(c_oKweSlideTransitionTypes)
    .filter((tag) => tag.includes(':') && tag !== 'p15:prstTrans')
    .flatMap((tag): [string, EntryEffect][] => {
      // 'p:push' gives effectPush, and then effectPushLeft with dir "l", effectPushUp with "u" and
      // so on.
      const name = `effect${upper(tag.split(':')[1]!)}`;
      const turned = Object.entries(directions[tag] ?? {}).map(([word, value]): [string, EntryEffect] => [
        name + word,
        { tag, attrNames: ['dir'], attrValues: [value] },
      ]);
      return [[name, { tag }], ...turned];
    }),
);

/**
 * A missing list equals an empty one, so a plain effect matches a transition that has written no
 * attributes. Order counts.
 */
const isSame = (one: readonly string[] = [], other: readonly string[] = []): boolean =>
  one.length === other.length && one.every((value, index) => value === other[index]);

/** How a slide comes in. */
export class ApiSlideShowTransition extends Wrapper {
  constructor(readonly Slide: Slide) {
    super();
  }
}

const transition = methodFor<ApiSlideShowTransition>();
addWrapperMethods('ApiSlideShowTransition', ApiSlideShowTransition, 'slideShowTransition', {
  GetEntryEffect: transition([], ({ Slide }) => {
    const names: string[] = [];
    const values: string[] = [];
    // Fills both arrays and returns the element. Without a transition the tag is undefined, no
    // entry matches, and the answer is noEffect.
    const tag = Slide.transition?.fillXmlParams(names, values);
    const found = Object.keys(ENTRY_EFFECT_MAP).find((name) => {
      const { tag: own, attrNames, attrValues } = ENTRY_EFFECT_MAP[name]!;
      return own === tag && isSame(names, attrNames) && isSame(values, attrValues);
    });
    return found ?? noEffect;
  }),
  SetEntryEffect: transition(
    [oneOf({ [noEffect]: none, ...ENTRY_EFFECT_MAP })],
    ({ Slide }, { tag, attrNames = [], attrValues = [] }) => {
      // Working on a duplicate leaves the slide as it was when the parameters can't be parsed and
      // false is returned.
      const next = Slide.transition?.createDuplicate() ?? new CKweSlideTransition();
      if (!tag) next.TransitionType = c_oKweSlideTransitionTypes.None;
      else if (!next.parseXmlParameters(tag, attrNames, attrValues)) return false;
      Slide.applyTransition(next);
      return true;
    },
    { refused: false },
  ),
});
