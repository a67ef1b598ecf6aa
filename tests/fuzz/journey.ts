import { docToPackage } from '#converter/doc/index.ts';
import { odpToPackage, odsToPackage, odtToPackage } from '#converter/odf/index.ts';
import { DamagedFileError, EncryptedFileError } from '#converter/package/SourcePackage.ts';
import { pptToPackage } from '#converter/ppt/index.ts';
import { rtfToPackage } from '#converter/rtf/index.ts';
import { csvFileToPackage, txtFileToPackage } from '#converter/text/index.ts';
import { xlsToPackage } from '#converter/xls/index.ts';
import { salvagePackage } from '../../viewer/kvt/prepareInput.ts';
import { throughDocument, throughPresentation, throughWorkbook } from '../lossless/roads.ts';

const nothing = (): void => undefined;
type ToPackage = (bytes: Uint8Array, log: (line: string) => void) => Uint8Array;

type ThereAndBack = (file: Uint8Array) => Uint8Array;

const itself: ToPackage = (bytes) => bytes;
const text: ThereAndBack = (file) => throughDocument(file, nothing);
const sheets: ThereAndBack = (file) => throughWorkbook(file, nothing);
const slides: ThereAndBack = (file) => throughPresentation(file, nothing);
const roads: Readonly<Record<string, readonly [ToPackage, ThereAndBack]>> = {
  docx: [itself, text],
  doc: [docToPackage, text],
  odt: [odtToPackage, text],
  rtf: [rtfToPackage, text],
  txt: [txtFileToPackage, text],
  xlsx: [itself, sheets],
  xls: [xlsToPackage, sheets],
  ods: [odsToPackage, sheets],
  csv: [csvFileToPackage, sheets],
  pptx: [itself, slides],
  ppt: [pptToPackage, slides],
  odp: [odpToPackage, slides],
};

/** Whether files of a kind can go the whole way. */
export const isKnown = (kind: string): boolean => roads[kind] !== undefined;

/**
 * Converts a file, opens it, lays it out, saves it and opens what was saved. False for a file that is refused; whatever
 * else goes wrong is thrown.
 */
export function travel(kind: string, file: Uint8Array): boolean {
  const [convert, road] = roads[kind]!;
  let saved: Uint8Array;
  try {
    saved = road(convert(salvagePackage(file).bytes, nothing));
  } catch (error) {
    if (error instanceof DamagedFileError || error instanceof EncryptedFileError) return false;
    throw error;
  }
  road(saved);
  return true;
}
