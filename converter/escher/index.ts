// Drawings of older office files: shapes as they are kept, and what they are in the language of the open standard.

export { DrawingRecord, Option } from './codes.ts';
export { colorOf, type DrawingHost, rgb } from './colors.ts';
export { type Drawing, DrawnShape, type Rect, readDefaults, readDrawing } from './DrawnShape.ts';
export { fillOf } from './fills.ts';
export { freeForm, geometryOf } from './geometry.ts';
export { linkOf, readHyperlink } from './hyperlinks.ts';
export { LittleReader, wideText } from './LittleReader.ts';
export { lineOf, shadowOf } from './lines.ts';
export {
  artParagraphs,
  bodyProperties,
  type Frame,
  isArt,
  pictureFill,
  shapeProperties,
  transformOf,
  uprightFrame,
} from './looks.ts';
export { OfficeRecord, readRecord, readRecords } from './OfficeRecord.ts';
export { PictureStore, pictureOf, withBitmapHead } from './PictureStore.ts';
export { ShapeOptions } from './ShapeOptions.ts';
export { presetOf, ShapeType } from './shapeTypes.ts';
