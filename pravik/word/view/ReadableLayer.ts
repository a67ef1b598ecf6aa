import type { ReadableText } from '../document/documentReading.ts';
import type { CEditorPage } from './CEditorPage.ts';

/** The pages stand still for so many milliseconds before their text is brought up to date. */
const quietTime = 300;

/**
 * The text of the pages, for screen readers: the pages themselves are pictures. It lies over them and is not seen; a swipe
 * leads from paragraph to paragraph, and a double tap puts the cursor there.
 */
export class ReadableLayer {
  private readonly element = document.createElement('div');
  private readonly parts = new Map<string, { element: HTMLElement; enter: () => void }>();
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private readonly view: CEditorPage,
    parent: HTMLElement,
  ) {
    const { element } = this;
    element.setAttribute('role', 'document');
    // Not hidden, for then nobody would read it; and never in the way of fingers.
    element.style.cssText =
      'position:absolute;inset:0;overflow:hidden;opacity:0;pointer-events:none;white-space:pre-wrap';
    parent.append(element);
    // A reader brings what it reads into sight: the pages come along.
    element.addEventListener('scroll', () => {
      const { scrollLeft, scrollTop } = element;
      if (!scrollLeft && !scrollTop) return;
      element.scrollTo(0, 0);
      view.scrollBy(scrollLeft, scrollTop);
    });
  }

  remove(): void {
    clearTimeout(this.timer);
    this.element.remove();
  }

  followSoon(): void {
    clearTimeout(this.timer);
    this.timer = setTimeout(() => this.follow(), quietTime);
  }

  /** What stays keeps its element: a reader may be there. */
  private follow(): void {
    const { m_oLogicDocument: document, map, scrollTop, viewHeight } = this.view;
    const visible = map.visible(scrollTop, viewHeight);
    const next = (visible.at(-1) ?? -1) + 1;
    const pages = map.pages[next] ? [...visible, next] : visible;
    const wanted = document
      ? pages.flatMap((page) => document.getReadableTexts(page).map((text) => ({ text, page })))
      : [];
    const ids = new Set(wanted.map(({ text }) => text.id));
    for (const [id, { element }] of this.parts) {
      if (ids.has(id)) continue;
      element.remove();
      this.parts.delete(id);
    }
    for (const [index, { text, page }] of wanted.entries()) {
      const element = this.elementOf(text);
      if (this.element.children[index] !== element)
        this.element.insertBefore(element, this.element.children[index] ?? null);
      this.place(element, text, page);
    }
  }

  private elementOf({ id, text, level, enter }: ReadableText): HTMLElement {
    const known = this.parts.get(id);
    const element = known?.element ?? document.createElement('div');
    if (known) known.enter = enter;
    else {
      const part = { element, enter };
      this.parts.set(id, part);
      element.addEventListener('click', () => {
        part.enter();
        this.view.m_oApi.kwe_enableKeyEvents(true);
      });
    }
    element.setAttribute('role', level === null ? 'paragraph' : 'heading');
    if (level !== null) element.setAttribute('aria-level', String(level));
    if (element.textContent !== text) element.textContent = text;
    return element;
  }

  private place(element: HTMLElement, { box }: ReadableText, page: number): void {
    const { left, top } = this.view.cornerOf(page)!;
    const { scale } = this.view.map;
    const style = `position:absolute;overflow:hidden;left:${left + box.x * scale}px;top:${top + box.y * scale}px`;
    element.style.cssText = `${style};width:${box.w * scale}px;height:${box.h * scale}px`;
  }
}
