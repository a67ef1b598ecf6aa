// Asks for passwords in the viewer's own page: no editor, and nobody else's script, gets to see one.
import { inOwnWords } from '../ownWords.ts';

export interface PasswordQuestion {
  title: string;
  text: string;
  /** What the button says that goes on. */
  action: string;
  /** What the other one says. */
  refusal?: string;
  /** A new password is typed twice. */
  isNew?: boolean;
  /** Ends the question: nobody waits for its answer any more. */
  signal?: AbortSignal;
  /** Why a password is not taken; null for one that is. */
  check?(password: string): Promise<string | null>;
}

function make<Name extends keyof HTMLElementTagNameMap>(
  name: Name,
  properties: Partial<HTMLElementTagNameMap[Name]> = {},
  ...children: readonly Node[]
): HTMLElementTagNameMap[Name] {
  const element = Object.assign(document.createElement(name), properties);
  element.append(...children);
  return element;
}

const field = (caption: string): { label: HTMLElement; input: HTMLInputElement } => {
  // Browsers offer to keep what looks like a login.
  const input = make('input', { type: 'password', autocomplete: 'off', maxLength: 255, spellcheck: false });
  return {
    label: make('label', { className: 'field' }, make('span', { textContent: inOwnWords(caption) }), input),
    input,
  };
};

/** The password, or null when the person does not want to give one. */
export function askPassword(question: PasswordQuestion): Promise<string | null> {
  const { title, text, action, refusal = 'Cancel', isNew = false, signal, check } = question;
  const first = field('Password');
  const second = field('The password again');
  const fields = isNew ? [first, second] : [first];
  const shown = make('input', { type: 'checkbox' });
  const trouble = make('p', { className: 'trouble', role: 'alert' });
  const go = make('button', { type: 'submit', className: 'main', textContent: inOwnWords(action) });
  const cancel = make('button', { type: 'button', textContent: inOwnWords(refusal) });
  const form = make(
    'form',
    {},
    make('h2', { textContent: inOwnWords(title) }),
    make('p', { textContent: inOwnWords(text) }),
    ...fields.map(({ label }) => label),
    make('label', { className: 'shown' }, shown, make('span', { textContent: inOwnWords('Show what is typed') })),
    trouble,
    make('div', { className: 'buttons' }, cancel, go),
  );
  const dialog = make('dialog', { className: 'password', ariaLabel: inOwnWords(title) }, form);
  document.body.append(dialog);
  shown.addEventListener('change', () => {
    for (const { input } of fields) input.type = shown.checked ? 'text' : 'password';
  });
  const reject = (reason: string, { input }: { input: HTMLInputElement }): void => {
    trouble.textContent = inOwnWords(reason);
    input.focus();
    input.select();
  };
  // A keyboard that comes up must not cover where people type.
  const follow = (): void => document.activeElement?.closest('.field')?.scrollIntoView({ block: 'nearest' });
  window.addEventListener('resize', follow);
  return new Promise((resolve, fail) => {
    let answer: string | null = null;
    const stop = (): void => {
      fail(signal?.reason);
      dialog.close();
    };
    form.addEventListener('submit', async (event) => {
      event.preventDefault();
      const { value } = first.input;
      if (go.disabled) return;
      if (!value) return reject('Type a password.', first);
      if (isNew && value !== second.input.value) return reject('The two passwords differ.', second);
      trouble.textContent = '';
      go.disabled = true;
      try {
        const reason = (await check?.(value)) ?? null;
        if (reason !== null) return reject(reason, first);
        answer = value;
        dialog.close();
      } catch (error) {
        fail(error);
        dialog.close();
      } finally {
        go.disabled = false;
      }
    });
    cancel.addEventListener('click', () => dialog.close());
    dialog.addEventListener('close', () => {
      signal?.removeEventListener('abort', stop);
      window.removeEventListener('resize', follow);
      // Nothing that was typed stays in the page.
      dialog.remove();
      resolve(answer);
    });
    signal?.addEventListener('abort', stop);
    dialog.showModal();
    first.input.focus();
  });
}
