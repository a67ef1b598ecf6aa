/*
 * Turns the bytes of an older presentation into a package by handing what PresentationFile reads
 * to PresentationWriter. Both conversions at the end share that step: one stops at the package,
 * the other goes on through pptxToBinary.
 */
import { FORMAT } from '#pravik/common/base/codes/fileFormats.ts';
import { fileToBinary, fileToFile } from '../package/conversions.ts';
import { throughPackage } from '../package/foreignFile.ts';
import { pptxToBinary } from '../pptx/opening.ts';
import { PresentationFile } from './PresentationFile.ts';
import { PresentationWriter } from './PresentationWriter.ts';

/** An older presentation as a package of the open standard. */
export const pptToPackage = (bytes: Uint8Array, log: (line: string) => void, keepsMacros = true): Uint8Array =>
  new PresentationWriter(new PresentationFile(bytes, log), log, keepsMacros).save();

export const pptToPpty = fileToBinary(FORMAT.ppt, FORMAT.ppty, throughPackage(pptToPackage, pptxToBinary));
export const pptToPptx = fileToFile(FORMAT.ppt, FORMAT.pptx, pptToPackage);
