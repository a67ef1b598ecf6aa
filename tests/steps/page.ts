// As much of a browser's page as an editor needs to run without one. Nothing is drawn, and no font has to come.

const nothing = (): undefined => undefined;

/** Answers everything that a canvas is asked, and draws nothing. */
const brush: object = new Proxy(
  {},
  {
    // Any text measures 8 wide. Every name but the two special ones gives a function that returns
    // the brush again, so that chained calls work, as when a gradient is made and then gets its
    // colours.
    get: (_, name) => (name === 'measureText' ? () => ({ width: 8 }) : name === 'canvas' ? new Part() : () => brush),
    // A proxy that does not answer true makes an assignment throw in strict code, and modules are
    // strict.
    set: () => true,
  },
);

/** Any element of the page. */
class Part extends EventTarget {
  /**
   * What is assigned is kept and can be read back; a property never set reads as '', as it does in
   * a browser.
   */
  readonly style = new Proxy<Record<string, unknown>>(
    { setProperty: nothing, removeProperty: nothing },
    { get: (style, name) => style[String(name)] ?? '' },
  );
  readonly classList = { add: nothing, remove: nothing, toggle: nothing, contains: () => false };
  readonly dataset: Record<string, string> = {};
  readonly children: Part[] = [];
  private readonly attributes = new Map<string, string>();
  selectionStart = 0;
  selectionEnd = 0;
  private text = '';
  get value(): string {
    return this.text;
  }
  /**
   * Setting the same text again leaves the selection alone. A new text puts the cursor at its end,
   * so 'abc' gives 3 and 3.
   */
  set value(text: string) {
    if (text === this.text) return;
    this.text = text;
    this.setSelectionRange(text.length, text.length);
  }
  clientWidth = 1000;
  clientHeight = 600;
  offsetWidth = 1000;
  offsetHeight = 600;
  scrollLeft = 0;
  scrollTop = 0;
  parentElement: Part | null = null;
  get parentNode(): Part | null {
    return this.parentElement;
  }
  /**
   * Plain strings are passed over: only elements become children.
   */
  append(...parts: (Part | string)[]): void {
    for (const part of parts) {
      if (typeof part === 'string') continue;
      part.parentElement = this;
      this.children.push(part);
    }
  }
  appendChild = (part: Part): Part => {
    this.append(part);
    return part;
  };
  replaceChildren(...parts: (Part | string)[]): void {
    this.children.length = 0;
    this.append(...parts);
  }
  remove = nothing;
  contains = (other: unknown): boolean => other === this;
  closest = (): null => null;
  querySelector = (): null => null;
  querySelectorAll = (): Part[] => [];
  setAttribute = (name: string, value: string): unknown => this.attributes.set(name, value);
  getAttribute = (name: string): string | null => this.attributes.get(name) ?? null;
  hasAttribute = (name: string): boolean => this.attributes.has(name);
  removeAttribute = (name: string): boolean => this.attributes.delete(name);
  /**
   * The size agrees with clientWidth, offsetWidth and the window's innerWidth, and likewise for
   * the heights. Change them together.
   */
  getBoundingClientRect = () => ({ left: 0, top: 0, right: 1000, bottom: 600, width: 1000, height: 600, x: 0, y: 0 });
  getContext = (): object => brush;
  toDataURL = (): string => '';
  /**
   * The page is made further down, which is fine as long as no constructor calls this.
   */
  focus(): void {
    page.activeElement = this;
  }
  blur(): void {
    page.activeElement = page.body;
  }
  select = nothing;
  scrollIntoView = nothing;
  scrollTo = nothing;
  scrollBy = nothing;
  animate = () => ({ cancel: nothing, play: nothing, pause: nothing, currentTime: 0 });
  setSelectionRange(start: number, end: number): void {
    Object.assign(this, { selectionStart: start, selectionEnd: end });
  }
  /**
   * Goes through the setter: 'X' for 1 to 3 in 'abcd' gives 'aXd' with the cursor at 3.
   */
  setRangeText(text: string, start: number, end: number): void {
    this.value = this.value.slice(0, start) + text + this.value.slice(end);
  }
}

class Page extends Part {
  readonly body = new Part();
  readonly head = new Part();
  readonly documentElement = new Part();
  /**
   * Fields are set in order, so body has to stand above this one.
   */
  activeElement: Part = this.body;
  createElement = (): Part => new Part();
  /**
   * Any id finds the body, so code that looks up its container never gets null.
   */
  getElementById = (): Part => this.body;
}
const page = new Page();

/** Gives the program a page. An editor can be made from then on. */
export function startPage(): void {
  const globals = {
    document: page,
    window: globalThis,
    parent: {},
    location: new URL('http://localhost/'),
    getComputedStyle: () => ({ position: 'relative', direction: 'ltr' }),
    matchMedia: () => ({ matches: false, addEventListener: nothing }),
    // The callback is never called: work that waits for a frame does not run by itself. The same
    // holds for idle callbacks.
    requestAnimationFrame: () => 0,
    cancelAnimationFrame: nothing,
    requestIdleCallback: () => 0,
    addEventListener: nothing,
    removeEventListener: nothing,
    innerWidth: 1000,
    innerHeight: 600,
    localStorage: { getItem: () => null, setItem: nothing, removeItem: nothing },
    ResizeObserver: class {
      observe = nothing;
      disconnect = nothing;
    },
    Image: Part,
    Element: Part,
    HTMLElement: Part,
    KeyboardEvent: class extends Event {},
    PointerEvent: class extends Event {},
  };
  // Defining also replaces globals that have only a getter, where an assignment would fail. As
  // they stay configurable, a second call works too.
  for (const [name, value] of Object.entries(globals))
    Object.defineProperty(globalThis, name, { value, configurable: true, writable: true });
}
