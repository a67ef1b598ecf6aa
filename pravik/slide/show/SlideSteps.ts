import { type CMatrix, global_MatrixTransformer } from '../../common/graphics/CMatrix.ts';
import type { CGraphics } from '../../common/graphics/canvas/CGraphics.ts';
import type { Rect } from '../../common/graphics/types.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import type { Slide } from '../model/Slide.ts';
import { type AnimEffect, durationOf, EffectSequences } from '../timing/EffectSequences.ts';
import type { CurtainPainter } from './curtains.ts';
import { endOf, isLasting, isMoving, type Motion, motionsOf, poseAt, shareAt } from './motions.ts';
import { type Pace, paceOf, piecesOf } from './paces.ts';
import { frameOf, frameOnSlide, isVisible, type ParagraphRange, partsOf, rangeIn } from './showParts.ts';
import { paintTinted } from './tints.ts';

/** Shows or hides a drawing, or some paragraphs of its text. */
interface Change {
  readonly drawing: number;
  /** Milliseconds after the click. */
  readonly start: number;
  /** Null for all of the drawing. */
  readonly paragraphs: ParagraphRange | null;
  readonly isShown: boolean;
  /** Without the text, which comes by itself. */
  readonly isGround: boolean;
  /** The text comes or goes piece by piece. */
  readonly pace: Pace | null;
}

const visibilitySteps = /<p:set\b(?:(?!<\/p:set>)[\s\S])*?style\.visibility[\s\S]*?<\/p:set>/g;

function changesOf(effect: string, start: number): Change[] {
  const pace = paceOf(effect);
  return Array.from(effect.matchAll(visibilitySteps), ([step]) => ({
    drawing: Number(/\bspid="(\d+)"/.exec(step)?.[1] ?? -1),
    // What goes its way out is hidden at the end of it.
    start: start + Number(/<p:cond\b[^>]*\bdelay="(\d+)"/.exec(step)?.[1] ?? 0),
    paragraphs: rangeIn(step),
    isShown: !/<p:strVal\b[^>]*\bval="hidden"/.test(step),
    isGround: step.includes('<p:bg/>'),
    pace: step.includes('<p:bg/>') ? null : pace,
  }));
}

/** Starts, pauses or ends the film or the sound of a drawing. */
export interface MediaCall {
  readonly drawing: number;
  readonly command: 'play' | 'toggle' | 'stop';
  /** Milliseconds after the click: until then it plays. */
  readonly end: number;
}

const mediaCommands: readonly (readonly [start: string, command: MediaCall['command']])[] = [
  ['playFrom', 'play'],
  ['resume', 'toggle'],
  ['pause', 'toggle'],
  ['togglePause', 'toggle'],
  ['stop', 'stop'],
];

const mediaCallsOf = (effect: string, end: number): MediaCall[] =>
  Array.from(effect.matchAll(/<p:cmd\b[^>]*\bcmd="([^"]*)"[\s\S]*?\bspid="(\d+)"/g)).flatMap(([, name, drawing]) => {
    const found = mediaCommands.find(([start]) => name!.startsWith(start));
    return found ? [{ drawing: Number(drawing), command: found[1], end }] : [];
  });

const ownDelay = /^<p:par>\s*<p:cTn\b[^>]*>\s*<p:stCondLst>\s*<p:cond\b[^>]*\bdelay="(\d+)"/;

/** What happens with one click. */
interface Step {
  readonly changes: Change[];
  readonly motions: Motion[];
  readonly calls: MediaCall[];
}
const emptyStep = (): Step => ({ changes: [], motions: [], calls: [] });
const isEmpty = ({ changes, motions, calls }: Step): boolean => !changes.length && !motions.length && !calls.length;
function addStep({ changes, motions, calls }: Step, added: Step): void {
  changes.push(...added.changes);
  motions.push(...added.motions);
  calls.push(...added.calls);
}

/** What becomes of a drawing once its effect is over: it goes, or takes another color. */
const aftermath = /<p:subTnLst>[\s\S]*?<\/p:subTnLst>/;

/** A click on a drawing that effects wait for, after so many clicks of the slide itself. */
export interface Firing {
  readonly trigger: number;
  readonly after: number;
}

/** Paints something in its own way; `draw` paints it as it was made. */
type Stage = (draw: () => void) => void;
/** The same for a letter, which stands at a place in its text. */
type LetterStage = (draw: () => void, place: Rect) => void;

/** Paints a paragraph where it is on its way. The text around it stays. */
function drawMovedText(graphics: CGraphics, transformText: CMatrix, pose: CMatrix, draw: () => void): void {
  const { m_oBaseTransform: base } = graphics;
  const way = pose.CreateDublicate();
  if (base) global_MatrixTransformer.MultiplyAppend(way, base);
  graphics.SaveGrState();
  graphics.m_oBaseTransform = way;
  graphics.transform3(transformText);
  graphics.SetIntegerGrid(true);
  draw();
  graphics.RestoreGrState();
  graphics.m_oBaseTransform = base;
}

/** Who is seen after which click on a slide, and where. */
export class SlideSteps {
  /** What happens as the slide comes, and then with each click. */
  private readonly steps: readonly Step[];
  /** What happens with clicks on drawings, by the numbers of these. */
  private readonly triggered: ReadonlyMap<number, readonly Step[]>;
  /** The pictures of sounds that play in the background. */
  private readonly unseen: readonly CGraphicObjectBase[];

  constructor(
    private readonly slide: Slide,
    readonly source: string,
  ) {
    const { sequences } = new EffectSequences(source);
    this.steps = this.stepsOf(sequences.find(({ trigger }) => trigger === null)?.effects ?? []);
    const triggered = sequences.flatMap(({ trigger, effects }) => {
      const [first, ...others] = this.stepsOf(effects);
      const steps = isEmpty(first!) ? others : [first!, ...others];
      return trigger !== null && steps.length ? [[trigger, steps] as const] : [];
    });
    this.triggered = new Map(triggered);
    this.unseen = source.includes('showWhenStopped=')
      ? slide.cSld.spTree.filter((drawing) => slide.getMediaSettings(drawing).isUnseen)
      : [];
  }

  private stepsOf(effects: readonly AnimEffect[]): Step[] {
    const steps = [emptyStep()];
    let isClickDue = false;
    // When the effects begin that belong together, and when the last of them ends.
    let [start, end] = [0, 0];
    /** What waits for the next click. */
    let waiting = emptyStep();
    for (const { nodeType, text: whole } of effects) {
      const [later = ''] = aftermath.exec(whole) ?? [];
      const text = whole.replace(later, '');
      isClickDue ||= nodeType === 'clickEffect';
      if (nodeType === 'clickEffect') [start, end] = [0, 0];
      else if (nodeType === 'afterEffect') start = end;
      const begin = start + Number(ownDelay.exec(text)?.[1] ?? 0);
      const step = this.stepOf(text, begin);
      const ownEnd = begin + durationOf(text) + Math.max(0, ...step.changes.map((change) => this.lengthOfPace(change)));
      end = Math.max(end, ownEnd);
      // A click that nobody sees anything of would seem to be lost.
      if (isEmpty(step)) continue;
      if (isClickDue) {
        steps.push(waiting);
        waiting = emptyStep();
      }
      isClickDue = false;
      addStep(steps.at(-1)!, step);
      const isWaiting = later.includes('masterRel="nextClick"');
      addStep(isWaiting ? waiting : steps.at(-1)!, this.stepOf(later, isWaiting ? 0 : ownEnd));
    }
    return steps;
  }

  private stepOf(text: string, begin: number): Step {
    const isSeen = ({ drawing, paragraphs, isGround }: Pick<Change, 'drawing' | 'paragraphs' | 'isGround'>): boolean =>
      isGround ? this.hasGround(drawing) : this.hasContent(drawing, paragraphs);
    const pace = paceOf(text);
    // A drawing moves with all of its text.
    const isPaced = ({ drawing, paragraphs, curtain, isGround }: Motion): boolean =>
      !isGround && (curtain !== null || paragraphs !== null || !this.hasGround(drawing));
    const motions = motionsOf(text, begin, this.slide.getSize(), (number) => this.find(number));
    return {
      changes: changesOf(text, begin).filter(isSeen),
      motions: motions.filter(isSeen).map((motion) => (pace && isPaced(motion) ? { ...motion, pace } : motion)),
      calls: mediaCallsOf(text, begin + durationOf(text)).filter(({ drawing }) => this.find(drawing)),
    };
  }

  /** How many clicks the slide takes before the next one comes. */
  get count(): number {
    return this.steps.length - 1;
  }

  /** Whether effects wait for a click on a drawing. */
  isTrigger(drawing: CGraphicObjectBase): boolean {
    return this.triggered.has(drawing.getFormatId() ?? -1);
  }

  /** What has happened, in its order. The effects of a drawing begin anew behind the last of them. */
  private pastOf(clicks: number, firings: readonly Firing[]): Step[] {
    const counts = new Map<number, number>();
    return this.steps.slice(0, clicks + 1).flatMap((step, click) => [
      step,
      ...firings.flatMap(({ trigger, after }) => {
        const steps = this.triggered.get(trigger);
        if (after !== click || !steps) return [];
        const count = counts.get(trigger) ?? 0;
        counts.set(trigger, count + 1);
        return steps[count % steps.length]!;
      }),
    ]);
  }

  /** The drawings and paragraphs that nobody sees after so many clicks. Those that move as they go are seen until then. */
  hiddenAfter(clicks: number, time = Number.POSITIVE_INFINITY, firings: readonly Firing[] = []): ReadonlySet<object> {
    const hidden = new Set<object>(this.unseen);
    const known = new Set<object>();
    // What an effect brings is not there before.
    for (const { changes } of [...this.steps, ...[...this.triggered.values()].flat()])
      for (const change of changes)
        for (const part of this.partsOf(change)) {
          if (change.isShown && !known.has(part)) hidden.add(part);
          known.add(part);
        }
    const past = this.pastOf(clicks, firings);
    const last = past.at(-1);
    for (const step of past)
      for (const change of step.changes) {
        if (step === last && time < change.start) continue;
        for (const part of this.partsOf(change)) {
          if (change.isShown) hidden.delete(part);
          else if (step !== last || time >= this.endOfPace(change)) hidden.add(part);
        }
        const { pace, isShown, start } = change;
        if (!pace || step !== last || time >= this.endOfPace(change)) continue;
        for (const [letter, delay] of this.lettersOf(change, pace))
          if (time < start + delay === isShown) hidden.add(letter);
      }
    return hidden;
  }

  private piecesOf({ drawing, paragraphs }: Pick<Change, 'drawing' | 'paragraphs'>, pace: Pace): object[][] {
    const text = this.find(drawing)?.getDocContent()?.Content ?? [];
    const [first, last] = paragraphs ?? [0, text.length - 1];
    return piecesOf(text.slice(first, last + 1), pace);
  }
  /** How much later than the first one each letter comes or goes. */
  private lettersOf(part: Pick<Change, 'drawing' | 'paragraphs'>, pace: Pace): [letter: object, delay: number][] {
    return this.piecesOf(part, pace).flatMap((piece, at) =>
      piece.map((letter): [object, number] => [letter, at * pace.gap]),
    );
  }
  private lengthOfPace(part: Pick<Motion, 'drawing' | 'paragraphs'> & { readonly pace?: Pace | null }): number {
    return part.pace ? Math.max(0, this.piecesOf(part, part.pace).length - 1) * part.pace.gap : 0;
  }
  /** When the last letter has come or gone. */
  private endOfPace(change: Change): number {
    return change.start + this.lengthOfPace(change);
  }

  /** What the last of so many clicks does to films and sounds. */
  callsAfter(clicks: number, firings: readonly Firing[] = []): readonly MediaCall[] {
    return this.pastOf(clicks, firings).at(-1)?.calls ?? [];
  }

  /** Milliseconds until all stands still again after so many clicks. */
  motionTimeOf(clicks: number, firings: readonly Firing[] = []): number {
    const past = this.pastOf(clicks, firings);
    if (past.some(({ motions }) => motions.some(isLasting))) return Number.POSITIVE_INFINITY;
    const { motions, changes } = past.at(-1) ?? emptyStep();
    const moved = motions.map((motion) => endOf(motion) + this.lengthOfPace(motion));
    return Math.max(0, ...moved, ...changes.map((change) => this.endOfPace(change)));
  }

  /** All that has moved or changed so far, each with the time at which it is. */
  private motionsAfter(clicks: number, time: number, firings: readonly Firing[]): [motion: Motion, time: number][] {
    const past = this.pastOf(clicks, firings);
    return past.flatMap(({ motions }, index) =>
      motions.map((motion): [Motion, number] => {
        const isOver = index < past.length - 1 && !isLasting(motion);
        return [motion, isOver ? Number.POSITIVE_INFINITY : time];
      }),
    );
  }

  /** The drawings and paragraphs that are not where they were made, at a time after so many clicks. */
  posesAfter(clicks: number, time: number, firings: readonly Firing[] = []): ReadonlyMap<object, CMatrix> {
    const moving = this.motionsAfter(clicks, time, firings).filter(([motion]) => isMoving(motion) && !motion.pace);
    const own = new Map<object, typeof moving>();
    for (const one of moving) for (const part of this.partsOf(one[0])) own.set(part, [...(own.get(part) ?? []), one]);
    const size = this.slide.getSize();
    return new Map(
      Array.from(own, ([part, motions]) => {
        const [{ drawing, paragraphs }] = motions[0]!;
        return [part, poseAt(frameOf(this.find(drawing)!, paragraphs), size, motions)];
      }),
    );
  }

  /** How drawings and paragraphs are painted that come, go or change, at a time after so many clicks. */
  stagesAfter(
    clicks: number,
    time: number,
    firings: readonly Firing[],
    graphics: CGraphics,
    curtains: CurtainPainter,
  ): ReadonlyMap<object, Stage> {
    const stages = new Map<object, Stage>();
    const add = (part: object, stage: Stage): void => {
      const inner = stages.get(part);
      stages.set(part, inner ? (draw) => stage(() => inner(draw)) : stage);
    };
    const motions = this.motionsAfter(clicks, time, firings).filter(([motion, at]) => at >= motion.start);
    const poses = this.posesAfter(clicks, time, firings);
    for (const [motion, at] of motions) {
      const { tint, drawing } = motion;
      const share = shareAt(motion, at);
      if (tint && share > 0)
        for (const part of this.partsOf(motion))
          add(part, (draw) => paintTinted(graphics, this.find(drawing)!, tint, share, draw));
    }
    for (const [part, pose] of poses) {
      const holder = motions.find(([motion]) => motion.paragraphs && this.partsOf(motion).includes(part));
      const { transformText } = (holder ? this.find(holder[0].drawing) : {}) as { transformText?: CMatrix };
      if (transformText) add(part, (draw) => drawMovedText(graphics, transformText, pose, draw));
    }
    for (const [motion, at] of motions) {
      const { curtain, isPassing, drawing, paragraphs, pace } = motion;
      if (!curtain || pace || (isPassing && at >= endOf(motion))) continue;
      const frame = frameOf(this.find(drawing)!, paragraphs);
      for (const part of this.partsOf(motion))
        add(part, (draw) =>
          curtains.paint(graphics, frame, poses.get(part) ?? null, curtain, shareAt(motion, at), draw),
        );
    }
    return stages;
  }

  /** The same for letters that come, go or move one after the other. */
  letterStagesAfter(
    clicks: number,
    time: number,
    firings: readonly Firing[],
    graphics: CGraphics,
    curtains: CurtainPainter,
  ): ReadonlyMap<object, LetterStage> {
    const stages = new Map<object, LetterStage>();
    const size = this.slide.getSize();
    for (const [motion, now] of this.motionsAfter(clicks, time, firings)) {
      const { pace, curtain, isPassing } = motion;
      if (!pace) continue;
      const drawing = this.find(motion.drawing) as { transformText?: CMatrix };
      for (const [letter, delay] of this.lettersOf(motion, pace)) {
        const at = now - delay;
        if (at < motion.start || (isPassing && at >= endOf(motion))) continue;
        const inner = stages.get(letter);
        stages.set(letter, (draw, place) => {
          const frame = frameOnSlide(drawing, place);
          const drawInner = (): void => (inner ? inner(draw, place) : draw());
          const { m_oBaseTransform: base } = graphics;
          if (curtain) curtains.paintLetter(graphics, frame, base, curtain, shareAt(motion, at), drawInner);
          else drawMovedText(graphics, drawing.transformText!, poseAt(frame, size, [[motion, at]]), drawInner);
        });
      }
    }
    return stages;
  }

  find(number: number): CGraphicObjectBase | undefined {
    return this.slide.cSld.spTree.find((one) => one.getFormatId() === number);
  }

  private hasGround(number: number): boolean {
    const drawing = this.find(number);
    drawing?.recalculate();
    return [drawing?.brush, drawing?.pen].some((look) => look?.isVisible());
  }

  private hasContent(number: number, paragraphs: ParagraphRange | null): boolean {
    const drawing = this.find(number);
    return drawing !== undefined && isVisible(drawing, paragraphs);
  }

  private partsOf({ drawing: number, paragraphs }: Pick<Change, 'drawing' | 'paragraphs'>): readonly object[] {
    const drawing = this.find(number);
    return drawing ? partsOf(drawing, paragraphs) : [];
  }
}
