import { historyitem_type_Math } from '../../common/base/codes/objectTypes.ts';
import { para_Math } from '../../common/base/codes/paraItems.ts';
import { g_oTableId } from '../../common/base/globals.ts';
import { registerObjectClass } from '../../common/base/ids/objectClasses.ts';
import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { addMethods, type MethodsBeyond } from '../../common/base/methods.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import type { CParagraphContentBase } from '../paragraph/items/CParagraphContentBase.ts';
import { CParagraphContentWithContentBase } from '../paragraph/items/CParagraphContentWithContentBase.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CopyOptions } from '../run/copyOptions.ts';
import type { CSelectedContent } from '../transfer/CSelectedContent.ts';
import { CMathContent, type MathItem } from './content/CMathContent.ts';
import { equationDrawing } from './equationDrawing.ts';
import { equationEditing, withMathFonts } from './equationEditing.ts';
import { equationLayout } from './equationLayout.ts';
import { equationTyping } from './equationTyping.ts';
import { MathML } from './input/mathml/MathML.ts';
import { CMathRecalculateInfo } from './layout/records.ts';
import { getMathSettings } from './mathSettings.ts';

const groups = [equationLayout, equationDrawing, equationEditing, equationTyping] as const;

export interface ParaMath extends MethodsBeyond<CParagraphContentWithContentBase, typeof groups> {}

/** What a line of an equation that stands alone needs to be placed. */
export interface EquationLine {
  /** The line and the range of the paragraph. */
  line: number;
  range: number;
  width: number;
  indent: number;
  /** It ends at the right margin, whatever the equation's alignment. */
  isAtRight: boolean;
}

/**
 * An equation in a paragraph. It shares a line with other text, or stands alone: then it may fill several lines, and is
 * aligned in a way of its own. All that it holds hangs from its outermost argument.
 */
export class ParaMath extends CParagraphContentWithContentBase {
  readonly Type = para_Math;
  /** How an equation that stands alone is aligned. Justified ones are centred as a group. */
  Jc: number | undefined = undefined;
  Root = new CMathContent();
  /** The items of the outermost argument. */
  declare readonly Content: MathItem[];
  ParaMathRPI = new CMathRecalculateInfo();
  /** Where the operators of the first line stand, at which later lines may be aligned. */
  DispositionOpers: number[] = [];
  /** The width of a line that an equation has for itself; 0 within a text. */
  lineWidth = 0;
  /** The lines so far. */
  lines: EquationLine[] = [];
  /** Where the equation begins in each range, from what the line shows first. */
  starts = new Map<string, number>();

  /** The element of the file that it comes from, where that says more, and the equation as it was then. */
  original: { readonly source: string; readonly look: Uint8Array } | null = null;

  /** It stands alone, but the file has it as a part of its line: so it goes back, while nobody aligns it. */
  isLoneInLine = false;

  /** The attributes of the markup that it comes from. */
  globalAttributes: Readonly<Record<string, string>> = {};

  static fromLatex(text: string, textPr?: CTextPr): ParaMath {
    const equation = new ParaMath();
    const plain = text.replaceAll('&amp;', '&').replaceAll('&lt;', '<').replaceAll('&gt;', '>');
    equation.ConvertFromLaTeX(plain);
    if (textPr) equation.Apply_TextPr(withMathFonts(textPr), undefined, true);
    return equation;
  }

  static fromMathML(text: string, textPr?: CTextPr): ParaMath {
    return MathML.toParaMath(text, textPr) as unknown as ParaMath;
  }

  protected get emptyEnd(): number {
    return -1;
  }

  constructor() {
    super();
    this.takeRoot(this.Root);
    this.register();
  }

  private takeRoot(root: CMathContent): void {
    Object.assign(root, { bRoot: true, ParentElement: this, Parent: this });
    root.Set_ParaMath(this);
    this.Root = root;
  }

  override IsCursorPlaceable(): boolean {
    return true;
  }

  override SetParagraph(paragraph: Paragraph | null): void {
    this.Paragraph = paragraph;
    this.Root.SetParagraph(paragraph);
  }

  override Copy(isSelected = false, options?: CopyOptions): ParaMath {
    const copy = new ParaMath();
    copy.Jc = this.Jc;
    if (!isSelected) copy.original = this.original;
    this.Root.CopyTo(copy.Root, isSelected && this.Root.Selection.Use, options);
    copy.Root.Correct_Content(true);
    return copy;
  }

  /** A selection that ends at an edge of the equation takes nothing of it along. */
  override GetSelectedContent(selected: CSelectedContent): CParagraphContentBase | null {
    const part = super.GetSelectedContent(selected);
    return part?.IsEmpty() && !this.IsEmpty() ? null : part;
  }

  Get_Align(): number {
    return this.Jc ?? getMathSettings(this.Paragraph).defJc;
  }

  GetAlign(): number {
    return this.Get_Align();
  }

  Set_Inline(isInline: boolean): void {
    this.ParaMathRPI.bInline = isInline;
  }

  Is_Inline(): boolean {
    return this.ParaMathRPI.bInline;
  }

  IsInline(): boolean {
    return this.Is_Inline();
  }

  Get_Inline(): boolean {
    return this.Is_Inline();
  }

  Write_ToBinary2(writer: CMemory): void {
    writer.WriteLong(historyitem_type_Math);
    writer.WriteString2(this.Id);
    writer.WriteString2(this.Root.Id);
    writer.WriteLong(this.Jc ?? -1);
  }

  Read_FromBinary2(reader: FT_Stream2): void {
    Object.assign(this, { Id: reader.GetString2() });
    const root = g_oTableId.Get_ById<CMathContent>(reader.GetString2());
    const align = reader.GetLong();
    this.Jc = align < 0 ? undefined : align;
    if (root) this.takeRoot(root);
  }
}
addMethods(ParaMath, groups);
Object.defineProperty(ParaMath.prototype, 'Content', {
  get(this: ParaMath) {
    return this.Root.Content;
  },
});

/** What the outermost argument answers for the whole equation: a path leads into it without a level of its own. */
const answeredByRoot: readonly (keyof CParagraphContentBase)[] = [
  'Recalculate_Set_RangeEndPos',
  'Recalculate_SetRangeBounds',
  'IsEmpty',
  'IsEmptyRange',
  'Get_StartPos',
  'Get_EndPos',
  'Cursor_Is_Start',
  'Cursor_Is_End',
  'Cursor_Is_NeededCorrectPos',
  'MoveCursorToStartPos',
  'MoveCursorToEndPos',
  'CorrectContentPos',
  'Get_ParaContentPos',
  'Set_ParaContentPos',
  'setCurrentByPath',
  'Get_ParaPosByContentPos',
  'isPlaceInRange',
  'ConvertParaContentPosToRangePos',
  'Get_LeftPos',
  'Get_RightPos',
  'Get_WordStartPos',
  'Get_WordEndPos',
  'Get_StartRangePos',
  'Get_EndRangePos',
  'Get_StartRangePos2',
  'Get_EndRangePos2',
  'CheckRunContent',
  'IsSelectionUse',
  'RemoveSelection',
  'SelectAll',
  'Set_SelectionContentPos',
  'IsSelectionEmpty',
  'IsSelectedAll',
  'Selection_CheckParaContentPos',
  'Recalc_RunsCompiledPr',
  'Create_FontMap',
  'Get_AllFontNames',
  'CorrectContent',
  'Get_CompiledTextPr',
];
addMethods(ParaMath, [
  Object.fromEntries(
    answeredByRoot.map((name) => [
      name,
      function answer(this: ParaMath, ...given: unknown[]): unknown {
        return (this.Root[name] as (...given: unknown[]) => unknown)(...given);
      },
    ]),
  ),
]);
registerObjectClass(historyitem_type_Math, () => new ParaMath());
