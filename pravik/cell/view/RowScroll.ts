/** Browsers know no higher elements. */
const highest = 15_000_000;
/** So far from both of its ends, the element shows the rows one to one. */
const even = highest / 4;
/** Who passes so many views at once has dragged the scroll bar. */
const farViews = 10;

const within = (share: number): number => Math.min(1, Math.max(0, share));

/**
 * How far the rows are scrolled. Where a sheet is higher than an element can be, that stands for all of it: fingers and
 * wheels move the rows as far as they go, and the scroll bar leads to its own share of the sheet.
 */
export class RowScroll {
  /** What the element lacks of the sheet's height, and how much of that is above the view. */
  private missing = 0;
  private above = 0;
  private last = 0;

  constructor(
    private readonly scroller: HTMLElement,
    private readonly room: HTMLElement,
  ) {
    scroller.addEventListener('scroll', () => this.follow());
  }

  get distance(): number {
    return this.scroller.scrollTop + this.above;
  }

  moveTo(distance: number): void {
    const { scroller, missing } = this;
    this.above = missing && missing * within((distance - even) / (highest - 2 * even + missing));
    scroller.scrollTop = distance - this.above;
    this.last = scroller.scrollTop;
  }

  /** The sheet is so high now; what is seen stays. */
  setHeight(height: number): void {
    const { distance } = this;
    const missing = Math.max(0, height - highest);
    const isOther = missing !== this.missing;
    this.missing = missing;
    this.room.style.height = `${height - missing}px`;
    if (isOther) this.moveTo(distance);
  }

  private follow(): void {
    const { scroller, missing, last } = this;
    const { scrollTop, clientHeight } = scroller;
    this.last = scrollTop;
    if (!missing) return;
    const share = within((scrollTop - even) / (highest - 2 * even));
    if (Math.abs(scrollTop - last) > farViews * clientHeight) this.above = missing * share;
    // Near an end, all that is beyond it must be within reach.
    else if ((share === 0 || share === 1) && this.above !== missing * share) this.moveTo(this.distance);
  }
}
