import { CDocumentContent } from '../../../word/content/CDocumentContent.ts';
import type { BlockElement, LogicDocument } from '../../../word/document/documentServices.ts';
import type { Paragraph } from '../../../word/paragraph/Paragraph.ts';
import {
  nTWTNone,
  nTWTSquare,
  nVertTTvert,
  nVertTTvert270,
  text_fit_Auto,
  text_fit_No,
  text_fit_NormAuto,
} from '../../base/codes/binary/presentationBinary.ts';
import { linerule_Auto } from '../../base/codes/textFormatting.ts';
import { methodsOf } from '../../base/methods.ts';
import { CBodyPr } from '../../format/text/CBodyPr.ts';
import { CTextFit } from '../../format/text/CTextFit.ts';
import { CreateGeometry } from '../geometry/presets.ts';
import { scaleLetters } from '../transfer/scaleLetters.ts';
import { SaveContentSourceFormatting } from '../transfer/sourceFormatting.ts';
import { ConvertElementsToPPTX } from '../transfer/toSlides.ts';
import { ConvertParagraphToWord } from '../transfer/toWord.ts';
import type { CShape } from './CShape.ts';
import { objectTransfer, plainCopy } from './objectTransfer.ts';
import { CTextBody } from './text/CTextBody.ts';
import { endlessHeight } from './text/shapeTextLayout.ts';

const turn = 2 * Math.PI;
const anglesPerRadian = (60_000 * 180) / Math.PI;
/** A hundred percent, as files count them. */
const whole = 100_000;
/** How much larger than its text a shape is that was not fitted to it. */
const roomy = 1.1;

/** Text that shrinks to fit its shape does so on slides alone: elsewhere it has the size that it has come to. */
function shrinkLike(source: Paragraph, paragraph: Paragraph, { textFit }: CBodyPr): void {
  if (textFit?.type !== text_fit_NormAuto) return;
  const { fontScale, lnSpcReduction } = textFit;
  if (fontScale) scaleLetters(paragraph, fontScale / whole);
  const { Line, LineRule } = source.getLaidParaPr().Spacing;
  if (lnSpcReduction && LineRule === linerule_Auto) paragraph.Set_Spacing({ Line, LineRule });
}

/** Shapes on their way between editors: their texts are of two kinds. */
export const shapeTransfer = methodsOf<CShape>()({
  /** A shape without a text, with the same properties. */
  createAlike(): CShape {
    const shape = new (this.constructor as new () => CShape)();
    shape.setBDeleted(false);
    if (this.nvSpPr) shape.setNvSpPr(this.nvSpPr.createDuplicate());
    if (this.spPr) shape.setSpPr(this.spPr.createDuplicate());
    if (this.style) shape.setStyle(this.style.createDuplicate());
    shape.setLocks(this.locks);
    return shape;
  },

  convertToWord(document: LogicDocument | null): CShape {
    if (this.bWordShape) return this.copy(plainCopy());
    const shape = this.createAlike();
    shape.setWordShape(true);
    if (shape.spPr && !shape.spPr.geometry) shape.spPr.setGeometry(CreateGeometry('rect'));
    const { txBody } = this;
    if (txBody) {
      shape.setBodyPr(this.bodyPrForText());
      const content = new CDocumentContent(shape, 0, 0, 0, endlessHeight, false, false);
      content.SetLogicDocument(document);
      const paragraphs = txBody.content.Content.filter((block) => block.IsParagraph()) as Paragraph[];
      const copies = paragraphs.map((paragraph) => ConvertParagraphToWord(paragraph, content));
      for (const [index, copy] of copies.entries()) shrinkLike(paragraphs[index]!, copy, this.getBodyPr());
      // Only in documents, the first and the last paragraph of a shape keep their distance from its edges.
      copies[0]?.Set_Spacing({ Before: 0 });
      copies.at(-1)?.Set_Spacing({ After: 0 });
      content.TakeContent(copies);
      shape.setTextBoxContent(content);
    }
    if (this.signatureLine) shape.setSignature(this.signatureLine);
    shape.removePlaceholder();
    return shape;
  },

  convertToPPTX(worksheet: CShape['worksheet'] = null): CShape {
    if (!this.bWordShape) return objectTransfer.convertToPPTX.call(this, worksheet) as CShape;
    const shape = this.createAlike();
    shape.setWordShape(false);
    shape.worksheet = worksheet;
    if (this.textBoxContent) {
      const body = new CTextBody();
      body.setParent(shape);
      body.setBodyPr(this.bodyPr?.createDuplicate() ?? new CBodyPr());
      const paragraphs: Paragraph[] = [];
      const blocks = this.textBoxContent.Content as readonly BlockElement[];
      ConvertElementsToPPTX(paragraphs, blocks, body.content, true);
      if (paragraphs.length) body.content.TakeContent(paragraphs);
      shape.setTxBody(body);
    }
    if (worksheet && this.signatureLine) shape.setSignature(this.signatureLine);
    return shape;
  },

  /** In a diagram the text has a frame of its own: elsewhere the body says how it is turned. */
  bodyPrWithoutFrame(): CBodyPr {
    const bodyPr = this.txBody?.bodyPr?.createDuplicate() ?? new CBodyPr();
    const rotation = this.txXfrm?.rot;
    if (!rotation) return bodyPr;
    const angle = ((rotation % turn) + turn) % turn;
    const quarter = Math.floor((2 * angle) / Math.PI + 0.5) % 4;
    if (quarter === 1) bodyPr.vert = nVertTTvert;
    else if (quarter === 3) bodyPr.vert = nVertTTvert270;
    else bodyPr.rot = Math.floor(angle * anglesPerRadian + 0.5);
    return bodyPr;
  },

  /**
   * Shapes in documents are always as large as their text if it does not wrap, or if they grow with it. Elsewhere they have
   * the size that somebody gave them until their text changes, and so they keep it.
   */
  bodyPrForText(): CBodyPr {
    const bodyPr = this.bodyPrWithoutFrame();
    const own = this.getBodyPr();
    if (own.textFit?.type === text_fit_NormAuto) bodyPr.textFit = new CTextFit(text_fit_No);
    const isWrapped = own.wrap !== nTWTNone;
    if (isWrapped && own.textFit?.type !== text_fit_Auto) return bodyPr;
    const { extX, extY } = this.getFrame();
    const needed = this.frameAroundText(this.getFrame());
    const room = [extX / needed.extX, extY / needed.extY] as const;
    const [along, across] = this.textQuarters(own) % 2 ? [room[1], room[0]] : room;
    const isRoomy = isWrapped ? across > roomy : along > roomy && across >= 1;
    if (isRoomy || this.getDocContent()?.IsEmpty()) {
      bodyPr.wrap = nTWTSquare;
      bodyPr.textFit = new CTextFit(text_fit_No);
    }
    return bodyPr;
  },

  /** A copy of a shape of a diagram is one of its own elsewhere. */
  leaveDiagram(): void {
    if (this.txXfrm) this.txBody?.setBodyPr(this.bodyPrWithoutFrame());
    this.setTxXfrm(null);
    this.setModelId(null);
  },

  getCopyWithSourceFormatting(): CShape {
    const copy = this.copy(plainCopy());
    this.giveOwnLook(copy);
    if (this.txBody && copy.txBody) {
      const [source, target] = [this.txBody, copy.txBody].map(({ content }) => content.Content as Paragraph[]);
      SaveContentSourceFormatting(source!, target!, this.Get_Theme(), this.Get_ColorMap());
      if (this.isPlaceholder()) copy.txBody.setBodyPr(this.txBody.getCompiledBodyPr().createDuplicate());
    }
    return copy;
  },
});
