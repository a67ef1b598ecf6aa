import type { BlockContainer } from '../../../word/document/documentServices.ts';
import type { ParaHyperlink } from '../../../word/fields/ParaHyperlink.ts';
import type { ParaMath } from '../../../word/math/ParaMath.ts';
import type { CParagraphContentBase } from '../../../word/paragraph/items/CParagraphContentBase.ts';
import type { Paragraph } from '../../../word/paragraph/Paragraph.ts';
import { convertKerning } from '../../../word/run/kerning.ts';
import type { ParaRun } from '../../../word/run/ParaRun.ts';
import { c_oKweFill } from '../../base/codes/drawing.ts';
import { para_Hyperlink, para_Math, para_Math_Run, para_Run } from '../../base/codes/paraItems.ts';
import { CRGBColor, CSchemeColor } from '../../format/colors/colorKinds.ts';
import { CreateSolidFillRGB } from '../../format/fills/createFill.ts';
import { CDocumentColor } from '../../formatting/CDocumentColor.ts';
import { mirroredAlignment } from '../../formatting/paragraph/mirroredAlignment.ts';
import type { CTextPr } from '../../formatting/text/CTextPr.ts';
import { convertItems, type ItemRules } from './convertItems.ts';
import { lookAround, rewriteLooks } from './equationLooks.ts';

// Text of drawings on its way into a text document. It is new text that no history knows, as that of the other way.

const mathFont = 'Cambria Math';
/** From here on nobody sees that a fill lets something through. */
const opaque = 254.5;

/** The same with another fill of the letters, where the document has no such colour of text. */
function withWordColor(Pr: CTextPr): CTextPr | null {
  const { Unifill: source } = Pr;
  const fill = source?.fill;
  if (!source || !fill) return null;
  const copy = Pr.Copy();
  const asEffect = (): CTextPr => {
    copy.TextFill = copy.Unifill;
    copy.Unifill = undefined;
    return copy;
  };
  switch (fill.type) {
    case c_oKweFill.FILL_TYPE_SOLID: {
      const color = fill.color?.color;
      if (!fill.color || !color) return null;
      if (color instanceof CSchemeColor) {
        if (!fill.color.Mods?.Mods.length) return null;
        if (!fill.color.canConvertPPTXModsToWord()) return asEffect();
        copy.Unifill!.convertToWordMods();
        return copy;
      }
      // A colour that lets something through is no plain one.
      const isOpaque = (source.transparent ?? 255) >= opaque && fill.color.getModValue('alpha') === undefined;
      if (!(color instanceof CRGBColor) || !isOpaque) return asEffect();
      const { R, G, B } = color.RGBA;
      copy.Color = new CDocumentColor(R, G, B);
      copy.Unifill = undefined;
      return copy;
    }
    case c_oKweFill.FILL_TYPE_PATT:
    case c_oKweFill.FILL_TYPE_BLIP:
      copy.TextFill = CreateSolidFillRGB(0, 0, 0);
      copy.Unifill = undefined;
      return copy;
    default:
      return asEffect();
  }
}

/** Files of text documents know no highlight of drawings. */
function convertHighlight(textPr: CTextPr): void {
  const { HighlightColor } = textPr;
  if (!HighlightColor) return;
  const { R, G, B } = HighlightColor.saveSourceFormatting().RGBA;
  textPr.HighLight = new CDocumentColor(R, G, B);
  textPr.HighlightColor = undefined;
}

/** The formatting of a run as a text document has it; null where that is the same. */
export function CheckWordRunPr(Pr: CTextPr, bMath = false): CTextPr | null {
  const converted = withWordColor(Pr) ?? (Pr.kept || Pr.HighlightColor ? Pr.Copy() : null);
  if (converted) {
    convertKerning(converted, false);
    convertHighlight(converted);
  }
  if (!bMath) return converted;
  const copy = Pr.Copy();
  copy.RFonts.SetAll(mathFont);
  return copy;
}

/** The same over what the paragraph gives its runs, which no paragraph of a document does. */
function overGiven(own: CTextPr, given: CTextPr | null | undefined, isMath: boolean): CTextPr | null {
  const converted = CheckWordRunPr(own, isMath);
  if (!given) return converted;
  const merged = given.Copy();
  merged.Merge(converted ?? own);
  return CheckWordRunPr(merged) ?? merged;
}

/** Rewrites the formatting of what a paragraph holds. */
export function CheckWordParagraphContent(aContent: readonly CParagraphContentBase[], oTextPr?: CTextPr | null): void {
  const checkWith =
    (given?: CTextPr | null) =>
    (run: ParaRun): undefined => {
      const textPr = overGiven(run.Pr, given, run.Type === para_Math_Run);
      if (textPr) run.Set_Pr(textPr);
    };
  const around = oTextPr && lookAround(oTextPr);
  const rules: ItemRules = {
    [para_Run]: checkWith(oTextPr),
    [para_Math_Run]: checkWith(oTextPr),
    [para_Hyperlink]: ({ Content }: ParaHyperlink) => convertItems(Content, rules),
    [para_Math]: ({ Root }: ParaMath) => {
      rewriteLooks(Root, (own) => overGiven(own, around, true) ?? own);
      return undefined;
    },
  };
  convertItems(aContent, rules);
}

/** A paragraph of a text document with what one of a drawing says. */
export function ConvertParagraphToWord(paragraph: Paragraph, docContent?: BlockContainer | null): Paragraph {
  const { bFromDocument } = paragraph;
  paragraph.bFromDocument = true;
  let copy: Paragraph;
  try {
    copy = paragraph.Copy(docContent ?? paragraph.Parent);
  } finally {
    paragraph.bFromDocument = bFromDocument;
  }
  // Documents know no spaces that are shares of a line.
  const { Spacing, DefaultRunPr: given } = copy.Pr;
  for (const side of ['Before', 'After'] as const) {
    if (typeof Spacing[`${side}Pct`] !== 'number') continue;
    Spacing[side] = paragraph.gapOf(copy.Pr, side);
    Spacing[`${side}Pct`] = undefined;
  }
  // What is left of such text in documents is right on slides.
  if (copy.Pr.Bidi) copy.Pr.Jc = mirroredAlignment(copy.Pr.Jc);
  CheckWordParagraphContent(copy.Content, given);
  // In a document the mark makes its line higher and lends its look to the label of a list: on slides, the text does.
  let mark = overGiven(copy.TextPr.Value, given, false);
  copy.CheckRunContent((run) => {
    if (!run.IsEmpty()) mark = run.Pr;
    return !run.IsEmpty();
  });
  if (mark) copy.setMarkTextPr(mark);
  return copy;
}
