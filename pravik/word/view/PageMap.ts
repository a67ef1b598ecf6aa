import { g_dKoef_mm_to_pix } from '../../common/base/units.ts';

/** In millimetres. */
export interface PageSize {
  Width: number;
  Height: number;
}

/** A page on the screen, in view pixels from the start of the content. */
export interface ScreenPage extends PageSize {
  left: number;
  top: number;
  width: number;
  height: number;
}

/** Between pages, and around them. */
const gap = 20;

/** Where the pages stand: below each other, in the middle of the view. */
export class PageMap {
  pages: readonly ScreenPage[] = [];
  /** The size of everything, with the gaps around it. */
  width = 0;
  height = 0;
  /** Of the widest page, in millimetres. */
  widest = 0;
  private gap = gap;
  /** View pixels for a millimetre. */
  scale = g_dKoef_mm_to_pix;

  update(sizes: readonly PageSize[], zoom: number, viewWidth: number, isNarrow: boolean, isJoined = false): void {
    const side = isNarrow || isJoined ? 0 : gap;
    this.gap = isJoined ? 0 : gap;
    this.scale = (g_dKoef_mm_to_pix * zoom) / 100;
    this.widest = Math.max(0, ...sizes.map(({ Width }) => Width));
    this.width = Math.max(viewWidth, Math.round(this.widest * this.scale) + 2 * side);
    let top = isNarrow ? gap / 2 : gap;
    this.pages = sizes.map(({ Width, Height }) => {
      const width = Math.round(Width * this.scale);
      const height = Math.round(Height * this.scale);
      const page = { left: Math.round((this.width - width) / 2), top, width, height, Width, Height };
      top += height + this.gap;
      return page;
    });
    this.height = isJoined ? top + gap : top;
  }

  /** The page at a height, or the one nearest to it. */
  indexAt(y: number): number {
    const { pages } = this;
    let [first, last] = [0, pages.length - 1];
    while (first < last) {
      const middle = (first + last) >> 1;
      const { top, height } = pages[middle]!;
      if (y < top + height + this.gap / 2) last = middle;
      else first = middle + 1;
    }
    return Math.max(0, first);
  }

  /** The pages that are seen, wholly or in part. */
  visible(top: number, height: number): number[] {
    const indexes: number[] = [];
    for (let index = this.indexAt(top); index < this.pages.length && this.pages[index]!.top < top + height; index++)
      indexes.push(index);
    return indexes;
  }
}
