// What drawings do in a show, by the names that scripts know. The numbers are those by which files tell the effects apart;
// what an effect does stands in its steps.

export interface EffectType {
  readonly presetClass: 'entr' | 'exit' | 'emph' | 'path';
  readonly presetID: number;
  /**
   * Emphases and paths leave it out.
   */
  readonly presetSubtype?: number;
  /** Milliseconds. */
  readonly duration: number;
  /**
   * The text holds numbers drawn from nextId, so it is built anew for each effect and cannot serve
   * two of them.
   */
  readonly steps: (target: EffectTarget) => string;
}

export interface EffectTarget {
  readonly drawing: number;
  readonly duration: number;
  /** Gives each step a number of its own. */
  readonly nextId: () => number;
}

/**
 * The part that the animated steps share: a number, a length and the drawing they act on. The
 * names of changed attributes go into rest, because the format wants them behind the target. The
 * strings attributes and fill are pasted right behind other markup and must begin with a space.
 */
const behaviour = (
  { drawing, nextId }: EffectTarget,
  duration: number,
  rest = '',
  { attributes = '', fill = '' }: { attributes?: string; fill?: string } = {},
): string =>
  `<p:cBhvr${attributes}><p:cTn id="${nextId()}" dur="${duration}"${fill}/><p:tgtEl><p:spTgt spid="${drawing}"/></p:tgtEl>${rest}</p:cBhvr>`;
const attribute = (name: string): string => `<p:attrNameLst><p:attrName>${name}</p:attrName></p:attrNameLst>`;

/** Shows or hides the drawing: at the start of what brings it, at the end of what takes it away. */
function visibility(target: EffectTarget, isShown: boolean): string {
  const { drawing, duration, nextId } = target;
  // Hiding takes the last millisecond: an exit of 500 hides at 499, so its motion or filter can be
  // seen until then. With a duration of 1 the delay is 0.
  const delay = isShown ? 0 : Math.max(duration - 1, 0);
  return `<p:set><p:cBhvr><p:cTn id="${nextId()}" dur="1" fill="hold"><p:stCondLst><p:cond delay="${delay}"/></p:stCondLst></p:cTn><p:tgtEl><p:spTgt spid="${drawing}"/></p:tgtEl>${attribute('style.visibility')}</p:cBhvr><p:to><p:strVal val="${isShown ? 'visible' : 'hidden'}"/></p:to></p:set>`;
}

const filtered = (target: EffectTarget, filter: string, isIn: boolean): string =>
  `<p:animEffect transition="${isIn ? 'in' : 'out'}" filter="${filter}">${behaviour(target, target.duration)}</p:animEffect>`;

/**
 * The two values stand at the start and the end of the time, which runs from 0 to 100000, and the
 * way between them is linear.
 */
const move = (target: EffectTarget, name: string, from: string, to: string): string =>
  `<p:anim calcmode="lin" valueType="num">${behaviour(target, target.duration, attribute(name), { attributes: ' additive="base"', fill: ' fill="hold"' })}<p:tavLst><p:tav tm="0"><p:val><p:strVal val="${from}"/></p:val></p:tav><p:tav tm="100000"><p:val><p:strVal val="${to}"/></p:val></p:tav></p:tavLst></p:anim>`;

/**
 * The middle of a drawing, as formulas in shares of the slide. For a drawing of height 0.2,
 * 0-#ppt_h/2 gives -0.1, so its lower edge just meets the top of the slide.
 */
type Place = readonly [x: string, y: string];
/** Where something is that has left the slide. */
const outside: Readonly<Record<string, readonly [subtype: number, place: Place]>> = {
  Top: [1, ['#ppt_x', '0-#ppt_h/2']],
  Right: [2, ['1+#ppt_w/2', '#ppt_y']],
  Bottom: [4, ['#ppt_x', '1+#ppt_h/2']],
  Left: [8, ['0-#ppt_w/2', '#ppt_y']],
};

function flying(target: EffectTarget, [x, y]: Place, isIn: boolean): string {
  const ways = [
    ['ppt_x', x, '#ppt_x'],
    ['ppt_y', y, '#ppt_y'],
  ] as const;
  // Both axes get a step, even the one whose two ends are equal. Leaving runs the same way with
  // its ends swapped.
  return ways.map(([name, far, near]) => move(target, name, isIn ? far : near, isIn ? near : far)).join('');
}

/** What comes in a way can go in the same. */
function bothWays(
  name: string,
  presetID: number,
  presetSubtype: number,
  duration: number,
  steps: (target: EffectTarget, isIn: boolean) => string,
): [string, EffectType][] {
  const of = (isIn: boolean): EffectType => ({
    presetClass: isIn ? 'entr' : 'exit',
    presetID,
    presetSubtype,
    duration,
    // An entrance shows the drawing before its steps run, and an exit hides it behind them. The
    // numbers from nextId follow that order, too.
    steps: (target) =>
      isIn ? visibility(target, true) + steps(target, true) : steps(target, false) + visibility(target, false),
  });
  return [
    [`${name}In`, of(true)],
    [`${name}Out`, of(false)],
  ];
}

/**
 * The subtype tells variants with the same presetID apart: the wipes use 1, 2, 4 and 8 for top,
 * right, bottom and left, as the flights do. The filter's own word can differ from the name, as in
 * wipeFromTop with wipe(up).
 */
const filters: readonly (readonly [name: string, presetID: number, subtype: number, filter: string])[] = [
  ['blinds', 3, 10, 'blinds(horizontal)'],
  ['box', 4, 16, 'box(in)'],
  ['checkerboard', 5, 10, 'checkerboard(across)'],
  ['circle', 6, 16, 'circle(in)'],
  ['diamond', 8, 16, 'diamond(in)'],
  ['dissolve', 9, 0, 'dissolve'],
  ['fade', 10, 0, 'fade'],
  ['plus', 13, 16, 'plus(in)'],
  ['randomBars', 14, 10, 'randombar(horizontal)'],
  ['split', 16, 21, 'barn(inVertical)'],
  ['strips', 18, 12, 'strips(downLeft)'],
  ['wedge', 20, 0, 'wedge'],
  ['wheel', 21, 1, 'wheel(1)'],
  ['wipeFromTop', 22, 1, 'wipe(up)'],
  ['wipeFromRight', 22, 2, 'wipe(right)'],
  ['wipeFromBottom', 22, 4, 'wipe(down)'],
  ['wipeFromLeft', 22, 8, 'wipe(left)'],
];

/**
 * No visibility step is added here: an emphasis acts on a drawing that is already there.
 */
const emphasis = (presetID: number, steps: EffectType['steps']): EffectType => ({
  presetClass: 'emph',
  presetID,
  duration: 2000,
  steps,
});
/**
 * Keeps the end state once the time is over; without it the drawing would fall back to how it was.
 */
const held = { fill: ' fill="hold"' };

/** A way across the slide, in shares of its size, from where the drawing stands. */
export const motionPath = (presetID: number, line: string): EffectType => ({
  presetClass: 'path',
  presetID,
  duration: 2000,
  // Callers give the line without its end mark, as the E is added here. One motion drives both
  // ppt_x and ppt_y.
  steps: (target) =>
    `<p:animMotion origin="layout" path="${line} E" pathEditMode="relative">${behaviour(target, target.duration, '<p:attrNameLst><p:attrName>ppt_x</p:attrName><p:attrName>ppt_y</p:attrName></p:attrNameLst>', held)}</p:animMotion>`,
});

/**
 * The y axis points down: pathDown gives "M 0 0 L 0 0.25", a quarter of the slide's height
 * downwards.
 */
const path = (presetID: number, x: number, y: number): EffectType => motionPath(presetID, `M 0 0 L ${x} ${y}`);

/**
 * Each filter and each side of outside gives two entries, such as fadeIn and fadeOut, or flyTopIn
 * and flyTopOut. In the emphases, 150000 is in thousandths of a percent, so one and a half times
 * the size, and 21600000 in sixty-thousandths of a degree, so one full turn.
 */
export const EFFECT_TYPE_MAP: Readonly<Record<string, EffectType>> = Object.fromEntries([
  ['appear', { presetClass: 'entr', presetID: 1, duration: 1, steps: (target) => visibility(target, true) }],
  ['disappear', { presetClass: 'exit', presetID: 1, duration: 1, steps: (target) => visibility(target, false) }],
  ...filters.flatMap(([name, id, subtype, filter]) =>
    bothWays(name, id, subtype, 500, (target, isIn) => filtered(target, filter, isIn)),
  ),
  ...Object.entries(outside).flatMap(([side, [subtype, place]]) =>
    bothWays(`fly${side}`, 2, subtype, 500, (target, isIn) => flying(target, place, isIn)),
  ),
  [
    'growShrink',
    emphasis(
      6,
      (target) =>
        `<p:animScale>${behaviour(target, target.duration, '', held)}<p:by x="150000" y="150000"/></p:animScale>`,
    ),
  ],
  [
    'spin',
    emphasis(
      8,
      (target) => `<p:animRot by="21600000">${behaviour(target, target.duration, attribute('r'), held)}</p:animRot>`,
    ),
  ],
  ['pathDown', path(42, 0, 0.25)],
  ['pathUp', path(64, 0, -0.25)],
  ['pathLeft', path(35, -0.25, 0)],
  ['pathRight', path(63, 0.25, 0)],
] satisfies [string, EffectType][]);

/** When an effect begins: with a click, together with the one before, or behind it. */
export const TRIGGER_TYPE_MAP: Readonly<Record<string, string>> = {
  onClick: 'clickEffect',
  withPrevious: 'withEffect',
  afterPrevious: 'afterEffect',
};
