import { CellError } from '../../../common/base/codes/binary/spreadsheetBinary.ts';
import { translateManager } from '../../../common/base/translateManager.ts';

/** The errors of formulas, as cells keep them. */
export const cErrorOrigin = {
  nil: '#NULL!',
  div: '#DIV/0!',
  value: '#VALUE!',
  ref: '#REF!',
  name: '#NAME?',
  num: '#NUM!',
  na: '#N/A',
  getdata: '#GETTING_DATA',
  uf: '#UNSUPPORTED_FUNCTION!',
  calc: '#CALC!',
  spill: '#SPILL!',
  busy: '#BUSY!',
} as const;
export type ErrorName = keyof typeof cErrorOrigin;

const localized = <Texts extends Record<string, string>>(texts: Texts): { [Name in keyof Texts]: string } =>
  Object.defineProperties(
    {},
    Object.fromEntries(
      Object.entries(texts).map(([name, text]) => [
        name,
        { enumerable: true, get: () => translateManager.getValue(text) },
      ]),
    ),
  ) as { [Name in keyof Texts]: string };

/** The same in the language of the user. */
export const cErrorLocal = localized(cErrorOrigin);

/** How the user's language writes the two logical values. */
export const cBoolLocal = localized({ t: 'TRUE', f: 'FALSE' });

/** How other languages write them: files have some texts in the language of whoever saved them. */
const logicalWords = [
  'WAHR VRAI VERDADERO VERDADEIRO VERO WAAR PRAWDA ИСТИНА ІСТИНА PRAVDA IGAZ SANT SAND SANN TOSI DOĞRU ADEVĂRAT CERT',
  'FALSCH FAUX FALSO ONWAAR FAŁSZ ЛОЖЬ ХИБНІСТЬ NEPRAVDA HAMIS FALSKT FALSK USANN EPÄTOSI YANLIŞ FALS',
].map((words) => new Set(words.split(' ')));

/** The logical value that a text is in some language, as formulas of files have it; else the text. */
export function logicalOf(text: string): string {
  const upper = text.trim().toUpperCase();
  return ['TRUE', 'FALSE'].find((_, at) => logicalWords[at]!.has(upper)) ?? text;
}

const names = new Map<string, ErrorName>(Object.entries(cErrorOrigin).map(([name, text]) => [text, name as ErrorName]));

/** The error that a stored text names. */
export const errorNameOf = (text: string): ErrorName | undefined => names.get(text);

/** Whether a text is an error that only other programs make, such as "#FIELD!". Every language has it as it is. */
export const isForeignError = (text: string): boolean => Object.hasOwn(CellError, text) && !names.has(text);
