import {
  EThemeColor,
  styletype_Character,
  styletype_Numbering,
  styletype_Paragraph,
  styletype_Table,
} from '../../common/base/codes/binary/documentProperties.ts';
import { c_oKweTOFStylesType } from '../../common/base/codes/textFormatting.ts';
import { CreateThemeUnifill } from './CreateThemeUnifill.ts';
import { CTableStylePr } from './CTableStylePr.ts';
import { type ConditionalPart, conditionalParts } from './conditionalParts.ts';
import { readFormatting } from './formattingTokens.ts';
import { knownStyles } from './knownStyles.ts';
import type { StyleDefinition } from './StyleDefinition.ts';
import { tableGrid } from './tablePresets.ts';
import { coloredTableStyles, plainTableStyles } from './tableStyleTemplates.ts';
import { tableOfFigures } from './tocPresets.ts';

const kinds: Readonly<Record<string, number>> = {
  p: styletype_Paragraph,
  c: styletype_Character,
  n: styletype_Numbering,
};

const plainFont = 'DefaultParagraphFont';
const plainTable = 'TableNormal';

/** Definitions by key; each is made when it is first asked for. */
const makers = new Map<string, () => StyleDefinition>();
/** Keys by name. Files differ in capitals. */
const keys = new Map<string, string>();
const names = new Map<string, string>();

function declare(key: string, name: string, make: () => StyleDefinition): void {
  makers.set(key, make);
  keys.set(name.toLowerCase(), key);
  names.set(key, name);
}

const formatted = (...words: string[]): CTableStylePr => {
  const format = new CTableStylePr();
  for (const part of words) readFormatting(format, part);
  return format;
};

const linked = new Set<string>();
const characterKey = (key: string): string => `${key}Char`;

function declareKnownStyles(): void {
  for (const row of knownStyles.trim().split('\n')) {
    const [key, name, kind, base, next, link, priority, flags, paragraph, text] = row.split('|') as string[];
    const shared = {
      UiPriority: Number(priority),
      ...(flags!.includes('q') && { QFormat: true }),
      ...(flags!.includes('s') && { SemiHidden: true }),
      ...(flags!.includes('u') && { UnhideWhenUsed: true }),
    };
    declare(key!, name!, () => {
      const { ParaPr, TextPr } = formatted(paragraph!, text!);
      return {
        Name: name!,
        Type: kinds[kind!]!,
        ...(base && { BasedOn: base }),
        ...(next && { Next: next }),
        ...(link && { Link: characterKey(key!) }),
        ...shared,
        TextPr,
        ParaPr,
      };
    });
    if (!link) continue;
    linked.add(key!);
    // The character style with the same formatting, for parts of a paragraph.
    declare(characterKey(key!), link, () => ({
      Name: link,
      Type: styletype_Character,
      BasedOn: base && linked.has(base) ? characterKey(base) : plainFont,
      Link: key!,
      UiPriority: Number(priority),
      TextPr: formatted(text!).TextPr,
    }));
  }
}

const accents = ['', '1', '2', '3', '4', '5', '6'];
const compactText = 'after 0,line 240';

function declareTable(
  name: string,
  priority: number,
  template: Readonly<Record<string, string>>,
  color = 'text1',
): void {
  const words = (part: string): string => (template[part] ?? '').replaceAll('@', color);
  declare(name.replaceAll(' ', ''), name, () => {
    const { TextPr, ParaPr, TablePr, TableCellPr } = formatted(compactText, words('table'), words('cells'));
    TablePr.TableStyleRowBandSize = 1;
    TablePr.TableStyleColBandSize = 1;
    const parts: Partial<Record<ConditionalPart, CTableStylePr>> = {};
    for (const part of conditionalParts) if (template[part]) parts[part] = formatted(words(part));
    return {
      Name: name,
      Type: styletype_Table,
      BasedOn: plainTable,
      UiPriority: priority,
      TextPr,
      ParaPr,
      TablePr,
      TableCellPr,
      ...parts,
    };
  });
}

const numberIn = (name: string): number => Number(/\d/.exec(name)?.[0]);

function declareTables(): void {
  declare(plainTable, 'Normal Table', () => {
    const { TableInd, TableCellMar } = tableGrid().TablePr as Record<string, object>;
    return {
      Name: 'Normal Table',
      Type: styletype_Table,
      UiPriority: 99,
      SemiHidden: true,
      UnhideWhenUsed: true,
      TablePr: { TableInd, TableCellMar },
    };
  });
  declare('TableGrid', 'Table Grid', () => ({
    Name: 'Table Grid',
    Type: styletype_Table,
    BasedOn: plainTable,
    ...tableGrid(),
  }));
  declare('TableGridLight', 'Grid Table Light', () => ({
    Name: 'Grid Table Light',
    Type: styletype_Table,
    BasedOn: plainTable,
    ...tableGrid(CreateThemeUnifill(EThemeColor.themecolorBackground1, null, 191)!),
  }));
  for (const [name, template] of Object.entries(plainTableStyles)) declareTable(name, 40 + numberIn(name), template);
  for (const [name, template] of Object.entries(coloredTableStyles)) {
    for (const accent of accents) {
      const priority = 45 + numberIn(name);
      if (accent) declareTable(`${name} Accent ${accent}`, priority, template, `accent${accent}`);
      else declareTable(name, priority, template);
    }
  }
}

declareKnownStyles();
declare('TableofFigures', 'table of figures', () => ({
  Name: 'table of figures',
  Type: styletype_Paragraph,
  BasedOn: 'Normal',
  Next: 'Normal',
  ...tableOfFigures(c_oKweTOFStylesType.Formal),
}));
const keysOfTexts = new Set(makers.keys());
declareTables();

/** Whether a built-in style is one that tables can be given; the plain one is what each table starts from. */
export const isTableStyle = (key: string): boolean => !keysOfTexts.has(key) && key !== plainTable;

const definitions = new Map<string, StyleDefinition>();

/** The definition of a built-in style by its key. */
export function getDefinitionByKey(key: string): StyleDefinition | null {
  let definition = definitions.get(key);
  if (!definition) {
    definition = makers.get(key)?.();
    if (definition) definitions.set(key, definition);
  }
  return definition ?? null;
}

/** The key of the built-in style of this name, under which files have it. */
export const getDefaultStyleKey = (name: string): string | undefined => keys.get(name.toLowerCase());

/** How a built-in style looks before anybody changes it; null for any other name. Callers only read it. */
export function getDefaultStyleObject(name: string): StyleDefinition | null {
  const key = getDefaultStyleKey(name);
  return key === undefined ? null : getDefinitionByKey(key);
}

/** The name of the built-in style that a definition refers to by this key. */
export const getDefaultStyleName = (key: string): string | null => names.get(key) ?? null;

/** The keys of all built-in styles. */
export const builtInStyleKeys = (): string[] => [...makers.keys()];

/** Styles of older versions of the format, which documents bring along. */
const olderTables =
  /^(?:(?:light|medium|dark|colorful) (?:shading|list|grid)(?: [123])?(?: accent [1-6])?|table (?:simple|classic|colorful|columns|grid|list|3d effects|subtle|web) \d|table (?:contemporary|elegant|professional|theme))$/i;

/** Whether all programs know a style of this name. They differ in its capitals. */
export const isUsualName = (name: string): boolean => getDefaultStyleKey(name) !== undefined || olderTables.test(name);

/** Whether the format itself knows a style of this name. */
export function isFormatStyle(name: string): boolean {
  const key = getDefaultStyleKey(name);
  return key === undefined ? olderTables.test(name) : !key.endsWith('Char');
}
