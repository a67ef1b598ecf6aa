import { cultureOfTag } from '#pravik/common/numbers/culture.ts';
import { type CultureInfo, g_aCultureInfos } from '#pravik/common/numbers/cultureTable.ts';
import { toFieldPicture } from '#pravik/common/numbers/localCodes.ts';
import { languageOf } from '../base/language.ts';
import type { OdfElement } from '../base/OdfElement.ts';
import type { StyleSheet } from '../base/StyleSheet.ts';
import { formatCode } from '../sheet/numberFormats.ts';
import type { References } from './References.ts';

interface Value {
  readonly bookmark: string;
  /** As it was written where it was set. */
  readonly shown: string;
}

/** Captions whose numbers begin anew with each heading of a level, and have that heading's number before them. */
interface Chapters {
  readonly level: number;
  readonly separator: string;
}

const fieldDeclaration = 'text:user-field-decl';

/**
 * The variables of a text. Other programs take them from bookmarks, of which each has one text: a variable that is set again
 * gets another one.
 */
export class Values {
  private readonly known = new Map<string, Value>();
  private readonly declared: ReadonlyMap<string, string>;
  /** By the names of the captions' numbers. */
  readonly chapters = new Map<string, Chapters>();
  private count = 0;
  /** How numbers are written in the language of the text. */
  readonly culture: CultureInfo;
  /** What parts the arguments of formulas there. */
  readonly separator: string;

  constructor(text: OdfElement, styles: StyleSheet) {
    const declarations = text.all('text:user-field-decls').flatMap((list) => list.all(fieldDeclaration));
    this.declared = new Map(declarations.map((one) => [one.get('text:name') ?? '', worthOf(one)]));
    for (const one of text.all('text:sequence-decls').flatMap((list) => list.all('text:sequence-decl'))) {
      const level = one.count('text:display-outline-level', 0, 9);
      const separator = one.get('text:separation-character') || '.';
      if (level > 0) this.chapters.set(one.get('text:name') ?? '', { level, separator });
    }
    const language = languageOf(styles.properties('paragraph', undefined, 'text')) ?? 'en-US';
    this.culture = g_aCultureInfos[cultureOfTag(language) ?? 0] ?? g_aCultureInfos[1033]!;
    this.separator = this.culture.NumberDecimalSeparator === ',' ? ';' : ',';
  }

  get(name: string): Value | undefined {
    return this.known.get(name);
  }

  /** The value of a field that is the same everywhere, until something in the text has it. */
  waiting(name: string): string | undefined {
    return this.known.has(name) ? undefined : this.declared.get(name);
  }

  /** Gives the key of the bookmark that has the value from here on. Its name must not look like that of a cell. */
  set(name: string, shown: string, references: References): string {
    const key = `value ${name}${this.known.has(name) ? ` ${++this.count}` : ''}`;
    this.known.set(name, { bookmark: references.bookmark(key), shown });
    return key;
  }
}

/** What an element says that it is worth. */
export const worthOf = (node: OdfElement): string =>
  node.text || (node.get('office:string-value') ?? node.get('office:value') ?? node.get('office:boolean-value') ?? '');

/** How a field writes its number; percentages count hundredths there. */
export function numberPicture(
  styles: StyleSheet,
  name: string | undefined,
  culture: CultureInfo,
): { picture: string; isShare: boolean } {
  const code = (name && formatCode(styles, name)) || '';
  const picture = code
    .replace(/\[\$([^\]-]*)[^\]]*\]/g, (_, sign) => `'${sign}'`)
    .replace(/"([^"]*)"/g, (_, text) => `'${text.replaceAll("'", '')}'`)
    .replace(/\[[^\]]*\]/g, '');
  const isNumber = /^(?:[#0,.;%+() -]|'[^']*'|[$€£])*$/.test(picture) && /[#0]/.test(picture);
  return {
    picture: isNumber ? ` \\# "${toFieldPicture(picture, culture)}"` : '',
    isShare: isNumber && picture.includes('%'),
  };
}
