import { UniNvPr } from '../../format/shape/nonVisual.ts';
import { COleObject } from '../objects/COleObject.ts';
import { createImage } from '../objects/createImage.ts';

/** Bytes are a file, a text is what a plug-in keeps of its object. */
export type OleData = string | Uint8Array;

/** What a command says of a new object: sizes in millimetres and in pixels, and the picture that shows it. */
export interface NewOleObject {
  readonly width: number;
  readonly height: number;
  readonly pixWidth: number;
  readonly pixHeight: number;
  readonly picture: string;
  readonly data: OleData;
  readonly applicationId: string;
}

/** An embedded object behind the picture that shows it. */
export function createOleObject(given: NewOleObject, x: number, y: number): COleObject {
  const { data } = given;
  const object = new COleObject();
  const shown = createImage(given.picture, x, y, given.width, given.height);
  object.setBDeleted(false);
  object.setNvPicPr(new UniNvPr());
  object.nvPicPr!.cNvPr!.setName(object.getTypeName());
  object.setSpPr(shown.spPr);
  object.setBlipFill(shown.blipFill);
  if (typeof data === 'string') object.setData(data);
  else object.setBinaryData(data);
  object.setApplicationId(given.applicationId);
  object.setPixSizes(given.pixWidth, given.pixHeight);
  return object;
}
