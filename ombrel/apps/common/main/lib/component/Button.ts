/*
 * Builds a button from an options object: plain, toggling, with a menu, or split into a main part
 * and an arrow part. The constructor fills the fields, and render() later makes the markup from
 * them, finds the real button elements in it and wires focus, clicks, menu, hint and scaling.
 * Changes made before rendering are kept in the fields, which render() reads; later ones also
 * reach the elements. State goes out through trigger(), partly only for signals that the options
 * ask for. remove() gives back the registrations that render() made.
 */
import { KweBrowser } from '#pravik/common/base/browser.ts';
import { isFocusLeft, listen, resolveElement, takesFocusBack } from '../core/dom.ts';
import { element, html, type Markup } from '../core/markup.ts';
import { NotificationCenter } from '../core/NotificationCenter.ts';
import { Common } from '../core/namespaces.ts';
import { Tooltip } from '../core/Tooltip.ts';
import { BaseView, type ControlOptions, getId, setHintAttributes } from './BaseView.ts';
import { breakCaption, captionMarkup, templateBtnCaption } from './captions.ts';
import type { DropdownKeyEvent } from './dropdownKeys.ts';
import { addDrawing, iconMarkup, setSymbol, symbolOf } from './icons.ts';
import { Keys } from './keys.ts';
import { MenuBase } from './menus/MenuBase.ts';
import { ToggleManager } from './ToggleManager.ts';
import { buildWhenSeen } from './unseenParts.ts';

/** One text, or those of the main part and of the arrow part of a split button. */
export type Hint = string | readonly [string, string];
/**
 * These are triggered only when options.signals lists them, while "click" and "toggle" need no
 * entry there.
 */
export type ButtonSignal = 'disabled' | 'icon:changed' | 'visible';

export interface ButtonOptions extends ControlOptions {
  id?: string;
  hint?: Hint;
  /** The text; "<br>" breaks it. */
  caption?: string;
  cls?: string;
  iconCls?: string;
  /**
   * With true the button is drawn with its arrow, but nothing is attached until setMenu() brings a
   * MenuBase.
   */
  menu?: MenuBase | boolean | null;
  split?: boolean;
  enableToggle?: boolean;
  /** The pressed button of a toggle group can be released by a press. */
  allowDepress?: boolean;
  toggleGroup?: string;
  pressed?: boolean;
  disabled?: boolean;
  visible?: boolean;
  template?: (button: Button) => Markup;
  style?: string;
  stopPropagation?: boolean;
  /** False: the icon does not follow the interface's scale. Later the scale that it follows. */
  scaling?: boolean | number;
  action?: string;
  value?: unknown;
  /**
   * True also makes the button focusable. When it is left out, takesFocusBack() decides each time
   * the menu closes.
   */
  takeFocusOnClose?: boolean;
  /**
   * The button takes the keyboard focus. Others leave it where it is when they are pressed: in the document. In windows,
   * Tab leads to these, too, unless they say that they don't.
   */
  canFocused?: boolean;
  /** One of several choices, or of several pages, is no switch. */
  role?: keyof typeof pressedStates;
  parentEl?: HTMLElement | string | null;
  /**
   * The disabled button gets the class but not the attribute, so the browser still sends it mouse
   * events; onClick() then ignores the clicks.
   */
  allowMouseEventsOnDisabled?: boolean;
  signals?: ButtonSignal[];
  /**
   * Only a split button uses it, as the width of both parts together, in pixels.
   */
  width?: number;
  /**
   * Counts only where Tab may stop at the button; elsewhere the elements get -1.
   */
  tabindex?: number;
  ariaLabel?: string;
  /** What the maker wants to find again in the button. */
  [custom: string]: unknown;
}

/** What tells of the pressed one. */
const pressedStates = { radio: 'aria-checked', tab: 'aria-selected' } as const;

/**
 * Both words must occur: "icon-top" alone does not make a button large.
 */
const isLarge = (cls: string): boolean => cls.includes('icon-top') && cls.includes('huge');

/**
 * Gives one of three shapes: a group of two buttons, a group of one, or a bare button.
 * getButtonElements() relies on the buttons being the root or its direct children, with the main
 * part first, so a template from the options has to keep to that as well.
 */
function buttonTemplate(button: Button): Markup {
  const { id, cls, style, split, options } = button;
  const hasMenu = Boolean(button.menu);
  const icon = iconMarkup(button.iconCls);
  const caption = Boolean(button.caption) && html`<span class="caption">${button.captionMarkup()}</span>`;
  // The caption of a large button holds the arrow itself.
  const arrow = !(isLarge(cls) && caption) && html`<i class="caret" aria-hidden="true"></i>`;
  const classes = `btn ${cls}${options.canFocused ? ' canfocused' : ''}`;
  const toggle = (content: Markup): Markup =>
    html`<button type="button" class="${classes} dropdown-toggle" data-toggle="dropdown" aria-haspopup="menu" aria-expanded="false">${content}</button>`;
  const group = (kind: string, content: Markup): Markup =>
    html`<div id="${id}" class="btn-group ${kind} ${cls}" style="${style}">${content}</div>`;
  if (split) {
    // A large split button has its icon in the main part and the caption with the arrow in the
    // part that opens the menu. A small one has icon and caption in the main part and the arrow
    // alone in the other.
    const [above, below] = isLarge(cls) ? [icon, html`${caption}${arrow}`] : [html`${icon}${caption}`, html`${arrow}`];
    return group('split', html`<button type="button" class="${classes}">${above}</button>${toggle(below)}`);
  }
  // Without a split the whole button opens the menu. The group around it is where attachMenu()
  // puts the menu.
  if (hasMenu) return group('', toggle(html`${icon}${caption}${arrow}`));
  return html`<button type="button" id="${id}" class="${classes}" style="${style}">${icon}${caption}</button>`;
}

export class Button extends BaseView<ButtonOptions> {
  readonly id: string;
  hint: Hint;
  caption: string;
  readonly cls: string;
  /**
   * Class names parted by spaces. setIconCls() takes these off the picture before it puts new ones
   * on, so they must match what is shown.
   */
  iconCls: string;
  menu: MenuBase | boolean | null;
  readonly split: boolean;
  readonly enableToggle: boolean;
  readonly allowDepress: boolean;
  readonly toggleGroup: string | undefined;
  pressed: boolean;
  disabled: boolean;
  visible: boolean;
  readonly template: (button: Button) => Markup;
  readonly style: string;
  readonly action: string;
  value: unknown;
  rendered = false;
  /** The control's own element: the button, or the group of a button that has a menu. */
  cmpEl!: HTMLElement;
  btnEl!: HTMLButtonElement;
  /**
   * Stays null unless the button is split; then the one in btnEl opens the menu, if there is one.
   */
  btnMenuEl: HTMLButtonElement | null = null;
  /**
   * While this is undefined, setDisabled() leaves the tab order alone. Otherwise it keeps the
   * value to put back when the button is enabled again.
   */
  tabindex: string | undefined;

  constructor(options: ButtonOptions = {}) {
    super(options);
    this.id = options.id ?? getId();
    this.hint = options.hint ?? '';
    this.caption = options.caption ?? '';
    this.cls = options.cls ?? '';
    this.iconCls = options.iconCls ?? '';
    // Put into iconCls itself, so that the template draws it; setIconCls() has to add it again for
    // a new icon.
    if (options.scaling === false && this.iconCls) this.iconCls += ' scaling-off';
    this.menu = options.menu ?? null;
    this.split = Boolean(options.split);
    this.enableToggle = Boolean(options.enableToggle);
    this.allowDepress = options.allowDepress ?? true;
    this.toggleGroup = options.toggleGroup;
    this.pressed = Boolean(options.pressed);
    this.disabled = Boolean(options.disabled);
    this.visible = options.visible ?? true;
    this.template = options.template ?? buttonTemplate;
    this.style = options.style ?? '';
    this.action = options.action ?? '';
    this.value = options.value;
    // Overrides even a canFocused of false, as a button that gets the focus back must be able to
    // hold it.
    if (options.takeFocusOnClose) options.canFocused = true;
    // Only for a plain Button. The fields of a derived class are set after super() returns, so
    // rendering here would run its render() too early.
    if (new.target === Button) this.renderIntoOptions();
  }

  /** Renders when the options say where, as soon as it can be seen. The constructor of each derived class ends with this. */
  protected renderIntoOptions(): void {
    // "el" goes before "parentEl". With neither, the owner has to call render().
    const parent = resolveElement(this.options.el ?? this.options.parentEl);
    // The building can come after the constructor has returned, so cmpEl and btnEl may be missing
    // as long as "rendered" is false.
    if (parent) buildWhenSeen(parent, () => this.render(parent));
  }

  private get isLarge(): boolean {
    return isLarge(this.cls);
  }

  /**
   * The template and showCaption() both use this, so a later caption gets the same form, with its
   * arrow, as the first.
   */
  captionMarkup(): Markup {
    return this.isLarge && (this.menu || this.split) ? templateBtnCaption(this.caption) : captionMarkup(this.caption);
  }

  /**
   * Works once: a second call returns at once, even with another parent. Without a parent the
   * button goes into the view's present element.
   */
  render(parentEl?: HTMLElement | string | null): this {
    if (this.rendered) return this;
    const parent = resolveElement(parentEl) ?? this.el;
    // Must come before the template, which reads the caption. When no breaks are found, the
    // caption stays as it was.
    if (this.isLarge && this.caption) this.caption = this.getCaptionWithBreaks(this.caption) || this.caption;
    this.cmpEl = element(this.template(this));
    parent.append(this.cmpEl);
    this.setElement(this.cmpEl);
    const [main, arrow] = this.getButtonElements();
    this.btnEl = main as HTMLButtonElement;
    this.btnMenuEl = this.split ? ((arrow as HTMLButtonElement | undefined) ?? null) : null;
    // Set before the rest is wired, because updateHint() and setDisabled() only store their values
    // while it is false.
    this.rendered = true;

    const { options } = this;
    setHintAttributes(this.btnEl, options);
    if (this.btnMenuEl) setHintAttributes(this.btnMenuEl, { ...options, dataHintTitle: '' });
    // A canFocused that is given decides, whether true or false. Without it, a button inside a
    // ".kwe-window" is a stop for Tab and one in a toolbar is not.
    const isStop = options.canFocused ?? parent.closest('.kwe-window') !== null;
    for (const button of this.getButtonElements()) {
      button.tabIndex = isStop ? (options.tabindex ?? 0) : -1;
      // The document keeps the focus, and a phone its keyboard, while toolbar buttons are pressed.
      if (!options.canFocused) button.addEventListener('mousedown', (event) => event.preventDefault());
    }
    // Listens on the main part only, so a press on the arrow of a split button causes no "click"
    // of this control.
    listen(this.btnEl, 'click', undefined, (event: MouseEvent) => this.onClick(event));
    if (this.menu instanceof MenuBase) this.attachMenu(this.menu);
    if (options.role) this.btnEl.setAttribute('role', options.role);
    // A plain button gets no pressed state at all, so it is not announced as a switch.
    if (this.pressed || this.enableToggle) this.showPressed();
    if (options.ariaLabel) this.btnEl.setAttribute('aria-label', options.ariaLabel);
    // Comes after ariaLabel, so on a part without a caption the hint's text becomes the name.
    if (this.hint) this.updateHint(this.hint);
    if (!this.visible) this.cmpEl.classList.add('hidden');
    if (this.disabled) {
      // setDisabled() returns early when nothing changes. Starting from false makes it put the
      // classes and attributes on the new elements.
      this.disabled = false;
      this.setDisabled(true);
    }
    this.followScale();
    NotificationCenter.on('uitheme:changed', this.onThemeChanged, this);
    ToggleManager.register(this);
    return this;
  }

  /**
   * Looks at direct children only, because the menu is rendered into the same group and its own
   * buttons must not count.
   */
  private getButtonElements(): HTMLElement[] {
    return this.cmpEl.matches('button')
      ? [this.cmpEl]
      : [...this.cmpEl.querySelectorAll<HTMLElement>(':scope > button')];
  }

  private followScale(): void {
    if (this.options.scaling === false) return;
    this.cmpEl.setAttribute('ratio', 'ratio');
    this.cmpEl.addEventListener('app:scaling', (event) =>
      this.applyScaling((event as CustomEvent<{ ratio: number }>).detail.ratio),
    );
    // The event tells of later changes only, so the ratio of the moment is applied here.
    const ratio = Common.UI.Scaling?.currentRatio();
    if (ratio) this.applyScaling(ratio);
  }

  /**
   * The state changes before "click" is triggered, so those who listen already see the new value
   * of "pressed".
   */
  private onClick(event: MouseEvent): void {
    if (this.disabled) return;
    // With a toggleGroup, "pressed" true and allowDepress false, a click leaves the button
    // pressed. "click" is still triggered, but "toggle" is not.
    const isHeld = this.toggleGroup && this.pressed && !this.allowDepress;
    if (this.enableToggle && !isHeld) this.toggle(!this.pressed);
    if (this.options.stopPropagation) event.stopPropagation();
    this.trigger('click', this, event);
  }

  /**
   * Triggers "toggle" even when the state stays the same, unless "suppress" is set. Before
   * rendering only the field changes, and render() shows it later.
   */
  toggle(state = !this.pressed, suppress?: boolean): void {
    this.pressed = Boolean(state);
    if (this.rendered) this.showPressed();
    if (!suppress) this.trigger('toggle', this, this.pressed);
  }

  private showPressed(): void {
    this.btnEl.classList.toggle('active', this.pressed);
    const { role } = this.options;
    this.btnEl.setAttribute(role ? pressedStates[role] : 'aria-pressed', String(this.pressed));
  }

  isActive(): boolean {
    return this.pressed;
  }

  focus(): void {
    // Does nothing before rendering.
    this.btnEl?.focus({ preventScroll: true });
  }

  getCaptionWithBreaks(caption: string): string {
    return breakCaption(caption, Boolean(this.menu), this.split);
  }

  setCaption(caption: string): void {
    // Compares with the stored text, which in a large button may already hold breaks.
    if (caption === this.caption) return;
    // One that was never seen gets its lines when it is.
    const breaks = this.rendered && this.isLarge && Boolean(this.caption) && this.getCaptionWithBreaks(caption);
    this.caption = breaks || caption;
    if (this.rendered) this.showCaption();
  }

  /**
   * With an icon, an empty caption takes its span away and a new one makes it again. Without an
   * icon the text goes into the span or, if there is none, straight into the main part.
   */
  private showCaption(): void {
    const main = this.getButtonElements()[0]!;
    const hasIcon = main.querySelector('.icon') !== null;
    let part = this.cmpEl.querySelector('.caption');
    if (hasIcon && !this.caption) {
      part?.remove();
      return;
    }
    if (hasIcon && !part) {
      // The icon stays beside a caption that comes later.
      part = element(html`<span class="caption"></span>`);
      // Goes before the arrow; without an arrow insertBefore() gets null and appends.
      main.insertBefore(part, main.querySelector(':scope > .caret'));
    }
    (part ?? main).innerHTML = this.captionMarkup().text;
  }

  isDisabled(): boolean {
    return this.disabled;
  }

  setDisabled(disabled: boolean): void {
    if (!this.rendered) {
      this.disabled = disabled;
      return;
    }
    // Once rendered, only true itself disables; any other value enables.
    const state = disabled === true;
    if (this.disabled === state) return;
    this.disabled = state;
    // In a plain button cmpEl is also the only button element; the set keeps it from being handled
    // twice.
    for (const part of new Set([this.cmpEl, ...this.getButtonElements()])) {
      part.classList.toggle('disabled', state);
      if (!this.options.allowMouseEventsOnDisabled) part.toggleAttribute('disabled', state);
    }
    this.showHintState();
    // Closes after the running code has ended. hideMenu() looks at the menu again, as it may have
    // been replaced by then.
    if (state && this.menu instanceof MenuBase && this.menu.isVisible()) setTimeout(() => this.hideMenu(), 1);
    if (this.options.signals?.includes('disabled')) this.trigger('disabled', this, state);
    // Disabling stores the present tabindex, say "0", and writes "-1"; enabling writes the "0"
    // back. In a split button the group is the stop.
    const stop = this.split ? this.cmpEl : this.btnEl;
    if (this.tabindex !== undefined) {
      if (state) this.tabindex = stop.getAttribute('tabindex') ?? '0';
      stop.setAttribute('tabindex', state ? '-1' : this.tabindex);
    }
  }

  private hideMenu(): void {
    if (this.menu instanceof MenuBase) this.menu.hide();
  }

  /**
   * Takes any value by its truth. The signal "visible" is sent at each call, also when nothing
   * changed.
   */
  override setVisible(visible: unknown): void {
    this.visible = Boolean(visible);
    this.hidden = !visible;
    if (this.rendered) this.cmpEl.classList.toggle('hidden', !visible);
    if (this.options.signals?.includes('visible')) this.trigger('visible', this, this.visible);
  }

  override show(): void {
    this.setVisible(true);
  }

  override hide(): void {
    this.setVisible(false);
  }

  setIconCls(cls: string): void {
    // Read before iconCls is replaced. The filter drops empty parts, since classList throws on an
    // empty name.
    const old = this.iconCls.split(/\s+/).filter(Boolean);
    this.iconCls = cls;
    if (!this.rendered) return;
    setSymbol(this.cmpEl, symbolOf(cls) ?? '');
    const picture = this.cmpEl.querySelector('i.icon');
    if (cls.includes('svgicon') || !picture) return;
    // Old names go first, so a name that is in both lists ends up on the picture.
    picture.classList.remove(...old);
    picture.classList.add(...cls.split(/\s+/).filter(Boolean));
    // The constructor's "scaling-off" was among the old names just removed, so it is put back
    // here.
    picture.classList.toggle('scaling-off', this.options.scaling === false);
  }

  /**
   * Swaps one class and keeps the others: with "big btn-a", curr "btn-a" and next "btn-b", iconCls
   * becomes "big" and then "big btn-b". Each must be a single name, as classList throws on spaces.
   * Works before rendering too, on the field alone.
   */
  changeIcon(opts: { curr?: string; next?: string }): void {
    const { curr, next } = opts;
    if (!curr && !next) return;
    const picture = this.cmpEl?.querySelector('i.icon');
    if (curr) {
      picture?.classList.remove(curr);
      this.iconCls = this.iconCls.replace(curr, '').trim();
    }
    if (next) {
      picture?.classList.add(next);
      if (!this.iconCls.includes(next)) this.iconCls += ` ${next}`;
      if (this.rendered) setSymbol(this.cmpEl, next);
    }
    if (this.options.signals?.includes('icon:changed')) this.trigger('icon:changed', this, opts);
  }

  updateHint(hint: Hint): void {
    this.options.hint = hint;
    this.hint = hint;
    if (!this.rendered) return;
    // The tips have to exist before showHintState() can fit them to the disabled state.
    this.createHint(hint);
    this.showHintState();
    const label = typeof hint === 'string' ? hint : hint[0];
    // The part with the caption has its name.
    const parts = this.getButtonElements().filter((part) => !part.querySelector('.caption'));
    for (const part of parts) part.setAttribute('aria-label', label);
  }

  createHint(hint: Hint): void {
    // One text serves both parts of a split button: "Paste" gives "Paste" twice. Without a split
    // the second is empty and not used, since there is no arrow part.
    const [main, arrow = ''] = typeof hint === 'string' ? [hint, this.split ? hint : ''] : hint;
    new Tooltip(this.btnEl, { title: main });
    if (this.btnMenuEl) new Tooltip(this.btnMenuEl, { title: arrow });
  }

  private showHintState(): void {
    for (const part of [this.btnEl, this.btnMenuEl]) {
      const tip = part && Tooltip.of(part);
      if (!tip) continue;
      if (this.disabled) tip.hide();
      // That engine forgets to end the tips of disabled buttons: there they stay on.
      if (!KweBrowser.isMozilla) tip.enabled = !this.disabled;
    }
  }

  /**
   * Read from the group's class at each call; no field keeps it.
   */
  isMenuOpen(): boolean {
    return Boolean(this.rendered && this.cmpEl.classList.contains('open'));
  }

  /**
   * The markup is not made again. A button that gets its menu after rendering needs "menu: true"
   * or "split" from the start to have its arrow.
   */
  setMenu(menu: MenuBase): void {
    this.menu = menu;
    this.options.menu = menu;
    if (this.rendered) this.attachMenu(menu);
  }

  private attachMenu(menu: MenuBase): void {
    // Comes first, since attachKeyEvents() does nothing for a menu that is not rendered.
    menu.render(this.cmpEl);
    this.attachKeyEvents();
    this.trigger('menu:created', this);
  }

  /**
   * Adds new handlers to the menu at each call, so it should run once for a menu.
   */
  attachKeyEvents(): void {
    const { menu } = this;
    if (!(menu instanceof MenuBase) || !menu.rendered || !this.cmpEl) return;
    const toggle = this.btnMenuEl ?? this.btnEl;
    if (!this.split) for (const part of this.getButtonElements()) part.classList.add('move-focus');
    menu.on('keydown:before', (_menu: MenuBase, event: DropdownKeyEvent) => {
      // Down and Space open a closed menu through a click on its toggle. While it is open they are
      // left to the menu.
      if ((event.keyCode !== Keys.DOWN && event.keyCode !== Keys.SPACE) || this.isMenuOpen()) return;
      toggle.click();
      event.preventDefault();
    });
    menu.on('hide:after', () => {
      const { takeFocusOnClose = takesFocusBack(this.cmpEl, false) } = this.options;
      // The focus is fetched only if isFocusLeft() agrees, so that closing the menu does not take
      // it from where the user has gone.
      if (takeFocusOnClose && isFocusLeft(this.cmpEl)) toggle.focus({ preventScroll: true });
    });
  }

  applyScaling(ratio: number): void {
    // options.scaling serves as the memory of the last ratio, which makes a repeated event cost
    // nothing.
    if (this.options.scaling === ratio) return;
    this.options.scaling = ratio;
    const button = this.getButtonElements()[0]!;
    const picture = button.querySelector('i.icon');
    if (ratio > 2 && (picture || this.iconCls)) addDrawing(button, this.iconCls || picture!.className);
    const drawing = button.querySelector('svg.icon');
    // Above 2 a drawing is added. Back at 2 or below, a button that has only the drawing gets a
    // picture made from iconCls after it.
    if (ratio <= 2 && !picture && drawing) {
      drawing.after(element(html`<i class="icon ${this.iconCls}" aria-hidden="true">&nbsp;</i>`));
    }
  }

  onThemeChanged(): void {
    if (!this.rendered) return;
    const { width = 0 } = this.options;
    if (width > 0) {
      const arrow = this.cmpEl.querySelector<HTMLElement>('[data-toggle^="dropdown"]');
      // The arrow is measured anew: with a width of 120 and an arrow of 20, the main part gets
      // 100px.
      if (this.split && arrow) this.btnEl.style.width = `${width - arrow.offsetWidth}px`;
    } else if (this.isLarge && this.caption) {
      this.showCaption();
    }
  }

  override remove(): void {
    // Takes the same function and context as in render(), or the removed button would still be
    // called at each change of theme.
    NotificationCenter.off('uitheme:changed', this.onThemeChanged, this);
    ToggleManager.unregister(this);
    if (this.menu instanceof MenuBase) this.menu.discard();
    super.remove();
  }
}
