import type { CDocumentContent } from '../../../word/content/CDocumentContent.ts';
import {
  historyitem_ShapeSetBodyPr,
  historyitem_ShapeSetBoxLink,
  historyitem_ShapeSetDrawnSize,
  historyitem_ShapeSetNvSpPr,
  historyitem_ShapeSetSignature,
  historyitem_ShapeSetStyle,
  historyitem_ShapeSetTextBoxContent,
  historyitem_ShapeSetTxBody,
  historyitem_ShapeSetTxXfrm,
  historyitem_ShapeSetUseBgFill,
  historyitem_ShapeSetWordShape,
} from '../../base/codes/historyItems.ts';
import { historyitem_type_Shape } from '../../base/codes/objectTypes.ts';
import { g_oTableId, History } from '../../base/globals.ts';
import { makeObject, registerObjectClass } from '../../base/ids/objectClasses.ts';
import { addMethods, type MethodsBeyond } from '../../base/methods.ts';
import { bool, nested } from '../../base/records/kinds.ts';
import type { FieldKind } from '../../base/records/record.ts';
import { ownedObject, RecordedFields, type RecordedMembers, recorded } from '../../format/base/recordedFields.ts';
import type { CShapeStyle } from '../../format/shape/CShapeStyle.ts';
import type { CXfrm } from '../../format/shape/CXfrm.ts';
import { getParaDrawing } from '../../format/shape/getParaDrawing.ts';
import type { UniNvPr } from '../../format/shape/nonVisual.ts';
import { bodyPr, type CBodyPr } from '../../format/text/CBodyPr.ts';
import { CMatrix } from '../../graphics/CMatrix.ts';
import type { Rect } from '../../graphics/types.ts';
import type { CHistoryPoint } from '../../history/CHistoryPoint.ts';
import type { CChangesBase } from '../../history/changes/CChangesBase.ts';
import { propertyChange } from '../../history/changes/CChangesBaseProperty.ts';
import { objectById } from '../../history/changes/objectKinds.ts';
import { type DrawnText, shapeWordArt } from '../wordart/shapeWordArt.ts';
import { CGraphicObjectBase } from './CGraphicObjectBase.ts';
import { CSignatureLine } from './CSignatureLine.ts';
import { drawSignature } from './drawSignature.ts';
import { shapeFrame } from './shapeFrame.ts';
import { shapeHits } from './shapeHits.ts';
import { shapeOwner } from './shapeOwner.ts';
import { shapeTransfer } from './shapeTransfer.ts';
import { shapeWatermark } from './shapeWatermark.ts';
import type { CTextBody } from './text/CTextBody.ts';
import { LinkedBoxes } from './text/LinkedBoxes.ts';
import { shapeText } from './text/shapeText.ts';
import { type GivenRoom, shapeTextFit, type TextRoom } from './text/shapeTextFit.ts';
import { shapeTextLayout } from './text/shapeTextLayout.ts';
import type { CCopyObjectProperties, DrawingRenderer, DrawingSelector } from './types.ts';

interface DrawnSize {
  readonly extX: number;
  readonly extY: number;
}
const drawnSize: FieldKind<DrawnSize> = {
  copy: (size) => size,
  isEqual: (one, other) => one.extX === other.extX && one.extY === other.extY,
  write(writer, { extX, extY }) {
    writer.WriteDouble(extX);
    writer.WriteDouble(extY);
  },
  read: (reader) => ({ extX: reader.GetDouble(), extY: reader.GetDouble() }),
};

/** How a copied box is linked: to the one that was copied first with it, and in which place. */
interface BoxLink {
  readonly first: string;
  readonly place: number;
}
const boxLink: FieldKind<BoxLink> = {
  copy: (link) => link,
  isEqual: (one, other) => one.first === other.first && one.place === other.place,
  write(writer, { first, place }) {
    writer.WriteString2(first);
    writer.WriteLong(place);
  },
  read: (reader) => ({ first: reader.GetString2(), place: reader.GetLong() }),
};

const table = {
  nvSpPr: recorded(historyitem_ShapeSetNvSpPr, ownedObject<UniNvPr>()),
  style: recorded(historyitem_ShapeSetStyle, ownedObject<CShapeStyle>(), 'handleUpdateStyle'),
  /** How the text stands in a shape of a text document. */
  bodyPr: recorded(historyitem_ShapeSetBodyPr, bodyPr, 'handleUpdateText'),
  /** The shape belongs to a text document. */
  bWordShape: recorded(historyitem_ShapeSetWordShape, bool),
  /** In a diagram, where the text stands. */
  txXfrm: recorded(historyitem_ShapeSetTxXfrm, ownedObject<CXfrm>(), 'handleUpdateText'),
  /** The shape shows what lies behind everything. */
  useBgFill: recorded(historyitem_ShapeSetUseBgFill, bool, 'handleUpdateFill'),
  /** The shape asks somebody to sign here. */
  signatureLine: recorded(
    historyitem_ShapeSetSignature,
    nested<CSignatureLine>(() => CSignatureLine),
  ),
  /** The size with which a person has drawn the box, which grows where its text needs more; null for any other shape. */
  drawnSize: recorded(historyitem_ShapeSetDrawnSize, drawnSize),
};
const fields = new RecordedFields(table);

const CChangesShapeTextBody = propertyChange(
  historyitem_ShapeSetTxBody,
  objectById<CTextBody>(),
  (shape: CShape, body) => {
    shape.txBody = body ?? null;
    if (body) body.parent = shape;
    shape.handleUpdateText();
  },
);
const CChangesShapeTextBoxContent = propertyChange(
  historyitem_ShapeSetTextBoxContent,
  objectById<CDocumentContent>(),
  (shape: CShape, content) => {
    shape.textBoxContent = content ?? null;
    if (content) content.Parent = shape;
    shape.handleUpdateText();
  },
);

const CChangesShapeBoxLink = propertyChange(historyitem_ShapeSetBoxLink, boxLink, (shape: CShape, link) => {
  shape.boxLink = link ?? null;
  shape.followLink();
});

const groups = [
  shapeText,
  shapeTextLayout,
  shapeTextFit,
  shapeFrame,
  shapeHits,
  shapeOwner,
  shapeTransfer,
  shapeWordArt,
  shapeWatermark,
] as const;

export interface CShape extends RecordedMembers<typeof table>, MethodsBeyond<CGraphicObjectBase, typeof groups> {}

/**
 * A shape, a text box or a placeholder. In a text document its text is a content of that document with `bodyPr` beside
 * it; everywhere else it is a text body.
 */
export class CShape extends CGraphicObjectBase {
  txBody: CTextBody | null = null;
  textBoxContent: CDocumentContent | null = null;
  /** The boxes that one text runs through, where this is one of them. */
  linked: LinkedBoxes | null = null;
  boxLink: BoxLink | null = null;
  /** The text has changed: it and the frame may no longer fit each other. */
  bCheckAutoFitFlag = false;
  /** The step of the history that first did so. */
  changedSince: CHistoryPoint | null = null;
  /** How small the letters were before the step of the history that first changed that. */
  givenFit: { textFit: CBodyPr['textFit']; since: CHistoryPoint | null } | null = null;
  /** What was found when the letters last got their size. */
  fittedRoom: TextRoom | null = null;
  /** What the text took with the size of the file. */
  givenRoom: GivenRoom | null = null;
  // The text, from its own space to the frame and to the page.
  localTransformText = new CMatrix();
  transformText = new CMatrix();
  invertTransformText: CMatrix | null = null;
  contentWidth = 0;
  contentHeight = 0;
  /** The text bent to its warp. */
  txWarpStruct: DrawnText | null = null;
  /** The text in straight lines, where its letters are painted as shapes. */
  txWarpStructNoTransform: DrawnText | null = null;
  /** For which width the text is laid out. */
  laidWidth: number | null = null;
  /** The part of the frame outside of which text is not seen. */
  clipRect: Rect | null = null;
  /** How that part is turned against the frame. */
  clipTransform = new CMatrix();
  /** The section whose page the shape was last sized for. */
  m_oSectPr: { GetContentFrameWidth(): number; GetContentFrameHeight(): number } | null = null;

  constructor() {
    super();
    fields.unset(this);
  }

  override getObjectType(): number {
    return historyitem_type_Shape;
  }

  getUniNvProps(): UniNvPr | null {
    return this.nvSpPr;
  }

  /** Who goes into a text on the page of another box selects the box that has it, where that stands. */
  override select(controller: DrawingSelector | null | undefined, page: number): void {
    super.select(controller, (this.linked && getParaDrawing(this)?.PageNum) ?? page);
  }

  /** Whether there can be a text in it at all. */
  canHoldText(): boolean {
    return true;
  }

  getTypeName(): string {
    return this.isTextBox() ? 'Text Box' : 'Shape';
  }

  setWordShape(isWordShape: boolean): void {
    this.setBWordShape(isWordShape);
  }

  setTxBody(body: CTextBody | null): void {
    if (History.CanAddChanges()) History.Add(new CChangesShapeTextBody(this, this.txBody, body));
    this.txBody = body;
    body?.setParent(this);
    this.handleUpdateText();
  }

  setTextBoxContent(content: CDocumentContent | null): void {
    if (History.CanAddChanges()) History.Add(new CChangesShapeTextBoxContent(this, this.textBoxContent, content));
    this.textBoxContent = content;
    if (content) content.Parent = this;
    this.handleUpdateText();
  }

  setBoxLink(link: BoxLink): void {
    if (History.CanAddChanges()) History.Add(new CChangesShapeBoxLink(this, this.boxLink, link));
    this.boxLink = link;
  }
  /** Somebody else has linked the box, or the link has been taken back. */
  followLink(): void {
    const { boxLink: link } = this;
    this.linked = null;
    const first = link && g_oTableId.Get_ById<CShape>(link.first);
    if (first) (first.linked ?? new LinkedBoxes()).add(this, link.place);
  }

  /** The text must be laid out again, and with it a shape that is as large as its text. */
  handleUpdateText(): void {
    this.recalcText();
    if (this.checkAutofit()) {
      this.recalcGeometry();
      getParaDrawing(this)?.refreshRoom();
    }
    this.recalcTransform();
    this.addToRecalculate();
  }

  handleUpdateStyle(): void {
    const { recalcInfo } = this;
    recalcInfo.recalculateShapeStyleForParagraph = true;
    recalcInfo.recalculateContent2 = true;
    this.recalcFill();
    this.recalcLine();
    this.recalcTextStyles();
    this.Recalc_AllParagraphs_CompiledPr();
    this.recalcText();
    this.addToRecalculate();
  }

  override handleUpdateTheme(): void {
    super.handleUpdateTheme();
    if (this.txBody) this.txBody.recalcInfo.recalculateBodyPr = true;
    this.Recalc_AllParagraphs_CompiledPr();
  }

  override Refresh_RecalcData(change: Pick<CChangesBase, 'Type'>): void {
    super.Refresh_RecalcData(change);
    fields.refresh(this, change);
    // A text that comes as a whole fits as whoever made it says.
    if (change.Type === historyitem_ShapeSetTxBody) this.bCheckAutoFitFlag = false;
  }

  recalculate(): void {
    this.recalculateLook();
    this.linked?.follow();
    this.recalculateText();
    this.settleBounds();
  }

  draw(graphics: DrawingRenderer): void {
    this.drawInRoom(graphics, () => {
      this.drawWithEffects(graphics, {
        body: (target) => {
          this.drawOutline(target);
          if (this.signatureLine) drawSignature(target, this);
        },
        text: (target) => this.drawText(target),
      });
    });
  }

  copy(options?: CCopyObjectProperties): CShape {
    const copy = makeObject(historyitem_type_Shape, CShape);
    this.fillObject(copy, options);
    return copy;
  }

  fillObject(copy: CShape, options?: CCopyObjectProperties): void {
    fields.copy(this, copy);
    if (this.txBody) copy.setTxBody(this.txBody.createDuplicate2());
    // Text that is marked as removed would come back without its mark.
    const textOptions = options?.contentCopyPr ?? { CopyReviewPr: true };
    if (this.textBoxContent) copy.setTextBoxContent(this.textBoxContent.Copy(copy, textOptions));
    this.linked?.copyLink(this, copy);
    this.copyCommon(copy, options);
  }
}
addMethods(CShape, groups);
fields.addSetters(CShape.prototype);
registerObjectClass(historyitem_type_Shape, () => new CShape());
