import { CDocumentContent } from '../../../word/content/CDocumentContent.ts';
import type { BlockElement, LogicDocument } from '../../../word/document/documentServices.ts';
import type { Paragraph } from '../../../word/paragraph/Paragraph.ts';
import { nVertTTvert, nVertTTvert270 } from '../../base/codes/binary/presentationBinary.ts';
import { methodsOf } from '../../base/methods.ts';
import { CBodyPr } from '../../format/text/CBodyPr.ts';
import { CreateGeometry } from '../geometry/presets.ts';
import { SaveContentSourceFormatting } from '../transfer/sourceFormatting.ts';
import { ConvertElementsToPPTX } from '../transfer/toSlides.ts';
import { ConvertParagraphToWord } from '../transfer/toWord.ts';
import type { CShape } from './CShape.ts';
import { objectTransfer, plainCopy } from './objectTransfer.ts';
import { CTextBody } from './text/CTextBody.ts';
import { endlessHeight } from './text/shapeTextLayout.ts';

const turn = 2 * Math.PI;
const anglesPerRadian = (60_000 * 180) / Math.PI;

/** Shapes on their way between editors: their texts are of two kinds. */
export const shapeTransfer = methodsOf<CShape>()({
  /** A shape without a text, with the same properties. */
  createAlike(): CShape {
    const shape = new (this.constructor as new () => CShape)();
    shape.setBDeleted(false);
    if (this.nvSpPr) shape.setNvSpPr(this.nvSpPr.createDuplicate());
    if (this.spPr) shape.setSpPr(this.spPr.createDuplicate());
    if (this.style) shape.setStyle(this.style.createDuplicate());
    return shape;
  },

  convertToWord(document: LogicDocument | null): CShape {
    if (this.bWordShape) return this.copy(plainCopy());
    const shape = this.createAlike();
    shape.setWordShape(true);
    if (shape.spPr && !shape.spPr.geometry) shape.spPr.setGeometry(CreateGeometry('rect'));
    const { txBody } = this;
    if (txBody) {
      shape.setBodyPr(this.bodyPrWithoutFrame());
      const content = new CDocumentContent(shape, 0, 0, 0, endlessHeight, false, false);
      content.SetLogicDocument(document);
      const paragraphs = txBody.content.Content.filter((block) => block.IsParagraph()) as Paragraph[];
      content.TakeContent(paragraphs.map((paragraph) => ConvertParagraphToWord(paragraph, content)));
      shape.setTextBoxContent(content);
    }
    if (this.signatureLine) shape.setSignature(this.signatureLine);
    shape.removePlaceholder();
    return shape;
  },

  convertToPPTX(worksheet: CShape['worksheet'] = null, isAddMath = false): CShape {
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
      ConvertElementsToPPTX(paragraphs, blocks, body.content, isAddMath);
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
