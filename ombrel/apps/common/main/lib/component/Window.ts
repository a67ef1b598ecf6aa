/*
 * Builds, places and runs a floating dialog, from its markup to the return of the focus. The
 * constructor merges defaults and parsed buttons into the options, render makes the hidden frame,
 * and show unhides, measures and places it before the keys and the page's resizing are listened
 * to. Shown windows share one list in order of opening, from which each learns whether a later
 * modal one has the keys and who stands on it when it leaves. Dragging and resizing note their
 * start values at the press and compute each move from them. Closing and hiding both stop the
 * listening first and then hand back mask and focus.
 */
import { element, html, type Markup } from '../core/markup.ts';
import { NotificationCenter } from '../core/NotificationCenter.ts';
import { croppedGeometry, innerWidth, zoom } from '../util/geometry.ts';
import { texts } from '../util/Locale.ts';
import { BaseView, type ControlOptions } from './BaseView.ts';
import { Button } from './Button.ts';
import { FocusManager, type FocusStop } from './FocusManager.ts';
import { injectIcons } from './icons/sprite.ts';
import { consume, Keys } from './keys.ts';
import { MenuManager } from './menus/MenuManager.ts';
import { keepField, lowerMask, raiseMask } from './modalMask.ts';

export interface WindowButton {
  value: string;
  caption?: string;
  cls?: string;
  id?: string;
  primary?: boolean;
}

/** A footer button as the window will make it. */
interface ParsedButton {
  value: string;
  text: string;
  cls: string;
  id?: string;
}

export interface WindowOptions extends ControlOptions {
  id?: string;
  cls?: string;
  title?: string;
  /** The content. */
  tpl?: Markup;
  buttons?: readonly (string | Partial<WindowButton> | null | undefined)[] | null;
  /** The value of the button that Enter presses, or several. */
  primary?: string | readonly string[];
  /**
   * Filled from the buttons by the constructor; a list given here directly takes precedence over
   * that.
   */
  buttonsParsed?: readonly ParsedButton[];
  footerCls?: string;
  header?: boolean;
  /** Runs when the header's question mark is pressed, which stands there only then. */
  help?: () => void;
  width?: number | 'auto';
  height?: number | 'auto';
  /**
   * These four bound the resizing by the edges; setWidth and setHeight don't look at them.
   */
  minwidth?: number;
  minheight?: number;
  maxwidth?: number;
  maxheight?: number;
  modal?: boolean;
  animate?: boolean;
  transparentMask?: boolean;
  /** False: neither Esc nor a close box ends the window. */
  closable?: boolean;
  toolclose?: 'hide' | 'close';
  /**
   * Takes the place of hiding or closing when Esc or the close box is used, so the window stays
   * unless the callback ends it.
   */
  toolcallback?: (event: Event) => void;
  enableKeyEvents?: boolean;
  /**
   * Sees each key before the window does; a truthy answer consumes the key and ends its handling
   * here.
   */
  keydowncallback?: (event: KeyboardEvent) => unknown;
  /**
   * Replaces onPrimary for Enter, but is reached only if the window contains a primary button.
   */
  onprimary?: () => unknown;
  /** How the window is placed again when the browser's window changes. */
  autoPosOnResize?: 'center' | 'relative';
  automove?: boolean;
  resizable?: boolean;
  /** Gets the value of a pressed footer button; the window closes unless it answers true. */
  handler?: (result: string, window: Window) => unknown;
}

/**
 * The keys listed here are the ones that the class may read from its options without a check for
 * undefined.
 */
const defaults = {
  tpl: html``,
  header: true,
  width: 'auto',
  height: 'auto',
  modal: true,
  closable: true,
  enableKeyEvents: true,
  autoPosOnResize: 'center',
  automove: true,
} satisfies WindowOptions;

const buttonTexts = texts('Common.UI.Window', {
  okButtonText: 'OK',
  cancelButtonText: 'Cancel',
  yesButtonText: 'Yes',
  noButtonText: 'No',
  closeButtonText: 'Close',
  textHelp: 'Help',
});

/**
 * The undefined in the type makes the lookup of an unknown name something that callers have to
 * check.
 */
const captions: Readonly<Record<string, keyof typeof buttonTexts | undefined>> = {
  ok: 'okButtonText',
  cancel: 'cancelButtonText',
  yes: 'yesButtonText',
  no: 'noButtonText',
  close: 'closeButtonText',
};

/**
 * Turns the mixed list into plain records: 'ok' becomes the value 'ok' with the localized caption
 * and the class 'primary', while a string without a known caption gets an empty text. Without
 * options.buttons the result is an empty list.
 */
export function parseButtons(options: WindowOptions): ParsedButton[] {
  const { primary = 'ok' } = options;
  return (options.buttons ?? []).flatMap((button): ParsedButton[] => {
    if (typeof button === 'string') {
      const text = captions[button];
      return [
        { value: button, text: text ? buttonTexts[text] : '', cls: [primary].flat().includes(button) ? 'primary' : '' },
      ];
    }
    // Empty entries and those without a value drop out, so a caller can put a condition into the
    // list.
    if (!button?.value) return [];
    const { value, caption = '', cls = '', id } = button;
    const isPrimary = button.primary || value === primary;
    // A button with the class 'wide' that is primary gets 'auto primary wide'; without either it
    // is just 'auto'.
    const classes = `auto${isPrimary ? ' primary' : ''}${cls && ` ${cls}`}`;
    return [{ value, text: caption, cls: classes, ...(id && { id }) }];
  });
}

/**
 * The lower bound wins if the bounds cross: between(5, 10, 8) gives 10. A window taller than the
 * page therefore keeps its top edge in view, not its bottom.
 */
const between = (value: number, least: number, most: number): number => Math.max(least, Math.min(value, most));
/**
 * Reads '12.5px' as 12.5, and 'auto' or an empty style as 0.
 */
const pixels = (text: string): number => Number.parseFloat(text) || 0;
/**
 * Each entry becomes the classes of one border; a corner carries two of them, which _resizestart
 * reads separately.
 */
const edges = ['left', 'right', 'top', 'bottom', 'left top', 'right top', 'left bottom', 'right bottom'];

/** The windows on the page, in the order in which they came. */
const shownWindows: Window[] = [];

/** A floating dialog: with a header to drag it by, a body and a footer of buttons. */
export class Window extends BaseView<WindowOptions> {
  /**
   * Only a declaration for the type: a real field could be reset after super() has filled the
   * options.
   */
  declare options: WindowOptions & Required<Pick<WindowOptions, keyof typeof defaults>>;

  $window: HTMLElement | null = null;
  /** The modal window that was topmost when this one opened. */
  $lastmodal: HTMLElement | null = null;
  /**
   * Only the value false stops the keys; while this is undefined they work.
   */
  pauseKeyEvents?: boolean;
  /**
   * initx and inity hold the distance from the window's corner to the pointer, maxx and maxy the
   * furthest position allowed. wasDragged stays true after the release, and then the window is no
   * longer centred on resizing.
   */
  readonly dragging = { enabled: false, initx: 0, inity: 0, maxx: 0, maxy: 0, wasDragged: false };
  readonly resizing = {
    enabled: false,
    initpage_x: 0,
    initpage_y: 0,
    initx: 0,
    inity: 0,
    initw: 0,
    inith: 0,
    type: [0, 0] as [number, number],
    minw: 0,
    maxw: 0,
    minh: 0,
    maxh: 0,
  };
  /** The window's centre, as fractions of the page. */
  windowPositionRatio: { left: number; top: number } | null = null;
  #buttons: Button[] = [];
  /** Ends all listening of the time that the window is shown. */
  #shown: AbortController | null = null;
  /**
   * What had the focus before show; #leave gives it back there.
   */
  #focusBefore: Element | null = null;
  #isLocked = false;
  /** The focus moves by keys, and not by a pointer. */
  #isByKeys = false;

  constructor(options: WindowOptions = {}) {
    const parsed = options.buttons ? { buttonsParsed: parseButtons(options), footerCls: 'center' } : {};
    // Later spreads win: what the caller gives beats the parsed buttons and the defaults, even a
    // key given explicitly as undefined.
    super({ ...defaults, ...parsed, ...options });
    // Has to follow super(), since the number in the name comes from the base class.
    this.options.id ??= `window-${this.cid}`;
  }

  /** The options, under the name that dialogs know them by. */
  get initConfig(): this['options'] {
    return this.options;
  }

  render(): this {
    // Can be called again without harm: show calls it each time, and a frame that exists is kept.
    if (this.$window) return this;
    injectIcons();
    const {
      id,
      cls = '',
      title = '',
      tpl,
      header,
      modal,
      closable,
      help,
      buttonsParsed = [],
      footerCls,
    } = this.options;
    // The tabindex of -1 keeps the header's tools out of the Tab order; Esc does what the close
    // box does.
    const tool = (name: string, icon: string, label: string): Markup =>
      html`<button type="button" class="tool ${name}" tabindex="-1" aria-label="${label}"><svg class="icon"><use href="#${icon}"/></svg></button>`;
    const top = html`<div class="header"><div class="title" id="${id}-title">${title}</div>${
      help && tool('help', 'btn-help', buttonTexts.textHelp)
    }${closable && tool('close', 'btn-close', buttonTexts.closeButtonText)}</div>`;
    const footer = buttonsParsed.length > 0 && html`<div class="footer ${footerCls}"></div>`;
    // Without a header there is no title element that the label could point to.
    const named = header ? html` aria-labelledby="${id}-title"` : '';
    this.$window = element(
      html`<div id="${id}" class="kwe-window ${modal && 'modal'} ${cls}" role="dialog" aria-modal="${String(modal)}"${named} tabindex="-1" hidden>${
        header && top
      }<div class="body">${tpl}${footer}</div></div>`,
    );
    document.body.append(this.$window);
    this.setElement(this.$window);
    // Listens in the capture phase, so the press is noted even if something inside stops the
    // event.
    this.$window.addEventListener('pointerdown', () => (this.#isByKeys = false), true);
    this.$window.addEventListener(
      'mousedown',
      (event) => this.#onBarePlace(event.target as Element) && keepField(event),
    );
    // The buttons go into the footer, so the frame has to exist by now.
    this.#makeButtons(buttonsParsed);
    this.#bindHeader();
    // The width can be set while the frame is hidden. The height waits for show, because setHeight
    // measures the header, which has no height until then.
    if (typeof this.options.width === 'number') this.setWidth(this.options.width);
    if (this.options.resizable) this.setResizable(true);
    return this;
  }

  /** Whether a press there would only take the focus from a field of the window. */
  #onBarePlace(place: Element): boolean {
    // The frame itself can hold the focus through its tabindex, but it isn't a field. The press
    // counts as bare only if the nearest focusable ancestor is the frame and the text there can't
    // be selected.
    const frame = this.$window!;
    const { activeElement } = document;
    const isInField = activeElement !== frame && frame.contains(activeElement);
    const holder = place.closest('[tabindex], button, input, textarea, select, a, [draggable="true"]');
    return isInField && holder === frame && getComputedStyle(place).userSelect === 'none';
  }

  #makeButtons(buttons: readonly ParsedButton[]): void {
    const footer = this.$window!.querySelector<HTMLElement>(':scope > .body > .footer');
    this.#buttons = buttons.map(({ value, text, cls, id }) => {
      const button = new Button({
        cls: `dlg-btn ${cls}`,
        caption: text,
        canFocused: true,
        parentEl: footer,
        ...(id && { id }),
      });
      button.btnEl.setAttribute('result', value);
      // Pointer and keys meet here: onPrimary clicks the same element, so both end in onBtnClick.
      button.on('click', (_button: Button, event: Event) => this.onBtnClick(value, event));
      return button;
    });
  }

  #bindHeader(): void {
    // A window without a header has nothing to drag it by, and the bindings are skipped.
    const header = this.#header;
    header?.addEventListener('pointerdown', (event) => this._dragstart(event));
    header?.querySelector('.close')?.addEventListener('click', (event) => this.#endByUser(event));
    header?.querySelector('.help')?.addEventListener('click', () => this.options.help?.());
  }

  get #header(): HTMLElement | null {
    // Only a direct child counts: content in the body may use the same class.
    return this.$window?.querySelector<HTMLElement>(':scope > .header') ?? null;
  }

  get #body(): HTMLElement {
    return this.$window!.querySelector<HTMLElement>(':scope > .body')!;
  }

  getChild<E extends HTMLElement = HTMLElement>(selector?: string): E | null {
    return selector ? (this.$window?.querySelector<E>(selector) ?? null) : (this.$window as E | null);
  }

  setTitle(text: string): void {
    // Kept in the options too, so a title set before render appears once the frame is made.
    this.options.title = text;
    const title = this.#header?.querySelector('.title');
    if (title) title.textContent = text;
  }

  getFooterButtons(): Button[] {
    return this.#buttons;
  }

  /** The controls that Tab goes through, where that is not all that the window shows, in its order. */
  getFocusedComponents(): FocusStop[] {
    return [];
  }

  /** A footer button was pressed, or something that stands for it. */
  onBtnClick(result: string, _event?: Event): void {
    // Without a handler any footer button closes the window.
    if (this.options.handler?.(result, this) !== true) this.close();
  }

  /** What Enter does. The answer false keeps the key from doing more. */
  onPrimary(): unknown {
    // The first enabled primary button is clicked; a disabled one is passed over. The answer is
    // false even if none was found, so Enter is consumed all the same.
    const button = this.#buttons.find(({ cls, disabled }) => cls.includes('primary') && !disabled);
    button?.btnEl.click();
    return false;
  }

  /** While locked, the window takes no keys. */
  setLocked(isLocked: boolean): void {
    this.#isLocked = isLocked;
    // The attribute also keeps pointer and focus out, while the flag stops the key handler, which
    // listens on the document.
    this.$window?.toggleAttribute('inert', isLocked);
  }

  isLocked(): boolean {
    return this.#isLocked;
  }

  override isVisible(): boolean {
    return Boolean(this.$window) && !this.$window!.hidden;
  }

  override show(x?: number, y?: number): this {
    this.render();
    // A window that already stands isn't moved, even if a position is given.
    if (this.isVisible()) return this;
    const { modal } = this.options;
    const frame = this.$window!;
    // Must be read before anything below moves the focus.
    this.#focusBefore = document.activeElement;
    if (modal) {
      // This window's own frame is still hidden and so isn't among those found. The last one in
      // the document that isn't dethroned counts as the topmost.
      const open = [...document.querySelectorAll<HTMLElement>('.kwe-window.modal:not(.dethrone, [hidden])')];
      this.$lastmodal = open.at(-1) ?? null;
      this.$lastmodal?.classList.add('dethrone');
      raiseMask(this.options);
    }
    // From here on the order matters: a hidden frame measures 0, the position depends on the
    // height, and the ratio depends on the position.
    frame.hidden = false;
    this.hidden = false;
    if (typeof this.options.height === 'number') this.setHeight(this.options.height);
    this.setPosition(x, y);
    this._calcWindowPositionRatio();

    shownWindows.push(this);
    // One signal serves the listeners on document and window, so a single abort removes them
    // together.
    this.#shown = new AbortController();
    const { signal } = this.#shown;
    document.addEventListener('keydown', (event) => this._keydown(event), { signal });
    window.addEventListener('resize', () => this._onResizeWindow(), { signal });
    NotificationCenter.on('window:close', this.close, this);
    FocusManager.init(this, this.getFocusedComponents());
    // On a phone a field brings up the keyboard, which hides half of the dialog: only one that asks for a text begins so.
    const isEntered = !matchMedia('(pointer: coarse)').matches || FocusManager.isOneText(frame);
    // A modal window takes the focus itself if no field inside does. One that isn't modal leaves
    // the focus where it was.
    if (modal && !(isEntered && FocusManager.focusFirst(this, frame))) frame.focus({ preventScroll: true });
    requestAnimationFrame(() => frame.classList.add('notransform'));
    return this;
  }

  /** The modal window that stands on this one takes its place: an answer can ask on before its own window closes. */
  #giveWay(above: Window): void {
    // With A, B on A and C on B, closing B makes A the window below C. If C would have returned
    // the focus into B, it now returns it to where B would have.
    above.$lastmodal = this.$lastmodal;
    if (this.$window!.contains(above.#focusBefore)) above.#focusBefore = this.#focusBefore;
  }

  /** What both ends of the time on the page have in common. */
  #leave(notice: 'modal:close' | 'modal:hide'): void {
    if (this.options.modal) {
      // Looks for the window that opened on top of this one; this one has already left the list by
      // now.
      const above = shownWindows.find(({ $lastmodal }) => $lastmodal === this.$window);
      if (above) this.#giveWay(above);
      const isMaskGone = lowerMask(this.options, above ? null : this.$lastmodal);
      NotificationCenter.trigger(notice, this, isMaskGone);
    }
    const before = this.#focusBefore;
    // The body counts as inside, because the focus falls there when its element disappears. If it
    // is anywhere else on the page, it is left there.
    const isFocusInside = this.$window!.contains(document.activeElement) || document.activeElement === document.body;
    if (!isFocusInside) return;
    if (before instanceof HTMLElement && before.isConnected) before.focus({ preventScroll: true });
    // The item of a menu, from which many windows are opened, is gone by now: the document goes on.
    if (before === document.body || document.activeElement !== before)
      NotificationCenter.trigger('edit:complete', this);
  }

  #stopListeningToPage(): void {
    this.#shown?.abort();
    this.#shown = null;
    if (shownWindows.includes(this)) shownWindows.splice(shownWindows.indexOf(this), 1);
  }

  /** Whether a modal window that came later has the keys. */
  get #isCovered(): boolean {
    return shownWindows.slice(shownWindows.indexOf(this) + 1).some(({ options }) => options.modal);
  }

  /** Removes the window for good. */
  close(suppressevent?: unknown): void {
    // Makes a second call do nothing, for example one from a handler that closes a window already
    // gone.
    if (!this.$window) return;
    const wasVisible = this.isVisible();
    this.#stopListeningToPage();
    NotificationCenter.off('window:close', this.close, this);
    // Comes before the removal: #leave still needs the frame to find the window above and to see
    // whether the focus is inside.
    if (wasVisible) this.#leave('modal:close');
    this.remove();
    this.$window = null;
    // Only the exact value true silences the event; any other argument still lets it fire.
    if (suppressevent !== true) this.fireEvent('close', this);
  }

  override hide(): void {
    this.#stopListeningToPage();
    if (!this.$window || !this.isVisible()) return;
    this.#leave('modal:hide');
    this.$window.hidden = true;
    this.hidden = true;
    this.$window.classList.remove('notransform');
    this.fireEvent('hide', this);
  }

  /** Esc, or the close box. */
  #endByUser(event: Event): void {
    // A callback goes before toolclose, and closing is what happens when neither is set.
    const { closable, toolcallback, toolclose } = this.options;
    if (closable === false) return;
    if (toolcallback) toolcallback.call(this, event);
    else if (toolclose === 'hide') this.hide();
    else this.close();
  }

  _keydown(event: KeyboardEvent): void {
    const frame = this.$window!;
    const { enableKeyEvents, keydowncallback, onprimary, modal } = this.options;
    if (this.isLocked() || !this.isVisible() || !enableKeyEvents || this.pauseKeyEvents === false) return;
    if (this.#isCovered) return;
    if (keydowncallback?.(event)) {
      consume(event);
      return;
    }
    // While something loads, Esc and Enter do nothing here, but Tab still moves the focus.
    const isLoading = document.querySelector('.kwe-loadmask') !== null;
    const isEnd = event.keyCode === Keys.ESC || event.keyCode === Keys.RETURN;
    // An open list in the window had the key: it has closed, or something was chosen there.
    if (isEnd && event.defaultPrevented) return;
    if (event.keyCode === Keys.ESC) {
      if (isLoading) return;
      consume(event);
      this.#endByUser(event);
    } else if (event.keyCode === Keys.RETURN) {
      const target = event.target as HTMLElement;
      // Such a button is pressed by the browser itself, and in a textarea Enter makes a new line.
      if (target.matches?.('.dlg-btn:not(.primary), textarea')) return;
      // Who came to a button by keys presses it with them; after a click on one, Enter still confirms the dialog.
      if (this.#isByKeys && target.matches?.('button:not(.primary, .btn-category.active), a[href]')) return;
      if (isLoading || !frame.querySelector('.btn.primary')) return;
      // Beside a window that isn't modal people go on writing: their Enter is the document's.
      if (!modal && !frame.contains(target)) return;
      // The field's text counts only once it has lost the focus.
      const isField = target instanceof HTMLInputElement && frame.contains(target);
      if (isField) target.blur();
      // An answer other than false leaves the key to the browser and to later listeners.
      const answer = onprimary ? onprimary.call(this) : this.onPrimary();
      // The dialog has more to say: about a wrong value, most likely.
      if (isField && this.isVisible() && document.activeElement === document.body) target.focus();
      if (answer === false) consume(event);
    } else if (!event.defaultPrevented && (modal || frame.contains(event.target as Node))) {
      // Once set by Tab, this holds until the next press of a pointer in the window.
      this.#isByKeys ||= event.keyCode === Keys.TAB;
      FocusManager.onKeyDown(this, frame, event);
    }
  }

  getLeft(): number {
    return pixels(this.$window!.style.left);
  }

  getTop(): number {
    return pixels(this.$window!.style.top);
  }

  getWidth(): number {
    return this.$window!.offsetWidth;
  }

  getHeight(): number {
    return this.$window!.offsetHeight;
  }

  getSize(): [number, number] {
    return [this.getWidth(), this.getHeight()];
  }

  setWidth(width: number): void {
    // A negative width fails the comparison and is ignored, as is NaN.
    if (width >= 0) this.$window!.style.width = `${width}px`;
  }

  setHeight(height: number): void {
    const frame = this.$window;
    if (!frame || height < 0) return;
    const { minHeight, borderTopWidth, borderBottomWidth } = getComputedStyle(frame);
    // The body gets what header and borders leave: for a height of 200, borders of 1 and a header
    // of 30 it is 168. The CSS minimum is applied first, so that frame and body agree.
    const outer = Math.max(height, pixels(minHeight));
    const inner = outer - pixels(borderTopWidth) - pixels(borderBottomWidth);
    frame.style.height = `${outer}px`;
    this.#body.style.height = `${inner - (this.#header?.offsetHeight ?? 0)}px`;
  }

  #moveTo(left: number, top: number): void {
    this.$window!.style.left = `${left}px`;
    this.$window!.style.top = `${top}px`;
  }

  /** Places the window; without a position, in the middle. */
  setPosition(x?: number, y?: number): void {
    // Only when both are missing is the window centred; a single missing coordinate keeps its
    // present value.
    if (x === undefined && y === undefined) {
      this._centre();
      return;
    }
    this.#moveTo(x ?? this.getLeft(), y ?? this.getTop());
    this._setVisible();
  }

  _readDocumetGeometry(): { width: number; height: number; top: number } {
    const { top, height } = croppedGeometry();
    return { width: innerWidth(), height, top };
  }

  _centre(): void {
    const page = this._readDocumetGeometry();
    const [width, height] = this.getSize();
    // On a page 1000 by 700 that begins at 40, a window of 400 by 300 comes to left 300 and top
    // 240.
    const top = page.top + Math.floor((page.height - height) / 2);
    this.#moveTo(Math.max(Math.floor((page.width - width) / 2), 0), Math.max(top, 0));
  }

  /** Pulls the window back into view. */
  _setVisible(): void {
    const page = this._readDocumetGeometry();
    const [width, height] = this.getSize();
    // With the same page and a window 300 high, the lowest top is 440, so one at 600 is pulled up
    // to there.
    const lowest = page.top + Math.max(page.height - height, 0);
    this.#moveTo(Math.min(this.getLeft(), page.width - width), between(this.getTop(), page.top, lowest));
  }

  _calcWindowPositionRatio(): void {
    const page = this._readDocumetGeometry();
    const [width, height] = this.getSize();
    // A window 400 wide at 300 on a page of 1000 has the ratio 0.5; when the page shrinks to 800,
    // _onResizeWindow puts it at 200.
    this.windowPositionRatio = {
      left: (this.getLeft() + width / 2) / page.width,
      top: (this.getTop() + height / 2) / page.height,
    };
  }

  _onResizeWindow(): void {
    const { autoPosOnResize, automove } = this.options;
    const ratio = this.windowPositionRatio;
    // Once dragged, the window stays where the person put it, apart from the pull into view below.
    if (autoPosOnResize === 'center' && !this.dragging.wasDragged) {
      this.setPosition();
    } else if (autoPosOnResize === 'relative' && ratio) {
      const page = this._readDocumetGeometry();
      const [width, height] = this.getSize();
      this.setPosition(page.width * ratio.left - width / 2, page.height * ratio.top - height / 2);
    }
    if (automove) this._onResizeMove();
    this.revealField();
  }

  /** A keyboard that comes up leaves the field in sight that it is for. */
  protected revealField(): void {
    const { activeElement } = document;
    if (activeElement !== this.$window && this.$window?.contains(activeElement))
      activeElement!.scrollIntoView({ block: 'nearest' });
  }

  _onResizeMove(): void {
    const page = this._readDocumetGeometry();
    const [width, height] = this.getSize();
    this.#moveTo(
      Math.max(Math.min(this.getLeft(), page.width - width), 0),
      Math.max(Math.min(this.getTop(), page.height - height), 0),
    );
  }

  /** Follows the pointer from a press to its release, wherever it goes: also outside the frame. */
  #follow(event: PointerEvent, move: (event: PointerEvent) => void, stop: () => void): void {
    const target = event.currentTarget as HTMLElement;
    const following = new AbortController();
    const { signal } = following;
    // The capture sends all further moves to this element, so listening on it is enough. Release
    // and cancel share the signal, and whichever comes first ends both.
    target.setPointerCapture(event.pointerId);
    target.addEventListener('pointermove', move, { signal });
    for (const name of ['pointerup', 'pointercancel']) {
      target.addEventListener(
        name,
        () => {
          following.abort();
          stop();
        },
        { signal },
      );
    }
  }

  _dragstart(event: PointerEvent): void {
    // Only the main button drags, and a press on one of the header's tools remains a click.
    if (event.button || (event.target as Element).closest('.close, .help')) return;
    event.preventDefault();
    MenuManager.hideAll();
    const page = this._readDocumetGeometry();
    const [width, height] = this.getSize();
    Object.assign(this.dragging, {
      enabled: true,
      initx: event.pageX * zoom() - this.getLeft(),
      inity: event.pageY * zoom() - this.getTop(),
      maxx: page.width - width,
      maxy: Math.max(0, page.height - height) + page.top,
    });
    this.#follow(
      event,
      (move) => this._mousemove(move),
      () => (this.dragging.enabled = false),
    );
    this.fireEvent('drag', [this, 'start']);
  }

  _mousemove({ pageX, pageY }: PointerEvent): void {
    const { dragging } = this;
    if (!dragging.enabled) return;
    const left = pageX * zoom() - dragging.initx;
    const top = pageY * zoom() - dragging.inity;
    this.#moveTo(Math.max(0, Math.min(left, dragging.maxx)), between(top, croppedGeometry().top, dragging.maxy));
    // Set by a move and not by the press, so a mere click on the header doesn't end the centring.
    dragging.wasDragged = true;
    if (this.options.autoPosOnResize === 'relative') this._calcWindowPositionRatio();
  }

  setResizable(resizable: boolean, minSize?: readonly [number, number], maxSize?: readonly [number, number]): void {
    const { options } = this;
    // The limits are stored in the options, where _resizestart reads them; without arguments the
    // earlier ones stay.
    [options.minwidth, options.minheight] = minSize ?? [options.minwidth, options.minheight];
    [options.maxwidth, options.maxheight] = maxSize ?? [options.maxwidth, options.maxheight];
    // Old borders go first, so repeated calls don't pile them up.
    for (const border of this.$window!.querySelectorAll(':scope > .resize-border')) border.remove();
    if (!resizable) return;
    for (const edge of edges) {
      const border = element(html`<div class="resize-border ${edge}"></div>`);
      border.addEventListener('pointerdown', (event) => this._resizestart(event));
      this.$window!.append(border);
    }
  }

  _resizestart(event: PointerEvent): void {
    if (event.button) return;
    event.preventDefault();
    MenuManager.hideAll();
    const border = event.currentTarget as HTMLElement;
    const { classList } = border;
    const page = this._readDocumetGeometry();
    const { minwidth = 0, minheight = 0, maxwidth = page.width, maxheight = page.height } = this.options;
    const [initw, inith] = this.getSize();
    const [left, top] = [this.getLeft(), this.getTop()];
    const [x, y] = [event.pageX * zoom(), event.pageY * zoom()];
    // The direction is -1, 0 or 1 on each axis: the corner 'left bottom' gives [-1, 1], and a 0
    // leaves that axis alone.
    const horizontal = classList.contains('left') ? -1 : Number(classList.contains('right'));
    const vertical = classList.contains('top') ? -1 : Number(classList.contains('bottom'));
    Object.assign(this.resizing, {
      enabled: true,
      initpage_x: x,
      initpage_y: y,
      initx: x - left,
      inity: y - top,
      initw,
      inith,
      type: [horizontal, vertical],
      minw: minwidth,
      maxw: Math.min(horizontal > 0 ? page.width - left : left + initw, maxwidth),
      minh: minheight,
      maxh: Math.min(vertical > 0 ? page.top + page.height - top : top + inith - page.top, maxheight),
    });
    this.$window!.classList.add('resizing');
    // Set on the body because the pointer soon leaves the narrow border.
    document.body.style.cursor = getComputedStyle(border).cursor;
    this.#follow(
      event,
      (move) => this._resize(move),
      () => this._resizestop(),
    );
    this.fireEvent('resize', [this, 'start']);
  }

  _resize({ pageX, pageY }: PointerEvent): void {
    const { resizing } = this;
    if (!resizing.enabled) return;
    const [horizontal, vertical] = resizing.type;
    if (horizontal) {
      // Multiplying by the direction makes an outward pull grow the window: the left edge moved
      // from 100 to 50 turns a width of 300 into 350. The new left is then 400 - 350 = 50, so the
      // right edge stays at 400.
      const wanted = resizing.initw + (pageX * zoom() - resizing.initpage_x) * horizontal;
      const width = between(wanted, resizing.minw, resizing.maxw);
      // The opposite edge stays where it is.
      if (horizontal < 0) this.#moveTo(resizing.initpage_x - resizing.initx + resizing.initw - width, this.getTop());
      this.setWidth(width);
    }
    if (vertical) {
      const wanted = resizing.inith + (pageY * zoom() - resizing.initpage_y) * vertical;
      const height = between(wanted, resizing.minh, resizing.maxh);
      if (vertical < 0) this.#moveTo(this.getLeft(), resizing.initpage_y - resizing.inity + resizing.inith - height);
      this.setHeight(height);
    }
    this.fireEvent('resizing');
  }

  _resizestop(): void {
    document.body.style.cursor = 'auto';
    // The frame may be gone by the release, if the window was closed during the resizing.
    this.$window?.classList.remove('resizing');
    this.resizing.enabled = false;
    this.fireEvent('resize', [this, 'end']);
  }
}
