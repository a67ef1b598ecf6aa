import { addMethods, type MethodsIn } from '../../../../common/base/methods.ts';
import { mapPrstColor } from '../../../../common/format/colors/presetColors.ts';
import { CDocumentColor } from '../../../../common/formatting/CDocumentColor.ts';
import { CRFonts } from '../../../../common/formatting/text/CRFonts.ts';
import type { CTextPr } from '../../../../common/formatting/text/CTextPr.ts';
import { StaxParser } from '../../../../common/xml/StaxParser.ts';
import { ConvertWord } from '../autocorrect/lists.ts';
import { type Equation, equationClasses, type MathArgument, type MathItem } from '../model.ts';
import { mathMLElements } from './mathMLElements.ts';
import { mathMLNodes } from './mathMLNodes.ts';
import { mathMLTables } from './mathMLTables.ts';

export type Attributes = Readonly<Record<string, string>>;

/** An operator at which the markup breaks the line, and the id of what the next line is aligned to. */
interface PendingBreak {
  readonly element: MathItem;
  readonly indenttarget: string | undefined;
}

interface MathMLData {
  'mo-linebreak-todo': Map<MathItem, PendingBreak>;
  'mo-id': Map<string, MathItem>;
}

const normalSize = 16;
const namedSizes = new Map([
  ['normal', normalSize],
  ['small', 12],
  ['big', 20],
]);

/** Names that markup has for signs, where the words of equations are others. */
const entities: Readonly<Record<string, string | undefined>> = {
  ...{ ApplyFunction: '\u2061', af: '\u2061', InvisibleTimes: '\u2062', it: '\u2062', InvisibleComma: '\u2063' },
  ...{ ic: '\u2063', thinsp: '\u2009', infin: '∞', minus: '−', PlusMinus: '±', sdot: '⋅', middot: '·', hellip: '…' },
  ...{ rarr: '→', larr: '←', harr: '↔', rArr: '⇒', lArr: '⇐', hArr: '⇔', RightArrow: '→', part: '∂', radic: '√' },
  ...{ asymp: '≈', isin: '∈', sub: '⊂', sup: '⊃', sube: '⊆', supe: '⊇', empty: '∅', and: '∧', or: '∨', not: '¬' },
  ...{ lang: '⟨', rang: '⟩', ang: '∠', there4: '∴', exist: '∃', OverBar: '¯', UnderBar: '▁', Hat: '^' },
  ...{ DifferentialD: 'ⅆ', ExponentialE: 'ⅇ', ImaginaryI: 'ⅈ' },
};

const groups = [mathMLNodes, mathMLElements, mathMLTables] as const;

export interface MathMLReader extends MethodsIn<typeof groups> {}

/** Reads MathML presentation markup into equations. */
export class MathMLReader {
  mathMLData: MathMLData = { 'mo-linebreak-todo': new Map(), 'mo-id': new Map() };
  /** What the markup says of contents and items, for later decisions. */
  private mathml_metadata = new WeakMap<object, Record<string, string>>();

  toParaMath(text: string | undefined, textPr?: CTextPr): Equation {
    this.mathMLData = { 'mo-linebreak-todo': new Map(), 'mo-id': new Map() };
    const equation = new equationClasses.ParaMath();
    const reader = new StaxParser((text ?? '').replace(/<br[^>]*>/giu, ''));
    if (!reader.ReadNextNode() || reader.GetNameNoNS() !== 'math') {
      equation.Root.Correct_Content(true);
      return equation;
    }
    this.handleMathContent(reader, equation, equation.Root);
    equation.Root.Correct_Content(true);
    equation.SetParagraph(null);
    if (textPr) {
      textPr.RFonts ??= new CRFonts();
      textPr.RFonts.SetAll('Cambria Math', -1);
      equation.ApplyTextPr(textPr, undefined, true);
    }
    return equation;
  }

  handleMathContent(reader: StaxParser, equation: Equation, root: MathArgument): void {
    equation.getGlobalAttributes?.(this.GetAttributes(reader));
    this.addItems(root, this.readRow(reader));
  }

  /** The attributes of the current element. */
  GetAttributes(reader: StaxParser): Attributes {
    return reader.ReadAttributes();
  }

  metadataOf(target: object): Record<string, string> {
    let data = this.mathml_metadata.get(target);
    if (!data) this.mathml_metadata.set(target, (data = {}));
    return data;
  }

  /** Adds an element, or the items of an argument, at the end. */
  addFlatToMathContent(content: MathArgument, item: MathItem | MathArgument): void {
    const items = 'CurPos' in item && 'Add_Element' in item ? [...item.Content] : [item as MathItem];
    content.ConcatToContent(content.Content.length, items);
  }

  /** Adds items, with the line breaks that wait for them. */
  addItems(content: MathArgument, items: readonly MathItem[]): void {
    for (const item of items) {
      this.addFlatToMathContent(content, item);
      if (this.checkLinebreak(item)) item.Set_MathForcedBreak?.(true);
    }
  }

  contentOf(items: readonly MathItem[]): MathArgument {
    const content = new equationClasses.MathContent();
    this.addItems(content, items);
    content.Correct_Content(true);
    return content;
  }

  /** The content of the current element's node. */
  readMathMLContent(reader: StaxParser): MathArgument {
    const items = this.readMathMLNode(reader);
    const content = this.contentOf(items);
    const [first] = items;
    if (first && items.length === 1) Object.assign(this.metadataOf(content), this.metadataOf(first));
    return content;
  }

  /** The items of all children in one content. */
  readMathMLContentOnLevel(reader: StaxParser): MathArgument | undefined {
    const items = this.readRow(reader);
    return items.length ? this.contentOf(items) : undefined;
  }

  /** Each child as a content of its own. */
  readChildren(reader: StaxParser): MathArgument[] {
    const depth = reader.GetDepth();
    const children: MathArgument[] = [];
    while (reader.ReadNextSiblingNode(depth)) children.push(this.readMathMLContent(reader));
    return children;
  }

  /** Whether an item is a pending line break that is aligned to something known. It is pending no longer then. */
  checkLinebreak(item: MathItem): boolean {
    const pending = this.mathMLData['mo-linebreak-todo'].get(item);
    this.mathMLData['mo-linebreak-todo'].delete(item);
    return pending !== undefined && this.mathMLData['mo-id'].has(pending.indenttarget ?? '');
  }

  /** A run of text in a style: a `STY_` number. */
  runOf(text: string, mathStyle?: number): MathItem {
    const content = new equationClasses.MathContent();
    content.Add_Text(text, null, mathStyle);
    return content.Content[0]!;
  }

  /** Applies the attributes that every token can have, and adds the item to the list. */
  proceedMathMLDefaultAttributes(attributes: Attributes, list: MathItem[], item: MathItem): void {
    const { mathcolor, mathbackground, mathsize, stretchy } = attributes;
    const color = colorOf(mathcolor);
    if (color) item.Set_Color?.(color);
    const background = colorOf(mathbackground);
    if (background) item.Set_HighLight?.(background);
    const size = sizeOf(mathsize);
    if (size) item.SetFontSize?.(size);
    if (stretchy === 'false') this.metadataOf(item)['stretchy'] = 'false';
    list.push(item);
  }

  /** The text of a token. Entities that XML doesn't know are looked up among the words of equations. */
  textOfToken(reader: StaxParser): string {
    // Spaces that mustn't break are a part of the text.
    const text = reader
      .GetTextDecodeXml()
      .replace(/[ \t\r\n]+/gu, ' ')
      .replace(/^ | $/gu, '');
    return text.replace(/&(\w+);/gu, (entity, name: string) => {
      return (Object.hasOwn(entities, name) && entities[name]) || (ConvertWord(`\\${name}`, true) ?? entity);
    });
  }
}

function colorOf(name: string | undefined): CDocumentColor | undefined {
  const value = name !== undefined && Object.hasOwn(mapPrstColor, name) ? mapPrstColor[name] : undefined;
  return value === undefined ? undefined : new CDocumentColor(value >> 16, (value >> 8) & 255, value & 255);
}

function sizeOf(size: string | undefined): number | undefined {
  if (!size?.endsWith('%')) return namedSizes.get(size ?? '');
  const share = Number(size.slice(0, -1));
  return share ? (normalSize * share) / 100 : undefined;
}

addMethods(MathMLReader, groups);

/** The reader of the namespace. */
export const MathML = new MathMLReader();
