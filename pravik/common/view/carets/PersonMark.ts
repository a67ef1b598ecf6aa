/** Somebody who works in the document, too, as his marks show him. */
export interface MarkedPerson {
  readonly name: string;
  readonly color: string;
}

/** Who a member of the session is; null for nobody who is there. */
export type FindPerson = (member: string) => MarkedPerson | null;

/** Milliseconds for which a name stands at a mark. */
const nameTime = 2000;
const nameHeight = 16;
/** So near to a mark, in pixels, its name is wanted. */
const reach = 12;

export const hasOnlyFingers = (): boolean =>
  matchMedia('(pointer: coarse)').matches && !matchMedia('(any-pointer: fine)').matches;

/** Where somebody else is: an element over the document, with his name for a moment. It takes no presses. */
export class PersonMark {
  readonly element = document.createElement('div');
  private readonly label = document.createElement('span');
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    parent: HTMLElement,
    private readonly person: () => MarkedPerson | null,
    private readonly isFrame: boolean,
  ) {
    this.element.className = isFrame ? 'person-frame' : 'person-caret';
    this.element.style.cssText =
      'position:absolute;left:0;top:0;display:none;box-sizing:border-box;transform-origin:0 0;pointer-events:none;z-index:1';
    this.label.style.cssText = `position:absolute;left:${isFrame ? -2 : 0}px;display:none;max-width:180px;height:${nameHeight}px;padding:0 5px;overflow:hidden;border-radius:3px;color:#fff;font:11px/${nameHeight}px system-ui,sans-serif;text-overflow:ellipsis;white-space:nowrap`;
    this.element.append(this.label);
    parent.append(this.element);
  }

  /** Puts it over a part of the view, in pixels; null where that isn't seen. */
  place(box: { left: number; top: number; width: number; height: number } | null, turn = ''): void {
    const { style } = this.element;
    const person = box && this.person();
    style.display = person ? 'block' : 'none';
    if (!person) return;
    if (this.isFrame) style.border = `2px solid ${person.color}`;
    else style.background = person.color;
    style.width = `${box.width}px`;
    style.height = `${box.height}px`;
    style.transform = `translate(${box.left}px,${box.top}px) ${turn}`;
    // At the upper edge of the view there is no room above.
    const isBelow = box.top < nameHeight;
    Object.assign(this.label.style, { top: isBelow ? '100%' : 'auto', bottom: isBelow ? 'auto' : '100%' });
  }

  showName(): void {
    const person = this.person();
    if (!person) return;
    this.label.textContent = person.name;
    Object.assign(this.label.style, { display: 'block', background: person.color });
    clearTimeout(this.timer);
    this.timer = setTimeout(() => {
      this.label.style.display = 'none';
    }, nameTime);
  }
  /** The same after a move. Fingers would find names in their way: there they come at a tap. */
  showMove(): void {
    if (!hasOnlyFingers()) this.showName();
  }

  /** Whether a point of the window lies on it, or next to it. */
  isNear(x: number, y: number): boolean {
    if (this.element.style.display === 'none') return false;
    const { left, right, top, bottom } = this.element.getBoundingClientRect();
    return x > left - reach && x < right + reach && y > top - reach && y < bottom + reach;
  }

  remove(): void {
    clearTimeout(this.timer);
    this.element.remove();
  }
}

/** Has the marks say whose they are where somebody points at them, or taps. */
export function nameMarks(view: HTMLElement, marks: () => Iterable<PersonMark>): void {
  const name = ({ clientX, clientY }: PointerEvent): void => {
    for (const mark of marks()) if (mark.isNear(clientX, clientY)) mark.showName();
  };
  for (const type of ['pointermove', 'pointerdown'] as const)
    view.addEventListener(type, name, { capture: true, passive: true });
}
