import { convert } from './conversion.ts';
import { editorApi } from './editor-frame.ts';
import { errorText, isCancelled } from './errors.ts';
import { emit, hasHost } from './host.ts';
import { showNote } from './notes.ts';
import { savedFile } from './saving.ts';
import { log, open } from './state.ts';

/** Gives the host the document as it is filled in now, with what its forms hold. */
export async function submitForm(values: unknown): Promise<void> {
  const { doc } = open;
  if (!doc || !hasHost()) return;
  const { name } = savedFile(doc);
  try {
    await convert(
      { to: `output.${name.slice(name.lastIndexOf('.') + 1)}` },
      ({ bytes }) => emit('submit', { name, bytes, values }, [bytes.buffer]),
      'The file is being made…',
    );
  } catch (error) {
    if (isCancelled(error)) return;
    log(`not sent: ${errorText(error)}`);
    showNote('not-sent', 'The document could not be sent.');
  }
}

/** The forms of the open document, which it has as soon as it is there. */
function formsEngine(): NonNullable<ReturnType<typeof editorApi>> {
  const api = open.doc && editorApi();
  if (!api?.GetAllFormsData) throw new Error('no document with forms is open');
  return api;
}

export const formValues = (): unknown => formsEngine().GetAllFormsData!();

export async function setFormValues(values: unknown): Promise<boolean> {
  // Without a value, a form would be emptied.
  const isWhole = (one: { key?: unknown; value?: unknown } | null): boolean =>
    one?.key !== undefined && one.value !== undefined;
  if (!Array.isArray(values) || !values.every(isWhole))
    throw new Error('setFormValues needs a list of values, each with its key');
  return (await formsEngine().SetAllFormsData?.(values)) ?? false;
}
