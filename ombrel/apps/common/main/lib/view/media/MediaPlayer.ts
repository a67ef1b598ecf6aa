import '../../../resources/styles/media.css';
import { g_image_loader } from '#pravik/common/base/globals.ts';
import type { CMediaData } from '#pravik/common/shapes/objects/CMediaData.ts';
import { warning } from '../../component/messageBoxes.ts';
import { element, html } from '../../core/markup.ts';
import { texts } from '../../util/Locale.ts';
import { strings } from '../../util/strings.ts';

const t = texts('Common.Views.MediaPlayer', {
  textStop: 'Stop playing',
  textElsewhere: 'The file is not in the document. It would have to be fetched from elsewhere:\n{0}',
  textEmpty: 'The file that should be played is empty.',
  textUnknown: 'This browser cannot play the file “{0}”.',
});

/** A place on the screen, in pixels. */
export interface ScreenPlace {
  readonly left: number;
  readonly top: number;
  readonly width: number;
  readonly height: number;
  /** What the page around it covers is not seen. */
  readonly view?: DOMRect;
  /** It is heard alone, as long as its picture is not seen. */
  readonly isHidden?: boolean;
}

/** The browser's own buttons need so much room, in pixels. */
const leastWidth = { film: 240, sound: 280 };
const soundHeight = 54;

/** The part of a box that lies in a view; its button may stand above it. */
function clipTo(view: DOMRect, left: number, top: number, width: number, height: number): string {
  const edges = [view.top - top, left + width - view.right, top + height - view.bottom, view.left - left];
  return edges.some((edge) => edge > 0) ? `inset(${edges.map((edge) => `${Math.max(0, edge)}px`).join(' ')})` : '';
}

/** Plays the film or the sound of a picture over it, and follows it while the page moves. */
export class MediaPlayer {
  readonly #el: HTMLElement;
  readonly #media: HTMLMediaElement;
  readonly #data: CMediaData;
  readonly #findPlace: () => ScreenPlace | null;
  /** What had the keys before. */
  readonly #before = document.activeElement as HTMLElement | null;
  #frame = 0;

  /**
   * Only a file of the document plays: nobody learns from it that somebody reads. What plays already pauses, or goes on.
   * `findPlace` gives null once the picture is gone.
   */
  static play(parent: HTMLElement, data: CMediaData, findPlace: () => ScreenPlace | null): void {
    const known = MediaPlayer.#open.get(data.getDrawing());
    if (known) {
      known.#toggle();
      return;
    }
    const file = data.getFile();
    const url = g_image_loader.getFullImageSrc2(file);
    if (MediaPlayer.has(data)) new MediaPlayer(parent, data, url, findPlace);
    else warning({ msg: strings.format(t.textElsewhere, file) });
  }

  /** Whether the file is in the document. */
  static has(data: CMediaData): boolean {
    return g_image_loader.getFullImageSrc2(data.getFile()) !== data.getFile();
  }

  static isPlaying(data: CMediaData): boolean {
    const player = MediaPlayer.#open.get(data.getDrawing());
    return player !== undefined && !player.#media.paused;
  }

  /** Ends what plays in a picture. */
  static stop(data: CMediaData): void {
    MediaPlayer.#open.get(data.getDrawing())?.close();
  }
  /** Ends everything that plays, but what belongs to one picture. */
  static stopAll(kept?: CMediaData): void {
    for (const [drawing, player] of [...MediaPlayer.#open]) if (drawing !== kept?.getDrawing()) player.close();
  }
  /** What plays or pauses, by its picture. */
  static readonly #open = new Map<object, MediaPlayer>();

  /** Whether the keys are meant for what plays. */
  static get hasFocus(): boolean {
    return [...MediaPlayer.#open.values()].some((player) => player.isFocused);
  }

  private constructor(parent: HTMLElement, data: CMediaData, url: string, findPlace: () => ScreenPlace | null) {
    this.#data = data;
    this.#findPlace = findPlace;
    this.#media = document.createElement(data.isVideo() ? 'video' : 'audio');
    this.#el = element(
      html`<div class="media-player"><button type="button" aria-label="${t.textStop}">×</button></div>`,
    );
    this.#el.classList.toggle('sound', !data.isVideo());
    const media = this.#media;
    media.controls = true;
    media.setAttribute('playsinline', '');
    media.muted = data.isMute();
    media.volume = Math.min(1, Math.max(0, data.getVol() / 100));
    media.addEventListener('play', () => this.#beginInTime());
    media.addEventListener('timeupdate', () => this.#endInTime());
    media.addEventListener('ended', () => this.#end());
    media.addEventListener('error', () => void this.#fail(url));
    // Browsers begin at such a place without showing what lies before it.
    const start = data.getStartTime() / 1000;
    media.src = start ? `${url}#t=${start}` : url;
    this.#el.prepend(media);
    this.#el.querySelector('button')!.addEventListener('click', () => this.close());
    this.#el.addEventListener('keydown', (event) => {
      if (event.key === 'Escape') this.close();
      // Other keys are meant for the player, not for the document.
      event.stopPropagation();
    });
    parent.append(this.#el);
    MediaPlayer.#open.set(data.getDrawing(), this);
    this.#follow();
    this.#toggle();
  }

  #toggle(): void {
    // A browser that wants another tap shows its own button.
    if (this.#media.paused) this.#media.play().catch(() => undefined);
    else this.#media.pause();
  }

  get isFocused(): boolean {
    return this.#el.contains(document.activeElement);
  }
  get isOpen(): boolean {
    return this.#el.isConnected;
  }

  close(): void {
    MediaPlayer.#open.delete(this.#data.getDrawing());
    cancelAnimationFrame(this.#frame);
    this.#giveKeysBack();
    this.#media.pause();
    this.#media.removeAttribute('src');
    this.#el.remove();
  }

  // The seconds at both ends that the document does not show

  get #isPastEnd(): boolean {
    const left = this.#data.getEndTime() / 1000;
    return left > 0 && this.#media.currentTime >= this.#media.duration - left;
  }
  /** Also when it is played once more. */
  #beginInTime(): void {
    const start = this.#data.getStartTime() / 1000;
    if (this.#media.currentTime < start || this.#isPastEnd) this.#media.currentTime = start;
  }
  #endInTime(): void {
    if (this.#media.paused || !this.#isPastEnd) return;
    this.#media.pause();
    this.#end();
  }

  /** It starts over, or the keys are meant for the document again. What has filled the screen shows that again. */
  #end(): void {
    if (this.#data.isRepeated()) {
      this.#media.currentTime = this.#data.getStartTime() / 1000;
      this.#toggle();
    } else if (this.#data.isVideo() && this.#data.isFullScreen()) this.close();
    else this.#giveKeysBack();
  }

  #giveKeysBack(): void {
    if (this.isFocused) this.#before?.focus({ preventScroll: true });
  }

  #follow(): void {
    const place = this.#findPlace();
    if (!place) {
      this.close();
      return;
    }
    // Browsers tell the time only now and then.
    this.#endInTime();
    if (!this.isOpen) return;
    if (place.isHidden) this.#giveKeysBack();
    this.#el.style.visibility = place.isHidden ? 'hidden' : '';
    const isVideo = this.#data.isVideo();
    const width = Math.max(place.width, isVideo ? leastWidth.film : leastWidth.sound);
    const height = isVideo ? Math.max(place.height, (width * place.height) / Math.max(1, place.width)) : soundHeight;
    const left = Math.max(0, Math.min(place.left + (place.width - width) / 2, innerWidth - width));
    const top = isVideo ? place.top + (place.height - height) / 2 : place.top + place.height;
    Object.assign(this.#el.style, {
      left: `${left}px`,
      top: `${top}px`,
      width: `${width}px`,
      height: `${height}px`,
      clipPath: place.view ? clipTo(place.view, left, top, width, height) : '',
    });
    this.#frame = requestAnimationFrame(() => this.#follow());
  }

  async #fail(url: string): Promise<void> {
    if (!this.isOpen) return;
    this.close();
    const file = await fetch(url).then(
      (answer) => answer.blob(),
      () => null,
    );
    warning({ msg: file?.size === 0 ? t.textEmpty : strings.format(t.textUnknown, this.#data.getFile()) });
  }
}
