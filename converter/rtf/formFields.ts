import { type XmlElement, xml } from '../xml/XmlElement.ts';

/** A field that people fill in, as its group describes it. */
export interface FormField {
  readonly words: Record<string, number>;
  readonly texts: Record<string, string>;
  readonly entries: string[];
}
export const newFormField = (): FormField => ({ words: {}, texts: {}, entries: [] });

const kinds = ['regular', 'number', 'date', 'currentDate', 'currentTime', 'calculated'];
/** A result that nobody has given. */
const unset = 25;

const value = (name: string, val: string | number | undefined): XmlElement | undefined =>
  val === undefined || val === '' ? undefined : xml(name, { 'w:val': val });

export function formFieldElement({ words, texts, entries }: FormField): XmlElement {
  const { fftype = 0, ffres, ffdefres, ffhps, ffmaxlen, fftypetxt = 0 } = words;
  const result = ffres === unset ? undefined : ffres;
  const list = (parts: readonly (XmlElement | undefined)[]): XmlElement[] => parts.filter((part) => part !== undefined);
  const own =
    fftype === 1
      ? xml('w:checkBox', {}, [
          ffhps && words['ffsize'] ? xml('w:size', { 'w:val': ffhps }) : xml('w:sizeAuto'),
          value('w:default', ffdefres),
          value('w:checked', result),
        ])
      : fftype === 2
        ? xml('w:ddList', {}, [
            value('w:result', result),
            value('w:default', ffdefres),
            ...entries.map((entry) => xml('w:listEntry', { 'w:val': entry })),
          ])
        : xml('w:textInput', {}, [
            fftypetxt ? value('w:type', kinds[fftypetxt]) : undefined,
            value('w:default', texts['ffdeftext']),
            value('w:maxLength', ffmaxlen || undefined),
            value('w:format', texts['ffformat']),
          ]);
  const help = (name: string, text: string | undefined): XmlElement | undefined =>
    text ? xml(name, { 'w:type': 'text', 'w:val': text }) : undefined;
  return xml(
    'w:ffData',
    {},
    xml('w:name', { 'w:val': texts['ffname'] ?? '' }),
    xml('w:enabled'),
    xml('w:calcOnExit', { 'w:val': 0 }),
    list([help('w:helpText', texts['ffhelptext']), help('w:statusText', texts['ffstattext'])]),
    own,
  );
}
