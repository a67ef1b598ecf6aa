import { ACTIONS_TYPES, FORMS_TRIGGERS_TYPES } from '../../common/base/codes/pdf.ts';
import { anything, argument, written } from '../../common/builder/arguments.ts';
import { type Argument, addWrapperMethods, methodFor } from '../../common/builder/wrapper.ts';
import { FieldView } from '../fields/FieldView.ts';
import { ApiBaseField, ApiTextField } from './frame.ts';

// Formats and checks are written as calls of the standard functions, which every program for PDF files knows.

/** How thousands and decimals are separated. */
const separators = {
  'comma.dot': 0,
  'none.dot': 1,
  'dot.comma': 2,
  'none.comma': 3,
  'apostrophe.dot': 4,
} as const;
/** How numbers below zero look. */
const negatives = { 'black-minus': 0, 'red-minus': 1, 'parens-black': 2, 'parens-red': 3 } as const;
const times = { 'HH:MM': 0, 'h:MM tt': 1, 'HH:MM:ss': 2, 'h:MM:ss tt': 3 } as const;
const specials = { zip: 0, 'zip+4': 1, phone: 2, ssn: 3 } as const;

/** The number that a standard function has for a name; what is none of them is left out. */
const code = (names: Readonly<Record<string, number>>): Argument<number | undefined> =>
  argument(
    Object.keys(names)
      .map((name) => `'${name}'`)
      .join(' | '),
    (value) => (typeof value === 'string' && Object.hasOwn(names, value) ? names[value] : undefined),
    undefined,
  );
/** Only a number becomes one in a script. */
const count = (): Argument<number | undefined> =>
  argument('number', (value) => (Number.isFinite(value) ? (value as number) : undefined), undefined);
const words = (): Argument<string | undefined> =>
  argument('string', (value) => (typeof value === 'string' ? value : undefined), undefined);
const switched = (): Argument<boolean | undefined> =>
  argument('boolean', (value) => (typeof value === 'boolean' ? value : undefined), undefined);

const controls = /[\p{Cc}\p{Zl}\p{Zp}]/gu;

/** A text as a script has it: it can't end early, whatever it holds. */
const quoted = (text: string): string =>
  `"${text
    .replace(/[\\"]/g, '\\$&')
    .replace(controls, (sign) => `\\u${sign.charCodeAt(0).toString(16).padStart(4, '0')}`)}"`;

type Value = string | number | boolean | undefined;
const call = (name: string, values: readonly Value[]): string =>
  `${name}(${values.map((value) => (typeof value === 'string' ? quoted(value) : String(value))).join(',')});`;

const action = (name: string, values: readonly Value[]): { S: string; JS: string }[] => [
  { S: ACTIONS_TYPES.JavaScript, JS: call(name, values) },
];

/** Gives a field a format, which is checked while people type, too. */
function setFormat({ Field }: ApiTextField, name: string, values: readonly Value[]): boolean {
  Field.ClearFormat();
  Field.SetActions(FORMS_TRIGGERS_TYPES.Format, action(`AF${name}_Format`, values));
  Field.SetActions(FORMS_TRIGGERS_TYPES.Keystroke, action(`AF${name}_Keystroke`, values));
  Field.Commit();
  return true;
}

const field = methodFor<ApiBaseField>();
addWrapperMethods('ApiBaseField', ApiBaseField, 'baseField', {
  GetFullName: field([], ({ Field }) => Field.GetFullName()),
  GetValue: field([], ({ Field }) => Field.value),
  /** Answers whether the field takes the value. */
  SetValue: field([written()], ({ Field }, value) => Field.GetDocument()?.setFieldValue(Field, value)),
  /** 'left', 'center' or 'right'. */
  SetAlignment: field([anything()], ({ Field }, alignment) => {
    new FieldView(Field).alignment = alignment;
    return true;
  }),
  SetDoNotSpellCheck: field([anything()], ({ Field }, isOn) => {
    new FieldView(Field).doNotSpellCheck = isOn;
    return true;
  }),
});

const text = methodFor<ApiTextField>();
addWrapperMethods('ApiTextField', ApiTextField, 'textField', {
  SetNumberFormat: text(
    [count(), code(separators), code(negatives), words(), switched()],
    (self, decimals, separator, negative, currency, isBefore) =>
      setFormat(self, 'Number', [decimals, separator, negative, 0, currency, isBefore]),
  ),
  SetPercentageFormat: text([count(), code(separators)], (self, decimals, separator) =>
    setFormat(self, 'Percent', [decimals, separator]),
  ),
  SetDateFormat: text([words()], (self, format) => setFormat(self, 'Date', [format])),
  SetTimeFormat: text([code(times)], (self, format) => setFormat(self, 'Time', [format])),
  SetSpecialFormat: text([code(specials)], (self, format) => setFormat(self, 'Special', [format])),
  /** Only numbers have a least and a greatest value. */
  SetValidateRange: text(
    [switched(), count(), switched(), count()],
    ({ Field }, hasLeast, least, hasGreatest, greatest) => {
      if (!Field.IsNumberFormat()) return false;
      Field.SetActions(
        FORMS_TRIGGERS_TYPES.Validate,
        action('AFRange_Validate', [hasLeast ?? false, least, hasGreatest ?? false, greatest]),
      );
      return true;
    },
  ),
});
