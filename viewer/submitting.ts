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
  // Presentations share the engine of texts, and have no forms.
  const api = open.doc?.docType === 'word' && editorApi();
  if (!api || !api.GetAllFormsData) throw new Error('no document with forms is open');
  return api;
}

export const formValues = (): unknown => formsEngine().GetAllFormsData!();

/** What a form of the open document is, as far as that says which values it takes. */
interface Form {
  readonly key: string;
  readonly type: string;
  readonly value?: unknown;
  readonly options?: readonly unknown[];
  readonly isLocked?: boolean;
  /** Several can be chosen: the value has a line for each. */
  readonly isMultiple?: boolean;
}
interface GivenValue {
  readonly key: string;
  readonly value: unknown;
  /** Forms of several kinds may have one key. */
  readonly type?: string;
}

const isMeant = ({ key, type }: GivenValue, form: Form): boolean =>
  form.key === key && (type === undefined || form.type === type);

/** The value as the form takes it. */
function valueFor(
  { key, type, value: old, options = [], isLocked, isMultiple }: Form,
  value: unknown,
): string | boolean {
  if (isLocked) throw new Error(`"${key}" is locked: nobody can change what it holds`);
  if (type === 'checkBox') {
    const isChecked = String(value) === 'true';
    if (isChecked || String(value) === 'false') return isChecked;
    throw new Error(`"${key}" is a check box: its value needs to be true or false`);
  }
  const text = typeof value === 'number' ? String(value) : value;
  if (typeof text !== 'string') throw new Error(`the value of "${key}" needs to be a text`);
  if (type === 'picture' && text !== old && !text.startsWith('data:image/'))
    throw new Error(`"${key}" is a picture: its value needs to be one, as a "data:" address`);
  if (text === '' || (type !== 'radio' && type !== 'dropDownList')) return text;
  const choices = options as readonly { value?: string; label: string }[];
  const nameOf = (one: (typeof choices)[number]): string => (type === 'radio' ? (one.value ?? '') : one.label);
  const choose = (wanted: string): string => {
    const chosen = choices.find((one) => one.value === wanted) ?? choices.find(({ label }) => label === wanted);
    if (!chosen) throw new Error(`"${key}" can only be ${choices.map((one) => `"${nameOf(one)}"`).join(', ')}`);
    return nameOf(chosen);
  };
  return isMultiple ? text.split('\n').map(choose).join('\n') : choose(text);
}

interface Filled {
  isFilled: boolean;
  /** The keys that no form of the document has. */
  unknown: string[];
}

export async function setFormValues(values: unknown): Promise<Filled> {
  // Without a value, a form would be emptied.
  const isWhole = (one: Partial<GivenValue> | null): boolean =>
    typeof one?.key === 'string' && one.value !== undefined && one.value !== null;
  if (!Array.isArray(values) || !values.every(isWhole))
    throw new Error('setFormValues needs a list of values, each with its key');
  const unknown: string[] = [];
  const forms = formValues() as Form[];
  const fitting = (values as GivenValue[]).flatMap((one) => {
    const form = forms.find((each) => isMeant(one, each));
    if (form) return { ...one, value: valueFor(form, one.value) };
    unknown.push(one.key);
    return [];
  });
  // It throws where a form does not take its value.
  return { isFilled: (await formsEngine().SetAllFormsData?.(fitting)) ?? false, unknown };
}
