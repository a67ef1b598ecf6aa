import { type XmlElement, xml } from '../xml/XmlElement.ts';

/** A run that begins, parts or ends a field. */
export const fieldMark = (type: 'begin' | 'separate' | 'end', ...content: (XmlElement | undefined)[]): XmlElement =>
  xml('w:r', {}, xml('w:fldChar', { 'w:fldCharType': type }, content));

/** Other programs write the cells of a formula as they name them themselves: =SUM(<A1:A3>). */
export const withUsualCells = (code: string): string =>
  /^\s*=/.test(code) ? code.replace(/(?<![\w.])<([A-Z]+\d+(?::[A-Z]+\d+)?)>/g, '$1') : code;

const before = (instruction: string): XmlElement[] => [
  fieldMark('begin'),
  xml('w:r', {}, xml('w:instrText', { 'xml:space': 'preserve' }, ` ${instruction} `)),
];

/** What stands before the text of a field. */
export const fieldHead = (instruction: string): XmlElement[] => [...before(instruction), fieldMark('separate')];

/** A field with the runs that it showed last; one without any shows nothing. */
export const fieldRuns = (instruction: string, shown?: readonly XmlElement[]): XmlElement[] =>
  shown ? [...fieldHead(instruction), ...shown, fieldMark('end')] : [...before(instruction), fieldMark('end')];
