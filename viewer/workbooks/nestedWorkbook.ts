import { ExitCode } from '#converter/module.ts';
import { editorFormats } from '#pravik/common/base/codes/fileFormats.ts';
import { isSameBytes } from '#pravik/common/base/memory/isSameBytes.ts';
import { ownBytes } from '../bytes.ts';
import { conversionFailure, convertSafely } from '../conversion.ts';
import { fileTurn } from '../converter.ts';
import { errorText } from '../errors.ts';
import { giveKeysTo, leaveEditor, showNote } from '../notes.ts';
import { StageEditor } from '../StageEditor.ts';
import { log, type NestedEditing, open } from '../state.ts';

// A workbook within a document is edited in an editor of its own, over that of the document.

/** Makes a workbook of another form, by the endings of the two names. */
export async function convertWorkbook(input: string, data: Uint8Array, to: string): Promise<Uint8Array<ArrayBuffer>> {
  const isOpening = to === 'editor.bin';
  const {
    exitCode,
    output,
    log: lines,
  } = await fileTurn((converter) =>
    convertSafely(converter, {
      name: input,
      data: ownBytes(data),
      to,
      ...(isOpening && { formatTo: editorFormats.cell, prepare: { fonts: false, hasUserFonts: false } }),
      restore: { hasAliases: false },
      signal: open.work.signal,
    }),
  );
  if (exitCode !== ExitCode.success || !output) throw conversionFailure(exitCode, 'xlsx', lines);
  return output;
}

/** A window over the document, with the editor of a workbook in it. */
export interface NestedWorkbook<Api, Result> {
  /** The name of the element, and of the note that says what went wrong. */
  readonly id: string;
  readonly title: string;
  readonly file: string;
  readonly failure: string;
  /** The workbook as editors read it; null where there is nothing to edit. */
  open(): Promise<Uint8Array<ArrayBuffer> | null>;
  /** The workbook is shown; `bar` has room for buttons. */
  start?(api: Api, bar: HTMLElement): void;
  /** The same as it is by now in the document, which others may edit; null where it is as it was. */
  openNow(): Promise<Uint8Array<ArrayBuffer> | null>;
  /**
   * What the person has made of it. `takeNews` brings what others have made of it meanwhile; without it, the person may go on,
   * or never come back.
   */
  read(api: Api, takeNews?: () => Promise<unknown>): Promise<Result>;
}

/** What the editor of every such workbook can do. */
interface NestedApi {
  kwe_finishTyping(): void;
  kwe_takeOthersCells(before: Uint8Array, now: Uint8Array): string[];
}

/** What the person has made of it, with what others have made of it meanwhile. Nothing of theirs is lost without a word. */
async function readWithNews<Api extends object, Result>(
  api: Api & NestedApi,
  nested: NestedWorkbook<Api, Result>,
  opened: Uint8Array,
): Promise<Result> {
  const { id } = nested;
  let known = opened;
  const takeNews = async (): Promise<boolean> => {
    const now = await nested.openNow();
    if (!now || isSameBytes(now, known)) return false;
    const kept = api.kwe_takeOthersCells(known, now);
    known = now;
    if (kept.length)
      showNote(
        `${id}-kept`,
        `Somebody else has changed these cells at the same time. Yours have stayed; what was written there otherwise stands in brackets: ${kept.join(', ')}`,
      );
    return true;
  };
  let result = await nested.read(api, takeNews);
  // They go on while it becomes a file.
  while (await takeNews()) result = await nested.read(api, takeNews);
  return result;
}

export function addButton(bar: HTMLElement, caption: string, run: () => void): HTMLButtonElement {
  const button = document.createElement('button');
  button.type = 'button';
  button.textContent = caption;
  button.addEventListener('click', run);
  bar.append(button);
  return button;
}

function makeWindow({ id, title }: NestedWorkbook<never, unknown>) {
  const element = document.createElement('section');
  element.id = id;
  element.className = 'nested-workbook';
  element.setAttribute('role', 'dialog');
  element.setAttribute('aria-label', title);
  const bar = document.createElement('header');
  const heading = document.createElement('h2');
  heading.textContent = title;
  const tools = document.createElement('span');
  bar.append(heading, tools);
  const stage = document.createElement('div');
  stage.id = `${id}-stage`;
  element.append(bar, stage);
  let end = (_isDone: boolean): void => undefined;
  const answer = new Promise<boolean>((resolve) => {
    end = resolve;
  });
  addButton(bar, 'Cancel', () => end(false));
  addButton(bar, 'Done', () => end(true));
  open.work.signal.addEventListener('abort', () => end(false));
  document.body.append(element);
  return { element, tools, stage, answer, end };
}

/** Who has no pointer goes from the cells to the buttons above them, and back. */
function joinByKeys(element: HTMLElement, cells: Window): void {
  const bar = element.querySelector('header')!;
  cells.addEventListener('keydown', (event) => leaveEditor(event, bar.querySelector('button')), true);
  bar.addEventListener('keydown', ({ key }) => {
    if (key === 'Escape' || key === 'F6') giveKeysTo(cells);
  });
}

/** Lets the person edit a workbook; null when they leave it as it was. */
export async function editNestedWorkbook<Api extends object, Result>(
  nested: NestedWorkbook<Api, Result>,
): Promise<Result | null> {
  if (open.nested) return null;
  const { element, tools, stage, answer, end } = makeWindow(nested);
  let read = async (): Promise<Result | null> => null;
  const editing: NestedEditing = {
    finish() {
      end(true);
      return { name: nested.file, isOtherFormat: false };
    },
    read: () => read(),
  };
  open.nested = editing;
  let editor: StageEditor | undefined;
  let url = '';
  try {
    const workbook = await nested.open();
    if (!workbook) return null;
    url = URL.createObjectURL(new Blob([workbook]));
    editor = new StageEditor('cell', {}, undefined, stage);
    const opening = editor.open({ binUrl: url, name: nested.file, ext: 'xlsx' }).then(() => true);
    // Who is done before the workbook is there has changed nothing.
    if (!(await Promise.race([opening, answer.then(() => false)]))) return null;
    const cells = editor.editor.frame?.contentWindow;
    if (cells) joinByKeys(element, cells);
    const api = (cells as { editor?: Api & NestedApi } | null | undefined)?.editor;
    if (api) {
      nested.start?.(api, tools);
      read = () => {
        api.kwe_finishTyping();
        return nested.read(api);
      };
    }
    return (await answer) && api ? await readWithNews(api, nested, workbook) : null;
  } catch (error) {
    log(`${nested.file}: ${errorText(error)}`);
    showNote(nested.id, `${nested.failure} ${errorText(error)}`);
    return null;
  } finally {
    if (open.nested === editing) open.nested = null;
    editor?.remove();
    element.remove();
    URL.revokeObjectURL(url);
  }
}
