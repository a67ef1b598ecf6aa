import {
  c_oKweDropCap,
  c_oKweHAnchor,
  c_oKweVAnchor,
  c_oKweYAlign,
  linerule_Exact,
} from '../../common/base/codes/textFormatting.ts';
import { TwipsToMM } from '../../common/base/units.ts';
import { CCalculatedFrame } from '../../common/formatting/paragraph/CCalculatedFrame.ts';
import type { CFramePr } from '../../common/formatting/paragraph/CFramePr.ts';
import type { ContentFrame } from '../document/documentServices.ts';
import { shareAcross, shareDown } from '../drawing/alignedShare.ts';
import { CFlowParagraph } from '../drawing/CFlowBase.ts';
import { HdrFtrFieldChecker } from '../headers-footers/pageFields.ts';
import { recalcresult_CurPage } from '../paragraph/layout/recalcResult.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CDocumentContentBase } from './CDocumentContentBase.ts';
import type { FlowPlace } from './flowLayout.ts';

const highest = 20_000;

/** The part of a page that positions across count from. */
function acrossArea(
  { HAnchor }: CFramePr,
  column: ContentFrame,
  page: ContentFrame,
  limits: ContentFrame,
): [number, number] {
  if (HAnchor === c_oKweHAnchor.Page) return [limits.X, limits.XLimit];
  return HAnchor === c_oKweHAnchor.Margin ? [page.X, page.XLimit] : [column.X, column.XLimit];
}

function placeAcross(framePr: CFramePr, width: number, [start, end]: [number, number], isLeftHand: boolean): number {
  const { XAlign, X = 0 } = framePr;
  return start + (XAlign === undefined ? X : (end - start - width) * shareAcross(XAlign, isLeftHand));
}

function placeDown(
  framePr: CFramePr,
  height: number,
  y: number,
  page: ContentFrame,
  limits: ContentFrame,
  isLeftHand: boolean,
): number {
  const { VAnchor, YAlign, Y = 0 } = framePr;
  // A height without a word about what it counts from counts from the margin.
  const isAtText = (VAnchor === c_oKweVAnchor.Text || (VAnchor === undefined && Y === 0)) && YAlign === undefined;
  if (isAtText) return y + Y;
  const [start, end] = VAnchor === c_oKweVAnchor.Page ? [limits.Y, limits.YLimit] : [page.Y, page.YLimit];
  const isPlaced = YAlign === undefined || YAlign === c_oKweYAlign.Inline;
  return start + (isPlaced ? Y : (end - start - height) * shareDown(YAlign, isLeftHand));
}

/** Without a width of its own a frame is as wide as its text, and wider than the column only for what cannot be broken. */
function widthOf(paragraphs: readonly Paragraph[], { X, XLimit }: FlowPlace): number {
  const widths = paragraphs.map((paragraph) => paragraph.RecalculateMinMaxContentWidth(false));
  const least = Math.max(...widths.map(({ Min }) => Min));
  return Math.max(least, Math.min(Math.max(...widths.map(({ Max }) => Max)), XLimit - X));
}

function widthOfLines(paragraphs: readonly Paragraph[], place: FlowPlace): number {
  const widths = paragraphs.flatMap((paragraph) => {
    const { Right = 0 } = paragraph.Get_CompiledPr2(false).ParaPr.Ind;
    return paragraph.Lines.flatMap(({ Ranges }) => Ranges.map(({ X, W }) => X + W + Right - place.X));
  });
  return Math.max(...widths);
}

/** Lays paragraphs out below each other; gives their height, and null where a drawing wants another layout first. */
function layBelow(paragraphs: readonly Paragraph[], place: FlowPlace, y: number, width: number): number | null {
  const { page, column, columnsCount, section, sectPr } = place;
  let height = 0;
  for (const paragraph of paragraphs) {
    paragraph.Reset(place.X, y + height, place.X + width, highest, page, column, columnsCount, section, sectPr);
    paragraph.UseYLimit = false;
    if (paragraph.Recalculate_Page(0) & recalcresult_CurPage) return null;
    height = paragraph.Get_PageBounds(0).Bottom - y;
  }
  return height;
}

/**
 * Lays out the paragraphs of a frame and puts it in its place; gives how many paragraphs it has, and 0 where a drawing in
 * it wants the text above laid out around it first.
 */
export function layFrame(content: CDocumentContentBase, place: FlowPlace, start: number, y: number): number {
  const count = Math.max(1, content.CountElementsInFrame(start));
  const paragraphs = content.Content.slice(start, start + count) as Paragraph[];
  const framePr = paragraphs[0]!.Get_FramePr()!;
  const { page } = place;
  const isDropCap = (framePr.DropCap ?? c_oKweDropCap.None) !== c_oKweDropCap.None;

  // First at the corner of the column, to learn the height.
  let width = framePr.W || widthOf(paragraphs, place);
  if (!framePr.W && paragraphs.some(HdrFtrFieldChecker.check)) {
    // The number of the page is known once it is laid out.
    if (layBelow(paragraphs, place, y, place.XLimit - place.X) === null) return 0;
    width = widthOfLines(paragraphs, place);
  }
  let height = layBelow(paragraphs, place, y, width);
  if (height === null) return 0;
  const needed = height;
  if (framePr.H) height = framePr.HRule === linerule_Exact ? framePr.H : Math.max(framePr.H, needed);

  const limits = content.Get_PageLimits(page);
  const fields = content.Get_PageFields(page, content.IsHdrFtr());
  const space = framePr.HSpace ?? 0;
  const isLeftHand = paragraphs[0]!.isOnLeftHand(0);
  const isRightToLeft = isDropCap && paragraphs[0]!.Get_CompiledPr2(false).ParaPr.Bidi === true;
  let x = placeAcross(framePr, width, acrossArea(framePr, place, fields, limits), isLeftHand);
  // Large letters stand where their text begins.
  if (framePr.DropCap === c_oKweDropCap.Margin) x = isRightToLeft ? place.XLimit + space : place.X - width - space;
  else if (isRightToLeft && framePr.XAlign === undefined && !framePr.X) x = place.XLimit - width;
  const top = placeDown(framePr, height, y, fields, limits, isLeftHand);
  const box = paragraphs[0]!.Get_FrameBounds(x, top, width, height);
  const frame = new CCalculatedFrame<Paragraph>(
    framePr,
    x,
    top,
    width,
    height,
    box.X,
    box.Y,
    box.W,
    box.H,
    content.GetAbsolutePage(page),
    start,
    count,
  );
  for (const paragraph of paragraphs) {
    paragraph.Shift(0, x - place.X, top - y);
    frame.AddParagraph(paragraph);
    paragraph.CalculatedFrame = frame;
  }
  const record = content.Pages[page];
  // The column may be laid out more than once: what stood here and behind it before, stands elsewhere now.
  if (record) record.Frames = record.Frames.filter(({ StartIndex }) => StartIndex < start);
  record?.Frames.push({ StartIndex: start, CalculatedFrame: frame });
  content.getFloatLayer()?.updateFloatTable(flowOfFrame(paragraphs[0]!, frame));
  return count;
}

/** The height of a drop cap is that of the lines beside it, rounded in files: the line below them does not touch it. */
const dropCapRounding = TwipsToMM(2);

/** A frame as the text sees it that flows around it. */
export function flowOfFrame(first: Paragraph, frame: CCalculatedFrame): CFlowParagraph {
  const { L, T, W, H, StartIndex, FlowCount, FramePr } = frame;
  const { DropCap = c_oKweDropCap.None, HSpace = 0, VSpace = 0, Wrap } = FramePr;
  const height = DropCap === c_oKweDropCap.None ? H : H - dropCapRounding;
  return new CFlowParagraph(first, L, T, W, height, HSpace, VSpace, StartIndex, FlowCount, Wrap);
}
