/*
 * Takes a file of a given kind through its converter into a package, through an editor and out
 * again, and then sends the saved result down the same road once more. The table of roads pairs
 * each kind with a converter and an editor. One Arrival goes along on the first trip: salvaging,
 * converting and opening add their losses to it in that order, and the letters are counted while
 * the model is open.
 */
import { docToPackage } from '#converter/doc/index.ts';
import { htmlToPackage } from '#converter/html/index.ts';
import { tablesToPackage } from '#converter/html/tablesToPackage.ts';
import { odpToPackage, odsToPackage, odtToPackage } from '#converter/odf/index.ts';
import { DamagedFileError, EncryptedFileError, OldFileError } from '#converter/package/SourcePackage.ts';
import { pptToPackage } from '#converter/ppt/index.ts';
import { rtfToPackage } from '#converter/rtf/index.ts';
import { csvFileToPackage, txtFileToPackage } from '#converter/text/index.ts';
import { xlsToPackage } from '#converter/xls/index.ts';
import { xmlBookToPackage } from '#converter/xmlbook/index.ts';
import type { Workbook } from '#pravik/cell/workbook/Workbook.ts';
import { g_oTableId } from '#pravik/common/base/globals.ts';
import { Paragraph } from '#pravik/word/paragraph/Paragraph.ts';
import { salvagePackage } from '../../viewer/kvt/prepareInput.ts';
import { type Road, throughDocument, throughPresentation, throughWorkbook } from '../lossless/roads.ts';

type Lose = (sentence: string) => void;
type ToPackage = (bytes: Uint8Array, lose: Lose) => Uint8Array;

/** What has come into an editor. */
export interface Arrival {
  /** How many letters it has. */
  letters: number;
  /** What the converter says that is missing. */
  readonly losses: string[];
}
/**
 * Fills in the arrival it is handed and answers the saved bytes.
 */
type ThereAndBack = (file: Uint8Array, arrival: Arrival) => Uint8Array;

function lettersOfTexts(): number {
  let count = 0;
  // Goes through the global table of objects, not one document's body, so the count must be taken
  // while the opened model is the one in that table.
  for (const object of g_oTableId['objects'].values())
    if (object instanceof Paragraph)
      count += object.GetText({ ParaSeparator: '', Numbering: false }).replace(/\s/g, '').length;
  return count;
}
function lettersOfCells({ aWorksheets }: Workbook): number {
  let count = 0;
  for (const sheet of aWorksheets)
    sheet.getWholeRange()._foreachNoEmpty((cell) => {
      // White space is left out, as with paragraphs: "Tea & milk" counts as 8.
      count += cell.getValueWithoutFormat().replace(/\s/g, '').length;
    });
  return count;
}

const itself: ToPackage = (bytes) => bytes;
const texts =
  <Model>(road: Road<Model>, count: (model: Model) => number): ThereAndBack =>
  (file, arrival) =>
    road(
      file,
      (model) => void (arrival.letters = count(model)),
      (sentence) => arrival.losses.push(sentence),
    );
const text = texts(throughDocument, lettersOfTexts);
const sheets = texts(throughWorkbook, (workbook) => lettersOfTexts() + lettersOfCells(workbook));
const slides = texts(throughPresentation, lettersOfTexts);
/**
 * The ending alone chooses the editor: html becomes a text document, htm a workbook. A kind that
 * is not listed makes travel throw, so isKnown has to be asked first.
 */
const roads: Readonly<Record<string, readonly [ToPackage, ThereAndBack]>> = {
  docx: [itself, text],
  doc: [docToPackage, text],
  odt: [odtToPackage, text],
  rtf: [rtfToPackage, text],
  txt: [txtFileToPackage, text],
  html: [htmlToPackage, text],
  xlsx: [itself, sheets],
  xls: [xlsToPackage, sheets],
  ods: [odsToPackage, sheets],
  csv: [csvFileToPackage, sheets],
  xml: [xmlBookToPackage, sheets],
  htm: [tablesToPackage, sheets],
  pptx: [itself, slides],
  ppt: [pptToPackage, slides],
  odp: [odpToPackage, slides],
};

/** Whether files of a kind can go the whole way. */
export const isKnown = (kind: string): boolean => roads[kind] !== undefined;

/**
 * Converts a file, opens it, lays it out, saves it and opens what was saved. Answers what arrives; nothing for a file that is
 * refused. Whatever else goes wrong is thrown.
 */
export function travel(kind: string, file: Uint8Array): Arrival | null {
  const [convert, road] = roads[kind]!;
  const { bytes, losses } = salvagePackage(file);
  // A copy, so later losses do not grow the list that salvagePackage answered.
  const arrival: Arrival = { letters: 0, losses: [...losses] };
  let saved: Uint8Array;
  try {
    saved = road(
      convert(bytes, (sentence) => arrival.losses.push(sentence)),
      arrival,
    );
  } catch (error) {
    // Only these three kinds of error count as a refusal.
    if ([DamagedFileError, EncryptedFileError, OldFileError].some((refusal) => error instanceof refusal)) return null;
    throw error;
  }
  // Stands outside the try: a refusal of what the editor itself has saved is thrown, not answered
  // with null. The letters and losses of this second trip are dropped.
  road(saved, { letters: 0, losses: [] });
  return arrival;
}
