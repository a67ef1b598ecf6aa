import { element, html } from '../core/markup.ts';
import { texts } from '../util/Locale.ts';
import { warning } from './messageBoxes.ts';

const t = texts('Common.UI.LoadPart', {
  textNotLoaded:
    'This part of the editor could not be loaded. Please check the connection and try again. The document is not affected.',
});

/** Loads what a person has asked for. If it cannot be had they are told, and their next attempt asks for it again. */
export async function loadPart<Part>(load: () => Promise<Part>): Promise<Part | null> {
  try {
    return await load();
  } catch (error) {
    console.error(error);
    warning({ msg: t.textNotLoaded });
    return null;
  }
}

const inputs = ['keydown', 'beforeinput', 'paste', 'cut', 'drop'] as const;

/**
 * Loads a dialog, which is about what is selected now: until it is there, the page takes neither clicks nor keys that could
 * change that.
 */
export async function loadDialog<Part>(load: () => Promise<Part>): Promise<Part | null> {
  const shield = element(html`<div style="position: fixed; inset: 0; z-index: 10000; cursor: progress"></div>`);
  const ignore = (event: Event): void => {
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  for (const type of inputs) window.addEventListener(type, ignore, true);
  document.body.append(shield);
  try {
    return await loadPart(load);
  } finally {
    shield.remove();
    for (const type of inputs) window.removeEventListener(type, ignore, true);
  }
}
