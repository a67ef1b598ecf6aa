/*
 * Lists the conversions for web pages, from which findConversion picks one by its formats:
 * htmlToPackage serves pages taken as documents, tablesToPackage those taken as workbooks.
 */
import { FORMAT } from '#pravik/common/base/codes/fileFormats.ts';
import { docxToBinary } from '../docx/opening.ts';
import type { Conversion } from '../index.ts';
import { fileToBinary, fileToFile } from '../package/conversions.ts';
import { throughPackage } from '../package/foreignFile.ts';
import { xlsxToBinary } from '../xlsx/index.ts';
import { htmlToPackage } from './index.ts';
import { tablesToPackage } from './tablesToPackage.ts';

/**
 * Both roads start with htmlToPackage; the one to docy also needs docxToBinary.
 */
export const pageRoads: readonly Conversion[] = [
  fileToBinary(FORMAT.docpage, FORMAT.docy, throughPackage(htmlToPackage, docxToBinary)),
  fileToFile(FORMAT.docpage, FORMAT.docx, htmlToPackage),
];
export const tableRoads: readonly Conversion[] = [
  fileToBinary(FORMAT.xlspage, FORMAT.xlsy, throughPackage(tablesToPackage, xlsxToBinary)),
  fileToFile(FORMAT.xlspage, FORMAT.xlsx, tablesToPackage),
];
