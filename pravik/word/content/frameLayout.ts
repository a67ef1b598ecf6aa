import {
  c_oKweDropCap,
  c_oKweHAnchor,
  c_oKweVAnchor,
  c_oKweXAlign,
  c_oKweYAlign,
  linerule_Exact,
} from '../../common/base/codes/textFormatting.ts';
import { TwipsToMM } from '../../common/base/units.ts';
import type { ContentFrame } from '../document/documentServices.ts';
import { CFlowParagraph } from '../drawing/CFlowBase.ts';
import { recalcresult_CurPage } from '../paragraph/layout/recalcResult.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { CCalculatedFrame } from '../properties/paragraph/CCalculatedFrame.ts';
import type { CFramePr } from '../properties/paragraph/CFramePr.ts';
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

function placeAcross(framePr: CFramePr, width: number, [start, end]: [number, number]): number {
  switch (framePr.XAlign) {
    case c_oKweXAlign.Center:
      return (start + end - width) / 2;
    case c_oKweXAlign.Right:
    case c_oKweXAlign.Outside:
      return end - width;
    case c_oKweXAlign.Left:
    case c_oKweXAlign.Inside:
      return start;
    default:
      return start + (framePr.X ?? 0);
  }
}

function placeDown(framePr: CFramePr, height: number, y: number, page: ContentFrame, limits: ContentFrame): number {
  const { VAnchor, YAlign, Y = 0 } = framePr;
  // A height without a word about what it counts from counts from the margin.
  const isAtText = (VAnchor === c_oKweVAnchor.Text || (VAnchor === undefined && Y === 0)) && YAlign === undefined;
  if (isAtText) return y + Y;
  const [start, end] = VAnchor === c_oKweVAnchor.Page ? [limits.Y, limits.YLimit] : [page.Y, page.YLimit];
  switch (YAlign) {
    case c_oKweYAlign.Center:
      return (start + end - height) / 2;
    case c_oKweYAlign.Bottom:
    case c_oKweYAlign.Outside:
      return end - height;
    case c_oKweYAlign.Top:
    case c_oKweYAlign.Inside:
      return start;
    default:
      return start + Y;
  }
}

/**
 * Lays out the paragraphs of a frame and puts it in its place; gives how many paragraphs it has, and 0 where a drawing in
 * it wants the text above laid out around it first.
 */
export function layFrame(content: CDocumentContentBase, place: FlowPlace, start: number, y: number): number {
  const count = Math.max(1, content.CountElementsInFrame(start));
  const paragraphs = content.Content.slice(start, start + count) as Paragraph[];
  const framePr = paragraphs[0]!.Get_FramePr()!;
  // Without a width of its own it is as wide as its text, and wider than the column only for what cannot be broken.
  const widths = paragraphs.map((paragraph) => paragraph.RecalculateMinMaxContentWidth(false));
  const least = Math.max(...widths.map(({ Min }) => Min));
  const widest = Math.max(...widths.map(({ Max }) => Max));
  const width = framePr.W || Math.max(least, Math.min(widest, place.XLimit - place.X));
  const { page, column, columnsCount, section, sectPr } = place;
  const isDropCap = (framePr.DropCap ?? c_oKweDropCap.None) !== c_oKweDropCap.None;

  // First at the corner of the column, to learn the height.
  let height = 0;
  for (const paragraph of paragraphs) {
    paragraph.Reset(place.X, y + height, place.X + width, highest, page, column, columnsCount, section, sectPr);
    paragraph.UseYLimit = false;
    if (paragraph.Recalculate_Page(0) & recalcresult_CurPage) return 0;
    height = paragraph.Get_PageBounds(0).Bottom - y;
  }
  const needed = height;
  if (framePr.H) height = framePr.HRule === linerule_Exact ? framePr.H : Math.max(framePr.H, needed);

  const limits = content.Get_PageLimits(page);
  const fields = content.Get_PageFields(page, content.IsHdrFtr());
  const space = framePr.HSpace ?? 0;
  const x =
    isDropCap && framePr.DropCap === c_oKweDropCap.Margin
      ? place.X - width - space
      : placeAcross(framePr, width, acrossArea(framePr, place, fields, limits));
  const top = placeDown(framePr, height, y, fields, limits);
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
