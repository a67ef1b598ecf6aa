import type { Paragraph } from '../../../word/paragraph/Paragraph.ts';
import { CChangesParagraphTabs } from '../../../word/paragraph/paragraphChanges.ts';
import { BULLET_TYPE_SIZE_PTS } from '../../base/codes/bullets.ts';
import { TYPE_KIND } from '../../base/codes/placeholders.ts';
import type { CBullet } from '../../format/bullets/CBullet.ts';
import { CBodyPr } from '../../format/text/CBodyPr.ts';
import type { TextListStyle } from '../../format/text/TextListStyle.ts';
import type { CParaInd } from '../../formatting/paragraph/CParaInd.ts';
import type { CParaTabs } from '../../formatting/paragraph/CParaTabs.ts';
import type { DrawingBullet } from '../../formatting/paragraph/drawingBullet.ts';
import { CTableMargins } from '../../formatting/table/CTableMargins.ts';
import { CTableMeasurement } from '../../formatting/table/CTableMeasurement.ts';
import type { CTextPr } from '../../formatting/text/CTextPr.ts';
import { CGraphicFrame } from '../objects/CGraphicFrame.ts';
import type { CGraphicObjectBase } from '../objects/CGraphicObjectBase.ts';
import { CShape } from '../objects/CShape.ts';
import { drawingOfText, textsOf } from '../objects/text/drawingTexts.ts';
import { scaled, scaledSpacing, scaleLetters } from './scaleLetters.ts';

// The texts of drawings that come to pages of another size: all that they consist of goes with their frames.

function scaleOwnSizes(textPr: CTextPr | null | undefined, factor: number): void {
  if (textPr?.FontSize) textPr.FontSize = scaled(textPr.FontSize, factor);
  if (textPr?.FontSizeCS) textPr.FontSizeCS = scaled(textPr.FontSizeCS, factor);
}

const indentNames = ['Left', 'Right', 'FirstLine'] as const;
function scaledIndents(given: Partial<CParaInd>, factor: number): Partial<CParaInd> {
  const own = indentNames.filter((name) => given[name]);
  return Object.fromEntries(own.map((name) => [name, given[name]! * factor]));
}

/** A sign before a line whose size is a length. Others take a share of that of the letters. */
function scaledBullet(bullet: DrawingBullet | null | undefined, factor: number): DrawingBullet | null | undefined {
  const { type, val } = bullet?.bulletSize ?? {};
  if (type !== BULLET_TYPE_SIZE_PTS || !val) return bullet;
  const own = (bullet as CBullet).createDuplicate();
  own.bulletSize!.val = Math.round(val * factor);
  return own as unknown as DrawingBullet;
}

function scaledTabs(given: CParaTabs | undefined, factor: number): CParaTabs | undefined {
  const tabs = given?.Copy();
  for (const tab of tabs?.Tabs ?? []) if (tab.Pos !== undefined) tab.Pos *= factor;
  return tabs;
}

export function scaledLevels(given: TextListStyle, factor: number): TextListStyle {
  const style = given.createDuplicate();
  for (const level of style.levels) {
    scaleOwnSizes(level?.DefaultRunPr, factor);
    if (!level) continue;
    Object.assign(level.Ind, scaledIndents(level.Ind, factor));
    Object.assign(level.Spacing, scaledSpacing(level.Spacing, factor));
    level.Bullet = scaledBullet(level.Bullet, factor) ?? undefined;
    level.Tabs = scaledTabs(level.Tabs, factor);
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
        paragraph.Set_Spacing(scaledSpacing(paragraph.Pr.Spacing, factor));
        const { Bullet, Tabs } = paragraph.Pr;
        const bullet = scaledBullet(Bullet, factor);
        if (bullet !== Bullet) paragraph.Set_Bullet(bullet);
        if (Tabs) paragraph.changePr(CChangesParagraphTabs, Tabs, scaledTabs(Tabs, factor));
        scaleLetters(paragraph, factor, isInherited);
      }
    }
    // Behind the letters, which may have had their sizes from there.
    const own = drawing instanceof CShape ? drawing.txBody : null;
    if (own?.lstStyle) own.setLstStyle(scaledLevels(own.lstStyle, factor));
  }
}
