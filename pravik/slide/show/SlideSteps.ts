import type { CMatrix } from '../../common/graphics/CMatrix.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import type { Slide } from '../model/Slide.ts';
import { type AnimEffect, durationOf, EffectSequences } from '../timing/EffectSequences.ts';
import { endOf, type Motion, motionsOf, poseAt } from './motions.ts';
import { type Pace, paceOf, piecesOf } from './paces.ts';

/** Shows or hides a drawing, or some paragraphs of its text. */
interface Change {
  readonly drawing: number;
  /** The first and the last one; null for all of the drawing. */
  readonly paragraphs: readonly [first: number, last: number] | null;
  readonly isShown: boolean;
  /** Without the text, which comes by itself. */
  readonly isGround: boolean;
  /** The text comes or goes piece by piece. */
  readonly pace: Pace | null;
}

const visibilitySteps = /<p:set\b(?:(?!<\/p:set>)[\s\S])*?style\.visibility[\s\S]*?<\/p:set>/g;

function changesOf(effect: string, start: number): Change[] {
  const pace = paceOf(effect, start);
  return Array.from(effect.matchAll(visibilitySteps), ([step]) => {
    const range = /<p:pRg\b[^>]*\bst="(\d+)"[^>]*\bend="(\d+)"/.exec(step);
    return {
      drawing: Number(/\bspid="(\d+)"/.exec(step)?.[1] ?? -1),
      paragraphs: range && ([Number(range[1]), Number(range[2])] as const),
      isShown: !/<p:strVal\b[^>]*\bval="hidden"/.test(step),
      isGround: step.includes('<p:bg/>'),
      pace: step.includes('<p:bg/>') ? null : pace,
    };
  });
}

/** Starts, pauses or ends the film or the sound of a drawing. */
export interface MediaCall {
  readonly drawing: number;
  readonly command: 'play' | 'toggle' | 'stop';
}

const mediaCommands: readonly (readonly [start: string, command: MediaCall['command']])[] = [
  ['playFrom', 'play'],
  ['resume', 'toggle'],
  ['pause', 'toggle'],
  ['togglePause', 'toggle'],
  ['stop', 'stop'],
];

const mediaCallsOf = (effect: string): MediaCall[] =>
  Array.from(effect.matchAll(/<p:cmd\b[^>]*\bcmd="([^"]*)"[\s\S]*?\bspid="(\d+)"/g)).flatMap(([, name, drawing]) => {
    const found = mediaCommands.find(([start]) => name!.startsWith(start));
    return found ? [{ drawing: Number(drawing), command: found[1] }] : [];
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

/** A click on a drawing that effects wait for, after so many clicks of the slide itself. */
export interface Firing {
  readonly trigger: number;
  readonly after: number;
}

/** Who is seen after which click on a slide, and where. */
export class SlideSteps {
  /** What happens as the slide comes, and then with each click. */
  private readonly steps: readonly Step[];
  /** What happens with clicks on drawings, by the numbers of these. */
  private readonly triggered: ReadonlyMap<number, readonly Step[]>;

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
  }

  private stepsOf(effects: readonly AnimEffect[]): Step[] {
    const steps = [emptyStep()];
    let isClickDue = false;
    // When the effects begin that belong together, and when the last of them ends.
    let [start, end] = [0, 0];
    for (const { nodeType, text } of effects) {
      isClickDue ||= nodeType === 'clickEffect';
      if (nodeType === 'clickEffect') [start, end] = [0, 0];
      else if (nodeType === 'afterEffect') start = end;
      const begin = start + Number(ownDelay.exec(text)?.[1] ?? 0);
      const changes = changesOf(text, begin).filter((change) => !change.isGround || this.hasGround(change.drawing));
      end = Math.max(end, begin + durationOf(text), ...changes.map((change) => this.endOfPace(change)));
      const size = this.slide.getSize();
      const motions = motionsOf(text, begin, size, (number) => this.find(number)).filter(
        ({ drawing, way, turn, growth }) =>
          this.find(drawing) && (way.length > 0 || turn !== 0 || growth.some((one) => one !== 1)),
      );
      // A click that nobody sees anything of would seem to be lost.
      const calls = mediaCallsOf(text).filter(({ drawing }) => this.find(drawing));
      if (isEmpty({ changes, motions, calls })) continue;
      if (isClickDue) steps.push(emptyStep());
      isClickDue = false;
      steps.at(-1)!.changes.push(...changes);
      steps.at(-1)!.motions.push(...motions);
      steps.at(-1)!.calls.push(...calls);
    }
    return steps;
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
    const hidden = new Set<object>();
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
    const isLeaving = (change: Change): boolean =>
      time < this.endOfPace(change) ||
      last!.motions.some((motion) => motion.drawing === change.drawing && time < endOf(motion));
    for (const step of past)
      for (const change of step.changes) {
        for (const part of this.partsOf(change)) {
          if (change.isShown) hidden.delete(part);
          else if (step !== last || !isLeaving(change)) hidden.add(part);
        }
        const { pace, isShown } = change;
        if (!pace || step !== last || time >= this.endOfPace(change)) continue;
        for (const [at, piece] of this.piecesOf(change, pace).entries())
          if (time < pace.start + at * pace.gap === isShown) for (const element of piece) hidden.add(element);
      }
    return hidden;
  }

  private piecesOf(change: Change, pace: Pace): object[][] {
    const text = this.find(change.drawing)?.getDocContent()?.Content ?? [];
    const [first, last] = change.paragraphs ?? [0, text.length - 1];
    return piecesOf(text.slice(first, last + 1), pace);
  }
  /** When the last piece of a text that comes or goes in pieces has done so. */
  private endOfPace(change: Change): number {
    const { pace } = change;
    return pace ? pace.start + (this.piecesOf(change, pace).length - 1) * pace.gap : 0;
  }

  /** What the last of so many clicks does to films and sounds. */
  callsAfter(clicks: number, firings: readonly Firing[] = []): readonly MediaCall[] {
    return this.pastOf(clicks, firings).at(-1)?.calls ?? [];
  }

  /** Milliseconds until all stands still again after so many clicks. */
  motionTimeOf(clicks: number, firings: readonly Firing[] = []): number {
    const { motions, changes } = this.pastOf(clicks, firings).at(-1) ?? emptyStep();
    return Math.max(0, ...motions.map(endOf), ...changes.map((change) => this.endOfPace(change)));
  }

  /** The drawings that are not where they were made, at a time after so many clicks. */
  posesAfter(clicks: number, time: number, firings: readonly Firing[] = []): ReadonlyMap<object, CMatrix> {
    const own = new Map<number, [motion: Motion, time: number][]>();
    const past = this.pastOf(clicks, firings);
    for (const [index, { motions }] of past.entries())
      for (const motion of motions) {
        const known = own.get(motion.drawing) ?? [];
        own.set(motion.drawing, [...known, [motion, index < past.length - 1 ? Number.POSITIVE_INFINITY : time]]);
      }
    const size = this.slide.getSize();
    return new Map(
      Array.from(own, ([number, motions]) => {
        const drawing = this.find(number)!;
        return [drawing, poseAt(drawing, size, motions)];
      }),
    );
  }

  find(number: number): CGraphicObjectBase | undefined {
    return this.slide.cSld.spTree.find((one) => one.getFormatId() === number);
  }

  private hasGround(number: number): boolean {
    const drawing = this.find(number);
    drawing?.recalculate();
    return [drawing?.brush, drawing?.pen].some((look) => look?.isVisible());
  }

  private partsOf({ drawing: number, paragraphs }: Change): readonly object[] {
    const drawing = this.find(number);
    if (!drawing) return [];
    if (!paragraphs) return [drawing];
    return drawing.getDocContent()?.Content.slice(paragraphs[0], paragraphs[1] + 1) ?? [];
  }
}
