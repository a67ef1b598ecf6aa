import type { CMatrix } from '../../common/graphics/CMatrix.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import type { Slide } from '../model/Slide.ts';
import { durationOf, EffectSequences } from '../timing/EffectSequences.ts';
import { endOf, type Motion, motionsOf, poseAt } from './motions.ts';

/** Shows or hides a drawing, or some paragraphs of its text. */
interface Change {
  readonly drawing: number;
  /** The first and the last one; null for all of the drawing. */
  readonly paragraphs: readonly [first: number, last: number] | null;
  readonly isShown: boolean;
  /** Without the text, which comes by itself. */
  readonly isGround: boolean;
}

const visibilitySteps = /<p:set\b(?:(?!<\/p:set>)[\s\S])*?style\.visibility[\s\S]*?<\/p:set>/g;

function changesOf(effect: string): Change[] {
  return Array.from(effect.matchAll(visibilitySteps), ([step]) => {
    const range = /<p:pRg\b[^>]*\bst="(\d+)"[^>]*\bend="(\d+)"/.exec(step);
    return {
      drawing: Number(/\bspid="(\d+)"/.exec(step)?.[1] ?? -1),
      paragraphs: range && ([Number(range[1]), Number(range[2])] as const),
      isShown: !/<p:strVal\b[^>]*\bval="hidden"/.test(step),
      isGround: step.includes('<p:bg/>'),
    };
  });
}

const ownDelay = /^<p:par>\s*<p:cTn\b[^>]*>\s*<p:stCondLst>\s*<p:cond\b[^>]*\bdelay="(\d+)"/;

/** Who is seen after which click on a slide, and where. Effects that wait for a click on a drawing are left out. */
export class SlideSteps {
  /** What happens as the slide comes, and then with each click. */
  private readonly changes: Change[][] = [[]];
  private readonly motions: Motion[][] = [[]];

  constructor(
    private readonly slide: Slide,
    readonly source: string,
  ) {
    const main = new EffectSequences(source).sequences.find(({ trigger }) => trigger === null);
    let isClickDue = false;
    // When the effects begin that belong together, and when the last of them ends.
    let [start, end] = [0, 0];
    for (const { nodeType, text } of main?.effects ?? []) {
      isClickDue ||= nodeType === 'clickEffect';
      if (nodeType === 'clickEffect') [start, end] = [0, 0];
      else if (nodeType === 'afterEffect') start = end;
      const begin = start + Number(ownDelay.exec(text)?.[1] ?? 0);
      end = Math.max(end, begin + durationOf(text));
      const changes = changesOf(text).filter((change) => !change.isGround || this.hasGround(change.drawing));
      const size = slide.getSize();
      const motions = motionsOf(text, begin, size, (number) => this.find(number)).filter(
        ({ drawing, way, turn, growth }) =>
          this.find(drawing) && (way.length > 0 || turn !== 0 || growth.some((one) => one !== 1)),
      );
      // A click that nobody sees anything of would seem to be lost.
      if (!changes.length && !motions.length) continue;
      if (isClickDue) {
        this.changes.push([]);
        this.motions.push([]);
      }
      isClickDue = false;
      this.changes.at(-1)!.push(...changes);
      this.motions.at(-1)!.push(...motions);
    }
  }

  /** How many clicks the slide takes before the next one comes. */
  get count(): number {
    return this.changes.length - 1;
  }

  /** The drawings and paragraphs that nobody sees after so many clicks. Those that move as they go are seen until then. */
  hiddenAfter(clicks: number, time = Number.POSITIVE_INFINITY): ReadonlySet<object> {
    const isLeaving = ({ drawing, isShown }: Change): boolean =>
      !isShown && (this.motions[clicks] ?? []).some((motion) => motion.drawing === drawing && time < endOf(motion));
    const hidden = new Set<object>();
    const known = new Set<object>();
    for (const [click, changes] of this.changes.entries())
      for (const change of changes)
        for (const part of this.partsOf(change)) {
          const isPast = click < clicks || (click === clicks && !isLeaving(change));
          // What an effect brings is not there before.
          if (isPast ? !change.isShown : change.isShown && !known.has(part)) hidden.add(part);
          else if (isPast) hidden.delete(part);
          known.add(part);
        }
    return hidden;
  }

  /** Milliseconds until all stands still again after so many clicks. */
  motionTimeOf(clicks: number): number {
    return Math.max(0, ...(this.motions[clicks] ?? []).map(endOf));
  }

  /** The drawings that are not where they were made, at a time after so many clicks. */
  posesAfter(clicks: number, time: number): ReadonlyMap<object, CMatrix> {
    const own = new Map<number, [motion: Motion, time: number][]>();
    for (const [click, motions] of this.motions.slice(0, clicks + 1).entries())
      for (const motion of motions) {
        const known = own.get(motion.drawing) ?? [];
        own.set(motion.drawing, [...known, [motion, click < clicks ? Number.POSITIVE_INFINITY : time]]);
      }
    const size = this.slide.getSize();
    return new Map(
      Array.from(own, ([number, motions]) => {
        const drawing = this.find(number)!;
        return [drawing, poseAt(drawing, size, motions)];
      }),
    );
  }

  private find(number: number): CGraphicObjectBase | undefined {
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
