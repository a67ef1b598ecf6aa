/*
 * Turns the records of conditional formats and of data validation into elements, gathered in two
 * lists. The order of condition records matters: one with cells sets the current element and base,
 * and the conditions after it add their rules there. An addition can change a rule that was
 * already made, or turn back to an earlier set of cells by its number. A validation needs none of
 * this, as its cells stand in its own record.
 */
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import type { Book } from './Book.ts';
import type { Cursor } from './Cursor.ts';
import { readDifference } from './differences.ts';
import { formulaText } from './formulas.ts';
import { isOwnRule, readOwnRule } from './newerRules.ts';
import { cornerOf, nameOfAreas, type Place, readAreas } from './places.ts';

/**
 * Conditions count these from 1 and validations from 0, so 5 means greaterThan in a condition but
 * lessThan in a validation.
 */
const operators = [
  ...['between', 'notBetween', 'equal', 'notEqual', 'greaterThan', 'lessThan', 'greaterThanOrEqual'],
  'lessThanOrEqual',
];
const entryKinds = ['none', 'whole', 'decimal', 'list', 'date', 'time', 'textLength', 'custom'];
/** Newer records begin with what they belong to. */
const newerHead = 12;
const warnings = [undefined, 'warning', 'information'];

/** Formats that hang on what cells hold, and what people may enter. Formulas count from the first row and column of a rule. */
export class Rules {
  readonly conditions: XmlElement[] = [];
  readonly validations: XmlElement[] = [];
  private base: Place = { row: 0, column: 0 };
  private priority = 0;
  /** Conditions are added to later on, by the numbers of their cells. */
  private readonly known = new Map<number, { readonly element: XmlElement; readonly base: Place }>();
  private element: XmlElement | undefined;

  constructor(private readonly book: Book) {}

  /**
   * The body moves on by the stated length whatever becomes of the text, so the next field is
   * found even after a formula that gives undefined.
   */
  private formula(body: Cursor, length: number, base: Place): string | undefined {
    const text = formulaText(body.at(body.pos), length, this.book, { base });
    body.skip(length);
    return text;
  }

  /** The cells of the conditions that follow. */
  readCells(body: Cursor): void {
    body.skip(2);
    // The lowest bit is not part of the number: 7 gives 3. Additions look the cells up by this
    // number.
    const number = body.short() >>> 1;
    body.skip(8);
    const areas = readAreas(body);
    this.base = cornerOf(areas, this.base);
    this.element = xml('conditionalFormatting', { sqref: nameOfAreas(areas) });
    this.conditions.push(this.element);
    this.known.set(number, { element: this.element, base: this.base });
  }

  readNewerCells(body: Cursor): void {
    body.skip(newerHead);
    this.readCells(body);
  }

  /** Texts that a formula lacks leave the rule out. */
  private add(about: Readonly<Record<string, string | number | undefined>>, content: (XmlElement | undefined)[]): void {
    // A priority that is missing or 0 is replaced by the next number after the highest so far.
    // Before any cells were read there is no element, and the rule is dropped.
    this.element?.add(xml('cfRule', { ...about, priority: about['priority'] || ++this.priority }, content));
  }

  private look(
    kind: number,
    operator: number,
    formulas: readonly (string | undefined)[],
    more: Readonly<Record<string, string | number | undefined>>,
  ): void {
    // One formula without a text is enough to drop the rule, as the others would then stand in the
    // wrong place.
    if (formulas.length === 0 || formulas.includes(undefined)) return;
    const isOfValue = kind === 1;
    const type = isOfValue ? 'cellIs' : 'expression';
    this.add(
      { type, ...more, operator: isOfValue ? operators[operator - 1] : undefined },
      formulas.map((text) => xml('formula', {}, text!)),
    );
  }

  readCondition(body: Cursor): void {
    const [kind, operator] = [body.byte(), body.byte()];
    const lengths = [body.short(), body.short()];
    const { styles } = this.book;
    // The look lies between the lengths and the formulas, so it has to be read here even if the
    // rule is dropped later.
    const dxfId = styles.addDifference(readDifference(body, styles));
    const formulas = lengths.filter((length) => length > 0).map((length) => this.formula(body, length, this.base));
    // Of older conditions the first that holds counts alone.
    this.look(kind, operator, formulas, { dxfId, stopIfTrue: 1 });
  }

  /** What later programs say of a condition, or that one of theirs follows for the same cells. */
  readAddition(body: Cursor): void {
    body.skip(newerHead);
    const isWhole = body.long() !== 0;
    const found = this.known.get(body.short());
    if (!found) return;
    // The conditions that follow now go to the earlier element, and their formulas count from its
    // base again.
    if (isWhole) {
      this.element = found.element;
      this.base = found.base;
      return;
    }
    const rule = found.element.children[body.short()];
    body.skip(2);
    const priority = body.short();
    const stops = (body.byte() & 2) !== 0;
    rule?.set('priority', priority);
    if (rule && !stops) rule.set('stopIfTrue', 0);
    // Rules without a priority of their own must come after this one: once 7 was seen, the next of
    // them gets 8.
    this.priority = Math.max(this.priority, priority);
  }

  readNewerCondition(body: Cursor): void {
    body.skip(newerHead);
    const [kind, operator] = [body.byte(), body.byte()];
    const lengths = [body.short(), body.short()];
    const { styles, colors } = this.book;
    const lookSize = body.long();
    let dxfId: number | undefined;
    if (lookSize > 0) {
      // The stated size decides where reading goes on, however much of the look was understood.
      const end = body.pos + lookSize;
      dxfId = styles.addDifference(readDifference(body, styles));
      body.pos = end;
    } else body.skip(2);
    const formulas = lengths.filter((length) => length > 0).map((length) => this.formula(body, length, this.base));
    body.skip(body.short());
    const stopIfTrue = body.byte() & 2 ? 1 : undefined;
    const [priority, template] = [body.short(), body.short()];
    const more = { dxfId, stopIfTrue, priority };
    this.priority = Math.max(this.priority, priority);
    body.skip(body.byte());
    if (!isOwnRule(kind, template)) {
      this.look(kind, operator, formulas, more);
      return;
    }
    // The fields of such a rule follow directly, and its formulas are taken from the same body. In
    // the spread below, what this record says of look, stopping and priority wins over what the
    // rule brings.
    const own = readOwnRule(body, kind, template, colors, (length) => this.formula(body, length, this.base));
    if (own) this.add({ ...own.about, ...more }, [own.content]);
  }

  readValidation(body: Cursor): void {
    const flags = body.long();
    const isSet = (bit: number): 1 | undefined => ((flags >>> bit) & 1 ? 1 : undefined);
    // A zero stands for no text.
    const [promptTitle, errorTitle, prompt, error] = [0, 1, 2, 3].map(
      () => body.text().replace(/^\0$/, '') || undefined,
    );
    // Formulas stand before the cells they belong to, but their text depends on the first of those
    // cells. So only their places are kept here, and they are read once the areas are known.
    const formulas = [0, 1].map(() => {
      const length = body.short();
      body.skip(2);
      const at = body.pos;
      body.skip(length);
      return { at, length };
    });
    const areas = readAreas(body);
    const type = entryKinds[flags & 15];
    const texts = formulas.map(({ at, length }) => this.formula(body.at(at), length, cornerOf(areas, this.base)));
    // An empty formula is merely absent, but one with a length and no text drops the whole
    // validation.
    const isLost = formulas.some(({ length }, index) => length > 0 && texts[index] === undefined);
    if (!type || isLost) return;
    // The flags hold the kind in bits 0 to 3, the warning in 4 to 6 and the operator in 20 to 23:
    // 0x500001 gives whole, no errorStyle and lessThan.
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
