import { getFormatByStandardId, namedDates } from '../../common/numbers/standardFormats.ts';
import type { MsoStylesParser } from '../../exchange/clipboard/html/msoStyles.ts';

// Programs with sheets say in their pages what a cell holds: its text may show less of that.

/** The number and the format that one program says of a cell, by their places in its lists. */
type Said = Readonly<Record<string, unknown>>;

function saidIn(element: Element, name: string): Said | null {
  try {
    const said: unknown = JSON.parse(element.getAttribute(name) ?? 'null');
    return typeof said === 'object' ? (said as Said | null) : null;
  } catch {
    return null;
  }
}

const saidText = 2;
const saidNumber = 3;

/** What a cell holds: a number, or a text as it is. Null where its page doesn't tell. */
export function saidValue(element: Element, text: string): number | string | null {
  if (element.hasAttribute('x:str')) return text;
  const isLogical = /;BOOLEAN$/i.test(element.getAttribute('sdnum') ?? '');
  const named = element.getAttribute('x:num') || (isLogical ? '' : element.getAttribute('sdval'));
  if (named) return Number.isFinite(Number(named)) ? Number(named) : null;
  const said = saidIn(element, 'data-sheets-value');
  if (said?.[1] === saidText) return text;
  // Dates without a format of their own are read as they are shown.
  const format = saidIn(element, 'data-sheets-numberformat');
  const number = said?.[1] === saidNumber && (!format || format[2]) ? said[3] : null;
  return typeof number === 'number' ? number : null;
}

/** "1033;0;0.00%" is a language, another one and a format. */
const formatBehindLanguages = /^\d*;\d*;(?!General$|BOOLEAN$)(.+)$/i;

function formatOfOthers(element: Element): string | null {
  const [, format] = formatBehindLanguages.exec(element.getAttribute('sdnum') ?? '') ?? [];
  const said = saidIn(element, 'data-sheets-numberformat')?.[2];
  return format ?? (typeof said === 'string' && said ? said : null);
}

const numberFormat = /mso-number-format:\s*(?:"((?:[^"\\]|\\.)*)"|'((?:[^'\\]|\\.)*)'|([^;]+))/i;

/** Formats that go by a name, besides the dates that each culture writes its own way. */
const namedFormats: Readonly<Record<string, string | undefined>> = {
  'Medium Date': 'd-mmm-yy',
  'Long Date': 'dddd, mmmm d, yyyy',
  'Short Time': 'h:mm',
  'Medium Time': 'h:mm AM/PM',
  'Long Time': 'h:mm:ss AM/PM',
  Fixed: '0.00',
  Standard: '#,##0.00',
  Percent: '0.00%',
  Scientific: '0.00E+00',
};
const escapes = /\\([\da-f]{4})|\\(.)/gi;

/** The format of numbers, which browsers don't know: the element names it, or a rule of the page for its class. */
export function formatOf(element: Element, rules: MsoStylesParser): string | null {
  const [, double, single, plain] = numberFormat.exec(element.getAttribute('style') ?? '') ?? [];
  const ofClass = Array.from(element.classList, (name) => rules.find(`.${name}`)?.['mso-number-format']);
  const text = (double ?? single ?? plain ?? ofClass.find(Boolean)?.replace(/^"(.*)"$/, '$1'))?.trim();
  if (!text) return formatOfOthers(element);
  const format = text.replace(escapes, (_all, code: string | undefined, letter: string) =>
    code ? String.fromCharCode(Number.parseInt(code, 16)) : letter,
  );
  const date = namedDates.get(format);
  return (date === undefined ? namedFormats[format] : getFormatByStandardId(date)) ?? format;
}

/** By how many steps the text of a cell is indented. Web pages have only lengths, which may be there for any reason. */
export function indentOf(element: Element, rules: MsoStylesParser): number {
  const [, own] = /mso-char-indent-count:\s*(\d{1,3})/i.exec(element.getAttribute('style') ?? '') ?? [];
  const ofClass = Array.from(element.classList, (name) => rules.find(`.${name}`)?.['mso-char-indent-count']);
  return Number.parseInt(own ?? ofClass.find(Boolean) ?? '0', 10) || 0;
}
