/*
 * Offers chosen slides to the clipboard as plain text, as an internal payload, and as a picture of
 * the first slide, alone or within HTML. The picture is painted on first demand and shared by both
 * forms that need it. There has to be at least one slide, since painting starts from the first.
 * For pasting again, duplicates are made apart from the payload.
 */
import { markers } from '../../common/base/codes/clipboard.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import { pngBytes } from '../../common/images/pngBytes.ts';
import { textOf } from '../../common/shapes/objects/objectQueries.ts';
import { textsOf } from '../../common/shapes/objects/text/drawingTexts.ts';
import { CopyElement } from '../../exchange/clipboard/CopyElement.ts';
import { writeSlidePayload } from '../../exchange/clipboard/slides/slidePayload.ts';
import type { Copier } from '../../exchange/clipboard/types.ts';
import type { CPresentation } from '../model/CPresentation.ts';
import type { Slide } from '../model/Slide.ts';
import { slideSections } from './slidesPayload.ts';

/** The width of the picture that other programs get, in pixels. */
const pictureWidth = 1280;

/** Makes the data of one copy of slides. */
export class SlidesCopier implements Copier {
  /**
   * Stays undefined until a picture is asked for, and then keeps the data URL, so later changes to
   * the slide don't show in it.
   */
  private picture: string | undefined;

  constructor(
    private readonly presentation: CPresentation,
    private readonly slides: readonly Slide[],
    private readonly paint: (index: number, canvas: HTMLCanvasElement) => void,
  ) {}

  getText(): string {
    const texts = this.slides.flatMap(({ cSld }) => [...textsOf(cSld.spTree)]);
    return texts.flatMap((text) => text.GetAllParagraphs({ All: true }).map(textOf)).join('\r\n');
  }

  getInternal(): string {
    return markers.presentation + writeSlidePayload(this.presentation, [slideSections(this.slides, true)]);
  }

  /** People see the picture of the first one, without its notes and comments. */
  hasUnseen(): boolean {
    return true;
  }

  private getAddress(): string {
    if (this.picture === undefined) {
      const canvas = document.createElement('canvas');
      canvas.width = pictureWidth;
      // Keeps the proportions of the presentation in whole pixels: at 16 to 9, a width of 1280
      // gives 720.
      canvas.height = Math.round((pictureWidth * this.presentation.Height) / this.presentation.Width);
      this.paint(this.presentation.GetSlideIndex(this.slides[0]!), canvas);
      this.picture = canvas.toDataURL();
    }
    return this.picture;
  }

  getPicture(): Uint8Array<ArrayBuffer> | null {
    return pngBytes(this.getAddress());
  }

  getHtml(internal: string): string {
    // The internal data travels as the class of the image, so one piece of HTML carries both.
    return new CopyElement('img', { class: internal, src: this.getAddress() }).getOuterHtml();
  }

  getAgain(): ReturnType<Copier['getAgain']> {
    const copyOf = (slide: Slide): Slide => {
      const copy = slide.createDuplicate();
      copy.standFor(slide);
      return copy;
    };
    // The duplicates are made now, outside the history, and not when the returned function runs.
    // It therefore pastes the slides as they were at this moment, even if they are edited or
    // removed afterwards.
    const copies = ExecuteNoHistory(() => this.slides.map(copyOf), null, []);
    return () => this.presentation.pasteSlides(copies, false);
  }

  remove(): void {
    this.presentation.cutSlides(this.slides);
  }
}
