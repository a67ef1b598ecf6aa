import { type XmlElement, xml } from '../xml/XmlElement.ts';

/** A run that begins, parts or ends a field. */
export const fieldMark = (type: 'begin' | 'separate' | 'end', ...content: (XmlElement | undefined)[]): XmlElement =>
  xml('w:r', {}, xml('w:fldChar', { 'w:fldCharType': type }, content));

const cells = '[A-Z]+\\d+(?::[A-Z]+\\d+)?';
const bareTotal = new RegExp(
  `^(\\s*=\\s*)(SUM|AVERAGE|PRODUCT|COUNT|MIN|MAX) +(${cells}(?: *\\| *${cells})*)(?=\\s*$)`,
  'i',
);
const cellsInCorners = new RegExp(`(?<![\\w.])<(${cells})>`, 'g');
const partedCells = new RegExp(`(?<=${cells}) *\\| *(?=${cells})`, 'gi');

/**
 * Other programs write formulas as they do themselves: =SUM(<A1:A3>), =sum A1:A3 and =sum(A1:A3|B1). Texts in quotes stay: the
 * code of a condition can go on with "=" behind a field.
 */
export const usualFormula = (code: string): string =>
  code.replace(/^\s*=[^"\\]*/, (formula) =>
    formula.replace(cellsInCorners, '$1').replace(bareTotal, '$1$2($3)').replace(partedCells, ','),
  );

const before = (instruction: string): XmlElement[] => [
  fieldMark('begin'),
  xml('w:r', {}, xml('w:instrText', { 'xml:space': 'preserve' }, ` ${instruction} `)),
];

/** What stands before the text of a field. */
export const fieldHead = (instruction: string): XmlElement[] => [...before(instruction), fieldMark('separate')];

/** A field with the runs that it showed last; one without any shows nothing. */
export const fieldRuns = (instruction: string, shown?: readonly XmlElement[]): XmlElement[] =>
  shown ? [...fieldHead(instruction), ...shown, fieldMark('end')] : [...before(instruction), fieldMark('end')];
