import { type XmlElement, xml } from '../xml/XmlElement.ts';
import type { Book } from './Book.ts';
import type { Cursor } from './Cursor.ts';
import { readDifference } from './differences.ts';
import { formulaText } from './formulas.ts';
import { nameOfAreas, type Place, readAreas } from './places.ts';

const operators = [
  ...['between', 'notBetween', 'equal', 'notEqual', 'greaterThan', 'lessThan', 'greaterThanOrEqual'],
  'lessThanOrEqual',
];
const entryKinds = ['none', 'whole', 'decimal', 'list', 'date', 'time', 'textLength', 'custom'];
const warnings = [undefined, 'warning', 'information'];

/** Formats that hang on what cells hold, and what people may enter. Formulas count from the first cell of a rule. */
export class Rules {
  readonly conditions: XmlElement[] = [];
  readonly validations: XmlElement[] = [];
  private base: Place = { row: 0, column: 0 };
  private priority = 0;

  constructor(private readonly book: Book) {}

  private formula(body: Cursor, length: number, base: Place): string | undefined {
    const text = formulaText(body.at(body.pos), length, this.book, { base });
    body.skip(length);
    return text;
  }

  /** The cells of the conditions that follow. */
  readCells(body: Cursor): void {
    body.skip(12);
    const areas = readAreas(body);
    this.base = areas[0]?.first ?? this.base;
    this.conditions.push(xml('conditionalFormatting', { sqref: nameOfAreas(areas) }));
  }

  readCondition(body: Cursor): void {
    const [kind, operator] = [body.byte(), body.byte()];
    const lengths = [body.short(), body.short()];
    const { styles } = this.book;
    const dxfId = styles.addDifference(readDifference(body, styles));
    const formulas = lengths.filter((length) => length > 0).map((length) => this.formula(body, length, this.base));
    if (formulas.length === 0 || formulas.includes(undefined)) return;
    const isOfValue = kind === 1;
    this.conditions.at(-1)?.add(
      xml(
        'cfRule',
        {
          type: isOfValue ? 'cellIs' : 'expression',
          dxfId,
          priority: ++this.priority,
          operator: isOfValue ? operators[operator - 1] : undefined,
        },
        formulas.map((text) => xml('formula', {}, text!)),
      ),
    );
  }

  readValidation(body: Cursor): void {
    const flags = body.long();
    const isSet = (bit: number): 1 | undefined => ((flags >>> bit) & 1 ? 1 : undefined);
    // A zero stands for no text.
    const [promptTitle, errorTitle, prompt, error] = [0, 1, 2, 3].map(
      () => body.text().replace(/^\0$/, '') || undefined,
    );
    const formulas = [0, 1].map(() => {
      const length = body.short();
      body.skip(2);
      const at = body.pos;
      body.skip(length);
      return { at, length };
    });
    const areas = readAreas(body);
    const type = entryKinds[flags & 15];
    const texts = formulas.map(({ at, length }) => this.formula(body.at(at), length, areas[0]?.first ?? this.base));
    const isLost = formulas.some(({ length }, index) => length > 0 && texts[index] === undefined);
    if (!type || isLost) return;
    const isList = type === 'list';
    this.validations.push(
      xml(
        'dataValidation',
        {
          type: type === 'none' ? undefined : type,
          errorStyle: warnings[(flags >>> 4) & 7],
          operator: isList ? undefined : operators[(flags >>> 20) & 15],
          allowBlank: isSet(8),
          showDropDown: isSet(9),
          showInputMessage: isSet(18),
          showErrorMessage: isSet(19),
          ...{ errorTitle, error, promptTitle, prompt },
          sqref: nameOfAreas(areas),
        },
        texts.flatMap((text, index) =>
          // The entries of a list are parted by zeros.
          text === undefined ? [] : xml(`formula${index + 1}`, {}, isSet(7) ? text.replaceAll('\0', ',') : text),
        ),
      ),
    );
  }
}
