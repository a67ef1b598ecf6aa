// A panel of the ribbon is a row of groups with separators between them. What doesn't fit moves behind the More button.

const marks = ['hidden-on-resize', 'data-hidden-tb-item', 'group-state'] as const;

const moreBox = (panel: HTMLElement): HTMLElement | null => panel.querySelector<HTMLElement>(':scope > .more-box');

export class RibbonOverflow {
  /** The widths of moved elements, by which they are known to fit again. */
  readonly #widths = new WeakMap<Element, number>();

  fits(panel: HTMLElement): boolean {
    return panel.scrollWidth <= panel.clientWidth + 1;
  }

  /** The last group that is still in the panel, with the separator before it. */
  #lastGroup(panel: HTMLElement): HTMLElement[] {
    const items = [...panel.children].filter((item): item is HTMLElement => !item.classList.contains('more-box'));
    const last = items.findLastIndex((item) => item.classList.contains('group'));
    // The first group always stays.
    if (last <= 0) return [];
    const start = items[last - 1]!.classList.contains('separator') ? last - 1 : last;
    return start > 0 ? items.slice(start) : [];
  }

  #moveOut(panel: HTMLElement, container: HTMLElement): boolean {
    const group = this.#lastGroup(panel);
    for (const item of group) {
      this.#widths.set(item, item.getBoundingClientRect().width);
      for (const mark of marks) item.setAttribute(mark, 'true');
    }
    container.prepend(...group);
    return group.length > 0;
  }

  /** The first moved group, with the separator before it. */
  #firstMoved(container: HTMLElement): HTMLElement[] {
    const items = [...container.children] as HTMLElement[];
    const first = items.findIndex((item) => item.classList.contains('group'));
    return first < 0 ? items : items.slice(0, first + 1);
  }

  #moveBack(panel: HTMLElement, items: readonly HTMLElement[]): void {
    for (const item of items) for (const mark of marks) item.removeAttribute(mark);
    const box = moreBox(panel);
    if (box) box.before(...items);
    else panel.append(...items);
  }

  restoreAll(panel: HTMLElement, container: HTMLElement): void {
    this.#moveBack(panel, [...container.children] as HTMLElement[]);
  }

  arrange(panel: HTMLElement, container: HTMLElement): void {
    const box = moreBox(panel)!;
    while (container.childElementCount > 0) {
      const items = this.#firstMoved(container);
      const needed = items.reduce((sum, item) => sum + (this.#widths.get(item) ?? 0), 0);
      const isLast = items.length === container.childElementCount;
      const free =
        panel.clientWidth - [...panel.children].reduce((sum, item) => sum + item.getBoundingClientRect().width, 0);
      // With nothing behind it, the More button goes too.
      if (needed > free + (isLast ? box.offsetWidth : 0) - 8) break;
      this.#moveBack(panel, items);
    }
    while (!this.fits(panel) && this.#moveOut(panel, container));
  }
}
