import type { CBlockLevelSdt } from '../../../word/controls/CBlockLevelSdt.ts';
import type { CInlineLevelSdt } from '../../../word/controls/CInlineLevelSdt.ts';
import type { BlockContainer, BlockElement } from '../../../word/document/documentServices.ts';
import { CPresentationField } from '../../../word/fields/CPresentationField.ts';
import { ParaHyperlink } from '../../../word/fields/ParaHyperlink.ts';
import type { ParaMath } from '../../../word/math/ParaMath.ts';
import type { CNumberingLvl } from '../../../word/numbering/CNumberingLvl.ts';
import type { CParagraphContentBase } from '../../../word/paragraph/items/CParagraphContentBase.ts';
import { copiesOf } from '../../../word/paragraph/items/itemCopies.ts';
import { Paragraph } from '../../../word/paragraph/Paragraph.ts';
import type { CRunBreak } from '../../../word/run/elements/CRunBreak.ts';
import type { CRunKept } from '../../../word/run/elements/CRunKept.ts';
import { convertKerning } from '../../../word/run/kerning.ts';
import { ParaRun } from '../../../word/run/ParaRun.ts';
import { c_nMaxHyperlinkLength } from '../../base/codes/binary/spreadsheetSheet.ts';
import {
  BULLET_TYPE_BULLET_AUTONUM,
  BULLET_TYPE_COLOR_CLR,
  numbering_presentationnumfrmt_Char,
  numbering_presentationnumfrmt_None,
} from '../../base/codes/bullets.ts';
import { c_oKweFill } from '../../base/codes/drawing.ts';
import {
  c_oKweNumberingFormat as formats,
  c_oKweNumberingSuff as suffixes,
} from '../../base/codes/numberingFormats.ts';
import {
  para_Bookmark,
  para_Comment,
  para_Drawing,
  para_End,
  para_EndnoteRef,
  para_EndnoteReference,
  para_Field,
  para_FieldChar,
  para_FootnoteRef,
  para_FootnoteReference,
  para_Hyperlink,
  para_InlineLevelSdt,
  para_InstrText,
  para_Kept,
  para_Math,
  para_NewLine,
  para_PageCount,
  para_PageNum,
  para_RevisionMove,
  para_Run,
} from '../../base/codes/paraItems.ts';
import { highlight_None, reviewtype_Remove, tab_Bar, tab_Clear } from '../../base/codes/textFormatting.ts';
import { CBulletColor } from '../../format/bullets/bulletParts.ts';
import type { CBullet } from '../../format/bullets/CBullet.ts';
import type { CBulletType } from '../../format/bullets/CBulletType.ts';
import { createBullet } from '../../format/bullets/createBullet.ts';
import { CreateUniColorRGB } from '../../format/colors/CUniColor.ts';
import { CreateSolidFillRGB, CreateUniFillSchemeColorWidthTint } from '../../format/fills/createFill.ts';
import { getLvlTextOfScheme, schemeOfLabel } from '../../formatting/paragraph/autoNumbering.ts';
import { CParaPr } from '../../formatting/paragraph/CParaPr.ts';
import { CParaTabs } from '../../formatting/paragraph/CParaTabs.ts';
import type { DrawingBullet } from '../../formatting/paragraph/drawingBullet.ts';
import type { NumPr } from '../../formatting/paragraph/NumPr.ts';
import { CRFonts } from '../../formatting/text/CRFonts.ts';
import type { CRunElementBase } from '../../formatting/text/CRunElementBase.ts';
import { CTextPr } from '../../formatting/text/CTextPr.ts';
import { convertItems, type ItemRules } from './convertItems.ts';
import { lookAround, lookOver, rewriteLooks } from './equationLooks.ts';

// Text of documents on its way into drawings of slides and sheets. All of this makes new text that no history knows: it
// gets its ids where it is inserted, by being copied again.

/** These stand for something that only a text document has. */
const leftOut = new Set([
  para_End,
  para_Drawing,
  para_Comment,
  para_PageNum,
  para_PageCount,
  para_FootnoteReference,
  para_FootnoteRef,
  para_EndnoteReference,
  para_EndnoteRef,
  para_FieldChar,
  para_InstrText,
  para_Bookmark,
  para_RevisionMove,
]);
const isPageBreak = (element: CRunElementBase): boolean =>
  element.Type === para_NewLine && !(element as CRunBreak).IsLineBreak();

const linkColor = 11;

/** The kind of label that slides have for that of a list: they show no numbers of other levels. */
export function slideLabelOf(level: CNumberingLvl): number {
  const texts = level.GetLvlText();
  const at = texts.findLastIndex((one) => !one.IsText());
  const [before, after] = [texts[at - 1], texts[at + 1]].map((one) => (one?.IsText() ? String(one.Value) : ''));
  const isCounted = level.Format !== formats.Bullet && at >= 0;
  return (isCounted ? schemeOfLabel(level.Format, before!, after!) : undefined) ?? numbering_presentationnumfrmt_Char;
}

/** The label of an item with what stands behind it, where slides have none like it; null for others. */
function labelAsText(paragraph: Paragraph, numPr: NumPr | undefined): string | null {
  const level = paragraph.getNumberingLevel(numPr);
  if (!level?.IsNumbered()) return null;
  const index = numPr!.Lvl ?? 0;
  const pattern = level.GetLvlText().map((one) => (one.IsText() ? one.Value : `%${Number(one.Value) + 1}`));
  if (pattern.join('') === getLvlTextOfScheme(slideLabelOf(level), index)) return null;
  const counters = paragraph.getNumberingCounters();
  const num = counters && paragraph.LogicDocument?.GetNumbering?.()?.GetNum(numPr!.NumId!);
  if (!num) return null;
  const text = num.GetText(index, counters, false, paragraph.GetNumberingTextPr().Lang);
  return text && text + ({ [suffixes.Tab]: '\t', [suffixes.Space]: ' ' }[level.GetSuff()] ?? '');
}

/** Private codes, under which files of text documents have the signs of symbol fonts. */
const privateUse = 0xf000;

/** What slides have before a paragraph for the label of a list: a number, a picture or a sign with its font and colour. */
export function bulletOf(level: CNumberingLvl): CBullet {
  const kind = slideLabelOf(level);
  if (kind !== numbering_presentationnumfrmt_Char) {
    const bullet = createBullet(kind);
    if (level.Start > 1) bullet.bulletType!.startAt = level.Start;
    return bullet;
  }
  const picture = level.GetImage();
  const sign = level.GetLvlText().flatMap((one) => (one.IsText() ? String(one.Value) : []));
  const [code] = Array.from(sign.join('').trim(), (one) => one.codePointAt(0)!);
  const { RFonts, Unifill } = asDrawn(level.TextPr.Copy());
  const font = RFonts.Ascii?.Name ?? RFonts.HAnsi?.Name ?? null;
  const character = code && String.fromCodePoint(code >> 8 === privateUse >> 8 ? code & 0xff : code);
  const bullet = createBullet(kind, character || undefined, character ? font : undefined);
  if (picture) bullet.fillBulletImage(picture);
  const color = Unifill?.fill?.type === c_oKweFill.FILL_TYPE_SOLID ? Unifill.fill.color : null;
  if (color) {
    bullet.bulletColor = new CBulletColor(BULLET_TYPE_COLOR_CLR);
    bullet.bulletColor.UniColor = color.createDuplicate();
  }
  return bullet;
}

/** What text on a slide looks like where nothing is said. */
function usualTextPr(): CTextPr {
  const usual = new CTextPr();
  usual.InitDefault();
  // Sizes come from the place there, and fonts from the theme.
  usual.FontSize = undefined;
  usual.FontSizeCS = undefined;
  usual.RFonts = new CRFonts();
  return usual;
}

/** Colours and kerning of text documents as slides have them. */
function asDrawn(textPr: CTextPr): CTextPr {
  convertKerning(textPr, true);
  const { Color, HighLight } = textPr;
  if (Color && !Color.Auto && !textPr.Unifill) textPr.Unifill = CreateSolidFillRGB(Color.r, Color.g, Color.b);
  else if (textPr.Unifill?.checkWordMods()) {
    textPr.Unifill = textPr.Unifill.createDuplicate();
    textPr.Unifill.convertToPPTXMods();
  }
  textPr.Color = undefined;
  if (HighLight && HighLight !== highlight_None)
    textPr.HighlightColor = CreateUniColorRGB(HighLight.r, HighLight.g, HighLight.b);
  textPr.HighLight = undefined;
  return textPr;
}

/** Everything that styles gave, as far as text on slides doesn't look so anyway. */
function withoutStyles(look: CTextPr): CTextPr {
  look.DropGiven(usualTextPr());
  look.RStyle = undefined;
  look.FontFamily = undefined;
  look.FontRef = undefined;
  look.Shd = undefined;
  return asDrawn(look);
}

/** Styles stay behind: what they gave the run is its own now. */
function ownLook(run: ParaRun): CTextPr {
  const paragraph = run.Paragraph;
  if (!paragraph?.bFromDocument) return run.Pr.Copy();
  if (!paragraph.Parent) return asDrawn(run.Pr.Copy());
  const compiled = run.Get_CompiledPr();
  const ground = compiled.Shd?.Get_Color(paragraph);
  const look = withoutStyles(compiled);
  look.Lang = run.Pr.Lang.Copy();
  // Slides have one ground for text. White is that of the paper.
  if (ground && !ground.Auto && Math.min(ground.r, ground.g, ground.b) < 255)
    look.HighlightColor ??= CreateUniColorRGB(ground.r, ground.g, ground.b);
  return look;
}

function lookOf(run: ParaRun): CTextPr {
  const look = ownLook(run);
  look.RStyle = undefined;
  look.FontScale = undefined;
  if (look.TextFill) {
    look.Unifill = look.TextFill;
    look.TextFill = undefined;
  }
  return look;
}

export function CopyRunToPPTX(Run: ParaRun, Paragraph: Paragraph | null, bHyper = false): ParaRun {
  const run = new ParaRun(Paragraph);
  const textPr = lookOf(Run);
  if (bHyper) {
    textPr.Unifill ??= CreateUniFillSchemeColorWidthTint(linkColor, 0);
    textPr.Underline = true;
  }
  run.Set_Pr(textPr);
  const elements = Run.Content.flatMap((element) => {
    if (leftOut.has(element.Type) || isPageBreak(element)) return [];
    return element.Type === para_Kept ? lettersOf(element as CRunKept) : element.Copy();
  });
  run.ConcatToContent(elements);
  return run;
}

/** What only files of documents have is its letters here. */
function lettersOf(element: CRunKept): readonly CRunElementBase[] {
  const run = new ParaRun();
  run.AddText(element.GetText());
  return run.Content;
}

/** An equation that stood among words of a style has their size and colour on a slide, too. */
function copyEquation(equation: ParaMath): CParagraphContentBase[] {
  const paragraph = equation.GetParagraph();
  const isStyled = paragraph?.bFromDocument && paragraph.Parent;
  const around = isStyled ? lookAround(paragraph.Get_CompiledPr2(false).TextPr) : new CTextPr();
  around.DropGiven(usualTextPr());
  const copies = copiesOf(equation, false, {});
  for (const copy of copies) rewriteLooks((copy as ParaMath).Root, (own) => asDrawn(lookOver(around, own)));
  return copies;
}

export function CopyPresentationFieldToPPTX(oOldPF: CPresentationField, oParagraph: Paragraph): ParaRun {
  return oOldPF.Copy(false, { Paragraph: oParagraph }) as ParaRun;
}

interface Holder {
  readonly Content: readonly CParagraphContentBase[];
}

/** A link, or its text where the address is too long for one. */
export function ConvertHyperlinkToPPTX(hyperlink: ParaHyperlink, paragraph: Paragraph): CParagraphContentBase[] {
  const link = new ParaHyperlink();
  link.Value = hyperlink.Value && hyperlink.url;
  link.ToolTip = hyperlink.ToolTip;
  const inside = ({ Content }: Holder): CParagraphContentBase[] => convertItems(Content, rules);
  const rules: ItemRules = {
    [para_Run]: (run: ParaRun) => (isUnseen(run) ? [] : [CopyRunToPPTX(run, paragraph, true)]),
    [para_Hyperlink]: (inner: ParaHyperlink) => ConvertHyperlinkToPPTX(inner, paragraph),
    [para_InlineLevelSdt]: inside,
    [para_Field]: inside,
  };
  const items = inside(hyperlink);
  // What leads to a place in the document leads nowhere on a slide.
  if (!link.Value || link.Value.length > c_nMaxHyperlinkLength) return items;
  for (const item of items) link.AddToContent(link.Content.length, item);
  return [link];
}

/** Text that is hidden, or was removed and is there only until somebody approves that: slides would show it. */
const isUnseen = (run: ParaRun): boolean => run.GetReviewType() === reviewtype_Remove || run.isHidden();

export function ConvertParagraphContentToPPTX(
  aOrigContent: readonly CParagraphContentBase[],
  oNewParagraph: Paragraph,
  bIsAddMath = false,
  bRemoveHyperlink = false,
): void {
  const inside = ({ Content }: Holder): CParagraphContentBase[] => convertItems(Content, rules);
  const rules: ItemRules = {
    [para_Run]: (run: ParaRun) => {
      if (run instanceof CPresentationField) return [CopyPresentationFieldToPPTX(run, oNewParagraph)];
      return isUnseen(run) ? [] : [CopyRunToPPTX(run, oNewParagraph)];
    },
    [para_Hyperlink]: (link: ParaHyperlink) =>
      bRemoveHyperlink
        ? convertItems(link.Content, {
            [para_Run]: (run: ParaRun) => (isUnseen(run) ? [] : [CopyRunToPPTX(run, oNewParagraph)]),
          })
        : ConvertHyperlinkToPPTX(link, oNewParagraph),
    [para_InlineLevelSdt]: (control: CInlineLevelSdt) => inside(control),
    // What a field shows is text.
    [para_Field]: inside,
    [para_Math]: (equation: ParaMath) => (bIsAddMath ? copyEquation(equation) : []),
  };
  for (const item of convertItems(aOrigContent, rules))
    oNewParagraph.AddToContent(oNewParagraph.Content.length - 1, item);
}

/** Indents, distances, tab stops and the label, without what paragraphs of slides have anyway. */
function paragraphLook(paragraph: Paragraph, label: string | null): CParaPr {
  if (!paragraph.bFromDocument) return paragraph.Pr.Copy();
  const { ParaPr: source } = paragraph.Parent ? paragraph.Get_CompiledPr2(false) : { ParaPr: paragraph.Pr };
  const look = new CParaPr();
  look.Jc = source.Jc;
  look.Bidi = source.Bidi;
  look.Ind = source.Ind.Copy();
  look.Spacing = source.Spacing.Copy();
  const usual = new CParaPr();
  usual.InitDefault();
  look.DropGiven(usual);
  look.Ind.DropGiven(usual.Ind);
  look.Spacing.DropGiven(usual.Spacing);
  const stops = source.Tabs?.Tabs.filter(({ Value }) => Value !== tab_Clear && Value !== tab_Bar) ?? [];
  if (stops.length) look.Tabs = Object.assign(new CParaTabs(), { Tabs: stops.map((stop) => stop.Copy()) });
  const level = paragraph.getNumberingLevel(source.NumPr);
  if (level) {
    look.Lvl = source.NumPr!.Lvl ?? 0;
    const bullet = label === null ? bulletOf(level) : createBullet(numbering_presentationnumfrmt_None);
    look.Bullet = bullet as unknown as DrawingBullet;
  }
  return look;
}

export function ConvertParagraphToPPTX(
  paragraph: Paragraph,
  newParent: BlockContainer | null = null,
  bIsAddMath = false,
  bRemoveHyperlink = false,
): Paragraph {
  const converted = new Paragraph(newParent, true);
  const isInText = paragraph.bFromDocument && paragraph.Parent !== null;
  const label = isInText ? labelAsText(paragraph, paragraph.Get_CompiledPr2(false).ParaPr.NumPr) : null;
  converted.Pr = paragraphLook(paragraph, label);
  if (label) {
    const run = new ParaRun(converted);
    run.Set_Pr(withoutStyles(paragraph.GetNumberingTextPr()));
    run.AddText(label);
    converted.AddToContent(0, run);
  }
  ConvertParagraphContentToPPTX(paragraph.Content, converted, bIsAddMath, bRemoveHyperlink);
  // An empty line is as high as its mark.
  const mark = paragraph.GetParaEndRun();
  if (mark) converted.setMarkTextPr(lookOf(mark));
  return converted;
}

/** On slides, an item counts on from those right before it that begin with the same number; others begin anew. */
function keepNumber({ Pr }: Paragraph, number: number, before: readonly Paragraph[]): void {
  const typeOf = (one: CParaPr): CBulletType | null => (one.Bullet as CBullet | undefined)?.bulletType ?? null;
  const own = typeOf(Pr);
  if (own?.type !== BULLET_TYPE_BULLET_AUTONUM) return;
  let next: number | null = null;
  let start = 1;
  for (const other of before.toReversed()) {
    const [level, type] = [other.Pr.Lvl ?? 0, typeOf(other.Pr)];
    if (level > Pr.Lvl!) continue;
    if (level < Pr.Lvl! || type?.type !== own.type || type.AutoNumType !== own.AutoNumType) break;
    const first = type.startAt ?? 1;
    if (next === null) next = start = first;
    if (first !== start) break;
    if (!other.IsEmpty()) next++;
  }
  own.startAt = next === number ? start : number;
}

/** Blocks as paragraphs: tables and controls give theirs. */
export function ConvertElementsToPPTX(
  aResult: Paragraph[],
  aElements: readonly BlockElement[],
  newParent: BlockContainer | null = null,
  bIsAddMath = false,
  bRemoveHyperlink = false,
): void {
  for (const element of aElements) {
    if (element.isHidden()) continue;
    if (element.IsBlockLevelSdt())
      ConvertElementsToPPTX(
        aResult,
        (element as CBlockLevelSdt).Content.Content,
        newParent,
        bIsAddMath,
        bRemoveHyperlink,
      );
    else
      for (const paragraph of element.IsParagraph()
        ? [element as Paragraph]
        : (element.GetAllParagraphs({ All: true }) as Paragraph[])) {
        const converted = ConvertParagraphToPPTX(paragraph, newParent, bIsAddMath, bRemoveHyperlink);
        const number = paragraph.bFromDocument ? paragraph.getNumberingCounters()?.at(-1) : undefined;
        if (number !== undefined) keepNumber(converted, number, aResult);
        aResult.push(converted);
      }
  }
}
