// One mask lies over the page while modal windows are open. It counts them, so that stacked windows share it.
import { element, html } from '../core/markup.ts';
import { Common } from '../core/namespaces.ts';

const fadeMs = 300;

let mask: HTMLElement | null = null;

/** A press where there is nothing leaves the focus in the field of a window. On a phone it puts the keyboard away. */
export function keepField(event: MouseEvent): void {
  if (!matchMedia('(pointer: coarse)').matches) event.preventDefault();
}

function getMask(): HTMLElement {
  if (!mask?.isConnected) {
    mask = element(html`<div class="modals-mask" counter="0" hidden></div>`);
    mask.addEventListener('mousedown', keepField);
    document.body.append(mask);
  }
  return mask;
}

const getCount = (): number => Number(mask?.getAttribute('counter') ?? 0);

export interface MaskOptions {
  animate?: boolean;
  transparentMask?: boolean;
}

const restingOpacity = ({ transparentMask }: MaskOptions): string =>
  transparentMask ? '0' : getComputedStyle(document.body).getPropertyValue('--modal-window-mask-opacity').trim();

export function raiseMask(options: MaskOptions): void {
  const shown = getMask();
  shown.setAttribute('counter', String(getCount() + 1));
  const wasHidden = shown.hidden;
  shown.hidden = false;
  shown.style.pointerEvents = '';
  if (options.animate !== false && wasHidden) {
    shown.style.opacity = '0';
    // Measured once, the mask has somewhere to fade in from.
    void shown.offsetWidth;
  }
  shown.style.opacity = restingOpacity(options);
}

/** A modal window is gone. The mask goes with the last one, or when nothing modal is seen below; the answer says so. */
export function lowerMask(options: MaskOptions, below: HTMLElement | null): boolean {
  const shown = getMask();
  shown.setAttribute('counter', String(getCount() - 1));
  below?.classList.remove('dethrone');
  const isToGo = !(below?.classList.contains('modal') && below.getClientRects().length > 0);
  const hide = (): void => {
    if (getCount() >= 1) return;
    shown.hidden = true;
    shown.setAttribute('counter', '0');
  };
  const isGone = isToGo && getCount() < 1;
  if (isToGo && options.animate === false) hide();
  else if (isToGo) {
    const opacity = restingOpacity(options);
    if (isGone) {
      shown.style.opacity = '0';
      // A click while the mask fades is meant for the page below.
      shown.style.pointerEvents = 'none';
    }
    setTimeout(() => {
      hide();
      if (getCount() < 1) shown.style.opacity = opacity;
    }, fadeMs);
  }
  return isGone;
}

declare module '../core/namespaces.ts' {
  interface CommonUtils {
    ModalWindow: typeof ModalWindow;
  }
}

export const ModalWindow = {
  /** Whether any modal window is open. */
  isVisible: (): boolean => getCount() > 0,
  /** Whether one is open in which people choose something, rather than read why a command was refused. */
  isAsking: (): boolean => document.querySelector('.kwe-window.modal:not([hidden], .telling)') !== null,
};

Common.Utils.ModalWindow = ModalWindow;
