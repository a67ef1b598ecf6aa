import { converterNotLoadedText, notLoadedText } from './errors.ts';
import { inOwnWords } from './ownWords.ts';
import { embedded, type Phase } from './state.ts';

// The page's own face, above the stage: the invitation to choose a file, what happens with it, and what went wrong.

const element = <T extends HTMLElement>(id: string): T => document.getElementById(id) as T;

const progressTexts: Partial<Record<Phase, string>> = {
  repairing: 'Reading the file…',
  converting: 'Converting the document…',
  loading: 'Opening the editor…',
};

/** What a person can do about a file that does not open. */
function adviceOn(failure: string): string {
  if (/^The file is (damaged|empty)/.test(failure)) return 'Please try another copy of it.';
  if ([notLoadedText, converterNotLoadedText].includes(failure)) return 'Please try again with a better connection.';
  if (/\.(zip|rar|7z)\b/.test(failure)) return 'Please unpack it first, and open the documents in it.';
  return failure.includes('This version cannot open')
    ? 'Please open it in another app, or ask for a .docx, .xlsx, .pptx or .pdf file.'
    : '';
}

type View = 'early' | 'choose' | 'progress' | 'failure';

function show(view: View, title = '', text = ''): void {
  const picker = element('picker');
  // A host chooses the files itself.
  picker.classList.toggle('embedded', embedded);
  picker.dataset['view'] = view;
  picker.hidden = false;
  element('notice-title').textContent = title;
  element('notice-text').textContent = inOwnWords(text);
  element('notice-advice').textContent = inOwnWords(view === 'failure' ? adviceOn(text) : '');
  for (const part of picker.querySelectorAll('button, label')) part.textContent = inOwnWords(part.textContent ?? '');
  const progress = picker.querySelector('.progress')!;
  progress.ariaLabel = inOwnWords(progress.ariaLabel ?? '');
}

export const showProgress = (name: string, phase: Phase): void => {
  const text = progressTexts[phase];
  if (text) show('progress', name, text);
};

/** The document opens by itself later, unless the person does not want to wait. */
export const showNoConnection = (name = ''): void =>
  show(name ? 'progress' : 'failure', name, 'There is no connection. The document opens as soon as there is one.');

export const showFailure = (name: string, text: string): void => show('failure', name, text);

export function hideNotice(): void {
  element('picker').hidden = true;
}

/** Invites the person to choose a file. */
export const showStart = (): void => show('choose');

/** The page cannot open anything yet. */
export const showEarly = (): void => show('early', '', progressTexts.loading);

/** Calls back when the person does not want to wait any longer. */
export const onCancel = (cancel: () => void): void => element('cancel').addEventListener('click', cancel);

/** Opens the system's own dialog for files. */
export const chooseFile = (): void => element<HTMLInputElement>('file').click();

/** Lets a person choose or drop a file, where no host does it for them. */
export function startPicker(openFile: (file: File) => void): void {
  if (embedded) return;
  const picker = element('picker');
  const input = element<HTMLInputElement>('file');
  input.addEventListener('change', () => {
    const [file] = input.files ?? [];
    // The same file can be chosen again after a failure.
    input.value = '';
    if (file) openFile(file);
  });
  const mark = (isOver: boolean): void => {
    picker.toggleAttribute('data-over', isOver);
  };
  // Dropped anywhere else, the browser would leave the page for the file.
  window.addEventListener('dragover', (event) => {
    event.preventDefault();
    mark(true);
  });
  window.addEventListener('dragleave', (event) => {
    if (!event.relatedTarget) mark(false);
  });
  window.addEventListener('drop', (event) => {
    event.preventDefault();
    mark(false);
    const [file] = event.dataTransfer?.files ?? [];
    if (file) openFile(file);
  });
}
