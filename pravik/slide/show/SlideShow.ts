import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { CGroupShape } from '../../common/shapes/objects/CGroupShape.ts';
import { CImageShape } from '../../common/shapes/objects/CImageShape.ts';
import type { CMediaData } from '../../common/shapes/objects/CMediaData.ts';
import { textsOf } from '../../common/shapes/objects/text/drawingTexts.ts';
import { paintPage } from '../../word/view/PagePictures.ts';
import type { CPresentation } from '../model/CPresentation.ts';
import type { Slide } from '../model/Slide.ts';
import { CurtainPainter } from './curtains.ts';
import { type Firing, type MediaCall, SlideSteps } from './SlideSteps.ts';
import { destinationOf, isInFrame, type MovedDrawings, pointBefore, slideOfLink, targetAt } from './slideLinks.ts';

/** A slide after so many clicks, and after those on its drawings that some effects wait for. */
export interface Scene {
  readonly index: number;
  readonly clicks: number;
  readonly firings?: readonly Firing[];
}

/** How a slide comes in. */
export interface Entrance {
  /** The name that the file has for the way. */
  readonly element: string;
  /** What it says of that: a direction, the number of its spokes. */
  readonly options: Readonly<Partial<Record<string, string>>>;
  /** Milliseconds. */
  readonly duration: number;
}

/** Who puts the show on a screen. */
export interface ShowListener {
  /** Another slide is seen, or more of it, or the end. */
  onSlide(): void;
  onEnd(): void;
  /** Somebody follows a link that leads out of the presentation. */
  onAddress(address: string): void;
}

/** The places of the slides that a show goes through: not the hidden ones, and of a range no others. */
export function shownSlides({ Slides, showPr }: CPresentation): number[] {
  const { showAll, range } = showPr?.show ?? {};
  const places = [...Slides.keys()];
  const visible = places.filter((place) => Slides[place]!.show !== false);
  const chosen = range && !showAll ? visible.filter((place) => place + 1 >= range.start && place < range.end) : visible;
  // Settings that leave nothing to see were not meant so.
  return [chosen, visible, places].find(({ length }) => length > 0) ?? [];
}

const leavesOf = (drawings: readonly CGraphicObjectBase[]): CGraphicObjectBase[] =>
  drawings.flatMap((drawing) => (drawing instanceof CGroupShape ? leavesOf(drawing.spTree) : [drawing]));

/** A presentation as an audience sees it, one slide after the other. */
export class SlideShow {
  /** The slide that is seen. */
  slide: Slide | undefined;
  /** Its place in the presentation. */
  index = 0;
  /** How many clicks its effects have had. */
  clicks = 0;
  firings: readonly Firing[] = [];
  /** All slides were seen. */
  isOver = false;
  /** What the audience sees in place of the slide until somebody goes on. */
  cover: 'black' | 'white' | null = null;
  private lastSeen: Slide | undefined;

  /** Begins at a slide, or at the next one that is shown. */
  constructor(
    readonly presentation: CPresentation,
    first: number,
    private readonly listener: ShowListener,
  ) {
    this.lastSeen = this.slide = this.beginAt(first);
  }
  private beginAt(first: number): Slide | undefined {
    const { places } = this;
    this.index = places.find((place) => place >= first) ?? places.at(-1) ?? 0;
    return this.presentation.Slides[this.index];
  }

  /** Others may work on while slides are shown. */
  get places(): readonly number[] {
    return shownSlides(this.presentation);
  }

  /** Stays with the slide that is seen where slides have come, gone or moved. Answers whether it is still there. */
  followSlides(): boolean {
    const place = this.presentation.Slides.indexOf(this.slide!);
    if (place >= 0) this.index = place;
    else {
      this.slide = this.beginAt(this.index);
      this.clicks = 0;
      this.firings = [];
    }
    return place >= 0;
  }

  private readonly steps = new Map<Slide, SlideSteps>();
  private stepsOf(index: number): SlideSteps | null {
    const slide = this.presentation.Slides[index];
    const source = slide?.timing?.source;
    if (!slide || !source) return null;
    const known = this.steps.get(slide);
    if (known?.source === source) return known;
    const steps = new SlideSteps(slide, source);
    this.steps.set(slide, steps);
    return steps;
  }
  private countOf(index: number): number {
    return this.stepsOf(index)?.count ?? 0;
  }
  private hiddenIn({ index, clicks, firings }: Scene, time?: number): ReadonlySet<object> | null {
    return this.stepsOf(index)?.hiddenAfter(clicks, time, firings) ?? null;
  }

  get scene(): Scene {
    return { index: this.index, clicks: this.clicks, firings: this.firings };
  }
  /** What the next click brings; null for the end. */
  get ahead(): Scene | null {
    const { index, clicks, firings, following } = this;
    if (!this.isOver && clicks < this.countOf(index)) return { index, clicks: clicks + 1, firings };
    return following === null ? null : { index: following, clicks: 0 };
  }
  /** What was seen before: of an earlier slide all. */
  get behind(): Scene | null {
    const { index, clicks, firings, preceding } = this;
    if (!this.isOver && firings.at(-1)?.after === clicks) return { index, clicks, firings: firings.slice(0, -1) };
    if (!this.isOver && clicks > 0) return { index, clicks: clicks - 1, firings };
    return preceding === null ? null : { index: preceding, clicks: this.countOf(preceding) };
  }

  /** The slide after this one; behind the last one comes the end, or the first one again. */
  private get following(): number | null {
    if (this.isOver) return null;
    const next = this.places.find((place) => place > this.index);
    return next ?? (this.presentation.showPr?.loop ? (this.places[0] ?? null) : null);
  }
  private get preceding(): number | null {
    return this.isOver ? this.index : (this.places.findLast((place) => place < this.index) ?? null);
  }

  /**
   * After so many milliseconds the slide gives way by itself, once its drawings have moved and its films are over. Without a
   * time of its own, only one goes on where something happened without a click: people want to read the others.
   */
  get duration(): number | null {
    const { Slides, showPr } = this.presentation;
    const { SlideAdvanceAfter, SlideAdvanceDuration = 0 } = Slides[this.index]?.transition ?? {};
    const isTimed = SlideAdvanceAfter && showPr?.useTimings !== false && !this.isOver && !this.cover;
    if (!isTimed || (!SlideAdvanceDuration && this.countOf(this.index) > 0)) return null;
    const motion = this.motionTimeOf(this.scene);
    const ends = this.awaitedMedia.map(([, , end]) => end);
    return Math.max(SlideAdvanceDuration, ...[motion, ...ends].filter(Number.isFinite)) || null;
  }

  /** Null for a slide that is simply there. */
  get entrance(): Entrance | null {
    const { transition } = this.presentation.Slides[this.index] ?? {};
    const names: string[] = [];
    const values: string[] = [];
    const element = transition?.fillXmlParams(names, values);
    if (!transition || !element) return null;
    const options = Object.fromEntries(names.map((name, at) => [name, values[at] ?? '']));
    return { element, options, duration: transition.TransitionDuration };
  }

  /** Uncovers the slide, or goes on from it. */
  next(): void {
    if (this.cover) this.toggleCover(this.cover);
    else if (this.isOver) this.listener.onEnd();
    else this.showScene(this.ahead);
  }

  previous(): void {
    const { behind } = this;
    if (this.cover) this.toggleCover(this.cover);
    else if (behind) this.showScene(behind);
  }

  toggleCover(color: 'black' | 'white'): void {
    this.cover = this.cover === color ? null : color;
    this.listener.onSlide();
  }

  first(): void {
    this.show(this.places[0] ?? null);
  }
  last(): void {
    this.show(this.places.at(-1) ?? null);
  }

  /** Shows any slide, also one that the show would leave out; without one, the end. */
  show(index: number | null): void {
    this.showScene(index === null ? null : { index, clicks: 0 });
  }

  private showScene(scene: Scene | null): void {
    const slide = scene ? this.presentation.Slides[scene.index] : this.slide;
    if (scene && !slide) return;
    if (slide !== this.slide) this.lastSeen = this.slide;
    this.slide = slide;
    this.isOver = scene === null;
    this.cover = null;
    if (scene) {
      this.index = scene.index;
      this.clicks = scene.clicks;
      this.firings = scene.firings ?? [];
    }
    this.listener.onSlide();
  }

  // Links

  /** Whether a click on a point of the slide, in millimetres, leads somewhere or is waited for. */
  isLink(x: number, y: number): boolean {
    return this.triggerAt(x, y) !== null || this.targetAt(x, y) !== null;
  }

  /** The drawing under a point that effects wait for. */
  private triggerAt(x: number, y: number): number | null {
    const steps = this.stepsOf(this.index);
    const { moved } = this;
    const found = this.seenDrawings.findLast(
      (drawing) => steps?.isTrigger(drawing) && isInFrame(drawing, ...pointBefore(moved, drawing, x, y)),
    );
    return found?.getFormatId() ?? null;
  }

  /** Does what a click on a point is for; answers whether that is anything. */
  follow(x: number, y: number): boolean {
    const trigger = this.triggerAt(x, y);
    if (trigger !== null) {
      const { scene, firings, clicks } = this;
      this.showScene({ ...scene, firings: [...firings, { trigger, after: clicks }] });
      return true;
    }
    const target = this.targetAt(x, y);
    if (target) this.goTo(target);
    return target !== null;
  }

  private targetAt(x: number, y: number): string | null {
    const slide = this.isOver || this.cover ? undefined : this.presentation.Slides[this.index];
    const target = slide ? targetAt(slide, x, y, this.hiddenIn(this.scene), this.moved) : null;
    return target && destinationOf(target) ? target : null;
  }

  private goTo(target: string): void {
    const destination = destinationOf(target)!;
    if ('address' in destination) this.listener.onAddress(destination.address);
    else if ('linkPlace' in destination) {
      const place = slideOfLink(this.presentation, destination, this.index);
      if (place !== null) this.show(place);
    } else {
      // A show has an order of its own.
      const jumps: Readonly<Record<string, (() => void) | undefined>> = {
        firstslide: () => this.first(),
        lastslide: () => this.last(),
        nextslide: () => this.next(),
        previousslide: () => this.previous(),
        lastslideviewed: () => this.show(this.presentation.Slides.indexOf(this.lastSeen!)),
        endshow: () => this.listener.onEnd(),
      };
      jumps[destination.jump]?.();
    }
  }

  /** The film or the sound of the picture under a point. */
  mediaAt(x: number, y: number): CMediaData | null {
    const { moved } = this;
    const top = this.seenDrawings
      .flatMap((drawing) => leavesOf([drawing]).map((leaf) => ({ leaf, point: pointBefore(moved, drawing, x, y) })))
      .findLast(({ leaf, point }) => leaf.hit(...point))?.leaf;
    return top instanceof CImageShape ? top.getMediaData() : null;
  }

  /** Whether the picture of a film or a sound is there now. */
  isSeen(media: CMediaData): boolean {
    return leavesOf(this.seenDrawings).some((drawing) => drawing === media.getDrawing());
  }

  /** The films and sounds that a scene starts, pauses or ends, and the milliseconds until they are over. */
  mediaCallsOf({ index, clicks, firings }: Scene): [media: CMediaData, command: MediaCall['command'], end: number][] {
    const steps = this.stepsOf(index);
    return (steps?.callsAfter(clicks, firings) ?? []).flatMap(({ drawing, command, end }) => {
      const found = steps!.find(drawing);
      const media = found instanceof CImageShape ? found.getMediaData() : null;
      return media ? [[media, command, end]] : [];
    });
  }

  /** Those that the slide is seen for until they are over: no music for others, and nothing that starts over. */
  get awaitedMedia(): ReturnType<SlideShow['mediaCallsOf']> {
    return this.mediaCallsOf(this.scene).filter(
      ([media, command]) => command === 'play' && media.getSlideCount() === 1 && !media.isRepeated(),
    );
  }

  // What is seen

  private get moved(): MovedDrawings | null {
    return this.movedIn(this.scene);
  }
  private movedIn({ index, clicks, firings }: Scene, time = Number.POSITIVE_INFINITY): MovedDrawings | null {
    return this.stepsOf(index)?.posesAfter(clicks, time, firings) ?? null;
  }

  private get seenDrawings(): CGraphicObjectBase[] {
    if (this.isOver || this.cover) return [];
    const hidden = this.hiddenIn(this.scene);
    const { spTree } = this.presentation.Slides[this.index]?.cSld ?? { spTree: [] };
    return spTree.filter((drawing) => !hidden?.has(drawing));
  }

  /** Milliseconds for which drawings move once a scene has come. */
  motionTimeOf({ index, clicks, firings }: Scene): number {
    return this.stepsOf(index)?.motionTimeOf(clicks, firings) ?? 0;
  }

  private readonly curtains = new CurtainPainter();

  /** Paints a scene as it is in the end, or so many milliseconds after it has come. */
  paint(scene: Scene, canvas: HTMLCanvasElement, time = Number.POSITIVE_INFINITY): void {
    const { presentation } = this;
    const { Width, Height } = presentation;
    paintPage(canvas, presentation, (graphics) => {
      graphics.IsDemonstrationMode = true;
      // An audience sees no marks.
      graphics.isPrintMode = true;
      graphics.IsNoDrawingEmptyPlaceholder = true;
      graphics.hiddenParts = this.hiddenIn(scene, time);
      graphics.movedParts = this.movedIn(scene, time);
      const steps = this.stepsOf(scene.index);
      const moment = [scene.clicks, time, scene.firings ?? [], graphics, this.curtains] as const;
      graphics.stagedParts = steps?.stagesAfter(...moment) ?? null;
      graphics.stagedLetters = steps?.letterStagesAfter(...moment) ?? null;
      presentation.Slides[scene.index]?.draw(graphics, Width, Height);
    });
    if (time === Number.POSITIVE_INFINITY) this.curtains.free();
  }

  /** What the slide says, for those who do not see it. */
  get text(): string {
    const hidden = this.hiddenIn(this.scene);
    const said = Array.from(textsOf(this.seenDrawings), (text) =>
      text.Content.some((paragraph) => hidden?.has(paragraph))
        ? text.Content.flatMap((paragraph) => (hidden!.has(paragraph) ? [] : paragraph.GetText())).join('')
        : text.GetText(),
    );
    return said.join('\n');
  }
}
