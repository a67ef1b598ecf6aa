import { inputMethodKey } from '#pravik/common/view/input/keyboardElements.ts';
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

const modifiers: readonly string[] = ['Shift', 'Control', 'Alt', 'AltGraph', 'Meta'];

function focusedField(): HTMLInputElement | HTMLTextAreaElement | null {
  const { activeElement: field } = document;
  return field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement ? field : null;
}

/** Ctrl and Alt together are the key for the third sign of others. */
const isPlain = ({ ctrlKey, altKey, metaKey }: KeyboardEvent): boolean => ctrlKey === altKey && !metaKey;
const isLetter = (event: KeyboardEvent): boolean => isPlain(event) && [...event.key].length === 1;

/** Who knows a dialog types into its first field before it is there. Any other key ends that: nobody sees what it would do. */
class EarlyText {
  private readonly letters: string[] = [];
  private isOver = false;
  private lastKey = '';
  private readonly fieldBefore = document.activeElement;

  take(event: KeyboardEvent): void {
    const { key, repeat } = event;
    // The key that asks for the dialog may still be down.
    if (this.isOver || modifiers.includes(key) || (repeat && this.lastKey !== key)) return;
    this.lastKey = key;
    if (isLetter(event)) this.letters.push(key);
    else if (isPlain(event) && key === 'Backspace' && this.letters.length > 0) this.letters.pop();
    else this.isOver = true;
  }

  /** Types it once the dialog is open. A letter that comes right before that goes behind the others. */
  giveSoon(): void {
    if (!this.letters.length) return;
    const join = (event: KeyboardEvent): void => {
      if (this.isOver || !isLetter(event)) return;
      event.preventDefault();
      event.stopImmediatePropagation();
      this.take(event);
    };
    window.addEventListener('keydown', join, true);
    setTimeout(() => {
      window.removeEventListener('keydown', join, true);
      this.give();
    });
  }

  /** The field where the dialog has put the cursor takes it as from a person: what is set by a script is no change. */
  private give(): void {
    const field = focusedField();
    if (field === this.fieldBefore || !field?.closest('.kwe-window')) return;
    document.execCommand('insertText', false, this.letters.join(''));
  }
}

/**
 * Loads a dialog, which is about what is selected now: until it is there, the page takes neither clicks nor keys that could
 * change that. Who does not want to wait for long goes on without it.
 */
export async function loadDialog<Part>(load: () => Promise<Part>): Promise<Part | null> {
  const shield = element(html`<div style="position: fixed; inset: 0; z-index: 10000; cursor: progress"></div>`);
  const early = new EarlyText();
  let giveUp!: (part: null) => void;
  const givenUp = new Promise<null>((resolve) => (giveUp = resolve));
  let closed: ReturnType<typeof focusedField> = null;
  const ignore = (event: Event): void => {
    event.preventDefault();
    event.stopImmediatePropagation();
    if (!(event instanceof KeyboardEvent)) return;
    if (event.key === 'Escape') giveUp(null);
    else early.take(event);
    // What is composed can't be refused key by key.
    const field = event.keyCode === inputMethodKey ? focusedField() : null;
    if (!field || field.readOnly) return;
    field.readOnly = true;
    closed = field;
  };
  const lower = (): void => {
    if (closed) closed.readOnly = false;
    closed = null;
    shield.remove();
    for (const type of inputs) window.removeEventListener(type, ignore, true);
  };
  for (const type of inputs) window.addEventListener(type, ignore, true);
  document.body.append(shield);
  let box: ReturnType<typeof info> | undefined;
  const timer = setTimeout(() => {
    lower();
    box = info({ msg: t.textLoading, buttons: ['cancel'], callback: () => giveUp(null) });
  }, patience);
  try {
    const part = await bring(() => Promise.race([load(), givenUp]));
    if (part) early.giveSoon();
    return part;
  } finally {
    clearTimeout(timer);
    box?.close();
    lower();
  }
}
