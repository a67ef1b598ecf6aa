import '../../resources/show.css';
import type { CMediaData } from '#pravik/common/shapes/objects/CMediaData.ts';
import { nextFrame, whenIdle } from '#pravik/common/view/frames.ts';
import type { Scene, SlideShow } from '#pravik/slide/show/SlideShow.ts';
import { BaseView } from '../../../../common/main/lib/component/BaseView.ts';
import { Button } from '../../../../common/main/lib/component/Button.ts';
import { ModalWindow } from '../../../../common/main/lib/component/modalMask.ts';
import { isVisible } from '../../../../common/main/lib/core/dom.ts';
import { element, html } from '../../../../common/main/lib/core/markup.ts';
import { strings } from '../../../../common/main/lib/util/strings.ts';
import { MediaPlayer } from '../../../../common/main/lib/view/media/MediaPlayer.ts';
import { fade, type Moves, movesFor } from './entrances.ts';
import { runShowCommand, ShowKeys } from './showCommands.ts';
import { showTexts as t } from './texts.ts';

/** Without a touch or a move, the buttons go after so many milliseconds. */
const toolsMs = 2500;
const slideMs = 200;
/** Between looks whether a film is over, in milliseconds. */
const mediaCheckMs = 100;
/** Of motions that go on when a slide is painted anew, all that end have ended, in milliseconds. */
const longAgo = 3_600_000;
/** Nobody waits longer for a slide. */
const longestEntrance = 1500;
/** A finger that moved less, in pixels, has tapped. */
const stillness = 10;
/** A finger that moved so far, or was as fast at its end in pixels for each millisecond, turns to another slide. */
const turnShare = 0.25;
const turnSpeed = 0.3;
/** What a finger did in its last milliseconds is its speed. */
const speedWindow = 100;
/** Phones have little memory for larger canvases. */
const mostPixels = 12_000_000;

export const keyOf = ({ index, clicks, firings = [] }: Scene): string =>
  [index, clicks, ...firings.map(({ trigger, after }) => `${trigger}:${after}`)].join(' ');

interface Drag {
  x: number;
  y: number;
  /** Where the finger was of late, the oldest first. */
  trail: { x: number; time: number }[];
  isMoving: boolean;
  /** How far the slide has come along. It stays while more of it is to come. */
  way: number;
}

/**
 * The slides of a show, one at a time, over all of the page. Those beside the one that is seen are painted ahead. It reports
 * "show:end" when somebody wants to leave, and "show:fill" when all of the screen is wanted.
 */
export class ShowScreen extends BaseView {
  readonly #show: SlideShow;
  readonly #stage: HTMLElement;
  readonly #tools: HTMLElement;
  readonly #place: HTMLElement;
  readonly #pictures = new Map<string, HTMLCanvasElement>();
  readonly #ending = new AbortController();
  /** The canvas that is seen, and its slide. */
  #seen: HTMLCanvasElement | null = null;
  #index = -1;
  /** How many clicks it has had, those on its drawings as well. */
  #clicks = -1;
  /** Ends the motion of drawings at once. */
  #stopMotion: () => void = () => undefined;
  /** What moves on the canvas that is seen, and since when. */
  #motion: { readonly key: string; readonly start: number } | null = null;
  #drag: Drag | null = null;
  /** How far a finger has moved the slide that gives way. */
  #offset = 0;
  readonly #keys = new ShowKeys();
  #toolsTimer = 0;
  #slideTimer = 0;

  constructor(show: SlideShow) {
    super({ alias: 'ShowScreen' });
    this.#show = show;
    this.setElement(
      element(html`<section class="slide-show" tabindex="-1" aria-label="${t.textShow}">
        <div class="show-stage"></div>
        <p class="show-over" hidden>${t.textIsOver}</p>
        <div class="show-cover" hidden></div>
        <p class="show-text" aria-live="polite"></p>
        <div class="show-tools" role="toolbar"><span data-slot="back"></span><span class="show-place"></span><span data-slot="on"></span><span data-slot="fill"></span><span data-slot="end"></span></div>
      </section>`),
    );
    this.#stage = this.find('.show-stage')!;
    this.#tools = this.find('.show-tools')!;
    this.#place = this.find('.show-place')!;
    const addButton = (slot: string, iconCls: string, ariaLabel: string, run: () => void): void => {
      const parentEl = this.find(`[data-slot=${slot}]`)!;
      new Button({ cls: 'btn-toolbar', iconCls, ariaLabel }).render(parentEl).on('click', run);
    };
    addButton('back', 'btn-arrow-left', t.textPrevious, () => show.previous());
    addButton('on', 'btn-arrow-right', t.textNext, () => show.next());
    if (document.fullscreenEnabled) addButton('fill', 'btn-full-screen', t.textFill, () => this.fireEvent('show:fill'));
    addButton('end', 'btn-close', t.textEnd, () => this.fireEvent('show:end'));
    MediaPlayer.stopAll();
    document.body.append(this.el);
    this.#listen();
    this.el.focus();
    this.update();
    this.#showTools();
  }

  /** Takes the screen away. */
  close(): void {
    this.#ending.abort();
    MediaPlayer.stopAll();
    clearTimeout(this.#toolsTimer);
    clearTimeout(this.#slideTimer);
    this.el.remove();
  }

  /** Shows the slide that the show has come to. */
  update(): void {
    const show = this.#show;
    const { index, isOver, cover } = show;
    const before = this.#seen;
    const last = this.#index;
    const clicks = show.clicks + show.firings.length;
    const isOnward = !isOver && (index > last || (index === last && clicks > this.#clicks));
    this.#index = isOver ? -1 : index;
    this.#clicks = clicks;
    const motion = this.#motion;
    this.#stopMotion();
    this.#seen = isOver ? null : this.pictureOf(show.scene);
    for (const canvas of this.#pictures.values()) canvas.hidden = canvas !== this.#seen;
    this.#move(this.#seen, 0);
    if (this.#seen !== before)
      if (index === last) {
        // What the file lets move shows by itself what is new.
        if (!isOnward || !show.motionTimeOf(show.scene)) this.#comeIn(before, fade, slideMs);
      } else if (this.#offset) this.#slideIn(this.#offset, before);
      else if (show.entrance && index > last)
        this.#comeIn(before, movesFor(show.entrance), Math.min(longestEntrance, Math.max(0, show.entrance.duration)));
    if (isOnward) {
      this.#playMotion(show.scene, 0);
      for (const [media, command] of show.mediaCallsOf(show.scene)) {
        if (command !== 'toggle') MediaPlayer.stop(media);
        // The audience need not be told of what is elsewhere.
        if (command !== 'stop' && MediaPlayer.has(media)) this.#play(media);
      }
    } else if (!isOver && motion?.key === keyOf(show.scene))
      // Painted anew, it goes on from where it was.
      this.#playMotion(show.scene, performance.now() - motion.start);
    else if (!isOver && show.motionTimeOf(show.scene) === Number.POSITIVE_INFINITY)
      this.#playMotion(show.scene, longAgo);
    this.find('.show-over')!.hidden = !isOver;
    const covering = this.find('.show-cover')!;
    covering.hidden = !cover;
    covering.style.background = cover ?? '';
    this.find('.show-text')!.textContent = isOver || cover ? '' : show.text;
    this.#place.textContent = strings.format(t.textPlace, index + 1, show.presentation.Slides.length);
    this.#awaitNext();
    this.#forget();
    whenIdle(() => this.#paintAhead());
  }

  /** The scene whose time runs. */
  #timed = '';
  /** Slides that give way by themselves wait for an audience that is elsewhere, as while somebody answers a call. */
  #awaitNext(): void {
    const { duration, scene } = this.#show;
    const timed = duration !== null && !document.hidden ? keyOf(scene) : '';
    // One that is painted anew is not seen for longer.
    if (timed && timed === this.#timed) return;
    this.#timed = timed;
    clearTimeout(this.#slideTimer);
    if (timed) this.#slideTimer = window.setTimeout(() => this.#goOn(), duration!);
  }

  /** A film that has come late is seen to its end. */
  #goOn(): void {
    const isHeldUp = this.#show.awaitedMedia.some(([media]) => MediaPlayer.isPlaying(media));
    if (isHeldUp) {
      this.#slideTimer = window.setTimeout(() => this.#goOn(), mediaCheckMs);
      return;
    }
    this.#timed = '';
    this.#show.next();
  }

  /** Lets drawings move, turn and grow on the canvas that is seen. In the end it is what it would be without. */
  #playMotion(scene: Scene, elapsed: number): void {
    const canvas = this.#seen;
    const duration = this.#show.motionTimeOf(scene);
    if (!canvas || !duration || matchMedia('(prefers-reduced-motion: reduce)').matches) return;
    const start = performance.now() - elapsed;
    let isMoving = true;
    this.#motion = { key: keyOf(scene), start };
    this.#stopMotion = () => {
      if (!isMoving) return;
      isMoving = false;
      this.#motion = null;
      this.#show.paint(scene, canvas);
    };
    const step = (): void => {
      if (!isMoving || this.#ending.signal.aborted) return;
      const time = performance.now() - start;
      if (time >= duration) this.#stopMotion();
      else {
        this.#show.paint(scene, canvas, time);
        nextFrame(step);
      }
    };
    step();
  }

  #isStale = false;
  /** Slides look different now, or are others: fonts or pictures have come, or somebody goes on working on them. */
  invalidate(): void {
    // A slide that stays goes on with its films, wherever it is now. What has come in place of one that is gone, begins.
    if (!this.#show.followSlides()) this.#index = -1;
    else if (this.#index >= 0) this.#index = this.#show.index;
    if (this.#isStale) return;
    this.#isStale = true;
    nextFrame(() => this.#repaint());
  }

  #repaint(): void {
    this.#isStale = false;
    if (this.#ending.signal.aborted) return;
    for (const canvas of this.#pictures.values()) canvas.remove();
    this.#pictures.clear();
    this.update();
  }

  // Pictures

  /** What a scene is in the end, or for now, while its drawings move. */
  pictureOf(scene: Scene): HTMLCanvasElement {
    const known = this.#pictures.get(keyOf(scene));
    if (known) return known;
    const { Width, Height } = this.#show.presentation;
    const { clientWidth, clientHeight } = this.#stage;
    const scale = Math.min(clientWidth / Width, clientHeight / Height);
    const [width, height] = [Width * scale, Height * scale];
    const ratio = Math.min(devicePixelRatio, Math.sqrt(mostPixels / Math.max(1, width * height)));
    const canvas = document.createElement('canvas');
    canvas.width = Math.max(1, Math.round(width * ratio));
    canvas.height = Math.max(1, Math.round(height * ratio));
    canvas.style.width = `${width}px`;
    canvas.style.height = `${height}px`;
    canvas.hidden = true;
    this.#show.paint(scene, canvas);
    this.#pictures.set(keyOf(scene), canvas);
    this.#stage.append(canvas);
    return canvas;
  }

  get #neighbours(): Scene[] {
    const { ahead, behind } = this.#show;
    return [ahead, behind].filter((scene) => scene !== null);
  }

  #paintAhead(): void {
    if (this.#ending.signal.aborted) return;
    const missing = this.#neighbours.find((scene) => !this.#pictures.has(keyOf(scene)));
    if (!missing) return;
    this.pictureOf(missing);
    whenIdle(() => this.#paintAhead());
  }

  #forget(): void {
    const kept = [this.#show.scene, ...this.#neighbours].map(keyOf);
    for (const [key, canvas] of this.#pictures) {
      if (kept.includes(key)) continue;
      canvas.remove();
      this.#pictures.delete(key);
    }
  }

  // Fingers and mouse

  #listen(): void {
    const { signal } = this.#ending;
    const stage = this.#stage;
    stage.addEventListener('pointerdown', (event) => this.#onDown(event));
    stage.addEventListener('pointermove', (event) => this.#onMove(event));
    stage.addEventListener('pointerup', (event) => this.#onUp(event));
    stage.addEventListener('pointercancel', () => this.#settle());
    // A tap shows the tools, perhaps right under the finger: it is no click on them.
    stage.addEventListener('touchend', (event) => event.cancelable && event.preventDefault());
    this.el.addEventListener('contextmenu', (event) => event.preventDefault());
    // A finger that taps moves nowhere.
    for (const name of ['pointermove', 'pointerdown']) this.el.addEventListener(name, () => this.#showTools());
    // Wherever the focus is, keys are meant for the show.
    window.addEventListener('keydown', (event) => this.#onKey(event), { capture: true, signal });
    document.addEventListener('visibilitychange', () => this.#awaitNext(), { signal });
    new ResizeObserver(() => this.#onResize()).observe(stage);
  }

  #size = '';
  #onResize(): void {
    const { clientWidth, clientHeight } = this.#stage;
    const size = `${clientWidth} ${clientHeight}`;
    if (this.#size && this.#size !== size && clientWidth && clientHeight) this.invalidate();
    this.#size = size;
  }

  #showTools(): void {
    this.el.classList.add('with-tools');
    clearTimeout(this.#toolsTimer);
    this.#toolsTimer = window.setTimeout(() => this.el.classList.remove('with-tools'), toolsMs);
  }

  /** A point of the window on the slide, in millimetres. */
  #toSlide({ clientX, clientY }: PointerEvent): [x: number, y: number] {
    const { left, top, width } = this.#seen?.getBoundingClientRect() ?? new DOMRect();
    const scale = this.#show.presentation.Width / Math.max(1, width);
    return [(clientX - left) * scale, (clientY - top) * scale];
  }

  #onDown(event: PointerEvent): void {
    if (!event.isPrimary || event.button !== 0) return;
    this.#stage.setPointerCapture(event.pointerId);
    const { clientX: x, clientY: y, timeStamp: time } = event;
    this.#drag = { x, y, trail: [{ x, time }], isMoving: false, way: 0 };
  }

  #onMove(event: PointerEvent): void {
    const drag = this.#drag;
    if (event.pointerType === 'mouse') {
      const point = this.#toSlide(event);
      const isAnswered = this.#show.isLink(...point) || this.#show.mediaAt(...point) !== null;
      this.#stage.style.cursor = isAnswered ? 'pointer' : '';
      return;
    }
    if (!drag || !event.isPrimary) return;
    drag.trail.push({ x: event.clientX, time: event.timeStamp });
    while (drag.trail.length > 2 && event.timeStamp - drag.trail[0]!.time > speedWindow) drag.trail.shift();
    const way = event.clientX - drag.x;
    drag.isMoving ||= Math.hypot(way, event.clientY - drag.y) > stillness;
    if (!drag.isMoving) return;
    const { ahead, behind } = this.#show;
    const neighbour = way < 0 ? ahead : behind;
    const isTurning = neighbour?.index !== this.#index;
    drag.way = isTurning ? way : 0;
    this.#move(this.#seen, drag.way);
    for (const scene of this.#neighbours) {
      const canvas = this.#pictures.get(keyOf(scene));
      if (!canvas || canvas === this.#seen) continue;
      canvas.hidden = !isTurning || !neighbour || keyOf(scene) !== keyOf(neighbour);
      this.#move(canvas, way - Math.sign(way) * this.#stage.clientWidth);
    }
  }

  #onUp(event: PointerEvent): void {
    const drag = this.#drag;
    if (!drag || !event.isPrimary) return;
    this.#drag = null;
    if (!drag.isMoving) {
      this.press(...this.#toSlide(event));
      return;
    }
    const way = event.clientX - drag.x;
    const [earlier] = drag.trail;
    const speed = (event.clientX - earlier!.x) / Math.max(1, event.timeStamp - earlier!.time);
    // A finger that flicks back at its end has thought better of it.
    const isTurned =
      Math.abs(speed) > turnSpeed
        ? Math.sign(speed) === Math.sign(way)
        : Math.abs(way) > this.#stage.clientWidth * turnShare;
    const isUpright = Math.abs(event.clientY - drag.y) > Math.abs(way);
    const before = this.#seen;
    this.#offset = drag.way;
    if (isTurned && !isUpright) {
      if (way < 0) this.#show.next();
      else this.#show.previous();
    }
    this.#offset = 0;
    if (this.#seen === before) this.#settle(drag.way);
  }

  /** Answers a press on a point of the slide, in millimetres: what is there plays or leads somewhere, else the show goes on. */
  press(x: number, y: number): void {
    const show = this.#show;
    const media = show.mediaAt(x, y);
    if (media) this.#play(media);
    else if (!show.follow(x, y)) show.next();
  }

  /**
   * Plays a film or a sound in its place, as long as that is seen: also when the screen takes another shape. What the file
   * lets go on is heard on the next slides as well.
   */
  #play(media: CMediaData): void {
    const show = this.#show;
    const { slide } = show;
    const placeOf = (one: typeof slide): number => show.presentation.Slides.indexOf(one!);
    MediaPlayer.play(this.el, media, () => {
      const canvas = this.#seen;
      // Somebody else may be moving them.
      const slides = show.isOver ? -1 : placeOf(show.slide) - placeOf(slide);
      if (slides >= (media.isUnseen() ? 0 : 1) && slides < media.getSlideCount())
        return { left: 0, top: 0, width: 0, height: 0, isHidden: true };
      if (!canvas || slides !== 0 || !show.isSeen(media)) return null;
      if (media.isVideo() && media.isFullScreen()) return this.#stage.getBoundingClientRect();
      const { left, top, width } = canvas.getBoundingClientRect();
      const { transform, extX, extY } = media.getDrawing();
      const scale = width / show.presentation.Width;
      const [middleX, middleY] = [extX / 2, extY / 2];
      return {
        left: left + (transform.TransformPointX(middleX, middleY) - middleX) * scale,
        top: top + (transform.TransformPointY(middleX, middleY) - middleY) * scale,
        width: extX * scale,
        height: extY * scale,
      };
    });
  }

  #move(canvas: HTMLCanvasElement | null, x: number): void {
    if (canvas) canvas.style.transform = x ? `translateX(${x}px)` : '';
  }

  /** The slide goes back to its place. */
  #settle(from = 0): void {
    this.#drag = null;
    for (const canvas of this.#pictures.values()) canvas.hidden = canvas !== this.#seen;
    this.#move(this.#seen, 0);
    if (from) this.#glide(this.#seen, from, 0);
  }

  /** What is seen now comes over what was seen before. */
  #comeIn(before: HTMLCanvasElement | null, { entering, leaving }: Moves, duration: number): void {
    const canvas = this.#seen;
    if (!canvas || !before?.isConnected || matchMedia('(prefers-reduced-motion: reduce)').matches) return;
    before.hidden = false;
    this.#move(before, 0);
    this.#stage.append(entering ? canvas : before);
    const timing = { duration: entering || leaving ? duration : 0, easing: 'ease-out' };
    if (entering) canvas.animate([...entering], timing);
    const leaves = before.animate([...(leaving ?? [])], timing);
    void leaves.finished.then(() => {
      before.hidden = before !== this.#seen;
    });
  }

  #slideIn(from: number, before: HTMLCanvasElement | null): void {
    const width = Math.sign(from) * this.#stage.clientWidth;
    this.#glide(this.#seen, from - width, 0);
    if (!before?.isConnected) return;
    before.hidden = false;
    this.#move(before, width);
    void this.#glide(before, from, width)?.finished.then(() => {
      before.hidden = before !== this.#seen;
    });
  }

  #glide(canvas: HTMLCanvasElement | null, from: number, to: number): Animation | undefined {
    const frames = [from, to].map((x) => ({ transform: `translateX(${x}px)` }));
    return canvas?.animate(frames, { duration: slideMs, easing: 'ease-out' });
  }

  // Keys

  /** The focus stays in the show: what lies behind it is not seen. */
  #goThroughTools(step: number): void {
    const stops = [this.el, ...this.#tools.querySelectorAll('button')].filter(isVisible);
    const at = stops.indexOf(document.activeElement as HTMLElement);
    stops.at((Math.max(at, 0) + step) % stops.length)?.focus();
    this.#showTools();
  }

  #onKey(event: KeyboardEvent): void {
    if (event.ctrlKey || event.metaKey || event.altKey || ModalWindow.isVisible()) return;
    const { key } = event;
    // Who turns slides from afar does so with these.
    if (MediaPlayer.hasFocus && !key.startsWith('Page')) return;
    // A button that has the focus is pressed by these.
    const isOnButton = (key === 'Enter' || key === ' ') && this.#tools.contains(document.activeElement);
    if (isOnButton) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    if (key === 'Tab') {
      this.#goThroughTools(event.shiftKey ? -1 : 1);
      return;
    }
    const command = this.#keys.commandOf(key);
    if (command !== null) runShowCommand(this.#show, command, () => this.fireEvent('show:end'));
  }
}
