import { element, html } from '../core/markup.ts';
import { texts } from '../util/Locale.ts';
import { info, warning } from './messageBoxes.ts';
import { LateNotice } from './quietNotice.ts';

const t = texts('Common.UI.LoadPart', {
  textNotLoaded:
    'This part of the editor could not be loaded. The document is not affected. Please check the connection and try again. If the editor was updated meanwhile, save the document, reload the page and open it again.',
  textLoading: 'This part of the editor is still on its way. The connection may be slow.',
});

const late = new LateNotice(() => t.textLoading);

export const tellNotLoaded = (): void => void warning({ msg: t.textNotLoaded });

/** Loads a part. If it cannot be had the person is told, and their next attempt asks for it again. */
async function bring<Part>(load: () => Promise<Part>): Promise<Part | null> {
  try {
    return await load();
  } catch (error) {
    console.error(error);
    tellNotLoaded();
    return null;
  }
}

/** Loads what a person has asked for, and says so when it takes long. They go on meanwhile. */
export async function loadPart<Part>(load: () => Promise<Part>): Promise<Part | null> {
  // What the editor itself begins with is not waited for.
  const isAsked = navigator.userActivation?.isActive ?? true;
  if (!isAsked) return bring(load);
  late.begin();
  try {
    return await bring(load);
  } finally {
    late.end();
  }
}

const inputs = ['keydown', 'beforeinput', 'paste', 'cut', 'drop'] as const;

/** Milliseconds after which a person may go on without it. */
const patience = 2000;

/**
 * Loads a dialog, which is about what is selected now: until it is there, the page takes neither clicks nor keys that could
 * change that. Who does not want to wait for long goes on without it.
 */
export async function loadDialog<Part>(load: () => Promise<Part>): Promise<Part | null> {
  const shield = element(html`<div style="position: fixed; inset: 0; z-index: 10000; cursor: progress"></div>`);
  const ignore = (event: Event): void => {
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  const lower = (): void => {
    shield.remove();
    for (const type of inputs) window.removeEventListener(type, ignore, true);
  };
  for (const type of inputs) window.addEventListener(type, ignore, true);
  document.body.append(shield);
  let box: ReturnType<typeof info> | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const givenUp = new Promise<null>((resolve) => {
    const ask = (): void => {
      lower();
      box = info({ msg: t.textLoading, buttons: ['cancel'], callback: () => resolve(null) });
    };
    timer = setTimeout(ask, patience);
  });
  try {
    return await bring(() => Promise.race([load(), givenUp]));
  } finally {
    clearTimeout(timer);
    box?.close();
    lower();
  }
}
