import {
  c_oKweRelativeFromH,
  c_oKweRelativeFromV,
  drawing_Anchor,
  WRAPPING_TYPE_NONE,
} from '../../common/base/codes/binary/documentDrawings.ts';
import { fontslot_ASCII } from '../../common/base/codes/fontSlots.ts';
import { align_Center } from '../../common/base/codes/textFormatting.ts';
import { g_oTextMeasurer } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { KweWord } from '../../common/base/namespaces.ts';
import { g_dKoef_pt_to_mm, MMToTwips, TwipsToMM } from '../../common/base/units.ts';
import { getParaDrawing } from '../../common/format/shape/getParaDrawing.ts';
import type { CShape } from '../../common/shapes/objects/CShape.ts';
import type { CInlineLevelSdt } from '../controls/CInlineLevelSdt.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import type { CTableCell } from '../table/cell/CTableCell.ts';
import type { CSdtTextFormPr } from './formRecords.ts';

/** Nothing smaller can be seen or hit, in millimetres. */
const least = 0.001;
/** The frame around a text is so wide at least; one for a sign only as wide as that. */
const usualWidth = 50;
const usualHeight = 1.4;
/** What a text needs beside it, so that it stays in its line. */
const besideText = 2;

/** Nobody reads smaller ones, in points. */
const smallestLetters = 4;

/** The sign of a check box is this part of the frame around it. */
const signOfFrame = 1.2;
const signOfHeight = 0.8;

interface FormFrame {
  X: number;
  Y: number;
  W: number;
  H: number;
  Page: number;
}

/**
 * Forms of a fixed size: all of the text of a frame, which stands in the text as any drawing does. Whatever somebody
 * writes there, the frame stays as it was made.
 */
export const fixedForms = methodsOf<CInlineLevelSdt>()({
  /** The frame whose text the form is. */
  getFormFrame(): CShape | null {
    const content = this.IsForm() ? this.Paragraph?.Parent : null;
    const owner = (content?.GetParent?.() ?? null) as Partial<CShape> | null;
    return owner?.isForm?.() && 'textBoxContent' in owner ? (owner as CShape) : null;
  },
  IsFixedForm(): boolean {
    return this.getFormFrame() !== null;
  },
  getFrameDrawing(): ParaDrawing | null {
    const frame = this.getFormFrame();
    return frame && (getParaDrawing(frame) as unknown as ParaDrawing | null);
  },
  /** The frame, in the space of the text in it. */
  GetFixedFormBounds(): FormFrame | null {
    return this.getFormFrame()?.getFormRelRect() ?? null;
  },

  /** Gives the form a frame of the size that it has now. Null where it can have none. */
  ConvertFormToFixed(width?: number, height?: number): ParaDrawing | null {
    const { Parent: parent, Paragraph: anchor } = this;
    const index = this.GetPosInParent();
    if (!parent || !anchor || index < 0 || !this.IsMainForm() || this.IsFixedForm()) return null;
    const size = this.sizeOfFrame();
    const W = width ?? size.W;
    const H = height ?? size.H;
    const [drawing, paragraph] = KweWord.createFormFrame(anchor, W, H, this.fillsFrame());
    parent.RemoveFromContent(index, 1, true);
    const run = anchor.createRun();
    run.AddToContent(0, drawing);
    const { Height, Descent } = (this.getFirstRun() ?? run).getTextMetrics();
    // The text in the frame stands in line with that around it.
    if (!this.IsPicture()) run.Set_Position(-(Math.max(0, H - Height) / 2 + Descent));
    parent.AddToContent(index, run, true);
    paragraph.AddToContent(0, this);
    if (this.IsCheckBox()) paragraph.Set_Align(align_Center);
    anchor.CorrectContent();
    this.OnChangeFixedFormTrack(W, H);
    return drawing;
  },

  sizeOfFrame(): { W: number; H: number } {
    const { W, H, Invalid } = this.GetBoundingRect();
    const size = (this.getFirstRun()?.Get_CompiledPr(false).FontSize ?? 0) * g_dKoef_pt_to_mm * usualHeight;
    const isPlain = !this.fillsFrame() && !this.IsComplexForm();
    const shown = Invalid ? { W: size, H: size } : { W, H };
    const room = this.fillsFrame() ? 0 : besideText;
    return { W: Math.max(shown.W + room, isPlain ? usualWidth : least), H: Math.max(shown.H, size) };
  },

  /** The form takes the place of its frame in the text. */
  ConvertFormToInline(): void {
    const drawing = this.getFrameDrawing();
    const run = drawing?.Get_Run();
    const parent = run?.Parent;
    const at = run?.Content.indexOf(drawing!) ?? -1;
    const own = this.GetPosInParent();
    if (!run || !parent || at < 0 || own < 0) return;
    this.Parent!.RemoveFromContent(own, 1, true);
    if (at + 1 < run.Content.length) run.Split2(at + 1, parent);
    run.RemoveFromContent(at, 1, true);
    parent.AddToContent(run.GetPosInParent(parent) + 1, this, true);
    run.Paragraph?.CorrectContent();
    if (this.IsPicture()) this.private_UpdatePictureFormLayout();
  },

  /** The frame covers the cell that it stands in. Nothing comes of it outside of tables. */
  StretchFormToCell(): boolean | undefined {
    if (!this.IsForm()) return false;
    if (!this.IsFixedForm()) {
      if (!this.Paragraph) return false;
      if (!this.Paragraph.Parent?.IsTableCellContent()) return undefined;
      this.ConvertFormToFixed();
    }
    const shape = this.getFormFrame();
    const drawing = this.getFrameDrawing();
    const content = drawing?.Get_ParentParagraph()?.Parent;
    if (!shape || !drawing || !content) return false;
    const cell = content.IsTableCellContent() ? (content.GetParent?.() as CTableCell | null | undefined) : null;
    if (!cell || cell.PagesCount <= 0) return undefined;
    const { Left, Top, Right, Bottom } = cell.GetPageBounds(0);
    drawing.Set_PositionH(c_oKweRelativeFromH.Page, false, 0, false);
    drawing.Set_PositionV(c_oKweRelativeFromV.Page, false, 0, false);
    drawing.Set_Distance(0, 0, 0, 0);
    drawing.Set_DrawingType(drawing_Anchor);
    drawing.Set_WrappingType(WRAPPING_TYPE_NONE);
    drawing.Set_BehindDoc(false);
    drawing.Set_LayoutInCell(true);
    const { xfrm } = shape.spPr!;
    xfrm!.setOffX(0);
    xfrm!.setOffY(0);
    xfrm!.setExtX(Right - Left);
    xfrm!.setExtY(Bottom - Top);
    drawing.CheckWH();
    return true;
  },

  /** Somebody has given the frame another size. */
  OnChangeFixedFormTrack(width: number, height: number): void {
    if (!this.IsFixedForm()) return;
    if (this.IsCheckBox()) this.fitSign(width, height);
    else if (this.IsPicture()) this.private_UpdatePictureFormLayout(width, height);
    else {
      const settings = this.GetTextFormPr()?.Copy();
      if (!settings?.IsComb() || settings.GetMaxCharacters() <= 0) return;
      settings.SetWidth(MMToTwips(width / settings.GetMaxCharacters()));
      this.SetTextFormPr(settings);
    }
  },

  /** The sign of a check box grows with its frame. */
  fitSign(width: number, height: number): void {
    const run = this.getFirstRun();
    const textPr = run?.Get_CompiledPr(false);
    if (!run || !textPr) return;
    g_oTextMeasurer.SetTextPr(textPr, this.Paragraph?.Get_Theme());
    g_oTextMeasurer.SetFontSlot(fontslot_ASCII);
    const factor = (signOfFrame * Math.min(width, signOfHeight * height)) / g_oTextMeasurer.GetHeight();
    if (factor > 0 && Number.isFinite(factor)) run.SetFontSize((textPr.FontSize ?? 0) * factor);
  },

  // The cells of a text and the frame around them are in step

  UpdateFixedFormSizeByCombWidth(): void {
    const shape = this.getFormFrame();
    const settings = this.GetTextFormPr();
    const width = settings ? TwipsToMM(settings.GetWidth()) * settings.GetMaxCharacters() : 0;
    const xfrm = shape?.spPr?.xfrm;
    if (!xfrm || !settings?.IsComb() || settings.GetMaxCharacters() <= 0 || width <= 0) return;
    xfrm.setExtX(width);
    this.getFrameDrawing()?.CheckWH();
  },

  UpdateFixedFormCombWidthByFormSize(settings: CSdtTextFormPr): void {
    const width = this.getFormFrame()?.spPr?.xfrm?.extX ?? 0;
    if (settings.IsComb() && settings.GetMaxCharacters() > 0 && width >= least)
      settings.SetWidth(MMToTwips(width / settings.GetMaxCharacters()));
  },

  /** Letters are as small as the frame needs them. */
  IsAutoFitContent(): boolean {
    const settings = this.IsTextForm() ? this.GetTextFormPr() : undefined;
    return settings?.AutoFit === true && !settings.IsComb();
  },

  /** Makes the letters so small that all of them are seen, but no larger than they are by themselves. */
  CheckFormAutoFit(): void {
    const { Paragraph: paragraph } = this;
    const frame = this.GetFixedFormBounds();
    const run = this.getFirstRun();
    const current = run?.Get_CompiledPr(false).FontSize;
    if (!frame || !paragraph || !current || this.IsPlaceHolder() || !this.IsAutoFitContent()) return;
    const own = this.GetDefaultTextPr().FontSize;
    const usual = own ?? paragraph.Get_CompiledPr2(false).TextPr.FontSize ?? current;
    const room = frame.W - 2 * this.getFormFrame()!.getFormHorPadding();
    const width = paragraph.RecalculateMinMaxContentWidth().Max / current;
    const height = paragraph.RecalculateMinMaxContentWidth(true).Max / current;
    const hasLines = this.GetTextFormPr()!.IsMultiLine();
    const isFitting = (size: number): boolean =>
      hasLines ? Math.ceil((width * size) / room) * height * size <= frame.H : width * size <= room;
    let size = usual;
    while (size > smallestLetters && !isFitting(size)) size -= 0.5;
    if (size !== current) run.SetFontSize(size === usual ? own : size);
  },

  /** The text is larger than the frame around it. */
  IsFormExceedsBounds(): boolean {
    const { Paragraph: paragraph } = this;
    const frame = this.GetFixedFormBounds();
    if (!frame || frame.W <= least || frame.H <= least || !paragraph?.IsRecalculated()) return false;
    const { Left, Top, Right, Bottom } = paragraph.GetContentBounds(0);
    return Right - Left > frame.W || Bottom - Top > frame.H;
  },
});
