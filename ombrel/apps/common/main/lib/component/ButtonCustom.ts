/*
 * Shows a picture as a button's icon, with one address for the normal state and, if given, one for
 * the active state. render() lets the base class build the button and then watches its class and
 * the pointer; #check() changes the picture only when the state really differs. A change of theme
 * or scale asks getIcons() for new addresses. remove() ends the observer and the handlers outside
 * the button.
 */
import { htmlEncode } from '../core/markup.ts';
import { NotificationCenter } from '../core/NotificationCenter.ts';
import { Button, type ButtonOptions } from './Button.ts';

/** The addresses of a plug-in's icon, by the state of its button. */
export interface StateIcons {
  normal: string;
  active?: string;
}

export interface ButtonCustomOptions extends ButtonOptions {
  customAttributes?: Record<string, string>;
  /** The icons for the theme and the pixel ratio of the moment. */
  getIcons?: () => StateIcons | undefined;
}

/** A button whose icon is a picture that follows the theme and the pressed state. */
export class ButtonCustom extends Button {
  declare options: ButtonCustomOptions;
  icons: StateIcons | undefined;
  #isActive = false;
  #observer: MutationObserver | undefined;

  constructor(options: ButtonCustomOptions = {}) {
    super(options);
    if (new.target === ButtonCustom) this.renderIntoOptions();
  }

  override render(parentEl?: HTMLElement | string | null): this {
    if (this.rendered) return this;
    super.render(parentEl);
    // The "active" class can change without a click, through toggle(), so the class itself is
    // watched.
    this.#observer = new MutationObserver(this.#check);
    this.#observer.observe(this.btnEl, { attributeFilter: ['class'] });
    this.btnEl.addEventListener('pointerdown', this.#check);
    // On the document, because the pointer may be released beside the button.
    document.addEventListener('pointerup', this.#check);
    for (const [name, value] of Object.entries(this.options.customAttributes ?? {})) {
      this.cmpEl.setAttribute(htmlEncode(name), htmlEncode(value));
    }
    this.cmpEl.addEventListener('app:scaling', () => this.updateIcons());
    NotificationCenter.on('uitheme:changed', this.updateIcons, this);
    this.updateIcons();
    return this;
  }

  /**
   * An arrow function in a field, so that remove() can hand over the very function that was added.
   */
  readonly #check = (): void => {
    const isActive = this.btnEl.classList.contains('active') || this.btnEl.matches(':active');
    if (isActive === this.#isActive) return;
    this.#isActive = isActive;
    this.updateIcon();
  };

  updateIcon(): void {
    const picture = this.cmpEl.querySelector<HTMLElement>('i.icon');
    if (!picture || !this.icons) return;
    const { normal, active = normal } = this.icons;
    picture.classList.add('icon-picture');
    // JSON.stringify() puts the address in quotes, so spaces or brackets in it do not end the
    // url().
    picture.style.backgroundImage = `url(${JSON.stringify(this.#isActive ? active : normal)})`;
  }

  updateIcons(): void {
    this.icons = this.options.getIcons?.();
    this.updateIcon();
  }

  override remove(): void {
    this.#observer?.disconnect();
    document.removeEventListener('pointerup', this.#check);
    NotificationCenter.off('uitheme:changed', this.updateIcons, this);
    super.remove();
  }
}
