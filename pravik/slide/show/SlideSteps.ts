import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import type { Slide } from '../model/Slide.ts';
import { EffectSequences } from '../timing/EffectSequences.ts';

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

/** Who is seen after which click on a slide. What effects do besides, and those that wait for a click on a drawing, are left out. */
export class SlideSteps {
  /** What happens as the slide comes, and then with each click. */
  private readonly changes: Change[][] = [[]];

  constructor(
    private readonly slide: Slide,
    readonly source: string,
  ) {
    const main = new EffectSequences(source).sequences.find(({ trigger }) => trigger === null);
    let isClickDue = false;
    for (const { nodeType, text } of main?.effects ?? []) {
      isClickDue ||= nodeType === 'clickEffect';
      const changes = changesOf(text).filter((change) => !change.isGround || this.hasGround(change.drawing));
      // A click that nobody sees anything of would seem to be lost.
      if (!changes.length) continue;
      if (isClickDue) this.changes.push([]);
      isClickDue = false;
      this.changes.at(-1)!.push(...changes);
    }
  }

  /** How many clicks the slide takes before the next one comes. */
  get count(): number {
    return this.changes.length - 1;
  }

  /** The drawings and paragraphs that nobody sees after so many clicks. */
  hiddenAfter(clicks: number): ReadonlySet<object> {
    const hidden = new Set<object>();
    const known = new Set<object>();
    for (const [click, changes] of this.changes.entries())
      for (const change of changes)
        for (const part of this.partsOf(change)) {
          const isPast = click <= clicks;
          // What an effect brings is not there before.
          if (isPast ? !change.isShown : change.isShown && !known.has(part)) hidden.add(part);
          else if (isPast) hidden.delete(part);
          known.add(part);
        }
    return hidden;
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
