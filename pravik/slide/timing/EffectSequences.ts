import type { EffectType } from './effects.ts';
import { innerRange, parseSteps, type Step } from './steps.ts';

/** An effect with all that its file says of it. */
export interface AnimEffect {
  /** The number of its step, which it keeps. */
  readonly id: string;
  readonly drawing: number;
  /** "clickEffect", "withEffect" or "afterEffect". */
  readonly nodeType: string;
  readonly text: string;
}

/** The effects that follow each other, and the drawing whose click begins them; none for those of the slide itself. */
export interface EffectSequence {
  readonly trigger: number | null;
  readonly effects: AnimEffect[];
}

interface Placed extends EffectSequence {
  /** Where the list of its steps stands in the text. */
  readonly from: number;
  readonly to: number;
}

const emptyTree =
  '<p:timing><p:tnLst><p:par><p:cTn id="1" dur="indefinite" restart="never" nodeType="tmRoot"><p:childTnLst></p:childTnLst></p:cTn></p:par></p:tnLst></p:timing>';

/** What a slide says of a film or a sound that is played when people want it: without it, other shows have no buttons for it. */
export const timingOfMedia = (drawing: number, isVideo: boolean): string => {
  const kind = isVideo ? 'p:video' : 'p:audio';
  const node = `<${kind}><p:cMediaNode vol="100000"><p:cTn id="2" fill="hold" display="0"><p:stCondLst><p:cond delay="indefinite"/></p:stCondLst></p:cTn><p:tgtEl><p:spTgt spid="${drawing}"/></p:tgtEl></p:cMediaNode></${kind}>`;
  return emptyTree.replace('</p:childTnLst>', `${node}</p:childTnLst>`);
};

const click = 'clickEffect';
const after = 'afterEffect';

const attributeOf = (tag: string, name: string): string | undefined =>
  new RegExp(`\\s${name}="([^"]*)"`).exec(tag)?.[1];

const startTag = (text: string, { start }: Step): string => text.slice(start, text.indexOf('>', start) + 1);

/** How often something goes its way, and whether it comes back each time. */
export interface Repeats {
  /** Infinity for what never ends. */
  readonly count: number;
  readonly isReturning: boolean;
}
export function repeatsOf(tag: string): Repeats {
  const count = attributeOf(tag, 'repeatCount') ?? '1000';
  return {
    count: count === 'indefinite' ? Number.POSITIVE_INFINITY : Math.max(1, Number(count) || 0) / 1000,
    isReturning: /\sautoRev="(?:1|true)"/.test(tag),
  };
}
/** Milliseconds for all its ways. */
export const lengthOf = (way: number, { count, isReturning }: Repeats): number => way * (isReturning ? 2 : 1) * count;

const wayOnce = (way: number, repeats: Repeats): number =>
  lengthOf(way, Number.isFinite(repeats.count) ? repeats : { ...repeats, count: 1 });

/** How often all of an effect is repeated. */
export const repeatsOfEffect = (text: string): Repeats =>
  repeatsOf(/<p:cTn\b[^>]*\bpresetClass="[^>]*>/.exec(text)?.[0] ?? '');

/** How long an effect takes from where it begins until it is repeated. */
export function roundOf(text: string): number {
  const times = [
    ...text.matchAll(/(<p:cTn\b[^>]*\bdur="(\d+)"[^>]*?)(?:\/>|>(?:<p:stCondLst><p:cond delay="(\d+)"\/>)?)/g),
  ];
  return Math.max(
    0,
    ...times.map(([, tag, duration, delay]) => wayOnce(Number(duration), repeatsOf(tag!)) + Number(delay ?? 0)),
  );
}
/** How long an effect takes from where it begins. What never ends holds nobody up. */
export const durationOf = (text: string): number => wayOnce(roundOf(text), repeatsOfEffect(text));

/** The effects of a slide as lists that can be changed. What else its timing says stays as it is. */
export class EffectSequences {
  private lastId: number;
  readonly sequences: Placed[];

  constructor(private text: string) {
    if (!/nodeType="tmRoot"/.test(text)) this.text = emptyTree;
    // A root that nothing happens in is an empty tag.
    this.text = this.text.replace(
      /(<p:cTn\b[^>]*nodeType="tmRoot"[^>]*?)\/>/,
      '$1><p:childTnLst></p:childTnLst></p:cTn>',
    );
    this.lastId = Math.max(0, ...Array.from(this.text.matchAll(/<p:cTn id="(\d+)"/g), ([, id]) => Number(id)));
    this.sequences = this.read();
  }

  private read(): Placed[] {
    const steps = parseSteps(this.text);
    return steps.flatMap((step) => {
      const tag = startTag(this.text, step);
      const isMain = attributeOf(tag, 'nodeType') === 'mainSeq';
      if (step.name !== 'p:cTn' || (!isMain && attributeOf(tag, 'nodeType') !== 'interactiveSeq')) return [];
      const list = step.children.find(({ name }) => name === 'p:childTnLst');
      if (!list) return [];
      const [from, to] = innerRange(this.text, list);
      const conditions = step.children.find(({ name }) => name === 'p:stCondLst');
      const trigger = conditions && /\bspid="(\d+)"/.exec(this.text.slice(conditions.start, conditions.end))?.[1];
      const effects = steps.filter(
        (one) => one.start > list.start && one.end < list.end && /\bpresetClass=/.test(startTag(this.text, one)),
      );
      return [{ trigger: trigger ? Number(trigger) : null, from, to, effects: effects.map((one) => this.take(one)) }];
    });
  }

  private take(step: Step): AnimEffect {
    const { start, end } = step.parent ?? step;
    const text = this.text.slice(start, end);
    const tag = startTag(this.text, step);
    return {
      id: attributeOf(tag, 'id') ?? '',
      drawing: Number(/\bspid="(\d+)"/.exec(text)?.[1] ?? -1),
      nodeType: attributeOf(tag, 'nodeType') ?? click,
      text,
    };
  }

  private nextId = (): number => ++this.lastId;

  /** Steps from elsewhere with numbers that are free here. */
  renumber(steps: string): string {
    const numbers = new Map<string, number>();
    const text = steps.replace(/(<p:cTn id=")(\d+)/g, (_, start: string, id: string) => {
      numbers.set(id, this.nextId());
      return `${start}${numbers.get(id)}`;
    });
    return text.replace(/(<p:tn val=")(\d+)/g, (_, start: string, id: string) => `${start}${numbers.get(id) ?? id}`);
  }

  createEffect(drawing: number, type: EffectType, nodeType: string): AnimEffect {
    const id = this.nextId();
    const { presetClass, presetID, presetSubtype = 0, duration } = type;
    const steps = type.steps({ drawing, duration, nextId: this.nextId });
    const text = `<p:par><p:cTn id="${id}" presetID="${presetID}" presetClass="${presetClass}" presetSubtype="${presetSubtype}" fill="hold" nodeType="${nodeType}"><p:stCondLst><p:cond delay="0"/></p:stCondLst><p:childTnLst>${steps}</p:childTnLst></p:cTn></p:par>`;
    return { id: String(id), drawing, nodeType, text };
  }

  /** The sequence of a trigger; it comes with the first effect. */
  sequenceOf(trigger: number | null): EffectSequence {
    const found = this.sequences.find((one) => one.trigger === trigger);
    if (found) return found;
    const [from, to] = innerRange(this.text, this.findRootList());
    // The slide's own sequence stands before those of its drawings.
    const at = trigger === null ? from : to;
    this.text = this.text.slice(0, at) + this.emptySequence(trigger) + this.text.slice(at);
    this.sequences.splice(0, this.sequences.length, ...this.read());
    return this.sequences.find((one) => one.trigger === trigger)!;
  }

  private findRootList(): Step {
    const root = parseSteps(this.text).find((step) => startTag(this.text, step).includes('nodeType="tmRoot"'))!;
    return root.children.find(({ name }) => name === 'p:childTnLst')!;
  }

  /** What happens beside the sequences: the films and sounds that are played. */
  get others(): string {
    const others = this.findRootList().children.filter(({ name }) => name !== 'p:seq');
    return others.map(({ start, end }) => this.text.slice(start, end)).join('');
  }
  appendOthers(steps: string): string {
    const [, to] = innerRange(this.text, this.findRootList());
    return this.text.slice(0, to) + this.renumber(steps) + this.text.slice(to);
  }

  private emptySequence(trigger: number | null): string {
    const target = trigger === null ? '<p:sldTgt/>' : `<p:spTgt spid="${trigger}"/>`;
    const next = (event: string): string => `<p:cond evt="${event}" delay="0"><p:tgtEl>${target}</p:tgtEl></p:cond>`;
    const node =
      trigger === null
        ? `<p:cTn id="${this.nextId()}" dur="indefinite" nodeType="mainSeq"><p:childTnLst></p:childTnLst></p:cTn><p:prevCondLst>${next('onPrev')}</p:prevCondLst><p:nextCondLst>${next('onNext')}</p:nextCondLst>`
        : `<p:cTn id="${this.nextId()}" restart="whenNotActive" fill="hold" evtFilter="cancelBubble" nodeType="interactiveSeq"><p:stCondLst>${next('onClick')}</p:stCondLst><p:endSync evt="end" delay="0"><p:rtn val="all"/></p:endSync><p:childTnLst></p:childTnLst></p:cTn><p:nextCondLst>${next('onClick')}</p:nextCondLst>`;
    return `<p:seq concurrent="1" nextAc="seek">${node}</p:seq>`;
  }

  /** One step of the show: all effects from one click to the next. */
  private clickStep(effects: readonly AnimEffect[]): string {
    const groups: AnimEffect[][] = [];
    for (const effect of effects) {
      if (!groups.length || effect.nodeType === after) groups.push([]);
      groups.at(-1)!.push(effect);
    }
    let delay = 0;
    const inner = groups.map((group) => {
      const part = `<p:par><p:cTn id="${this.nextId()}" fill="hold"><p:stCondLst><p:cond delay="${delay}"/></p:stCondLst><p:childTnLst>${group.map(({ text }) => text).join('')}</p:childTnLst></p:cTn></p:par>`;
      delay += Math.max(...group.map(({ text }) => durationOf(text)));
      return part;
    });
    const isByItself = effects[0]!.nodeType !== click;
    // Effects before the first click begin with the slide.
    const start = isByItself
      ? '<p:cond delay="indefinite"/><p:cond evt="onBegin" delay="0"><p:tn val="2"/></p:cond>'
      : '<p:cond delay="indefinite"/>';
    return `<p:par><p:cTn id="${this.nextId()}" fill="hold"><p:stCondLst>${start}</p:stCondLst><p:childTnLst>${inner.join('')}</p:childTnLst></p:cTn></p:par>`;
  }

  /** Writes the sequences whose effects are other ones than before; the rest of the text stays to the letter. */
  buildTree(changed: EffectSequence): string {
    const { from, to, effects } = changed as Placed;
    const steps: AnimEffect[][] = [];
    for (const effect of effects) {
      if (!steps.length || effect.nodeType === click) steps.push([]);
      steps.at(-1)!.push(effect);
    }
    const list = steps.map((step) => this.clickStep(step)).join('');
    return this.text.slice(0, from) + list + this.text.slice(to);
  }

  /** Puts a new effect behind the others: those stay as they are. */
  append(sequence: EffectSequence, effect: AnimEffect): string {
    const { effects, to } = sequence as Placed;
    if (effect.nodeType !== click && effects.length) {
      effects.push(effect);
      return this.buildTree(sequence);
    }
    return this.text.slice(0, to) + this.clickStep([effect]) + this.text.slice(to);
  }
}
