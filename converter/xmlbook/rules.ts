/*
 * Turns the conditional formats, validations and page settings of a plain XML sheet into the
 * elements that newer sheets use. The two kinds of cell rules share one step, which translates
 * their range and ties their formulas to its first cell; page settings hold no formulas and go
 * straight across. Formula translation and the numbering of looks come in as functions from the
 * caller, and nothing is kept between calls. An attribute given as undefined is left out of the
 * result, which is how defaults stay unsaid.
 */
import { named } from '#pravik/common/base/named.ts';
import type { XmlElement } from '../xml/XmlElement.ts';
import { xml } from '../xml/XmlElement.ts';

// What workbooks of plain XML say of many cells at once, and of their pages.

/** A formula as newer workbooks write it, for a cell; the first one of a rule's cells where none is given. */
export type ToA1 = (formula: string, row?: number, column?: number) => string;

/**
 * Shared by both kinds of rules. A missing or unknown qualifier finds nothing here, and each
 * caller decides what that means.
 */
const operators: Readonly<Record<string, string>> = named({
  ...{ Between: 'between', NotBetween: 'notBetween', Equal: 'equal', NotEqual: 'notEqual', Greater: 'greaterThan' },
  ...{ Less: 'lessThan', GreaterOrEqual: 'greaterThanOrEqual', LessOrEqual: 'lessThanOrEqual' },
});
const entries: Readonly<Record<string, string>> = named({
  ...{ Whole: 'whole', Decimal: 'decimal', List: 'list', Date: 'date', Time: 'time', TextLength: 'textLength' },
  Custom: 'custom',
});

/** The cells of a rule, and its formulas as the first of them sees them. */
function cellsOf(rule: XmlElement, toA1: ToA1): { sqref: string; formula: ToA1 } {
  const given = rule.child('x:Range')?.text ?? '';
  // Takes the first absolute reference as the anchor: "R2C3:R5C3,R9C3" gives row 2, column 3.
  // Without a match both fall back to 1.
  const [, row = 1, column = 1] = /R(\d+)C(\d+)/.exec(given) ?? [];
  // Lists of ranges are parted by spaces here, not commas, and carry no dollar signs:
  // "$C$2:$C$5,$C$9" becomes "C2:C5 C9".
  const sqref = toA1(given).replaceAll('$', '').replaceAll(',', ' ');
  // The reference counts from 1 but `toA1` from 0, hence the subtraction. Anchored at C2, "RC[-1]"
  // reads as B2.
  return { sqref, formula: (text) => toA1(text, Number(row) - 1, Number(column) - 1) };
}

/** Of several conditions the first that holds counts alone. */
export function conditionalFormat(rule: XmlElement, toA1: ToA1, lookOf: (css: string) => number): XmlElement {
  const { sqref, formula } = cellsOf(rule, toA1);
  const conditions = rule.all('x:Condition').map((condition, index) => {
    const operator = operators[condition.child('x:Qualifier')?.text ?? ''];
    // An absent value adds no formula, so a condition with one value gets a single formula
    // element.
    const values = ['x:Value1', 'x:Value2'].flatMap((name) => condition.child(name)?.text ?? []);
    const dxfId = lookOf(condition.child('x:Format')?.get('Style') ?? '');
    // Without a known qualifier the value is itself a yes-or-no formula, such as R1C1=5, and not
    // something to compare the cell with.
    const type = operator ? 'cellIs' : 'expression';
    return xml(
      'cfRule',
      { type, dxfId, priority: index + 1, stopIfTrue: 1, operator },
      values.map((value) => xml('formula', {}, formula(value))),
    );
  });
  return xml('conditionalFormatting', { sqref }, conditions);
}

export function validation(rule: XmlElement, toA1: ToA1): XmlElement {
  const { sqref, formula } = cellsOf(rule, toA1);
  // Empty text counts as absent, so that the `??` fallbacks below take effect.
  const text = (name: string): string | undefined => rule.child(`x:${name}`)?.text || undefined;
  // The old format names the exception: the mere presence of the element, whatever it contains,
  // drops the flag.
  const isShown = (name: string): 1 | undefined => (rule.child(`x:${name}`) ? undefined : 1);
  const type = entries[text('Type') ?? ''];
  const style = text('ErrorStyle');
  // Lists and custom formulas have nothing to compare, so they get no operator; others without a
  // qualifier are "between". Setting `showDropDown` to 1 hides the arrow, despite its name, which
  // is why it follows ComboHide. The formula number comes from the slot, so a Max without a Min is
  // still formula2.
  return xml(
    'dataValidation',
    {
      type,
      errorStyle: style === 'Warn' ? 'warning' : style === 'Info' ? 'information' : undefined,
      operator: type === 'list' || type === 'custom' ? undefined : operators[text('Qualifier') ?? 'Between'],
      allowBlank: isShown('UseBlank'),
      showDropDown: rule.child('x:ComboHide') ? 1 : undefined,
      showInputMessage: isShown('InputHide'),
      showErrorMessage: isShown('ErrorHide'),
      ...{ errorTitle: text('ErrorTitle'), error: text('ErrorMessage') },
      ...{ promptTitle: text('InputTitle'), prompt: text('InputMessage'), sqref },
    },
    [text('Value') ?? text('Min'), text('Max')].flatMap((value, index) =>
      value ? xml(`formula${index + 1}`, {}, formula(value)) : [],
    ),
  );
}

/** How a sheet is printed, in the order in which newer workbooks say it. */
export function pageElements(options: XmlElement): XmlElement[] {
  const page = options.child('x:PageSetup');
  const print = options.child('x:Print');
  const [layout, margins, header, footer] = ['Layout', 'PageMargins', 'Header', 'Footer'].map((name) =>
    page?.child(`x:${name}`),
  );
  const isOn = (name: string): 1 | undefined => (layout?.get(name) === '1' ? 1 : undefined);
  // Missing, empty, unreadable and zero all give undefined, which omits the attribute.
  const number = (name: string): number | undefined =>
    Number(print?.child(`x:${name}`)?.text || Number.NaN) || undefined;
  // Only a missing margin takes the usual one; an unreadable or negative one becomes 0, so "-0.2"
  // gives 0.
  const margin = (text: string | undefined, usual: number): number => Math.max(Number(text ?? usual) || 0, 0);
  const isFit = options.child('x:FitToPage') !== undefined;
  const words = [
    ['oddHeader', header?.get('x:Data')],
    ['oddFooter', footer?.get('x:Data')],
  ] as const;
  const centered = { horizontalCentered: isOn('x:CenterHorizontal'), verticalCentered: isOn('x:CenterVertical') };
  const shown = {
    headings: print?.child('x:RowColHeadings') ? 1 : undefined,
    gridLines: print?.child('x:Gridlines') ? 1 : undefined,
  };
  // Page margins survive the filter in any case, since their six numbers are always filled in; the
  // other elements disappear when they have nothing to say.
  return [
    xml('printOptions', { ...centered, ...shown }),
    xml('pageMargins', {
      ...{ left: margin(margins?.get('x:Left'), 0.75), right: margin(margins?.get('x:Right'), 0.75) },
      ...{ top: margin(margins?.get('x:Top'), 1), bottom: margin(margins?.get('x:Bottom'), 1) },
      ...{ header: margin(header?.get('x:Margin'), 0.5), footer: margin(footer?.get('x:Margin'), 0.5) },
    }),
    xml('pageSetup', {
      paperSize: number('PaperSizeIndex'),
      scale: isFit ? undefined : number('Scale'),
      // Without a number, one page; a zero leaves it open.
      fitToWidth: isFit ? Number(print?.child('x:FitWidth')?.text ?? 1) || 0 : undefined,
      fitToHeight: isFit ? Number(print?.child('x:FitHeight')?.text ?? 1) || 0 : undefined,
      orientation: layout?.get('x:Orientation') === 'Landscape' ? 'landscape' : undefined,
    }),
    xml(
      'headerFooter',
      {},
      words.flatMap(([name, text]) => (text ? xml(name, {}, text) : [])),
    ),
  ].filter(({ attributes, children }) => attributes.length > 0 || children.length > 0);
}
