/*
 * Joins two steps for each format: the OpenDocument file is first rewritten as a docx, xlsx or
 * pptx package, and the opener of that format then makes the binary. The first steps are also
 * exported alone, for callers that want the package.
 */
import { FORMAT } from '#pravik/common/base/codes/fileFormats.ts';
import { docxToBinary } from '../docx/opening.ts';
import { fileToBinary } from '../package/conversions.ts';
import { throughPackage } from '../package/foreignFile.ts';
import { pptxToBinary } from '../pptx/opening.ts';
import { xlsxToBinary } from '../xlsx/index.ts';
import { odsToPackage } from './sheet/index.ts';
import { odpToPackage } from './slides/index.ts';
import { odtToPackage } from './text/index.ts';

export { odpToPackage, odsToPackage, odtToPackage };

export const odtToDocy = fileToBinary(FORMAT.odt, FORMAT.docy, throughPackage(odtToPackage, docxToBinary));
export const odsToXlsy = fileToBinary(FORMAT.ods, FORMAT.xlsy, throughPackage(odsToPackage, xlsxToBinary));
export const odpToPpty = fileToBinary(FORMAT.odp, FORMAT.ppty, throughPackage(odpToPackage, pptxToBinary));
