/*
 * Turns copied drawings of slides into blocks of a document: tables are converted on their own,
 * and the other drawings become one group, or a single drawing, held in a line of text. Everything
 * is converted first, then shrunk to the column, then checked for text that sticks out, and only
 * after that are room, paragraphs and lists dealt with, because each step measures what the one
 * before it left. The CNumbering made at the start is filled while paragraphs are walked and is
 * returned beside the elements, since the list ids set on those paragraphs belong to it.
 */
import { text_fit_Auto } from '../../common/base/codes/binary/presentationBinary.ts';
import { c_oKweNumberingLevel, c_oKweMultiLevelNumbering as kinds } from '../../common/base/codes/numberingFormats.ts';
import { CSpPr } from '../../common/format/shape/CSpPr.ts';
import { CXfrm } from '../../common/format/shape/CXfrm.ts';
import { UniNvPr } from '../../common/format/shape/nonVisual.ts';
import { getAdaptedNumberingFormat, getLvlTextOfScheme } from '../../common/formatting/paragraph/autoNumbering.ts';
import type { CPresentationBullet } from '../../common/formatting/paragraph/CPresentationBullet.ts';
import { NumPr } from '../../common/formatting/paragraph/NumPr.ts';
import { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import { connectorEnds, isConnector, jointOf } from '../../common/shapes/connectors/connectionParams.ts';
import { followJoints } from '../../common/shapes/connectors/followJoints.ts';
import { CGraphicFrame } from '../../common/shapes/objects/CGraphicFrame.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { CGroupShape, withMembers } from '../../common/shapes/objects/CGroupShape.ts';
import { CShape } from '../../common/shapes/objects/CShape.ts';
import { drawingOfText, textsOf } from '../../common/shapes/objects/text/drawingTexts.ts';
import { copyTogether } from '../../common/shapes/transfer/copyTogether.ts';
import { boxAround } from '../../common/shapes/transfer/places.ts';
import { scaled } from '../../common/shapes/transfer/scaleLetters.ts';
import { scaleTexts } from '../../common/shapes/transfer/scaleTexts.ts';
import { dropGivenFormatting } from '../../common/shapes/transfer/sourceFormatting.ts';
import { convertTableToWord } from '../../common/shapes/transfer/tables.ts';
import { SmartArt } from '../../common/smartart/SmartArt.ts';
import { CComments } from '../../word/annotations/CComments.ts';
import { paragraphsOf } from '../../word/content/walk.ts';
import type { CDocument } from '../../word/document/CDocument.ts';
import type { ParaDrawing } from '../../word/drawing/ParaDrawing.ts';
import type { CNum } from '../../word/numbering/CNum.ts';
import { CNumbering } from '../../word/numbering/CNumbering.ts';
import type { Paragraph } from '../../word/paragraph/Paragraph.ts';
import type { CTable } from '../../word/table/CTable.ts';
import { CSelectedElement } from '../../word/transfer/CSelectedElement.ts';
import type { ForeignContent } from './adoptContent.ts';
import { heldInText, textOfDrawings } from './contentOfDrawings.ts';
import { DrawingCopyObject } from './slides/DrawingCopyObject.ts';

/** What no eye sees, in millimetres. */
const precision = 0.01;

/** A list of a document with the sign that stands in front of a text of a slide. Pictures become the usual dot. */
function bulletList(label: CPresentationBullet, size: number | undefined, level: number, numbering: CNumbering): CNum {
  // The level is the one place that gets the given sign; the other levels keep what CreateDefault
  // made. That is why the caller has to tell lists apart by level as well.
  const list = numbering.CreateNum();
  list.CreateDefault(kinds.Bullet);
  // Without a character the default list goes back at once, so size, font and colour of the label
  // have no effect on it.
  if (!label.m_sChar) return list;
  const textPr = Object.assign(new CTextPr(), { Bold: false, Italic: false, FontSize: size });
  // Font and colour are written just when the label has its own. If it takes them from the text,
  // they stay unset here.
  if (!label.m_bFontTx) textPr.RFonts.SetAll(label.m_sFont);
  if (!label.m_bColorTx) textPr.Unifill = label.Unifill?.createDuplicate();
  list.SetLvlByType(level, c_oKweNumberingLevel.Bullet, label.m_sChar, textPr);
  return list;
}

/** A list of a document that counts as a text of a slide does at this level. */
function numberedList(label: CPresentationBullet, level: number, numbering: CNumbering): CNum {
  const list = numbering.CreateNum();
  const type = label.Get_Type();
  list.CreateDefault(kinds.Numbered);
  // Format and text of the level both come from the same type, so the numeral and the signs around
  // it stay matched.
  list.SetLvlByFormat(level, getAdaptedNumberingFormat(type), getLvlTextOfScheme(type, level));
  list.SetLvlStart(level, label.Get_StartAt());
  return list;
}

/**
 * What stands in front of paragraphs of slides belongs to a list in a document. Each text counts for itself there, and
 * anew behind whatever else stands at its level.
 */
function labelsAsLists(paragraphs: readonly Paragraph[], numbering: CNumbering): void {
  // Bullets are shared across texts, as equal signs may use one list. Numbers can't be shared that
  // way, because the count of one text would run on in the next, so they live in `counting`,
  // indexed by level.
  const bullets = new Map<string, CNum>();
  let text: Paragraph['Parent'] = null;
  let counting: { list: CNum; look: string }[] = [];
  for (const paragraph of paragraphs) {
    const { Pr, Parent } = paragraph;
    const label = Pr.Bullet ? Pr.Get_PresentationBullet() : null;
    const level = Pr.Lvl ?? 0;
    // Cleared for empty paragraphs too, and only after the label was taken, since the label is
    // looked up just while a bullet is set. The new NumPr then takes its place.
    Pr.Bullet = undefined;
    // Without text there is no label.
    if (paragraph.IsEmpty()) continue;
    // A skipped empty paragraph doesn't get this far, so it neither breaks a count nor starts a
    // new one.
    if (Parent !== text) counting = [];
    text = Parent;
    // Cutting the array ends counts. A number at level 1 keeps levels 0 and 1 and drops deeper
    // ones, so a later level 2 starts anew. A bullet or plain text at level 1 keeps just level 0,
    // so numbers that follow it at level 1 get a new list.
    counting.length = Math.min(counting.length, label?.IsNumbered() ? level + 1 : level);
    if (!label || label.IsNone()) continue;
    if (!label.IsNumbered()) {
      const { m_sChar, m_bFontTx, m_sFont, m_bColorTx, m_oColor, m_bSizePct, m_dSize } = label;
      const { FontSize } = paragraph.TextPr.Value;
      // A size is worked out just for a share of the text other than 1 and a known letter size.
      // Otherwise it stays undefined, and the list sets none.
      const size = FontSize && m_bSizePct && m_dSize !== 1 ? scaled(FontSize, m_dSize) : undefined;
      // The key holds whatever bulletList reads. Where font or colour follows the text, `true`
      // stands in for the value, so labels that differ just in an unused font still share a list.
      const sign = JSON.stringify([level, m_sChar, m_bFontTx || m_sFont, m_bColorTx || m_oColor, size]);
      const list = bullets.get(sign) ?? bulletList(label, size, level, numbering);
      bullets.set(sign, list);
      Pr.NumPr = new NumPr(list.Id, level);
      continue;
    }
    const look = `${label.Get_Type()} ${label.Get_StartAt()}`;
    // Another type or start at the same level begins another list. The level may lie beyond the
    // end of the array, which leaves holes for the skipped levels; the optional access here copes
    // with them.
    if (counting[level]?.look !== look) counting[level] = { list: numberedList(label, level, numbering), look };
    Pr.NumPr = new NumPr(counting[level]!.list.Id, level);
  }
}

/** Several drawings keep their distances in a group: in a line of text they would lose them. */
function gathered(copied: readonly DrawingCopyObject[]): readonly DrawingCopyObject[] {
  // One drawing needs no group, and an empty list must not reach the box, which would have nothing
  // to go around.
  if (copied.length < 2) return copied;
  const { left, top, right, bottom } = boxAround(copied);
  const [width, height] = [right - left, bottom - top];
  const group = new CGroupShape();
  const properties = new UniNvPr();
  const xfrm = new CXfrm();
  properties.cNvPr!.setName(group.getTypeName());
  group.setBDeleted(false);
  group.setNvGrpSpPr(properties);
  group.setSpPr(new CSpPr());
  group.spPr!.setXfrm(xfrm);
  group.setTransformParams(0, 0, width, height, 0, false, false);
  // The child space begins at the corner of the box and has its size, so members keep the
  // coordinates of the slide at a scale of 1. With a box from 50 to 200, the group is 150 wide and
  // a member at 80 appears 30 from its left edge.
  xfrm.setChOffX(left);
  xfrm.setChOffY(top);
  xfrm.setChExtX(width);
  xfrm.setChExtY(height);
  for (const { Drawing } of copied) group.adoptMember(Drawing);
  return [new DrawingCopyObject(group, left, top, width, height)];
}

/** A slide is wider than the column that its tables and drawings come into. */
function fittedTable(table: CTable, document: CDocument): CTable {
  const copy = convertTableToWord(table, document);
  const width = copy.TableGrid.reduce((sum, one) => sum + one, 0);
  // Zero stands for a column of unknown size and switches the narrowing off.
  const most = document.GetColumnSize()?.W ?? 0;
  // All columns shrink by one share and keep their proportions: 100 and 200 in a column of 150
  // become 50 and 100.
  if (most > 0 && width > most) copy.SetTableGrid(copy.TableGrid.map((one) => (one * most) / width));
  return copy;
}

/** A line of text shows no more of a drawing than it has room for: shadows and bent connectors reach out of their frames. */
function keepRoomAround(holder: ParaDrawing, drawing: CGraphicObjectBase): void {
  // The bounds read next depend on the present size and text, so they have to be worked out anew
  // first.
  drawing.recalculate();
  const { l, t, r, b } = drawing.getBoundsByDrawing(true);
  const { x, y, w, h } = holder.seenFrame();
  // How far the bounds reach past the frame on each side. A frame from 0 to 100 with bounds from
  // -3 to 104 gives 3 on the left and 4 on the right; a side that stays inside gives 0 instead of
  // a negative extent.
  const [left, top, right, bottom] = [x - l, y - t, r - x - w, b - y - h].map((reach) => Math.max(0, reach));
  holder.setEffectExtent(left!, top!, right!, bottom!);
}

/** Text that goes beyond its shape is seen on slides, but cut off in documents: there, the shape grows. */
function showWholeTexts(drawing: CGraphicObjectBase): boolean {
  const grown = new Set<string>();
  for (const text of textsOf([drawing])) {
    const shape = drawingOfText(text);
    if (!(shape instanceof CShape) || text.IsEmpty() || shape.checkAutofit()) continue;
    if (shape.getKeeper()?.isSmartArtObject()) continue;
    const { extX, extY } = shape.getFrame();
    const needed = shape.frameAroundText(shape.getFrame());
    // Growth within the tolerance counts as rounding: a need of 20.005 in a frame of 20 leaves the
    // shape alone, while 20.02 makes it grow.
    if (needed.extX <= extX + precision && needed.extY <= extY + precision) continue;
    shape.fitFrameToText();
    shape.setTextFit(text_fit_Auto);
    grown.add(shape.Id);
  }
  if (grown.size && drawing instanceof CGroupShape) {
    // Their connectors would begin and end within the text.
    const members = withMembers(drawing);
    const find = (id: string) => members.find(({ Id }) => Id === id);
    // Just connectors with an end on a grown shape are led anew; the others keep their course.
    for (const connector of members.filter(isConnector))
      if (connectorEnds.some((end) => grown.has(jointOf(connector, end)?.id ?? ''))) followJoints(connector, find);
    // A grown member may reach past the old frame of the group. The caller reads the size of the
    // group afterwards, so it has to be brought up to date here.
    drawing.updateCoordinatesAfterInternalResize();
  }
  return grown.size > 0;
}

/**
 * Makes one converted drawing fit the column and puts it into a holder for text. Width and height
 * are those on the slide, before any shrinking.
 */
function fitted(drawing: CGraphicObjectBase, width: number, height: number, document: CDocument): ParaDrawing {
  const column = document.GetColumnSize();
  // The tighter side decides, and nothing is enlarged. A drawing of 254 by 190.5 in a column of
  // 165 by 247 gets min(1, 0.65, 1.3), about 0.65, and ends up 165 by 123.75.
  const factor = column && column.W > 0 && column.H > 0 ? Math.min(1, column.W / width, column.H / height) : 1;
  const xfrm = drawing.spPr?.xfrm;
  if (factor < 1 && xfrm?.isNotNull()) {
    xfrm.setExtX(xfrm.extX! * factor);
    xfrm.setExtY(xfrm.extY! * factor);
    // Letters shrink along with the frame before texts are measured; at full size they would seem
    // too big for their shapes and make them grow.
    scaleTexts([drawing], factor);
  }
  const isGrown = showWholeTexts(drawing);
  // After growth the scaled slide size is out of date, so the size is read back from the
  // transform.
  const size = isGrown ? [xfrm!.extX!, xfrm!.extY!] : [width * factor, height * factor];
  const holder = heldInText(drawing, size[0]!, size[1]!);
  if (!(drawing instanceof SmartArt)) keepRoomAround(holder, drawing);
  else if (factor < 1) drawing.layOutLater();
  return holder;
}

/** Drawings of slides as text of a document: in a line, tables as tables. */
export function drawingsForText(copied: readonly DrawingCopyObject[], document: CDocument): ForeignContent {
  const numbering = new CNumbering();
  const build = (): CSelectedElement[] => {
    // Frames without content yield nothing, and frames are kept out of the group below, so tables
    // come first in the result whatever their order on the slide.
    const tables = copied.flatMap(({ Drawing }) => (Drawing instanceof CGraphicFrame && Drawing.graphicObject) || []);
    const drawings = gathered(copied.filter(({ Drawing }) => !(Drawing instanceof CGraphicFrame)));
    const copies = copyTogether(
      drawings.map(({ Drawing }) => Drawing),
      (drawing) => drawing.convertToWord(document),
    );
    // Sizes are looked up by index, which needs the copies in the same order as `drawings`.
    const holders = copies.map((copy, index) => fitted(copy, drawings[index]!.ExtX, drawings[index]!.ExtY, document));
    const elements = tables.map((table) => new CSelectedElement(fittedTable(table, document), true));
    if (holders.length) elements.push(...textOfDrawings(holders, document).Elements);
    const paragraphs = paragraphsOf(elements.map(({ Element }) => Element));
    dropGivenFormatting(paragraphs);
    // Labels come after fitting, because a bullet sized as a share of its text reads the letter
    // size that may have been shrunk there.
    labelsAsLists(paragraphs, numbering);
    return elements;
  };
  const Elements = ExecuteNoHistory(build, null, []);
  return { Elements, styles: new Map(), numbering, comments: new CComments(document) };
}
