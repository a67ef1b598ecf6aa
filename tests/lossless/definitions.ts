import type { XmlElement } from '#converter/xml/XmlElement.ts';
import { linked, type Part } from './parts.ts';

// Ids that mean something in their own file only. What they lead to is compared in the place where it is used.

/** Lists of definitions by their paths: the part that has them, and the attribute with the id where it is not the place. */
const lists = {
  'w:numbering/w:abstractNum': ['numbering', 'w:abstractNumId'],
  'w:numbering/w:num': ['numbering', 'w:numId'],
  'w:footnotes/w:footnote': ['footnotes', 'w:id'],
  'w:endnotes/w:endnote': ['endnotes', 'w:id'],
  'w:comments/w:comment': ['comments', 'w:id'],
  'styleSheet/numFmts/numFmt': ['styles', 'numFmtId'],
  'styleSheet/fonts/font': ['styles'],
  'styleSheet/fills/fill': ['styles'],
  'styleSheet/borders/border': ['styles'],
  'styleSheet/cellStyleXfs/xf': ['styles'],
  'styleSheet/cellXfs/xf': ['styles'],
  'styleSheet/dxfs/dxf': ['styles'],
  'sst/si': ['sharedStrings'],
} as const;

export type ListName = keyof typeof lists;

export const isDefinition = (path: string): boolean => path in lists;

/** Attributes that hold such ids, and the lists that they mean. */
export const references: readonly (readonly [place: RegExp, list: ListName])[] = [
  [/w:num\/w:abstractNumId@w:val$/, 'w:numbering/w:abstractNum'],
  [/w:numPr\/w:numId@w:val$/, 'w:numbering/w:num'],
  [/w:footnoteReference@w:id$/, 'w:footnotes/w:footnote'],
  [/w:endnoteReference@w:id$/, 'w:endnotes/w:endnote'],
  [/w:commentReference@w:id$/, 'w:comments/w:comment'],
  [/xf@numFmtId$/, 'styleSheet/numFmts/numFmt'],
  [/xf@fontId$/, 'styleSheet/fonts/font'],
  [/xf@fillId$/, 'styleSheet/fills/fill'],
  [/xf@borderId$/, 'styleSheet/borders/border'],
  [/(xf|cellStyle)@xfId$/, 'styleSheet/cellStyleXfs/xf'],
  [/^(c|row)@s$|\/col@style$/, 'styleSheet/cellXfs/xf'],
  [/@\w*[dD]xfId$/, 'styleSheet/dxfs/dxf'],
];

/** An element with the part whose relationships it means. */
export interface Definition {
  readonly part: Part;
  readonly element: XmlElement;
}

const volatile = /\b(TODAY|NOW|RAND|RANDBETWEEN|RANDARRAY|CELL|INFO)\(/;

/** The definitions of one file. */
export class Definitions {
  private readonly found = new Map<ListName, ReadonlyMap<string, Definition>>();

  /** Whether results of formulas change by themselves. */
  readonly isVolatile: boolean;

  constructor(private readonly file: Part) {
    const isVolatile = ({ name, text, children }: XmlElement): boolean =>
      (name === 'f' && volatile.test(text)) || children.some(isVolatile);
    const sheets = linked(file, 'officeDocument')?.links.values() ?? [];
    this.isVolatile = [...sheets].some(({ kind, part }) => kind === 'worksheet' && part?.root && isVolatile(part.root));
  }

  find(list: ListName, id: string): Definition | undefined {
    let known = this.found.get(list);
    if (!known) {
      const [kind, attribute] = lists[list];
      const part = linked(this.file, 'officeDocument', kind);
      let elements = part?.root ? [part.root] : [];
      for (const name of list.split('/').slice(1)) elements = elements.flatMap((element) => element.all(name));
      known = new Map(
        elements.map((element, index) => [
          (attribute && element.get(attribute)) ?? String(index),
          { part: part!, element },
        ]),
      );
      this.found.set(list, known);
    }
    return known.get(id);
  }
}
