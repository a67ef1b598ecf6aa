import { reviewtype_Common } from '../../common/base/codes/textFormatting.ts';
import { CChartSpace } from '../../common/charts/model/CChartSpace.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { withMembers } from '../../common/shapes/objects/CGroupShape.ts';
import { COleObject } from '../../common/shapes/objects/COleObject.ts';
import type { BlockElement } from '../../word/document/documentServices.ts';
import { ParaInstrText } from '../../word/fields/ParaFieldChar.ts';
import type { Paragraph } from '../../word/paragraph/Paragraph.ts';

// What copies hold beside what people see of them.

const isMarked = (one: { GetReviewType(): number; HavePrChange(): boolean }): boolean =>
  one.GetReviewType() !== reviewtype_Common || one.HavePrChange();

/** The code of a condition has both of its texts, and people see one. */
function hasCondition(paragraph: Paragraph): boolean {
  let codes = '';
  paragraph.CheckRunContent(({ Content }) => {
    for (const element of Content) if (element instanceof ParaInstrText) codes += String.fromCodePoint(element.Value);
    return false;
  });
  return /\bIF\b/i.test(codes);
}

const hasUnseen = (paragraph: Paragraph): boolean =>
  isMarked(paragraph) || paragraph.CheckRunContent((run) => isMarked(run) || run.isHidden()) || hasCondition(paragraph);

/** Whether texts have tracked changes, with those who made them, or hidden words. */
export const haveUnseenWords = (blocks: readonly Pick<BlockElement, 'GetAllParagraphs' | 'GetAllTables'>[]): boolean =>
  blocks.some(
    (block) =>
      block.GetAllParagraphs({ All: true }).some((paragraph) => hasUnseen(paragraph as Paragraph)) ||
      block
        .GetAllTables({ All: true })
        .some(({ Content }) => Content.some((row) => row.ReviewType !== reviewtype_Common)),
  );

/** Parts of a picture are cropped, or lie beyond the shape that it fills. */
function isCropped(drawing: CGraphicObjectBase): boolean {
  const { srcRect, stretch } = drawing.getBlipFill() ?? {};
  const { l = 0, t = 0, r = 100, b = 100 } = srcRect ?? {};
  const { l: left = 0, t: top = 0, r: right = 100, b: bottom = 100 } = stretch?.fillRect ?? {};
  return l > 0 || t > 0 || r < 100 || b < 100 || left < 0 || top < 0 || right > 100 || bottom > 100;
}

const hasFile = (drawing: CGraphicObjectBase): boolean =>
  (drawing instanceof CChartSpace && (drawing.XLSX?.length ?? 0) > 0) ||
  (drawing instanceof COleObject && drawing.m_aBinaryData.length > 0);

/** Whether drawings have cropped parts, hidden members, workbooks and other files behind them, or such texts. */
export const haveUnseenParts = (drawings: readonly CGraphicObjectBase[]): boolean =>
  drawings.flatMap(withMembers).some((drawing) => {
    const text = drawing.getDocContent();
    const isHidden = drawing.getCNvProps()?.isHidden === true;
    return isHidden || isCropped(drawing) || hasFile(drawing) || (text !== null && haveUnseenWords([text]));
  });
