import { editor } from '../base/globals.ts';
import { CreateNoFillUniFill } from '../format/fills/createFill.ts';
import { CLn } from '../format/lines/CLn.ts';
import type { CGraphicsBase } from '../graphics/CGraphicsBase.ts';
import { ExecuteNoHistory } from '../history/ExecuteNoHistory.ts';
import type { CShape } from '../shapes/objects/CShape.ts';

/** What an empty item asks for is for people who write: nobody reads it, on paper or in a show. */
export const hasPrompts = (graphics: CGraphicsBase): boolean =>
  !graphics.isPdf() && !graphics.isPrintMode && !graphics.IsThumbnail && editor?.isViewMode === false;

function makePrompt(shape: CShape, text: string): CShape {
  const prompt = shape.copy();
  const line = new CLn();
  line.setFill(CreateNoFillUniFill());
  prompt.spPr!.setFill(CreateNoFillUniFill());
  prompt.spPr!.setLn(line);
  prompt.setGroup(shape.group);
  prompt.setParent(shape.parent);
  const paragraph = prompt.txBody!.content.GetFirstParagraph()!;
  const run = paragraph.createRun();
  run.Set_Pr(paragraph.TextPr.Value.Copy());
  run.AddText(text);
  paragraph.AddToContent(0, run);
  prompt.recalculate();
  // In a text, the page has a say in where a drawing stands.
  prompt.updatePosition3(shape.pageIndex, shape.posX ?? 0, shape.posY ?? 0);
  return prompt;
}

/** Writes into an empty shape what it asks for, as its text would look. */
export const drawPrompt = (shape: CShape, text: string, graphics: CGraphicsBase): void =>
  ExecuteNoHistory(() => makePrompt(shape, text).draw(graphics), null, []);
