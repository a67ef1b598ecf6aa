import { c_oDashType } from '../../common/base/codes/drawing.ts';
import {
  phType_body,
  phType_chart,
  phType_ctrTitle,
  phType_dt,
  phType_ftr,
  phType_hdr,
  phType_obj,
  phType_pic,
  phType_sldNum,
  phType_subTitle,
  phType_tbl,
  phType_title,
} from '../../common/base/codes/placeholders.ts';
import { CreateNoFillUniFill, CreateSolidFillRGB } from '../../common/format/fills/createFill.ts';
import { CLn } from '../../common/format/lines/CLn.ts';
import type { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { CShape } from '../../common/shapes/objects/CShape.ts';
import type { CDocumentContentBase } from '../../word/content/CDocumentContentBase.ts';

export const englishPrompts = {
  title: 'Click to add title',
  subtitle: 'Click to add subtitle',
  text: 'Click to add text',
  picture: 'Picture',
  table: 'Table',
  chart: 'Chart',
};
/** What empty placeholders ask for, by their kinds. */
export type PlaceholderPrompts = Readonly<Record<keyof typeof englishPrompts, string>>;

const kinds: Readonly<Record<number, keyof PlaceholderPrompts>> = {
  [phType_title]: 'title',
  [phType_ctrTitle]: 'title',
  [phType_subTitle]: 'subtitle',
  [phType_pic]: 'picture',
  [phType_tbl]: 'table',
  [phType_chart]: 'chart',
};

/** Placeholders for what all slides show: nobody is asked to fill them. */
const shared: readonly (number | null)[] = [phType_dt, phType_ftr, phType_hdr, phType_sldNum];

/** Whether a drawing is a placeholder that the user fills. */
export const isFilledByUser = (drawing: CGraphicObjectBase): boolean =>
  drawing.isPlaceholder() && !shared.includes(drawing.getPlaceholderType());

const written: readonly (number | null)[] = [
  null,
  phType_obj,
  phType_body,
  phType_title,
  phType_ctrTitle,
  phType_subTitle,
];
/** Whether a drawing is a placeholder that takes a text. */
export const isForText = (drawing: CGraphicObjectBase): boolean =>
  drawing instanceof CShape && drawing.isPlaceholder() && written.includes(drawing.getPlaceholderType());

/** The placeholder as it is with a text in it, in a dashed frame. */
function makePrompt(holder: CShape, text: string): CShape {
  const prompt = holder.copy();
  prompt.setParent(holder.parent);
  const { content } = prompt.txBody ?? prompt.createTextBody();
  const paragraph = content.GetFirstParagraph()!;
  const run = paragraph.createRun();
  run.AddText(text);
  paragraph.AddToContent(0, run);
  const line = new CLn();
  line.Fill = CreateSolidFillRGB(160, 160, 160);
  line.prstDash = c_oDashType.dash;
  line.w = 9525;
  prompt.needXfrm();
  prompt.spPr!.setLn(line);
  prompt.spPr!.setFill(CreateNoFillUniFill());
  prompt.recalculate();
  return prompt;
}

/** What an empty placeholder asks for. */
export function promptOf(holder: CGraphicObjectBase, prompts: PlaceholderPrompts): string | null {
  if (!isFilledByUser(holder) || holder.getDocContent()?.IsEmpty() === false) return null;
  return prompts[kinds[holder.getPlaceholderType() ?? -1] ?? 'text'];
}

/** Draws that. The one that is written into asks for nothing more. */
export function drawPrompt(
  holder: CGraphicObjectBase,
  prompts: PlaceholderPrompts,
  target: CDocumentContentBase | null,
  graphics: CGraphicsBase,
): void {
  const text = holder instanceof CShape ? promptOf(holder, prompts) : null;
  if (text === null || (target && holder.getDocContent() === target)) return;
  ExecuteNoHistory(() => makePrompt(holder as CShape, text).draw(graphics), null, []);
}
