import type { CMathContent } from '../../../word/math/content/CMathContent.ts';
import type { ParaMath } from '../../../word/math/ParaMath.ts';
import type { Paragraph } from '../../../word/paragraph/Paragraph.ts';
import type { CParaInd } from '../../../word/properties/paragraph/CParaInd.ts';
import { CTableMargins } from '../../../word/properties/table/CTableMargins.ts';
import { CTableMeasurement } from '../../../word/properties/table/CTableMeasurement.ts';
import { CTextPr } from '../../../word/properties/text/CTextPr.ts';
import { para_Math } from '../../base/codes/paraItems.ts';
import { TYPE_KIND } from '../../base/codes/placeholders.ts';
import { CBodyPr } from '../../format/text/CBodyPr.ts';
import type { TextListStyle } from '../../format/text/TextListStyle.ts';
import { CGraphicFrame } from '../objects/CGraphicFrame.ts';
import type { CGraphicObjectBase } from '../objects/CGraphicObjectBase.ts';
import { CShape } from '../objects/CShape.ts';
import { drawingOfText, textsOf } from '../objects/text/drawingTexts.ts';

// The texts of drawings that come to pages of another size: all that they consist of goes with their frames.

/** Half points are the finest that people see in lists of sizes. */
const scaled = (size: number, factor: number): number => Math.max(1, Math.round(size * factor * 2) / 2);

function scaleOwnSizes(textPr: CTextPr | null | undefined, factor: number): void {
  if (textPr?.FontSize) textPr.FontSize = scaled(textPr.FontSize, factor);
  if (textPr?.FontSizeCS) textPr.FontSizeCS = scaled(textPr.FontSizeCS, factor);
}

const indentNames = ['Left', 'Right', 'FirstLine'] as const;
function scaledIndents(given: Partial<CParaInd>, factor: number): Partial<CParaInd> {
  const own = indentNames.filter((name) => given[name]);
  return Object.fromEntries(own.map((name) => [name, given[name]! * factor]));
}

export function scaledLevels(given: TextListStyle, factor: number): TextListStyle {
  const style = given.createDuplicate();
  for (const level of style.levels) {
    scaleOwnSizes(level?.DefaultRunPr, factor);
    if (level) Object.assign(level.Ind, scaledIndents(level.Ind, factor));
  }
  return style;
}

/** The room between a frame and its text, in millimetres, where nothing else is said. */
const usualInsets = { lIns: 2.54, tIns: 1.27, rIns: 2.54, bIns: 1.27 };

/** Beside smaller letters in smaller frames, the same room would break lines. Placeholders take theirs from their masters. */
function scaleRoom(holder: CGraphicObjectBase | null, factor: number): void {
  if (!(holder instanceof CShape)) return;
  if (holder.bWordShape) {
    const { Left, Top, Right, Bottom } = holder.getPaddings()!;
    holder.setPaddings({ Left: Left * factor, Top: Top * factor, Right: Right * factor, Bottom: Bottom * factor });
    return;
  }
  const body = holder.txBody;
  if (!body) return;
  const isOfMaster = (holder.parent as { kind?: number } | null)?.kind === TYPE_KIND.MASTER;
  const isInherited = holder.isPlaceholder() && !isOfMaster;
  const bodyPr = body.bodyPr?.createDuplicate() ?? new CBodyPr();
  for (const name of ['lIns', 'tIns', 'rIns', 'bIns'] as const) {
    const inset = bodyPr[name] ?? (isInherited ? undefined : usualInsets[name]);
    if (inset !== undefined) bodyPr[name] = inset * factor;
  }
  body.setBodyPr(bodyPr);
}

function scaleCellMargins({ graphicObject: table }: CGraphicFrame, factor: number): void {
  const cells = table?.Content.flatMap(({ Content }) => Content) ?? [];
  // What cells take from their table must not have changed yet.
  const margins = cells.map((cell) => cell.GetMargins());
  for (const [index, cell] of cells.entries()) {
    const scaledMargins = new CTableMargins();
    for (const side of ['Left', 'Top', 'Right', 'Bottom'] as const) {
      const { Type, W } = margins[index]![side];
      scaledMargins[side] = new CTableMeasurement(Type, W * factor);
    }
    cell.Set_Margins(scaledMargins);
  }
}

/** Brackets and bars of an equation have sizes of their own, or else that of the paragraph. */
function scaleSigns(content: CMathContent, usual: number | undefined, factor: number): void {
  for (const item of content.Content) {
    if (item.IsRun()) continue;
    const size = item.CtrPrp.FontSize ?? usual;
    if (size) item.formatOwnSigns(Object.assign(new CTextPr(), { FontSize: scaled(size, factor) }));
    for (const argument of item.Content) scaleSigns(argument, usual, factor);
  }
}

/** Text whose size comes from a placeholder goes on taking it from there. Diagrams fit their letters to their frames. */
export function scaleTexts(drawings: readonly CGraphicObjectBase[], factor: number): void {
  for (const drawing of drawings) {
    const isInherited = drawing.isPlaceholder();
    if (drawing instanceof CGraphicFrame) scaleCellMargins(drawing, factor);
    for (const text of textsOf([drawing])) {
      const holder = drawingOfText(text);
      if (holder?.getKeeper()?.isSmartArtObject()) continue;
      scaleRoom(holder, factor);
      for (const paragraph of text.GetAllParagraphs({ All: true }) as Paragraph[]) {
        paragraph.Set_Ind(scaledIndents(paragraph.Pr.Ind, factor));
        const usual = isInherited ? undefined : paragraph.Get_CompiledPr2(false).TextPr.FontSize;
        paragraph.CheckRunContent((run) => {
          const { FontSize, FontSizeCS } = isInherited ? run.Pr : run.Get_CompiledPr(false);
          if (FontSize) run.SetFontSize(scaled(FontSize, factor));
          if (FontSizeCS) run.SetFontSizeCS(scaled(FontSizeCS, factor));
          return false;
        });
        for (const item of paragraph.Content)
          if (item.Type === para_Math) scaleSigns((item as ParaMath).Root, usual, factor);
        // An empty paragraph is as high as its mark.
        const mark = paragraph.GetParaEndRun()?.Pr;
        if (mark && mark.FontSize !== paragraph.TextPr.Value.FontSize) paragraph.setMarkTextPr(mark);
      }
    }
    // Behind the letters, which may have had their sizes from there.
    const own = drawing instanceof CShape ? drawing.txBody : null;
    if (own?.lstStyle) own.setLstStyle(scaledLevels(own.lstStyle, factor));
  }
}
