import { border_Single } from '../../common/base/codes/borders.ts';
import { fontslot_ASCII } from '../../common/base/codes/fontSlots.ts';
import {
  historydescription_Document_AddDropCap,
  historydescription_Document_RemoveFrame,
  historydescription_Document_SetFrame,
} from '../../common/base/codes/historyDescriptions.ts';
import {
  c_oKweDropCap,
  c_oKweHAnchor,
  c_oKweVAnchor,
  linerule_Auto,
  linerule_Exact,
  wrap_Around,
} from '../../common/base/codes/textFormatting.ts';
import { g_oTextMeasurer } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { CDocumentBorder } from '../../common/formatting/CDocumentBorder.ts';
import { CFramePr } from '../../common/formatting/paragraph/CFramePr.ts';
import { CRFonts } from '../../common/formatting/text/CRFonts.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { FrameSettings } from '../paragraph/paragraphDropCaps.ts';
import type { Fields } from '../paragraph/paragraphFormatting.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { CDocument } from './CDocument.ts';

/** Lines that a new drop cap is high. */
const usualLines = 3;
const capital = 'H';
/** Between the text of a frame and the lines around it. */
const spaceInBox = 1;

/** The formatting of the first letters. */
function lookOf(paragraph: Paragraph): CTextPr {
  const run = paragraph.Content.find((item): item is ParaRun => item.IsRun() && !item.IsEmpty());
  return run?.Get_CompiledPr(false) ?? paragraph.Get_CompiledPr2(false).TextPr;
}

/** The height of a line, and how far its baseline lies below its top. */
function lineOf(textPr: CTextPr, paragraph: Paragraph): { height: number; baseline: number } {
  const { Height, Descent } = textPr.GetTextMetrics(fontslot_ASCII, paragraph.Get_Theme());
  const { Line = 1, LineRule = linerule_Auto } = paragraph.Get_CompiledPr2(false).ParaPr.Spacing;
  if (LineRule === linerule_Auto) return { height: Height * Line, baseline: Height - Descent };
  const height = LineRule === linerule_Exact ? Line : Math.max(Line, Height);
  return { height, baseline: height < Height ? (height * (Height - Descent)) / Height : height - Descent };
}

function heightOfCapital(textPr: CTextPr, paragraph: Paragraph): number {
  const before = g_oTextMeasurer.GetTextPr();
  g_oTextMeasurer.SetTextPr(textPr, paragraph.Get_Theme());
  g_oTextMeasurer.SetFontSlot(fontslot_ASCII);
  const { Ascent } = g_oTextMeasurer.Measure(capital);
  if (before) g_oTextMeasurer.SetTextPr(before, paragraph.Get_Theme());
  return Ascent;
}

/** Makes the letters so large that they reach from the top of the first line beside them to the baseline of the last one. */
function fitToLines(dropCap: Paragraph, beside: Paragraph, lines: number): void {
  const text = lookOf(beside);
  const line = lineOf(text, beside);
  const height = line.height * lines;
  dropCap.Set_Spacing({ Line: height, LineRule: linerule_Exact, After: 0 }, false);
  const own = lookOf(dropCap).Copy();
  own.FontSize = text.FontSize ?? 11;
  const capitalHeight = heightOfCapital(own, dropCap);
  const reach = (lines - 1) * line.height;
  const size = capitalHeight > 0 ? own.FontSize * (1 + reach / capitalHeight) : own.FontSize * lines;
  own.FontSize = Math.round(size * 2) / 2;
  const { Height, Descent } = own.GetTextMetrics(fontslot_ASCII, dropCap.Get_Theme());
  const baseline = Height > height ? (height * (Height - Descent)) / Height : height - Descent;
  dropCap.CheckRunContent((run) => {
    if (run.IsParaEndRun()) return false;
    run.SetFontSize(own.FontSize);
    run.SetFontSizeCS(own.FontSize);
    run.Set_Position(baseline - line.baseline - reach);
    return false;
  });
}

const sides = ['Top', 'Left', 'Bottom', 'Right'] as const;

/** A frame as its settings show it. */
export interface FrameRecord extends FrameSettings, Omit<Fields<CFramePr>, 'DropCap'> {
  /** Lines stand around it. */
  hasBox?: boolean;
}

/** Frames that stand apart from the text, and large letters at the beginning of a paragraph. */
export const documentFrames = methodsOf<CDocument>()({
  /** The first paragraph of the frame with the cursor; beside a drop cap, that is meant. */
  getFramedParagraph(): Paragraph | null {
    const paragraph = this.GetCurrentParagraph(true);
    return paragraph?.Get_FramePr() ? paragraph : (paragraph?.getDropCap() ?? null);
  },

  /** Null without a frame at the cursor. */
  getFrameSettings(): FrameRecord | null {
    const paragraph = this.getFramedParagraph();
    const frame = paragraph?.Get_FramePr();
    if (!paragraph || !frame) return null;
    const settings: FrameRecord = { ...frame.Copy() };
    paragraph.Supplement_FramePr(settings);
    settings.hasBox = sides.every((side) => settings.Brd?.[side]?.IsNone() === false);
    return settings;
  },

  /** @param kind of `c_oKweDropCap` */
  AddDropCap(kind: number, lines = usualLines): boolean {
    if (!this.CanAddDropCap()) return false;
    const { Selection, CurPos } = this;
    const index = Selection.Use ? Math.min(Selection.StartPos, Selection.EndPos) : CurPos.ContentPos;
    const paragraph = this.Content[index] as Paragraph;
    const add = (): void => {
      const dropCap = this.createParagraph();
      const paraPr = paragraph.Pr.Copy();
      paraPr.NumPr = undefined;
      paraPr.PageBreakBefore = undefined;
      paraPr.Ind.FirstLine = 0;
      paraPr.KeepNext = true;
      dropCap.SetDirectParaPr(paraPr);
      if (!paragraph.Split_DropCap(dropCap)) return;
      this.RemoveSelection();
      this.Internal_Content_Add(index, dropCap);
      const isInMargin = kind === c_oKweDropCap.Margin;
      const frame = new CFramePr();
      Object.assign(frame, { DropCap: kind, Lines: lines, Wrap: wrap_Around, VAnchor: c_oKweVAnchor.Text });
      frame.HAnchor = isInMargin ? c_oKweHAnchor.Page : c_oKweHAnchor.Text;
      dropCap.Set_FramePr(frame);
      fitToLines(dropCap, paragraph, lines);
      paragraph.MoveCursorToStartPos(false);
      paragraph.Document_SetThisElementCurrent(false);
    };
    return this.edit(historydescription_Document_AddDropCap, () => this.changeUntracked(add));
  },

  /** Gives the frame at the cursor the whole of new settings. */
  SetFrameSettings(settings: FrameRecord): boolean {
    const first = this.getFramedParagraph();
    if (!first?.Get_FramePr()) return false;
    const { FontFamily, DropCap, Lines, hasBox } = settings;
    const line = hasBox !== this.getFrameSettings()?.hasBox ? new CDocumentBorder() : null;
    if (line && hasBox) Object.assign(line, { Value: border_Single, Space: spaceInBox });
    const isDropCap = (DropCap ?? c_oKweDropCap.None) !== c_oKweDropCap.None;
    return this.edit(historydescription_Document_SetFrame, () => {
      const frame = new CFramePr();
      for (const name of Object.keys(frame) as (keyof CFramePr & keyof FrameRecord)[])
        if (settings[name] != null) Object.assign(frame, { [name]: settings[name] });
      if (isDropCap) frame.HAnchor = DropCap === c_oKweDropCap.Margin ? c_oKweHAnchor.Page : c_oKweHAnchor.Text;
      for (const paragraph of first.Internal_Get_FrameParagraphs()) {
        paragraph.Set_FramePr(null, true);
        paragraph.Set_FramePr(frame);
        if (line) paragraph.SetParagraphBorders({ Top: line, Left: line, Bottom: line, Right: line });
        if (FontFamily?.Name && isDropCap)
          paragraph.CheckRunContent((run) => {
            const fonts = new CRFonts();
            fonts.SetAll(FontFamily.Name);
            run.Set_RFonts(fonts);
            return false;
          });
      }
      const beside = first.Get_DocumentNext() as Paragraph | null;
      if (isDropCap && beside?.IsParagraph()) fitToLines(first, beside, Lines ?? usualLines);
    });
  },

  /** The text of a frame goes back between the other text, the letters of a drop cap to the paragraph beside them. */
  RemoveFrame(): boolean {
    const first = this.getFramedParagraph();
    const frame = first?.Get_FramePr();
    if (!first || !frame) return false;
    return this.edit(historydescription_Document_RemoveFrame, () => {
      const beside = first.Get_DocumentNext() as Paragraph | null;
      if (!frame.DropCap || !beside?.IsParagraph()) {
        for (const paragraph of first.Internal_Get_FrameParagraphs()) paragraph.Set_FramePr(null, true);
        return;
      }
      this.changeUntracked(() => this.returnLetters(first, beside));
    });
  },

  /** Whether the key that removes something would join a drop cap with the paragraph beside it. */
  isJoiningDropCap(direction: number): boolean {
    const paragraph = this.IsSelectionUse() ? null : this.GetCurrentParagraph(true);
    const framed = paragraph && this.getFramedParagraph();
    if (!framed?.Get_FramePr()?.DropCap) return false;
    return direction < 0
      ? paragraph !== framed && paragraph!.IsCursorAtBegin()
      : paragraph === framed && paragraph.IsCursorAtEnd();
  },

  /** The letters of a drop cap go back to the paragraph beside it, as large as its own. */
  returnLetters(dropCap: Paragraph, beside: Paragraph): void {
    const { FontSize, FontSizeCS, Position } = beside.GetFirstRunPr();
    dropCap.CheckRunContent((run) => {
      run.SetFontSize(FontSize);
      run.SetFontSizeCS(FontSizeCS);
      run.Set_Position(Position);
      return false;
    });
    this.RemoveSelection();
    this.joinParagraphs(dropCap, beside, true);
    dropCap.MoveCursorToStartPos(false);
    dropCap.Document_SetThisElementCurrent(false);
  },
});
