import type { BinaryPPTYLoader } from '../../common/shapes/binary/BinaryPPTYLoader.ts';
import type { CBinaryFileWriter } from '../../common/shapes/binary/CBinaryFileWriter.ts';
import { recordEnd } from '../../common/shapes/binary/DrawingRecord.ts';
import type { MediaSettings } from '../../common/shapes/objects/CMediaData.ts';
import { parseSteps, type Step } from '../timing/steps.ts';

// When the drawings of a slide come, move and go. Nobody here plays it: it travels as the text of its element, of which only
// the steps are known that speak of a drawing. These end with the drawing.

/** What does something at its time, by itself or with what it holds. */
const timed = /^p:(par|seq|excl|set|anim\w*|cmd|audio|video)$/;
/** How a drawing that comes in parts is divided. */
const build = /^p:bld\w+$/;

/** Cuts a step, and what holds nothing else. */
function cut(step: Step): void {
  step.isCut = true;
  const { parent } = step;
  if (!parent || parent.children.some(({ isCut }) => !isCut)) return;
  // A list of steps is part of one that does no more than go through it.
  const owner = parent.name === 'p:childTnLst' ? parent.parent?.parent : parent;
  if (owner) cut(owner);
}

function stepWith(mention: Step): Step {
  let step: Step = mention;
  while (!timed.test(step.name) && !build.test(step.name) && step.parent) step = step.parent;
  return step;
}

export class CTiming {
  constructor(private text = '') {}

  /** Drawings of which it speaks although the slide had none of these numbers when it was read. */
  private unknown: ReadonlySet<number> = new Set();

  fromPPTY({ stream }: BinaryPPTYLoader): void {
    const end = recordEnd(stream);
    this.text = stream.GetString2LE(end - stream.cur);
    stream.Seek2(end);
  }

  /** The text of its element. */
  get source(): string {
    return this.text;
  }

  /** The same slide with other effects. */
  withSource(text: string): CTiming {
    const next = new CTiming(text);
    next.unknown = this.unknown;
    return next;
  }

  toPPTY(writer: CBinaryFileWriter): void {
    writer.WriteString3(this.text);
  }

  /** How the film or the sound of a drawing is played. */
  getMediaSettings(drawing: number): MediaSettings {
    const steps = parseSteps(this.text);
    const target = steps.find(({ drawing: one, parent }) => one === drawing && parent?.parent?.name === 'p:cMediaNode');
    const node = target?.parent?.parent;
    if (!node) return {};
    const attribute = ({ start }: Step, name: string): string | undefined => {
      const [tagText] = this.text.slice(start).match(/^[^>]*/)!;
      return new RegExp(`\\b${name}="([^"]*)"`).exec(tagText!)?.[1];
    };
    const isOn = (value: string | undefined): boolean => value === '1' || value === 'true';
    const volume = attribute(node, 'vol');
    const own = node.children.find(({ name }) => name === 'p:cTn');
    return {
      isFullScreen: node.parent !== null && isOn(attribute(node.parent, 'fullScrn')),
      isMuted: isOn(attribute(node, 'mute')),
      slides: Number(attribute(node, 'numSld') ?? 1),
      isRepeated: own !== undefined && attribute(own, 'repeatCount') === 'indefinite',
      isUnseen: node.parent?.name === 'p:audio' && !isOn(attribute(node, 'showWhenStopped') ?? '1'),
      // Older files count thousandths of a percent.
      ...(volume && { volume: Number.parseFloat(volume) / (volume.endsWith('%') ? 1 : 1000) }),
    };
  }

  /** The numbers of the drawings that it speaks of. */
  get drawings(): Set<number> {
    return new Set([...this.text.matchAll(/\bspid="(\d+)"/g)].map(([, number]) => Number(number)));
  }

  /** Takes note of the drawings that the slide has. */
  start(present: ReadonlySet<number>): void {
    this.unknown = new Set([...this.drawings].filter((number) => !present.has(number)));
  }

  /** What is left of it with the drawings that there are now; null for nothing. */
  forDrawings(present: ReadonlySet<number>): CTiming | null {
    const isLost = (number: number): boolean => !present.has(number) && !this.unknown.has(number);
    if (![...this.drawings].some(isLost)) return this;
    const steps = parseSteps(this.text);
    for (const step of steps) if (step.drawing !== null && isLost(step.drawing)) cut(stepWith(step));
    if (steps[0]?.isCut) return null;
    let at = 0;
    let text = '';
    for (const { isCut, start, end } of steps) {
      if (!isCut || start < at) continue;
      text += this.text.slice(at, start);
      at = end;
    }
    const rest = new CTiming(text + this.text.slice(at));
    rest.unknown = this.unknown;
    return rest;
  }
}
