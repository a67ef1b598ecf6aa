import type { Paragraph } from '../../../word/paragraph/Paragraph.ts';
import { historyitem_type_ChartSpace, historyitem_type_GraphicFrame } from '../../base/codes/objectTypes.ts';
import { CBlipFill } from '../../format/fills/CBlipFill.ts';
import { CorrectUniFill, type kwe_CShapeFill } from '../../format/interface/fills.ts';
import { CorrectUniStroke, type kwe_CStroke } from '../../format/interface/strokes.ts';
import type { CSpPr } from '../../format/shape/CSpPr.ts';
import { CParaPr } from '../../formatting/paragraph/CParaPr.ts';
import { CRFonts } from '../../formatting/text/CRFonts.ts';
import { CTextPr } from '../../formatting/text/CTextPr.ts';
import { ParaTextPr } from '../../formatting/text/ParaTextPr.ts';
import type { CGraphicObjectBase } from '../../shapes/objects/CGraphicObjectBase.ts';
import type { CTextBody } from '../../shapes/objects/text/CTextBody.ts';
import type { CChartSpace } from './CChartSpace.ts';
import { CreateTextBodyFromString } from './textBodies.ts';
import { CChartText } from './texts.ts';

// The formatting of the texts of a chart. A title, an axis or a legend is formatted as a whole: its own default text says
// how it looks, and so does the text that was written for it.

/** A part of a chart that has a text. */
export interface FormattedElement {
  txPr: CTextBody | null;
  setTxPr(body: CTextBody): void;
  readonly tx?: { readonly rich: CTextBody | null } | null;
}

/**
 * Lays formatting over that of a whole paragraph. What the interface chose becomes what drawings know, and stays so in the
 * given formatting: letters take it from there.
 */
export function CheckParagraphTextPr(paragraph: Paragraph, textPr: CTextPr): void {
  const paraPr = paragraph.Pr.Copy();
  const old = paraPr.DefaultRunPr;
  const fill = textPr.KweUnifill ?? textPr.KweFill;
  if (fill) textPr.Unifill = CorrectUniFill(fill as kwe_CShapeFill, old?.Unifill) ?? undefined;
  if (textPr.KweLine)
    textPr.TextOutline = CorrectUniStroke(textPr.KweLine as kwe_CStroke, old?.TextOutline) ?? undefined;
  const own = textPr.Copy();
  if (textPr.FontFamily?.Name) {
    own.RFonts = new CRFonts();
    own.RFonts.SetAll(textPr.FontFamily.Name);
  }
  const above = new CParaPr();
  above.DefaultRunPr = own;
  paraPr.Merge(above);
  if (textPr.HighlightColor === null && paraPr.DefaultRunPr) paraPr.DefaultRunPr.HighlightColor = undefined;
  paragraph.SetParagraphPr(paraPr);
}

function defaultText(element: FormattedElement): Paragraph {
  if (!element.txPr) element.setTxPr(CreateTextBodyFromString('', null, element));
  return element.txPr!.content.GetFirstParagraph()!;
}

/** Formats a part of a chart as a whole. */
export function CheckObjectTextPr(element: FormattedElement | null | undefined, textPr: CTextPr): void {
  if (!element) return;
  CheckParagraphTextPr(defaultText(element), textPr);
  const content = element.tx?.rich?.content;
  if (!content) return;
  for (const paragraph of content.GetAllParagraphs({ All: true })) CheckParagraphTextPr(paragraph, textPr);
  content.SetApplyToAll(true);
  content.AddToParagraph(new ParaTextPr(textPr));
  content.SetApplyToAll(false);
}

/** Lets a new text look, and be turned, as the first letters of another one. */
function lookLike(body: CTextBody, other: CTextBody): void {
  if (other.bodyPr) body.setBodyPr(other.bodyPr.createDuplicate());
  const [own, old] = [body, other].map(({ content }) => content.GetFirstParagraph());
  if (!own || !old) return;
  own.SetParagraphPr(old.Pr.Copy());
  own.SetDirectTextPr(old.GetFirstRunPr(), false);
}

/** Gives a title or a label a text of its own, which looks as the one before. */
export function writeOwnText(element: FormattedElement & { setTx(text: CChartText): void }, shown: string): CTextBody {
  const text = new CChartText();
  const body = CreateTextBodyFromString(shown, null, text);
  if (element.tx?.rich) lookLike(body, element.tx.rich);
  text.setRich(body);
  element.setTx(text);
  // Other programs read nothing but the text itself.
  const look = element.txPr?.content.GetFirstParagraph()?.Pr.DefaultRunPr;
  if (look) CheckObjectTextPr(element, look);
  return body;
}

/** Makes the text of a part of a chart a step larger or smaller. */
export function CheckIncDecFontSize(
  element: FormattedElement | null | undefined,
  isIncrease: boolean,
  usualSize: number,
): void {
  if (!element) return;
  const paragraph = defaultText(element);
  const paraPr = paragraph.Pr.Copy();
  const textPr = paraPr.DefaultRunPr?.Copy() ?? new CTextPr();
  textPr.FontSize ??= usualSize;
  textPr.FontSize = textPr.GetIncDecFontSize(isIncrease);
  paraPr.DefaultRunPr = textPr;
  paragraph.SetParagraphPr(paraPr);
  const content = element.tx?.rich?.content;
  if (!content) return;
  content.SetApplyToAll(true);
  content.IncreaseDecreaseFontSize(isIncrease);
  content.SetApplyToAll(false);
}

/** What the texts of several parts have in common; of the first one alone when that is asked for. */
export function GetTextPrFormArrObjects(
  elements: readonly ({ readonly txBody?: CTextBody | null } | null | undefined)[],
  isFirstOnly = false,
): CTextPr | null {
  let common: CTextPr | null = null;
  for (const element of elements) {
    const content = element?.txBody?.content;
    if (!content) continue;
    content.SetApplyToAll(true);
    const own = content.GetCalculatedTextPr();
    content.SetApplyToAll(false);
    if (!own) continue;
    if (isFirstOnly) return own;
    common = common ? common.Compare(own) : own;
  }
  return common;
}

/** Sets the pictures in fills once more, so that the history knows them. */
function checkSpPrRasterImages(spPr: CSpPr | null | undefined): void {
  if (spPr?.Fill?.fill instanceof CBlipFill) spPr.setFill(spPr.Fill.createDuplicate());
}

interface WithPictures extends CGraphicObjectBase {
  blipFill?: CBlipFill | null;
  setBlipFill?(fill: CBlipFill): void;
  spTree?: readonly CGraphicObjectBase[];
}

/** The same for all that a drawing consists of. */
export function checkBlipFillRasterImages(drawing: CGraphicObjectBase): void {
  const { blipFill, spTree, spPr } = drawing as WithPictures;
  const type = drawing.getObjectType();
  if (type === historyitem_type_GraphicFrame) return;
  if (spTree) {
    for (const member of spTree) checkBlipFillRasterImages(member);
    return;
  }
  if (blipFill) {
    (drawing as WithPictures).setBlipFill?.(blipFill.createDuplicate());
    return;
  }
  checkSpPrRasterImages(spPr);
  if (type !== historyitem_type_ChartSpace) return;
  const { chart } = drawing as CChartSpace;
  const area = chart?.plotArea;
  const series = area?.charts.flatMap((one) => one.series) ?? [];
  const parts = [
    ...[chart?.backWall, chart?.floor, chart?.legend, chart?.sideWall, chart?.title, area],
    ...(area?.axId.flatMap((axis) => [axis, axis.title]) ?? []),
    ...series.flatMap((one) => [one, ...one.dPt]),
  ];
  for (const part of parts) checkSpPrRasterImages(part?.spPr);
}
