/*
 * Finds the field code that shows the same as a field of an OpenDocument text, so that other
 * programs can bring it up to date. Dates and times are tried first, then the fields that need
 * settings or references, and last the table of plain ones. An undefined result tells the caller
 * that no code fits and that the text shown last should stay. Indexes have a function of their
 * own, which reads their source element instead of the field itself.
 */
import { named } from '#pravik/common/base/named.ts';
import type { OdfElement } from '../base/OdfElement.ts';
import type { StyleSheet } from '../base/StyleSheet.ts';
import type { FieldCode } from './calculations.ts';
import { styleName } from './namedStyles.ts';
import { captionPart, plainName, type References } from './References.ts';

/** Fields without settings. */
const plain: Readonly<Record<string, string>> = named({
  'text:page-count': 'NUMPAGES',
  'text:word-count': 'NUMWORDS',
  'text:character-count': 'NUMCHARS',
  'text:template-name': 'TEMPLATE',
  'text:description': 'COMMENTS',
  'text:creator': 'LASTSAVEDBY',
  'text:editing-cycles': 'REVNUM',
  'text:editing-duration': 'EDITTIME',
  'text:title': 'TITLE',
  'text:subject': 'SUBJECT',
  'text:keywords': 'KEYWORDS',
  'text:author-name': 'AUTHOR',
  'text:initial-creator': 'AUTHOR',
  'text:database-next': 'NEXT',
  'text:database-row-number': 'MERGEREC',
});
/**
 * A date and a time of the same event share one field; the picture made from the style decides
 * which part of it is seen.
 */
const times: Readonly<Record<string, string>> = named({
  'text:date': 'DATE',
  'text:time': 'TIME',
  'text:creation-date': 'CREATEDATE',
  'text:creation-time': 'CREATEDATE',
  'text:modification-date': 'SAVEDATE',
  'text:modification-time': 'SAVEDATE',
  'text:print-date': 'PRINTDATE',
  'text:print-time': 'PRINTDATE',
});
/** What a reference to a bookmark shows of it. */
const shownOf: Readonly<Record<string, string>> = named({
  text: '',
  direction: ' \\p',
  number: ' \\r',
  'number-no-superior': ' \\n',
  'number-all-superior': ' \\w',
});

const numbers: Readonly<Record<string, string>> = named({
  ...{ '1': 'ARABIC', i: 'roman', I: 'ROMAN', a: 'alphabetic', A: 'ALPHABETIC' },
});
/** How the number of a field is written, where that is not as the page says. */
const numbersOf = (node: OdfElement): string => {
  // An unknown or absent format gives an empty text, which callers may replace by a default with
  // `||`.
  const format = numbers[node.get('style:num-format') ?? ''];
  return format ? ` \\* ${format}` : '';
};

const letters: Readonly<Record<string, string>> = named({
  'number:day': 'd',
  'number:month': 'M',
  'number:year': 'yy',
  'number:hours': 'H',
  'number:minutes': 'm',
  'number:seconds': 's',
});

/** How a date is written, in the letters of fields. */
function pictureOf(style: OdfElement | undefined): string | undefined {
  const hasHalves = style?.child('number:am-pm') !== undefined;
  const parts = style?.children.map((part) => {
    const isLong = part.get('number:style') === 'long';
    // Words are put in quotes, or their letters would be read as parts of the date. Apostrophes
    // within them go, as they would end the quotes.
    if (part.name === 'number:text') return /[a-z]/i.test(part.text) ? `'${part.text.replaceAll("'", '')}'` : part.text;
    if (part.name === 'number:day-of-week') return isLong ? 'dddd' : 'ddd';
    if (part.name === 'number:am-pm') return 'AM/PM';
    const letter = letters[part.name] ?? '';
    const own = hasHalves ? letter.toLowerCase() : letter;
    const isWord = part.get('number:textual') === 'true';
    // The length of a letter's row tells the form: a month is M, or MM if long, and as a word MMM
    // or MMMM. A year starts from yy, so its long form is yyyy. Parts without a letter add
    // nothing.
    return (isWord ? own.repeat(isLong ? 4 : 3) : isLong ? own + own : own).replaceAll('"', '');
  });
  // An empty picture counts as none, so that the field is written without that switch.
  return parts?.join('') || undefined;
}

const shifts: Readonly<Record<string, number>> = named({ previous: -1, next: 1 });

/** The number of a page, or of one before or behind it. */
function pageNumber(node: OdfElement): string | FieldCode {
  // Both ways to name another page add up: an adjustment of 2 with the previous page selected
  // gives 1.
  const shift = node.count('text:page-adjust', -10_000, 10_000, 0) + (shifts[node.get('text:select-page') ?? ''] ?? 0);
  if (shift === 0) return `PAGE${numbersOf(node)}`;
  const code = ` ${shift < 0 ? '-' : '+'} ${Math.abs(shift)}${numbersOf(node)}`;
  // PAGE is a field of its own within the formula, because the formula has to reckon with its
  // result. A shift of -1 gives = {PAGE} - 1.
  return ['= ', { code: ['PAGE'], shown: '1' }, code];
}

/** The field that shows the same here; nothing for one that keeps the text that it had last. */
export function instructionOf(
  node: OdfElement,
  styles: StyleSheet,
  references: References,
): string | FieldCode | undefined {
  if (node.get('text:fixed') === 'true') return undefined;
  const time = times[node.name];
  if (time) {
    // The codes used here have no room for a shift in time, so a shifted date keeps its text.
    if (node.get('text:date-adjust') ?? node.get('text:time-adjust')) return undefined;
    const picture = pictureOf(styles.find('number', node.get('style:data-style-name')));
    return picture ? `${time} \\@ "${picture}"` : time;
  }
  const name = node.get('text:ref-name') ?? '';
  const format = node.get('text:reference-format') ?? 'text';
  switch (node.name) {
    case 'text:page-number':
      return pageNumber(node);
    case 'text:bookmark-ref':
    case 'text:reference-ref': {
      const target = references.bookmark(name);
      if (format === 'page') return `PAGEREF ${target} \\h`;
      // The comparison has to be with undefined: the format for plain text is known but adds an
      // empty switch, which would also count as false.
      return shownOf[format] === undefined ? undefined : `REF ${target}${shownOf[format]} \\h`;
    }
    case 'text:note-ref':
      // The word before the name makes a key that differs from that of a bookmark with the same
      // name.
      return `${format === 'page' ? 'PAGEREF' : 'NOTEREF'} ${references.bookmark(`note ${name}`)} \\h`;
    case 'text:sequence-ref': {
      const part = captionPart(node);
      return part && `${format === 'page' ? 'PAGEREF' : 'REF'} ${references.bookmark(`${part} ${name}`)} \\h`;
    }
    case 'text:sequence':
      // A sequence names its number format in any case, and is ARABIC without a known one.
      return `SEQ ${plainName(node.get('text:name') ?? 'Table')}${numbersOf(node) || ' \\* ARABIC'}`;
    case 'text:file-name': {
      // "name-and-extension" is usual here; parts of the name stay as they were.
      const shown = node.get('text:display') ?? 'full';
      if (shown === 'full') return 'FILENAME \\p';
      return shown === 'name-and-extension' ? 'FILENAME' : undefined;
    }
    case 'text:database-display': {
      // Quotation marks are dropped because they would end the name too early.
      const column = node.get('text:column-name')?.replaceAll('"', '');
      return column ? `MERGEFIELD "${column}"` : undefined;
    }
    case 'text:user-defined':
      return `DOCPROPERTY "${(node.get('text:name') ?? '').replaceAll('"', '')}"`;
    case 'text:chapter': {
      // A running title: each page shows the heading that holds for it.
      const level = node.count('text:outline-level', 1, 9);
      const outline = styles.find('text:outline-style', 'Outline')?.children ?? [];
      // The heading has a number if the outline style gives its level a format that is not empty.
      const isNumbered = outline.some(
        (one) => one.count('text:level', 1, 10) === level && (one.get('style:num-format') ?? '') !== '',
      );
      const shown = node.get('text:display') ?? 'name';
      // A field can show the name or the number of a heading. Where both are wanted, the name
      // alone will do if the level has no number; otherwise the text stays as it was.
      if (shown === 'name' || (shown.endsWith('and-name') && !isNumbered)) return `STYLEREF ${level}`;
      return shown.endsWith('and-name') ? undefined : `STYLEREF ${level} \\n`;
    }
  }
  const own = plain[node.name];
  return own && own + numbersOf(node);
}

/** The field by which other programs make an index anew. */
export function indexInstruction(node: OdfElement, styles: StyleSheet): string | undefined {
  const source = node.children.find(({ name }) => name.endsWith('-source'));
  if (!source) return undefined;
  if (node.name === 'text:table-of-content') {
    const hasOutline = source.get('text:use-outline-level') !== 'false';
    const outline = hasOutline ? `\\o "1-${source.count('text:outline-level', 1, 9, 9)}" \\h \\z \\u` : '\\h \\z';
    const others = source.get('text:use-index-source-styles') === 'true' ? source.all('text:index-source-styles') : [];
    // Names and levels form one flat list, which `join` parts by commas, as in Title,1,Note,2.
    // Styles that cannot be found are left out together with their level.
    const listed = others.flatMap((level) =>
      level.all('text:index-source-style').flatMap((one) => {
        const style = styles.style('paragraph', one.get('text:style-name'));
        return style ? [styleName(style.node, styles), level.count('text:outline-level', 1, 9)] : [];
      }),
    );
    return `TOC ${outline}${listed.length ? ` \\t "${listed.join().replaceAll('"', '')}"` : ''}`;
  }
  if (node.name === 'text:alphabetical-index') return 'INDEX \\e "\t"';
  const sequence = source.get('text:caption-sequence-name');
  const isOfCaptions = node.name === 'text:illustration-index' || node.name === 'text:table-index';
  // Indexes of captions need the name of their sequence; without it, and for other kinds of index,
  // there is no code.
  return isOfCaptions && sequence ? `TOC \\h \\z \\c "${sequence.replaceAll('"', '')}"` : undefined;
}
