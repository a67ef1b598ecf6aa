/*
 * Offers the conversions of presentations in both directions, taking the way to the binary from
 * opening.ts and building the way back here.
 */
import { FORMAT } from '#pravik/common/base/codes/fileFormats.ts';
import { binaryReader, binaryToFile } from '../package/conversions.ts';
import { binaryToXlsx } from '../xlsx/index.ts';
import { signature } from './opening.ts';
import { PresentationWriter } from './PresentationWriter.ts';

export { pptxToBinary, pptxToPpty } from './opening.ts';

/** The file of a presentation that an editor has written. */
export const binaryToPptx = binaryReader(
  { signature, kind: 'presentation', folder: '/ppt' },
  (file, stream, pictures, log) => {
    // Has to be in place before write() starts; workbooks share the pictures and the log of the
    // presentation.
    file.makeWorkbook = (binary) => binaryToXlsx(binary, pictures, log);
    new PresentationWriter(file, stream).write();
  },
);

export const pptyToPptx = binaryToFile(FORMAT.ppty, FORMAT.pptx, binaryToPptx);
