import { border_Single } from '../../../common/base/codes/borders.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import type { CDocumentBorder } from '../../../common/formatting/CDocumentBorder.ts';
import { getNaturalSize } from '../../../common/images/getNaturalSize.ts';
import { createImage } from '../../../common/shapes/objects/createImage.ts';
import type { ParaDrawing } from '../../../word/drawing/ParaDrawing.ts';
import type { PasteProcessor } from '../PasteProcessor.ts';
import { CreateImageFromBinary } from '../pictures/createImageFromBinary.ts';
import type { NodePlace } from './htmlText.ts';

/** A picture of the HTML until it has come: only then is its size known. */
export interface PastedPicture {
  drawing: ParaDrawing;
  address: string;
  /** The size that the HTML gives it, in millimetres; 0 where it gives none. */
  width: number;
  height: number;
}

/** Where pictures of HTML can come from. */
export const pictureAddress = /^(?:https?:|blob:|data:image\/)/i;

/** The pictures of pasted HTML. */
export const htmlPictures = methodsOf<PasteProcessor>()({
  readPicture(image: HTMLImageElement, place: NodePlace): void {
    const address = image.getAttribute('src')?.trim() ?? '';
    if (!pictureAddress.test(address)) {
      // The smallest ones only tell the sender that somebody reads the mail.
      if (address && image.getAttribute('width') !== '1') this.hasLostPictures = true;
      return;
    }
    const { width, height } = this._getImgSize(image);
    const drawing = CreateImageFromBinary(address, width, height, this.oLogicDocument);
    const alt = image.getAttribute('alt');
    if (alt) drawing.docPr.setDescr(alt);
    const given = (name: 'width' | 'height'): boolean =>
      Number.parseInt(image.getAttribute(name) ?? '', 10) > 0 || Number.parseFloat(image.style[name]) > 0;
    this.pictures.push({
      drawing,
      address,
      width: given('width') ? width : 0,
      height: given('height') ? height : 0,
    });
    // On a slide they stand beside the text.
    if (!this.isPresentation) this.addElementTo(drawing, image.parentElement ?? image, place);
  },

  /** The pictures have come: each gets its name in the document and its size. */
  completePictures(names: Readonly<Record<string, string>>): void {
    for (const { drawing, address, ...given } of this.pictures) {
      const name = names[address] ?? address;
      const natural = getNaturalSize(name);
      let { width, height } = given;
      if (natural) {
        const ratio = natural.Width / natural.Height;
        width ||= height ? height * ratio : natural.Width;
        height ||= width / ratio;
      }
      const { nWidth, nHeight } = this.fitPictureSizeToPage(width || drawing.Extent.W, height || drawing.Extent.H);
      const picture = createImage(name, 0, 0, nWidth, nHeight);
      drawing.Extent = { W: nWidth, H: nHeight };
      drawing.GraphicObj = picture;
      picture.setParent(drawing);
    }
  },

  /** The line across a page is the border of an empty paragraph. */
  readRule(): void {
    this.endParagraph();
    const paragraph = this.owner.createParagraph();
    const border = this._ExecuteParagraphBorder('1px solid #a0a0a0') as CDocumentBorder;
    border.Value = border_Single;
    if (!this.isPresentation) paragraph.Pr.Brd.Bottom = border;
    this.aContent.push(paragraph);
    this.addedCount++;
  },
});
