import { KweBrowser } from '../../common/base/browser.ts';
import type { PagePart } from '../../common/graphics/CGraphicsBase.ts';
import type { CEditorPage } from './CEditorPage.ts';
import { mostPixels } from './PagePictures.ts';

interface Part extends PagePart {
  readonly canvas: HTMLCanvasElement;
  isStale: boolean;
}

/** Milliseconds after which pages are taken to stand still. */
const stillTime = 150;

/** What is seen of pages that are too large to be painted whole as sharp as the screen. */
export class PageParts {
  private readonly parts = new Map<number, Part>();
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly view: CEditorPage) {}

  invalidate(first: number, last: number): void {
    for (const [index, part] of this.parts) if (index >= first && index <= last) part.isStale = true;
  }

  /** Whether any of the pages has a part of its own. */
  has(visible: readonly number[]): boolean {
    return visible.some((index) => this.parts.has(index));
  }

  /** Forgets the parts of all pages but some. */
  clear(kept: readonly number[] = []): void {
    for (const [index, { canvas }] of this.parts) {
      if (kept.includes(index)) continue;
      canvas.width = canvas.height = 0;
      this.parts.delete(index);
    }
  }

  /** Paints what is seen of the pages once they stand still. */
  follow(visible: readonly number[]): void {
    this.clear(visible);
    clearTimeout(this.timer);
    this.timer = setTimeout(() => {
      const { view } = this;
      if (!view.NoneRepaintPages && visible.filter((index) => this.sharpen(index)).length) view.OnScroll();
    }, stillTime);
  }

  /** Answers whether what is seen of a page wasn't there yet, and now is. */
  private sharpen(index: number): boolean {
    const { view } = this;
    const page = view.map.pages[index];
    const ratio = KweBrowser.retinaPixelRatio;
    if (!page || page.width * page.height * ratio ** 2 <= mostPixels) return false;
    const [width, height] = [Math.round(page.width * ratio), Math.round(page.height * ratio)];
    const [left, top] = [view.scrollLeft - page.left, view.scrollTop - page.top];
    const x = Math.max(0, Math.floor(left * ratio));
    const y = Math.max(0, Math.floor(top * ratio));
    const right = Math.min(width, Math.ceil((left + view.viewWidth) * ratio));
    const bottom = Math.min(height, Math.ceil((top + view.viewHeight) * ratio));
    if (right <= x || bottom <= y) return false;
    const known = this.parts.get(index);
    const isThere =
      known?.width === width &&
      known.x <= x &&
      known.y <= y &&
      known.x + known.canvas.width >= right &&
      known.y + known.canvas.height >= bottom;
    if (isThere) return false;
    const canvas = known?.canvas ?? document.createElement('canvas');
    canvas.width = right - x;
    canvas.height = bottom - y;
    const part = { x, y, width, height };
    view.pictures.paintPart(canvas, index, page, part);
    this.parts.set(index, { ...part, canvas, isStale: false });
    return true;
  }

  /** Draws the part of a page over its picture, as the page is now. The page's corner stands at a place of the view. */
  draw(context: CanvasRenderingContext2D, index: number, left: number, top: number): void {
    const part = this.parts.get(index);
    const page = this.view.map.pages[index];
    const ratio = KweBrowser.retinaPixelRatio;
    if (!part || !page || part.width !== Math.round(page.width * ratio)) return;
    const { canvas, x, y } = part;
    if (part.isStale) this.view.pictures.paintPart(canvas, index, page, part);
    part.isStale = false;
    context.drawImage(canvas, left + x / ratio, top + y / ratio, canvas.width / ratio, canvas.height / ratio);
  }
}
