/*
 * Shows the form that changes the chosen field of a PDF file or puts in a new one. It starts from
 * the chosen field or from what was entered last, checks name, answer and choices as they are
 * typed, and hands a trimmed NewField to putField. The choices of a list are edited as one line of
 * text and turned back into an array at the end. The last entry outlives the dialog, as it is kept
 * by the module.
 */
import type { NewField, NewFieldKind } from '#pravik/pdf/library/types.ts';
import type { CPDFDoc } from '#pravik/pdf/model/CPDFDoc.ts';
import { FormDialog } from '../../../common/main/lib/view/FormDialog.ts';
import { pdfTexts as t } from './texts.ts';

type Values = Omit<NewField, 'options'> & { options: string };

const kinds = (): (readonly [NewFieldKind, string])[] => [
  ['text', t.txtFieldText],
  ['date', t.txtFieldDate],
  ['check', t.txtFieldCheck],
  ['radio', t.txtFieldRadio],
  ['combo', t.txtFieldCombo],
  ['list', t.txtFieldList],
  ['signature', t.txtFieldSignature],
];

/** Whoever has commas in his choices puts semicolons between them. */
const readOptions = (text: string): string[] =>
  text
    .split(text.includes(';') ? ';' : ',')
    .map((option) => option.trim())
    .filter((option) => option);
/**
 * Picks the separator that readOptions looks for first: ['1,5', '2'] becomes "1,5; 2" and is split
 * at the semicolon into the same two choices.
 */
const writeOptions = (options: readonly string[]): string =>
  options.join(options.some((option) => option.includes(',')) ? '; ' : ', ');

/** Many fields of one kind often follow each other. */
let last: NewField = { kind: 'text', name: '', answer: '', options: [], isRequired: false, hasLines: false };

/** Asks what the selected field asks for, or a new one. */
export function showFieldDialog(pdf: CPDFDoc): void {
  const chosen = pdf.getChosenField();
  // A new field takes over the settings of the last one but not its answer, and its name only for
  // radio buttons, which share one within their group.
  const now = chosen?.formField ?? { ...last, name: last.kind === 'radio' ? last.name : '', answer: '' };
  const isOf =
    (...wanted: readonly NewFieldKind[]) =>
    ({ kind }: Values): boolean =>
      wanted.includes(kind);
  const dialog: FormDialog<Values> = new FormDialog<Values>(
    t.capField,
    {
      kind: { label: t.txtFieldKind, value: now.kind, options: kinds(), isShown: () => !chosen },
      name: {
        label: t.txtFieldName,
        labelFor: ({ kind }) => (kind === 'radio' ? t.txtFieldGroup : t.txtFieldName),
        value: now.name,
        // Of radio buttons, several have one name.
        check: (name) =>
          !name.trim()
            ? t.txtFieldNameless
            : !pdf.isFieldTaken({ kind: dialog.values.kind, name, answer: '' }, chosen) || t.txtFieldTaken,
      },
      answer: {
        label: t.txtFieldAnswer,
        value: now.answer,
        isShown: isOf('radio'),
        check: (text) => {
          const answer = text.trim();
          return !answer
            ? t.txtFieldAnswerless
            : !pdf.isFieldTaken({ ...dialog.values, answer }, chosen) || t.txtAnswerTaken;
        },
      },
      options: {
        label: t.txtFieldOptions,
        value: writeOptions(now.options),
        isShown: isOf('combo', 'list'),
        check: (text) => readOptions(text).length > 0 || t.txtFieldChoiceless,
      },
      hasLines: { label: t.txtFieldLines, value: now.hasLines, isShown: isOf('text') },
      isRequired: { label: t.txtFieldRequired, value: now.isRequired },
    },
    (values, isChanged) => {
      // An untouched field is not written again, while a new one is put in even if every value was
      // left as offered.
      if (chosen && !isChanged) return;
      const { kind } = values;
      // Values that do not belong to the kind are dropped here, so choices typed before the kind
      // was changed to text do not end up in the field.
      last = {
        ...values,
        name: values.name.trim(),
        answer: kind === 'radio' ? values.answer.trim() : '',
        options: kind === 'combo' || kind === 'list' ? readOptions(values.options) : [],
        hasLines: kind === 'text' && values.hasLines,
      };
      pdf.putField(last);
    },
  );
  dialog.show();
}
